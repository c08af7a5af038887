// Nobody on the tills' ports proves who he is, so his address decides. The registry's key "Comm\PosLink" names who is
// heard: Tills on the server's port, ServicePeers for the jobs of a service tool. Each is a list such as
// "192.168.1.7; 10.8.0.0/24". Without one a till is heard from the shop's own network, and from all that no router
// brings in from outside; a service tool, which can read and delete much, is not heard at all.
#pragma once

#include "platform/Socket.h"

bool PosLink_AdmitsTill(const NetAddress&);
bool PosLink_AdmitsTool(const NetAddress&);
bool PosLink_AdmitsTools(); // any: else their port stays shut

bool NetAddress_IsThisMachine(const NetAddress&);
