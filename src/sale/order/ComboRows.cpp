/*
 * Takes back the marked rows of a bill. The waiter's rights come first, then whether sent rows may
 * be voided, then the reason, and only then are rows changed. A marked item inside a combo menu
 * goes to an exchange, a row of several menus asks which ones are meant, and the rest is voided
 * directly.
 */
#include "sale/order/ComboRows.h"

#include "data/bill/RowMarks.h"
#include "data/keys/KeypadLayout.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/lists/PickList.h"
#include "gui/screen/EventRecord.h"
#include "sale/menus/ComboComposition.h"
#include "sale/menus/PartPicker.h"
#include "sale/screen/WaiterRights.h"

namespace {

// Why something is taken back that was ordered already. False: the waiter has thought better of it.
bool TakeReason(TrackRecord& bill) {
    if (!Setup().ReasonOnRefund || !Track_FirstMarkedSaved(bill)) return true;
    const auto reason = Void_AskReason();
    if (reason) bill.RoundReason = *reason;
    return reason.has_value();
}

RowChange VoidWithMenus(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const auto voidMarked = [&] {
        const int visible = sale.Event.KeyLayerPanel ? sale.Event.KeyLayerPanel->VisibleRows : 0;
        return Track_VoidMarkedRows(bill, static_cast<uint8_t>(visible), bill.SavedRowCount);
    };
    const int first = Track_FirstMarkedRow(bill), menus = Split_FirstSplittableRow(bill);
    if (first >= 0 && bill.Row[first].LinkGroup && bill.Row[first].MenuPosition)
        return Combo_ExchangeMarked(sale, voidMarked);
    // Without part bits there is nothing to choose from, so the marked rows are voided whole.
    if (menus < 0 || bill.Row[menus].Parts == 0) return voidMarked();
    const uint32_t parts = BillSplit_Choose(bill, menus, PartChoice::ToVoid);
    // Cancelling counts as done, with nothing voided.
    if (parts == 0) return RowChange::Done;
    const TrackRecord before = bill;
    Track_MarkPartsForVoid(bill, parts);
    const RowChange result = voidMarked();
    // Marking the parts has already changed bits and marks, so a void that fails needs the whole
    // bill back.
    if (result != RowChange::Done) bill = before;
    return result;
}

} // namespace

std::optional<uint16_t> Void_AskReason() {
    const uint16_t reason = ListScreen_Run(Word("Void/refund"), true);
    return reason ? std::optional(reason) : std::nullopt;
}

RowChange Reg_VoidMarkedRows(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (!May(CurrentWaiter(bill), Right::VoidRefund)) {
        // Without the right, stored rows drop out of the selection and the waiter can still void
        // new ones.
        const RowChange unmarked = Track_UnmarkStoredRows(bill);
        if (unmarked != RowChange::Done)
            return unmarked == RowChange::NotAllowed ? RowChange::NotAllowed : RowChange::Refused;
    }
    RowChange result = RowChange::Done;
    // Asked before the reason, so nobody gives one for a void that isn't allowed. A cancelled
    // reason leaves the result at Done.
    if (!Track_CanVoidSent(bill)) {
        result = RowChange::NotAllowed;
    } else if (TakeReason(bill)) {
        result = VoidWithMenus(sale);
    }
    if (result != RowChange::Done || bill.MarkedCount) Track_ClearMarks(bill);
    return result;
}
