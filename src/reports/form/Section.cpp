#include "reports/form/Section.h"

#include "core/DateTime.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "fiscal/files/RestaurantData.h"
#include "reports/form/Lines.h"

#include <algorithm>
#include <utility>

namespace {

constexpr LineStyle NameStyle{DoubleHeight}, KindStyle{DoubleWidth},
    TitleStyle{DoubleWidth, FiscalStyle::Title, FiscalStyle::Title};

constexpr const char* Titles[] = {"PLU",
                                  "GROUPs",
                                  "OPERATORs",
                                  "DOCUMENTs",
                                  "PAYMENTs",
                                  "TICKETs LUNCH",
                                  "DISCOUNTS",
                                  "SURCHARGES",
                                  "COVERs",
                                  "VAT",
                                  "CONDIMENTs",
                                  "Financial",
                                  "Card Charge",
                                  "Statistic",
                                  "PLU-Offer",
                                  "Waiter-Sold",
                                  "Waiter-Paym",
                                  "Waiter-Offer",
                                  "Discount/charge/cover",
                                  "Customer Account",
                                  "Stock",
                                  "Paym Account",
                                  "Waiter-detail",
                                  "Refund-Plu",
                                  "Statistic",
                                  " ",
                                  " ",
                                  "Promotion",
                                  " ",
                                  "Waiter-Void",
                                  " ",
                                  " ",
                                  " ",
                                  " ",
                                  " ",
                                  "VAT-Offer",
                                  "Waiter-Void-Cause",
                                  " ",
                                  "Coupon"};

bool NamesShop(ReportPeriod period) { return period == ReportPeriod::Day || Setup().Country == Region::France; }

std::string Between(char fill, const Stringx& text, int width) {
    const std::string side(static_cast<size_t>(std::max((width - text.Length()) / 2, 1)), fill);
    return side + std::string(text.View()) + side;
}

void DateLine(ReportOut& out, const Stringx& date, const Stringx& time) {
    static constexpr LineText line{.Printer = "|t         POS #|2#        |t",
                                   .Text = "|t        POS #|2#        |t",
                                   .FiscalA = "|t    POS #|2#   |t",
                                   .FiscalB = "|t|7BPOS #|2# |7B|t",
                                   .Xml = "|14a POS #|2#  |14A"};
    out.Line(line, {date, Setup().PosNumber, time});
}

} // namespace

void Report_DateLine(ReportOut& out) {
    const DateText now = Date_NowText();
    DateLine(out, now.Date, now.Time);
}

void Report_ShopLines(ReportOut& out) {
    NfRestaurantData shop{};
    if (!NF525_ReadRestaurantData(shop)) return;
    out.Command(PrinterCommand::Align, 1);
    out.Line(Stringx("|t", {shop.Company}).View(), NameStyle);
    out.Line(Stringx("|t", {shop.Address}).View());
    out.Line(Stringx("|t |t |t", {shop.PostalCode, shop.City, shop.Country}).View());
    out.Line(Stringx("|t |t", {shop.Siret, shop.NafCode}).View());
    out.Line(Stringx("|t", {shop.VatNumber}).View());
    out.Command(PrinterCommand::Align, 0);
}

Stringx ReportTitle_Name(ReportTitle title) { return Dict_Text({Diz_Report, Titles[static_cast<int>(title)]}); }

Stringx ReportTitle_OnScreen(ReportTitle title) {
    const Stringx name = ReportTitle_Name(title);
    const bool isShort = name.Length() <= 3; // VAT
    return isShort ? name : Stringx("|m", {name});
}

Section::Section(ReportOut& out, ReportContext& run, ReportTitle title, const XmlFrame& frame)
    : Out(out), Run(run), Frame(frame) {
    if (Out.Is(ReportForm::Xml)) {
        XmlSection_Open(Out, Run, title, Frame);
        return;
    }
    Out.BeginSection();
    if (Run.Kind == ReportKind::Closing) OpenClosing();
    OpenRows(title);
}

// The text has its number in every section, as each may be cut out of it.
void Section::OpenClosing() {
    const bool isFirst = !std::exchange(Run.HasBegun, true);
    if (!isFirst && !Out.Is(ReportForm::Text)) return;
    if (Out.Is(ReportForm::Printer) && NamesShop(Run.Period)) Report_ShopLines(Out);
    if (Out.IsFiscal() ? Run.Period != ReportPeriod::Day : !Period_HasNumber(Run.Period)) return;
    Out.Command(PrinterCommand::Align, 1);
    Out.Line(Stringx("|t |i", {Word("ZReport # "), SystemData_GetCounter32(Run.Period) + 1}).View(), StrongLine);
    Out.Command(PrinterCommand::Align, 0);
    if (!Out.IsFiscal()) Out.Line();
}

void Section::OpenRows(ReportTitle title) {
    const char* trueKind = Run.Kind == ReportKind::Closing ? "Z Report" : "X Report";
    const Stringx kind = Word(Run.List.IsTraining ? "TRAINING" : trueKind); // or he takes his day for closed
    const Stringx name = ReportTitle_Name(title), period = Period_Name(Run.Period);
    if (!Out.Is(ReportForm::Printer)) {
        if (Out.IsFiscal())
            Report_DateLine(Out);
        else
            DateLine(Out, Run.Date, Run.Time);
        Out.Line(Between('_', kind, Out.Width()));
        Out.Line(Between(' ', Stringx("|t.|t", {name, period}), Out.Width()), TitleStyle);
        if (Out.IsFiscal()) Out.Line(" ");
        return;
    }
    DateLine(Out, Run.Date, Run.Time);
    Out.Command(PrinterCommand::Reverse, 1);
    Out.Line(Stringx("|21J", {kind}).View(), KindStyle);
    Out.Command(PrinterCommand::Reverse, 0);
    const int gap = std::max(21 - Stringx("|t|t", {name, period}).Length(), 1);
    Out.Line(Stringx("|t|?B|t", {name, gap, period}).View(), TitleStyle);
}

int32_t Section::Close(int32_t sum, bool isEmpty, int32_t quantity) {
    if (Out.Is(ReportForm::Xml)) {
        CloseXml(sum, isEmpty);
        return sum;
    }
    const bool isPrinter = Out.Is(ReportForm::Printer);
    const int width = isPrinter ? Out.Width() / 2 : Out.Width();
    const bool hasTotal = !Out.IsFiscal() || sum != NoTotal;
    if (isEmpty) {
        Out.Line(Stringx("|?J", {width, Word("Empty   ")}).View(), StrongLine);
    } else if (hasTotal) {
        const Stringx total =
            quantity < 0 || Out.IsFiscal() ? Total_Text(sum) : Stringx("|l x |t |E", {quantity, Word("Total "), sum});
        Out.Rule('_', {DoubleSize});
        if (Out.Is(ReportForm::Text)) Out.Line();
        Out.Line(AtRight(total, width), StrongLine);
    }
    if (!isPrinter) Out.Line(Out.IsFiscal() ? " " : "", {.A = FiscalStyle::Title});
    Out.Command(PrinterCommand::Feed, isEmpty ? 5 : 4); // the end of the total's line is the first of them
    Out.EndSection(Run.IsLast);
    return sum;
}

void Section::CloseXml(int32_t sum, bool isEmpty) {
    if (isEmpty && Frame.TellsEmpty) Out.Line(Stringx("|38J", {Word("Empty   ")}).View());
    Out.Rule(Frame.TotalRule);
    Out.Line(Stringx("|38A", {Total_Text(sum)}).View());
    XmlSection_Close(Out, Frame, sum);
}

void XmlSection_Open(ReportOut& out, const ReportContext& run, ReportTitle title, const XmlFrame& frame) {
    auto& xml = static_cast<XmlOut&>(out);
    const Stringx name = ReportTitle_Name(title), period = Period_Name(run.Period);
    xml.Tag("<|s>", {frame.Tag});
    xml.Tag("<TITLE>|@</TITLE>", {name});
    xml.Tag("<ROWS>");
    DateLine(out, run.Date, run.Time);
    out.Rule('-');
    switch (frame.Order) {
    case XmlFrame::TitleFirst:
        out.Line(Stringx("|19a|19A", {frame.Heading ? Word(frame.Heading) : name, period}).View());
        break;
    case XmlFrame::PeriodFirst: out.Line(Stringx("|19a|19A", {period, name}).View()); break;
    case XmlFrame::TitleAlone: out.Line(Stringx("|t", {name}).View()); break;
    }
    frame.RulesOffHead ? out.Rule('-') : out.Line();
}

void XmlSection_Close(ReportOut& out, const XmlFrame& frame, std::optional<int32_t> total) {
    auto& xml = static_cast<XmlOut&>(out);
    xml.Tag("</ROWS>");
    xml.Tag(total ? "<TOTAL>|E</TOTAL>" : "<TOTAL></TOTAL>", {total.value_or(0)});
    xml.Tag("</|s>", {frame.Tag});
}

void ClosingBlock_Print(ReportOut& out, const ClosingBlock& closing) {
    out.Command(PrinterCommand::Mode, NormalPrint); // the report's last line may be a wide title
    if (closing.IsDone) {
        out.Rule();
        out.Rule();
        out.Rule();
        const Stringx number("|t |6#", {Word("ZReport # "), closing.Number});
        out.Line(out.IsFiscal() ? number.View() : Stringx("|?J", {out.Width(), number}).View());
        if (out.IsFiscal()) {
            const DateText now = Date_NowText();
            out.Line(Stringx("|t        POS #|2#       |t", {now.Date, Setup().PosNumber, now.Time}).View());
        } else {
            Report_DateLine(out);
            out.Rule();
        }
    } else {
        if (out.IsFiscal()) out.Rule();
        out.Command(PrinterCommand::Reverse, 1);
        out.Line(Stringx("|?J", {out.Width(), Dict_Text({Diz_Msg, "Canceled"})}).View(),
                 {DoubleHeight, FiscalStyle::Title, FiscalStyle::Title});
        out.Command(PrinterCommand::Reverse, 0);
    }
    out.Command(PrinterCommand::Mode, NormalPrint);
    out.Command(PrinterCommand::Feed, 5);
    out.Command(PrinterCommand::Cut);
    out.EndSection(true);
}
