// The screen on which condiments, modifiers, cooking instructions and the parts of a menu are chosen.
#pragma once

#include "sale/screen/Sale.h"

enum class SelectionMode : uint8_t { Condiments = 1, OwnCondiments = 2, CookingInstructions = 4, ChangeExtras = 6, MenuParts = 9 };

bool MenuSelect_Screen(Sale&, SelectionMode, bool cancellable); // false: cancelled
