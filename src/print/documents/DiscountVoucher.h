// A discount on paper, for the guest's next visit.
#pragma once

#include "data/records/Discounts.h"
#include "print/ports/Printing.h"

PrintOutcome DiscountVoucher_Print(uint16_t waiter, const CDiscountCursor&, int32_t value); // as the discount counts it
