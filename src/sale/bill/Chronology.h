// The history of a table bill: what was added, sent, offered, voided, moved, printed. Kept for the track kinds where
// it is switched on.
#pragma once

#include "core/Types.h"

struct TrackRecord;

enum class ChronoCode : uint8_t {
    Opened = 1,
    RowAdded = 2,
    ToSecondTotal = 3,
    Offered = 4,
    Sent = 5,
    RowChanged = 6,
    RowRepriced = 7,
    CourseCalled = 8,
    Document = 9,
    ClosedBill = 10,
    CourseAdded = 11,
    Tips = 12,
    Closed = 13,
    CardRead = 14,
    CourseHeld = 15,
    PaidPart = 16,
    PriceList = 17,
    HistoryDocument = 19,
    Moved = 20,
    Voided = 21,
    OwnerChanged = 22,
    EqualPart = 23,
    End = 24,
    SelfConsumed = 25,
    KitchenReprint = 26,
    HandedRow = 27,
};

struct [[gnu::packed]] ChronoRecord {
    ChronoCode Code;
    uint16_t Value1 = 0, Value2 = 0, Value3 = 0; // of a row: type, item, quantity
    uint32_t Value4 = 0, Value5 = 0;             // of a row: amount
};
static_assert(sizeof(ChronoRecord) == 15 && alignof(ChronoRecord) == 1);

void Chrono(const TrackRecord&, const ChronoRecord&);
void Chrono(const TrackRecord&, ChronoCode, int row);
