/*
 * Adds one voucher and its amount to the waiter's and the discount's statistics in one batch; zero
 * books nothing.
 */
#include "sale/order/DiscountVouchers.h"

#include "reports/stats/StatBatch.h"

void DiscountVoucher_Book(uint16_t waiter, uint16_t discount, int32_t amount) {
    if (amount == 0) return;
    StatBatch batch;
    batch.Add(StatOf(waiter, WaiterItem::Coupons), 1, amount);
    batch.Add(StatOf(StatKind::Discount, discount), 1, amount);
    batch.Commit(CSetupList::Of(false), 0);
}
