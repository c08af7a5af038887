// What the shop decides about its reports: sections that are always or never printed, and groups of tills.
#pragma once

struct EventRecord;

void ReportSectionLocks_Screen(EventRecord&);
void ReportAggregates_Screen(EventRecord&);
