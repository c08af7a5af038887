// What a waiter took in each way to pay, and gave back as change.
#pragma once

#include "print/form/ReportOut.h"
#include "reports/form/ReportContext.h"

#include <vector>

struct WaiterPayment {
    Stringx Name;
    int32_t Quantity, Amount; // change is below 0
};
std::vector<WaiterPayment> WaiterPayments_Of(const ReportContext&, uint16_t waiter);

int32_t WaiterPayments_Print(ReportOut&, const LineText& row, std::span<const WaiterPayment>); // gives their sum
