#include "data/system/SetupRecord.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr LineText LetterLine{{"(|C) |8S %|31_|10E", "(|C) |8S %|31_|10E", nullptr, nullptr, nullptr}};
constexpr LineText NumberLine{{nullptr, nullptr, "(|I) |8S %|21_|10E", "(|I) |8S %|30_|10E", "(|I) |8S %|28_|10E"}};

int32_t ListTaxes(ReportOut& out, ReportContext& run, StatKind kind, ReportTitle title) {
    const StatFile taxes(run.List.Folder, kind);
    Section section(out, run, title, {.Tag = "TAX", .TellsEmpty = false});
    int32_t sum = 0;
    for (const StatRow& row : taxes.Rows(run.Slot())) {
        const Stringx rate("|E", {+Setup().VatRates[row.Key - 1]});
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
