// Nobody on the tills' ports proves who he is, so his address decides. The registry's key "Comm\PosLink" can name who
// is heard: Tills on the server's port, ServicePeers for the jobs of a service tool. Each is a list such as
// "192.168.1.7; 10.8.0.0/24". Without one it is the shop's own network, and all that no router brings in from outside.
#pragma once

#include "platform/Socket.h"

bool PosLink_AdmitsTill(const NetAddress&);
bool PosLink_AdmitsTool(const NetAddress&);

bool NetAddress_IsThisMachine(const NetAddress&);
