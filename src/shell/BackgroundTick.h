// One step of what goes on behind every screen: the link to the other tills, the handhelds. It returns at once.
#pragma once

#include "gui/Hooks.h"

TickResult App_BackgroundTick();
void App_FollowNews(TickResult); // what a screen can't leave to itself: it may wait for the server, or ask
