// The taxes of the current period: counted document by document, and closed into the grand totals.
#pragma once

#include "core/sync/Sync.h"
#include "data/system/SystemData.h"
#include "fiscal/FiscalRecords.h"

#include <optional>

// They are counted anew from the documents when an update was interrupted, or when the caller wants to be sure. False:
// they can't be put right now.
bool PeriodTaxes_Check(const Held& documents, TaxCounterRecord&, bool recount = false);

// Gives the closing's summary for the audit trail. Nothing: it is refused, and all totals are as before.
std::optional<Stringx> TaxCounter_ClosePeriod(const Held& documents, ReportPeriod, uint32_t number);
