/*
 * Tells the kitchen printers that already printed something of a bill that its table has moved.
 * Print_TransferTicket queues a ticket on each of them first and then collects the outcomes,
 * trying a backup where one failed. What still failed is marked in the bill's PrintFailMask, and
 * one outcome is returned for all.
 */
#include "print/documents/TransferTicket.h"

#include "data/bill/TrackRecord.h"
#include "data/system/Dictionary.h"
#include "print/documents/TicketLines.h"

static std::string TransferText(PrinterType type, const TrackRecord& bill, const Stringx& from, const Stringx& to) {
    PrinterOut out(type);
    out.BeginSection();
    if (bill.Training) out.Line(Word("TRAINING").View(), StrongLine);
    out.Line(Stringx("|t |t", {Word("From : "), from}).View(), StrongLine);
    out.Line(Stringx("|t |t", {Word("To :"), to}).View(), StrongLine);
    Ticket_OperatorLine(out, bill.CurrentOperator);
    Ticket_DateLine(out);
    out.Paper().End(5, true);
    return out.Bytes();
}

PrintOutcome Print_TransferTicket(TrackRecord& bill, const Stringx& from, const Stringx& to) {
    const auto send = [&](const PrinterRecord& printer) {
        // The text is built for the type of the printer it goes to, so a backup of another type
        // gets its own bytes.
        return Printers_Queue(printer, TransferText(printer.Type, bill, from, to));
    };
    std::vector<std::pair<CPrinterCursor, std::future<PrintOutcome>>> prints;
    for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
        // Printer 3 is bit 2 of the mask. The check against KitchenPrinters comes first and bounds
        // the shift.
        if (printer.Number <= KitchenPrinters && bill.PrintedMask >> (printer.Number - 1) & 1 &&
            printer.Record.IsConnected())
            prints.emplace_back(printer, send(printer.Record));
    }
    PrintOutcome result;
    // Waiting starts only after all tickets are queued; one slow printer does not delay the
    // sending to the others.
    for (auto& [printer, print] : prints) {
        PrintOutcome outcome = print.get();
        CPrinterCursor backup;
        const bool hasBackup = backup.Read(printer.Record.BackupPrinter) && backup.Record.IsConnected();
        // A ticket that came out on the backup counts as delivered: neither the mask nor the
        // result is touched.
        if (!WasPrinted(outcome.Result) && hasBackup && WasPrinted(send(backup.Record).get().Result)) continue;
        if (!WasPrinted(outcome.Result)) bill.PrintFailMask |= 1u << (printer.Number - 1);
        // A failure replaces any earlier result, a doubtful print only one that counts as printed,
        // so doubt never hides a failure.
        if (!WasPrinted(outcome.Result) || (WasPrinted(result.Result) && outcome.IsDoubtful())) result = outcome;
    }
    return result;
}
