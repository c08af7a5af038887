#include "print/form/Ticket.h"

#include "print/documents/FixedLines.h"

namespace {

constexpr int LinesBeforeCut = 5;

// Lines for a fiscal printer, kept until its port is free.
class FiscalLines : public ReportOut {
public:
    using ReportOut::ReportOut;

    PrintOutcome Print(const PrinterRecord& printer) const {
        DeviceLine line(PortOf(printer));
        if (!line.Open(Printer_Line(printer.Type))) return {PrintResult::NotPrinted, PrinterState::NotConnected};
        const auto driver = FiscalDriver::On(line, printer.Type);
        if (!driver) return {PrintResult::NotPrinted, PrinterState::Unknown};
        FiscalOut out(*driver, Form);
        out.BeginSection();
        if (out.State() != PrinterState::Ready) return {PrintResult::NotPrinted, out.State()};
        for (const auto& [text, style] : Lines) out.Line(text, style);
        out.EndSection(true);
        return {PrintResult::Printed, out.State()};
    }

protected:
    void Put(std::string_view line, const LineStyle& style) override { Lines.emplace_back(line, style); }

private:
    std::vector<std::pair<std::string, LineStyle>> Lines;
};

} // namespace

std::optional<Ticket> Ticket::For(uint16_t number) {
    CPrinterCursor printer;
    if (!printer.Read(number) || !printer.Record.IsConnected()) return {};
    switch (printer.Record.Type) {
    case PrinterType::Signer:
    case PrinterType::File:
    case PrinterType::Pdf: return {};
    default: return Ticket(printer.Record);
    }
}

Ticket::Ticket(const PrinterRecord& printer) : Printer(printer) {
    if (printer.Type == PrinterType::FiscalA) Form = std::make_unique<FiscalLines>(ReportForm::FiscalA);
    if (printer.Type == PrinterType::FiscalB) Form = std::make_unique<FiscalLines>(ReportForm::FiscalB);
    if (Form) return; // these print the shop's lines by themselves

    auto paper = std::make_unique<PrinterOut>(printer.Type);
    paper->BeginSection();
    if (printer.Logo) paper->Paper().Logo();
    Print_HeadLines(paper->Paper(), printer.Header);
    Form = std::move(paper);
}

PrintOutcome Ticket::Print() {
    if (Form->IsFiscal()) return static_cast<const FiscalLines&>(*Form).Print(Printer);
    PaperText& paper = static_cast<PrinterOut&>(*Form).Paper();
    if (Printer.Footer) paper.Line();
    Print_FootLines(paper, Printer.Footer);
    paper.End(LinesBeforeCut, true);
    return Printer_Print(Printer, paper.Bytes());
}
