// A signed document on paper once more. Says so when it can't be printed.
#pragma once

#include <cstdint>

struct TrackRecord;

bool JournalBrowser_PrintDuplicate(const TrackRecord&, uint16_t waiter);

bool ReportPrinter_TakesText(); // now; else it is told why not
