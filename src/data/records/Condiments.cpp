/*
 * Under the table lock, replaces the table's second order by the group's condiments in the table's
 * own order; a group without condiments leaves it empty.
 */
#include "data/records/Condiments.h"

uint16_t Condiments_SortByKey(uint16_t group) {
    const Held held(TableLock<CondimentRecord>());
    auto& condiments = TheTable<CondimentRecord>;
    condiments.Second.clear();
    for (uint16_t n = condiments.After(0); n != 0; n = condiments.After(n))
        if (condiments.Find(n)->Group == group) condiments.Second.push_back(n);
    return static_cast<uint16_t>(condiments.Second.size());
}
