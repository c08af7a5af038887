// The taxes of the current period: counted document by document, and closed into the grand totals.
#pragma once

#include "core/sync/Sync.h"
#include "data/system/SystemData.h"
#include "fiscal/FiscalRecords.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/DocumentLines.h"

#include <optional>

// What the documents come to that no closing has counted yet, beside the counters in use.
class DocumentTaxes {
public:
    DocumentTaxes();
    void Take(const DocumentLines&); // one after the other, as they were written

    // The counters are written without a flush, so a power cut may take some documents back: then the documents tell.
    // Counters that were never theirs stay, for somebody may have taken documents away. False: nothing could be stored.
    bool Settle(const Held& documents, TaxCounterRecord& taxes) const;
    bool HasWork = false; // the day must be closed again

private:
    void Compare();
    bool Keep() const;

    TaxCounterRecord Used, Sum;
    CounterCheck Check;
    bool WereTheirs = false; // the counters stood like this behind one of the documents
    Stringx LastCounted;     // its signature; an interrupted closing may have left such documents
    TaxCounterRecord AtLastCounted;
    Stringx Last = NoSignature;
};

bool PeriodTaxes_Check(const Held& documents, TaxCounterRecord&); // the counters, for the next document
bool PeriodTaxes_Reset(const Held& documents);                    // there are no documents any more

// Gives the closing's summary for the audit trail. Nothing: it is refused, and all totals are as before.
std::optional<Stringx> TaxCounter_ClosePeriod(const Held& documents, ReportPeriod, uint32_t number);
