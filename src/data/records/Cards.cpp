#include "data/records/Cards.h"

namespace {

std::string_view CodeOf(uint16_t n) { return {TheTable<CardRecord>.Find(n)->Code, sizeof(CardRecord::Code) - 1}; }
bool ComesBefore(uint16_t a, uint16_t b) { return CodeOf(a) < CodeOf(b); }

} // namespace

bool CCardCursor::Write(uint16_t n) {
    if (n == 0) n = Number;
    const Held held(TableLock<CardRecord>());
    if (!TableCursor::Write(held, n)) return false;
    std::vector<uint16_t>& byCode = TheTable<CardRecord>.Second;
    std::erase(byCode, n);
    if (TheTable<CardRecord>.IsLoaded())
        byCode.insert(std::upper_bound(byCode.begin(), byCode.end(), n, ComesBefore), n);
    return true;
}

uint16_t CCardCursor::LoadCache() {
    const Held held(TableLock<CardRecord>());
    const uint16_t count = TableCursor::LoadCache(held);
    const auto& cards = TheTable<CardRecord>;
    std::vector<uint16_t>& byCode = TheTable<CardRecord>.Second;
    for (uint16_t n = cards.After(0); n != 0; n = cards.After(n)) byCode.push_back(n);
    std::stable_sort(byCode.begin(), byCode.end(), ComesBefore);
    return count;
}
