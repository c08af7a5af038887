/*
 * Prints the report of one waiter: his own figures first, then his payments, then feed and cut.
 * WaiterPaymReport_Print sets up the day's report and hands each printer form to
 * WaiterPaymReport_Write, which reads the waiter's row of counters and gives it to OwnFigures.
 * That class prints block after block from the one row, and fetches drawer and refund counters
 * from files of their own by the same key and slot. Blocks without figures mostly leave out their
 * title as well.
 */
#include "reports/sections/waiters/WaiterReport.h"

#include "core/Money.h"
#include "data/records/Currencies.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "reports/Hooks.h"
#include "reports/run/ReportRun.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "reports/sections/waiters/WaiterCounters.h"
#include "reports/sections/waiters/WaiterPayments.h"

namespace {

// Fills in the two forms this report is written for and leaves the others at their defaults. A
// nullptr means that the line has no layout on that kind of printer.
constexpr LineText Forms(const char* paper, const char* fiscal, const LineStyle& style = PlainLine) {
    return {.Printer = paper, .FiscalB = fiscal, .Style = style};
}

constexpr const char* CountedOnPaper = "|4B|-4L x |20a|11E";
constexpr LineText TitleLine = Forms("|21a", "|s", WideLine);
constexpr LineText ValuedLine = Forms("|27a|3s |11E", "|26a|3s |10E");
constexpr LineText OwnVoidLine = Forms(CountedOnPaper, "|4B|-4Lx|20a|10E"),
                   OwnControlLine = Forms(CountedOnPaper, "|4B|-5Lx|20a|10E");
constexpr LineText OnPaperLine = Forms(CountedOnPaper, nullptr), AverageLine = Forms("|15a|-7L|20S", nullptr);

// Keeps references only, so the row and the context must outlive it. The caller uses it up within
// one statement.
class OwnFigures {
    using enum WaiterItem;

public:
    OwnFigures(ReportOut& out, const ReportContext& run, const StatRow& row) : Out(out), Run(run), Row(row) {}

    void Print() {
        CWaiterCursor waiter;
        // A waiter who can't be read, perhaps deleted since, still gets his figures: the record is
        // cleared, so the name is blank and no old value of the cursor reaches the working time.
        if (!waiter.Read(Row.Key)) waiter.Clear();
        Out.Line(Stringx("|3# |t", {Row.Key, waiter.Name}).View(), WideLine);
        Out.Rule();
        PrintCashed();
        if (WorkingTime_HasBegun(Row)) {
            Out.Rule();
            WorkingTime_Print(Out, Row, waiter.Record.MaxWorkingHours);
        }
        Out.Rule();
        PrintSales();
        PrintVoids();
        PrintAverages();
        PrintDrawer();
        PrintRefunds();
        PrintOffers();
        if (!Out.IsFiscal()) PrintWaste();
    }

private:
    void PrintCashed() {
        Out.Line(TitleLine, {WaiterReport_Word("Cashed In")});
        int32_t sum = 0;
        // The counter serves both as index into the row and as WaiterItem. This works only while
        // the cashed items are the first CashedCounters values of that enum, in the order of the
        // row.
        for (int counter = 0; counter < CashedCounters; counter++) {
            if (Row.Amount(counter) == 0) continue;
            Out.Line(Forms("|11B|20a|10E", "|10B|20a|10E"),
                     {WaiterItem_Label(WaiterItem(counter)), Row.Amount(counter)});
            sum += Row.Amount(counter);
        }
        Out.Line(Forms("|11B|31C", "|10B|30C"), {'_'});
        // Printed even when nothing was cashed; the sum is then 0.
        Out.Line(Forms("|21A", "|40A", WideLine), {Money_Text(sum)});
    }

    void PrintSales() {
        const auto print = [&](const LineText& line, WaiterItem item, const Stringx& label) {
            const int32_t amount = Row.Sum(item).Amount;
            // Sold appears with 0 too, so that the block is never without a line. The other items
            // need an amount.
            if (amount != 0 || item == Sold) Out.Line(line, {label, Currency_Text(), amount});
        };
        for (const WaiterItem item : {Sold, Tips}) print(ValuedLine, item, WaiterItem_Label(item));
        // Coupons have no layout for the fiscal form, so they show on paper alone.
        print(Forms(ValuedLine.Printer, nullptr), Coupons, Word("Coupon balance"));
        print(ValuedLine, WaiterCommission, WaiterItem_Label(WaiterCommission));
        print(Forms(ValuedLine.Printer, "|8B|18a|3s |10E"), ItemCommission, WaiterItem_Label(ItemCommission));
    }

    void PrintVoids() {
        const auto print = [&](const LineText& line, WaiterItem item) {
            const StatSum sum = Row.Sum(item);
            if (sum.Amount != 0)
                QuantityLine(Out, line, sum.Quantity, {sum.Quantity, WaiterItem_Label(item), sum.Amount});
        };
        print(OwnVoidLine, Voided);
        for (const WaiterItem item : {VoidedAfterNote, BillsVoided, QuickErased}) print(OnPaperLine, item);
        // Without this setting the report ends its voids here and says nothing of bills voided or
        // resumed last, or of erased tracks.
        if (!Setup().ViewRefund) return;
        for (const WaiterItem item : {LastBillVoided, LastBillResumed}) print(OwnControlLine, item);
        print(OnPaperLine, TracksErased);
    }

    void PrintAverages() {
        const auto print = [&](const Stringx& label, int32_t count, int32_t amount) {
            // Keeps the division below from a count of 0.
            if (count == 0) return;
            Out.Line(AverageLine, {label, count, Money_Text(static_cast<int32_t>(Amount_DivRound(amount, count)))});
        };
        // The amount comes from another item than the count: FirstTrack is divided by the number
        // of covers. With 90.00 and 4 covers the line shows 22.50.
        print(WaiterItem_Label(Covers), Row.Sum(Covers).Quantity, Row.Sum(FirstTrack).Amount);
        if (Row.Amount() > 0) print(Word("Average Ticket"), Row.Quantity(), Row.Amount());
    }

    // Prints the drawer movements by label and their total. Labels not listed for this report get
    // no line of their own; their amounts are gathered for one common line, which has a layout for
    // the fiscal form only. The total contains both sorts: 20.00 under a listed label and 3.00
    // under another give 23.00.
    void PrintDrawer() {
        const StatFile file(Run.List.Folder, StatKind::WaiterDrawer);
        const StatRow moved = file.Row(Row.Key, Row.Slot);
        int32_t total = 0, unlisted = 0;
        bool hasTitle = false;
        for (uint8_t label = 1; label <= DrawerLabels; label++) {
            // Labels count from 1, their counters from 0.
            const int32_t amount = moved.Amount(label - 1);
            if (amount == 0) continue;
            // The exchange lets the title out once, before the first label with an amount, so that
            // an empty drawer prints nothing.
            if (!std::exchange(hasTitle, true)) RuledTitle(Out, WaiterReport_Word("Drawer Counter"));
            if (DrawerLabel_IsListed(Run, label))
                Out.Line(Forms("|2I |28a|11E", "|2I |27a|10E"), {label, DrawerTextLabel_Get(label), amount});
            else
                unlisted += amount;
            total += amount;
        }
        if (unlisted != 0) Out.Line(Forms(nullptr, "   |27a|10E"), {DrawerLabel_Generic(), unlisted});
        // Movements may cancel out, such as 5.00 and -5.00. Their lines are then printed without a
        // total.
        if (total == 0) return;
        Out.Rule();
        Out.Line(AtRight(Money_Text(total), Out.Width()));
    }

    using Labelled = std::vector<std::pair<Stringx, StatSum>>;

    Labelled Counts(std::span<const WaiterItem> items) const {
        Labelled counts;
        for (const WaiterItem item : items)
            if (Row.Sum(item).Quantity > 0) counts.emplace_back(WaiterItem_Label(item), Row.Sum(item));
        return counts;
    }

    // Prints the title and the entries and gives back their sum. An empty list prints nothing and
    // gives a sum of 0, which PrintListTotal passes over, so the two can be chained without a test
    // between them.
    StatSum PrintList(const Stringx& title, const LineText& line, const Labelled& counts) {
        if (!counts.empty()) RuledTitle(Out, title);
        StatSum all;
        for (const auto& [label, sum] : counts) {
            QuantityLine(Out, line, sum.Quantity, {sum.Quantity, label, sum.Amount});
            all.Add(sum);
        }
        return all;
    }

    void PrintListTotal(const StatSum& all) {
        if (all.Amount == 0) return;
        Out.Line(Forms("|21B|21C", "|20B|20C"), {'_'});
        Out.Line(AtRight(Money_Text(all.Amount), Out.Width()));
    }

    void PrintRefunds() {
        const StatFile file(Run.List.Folder, StatKind::WaiterRefunds);
        const StatRow refunds = file.Row(Row.Key, Row.Slot);
        Labelled counts;
        for (int reason = 1; reason <= NamedReasons; reason++)
            if (refunds.Quantity(reason - 1) > 0)
                counts.emplace_back(Reason_Text(reason).value_or(""), refunds.Sum(reason - 1));
        PrintListTotal(PrintList(Stringx("|t ", {WaiterReport_Word("Refund")}), OwnVoidLine, counts));
    }

    void PrintOffers() { PrintListTotal(PrintList(Stringx("|t ", {Word("Offer")}), OwnControlLine, Counts(Offers))); }

    void PrintWaste() {
        const StatSum all =
            PrintList(WaiterReport_Word("Waste Type"), Forms("|4B|-4L x |21a|10E", nullptr), Counts(Wastes));
        // Tests the quantity, not the amount as PrintListTotal does, because waste may have a
        // count and no value.
        if (all.Quantity == 0) return;
        Out.Line(Stringx("|20B|22C", {'_'}).View());
        Out.Line(Stringx("|20B|-9L |12E", {all.Quantity, all.Amount}).View());
    }

    ReportOut& Out;
    const ReportContext& Run;
    const StatRow& Row;
};

void PrintPayments(ReportOut& out, const ReportContext& run, uint16_t waiter) {
    out.Rule();
    out.Line(TitleLine, {ReportTitle_Name(ReportTitle::WaiterPayments)});
    const std::vector<WaiterPayment> payments = WaiterPayments_Of(run, waiter);
    // The title has been printed by now, so a waiter without payments gets it with nothing
    // beneath.
    if (payments.empty()) return;
    const int32_t sum =
        WaiterPayments_Print(out, Forms("|4B|-6L x |28a|14E", "|4B|-5L x |18a|10E", SmallLine), payments);
    out.Rule();
    out.Line(AtRight(Money_Text(sum), out.Width()));
}

} // namespace

// Writes the section and ends the paper. Figures and payments are looked up separately, so a
// waiter whose row is empty still gets his payments.
void WaiterPaymReport_Write(ReportOut& out, ReportContext& run, uint16_t waiter) {
    const Section head(out, run, ReportTitle::Operators, {});
    const StatFile counters = Waiters_WithOpenBills(run.List);
    const StatRow row = counters.Row(waiter, run.Slot());
    if (!row.IsEmpty()) OwnFigures(out, run, row).Print();
    PrintPayments(out, run, waiter);
    out.Rule();
    out.Rule();
    out.Command(PrinterCommand::Feed, 5);
    out.Command(PrinterCommand::Cut);
    out.EndSection(true);
}

PrintOutcome WaiterPaymReport_Print(const PrinterRecord& printer, const CSetupList& list, uint16_t waiter) {
    SalesWait(); // what a full disk has kept out of the books belongs on it
    // Made after the wait, so that the report is set up once those sales are in the books. The
    // function below holds it by reference and must therefore have run before this one returns.
    ReportContext run(list, ReportPeriod::Day, ReportKind::Reading);
    return Report_Print(printer, [&](ReportOut& out) {
        out.BeginReport();
        // The first fiscal protocol gets the beginning of a report and no figures.
        if (!out.Is(ReportForm::FiscalA)) WaiterPaymReport_Write(out, run, waiter);
    });
}
