#include "sale/order/NextCourse.h"

#include "bill/Chronology.h"
#include "core/DateTime.h"
#include "data/bill/Courses.h"
#include "data/bill/RowStates.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"

void Track_FireCourse(TrackRecord& bill, int at) {
    TrackRow& head = bill.Row[at];
    Chrono(bill, {ChronoCode::CourseCalled, static_cast<uint16_t>(RowType::None), head.Course});
    bill.LastCourseCall = Time_NowHHMM();
    if (head.Item >= 1 && head.Item <= 16) bill.CalledCourses |= 1u << (head.Item - 1);
    if (head.OnHold) bill.HoldFrom = head.Course + 1;
    for (int i = 0; i < bill.RowCount; i++) { // until they are stored, what is added has a head of its own
        TrackRow& row = bill.Row[i];
        if (!Is(row, RowType::Course) || row.Course != head.Course) continue;
        row.OnHold = 0;
        if (i < at && row.Amount == CourseCalled) continue;
        if (row.Amount == CourseRecalled) row.PrinterMask = 0; // who heard that it waits hears that it goes
        row.Amount = CourseFired;
        row.Sent = 0;
    }
    head.CallTime = bill.LastCourseCall;
    Track_OrderCourse(bill, at);
}

// A regular's dishes have heads of their own, above those of who sits with him.
int Track_NextCourse(const TrackRecord& bill) {
    int next = -1;
    for (int i = 0; i < bill.RowCount; i++) {
        const TrackRow& row = bill.Row[i];
        const bool waits = Is(row, RowType::Course) && row.Amount != CourseCalled;
        if (waits && (next < 0 || row.Course < bill.Row[next].Course)) next = i;
    }
    return next;
}

bool Track_FireNextCourse(TrackRecord& bill) {
    const int at = Track_NextCourse(bill);
    if (at < 0) return false;
    Track_FireCourse(bill, at);
    Track_StampNow(bill);
    return true;
}
