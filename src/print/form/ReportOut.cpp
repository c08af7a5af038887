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

// What stands at the end is an amount, and stays whole: in a line that is too long the blanks before it go, or it
// stands below.
static void WriteWhole(PaperText& paper, std::string_view line) {
    const auto trimmed = [](std::string_view text) { return text.substr(0, text.find_last_not_of(' ') + 1); };
    const std::string_view text = trimmed(line);
    if (text.size() <= static_cast<size_t>(paper.Width())) return paper.Line(line);
    const size_t blank = std::min(text.rfind(' '), text.size());
    paper.Words("", trimmed(text.substr(0, blank)), text.substr(std::min(blank + 1, text.size())));
}

void PrinterOut::Put(std::string_view line, const LineStyle& style) {
    Written.Mode(style.Mode);
    WriteWhole(Written, line);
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
    PaperText lines(PrinterType::File, Width()); // without codes
    WriteWhole(lines, line);
    std::string_view rest = lines.Bytes();
    for (size_t end; Now == PrinterState::Ready && (end = rest.find("\r\n")) != rest.npos; rest.remove_prefix(end + 2))
        Now = Printer.TextLine(Is(ReportForm::FiscalA) ? style.A : style.B, rest.substr(0, end));
}
