// What the financial and the statistic section are made of. Blocks have no frame of their own.
#pragma once

#include "reports/form/Section.h"

#include <set>

int32_t DocumentSummary(ReportOut&, const ReportContext&); // numbers and totals by type; gives what was taken
void FinancialTax(ReportOut&, const ReportContext&);
// A code may have got another rate in the course of the month or year: its counters hold sales at both, which only the
// signed books keep apart. These are the rates that this concerns.
std::set<uint16_t> MixedRates(const ReportContext&);
void FinancialPayments(ReportOut&, const ReportContext&); // down to the cash that the drawer should hold
void CoverBlock(ReportOut&, const ReportContext&);
void OfferVoidSummary(ReportOut&, const ReportContext&);

void GroupCounterBlock(ReportOut&, const ReportContext&); // groups by category
void WasteSection(ReportOut&, const ReportContext&);
void HotelChargeLine(ReportOut&, const ReportContext&);
void TrackKindSection(ReportOut&, const ReportContext&);
