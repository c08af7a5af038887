// Lists for the terminal, and what only the server can answer.
#include "handheld/orders/Services.h"

#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/system/Rights.h"
#include "handheld/orders/HandheldDesk.h"
#include "link/Requests.h"
#include "link/protocol/BillCommands.h"
#include "link/protocol/LockList.h"
#include "net/client/BillInHand.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/TableState.h"

namespace {

struct [[gnu::packed]] OpenBillEntry {
    uint16_t Number;
    uint8_t Waiter, Covers;
    uint16_t OpenTime; // hhmm
    int32_t Total;
    uint16_t IsLocked : 1, EndOfMeal : 1, HasPrebill : 1, Kind : 3, PrintFailed : 1, IsLate : 1, Courses : 3, : 3;
    uint16_t AllCoursesCalled : 1, : 1;
};
static_assert(sizeof(OpenBillEntry) == 12);

struct [[gnu::packed]] LowStockEntry {
    uint16_t Item;
    int16_t Available;
};

template<class R> Bytes BytesOfAll(std::span<R> records) {
    return {reinterpret_cast<const uint8_t*>(records.data()), records.size_bytes()};
}

OpenBillEntry EntryOf(const TrackHeader& bill) {
    const TrackLockEntry* lock = TableLocks.Of({bill.Kind, bill.Number});
    OpenBillEntry entry{};
    entry.Number = bill.Number;
    entry.Waiter = static_cast<uint8_t>(bill.Waiter);
    entry.Covers = bill.Covers;
    entry.OpenTime = static_cast<uint16_t>(bill.OpenTime / 100);
    entry.Total = Track_Unpaid(bill);
    entry.IsLocked = lock && lock->IsHeld;
    entry.EndOfMeal = bill.EndOfMeal;
    entry.HasPrebill = bill.KeepBill;
    entry.Kind = bill.Kind;
    entry.PrintFailed = bill.PrintFailMask != 0;
    entry.IsLate = Table_IsLate(bill, bill.Kind);
    entry.Courses = bill.CourseCount;
    entry.AllCoursesCalled = bill.CoursesEnded >= bill.CoursesSent;
    return entry;
}

bool SendText(_CHxuFrameLink& link, const HxuFrameHeader& asked, Bytes text) {
    constexpr size_t chunk = 512;
    constexpr uint32_t more = 6, last = 4;
    constexpr HxuReceipt receipt{3, 12'000, [](const HxuFrameHeader& answer, uint32_t sent) {
                                     return answer.Command == 0x200D && answer.Value == ((sent & 0xFF00) | more);
                                 }};
    for (uint8_t number = asked.Waiter; !text.empty(); ++number) {
        const Bytes piece = text.first(std::min(chunk, text.size()));
        text = text.subspan(piece.size());
        if (!link.Deliver(asked.Command, number << 8 | (text.empty() ? last : more), piece, receipt)) return false;
    }
    return true;
}

} // namespace

void HxuTrackList_Send(const HxuRequest& request) {
    constexpr size_t most = 255;
    const uint8_t asking = request.Head.Value & 0xFF;
    CWaiterCursor waiter;
    const bool seesAll = asking == 0 || (waiter.Read(asking) && May(waiter.Record, Right::AllTables));
    std::vector<OpenBillEntry> entries;
    for (const TrackSummary& summary : TrackIndex_CollectKinds(1 << (request.Head.BillKind & 7) | 1 << HotelKind)) {
        TrackHeader bill;
        if (entries.size() == most || !Track_LoadHeader(summary.Kind, summary.Number, bill) || !IsTableBill(bill))
            continue;
        const bool hasOwnBill = bill.Owner == 0 || (bill.Owner == HeadOfGroup && bill.RunningTotal != 0);
        if (hasOwnBill && (seesAll || Waiter_Serves(asking, bill))) entries.push_back(EntryOf(bill));
    }
    request.Link.SendFrame(request.Link.IsAccessPoint() ? HXU_CMD_BILL_LIST : HXU_CMD_ACK, 0,
                           BytesOfAll(std::span(entries)));
}

void HxuStockList_Send(const HxuRequest& request) {
    static constexpr size_t chunk = 128;
    static constexpr HxuReceipt receipt{3, 2000, [](const HxuFrameHeader& answer, uint32_t) {
                                            return answer.Command == HXU_CMD_TABLE_DATA &&
                                                   answer.Parameter == HXU_CMD_ACK;
                                        }};
    std::vector<LowStockEntry> entries;
    for (const StockEntry& entry : Stock().SoldOut()) entries.push_back({entry.Item, entry.Available});
    if (entries.empty()) return request.Ack();
    request.Delivery = [&link = request.Link, entries] {
        for (size_t at = 0; at < entries.size(); at += chunk) {
            const auto piece = std::span(entries).subspan(at, std::min(chunk, entries.size() - at));
            if (!link.Deliver(HXU_CMD_TABLE_DATA, static_cast<uint32_t>(piece.size()), BytesOfAll(piece), receipt))
                return;
        }
        link.SendFrame(HXU_CMD_ACK, 0);
    };
}

void HxuServerData_Relay(const HxuRequest& request) {
    const HxuFrameHeader& head = request.Head;
    const auto reply =
        AskOrHangUp<Net::NumberDocument>({head.Value, head.BillKind, head.Waiter}, {}, {.Node = head.Node});
    const Buffer text = reply ? Buffer(reply->Data.begin(), reply->Data.end()) : Buffer();
    request.Delivery = [&link = request.Link, head, text] {
        if (text.empty() || !SendText(link, head, text)) link.SendFrame(head.Command, HXU_CMD_NAK);
    };
    HandheldBill_Leave(head);
}

void HxuServerUpdate_Relay(const HxuRequest& request) {
    constexpr size_t longestCode = 16;
    const HxuFrameHeader& head = request.Head;
    const auto code = request.Link.ReceivePayload(head, longestCode);
    const uint16_t answer =
        code ? PosLink_SetWaiterCode(head.Value, head.BillKind, Stringx(Record_Text(*code, 0, code->size())))
             : +HXU_CMD_NAK;
    request.Link.SendFrame(head.Command, answer);
}
