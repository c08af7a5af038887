// Where the bills of handhelds are kept: in the till's own files, or on the server. The till's own screen may have
// another bill in hand meanwhile, and nobody can be asked or told to wait.
#pragma once

#include "bill/BillDesk.h"
#include "handheld/orders/BillSplit.h"
#include "handheld/protocol/HxuFrame.h"

enum class Kept { No, Yes, NoStock, NoAnswer }; // NoAnswer: the server was lost, and may have it or not

class HandheldDesk {
public:
    virtual ~HandheldDesk() = default;
    virtual OpenAnswer Open(BillKey, const Holder&, TrackRecord&) = 0;
    virtual void Release(BillKey, const Holder&) = 0;
    virtual bool Knows(const Holder&, uint16_t /*order*/) { return false; } // it is stored, unheard by its terminal
    virtual Kept Store(TrackRecord&, const Holder&, uint16_t order) = 0;
    virtual void Complete(TrackRecord&, const Holder&) = 0; // what is stored goes to the kitchen, is closed, and let go
    virtual Kept Void(TrackRecord&, const Holder&) = 0;     // nothing is left of it but its history
    virtual bool IsWithKitchen(TrackRecord&) { return true; } // or will be: nobody pays for what nobody makes
    virtual Kept Close(const HxuOrder&, BillParts&, const Holder&, uint16_t order) = 0;
    // Nothing: the server was lost, and may have moved it or not.
    virtual std::optional<MoveAnswer> Move(TrackRecord&, BillKey target, const Holder&, uint16_t order) = 0;
    virtual void CallNextCourse(TrackRecord&, const Holder&) = 0; // and lets the bill go

    virtual void TellMove(TrackRecord&, const Stringx& /*from*/, const Stringx& /*to*/) {} // to the kitchen
    virtual uint8_t KindOf(const HxuFrameHeader&, const HxuOrder&) const = 0;              // of the bill that is paid
    virtual HxuStatus WhyOpen() const = 0; // when it could not be closed
};

HandheldDesk& HandheldBills();

Holder Holder_Of(const HxuFrameHeader&, uint16_t waiter);
bool HandheldBill_CanBeAt(BillKey); // a terminal can name any number
// Of joined tables the one with the bill. Nothing is held unless it is New or Loaded.
OpenAnswer HandheldBill_Open(BillKey, const Holder&, TrackRecord&);
void HandheldBill_Leave(const HxuFrameHeader&); // the table that its terminal names
// What a terminal shows may be old: its lock ends with the link to the server, or when a manager takes it.
void HandheldBill_NoteShown(const HxuFrameHeader&, const TrackRecord&);
void HandheldBill_ForgetShown(const HxuFrameHeader&);
bool HandheldBill_IsAsShown(const HxuFrameHeader&, const HxuOrder&, const TrackRecord&);
