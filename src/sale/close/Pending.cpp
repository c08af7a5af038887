#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Drawer.h"
#include "sale/close/Finalise.h"
#include "sale/close/OtherCloses.h"

bool BookBill(TrackRecord&, Booking) { return true; }
bool Books_AreReady(const TrackRecord&) { return true; }
PrintOutcome SendToKitchen(TrackRecord&, KitchenTicket) { return {PrintResult::Printed}; }
void PrepareCopy(TrackRecord&, const DocumentRecord&, bool) {}
bool PrintChangeSlip(TrackRecord&, const DocumentRecord&) { return false; }

void Drawer_Pay(int, const TrackRecord&) {}
void OpenDrawerFor(const TrackRecord&, const DocumentRecord&, DrawerMoment) {}

bool TrackQueue_Put(const TrackRecord&) { return false; }
bool TrackQueue_Start() { return false; }
void TrackQueue_Stop() {}
bool TrackQueue_IsRunning() { return false; }
bool TrackQueue_IsEmpty() { return true; }

Finalised Bill_Finalise(Sale&, uint16_t, FinaliseOptions) { return Finalised::No; }
bool Bill_AddTruncationRows(TrackRecord&) { return false; }
void Bill_ComputeCommissions(TrackRecord&) {}
void Bill_ShowLastTotals(int32_t) {}

SettledCheck SettledClose_CheckDocument(const TrackRecord&) { return SettledCheck::Fine; }
SettledCheck Bill_CloseSettled(TrackRecord&, const SettledClose&) { return SettledCheck::Fine; }
bool Track_CloseFromTerminal(TrackRecord&, uint16_t) { return false; }
bool Reg_CloseOnServerKey(Sale&) { return false; }
void Reg_EraseOrder(Sale&) {}
