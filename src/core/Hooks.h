// What the core asks of the folders above it.
#pragma once

#include "core/Hook.h"
#include "core/Types.h"

#include <cstdint>

inline Hook<uint16_t> SlotHead;                  // first free slot of the slot map; it is kept beside the main store
inline Hook<bool, uint16_t> SetSlotHead;         // keeps another one, on the disk when this returns
inline Hook<void> StoreChanged;                  // something was written to the main store
inline Hook<bool, const Path&> PackageSignature; // is the signature of this package right?
inline Hook<uint16_t, char> UnicodeOfLetter;     // as the shop's country writes; 0: the byte itself
