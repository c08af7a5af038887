// Key pages by their meaning: what a key or a screen asks for becomes the number of a stored page.
#pragma once

#include "data/keys/KeypadLayout.h"

namespace KeyPage { // requests that are no page numbers
enum : uint32_t {
    Last = 0,             // the one shown before
    StoredTable = 0xFFEC, // after a table was opened
    Room = 0xFFED,        // byte 2 is the track kind, byte 3 the place among its rooms
    Payment = 0xFFEE,
    Items = 0xFFEF,
    Modifiers = 0xFFF0,
    Combo = 0xFFF1,
    TableSplit = 0xFFF2,
    BeforeSplit = 0xFFF3,
    FirstChoice = 0xFFF4, // the sales page of the active menu; plus 1 to 7: where a waiter begins, with a track kind
    LogIn = 0xFFFC,
    CurrentRoom = 0xFFFE,
    Default = 0xFFFF,
};
}

uint16_t KeyPage_Number(uint32_t request); // 0: there is no such page
uint16_t KeyPage_OfMenu(uint8_t menu);     // its first sales page
void KeyPage_NoteShown(const KeypadLayoutRecord&);
