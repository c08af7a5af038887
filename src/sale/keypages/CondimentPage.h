// The key page of the modifiers and condiments that go with the last item.
#pragma once

#include "sale/screen/Sale.h"

class CPluCursor;

bool CondimentPage_Show(Sale&, const CPluCursor& item); // false: there is none
bool CondimentPage_Turn(const EventRecord&);            // false: the touch was not for it
