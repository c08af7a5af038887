#include "sale/order/ComboRows.h"

#include "data/bill/RowMarks.h"
#include "data/keys/KeypadLayout.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/EventRecord.h"
#include "sale/pick/Reasons.h"

namespace {

bool MayVoidStored(const TrackRecord& bill) {
    CWaiterCursor waiter;
    return waiter.Read(bill.CurrentOperator) && May(waiter.Record, Right::VoidRefund);
}

// Why something is taken back that was ordered already. False: the waiter has thought better of it.
bool TakeReason(TrackRecord& bill) {
    if (!Setup().ReasonOnRefund || !Track_FirstMarkedSaved(bill)) return true;
    const auto chosen = Reason_Choose();
    if (chosen && *chosen) bill.VoidReason = *chosen;
    return chosen.has_value();
}

} // namespace

RowChange Reg_VoidMarkedRows(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (!MayVoidStored(bill)) {
        const RowChange unmarked = Track_UnmarkStoredRows(bill);
        if (unmarked != RowChange::Done)
            return unmarked == RowChange::NotAllowed ? RowChange::NotAllowed : RowChange::Refused;
    }
    RowChange result = RowChange::Done;
    if (!Track_CanVoidSent(bill)) {
        result = RowChange::NotAllowed;
    } else if (TakeReason(bill)) {
        const int visible = sale.Event.KeyLayerPanel ? sale.Event.KeyLayerPanel->VisibleRows : 0;
        result = Track_VoidMarkedRows(bill, static_cast<uint8_t>(visible), bill.SavedRowCount);
    }
    if (result != RowChange::Done || bill.MarkedCount) Track_ClearMarks(bill);
    return result;
}
