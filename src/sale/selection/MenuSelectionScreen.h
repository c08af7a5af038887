// The screen on which condiments, modifiers, cooking instructions and the parts of a menu are chosen.
#pragma once

#include "sale/selection/ChosenItem.h"

enum class SelectionMode : uint8_t {
    Condiments = 1, // priced by the modifier that the entry names
    CookingInstructions = 4,
    ChangeExtras = 6,
    MenuParts = 9 // the item's lists, one after the other, for each piece
};

// For the marked item, else for the last one. False: cancelled; a new item that lacks its parts is gone then.
bool MenuSelect_Screen(Sale&, SelectionMode);

// Marked rows are changed on the screen on which their choices were made. False: the key means something else.
bool MenuSelect_ChangeMarked(Sale&);

void MenuSelect_Add(Sale&, const Choice&); // to the same item, without a question
