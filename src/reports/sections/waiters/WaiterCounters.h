// The counters of the waiters as the reports read and name them.
#pragma once

#include "data/records/DrawerLabels.h"
#include "reports/form/Lines.h"
#include "reports/form/ReportContext.h"
#include "reports/stats/StatFile.h"

#include <optional>

constexpr WaiterItem Offers[] = {WaiterItem::SelfOffered, WaiterItem::RowsOffered, WaiterItem::BillsOffered};
constexpr WaiterItem Wastes[] = {WaiterItem::Broken, WaiterItem::Spoilt, WaiterItem::Corked};
constexpr int CashedCounters = 8; // the first ones: counter sales, then bills by kind of track
constexpr int NamedReasons = StatReasons - 1;

Stringx WaiterReport_Word(const char* builtIn);
Stringx WaiterItem_Label(WaiterItem);
std::optional<Stringx> Reason_Text(int reason); // of voids and refunds, from 1

int32_t Waiter_CashedTotal(const StatRow& waiter); // all bills that the waiter has closed
// Who has a file of the kind: a waiter may be gone, but not what was counted for him.
std::vector<uint16_t> Waiters_Counted(const Path& folder, StatKind);
StatSum Waiters_Sum(const StatFile& waiters, int slot, WaiterItem);

// Free labels are typed anew every day: in longer periods their numbers mean nothing.
inline bool DrawerLabel_IsListed(const ReportContext& run, int label) {
    return run.IsWithinADay() || label < FirstFreeLabel;
}
Stringx DrawerLabel_Generic();

// When the waiter came and went, and the hours so far. One who is still at work counts his most hours a day at most.
void WorkingTime_Print(ReportOut&, const StatRow& waiter, int mostHours);
bool WorkingTime_HasBegun(const StatRow& waiter);
