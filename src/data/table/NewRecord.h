#pragma once

#include "data/table/MasterEdit.h"

// Whether a new record has its number once it is stored. Another till may have given that away in the same moment, and
// keeps it.
template<class R> bool Master_HasNumber(uint16_t n, const R& stored) {
    const auto data = [](const R& record) { return BytesOf(record).first(offsetof(R, Crc)); };
    TableCursor<R> there;
    if (!there.Read(n)) return false;
    const bool isIt = std::ranges::equal(data(there.Record), data(stored));
    if (!isIt) MasterEdit<R>::Store(n, there.Record); // the server has the other one
    return isIt;
}
