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

        bool IsOf(const Order& other) const { return Tag == other.Tag && Node == other.Node; }
    };

    Order Last[100]; // the terminal that was heard last comes first
    Order InWork;    // id 0: none
    uint8_t Kind;
    uint16_t Number, CrcBefore; // of the bill that it goes onto
    uint16_t Crc;
} Served{};

struct UnheardOrder {
    uint32_t Id;
    TrackRecord Bill;
};
std::map<std::array<uint8_t, 6>, UnheardOrder> Unheard; // the last one of each terminal

using TerminalId = std::pair<std::array<uint8_t, 6>, std::array<uint8_t, 6>>; // its tag and node
struct SentOrder {
    uint32_t Id;
    uint16_t Table;
};
std::map<TerminalId, SentOrder> Sent; // the last one of each terminal since the start

Path ServedFile() { return DataFolder(DataFolders::Tracks) + "\\Handhelds.bin"; }

ServedOrders::Order OrderIn(const HxuFrameHeader& head) { return {head.Tag, head.Node, head.LinkId}; }

bool HasLastNumber(const HxuFrameHeader& head) {
    const auto isSame = [&](const ServedOrders::Order& last) {
        return last.IsOf(OrderIn(head)) && last.Id == head.LinkId;
    };
    return head.LinkId != 0 && std::ranges::any_of(Served.Last, isSame);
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

bool HxuOrderDedup_Find(const HxuFrameHeader& head, uint16_t table) {
    return HasLastNumber(head) && !HxuOrderDedup_CountsAnew(head, table);
}

bool HxuOrderDedup_CountsAnew(const HxuFrameHeader& head, uint16_t table) {
    const auto last = Sent.find({head.Tag, head.Node});
    return head.LinkId && last != Sent.end() && last->second.Id == head.LinkId && last->second.Table != table;
}

void HxuOrderDedup_Announce(const HxuFrameHeader& head, BillKey bill) {
    if (head.LinkId == 0) return;
    Served.InWork = OrderIn(head);
    Served.Kind = bill.Kind;
    Served.Number = bill.Number;
    Served.CrcBefore = Table_StoredCrc(bill);
    Record_Save(ServedFile(), Served);
}

void HxuOrderDedup_Record(const HxuFrameHeader& head, uint16_t table, bool isServed) {
    Unheard.erase(head.Node);
    if (isServed) Sent.insert_or_assign({head.Tag, head.Node}, SentOrder{head.LinkId, table});
    if (head.LinkId != 0) EndWork(isServed);
}

void HxuOrderDedup_KeepUnheard(const HxuFrameHeader& head, uint16_t table, const TrackRecord& bill) {
    if (head.LinkId == 0) return;
    Sent.insert_or_assign({head.Tag, head.Node}, SentOrder{head.LinkId, table});
    Unheard.insert_or_assign(head.Node, UnheardOrder{head.LinkId, bill});
}

const TrackRecord* HxuOrderDedup_Unheard(const HxuFrameHeader& head, uint16_t table) {
    const auto last = Unheard.find(head.Node);
    const bool isIt = last != Unheard.end() && last->second.Id == head.LinkId && !HxuOrderDedup_CountsAnew(head, table);
    return isIt ? &last->second.Bill : nullptr;
}
