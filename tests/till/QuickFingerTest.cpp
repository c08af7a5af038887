// Fingers that are quicker than the screen, and those that tap twice.
#include "data/records/Lists.h"
#include "data/system/SetupEdit.h"
#include "gui/input/Touch.h"
#include "till/SecondTap.h"
#include "till/Serving.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"

namespace {

// Posts all presses within one Do, so the later ones are already waiting when the till answers the
// first. Touches made one by one would each find the finished screen. The casts are needed because
// braces allow no narrowing.
void TouchAtOnce(Till& till, std::initializer_list<Point> places) {
    till.Do([&] {
        for (const Point at : places)
            App.Touches.Post({static_cast<int16_t>(at.X), static_cast<int16_t>(at.Y), TouchPhase::Press});
    });
    // An empty turn, so that the till has worked through the presses before the test looks at the
    // result.
    till.Do([] {});
}

// Places instead of keys, because these tests ask what lies under a finger at a given moment.
// Whoever moves a key in the demo shop must change them here.
constexpr Point Table2{490, 140}, CafeCreme{560, 200}, SplitBill{573, 728}, Drinks{512, 165}, Receipt{970, 728},
    CashBelowOk{870, 728}, Send{376, 728}, More{771, 658};

// The second press is made while the room still shows, but counts for the item that takes its
// place: table 2 is open and holds one Café crème at 3.80.
TEST(QuickFinger, HitsTheItemThatLiesWhereItsTableWas) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        TouchAtOnce(till, {Table2, CafeCreme});
        EXPECT_EQ(waiter.Bill().Number, 2);
        EXPECT_EQ(waiter.Bill().RunningTotal, 380);
    });
}

TEST(QuickFinger, HitsWhatTheNextScreenHasThere) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Done);
        // The table is put away and opened again, so that the split starts from a stored bill. The
        // press on Drinks is posted before the split screen is there and must mark them on it, for
        // MoveToPart to have something to move.
        waiter.OpenTable("5");
        TouchAtOnce(till, {SplitBill, Drinks});
        ASSERT_EQ(till.Screen(), Screens::TableSplit);
        till.TouchButton(SplitKeys::MoveToPart);
        EXPECT_EQ(waiter.Bill().RunningTotal, 210) << "the drinks were marked";
    });
}

TEST(QuickFinger, FindsTheZerosOfAWeightWhereThoseOfASaleAre) {
    constexpr Point one{45, 657}, twoZeros{125, 727};
    TillFolder().Run([=](Till& till) {
        Serving clerk(till);
        clerk.Sell("Cheese", "Comté");
        // Two ones and the double zero make 1100 grammes. At 32.00 a kilo that is 35.20; with the
        // zeros lost, 11 grammes would cost only 0.35.
        for (const Point digit : {one, one, twoZeros}) till.TouchAt(digit);
        till.TouchText("Grammes");
        EXPECT_EQ(clerk.Bill().RunningTotal, 3520);
    });
}

TEST(QuickFinger, LosesNoGoodsWhereItKnowsSend) {
    TillFolder().Run([](Till& till) {
        Serving clerk(till);
        clerk.Sell("Cheese", "Comté");
        clerk.Type("110");
        // Send is touched while the till waits for a weight. The typed 110 must outlive it: 110
        // grammes at 32.00 a kilo are 3.52.
        till.TouchAt(Send);
        till.TouchText("Grammes");
        EXPECT_EQ(clerk.Bill().RunningTotal, 352);
    });
}

TEST(QuickFinger, PutsNothingOnTheAccountOfARegularWhoIsThereForHisDiscount) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Function("12", Command::Customer);
        till.TouchAt(More); // to go back
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().Number, 5);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("2");
        till.TouchKey(Command::Store);
        // This touch brings up a box with the regular's name instead of booking at once. After it
        // is refused, the first of the two parts still shows.
        till.TouchAt(Receipt);
        EXPECT_TRUE(till.Shows("Aubert Claire"));
        till.Answer(false);
        EXPECT_TRUE(till.Shows("1/2"));
    });
}

// The split is refused with a message while the press on Receipt is already waiting. That press
// must be dropped: a printed receipt would have emptied the bill and left no row.
TEST(QuickFinger, HitsNothingBehindAMessageThatHasCome) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        TouchAtOnce(till, {SplitBill, Receipt});
        till.Answer(true); // only tables have it
        EXPECT_EQ(waiter.Bill().RowCount, 1) << "nobody has touched the receipt since";
    });
}

TEST(SecondTap, ChoosesNeitherADishOfTheNextCourseNorTheNextSeat) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        waiter.Sell("Menus", "du chef");
        till.TouchText("Terrine");
        TapAgain(till);
        constexpr uint16_t later = 1003;
        // Both dishes must still be on offer, which shows that the second tap on Terrine chose
        // nothing from the list that came after it.
        for (const char* dish : {"Confit", "Mousse"}) {
            EXPECT_TRUE(till.Shows(dish));
            till.TouchKey(static_cast<Command>(EventCode::Button), later);
        }
        till.TouchAt(CashBelowOk);
        // The sleep is in the same Do as the press, so the press is handled at least 350 ms after
        // it was made. It still belongs to the moment of the screen's change, and a slow till
        // mustn't take it for a new, deliberate touch.
        till.Do([] { // the till is busy for a moment
            Touch_ChangeScreen();
            App.Touches.Post({CashBelowOk.X, CashBelowOk.Y, TouchPhase::Press});
            Thread_Sleep(350);
        });
        till.Do([] {});
        EXPECT_EQ(waiter.Bill().PaidTotal, 0);

        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Seat);
        const int seat = waiter.Bill().SplitCounter;
        TapAgain(till);
        EXPECT_EQ(waiter.Bill().SplitCounter, seat);
    });
}

TEST(SecondTap, TakesNothingFromAnItemsNextList) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            constexpr uint16_t steak = 801, pepperSauce = 1;
            CListCursor sauces;
            const uint16_t list = sauces.Create(ListKind::Condiments, "Sauces");
            EXPECT_TRUE(sauces.SetEntries(std::vector<uint16_t>{pepperSauce, 0}));
            // Gives the steak its first list twice and the sauces third. The second link is copied
            // from the first, so the same choices lie in the same places when the next list comes.
            ChangeRecord<CPluCursor>(steak, [=](auto& item) {
                item.Links[2] = list;
                item.LinkBytes[2] = static_cast<uint8_t>(ListKind::Condiments);
                item.Links[1] = item.Links[0];
                item.LinkBytes[1] = item.LinkBytes[0];
            });
        });
        Serving waiter(till);
        waiter.Sell("Mains", "Steak frites");
        till.TouchText("Bleu");
        TapAgain(till); // the next list is the same
        TapAgain(till);
        till.TouchText("Nothing");
        EXPECT_EQ(waiter.Bill().RunningTotal, 1790);
    });
}

// A second tap on a reduction is ignored, but one on a surcharge counts. 2.10 less 30 % is 1.47,
// where twice would give 1.03; then two surcharges of 3.00 make 7.47.
TEST(SecondTap, LowersNoPriceTwice) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Function(Command::Modifier);
        till.TouchText("Enfant");
        TapAgain(till);
        EXPECT_EQ(waiter.Bill().RunningTotal, 147) << "30 % less";
        till.TouchText("Grande faim");
        TapAgain(till);
        EXPECT_EQ(waiter.Bill().RunningTotal, 747) << "as an item's key sells two";
    });
}

TEST(SecondTap, PaysNothingOfWhatTheGuestStillOwes) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        // Pays 1.00 of 2.10 in cash. A payment key without an amount takes all that is left, so a
        // second tap that counted would bring the paid total to 210.
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        TapAgain(till);
        EXPECT_EQ(waiter.Bill().PaidTotal, 100) << "the rest is on his card";
    });
}

} // namespace
