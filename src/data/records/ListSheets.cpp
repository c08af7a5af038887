#include "data/records/ListSheets.h"

#include "core/file/Csv.h"
#include "data/items/PluRecord.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"

namespace {

bool IsThere(ListKind kind, uint16_t entry) {
    if (entry == 0) return true; // "Nothing"
    switch (kind) {
    case ListKind::Items: return TableCursor<PluRecord>().Read(entry);
    case ListKind::Condiments: return TableCursor<CondimentRecord>().Read(entry);
    case ListKind::Cooks: return TableCursor<CookRecord>().Read(entry);
    case ListKind::None: break;
    }
    return false;
}

ListLine Content(const BoundLine& line) {
    ListLine content{};
    std::copy_n(line.Record.begin(), std::min(line.Record.size(), sizeof content), RoomOf(content).begin());
    return content;
}

bool IsOfSameList(const BoundLine& a, const BoundLine& b) {
    return a.Number == b.Number && (a.Number != 0 || Text(Content(a).Name) == Text(Content(b).Name));
}

bool Import(std::span<const BoundLine> lines, ListKind kind) {
    const Stringx name = Text(Content(lines.front()).Name);
    CListCursor list;
    if (const uint16_t n = lines.front().Number; n == 0) {
        if (!list.Create(kind, name)) return false;
    } else if (!list.Read(n)) {
        list.Number = n;
        list.Record = {};
    }
    name.CopyToBuffer(list.Record.Name, sizeof list.Record.Name - 1, '\0');
    list.Record.Kind = kind;
    std::vector<uint16_t> entries;
    for (const BoundLine& line : lines) entries.push_back(Content(line).Entry);
    return list.SetEntries(entries);
}

} // namespace

std::string Lists_Sheet(ListKind kind) {
    std::string sheet;
    for (const auto& list : Table<CListCursor>()) {
        if (list.Record.Kind != kind) continue;
        const size_t before = sheet.size();
        for (const uint16_t entry : list.Entries()) {
            if (!IsThere(kind, entry)) continue;
            CsvLine line;
            line.Add("|i", list.Number);
            line.Add("|s", list.Name);
            line.Add("|i", entry);
            sheet.append(line.Text.View()).append("\n");
        }
        if (sheet.size() > before) sheet += '\n';
    }
    return sheet + "\n\n";
}

// Somebody may have added a line further down than the others of its list.
int Lists_ImportSheet(std::span<const BoundLine> lines, ListKind kind) {
    int written = 0;
    std::vector<BoundLine> left(lines.begin(), lines.end());
    while (!left.empty()) {
        const BoundLine first = left.front();
        const auto others =
            std::ranges::stable_partition(left, [&](const BoundLine& line) { return IsOfSameList(first, line); });
        written += Import({left.begin(), others.begin()}, kind);
        left.erase(left.begin(), others.begin());
    }
    return written;
}
