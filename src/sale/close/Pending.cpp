#include "sale/close/Closing.h"

bool BookBill(TrackRecord&, const Booking&) { return true; }
PrintResult SendToKitchen(TrackRecord&, KitchenTicket) { return PrintResult::Printed; }
bool OpenDrawerFor(const TrackRecord&, const DocumentRecord&, DrawerMoment) { return false; }
void PrepareCopy(TrackRecord&, const DocumentRecord&, bool) {}
bool PrintChangeSlip(const TrackRecord&, const DocumentRecord&) { return false; }
