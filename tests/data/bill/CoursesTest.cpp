#include "data/bill/Courses.h"

#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/promotions/GivenPromotions.h"

#include <gtest/gtest.h>

namespace {

TrackRow Make(RowType type, int course = 0, int callState = 0) {
    TrackRow row{};
    row.Type = type;
    row.Item = course;
    row.Quantity = 1;
    row.Course = course;
    row.CallState = callState;
    return row;
}

TrackRow Called(int course) {
    TrackRow row = CourseRow(course);
    row.Amount = CourseCalled;
    return row;
}

TrackRecord Bill(std::initializer_list<TrackRow> rows) {
    TrackRecord bill{};
    SetRows(bill, {rows.begin(), rows.size()});
    return bill;
}

// Courses as their number, called ones with "!", other rows as the letter of their type.
std::string Listed(const TrackRecord& bill) {
    std::string text;
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::Course))
            text += std::to_string(row.Item) + (row.Amount == CourseCalled ? "!" : "");
        else
            text += static_cast<char>('a' + static_cast<int>(row.Type));
    }
    return text;
}

constexpr RowType I = RowType::Item, D = RowType::PercentDiscount, S = RowType::Subtotal; // g, c, b

} // namespace

TEST(Courses, ANewHeadStandsBeforeTheNextCourse) {
    TrackRecord bill = Bill({CourseRow(1), Make(I, 1), CourseRow(3), Make(I, 3)});
    EXPECT_TRUE(Track_InsertCourseSeparator(bill, 2, true));
    EXPECT_EQ(Listed(bill), "1g2!3g");
    EXPECT_EQ(Track_CourseMask(bill), 7);

    TrackRecord full{};
    full.RowCount = JoinedRows;
    EXPECT_FALSE(Track_InsertCourseSeparator(full, 2, false));
}

TEST(Courses, EmptyOnesAreTidiedAway) {
    const struct {
        std::initializer_list<TrackRow> Rows;
        const char *Tidied, *Collapsed;
    } cases[] = {
        {{CourseRow(1), CourseRow(1), Make(I, 1), CourseRow(2)}, "1g", "1g"},
        {{CourseRow(1), Make(D), Make(I, 1)}, "1g", "1cg"},
        {{Make(S), Make(D), Make(I)}, "g", "bcg"},
        {{Make(I), CourseRow(1), CourseRow(2), Make(I, 2)}, "g2g", "g2g"},
    };
    for (const auto& c : cases) {
        TrackRecord bill = Bill(c.Rows);
        Track_TidyCourseSeparators(bill);
        EXPECT_EQ(Listed(bill), c.Tidied);
        bill = Bill(c.Rows);
        Track_CollapseCourseSeparators(bill);
        EXPECT_EQ(Listed(bill), c.Collapsed);
    }
}

TEST(Courses, ACourseIsCalledWhenTheKitchenHasAllOfIt) {
    TrackRecord bill = Bill({CourseRow(1), Make(I, 1, 2), CourseRow(2), Make(I, 2, 2), Make(I, 2), CourseRow(3)});
    Track_MarkCoursesCalled(bill);
    EXPECT_EQ(Listed(bill), "1!g2gg3!");
    EXPECT_EQ(bill.CalledCourses, 5);

    bill.Row[5].Amount = 0;
    bill.Row[5].OnHold = 1; // its only dish was taken back, and another may come
    Track_MarkCoursesCalled(bill);
    EXPECT_EQ(Listed(bill), "1!g2gg3");
}

TEST(Courses, ItemsRememberACallWhileBillsAreJoined) {
    TrackRecord bill = Bill({Called(1), Make(I, 1), CourseRow(2), Make(I, 2)});
    Track_ExpandCalledCourses(bill);
    EXPECT_EQ(Listed(bill), "1g2g");
    EXPECT_EQ(bill.Row[1].CallState, 2);
    TrackRecord joined = bill;
    Track_FoldCalledCourses(bill);
    EXPECT_EQ(Listed(bill), "1!g2g");
    EXPECT_EQ(bill.Row[1].CallState, 0);

    Track_ExpandCalledCourses(bill);
    bill.Row[0].OnHold = 1; // the other bill's only dish was taken back
    Track_FoldCalledCourses(bill);
    EXPECT_FALSE(bill.Row[0].OnHold) << "nobody calls it again";

    const TrackRow late = Make(I, 1); // the other bill's course was not called
    InsertRows(joined, 2, {&late, 1});
    Track_FoldCalledCourses(joined);
    EXPECT_EQ(Listed(joined), "1gg2g");
}

TEST(RowSearch, ADiscountFindsWhatItIsFor) {
    const auto marked = [](TrackRow row) {
        row.Marked = 1;
        return row;
    };
    const auto linked = [](TrackRow row) {
        row.LinkGroup = 3;
        return row;
    };
    constexpr RowType M = RowType::ComboMenu;
    const struct {
        const char* What;
        std::initializer_list<TrackRow> Rows;
        int Target;
    } cases[] = {
        {"the last item", {Make(I)}, LineBefore},
        {"has one already", {Make(I), Make(D)}, NothingToDiscount},
        {"paid", {Make(I), Make(RowType::Payment)}, NothingToDiscount},
        {"an empty bill", {}, NothingToDiscount},
        {"a part of a menu", {linked(Make(M)), linked(Make(I))}, 0},
        {"a marked discount", {Make(I), marked(Make(D)), Make(I)}, 1},
        {"a marked item", {marked(Make(I)), Make(I), Make(D)}, LineBefore},
        {"a marked item with a discount", {marked(Make(I)), Make(D), Make(I)}, NothingToDiscount},
    };
    for (const auto& c : cases) EXPECT_EQ(Track_FindDiscountTarget(Bill(c.Rows)), c.Target) << c.What;
}

TEST(RowUpkeep, PromotionsGiveTheItemItsPriceBack) {
    TrackRow replaced = Make(RowType::Promotion), chosen = replaced, forBill = replaced;
    replaced.Promo = PromoKind::Replaced;
    replaced.AmountBefore = 500;
    chosen.Locked = 1;
    forBill.Item = BillItem::Discount;
    TrackRecord bill = Bill({Make(I), replaced, chosen, forBill});
    Track_DropPromotionRows(bill);
    EXPECT_EQ(bill.RowCount, 3);
    EXPECT_EQ(bill.Row[0].Amount, 500u);
}

TEST(RowUpkeep, ModifiersStandAtTheirItem) {
    constexpr RowType A = RowType::Addition, M = RowType::ItemSurcharge; // j, w
    TrackRecord bill = Bill({Make(I), Make(A), Make(A), Make(M), Make(I), Make(A)});
    EXPECT_TRUE(Track_OrderModifiersAfterItems(bill));
    EXPECT_EQ(Listed(bill), "gwjjgj");
    EXPECT_FALSE(Track_OrderModifiersAfterItems(bill));

    bill = Bill({Make(I), Make(A), Make(A), Make(M), Make(M), Make(I)});
    Track_OrderAdditionsAfterModifiers(bill);
    EXPECT_EQ(Listed(bill), "gwwjjg");

    const TrackRecord noted = Bill({Make(I), Make(A), Make(RowType::Instruction), Make(M)});
    for (const auto order : {+[](TrackRecord& b) { Track_OrderModifiersAfterItems(b); },
                             +[](TrackRecord& b) { Track_OrderAdditionsAfterModifiers(b); }}) {
        bill = noted;
        order(bill);
        EXPECT_EQ(Listed(bill), "gwjo");
    }
}

TEST(RowUpkeep, TextsOfDroppedRowsMakeRoom) {
    TrackRecord bill = Bill({Make(RowType::Info, 2), Make(RowType::Info, 0)});
    bill.Texts[0].Text[0] = 'a';
    bill.Texts[2].Text[0] = 'c';
    bill.ExtraRecordCount = 3;
    Track_CompactInfoTexts(bill);
    EXPECT_EQ(bill.ExtraRecordCount, 2);
    EXPECT_EQ(bill.Texts[bill.Row[0].Item].Text[0], 'c');
    EXPECT_EQ(bill.Texts[bill.Row[1].Item].Text[0], 'a');
}
