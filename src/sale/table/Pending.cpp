/*
 * Refuses voiding, splitting, rejoining and linking: each method answers false or 0 and changes
 * nothing.
 */
#include "sale/table/OwnBillDesk.h"

#include "data/bill/TrackRecord.h"

bool OwnBillDesk::Void(TrackRecord&) { return false; }
uint16_t OwnBillDesk::Split(BillKey, int) { return 0; }
uint16_t OwnBillDesk::Rejoin(BillKey, uint16_t, TrackRecord&) { return 0; }
bool OwnBillDesk::Link(LinkAction, std::span<const uint16_t>) { return false; }
