/*
 * Turns the stored header of a table, its lock and the reservations of the day into the one
 * picture and the few details that a map shows. TableState_Of picks the case, and the first that
 * fits wins: locked, no bill, on the server or failed to print, in a group, single. Nothing is
 * written or kept here, so each call shows the table as it is at that moment.
 */
#include "sale/table/TableState.h"

#include "sale/table/TableGroups.h"

#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Customers.h"
#include "data/records/Reservations.h"
#include "data/records/TrackSetups.h"
#include "link/protocol/LockList.h"
#include "sale/table/TableGroups.h"

namespace {

constexpr const char *Busy = "BUSY", *Warning = "WARNING", *PreBill = "PREBILL", *Reserved = "Reserved";

Stringx CustomerName(uint16_t number) {
    CCustomerCursor customer;
    return number && customer.Read(number) ? customer.Name : Stringx("");
}

void Reserve(TableState& state, const ReservationRecord& reservation) {
    state.Picture = Reserved;
    state.Guest = Text(reservation.Name);
    if (state.Guest.IsEmpty()) state.Guest = CustomerName(reservation.Customer);
}

void TakeBill(TableState& state, const TrackHeader& bill) {
    state.Covers = bill.Covers;
    // A name written on the bill goes before that of its customer.
    state.Guest = bill.GuestName[0] ? Text(bill.GuestName) : CustomerName(bill.Customer);
    state.CoursesEnded = bill.CoursesEnded;
    state.CoursesSent = bill.CoursesSent;
    state.Courses = bill.CourseCount;
}

// The end of a meal and a printed pre-bill matter more than that guests sit there.
const char* MealState(const TrackHeader& bill) {
    if (bill.KeepBill) return PreBill;
    return bill.EndOfMeal ? Warning : nullptr;
}

TableState LockedTable(const TrackHeader& bill) {
    TableState state;
    TakeBill(state, bill);
    const char* meal = MealState(bill);
    // On the server the picture alone says so; the lock is shown only for the others.
    state.IsLocked = !bill.OnServer;
    state.Picture = bill.OnServer ? "OnServer" : meal ? meal : Busy;
    return state;
}

// Tables that were pushed together show the state of the one that has the bill.
TableState GroupedTable(BillKey table, TrackHeader bill, const DayBook& today) {
    // The bill is a copy, because for a member it is replaced by the head's: covers, guest and
    // courses are then those of the whole group.
    TableState state;
    const bool isHead = bill.Owner == HeadOfGroup;
    state.Group = isHead ? table.Number : bill.Owner;
    if (!isHead) Track_LoadHeader(table.Kind, state.Group, bill);
    TakeBill(state, bill);
    // Only the head looks for reservations; the other tables of the group don't show one.
    const auto guests = isHead ? today.Due(table.Kind, table.Number) : std::vector<ReservationRecord>();
    if (const char* meal = MealState(bill)) {
        // A meal state goes before a reservation, and that before busy or free: a pre-bill gives
        // LinkPREBILL.
        state.Picture = Stringx("Link|s", {meal});
    } else if (!guests.empty()) {
        Reserve(state, guests.front());
        state.Group = 0; // this picture leaves the number of the map in sight
    } else {
        state.Picture = bill.RowCount ? "LinkBUSY" : "LinkFree";
    }
    return state;
}

TableState SingleTable(BillKey table, const TrackHeader& bill) {
    TableState state;
    TakeBill(state, bill);
    const char* meal = MealState(bill);
    state.Picture = meal ? meal : Table_IsOnlySeated(bill) ? "New" : Busy;
    // Only a plain busy table can be late: one that is just seated, or has its pre-bill, gets no
    // warning.
    state.IsLate = state.Picture == Busy && Table_IsLate(bill, table.Kind);
    return state;
}

} // namespace

TableState TableState_Of(BillKey table, const DayBook& today) {
    TrackHeader bill;
    const bool exists = Track_LoadHeader(table.Kind, table.Number, bill);
    const TrackLockEntry* lock = TableLocks.Of(table);
    // Asked before anything else, so a table in use shows as locked even if its last print failed.
    if (lock && lock->IsHeld) return LockedTable(bill);
    TableState state;
    if (!exists) {
        if (const auto guests = today.Due(table.Kind, table.Number); !guests.empty()) Reserve(state, guests.front());
        return state;
    }
    const bool isFailed = bill.PrintFailMask || bill.PrintFailed;
    if (!bill.OnServer && !isFailed) return bill.Owner ? GroupedTable(table, bill, today) : SingleTable(table, bill);
    TakeBill(state, bill);
    state.Picture = bill.OnServer ? "OnServer" : bill.Owner == HeadOfGroup ? "LinkPrintingErr" : "PrintingErr";
    return state;
}

// The one row is then that of the covers, so nothing has been ordered yet.
bool Table_IsOnlySeated(const TrackHeader& bill) { return bill.Covers && bill.RowCount == 1; }

int Table_StepsWaited(const TrackHeader& bill) {
    constexpr int step = 5, mostSteps = 11;
    const bool sinceYesterday = bill.StampDate < Date_TodayYYMMDD(); // a later time of today: another till's clock
    // Whole steps of five minutes. A stamp of 180230 becomes 1802; at 18:30 that is 28 minutes, so
    // 5 steps. From 55 minutes on it stays at 11.
    return std::min(MinutesSince(static_cast<int>(bill.StampTime / 100), Time_NowHHMM(), sinceYesterday) / step,
                    mostSteps);
}

bool Table_IsLate(const TrackHeader& bill, uint8_t kind) {
    const uint8_t danger = TrackSetup_Of(kind).Record.DangerTime;
    // DangerTime counts the same steps: 6 means half an hour, and 0 turns the warning off.
    return danger != 0 && !bill.TimerStopped && bill.RowCount != 0 && Table_StepsWaited(bill) >= danger;
}
