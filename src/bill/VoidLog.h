// What was taken off a bill before the kitchen had it. Rows keep the quantity they had in RoundQuantity.
#pragma once

#include "data/bill/TrackRecord.h"

bool Track_LogVoids(TrackRecord&, std::span<const int> rows); // all or none; false: the log is full
// Of the marked items that the kitchen doesn't have. False: the log is full, and nothing is marked any more.
bool Track_LogQuantityReduction(TrackRecord&, uint16_t quantity, const std::function<bool(int row)>& counts = {});

void Track_TakeVoidLog(TrackRecord&, const TrackRecord& from); // of a copy that was worked on
int32_t Track_WithService(const TrackRecord&, int32_t amount); // a percentage of what the guest pays goes down with it
// Of a surcharge, or by a discount that stood on the pre-bill.
void Track_TellLowerCharge(TrackRecord&, const TrackRow& before, const TrackRow& now);
void Track_TellLateDiscounts(TrackRecord&);                           // the guest may have paid before he got them
void Track_TellLowerCharges(TrackRecord&, const TrackRecord& before); // that the guest may have paid, with fewer lines
void Track_LogFewerCovers(TrackRecord&, const TrackRow& before, const TrackRow& now);
// Added to a line that was made cheaper, or sold by another price list than the one that holds now.
void Track_TellCheapPieces(TrackRecord&, std::span<const TrackRow> line, int pieces, uint8_t priceList);
void Track_TellMoneyBack(TrackRecord&, const TrackRow& payment, uint32_t left = 0); // that lay in the drawer
bool Track_HasTakenBack(const TrackRecord&);                                        // before or after it was ordered
void Track_ForgetTakenBack(TrackRecord&);                                           // another bill tells of it

void Track_CountVoided(TrackRecord&, int slot, uint16_t quantity, int32_t amount); // for the waiter of that slot
void Track_CountVoided(TrackRecord&, uint16_t quantity, int32_t amount);           // for who works on it
