/*
 * Prints the payments of a period, then change, tips and the coupon balance, with an order that
 * depends on the form. One pass lists ordinary payments, and the receipt printer and text forms
 * add a second one for customers' accounts. IsListed loads the shared Payment cursor that PrintRow
 * then prints from, so the two have to be called in that order for the same row. Change and
 * coupons come from one extra row behind the payments, as its amount and its quantity, and both
 * are shown with the sign reversed.
 */
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"
#include "reports/sections/waiters/WaiterCounters.h"

namespace {

constexpr LineText Counted{.Printer = "|-6L |21a |12E",
                           .Text = "|-6L |21a |12E",
                           .FiscalA = "|-4L |18a|9E",
                           .FiscalB = "|-6L |21a|12E",
                           .Xml = "|-6L |19a |11E"};
constexpr LineText Foreign{.Printer = "|7B|14a |9E |9E",
                           .Text = "|7B|14a |9E |9E",
                           .FiscalA = "|5B|9a |8E |8E",
                           .FiscalB = "|7B|13a |9E |9E",
                           .Xml = "|6B|14a |8E |8E"};
constexpr LineText Cash{.Printer = "|7B|21a |12E",
                        .Text = "|7B|21a |12E",
                        .FiscalA = "|5B|18a|9E",
                        .FiscalB = "|7B|21a|12E",
                        .Xml = "|7B|20a |10E"};
constexpr LineText Change{.Printer = "|7B|20a|14E",
                          .Text = "|7B|20a|14E",
                          .FiscalA = "|7B|16a|9E",
                          .FiscalB = "|9B|21a|10E",
                          .Xml = "|7B|20a|11E"};
constexpr LineText Coupon{.Printer = "|30A|12E", .Text = "|30A|12E", .Xml = "|28A|10E", .Style = {DoubleHeight}};

class PaymentList {
public:
    PaymentList(ReportOut& out, ReportContext& run) : Out(out), Run(run), File(run.List.Folder, StatKind::Payment) {}

    int32_t Print() {
        int32_t sum = PrintPass(false, ReportTitle::Payments);
        const bool isPrinter = Out.Is(ReportForm::Printer);
        // Coupons stand between the two lists on the receipt printer and below both in the text
        // form. In the XML form PrintPass prints them inside the section.
        if (isPrinter) PrintCoupons();
        if (isPrinter || Out.Is(ReportForm::Text))
            sum += PrintPass(true, isPrinter ? ReportTitle::AccountPayments : ReportTitle::Payments);
        if (Out.Is(ReportForm::Text)) PrintCoupons();
        return sum;
    }

private:
    // Payments of customers' accounts have a list of their own on paper and none in the XML file.
    int32_t PrintPass(bool ofAccounts, ReportTitle title) {
        Section section(Out, Run, title, {.Tag = "PAYMENTS", .RulesOffHead = false});
        int32_t sum = 0;
        bool isEmpty = true;
        for (const StatRow& row : File.Rows(Run.Slot())) {
            // The extra row is excluded first, as its key is no payment number. A true result from
            // IsListed leaves this row's payment in the cursor for PrintRow.
            if (row.Key == Stat_Entries(StatKind::Payment) || !IsListed(row.Key, ofAccounts)) continue;
            PrintRow(row);
            sum += row.Amount();
            isEmpty = false;
        }
        // Taken in the first pass only, or change and tips would be counted twice.
        if (!ofAccounts) sum += PrintChange();
        if (Out.Is(ReportForm::Xml)) PrintCoupons();
        return section.Close(sum, isEmpty);
    }

    bool IsListed(uint16_t number, bool ofAccounts) {
        // Fiscal forms have a single pass, so they keep this payment and, below, ignore the split
        // by account.
        if (number == PaymentAccount && !Out.IsFiscal()) return false;
        ReadOrNumber(Payment, number);
        // Payments with a company are meal vouchers, which MealVoucherSection lists.
        if (Payment.Record.Company != 0) return false;
        return Out.IsFiscal() || Payment.Record.AccountPayment == ofAccounts;
    }

    void PrintRow(const StatRow& row) {
        const PaymentRecord& payment = Payment.Record;
        // Cash shows no count. With a foreign currency, the quantity is printed in the format of
        // an amount beside the amount itself; other cash shows the amount alone.
        if (!payment.IsCash)
            QuantityLine(Out, Counted, row.Quantity(), {row.Quantity(), Payment.Name, row.Amount()});
        else if (payment.Currency != 0)
            Out.Line(Foreign, {Payment.Name, row.Quantity(), row.Amount()});
        else
            Out.Line(Cash, {Payment.Name, row.Amount()});
    }

    StatRow ChangeRow() const { return File.Row(Stat_Entries(StatKind::Payment), Run.Slot()); }

    // Change and tips don't stay in the till.
    int32_t PrintChange() {
        const StatRow row = ChangeRow();
        const int32_t change = -row.Amount();
        // Fiscal forms print a change of 0 too if the row holds something else, such as coupons.
        if (change != 0 || (Out.IsFiscal() && !row.IsEmpty())) Out.Line(Change, {Word("Change  "), change});
        // Tips are printed and deducted only in the receipt printer and text forms.
        if (!Out.Is(ReportForm::Printer) && !Out.Is(ReportForm::Text)) return change;
        const StatFile waiters(Run.List.Folder, StatKind::Waiter);
        const int32_t tips = -Waiters_Sum(waiters, Run.Slot(), WaiterItem::Tips).Amount;
        if (tips != 0) Out.Line(Change, {Word("Tips"), tips});
        // Stored values of 250 for change and 100 for tips give -350, which lowers the sum of the
        // pass.
        return change + tips;
    }

    void PrintCoupons() {
        const int32_t coupons = -ChangeRow().Quantity();
        if (coupons == 0) return;
        // Chooses the wording only; the amount is the same in both cases.
        const bool asked = Setup().BonusTicket != 0 || Out.Is(ReportForm::Text);
        if (!Out.Is(ReportForm::Text)) Out.Rule();
        Out.Line(Coupon, {Word(asked ? "Coupon to have" : "Coupon balance"), coupons});
        if (Out.Is(ReportForm::Text)) return;
        Out.Rule();
        Out.Line();
    }

    ReportOut& Out;
    ReportContext& Run;
    const StatFile File;
    // Shared between IsListed, which fills it, and PrintRow, which reads it.
    CPaymentCursor Payment;
};

} // namespace

int32_t PaymentSection(ReportOut& out, ReportContext& run) { return PaymentList(out, run).Print(); }
