/*
 * Applies the typed quantity or price to the marked rows of the bill. Reg_FinishMarkedRows first
 * lets a card row, a running timer, the scales and an open combo take the key. Only when none of
 * them does is the typed entry applied, and discounts are repriced if nothing else is marked. A
 * change that succeeds is then noted for stored bills, while the marks have yet to be cleared.
 */
#include "sale/table/MarkedRows.h"

#include "bill/OrderRounds.h"
#include "bill/TimedItems.h"
#include "bill/TrackTotals.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/lists/PickList.h"
#include "gui/screen/EventRecord.h"
#include "sale/menus/ComboComposition.h"
#include "sale/order/ItemEntry.h"
#include "sale/pay/Adjustments.h"
#include "sale/pick/ItemKeypad.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/ScannedCode.h"
#include "sale/screen/WaiterRights.h"

namespace {

void Redraw(Sale& sale) {
    Reg_ResetEntry(sale.Event, sale.Entry);
    OrderView_Refresh(sale);
}

bool ChangeAsTyped(Sale& sale) {
    // Looked up before the change, so it tells of the rows as the waiter marked them.
    const bool isPaid = AnyRow(sale.Bill, [](const TrackRow& row) { return row.Marked && Is(row, RowType::Payment); });
    switch (Track_ChangeMarkedRows(sale.Bill, sale.Entry)) {
    case RowChange::Done:
    case RowChange::NothingChanged: return true;
    case RowChange::NeedsWeight: return ItemKeypad_Run(sale, static_cast<uint16_t>(sale.Entry.Number + 1));
    case RowChange::NotAllowed:
        // A typed price names the right to change prices, unless a payment is among the marked
        // rows: then, as for a quantity, it is the right to void.
        return TellNotAllowed(sale, sale.Entry.PriceLast && !isPaid ? Right::ChangePrice : Right::VoidRefund);
    case RowChange::GiftRefused:
        Track_ClearMarks(sale.Bill);
        OrderView_Refresh(sale);
        return TellNotAllowed(sale, Right::Offer);
    case RowChange::PriceTooHigh: return RefuseMarked(sale, SaleSays::PriceTooHigh);
    case RowChange::NothingEntered: return RefuseMarked(sale, KeySays::NothingEntered);
    case RowChange::BelowZero:
        // A subtotal anywhere on the bill, marked or not, only chooses the message; the change is
        // refused either way.
        return RefuseMarked(sale, AnyRow(sale.Bill, RowTypes{RowType::Subtotal}) ? KeySays::SubtotalInTheWay
                                                                                 : SaleSays::ValueRefused);
    case RowChange::NotInStock:
        return RefuseMarked(sale, KeySays::NotInStock, {Stringx(" ( |i )", {sale.Entry.Quantity})});
    default: return RefuseMarked(sale, SaleSays::NotNow);
    }
}

bool ChangeDiscounts(Sale& sale) {
    switch (Track_RepriceMarkedDiscounts(sale)) {
    case Repriced::NotAllowed: return TellNotAllowed(sale, Right::DiscountSurcharge);
    case Repriced::TooMuch: Tell(SaleSays::WrongValue); return false;
    default: return true;
    }
}

} // namespace

void Reg_NoteTakenBack(TrackRecord& bill) {
    if (bill.State != BillState::Recalled) return;
    // With 3 in RoundQuantity, a Quantity of 2 takes back and 4 does not. The reason must be in
    // the bill before the round is registered from it.
    const bool takesBack = AnyRow(bill, [](const TrackRow& row) { return row.Quantity < row.RoundQuantity; });
    if (takesBack && Setup().ReasonOnRefund) bill.RoundReason = ListScreen_Run(Word("Void/refund"), false);
    Track_RegisterOrderRound(bill, bill.SavedRowCount, false);
}

bool Reg_ChargeTimedRow(TrackRecord& bill) {
    const int marked = Track_FirstMarkedRow(bill);
    if (marked < 0 || !bill.Row[marked].Timed) return false;
    if (bill.Row[marked].TimerRuns) return Track_StopTimer(bill.Row[marked]);
    // A row whose timer has already stopped loses its mark, and false lets the caller go on with
    // the other marked rows.
    Track_Mark(bill, marked, false);
    return false;
}

bool Reg_FinishMarkedRows(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    // The order counts: the first one that returns true ends the key, and those after it are not
    // called.
    if (Reg_CheckCardRow(sale) || Reg_ChargeTimedRow(bill) || Reg_WeighItem(sale, 0)) {
        Track_ClearMarks(bill);
        Track_Recompute(bill);
        Redraw(sale);
        return true;
    }
    const int first = Track_FirstMarkedRow(bill);
    // Combo_ComposeRows comes first in the condition, so it runs even when no row is marked.
    if (Combo_ComposeRows(sale, false) && first >= 0 && Is(bill.Row[first], RowType::OpenCombo)) {
        Redraw(sale);
        return true;
    }

    // The discounts of an item are marked with it: its new price isn't theirs.
    const bool isForItem = AnyRow(bill, [](const TrackRow& row) { return row.Marked && !AdjustmentRows(row); });
    const bool done = ChangeAsTyped(sale) && (isForItem || ChangeDiscounts(sale));
    if (done) Reg_NoteTakenBack(bill);
    // Also reached after a refusal, as are the steps below: no marks stay behind for the next key.
    if (bill.RowCount == 0) Track_NewKeepEntry(bill, sale.Entry);
    Track_ClearMarks(bill);
    Track_Recompute(bill);
    Redraw(sale);
    return done;
}
