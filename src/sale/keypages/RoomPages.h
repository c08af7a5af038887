// A page for each room: its tables, and keys to the other rooms.
#pragma once

#include <cstdint>

bool RoomPages_Make();              // false: sales pages had to make room
uint16_t Keypad_FindReusablePage(); // a sales page that a room may take when no page is free; 0: there is none
