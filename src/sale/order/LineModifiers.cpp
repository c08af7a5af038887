// Lines that change the item before them: modifiers, and condiments priced by one.
#include "sale/order/LineDraft.h"

#include "bill/ItemPrices.h"
#include "bill/PortionMasks.h"
#include "bill/VatTotals.h"
#include "core/Money.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Condiments.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"

#include <algorithm>

namespace {

// The item that the line changes, null when there is none.
TrackRow* ItemBefore(LineDraft& line) {
    // Both builders call LinkToItem and refuse At 0 before they come here. Only items are looked
    // for, so earlier modifiers and condiments of the same item are passed over.
    const int at = Track_FindTypeBackward(line.Bill, RowType::Item, line.At - 1);
    return at < 0 ? nullptr : &line.Bill.Row[at];
}

// Adds the amount to the bill or, when the modifier reduces the price, takes it off a line that is worth it.
// A condiment may cost less than nothing: a bottle that comes back.
LineResult Apply(LineDraft& line, bool reduces, int64_t amount, RowType adding, RowType reducing) {
    // An amount below zero changes sides, so that no row holds a negative one: -25 that was to be
    // added becomes a reducing row of 25, and the total falls by 25.
    if (amount < 0) return Apply(line, !reduces, -amount, adding, reducing);
    line.Row.Type = reduces ? reducing : adding;
    if (!reduces) return line.AddToTotal(amount) ? LineResult::Done : LineResult::PriceTooHigh;
    const TrackRow* item = ItemBefore(line);
    // What the menu pays is for one piece, hence the quantity: a net of 200 and 150 for each of 2
    // pieces cover a reduction of up to 500.
    const int64_t ofMenu =
        item ? int64_t{Dish_PaidByMenu(line.Bill, *item, line.Request.PriceLevel)} * item->Quantity : 0;
    const bool covered = amount <= MostAmount && Track_LastItemNet(line.Bill) + ofMenu >= amount;
    return covered && line.TakeFromTotal(amount) ? LineResult::Done : LineResult::ValueRefused;
}

void CopyFromItem(LineDraft& line, const TrackRow& item) {
    line.Row.Measure = static_cast<int32_t>(line.Entry.Price);
    line.Row.Sent = item.Sent;
    line.Row.PrinterMask = item.PrinterMask;
}

// Moves the running total by the difference alone: from 500 to 650 it grows by 150. The range is
// checked first, so a refused amount changes neither row nor total.
bool Reprice(TrackRecord& bill, TrackRow& item, int64_t amount) {
    if (amount < 0 || amount > MostAmount) return false;
    bill.RunningTotal += static_cast<int32_t>(amount) - static_cast<int32_t>(item.Amount);
    item.Amount = static_cast<uint32_t>(amount);
    return true;
}

// A pair costs what its dishes do. Of several pairs some may have an extra: then a dish stands in two rows.
int32_t UnitPrice(const TrackRecord& bill, std::span<const int> dishes, const PluRecord& sold, int level) {
    std::vector<uint16_t> items;
    // One number for each piece, not for each row: a dish of quantity 2 and one of quantity 1 give
    // three. Without dishes the article's own price counts.
    for (const int dish : dishes) items.insert(items.end(), bill.Row[dish].Quantity, bill.Row[dish].Item);
    return items.empty() ? +sold.Prices[level] : Pair_Price(items, level);
}

// The item is sold by weight or another measure, which is in the entry's price.
LineResult Measure(LineDraft& line, const ModifierRecord& modifier) {
    TrackRow* item = ItemBefore(line);
    CPluCursor sold;
    if (!item || !sold.Read(item->Item)) return LineResult::ValueRefused;

    CopyFromItem(line, *item);
    line.Row.Step = NoStep;
    line.Row.Weighed = 1;
    // An item that is not shared keeps the unit price it was first given, so measuring it again
    // uses that price even if the level has changed. A unit price of 0 counts as none.
    const bool hasOwnPrice = !item->Shared && item->UnitPrice; // of when it was touched
    const int list = Line_PriceList(Rows(line.Bill).subspan(item - line.Bill.Row), line.PriceLevel);
    const int level = item->MenuPosition ? SupplementLevel : list; // also if it is weighed later
    const int32_t unit = hasOwnPrice ? +item->UnitPrice : +sold.Record.Prices[level];
    if (!item->Shared) item->UnitPrice = unit;
    const auto amount =
        Item_PriceOfMeasure(line.Row.OnScale, unit, line.Entry.Price, modifier.Value, line.Entry.LastQuantity);
    // The price goes into the item's row, and the modifier's own row keeps amount 0. Reprice
    // replaces the old amount, so measuring twice does not add up.
    return amount && Reprice(line.Bill, *item, *amount) ? LineResult::Done : LineResult::PriceTooHigh;
}

// The item is sold at another of its prices.
LineResult ChangePriceLevel(LineDraft& line, const ModifierRecord& modifier) {
    constexpr RowTypes priced{RowType::Item, RowType::Menu, RowType::ComboMenu}; // a handheld's has no parts yet
    const int at = FindRowBack(line.Bill, priced, line.At - 1);
    if (at < 0) return LineResult::ValueRefused;

    CopyFromItem(line, line.Bill.Row[at]);
    // Value counts from 1 and levels from 0: 3 means level 2. The row's VatCode then holds that
    // level instead of a VAT code.
    const int level = modifier.Value - 1;
    line.Row.VatCode = level;
    return Item_SellAtLevel(line.Bill, at, level);
}

LineResult ChangeByPercent(LineDraft& line, const ModifierRecord& modifier) {
    line.Entry.LastQuantity = std::max<uint16_t>(line.Entry.LastQuantity, 1);
    line.Row.Percentage = modifier.Value;
    const int64_t unit = line.Entry.LastAmount / line.Entry.LastQuantity;
    // The percentage is taken of one piece and then multiplied: 1000 for 3 pieces gives a unit of
    // 333, and the odd 1 carries no percentage.
    const int64_t amount = Amount_Percent(unit, modifier.Value) * line.Entry.LastQuantity;
    return Apply(line, modifier.ReducePrice, amount, RowType::PercentOn, RowType::PercentOff);
}

LineResult ChangeByAmount(LineDraft& line, const ModifierRecord& modifier) {
    const int64_t unit = modifier.FreePrice ? line.Entry.Price : modifier.Value;
    const int64_t amount = unit * line.Entry.LastQuantity;
    return Apply(line, modifier.ReducePrice, amount, RowType::ItemSurcharge, RowType::ItemDiscount);
}

LineResult SellDayMenuAtLevel(TrackRecord& bill, TrackRow& row, int level) {
    DayMenuRecord menu{};
    if (!Table_Read(row.Item, menu)) return LineResult::ValueRefused;
    if (!Reprice(bill, row, DayMenu_Price(menu, level, row.Quantity))) return LineResult::PriceTooHigh;
    row.VatCode = DayMenu_VatCode(menu, level);
    return row.Amount ? LineResult::Done : LineResult::DoneWithoutPrice;
}

} // namespace

// The given row may have its price in another one, so all that follows works on the row that
// Track_PricedRow finds. Day menus branch off early because their number belongs to a table other
// than the articles'.
LineResult Item_SellAtLevel(TrackRecord& bill, int row, int level) {
    const int at = Track_PricedRow(bill, row);
    TrackRow& item = bill.Row[at];
    if (Is(item, RowType::DayMenu)) return SellDayMenuAtLevel(bill, item, level);
    if (item.MenuPosition) return LineResult::Done; // its menu has the price
    if (Is(item, RowType::Menu)) Menu_SetPriceLevel(item, level);
    CPluCursor sold;
    if (level < 0 || level >= PriceLevels || !sold.Read(item.Item)) return LineResult::ValueRefused;
    const std::vector<int> dishes = DishesOfPair(bill, at);
    const int32_t unit = UnitPrice(bill, dishes, sold.Record, level);
    const std::span<TrackRow> line = Rows(bill).subspan(at);
    // A line of no list keeps its amount: Reprice then moves nothing, and only the VAT code
    // follows the level.
    const auto amount =
        Line_IsOfNoList(line, sold.Record) ? std::optional(int64_t{item.Amount}) : Line_PriceAt(line, unit);
    if (!amount || !Reprice(bill, item, *amount)) return LineResult::PriceTooHigh;
    item.VatCode = Item_VatCode(sold.Record, level);
    for (const int dish : dishes) bill.Row[dish].VatCode = item.VatCode; // and so have their extras
    if (RowTypes{RowType::Menu, RowType::ComboMenu}(item)) Menu_TaxDishes(bill, item, level);
    return unit || item.Amount ? LineResult::Done : LineResult::DoneWithoutPrice;
}

// LinkToItem comes first, since it sets At, by which everything below finds its item. At 0 means
// that no row stands above, so there is nothing to change.
LineResult Line_Modifier(LineDraft& line) {
    line.LinkToItem();
    if (line.At == 0) return LineResult::ValueRefused;
    line.Row.VatCode = line.Entry.VatCode;
    line.Row.Item = static_cast<uint16_t>(line.Entry.Number);
    line.Row.OnScale = line.Bill.Row[line.At - 1].OnScale;
    if (line.Entry.Number == FreeModifier) {
        line.Row.Weighed = 1;
        line.Row.Quantity = 0xFFFF;
        return LineResult::Done;
    }
    line.Row.Quantity = 1;
    // Track_LastLineAmount leaves out rows with SecondTotal, so the modifier takes the mark from
    // its item to be left out with it.
    if (const TrackRow* item = ItemBefore(line)) line.Row.SecondTotal = item->SecondTotal;

    CModifierCursor modifier;
    modifier.Read(line.Row.Item);
    if (modifier.Record.Type == ModifierType::Measure) return Measure(line, modifier.Record);
    if (modifier.Record.Type == ModifierType::PriceLevel) return ChangePriceLevel(line, modifier.Record);
    return modifier.Record.IsAmount ? ChangeByAmount(line, modifier.Record) : ChangeByPercent(line, modifier.Record);
}

LineResult Line_Condiment(LineDraft& line) {
    line.LinkToItem();
    if (line.At == 0) return LineResult::ValueRefused;
    CModifierCursor modifier;
    CCondimentCursor condiment;
    modifier.Read(line.Entry.Modifier);
    condiment.Read(line.Entry.Record);
    line.Row.VatCode = line.Entry.VatCode;
    line.Row.Item = line.Entry.Record;
    // Quantity holds the modifier's number here, not a count; the pieces come from LastQuantity.
    line.Row.Quantity = line.Entry.Modifier;
    if (const TrackRow* item = ItemBefore(line)) line.Row.SecondTotal = item->SecondTotal;

    const int64_t own = condiment.Record.Price;
    const int64_t value = modifier.Record.Value;
    // An own price of 80 and an amount of 20 give 100 a piece, so 200 for a last quantity of 2. If
    // the modifier reduces, those 200 are taken off.
    const int64_t price = modifier.Record.IsAmount ? own + value : Amount_Percent(own, value);
    return Apply(line, modifier.Record.ReducePrice, price * line.Entry.LastQuantity, RowType::Addition,
                 RowType::Deduction);
}
