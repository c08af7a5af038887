// Cards for a least consumption: what their guests don't drink is charged at the end.
#pragma once

#include "data/bill/TrackRecord.h"
#include "data/items/PluRecord.h"

// Guests of a divided table owe a part of it each.
int32_t DrinkCard_Worth(const TrackRecord&, const TrackRow&, const PluRecord&);
bool Track_SettleDrinkCards(TrackRecord&); // charges what was not drunk; false: there is no card

// The owner hears what they would have brought in.
void Track_TellLostCards(TrackRecord&, const TrackRecord& before);
int32_t DrinkCards_Charge(TrackRecord);   // what the bill would be charged for them
void Track_RenewCardCharge(TrackRecord&); // that of the pre-bill, when there is more or less on the bill
TrackRecord Track_AsIfSettled(TrackRecord);
int32_t Bill_Owed(const TrackRecord&); // what its guests are told while it is open: all parts, with those cards
