// Discounts that the guest takes home as a voucher: they are on no bill, so they are counted by themselves.
#pragma once

#include <cstdint>

void DiscountVoucher_Book(uint16_t waiter, uint16_t discount, int32_t amount); // in the books of this till
