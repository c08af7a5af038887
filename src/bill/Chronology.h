// The history of a table bill: what was added, sent, offered, voided, moved, printed. Kept for the track kinds where
// it is switched on.
#pragma once

#include "core/Types.h"

#include <vector>

struct TrackRecord;
struct TrackRow;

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
    Repaid = 18,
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

using ChronoList = std::vector<ChronoRecord>;

bool Chrono_IsEnabled(uint8_t kind);

// Of the bill that this thread works on. They wait until the bill is stored.
void Chrono(const TrackRecord&, const ChronoRecord&);
void Chrono(const TrackRecord&, ChronoCode, const TrackRow&, uint32_t before = 0); // its quantity or amount
void Chrono_DocumentIssued(const TrackRecord&);
ChronoList Chrono_TakePending();

// While it lives the thread works on another bill. What is not stored of that one by then is dropped.
class ChronoAside {
public:
    ~ChronoAside();

private:
    ChronoList Waiting = Chrono_TakePending();
};

void Chrono_SetOpening(ChronoList&, const ChronoRecord&); // heads the list; there is one of them
void Chrono_SetDocument(ChronoList&,
                        const ChronoRecord&); // ends it; a document issued once more replaces the one before
void Chrono_AddRows(ChronoList&, const TrackRecord&, ChronoCode);
ChronoRecord Chrono_OpeningOf(const TrackRecord&);
