// The order of a handheld goes onto its bill. Rows that are there stay what they are, with all that the terminal can't
// see; what it adds is entered as at the till.
#pragma once

#include "handheld/protocol/HxuOrder.h"

enum class ImportResult { Done, NoRoom, SoldOut, Refused };

struct ImportedOrder {
    ImportResult Result;
    std::vector<HxuOrderRow> Payments;  // to be added when promotions and charges are on the bill
    std::vector<uint8_t> ChangedGroups; // of promotions: an item has another price, or is offered
};

// The bill changes only when that is done. What the order takes back is still on it then, and marked.
ImportedOrder HxuOrder_ImportRows(const HxuOrder&, TrackRecord&);
bool HxuOrder_TakesAllBack(const HxuOrder&, TrackRecord);
ImportResult HxuOrder_VoidCancelled(TrackRecord&); // NoRoom: in the bill's logs

// Without an amount they pay what is due. False: all is paid, or that payment needs a till.
bool HxuOrder_AddPayments(const HxuOrder&, std::span<const HxuOrderRow> payments, TrackRecord&);
