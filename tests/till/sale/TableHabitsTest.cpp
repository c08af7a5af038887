// What a shop has set up for its tables and its waiters.

#include "core/Colours.h"
#include "data/records/Cards.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/Screen.h"

#include "till/Serving.h"
#include "till/TableHand.h"

namespace {

// Copies a strip at the upper edge of the screen layer and reports whether at least one pixel has
// the palette colour of index 5. It looks at colour, not text, so anything else painted there in
// that colour would count as well. The capture runs inside Do, and the result comes back through
// the reference to has.
bool HasStrikingList(Till& till) {
    constexpr int striking = 5;
    bool has = false;
    till.Do([&] {
        const auto name = App.SaveArea(ClassCApp::ScreenLayer, {520, 0, 612, 24});
        has = std::ranges::count(name->Pixels(), Color_FromIndex(striking)) > 0;
    });
    return has;
}

// Overwrites time range record 1 with a single active slot, so that the tests give the same result
// whenever they run. Callers run it through till.Do before anything is sold.
void SellByList2() { // at all hours
    CTimeRangeCursor hours;
    TimeSlot& always = hours.Record.Slots[0];
    // The list is counted from 0 here: 1 leads to Prices[1], which the screen calls Price List 2.
    always.On = always.OtherPriceList = 1;
    // 0x7F sets seven bits, one for each weekday, and 2359 is the last minute of the day written
    // as hours and minutes. The start stays as the cursor initialised it.
    always.Weekdays = 0x7F, always.End = 2359;
    EXPECT_TRUE(hours.Write(1));
}

TEST(TableHabits, TheUpperEdgeNamesThePriceListOfTheHourAgainWhenOneIsSent) {
    TillFolder().Run([](Till& till) {
        till.Do(SellByList2);
        Serving waiter(till);
        waiter.OpenTable("5");
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Done);
        // The list must be named although no key chose it. As it is the regular one for this hour,
        // it must not appear in the striking colour.
        EXPECT_TRUE(till.Shows("Price List 2"));
        EXPECT_FALSE(HasStrikingList(till)) << "nobody has to think of changing it back";
    });
}

TEST(TableHabits, WhoComesBackToHisSaleGoesOnAtThePricesOfTheHour) {
    constexpr int32_t happyHour = 300;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SellByList2();
            CPluCursor cappuccino;
            CMenuCursor lunch;
            EXPECT_TRUE(cappuccino.Read(105) && lunch.Read(1));
            cappuccino.Record.Prices[1] = happyHour;
            // The menu names list 1 explicitly, counted from 1 here, and the list of the hour
            // still has to win over it.
            lunch.Record.PriceList = 1;
            EXPECT_TRUE(cappuccino.Write() && lunch.Write());
        });
        Serving waiter(till);
        till.TouchText("Cappuccino");
        // The second code brings the first waiter back to the sale he left open, and the drink he
        // adds then must cost the same as the first.
        for (const char* code : {"2222", "1234"}) { // a colleague serves somebody meanwhile
            waiter.Type(code);
            waiter.Post(Command::Operator);
        }
        till.TouchText("Cappuccino");
        // Two at 300 make 600. Had the second fallen back to the usual 420, the total would be
        // 720.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * happyHour);
    });
}

TEST(TableHabits, AMemberPaysHisOwnPricesAtAnyHourAndTheNextGuestThoseOfTheHour) {
    // Three different prices, so that a total tells which list each item was sold from.
    constexpr int32_t usual = 420, ofHour = 380, ofMember = 300;
    TillFolder().Run([=](Till& till) {
        till.Do([=] {
            SellByList2();
            ChangeRecord<CPluCursor>(105, [=](auto& item) { item.Prices[1] = ofHour, item.Prices[2] = ofMember; });
        });
        Serving waiter(till);
        for (const char* table : {"", "5"}) {
            if (*table) waiter.OpenTable(table);
            // The key counts lists from 1, so 3 sells from Prices[2]: two items at 300 make 600.
            waiter.Post(Command::PriceList, 3);
            for (int i = 0; i < 2; i++) waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, 2 * ofMember);
            // Going back to list 1 while the hour's slot is active means the hour's list, not
            // Prices[0]. The third item adds 380 to make 980, and the two already sold keep their
            // 300.
            waiter.Post(Command::PriceList, 1); // his friend is none
            waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, 2 * ofMember + ofHour);
            till.TouchKey(Command::Document, Serving::Receipt);
            // The receipt has ended the bill, so the total starts again and holds this one item at
            // 380.
            waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, ofHour);
            waiter.Post(Command::PriceList, 3);
            till.TouchKey(Command::Document, Serving::Receipt);
            // Even if the waiter resets the list by hand after the member's receipt, the next
            // guest gets 380 and not the usual 420.
            waiter.Post(Command::PriceList, 1); // as one does at other hours
            waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, ofHour);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        waiter.Post(Command::PriceList, 3);
        waiter.Post(Command::Item, 105);
        till.TouchKey(Command::Document, Serving::Receipt);
        // An untouched record replaces the slot written by SellByList2. The next item must then
        // cost 420, which shows that neither the member's 300 nor the hour's 380 lingers.
        till.Do([] { EXPECT_TRUE(CTimeRangeCursor().Write(1)); }); // the hour is over
        waiter.Post(Command::Item, 105);
        EXPECT_EQ(waiter.Bill().RunningTotal, usual);
    });
}

TEST(TableHabits, KeysTellThePricesOfAnotherListAtOnce) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // The checks below look for prices on the screen, so showing them is switched on
            // before any key is drawn.
            SetupEdit()->ShowPluPrice = 1;
            CPluCursor beer;
            EXPECT_TRUE(beer.Read(301));
            beer.Record.Prices[1] = 490;
            EXPECT_TRUE(beer.Write());
        });
        Serving waiter(till);
        till.TouchText("Beers");
        EXPECT_TRUE(till.Shows("3,80"));
        EXPECT_FALSE(HasStrikingList(till));
        waiter.Post(Command::PriceList, 2);
        // Prices are stored in hundredths, so 490 appears as 4,90. The keys already on the screen
        // must change without being opened again.
        EXPECT_TRUE(till.Shows("4,90"));
        EXPECT_TRUE(HasStrikingList(till)) << "the next guest would pay these, too";
        till.Do([] {
            CMenuCursor dinner;
            EXPECT_TRUE(dinner.Read(1));
            dinner.Record.PriceList = 2;
            EXPECT_TRUE(dinner.Write());
        });
        // Menu 1 now has list 2 as its own, so the same list that was striking a moment ago
        // becomes the regular one and loses the colour.
        waiter.Post(Command::MenuSet, 1);
        EXPECT_FALSE(HasStrikingList(till)) << "they are those of the evening";
    });
}

TEST(TableHabits, ANewTableBeginsWithItsMacro) {
    // These are static so that the lambdas can use them without a capture, even where EXPECT_EQ
    // binds one by reference.
    static constexpr uint16_t welcome = 9, cheeseBoard = 1001;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            MacroRecord macro{};
            macro.SlotCount = 1;
            macro.Steps[0].Code = Command::Item;
            macro.Steps[0].Argument = cheeseBoard;
            macro.Steps[0].HasArgument = 1;
            CTrackSetupCursor tables;
            // The record is read before it is changed, so that writing it back alters just the
            // start macro.
            tables.Read(1);
            tables.Record.StartMacro = welcome;
            EXPECT_TRUE(Table_Write(welcome, macro) && tables.Write());
        });
        Serving waiter(till);
        // The first visit creates the table, the second finds it stored. One row both times shows
        // that the macro runs for a new table and not at each opening.
        for (int visit = 0; visit < 2; ++visit) {
            waiter.OpenTable("5");
            // ASSERT leaves the lambda when the row is missing, before Row[0] is looked at.
            ASSERT_EQ(waiter.Bill().RowCount, 1);
            EXPECT_EQ(+waiter.Bill().Row[0].Item, cheeseBoard);
            till.TouchKey(Command::Done);
        }
        till.TouchText("Cappuccino"); // who has had a drink at the bar
        // The drink and the macro's item make two rows on table 6. Moving on to table 7 takes both
        // along, and the count must stay at two.
        for (const uint32_t table : {6, 7}) {
            Table_Touch(till, table);
            till.Answer(true);
            // An empty job makes the test wait for the till's turn before the bill is read.
            till.Do([] {});
            EXPECT_EQ(waiter.Bill().RowCount, 2) << "table " << table;
        }
    });
}

TEST(TableHabits, ATeamsCardNamesItsHolderOnTheTableThatItOpens) {
    static constexpr uint16_t toTable6 = 9, withDiscount = 12;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            MacroRecord macro{};
            macro.SlotCount = 1;
            macro.Steps[0] = {Command::Track, 6, 1};
            CCardCursor card;
            card.Record.Type = CardType::Function;
            // A card of this type carries the number of a macro, here the one whose single step
            // opens table 6.
            card.Record.Function = toTable6;
            card.Record.Holder = withDiscount;
            Stringx("88880001").CopyTo(card.Record.Code, '\0');
            EXPECT_TRUE(Table_Write(toTable6, macro) && card.Write(50));
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        till.TouchText("Cappuccino");
        // Refusing comes first, because accepting moves the sale. After a refusal table 5 keeps
        // its 420 and has no customer; after acceptance table 6 has the holder, whose 5 % takes 21
        // off and leaves 399.
        for (const bool goesThere : {false, true}) {
            till.Type("$88880001\r");
            till.Answer(goesThere); // with what is in hand
            EXPECT_EQ(waiter.Bill().Number, goesThere ? 6 : 5);
            EXPECT_EQ(waiter.Bill().Customer, goesThere ? withDiscount : 0);
            EXPECT_EQ(waiter.Bill().RunningTotal, goesThere ? 399 : 420);
        }
    });
}

TEST(TableHabits, ACounterSaleThatSitsDownIsOpenFromThen) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        till.TouchText("Noisette");
        waiter.OpenTable("5");
        till.Answer(true);
        till.TouchKey(Command::Done);
        // Opening the table again reads back what Done has stored, so the date checked below is
        // the one kept with the table.
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().RunningTotal, 210);
        EXPECT_NE(+waiter.Bill().OpenDate, 0);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().RowCount, 0);
    });
}

TEST(TableHabits, TheSubtotalOfOneBillDoesNotHinderThatOfTheNext) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        // A counter sale with its own subtotal comes in between, so whatever the till remembers of
        // that subtotal must not carry over to table 5.
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Subtotal);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.OpenTable("5");
        till.TouchKey(Command::Subtotal);
        waiter.Function("10", Command::PercentDiscount);
        // 210 and 420 make 630, and 10 % of that is 63. Taken off the last line alone it would be
        // 42.
        EXPECT_EQ(waiter.Bill().RunningTotal, 630 - 63); // off the whole bill, not the last line
    });
}

TEST(TableHabits, WhoWantsOneMoreAfterTheSubtotalHasSentNothingYet) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Post(Command::Subtotal);
        // No number was typed, so the key is refused with a message, and the table must be neither
        // stored nor left.
        waiter.PressTwice(Command::Quantity);
        EXPECT_EQ(waiter.Bill().Number, 5) << "it is still in hand";
        EXPECT_TRUE(till.Shows("WRONG"));
    });
}

TEST(TableHabits, OneThatHasLostItsOnlyDishIsLeftWithoutAQuestionThoughItsCourseStands) {
    // The dish is removed once before it was ever sent and once after the table was stored and
    // opened again.
    for (const bool isSent : {false, true}) {
        TillFolder().Run([=](Till& till) {
            till.Do([] {
                SetupEdit settings;
                settings->PresetLevelCourse = settings->AutoLevelCourse = 1;
            });
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Starters", "Terrine");
            if (isSent) till.TouchKey(Command::Done), waiter.OpenTable("5");
            waiter.TouchLine(1);
            till.TouchKey(Command::Clear);
            waiter.OpenTable("6");
            // No answer is given here, so a question on leaving table 5 would keep table 6 from
            // opening. The texts on the screen are printed to show what stood in the way.
            EXPECT_EQ(waiter.Bill().Number, 6) << testing::PrintToString(till.Texts());
            EXPECT_FALSE(Table_Stored(till, 5)) << "its guests owe nothing";
        });
    }
}

TEST(TableHabits, WhatIsChangedOnceACourseWasCalledIsSentSo) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.TouchLine(0);
        waiter.Post(Command::CourseLevel);
        waiter.TouchLine(1);
        waiter.Type("3");
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Done);
        // The total is read from the stored table and not from the bill in hand, so it proves that
        // the change was sent: 3 x 420 = 1260.
        EXPECT_EQ(Table_Total(till, 5), 3 * 420);
    });
}

TEST(TableHabits, OfSeveralCoverChargesTheWaiterOrTheKeyChooses) {
    static constexpr uint16_t terrace = 21;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            Serving::ProgramCoverCharge(terrace - 1, "Salle", 150);
            Serving::ProgramCoverCharge(terrace, "Terrasse avec vue", 250);
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        const int32_t coffee = waiter.Bill().RunningTotal;
        waiter.Type("120"); // at a wedding
        till.TouchKey(Command::Covers);
        EXPECT_TRUE(till.Shows("99 covers at most"));
        till.Answer(true);
        waiter.Type("3");
        till.TouchKey(Command::Covers);
        // Touching beside the choices dismisses the question, and the 3 typed before must be
        // dropped with it. Otherwise it would multiply the next item sold.
        till.TouchAt({1000, 740}); // neither
        EXPECT_EQ(till.Records().Entry.Number, 0u) << "they are no pieces of the next item";
        till.TouchKey(Command::Covers);
        till.Type("3\r");
        waiter.Keep("covers-choice");
        till.TouchText("Terrasse");
        waiter.Keep("covers-chosen");
        // The charge goes in front of the coffee that was sold earlier.
        EXPECT_EQ(+waiter.Bill().Row[0].Item, terrace);
        EXPECT_EQ(+waiter.Bill().RunningTotal, coffee + 3 * 250);

        // A charge is on the bill now, so no choice is offered again. The 4 replaces the 3 instead
        // of adding to it: 4 x 250, not 7 x 250.
        till.TouchKey(Command::Covers);
        till.Type("4\r");
        EXPECT_EQ(+waiter.Bill().Covers, 4);
        EXPECT_EQ(+waiter.Bill().RunningTotal, coffee + 4 * 250);

        till.Do([&] { // a key that was made for the other charge
            // The event carries the number of the charge itself, so the till swaps the charge
            // along with the count: 2 x 150 takes the place of 4 x 250.
            Screen_Post(till.Records().Event, SameScreen, static_cast<uint8_t>(Command::Covers), 0, terrace - 1, 0);
        });
        till.Type("2\r");
        EXPECT_EQ(+waiter.Bill().Row[0].Item, terrace - 1);
        EXPECT_EQ(+waiter.Bill().RunningTotal, coffee + 2 * 150);

        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Function(Command::KitchenReprint, 1);
        // The copy is the second receipt in the books. If it was not printed, at() throws instead
        // of reading past the end.
        const std::string copy = Books_Of(till).Receipts.at(1);
        EXPECT_NE(copy.find("2 x Salle"), copy.npos) << copy;
    });
}

TEST(TableHabits, AWaiterWhoIsLockedOnTheBillCannotAddToWhatTheGuestHasSeen) {
    constexpr uint32_t preBill = 2;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, preBill);
        // The lock is set after the pre-bill was printed, so it is the next opening of the table
        // that must be refused.
        till.Do([] {
            CWaiterCursor camille;
            camille.Read(1);
            camille.Record.LockedOnBill = 1;
            EXPECT_TRUE(camille.Write());
        });
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        EXPECT_TRUE(till.Shows("Not After The Pre-bill")) << "more rights would not help him";
        till.Answer(true);
        waiter.Sell("Coffee", "Noisette"); // nor does he take what he has in hand there
        // With a sale in hand, opening the table would normally ask whether to join the two. Here
        // the sale must stay at the counter and the question must not even appear.
        waiter.OpenTable("5");
        EXPECT_TRUE(IsCounterSale(waiter.Bill()));
        EXPECT_FALSE(till.Shows("Join"));
    });
}

} // namespace
