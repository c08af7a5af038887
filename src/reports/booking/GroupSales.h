// What a bill sold by group of items. What applies to the whole bill falls on its groups by their share.
#pragma once

#include "data/bill/TrackRecord.h"
#include "reports/stats/StatBatch.h"

#include <map>

// What belongs to none counts beside them.
inline StatPlace GroupCounter(uint16_t group) {
    return StatOf(StatKind::Group, group ? group : Stat_Entries(StatKind::Group) + 1);
}

class GroupSales {
public:
    void Add(uint16_t group, int32_t amount) { Sales[group].Sold += amount; }
    void AddToNone(int32_t amount) { Unspread += amount; }

    int32_t Total() const;

    // A discount or surcharge on a subtotal; the last group takes what rounding leaves.
    void SpreadPercent(int32_t amount, int32_t percent, int sign); // percent: in hundredths
    void SpreadAmount(int32_t amount, int32_t subtotal, int sign);

    void Book(StatBatch&) const; // what was spread: the sales are booked by row

private:
    struct Group {
        int32_t Sold = 0, Spread = 0;
    };
    template<class F> void ForEach(int32_t amount, int sign, F part);

    std::map<uint16_t, Group> Sales;
    int32_t Unspread = 0; // no group had sold anything yet
};
