// The day so far for the owner's phone: a short text that the server puts on an FTP server, again and again.
#pragma once

#include "reports/stats/TrueReportSummary.h"

std::string MobileSummary_Text(const std::vector<Stringx>& layout, const TrueReportSummary&);
bool MobileSummary_Upload(); // true: one of the two accounts has it

// Its thread follows the settings by itself.
void MobileReportUpload_Start();
void MobileReportUpload_Stop();
