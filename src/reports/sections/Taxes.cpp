/*
 * Prints value added tax by rate: as two list sections, one for what was sold and one for what was
 * offered, and as the tax table of the financial report. The sums start as counters kept by tax
 * code. For sales, SoldByRate corrects them when rates have changed, from separately kept old sums
 * or from the books. The printing functions take the resulting RateSums and need not know which
 * source they came from. MixedRates is open to other code and also decides here whether the books
 * are consulted.
 */
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "fiscal/archive/PeriodClosure.h"
#include "print/documents/DocumentText.h"
#include "reports/form/Lines.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <algorithm>

namespace {

// Has formats for Printer and Text, while NumberLine has those for the fiscal forms and Xml;
// ListTaxes sends both for each rate, with a letter here and the code number there.
constexpr LineText LetterLine{.Printer = "(|C) |8S %|31_|10E", .Text = "(|C) |8S %|31_|10E"};
constexpr LineText NumberLine{
    .FiscalA = "(|I) |8S %|21_|10E", .FiscalB = "(|I) |8S %|30_|10E", .Xml = "(|I) |8S %|28_|10E"};

constexpr LineText LabelLine{.Printer = "|42a", .Text = "|42a", .Xml = "|38a\r"};
constexpr LineText RateLine{.Printer = "|2B|t%|11_|9E|22_|9E|33_|9E",
                            .Text = "|2B|t%|11_|9E|22_|9E|33_|9E",
                            .FiscalB = "|7a% |11E |9E |9E",
                            .Xml = "|2B|t%|9_|10E|19_|9E|29_|9E"};
constexpr LineText ColumnRules{.Printer = "|11_|9C|22_|9C|33_|9C",
                               .Text = "|11_|9C|22_|9C|33_|9C",
                               .FiscalB = "|14B|6C|4B|6C|4B|6C",
                               .Xml = "|10_|9C|19_|9C|29_|9C"};
constexpr LineText ColumnSums{.Printer = "|11_|9E|22_|9E|33_|9E",
                              .Text = "|11_|9E|22_|9E|33_|9E",
                              .FiscalB = "|9B|11E |9E |9E",
                              .Xml = "|9_|10E|19_|9E|29_|9E",
                              .Style = BoldLine};

// FiscalA gets no heading here, because FinancialTax puts a label into each of its tax lines. The
// columns HT, TVA, TTC match the order net, tax, gross in RateLine.
void PrintTaxHeads(ReportOut& out) {
    const Stringx title = ReportTitle_Name(ReportTitle::Vat);
    if (out.Is(ReportForm::Xml)) {
        out.Line(Stringx("|38,42J", {Stringx("|t ", {title})}).View());
        out.Line(Stringx("|18A|10A|10A", {Word("Price  "), Vat_Heading(), Word("Amount")}).View());
    } else if (!out.Is(ReportForm::FiscalA)) {
        StarTitle(out, title);
        if (!out.IsFiscal()) out.Line(Stringx("|18_|t|28_|t|39_|t", {"HT", "TVA", "TTC"}).View());
    }
}

// Filled by position and unpacked by position in FinancialTax, so the order of the fields matters.
struct RateSum {
    uint16_t Code; // from 1; 0: none has the rate any more
    uint16_t Rate; // hundredths of a percent
    // Gross includes Vat; the net amount is their difference.
    int32_t Gross, Vat;
};
using RateSums = std::vector<RateSum>;

RateSums CountedByCode(const ReportContext& run, StatKind kind) {
    const StatFile taxes(run.List.Folder, kind);
    RateSums sums;
    // Row keys are tax codes that start at 1, hence the index Key - 1. The rate is the one set up
    // now, whatever it was at the time of the sale.
    for (const StatRow& row : taxes.Rows(run.Slot()))
        sums.push_back({row.Key, Setup().VatRates[row.Key - 1], row.Quantity(), row.Amount()});
    return sums;
}

// If two codes share a rate, the lower code is given.
uint16_t CodeOf(uint16_t rate) {
    const auto& rates = Setup().VatRates;
    const auto code = std::ranges::find(rates, rate);
    return code == std::end(rates) ? 0 : static_cast<uint16_t>(code - std::begin(rates) + 1);
}

RateSums SoldBefore(const ReportContext& run) { // at rates that the code has no longer
    constexpr auto year = static_cast<size_t>(ReportPeriod::Year);
    const StatFile taxes(run.List.Folder, StatKind::TaxBefore);
    RateSums sums;
    for (const StatRow& row : taxes.Rows(run.Slot())) {
        // The second record of a row is no sum but a label: its year fields hold the code as
        // amount and the rate as quantity, whichever period is reported.
        const StatRecord& label = row.Records[1];
        const auto code = static_cast<uint16_t>(label.Amount[year]), rate = static_cast<uint16_t>(label.Quantity[year]);
        if (row.Quantity() != 0 || row.Amount() != 0) sums.push_back({code, rate, row.Quantity(), row.Amount()});
    }
    return sums;
}

// Merges by rate, not by code. If 19.6 % was replaced by 20 %, an old sum at 1960 finds no partner
// at 2000 and becomes a line of its own, with code 0 unless another code has that rate now.
RateSums WithThoseBefore(RateSums sold, const RateSums& before) {
    for (const RateSum& old : before) {
        const auto same = std::ranges::find(sold, old.Rate, &RateSum::Rate);
        if (same == sold.end()) {
            sold.push_back({CodeOf(old.Rate), old.Rate, old.Gross, old.Vat});
        } else {
            same->Gross += old.Gross;
            same->Vat += old.Vat;
        }
    }
    return sold;
}

RateSums SoldByRate(const ReportContext& run) {
    const RateSums counted = CountedByCode(run, StatKind::Tax), before = SoldBefore(run);
    // Sums kept apart at the change of a rate take precedence; the books are asked only when there
    // are none.
    if (!before.empty()) return WithThoseBefore(counted, before);
    if (MixedRates(run).empty()) return counted;
    RateSums sold;
    for (const auto& [rate, vat] : NF525_VatSince(run.Period))
        if (rate != 0 && (vat.Total != 0 || vat.Vat != 0)) // the books have old rates, too
            sold.push_back({CodeOf(rate), rate, static_cast<int32_t>(vat.Total), static_cast<int32_t>(vat.Vat)});
    // The loop leaves out rate 0, so untaxed sales still come from the counters.
    std::ranges::copy_if(counted, std::back_inserter(sold), [](const RateSum& sum) { return sum.Rate == 0; });
    return sold;
}

int32_t ListTaxes(ReportOut& out, ReportContext& run, const RateSums& sums, ReportTitle title) {
    Section section(out, run, title, {.Tag = "TAX", .TellsEmpty = false});
    int32_t total = 0;
    for (const RateSum& sum : sums) {
        const Stringx rate = VatRate_Text(sum.Rate);
        // Code 0 has no entry in the setup, so it must not be used as an index; a blank is printed
        // instead of a letter.
        const char letter = sum.Code ? Setup().VatIndexChars[sum.Code - 1] : '\0';
        out.Line(LetterLine, {letter ? letter : ' ', rate, sum.Vat});
        out.Line(NumberLine, {sum.Code, rate, sum.Vat});
        total += sum.Vat;
    }
    return section.Close(total, total == 0);
}

} // namespace

// Gives the rates whose counters can't be taken at face value. Besides those in SoldBefore, it
// compares books and counters for a month or year of the current list, and not on a client.
std::set<uint16_t> MixedRates(const ReportContext& run) {
    std::set<uint16_t> mixed;
    for (const RateSum& old : SoldBefore(run)) mixed.insert({old.Rate, Setup().VatRates[old.Code - 1]});
    const bool isLong = run.Period == ReportPeriod::Month || run.Period == ReportPeriod::Year;
    if (!isLong || Till_IsClient() || run.List.Folder != CSetupList::Of(false).Folder) return mixed;
    std::map<uint16_t, int64_t> more; // in the books than in the counters, by rate
    for (const auto& [rate, vat] : NF525_VatSince(run.Period)) more[rate] = vat.Total;
    // If the books have 700 at 20 % and 300 at 10 %, but the counters 1000 at 20 %, the
    // differences are -300 and 300. They cancel out, so turnover has only moved between rates and
    // both are reported.
    for (const RateSum& sum : CountedByCode(run, StatKind::Tax)) more[sum.Rate] -= sum.Gross;
    more.erase(0);
    int64_t inAll = 0;
    for (const auto& [rate, total] : more) {
        inAll += total;
        if (total != 0) mixed.insert(rate);
    }
    // A remainder means that books and counters differ in turnover itself, which a changed rate
    // doesn't explain.
    return inAll == 0 ? mixed : std::set<uint16_t>();
}

int32_t VatSection(ReportOut& out, ReportContext& run) {
    return ListTaxes(out, run, SoldByRate(run), ReportTitle::Vat);
}

int32_t VatOfferedSection(ReportOut& out, ReportContext& run) {
    const RateSums offered = CountedByCode(run, StatKind::TaxOffered);
    // Must come before ListTaxes, which opens the section.
    if (out.Is(ReportForm::Printer) && offered.empty()) return 0; // saves paper
    return ListTaxes(out, run, offered, ReportTitle::VatOffered);
}

void FinancialTax(ReportOut& out, const ReportContext& run) {
    PrintTaxHeads(out);
    int32_t allGross = 0, allVat = 0;
    for (const auto& [code, hundredths, gross, vat] : SoldByRate(run)) {
        const Stringx rate = VatRate_Text(hundredths);
        // Code 0 has no label record to look up.
        if (VatLabelRecord label{}; code && Table_Read(code, label)) out.Line(LabelLine, {label.Label});
        if (out.Is(ReportForm::FiscalA))
            out.Line(Stringx("|t |t|14_|9E|25_|7E", {Word("VAT %"), rate, gross - vat, vat}).View());
        // A gross of 12000 with 2000 tax gives the columns 10000, 2000 and 12000.
        out.Line(RateLine, {rate, gross - vat, vat, gross});
        allGross += gross;
        allVat += vat;
    }
    out.Line(ColumnRules, {'-', '-', '-'});
    out.Line(ColumnSums, {allGross - allVat, allVat, allGross});
}
