/*
 * Turns one sold row into the rows of its parts, all or nothing. A menu is expanded on a copy of
 * the bill that is assigned back only at the end; an item made of several writes to the sale's
 * bill and puts a saved copy back if a line fails. A menu row with Sequence 0 still waits for its
 * parts, and the number it then gets is shared by its part rows.
 */
#include "sale/menus/MenuExpansion.h"

#include "bill/ItemPrices.h"
#include "bill/RowOrder.h"
#include "bill/VatTotals.h"
#include "bill/stock/StockControl.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/records/Groups.h"
#include "data/system/SystemData.h"
#include "gui/lists/ListWindow.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/KeyMessages.h"
#include "sale/table/SplitOff.h"

namespace {

constexpr Point PickCorner{100, 25};

// 0: the group has none, or nothing was chosen.
uint16_t PickItem(uint16_t group) {
    const auto fits = [group](uint16_t, const PluRecord& item) {
        const bool isWeighed = item.Weight || item.Balance; // has no price without its weight
        return item.GroupIndex == group && item.Type == PluType::Item && !item.Disabled && !isWeighed;
    };
    CGroupCursor named;
    named.Read(group);
    ListWindow window{.Title = Text(named.Record.Name), .Rows = Records<PluRecord>(fits)};
    // A negative result becomes 0 before the cast, or -1 would turn into item number 65535.
    return static_cast<uint16_t>(std::max(window.Run(PickCorner, false, ListWindow::Mode::AtOnce), 0));
}

LineResult AddPart(TrackRecord& bill, const TrackRow& menu, const Component& part) {
    CPluCursor item;
    if (!item.Read(part.Item)) return LineResult::ItemRefused;
    RegEntry entry{};
    entry.Number = part.Course;
    LineRequest request{.Kind = LineKind::CourseLevel, .WaiterSlot = menu.WaiterSlot};
    LineResult result = LineResult::Done;
    if (bill.NewCourse || part.Course != bill.CurrentCourse) result = Order_AddLine(bill, entry, request);
    if (!LineAdded(result)) return result;

    entry.Record = part.Item;
    entry.Quantity = menu.Quantity;
    entry.RowType = static_cast<uint8_t>(RowType::Item);
    entry.ComponentType = static_cast<uint8_t>(RowType::Menu);
    request.Kind = LineKind::Item;
    uint16_t at = 0;
    result = Order_AddLine(bill, entry, request, &at);
    if (!LineAdded(result)) return result;
    // The shared number ties the part to its menu. The VAT code comes from the part's own record
    // instead, at the price level of the menu.
    bill.Row[at].Sequence = menu.Sequence;
    bill.Row[at].Seat = menu.Seat;
    bill.Row[at].SecondTotal = menu.SecondTotal;
    bill.Row[at].VatCode = Dish_VatCode(item.Record, Menu_PriceLevel(menu));
    return result;
}

} // namespace

LineResult Menu_ExpandRow(TrackRecord& bill, int row) {
    CPluCursor item;
    if (!item.Read(bill.Row[row].Item)) return LineResult::ItemRefused;
    TrackRecord work = bill;
    // One above the highest number in use, so with menus 1 to 4 on the bill this one becomes 5.
    // Being non-zero, it also ends the row's pending state.
    work.Row[row].Sequence = Track_HighestMenuNumber(bill) + 1;
    work.Row[row].Course = work.Row[row].OnHold = 0; // it belongs to no course that could be called
    // A copy, since adding lines changes the rows of the same bill while the parts still need
    // these values.
    const TrackRow menu = work.Row[row];
    for (const Component& part : Composition_Read(item).Parts()) {
        if (const LineResult added = AddPart(work, menu, part); !LineAdded(added)) return added;
    }
    work.CurrentCourse = bill.CurrentCourse; // what comes next isn't part of the menu
    Track_RegroupBehindMenu(work);
    bill = work;
    return LineResult::Done;
}

bool Menu_ExpandPendingRows(TrackRecord& bill) {
    const auto isPending = [](const TrackRow& row) { return Is(row, RowType::Menu) && row.Sequence == 0; };
    if (!AnyRow(bill, isPending)) return true;
    TrackRecord work = bill;
    // Ends because each expanded row gets a non-zero Sequence and is not found again. One failure
    // drops the copy, and with it the menus expanded before.
    for (int row; (row = FindRow(work, isPending)) >= 0;) {
        if (!LineAdded(Menu_ExpandRow(work, row))) return false;
    }
    Track_RegroupCourses(work);
    bill = work;
    return true;
}

bool Multiple_Compose(Sale& sale, uint16_t number) {
    CPluCursor multiple, part;
    if (!multiple.Read(number) || !multiple.Record.Links[0] || !multiple.Record.Links[1]) return false;
    std::vector<uint16_t> parts;
    for (const uint16_t group : std::span(multiple.Record.Links).first(3)) {
        if (group == 0) continue;
        if (!part.Read(PickItem(group))) return false;
        // The parts picked so far are passed along, so that the count can allow for the same item
        // being picked from two groups.
        if (const int left = StockControl_LeftToSell(part.Number, parts); left < sale.Entry.Quantity) {
            Tell(KeySays::NotInStock, {Stringx(" (|i)", {left})});
            return false;
        }
        parts.push_back(part.Number);
    }
    RegEntry& entry = sale.Entry;
    const TrackRecord before = sale.Bill;
    entry.RowType = static_cast<uint8_t>(parts.size() == 2 ? RowType::PairItem : RowType::TripleItem);
    // The whole price stands on this first row, for all pieces: 450 at quantity 3 gives 1350. It
    // is multiplied in 64 bits, and the part rows below follow with price 0.
    entry.Price = RowAmount(int64_t{Pair_Price(parts, SystemData.PriceLevel)} * entry.Quantity);
    bool added = LineAdded(Order_AddLineChecked(sale, LineKind::Item));
    entry.RowType = static_cast<uint8_t>(RowType::Item);
    entry.Price = 0;
    entry.Attached = true;
    for (const uint16_t item : parts) {
        entry.Record = item;
        // After a failed line the remaining parts are skipped, but the entry is still reset below,
        // so the next key doesn't inherit Attached.
        added = added && LineAdded(Order_AddLineChecked(sale, LineKind::Item));
    }
    entry.Attached = false;
    entry.ComponentType = 0;
    if (!added) sale.Bill = before;
    if (sale.Bill.HasStockItems) Bill_HoldStock(sale.Bill);
    return added;
}
