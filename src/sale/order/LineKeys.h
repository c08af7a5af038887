// The keys that add lines to the bill. What they refuse, they say.
#pragma once

#include "sale/order/OrderLine.h"
#include "sale/screen/Sale.h"

// All keyboard lines go through here: adds the line at the till's price level and shows it.
LineResult Order_AddLineChecked(Sale&, LineKind, uint16_t row = LineRequest::AtEnd);

// Says why a line was refused; what names the thing that is missing.
void Order_TellRefusal(LineResult, const char* what);

bool Reg_GroupKey(Sale&);
bool Reg_CoversKey(Sale&);
void Reg_CookingInstructionKey(Sale&);
bool Reg_ModifierKey(Sale&, uint16_t keyLayer, bool anyItem);
bool Reg_InfoLineKey(Sale&, bool afterItem);
void Reg_DayMenuKey(Sale&);
void Track_AddChargeRow(TrackRecord&, uint16_t charge);
