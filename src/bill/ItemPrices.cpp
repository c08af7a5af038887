/*
 * Prices a line at a given unit price, finds the price list and VAT code that go with it, and
 * prices a pair of dishes. A line is a span with the item in its first row and what belongs to it
 * behind, so it must never be empty. Line_PriceAt leaves timed items to Track_PriceOfTime and
 * weighed ones to Item_PriceOfMeasure, and multiplies the others by their quantity.
 */
#include "bill/ItemPrices.h"

#include "bill/KindCharge.h"
#include "bill/TimedItems.h"
#include "core/Money.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"

namespace {

// The row that tells the item's weight, null while it has none.
const TrackRow* WeightOf(std::span<const TrackRow> line) {
    for (const TrackRow& row : line.subspan(1)) {
        // The span may run on into the next line, whose weight must not count here.
        if (!AttachedRows(row)) break;
        if (Is(row, RowType::ItemSurcharge) && row.Weighed && row.Item != FreeModifier) return &row;
    }
    return nullptr;
}

} // namespace

std::optional<int64_t> Item_PriceOfMeasure(bool isOnScale, int32_t unit, uint32_t measure, uint32_t value,
                                           uint16_t quantity) {
    int64_t amount = int64_t{unit} * measure;
    if (isOnScale) return Amount_DivRound(amount, 1000);
    // Only this product can leave 64 bits. Unit 2000, measure 250, value 1000 and quantity 2 give
    // 1,000,000,000, so 1000 after the division.
    if (__builtin_mul_overflow(amount, int64_t{value} * quantity, &amount)) return {};
    return Amount_DivRound(amount, 1'000'000);
}

std::optional<int64_t> Line_PriceAt(std::span<TrackRow> line, int32_t unit) {
    TrackRow& item = line[0];
    if (item.Timed) return Track_PriceOfTime(item, unit);
    const TrackRow* weight = WeightOf(line);
    if (!item.Weighed && !weight) return int64_t{unit} * item.Quantity;
    // Kept even while there is no weight yet, so that the line can be priced later; a shared row
    // keeps what it has.
    if (!item.Shared) item.UnitPrice = unit;
    CModifierCursor by;
    if (!weight || !by.Read(weight->Item)) return 0;
    return Item_PriceOfMeasure(weight->OnScale, unit, weight->Measure, by.Record.Value, item.Quantity);
}

int Line_PriceList(std::span<const TrackRow> line, int list) {
    for (const TrackRow& row : line.subspan(1)) {
        if (!Row_IsOfLine(row)) break;
        // No break here: of several modifiers that name a list, the last one wins.
        if (ModifierRows(row)) list = Modifier_PriceLevel(row.Item).value_or(list);
    }
    return list;
}

bool Line_HasOwnPrice(std::span<const TrackRow> line, const PluRecord& sold) {
    return sold.OpenPrice || (line[0].OnScale && !line[0].Weighed && !WeightOf(line));
}

bool Line_IsOfNoList(std::span<const TrackRow> line, const PluRecord& sold) {
    const TrackRow& item = line[0];
    if (Line_HasOwnPrice(line, sold)) return true;
    const bool isMeasured = item.Weighed || item.OnScale || item.Timed; // then it is the price of a unit
    const int64_t price = isMeasured ? item.Shared ? 0 : int64_t{item.UnitPrice} : int64_t{item.Amount};
    // Three pieces for 750 match a list price of 250; 700 matches none. A price of 0 never counts
    // as off the list.
    const auto isSame = [&](int64_t own) { return own * (isMeasured ? 1 : item.Quantity) == price; };
    constexpr RowTypes listed{RowType::Item, RowType::Menu}; // other menus have their supplements taken off
    return listed(item) && price && std::ranges::none_of(sold.Prices, isSame);
}

bool Row_NamesPriceList(const TrackRow& row) { return ModifierRows(row) && Modifier_PriceLevel(row.Item); }

uint8_t Item_VatCode(const PluRecord& sold, int list) { return sold.TaxFree ? NoVat : sold.TaxIndex(list); }

uint8_t Dish_VatCode(const PluRecord& dish, int list) {
    const bool hasOwn = dish.TaxIndex(SupplementLevel) != dish.TaxIndex(0);
    return Item_VatCode(dish, hasOwn ? SupplementLevel : list);
}

void Menu_TaxDishes(TrackRecord& bill, const TrackRow& menu, int list) {
    const uint8_t link = menu.LinkGroup;
    const uint32_t number = MenuNumber(menu); // of a set menu
    CPluCursor dish;
    for (TrackRow& row : Rows(bill)) {
        // Without a link the menu number decides, and 0 must match nothing, or dishes outside of
        // menus would be taxed as well. Totals are not renewed here.
        const bool isPart = link ? row.LinkGroup == link : number && MenuNumber(row) == number;
        if (isPart && Is(row, RowType::Item) && dish.Read(row.Item)) row.VatCode = Dish_VatCode(dish.Record, list);
    }
}

int32_t Pair_Price(std::span<const uint16_t> dishes, int priceLevel) {
    int64_t sum = 0;
    for (const uint16_t dish : dishes)
        if (CPluCursor item; item.Read(dish)) sum += item.Record.Prices[priceLevel];
    // The mean, rounded: 900 and 1100 give 1000. There must be at least one dish.
    return static_cast<int32_t>(Amount_DivRound(sum, std::ssize(dishes)));
}

std::vector<int> DishesOfPair(const TrackRecord& bill, int pair) {
    const auto isDish = [](const TrackRow& row) { return Is(row, RowType::Item) && row.Attached && !row.LinkGroup; };
    std::vector<int> dishes;
    if (!PairRows(bill.Row[pair])) return dishes;
    // Attached rows are passed over, so that a dish behind another one's modifiers is still found.
    const int end = EndOfRun(bill, pair, [&](const TrackRow& row) { return AttachedRows(row) || isDish(row); });
    for (int i = pair + 1; i < end; ++i)
        if (isDish(bill.Row[i])) dishes.push_back(i);
    return dishes;
}
