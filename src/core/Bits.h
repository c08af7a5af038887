// Bits and bytes.
#pragma once

#include "core/Types.h"

#include <algorithm>
#include <bit>

inline int Bits_Count(uint32_t bits) { return std::popcount(bits); }
std::vector<uint32_t> Bits_ToValues(uint32_t bits); // of each bit that is set, from the lowest

inline bool Mem_Equal(Bytes a, Bytes b) { return std::ranges::equal(a, b); }
inline uint16_t Mem_ReadU16(Bytes at) { return static_cast<uint16_t>(at[0] | at[1] << 8); }

// For records that only partly arrive: an import fills some columns and keeps the rest.
void Mem_MergeMasked(Room to, Bytes from, Bytes mask); // set bits of the mask stay as they are, the others are taken

// For records that two change at once: what one of them has changed goes into what the other has stored.
void Mem_TakeChanges(Room to, Bytes before, Bytes now);
