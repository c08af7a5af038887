/*
 * Puts messages about a bill's failed closing or printing on the status bar and takes them off
 * again. Each is filed under a key made of the kind of alarm and the bill, so it can be removed
 * later with nothing but the bill at hand. The kitchen texts are built from the bill's mask of
 * failed printers and its one stored fault.
 */
#include "sale/close/BillAlarms.h"

#include "data/bill/BillNumbers.h"
#include "data/records/Printers.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "gui/screen/StatusBar.h"
#include "print/ports/Printing.h"
#include "sale/close/Closing.h"

static Stringx PlaceOf(const TrackHeader& bill) {
    if (!IsTableBill(bill)) return Stringx("|t", {Word("Counter Mode")});
    return Stringx("|t |i", {TrackSetup_Of(bill.Kind).Name, TableNumberOf(bill)});
}

// Of several printers each may have its own reason, and the bill has room for one.
static PrinterState WhyNotPrinted(const TrackHeader& bill) {
    // With one bit set the stored fault belongs to that printer; with two, or none, Ready is given
    // in place of a reason.
    return std::has_single_bit(+bill.PrintFailMask) ? static_cast<PrinterState>(bill.PrintFault) : PrinterState::Ready;
}

void ChangeSlip_Tell(const TrackHeader& bill, const PrintOutcome& slip) {
    if (!WasPrinted(slip.Result)) StatusBar.AddMessage(BillAlarm_Of(SlipAlarm, bill), slip.Fault());
}

void BillAlarms_Seen(const TrackHeader& bill) {
    for (const BillAlarm alarm : {ClosingAlarm, SlipAlarm}) StatusBar.RemoveMessage(BillAlarm_Of(alarm, bill));
}

void Closing_Alarm(const TrackHeader& bill) {
    StatusBar.AddMessage(BillAlarm_Of(ClosingAlarm, bill),
                         Stringx("|t |t", {Word("FINALIZATION Failure"), PlaceOf(bill)}));
}

// Filed under the same key as the change slip's message, so BillAlarms_Seen removes both.
void Kitchen_Alarm(const TrackHeader& bill, const Stringx& printers) {
    StatusBar.AddMessage(BillAlarm_Of(SlipAlarm, bill),
                         Stringx("|t, |t, |t", {PlaceOf(bill), printers, Word("tell the people there")}));
}

Stringx Kitchen_Fault(const TrackHeader& bill) {
    return PrintOutcome{PrintResult::NotPrinted, WhyNotPrinted(bill), Kitchen_Names(bill.PrintFailMask)}.Fault();
}

bool Kitchen_NoteSheet(const TrackHeader& bill, const PrintOutcome& sheet) {
    // The alarm doesn't decide the result, which depends only on whether the sheet was printed.
    if (sheet.IsDoubtful()) Kitchen_Alarm(bill, sheet.Fault());
    return WasPrinted(sheet.Result);
}

void Kitchen_ShowAlarms(const TrackHeader& bill, BillAlarm alarm) {
    // Old messages go first, so a printer that works again is not named any more; with an empty
    // mask nothing is added.
    StatusBar.RemoveMessage(BillAlarm_Of(alarm, bill));
    for (uint16_t number = 1; number <= KitchenPrinters; number++) {
        CPrinterCursor printer;
        // Bit 0 is printer 1: a mask of 5 gives messages for printers 1 and 3.
        if (!(bill.PrintFailMask >> (number - 1) & 1)) continue;
        printer.Read(number);
        const PrintOutcome outcome{PrintResult::NotPrinted, WhyNotPrinted(bill), printer.Name};
        StatusBar.AddMessage(BillAlarm_Of(alarm, bill),
                             Stringx("|t |t", {Word("KP Printing Failure"), outcome.Fault()}));
    }
}
