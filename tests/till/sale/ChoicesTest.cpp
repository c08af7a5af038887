// What the guest says beside the name of a dish: how, with what, how much of it.
#include "Eventually.h"
#include "FakeDevice.h"
#include "MealVouchers.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Condiments.h"
#include "data/records/Devices.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/store/DocumentStore.h"
#include "print/devices/DevicePlugins.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/Technician.h"
#include "zones/Codes.h"
#include "zones/ItemSearchZones.h"
#include "zones/MenuSelectionZones.h"
#include "zones/SplitKeys.h"
#include "zones/TenderZones.h"

#include <csignal>

namespace {

bool Has(const std::string& paper, std::string_view text) { return paper.find(text) != paper.npos; }

// The modifier that the scale's weights are booked by. PlugInScale writes it into the device
// record, and the scale test deletes the measures up to this number.
constexpr uint16_t Kilos = 6;

// Overwrites device 1 with a scale for the given driver and binds the drivers again. True only if
// the record was written and the binding returned 0, so callers check the result.
bool PlugInScale(uint8_t driver) {
    DeviceRecord device{};
    device.Enabled = device.Port = 1;
    device.Driver = driver;
    device.Type = DeviceType::Scale;
    device.Modifier = Kilos;
    return Table_Write(1, device) && DevicePlugins_Bind() == 0;
}

// On the till's scale, which weighs the item without a question.
struct QuarterKilo {
    // The members below are initialised before this body runs, so the path is set and the fake
    // scale answers by the time the driver is bound.
    QuarterKilo(Till& till, uint16_t weighed) {
        till.Do([=] {
            CPluCursor item;
            item.Read(weighed);
            // With 2 the weight is taken without a question; the tests that set 1 have to touch
            // Confirm.
            item.Record.Balance = 2;
            EXPECT_TRUE(item.Write() && PlugInScale(1));
        });
    }

    // Setting the variable in a member initialiser puts it ahead of the scale, as members are
    // initialised in the order of their declaration.
    const int IsFound = setenv("Q7R_ROOT", Root_Folder().c_str(), 1); // a driver finds the till's files by itself
    std::atomic<bool> IsHalfKilo = false;
    // The answer reads IsHalfKilo through this, so the flag is declared first and the object must
    // not be moved. An octal escape takes three digits at most: "\00200250" is the byte 2 followed
    // by 00250, which is 0.250 kg.
    const FakeDevice Scale{
        true, [this](std::string& arrived) { return arrived.clear(), IsHalfKilo ? "\00200500\r" : "\00200250\r"; }};
};

// Three steaks are cooked in two ways, which splits them into a line of one and a line of two. The
// order has to keep each instruction under its own line.
TEST(Choices, EachSteakIsCookedAsItsGuestWants) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Bavette");
        // Refusing to say how it is cooked takes the dish off again, so the total is back at 0.
        till.TouchButton(MenuSelectionZones::Cancel);
        EXPECT_EQ(waiter.Bill().RunningTotal, 0);

        waiter.Sell("Mains", "Steak frites", "3");
        till.TouchText("Bleu");
        EXPECT_TRUE(till.Shows("2/3"));
        // One of three was answered with Bleu. Repeat with 2 lets the next answer hold for both
        // steaks that are left.
        till.TouchButton(MenuSelectionZones::Repeat);
        till.Type("2\r");
        waiter.Keep("selection-steps");
        till.TouchText("Saignant");
        // A second tap on the same place comes after the screen has changed. It must not close the
        // bill, so the total of 3 × 1790 = 5370 is checked next.
        till.Do([] { App.Touches.Post({936, 727, TouchPhase::Press}); }); // "OK" was here; now it is "Receipt"
        // Does nothing itself; it lets the till deal with the posted touch before the bill is
        // looked at.
        till.Do([] {});
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 1790);
        waiter.Keep("selection-done");
        till.TouchKey(Command::Done);
        const std::string order = Books_Of(till).Kitchen.at(0);
        EXPECT_TRUE(Has(order, "1 x Steak") && Has(order, "2 x Steak")) << order;
        // Both instructions are in the order somewhere, so it is their place that counts: Bleu
        // before the line of two, Saignant after it.
        EXPECT_LT(order.find("Bleu"), order.find("2 x Steak")) << order;
        EXPECT_GT(order.find("Saignant"), order.find("2 x Steak")) << order;

        waiter.OpenTable("5");
        // Nothing was touched, so the instruction goes to the last dish on the bill, the line of
        // two.
        waiter.Post(Command::CookingInstruction, 4);
        till.TouchKey(Command::Done);
        const std::string again = Books_Of(till).Kitchen.back();
        EXPECT_TRUE(Has(again, "2 x Steak frites\n   Bien cuit")) << again;
    });
}

// Writes over the condiment of that number. Its price of 100 makes it easy to see in a total
// whether a reduction was taken from the extra as well.
void OfferSauce(Till& till, uint16_t number) {
    till.Do([=] {
        CCondimentCursor extra;
        Stringx("Cheese").CopyTo(extra.Record.Name, '\0');
        extra.Record.Price = 100;
        EXPECT_TRUE(extra.Write(number));
    });
}

// The child's reduction falls on the dish and not on the sauce: 1950 × 7 / 10 = 1365, and 100 for
// the sauce make 1465. That must hold with the cooking instruction before the reduction, without
// it, and when it comes after the table was opened again.
TEST(Choices, AChildPaysTheSameWhateverWasTouchedFirst) {
    constexpr uint16_t duck = 804, with = 1, sauce = 1, child = 8, wellDone = 4;
    TillFolder().Run([](Till& till) {
        OfferSauce(till, sauce);
        Serving waiter(till);
        for (const bool isNotedFirst : {true, false}) {
            waiter.OpenTable(isNotedFirst ? "6" : "5");
            waiter.Post(Command::Item, duck);
            // Says how the next condiment is meant, "with" in this case, and so has to be set
            // right before it is posted.
            till.Do([&] { till.Records().Entry.Modifier = with; });
            waiter.Post(Command::Condiment, sauce);
            if (isNotedFirst) waiter.Post(Command::CookingInstruction, wellDone);
            waiter.Post(Command::Modifier, child);
            EXPECT_EQ(waiter.Bill().RunningTotal, 1950 * 7 / 10 + 100) << isNotedFirst;
            till.TouchKey(Command::Done);
        }
        // Table 5 is the one that got no instruction in the loop. Adding it now, to a dish that
        // was already sent, must not change the price.
        waiter.OpenTable("5");
        waiter.Post(Command::CookingInstruction, wellDone);
        EXPECT_EQ(waiter.Bill().RunningTotal, 1950 * 7 / 10 + 100);
    });
}

TEST(Choices, AnExtraThatIsWantedAfterTheSubtotalGoesWithItsDish) {
    constexpr uint16_t with = 1, sauce = 1;
    TillFolder().Run([](Till& till) {
        OfferSauce(till, sauce);
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::Subtotal);
        waiter.Type("10");
        waiter.Post(Command::PercentDiscount);
        till.Do([&] { till.Records().Entry.Modifier = with; });
        waiter.Post(Command::Condiment, sauce);
        // The discount was given on the subtotal, before the cheese was added. The cheese still
        // falls under it: (420 + 100) × 9 / 10 = 468.
        EXPECT_EQ(waiter.Bill().RunningTotal, (420 + 100) * 9 / 10);
        // Clearing the dish must take the cheese and the discount along, until no row is left.
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(waiter.Bill().RowCount, 0) << "nobody pays for the cheese alone";
    });
}

TEST(Choices, WhoHearsWhatItComesToMayStillHaveAChildsPortion) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        for (const char* drink : {"Cappuccino", "Noisette"}) waiter.Sell("Coffee", drink);
        waiter.Post(Command::Subtotal);
        // The noisette was sold last, so without this touch the child's portion would be taken
        // from it. The cappuccino falls to 294, and 210 are added: 504.
        waiter.TouchLine(0);
        waiter.Function(Command::Modifier);
        till.TouchText("Enfant");
        till.TouchButton(MenuSelectionZones::Ok);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({420 * 7 / 10 + 210});
    });
}

// Several choices are made in one go, and one of them is then taken back from the list. The total
// has to follow both times.
TEST(Choices, CondimentsAreChosenChargedAndChangedAgain) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Mains", "Entrec");
        waiter.Function(Command::Modifier);
        waiter.Keep("modifiers");
        till.TouchKey(Command::Modifier, 1);
        till.TouchText("Sauce poivre");
        till.TouchText("Grande faim");
        till.TouchButton(MenuSelectionZones::FreeText);
        till.Type("vite\r");
        waiter.Keep("selection-condiments");
        till.TouchButton(MenuSelectionZones::Ok);
        // 2600 for the dish, 150 for the sauce and 300 for the large portion: 3050. The free text
        // costs nothing.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2600 + 150 + 300);
        EXPECT_TRUE(till.Shows("vite"));

        // Three rows stand behind the dish: the sauce, the size and the free text. Counting four
        // back from the end therefore finds the dish.
        waiter.TouchLine(waiter.Bill().RowCount - 4);
        till.TouchKey(Command::Modifier);
        till.TouchButton(MenuSelectionZones::Delete); // the first row is in hand
        till.TouchButton(MenuSelectionZones::Ok);
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        // 300 less than before, so it was the large portion that went; the sauce is still on the
        // receipt.
        books.ExpectTotals({2750});
        EXPECT_TRUE(Has(books.Receipts.at(0), "Sauce poivre")) << books.Receipts[0];
        // The bill is closed, so no item is in hand that a modifier could go to.
        waiter.Function(Command::Modifier);
        EXPECT_TRUE(till.Shows("touch the item first"));
    });
}

// A note goes to the line that was touched, or else to the last dish. That must also work for
// dishes the kitchen already has, which are then named again with their note, and each round below
// sends one change and reads the newest order.
TEST(Choices, ACookReadsAMessageUnderTheDishThatItIsFor) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        const auto orderWith = [&](const char* message) {
            till.TouchKey(Command::InfoLine);
            till.Type(message);
            till.TouchKey(Command::Done);
        };
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        waiter.Sell("Starters", "Oeuf");
        // Without the touch the message would go to the egg, which was sold last.
        waiter.TouchLine(0);
        orderWith("sans sel\r");
        waiter.OpenTable("5"); // the kitchen has both
        orderWith("vite\r");
        const std::vector<std::string> orders = Books_Of(till).Kitchen;
        EXPECT_TRUE(Has(orders.at(0), "Confit de canard\n   sans sel")) << orders[0];
        EXPECT_TRUE(Has(orders.back(), "Oeuf mayonnaise\n   vite")) << orders.back();
        waiter.OpenTable("5");
        waiter.Post(Command::CookingInstruction, 1);
        till.TouchKey(Command::Done);
        const std::string instructed = Books_Of(till).Kitchen.back();
        EXPECT_TRUE(Has(instructed, "Bleu")) << instructed;
        waiter.OpenTable("5");
        waiter.Post(Command::Condiment, 9);
        till.TouchKey(Command::Done);
        const std::string withMore = Books_Of(till).Kitchen.back();
        EXPECT_TRUE(Has(withMore, "Boule vanille")) << withMore;
        waiter.OpenTable("5");
        // The noisette is sold and cleared again before it is sent. The modifier must then find
        // the last dish that is still there and not the cleared row.
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(waiter.Bill().RowCount - 1);
        till.TouchKey(Command::Clear);
        waiter.Post(Command::Modifier, 7);
        till.TouchKey(Command::Done);
        const std::string large = Books_Of(till).Kitchen.back();
        EXPECT_TRUE(Has(large, "Grande faim") && Has(large, "Boule vanille")) << large;

        waiter.OpenTable("5");
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        const std::string takenBack = Books_Of(till).Kitchen.back();
        // The note is printed with the dish that is taken back, so that the cook knows which one
        // is meant.
        EXPECT_TRUE(Has(takenBack, "-1 x Confit de canard\n   sans sel")) << takenBack;
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().ExtraRecordCount, 1u); // there is room for others
        waiter.Sell("Mains", "Confit");
        waiter.Sell("Coffee", "Noisette");
        const auto isDuck = [](const TrackRow& row) { return row.Item == 804; };
        // TouchLine counts from the first line in view, while FindRow gives the place in the whole
        // bill, so ViewTop is taken off.
        waiter.TouchLine(FindRow(waiter.Bill(), isDuck) - waiter.Bill().ViewTop);
        waiter.Post(Command::Condiment, 9);
        // The noisette was sold last, yet the extra has to stand right behind the duck that was
        // touched, and the message behind the extra.
        EXPECT_TRUE(Is(waiter.Bill().Row[FindRow(waiter.Bill(), isDuck) + 1], RowType::Addition));
        till.TouchKey(Command::InfoLine);
        till.Type("sans sel\r");
        EXPECT_TRUE(Is(waiter.Bill().Row[FindRow(waiter.Bill(), isDuck) + 2], RowType::Info)) << "also for the duck";
        // Adds another coffee as a line of its own; the extra that follows belongs to that one and
        // stands at the end of the bill.
        waiter.PressTwice(Command::Quantity);
        waiter.Post(Command::Condiment, 9);
        EXPECT_TRUE(Is(waiter.Bill().Row[waiter.Bill().RowCount - 1], RowType::Addition)) << "for one more coffee";
    });
}

// The same story for four kinds of change: the dish is already in the kitchen, and the till can't
// send the change on paper. It has to tell the waiter and still book the change.
TEST(Choices, WhatNoPaperTellsTheCookTheWaiterDoes) {
    struct Case {
        Command Key;
        uint16_t Number;
    };
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        for (const auto [key, number] : {Case{Command::Condiment, 9}, Case{Command::CookingInstruction, 1},
                                         Case{Command::Modifier, 7}, Case{Command::InfoLine, 0}}) {
            waiter.OpenTable("5");
            waiter.Sell("Mains", "Confit");
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            // The bill is made to look half full of events. In that state a change brings up the
            // message that the kitchen must be told.
            till.Do([&] { till.Records().Bill.EventCount = EventRoom / 2; });
            // Rows count from 0, so this number is also the place of the noisette that is sold
            // next. After it is cleared and the change is booked, the bill must be just one row
            // longer.
            const int rows = waiter.Bill().RowCount;
            waiter.Sell("Coffee", "Noisette"); // which nobody wants after all
            waiter.TouchLine(rows - waiter.Bill().ViewTop);
            till.TouchKey(Command::Clear);
            waiter.Post(key, number);
            // An info line has no number to post; its text is typed instead.
            if (key == Command::InfoLine) till.Type("vite\r");
            EXPECT_TRUE(till.Shows("Kitchen, tell the people there")) << static_cast<int>(key);
            till.Answer(true);
            EXPECT_EQ(waiter.Bill().RowCount, rows + 1);
            till.TouchKey(Command::Done);
        }
    });
}

// Five toppings go out with the dish, and then each further extra comes after an order of its own.
// A dish with many rows must still be sent again on paper each time, without a box that leaves it
// to the waiter.
TEST(Choices, TheCookHearsOfEachExtraThatABowlGetsAfterItsOrder) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        for (const uint16_t topping : {3, 4, 5, 6, 7}) waiter.Post(Command::Condiment, topping);
        for (const uint16_t extra : {9, 8, 2}) {
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            waiter.Post(Command::Condiment, extra);
            EXPECT_FALSE(till.HasBox()) << "the waiter is to tell the kitchen himself";
        }
    });
}

TEST(Choices, ADishThatIsMadeAgainIsMadeForAllWhoWantIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        till.TouchKey(Command::InfoLine);
        till.Type("vite\r");
        // The kitchen has one confit, and a note is waiting for it. When the quantity becomes 4
        // the dish is ordered anew, and the order must say 4 and not just the three that were
        // added.
        waiter.ChangeLine(0, "4");
        till.TouchKey(Command::Done);
        const std::string order = Books_Of(till).Kitchen.back();
        EXPECT_TRUE(Has(order, "4 x Confit")) << order;
        waiter.OpenTable("5");
        // 5,00 on department 3 makes a line that has nothing to do with the confit. The extra
        // belongs to that line, so row 0 must stay marked as sent.
        waiter.Type("500");
        waiter.Post(Command::Price);
        waiter.Post(Command::Department, 3);
        waiter.Post(Command::Condiment, 9);
        EXPECT_TRUE(waiter.Bill().Row[0].Sent) << "but not for an extra on something else";
    });
}

// With courses in use a bill may be arranged by course. These checks make sure that an addition
// stays behind its dish and isn't moved away from it.
TEST(Choices, WhatIsAddedToADishStaysWithItWhateverItsCourse) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            auto setup = SetupEdit();
            setup->PresetLevelCourse = setup->AutoLevelCourse = 1;
        });
        Serving waiter(till);
        const TrackRecord& bill = waiter.Bill();
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Sell("Desserts", "Tarte citron");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        till.TouchKey(Command::InfoLine);
        till.Type("sans noix\r");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        // The note came after the tart and must be the last row again when the table is opened
        // once more.
        EXPECT_EQ(bill.Row[bill.RowCount - 1].Type, RowType::Info);

        // The cappuccino is cleared before it is sent, so the child's portion falls on the tart:
        // 690 less 3/10 is 483, and 210 for the noisette make 693.
        waiter.Sell("Coffee", "Cappuccino");
        waiter.TouchLine(bill.RowCount - 1);
        till.TouchKey(Command::Clear);
        waiter.Function(Command::Modifier);
        till.TouchText("Enfant");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        EXPECT_EQ(bill.RunningTotal, 210 + 690 - 207);
    });
}

// A regular's discount and a deposit stand behind them.
TEST(Choices, TheLastDishCanBeChangedWhateverStandsBehindIt) {
    for (const bool isRegular : {true, false}) {
        TillFolder().Run([=](Till& till) {
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Cappuccino");
            // Puts another kind of row behind the first dish: a customer with his discount, or
            // 1,00 paid in cash. The modifier and the note below must still find the chicken.
            if (isRegular)
                waiter.Function("12", Command::Customer), till.TouchKey(Command::LinkPage);
            else
                waiter.Type("100"), till.TouchKey(Command::Payment, Serving::Cash);
            waiter.Sell("Mains", "Poulet");
            waiter.Function(Command::Modifier);
            till.TouchText("Enfant");
            till.TouchKey(Command::LinkPage);
            till.TouchKey(Command::InfoLine);
            till.Type("sans sel\r");
            // 1155 is the chicken as a child's portion, at 7/10 of its price, and the confit is
            // counted at 1950 less a tenth.
            constexpr int32_t dishes = 420 + 1155, confit = 1950 - 195;
            if (isRegular) {
                waiter.Sell("Mains", "Confit");
                waiter.Function("10", Command::PercentDiscount);
                till.TouchKey(Command::LinkPage);
                EXPECT_EQ(waiter.Bill().RunningTotal, dishes + confit - 167);
            } else {
                // The deposit isn't taken off the running total: 420 + 1155 = 1575.
                EXPECT_EQ(waiter.Bill().RunningTotal, dishes);
            }
            till.TouchKey(Command::Done);
            const std::string order = Books_Of(till).Kitchen.at(0);
            EXPECT_TRUE(Has(order, "Enfant") && Has(order, "sans sel")) << order;
        });
    }
}

TEST(Choices, WhatIsTakenAwayHasItsOwnPriceAndVat) {
    constexpr uint16_t noisette = 103;
    TillFolder().Run([](Till& till) {
        // Gives the noisette a second price of 190 in the take-away list; eaten here it costs 210.
        till.Do([] { ProgramTakeAway({noisette}, 190); });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette", "2");
        waiter.Function(Command::Modifier);
        till.TouchKey(Command::Modifier, TakeAwayModifier);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 190);

        // Deleting the modifier on the touched line brings one cup back to 210, while the other
        // one keeps 190.
        waiter.TouchLine(0); // one of the guests stays
        till.TouchKey(Command::Modifier);
        till.TouchButton(MenuSelectionZones::Delete);
        till.TouchButton(MenuSelectionZones::Ok);
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({210 + 190});
        const std::string& receipt = books.Receipts.at(0);
        // 2,10 splits into 1,91 and 0,19 of VAT, but 1,90 into 1,80 and 0,10. The receipt must
        // therefore carry two rates for the same item.
        EXPECT_TRUE(Has(receipt, "1,91        0,19") && Has(receipt, "1,80        0,10")) << receipt;

        waiter.Type("300");
        till.TouchKey(Command::Price);
        waiter.Post(Command::Item, noisette);
        waiter.Post(Command::Modifier, TakeAwayModifier);
        EXPECT_EQ(waiter.Bill().RunningTotal, 300) << "what was typed is of no list";

        for (const uint16_t coffee : {noisette, uint16_t{105}}) waiter.Post(Command::Item, coffee);
        // Row 0 is the coffee with the typed price and row 1 its modifier, so row 2 is the
        // noisette. The cappuccino behind it was posted last and must keep its 420.
        waiter.TouchLine(2);
        waiter.Post(Command::Modifier, TakeAwayModifier);
        EXPECT_EQ(waiter.Bill().RunningTotal, 300 + 190 + 420) << "that which was touched";

        waiter.TouchLine(2); // a large one
        waiter.Post(Command::Modifier);
        till.TouchText("Grande faim");
        till.TouchButton(MenuSelectionZones::Ok);
        // The size adds 300 to the noisette. If the choice had replaced the take-away list, its
        // price would be back at 210.
        EXPECT_EQ(waiter.Bill().RunningTotal, 300 + 190 + 300 + 420) << "it is still taken away";
        till.TouchKey(Command::Document, Serving::Receipt);

        constexpr uint16_t delivery = 10;
        // Reading the take-away list and writing it under another number makes a second list that
        // differs in its name.
        till.Do([] {
            CModifierCursor list;
            ASSERT_TRUE(list.Read(TakeAwayModifier));
            Stringx("Delivery").CopyTo(list.Record.Name, '\0');
            EXPECT_TRUE(list.Write(delivery));
        });
        waiter.Post(Command::Item, noisette);
        // The run covers the same list twice, a change to the other, and the way back. Each time
        // the row behind the item is replaced, never added to, so the bill stays at two rows.
        for (const uint16_t list : {TakeAwayModifier, TakeAwayModifier, delivery, delivery, TakeAwayModifier}) {
            waiter.Post(Command::Modifier, list);
            EXPECT_EQ(waiter.Bill().Row[1].Item, list);
            EXPECT_EQ(waiter.Bill().RowCount, 2) << "it is sold by one list";
        }
    });
}

TEST(Choices, TheScaleShowsTheWeightUntilTheWaiterTakesIt) {
    constexpr uint16_t cheese = 1004;
    TillFolder().Run([](Till& till) {
        setenv("Q7R_ROOT", Root_Folder().c_str(), 1); // a driver finds the till's files by itself
        std::atomic<bool> isTooHeavy = false;
        // The answer is made anew each time the scale is asked, so changing the flag changes what
        // the till sees while its screen is open.
        const FakeDevice scale(true, [&](std::string& arrived) {
            arrived.clear();
            return isTooHeavy ? "\002?\002\r" : "\00200250\r";
        });
        till.Do([] {
            CPluCursor item;
            item.Read(cheese);
            // With 1 the weight is shown until it is confirmed, which is what this test is about.
            item.Record.Balance = 1;
            EXPECT_TRUE(item.Write() && PlugInScale(1));
            CountStock(cheese, 10);
        });
        Serving waiter(till);
        waiter.Sell("Cheese", "Comté");
        // 0.250 kg at 32,00 a kilo are 8,00.
        EXPECT_TRUE(till.Shows("0.250") && till.Shows("8,00"));
        waiter.Keep("scale");
        isTooHeavy = true;
        // As long as the scale gives no weight the button must be gone, or the last good weight
        // could still be booked.
        EXPECT_TRUE(Eventually([&] { return till.Shows("-.-") && !till.HasButton(ZoneCode::Confirm); }));
        isTooHeavy = false;
        EXPECT_TRUE(Eventually([&] { return till.HasButton(ZoneCode::Confirm); }));
        till.TouchButton(ZoneCode::Confirm);
        EXPECT_EQ(waiter.Bill().RunningTotal, 800);

        waiter.Type("100"); // a kilo, and the owner hears of it
        till.TouchKey(Command::Price);
        till.TouchText("Comté");
        EXPECT_TRUE(Eventually([&] { return till.Shows("0.250"); }));
        till.TouchButton(ZoneCode::Confirm);
        EXPECT_EQ(waiter.Bill().RunningTotal, 825);
        // At the normal price the piece would cost 800; at the typed 1,00 a kilo it costs 25. The
        // difference of 775 is recorded for the owner.
        EXPECT_EQ(waiter.Bill().VoidAmounts[0], 775);
        waiter.TouchLine(2); // is weighed again, at its price
        till.TouchKey(Command::Done);
        EXPECT_TRUE(Eventually([&] { return till.Shows("0.250"); }));
        till.TouchButton(ZoneCode::Confirm);
        EXPECT_EQ(waiter.Bill().RunningTotal, 825);
        // Weighing again takes the old line out, so its 25 are added to the voided amount. The
        // typed price stays, and so does the total.
        EXPECT_EQ(waiter.Bill().VoidAmounts[0], 775 + 25);
        // Ten were counted and two pieces sold. The second weighing isn't another sale, so 8 are
        // left and not 7.
        EXPECT_EQ(Stock().GetLevel(cheese).Available, 8);
        waiter.ChangeLine(0, "2");
        // Two pieces of 250 g each: the weight row follows the quantity.
        EXPECT_EQ(waiter.Bill().Row[1].Measure + 0, 500);
        waiter.TouchLine(2);
        waiter.Post(Command::Offer);
        till.TouchAt({575, 125}); // on the house
        waiter.TouchLine(2);
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Not possible now")) << "he would pay for it";
        till.Answer(true);
        // Two pieces at 800. The one on the house costs nothing, and the refused weighing must not
        // have given it a price again.
        EXPECT_EQ(waiter.Bill().RunningTotal, 1600);

        for (const bool isOnScale : {true, false}) { // nothing says what it weighs by
            till.Do([=] {
                CModifierCursor unit;
                // Passes over modifiers that aren't measures and demands that each measure be
                // deleted, so that no unit of weight is left.
                for (uint16_t n = 1; n <= Kilos; n++) EXPECT_TRUE(!Modifier_IsMeasure(n) || unit.Delete(n));
                CPluCursor item;
                item.Read(cheese);
                item.Record.Balance = isOnScale;
                EXPECT_TRUE(item.Write());
            });
            till.TouchText("Comté");
            EXPECT_TRUE(till.HasBox());
            till.Answer(true);
            // With no unit the item can't be sold, from the scale or by hand. The message must
            // leave the bill as it was.
            EXPECT_EQ(waiter.Bill().RunningTotal, 1600) << "it would cost nothing, or a kilo";
        }
    });
}

TEST(Choices, WhoHasHisCheeseWeighedAgainSeesWhatHeWillPay) {
    constexpr uint16_t cheese = 1004;
    TillFolder().Run([](Till& till) {
        // Not const, as the weight is changed to half a kilo further down.
        QuarterKilo onScale(till, cheese);
        till.Do([] {
            CPromotionCursor promotion;
            promotion.Record = {"Two for one", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            EXPECT_TRUE(promotion.Write(1));
        });
        Serving waiter(till);
        for (const char* rule : {"1;X;P1004Q=2;Om1;", "1;L;P1004Q=2;Om1;"}) { // from another till, and made here
            till.Do([=] { EXPECT_TRUE(PromotionRules_Save({PromotionRule_Parse(rule).value()})); });
            waiter.OpenTable("6");
            for (int piece = 0; piece < 2; piece++) waiter.Sell("Cheese", "Comté");
            // Each piece takes two rows, itself and its weight, so the pieces are at 0 and 2.
            // Whichever is weighed again, one is paid and one is free, and the total stays at 800.
            for (const int line : {0, 2, 0}) { // also the one that he gets for nothing
                EXPECT_EQ(waiter.Bill().RunningTotal, 800);
                waiter.TouchLine(line);
                till.TouchKey(Command::Done);
                EXPECT_FALSE(till.HasBox()) << rule;
            }
            EXPECT_EQ(waiter.Bill().RunningTotal, 800);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        onScale.IsHalfKilo = true;
        waiter.Reopen("8,00", "7"); // he wants some more of it after all
        waiter.TouchLine(0);
        till.TouchKey(Command::Done);
        // The first piece now costs 1600 and the other 800. The cheaper one is free, so 2400 - 800
        // = 1600.
        EXPECT_EQ(waiter.Bill().RunningTotal, 1600);
    });
}

// A discount on the whole bill stands behind the cheese. Weighing again replaces the cheese line,
// and the discount must neither vanish nor be taken twice: 800 less 10 percent is 720, and 800
// less 0,10 is 790.
TEST(Choices, CheeseThatIsWeighedAgainKeepsItsPartOfADiscountOnAll) {
    constexpr uint16_t cheese = 1004;
    TillFolder().Run([](Till& till) {
        const QuarterKilo onScale(till, cheese);
        Serving clerk(till);
        for (const auto& [takesOff, total] :
             {std::pair{Command::PercentDiscount, 720}, {Command::FixedDiscount, 790}}) {
            clerk.Sell("Cheese", "Comté");
            clerk.Post(Command::Subtotal);
            clerk.Type("10");
            clerk.Post(takesOff);
            EXPECT_EQ(clerk.Bill().RunningTotal, total);
            clerk.TouchLine(0);
            till.TouchKey(Command::Done);
            EXPECT_FALSE(till.HasBox());
            EXPECT_EQ(clerk.Bill().RunningTotal, total);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        Books_Of(till).ExpectTotals({720, 790});
    });
}

TEST(Choices, WhatIsWeighedForAMenuIsPaidWithIt) {
    constexpr uint16_t menu = 851, starter = 701, beef = 805, dessert = 1102;
    TillFolder().Run([](Till& till) {
        const QuarterKilo onScale(till, beef);
        Serving waiter(till);
        waiter.Post(Command::Item, menu);
        for (const uint32_t part : {starter, beef, dessert}) till.TouchKey(Command::Item, part);
        till.TouchKey(Command::Done);
        // Row 0 is the menu and row 1 the starter, so this is the beef, with its weight in row 3
        // and the dessert in row 4.
        waiter.TouchLine(2);
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Not possible now"));
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RowCount, 5);
        // The weight of the beef adds nothing, as the menu has one price. Weighing it again is
        // refused, and neither the rows nor the total change.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
    });
}

TEST(Choices, APricingScaleIsToldTheTareOfTheItem) {
    constexpr uint16_t cheese = 1004;
    TillFolder().Run([](Till& till) {
        setenv("Q7R_ROOT", Root_Folder().c_str(), 1);
        // Data may arrive in pieces, so the fake waits for the end of the line. It then empties
        // the buffer, answers a request that begins with G with 250 g, and sends other lines back
        // as they came.
        FakeDevice scale(true, [](std::string& arrived) -> std::string {
            if (!arrived.ends_with('\n')) return "";
            const std::string asked = std::exchange(arrived, "");
            return asked[0] == 'G' ? "00250\r\n" : asked;
        });
        till.Do([] {
            CPluCursor item;
            item.Read(cheese);
            // The tare belongs to the item. As long as no scale is connected that can take it off,
            // selling the item must end in a message and not in a wrong weight.
            item.Record.Balance = item.Record.Tare = 1;
            item.Record.TareValue = 35;
            EXPECT_TRUE(item.Write());
        });
        Serving waiter(till);
        waiter.Sell("Cheese", "Comté");
        EXPECT_TRUE(till.HasBox()) << "no scale takes the tare off";
        till.Answer(true);
        till.Do([] { EXPECT_TRUE(PlugInScale(2)); });
        till.TouchText("Comté");
        EXPECT_TRUE(Eventually([&] { return till.Shows("0.250"); }));
        till.TouchButton(ZoneCode::Confirm);
        EXPECT_EQ(waiter.Bill().RunningTotal, 800);

        till.Do([] { // as if it were sold by the piece
            CPluCursor item;
            item.Read(cheese);
            // Balance is still set, so the item goes to the scale even though it no longer counts
            // as sold by weight. At 1,00 a kilo 250 g cost 25: 800 + 25 = 825.
            item.Record.Weight = 0;
            EXPECT_TRUE(item.Write());
        });
        waiter.Type("100");
        till.TouchKey(Command::Price);
        till.TouchText("Comté");
        EXPECT_TRUE(Eventually([&] { return till.Shows("0.250"); }));
        till.TouchButton(ZoneCode::Confirm);
        EXPECT_EQ(waiter.Bill().RunningTotal, 825);

        till.Do([] { ProgramTakeAway({cheese}, 3000); });
        // The cheese is touched while list 2 is in force, at 30,00 a kilo, so 250 g cost 750.
        waiter.Post(Command::PriceList, 2);
        till.TouchText("Comté");
        // The same line twice: first as it is sold, then after it was weighed again. Meanwhile the
        // till is back on list 1, and the line must keep the price and the VAT of the list that it
        // was sold by.
        for (const int line : {4, 4}) {
            EXPECT_TRUE(Eventually([&] { return till.Shows("0.250"); }));
            till.TouchButton(ZoneCode::Confirm);
            waiter.Post(Command::PriceList, 1);
            EXPECT_EQ(waiter.Bill().RunningTotal, 825 + 750);
            EXPECT_EQ(waiter.Bill().Row[line].VatCode, 2) << "also when it is weighed again here";
            waiter.TouchLine(line);
            till.TouchKey(Command::Done);
        }
        // The last pass of the loop has opened the scale once more, and this leaves it without
        // booking.
        till.TouchButton(ZoneCode::Back);
        waiter.Function("10", Command::PercentDiscount);
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(4);
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Not possible now")) << "he would lose his discount";
        till.Answer(true);
        till.TouchKey(Command::Document, Serving::Receipt);
        // The discount of 10 percent falls on the last piece: 750 becomes 675, and 825 + 675 =
        // 1500.
        Books_Of(till).ExpectTotals({825 + 675});
        waiter.Reopen("15,00", "12");
        EXPECT_EQ(waiter.Bill().Row[4].UnitPrice + 0, 3000) << "it may be weighed again";
        // The scale was told a price of 3200 and a tare of 35, each filled up with zeros.
        EXPECT_TRUE(Has(scale.Unplug(), "G03200T0035\r\n"));
    });
}

// An item by weight may be booked first and weighed later, but not paid without its weight. The
// test goes through the moments at which the weight can come: at once, at the end of the bill, and
// with a typed price or a refund.
TEST(Choices, AWeightIsTypedAtOnceOrBeforeTheBillIsClosed) {
    constexpr uint32_t grammes = 5;
    constexpr uint16_t cheese = 1004;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->SingleItemDocument = Serving::Receipt;
            ProgramTakeAway({cheese}, 3000);
        });
        Serving waiter(till);
        waiter.Sell("Cheese", "Comté");
        // Leaving the item before a weight was given drops it, so it must not be on the bill.
        till.TouchKey(Command::LinkPage);
        EXPECT_FALSE(till.Shows("1 Comté"));
        waiter.Sell("Cheese", "Comté");
        till.TouchKey(Command::Modifier, grammes); // of nothing: he has still to type it
        waiter.Type("250");
        waiter.Keep("weight");
        till.TouchKey(Command::Modifier, grammes);
        EXPECT_EQ(waiter.Bill().RunningTotal, 800);

        waiter.Post(Command::PriceList, 2);
        till.TouchAt({810, 200}); // the key once more
        // Done puts the weighing off: the piece stays on the bill and adds nothing to the total
        // yet.
        till.TouchKey(Command::Done);
        waiter.Post(Command::PriceList, 1);
        EXPECT_EQ(waiter.Bill().RunningTotal, 800);
        // The receipt can't be made yet, so this key brings up the question for the weight, and it
        // is pressed again once the weight is known.
        till.TouchKey(Command::Document, Serving::Receipt);
        till.Type("100"); // on a keyboard
        till.TouchKey(Command::Modifier, grammes);
        // The piece was touched under list 2, at 30,00 a kilo: 100 g are 300, and with the first
        // piece 1100.
        EXPECT_EQ(waiter.Bill().RunningTotal, 1100); // which the guest hears before he pays
        EXPECT_EQ(waiter.Bill().VoidAmounts[0], 0) << "nobody has typed the other list's price";
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({1100});
        // 3,00 split into 2,84 and 0,16, the take-away rate, although list 1 was in force when the
        // weight was typed.
        EXPECT_TRUE(Has(books.Receipts.at(0), "2,84        0,16"))
            << "price and VAT of the list that it was touched by";
        const std::string inBooks = FileText(FiscalDocuments_File());
        // The weight is kept in the unit that was typed, the price in that of the item: 250
        // grammes at 32,00 a kilo.
        EXPECT_TRUE(Has(inBooks, "Grammes 250     (32,00 EUR") && Has(inBooks, "/Kilos)")) << inBooks;

        waiter.Sell("Cheese", "Comté", "2");
        EXPECT_TRUE(till.Shows("2 x Comté")) << "the weight is that of each";
        till.TouchKey(Command::LinkPage);

        // A price of 0 also turns on the question for the price. Any other value turns it off, so
        // calling this again with 3200 brings the item back to normal.
        const auto setPrice = [&](int32_t price) { // 0: it is typed
            till.Do([=] {
                CPluCursor item;
                item.Read(cheese);
                item.Record.Prices[0] = price;
                item.Record.OpenPrice = price == 0;
                EXPECT_TRUE(item.Write());
            });
        };
        setPrice(0);
        waiter.Sell("Cheese", "Comté");
        till.Type("2000\r");
        waiter.Type("250");
        till.TouchKey(Command::Modifier, grammes);
        // 20,00 a kilo were typed: 0.250 × 2000 = 500.
        EXPECT_EQ(waiter.Bill().RunningTotal, 500);
        waiter.PressTwice(Command::Clear);
        till.Answer(true);
        setPrice(3200);

        // First a piece is given back, which takes 800 off the 1100 paid so far and leaves 300.
        // Then one is sold with SingleItemMode on, which brings the sum to 1100 again. In both
        // cases the weight comes after the item.
        for (const bool isBroughtBack : {true, false}) {
            if (!isBroughtBack) till.Do([] { SetupEdit()->SingleItemMode = 1; });
            waiter.Sell("Cheese", "Comté");
            till.TouchKey(Command::Done);
            if (isBroughtBack) waiter.Function(Command::Refund);
            waiter.Type("250");
            till.TouchKey(Command::Modifier, grammes);
            if (isBroughtBack) waiter.Post(Command::Refund);
            EXPECT_EQ(Books_Of(till).Paid, isBroughtBack ? 1100 - 800 : 1100);
        }
    });
}

// Two pieces of the same cheese differ only in their weight, so the second order has to name the
// 250 g of the line that was cleared.
TEST(Choices, TheKitchenHearsOfWhichWeightWasTakenBack) {
    constexpr uint32_t grammes = 5;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("6");
        for (const char* weight : {"250", "300"}) {
            waiter.Sell("Cheese", "Comté");
            till.TouchKey(Command::Modifier, grammes);
            waiter.Type(weight);
            till.TouchKey(Command::Modifier, grammes);
        }
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Kitchen.size(), 2u);
        EXPECT_TRUE(Has(books.Kitchen[1], "Grammes 250")) << books.Kitchen[1];
    });
}

TEST(Choices, AFishForSeveralCostsThePriceOfTheDay) {
    constexpr uint16_t fish = 808;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor item;
            EXPECT_TRUE(item.Read(fish));
            item.Record.Weight = item.Record.ShareOnBill = item.Record.OpenPrice = 1;
            // The list has no price for it, so the waiter is asked for one: 80,00 a kilo, and 640
            // g of it cost 51,20.
            item.Record.Prices[0] = 0;
            EXPECT_TRUE(item.Write());
        });
        Serving waiter(till);
        waiter.OpenTable("6");
        waiter.Post(Command::Item, fish);
        till.Type("8000\r");
        waiter.Type("640");
        till.TouchKey(Command::Modifier, 5);
        EXPECT_EQ(waiter.Bill().RunningTotal, 5120);

        waiter.Post(Command::Item, fish); // the cook knows neither the price nor the weight yet
        // An empty return leaves the price open and Done leaves the weight open. Both are then
        // filled in on the same line, price first, and must come to the same 5120 as the fish that
        // was typed at once.
        till.Type("\r");
        till.TouchKey(Command::Done);
        waiter.TouchLine(2);
        waiter.Type("8000");
        till.TouchKey(Command::Price);
        till.TouchKey(Command::Done);
        waiter.TouchLine(2);
        till.TouchKey(Command::Done);
        waiter.Type("640");
        till.TouchKey(Command::Modifier, 5);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 5120);

        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        till.TouchKey(Command::Store);
        waiter.TouchLine(0);
        // One fish is cut into two portions and one of them is moved to a part of its own, which
        // pays 5120 / 2 = 2560.
        waiter.Type("2");
        for (const uint16_t button : {SplitKeys::Portions, SplitKeys::MoveToPart, SplitKeys::Document})
            till.TouchButton(button);
        Books_Of(till).ExpectTotals({5120 / 2});
    });
}

TEST(Choices, WhatIsWeighedLaterCostsThePriceThatWasTypedAndTheOwnerHearsOfIt) {
    constexpr uint32_t grammes = 5;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        till.TouchText("Cheese");
        for (const int line : {0, 2}) {
            const bool isTypedFirst = line == 0;
            const auto typePrice = [&] {
                waiter.Type("1600");
                till.TouchKey(Command::Price);
            };
            if (isTypedFirst) typePrice();
            till.TouchText("Comté");
            till.TouchKey(Command::Done); // no weight yet
            if (!isTypedFirst) {
                waiter.TouchLine(line);
                typePrice();
                till.TouchKey(Command::Done);
            }
            waiter.TouchLine(line);
            // Typed before the till has asked, this weight isn't taken; it has to be typed again
            // below.
            if (isTypedFirst) waiter.Type("250"); // too early: the till asks for it
            till.TouchKey(Command::Done);
            waiter.Type("250");
            till.TouchKey(Command::Modifier, grammes);
            EXPECT_EQ(waiter.Bill().RunningTotal, isTypedFirst ? 400 : 800);
            // The price was cut from 32,00 to 16,00, so each 250 g cost 400 instead of 800. The
            // 400 that are lost add up to 800 after the second piece.
            EXPECT_EQ(waiter.Bill().VoidAmounts[0], isTypedFirst ? 400 : 800) << "half of 32,00";
        }
    });
}

TEST(Choices, WhoSharesABillHearsWhatHasNoWeightYet) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("6");
        till.TouchText("Noisette");
        waiter.Sell("Cheese", "Comté");
        // The first Done puts the weighing off, and the second one puts the bill on the table.
        till.TouchKey(Command::Done); // it is weighed later
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        waiter.Type("2");
        till.TouchKey(Command::Store);
        // A line without a weight has no amount to share yet, so its name must be shown to whoever
        // splits the bill.
        EXPECT_TRUE(till.Shows("Comté à la coupe (No Weight)"));
    });
}

TEST(Choices, WhoPaysByCardPaysWhatIsWeighedLaterToo) {
    constexpr uint32_t grammes = 5;
    TillFolder().Run([](Till& till) {
        Serving clerk(till);
        // The second bill has nothing on it but the cheese, so its total is still 0 when the card
        // is touched.
        for (const int32_t coffee : {210, 0}) {
            if (coffee) clerk.Sell("Coffee", "Noisette");
            clerk.Sell("Cheese", "Comté");
            till.TouchKey(Command::Done); // no weight yet
            till.TouchKey(Command::Payment, Serving::Card);
            clerk.Type("250");
            till.TouchKey(Command::Modifier, grammes);
            // The weight is asked for before the payment is booked, so the card pays all of it:
            // 210 + 800 = 1010, then 800.
            EXPECT_EQ(clerk.Bill().PaidTotal, coffee + 800) << "the rest would be cash";
            till.TouchKey(Command::Document, Serving::Receipt);
        }
    });
}

TEST(Choices, AnItemIsFoundByAPartOfItsName) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Function(Command::Item);
        waiter.Keep("search");
        till.Touch(ItemSearchZones::Cancel);
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        till.TouchKey(Command::Item);
        till.TouchButton(ItemSearchZones::Search);
        // Typed in capitals, while the name is written in small letters: the search must not care.
        till.Type("CHABLIS\r");
        EXPECT_FALSE(till.Shows("Noisette"));
        till.TouchText("Chablis 75");
        waiter.Keep("search-found");
        till.TouchButton(ItemSearchZones::Ok);
        EXPECT_EQ(waiter.Bill().RunningTotal, 3400);
        till.TouchKey(Command::LinkPage); // back to the items
        waiter.Type("105");               // or by its number, also when that is typed first
        waiter.Function(Command::Item);
        EXPECT_EQ(waiter.Bill().Row[1].Item, 105);
    });
}

// A voucher is read like typed input and carries an amount. If the choice of payment is dropped,
// that amount must not stay behind and become the price of the next item.
TEST(Choices, TheWorthOfAVoucherThatPaysNothingIsNobodysPrice) {
    constexpr Point beside{150, 600};
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->NoSaveMealVoucher = 1; }); // the waiter says what it is booked on
        Serving waiter(till);
        till.TouchText("Noisette");
        const std::string voucher = "$" + VoucherCode(4711, 150, 2) + "\r";
        till.Type(voucher);
        EXPECT_TRUE(till.Shows("Bank transfer"));
        // Touching beside the list closes it without a payment.
        till.TouchAt(beside);
        EXPECT_FALSE(till.Shows("Bank transfer"));
        till.TouchText("Café crème");
        // The coffee costs its own 380 and not the 150 of the voucher: 210 + 380 = 590.
        EXPECT_EQ(waiter.Bill().RunningTotal, 210 + 380);

        till.Type(voucher);
        till.TouchText("Meal voucher");
        EXPECT_EQ(waiter.Bill().PaidTotal, 150);
        // The voucher that was dropped could be used again. Now that it has paid, the till stops
        // it.
        till.Type(voucher);
        EXPECT_TRUE(till.HasBox()) << "it pays once";
    });
}

TEST(Choices, AMealVoucherStillPaysAfterTraining) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CWaiterCursor tom;
            EXPECT_TRUE(tom.Read(4));
            tom.Record.Finalize = tom.Record.AllowTraining = 1;
            EXPECT_TRUE(tom.Write());
        });
        constexpr uint32_t none = 0; // the table stays open
        // The same voucher is read three times: in training on an open table, in training with a
        // practice receipt, and in a real sale. Had training used it up, the later ones would be
        // refused.
        for (const auto& [code, receipt] :
             {std::pair("4444", none), {"4444", Serving::PracticeReceipt}, {"1234", Serving::Receipt}}) {
            Serving waiter(till, code);
            if (receipt == none) waiter.Post(Command::Track, 5);
            waiter.Sell("Mains", "Entrec");
            till.Type("$" + VoucherCode(4711, 850, 2) + "\r");
            EXPECT_EQ(waiter.Bill().PaidTotal, 850) << code;
            receipt == none ? waiter.Post(Command::Done) : waiter.Post(Command::Document, receipt);
            Books_Of(till);
            waiter.Function(Command::Quit);
        }
    });
}

// Three runs on one folder show when a voucher counts as used. A sale that never ended, a payment
// that is cleared, a receipt that is cancelled and a payment that is corrected all set it free; a
// finished receipt doesn't, even after a restart.
TEST(Choices, AMealVoucherPaysOnceADayUnlessItsPaymentIsTakenBack) {
    const std::string voucher = "$" + VoucherCode(4711, 850, 2) + "\r";
    TillFolder folder;
    folder.RunUntilKilled([&](Till& till) { // the power takes the sale; the guest still has his voucher
        Serving waiter(till);
        waiter.Sell("Mains", "Entrec");
        till.Type(voucher);
        EXPECT_EQ(waiter.Bill().PaidTotal, 850);
        // SIGKILL can't be caught, so the process ends without tidying up, as in a power cut.
        raise(SIGKILL);
    });
    folder.Run([&](Till& till) {
        Serving waiter(till);
        waiter.Sell("Mains", "Entrec");
        // A number typed before the voucher would otherwise be its quantity; the voucher must
        // still pay 850 once.
        waiter.Type("2"); // by mistake
        till.Type(voucher);
        EXPECT_EQ(waiter.Bill().PaidTotal, 850);
        waiter.TouchLine(waiter.Bill().RowCount - 1);
        waiter.Type("2");
        till.TouchKey(Command::Quantity);
        // The same mistake made afterwards, on the payment line. The change is refused, and the
        // payment stays at 850.
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Not possible now")) << "it is one voucher";
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().PaidTotal, 850);
        waiter.TouchLine(waiter.Bill().RowCount - 1);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(waiter.Bill().PaidTotal, 0);
        // The cleared payment has released the voucher, so it can be read again on the same bill.
        till.Type(voucher);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_TRUE(Has(Books_Of(till).Receipts.at(0), "Ticket Table"));
    });
    folder.Run([&](Till& till) {
        Serving waiter(till);
        waiter.Sell("Mains", "Entrec");
        till.Type(voucher);
        // This is a new run, so the till knows of the voucher from what it has stored and not from
        // memory.
        EXPECT_TRUE(till.Shows("used already today"));
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().PaidTotal, 0);
        waiter.PressTwice(Command::Clear);
        till.Answer(true);

        waiter.Cancel("Ticket Table");
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        waiter.Sell("Mains", "Entrec");
        till.Type(voucher);
        EXPECT_EQ(waiter.Bill().PaidTotal, 850) << "its receipt was cancelled";

        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        waiter.Function(Command::Bills);
        till.TouchText("Ticket Table");
        till.TouchButton(JournalBrowserZones::Payments);
        till.TouchButton(TenderZones::Payment);
        // The payment of the closed receipt is changed from the voucher to a cheque, which leaves
        // the voucher unused.
        till.TouchText("Cheque");
        till.TouchButton(TenderZones::Ok);
        till.Touch(JournalBrowserZones::Back);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        waiter.Sell("Mains", "Entrec");
        till.Type(voucher);
        EXPECT_EQ(waiter.Bill().PaidTotal, 850) << "the guest has given a cheque for it";
    });
}

// The voucher is worth 850 and the cup costs 420. Giving the cup back must also undo the payment,
// so that the other 430 don't remain as a row to pay or as cash taken from the drawer.
TEST(Choices, NobodyPaysForTheRestOfAVoucherThatGoesBack) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.Type("$" + VoucherCode(1, 850, 2) + "\r");
        waiter.Function(Command::Refund);
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        Books_Of(till);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
    });
}

} // namespace
