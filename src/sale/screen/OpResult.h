// How an operation of the sale ended, with a word for the operator. The code of the last one is remembered.
#pragma once

#include "core/Stringx.h"

struct OpResult {
    enum : int32_t { Failure = -1, Nothing = 0, Success = 1 };

    explicit OpResult(int32_t code);

    int32_t Code;
    Stringx Message; // only of success and failure

    static inline int32_t Last = Nothing;
};
