// Menus of every kind, from the key to the receipt.
#include "bill/KitchenSplit.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Discounts.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "gui/screen/EventRecord.h"
#include "reports/Books.h"
#include "reports/sections/waiters/WaiterCounters.h"
#include "reports/stats/StatFile.h"
#include "sale/order/CourseKey.h"
#include "sale/selection/ChosenItem.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/Technician.h"
#include "zones/ListSelectionZones.h"
#include "zones/MenuSelectionZones.h"
#include "zones/OfferedRowZones.h"
#include "zones/SplitKeys.h"

namespace {

// The sums in these tests rest on the prices of these items: egg 590, terrine 750, duck 1950, tart
// 690, mousse 650. The menu 851 costs 2700, and the rib steak adds 600 to it.
constexpr uint16_t Egg = 701, Terrine = 702, Steak = 801, RibSteak = 803, Duck = 804, Tart = 1101, Mousse = 1102;
constexpr uint16_t Later = 1003, Delete = 52, Quantity = 225, Confirm = 100;

// Touches one key for each piece, in the order in which the menu asks for its levels. Later is no
// item but a button of the selection page, so it goes out as another command.
void Choose(Till& till, std::initializer_list<uint16_t> items) {
    for (const uint16_t item : items) {
        till.TouchKey(item == Later ? static_cast<Command>(EventCode::Button) : Command::Item, item);
    }
}

// The guest has sent his menu without it, and his table is open again.
void LeaveDessertForLater(Serving& waiter, uint16_t main) {
    waiter.OpenTable("5");
    waiter.Sell("Menus", "du chef");
    Choose(waiter.At, {Egg, main, Later});
    // The first Done closes the selection page, the second sends the table.
    waiter.At.TouchKey(Command::Done);
    waiter.At.TouchKey(Command::Done);
    waiter.OpenTable("5");
}

// Adds up quantities and not rows, so one row of 3 counts as 3 and the result stays the same when
// equal lines are folded.
int Count(const TrackRecord& bill, RowType type, uint16_t item) {
    int count = 0;
    for (const TrackRow& row : Rows(bill)) count += Is(row, type) && row.Item == item ? row.Quantity : 0;
    return count;
}

void TouchRow(Serving& waiter, RowType type, uint16_t item) {
    const TrackRecord& bill = waiter.Bill();
    waiter.TouchLine(FindRow(bill, [&](const TrackRow& row) { return Is(row, type) && row.Item == item; }) -
                     bill.ViewTop);
}

void ChangeMainAndTakeTart(Serving& waiter, uint16_t main, uint16_t other) { // and sends the order
    TouchRow(waiter, RowType::Item, main);
    waiter.At.TouchKey(Command::Clear);
    Choose(waiter.At, {other});
    // The row of the open dessert is looked up only now, as the exchange may have moved it. Done
    // on that row opens the selection again; of the last two, one closes it and one sends the
    // table.
    waiter.At.TouchKey(Command::Done);
    waiter.TouchLine(FindRow(waiter.Bill(), RowTypes{RowType::OpenCombo}));
    waiter.At.TouchKey(Command::Done);
    Choose(waiter.At, {Tart});
    waiter.At.TouchKey(Command::Done);
    waiter.At.TouchKey(Command::Done);
}

// Cuts the menu down to one of its levels, counted from 0, so 1 leaves just the main course. A
// level that the menu does not have throws.
void LeaveOneLevel(uint16_t menu, size_t level) {
    CPluCursor item;
    ASSERT_TRUE(item.Read(menu));
    ASSERT_TRUE(Composition_Store(item, {{Composition_Read(item).Levels.at(level)}}));
}

TEST(Menus, ACombosPartsAreChosenLevelByLevelAndTheDessertLater) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor egg;
            EXPECT_TRUE(egg.Read(Egg));
            // The egg may not be sold for nothing, yet as a part of the menu it has no price of
            // its own and must still be accepted.
            egg.Record.NoZeroPrice = 1; // when it is sold alone
            EXPECT_TRUE(egg.Write());
            ChangeRecord<CPluCursor>(Terrine, [](auto& terrine) { terrine.Disabled = 1; });
            ProgramTakeAway({Tart}, 500);
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef");
        EXPECT_TRUE(till.Shows("Oeuf") && !till.Shows("Terrine")) << "nobody can choose it";
        Choose(till, {Egg});
        // Leaving the page in the middle of the selection drops the menu that was begun, so
        // nothing is charged.
        till.TouchKey(Command::LinkPage);
        EXPECT_EQ(waiter.Bill().RunningTotal, 0);

        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg});
        till.TouchKey(Command::Done); // as if that only confirmed the starter
        // Done with a level still empty asks first. After a no the selection is still open, and
        // the page key then gives it up.
        EXPECT_TRUE(till.Shows("Without Plat"));
        till.Answer(false);
        till.TouchKey(Command::LinkPage);
        EXPECT_EQ(waiter.Bill().RunningTotal, 0);

        waiter.Sell("Menus", "du chef", "2");
        // The quantity holds for the next dish, so the egg serves both menus at once. The steak
        // after it is a single one, and the page asks for main course 2 of 2.
        till.TouchButton(Quantity);
        till.Type("2\r");
        Choose(till, {Egg, Steak});
        till.TouchText("Saignant");
        EXPECT_TRUE(till.Shows("Plat (2/2)"));
        waiter.Keep("combo");
        Choose(till, {RibSteak});
        till.TouchKey(Command::Modifier);
        till.TouchKey(Command::Modifier, 7);
        Choose(till, {Tart});
        till.TouchKey(Command::Modifier);
        till.TouchKey(Command::Modifier, TakeAwayModifier);
        Choose(till, {Later});
        waiter.Keep("combo-complete");
        till.TouchKey(Command::Done);
        waiter.Keep("combo-on-bill");
        // Two menus of 2700, 600 for the rib steak and 300 for its modifier make 6300. The tart's
        // own take-away price of 500 plays no part in it.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 2700 + 600 + 300);
        till.TouchKey(Command::Done);

        waiter.OpenTable("5");
        waiter.TouchLine(FindRow(waiter.Bill(), RowTypes{RowType::OpenCombo}));
        waiter.Sell("Coffee", "Noisette");
        waiter.Sell("Desserts", "Mousse"); // asks for the menu's own, which costs nothing more
        till.TouchKey(Command::LinkPage);
        // The receipt is held up by the dessert that is still open. Once it has been chosen, the
        // bill can be paid.
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_TRUE(till.Shows("Dessert"));
        Choose(till, {Mousse});
        till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        // 6300 and the coffee of 210.
        books.ExpectTotals({6510});
        EXPECT_NE(books.Kitchen.at(0).find("Saignant"), std::string::npos) << books.Kitchen[0];
        EXPECT_NE(books.Kitchen.back().find("Mousse"), std::string::npos) << books.Kitchen.back();
    });
}

TEST(Menus, ATableWaitsForNoDessertThatItsMenuDoesNotHaveAnyMore) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        LeaveDessertForLater(waiter, RibSteak);
        till.TouchKey(Command::Store);
        till.TouchText("du chef");
        // The menu cannot go into a part to be paid while its dessert is on hold, so the message
        // comes instead of the payment.
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        EXPECT_EQ(till.Texts().back(), "On hold Dessert") << "why he can't pay yet";
        till.Answer(true);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        till.Do([] { // the owner programs tomorrow's
            CPluCursor menu;
            ASSERT_TRUE(menu.Read(851));
            Composition parts = Composition_Read(menu);
            // The dessert's level goes from the stored menu, while the row that waits for it is
            // still on the bill of table 5.
            parts.Levels.pop_back();
            EXPECT_TRUE(Composition_Save(menu, parts));
        });
        waiter.OpenTable("5");
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        // 2700 + 600 for the rib steak, with no question about a dessert that cannot be chosen any
        // more.
        books.ExpectTotals({3300});
        EXPECT_EQ(books.Kitchen.size(), 1u) << "it has nothing more to make";
    });
}

TEST(Menus, TheKitchenHearsNothingOfAGuestWhoWantsNoDessertAfterAll) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        LeaveDessertForLater(waiter, RibSteak);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_TRUE(till.Shows("Dessert"));
        // Done without a choice gives the dessert up for good. The receipt follows, and the
        // kitchen keeps the one order it had.
        till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        books.ExpectTotals({3300});
        EXPECT_EQ(books.Kitchen.size(), 1u) << books.Kitchen.back();
    });
}

TEST(Menus, ADessertThatIsChosenLaterStaysWithItsMenuWhileDishesBecomeOthers) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef", "2");
        // Two menus with the same choices. The folding below makes single rows of their parts, so
        // one row of desserts on hold stands for both.
        Choose(till, {Egg, Egg, RibSteak, RibSteak, Later, Later});
        till.TouchKey(Command::Done);
        till.Do([&] { Track_FoldEqualLines(till.Records().Bill); });
        // These six dishes make two more menus by themselves and must not take over the desserts
        // on hold of the first two.
        for (const uint16_t dish : {Egg, Duck, Tart, Egg, Tart, Duck}) waiter.Post(Command::Item, dish);
        const TrackRecord& bill = waiter.Bill();
        // Takes a set of row types as well as a predicate, since FindRow accepts both.
        const auto linkOf = [&](auto isIt) { return +bill.Row[FindRow(bill, isIt)].LinkGroup; };
        // The open dessert must still carry the group of the rib steak's menus and not that of one
        // formed after it.
        EXPECT_EQ(linkOf(RowTypes{RowType::OpenCombo}),
                  linkOf([](const TrackRow& row) { return row.Item == RibSteak; }));
        // Four menus are 10800, and two rib steaks add 1200.
        EXPECT_EQ(bill.RunningTotal, 4 * 2700 + 2 * 600);
        EXPECT_TRUE(till.Shows("On hold Dessert"));
    });
}

TEST(Menus, DessertsOfAGroupThatAreChosenLaterAreOneLine) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef", "3");
        Choose(till, {Egg, Egg, Egg, Duck, Duck, Duck, Later, Later, Later});
        till.TouchKey(Command::Done);
        till.Do([&] { Track_FoldEqualLines(till.Records().Bill); });
        const TrackRecord& bill = waiter.Bill();
        // Three desserts on hold are folded to one row that still says how many there are.
        EXPECT_EQ(bill.Row[FindRow(bill, RowTypes{RowType::OpenCombo})].Quantity, 3);
    });
}

TEST(Menus, AMenuThatIsMadeOfOtherDishesSinceStaysAsItsGuestHasIt) {
    constexpr uint16_t beef = 805;
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const uint16_t dish : {Egg, beef, Tart}) waiter.Post(Command::Item, dish);
        till.TouchKey(Command::Done);
        till.Do([] {
            CPluCursor menu;
            ASSERT_TRUE(menu.Read(851));
            Composition dishes = Composition_Read(menu);
            // From now on the main course can be nothing but duck, so the beef on table 5 would
            // not make this menu any more.
            dishes.Levels.at(1).Parts = {{Duck}};
            EXPECT_TRUE(Composition_Save(menu, dishes));
        });
        waiter.OpenTable("5");
        for (const uint16_t dish : {Terrine, Duck, Mousse}) waiter.Post(Command::Item, dish);
        // The menu with beef stays at 2700, and the new dishes make a second one of the changed
        // kind. If the first were formed anew from today's recipe, it would fall apart.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 2700);
    });
}

TEST(Menus, OfTwoEqualDishesTheDearerOneIsPartOfIt) { // the other was ordered in the happy hour
    constexpr int32_t happyDuck = 1000;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            // The key takes price list 2 where the record has index 1, so the first duck costs
            // 1000 and the second its usual 1950.
            ChangeRecord<CPluCursor>(Duck, [](auto& duck) { duck.Prices[1] = happyDuck; });
        });
        Serving waiter(till);
        waiter.Post(Command::PriceList, 2);
        waiter.Post(Command::Item, Duck);
        waiter.Post(Command::PriceList, 1);
        for (const uint16_t dish : {Duck, Egg, Tart}) waiter.Post(Command::Item, dish);
        // The menu replaces the duck of 1950 and leaves the one of 1000 beside it: 3700. With the
        // cheap one inside, the guest would pay 2700 + 1950 = 4650.
        EXPECT_EQ(waiter.Bill().RunningTotal, happyDuck + 2700);
    });
}

TEST(Menus, ADishIsPartOfItsMenuAlsoWhenItIsScanned) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            CCardCursor code;
            ASSERT_TRUE(code.Read(11));
            code.Record.Type = CardType::Order;
            // The card stands for the tart, so the scan below orders the third dish of the menu
            // just as its key would.
            code.Record.Function = Tart;
            EXPECT_TRUE(MasterEdit<CardRecord>::Store(11, code.Record));
        });
        Serving waiter(till);
        for (const uint16_t dish : {Egg, Duck}) waiter.Post(Command::Item, dish);
        till.Type("$70010011\r");
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
    });
}

TEST(Menus, AGuestPaysLessForHisOwnCupAlsoInAMenu) {
    constexpr uint16_t ownCup = 9;
    constexpr int32_t saved = 30;
    enum class Named { WithTheDish, OnceComposed, OnceItFormed };
    // The second value says whether the menu includes the price of extras. A reduction has to
    // count in both cases, or the guest would lose it where extras are included.
    for (const auto& [when, includesAll] : {std::pair(Named::WithTheDish, false),
                                            {Named::WithTheDish, true},
                                            {Named::OnceComposed, false},
                                            {Named::OnceItFormed, false}}) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(when) << includesAll);
            till.Do([&] {
                SetupEdit()->AutoFrenchMenu = 1;
                ChangeRecord<CPluCursor>(851, [&](auto& menu) { menu.ExtraPriceIncluded = includesAll; });
                // Emptied first, so the fields that are not set here are zero.
                ModifierRecord modifier{};
                Stringx("Own cup").CopyTo(modifier.Name, '\0');
                modifier.Type = ModifierType::Item;
                // Together these make the value an amount that is taken off: 30 cents less, not 30
                // percent and not 30 more.
                modifier.IsAmount = modifier.ReducePrice = 1;
                modifier.Value = saved;
                EXPECT_TRUE(MasterEdit<ModifierRecord>::Store(ownCup, modifier));
            });
            Serving waiter(till);
            if (when == Named::OnceItFormed) {
                for (const uint16_t dish : {Egg, Duck, Tart}) waiter.Post(Command::Item, dish);
            } else {
                waiter.Sell("Menus", "du chef");
                Choose(till, {Egg, Duck});
                // On the selection page the modifier belongs to the dish chosen last, so it has to
                // come between the duck and the tart.
                if (when == Named::WithTheDish) {
                    till.TouchKey(Command::Modifier);
                    till.TouchKey(Command::Modifier, ownCup);
                }
                Choose(till, {Tart});
                till.TouchKey(Command::Done);
            }
            // In the other two cases the menu is already on the bill, so the duck is touched there
            // and its modifiers are opened.
            if (when != Named::WithTheDish) {
                TouchRow(waiter, RowType::Item, Duck);
                waiter.Function(Command::Modifier);
                till.TouchText("Own cup");
                till.TouchButton(MenuSelectionZones::Ok);
            }
            // 2670 in the four cases, however the menu came about.
            EXPECT_EQ(waiter.Bill().RunningTotal, 2700 - saved);
        });
    }
}

TEST(Menus, AChildsPortionIsNoneOfAMenuThatCostsMoreOnceItsBillIsOpenedAgain) {
    constexpr uint16_t child = 8; // 30 % off
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        for (const uint16_t dish : {Egg, Duck}) {
            waiter.Post(Command::Item, dish);
            waiter.Post(Command::Modifier, child);
        }
        // 413 for the egg and 1365 for the duck, 1778 together.
        const int32_t paid = waiter.Bill().RunningTotal;
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("Oeuf", "0");
        waiter.Post(Command::Item, Tart);
        // With the tart the dishes cost 1778 + 690 = 2468, less than the 2700 of the menu, so none
        // may form. The portions must still be known as reduced after the bill was closed and
        // opened again.
        EXPECT_EQ(waiter.Bill().RunningTotal, paid + 690);
    });
}

TEST(Menus, AChildsPortionCostsLessAlsoOnceTheMenuOfABillThatIsOpenedAgainIsTakenApart) {
    constexpr uint16_t child = 8; // 30 % off
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck});
        till.TouchKey(Command::Modifier);
        till.TouchKey(Command::Modifier, child);
        Choose(till, {Tart});
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("Formule", "0");
        TouchRow(waiter, RowType::Item, Duck);
        // This key on a dish takes its menu apart, and the dishes get their own prices back. The
        // duck keeps its 30 percent: 590 + 1365 + 690 = 2645.
        till.TouchKey(Command::Quantity);
        EXPECT_EQ(waiter.Bill().RunningTotal, 590 + 1950 * 7 / 10 + 690);
    });
}

TEST(Menus, APartIsChosenAgainWhileComposingAndAfterwards) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, RibSteak});
        waiter.TouchLine(0);
        till.TouchButton(Delete);
        Choose(till, {Terrine, Tart});
        till.TouchKey(Command::Done);
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Egg), 0);
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Terrine), 1);

        TouchRow(waiter, RowType::Item, RibSteak);
        // On the bill, Clear on a part opens the choice of another one instead of removing the
        // menu.
        till.TouchKey(Command::Clear);
        Choose(till, {Duck});
        till.TouchKey(Command::Done);
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Duck), 1);
        // The 600 for the rib steak go with it.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
    });
}

// Two menus are on the bill and the dish of the first is exchanged. The new dish must be printed
// with the first menu and not behind the second, where it would seem to belong to the other guest.
TEST(Menus, ADishThatTakesThePlaceOfAnotherIsOnPaperWithItsMenu) {
    constexpr uint16_t beef = 805;
    struct Case {
        bool IsAtTable, IsServed, HasOneDish;
    };
    constexpr Case cases[] = {{false, false, false}, {true, false, false}, {true, true, false}, {true, false, true}};
    for (const auto [isAtTable, isServed, hasOneDish] : cases) {
        TillFolder().Run([=](Till& till) {
            // With one level left the menu asks for a main course alone, so the starter and the
            // dessert are skipped below.
            if (hasOneDish) till.Do([] { LeaveOneLevel(851, 1); });
            Serving waiter(till);
            if (isAtTable) waiter.OpenTable("5");
            for (const uint16_t main : {RibSteak, Duck}) {
                waiter.Sell("Menus", "du chef");
                if (!hasOneDish) Choose(till, {Egg});
                Choose(till, {main});
                if (!hasOneDish) Choose(till, {Tart});
                till.TouchKey(Command::Done);
                // Sends the first menu before the second is ordered, so the exchange concerns a
                // dish that the kitchen already has.
                if (isServed && main == RibSteak) till.TouchKey(Command::Done), waiter.OpenTable("5");
            }
            TouchRow(waiter, RowType::Item, RibSteak);
            till.TouchKey(Command::Clear);
            Choose(till, {beef});
            till.TouchKey(Command::Done);
            if (isAtTable) till.TouchKey(Command::Done), waiter.OpenTable("5");
            till.TouchKey(Command::Document, Serving::Receipt);
            // The last kitchen order and the receipt must both show the beef before the last head
            // of a menu. Without any beef the search gives the largest number, and the comparison
            // fails.
            const Books books = Books_Of(till);
            for (const std::string& paper : {books.Kitchen.back(), books.Receipts.at(0)})
                EXPECT_LT(paper.find("Boeuf"), paper.rfind("Formule du chef")) << paper;
        });
    }
}

TEST(Menus, OfEqualOnesInALineTheCookReadsThoseThatGetAnotherDish) {
    TillFolder().Run([](Till& till) {
        // Equal lines of the table are joined from here on, so the three menus can share one row.
        till.Do([] { ChangeRecord<CTrackSetupCursor>(1, [](auto& tables) { tables.AutoCompacting = 1; }); });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef", "3");
        Choose(till, {Egg, Egg, Egg, Duck, Duck, RibSteak, Tart, Tart, Tart});
        // One Done for the selection page and one for the table.
        for (int page = 0; page < 2; page++) till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        TouchRow(waiter, RowType::Item, RibSteak);
        till.TouchKey(Command::Clear);
        Choose(till, {Duck});
        for (int page = 0; page < 2; page++) till.TouchKey(Command::Done);
        const std::string order = Books_Of(till).Kitchen.back();
        // One guest's dish changes, so the cook must read one menu, although the line on the bill
        // says three.
        EXPECT_NE(order.find("1 x Formule du chef"), order.npos) << order;
    });
}

TEST(Menus, ACookingDegreeThatIsCorrectedTakesThePlaceOfTheFirst) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Steak});
        till.TouchText("Bleu");
        till.TouchKey(Command::CookingInstruction);
        till.TouchText("Bien cuit");
        till.TouchButton(MenuSelectionZones::Ok);
        waiter.TouchLine(1);
        till.TouchKey(Command::CookingInstruction);
        till.TouchText("Saignant");
        till.TouchButton(MenuSelectionZones::Ok);
        waiter.TouchLine(0);
        till.TouchKey(Command::CookingInstruction);
        EXPECT_TRUE(till.Shows("Bien cuit")) << "the egg has none yet";
        till.TouchButton(MenuSelectionZones::Cancel);
        Choose(till, {Tart});
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Done);
        const std::string order = Books_Of(till).Kitchen.at(0);
        // The pattern runs to the start of the next item, so it matches only if a single degree
        // stands below the steak.
        EXPECT_NE(order.find("Steak frites\n   Saignant\n 1 x"), std::string::npos) << order;
    });
}

TEST(Menus, OneIsTakenBackWholeThoughItsStarterIsServedWithAnEarlierCourse) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Starters", "Terrine");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck, Tart});
        till.TouchKey(Command::Done);
        TouchRow(waiter, RowType::Item, Egg);
        // Moves the egg to the course of the terrine, so the starter no longer stands with the
        // rest of its menu.
        waiter.Post(Command::CourseLevel, 1);
        TouchRow(waiter, RowType::ComboMenu, 851);
        till.TouchKey(Command::Clear);
        // The terrine, ordered by itself, is what remains. The egg must go with its menu even from
        // the other course.
        EXPECT_EQ(waiter.Bill().RunningTotal, 750);
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Egg), 0);
    });
}

TEST(Menus, OneThatIncludesItsSupplementsCostsTheSameWhenADishGoesWithItsSauce) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CPluCursor>(851, [](auto& menu) { menu.ExtraPriceIncluded = 1; }); });
        Serving waiter(till);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, RibSteak});
        till.TouchKey(Command::Modifier);
        till.TouchKey(Command::Modifier, 7);
        Choose(till, {Tart});
        till.TouchKey(Command::Done);
        // The menu includes extras, so neither the 600 of the rib steak nor the 300 of the
        // modifier is added.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        till.Do([&] { // without its sauce
            // A copy of the bill: what is written below changes neither the till's own bill nor
            // the checks that follow.
            TrackRecord bill = waiter.Bill();
            Track_Mark(bill, FindRow(bill, [](const TrackRow& row) { return row.Item == RibSteak; }), true);
            EventRecord event;
            RegEntry entry{};
            Sale keys{event, bill, entry};
            // Writes the chosen dish back without any extras. The price must stay, and nothing may
            // count as taken back, since the dish was not sent yet.
            EXPECT_TRUE(ChosenItem::Of(bill).value().Write(keys, {}, false));
            EXPECT_EQ(bill.RunningTotal, 2700);
            EXPECT_FALSE(Track_HasTakenBack(bill)) << "nobody has saved anything";
        });
        TouchRow(waiter, RowType::Item, RibSteak);
        till.TouchKey(Command::Clear);
        Choose(till, {Duck});
        till.TouchKey(Command::Done);
        // The new dish in place of the rib steak leaves the price alone as well.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
    });
}

class SeveralMenus : public testing::TestWithParam<bool> {};

INSTANTIATE_TEST_SUITE_P(SupplementsIncluded, SeveralMenus, testing::Bool());

TEST_P(SeveralMenus, OfOneRowTheWaiterSaysWhichAreOfferedOrTakenBack) {
    // What the one rib steak adds: nothing where the menu includes its supplements, otherwise 600.
    const int32_t supplement = GetParam() ? 0 : 600;
    TillFolder().Run([&](Till& till) {
        till.Do([] { ChangeRecord<CPluCursor>(851, [&](auto& menu) { menu.ExtraPriceIncluded = GetParam(); }); });
        Serving waiter(till);
        waiter.Sell("Menus", "du chef", "4");
        // Four menus, one with rib steak and three with duck, and each dessert is left for later.
        Choose(till, {Egg, Egg, Egg, Egg, RibSteak, Duck, Duck, Duck, Later, Later, Later, Later});
        till.TouchKey(Command::Done);
        till.Do([&] {
            TrackRecord& bill = till.Records().Bill;
            Track_FoldEqualLines(bill, {});
            // Folding removes rows, so the view is set back to the top before a line is touched.
            bill.ViewTop = 0;
        });
        till.TouchKey(static_cast<Command>(EventCode::Button), 221);
        ASSERT_EQ(Count(waiter.Bill(), RowType::ComboMenu, 851), 4);
        TouchRow(waiter, RowType::ComboMenu, 851);
        till.TouchKey(Command::Clear);
        // One row stands for four menus, so a list asks which are meant. Choosing two leaves the
        // one with rib steak and one with duck.
        till.TouchButton(1);
        till.TouchButton(2);
        waiter.Keep("menu-parts");
        till.TouchButton(Confirm);
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Duck), 1);
        // 5400 for the two that are left, and 600 more where the rib steak is not included.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 2700 + supplement);
        EXPECT_TRUE(till.Shows("On hold Dessert"));

        TouchRow(waiter, RowType::ComboMenu, 851);
        waiter.Function(Command::Offer);
        till.TouchButton(1);
        till.TouchButton(0);
        till.TouchButton(Confirm);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        // The menu with rib steak is given away: 2700 for the duck's remain to be paid, and
        // SecondTotal takes the 2700 and the supplement of the other.
        EXPECT_EQ(waiter.Bill().SecondTotal, 2700 + supplement);
    });
}

TEST(Menus, APairOnTheHouseIsClosedWhenNothingElseIsLeft) {
    constexpr uint16_t pair = 853;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Post(Command::Item, pair);
        till.TouchText("Faisselle");
        till.TouchText("flottante");
        waiter.Sell("Coffee", "Noisette");
        TouchRow(waiter, RowType::PairItem, pair);
        waiter.Post(Command::Offer);
        till.TouchAt({575, 125}); // on the house
        TouchRow(waiter, RowType::Item, 103);
        till.TouchKey(Command::Clear);
        // With the coffee gone, the bill has rows but nothing to pay. It must still be closed, as
        // a receipt of 0.
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({0});
    });
}

TEST(Menus, AMenuKeepsItsPriceWhenAnotherPriceListBegins) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            ChangeRecord<CPluCursor>(851, [](auto& menu) { menu.Prices[1] = 2000; });
        });
        Serving waiter(till);
        till.TouchText("Starters");
        Choose(till, {Egg});
        waiter.Sell("Mains", "Confit");
        waiter.Sell("Desserts", "Tarte citron");
        // Counts from 0, so 1 stands for the second price, which is 2000 for the menu.
        till.Do([] { PriceList_SetActive(1); });
        Choose(till, {Mousse});
        // The menu formed under the first list keeps its 2700, and the mousse is a line of its own
        // for 650.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 650);
        waiter.Sell("Desserts", "Tarte citron");
        waiter.Sell("Starters", "Oeuf");
        waiter.Sell("Mains", "Confit");
        // The second set of dishes forms its menu under the new list, for 2000, beside the old
        // one: 5350.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 650 + 2000) << "also when the same is ordered again";
    });
}

TEST(Menus, DishesThatLeaveAMenuCostWhatTheyDidWhenItWasOrdered) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            for (const uint16_t item : {851, 701, 804, 1101}) {
                // In the second list the menu and its three dishes cost 100 more, so a wrong list
                // would show in the sum.
                ChangeRecord<CPluCursor>(item, [&](auto& night) { night.Prices[1] = night.Prices[0] + 100; });
            }
        });
        Serving waiter(till);
        for (const uint16_t dish : {701, 804, 1101}) waiter.Post(Command::Item, dish);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        till.Do([] { PriceList_SetActive(1); });
        TouchRow(waiter, RowType::Item, 1101);
        till.TouchKey(Command::Quantity);
        // 3230 at the prices of the time of order. With those of the list that is active now, it
        // would be 3530.
        EXPECT_EQ(waiter.Bill().RunningTotal, 590 + 1950 + 690);
    });
}

TEST(Menus, MoreOfACombosDishesAreNeverFree) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, RibSteak, Tart});
        till.TouchKey(Command::Done);
        // The quick way and two touches must be refused alike. A second menu would need dishes of
        // its own, which nobody has chosen.
        for (const bool isQuick : {true, false}) {
            TouchRow(waiter, RowType::ComboMenu, 851);
            waiter.Type("2");
            if (isQuick)
                waiter.PressTwice(Command::Quantity);
            else
                till.TouchKey(Command::Quantity), till.TouchKey(Command::Quantity);
            EXPECT_TRUE(till.HasBox());
            till.Answer(true);
            // The refusal leaves one menu of 2700 with the 600 for the rib steak.
            EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 600);
        }
        TouchRow(waiter, RowType::Item, RibSteak);
        waiter.Type("300");
        till.TouchKey(Command::Price);
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.HasBox()) << "only its menu has a price";
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 600);
    });
}

TEST(Menus, ItemsBecomeAMenuByThemselvesUntilOneIsTakenOut) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        till.TouchText("Starters");
        Choose(till, {Egg});
        waiter.Sell("Mains", "Confit");
        waiter.Sell("Desserts", "Tarte citron");
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        TouchRow(waiter, RowType::Item, Tart);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done); // no dessert after all
        // Without a dessert the menu dissolves, and the starter and the main course cost 2540 by
        // themselves.
        EXPECT_EQ(waiter.Bill().RunningTotal, 590 + 1950);
        Choose(till, {Tart});
        // The key works as a switch. First the tart is free and leaves the menu, so 2540 are due
        // for the other two; the second touch takes the gift back, and the menu forms again for
        // 2700.
        for (const int due : {590 + 1950, 2700}) { // on the house, and not
            TouchRow(waiter, RowType::Item, Tart);
            waiter.Post(Command::Offer);
            till.TouchAt({575, 125});
            EXPECT_EQ(waiter.Bill().RunningTotal, due);
        }
        TouchRow(waiter, RowType::Item, Tart);
        // Takes the menu apart by hand, and the tart that was touched must stay out from now on.
        till.TouchKey(Command::Quantity);
        EXPECT_EQ(Count(waiter.Bill(), RowType::ComboMenu, 851), 0);
        Choose(till, {Mousse});
        // The mousse completes a new menu while the tart remains alone: 2700 + 690 = 3390. Had the
        // tart gone back in, the sum would be 3350.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 690);
    });
}

TEST(Menus, WhoExchangesADishForACheaperOnePaysNoMoreThanForTheDishesAlone) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            // Set between two sums: with the tart the dishes cost 3230 and the menu saves 30, with
            // the mousse they cost 3190 and the menu would be 10 too dear.
            ChangeRecord<CPluCursor>(851, [](auto& menu) { menu.Prices[0] = 3200; });
        });
        Serving waiter(till);
        for (const uint16_t dish : {Egg, Duck, Tart}) waiter.Post(Command::Item, dish);
        EXPECT_EQ(waiter.Bill().RunningTotal, 3200);
        TouchRow(waiter, RowType::Item, Tart);
        till.TouchKey(Command::Clear);
        Choose(till, {Mousse});
        till.TouchKey(Command::Done);
        // The menu gives way to the single prices as soon as those are lower.
        EXPECT_EQ(waiter.Bill().RunningTotal, 590 + 1950 + 650);
    });
}

TEST(Menus, GuestsWithAStarterOrADessertHaveTwoSmallOnesWhereThoseCostLess) {
    TillFolder().Run([](Till& till) {
        constexpr int32_t small = 2150;
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            CPluCursor menu;
            ASSERT_TRUE(menu.Read(851));
            std::vector<MenuLevel> levels = Composition_Read(menu).Levels;
            // Cleared because these levels are saved again as parts of other menus.
            for (MenuLevel& level : levels) level.Record = 0;
            // The number beside each menu is the first of the two levels it takes: 0 gives starter
            // and main course, 1 gives main course and dessert.
            for (const auto& [number, first] : {std::pair{601, 0}, {602, 1}}) { // with a starter, with a dessert
                ASSERT_TRUE(menu.Read(static_cast<uint16_t>(number)));
                menu.Record.Type = PluType::ComboMenu;
                menu.Record.Prices[0] = small;
                EXPECT_TRUE(Composition_Save(menu, {{levels[first], levels[first + 1]}}));
            }
        });
        Serving waiter(till);
        for (const uint16_t dish : {Egg, Duck, Duck, Tart}) waiter.Post(Command::Item, dish);
        // Two small menus cost 4300. The big one with the second duck beside it would be 2700 +
        // 1950 = 4650.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * small);
        waiter.Post(Command::Item, Tart);
        // With another tart the big menu and a small one cost 4850 and use all five dishes, while
        // two small ones and a tart would be 4990.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + small);
    });
}

TEST(Menus, OneForTwoIsAlsoMadeOfALineThatGetsMorePieces) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            CPluCursor menu;
            ASSERT_TRUE(menu.Read(851));
            const MenuLevel main = Composition_Read(menu).Levels.at(1);
            // The menu now consists of two main courses, so two equal dishes complete it.
            EXPECT_TRUE(Composition_Save(menu, {{main, main}}));
        });
        Serving waiter(till);
        for (const char* table : {"5", "6"}) {
            waiter.OpenTable(table);
            waiter.Post(Command::Item, Duck);
            // Table 5 sets the line to two pieces, table 6 adds one to it. In both ways a line
            // that grows has to be looked at for a menu, which saves 2 x 1950 - 2700 = 1200.
            if (*table == '5')
                waiter.ChangeLine(0, "2");
            else
                waiter.PressTwice(Command::Quantity); // one more
            EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
            till.TouchKey(Command::Done);
        }
    });
}

TEST(Menus, WhatTheyLeaveOfALineIsOneLineAndHasOneDiscount) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        for (const uint16_t dish : {Egg, Duck}) waiter.Post(Command::Item, dish);
        waiter.Type("3");
        waiter.Post(Command::Item, Tart);
        waiter.Type("50");
        waiter.Post(Command::PercentDiscount, 4);
        // One of the three tarts goes into the menu. The other two cost 1380 and half of that is
        // 690. If they stood in two lines, the discount would reach one of them alone.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 2 * 690 / 2);
    });
}

TEST(Menus, WhatIsAddedToTwoDishesReachesBothWhenAMenuHasTakenOne) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const uint16_t dish : {Egg, Tart}) waiter.Post(Command::Item, dish);
        waiter.Type("2");
        // One duck completes the menu with the egg and the tart, and the other stands alone, so
        // one order is now spread over two places.
        waiter.Post(Command::Item, Duck);
        waiter.Post(Command::InfoLine);
        till.Type("allergic\r");
        waiter.Post(Command::Condiment, 3);
        // A note or a condiment can go to both ducks, but one with a price is refused until a dish
        // is touched.
        waiter.Post(Command::Modifier, 7); // a large portion costs more
        EXPECT_TRUE(till.Shows("touch the item first"));
        till.Answer(true);
        waiter.Type("2");
        waiter.Post(Command::Item, Coffee);
        TouchRow(waiter, RowType::Item, Coffee);
        till.TouchKey(Command::Clear);
        waiter.Post(Command::Condiment, 1);
        // The coffees ordered last are gone again. The condiment must not fall back on the ducks,
        // although they too were two pieces.
        EXPECT_TRUE(till.Shows("touch the item first")) << "two were of the coffee";
        till.Answer(true);
        till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        for (const std::string_view words : {"allergic", "Sans oignons"}) {
            // The words must be there twice, once for each duck. If they are missing, the second
            // search starts again at 0 and finds nothing either.
            const size_t first = books.Kitchen.at(0).find(words);
            EXPECT_NE(books.Kitchen[0].find(words, first + 1), std::string::npos) << books.Kitchen[0];
        }
    });
}

TEST(Menus, ANoteThatHasRoomForOneOfBothDishesIsRefused) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        const auto note = [&] {
            waiter.Post(Command::InfoLine);
            till.Type("allergic\r");
        };
        // Writes one note fewer than there is room for, so a single place is left.
        for (int guest = 1; guest < TextRoom; ++guest) {
            waiter.Post(Command::Item, Mousse);
            note();
        }
        waiter.Post(Command::Item, Duck);
        waiter.Type("2");
        // One of the two eggs joins the duck and a mousse in a menu, the other stays alone, so the
        // note for both would need two places.
        waiter.Post(Command::Item, Egg);
        note();
        EXPECT_TRUE(till.HasBox());
        // The last place must still be unused: a note that fits for one egg is not written for
        // that one alone.
        EXPECT_EQ(Count(waiter.Bill(), RowType::Info, TextRoom - 1), 0);
    });
}

TEST(Menus, OneWhoseDishesAreNotSoldAloneKeepsItsPriceWithoutDessert) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            CPluCursor dish;
            for (const uint16_t number : {Egg, Duck, Tart}) {
                EXPECT_TRUE(dish.Read(number));
                // The dishes have no price of their own, so a menu that fell apart would cost
                // nothing.
                dish.Record.Prices[0] = 0;
                EXPECT_TRUE(dish.Write());
            }
        });
        Serving waiter(till);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck, Tart});
        till.TouchKey(Command::Done);
        TouchRow(waiter, RowType::Item, Tart);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Tart), 0);
        // With the dessert gone, the menu keeps its price instead of dissolving into dishes for
        // nothing.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        for (const uint16_t dish : {Duck, Egg}) {
            TouchRow(waiter, RowType::Item, dish);
            till.TouchKey(Command::Clear);
            till.TouchKey(Command::Done);
        }
        // When the last dish goes, the head of the menu has to go as well.
        EXPECT_EQ(waiter.Bill().RowCount, 0) << "nobody pays for a menu without any dish";
    });
}

TEST(Menus, ADishThatIsNeverSoldForNothingMakesItsMenuWhateverThatCosts) {
    constexpr uint16_t beef = 805;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            // By itself the tart has no price and may not be sold without one, so it must find a
            // menu even where that is dearer than the dishes.
            ChangeRecord<CPluCursor>(Tart, [](auto& tart) { tart.Prices[0] = 0, tart.NoZeroPrice = 1; });
        });
        Serving waiter(till);
        for (const uint16_t dish : {Egg, RibSteak, Mousse, Egg, Duck, Tart}) waiter.Post(Command::Item, dish);
        // The first menu takes the rib steak and the mousse for 3300. The second costs 2700,
        // though its dishes add up to 590 + 1950 + 0 = 2540.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 600 + 2700);
        TouchRow(waiter, RowType::Item, Duck);
        till.TouchKey(Command::Clear);
        Choose(till, {beef});
        till.TouchKey(Command::Done);
        // Exchanging the main course must not dissolve the menu, or the tart would be left without
        // a price.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 600 + 2700);
        till.TouchKey(Command::Document, Serving::Receipt);
        for (const uint16_t dish : {Egg, Duck, Mousse, Tart}) waiter.Post(Command::Item, dish);
        // Both desserts would fit. The tart gets the place, since it cannot be sold alone, and the
        // mousse is paid with 650.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 650) << "the mousse can be paid alone";
    });
}

TEST(Menus, ItemsMakeOneWithThoseOfTheTableThatTheyJoin) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const uint16_t dish : {Egg, Duck}) waiter.Post(Command::Item, dish);
        till.TouchKey(Command::Done);
        // Ordered with no table open. Opening table 5 then asks, and the yes adds the tart to what
        // the table has.
        waiter.Post(Command::Item, Tart);
        waiter.OpenTable("5");
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        TouchRow(waiter, RowType::Item, Duck);
        waiter.Function(Command::Modifier);
        till.TouchText("Enfant"); // 30 % off
        till.TouchButton(MenuSelectionZones::Ok);
        // With 30 percent off the duck the dishes cost 590 + 1365 + 690 = 2645, less than the
        // menu, so it dissolves.
        EXPECT_EQ(waiter.Bill().RunningTotal, 590 + 1950 * 7 / 10 + 690);
    });
}

TEST(Menus, ADessertMakesOneAtTheTableToWhichItsGuestTakesIt) {
    constexpr uint16_t coffee = 101;
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        for (const auto& [table, dishes] : {std::pair("5", std::array{Egg, Duck}), {"6", std::array{Tart, coffee}}}) {
            waiter.OpenTable(table);
            for (const uint16_t dish : dishes) waiter.Post(Command::Item, dish);
            till.TouchKey(Command::Done);
        }
        waiter.OpenTable("6");
        till.TouchKey(Command::Store);
        // Moves the tart into a part of its own, and then that part goes to the table whose number
        // is typed.
        till.TouchText("Tarte citron");
        till.TouchButton(SplitKeys::MoveToPart);
        waiter.Type("5");
        till.TouchButton(SplitKeys::ToTable);
        till.Answer(true);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        // The tart from table 6 completes the egg and the duck of table 5, so moving rows looks
        // for menus as ordering does.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
    });
}

TEST(Menus, OfSeveralInALineOnlyThatOfTheGuestIsGivenUp) {
    for (const uint16_t touched : {Terrine, Duck}) {
        TillFolder().Run([=](Till& till) {
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Menus", "du chef", "2");
            // The two menus differ in the starter alone, so after folding the ducks share a row
            // and the desserts on hold do, too.
            Choose(till, {Egg, Terrine, Duck, Duck, Later, Later});
            till.TouchKey(Command::Done);
            till.Do([&] { Track_FoldEqualLines(till.Records().Bill); });
            TouchRow(waiter, RowType::Item, touched);
            till.TouchKey(Command::Quantity);
            // A terrine is in one menu, so it is clear which one is meant. A duck is in both, so a
            // list asks, and the choice is the menu with the terrine.
            if (touched == Duck) till.TouchButton(1), till.TouchButton(Confirm); // both guests have one
            // One menu stays for 2700, and the terrine and the duck of the other cost 750 and
            // 1950.
            EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 750 + 1950);
            EXPECT_TRUE(till.Shows("On hold Dessert")) << "the other one is still to choose";
        });
    }
}

TEST(Menus, TwoDessertsThatCompleteMenusBearTheServiceOnce) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            constexpr uint16_t service = 9;
            CDiscountCursor charge;
            // 1000 stands for 10 percent, as the factor of 11 / 10 below shows.
            charge.Record.Value = 1000;
            CTrackSetupCursor tables = TrackSetup_Of(0);
            tables.Record.DiscountSurcharge = service;
            EXPECT_TRUE(charge.Write(service) && tables.Write());
            SetupEdit()->AutoFrenchMenu = 1;
        });
        Serving waiter(till);
        const auto order = [&](uint16_t dish) {
            waiter.Type("2");
            waiter.Post(Command::Item, dish);
        };
        waiter.OpenTable("5");
        order(Egg), order(Duck);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        order(Tart);
        // Two menus are 5400, and the service makes it 5940. The first round had its service
        // already, which must be counted anew for the menus and not added to.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 2700 * 11 / 10);
    });
}

TEST(Menus, ItemsOfSeveralGuestsBecomeNoMenuByThemselves) { // one of them would pay for all
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::Seat, 1);
        waiter.Sell("Starters", "Oeuf");
        waiter.Sell("Mains", "Confit");
        waiter.Post(Command::Seat, 2);
        waiter.Sell("Desserts", "Tarte citron");
        // The dessert belongs to seat 2, so the three dishes cost their own prices, 3230 together.
        EXPECT_EQ(waiter.Bill().RunningTotal, 590 + 1950 + 690);
        waiter.Post(Command::Seat, 1);
        till.TouchText("Tarte citron");
        // Once seat 1 has a tart as well, its three dishes make the menu, and the tart of seat 2
        // stays at 690.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 690);
        // A group number other than 0 marks the parts of a menu. Rows of seat 1 must have one, and
        // the others must not.
        for (const TrackRow& row : Rows(waiter.Bill())) EXPECT_EQ(row.LinkGroup != 0, row.Seat == 1);
    });
}

TEST(Menus, AMenuBringsItsPartsAndAPairCostsTheAverage) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "Plateau", "2");
        // Two set menus bring two of each dish without any choice.
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Duck), 2);
        TouchRow(waiter, RowType::Menu, 852);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(waiter.Bill().RowCount, 0) << "its courses go with it";
        for (int i = 0; i < 3; ++i) waiter.Sell("Menus", "Plateau");
        TouchRow(waiter, RowType::Menu, 852);
        till.TouchKey(Command::Clear);
        // One Clear takes back one of the three together with its dishes, so two ducks remain.
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Duck), 2);
        for (int i = 0; i < 2; ++i) {
            TouchRow(waiter, RowType::Menu, 852);
            till.TouchKey(Command::Clear);
        }
        waiter.Sell("Menus", "Plateau");
        waiter.PressTwice(Command::Quantity); // another one
        waiter.Sell("Menus", "Duo");
        waiter.Keep("item-pick");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        // Two set menus of 1100, and the pair at the average of its halves: (550 + 690) / 2 = 620.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2200 + (550 + 690) / 2);
        till.Do([] { ProgramTakeAway({1003, 1101}, 500); });
        waiter.Post(Command::Modifier, TakeAwayModifier);
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        // Taken away, both halves cost 500, so their average is 500 too. The set menus keep their
        // price.
        books.ExpectTotals({2200 + 500});
        EXPECT_NE(books.Kitchen.at(0).find("2 x Glace"), std::string::npos) << books.Kitchen[0];
    });
}

TEST(Menus, OneWhosePriceIsTypedLaterIsNotPaidWithoutIt) {
    constexpr uint16_t platter = 852;
    TillFolder().Run([](Till& till) {
        till.Do([] { AskForPriceOf(platter); });
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.Post(Command::Item, platter);
        // Enter without a price puts the menu on the bill all the same. The receipt is refused
        // until the price is typed, instead of giving it away.
        till.Type("\r"); // nobody knows it yet
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_TRUE(till.Shows("Type a price for"));
        till.Answer(true);
        waiter.TouchLine(1);
        waiter.Type("1300");
        till.TouchKey(Command::Price);
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({210 + 1300});
    });
}

TEST(Menus, TheCookReadsTheNameOfOneThatWaitsWithItsFirstDish) {
    for (const bool isCalledByCourse : {true, false}) {
        TillFolder().Run([=](Till& till) {
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Menus", "Plateau");
            TouchRow(waiter, RowType::Menu, 852);
            waiter.Post(Command::HoldAndFire);
            till.TouchKey(Command::Done);
            EXPECT_TRUE(Books_Of(till).Kitchen.empty());
            waiter.OpenTable("5");
            // Two ways to call what is on hold: for the whole table with the course key, or by the
            // same key on the row itself, which then has to be sent with Done.
            if (isCalledByCourse) {
                waiter.Post(Command::CourseLevel, HoldAndFire);
            } else {
                TouchRow(waiter, RowType::Menu, 852);
                waiter.Post(Command::HoldAndFire);
                till.TouchKey(Command::Done);
            }
            const Books books = Books_Of(till);
            ASSERT_EQ(books.Kitchen.size(), 1u);
            // The name must stand above its first dish, also where the row was held back and
            // called later.
            EXPECT_LT(books.Kitchen[0].find("Plateau"), books.Kitchen[0].find("Confit")) << books.Kitchen[0];
        });
    }
}

TEST(Menus, WhatIsChosenForOneThatIsHeldBackWaitsWithIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        // The same keys hold the menu the first time and release it the second time.
        const auto holdOrOrder = [&] {
            TouchRow(waiter, RowType::ComboMenu, 851);
            waiter.Post(Command::HoldAndFire);
            till.TouchKey(Command::Done);
        };
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, RibSteak, Later});
        till.TouchKey(Command::Done);
        holdOrOrder();
        waiter.OpenTable("5");
        ChangeMainAndTakeTart(waiter, RibSteak, Duck);
        // The dish that was exchanged and the dessert chosen later must wait as their menu does.
        // The message behind the check is built only if it fails, so an empty list is not read.
        EXPECT_TRUE(Books_Of(till).Kitchen.empty()) << Books_Of(till).Kitchen[0];
        waiter.OpenTable("5");
        holdOrOrder();
        const auto orders = Books_Of(till).Kitchen;
        ASSERT_EQ(orders.size(), 1u);
        // Once the menu is released, the cook gets it in one order with the dishes as they are
        // now.
        for (const char* dish : {"1 x Oeuf", "1 x Confit", "1 x Tarte"})
            EXPECT_NE(orders[0].find(dish), std::string::npos) << orders[0];
    });
}

TEST(Menus, TheOnlyOneOfATableIsTakenBackForAReasonThoughItWaitsForItsCourse) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // With the main course alone, the menu on the bill has a head and one dish.
            LeaveOneLevel(851, 1);
            SetupEdit settings;
            settings->ReasonOnRefund = settings->AutoLevelCourse = 1;
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Duck});
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        TouchRow(waiter, RowType::ComboMenu, 851);
        till.TouchKey(Command::Clear);
        till.TouchText("Client parti");
        till.TouchButton(ListSelectionZones::Ok);
        Books_Of(till);
        constexpr uint16_t left = 2;
        // Two pieces, the head and its dish, but the price is counted once, as the dish has none
        // of its own.
        till.Do([] { EXPECT_EQ(Counted(StatOfReason(StatKind::WaiterVoids, 1, left)), "2 x 2700"); }); // with its dish
    });
}

TEST(Menus, TheOnlyOneOfATableIsTakenBackForGood) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "Plateau");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        TouchRow(waiter, RowType::Menu, 852);
        till.TouchKey(Command::Clear);
        // Going to another table and back reads table 5 from what is stored, so a menu that had
        // vanished from the screen alone would come back here.
        waiter.OpenTable("6");
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        EXPECT_NE(Books_Of(till).Kitchen.back().find("Canceled"), std::string::npos);
        waiter.Post(Command::DayMenu);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        waiter.OpenTable("6");
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().RowCount, 0);
    });
}

TEST(Menus, AChildPaysLessForAMenuOrAPair) {
    constexpr uint16_t large = 7, child = 8; // 3,00 more, 30 % less
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        const auto forChild = [&](int32_t total) {
            waiter.Function(Command::Modifier);
            till.TouchKey(Command::Modifier, child);
            // Closes the page of modifiers that was opened for the last sale.
            till.TouchKey(Command::LinkPage);
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
        };
        waiter.OpenTable("5");
        waiter.Sell("Menus", "Plateau", "2");
        waiter.Sell("Menus", "Plateau");
        // Two at 1100, and the third, a line of its own, at 70 percent: 770.
        forChild(2200 + 770);
        waiter.Sell("Menus", "Duo");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        // 70 percent of the pair's 620 is 434, added to 2970.
        forChild(2970 + 434);
        waiter.Sell("Coffee", "Noisette");
        TouchRow(waiter, RowType::PairItem, 853);
        waiter.Post(Command::Modifier, large);
        // The pair that was touched gets the 300, not the coffee sold after it.
        EXPECT_EQ(waiter.Bill().RunningTotal, 3404 + 300 + 210);
        // The surcharge belongs with its pair, so the last row must still be the coffee.
        EXPECT_TRUE(Is(waiter.Bill().Row[waiter.Bill().RowCount - 1], RowType::Item)) << "not for the coffee behind it";
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "Plateau");
        till.TouchKey(Command::Document, Serving::Receipt);
        // The set menu sold after the table was opened again costs its full 1100, as the child's
        // portion was for others: 3704 + 210 + 1100 = 5014.
        Books_Of(till).ExpectTotals({3704 + 210 + 1100});
    });
}

TEST(Menus, WhatIsTakenOffASetMenuOrAPairLowersItsPriceAndGoesWithIt) {
    constexpr uint16_t happyHour = 11; // 20 %
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        for (const auto& [type, menu, price] : {std::tuple(RowType::Menu, 852, 1100), {RowType::PairItem, 853, 620}}) {
            const auto number = static_cast<uint16_t>(menu);
            // 0 stands for the 20 percent that the discount itself has, 150 for a fixed amount
            // that is typed.
            for (const int32_t amount : {0, 150}) {
                waiter.Post(Command::Item, number);
                if (type == RowType::PairItem) till.TouchText("Faisselle"), till.TouchText("Tarte citron");
                // The discount is given twice, once to the row touched and once to the last sale.
                // The second must replace the first: 1100 becomes 880 or 950 and the pair's 620
                // becomes 496 or 470, not less.
                for (const bool isTouched : {true, false}) {
                    if (isTouched) TouchRow(waiter, type, number);
                    if (amount) waiter.Type(std::to_string(amount));
                    waiter.Post(amount ? Command::FixedDiscount : Command::PercentDiscount, happyHour);
                    EXPECT_EQ(waiter.Bill().RunningTotal, 210 + (amount ? price - amount : price * 4 / 5)) << "once";
                }
                till.TouchKey(Command::Clear); // it says so
                const RowType discount = amount ? RowType::FixedDiscount : RowType::PercentDiscount;
                const int rows = waiter.Bill().RowCount;
                TouchRow(waiter, discount, happyHour);
                till.TouchKey(Command::Clear);
                EXPECT_EQ(waiter.Bill().RunningTotal, 210 + price);
                // Only the row of the discount goes, and the price is whole again.
                EXPECT_EQ(waiter.Bill().RowCount, rows - 1) << "the dishes stay";
                if (amount) waiter.Type(std::to_string(amount));
                waiter.Post(amount ? Command::FixedDiscount : Command::PercentDiscount, happyHour);

                TouchRow(waiter, type, number);
                waiter.Type("1000");
                waiter.Post(Command::Price);
                waiter.Post(Command::Done);
                // A new price of 1000 has the discount taken off anew: 800 with the 20 percent,
                // 850 with the fixed amount.
                EXPECT_EQ(waiter.Bill().RunningTotal, 210 + (amount ? 1000 - amount : 800)) << "not for each dish";
                TouchRow(waiter, type, number);
                till.TouchKey(Command::Clear);
                // Taking the menu or the pair back must take its discount along, so that just the
                // coffee is left.
                EXPECT_EQ(waiter.Bill().RunningTotal, 210);
            }
        }
        EXPECT_EQ(waiter.Bill().RowCount, 1);
    });
}

class MenusInCourses : public testing::TestWithParam<bool> {};

INSTANTIATE_TEST_SUITE_P(OfTheirOwn, MenusInCourses, testing::Bool());

TEST_P(MenusInCourses, TheLastOneGetsTheDiscountThoughAnotherIsServedLater) {
    constexpr uint16_t iceCream = 1107, happyHour = 11; // which takes 20 % off
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->PresetLevelCourse = GetParam(); });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "Plateau");
        TouchRow(waiter, RowType::Item, iceCream);
        // The ice cream of the first menu is moved to a late course, so its row may come behind
        // the dishes of the next menu.
        waiter.Post(Command::CourseLevel, 7);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck, Tart});
        till.TouchKey(Command::Done);
        waiter.Post(Command::PercentDiscount, happyHour);
        // 20 percent off 2700 is 2160. The discount has to find the last menu sold, not the one
        // whose ice cream stands last.
        EXPECT_EQ(waiter.Bill().RunningTotal, 1100 + 2160);
        waiter.Sell("Menus", "Plateau");
        waiter.Post(Command::PercentDiscount, happyHour);
        // The third menu gets its own discount, 1100 becomes 880, and the two before it stay as
        // they were.
        EXPECT_EQ(waiter.Bill().RunningTotal, 1100 + 2160 + 880);
    });
}

TEST(Menus, OrderedWithinACourseLeaveNothingForTheKitchenToMakeOncePaid) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoLevelCourse = 1; });
        Serving waiter(till);
        // The typed 1 names the course, so what follows belongs to the first one, whatever the
        // table had before.
        const auto order = [&](uint16_t item) {
            waiter.OpenTable("5");
            waiter.Type("1");
            waiter.Post(Command::CourseLevel);
            waiter.Post(Command::Item, item);
        };
        constexpr uint16_t platter = 852, tart = 1101, cheese = 1004;
        order(platter);
        waiter.Post(Command::Item, tart);
        till.TouchKey(Command::Done);
        EXPECT_NE(Books_Of(till).Kitchen.at(0).find("1 x Plateau junior"), std::string::npos);
        order(cheese);
        // The cheese comes into the same course after the menu was sent, and it has to wait with
        // the tart instead of going out at once.
        EXPECT_TRUE(waiter.Bill().Row[FindRow(waiter.Bill(), [](auto& row) { return row.Item == cheese; })].OnHold)
            << "as the tart does";
    });
}

TEST(Menus, OneWaitsWithItsCourseThoughALaterOneWasCalledFirst) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoLevelCourse = 1; });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Starters", "Terrine");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Mains", "Poulet");
        waiter.TouchLine(2);
        // Calls the course of the chicken before that of the terrine, so the first course is still
        // waiting when the menu joins it.
        waiter.Post(Command::CourseLevel);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("1");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck, Tart});
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        // The chicken's order is the only one. If the menu were sent because a later course is
        // already out, there would be a second.
        ASSERT_EQ(books.Kitchen.size(), 1u);
        EXPECT_NE(books.Kitchen[0].find("1 x Poulet"), std::string::npos);
    });
}

// The head of the menu alone would be one more to the cook.
TEST(Menus, WhatIsChosenForACourseThatWaitsIsNoNewsForTheKitchen) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit settings;
            settings->PresetLevelCourse = settings->AutoLevelCourse = 1;
        });
        Serving waiter(till);
        LeaveDessertForLater(waiter, Duck);
        ChangeMainAndTakeTart(waiter, Duck, RibSteak);
        const auto orders = Books_Of(till).Kitchen;
        // The main course was exchanged and the dessert chosen while both were waiting, so nothing
        // new may have been printed.
        ASSERT_EQ(orders.size(), 1u) << orders.back();
        EXPECT_NE(orders[0].find("1 x Formule du chef"), std::string::npos);
        for (int course = 0; course < 3; course++) {
            waiter.OpenTable("5");
            waiter.Post(Command::CourseLevel, 0xFFFE);
        }
        const auto called = Books_Of(till).Kitchen;
        // One order was there, and each of the three calls adds one. The second call brings the
        // main course that was exchanged, the third the dessert.
        ASSERT_EQ(called.size(), 4u);
        EXPECT_NE(called[2].find("1 x Entrec"), std::string::npos) << called[2];
        EXPECT_NE(called[3].find("1 x Tarte"), std::string::npos) << called[3];
    });
}

TEST(Menus, WhoHasAMessageForAWholeOneIsAskedForWhichDish) { // it went to the dessert once its dish was touched
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck, Tart});
        till.TouchKey(Command::Done);
        TouchRow(waiter, RowType::ComboMenu, 851);
        till.TouchKey(Command::InfoLine);
        // The head of a menu cannot take a message. The waiter is told to touch a dish, so the
        // words do not end up with the last one.
        EXPECT_TRUE(till.Shows("touch one of its dishes"));
        till.Answer(true);
        TouchRow(waiter, RowType::Item, Duck);
        till.TouchKey(Command::InfoLine);
        till.Type("sans sel\r");
        till.TouchKey(Command::Done);
        const std::string order = Books_Of(till).Kitchen.at(0);
        // The words must be printed right below the duck.
        EXPECT_NE(order.find("Confit de canard\n   sans sel"), order.npos) << order;
    });
}

TEST(Menus, ADessertThatAnotherPrinterMakesIsNoNewMenuForTheKitchen) {
    for (const bool formsByItself : {false, true}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                constexpr uint32_t bar = 2;
                // The dessert goes to the bar, the other dishes to the kitchen.
                ChangeRecord<CPluCursor>(Tart, [&](auto& tart) { tart.PrinterMask = bar; });
                SetupEdit()->AutoFrenchMenu = formsByItself;
            });
            Serving waiter(till);
            // Two ways to the same bill: the tart completes the menu of single dishes, or it is
            // chosen later for one that was composed.
            if (formsByItself) {
                waiter.OpenTable("5");
                for (const uint16_t dish : {Egg, Duck}) waiter.Post(Command::Item, dish);
                till.TouchKey(Command::Done);
                waiter.OpenTable("5");
                waiter.Post(Command::Item, Tart);
            } else {
                LeaveDessertForLater(waiter, Duck);
                waiter.TouchLine(FindRow(waiter.Bill(), RowTypes{RowType::OpenCombo}));
                till.TouchKey(Command::Done);
                Choose(till, {Tart});
                till.TouchKey(Command::Done);
            }
            EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
            till.TouchKey(Command::Done);
            const Books books = Books_Of(till);
            // The kitchen has had its dishes already, so the tart brings an order to the bar and
            // none to the kitchen, not even the head of the menu.
            EXPECT_EQ(books.Kitchen.size(), 1u) << books.Kitchen.back();
            EXPECT_EQ(books.Bar.size(), 1u);
        });
    }
}

TEST(Menus, OneOfWhichTheCookReadsTheDishesOnlyIsTakenBackAsItWasOrdered) {
    TillFolder().Run([](Till& till) {
        // The kitchen's orders leave out the head of a menu and print the dishes alone.
        till.Do([] { ChangeRecord<CTrackSetupCursor>(1, [](auto& tables) { tables.KpNoMenuRow = 1; }); });
        Serving waiter(till);
        for (const bool isWholeTable : {false, true}) {
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Noisette");
            waiter.Sell("Menus", "du chef");
            Choose(till, {Egg, Duck, Tart});
            till.TouchKey(Command::Done);
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            if (!isWholeTable) TouchRow(waiter, RowType::ComboMenu, 851);
            // One Clear takes back the row that was touched, two clear the whole table after a
            // question.
            isWholeTable ? waiter.PressTwice(Command::Clear) : till.TouchKey(Command::Clear);
            if (isWholeTable) till.Answer(true);
            // Pays the coffee that is left, so the second pass starts with an empty table.
            if (!isWholeTable) till.TouchKey(Command::Document, Serving::Receipt);
        }
        const Books books = Books_Of(till);
        // An order and its cancellation in each of the two passes. None of the four may name the
        // menu, which the cook never read.
        EXPECT_EQ(books.Kitchen.size(), 4u);
        for (const std::string& order : books.Kitchen) EXPECT_EQ(order.find("Formule"), order.npos) << order;
        till.Do([] {
            const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
            // The menu of the first pass, and the menu with the coffee of the second: 2700 + 2910
            // = 5610, with the dishes not counted on top.
            EXPECT_EQ(waiters.Row(1, 0).Sum(WaiterItem::Voided).Amount, 2 * 2700 + 210);
        });
    });
}

TEST(Menus, WhatBelongsToAMenuOrAPairStaysWithItThoughTheTableHasCourses) {
    constexpr uint16_t happyHour = 11; // 20 %
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Menus", "Plateau");
        waiter.Post(Command::PercentDiscount, happyHour);
        waiter.Sell("Menus", "Plateau", "2");
        // The first menu keeps its 20 percent, 880, and the two sold after it are not joined with
        // it nor reduced.
        EXPECT_EQ(waiter.Bill().RunningTotal, 880 + 2200);
        till.TouchKey(Command::Document, Serving::Receipt);

        till.Do([] { SetupEdit()->PresetLevelCourse = 1; });
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        waiter.Sell("Menus", "Duo");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        TouchRow(waiter, RowType::PairItem, 853);
        till.TouchKey(Command::Clear);
        // The pair is taken back with both halves, although the settings put dishes into courses
        // of their own.
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Tart), 0);
        till.TouchKey(Command::Document, Serving::Receipt);
        // The second bill has just the duck of 1950, which was sold alone.
        Books_Of(till).ExpectTotals({880 + 2200, 1950});

        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck, Tart});
        till.TouchKey(Command::Done);
        waiter.Type("2");
        waiter.Post(Command::CourseLevel);
        EXPECT_EQ(waiter.Bill().CurrentCourse, 2) << "one that the menu has";
    });
}

// A condiment or a note is for one half of a pair, so the whole pair is refused until a half is
// touched.
TEST(Menus, AnExtraIsForTheHalfThatWasTouched) {
    constexpr uint16_t honey = 1003, sauce = 2;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "Duo");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        TouchRow(waiter, RowType::PairItem, 853);
        waiter.Post(Command::Condiment, sauce);
        Expect(till, "touch the item first");
        TouchRow(waiter, RowType::Item, honey);
        waiter.Post(Command::InfoLine);
        till.Type("\x1b"); // nothing after all
        // Escape gives the note up and must also release the touched row, or the next key would
        // still work on it.
        EXPECT_EQ(waiter.Bill().MarkedCount, 0);
        TouchRow(waiter, RowType::Item, honey);
        waiter.Post(Command::Condiment, sauce);
        TouchRow(waiter, RowType::Item, honey);
        waiter.Post(Command::Modifier, 1);
        // The page has to show the half that was touched with its own quantity, not the pair.
        EXPECT_TRUE(till.Shows("1 x Faisselle au miel"));
        till.TouchButton(MenuSelectionZones::Cancel);
        till.TouchKey(Command::Done);
        const std::string order = Books_Of(till).Kitchen.at(0);
        const size_t pair = order.find("\n 1 x Duo gourmand"), first = order.find("\n    1 x Faisselle"),
                     extra = order.find("Sauce"), second = order.find("\n    1 x Tarte");
        // On paper the sauce stands below the first half and before the second, so the cook cannot
        // take it for the tart.
        EXPECT_TRUE(pair < first && first < extra && extra < second && second != order.npos) << order;

        waiter.OpenTable("5");
        TouchRow(waiter, RowType::Item, honey);
        waiter.Post(Command::Condiment, sauce);
        till.TouchKey(Command::Done);
        const std::string again = Books_Of(till).Kitchen.back();
        // The pair is named without a quantity and the half with one: the cook reads what the
        // sauce is for and does not make a second pair.
        EXPECT_NE(again.find("     Duo gourmand\n    1 x Faisselle"), again.npos) << again;
    });
}

// A modifier that changes how a thing is sold holds for the pair as a whole, even if one half was
// touched; the sauce stays with its half.
TEST(Menus, WhatIsSoldOtherwiseIsTheWholePair) {
    constexpr uint16_t honey = 1003, sauce = 2, large = 7, child = 8;
    TillFolder().Run([](Till& till) {
        till.Do([] { ProgramTakeAway({honey, Tart, 853}, 500); });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "Duo");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        waiter.Post(Command::Modifier, TakeAwayModifier);
        TouchRow(waiter, RowType::Item, honey);
        till.Do([&] { till.Records().Entry.Modifier = 1; }); // the "+"
        waiter.Post(Command::Condiment, sauce);
        TouchRow(waiter, RowType::Item, honey);
        waiter.Post(Command::Modifier, child);
        // Taken away, the pair costs 500, and 30 percent off for the child leaves 350. The sauce
        // adds 150 and is not reduced.
        EXPECT_EQ(waiter.Bill().RunningTotal, 350 + 150);
        till.TouchKey(Command::Done);
        EXPECT_EQ(waiter.Bill().RowCount, 0) << "it is sent at once";
        waiter.OpenTable("5");
        TouchRow(waiter, RowType::PairItem, 853);
        waiter.Post(Command::Modifier, large);
        // The larger portion adds 300 to the whole pair.
        EXPECT_EQ(waiter.Bill().RunningTotal, 350 + 150 + 300);
        till.TouchKey(Command::Done);
        const std::string again = Books_Of(till).Kitchen.back();
        // The larger portion concerns both halves, so the second order lists the whole pair with
        // its sauce again.
        for (const char* text : {"1 x Duo", "Grande faim", "1 x Faisselle", "Sauce", "1 x Tarte"})
            EXPECT_NE(again.find(text), again.npos) << "all of it is made again: " << again;
        waiter.OpenTable("5");
        till.TouchKey(Command::Document, Serving::Receipt);
        const std::string receipt = Books_Of(till).Receipts.at(0);
        // The sauce belongs to a pair that is taken away, so the receipt must not show the other
        // rate for it.
        EXPECT_EQ(receipt.find("10,00%"), receipt.npos) << "with the sauce: " << receipt;

        // The tart alone gets a new take-away price, so the halves now cost 500 and 800 and the
        // average is 650.
        till.Do([] { ProgramTakeAway({Tart}, 800); });
        waiter.Sell("Menus", "Duo", "2");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        TouchRow(waiter, RowType::Item, honey);
        waiter.Post(Command::Condiment, sauce);
        TouchRow(waiter, RowType::Item, honey);
        waiter.Post(Command::Modifier);
        till.TouchButton(MenuSelectionZones::Delete); // the sauce is for one of them
        till.TouchButton(MenuSelectionZones::Ok);
        waiter.Post(Command::Modifier, TakeAwayModifier);
        // One of the two pairs became a line of its own through its sauce. It alone is taken away
        // for 650, and the other stays at 620.
        EXPECT_EQ(waiter.Bill().RunningTotal, 620 + (500 + 800) / 2) << "it is a line of its own";
        TouchRow(waiter, RowType::PairItem, 853);
        till.TouchKey(Command::Clear);
        // Taking back one pair leaves one of each half, so the rows of the two pairs must not be
        // mixed up.
        for (const uint16_t dish : {honey, Tart}) EXPECT_EQ(Count(waiter.Bill(), RowType::Item, dish), 1);
    });
}

TEST(Menus, APairIsStillOneWhenItsBillIsOpenedAgain) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Menus", "Duo");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        waiter.Reopen("Duo", "7");
        TouchRow(waiter, RowType::PairItem, 853);
        till.TouchKey(Command::Clear);
        // Opened again, the halves must still be tied to their pair, or Clear would leave the tart
        // behind.
        EXPECT_EQ(Count(waiter.Bill(), RowType::Item, Tart), 0);
    });
}

TEST(Menus, NobodyPaysForALostDishWhenItsMenuIsTakenApart) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, RibSteak, Mousse});
        till.TouchKey(Command::Done);
        TouchRow(waiter, RowType::Item, RibSteak);
        // Opens the reasons for which a row is not charged and takes one for the rib steak.
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        TouchRow(waiter, RowType::Item, Egg);
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Document, Serving::Receipt);
        // The egg and the mousse get their own prices back, 590 + 650 = 1240. The rib steak must
        // stay free, though its menu no longer covers it.
        Books_Of(till).ExpectTotals({590 + 650});
    });
}

TEST(Menus, APartThatIsTakenBackLeavesWhatTheTableHolds) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            for (const uint16_t item : {Egg, Terrine}) {
                CPluCursor counted;
                EXPECT_TRUE(counted.Read(item));
                counted.Record.Stock = counted.Record.StockLock = 1;
                counted.Write();
                // One piece of each is left, so a single sale empties the stock.
                Stock().PutEntry({item, 1, 0});
            }
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        // This takes the only egg and keeps it on the bill while the menu is being composed.
        waiter.Sell("Starters", "mayonnaise");
        waiter.Sell("Menus", "du chef");
        Choose(till, {Terrine});
        waiter.TouchLine(0);
        till.TouchButton(Delete);
        till.Do([] {
            // Deleting the terrine gives its piece back. The egg stays at 0, since the table still
            // has it.
            EXPECT_EQ(Stock().GetLevel(Egg).Available, 0);
            EXPECT_EQ(Stock().GetLevel(Terrine).Available, 1);
        });
    });
}

// Makes the till count the item and refuse to sell more than are left, and then sets that number.
void CountMenus(uint16_t menu, int16_t left) {
    ChangeRecord<CPluCursor>(menu, [](auto& counted) { counted.Stock = counted.StockLock = 1; });
    Stock().SetEntry({menu, left, 0});
}

TEST(Menus, EachOfALineKeepsItsPriceAndComesBackAlone) {
    TillFolder().Run([](Till& till) {
        constexpr auto up = static_cast<Command>(EventCode::Button);
        till.Do([] { CountMenus(851, 3); });
        Serving waiter(till);
        waiter.OpenTable("5");
        for (int i = 0; i < 3; ++i) {
            waiter.Sell("Menus", "du chef");
            Choose(till, {Egg, Duck, Tart});
            till.TouchKey(Command::Done);
        }
        // Brings the first menus back into view, as a row can be touched only where it is on the
        // screen.
        waiter.Post(up, 221);
        TouchRow(waiter, RowType::ComboMenu, 851);
        waiter.Type("1500");
        waiter.Post(Command::Price);
        waiter.Post(Command::Done);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        // The menu for 1500 must not be joined with the two for 2700, or its price would be lost.
        till.Do([&] { Track_FoldEqualLines(till.Records().Bill); });
        waiter.Post(up, 221);
        TouchRow(waiter, RowType::ComboMenu, 851);
        till.TouchKey(Command::Clear);
        // The first row is the one with the changed price. Taking it back takes off 1500 and not a
        // share of the whole.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 2700) << "the cheap one";
        TouchRow(waiter, RowType::ComboMenu, 851);
        till.TouchKey(Command::Clear);
        // Two equal menus share the line now, so the list asks which one goes.
        till.TouchButton(0);
        till.TouchButton(Confirm);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        // Three were sold and two came back, so the stock is at 2.
        till.Do([] { EXPECT_EQ(Stock().GetLevel(851).Available, 2); });
    });
}

// One menu must take one piece off the stock, whether it is composed, formed from single dishes, a
// set menu or a pair.
TEST(Menus, HoweverOneIsSoldItLeavesTheStockAndComesBackWhenItIsCancelled) {
    constexpr uint16_t left = 2;
    const struct {
        uint16_t Menu;
        void (*Sell)(Serving&);
        const char* Shown;
    } cases[] = {{851,
                  [](Serving& waiter) {
                      waiter.Sell("Menus", "du chef");
                      Choose(waiter.At, {Egg, Duck, Tart});
                      waiter.At.TouchKey(Command::Done);
                  },
                  "27,00"},
                 {851,
                  [](Serving& waiter) {
                      waiter.Sell("Starters", "Oeuf");
                      waiter.Sell("Mains", "Confit");
                      waiter.Sell("Desserts", "Tarte citron");
                      waiter.At.TouchKey(Command::Quantity); // makes them a menu
                  },
                  "27,00"},
                 {852, [](Serving& waiter) { waiter.Sell("Menus", "Plateau"); }, "11,00"},
                 {853,
                  [](Serving& waiter) {
                      waiter.Sell("Menus", "Duo");
                      waiter.At.TouchText("Faisselle");
                      waiter.At.TouchText("Tarte citron");
                  },
                  "6,20"}};
    for (const auto& c : cases)
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.Menu);
            const auto expectLeft = [&](int pieces) {
                till.Do([&] { EXPECT_EQ(Stock().GetLevel(c.Menu).Available, pieces); });
            };
            till.Do([&] {
                CountMenus(c.Menu, 5);
                TableCursor<RefundReasonRecord> reason;
                EXPECT_TRUE(reason.Read(left));
                // The reason decides whether canceled items go back into the stock, so it is set
                // before the sale.
                reason.Record.UpdateStock = 1;
                EXPECT_TRUE(reason.Write());
            });
            Serving waiter(till);
            c.Sell(waiter);
            // 5 - 1. The receipt must not take off a second piece, and the cancellation brings the
            // number back to 5.
            expectLeft(4);
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till);
            expectLeft(4);
            waiter.Cancel(c.Shown);
            expectLeft(5);
        });
}

TEST(Menus, NoMoreAreSoldThanThereAre) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            CountMenus(851, 1);
            CountMenus(852, 2);
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        for (int i = 0; i < 2; ++i) {
            waiter.Sell("Starters", "Oeuf");
            waiter.Sell("Mains", "Confit");
            waiter.Sell("Desserts", "Tarte citron");
        }
        // The dishes would make two menus, but one is in stock, so the second set stays as single
        // dishes.
        EXPECT_EQ(Count(waiter.Bill(), RowType::ComboMenu, 851), 1);
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        waiter.Sell("Menus", "Plateau");
        waiter.ChangeLine(0, "3");
        // Three are asked for and two are there: the line keeps its one piece instead of taking
        // what is left.
        EXPECT_EQ(Count(waiter.Bill(), RowType::Menu, 852), 1);
        if (till.HasBox()) till.Answer(true);
        till.Do([] { // two glasses each
            constexpr uint16_t glass = 509;
            CountMenus(852, 9);
            CountMenus(glass, 3);
            CPluCursor menu;
            ASSERT_TRUE(menu.Read(852));
            // Each menu now holds two glasses. Two menus would need 4 of the 3 in stock, so the
            // line is refused although there are enough menus.
            EXPECT_TRUE(Composition_Save(menu, {{{.Parts = {{glass}, {glass}}}}}));
        });
        till.TouchKey(Command::Done);
        waiter.OpenTable("7");
        waiter.Sell("Menus", "Plateau");
        waiter.ChangeLine(0, "2");
        EXPECT_EQ(Count(waiter.Bill(), RowType::Menu, 852), 1);
    });
}

TEST(Menus, OneWhoseDishesHaveNoRoomOnTheBillIsNotSold) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        till.Do([&] {
            TrackRecord& bill = till.Records().Bill;
            // A copy, because the bill's rows change with each insertion while this one is the
            // pattern.
            const TrackRow line = bill.Row[0];
            while (bill.RowCount < JoinedRows - 2) InsertRows(bill, bill.RowCount, {&line, 1});
        });
        waiter.Sell("Menus", "Plateau");
        // Two rows are free, too few for the menu with its dishes. It must be refused whole,
        // without a head left on the bill.
        EXPECT_TRUE(till.Shows("The list is full"));
        EXPECT_EQ(Count(waiter.Bill(), RowType::Menu, 852), 0);
    });
}

TEST(Menus, AnExtraIsForTheLastDishThoughTheTillLooksForMenus) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable("2");
        waiter.Post(Command::Item, 851);
        for (const uint32_t part : {701, 805, 1102}) till.TouchKey(Command::Item, part);
        till.TouchKey(Command::Done);
        // The last thing sold is a menu of three dishes, so a key that concerns one dish has to
        // ask which.
        for (const Command key : {Command::Modifier, Command::CookingInstruction}) { // for which of its dishes?
            waiter.Post(key, 1);
            EXPECT_TRUE(till.Shows("touch the item first"));
            till.Answer(true);
        }
        waiter.Type("3");
        waiter.Post(Command::Item, 852);
        waiter.Post(Command::Item, 1101);
        waiter.Post(Command::Modifier, 7); // 3,00 more
        // The tart stands alone behind the menus, so it is the one that gets the 300: 2700 + 3300
        // + 990 = 6990.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 3 * 1100 + 690 + 300);
    });
}

TEST(Menus, OneMoreAndAnExtraAreForTheLastDishThatStandsBehindAMenu) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("2");
        waiter.Type("2");
        waiter.Post(Command::Item, 852);
        waiter.Post(Command::Item, 1101);
        // Each double press adds a piece to the tart, from 1 to 3, and not to the menus above it.
        for (int piece = 2; piece <= 3; piece++) waiter.PressTwice(Command::Quantity);
        waiter.Post(Command::Modifier, 7); // 3,00 more
        // The modifier reaches the three tarts, 3 x 990 = 2970, and the two menus stay at 2200.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 1100 + 3 * (690 + 300));
    });
}

TEST(Menus, ItsGuestTakesItAwayWhicheverDishHeSaysItOf) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ProgramTakeAway({Egg, Duck, Tart}, 1000);
            // Taken away, the menu costs 2000, which is less than its three dishes at 1000.
            ProgramTakeAway({851}, 2000);
            SetupEdit()->AutoFrenchMenu = 1;
        });
        Serving waiter(till);
        for (const uint16_t dish : {Tart, Duck, Egg}) {
            if (dish == Egg) waiter.Type("2"); // one of them is no part of it
            waiter.Post(Command::Item, dish);
            waiter.Post(Command::Modifier, TakeAwayModifier);
        }
        // The menu forms from dishes that are taken away and costs 2000; the second egg is left
        // over for 1000.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000 + 1000);
        till.TouchKey(Command::Document, Serving::Receipt);

        for (const uint16_t dish : {Egg, Duck, Tart}) waiter.Post(Command::Item, dish);
        for (const uint16_t dish : {Egg, Duck, Tart}) {
            TouchRow(waiter, RowType::Item, dish);
            waiter.Post(Command::Modifier, TakeAwayModifier);
            // The price changes with the last of the three dishes. As long as one is eaten here,
            // the menu keeps its 2700.
            EXPECT_EQ(waiter.Bill().RunningTotal, dish == Tart ? 2000 : 2700);
        }
        // On the head of the menu the key is a switch for the whole of it: back to 2700 and then
        // to 2000 again.
        for (const int32_t price : {2700, 2000}) { // he eats it here after all
            TouchRow(waiter, RowType::ComboMenu, 851);
            waiter.Post(Command::Modifier, TakeAwayModifier);
            EXPECT_EQ(waiter.Bill().RunningTotal, price);
        }
        till.TouchKey(Command::Document, Serving::Receipt);

        waiter.Sell("Menus", "du chef");
        for (const uint16_t dish : {Egg, Duck, Tart}) {
            Choose(till, {dish});
            till.TouchKey(Command::Modifier);
            till.TouchKey(Command::Modifier, TakeAwayModifier);
        }
        till.TouchKey(Command::Done);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000);
        till.TouchKey(Command::Document, Serving::Receipt);
        // None of the three receipts may show the other rate, as everything on them is taken away.
        for (const std::string& receipt : Books_Of(till).Receipts)
            EXPECT_EQ(receipt.find("10,00%"), receipt.npos) << receipt;

        // A price of 0 in that list means that there is none, so the menu keeps the 2700 instead
        // of costing nothing.
        till.Do([] { ChangeRecord<CPluCursor>(851, [](auto& menu) { menu.Prices[1] = 0; }); });
        for (const uint16_t dish : {Egg, Duck, Tart}) waiter.Post(Command::Item, dish);
        TouchRow(waiter, RowType::ComboMenu, 851);
        waiter.Post(Command::Modifier, TakeAwayModifier);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700) << "without a price there it is no gift";
    });
}

TEST(Menus, OneThatIsTakenAwayStaysSoWhileItsDishesChange) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // The dishes are far dearer than the menu when taken away, so a menu that falls apart
            // by mistake shows in the sum at once.
            ProgramTakeAway({Egg, Terrine, RibSteak, Duck, Tart, Mousse}, 2400);
            ProgramTakeAway({851}, 2000);
            SetupEdit()->AutoFrenchMenu = 1;
        });
        Serving waiter(till);
        // Clears a dish and chooses others in its place. An empty list chooses none and leaves the
        // gap to what the bill has.
        const auto exchange = [&](uint16_t dish, std::initializer_list<uint16_t> others) {
            TouchRow(waiter, RowType::Item, dish);
            till.TouchKey(Command::Clear);
            Choose(till, others);
            till.TouchKey(Command::Done);
        };
        waiter.Post(Command::Item, Egg);
        waiter.Sell("Menus", "du chef");
        Choose(till, {Terrine, Duck, Tart});
        till.TouchKey(Command::Done);
        // The menu is left without a starter, and the egg ordered before it fills the place from
        // above the head.
        exchange(Terrine, {}); // the egg takes its place, and stands above the menu
        TouchRow(waiter, RowType::ComboMenu, 851);
        waiter.Post(Command::Modifier, TakeAwayModifier);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000);
        exchange(Tart, {Mousse});
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000);
        // One mark for each of the three dishes, including the mousse that came in afterwards.
        EXPECT_EQ(Count(waiter.Bill(), RowType::ItemSurcharge, TakeAwayModifier), 3) << "the kitchen packs it, too";
        const auto expectVat = [&](int code) {
            // Checks just the rows that LineRows matches; others, such as texts, need no code.
            for (const TrackRow& row : Rows(waiter.Bill())) EXPECT_TRUE(!LineRows(row) || row.VatCode == code);
        };
        exchange(Duck, {RibSteak});
        // The supplement is charged on top of the take-away price, and its row must have the same
        // code as the menu.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000 + 600);
        expectVat(2);
        exchange(RibSteak, {Duck});
        TouchRow(waiter, RowType::Item, Mousse); // he eats it here after all
        waiter.Post(Command::CookingInstruction);
        // Removes the mark from one dish, and the whole menu counts as eaten here again, for 2700.
        till.TouchButton(MenuSelectionZones::Delete);
        till.TouchButton(MenuSelectionZones::Ok);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        till.TouchKey(Command::Document, Serving::Receipt);

        waiter.Post(Command::Item, RibSteak);
        waiter.Post(Command::Modifier, TakeAwayModifier);
        for (const uint16_t dish : {Egg, Tart}) waiter.Post(Command::Item, dish);
        // Only the rib steak was to be taken away. A menu with two dishes that are eaten here is
        // not, so it costs 2700 + 600 with code 0.
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 600);
        expectVat(0);
        till.TouchKey(Command::Document, Serving::Receipt);

        waiter.Sell("Menus", "du chef");
        Choose(till, {Egg, Duck, Later});
        till.TouchKey(Command::Done);
        TouchRow(waiter, RowType::ComboMenu, 851);
        // Marked while the dessert is still on hold, so the tart chosen below has to take the mark
        // over from its menu.
        waiter.Post(Command::Modifier, TakeAwayModifier);
        waiter.TouchLine(FindRow(waiter.Bill(), RowTypes{RowType::OpenCombo}));
        till.TouchKey(Command::Done);
        Choose(till, {Tart});
        till.TouchKey(Command::Done);
        EXPECT_EQ(Count(waiter.Bill(), RowType::ItemSurcharge, TakeAwayModifier), 3) << "also what is chosen later";
        expectVat(2);
    });
}

} // namespace
