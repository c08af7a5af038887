/*
 * Fills the places of combo menus on a bill with dishes. Each way in sets up a ComboWork, whose
 * Staging is a track of its own, lets the parts be chosen there, and merges them into the bill
 * once the screen is confirmed and everything fits. The rows of the bill are changed here only
 * after that, so a cancelled choice needs no undoing. Finish ends a choice either way.
 */
#include "sale/menus/ComboComposition.h"

#include "bill/ItemPrices.h"
#include "bill/PortionMasks.h"
#include "bill/stock/StockControl.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/system/SystemData.h"
#include "sale/menus/ComboScreen.h"
#include "sale/menus/MenuComposition.h"
#include "sale/menus/PartPicker.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/selection/MenuSelectionScreen.h"
#include "sale/table/SplitOff.h"

#include <bit>

namespace {

void Finish(Sale& sale, const ComboWork& work) {
    // The bill takes its hold on the stock before Staging lets go of its own, so that there is no
    // gap between the two.
    if (sale.Bill.HasStockItems) Bill_HoldStock(sale.Bill);
    if (work.Staging.HasStockItems) Stock().ReleaseTrack(StockKey(work.Staging));
    OrderView_ScrollToEnd(sale);
    OrderView_Refresh(sale);
}

bool Choose(Sale& sale, ComboWork& work) {
    if (!ComboCompose_Screen(sale, work)) return false;
    if (!work.Fits(sale.Bill)) Tell(SaleSays::BillFull);
    return work.Fits(sale.Bill);
}

// False when the menu row is gone, the part has no place in it (MenuPosition 0) or the composition
// no longer has that place.
bool BuildLevelOf(ComboWork& work, const TrackRecord& bill, const TrackRow& part) {
    const int menu = Track_MenuOfLink(bill, part.LinkGroup);
    return menu >= 0 && work.BuildLevel(bill.Row[menu].Item, part.MenuPosition, UnitAmount(bill.Row[menu]));
}

// Held back by itself. Else its course decides.
bool MenuWaits(const TrackRecord& bill, const TrackRow& open) {
    const int menu = Track_MenuOfLink(bill, open.LinkGroup);
    return menu >= 0 && bill.Row[menu].OnHold && bill.Row[menu].Course == 0 && open.Course == 0;
}

// Who takes his menu away chooses his dessert later.
void SellLikeOthers(Sale& sale, const TrackRecord& before, const TrackRow& part) {
    const auto listOf = [&](int dish) { return Line_PriceList(Rows(before).subspan(dish), -1); };
    const auto isDish = [&](const TrackRow& row) { return Is(row, RowType::Item) && row.LinkGroup == part.LinkGroup; };
    const int first = FindRow(before, isDish);
    // Dishes of one menu that differ in their price list give no pattern to follow, so nothing
    // more is done for this part.
    for (int i = first; i >= 0; i = FindRow(before, isDish, i + 1))
        if (listOf(i) != listOf(first)) return;
    if (first >= 0) Combo_SellLike(sale, before, first, part);
    Menu_SellAsDishes(sale.Bill, before, SystemData.PriceLevel);
}

bool HasSeveralParts(const TrackRow& row) { return row.Quantity > 1 && std::popcount(+row.Parts) > 1; }

// False: cancelled.
bool ComposeRow(Sale& sale, int index) {
    TrackRecord& bill = sale.Bill;
    TrackRow& open = bill.Row[index];
    const uint32_t parts = HasSeveralParts(open) ? BillSplit_Choose(bill, index, PartChoice::ToSplit) : +open.Parts;
    if (HasSeveralParts(open) && parts == 0) return false;
    ComboWork work(bill, Combo_PortionsOf(open, parts));
    work.Staging.CurrentCourse = open.Course;
    work.Waits = MenuWaits(bill, open);
    const bool hasLevel = BuildLevelOf(work, bill, open); // else its menu was changed since: there is nothing to choose
    const bool chosen = !hasLevel || Choose(sale, work);
    // Keeps the old rows for SellLikeOthers: the drop and the merge below move rows, and open no
    // longer refers to this one after DropRow.
    const TrackRecord before = bill;
    if (chosen) {
        // With Quantity 3 and Parts 0b111, choosing for 0b011 leaves 1 and 0b100. Without a level
        // the row is reduced all the same, and nothing takes its place.
        open.Quantity -= std::min<uint16_t>(open.Quantity, static_cast<uint16_t>(work.Portions.size()));
        open.Parts &= ~parts;
        // Saved rows are the first ones on the bill, so dropping one of them leaves one fewer.
        if (open.Quantity == 0 && index < bill.SavedRowCount) --bill.SavedRowCount;
        if (open.Quantity == 0) DropRow(bill, index);
    }
    if (chosen && hasLevel) {
        bill.OrderDue = 1;
        work.MergeInto(bill);
        TrackRow part = before.Row[index];
        part.Parts = parts;
        SellLikeOthers(sale, before, part);
    }
    Finish(sale, work);
    return chosen;
}

} // namespace

void Combo_SellLike(Sale& sale, const TrackRecord& before, int dish, const TrackRow& part) {
    const int list = Is(before.Row[dish], RowType::Item) ? FindRow(before, Row_NamesPriceList, dish) : -1;
    // The price list must be named among the rows attached to this dish, not by a later one.
    if (list < 0 || list >= EndOfRun(before, dish, AttachedRows)) return;
    for (int i = sale.Bill.RowCount - 1; i >= 0; --i) { // the last one first: the others stay where they are
        const TrackRow& row = sale.Bill.Row[i];
        const bool isOfPart = row.LinkGroup == part.LinkGroup && row.MenuPosition == part.MenuPosition;
        if (!Is(row, RowType::Item) || !isOfPart || !(row.Parts & part.Parts)) continue;
        // A dish that already has a price list keeps it.
        if (Line_PriceList(Rows(sale.Bill).subspan(i), -1) >= 0) continue;
        Track_Mark(sale.Bill, i, true);
        MenuSelect_Add(sale, {.Kind = ChoiceKind::Modifier, .Modifier = before.Row[list].Item});
    }
}

bool Combo_Compose(Sale& sale, uint16_t item, int count) {
    TrackRecord& bill = sale.Bill;
    std::vector<ComboPortion> portions;
    // Link groups count up from NextLinkGroup: from 5, two menus are 5 and 6. The merge finds the
    // head of each menu by this number.
    for (int i = 0; i < count; ++i) portions.push_back({static_cast<uint8_t>(bill.NextLinkGroup + i), 1});
    ComboWork work(bill, portions);
    const int last = Track_FindTypeBackward(bill, RowType::ComboMenu);
    const bool chosen = last >= 0 && work.BuildLevels(item, bill.Row[last].Amount) && Choose(sale, work);
    if (chosen) work.MergeInto(bill);
    Finish(sale, work);
    return chosen;
}

bool Combo_ComposeRows(Sale& sale, bool all) {
    TrackRecord& bill = sale.Bill;
    std::vector<TrackRow> waiting; // each is asked for once, wherever it stands by then
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::OpenCombo) && (all || (row.Marked && waiting.empty()))) waiting.push_back(row);
    }
    for (const TrackRow& open : waiting) {
        // Composing one row drops and moves others, so each is looked up again by what identifies
        // it, not by index. One that is gone is skipped; a cancelled one ends the round.
        const int index = FindRow(bill, [&](const TrackRow& row) {
            return Is(row, RowType::OpenCombo) && row.LinkGroup == open.LinkGroup &&
                   row.MenuPosition == open.MenuPosition && row.Parts == open.Parts;
        });
        if (index >= 0 && !ComposeRow(sale, index)) break;
    }
    return AnyRow(bill, RowTypes{RowType::OpenCombo});
}

// Needs a marked row. Cancelling also returns Done, with the rows unchanged, so the result does
// not tell whether an exchange took place.
RowChange Combo_ExchangeMarked(Sale& sale, const std::function<RowChange()>& voidMarked) {
    TrackRecord& bill = sale.Bill;
    const int index = Track_FirstMarkedRow(bill);
    const TrackRow part = bill.Row[index];
    if (AttachedRows(part)) return voidMarked();
    const uint32_t parts = HasSeveralParts(part) ? BillSplit_Choose(bill, index, PartChoice::ToVoid) : +part.Parts;
    if (HasSeveralParts(part) && parts == 0) return RowChange::Done;
    ComboWork work(bill, Combo_PortionsOf(part, parts));
    work.Staging.CurrentCourse = part.Course;
    work.Waits = part.OnHold;
    const bool hasLevel = BuildLevelOf(work, bill, part); // else its menu was changed since
    RowChange result = RowChange::Done;
    // The new part is chosen before the old one is voided, so cancelling leaves the old one in
    // place.
    if (!hasLevel || Choose(sale, work)) {
        const TrackRecord before = bill;
        if (HasSeveralParts(part)) Track_MarkPartsForVoid(bill, parts);
        // Voiding comes before the merge, because the merge clears the marks. If it does not end
        // in Done, the copy brings back the bill as it was, marks included.
        result = voidMarked();
        if (result == RowChange::Done) work.MergeInto(bill);
        if (result != RowChange::Done) bill = before;
    }
    Finish(sale, work);
    return result;
}
