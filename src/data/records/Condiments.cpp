#include "data/records/Condiments.h"

bool CCondimentCursor::DiffersFrom(const CCondimentCursor& other) const {
    return Record.Price != other.Record.Price || Record.Group != other.Record.Group || Name != other.Name;
}

uint16_t Condiments_SortByKey(uint16_t group) {
    const Held held(TableLock<CondimentRecord>());
    auto& condiments = TheTable<CondimentRecord>;
    condiments.Second.clear();
    for (uint16_t n = condiments.After(0); n != 0; n = condiments.After(n))
        if (condiments.Find(n)->Group == group) condiments.Second.push_back(n);
    return static_cast<uint16_t>(condiments.Second.size());
}
