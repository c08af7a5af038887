// The tables and the decoration of one room. They are keys of its page; none touches another.
#pragma once

#include "data/keys/KeypadLayout.h"

class RoomElements {
public:
    static bool IsElement(const KeypadKey&);
    static bool IsTable(const KeypadKey& key) { return key.Kind == Command::Track; }
    static KeypadKey Table(uint16_t number, uint8_t kind, uint8_t set);
    static KeypadKey Decoration(uint16_t picture);

    std::optional<size_t> At(Point) const;
    bool HasTable(uint16_t number) const;

    // Where it comes to lie: pushed out of neighbours that it overlaps a little. Nothing: there is no room there.
    // own: its place in the list, when it has one.
    std::optional<Rect> Fit(Rect wanted, Rect map, std::optional<size_t> own) const;

    std::vector<KeypadKey> Keys;
};

KeyRect KeyRect_Of(Rect);
