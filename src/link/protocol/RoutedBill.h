// What travels to the till that serves a range of tables: a bill, rows that were split off and what is left of their
// table, or a handheld's choice of rows and the bill behind it.
#pragma once

#include "core/Hook.h"
#include "core/Types.h"
#include "data/bill/TrackRecord.h"

struct RoutedBill {
    TrackRecord Document;  // what is closed
    TrackRecord Rest;      // what is left of the table's bill
    uint16_t ErasedPieces; // on the handheld, before they were sent
    int32_t Erased;
};

// Takes the rows of a handheld's order out of the bill. False: the order doesn't fit it.
inline Hook<bool, Bytes, RoutedBill&> TakeHandheldRows;

std::optional<RoutedBill> RoutedBill_Of(bool hasOrder, Bytes);
void RoutedBill_Stamp(bool hasOrder, Room, const TrackHeader& document); // with its till, number and signature
