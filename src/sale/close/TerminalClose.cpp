/*
 * Closes a bill with the document of the given number and puts the bill back as it was when the
 * close fails. Change slip, drawer and kitchen have their turn once the close has succeeded.
 */
#include "data/bill/Courses.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/SetupRecord.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/close/Drawer.h"
#include "sale/close/Issue.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/Payments.h"

bool Track_CloseFromTerminal(TrackRecord& bill, uint16_t number, TrackRecord* rest) {
    CDocumentCursor document;
    CPrinterCursor printer;
    // A document with printing disabled needs no printer; otherwise its printer must be found and
    // connected.
    const bool canPrint =
        document.Read(number) &&
        (document.Record.DisablePrinting || (printer.Read(document.Record.Printer) && printer.Record.IsConnected()));
    if (!canPrint || !WasPrinted(Document_Probe(document.Record, bill.Training).Result)) return false;

    const TrackRecord before = bill;
    bill.DocumentType = number;
    bill.EntryTerminal = Setup().PosNumber;
    // Such a document leaves the bill open, so the answer is false even when handing it out
    // worked.
    if (document.Record.NoFinalize) {
        TrackRecord open = before;
        if (Bill_HandOut(bill, open).IsClosed()) bill = open;
        return false;
    }
    Track_OrderHeld(bill);
    Bill_SetSlipChange(bill);
    const CloseResult result = Bill_CloseHere(bill, rest);
    if (!result.IsClosed()) {
        // This also undoes the document number and the changes made for held orders and slip
        // change.
        bill = before;
        return false;
    }
    ChangeSlip_Tell(bill, result.Paper);
    OpenDrawerFor(bill, document.Record, DrawerMoment::Either);
    const PrintOutcome kitchen = bill.OrderDue ? Kitchen_SendNews(bill) : PrintOutcome(); // what waited for its course
    if (!Kitchen_NoteSheet(bill, kitchen)) Kitchen_Alarm(bill, kitchen.Fault());
    return true;
}
