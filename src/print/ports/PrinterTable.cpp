/*
 * Works on the table of printers: it reads records by number or walks through them, and leaves the
 * talk with the devices to Printer_CheckReady and Printer_Print. Readiness is decided per type,
 * with a backup printer where that is allowed. The network port of the claimed fiscal printer is
 * the one thing kept in memory between calls; Printers_FindLanFiscal sets it and
 * Printers_LanFiscalPort reads it.
 */
#include "print/ports/PrinterTable.h"
#include "core/DateTime.h"
#include "data/system/FeatureLimits.h"
#include "print/Hooks.h"
#include "print/ports/PrinterCommand.h"

namespace {

std::atomic<uint8_t> LanFiscalPort = 0;

constexpr const char* PortNames[] = {"", "COM", "LAN", "BLUETOOTH"};

// Commands that the type doesn't take come back empty, so the same code gives plain text for a
// File printer, and text with only the Mode bytes for Pdf.
std::string TestText(const CPrinterCursor& printer) {
    constexpr std::pair<uint8_t, const char*> Modes[] = {{NormalPrint, "Normal"},       {SmallPrint, "Small"},
                                                         {Emphasised, "Emphasised"},    {DoubleHeight, "Double height"},
                                                         {DoubleWidth, "Double width"}, {DoubleSize, "Double size"}};
    const PrinterType type = printer.Record.Type;
    const DateText now = Date_NowText();
    std::string text = Printer_BuildCommand(type, PrinterCommand::Reset);
    text += Stringx("|t|n|s |i, type |i|n|s |s|n", {printer.Name, PortNames[printer.Record.PortType],
                                                    +printer.Record.Port, printer.Record.Type, now.Date, now.Time})
                .View();
    for (const auto& [mode, name] : Modes)
        text += Printer_BuildCommand(type, PrinterCommand::Mode, mode) + name + "\r\n";
    // Normal print is set again, so that the last double size doesn't stay on. The cut gets the 5
    // lines just fed as its argument, which keeps Maker from feeding 9 more.
    return text + Printer_BuildCommand(type, PrinterCommand::Mode, NormalPrint) +
           Printer_BuildCommand(type, PrinterCommand::Feed, 5) + Printer_BuildCommand(type, PrinterCommand::Cut, 5);
}

} // namespace

Stringx Printer_DeviceName(const PrinterRecord& printer) {
    // Starts with the record's own name, for a port that no document printer shares. A document
    // printer on the same port with an equal name ends the search; otherwise the last one found on
    // that port gives the name.
    Stringx name = Text(printer.Name);
    for (const CPrinterCursor& other : Table<CPrinterCursor>()) {
        if (other.Number > LastDocumentPrinter || PortOf(other.Record) != PortOf(printer)) continue;
        if (Text(other.Record.Name) == Text(printer.Name)) return other.Name;
        name = other.Name;
    }
    return name;
}

// The tickets of a fiscal printer go nowhere else.
bool Printer_IsReady(uint16_t number) {
    CPrinterCursor printer;
    if (!printer.Read(number)) return false;
    const PrinterType type = printer.Record.Type;
    // Only Ready will do for these two types, and the backup printer is not looked at.
    if (type == PrinterType::FiscalA || type == PrinterType::FiscalB)
        return Printer_CheckReady(printer.Record) == PrinterState::Ready;
    // The backup is asked only when the printer itself fails, so a good printer costs one wait and
    // a dead one may cost two.
    return Printer_Answers(number) || Printer_Answers(printer.Record.BackupPrinter);
}

bool Printer_Answers(uint16_t number) {
    CPrinterCursor printer;
    if (!printer.Read(number) || !printer.Record.IsConnected()) return false;
    // Counts as answering without its port being opened, so this says nothing about the device
    // itself.
    if (printer.Record.NoCheck) return true;
    const PrinterState state = Printer_CheckReady(printer.Record);
    return state == PrinterState::Ready || state == PrinterState::PaperLow;
}

PrintOutcome Printer_PrintTest(uint16_t number) {
    CPrinterCursor printer;
    if (!printer.Read(number)) return {PrintResult::NotPrinted, PrinterState::NotConnected};
    return Printer_Print(printer.Record, TestText(printer));
}

std::vector<PrinterFault> Printers_CheckAll(const std::function<void(const CPrinterCursor&)>& asking) {
    std::vector<PrinterFault> faults;
    for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
        const PrinterType type = printer.Record.Type;
        // Other types are passed over before asking is called, so the caller hears only of
        // printers that are really asked.
        if (!printer.Record.IsConnected() || (type != PrinterType::Thermal && type != PrinterType::Maker)) continue;
        asking(printer);
        const PrinterState state = Printer_CheckReady(printer.Record);
        if (state != PrinterState::Ready) faults.push_back({printer.Name, state});
    }
    return faults;
}

uint8_t Printers_FindLanFiscal() {
    for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
        const PrinterRecord& record = printer.Record;
        // ClaimNumber stands last on purpose: it is called only for a FiscalB on the network, and
        // a port it turns down sends the search on to the next record.
        if (record.Type != PrinterType::FiscalB || record.Kind() != PortKind::Lan || !ClaimNumber(record.Port))
            continue;
        return LanFiscalPort = record.Port;
    }
    // No printer could be had: 0 is claimed and kept, which readers take as none.
    ClaimNumber(0);
    return LanFiscalPort = 0;
}

uint8_t Printers_LanFiscalPort() { return LanFiscalPort; }

void Printers_DropFiscalTypeA() {
    if (SysMode_FeatureEnabled(Feature::FiscalPrinterA)) return;
    // The records are changed in place and written back one by one. Each becomes a Thermal printer
    // with port type and port 0, so the old port no longer gets receipt printer commands in place
    // of fiscal ones.
    for (CPrinterCursor& printer : Table<CPrinterCursor>()) {
        if (printer.Record.Type != PrinterType::FiscalA) continue;
        printer.Record.Type = PrinterType::Thermal;
        printer.Record.PortType = printer.Record.Port = 0;
        printer.Write();
    }
}
