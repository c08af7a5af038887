#include "handheld/orders/OrderDedup.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "sale/table/TableJoin.h"

#include <algorithm>
#include <map>

namespace {

struct [[gnu::packed]] ServedOrders {
    struct [[gnu::packed]] Order {
        std::array<uint8_t, 6> Tag, Node;
        uint32_t Id;
        uint16_t Table, Content;

        bool operator==(const Order&) const = default;
        bool IsOf(const Order& other) const { return Tag == other.Tag && Node == other.Node; }
    };

    Order Last[100]; // the terminal that was heard last comes first
    Order InWork;    // id 0: none
    uint8_t Kind;
    uint16_t Number, CrcBefore; // of the bill that it goes onto
    uint16_t Crc;
} Served{};

struct UnheardOrder {
    ServedOrders::Order Order;
    TrackRecord Bill;
};
std::map<std::array<uint8_t, 6>, UnheardOrder> Unheard; // the last one of each terminal

Path ServedFile() { return DataFolder(DataFolders::Tracks) + "\\Handhelds.bin"; }

ServedOrders::Order Named(const HxuFrameHeader& head, const HxuOrder& order) {
    return {head.Tag, head.Node, head.LinkId, order.Number, HxuFrame_Crc16(BytesOf(order))};
}

// Null: it has sent none yet.
const ServedOrders::Order* LastOfSameTerminal(const ServedOrders::Order& order) {
    const auto unheard = Unheard.find(order.Node);
    if (unheard != Unheard.end() && unheard->second.Order.IsOf(order)) return &unheard->second.Order;
    const auto served = std::ranges::find_if(Served.Last, [&](const auto& last) { return last.IsOf(order); });
    return served == std::end(Served.Last) ? nullptr : served;
}

void EndWork(bool isServed) {
    if (isServed) {
        const auto isSame = [](const ServedOrders::Order& last) { return last.IsOf(Served.InWork); };
        const auto place = std::find_if(std::begin(Served.Last), std::end(Served.Last) - 1, isSame);
        std::rotate(Served.Last, place, place + 1);
        Served.Last[0] = Served.InWork;
    }
    Served.InWork = {};
    Record_Save(ServedFile(), Served); // on a full disk it is known until the next start
}

} // namespace

void HxuOrderDedup_Load() {
    Served = {};
    if (Record_Load(ServedFile(), Served) && Served.InWork.Id)
        EndWork(Table_StoredCrc({Served.Kind, Served.Number}) != Served.CrcBefore);
}

bool HxuOrderDedup_Find(const HxuFrameHeader& head, const HxuOrder& order) {
    return head.LinkId && std::ranges::count(Served.Last, Named(head, order));
}

bool HxuOrderDedup_CountsAnew(const HxuFrameHeader& head, const HxuOrder& order) {
    const auto named = Named(head, order);
    const auto* last = LastOfSameTerminal(named);
    return head.LinkId && last && last->Id == named.Id && *last != named;
}

void HxuOrderDedup_TableIsFree(const HxuFrameHeader& head) {
    constexpr uint16_t none = 0xFFFF;
    for (ServedOrders::Order& last : Served.Last)
        if (last.Tag == head.Tag && last.Node == head.Node && last.Table == head.Value) last.Table = none;
}

void HxuOrderDedup_Announce(const HxuFrameHeader& head, const HxuOrder& order, BillKey bill) {
    if (head.LinkId == 0) return;
    Served.InWork = Named(head, order);
    Served.Kind = bill.Kind;
    Served.Number = bill.Number;
    Served.CrcBefore = Table_StoredCrc(bill);
    Record_Save(ServedFile(), Served);
}

void HxuOrderDedup_Record(const HxuFrameHeader& head, bool isServed) {
    Unheard.erase(head.Node);
    if (head.LinkId != 0) EndWork(isServed);
}

void HxuOrderDedup_KeepUnheard(const HxuFrameHeader& head, const HxuOrder& order, const TrackRecord& bill) {
    if (head.LinkId != 0) Unheard.insert_or_assign(head.Node, UnheardOrder{Named(head, order), bill});
}

const TrackRecord* HxuOrderDedup_Unheard(const HxuFrameHeader& head, const HxuOrder& order) {
    const auto last = Unheard.find(head.Node);
    const bool isIt =
        last != Unheard.end() && last->second.Order.Id == head.LinkId && !HxuOrderDedup_CountsAnew(head, order);
    return isIt ? &last->second.Bill : nullptr;
}
