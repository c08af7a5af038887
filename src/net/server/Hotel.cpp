// Bills that go to a hotel room. Only the server talks to the hotel, on a worker of its own: that may take its time.
#include "net/server/OpenBills.h"

#include "bill/TrackPayments.h"
#include "bill/VatRows.h"
#include "bill/VatTotals.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/StepNote.h"
#include "data/system/SystemData.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/store/FiscalStore.h"
#include "link/protocol/BookCommands.h"
#include "print/devices/Hotel.h"

namespace {

constexpr uint32_t OrdersADay = 100'000;

struct [[gnu::packed]] SentOrder {
    uint32_t Number;
    uint32_t TakenBack; // the number of the order that it takes back, or 0
    uint16_t Table;
    uint8_t Kind;
    uint32_t OpenDate, OpenTime;
    int32_t Total;
    uint16_t ChargesBefore; // of the day
};

// The last one of each till. If the power goes before its bill is closed, the till asks for it again.
struct [[gnu::packed]] SentOrders {
    SentOrder OfTill[33];
    uint16_t Crc;
};

Path SentOrdersFile() { return DataFolder(DataFolders::Tracks) + "\\Hotel.bin"; }

SentOrders OrdersSent() {
    SentOrders sent{};
    Record_Load(SentOrdersFile(), sent);
    return sent;
}

// The power went while the hotel was asked, and it did not answer at the next start: it may have the order. The bill is
// open again.
struct [[gnu::packed]] AskedOrder {
    uint32_t Number;
    TrackRecord Bill;
    uint16_t Crc;
};

Path AskedOrderFile() { return DataFolder(DataFolders::Tracks) + "\\HotelAsked.bin"; }

bool IsFor(const SentOrder& sent, const TrackHeader& bill) {
    return sent.Number && sent.TakenBack == bill.HotelOrderNumber && sent.OpenDate == bill.OpenDate &&
           sent.OpenTime == bill.OpenTime && sent.Table == bill.Number && sent.Kind == bill.Kind &&
           sent.Total == bill.RunningTotal;
}

// Each day begins anew. The last one may not have been counted any more.
uint32_t NextNumber(const SentOrders& sent) {
    const uint32_t today = static_cast<uint32_t>(Date_DayOfYear(0, 0, 0));
    uint32_t last = today * OrdersADay;
    const auto take = [&](uint32_t number) {
        if (number / OrdersADay == today) last = std::max(last, number);
    };
    take(SystemData_Get().HotelOrderNumber);
    for (const SentOrder& order : sent.OfTill) take(order.Number);
    return last + 1;
}

// The numbers fall back when a year begins.
bool IsInBooks(const SentOrder& order) {
    constexpr uint32_t halfYear = 183 * OrdersADay;
    return SystemData_Get().HotelOrderNumber - order.Number < halfYear;
}

// Again: the power may have gone at any of these steps.
void PutIntoBooks(TrackRecord& bill, const SentOrder& order, bool takesBack, bool again) {
    const FiscalKind kind = takesBack ? FiscalKind::MovedByServer : FiscalKind::ServerRequest;
    if (!again || !NF525_IsRegistered(bill, kind)) NF525_RegisterDocument(bill, kind);
    if (!again || NfGenericData_Get().HotelCharges == order.ChargesBefore)
        NfGenericData_AddHotelCharges(takesBack ? -1 : 1, takesBack ? -bill.RunningTotal : +bill.RunningTotal);
    SystemData_SetHotelOrderNumber(order.Number);
}

HotelResult Charge(TrackRecord& bill, bool takesBack, std::optional<uint32_t> askedAs = {}) {
    SentOrders sent = OrdersSent();
    SentOrder& last = sent.OfTill[bill.EntryTerminal % std::size(sent.OfTill)];
    const bool isSent = IsFor(last, bill);
    TrackRecord charged = bill;
    Track_DropPaymentRows(charged);
    Track_StoreVatTotals(charged);
    if (!isSent) {
        const uint32_t number = askedAs.value_or(NextNumber(sent));
        TrackRecord listed = charged;
        Track_DivideByVat(listed, DividedRows::Menus);
        const HotelResult result = HotelPlugin_SendOrder(number, listed, takesBack);
        if (result != HotelResult::Sent) return result;
        last = {number,        bill.HotelOrderNumber, bill.Number,       bill.Kind,
                bill.OpenDate, bill.OpenTime,         bill.RunningTotal, NfGenericData_Get().HotelCharges};
        Record_Save(SentOrdersFile(), sent);
    }
    charged.HotelOrderNumber = last.Number;
    if (!isSent || !IsInBooks(last)) {
        TrackRecord back = bill;
        PutIntoBooks(takesBack ? back : charged, last, takesBack, isSent);
    }
    bill = charged;
    return HotelResult::Sent;
}

} // namespace

uint32_t HotelPlugin_LastOrder(const TrackHeader& bill) {
    const SentOrders sent = OrdersSent();
    const SentOrder& last = sent.OfTill[bill.EntryTerminal % std::size(sent.OfTill)];
    return IsFor(last, bill) ? +last.Number : 0;
}

// The driver doesn't send what is already there, so after both steps it is off the room in any case.
bool HotelPlugin_TakeBackAsked() {
    const auto asked = std::make_unique<AskedOrder>();
    if (!StepNote_Load(AskedOrderFile(), *asked)) return true;
    return Charge(asked->Bill, false, +asked->Number) == HotelResult::Sent &&
           Charge(asked->Bill, true) == HotelResult::Sent && StepNote_Drop(AskedOrderFile());
}

HotelResult HotelPlugin_ChargeTrack(TrackRecord& bill, bool takesBack) {
    if (!HotelPlugin_Ensure()) return HotelResult::NoDriver;
    return HotelPlugin_TakeBackAsked() ? Charge(bill, takesBack) : HotelResult::Refused;
}

HotelResult HotelPlugin_PostTrack(TrackRecord& bill) {
    const HotelResult result = HotelPlugin_ChargeTrack(bill, false);
    if (result != HotelResult::Sent) std::ranges::fill(bill.RoomText, '\0');
    return result;
}

// The hotel is asked for one bill at a time: of several only the first can be there.
bool HotelPlugin_FinishTrack(TrackRecord& bill) {
    const auto asked = std::make_unique<AskedOrder>(0, bill);
    const HotelResult result = HotelPlugin_PostTrack(bill);
    if (result == HotelResult::Refused && !File_Exists(AskedOrderFile())) {
        asked->Number = NextNumber(OrdersSent());
        Record_Save(AskedOrderFile(), *asked);
    }
    return result == HotelResult::Sent;
}

// Half an order, and one whose bill is open again, is taken back as soon as the hotel answers: the guest may pay here,
// and nobody ask for a room any more.
void Hotel_Watch(_CPosServer& server) {
    static uint32_t last = Ticks_Now();
    if (!HotelPlugin_IsUnsure() || Ticks_Now() - last < HotelPauseMs) return;
    last = Ticks_Now();
    server.Hotel.Post({{}, false, [](TrackRecord&) { return HotelPlugin_PutRight() && HotelPlugin_TakeBackAsked(); }});
}

namespace Net {
namespace {

void PosServer_HotelCharge(Call<HotelCharge>& call) {
    const auto result = std::make_shared<HotelResult>();
    const auto takeBack = [result](TrackRecord& bill) { // its till may have missed the answer, and asks again
        const bool isDone = !HotelPlugin_LastOrder(bill) && NF525_IsRegistered(bill, FiscalKind::MovedByServer);
        *result = isDone ? HotelResult::Sent : HotelPlugin_ChargeTrack(bill, true);
        return *result == HotelResult::Sent;
    };
    call.Server.Hotel.Post(
        {call.Data, true, takeBack, [&server = call.Server, asker = call.Back(), result](TrackRecord&, bool isDone) {
             const bool isEmpty = *result == HotelResult::NothingToCharge;
             const Verdict verdict = isEmpty ? Verdict{HotelCharge::NothingToCharge} : Verdict::Of(isDone);
             server.Answer(asker, AnswerOf<HotelCharge>({verdict}));
         }});
}

constexpr Handler HotelFamily[] = {On<PosServer_HotelCharge>()};

} // namespace
} // namespace Net

Handlers HotelHandlers() { return Net::HotelFamily; }
