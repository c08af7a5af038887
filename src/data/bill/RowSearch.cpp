/*
 * Searches the rows of a bill without changing them. The answers rest on the order of rows: what
 * is added to a line or taken off stands behind it, and rows for the whole bill and payments come
 * after the lines. Track_FindDiscountTarget goes by the marked rows if there are some, else by the
 * end of the bill. For a plain line both ways ask Track_PricedRow, as a part leaves the price to
 * its menu or pair, and then TargetBehind, which refuses a line that has its discount.
 */
#include "data/bill/RowSearch.h"

#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Discounts.h"

namespace {

constexpr RowTypes LineStarts = ItemRows + RowTypes{RowType::Subtotal, RowType::Department};

// A line takes one discount, unless a new line comes first.
int TargetBehind(const TrackRecord& bill, int row) {
    // With item, discount, item in rows 0 to 2, row 0 meets the discount first and gives
    // NothingToDiscount; behind row 2 nothing follows, which gives LineBefore.
    const int next = FindRow(bill, LineStarts + DiscountRows, row + 1);
    return next >= 0 && DiscountRows(bill.Row[next]) ? NothingToDiscount : LineBefore;
}

int TargetAmongMarked(const TrackRecord& bill) {
    const auto isMarked = [](const TrackRow& row) { return row.Marked; };
    const auto isMarkedCombo = [](const TrackRow& row) { return row.Marked && Is(row, RowType::ComboMenu); };
    // The first marked row that fits one of the cases decides; marked rows that fit none are
    // passed over.
    for (int i = FindRow(bill, isMarked); i >= 0; i = FindRow(bill, isMarked, i + 1)) {
        const TrackRow& row = bill.Row[i];
        if (AdjustmentRows(row)) return i;
        if (Is(row, RowType::ComboMenu) && row.LinkGroup) return i;
        if (Is(row, RowType::Item) && row.LinkGroup) {
            // A linked item isn't discounted by itself: a marked ComboMenu row has to follow it.
            const int combo = FindRow(bill, isMarkedCombo, i + 1);
            return combo >= 0 ? combo : NothingToDiscount;
        }
        if (ItemRows(row) || Is(row, RowType::Department)) return TargetBehind(bill, Track_PricedRow(bill, i));
    }
    return NothingToDiscount;
}

int TargetAtEnd(const TrackRecord& bill) { // a card that is to pay has paid nothing yet
    const auto isPromised = [](const TrackRow& row) { return Payment_IsCard(row) && row.Amount == 0; };
    // Rows for the whole bill and cards yet to pay stand behind the last line and must not hide
    // it.
    const int end = FindRowBack(bill, [&](const TrackRow& row) { return !Row_IsForBill(row) && !isPromised(row); });
    if (end < 0) return NothingToDiscount;
    // A last row in a link group belongs to a combo, so the discount goes to the ComboMenu row of
    // that group.
    if (const uint8_t group = bill.Row[end].LinkGroup) {
        const int combo = FindRowBack(
            bill, [&](const TrackRow& row) { return Is(row, RowType::ComboMenu) && row.LinkGroup == group; });
        return combo >= 0 ? combo : NothingToDiscount;
    }
    // Payments are sought too, so that they stop the search: when one comes after the last line,
    // there is nothing to discount.
    const int last = FindRowBack(bill, LineStarts + DiscountRows + RowTypes{RowType::Payment}, end);
    const bool isLine = last >= 0 && LineStarts(bill.Row[last]);
    return isLine ? TargetBehind(bill, Track_PricedRow(bill, last)) : NothingToDiscount;
}

} // namespace

bool Row_IsForBill(const TrackRow& row) {
    // BillItem::First itself counts for a Subtotal row, but not for a Promotion.
    return (Is(row, RowType::Promotion) && row.Item > BillItem::First) ||
           (Is(row, RowType::Subtotal) && row.Item >= BillItem::First);
}

bool Row_IsForCards(const TrackRow& row) { return Is(row, RowType::FixedSurcharge) && row.Item == DrinkCardSettlement; }

bool Payment_IsCard(const TrackRow& row) { return Is(row, RowType::Payment) && row.Quantity == CardPayment; }

bool Row_CameWithGuest(const TrackRow& row) { return Payment_IsCard(row) || Row_IsForBill(row); }

int Track_LastSold(const TrackRecord& bill) {
    return FindRowBack(bill, [](const TrackRow& row) { return !Is(row, RowType::Payment) && !Row_IsForBill(row); });
}

int Track_FindTypeBackward(const TrackRecord& bill, RowType type, int from) {
    return FindRowBack(bill, RowTypes{type}, from);
}

// Some may have been given away. Who comes or goes is one of the others.
int Track_FindCovers(const TrackRecord& bill) {
    const int paid = FindRow(bill, [](const TrackRow& row) { return Is(row, RowType::Covers) && !row.SecondTotal; });
    return paid >= 0 ? paid : FindRow(bill, RowTypes{RowType::Covers});
}

int Track_FindCoversFor(const TrackRecord& bill, uint32_t guests) {
    const int known = Track_FindCovers(bill);
    const bool sitForNothing = known >= 0 && bill.Row[known].SecondTotal;
    // If covers for 2 pieces sit for nothing, 3 guests give -1, while 2 or fewer still find that
    // row.
    return sitForNothing && guests > static_cast<uint32_t>(Row_Pieces(bill.Row[known])) ? -1 : known;
}

int Track_FindOpenItemSurcharge(const TrackRecord& bill) {
    const auto isWeighed = [](const TrackRow& row) { // a scale has told it at once, also if a share weighs nothing
        return Is(row, RowType::Item) && row.OfferReason == 0 && row.Weighed && !row.OnScale;
    };
    for (int item = FindRow(bill, isWeighed); item >= 0; item = FindRow(bill, isWeighed, item + 1)) {
        const int surcharge = FindRow(bill, RowTypes{RowType::ItemSurcharge}, item + 1);
        // Without a surcharge behind this item there is none behind a later one either.
        if (surcharge < 0) return -1;
        if (bill.Row[surcharge].Measure == 0) return surcharge;
    }
    return -1;
}

bool Row_IsPart(const TrackRow& row) { return row.LinkGroup || row.Attached || MenuNumber(row); }

bool Row_LacksPrice(const TrackRow& row) {
    // A Menu row has a menu number too, but it carries the price, so the number doesn't excuse it
    // from having one.
    const bool isPaidWithMenu = row.LinkGroup || row.Attached || (MenuNumber(row) && !Is(row, RowType::Menu));
    const bool mayCostNothing = !row.NoZeroPrice || isPaidWithMenu;
    // PriceMissing counts even where a zero amount is allowed; an OfferReason overrules both.
    return !row.OfferReason && (row.PriceMissing || (row.Amount == 0 && !mayCostNothing)); // nobody pays what was lost
}

int Track_FindItemNeedingPrice(const TrackRecord& bill) {
    return FindRow(bill, [](const TrackRow& row) {
        // While its timer runs, an item is reported whatever its amount is by now.
        const bool isUsed = row.Timed && row.TimerRuns;
        return ItemRows(row) && row.OfferReason == 0 && (Row_LacksPrice(row) || isUsed);
    });
}

int Track_FirstUnsavedRow(const TrackRecord& bill) {
    // Unsaved rows of other kinds are passed over, so -1 doesn't mean that every row is saved.
    constexpr RowTypes stored =
        AdjustmentRows + RowTypes{RowType::Subtotal, RowType::Item, RowType::Menu, RowType::ComboMenu};
    return FindRow(bill, [&](const TrackRow& row) { return stored(row) && !row.Saved; });
}

bool Track_AnySeat(const TrackRecord& bill) {
    return AnyRow(bill, [](const TrackRow& row) { return row.Seat; });
}

bool Track_HasOpenCombo(const TrackRecord& bill) { return FindRow(bill, RowTypes{RowType::OpenCombo}, 1) >= 0; }

bool Track_HasEndOfMeal(const TrackRecord& bill) {
    return AnyRow(bill, [](const TrackRow& row) {
        CPluCursor item;
        return Is(row, RowType::Item) && item.Read(row.Item) && item.Record.EndOfMeal;
    });
}

bool Track_AllRowsVatExcluded(const TrackRecord& bill) {
    constexpr RowTypes sold{RowType::Item, RowType::Department, RowType::Menu, RowType::ComboMenu, RowType::FixedText};
    // No VAT field is read here, and a bill without sold rows gives true.
    return !AnyRow(bill, [&](const TrackRow& row) { return sold(row) && row.OfferReason == 0; });
}

bool Track_NoSubtotalDiscount(const TrackRecord& bill) {
    const RowTypes onSubtotal = AdjustmentRows + RowTypes{RowType::Promotion};
    for (int i = 1; i < bill.RowCount; ++i) {
        // The row directly behind the subtotal is enough to look at: a second discount there would
        // follow a first one.
        if (Is(bill.Row[i - 1], RowType::Subtotal) && onSubtotal(bill.Row[i])) return false;
    }
    return true;
}

uint32_t Track_HighestMenuNumber(const TrackRecord& bill) {
    uint32_t highest = 0;
    for (const TrackRow& row : Rows(bill)) highest = std::max(highest, MenuNumber(row));
    return highest;
}

int Track_SetMenuOf(const TrackRecord& bill, const TrackRow& part) {
    // Number 0 stands for no menu. A Menu row gets it as well, so that it isn't found as a part of
    // itself.
    const uint32_t number = Is(part, RowType::Menu) ? 0 : MenuNumber(part);
    return FindRowBack(
        bill, [=](const TrackRow& row) { return number && Is(row, RowType::Menu) && MenuNumber(row) == number; });
}

int Track_PricedRow(const TrackRecord& bill, int item) {
    const TrackRow& part = bill.Row[item];
    const int menu = Track_SetMenuOf(bill, part);
    // A set menu goes before a pair, and a row with a link group that is in no set menu stays its
    // own answer.
    if (menu >= 0 || !part.Attached || part.LinkGroup) return menu >= 0 ? menu : item;
    const int whole = FindRowBack(bill, PairRows, item);
    return whole >= 0 ? whole : item;
}

int64_t Track_LastItemNet(const TrackRecord& bill) {
    const auto net = [&](int first, int end) {
        int64_t sum = 0;
        for (const TrackRow& row : Rows(bill).subspan(first, end - first)) {
            if (ItemRows(row) || AddingRows(row)) sum += row.Amount;
            if (SubtractingRows(row)) sum -= row.Amount;
        }
        return sum;
    };
    const int end = Track_LastSold(bill) + 1;
    const int last = FindRowBack(bill, ItemRows + RowTypes{RowType::Subtotal, RowType::Course}, end - 1);
    if (last < 0 || !ItemRows(bill.Row[last])) return net(last + 1, end);
    const int priced = Track_PricedRow(bill, last);
    // The priced row may stand further up, so its own run is added: a menu of 2000 and a last dish
    // of 0 with an adding row of 150 make 150 + 2000 = 2150.
    return net(last, end) + (priced == last ? 0 : net(priced, EndOfRun(bill, priced, AttachedRows)));
}

int Track_FindDiscountTarget(const TrackRecord& bill) {
    return bill.MarkedCount ? TargetAmongMarked(bill) : TargetAtEnd(bill);
}

// A new row of an earlier course stands among the stored ones, so that counting them doesn't tell.
bool Row_IsStored(const TrackRecord& bill, int row) {
    if (bill.SavedRowCount == 0) return false;
    const int lastSaved = FindRowBack(bill, [](const TrackRow& other) { return other.Saved; });
    // If 3 rows are stored and a new one is put in at 1, the last saved row is 3, not below the
    // count of 3, so the flags decide and row 1 is new. Otherwise the first SavedRowCount rows are
    // the stored ones.
    return lastSaved >= bill.SavedRowCount ? bill.Row[row].Saved : row < bill.SavedRowCount;
}
