// A list of all items, to find one by its name.
#pragma once

#include <cstdint>

uint16_t PluSearch_Popup(); // 0: none was chosen
