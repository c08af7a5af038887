// An amount that is typed on the digits of a screen, in the smallest unit of the currency.
#pragma once

#include <cstdint>
#include <utility>

struct AmountPad {
    enum Key : uint8_t { Enter = 13, Clear = 24, TwoZeros = ':' };

    int32_t Most = 999'999'999;
    int32_t Value = 0;
    bool IsComplete = false; // something else was touched or read since: the next digit begins a new amount

    void Press(uint8_t key) { // one that would make it too large is ignored
        if (key != Enter && std::exchange(IsComplete, false)) Value = 0;
        int64_t next = Value;
        if (key == Clear) next = 0;
        if (key == TwoZeros) next *= 100;
        if (key >= '0' && key <= '9') next = next * 10 + (key - '0');
        if (next <= Most) Value = static_cast<int32_t>(next);
    }
};
