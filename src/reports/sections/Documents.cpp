/*
 * Prints takings by document type, once as a section with paid and unpaid money per VAT rate and
 * once as a summary with number ranges and grand totals. Both read the document statistics for the
 * slot of the run, where a row keeps paid money as amount and unpaid money as quantity. The
 * section prints row by row. The summary first folds the rows into runs, so that types sharing
 * their numbers get one line, and prints runs and totals from those sums. Both finish with the
 * signed total, which appears only for long periods that have outgrown 32 bits.
 */
#include "data/records/Documents.h"
#include "data/records/Currencies.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "fiscal/archive/PeriodClosure.h"
#include "reports/form/Lines.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <map>

namespace {

constexpr LineText NameLine{.Printer = "|3# |17a",
                            .Text = "|3# |t",
                            .FiscalA = "|3# |t",
                            .FiscalB = "|3# |t",
                            .Xml = "|3# |s",
                            .Style = {DoubleWidth, FiscalStyle::Name, FiscalStyle::Name}};
constexpr LineText VatLine{.Printer = "|15a |7s % |32_|8E",
                           .Text = "|15a |7s % |32_|8E",
                           .FiscalA = "|12a |7s % |10E",
                           .FiscalB = "|19a |7s % |11E",
                           .Xml = "|15a |7s % |30_|8E"};
// Takes the same three values as VatLine, so PrintByVat can pass one argument list to either; the
// rate is then an empty text.
constexpr LineText NoRateLine{.Printer = "|15a |Qs|32_|8E",
                              .Text = "|15a |Qs|32_|8E",
                              .FiscalA = "|15a |Qs|22_|10E",
                              .FiscalB = "|20a |Qs|30_|10E",
                              .Xml = "|15a |Qs|30_|8E"};

constexpr LineText SummaryName{
    .Printer = "|3# |t|42_", .Text = "|3# |t", .FiscalA = "|3# |t", .FiscalB = "|3# |t", .Xml = "|3# |s"};
constexpr LineText AmountAlone{
    .Printer = "|33_|9E", .Text = "|33_|9E", .FiscalA = "|23_|9E", .FiscalB = "|31_|9E", .Xml = "|29_|9E"};
// Needs the till number twice, once behind each document number.
constexpr LineText NumbersOfTill{.Printer = "|6s |l/|2#|4B|6s |l/|2#",
                                 .Text = "|6s |l/|2#|4B|6s |l/|2#",
                                 .FiscalA = "|t |l/|2# |t |l/|2#",
                                 .FiscalB = "|t |l/|2# |t |l/|2#",
                                 .Xml = "|6s |l/|2#|4B|6s |l/|2#"};
constexpr LineText Numbers{.Printer = "|6s |l|6B|6s |l",
                           .Text = "|6s |l|6B|6s |l",
                           .FiscalA = "|t |l |t |l",
                           .FiscalB = "|t |l |t |l",
                           .Xml = "|6s |l|6B|6s |l"};
constexpr LineText HalfRule{.Printer = "|21B|21C", .Text = "|21B|21C", .FiscalB = "|20B|20C", .Xml = "|19B|19C"};

// A counter of documents has what is not paid in the place of its quantity.
struct Takings {
    int32_t Paid = 0, NotPaid = 0;

    int32_t All() const { return Paid + NotPaid; }
    void Add(const Takings& more) {
        Paid += more.Paid;
        NotPaid += more.NotPaid;
    }
};

// Adds the counters from 0 up to and including DocumentUntaxed, so untaxed money is part of the
// result. Amounts of 1000 and 500 with one quantity of 200 give Paid 1500, NotPaid 200 and All()
// 1700.
Takings TakingsOf(const StatRow& row) {
    Takings sum;
    for (int code = 0; code <= DocumentUntaxed; code++) sum.Add({row.Amount(code), row.Quantity(code)});
    return sum;
}

void PrintByVat(ReportOut& out, const StatRow& row, const std::set<uint16_t>& mixed) {
    for (int code = 0; code <= DocumentUntaxed; code++) {
        // A counter is left out only if both values are zero. With nothing paid and 300 unpaid,
        // both lines are printed.
        if (row.Amount(code) == 0 && row.Quantity(code) == 0) continue;
        const bool isTaxed = code != DocumentUntaxed;
        // A rate found in the mixed set is not printed, and its money goes on a line without a
        // rate. The test of isTaxed comes first, so VatRates is not indexed with DocumentUntaxed.
        const bool hasOneRate = isTaxed && !mixed.contains(Setup().VatRates[code]);
        const LineText& line = hasOneRate ? VatLine : NoRateLine;
        const Stringx rate = hasOneRate ? VatRate_Text(Setup().VatRates[code]) : Stringx();
        out.Line(line, {Word(isTaxed ? "Paid." : "No Tax"), rate, row.Amount(code)});
        out.Line(line, {Word(isTaxed ? "Not Paid" : "No Tax"), rate, row.Quantity(code)});
        if (!out.IsFiscal()) out.Line();
    }
    if (out.IsFiscal()) out.Line(" ");
}

struct DocumentRun { // of types that share their numbers
    int32_t Total = 0;
    // The start values are the opposite ends of the range, so the first row merged by min and max
    // replaces both.
    uint32_t First = UINT32_MAX, Last = 0;
};

struct DocumentSums {
    // The key is the lower number of two twins, or the type itself. The order of the map is also
    // the order of printing.
    std::map<uint16_t, DocumentRun> Runs;
    Takings All;
    // Paid money that is already contained in All, so it is shown beside the total and not added
    // to it.
    int32_t Summarised = 0; // stands on the summary document
};

DocumentSums SumDocuments(const ReportContext& run) {
    DocumentSums sums;
    const StatFile file(run.List.Folder, StatKind::Document);
    CDocumentCursor document;
    for (const StatRow& row : file.Rows(run.Slot())) {
        const Takings takings = TakingsOf(row);
        ReadOrNumber(document, row.Key);
        const uint16_t twin = document.Record.TwinDocument;
        // The higher twin is booked under the lower one. If types 2 and 5 name each other, row 2
        // keeps key 2 because 5 is not below 2, and row 5 moves to key 2. A twin of 0 means none.
        // The link has to stand on the higher type, or the two stay apart.
        DocumentRun& numbers = sums.Runs[twin != 0 && twin < row.Key ? twin : row.Key];
        numbers.Total += takings.All();
        // The DocumentNumbers counter holds no money: its quantity is the first number and its
        // amount the last. Twins with 10 to 20 and 15 to 30 become 10 to 30.
        numbers.First = std::min(numbers.First, static_cast<uint32_t>(row.Quantity(DocumentNumbers)));
        numbers.Last = std::max(numbers.Last, static_cast<uint32_t>(row.Amount(DocumentNumbers)));
        sums.All.Add(takings);
        // Counts the summary document only if it has a twin, and takes just the paid part.
        if (row.Key == Setup().SummaryDocument && twin != 0) sums.Summarised += takings.Paid;
    }
    return sums;
}

void PrintRun(ReportOut& out, uint16_t type, const DocumentRun& run) {
    CDocumentCursor document;
    ReadOrNumber(document, type);
    const Stringx from = Word("From : "), to = Word("To :");
    const uint8_t till = Setup().PosNumber;
    out.Line(SummaryName, {type, document.Name});
    // Types that print no numbers show their amount alone, so this returns before the range is
    // formatted.
    if (document.Record.NoPrintProgressive) return out.Line(AmountAlone, {run.Total});
    const Stringx numbers = document.Record.Suffix
                                ? out.Format(NumbersOfTill, {from, run.First, till, to, run.Last, till})
                                : out.Format(Numbers, {from, run.First, to, run.Last});
    // Gives the amount the columns that are left after the numbers and one space, so it ends at
    // the right edge. With a width of 42 and 30 characters of numbers, room is 11. The minimum of
    // 1 keeps the field width positive when the numbers fill the line.
    const int room = std::max(out.Width() - numbers.Length() - 1, 1);
    out.Line(Stringx("|s |?E", {numbers, room, run.Total}).View());
}

void PrintTotal(ReportOut& out, int32_t total) {
    // The receipt printer gets a wide line, so the text is aligned within half the columns: 21 of
    // 42.
    if (out.Is(ReportForm::Printer))
        out.Line(AtRight(Stringx("|t |8E", {Word("Total"), total}), out.Width() / 2), WideLine);
    else if (out.Is(ReportForm::FiscalB) || out.Is(ReportForm::Xml))
        out.Line(AtRight(Stringx("|t |t |8E", {Word("Total "), Currency_Text(), total}), out.Width()));
    else
        PairLine(out, Word("Total "), total);
}

void PrintSummarised(ReportOut& out, int32_t amount) {
    if (amount == 0 || out.Is(ReportForm::Xml)) return;
    if (out.Is(ReportForm::FiscalB)) return out.Line(Stringx("|32S|8E", {Word("Resume "), amount}).View());
    PairLine(out, out.Is(ReportForm::Text) ? Word("di cui riepilogato") : Word("Resume "), amount);
}

void PrintTotals(ReportOut& out, const DocumentSums& sums) {
    const bool isFiscalA = out.Is(ReportForm::FiscalA), isFiscalB = out.Is(ReportForm::FiscalB);
    if (isFiscalA) out.Rule('-');
    if (!isFiscalB) out.Line(HalfRule, {'_'});
    PrintTotal(out, sums.All.All());
    PrintSummarised(out, sums.Summarised);
    if (!isFiscalA) out.Rule(out.Is(ReportForm::Printer) ? '_' : '-');
    PairLine(out, Word("Paid."), sums.All.Paid);
    const Stringx notPaid = Word("Not Paid"), suspended = Dict_Text({Diz_Documenti, "Suspended      "});
    PairLine(out, isFiscalB ? Stringx("|t/|t", {notPaid, suspended}) : notPaid, sums.All.NotPaid);
    // These two forms end with a rule. The other forms repeat the grand total below the paid and
    // unpaid lines.
    if (isFiscalA || out.Is(ReportForm::Text)) return out.Rule('-');
    out.Line(HalfRule, {'_'});
    PrintTotal(out, sums.All.All());
}

// Counters have 32 bits and begin anew behind the last value. The signed books don't.
void PrintSignedTotal(ReportOut& out, const ReportContext& run) {
    // Shorter periods, training lists and client tills get no signed total.
    const bool isLong = run.Period == ReportPeriod::Month || run.Period == ReportPeriod::Year;
    if (!isLong || run.List.IsTraining || Till_IsClient()) return;
    const int64_t total = NF525_TotalSince(run.Period);
    // Up to 2147483647 the 32-bit sums can still hold the total, so the line is left out. The
    // value has to stay in 64 bits until it is printed.
    if (total > INT32_MAX) out.Line(AtRight(Stringx("|t |E", {Word("Signed total"), total}), out.Width()));
}

} // namespace

int32_t DocumentSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::Documents, {.Tag = "DOCUMENT", .TellsEmpty = false});
    const StatFile file(run.List.Folder, StatKind::Document);
    CDocumentCursor document;
    // Read once before the rows, because PrintByVat needs the same set for each of them.
    const std::set<uint16_t> mixed = MixedRates(run);
    int32_t sum = 0;
    for (const StatRow& row : file.Rows(run.Slot())) {
        ReadOrNumber(document, row.Key);
        out.Line(NameLine, {row.Key, document.Name});
        PrintByVat(out, row, mixed);
        sum += TakingsOf(row).All();
    }
    // Has to come before Close to stand inside the section.
    PrintSignedTotal(out, run);
    // A sum of 0 is reported as empty, which includes rows that cancel each other out.
    return section.Close(sum, sum == 0);
}

// Works without a Section object, so it prints its own title, and that only on the receipt printer
// and in the XML form. The result includes unpaid money.
int32_t DocumentSummary(ReportOut& out, const ReportContext& run) {
    if (out.Is(ReportForm::Printer) || out.Is(ReportForm::Xml))
        StarTitle(out, ReportTitle_Name(ReportTitle::Documents));
    const DocumentSums sums = SumDocuments(run);
    // A run with a total of 0 is skipped together with its number range.
    for (const auto& [type, numbers] : sums.Runs)
        if (numbers.Total != 0) PrintRun(out, type, numbers);
    if (sums.All.All() != 0) PrintTotals(out, sums);
    PrintSignedTotal(out, run);
    return sums.All.All();
}
