// Guests change their minds, and waiters press the wrong key: what was not meant costs nobody anything.

#include "FullDisk.h"
#include "MealVouchers.h"
#include "bill/Chronology.h"
#include "bill/EqualSplit.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "data/accounts/Accounts.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "fiscal/store/DocumentStore.h"
#include "history/Cancellation.h"
#include "journal/store/Maintenance.h"
#include "reports/closing/ZClosing.h"
#include "reports/sections/waiters/WaiterCounters.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "reports/stats/TrainingData.h"
#include "sale/table/SplitOff.h"
#include "zones/CardBalanceZones.h"
#include "zones/CustomerAccountZones.h"
#include "zones/ItemInformationZones.h"
#include "zones/MenuSelectionZones.h"
#include "zones/OfferedRowZones.h"
#include "zones/PromotionHintZones.h"
#include "zones/Screens.h"
#include "zones/SplitMenuZones.h"

#include "till/Books.h"
#include "till/ForeignMoney.h"
#include "till/Handheld.h"
#include "till/Serving.h"
#include "till/Technician.h"

namespace {

// Numbers for the document key; the receipt and the practice receipt have theirs in Serving.
constexpr uint32_t PreBill = 2, Invoice = 3, OnAccount = 12;
// In cents, like the other amounts here. Many expected totals are sums and multiples of this
// price, so a Noisette that cost something else in the test data would make them fail together.
constexpr int32_t Noisette = 210;
constexpr Point FirstChoice{575, 125}, SecondChoice{575, 275}; // of what the offer key asks
constexpr uint16_t CancelOffer = 214;

// The pre-bill stores the table with its 2,10 and 1,00 is then paid in cash. Voiding has to name
// that 1,00 so that it is handed back, and afterwards remove the stored table, so that opening 5
// again starts with no rows. No signed document may come of it.
TEST(SecondThoughts, ATableThatHadItsPreBillIsVoidedForGood) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, PreBill);
        waiter.OpenTable("5");
        ASSERT_EQ(waiter.Bill().RunningTotal, Noisette);
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.PressTwice(Command::Clear);
        EXPECT_TRUE(till.Shows("all (Paid 1,00) ?")) << "they get it back";
        till.Answer(true);
        till.Do([] { EXPECT_FALSE(Track_Exists(0, 5)); });
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        EXPECT_TRUE(Books_Of(till).Signed.empty());
    });
}

// The item is taken off before anything was sent. The bill keeps its number 5, so the waiter can
// go on at the same table, and only Done lets go of it without storing it. The 2,10 still goes
// into the waiter's count of quickly erased items.
TEST(SecondThoughts, WhoTakesOffTheFirstItemGoesOnAtTheSameTable) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(waiter.Bill().Number, 5);
        till.TouchKey(Command::Done); // they have left
        till.Do([] {
            EXPECT_FALSE(Track_Exists(0, 5));
            const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
            EXPECT_EQ(waiters.Row(1, 0).Sum(WaiterItem::QuickErased).Amount, Noisette) << "the owner hears of it";
        });
    });
}

// Two amounts are typed, and only the first may count. 1,00 is paid in cash, while the 5,00 in
// front of the invoice key has to vanish when the choice of a customer is left. The card then
// takes 2,10 - 1,00 = 1,10; with the 5,00 still waiting it would be charged that instead.
TEST(SecondThoughts, ADocumentThatIsNotIssuedPaysNothing) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.Function("500", Command::Document); // the invoice
        till.Answer(true);
        till.TouchAt({150, 730}); // no customer
        ASSERT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(+waiter.Bill().PaidTotal, 100);
        till.TouchKey(Command::Payment, Serving::Card); // for the rest, not the 5,00 that nobody sees any more
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({Noisette});
        EXPECT_NE(books.Receipts.at(0).find("Card      1,10"), std::string::npos) << books.Receipts[0];
    });
}

TEST(SecondThoughts, AnInvoiceThatIsLeftForAnAccountShowsThatOfWhoWasChosen) {
    constexpr uint16_t accountKey = 11;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Document, Invoice);
        till.Answer(true);
        till.TouchText("Atelier Moreau");
        // The account page is entered from the invoice's choice of customers, without a customer
        // having been taken for the bill. It has to show the one that was touched in the list.
        till.TouchButton(accountKey);
        EXPECT_EQ(till.Screen(), Screens::CustomerAccount);
        EXPECT_TRUE(till.Shows("Atelier Moreau")) << testing::PrintToString(till.Texts());
    });
}

TEST(SecondThoughts, WhoeverTakesWhatIsOfferedBesideHisCoffeePaysForThatLater) {
    constexpr int32_t cappuccino = 420;
    // One run stores the promotion and the next one sells, so the till starts up with the rule
    // already in its data.
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Do([] {
            CPromotionCursor promotion;
            promotion.Record = {"Third one free", 1, 1, 1, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            ASSERT_TRUE(promotion.Write(1) && PromotionRules_Save({PromotionRule_Parse("1;L;P105Q=3;Om1;").value()}));
        });
    });
    folder.Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        // Both keys would close the sale, and both first show the hint that one more piece is
        // free. Going back from it must drop the typed 10,00, or the next touch would sell a
        // thousand pieces. After two rounds there are three cappuccinos: 12,60 on the bill and,
        // with the third one free, 8,40 in the books.
        for (const Command pays : {Command::Payment, Command::Document}) {
            waiter.Type("1000");
            till.TouchKey(pays, Serving::Cash);
            till.TouchButton(PromotionHintZones::Back);
            EXPECT_FALSE(till.HasBox());
            till.TouchText("Cappuccino"); // one, not a thousand
        }
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * cappuccino);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({2 * cappuccino});

        till.Do([] {
            SetupEdit settings;
            // In this mode one item is a sale of its own and brings its receipt by itself. The
            // hint has to hold that up as well: after going back the books still have only the
            // first total.
            settings->SingleItemMode = 1;
            settings->SingleItemDocument = Serving::Receipt;
        });
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchButton(PromotionHintZones::Back);
        Books_Of(till).ExpectTotals({2 * cappuccino}); // nobody has paid for this one yet
    });
}

// A dish that opens a selection is begun and cancelled, first at a table that is free and then at
// one that has had its pre-bill. The free table must not be stored by Done. The other one must
// keep its KeepBill mark and its 2,10, and nothing may be noted as added to its history.
TEST(SecondThoughts, ADishThatNobodyWantsAfterAllLeavesItsTableAsItWas) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->PresetLevelCourse = 1;
            CTrackSetupCursor tables;
            EXPECT_TRUE(tables.Read(1));
            // With a danger time set, the tables keep a chronology. Without it the count of added
            // rows at the end would have nothing to look at.
            tables.Record.DangerTime = 10; // they have a history
            EXPECT_TRUE(tables.Write());
        });
        Serving waiter(till);
        const auto thinkBetter = [&] {
            waiter.OpenTable("5");
            waiter.Sell("Mains", "Bavette");
            till.TouchButton(MenuSelectionZones::Cancel);
        };
        thinkBetter();
        till.TouchKey(Command::Done);
        till.Do([] { EXPECT_FALSE(Track_Exists(0, 5)) << "nobody sits there"; });

        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, PreBill);
        thinkBetter();
        EXPECT_TRUE(waiter.Bill().KeepBill) << "the guests owe what they were told";
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
        till.Do(
            [] { EXPECT_EQ(std::ranges::count(Chrono_TakePending(), ChronoCode::RowAdded, &ChronoRecord::Code), 0); });
    });
}

TEST(SecondThoughts, ADishWaitsOnWhenItsGuestsPayTogetherAfterAll) {
    // The number is typed in front of the store key to join guests on one document, and the answer
    // is no. In both cases the kitchen must have got nothing but the first order, and the tart,
    // which is the second row, must still be on hold.
    for (const char* documents : {"12", "20"}) { // the waiter is asked, or refused
        TillFolder().Run([=](Till& till) {
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Starters", "Oeuf");
            waiter.Sell("Desserts", "Tarte citron");
            waiter.TouchLine(1);
            waiter.Post(Command::HoldAndFire);
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            waiter.Type(documents);
            till.TouchKey(Command::Store);
            till.Answer(false);
            EXPECT_EQ(Books_Of(till).Kitchen.size(), 1u) << documents;
            EXPECT_TRUE(waiter.Bill().Row[1].OnHold);
        });
    }
}

// The flag key turns training on and off, but only on a bill without rows. With a Noisette on it
// the bill stays a true sale. After the receipt the same key works, and the refund at the end
// clears the rows and the training together. Only the first 2,10 reaches the books.
TEST(SecondThoughts, OnlyAnEmptyBillChangesIntoTrainingAndBack) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Flag);
        till.Answer(true);
        EXPECT_FALSE(waiter.Bill().Training);
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::Document, Serving::Receipt);

        waiter.Function(Command::Flag);
        EXPECT_TRUE(waiter.Bill().Training && till.Shows("TRAINING"));
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Refund);
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        EXPECT_FALSE(waiter.Bill().Training || till.Shows("TRAINING"));
        Books_Of(till).ExpectTotals({Noisette});
    });
}

// Nobody but who learns opens a table again that was practised at.
TEST(SecondThoughts, ASinglePractisedSaleStaysAtTheCounter) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Function(Command::Flag);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        // The sale was begun in training at the counter, and giving it a table number now would
        // store practice among the true tables. The till refuses, and table 5 must not exist
        // afterwards.
        waiter.OpenTable("5");
        EXPECT_TRUE(till.Shows("Not possible now"));
        till.Answer(true);
        till.Do([] { EXPECT_FALSE(Track_Exists(0, 5)); });
    });
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("6");
        // The other way round: the table is already open as a true one, so training can't be
        // switched on for it.
        waiter.Post(Command::Flag, 2);
        EXPECT_TRUE(till.Shows("Not possible now") && !waiter.Bill().Training);
        till.Answer(true);
    });
    TillFolder().Run([](Till& till) {
        till.Do([] {
            {
                // The inner braces end the life of this SetupEdit before TrainingData_Prepare is
                // called, so the preparation runs when the edit is over.
                SetupEdit settings;
                settings->TrainingDevice = TrainingMedium::FlashDisk;
                settings->TrainingJournal = 1;
            }
            EXPECT_TRUE(TrainingData_Prepare());
        });
        Serving waiter(till);
        waiter.Function(Command::Flag);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Document, Serving::PracticeReceipt);
        Books_Of(till);
        till.TouchKey(Command::LinkPage, Serving::Functions);
        waiter.PressTwice(Command::Bills);
        till.TouchText("Noisette");
        // Reopening the practice receipt from the journal has to bring back a bill that is still
        // in training, with its one row and without a table.
        till.TouchButton(JournalBrowserZones::Reopen);
        EXPECT_TRUE(till.Shows("TRAINING"));
        EXPECT_TRUE(waiter.Bill().Training && waiter.Bill().RowCount == 1 && IsCounterSale(waiter.Bill()));
    });
}

// Two settings print a document without its key being touched: the one for guests who pay one by
// one, and the one for single items. Both name the true receipt, which a learner may not issue. In
// training the till has to use the practice receipt without asking, so the true books stay empty
// while two receipts are printed, one for each way.
TEST(SecondThoughts, WhoLearnsIsNotAskedForTheTrueReceiptThatAKeyPrintsByItself) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        waiter.Function(Command::Flag);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Seat); // guests who pay one by one
        till.TouchKey(Command::Seat);
        EXPECT_FALSE(till.HasBox()) << testing::PrintToString(till.Texts());
        waiter.Post(Command::Document, Serving::PracticeReceipt); // nobody follows
        EXPECT_FALSE(till.HasBox()) << testing::PrintToString(till.Texts());
        till.Do([] {
            EXPECT_TRUE(Track_LoadAllOpen().empty());
            SetupEdit settings;
            settings->SingleItemMode = 1;
            settings->SingleItemDocument = Serving::Receipt;
        });
        waiter.Function(Command::Flag);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Cappuccino");
        EXPECT_FALSE(till.HasBox()) << testing::PrintToString(till.Texts());
        const Books books = Books_Of(till);
        books.ExpectTotals({});
        EXPECT_EQ(books.Receipts.size(), 2u);
    });
}

TEST(SecondThoughts, WhoeverIsKeptFromAPractisedTableReadsWhyAndAManagerClearsItWhenTheLearnerHasEnded) {
    // The whole course is kept in a lambda because it runs twice, on a till that stands alone and
    // on the client of two linked tills, where the tables may be kept by the other one.
    const auto practise = [](Till& till) {
        Serving tom(till, "4444");
        tom.OpenTable("5");
        tom.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Done);
        tom.OpenTable("6");
        tom.Sell("Coffee", "Noisette", "2");
        till.TouchKey(Command::Done);
        tom.OpenTable("6");
        // Opening the menu of parts and going straight back must leave no part open behind it.
        // Table 6 holds two pieces so that there is something to divide.
        Open(till, Screens::SplitMenu, 2); // as the key does that is pressed twice
        till.Touch(SplitMenuZones::Back);
        till.Do([] { EXPECT_FALSE(Track_AnySplitPartOpen()) << "the day would no longer close by itself"; });
        tom.Post(Command::Operator);
        Serving manager(till);
        manager.OpenTable("5");
        EXPECT_TRUE(till.Shows("Tom (Training)"));
        till.Answer(true);
        till.Do([] {
            CWaiterCursor learner;
            learner.Read(4);
            // While waiter 4 is still learning, the manager is told who practises there and the
            // table remains. Once the mark is gone from his record, answering the box clears the
            // practised table.
            learner.Record.Training = 0;
            EXPECT_TRUE(MasterEdit<WaiterRecord>::Store(4, learner.Record));
        });
        manager.OpenTable("5");
        EXPECT_TRUE(till.Shows("(Training)"));
        till.Answer(true);
        // Table 6 needs two rounds until it is free. The box comes both times, in the first one
        // only after buttons 0 and 100 have been touched, in the second at once.
        for (const int shares : {2, 1}) {
            manager.OpenTable("6");
            if (shares == 2) till.TouchButton(0), till.TouchButton(100);
            EXPECT_TRUE(till.Shows("(Training)"));
            till.Answer(true);
        }
        // Both tables must now open for the manager as empty ones that are not in training.
        for (const int table : {5, 6}) {
            manager.OpenTable(std::to_string(table));
            EXPECT_TRUE(manager.Bill().Number == table && manager.Bill().RowCount == 0 && !manager.Bill().Training);
        }
    };
    TillFolder().Run(practise);
    LinkedTills().Client.Do(practise);
}

TEST(SecondThoughts, WhatIsOfferedIsWhatWasMeant) {
    struct Case {
        const char *TakenBack, *Offered;
        int32_t Total;
    };
    // The table has five pieces. TakenBack is typed before the quantity key is pressed twice and
    // is the number that stays: "4" leaves four. Offering one of five charges 4 * 2,10 = 8,40,
    // offering one of those four charges 3 * 2,10 = 6,30, and offering as many as there are
    // charges nothing.
    constexpr Case cases[] = {{"", "1", 4 * Noisette}, {"", "5", 0}, {"4", "1", 3 * Noisette}, {"4", "4", 0}};
    for (const Case& c : cases) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(std::string(c.TakenBack) + " left, offered " + c.Offered);
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Noisette", "5");
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            waiter.TouchLine(0);
            if (*c.TakenBack) {
                waiter.Type(c.TakenBack);
                waiter.PressTwice(Command::Quantity);
                // Changing the quantity ends the marking, so the line is touched again before the
                // offer.
                waiter.TouchLine(0);
            }
            waiter.Function(c.Offered, Command::Offer);
            till.TouchAt(FirstChoice);
            if (till.HasBox()) till.Answer(true);
            EXPECT_EQ(waiter.Bill().RunningTotal, c.Total);
        });
    }
}

TEST(SecondThoughts, ARegularHasHisDiscountOnWhatHeOrdersAfterAGift) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        // The customer's 5 % are set before the gift and must also cover what comes after it. The
        // Noisette costs nothing, and the cappuccino 4,20 less 0,21, which is 3,99.
        waiter.Function("12", Command::Customer); // 5 %
        till.TouchKey(Command::Offer);
        till.TouchAt(FirstChoice);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({420 - 21});
    });
}

TEST(SecondThoughts, WhoIsOfferedAllGetsBackWhatHeHasPaid) {
    constexpr int32_t paid = 500;
    constexpr uint32_t winnings = 6;
    // The guest leaves 5,00 on the table in one of three ways, and then the whole bill is given
    // away. What he paid comes back as change whatever he paid with, so each kind of payment is
    // traced through the receipt, the statistics and the drawer.
    for (const uint32_t payment : {Serving::Cash, Serving::Card, winnings}) {
        TillFolder().Run([=](Till& till) {
            till.Do([] {
                CPaymentCursor won;
                // The record for cash is read, changed and written under number 6, so the winnings
                // behave like cash except for the gift mark.
                EXPECT_TRUE(won.Read(PaymentCash));
                won.Record.Gift = 1;
                EXPECT_TRUE(won.Write(winnings));
            });
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Noisette", "5");
            // Five pieces make 10,50 and half of it is 5,25, so the 5,00 does not yet pay the
            // bill. The count of offered bills below must still have the full 10,50, not the half.
            waiter.Function("50", Command::PercentDiscount); // which makes the gift no smaller
            waiter.Type("500");
            waiter.Post(Command::Payment, static_cast<uint16_t>(payment));
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            waiter.Function(Command::Offer);
            till.TouchAt(FirstChoice);
            till.TouchKey(Command::LinkPage);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_TRUE(till.Shows("Change") && till.Shows("5,00"));
            const Books books = Books_Of(till);
            EXPECT_EQ(books.Paid, 0);
            EXPECT_NE(books.Receipts.at(0).find("RENDU:    5,00"), std::string::npos) << books.Receipts[0];
            till.Do([=] {
                const StatFile file(CSetupList::Of(false).Folder, StatKind::Payment);
                EXPECT_EQ(file.Row(static_cast<uint16_t>(payment), 0).Amount(), paid);
                const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
                EXPECT_EQ(waiters.Row(1, 0).Sum(WaiterItem::BillsOffered).Amount, 5 * Noisette);
                // Cash went in and came out again, which leaves 0. With a card or winnings nothing
                // went in, but the change is handed out in cash, so the drawer is 5,00 short of
                // where it began.
                EXPECT_EQ(SystemData_Get().DrawerCashTotal, payment == Serving::Cash ? 0 : -paid);
            });
        });
    }
}

// The 3 was typed for the offer, and the offer is cancelled. It has to go with it: the next
// Noisette is one piece, and the total is 5 * 4,20 + 2,10 = 23,10. A 3 left behind would sell
// three of them.
TEST(SecondThoughts, WhatIsNotGivenAwayAfterAllIsNoNumberOfTheNextItem) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino", "5");
        waiter.TouchLine(0);
        waiter.Type("3");
        waiter.Post(Command::Offer);
        till.TouchAt(SecondChoice); // Cancel
        waiter.Sell("Coffee", "Noisette");
        EXPECT_EQ(waiter.Bill().RunningTotal, 5 * 420 + Noisette);
    });
}

TEST(SecondThoughts, WhoCantGiveOneOfSeveralDayMenusAwayReadsWhy) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Type("3");
        waiter.Post(Command::DayMenu);
        // Three day menus are one line. Giving away a single one would mean splitting that line,
        // which the till refuses with its reason instead of giving away one or all.
        waiter.TouchLine(0);
        waiter.Type("1");
        waiter.Post(Command::Offer);
        till.TouchAt(FirstChoice);
        EXPECT_TRUE(till.Shows("it can't be divided so"));
    });
}

// A menu is given away and the paid coffee beside it is taken back, so the bill has a row but a
// total of nothing. The receipt must still close it without a box. It is tried with a day menu and
// with a pair whose two dishes are chosen by name.
TEST(SecondThoughts, WhoKeepsOnlyWhatIsOnTheHouseCanLeave) {
    constexpr uint16_t pair = 853, partsOfPair = 2;
    for (const bool isPair : {false, true}) {
        TillFolder().Run([=](Till& till) {
            Serving waiter(till);
            waiter.Post(isPair ? Command::Item : Command::DayMenu, isPair ? pair : 0);
            if (isPair) till.TouchText("Faisselle"), till.TouchText("Tarte citron");
            waiter.Sell("Coffee", "Noisette");
            waiter.TouchLine(0);
            waiter.Post(Command::Offer);
            till.TouchAt(FirstChoice);
            // The pair takes up its own line and one for each of its two dishes, so the Noisette
            // is at 1 + 2 = 3. The day menu has a single line here, and the Noisette is at 1.
            waiter.TouchLine(isPair ? 1 + partsOfPair : 1);
            till.TouchKey(Command::Clear);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_FALSE(till.HasBox()) << testing::PrintToString(till.Texts());
            EXPECT_EQ(waiter.Bill().RowCount, 0);
        });
    }
}

TEST(SecondThoughts, TheBarHearsOfEachPieceWhateverFollows) {
    // Then is a plain function pointer; the two lambdas can be stored in it because they capture
    // nothing.
    struct Case {
        void (*Then)(Till&, Serving&);
        const char* Says;
        int Pieces;
    };
    const auto orderMenu = [](Till& till, Serving& waiter) {
        waiter.Sell("Starters", "Oeuf");
        waiter.Sell("Mains", "Confit");
        waiter.Sell("Desserts", "Tarte citron");
        till.TouchKey(Command::Quantity); // makes them a menu
        till.TouchKey(Command::Done);
    };
    const auto eraseAll = [](Till& till, Serving& waiter) {
        waiter.PressTwice(Command::Clear);
        till.Answer(true);
    };
    for (const Case& c : {Case{orderMenu, "Order 2", 3}, {eraseAll, "Canceled", 2}}) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.Says);
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Cappuccino", "2");
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            // The bar knows of two cappuccinos when the line is raised to five. If an order
            // follows, it has to hear of the 5 - 2 = 3 new ones. If everything is erased, it must
            // hear that two are cancelled, since the other three were never sent.
            waiter.ChangeLine(0, "5");
            c.Then(till, waiter);
            const std::string heard = Books_Of(till).Bar.at(1);
            EXPECT_NE(heard.find(c.Says), heard.npos) << heard;
            int pieces = 0;
            // Adds up the digit in front of each " x Capp" in the second slip of the bar. It reads
            // one digit only, which is enough for two or three pieces, and it also holds when the
            // pieces are spread over several lines.
            for (size_t at = heard.find(" x Capp"); at != heard.npos; at = heard.find(" x Capp", at + 1))
                pieces += heard[at - 1] - '0';
            EXPECT_EQ(pieces, c.Pieces) << heard;
        });
    }
}

// The sale is first given away for one reason and then turned into the waiter's own consumption,
// which needs the right set in his record. The total is 0 before and after. What he adds later
// belongs to it too: the four cappuccinos cost nothing in the books.
TEST(SecondThoughts, AnOfferedSaleCanBecomeTheWaitersOwn) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CWaiterCursor camille;
            camille.Read(1);
            camille.Record.SelfConsume = 1;
            EXPECT_TRUE(camille.Write());
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Offer);
        till.TouchAt(SecondChoice);
        ASSERT_EQ(waiter.Bill().RunningTotal, 0);
        till.TouchKey(Command::Offer);
        till.TouchAt(FirstChoice); // of his own
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 0);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Cappuccino", "4");
        // The 4 has to count the item after the offer was confirmed, so nothing of the dialogue
        // may have swallowed or kept the digits.
        EXPECT_EQ(waiter.Bill().Row[waiter.Bill().RowCount - 1].Quantity, 4);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_EQ(Books_Of(till).Paid, 0);
    });
}

TEST(SecondThoughts, NobodyIsToldThatHeLacksARightWhenHeWantsMoreOfAMenu) {
    // One code has all rights and the other lacks some, yet both must get the same refusal. The
    // menu can't be doubled because nobody has said which dishes the second one would have, and
    // that has nothing to do with rights.
    for (const char* code : {"1234", "3333"}) {
        TillFolder().Run([=](Till& till) {
            Serving waiter(till, code);
            waiter.Sell("Menus", "du chef");
            for (const int dish : {702, 803, 1101}) till.TouchKey(Command::Item, dish);
            till.TouchKey(Command::Done);
            // A refusal means three things together: a box is open, it does not speak of a missing
            // right, and the total is still 27,00 + 6,00 = 33,00.
            const auto isRefused = [&] {
                EXPECT_TRUE(till.HasBox());
                EXPECT_FALSE(till.Shows("not allowed"));
                till.Answer(true);
                EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 600);
            };
            for (const int line : {0, 2}) {
                waiter.TouchLine(line);
                waiter.Type("2");
                till.TouchKey(Command::Quantity);
                till.TouchKey(Command::Done); // which dishes would the second one have?
                isRefused();
            }
            waiter.ChangeLine(2, "2");
            isRefused();
            waiter.PressTwice(Command::Quantity); // one more
            isRefused();
        });
    }
}

TEST(SecondThoughts, WhoGivesNoDiscountsSetsNoTotal) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till, "3333");
        till.TouchText("Noisette");
        // The key sets the total of the bill, here to 0,01, which is a discount by another name.
        // Whoever may give no discounts is refused, and the 2,10 stays.
        waiter.Function("1", Command::Equalizer);
        EXPECT_TRUE(till.Shows("not allowed"));
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RunningTotal, Noisette);
    });
}

TEST(SecondThoughts, WhoRoundsToNothingKeepsTheTotal) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        till.TouchText("Noisette");
        waiter.Function(Command::Equalizer);
        // An empty entry is no amount: the total must stay at 2,10 instead of going to 0. Typing
        // 200 afterwards does set it to 2,00.
        till.Type("\r");
        EXPECT_EQ(till.Records().Bill.RunningTotal, Noisette);
        till.TouchKey(Command::Equalizer);
        till.Type("200\r");
        EXPECT_EQ(till.Records().Bill.RunningTotal, 200);
    });
}

// The card has 10,00 and pays 2,10, which leaves 7,90. Cancelling the sale must bring back exactly
// that 2,10, so the card has 10,00 again. Credited twice it would have 12,10. No unpaid bill may
// be left in the statistics, and the books must come out at nothing.
TEST(SecondThoughts, ACardGetsItsMoneyBackOnce) {
    constexpr uint16_t prepaid = 11;
    constexpr int32_t loaded = 1000;
    TillFolder folder;
    folder.Run([&](Till& till) {
        till.Do([&] {
            EXPECT_TRUE(
                Card_Book(prepaid, {.Operation = CardOperation::Reload, .Amount = loaded, .Waiter = 1, .Terminal = 1}));
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        till.Type("$70010011\r");
        till.Touch(CardBalanceZones::Back);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        till.Do([&] { EXPECT_EQ(Card_Balance(prepaid)->Amount, loaded - Noisette); });
        waiter.Cancel("Noisette");
        till.Do([&] {
            EXPECT_EQ(Card_Balance(prepaid)->Amount, loaded);
            const StatFile closed(CSetupList::Of(false).Folder, StatKind::ClosedBills);
            EXPECT_EQ(closed.Row(ClosedUnpaid, 0).Amount(), 0);
        });
        EXPECT_EQ(Books_Of(till).Paid, 0);
    });
}

constexpr uint16_t NoisetteItem = 103;

// Makes the Noisette an item with counted stock and then sets its level. It works on the till's
// data directly, so the callers run it inside till.Do.
void CountNoisettes(int16_t pieces) {
    CPluCursor item;
    EXPECT_TRUE(item.Read(NoisetteItem));
    item.Record.Stock = 1;
    EXPECT_TRUE(MasterEdit<PluRecord>::Store(NoisetteItem, item.Record));
    Stock().SetEntry({NoisetteItem, pieces, 0});
}

TEST(SecondThoughts, WhatIsPractisedIsStillThereForTrueGuests) {
    TillFolder().Run([](Till& till) {
        till.Do([] { CountNoisettes(2); });
        Serving tom(till, "4444");
        tom.Sell("Coffee", "Noisette", "2");
        // The learner's two pieces would be the whole stock. Practice must hold none of it, so
        // both are still available.
        till.Do([] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 2); });
    });
}

// Guests pay one by one on a single bill, so rows that are paid stay on it for a while. Ten pieces
// less the two sold are eight. When the bill claims its stock again, the paid rows must not be
// claimed a second time, which would leave six.
TEST(SecondThoughts, WhatGuestsHavePaidOneByOneAtTheCounterIsHeldNoLonger) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CountNoisettes(10);
            SetupEdit()->BistrotDocument = Serving::Receipt;
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette", "2");
        waiter.Function(Command::Seat);
        till.TouchKey(Command::Seat);
        Books_Of(till).ExpectTotals({420});
        till.Do([&] {
            EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 8);
            Bill_HoldStock(till.Records().Bill); // as each menu of the next guest does
            EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 8);
        });
    });
}

TEST(SecondThoughts, NobodyPaysForAllWhoCameBeforeHimWhenABarCountsNoFurther) {
    constexpr int guests = 4;
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        for (int guest = 0; guest < guests; guest++) {
            waiter.Post(Command::Item, NoisetteItem);
            // The first press only begins paying one by one, and SeatFilter is no longer 0 after
            // it. The press at the end of each turn then closes what that guest has ordered.
            if (waiter.Bill().SeatFilter == 0) waiter.Post(Command::Seat); // from now on they pay one by one
            if (guest == 0) {
                till.Do([&] { // sixty have paid
                    TrackRecord& bill = till.Records().Bill;
                    // Sets the bill as if sixty guests had already paid and the 61st was being
                    // served. The row goes along, or it would belong to a guest who is no longer
                    // the current one. The four guests that follow pass the point where the
                    // counting ends, and each must be charged his own 2,10.
                    bill.SeatFilter = bill.SplitCounter = bill.Row[0].Seat = 61;
                });
            }
            waiter.Post(Command::Seat);
        }
        Books_Of(till).ExpectTotals(std::vector(guests, Noisette));
    });
}

TEST(SecondThoughts, ABarThatHasServedManyTakesTheNextCardAndBeginsANewBill) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        waiter.Post(Command::Item, NoisetteItem);
        waiter.Post(Command::Seat); // from now on they pay one by one
        till.Do([&] {
            constexpr int guests = 51, lines = 130;
            TrackRecord& bill = till.Records().Bill;
            // Builds a crowded bill in one go: 130 lines and 51 card payments are put in front of
            // the open row, 181 rows in all. The row that is still to be paid gets the next
            // number, 52, so it belongs to none of those before.
            std::vector<TrackRow> paid(lines, bill.Row[0]);
            TrackRow card = paid[0];
            card.Type = RowType::Payment;
            card.Item = Serving::Card;
            paid.insert(paid.end(), guests, card);
            bill.SeatFilter = bill.SplitCounter = bill.Row[0].Seat = guests + 1;
            ASSERT_TRUE(InsertRows(bill, 0, paid));
        });
        waiter.Post(Command::Payment, Serving::Card);
        waiter.Post(Command::Seat);
        // The card still finds room, and with that payment the bill is finished: a new one begins
        // with no rows. The books have one sale of 2,10, and the drawer stays at 0 because a card
        // paid it.
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        Books_Of(till).ExpectTotals({Noisette});
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });

        waiter.Post(Command::Item, NoisetteItem);
        waiter.Post(Command::Seat);
        // Now it is the room for texts that is used up, not the rows. That must start a new bill
        // as well.
        till.Do([&] { till.Records().Bill.ExtraRecordCount = TextRoom; });
        waiter.Post(Command::Seat);
        EXPECT_EQ(waiter.Bill().RowCount, 0) << "the next one may want a note";
    });
}

// Two pieces are ordered and stored, and then the line is raised to three, once directly and once
// after it was first set to one by mistake. Either way 10 - 3 = 7 are left. Taking the line back
// has to free the stored pieces and the added one together, so that ten are available.
TEST(SecondThoughts, APieceMoreOfALineThatIsTakenBackIsInStockAgain) {
    for (const bool wasMistyped : {false, true})
        TillFolder().Run([=](Till& till) {
            till.Do([] { CountNoisettes(10); });
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Noisette", "2");
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            if (wasMistyped) waiter.ChangeLine(0, "1");
            waiter.ChangeLine(0, "3");
            till.Do([] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 7); });
            waiter.TouchLine(0);
            till.TouchKey(Command::Clear);
            till.Do([] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 10); });
        });
}

TEST(SecondThoughts, NobodyEarnsByWhatIsCancelledOrGivenAway) {
    constexpr uint16_t setMenu = 851, pair = 853;
    // Three kinds of sale, each with its own way of being rung up: one item, dishes that become a
    // menu with the quantity key, and a pair whose parts are chosen. Shown is the text by which
    // the sale is found again when it is cancelled.
    const struct {
        uint16_t Item;
        void (*Sell)(Serving&);
        int32_t Price;
        const char* Shown;
    } cases[] = {{NoisetteItem, [](Serving& waiter) { waiter.Sell("Coffee", "Noisette"); }, Noisette, "Noisette"},
                 {setMenu,
                  [](Serving& waiter) {
                      waiter.Sell("Starters", "Oeuf");
                      waiter.Sell("Mains", "Confit");
                      waiter.Sell("Desserts", "Tarte citron");
                      waiter.At.TouchKey(Command::Quantity); // makes them a menu
                  },
                  2700, "27,00"},
                 {pair,
                  [](Serving& waiter) {
                      waiter.Sell("Menus", "Duo");
                      waiter.At.TouchText("Faisselle");
                      waiter.At.TouchText("Tarte citron");
                  },
                  620, "Duo"}};
    for (const auto& c : cases)
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.Shown);
            // Gives the item and the waiter the same rate, so one expected amount does for both
            // counters. The rate is in hundredths of a percent: 1000 is 10 %, which makes 21 on
            // 210, 270 on 2700 and 62 on 620.
            const auto promise = [&](uint16_t rate) {
                till.Do([&] {
                    CPluCursor item;
                    CWaiterCursor waiter;
                    ASSERT_TRUE(item.Read(c.Item) && waiter.Read(1));
                    item.Record.Commission = waiter.Record.Commission = rate;
                    EXPECT_TRUE(MasterEdit<PluRecord>::Store(c.Item, item.Record) && waiter.Write());
                });
            };
            promise(1000);
            const auto expectEarned = [&](int32_t amount) {
                Books_Of(till);
                till.Do([&] {
                    const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
                    for (const WaiterItem item : {WaiterItem::WaiterCommission, WaiterItem::ItemCommission})
                        EXPECT_EQ(waiters.Row(1, 0).Sum(item).Amount, amount);
                });
            };
            Serving waiter(till);
            c.Sell(waiter);
            till.TouchKey(Command::Document, Serving::Receipt);
            expectEarned(c.Price / 10);
            // The rate is doubled between the sale and its cancellation. What is taken back must
            // be what was earned at the old rate: 21 - 21 = 0 for the Noisette. Worked out anew it
            // would take 42 and leave the waiter with a debt of 21.
            promise(2000);
            waiter.Cancel(c.Shown);
            expectEarned(0);
            till.TouchKey(Command::LinkPage);
            c.Sell(waiter);
            waiter.Function(Command::Offer);
            // The same sale is now given away. It brings no money, so it must add nothing to
            // either commission.
            till.TouchAt({575, 125}); // on the house
            till.TouchKey(Command::Document, Serving::Receipt);
            expectEarned(0);
        });
}

TEST(SecondThoughts, WhoHasTakenBackTooMuchOnOneBillHearsWhatToDo) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Noisette");
        // The list of voided rows is set to full, so the next one can't be recorded. Taking back
        // has to be refused with advice, since a row must not disappear without a trace.
        till.Do([&] { till.Records().Bill.VoidCount = VoidRoom; });
        waiter.TouchLine(1);
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(till.Shows("close or send this bill first"));
    });
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        // At a table it is the list of events that is full. With everything already sent, only
        // closing helps, and the message says so. Once RoundHeader is set there is something to
        // send, and the message offers that too.
        till.Do([&] { till.Records().Bill.EventCount = EventRoom; });
        waiter.TouchLine(1);
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(till.Shows("close this bill first"));
        till.Answer(true);
        till.Do([&] { till.Records().Bill.RoundHeader = 1; }); // the kitchen has yet to hear of it
        waiter.TouchLine(1);
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(till.Shows("close or send this bill first"));
    });
}

TEST(SecondThoughts, ADayMenuBringsBackNoItemOfTheSameNumber) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor item;
            ASSERT_TRUE(item.Read(NoisetteItem));
            item.Record.Stock = 1;
            // The record of the Noisette is written as item 1, so an item with stock and the day
            // menu in the bill have the same number. The search has to go by the type of the row
            // and find nothing, or selling a day menu would move the stock of that item.
            ASSERT_TRUE(item.Write(1));
            TrackRecord bill{};
            bill.RowCount = 1;
            bill.Row[0].Type = RowType::DayMenu;
            bill.Row[0].Item = 1;
            Track_FindStockItems(bill, true);
            EXPECT_FALSE(bill.HasStockItems);
        });
    });
}

TEST(SecondThoughts, WhatComesBackWithACancelledBillIsSoldAgain) {
    constexpr uint16_t left = 2;
    constexpr int16_t bought = 10;
    // Closes the day without printing and compares the result. SalesWaiting means that something
    // of the sales could not be brought in yet, and that the closing has to be repeated.
    const auto closeDay = [](ZResult expected) {
        EXPECT_EQ(ZClosing({.Operator = 1, .Prints = false}).Close(), expected);
    };
    const auto sellAndCancel = [&](Till& till, const char* fileWithoutRoom, ZResult closes = ZResult::Done) {
        till.Do([&] {
            CountNoisettes(bought);
            TableCursor<RefundReasonRecord> reason;
            EXPECT_TRUE(reason.Read(left));
            // Only a refund reason with this mark returns the goods to the stock. Reason 2 is
            // given it here, ahead of the cancellation.
            reason.Record.UpdateStock = 1;
            EXPECT_TRUE(reason.Write());
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette", "3");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        till.Do([&] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Level, bought - 3); });
        // The object lives until the end of the lambda, so both the cancellation and the closing
        // after it run without room for that file. With "none" no file of the till is meant, and
        // the closing succeeds at once.
        const NoRoomFor full(fileWithoutRoom);
        waiter.Cancel("Noisette");
        till.Do([&] { closeDay(closes); });
    };
    const auto check = [&](Till& till) {
        till.Do([&] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, bought); });
    };
    TillFolder().Run([&](Till& till) {
        sellAndCancel(till, "none");
        check(till);
    });
    TillFolder().Run([&](Till& till) {
        // The stock can't be written, so the first closing has to report that sales are waiting.
        // When there is room again, the second one finishes, and the three pieces are back: 7 + 3
        // = 10.
        sellAndCancel(till, "StockControlData.bin", ZResult::SalesWaiting);
        till.Do([&] { closeDay(ZResult::Done); });
        check(till);
    });
    for (const bool isJournalLost : {false, true}) {
        TillFolder folder;
        folder.RunUntilKilled([&](Till& till) {
            sellAndCancel(till, "StockControlData.bin", ZResult::SalesWaiting);
            if (isJournalLost) Journal_CreateFile(Journal::Main); // as a damaged one begins anew
            // The process is killed outright, so nothing can be saved on the way out. After the
            // restart the stock must already be right before the day is closed, whether the
            // journal is whole or was begun anew just before.
            raise(SIGKILL);
        });
        folder.Run([&](Till& till) {
            check(till);
            till.Do([&] { closeDay(ZResult::Done); });
        });
    }
}

// A bill for three pieces is closed and opened again, and then ends in four ways. While it is open
// the three stay taken: 10 - 3 = 7. When it is closed only what was sold in the end may be
// missing, and the counted level and the available number have to agree.
TEST(SecondThoughts, AReopenedBillTakesFromTheStockWhatItSellsInTheEnd) {
    constexpr int16_t bought = 10;
    constexpr auto takesTwoBack = [](Till&, Serving& waiter) {
        waiter.TouchLine(0);
        // Without a typed number, pressing the quantity key twice leaves one piece of the three.
        waiter.PressTwice(Command::Quantity);
    };
    const struct {
        const char *What, *Table;
        void (*Changes)(Till&, Serving&);
        int16_t Sold;
    } cases[] = {
        {"unchanged", "7", [](Till&, Serving&) {}, 3},
        {"two taken back", "7", takesTwoBack, 1},
        {"two taken back at the counter", "0", takesTwoBack, 1},
        {"voided", "7",
         [](Till& till, Serving& waiter) {
             waiter.PressTwice(Command::Clear);
             till.Answer(true);
         },
         0},
    };
    for (const auto& c : cases) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.What);
            till.Do([] { CountNoisettes(bought); });
            Serving waiter(till);
            waiter.Sell("Coffee", "Noisette", "3");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till);
            waiter.Reopen("Noisette", c.Table);
            till.Do([&] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, bought - 3); });
            c.Changes(till, waiter);
            // A voided bill has nothing left to close, so no document is asked for. The others are
            // closed a second time, and the books must have only the final amount, such as 1 *
            // 2,10, and not the first sale on top.
            if (c.Sold) till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, c.Sold * Noisette);
            till.Do([&] {
                EXPECT_EQ(Stock().GetLevel(NoisetteItem).Level, bought - c.Sold);
                EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, bought - c.Sold);
            });
        });
    }
}

TEST(SecondThoughts, ADrinkCardOfAReopenedBillCostsWhatItDid) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.Post(Command::Item, Serving::DrinkCard);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        till.Do([] {
            CPluCursor card;
            ASSERT_TRUE(card.Read(Serving::DrinkCard));
            // The price rises from 20,00 to 25,00 after the card was sold. The reopened bill has
            // to charge the price of the day it was sold, so 20,00 is paid in the end.
            card.Record.Prices[0] = 2500;
            EXPECT_TRUE(card.Write());
        });
        waiter.Reopen("20,00", "7");
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_EQ(Books_Of(till).Paid, 2000);
    });
}

TEST(SecondThoughts, APercentageFollowsAReopenedBill) {
    constexpr uint16_t regular = 12;
    const struct {
        const char *Typed, *By;
        Command Key;
        // The discount must be worked out again when the number of pieces changes. 12,60 less 10 %
        // is 11,34, and one piece comes to 3,78. With 7,5 % the exact values are 11,655 and 3,885,
        // and the guest gets the half cent: 11,65 and 3,88.
        int32_t Three, One;
    } cases[] = {{"10", "the waiter", Command::PercentDiscount, 1134, 378},
                 {"12", "a regular of 7,5 %", Command::Customer, 1165, 388}};
    for (const auto& c : cases) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.By);
            till.Do([] {
                CCustomerCursor customer;
                EXPECT_TRUE(customer.Read(regular));
                // The rate is in hundredths of a percent, so 750 is 7,5 %. It was chosen to give
                // half cents, which show how the rounding goes.
                customer.Record.Discount = 750;
                EXPECT_TRUE(customer.Write());
            });
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino", "3");
            waiter.Function(c.Typed, c.Key);
            till.TouchKey(Command::Document, Serving::Receipt);
            waiter.Reopen("Cappuccino", "7");
            EXPECT_EQ(waiter.Bill().RunningTotal, c.Three);
            waiter.TouchLine(0);
            waiter.PressTwice(Command::Quantity);
            EXPECT_EQ(waiter.Bill().RunningTotal, c.One);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, c.One);
        });
    }
}

// The customer was already on the bill when it was closed and is given again after it is reopened.
// His discount must replace the one that is there: the total stays the same, and the bill has one
// subtotal row and not two.
TEST(SecondThoughts, ARegularWhoWantsAnInvoiceLaterHasOneSubtotalOnIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino", "3");
        waiter.Function("12", Command::Customer);
        const int32_t total = waiter.Bill().RunningTotal;
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("Cappuccino", "7");
        waiter.Function("12", Command::Customer);
        EXPECT_EQ(waiter.Bill().RunningTotal, total);
        EXPECT_EQ(std::ranges::count(Rows(waiter.Bill()), RowType::Subtotal, [](auto& row) { return row.Type; }), 1);
    });
}

TEST(SecondThoughts, WhoShowsHisMembersCardAfterThePaymentKeyLeavesNoTip) {
    constexpr int32_t total = 420, less = 399;
    const struct {
        const char* Typed;
        uint32_t Payment;
        // The discount comes after the payment and makes 3,99 of the 4,20. A card without a typed
        // amount follows the new total. A card with 5,00 typed stays at that and leaves 1,01 as a
        // tip. Cash stays at the 4,20 that was handed over, and the difference is change, not a
        // tip.
        int32_t Paid, Tip;
    } cases[] = {{"", Serving::Card, less, 0}, {"500", Serving::Card, 500, 500 - less}, {"", Serving::Cash, total, 0}};
    for (const auto& c : cases)
        TillFolder().Run([&](Till& till) {
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Type(c.Typed);
            till.TouchKey(Command::Payment, c.Payment);
            // The customer is set, removed and set again. Without him the total is 4,20 again, so
            // a payment that had followed it down has to follow it up, which is the larger of the
            // two amounts in the check.
            for (const char* member : {"12", "0", "12"}) { // 5 %, or nobody after all
                waiter.Type(member);
                waiter.Post(Command::Customer);
                EXPECT_EQ(+waiter.Bill().PaidTotal, member[0] == '0' ? std::max(c.Paid, total) : c.Paid);
            }
            EXPECT_EQ(+waiter.Bill().VoucherExcess, c.Tip);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, less + c.Tip);
        });
}

TEST(SecondThoughts, AnOfferThatIsGivenAfterTheCardKeyLeavesNoTip) {
    constexpr uint16_t holder = 12;
    // Three ways to bring in the same half price: the promotion's own key, the card of a customer,
    // and his number. The first works without a customer, so the code below tells it from the
    // others by comparing addresses with the start of this array.
    void (*const ways[])(Till&, Serving&) = {
        [](Till&, Serving& waiter) { waiter.Post(Command::Promotion, 1); },
        [](Till& till, Serving&) { till.Type("$07002022\r"); }, // for which there is one
        [](Till&, Serving& waiter) { waiter.Post(Command::Customer, holder); },
    };
    for (const auto& give : ways)
        TillFolder().Run([&](Till& till) {
            till.Do([&] {
                const bool isForCards = &give != ways;
                CPromotionCursor offer;
                offer.Record = {"Colleagues", 1, isForCards, 0, 0x7F, 101, 1231, 0, 2359, isForCards, 0, {}, 0};
                EXPECT_TRUE(offer.Write(1) && PromotionRules_Save({PromotionRule_Parse("1;L;P105Q=1;%*50;").value()}));
                CCardCursor card;
                EXPECT_NE(card.FindFidelityCard(holder), 0);
                // The holder's card gets the rank that the promotion asks for. A second card is
                // written as number 9 without rank or holder, so that it must not bring the price
                // down. The customer's own discount is set to 0, so that only the promotion
                // changes the totals.
                card.Record.Rank = 1;
                EXPECT_TRUE(card.Write());
                card.Record.Rank = card.Record.Holder = 0;
                Stringx("07009009").CopyTo(card.Record.Code, '\0');
                EXPECT_TRUE(card.Write(9));
                CCustomerCursor customer;
                EXPECT_TRUE(customer.Read(holder));
                customer.Record.Discount = 0;
                EXPECT_TRUE(customer.Write());
            });
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Payment, Serving::Card);
            give(till, waiter);
            // Half of 4,20. The card payment was for the whole bill and has to come down with it,
            // or the other 2,10 would count as a tip.
            EXPECT_EQ(+waiter.Bill().PaidTotal, 210);
            if (&give != ways) { // it was somebody else's card
                waiter.Type("0");
                waiter.Post(Command::Customer);
                EXPECT_EQ(+waiter.Bill().PaidTotal, 420);
                give(till, waiter);
            }
            till.TouchKey(Command::Document, Serving::Receipt);
            // The card with the offer is read first, and then another guest takes its place.
            // Nothing of the first one may stay: two cappuccinos cost the full 8,40. Both guests
            // together with the first sale make 2,10 + 2 * 8,40 = 18,90.
            for (const char* guest : {"13", "$07009009\r"}) { // before whom the card of another one was read
                waiter.Sell("Coffee", "Cappuccino");
                till.Type("$07002022\r");
                waiter.ChangeLine(0, "2");
                *guest == '$' ? till.Type(guest) : waiter.Function(guest, Command::Customer);
                till.TouchKey(Command::Document, Serving::Receipt);
            }
            EXPECT_EQ(Books_Of(till).Paid, 210 + 2 * 840);
        });
}

// One promotion works by itself and another is added after the card was charged. The total falls
// once more, and the payment has to follow. What was paid must be equal to what was signed, so
// that no difference is left as a tip.
TEST(SecondThoughts, NorDoesOneThatComesBesideThatOfTheHour) {
    void (*const ways[])(Till&, Serving&) = {
        [](Till&, Serving& waiter) { waiter.Post(Command::Promotion, 2); },
        [](Till& till, Serving& waiter) {
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Payment, Serving::Card);
            waiter.Sell("Coffee", "Noisette"); // which is free
            till.Type("$07002022\r");
        },
    };
    for (const auto& give : ways)
        TillFolder().Run([&](Till& till) {
            till.Do([] {
                CPromotionCursor offer;
                offer.Record = {"Two for one", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
                EXPECT_TRUE(offer.Write(1));
                // The record is changed and written again under number 2, so the two promotions
                // differ only in starting by themselves. The rules give number 1 to the Noisette
                // and number 2 to the cappuccino.
                offer.Record.Automatic = 0;
                EXPECT_TRUE(offer.Write(2));
                EXPECT_TRUE(PromotionRules_Save({PromotionRule_Parse("1;X;P103Q=2;Om1;").value(),
                                                 PromotionRule_Parse("2;X;P105Q=1;%*50;").value()}));
            });
            Serving waiter(till);
            waiter.OpenTable("5");
            for (const char* coffee : {"Noisette", "Cappuccino", "Noisette"}) waiter.Sell("Coffee", coffee);
            till.TouchKey(Command::Payment, Serving::Card);
            give(till, waiter);
            till.TouchKey(Command::Document, Serving::Receipt);
            const Books books = Books_Of(till);
            EXPECT_EQ(books.Paid, books.Signed.at(0));
        });
}

TEST(SecondThoughts, ACardPaysOnceWhenTablesAreJoinedWhereverItWasRead) {
    constexpr uint16_t prepaid = 11;
    // The card has 3,00 and is read at both tables or only at the second. After they are joined
    // the bill is 4,20, and the card may count once: it gives 3,00 and cash the other 1,20.
    // Counted twice it would seem to cover everything, although its money is not there.
    for (const bool wasReadAtBoth : {true, false}) {
        TillFolder().Run([=](Till& till) {
            till.Do([] {
                EXPECT_TRUE(Card_Book(prepaid,
                                      {.Operation = CardOperation::Reload, .Amount = 300, .Waiter = 1, .Terminal = 1}));
            });
            Serving waiter(till);
            for (const bool isFirst : {true, false}) {
                waiter.OpenTable(isFirst ? "5" : "6");
                waiter.Sell("Coffee", "Noisette");
                if (!isFirst || wasReadAtBoth) till.Type("$70010011\r"), till.Touch(CardBalanceZones::Back);
                if (isFirst) till.TouchKey(Command::Done);
            }
            waiter.OpenTable("5");
            // The second table is still open when the first one is called up, which makes the till
            // ask whether they belong together.
            till.Answer(true); // they sit together
            ASSERT_EQ(waiter.Bill().RunningTotal, 2 * Noisette);
            waiter.Type("120");
            till.TouchKey(Command::Payment, Serving::Cash); // what the card lacks
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({2 * Noisette});
            till.Do([] { EXPECT_EQ(Card_Balance(prepaid)->Amount, 0); });
        });
    }
}

// Disables the card in its record but leaves its balance, so the tests can tell a lost card from
// an empty one.
void LoseCard(uint16_t number) {
    CCardCursor card;
    EXPECT_TRUE(card.Read(number));
    card.Record.Disabled = 1;
    EXPECT_TRUE(card.Write());
}

// The card is read at the till, but the table is closed from a handheld, so its payment has to be
// settled there. With 10,00 it pays all 2,10. With 1,00 it pays that, and cash the other 1,10. A
// card that was lost in between pays nothing, and cash takes the whole bill.
TEST(SecondThoughts, ACardThatWasReadAtTheTillPaysWhenAHandheldClosesTheTable) {
    constexpr uint16_t prepaid = 11;
    struct Case {
        int32_t Has, Pays; // the rest is paid in cash
        bool IsLost = false;
    };
    for (const auto [has, pays, isLost] : {Case{1000, Noisette}, {100, 100}, {1000, 0, true}})
        TillFolder().Run([&](Till& till) {
            till.Do([&] {
                EXPECT_TRUE(Card_Book(prepaid,
                                      {.Operation = CardOperation::Reload, .Amount = has, .Waiter = 1, .Terminal = 1}));
            });
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Noisette");
            till.Type("$70010011\r");
            till.Touch(CardBalanceZones::Back);
            till.TouchKey(Command::Done);
            if (isLost) till.Do([&] { LoseCard(prepaid); });
            Handheld camille(Handheld::Listen(till), 1, 1);
            EXPECT_EQ(camille.Pay(5), 0);
            Books_Of(till).ExpectTotals({Noisette});
            till.Do([&] {
                EXPECT_EQ(Card_Balance(prepaid)->Amount, has - pays);
                EXPECT_EQ(SystemData_Get().DrawerCashTotal, Noisette - pays);
            });
        });
}

TEST(SecondThoughts, ACardPaysWhatItsGuestLeavesAfterOtherMoney) {
    constexpr uint16_t prepaid = 11;
    constexpr int32_t voucher = 120;
    constexpr uint16_t ticket = 5, onlyTyped = 0;
    struct Case {
        const char* Typed;
        uint16_t Key;
        int32_t InCash, FromCard;
        bool IsReadFirst = true;
        int32_t Loaded = 1000;
    };
    // Whatever other money is given comes first, and the card pays only the rest. With 1,50 in
    // cash it gives 0,60, and with a voucher of 1,20 it gives 0,90, even if it has 2,00. When it
    // has only 1,00 and 2,00 are handed over, cash pays 1,10 and 0,90 is change.
    for (const auto& [typed, key, inCash, fromCard, isReadFirst, loaded] :
         {Case{"150", Serving::Cash, 150, Noisette - 150, false},
          {"150", Serving::Cash, 150, Noisette - 150},
          {"500", Serving::Cash, Noisette, 0},
          {"", Serving::Cash, 0, Noisette},
          {"", ticket, 0, Noisette - voucher},
          {"", ticket, 0, Noisette - voucher, true, 200},       // or the rest of the voucher would be a tip
          {"150", Serving::Card, 0, Noisette - 150, true, 200}, // nor is that of his bank card one
          {"200", Serving::Cash, Noisette - 100, 100, true, 100},
          {"200", onlyTyped, Noisette - 100, 100, true, 100}})
        TillFolder().Run([=](Till& till) {
            SCOPED_TRACE(testing::Message() << typed << " with payment " << key);
            till.Do([=] {
                EXPECT_TRUE(Card_Book(
                    prepaid, {.Operation = CardOperation::Reload, .Amount = loaded, .Waiter = 1, .Terminal = 1}));
                CPaymentCursor payment;
                ASSERT_TRUE(payment.Read(ticket));
                payment.Record.Price = voucher;
                EXPECT_TRUE(payment.Write());
            });
            Serving waiter(till);
            waiter.Sell("Coffee", "Noisette");
            // Two turns do the two steps in either order: with isReadFirst the card is read and
            // then the money given, otherwise the other way round.
            for (const bool reads : {isReadFirst, !isReadFirst}) {
                if (reads)
                    till.Type("$70010011\r"), till.Touch(CardBalanceZones::Back);
                else if (waiter.Type(typed); key != onlyTyped)
                    waiter.Post(Command::Payment, key);
            }
            till.TouchKey(Command::Document, Serving::Receipt);
            const Books books = Books_Of(till);
            books.ExpectTotals({Noisette});
            // The number of the card must be on the receipt when it paid something, and be missing
            // when the other money covered the bill.
            EXPECT_EQ(books.Receipts.at(0).find("00011") != std::string::npos, fromCard != 0) << books.Receipts[0];
            till.Do([=] {
                EXPECT_EQ(Card_Balance(prepaid)->Amount, loaded - fromCard);
                EXPECT_EQ(SystemData_Get().DrawerCashTotal, inCash);
            });
        });
}

TEST(SecondThoughts, CashThatWasOnlyTypedIsNotForgottenForACard) {
    TillFolder().Run([](Till& till) {
        till.Do(
            [] { Card_Book(11, {.Operation = CardOperation::Reload, .Amount = 1000, .Waiter = 1, .Terminal = 1}); });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        // Digits without a payment key could be cash that the guest has already handed over.
        // Reading the card would lose them, so the till refuses, asks for the cash key and adds no
        // row for the card.
        waiter.Type("150");
        till.Type("$70010011\r");
        EXPECT_TRUE(till.Shows("touch Cash"));
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RowCount, 1);
    });
}

TEST(SecondThoughts, ACardPaysOnlyForWhatIsSold) {
    constexpr uint16_t prepaid = 11;
    constexpr int32_t loaded = 1000;
    // The card is put on the bill and seems to pay it, but its money is only due when the sale is
    // closed. Given away, refunded or with the card's line taken off, the sale must leave all
    // 10,00 on it. A refund signs no document, while the other two sign one.
    for (const Command end : {Command::Offer, Command::Refund, Command::Clear}) {
        TillFolder().Run([&](Till& till) {
            till.Do([&] {
                EXPECT_TRUE(Card_Book(
                    prepaid, {.Operation = CardOperation::Reload, .Amount = loaded, .Waiter = 1, .Terminal = 1}));
            });
            Serving waiter(till);
            waiter.Sell("Coffee", "Noisette");
            till.Type("$70010011\r");
            till.Touch(CardBalanceZones::Back);
            // Cash without an amount takes what is still to pay. The card covers it, so nothing is
            // added, and PaidTotal stays at 2,10 without a box.
            till.TouchKey(Command::Payment, Serving::Cash); // the card covers it
            ASSERT_EQ(waiter.Bill().PaidTotal, Noisette);
            EXPECT_FALSE(till.HasBox());
            if (end == Command::Clear) {
                waiter.TouchLine(1); // the guest pays in cash after all
                till.TouchKey(Command::Clear);
            } else {
                waiter.Function(end);
            }
            if (end == Command::Offer) {
                till.TouchAt(FirstChoice);
                till.TouchKey(Command::LinkPage);
            }
            if (end != Command::Refund) till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Signed.size(), end != Command::Refund);
            till.Do([&] { EXPECT_EQ(Card_Balance(prepaid)->Amount, loaded); });
        });
    }
}

TEST(SecondThoughts, ACardThatWouldPayNothingDoesNotChangeWhoseBillItIs) {
    constexpr uint16_t berger = 13, aubert = 12, hers = 21;
    TillFolder().Run([=](Till& till) {
        till.Do([=] {
            CCardCursor card;
            card.Record.Type = CardType::CashLess;
            // This holder has a discount, and that makes the mistake visible: if the refused card
            // changed the customer, the total would fall below 2,10.
            card.Record.Holder = aubert; // who pays 5 % less
            Stringx("70030033").CopyTo(card.Record.Code, '\0');
            EXPECT_TRUE(card.Write(hers));
            for (const uint16_t number : {uint16_t{11}, hers})
                Card_Book(number, {.Operation = CardOperation::Reload, .Amount = 1000, .Waiter = 1, .Terminal = 1});
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        till.Type("$70010011\r");
        till.Touch(CardBalanceZones::Back);
        // The second card is refused twice, with the first one's line unmarked and marked. A
        // marked line must not be taken as a wish to replace the card.
        for (const bool isTouched : {false, true}) {
            if (isTouched) waiter.TouchLine(1); // of his card
            till.Type("$70030033\r");           // she is the next in the queue
            EXPECT_TRUE(till.Shows("No other payment"));
            till.Answer(true);
            EXPECT_EQ(+waiter.Bill().Customer, berger);
            EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
        }
        // The line is still marked from the last turn, so Clear takes the first card off. Now the
        // bill has something to pay again, and the second card and its holder are accepted.
        till.TouchKey(Command::Clear); // or it was his that was read by mistake
        till.Type("$70030033\r");
        till.Touch(CardBalanceZones::Back);
        EXPECT_EQ(+waiter.Bill().Customer, aubert);
    });
}

// When the last item is taken back, the card has to leave the bill too, or it would pay for
// whoever comes next. The next Noisette is then paid in cash: the card keeps its balance, and 2,10
// are in the drawer.
TEST(SecondThoughts, ACardOfWhoWantsNothingAnyMorePaysForNobodyElse) {
    constexpr uint16_t prepaid = 11;
    struct Case {
        int Lines;
        int32_t Loaded;
        bool GivesNote = false; // for what the card lacks
    };
    for (const auto [lines, loaded, givesNote] : {Case{1, 1000}, {2, 1000}, {1, 100, true}, {0, 1000}}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                EXPECT_TRUE(Card_Book(
                    prepaid, {.Operation = CardOperation::Reload, .Amount = loaded, .Waiter = 1, .Terminal = 1}));
            });
            Serving waiter(till);
            for (int line = 0; line < lines; line++) waiter.Sell("Coffee", line ? "Cappuccino" : "Noisette");
            till.Type("$70010011\r");
            EXPECT_EQ(till.Shows("It pays the next sale"), lines == 0) << "he may have asked only what is left";
            till.Touch(CardBalanceZones::Back);
            if (givesNote) waiter.Type("1000"), till.TouchKey(Command::Payment, Serving::Cash);
            // With no items there is still one line to take off, that of the card itself, so the
            // loop runs at least once.
            for (int line = 0; line < std::max(lines, 1); line++) waiter.TouchLine(0), till.TouchKey(Command::Clear);
            // The note of 10,00 was given for the 1,10 that the card lacked. With nothing left to
            // pay, the guest gets back those 10,00, and the card's 1,00 is no part of it. The note
            // also stays on the bill as its only row.
            EXPECT_EQ(waiter.Bill().Change, givesNote ? 1000 : 0) << "all that he has given, and not the card's";
            EXPECT_EQ(waiter.Bill().RowCount, givesNote);
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({Noisette});
            till.Do([&] {
                EXPECT_EQ(Card_Balance(prepaid)->Amount, loaded);
                EXPECT_EQ(SystemData_Get().DrawerCashTotal, Noisette);
            });
        });
    }
}

// The customer has a discount and points. When both of his items are gone he has to go as well, at
// the counter and at a table. The next guest pays the full 2,10 each time and is not asked about
// points that aren't his.
TEST(SecondThoughts, WhatARegularGetsGoesWithHimWhenHeWantsNothingAnyMore) {
    constexpr uint16_t regular = 12;
    TillFolder().Run([](Till& till) {
        till.Do([] { Card_AddPoints(12, 5); });
        Serving waiter(till);
        for (const bool isAtTable : {false, true}) {
            if (isAtTable) waiter.OpenTable("5");
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Sell("Coffee", "Noisette");
            waiter.Post(Command::Customer, regular);
            for (int line = 0; line < 2; line++) waiter.TouchLine(0), till.TouchKey(Command::Clear);
            EXPECT_EQ(+waiter.Bill().Customer, 0);
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_FALSE(till.HasBox()) << "his points pay for nobody else";
        }
        Books_Of(till).ExpectTotals({Noisette, Noisette});
    });
}

TEST(SecondThoughts, WhoeverHasPaidHisAccountIsNotTheNextGuest) {
    constexpr uint16_t aubert = 12, another = 13, account = 11;
    // The account that is looked at belongs to customer 12 in both turns, while the bill belongs
    // first to him and then to 13. Looking changes nothing. After 12 has paid his account he is
    // taken off his own bill, as he came only for that, but 13 stays on his.
    for (const uint16_t guest : {aubert, another})
        TillFolder().Run([=](Till& till) {
            Serving waiter(till);
            waiter.Post(Command::Customer, guest);
            for (const bool pays : {false, true}) {
                waiter.Post(Command::Customer);
                till.TouchText("Aubert");
                till.TouchButton(account);
                if (pays) {
                    till.Type("1000");
                    till.TouchButton(0xFFFF); // the list of payments
                    till.TouchText("Cash");
                    till.Answer(true);
                }
                till.Touch(CustomerAccountZones::Back);
                EXPECT_EQ(+waiter.Bill().Customer, pays && guest == aubert ? 0 : guest);
            }
        });
}

// The account page is reached through the choice of customers and left again without taking
// anyone. The bill must keep its customer and his 5 %. Only the leave button removes him, and only
// when the question is answered with yes: then the full price is back.
TEST(SecondThoughts, WhoOnlyLooksForACustomerKeepsTheRegular) {
    constexpr uint16_t regular = 12, leave = 4, account = 11;
    TillFolder().Run([=](Till& till) {
        Serving waiter(till);
        waiter.Sell("Mains", "Confit");
        const int32_t price = waiter.Bill().RunningTotal;
        waiter.Post(Command::Customer, regular); // 5 %
        const int32_t total = waiter.Bill().RunningTotal;
        waiter.Post(Command::Customer);
        till.TouchText("Aubert");
        till.TouchButton(account); // has she paid in advance?
        till.Touch(CustomerAccountZones::Back);
        EXPECT_EQ(waiter.Bill().RunningTotal, total);
        EXPECT_TRUE(till.Shows("Aubert"));
        for (const bool goes : {false, true}) {
            waiter.Post(Command::Customer);
            till.TouchButton(leave);
            till.Answer(goes);
            EXPECT_EQ(waiter.Bill().RunningTotal, goes ? price : total);
        }
    });
}

TEST(SecondThoughts, ABillThatIsOpenAgainNamesItsRegular) {
    constexpr uint16_t regular = 12;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::Customer, regular);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_FALSE(till.Shows("Aubert"));
        // Closing the sale clears the name from the screen. Reopening must bring back the customer
        // with the rows, here at the counter, and show his name again.
        waiter.Reopen("Cappuccino", "0");
        EXPECT_TRUE(till.Shows("Aubert"));
    });
}

// The last item is taken off, but 1,00 has been paid before. That money belongs to the guest, so
// the bill has to keep both the deposit and the customer, unlike a bill without any payment.
TEST(SecondThoughts, ARegularWhoHasPaidInAdvanceIsStillThere) {
    constexpr uint16_t regular = 12;
    TillFolder().Run([=](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Post(Command::Customer, regular);
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(waiter.Bill().PaidTotal, 100);
        EXPECT_EQ(+waiter.Bill().Customer, regular);
    });
}

TEST(SecondThoughts, WhoLeavesWithoutAnOrderLeavesNeitherCardNorDiscountNorTable) {
    constexpr uint16_t prepaid = 11, regular = 12;
    constexpr int32_t loaded = 1000;
    TillFolder().Run([=](Till& till) {
        till.Do([] {
            EXPECT_TRUE(
                Card_Book(prepaid, {.Operation = CardOperation::Reload, .Amount = loaded, .Waiter = 1, .Terminal = 1}));
        });
        Serving waiter(till);
        // Table 5 is opened with nothing but a card, then with nothing but a customer, and left
        // without an order. Whoever sits there next pays the full 2,10, and the card still has its
        // 10,00.
        for (const bool hasCard : {true, false}) {
            waiter.OpenTable("5");
            if (hasCard) {
                till.Type("$70010011\r");
                till.Touch(CardBalanceZones::Back);
            } else {
                waiter.Post(Command::Customer, regular);
            }
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        waiter.OpenTable("5");
        // A course level alone is no order either. After Done no open table may be left.
        till.TouchKey(Command::CourseLevel);
        till.TouchKey(Command::Done);
        Books_Of(till).ExpectTotals({Noisette, Noisette});
        till.Do([=] {
            EXPECT_EQ(Card_Balance(prepaid)->Amount, loaded);
            EXPECT_TRUE(Track_LoadAllOpen().empty());
        });
    });
}

// The card's payment is already on the bill when the discount is given. Both must work together:
// 2,10 less 10 % is 1,89, and the card is charged that and not the price it was first read for. It
// has 10,00 - 1,89 = 8,11 left.
TEST(SecondThoughts, ADiscountIsGivenThoughTheCardThatIsToPayWasRead) {
    constexpr uint16_t prepaid = 11, tenPercent = 4;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            EXPECT_TRUE(
                Card_Book(prepaid, {.Operation = CardOperation::Reload, .Amount = 1000, .Waiter = 1, .Terminal = 1}));
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        till.Type("$70010011\r");
        till.Touch(CardBalanceZones::Back);
        waiter.Post(Command::Subtotal);
        waiter.Type("10");
        waiter.Post(Command::PercentDiscount, tenPercent);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({Noisette * 9 / 10});
        till.Do([] { EXPECT_EQ(Card_Balance(prepaid)->Amount, 1000 - Noisette * 9 / 10); });
    });
}

TEST(SecondThoughts, WhatACardLacksIsPaidWithANoteOrWithATip) {
    constexpr uint16_t prepaid = 11;
    constexpr int32_t left = 100;
    constexpr uint32_t none = 0;
    const struct {
        const char* Given;
        uint32_t Key;
        int32_t InDrawer, Tip, OnCard = 0;
    } cases[] = {{"1000", Serving::Cash, Noisette - left, 0},
                 {"1000", none, Noisette - left, 0},
                 {"120", Serving::Cash, Noisette - left, 0},
                 {"120", Serving::Card, 0, 0, 10}, // the prepaid one gives less
                 {"300", Serving::Card, 0, 190}};
    for (const auto& c : cases) {
        TillFolder().Run([=](Till& till) {
            SCOPED_TRACE(testing::Message() << c.Given << " with payment " << c.Key);
            till.Do([] {
                EXPECT_TRUE(Card_Book(
                    prepaid, {.Operation = CardOperation::Reload, .Amount = left, .Waiter = 1, .Terminal = 1}));
            });
            const auto expect = [&](int32_t onCard, int32_t inDrawer) {
                till.Do([=] {
                    EXPECT_EQ(Card_Balance(prepaid)->Amount, onCard);
                    EXPECT_EQ(SystemData_Get().DrawerCashTotal, inDrawer);
                });
            };
            Serving waiter(till);
            waiter.Sell("Coffee", "Noisette");
            till.Type("$70010011\r");
            till.Touch(CardBalanceZones::Back);
            waiter.Type(c.Given);
            if (c.Key) till.TouchKey(Command::Payment, c.Key);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, Noisette + c.Tip);
            expect(c.OnCard, c.InDrawer);
            // Cancelling has to undo both sides: the card is back at 1,00, and the drawer at
            // nothing.
            waiter.Cancel("Noisette");
            expect(left, 0);
        });
    }
}

// The prepaid card has 3,00 of 4,20, and cash pays 1,20. Then two points take 2,00 off, which
// leaves 2,20. The cash was handed over and stays, so the card pays only 2,20 - 1,20 = 1,00. It
// ends at 2,00, which happens to be what the points are worth.
TEST(SecondThoughts, PointsLowerWhatAPrepaidCardPaysAlsoWhenItLackedMoney) {
    constexpr uint16_t prepaid = 11, fidelity = 12, aubert = 12;
    constexpr int32_t cappuccino = 420, left = 300, worthOfPoints = 200;
    TillFolder().Run([=](Till& till) {
        till.Do([=] {
            // The customer's own discount is set to 0, so the points are the only thing that
            // lowers the total.
            ChangeRecord<CCustomerCursor>(aubert, [](auto& customer) { customer.Discount = 0; });
            ChangeRecord<CCardCursor>(prepaid, [=](auto& card) { card.Holder = aubert; });
            Card_Book(prepaid, {.Operation = CardOperation::Reload, .Amount = left, .Waiter = 1, .Terminal = 1});
            Card_AddPoints(fidelity, 2);
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.Type("$70010011\r");
        till.Touch(CardBalanceZones::Back);
        till.TouchKey(Command::Payment, Serving::Cash); // the rest
        till.Answer(true);                              // with her points
        EXPECT_FALSE(till.HasBox());
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({cappuccino - worthOfPoints});
        till.Do([=] {
            EXPECT_EQ(Card_Balance(prepaid)->Amount, worthOfPoints);
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, cappuccino - left);
        });
    });
}

TEST(SecondThoughts, PointsAreSpentWithTheirDiscountAndNeverWithoutIt) {
    constexpr uint16_t fidelity = 12;
    // 5 % of 4,20 + 2,10 = 6,30 is 0,315, rounded to 0,32. That leaves 5,98, and with the two
    // points, which are worth 2,00, the guest pays 3,98.
    constexpr int32_t cappuccino = 420, percent = 32; // what the customer always gets off
    struct Case {
        const char* What;
        void (*Changes)(Till&, Serving&);
        int32_t Paid;
        uint16_t Points;
    };
    constexpr auto takesCustomerOff = [](Till& till, Serving& waiter) {
        waiter.Function("0", Command::Customer);
        till.TouchKey(Command::LinkPage);
    };
    constexpr auto offers = [](Till& till, Serving& waiter) {
        waiter.Function(Command::Offer);
        till.TouchAt(FirstChoice);
        till.TouchKey(Command::LinkPage);
    };
    // Without the cappuccino only 2,10 less 5 % would be left, which is less than the 2,00 already
    // taken off for points. The till must not go below nothing: the item stays, and the case
    // expects the same 3,98 as an unchanged bill.
    constexpr auto voids = [](Till& till, Serving& waiter) {
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        EXPECT_GT(waiter.Bill().RunningTotal, 0);
        till.Answer(true);
    };
    // The points are used up somewhere else between the pre-bill and the receipt. The discount
    // then has to be withdrawn, and the answer accepts the new total of 5,98. The balance must end
    // at 0 and not below.
    constexpr auto spendsThemElsewhere = [](Till& till, Serving&) {
        till.Do([] { Card_AddPoints(fidelity, -2); });
        till.TouchKey(Command::Document, Serving::Receipt);
        till.Answer(true); // the bill has another total now
    };
    constexpr auto losesTheCard = [](Till& till, Serving&) {
        till.Do([] { LoseCard(fidelity); });
        till.TouchKey(Command::Document, Serving::Receipt);
        till.Answer(true);
    };
    // The handheld has nobody to ask, so the discount is withdrawn without a question and the
    // table is closed at the new total.
    constexpr auto paysAtAHandheld = [](Till& till, Serving&) {
        till.TouchKey(Command::Done);
        till.Do([] { Card_AddPoints(fidelity, -2); });
        Handheld camille(Handheld::Listen(till), 1, 1);
        EXPECT_EQ(camille.Pay(5), 0);
    };
    // Read the two last columns together: either the discount was given and the points are gone,
    // or it was not given and they are still there. In the two cases named spent they were used
    // elsewhere, so both the discount and the points are missing.
    const Case cases[] = {{"as it was", [](Till&, Serving&) {}, cappuccino + Noisette - percent - 200, 0},
                          {"without the customer", takesCustomerOff, cappuccino + Noisette, 2},
                          {"on the house", offers, 0, 2},
                          {"spent", spendsThemElsewhere, cappuccino + Noisette - percent, 0},
                          {"lost", losesTheCard, cappuccino + Noisette - percent, 2},
                          {"spent, at a handheld", paysAtAHandheld, cappuccino + Noisette - percent, 0},
                          {"more than is left", voids, cappuccino + Noisette - percent - 200, 0}};
    for (const Case& c : cases) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.What);
            till.Do([] { Card_AddPoints(fidelity, 2); });
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Sell("Coffee", "Noisette");
            waiter.Function("07002022", Command::Customer);
            till.Answer(true);
            till.TouchKey(Command::LinkPage);
            till.TouchKey(Command::Document, PreBill);
            till.Answer(true); // the discount
            waiter.OpenTable("5");
            c.Changes(till, waiter);
            // Some of the changes have already closed the bill. Only those that left rows on it
            // still need the receipt.
            if (waiter.Bill().RowCount) till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, c.Paid);
            till.Do([&] { EXPECT_EQ(+Card_Balance(fidelity)->Points, c.Points); });
        });
    }
}

// The payment that is otherwise the bank card is turned into foreign money for some tests, and
// keeps its number.
constexpr uint16_t Dollars = Serving::Card;

void TakeDollarsInPlaceOfCards() { // two for one of the shop's own money
    ForeignMoney_ForCards(2000);
}

TEST(SecondThoughts, WhoCountsOutTheFrancsThatHeIsAskedForOwesNothing) {
    TillFolder().Run([](Till& till) {
        // At this rate 7,70 make 7,21 in foreign money, and 7,21 make only 7,69 when they are
        // converted back. The lost cent must not stay open: whether the amount is left to the till
        // or typed, the bill counts 7,70 as paid.
        till.Do([] { ForeignMoney_ForCards(937); });
        Serving waiter(till);
        for (const char* typed : {"", "721"}) { // for 7,70: converted back, 7,69
            waiter.Sell("Starters", "Oeuf");
            waiter.Sell("Coffee", "Café");
            waiter.Type(typed);
            till.TouchKey(Command::Payment, Serving::Card);
            EXPECT_EQ(waiter.Bill().PaidTotal, 770);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
    });
}

// 1,00 in dollars pays 0,50 at two for one. The payment's own line is then set to 4,20, which is
// an amount in the shop's money. The foreign amount has to follow and become 8,40.
TEST(SecondThoughts, APaymentThatBecomesMoreWasMoreOfItsMoney) {
    TillFolder().Run([](Till& till) {
        till.Do(TakeDollarsInPlaceOfCards);
        Serving waiter(till, "3333");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Dollars);
        waiter.TouchLine(1);
        waiter.Type("420");
        till.TouchKey(Command::Price);
        till.TouchKey(Command::Done);
        EXPECT_EQ(waiter.Bill().PaidTotal, 420);
        EXPECT_EQ(waiter.Bill().Row[1].ForeignAmount, 840) << "else the drawer would have a dollar for all of it";
    });
}

TEST(SecondThoughts, PointsNeverTakeTheMoneyThatAGuestHasGiven) {
    // Two cappuccinos less 5 % are 7,98, and five points take off 5,00, which leaves 2,98. Points
    // are offered when the payment key is touched, so the payment has to be fitted to the lower
    // total or become change.
    constexpr int32_t whole = 2 * 420 - 42, points = 500, total = whole - points; // he always gets something off
    const struct {
        const char* Given;
        uint16_t Payment;
        int32_t Paid, Change;
        int32_t Total = total;
    } cases[] = {{"1000", Serving::Cash, 1000, 1000 - total},
                 {"", Serving::Cash, total, 0},
                 {"", Dollars, total, 0},
                 {"1000", PaymentCoupon, 1000, 0, whole}}; // which has paid all of it
    for (const auto& c : cases) {
        TillFolder().Run([&](Till& till) {
            till.Do([] {
                Card_AddPoints(12, 5);
                TakeDollarsInPlaceOfCards();
            });
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino", "2");
            waiter.Function("12", Command::Customer);
            till.TouchKey(Command::LinkPage);
            waiter.Type(c.Given);
            waiter.Post(Command::Payment, c.Payment);
            const bool takesPoints = c.Total == total;
            // The row that expects the lower total is the one in which the points are offered. One
            // flag serves the box and its answer.
            EXPECT_EQ(till.HasBox(), takesPoints);
            if (takesPoints) till.Answer(true);
            EXPECT_EQ(waiter.Bill().RunningTotal, c.Total);
            // The customer's discount and that of his points share one subtotal row. A second one
            // would mean that the points were put on top of a subtotal of their own.
            EXPECT_EQ(std::ranges::count_if(Rows(waiter.Bill()), RowTypes{RowType::Subtotal}), 1);
            EXPECT_EQ(waiter.Bill().PaidTotal, c.Paid);
            till.TouchKey(Command::Document, Serving::Receipt);
            const int32_t newSlip = c.Payment == PaymentCoupon ? 1000 - whole : 0;
            EXPECT_EQ(Books_Of(till).Paid, c.Total + newSlip);
            till.Do([&] {
                const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
                // Dollars are counted in their own money, at two for one: 2,98 on the bill are
                // 5,96 in the statistics. In the other cases none were taken.
                EXPECT_EQ(payments.Row(Dollars, 0).Quantity(), c.Payment == Dollars ? 2 * total : 0);
            });
            EXPECT_TRUE(c.Change == 0 || till.Shows(Stringx("Change    |E", {c.Change}).View()));
        });
    }
}

TEST(SecondThoughts, PointsPayOnlyWhatADepositHasLeftToPay) {
    // The card has 30 points, far more than can be used. After the deposit 7,98 - 5,00 = 2,98 are
    // open, and points count in steps of 1,00, so two of them take off 2,00. The remaining 0,98
    // are paid in cash.
    constexpr int32_t total = 2 * 420 - 42, deposit = 500, points = 200;
    TillFolder().Run([](Till& till) {
        till.Do([] { Card_AddPoints(12, 30); });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino", "2");
        waiter.Type("500");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Post(Command::Customer, 12);
        till.TouchKey(Command::Document, Serving::Receipt);
        till.Answer(true);
        EXPECT_EQ(Books_Of(till).Paid, total - points) << "no tip";
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, total - points - deposit); });

        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Cappuccino", "2");
        waiter.Post(Command::Customer, 12);
        waiter.Type("500");
        till.TouchKey(Command::Payment, Serving::Card);
        till.Answer(true);
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        EXPECT_EQ(waiter.Bill().RunningTotal, total - points);
        // One of the two pieces is taken off after the points were used. One cappuccino less 5 %
        // is 3,99, and the 5,00 paid before already cover it. The points must be given up again,
        // so that the signed total is 3,99 and nobody is paid out for them.
        waiter.ChangeLine(0, "1");
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_EQ(Books_Of(till).Signed.back(), total / 2) << "he gets no money for them";
    });
}

TEST(SecondThoughts, PointsPayOnlyWhatAVoucherHasLeftToPay) {
    constexpr int32_t total = 2 * 420 - 42;
    constexpr uint16_t noIssuer = 5; // meal vouchers whose value is typed
    const struct {
        uint32_t Voucher;
        int32_t Points;
        uint16_t Payment = 0; // with which it is typed
    } cases[] = {{500, 200}, {920, 0}, {500, 200, PaymentCoupon}, {920, 0, PaymentCoupon}, {500, 200, noIssuer}};
    TillFolder().Run([&](Till& till) {
        till.Do([] { Card_AddPoints(12, 30); });
        Serving waiter(till);
        for (const auto& [voucher, points, payment] : cases) {
            waiter.Sell("Coffee", "Cappuccino", "2");
            waiter.Post(Command::Customer, 12);
            if (payment)
                waiter.Type(std::to_string(voucher)), waiter.Post(Command::Payment, payment);
            else
                till.Type('$' + VoucherCode(voucher, voucher, 1) + '\r');
            // The box is the question about the points, so it is expected just in those cases that
            // have some to use.
            EXPECT_EQ(till.HasBox(), points != 0);
            if (till.HasBox()) till.Answer(true);
            EXPECT_EQ(waiter.Bill().RunningTotal, total - points);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(waiter.Bill().RowCount, 0);
        }
    });
}

TEST(SecondThoughts, ABillIsOpenedAgainThoughGuestsWereToPayOneByOne) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, Serving::Receipt);
        // The 2 says how many guests will pay, or so the key takes it. It must not stay behind as
        // a quantity, nor keep the till from opening the closed bill at table 9.
        waiter.Function("2", Command::Seat); // no number of what is sold next
        till.TouchKey(Command::LinkPage);
        waiter.Reopen("2,10", "9");
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
        EXPECT_EQ(+waiter.Bill().Number, 9);
    });
}

// Both items are paid on account, 6,30 together, and then one is taken back. With cash this would
// give change, but an account brings no money, so its payment has to shrink to the remaining 2,10.
// The drawer stays at 0.
TEST(SecondThoughts, AnAccountBringsNoCashAndGivesNoChange) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Noisette");
        waiter.Function("11", Command::Customer);
        waiter.Post(Command::Payment, PaymentAccount);
        EXPECT_EQ(waiter.Bill().PaidTotal, 420 + Noisette);
        waiter.TouchLine(0);
        waiter.Post(Command::Clear);
        waiter.Post(Command::Document, OnAccount);
        Books_Of(till).ExpectTotals({Noisette});
        till.Do([] {
            const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
            EXPECT_EQ(payments.Row(PaymentAccount, 0).Amount(), Noisette);
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
        });
    });
}

TEST(SecondThoughts, ASlipIsWorthWhatItSaysWhateverWasTypedBefore) {
    // The same slip can be booked in two ways, and each is tested with another key before it. As a
    // discount it lowers the total, and as a payment it raises what was paid. The check takes one
    // from the other, so 26,00 - 5,00 = 21,00 holds for both.
    enum : uint8_t { AsDiscount = 1, AsPayment = 2 };
    for (const Command typed : {Command::Price, Command::Quantity}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] { SetupEdit()->BonusTicket = typed == Command::Price ? AsDiscount : AsPayment; });
            Serving waiter(till);
            waiter.Sell("Mains", "Entrec");
            // The 2 is confirmed as a price or a quantity and waits for an item. The slip is read
            // next and must not use it: its value is in its own code.
            waiter.Type("2");
            till.TouchKey(typed);
            till.Type("$1900000005007\r"); // 5,00
            EXPECT_EQ(waiter.Bill().RunningTotal - waiter.Bill().PaidTotal, 2600 - 500);
        });
    }
}

TEST(SecondThoughts, ANumberTypedBeforeAnAccountIsNoMoney) {
    constexpr uint16_t choose = 12;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        // In front of a document key digits would be taken as money, here 0,11. For an account
        // they mean nothing of the kind. The sale must be booked at its full 2,10, and no box may
        // ask about the difference.
        waiter.Type("11");
        waiter.Function(Command::Document, OnAccount);
        till.Answer(true);
        till.TouchText("Atelier Moreau");
        till.TouchButton(choose);
        EXPECT_FALSE(till.HasBox());
        Books_Of(till).ExpectTotals({Noisette});
    });
}

TEST(SecondThoughts, WhoGetsHisMoneyBackOnTheCardIsNotCreditedToo) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function("11", Command::Customer);
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::Payment, Serving::Card);
        // The sale has a customer with an account and a payment by card. A refund could go to only
        // one of them, so the till asks for the payment to be taken away first. Nothing is signed,
        // and the total is still 2,10.
        waiter.Function(Command::Refund);
        EXPECT_TRUE(till.Shows("the other payments away"));
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
        EXPECT_EQ(Books_Of(till).Signed.size(), 0u);
    });
}

TEST(SecondThoughts, WhatAGuestHasWonDoesNotComeBackWithARefund) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::WinningsPayWithCard);
        Serving waiter(till);
        // Winnings are entered first alone and then beside a Noisette that is brought back. A
        // refund would turn them into money paid in, so it is refused both times. The last refund,
        // after the answers, pays out the 2,10 of the coffee and nothing of the 50,00.
        for (const bool bringsBack : {false, true}) {
            if (bringsBack) waiter.Sell("Coffee", "Noisette");
            waiter.Type("5000");
            till.TouchKey(Command::Payment, Serving::Card);
            waiter.Post(Command::Refund);
            EXPECT_TRUE(till.Shows("the other payments away"));
            till.Answer(true);
        }
        waiter.Post(Command::Refund);
        Books_Of(till);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, -Noisette); });
    });
}

TEST(SecondThoughts, WhatAGuestHasWonIsPaidOutWithoutAKeyOfItsOwn) {
    constexpr uint16_t cheque = 6;
    TillFolder().Run([&](Till& till) {
        till.Do([&] {
            CPaymentCursor winnings;
            ASSERT_TRUE(winnings.Read(cheque));
            // The payment becomes winnings that are paid out in cash, and is reached through the
            // list because it has no key of its own here.
            winnings.Record.Gift = winnings.Record.IsCash = 1;
            EXPECT_TRUE(winnings.Write());
        });
        Serving waiter(till, "3333"); // who may void nothing, and whose drawer opens with her sales only
        for (const char* amount : {"10000", "1000"}) {
            // In the second turn the mistyped 100,00 is the only row. She has to be able to take
            // it off, although she has no right to void, because nothing has been booked yet.
            if (waiter.Bill().RowCount) waiter.TouchLine(0), till.TouchKey(Command::Clear); // it was mistyped
            waiter.Type(amount);
            waiter.Function(Command::Payment, 0); // the list
            till.TouchText("Cheque");
        }
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_FALSE(till.HasBox()) << "she would pay it out again";
        till.TouchText("Noisette"); // the next guest, who has two tickets
        for (const char* amount : {"300", "500"}) waiter.Type(amount), waiter.Post(Command::Payment, cheque);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({Noisette});
        // The first guest gets 10,00. The next one owes 2,10 and brings tickets worth 8,00, so he
        // is paid the difference of 5,90. Together that is -10,00 + 2,10 - 8,00 = -15,90, while
        // the books have only the coffee.
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, -1000 + Noisette - 800); });
        waiter.OpenTable("5");
        // At a table winnings alone are refused, so no row may appear.
        waiter.Type("1000"), waiter.Post(Command::Payment, cheque);
        EXPECT_EQ(waiter.Bill().RowCount, 0) << "it could only be taken back";
    });
}

TEST(SecondThoughts, WhatACustomerGivesBackIsCreditedToHim) {
    constexpr uint16_t moreau = 11;
    TillFolder().Run([&](Till& till) {
        Serving waiter(till);
        // The first turn sells on account and leaves the customer owing 2,10. The second gives the
        // same item back, and the account has to return to 0. The text about the account is
        // expected only there, so that the waiter doesn't take money out of the drawer.
        for (const Command end : {Command::Document, Command::Refund}) {
            waiter.Sell("Coffee", "Noisette");
            waiter.Function("11", Command::Customer);
            end == Command::Document ? till.TouchKey(end, OnAccount) : till.TouchKey(end);
            EXPECT_EQ(till.Shows("On account    2,10"), end == Command::Refund) << "who gives it back pays nothing out";
            Books_Of(till);
            till.Do(
                [&] { EXPECT_EQ(CustomerAccount_Find(moreau)->Balance, end == Command::Document ? -Noisette : 0); });
        }
    });
}

TEST(SecondThoughts, WhatIsTypedForOneLineNeitherPaysNorGivesBackTheSale) {
    constexpr uint16_t listUp = 221;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(0);
        waiter.Function(Command::Refund); // the guest exchanges one
        EXPECT_TRUE(till.Shows("only the whole order"));
        till.Answer(true);

        // The refused refund may have ended the marking. Touching a line that is still marked
        // could unmark it, so it is touched only if needed.
        if (waiter.Bill().MarkedCount == 0) waiter.TouchLine(0);
        waiter.Type("150");
        till.TouchKey(Command::Price);
        till.Do([] { AskForPriceOf(104); });
        // These keys would all begin something else while the new price of the line waits for
        // Done. Each has to be refused, with and without digits before it, and must not take the
        // 1,50 for an item of its own.
        const std::pair<Command, uint16_t> next[] = {{Command::Item, 104},      {Command::Item, 105},
                                                     {Command::Department, 1},  {Command::Customer, 11},
                                                     {Command::Subtotal, 0},    {Command::Hotel, 0},
                                                     {Command::Condiment, 1},   {Command::CookingInstruction, 1},
                                                     {Command::InfoLine, 0},    {Command::Track, 5},
                                                     {Command::CourseLevel, 1}, {Command::PercentDiscount, 0},
                                                     {Command::GroupPage, 1},   {Command::RowTouched, 0},
                                                     {Command::PriceList, 2}};
        waiter.Post(Command::LinkPage, KeyPage::FirstChoice);
        for (const char* pieces : {"", "4"}) { // of the next item
            for (const auto& [command, key] : next) {
                waiter.Type(pieces);
                waiter.Post(command, key);
                ASSERT_TRUE(till.Shows("after its price touch Send")) << "it is the line's";
                till.Answer(true);
            }
        }
        // Money and documents are refused in the same way, so the guest's 20,00 pay nothing yet.
        // Only Done finishes the line: its price is now 1,50, and the bill 2,10 + 1,50 = 3,60.
        for (const Command end : {Command::Payment, Command::Document, Command::Done}) {
            if (end == Command::Payment) waiter.Type("2000"); // the guest's note
            till.TouchKey(end, end == Command::Done ? Till::AnyOf : 1);
            EXPECT_EQ(till.Shows("after its price touch Send"), end != Command::Done);
            if (till.HasBox()) till.Answer(true);
            EXPECT_EQ(waiter.Bill().PaidTotal, 0);
        }
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette + 150);
        waiter.TouchLine(0);
        waiter.Type("50");
        till.TouchKey(Command::Price);
        // The discount key is another one that may use the waiting amount. It takes 0,50 off the
        // marked line, which leaves 3,10 on the bill and does not set the price to 0,50.
        waiter.Post(Command::FixedDiscount);
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette + 100) << "it is taken off the line";
        waiter.TouchLine(0);
        waiter.Type("50");
        till.TouchKey(Command::Price);
        // Moving through the list leaves the line, and the price that was typed for it is dropped.
        // The next item is sold as usual: 3,10 + 2,10 = 5,20.
        till.TouchKey(static_cast<Command>(EventCode::Button), listUp);
        waiter.Post(Command::Item, 103);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * Noisette + 100) << "the line was left";
        EXPECT_EQ(Books_Of(till).Signed.size(), 0u);
    });
}

TEST(SecondThoughts, AfterARefundTheTillSaysWhatTheGuestGets) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Refund);
        waiter.Keep("refunded");
        // The item was only on the bill and not paid, so it is taken as goods brought back, and
        // the guest gets its price in cash.
        EXPECT_TRUE(till.Shows("Change    2,10"));
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Payment, Serving::Card);
        waiter.Function(Command::Refund);
        EXPECT_TRUE(till.Shows("Change    0,00")) << "it goes back to his card";

        // From here on there are covers but nothing sold. The refund must leave the three covers
        // alone and print nothing, so the number of receipts is noted before.
        const size_t documents = Books_Of(till).Receipts.size();
        waiter.Type("3");
        till.TouchKey(Command::Covers);
        waiter.Function(Command::Refund);
        EXPECT_EQ(waiter.Bill().Covers, 3);
        EXPECT_EQ(Books_Of(till).Receipts.size(), documents) << "they cost nothing";
        till.Answer(true);

        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        // 10,00 were charged to the card for 2,10. The money over the price would be a tip that
        // has to be paid out, so the till stops the refund and asks for the payments to be
        // checked.
        waiter.Type("1000");
        till.TouchKey(Command::Payment, Serving::Card);
        waiter.Function(Command::Refund);
        EXPECT_TRUE(till.Shows("Check the payments")) << "the waiter would owe the rest as a tip";
    });
}

TEST(SecondThoughts, OnlyAClosedSaleLeavesItsChangeOnTheScreen) {
    struct Way {
        const char *Name, *Table;
        void (*Leave)(Till&, Serving&);
    };
    // Three ways to get rid of a bill on which 10,00 were given for 6,30. The 3,70 are shown while
    // the bill is open, but none of these ways closes it, so the text must go with the bill. Left
    // there, it would tell the waiter to hand out money nobody is owed.
    const Way ways[] = {
        {"erased", "", [](Till& till, Serving& waiter) { waiter.PressTwice(Command::Clear), till.Answer(true); }},
        {"still owed at its table", "5", [](Till& till, Serving&) { till.TouchKey(Command::Done); }},
        {"left, and a colleague signs on", "",
         [](Till& till, Serving& waiter) { waiter.Function(Command::Quit), till.Type("3333\r"); }},
    };
    TillFolder().Run([&](Till& till) {
        Serving waiter(till);
        for (const Way& way : ways) {
            if (*way.Table) waiter.OpenTable(way.Table);
            for (const char* item : {"Noisette", "Cappuccino"}) waiter.Sell("Coffee", item);
            waiter.Type("1000");
            till.TouchKey(Command::Payment, Serving::Cash);
            EXPECT_TRUE(till.Shows("Change    3,70"));
            way.Leave(till, waiter);
            EXPECT_EQ(waiter.Bill().RowCount, 0) << way.Name;
            EXPECT_FALSE(till.Shows("Change")) << way.Name;
        }
    });
}

TEST(SecondThoughts, MoneyForWhatWasTakenBackPaysNothingForTheNextGuest) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        // 20,00 are given, and then the only item is taken back, so the whole note is change. The
        // bill still has the row of the payment, and that row must not be there for the next
        // guest.
        const auto payAndTakeBack = [&] {
            waiter.Sell("Coffee", "Noisette");
            waiter.Type("2000");
            till.TouchKey(Command::Payment, Serving::Cash);
            waiter.TouchLine(0);
            till.TouchKey(Command::Clear);
            EXPECT_TRUE(till.Shows("Change   20,00"));
        };
        payAndTakeBack();
        waiter.Function(Command::Quit);
        till.Type("1234\r");
        EXPECT_EQ(waiter.Bill().RowCount, 0) << "at the counter";

        // The number says whether the table was stored with its payment, and also how many rows
        // are expected afterwards. A note that was given and returned in one go leaves nothing.
        // The 5,00 that were there when the table was stored are a deposit and stay as one row.
        for (const int stored : {0, 1}) {
            waiter.OpenTable("5");
            if (stored) {
                waiter.Sell("Coffee", "Noisette");
                waiter.Type("500");
                till.TouchKey(Command::Payment, Serving::Cash);
                till.TouchKey(Command::Done);
                waiter.OpenTable("5");
                waiter.TouchLine(0);
                till.TouchKey(Command::Clear);
            } else {
                payAndTakeBack();
            }
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            EXPECT_EQ(waiter.Bill().RowCount, stored) << "a deposit stays";
            till.TouchKey(Command::Done);
        }
    });
}

// A discount of 0,50 brings 2,10 down to 1,60. The new price replaces only the 2,10, and the
// discount stays a row of its own: 2,00 - 0,50 = 1,50. If it had been worked into the price, it
// would be lost here.
TEST(SecondThoughts, ANewPriceLeavesTheDiscountAlone) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Function("50", Command::FixedDiscount);
        ASSERT_EQ(waiter.Bill().RunningTotal, Noisette - 50);
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(0);
        waiter.Type("200");
        till.TouchKey(Command::Price);
        till.TouchKey(Command::Done);
        EXPECT_EQ(waiter.Bill().RunningTotal, 150);
    });
}

TEST(SecondThoughts, TheOnlyDishStaysWhenItsDiscountIsTakenBack) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        // It is tried before the order is sent and after it, as taking back goes different ways
        // then. 20 % of 7,50 are 1,50. Taking off the line of the discount brings back 7,50 and
        // leaves the dish, and only the second Clear empties the bill.
        for (const bool isOrdered : {false, true}) {
            SCOPED_TRACE(isOrdered);
            waiter.OpenTable("5");
            waiter.Sell("Starters", "Terrine");
            waiter.Post(Command::PercentDiscount, 11); // 20 %
            EXPECT_EQ(waiter.Bill().RunningTotal, 600);
            if (isOrdered) till.TouchKey(Command::Done), waiter.OpenTable("5");
            waiter.TouchLine(1);
            till.TouchKey(Command::Clear);
            EXPECT_EQ(waiter.Bill().RunningTotal, 750);
            waiter.TouchLine(0);
            till.TouchKey(Command::Clear);
            EXPECT_EQ(waiter.Bill().RowCount, 0);
        }
    });
}

// The subtotal and its discount of 1,00 belong to the cappuccino above them. When that goes, they
// have nothing to refer to and must go too, although the Noisette stands below. The bill is then
// 2,10 and not 1,10, and the books and the drawer have to agree on it.
TEST(SecondThoughts, ADiscountOnASubtotalGoesWithTheLastLineAboveIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Subtotal); // the guest asks what it is so far
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        till.TouchKey(Command::Subtotal);
        waiter.Function("100", Command::FixedDiscount);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({Noisette});
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, Noisette) << "the guest pays what the books have"; });
    });
}

// The other waiter can't sign on with a record that is set like this. The attempt must not sign
// off the one who is working: he is still the operator after the box, and his sale is untouched.
TEST(SecondThoughts, AWaiterWhoIsRefusedLeavesTheSaleToTheOneBefore) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CWaiterCursor hugo;
            hugo.Read(2);
            hugo.Record.MenuSlots = 0;
            EXPECT_TRUE(hugo.Write());
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Post(Command::Operator, 2);
        till.Answer(true);
        EXPECT_EQ(+waiter.Bill().CurrentOperator, 1);
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
    });
}

// Keys that count the next item, or lead to it, and those that leave the sale.
bool IsForTheNextKey(Command key) {
    switch (key) {
    case Command::Item:
    case Command::Macro:
    case Command::Digit:
    case Command::DecimalPoint:
    case Command::Quantity:
    case Command::Price:
    case Command::GroupPage:
    case Command::Email:
    case Command::Operator:
    case Command::Quit: return true;
    default: return false;
    }
}

// No to every question, away with keyboards and lists, and back from other pages.
void ThinkBetterOfIt(Till& till) {
    // At most five boxes are answered, so a box that keeps coming back can't hold up the test for
    // ever.
    for (int i = 0; i < 5 && till.HasBox(); ++i) till.Answer(false);
    for (const uint16_t cancel : {uint16_t{MenuSelectionZones::Cancel}, CancelOffer})
        if (till.HasButton(cancel)) till.TouchButton(cancel);
    till.Type("\x1B");
    till.Do([&] {
        // A refusal that is still set would lock the keys that follow. It is cleared by hand
        // because the clear key could also act on the bill.
        till.Records().Event.RefusalCode = 0;
        if (till.Records().Event.CurScreen != Screens::Sales) Screen_GoTo(till.Records().Event, Screens::Sales);
    });
}

TEST(SecondThoughts, WhatIsTypedForAKeyIsNoQuantityOfTheNextItem) {
    constexpr uint16_t cappuccino = 105;
    std::vector<Command> keys;
    // Goes through the commands by their numbers and takes those that have a name and aren't meant
    // for the next item. A new command in this range is therefore tested without being listed
    // here. The three added below are outside what the loop finds.
    for (Command key = Command::Item; key <= Command::Tips; key = Command(int(key) + 1))
        if (!Command_Name(key).IsEmpty() && !IsForTheNextKey(key)) keys.push_back(key);
    for (const Command key : {Command::BillRows, Command::Promotion, Command::Reservations}) keys.push_back(key);
    for (const Command list : {Command::MealVoucher, Command::Payment}) std::erase(keys, list); // a touch closes it
    TillFolder().Run([&](Till& till) {
        for (const char* code : {"1234", "3333"}) { // one who may do everything, and one who is refused
            // Clearing the operator lets the second waiter sign on without a key that leaves the
            // sale.
            till.Do([&] { till.Records().Bill.CurrentOperator = 0; });
            Serving waiter(till, code);
            for (const Command key : keys) {
                waiter.Post(Command::Item, cappuccino);
                waiter.Type("3");
                waiter.Post(key);
                ThinkBetterOfIt(till);
                waiter.Post(Command::Item, cappuccino);
                // Looks for the last item from the end, because the key under test may have added
                // rows of its own. Its quantity has to be 1, or the 3 typed for the key has been
                // left behind.
                const int item = FindRowBack(waiter.Bill(), RowTypes{RowType::Item});
                ASSERT_GE(item, 0) << static_cast<int>(key);
                EXPECT_EQ(waiter.Bill().Row[item].Quantity, 1) << code << ", key " << static_cast<int>(key);
            }
        }
    });
}

TEST(SecondThoughts, WhatIsTypedBeforeMoreIsForTheKeyThatIsThere) {
    // The number can be left as digits or already confirmed as a quantity when the waiter goes to
    // the page with the offer key. Changing the page must keep it in both cases: two of five are
    // given away, and 3 * 4,20 = 12,60 remain.
    for (const bool isQuantity : {false, true}) { // "2", or "2 x"
        TillFolder().Run([=](Till& till) {
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino", "5");
            waiter.TouchLine(0);
            waiter.Type("2");
            if (isQuantity) till.TouchKey(Command::Quantity);
            waiter.Function(Command::Offer);
            till.TouchAt({575, 125}); // on the house
            EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 420);
            till.TouchKey(Command::LinkPage);
            // A number that no key has used must not keep the waiter from signing off.
            waiter.Type("2"); // a second thought
            waiter.Function(Command::Quit);
            EXPECT_EQ(+waiter.Bill().CurrentOperator, 0);
        });
    }
}

// A line is marked and a number typed, which could be a quantity or a price. Until it is clear and
// finished, other keys have to be refused, or the 3 would be lost or go to the wrong item. Done
// after the quantity key sets the line: 3 * 4,20 = 12,60.
TEST(SecondThoughts, ANumberForALineWaitsForTheKeyThatSaysWhatItIs) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.TouchLine(0);
        waiter.Type("3");
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("after the quantity"));
        till.Answer(true);
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_TRUE(till.Shows("after the quantity")) << "or he would pay for one";
        till.Answer(true);
        till.TouchText("Noisette");
        EXPECT_TRUE(till.Shows("after the quantity")) << "or there would be three of this one";
        till.Answer(true);
        till.TouchKey(Command::Done);
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 420);

        // Once another item has been sold, a number is for the next item and no longer for the
        // marked line. "2 x" therefore sells two more Noisettes, which makes three of them beside
        // the 12,60.
        waiter.TouchLine(0);
        till.TouchText("Noisette"); // the line stays marked
        waiter.Type("2");
        till.TouchKey(Command::Quantity);
        till.TouchText("Noisette");
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 420 + 3 * Noisette);
        till.TouchKey(Command::Done);

        waiter.TouchLine(0);
        waiter.Type("5");
        till.TouchKey(Command::Quantity);
        // The second number is money, but the quantity of 5 before it has not been finished.
        // Taking the 50,00 now would close the bill with the old number of pieces, so the document
        // key is refused.
        waiter.Type("5000"); // what the guest gives
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_TRUE(till.Shows("after the quantity"));
    });
}

TEST(SecondThoughts, WhatIsForAWholeLineIsNotDoneForSome) {
    constexpr uint16_t child = 8, anyExtra = 1, rare = 1;
    // These keys change a line as a whole, or the whole order. A typed 2 in front of them would
    // mean two of the three pieces, which they can't do. They must refuse instead of ignoring the
    // number, and leave the rows and the total as they were.
    constexpr std::pair<Command, uint16_t> keys[] = {{Command::Modifier, child},
                                                     {Command::Condiment, anyExtra},
                                                     {Command::CookingInstruction, rare},
                                                     {Command::Refund, 0},
                                                     {Command::Offer, 0}};
    TillFolder().Run([&](Till& till) {
        Serving waiter(till);
        waiter.Sell("Mains", "Confit", "3");
        const int32_t total = waiter.Bill().RunningTotal, rows = waiter.Bill().RowCount;
        for (const auto& [command, key] : keys) {
            waiter.Type("2");
            waiter.Post(command, key);
            EXPECT_TRUE(till.HasBox()) << static_cast<int>(command);
            // No line is marked here, so the offer key doesn't know which two are meant and asks
            // for the item. The others say that they work on all pieces.
            EXPECT_TRUE(till.Shows(command == Command::Offer ? "touch the item first" : "it is for all pieces"));
            till.Answer(true);
            EXPECT_EQ(waiter.Bill().RowCount, rows);
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
        }
    });
}

TEST(SecondThoughts, HowManyPiecesWereLostIsNoQuantityOfTheNextItem) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino", "5");
        waiter.TouchLine(0);
        // The 2 says how many of the five are lost, and is used up with that. Three remain, 12,60,
        // and the Noisette after it is a single one.
        waiter.Type("2");
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 420);
        till.TouchText("Noisette");
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 420 + Noisette);
        till.TouchKey(Command::Done);

        // The same at the counter, where nothing was sent before: one of two is lost, and 4,20
        // remain.
        waiter.Sell("Coffee", "Cappuccino", "2"); // at the counter
        waiter.Type("1");
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        EXPECT_EQ(waiter.Bill().RunningTotal, 420);
    });
}

TEST(SecondThoughts, TheInformationKeyTellsOfAnItemInsteadOfSellingIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        // The key changes what the next item key does, and only that one. The first touch opens
        // the page with the price and adds no row; after going back, the same touch sells the
        // item.
        waiter.Function(Command::ItemInfo);
        till.TouchKey(Command::LinkPage);
        till.TouchText("Noisette");
        ASSERT_EQ(till.Screen(), Screens::ItemInformation);
        waiter.Keep("item-information");
        EXPECT_TRUE(till.Shows("EUR 2,10"));
        till.Touch(ItemInformationZones::Back);
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        till.TouchText("Noisette");
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
    });
}

} // namespace
