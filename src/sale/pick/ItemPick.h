// A window with the items of a group, of which one is touched.
#pragma once

#include <cstdint>

uint16_t ItemPick_Run(uint16_t group); // 0: it has none, or the window was closed
