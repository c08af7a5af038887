#include "core/ports/ByteRing.h"

#include <algorithm>

bool ByteRing::Put(Bytes bytes) {
    if (bytes.size() > Store.size() - Used) return false;
    const size_t at = (First + Used) % Store.size();
    const size_t toEnd = std::min(bytes.size(), Store.size() - at);
    std::copy_n(bytes.begin(), toEnd, Store.begin() + at);
    std::copy(bytes.begin() + toEnd, bytes.end(), Store.begin());
    Used += bytes.size();
    return true;
}

size_t ByteRing::Take(Room out) {
    const size_t count = std::min(out.size(), Used);
    const size_t toEnd = std::min(count, Store.size() - First);
    std::copy_n(Store.begin() + First, toEnd, out.begin());
    std::copy_n(Store.begin(), count - toEnd, out.begin() + toEnd);
    First = (First + count) % Store.size();
    Used -= count;
    return count;
}
