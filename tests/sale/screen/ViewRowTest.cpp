/*
 * Builds bill rows by hand and checks how they appear in the order list, in which colours, and on
 * the customer's display. For the list, a row is passed beside the bill, which supplies what the
 * row only points to, such as its texts and the number of split parts. Shown turns the result into
 * one string, so a table of rows and strings can cover many row types. The customer's lines are
 * instead made from the rows stored in the bill, together with its running total.
 */
#include "sale/order/OrderShop.h"

#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Payments.h"
#include "gui/draw/PixelOps.h"
#include "sale/screen/CustomerLine.h"
#include "sale/screen/ViewRow.h"
#include "zones/Theme.h"

#include <gtest/gtest.h>

namespace {

// "seat|count|marker|text|amount"
std::string Shown(const TrackRecord& bill, const TrackRow& row, ViewUse use = ViewUse::Sales) {
    const auto shown = ViewRow_Of(bill, row, use);
    if (!shown) return "nothing";
    // A missing number becomes an empty field, which keeps it apart from a 0: the covers row shows
    // 0, the drink card nothing.
    const auto number = [](std::optional<int32_t> n) { return n ? std::to_string(*n) : ""; };
    return number(shown->Seat) + "|" + number(shown->Count) + "|" + shown->Marker + "|" +
           std::string(shown->Text.View()) + "|" + number(shown->Amount);
}

// The change runs last, so it can overrule the fields set before it.
TrackRow ViewedRow(RowType type, uint16_t item, uint16_t quantity, uint32_t amount, auto change) {
    TrackRow row{};
    row.Type = type;
    row.Item = item;
    row.Quantity = quantity;
    row.Amount = amount;
    change(row);
    return row;
}
TrackRow ViewedRow(RowType type, uint16_t item, uint16_t quantity, uint32_t amount) {
    return ViewedRow(type, item, quantity, amount, [](TrackRow&) {});
}

class ViewRows : public testing::Test {
protected:
    ViewRows() {
        Shop.Put<PaymentRecord>(1, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
    }

    OrderShop Shop;
    TrackRecord Bill{};
};

TEST_F(ViewRows, EachTypeHasItsLine) {
    // An info row's Item is the index of its text: 3 finds this one, 60000 lies outside the bill's
    // texts and shows an empty line.
    Stringx("for the lady").CopyTo(Bill.Texts[3].Text, '\0');
    // Quantity is not always a count: in a percentage row 1000 means 10,00 percent, in a modifier
    // row it holds Extra or Without, and CardPayment makes a payment a card whose Item is shown
    // with five digits. Discounts are stored as positive amounts and shown as negative ones, so 24
    // becomes -24. Measure counts thousandths: 1250 reads 1,250 and 2000 reads 2. A course line
    // shows its Item as the count.
    const std::pair<TrackRow, const char*> cases[] = {
        {ViewedRow(RowType::Item, Coffee, 2, 240), "|2|\xFB|Coffee|240"},
        {ViewedRow(RowType::Item, Coffee, 1, 120, [](auto& row) { row.Seat = 3; }), "3|1|\xFB|Coffee|120"},
        {ViewedRow(RowType::Item, Coffee, 1, 120, [](auto& row) { row.SecondTotal = 1; }), "|1|\xFB|Coffee|"},
        {ViewedRow(RowType::Item, 999, 1, 120), "|1|\xFB|PLU 999|120"}, // it is in no backup
        {ViewedRow(RowType::Item, Voucher, 1, 0), "|1|\xFB|Drink card|"},
        {ViewedRow(RowType::Subtotal, 0, 1, 240), "|| |Sub-Total|240"},
        {ViewedRow(RowType::PercentDiscount, TenPercent, 1000, 24), "|| |10 % 10,00|-24"},
        {ViewedRow(RowType::PercentDiscount, 0, 1000, 1), "|| |Discount|-1"},
        {ViewedRow(RowType::FixedSurcharge, 0, 1, 50), "|| |Surcharge|50"},
        {ViewedRow(RowType::Payment, 1, 1, 500), "|| |Cash|500"},
        {ViewedRow(RowType::Payment, 7, CardPayment, 0), "||;|00007|"},
        {ViewedRow(RowType::Covers, Cover, 4, 0), "|4|\xFB|Cover|0"},
        {ViewedRow(RowType::Info, 3, 1, 0), "|| |for the lady|"},
        {ViewedRow(RowType::Info, 60000, 1, 0), "|| ||"}, // from another till: no text of this bill
        {ViewedRow(RowType::Course, 2, 0, CourseCalled), "|2|\xFC|Level Course|"},
        {ViewedRow(RowType::Addition, 1, Extra, 100), "|| |Modifier Butter|100"},
        {ViewedRow(RowType::Deduction, 1, Without, 100), "|| |Modifier Butter|-100"},
        {ViewedRow(RowType::ItemSurcharge, ByWeight, 1, 0, [](auto& row) { row.Measure = 1250; }),
         "|| |Modifier 1,250|"},
        {ViewedRow(RowType::ItemSurcharge, ByWeight, 1, 0, [](auto& row) { row.Measure = 2000; }), "|| |Modifier 2|"},
        {ViewedRow(RowType::Document, 1, 1, 0), "nothing"},
        {ViewedRow(RowType::FixedText, 1, 1, 0), "nothing"},
    };
    for (const auto& [row, expected] : cases) {
        std::string shown = Shown(Bill, row);
        // Drops each blank that follows a blank. The exchange stores every letter, dropped ones
        // too, so a long run shrinks to one.
        std::erase_if(shown, [&, last = '\0'](char letter) mutable { // words of the till end with blanks
            return std::exchange(last, letter) == ' ' && letter == ' ';
        });
        // Removes the blank left at the end of the text. The search starts at 4 because in "|| |"
        // the blank at 2 is the marker and has to stay.
        if (const auto blank = shown.find(" |", 4); blank != shown.npos) shown.erase(blank, 1);
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(ViewRows, SharesAndPortionsTellHowMuchTheyAre) {
    // One of three shares of a steak at 1800 is 600, and the text says so with /3.
    Bill.SplitParts = 3;
    const TrackRow share = ViewedRow(RowType::Item, Steak, 1, 600, [](auto& row) { row.ExtraSelection = 1; });
    EXPECT_EQ(Shown(Bill, share), "|1| |/3 Steak|600");
    CPluCursor steak;
    steak.Read(Steak);
    steak.Record.ShareOnBill = 1;
    steak.Write();
    // Two of three portions are taken. The text is the same for both uses and only the marker
    // differs.
    TrackRow portions = ViewedRow(RowType::Item, Steak, 1, 1800, [](auto& row) {
        row.Shared = 1;
        row.PortionsTaken = 2;
        row.Portions = 3;
    });
    EXPECT_EQ(Shown(Bill, portions), "|1|\"|2 3 x Steak|1800");
    EXPECT_EQ(Shown(Bill, portions, ViewUse::Split), "|1|/|2 3 x Steak|1800");
    // SecondTotal hides the amount, as it does for a whole item, but the portions stay in the
    // text.
    portions.SecondTotal = 1;
    EXPECT_EQ(Shown(Bill, portions), "|1|\"|2 3 x Steak|") << "no whole one is on the house";
}

TEST_F(ViewRows, ColoursFollowTheCourses) {
    constexpr ViewGrounds grounds{0x111111, 0x222222};
    ViewColours colours(Bill, ViewUse::Sales, grounds), split(Bill, ViewUse::Split, grounds);
    // With a course and an amount this is the course line itself, whose amount is its state;
    // otherwise it is a coffee of that course.
    const auto inCourse = [](uint8_t course, uint32_t amount = 0) {
        return ViewedRow(course && amount ? RowType::Course : RowType::Item, Coffee, 1, amount,
                         [&](auto& row) { row.Course = course; });
    };
    Bill.CourseCount = 2;
    // Each course line is asked for before the dishes of its course, the order in which they stand
    // on a bill.
    EXPECT_EQ(colours.Of(inCourse(1, CourseCalled)).Back, Theme::CourseNow);
    EXPECT_EQ(colours.Of(inCourse(1)).Back, Theme::CourseNow);
    EXPECT_EQ(colours.Of(inCourse(2, 1)).Back, Theme::CourseWaiting);
    EXPECT_EQ(colours.Of(inCourse(2)).Back, grounds.Plain);
    TrackRow marked = inCourse(2);
    marked.Marked = 1;
    EXPECT_EQ(colours.Of(marked).Back, Theme::RowMarked);
    TrackRow sent = inCourse(2);
    sent.Sent = 1;
    EXPECT_EQ(colours.Of(sent).Back, grounds.Sent);
    EXPECT_EQ(colours.Of(inCourse(2, CourseFired)).Back, Theme::CourseNow) << "its waiter has just called it";
    // A gift is tried without a course and in course 2, on both lists. Its ink has to be brighter
    // than the ground by more than 100, so dark ink on a light ground fails too.
    for (const uint8_t course : {0, 2}) {
        TrackRow gift = inCourse(course);
        gift.SecondTotal = gift.Portions = 1;
        for (ViewColours* list : {&colours, &split}) {
            const auto [ink, back] = list->Of(gift);
            EXPECT_GT(Luminance(ink), Luminance(back) + 100) << "nobody can read it";
        }
    }
}

TEST_F(ViewRows, TheCustomerReadsTheLastRowAndTheTotal) {
    Shop.Settings([](SetupRecord& settings) { settings.CustomerDisplayMode = DisplayedOn::LastLine; });
    Bill.RowCount = 1;
    Bill.RunningTotal = 123456;
    // A line has 20 characters with the amount at its right end, and the text gives way. "Butter
    // Modifier" fits beside 1,00, loses one letter to 12,35 and two to 123,50. A card payment of 0
    // shows no amount, and a discount appears without its sign.
    const std::pair<TrackRow, const char*> cases[] = {
        {ViewedRow(RowType::Item, Coffee, 2, 240), "2xCoffee        2,40"},
        {ViewedRow(RowType::Menu, Coffee, 1, 1590), "1xCoffee       15,90"},
        {ViewedRow(RowType::Payment, 0, 1, 500), "Cash            5,00"},
        {ViewedRow(RowType::Addition, 1, Extra, 100), "Butter Modifier 1,00"},
        {ViewedRow(RowType::Addition, 1, Extra, 12350), "Butter Modifi 123,50"},
        {ViewedRow(RowType::Addition, 1, Extra, 1235), "Butter Modifie 12,35"},
        {ViewedRow(RowType::PercentDiscount, 0, 1000, 630), "Discount  % 10, 6,30"},
        {ViewedRow(RowType::Payment, 11, CardPayment, 0), "CARD 00011"},
        {ViewedRow(RowType::Payment, 11, CardPayment, 210), "CARD 00011      2,10"},
    };
    for (const auto& [row, expected] : cases) {
        // This is the bill's only row and so its last one; the total below it stays the same for
        // every case.
        Bill.Row[0] = row;
        const auto lines = CustomerLines_Of(Bill, Bill);
        ASSERT_TRUE(lines);
        EXPECT_EQ(lines->First.View(), expected);
        EXPECT_EQ(lines->Second.View(), "Total EUR    1234,56");
    }
    // A course line says nothing to a customer, and with no other row on the bill there are no
    // lines at all.
    Bill.Row[0] = ViewedRow(RowType::Course, 1, 0, 0);
    EXPECT_FALSE(CustomerLines_Of(Bill, Bill));
    Bill.RowCount = 2;
    Bill.Row[0] = ViewedRow(RowType::Item, Coffee, 1, 800);
    // Rows without news for the customer are passed over: below the coffee stands first a weighed
    // surcharge and then a course line, and both times the coffee is still shown.
    Bill.Row[1] = ViewedRow(RowType::ItemSurcharge, 1, 1, 0);
    Bill.Row[1].Weighed = 1;
    EXPECT_EQ(CustomerLines_Of(Bill, Bill)->First.View(), "1xCoffee        8,00");
    Bill.Row[1] = ViewedRow(RowType::Course, 1, 0, 0);
    EXPECT_EQ(CustomerLines_Of(Bill, Bill)->First.View(), "1xCoffee        8,00");
}

} // namespace
