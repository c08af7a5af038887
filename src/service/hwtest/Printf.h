// The lines of the test pages hold hardware addresses and columns in the C library's forms.
#pragma once

#include "core/Stringx.h"

#include <cstdarg>
#include <cstdio>

[[gnu::format(printf, 1, 2)]] inline Stringx Printf(const char* form, ...) {
    char line[1200];
    va_list values;
    va_start(values, form);
    vsnprintf(line, sizeof line, form, values);
    va_end(values);
    return line;
}
