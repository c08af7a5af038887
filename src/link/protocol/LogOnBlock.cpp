/*
 * Writes and reads a run of entries, each a short head whose bits tell whether a lock, a bill or
 * both follow.
 */
#include "link/protocol/LogOnBlock.h"

#include "link/protocol/Codec.h"

namespace {

struct [[gnu::packed]] EntryHead {
    uint16_t Kind, Number;
    uint8_t HasLock : 1, HasBill : 1, Zero : 6;
};
static_assert(sizeof(EntryHead) == 5);

} // namespace

void LogOnBlock_Add(Buffer& block, BillKey key, const TrackLockEntry* lock, const StoredTrack* bill) {
    // The lock goes before the bill, as the reader expects. An entry with only a lock takes 5 + 25
    // = 30 bytes.
    Net::Pack(block, EntryHead{key.Kind, key.Number, lock != nullptr, bill != nullptr, 0});
    if (lock) Net::Pack(block, *lock);
    if (bill) Net::Pack(block, *bill);
}

bool LogOnBlock_Read(Bytes block, OpenBillList& list) {
    for (EntryHead head{}; !block.empty();) {
        if (!Net::TakeFrom(block, head)) return false;
        // The element is added before it is read, so after false the list may end in an unusable
        // one.
        if (head.HasLock && !Net::TakeFrom(block, list.Locks.emplace_back())) return false;
        if (head.HasBill && !Net::TakeFrom(block, list.Bills.emplace_back())) return false;
    }
    return true;
}
