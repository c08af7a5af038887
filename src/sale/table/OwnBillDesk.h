// The stored bills of a till that keeps them itself.
#pragma once

#include "bill/SalesDesk.h"

// Or whoever comes, if its guests were only seated or their waiter has left.
bool Waiter_Serves(uint16_t waiter, const TrackHeader&);
// The right to all tables opens a colleague's bill, but never mixes training with real sales.
bool Waiter_MayOpen(uint16_t waiter, const TrackHeader&);
bool Waiter_MayClear(uint16_t manager, const TrackHeader&); // practice of somebody who learns no more

// Reached through Sales or Bills, which prefer a server's desk when there is one. Store looks at
// no lock, so whoever stores a bill must have opened its table before.
class OwnBillDesk : public SalesDesk {
public:
    OpenAnswer Open(BillKey, const Holder&, TrackRecord&) override;
    void Release(BillKey) override;
    bool Store(TrackRecord&) override;
    // Changes nothing. MoveOrJoin asks it again itself, so a caller may skip it or use it for an
    // early answer.
    MoveAnswer CanMoveOrJoin(const TrackRecord&, BillKey target) override;
    MoveAnswer MoveOrJoin(TrackRecord&, BillKey target) override;
    MoveAnswer MoveRows(TrackRecord& part, BillKey target) override;
    // NothingDone means that not even the first save worked. After NotStored the kitchen may
    // already have the order.
    OrderAnswer SendOrder(TrackRecord&) override;
    // Empty when the kitchen was told, otherwise the fault of its printer.
    std::optional<Stringx> OrderWhatIsNew(TrackRecord&) override;
    PrintOutcome Reprint(TrackRecord&) override;
    bool Drop(TrackRecord&) override;
    bool Void(TrackRecord&) override;
    uint16_t Split(BillKey, int parts) override;
    // The parts are a bit mask, the lowest bit being part 1. On 0 the record is unchanged.
    uint16_t Rejoin(BillKey, uint16_t parts, TrackRecord&) override;
    bool Link(LinkAction, std::span<const uint16_t> tables) override;
    void TellMove(TrackRecord&, const Stringx& from, const Stringx& to) override;
    bool StopTimer(BillKey) override;

    bool BooksAreReady(const TrackRecord&) override;
    bool GetReady(TrackRecord&, const DocumentRecord&) override;
    CloseAnswer Close(TrackRecord&, const CDocumentCursor&) override;
    bool ClosePart(TrackRecord part, const CDocumentCursor&) override;
    bool CloseRefund(TrackRecord&) override;
    bool StoreSeats(TrackRecord&) override;
    bool EndSeats(TrackRecord&) override;

    uint16_t NextTable(uint8_t kind) override;
    uint16_t NextCounterSale() override;
    void CountCounterSale() override;
    OpenAnswer SignOn(uint16_t waiter, bool isThere) override;
    void ForgetCounterSale(uint16_t waiter) override;
    void BookVoucher(uint16_t waiter, uint16_t discount, int32_t value) override;
};
