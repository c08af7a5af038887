#include "link/protocol/Codec.h"

#include "bill/TrackStore.h"
#include "data/bill/TrackRecord.h"

namespace Net {

bool Unpack(Bytes from, TrackRecord& bill) {
    if (from.size() < sizeof(StoredTrack) || from.size() > sizeof bill) return false;
    bill = {};
    std::ranges::copy(from, RoomOf(bill).begin());
    return Track_IsSound(bill) && bill.Kind < BillKinds && bill.SavedRowCount <= RowRoom &&
           bill.RoundHeader <= EventRoom && bill.CurrentWaiterSlot <= WaiterRoom;
}

bool Unpack(Bytes from, StoredTrack& bill) {
    if (from.size() != sizeof bill) return false;
    std::ranges::copy(from, RoomOf(bill).begin());
    return Track_IsSound(bill) && bill.Kind < BillKinds;
}

} // namespace Net
