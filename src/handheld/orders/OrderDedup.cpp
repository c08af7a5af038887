/*
 * Remembers the last order of each terminal, so that one sent twice can be recognised, even after
 * a restart. HxuOrderDedup_Announce saves the order with a checksum of the stored bill before the
 * bill changes, and HxuOrderDedup_Record ends it. If the program stops between the two,
 * HxuOrderDedup_Load settles it by that checksum. Orders that the server left unanswered are kept
 * in memory only, in Unheard, and come first when a terminal's last order is looked up.
 */
#include "handheld/orders/OrderDedup.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "platform/Clock.h"
#include "sale/table/TableJoin.h"

#include <algorithm>
#include <map>

namespace {

// Goes to disk as it stands, 6 + 6 + 4 = 16 bytes without padding. LoadOlder reads files made of
// these, so the layout must stay.
struct [[gnu::packed]] OrderNumber {
    std::array<uint8_t, 6> Tag, Node;
    uint32_t Id;

    bool IsOf(const OrderNumber& other) const { return Tag == other.Tag && Node == other.Node; }
};

struct [[gnu::packed]] NamedOrder : OrderNumber {
    uint16_t Table, Content; // both 0: an older program has noted only the number

    // The test for a bare number looks at this entry, so the remembered order has to stand on the
    // left.
    bool IsSame(const NamedOrder& other) const {
        const bool isNumberAll = Table == 0 && Content == 0;
        return IsOf(other) && Id == other.Id && (isNumberAll || (Table == other.Table && Content == other.Content));
    }
};

template<class Order> struct [[gnu::packed]] ServedOrders {
    Order Last[100]; // the terminal that was heard last comes first
    Order InWork;    // id 0: none
    uint8_t Kind;
    uint16_t Number, CrcBefore; // of the bill that it goes onto
    uint16_t Crc;
};
ServedOrders<NamedOrder> Served{};

struct UnheardOrder {
    NamedOrder Order;
    TrackRecord Bill;
};
std::map<std::array<uint8_t, 6>, UnheardOrder> Unheard; // the last one of each terminal

Path ServedFile() { return DataFolder(DataFolders::Tracks) + "\\Handhelds.bin"; }

NamedOrder Named(const HxuFrameHeader& head, const HxuOrder& order) {
    return {{head.Tag, head.Node, head.LinkId}, order.Number, HxuFrame_Crc16(BytesOf(order))};
}

// Null: it has sent none yet.
const NamedOrder* LastOfSameTerminal(const NamedOrder& order) {
    const auto unheard = Unheard.find(order.Node);
    // The map goes by node alone, so the tag is compared too: another terminal may have had this
    // node.
    if (unheard != Unheard.end() && unheard->second.Order.IsOf(order)) return &unheard->second.Order;
    const auto served = std::ranges::find_if(Served.Last, [&](const auto& last) { return last.IsOf(order); });
    return served == std::end(Served.Last) ? nullptr : served;
}

void EndWork(bool isServed) {
    if (isServed) {
        const auto isSame = [](const NamedOrder& last) { return last.IsOf(Served.InWork); };
        // The search ends before the last place, so a terminal that isn't found takes place 99,
        // that of the one heard longest ago. One found at place 3 moves to the front, and places 0
        // to 2 move back by one.
        const auto place = std::find_if(std::begin(Served.Last), std::end(Served.Last) - 1, isSame);
        std::rotate(Served.Last, place, place + 1);
        Served.Last[0] = Served.InWork;
    }
    Served.InWork = {};
    Record_Save(ServedFile(), Served); // on a full disk it is known until the next start
}

bool LoadOlder() {
    ServedOrders<OrderNumber> older{};
    if (!Record_Load(ServedFile(), older)) return false;
    const auto named = [](const OrderNumber& order) { return NamedOrder{order, 0, 0}; };
    std::ranges::transform(older.Last, Served.Last, named);
    Served.InWork = named(older.InWork);
    Served.Kind = older.Kind;
    Served.Number = older.Number;
    Served.CrcBefore = older.CrcBefore;
    return true;
}

} // namespace

void HxuOrderDedup_Load() {
    Served = {};
    // An id here means that the work was cut off. If the stored bill has another checksum than
    // before, the order got there and counts as served; otherwise it is dropped and can be sent
    // again.
    if ((Record_Load(ServedFile(), Served) || LoadOlder()) && Served.InWork.Id)
        EndWork(Table_StoredCrc({Served.Kind, Served.Number}) != Served.CrcBefore);
}

// Those of one terminal differ in the low byte. The high one tells it from another that bears the same name, or from
// itself when it counts anew.
uint16_t HxuOrder_Number(const HxuFrameHeader& head, Bytes content) {
    if (head.LinkId == 0) return 0;
    // Link id 300 with checksum 0xAB12 gives 300 % 255 + 1 = 46, so 0xAB2E. The low byte runs from
    // 1 to 255, which keeps the result from being 0.
    return static_cast<uint16_t>((HxuFrame_Crc16(content) & 0xFF00) | (head.LinkId % 0xFF + 1));
}

bool HxuOrderDedup_Find(const HxuFrameHeader& head, const HxuOrder& order) {
    const auto isIt = [named = Named(head, order)](const NamedOrder& last) { return last.IsSame(named); };
    return head.LinkId && std::ranges::any_of(Served.Last, isIt);
}

bool HxuOrderDedup_CountsAnew(const HxuFrameHeader& head, const HxuOrder& order) {
    const auto named = Named(head, order);
    const auto* last = LastOfSameTerminal(named);
    return head.LinkId && last && last->Id == named.Id && !last->IsSame(named);
}

void HxuOrderDedup_TableIsFree(const HxuFrameHeader& head) {
    constexpr uint16_t none = 0xFFFF;
    // The id stays and the table no longer fits, so HxuOrderDedup_Find misses the order and
    // HxuOrderDedup_CountsAnew takes it for a new one.
    for (NamedOrder& last : Served.Last)
        if (last.IsOf({head.Tag, head.Node, head.LinkId}) && last.Table == head.Value) last.Table = none;
}

void HxuOrderDedup_Announce(const HxuFrameHeader& head, const HxuOrder& order, BillKey bill) {
    if (head.LinkId == 0) return;
    Served.InWork = Named(head, order);
    Served.Kind = bill.Kind;
    Served.Number = bill.Number;
    // Has to be read before the bill is stored, or a restart would find no difference.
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

// The pointer leads into the map: it is good until HxuOrderDedup_Record erases the entry or
// HxuOrderDedup_KeepUnheard overwrites it.
const TrackRecord* HxuOrderDedup_Unheard(const HxuFrameHeader& head, const HxuOrder& order) {
    const auto last = Unheard.find(head.Node);
    const bool isIt =
        last != Unheard.end() && last->second.Order.Id == head.LinkId && !HxuOrderDedup_CountsAnew(head, order);
    return isIt ? &last->second.Bill : nullptr;
}

bool HxuOrderDedup_HasCalled(const HxuFrameHeader& head) {
    struct Call {
        uint32_t Id;
        uint16_t Table;
        WallTime At;
    };
    constexpr std::chrono::minutes patience{1};          // later the guests have eaten, and it is the next course
    static std::map<std::array<uint8_t, 6>, Call> calls; // the last one of each terminal
    const NamedOrder* order = LastOfSameTerminal({{head.Tag, head.Node, head.LinkId}, 0, 0});
    // A call with the id of the last order isn't numbered itself, so it is not taken for a
    // repeated one.
    const bool isNumbered = head.LinkId && order && order->Id != head.LinkId;
    const Call call{head.LinkId, head.Value, WallClock_Now()};
    // Noted whatever the answer is, so the minute runs from the latest call: numbered calls at 0,
    // 50 and 100 seconds are all one.
    const Call last = std::exchange(calls[head.Node], call);
    return isNumbered && last.Id == call.Id && last.Table == call.Table && call.At - last.At < patience;
}
