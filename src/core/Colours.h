// The program's own palette: colours that records and screens name by number.
#pragma once

#include "core/Types.h"

Colour Color_FromIndex(int index); // 0: no colour, all bits set
int Color_IndexForState(int state);
