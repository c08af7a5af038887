#include "net/client/Operators.h"
#include "net/client/ServerLink.h"

ServerLink& Server() {
    static ServerLink link;
    return link;
}

bool PosLink_SendOperatorLogoff(uint16_t) { return false; }
