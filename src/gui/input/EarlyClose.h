// A dialog that goes with the last choice: a finger may still be on its way to the "OK" that nobody has to touch.
#pragma once

#include "core/Types.h"

void Touch_CloseEarly(Rect ok);
