// The handhelds of this till, each on a link of its own. While one loads its data the others are served.
#pragma once

#include "gui/Hooks.h"

void Handhelds_Start(int links, uint16_t port); // also anew, with other links; with the serial access point, if any
void Handhelds_Stop();
TickResult Handhelds_Turn(); // at most one request of each
