/*
 * Keeps the counters of modifiers sold with items in one file of equal records, each standing
 * where its pair first came up. Bookings change or append single records through a StatStep, while
 * clearing rewrites the file as a whole. Because a record's position gives its place in the file,
 * only the copy handed to readers is sorted.
 */
#include "reports/stats/ItemModifiers.h"

#include "core/file/File.h"

#include <algorithm>
#include <tuple>

namespace {

std::vector<ItemModifierStat> InFileOrder(const Path& folder) {
    const auto content = File_Read(ItemModifiers_File(folder));
    // Only whole records count: 80 bytes give 2 of 36 bytes, and the rest is ignored. A file that
    // can't be read gives an empty list.
    std::vector<ItemModifierStat> stats(content ? content->size() / sizeof(ItemModifierStat) : 0);
    if (!stats.empty()) std::copy_n(content->begin(), stats.size() * sizeof stats[0], RoomOf(stats[0]).data());
    return stats;
}

void Add(StatRecord& record, const StatSum& sum) {
    for (int slot = 0; slot < StatPeriods; slot++) {
        record.Quantity[slot] = record.Quantity[slot] + sum.Quantity;
        record.Amount[slot] = record.Amount[slot] + sum.Amount;
    }
}

} // namespace

Path ItemModifiers_File(const Path& folder) { return folder + "\\ReportItemModifier.bin"; }

void ItemModifiers_Change(StatStep& step, const Path& folder, const ItemModifierSums& sums) {
    std::vector<ItemModifierStat> stats = InFileOrder(folder);
    StatStep::File& file = step.In(ItemModifiers_File(folder));
    for (const auto& [key, sum] : sums) {
        auto stat = std::ranges::find_if(
            stats, [&](const ItemModifierStat& s) { return s.Item == key.Item && s.Modifier == key.Modifier; });
        // A new pair goes to the end and leaves the positions of the others as they are. The
        // record has Modifier before Item, the other way round than the key.
        if (stat == stats.end()) stat = stats.insert(stat, {key.Modifier, key.Item, {}});
        Add(stat->Sold, sum);
        // The third pair, for example, is written at 2 * 36 = 72.
        file.WriteRecord(static_cast<uint32_t>((stat - stats.begin()) * sizeof *stat), *stat);
    }
}

std::vector<ItemModifierStat> ItemModifiers_Read(const Path& folder) {
    const Held held(StatLock);
    std::vector<ItemModifierStat> stats = InFileOrder(folder);
    // The plus signs make plain numbers of the packed members, which a reference could not be
    // bound to.
    std::ranges::stable_sort(stats, {}, [](const ItemModifierStat& s) { return std::tuple(+s.Item, +s.Modifier); });
    return stats;
}

bool ItemModifiers_Clear(const Held&, const Path& folder, int slot) {
    std::vector<ItemModifierStat> stats = InFileOrder(folder);
    if (stats.empty()) return true;
    // Sets one period to 0 and keeps the pair, even if no other period has anything left.
    for (ItemModifierStat& stat : stats) stat.Sold.Quantity[slot] = stat.Sold.Amount[slot] = 0;
    return File_Replace(ItemModifiers_File(folder), {RoomOf(stats[0]).data(), stats.size() * sizeof stats[0]});
}
