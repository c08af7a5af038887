// Averages and counts that belong to no single table.
#include "core/Money.h"
#include "data/records/Discounts.h"
#include "data/system/Dictionary.h"
#include "reports/form/Lines.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <utility>

namespace {

constexpr LineText AverageLine{.Printer = "|2B|15a|-5Lx|8E|11E",
                               .Text = "|2B|15a|-5Lx|8E|11E",
                               .FiscalA = "  |14a|-7L|QE|9E",
                               .FiscalB = "|2B|14a|-5Lx|9E|9E",
                               .Xml = "|2B|13a|-5Lx|8E|9E"};
constexpr LineText BillCountLine{.Printer = "|2B|15a|-5L|20E",
                                 .Text = "|2B|15a|-5L|20E",
                                 .FiscalA = "|16a|-7L|9E",
                                 .FiscalB = "|2B|14a|-5L|19E",
                                 .Xml = "|2B|19a|-5Lx|11E"};
// Borrows the formats of BillCountLine but needs its own for Xml, where the till label and numbers
// stand at other columns.
constexpr LineText TillLine{.Printer = BillCountLine.Printer,
                            .Text = BillCountLine.Text,
                            .FiscalB = BillCountLine.FiscalB,
                            .Xml = "|t|18_|-9L|29_|9E"};
constexpr LineText TrackLine{.Printer = "|2B|t|42_", .Text = "|2B|t|42_", .FiscalB = "|2B|19a", .Xml = "|2B|s|38_"};
constexpr LineText CoverLine{.Printer = "|4B|13a|-5Lx|8E|11E",
                             .Text = "|4B|13a|-5Lx|8E|11E",
                             .FiscalB = "|4B|12a|-5Lx|9E|9E",
                             .Xml = "|3B|13a|-5Lx|8E|8E"};

// Passes label, count, average and sum in the order the formats expect: 4 bills with 10000 in all
// give an average of 2500.
void PrintAverage(ReportOut& out, const LineText& line, const Stringx& label, const StatSum& sum) {
    QuantityLine(out, line, sum.Quantity, {label, sum.Quantity, Amount_DivRound(sum.Amount, sum.Quantity), sum.Amount});
}

void PrintCoverTitle(ReportOut& out) {
    const Stringx title = Word("Average Encashed by Cover");
    out.Rule(out.IsFiscal() ? '-' : out.Is(ReportForm::Xml) ? '_' : '*');
    // Fiscal forms take the title as it is; the others fit it to the width of the form.
    out.Line(out.IsFiscal() ? title.View() : Stringx("|?a", {out.Width(), title}).View());
}

// By cover charge and kind of track; each has a counter for what was sold and one for what was offered.
void CoverAverageBlock(ReportOut& out, const ReportContext& run) {
    const StatFile file(run.List.Folder, StatKind::Cover);
    // Fiscal forms print the title at once, even if no cover follows. For the others it waits for
    // the first cover charge, so an empty block leaves no title behind.
    bool hasTitle = out.IsFiscal();
    if (hasTitle) PrintCoverTitle(out);
    CDiscountCursor cover;
    for (const StatRow& row : file.Rows(run.Slot())) {
        // The file is keyed by discount, and a cover charge is a discount marked IsCover; rows
        // without a readable record or that mark are passed over.
        if (!cover.Read(row.Key) || !cover.Record.IsCover) continue;
        // Exchange sets the flag while testing it, so the title is printed once.
        if (!std::exchange(hasTitle, true)) PrintCoverTitle(out);
        RuledTitle(out, cover.Name, out.IsFiscal() ? ' ' : '-');
        for (int kind = 0; kind < TrackKinds; kind++) {
            // The counters lie in pairs: kind 0 has 0 for sold and 1 for offered, kind 2 has 4 and
            // 5. Any change of this order must also be made where they are booked.
            const StatSum sold = row.Sum(2 * kind), offered = row.Sum(2 * kind + 1);
            // A kind is left out only if both amounts are zero; otherwise both lines are printed,
            // so they can be compared.
            if (sold.Amount == 0 && offered.Amount == 0) continue;
            out.Line(TrackLine, {TrackKind_Name(kind)});
            PrintAverage(out, CoverLine, Word("Not Offer"), sold);
            PrintAverage(out, CoverLine, Word("Offer"), offered);
        }
    }
    if (out.IsFiscal()) out.Rule('-');
}

void PosSoldBlock(ReportOut& out, const ReportContext& run) {
    const StatFile file(run.List.Folder, StatKind::Terminal);
    out.Rule();
    // The row key is the number of the till. Amounts are plain sums, without an average.
    for (const StatRow& row : file.Rows(run.Slot()))
        QuantityLine(out, TillLine, row.Quantity(), {Stringx("POS #|2I ", {row.Key}), row.Quantity(), row.Amount()});
}

} // namespace

// Used by StatisticSection for all forms and by the financial report for FiscalA, so changes here
// show in both. The row key tells how a bill was closed: keys below ClosedAtCounter are a kind of
// track plus one, those above it are bills left unpaid or put on an account.
void TrackKindSection(ReportOut& out, const ReportContext& run) {
    const StatFile file(run.List.Folder, StatKind::ClosedBills);
    const std::vector<StatRow> rows = file.Rows(run.Slot());
    if (!rows.empty() && !out.IsFiscal()) RuledTitle(out, Word("Average collection per Track"), '-');
    for (const StatRow& row : rows) {
        if (row.Key == ClosedUnpaid && !out.IsFiscal()) out.Rule('-');
        // Must be tested before the kinds of track, as Key - 1 names a kind only below
        // ClosedAtCounter. Unpaid and account bills show count and sum without an average.
        if (row.Key > ClosedAtCounter)
            QuantityLine(
                out, BillCountLine, row.Quantity(),
                {Word(row.Key == ClosedUnpaid ? "Sospesi" : "Customer Account"), row.Quantity(), row.Amount()});
        else if (row.Key == ClosedAtCounter)
            PrintAverage(out, AverageLine, Word("Counter Mode"), row.Sum());
        else if (out.Is(ReportForm::FiscalA))
            out.Line(
                Stringx("|i |14a|-7L|9E", {row.Key, TrackKind_Name(row.Key - 1), row.Quantity(), row.Amount()}).View());
        else
            PrintAverage(out, AverageLine, TrackKind_Name(row.Key - 1), row.Sum());
    }
}

// Strings the blocks together under one heading. They have no common sum, so the section returns 0
// and Xml is closed without a total.
int32_t StatisticSection(ReportOut& out, ReportContext& run) {
    constexpr XmlFrame frame{"STATISTIC"};
    const Section head(out, run, ReportTitle::Statistic, frame);
    GroupCounterBlock(out, run);
    CoverAverageBlock(out, run);
    WasteSection(out, run);
    // The hotel charge has a place on Printer and Text only.
    if (out.Is(ReportForm::Printer) || out.Is(ReportForm::Text)) HotelChargeLine(out, run);
    TrackKindSection(out, run);
    PosSoldBlock(out, run);
    // The Xml frame is closed after the last block, with the frame it was opened with.
    if (out.Is(ReportForm::Xml)) {
        out.Rule();
        XmlSection_Close(out, frame, std::nullopt);
    }
    out.Command(PrinterCommand::Feed, 5);
    out.EndSection(run.IsLast);
    return 0;
}
