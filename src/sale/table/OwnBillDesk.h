// The stored bills of a till that keeps them itself.
#pragma once

#include "bill/SalesDesk.h"

class OwnBillDesk : public SalesDesk {
public:
    OpenAnswer Open(BillKey, const Holder&, TrackRecord&) override;
    void Release(BillKey) override;
    bool Store(TrackRecord&) override;
    MoveAnswer CanMoveOrJoin(const TrackRecord&, BillKey target) override;
    MoveAnswer MoveOrJoin(TrackRecord&, BillKey target) override;
    MoveAnswer MoveRows(TrackRecord& part, BillKey target) override;
    OrderAnswer SendOrder(TrackRecord&) override;
    PrintOutcome Reprint(const TrackRecord&) override;
    bool Drop(TrackRecord&) override;
    bool Void(TrackRecord&) override;
    uint16_t Split(BillKey, int parts) override;
    uint16_t Rejoin(BillKey, uint16_t parts, TrackRecord&) override;
    bool Link(LinkAction, std::span<const uint16_t> tables) override;
};
