// Discounts and surcharges, on a line or on a subtotal.
#include "sale/order/LineDraft.h"

#include "bill/PortionMasks.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Discounts.h"

#include <algorithm>

namespace {

constexpr int32_t MostSurcharge = 9'999'999;
// Percentages are counted in hundredths, so 10,000 is 100%.
constexpr uint32_t WholePercent = 10'000;

DiscountChargeRecord StoredDiscount(uint16_t number) {
    CDiscountCursor discount;
    discount.Read(number);
    return discount.Record;
}

// What was typed before the key: as it stands, or scaled to hundredths when a point was typed.
uint64_t Keyed(const RegEntry& entry, uint32_t typed, int withoutPoint) {
    // For a percentage, 10 typed with or without a closing point gives 1000; 12.5 arrives as 125
    // and gives 1250; 12.50 is 1250 already. The product is 64 bits wide, so a 32-bit number can't
    // overflow it.
    switch (entry.DecimalState) {
    case Decimals::None: return uint64_t{typed} * withoutPoint;
    case Decimals::PointTyped: return uint64_t{typed} * 100;
    case Decimals::One: return uint64_t{typed} * 10;
    case Decimals::Two: break;
    }
    return typed;
}

uint64_t KeyedPercent(const RegEntry& entry) { return Keyed(entry, entry.Number, 100); }

// A price that was taken is used as it stands. Otherwise an amount typed without a point is in the
// smallest unit already: 250 stays 250.
uint64_t KeyedAmount(const RegEntry& entry) {
    if (entry.PriceTaken) return entry.Price;
    return Keyed(entry, entry.Price ? entry.Price : entry.Number, 1);
}

// Behind the menu that it is for; it belongs to the same parts.
int32_t AttachToMenu(LineDraft& line, int menu) {
    const TrackRow& row = line.Bill.Row[menu];
    const int32_t base = Track_LastLineAmount(line.Bill, menu);
    // Handed on through the entry: CopyKeyedDiscount puts it into the new row.
    line.Entry.LinkGroup = row.LinkGroup;
    line.Row.Parts = row.Parts;
    line.Row.Course = row.Course;
    line.At = menu + 1;
    Track_ClearMarks(line.Bill);
    return base;
}

// Behind the last row of a line, or behind the price of a set menu or a pair: its parts cost nothing.
int BehindLine(const TrackRecord& bill, int last) {
    const int sold = FindRowBack(bill, LineRows + RowTypes{RowType::Subtotal}, last);
    const int priced = sold < 0 ? sold : Track_PricedRow(bill, sold);
    // With the price in row 3, something attached to it in row 4 and the parts from row 5 on, the
    // place is 5 and not behind the part.
    return priced == sold ? last + 1 : EndOfRun(bill, priced, AttachedRows);
}

// Behind the marked rows, or behind the last line. Gives what that line costs.
int32_t AttachToLine(LineDraft& line) {
    TrackRecord& bill = line.Bill;
    const int marked = FindRowBack(bill, [](const TrackRow& row) { return row.Marked; });
    line.At = BehindLine(bill, marked >= 0 ? marked : Track_LastSold(bill));
    if (line.At > 0) line.Row.Course = bill.Row[line.At - 1].Course; // else it would leave its line
    Track_ClearMarks(bill);
    return Track_LastLineAmount(bill, line.At - 1);
}

// The new row takes the place of the old discount. The base is asked for at the row before, so the
// old discount isn't what the new one is reckoned from.
int32_t ReplaceDiscount(LineDraft& line, int row) {
    Track_ClearMarks(line.Bill);
    line.At = row;
    line.Replaces = true;
    line.Row.Course = line.Bill.Row[row].Course;
    return Track_LastLineAmount(line.Bill, row - 1);
}

// Finds the place of the line and the amount that it applies to.
LineResult FindTarget(LineDraft& line, int32_t& base) {
    // Either one of two special values or a row: a combo menu gets the new line behind it, and a
    // row of another type is replaced.
    const int target = Track_FindDiscountTarget(line.Bill);
    if (target == NothingToDiscount) return LineResult::NothingToDiscount;
    if (target == LineBefore) {
        base = AttachToLine(line);
    } else if (line.Bill.Row[target].Type == RowType::ComboMenu) {
        base = AttachToMenu(line, target);
    } else {
        base = ReplaceDiscount(line, target);
    }
    // A base of 0 stays 0, whatever the supplements are.
    if (base) base += Menu_Supplements(line.Bill, line.Bill.Row[line.At - 1]);
    return LineResult::Done;
}

// Called once the place is known, because AttachToMenu leaves the link group in the entry, and
// before TakePercent, which replaces the quantity of 1 with the percentage. The entry's link group
// is cleared so that it doesn't pass to a later line.
void CopyKeyedDiscount(LineDraft& line) {
    line.Row.VatCode = line.Entry.VatCode;
    line.Row.Item = line.Entry.Record;
    line.Row.LinkGroup = line.Entry.LinkGroup;
    line.Row.MenuPosition = line.Entry.MenuPosition;
    line.Row.Quantity = 1;
    line.Entry.LinkGroup = 0;
}

// The share of the line before it, keyed or stored.
LineResult TakePercent(LineDraft& line, int32_t base, int64_t& amount) {
    uint64_t percent = KeyedPercent(line.Entry);
    // A typed percentage can't exceed 100%, not even for a surcharge. A stored one can, up to the
    // 0xFFFF that the 16-bit quantity holds.
    if (percent > WholePercent) return LineResult::ValueRefused;
    if (percent == 0) percent = StoredDiscount(line.Entry.Record).Value;
    if (percent == 0 || percent > 0xFFFF) return LineResult::ValueRefused;
    line.Row.Quantity = static_cast<uint16_t>(percent);
    // 10% of 1250 is 1250 * 1000 / 10,000 = 125. A negative base gives a negative amount, which is
    // refused.
    amount = Amount_DivRound(int64_t{base} * static_cast<int64_t>(percent), WholePercent);
    return amount < 0 ? LineResult::ValueRefused : LineResult::Done;
}

// Behind the bill's last row, on a subtotal that is made when there is none.
LineResult PlaceOnSubtotal(LineDraft& line) {
    TrackRecord& bill = line.Bill;
    const int last = Track_LastSold(bill);
    if (last < 0 || bill.Row[last].LinkGroup) return LineResult::NothingToDiscount;
    line.At = last + 1;
    if (bill.Row[last].Type == RowType::Subtotal) return LineResult::Done;
    return line.Insert(line.At, SubtotalRow(line)) ? LineResult::Done : LineResult::BillFull;
}

} // namespace

// With WholeLine the discount goes straight behind the marked or last line: it replaces no earlier
// discount, and menu supplements aren't added to the base.
LineResult Line_PercentDiscount(LineDraft& line) {
    int32_t base = 0;
    if (line.Entry.WholeLine) {
        base = AttachToLine(line);
    } else if (const LineResult found = FindTarget(line, base); found != LineResult::Done) {
        return found;
    }
    CopyKeyedDiscount(line);
    int64_t amount = 0;
    const LineResult taken = TakePercent(line, base, amount);
    if (taken != LineResult::Done) return taken;
    if (amount > base || amount > line.Bill.RunningTotal) return LineResult::DiscountTooHigh;
    return line.TakeFromTotal(amount) ? LineResult::Done : LineResult::ValueRefused;
}

LineResult Line_FixedDiscount(LineDraft& line) {
    RegEntry& entry = line.Entry;
    int64_t value = static_cast<int64_t>(KeyedAmount(entry));
    if (value == 0) value = StoredDiscount(entry.Record).Value;
    if (value == 0) return LineResult::ValueRefused;

    int32_t base = line.Bill.RunningTotal - line.Bill.AddedVat;
    LineResult placed = LineResult::Done;
    if (entry.OnSubtotal) {
        base -= line.Bill.PaidTotal;
        // A subtotal is made only when the value fits; otherwise the check further down refuses it
        // and no row has been added. With a running total of 5000, no added VAT and 4500 paid, 500
        // is left, so 600 is refused.
        if (base >= value) placed = PlaceOnSubtotal(line);
    } else {
        if (entry.Record == SubtotalDiscount && !line.Insert(line.At, SubtotalRow(line))) return LineResult::BillFull;
        placed = FindTarget(line, base);
    }
    if (placed != LineResult::Done) return placed;
    if (base < value) return LineResult::ValueRefused;

    CopyKeyedDiscount(line);
    entry.Price = static_cast<uint32_t>(value);
    return line.TakeFromTotal(value) ? LineResult::Done : LineResult::ValueRefused;
}

// Unlike the discount, it isn't held against the line or the running total, but an amount that
// rounds to 0 is refused: 3% of 10 adds nothing.
LineResult Line_PercentSurcharge(LineDraft& line) {
    int32_t base = 0;
    const LineResult found = FindTarget(line, base);
    if (found != LineResult::Done) return found;
    CopyKeyedDiscount(line);
    int64_t amount = 0;
    const LineResult taken = TakePercent(line, base, amount);
    if (taken != LineResult::Done) return taken;
    return amount && line.AddToTotal(amount) ? LineResult::Done : LineResult::ValueRefused;
}

LineResult Line_FixedSurcharge(LineDraft& line) {
    int32_t base = 0;
    const LineResult found = FindTarget(line, base);
    if (found != LineResult::Done) return found;
    // Filled in before the copy, since both the row's item and the stored amount are taken from
    // this number.
    if (line.Entry.Record == 0) line.Entry.Record = AdjustmentSurcharge;
    CopyKeyedDiscount(line);
    int64_t amount = static_cast<int64_t>(KeyedAmount(line.Entry));
    if (amount == 0) amount = StoredDiscount(line.Entry.Record).Value;
    if (amount == 0 || amount > MostSurcharge) return LineResult::ValueRefused;
    return line.AddToTotal(amount) ? LineResult::Done : LineResult::ValueRefused;
}
