#include "gui/input/Touch.h"

void App_IdleWait() {}
void App_SetIdleViaBuzzer(bool) {}
