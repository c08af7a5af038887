// A period on one page.
#include "core/DateTime.h"
#include "data/accounts/Accounts.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "platform/BoardTraits.h"
#include "reports/PaidTwice.h"
#include "reports/form/Lines.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <utility>

namespace {

constexpr LineText TitleLine{.Printer = "|21J",
                             .Text = "|42J",
                             .FiscalA = "|t",
                             .FiscalB = "|40J",
                             .Style = {DoubleSize, FiscalStyle::Line, FiscalStyle::Title}};
constexpr LineText DateLine{.Printer = "|s|18_POS |2#|10B|8S",
                            .Text = "|10s|9BPOS #|2#|8B|8S",
                            .FiscalA = "|10s|3BPOS #|2#|4B|8S",
                            .FiscalB = "|10s|8BPOS #|2#|7B|8S"};
// Has no Xml format because WriteXml doesn't print the last bills.
constexpr LineText LastBillRule{.Printer = "|42C", .Text = "|42C", .FiscalB = "|4C"};
constexpr LineText LastBillLine{.Printer = "|19a|-8L|15E", .Text = "|19a|-8L|15E", .FiscalB = "|19a|-8L|13E"};

// The order of the tests matters: shifts show just their period, even in a reading, and a reading
// shows no report number.
void PrintKind(ReportOut& out, const ReportContext& run) {
    const Stringx period("|t", {Period_Name(run.Period)});
    if (run.Period == ReportPeriod::Shifts) {
        out.Line(period.View(), WideLine);
    } else if (run.Kind == ReportKind::Reading) {
        out.Line(Stringx(out.IsFiscal() ? "|t" : "|t-|t", {Word("XReport"), period}).View(), WideLine);
    } else if (Period_HasNumber(run.Period)) {
        // The counter is only read here, and the report shows the number that follows it: 41 is
        // printed as 42.
        out.Line(Stringx("|t|15_|6#", {Word("ZReport # "), SystemData_GetCounter32(run.Period) + 1}).View(), WideLine);
        if (out.Is(ReportForm::Text)) out.Line();
        if (!out.IsFiscal()) out.Line(period.View(), WideLine);
    } else {
        // Leaves without the blank line that ends the other headings.
        return;
    }
    if (!out.IsFiscal()) out.Line("", WideLine);
}

// The page of a closing is cut off from the sections before it: the accountant keeps it.
void PrintHead(ReportOut& out, ReportContext& run) {
    const bool isPrinter = out.Is(ReportForm::Printer);
    out.BeginSection();
    // The first closing page sets HasBegun and isn't cut; each later one feeds and cuts first. A
    // reading stops at the first condition and leaves the flag untouched.
    if (run.Kind == ReportKind::Closing && std::exchange(run.HasBegun, true)) {
        out.Command(PrinterCommand::Feed, 5);
        out.Command(PrinterCommand::Cut);
    }
    if (!out.IsFiscal()) Report_ShopLines(out);
    const char fill = isPrinter ? '_' : out.Is(ReportForm::FiscalB) ? '*' : '-';
    out.Rule(fill);
    out.Line(TitleLine, {Word("Financial Report")});
    out.Rule(fill);
    // Alignment applies to what PrintKind prints and is reset right after it.
    out.Command(PrinterCommand::Align, 1);
    PrintKind(out, run);
    out.Command(PrinterCommand::Align);

    const DateText now = Date_NowText();
    // Fiscal forms show the moment of printing, the others the date and time kept in the run.
    out.Line(DateLine, {out.IsFiscal() ? now.Date : run.Date, Setup().PosNumber, out.IsFiscal() ? now.Time : run.Time});
    const Stringx by("|t : |t", {Word("Operator  "), Waiter_Name(run.Operator)});
    out.Line(Stringx(isPrinter ? "|42a" : "|s", {by}).View());
    if (!isPrinter) out.Rule('-');
}

// Shared by WriteXml and the page with a head. The total is that of DocumentSummary alone; the
// other blocks print their own sums and don't change it.
int32_t PrintBlocks(ReportOut& out, const ReportContext& run) {
    const int32_t total = DocumentSummary(out, run);
    FinancialTax(out, run);
    FinancialPayments(out, run);
    CoverBlock(out, run);
    if (out.IsFiscal()) GroupCounterBlock(out, run);
    if (out.Is(ReportForm::Text) || out.Is(ReportForm::Xml)) out.Rule('-');
    OfferVoidSummary(out, run);
    if (out.Is(ReportForm::Text)) out.Rule('-');
    if (out.Is(ReportForm::FiscalA)) TrackKindSection(out, run);
    // Limited to the day report of a list that isn't for training.
    if (run.Period == ReportPeriod::Day && !run.List.IsTraining) PaidTwice_Write(out);
    return total;
}

// Reads row 1 of a file for the period of the run. An empty row gives nullopt, so that callers can
// leave out the line instead of printing zeros.
std::optional<StatSum> Counted(const ReportContext& run, StatKind kind) {
    const StatFile file(run.List.Folder, kind);
    const StatRow row = file.Row(1, run.Slot());
    return row.IsEmpty() ? std::nullopt : std::optional(row.Sum());
}

void PrintLastBills(ReportOut& out, const ReportContext& run) {
    const auto print = [&](StatKind kind, const char* label) {
        const auto sum = Counted(run, kind);
        // Skips the rule together with the line, so no rule is left standing alone.
        if (!sum) return;
        out.Line(LastBillRule, {'_'});
        out.Line(LastBillLine, {Word(label), sum->Quantity, sum->Amount});
    };
    print(StatKind::LastBillVoided, "LastBill Voided");
    if (!out.IsFiscal()) print(StatKind::LastBillResumed, "Last-Bill Resumed");
}

void PrintAccounts(ReportOut& out) {
    constexpr int FiscalEnd = 32;
    const int32_t accounts = CustomerAccounts_Total();
    const Stringx amount("|E", {accounts});
    if (out.Is(ReportForm::Printer)) StarTitle(out, Word("COMPTE"));
    if (out.Is(ReportForm::FiscalB)) out.Rule('-');
    // Puts the end of the amount at a fixed column: with 32 columns and an amount of 8 characters
    // it starts after column 24. Fiscal forms use FiscalEnd instead of their width.
    const int column = (out.IsFiscal() ? FiscalEnd : out.Width()) - amount.Length();
    // Only the Text form hides a total of zero.
    if (accounts != 0 || !out.Is(ReportForm::Text))
        out.Line(Stringx("|t|?_|s", {Word("General Total"), column, amount}).View());
}

void PrintFrenchLines(ReportOut& out, const ReportContext& run) {
    constexpr uint16_t ReducedModel = 0xFFFF;
    if (!Till_IsClient()) PrintAccounts(out); // its server keeps them
    const auto slips = Counted(run, StatKind::Justificatif);
    // The slips need a counted row, a form that isn't fiscal and this one board model; otherwise
    // the function ends here, after the accounts.
    if (!slips || out.IsFiscal() || Board_GetModelId() != ReducedModel) return;
    out.Rule();
    out.Line(Stringx("Justificatif|18_|-9L|33_|9E", {slips->Quantity, slips->Amount}).View());
}

// Replaces the printed head by the Xml frame and writes the total as a line of its own. Opening
// and closing must get the same frame.
int32_t WriteXml(ReportOut& out, const ReportContext& run) {
    constexpr XmlFrame frame{"FINANCIAL"};
    XmlSection_Open(out, run, ReportTitle::Financial, frame);
    const int32_t total = PrintBlocks(out, run);
    out.Rule();
    out.Line(AtRight(Total_Text(total), out.Width()));
    XmlSection_Close(out, frame, total);
    return total;
}

} // namespace

int32_t FinancialReport(ReportOut& out, ReportContext& run) {
    // Xml leaves here, so the last bills, the French lines and EndSection belong to the other
    // forms alone.
    if (out.Is(ReportForm::Xml)) return WriteXml(out, run);
    PrintHead(out, run);
    const int32_t total = PrintBlocks(out, run);
    // These extras depend on the setup and add nothing to the total returned.
    if (Setup().ViewRefund) PrintLastBills(out, run);
    if (Setup().Country == Region::France) PrintFrenchLines(out, run);
    out.EndSection(run.IsLast);
    return total;
}
