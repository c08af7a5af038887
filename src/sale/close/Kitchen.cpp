#include "bill/KitchenSplit.h"
#include "data/system/SetupRecord.h"
#include "print/documents/PrintDocument.h"
#include "sale/close/Closing.h"

namespace {

PrintOutcome PrintTakenBack(TrackRecord& bill) {
    if (bill.EventCount == 0 || !bill.Ordered) return {PrintResult::Printed};
    return Print_Document(bill, DocumentCode::TakenBack);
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
