// Tables: the bill of one is opened, moved to another one, or joined with it.
#pragma once

#include "bill/BillDesk.h"
#include "core/Stringx.h"
#include "data/records/Reservations.h"
#include "sale/screen/Sale.h"

enum class TableOpened : uint8_t {
    Yes = 0,
    Refused = 1,
    NotAllowed = 2,
    InUse = 4, // by another waiter: the event's capture text says who
    ServerBusy = 5,
    KindNotAllowed = 6,
    OutOfRange = 7
};
// The number is the one typed; with rows the bill moves or joins. The guests are those who have booked the table and
// sit down now.
TableOpened Table_Open(Sale&, uint8_t kind, const ReservationRecord* guests = nullptr);
bool Table_IsInRange(uint8_t kind, uint32_t number); // the shop has it, or somebody sits there
void Table_Leave(const TrackRecord&);                // others may open it; one without rows is forgotten
bool Table_PutAway(TrackRecord&); // one without rows; what was taken back stays in the books. False: not now

bool Track_IsKept(BillKey);             // its pre-bill is out: some waiters may not touch it any more
bool Table_Take(TrackRecord&, BillKey); // opens it for the bill's operator, without a screen; false: refused
void Table_AskGuest(TrackRecord&);      // his name, where the kind of bill wants one
void Table_TellHolder(BillKey);         // who keeps it from this waiter
Stringx Table_Label(BillKey);           // "T #12"
TableOpened Table_TakesMore(BillKey target,
                            const TrackRecord&); // may these rows come to its guests? Refused: it says why
bool Table_ConfirmMove(BillKey from, BillKey to);

// What a kind of bills brings along: its prices, and for a new bill its menu and its macro.
void TrackSetup_Select(Sale&, uint8_t kind, bool isStored);

bool Reg_SelectMenuSet(Sale&, bool ofTable = false); // typed, or of the key; false: the waiter doesn't have it
void Reg_GuestText(TrackRecord&);
