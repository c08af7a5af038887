// Items on a bill that make a menu together, and then cost what the menu costs.
#pragma once

#include "sale/screen/Sale.h"

bool Menu_ComposeTrack(TrackRecord&); // at the active prices; false: there are none
bool Menu_ComposeMarked(Sale&);       // the menu is chosen; false: the marked items make none
