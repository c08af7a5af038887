/*
 * Merges records bit by bit, as far as the shortest buffer reaches, and splits words into single
 * bits.
 */
#include "core/Bits.h"

#include <algorithm>

void Mem_MergeMasked(Room to, Bytes from, Bytes mask) {
    const size_t count = std::min({to.size(), from.size(), mask.size()});
    for (size_t i = 0; i < count; i++) to[i] = (to[i] & mask[i]) | (from[i] & ~mask[i]);
}

void Mem_TakeChanges(Room to, Bytes before, Bytes now) {
    const size_t count = std::min({to.size(), before.size(), now.size()});
    // Before 0x0F, now 0x0E: only bit 0 changed, so 0x3F becomes 0x3E.
    for (size_t i = 0; i < count; i++) to[i] ^= (to[i] ^ now[i]) & (before[i] ^ now[i]);
}

std::vector<uint32_t> Bits_ToValues(uint32_t bits) {
    std::vector<uint32_t> values;
    for (; bits != 0; bits &= bits - 1) values.push_back(1u << std::countr_zero(bits));
    return values;
}
