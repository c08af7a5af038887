/*
 * Answers requests to mail a report with a notice; a run that nobody asked for stays silent.
 */
#include "reports/ReportMessages.h"
#include "reports/archive/ReportMail.h"

void Report_RunAndEmail(MailOccasion occasion, ReportContext&) {
    if (occasion == MailOccasion::Asked) Tell(ReportSays::NotNow, {"Email"});
}

void Report_SendByEmail(const Path&) { Tell(ReportSays::NotNow, {"Email"}); }
