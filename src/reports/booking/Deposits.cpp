/*
 * Tells how much money came in on bills that are still open, by payment and report period. Nothing
 * is logged as it happens: the payments on all open bills are summed anew, and what lay there when
 * the period began is subtracted. Deposits_EndPeriod stores that starting point, so it has to run
 * whenever a period ends. A till away from its server uses a second list of starting points, with
 * one set for every period. The cash in the drawer is worked out in the same way.
 */
#include "reports/booking/Deposits.h"

#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/ListFile.h"
#include "data/bill/Rows.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "reports/booking/BookItems.h"
#include "reports/booking/Settlement.h"
#include "reports/stats/StatFile.h"

#include <array>

namespace {

template<class F> void ForEachDeposit(F tell) {
    for (const TrackRecord& bill : Track_LoadAllOpen()) {
        for (const TrackRow& row : Rows(bill)) {
            // Training bills bring no real money, and the payments of a seat that has paid are no
            // longer deposits.
            if (Payment_IsMoney(row) && !bill.Training && !IsSeatPaid(bill, row)) tell(row);
        }
    }
}

bool IsInThisDrawer(const TrackRow& payment) {
    // A payment that names no till counts as lying here only if this till is not linked to others.
    return payment.Sent && (payment.Till ? payment.Till == Setup().PosNumber : !Till_Linked());
}

// A client that works alone for a while has copies of its server's bills. That tells of what was paid there.
bool IsToldHere(const TrackRow& payment) {
    if (Till_IsClient()) return IsInThisDrawer(payment);
    // A server or single till tells of all payments. If it is alone, only of its own and of those
    // that name no till.
    return !Till_IsAlone() || payment.Till == 0 || payment.Till == Setup().PosNumber;
}

constexpr uint16_t InDrawer = 0; // in place of a payment: all cash that a client had when its shift began

// Written to the file byte by byte and read back the same way, so the order and size of the fields
// are the file format.
struct [[gnu::packed]] DepositBefore {
    uint16_t Payment;
    int32_t Quantity, Amount;
};

Path DepositsBefore(ReportPeriod period) {
    return {"|t\\Deposits.|i", {DataFolder(DataFolders::Reports), static_cast<int>(period)}};
}

// Away, a till reports what has come in since it left its server, less what it has given back or settled of what that
// tells of. As a client again it goes on with what lay in its drawer.
Path AwayFile() { return DataFolder(DataFolders::Reports) + "\\Deposits.alone"; }
// The file by itself is no sign of being away, since Deposits_LeaveToServer keeps it on return.
// The till must be alone as well.
bool IsAway() { return Till_IsAlone() && File_Exists(AwayFile()); }

struct [[gnu::packed]] AwayBefore {
    ReportPeriod Period;
    DepositBefore Sum;
};
using AwayPeriods = std::array<Deposits, StatPeriods>;

Deposits& Of(AwayPeriods& periods, ReportPeriod period) { return periods[static_cast<size_t>(period)]; }

AwayPeriods ReadAway() {
    AwayPeriods before;
    for (const auto& [period, sum] : File_ReadList<AwayBefore>(AwayFile()))
        Of(before, period)[sum.Payment].Add({sum.Quantity, sum.Amount});
    return before;
}

bool KeepAway(const AwayPeriods& before) {
    std::vector<AwayBefore> list;
    for (size_t period = 0; period < before.size(); period++)
        for (const auto& [payment, sum] : before[period])
            list.push_back({static_cast<ReportPeriod>(period), {payment, sum.Quantity, sum.Amount}});
    return File_Replace(AwayFile(), ArrayBytes(list));
}

// A payment that is missing in the first list is created, so subtracting can leave sums below 0.
void AddTo(Deposits& all, const Deposits& more, int sign = 1) {
    for (const auto& [payment, sum] : more) all[payment].Add({sign * sum.Quantity, sign * sum.Amount});
}

Deposits OpenDeposits(bool isAway) {
    Deposits open;
    ForEachDeposit([&](const TrackRow& row) {
        // Away, every open payment counts: the starting points in AwayFile were taken without this
        // choice too, and both sides must match.
        if (!isAway && !IsToldHere(row)) return;
        const auto [payment, sum] = TenderOf(row);
        open[payment].Add(sum);
    });
    return open;
}

bool EndAway(ReportPeriod period) {
    AwayPeriods before = ReadAway();
    // Only the period that ends starts anew; the other periods keep their starting points.
    Of(before, period) = OpenDeposits(true);
    return KeepAway(before);
}

bool EndPeriod(ReportPeriod period, int32_t drawer) {
    const Path file = DepositsBefore(period);
    std::vector<DepositBefore> open;
    for (const auto& [payment, sum] : OpenDeposits(false)) open.push_back({payment, sum.Quantity, sum.Amount});
    // A client also notes the cash in its drawer. It shares the list with the deposits, so readers
    // have to tell it apart by InDrawer.
    if (Till_IsClient() && drawer != 0) open.push_back({InDrawer, 0, drawer});
    File_Delete(file);
    return (open.empty() || File_Replace(file, ArrayBytes(open))) && (!IsAway() || EndAway(period));
}

} // namespace

Deposits Deposits_Since(ReportPeriod period) {
    const bool isAway = IsAway();
    // With 50 open at the start and 80 now, 30 have come in. If the 50 were settled since and
    // nothing new was paid, the result is -50.
    Deposits paid = OpenDeposits(isAway);
    const StatFile settled(CSetupList::Of(false).Folder, StatKind::DepositSettledAlone);
    for (const StatRow& row : settled.Rows(static_cast<int>(period))) paid[row.Key].Add(row.Sum());
    if (isAway) {
        AwayPeriods before = ReadAway();
        AddTo(paid, Of(before, period), -1);
        return paid;
    }
    for (const DepositBefore& before : File_ReadList<DepositBefore>(DepositsBefore(period)))
        if (before.Payment != InDrawer) paid[before.Payment].Add({-before.Quantity, -before.Amount});
    return paid;
}

bool Deposits_EndPeriod(ReportPeriod period) {
    // The files of a day are written with a drawer of 0 and hold no InDrawer entry, so this is all
    // the cash there is now.
    if (period == ReportPeriod::Shifts) return EndPeriod(period, Drawer_CashSince(ReportPeriod::Day));
    const bool isDay = period == ReportPeriod::Day; // the shift ends with it, and the drawer begins anew
    // If the shift can't be stored, the day is not ended either, and the caller gets false.
    return (!isDay || EndPeriod(ReportPeriod::Shifts, 0)) && EndPeriod(period, 0);
}

int32_t Deposits_Cash() {
    int32_t cash = 0;
    ForEachDeposit([&](const TrackRow& row) {
        if (IsInThisDrawer(row)) cash += static_cast<int32_t>(row.Amount);
    });
    return cash;
}

int32_t Drawer_CashSince(ReportPeriod period) {
    // With 300 in the drawer total, 50 in deposits and 200 noted at the start of the period, 150
    // have come in.
    int32_t cash = SystemData_Get().DrawerCashTotal + Deposits_Cash();
    for (const DepositBefore& before : File_ReadList<DepositBefore>(DepositsBefore(period)))
        if (before.Payment == InDrawer) cash -= before.Amount;
    return cash;
}

// What it has settled alone before stays in its longer periods.
bool Deposits_LeaveToServer() {
    AwayPeriods before = ReadAway();
    // Has to be a copy: the loop changes the day's own entry too, and the periods after it still
    // need the old one.
    const Deposits open = OpenDeposits(true), atReturn = Of(before, ReportPeriod::Day);
    for (Deposits& period : before) {
        // Shifts every starting point so that only what came before the day remains. With 100 at
        // the day's start, 40 at that of a longer period and 70 open now, they become 70 and 10:
        // the day tells 0, the longer period 60.
        AddTo(period, atReturn, -1);
        AddTo(period, open);
    }
    return KeepAway(before);
}
