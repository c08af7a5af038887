#include "data/table/Table.h"

#include "data/system/SetupRecord.h"

namespace {

struct Run {
    uint16_t Page;
    uint16_t First, Count; // record numbers
};

// Where the records of a table lie, in one or two runs of pages.
std::array<Run, 2> RunsOf(const TableInfo& table) {
    if (table.Pair != OnFixedPages) {
        const TablePair pair = Setup().Tables.Pairs[table.Pair];
        return {{{pair.First, 1, pair.Capacity}, {}}};
    }
    const FixedPages& fixed = table.Fixed;
    return {{{fixed.Page, 1, fixed.Count}, {fixed.NextPage, static_cast<uint16_t>(fixed.Count + 1), fixed.NextCount}}};
}

// The first page and the number of a record within its run; no number beyond the table.
Run PlaceOf(const TableInfo& table, uint16_t n) {
    for (const Run& run : RunsOf(table))
        if (n >= run.First && n - run.First < run.Count) return {run.Page, static_cast<uint16_t>(n - run.First + 1), 1};
    return {};
}

} // namespace

uint16_t Table_Capacity(const TableInfo& table) {
    const auto runs = RunsOf(table);
    return static_cast<uint16_t>(runs[0].Count + runs[1].Count);
}

bool Table_ReadRecord(const TableInfo& table, uint16_t n, Room record, uint8_t store) {
    const Run place = PlaceOf(table, n);
    return TableRec_Read(place.Page, place.First, record, store);
}

bool Table_WriteRecord(const TableInfo& table, uint16_t n, Room record, uint8_t store) {
    const Run place = PlaceOf(table, n);
    return TableRec_Write(place.Page, place.First, record, store);
}

bool Table_EraseRecord(const TableInfo& table, uint16_t n, size_t length, uint8_t store) {
    const Run place = PlaceOf(table, n);
    return TableRec_Erase(place.Page, place.First, length, store);
}

void Table_ReadAll(const TableInfo& table, size_t length, uint8_t store,
                   const std::function<void(uint16_t, Bytes)>& take) {
    constexpr size_t PagesAtOnce = 64;
    const size_t aPage = PageData / length;
    Buffer pages(PagesAtOnce * PageSize);
    for (const Run& run : RunsOf(table)) {
        for (size_t done = 0; done < run.Count; done += PagesAtOnce * aPage) {
            const size_t count = std::min(PagesAtOnce * aPage, run.Count - done);
            const Room part = Room(pages).first((count + aPage - 1) / aPage * PageSize);
            if (!PageStore_Read(store, static_cast<uint16_t>(run.Page + done / aPage), 0, part)) continue;
            for (size_t i = 0; i < count; i++) {
                const Bytes record = part.subspan(i / aPage * PageSize + i % aPage * length, length);
                if (TableRec_HasRightCrc(record)) take(static_cast<uint16_t>(run.First + done + i), record);
            }
        }
    }
}

std::string_view Record_Text(Bytes record, size_t at, size_t length) {
    const std::string_view field(reinterpret_cast<const char*>(record.data()) + at, length);
    return field.substr(0, field.find('\0'));
}
