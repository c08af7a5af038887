#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/documents/DocumentText.h"
#include "reports/form/Lines.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr LineText LetterLine{.Printer = "(|C) |8S %|31_|10E", .Text = "(|C) |8S %|31_|10E"};
constexpr LineText NumberLine{
    .FiscalA = "(|I) |8S %|21_|10E", .FiscalB = "(|I) |8S %|30_|10E", .Xml = "(|I) |8S %|28_|10E"};

constexpr LineText LabelLine{.Printer = "|42a", .Text = "|42a", .Xml = "|38a\r"};
constexpr LineText RateLine{.Printer = "|2B|t%|11_|9E|22_|9E|33_|9E",
                            .Text = "|2B|t%|11_|9E|22_|9E|33_|9E",
                            .FiscalB = "|7a% |11E |9E |9E",
                            .Xml = "|2B|t%|9_|10E|19_|9E|29_|9E"};
constexpr LineText ColumnRules{.Printer = "|11_|9C|22_|9C|33_|9C",
                               .Text = "|11_|9C|22_|9C|33_|9C",
                               .FiscalB = "|14B|6C|4B|6C|4B|6C",
                               .Xml = "|10_|9C|19_|9C|29_|9C"};
constexpr LineText ColumnSums{.Printer = "|11_|9E|22_|9E|33_|9E",
                              .Text = "|11_|9E|22_|9E|33_|9E",
                              .FiscalB = "|9B|11E |9E |9E",
                              .Xml = "|9_|10E|19_|9E|29_|9E",
                              .Style = BoldLine};

void PrintTaxHeads(ReportOut& out) {
    const Stringx title = ReportTitle_Name(ReportTitle::Vat);
    if (out.Is(ReportForm::Xml)) {
        out.Line(Stringx("|38,42J", {Stringx("|t ", {title})}).View());
        out.Line(Stringx("|18A|10A|10A", {Word("Price  "), Vat_Heading(), Word("Amount")}).View());
    } else if (!out.Is(ReportForm::FiscalA)) {
        StarTitle(out, title);
        if (!out.IsFiscal()) out.Line(Stringx("|18_|t|28_|t|39_|t", {"HT", "TVA", "TTC"}).View());
    }
}

int32_t ListTaxes(ReportOut& out, ReportContext& run, StatKind kind, ReportTitle title) {
    const StatFile taxes(run.List.Folder, kind);
    Section section(out, run, title, {.Tag = "TAX", .TellsEmpty = false});
    int32_t sum = 0;
    for (const StatRow& row : taxes.Rows(run.Slot())) {
        const Stringx rate = VatRate_Text(row.Key - 1);
        const char letter = Setup().VatIndexChars[row.Key - 1];
        out.Line(LetterLine, {letter ? letter : ' ', rate, row.Amount()});
        out.Line(NumberLine, {row.Key, rate, row.Amount()});
        sum += row.Amount();
    }
    return section.Close(sum, sum == 0);
}

} // namespace

int32_t VatSection(ReportOut& out, ReportContext& run) { return ListTaxes(out, run, StatKind::Tax, ReportTitle::Vat); }

int32_t VatOfferedSection(ReportOut& out, ReportContext& run) {
    const StatFile taxes(run.List.Folder, StatKind::TaxOffered);
    if (out.Is(ReportForm::Printer) && taxes.Rows(run.Slot()).empty()) return 0; // saves paper
    return ListTaxes(out, run, StatKind::TaxOffered, ReportTitle::VatOffered);
}

void FinancialTax(ReportOut& out, const ReportContext& run) {
    PrintTaxHeads(out);
    const StatFile taxes(run.List.Folder, StatKind::Tax);
    int32_t allGross = 0, allVat = 0;
    for (const StatRow& row : taxes.Rows(run.Slot())) {
        const int32_t gross = row.Quantity(), vat = row.Amount();
        const Stringx rate = VatRate_Text(row.Key - 1);
        if (VatLabelRecord label{}; Table_Read(row.Key, label)) out.Line(LabelLine, {label.Label});
        if (out.Is(ReportForm::FiscalA))
            out.Line(Stringx("|t |t|14_|9E|25_|7E", {Word("VAT %"), rate, gross - vat, vat}).View());
        out.Line(RateLine, {rate, gross - vat, vat, gross});
        allGross += gross;
        allVat += vat;
    }
    out.Line(ColumnRules, {'-', '-', '-'});
    out.Line(ColumnSums, {allGross - allVat, allVat, allGross});
}
