// All waiters with their pictures, to choose one.
#pragma once

#include <cstdint>

uint16_t WaiterPicker_Run(); // 0: none was chosen
