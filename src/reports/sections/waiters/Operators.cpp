// Accounts for each waiter. What was cashed, offered and refunded stands first, for all of them; the details follow.
#include "core/Money.h"
#include "data/records/Currencies.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "reports/sections/Sections.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "reports/sections/waiters/WaiterCounters.h"

namespace {

constexpr LineStyle Detail{NormalPrint, FiscalStyle::Bare};
constexpr LineStyle Heading{DoubleWidth, FiscalStyle::Title, FiscalStyle::LargeTitle};

constexpr LineText BlockTitle{
    .Printer = "|21a", .Text = "|21a", .FiscalA = "|t", .FiscalB = "|t", .Xml = "|21a", .Style = Heading};
// Blanks and rule together fill the width of the form: 18 + 24 = 42 columns on Printer and Text,
// 10 + 22 = 32 on FiscalA, 15 + 25 = 40 on FiscalB and 16 + 22 = 38 in Xml. Whoever changes one
// number must change its partner.
constexpr LineText BlockRule{.Printer = "|18B|24C",
                             .Text = "|18B|24C",
                             .FiscalA = "|10B|22C",
                             .FiscalB = "|15B|25C",
                             .Xml = "|16B|22C",
                             .Style = Detail};
constexpr LineText BlockRow{.Printer = "|5B|3#  |18a|-4L x|7E",
                            .Text = "|5B|3#  |18a|-4L x|7E",
                            .FiscalA = "|3# |13a|-4L x|9E",
                            .FiscalB = "|3# |21a|-4L x|9E",
                            .Xml = "|5B|3#  |15a|-4L x|7E",
                            .Style = Detail};
// Differs from BlockRow in Xml alone, by one blank less after the number.
constexpr LineText OfferRow{.Printer = BlockRow.Printer,
                            .Text = BlockRow.Text,
                            .FiscalA = BlockRow.FiscalA,
                            .FiscalB = BlockRow.FiscalB,
                            .Xml = "|5B|3# |15a|-4L x|7E",
                            .Style = Detail};

// FiscalA has no pattern because PrintCashed writes its own two lines there and returns first. The
// Xml pattern takes the width of the name as an argument of its own, so it needs three arguments
// where the others need two.
constexpr LineText CashedName{.Printer = "|5B|3#  |31a",
                              .Text = "|5B|3#  |31a",
                              .FiscalB = "|5B|3#  |30a",
                              .Xml = "|5B|3#  |?a",
                              .Style = {NormalPrint, FiscalStyle::Name, FiscalStyle::Name}};
constexpr LineText CashedRow{
    .Printer = "|7B|-7L |18a|9E", .Text = "|7B|-7L |18a|9E", .FiscalB = "|7B|-7L |16a|9E", .Xml = "|7B|-5L |17a|8E"};
constexpr LineText CashedRule{.Printer = "|20B|22C", .Text = "|20B|22C", .FiscalB = "|20B|20C", .Xml = "|16B|22C"};

// FiscalA has no pattern here: on that printer the waiter is named by NameBefore, ahead of the
// first line that calls for it.
constexpr LineText WaiterName{.Printer = "|21a",
                              .Text = "|21a",
                              .FiscalB = "|s",
                              .Xml = "|21a",
                              .Style = {DoubleWidth, FiscalStyle::Name, FiscalStyle::Name}};

// Label, currency, amount
constexpr LineText SoldLine{
    .Printer = "|27a|3s |11E", .Text = "|27a|3s |11E", .FiscalB = "|27a|3s |9E", .Xml = "|25a|3s |9E"};
constexpr LineText TipsLine{.Printer = "|9B|18a|3s |11E"};
constexpr LineText CommissionLine{.Printer = "|9B|18a|3s |11E",
                                  .Text = "|9B|18a|3s |11E",
                                  .FiscalA = "|7B|16a|Qs|9E",
                                  .FiscalB = "|7B|24a|Qs|9E",
                                  .Xml = "|7B|18a|3s |9E",
                                  .Style = Detail};
// Borrows the patterns of CommissionLine but leaves out both fiscal forms, so a commission on
// items brings no name line there either.
constexpr LineText ItemCommissionLine{
    .Printer = CommissionLine.Printer, .Text = CommissionLine.Text, .Xml = CommissionLine.Xml};

// Quantity, label, amount
constexpr const char *Counted = "|4B|-4L x |20a|11E", *CountedInXml = "|4B|-4L x |18a|9E";
constexpr LineText VoidedLine{.Printer = Counted,
                              .Text = "|4B|-4L x |21a|10E",
                              .FiscalA = "|-4L x |16a|9E",
                              .FiscalB = "|-4L x |24a|9E",
                              .Xml = CountedInXml,
                              .Style = Detail};
// Serves the hotel charge as well as the voids. With no pattern for FiscalA and Xml, these amounts
// do not count there as lines of the waiter.
constexpr LineText OtherVoidLine{.Printer = Counted, .Text = "|4B|-4L x |21a|10E", .FiscalB = "|-4L x |24a|9E"};
constexpr LineText ControlLine{
    .Printer = Counted, .Text = Counted, .FiscalB = "|4B|-4L x |20a|9E", .Xml = CountedInXml};
constexpr LineText CauseLine{.Printer = Counted, .Text = Counted, .Xml = "|4B|-4L x |18a|11E\r"};
constexpr LineText GameLine{.Printer = Counted, .Text = Counted, .Xml = CountedInXml};
// Needs a pattern for each form, as offers and refunds are also told on FiscalA.
constexpr LineText GivenLine{.Printer = "|4B|-4L x |20a|10E",
                             .Text = Counted,
                             .FiscalA = "|-4L x |16a|9E",
                             .FiscalB = "|-4L x |24a|9E",
                             .Xml = CountedInXml,
                             .Style = Detail};
constexpr LineText WasteLine{.Printer = "|4B|-4L x |21a|10E", .Text = "|4B|-4L x |21a|10E", .Xml = "|4B|-4L x |19a|8E"};

constexpr LineText CoverLine{
    .Printer = "|15a|-7L|20S", .Text = "|15a|-7L|20S", .FiscalB = "|15a|-7L|18S", .Xml = "|15a|-6L|17S"};
constexpr LineText AverageText{
    .Printer = "|t |11E", .Text = "|t |11E", .FiscalA = "", .FiscalB = "|t |9E", .Xml = "|t |E"};
constexpr LineText CouponLine{.Printer = "|15a|-7L|20S", .Text = "|15a|-7L|20S"};
constexpr LineText DrawerLine{
    .Printer = "|2I |28a|11E", .Text = "|2I |28a|11E", .FiscalB = "|2I |25a|11E", .Xml = "|2I |26a|9E"};
// Also works as a switch: PrintDrawer sums up the labels of a longer period in those forms that
// have this line.
constexpr LineText GenericLine{.Text = "   |28a|11E", .Xml = "   |26a|9E"};
constexpr LineText DrawerRule{.Printer = "|42C", .Text = "|42C", .FiscalB = "|40C", .Xml = "|21B|17C\r"};
constexpr LineText CauseRule{.Printer = "|25B|17C", .Text = "|25B|17C", .Xml = "|21B|17C\r"};
constexpr LineText CauseTotal{.Printer = "|42A", .Text = "|Qs|33B|9E", .Xml = "|38A\r"};
constexpr LineText WasteRule{.Printer = "|20B|22C", .Text = "|20B|22C", .Xml = "|18B|20C"};
constexpr LineText WasteTotal{.Printer = "|20B|-8L x |11E", .Text = "|20B|-9L |12E", .Xml = "|18B|-9L |10E"};

// The four files behind the section, read once and shared by all waiters. Counters also decides
// who is listed, since the rows are taken from it.
struct WaiterFiles {
    explicit WaiterFiles(const CSetupList& list)
        : Counters(list.Folder, StatKind::Waiter), Drawer(list.Folder, StatKind::WaiterDrawer),
          Causes(list.Folder, StatKind::WaiterVoids), Refunds(list.Folder, StatKind::WaiterRefunds) {
        // One count of the open bills serves both files, so the sales and voids of a waiter agree
        // with the causes told below them. Drawer and Refunds get nothing added and stay as they
        // were read.
        const StatBatch open = OpenBills_Count(list);
        for (StatFile* file : {&Counters, &Causes}) file->Add(open);
    }

    StatFile Counters, Drawer, Causes, Refunds;
};

// The lines below one waiter's name.
class WaiterDetails {
    using enum WaiterItem;

public:
    // Keeps references to all four arguments, so they must outlive the object. The name is made up
    // once, as it may be printed twice: as heading and by NameBefore.
    WaiterDetails(HeldLines& out, const ReportContext& run, const WaiterFiles& files, const StatRow& row)
        : Out(out), Run(run), Files(files), Row(row), Name("|3# |t", {row.Key, Waiter_Name(row.Key)}) {}

    // Writes everything below one waiter into the held lines and fills Offered and Refunded on the
    // way, so these two may be read only afterwards. Coupons come before the drawer in Text and
    // after it on Printer, hence the two calls.
    void Print() {
        const size_t before = Out.Mark();
        Out.Line(WaiterName, {Name});
        PrintWorkingTime();
        PrintSales();
        PrintVoids();
        if (!Out.IsFiscal()) PrintCauses();
        PrintCovers();
        if (Out.Is(ReportForm::Text)) PrintCoupons();
        if (!Out.Is(ReportForm::FiscalA)) PrintDrawer();
        if (Out.Is(ReportForm::Printer)) PrintCoupons();
        if (Setup().ViewRefund) PrintRefunds();
        PrintOffers();
        if (!Out.IsFiscal()) PrintWaste();
        if (Out.Is(ReportForm::Printer)) Out.Rule();
        // The heading was written before it was known whether anything would follow. If nothing
        // did, the lines are cut back to the mark, which takes the heading and the closing rule
        // with them. Fiscal forms keep what they have.
        if (!HasLines && !Out.IsFiscal()) Out.CutTo(before);
    }

    // Sums over the reasons and kinds of offer that were printed, from which PrintWaiters makes
    // its blocks. They start at zero, so Print may run just once for each object.
    StatSum Offered, Refunded;

private:
    void Line(const LineText& line, Args args) {
        // A line that the form does not have must not set HasLines, or a waiter with nothing below
        // his name would be kept.
        if (!Out.Has(line)) return;
        Out.Line(line, args);
        HasLines = true;
    }

    void SumLine(const LineText& line, const Stringx& label, const StatSum& sum) {
        QuantityLine(Out, line, sum.Quantity, {sum.Quantity, label, sum.Amount});
        HasLines |= Out.Has(line);
    }

    // Fiscal printers name the waiter before the first of these.
    void NameBefore(const LineText& line) {
        // The order of the tests matters: IsNamed is set only when the form is fiscal and has the
        // line. A line left out by the form thus does not use up the name, which still comes
        // before the next one that is printed.
        if (Out.IsFiscal() && Out.Has(line) && !std::exchange(IsNamed, true))
            Out.Line(Name.View(), {NormalPrint, FiscalStyle::Title});
    }

    // The amount decides, not the quantity: two voids worth 0 are left out. With sign -1 an amount
    // of 500 is shown as -500, while the quantity stays as it is.
    void PrintCounted(const LineText& line, WaiterItem item, int sign = 1) {
        const auto [quantity, amount] = Row.Sum(item);
        if (amount == 0) return;
        NameBefore(line);
        SumLine(line, WaiterItem_Label(item), {quantity, sign * amount});
    }

    void PrintValued(const LineText& line, WaiterItem item) {
        const int32_t amount = Row.Sum(item).Amount;
        if (amount == 0) return;
        NameBefore(line);
        Line(line, {WaiterItem_Label(item), Currency_Text(), amount});
    }

    void PrintWorkingTime() {
        CWaiterCursor waiter;
        // A maximum of 0 hours means that no time is kept for the waiter. The cursor is also
        // needed below, where the maximum is handed on as the limit of the day.
        const bool keepsTime = waiter.Read(Row.Key) && waiter.Record.MaxWorkingHours != 0;
        const bool hasWorked = Row.Sum(WorkingTime).Quantity != 0; // and is paid for it, also who has left since
        if ((!keepsTime && !hasWorked) || Out.Is(ReportForm::FiscalA)) return;
        // Xml wants a moment of arrival; counted minutes alone do not bring the block there.
        if (Out.Is(ReportForm::Xml) && !WorkingTime_HasBegun(Row)) return;
        WorkingTime_Print(Out, Row, waiter.Record.MaxWorkingHours);
        if (Out.Is(ReportForm::Printer) || Out.IsFiscal()) Out.Rule();
        HasLines = true;
    }

    void PrintSales() {
        const int32_t sold = Row.Sum(Sold).Amount;
        // Printed without PrintValued and so without NameBefore: on FiscalB the sales stand right
        // below the heading, and the title line waits for the first commission, void or offer.
        if (sold != 0) Line(SoldLine, {WaiterItem_Label(Sold), Currency_Text(), sold});
        PrintValued(TipsLine, Tips);
        PrintCounted(OtherVoidLine, HotelCharge);
        PrintValued(CommissionLine, WaiterCommission);
        PrintValued(ItemCommissionLine, ItemCommission);
    }

    void PrintVoids() {
        PrintCounted(VoidedLine, Voided);
        for (const WaiterItem item : {VoidedAfterNote, BillsVoided, QuickErased}) PrintCounted(OtherVoidLine, item);
        const bool isFile = Out.Is(ReportForm::Text) || Out.Is(ReportForm::Xml);
        for (const WaiterItem item : {LastBillVoided, LastBillResumed, TracksErased}) {
            const StatSum sum = Row.Sum(item);
            // The last-bill items appear only with ViewRefund switched on. Erased tracks appear in
            // Text and Xml even without it, on the printers only with it.
            if (sum.Amount == 0 || !(Setup().ViewRefund || (isFile && item == TracksErased))) continue;
            SumLine(ControlLine, WaiterItem_Label(item), sum);
            // Counts the waiter as named without printing the title, so refunds and offers that
            // follow on FiscalB come without one.
            IsNamed |= Out.Has(ControlLine);
        }
    }

    void PrintCauseTitle() {
        const Stringx title("|t ", {ReportTitle_Name(ReportTitle::WaiterVoidCauses)});
        if (Out.Is(ReportForm::Text)) return RuledTitle(Out, title);
        Out.Line({.Printer = "|42C", .Xml = "|38C\r", .Style = {DoubleHeight}}, {'_'});
        Out.Line({.Printer = "|21s", .Xml = "|38s\r", .Style = WideLine}, {title});
    }

    // They only explain other lines, and are dropped with a waiter who has none.
    void PrintCauses() {
        const StatRow causes = Files.Causes.Row(Row.Key, Row.Slot);
        if (causes.IsEmpty()) return;
        int32_t sum = 0;
        bool hasTitle = false;
        for (int reason = 1; reason <= NamedReasons; reason++) {
            // Reasons count from 1 and their counters from 0, so reason 1 is read from counter 0.
            // The loop ends at NamedReasons, one short of StatReasons: the last counter, for voids
            // without a declared reason, is in neither the lines nor the sum.
            const StatSum voided = causes.Sum(reason - 1);
            if (voided.Quantity <= 0) continue;
            // The title waits for the first reason that has a quantity; exchange returns the old
            // value, so it is printed once.
            if (!std::exchange(hasTitle, true)) PrintCauseTitle();
            QuantityLine(Out, CauseLine, voided.Quantity,
                         {voided.Quantity, Reason_Text(reason).value_or(""), voided.Amount});
            sum += voided.Amount;
        }
        Out.Line(CauseRule, {'_'});
        Out.Line(CauseTotal, {Money_Text(sum), sum});
        Out.Line({.Printer = "|42C", .Xml = "|38C\r"}, {'_'});
    }

    void PrintCovers() {
        const int32_t covers = Row.Sum(Covers).Quantity;
        // Also keeps the division below from dividing by 0.
        if (covers == 0) return;
        // The average is what was cashed on the first kind of track, shared among the covers and
        // rounded: 10000 for 3 covers gives 3333. It is laid out as text of its own first, as
        // CoverLine has one text column for currency and amount.
        const int64_t average = Amount_DivRound(Row.Sum(FirstTrack).Amount, covers);
        Line(CoverLine, {WaiterItem_Label(Covers), covers, Out.Format(AverageText, {Currency_Text(), average})});
    }

    void PrintCoupons() {
        const StatSum sum = Row.Sum(Coupons);
        if (sum.Amount == 0) return;
        Line(CouponLine, {WaiterItem_Label(Coupons), sum.Quantity, Stringx("|t |11E", {Currency_Text(), sum.Amount})});
    }

    // Lists what was moved under each drawer label, takes off the game refunds and prints the
    // total. In a period longer than a day the free labels have no line of their own but stay in
    // the total.
    void PrintDrawer() {
        const StatRow moved = Files.Drawer.Row(Row.Key, Row.Slot);
        // Text and Xml then print a single generic line in place of all labels, fixed ones
        // included. Printer and FiscalB have no such line and go on listing the fixed labels.
        const bool isSummed = Out.Has(GenericLine) && !Run.IsWithinADay();
        int32_t ofLabels = 0;
        bool hasTitle = false;
        for (uint8_t label = 1; label <= DrawerLabels; label++) {
            const int32_t amount = moved.Amount(label - 1);
            if (amount == 0) continue;
            if (!std::exchange(hasTitle, true)) RuledTitle(Out, WaiterReport_Word("Drawer Counter"));
            if (!isSummed && DrawerLabel_IsListed(Run, label))
                Out.Line(DrawerLine, {label, DrawerTextLabel_Get(label), amount});
            // Added whether or not the label had a line: over a week on Printer, 500 under a fixed
            // label and 300 under a free one show one line of 500, but count 800.
            ofLabels += amount;
            HasLines = IsNamed = true;
        }
        PrintCounted(GameLine, GameRefunds, -1); // paid out
        if (isSummed && ofLabels != 0) Out.Line(GenericLine, {DrawerLabel_Generic(), ofLabels});
        // Refunds are taken off only where the form shows them, so that the total matches the
        // lines above it: 800 with 200 refunded gives 600 on Printer, but 800 on FiscalB.
        const int32_t total = ofLabels - (Out.Has(GameLine) ? Row.Sum(GameRefunds).Amount : 0);
        // Labels and refunds that cancel out, such as 300 and -300, keep their lines but get no
        // rule and total.
        if (total == 0) return;
        Out.Line(DrawerRule, {'_'});
        Out.Line(AtRight(Money_Text(total), Out.Width()));
    }

    void PrintRefunds() {
        const StatRow refunds = Files.Refunds.Row(Row.Key, Row.Slot);
        for (int reason = 1; reason <= NamedReasons; reason++) {
            const StatSum sum = refunds.Sum(reason - 1);
            if (sum.Quantity <= 0) continue;
            const auto text = Reason_Text(reason);
            // On fiscal printers a reason without a record is skipped before it is added, so it is
            // missing from the refund block at the top too.
            if (!text && Out.IsFiscal()) continue;
            // Refunded is still 0 until the first reason is added, and only positive quantities
            // are added, so this holds exactly once.
            if (Refunded.Quantity == 0 && Out.Is(ReportForm::Printer))
                RuledTitle(Out, WaiterReport_Word("Refund Type"));
            // A reason whose text is missing or empty is named by the word for refund and its
            // number, so its amount can still be told apart.
            const bool hasText = text && !text->IsEmpty();
            NameBefore(GivenLine);
            SumLine(GivenLine, hasText ? *text : Stringx("|t |2#", {Word("Refund"), reason}), sum);
            Refunded.Add(sum);
        }
    }

    void PrintOffers() {
        for (const WaiterItem item : Offers) {
            const StatSum sum = Row.Sum(item);
            if (sum.Quantity <= 0) continue;
            NameBefore(GivenLine);
            SumLine(GivenLine, WaiterItem_Label(item), sum);
            Offered.Add(sum);
        }
    }

    void PrintWaste() {
        StatSum all;
        for (const WaiterItem item : Wastes) {
            const StatSum sum = Row.Sum(item);
            if (sum.Quantity <= 0) continue;
            // As in PrintRefunds, a sum that is still 0 tells that the title is due.
            if (all.Quantity == 0) RuledTitle(Out, WaiterReport_Word("Waste Type"));
            SumLine(WasteLine, WaiterItem_Label(item), sum);
            all.Add(sum);
        }
        if (all.Quantity == 0) return;
        Out.Line(WasteRule, {'_'});
        Out.Line(WasteTotal, {all.Quantity, all.Amount});
    }

    HeldLines& Out;
    const ReportContext& Run;
    const WaiterFiles& Files;
    const StatRow& Row;
    const Stringx Name;
    // HasLines tells that something stands below the heading and decides in Print whether the
    // waiter is kept. IsNamed tells that the fiscal title is no longer due.
    bool HasLines = false, IsNamed = false;
};

// A line for each waiter who has something in it, and their sum.
class SummaryBlock {
public:
    // The title goes into the held lines at once. It reaches the report only when the block is
    // sent, so an empty block leaves no trace.
    SummaryBlock(ReportForm form, const Stringx& title) : Lines(form) { Lines.Line(BlockTitle, {title}); }

    void Add(const LineText& line, uint16_t waiter, const StatSum& sum) {
        QuantityLine(Lines, line, sum.Quantity, {waiter, Waiter_Name(waiter), sum.Quantity, sum.Amount});
        All.Add(sum);
    }

    void SendWithTotal(ReportOut& out, const Stringx& total, FiscalStyle styleB) const {
        Lines.SendTo(out);
        out.Line(BlockRule, {out.Is(ReportForm::Xml) ? '-' : '_'});
        // The total is printed in double width: 21 such characters take up the 42 columns of the
        // form. Fiscal printers get their own full width.
        out.Line(AtRight(total, out.IsFiscal() ? out.Width() : 21), {DoubleWidth, FiscalStyle::Title, styleB});
    }

    // Returns whether the block was sent, so that the caller can set a blank line behind it.
    bool SendIfCounted(ReportOut& out) const {
        if (All.Quantity == 0) return false;
        SendWithTotal(out, Stringx("|-l x |E", {All.Quantity, All.Amount}), FiscalStyle::Line);
        return true;
    }

    // Open to PrintCashed, which writes its rows here without Add. For that block All stays 0, so
    // it must be sent by SendWithTotal and not by SendIfCounted.
    HeldLines Lines;
    StatSum All;
};

void PrintCashed(ReportOut& out, const StatRow& row) {
    const Stringx name = Waiter_Name(row.Key);
    if (out.Is(ReportForm::FiscalA)) {
        out.Line(Stringx("|3# |19a|9E", {row.Key, name, row.Amount()}).View(), Detail);
        // FiscalA has just two lines for each waiter: counter sales beside his name, and the rest
        // of his total. With 900 in all and 250 at the counter, 650 is left for this line.
        const int32_t atTables = Waiter_CashedTotal(row) - row.Amount();
        return out.Line(Stringx("|7B|16a|9E", {WaiterReport_Word("Table"), atTables}).View(), Detail);
    }
    bool isNamed = false;
    for (int counter = 0; counter < CashedCounters; counter++) {
        if (row.Amount(counter) == 0) continue;
        if (!std::exchange(isNamed, true)) {
            if (out.Is(ReportForm::Xml))
                out.Line(CashedName, {row.Key, counter == 0 ? 31 : 28, name});
            else
                out.Line(CashedName, {row.Key, name});
        }
        const int32_t quantity = row.Quantity(counter);
        // The index is used as a WaiterItem, so the enum must begin with the cashed counters in
        // the order of the file.
        QuantityLine(out, CashedRow, quantity, {quantity, WaiterItem_Label(WaiterItem(counter)), row.Amount(counter)});
    }
    if (!isNamed) return;
    out.Line(CashedRule, {'_'});
    out.Line(AtRight(Money_Text(Waiter_CashedTotal(row)), out.Width()));
}

// Goes through the waiters once and fills four sets of held lines side by side, as the summaries
// must stand before the details they are drawn from. Only then are they sent: cashed, offered,
// refunded, details. Returns the cashed total.
int32_t PrintWaiters(ReportOut& out, const ReportContext& run, const WaiterFiles& files,
                     std::span<const StatRow> rows) {
    SummaryBlock cashed(out.Form, WaiterReport_Word("Cashed In"));
    SummaryBlock offered(out.Form, Word("Offer")), refunded(out.Form, Word("Refund"));
    HeldLines main(out.Form);
    int32_t total = 0;
    for (const StatRow& row : rows) {
        PrintCashed(cashed.Lines, row);
        total += Waiter_CashedTotal(row);
        WaiterDetails details(main, run, files, row);
        details.Print();
        // FiscalA gets a row for each waiter, also with quantity 0. The block as a whole is still
        // sent only if somebody offered something.
        if (details.Offered.Quantity != 0 || out.Is(ReportForm::FiscalA))
            offered.Add(OfferRow, row.Key, details.Offered);
        if (details.Refunded.Quantity != 0) refunded.Add(BlockRow, row.Key, details.Refunded);
    }

    if (out.Is(ReportForm::Printer)) out.Rule();
    // Fiscal printers leave out the block when nothing was cashed; the other forms show it with a
    // total of 0.
    if (total != 0 || !out.IsFiscal()) cashed.SendWithTotal(out, Total_Text(total), FiscalStyle::Name);
    offered.SendIfCounted(out);
    if (refunded.SendIfCounted(out) && !out.IsFiscal()) out.Line();
    if (out.Is(ReportForm::Printer)) out.Rule();
    main.SendTo(out);
    if (!out.IsFiscal()) out.Line();
    return total;
}

} // namespace

// Returns what was cashed by all waiters, or 0 without rows. Offers, refunds and open bills do not
// enter this value.
int32_t OperatorSection(ReportOut& out, ReportContext& run) {
    constexpr XmlFrame frame{"WAITER"};
    Section section(out, run, ReportTitle::Operators, frame);
    const WaiterFiles files(run.List);
    const std::vector<StatRow> rows = files.Counters.Rows(run.Slot());
    const int32_t total = rows.empty() ? 0 : PrintWaiters(out, run, files, rows);
    // Xml closes its frame here with the total. Otherwise the section is closed without a total,
    // and only if it is empty or fiscal.
    if (out.Is(ReportForm::Xml)) {
        out.Rule();
        XmlSection_Close(out, frame, total);
    } else if (rows.empty() || out.IsFiscal()) {
        section.Close(Section::NoTotal, rows.empty());
    }
    return total;
}
