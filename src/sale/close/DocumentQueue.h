// Closed bills on their way to paper and into the books. From the moment its file stands here a bill is closed, and
// whatever happens to the till then, it ends in all books, once.
#pragma once

#include "core/Hook.h"
#include "core/Stringx.h"
#include "data/bill/TrackRecord.h"

struct DocumentRecord;

inline Hook<bool, TrackRecord&> RoomIsCharged; // asks the hotel, which takes a bill once

// One of them, in work: nobody else takes it meanwhile. What isn't finished when the object ends is left to the queue.
class ClosedBill {
public:
    explicit ClosedBill(const TrackRecord& bill) : Bill(bill) {} // a new one; Save puts it into the queue
    explicit ClosedBill(uint16_t place);                         // from the queue
    ~ClosedBill();
    ClosedBill(const ClosedBill&) = delete;
    ClosedBill& operator=(const ClosedBill&) = delete;

    bool IsThere() const { return Place != 0; }
    bool Save();        // false: as it was before
    bool SavePrinted(); // from now on it is only booked
    bool ReplaceOpen(); // it is not open any more and takes its stock. Before another one opens in its place; false: a
                        // full disk still shows what was paid, and the queue does it again
    bool Book();        // and leaves the queue; false: not all books have it yet
    void Withdraw();    // it is open as before

    TrackRecord Bill;

private:
    bool TakeOffOpen();
    void Leave();

    uint16_t Place = 0; // in the queue
    bool WasThere = false;
};

// Fiscal printers are slow: it prints what is sold over the counter while the next guest is served. Not what a card
// or an account pays.
bool TrackQueue_Takes(const TrackRecord&, const DocumentRecord&);
bool TrackQueue_Put(const TrackRecord&); // false: it could not be stored
bool TrackQueue_Start();                 // goes on where the last run ended, then with whatever comes
void TrackQueue_Stop();                  // after the bill that it is at
bool TrackQueue_Finish();                // now; false: a bill has to wait
// The statistics know only their last mark. Before a note promises another one, what is booked leaves the queue for
// good, or a power cut would bring it back to be counted again.
void TrackQueue_Flush();
bool TrackQueue_IsRunning();
bool TrackQueue_IsEmpty();
Stringx TrackQueue_Trouble(); // why a bill waits; empty: none does
