// Blocks that add up the counters of all waiters.
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "reports/sections/waiters/WaiterCounters.h"

namespace {

// Has a layout for each of the five forms. CountedLine has none for FiscalA, so nothing that
// prints there may use PrintCounted.
constexpr LineText AmountLine{
    .Printer = "|20a|22E", .Text = "|20a|22E", .FiscalA = "|20a|12E", .FiscalB = "|28a|12E", .Xml = "|20a|18E"};
constexpr LineText CountedLine{
    .Printer = "|19a|-8L|15E", .Text = "|19a|-8L|15E", .FiscalB = "|28a|QL|12E", .Xml = "|20a|QL|18E"};

// Prints what was given away, refunded and voided, added up over all waiters. The three sums of
// offers are taken once at construction, as several blocks need them together; the other items are
// added up when their line is due. Print picks the blocks by printer form and setting.
class GivenAway {
    using enum WaiterItem;

public:
    GivenAway(ReportOut& out, const ReportContext& run)
        : Out(out), Run(run), Waiters(Waiters_WithOpenBills(run.List)), Self(Sum(SelfOffered).Amount),
          Single(Sum(RowsOffered).Amount), Order(Sum(BillsOffered).Amount) {}

    void Print() {
        if (!Out.Is(ReportForm::Xml)) Out.Rule();
        // This form has room for one line of offers and one of refunds, so the three kinds are
        // added together and no block with a title follows.
        if (Out.Is(ReportForm::FiscalA)) {
            Out.Line(AmountLine, {Word("Offer"), Self + Single + Order});
            if (Setup().ViewRefund) PrintRefunds();
            return;
        }
        if (Out.IsFiscal())
            PrintOffersFiscal();
        else
            PrintOffers();
        // XML gets the voids whatever the setting says; refunds within them still depend on it.
        if (Setup().ViewRefund || Out.Is(ReportForm::Xml)) PrintVoids();
    }

private:
    StatSum Sum(WaiterItem item) const { return Waiters_Sum(Waiters, Run.Slot(), item); }

    void PrintAmount(WaiterItem item) {
        // An item without an amount has no line.
        if (const int32_t amount = Sum(item).Amount) Out.Line(AmountLine, {WaiterItem_Label(item), amount});
    }

    void PrintCounted(WaiterItem item) {
        const StatSum sum = Sum(item);
        if (sum.Amount != 0) Out.Line(CountedLine, {WaiterItem_Label(item), sum.Quantity, sum.Amount});
    }

    void PrintOffers() {
        const bool isXml = Out.Is(ReportForm::Xml);
        // XML gets no block for coupons.
        if (!isXml && Sum(Coupons).Amount != 0) {
            StarTitle(Out, WaiterItem_Label(Coupons));
            PrintCounted(Coupons);
        }
        StarTitle(Out, Word("Offer"));
        for (const WaiterItem item : Offers) PrintAmount(item);
        PrintOfferTotal({.Printer = "|21B|21C", .Text = "|21B|21C", .Xml = "|19B|19C"}, '-');
    }

    void PrintOffersFiscal() {
        // Offered rows go under the general word for offers, while the other two kinds have labels
        // of their own.
        if (Single != 0) Out.Line(AmountLine, {Word("Offer"), Single});
        PrintAmount(BillsOffered);
        PrintAmount(SelfOffered);
        PrintOfferTotal({.FiscalB = "|40C"}, '_');
    }

    void PrintOfferTotal(const LineText& rule, char fill) {
        // Each pair adding up to 0 means that just the third kind is left. With 5.00, 0 and 0 the
        // last pair is 0 and no total follows; with 5.00, 3.00 and 0 the pairs are 8.00, 5.00 and
        // 3.00, and the total of 8.00 is printed.
        if (Self + Single == 0 || Self + Order == 0 || Single + Order == 0) return; // one kind is its own total
        Out.Line(rule, {fill});
        Out.Line(Stringx("|?E", {Out.Width(), Self + Single + Order}).View());
    }

    void PrintRefunds() {
        const StatFile refunds(Run.List.Folder, StatKind::WaiterRefunds);
        int32_t sum = 0;
        for (const StatRow& waiter : refunds.Rows(Run.Slot()))
            for (int reason = 0; reason < NamedReasons; reason++) sum += waiter.Amount(reason);
        // Fiscal printers get the line with 0 as well.
        if (sum != 0 || Out.IsFiscal()) Out.Line(AmountLine, {WaiterReport_Word("Refund"), sum});
    }

    // The lines and their order depend on the form. XML ends after the erased tracks. A fiscal
    // printer has these in the place where the others show voided bills, and the others put them
    // last.
    void PrintVoids() {
        StarTitle(Out, WaiterReport_Word("Nullation"));
        if (Setup().ViewRefund) PrintRefunds();
        PrintAmount(Voided);
        if (Out.Is(ReportForm::Xml)) return PrintCounted(TracksErased);
        PrintAmount(VoidedAfterNote);
        if (Out.IsFiscal())
            PrintCounted(TracksErased);
        else
            PrintAmount(BillsVoided);
        PrintAmount(QuickErased);
        if (!Out.IsFiscal()) PrintCounted(TracksErased);
    }

    ReportOut& Out;
    const ReportContext& Run;
    const StatFile Waiters;
    const int32_t Self, Single, Order;
};

} // namespace

void OfferVoidSummary(ReportOut& out, const ReportContext& run) { GivenAway(out, run).Print(); }

void WasteSection(ReportOut& out, const ReportContext& run) {
    static constexpr LineText line{.Printer = "|4B|-4L x |19a|12E",
                                   .Text = "|4B|-4L x |19a|12E",
                                   .FiscalB = "|4B|-4L x |19a|10E",
                                   .Xml = "|4B|-4L x |17a|10E"};
    static constexpr LineText rule{.Printer = "|20B|22C", .Text = "|20B|22C", .FiscalB = "|19B|21C", .Xml = "|18B|20C"};
    static constexpr LineText total{
        .Printer = "|20B|-9L |12E", .Text = "|20B|-9L |12E", .FiscalB = "|19B|-9L |11E", .Xml = "|16B|-9L |12E"};
    const StatFile waiters = Waiters_WithOpenBills(run.List);
    StatSum all;
    // Adds everything up before printing, because the title may only go out if some waste was
    // counted. The second pass then prints the lines.
    for (const WaiterItem item : Wastes) all.Add(Waiters_Sum(waiters, run.Slot(), item));
    if (all.Quantity == 0) return;
    RuledTitle(out, WaiterReport_Word("Waste Type"));
    for (const WaiterItem item : Wastes) {
        const StatSum sum = Waiters_Sum(waiters, run.Slot(), item);
        // Judged by quantity, so that waste without a value is listed too.
        if (sum.Quantity != 0)
            QuantityLine(out, line, sum.Quantity, {sum.Quantity, WaiterItem_Label(item), sum.Amount});
    }
    out.Line(rule, {'_'});
    out.Line(total, {all.Quantity, all.Amount});
}

void HotelChargeLine(ReportOut& out, const ReportContext& run) {
    // Reads the waiters' file directly, unlike the other blocks here, which ask for the counters
    // with open bills.
    const StatFile waiters(run.List.Folder, StatKind::Waiter);
    const StatSum sum = Waiters_Sum(waiters, run.Slot(), WaiterItem::HotelCharge);
    // Returns before the rule, so that no stray line is left on a report without hotel charges.
    if (sum.Quantity == 0) return;
    out.Rule();
    out.Line(
        Stringx("|t|18_|-9L|33_|9E", {WaiterItem_Label(WaiterItem::HotelCharge), sum.Quantity, sum.Amount}).View());
}
