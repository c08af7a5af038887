// Guests at one table pay each their own.
#include "FullDisk.h"
#include "MealVouchers.h"
#include "bill/SaleInHand.h"
#include "bill/TrackIndex.h"
#include "bill/TrackTotals.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Discounts.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "journal/reader/Lookup.h"
#include "sale/order/CourseKey.h"
#include "till/Books.h"
#include "till/Handheld.h"
#include "till/SecondTap.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/reports/Manager.h"
#include "zones/CashReportZones.h"
#include "zones/OfferedRowZones.h"
#include "zones/ReportMenuZones.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"
#include "zones/StartZones.h"
#include "zones/Theme.h"

namespace {

// Prices are whole cents, so the expected sums below are plain integer arithmetic: 460 reads as
// 4,60 on the till. They must agree with the price list the till is started with, since the tests
// order by name and compare with these numbers. A price changed there makes most sums here fail,
// though the splitting still works.
constexpr int32_t Cappuccino = 420, Noisette = 210, Viennois = 460;
// The document number that goes with Command::Document. The same key with this number closes a
// part on the sales page and a whole table.
constexpr uint32_t Receipt = 1;

// Signs on, stores three coffees at table 4, opens the table again and presses Store, which on an
// open table leads to the split page. The table then owes 2 * 420 + 460 = 1300, the sum from which
// the tests count down. The ASSERT leaves only this helper when it fails, so the calling test
// would still go on.
void OrderAndSplit(Till& till) {
    till.Type("1234\r");
    Table_Order(till, 4, {"Cappuccino", "Cappuccino", "Café viennois"});
    Table_Touch(till, 4);
    till.TouchKey(Command::Store);
    ASSERT_EQ(till.Screen(), Screens::TableSplit);
}

// Touching a line chooses it, and MoveToPart brings it into the part that is about to be paid.
// With no number typed one piece goes: of two cappuccinos the other stays at the table. A number
// typed beforehand is the count of pieces, so leftover digits would change what this does.
void Take(Till& till, const char* item) {
    till.TouchText(item);
    till.TouchButton(SplitKeys::MoveToPart);
}

// The digits come after the line has gone into the part, so that they name the table and not a
// number of pieces. Some moves bring up a question and others don't, hence the check before it is
// answered with yes.
void MoveTo(Till& till, const char* item, const char* table) {
    Take(till, item);
    till.TouchDigits(table);
    till.TouchButton(SplitKeys::ToTable);
    if (till.HasBox()) till.Answer(true);
}

// Looks through up to ten sales in the main journal and wants table 4 on each: a part is booked
// under the number of its table. An empty journal would pass too, so the callers compare the
// totals first.
void ExpectSalesOfTable4(Till& till) {
    till.Do([] {
        for (const JournalDocEntry& sale : JournalList_Fill(Journal::Main, 10)) EXPECT_EQ(sale.Bill.Number, 4);
    });
}

// Three guests leave one after the other: 460 from the split page, 420 by way of the sales page,
// and the last 420 from the split page again. The page after each payment tells whether something
// is still owed at the table.
TEST(SplitTable, EachGuestPaysHisLines) {
    TillFolder().Run([](Till& till) {
        OrderAndSplit(till);
        // An empty part is refused on both ways out, by the key that opens it on the sales page
        // and by the document button. Each refusal is a box that has to be answered before the
        // next key counts.
        till.TouchKey(Command::LinkPage);
        EXPECT_TRUE(till.Shows("the bill is empty")) << "nothing was chosen yet";
        till.Answer(true);
        till.TouchButton(SplitKeys::Document);
        EXPECT_TRUE(till.Shows("the bill is empty"));
        till.Answer(true);
        Take(till, "Café viennois");
        Picture_Keep(till, "split");
        till.TouchButton(SplitKeys::Document);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        // 1300 less the 460 just paid: the table owes 840, and the waiter stays on the split page
        // for the next guest.
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino);
        Take(till, "Cappuccino");
        till.TouchKey(Command::LinkPage);
        ASSERT_EQ(till.Screen(), Screens::Sales);
        EXPECT_TRUE(till.Shows("Table 4"));
        // The second guest pays on the sales page with payment 3 and a receipt. As one cappuccino
        // is still at the table, closing his part leads back to the split page and not to a new
        // sale.
        till.TouchKey(Command::Payment, 3);
        till.TouchKey(Command::Document, Receipt);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        Take(till, "Cappuccino");
        till.TouchButton(SplitKeys::Document);
        // The last line is paid, so there is nothing to go back to: the till shows the sales page
        // and table 4 is no longer stored.
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_FALSE(Table_Stored(till, 4));
        Books_Of(till).ExpectTotals({Viennois, Cappuccino, Cappuccino});
        ExpectSalesOfTable4(till);
        // A fresh sale without a table. The Store key must no longer know anything of table 4 and
        // answers that splitting is for tables.
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Store);
        EXPECT_TRUE(till.Shows("only tables have it"));
        till.Answer(true);
    });
}

// A line that costs nothing can't be paid alone, and would keep a table open after all guests have
// left. The test closes table 4 at the till and table 5 from a handheld, as both have to clear
// such a line away.
TEST(SplitTable, WhatCostsNothingGoesWithTheLastWhoPays) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor included;
            ASSERT_TRUE(included.Read(103));
            // The price is set to 0 and written before anything is ordered, so the lines of both
            // tables are sold at that price.
            included.Record.Prices[0] = 0;
            EXPECT_TRUE(included.Write());
        });
        till.Type("1234\r");
        for (const uint32_t table : {4, 5}) Table_Order(till, table, {"Cappuccino", "Café viennois", "Noisette"});
        Table_Touch(till, 4);
        till.TouchKey(Command::Store);
        // After the second payment just the free line is left. It goes with that guest, so the
        // page changes to the sales page and the table is gone, while the totals stay 420 and 460.
        for (const char* item : {"Cappuccino", "Café viennois"}) {
            Take(till, item);
            till.TouchButton(SplitKeys::Document);
        }
        EXPECT_EQ(till.Screen(), Screens::Sales);
        Handheld camille(Handheld::Listen(till), 1, 1);
        // The handheld pays table 5 item by item, and 0 is the answer when it worked. Together
        // with table 4 this makes the same two totals twice.
        for (const uint16_t item : {105, 106}) EXPECT_EQ(camille.Pay(5, item), 0);
        for (const uint16_t table : {4, 5}) EXPECT_FALSE(Table_Stored(till, table)) << table;
        Books_Of(till).ExpectTotals({Cappuccino, Viennois, Cappuccino, Viennois});

        // The counterpart: the cappuccino moves to table 7 and nobody has paid. The line that is
        // left must then keep table 6 open, even if it costs nothing.
        Table_Order(till, 6, {"Cappuccino", "Noisette"});
        Table_Touch(till, 6);
        till.TouchKey(Command::Store);
        MoveTo(till, "Cappuccino", "7");
        EXPECT_TRUE(Table_Stored(till, 6)) << "its guests are still there";
    });
}

// Each bill has room for some two dozen entries: those of two tables may not fit.
TEST(SplitTable, WhatWasTakenBackStaysWithItsTable) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        Table_Order(till, 4, {"Café viennois", "Cappuccino", "Noisette"});
        Table_Touch(till, 4);
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        const int logged = Table_Stored(till, 4)->EventCount;
        Table_Touch(till, 4);
        till.TouchKey(Command::Store);
        MoveTo(till, "Noisette", "7");
        // Makes sure that taking the line back was logged at all. With 0 entries the two
        // comparisons below would hold without proving anything.
        EXPECT_GT(logged, 0);
        EXPECT_EQ(Table_Stored(till, 4)->EventCount, logged);
        EXPECT_EQ(Table_Stored(till, 7)->EventCount, 0);
    });
}

// He sees the new total on the sales page, and may pay before the waiter goes back.
TEST(SplitTable, MoreOfWhatAGuestHasIsOwedAtHisTable) {
    // The guest's one Café viennois becomes three on the sales page. What was added must reach the
    // table when the part is given up unpaid, as the guest has had it.
    TillFolder().Run([](Till& till) {
        till.Type("1234");
        till.Touch(StartZones::Reports);
        till.Touch(ReportMenuZones::Entry); // the cash log
        till.Touch(CashReportZones::Back);
        OrderAndSplit(till);
        Take(till, "Café viennois");
        till.TouchKey(Command::LinkPage);
        // Touches the first line of the bill by its place on the screen. The digit typed next and
        // the Quantity key then set that line to three pieces, not to three more.
        till.TouchAt({150, 49});
        till.TouchDigits("3");
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Done);
        // After the first Done the part is still the bill in hand, at 3 * 460 = 1380. The second
        // Done leads back to the split page.
        EXPECT_EQ(till.Records().Bill.RunningTotal, 3 * Viennois);
        till.TouchKey(Command::Done);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        // Leave puts the part back on its table: 840 for the two cappuccinos and 1380 for the
        // changed line make 2220.
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino + 3 * Viennois);
    });
}

// Two dishes already served are taken into a part, and a dessert sold there completes a menu. The
// menu's price has to replace those of the dishes, at the table as well: if the old lines came
// back with Leave, the table would owe them on top of 2700.
TEST(SplitTable, AMenuMadeOfServedDishesIsOwedInPlaceOfThem) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Starters", "Terrine");
        waiter.Sell("Mains", "Confit");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        Take(till, "Terrine");
        Take(till, "Confit");
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Desserts", "Tarte citron");
        // No digits were typed, so the key doesn't set a number of pieces here: it makes the menu
        // of the three dishes, and the total becomes the menu's 2700.
        till.TouchKey(Command::Quantity);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 2700);
        till.TouchKey(Command::Done); // back to the table
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Table_Total(till, 4), 2700);
    });
}

// The table mixes a menu with chosen dishes, a platter with a typed price, a day menu, a dish and
// a lemonade. The Food button must pick out all but the drink, with menus going as a whole and at
// the price they were sold for.
TEST(SplitTable, WhoPaysTheFoodPaysTheMenus) {
    constexpr uint16_t ofTheChef = 851, platter = 852;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Post(Command::Item, ofTheChef);
        for (const uint32_t part : {701, 805, 1102}) till.TouchKey(Command::Item, part);
        till.TouchKey(Command::Done);
        waiter.Post(Command::Item, platter);
        waiter.Type("2500"); // it costs more at the weekend
        till.TouchKey(Command::Price);
        waiter.Post(Command::DayMenu);
        waiter.Sell("Mains", "Quiche");
        waiter.Sell("Soft drinks", "Limonade");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        // Food chooses the lines and MoveToPart takes them together. One receipt of 7590 covers
        // them, and the lemonade's 340 is all that the table still owes.
        till.TouchButton(SplitKeys::Food);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({2700 + 1100 + 2500 + 1290});
        EXPECT_EQ(Table_Total(till, 4), 340);
    });
}

// An invoice needs a customer, who is chosen here while the part is being closed. He belongs to
// that part alone: back on the split page his name must not stand over the lines of the others.
TEST(SplitTable, OneGuestsInvoiceDoesNotNameTheTable) {
    TillFolder().Run([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Café viennois");
        till.TouchText("Invoice");
        till.Answer(true);
        till.TouchText("Atelier Moreau");
        till.TouchButton(12);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        EXPECT_FALSE(till.Shows("Atelier")) << "as if the others were his guests";
    });
}

// The code is entered on the table's own bill before the split. The part paid first prints a
// receipt without it, and the rest of the table, closed last, prints the one that has it.
TEST(SplitTable, OneGuestsTaxCodeIsOnHisReceiptOnly) {
    const std::string code = "RSSMRA80A01L219M";
    TillFolder().Run([&](Till& till) {
        OrderAndSplit(till);
        till.TouchButton(SplitKeys::Leave);
        Serving waiter(till, "");
        waiter.Function(Command::NamedReceipt);
        till.Type(code + "\r");
        till.TouchKey(Command::Store);
        Take(till, "Café viennois");
        till.TouchText("Receipt");
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Document, Serving::Receipt);
        const auto papers = Books_Of(till).Receipts;
        ASSERT_EQ(papers.size(), 2u);
        // Receipts are kept in the order they were printed, so the front one is the part's and the
        // back one the table's. The size check above keeps both from being the same paper.
        EXPECT_EQ(papers.front().find(code), std::string::npos);
        EXPECT_NE(papers.back().find(code), std::string::npos);
    });
}

// On the split page the Store key opens the payment page for the part. The test then closes it
// there with a receipt and no amount, which pays exactly the 460 that are due.
TEST(SplitTable, APartIsPaidAtThePaymentScreen) {
    TillFolder().Run([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Café viennois");
        till.TouchKey(Command::Store);
        // A second tap right after the first must not reach a payment key on the page that has
        // just opened, or the part would be paid before anybody chose how.
        TapAgain(till);
        ASSERT_EQ(till.Screen(), Screens::Payment) << "he hasn't paid in cash";
        // An amount is typed for the picture and cleared again. Left standing, it would count for
        // the next key.
        till.TouchDigits("2000");
        Picture_Keep(till, "splitpayment");
        till.TouchKey(Command::Clear);
        till.TouchText("Receipt");
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino);
        Books_Of(till).ExpectTotals({Viennois});
        ExpectSalesOfTable4(till);
    });
}

// Also of what could be divided.
TEST(SplitTable, AGuestGetsAsManyPiecesAsWereTyped) {
    const struct {
        const char *Group, *Item, *Ordered;
        int32_t Left;
    } cases[] = {{"Coffee", "Cappuccino", "5", 3 * Cappuccino}, {"Wines", "Chablis 75", "3", 3400}};
    for (const auto& round : cases)
        TillFolder().Run([&round](Till& till) {
            Serving waiter(till);
            waiter.OpenTable("4");
            waiter.Sell(round.Group, round.Item, round.Ordered);
            till.TouchKey(Command::Done);
            waiter.OpenTable("4");
            till.TouchKey(Command::Store);
            waiter.Type("2");
            Take(till, round.Item);
            till.TouchButton(SplitKeys::Document);
            EXPECT_EQ(Table_Total(till, 4), round.Left) << round.Item;
        });
}

// Marks an item, by default the bottle of Chablis, as one that guests may share. It has to run
// before the sharing is tried, and Write is needed for the change to reach the item's record.
void ShareBottles(Till& till, uint16_t item = 507) {
    till.Do([=] {
        CPluCursor shared;
        EXPECT_TRUE(shared.Read(item));
        shared.Record.ShareOnBill = 1;
        EXPECT_TRUE(shared.Write());
    });
}

// The caller has opened table 4 and may have sold lines that belong to no seat. This adds 3 * 420
// = 1260 for each of two seats, stores and reopens the table, and ends on the split page with the
// first seat's lines in the part. The part is left unpaid so that the caller can add to it.
void TakeFirstOfTwoSeats(Serving& waiter) { // at table 4, each with three cappuccinos
    for (const char* seat : {"1", "2"}) {
        waiter.Type(seat);
        waiter.Post(Command::Seat);
        waiter.Sell("Coffee", "Cappuccino", "3");
    }
    waiter.At.TouchKey(Command::Done);
    waiter.OpenTable("4");
    waiter.At.TouchKey(Command::Store);
    waiter.Type("1");
    waiter.At.TouchButton(SplitKeys::Seat);
}

// Two bottles (6800) and four Noisettes (840) are for the whole table, beside 1260 for each seat.
// It checks that a number typed after a line was touched belongs to that line: a share for the
// bottles, a count for the Noisettes.
TEST(SplitTable, WhoPaysForHisSeatPaysHisShareOfTheBottles) {
    TillFolder().Run([](Till& till) {
        ShareBottles(till);
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Wines", "Chablis 75", "2");
        waiter.Sell("Coffee", "Noisette", "4");
        TakeFirstOfTwoSeats(waiter);
        till.TouchText("Chablis 75 cl");
        // For a shared item 3 means one third of the line: 6800 / 3 is 2266, with the fraction of
        // a cent left at the table. The first guest pays 1260 + 2266, and the table keeps 4534 for
        // the bottles, 840 and 1260.
        waiter.Type("3");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        EXPECT_EQ(Table_Total(till, 4), 2 * 3400 - 2266 + 4 * Noisette + 3 * Cappuccino);
        waiter.Type("2");
        till.TouchButton(SplitKeys::Seat);
        till.TouchText("Noisette");
        // The second seat adds one Noisette. It can't be shared, so 1 is a number of pieces: three
        // of them stay, and the table owes 4534 + 630 = 5164.
        waiter.Type("1");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        EXPECT_EQ(Table_Total(till, 4), 2 * 3400 - 2266 + 3 * Noisette)
            << "the number is for the line that was touched";
    });
}

// The same with one line beside the seat, and with the number given or left out. A third of two
// bottles leaves 4534; of four lemonades one goes if nothing was typed and two if 2 was typed. The
// second seat's 1260 stays owed in every round.
TEST(SplitTable, WhoPaysForHisSeatPaysHisShareOfWhatWasTouchedBesideIt) {
    const struct {
        const char *Group, *Item, *Ordered, *Typed;
        int32_t Left;
    } cases[] = {{"Wines", "Chablis 75", "2", "3", 2 * 3400 - 2266},
                 {"Soft", "Limonade", "4", "", 3 * 340},
                 {"Soft", "Limonade", "4", "2", 2 * 340}};
    for (const auto& round : cases)
        TillFolder().Run([&round](Till& till) {
            ShareBottles(till);
            Serving waiter(till);
            waiter.OpenTable("4");
            waiter.Sell(round.Group, round.Item, round.Ordered);
            TakeFirstOfTwoSeats(waiter);
            till.TouchText(round.Item);
            waiter.Type(round.Typed);
            till.TouchButton(SplitKeys::MoveToPart);
            till.TouchButton(SplitKeys::Document);
            EXPECT_EQ(Table_Total(till, 4), round.Left + 3 * Cappuccino) << round.Item << round.Typed;
        });
}

// On the split page a number before Store says how many guests pay the part together. 16 is
// refused as a wrong value, while 2 gives two receipts of 460 / 2 = 230.
TEST(SplitTable, AsManyGuestsAsWereTypedShareAPart) {
    TillFolder().Run([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Café viennois");
        till.TouchDigits("16");
        till.TouchKey(Command::Store);
        EXPECT_TRUE(till.Shows("Wrong value"));
        till.Answer(true);
        till.TouchDigits("2");
        till.TouchKey(Command::Store);
        // The payment page stays for the second guest. Only after his receipt does the till go
        // back to the split page, where the cappuccinos are still waiting.
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        EXPECT_EQ(till.Screen(), Screens::TableSplit);
        Books_Of(till).ExpectTotals({Viennois / 2, Viennois / 2});
    });
}

TEST(SplitTable, WhoeverPaysAfterACustomerIsNotThatCustomer) {
    // The document buttons follow each other by document number, so the invoice has the one next
    // to SplitKeys::Document.
    constexpr uint16_t invoice = SplitKeys::Document + 1;
    TillFolder().Run([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Café viennois");
        till.TouchDigits("13");
        till.TouchKey(Command::Customer);
        EXPECT_TRUE(till.Shows("Berger"));
        till.TouchButton(SplitKeys::Document);
        // Neither the customer's name nor an empty number 0 may stay on the page once his part is
        // paid, and the stored table must have no customer either.
        EXPECT_FALSE(till.Shows("Berger") || till.Shows("#0"));
        EXPECT_EQ(Table_Stored(till, 4)->Customer, 0);
        Take(till, "Cappuccino");
        till.TouchButton(invoice);
        // The box proves it: had the customer been kept, the invoice would go to him without
        // asking who the next guest is.
        EXPECT_TRUE(till.HasBox()) << "for whom?";
    });
}

// A customer who gets a discount on the whole bill stands in the way of splitting it. The refusal
// says how to remove him, and the test follows that hint literally: 0 and the Customer key, after
// which Store opens the split page.
TEST(SplitTable, WhoWantsToPartARegularsTableReadsHowToGoOn) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Cappuccino", "2");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        waiter.Post(Command::Customer, 12); // has 5 % off
        till.TouchKey(Command::Store);
        EXPECT_TRUE(till.Shows("first 0, Customer"));
        till.Answer(true);
        waiter.Function("0", Command::Customer);
        till.TouchKey(Command::Store);
        EXPECT_EQ(till.Screen(), Screens::TableSplit);
    });
}

// Discount, customer, voucher and card are entered partly on the split page and partly on the
// sales page, with changes of page in between. Each must count once in the part's receipt,
// wherever it was keyed.
TEST(SplitTable, WhoPaysAndWithWhatIsKeyedOnEitherPage) {
    TillFolder().Run([](Till& till) {
        // Opens the part on the sales page, runs the given keys and comes back with Done. The
        // check at the end catches keys that closed the part or left the page by themselves.
        const auto onSalesPage = [&](const std::function<void()>& keys) {
            till.TouchKey(Command::LinkPage);
            keys();
            till.TouchKey(Command::Done);
            ASSERT_EQ(till.Screen(), Screens::TableSplit);
        };
        const std::string voucher = "$" + VoucherCode(1, 100, 1) + "\r";
        OrderAndSplit(till);
        Take(till, "Café viennois");
        // The voucher is read once and the part then given up. Nothing was paid with it, so the
        // same code must be accepted again when the guest comes back.
        onSalesPage([&] { till.Type(voucher); });
        till.TouchButton(SplitKeys::Leave); // he will pay later
        till.TouchKey(Command::Store);

        Take(till, "Café viennois");
        onSalesPage([&] {
            till.TouchKey(Command::LinkPage, 5);
            till.TouchDigits("10");
            till.TouchKey(Command::PercentDiscount);
            till.TouchKey(Command::LinkPage);
        });
        till.Type(voucher);
        onSalesPage([&] {
            till.TouchKey(Command::LinkPage, 5);
            till.TouchDigits("12");
            till.TouchKey(Command::Customer); // 5 % off
            till.TouchKey(Command::LinkPage);
            till.TouchKey(Command::Payment, 3);
        });
        till.TouchButton(SplitKeys::Document);
        const Books books = Books_Of(till);
        // 10 % of 460 is 46, and the customer's 5 % of the remaining 414 is 20,7, rounded to 21.
        // That leaves 393.
        books.ExpectTotals({Viennois - 46 - 21});
        const std::string& receipt = books.Receipts.back();
        // The voucher paid 100 of the 393, so the card pays 293. Had the voucher of the first try
        // been kept as well, the card would have paid less.
        EXPECT_NE(receipt.find("Card      2,93"), receipt.npos) << receipt;
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino);
    });
}

// The part has two coffees and 50 % off. The waiter goes to the split page and back before he
// removes the discount, so it has already been carried between the pages. It must not return from
// there: the part costs 420 + 460 = 880.
TEST(SplitTable, ADiscountThatIsTakenBackDoesNotComeBack) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        Table_Order(till, 4, {"Noisette", "Cappuccino", "Café viennois"});
        Table_Touch(till, 4);
        till.TouchKey(Command::Store);
        Take(till, "Cappuccino");
        Take(till, "Café viennois");
        till.TouchKey(Command::LinkPage);
        waiter.Function("50", Command::PercentDiscount);
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::Done);
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(2);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        till.TouchButton(SplitKeys::Document);
        Books_Of(till).ExpectTotals({Cappuccino + Viennois});
    });
}

// Here a coffee is sent back, another one on the house, and one euro is taken off for the wait.
TEST(SplitTable, WhatIsChangedOnTheSalesPageStaysChangedWhereverTheWaiterGoes) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        Table_Order(till, 4, {"Noisette", "Noisette", "Cappuccino", "Café viennois", "Chocolat chaud"});
        // The chocolate has no constant here. Its price is what the table owes beyond two
        // Noisettes, the cappuccino and the Café viennois.
        const int32_t noisette = 210, chocolate = Table_Total(till, 4) - 2 * noisette - Cappuccino - Viennois;
        Table_Touch(till, 4);
        till.TouchKey(Command::Store);
        for (const char* item : {"Noisette", "Cappuccino", "Café viennois", "Chocolat chaud"}) Take(till, item);
        till.TouchKey(Command::LinkPage);
        // The part has the lines in the order they were taken: 0 Noisette, 1 cappuccino, 2 Café
        // viennois, 3 chocolate. So the Café viennois is sent back and the cappuccino is on the
        // house.
        waiter.TouchLine(2);
        till.TouchKey(Command::Clear);
        waiter.TouchLine(1);
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        till.TouchKey(Command::LinkPage, Serving::Functions);
        till.TouchKey(Command::Subtotal);
        till.TouchDigits("100");
        till.TouchKey(Command::FixedDiscount);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        // Both of those cost nothing now, so the part owes the Noisette and the chocolate, less
        // the one euro.
        const int32_t owed = noisette + chocolate - 100;
        EXPECT_EQ(waiter.Bill().RunningTotal, owed);
        till.TouchKey(Command::Done);
        const size_t slips = Books_Of(till).Bar.size();
        EXPECT_EQ(slips, 2u) << "the order, and what was sent back";
        till.TouchKey(Command::LinkPage);
        EXPECT_EQ(waiter.Bill().RunningTotal, owed);
        till.TouchKey(Command::Done);
        till.TouchButton(SplitKeys::Leave);
        // With Leave the part joins the table again, where the second Noisette had stayed: 210
        // more than the part alone.
        EXPECT_EQ(waiter.Bill().RunningTotal, owed + noisette);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({owed + noisette});
        EXPECT_EQ(books.Bar.size(), slips) << "the bar hears once of each";
    });
}

// A table whose bill is filled up to JoinedRows and has a deposit is opened, a line is taken into
// a part and given back. Going apart and together again must leave the total as it was, even with
// so many lines.
TEST(SplitTable, ALongBillWithADepositIsLeftAsItWas) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Table_Order(till, 4, {"Cappuccino", "Café viennois"});
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 4, bill));
            // Copies the first row as often as it takes to reach JoinedRows. The rows go into the
            // stored record directly, so Track_Recompute has to bring its totals up to date before
            // it is saved.
            const std::vector<TrackRow> more(static_cast<size_t>(JoinedRows - bill.RowCount), bill.Row[0]);
            EXPECT_TRUE(InsertRows(bill, 0, more));
            Track_Recompute(bill);
            EXPECT_TRUE(Track_Save(0, 4, bill));
        });
        Table_Touch(till, 4);
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        Table_Touch(till, 4);
        // Read after the deposit of 10,00 was stored and the table opened again, so that the
        // comparison at the end covers the deposit too.
        const int32_t total = till.Records().Bill.RunningTotal;
        till.TouchKey(Command::Store);
        Take(till, "Cappuccino");
        till.TouchButton(SplitKeys::Leave);
        EXPECT_EQ(till.Screen(), Screens::Sales) << testing::PrintToString(till.Texts());
        EXPECT_EQ(till.Records().Bill.RunningTotal, total);
    });
}

// He gives 6,00 for 4,20 and leaves 1,00 as a tip. The split page must show 600 - 420 - 100 = 80
// as his change, not the 1,80 from before the tip.
TEST(SplitTable, AGuestsTipIsNotHisChangeEither) {
    TillFolder().Run([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Cappuccino");
        till.TouchKey(Command::LinkPage);
        Serving waiter(till, "");
        waiter.Type("600");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.Type("100");
        waiter.Post(Command::Tips);
        till.TouchKey(Command::Done);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        EXPECT_TRUE(till.Shows("Change    0,80"));
    });
}

// The first guest gives 10,00 for a coffee of 4,20 and gets 5,80 back. The next part is the drink
// card, for which the page must ask the full 10,00, with nothing left over from the guest before.
TEST(SplitTable, AGuestsDrinkCardIsNotHisChangeEither) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard); // the Café viennois
        OrderAndSplit(till);
        Take(till, "Cappuccino");
        till.TouchKey(Command::LinkPage);
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        Take(till, "Café viennois");
        EXPECT_TRUE(till.Shows("To pay   10,00"));
    });
}

// The deposit of 3,00 goes into the part like any other line and is given back there. When the
// rest returns to the table, PaidTotal has to be 0, or the money handed out would still count as
// paid.
TEST(SplitTable, ADepositThatAGuestGetsBackHasPaidNothing) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("300");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        Take(till, "Cappuccino");
        waiter.TouchLine(0); // his deposit
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(1);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        till.TouchButton(SplitKeys::Leave);
        EXPECT_EQ(waiter.Bill().PaidTotal, 0);
    });
}

// Leaves the bill open with the bottle as its first line, so that a test can still add a coffee or
// a discount. ShareBottle closes it.
void OrderBottle(Serving& waiter) { // at table 4
    ShareBottles(waiter.At);
    waiter.OpenTable("4");
    waiter.Sell("Wines", "Chablis 75");
}

void ShareBottle(Serving& waiter, std::string_view guests) {
    waiter.At.TouchKey(Command::Done);
    waiter.OpenTable("4");
    waiter.At.TouchKey(Command::Store);
    waiter.Type(guests);
    waiter.At.TouchButton(SplitKeys::Portions); // as well before the line as behind it
    waiter.TouchLine(0);
}

// A menu with chosen dishes is one line to pay for and is divided like a bottle: 2700 / 3 = 900
// for each guest. The number of portions is given once and holds for the guests who follow.
TEST(SplitTable, GuestsShareAMenuOfChosenDishesLikeABottle) {
    constexpr uint16_t menu = 851;
    TillFolder().Run([](Till& till) {
        ShareBottles(till, menu);
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Post(Command::Item, menu);
        for (const uint32_t dish : {701, 805, 1102}) till.TouchKey(Command::Item, dish);
        // This Done ends the choice of dishes. Storing the table takes another one, which
        // ShareBottle presses.
        till.TouchKey(Command::Done);
        ShareBottle(waiter, "3");
        for (const bool isFirst : {true, false, false}) {
            if (!isFirst) waiter.TouchLine(0);
            till.TouchButton(SplitKeys::MoveToPart);
            till.TouchButton(SplitKeys::Document);
        }
        Books_Of(till).ExpectTotals({900, 900, 900});
    });
}

TEST(SplitTable, FriendsShareTheFoodWhoeverOfThemHasPaid) {
    constexpr uint16_t egg = 701, gravlax = 706, menu = 851, salad = 902;
    // The gravlax (980) and three salads (3 * 400) make 2180, a fifth of which is 436. The menu
    // isn't marked for sharing, although the egg in it is, so it stays whole and goes with the
    // first who pays.
    constexpr int32_t share = (980 + 3 * 400) / 5, wholeMenu = 2700;
    TillFolder().Run([](Till& till) {
        for (const uint16_t dish : {egg, gravlax, salad}) ShareBottles(till, dish);
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Post(Command::Item, gravlax);
        waiter.Sell("Sides", "Salade verte", "3");
        waiter.Post(Command::Item, menu);
        // The plus turns the uint16_t into an int. Without it the braces would hold two different
        // types and the loop would not compile.
        for (const uint32_t dish : {+egg, 805, 1102}) till.TouchKey(Command::Item, dish);
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        // The second 5 is typed when one fifth has already gone, and must still mean a fifth of
        // everything and not of the rest. The totals are 436 + 2700, 436, 2 * 436 and 436, which
        // add up to the 4880 that were ordered.
        for (const char* guests : {"5", "5", "2", ""}) { // the third pays for two, the last takes what is left
            till.TouchButton(SplitKeys::Food);
            waiter.Type(guests);
            if (*guests == '5') till.TouchButton(SplitKeys::Portions);
            till.TouchButton(SplitKeys::MoveToPart);
            till.TouchButton(SplitKeys::Document);
        }
        Books_Of(till).ExpectTotals({share + wholeMenu, share, 2 * share, share});
    });
}

// An offered bottle keeps its worth in OfferedAmount. Dividing it is refused with a box, and after
// Leave the line must still show the full 3400.
TEST(SplitTable, ABottleOnTheHouseIsWorthAsMuchWhenGuestsShareIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        OrderBottle(waiter);
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(0);
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        ShareBottle(waiter, "3");
        till.TouchButton(SplitKeys::MoveToPart);
        EXPECT_TRUE(till.Shows("can't be divided")) << "or all of it went to one guest";
        till.Answer(true);
        till.TouchButton(SplitKeys::Leave);
        EXPECT_EQ(waiter.Bill().Row[0].OfferedAmount, 3400);
    });
}

// The statistics took each of its portions for a bottle.
TEST(SplitTable, APortionOfABottleIsNotGivenAway) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        OrderBottle(waiter);
        waiter.Function("10", Command::PercentDiscount); // which is no number of bottles
        ShareBottle(waiter, "3");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(0);
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().Row[0].OfferReason, 0);
        EXPECT_EQ(waiter.Bill().RunningTotal, 1020);
    });
}

// A portion is written with its divisor, as in "1 x /3", and a whole bottle without. One guest
// pays a third, the two thirds left are sent back, and three new bottles are sold: a 3 that counts
// bottles must not read like the 3 that divides one.
TEST(SplitTable, PapersTellAPortionFromABottle) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        OrderBottle(waiter);
        waiter.Sell("Coffee", "Noisette");
        ShareBottle(waiter, "3");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchText("Receipt");
        till.TouchButton(SplitKeys::Leave);
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        waiter.Sell("Wines", "Chablis 75", "3");
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        EXPECT_NE(books.Receipts.at(0).find("1 x /3 Chablis"), std::string::npos) << books.Receipts[0];
        EXPECT_NE(books.Receipts.at(1).find("3 x Chablis"), std::string::npos) << books.Receipts[1];
        // The bar's first slip is the order and the second what was sent back: two portions of
        // three, with a minus.
        EXPECT_NE(books.Bar.at(1).find("-2 x /3 Chablis"), std::string::npos) << books.Bar[1];
    });
}

// A guest's half is voided with his whole part. The half that is left still costs 1700, but
// Row_Pieces must count it as one bottle, as a bottle was opened and nobody else will pay for it.
TEST(SplitTable, ABottleOfWhichAPortionIsVoidedCountsWithTheNextOne) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        OrderBottle(waiter);
        ShareBottle(waiter, "2");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        // Pressing Clear twice erases the whole part after a question. Table 4 still has the other
        // half, so the till goes back to the split page.
        waiter.PressTwice(Command::Clear);
        till.Answer(true);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        till.TouchButton(SplitKeys::Leave);
        const TrackRow& rest = waiter.Bill().Row[0];
        EXPECT_EQ(rest.Amount, 1700);
        EXPECT_EQ(Row_Pieces(rest), 1);
    });
}

// Here only the half is taken back, and the part is closed by paying the coffee beside it. That is
// another way out of the sales page than erasing everything, and the other half must count as the
// bottle after it too.
TEST(SplitTable, ABottleOfWhichAPortionIsVoidedBesideAPaidCoffeeCountsWithTheNextOne) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        OrderBottle(waiter);
        waiter.Sell("Coffee", "Noisette");
        ShareBottle(waiter, "2");
        till.TouchButton(SplitKeys::MoveToPart);
        Take(till, "Noisette");
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Document, Receipt);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        till.TouchButton(SplitKeys::Leave);
        EXPECT_EQ(Row_Pieces(waiter.Bill().Row[0]), 1);
    });
}

// The reason for the refund says that stock is to be updated, but what is refunded is half a
// bottle, and the other half is still on the table. The stock goes from 5 to 4 when the bottle is
// sold and must stay there.
TEST(SplitTable, AnOpenBottleDoesNotComeBackWithTheMoneyOfOneGuest) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t chablis = 507, left = 2;
        // The stock is counted before the sale, so that 5 is the level from which the bottle is
        // taken. The refund reason has to be written beforehand as well, as it is what would bring
        // goods back.
        till.Do([] {
            CountStock(chablis, 5);
            TableCursor<RefundReasonRecord> reason;
            ASSERT_TRUE(reason.Read(left));
            reason.Record.UpdateStock = 1;
            EXPECT_TRUE(reason.Write());
        });
        Serving waiter(till);
        OrderBottle(waiter);
        ShareBottle(waiter, "2");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        waiter.Cancel("17,00");
        EXPECT_EQ(Stock().GetLevel(chablis).Level, 4);
    });
}

// In a bistro the seat key closes a bill at the counter: what it paid stood on the table as well.
TEST(SplitTable, APartIsNotPaidSeatBySeat) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit settings;
            settings->BistrotDocument = Receipt;
        });
        OrderAndSplit(till);
        Take(till, "Cappuccino");
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::LinkPage, Serving::Functions);
        till.TouchKey(Command::Seat);
        EXPECT_TRUE(till.Shows("go back with Split bill first"));
        till.Answer(true);
    });
}

// Lines move to a table that is new (7) and to one that is already occupied (8). A number outside
// the ranges is refused and its line stays. Each table owes the fee once, whether it was opened by
// an order, by the hostess or by the move.
TEST(SplitTable, LinesGoToAnotherTable) {
    constexpr int32_t fee = 250; // of each table
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // The surcharge is an ordinary discount record of a fixed amount. It is written under
            // 20, the number that the setup of the tables refers to, so the two must be changed
            // together.
            CDiscountCursor charge;
            charge.Record.IsAmount = 1, charge.Record.Value = fee;
            CTrackSetupCursor tables = TrackSetup_Of(0);
            tables.Record.DiscountSurcharge = 20;
            EXPECT_TRUE(charge.Write(20) && tables.Write());
        });
        till.Type("3333\r");
        Table_Touch(till, 8); // a hostess has seated guests there
        till.TouchDigits("2");
        till.TouchKey(Command::Covers);
        till.TouchKey(Command::Done);
        SignOff(till);
        till.Type("1234\r");
        Table_Order(till, 4, {"Cappuccino"});
        // OrderAndSplit signs on by itself, so the waiter has to be signed off before it. Table 4
        // then has three cappuccinos and a Café viennois, one cappuccino more than in the other
        // tests.
        SignOff(till);
        OrderAndSplit(till);
        Take(till, "Café viennois");
        till.TouchKey(Command::Digit, '7');
        till.Do([] {
            // Reads back the part of the screen where the typed 7 appears and counts white pixels.
            // It would find too few if the digit were hidden or drawn in a dark colour.
            const auto field = App.SaveArea(ClassCApp::ScreenLayer, {18, 434, 60, 470});
            EXPECT_GT(std::ranges::count(field->Pixels(), Theme::White), 10) << "the number can be read";
        });
        Picture_Keep(till, "splitnumber");
        till.TouchButton(SplitKeys::ToTable);
        if (till.HasBox()) till.Answer(true);
        MoveTo(till, "Cappuccino", "8");
        // From here on only tables 1 to 20 exist. That comes after the two moves, and is what
        // makes 77 a number that can be refused.
        till.Do([] {
            CTrackSetupCursor tables;
            EXPECT_TRUE(tables.Read(1));
            tables.Record.PriceListByRange = 1;
            tables.Record.TableRanges[0] = {1, 20};
            EXPECT_TRUE(tables.Write());
        });
        Take(till, "Cappuccino");
        till.TouchDigits("77");
        till.TouchButton(SplitKeys::ToTable);
        EXPECT_TRUE(till.Shows("no such table"));
        till.Answer(true);
        Take(till, "Cappuccino"); // and given up
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        // One cappuccino went to table 8, the Café viennois to table 7, and the one that was
        // refused and given up is back: 840 + 250 here, 460 + 250 and 420 + 250 at the others.
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino + fee);
        EXPECT_EQ(Table_Total(till, 7), Viennois + fee);
        EXPECT_EQ(Table_Total(till, 8), Cappuccino + fee);
        EXPECT_EQ(Table_Stored(till, 8)->Waiter, 1) << "who serves them can still open it";
    });
}

// A move changes two stored tables, and here the file of table 4 finds no room while table 7 gets
// its line. After a restart the coffee must be at one table only: 840 and 460, together the 1300
// that were ordered.
TEST(SplitTable, LinesThatWentToAnotherTableOnAFullDiskAreOnOneOfThem) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Café viennois");
        till.TouchKey(Command::Digit, '7');
        // The disk is full only from here, so ordering and taking the line still worked. The
        // object has to live until the process is killed, which is why it is a local of this
        // block.
        const NoRoomFor full("T0_00004.trk~");
        till.TouchButton(SplitKeys::ToTable);
        till.Answer(true);
        // SIGKILL can't be caught, so no destructor or shutdown code runs. The second run has just
        // what was on the disk at that moment.
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino);
        EXPECT_EQ(Table_Total(till, 7), Viennois);
    });
}

// A held dessert is taken into a part and fired there, while a line is changed and a new coffee is
// added and held. All of this must survive the way back to the table, with the kitchen and the bar
// each hearing of a dish when it is fired and not before.
TEST(SplitTable, WhatWaitsIsMadeWhenItIsFiredAndNothingThatWasAddedIsForgotten) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        // The same key holds a line that would be sent and fires one that is waiting, so the state
        // of the line decides what happens.
        const auto holdOrFire = [&](int line) {
            waiter.TouchLine(line);
            waiter.Post(Command::HoldAndFire);
        };
        const auto sellOnDepartment = [&] {
            waiter.Type("500");
            till.TouchKey(Command::Price);
            waiter.Post(Command::Department, 1);
        };
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Cappuccino");
        sellOnDepartment();
        waiter.Sell("Desserts", "Tarte citron");
        holdOrFire(2);
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        for (int line = 0; line < 2; line++) { // the department, then the dessert
            // This is the second line of the page. Once the department line has gone into the part
            // the dessert moves up to its place, so the same touch takes both in turn.
            till.TouchAt({150, 49 + 28});
            till.TouchButton(SplitKeys::MoveToPart);
        }
        till.TouchKey(Command::LinkPage);
        holdOrFire(1);
        waiter.ChangeLine(0, "3");
        waiter.Sell("Coffee", "Noisette");
        holdOrFire(2);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 1u);
        till.TouchButton(SplitKeys::Leave);
        // 420 + 3 * 500 + 690 + 210 = 2820: the changed quantity and the held coffee have both
        // come back to the table.
        EXPECT_EQ(till.Records().Bill.RunningTotal, Cappuccino + 3 * 500 + 690 + 210);
        const size_t sheets = Books_Of(till).Bar.size();
        // The coffee that was added last is the last row, and it is still held. Firing it must
        // give exactly one more sheet at the bar.
        holdOrFire(till.Records().Bill.RowCount - 1);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Books_Of(till).Bar.size(), sheets + 1);
    });
}

// The held bottle is first needed when one of two friends pays his half. The bar then gets one
// slip for a whole bottle, and paying the other half must not send a second.
TEST(SplitTable, ABottleThatWaitsIsOpenedOnceAFriendPaysHisShareOnThePaymentPage) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        OrderBottle(waiter);
        waiter.TouchLine(0);
        waiter.Post(Command::HoldAndFire);
        ShareBottle(waiter, "2");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::Store);
        till.TouchText("Receipt");
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Bar.size(), 1u);
        EXPECT_NE(books.Bar[0].find("1 x Chablis"), std::string::npos) << books.Bar[0];
    });
}

// The bar makes the coffee at once, and the guest pays it with his part.
TEST(SplitTable, WhatIsAddedToAPartIsOrderedAndPaid) {
    TillFolder().Run([](Till& till) {
        constexpr int32_t noisette = 210;
        OrderAndSplit(till);
        Take(till, "Cappuccino");
        // Adds a Noisette twice and goes back once with Done and once with Store. With no number
        // typed, both keys lead to the split page.
        for (const Command back : {Command::Done, Command::Store}) {
            till.TouchKey(Command::LinkPage);
            till.TouchText("Noisette");
            till.TouchKey(back);
            ASSERT_EQ(till.Screen(), Screens::TableSplit);
        }
        // While the part is still open the table's total includes it, with what was added: 840 +
        // 460 + 420 = 1720.
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino + Viennois + 2 * noisette);
        till.TouchKey(Command::LinkPage);
        // With a number typed, the same Store key on the sales page opens the payment page and
        // divides the part. The cappuccino and two Noisettes make 840, so 420 for each of the two.
        till.TouchKey(Command::Digit, '2');
        till.TouchKey(Command::Store); // two guests share it
        ASSERT_EQ(till.Screen(), Screens::Payment);
        till.TouchText("Receipt");
        till.TouchText("Receipt");
        EXPECT_EQ(Table_Total(till, 4), Cappuccino + Viennois);
        const Books books = Books_Of(till);
        books.ExpectTotals({(Cappuccino + 2 * noisette) / 2, (Cappuccino + 2 * noisette) / 2});
        // One slip for the table's order and one for each Noisette. Paying must not send them
        // again.
        ASSERT_EQ(books.Bar.size(), 3u);
        EXPECT_NE(books.Bar[1].find("#4"), std::string::npos) << books.Bar[1];
        // One stored bill in all kinds of them: the part has not been stored as a table of its
        // own.
        till.Do([] { EXPECT_EQ(TrackIndex_CollectKinds(AllKinds).size(), 1u); });
    });
}

// The guest gives a card for 10,00 against 4,20 and then orders a coffee for 2,10 more. All 1000
// stay booked on the card, and the cash in the drawer must remain 0.
TEST(SplitTable, WhoOrdersMoreAfterHeGaveHisCardHasNotPaidInCash) {
    TillFolder().Run([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Cappuccino");
        till.TouchKey(Command::LinkPage);
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, 3);
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        till.TouchButton(SplitKeys::Document);
        EXPECT_EQ(Books_Of(till).Paid, 1000);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
    });
}

// Bar slips for a part must have the table's number, as the bar can't know whom else to bring it
// to. Both ways out are tried, paying and erasing, each with one of the table's two cappuccinos.
TEST(SplitTable, TheBarKnowsAPartByItsTable) {
    const auto pay = [](Till& till) {
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, Receipt);
    };
    const auto erase = [](Till& till) {
        Serving(till, "").PressTwice(Command::Clear);
        till.Answer(true);
    };
    const struct {
        // A plain function pointer, which works because the two lambdas capture nothing.
        void (*Then)(Till&);
        const char* Says;
    } cases[] = {{pay, "1 x Noisette"}, {erase, "Canceled"}};
    TillFolder().Run([&](Till& till) {
        OrderAndSplit(till);
        for (const auto& c : cases) {
            Take(till, "Cappuccino");
            till.TouchKey(Command::LinkPage);
            c.Then(till);
            ASSERT_EQ(till.Screen(), Screens::TableSplit);
            const std::string heard = Books_Of(till).Bar.back();
            EXPECT_NE(heard.find(c.Says), heard.npos) << heard;
            EXPECT_NE(heard.find("#4"), heard.npos) << heard;
        }
    });
}

// All lines of the table are in the part when the power fails, and a Noisette has been added.
// After the restart only the 210 are the bill in hand, and the table still has its 1300: lines
// that were merely taken must not appear in both places.
TEST(SplitTable, WhatIsAddedToAPartOutlivesThePowerWithoutTheTablesOwnLines) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        OrderAndSplit(till);
        for (const char* item : {"Cappuccino", "Cappuccino", "Café viennois"}) Take(till, item);
        till.TouchKey(Command::LinkPage);
        till.TouchText("Noisette");
        till.LosePower();
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
        EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino + Viennois);
    });
}

// Taking the key away signs the waiter off in the middle of a part. No question may be left for
// the next one, and the part returns to the table with its new coffee: 420 + 460 + 210 = 1090.
TEST(SplitTable, WhoTakesHisKeyAwayLeavesThePartToItsTable) {
    TillFolder().Run([](Till& till) {
        till.GiveKey(2, "00001A2B3C4D");
        till.Type("1234\r");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Operator, 0);
        till.PlaceKey("00001A2B3C4D");
        Table_Order(till, 4, {"Cappuccino", "Café viennois"});
        Table_Touch(till, 4);
        till.TouchKey(Command::Store);
        Take(till, "Café viennois");
        till.TouchKey(Command::LinkPage);
        till.TouchText("Noisette");
        till.PlaceKey("");
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(till.Records().Bill.CurrentOperator, 0);
        EXPECT_EQ(Table_Total(till, 4), Cappuccino + Viennois + 210);
    });
}

// The part was stored in place of its table, or once more at the counter.
TEST(SplitTable, ACardOfAWaiterDoesNotMoveAPart) {
    for (const uint16_t holder : {1, 2}) {
        for (const bool isOnPage : {false, true}) {
            TillFolder().Run([=](Till& till) {
                SCOPED_TRACE(testing::Message() << holder << isOnPage);
                till.Do([=] {
                    CCardCursor card;
                    card.Record = {};
                    card.Record.Type = CardType::Waiter;
                    card.Record.Holder = holder;
                    Stringx("501").CopyTo(card.Record.Code, '\0');
                    ASSERT_TRUE(card.Write(20));
                });
                OrderAndSplit(till);
                Take(till, "Café viennois");
                if (isOnPage) till.TouchKey(Command::LinkPage);
                till.Type("$501\r");
                // Not every one of the four cases asks something, so the box is answered only if
                // it is there.
                if (till.HasBox()) till.Answer(true);
                EXPECT_EQ(Table_Total(till, 4), 2 * Cappuccino + Viennois);
                till.Do([] { EXPECT_EQ(TrackIndex_CollectKinds(AllKinds).size(), 1u); });
            });
        }
    }
}

// The only course is called before the coffee is ordered. What comes later must not be counted to
// that course, so the slip that Store sends to the bar has no course on it.
TEST(SplitTable, ACoffeeAfterTheLastCourseBelongsToNone) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Mains", "Confit");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        waiter.Post(Command::CourseLevel, HoldAndFire);
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Store);
        const std::string slip = Books_Of(till).Bar.back();
        EXPECT_EQ(slip.find("Course"), slip.npos) << slip;
    });
}

// The waiter calls a course while one guest's dish is in a part. The till answers with a box, the
// part stays on the sales page, and there is one kitchen slip in all.
TEST(SplitTable, ACourseIsCalledForTheWholeTable) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Type("1");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Mains", "Confit");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        Take(till, "Confit");
        till.TouchKey(Command::LinkPage);
        waiter.Post(Command::CourseLevel, HoldAndFire);
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 1u);
    });
}

TEST(SplitTable, WhoPaysHisDrinkAtABuffetDoesNotPayTheMealsOfTheOthers) {
    // Paying for the drink, moving it to table 7, and a last round in which each meal costs 140.
    // Three of those make 420, just the price of the drink, so a till that went by amounts could
    // take one for the other.
    for (const auto& [pays, meal] : {std::pair{true, 2490}, {false, 2490}, {true, Cappuccino / 3}}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] { Serving::ProgramCoverCharge(1, "Buffet", meal); });
            Serving waiter(till);
            waiter.OpenTable("4");
            waiter.Type("3");
            waiter.Post(Command::Covers);
            till.TouchText("Cappuccino");
            till.TouchKey(Command::Done);
            waiter.OpenTable("4");
            till.TouchKey(Command::Store);
            Take(till, "Cappuccino");
            if (!pays) till.TouchDigits("7");
            till.TouchButton(pays ? SplitKeys::Document : SplitKeys::ToTable);
            EXPECT_TRUE(till.Shows("This bill has no covers"));
            till.Answer(true);
            // Moving to another table can ask a second question after the one about the covers.
            if (till.HasBox()) till.Answer(true);
            till.TouchButton(SplitKeys::Leave);
            // The covers were not in the part, so the table still owes all three meals, whatever
            // became of the drink. When it moved, it isn't among the sales and just the meals are
            // booked.
            EXPECT_EQ(waiter.Bill().RunningTotal, 3 * meal);
            till.TouchKey(Command::Document, Receipt);
            EXPECT_FALSE(Table_Stored(till, 4));
            Books_Of(till).ExpectTotals(pays ? std::vector{Cappuccino, 3 * meal} : std::vector{3 * meal});
        });
    }
}

// The covers were charged for two guests but go with the last one who pays. His part grows from
// 420 to 620 by that, so the first press of the button only shows the new sum, and the second one
// closes it.
TEST(SplitTable, TheLastGuestReadsWhatHePaysWithTheCoversOfAll) {
    constexpr int32_t bread = 100;
    TillFolder().Run([](Till& till) {
        till.Do([] { Serving::ProgramCoverCharge(1, "Bread", bread); });
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Type("2");
        waiter.Post(Command::Covers);
        waiter.Sell("Coffee", "Cappuccino", "2");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        Take(till, "Cappuccino");
        till.TouchButton(SplitKeys::Document);
        till.Answer(true);
        Take(till, "Cappuccino");
        till.TouchButton(SplitKeys::Document);
        // Still on the split page with one sale booked: the till has not taken money that the
        // guest has not read.
        EXPECT_EQ(till.Screen(), Screens::TableSplit);
        Books_Of(till).ExpectTotals({Cappuccino});
        till.TouchButton(SplitKeys::Document);
        Books_Of(till).ExpectTotals({Cappuccino, Cappuccino + 2 * bread});
    });
}

// One guest's cover is offered in his part, while the other's is still owed. After the part
// returns, the table has two covers again, but as two rows: the offered one may not be added to
// the one that is paid.
TEST(SplitTable, OfferedCoversStayOfferedWhenTheirGuestComesBack) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Type("2");
        waiter.Post(Command::Covers);
        waiter.Sell("Mains", "Confit", "2");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        // Touching a second line chooses it as well, so MoveToPart takes the covers and the dish
        // together.
        for (const int line : {0, 1}) waiter.TouchLine(line);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(0);
        waiter.Post(Command::Offer);
        till.TouchAt({575, 125});
        till.TouchKey(Command::Store);
        till.TouchButton(SplitKeys::Leave);
        EXPECT_EQ(waiter.Bill().Covers, 2);
        EXPECT_FALSE(waiter.Bill().Row[0].SecondTotal);
        EXPECT_TRUE(waiter.Bill().Row[1].SecondTotal);
    });
}

// Two guests have two courses, and the first has been called when one of them leaves for table 7.
// His dishes must remember how far the meal has come: the next call there is for course 2, and the
// dessert added on the way follows after it.
TEST(SplitTable, GuestsWhoMoveAreServedTheirNextCourseAtTheirNewTable) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoLevelCourse = 1; });
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Type("2");
        waiter.Post(Command::Covers);
        for (const char* course : {"1", "2"}) {
            waiter.Type(course);
            waiter.Post(Command::CourseLevel);
            waiter.Sell("Mains", "Confit", "2");
        }
        till.TouchKey(Command::Done);
        // Opens the table, calls its next course and returns the newest kitchen slip. Each use
        // moves the table one course on, so the order of the calls below is part of the test.
        const auto call = [&](const char* table) {
            waiter.OpenTable(table);
            waiter.Post(Command::CourseLevel, HoldAndFire);
            return Books_Of(till).Kitchen.back();
        };
        EXPECT_NE(call("4").find("2 x Confit"), std::string::npos);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        for (const int dish : {2, 4}) waiter.TouchLine(dish);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        till.Answer(true); // without covers
        // With no number typed this begins the next course, so the dessert comes after the two
        // that were ordered before.
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Desserts", "Tarte citron");
        till.TouchKey(Command::Store);
        waiter.Type("7");
        till.TouchButton(SplitKeys::ToTable);
        till.Answer(true);
        till.Answer(true);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        const std::string slip = call("7");
        EXPECT_NE(slip.find("Course 2"), slip.npos) << slip;
        EXPECT_NE(slip.find("1 x Confit"), slip.npos) << slip;
        EXPECT_NE(call("7").find("1 x Tarte citron"), slip.npos) << "which was ordered while they were apart";

        waiter.OpenTable("4"); // where the last guest pays for all that is left
        till.TouchKey(Command::Store);
        for (const int dish : {2, 4}) waiter.TouchLine(dish);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        // The one who is left takes the last dishes, so the covers go with him and no box about
        // them comes up. After his payment the table is closed.
        EXPECT_FALSE(till.HasBox());
        EXPECT_FALSE(Table_Stored(till, 4));
    });
}

// The course is entered but not yet called when its two guests pay one after the other. Paying
// must have each dish made, and once both are gone a new coffee must not wait behind a course that
// is no longer at the table.
TEST(SplitTable, ACourseThatIsPaidApartIsMadeAndWhatFollowsDoesNotWaitForIt) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoLevelCourse = 1; });
        Serving waiter(till);
        waiter.OpenTable("2");
        waiter.Sell("Desserts", "Tarte citron");
        till.TouchKey(Command::Done);
        waiter.OpenTable("2");
        waiter.Type("1");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Mains", "Poulet", "2");
        till.TouchKey(Command::Store);
        for (size_t guest = 1; guest <= 2; ++guest) {
            Take(till, "Poulet");
            till.TouchKey(Command::Store);
            till.TouchText("Receipt");
            const Books books = Books_Of(till);
            // The dessert gave the first slip. Each guest's dish adds one with a single portion,
            // so nothing is sent for a guest who has not paid yet.
            EXPECT_EQ(books.Kitchen.size(), 1 + guest);
            EXPECT_NE(books.Kitchen.back().find("1 x Poulet"), std::string::npos);
        }
        till.TouchButton(SplitKeys::Leave);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        // The coffee reaches the bar at once. If the paid course still counted as waiting, there
        // would be no slip here.
        EXPECT_EQ(Books_Of(till).Bar.size(), 1u);
    });
}

// A line is taken into a part and voided there, and the power fails before the part is closed. The
// void is lost with the part, so the line must be owed at the table again and may not be counted
// as voided too. Only the added coffee comes back as the bill in hand.
TEST(SplitTable, WhatWasTakenOffAPartIsOnlyOwedWhenThePowerIsBack) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("500");
        till.TouchKey(Command::Price);
        waiter.Post(Command::Department, 1); // no kitchen hears of it
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        waiter.TouchLine(1);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        // The void has to be on the bill before the power goes, or the 0 expected after the
        // restart would say nothing.
        ASSERT_EQ(waiter.Bill().VoidAmounts[0], 500);
        till.LosePower();
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
        EXPECT_EQ(till.Records().Bill.VoidAmounts[0], 0);
        EXPECT_EQ(Table_Total(till, 4), Cappuccino + 500);
    });
}

// Table and part each get some 150 lines, more together than one bill can hold. Going back is then
// refused with a box and the part stays on the sales page with its total unchanged, where it can
// still be paid.
TEST(SplitTable, WhatIsTooMuchForTheTableStaysOnThePartsPage) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        // Copies the last row of the bill in hand, so there must be one. Each copy costs a cent
        // more than the one before: after a coffee of 420 come 421, 422 and so on. The totals are
        // computed once at the end.
        const auto addLines = [&](int lines) {
            till.Do([&] {
                TrackRecord& bill = till.Records().Bill;
                TrackRow line = bill.Row[bill.RowCount - 1];
                line.Saved = 0;
                for (int i = 0; i < lines; i++) {
                    line.Amount++; // or they would become one
                    InsertRows(bill, bill.RowCount, {&line, 1});
                }
                Track_Recompute(bill);
            });
        };
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Cappuccino");
        addLines(150);
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        waiter.TouchLine(0);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        addLines(150);
        const int32_t owed = waiter.Bill().RunningTotal;
        till.TouchKey(Command::Done);
        till.Answer(true);
        ASSERT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(waiter.Bill().RunningTotal, owed);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(till.Screen(), Screens::TableSplit);
        Books_Of(till).ExpectTotals({owed});
    });
}

// What a card has paid for goes with the card's payment.
TEST(SplitTable, ThePaidLinesDoNotLeaveTheirPaymentBehind) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Table_Order(till, 4, {"Cappuccino", "Café viennois"});
        Table_Touch(till, 4);
        till.TouchKey(Command::Digit, '5');
        // This key adds two zeros, so 5 and ':' make 500.
        till.TouchKey(Command::Digit, ':');
        till.TouchKey(Command::Payment, 3);
        till.TouchKey(Command::Store);
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        Take(till, "Cappuccino");
        till.TouchButton(SplitKeys::Document);
        EXPECT_TRUE(till.HasBox()); // 5,00 for the 4,60 that are left
        till.Answer(true);
        EXPECT_EQ(Table_Total(till, 4), Cappuccino + Viennois);
        // The cappuccino is still in the part after the refusal. With the second coffee the part
        // is the whole table, the card's 5,00 go with it, and one sale of 880 is booked.
        Take(till, "Café viennois");
        till.TouchButton(SplitKeys::Document);
        EXPECT_FALSE(till.HasBox()) << "it goes with the last guest";
        Books_Of(till).ExpectTotals({Cappuccino + Viennois});
    });
}

// The parameter goes to DiskThatFails, so that each test runs once for every value and the work is
// cut short at different points.
class SplitCutShort : public testing::TestWithParam<int> {};

// The disk fails while a part is being paid, and the process is killed. After the restart the
// payment may have happened or not, but money and table must agree: 0 + 1300 or 460 + 840, never a
// sum in between.
TEST_P(SplitCutShort, NoLineIsLostOrPaidTwice) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        OrderAndSplit(till);
        Take(till, "Café viennois");
        const DiskThatFails disk(GetParam());
        till.TouchButton(SplitKeys::Document);
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        const Books books = Books_Of(till);
        // Compares the booked totals with those that were signed, so that neither has a sale the
        // other lacks.
        books.ExpectTotals(books.Signed);
        EXPECT_EQ(books.Paid + Table_Total(till, 4), 2 * Cappuccino + Viennois);
    });
}

// The same with a Noisette added to the part, once ended by paying and once by going back to the
// split page. The coffee may be found in the sales, in the bill in hand or at the table, but the
// three together must make 1300 + 210 = 1510.
TEST_P(SplitCutShort, WhatWasAddedToAPartIsThereOnce) {
    for (const Command end : {Command::Document, Command::Store}) {
        TillFolder folder;
        folder.RunUntilKilled([&](Till& till) {
            OrderAndSplit(till);
            Take(till, "Café viennois");
            till.TouchKey(Command::LinkPage);
            till.TouchText("Noisette");
            // The added coffee has to be on the disk before the disk fails. Otherwise it could be
            // lost without any fault in how the part is closed.
            till.Do([] { SaleInHand_Stop(); }); // it is written
            const DiskThatFails disk(GetParam());
            till.TouchKey(end);
            raise(SIGKILL);
        });
        folder.Run([](Till& till) {
            till.Type("1234\r");
            // An unfinished part may come back as the bill in hand after signing on, so it counts
            // as open along with the table.
            const int64_t open = till.Records().Bill.RunningTotal + Table_Total(till, 4);
            EXPECT_EQ(Books_Of(till).Paid + open, 2 * Cappuccino + Viennois + 210);
        });
    }
}

// The end is not included: the values are 0, 3, 6 and so on up to 21, eight runs of each test.
INSTANTIATE_TEST_SUITE_P(Till, SplitCutShort, testing::Range(0, 24, 3));

} // namespace
