/*
 * Puts bills through the functions that reorder their rows: by course, for print, and by item
 * group. Each test builds a small bill, calls the function and compares the outcome, mostly as the
 * text that Listed makes of the rows. Discounts have to stay behind the item they were entered
 * for. Where a bill may be ordered more than once, a second run over the result must change
 * nothing.
 */
#include "bill/RowOrder.h"

#include "bill/Bills.h"
#include "data/bill/Courses.h"

#include <gtest/gtest.h>

namespace {
const TrackRow Off = Row(RowType::FixedDiscount, 1, 9);
const TrackRow Paid = Row(RowType::Payment, 1, 50);
const TrackRow Subtotal = Row(RowType::Subtotal, 0);
const TrackRow Service = Row(RowType::Promotion, BillItem::RecordSurcharge, 10);
} // namespace

TEST(RowOrder, CoursesStandApartInTheOrderOfEntry) {
    // Rows without a course lead, then courses go by number: entered as 2, none, 1, the first case
    // lists none, 1, 2. A subtotal is a border, so course 1 gets a second head behind it. Heads
    // without a dish disappear.
    const struct {
        std::vector<TrackRow> Rows;
        const char* Ordered;
    } cases[] = {
        {{InCourse(2, Item(1)), InCourse(2, Off), Item(3), InCourse(1, Item(2))},
         "1 x #3 300, course 1, 1 x #2 200, course 2, 1 x #1 100, -9"},
        {{Paid, Item(2), InCourse(1, Item(1))}, "1 x #2 200, paid 50, course 1, 1 x #1 100"},
        {{InCourse(1, Item(1)), Subtotal, Off, Item(2), InCourse(1, Item(3))},
         "course 1, 1 x #1 100, subtotal, -9, 1 x #2 200, course 1, 1 x #3 300"},
        {{CourseRow(0), CourseRow(1), CourseRow(2), InCourse(2, Item(1))}, "course 2, 1 x #1 100"},
        {{InCourse(1, Item(1)), Service, Paid}, "course 1, 1 x #1 100, 1 x #65533 10, paid 50"},
    };
    for (const auto& c : cases) {
        TrackRecord bill = EmptyBill();
        SetRows(bill, c.Rows);
        Track_GroupRowsByCourse(bill);
        EXPECT_EQ(Listed(bill), c.Ordered);
        // This time the bill already has the heads that the first run put in; they must be neither
        // doubled nor moved.
        Track_GroupRowsByCourse(bill);
        EXPECT_EQ(Listed(bill), c.Ordered) << "again";
    }
}

TEST(RowOrder, NothingIsLeftToOrderWhenTheOnlyDishWasTakenBack) {
    for (const std::vector<TrackRow>& rows : {std::vector<TrackRow>{}, {Paid}}) {
        TrackRecord bill = EmptyBill();
        SetRows(bill, rows);
        Track_RegroupBehindMenu(bill);
        EXPECT_EQ(bill.RowCount, rows.size());
    }
}

TEST(RowOrder, WhatFollowsAMenuIsForTheDishThatCompletedItThoughAnotherIsServedLater) {
    // By number, course 3 would close the bill. Item 2 was entered last, so it has to be the last
    // row, where a row added next would follow it.
    TrackRecord bill = Bill({InCourse(3, Item(1)), InCourse(2, Item(2))});
    Track_RegroupBehindMenu(bill);
    EXPECT_EQ(bill.Row[bill.RowCount - 1].Item, 2);
}

TEST(RowOrder, NewCourseHeadsStopWhereTheBillIsFull) {
    TrackRecord bill = EmptyBill();
    // With a head for each of the 14 courses, 205 dishes would need 219 rows. Heads may be left
    // out for want of room, dishes may not.
    for (int i = 0; i < 205; ++i) {
        const TrackRow row = InCourse(1 + i % 14, Item(1));
        InsertRows(bill, i, {&row, 1});
    }
    Track_GroupRowsByCourse(bill);
    EXPECT_EQ(bill.RowCount, RowRoom);
    EXPECT_EQ(std::ranges::count_if(Rows(bill), RowTypes{RowType::Item}), 205);
}

TEST(RowOrder, ACalledCourseStaysCalledUnlessSomeOfItWaitsOrIsCalledNow) {
    const TrackRow plain = CourseRow(1);
    TrackRow called = plain, waits = plain, fired = plain;
    called.Amount = CourseCalled;
    waits.OnHold = 1;
    fired.Amount = CourseFired;
    // Two heads of one course become one, and the third value is what its Amount must be. Fired
    // wins over called in either order, and a head on hold takes the call back, also in either
    // order.
    const std::tuple<TrackRow, TrackRow, uint32_t> cases[] = {
        {called, plain, CourseCalled}, {called, waits, 0},           {waits, called, 0},
        {fired, plain, CourseFired},   {fired, called, CourseFired}, {called, fired, CourseFired}};
    for (const auto& [first, second, left] : cases) {
        TrackRecord bill = Bill({first, InCourse(1, Item(1)), second, InCourse(1, Item(2))});
        Track_GroupRowsByCourse(bill);
        EXPECT_EQ(Listed(bill), "course 1, 1 x #1 100, 1 x #2 200");
        EXPECT_EQ(bill.Row[0].Amount, left);
    }
}

TEST(RowOrder, ThePrintedOrderGoesByGroupThenItem) {
    const BillShop shop; // item n is in group 10 - n
    const TrackRow pair = Row(RowType::PairItem, 20, 500), covers = Row(RowType::Covers, 1, 0, 2);
    TrackRow dish = Item(8);
    dish.Attached = 1;
    TrackRecord bill = Bill({Item(1), Off, pair, dish, dish, Item(9), Item(1, 2), covers, InCourse(1, Item(3))});
    Track_SortRowsForPrint(bill);
    // Item 9 is in group 1 and passes item 1 in group 9. The discount, the pair item and both
    // dishes with Attached set travel behind item 1; by its own group 2, dish 8 would stand above
    // it. The covers rise from near the end to the top, and the dish with a course stays below
    // those without.
    EXPECT_EQ(Listed(bill), "2 x #1 0, 1 x #9 900, 1 x #1 100, -9, 1 x #20 500, 1 x #8 800, 1 x #8 800, 2 x #1 200, "
                            "course 1, 1 x #3 300");
}

TEST(RowOrder, AMenuIsPrintedAboveItsDishesThoughTheyComeFirstByNumber) {
    const BillShop shop; // item n is in group 10 - n, the menu in group 9
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 900), part = Item(4), other = Item(1);
    menu.LinkGroup = part.LinkGroup = other.LinkGroup = 1;
    TrackRecord bill = Bill({Item(2), menu, other, part, Item(5)});
    for (int sent = 0; sent < 2; sent++) {
        Track_SortRowsForPrint(bill);
        // Item 4 is in group 6 and draws its menu up from group 9 to stand right above it. Item 1
        // has the same link but keeps to its own place in group 9, behind item 2 in group 8.
        EXPECT_EQ(Listed(bill), "1 x #5 500, 1 x #21 900, 1 x #4 400, 1 x #2 200, 1 x #1 100");
    }
}

TEST(RowOrder, GroupsAreSortedBetweenSubtotals) {
    const BillShop shop;
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 900), part = Item(1); // the menu is in group 9
    menu.LinkGroup = part.LinkGroup = 200;
    // Without the border of the subtotal, item 4 in group 6 would pass item 3 in group 7. The
    // linked item 1 stays right behind its menu, and the payment stays last.
    TrackRecord bill = Bill({menu, part, Item(3), Off, Item(5), Subtotal, Item(1), Item(4), Paid});
    Track_SortRowsByGroup(bill);
    EXPECT_EQ(Listed(bill),
              "1 x #5 500, 1 x #3 300, -9, 1 x #21 900, 1 x #1 100, subtotal, 1 x #4 400, 1 x #1 100, paid 50");
}
