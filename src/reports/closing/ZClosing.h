// The end of a day, month or year: the report is printed, the books are closed, the figures begin anew.
#pragma once

#include "core/Stringx.h"
#include "data/system/SystemData.h"

enum class ZResult : uint8_t { Done, Declined, NotAllowed, NoPrinter, NoText, LastBillOpen, FiscalFailed };

struct ZOrder {
    uint16_t Operator;
    ReportPeriod Period = ReportPeriod::Day;
    bool Training = false, Journal = false, Prints = true;
};

class ZClosing { // other tills wait while it lives
public:
    explicit ZClosing(const ZOrder& order) : Order(order) {}
    ZResult Print();
    ZResult Close(); // only after its print is done: what isn't on a report must not be cleared

private:
    const ZOrder Order;
};

bool Report_BackupFolderAndReset(const Path& source, const Path& target);
