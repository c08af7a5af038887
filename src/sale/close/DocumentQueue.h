// Closed bills on their way to paper and into the books. From the moment its file stands here a bill is closed, and
// whatever happens to the till then, it ends in all books, once.
#pragma once

#include "core/Stringx.h"
#include "data/bill/TrackRecord.h"

#include <optional>

// A bill that somebody prints and books now; nobody else takes it meanwhile.
class ClosedBill {
public:
    static std::optional<ClosedBill> Store(const TrackRecord&); // nothing: it could not be stored, and stays open
    ClosedBill(ClosedBill&&) noexcept;
    ~ClosedBill(); // what is not done by then is left to the queue

    bool Save();        // after a change of the bill
    bool MarkPrinted(); // from now on it is only booked
    void Finish();      // all books have it
    void Withdraw();    // it is open again

    TrackRecord Bill{};
    const bool FoundAtStart = false; // another run of the program began with it

private:
    explicit ClosedBill(const Path&, bool foundAtStart);
    Path File; // empty: somebody else's now
};

bool TrackQueue_Put(const TrackRecord&); // false: it could not be stored
bool TrackQueue_Start();                 // finishes what the last run left, then whatever comes
void TrackQueue_Stop();                  // after the bill that is being printed
bool TrackQueue_IsRunning();
bool TrackQueue_IsEmpty();
