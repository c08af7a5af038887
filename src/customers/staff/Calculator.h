// Counting money: "20 x 500 + 350", from left to right, in the smallest unit of the currency.
#pragma once

#include "core/Stringx.h"

class Calculator {
public:
    void Press(char key); // a digit, ':' for two zeros, or one of + - * /
    int32_t Equals();     // the result stays for the next step
    void ClearEntry() { Entry.Clear(); }
    void Reset() { *this = {}; }

    const Stringx& Shown() const { return Entry; }

private:
    void Apply();

    Stringx Entry = "";
    bool ShowsResult = false;
    int32_t Result = 0;
    char Pending = 0;
};
