// From the payments to the cash that the drawer should hold, then all other ways to pay.
#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "reports/booking/Deposits.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/waiters/WaiterCounters.h"

#include <array>
#include <map>

namespace {

constexpr LineText ForeignLine{.Printer = "|18a |11E|12B",
                               .Text = "|18a |11E",
                               .FiscalA = "|5B|9a |8E |8E",
                               .FiscalB = "|16a |11E |11E",
                               .Xml = "|18a|10E|10B"};
constexpr LineText CashLine{
    .Printer = "|29a |12E", .Text = "|23a|19E", .FiscalA = "|5B|18a|9E", .FiscalB = "|27a |12E", .Xml = "|21a|17E"};
constexpr LineText ChangeLine{
    .Printer = "|19a|23E", .Text = "|27a|15E", .FiscalA = "|20a|12E", .FiscalB = "|27a |12E", .Xml = "|21a|17E\r"};
constexpr LineText TipsLine{.Printer = "|27a|15E", .Text = "|27a|15E", .FiscalB = "|27a |12E", .Xml = "|21a|17E\r"};
constexpr LineText SumLine{.Printer = "|27a|15E",
                           .Text = "|27a|15E",
                           .FiscalA = "|20A|12E",
                           .FiscalB = "|27a |12E",
                           .Xml = "|21a|17E\r",
                           .Style = BoldLine};
// Needs formats for FiscalB and Xml only: PrintEncashed uses SumLine for Printer and Text, and
// FiscalA goes through PrintShort.
constexpr LineText EncashedLine{.FiscalB = "|30A|10E", .Xml = "|21A|17E\r"};
constexpr LineText CardChargeLine{
    .Printer = "|5B|27a |9E", .Text = "|5B|27a |9E", .FiscalB = "|4B|25a |10E", .Xml = "|4B|24a |9E\r"};
constexpr LineText LabelLine{
    .Printer = "  |2I |27a |9E", .Text = "  |2I |27a |9E", .FiscalB = "|2I |27a |9E", .Xml = "  |2I |23a |9E"};
constexpr LineText GenericLine{
    .Printer = "     |27a |9E", .Text = "     |27a |9E", .FiscalB = "|3B|27a |9E", .Xml = "    |23a |9E"};
constexpr LineText GiftLine{
    .Printer = "|5B|27a |9E", .Text = "|5B|27a |9E", .FiscalB = "|4B|25a |10E", .Xml = "|4B|21a|13E"};
constexpr LineText HalfRule{.Printer = "|21B|21C", .Text = "|21B|21C", .FiscalB = "|20B|20C", .Xml = "|18B|20C\r"};
// Has a FiscalA format, unlike most lines of the long block, because PrintShort uses it for
// payments that aren't cash.
constexpr LineText CountedLine{.Printer = "|19a|-8L|15E",
                               .Text = "|19a|-8L|15E",
                               .FiscalA = "|15a|-7L |9E",
                               .FiscalB = "|20a|-7L |12E",
                               .Xml = "|19a|-8L|11E\r"};
constexpr LineText TotalLine{
    .Printer = "|12A|9E", .Text = "|32A|10E", .FiscalB = "|30A|10E", .Xml = "|28A|10E\r", .Style = WideLine};
constexpr LineText EndRule{.Printer = "|42C", .Text = "|42C", .FiscalB = "|40C", .Xml = "|38C\r"};
constexpr LineText AccountLine{
    .Printer = "|19a|-8L|15E", .Text = "|19a|-8L|15E", .FiscalB = "|19a|-8L|13E", .Xml = "|19a|-8L|11E"};
constexpr LineText CouponLine{.Printer = "|27a|15E", .Text = "|19a|23E", .FiscalB = "|17a|23E", .Xml = "|19a|19E"};
constexpr LineText GamblingLine{.Printer = "|27a|15E", .Text = "|19a|23E", .FiscalB = "|17a|23E", .Xml = "|19a|19E\r"};

// One way to pay with its sum for the period. Deposits become entries of this type too, so a
// payment number can occur twice in the list.
struct Taken {
    uint16_t Number;
    PaymentRecord Payment;
    Stringx Name;
    StatSum Sum;

    // The customer account doesn't count as cash even if its record says so; PrintOutside shows it
    // apart from the total.
    bool IsCash() const { return Payment.IsCash && Number != PaymentAccount; }
};

// Collects the payments of a period once, in the constructor, and prints them either in full or
// short. The print methods return what they add to the running sum, so their order is both the
// layout of the page and the order of the calculation.
class PaymentBlock {
public:
    PaymentBlock(ReportOut& out, const ReportContext& run) : Out(out), Run(run) {
        const StatFile file(run.List.Folder, StatKind::Payment);
        // The row after the payments, at the key given by Stat_Entries, holds the change. It goes
        // into its own field and is kept out of the list, or it would be printed as a payment.
        const uint16_t change = Stat_Entries(StatKind::Payment);
        Change = file.Row(change, run.Slot()).Sum();
        CPaymentCursor payment;
        for (const StatRow& row : file.Rows(run.Slot())) {
            ReadOrNumber(payment, row.Key);
            if (row.Key != change) Payments.push_back({row.Key, payment.Record, payment.Name, row.Sum()});
        }
        // Comes last, so deposits stand behind the payments read from the counters.
        AddDeposits();
    }

    // With cash of 50000 and change of 2000, 48000 is encashed. Movements of -3000 leave 45000 in
    // the drawer, and tips of 1000 leave 44000 as cash. Vouchers of 6000 and other payments of
    // 20000 bring Total Payments to 70000.
    void Print() {
        if (Out.Is(ReportForm::Xml))
            Out.Line(Stringx("|38,42J", {Word("PAYMENTS        ")}).View());
        else
            StarTitle(Out, ReportTitle_Name(ReportTitle::Payments));
        const int32_t encashed = PrintCash();
        PrintEncashed(encashed);
        // PrintMovements runs as part of the argument, so its lines stand above those of
        // PrintDrawer.
        const int32_t cash = PrintDrawer(encashed + PrintMovements(encashed));
        const int32_t vouchers = PrintVouchers();
        // PrintOthers prints while the arguments are being built, so its lines still come before
        // the total.
        Out.Line(TotalLine, {Word("Total Payments"), cash + vouchers + PrintOthers()});
        Out.Line(EndRule, {Out.Is(ReportForm::Printer) ? '_' : '-'});
        // Has to follow PrintMovements, which fills Gambling.
        PrintOutside();
    }

    // The FiscalA version: no movements, tips or grouping by company. Whatever isn't cash is
    // listed singly and added, the customer account and vouchers included.
    void PrintShort() {
        Out.Rule('-');
        int32_t sum = PrintCash();
        Out.Line(SumLine, {Word("Total Cash"), sum});
        bool hasOthers = false;
        for (const Taken& taken : Payments) {
            if (taken.IsCash()) continue;
            Out.Line(CountedLine, {taken.Name, taken.Sum.Quantity, taken.Sum.Amount});
            sum += taken.Sum.Amount;
            hasOthers = true;
        }
        // Without other payments the drawer total would just repeat Total Cash.
        if (!hasOthers) return;
        Out.Rule('-');
        Out.Line(SumLine, {Word("Total Drawer"), sum});
    }

private:
    bool HasGaps() const { return Out.IsFiscal() || Out.Is(ReportForm::Xml); }
    void Gap() { Out.Line(HasGaps() ? " " : ""); }

    // Foreign money is counted in its own currency, apart from the shop's.
    int32_t PrintCash() {
        const bool isShort = Out.Is(ReportForm::FiscalA);
        int32_t sum = 0;
        for (const Taken& taken : Payments) {
            if (!taken.IsCash()) continue;
            if (taken.Payment.Currency != 0)
                Out.Line(ForeignLine, {taken.Name, taken.Sum.Quantity, taken.Sum.Amount});
            else
                Out.Line(CashLine, {taken.Name, taken.Sum.Amount});
            // Foreign cash is printed on its own line but left out of the sum, except on FiscalA.
            // With 10000 in the shop's currency and 2000 in foreign money the sum is 10000, or
            // 12000 on FiscalA, before the change is taken off.
            if (taken.Payment.Currency == 0 || isShort) sum += taken.Sum.Amount;
        }
        // FiscalA shows the line also when no cash was given back but slips were.
        if (Change.Amount != 0 || (isShort && Change.Quantity != 0))
            Out.Line(ChangeLine, {Word("Change  "), -Change.Amount});
        return sum - Change.Amount;
    }

    // Printer and Text show the sum even if it is zero; FiscalB and Xml leave out both line and
    // gap then.
    void PrintEncashed(int32_t encashed) {
        if (!HasGaps()) return Out.Line(SumLine, {Word("Total Cash Encashed"), encashed});
        if (encashed == 0) return;
        Out.Line(EncashedLine, {Word("Total Cash"), encashed});
        Gap();
    }

    int32_t PrintLabels() {
        const StatFile file(Run.List.Folder, StatKind::WaiterDrawer);
        std::array<int32_t, DrawerLabels> sums{};
        // Adds up all waiters before anything is printed, since the report shows labels and not
        // people. Column i belongs to label i + 1.
        for (const StatRow& waiter : file.Rows(Run.Slot()))
            for (int i = 0; i < DrawerLabels; i++) sums[i] += waiter.Amount(i);
        int32_t total = 0, generic = 0;
        for (uint8_t label = 1; label <= DrawerLabels; label++) {
            const int32_t amount = sums[label - 1];
            // Labels that aren't listed share one line. With 500 on a listed label and -200 and 50
            // on two others, the lines show 500 and -150, and the total is 350.
            if (!DrawerLabel_IsListed(Run, label))
                generic += amount;
            else if (amount != 0)
                Out.Line(LabelLine, {label, DrawerTextLabel_Get(label), amount});
            total += amount;
        }
        if (generic != 0) Out.Line(GenericLine, {DrawerLabel_Generic(), generic});
        return total;
    }

    // Prints refunds as negative amounts but collects them as positive ones in Gambling, which
    // PrintMovements subtracts and PrintOutside shows again.
    void PrintGameRefunds() {
        const StatFile file(Run.List.Folder, StatKind::Gift);
        CPaymentCursor payment;
        for (const StatRow& row : file.Rows(Run.Slot())) {
            ReadOrNumber(payment, row.Key);
            Out.Line(GiftLine, {payment.Name, -row.Amount()});
            Gambling += row.Amount();
        }
    }

    bool IsPresent() const { return Run.List.Folder == CSetupList::Of(false).Folder; } // no archived period
    bool HasDrawer() const { // of a longer period a client doesn't know what lay in it
        return IsPresent() && Run.IsWithinADay();
    }

    // What came in for bills that are open, less what an earlier report has told.
    void AddDeposits() {
        // A client needs a drawer it knows, so a period within a day; other tills need only the
        // current list.
        if (!(Till_IsClient() ? HasDrawer() : IsPresent())) return;
        CPaymentCursor payment;
        for (const auto& [number, sum] : Deposits_Since(Run.Period)) {
            // Deposits that cancel out would give an empty line.
            if (sum.Amount == 0) continue;
            ReadOrNumber(payment, number);
            // Keeps the payment's own record, so a deposit in cash runs through PrintCash and one
            // by another payment through PrintOthers or PrintVouchers.
            Payments.push_back({number, payment.Record, {"|t |t", {Word("Deposits"), payment.Name}}, sum});
        }
    }

    // What guests paid here for a bill of another till, or there for one of this, as the drawer of a client knows it.
    int32_t PrintOtherTills(int32_t counted) {
        // Finds the money by difference, not by a counter of its own.
        if (!Till_IsClient() || !HasDrawer()) return 0;
        // The sum passed in has no foreign cash, so it is added before the comparison. If the
        // drawer has 52000, the sum is 48000 and foreign cash is 1000, then 3000 is put down to
        // other tills.
        for (const Taken& taken : Payments)
            if (taken.IsCash() && taken.Payment.Currency != 0) counted += taken.Sum.Amount;
        const int32_t others = Drawer_CashSince(Run.Period) - counted;
        if (others != 0) Out.Line(GenericLine, {Word("Other tills"), others});
        return others;
    }

    // Returns the net of what moved besides payments: card charges and labels are added, game
    // refunds subtracted.
    int32_t PrintMovements(int32_t encashed) {
        const StatFile charges(Run.List.Folder, StatKind::CardCharge);
        int32_t moved = charges.Row(1, Run.Slot()).Amount();
        if (moved != 0) Out.Line(CardChargeLine, {ReportTitle_Name(ReportTitle::CardCharge), moved});
        moved += PrintLabels();
        PrintGameRefunds();
        moved -= Gambling;
        // Must be the last movement: it compares the drawer with all that is known so far, and a
        // movement added later would be taken for money of another till.
        moved += PrintOtherTills(encashed + moved);
        Out.Line(SumLine, {Word("Total Drawer Movement"), moved});
        Out.Line(HalfRule, {'-'});
        return moved;
    }

    // Tips are taken out of the drawer before it counts as cash. A drawer of 45000 with tips of
    // 1000 returns 44000.
    int32_t PrintDrawer(int32_t drawer) {
        if (drawer != 0) Out.Line(SumLine, {Word("Total Drawer"), drawer});
        const StatFile waiters(Run.List.Folder, StatKind::Waiter);
        const int32_t tips = Waiters_Sum(waiters, Run.Slot(), WaiterItem::Tips).Amount;
        if (tips != 0) Out.Line(TipsLine, {Word("Tips"), -tips});
        // Nothing is left after the tips, so the cash line and its gap are dropped.
        if (drawer == tips) return 0;
        Out.Line(SumLine, {Word("Total Cash"), drawer - tips});
        Gap();
        return drawer - tips;
    }

    // Gives what the cash doesn't hold already.
    int32_t PrintVouchers() {
        // Adds several payments of one company into a single line; the map also puts the lines in
        // order of company number.
        std::map<uint8_t, StatSum> companies;
        int32_t sum = 0, besideCash = 0;
        for (const Taken& taken : Payments) {
            if (taken.Payment.Company == 0) continue;
            companies[taken.Payment.Company].Add(taken.Sum);
            sum += taken.Sum.Amount;
            // Vouchers booked as cash are in the drawer already. With 1000 of those and 5000 of
            // others, the page shows 6000 but 5000 is returned, so that Total Payments doesn't
            // count the 1000 twice.
            if (!taken.IsCash()) besideCash += taken.Sum.Amount;
        }
        for (const auto& [number, vouchers] : companies) {
            TableCursor<CompanyRecord> company;
            company.Read(number);
            Out.Line(CountedLine, {company.Name, vouchers.Quantity, vouchers.Amount});
        }
        if (sum != 0) Out.Line(SumLine, {Word("Ticket lunch"), sum});
        if (sum != 0 || HasGaps()) Gap();
        return besideCash;
    }

    int32_t PrintOthers() {
        int32_t sum = 0;
        for (const Taken& taken : Payments) {
            // Leaves out what PrintCash and PrintVouchers deal with, and the account that
            // PrintOutside shows.
            if (taken.Payment.IsCash || taken.Number == PaymentAccount || taken.Payment.Company != 0) continue;
            Out.Line(CountedLine, {taken.Name, taken.Sum.Quantity, taken.Sum.Amount});
            sum += taken.Sum.Amount;
        }
        if (sum != 0) Out.Line(SumLine, {Word("Other Payments"), sum});
        // Xml gets the rule even when no other payment was printed.
        if (sum != 0 || Out.Is(ReportForm::Xml)) Out.Line(HalfRule, {'-'});
        return sum;
    }

    // What is no part of the total.
    void PrintOutside() {
        // Print has closed its total by now, so these lines inform without changing it.
        const auto account = std::ranges::find(Payments, PaymentAccount, &Taken::Number);
        if (account != Payments.end() && account->Sum.Amount != 0)
            Out.Line(AccountLine, {account->Name, account->Sum.Quantity, account->Sum.Amount});
        if (Change.Quantity != 0)
            Out.Line(CouponLine, {Word(Setup().BonusTicket ? "Coupon to have" : "Coupon balance"), Change.Quantity});
        if (Gambling != 0) Out.Line(GamblingLine, {Word("Gambling Value"), Gambling});
    }

    ReportOut& Out;
    const ReportContext& Run;
    // Counter rows first, in the order of the file, then deposits.
    std::vector<Taken> Payments;
    StatSum Change; // its quantity is what was given as slips
    // Stays zero until PrintGameRefunds has run.
    int32_t Gambling = 0;
};

} // namespace

void FinancialPayments(ReportOut& out, const ReportContext& run) {
    PaymentBlock block(out, run);
    // The form decides here, so Print and its helpers needn't handle FiscalA, apart from
    // PrintCash, which both use.
    if (out.Is(ReportForm::FiscalA))
        block.PrintShort();
    else
        block.Print();
}
