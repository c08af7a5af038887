// The stored bills of a till that has a server. While the link is down the till waits; when the server is back, the
// bill in hand is compared with the server's, so that no row is lost and none is ordered twice.
#pragma once

#include "bill/SalesDesk.h"
#include "data/bill/TrackRecord.h"
#include "link/ServerLink.h"
#include "net/client/ClosedBills.h"

#include <optional>

class BillWatch;

// AskSeat: the hotel wants to know more. NotPrinted, InUse: the operator was told.
enum class ServerClose : uint8_t { NoAnswer, Closed, NotPrinted, AskSeat, NoStock, InUse };

class ServerBillDesk : public SalesDesk {
public:
    OpenAnswer Open(BillKey, const Holder&, TrackRecord&) override; // number 0: the server gives one
    void Release(BillKey) override;
    void Unlock(BillKey, uint16_t manager) override;
    bool Store(TrackRecord&) override; // waits until the kitchen has what is due
    MoveAnswer CanMoveOrJoin(const TrackRecord&, BillKey target) override;
    MoveAnswer MoveOrJoin(TrackRecord&, BillKey target) override;
    bool Void(TrackRecord&) override;
    uint16_t Split(BillKey, int parts) override;
    uint16_t Rejoin(BillKey, uint16_t parts, TrackRecord&) override;
    bool Link(LinkAction, std::span<const uint16_t> tables) override;

    BillKey Reserved(BillKey) const override { return Target; }
    MoveAnswer MoveRows(TrackRecord& part, BillKey target) override;
    OrderAnswer SendOrder(TrackRecord&) override; // and lets the bill go; the kitchen gets it afterwards
    std::optional<Stringx> OrderWhatIsNew(TrackRecord&) override;
    PrintOutcome Reprint(TrackRecord&) override;
    bool Drop(TrackRecord&) override;
    OpenAnswer SignOn(uint16_t waiter, bool isThere) override;
    void SignOff(uint16_t waiter) override;
    bool HasTakenSince(uint16_t order) override;

    bool StopTimer(BillKey) override;
    CloseAnswer Close(TrackRecord&, const CDocumentCursor&) override;
    bool ClosePart(TrackRecord part, const CDocumentCursor&) override;
    bool CloseRefund(TrackRecord&) override;
    bool StoreSeats(TrackRecord&) override;
    bool EndSeats(TrackRecord&) override; // the kitchen now hears of all
    uint16_t NextCounterSale() override;
    void BookVoucher(uint16_t waiter, uint16_t discount, int32_t value) override;

    std::optional<BillKey> OpenBill() const;
    void Doubt() { InHand.IsLocked = Divided.IsLocked = false; } // the server's bills may have changed
    void Heard(BillKey, const TrackRecord& stored);              // a part of the bill in hand is paid
    OpenAnswer TakeAgain();                                      // after a log-on

private:
    struct Hold {
        BillKey Bill{};
        uint16_t Waiter = 0;
        uint32_t Stored = 0;               // a checksum of its rows on the server, 0: it isn't there
        bool IsLocked = false;             // without a break since then
        bool AwaitsRest = false;           // a part is paid, but the server has not yet told what is left
        std::optional<TrackRecord> Sent{}; // but the answer was lost
        TrackRecord Known{};               // what the server had then

        void Know(const TrackRecord& stored);
    };
    // Taken: another till has the table now. Gone: its guests have. Told: the waiter looks at the bill first.
    enum class Standing : uint8_t { NotAvailable, Same, Changed, Taken, Gone, Told };
    static bool IsElsewhere(Standing now) { return now == Standing::Taken || now == Standing::Gone; }

    Standing Reconcile(TrackRecord&);
    Standing PutOntoStored(TrackRecord&, const std::optional<TrackRecord>& there, bool wasOrdered);
    Standing Follow(TrackRecord&, BillKey place);
    void LetGo();
    bool HasGiven(const TrackRecord& bill) const { return bill.SecondTotal != InHand.Known.SecondTotal; }
    bool HasNewRows(const TrackRecord&) const;
    bool HasNewsFor(Standing, const TrackRecord&) const;
    bool OrdersAllTheSame(TrackRecord&);
    bool BeginAnew(TrackRecord&, BillKey place);
    bool LeaveToOthers(TrackRecord);
    MoveAnswer MoveInHand(TrackRecord&, BillKey wanted);
    bool VoidInHand(TrackRecord&);
    void Take(BillKey, uint16_t waiter, const std::optional<TrackRecord>& stored);
    void TurnTo(BillKey, uint16_t waiter);
    std::optional<uint32_t> Keep(TrackRecord&, uint8_t ticket);
    bool NoteSplitOff(const TrackRecord& part);
    void TakeRest(const TrackRecord&);
    // The bill comes back as the server has it, with its number. The bill of a seat, or a part that is paid by itself,
    // leaves the stored one as it is. A printer that fails is named to the operator.
    ServerClose CloseThere(TrackRecord&, uint16_t document);
    ServerClose CloseAs(TrackRecord&, uint16_t document);
    std::optional<ServerClose> CloseOnPaper(TrackRecord&, uint8_t terminal);
    std::optional<ServerClose> AfterLostLink(TrackRecord&, BillWatch&, bool printsHere);
    ServerClose CloseUnprinted(TrackRecord&);
    ServerClose Conclude(TrackRecord&, const BillWatch&);

    // For an older server: PlainServer.cpp
    ServerClose SettleAtItsPrinter(TrackRecord& part, uint16_t document);
    ServerClose CloseAtCounter(TrackRecord& part, TrackRecord rest, uint16_t document);

    Hold InHand;
    Hold Divided;            // a table, while guests who share a part of it pay at the counter
    bool ClosesPart = false; // and the rest of its bill stays open
    BillKey Target{}, AskedTarget{};
    uint16_t SignedOn = 0;
};

ServerBillDesk& ServerBills();
