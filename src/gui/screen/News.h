// What the background services have changed, for whoever stands behind every screen.
#pragma once

#include "gui/Hooks.h"

TickResult Background_News(); // since it was asked last, also while a box stood before the screen

inline Hook<void, TickResult> FollowNews; // each turn of a screen: to wait for a lost server, or to ask a person
