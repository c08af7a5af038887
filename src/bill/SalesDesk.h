// What the sales screen asks of a desk besides. Bills() is the same one.
#pragma once

#include "bill/BillDesk.h"
#include "core/Hook.h"

struct PrintOutcome;

// NoStock: the rows are marked. InUse: the operator was told. NothingDone: the bill is as it was.
enum class OrderAnswer : uint8_t { NotStored, Stored, NoStock, InUse, NothingDone };

class SalesDesk : public BillDesk {
public:
    virtual OrderAnswer SendOrder(TrackRecord&) = 0;      // stored first; then the kitchen hears of it
    virtual PrintOutcome Reprint(const TrackRecord&) = 0; // for the kitchen, the whole order
    virtual bool Drop(TrackRecord&) = 0; // nothing is left of it: its file goes without a trace in the books

    virtual MoveAnswer MoveRows(TrackRecord& part, BillKey target) = 0; // that is split off
    virtual BillKey Reserved(BillKey asked) const { return asked; }     // by CanMoveOrJoin: a server may choose another
    virtual void Unlock(BillKey key, uint16_t /*manager*/) { Release(key); } // whoever works on it

    // With his sale at the counter. In use: he works at another till.
    virtual OpenAnswer SignOn(uint16_t /*waiter*/) { return OpenAnswer::New; }
    virtual void SignOff(uint16_t /*waiter*/) {}
};

SalesDesk& Sales();                    // of this till
inline Hook<SalesDesk*> SalesAtServer; // null: this till keeps its bills itself
