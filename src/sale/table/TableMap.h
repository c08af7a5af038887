// Draws over a key page what changes while it is shown: the states of tables, items that run short, who is signed on.
#pragma once

#include "data/keys/KeypadLayout.h"

void TableMap_DrawPage(KeypadLayoutRecord& shown, uint16_t waiter); // keys of items that are sold out are switched off
