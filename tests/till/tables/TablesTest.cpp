/*
 * Drives a till by touches and typed digits, and checks what tables and take-away bills then show,
 * cost, print and store. A test makes a TillFolder and passes Run a lambda; a second Run on the
 * same folder meets the data that the first one left. Records are prepared or read inside
 * Till::Do, while orders go through the same keys that a waiter uses. The flow repeats: sell at
 * the counter or a table, move the bill by touching another table or a parcel and answering the
 * question, then compare running totals, receipts and bar tickets. Amounts are whole hundredths,
 * so 630 is shown as 6,30.
 */
#include "UnreadableDisk.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "till/link/Staff.h"

#include "bill/SalesDesk.h"
#include "bill/TrackStore.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeyPages.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Discounts.h"
#include "data/records/Menus.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/screen/Screen.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"

namespace {

constexpr uint32_t Table4 = 4;

// A failed ASSERT returns from this helper only, so the calling test goes on with its next step
// and may report further failures that stem from this one.
void SignOn(Till& till, const char* code) {
    till.Type(std::string(code) + '\r');
    ASSERT_EQ(till.Screen(), Screens::Sales);
}

void OpenTable4(Till& till) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Track, Table4);
}

// Done stores the order and must also leave the table; otherwise a second Order would begin with
// table 4 still open. The check at the end holds every caller to that.
void Order(Till& till, const char* item) {
    OpenTable4(till);
    till.TouchText(item);
    till.TouchKey(Command::Done);
    EXPECT_FALSE(till.Shows("Table 4"));
}

// The guest before pays 1000 for 460, so there is change on display when table 4 is opened. The
// two orders are given on separate visits, and the second must add to the first: 210 + 420 = 630,
// read back as 6,30 by a new run on the same folder.
TEST(Tables, KeepTwoOrdersOverARestart) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        till.TouchText("Café viennois");
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Document, Serving::Receipt);
        OpenTable4(till);
        EXPECT_FALSE(till.Shows("Change")) << "that was the guest before";
        Order(till, "Noisette");
        Order(till, "Cappuccino");
    });
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        OpenTable4(till);
        for (const char* text : {"Table 4", "Noisette", "Cappuccino", "6,30"}) EXPECT_TRUE(till.Shows(text)) << text;
    });
}

// Three runs share one folder: store an order, fail to read it, read it again. Were the failed
// read taken for an empty table, the second run could store that emptiness over the order, and the
// third would no longer find the Noisette.
TEST(Tables, OneThatCannotBeReadJustNowStaysShutAndKeepsItsOrder) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        Order(till, "Noisette");
    });
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        // Made after signing on, so it is the opening of the table that meets the unreadable file.
        // Being static, it isn't destroyed when this lambda returns.
        static const UnreadableDisk disk(Track_File(0, 4).View());
        OpenTable4(till);
        EXPECT_TRUE(till.HasBox());
        // Agreeing to the box must not open the table either, as an order typed there would start
        // from a bill that nobody has read.
        till.Answer(true);
        EXPECT_FALSE(till.Shows("Table 4"));
    });
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        OpenTable4(till);
        EXPECT_TRUE(till.Shows("Noisette"));
    });
}

TEST(Tables, ANumberThatWasTypedBeforeATableIsTouchedIsAskedFor) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        // A typed 3 followed by a touch on table 4 can mean either table, so the till asks. Yes
        // takes the typed number and opens table 3, no takes the touched key and opens table 4.
        // Done ends each round, so that the next one starts with no table open.
        for (const bool meansTyped : {false, true}) {
            till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
            waiter.Type("3");
            till.TouchKey(Command::Track, Table4);
            waiter.Keep("typed-table");
            till.Answer(meansTyped);
            EXPECT_TRUE(till.Shows(meansTyped ? "Table 3" : "Table 4"));
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Done);
        }
    });
}

// The position of the range that holds a table's number picks the price: tables 1 to 4 are in
// range 0 and take Prices[0], tables 5 to 9 are in range 1 and take Prices[1]. A Cappuccino thus
// costs 420 at table 2 and 500 at table 6. It changes stored records, so callers run it inside
// Till::Do.
void BuildTerrace() { // of tables 5 to 9
    ChangeRecord<CTrackSetupCursor>(1, [](auto& kind) {
        kind.PriceListByRange = 1;
        kind.TableRanges[0] = {1, 4};
        kind.TableRanges[1] = {5, 9};
    });
    ChangeRecord<CPluCursor>(105, [](auto& cappuccino) { cappuccino.Prices[1] = 500; });
}

TEST(Tables, HaveThePricesOfTheirNumbersAndTheCounterKeepsItsOwn) {
    TillFolder().Run([](Till& till) {
        till.Do(BuildTerrace);
        Serving waiter(till);
        // The ranges alternate, so a price list left over from the table before would show up as a
        // wrong total.
        for (const auto& [table, price] : {std::pair("6", 500), std::pair("2", 420), std::pair("7", 500)}) {
            waiter.OpenTable(table);
            waiter.Sell("Coffee", "Cappuccino");
            EXPECT_EQ(waiter.Bill().RunningTotal, price) << table;
            // Comes after the total is checked, and so can only harm what follows: the next table,
            // and later the counter, must begin with their own list and not with this one.
            if (price == 500) waiter.Post(Command::PriceList, 3); // for a member who sits there
            till.TouchKey(Command::Done);
        }
        waiter.OpenTable("8");              // by mistake
        waiter.Post(Command::Customer, 12); // who has 5 % off
        EXPECT_TRUE(till.Shows("Aubert Clair"));
        // Leaves table 8 by the page keys, without Done and without any item ordered. The counter
        // must then take over neither the customer nor the terrace's list: the next Cappuccino
        // costs 420, not 399 with his 5 % off and not 500.
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        EXPECT_FALSE(till.Shows("Aubert Clair")) << "who isn't the counter's guest";
        EXPECT_TRUE(till.Shows("Price List 1"));
        waiter.Sell("Coffee", "Cappuccino");
        EXPECT_EQ(waiter.Bill().RunningTotal, 420);
        till.TouchKey(Command::Document, Serving::Receipt);

        // Two lines are typed at the counter, one at the list price of 420 and one at a price of
        // 300 entered by hand. Taking them to table 8 changes the first to 500 and must leave the
        // second alone, which makes 800.
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("300");
        till.TouchKey(Command::Price);
        till.TouchText("Cappuccino");
        waiter.OpenTable("8");
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 500 + 300) << "typed before anybody said for which table";
        till.TouchKey(Command::Document, Serving::Receipt);

        // Handing the till to a colleague and back parts the first Cappuccino from the second.
        // With PrintingOnCounter set, the first keeps its counter price and the bill is 420 + 500
        // = 920; without it, the first takes the table's price as well and the bill is 1000. The
        // second is typed after the change of waiters and costs 500 both times.
        for (const auto& [isServed, price] : {std::pair(true, 420), std::pair(false, 500)}) {
            till.Do([=] { SetupEdit()->PrintingOnCounter = isServed; });
            waiter.Sell("Coffee", "Cappuccino");
            for (const uint16_t colleague : {2, 1}) waiter.Post(Command::Operator, colleague);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.OpenTable("8");
            till.Answer(true);
            EXPECT_EQ(waiter.Bill().RunningTotal, price + 500) << "the first has waited for its waiter, or at the bar";
            till.TouchKey(Command::Document, Serving::Receipt);
        }

        // Table 6 still holds the Cappuccino from the loop above. It is moved to a separate part,
        // and what is added to that part must cost the table's 500 and not the counter's 420.
        waiter.OpenTable("6");
        till.TouchKey(Command::Store);
        till.TouchText("Cappuccino");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Cappuccino");
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 500) << "for a guest who pays apart";
        till.TouchKey(Command::Document, Serving::Receipt);

        // Table 7 also has its Cappuccino from the loop. Sharing it between two leaves 250 on the
        // open share, and the new one is added at the full 500, so 750.
        waiter.OpenTable("7");
        Open(till, Screens::SplitMenu, 2);
        for (const uint16_t touched : {0, 100}) till.TouchButton(touched);
        waiter.Sell("Coffee", "Cappuccino");
        EXPECT_EQ(waiter.Bill().RunningTotal, 500 / 2 + 500) << "for one who shares equally";
    });
}

TEST(Tables, LeaveWhatWasTypedBeforeAndIsTakenAwayItsOwnPriceAndVat) {
    constexpr uint8_t takenAway = 2;
    TillFolder().Run([&](Till& till) {
        till.Do([] {
            BuildTerrace();
            ChangeRecord<CPluCursor>(105, [](auto& cappuccino) { // as at the counter, but for the VAT
                // Makes the price for taking away equal to the counter's 420. The total alone
                // therefore can't tell which list was used for the line; the VAT code checked at
                // the end does.
                cappuccino.Prices[2] = cappuccino.Prices[0];
                cappuccino.SetTaxIndex(2, takenAway);
            });
            ProgramTakeAway({}, 0);
            // Lists are counted from one and prices from zero, so list 3 reads Prices[2] and the
            // VAT set at index 2.
            ChangeRecord<CModifierCursor>(TakeAwayModifier, [](auto& modifier) { modifier.Value = 3; });
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::Modifier, TakeAwayModifier);
        // A plain line brought from the counter would now change to the terrace's 500. This one
        // has the take-away modifier, and must keep both its 420 and its VAT code.
        waiter.OpenTable("8");
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 420);
        EXPECT_EQ(waiter.Bill().Row[0].VatCode, takenAway);
    });
}

TEST(Tables, AlsoHaveTheirPricesForMenusAndOffersThatWereTypedBefore) {
    constexpr uint16_t pair = 853;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            BuildTerrace();
            for (const uint16_t dessert : {1003, 1104})
                ChangeRecord<CPluCursor>(dessert, [](auto& item) { item.Prices[1] = 800; });
            // Both menus get the terrace price, so the expected total doesn't depend on the day on
            // which the test is run.
            for (const uint16_t number : {1, 2}) { // on weekdays, and at weekends
                DayMenuRecord menu{};
                ASSERT_TRUE(Table_Read(number, menu));
                menu.Prices[1] = 1990;
                EXPECT_TRUE(Table_Write(number, menu));
            }
            CPromotionCursor promotion;
            promotion.Record = {"Happy hour", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            ASSERT_TRUE(promotion.Write(1));
            ASSERT_TRUE(PromotionRules_Save({PromotionRule_Parse("1;L;P105Q=1;%*50;").value()}));
        });
        Serving waiter(till);
        waiter.Post(Command::Item, 105);
        waiter.Post(Command::Item, pair);
        till.TouchText("Faisselle");
        till.TouchText("flottante");
        waiter.Type("2");
        waiter.Post(Command::DayMenu);
        // Asks for the subtotal while the order is still at the counter and its prices are the
        // counter's. After the move the offer has to be worked out anew from the terrace price:
        // half of 500 is 250, not half of 420.
        waiter.Post(Command::Subtotal);
        waiter.OpenTable("8");
        till.Answer(true);
        // 250 for the Cappuccino at half price, 800 for the pair with both its desserts together,
        // and 3980 for two day menus, which makes 5030.
        EXPECT_EQ(waiter.Bill().RunningTotal, 500 / 2 + 800 + 2 * 1990);
    });
}

// Kind and number share one argument: the kind is in the upper 16 bits and the number in the lower
// ones, so parcel 1 is sent as 65537. Without the upper part it would read as table 1. The same
// bill is kind 1, number 1 for Track_Exists.
void TouchParcel(Till& till, uint16_t number) { // as the key of a take-away bill does
    constexpr uint32_t takeAway = 1 << 16;
    till.Do([&] {
        Screen_Post(till.Records().Event, Screens::Sales, static_cast<uint8_t>(Command::Track), 0, number,
                    takeAway | number);
    });
    // The job before only posts the event. This empty one is a further pass through Till::Do
    // before the caller touches anything else.
    till.Do([] {});
}

// Stores the charge as discount record 20 and points the tables at that number, while parcels get
// no charge. With isAmount the value is a sum, so 250 is 2,50 on the bill; without it the value is
// in hundredths of a percent, so 1000 is 10 %. GuestRequest is cleared so that touching a parcel
// isn't held up by the question for a name.
void ChargeAtTables(bool isAmount, uint32_t value) { // a service charge, or a fee for each bill
    CDiscountCursor charge;
    std::strcpy(charge.Record.Name, "Service");
    charge.Record.IsAmount = isAmount;
    charge.Record.Value = value;
    CTrackSetupCursor tables = TrackSetup_Of(0), parcels = TrackSetup_Of(1);
    tables.Record.DiscountSurcharge = 20;
    parcels.Record.GuestRequest = 0;
    ASSERT_TRUE(charge.Write(20) && tables.Write() && parcels.Write());
}

// Prints a receipt for one line and leaves the rest on the table. The table is still open on
// return, so callers can go on with it at once, for example with a Document key for those who
// stay. The line is found by its text, which must therefore be on display after Store.
void PayApart(Till& till, uint32_t table, const char* line) {
    Table_Touch(till, table);
    till.TouchKey(Command::Store);
    till.TouchText(line);
    till.TouchButton(SplitKeys::MoveToPart);
    till.TouchButton(SplitKeys::Document);
    till.TouchButton(SplitKeys::Leave);
}

TEST(TakeAway, TheChargeOfAKindIsToldBeforeItIsPaidAndTakenOnce) {
    constexpr int32_t cappuccino = 420, viennois = 460, service = 250;
    TillFolder().Run([](Till& till) {
        till.Do([] { ChargeAtTables(true, service); });
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Café viennois");
        EXPECT_TRUE(till.Shows("11,30")) << "a caller asks for it: " << testing::PrintToString(till.Texts());
        waiter.Post(Command::Subtotal);
        till.TouchKey(Command::Document, Serving::PreBill);
        // The subtotal and the pre-bill have both had a chance to add the fee by now. It must
        // still be there once: 420 + 460 + 250 = 1130.
        EXPECT_EQ(Table_Total(till, 4), cappuccino + viennois + service);
        PayApart(till, 4, "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);

        Table_Order(till, 5, {"Cappuccino"});
        EXPECT_EQ(Table_Total(till, 5), cappuccino + service);
        Table_Touch(till, 5);
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash); // a deposit
        // Moving the bill from table 5 to a parcel drops the fee, so 670 becomes 420. The deposit
        // of 100 doesn't lower the running total, it only counts as paid.
        TouchParcel(till, 1);                           // they take it along
        till.Answer(true);
        // The unary plus turns the constant into a plain value. EXPECT_EQ takes references, and
        // this lambda captures nothing, so the bare name wouldn't compile here.
        EXPECT_EQ(waiter.Bill().RunningTotal, +cappuccino) << "he types it into the card's terminal";
        till.TouchKey(Command::Document, Serving::Receipt);

        // From here on the charge is 10 %. A percentage follows each part of a divided bill, 506
        // for the Café viennois and 462 for the Cappuccino, whereas the fixed fee above stayed
        // whole with the rest of table 4.
        till.Do([] { ChargeAtTables(false, 1000); });
        Table_Order(till, 6, {"Cappuccino", "Café viennois"});
        PayApart(till, 6, "Café viennois");
        EXPECT_EQ(Table_Total(till, 6), cappuccino * 11 / 10) << "those who stay pay their share";
        till.TouchKey(Command::Document, Serving::Receipt);

        for (const char* item : {"Cappuccino", "Café viennois"}) waiter.Sell("Coffee", item); // at the bar
        // The waiter quits with two lines still open at the bar and signs on again. They must go
        // to table 7 and take on its charge there, though they were typed where none is due.
        waiter.Function(Command::Quit);
        till.Type("1234\r");
        Table_Touch(till, 7);
        till.Answer(true);
        PayApart(till, 7, "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);

        Table_Order(till, 8, {"Cappuccino"});
        // The order was stored at 10 % and is opened at 20 %. The charge is worked out again on
        // opening, so 504 is due and not 462.
        till.Do([] { ChargeAtTables(false, 2000); }); // the owner has raised it meanwhile
        Table_Touch(till, 8);
        EXPECT_EQ(waiter.Bill().RunningTotal, cappuccino * 12 / 10);
        till.TouchKey(Command::Document, Serving::Receipt);
        // One total for each receipt, in order: 420 and 710 from table 4, 420 for the parcel, 506
        // and 462 from table 6, 462 and 506 from table 7, and 504 from table 8.
        Books_Of(till).ExpectTotals({cappuccino, viennois + service, cappuccino, viennois * 11 / 10,
                                     cappuccino * 11 / 10, cappuccino * 11 / 10, viennois * 11 / 10,
                                     cappuccino * 12 / 10});
    });
}

TEST(TakeAway, HasItsPricesAndVatThoughItsOrderWasTypedFirst) {
    constexpr uint16_t cappuccino = 105;
    constexpr uint8_t reducedVat = 2;
    constexpr int32_t toGo = 380;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ChangeRecord<CPluCursor>(cappuccino, [](auto& item) {
                item.Prices[1] = toGo;
                item.SetTaxIndex(1, reducedVat);
            });
            // Setup records are counted from one, so parcels, which are kind 1 elsewhere, have
            // record 2. Their price list 2 reads Prices[1] and the VAT at index 1.
            ChangeRecord<CTrackSetupCursor>(2, [](auto& parcels) { parcels.PriceList = 2, parcels.GuestRequest = 0; });
        });
        Serving waiter(till);
        // The first round brings the order from the counter, the second from table 5. Both must
        // end with the same price and VAT.
        for (const char* table : {"", "5"}) { // who sat down there thinks better of it
            if (*table) waiter.OpenTable(table);
            waiter.Sell("Coffee", "Cappuccino");
            TouchParcel(till, 1);
            till.Answer(true);
            EXPECT_EQ(waiter.Bill().RunningTotal, +toGo) << table;
            // VatCode is a narrow integer; the plus widens it, so that a failure prints a number
            // and not a character.
            EXPECT_EQ(+waiter.Bill().Row[0].VatCode, +reducedVat) << table;
            till.TouchKey(Command::Document, Serving::Receipt);
        }
    });
}

// Three dishes are typed one by one, and the till itself charges the menu when that is cheaper.
// Moving the bill to a parcel changes both the menu's price and the tart's, so the choice must be
// made again and may turn out either way.
TEST(TakeAway, HasTheMenusThatSaveThereThoughItsOrderWasTypedFirst) {
    constexpr uint16_t menu = 851, egg = 701, duck = 804, tart = 1101;
    constexpr uint8_t reducedVat = 2; // also for an egg's supplement
    constexpr int32_t eatIn = 590 + 1950 + 690;
    struct Case {
        int32_t MenuHere, MenuToGo, TartToGo, Here, ToGo, Included = 0; // what the egg is charged with
    };
    // The dishes cost 590 + 1950 + 690 = 3230 here. In the first case a menu at 4000 saves nothing
    // here, but at 2500 it does to go. In the second it saves here at 2700, while to go the tart
    // costs 100 and the dishes only 2640, so the menu is given up; the 590 taken off there is the
    // tart's 690 - 100, not the egg's price. In the last two the menu is the cheaper one in both
    // places.
    constexpr Case cases[] = {{4000, 2500, 690, eatIn, 2500},
                              {2700, 2700, 100, 2700, eatIn - 590},
                              {2700, 2600, 690, 2700, 2600},
                              {2700, 2600, 690, 2700, 2600, 100}};
    for (const Case& c : cases) {
        TillFolder().Run([&](Till& till) {
            till.Do([&] {
                SetupEdit()->AutoFrenchMenu = 1;
                ChangeRecord<CPluCursor>(menu, [&](auto& item) {
                    item.Prices[0] = c.MenuHere;
                    item.Prices[1] = c.MenuToGo;
                    item.ExtraPriceIncluded = c.Included != 0;
                });
                ChangeRecord<CPluCursor>(tart, [&](auto& item) { item.Prices[1] = c.TartToGo; });
                ChangeRecord<CPluCursor>(egg, [&](auto& item) {
                    item.SetTaxIndex(1, reducedVat);
                    // In the fourth case the egg carries 100 of its own inside the menu. With
                    // ExtraPriceIncluded that is part of the menu's price, so the totals stay at
                    // 2700 and 2600.
                    item.Prices[SupplementLevel] = c.Included;
                });
                ChangeRecord<CTrackSetupCursor>(2, [](auto& parcels) {
                    parcels.PriceList = 2;
                    parcels.GuestRequest = 0;
                });
            });
            Serving waiter(till);
            for (const uint16_t dish : {egg, duck, tart}) waiter.Post(Command::Item, dish);
            EXPECT_EQ(waiter.Bill().RunningTotal, c.Here);
            TouchParcel(till, 1);
            till.Answer(true);
            EXPECT_EQ(waiter.Bill().RunningTotal, c.ToGo);
            const TrackRecord bill = waiter.Bill();
            const int first = FindRow(bill, [=](const TrackRow& row) { return row.Item == egg; });
            // The egg has the reduced VAT to go whether it is charged alone or stands in a menu,
            // even when it is charged with nothing.
            EXPECT_EQ(+bill.Row[first].VatCode, +reducedVat);
        });
    }
}

TEST(TakeAway, ARegularPaysTheSameFeeWhenHeIsNamedLate) {
    constexpr int32_t cappuccino = 420, fee = 250, saved = 21;
    TillFolder().Run([](Till& till) {
        till.Do([] { ChargeAtTables(true, fee); });
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        Table_Touch(till, 4);
        waiter.Post(Command::Customer, 12); // has 5 % off
        // The 5 % is taken from the dishes and not from the fee: 420 - 21 + 250 = 649. Reopening
        // the paid bill at table 7 must give 649 again, with neither the fee nor the discount
        // counted a second time.
        EXPECT_EQ(waiter.Bill().RunningTotal, cappuccino - saved + fee);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("Cappuccino", "7");
        EXPECT_EQ(Table_Total(till, 7), cappuccino - saved + fee);
    });
}

TEST(TakeAway, IsStillForWhoeverCalledWhenHisFirstDishIsCorrected) {
    constexpr uint16_t regular = 12;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        for (const bool goesOn : {true, false}) {
            TouchParcel(till, 1);
            // GuestRequest isn't cleared in this test, so a new parcel asks for a name, and it is
            // typed here.
            till.Type("DURAND\r");
            waiter.Post(Command::Customer, regular);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.TouchLine(0);
            till.TouchKey(Command::Clear);
            // The bill has no dish left at this point. It must not be taken for an unused one, or
            // the customer and his 5 % would be lost before the next dish is typed.
            EXPECT_EQ(+waiter.Bill().Customer, +regular) << "his address is on the bill";
            if (goesOn) waiter.Sell("Coffee", "Noisette");
            till.TouchKey(goesOn ? Command::Document : Command::Done, goesOn ? Serving::Receipt : Till::AnyOf);
            EXPECT_FALSE(till.HasBox());
            // Parcel 1 has to be gone after both rounds, whether it was paid or left without a
            // dish. The next round uses the same number and expects to start anew.
            till.Do([] { EXPECT_FALSE(Track_Exists(1, 1)); });
        }
        // Only the first round prints a receipt, for a Noisette at 210. Its 5 % is 10.5, and the
        // total comes to 199.
        Books_Of(till).ExpectTotals({199}); // less 5 %
    });
}

TEST(TakeAway, WhoTakesAlongWhatWasOnHisPreBillOwesNoServiceUnlessHeStays) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChargeAtTables(true, 250); });
        Serving waiter(till);
        for (const bool stays : {false, true}) {
            waiter.OpenTable("4");
            waiter.Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Document, Serving::PreBill);
            Table_Touch(till, 4);
            TouchParcel(till, 1);
            till.Answer(true);
            if (stays) {
                // Puts the parcel away, opens it again and moves it back to table 4, so the fee
                // that was dropped on the way out has to return.
                till.TouchKey(Command::Done);
                TouchParcel(till, 1);
                Table_Touch(till, 4);
                till.Answer(true);
            }
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        TouchParcel(till, 2); // with its bill, and then he sits down
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::PreBill);
        TouchParcel(till, 2);
        Table_Touch(till, 4);
        till.Answer(true);
        till.TouchKey(Command::Document, Serving::Receipt);
        // 420 for the one who leaves, 420 + 250 = 670 for the one who comes back to his table, and
        // 670 for the parcel that had its pre-bill before its guest sat down.
        Books_Of(till).ExpectTotals({420, 670, 670});
    });
}

TEST(Tables, WhoIsGivenAllOwesNoService) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChargeAtTables(true, 250); });
        Serving waiter(till);
        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::Offer);
        till.TouchAt({575, 125}); // on the house
        till.TouchKey(Command::Done);
        // The fee is a fixed 250 and doesn't shrink with the price, so it has to be left out
        // altogether when nothing on the bill is charged.
        EXPECT_EQ(Table_Total(till, 6), 0);
    });
}

TEST(Tables, WhoHasOnlySatDownOwesNoFee) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChargeAtTables(true, 250); });
        Serving waiter(till);
        waiter.OpenTable("6");
        waiter.Type("2");
        till.TouchKey(Command::Covers);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        waiter.TouchLine(1);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Table_Total(till, 6), 0);

        Table_Order(till, 7, {"Cappuccino"});
        Table_Touch(till, 7);
        TouchParcel(till, 1); // without a fee
        till.Answer(true);
        waiter.Sell("Coffee", "Cappuccino");
        // Row 0 came from table 7 and row 1 has just been typed. Dropping the fee in the move must
        // not make the new row count as stored.
        EXPECT_FALSE(Row_IsStored(waiter.Bill(), 1)) << "whoever mistypes may take it back";
    });
}

TEST(Tables, AShareThatIsOpenedAgainCostsWhatItsGuestHasPaid) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChargeAtTables(true, 250); });
        Serving waiter(till);
        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        Table_Touch(till, 6);
        Open(till, Screens::SplitMenu, 2);
        for (const uint16_t touched : {0, 100}) till.TouchButton(touched);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("Cappuccino", "7");
        // Half of 420 + 250 is 335. The share already contains its part of the fee, so opening it
        // at table 7 must not add another 250.
        EXPECT_EQ(Table_Total(till, 7), (420 + 250) / 2);
    });
}

// All that a guest, a cook or the books would miss.
std::multiset<std::string> WhatIsOn(Till& till, uint16_t table) {
    // Gives the guest's name and one string for each row. A multiset compares two bills whatever
    // the order of their rows, but still notices a row that is missing or doubled.
    TrackRecord bill{};
    till.Do([&] { EXPECT_TRUE(Track_Load(0, table, bill)); });
    std::multiset<std::string> all{bill.GuestName};
    for (const TrackRow& row : Rows(bill)) {
        std::ostringstream text;
        // The casts give the list a single type, and make narrow fields print as numbers and not
        // as characters.
        for (const int64_t value : {int64_t(row.Type), int64_t(row.Item), int64_t(row.Quantity), int64_t(row.Amount),
                                    int64_t(row.Seat), int64_t(row.Sent), int64_t(row.SecondTotal),
                                    int64_t(row.LinkGroup), int64_t(row.Sequence), int64_t(row.Extra)})
            text << value << ' ';
        // On an Info row Item is an index into the bill's Texts. The words are added as well,
        // since an equal index doesn't prove an equal text.
        if (Is(row, RowType::Info)) text << bill.Texts[row.Item].Text;
        all.insert(text.str());
    }
    return all;
}

TEST(Tables, WhereverGuestsSitNothingOfTheirBillIsLost) {
    constexpr uint16_t child = 8, happyHour = 11, confit = 804;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Type("4");
        till.TouchKey(Command::Covers);
        waiter.Post(Command::Guest);
        till.Type("martin\r");
        waiter.Post(Command::Seat, 1);
        waiter.Sell("Menus", "du chef");
        for (const char* dish : {"Oeuf", "Entrec", "Tarte citron"}) till.TouchText(dish);
        till.TouchKey(Command::Done);
        waiter.Post(Command::Seat, 2);
        waiter.Sell("Mains", "Steak frites");
        till.TouchText("Saignant");
        waiter.Post(Command::Modifier, child);
        waiter.Post(Command::Seat, 3);
        waiter.Post(Command::Item, confit);
        waiter.Post(Command::PercentDiscount, happyHour);
        waiter.Post(Command::InfoLine);
        till.Type("nuts\r");
        till.TouchKey(Command::Done);
        const auto ordered = WhatIsOn(till, 5);
        // The guest's name and eleven rows. The count guards the comparisons below, which would
        // also hold if half the order had never arrived.
        EXPECT_EQ(ordered.size(), 12u);

        waiter.OpenTable("5");
        Table_Touch(till, 7);
        till.Answer(true);
        till.TouchKey(Command::Done);
        // Equality covers Sequence, LinkGroup and Sent too, so a move may not renumber rows,
        // loosen what belongs together or forget what was sent.
        EXPECT_EQ(WhatIsOn(till, 7), ordered);
        till.Do([] {
            TrackRecord joined{};
            joined.CurrentOperator = 1;
            // Rejoin runs only if Split has succeeded. Together they must give back the very bill
            // that was divided.
            EXPECT_TRUE(Sales().Split({0, 7}, 2) && Sales().Rejoin({0, 7}, 3, joined));
        });
        EXPECT_EQ(WhatIsOn(till, 7), ordered);
        Table_Order(till, 8, {"Noisette"});
        Table_Touch(till, 7);
        Table_Touch(till, 8);
        till.Answer(true);
        till.TouchKey(Command::Done);
        // Table 8 also has its own Noisette, so the old bill need only be contained in the new
        // one. The guest's name is in the set too and must come along. includes needs sorted
        // ranges, which a multiset is.
        EXPECT_TRUE(std::ranges::includes(WhatIsOn(till, 8), ordered));
    });
}

// Stores a table that has covers but no order, and ends with the hostess's turn over, so that the
// caller can type the next code straight away.
void SeatTwo(Till& till) { // by a hostess, who only shows them their table
    SignOn(till, "3333");
    OpenTable4(till);
    till.TouchDigits("2");
    till.TouchKey(Command::Covers);
    till.TouchKey(Command::Done);
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Operator);
}

TEST(Tables, CountForWhoeverTakesTheFirstOrder) {
    for (const bool comesFromTheBar : {false, true})
        TillFolder().Run([=](Till& till) {
            till.Do([] { SetupEdit()->ReportToOwner = 1; });
            SeatTwo(till);
            SignOn(till, "2222");
            if (comesFromTheBar) till.TouchText("Noisette");
            OpenTable4(till);
            // From the bar the Noisette is already typed and the till asks whether to bring it
            // along; otherwise it is typed at the open table. Both ways its 210 must count for the
            // waiter and not for the hostess who opened the table.
            comesFromTheBar ? till.Answer(true) : till.TouchText("Noisette");
            till.TouchKey(Command::Done);
            till.Do([] {
                const StatFile waiters = Waiters_WithOpenBills(CSetupList::Of(false));
                EXPECT_EQ(waiters.Row(2, 0).Sum(WaiterItem::Sold).Amount, 210);
            });
        });
}

TEST(Tables, AreRefusedToAnotherWaiter) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SeatTwo(till);
        SignOn(till, "2222");
        Order(till, "Noisette");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Operator);
        till.Type("3333\r");
        // The hostess seated these guests herself, yet the table became the waiter's with his
        // first order, so now she is the one who is refused.
        OpenTable4(till);
        EXPECT_TRUE(till.HasBox());
        // The literal is in two pieces because a hex escape takes in every hex digit that follows,
        // and the next letter is one.
        EXPECT_TRUE(till.Shows("L\xE9"
                               "a"));
    });
}

// The top of a table on the map, beside its sign and its number
Colour TopOf(Till& till, int x) {
    // Saves an area of one pixel, at x and height 150, and reads its only point. The colour comes
    // out by reference because the work is done inside Till::Do.
    Colour colour = 0;
    till.Do([&] { colour = App.SaveArea(ClassCApp::ScreenLayer, {x, 150, x, 150})->At({0, 0}); });
    return colour;
}

// Three states need three colours: table 3 is free, table 4 is first served and then has its
// pre-bill. The last two checks compare the third colour with both others.
TEST(Tables, ShowOnTheMapWhetherTheyAreServed) {
    constexpr int table3 = 669, table4 = 790;
    TillFolder().Run([](Till& till) {
        SignOn(till, "2222");
        Order(till, "Noisette");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        const Colour served = TopOf(till, table4);
        EXPECT_NE(served, TopOf(till, table3));
        till.TouchKey(Command::Track, Table4);
        till.TouchKey(Command::Document, Serving::PreBill);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        EXPECT_NE(TopOf(till, table4), served); // the pre-bill is printed
        EXPECT_NE(TopOf(till, table4), TopOf(till, table3));
    });
}

// What the kitchen has made is taken back, wherever its guests sit by now.
void TakeBackAfterAMove(Till& till) {
    till.Type("1234\r");
    Table_Order(till, 1, {"Cappuccino", "Noisette"});
    Table_Touch(till, 1);
    Table_Touch(till, 2);
    till.Answer(true);
    till.TouchAt({150, 50});
    till.TouchKey(Command::Clear);
    till.TouchKey(Command::Done);
}

// Exactly once: none would leave the bar making it, and two would take back one too many.
void ExpectToldToTheBar(Till& till) { EXPECT_EQ(Staff::TimesOn(Books_Of(till).Bar, "-1 x Cappuccino"), 1); }

TEST(Tables, WhatIsTakenBackAfterAMoveIsToldToTheBar) {
    TillFolder().Run([](Till& till) {
        TakeBackAfterAMove(till);
        ExpectToldToTheBar(till);
    });
}

TEST(Tables, TheBarHearsWhereItsGuestsHaveGoneThoughOnlyTheKitchenKnowsThatTable) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Table_Order(till, 1, {"Cappuccino"});
        // Table 2 has ordered from the kitchen only, so its number means nothing at the bar until
        // the guests of table 1 join it.
        Table_Order(till, 2, {"Starters", "Terrine"});
        Table_Touch(till, 1);
        Table_Touch(till, 2);
        till.Answer(true);
        till.TouchKey(Command::Done);
        till.TouchText("Noisette"); // of whom nobody has heard yet
        Table_Touch(till, 2);
        till.Answer(true);
        till.TouchKey(Command::Done);
        // One notice, for the Cappuccino that the bar already had. The Noisette went from the
        // counter to the table before it was sent, so it arrives as an ordinary order and must not
        // cause a second notice.
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Bar, "To : "), 1);
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Bar, "Noisette"), 1);
    });
}

TEST(Tables, WithADepositAreNotJoinedAndTheWaiterHearsWhy) {
    for (const bool isRound : {false, true}) {
        TillFolder().Run([=](Till& till) {
            till.Type("1234\r");
            Table_Order(till, 1, {"Cappuccino"});
            Table_Order(till, 2, {"Cappuccino"});
            Table_Touch(till, 1);
            till.TouchDigits("100");
            till.TouchKey(Command::Payment, Staff::Cash);
            till.TouchKey(Command::Done);
            // Two ways to reach table 1 with something in hand: a round just typed at the counter,
            // or the open bill of table 2. Each is refused with its own hint, because the remedy
            // differs.
            isRound ? till.TouchText("Noisette") : Table_Touch(till, 2);
            Table_Touch(till, 1);
            EXPECT_TRUE(till.Shows(isRound ? "open it, then order" : "a deposit was paid"));
        });
    }
}

TEST(Tables, WithADepositStillGiveADiscountOnATouchedItem) {
    constexpr uint16_t happyHour = 11; // 20 %
    TillFolder().Run([=](Till& till) {
        Serving waiter(till);
        Table_Order(till, 1, {"Cappuccino"});
        Table_Touch(till, 1);
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        Table_Touch(till, 1);
        till.TouchText("Noisette");
        waiter.Post(Command::PercentDiscount, happyHour);
        EXPECT_TRUE(till.Shows("touch the item first")) << "nobody gives the deposit back for that";
        till.Answer(true);
        waiter.TouchLine(1);
        waiter.Post(Command::PercentDiscount, happyHour);
        // The 20 % applies to the touched Noisette alone: 420 + 168 = 588. On the whole bill it
        // would be 504.
        EXPECT_EQ(waiter.Bill().RunningTotal, 420 + 210 * 8 / 10);
    });
}

TEST(Tables, KeepWhatWasPaidInAdvanceAtTheCounter) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Staff::Cash);
        // Only 100 of the 420 is paid, and at the counter there is no table under which Done could
        // keep the rest.
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("for a deposit touch Tables")) << "a receipt would say that all was paid";
    });
}

TEST(Tables, WhoseCardHasPaidForMoreThanHeHadReadsAllThatHeGetsBackThoughHeLeavesATip) {
    constexpr int32_t cappuccino = 420;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino", "3");
        // Three cost 1260, so 1360 on the card leaves a tip of 100.
        waiter.Type("1360"); // with 1,00 for the waiter
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.ChangeLine(0, "2"); // one never came
        till.TouchKey(Command::Document, Serving::Receipt);
        const std::string receipt = Books_Of(till).Receipts.at(0);
        // Two cost 840, so 1260 - 840 = 420 goes back; the tip of 100 isn't part of it. It is
        // handed out in cash though the card had paid, which is why the drawer ends at -420.
        EXPECT_NE(receipt.find("RENDU:    4,20"), receipt.npos) << receipt;
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, -cappuccino); });
    });
}

TEST(Tables, WhoHiresSomethingByTheHourOrOrdersATurkeyLeavesADeposit) {
    constexpr uint32_t kilos = 6, transfer = 7;
    // Item 103 at 210 is charged 15 times, by time or by weight, which makes 3150. That isn't
    // known yet when the deposit of 5000 is paid.
    constexpr int32_t total = 15 * 210, cappuccino = 420, deposit = 5000;
    for (const auto& [isWeighed, byCard, card] : {std::tuple(false, 0, Serving::Card),
                                                  {false, 5000, Serving::Card},
                                                  {true, 0, Serving::Card},
                                                  {true, 5000, transfer},
                                                  {true, 2000, Serving::Card}}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                ChangeRecord<CPluCursor>(103, [=](auto& item) {
                    item.TimerMode = isWeighed ? 0 : 2; // a quarter of an hour at least
                    item.Weight = isWeighed;
                });
            });
            Serving waiter(till);
            Table_Touch(till, 5);
            for (const char* item : {"Cappuccino", "Noisette"}) till.TouchText(item);
            if (isWeighed) till.TouchKey(Command::Done); // once it is fetched
            till.TouchKey(Command::Done);
            int32_t paid = 0;
            // Splits the deposit into a part by card or transfer and the rest in cash, and skips a
            // part of zero. With 2000 by card, the display must read 1580 after the first payment
            // and 4580 after the second, since the Cappuccino's 420 is already owed.
            for (const auto& [payment, amount] : {std::pair(card, byCard), {Serving::Cash, deposit - byCard}}) {
                if (amount == 0) continue;
                paid += amount;
                Table_Touch(till, 5);
                waiter.Type(std::to_string(amount));
                waiter.Post(Command::Payment, static_cast<uint16_t>(payment));
                EXPECT_TRUE(till.Shows(Stringx("Deposits |7E", {paid - cappuccino}).View()))
                    << "it is neither change nor a tip";
                till.TouchKey(Command::Done);
                EXPECT_FALSE(till.HasBox());
            }
            PayApart(till, 5, "Cappuccino"); // who goes before that
            waiter.TouchLine(0);
            till.TouchKey(Command::Done);
            if (isWeighed) waiter.Type("15"), till.TouchKey(Command::Modifier, kilos);
            till.TouchKey(Command::Document, Serving::Receipt);
            const Books books = Books_Of(till);
            books.ExpectTotals({cappuccino, total});
            // 5000 - 3150 = 1850. The Cappuccino was paid on its own receipt and must not have
            // used up any of the deposit.
            EXPECT_NE(books.Receipts.back().find("18,50"), std::string::npos) << books.Receipts.back(); // his change
            // Change is given in cash however the deposit was paid. With 2000 by card the drawer
            // takes in 3000 and 420 and gives out 1850, so 1570, the same as 420 + 3150 - 2000.
            till.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, cappuccino + total - byCard); });

            waiter.Sell("Coffee", "Noisette"); // at the counter, where nothing waits for him
            if (isWeighed) till.TouchKey(Command::Done);
            waiter.Type("5000");
            till.TouchKey(Command::Payment, Serving::Card);
            EXPECT_TRUE(till.Shows("No other payment")) << "the rest would be a tip";
        });
    }
}

TEST(Tables, AnOrderThatThePowerCutShortReachesTheBar) {
    TillFolder().Run([](Till& till) {
        SignOn(till, "1234");
        Order(till, "Cappuccino");
        till.Do([] { // as it was stored before the bar had it
            TrackRecord bill{};
            ASSERT_TRUE(Track_Load(0, Table4, bill));
            // Clears the marks of the order that was really sent and sets OrderDue, so the stored
            // bill looks as if the till had stopped between storing and printing.
            bill.Row[0].Sent = bill.Row[0].PrinterMask = 0;
            bill.OrderDue = 1;
            ASSERT_TRUE(Track_Save(0, Table4, bill));
        });
        // The bar has one ticket from the order itself. The first visit sends the overdue one,
        // which makes two, and the second visit must add nothing.
        for (int visit = 0; visit < 2; visit++) {
            OpenTable4(till);
            till.TouchKey(Command::Done);
            EXPECT_EQ(Books_Of(till).Bar.size(), 2u);
        }
    });
}

// The client makes the move and takes the drink back, while the bar's ticket is looked for on the
// server. BothSee stands between the two, so that the server is asked only once table 2 agrees on
// both tills.
TEST(TwoTills, WhatIsTakenBackAfterAMoveIsToldToTheBar) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) { TakeBackAfterAMove(till); });
    Staff::BothSee(shop, 2, Staff::Noisette);
    shop.Server.Do(ExpectToldToTheBar);
}

} // namespace
