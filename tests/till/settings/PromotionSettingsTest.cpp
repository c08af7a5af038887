/*
 * Programs promotions through their screens and checks what comes of it in the stored records, in
 * the rules written as text and in the hint at the till. New gives a promotion its name and
 * ProgramThreeForTwo gives it a rule, so the tests call them in that order. PromotionRules is
 * where the results meet: the newest promotion is expected at its back, and the order on the
 * screen is its order too. The last test fills the lists of items directly, without touching a
 * screen.
 */
#include "till/SettingsHand.h"

#include "data/promotions/PromotionItems.h"
#include "reports/stats/StatBatch.h"
#include "zones/PromotionHintZones.h"
#include "zones/PromotionRuleZones.h"
#include "zones/PromotionsZones.h"
#include "zones/Screens.h"

namespace {

using List = PromotionsZones;
using Rule = PromotionRuleZones;
constexpr uint16_t Coffee = 101;

// The carriage return ends the typed name. A promotion before this one that still has no rule
// would bring up a question first, and the name would then go to the wrong place.
void New(Till& till, const std::string& name) {
    till.Touch(List::New);
    till.Type(name + "\r");
}

// Works on the promotion that is selected in the list and leaves the rule screen by saving. The
// typed 101, 3 and 1 reappear in the formatted rule "L;P101Q=3;Om1;": of three pieces of item 101,
// one is free.
void ProgramThreeForTwo(Till& till, SettingsHand& hand) {
    till.TouchButton(List::Rule);
    till.TouchButton(Rule::Search);
    till.Type("caf\r");
    till.TouchText("101");
    till.TouchButton(Rule::Add);
    till.TouchText("The cheapest are free");
    till.TouchButton(Rule::Quantity);
    till.Type("3\r");
    till.TouchButton(Rule::Action + 5);
    till.Type("1\r");
    hand.Picture("promotion-rule");
    till.TouchButton(Rule::Help);
    hand.Picture("promotion-help");
    till.TouchButton(Rule::CloseHelp);
    till.TouchButton(Rule::Save);
}

TEST(PromotionScreens, WhatIsProgrammedIsOfferedAtTheTillAfterARestart) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Promotions, [](Till& till, SettingsHand& hand) {
        New(till, "never finished");
        till.Touch(List::New);
        EXPECT_TRUE(till.Shows("never finished has no rule yet"));
        // The answer false goes back to the unfinished promotion and keeps it. True drops it and
        // goes straight on to the new name, which is why New isn't touched again before typing.
        till.Answer(false);
        EXPECT_TRUE(till.Shows("never finished"));
        till.Touch(List::New);
        till.Answer(true);
        till.Type("third coffee\r");
        till.TouchButton(List::Option + 2);
        hand.Picture("promotions");
        ProgramThreeForTwo(till, hand);
        EXPECT_FALSE(till.Shows("never finished"));
        EXPECT_EQ(PromotionRule_Format(PromotionRules()->back()), "L;P101Q=3;Om1;");
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        till.TouchKey(Command::Item, Coffee);
        // Two coffees of the three that the rule wants, so the hint has to say that one more piece
        // is needed.
        till.TouchKey(Command::Item, Coffee);
        till.TouchKey(Command::Document, 1);
        till.TouchText("third coffee");
        SettingsHand(till).Picture("promotion-hint");
        EXPECT_TRUE(till.Shows("+1 pcs"));
        till.TouchButton(PromotionHintZones::Back);
        // Going back from the hint must leave the bill open with its rows, not finish the document
        // that was asked for.
        EXPECT_NE(+till.Records().Bill.RowCount, 0);
    });
}

TEST(PromotionScreens, KeepTheNewOrderAndTheEditsOfAStoredOne) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Promotions, [](Till& till, SettingsHand& hand) {
        for (const char* name : {"alpha", "beta"}) {
            New(till, name);
            ProgramThreeForTwo(till, hand);
        }
        // Kept from here on, because beta is at the back only until it is moved up.
        const uint16_t beta = PromotionRules()->back().Number;
        till.TouchText("beta");
        till.TouchButton(List::MoveUp);
        till.Touch(List::StartTime);
        till.Type("1700\r");
        // Another row is selected before leaving, so the start time typed for beta must outlast
        // the change of selection.
        till.TouchText("alpha");
        till.Touch(List::Back);
        // After the move alpha is last, and index 1 from the end is beta.
        EXPECT_EQ(PromotionRules()->rbegin()[1].Number, beta);
        EXPECT_EQ(+Stored<PromotionRecord>(beta).StartTime, 1700);

        hand.GoTo(Screens::Promotions);
        // Books something given under beta's number before it is erased. That is what keeps the
        // number from going to gamma further down.
        till.Do([=] {
            StatBatch given;
            given.Add(StatOf(StatKind::Promotion, beta), 2, 420);
            EXPECT_TRUE(given.Commit(CSetupList::Of(false), 1));
        });
        till.TouchText("beta");
        till.TouchButton(List::Delete);
        till.Answer(true);
        EXPECT_FALSE(CPromotionCursor().Read(beta));
        EXPECT_EQ(std::ranges::count(*PromotionRules(), beta, &PromotionRule::Number), 0);

        New(till, "gamma");
        ProgramThreeForTwo(till, hand);
        EXPECT_NE(PromotionRules()->back().Number, beta) << "the month's report would name it for what beta has given";
        till.TouchText("gamma");
        till.TouchButton(List::Rule);
        till.TouchButton(Rule::Quantity);
        till.Type("4\r");
        till.Touch(Rule::Back);
        till.Answer(true); // to save it
        // Only the quantity was edited, so Q=3 becomes Q=4 and the rest of the rule must come
        // through loading and saving unchanged.
        EXPECT_EQ(PromotionRule_Format(PromotionRules()->back()), "L;P101Q=4;Om1;");
    });
}

TEST(PromotionScreens, APointIsProgrammedAsTheMoneyThatIsSpentForIt) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Promotions, [](Till& till, SettingsHand& hand) {
        New(till, "points");
        till.TouchButton(List::Rule);
        till.TouchText("Points");
        till.TouchButton(Rule::Amount);
        till.Type("500\r");
        till.TouchButton(Rule::Action + 6);
        // The amount is typed in cents: 1000 is shown as 10,00 and goes into the rule as P*1000.
        till.Type("1000\r");
        hand.Picture("promotion-points");
        EXPECT_TRUE(till.Shows("10,00")) << "or 10 typed for ten euros would give a point for each ten cents";
        till.TouchButton(Rule::Save);
        EXPECT_EQ(PromotionRule_Format(PromotionRules()->back()), "X;P0A]500;P*1000;");
    });
}

TEST(PromotionItems, NarrowByWhatWasChosenAndKeepWhatIsGone) {
    TillFolder().Run([](Till&) {
        const RecordRow group = PromotionItemList_Fill(PromotionSource::Groups, {}).front();
        const auto all = PromotionItemList_Fill(PromotionSource::Items, {});
        const auto some =
            PromotionItemList_Fill(PromotionSource::Items, {.Of = PromotionSource::Groups, .Records = {group.Record}});
        // Both halves are needed: an empty result would also be smaller than the whole list, and
        // an unfiltered one would also not be empty.
        EXPECT_TRUE(!some.empty() && some.size() < all.size());
        // The rule refers to an item 2999 that has no name to show. It must still be listed, under
        // its number and marked, so that opening a rule doesn't silently drop a part of it.
        const auto named = PromotionRuleItems_Fill(PromotionRule_Parse("1;X;P2999_+P0Q=2;Om1;").value());
        ASSERT_EQ(named.size(), 1u);
        EXPECT_TRUE(named[0].Name == "#2999" && named[0].Marked);
    });
}

} // namespace
