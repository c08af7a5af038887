#include "net/client/ClosedBills.h"
#include "net/client/Operators.h"
#include "net/client/ServerLink.h"

ServerLink& Server() {
    static ServerLink link;
    return link;
}

bool ServerLink::IsConnected() { return true; } // nobody to wait for
bool ServerLink::LogOn() { return true; }
void ServerLink::Serve() {}
bool PosLink_SendOperatorLogoff(uint16_t) { return false; }

ServerClose Client_CloseBill(TrackRecord&, uint16_t) { return ServerClose::NoAnswer; }
bool Client_VoidBill(const TrackRecord&, bool) { return false; }
