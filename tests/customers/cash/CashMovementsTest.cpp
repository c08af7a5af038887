#include "customers/cash/CashMovements.h"
#include "core/file/File.h"
#include "reports/Books.h"

#include <gtest/gtest.h>

TEST(CashMovements, EachLabelHasItsCounters) {
    const struct {
        uint8_t Label;
        int32_t Amount;
        StatPlace Place;
        const char *Counted, *OfWaiter;
        bool (*Book)(const CashMovementRecord&, StatSite) = [](const CashMovementRecord& movement, StatSite site) {
            return CashMovement_Book(movement, site);
        };
    } cases[] = {
        {3, -5000, StatOf(StatKind::WaiterDrawer, 7, 2), "1 x -5000", "1 x -5000"},
        {CardChargeLabel, 2000, StatOf(StatKind::CardCharge, 1), "1 x 2000", "0 x 0", CashMovement_BookCardCharge},
        {CardChargeLabel, 2000, StatOf(StatKind::WaiterDrawer, 7, 0), "1 x 2000", "1 x 2000"}, // no card has got it
        {GameRefundLabel, -800, StatOf(7, WaiterItem::GameRefunds), "1 x 800", "1 x -800"},
    };
    for (const auto& c : cases) {
        Shop shop;
        shop.Put<WaiterRecord>(7, "Anna");
        ASSERT_TRUE(c.Book(CashMovement_Make(7, c.Amount, c.Label), StatSite::Till));
        EXPECT_EQ(Counted(c.Place), c.Counted);
        EXPECT_EQ(Counted(StatOf(7, WaiterItem::CashMovements)), c.OfWaiter);
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, c.Amount);
        const auto movements = CashMovements_Read(StatSite::Till);
        ASSERT_EQ(movements.size(), 1u);
        EXPECT_EQ(movements[0].Amount, c.Amount);
        EXPECT_STREQ(movements[0].WaiterName, "Anna");
        EXPECT_EQ(movements[0].Crc, Record_Crc(movements[0]));
    }
}

TEST(DrawerLabels, FreeOnesLastUntilTheDayIsClosed) {
    Shop shop;
    ASSERT_TRUE(DrawerTextLabel_Change([](DrawerTextLabel& labels) { DrawerTextLabel_Set(labels, 2, "Flowers"); }));
    for (int n = FirstFreeLabel; n <= DrawerLabels; n++)
        EXPECT_EQ(DrawerTextLabel_AddFreeLabel(Stringx("Taxi |i", {n})), n);
    EXPECT_EQ(DrawerTextLabel_AddFreeLabel("Flowers"), 0);
    EXPECT_EQ(DrawerTextLabel_AddFreeLabel("Taxi 20"), 20) << "it was typed before";
    ASSERT_TRUE(DrawerTextLabel_ClearFreeLabels());
    EXPECT_EQ(DrawerTextLabel_AddFreeLabel(std::string(50, 'x')), FirstFreeLabel);
    EXPECT_EQ(DrawerTextLabel_Get(FirstFreeLabel).Length(), 40);
    EXPECT_EQ(DrawerTextLabel_Get(2), "Flowers");
    EXPECT_EQ(DrawerTextLabel_Get(CardChargeLabel), "Card Charge");
    EXPECT_TRUE(DrawerTextLabel_Get(31).IsEmpty());
}
