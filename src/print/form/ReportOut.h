// A report is written once and comes out in five forms: on a receipt printer, as a text, on fiscal printers of two
// protocols, and as rows of an XML file.
#pragma once

#include "print/documents/PaperText.h"
#include "print/fiscal/FiscalDriver.h"

enum class ReportForm : uint8_t { Printer, Text, FiscalA, FiscalB, Xml };

struct LineStyle {
    uint8_t Mode = NormalPrint; // of receipt printers
    FiscalStyle A = FiscalStyle::Line, B = FiscalStyle::Line;
};
constexpr LineStyle PlainLine{}, StrongLine{DoubleSize, FiscalStyle::Title, FiscalStyle::Title};

// A line's template in each form; null: it has none there. XML keeps a CR at the end.
struct LineText {
    const char *Printer = nullptr, *Text = nullptr, *FiscalA = nullptr, *FiscalB = nullptr, *Xml = nullptr;
    LineStyle Style = PlainLine;

    const char* In(ReportForm form) const {
        switch (form) {
        case ReportForm::Printer: return Printer;
        case ReportForm::Text: return Text;
        case ReportForm::FiscalA: return FiscalA;
        case ReportForm::FiscalB: return FiscalB;
        case ReportForm::Xml: break;
        }
        return Xml;
    }
};

class ReportOut {
public:
    explicit ReportOut(ReportForm form) : Form(form) {}
    virtual ~ReportOut() = default;

    const ReportForm Form;
    bool Is(ReportForm form) const { return Form == form; }
    bool IsFiscal() const { return Is(ReportForm::FiscalA) || Is(ReportForm::FiscalB); }
    int Width() const; // in normal print

    bool Has(const LineText& line) const { return line.In(Form) != nullptr; }
    Stringx Format(const LineText& text, Args args) const { return Stringx(text.In(Form), args); }
    void Line(const LineText&, Args = {});
    void Line(std::string_view text = {}, const LineStyle& style = PlainLine) { Put(text, style); }
    void Rule(char fill = '_', const LineStyle& = PlainLine);

    virtual void Command(PrinterCommand, uint8_t /*argument*/ = 0) {} // only receipt printers take them
    virtual void BeginReport() {}
    virtual void BeginSection() {}
    virtual void EndSection(bool /*isLast*/) {}

protected:
    virtual void Put(std::string_view line, const LineStyle&) = 0;
};

// What comes out is printed by the caller, and copied into files as it is.
class PrinterOut : public ReportOut {
public:
    explicit PrinterOut(PrinterType type = PrinterType::Thermal, int width = PaperText::NarrowPaper)
        : ReportOut(ReportForm::Printer), Written(type, width) {}

    void Command(PrinterCommand command, uint8_t argument = 0) override { Written.Command(command, argument); }
    void BeginSection() override { Written.Start(); }
    const std::string& Bytes() const { return Written.Bytes(); }
    PaperText& Paper() { return Written; }

protected:
    void Put(std::string_view line, const LineStyle&) override;

private:
    PaperText Written;
};

class TextOut : public ReportOut {
public:
    TextOut() : ReportOut(ReportForm::Text) {}
    const std::string& Text() const { return Written; }

protected:
    void Put(std::string_view line, const LineStyle&) override { Written.append(line).append("\r\n"); }

private:
    std::string Written;
};

class XmlOut : public ReportOut {
public:
    XmlOut() : ReportOut(ReportForm::Xml) {}
    void Tag(const char* form, Args = {}); // a line as it stands
    void Append(std::string_view element) { Written += element; }
    const std::string& Text() const { return Written; }

protected:
    void Put(std::string_view line, const LineStyle&) override;

private:
    std::string Written;
};

class FiscalOut : public ReportOut {
public:
    FiscalOut(FiscalDriver& printer, ReportForm form) : ReportOut(form), Printer(printer) {}
    void BeginReport() override { Printer.BeginReport(); } // those that don't know it print all the same
    void BeginSection() override;
    void EndSection(bool isLast) override;
    PrinterState State() const { return Now; } // after the first failure nothing more is sent

protected:
    void Put(std::string_view line, const LineStyle&) override;

private:
    FiscalDriver& Printer;
    PrinterState Now = PrinterState::Ready;
};
