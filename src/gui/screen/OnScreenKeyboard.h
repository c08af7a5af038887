// The keyboard that opens over a screen when something is to be typed.
#pragma once

#include "gui/screen/KeyEntry.h"

enum class KeyboardPage : uint8_t {
    Capitals = 1,
    SmallLetters = 2,
    Amount = 3,
    AmountWithDot = 4,
    Digits = 6,
    Accents = 7,
    Signs = 8,
    ShortText = 9,
    Telephone = 10
};

struct KeyboardQuestion {
    Stringx Title;
    KeyMode Mode = KeyMode::Text;
    KeyboardPage Page = KeyboardPage::SmallLetters;
    KeyRules Rules{};
    Stringx Start{};
    Path Memory{};                  // file of texts typed before, which are offered again; empty: none
    bool (*IsNeedless)() = nullptr; // asked each turn: the question has settled itself, and is cancelled
};

struct TypedAnswer {
    Stringx Text;
    int32_t Value;
};
std::optional<TypedAnswer> Keyboard_Ask(const KeyboardQuestion&); // nothing: cancelled
