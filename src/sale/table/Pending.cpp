#include "sale/table/OpenTable.h"
#include "sale/table/OwnBillDesk.h"

#include "data/bill/TrackRecord.h"

TableOpened Table_Open(Sale&, uint8_t) { return TableOpened::KindNotAllowed; }
bool Reg_SelectMenuSet(Sale&) { return false; }
void Reg_GuestText(TrackRecord&) {}

bool OwnBillDesk::Void(TrackRecord&) { return false; }
uint16_t OwnBillDesk::Split(BillKey, int) { return 0; }
uint16_t OwnBillDesk::Rejoin(BillKey, uint16_t, TrackRecord&) { return 0; }
bool OwnBillDesk::Link(LinkAction, std::span<const uint16_t>) { return false; }
