// Characters from the keyboard or a scanner that types.
#pragma once

#include "gui/input/KeyQueue.h"

#include <string>

class KeyReader {
public:
    static constexpr uint8_t SpecialKey = 16; // in place of a character: Special() tells which

    explicit KeyReader(KeyQueue& keys) : Keys(keys) {}

    bool Read(uint8_t& character); // takes one message; false: it gave no character
    WindowKey::Name Special() const { return LastSpecial; }
    const std::string& History() const { return Typed; } // the first characters since the last Flush
    void Flush();

private:
    bool KeyDown(const WindowKey&, uint8_t& character);
    bool KeyUp(const WindowKey&, uint8_t& character);

    KeyQueue& Keys;
    WindowKey::Name LastSpecial = WindowKey::Character;
    std::string Typed;
    std::string WithAlt; // the code of a character, typed while Alt is held
};
