#include "core/Bits.h"

#include <algorithm>

void Mem_MergeMasked(Room to, Bytes from, Bytes mask) {
    const size_t count = std::min({to.size(), from.size(), mask.size()});
    for (size_t i = 0; i < count; i++) to[i] = (to[i] & mask[i]) | (from[i] & ~mask[i]);
}
