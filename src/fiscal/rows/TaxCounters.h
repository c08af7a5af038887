// What the documents since the last closing come to, by VAT rate. A second file tells whether the last update was
// finished; what is not, or lags behind, is summed anew from the signed documents.
#pragma once

#include "fiscal/FiscalRecords.h"
#include "fiscal/store/DocumentLines.h"

TaxCounterRecord TaxCounter_Empty();
bool TaxCounter_AddAmounts(TaxCounterRecord&, uint16_t rate, int32_t total, int32_t vat, int32_t net); // false: no slot
void TaxCounter_AddDocument(TaxCounterRecord&, const DocumentLines&);                                  // when it counts
int32_t TaxCounter_SumTotals(const TaxCounterRecord&);

enum class CounterCheck : uint8_t { Sound, Unfinished, Damaged };
CounterCheck TaxCounter_Read(TaxCounterRecord&); // the counters in use; damaged ones as far as they can be read
bool TaxCounter_BeginUpdate(const TaxCounterRecord&);
bool TaxCounter_EndUpdate(TaxCounterRecord&); // with these values
bool TaxCounter_Reset();                      // for good: no document tells any more what was there

bool TaxCounter_SetAside(const TaxCounterRecord&); // as a table for the next archive
