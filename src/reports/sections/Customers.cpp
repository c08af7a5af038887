/*
 * Prints two lists of customer accounts. CustomerSection shows the balances as they stand now,
 * under a head with date, till and time that is built here. CustomerAccountSection shows the
 * counters of the report's period inside a Section, with what was paid beside what went on the
 * account. Both get their names from NameOf, add up while they print and give back the sum.
 */
#include "data/records/Customers.h"
#include "core/DateTime.h"
#include "data/accounts/Accounts.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr LineText BalanceLine{
    .Printer = "|4I |t|32_|10E", .Text = "|4I |t|32_|10E", .FiscalB = "|4I |t|30_|10E", .Xml = "|4I |t|28_|10E"};
constexpr LineText NowLine{.Printer = "|t         POS #|2#        |t",
                           .Text = "|t         POS #|2#        |t",
                           .FiscalB = "|t        POS #|2#       |t"};
constexpr XmlFrame BalanceFrame{.Tag = "CUSTOMER", .Order = XmlFrame::TitleAlone};

Stringx NameOf(uint16_t number) {
    CCustomerCursor customer;
    // A customer who cannot be read still gets his line: number 17 appears as #17.
    return customer.Read(number) ? customer.Name : Stringx("#|i", {number});
}

// Balances belong to no period.
void PrintBalanceHead(ReportOut& out, const ReportContext& run) {
    static constexpr LineText titleLine{.Printer = "|21a",
                                        .Text = "|21a",
                                        .FiscalB = "|40J",
                                        .Style = {DoubleWidth, FiscalStyle::Title, FiscalStyle::Title}};
    // XML leaves here at once: its frame takes the place of title, date line and rule.
    if (out.Is(ReportForm::Xml)) return XmlSection_Open(out, run, ReportTitle::CustomerAccounts, BalanceFrame);
    const DateText now = Date_NowText();
    out.BeginSection();
    out.Line(titleLine, {ReportTitle_Name(ReportTitle::CustomerAccounts)});
    if (!out.Is(ReportForm::Text)) out.Line();
    out.Command(PrinterCommand::Reverse, 1);
    out.Line(NowLine, {now.Date, Setup().PosNumber, now.Time});
    out.Command(PrinterCommand::Reverse, 0);
    if (out.IsFiscal()) out.Rule();
}

} // namespace

int32_t CustomerSection(ReportOut& out, ReportContext& run) {
    static constexpr LineText totalLine{
        .Printer = "|21A", .Text = "|Qs|21E", .FiscalB = "|40A", .Xml = "|38A", .Style = StrongLine};
    PrintBalanceHead(out, run);
    int32_t sum = 0;
    // The balances come from the accounts and not from the run, which gives only the XML head and
    // IsLast.
    for (const AccountBalanceEntry& account : CustomerAccount_ListBalances()) {
        out.Line(BalanceLine, {account.Customer, NameOf(account.Customer), account.Balance});
        sum += account.Balance;
    }
    out.Rule();
    out.Line(totalLine, {Total_Text(sum), sum});
    // Closes what PrintBalanceHead has opened, so both have to use the same frame and the same
    // test for the form.
    if (out.Is(ReportForm::Xml)) XmlSection_Close(out, BalanceFrame, sum);
    out.Command(PrinterCommand::Feed, 5);
    out.EndSection(run.IsLast);
    return sum;
}

// The quantity of a customer's counter is what was paid, its amount what went on the account.
int32_t CustomerAccountSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::CustomerAccounts, {});
    // Only the printer form gets heads above the two columns.
    if (out.Is(ReportForm::Printer)) {
        out.Line(Stringx("|23B|8S |10S", {Word("Paid    "), Word("Sospesi")}).View());
        out.Line(Stringx("|25B|17C", {'_'}).View());
    }
    const StatFile file(run.List.Folder, StatKind::CustomerAccount);
    const std::vector<StatRow> rows = file.Rows(run.Slot());
    // With nothing booked, Close ends the section with a sum of 0, and the line with the two
    // totals is left out.
    if (rows.empty()) return section.Close(0, true);
    int32_t paid = 0, onAccount = 0;
    for (const StatRow& row : rows) {
        out.Line(Stringx("|5I |19a|8E |8E", {row.Key, NameOf(row.Key), row.Quantity(), row.Amount()}).View());
        paid += row.Quantity();
        onAccount += row.Amount();
    }
    out.Rule();
    out.Line(Stringx("|25B|8E |8E", {paid, onAccount}).View());
    out.Command(PrinterCommand::Feed, 5);
    // One figure for both columns: 300 paid and 500 on account give 800.
    return paid + onAccount;
}
