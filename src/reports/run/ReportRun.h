// A whole report: the chosen sections in their order, for a reading between title and end. Behind a closing follows its
// closing block, when the figures are cleared.
#pragma once

#include "print/ports/Printing.h"
#include "reports/form/Section.h"

#include <bitset>
#include <functional>

// What the operator chooses. Some stand for several sections.
enum ReportSlot : uint8_t {
    ItemSlot = 0,
    WaiterSlot = 1,
    OperatorSlot = 2,
    DocumentSlot = 3,
    PaymentSlot = 4,
    MealVoucherSlot = 5,
    AdjustmentSlot = 6,
    CustomerSlot = 7, // fiscal printers of the first protocol: surcharges
    CoverSlot = 8,    // only of these printers
    VatSlot = 9,
    CondimentSlot = 10,
    FinancialSlot = 11,
    OfferSlot = 12,
    RefundSlot = 14,
    StatisticSlot = 15,
    ReportSlots = 40
};
using SectionChoice = std::bitset<ReportSlots>;

SectionChoice SectionChoice_Of(uint64_t waitersMask); // two bits a slot, the higher one says yes

// group: of the tills whose folder the context names, 0: none. It only changes the title.
void Report_Write(ReportOut&, ReportContext&, const SectionChoice&, uint8_t group = 0);

// In the form that the printer takes; those that print no reports take nothing. What went to a receipt printer is added
// to the image.
PrintOutcome Report_Print(const PrinterRecord&, const std::function<void(ReportOut&)>& write,
                          std::string* image = nullptr);
PrintOutcome Report_Print(const PrinterRecord&, ReportContext&, const SectionChoice&, uint8_t group = 0);
bool Report_WriteFile(const Path&, ReportContext&, const SectionChoice&, uint8_t group = 0); // as text
