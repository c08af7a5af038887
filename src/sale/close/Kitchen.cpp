#include "bill/KitchenSplit.h"
#include "data/bill/RowStates.h"
#include "data/system/SetupRecord.h"
#include "print/devices/Dispenser.h"
#include "print/documents/PrintDocument.h"
#include "sale/close/Closing.h"

namespace {

PrintOutcome PrintTakenBack(TrackRecord& bill) {
    if (bill.EventCount == 0 || !bill.Ordered) return {PrintResult::Printed};
    const PrintOutcome outcome = Print_Document(bill, DocumentCode::TakenBack);
    if (WasPrinted(outcome.Result) && DispenserPlugin_IsBound()) DispenserPlugin_SendOrderRows(bill);
    return outcome;
}

} // namespace

PrintOutcome SendToKitchen(TrackRecord& bill, KitchenTicket ticket) {
    if (ticket == KitchenTicket::TakenBack) return PrintTakenBack(bill);
    const auto code = static_cast<DocumentCode>(ticket);
    if (!Setup().KpCompacting) return Print_Document(bill, code);

    KitchenRules rules = KitchenRules::Of(bill.Kind);
    rules.SkipAdjustments = rules.NoSubtotalBreak = true;
    KitchenSplit order(bill, rules);
    const PrintOutcome outcome = Print_Document(order.Image, code);
    order.Finish();
    return outcome;
}

void Dispenser_Serve(TrackRecord& bill) {
    if (bill.CreditMode == Dispensed::Due && !DispenserPlugin_SendTrackRows(bill, false))
        DispenserPlugin_ReportFailure(bill.Kind, bill.Number);
}
