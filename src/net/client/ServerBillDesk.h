// The stored bills of a till that has a server. While the link is down the till waits; when the server is back, the
// bill in hand is compared with the server's, so that no row is lost and none is ordered twice.
#pragma once

#include "bill/BillDesk.h"
#include "data/bill/TrackRecord.h"
#include "net/client/ClosedBills.h"

#include <optional>

class BillWatch;

enum class OrderAnswer : uint8_t { NotStored, Stored, NoStock }; // NoStock: the rows are marked

class ServerBillDesk : public BillDesk {
public:
    OpenAnswer Open(BillKey, const Holder&, TrackRecord&) override; // number 0: the server gives one
    void Release(BillKey) override;
    bool Store(TrackRecord&) override; // waits until the kitchen has what is due
    MoveAnswer CanMoveOrJoin(const TrackRecord&, BillKey target) override;
    MoveAnswer MoveOrJoin(TrackRecord&, BillKey target) override;
    bool Void(TrackRecord&) override;
    uint16_t Split(BillKey, int parts) override;
    uint16_t Rejoin(BillKey, uint16_t parts, TrackRecord&) override;
    bool Link(LinkAction, std::span<const uint16_t> tables) override;

    OrderAnswer SendOrder(TrackRecord&); // and lets the bill go; the kitchen gets it afterwards
    bool Reprint(TrackRecord&);          // the whole order once more
    bool Drop(TrackRecord&);             // nothing is left of it
    ServerClose Close(TrackRecord&, uint16_t document);
    MoveAnswer MoveRows(TrackRecord& part, BillKey target); // that is split off

    OpenAnswer SignOn(uint16_t waiter); // with his sale at the counter; in use: he works at another till
    void SignOff(uint16_t waiter);
    BillKey Reserved() const { return Target; } // by CanMoveOrJoin: the server may have chosen another number
    std::optional<BillKey> OpenBill() const;
    void Doubt() { InHand.IsLocked = false; } // the server's bill may have changed
    OpenAnswer TakeAgain();                   // after a log-on

private:
    struct Hold {
        BillKey Bill{};
        uint16_t Waiter = 0;
        uint32_t Stored = 0;               // a checksum of its rows on the server, 0: it isn't there
        bool IsLocked = false;             // without a break since then
        std::optional<TrackRecord> Sent{}; // but the answer was lost
    };
    enum class Standing : uint8_t { NotAvailable, Same, Changed };

    Standing Reconcile(TrackRecord&);
    void Take(const TrackRecord& stored);
    std::optional<uint32_t> Keep(TrackRecord&, uint8_t ticket);
    bool NoteSplitOff(const TrackRecord& part);
    void TakeRest(const TrackRecord&);
    ServerClose CloseAs(TrackRecord&, uint16_t document);
    std::optional<ServerClose> CloseOnPaper(TrackRecord&, uint8_t terminal);
    std::optional<ServerClose> AfterLostLink(TrackRecord&, BillWatch&, bool printsHere);
    ServerClose CloseUnprinted(TrackRecord&);
    ServerClose Conclude(TrackRecord&, const BillWatch&);

    // For an older server: PlainServer.cpp
    ServerClose SettleAtItsPrinter(TrackRecord& part, uint16_t document);
    ServerClose CloseAtCounter(TrackRecord& part, TrackRecord rest, uint16_t document);

    Hold InHand;
    bool ClosesPart = false; // and the rest of its bill stays open
    BillKey Target{}, AskedTarget{};
    uint16_t SignedOn = 0;
};

ServerBillDesk& ServerBills();
