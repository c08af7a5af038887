// The sections that an operator chooses from, in the order of the screen and of the shop's locks.
#pragma once

#include "data/system/SetupRecord.h"
#include "reports/run/ReportRun.h"

// One row of the choice: the title drawn for it and the slot whose bits it sets.
struct ChoosableSection {
    ReportTitle Title;
    ReportSlot Slot;
};
// The place in this table also picks the lock bits, the zone on the screen and the kept choice, so
// a row put in between shifts all three for the rows behind it.
inline constexpr ChoosableSection ChoosableSections[] = {
    {ReportTitle::Items, ItemSlot},
    {ReportTitle::ItemsOffered, OfferSlot},
    {ReportTitle::Condiments, CondimentSlot},
    {ReportTitle::ItemsRefunded, RefundSlot},
    {ReportTitle::Operators, OperatorSlot},
    {ReportTitle::WaiterDetail, WaiterSlot},
    {ReportTitle::Documents, DocumentSlot},
    {ReportTitle::Payments, PaymentSlot},
    {ReportTitle::MealVouchers, MealVoucherSlot},
    {ReportTitle::Adjustments, AdjustmentSlot},
    {ReportTitle::CustomerAccounts, CustomerSlot},
    {ReportTitle::Vat, VatSlot},
    {ReportTitle::Financial, FinancialSlot},
    {ReportTitle::Statistic, StatisticSlot},
};

enum class SectionLock : uint8_t { Free, Off, On, Hidden };

// Four entries share a byte, two bits each, the first in the lowest: entry 5 is byte 1 shifted
// down by 2. The mask of 3 is applied last.
inline SectionLock SectionLock_Of(size_t entry) {
    return static_cast<SectionLock>(Setup().ReportSectionLocks[entry / 4] >> entry % 4 * 2 & 3);
}
