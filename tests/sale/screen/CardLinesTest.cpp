/*
 * Turns bills into the lines that Card_Lines makes of them and compares them as one text. Each
 * test sets the marks on rows that change how a line reads, or the limit that decides which lines
 * fit.
 */
#include "sale/screen/CardLines.h"

#include "bill/Bills.h"

#include <gtest/gtest.h>

namespace {

// Joins the lines with semicolons and writes a rule as two dashes. Blanks are collapsed, so
// padding doesn't matter to the expected text.
std::string Shown(const TrackRecord& bill, const CardOptions& options, int most) {
    std::string all;
    for (const CardLine& line : Card_Lines(bill, options, most)) {
        Stringx text = line.IsRule ? "--" : line.Text + " " + line.Amount.View();
        text.CollapseBlanks();
        text.Trim();
        all += std::string(text.View()) + ";";
    }
    return all;
}

TEST(CardLines, ListOnlyTheRowsOfTheirSeatAndHideWhatIsOffered) {
    BillShop shop;
    TrackRecord bill = Bill({Row(RowType::Course, 1), Item(1, 2), Item(2), Item(3), Item(4)});
    bill.Row[2].Seat = 2;
    bill.Row[3].SecondTotal = 1;
    // The limit of two leaves the last item out, although its seat fits; the course row gives no
    // line.
    EXPECT_EQ(Shown(bill, {.Rows = [](const TrackRow& row) { return row.Seat == 0; }}, 2),
              "2 Item 2,00;1 Item xxxxxx;");
}

TEST(CardLines, TellHowMuchOfABottleAGuestPays) {
    const BillShop shop;
    TrackRecord bill = Bill({Item(1)});
    bill.Row[0].Shared = bill.Row[0].Portions = 1;
    bill.Row[0].PortionsTaken = 3;
    EXPECT_EQ(Shown(bill, {.Journal = true}, 5), "1/3 Item 1,00;");
}

TEST(CardLines, NameTheMenuOfTheDay) {
    const BillShop shop;
    EXPECT_EQ(Shown(Bill({Row(RowType::DayMenu, 1, 3180, 2), Item(1)}), {}, 5), "2 Day Menu 31,80;1 Item 1,00;");
}

TEST(CardLines, KeepRoomForThePaymentsOfADocument) {
    BillShop shop;
    const TrackRow cash = Row(RowType::Payment, BillShop::Cash, 2000), none = Row(RowType::Payment, BillShop::Gift);
    TrackRecord bill = Bill({Item(1), Item(2), Item(3), Item(4), Item(5), cash, none});
    bill.Change = 500;
    // The payment part needs three of the five lines, so only two items remain. The sign turns the
    // items but not the payments, and a payment of nothing gets no line.
    EXPECT_EQ(Shown(bill, {.Sign = -1, .Journal = true}, 5), "1 Item -1,00;1 Item -2,00;--;Cash 20,00;Change 5,00;");
}

TEST(CardLines, ShowTheRateOfASurchargeButNoneForASlipThatWasSold) {
    BillShop shop;
    TrackRecord bill = Bill({Item(1), Row(RowType::FixedSurcharge, 1, 430), Row(RowType::FixedSurcharge, 1, 10)});
    bill.Row[1].Quantity = BillItem::RecordDiscount;
    // A quantity of 1000 is a rate of 10,00; the marker in the row before is no rate and isn't
    // printed.
    bill.Row[2].Quantity = 1000;
    EXPECT_EQ(Shown(bill, {.Journal = true}, 5), "1 Item 1,00;Cover 4,30;Cover 10,00 0,10;");
}

} // namespace
