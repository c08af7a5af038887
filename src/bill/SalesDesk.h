// What the sales screens ask of a desk besides. Bills() is the same one. Whoever stands before the till is told why
// something is refused.
#pragma once

#include "bill/BillDesk.h"
#include "core/Hook.h"
#include "core/Stringx.h"

#include <optional>

struct DocumentRecord;
struct PrintOutcome;
class CDocumentCursor;

// NoStock: the rows are marked. InUse: the operator was told. NothingDone: the bill is as it was.
enum class OrderAnswer : uint8_t { NotStored, Stored, NoStock, InUse, NothingDone };

enum class CloseAnswer : uint8_t { Refused, Closed, AskSeat }; // AskSeat: the hotel wants to know more

class SalesDesk : public BillDesk {
public:
    virtual OrderAnswer SendOrder(TrackRecord&) = 0; // stored first; then the kitchen hears of it
    // And stores it. Gives a printer that failed; one without a name: it could not be stored.
    virtual std::optional<Stringx> OrderWhatIsNew(TrackRecord&) = 0;
    virtual PrintOutcome Reprint(TrackRecord&) = 0; // for the kitchen, the whole order
    virtual bool Drop(TrackRecord&) = 0;            // nothing is left of it: its file goes without a trace in the books

    virtual MoveAnswer MoveRows(TrackRecord& part, BillKey target) = 0; // that is split off
    virtual BillKey Reserved(BillKey asked) const { return asked; }     // by CanMoveOrJoin: a server may choose another
    virtual void TellMove(TrackRecord&, const Stringx& /*from*/, const Stringx& /*to*/) {} // to the kitchen
    virtual void Unlock(BillKey key, uint16_t /*manager*/) { Release(key); }               // whoever works on it
    virtual bool StopTimer(BillKey) = 0;                                                   // of its courses

    // A document is made of the bill. What can refuse it comes before the kitchen begins to cook.
    virtual bool BooksAreReady(const TrackRecord&) { return true; }
    virtual bool GetReady(TrackRecord&, const DocumentRecord&) { return true; }
    virtual CloseAnswer Close(TrackRecord&, const CDocumentCursor&) = 0;  // after a pre-bill it stays open
    virtual bool ClosePart(TrackRecord part, const CDocumentCursor&) = 0; // that is paid by itself
    virtual bool CloseRefund(TrackRecord&) = 0;
    virtual bool StoreSeats(TrackRecord&) { return true; } // before one of them pays
    virtual bool EndSeats(TrackRecord&) = 0;               // all have paid

    // Numbers of new bills; 0: there is none, or the bill gets it when it is opened
    virtual uint16_t NextTable(uint8_t /*kind*/) { return 0; }
    virtual uint16_t NextCounterSale() = 0;
    virtual void CountCounterSale() {} // that was closed

    // With his sale at the counter. In use: he works at another till. His hours begin if he is there himself.
    virtual OpenAnswer SignOn(uint16_t waiter, bool isThere) = 0;
    virtual void SignOff(uint16_t /*waiter*/) {}
    virtual void ForgetCounterSale(uint16_t /*waiter*/) {} // if it is empty: it would come back with the next log-in
    // A server may have one, though the power took its answer.
    virtual bool HasTakenSince(uint16_t /*order*/) { return false; }
    virtual void BookVoucher(uint16_t waiter, uint16_t discount, int32_t value) = 0; // for a guest's next visit
};

SalesDesk& Sales();                    // of this till
inline Hook<SalesDesk*> SalesAtServer; // null: this till keeps its bills itself
