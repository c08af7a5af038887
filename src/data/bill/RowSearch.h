// What a bill holds, and where. Places are row numbers, -1: nowhere.
#pragma once

#include "data/bill/TrackRecord.h"

bool Row_IsForBill(const TrackRow&);     // taken off all rows together, as for a regular: it stands behind them
bool Row_CameWithGuest(const TrackRow&); // that, or his card, which has paid nothing yet
bool Row_IsForCards(const TrackRow&);    // what a drink card charges beside the drinks
bool Row_IsPart(const TrackRow&);        // of a menu or a pair: it costs nothing, or a supplement
bool Payment_IsCard(const TrackRow&);    // by a prepaid card: the row has its number, not that of a payment
int Track_LastSold(const TrackRecord&);  // the last row that is neither that nor a payment

int Track_FindTypeBackward(const TrackRecord&, RowType, int from = RowRoom);
int Track_FindCovers(const TrackRecord&);
int Track_FindCoversFor(const TrackRecord&, uint32_t guests); // whose number changes; -1: some are new, and pay
int Track_FindOpenItemSurcharge(const TrackRecord&);          // weighed, but without its weight
bool Row_LacksPrice(const TrackRow&);
int Track_FindItemNeedingPrice(const TrackRecord&); // or whose timer still runs
int Track_FirstUnsavedRow(const TrackRecord&);
bool Row_IsStored(const TrackRecord&, int row); // it was there when the bill was recalled

bool Track_AnySeat(const TrackRecord&);
bool Track_HasOpenCombo(const TrackRecord&);
bool Track_HasEndOfMeal(const TrackRecord&);       // an item that ends a meal
bool Track_AllRowsVatExcluded(const TrackRecord&); // all offered or lost
bool Track_NoSubtotalDiscount(const TrackRecord&);

uint32_t Track_HighestMenuNumber(const TrackRecord&);
int Track_SetMenuOf(const TrackRecord&, const TrackRow& part); // -1: it is part of none
int Track_PricedRow(const TrackRecord&, int item); // of what is part of a set menu or a pair, which has the price
int64_t Track_LastItemNet(const TrackRecord&);     // the last line with all that was added to it and taken off

// The row that a discount or surcharge entry is for, or one of these.
constexpr int LineBefore = 0xFFFE;
constexpr int NothingToDiscount = 0xFFFF;
int Track_FindDiscountTarget(const TrackRecord&);
