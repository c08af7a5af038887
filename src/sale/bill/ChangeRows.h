// Marked rows get another quantity or price, or are voided. What is refused changes nothing.
#pragma once

#include "data/bill/TrackRecord.h"

struct RegEntry;

enum class RowChange : uint16_t {
    Done = 0,
    PriceTooHigh = 6,
    NotAllowed = 14,
    GiftRefused = 17, // it would cost the house more, and the waiter may not give anything away
    NothingEntered = 37,
    OnlyNewRows = 50,  // the waiter may not touch those that are stored
    Refused = 70,      // also: the log of voids or orders is full
    BelowZero = 187,   // discounts would exceed what is left
    NotInStock = 998,  // the entry holds what there is
    NeedsWeight = 999, // the entry holds the row
    NothingChanged = 0x7FFF,
};

bool Track_CheckTotalsAfterChange(const TrackRecord&, uint16_t quantity); // of the marked rows, 0: voided
bool Track_CanVoidSent(const TrackRecord&);                               // false: a share of a divided row is marked
RowChange Track_UnmarkStoredRows(TrackRecord&); // Done: none was marked; NotAllowed: no other is
int Track_FindUnweighed(const TrackRecord&);    // the first marked item that has no weight yet, -1: none

// For all its pieces. More of what was weighed costs accordingly.
void Row_TakeTypedPrice(const TrackRecord&, TrackRow&, uint32_t amount);

// As entered. Parts of combo menus have no price of their own.
RowChange Track_ChangeMarkedRows(TrackRecord&, RegEntry&);

// The screen shows so many rows; so many are to be told to the kitchen.
RowChange Track_VoidMarkedRows(TrackRecord&, uint8_t visibleRows, uint8_t sentRows);
