// When the first sale of the present report was made. The file exists while the report has sales.
#pragma once

#include "core/Stringx.h"

#include <optional>

struct ReportDay {
    Stringx Date, Time;
};

bool ReportDay_Begin(const Path& folder); // now, unless it has begun
std::optional<ReportDay> ReportDay_Read(const Path& folder);
