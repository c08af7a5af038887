// The key page of the sales screen, and what stands beside its keys.
#pragma once

#include "data/keys/KeypadLayout.h"
#include "sale/screen/Sale.h"

bool SalesPage_Show(Sale&, uint32_t request); // see KeyPage; false: there is no such page, the one before stays
void SalesPage_Redraw(Sale&);                 // after something else covered it
void SalesPage_PlaceView(Sale&);              // order list and number field, where the page wants them

bool Reg_ShowKeyPage(Sale&); // first page of the key's group
bool Reg_LinkPageKey(Sale&); // a page of functions, the tables, another kind of bills

void Reg_PlaceNumberField(const KeypadLayoutRecord&, Point, bool isHidden = false); // what is typed stays
