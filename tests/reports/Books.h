// Looks into the statistics of a shop under test.
#pragma once

#include "Shop.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatFile.h"

#include <string>

// "3 x 1250" of the day
inline std::string Counted(StatPlace place, const CSetupList& list = CSetupList::Of(false)) {
    const StatFile file(list.Folder, place.Kind, place.Waiter);
    const StatRow row = file.Row(place.Key, 0);
    return std::to_string(row.Quantity(place.Part)) + " x " + std::to_string(row.Amount(place.Part));
}

inline std::map<uint16_t, int32_t> SoldOnOpenBills(bool training) { // by waiter
    StatFile counters(Path(), StatKind::Waiter);
    counters.Add(OpenBills_Count(CSetupList::Of(training)));
    std::map<uint16_t, int32_t> sold;
    for (const StatRow& row : counters.Rows(0))
        if (const int32_t amount = row.Sum(WaiterItem::Sold).Amount) sold[row.Key] = amount;
    return sold;
}

inline int64_t AmountOfAll(StatKind kind, uint16_t waiter = 0) {
    const StatFile file(CSetupList::Of(false).Folder, kind, waiter);
    int64_t sum = 0;
    for (const StatRow& row : file.Rows(0))
        for (size_t i = 0; i < row.Records.size(); i++) sum += row.Amount(static_cast<int>(i));
    return sum;
}
