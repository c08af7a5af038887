#include "print/form/ReportOut.h"

int ReportOut::Width() const {
    constexpr int columns[] = {42, 42, 32, 40, 38};
    return columns[static_cast<int>(Form)];
}

void ReportOut::Line(const LineText& line, Args args) {
    if (Has(line)) Put(Format(line, args).View(), line.Style);
}

void ReportOut::Rule(char fill, const LineStyle& style) {
    const int columns = Is(ReportForm::Printer) && style.Mode & DoubleWidth ? Width() / 2 : Width();
    Put(std::string(static_cast<size_t>(columns), fill), style);
}

void PrinterOut::Put(std::string_view line, const LineStyle& style) {
    Written.Mode(style.Mode);
    Written.Line(line);
}

void XmlOut::Tag(const char* form, Args args) { Written.append(Stringx(form, args).View()).append("\n"); }

void XmlOut::Put(std::string_view line, const LineStyle&) { Tag(line.ends_with('\r') ? "|@\r" : "|@", {line}); }

void FiscalOut::BeginSection() {
    if (Now == PrinterState::Ready) Now = Printer.BeginText();
}

// The second protocol prints all sections as one text.
void FiscalOut::EndSection(bool isLast) {
    if (Now == PrinterState::Ready && (isLast || Is(ReportForm::FiscalA))) Now = Printer.EndText();
}

void FiscalOut::Put(std::string_view line, const LineStyle& style) {
    if (Now == PrinterState::Ready) Now = Printer.TextLine(Is(ReportForm::FiscalA) ? style.A : style.B, line);
}
