// While a shop is updated, tills of two versions work together for some hours. The newer one knows what it can't ask of
// the older, and names it on its status bar: nobody else would notice a till that was forgotten.
#pragma once

#include "core/Stringx.h"

// What a till understands. Whoever adds a command that a till waits for gives it a level: an older server says nothing.
// Each release has a new one, or nobody would hear of a till that was forgotten.
namespace LinkLevel {
enum : uint16_t {
    First,
    AwayBooks,
    Deposits,
    Periods,
    NumberedPayments,
    PaidBills,
    SignedOrders,
    WholeSheets,
    PartsGivenBack,
    ErasedShops,
    BookingsWithoutTable,
    VoidedAlone,
    Own = VoidedAlone
};
}

constexpr uint8_t TheServer = 0;                        // its number isn't known to a client
void OlderTills_Note(uint8_t terminal, uint16_t level); // from any thread, at each log-on
Stringx OlderTills_Text();                              // empty: there are none
bool TillKnows(uint8_t terminal, uint16_t level);
inline bool TheServerKnows(uint16_t level) { return TillKnows(TheServer, level); }
