#include "print/fiscal/FiscalJobs.h"

#include "data/records/Documents.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"

#include <set>

bool Fiscal_SignsDocuments() {
    return Setup().Country == Region::GreekRetail || Setup().Country == Region::GreekRestaurant;
}

std::optional<PrinterRecord> Fiscal_OwnDevice() {
    for (const auto& one : Table<PrinterRecord>()) {
        const PrinterRecord& printer = one.Record;
        const bool isSigner = printer.Type == PrinterType::Signer && printer.Kind() == PortKind::Local;
        const bool isFiscal = printer.CountsSales() && printer.IsConnected() &&
                              (printer.PosId == 0 || printer.PosId == Setup().PosNumber);
        if (Fiscal_SignsDocuments() ? isSigner : isFiscal) return printer;
    }
    return {};
}

PrinterState Fiscal_Do(const PrinterRecord& printer, const FiscalJob& job) {
    if (!printer.IsConnected()) return PrinterState::NotConnected;
    DeviceLine line(PortOf(printer));
    if (!line.Open(Printer_Line(printer.Type))) return PrinterState::NoAnswer;
    const auto driver = FiscalDriver::On(line, printer.Type);
    return driver ? job(*driver) : PrinterState::Unknown;
}

bool Documents_ResetCounters(CounterReset reset) {
    bool isDone = reset == CounterReset::ProbeOnly || DocCounters_Reset();
    std::set<uint8_t> printers;
    for (const auto& document : Table<CDocumentCursor>())
        if (document.PrinterIsType7()) printers.insert(document.Record.Printer);
    for (const uint8_t number : printers) {
        CPrinterCursor printer;
        printer.Read(number);
        isDone &= PrinterState::Ready == Fiscal_Do(printer.Record, [&](FiscalDriver& driver) {
                      return reset == CounterReset::All ? driver.SetInvoiceNumber(1)
                                                        : driver.Status(Printer_Patience(printer.Record));
                  });
    }
    return isDone;
}
