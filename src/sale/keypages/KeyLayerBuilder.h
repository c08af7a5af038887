// Makes the generated key pages anew after a change of what they show: sales pages, waiter keys, rooms.
#pragma once

#include "data/system/SystemData.h"

void KeyLayers_RunPending(uint8_t alsoMake = 0); // KeyPageMarks; those kept in the system data are made in any case
void KeyLayers_TellMissing();                    // once: the menus whose keys didn't all find a page
