// Bills that go to a hotel room. Only the server talks to the hotel, on a worker of its own: that may take its time.
#include "net/server/OpenBills.h"

#include "bill/TrackPayments.h"
#include "bill/VatTotals.h"
#include "core/DateTime.h"
#include "data/system/SystemData.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/store/FiscalStore.h"
#include "link/protocol/BookCommands.h"
#include "print/devices/Hotel.h"

HotelResult HotelPlugin_ChargeTrack(TrackRecord& bill, bool takesBack) {
    constexpr uint32_t ordersADay = 100'000;
    if (!HotelPlugin_Ensure()) return HotelResult::NoDriver;
    const uint32_t last = SystemData_Get().HotelOrderNumber, today = static_cast<uint32_t>(Date_DayOfYear(0, 0, 0));
    const uint32_t number = (last / ordersADay == today ? last : today * ordersADay) + 1;
    TrackRecord charged = bill;
    Track_DropPaymentRows(charged);
    Track_StoreVatTotals(charged);
    const HotelResult result = HotelPlugin_SendOrder(number, charged, takesBack);
    if (result != HotelResult::Sent) return result;
    // Before its number counts: if the power goes, the same order is sent again, with the same number.
    if (TrackRecord back = bill; takesBack) NF525_RegisterDocument(back, FiscalKind::MovedByServer);
    SystemData_SetHotelOrderNumber(number);
    NfGenericData_AddHotelCharges(takesBack ? -1 : 1, takesBack ? -charged.RunningTotal : +charged.RunningTotal);
    bill = charged;
    bill.HotelOrderNumber = number;
    return result;
}

HotelResult HotelPlugin_PostTrack(TrackRecord& bill) {
    const HotelResult result = HotelPlugin_ChargeTrack(bill, false);
    if (result == HotelResult::Sent)
        NF525_RegisterDocument(bill, FiscalKind::ServerRequest);
    else
        std::ranges::fill(bill.RoomText, '\0');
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
