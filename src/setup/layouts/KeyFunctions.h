// What a key that was made by hand may do.
#pragma once

#include "data/keys/Commands.h"

#include <vector>

struct KeyFunction {
    CommandRecord Does;
    Stringx Name; // of what it is done with: a payment, an item; empty: it is asked for at the till
};

// Numbers of the page of commands that are no command of their own
enum KeyShortcut : uint16_t {
    SingleItemKey = 901,
    SecondFlagKey = 902,
    SecondInfoKey = 905,
    TrackListKey = 906,
    AskOperatorKey = 907
};

std::vector<KeyFunction> KeyFunctions_Of(uint16_t command); // never empty unless the shop has nothing for it

class LayoutDraft;
void KeyFunction_Choose(LayoutDraft&, uint8_t key); // the command, its value, the key's picture
