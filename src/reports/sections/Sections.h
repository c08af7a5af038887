// The sections of a report. Each reads its statistics for the period of the run and gives the sum that it shows.
#pragma once

#include "reports/form/Section.h"

using PrintSection = int32_t (*)(ReportOut&, ReportContext&);

int32_t PaymentSection(ReportOut&, ReportContext&);
int32_t MealVoucherSection(ReportOut&, ReportContext&);
int32_t ItemSection(ReportOut&, ReportContext&);  // by group and department
int32_t GroupSection(ReportOut&, ReportContext&); // what was sold on groups alone

int32_t CondimentSection(ReportOut&, ReportContext&);
int32_t PromotionSection(ReportOut&, ReportContext&);
int32_t CoverSection(ReportOut&, ReportContext&);
int32_t DiscountSection(ReportOut&, ReportContext&);
int32_t SurchargeSection(ReportOut&, ReportContext&);
int32_t CouponSection(ReportOut&, ReportContext&);
int32_t RefundSection(ReportOut&, ReportContext&); // of items, by reason
int32_t VatSection(ReportOut&, ReportContext&);
int32_t VatOfferedSection(ReportOut&, ReportContext&);
int32_t PluOfferSection(ReportOut&, ReportContext&);
int32_t DocumentSection(ReportOut&, ReportContext&);        // by type and VAT rate
int32_t CustomerSection(ReportOut&, ReportContext&);        // the balances of now
int32_t CustomerAccountSection(ReportOut&, ReportContext&); // what they paid and left on their accounts

int32_t OperatorSection(ReportOut&, ReportContext&); // gives what the waiters cashed
int32_t WaiterSoldSection(ReportOut&, ReportContext&);
int32_t WaiterPaymSection(ReportOut&, ReportContext&);
int32_t WaiterOfferSection(ReportOut&, ReportContext&);
int32_t WaiterVoidSection(ReportOut&, ReportContext&);
int32_t WaiterVoidCauseSection(ReportOut&, ReportContext&);

int32_t StatisticSection(ReportOut&, ReportContext&);
int32_t FinancialReport(ReportOut&, ReportContext&); // gives the total of the documents
