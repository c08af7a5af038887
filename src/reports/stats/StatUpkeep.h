// The statistics through the life of the reports: new folders, closed periods, tables that have grown.
#pragma once

#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatKinds.h"

bool StatFolder_Create(const Path&); // what is missing, with nothing counted
bool StatFolder_Reset(const Path&);  // nothing is counted any more

// Of the report folder and its groups of tills. The end of a day also ends the shifts, and in practice all periods.
// What a power cut interrupts is finished by doing it again.
bool Report_ClearStatistics(const CSetupList&, ReportPeriod, int32_t reportedAt = Moment_Now());
bool Report_ClearUpperPeriods(const CSetupList&); // all but the day

bool ReportAggregates_Rebuild(const CSetupList&); // a folder for each group of tills, with nothing counted

bool Report_BeginShop(); // when a till becomes a server: what it has sold alone is what the shop has sold

bool Report_GrowStatFiles(); // after the tables, in all report folders

// What was sold at VAT rates that change is kept apart. Of the whole shop the signed books know it. Best done before
// the new ones hold: false, and nothing is counted under a wrong rate.
bool Report_KeepOldRates(const SetupRecord& before, const SetupRecord& now);

bool TrueReport_ResetServer(); // months and years of what waiters have voided, charged to rooms and the like
