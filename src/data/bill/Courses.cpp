/*
 * Keeps the course rows of a bill in order and decides which dishes wait and which go to the
 * kitchen. A course row heads the rows up to the next one, while each row also carries its course
 * number, and the two can differ. That a course was called is noted either in the Amount of its
 * head or in the CallState of the rows below. Track_ExpandCalledCourses turns the first form into
 * the second before rows are moved, and Track_FoldCalledCourses turns it back afterwards.
 */
#include "data/bill/Courses.h"

#include "data/bill/BillNumbers.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/system/SetupRecord.h"

namespace {

bool IsCourse(const TrackRow& row) { return Is(row, RowType::Course); }
// To be asked of course rows only: their Amount holds a state, not money.
bool IsCalled(const TrackRow& row) { return row.Amount == CourseCalled; }
bool Waits(const TrackRow& row) { return row.OnHold && !Is(row, RowType::Payment); }
bool IsServed(const TrackRow& row) { return RowTypes{RowType::Item, RowType::Menu}(row); }

// CalledCourses has bits for courses 1 to 16, course 1 in bit 0. A head with another number is
// marked in its Amount alone.
void Call(TrackRecord& bill, TrackRow& head) {
    head.Amount = CourseCalled;
    if (head.Item >= 1 && head.Item <= 16) bill.CalledCourses |= 1u << (head.Item - 1);
}

// The rows of a course, without its head.
std::span<TrackRow> Below(TrackRecord& bill, int head) {
    // The run ends at the next head or the end of the bill: with heads at 2 and 6, end is 6 and
    // the span holds the rows 3 to 5. It is empty if the next head follows at once.
    const int end = EndOfRun(bill, head, [](const TrackRow& row) { return !IsCourse(row); });
    return Rows(bill).subspan(head + 1, end - head - 1);
}

} // namespace

TrackRow CourseRow(int course) {
    TrackRow row{};
    row.Type = RowType::Course;
    row.Item = static_cast<uint16_t>(course);
    row.Quantity = 1;
    row.Course = course;
    return row;
}

TrackRow CourseRow(const TrackRecord& bill, int course) {
    TrackRow head = CourseRow(course);
    head.OnHold = Track_CourseWaits(bill, course);
    if (Setup().AutoLevelCourse && course && !head.OnHold) head.Amount = CourseCalled; // the guests are past it
    return head;
}

// The head goes before the first one with a higher number, else to the end: 2 comes between 1 and
// 3, behind the dishes of 1. The course fields of the bill change only once the row is in.
bool Track_InsertCourseSeparator(TrackRecord& bill, uint8_t course, bool called) {
    TrackRow head = CourseRow(bill, course);
    if (called) head.Amount = CourseCalled;

    const int next = FindRow(bill, [&](const TrackRow& row) { return IsCourse(row) && row.Item > course; });
    if (!InsertRows(bill, next >= 0 ? next : bill.RowCount, {&head, 1}, JoinedRows)) return false;
    bill.CurrentCourse = course;
    if (bill.HoldFrom == 0) bill.HoldFrom = course;
    if (course > bill.CourseCount) bill.CourseCount = course;
    return true;
}

int Track_CollapseCourseSeparators(TrackRecord& bill) {
    int at = 0, fresh = 0;
    // DropRows changes the bill while the test still has to look at the following row, so that is
    // read from a copy.
    const TrackRecord before = bill;
    DropRows(bill, [&](const TrackRow& row) {
        // Counted up first, so at is the index of the next row. Of head 1, head 2, a dish and head
        // 3, the first goes because a head follows, and the last because nothing does.
        ++at;
        const bool isEmpty = IsCourse(row) && (at == before.RowCount || IsCourse(before.Row[at]));
        if (isEmpty) fresh += row.Fresh;
        return isEmpty;
    });
    return fresh;
}

int Track_TidyCourseSeparators(TrackRecord& bill) {
    int fresh = Track_CollapseCourseSeparators(bill);

    // What stands before the first item has nothing left that it applies to.
    constexpr RowTypes loose = AdjustmentRows + RowTypes{RowType::Subtotal, RowType::Payment};
    // Starting from -1, the run begins with row 0, so end is also the number of rows before the
    // first item.
    const int end = EndOfRun(bill, -1, loose + RowTypes{RowType::Course});
    uint8_t course = 0;
    for (TrackRow& row : Rows(bill).first(end)) {
        if (IsCourse(row)) bill.CourseCount = course = row.Item & 15;
        row.Course = course;
    }
    int at = 0;
    DropRows(bill, [&](const TrackRow& row) {
        // Relies on being asked once for each row, in order. Behind end, the same types of rows
        // stay.
        const bool isLoose = at++ < end && loose(row);
        if (isLoose) fresh += row.Fresh;
        return isLoose;
    });
    return fresh;
}

// The last head of the course decides. Without one HoldFrom does: if it is 2, course 1 goes at
// once, 2 and 3 wait.
bool Track_CourseWaits(const TrackRecord& bill, int course) {
    if (!Setup().AutoLevelCourse || course == 0) return false;
    const int head = FindRowBack(bill, [=](const TrackRow& row) { return IsCourse(row) && row.Course == course; });
    return head >= 0 ? bill.Row[head].OnHold : course >= bill.HoldFrom;
}

// In detail means: with what the kitchen has, and the menus that it is part of.
void Track_OrderCourse(TrackRecord& bill, int head) {
    const uint8_t course = bill.Row[head].Course;
    for (TrackRow& row : Rows(bill)) { // some of it may stand behind later courses
        const bool isBehind = &row >= &bill.Row[head];
        // Held rows of the course are due wherever they stand. With LevelCourseDetail, those from
        // the head on are sent again too, unless they are marked as called.
        const bool isDue = row.OnHold || (isBehind && Setup().LevelCourseDetail && row.CallState != CourseCall::Called);
        if (!isDue || row.Course != course || Is(row, RowType::Payment)) continue;
        row.OnHold = row.Sent = 0;
        for (TrackRow& menu : Rows(bill)) {
            // Group 0 means not linked, and would otherwise join all such rows. Parts are bits: 5
            // and 4 have one in common, 5 and 2 have none.
            const bool isPart = row.LinkGroup && menu.LinkGroup == row.LinkGroup && (menu.Parts & row.Parts);
            if (isPart && Is(menu, RowType::ComboMenu)) menu.Sent = 0;
        }
    }
    // Comes last, because menus follow the OnHold of dishes that has just been cleared.
    Track_HoldMenus(bill);
}

// Menus that were sent keep their state. One without any dish on the bill doesn't wait.
void Track_HoldMenus(TrackRecord& bill) {
    for (TrackRow& menu : Rows(bill)) {
        if (!Is(menu, RowType::Menu) || menu.Sent || MenuNumber(menu) == 0) continue;
        const int first = FindRow(bill, [&](const TrackRow& dish) {
            return Is(dish, RowType::Item) && MenuNumber(dish) == MenuNumber(menu);
        });
        menu.OnHold = first >= 0 && bill.Row[first].OnHold;
    }
}

void Track_OrderHeld(TrackRecord& bill) {
    const bool isOther = IsSplitPart(bill) && PartOf(bill.Number) > 1;
    for (TrackRow& row : Rows(bill)) {
        // With a SeatFilter of 2, rows of seat 2 and those of no seat are paid; with 0 all are.
        const bool isPaid = bill.SeatFilter == 0 || row.Seat == 0 || row.Seat == bill.SeatFilter;
        if (isPaid && !isOther && IsCourse(row) && row.Amount == CourseRecalled) { // its cooks were told to wait
            row.Amount = CourseFired;
            row.PrinterMask = row.Sent = 0;
            bill.OrderDue = bill.Changed = 1;
        }
        if (!isPaid || !Waits(row)) continue;
        row.OnHold = 0;
        // Marked as sent without setting OrderDue, or each part would order the shared row once
        // more.
        if (isOther && row.ExtraSelection) { // the first part orders what all share
            row.Sent = 1;
            row.PrinterMask = 0; // none has printed it yet
            continue;
        }
        bill.OrderDue = bill.Changed = 1;
    }
}

bool Track_HasMoreThanCourses(const TrackRecord& bill) { return AnyRow(bill, std::not_fn(IsCourse)); }

uint8_t Track_CourseMask(const TrackRecord& bill) {
    uint8_t mask = 0;
    for (const TrackRow& row : Rows(bill)) {
        // The mask is a byte, so courses above 8 are left out. Courses 1 and 3 give 5.
        if (IsCourse(row) && row.Item >= 1 && row.Item <= 8) mask |= 1u << (row.Item - 1);
    }
    return mask;
}

bool Track_AllCoursesCalled(const TrackRecord& bill) {
    // The first test is needed because a bill without courses would otherwise count as called.
    return AnyRow(bill, IsCourse) && !AnyRow(bill, [](const TrackRow& row) { return IsCourse(row) && !IsCalled(row); });
}

// pending is the latest head with no uncalled item found below it yet. The next head confirms it;
// the last head has none after it and is confirmed behind the loop.
void Track_MarkCoursesCalled(TrackRecord& bill) {
    TrackRow* pending = nullptr;
    for (TrackRow& row : Rows(bill)) {
        if (IsServed(row) && row.CallState != CourseCall::Called) pending = nullptr;
        if (!IsCourse(row)) continue;
        if (pending) Call(bill, *pending);
        pending = IsCalled(row) || row.OnHold ? nullptr : &row; // its dishes may still come
    }
    if (pending) Call(bill, *pending);
}

void Track_ExpandCalledCourses(TrackRecord& bill) {
    for (int i = 0; i < bill.RowCount; ++i) {
        if (!IsCourse(bill.Row[i]) || !IsCalled(bill.Row[i])) continue;
        bill.Row[i].Amount = 0;
        for (TrackRow& row : Below(bill, i)) row.CallState = CourseCall::Called;
    }
}

void Track_FoldCalledCourses(TrackRecord& bill) {
    for (int i = 0; i < bill.RowCount; ++i) {
        TrackRow& head = bill.Row[i];
        if (!IsCourse(head)) continue;
        const auto rows = Below(bill, i);
        const bool waits = std::ranges::any_of(rows, [](const TrackRow& r) { return IsServed(r) && !r.CallState; });
        const bool called = std::ranges::any_of(rows, [](const TrackRow& r) { return r.CallState != 0; });
        // One uncalled dish is enough to leave the head uncalled. The called ones then keep their
        // CallState, so the kitchen's knowledge of them isn't lost.
        if (waits || !called) {
            head.OnHold |= std::ranges::any_of(rows, Waits); // at one of the tables it wasn't called yet
            continue;
        }
        head.Amount = CourseCalled;
        head.OnHold = 0; // or what is added would wait for a call that has been
        for (TrackRow& row : rows) {
            // Rows from the first one of another course on keep their own mark, as this head
            // doesn't speak for them.
            if (row.Course != head.Course) break;
            row.CallState = CourseCall::None;
        }
    }
}
