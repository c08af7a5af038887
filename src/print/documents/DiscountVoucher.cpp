/*
 * Prints a voucher with the discount's name, its value as an amount or a percentage, and who
 * issued it and when; an amount can also get a barcode.
 */
#include "print/documents/DiscountVoucher.h"

#include "core/DateTime.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Currencies.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "print/documents/DocumentText.h"

PrintOutcome DiscountVoucher_Print(const TrackRecord& bill, const CDiscountCursor& discount, int32_t value) {
    constexpr int feed = 5, mostOfBarcode = 99999;
    CPrinterCursor printer;
    if (!printer.Read(Setup().TicketPrinter) || !printer.Record.IsConnected())
        return {PrintResult::NotPrinted, PrinterState::NotConnected, printer.Name};
    CWaiterCursor waiter;
    waiter.Read(bill.CurrentOperator);

    PaperText paper(printer.Record.Type, Paper_Width());
    paper.Start();
    Print_Practice(paper, bill.Training);
    paper.Centred(discount.Name.View());
    paper.Mode(DoubleSize);
    // The views point into temporary strings that live until this call ends, so they can't be kept
    // in a variable first.
    paper.Centred(discount.Record.IsAmount ? Stringx("|t |E", {Currency_Text(), value}).View()
                                           : Stringx("|E %", {value}).View());
    paper.Mode(NormalPrint);
    paper.Pair(Stringx("|1D |O", {Date_TodayYYMMDD(), Time_NowHHMM()}).View(),
               Stringx("|t Pos #|2#", {waiter.Name, Setup().PosNumber}).View());
    // The barcode has five digits for the value: 500 gives 190000000500, twelve digits.
    // Percentages, larger amounts and practice bills go without one.
    if (discount.Record.IsAmount && value <= mostOfBarcode && !bill.Training)
        paper.Ean13(Stringx("1900000|5#", {value}).View());
    paper.End(feed, true);
    return Printer_PrintOrStandIn(printer.Record, paper.Bytes());
}
