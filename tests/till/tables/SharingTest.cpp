// Guests share a table, or tables share a bill.
#include "Eventually.h"
#include "FakeDevice.h"
#include "Files.h"
#include "bill/BillDesk.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "reports/Books.h"
#include "sale/order/CourseKey.h"
#include "till/Books.h"
#include "till/Days.h"
#include "till/SecondTap.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "zones/Screens.h"
#include "zones/SeatSplitZones.h"
#include "zones/SplitKeys.h"
#include "zones/SplitMenuZones.h"
#include "zones/TableLinksZones.h"

#include <fstream>

namespace {

// Three bottles at 34,00 are split in three, so each part owes 34,00. One part is paid alone, then
// a coffee is sold at the same table, and the two parts left are joined: 3400 + 210 + 6800 is the
// 10200 of the wine and the coffee.
TEST(Sharing, EqualPartsAreOpenedOneByOneOrJoinedAgain) {
    constexpr uint16_t confirm = 100;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Wines", "Chablis 75", "3");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("20");
        waiter.PressTwice(Command::Store);
        EXPECT_TRUE(till.Shows("Wrong value")) << "fourteen can share a bill";
        till.Answer(true);
        Open(till, Screens::SplitMenu, 3); // as the key does that is pressed twice
        till.TouchButton(1);
        waiter.Keep("split-menu");
        till.TouchButton(confirm);
        // A part is stored like a table of its own, with its number above the twelve bits of the
        // table: 2 << 12 | 5 is 8197. The buttons count from 0, so button 1 is part 2.
        EXPECT_EQ(waiter.Bill().Number, 2 << 12 | 5);
        till.TouchKey(Command::Document, Serving::Receipt);

        waiter.OpenTable("5");
        ASSERT_EQ(till.Screen(), Screens::SplitMenu);
        till.Touch(SplitMenuZones::Back);
        till.TouchText("Noisette"); // one, not five
        till.TouchKey(Command::Document, Serving::Receipt);

        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Track, 5);
        // Button 27 takes all the parts that are still open, here two of two.
        till.TouchButton(27);
        EXPECT_TRUE(till.Shows("2/2"));
        till.TouchButton(confirm);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({3400, 210, 6800});
        waiter.Function(Command::KitchenReprint, 1);
        const std::string copy = Books_Of(till).Receipts.back();
        EXPECT_NE(copy.find("68,00 (2)\n"), copy.npos) << copy;
    });
}

// The cappuccino is at the bar before the bill is split. What two of the three guests order later
// goes out from their joined part, so its line must still count as sent, though they hold shares
// of it and not the whole cup.
TEST(Sharing, WhatTheBarHasIsNotMadeAgainForTwoWhoPayTogether) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->OrderCopyPrinter = 1; }); // the kitchen's
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.TouchLine(0);
        till.TouchDigits("1"); // it is one already
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        Open(till, Screens::SplitMenu, 3);
        for (const uint16_t touched : {0, 1, 100}) till.TouchButton(touched);
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Done);
        EXPECT_EQ(Books_Of(till).Bar.back().find("Cappuccino"), std::string::npos) << Books_Of(till).Bar.back();
        // The kitchen's copy also lists what was ordered before, and as one whole cup, not as a
        // share.
        const std::string copy = Books_Of(till).Kitchen.back();
        EXPECT_NE(copy.find("1 x Cappuccino"), copy.npos) << copy;
    });
}

// Sends covers without any item and then asks to divide the bill by two. Whether the split menu
// opens depends on the price of a cover, so nothing is checked here and each caller tests the
// screen it expects.
void ShareCoversAlone(Till& till, Serving& waiter, const char* guests) { // by two
    waiter.OpenTable("5");
    waiter.Type(guests);
    till.TouchKey(Command::Covers);
    till.TouchKey(Command::Done);
    waiter.OpenTable("5");
    waiter.Type("2");
    waiter.PressTwice(Command::Store);
}

TEST(Sharing, CoversThatNobodyOwesAreErasedFromADividedTable) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        ShareCoversAlone(till, waiter, "3");
        EXPECT_EQ(till.Screen(), Screens::Sales) << "they have had nothing yet";
        if (till.HasBox()) till.Answer(true);
        Open(till, Screens::SplitMenu, 2);
        for (const uint16_t touched : {0, 100}) till.TouchButton(touched);
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        EXPECT_FALSE(till.HasBox());
        // 1 << 12 | 5 is the first part of table 5. Once its covers are erased nothing is left on
        // it, so its record may not remain either.
        till.Do([] { EXPECT_FALSE(Track_Exists(0, 1 << 12 | 5)); });
    });
}

// With a price on the cover the same steps do lead to the split menu. Two covers at 24,90 make
// 49,80, and each half is 24,90 again.
TEST(Sharing, GuestsOfABuffetNeedNoDrinkToShareTheirBill) {
    TillFolder().Run([](Till& till) {
        till.Do([] { Serving::ProgramCoverCharge(1, "Buffet", 2490); });
        Serving waiter(till);
        ShareCoversAlone(till, waiter, "2");
        EXPECT_EQ(till.Screen(), Screens::SplitMenu);
        Open(till, Screens::Sales);
        waiter.Type("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({2490, 2490});
    });
}

// Nothing is paid here: the split menu itself has to show the 10,00 of a share, before any guest's
// part is opened.
TEST(Sharing, WhoHasNotDrunkHisCardSeesWhatHisShareCosts) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OrderOnDrinkCard("5");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        Open(till, Screens::SplitMenu, 2);
        EXPECT_TRUE(till.Shows("10,00"));
    });
}

// Three dishes at 19,50 make 58,50, which four guests divide in three. Two parts are paid together
// with 39,00 and the last one with 19,50. The first bill carries all four covers, so counting them
// again with the second would give eight.
TEST(Sharing, GuestsAreCountedOnceHoweverTheyShareTheirBill) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Type("4");
        waiter.Post(Command::Covers);
        waiter.Sell("Mains", "Confit", "3");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        Open(till, Screens::SplitMenu, 3);
        for (const uint16_t touched : {0, 1, 100}) till.TouchButton(touched);
        EXPECT_EQ(waiter.Bill().Covers, 4) << "two who pay together";
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.OpenTable("5");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({3900, 1950});
        till.Do([] { EXPECT_EQ(Counted(StatOf(StatKind::Cover, 1)), "4 x 5850"); });
    });
}

// A tart on hold and a menu whose dessert is chosen later are both unfinished when the bill is
// split. The question for the dessert has to come once, whether the last two parts are paid one by
// one or together, and both desserts have to reach the kitchen once.
TEST(Sharing, WhatWaitsWhenGuestsShareABillIsMadeOnce) {
    constexpr uint16_t later = 1003, all = 27, confirm = 100;
    const auto count = [](const std::vector<std::string>& sheets, std::string_view text) {
        return std::ranges::count_if(sheets, [&](auto& sheet) { return sheet.find(text) != sheet.npos; });
    };
    for (const bool inTwoGoes : {false, true})
        TillFolder().Run([=](Till& till) {
            SCOPED_TRACE(inTwoGoes);
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Desserts", "Tarte citron");
            waiter.TouchLine(0);
            waiter.Post(Command::HoldAndFire);
            waiter.Sell("Menus", "du chef");
            for (const uint16_t item : {702, 804}) till.TouchKey(Command::Item, item);
            till.TouchKey(static_cast<Command>(EventCode::Button), later);
            till.TouchKey(Command::Done);
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            Open(till, Screens::SplitMenu, 3);
            int asked = 0;
            const auto pay = [&](uint16_t guest) {
                // Both touches hang on the if: when a single part is left, the table opens without
                // the menu and the guest's number is not used.
                if (till.Screen() == Screens::SplitMenu) till.TouchButton(guest), till.TouchButton(confirm);
                till.TouchKey(Command::Document, Serving::Receipt);
                if (till.Records().KeyPage.Kind == PageKind::Combo) {
                    asked++;
                    till.TouchText("Mousse");
                    till.TouchKey(Command::Done);
                }
                // Going back to the table puts the next part, or the menu of those left, on the
                // screen for the next call.
                till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
                till.TouchKey(Command::Track, 5);
            };
            pay(1);
            EXPECT_EQ(asked, 0) << "the first guest's part has it";
            pay(inTwoGoes ? all : 0);
            if (!inTwoGoes) pay(0);
            EXPECT_EQ(asked, 1);
            const Books books = Books_Of(till);
            EXPECT_EQ(books.Paid, 690 + 2700);
            EXPECT_EQ(count(books.Kitchen, "1 x Tarte citron") + count(books.Kitchen, "1 x Mousse"), 2);
            // The same count without the quantity. If it were higher, some sheet would name one of
            // the desserts in another way than as one whole piece.
            EXPECT_EQ(count(books.Kitchen, "Tarte citron") + count(books.Kitchen, "Mousse"), 2);
        });
}

// Four dishes are ordered as four courses before the bill is split, and the calls for the next
// course come from different parts. The courses are those of the whole table, so each dish has to
// reach the kitchen once, whoever calls it.
TEST(Sharing, EachGuestCanCallTheNextCourse) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoLevelCourse = 1;
            constexpr uint32_t bar = 2;
            CTrackSetupCursor room;
            ASSERT_TRUE(room.Read(1));
            room.Record.DisabledPrinters = bar;
            ASSERT_TRUE(room.Write());
        });
        Serving waiter(till);
        const auto open = [&](uint16_t guest) {
            Table_Touch(till, 5);
            if (till.Screen() == Screens::SplitMenu) till.TouchButton(guest), till.TouchButton(100);
        };
        waiter.OpenTable("5");
        for (const auto& [group, dish] :
             {std::pair("Starters", "Terrine"), {"Mains", "Poulet"}, {"Cheese", "Camembert"}, {"Desserts", "Tarte"}}) {
            waiter.Post(Command::CourseLevel);
            waiter.Sell(group, dish);
        }
        till.TouchKey(Command::Done);
        Table_Touch(till, 5);
        Open(till, Screens::SplitMenu, 3);
        till.Touch(SplitMenuZones::Back);
        // The printer's state is written before the table is opened, so it holds for the whole
        // call. At the third call the kitchen is out of paper; a box that follows is answered, and
        // the next call finds the printer ready again.
        for (const auto& [guest, paper] : {std::pair(1, "ready"), {2, "ready"}, {1, "paper end"}, {2, "ready"}}) {
            std::ofstream(Root_Folder() + "/host/devices/kitchen.prn.state") << paper;
            open(guest);
            waiter.Post(Command::CourseLevel, HoldAndFire);
            if (till.HasBox()) till.Answer(true);
        }
        // Button 0 serves twice, because after each receipt it stands for a part that is still
        // open; the last part needs no button.
        for (const uint16_t guest : {2, 0, 0}) {
            open(guest);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        // Notes a dish for each sheet that names it, in the order of the sheets. With four entries
        // no dish is on two sheets, and of the five sheets at least one names no dish.
        std::vector<std::string> cooked;
        for (const std::string& sheet : Books_Of(till).Kitchen)
            for (const char* dish : {"Terrine", "Poulet", "Camembert", "Tarte"})
                if (sheet.find(dish) != sheet.npos) cooked.push_back(dish);
        EXPECT_EQ(cooked, (std::vector<std::string>{"Terrine", "Poulet", "Tarte", "Camembert"}));
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 5u) << "the second call of the cheese tells nothing but that";
    });
}

// Table 5 is split before the day is closed and table 6 after it, both into halves of 4,20. The
// parts of the two tables have to be kept apart although they look the same in the books.
TEST(Sharing, WhoStaysOverNightIsNotTakenForTheNextDaysGuests) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        const auto divide = [&](const char* table) {
            waiter.OpenTable(table);
            waiter.Sell("Coffee", "Cappuccino", "2");
            till.TouchKey(Command::Done);
            waiter.OpenTable(table);
            Open(till, Screens::SplitMenu, 2);
            till.Touch(SplitMenuZones::Back);
        };
        divide("5");
        till.Do([] { CloseBooksOf(ReportPeriod::Day); });
        divide("6");
        for (const uint32_t table : {5, 5, 6, 6}) {
            Table_Touch(till, table);
            if (till.Screen() == Screens::SplitMenu) till.TouchButton(0), till.TouchButton(100);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        EXPECT_EQ(Books_Of(till).Paid, 4 * 420);
        // The amount fits all four receipts, so the sum tells how far the cancelling went: 1680
        // less both halves of one table is 840. One half alone would leave 1260, all four would
        // leave 0.
        waiter.Cancel("4,20"); // both parts of one table
        EXPECT_EQ(Books_Of(till).Paid, 2 * 420);
    });
}

// One bottle at 34,00 is shared by three, first as equal parts of the bill and then as portions of
// its line. Either way the thirds together have to take one of the 10 bottles from the stock and
// count as one sale.
TEST(Sharing, ABottleLeavesTheStockOnceHoweverItsGuestsPay) {
    constexpr uint16_t chablis = 507, clientGone = 2;
    const auto isCountedOnce = [] {
        EXPECT_EQ(Stock().GetLevel(chablis).Available, 9);
        EXPECT_EQ(Counted(StatOf(StatKind::Item, chablis)).substr(0, 3), "1 x");
    };
    for (const bool inPortions : {false, true})
        TillFolder().Run([&](Till& till) {
            till.Do([] {
                CPluCursor bottle;
                TableCursor<RefundReasonRecord> reason;
                EXPECT_TRUE(bottle.Read(chablis) && reason.Read(clientGone));
                bottle.Record.ShareOnBill = bottle.Record.Stock = reason.Record.UpdateStock = 1;
                EXPECT_TRUE(bottle.Write() && reason.Write(clientGone));
                Stock().PutEntry({chablis, 10, 0});
                // If the thirds were taken for bottles, the rule would find its two and change the
                // price, and the 3400 below would not be reached.
                CPromotionCursor twoBottles; // for 20.00 each, which these guests don't have
                twoBottles.Record = {"Two", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
                const auto rule = PromotionRule_Parse("1;X;P507Q=2;Z*2000;");
                EXPECT_TRUE(twoBottles.Write(1) && PromotionRules_Save({rule.value()}));
            });
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Wines", "Chablis 75");
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            if (inPortions) {
                till.TouchKey(Command::Store);
                waiter.TouchLine(0);
                till.TouchDigits("3");
                till.TouchButton(SplitKeys::Portions);
                for (int guest = 0; guest < 3; guest++) {
                    // The first portion is still selected from the step above; for the other
                    // guests the line has to be touched again.
                    if (guest) waiter.TouchLine(0);
                    till.TouchButton(SplitKeys::MoveToPart);
                    till.TouchText("Receipt");
                }
            } else {
                Open(till, Screens::SplitMenu, 3);
                for (const uint16_t touched : {0, 1, 100}) till.TouchButton(touched);
                waiter.TouchLine(0);
                till.TouchKey(Command::Clear); // the third guest would still pay his share of it
                EXPECT_TRUE(till.Shows("the bill is split"));
                till.Answer(true);
                till.TouchKey(Command::Document, Serving::Receipt);
                till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
                till.TouchKey(Command::Track, 5);
                till.TouchKey(Command::Document, Serving::Receipt);
            }
            EXPECT_EQ(Books_Of(till).Paid, 3400);
            till.Do(isCountedOnce);
            // This leaves the lambda of one round and not the loop: the round with equal parts
            // ends here, the one with portions goes on.
            if (!inPortions) return;
            // 3400 does not divide by three: two guests pay 11,33 and the last one 11,34, so the
            // amount finds his receipt alone. Two thirds are still sold, so the bottle must not
            // come back into the stock for the third that is cancelled.
            waiter.Cancel("11,34"); // the last guest was charged by mistake
            Books_Of(till);
            till.Do(isCountedOnce);
        });
}

// Each item starts with 10 in stock. One noisette comes from the first orders and two are added to
// the part, which leaves 7. The menu takes one duck, which leaves 9. The cappuccino is given back,
// so it stays at 10 and off the bill: 3 x 2,10 + 27,00 is 33,30.
TEST(Sharing, WhatAGuestOrdersWithHisPartOrGivesBackLeavesTheStockOnce) {
    constexpr uint16_t noisette = 103, cappuccino = 105, duck = 804;
    for (const bool pays : {false, true})
        TillFolder().Run([&](Till& till) {
            till.Do([] {
                for (const uint16_t item : {noisette, cappuccino, duck}) {
                    CPluCursor counted;
                    EXPECT_TRUE(counted.Read(item));
                    counted.Record.Stock = 1;
                    EXPECT_TRUE(counted.Write());
                    Stock().PutEntry({item, 10, 0});
                }
            });
            Serving waiter(till);
            for (const char* item : {"Cappuccino", "Noisette"}) {
                waiter.OpenTable("5");
                waiter.Sell("Coffee", item);
                till.TouchKey(Command::Done);
            }
            waiter.OpenTable("5");
            till.TouchKey(Command::Store);
            for (int line = 0; line < 2; line++) {
                waiter.TouchLine(0);
                till.TouchButton(SplitKeys::MoveToPart);
            }
            till.TouchKey(Command::LinkPage);
            waiter.TouchLine(0);
            till.TouchKey(Command::Clear);
            waiter.Sell("Coffee", "Noisette", "2");
            waiter.Sell("Menus", "du chef");
            for (const char* dish : {"Oeuf", "Confit", "Tarte citron"}) till.TouchText(dish);
            till.TouchKey(Command::Done);
            // Here the split is left before the receipt is made. Stock and amount must come out
            // the same as when the part is paid at once.
            if (!pays) {
                till.TouchKey(Command::Done);
                till.TouchButton(SplitKeys::Leave);
            }
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, 3 * 210 + 2700);
            till.Do([] {
                EXPECT_EQ(Stock().GetLevel(duck).Available, 9);
                EXPECT_EQ(Stock().GetLevel(noisette).Available, 7);
                EXPECT_EQ(Stock().GetLevel(cappuccino).Available, 10);
            });
        });
}

// The one noisette in stock is held by what stays on the table while the part with the cappuccino
// orders more. Storing the part must not free it, or its count would go from 0 back to 1. The
// check is repeated after each kind of menu, since each asks for its dishes in another way.
TEST(Sharing, AMenuThatAGuestOrdersWithHisPartLeavesHeldWhatTheOthersHave) {
    constexpr uint16_t noisette = 103, egg = 701, steak = 801;
    TillFolder().Run([](Till& till) {
        till.Do([] { CountStock(noisette, 1), CountStock(egg, 9); });
        const auto isHeldAfter = [&](const char* order) {
            till.Do([&] { EXPECT_EQ(Stock().GetLevel(noisette).Available, 0) << order; });
        };
        Serving waiter(till);
        Table_Order(till, 5, {"Cappuccino", "Noisette"});
        waiter.OpenTable("5");
        till.TouchKey(Command::Store);
        waiter.TouchLine(0);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        ASSERT_EQ(waiter.Bill().RunningTotal, 420);
        waiter.Sell("Menus", "Plateau");
        isHeldAfter("a set menu");
        waiter.Sell("Menus", "Duo");
        for (const char* dish : {"Faisselle", "Tarte citron"}) till.TouchText(dish);
        isHeldAfter("a pair");
        waiter.Sell("Menus", "du chef");
        // The steak brings up a question of its own, so the next check runs while the menu is
        // still unfinished.
        for (const uint16_t dish : {egg, steak}) till.TouchKey(Command::Item, dish);
        till.TouchText("Saignant");
        isHeldAfter("how a dish is cooked");
        till.TouchText("Tarte citron");
        till.TouchKey(Command::Done);
        isHeldAfter("a menu of chosen dishes");
        // One of nine eggs went with the last menu: what the part orders itself is still counted.
        till.Do([] { EXPECT_EQ(Stock().GetLevel(egg).Available, 8); });
    });
}

// Item 103, the noisette, becomes a game that is charged by the time it runs. Sharing is refused
// twice, first because it is running and then because its end has not been sent. It ran for less
// than a quarter of an hour and costs nothing, so the receipt has the cappuccino's 4,20 alone.
TEST(Sharing, AGameIsStoppedBeforeItsBillIsSharedOrPaidAndCostsNothingIfItWasShort) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor game;
            EXPECT_TRUE(game.Read(103));
            game.Record.TimerMode = 1; // whole quarters of an hour
            EXPECT_TRUE(game.Write());
        });
        Serving waiter(till);
        Table_Order(till, 5, {"Noisette", "Cappuccino"});
        Table_Touch(till, 5);
        waiter.Type("2");
        till.TouchKey(Command::Store);
        EXPECT_TRUE(till.Shows("still running"));
        till.Answer(true);
        // Touching its line and then Done stops the game. That changes the order, which has to be
        // sent before the bill can be divided.
        waiter.TouchLine(0);
        till.TouchKey(Command::Done);
        waiter.Type("2");
        waiter.PressTwice(Command::Store);
        EXPECT_TRUE(till.Shows("Send the order first")) << "each guest's bill would charge the whole game";
        till.Answer(true);
        waiter.TouchLine(0);
        waiter.Type("500");
        till.TouchKey(Command::Price);
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Not possible now")) << "it costs what its time does";
        till.Answer(true);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({420});
    });
}

// Seats 2 and 4 have a cappuccino each, 8,40 together. They are split from the table as one bill,
// which is then paid in halves of 4,20, and the table keeps its total less 840.
TEST(Sharing, TwoSeatsLeaveTheTableAndPayHalfEach) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const char* drink : {"Noisette", "Cappuccino", "Thé noir", "Cappuccino"}) {
            waiter.Function(Command::Seat);
            till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
            waiter.Sell("Coffee", drink);
        }
        const int32_t total = waiter.Bill().RunningTotal;
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        till.TouchKey(Command::Store);
        till.TouchButton(SplitKeys::Seat);
        // The finger taps a second time, as an impatient one does. That tap must not pick a seat
        // on the screen that has come up, or the 2/4 below would be another number.
        TapAgain(till);
        till.TouchButton(1);
        till.TouchButton(3);
        waiter.Keep("seat-split");
        EXPECT_TRUE(till.Shows("2/4"));
        till.TouchButton(200);
        TapAgain(till);
        EXPECT_EQ(till.Screen(), Screens::TableSplit) << "it hit the key that goes on with their order";
        till.TouchKey(Command::Store);
        ASSERT_EQ(till.Screen(), Screens::Payment);
        constexpr uint16_t moreParts = 218;
        till.TouchKey(Command::Track, moreParts);
        till.TouchText("Receipt");
        till.TouchText("Receipt");
        EXPECT_EQ(till.Screen(), Screens::TableSplit);
        EXPECT_EQ(Table_Total(till, 5), total - 840);
        Books_Of(till).ExpectTotals({420, 420});
    });
}

// Both seats were first paid with one receipt of 6,30. When it is reopened the lines must still
// know their seats, so that seat 2 can be moved to a part with its 4,20 while 2,10 stays on the
// table.
TEST(Sharing, GuestsWhoWouldRatherPayApartStillHaveTheirSeatsWhenTheirBillIsReopened) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const uint16_t seat : {1, 2}) {
            waiter.Post(Command::Seat, seat);
            waiter.Sell("Coffee", seat == 1 ? "Noisette" : "Cappuccino");
        }
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("Cappuccino", "5");
        till.TouchKey(Command::Store);
        // A number typed before the key names the seat, so none has to be picked on the screen.
        waiter.Type("2");
        till.TouchButton(SplitKeys::Seat);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        // 420 and not 1050: reopening has taken the 630 of the first receipt out of the sum.
        EXPECT_EQ(Books_Of(till).Paid, 420);
        EXPECT_EQ(Table_Total(till, 5), 210);
    });
}

// Six noisettes make 12,60, and a quarter of that is 3,15. Three quarters are paid together with
// 9,45, reopened on table 7 and divided in three, so in the end four receipts of 3,15 pay for the
// same six cups. Counted with each receipt they would be 24.
TEST(Sharing, SharesThatWerePaidTogetherCountOnceWhenTheirBillIsReopenedAndDividedAgain) {
    constexpr uint16_t noisette = 103, confirm = 100;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette", "6");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        Open(till, Screens::SplitMenu, 4);
        // The plus makes confirm an int like the other numbers, since a list in braces after the
        // colon needs elements of one type.
        for (const uint16_t touched : {0, 1, 2, +confirm}) till.TouchButton(touched);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("9,45", "7");
        // The line keeps its whole quantity, although this bill has three quarters of the price.
        EXPECT_EQ(waiter.Bill().Row[0].Quantity, 6);
        till.TouchKey(Command::Done);
        waiter.OpenTable("7");
        Open(till, Screens::SplitMenu, 3);
        till.Touch(SplitMenuZones::Back);
        for (const uint32_t table : {7, 7, 7, 5}) {
            Table_Touch(till, table);
            if (till.Screen() == Screens::SplitMenu) till.TouchButton(0), till.TouchButton(confirm);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        Books_Of(till);
        till.Do([] { EXPECT_EQ(Counted(StatOf(StatKind::Item, noisette)), "6 x 1260"); });
    });
}

// One noisette at 2,01 is split into halves of 1,00 and 1,01. Each half is paid, reopened on table
// 7 and paid again, yet the item must count as one with 201, not as two or with 402.
TEST(Sharing, SharesThatAreReopenedOneAfterTheOtherCountTheirItemsOnce) {
    constexpr uint16_t noisette = 103, confirm = 100;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        till.TouchText("Coffee");
        waiter.Type("201"); // the odd cent tells the halves apart
        till.TouchKey(Command::Price);
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        Open(till, Screens::SplitMenu, 2);
        for (const bool isFirst : {true, false}) {
            // In the first round the split menu is already open; in the second the table has to be
            // opened again.
            if (!isFirst) Table_Touch(till, 5);
            if (till.Screen() == Screens::SplitMenu) till.TouchButton(0), till.TouchButton(confirm);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        for (const char* half : {"1,00", "1,01"}) {
            waiter.Reopen(half, "7");
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        EXPECT_EQ(Books_Of(till).Paid, 201);
        till.Do([] { EXPECT_EQ(Counted(StatOf(StatKind::Item, noisette)), "1 x 201"); });
    });
}

// Seat 2 is named twice in between, yet the receipt of seat 1 has to reach 21,10: 1100 for the
// menu, 500 for the amount sold without an item, 210 for the noisette and 300 besides. A line that
// went to the wrong seat would change this sum.
TEST(Sharing, ASeatPaysForItsMenuAndForWhatIsAddedWhileAnotherOneOrders) {
    constexpr uint16_t largePortion = 7, coffee = 1;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::Seat, 1);
        waiter.Sell("Menus", "Plateau");
        till.TouchText("Glace"); // another guest eats it
        waiter.Post(Command::Seat, 2);
        waiter.Type("500");
        till.TouchKey(Command::Price);
        waiter.Post(Command::Department, coffee); // no item, like the menu of the day
        waiter.Sell("Coffee", "Noisette");
        waiter.Post(Command::Seat, 2);
        waiter.Post(Command::Modifier, largePortion);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        till.TouchKey(Command::Store);
        waiter.Type("1");
        till.TouchButton(SplitKeys::Seat);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        Books_Of(till).ExpectTotals({1100 + 500 + 210 + 300});
    });
}

// The menu costs 27,00 and the rib steak 6,00 on top, which makes 33,00 for seat 1. Giving the
// steak to seat 2 tells who eats it and must not move the 6,00: seat 2 pays 2,10 for its noisette
// and nothing else.
TEST(Sharing, WhatADishCostsBesideItsMenuIsPaidByTheGuestOfTheMenuWhoeverEatsIt) {
    constexpr uint16_t secondSeat = 1, confirm = 200;
    constexpr int ribSteak = 2;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CDocumentCursor note;
            ASSERT_TRUE(note.Read(Serving::PreBill));
            note.Record.BillPerGuest = 1;
            EXPECT_TRUE(note.Write());
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::Seat, 1);
        waiter.Sell("Menus", "du chef");
        for (const char* dish : {"Oeuf", "Entrec", "Tarte citron"}) till.TouchText(dish);
        till.TouchKey(Command::Done);
        waiter.TouchLine(ribSteak);
        waiter.Post(Command::Seat, 2);
        waiter.Post(Command::Seat, 2);
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, Serving::PreBill);
        const std::string note = Books_Of(till).Receipts.at(0);
        EXPECT_NE(note.find("Sub-Total                 33,00"), note.npos) << note;

        waiter.OpenTable("5");
        till.TouchKey(Command::Store);
        for (const int touched : {+SplitKeys::Seat, +secondSeat, +confirm})
            till.TouchButton(static_cast<uint16_t>(touched));
        till.TouchButton(SplitKeys::Document);
        Books_Of(till).ExpectTotals({210});
    });
}

// Both guests have the same: two cups at 4,20 and a menu at 27,00, which is 35,40 each. Equal
// lines may be joined within one guest but not across both, or 2 x Cappuccino would become 4 x.
TEST(Sharing, EachGuestReadsWhatHeHadThoughAnotherOneHadTheSame) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CDocumentCursor note; // which joins equal lines
            ASSERT_TRUE(note.Read(Serving::PreBill));
            note.Record.BillPerGuest = 1;
            EXPECT_TRUE(note.Write());
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const uint16_t seat : {1, 2}) {
            waiter.Post(Command::Seat, seat);
            for (int cup = 0; cup < 2; cup++) waiter.Sell("Coffee", "Cappuccino");
            waiter.Sell("Menus", "du chef");
            for (const char* dish : {"Oeuf", "Confit", "Tarte citron"}) till.TouchText(dish);
            till.TouchKey(Command::Done);
        }
        till.TouchKey(Command::Document, Serving::PreBill);
        const std::string paper = Books_Of(till).Receipts.at(0);
        // The paper is cut where the second guest begins, so that the lines of one guest can't
        // pass for those of the other.
        const size_t second = paper.find("Guest 2");
        ASSERT_NE(second, paper.npos) << paper;
        for (const std::string& part : {paper.substr(0, second), paper.substr(second)}) {
            EXPECT_NE(part.find("2 x Cappuccino"), part.npos) << paper;
            EXPECT_NE(part.find("Sub-Total                 35,40"), part.npos) << paper;
        }
    });
}

// The customer's display is a fake device that writes to a file. The noisette at 2,10 is paid with
// 5,00, so the last line has to be the change of 2,90 and not the 4,20 that is still open. Moving
// the next part then brings up its total.
TEST(Sharing, WhoHasPaidHisPartReadsHisChangeNotWhatTheOthersOwe) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            FakeDevice::Connect("COM6", "display.prn");
            SetupEdit settings;
            settings->CustomerDisplayPort = 6;
            settings->CustomerDisplayMode = DisplayedOn::LastLine;
        });
        // The wait comes before the comparison, so that a late line is in the file by then;
        // ends_with fails as soon as anything follows the expected text.
        const auto shows = [](const char* line) {
            Thread_Sleep(200); // what came behind it would stand there
            return Eventually([=] { return FileText("\\host\\devices\\display.prn").ends_with(line); });
        };
        Serving waiter(till);
        Table_Order(till, 5, {"Noisette", "Cappuccino"});
        Table_Touch(till, 5);
        till.TouchKey(Command::Store);
        const auto moves = [&] {
            waiter.TouchLine(0);
            till.TouchButton(SplitKeys::MoveToPart);
        };
        moves();
        waiter.Type("500");
        till.TouchText("Receipt");
        EXPECT_TRUE(shows("Change          2,90"));
        moves();
        EXPECT_TRUE(shows("Total EUR       4,20"));
    });
}

// The bar prints while the kitchen has no paper, so one order is sent by half. When the confit
// follows later it must go alone: the bar has a sheet for the first order and one for the five
// noisettes, and a third would have drinks made again. The kitchen gets its one sheet after the
// paper is back.
TEST(Sharing, WhatTheBarHasOfAPartIsNotMadeAgainOnceTheKitchenHasPaper) {
    TillFolder().Run([](Till& till) {
        const std::string kitchen = Root_Folder() + "/host/devices/kitchen.prn.state";
        Serving waiter(till);
        Table_Order(till, 5, {"Cappuccino", "Noisette"});
        Table_Touch(till, 5);
        till.TouchKey(Command::Store);
        till.TouchText("Cappuccino");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        std::ofstream(kitchen) << "paper end";
        waiter.Sell("Coffee", "Noisette", "5");
        waiter.Sell("Mains", "Confit");
        till.TouchKey(Command::Done);
        till.Answer(true);
        std::ofstream(kitchen) << "ready";
        till.TouchText("Confit");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        EXPECT_EQ(std::pair(books.Bar.size(), books.Kitchen.size()), std::pair(size_t{2}, size_t{1}));
    });
}

TEST(Sharing, FreeTablesJoinABusyOneAndLeaveItItsBill) {
    TillFolder().Run([](Till& till) {
        // Reads the head of each of the tables 1 to 4. 0 means none, and the head of a group gives
        // 0 for itself too.
        const auto owners = [&] {
            std::vector<int> heads;
            till.Do([&] {
                for (uint16_t table = 1; table <= 4; ++table) heads.push_back(Track_ReadOwner(0, table));
            });
            return heads;
        };
        Serving waiter(till);
        for (const char* table : {"2", "4"}) {
            waiter.OpenTable(table);
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Done);
        }
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::ViewTrack);
        for (const uint8_t zone : {0, 1, 2, 3}) till.Touch(zone);
        EXPECT_TRUE(till.Shows("only one may be occupied")) << "the second bill stays out of it";
        till.Answer(true);
        till.TouchButton(TableLinksZones::Link);
        // Table 2 becomes the head because it has the bill, though table 1 was touched first.
        // Table 4 was refused and stays out of the group.
        EXPECT_EQ(owners(), (std::vector{2, 0, 2, 0}));

        // Zone 2 is table 3, which is a member and not the head; releasing it still dissolves the
        // whole group.
        till.Touch(2);
        waiter.Keep("table-links");
        till.TouchButton(TableLinksZones::Release);
        EXPECT_EQ(owners(), (std::vector{0, 0, 0, 0}));
        till.Touch(TableLinksZones::Back);
        till.TouchKey(Command::Track, 2);
        EXPECT_EQ(waiter.Bill().RunningTotal, 210);
    });
}

// One waiter joins the tables, a second opens them without ordering and a third takes the order.
// Neither joining nor looking may claim the tables, so no box may stop the third waiter, and the
// bill has to carry his number.
TEST(Sharing, JoinedTablesAreServedByWhoeverTakesTheirFirstOrder) {
    TillFolder().Run([](Till& till) {
        Serving camille(till); // prepares the room
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::ViewTrack);
        for (const uint8_t table : {0, 1}) till.Touch(table);
        till.TouchButton(TableLinksZones::Link);
        till.Touch(TableLinksZones::Back);
        camille.Post(Command::Operator);
        for (const bool isOrdered : {false, true}) {
            Serving waiter(till, isOrdered ? "2222" : "3333");
            waiter.OpenTable("2");
            EXPECT_FALSE(till.HasBox());
            if (isOrdered) {
                waiter.Sell("Coffee", "Cappuccino"); // by mistake
                waiter.TouchLine(0);
                till.TouchKey(Command::Clear);
                waiter.Sell("Coffee", "Noisette");
            }
            till.TouchKey(Command::Done);
            waiter.Post(Command::Operator);
        }
        // The order was taken at table 2 but is looked for at table 1, the head, which keeps the
        // bill of both.
        EXPECT_EQ(Table_Stored(till, 1).value_or(TrackHeader{}).Waiter, 2);
    });
}

// Table 2 belongs to table 1, so a bill that is moved to table 2 has to arrive on table 1: 4,20
// there and 2,10 from table 6 make 6,30. The link lasts as long as the party and is gone once the
// bill is paid.
TEST(Sharing, GuestsWhoJoinAPartyAtJoinedTablesAreOnItsBill) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        const auto link = [&](const char* group) {
            till.TouchKey(Command::ViewTrack);
            // Each character is the number of a table and the zones count from 0, so '1' touches
            // zone 0. This works for tables of one digit.
            for (const char* zone = group; *zone; ++zone) till.Touch(static_cast<uint8_t>(*zone - '1'));
            till.TouchButton(TableLinksZones::Link);
            if (till.HasBox()) till.Answer(true);
            till.Touch(TableLinksZones::Back);
        };
        const auto headOf2 = [&] {
            int head = 0;
            till.Do([&] { head = Track_ReadOwner(0, 2); });
            return head;
        };
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Track, 1); // only looked at
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        link("12");
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        EXPECT_EQ(headOf2(), 1);
        Table_Order(till, 1, {"Cappuccino"});
        Table_Order(till, 6, {"Noisette"});
        Table_Touch(till, 6);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        // Table 6 is still open on the screen, so touching another table offers to move its bill
        // there.
        till.TouchKey(Command::Track, 2);
        till.Answer(true);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Table_Total(till, 1), 630);

        Table_Touch(till, 1);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_EQ(headOf2(), 0);
        Table_Touch(till, 1);
        till.TouchText("Noisette");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        link("12"); // not while its order is on the screen
        EXPECT_EQ(headOf2(), 0);
    });
}

} // namespace
