// Where the tills of a shop find each other, and who this one is among them. Several tills can run on one computer:
// the registry's key "Comm\PosLink" then tells what is otherwise fixed (Server, Port, ServicePort, Node).
#pragma once

#include "link/protocol/Frame.h"

NetAddress PosLink_ServerAddress(); // as this till reaches it
NetAddress PosLink_ShopServer();    // as a client reaches it, whatever this till is now
uint16_t PosLink_ServicePort();
NodeId PosLink_OwnNode();
bool PosLink_SharesComputer(); // with other tills
