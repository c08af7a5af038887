/*
 * Gives each programmable field of an item a number and finds its bits in the record through one
 * table. Reading, setting, copying and comparing go through that table, so they can run over all
 * numbers in a loop. What belongs to a field but lies outside its bits, such as the byte beside a
 * link or the tax-free flag, is handled separately in copying and comparing.
 */
#include "data/items/ItemFields.h"

#include "data/table/RecordField.h"

namespace {

using ItemPlaces = std::array<BitField, ItemField::Count>;

ItemPlaces MakeItemPlaces() {
    using R = PluRecord;
    // These fill the numbers 0 to 16, so their order must be that of the enum. Numbers that get no
    // place here or below, such as 17 or StockQuantity, keep an empty one.
    ItemPlaces at{FIELD(R, Weight),
                  FIELD(R, ShareOnBill),
                  FIELD(R, EndOfMeal),
                  FIELD(R, OnReporting),
                  FIELD(R, NoKitchenSplit),
                  FIELD(R, NoZeroPrice),
                  FIELD(R, NoExtraCombo),
                  FIELD(R, Dispencer),
                  FIELD(R, OpenText),
                  FIELD(R, Favorite),
                  FIELD(R, ExtraPriceIncluded),
                  FIELD(R, OpenPrice),
                  FIELD(R, NotOnHandhelds),
                  FIELD(R, StockLock),
                  FIELD(R, Disabled),
                  FIELD(R, StockAutoReset),
                  FIELD(R, Tare)};
    for (int i = 0; i < 32; i++) at[ItemField::Printers + i] = Field_Bits(FIELD(R, PrinterMask), i);
    for (int i = 0; i < MenuSets; i++) at[ItemField::Menus + i] = Field_Bits(FIELD(R, MenuFlags), i);
    for (int i = 0; i < ItemLinks; i++) at[ItemField::Lists + i] = FIELD_AT(R, Links[i].Value);
    for (int i = 0; i < PriceLevels; i++) {
        at[ItemField::Prices + i] = FIELD_AT(R, Prices[i].Value);
        // Three bits a level, as in PluRecord::TaxIndex: level 2 has bits 6 to 8.
        at[ItemField::Taxes + i] = Field_Bits(FIELD(R, TaxIndexes), i, 3);
    }
    at[ItemField::Cost] = FIELD(R, Cost);
    at[ItemField::Commission] = FIELD(R, Commission);
    at[ItemField::StockMode] = FIELD(R, Stock);
    at[ItemField::Priority] = FIELD(R, Priority);
    at[ItemField::KeyStyle] = FIELD(R, KeyLook);
    at[ItemField::ScaleMode] = FIELD(R, Balance);
    at[ItemField::Note] = FIELD(R, NoteIndex);
    at[ItemField::TimerMode] = FIELD(R, TimerMode);
    at[ItemField::TareValue] = FIELD(R, TareValue);
    return at;
}

} // namespace

// The table is built at the first call. A number outside 0 to Count - 1 makes at() throw.
BitField ItemField_Place(int id) {
    static const ItemPlaces places = MakeItemPlaces();
    return places.at(id);
}

int32_t ItemField_Get(const PluRecord& item, int id) {
    const BitField place = ItemField_Place(id);
    return place.Mask ? static_cast<int32_t>(place.Get(BytesOf(item))) : 0;
}

// A value too large loses its upper bits: 9 as a tax index of three bits becomes 1. Fields without
// a place are passed over.
void ItemField_Set(PluRecord& item, int id, int32_t value) {
    if (const BitField place = ItemField_Place(id); place.Mask) place.Set(RoomOf(item), value & place.Mask);
}

void ItemFields_Copy(PluRecord& to, const PluRecord& from, const ItemFieldSet& fields) {
    for (int id = 0; id < ItemField::Count; id++) {
        // Number 84 is link 3; numbers before Lists come out negative and those after the last
        // link too large.
        const int link = id - ItemField::Lists;
        const bool isList = link >= 0 && link < ItemLinks;
        if (!fields[id] || (isList && (to.Type != PluType::Item || from.Type != PluType::Item))) continue;
        ItemField_Set(to, id, ItemField_Get(from, id));
        if (isList) to.LinkBytes[link] = from.LinkBytes[link];
    }
    // The tax-free flag goes with the VAT of the first price level alone; the other levels don't
    // bring it.
    if (fields[ItemField::Taxes]) to.TaxFree = from.TaxFree;
}

// A level follows if it was equal to the first one before. While the item is being made, prices
// 500, 500, 450 become 600, 600, 450 when the first is set to 600. VAT follows at any time, and
// for the supplement level too.
void ItemFields_FollowFirstPrice(PluRecord& item, const PluRecord& before, bool isBeingMade) {
    const bool newPrice = isBeingMade && item.Prices[0] != before.Prices[0];
    const bool newTax = item.TaxIndex(0) != before.TaxIndex(0);
    for (int level = 1; level < PriceLevels; level++) {
        const bool isSupplement = level == SupplementLevel; // parts of a menu cost nothing more
        if (newPrice && !isSupplement && before.Prices[level] == before.Prices[0]) item.Prices[level] = item.Prices[0];
        if (newTax && before.TaxIndex(level) == before.TaxIndex(0)) item.SetTaxIndex(level, item.TaxIndex(0));
    }
}

bool ItemFields_HasPrice(const PluRecord& item) {
    const auto isPrice = [](int price) { return price != 0; };
    return std::any_of(item.Prices, item.Prices + SupplementLevel, isPrice); // alone: a menu's part may have had none
}

// Fields without a place read as 0 on both sides, so they agree.
ItemFieldSet ItemFields_Agreeing(const PluRecord& a, const PluRecord& b) {
    ItemFieldSet same;
    for (int id = 0; id < ItemField::Count; id++) same[id] = ItemField_Get(a, id) == ItemField_Get(b, id);
    // A list agrees only if the byte beside its link does, too, as both are copied together.
    for (int link = 0; link < ItemLinks; link++)
        if (a.LinkBytes[link] != b.LinkBytes[link]) same.reset(ItemField::Lists + link);
    // The flag holds for the whole item, so if it differs, the VAT of no level agrees.
    for (int level = 0; level < PriceLevels && a.TaxFree != b.TaxFree; level++) same.reset(ItemField::Taxes + level);
    return same;
}
