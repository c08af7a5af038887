// Small screens that open over the sale.
#pragma once

#include "sale/screen/Sale.h"

void OfferedRow_Screen(Sale&); // why the marked row is given away
void LastSale_Screen(Sale&);   // total and change, until a touch beside them
void ItemPhoto_Panel(Sale&);   // what the item of the event's key looks like, and costs
void CardBalance_Popup(Sale&); // of the event's card
