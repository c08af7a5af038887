// What can be programmed of an item, by number: many items get the same fields, and keep the others.
#pragma once

#include "core/BitField.h"
#include "data/items/PluRecord.h"

#include <bitset>

namespace ItemField {
enum : uint8_t {
    Weight,
    ShareOnBill,
    EndOfMeal,
    OnReporting,
    NoKitchenSplit,
    NoZeroPrice,
    NoExtraCombo,
    Dispencer,
    OpenText,
    Favorite,
    ExtraPriceIncluded,
    OpenPrice,
    NotOnHandhelds,
    StockLock,
    Disabled,
    StockAutoReset,
    Tare,
    Printers = 18, // 32 of them
    Prices = 50,   // by price level
    Cost = 56,
    Commission,
    Taxes, // by price level; the first also tells whether it is free of tax
    StockMode = 64,
    StockQuantity, // these two stand in the stock, not in the record
    StockMinimum,
    Priority = 68,
    KeyStyle,
    ScaleMode,
    Note,
    TimerMode,
    Menus,      // by menu set
    Lists = 81, // by link
    TareValue = 92,
    Count
};
} // namespace ItemField

using ItemFieldSet = std::bitset<ItemField::Count>;

BitField ItemField_Place(int id); // without bits: it has none in the record
int32_t ItemField_Get(const PluRecord&, int id);
void ItemField_Set(PluRecord&, int id, int32_t value); // as many of its bits as the field has

// The other price lists go on with the first one's VAT, and while the item is being made with its price, except where
// they differed from it before.
void ItemFields_FollowFirstPrice(PluRecord&, const PluRecord& before, bool isBeingMade);
bool ItemFields_HasPrice(const PluRecord&); // else it was saved too early, and is still being made

// Lists only between plain items: the links of all others are chains or groups.
void ItemFields_Copy(PluRecord& to, const PluRecord& from, const ItemFieldSet&);
ItemFieldSet ItemFields_Agreeing(const PluRecord&, const PluRecord&);
