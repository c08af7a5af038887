/*
 * Keeps the cards findable by code through a second list of card numbers, sorted by the codes in
 * the table. Loading builds that list, and each write here puts its card in place again under the
 * same table lock, since the search by code is a binary one and needs the order intact. Lookups
 * leave the found record in the cursor.
 */
#include "data/records/Cards.h"

namespace {

constexpr size_t CodeLength = sizeof(CardRecord::Code) - 1;

// With the NULs behind it: only the whole code is the card's.
std::string_view CodeOf(uint16_t n) {
    const CardRecord* card = TheTable<CardRecord>.Find(n);
    return card ? std::string_view(card->Code, CodeLength) : std::string_view();
}

bool ComesBefore(uint16_t a, uint16_t b) { return CodeOf(a) < CodeOf(b); }

// The card's place in the order of codes may be another one now.
void PlaceByCode(const Held&, uint16_t n) {
    auto& cards = TheTable<CardRecord>;
    // The table already holds the new code, so the old entry may stand out of order; it must go
    // before the binary search for the new place.
    std::erase(cards.Second, n);
    if (cards.Find(n))
        cards.Second.insert(std::upper_bound(cards.Second.begin(), cards.Second.end(), n, ComesBefore), n);
}

} // namespace

void Card_ApplyProfile(CardRecord& card, const CardProfile& profile) {
    card.PointsExpiry = profile.PointsExpiry;
    card.Rank = profile.Rank;
    card.MinimumPoints = profile.MinimumPoints;
    card.DiscountPoints = profile.DiscountPoints;
}

bool CCardCursor::Write(uint16_t n) {
    const Held held(TableLock<CardRecord>());
    if (!TableCursor::Write(held, n)) return false;
    // With 0 the cursor wrote under its own number. The lock is still held, so nobody searches
    // between the write and the placing.
    PlaceByCode(held, n ? n : Number);
    return true;
}

uint16_t CCardCursor::LoadCache() {
    const Held held(TableLock<CardRecord>());
    const uint16_t count = TableCursor::LoadCache(held);
    auto& cards = TheTable<CardRecord>;
    for (uint16_t n = cards.After(0); n != 0; n = cards.After(n)) cards.Second.push_back(n);
    std::stable_sort(cards.Second.begin(), cards.Second.end(), ComesBefore);
    return count;
}

uint16_t CCardCursor::FindByCode(const Stringx& code, std::optional<CardType> type) {
    const Held held(TableLock<CardRecord>());
    const TableCache<CardRecord>& cards = TheTable<CardRecord>;
    // Cut and filled up with NULs to the length that CodeOf returns; otherwise no shorter code
    // would ever compare equal.
    std::string wanted(code.View().substr(0, CodeLength));
    wanted.resize(CodeLength);
    auto card = std::lower_bound(cards.Second.begin(), cards.Second.end(), wanted,
                                 [](uint16_t n, const std::string& text) { return CodeOf(n) < text; });
    // An import may have given several cards the same code.
    for (; card != cards.Second.end() && CodeOf(*card) == wanted; ++card) {
        // Find can't return null here: a missing card has an empty code, which differs from the
        // full-length one wanted.
        if (!type || cards.Find(*card)->Type == *type) return Read(held, *card) ? Number : 0;
    }
    return 0;
}

uint16_t CCardCursor::FindFidelityCard(uint16_t customer) {
    const Held held(TableLock<CardRecord>());
    const uint16_t card = TheTable<CardRecord>.FindIf([&](const CardRecord& record) {
        return record.Type == CardType::Fidelity && record.Holder == customer && !record.Disabled;
    });
    return card != 0 && Read(held, card) ? card : 0;
}

uint16_t CCardCursor::CreateOrderCard(const Stringx& code, uint16_t item) {
    const Held held(TableLock<CardRecord>());
    // A cursor of its own, so that the caller's stays untouched if there is no room or the write
    // fails.
    CCardCursor card;
    if (!card.FindFree(held)) return 0;
    card.Record.Type = CardType::Order;
    card.Record.Function = item;
    code.CopyToBuffer(card.Record.Code, CodeLength, '\0');
    // The base's write takes the lock already held; the card must then be placed by hand.
    if (!card.TableCursor::Write(held)) return 0;
    PlaceByCode(held, card.Number);
    return Read(held, card.Number) ? Number : 0;
}
