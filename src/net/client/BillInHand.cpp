#include "net/client/BillInHand.h"

#include "bill/TrackStore.h"
#include "data/bill/Rows.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/BillCommands.h"
#include "net/client/PlainServer.h"

uint32_t Bill_StoredChecksum(BillKey key) {
    TrackRecord bill{};
    return Track_Load(key.Kind, key.Number, bill) ? Bill_Checksum(bill) : 0;
}

// Guests who booked for the same hour have the same time: their names and what they had tell them apart.
std::optional<BillKey> Bill_FindMoved(const TrackRecord& bill) {
    TrackRecord known = bill;
    DropRows(known, [](const TrackRow& row) { return !row.Saved; });
    std::optional<BillKey> place;
    for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds)) {
        const BillKey key{static_cast<uint8_t>(open.Kind), open.Number};
        TrackRecord stored{};
        if (!Track_Load(key.Kind, key.Number, stored) || !IsSameBill(stored, bill) || !Bill_HasRowsOf(known, stored) ||
            Text(stored.GuestName) != Text(bill.GuestName))
            continue;
        if (place) return std::nullopt;
        place = key;
    }
    return place;
}

// When the server doesn't know the order's number: its power may have gone before it noted that. Rows tell only where
// orders have no numbers, for another waiter may have ordered the same.
bool Bill_HasArrived(const TrackRecord& sent, const TrackRecord& stored) {
    const auto stampOf = [](const TrackRecord& bill) { // two orders of one second differ in what they come to
        return std::tuple<int, int, int, int>(bill.Terminal, bill.StampTime, bill.RunningTotal, bill.PaidTotal);
    };
    return stampOf(stored) == stampOf(sent) || (Server_IsPlain() && Bill_HasRowsOf(sent, stored));
}

Envelope TakeOrderNumber() {
    LastOrder() = NextOrder();
    return {.Subcode = LastOrder()};
}

bool PosLink_WasOrdered(uint16_t order, const Envelope& envelope) {
    const auto reply = Server_IsPlain() ? std::nullopt : Server().Ask<Net::WasOrdered>({order}, {}, envelope);
    return reply && reply->Answer.IsAccepted();
}
