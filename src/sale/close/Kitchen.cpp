/*
 * Sends what is new on a bill to the kitchen and notes on the bill how that went. Kitchen_SendNews
 * prints what was taken back before the order, and OrderDue stays set if either failed, so that it
 * can be sent again. Kitchen_SendOrder adds a copy once both got through. The functions at the end
 * turn a mask of printers into names for the waiter.
 */
#include "bill/EqualSplit.h"
#include "bill/KitchenSplit.h"
#include "bill/RowOrder.h"
#include "bill/TrackStore.h"
#include "data/records/Printers.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/documents/PrintDocument.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/table/StoredBill.h"

namespace {

PrintOutcome PrintTakenBack(TrackRecord& bill) {
    // Nothing taken back, or nothing ordered before, counts as printed, or the bill would stay due
    // for no reason.
    if (bill.EventCount == 0 || !bill.Ordered) return {PrintResult::Printed};
    return Print_Document(bill, DocumentCode::TakenBack);
}

PrintOutcome PrintOrder(TrackRecord& bill, DocumentCode code) {
    if (!Setup().KpCompacting) return Print_Document(bill, code);

    KitchenRules rules = KitchenRules::Of(bill.Kind);
    rules.SkipAdjustments = rules.NoSubtotalBreak = true;
    // When compacting, the image goes to the printer in place of the bill, and Finish follows
    // whatever the outcome.
    KitchenSplit order(bill, rules);
    const PrintOutcome outcome = Print_Document(order.Image, code);
    order.Finish();
    return outcome;
}

// Nobody sends it again.
void PrintCopy(TrackRecord& bill) {
    const PrintOutcome copy = Print_Document(bill, DocumentCode::OrderCopy);
    if (!WasPrinted(copy.Result)) Kitchen_Alarm(bill, copy.Fault());
}

} // namespace

PrintOutcome SendToKitchen(TrackRecord& bill, KitchenTicket ticket) {
    if (ticket == KitchenTicket::TakenBack) return PrintTakenBack(bill);
    const PrintOutcome outcome = PrintOrder(bill, static_cast<DocumentCode>(ticket));
    if (ticket == KitchenTicket::Order) Track_NoteCalled(bill);
    return outcome;
}

PrintOutcome Kitchen_SendNews(TrackRecord& bill) {
    const PrintOutcome back = SendToKitchen(bill, KitchenTicket::TakenBack);
    if (TrackSetup_Of(bill.Kind).Record.KpSortByPlu && !Setup().KpCompacting) Track_SortRowsForPrint(bill);
    const PrintOutcome order = SendToKitchen(bill, KitchenTicket::Order);
    bill.OrderDue = !WasPrinted(back.Result) || !WasPrinted(order.Result);
    // The order's result wins if it failed, or if it is doubtful while the other ticket was
    // printed. If only the ticket for what was taken back failed, its fault is returned and kept.
    const bool isOrder = !WasPrinted(order.Result) || (WasPrinted(back.Result) && order.IsDoubtful());
    bill.PrintFault = static_cast<uint8_t>((isOrder ? order : back).Why);
    return isOrder ? order : back;
}

PrintOutcome Kitchen_SendOrder(TrackRecord& bill) {
    // Read before Kitchen_SendNews, which overwrites OrderDue with its own result.
    const bool isOrder = bill.OrderDue; // who only pays, or says who he is, orders nothing
    const PrintOutcome kitchen = Kitchen_SendNews(bill);
    if (!isOrder || !WasPrinted(kitchen.Result) || Setup().OrderCopyPrinter == 0) return kitchen;
    // If the power goes while the copy takes its time, the kitchen must not get the order again.
    if (!IsPartOfBill(bill)) Track_Save(bill.Kind, bill.Number, bill);
    PrintCopy(bill);
    return kitchen;
}

Stringx Kitchen_Names(uint32_t printers) {
    std::string names;
    for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
        // Printer 1 is the lowest bit, so a mask of 5 names printers 1 and 3. The limit is tested
        // first, so higher numbers never reach the shift.
        if (printer.Number > KitchenPrinters || !(printers >> (printer.Number - 1) & 1)) continue;
        names.append(names.empty() ? "" : ", ").append(printer.Name.View());
    }
    return names;
}

void Kitchen_TellUnheard(uint32_t printers) {
    if (printers == 0) return;
    Tell(CloseSays::PrintError, {Stringx("|t, |t", {Kitchen_Names(printers), Word("tell the people there")})});
}
