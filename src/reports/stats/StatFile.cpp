/*
 * Reads the counters of one kind, or of one waiter's file, into memory under StatLock and serves
 * rows from that copy. Later bookings don't show in it; Add puts a batch on top. Rows are views
 * into the copy and live no longer than the object.
 */
#include "reports/stats/StatFile.h"

#include "core/file/File.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatLog.h"

#include <algorithm>
#include <cstring>

bool StatRow::IsEmpty() const {
    return std::ranges::all_of(
        Records, [this](const StatRecord& record) { return record.Quantity[Slot] == 0 && record.Amount[Slot] == 0; });
}

StatFile::StatFile(const Path& folder, StatKind kind, uint16_t waiter) : Kind(kind), Waiter(waiter) {
    const StatKindInfo& info = StatInfo(kind);
    Records.resize(uint32_t{Stat_Entries(kind)} * info.Each + info.Extra);
    const Held held(StatLock);
    const auto content = File_Read(Stat_File(folder, kind, waiter));
    // Kinds in a shared file start behind their neighbours: ClosedBills has Base 8 and skips 256
    // bytes.
    const size_t before = info.Base * sizeof(StatRecord);
    if (!content || content->size() <= before) return;
    std::memcpy(Records.data(), content->data() + before,
                std::min(content->size() - before, Records.size() * sizeof(StatRecord)));
}

void StatFile::Add(const StatBatch& more) { more.AddTo(Records, Kind, Waiter); }

std::vector<StatRow> StatFile::Rows(int slot) const& {
    std::vector<StatRow> rows;
    const uint16_t entries = Stat_Entries(Kind);
    // With 65535 entries key++ wraps to 0, and the second test ends the loop.
    for (uint16_t key = 1; key <= entries && key != 0; key++) {
        const StatRow row = Row(key, slot);
        if (!row.IsEmpty()) rows.push_back(row);
    }
    return rows;
}

StatRow StatFile::Row(uint16_t key, int slot) const& { return {key, Entry(key), slot}; }

std::span<const StatRecord> StatFile::Entry(uint16_t key) const {
    static constexpr StatRecord Nothing[static_cast<size_t>(WaiterItem::Count)]{};
    const size_t each = StatInfo(Kind).Each, first = (key - size_t{1}) * each;
    // Key entries + 1 reaches the Extra counter: for Group, where Each is 2, one record is left
    // and the view is cut to it.
    if (key == 0 || first >= Records.size()) return std::span(Nothing).first(each);
    return std::span(Records).subspan(first, std::min(each, Records.size() - first));
}
