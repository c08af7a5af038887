/*
 * Follows what is taken back from a bill after the kitchen has heard of it. Registering a round
 * compares Quantity with RoundQuantity and writes the difference to the Events of the bill, under
 * a head that has IsRound set. The tests fill one Bill through Add, register, and then look at the
 * log, undo its last event or have a dish made again. Where several rounds follow each other, the
 * test plays the kitchen: it sets KitchenKnows on the events and RoundHeader to 0, so that the
 * next round opens a head of its own.
 */
#include "bill/OrderRounds.h"

#include "data/bill/OrderEvents.h"
#include "data/records/TrackSetups.h"
#include "sale/order/OrderShop.h"

#include <gtest/gtest.h>

#include <cstring>
#include <map>

namespace {

// A new object is made for each test, so Bill starts with no rows and no events.
class OrderRounds : public testing::Test {
protected:
    // The kitchen has been told of the quantity sent; now there is less of it.
    TrackRow& Add(RowType type, uint16_t item, uint16_t left, uint16_t sent, uint32_t amount) {
        // The reference points into the array of the bill and stays good when further rows are
        // added.
        TrackRow& row = Bill.Row[Bill.RowCount++];
        row = {};
        row.Type = type;
        row.Item = item;
        row.Quantity = left;
        row.RoundQuantity = sent;
        row.Amount = amount;
        row.Sent = 1;
        return row;
    }
    RoundResult Register(bool onlyNew = false) { return Track_RegisterOrderRound(Bill, Bill.RowCount, onlyNew); }

    OrderShop Shop;
    TrackRecord Bill{};
};

} // namespace

TEST_F(OrderRounds, NotesWhatWasTakenBackWithItsCondiments) {
    Add(RowType::Item, Steak, 1, 3, 1800);
    Add(RowType::ItemSurcharge, Extra, 1, 2, 50).OnScale = 1; // no weight, though the steak has one
    Add(RowType::Item, Coffee, 2, 2, 240);                    // nothing taken back
    // Its own quantities differ, but the coffee before it has lost nothing, so this gives no
    // event. Three remain: the head, the steak and the steak's surcharge.
    Add(RowType::ItemSurcharge, Extra, 1, 2, 50);
    Bill.CurrentOperator = 7;
    Bill.RoundReason = 4;

    EXPECT_EQ(Register(), RoundResult::Registered);
    ASSERT_EQ(Bill.EventCount, 3);
    EXPECT_TRUE(Bill.Events[0].IsRound);
    EXPECT_EQ(Bill.Events[0].Operator, 7);
    EXPECT_EQ(Bill.Events[1].Item, Steak);
    EXPECT_EQ(Bill.Events[1].Quantity, 2);
    // The one steak that is left costs 1800, so two taken back are 3600. Its surcharge of 50 goes
    // back with both of them, which makes 100.
    EXPECT_EQ(Bill.Events[1].Amount, 3600u);
    EXPECT_EQ(Bill.Events[1].Reason, 4);
    EXPECT_EQ(Bill.Events[2].Item, Extra);
    EXPECT_EQ(Bill.Events[2].Amount, 100u);
    EXPECT_TRUE(Bill.Ordered);

    EXPECT_EQ(Register(), RoundResult::NothingToSend); // each is told once
    // Row 2 is the coffee. It adds an event and its surcharge another: 3 + 2 = 5, without a second
    // head.
    Bill.Row[2].Quantity = 0;
    EXPECT_EQ(Register(), RoundResult::Registered);
    EXPECT_EQ(Bill.EventCount, 5); // still the same round
    EXPECT_FALSE(Bill.Events[3].IsRound);
}

TEST_F(OrderRounds, WhatDoesNotFitWaitsForTheNextRound) {
    // Almost full: a head and one event for each of the first four coffees make 20 + 1 + 4 = 25.
    Bill.EventCount = 20;
    for (int i = 0; i < 8; ++i) Add(RowType::Item, Coffee, 0, 1, 120);
    EXPECT_EQ(Register(), RoundResult::Registered);
    EXPECT_EQ(Bill.EventCount, EventRoom);
    // Row 3 is settled, as its RoundQuantity has come down to its Quantity. Row 4 keeps the
    // difference, so a later round can still find it.
    EXPECT_EQ(Bill.Row[3].RoundQuantity, 0);
    EXPECT_EQ(Bill.Row[4].RoundQuantity, 1);

    const TrackRecord before = Bill;
    EXPECT_EQ(Register(), RoundResult::DoesNotFit);
    // Compares the bytes of the whole bill, so a refused round can't leave a change behind in a
    // field that no check names.
    EXPECT_EQ(std::memcmp(&before, &Bill, sizeof(Bill)), 0);
}

TEST_F(OrderRounds, DishesThatAreTakenBackOneByOneAreTheirWaitersAndLeaveRoomForMore) {
    TrackRow& dish = Add(RowType::Item, Steak, 30, 0, 30 * 1800);
    // The undo further down works on the marked row and refuses one that was never saved.
    dish.Saved = dish.Marked = 1;
    dish.PrinterMask = Bill.PrintedMask = 1; // its item has moved since
    Bill.SavedRowCount = 1;
    constexpr uint16_t anna = 7, ben = 8;
    std::map<uint16_t, int> taken;
    // Nineteen rounds with a head and an event each would be 38 entries, more than the log holds.
    // Former ones have to be joined, but not across waiters: Ben takes back one, in round 12.
    for (int i = 0; i < 19; ++i) {
        Bill.CurrentOperator = i == 12 ? ben : anna;
        taken[Bill.CurrentOperator]++;
        // The kitchen knows the quantity from before this step, so each round takes back exactly
        // one piece.
        dish.RoundQuantity = dish.Quantity;
        dish.Quantity -= 1;
        dish.Amount -= 1800;
        ASSERT_EQ(Register(), RoundResult::Registered) << i;
        if (i == 15) {
            // The last event hasn't been passed on yet, so it can be undone. The one before it
            // has, and the second call must refuse.
            EXPECT_TRUE(Track_UndoLastRoundItem(Bill));
            EXPECT_FALSE(Track_UndoLastRoundItem(Bill)) << "the kitchen knows of the others";
            taken[anna]--;
        }
        // Heads are left out, and an event that was already known stays known.
        for (OrderEvent& event : std::span(Bill.Events, Bill.EventCount)) event.KitchenKnows |= !event.IsRound;
        Bill.RoundHeader = 0;
    }
    // The log is subtracted from the test's own count: 17 for Anna after the undo, 1 for Ben. An
    // event under some other waiter would add a key to the map and fail the comparison.
    for (const TakenBack& event : OrderEvents(Bill)) taken[event.Waiter] -= event.Quantity;
    EXPECT_EQ(taken, (std::map<uint16_t, int>{{anna, 0}, {ben, 0}}));
    for (const OrderEvent& event : std::span(Bill.Events, Bill.EventCount))
        EXPECT_EQ(event.HasMoved, event.IsRound) << "only the round tells it";
}

TEST_F(OrderRounds, AFeastMayHaveFewerGuestsEachDay) {
    constexpr uint16_t first = 100, dishes = 7, guests = 30, days = 6;
    for (uint16_t i = 0; i < dishes; ++i) Add(RowType::Item, first + i, guests, 0, guests * 100u).Saved = 1;
    Bill.SavedRowCount = dishes;
    for (int day = 0; day < days; ++day) {
        Bill.CurrentOperator = day == 1 ? 8 : 7;
        // Has to come before the check for room: six days with a head and seven dishes each would
        // be 48 entries.
        Track_FoldFormerRounds(Bill);
        for (TrackRow& row : Rows(Bill)) {
            row.RoundQuantity = row.Quantity;
            row.Quantity -= 2;
            row.Amount -= 200;
        }
        ASSERT_TRUE(Track_HasRoomForRound(Bill, dishes)) << "day " << day;
        ASSERT_EQ(Register(), RoundResult::Registered);
        for (OrderEvent& event : std::span(Bill.Events, Bill.EventCount)) event.KitchenKnows |= !event.IsRound;
        Bill.RoundHeader = 0;
    }
    std::map<std::pair<uint16_t, uint16_t>, std::pair<int, int>> taken;
    for (const TakenBack& event : OrderEvents(Bill)) {
        auto& [pieces, amount] = taken[{event.Waiter, event.Item}];
        pieces += event.Quantity;
        amount += event.Amount;
    }
    // Waiter 8 has one day, so 2 pieces for 200 of each dish. Waiter 7 has the other five, so 10
    // pieces for 1000.
    for (const auto& [of, sum] : taken)
        EXPECT_EQ(sum, of.first == 8 ? std::pair(2, 200) : std::pair(10, 1000)) << of.second;
    // Two waiters times seven dishes, 14 entries: no dish is lost and none is booked to someone
    // else.
    EXPECT_EQ(taken.size(), 2 * dishes);
}

TEST_F(OrderRounds, ABowlWithManyToppingsIsMadeOtherwiseAsOftenAsItsGuestsCall) {
    constexpr uint16_t bowl = 100, toppings = 8, withTuna = 2, calls = 6;
    Add(RowType::Item, bowl, 1, 0, 1250).Saved = 1;
    for (uint16_t i = 0; i < toppings; ++i) Add(RowType::Addition, i + 1, 1, 0, i + 1 == withTuna ? 100 : 0).Saved = 1;
    Bill.SavedRowCount = Bill.RowCount;
    const TrackRecord served = Bill;
    for (int call = 0; call < calls; ++call) {
        Track_FoldFormerRounds(Bill);
        ASSERT_EQ(Track_MakeAgain(Bill, 0, Bill.RowCount), RoundResult::Registered) << "call " << call;
        // Strictly less than the room, since a log filled to the brim could have dropped part of
        // the bowl unnoticed.
        ASSERT_LT(Bill.EventCount, EventRoom) << "the cook reads all of it";
        for (OrderEvent& event : std::span(Bill.Events, Bill.EventCount)) event.KitchenKnows |= !event.IsRound;
        Bill.RoundHeader = 0;
        // Puts back the rows alone. The events stay, so the log has to cope with all six calls.
        std::ranges::copy(served.Row, Bill.Row);
    }
}

TEST_F(OrderRounds, TheLastEventGoesBackToItsRow) {
    Add(RowType::Item, Steak, 1, 3, 1800);
    Add(RowType::Addition, 1, 1, 0, 150); // its sauce
    TrackRow& weight = Add(RowType::ItemSurcharge, Extra, 1, 0, 0);
    weight.OnScale = weight.Weighed = 1;
    weight.Measure = 200;
    Register();
    EXPECT_FALSE(Track_UndoLastRoundItem(Bill)); // no row is marked
    Bill.Row[0].Marked = 1;
    EXPECT_FALSE(Track_UndoLastRoundItem(Bill)) << "a new line has lost nothing yet";
    Bill.Row[0].Saved = 1;
    Bill.SavedRowCount = 2;
    // The event remembers 1800 a piece, and a line at 1000 is not the one it came from.
    Bill.Row[0].Amount = 1000;
    EXPECT_FALSE(Track_UndoLastRoundItem(Bill)) << "it was ordered at another price";
    Bill.Row[0].Amount = 1800;
    // From 1 piece back to 3, and what belongs to the steak grows along: the price from 1800 to
    // 5400, the sauce from 150 to 450, the weight from 200 to 600.
    EXPECT_TRUE(Track_UndoLastRoundItem(Bill));
    EXPECT_EQ(Bill.Row[0].Quantity, 3);
    EXPECT_EQ(Bill.Row[0].Amount, 5400u);
    EXPECT_EQ(Bill.Row[1].Amount, 450u);
    EXPECT_EQ(weight.Measure + 0, 600);
    EXPECT_EQ(Bill.EventCount, 0);
    EXPECT_EQ(Bill.RoundHeader, 0); // the next round gets a head of its own
}

TEST_F(OrderRounds, WhatWasTakenBackOfADishIsNoneOfThoseThatAreMadeOtherwise) {
    constexpr uint16_t rare = 1, wellDone = 4;
    Add(RowType::Item, Steak, 2, 3, 3600);
    Add(RowType::Instruction, wellDone, 1, 1, 0);
    Register();
    // The same item at the same price, 5400 / 3 = 1800, so only what follows it can tell it from
    // the line that lost a piece.
    TrackRow& other = Add(RowType::Item, Steak, 3, 2, 5400); // the kitchen hasn't heard of the third one
    other.Marked = 1;
    TrackRow& how = Add(RowType::Instruction, wellDone, 1, 0, 0);
    Add(RowType::Addition, 1, 1, 0, 450); // a sauce
    for (TrackRow& row : Rows(Bill)) row.Saved = 1;
    Bill.SavedRowCount = Bill.RowCount;
    EXPECT_FALSE(Track_UndoLastRoundItem(Bill));
    // Takes the sauce off again. The instruction alone is then compared: rare doesn't fit the
    // event, well done does.
    --Bill.RowCount;
    how.Item = rare;
    EXPECT_FALSE(Track_UndoLastRoundItem(Bill));
    how.Item = wellDone;
    EXPECT_TRUE(Track_UndoLastRoundItem(Bill));
    EXPECT_EQ(other.Quantity, 4);
    // Rises along with Quantity, from 2 to 3, so the one piece the kitchen hasn't heard of is
    // still exactly one: 4 - 3.
    EXPECT_EQ(other.RoundQuantity, 3);
}

TEST_F(OrderRounds, APrinterThatItsTableLeavesOutHasNotHeardOfADish) {
    enum : uint32_t { Kitchen = 1, Pass = 4 };
    Shop.Put<PluRecord>(Steak, "Steak", [](PluRecord& item) { item.PrinterMask = Kitchen | Pass; });
    Shop.Put<TrackSetupRecord>(1, "Parcel", [](TrackSetupRecord& kind) { kind.DisabledPrinters = Pass; });
    TrackRow& dish = Add(RowType::Item, Steak, 2, 0, 3600);
    dish.Sent = 0; // the kitchen had no paper
    dish.Saved = Bill.SavedRowCount = 1;
    // The Pass bit alone doesn't make the dish part of a round. Adding the Kitchen bit below turns
    // the answer, with nothing else changed.
    dish.PrinterMask = Pass;
    EXPECT_TRUE(Row_IsToBeMade(Bill, dish));
    EXPECT_FALSE(Row_IsOfRound(Bill, 0));
    dish.PrinterMask = Kitchen | Pass;
    EXPECT_TRUE(Row_IsOfRound(Bill, 0));
}

TEST_F(OrderRounds, ADishThatIsMadeAgainIsKnownUntilTheLogIsForgotten) {
    Add(RowType::Item, Steak, 1, 0, 1800).Saved = 1;
    EXPECT_EQ(Track_MakeAgain(Bill, 0, 1), RoundResult::Registered);
    // The row itself doesn't hold this; the answer comes from the log and is gone once EventCount
    // is 0.
    EXPECT_TRUE(Row_GuestKnows(Bill, Bill.Row[0]));
    Bill.EventCount = 0; // new rows begin another bill
    EXPECT_FALSE(Row_GuestKnows(Bill, Bill.Row[0]));
}
