/*
 * Clocks waiters in and out through the same note as money, with an amount of 0. The statistics
 * are the first book and tell who is at work; the journal follows. A client till sends the step to
 * its server, while other machines book it in Attendance_Step. Attendance_Finish writes a missing
 * journal entry after an interruption.
 */
#include "customers/staff/Attendance.h"
#include "customers/CustomerMessages.h"
#include "customers/cash/MoneyNote.h"
#include "data/system/Rights.h"
#include "data/system/Role.h"
#include "journal/Journal.h"
#include "link/Requests.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr Msg AskArrival{39, "|t_Clock in now ?"}, AskLeave{39, "|t_Clock out now ?"};

// A moment of 0 means that there is none, and so does a waiter without counters.
bool HasMoment(const CSetupList& list, uint16_t waiter, StatShift which) {
    const StatFile waiters(list.Folder, StatKind::Waiter);
    const auto counters = waiters.Row(waiter, 0).Records;
    return !counters.empty() && counters[static_cast<size_t>(WaiterItem::WorkingTime)].Amount[which] != 0;
}

// Does nothing when the journal has the entry already, so it can be called again. The last two
// digits of the time are cut off: 143059 becomes 1430.
bool WriteAttendance(const MoneyNote& note) {
    const CashMovementRecord& step = note.Movement;
    const bool arrives = note.Operation == static_cast<char>(ClockStep::In);
    return note.IsJournalled() || Journal_WriteOperatorEvent({arrives, step.Waiter, Text(step.WaiterName), step.Date,
                                                              static_cast<uint16_t>(step.Time / 100)},
                                                             Journal::Main);
}

bool Step(ClockStep step, uint16_t waiter, uint8_t terminal = Setup().PosNumber) {
    if (Till_IsClient()) return PosLink_WaiterClock(static_cast<Net::ClockStep>(step), waiter) == 1;
    return Attendance_Step(step, waiter, terminal);
}

} // namespace

bool Attendance_Step(ClockStep step, uint16_t number, uint8_t terminal) {
    const CSetupList list = CSetupList::Of(false);
    const bool isAtWork = HasMoment(list, number, ThisArrival), arrives = step == ClockStep::In;
    if (step == ClockStep::Query) return isAtWork;
    CWaiterCursor waiter;
    if (!waiter.Read(number)) return false;
    // Who forgot to leave yesterday comes again today.
    const bool isNoted = arrives ? isAtWork && HasMoment(list, number, FirstArrival) : !isAtWork;
    // A step that would change nothing succeeds without a new entry: leaving when not at work, or
    // arriving while at work with a first arrival on record.
    if (isNoted) return true;
    if (!Money_Finish()) return false;

    MoneyInWork work(
        {.For = MoneyFor::Hours, .Movement = CashMovement_Make(number, 0, 0), .Operation = static_cast<char>(step)});
    // Both books take the time from the note, so a journal entry written later bears the same
    // moment.
    const CashMovementRecord& now = work.Note.Movement;
    const int32_t moment = Moment_Of(now.Date, static_cast<uint16_t>(now.Time / 100));
    StatBatch batch;
    batch.MarkMoney(work.Note.Mark);
    arrives ? batch.AddArrival(number, moment) : batch.AddLeave(number, moment);
    // Unlike cash, a step isn't booked unless its note is on the disk.
    work.IsBooked = work.IsNoted && batch.Commit(list, terminal);
    if (work.IsBooked) work.HasFollowed = WriteAttendance(work.Note);
    return work.IsBooked;
}

bool Attendance_Finish() { return Money_FinishCounted(MoneyFor::Hours, WriteAttendance); }

// With MaxWorkingHours at 0 no clocking in is needed, and that counts as success.
bool Attendance_Arrive(const CWaiterCursor& waiter, uint8_t terminal) {
    return waiter.Record.MaxWorkingHours == 0 || Step(ClockStep::In, waiter.Number, terminal);
}

void Attendance_Leave(uint16_t waiter) { Step(ClockStep::Out, waiter); }

void Attendance_Offer(const CWaiterCursor& waiter) {
    const bool leaves = Step(ClockStep::Query, waiter.Number);
    // Only arriving is refused: who is at work may still clock out with MaxWorkingHours at 0.
    if (!leaves && waiter.Record.MaxWorkingHours == 0)
        return Tell(CustomerSays::NotAllowed, {Waiter_Lacking(waiter, "Time Keeping")});
    if (!Confirm(leaves ? AskLeave : AskArrival, {waiter.Name})) return;
    if (!Step(leaves ? ClockStep::Out : ClockStep::In, waiter.Number)) Tell(CustomerSays::Failure, {waiter.Name});
}
