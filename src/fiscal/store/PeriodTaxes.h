// The taxes of the current period: counted document by document, and closed into the grand totals.
#pragma once

#include "core/sync/Sync.h"
#include "data/system/SystemData.h"
#include "fiscal/FiscalRecords.h"
#include "fiscal/store/DocumentLines.h"

#include <optional>

// What the documents come to that no closing has counted yet.
class DocumentTaxes {
public:
    DocumentTaxes();
    void Take(const DocumentLines&); // one after the other, as they were written
    TaxCounterRecord Sum;
    bool HasWork = false; // more than the bills that a closing found open

private:
    Stringx LastCounted; // its signature; an interrupted closing may have left such documents
};

// The counters, for the next document. False: they were not in order, and can't be put right now.
bool PeriodTaxes_Check(const Held& documents, TaxCounterRecord&);
bool PeriodTaxes_Correct(const Held& documents, const TaxCounterRecord& right); // when the counters in use differ

// Gives the closing's summary for the audit trail. Nothing: it is refused, and all totals are as before.
std::optional<Stringx> TaxCounter_ClosePeriod(const Held& documents, ReportPeriod, uint32_t number);
