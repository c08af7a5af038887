/*
 * Checks how choices made for a sold item (degrees of cooking, condiments, modifiers and texts)
 * end up as rows of the bill. A test sells an item into the shared bill, opens a selection on it,
 * chooses, and commits; nothing is compared until the rows and amounts are back in the bill. Which
 * item a selection works on depends on the bill: the marked row if there is one, otherwise the
 * item sold last. Later tests reopen items that already have choices, or that were sent to the
 * kitchen, and look at how pieces split and which rows are replaced.
 */
#include "sale/selection/MenuSelection.h"

#include "bill/Chronology.h"
#include "data/bill/Rows.h"
#include "data/records/Cooks.h"
#include "data/records/TrackSetups.h"
#include "sale/bill/RowSelection.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/SaleDesk.h"

namespace {

// Numbers count per kind of record, so Rare and Butter can both be 1: one is a cook record, the
// other a condiment.
enum : uint16_t { Rare = 1, Done = 2, Hot = 3, Butter = 1, Pepper = 2, With = 10, Grill = 30 };

// The shop that these tests share. Grill asks two questions for each piece, first the degree and
// then the sauce, while the group Food offers its condiments as a chain from Butter to Pepper.
// Expected amounts follow from the prices set here: Pepper costs 150, and 160 when chosen with
// With.
class Selecting : public SaleDesk {
protected:
    Selecting() {
        Shop.Put<TrackSetupRecord>(1, "Table", [](auto& kind) { kind.DangerTime = 1; }); // keeps a history
        Shop.Put<CookRecord>(Rare, "Rare");
        Shop.Put<CookRecord>(Done, "Well done");
        Shop.Put<CookRecord>(Hot, "Hot plate"); // of no list
        Shop.Put<CondimentRecord>(Butter, "Butter", [](auto& c) { c.Price = 100, c.Next = Pepper; });
        Shop.Put<CondimentRecord>(Pepper, "Pepper", [](auto& c) { c.Price = 150; });
        Shop.Put<GroupRecord>(Food, "Food", [](auto& group) { group.FirstCondiment = Butter; });
        Shop.Put<ModifierRecord>(1, "+", [](auto& modifier) { modifier.IsAmount = 1; });
        Shop.Put<ModifierRecord>(With, "With", [](auto& modifier) { modifier.IsAmount = 1, modifier.Value = 10; });
        // The 0 in the sauces is an entry of its own, offered as "Nothing". It answers the
        // question without adding a row.
        const uint16_t cooking = List(ListKind::Cooks, {Rare, Done}), sauces = List(ListKind::Condiments, {0, Pepper});
        Shop.Put<PluRecord>(Grill, "Grill", [&](PluRecord& item) {
            item.Prices[0] = 1000;
            item.GroupIndex = Food;
            item.PrinterMask = 1;
            // A link holds just a number, so the byte beside it must tell which kind of list is
            // meant. The order of the links is the order in which the lists are asked.
            item.Links[0] = cooking, item.LinkBytes[0] = static_cast<uint8_t>(ListKind::Cooks);
            item.Links[1] = sauces, item.LinkBytes[1] = static_cast<uint8_t>(ListKind::Condiments);
        });
    }

    // Returns the number that the new list was given, for use as a link. It uses EXPECT because
    // ASSERT can't be used in a function that returns a value.
    static uint16_t List(ListKind kind, std::vector<uint16_t> entries) {
        CListCursor list;
        EXPECT_TRUE(list.Create(kind, "List") && list.SetEntries(entries));
        return list.Number;
    }

    // With price 0 the item's own price applies, so one Grill costs 1000. A given price is for the
    // whole line: Sell(Grill, 3, 1000) makes 1000 for the three together.
    void Sell(uint16_t item, uint16_t quantity = 1, uint32_t price = 0) {
        Reg_ResetEntry(Entry);
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
        Entry.Record = item, Entry.Quantity = quantity, Entry.Price = price;
        ASSERT_EQ(Order_AddLineChecked(TheSale, LineKind::Item), LineResult::Done);
    }

    MenuSelection Open(SelectionMode mode, uint16_t modifier = 0) {
        return {Bill, ChosenItem::Of(Bill).value(), mode, modifier};
    }

    // Takes the answers piece by piece, and within a piece list by list. Three Grills need 3 * 2 =
    // 6 of them; one too few or one too many fails the test.
    void Compose(std::initializer_list<uint16_t> choices) {
        MenuSelection selection = Open(SelectionMode::MenuParts);
        for (const uint16_t choice : choices) {
            ASSERT_FALSE(selection.IsComplete());
            selection.Choose(choice);
        }
        ASSERT_TRUE(selection.IsComplete() && selection.Commit(TheSale));
    }

    std::string Shown() const { // type, record, quantity, amount
        std::string text;
        for (const TrackRow& row : Rows(Bill)) {
            // The quantity is shown for item rows only; other rows show 0, whatever they hold.
            const int quantity = Is(row, RowType::Item) ? row.Quantity : 0;
            text += Stringx("|i:|i*|i=|i ", {row.Type, row.Item, quantity, +row.Amount}).View();
        }
        return text;
    }
};

// The first and third piece have the same answers and become one row of 2, the second gets its
// own. The 1000 doesn't divide by three, so it is split as 667 + 333. Pepper is charged for two
// pieces, 2 * 150 = 300, which gives 1300.
TEST_F(Selecting, PiecesWithTheSameChoicesStayOneRowAndNoCentIsLost) {
    Sell(Grill, 3, 1000);
    Compose({Rare, Pepper, Done, 0, Rare, Pepper});
    EXPECT_EQ(Shown(), "6:30*2=667 14:1*0=0 9:2*0=300 6:30*1=333 14:2*0=0 ");
    EXPECT_EQ(Bill.RunningTotal, 1300);

    // A weighed surcharge has to be divided like the price. The first sale left rows 0 to 4, so
    // the new items are rows 5 and 9, each followed by its share of the weight: 600 becomes 400
    // for two pieces and 200 for one.
    Sell(Grill, 3, 1000);
    TrackRow weight{};
    weight.Type = RowType::ItemSurcharge;
    weight.Item = With;
    weight.OnScale = weight.Weighed = 1, weight.Measure = 600;
    InsertRows(Bill, Bill.RowCount, {&weight, 1});
    Compose({Rare, Pepper, Done, 0, Rare, Pepper});
    EXPECT_EQ(std::pair(+Bill.Row[6].Measure, +Bill.Row[10].Measure), std::pair(400, 200));
}

TEST_F(Selecting, ACorrectedChoiceDoesNotCountAsTheNextOne) {
    Sell(Grill);
    MenuSelection selection = Open(SelectionMode::MenuParts);
    selection.Choose(Rare);
    // Going back to the first answer and giving another one replaces it. The selection must then
    // still wait for the sauce, not take Done as the second answer.
    selection.Select(0);
    selection.Choose(Done);
    EXPECT_FALSE(selection.IsComplete());
    EXPECT_EQ(selection.Offered.Kind, ListKind::Condiments);
    EXPECT_EQ(selection.Offered.Entries.at(0).Text, "Nothing");
}

// What is chosen here isn't asked for each piece, so amounts count for both. Pepper with With is
// (150 + 10) * 2 = 320 and Half takes 1800 off the 3600, which leaves 2120. The row of Half shows
// its 1800 without a sign, and stands right behind the item although it was chosen last.
TEST_F(Selecting, CondimentsOfTheGroupAreForAllPieces) {
    Sell(Steak, 2);
    MenuSelection selection = Open(SelectionMode::Condiments, With);
    ASSERT_EQ(selection.Offered.Entries.size(), 2u);
    selection.AddText("for the child");
    selection.Choose(Pepper);
    selection.ChooseModifier(Half);
    EXPECT_EQ(selection.Total(), 3600 + 320 - 1800);
    ASSERT_TRUE(selection.Commit(TheSale));
    EXPECT_EQ(Shown(), "6:2*2=3600 24:3*0=1800 9:2*0=320 12:0*0=0 ");
    EXPECT_EQ(Bill.RunningTotal, selection.Total());
    EXPECT_STREQ(Bill.Texts[0].Text, "for the child");
}

// Two reductions are accepted. The third returns false and adds no row, so two remain.
TEST_F(Selecting, AnItemNeverCostsLessThanNothing) {
    Sell(Coffee);
    MenuSelection selection = Open(SelectionMode::Condiments, With);
    EXPECT_TRUE(selection.ChooseModifier(Without) && selection.ChooseModifier(Without));
    EXPECT_FALSE(selection.ChooseModifier(Without));
    EXPECT_EQ(selection.Rows.size(), 2u);
}

TEST_F(Selecting, OnePieceOfASentItemIsChangedAndOrderedAnew) {
    Sell(Grill, 2);
    Compose({Rare, Pepper, Rare, Pepper});
    Sell(Coffee);
    for (TrackRow& row : Rows(Bill)) row.Sent = 1;
    // Coffee was sold last, so the Grill has to be marked to be the chosen item.
    Track_MarkRow(Bill, 0, false, MarkUnit::Line);

    MenuSelection selection = Open(SelectionMode::CookingInstructions);
    // Both pieces share their rows in the bill, but the selection lists them apart: two choices
    // for each of two pieces. Row 2 is therefore the degree of the second piece.
    ASSERT_EQ(selection.Rows.size(), 4u);
    selection.Select(2);
    selection.Choose(Done);
    // Empties what the sales have left pending, so that what is found after the commit comes from
    // the commit.
    Chrono_TakePending();
    ASSERT_TRUE(selection.Commit(TheSale));
    EXPECT_FALSE(Chrono_TakePending().empty());
    EXPECT_EQ(Shown(), "6:30*1=1000 14:1*0=0 9:2*0=150 6:30*1=1000 14:2*0=0 9:2*0=150 6:1*1=120 ");
    // The first six rows are the two Grills with their choices, now all unsent. Only the Coffee
    // behind them still counts as sent.
    EXPECT_EQ(FindRow(Bill, [](const TrackRow& row) { return row.Sent; }), 6);
    EXPECT_EQ(Bill.Events[1].Quantity, 2) << "the kitchen hears that both are taken back";
}

// An extra for one piece splits the row of two. Butter costs 100 + 10 with With and goes behind
// what the first piece already had; the second keeps its Rare and Pepper.
TEST_F(Selecting, WhatIsAddedLaterLeavesTheChoicesOfThatPiece) {
    Sell(Grill, 2);
    Compose({Rare, Pepper, Rare, Pepper});
    Track_MarkRow(Bill, 0, false, MarkUnit::Line);
    MenuSelection selection = Open(SelectionMode::CookingInstructions);
    EXPECT_TRUE(selection.OffersModifiers);
    selection.ChooseModifier(With);
    selection.Choose(Butter);
    ASSERT_TRUE(selection.Commit(TheSale));
    EXPECT_EQ(Shown(), "6:30*1=1000 14:1*0=0 9:2*0=150 9:1*0=110 6:30*1=1000 14:1*0=0 9:2*0=150 ");
}

// Two lists of condiments hang on one item, and after reopening the rows no longer tell which list
// they came from. In the first case Pepper is only in the second list, so the first is still
// unanswered and takes the Butter. In the second case the lists are the same, and two Butters must
// count as one answer for each, not as two for the first.
TEST_F(Selecting, WhoWantsAnExtraOnAReopenedBillKeepsWhatHeChoseFromAnotherList) {
    constexpr uint16_t noodles = 31;
    const uint16_t extras = List(ListKind::Condiments, {0, Butter}), wishes = List(ListKind::Condiments, {0, Pepper});
    struct Case {
        uint16_t SecondList, First, Second;
        const char* Then;
    };
    for (const Case& c : {Case{wishes, 0, Pepper, "6:31*1=1000 9:1*0=100 9:2*0=150 "},
                          Case{extras, Butter, Butter, "6:31*1=1000 9:1*0=100 9:1*0=100 "}}) {
        Shop.Put<PluRecord>(noodles, "Noodles", [&](PluRecord& item) {
            item.Prices[0] = 1000;
            item.Links[0] = extras, item.Links[1] = c.SecondList;
            item.LinkBytes[0] = item.LinkBytes[1] = static_cast<uint8_t>(ListKind::Condiments);
        });
        // Each case begins with an empty bill, or its rows would follow those of the case before.
        Bill = {};
        Sell(noodles);
        Compose({c.First, c.Second});
        for (TrackRow& row : Rows(Bill)) row.Step = 0; // the journal doesn't keep it
        Track_MarkRow(Bill, 0, false, MarkUnit::Line);
        MenuSelection selection = Open(SelectionMode::MenuParts);
        EXPECT_EQ(selection.Rows.size(), 2u) << "a list has one choice";
        selection.Choose(Butter); // the first row is in hand
        ASSERT_TRUE(selection.Commit(TheSale));
        EXPECT_EQ(Shown(), c.Then);
    }
}

TEST_F(Selecting, ASecondDegreeTakesThePlaceOfTheFirstAndLeavesTheRest) {
    Sell(Grill);
    Compose({Rare, Pepper});
    MenuSelection last = Open(SelectionMode::CookingInstructions);
    // Hot is in no list of the Grill, so it is added beside the degree. Done is in the list and
    // ousts Rare, while Pepper and Hot stay.
    last.Choose(Hot);
    last.Choose(Done);
    ASSERT_TRUE(last.Commit(TheSale));
    EXPECT_EQ(Shown(), "6:30*1=1000 9:2*0=150 14:2*0=0 14:3*0=0 ");
    // The key follows the same rule without an open selection: Rare replaces Done and leaves Hot.
    Press(Command::CookingInstruction, Rare);
    EXPECT_EQ(Shown(), "6:30*1=1000 9:2*0=150 14:3*0=0 14:1*0=0 ");

    Track_MarkRow(Bill, 0, false, MarkUnit::Line);
    MenuSelection marked = Open(SelectionMode::CookingInstructions);
    marked.Select(2);
    marked.OfferInstructions();
    marked.Choose(Done);
    ASSERT_TRUE(marked.Commit(TheSale));
    EXPECT_EQ(Shown(), "6:30*1=1000 14:2*0=0 9:2*0=150 14:3*0=0 ");
}

TEST_F(Selecting, AnExtraLeavesTheWishForTheCookAndTakesThePlaceOfAnotherExtraOnly) {
    constexpr uint16_t no = 11;
    Shop.Put<ModifierRecord>(no, "No", [](auto& modifier) { modifier.IsAmount = modifier.ReducePrice = 1; });
    Sell(Steak);
    Press(Command::CookingInstruction, Hot);
    // Marks the item again before each round, then adds one condiment with the given modifier.
    const auto choose = [&](uint16_t modifier, uint16_t sauce) { // in place of the first one, if it is of the same kind
        Track_MarkRow(Bill, 0, false, MarkUnit::Line);
        MenuSelection selection = Open(SelectionMode::CookingInstructions);
        selection.ChooseModifier(modifier);
        selection.Choose(sauce);
        ASSERT_TRUE(selection.Commit(TheSale));
    };
    choose(With, Pepper);
    choose(With, Butter);
    EXPECT_EQ(Shown(), "6:2*1=1800 9:1*0=110 14:3*0=0 ");
    // No Butter replaces the Butter ordered with With. Its row has another type and shows the
    // plain 100, without the 10 that With adds.
    choose(no, Butter);
    EXPECT_EQ(Shown(), "6:2*1=1800 10:1*0=100 14:3*0=0 ") << "or the cook reads both";
    // Pepper with With doesn't replace No Butter: one is an extra, the other something left out,
    // so both rows stay.
    choose(With, Pepper);
    EXPECT_EQ(Shown(), "6:2*1=1800 10:1*0=100 9:2*0=160 14:3*0=0 ");
}

TEST_F(Selecting, TextsKeepTheirRowsAndTheEleventhIsRefused) {
    for (int i = 0; i < 9; ++i) {
        Sell(Coffee);
        MenuSelection selection = Open(SelectionMode::Condiments, With);
        selection.AddText(Stringx(i));
        ASSERT_TRUE(selection.Commit(TheSale));
    }
    Bill.ViewTop = 0;
    // Each Coffee is followed by its text, so row 2 is the second Coffee, the one with text "1".
    Track_MarkRow(Bill, 2, false, MarkUnit::Line);
    MenuSelection selection = Open(SelectionMode::MenuParts);
    // With no row selected the new text is added behind "1" and doesn't replace it. It is the
    // tenth, after which there is no more room.
    selection.Select(MenuSelection::NoRow);
    ASSERT_TRUE(selection.HasRoomForText());
    selection.AddText("new");
    EXPECT_FALSE(selection.HasRoomForText());
    ASSERT_TRUE(selection.Commit(TheSale));
    std::string texts;
    // An info row holds the index of its text, so this also shows that the texts of later rows
    // still belong to them after the insertion.
    for (const TrackRow& row : Rows(Bill)) texts += Is(row, RowType::Info) ? Bill.Texts[row.Item].Text : ",";
    EXPECT_EQ(texts, ",0,1new,2,3,4,5,6,7,8");
}

TEST_F(Selecting, AFullBillStaysAsItWas) {
    while (Bill.RowCount < JoinedRows - 2) Sell(Coffee);
    // The Grill brings the bill to JoinedRows - 1 rows. Its two choices would need one row more
    // than JoinedRows, so the commit has to fail as a whole.
    Sell(Grill);
    // A sent item would have to be taken back from the kitchen when it changes, which must not be
    // announced if the commit fails.
    Bill.Row[Bill.RowCount - 1].Sent = 1;
    const std::string before = Shown();
    Chrono_TakePending();
    MenuSelection selection = Open(SelectionMode::MenuParts);
    selection.Choose(Rare);
    selection.Choose(Pepper);
    EXPECT_FALSE(selection.Commit(TheSale));
    EXPECT_EQ(Shown(), before);
    EXPECT_TRUE(Chrono_TakePending().empty()) << "the kitchen wasn't told either";
}

} // namespace
