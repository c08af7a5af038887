// The totals of a bill. All of them follow from its rows.
#pragma once

#include "data/bill/TrackRecord.h"

// After every change of rows. May put payments and discounts on the whole bill behind the other rows.
int32_t Track_Unpaid(const TrackHeader&); // of a bill that is paid in parts the sum of all that are left
int32_t Bill_Payable(const TrackRecord&); // in all, without what is below the smallest coin
int32_t Part_ShareOf(const TrackHeader&, int32_t amount); // of what a divided table owes; on other bills all of it
void Track_Recompute(TrackRecord&);
void Track_UpdateVoucherExcess(TrackRecord&);     // what the last voucher pays too much
void Track_SetChange(TrackRecord&, bool hasCash); // with a tip from that, but without what is left of vouchers

// Something is hired, or weighed when it is fetched: what is paid now is a deposit.
bool Bill_CostsMoreLater(const TrackRecord&);

// Whether the row counts in the bill, or in the part that the guest of one seat pays.
bool Row_Counts(const TrackRecord&, const TrackRow&);
bool Row_IsOfPayer(const TrackRecord&, const TrackRow&); // not of a guest who has paid for himself, or will
// What a row that stands for the whole bill does to it: 1 adds, -1 subtracts.
int Row_BillSign(const TrackRow&);
bool Row_IsRounding(const TrackRow&); // to what can be paid
int32_t Row_Service(const TrackRow&); // what the whole bill is charged for service, delivery and the like; 0: nothing

void Track_SumRunningTotal(TrackRecord&); // of an offered bill: what it would have cost
void Track_SetServiceMode(TrackRecord&);
void Track_NameGiver(TrackRecord&); // of an offered bill: guests pay for some of it, and each gift bears his name
bool Row_IsGift(const TrackRecord&, const TrackRow&);  // and not for the staff's own use
void Track_TakeOverGift(TrackRecord&, TrackRow& line); // who makes it dearer answers for it
uint8_t Track_GiverOfAll(const TrackRecord&); // WaiterRoom: several have given lines away, and each answers for his
bool Track_HasOneGiver(const TrackRecord&);
uint8_t Row_BookedSlot(const TrackRecord&, const TrackRow&); // who has sold it, or given it away
void Track_MoveCoversToSecondTotal(TrackRecord&);
bool Track_CheckAmounts(TrackRecord&); // false: too much, or an item without its price, which is marked
