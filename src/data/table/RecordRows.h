// The records of a table as rows to choose from.
#pragma once

#include "data/table/Table.h"

struct RecordRow {
    uint16_t Shown = 0, Record = 0; // the number that people know it by, and that of its record
    Stringx Name{};
    int32_t Amount = 0;
    uint8_t Colour = 0;
};

template<class R> using RowFilter = std::function<bool(uint16_t n, const R&)>;

template<class R> Stringx Record_Name(const R& record) {
    if constexpr (requires { Text(record.Name); }) {
        return Text(record.Name);
    } else {
        Stringx name(Record_Text(BytesOf(record), TableTraits<R>.NameAt, TableTraits<R>.NameLength));
        name.Trim();
        return name;
    }
}

// In the order of their numbers; also of a table that isn't kept in memory.
template<class R> std::vector<RecordRow> Records(const RowFilter<R>& keep = {}) {
    std::vector<RecordRow> rows;
    TableCursor<R> cursor;
    for (uint16_t n = 1, last = Table_Capacity<R>(); n != 0 && n <= last; n++)
        if (cursor.Read(n) && (!keep || keep(n, cursor.Record))) rows.push_back({n, n, Record_Name(cursor.Record)});
    return rows;
}
