// What printing asks of the folders above it.
#pragma once

#include "core/Hook.h"

#include <cstdint>

// This till wants a number for itself among the tills of the shop; 0 gives back the one it has.
inline Hook<bool, uint32_t> ClaimNumber;
