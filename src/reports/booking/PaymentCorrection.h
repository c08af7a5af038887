// Money that was counted under the wrong payment is moved to the right one. The bill itself stays as it is.
#pragma once

#include <cstdint>
#include <span>

struct PaymentAmountEntry {
    uint16_t Payment;
    int32_t Quantity, Amount; // below 0: taken away
};

// For the payments, and for those of the waiter unless that is 0. False: nothing was counted. The mark: as of money.
bool ReportFile_AddWaiterPayments(std::span<const PaymentAmountEntry>, uint16_t waiter, uint8_t terminal,
                                  uint32_t mark = 0);
bool PaymentCorrection_TakeNews(); // the server has corrected what lies in another till's drawer
