/*
 * Carries out what is asked of marked rows: finishing them with what was typed, or voiding them.
 * The rows themselves are changed by the Track functions; here their results become messages, and
 * reasons are asked for. Menus are put together again by comparing the bill with a copy, which has
 * to be taken before the first change. The marks are the state that all steps share: a step that
 * unmarks a row keeps the later ones away from it.
 */
#include "sale/bill/MarkedRows.h"

#include "bill/OrderRounds.h"
#include "bill/TimedItems.h"
#include "bill/TrackTotals.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/keys/KeypadLayout.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/lists/PickList.h"
#include "gui/screen/EventRecord.h"
#include "sale/menus/ComboComposition.h"
#include "sale/menus/MenuComposition.h"
#include "sale/menus/PartPicker.h"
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

// Called when nothing but adjustments is marked. A refusal has been told by the time this returns.
bool ChangeDiscounts(Sale& sale) {
    switch (Track_RepriceMarkedDiscounts(sale)) {
    case Repriced::NotAllowed: return TellNotAllowed(sale, Right::DiscountSurcharge);
    case Repriced::TooMuch: Tell(SaleSays::WrongValue); return false;
    default: return true;
    }
}

// Why something is taken back that was ordered already. False: the waiter has thought better of it.
bool TakeReason(TrackRecord& bill) {
    // Rows that were never stored need no reason, so nothing is asked for them and the void goes
    // ahead.
    if (!Setup().ReasonOnRefund || !Track_FirstMarkedSaved(bill)) return true;
    const auto reason = Void_AskReason();
    if (reason) bill.RoundReason = *reason;
    return reason.has_value();
}

// Nobody pays for a menu when all its dishes were taken back, one by one.
RowChange VoidIfEmpty(TrackRecord& bill, uint8_t link, const std::function<RowChange()>& voidMarked) {
    // A course that is still to be chosen counts as a part and keeps its menu alive.
    constexpr RowTypes parts{RowType::Item, RowType::OpenCombo};
    const int menu = Track_MenuOfLink(bill, link);
    const bool hasParts = AnyRow(bill, [=](const TrackRow& row) { return row.LinkGroup == link && parts(row); });
    if (menu < 0 || hasParts) return RowChange::Done;
    // voidMarked works on marks, not on row numbers, so the menu is marked first, with the rows
    // attached to it.
    for (int i = menu, end = EndOfRun(bill, menu, AttachedRows); i < end; ++i) Track_Mark(bill, i, true);
    return voidMarked();
}

// Whoever has it replaced by nothing, or by something cheaper, doesn't pay for the menu that his dishes had become.
RowChange ExchangePart(Sale& sale, const std::function<RowChange()>& voidMarked) {
    // The exchange may move rows, so dish is a row number of this copy, not of the bill. The steps
    // at the end read from the copy too.
    const TrackRecord before = sale.Bill;
    const int dish = Track_FirstMarkedRow(before);
    const uint8_t link = before.Row[dish].LinkGroup;
    RowChange result = Combo_ExchangeMarked(sale, voidMarked);
    if (result == RowChange::Done) result = VoidIfEmpty(sale.Bill, link, voidMarked);
    // Only an exchange that went through may go on to prices and menus.
    if (result != RowChange::Done) return result;
    Combo_SellLike(sale, before, dish, before.Row[dish]);
    Menu_SellAsDishes(sale.Bill, before, SystemData.PriceLevel);
    Menu_ComposeRest(sale.Bill, before);
    return result;
}

// Takes one of three ways. A marked part of a menu is exchanged; rows without divisible menus are
// voided as they are; for a menu with parts the waiter chooses which of them go.
RowChange VoidWithMenus(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const auto voidMarked = [&] {
        const int visible = sale.Event.KeyLayerPanel ? sale.Event.KeyLayerPanel->VisibleRows : 0;
        return Track_VoidMarkedRows(bill, static_cast<uint8_t>(visible), bill.SavedRowCount);
    };
    const int first = Track_FirstMarkedRow(bill), menus = Split_FirstSplittableRow(bill);
    if (first >= 0 && bill.Row[first].LinkGroup && bill.Row[first].MenuPosition) return ExchangePart(sale, voidMarked);
    if (menus < 0 || bill.Row[menus].Parts == 0) return voidMarked();
    const uint32_t parts = BillSplit_Choose(bill, menus, PartChoice::ToVoid);
    // Choosing none counts as Done, though nothing was voided. Reg_VoidMarkedRows sees by
    // MarkedCount that marks are left, and clears them.
    if (parts == 0) return RowChange::Done;
    // Marking the parts alters the bill before the void is even tried, so a refusal has to bring
    // this copy back.
    const TrackRecord before = bill;
    Track_MarkPartsForVoid(bill, parts);
    const RowChange result = voidMarked();
    if (result != RowChange::Done) bill = before;
    return result;
}

void NoteTakenBack(TrackRecord& bill) {
    if (bill.State != BillState::Recalled) return;
    // Ordered 3 and now 1: 1 is less than 3, so two were taken back. A row that grew doesn't
    // count.
    const bool takesBack = AnyRow(bill, [](const TrackRow& row) { return row.Quantity < row.RoundQuantity; });
    if (takesBack && Setup().ReasonOnRefund) bill.RoundReason = ListScreen_Run(Word("Void/refund"), false);
    // Runs whether or not something was taken back, and after the reason is in the bill.
    Track_RegisterOrderRound(bill, bill.SavedRowCount, false);
}

} // namespace

// Each marked row that was stored takes one place in the log. The comparison is strict, so one
// place stays free: with room for 100 and 98 used, one more row fits but two don't. New rows need
// no place, even if the log is full.
bool Marked_FitOrderLog(const TrackRecord& bill) {
    const auto told = std::ranges::count_if(Rows(bill), [](const TrackRow& row) { return row.Marked && row.Saved; });
    return told == 0 || bill.EventCount + told < EventRoom;
}

Stringx OrderLog_MakeRoom(const TrackRecord& bill) {
    return Word(bill.RoundHeader ? "close or send this bill first" : "close this bill first");
}

bool Reg_ChangeMarkedRows(Sale& sale) {
    // Decides which right a refusal names: with a payment among the marked rows it is VoidRefund,
    // even if a price was typed last.
    const bool isPaid = AnyRow(sale.Bill, [](const TrackRow& row) { return row.Marked && Is(row, RowType::Payment); });
    switch (Track_ChangeMarkedRows(sale.Bill, sale.Entry)) {
    case RowChange::Done:
    case RowChange::NothingChanged: return true;
    // The entry holds the row counted from 0, the keypad is given it counted from 1.
    case RowChange::NeedsWeight: return ItemKeypad_Run(sale, static_cast<uint16_t>(sale.Entry.Number + 1));
    case RowChange::NotAllowed:
        return TellNotAllowed(sale, sale.Entry.PriceLast && !isPaid ? Right::ChangePrice : Right::VoidRefund);
    case RowChange::GiftRefused:
        Track_ClearMarks(sale.Bill);
        OrderView_Refresh(sale);
        return TellNotAllowed(sale, Right::Offer);
    case RowChange::PriceTooHigh: return RefuseMarked(sale, SaleSays::PriceTooHigh);
    case RowChange::NothingEntered: return RefuseMarked(sale, KeySays::NothingEntered);
    case RowChange::BelowZero:
        return RefuseMarked(sale, AnyRow(sale.Bill, RowTypes{RowType::Subtotal}) ? KeySays::SubtotalInTheWay
                                                                                 : SaleSays::ValueRefused);
    case RowChange::NotInStock:
        return RefuseMarked(sale, KeySays::NotInStock, {Stringx(" ( |i )", {sale.Entry.Quantity})});
    default:
        // The hint about the log is added only when the log is what stands in the way.
        return RefuseMarked(sale, SaleSays::NotNow,
                            {Marked_FitOrderLog(sale.Bill) ? Stringx("") : OrderLog_MakeRoom(sale.Bill)});
    }
}

void Reg_SettleChange(Sale& sale, const TrackRecord& before) {
    TrackRecord& bill = sale.Bill;
    NoteTakenBack(bill);
    // A new price alone makes no menu, so menus are looked for only after a new quantity.
    if (sale.Entry.QuantityTaken) Menu_ComposeRest(bill, before);
}

// True only when a running clock was stopped. The caller then has nothing left to change.
bool Reg_ChargeTimedRow(TrackRecord& bill) {
    const int marked = Track_FirstMarkedRow(bill);
    if (marked < 0 || !bill.Row[marked].Timed) return false;
    if (bill.Row[marked].TimerRuns) {
        const bool isStopped = Track_StopTimer(Rows(bill).subspan(marked));
        bill.Changed |= isStopped; // in the stored bill it still runs
        return isStopped;
    }
    // The clock stands already. Unmarked, the row is out of reach of what comes next.
    Track_Mark(bill, marked, false);
    return false;
}

bool Reg_FinishMarkedRows(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const bool setsPrice = sale.Entry.PriceTaken; // a game's comes from its time: refused below
    // The order counts: each step is tried only if those before it had nothing to do, and the
    // first that acts ends the key press.
    if (Reg_CheckCardRow(sale) || (!setsPrice && Reg_ChargeTimedRow(bill)) || Reg_WeighAgain(sale)) {
        Track_ClearMarks(bill);
        Track_Recompute(bill);
        Redraw(sale);
        return true;
    }
    // Looked up only now, since Reg_ChargeTimedRow may have unmarked a row.
    const int first = Track_FirstMarkedRow(bill);
    // Combo_ComposeRows stands first in the condition so that it runs even when no row is marked.
    if (Combo_ComposeRows(sale, false) && first >= 0 && Is(bill.Row[first], RowType::OpenCombo)) {
        Redraw(sale);
        return true;
    }

    // The discounts of an item are marked with it: its new price isn't theirs.
    const bool isForItem = AnyRow(bill, [](const TrackRow& row) { return row.Marked && !AdjustmentRows(row); });
    const TrackRecord before = bill;
    // Discounts get the typed value only when nothing else is marked, and menus are settled only
    // after a change that went through.
    const bool done = Reg_ChangeMarkedRows(sale) && (isForItem || ChangeDiscounts(sale));
    if (done) Reg_SettleChange(sale, before);
    // The last row may have gone with the change. The entry survives into the new bill, as Redraw
    // still resets it.
    if (bill.RowCount == 0) Track_NewKeepEntry(bill, sale.Entry);
    Track_ClearMarks(bill);
    Track_Recompute(bill);
    Redraw(sale);
    return done;
}

std::optional<uint16_t> Void_AskReason() {
    const uint16_t reason = ListScreen_Run(Word("Void/refund"), true);
    return reason ? std::optional(reason) : std::nullopt;
}

RowChange Reg_VoidMarkedRows(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (!May(CurrentWaiter(bill), Right::VoidRefund)) {
        // Without the right, new rows may still go. If stored ones were marked too, they lose
        // their marks and the call ends as Refused with the others still marked; if there are no
        // others, it is NotAllowed.
        const RowChange unmarked = Track_UnmarkStoredRows(bill);
        if (unmarked != RowChange::Done)
            return unmarked == RowChange::NotAllowed ? RowChange::NotAllowed : RowChange::Refused;
    }
    RowChange result = RowChange::Done;
    if (!Track_CanVoidSent(bill)) {
        result = RowChange::NotAllowed;
    } else if (TakeReason(bill)) {
        result = VoidWithMenus(sale);
    }
    // Marks are also left after Done, when the waiter gave no reason or chose no part.
    if (result != RowChange::Done || bill.MarkedCount) Track_ClearMarks(bill);
    return result;
}
