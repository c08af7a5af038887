/*
 * Turns key messages into characters. Ordinary characters come with the press, special keys with
 * the release, and a code typed under Alt when Alt is let go. Read takes the message first, which
 * also updates the held keys that KeyDown asks for.
 */
#include "gui/input/KeyReader.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr size_t LongestHistory = 20, LongestCode = 20;

uint8_t Shifted(uint8_t character) {
    // The digit is the index: '0' gives "=", '1' gives "!".
    constexpr std::string_view symbols = "=!\"£$%&/()"; // above the digits 0 to 9
    const bool isDigit = character >= '0' && character <= '9';
    return isDigit ? static_cast<uint8_t>(symbols[character - '0']) : character;
}

} // namespace

bool KeyReader::Read(uint8_t& character) {
    KeyMessage message;
    if (!Keys.Get(message)) return false;
    if (!(message.Up ? KeyUp(message.Key, character) : KeyDown(message.Key, character))) return false;
    if (Typed.size() < LongestHistory) Typed += static_cast<char>(character);
    return true;
}

void KeyReader::Flush() {
    Typed.clear();
    Keys.Clear();
}

bool KeyReader::KeyDown(const WindowKey& key, uint8_t& character) {
    if (key.Is == WindowKey::Alt) WithAlt.clear();
    if (key.Is != WindowKey::Character || key.Letter == 0) return false;
    if (Keys.IsDown(WindowKey::Alt)) {
        if (WithAlt.size() < LongestCode) WithAlt += static_cast<char>(key.Letter);
        return false;
    }
    LastSpecial = WindowKey::Character;
    // Shift and CapsLock cancel each other out.
    const bool shifted = Keys.IsDown(WindowKey::Shift) != Keys.IsDown(WindowKey::CapsLock);
    character = shifted ? Shifted(key.Letter) : key.Letter;
    return true;
}

bool KeyReader::KeyUp(const WindowKey& key, uint8_t& character) {
    switch (key.Is) {
    case WindowKey::Character:
    case WindowKey::Control:
    case WindowKey::Shift: return false;
    case WindowKey::Alt: {
        // Emptied whatever the outcome, so that no code runs into the next one.
        const std::string code = std::exchange(WithAlt, {});
        if (code.empty() || !std::ranges::all_of(code, [](char c) { return c >= '0' && c <= '9'; })) return false;
        uint8_t value = 0;
        // Only the low 8 bits remain: "65" gives 65, while "300" goes 3, 30, 300 and ends as 44.
        for (const char digit : code) value = static_cast<uint8_t>(value * 10 + digit - '0');
        character = value;
        LastSpecial = WindowKey::Character;
        return true;
    }
    default:
        // The caller gets only SpecialKey, so the key itself must be kept for Special().
        LastSpecial = key.Is;
        character = SpecialKey;
        return true;
    }
}
