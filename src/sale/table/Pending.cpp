#include "sale/table/OpenTable.h"
#include "sale/table/SendOrder.h"
#include "sale/table/StoreTable.h"

TableOpened Table_Open(Sale&, uint8_t) { return TableOpened::KindNotAllowed; }
bool Reg_SelectMenuSet(Sale&) { return false; }
void Reg_GuestText(TrackRecord&) {}
bool Reg_SendOrder(Sale&, bool) { return true; }
StoreStep Reg_StoreTable(Sale&) { return StoreStep::NotNow; }
