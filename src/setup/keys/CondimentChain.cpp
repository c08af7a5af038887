#include "setup/keys/CondimentChain.h"
#include "data/table/MasterEdit.h"

namespace {

bool HasCondiment(std::span<const CondimentRow> rows, uint16_t n) {
    return std::ranges::find(rows, n, &CondimentRow::Number) != rows.end();
}

// All of them or none
bool GiveNumbers(std::span<CondimentRow> rows) {
    std::vector<uint16_t> free;
    const auto wanted = static_cast<size_t>(std::ranges::count(rows, 0, &CondimentRow::Number));
    for (uint16_t n = 1; n <= Table_Capacity<CondimentRecord>() && free.size() < wanted; n++)
        if (!CCondimentCursor().Read(n) && !HasCondiment(rows, n)) free.push_back(n);
    if (free.size() < wanted) return false;
    for (size_t next = 0; CondimentRow & row : rows)
        if (row.Number == 0) row.Number = free[next++];
    return true;
}

bool ChangeCondiment(uint16_t n, const std::function<void(CondimentRecord&)>& change) {
    CCondimentCursor stored;
    const bool exists = stored.Read(n);
    CondimentRecord next = exists ? stored.Record : CondimentRecord{};
    change(next);
    return (exists && std::ranges::equal(BytesOf(next), BytesOf(stored.Record))) ||
           MasterEdit<CondimentRecord>::Store(n, next);
}

} // namespace

// Those that name the group and aren't in its chain come last: a power cut while it was saved loses none.
std::vector<CondimentRow> Condiments_LoadGroup(uint16_t number) {
    std::vector<CondimentRow> rows;
    CGroupCursor group;
    if (!group.Read(number)) return rows;

    CCondimentCursor one;
    const auto take = [&](uint16_t n) {
        if (HasCondiment(rows, n) || !one.Read(n) || one.Record.Group != number) return false;
        rows.push_back({n, Text(one.Record.Name), one.Record.Price});
        return true;
    };
    for (uint16_t n = group.Record.FirstCondiment; take(n);) n = one.Record.Next;
    for (uint16_t n = 1; n <= Table_Capacity<CondimentRecord>(); n++) take(n);
    return rows;
}

CondimentsSaved Condiments_SaveGroup(std::span<CondimentRow> rows, uint16_t number) {
    CGroupCursor group;
    if (!group.Read(number)) return CondimentsSaved::NotOnDisk;
    if (!GiveNumbers(rows)) return CondimentsSaved::NoRoom;

    const MasterBatch batch;
    const std::vector<CondimentRow> before = Condiments_LoadGroup(number);
    bool stored = true;
    for (size_t i = 0; i < rows.size(); i++) {
        stored &= ChangeCondiment(rows[i].Number, [&](CondimentRecord& one) {
            if (Text(one.Name) != rows[i].Name)
                std::memcpy(one.Name, Stringx("|?a", {int{sizeof one.Name}, rows[i].Name}).CStr(), sizeof one.Name);
            one.Price = rows[i].Price;
            one.Group = number;
            one.Previous = i > 0 ? rows[i - 1].Number : 0;
            one.Next = i + 1 < rows.size() ? rows[i + 1].Number : 0;
        });
    }
    group.Record.FirstCondiment = rows.empty() ? 0 : rows.front().Number;
    stored = stored && MasterEdit<GroupRecord>::Store(number, group.Record);

    // Their records stay: bills and reports know them by number.
    for (const CondimentRow& old : before) {
        if (stored && !HasCondiment(rows, old.Number))
            stored = ChangeCondiment(old.Number, [](CondimentRecord& one) { one.Group = one.Previous = one.Next = 0; });
    }
    return stored ? CondimentsSaved::Yes : CondimentsSaved::NotOnDisk;
}
