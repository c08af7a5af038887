/*
 * Spreads a bill's discount or surcharge over the groups that sold something. ForEach asks a
 * callback for each share and corrects Sold as it goes, so a second one works on what the first
 * has left. Spread gathers these corrections, and Book writes only them.
 */
#include "reports/booking/GroupSales.h"

#include "core/Money.h"

template<class F> void GroupSales::ForEach(int32_t amount, int sign, F part) {
    Group* last = nullptr;
    for (auto& [number, group] : Sales) {
        if (group.Sold == 0) continue;
        const auto share = static_cast<int32_t>(part(group.Sold));
        group.Spread += sign * share;
        group.Sold += sign * share;
        amount -= share;
        last = &group;
    }
    if (!last) {
        Unspread += sign * amount;
        return;
    }
    // The last group with sales takes the rest, so the shares add up to the amount: 100 on three
    // groups of 100 gives a weight of 3333 and 33 to each, and the last gets 1 more.
    last->Spread += sign * amount;
    last->Sold += sign * amount;
}

void GroupSales::SpreadPercent(int32_t amount, int32_t percent, int sign) {
    ForEach(amount, sign, [&](int64_t sold) { return Amount_Percent(sold, percent); });
}

void GroupSales::SpreadAmount(int32_t amount, int32_t subtotal, int sign) {
    ForEach(amount, sign, [&](int64_t sold) {
        if (amount == subtotal) return sold; // nothing is left of any of them
        const int64_t weight = Amount_DivRound(sold * 10000, subtotal);
        return Amount_Percent(amount, weight);
    });
}

void GroupSales::Book(StatBatch& batch) const {
    for (const auto& [number, group] : Sales) batch.Add(GroupCounter(number), 0, group.Spread);
    batch.Add(GroupCounter(0), 0, Unspread);
}

int32_t GroupSales::Total() const {
    int32_t total = 0;
    for (const auto& [number, group] : Sales) total += group.Sold;
    return total;
}
