// Bills that go to a hotel room. Only the server talks to the hotel, on a worker of its own: that may take its time.
#include "net/server/OpenBills.h"

#include "bill/TrackPayments.h"
#include "bill/VatTotals.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/system/SystemData.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/store/FiscalStore.h"
#include "link/protocol/BookCommands.h"
#include "print/devices/Hotel.h"

namespace {

// The last order of a till. If the power goes before its bill is closed, the till asks for it again.
struct [[gnu::packed]] SentOrder {
    uint32_t Number; // 0: it was taken back
    uint16_t Table;
    uint8_t Kind;
    uint32_t OpenDate, OpenTime;
    int32_t Total;
    uint16_t Crc;
};

Path SentOrderFile(const TrackHeader& bill) {
    return DataFolder(DataFolders::Tracks) + Stringx("\\Hotel|i.bin", {+bill.EntryTerminal}).View();
}

void NoteSent(const TrackHeader& bill, uint32_t number) {
    SentOrder sent{number, bill.Number, bill.Kind, bill.OpenDate, bill.OpenTime, bill.RunningTotal, 0};
    Record_Save(SentOrderFile(bill), sent);
}

uint32_t SentOrderOf(const TrackHeader& bill) {
    SentOrder sent{};
    const bool isIt = Record_Load(SentOrderFile(bill), sent) && sent.Table == bill.Number && sent.Kind == bill.Kind &&
                      sent.OpenDate == bill.OpenDate && sent.OpenTime == bill.OpenTime &&
                      sent.Total == bill.RunningTotal;
    return isIt ? sent.Number : 0;
}

} // namespace

HotelResult HotelPlugin_ChargeTrack(TrackRecord& bill, bool takesBack) {
    constexpr uint32_t ordersADay = 100'000;
    if (!HotelPlugin_Ensure()) return HotelResult::NoDriver;
    const uint32_t last = SystemData_Get().HotelOrderNumber, today = static_cast<uint32_t>(Date_DayOfYear(0, 0, 0));
    const uint32_t next = (last / ordersADay == today ? last : today * ordersADay) + 1;
    const uint32_t sent = takesBack ? 0 : SentOrderOf(bill);
    TrackRecord charged = bill;
    Track_DropPaymentRows(charged);
    Track_StoreVatTotals(charged);
    if (!sent) {
        const HotelResult result = HotelPlugin_SendOrder(next, charged, takesBack);
        if (result != HotelResult::Sent) return result;
        NoteSent(bill, takesBack ? 0 : next);
    }
    charged.HotelOrderNumber = sent ? sent : next;
    if (charged.HotelOrderNumber == next) {
        // Before its number counts: if the power goes, the same order is sent again, with the same number.
        if (TrackRecord back = bill; takesBack)
            NF525_RegisterDocument(back, FiscalKind::MovedByServer);
        else
            NF525_RegisterDocument(charged, FiscalKind::ServerRequest);
        SystemData_SetHotelOrderNumber(next);
        NfGenericData_AddHotelCharges(takesBack ? -1 : 1, takesBack ? -charged.RunningTotal : +charged.RunningTotal);
    }
    bill = charged;
    return HotelResult::Sent;
}

HotelResult HotelPlugin_PostTrack(TrackRecord& bill) {
    const HotelResult result = HotelPlugin_ChargeTrack(bill, false);
    if (result != HotelResult::Sent) std::ranges::fill(bill.RoomText, '\0');
    return result;
}

namespace Net {
namespace {

void PosServer_HotelCharge(Call<HotelCharge>& call) {
    const auto result = std::make_shared<HotelResult>();
    const auto takeBack = [result](TrackRecord& bill) { // its till may have missed the answer, and asks again
        const bool isDone = NF525_IsRegistered(bill, FiscalKind::MovedByServer);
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
