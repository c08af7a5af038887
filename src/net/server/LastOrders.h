// The last order of each terminal that is stored. One that misses the answer asks for it, perhaps when the bill is paid
// and the server has been off since.
#pragma once

#include "link/protocol/Frame.h"

#include <map>

class LastOrders {
public:
    LastOrders(); // as the last run has left them

    void Note(const NodeId& terminal, uint16_t order); // once its bill is on the disk
    void Forget(const NodeId& terminal);               // its bill was taken back
    bool Has(const NodeId& terminal, uint16_t order) const;

private:
    void Put(const NodeId& terminal, uint16_t order);

    std::map<NodeId, uint16_t> ByTerminal;
};
