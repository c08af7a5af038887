// Records as lines of text: for the inspection's copy of the database, and for the audit trail. Codes and passwords of
// waiters don't show.
#pragma once

#include "core/Stringx.h"

// Offers one overload for each record type, so that a caller passes a number and a record and the
// compiler picks the matching line. The number n becomes the first column. The struct keyword in
// the parameters declares the types on the spot, which spares the includer the records' headers.
Stringx Record_CsvLine(uint16_t n, const struct PluRecord&);
Stringx Record_CsvLine(uint16_t n, const struct GroupRecord&);
Stringx Record_CsvLine(uint16_t n, const struct WaiterRecord&);
Stringx Record_CsvLine(uint16_t n, const struct PaymentRecord&);
Stringx Record_CsvLine(uint16_t n, const struct ModifierRecord&);
Stringx Record_CsvLine(uint16_t n, const struct CondimentRecord&);
Stringx Record_CsvLine(uint16_t n, const struct CookRecord&);
Stringx Record_CsvLine(uint16_t n, const struct CustomerRecord&);
Stringx Record_CsvLine(uint16_t n, const struct CompanyRecord&);
Stringx Record_CsvLine(uint16_t n, const struct DocumentRecord&);
Stringx Record_CsvLine(uint16_t n, const struct PrinterRecord&);
Stringx Record_CsvLine(uint16_t n, const struct CardRecord&);
Stringx Record_CsvLine(uint16_t n, const struct DiscountChargeRecord&);
Stringx Record_CsvLine(uint16_t n, const struct NoteRecord&);
Stringx Record_CsvLine(uint16_t n, const struct TrackSetupRecord&);
Stringx Record_CsvLine(uint16_t n, const struct MenuRecord&);
Stringx Record_CsvLine(uint16_t n, const struct MacroRecord&);
Stringx Record_CsvLine(uint16_t n, const struct CurrencyRecord&);
// Starts without a number, and takes in the active price list, which is not part of the setup
// record.
Stringx Settings_CsvLine(const struct SetupRecord&);
