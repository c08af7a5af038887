// The sections of a report. Each reads its statistics for the period of the run and gives the sum that it shows.
#pragma once

#include "reports/form/Section.h"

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

void GroupCounterBlock(ReportOut&, const ReportContext&); // groups by category, inside other sections
