/*
 * Puts lines on a bill through Order_AddLine and checks the rows, the totals and the refusals. A
 * Keyed holds one line as input; Add copies it into Entry and makes the call, and RowsOf turns the
 * bill into short rows that can be compared and printed. Entry and Bill carry over from one Add to
 * the next, so a modifier or a discount can find the item before it. Some tests write rows or
 * entry fields by hand to reach states that Add alone does not set up.
 */
#include "sale/order/OrderLine.h"

#include "bill/KitchenSplit.h"
#include "bill/TimedItems.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "sale/order/OrderShop.h"
#include "sale/screen/RegEntry.h"

#include <gtest/gtest.h>

#include <cstring>
#include <ostream>

namespace {

// What a field means depends on Kind. For an item Price is the amount of the whole line; for a
// modifier Number is its record and Price the weight in grams; for a typed percentage Number holds
// the digits and Point their decimals; for a fixed discount Price is the amount.
struct Keyed { // what the operator keys for one line
    LineKind Kind;
    uint16_t Record = 0;
    uint16_t Quantity = 1;
    uint32_t Price = 0;
    uint32_t Number = 0;
    Decimals Point = Decimals::None;
    uint16_t Modifier = 0;
    bool OnSubtotal = false;
};

struct Row {
    RowType Type;
    uint16_t Item, Quantity;
    uint32_t Amount;
    bool operator==(const Row&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Row& row) {
        return out << "{type " << static_cast<int>(row.Type) << ", item " << row.Item << ", " << row.Quantity << " x, "
                   << row.Amount << "}";
    }
};

std::vector<Row> RowsOf(const TrackRecord& bill) {
    std::vector<Row> rows;
    for (const TrackRow& row : Rows(bill)) rows.push_back({row.Type, row.Item, row.Quantity, row.Amount});
    return rows;
}

class OrderLine : public testing::Test {
protected:
    OrderLine() {
        Bill.NextLinkGroup = 1;
        Bill.VatOverride = NoVat;
    }

    // Empties the bill, so the parking is Row[0], and lines added behind it leave the returned
    // reference valid. The start is counted back round midnight: 37 minutes before 00:20 is 20 +
    // 1440 - 37 = 1423, stored as 2343.
    TrackRow& ParkedSince(int minutes) { // by the clock on the wall
        Bill.RowCount = 0;
        Add({LineKind::Item, Parking});
        const int start = (Time_NowMinutes() + 24 * 60 - minutes) % (24 * 60);
        Bill.Row[0].StartDay = 0; // today or yesterday
        Bill.Row[0].StartTime = static_cast<uint16_t>(start / 60 * 100 + start % 60);
        return Bill.Row[0];
    }

    // Overwrites the keyed fields of Entry on each call but leaves LinkGroup, MenuPosition,
    // LastQuantity and LastAmount alone; tests set those themselves before calling. The kind in
    // keyed replaces the one in request.
    LineResult Add(const Keyed& keyed, LineRequest request = {}) {
        request.Kind = keyed.Kind;
        Entry.Record = keyed.Record;
        Entry.Quantity = keyed.Quantity;
        Entry.Price = keyed.Price;
        Entry.Number = keyed.Number;
        Entry.DecimalState = keyed.Point;
        Entry.Modifier = keyed.Modifier;
        Entry.OnSubtotal = keyed.OnSubtotal;
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
        return Order_AddLine(Bill, Entry, request, &Added);
    }

    OrderShop Shop;
    TrackRecord Bill{};
    RegEntry Entry{};
    uint16_t Added = 0;
};

} // namespace

TEST_F(OrderLine, WhatIsKeyedGivesItsRowsAndTotal) {
    using enum LineKind;
    struct Case {
        const char* Name;
        std::vector<Keyed> Lines;
        // Quantity depends on the type: a percentage discount or surcharge holds hundredths of a
        // percent, 1050 for 10.5 %, and a condiment row the number of its modifier. Amounts are
        // positive even where the row lowers the total; the type gives the sign.
        std::vector<Row> Rows;
        int32_t Total;
    };
    // Some sums behind the table: 250 g at 30.00 a kilo are 7.50, and half that from the HappyHour
    // list. 10 % off the steak with its extra is taken from 1800 alone, so 1800 + 50 - 180 = 1670.
    // 10.5 % of 1920 is 201.6, rounded to 202. Covers keyed again change the first row to 5 x 200
    // instead of adding one. An adjusted total is keyed as the total wanted, 100, and the 20
    // between it and 120 become a discount.
    const Case cases[] = {
        {"own price x quantity", {{Item, Coffee, 3}}, {{RowType::Item, Coffee, 3, 360}}, 360},
        {"a typed price is the line's", {{Item, Steak, 3, 5000}}, {{RowType::Item, Steak, 3, 5000}}, 5000},
        {"open price not typed yet", {{Item, Special, 1, RegEntry::NoPrice}}, {{RowType::Item, Special, 1, 0}}, 0},
        {"group", {{Group, Food, 3, 750}}, {{RowType::Department, Food, 3, 750}}, 750},
        {"combo menu: unit price, one row", {{Item, Family, 2, 4800}}, {{RowType::ComboMenu, Family, 1, 2400}}, 2400},
        {"menu", {{Item, Lunch, 2}}, {{RowType::Menu, Lunch, 2, 2400}}, 2400},
        {"drink card costs nothing yet", {{Item, Voucher}}, {{RowType::Item, Voucher, 1, 0}}, 0},
        {"surcharge on each",
         {{Item, Coffee, 2}, {Modifier, 0, 1, 0, Extra}},
         {{RowType::Item, Coffee, 2, 240}, {RowType::ItemSurcharge, Extra, 1, 100}},
         340},
        {"percentage off",
         {{Item, Steak, 1}, {Modifier, 0, 1, 0, Half}},
         {{RowType::Item, Steak, 1, 1800}, {RowType::PercentOff, Half, 1, 900}},
         900},
        {"price level",
         {{Item, Steak, 2}, {Modifier, 0, 1, 0, HappyHour}},
         {{RowType::Item, Steak, 2, 1800}, {RowType::ItemSurcharge, HappyHour, 1, 0}},
         1800},
        {"weight: 250 g at 30.00",
         {{Item, Cheese, 1}, {Modifier, 0, 1, 250, ByWeight}},
         {{RowType::Item, Cheese, 1, 750}, {RowType::ItemSurcharge, ByWeight, 1, 0}},
         750},
        {"the same from another price list",
         {{Item, Cheese, 1}, {Modifier, 0, 1, 250, ByWeight}, {Modifier, 0, 1, 0, HappyHour}},
         {{RowType::Item, Cheese, 1, 375},
          {RowType::ItemSurcharge, ByWeight, 1, 0},
          {RowType::ItemSurcharge, HappyHour, 1, 0}},
         375},
        {"a typed price is of no list",
         {{Item, Special, 1, 1500}, {Modifier, 0, 1, 0, HappyHour}},
         {{RowType::Item, Special, 1, 1500}, {RowType::ItemSurcharge, HappyHour, 1, 0}},
         1500},
        {"condiment priced by a modifier",
         {{Item, Steak, 2}, {Condiment, 1, 1, 0, 0, Decimals::None, HalfMore}},
         {{RowType::Item, Steak, 2, 3600}, {RowType::Addition, 1, HalfMore, 100}},
         3700},
        {"condiment that costs less than nothing",
         {{Item, Steak, 2}, {Condiment, 2, 1, 0, 0, Decimals::None, HalfMore}},
         {{RowType::Item, Steak, 2, 3600}, {RowType::Deduction, 2, HalfMore, 100}},
         3500},
        {"10 % off an item with its modifier",
         {{Item, Steak, 1}, {Modifier, 0, 1, 0, Extra}, {PercentDiscount, Typed, 1, 0, 10}},
         {{RowType::Item, Steak, 1, 1800},
          {RowType::ItemSurcharge, Extra, 1, 50},
          {RowType::PercentDiscount, Typed, 1000, 180}},
         1670},
        {"10.5 % off a subtotal",
         {{Item, Steak, 1}, {Item, Coffee, 1}, {Subtotal}, {PercentDiscount, Typed, 1, 0, 105, Decimals::One}},
         {{RowType::Item, Steak, 1, 1800},
          {RowType::Item, Coffee, 1, 120},
          {RowType::Subtotal, 0, 1, 1920},
          {RowType::PercentDiscount, Typed, 1050, 202}},
         1718},
        {"stored percentage on top",
         {{Item, Steak, 1}, {PercentSurcharge, TenPercent}},
         {{RowType::Item, Steak, 1, 1800}, {RowType::PercentSurcharge, TenPercent, 1000, 180}},
         1980},
        {"2.5 off is 2.50 off",
         {{Item, Steak, 1}, {FixedDiscount, Typed, 1, 25, 25, Decimals::One}},
         {{RowType::Item, Steak, 1, 1800}, {RowType::FixedDiscount, Typed, 1, 250}},
         1550},
        {"off the whole bill, which gets a subtotal",
         {{Item, Steak, 1}, {Item, Coffee, 1}, {FixedDiscount, Typed, 1, 1900, 0, Decimals::None, 0, true}},
         {{RowType::Item, Steak, 1, 1800},
          {RowType::Item, Coffee, 1, 120},
          {RowType::Subtotal, 0, 1, 1920},
          {RowType::FixedDiscount, Typed, 1, 1900}},
         20},
        {"covers keyed twice",
         {{Covers, Cover, 2}, {Item, Soup}, {Covers, Cover, 5}},
         {{RowType::Covers, Cover, 5, 1000}, {RowType::Item, Soup, 1, 550}},
         1550},
        {"total rounded down by hand",
         {{Item, Coffee, 1}, {TotalAdjustment, 0, 1, 0, 100}},
         {{RowType::Item, Coffee, 1, 120}, {RowType::FixedDiscount, AdjustmentDiscount, 1, 20}},
         100},
        {"a payment changes no total",
         {{Item, Coffee, 1}, {Payment, 1, 1, 100}},
         {{RowType::Item, Coffee, 1, 120}, {RowType::Payment, 1, 1, 100}},
         120},
        {"a course right behind a course",
         {{CourseLevel, 0, 1, 0, 1}, {CourseLevel, 0, 1, 0, 2}, {Item, Coffee}},
         {{RowType::Course, 2, 1, 0}, {RowType::Item, Coffee, 1, 120}},
         120},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        Bill = {};
        Bill.NextLinkGroup = 1;
        Entry = {};
        for (const Keyed& keyed : c.Lines) EXPECT_TRUE(LineAdded(Add(keyed)));
        EXPECT_EQ(RowsOf(Bill), c.Rows);
        EXPECT_EQ(Bill.RunningTotal, c.Total);
    }
}

TEST_F(OrderLine, ARefusedLineChangesNothing) {
    using enum LineKind;
    struct Case {
        const char* Name;
        Keyed Line;
        LineResult Why;
    };
    // The two lines added below give 120 + 1800 = 1920. So 1801 is too much for the last line and
    // 1921 for the bill, while 2002 for two coffees is 1001 each, above the limit of their group.
    const Case cases[] = {
        {"no such item", {Item, 49}, LineResult::ItemRefused},
        {"no such group", {Group, 9, 1, 100}, LineResult::GroupNotFound},
        {"above the limit of its group", {Item, Coffee, 2, 2002}, LineResult::PriceTooHigh},
        {"more than a row can hold", {Item, Steak, 1, MostAmount + 1}, LineResult::PriceTooHigh},
        {"more than 100 %", {PercentDiscount, Typed, 1, 0, 101}, LineResult::ValueRefused},
        {"more than the line", {FixedDiscount, Typed, 1, 1801}, LineResult::ValueRefused},
        {"more than the bill", {FixedDiscount, Typed, 1, 1921, 0, Decimals::None, 0, true}, LineResult::ValueRefused},
        {"a surcharge of 100,000.00", {FixedSurcharge, Typed, 1, 10'000'000}, LineResult::ValueRefused},
        {"less than nothing", {Modifier, 0, 40, 0, Without}, LineResult::ValueRefused},
        {"a payment that does not fit", {Payment, 1, 1, MostAmount + 1}, LineResult::PaymentRefused},
    };
    Add({Item, Coffee});
    Add({Item, Steak});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        // Add does not set LastQuantity; with 40 pieces there, the reduction comes to more than
        // the steak costs.
        if (c.Line.Kind == Modifier) Entry.LastQuantity = c.Line.Quantity;
        const TrackRecord before = Bill;
        EXPECT_EQ(Add(c.Line), c.Why);
        EXPECT_EQ(std::memcmp(&before, &Bill, sizeof(Bill)), 0);
        EXPECT_EQ(Added, LineRequest::AtEnd);
    }
}

TEST_F(OrderLine, WhatChangesAnItemNeedsOne) {
    // The bill is empty. What the entry remembers of an earlier item must not be taken for one on
    // this bill.
    Entry.LastAmount = 1800; // of the bill before
    Entry.LastQuantity = 1;
    EXPECT_EQ(Add({LineKind::Modifier, 0, 1, 0, Extra}), LineResult::ValueRefused);
    EXPECT_EQ(Add({LineKind::Condiment, 1, 1, 0, 0, Decimals::None, Extra}), LineResult::ValueRefused);
    EXPECT_EQ(Add({LineKind::PercentDiscount, Typed, 1, 0, 10}), LineResult::NothingToDiscount);
}

TEST_F(OrderLine, AnOpenBillKeepsThePercentageThatAModifierHadWhenItWasKeyed) {
    Add({LineKind::Item, Steak});
    Add({LineKind::Modifier, 0, 1, 0, Half});
    // The record changes after the first steak was keyed: that one stays at 900, the next gets 30
    // % off, 1800 - 540 = 1260. Folding must keep the two apart although item and modifier are the
    // same.
    Shop.Put<ModifierRecord>(Half, "Half", [](auto& modifier) { modifier.ReducePrice = 1, modifier.Value = 3000; });
    Track_Recompute(Bill);
    EXPECT_EQ(Bill.RunningTotal, 900);
    Add({LineKind::Item, Steak});
    Add({LineKind::Modifier, 0, 1, 0, Half});
    Track_FoldEqualLines(Bill);
    Track_Recompute(Bill);
    EXPECT_EQ(Bill.RunningTotal, 900 + 1260);
}

TEST_F(OrderLine, TimeAndWeightAreChargedByThePriceListOfTheirModifier) {
    for (const bool isForSeveral : {false, true}) { // who may pay their shares
        for (const uint16_t item : {Parking, Cheese}) {
            CPluCursor sold;
            ASSERT_TRUE(sold.Read(item));
            sold.Record.ShareOnBill = isForSeveral;
            ASSERT_TRUE(sold.Write());
        }
        for (const bool isStoppedFirst : {false, true}) {
            TrackRow& parking = ParkedSince(37);
            // Stops the clock here only in the second pass; the first pass stops it after the
            // modifier. Both must come to the same amount.
            EXPECT_TRUE(!isStoppedFirst || Track_StopTimer(Rows(Bill)));
            EXPECT_EQ(Add({LineKind::Modifier, 0, 1, 0, HappyHour}), LineResult::Done);
            EXPECT_EQ(Track_StopTimer(Rows(Bill)), !isStoppedFirst);
            // 37 minutes are charged as 30, at 5 a minute from the HappyHour list instead of 10.
            EXPECT_EQ(+parking.Amount, 30u * 5);
        }
        Add({LineKind::Item, Cheese});
        Add({LineKind::Modifier, 0, 1, 0, HappyHour});
        const int cheese = Bill.RowCount - 2;
        EXPECT_EQ(Add({LineKind::Modifier, 0, 1, 250, ByWeight}), LineResult::Done);
        EXPECT_EQ(+Bill.Row[cheese].Amount, 375u);
    }
}

TEST_F(OrderLine, AnHourThatTheClocksSkipOrRepeatIsChargedAsItPassed) {
    // The clocks change one hour ago. The first zone goes to summer time then, so 150 minutes by
    // the wall contain a skipped hour and 90 have passed. The second goes back, so an hour came
    // twice and 210 have passed.
    const time_t change = time(nullptr) - 3600;
    tm at{};
    gmtime_r(&change, &at);
    const int otherDay = (at.tm_yday + 180) % 365;
    // A TZ rule gives the day counted from 0, like tm_yday, and the time by the clock in force
    // before the change. The end of summer time is therefore written one hour later than in UTC.
    const Stringx zones[] = {{"WIN0SUM,|i/|i:|i,|i", {at.tm_yday, at.tm_hour, at.tm_min, otherDay}},
                             {"WIN0SUM,|i,|i/|i:|i", {otherDay, at.tm_yday, at.tm_hour + 1, at.tm_min}}};
    uint32_t passed = 90;
    for (const Stringx& zone : zones) {
        setenv("TZ", zone.CStr(), 1);
        tzset();
        TrackRow& parking = ParkedSince(150);
        EXPECT_TRUE(Track_StopTimer(Rows(Bill)));
        EXPECT_EQ(+parking.Amount, passed * 10) << zone.CStr();
        passed += 120;
    }
    unsetenv("TZ");
    tzset();
}

TEST_F(OrderLine, ADishOfAMenuThatIsWeighedLaterCostsNoMoreThanItsSupplement) {
    Entry.LinkGroup = Entry.MenuPosition = 1;
    Add({LineKind::Item, Cheese});
    // Only the dish is keyed as part of the menu; the weight comes later as a plain modifier and
    // still must not charge it. 250 g would cost 750, but this dish has no supplement.
    Entry.LinkGroup = Entry.MenuPosition = 0;
    EXPECT_EQ(Add({LineKind::Modifier, 0, 1, 250, ByWeight}), LineResult::Done);
    EXPECT_EQ(Bill.RunningTotal, 0);
}

TEST_F(OrderLine, APairCostsWhatItsDishesDoByAnyPriceList) {
    constexpr uint16_t pair = 30;
    Shop.Put<PluRecord>(pair, "Pair", [](PluRecord& item) { item.Type = PluType::Multiple; });
    TrackRow rows[3]{};
    const uint16_t items[] = {pair, Soup, Steak};
    for (int i = 0; i < 3; ++i) {
        rows[i].Type = i ? RowType::Item : RowType::PairItem;
        rows[i].Item = items[i], rows[i].Quantity = 2, rows[i].Attached = i != 0;
    }
    ASSERT_TRUE(SetRows(Bill, rows));
    constexpr int steak = 2, happyHour = 1;
    EXPECT_EQ(Item_SellAtLevel(Bill, steak, happyHour), LineResult::Done);
    // 5.875 is rounded to 588 for one pair before it is multiplied, giving 1176 and not 1175.
    EXPECT_EQ(Bill.Row[0].Amount, 2u * 588); // (2.75 + 9.00) / 2
}

TEST_F(OrderLine, ATypingErrorInAWeightIsRefused) {
    Add({LineKind::Item, Cheese});
    // Two million kilos at 30.00 come to 6,000,000,000, which 32 bits cannot hold; the weight must
    // be refused and not wrap to a small price.
    EXPECT_EQ(Add({LineKind::Modifier, 0, 1, 2'000'000'000, ByWeight}), LineResult::PriceTooHigh);
    EXPECT_EQ(Bill.RowCount, 1);
}

TEST_F(OrderLine, ADiscountAfterADiscountIsRefused) {
    Add({LineKind::Item, Steak});
    Add({LineKind::FixedDiscount, Typed, 1, 100});
    EXPECT_EQ(Add({LineKind::FixedDiscount, Typed, 1, 100}), LineResult::NothingToDiscount);
}

TEST_F(OrderLine, NoDiscountIsTakenOffTheVatThatComesOnTop) {
    Shop.Settings([](SetupRecord& settings) {
        settings.TaxExcluded = 1;
        std::ranges::fill(settings.VatRates, 1000);
    });
    Add({LineKind::Item, Steak});
    ASSERT_GT(Bill.AddedVat, 0);
    // The limit is the 1800 of the steak, not the total with the added VAT, both for the line and
    // for the whole bill.
    for (const bool onSubtotal : {true, false}) {
        const Keyed more{LineKind::FixedDiscount, SubtotalDiscount, 1, 1801, 0, Decimals::None, 0, onSubtotal};
        EXPECT_EQ(Add(more), LineResult::ValueRefused);
    }
    EXPECT_EQ(Add({LineKind::FixedDiscount, SubtotalDiscount, 1, 1800}), LineResult::Done);
    EXPECT_EQ(Bill.RunningTotal, 0);
}

TEST_F(OrderLine, AFullBillStillTakesPayments) {
    for (int i = 0; i < JoinedRows; ++i) ASSERT_EQ(Add({LineKind::Item, Coffee}), LineResult::Done);
    EXPECT_EQ(Add({LineKind::Item, Coffee}), LineResult::BillFull);
    // The rows from JoinedRows up to RowRoom are closed to items but open to payments, so a full
    // bill can still be paid.
    for (int i = JoinedRows; i < RowRoom; ++i) ASSERT_EQ(Add({LineKind::Payment, 1, 1, 10}), LineResult::Done);
    const TrackRecord before = Bill;
    EXPECT_EQ(Add({LineKind::Payment, 1, 1, 10}), LineResult::BillFull);
    EXPECT_EQ(std::memcmp(&before, &Bill, sizeof(Bill)), 0);
}

TEST_F(OrderLine, ItemsOpenTheCoursesOfTheirDepartments) {
    const LineRequest placed{.Kind = LineKind::Item, .PlaceCourse = true};
    for (const uint16_t item : {Soup, Soup, Steak, Soup}) Add({LineKind::Item, item}, placed);
    const std::vector<Row> rows{{RowType::Course, 1, 1, 0},      {RowType::Item, Soup, 1, 550},
                                {RowType::Item, Soup, 1, 550},   {RowType::Course, 2, 1, 0},
                                {RowType::Item, Steak, 1, 1800}, {RowType::Course, 1, 1, 0},
                                {RowType::Item, Soup, 1, 550}};
    EXPECT_EQ(RowsOf(Bill), rows);
    EXPECT_EQ(Added, 6);
    // Three course rows but two courses: the last soup opens course 1 again behind course 2
    // instead of going back to the first one.
    EXPECT_EQ(Bill.CourseCount, 2);
}

// A discount on a marked line stands behind it and counts from it, not from the last line.
TEST_F(OrderLine, ADiscountGoesToTheMarkedLine) {
    Add({LineKind::Item, Steak});
    Add({LineKind::Item, Coffee});
    Bill.Row[0].Marked = 1;
    Bill.MarkedCount = 1;
    // 1000 is more than the coffee costs, so this succeeds only if the discount is reckoned on the
    // marked steak.
    EXPECT_EQ(Add({LineKind::FixedDiscount, Typed, 1, 1000}), LineResult::Done);
    EXPECT_EQ(Added, 1);
    EXPECT_EQ(Bill.MarkedCount, 0);

    Bill.Row[1].Marked = 1; // now the discount itself: it is replaced
    Bill.MarkedCount = 1;
    // 1700 fits only because the earlier 1000 gives way; on top of it just 800 would be left.
    EXPECT_EQ(Add({LineKind::FixedDiscount, Typed, 1, 1700}), LineResult::Done);
    EXPECT_EQ(Bill.RowCount, 3);
    EXPECT_EQ(Bill.RunningTotal, 1800 - 1700 + 120);
}
