#include "net/client/ServerLink.h"

ServerLink& Server() {
    static ServerLink link;
    return link;
}
