#include "sale/order/NextCourse.h"

#include "core/DateTime.h"
#include "data/bill/Courses.h"
#include "data/bill/RowStates.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"

bool Track_FireNextCourse(TrackRecord& bill) {
    const int at =
        FindRow(bill, [](const TrackRow& row) { return Is(row, RowType::Course) && row.Amount != CourseCalled; });
    if (at < 0) return false;
    TrackRow& course = bill.Row[at];
    const int number = course.Item & 0xFF;
    if (number >= 1 && number <= 16) bill.CalledCourses |= static_cast<uint16_t>(1 << (number - 1));
    bill.HoldFrom = (number + 1) & 15;
    course.Amount = CourseFired;
    course.OnHold = course.Sent = 0;
    Track_StampNow(bill);
    bill.LastCourseCall = static_cast<uint32_t>(Time_NowHHMM());
    course.Extra = bill.LastCourseCall;
    Track_OrderCourse(bill, at);
    return true;
}
