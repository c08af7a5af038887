/*
 * Log-on succeeds at once here, closing a bill gets no answer, and voiding fails.
 */
#include "net/client/ClosedBills.h"
#include "net/client/ServerLink.h"

bool ServerLink::LogOn() { return true; }

ServerClose Client_CloseBill(TrackRecord&, uint16_t) { return ServerClose::NoAnswer; }
bool Client_VoidBill(const TrackRecord&, bool) { return false; }
