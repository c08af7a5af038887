#include "print/form/Ticket.h"

#include "print/documents/FixedLines.h"

namespace {

// Lines for a fiscal printer, kept until its port is free.
class FiscalLines : public ReportOut {
public:
    using ReportOut::ReportOut;

    PrintOutcome Print(const PrinterRecord& printer) const {
        const Stringx name = Text(printer.Name);
        DeviceLine line(PortOf(printer));
        if (!line.Open(Printer_Line(printer.Type))) return {PrintResult::NotPrinted, PrinterState::NotConnected, name};
        const auto driver = FiscalDriver::On(line, printer.Type);
        if (!driver) return {PrintResult::NotPrinted, PrinterState::Unknown, name};
        FiscalOut out(*driver, Form);
        out.BeginSection();
        if (out.State() != PrinterState::Ready) return {PrintResult::NotPrinted, out.State(), name};
        for (const auto& [text, style] : Lines) out.Line(text, style);
        out.EndSection(true);
        return {out.State() == PrinterState::Ready ? PrintResult::Printed : PrintResult::NotPrinted, out.State(), name};
    }

protected:
    void Put(std::string_view line, const LineStyle& style) override { Lines.emplace_back(line, style); }

private:
    std::vector<std::pair<std::string, LineStyle>> Lines;
};

} // namespace

std::optional<Ticket> Ticket::For(uint16_t number, const TicketFrame& frame) {
    CPrinterCursor printer;
    if (!printer.Read(number) || !printer.Record.IsConnected()) return {};
    switch (printer.Record.Type) {
    case PrinterType::Signer:
    case PrinterType::File:
    case PrinterType::Pdf: return {};
    default: return Ticket(printer.Record, frame);
    }
}

Ticket::Ticket(const PrinterRecord& printer, const TicketFrame& frame) : Printer(printer), Frame(frame) {
    if (!frame.ShopLines) Printer.Logo = Printer.Header = Printer.Footer = 0;
    if (printer.Type == PrinterType::FiscalA) Form = std::make_unique<FiscalLines>(ReportForm::FiscalA);
    if (printer.Type == PrinterType::FiscalB) Form = std::make_unique<FiscalLines>(ReportForm::FiscalB);
    if (Form) return; // these print the shop's lines by themselves

    auto paper = std::make_unique<PrinterOut>(printer.Type, frame.Width);
    paper->BeginSection();
    if (frame.Spacing) paper->Command(PrinterCommand::Spacing, frame.Spacing);
    if (Printer.Logo) paper->Paper().Logo();
    Print_HeadLines(paper->Paper(), Printer.Header);
    Form = std::move(paper);
}

PaperText* Ticket::Paper() const { return Form->IsFiscal() ? nullptr : &static_cast<PrinterOut&>(*Form).Paper(); }

PrintOutcome Ticket::Print(const GivesUp& givesUp) {
    if (Form->IsFiscal()) return static_cast<const FiscalLines&>(*Form).Print(Printer);
    PaperText& paper = *Paper();
    if (Printer.Footer) paper.Line();
    Print_FootLines(paper, Printer.Footer);
    paper.End(Frame.Feed, true);
    return Printer_PrintOrStandIn(Printer, paper.Bytes(), givesUp);
}
