// Promotions find what on the bill earns a better price.
#pragma once

#include "data/promotions/GivenPromotions.h"
#include "sale/screen/Sale.h"

// False: the operator was asked to choose, and did not, or what is to be paid now has no room for them.
bool Promotions_RunAutomatic(Sale&, bool pays);
bool Promotions_RunChosen(TrackRecord&, uint16_t promotion); // false: no room, nothing has changed

// False: the bill has no room for them, and nobody should pay it so.
bool Promotions_Reckon(TrackRecord&);      // the automatic ones anew, without a question
bool Promotions_GiveUnseen(TrackRecord&);  // the same to a bill that is on no screen here
void Promotions_KeepChanged(TrackRecord&); // of a stored bill, if they would save its guests less by now

// Whoever orders at a table, or with his part of its bill, sees at once what it costs. At the counter that begins with
// the subtotal or the money.
bool Promotions_AreShownAtOnce(const TrackRecord&);
void Promotions_TellAtCounter(TrackRecord&); // what the guest will pay
bool Promotions_KeepTold(TrackRecord&);      // true: its hour is over since, and he pays no more

// Before the next document: what they take off a pre-bill since, which the guest may have paid. Late discounts are told
// once, when he pays.
void Promotions_TellLost(TrackRecord&, bool isPaid = true);
int32_t Promotions_SavedOnTold(const TrackRecord&); // of what they take off its lines: on those of the pre-bill
void Promotions_FollowPreBill(TrackRecord&);        // which a handheld has made of a copy of the bill

void Promotions_GivePoints(TrackRecord&);                                     // anew, and all prices stay
bool Promotions_TellsOffersForMembers(const TrackRecord&, uint8_t level = 0); // above this one; they are on the bill
bool Promotions_HasOffersForMembers(TrackRecord);                             // those of this hour would be given
bool Promotions_EarnsOffersForMembers(const TrackRecord&);    // the same, and the bill says nothing of them yet
void Promotions_KeepPaid(TrackRecord&);                       // until more is ordered
void Promotions_Divide(TrackRecord& part, TrackRecord& rest); // who stays may order more
void Promotions_TakeBack(TrackRecord&);                       // those that can be had anew
void Promotions_GiveAgain(TrackRecord&, const std::vector<LostPromotion>&); // for what is left of their items
void Promotions_GiveAnew(TrackRecord&, const std::vector<uint8_t>& groups); // some of whose items have changed

// The guest pays the same whether he had his discount, or took it away, before the happy hour or after it.
void Promotions_FollowDiscounts(TrackRecord&, const TrackRecord& before);

// A key that works on the last line finds it as it was entered, not cut into what earned something and the rest.
void Promotions_Lift(TrackRecord&);
void Promotions_TakeSubtotal(const TrackRecord&); // its last row: "make it twelve" still finds the six as entered
