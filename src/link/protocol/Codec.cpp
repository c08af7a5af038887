/*
 * Copies received bytes into a bill and accepts it only if its own check, totals, kind and counts
 * hold. On false the target may already be overwritten.
 */
#include "link/protocol/Codec.h"

#include "bill/TrackStore.h"
#include "data/bill/TrackRecord.h"

namespace Net {
namespace {

// Sums of two of them must not overflow, whoever has sent them.
bool AreSane(const StoredTrack& bill) {
    // Two totals just below 1 << 30 add up to at most 2147483646, which still fits an int32_t.
    constexpr int32_t most = 1 << 30;
    const int32_t totals[] = {bill.RunningTotal, bill.PaidTotal, bill.Change, bill.SlipChange, bill.VoucherExcess};
    return std::ranges::all_of(totals, [](int32_t total) { return total > -most && total < most; });
}

} // namespace

bool Unpack(Bytes from, TrackRecord& bill) {
    if (from.size() < sizeof(StoredTrack) || from.size() > sizeof bill) return false;
    // A shorter record is accepted, so fields beyond the received bytes must not keep the previous
    // bill's values.
    bill = {};
    std::ranges::copy(from, RoomOf(bill).begin());
    return Track_IsSound(bill) && AreSane(bill) && bill.Kind < BillKinds && bill.SavedRowCount <= RowRoom &&
           bill.RoundHeader <= EventRoom && bill.CurrentWaiterSlot <= WaiterRoom;
}

bool Unpack(Bytes from, StoredTrack& bill) {
    if (from.size() != sizeof bill) return false;
    std::ranges::copy(from, RoomOf(bill).begin());
    return Track_IsSound(bill) && AreSane(bill) && bill.Kind < BillKinds;
}

} // namespace Net
