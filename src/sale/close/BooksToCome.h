#pragma once
#include "fiscal/store/FiscalStore.h"
#include "journal/Journal.h"
inline bool Giornale_HasTrack(const TrackRecord&, Journal) { return false; }
struct BillStatistics {
    bool Settled = false, CountsItems = true;
    int32_t Difference = 0;
};
inline bool Statistics_BookBill(TrackRecord&, const BillStatistics&) { return true; }
inline bool Document_CustomerDataComplete(uint16_t, uint16_t) { return true; }
