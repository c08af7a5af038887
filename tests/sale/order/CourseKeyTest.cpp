/*
 * Checks what the course key does to a bill: open a course, move marked rows to one, or fire the
 * next. Press puts the key and the typed number where Reg_CourseLevelKey finds them through Keys;
 * the answer is its result and the changed Bill. Rows are written straight into the bill, so the
 * tests keep the counts and flags that ordering would otherwise set.
 */
#include "sale/order/CourseKey.h"

#include "data/bill/Rows.h"
#include "gui/screen/EventRecord.h"
#include "sale/order/OrderShop.h"

#include <gtest/gtest.h>

namespace {

class CourseKey : public testing::Test {
protected:
    CourseResult Press(uint16_t key, uint32_t typed = 0) {
        Event.KeyId = key;
        Entry.Number = typed;
        return Reg_CourseLevelKey(Keys);
    }
    // Returns the bill's own row, so callers can add Sent, OnHold or Amount. Fields not set here
    // keep what the row held before.
    TrackRow& Add(RowType type, uint16_t item, uint8_t course) {
        TrackRow& row = Bill.Row[Bill.RowCount++];
        row.Type = type;
        row.Item = item;
        row.Quantity = 1;
        row.Course = course;
        return row;
    }
    // Flag and count have to change together, as the bill holds both.
    void Mark(int row) {
        Bill.Row[row].Marked = 1;
        ++Bill.MarkedCount;
    }
    // Tests rely on the indexes: heads at 0 and 2, soup at 1, steak at 3.
    void TwoCourses() {
        Add(RowType::Course, 1, 1);
        Add(RowType::Item, Soup, 1).Sent = 1;
        Add(RowType::Course, 2, 2);
        Add(RowType::Item, Steak, 2).Sent = 1;
        Bill.CourseCount = 2;
    }

    OrderShop Shop;
    TrackRecord Bill{};
    RegEntry Entry{};
    EventRecord Event;
    // Press fills Event and Entry long after this is built, so it has to work on these members and
    // not on copies.
    Sale Keys{Event, Bill, Entry};
};

} // namespace

TEST_F(CourseKey, CoursesOpenOneAfterTheOther) {
    struct Case {
        uint16_t Key;
        uint32_t Typed;
        CourseResult Result;
        int Course;
    };
    // Three courses are open, so the next is 4 even if 9 is typed. A Course of -1 means that no
    // row was added.
    const Case cases[] = {
        {0, 0, CourseResult::Done, 4},           // the next one
        {0, 9, CourseResult::Done, 4},           // none is left out
        {2, 0, CourseResult::Done, 2},           // back to an earlier one
        {14, 0, CourseResult::Done, 0},          // what is served last
        {HoldAndFire, 0, CourseResult::Done, 4}, // nothing to fire
        {15, 0, CourseResult::Refused, -1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.Key << ", typed " << c.Typed);
        Bill = {};
        Bill.CourseCount = 3;
        EXPECT_EQ(Press(c.Key, c.Typed), c.Result);
        EXPECT_EQ(Bill.RowCount ? Bill.Row[0].Course : -1, c.Course);
        EXPECT_EQ(Bill.ToLastCourse, c.Key == 14);
    }
}

TEST_F(CourseKey, MarkedRowsMoveToTheCourse) {
    TwoCourses();
    Bill.Row[1].Sent = 0;
    Mark(1);
    EXPECT_EQ(Press(2), CourseResult::Done);
    EXPECT_EQ(Bill.MarkedCount, 0);
    // Holds for heads too: no row of the first course may remain once its only dish has left.
    for (const TrackRow& row : Rows(Bill)) EXPECT_EQ(row.Course, 2);

    Mark(FindRow(Bill, [](const TrackRow& row) {
        return row.Type == RowType::Item && row.Item == Steak;
    })); // the kitchen has it
    // A refusal takes the marks away as well, so the next key doesn't act on them.
    EXPECT_EQ(Press(1), CourseResult::Refused);
    EXPECT_EQ(Bill.MarkedCount, 0);
}

TEST_F(CourseKey, FiresTheNextCourse) {
    Shop.Settings([](SetupRecord& settings) { settings.LevelCourseDetail = 1; });
    TwoCourses();
    Add(RowType::Payment, 1, 7).Sent = 1;
    Bill.Row[0].Amount = CourseCalled;

    EXPECT_EQ(Press(HoldAndFire), CourseResult::SendOrder);
    EXPECT_EQ(Bill.Row[2].Amount, CourseFired);
    // One bit for each course, from bit 0: the second is 1 << 1 = 2. The first was called already,
    // so it isn't fired again.
    EXPECT_EQ(Bill.CalledCourses, 2);
    EXPECT_TRUE(Bill.Row[1].Sent);
    EXPECT_FALSE(Bill.Row[3].Sent); // goes to the kitchen again
    EXPECT_TRUE(Bill.Row[4].Sent) << "the deposit stays in the drawer";
    EXPECT_TRUE(Bill.OrderDue);
}

TEST_F(CourseKey, ADishIsMadeWithItsCourseWhereverItStands) {
    Shop.Settings([](SetupRecord& settings) { settings.AutoLevelCourse = 1; });
    for (const uint8_t course : {2, 1, 1}) { // what was added to the first one stands behind the second
        Add(RowType::Course, course, course).OnHold = 1;
        Add(RowType::Item, Soup, course).OnHold = 1;
    }
    Bill.CourseCount = 2;
    // Both ways of releasing the first course start from this same bill: firing it, and pressing
    // key 0 with one of its heads marked.
    const TrackRecord asTyped = Bill;
    EXPECT_EQ(Press(HoldAndFire), CourseResult::SendOrder);
    for (const TrackRow& row : Rows(Bill)) EXPECT_EQ(row.OnHold, row.Course == 2) << "the first course comes first";

    Bill = asTyped;
    Mark(4);
    EXPECT_EQ(Press(0), CourseResult::Done);
    for (const TrackRow& row : Rows(Bill)) EXPECT_EQ(row.OnHold, row.Course == 2);

    // Cleared so that the check below sees the flag set by this press and not by an earlier one.
    Bill.OrderDue = 0;
    Mark(FindRow(Bill, [](const TrackRow& row) { return row.Type == RowType::Item && row.OnHold; }));
    EXPECT_EQ(Press(1), CourseResult::Done);
    EXPECT_EQ(FindRow(Bill, [](const TrackRow& row) { return row.OnHold; }), -1);
    EXPECT_TRUE(Bill.OrderDue) << "the guest wants it with the others";

    Bill = {};
    Add(RowType::Course, 1, 1).Amount = CourseCalled;
    Add(RowType::Item, Soup, 1).Sent = 1;
    Add(RowType::Course, 0, 0);
    Add(RowType::Item, Soup, 0);
    Add(RowType::Course, 2, 2).OnHold = 1;
    Add(RowType::Item, Steak, 2).OnHold = 1;
    EXPECT_EQ(Press(HoldAndFire), CourseResult::SendOrder);
    for (const TrackRow& row : Rows(Bill)) EXPECT_FALSE(row.OnHold) << "what was ordered for no course isn't called";
}

TEST_F(CourseKey, NobodyGetsDessertBeforeTheMainsOfThoseWhoHaveJoinedHim) {
    // The subtotal stands for course 0 and has no dish. Behind it the courses begin again at 1, so
    // the third stands before the second, and the next course has to be found by number over the
    // whole bill.
    for (const uint8_t course : {1, 3, 0, 1, 2}) {
        const bool endsHisDishes = course == 0; // his discount is of them alone
        Add(endsHisDishes ? RowType::Subtotal : RowType::Course, course, course).Amount =
            course == 1 ? CourseCalled : 0;
        if (!endsHisDishes) Add(RowType::Item, Soup, course);
    }
    EXPECT_EQ(Press(HoldAndFire), CourseResult::SendOrder);
    EXPECT_EQ(Bill.CalledCourses, 1 << 1) << "the second";
}
