// Money that goes into a customer's account, or back out of it, as a signed document.
#pragma once

#include <cstdint>

struct AccountPayment {
    uint16_t Operator, Customer, Payment;
    int32_t Amount, BalanceBefore;
    uint8_t Terminal;
};
bool NF525_WriteAccountRow(const AccountPayment&); // false: it is not on file
