/*
 * Prints bills through Print_Document and reads back what each printer put into its file, to pin
 * down which printer gets which rows and when a row counts as delivered. A test sets up a
 * PaperShop, builds a bill with PaperBill, prints it with Order and compares the text that Ordered
 * cuts out of the sheets. The bill carries its state from one print to the next (Sent,
 * RoundQuantity, PrintFailMask, events), so the order of calls within a test matters. SetState
 * makes a printer fail or recover between two prints. Some tests print a KitchenSplit's Image
 * instead of the bill and call Finish to bring the result back.
 */
#include "bill/KitchenSplit.h"
#include "bill/OrderRounds.h"
#include "print/documents/PaperShop.h"
#include "print/documents/PrintDocument.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

using enum PaperShop::Items;
// Ports, not printer numbers: the receipt printer has number 33 but sits on port 3. They pick the
// .prn file to read and the .state file to write.
constexpr int KitchenPort = 1, BarPort = 2, ReceiptPort = 3;

// What stands between the rules of each sheet, without the heads.
std::vector<std::string> Ordered(int port) {
    std::vector<std::string> orders;
    for (const std::string& sheet : PaperShop::Paper(port).Sheets()) {
        // The rule is as wide as the paper without WidePrinting, 42 columns. Its line end belongs
        // to the search text, so the cut begins at the start of the next line. A sheet has to hold
        // the rule twice.
        const std::string rule = std::string(42, '_') + '\n';
        const size_t from = sheet.find(rule) + rule.size();
        orders.push_back(sheet.substr(from, sheet.find(rule, from) - from));
    }
    return orders;
}

// The state file lies beside the printer's output file, and its folder may not exist before the
// first print. Opening it anew replaces the former state, and the temporary stream closes with the
// statement, so the next Order finds the whole text.
void SetState(int port, std::string_view state) {
    const std::string name = Root_Folder() + "/host/devices/" + std::to_string(port) + ".prn.state";
    std::filesystem::create_directories(std::filesystem::path(name).parent_path());
    std::ofstream(name) << state;
}

// The bill is passed by reference because printing marks it, and the next call depends on those
// marks. A test that also needs the name of the failing printer calls Print_Document itself.
PrintResult Order(TrackRecord& bill, DocumentCode code = DocumentCode::Order) {
    return Print_Document(bill, code).Result;
}

using Sheets = std::vector<std::string>;

TEST(KitchenOrders, EachPrinterGetsItsRowsOnce) {
    const PaperShop shop;
    // The surcharge and the addition belong to the Entrecote above them: they go to the kitchen
    // with it, indented, while the Water after them goes to the bar.
    TrackRecord bill = PaperBill({Sold(Espresso, 2), Sold(Entrecote), With(RowType::ItemSurcharge, 2),
                                  With(RowType::Addition, 1, 250), Sold(Water)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_EQ(Ordered(KitchenPort), Sheets({" 1 x Entrecôte, fries\n   Rare\n   + with pepper sauce\n"}));
    EXPECT_EQ(Ordered(BarPort), Sheets({" 2 x Espresso\n 1 x Mineral water 75 cl\n"}));
    EXPECT_TRUE(bill.Row[0].Sent && bill.Row[1].Sent && bill.Row[4].Sent);

    const TrackRow more[] = {Sold(Tart)};
    // Inserting at RowCount appends, so the rows already sent keep their index.
    InsertRows(bill, bill.RowCount, more);
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_EQ(Ordered(KitchenPort).back(), " 1 x Lemon tart\n");
    EXPECT_EQ(Order(bill), PrintResult::Printed); // nothing is new
    // An order without news succeeds but gives no paper: the kitchen stays at two sheets and the
    // bar at one.
    EXPECT_EQ(Ordered(KitchenPort).size(), 2u);
    EXPECT_EQ(Ordered(BarPort).size(), 1u);
}

TEST(KitchenOrders, WhatFailedComesWithTheNextOrder) {
    const PaperShop shop;
    // The kitchen fails before anything is printed, while the bar stays ready, so one order has
    // both a success and a failure.
    SetState(KitchenPort, "paper end");
    TrackRecord bill = PaperBill({Sold(Espresso), Sold(Salad)});
    const PrintOutcome outcome = Print_Document(bill, DocumentCode::Order);
    EXPECT_EQ(outcome.Result, PrintResult::NotPrinted);
    EXPECT_EQ(outcome.Printer, "Kitchen");
    // A printer's bit is 1 << (number - 1): the kitchen is 1 and the bar 2.
    EXPECT_EQ(bill.PrintFailMask, 1u);
    // Delivery is kept per row. The Espresso reached the bar and is done, though the order as a
    // whole has failed; the Salad keeps the order due.
    EXPECT_TRUE(bill.Row[0].Sent && !bill.Row[1].Sent && bill.OrderDue);

    SetState(KitchenPort, "ready");
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_EQ(bill.PrintFailMask, 0u);
    EXPECT_TRUE(bill.Row[1].Sent && !bill.OrderDue);
    // The second try brings the kitchen its Salad, and the bar doesn't get its Espresso twice.
    EXPECT_EQ(Ordered(KitchenPort), Sheets({" 1 x Niçoise salad\n"}));
    EXPECT_EQ(Ordered(BarPort), Sheets({" 1 x Espresso\n"}));
}

TEST(KitchenOrders, TheBackupPrinterSaysForWhom) {
    PaperShop shop;
    CPrinterCursor kitchen;
    ASSERT_TRUE(kitchen.Read(PaperShop::Kitchen));
    kitchen.Record.BackupPrinter = PaperShop::Bar;
    // The cursor changes its own copy of the record, so the backup has to be written before the
    // order is printed.
    kitchen.Write();
    SetState(KitchenPort, "off-line");
    TrackRecord bill = PaperBill({Sold(Salad)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // The bar's sheet names the printer it stands in for, and the row counts as sent just as if
    // the kitchen had printed it.
    EXPECT_NE(PaperShop::Paper(BarPort).Text().find("> Kitchen\n"), std::string::npos);
    EXPECT_TRUE(bill.Row[0].Sent);
}

TEST(KitchenOrders, KindsOfBillsChooseTheirPrinters) {
    PaperShop shop;
    // Rewrites setup 1, which is the one that bills from PaperBill use, since they leave Kind at
    // 0.
    const auto kind = [&](auto fill) { shop.Put<TrackSetupRecord>(1, "Table", fill); };
    TrackRecord bill = PaperBill({Sold(Espresso), Sold(Salad)});

    // Bit 0 is the kitchen. The Salad then has no printer to go to, which is no failure: the order
    // still counts as printed.
    kind([](TrackSetupRecord& setup) { setup.DisabledPrinters = 1; });
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_TRUE(Ordered(KitchenPort).empty());

    kind([](TrackSetupRecord& setup) { setup.CompleteOrderPrinters = 1; });
    // A fresh bill, because the rows of the former one have been through an order already.
    bill = PaperBill({Sold(Espresso), Sold(Salad)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // The kitchen now gets the bar's Espresso as well as its own dish, and the bar still gets its
    // own.
    EXPECT_EQ(Ordered(KitchenPort), Sheets({" 1 x Espresso\n 1 x Niçoise salad\n"}));
    EXPECT_EQ(Ordered(BarPort).back(), " 1 x Espresso\n");

    SetState(BarPort, "off-line"); // what the kitchen has seen of the bar's order it doesn't see again
    bill = PaperBill({Sold(Espresso), Sold(Salad)});
    EXPECT_EQ(Order(bill), PrintResult::NotPrinted);
    const TrackRow more[] = {Sold(Tart)};
    InsertRows(bill, bill.RowCount, more);
    // The bar is still off-line, so the result is a failure again, yet the kitchen's new sheet
    // holds the Tart alone and not the Espresso that is still waiting for the bar.
    EXPECT_EQ(Order(bill), PrintResult::NotPrinted);
    EXPECT_EQ(Ordered(KitchenPort).back(), " 1 x Lemon tart\n");
}

// A promotion for five of them has divided the line. One with a wish of its own stands alone.
TEST(KitchenOrders, WhatAPromotionDividesIsMadeTogether) {
    const PaperShop shop;
    TrackRow given = Sold(Salad, 5);
    given.Locked = 1;
    TrackRecord bill = PaperBill({Sold(Salad), given, With(RowType::Promotion, 1, 500), Sold(Salad), Sold(Salad),
                                  With(RowType::Addition, 1, 250)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // The first line is 1 + 5 + 1: neither the lock nor the promotion row keeps equal dishes
    // apart. The fourth Salad row has an addition and so gets a line of its own.
    EXPECT_EQ(Ordered(KitchenPort), Sheets({" 7 x Niçoise salad\n 1 x Niçoise salad\n   + with pepper sauce\n"}));
}

TEST(KitchenOrders, ALongNameNeverHidesTheNumberOfTheTable) {
    PaperShop shop;
    shop.Put<TrackSetupRecord>(1, "Terrasse du jardin", [](TrackSetupRecord& setup) { setup.KpTrackDouble = 1; });
    TrackRecord bill = PaperBill({Sold(Salad)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // Double width leaves 21 of the 42 columns. The full name with " #12" would take 18 + 4 = 22,
    // so the name loses its last letter and the number stays whole.
    EXPECT_NE(PaperShop::Paper(KitchenPort).Text().find("Terrasse du jardi #12\n"), std::string::npos);
}

TEST(KitchenOrders, LargeNamesAreWhole) {
    PaperShop shop;
    shop.Put<TrackSetupRecord>(
        1, "Table", [](TrackSetupRecord& setup) { setup.KpPlu2W = setup.KpCondiment2W = setup.KpPrices = 1; });
    TrackRecord bill = PaperBill({Sold(Salad), Sold(Entrecote), With(RowType::Addition, 1, 250)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // With 21 columns to a line, the Salad takes 18 and its price 5, so the price moves to the
    // right end of a line of its own. The Entrecote's line fits exactly. The addition would need
    // 22 columns and is broken between words, its rest indented below the text.
    EXPECT_EQ(Ordered(KitchenPort), Sheets({" 1 x Niçoise salad\n"
                                            "                12,90\n"
                                            " 1 x Entrecôte, fries\n"
                                            "                24,50\n"
                                            "   + with pepper\n"
                                            "     sauce\n"}));
}

TEST(KitchenOrders, CoursesAreCalledWhereTheyAreMade) {
    const PaperShop shop;
    // A course row heads the rows after it: the Salad is in course 1, the Entrecote in course 2,
    // and the Espresso stands before both.
    TrackRecord bill =
        PaperBill({Sold(Espresso), With(RowType::Course, 1), Sold(Salad), With(RowType::Course, 2), Sold(Entrecote)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    const std::string first = "------------- Level Course 1 -------------\n",
                      second = "------------- Level Course 2 -------------\n";
    EXPECT_EQ(Ordered(KitchenPort), Sheets({first + " 1 x Niçoise salad\n" + second + " 1 x Entrecôte, fries\n"}));

    // Firing a course is a change to its own row; the dishes below it stay as they were sent.
    bill.Row[3].Amount = CourseFired;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // The call is the bare heading, and it goes where the course has dishes. The bar's Espresso is
    // outside course 2, so the bar stays at one sheet.
    EXPECT_EQ(Ordered(KitchenPort).back(), second);
    EXPECT_EQ(Ordered(BarPort).size(), 1u);
    // A printed call turns the row from fired to called, so that a later order doesn't repeat it.
    EXPECT_EQ(bill.Row[3].Amount, CourseCalled);
    EXPECT_EQ(bill.CalledCourses, 2);

    const TrackRow more[] = {Sold(Water)};
    InsertRows(bill, bill.RowCount, more);
    // Fired a second time, now with a Water for the bar in the same course. The kitchen prints its
    // call in the first try, while the bar fails.
    bill.Row[3].Amount = CourseFired;
    SetState(BarPort, "off-line");
    EXPECT_EQ(Order(bill), PrintResult::NotPrinted);
    SetState(BarPort, "ready");
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // The order, the first call and the second call. The retry for the bar adds no fourth sheet.
    EXPECT_EQ(Ordered(KitchenPort).size(), 3u); // called once more, and only once
    EXPECT_EQ(Ordered(BarPort).back(), second + " 1 x Mineral water 75 cl\n");
}

TEST(KitchenOrders, ACalledCourseIsListedForShopsThatWantItInDetail) {
    PaperShop shop;
    shop.Settings([](SetupRecord& settings) { settings.LevelCourseDetail = 1; });
    TrackRecord bill =
        PaperBill({With(RowType::Course, 1), Sold(Salad), With(RowType::Course, 2), Sold(Entrecote), Sold(Espresso)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    const std::string second = "------------- Level Course 2 -------------\n";
    // A row on hold stays out of the orders, so the Tart must be missing from the call of its
    // course below.
    TrackRow held = Sold(Tart);
    held.OnHold = 1;
    InsertRows(bill, bill.RowCount, {&held, 1});
    SetState(KitchenPort, "paper end");
    bill.Row[2].Amount = CourseFired;
    EXPECT_EQ(Order(bill), PrintResult::NotPrinted);
    SetState(KitchenPort, "ready");
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // With LevelCourseDetail the call lists the dishes again although they were sent before. The
    // failed try has not used this up: the kitchen gets the list once its printer is ready.
    EXPECT_EQ(Ordered(KitchenPort).back(), second + " 1 x Entrecôte, fries\n");
    // Two equal sheets: the first order and the call. The bar printed its call while the kitchen
    // was out of paper, and the retry didn't bring it again.
    EXPECT_EQ(Ordered(BarPort), Sheets(2, second + " 1 x Espresso\n"));
    bill.Row[2].Amount = CourseFired;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // The list has reached the kitchen, so a further call is the heading alone.
    EXPECT_EQ(Ordered(KitchenPort).back(), second) << "they know it by now";
    bill.Row[5].OnHold = 0;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // Released from hold, the Tart is news, so the sheet must hold more than the heading.
    EXPECT_NE(Ordered(KitchenPort).back(), second) << "the held one is still to be made";
}

TEST(KitchenOrders, ADishThatWasCalledAloneIsNotListedOnceMoreWithItsCourse) {
    PaperShop shop;
    shop.Settings([](SetupRecord& settings) { settings.LevelCourseDetail = 1; });
    TrackRecord bill = PaperBill({With(RowType::Course, 1), Sold(Salad), Sold(Entrecote)});
    // The rows lie inside the record itself, so these references stay good through the orders
    // below.
    TrackRow &course = bill.Row[0], &steak = bill.Row[2];
    // The Salad isn't on hold and goes out under the heading of its course even though the course
    // row is.
    course.OnHold = steak.OnHold = 1;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    course.OnHold = steak.OnHold = 0;
    course.Amount = CourseFired;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    const std::string first = "------------- Level Course 1 -------------\n";
    // Release and call share one sheet. It names the Entrecote, which is new, and leaves out the
    // Salad from the first sheet.
    EXPECT_EQ(Ordered(KitchenPort), Sheets({first + " 1 x Niçoise salad\n", first + " 1 x Entrecôte, fries\n"}));
}

TEST(KitchenOrders, ReprintsAndCancellationsHoldWhatTheKitchenHas) {
    const PaperShop shop;
    TrackRecord bill = PaperBill({Sold(Salad)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    const TrackRow more[] = {Sold(Tart)};
    InsertRows(bill, bill.RowCount, more);
    const TrackRecord before = bill;
    EXPECT_EQ(Order(bill, DocumentCode::CancelledOrder), PrintResult::Printed);
    // The Tart was added but not yet ordered, so the kitchen has nothing to cancel for it. The
    // reprint below does list it.
    EXPECT_EQ(Ordered(KitchenPort).back(), " 1 x Niçoise salad\n");
    EXPECT_EQ(Order(bill, DocumentCode::OrderReprint), PrintResult::Printed);
    EXPECT_EQ(Ordered(KitchenPort).back(), " 1 x Niçoise salad\n 1 x Lemon tart\n");
    // Neither document may mark rows: had the reprint set Sent on the Tart, the next order would
    // leave it out.
    EXPECT_EQ(memcmp(bill.Row, before.Row, sizeof bill.Row), 0);
}

TEST(KitchenOrders, EachSheetSaysWhatItIsForWhereEachCourseHasItsOwn) {
    PaperShop shop;
    shop.Put<TrackSetupRecord>(1, "Table", [](TrackSetupRecord& setup) { setup.KpCutOnLevel = 1; });
    TrackRecord bill = PaperBill({With(RowType::Course, 1), Sold(Salad), With(RowType::Course, 2), Sold(Entrecote)});
    // The first element is spelled out as a pair because the braces after it take their type from
    // it. The order comes first, since the cancellation needs rows that were sent.
    for (const auto& [code, mark] : {std::pair(DocumentCode::Order, "TRAINING"),
                                     {DocumentCode::CancelledOrder, "Canceled"},
                                     {DocumentCode::OrderReprint, "REPRINT"}}) {
        bill.Training = code == DocumentCode::Order;
        EXPECT_EQ(Order(bill, code), PrintResult::Printed);
        const Sheets sheets = PaperShop::Paper(KitchenPort).Sheets();
        // KpCutOnLevel gives each of the two courses a sheet, so the last two sheets are those of
        // this print, and both must carry the mark.
        for (const std::string& sheet : {sheets.rbegin()[1], sheets.back()})
            EXPECT_NE(sheet.find(mark), sheet.npos) << sheet;
    }
}

// A printer hears of what it has, and once, though another one is out of paper.
TEST(KitchenOrders, EachPrinterHearsOnceThatItsDishesAreCancelled) {
    PaperShop shop;
    shop.Put<PluRecord>(Water, "Mineral water 75 cl", [](PluRecord& item) { item.PrinterMask = 3; }); // both need it
    TrackRecord bill = PaperBill({Sold(Salad, 2)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // Two of the three Salads were in an earlier round, which leaves one to order. That one and
    // the Water for the kitchen are lost to the missing paper.
    bill.Row[0].RoundQuantity = 2;
    bill.Row[0].Quantity = 3;
    const TrackRow more[] = {Sold(Water)};
    InsertRows(bill, bill.RowCount, more);
    SetState(KitchenPort, "paper end");
    EXPECT_EQ(Order(bill), PrintResult::NotPrinted);
    EXPECT_EQ(Order(bill, DocumentCode::CancelledOrder), PrintResult::NotPrinted);
    // One sheet is the order and the other its cancellation. They look alike because Ordered
    // leaves out the heads, where the two differ.
    EXPECT_EQ(Ordered(BarPort), Sheets({" 1 x Mineral water 75 cl\n", " 1 x Mineral water 75 cl\n"}));
    SetState(KitchenPort, "ready");
    EXPECT_EQ(Order(bill, DocumentCode::CancelledOrder), PrintResult::Printed);
    // Two and not three, and no Water: the kitchen is told to drop just what it has had on paper.
    EXPECT_EQ(Ordered(KitchenPort).back(), " 2 x Niçoise salad\n");
}

TEST(KitchenOrders, FoldedLinesCountForAllTheirRows) {
    const PaperShop shop;
    TrackRecord bill = PaperBill({Sold(Espresso), Sold(Salad), Sold(Espresso)});
    // The split makes an Image in which equal rows are joined. Printing marks the Image, and
    // Finish carries the marks over to the rows of the bill.
    KitchenSplit folded(bill, {});
    EXPECT_EQ(Order(folded.Image), PrintResult::Printed);
    folded.Finish();
    EXPECT_EQ(Ordered(BarPort), Sheets({" 2 x Espresso\n"}));
    EXPECT_TRUE(bill.Row[0].Sent && bill.Row[1].Sent && bill.Row[2].Sent);
    // Bits 1 and 2: both printers have had something of this bill.
    EXPECT_EQ(bill.PrintedMask, 3u);

    bill.Row[1].RoundQuantity = 1;
    bill.Row[1].Quantity = 3; // two more salads
    // Each try starts from a new split of the bill. Finish after the failed one must not count the
    // two Salads as sent, or the second try would have nothing to print.
    for (const char* state : {"paper end", "ready"}) {
        SetState(KitchenPort, state);
        KitchenSplit more(bill, {});
        Order(more.Image);
        more.Finish();
    }
    EXPECT_EQ(Ordered(KitchenPort).back(), " 2 x Niçoise salad\n");

    TrackRow menu = Sold(Entrecote, 60); // a wedding's, keyed in two goes
    menu.Type = RowType::Menu;
    TrackRecord party = PaperBill({menu, menu});
    KitchenSplit joined(party, {});
    Order(joined.Image);
    // 60 + 60 on one line. Numbers are set right in two columns, so a third digit takes the place
    // of the leading blank.
    EXPECT_EQ(Ordered(KitchenPort).back(), "120 x Entrecôte, fries\n");
}

// Two cooks need each salad; the second one's printer has no paper for the first salad.
TEST(KitchenOrders, AFoldedLineHidesNoDishFromACookWhoHasOnlySomeOfIt) {
    PaperShop shop;
    shop.Put<PluRecord>(Salad, "Salad", [](PluRecord& item) { item.PrinterMask = 3; });
    TrackRecord bill = PaperBill({Sold(Salad)});
    for (const char* state : {"paper end", "ready"}) {
        SetState(BarPort, state);
        KitchenSplit order(bill, {});
        Order(order.Image);
        order.Finish();
        const TrackRow more[] = {Sold(Salad)};
        // The second Salad is added once, after the first try. By then the kitchen has the first
        // Salad and the bar has none.
        if (bill.RowCount == 1) InsertRows(bill, 1, more);
    }
    EXPECT_EQ(Ordered(KitchenPort), Sheets(2, " 1 x Salad\n"));
    // The bar needs both Salads and the kitchen just the new one, so the two rows can't be joined
    // into " 2 x": their printers differ in what is still open.
    EXPECT_EQ(Ordered(BarPort), Sheets({" 1 x Salad\n 1 x Salad\n"}));
}

// One printer fails: the other one is not told again, and nothing is forgotten in the next round.
TEST(KitchenOrders, WhatIsTakenBackIsToldOnce) {
    PaperShop shop;
    shop.Put<PluRecord>(Water, "Mineral water 75 cl", [](PluRecord& item) { item.PrinterMask = 3; }); // both need it
    TrackRecord bill = PaperBill({Sold(Salad)});
    // Marked as sent by hand, so that plain orders of this bill find nothing new and what was
    // taken back stands alone.
    bill.Row[0].Sent = 1;
    // Writes the events of one round as the bill keeps them: a round mark, then one event for each
    // item, with a quantity of 2.
    const auto takeBack = [&](std::initializer_list<uint16_t> items) {
        bill.Ordered = 1;
        bill.Events[bill.EventCount++].IsRound = 1;
        for (const uint16_t item : items) {
            OrderEvent& event = bill.Events[bill.EventCount++];
            event.Type = static_cast<uint32_t>(RowType::Item);
            event.Item = item;
            event.Quantity = 2;
        }
    };
    takeBack({Tart, Espresso, Water});
    SetState(BarPort, "paper end");
    EXPECT_EQ(Order(bill, DocumentCode::TakenBack), PrintResult::NotPrinted);
    // One printer has missed the news, so the flag stays until a later try reaches it.
    EXPECT_EQ(bill.Ordered, 1);
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_EQ(bill.PrintFailMask, 2u) << "an order without news for the bar doesn't make up for it";
    SetState(BarPort, "ready");
    takeBack({Salad});
    // The bar now gets what it missed in the first round, and the kitchen just the Salad of the
    // second.
    EXPECT_EQ(Order(bill, DocumentCode::TakenBack), PrintResult::Printed);
    EXPECT_EQ(bill.Ordered, 0);
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_EQ(bill.PrintFailMask, 0u);
    EXPECT_EQ(Ordered(KitchenPort), Sheets({"-2 x Lemon tart\n-2 x Mineral water 75 cl\n", "-2 x Niçoise salad\n"}));
    EXPECT_EQ(Ordered(BarPort), Sheets({"-2 x Espresso\n-2 x Mineral water 75 cl\n"}));
    // The text for the screen or log is independent of the printers: both rounds follow each other
    // under one heading, with each item once, though the Water went to two printers.
    EXPECT_EQ(TakenBack_Text(bill), "Void/refund\r\n-2 x Lemon tart\r\n-2 x Espresso\r\n-2 x Mineral water 75 cl\r\n"
                                    "-2 x Niçoise salad\r\n");
}

TEST(KitchenOrders, WhoMakesADishHearsOfItThoughItWasMovedToAnotherPrinter) {
    PaperShop shop;
    TrackRecord bill = PaperBill({Sold(Espresso), With(RowType::Course, 1), Sold(Salad), Sold(Tart)});
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // Both dishes now belong to the bar, but the kitchen has them on paper. The records also get
    // new names, which the later sheets show.
    shop.Put<PluRecord>(Salad, "Salad", [](PluRecord& item) { item.PrinterMask = 2; });
    shop.Put<PluRecord>(Tart, "Tart", [](PluRecord& item) { item.PrinterMask = 2; });
    bill.Row[1].Amount = CourseFired;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_EQ(Ordered(KitchenPort).size(), 2u) << "its course is called";

    // One was ordered and none is left. Registering the round turns this difference into an event,
    // which the TakenBack document prints as -1.
    bill.Row[2].RoundQuantity = 1;
    bill.Row[2].Quantity = 0;
    EXPECT_EQ(Track_RegisterOrderRound(bill, bill.RowCount, false), RoundResult::Registered);
    EXPECT_EQ(Order(bill, DocumentCode::TakenBack), PrintResult::Printed);
    EXPECT_EQ(Ordered(KitchenPort).back(), "-1 x Salad\n");
    EXPECT_EQ(Order(bill, DocumentCode::CancelledOrder), PrintResult::Printed);
    EXPECT_NE(Ordered(KitchenPort).back().find(" 1 x Tart\n"), std::string::npos);
}

TEST(KitchenOrders, WhoMakesADishHearsOfItThoughItsGuestsWentToATableOfAnotherKitchen) {
    PaperShop shop;
    for (const uint16_t dish : {Salad, Tart})
        shop.Put<PluRecord>(dish, "Dish", [](PluRecord& item) { item.PrinterMask = 3; });
    for (const uint16_t n : {1, 2}) {
        CPrinterCursor printer;
        ASSERT_TRUE(printer.Read(n));
        // Printer 1 serves tables 1 to 20 and printer 2 tables 21 to 40. The bill starts at table
        // 5, in the kitchen's range, and moves to 25, in the bar's.
        printer.Record.RangeMin[0] = n * 20 - 19;
        printer.Record.RangeMax[0] = n * 20;
        ASSERT_TRUE(printer.Write());
    }
    TrackRecord bill = PaperBill({With(RowType::Course, 1), Sold(Salad), Sold(Tart)});
    bill.Number = 5;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_TRUE(Ordered(KitchenPort).size() == 1 && Ordered(BarPort).empty());
    bill.Number = 25;
    const auto takeBack = [](TrackRecord& from, bool isNotedByClient) {
        from.Row[1].RoundQuantity = 1;
        from.Row[1].Quantity = 0;
        EXPECT_EQ(Track_RegisterOrderRound(from, from.RowCount, false), RoundResult::Registered);
        if (isNotedByClient) from.Events[0].HasMoved = 0; // it has no kitchen printers
        EXPECT_EQ(Order(from, DocumentCode::TakenBack), PrintResult::Printed);
        EXPECT_EQ(Ordered(KitchenPort).back(), "-1 x Dish\n");
    };
    // A copy, because takeBack sets the Salad to zero and the same step is repeated on the bill
    // itself further down.
    TrackRecord atClient = bill;
    takeBack(atClient, true);
    bill.Row[0].Amount = CourseFired;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    // The order, the taking back on the copy and this call.
    EXPECT_EQ(Ordered(KitchenPort).size(), 3u) << "its course is called";
    takeBack(bill, false);
    EXPECT_EQ(Order(bill, DocumentCode::CancelledOrder), PrintResult::Printed);
    EXPECT_NE(Ordered(KitchenPort).back().find(" 1 x Dish\n"), std::string::npos);

    shop.Put<TrackSetupRecord>(2, "Parcel", [](TrackSetupRecord& kind) { kind.DisabledPrinters = 3; });
    // Kinds count from 0 and setups from 1, so kind 1 uses the "Parcel" setup, in which both
    // printers are disabled.
    bill.Kind = 1;
    const TrackRow more[] = {Sold(Tart, 2)}; // that nobody makes there
    InsertRows(bill, bill.RowCount, more);
    EXPECT_EQ(Order(bill, DocumentCode::CancelledOrder), PrintResult::Printed);
    EXPECT_EQ(Ordered(KitchenPort).size(), 6u);
    // The dish follows the line of the course heading directly and ends the sheet: the Tart that
    // was made is there, the two new ones and the Salad taken back are not.
    EXPECT_TRUE(Ordered(KitchenPort).back().ends_with("-\n 1 x Dish\n"));
}

TEST(KitchenOrders, APrinterThatBreaksKeepsNobodyWaitingOnceItsDishesHaveMoved) {
    PaperShop shop;
    TrackRecord bill = PaperBill({With(RowType::Course, 1), Sold(Salad, 2), With(RowType::Course, 2), Sold(Tart)});
    bill.Row[2].Course = bill.Row[3].Course = 2;
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    SetState(KitchenPort, "off-line");
    for (const uint16_t dish : {Salad, Tart})
        shop.Put<PluRecord>(dish, "Dish", [](PluRecord& item) { item.PrinterMask = 2; });
    bill.Row[0].Amount = CourseFired;
    // The kitchen can't be told, but the dishes now belong to the bar, which can. The call counts
    // as sent and nothing stays due.
    EXPECT_EQ(Order(bill), PrintResult::Printed);
    EXPECT_EQ(bill.CoursesSent, 1);
    EXPECT_FALSE(bill.OrderDue);
    bill.Row[1].RoundQuantity = 2;
    bill.Row[1].Quantity = 1;
    EXPECT_EQ(Track_RegisterOrderRound(bill, bill.RowCount, false), RoundResult::Registered);
    EXPECT_EQ(Order(bill, DocumentCode::TakenBack), PrintResult::Printed);
    // The call and the Salad taken back; the bar had no sheet before the move.
    EXPECT_EQ(Ordered(BarPort).size(), 2u);
    EXPECT_EQ(bill.PrintFailMask, 0u);
    EXPECT_EQ(Order(bill, DocumentCode::CancelledOrder), PrintResult::Printed);
}

// Six waiters send orders and receipts at the same time: every sheet is whole, and each waiter's come in their order.
TEST(KitchenOrders, ManyWaitersAtOnce) {
    const PaperShop shop;
    constexpr int waiters = 6, rounds = 10;
    std::vector<std::thread> threads;
    for (int waiter = 1; waiter <= waiters; waiter++) {
        // The waiter's number is captured by value, since the loop changes it while threads are
        // running.
        threads.emplace_back([waiter] {
            for (int round = 1; round <= rounds; round++) {
                // The quantity is the number of the round, and the table below is the number of
                // the waiter, so each sheet tells who sent it and when.
                TrackRecord bill = PaperBill({Sold(Espresso, round), Sold(Salad, round)});
                bill.Number = static_cast<uint16_t>(waiter);
                EXPECT_EQ(Order(bill), PrintResult::Printed);
                EXPECT_EQ(Order(bill, DocumentCode{1}), PrintResult::Printed);
            }
        });
    }
    // The papers may be read once all threads have ended, as they write to the same files.
    for (std::thread& thread : threads) thread.join();
    for (const int port : {KitchenPort, BarPort, ReceiptPort}) {
        int last[waiters + 1] = {};
        const auto sheets = PaperShop::Paper(port).Sheets();
        // Each round gives each of the three printers one sheet: 6 * 10 = 60.
        EXPECT_EQ(sheets.size(), size_t{waiters * rounds});
        for (const std::string& sheet : sheets) {
            const size_t table = sheet.find(port == ReceiptPort ? "Table " : "Table #");
            // Skips the text before the number, 6 characters on a receipt and 7 on an order.
            const int waiter = std::atoi(sheet.c_str() + table + (port == ReceiptPort ? 6 : 7));
            const size_t row = sheet.find(port == KitchenPort ? " x Niçoise" : " x Espresso");
            // Ends the test on a bad number before it is used as an index into last.
            ASSERT_TRUE(waiter >= 1 && waiter <= waiters && row != std::string::npos) << sheet;
            // The quantity takes the two columns before " x ", so 10 is read as well as " 1". Each
            // waiter's count must go up by one from sheet to sheet, which shows lost, doubled or
            // swapped sheets.
            EXPECT_EQ(std::atoi(sheet.c_str() + row - 2), ++last[waiter]) << sheet;
            // A second table on the same sheet would mean that two bills ran into each other.
            EXPECT_EQ(sheet.find("Table", table + 1), std::string::npos) << sheet;
        }
    }
}

} // namespace
