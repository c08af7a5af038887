/*
 * Checks that a commission leaves out the VAT contained in a price, but is not lowered when VAT
 * comes on top. A steak is sold in both settings, and Bill_ComputeCommissions fills the share of
 * each waiter slot from the rows.
 */
#include "sale/close/Commissions.h"

#include "data/records/Waiters.h"
#include "sale/order/LineKeys.h"
#include "sale/order/OrderShop.h"

#include <gtest/gtest.h>

TEST(Commissions, LeaveOutOnlyTheVatThatIsInThePrice) {
    constexpr uint16_t anna = 1, ben = 2;
    OrderShop shop;
    shop.Put<WaiterRecord>(anna, "Anna", [](auto& waiter) { waiter.Commission = 1000; });
    shop.Put<WaiterRecord>(ben, "Ben", [](auto& waiter) { waiter.Commission = 1000; });
    // A tenth of 1800 is 180. With 20 percent VAT inside the price only 1500 remain, which earn
    // 150.
    for (const auto& [isVatOnTop, earned] : {std::pair(false, 150), {true, 180}}) {
        shop.Settings([&](SetupRecord& settings) {
            settings.NoTaxOnCommissions = 1;
            settings.TaxExcluded = isVatOnTop;
            settings.VatRates[0] = 2000;
        });
        TrackRecord bill{};
        bill.VatOverride = NoVat;
        bill.WaiterSlots[0] = anna, bill.WaiterSlots[1] = ben;
        RegEntry steak{};
        steak.RowType = static_cast<uint8_t>(RowType::Item);
        steak.Record = Steak;
        steak.Quantity = 1;
        ASSERT_EQ(Order_AddLine(bill, steak, {.Kind = LineKind::Item}), LineResult::Done);
        Bill_ComputeCommissions(bill);
        EXPECT_EQ(bill.WaiterShares[0], earned);

        steak.Number = Half; // by a colleague
        ASSERT_EQ(Order_AddLine(bill, steak, {.Kind = LineKind::Modifier, .WaiterSlot = 1}), LineResult::Done);
        Bill_ComputeCommissions(bill);
        EXPECT_EQ(bill.WaiterShares[0], earned / 2);
        // The colleague who halves the steak gets no share; the first waiter's falls to 75 or 90.
        EXPECT_EQ(bill.WaiterShares[1], 0);
    }
}
