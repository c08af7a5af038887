// The fiscal side of a Z report. A period is closed from the moment its closing stands in the grand totals; whatever
// happens to the till then, its archive follows before another document is written.
#pragma once

#include "core/sync/Sync.h"
#include "data/system/SystemData.h"

#include <map>

enum class Closure : uint8_t {
    Done,
    NeedsDay, // months and years consist of closed days
    Refused,  // nothing has changed
    NoArchive // closed, but no document is written until the next start has made the archive
};
Closure NF525_ClosePeriod(ReportPeriod, uint32_t number, uint16_t user);
bool NF525_IsClosed(ReportPeriod, uint32_t number); // by the grand totals
int64_t NF525_TotalSince(ReportPeriod);             // what was signed since the last closing of this kind
struct PeriodVat {
    int64_t Vat = 0, Total = 0;
};
std::map<uint16_t, PeriodVat> NF525_VatSince(ReportPeriod); // the same by rate, in hundredths of a percent

// At start: what a power cut has interrupted. The open bills follow when the documents are loaded.
bool NF525_FinishArchive(const Held& documents);
void NF525_FinishOpenBills();

void NF525_AuditZReportCancelled(ReportPeriod, uint16_t user);
void NF525_CheckPeriodNumbers(); // the till's counters follow the grand totals, never the other way
bool NF525_LoadPeriodNumbers();  // the same after a restore, without a word in the audit trail

bool NF525_SettleMonth(); // true: the month before is closed, and nothing was sold in it since

enum class YearChange : uint8_t { NotDue, NeedsYearlyZ, Due };
YearChange NF525_FiscalYearChange();
void NF525_LookForOldYear();  // at the start of a till whose server may have begun the new year for both
bool NF525_BeginFiscalYear(); // the numbers of all documents begin anew
