// Lines of an import file become records of their table.
#pragma once

#include "core/Bits.h"
#include "data/table/Table.h"

// A line as the import has read it.
struct BoundLine {
    uint16_t Number = 0;     // of its record, 0: a free one
    bool Appends = false;    // the number is only where the search for a free one begins
    Stringx Label{};         // for the report
    Buffer Record{}, Mask{}; // as long as the record; bits of the mask that are set were given in the line
};

struct ImportedRecord {
    Stringx Label;
    int Sheet;
    uint16_t Number;
};

// What an import has brought, by label. A label counts once.
class ImportLog {
public:
    void Add(const Stringx& label, int sheet, uint16_t number);
    std::span<const ImportedRecord> Records() const { return List; }
    std::optional<int> FullSheet; // whose table had no room for one of its lines

private:
    std::vector<ImportedRecord> List;
};

template<class R> uint16_t Sheet_FreeNumber(const R&, uint16_t from) {
    TableCursor<R> free;
    return free.FindFree(from) ? free.Number : uint16_t{0};
}

// Gives the number of records written. Find tells the number of a line that has none, 0: there is no room.
template<class R, class F> int Sheet_Import(std::span<const BoundLine> lines, int sheet, ImportLog& log, F find) {
    int written = 0;
    uint16_t from = 1;
    for (const BoundLine& line : lines) {
        if (line.Record.size() != sizeof(R) || line.Mask.size() != sizeof(R)) continue;
        TableCursor<R> cursor;
        R record;
        std::ranges::copy(line.Record, RoomOf(record).begin());
        uint16_t n = line.Appends ? 0 : line.Number;
        if (line.Appends && line.Number) from = line.Number;
        if (n == 0) n = find(record, from);
        if (n == 0) {
            log.FullSheet = sheet;
            continue;
        }
        if (cursor.Read(n)) Mem_MergeMasked(RoomOf(record), BytesOf(cursor.Record), line.Mask);
        cursor.Record = record;
        if (!cursor.Write(n)) continue;
        log.Add(line.Label, sheet, n);
        from = n + 1;
        written++;
    }
    return written;
}
template<class R> int Sheet_Import(std::span<const BoundLine> lines, int sheet, ImportLog& log) {
    return Sheet_Import<R>(lines, sheet, log, Sheet_FreeNumber<R>);
}
