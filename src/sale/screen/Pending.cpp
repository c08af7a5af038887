#include "sale/screen/OrderView.h"

void OrderView_Refresh(Sale&) {}
void OrderView_UpdateBalance(Sale&) {}
