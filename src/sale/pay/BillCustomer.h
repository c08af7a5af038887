// The customer of a bill: discount, VAT and card go with it.
#pragma once

#include "data/records/Customers.h"
#include "sale/screen/Sale.h"

enum class Assigned : uint8_t { Yes = 0, DiscountDoesNotFit = 1, NotFound = 3, Cancelled = 4, OpensAccount = 57 };
Assigned Reg_AssignCustomer(Sale&);                          // of the number or code typed, of the key, or chosen
void Bill_TakeCardOffers(TrackRecord&);                      // those for members, and points
void Bill_EndCardOffers(TrackRecord&, uint8_t level);        // the guest has no card after all (0), or a lower one
void Bill_GreetRegular(TrackRecord&);                        // who has booked gets what the Customer key gives
bool Bill_IsOnlyNamed(const TrackRecord&);                   // has a customer, or his card, and no order
void Bill_NameGuest(TrackRecord&, const TrackHeader& named); // as that one is, unless it has its own
void Customer_RemoveFromBill(Sale&);
bool Bill_IsForRegular(const TrackRecord&); // has what a customer is given
void Bill_ForgetCustomer(TrackRecord&);     // what he has been given stays

// False: the points went elsewhere meanwhile, or so many are about to, and the discount is gone, too.
bool Fidelity_HasPoints(TrackRecord&, int aboutToGo = 0);
bool Fidelity_IsCovered(TrackRecord&); // nor do they pay what a deposit has paid already
bool Fidelity_OfferDiscount(Sale&);    // the points of the bill's card as money; false: the payments do not cover it
