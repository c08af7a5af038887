// Brings the till up: its disk, the shop's data, pictures and services, in this order.
#pragma once

#include <cstdint>

bool Till_Start(bool isSeen); // false: it can't work; the person in front of it has been told
void Till_FollowSettings(); // they were replaced as a whole
void Config_LoadAll();      // all that follows from the settings
uint16_t Till_FirstScreen();
void Till_Stop();       // everything is on the disk afterwards
void Till_CloseBooks(); // the same at once, while a screen still runs
