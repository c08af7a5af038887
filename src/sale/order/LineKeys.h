// The keys that add lines to the bill.
#pragma once

#include "sale/order/OrderLine.h"
#include "sale/screen/Sale.h"

// All keyboard lines go through here: adds the line at the price level of the till and says when the bill is full.
LineResult Order_AddLineChecked(Sale&, LineKind, uint16_t row = LineRequest::AtEnd);

bool Reg_GroupKey(Sale&);
bool Reg_CoversKey(Sale&);
void Reg_CookingInstructionKey(Sale&);
bool Reg_ModifierKey(Sale&, uint16_t keyLayer, bool anyItem);
bool Reg_InfoLineKey(Sale&, bool printed);
void Reg_DayMenuKey(Sale&);
void Track_AddChargeRow(TrackRecord&, uint16_t charge);
