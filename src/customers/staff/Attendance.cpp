#include "customers/staff/Attendance.h"
#include "core/DateTime.h"
#include "customers/CustomerMessages.h"
#include "data/system/Role.h"
#include "journal/Journal.h"
#include "link/Requests.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr Msg AskArrival{39, "|t_Clock in now ?"}, AskLeave{39, "|t_Clock out now ?"};

bool IsAtWork(const CSetupList& list, uint16_t waiter) {
    const StatFile waiters(list.Folder, StatKind::Waiter);
    const auto counters = waiters.Row(waiter, 0).Records;
    return !counters.empty() && counters[static_cast<size_t>(WaiterItem::WorkingTime)].Amount[ThisArrival] != 0;
}

bool Step(ClockStep step, uint16_t waiter) {
    if (Till_IsClient()) return PosLink_WaiterClock(static_cast<Net::ClockStep>(step), waiter) == 1;
    return Attendance_Step(step, waiter, Setup().PosNumber);
}

} // namespace

bool Attendance_Step(ClockStep step, uint16_t number, uint8_t terminal) {
    const CSetupList list = CSetupList::Of(false);
    const bool isAtWork = IsAtWork(list, number), arrives = step == ClockStep::In;
    if (step == ClockStep::Query) return isAtWork;
    CWaiterCursor waiter;
    if (!waiter.Read(number)) return false;
    if (isAtWork == arrives) return true;

    const uint32_t date = Date_TodayYYMMDD();
    const auto time = static_cast<uint16_t>(Time_NowHHMM());
    const int32_t moment = Moment_Of(date, time);
    StatBatch batch;
    arrives ? batch.AddArrival(number, moment) : batch.AddLeave(number, moment);
    return batch.Commit(list, terminal) &&
           Journal_WriteOperatorEvent({arrives, number, waiter.Name, date, time}, Journal::Main);
}

bool Attendance_Arrive(const CWaiterCursor& waiter) {
    return waiter.Record.MaxWorkingHours == 0 || Step(ClockStep::In, waiter.Number);
}

void Attendance_Offer(const CWaiterCursor& waiter) {
    const bool leaves = Step(ClockStep::Query, waiter.Number);
    if (!leaves && waiter.Record.MaxWorkingHours == 0) return Tell(CustomerSays::NotAllowed, {waiter.Name});
    if (!Confirm(leaves ? AskLeave : AskArrival, {waiter.Name})) return;
    if (!Step(leaves ? ClockStep::Out : ClockStep::In, waiter.Number)) Tell(CustomerSays::Failure, {waiter.Name});
}
