// The item key: what is sold, how often, at which price, and all that the item asks for.
#pragma once

#include "sale/screen/Sale.h"

enum class ItemResult : uint8_t {
    Done = 0, // or cancelled
    NotFound = 1,
    BillFull = 3,
    Refused = 5,
    PriceTooHigh = 6,
    QuantityTooHigh = 7,
    NotInStock = 10, // the entry's quantity is what there is
    NeedsPrice = 11,
    PriceNotAllowed = 12,
    NoTare = 13,
    NoUnit = 14, // nothing says what the weight on a label counts
    DoneWithoutPrice = 19,
};
ItemResult Reg_EnterPlu(Sale&, bool composeMenus = true); // of the key, typed or chosen from the list

bool Reg_WeighAgain(Sale&);                          // the marked item; false: there is nothing to weigh
void Row_TellLowerKiloPrice(TrackRecord&, int item); // which was typed before this item got its weight
