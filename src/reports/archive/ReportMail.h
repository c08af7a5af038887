// Reports by e-mail, to the addresses of the settings. A box stands meanwhile, and another tells how it went.
#pragma once

#include "reports/form/ReportContext.h"

enum class MailOccasion { Asked, Closing }; // before a closing only when the settings say so

void Report_RunAndEmail(MailOccasion, ReportContext&); // the sections that the settings name

// A closing that nobody watches: written before the figures are gone, mailed once they are.
std::string Report_WriteUnwatchedEmail(ReportContext&); // empty: there is none to send
void Report_SendUnwatchedEmail(std::string text);
void Report_SendByEmail(const Path& text);
