/*
 * Runs promotion rules over small bills and compares totals, row listings and points with figures
 * reckoned by hand. A test saves rules and their records through PromotionShop, builds a bill and
 * hands it to Promote, which takes off what an earlier run gave before it evaluates and applies
 * again. Several tests then take lines back, fold equal lines or end the offer, to see what the
 * bill keeps. The rules live outside the bill, so a list saved later also governs bills built
 * earlier. The expected sums rest on Item(n, q) costing n times 100 a piece.
 */
#include "sale/promotions/PromotionEngine.h"
#include "bill/Bills.h"
#include "bill/KitchenSplit.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Cards.h"
#include "sale/bill/ChangeRows.h"
#include "sale/promotions/Promotions.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// The saved rules outlive the shop, so the destructor empties them; otherwise the next test would
// start with the rules of this one.
struct PromotionShop : BillShop {
    ~PromotionShop() { PromotionRules_Save({}); }

    // Saves a list of just this rule, so a second call replaces the first offer instead of adding
    // to it. The rule and its record meet in number 40, which is also what the listings show as
    // #40. A rule that doesn't parse has no value() and fails the test there.
    void Offer(const std::string& rule, uint8_t cardLevel = 0) {
        PutRecord(40, cardLevel);
        PromotionRules_Save({PromotionRule_Parse("40;" + rule).value()});
    }

    void PutRecord(uint16_t number, uint8_t cardLevel = 0, bool isOver = false) {
        Put<PromotionRecord>(number, "Offer", [&](PromotionRecord& promotion) {
            promotion.Active = promotion.Automatic = promotion.OfferWhenNear = 1;
            // A bit for each of the seven days, so 127 is the whole week. Without a day the
            // promotion can't run now, although its record and its rule are still there.
            promotion.Weekdays = isOver ? 0 : 127;
            promotion.LastDay = 1231;
            promotion.EndTime = 2359;
            promotion.CardLevel = cardLevel;
        });
    }
};

// Gives the bill its promotions as if for the first time. The rows of an earlier run have to go
// and the totals be reckoned before the engine sees the bill, or it would judge prices that are
// already reduced. The second recompute brings the applied rows into RunningTotal. The result
// lists what the engine offers but hasn't given.
PromotionRuleList Promote(TrackRecord& bill, uint16_t key = 0) {
    Track_DropPromotionRows(bill);
    Track_Recompute(bill);
    PromotionEngine engine(bill);
    // Key 0 stands for no key: the engine then looks for what applies by itself. Another number
    // asks for that one promotion.
    key ? engine.EvaluateKey(key) : engine.EvaluateAuto();
    engine.Apply(bill);
    Track_Recompute(bill);
    return engine.Offers;
}

TEST(PromotionEngine, EachActionGivesItsBenefitOnce) {
    PromotionShop shop;
    // Without an offer the bill costs 100 + 400 + 500 + 300 = 1300. Under the first rule the pairs
    // 100 with 200 and 200 with 500 give half of their cheaper piece, 50 + 100, and the 300 is
    // left alone: 1150. With 150 off each piece the 100 stops at zero, so 0 + 50 + 50 + 350 + 150
    // = 600.
    const std::pair<const char*, int32_t> cases[] = {
        {"X;P0Q=2;%m50;", 1150},        {"X;P0Q]2;$*150;", 600},   {"X;P0Q]2;%@10;", 1170}, {"X;P0Q=3;$@70;", 1230},
        {"X;P0Q]1;OM2;", 500},          {"X;P0Q]1;Om1;", 1200},    {"X;P0Q]1;ZM50;", 850},  {"X;P0Q]1;FM1000;", 1000},
        {"X;P0Q]1;FM1400;", 1300},      {"X;P4Q=1;Dm0;", 1300},    {"X;P0Q&2;O*0;", 900},   {"X;P1_P5_Q=2;Om1;", 1200},
        {"X;P1:9-P5A>799;%*100;", 500}, {"X;P0A>1300;O*0;", 1300}, {"X;G8Q=2;Om1;", 1100},  {"X;P0Q]1;L*7;", 1300},
        {"X;P0Q]1;FM100;", 100},
    };
    for (const auto& [rule, total] : cases) {
        shop.Offer(rule);
        TrackRecord bill = Bill({Item(1), Item(2, 2), Item(5), Item(3)});
        // The second run must end at the same total; a benefit that came on top of the first would
        // show here.
        for (int run = 0; run < 2; run++) {
            Promote(bill);
            EXPECT_EQ(bill.RunningTotal, total) << rule << ": " << Listed(bill);
        }
        for (const TrackRow& next : {Row(RowType::Promotion, BillItem::RecordDiscount, 0, 7), Item(4), Item(4)}) {
            bill.Row[bill.RowCount++] = next; // of a table with a discount, and its next rounds
            Promote(bill);
        }
        // Each of the three runs above may need a subtotal row, but it has to reuse or replace the
        // earlier one, not add another.
        EXPECT_LE(std::ranges::count_if(Rows(bill), RowTypes{RowType::Subtotal}), 1) << rule << ": " << Listed(bill);
    }
}

TEST(PromotionEngine, AnotherPriceHoldsForWeightAndTimeAndAnotherListNotForTypedPrices) {
    // Grams numbers a modifier record and the others item records, so its 12 needs no place in
    // their sequence.
    enum : uint16_t { Cheese = 50, Special, Billiards, Bruised, Ham, Juice, Grams = 12 };
    PromotionShop shop;
    const auto sell = [&](uint16_t number, auto fill) {
        shop.Put<PluRecord>(number, "Item", [&](PluRecord& item) {
            item.Prices[0] = 3000, item.Prices[1] = 2400;
            fill(item);
        });
    };
    sell(Cheese, [](PluRecord& item) { item.Weight = item.Balance = 1; }); // the scale came after it was sold
    sell(Special, [](PluRecord& item) { item.OpenPrice = 1, item.Prices[0] = item.Prices[1] = 0; });
    sell(Billiards, [](PluRecord& item) { item.TimerMode = 3; });
    sell(Bruised, [](PluRecord&) {});
    sell(Ham, [](PluRecord& item) { item.Prices[0] = item.Prices[1] = 0; }); // its label has the price
    sell(Juice, [](PluRecord& item) { item.Prices[1] = 0; });                // free in that list
    shop.Put<ModifierRecord>(Grams, "g", [](ModifierRecord& modifier) {
        modifier.Type = ModifierType::Measure;
        modifier.Value = 1;
    });
    TrackRow cheese = Row(RowType::Item, Cheese, 750), weight = Row(RowType::ItemSurcharge, Grams);
    cheese.Weighed = weight.Weighed = 1;
    // This is a quarter of the priced weight: 3000 gives the 750 typed above, and 2400 gives the
    // 600 that both expected totals start with.
    weight.Measure = 250'000;
    TrackRow billiards = Row(RowType::Item, Billiards);
    billiards.Timed = billiards.TimerRuns = 1;
    constexpr int32_t cheaper = 700; // than on offer
    // The other list leaves the typed 1500 and the labelled 3000 alone and makes the juice free.
    // The fixed price counts 2400 for special, ham and juice. Bruised keeps its 700 under both
    // rules, because neither may make it dearer.
    const std::pair<const char*, int32_t> offers[] = {{"X;P0Q=1;L*2;", 1500 + cheaper + 3000},
                                                      {"X;P0Q=1;Z*2400;", 2400 + cheaper + 2 * 2400}};
    for (const auto& [rule, special] : offers) {
        TrackRecord bill =
            Bill({billiards, cheese, weight, Row(RowType::Item, Special, 1500), Row(RowType::Item, Bruised, cheaper),
                  Row(RowType::Item, Ham, 3000), Row(RowType::Item, Juice, 3000)});
        shop.Offer(rule);
        Promote(bill);
        EXPECT_EQ(bill.RunningTotal, 600 + special) << rule << Listed(bill);

        // While the timer runs the row has no amount and adds nothing. Once stopped, its two
        // minutes cost 2 * 2400 on offer instead of 2 * 3000.
        bill.Row[0].TimerRuns = 0, bill.Row[0].StartTime = 2; // minutes
        bill.Row[0].Amount = 2 * 3000;
        Promote(bill);
        EXPECT_EQ(bill.RunningTotal, 600 + special + 2 * 2400) << rule << Listed(bill);
    }
}

TEST(PromotionEngine, ARowIsCutWithItsCondimentsAndItsOrder) {
    PromotionShop shop;
    shop.Offer("X;P1Q=2;%m50;");
    // 1000 for three pieces doesn't divide evenly. The cut gives 333 and 667, and the addition of
    // 150 goes along as 50 and 100, so that the parts still add up to what was typed. Half of 333
    // makes the 167.
    TrackRecord bill = Bill({Row(RowType::Item, 1, 1000, 3), Row(RowType::Addition, 4, 150), Item(2)});
    bill.Row[0].RoundQuantity = 3;
    bill.SavedRowCount = 2;
    Promote(bill);
    EXPECT_EQ(Listed(bill), "1 x #1 333, 5000 x #40 167, +50, 2 x #1 667, +100, 1 x #2 200");
    EXPECT_EQ(bill.Row[0].RoundQuantity + bill.Row[3].RoundQuantity, 3);
    // The two saved rows have become five: piece, promotion, addition, the other two pieces and
    // their addition. The count must grow with them, or saved rows would pass for new ones.
    // Another run may not raise it again.
    EXPECT_EQ(bill.SavedRowCount, 5);
    Promote(bill);
    EXPECT_EQ(bill.SavedRowCount, 5);

    TrackRow weight = Row(RowType::ItemSurcharge, 1);
    weight.OnScale = weight.Weighed = 1, weight.Measure = 600;
    bill = Bill({Row(RowType::Item, 1, 1000, 3), weight});
    Promote(bill);
    // The measure is for the whole line, so one piece of three takes 200 and the other two 400.
    EXPECT_EQ(std::pair(+bill.Row[2].Measure, +bill.Row[4].Measure), std::pair(200, 400)) << Listed(bill);
}

TEST(PromotionEngine, TheKeyAsksForNoCardAndLocksWhatItUsed) {
    PromotionShop shop;
    // The promotion asks for card level 2 and the bill has no card. By itself it therefore gives
    // nothing and both rows stay as they were, while the key gives it all the same.
    shop.Offer("X;P2Q=1;Dm0;", 2);
    TrackRecord bill = Bill({Item(2), Item(1)});
    Promote(bill);
    EXPECT_EQ(bill.RowCount, 2);
    Promote(bill, 40);
    // The second press finds its piece already used and must not bring another free one.
    Promote(bill, 40);
    EXPECT_EQ(Listed(bill), "1 x #2 200, 1 x #2 200, 1 x #40 200, 1 x #1 100");
    EXPECT_EQ(bill.RunningTotal, 300);
    // The piece that earned the offer carries the group of the promotion row, which is how the two
    // are known to belong together.
    EXPECT_EQ(bill.Row[0].UsedByGroup, bill.Row[2].PromoGroup);
}

TEST(PromotionEngine, NobodyIsGivenMoney) {
    PromotionShop shop;
    // A discount of 52 and one of 12.50 percent are on the bill as well. They come on top of rules
    // that already take the whole price, which could push the total below zero.
    const TrackRow off = Row(RowType::FixedDiscount, 1, 52), percent = Row(RowType::PercentDiscount, 1, 0, 1250);
    for (const char* rule : {"X;P0Q]1;O*0;", "X;P0Q]1;Z*0;", "X;P0Q]1;$*5000;", "X;P0Q]1;%*150;", "X;P0Q]1;$@5000;"}) {
        shop.Offer(rule);
        TrackRecord bill = Bill({Item(4), off, Item(3, 3), percent, Item(5)});
        Promote(bill);
        // Accepts 0 to 2: a cent or two may be left by rounding, but nothing negative.
        EXPECT_NEAR(bill.RunningTotal, 1, 1) << rule << ": " << Listed(bill);
    }
}

TEST(PromotionEngine, WhatBelongsToAMenuIsPaidWithIt) {
    PromotionShop shop;
    shop.Offer("X;P0Q]1;Z*700;");
    TrackRow ofCombo = Item(1), ofMenu = Item(2), ofPair = Item(3), lost = Item(4);
    // Each of these marks alone ties a row to something else that sets its price. Only the
    // unmarked item takes part, and its 500 becomes 700, while the four others keep 100, 200, 300
    // and 400.
    ofCombo.LinkGroup = ofMenu.Sequence = ofPair.Attached = lost.OfferReason = 1;
    TrackRecord bill = Bill({ofCombo, ofMenu, ofPair, lost, Item(5)});
    Promote(bill);
    EXPECT_EQ(bill.RunningTotal, 100 + 200 + 300 + 400 + 700);
}

// A guest pays his share of one piece, two others pay theirs together.
TEST(PromotionEngine, SharesOfOnePieceAreNotTwo) {
    PromotionShop shop;
    shop.Put<CardRecord>(3, "Card", [](CardRecord& card) { card.Type = CardType::Fidelity; });
    // Both rows begin as quantity 2 for 200; the copy is made before the marks are set, so each
    // gets only its own kind of sharing.
    TrackRow ofTable = Row(RowType::Item, 1, 200, 2), ofBottle = ofTable;
    ofTable.ExtraSelection = ofTable.MoreShares = 1;
    ofBottle.Shared = ofBottle.Portions = 1;
    ofBottle.PortionsTaken = 3;
    // Quantity 2 here means two shares of one piece, so a rule for two pieces must not apply. A
    // price or an amount per piece leaves the 200 alone as well. A percentage works on any part of
    // a price, 200 less 10 percent being 180, and so do points.
    const std::tuple<const char*, int32_t, int> cases[] = {
        {"X;P1Q=2;Z*700;", 200, 0}, {"X;P1Q=1;Z*700;", 200, 0}, {"X;P1Q=2;Om1;", 200, 0}, {"X;P1Q=1;$*50;", 200, 0},
        {"X;P1Q=1;%*10;", 180, 0},  {"X;P1Q]1;%@10;", 180, 0},  {"X;P1Q=1;P*50;", 200, 4}};
    for (const TrackRow& shares : {ofTable, ofBottle})
        for (const auto& [rule, total, points] : cases) {
            shop.Offer(rule);
            TrackRecord bill = Bill({shares});
            bill.PromotionCard = 3;
            Promote(bill);
            EXPECT_EQ(std::pair(+bill.RunningTotal, +bill.Points), std::pair(total, points)) << rule << Listed(bill);
            EXPECT_EQ(Row_Pieces(bill.Row[0]), 1) << rule << Listed(bill);
        }
}

TEST(PromotionEngine, APieceThatIsTakenBackTakesWhatItEarnedAlong) {
    PromotionShop shop;
    for (const char* rule : {"L;P4Q=3;Om1;", "X;P4Q=3;Om1;", "L;P4Q=3;Z*267;"}) {
        shop.Offer(rule);
        TrackRecord bill = Bill({Item(4), Item(4), Item(4), Item(4)});
        // Four pieces with one free cost 1200. Three still hold the free one and cost 800, two
        // have lost it and cost 800 as well, and the last costs 400. Three at 267 make 801, hence
        // the tolerance of one.
        for (const int32_t total : {1200, 800, 800, 400}) {
            Promote(bill);
            EXPECT_NEAR(bill.RunningTotal, total, 1) << rule << ": " << Listed(bill);
            Track_Mark(bill, FindRow(bill, LineRows), true);
            EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 0), RowChange::Done);
        }
        // The promotion rows have to leave with the pieces they belong to; one left behind would
        // keep the bill from being empty.
        EXPECT_EQ(bill.RowCount, 0) << Listed(bill);
    }
}

// Adds up quantities, not rows, as equal pieces may stand in one line. Promotion rows and
// additions don't count.
int32_t PiecesOn(const TrackRecord& bill) {
    int32_t pieces = 0;
    for (const TrackRow& row : Rows(bill))
        if (LineRows(row)) pieces += row.Quantity;
    return pieces;
}

// Counts only line rows, from 0, so promotion rows in between don't shift the number. The line
// must exist, as the search isn't checked. Nothing is promoted anew: the caller sees what the void
// alone has done, unless it calls Promote afterwards.
void TakeBackLine(TrackRecord& bill, int line) {
    int row = FindRow(bill, LineRows);
    while (line-- > 0) row = FindRow(bill, LineRows, row + 1);
    Track_Mark(bill, row, true);
    EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 0), RowChange::Done);
}

TEST(PromotionEngine, OneMoreThatGoesBackIsNotBroughtAgain) {
    PromotionShop shop;
    shop.Offer("X;P1Q=1;Dm0;");
    for (const int32_t ordered : {3, 250}) {
        // Each piece brings a free one, so 3 ordered make 6 on the bill for 300. With one gone, 5
        // are left and 3 of them are paid; with two gone, 4 for 200. Promote must not fill the gap
        // with another free piece.
        TrackRecord bill = Bill({Item(1, ordered)});
        Promote(bill);
        int32_t pieces = 2 * ordered;
        for (int lines = 0; lines < 5; lines++) {
            EXPECT_EQ(PiecesOn(bill), pieces);
            EXPECT_EQ(bill.RunningTotal, (pieces + 1) / 2 * 100) << Listed(bill);
            // Read before the void, which removes the row. The first line may hold more than one
            // piece.
            pieces -= bill.Row[0].Quantity;
            TakeBackLine(bill, 0);
            Promote(bill);
        }
    }
}

TEST(PromotionEngine, AGuestWhoHasPaidKeepsWhatHeWasGivenWithOthers) {
    PromotionShop shop;
    shop.Offer("L;P1Q=3;Om1;");
    TrackRow first = Item(1, 2), second = Item(1, 2);
    first.Seat = 1;
    second.Seat = 2;
    TrackRecord bill = Bill({first, second});
    Promote(bill);
    EXPECT_EQ(Listed(bill), "1 x #1 100, 1 x #40 100, 1 x #1 100, 1 x #1 100, 1 x #1 100");
    bill.SeatFilter = 2;
    TakeBackLine(bill, 2);
    EXPECT_EQ(Listed(bill), "1 x #1 100, 1 x #40 100, 1 x #1 100, 1 x #1 100");
}

TEST(PromotionEngine, NothingIsFreeAloneWhenEqualLinesBecameOne) {
    PromotionShop shop;
    shop.Offer("L;P4Q=3;Om1;");
    // Folding can mix paid and free pieces in one line, so each line is tried in turn. Five pieces
    // left, for example, must cost (5 - 1) * 400 = 1600.
    for (int line = 0; line < 4; line++) {
        TrackRecord bill = Bill({Item(4, 6)});
        Promote(bill);
        Track_FoldEqualLines(bill);
        TakeBackLine(bill, line);
        Promote(bill);
        const int32_t pieces = PiecesOn(bill);
        EXPECT_EQ(bill.RunningTotal, (pieces - pieces / 3) * 400) << Listed(bill);
    }
}

TEST(PromotionEngine, WhatGoesBackTakesNothingFromOtherPromotions) {
    PromotionShop shop;
    PromotionRuleList rules;
    for (const char* rule : {"41;L;P1Q=1;%*10;", "42;L;P2Q=1;%*50;", "43;L;P3Q=1;%*50;"}) {
        rules.push_back(PromotionRule_Parse(rule).value());
        shop.PutRecord(rules.back().Number);
    }
    PromotionRules_Save(rules);
    TrackRecord bill = Bill({Item(1, 600), Item(2), Item(3)});
    Promote(bill);
    EXPECT_EQ(bill.RunningTotal, 54000 + 100 + 150);
    // The promotions end before the line goes back, so nothing lost by mistake could be earned
    // again. Only the 100 for the second item may leave the total; the 10 percent on 600 pieces
    // and the half price of the third item remain.
    for (const PromotionRule& rule : rules) shop.PutRecord(rule.Number, 0, true);
    TakeBackLine(bill, 1);
    Promote(bill);
    EXPECT_EQ(bill.RunningTotal, 54000 + 150) << Listed(bill);
}

TEST(PromotionEngine, WhatWasGivenStaysWhenTheHourIsOver) {
    PromotionShop shop;
    shop.Offer("X;P4Q=3;Om1;");
    TrackRecord bill = Bill({Item(4, 3)});
    Promote(bill);
    // Promotion 40 is no longer among the rules, and the new one is for an item this bill doesn't
    // have.
    PromotionRules_Save({PromotionRule_Parse("41;X;P9Q=1;Om1;").value()});
    for (const int32_t total : {800, 1200}) {
        // Has to come before Promote, which starts by dropping promotion rows and could not give
        // this one again without its rule.
        Promotions_KeepEnded(bill);
        Promote(bill);
        EXPECT_EQ(bill.RunningTotal, total) << Listed(bill);
        // A fourth piece costs its full 400, which makes 1200, and earns nothing.
        const TrackRow more = Item(4);
        InsertRows(bill, bill.RowCount, {&more, 1});
    }
}

TEST(PromotionEngine, WhatGoesBackWhenTheHourIsOverCostsTheOthersNoMoreThanWithinIt) {
    PromotionShop shop;
    const auto setHour = [](uint8_t hour) { ASSERT_TRUE(Time_SetSystem({24, 12, 2025, hour, 0, 0})); };
    // Stands for sending an order: promotions are given at the current hour, then the rows get
    // their time and count as saved. That time tells what was ordered within the offer from what
    // came later.
    const auto order = [](TrackRecord& bill) {
        Promote(bill);
        Track_StampNow(bill);
        for (TrackRow& row : Rows(bill)) row.Saved = 1;
    };
    // A fixed seed gives the same tables in each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto upTo = [&](uint16_t most) { return static_cast<uint16_t>(1 + random() % most); };
    for (const char* rule : {"L;P0Q=2;Om1;", "L;P0Q=3;Om1;", "L;P0Q=2;%m50;"}) {
        shop.Offer(rule);
        // Replaces the record that Offer has just written by one that ends at 18:59: hour 18 is
        // within it and hour 19 is not.
        shop.Put<PromotionRecord>(40, "Happy hour", [](PromotionRecord& promotion) {
            promotion.Active = promotion.Automatic = 1;
            promotion.Weekdays = 127;
            promotion.LastDay = 1231;
            promotion.EndTime = 1859;
        });
        for (int table = 0; table < 50; table++) {
            setHour(18);
            TrackRecord bill = Bill({Item(upTo(5), upTo(3)), Item(upTo(5), upTo(3)), Item(upTo(5), upTo(3))});
            order(bill);
            SCOPED_TRACE(rule + Listed(bill));
            // Both copies lose the same line. The first does so within the hour and is promoted
            // anew, which gives the total to compare with. The other does so at 19 with a late
            // item of 700 on it, and there the void alone has to reach that total plus 700.
            TrackRecord later = bill;
            const int line = upTo(3) - 1;
            TakeBackLine(bill, line);
            Promote(bill);
            setHour(19);
            const TrackRow late = Item(7);
            InsertRows(later, later.RowCount, {&late, 1});
            order(later);
            TakeBackLine(later, line);
            EXPECT_EQ(later.RunningTotal, bill.RunningTotal + 700) << Listed(later);
        }
    }
    setHour(18);
    // Two at 500 with half off one. When one goes back, the late 300 must not take its place in
    // the pair, so both remaining items are paid in full.
    TrackRecord bill = Bill({Item(5), Item(5)});
    order(bill);
    setHour(19);
    const TrackRow late = Item(3);
    InsertRows(bill, bill.RowCount, {&late, 1});
    order(bill);
    TakeBackLine(bill, 0);
    EXPECT_EQ(bill.RunningTotal, 500 + 300) << "what is ordered late earns nothing";

    setHour(18);
    bill = Bill({Item(5, 3)});
    order(bill);
    setHour(19);
    const TrackRow alike = Item(5, 2);
    InsertRows(bill, bill.RowCount, {&alike, 1});
    order(bill);
    Track_FoldEqualLines(bill);
    TakeBackLine(bill, 0);
    // Four pieces stay, but only the pair ordered in time earns its 250. If the late pieces
    // counted, there would be two pairs and 500 off.
    EXPECT_EQ(bill.RunningTotal, 4 * 500 - 250) << "nor when it is in one line with the odd one" << Listed(bill);
}

TEST(PromotionEngine, AFidelityCardOfTheLevelEarnsPoints) {
    PromotionShop shop;
    shop.Offer("X;P0A]100;P*100;", 2);
    shop.Put<CardRecord>(3, "Card", [](CardRecord& card) {
        card.Type = CardType::Fidelity;
        card.Rank = 2;
    });
    TrackRecord bill = Bill({Item(2), Item(5)});
    bill.PromotionCard = 3;
    Promote(bill);
    // One point for each full 100 of the 700 on the bill.
    EXPECT_EQ(bill.Points, 7);
    // The line costs 18666 after 15 percent. Taken as one sum that makes 186 points; piece by
    // piece it is 4666 each, so 46 points four times, or 184.
    for (const auto& [rule, points] : {std::pair("X;P0A]100;P*100;", 186), {"X;P0Q=1;P*100;", 4 * 46}}) {
        shop.Offer(rule, 2);
        bill = Bill({Row(RowType::Item, 1, 21960, 4), Row(RowType::PercentDiscount, 1, 0, 1500)});
        bill.PromotionCard = 3;
        Promote(bill);
        EXPECT_EQ(bill.Points, points);
        EXPECT_EQ(bill.RunningTotal, 18666) << "cut into pieces, the line would cost a cent less: " << Listed(bill);
    }
}

TEST(PromotionEngine, SeveralForOnePriceCostTheSameHoweverTheyWereTyped) {
    PromotionShop shop;
    shop.Offer("L;P1_P2:9Q=3;FM700;"); // a soup and two plates
    // Starts in ascending order, which next_permutation needs to go through all 120 orders. The
    // bundle must take the soup with the plates of 500 and 600 each time, leaving 200 and 300 at
    // full price.
    std::array<uint16_t, 5> typed{1, 2, 3, 5, 6};
    do {
        TrackRecord bill = Bill({Item(typed[0]), Item(typed[1]), Item(typed[2]), Item(typed[3]), Item(typed[4])});
        Promote(bill);
        EXPECT_EQ(bill.RunningTotal, 700 + 200 + 300) << Listed(bill);
    } while (std::ranges::next_permutation(typed).found);
}

TEST(PromotionEngine, FiftyCopiesForOnePriceTakeNoLineEach) {
    PromotionShop shop;
    shop.Offer("L;P1Q=50;FM2450;");
    TrackRecord bill = Bill({Item(1, 60)});
    Promote(bill);
    // Fifty at 100 for 2450 leave 2550 to take off. That needs 26 pieces, as 25 are worth only
    // 2500 and a row can't go below zero. So 24 of the fifty stand in front untouched, and the 10
    // beyond them aren't in the bundle.
    EXPECT_EQ(Listed(bill), "24 x #1 2400, 26 x #1 2600, 1 x #40 2550, 10 x #1 1000");
}

TEST(PromotionEngine, WhatGivesNothingLeavesThePiecesToTheNextPromotion) {
    PromotionShop shop;
    shop.PutRecord(40);
    shop.PutRecord(41);
    for (const char* first : {"40;X;P0A]100;P*100;", "40;X;P0Q=2;FM5000;"}) { // points without a card, a dear bundle
        PromotionRules_Save({PromotionRule_Parse(first).value(), PromotionRule_Parse("41;X;P0Q=1;%*50;").value()});
        TrackRecord bill = Bill({Item(2), Item(5)});
        Promote(bill);
        // Half of 700: the first rule gave nothing, so it may not keep the two pieces from the
        // second.
        EXPECT_EQ(bill.RunningTotal, 350) << first << Listed(bill);
    }
}

TEST(PromotionEngine, WhoCollectsPointsHasEachOfferAllTheSame) {
    PromotionShop shop;
    shop.PutRecord(40);
    shop.PutRecord(41);
    shop.Put<CardRecord>(3, "Card", [](CardRecord& card) { card.Type = CardType::Fidelity; });
    PromotionRules_Save(
        {PromotionRule_Parse("40;X;P0A]100;P*100;").value(), PromotionRule_Parse("41;X;P2Q=1;%*50;").value()});
    // The same bill with and without a card. Points come first in the rules, but collecting them
    // must not use up the piece that the other rule halves.
    TrackRecord bill = Bill({Item(2), Item(5)}), withCard = bill;
    withCard.PromotionCard = 3;
    Promote(bill);
    Promote(withCard);
    EXPECT_EQ(withCard.RunningTotal, bill.RunningTotal) << Listed(withCard);
    EXPECT_GT(withCard.Points, 0) << "for the rest";
}

TEST(PromotionEngine, TellsWhatIsNearlyReached) {
    PromotionShop shop;
    // The bill has two pieces for 900. A threshold of 1000 counts as near and 1200 doesn't; four
    // pieces are near and five aren't. A limit of 0 or one already passed, such as 850, offers
    // nothing.
    const std::pair<const char*, size_t> cases[] = {{"X;P0A]1000;$@1;", 1}, {"X;P0A]1200;$@1;", 0},
                                                    {"X;P0Q=4;$@1;", 1},    {"X;P0Q=5;$@1;", 0},
                                                    {"X;P0A=0;$@1;", 0},    {"X;P0A=850;$@1;", 0}};
    for (const auto& [rule, offers] : cases) {
        shop.Offer(rule);
        TrackRecord bill = Bill({Item(4), Item(5)});
        EXPECT_EQ(Promote(bill).size(), offers) << rule;
    }
}

TEST(PromotionEngine, ALongBillMakesRoomForWhatItEarns) {
    PromotionShop shop;
    shop.Offer("X;P1Q]1;%*10;");
    TrackRecord bill = Bill({});
    // The two items alternate, so equal rows are never neighbours. A promotion row for each of the
    // 80 would bring the 160 rows to 240, so Promotions_Reckon has to make room first.
    constexpr int rounds = 80;
    for (int round = 0; round < rounds; round++)
        for (const TrackRow& row : {Item(1), Item(2)}) ASSERT_TRUE(InsertRows(bill, bill.RowCount, {&row, 1}));
    Track_Recompute(bill);
    Promotions_Reckon(bill);
    EXPECT_EQ(bill.RunningTotal, rounds * (90 + 200));
}

TEST(PromotionEngine, ManyPiecesOfOneLineShareWhatTheyEarn) {
    PromotionShop shop;
    constexpr int all = 330;
    const std::pair<const char*, int32_t> cases[] = {
        {"X;P1Q]1;%*10;", 90 * all}, {"X;P1Q=1;Z*90;", 90 * all}, {"X;P1Q=3;Om1;", 22000}, {"L;P1Q=3;Om1;", 22000}};
    for (const auto& [rule, total] : cases) {
        shop.Offer(rule);
        TrackRecord bill = Bill({Item(1, all)});
        for (int run = 0; run < 2; run++) {
            Promote(bill);
            EXPECT_EQ(bill.RunningTotal, total) << rule << ": " << Listed(bill);
        }
        // Read before the void, which removes the first line.
        const int left = all - bill.Row[0].Quantity;
        Track_Mark(bill, 0, true);
        EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 0), RowChange::Done);
        Promote(bill);
        // The tolerance is for the pieces left over from a group of three. Two of them cost 200,
        // but their share of the average is only 133.
        EXPECT_NEAR(bill.RunningTotal, total * left / all, 67) << rule << ": " << Listed(bill);
    }
}

TEST(PromotionEngine, EqualLinesThatBecomeOneKeepThePriceBefore) {
    PromotionShop shop;
    shop.Offer("X;P1Q=1;Z*90;");
    TrackRecord bill = Bill({Item(1), Item(1)});
    Promote(bill);
    Track_FoldEqualLines(bill);
    EXPECT_EQ(bill.RunningTotal, 180);
    // Copied while the offer is still on, so the price before has to come through both ways:
    // dropped from the folded line, and dropped after that line was split.
    TrackRecord cut = bill;
    Track_DropPromotionRows(bill);
    EXPECT_EQ(Listed(bill), "2 x #1 200");
    EXPECT_EQ(Track_SplitRowQuantity(cut, 0, 1, false), RowSplit::Done);
    Track_DropPromotionRows(cut);
    EXPECT_EQ(Listed(cut), "1 x #1 100, 1 x #1 100");
}

TEST(PromotionEngine, PointsOfEqualPiecesAddUp) {
    PromotionShop shop;
    shop.Offer("X;P1Q=1;P*50;");
    shop.Put<CardRecord>(3, "Card", [](CardRecord& card) { card.Type = CardType::Fidelity; });
    for (const int pieces : {1, 330}) {
        TrackRecord bill = Bill({Item(1, pieces), Item(1)});
        bill.PromotionCard = 3;
        EXPECT_TRUE(Promotions_Reckon(bill));
        // Each piece of 100 earns 2 points at one per 50, so 331 pieces make 662. The sum must be
        // the same after folding, when one row carries the points of many pieces.
        EXPECT_EQ(bill.Points, 2 * (pieces + 1));
        Track_FoldEqualLines(bill);
        Track_Recompute(bill);
        EXPECT_EQ(bill.Points, 2 * (pieces + 1)) << Listed(bill);
    }
}

TEST(PromotionEngine, ABillWithoutRoomStaysAsItIs) {
    PromotionShop shop;
    shop.Offer("X;P0Q]1;%*10;");
    TrackRecord bill = Bill({});
    TrackRow line = Item(1);
    for (int lines = 0; lines < 104; lines++) { // of 210 rows nobody could pay it
        ASSERT_TRUE(InsertRows(bill, bill.RowCount, {&line, 1}));
        line.Amount++; // or they would become one
    }
    const std::string before = Listed(bill);
    EXPECT_FALSE(Promotions_Reckon(bill));
    EXPECT_FALSE(Promotions_GiveUnseen(bill));
    // Both calls refuse, and a refusal must leave no trace: neither some of the promotions nor
    // folded rows.
    EXPECT_EQ(Listed(bill), before);
}

} // namespace
