// Reports by e-mail, to the addresses of the settings. A box stands meanwhile, and another tells how it went.
#pragma once

#include "reports/form/ReportContext.h"

enum class MailOccasion { Asked, Closing, Unattended }; // before a closing only when the settings say so

void Report_RunAndEmail(MailOccasion, ReportContext&); // the sections that the settings name
void Report_SendByEmail(const Path& text);
