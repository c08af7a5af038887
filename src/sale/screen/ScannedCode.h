// A text from a reader: a card, a meal voucher, a coupon, a table, a waiter or an item.
#pragma once

#include "sale/screen/Sale.h"

bool Reg_ScannedCode(Sale&);             // it is the event's capture text
bool Coupon_Pays(std::string_view code); // one of the shop's own, where it takes them as payments
bool Reg_CheckCardRow(Sale&);            // shows what is left on the card of a marked payment; false: there is none
