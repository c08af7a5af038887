// The screens on which items are programmed.
#pragma once

#include <cstdint>

struct EventRecord;
class CPluCursor;

void PluEdit_Enter(EventRecord&); // pages of fields, for one item or many at once

// All fields of one item in a list. It opens the item that a posted code 216 names; for the menus of the day it
// ends with that item, and gives its number if it was saved.
uint16_t PluMenu_Screen(EventRecord&);
void StockLevels_Screen(EventRecord&);

// The parts of a menu or combo menu. The item may be changed or new: it is saved with them. False: nothing was saved.
bool MenuComposition_Screen(EventRecord&, CPluCursor&);
void MenuComposition_OpenItem(EventRecord&); // that KeyId names
