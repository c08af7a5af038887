#include "customers/staff/Attendance.h"

#include "core/DateTime.h"
#include "data/system/SetupRecord.h"
#include "journal/Journal.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatFile.h"

namespace {

bool IsAtWork(const CSetupList& list, uint16_t waiter) {
    const StatFile waiters(list.Folder, StatKind::Waiter);
    const auto counters = waiters.Row(waiter, 0).Records;
    return !counters.empty() && counters[static_cast<size_t>(WaiterItem::WorkingTime)].Amount[ThisArrival] != 0;
}

} // namespace

bool Attendance_Arrive(const CWaiterCursor& waiter) {
    const CSetupList list = CSetupList::Of(false);
    if (waiter.Record.MaxWorkingHours == 0 || IsAtWork(list, waiter.Number)) return true;
    const uint32_t date = Date_TodayYYMMDD();
    const auto time = static_cast<uint16_t>(Time_NowHHMM());
    StatBatch batch;
    batch.AddArrival(waiter.Number, static_cast<int32_t>(date << 12 | time));
    if (!batch.Commit(list, Setup().PosNumber)) return false;
    return Giornale_WriteOperatorEvent(
        {.Arrived = true, .Waiter = waiter.Number, .Name = waiter.Name, .Date = date, .Time = time}, Journal::Main);
}
