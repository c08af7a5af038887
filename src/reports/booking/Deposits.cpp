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

template<class F> void ForEachDeposit(F tell) {
    for (const TrackRecord& bill : Track_LoadAllOpen()) {
        for (const TrackRow& row : Rows(bill)) {
            if (Payment_IsMoney(row) && !bill.Training && !IsSeatPaid(bill, row)) tell(row);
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

Path DepositsBefore(ReportPeriod period) {
    return {"|t\\Deposits.|i", {DataFolder(DataFolders::Reports), static_cast<int>(period)}};
}

bool EndPeriod(ReportPeriod period, int32_t drawer) {
    const Path file = DepositsBefore(period);
    File_Delete(file);
    std::vector<DepositBefore> open;
    for (const auto& [payment, sum] : Deposits_Since(period)) open.push_back({payment, sum.Quantity, sum.Amount});
    if (Till_IsClient() && drawer != 0) open.push_back({InDrawer, 0, drawer});
    return open.empty() || File_Replace(file, ArrayBytes(open));
}

} // namespace

Deposits Deposits_Since(ReportPeriod period) {
    Deposits paid;
    ForEachDeposit([&](const TrackRow& row) {
        if (!IsToldHere(row)) return;
        const auto [payment, sum] = TenderOf(row);
        paid[payment].Add(sum);
    });
    for (const DepositBefore& before : File_ReadList<DepositBefore>(DepositsBefore(period)))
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
    ForEachDeposit([&](const TrackRow& row) {
        if (IsInThisDrawer(row)) cash += static_cast<int32_t>(row.Amount);
    });
    return cash;
}

int32_t Drawer_CashSince(ReportPeriod period) {
    int32_t cash = SystemData_Get().DrawerCashTotal + Deposits_Cash();
    for (const DepositBefore& before : File_ReadList<DepositBefore>(DepositsBefore(period)))
        if (before.Payment == InDrawer) cash -= before.Amount;
    return cash;
}
