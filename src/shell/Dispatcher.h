// Which function runs which screen, and the loop that goes from one to the next.
#pragma once

#include "gui/screen/Screen.h"
#include "shell/Program.h"

ProgramEnd App_ScreenDispatcher(Session&, uint16_t first);
