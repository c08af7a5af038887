/*
 * Lays the tables of variable size out one behind the other from page 100 and tells how many pages
 * a store with a given layout has. Both tasks get a table's size from PagesFor, so they agree as
 * long as record lengths and page rules change only there.
 */
#include "data/table/TableLayout.h"

#include "core/store/PageStore.h"

namespace {

constexpr uint16_t FirstTablePage = 100;
constexpr uint16_t SlotsAPage = 85;

// Of the places 0 to 18 and 29
constexpr uint16_t Lengths[] = {170, 128, 170, 30, 32, 42, 34, 450, 64, 128, 450, 128, 64, 256, 30, 128, 64, 27, 46};

// Rounds up to whole pages, as no record crosses a page: 5000 slot maps at 85 a page take (5000 +
// 84) / 85 = 59. A place without a record length takes none.
uint32_t PagesFor(int pair, uint16_t capacity) {
    if (pair == KeypadPair) return static_cast<uint32_t>(capacity * KeypadPages);
    const size_t length = Table_RecordLength(pair);
    const size_t aPage = pair == SlotMapPair ? SlotsAPage : length ? PageData / length : 0;
    return aPage ? static_cast<uint32_t>((capacity + aPage - 1) / aPage) : 0;
}

} // namespace

const Capacities DefaultCapacities = {3000, 99, 99, 999, 99, 999, 999, 3000, 20, 99, 99, 9999, 0,   99,   99,
                                      99,   99, 9,  999, 0,  0,   0,   0,    0,  0,  0,  0,    200, 5000, 9999};

size_t Table_RecordLength(int pair) {
    if (pair == ListPair) return 64;
    return pair >= 0 && pair < std::ssize(Lengths) ? Lengths[pair] : 0;
}

void TableLayout_Assign(TableLayout& layout, const Capacities& capacities) {
    uint32_t page = FirstTablePage;
    for (int pair = 0; pair < PairCount; pair++) {
        if (pair > PromotionPair && pair < KeypadPair) continue;
        layout.Pairs[pair] = {static_cast<uint16_t>(page), capacities[pair]};
        page += PagesFor(pair, capacities[pair]);
    }
}

uint32_t TableLayout_PageCount(const TableLayout& layout) {
    // The furthest end counts, not a sum, so the tables may lie in any order.
    uint32_t count = FirstTablePage;
    for (int pair = 0; pair < PairCount; pair++)
        count = std::max(count, layout.Pairs[pair].First + PagesFor(pair, layout.Pairs[pair].Capacity));
    return count;
}
