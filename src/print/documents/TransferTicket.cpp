#include "print/documents/TransferTicket.h"

#include "data/bill/TrackRecord.h"
#include "data/system/Dictionary.h"
#include "print/documents/TicketLines.h"

static std::string TransferText(PrinterType type, uint16_t waiter, const Stringx& from, const Stringx& to) {
    PrinterOut out(type);
    out.BeginSection();
    out.Line(Stringx("|t |t", {Word("From : "), from}).View(), StrongLine);
    out.Line(Stringx("|t |t", {Word("To :"), to}).View(), StrongLine);
    Ticket_OperatorLine(out, waiter);
    Ticket_DateLine(out);
    out.Paper().End(5, true);
    return out.Bytes();
}

bool Print_TransferTicket(const TrackRecord& bill, const Stringx& from, const Stringx& to) {
    const auto send = [&](const PrinterRecord& printer) {
        return Printers_Queue(printer, TransferText(printer.Type, bill.CurrentOperator, from, to));
    };
    std::vector<std::pair<uint8_t, std::future<PrintOutcome>>> prints; // each with the printer that stands in for it
    for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
        if (printer.Number <= KitchenPrinters && bill.PrintedMask >> (printer.Number - 1) & 1 &&
            printer.Record.IsConnected())
            prints.emplace_back(printer.Record.BackupPrinter, send(printer.Record));
    }
    bool allPrinted = true;
    for (auto& [number, print] : prints) {
        CPrinterCursor backup;
        allPrinted &=
            WasPrinted(print.get().Result) || (backup.Read(number) && WasPrinted(send(backup.Record).get().Result));
    }
    return allPrinted;
}
