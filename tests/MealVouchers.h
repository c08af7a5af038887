// Codes as they are printed on meal vouchers.
#pragma once

#include "core/DateTime.h"

#include <cstdio>
#include <string>

inline std::string VoucherCode(unsigned serial, unsigned value, unsigned issuer,
                               unsigned year = Date_TodayYYMMDD() / 10000 % 10) {
    const unsigned check = (serial + 12 + value + issuer + 345 + 1 + year) % 97;
    char code[64];
    snprintf(code, sizeof code, "%09u12%05u%u%02u3451%u", serial, value, issuer, check, year);
    return code;
}
