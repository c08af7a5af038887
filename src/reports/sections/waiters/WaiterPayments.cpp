/*
 * Turns the stored payment counters of the waiters into named lines and prints them with a sum for
 * each waiter and one for all. WaiterPayments_Of reads the lines of one waiter,
 * WaiterPayments_Print writes them and adds them up, and WaiterPaymSection goes through the
 * waiters and treats tips on top of that. The first two also serve the report of a single waiter,
 * so a change to them shows in both places.
 */
#include "reports/sections/waiters/WaiterPayments.h"

#include "data/records/Currencies.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"
#include "reports/sections/waiters/WaiterCounters.h"

namespace {

constexpr LineText PaymentLine{.Printer = "|4B|-6L x |28a|14E",
                               .Text = "|4B|-6L x |20a|9E",
                               .FiscalB = "|4B|-6Lx|20a|9E",
                               .Xml = "|4B|-6L x |18a|7E",
                               .Style = SmallLine};

// Tips don't stay in the till. Fiscal printers take them off the waiter's sum, the others tell them below it.
int32_t PrintWaiter(ReportOut& out, std::span<const WaiterPayment> payments, const StatSum& tips) {
    // The sum given back still contains the tips, whatever was printed, since the section takes
    // all tips off in lines of its own at the end.
    const int32_t sum = WaiterPayments_Print(out, PaymentLine, payments);
    const bool hasTips = tips.Amount != 0;
    const auto tipsLine = [&] { out.Line(PaymentLine, {tips.Quantity, Word("Tips"), -tips.Amount}); };
    if (hasTips && out.IsFiscal()) tipsLine();
    out.Rule();
    // With payments of 100.00 and tips of 5.00 a fiscal printer shows the tips and then 95.00.
    // Text and paper show 100.00 with the tips beneath, and XML only the 100.00.
    out.Line(AtRight(Money_Text(out.IsFiscal() ? sum - tips.Amount : sum), out.Width()));
    if (hasTips && out.Is(ReportForm::Text)) tipsLine();
    if (hasTips && out.Is(ReportForm::Printer)) {
        const Stringx line("|4B|-6L x |15a |s", {tips.Quantity, Word("Tips"), Money_Text(-tips.Amount)});
        out.Line(Stringx("|55a", {line}).View(), SmallLine);
        out.Line();
    }
    return sum;
}

// Takes the place of Section::Close when there were tips. Fiscal printers and XML don't get here,
// which is why just paper and text are told apart.
void PrintTotalWithTips(ReportOut& out, int32_t sum, int32_t tips) {
    out.Rule('_', StrongLine);
    if (out.Is(ReportForm::Printer)) {
        out.Line(AtRight(Total_Text(sum), out.Width() / 2), StrongLine);
        out.Line(Stringx("|19a |22a", {Word("Tips"), Money_Text(-tips)}).View());
        return out.Command(PrinterCommand::Feed, 5);
    }
    for (const Stringx& line : {Total_Text(sum), Stringx("|t |E", {Word("Tips"), -tips})}) {
        out.Line();
        out.Line(AtRight(line, out.Width()));
    }
    out.Line();
}

} // namespace

std::vector<WaiterPayment> WaiterPayments_Of(const ReportContext& run, uint16_t waiter) {
    const StatFile file(run.List.Folder, StatKind::WaiterPayment, waiter);
    std::vector<WaiterPayment> payments;
    CPaymentCursor payment;
    for (const StatRow& row : file.Rows(run.Slot())) {
        ReadOrNumber(payment, row.Key);
        const bool isForeign = payment.Record.IsCash && payment.Record.Currency; // its quantity is money, too
        const Stringx foreign("|E |t", {row.Quantity(), payment.Name});          // a long name is cut, not the money
        // A foreign quantity of 2000 goes into the name as money, and the line itself then counts
        // 1.
        payments.push_back({isForeign ? foreign : payment.Name, isForeign ? 1 : row.Quantity(), row.Amount()});
    }
    // Change is kept in the record behind the last entry of this kind. It is turned negative here,
    // so that simply adding up the lines leaves what the waiter kept.
    const StatRow change = file.Row(Stat_Entries(StatKind::WaiterPayment) + 1, run.Slot());
    if (!change.IsEmpty()) payments.push_back({Word("Change  "), change.Quantity(), -change.Amount()});
    return payments;
}

int32_t WaiterPayments_Print(ReportOut& out, const LineText& row, std::span<const WaiterPayment> payments) {
    int32_t sum = 0;
    out.Command(PrinterCommand::Spacing, DenseLines);
    for (const WaiterPayment& payment : payments) {
        out.Line(row, {payment.Quantity, payment.Name, payment.Amount});
        sum += payment.Amount;
    }
    // The dense spacing holds for the printer until it is told otherwise, so it has to be put back
    // before anything else is printed.
    out.Command(PrinterCommand::Spacing, NormalLines);
    return sum;
}

int32_t WaiterPaymSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::WaiterPayments,
                    {.Tag = "WAITER_PAYMENTS", .TellsEmpty = false, .Order = XmlFrame::PeriodFirst});
    const StatFile counters(run.List.Folder, StatKind::Waiter);
    int32_t sum = 0, allTips = 0;
    bool isEmpty = true;
    for (const uint16_t waiter : Waiters_Counted(run.List.Folder, StatKind::WaiterPayment)) {
        const std::vector<WaiterPayment> payments = WaiterPayments_Of(run, waiter);
        // A waiter without payments is left out altogether, and his tips don't enter the total
        // either.
        if (payments.empty()) continue;
        const StatSum tips = counters.Row(waiter, run.Slot()).Sum(WaiterItem::Tips);
        RuledTitle(out, Stringx("|4# |t", {waiter, Waiter_Name(waiter)}));
        sum += PrintWaiter(out, payments, tips);
        allTips += tips.Amount;
        isEmpty = false;
    }
    if (allTips == 0 || out.IsFiscal() || out.Is(ReportForm::Xml)) return section.Close(sum, isEmpty);
    PrintTotalWithTips(out, sum, allTips);
    return sum;
}
