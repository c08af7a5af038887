// What a person types, key by key: texts, numbers, amounts, dates. It needs no screen.
#pragma once

#include "core/Stringx.h"

#include <optional>

enum class KeyMode : uint8_t {
    Text,
    Amount, // in cents: "123" and "1,23" are the same
    Signed, // a number; the dash changes the sign
    PlainText,
    OneLetter, // taken at once
    Number,
    Hundredths, // "12" and "12,00" are the same
    Thousandths,
    Date,   // day, month, year
    Hidden, // a secret: a star is shown for each letter
    Address,
    ShortText,
    Time,
    DayMonth,
    SignedAmount
};

// Keys that are no characters
namespace Key {
enum : uint8_t { Backspace = 8, Enter = 13, None = 16, Clear = 18, Escape = 27, TwoZeros = 31 };
}

struct KeyRules {
    int Most = 0; // characters; 0: as many as the mode allows
    uint8_t LowestLetter = ' ', HighestLetter = 255;
    int32_t Default = 0; // the value of an empty entry
    int32_t Least = INT32_MIN, Greatest = INT32_MAX;
    bool MayBeScanned = false; // the sign that a scanner sends in front of a code is no part of it
};

class KeyEntry {
public:
    enum Result { GoesOn, Accepted, Cancelled };

    explicit KeyEntry(KeyMode, const KeyRules& = {}, std::string_view start = {});

    Result Press(uint8_t key);
    void Replace(std::string_view text);
    void Allow(uint8_t lowest, uint8_t highest); // another page of keys is shown

    bool TakesLetters() const;
    bool IsEmpty() const { return Typed.empty(); }
    Stringx Text() const;  // with the signs between the parts of a date or a time
    Stringx Shown() const; // as a person sees it
    int32_t Value() const;

private:
    Result Enter();
    Result TakeLetter(char);
    void TakeSeparator(char);
    void TakeDash();
    void TakeDateDigit(char);
    bool HasRoom() const;
    std::optional<int32_t> Number() const; // nothing: too large

    const KeyMode Mode;
    KeyRules Rules;
    std::string Typed; // of dates and times the digits alone
};
