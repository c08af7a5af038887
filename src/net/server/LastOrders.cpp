#include "net/server/LastOrders.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"

namespace {

struct [[gnu::packed]] StoredOrder {
    NodeId Terminal;
    uint16_t Number;
};

Path OrdersFile() { return DataFolder(DataFolders::Tracks) + "\\Orders.bin"; }

} // namespace

// What was added last counts. A record that the power cut short is dropped with the others that are not needed any
// more.
LastOrders::LastOrders() {
    const auto file = File_Read(OrdersFile());
    if (!file) return;
    for (size_t at = 0; at + sizeof(StoredOrder) <= file->size(); at += sizeof(StoredOrder)) {
        StoredOrder order{};
        std::copy_n(file->data() + at, sizeof order, RoomOf(order).begin());
        ByTerminal[order.Terminal] = order.Number;
    }
    Buffer last;
    for (const auto& [terminal, number] : ByTerminal) {
        const StoredOrder order{terminal, number};
        last.insert(last.end(), BytesOf(order).begin(), BytesOf(order).end());
    }
    if (last.size() != file->size()) File_Replace(OrdersFile(), last);
}

void LastOrders::Put(const NodeId& terminal, uint16_t order) {
    ByTerminal[terminal] = order;
    File_Append(OrdersFile(), BytesOf(StoredOrder{terminal, order}));
}

void LastOrders::Note(const NodeId& terminal, uint16_t order) {
    if (order) Put(terminal, order); // an older till doesn't number them
}

void LastOrders::Forget(const NodeId& terminal) { Put(terminal, 0); }

bool LastOrders::Has(const NodeId& terminal, uint16_t order) const {
    const auto last = ByTerminal.find(terminal);
    return order && last != ByTerminal.end() && last->second == order;
}
