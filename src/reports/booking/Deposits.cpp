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

namespace {

struct [[gnu::packed]] DepositId {
    uint32_t OpenDate, OpenTime, Sequence, Amount;
    bool operator==(const DepositId&) const = default;
};

template<class F> void ForEachDeposit(F tell) {
    for (const TrackRecord& bill : Track_LoadAllOpen()) {
        for (const TrackRow& row : Rows(bill)) {
            if (Payment_IsMoney(row) && !bill.Training && !IsSeatPaid(bill, row))
                tell(row, DepositId{bill.OpenDate, bill.OpenTime, row.Sequence, row.Amount});
        }
    }
}

bool IsInThisDrawer(const TrackRow& payment) {
    return payment.Sent && (payment.Till ? payment.Till == Setup().PosNumber : !Till_Linked());
}

// A client that works alone for a while has copies of its server's bills. That tells of what was paid there.
bool IsToldHere(const TrackRow& payment) {
    if (Till_IsClient()) return IsInThisDrawer(payment);
    return !Till_IsAlone() || payment.Till == 0 || payment.Till == Setup().PosNumber;
}

constexpr uint16_t InDrawer = 0; // in place of a payment: all cash that a client had when its shift began

struct [[gnu::packed]] DepositBefore {
    uint16_t Payment;
    int32_t Quantity, Amount;
};

// What was paid by the time a client left its server, which tells of it.
Path ServersDeposits() { return DataFolder(DataFolders::Reports) + "\\Deposits.away"; }
bool IsAway() { return Till_IsAlone() && File_Exists(ServersDeposits()); }

// Away, a till reports only what it took there. As a client again it goes on with what lay in its drawer.
Path DepositsBefore(ReportPeriod period, bool isAway) {
    const char* name = isAway ? "|t\\Deposits.away.|i" : "|t\\Deposits.|i";
    return {name, {DataFolder(DataFolders::Reports), static_cast<int>(period)}};
}

Deposits OpenDeposits(bool isAway) {
    const auto servers = isAway ? File_ReadList<DepositId>(ServersDeposits()) : std::vector<DepositId>();
    Deposits open;
    ForEachDeposit([&](const TrackRow& row, const DepositId& id) {
        if (!IsToldHere(row) || std::ranges::find(servers, id) != servers.end()) return;
        const auto [payment, sum] = TenderOf(row);
        open[payment].Add(sum);
    });
    return open;
}

bool KeepOpen(ReportPeriod period, bool isAway, int32_t drawer) {
    const Path file = DepositsBefore(period, isAway);
    std::vector<DepositBefore> open;
    for (const auto& [payment, sum] : OpenDeposits(isAway)) open.push_back({payment, sum.Quantity, sum.Amount});
    if (Till_IsClient() && drawer != 0) open.push_back({InDrawer, 0, drawer});
    File_Delete(file);
    return open.empty() || File_Replace(file, ArrayBytes(open));
}

bool EndPeriod(ReportPeriod period, int32_t drawer) {
    return KeepOpen(period, false, drawer) && (!IsAway() || KeepOpen(period, true, 0));
}

} // namespace

Deposits Deposits_Since(ReportPeriod period) {
    const bool isAway = IsAway();
    Deposits paid = OpenDeposits(isAway);
    for (const DepositBefore& before : File_ReadList<DepositBefore>(DepositsBefore(period, isAway)))
        if (before.Payment != InDrawer) paid[before.Payment].Add({-before.Quantity, -before.Amount});
    return paid;
}

bool Deposits_EndPeriod(ReportPeriod period) {
    if (period == ReportPeriod::Shifts) return EndPeriod(period, Drawer_CashSince(ReportPeriod::Day));
    const bool isDay = period == ReportPeriod::Day; // the shift ends with it, and the drawer begins anew
    return (!isDay || EndPeriod(ReportPeriod::Shifts, 0)) && EndPeriod(period, 0);
}

int32_t Deposits_Cash() {
    int32_t cash = 0;
    ForEachDeposit([&](const TrackRow& row, const DepositId&) {
        if (IsInThisDrawer(row)) cash += static_cast<int32_t>(row.Amount);
    });
    return cash;
}

int32_t Drawer_CashSince(ReportPeriod period) {
    int32_t cash = SystemData_Get().DrawerCashTotal + Deposits_Cash();
    for (const DepositBefore& before : File_ReadList<DepositBefore>(DepositsBefore(period, false)))
        if (before.Payment == InDrawer) cash -= before.Amount;
    return cash;
}

bool Deposits_LeaveToServer() {
    std::vector<DepositId> open;
    ForEachDeposit([&](const TrackRow&, const DepositId& id) { open.push_back(id); });
    Files_Delete(DataFolder(DataFolders::Reports) + "\\Deposits.away*");
    return File_Replace(ServersDeposits(), ArrayBytes(open));
}
