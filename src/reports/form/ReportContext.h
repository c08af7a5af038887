// One run of a report: what it reads, and what its sections show at their head.
#pragma once

#include "data/system/SystemData.h"
#include "reports/stats/SetupList.h"

enum class ReportKind : char { Reading = 'X', Closing = 'Z' };

struct ReportContext {
    ReportContext(const CSetupList&, ReportPeriod, ReportKind); // its time is that of the first sale, if there was one

    CSetupList List;
    ReportPeriod Period;
    ReportKind Kind;
    Stringx Date, Time;
    uint16_t Operator = 0;
    bool HasBegun = false; // a section was printed: the first one of a closing names the shop
    bool IsLast = false;   // the section to be printed is: it ends the text of some fiscal printers

    bool HasNewData() const; // a day has none before its first sale or deposit
    int Slot() const { return static_cast<int>(Period); }
    bool IsWithinADay() const { return Period == ReportPeriod::Day || Period == ReportPeriod::Shifts; }
};

Stringx Period_Name(ReportPeriod);
bool Period_HasNumber(ReportPeriod); // month and year are closed like the day only in France
