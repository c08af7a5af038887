/*
 * Turns a press of a course key into one of three things: firing courses, holding marked rows, or
 * opening a course and moving the marked rows into it. Reg_CourseLevelKey chooses by the key and
 * the marks, and when there is nothing to hold or fire it goes on to OpenCourse. A course is a row
 * of its own in the bill, and the rows behind it carry its number too, so a move regroups the
 * bill. Done then brings totals, entry and view up to date.
 */
#include "sale/order/CourseKey.h"

#include "bill/Chronology.h"
#include "bill/OrderRounds.h"
#include "bill/RowOrder.h"
#include "bill/TrackTotals.h"
#include "data/bill/Courses.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/system/FeatureLimits.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/EventRecord.h"
#include "sale/order/LineKeys.h"
#include "sale/order/NextCourse.h"
#include "sale/screen/OrderView.h"
#include "sale/table/SendOrder.h"

#include <algorithm>

namespace {

constexpr uint16_t NoLevel = 0xFFFF;
constexpr int LastCourse = 14; // as a number of the key: what is served at the very end
constexpr uint8_t RefusedCode = 11;

bool IsCourse(const TrackRow& row) { return row.Type == RowType::Course; }
bool IsCalled(const TrackRow& row) { return IsCourse(row) && row.Amount == CourseCalled; }

void LogCourse(const TrackRecord& bill, ChronoCode code, uint8_t course) {
    Chrono(bill, {code, static_cast<uint16_t>(RowType::Course), course});
}

void Fire(TrackRecord& bill, int at) {
    Track_FireCourse(bill, at);
    bill.OrderDue = 1;
    bill.Changed = 1;
}

// The rest of a course that the kitchen has waits until the course is fired again.
void HoldRest(TrackRecord& bill, int head) {
    const uint8_t course = bill.Row[head].Course;
    // CoursesEnded remembers the course that was held last: holding it again changes no rows but
    // is still logged. The course's own row keeps its state.
    if (bill.CoursesEnded != course) {
        for (TrackRow& row : Rows(bill).subspan(head + 1)) {
            if (row.Course == course) row.CallState = CourseCall::Ended;
        }
        bill.CoursesEnded = course;
    }
    LogCourse(bill, ChronoCode::CourseHeld, course);
}

void HoldMarked(TrackRecord& bill) {
    // Whether the nearest course row above has been called. Marked rows behind an uncalled course
    // stay as they are.
    bool behindCalled = false;
    for (int i = 0; i < bill.RowCount; ++i) {
        TrackRow& row = bill.Row[i];
        if (IsCalled(row) && row.Marked) return HoldRest(bill, i);
        if (IsCourse(row)) {
            behindCalled = IsCalled(row);
        } else if (row.Marked && row.Course == 0) {
            row.CallState = CourseCall::Ended;
        } else if (row.Marked && behindCalled && row.CallState == CourseCall::None) {
            row.CallState = CourseCall::WithCourse;
        }
    }
}

// False: there is no course left to fire.
bool FireNext(TrackRecord& bill) {
    // Comes before the search, because the index that is found must fit the rows as they stand
    // when the course is fired.
    Order_GroupCourses(bill);
    const int next = Track_NextCourse(bill);
    if (next < 0) return false;
    if (Setup().LevelCourseDetail) Track_RegisterOrderRound(bill, bill.RowCount, false);
    Fire(bill, next);
    return true;
}

// Only course rows count here. With nothing but dishes marked this gives false, and the key goes
// on to move them to a course.
bool FireMarked(TrackRecord& bill) {
    bool fired = false;
    for (int i = 0; i < bill.RowCount; ++i) {
        if (!IsCourse(bill.Row[i]) || !bill.Row[i].Marked) continue;
        Fire(bill, i);
        Track_Mark(bill, i, false);
        fired = true;
    }
    return fired;
}

// The course that the key means, -1: none. Courses are opened one after the other.
int ChosenCourse(const Sale& sale) {
    const uint32_t number = sale.Entry.Number ? sale.Entry.Number : sale.Event.KeyId;
    const int next = sale.Bill.CourseCount + 1;
    // A typed 0 means course 0, while a 0 with no digits typed means the next course. 14 also
    // becomes course 0; ToLastCourse tells it apart.
    if (number == NoLevel || number == LastCourse || (number == 0 && sale.Entry.DigitsTyped)) return 0;
    if (number != HoldAndFire && number > LastCourse) return -1;
    // With 2 courses open, 2 gives 2, 5 gives 3, and HoldAndFire gives 3 too. With 14 open the
    // next would be 15, which is refused.
    const int course = number == 0 || number > sale.Bill.CourseCount ? next : static_cast<int>(number);
    return course > LastCourse ? -1 : course;
}

void Track_MoveMarkedRowsToCourse(TrackRecord& bill, uint8_t course) {
    bool isMoved = false; // a discount goes where its line goes: alone it would fall on another one
    for (TrackRow& row : Rows(bill)) {
        if (!AttachedRows(row)) isMoved = row.Marked;
        if (!isMoved || !row.Marked) continue;
        row.Course = course;
        if (Setup().AutoLevelCourse && !Is(row, RowType::Payment)) {
            // A row that was on hold and comes to a course that doesn't wait makes an order due,
            // so the old OnHold is read before it is replaced.
            const bool waits = Track_CourseWaits(bill, course);
            bill.OrderDue |= row.OnHold && !waits;
            row.OnHold = waits;
        }
        row.LastCourse = bill.ToLastCourse;
    }
    Track_ClearMarks(bill);
    Track_GroupRowsByCourse(bill);
    // The move can leave the last course without rows. Its row goes, and the count falls back to
    // the course of the row before it, or to 0 on an empty bill.
    if (bill.RowCount == 0 || !IsCourse(bill.Row[bill.RowCount - 1])) return;
    DropRow(bill, bill.RowCount - 1);
    bill.CourseCount = bill.RowCount ? bill.Row[bill.RowCount - 1].Course : 0;
}

CourseResult Done(Sale& sale, CourseResult result) {
    Track_Recompute(sale.Bill); // discounts may have come behind other rows
    Reg_ResetEntry(sale.Event, sale.Entry);
    OrderView_Refresh(sale);
    return result;
}

CourseResult OpenCourse(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const int course = ChosenCourse(sale);
    if (course < 0) return CourseResult::Refused;
    // Worked out before Entry.Number is overwritten: by then 14 has become 0.
    const bool toLast = (sale.Entry.Number ? sale.Entry.Number : sale.Event.KeyId) == LastCourse;
    const int marked = FindRow(bill, [](const TrackRow& row) { return row.Marked && row.Type != RowType::ComboMenu; });
    if (marked >= 0 && bill.Row[marked].Sent) {
        Track_ClearMarks(bill);
        return Done(sale, CourseResult::Refused);
    }
    sale.Entry.Number = static_cast<uint32_t>(course);
    if (Order_AddLineChecked(sale, LineKind::CourseLevel) != LineResult::Done) {
        sale.Event.RefusalCode = RefusedCode;
        return CourseResult::Refused;
    }
    // Set before the move, which copies it into each row that it moves.
    bill.ToLastCourse = toLast;
    bill.CourseCount = std::max<uint8_t>(bill.CourseCount, static_cast<uint8_t>(course));
    LogCourse(bill, ChronoCode::CourseAdded, static_cast<uint8_t>(course));
    if (bill.MarkedCount) Track_MoveMarkedRowsToCourse(bill, static_cast<uint8_t>(course));
    return Done(sale, CourseResult::Done);
}

} // namespace

CourseResult Reg_CourseLevelKey(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (!SysMode_FeatureEnabled(Feature::CourseLevels)) return CourseResult::Refused;
    if (sale.Event.KeyId == HoldAndFire) {
        if (bill.MarkedCount) {
            HoldMarked(bill);
            Track_ClearMarks(bill);
            bill.OrderDue = 1;
            return Done(sale, CourseResult::SendOrder);
        }
        if (FireNext(bill)) return Done(sale, CourseResult::SendOrder);
    } else if (bill.MarkedCount && FireMarked(bill)) {
        return Done(sale, CourseResult::Done);
    }
    return OpenCourse(sale);
}
