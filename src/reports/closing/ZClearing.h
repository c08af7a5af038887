// What follows once a period is closed. A small file tells how far it has come; each step may be done again.
#pragma once

#include "journal/export/PeriodExport.h"
#include "reports/closing/ZClosing.h"

struct [[gnu::packed]] ZRun {
    enum class Step : uint8_t { Filing, Clearing, Journal, Rest };

    Step Next;
    ReportPeriod Period;
    bool Training;
    bool IsFiled, HasImage; // its text and the image of its paper wait for the archive
    bool EndsJournal;
    uint16_t Operator;
    uint32_t Number, Date;
    int32_t ReportedAt; // as the working hours have it
    JournalExportPlan Export;
    uint16_t Crc;
};

bool ZRun_IsFiscal(ReportPeriod, bool training); // it closes a period of this till's own fiscal files

ZRun ZRun_Plan(const ZOrder&, uint32_t number);
bool ZRun_Remember(ZRun&);
void ZRun_Forget();
std::optional<ZRun> ZRun_Interrupted();

enum class ZCleared { Done, JournalNotCopied, JournalStays, Failed }; // failed: no sale may be counted before it is done again
ZCleared Report_ClearAfterZ(ZRun&, bool wasInterrupted = false);
