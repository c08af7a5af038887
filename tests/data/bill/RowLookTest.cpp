#include "data/bill/RowLook.h"
#include "Shop.h"
#include "data/bill/TrackRecord.h"
#include "data/items/PluRecord.h"
#include "data/records/Condiments.h"
#include "data/records/Discounts.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/Promotions.h"

#include <gtest/gtest.h>

TEST(RowLook, NamesEveryKindOfRow) {
    Shop shop;
    shop.Put<PluRecord>(5, "Coffee");
    shop.Put<GroupRecord>(5, "Drinks");
    shop.Put<PaymentRecord>(5, "Dollars");
    shop.Put<PaymentRecord>(6, "Lunch", [](PaymentRecord& payment) { payment.Company = 1; });
    shop.Put<ModifierRecord>(2, "with");
    shop.Put<ModifierRecord>(5, "Large");
    shop.Put<ModifierRecord>(6, "Weight", [](ModifierRecord& modifier) { modifier.Type = ModifierType::Measure; });
    shop.Put<CondimentRecord>(5, "milk");
    shop.Put<DiscountChargeRecord>(5, "Friends");
    shop.Put<DiscountChargeRecord>(10, "Percent");
    shop.Put<PromotionRecord>(5, "Happy Hour");
    TrackRecord bill{};
    Stringx("no sugar, please").CopyTo(bill.Texts[5].Text);

    const struct {
        RowType Type;
        uint16_t Item, Quantity;
        PromoKind Promo;
        struct {
            std::string_view Name;
            int Sign;
            char Fiscal, Journal; // as the files have them
        } Look;
    } cases[] = {
        {RowType::Subtotal, 0, 1, {}, {"Sub-Total  ", 1, 'S', 'S'}},
        {RowType::FixedDiscount, 5, 1, {}, {"Friends", -1, '-', '-'}},
        {RowType::PercentSurcharge, 5, 1000, {}, {"Friends", 1, '+', '+'}},
        {RowType::Item, 5, 1, {}, {"Coffee", 1, 'A', 'A'}},
        {RowType::Item, 7, 1, {}, {"PLU 7", 1, 'A', 'A'}},
        {RowType::Department, 5, 1, {}, {"Drinks", 1, 'G', 'R'}},
        {RowType::Payment, 5, 1, {}, {"Dollars", 1, 'P', 'P'}},
        {RowType::Payment, 6, 1, {}, {"Lunch", 1, 'P', 'K'}},
        {RowType::Deduction, 5, 2, {}, {"with milk", -1, 'V', 'H'}},
        {RowType::Info, 5, 1, {}, {"no sugar, please", 0, 0, 0}},
        {RowType::Info, 10, 1, {}, {"", 0, 0, 0}},
        {RowType::PercentOff, 5, 1, {}, {"Large", -1, 'M', 'M'}},
        {RowType::ItemSurcharge, 6, 1, {}, {"Weight", 0, 'W', 'N'}},
        {RowType::Promotion, 5, 1, PromoKind::Saving, {"Happy Hour", -1, 'O', 'L'}},
        {RowType::Promotion, 5, 1, PromoKind::Points, {"Happy Hour", 0, 0, 'L'}},
        {RowType::Promotion, BillItem::RecordSurcharge, 5, {}, {"Friends", 1, '+', '+'}},
        {RowType::Promotion, BillItem::PercentDiscount, 1000, {}, {"Percent", -1, '-', '-'}},
        {RowType::Document, 1, 1, {}, {"", 0, 0, 0}},
    };
    for (const auto& c : cases) {
        TrackRow row{};
        row.Type = c.Type;
        row.Item = c.Item;
        row.Quantity = c.Quantity;
        row.Promo = c.Promo;
        const RowLook look = Row_Look(bill, row);
        EXPECT_EQ(look.Name, c.Look.Name);
        EXPECT_EQ(std::tuple(look.Sign, static_cast<char>(look.Fiscal), look.Journal),
                  std::tuple(c.Look.Sign, c.Look.Fiscal, c.Look.Journal))
            << c.Look.Name << static_cast<int>(c.Type);
    }
}
