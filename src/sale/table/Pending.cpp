#include "sale/table/OpenTable.h"
#include "sale/table/SendOrder.h"
#include "sale/table/StoreTable.h"

#include "data/bill/TrackRecord.h"

TableOpened Table_Open(Sale&, uint8_t) { return TableOpened::KindNotAllowed; }
bool Reg_SelectMenuSet(Sale&) { return false; }
void Reg_GuestText(TrackRecord&) {}
bool Reg_SendOrder(Sale& sale, bool) { return sale.Bill.RowCount == 0; }
StoreStep Reg_StoreTable(Sale&) { return StoreStep::NotNow; }
