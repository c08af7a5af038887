// A page for each room: its tables, and keys to the other rooms.
#pragma once

bool RoomPages_Make(); // false: sales pages had to make room
