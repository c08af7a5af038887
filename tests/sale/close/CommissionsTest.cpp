#include "sale/close/Commissions.h"

#include "bill/Bills.h"
#include "data/records/Waiters.h"

#include <gtest/gtest.h>

TEST(Commissions, LoseTheTaxThatIsInThePricesOnly) {
    BillShop shop;
    shop.Put<WaiterRecord>(1, "Anna", [](WaiterRecord& waiter) { waiter.Commission = 1000; });
    const struct {
        bool WithoutTax, TaxOnTop;
        int32_t Earned;
    } cases[] = {{false, false, 120}, {true, false, 100}, {true, true, 120}};
    for (const auto& c : cases) {
        shop.Settings([&](SetupRecord& settings) {
            settings.NoTaxOnCommissions = c.WithoutTax;
            settings.TaxExcluded = c.TaxOnTop;
        });
        TrackRecord bill = Bill({Row(RowType::Item, 1, 1200)}); // at 20 %
        Bill_ComputeCommissions(bill);
        EXPECT_EQ(bill.WaiterShares[0], c.Earned);
    }
}
