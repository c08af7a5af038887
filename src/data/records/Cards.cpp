#include "data/records/Cards.h"

namespace {

void SortByCode(const Held&) {
    auto& cards = TheTable<CardRecord>;
    cards.Second.clear();
    for (uint16_t n = cards.After(0); n != 0; n = cards.After(n)) cards.Second.push_back(n);
    const auto code = [&](uint16_t n) { return std::string_view(cards.Find(n)->Code, sizeof(CardRecord::Code) - 1); };
    std::stable_sort(cards.Second.begin(), cards.Second.end(),
                     [&](uint16_t a, uint16_t b) { return code(a) < code(b); });
}

} // namespace

bool CCardCursor::Write(uint16_t n) {
    const Held held(TableLock<CardRecord>());
    if (!TableCursor::Write(held, n)) return false;
    SortByCode(held);
    return true;
}

uint16_t CCardCursor::LoadCache() {
    const Held held(TableLock<CardRecord>());
    const uint16_t count = TableCursor::LoadCache(held);
    SortByCode(held);
    return count;
}
