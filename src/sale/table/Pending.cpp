#include "sale/table/OwnBillDesk.h"
#include "sale/table/SendOrder.h"
#include "sale/table/StoreTable.h"

#include "data/bill/TrackRecord.h"

bool Reg_SendOrder(Sale& sale, bool) { return sale.Bill.RowCount == 0; }
StoreStep Reg_StoreTable(Sale&) { return StoreStep::NotNow; }

bool OwnBillDesk::Void(TrackRecord&) { return false; }
uint16_t OwnBillDesk::Split(BillKey, int) { return 0; }
uint16_t OwnBillDesk::Rejoin(BillKey, uint16_t, TrackRecord&) { return 0; }
bool OwnBillDesk::Link(LinkAction, std::span<const uint16_t>) { return false; }
