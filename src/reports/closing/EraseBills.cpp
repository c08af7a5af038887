#include "reports/closing/EraseBills.h"

#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "data/records/TrackSetups.h"
#include "data/system/SystemData.h"
#include "fiscal/rows/AuditTrail.h"
#include "journal/Journal.h"
#include "reports/booking/BookItems.h"
#include "reports/stats/StatBatch.h"

namespace {

// What waiters had taken back from them stays in the report. Of a table that was split equally its parts tell, and of
// a bill that is paid in parts it is there since the first guest paid.
void BookTakenBackFrom(StatBatch& batch, uint8_t kind) {
    for (const TrackSummary& open : TrackIndex_CollectOwed(static_cast<uint8_t>(1 << kind))) {
        TrackRecord bill{};
        const bool isThere = Track_Load(kind, open.Number, bill) && !bill.Training;
        if (isThere && !bill.PaysByParts) BookTakenBack(batch, bill);
    }
}

} // namespace

bool OpenBills_Erase(uint8_t kind, uint16_t waiter) {
    const OpenBillSums open =
        Journal_WriteOpenBills(waiter, Date_TodayYYMMDD(), static_cast<uint32_t>(Time_NowHHMMSS()),
                               static_cast<uint8_t>(1 << kind), Journal::Main);
    const CTrackSetupCursor setup = TrackSetup_Of(kind);
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::SpecialFunction, waiter, AuditCode::RoomCleared,
                     Stringx("(|i) |t; |i x EUR |E", {kind + 1, setup.Name, open.Bills, open.Total}));
    StatBatch erased;
    erased.Add(StatOf(waiter, WaiterItem::TracksErased), 1, open.Total);
    BookTakenBackFrom(erased, kind);
    erased.Commit(CSetupList::Of(false), 0);
    const bool isPurged = Track_PurgeKind(waiter, kind);
    if (kind < TrackKinds) SystemData_SetNumber(kind, 0);
    return isPurged;
}
