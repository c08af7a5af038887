/*
 * Has no background work to do and says so at each call.
 */
#include "shell/BackgroundTick.h"

TickResult App_BackgroundTick() { return TickResult::Nothing; }
