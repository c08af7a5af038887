// Reports by e-mail, to the addresses of the settings. A box stands meanwhile, and another tells how it went.
#pragma once

#include "reports/form/ReportContext.h"

void Report_RunAndEmail(ReportContext&); // the sections that the settings name

// A closing's, where the settings want it: written before the figures are gone, mailed once they are. Whoever watches
// is told of a failure; else the status bar is.
std::string Report_WriteClosingEmail(ReportContext&);
void Report_SendClosingEmail(std::string text, bool isWatched);
void Report_SendByEmail(const Path& text);
