// What the keys of the sales screen do, one function for each. False: refused, and said so; the key page stays then.
#pragma once

#include "sale/screen/Sale.h"

// Rows of the bill
bool Reg_TouchRow(Sale&); // the line is the event's argument
bool Reg_ScrollKey(Sale&);
bool Reg_HoldAndFireKey(Sale&);
bool Reg_SeatKey(Sale&);
bool Reg_ToggleMarkedRowsPrint(Sale&); // whether the kitchen gets them
bool Reg_QuantityKey(Sale&);
bool Reg_SubtotalKey(Sale&);
bool Reg_AdjustmentKey(Sale&); // discounts and surcharges
bool Reg_PromotionKey(Sale&);

// How the till sells
bool Reg_PriceListKey(Sale&);
bool Reg_FlagKey(Sale&); // single items, training
bool Reg_TipsKey(Sale&);
bool Reg_ItemInfoKey(Sale&);
bool Reg_NamedReceiptKey(Sale&);
bool Reg_DrawerKey(Sale&);
bool Reg_ReprintKey(Sale&); // orders, or the last document
bool Reg_ReprintLastDocument(Sale&);

// Ends of a bill, and what leads to another one
bool Reg_PaymentKey(Sale&);
bool Reg_MealVoucherKey(Sale&);
bool Reg_ChooseMealVoucher(Sale&); // the event then names its payment
bool Reg_DocumentKey(Sale&);
bool Reg_RefundKey(Sale&);
bool Reg_TrackKey(Sale&);
bool Reg_OpenTypedTable(Sale&, uint8_t kind);
bool Reg_StoreKey(Sale&);
bool Reg_ClearKey(Sale&); // the entry, the marked rows, or the whole bill

// Everything that was sold must have its parts, its weight and its price. False also after a weight: the guest sees the
// new total before he pays it.
bool Bill_IsComplete(Sale&);
bool Bill_HasPrices(Sale&); // no timer runs, and nothing is still to be weighed: it asks for that
