/*
 * Plays out what happens when a window opens over a sale: a row given away, the covers keyboard,
 * the payment list, the last sale, a card's balance. Each test runs its lambda on a till with a
 * folder of its own, sends keys, touches and scans through Till, and then reads the screen number,
 * the texts shown and the bill in Records(). Settings, card records and the clock are changed
 * inside till.Do, ahead of the keys that depend on them.
 */
#include "Eventually.h"
#include "till/SettingsHand.h"
#include "till/Technician.h"

#include "core/DateTime.h"
#include "data/cards/CardBalances.h"
#include "data/records/Cards.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/Screen.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "zones/CardBalanceZones.h"
#include "zones/LastSaleZones.h"
#include "zones/OfferedRowZones.h"
#include "zones/Screens.h"

namespace {

constexpr uint16_t Coffee = 101;

TEST(SalePopups, TheOnlyRowOfACounterSaleIsGivenAwayOnce) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchKey(Command::Item, Coffee);
        Open(till, Screens::OfferedRow);
        SettingsHand(till).Picture("offered");
        till.Touch(OfferedRowZones::Reason + 1);
        EXPECT_EQ(till.Screen(), Screens::Sales);
        // The second zone, Reason + 1, leaves 2 in the row, so the stored reason is one more than
        // the offset of the zone. The unary plus turns both fields into plain values, because
        // std::pair takes its arguments by reference and a bit-field can't be bound so.
        EXPECT_EQ(std::pair(+till.Records().Bill.Row[0].OfferReason, +till.Records().Bill.RunningTotal),
                  std::pair(2, 0));
        Open(till, Screens::OfferedRow);
        EXPECT_TRUE(till.Shows("touch the item first"));
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

TEST(SalePopups, ATableOnWhichAllWasLostIsClosed) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        for (const Command before : {Command::Covers, Command::CourseLevel}) {
            waiter.OpenTable("5");
            waiter.Type("2");
            waiter.Post(before);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.TouchLine(1);
            Open(till, Screens::OfferedRow);
            till.Touch(OfferedRowZones::Reason);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_FALSE(Table_Stored(till, 5));
        }
        Books_Of(till).ExpectTotals({0, 0});
    });
}

TEST(SalePopups, TheClockGoesOnBehindThem) {
    constexpr uint16_t functions = 5;
    constexpr uint8_t keyboard = 7, menu = 8; // minutes
    TillFolder().Run([](Till& till) {
        const auto setClock = [&](uint8_t minute) {
            till.Do([=] {
                Clock_SetPacked({.Second = 0, .Minute = minute, .Hour = 12, .Day = 15, .Month = 1, .Year = 27});
            });
        };
        const auto expectClock = [&](uint8_t minute) {
            setClock(minute);
            // The text is built for one digit only: 7 gives "12:07", while 10 would give "12:010".
            // The till draws in its own time, so the test waits for the text instead of reading it
            // once.
            EXPECT_TRUE(Eventually([&] { return till.Shows("12:0" + std::to_string(minute)); }));
        };
        setClock(0); // it is drawn again with a new minute only, and it may be seven minutes past already
        till.Type("1234\r");
        till.TouchKey(Command::Item, Coffee);
        till.TouchKey(Command::Covers);
        expectClock(keyboard);
        till.Type("\x1B");
        till.TouchKey(Command::LinkPage, functions);
        till.TouchKey(Command::Payment, 0); // any of a list
        expectClock(menu);
        till.TouchText("Cheque");
    });
}

TEST(SalePopups, AWaiterWithoutTheRightGivesNothingAway) {
    TillFolder().Run([](Till& till) {
        till.Type("3333\r");
        till.TouchKey(Command::Item, Coffee);
        Open(till, Screens::OfferedRow);
        EXPECT_TRUE(till.Shows("not allowed"));
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

TEST(SalePopups, TheLastSaleStaysUntilATouchBesideIt) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->CounterModeWindow = 1; });
        till.Type("1234\r");
        for (int sale = 0; sale < 2; sale++) {
            till.TouchKey(Command::Item, Coffee);
            till.TouchKey(Command::Document, 1);
            ASSERT_EQ(till.Screen(), Screens::LastSale);
            till.Touch(LastSaleZones::Sum);
            SettingsHand(till).Picture("last-sale");
            // The sum runs over both sales: 3,60 must be missing after the first coffee and be
            // there after the second.
            EXPECT_EQ(till.Shows("3,60"), sale == 1);
            till.TouchAt({100, 100});
            ASSERT_EQ(till.Screen(), Screens::Sales);
        }
        Open(till, Screens::CardBalance);
        SettingsHand(till).Picture("card-balance");
        EXPECT_TRUE(till.Shows("Empty"));
        till.Touch(CardBalanceZones::Back);
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

TEST(SalePopups, WhoeverScansTheNextItemHasReadThem) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CCardCursor card;
            card.Record.Type = CardType::Order;
            card.Record.Function = Coffee;
            Stringx("4006381333931").CopyTo(card.Record.Code, '\0');
            EXPECT_TRUE(card.Write(1));
            SetupEdit()->CounterModeWindow = 1;
        });
        till.Type("1234\r");
        const int32_t price = PriceOfCoffee(till);
        for (const uint16_t popup : {Screens::LastSale, Screens::ItemInformation}) {
            till.TouchKey(Command::Item, Coffee);
            till.TouchKey(Command::Document, 1);
            if (popup == Screens::ItemInformation) {
                till.TouchAt({100, 100});
                // The information page is opened here without its key, so the number of the item
                // has to be put into the event by hand first.
                till.Do([&] { till.Records().Event.KeyId = Coffee; });
                Open(till, popup);
            }
            ASSERT_EQ(till.Screen(), popup);
            till.Type("$4006381333931\r");
            EXPECT_EQ(till.Screen(), Screens::Sales);
            EXPECT_EQ(till.Records().Bill.RunningTotal, price);
            till.TouchKey(Command::Document, 1);
            till.TouchAt({100, 100});
        }
        till.Do([] { EXPECT_TRUE(Card_Book(11, {CardOperation::Reload, 1000, 1, 1})); });
        till.TouchKey(Command::Item, Coffee);
        for (int times = 0; times < 2; times++) till.Type("$70010011\r"); // it lies on its reader
        // The balance stays open although two items are scanned behind it, and both are still
        // sold: one coffee by key and two by scanner make 3 * price.
        till.Type("$4006381333931\r$4006381333931\r");
        EXPECT_EQ(till.Screen(), Screens::CardBalance) << "it may have to be read first";
        till.Touch(CardBalanceZones::Back);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 3 * price);
        till.TouchAt({150, 133}); // the line of the card
        // The card's line is marked now, and the scan must still sell a fourth coffee instead of
        // acting on that line.
        till.Type("$4006381333931\r");
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 4 * price);
        till.Type("$2000105003507\r"); // a label with its price
        EXPECT_EQ(till.Records().Bill.RunningTotal, 4 * price + 350);
    });
}

} // namespace
