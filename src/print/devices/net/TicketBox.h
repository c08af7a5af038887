// The box that puts a receipt printer on the network.
#pragma once

#include "print/devices/net/NetworkBox.h"

class _CDev_VardoVoip : public NetworkBox {
public:
    _CDev_VardoVoip();

    bool Close() override;  // false also when the echo that the start asked for stays out
    bool EchoCheck(int ms); // the box sends it back once all that came before has gone through
};
