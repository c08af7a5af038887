// When the first sale, void or money of the present report came. The file exists while the report has news.
#pragma once

#include "reports/stats/SetupList.h"

#include <optional>

struct ReportDay {
    Stringx Date, Time;
};

Path ReportDay_File(const Path& folder);
bool ReportDay_Begin(const Path& folder);                   // now, unless it has begun
void ReportDays_Begin(const CSetupList&, uint8_t terminal); // of all reports that count this till
std::optional<ReportDay> ReportDay_Read(const Path& folder);
