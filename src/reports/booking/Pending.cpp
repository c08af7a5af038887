/*
 * Answers true to both calls and changes neither bill nor statistics.
 */
#include "reports/booking/BookBill.h"

bool Statistics_BookBill(TrackRecord&, const BillStatistics&) { return true; }
bool Statistics_TakeBackBill(TrackRecord&, uint16_t) { return true; }
