// What menus and combo menus are made of.
//
// A menu owns one chain of slots: its parts, and between them the courses. A combo menu owns a chain for each level.
// Its first slot names the level's own record in the item table, which in turn owns the chain of the next level.
#pragma once

#include "data/items/PluCursor.h"

constexpr int ComboLevels = 5;
constexpr uint8_t CourseSlot = 3; // flags of a slot that holds the course of the parts behind it

struct Component {
    uint16_t Item;      // perhaps erased meanwhile
    uint8_t Course = 0; // in menus
    bool operator==(const Component&) const = default;
};

struct MenuLevel {
    uint16_t Record = 0; // 0 when storing: the one that stood at this place, else a new one
    Stringx Name = {};
    uint8_t Course = CPluCursor::NoCourse;
    bool Automatic = false; // served without a choice
    std::vector<Component> Parts = {};
    bool operator==(const MenuLevel&) const = default;
};

struct Composition {
    std::vector<MenuLevel> Levels; // a menu has one, of which only the parts count

    std::vector<Component> Parts() const; // of all levels
};

Composition Composition_Read(const CPluCursor&); // no levels: it has none, or is no menu
int Menu_CountComponents(uint16_t menu);

// In place of the one that the item has, and writes the item. Levels without parts are left out. False: there are no
// parts or no room, and the old one stands.
bool Composition_Store(CPluCursor&, const Composition&);

// The same as a person's change: with the audit trail, the item's department and the other tills.
bool Composition_Save(CPluCursor&, const Composition&);
