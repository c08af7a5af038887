// What a table has ordered and how long it has been waiting, before it is opened.
#pragma once

#include "bill/BillDesk.h"
#include "sale/screen/Sale.h"

enum class Previewed : uint8_t {
    Open = 1, // also when there was nothing to show
    Back,
    KeyPage,
    OperatorKey, // it has changed
    ChangeWaiter,
    CourseCalled // the table is open on the bill, and its order is to be sent
};
Previewed Table_Preview(Sale&, BillKey);

// The rows whose course is over now; none: the next course is to be called. False: there is nothing to do.
bool Track_MarkCourseToEnd(TrackRecord&);
