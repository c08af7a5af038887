/*
 * Shares out the rows of one discount statistic among four sections: covers, discounts, surcharges
 * and coupons. Each section runs an AdjustmentList of its own over the same rows, and IsListed
 * picks those that belong under its title in the present form. Cash rounding is kept out of these
 * sums except on fiscal forms. CoverBlock is a separate, shorter list of covers that gives no sum
 * back.
 */
#include "data/records/Discounts.h"
#include "data/system/Dictionary.h"
#include "reports/form/Lines.h"
#include "reports/form/Section.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <utility>

namespace {

constexpr int Offered = 1; // the second counter of a cover charge
constexpr LineText AdjustmentLine{.Printer = "|-6L x |20a|12E",
                                  .Text = "|-4L x |20a|14E",
                                  .FiscalA = "|-4L x |16a|9E",
                                  .FiscalB = "|-6L x |21a|10E",
                                  .Xml = "|-4L x |20a|11E"};
constexpr LineText RoundingLine{.Printer = "|-4L x |20a|14E", .Text = "|-4L x |20a|14E", .Style = {DoubleHeight}};

// Meant for one section and one call of Print: Sum and Covers grow while rows are printed and are
// not set back.
class AdjustmentList {
public:
    AdjustmentList(ReportOut& out, ReportContext& run, ReportTitle title, const char* tag)
        : Out(out), Run(run), Title(title), Tag(tag), File(run.List.Folder, StatKind::Discount) {}

    int32_t Print() {
        Section section(Out, Run, Title, {.Tag = Tag, .TellsEmpty = false});
        bool isEmpty = true;
        for (const StatRow& row : File.Rows(Run.Slot())) {
            ReadOrNumber(Discount, row.Key);
            // With IsDiscount at 0, IsListed would take the row for a surcharge.
            if (Discount.Number == 0) Discount.Record.IsDiscount = 1; // erased since, as hardly anything else is
            if (IsRounding(row.Key) || !IsListed()) continue;
            PrintRow(row);
            // Only listed rows count, so a file that holds nothing but discounts still makes an
            // empty coupon section.
            isEmpty = false;
        }
        // The number of covers goes along only for covers on forms that are not fiscal; otherwise
        // -1 stands in its place.
        const bool tellsCovers = Title == ReportTitle::Covers && !Out.IsFiscal();
        section.Close(Sum, isEmpty, tellsCovers ? Covers : -1);
        // Comes after Close and does not touch Sum, so the section's total is free of rounding.
        PrintRounding();
        return Sum;
    }

private:
    // On the other forms a coupon falls through to the later tests in IsListed and, with
    // IsDiscount set and no cover, is listed as a discount.
    bool HasCoupons() const { return !Out.Is(ReportForm::FiscalA) && !Out.Is(ReportForm::Xml); }

    // Cash rounding has a box of its own on paper and in texts, and is nowhere in the XML file.
    bool IsRounding(uint16_t number) const {
        // On fiscal forms this is false for every number, so rounding goes through IsListed like
        // any other row.
        return !Out.IsFiscal() && (number == RoundingDiscount || number == RoundingSurcharge);
    }

    // The order of the tests decides: coupon, then cover, then the discount flag. Exactly one
    // title fits a row in a given form, so none is counted in two sections.
    bool IsListed() const {
        const DiscountChargeRecord& record = Discount.Record;
        if (record.Coupon && HasCoupons()) return Title == ReportTitle::Coupons;
        if (record.IsCover) return Title == ReportTitle::Covers;
        return Title == (record.IsDiscount ? ReportTitle::Discounts : ReportTitle::Surcharges);
    }

    void PrintRow(const StatRow& row) {
        const bool lowers = Title == ReportTitle::Discounts || Title == ReportTitle::Coupons;
        // Discounts and coupons turn the sign: an amount of 250 is printed and summed as -250.
        const int32_t amount = lowers ? -row.Amount() : row.Amount();
        QuantityLine(Out, AdjustmentLine, row.Quantity(), {row.Quantity(), Discount.Name, amount});
        Sum += amount;
        if (Title != ReportTitle::Covers) return;
        // Offered covers get a line of their own, but their amount stays out of Sum. Their number
        // does count: 4 charged and 1 offered add 5 to Covers.
        QuantityLine(Out, AdjustmentLine, row.Quantity(Offered),
                     {row.Quantity(Offered), Dict_Text({Dizionario, "Offer"}), row.Amount(Offered)});
        Covers += row.Quantity() + row.Quantity(Offered);
    }

    void PrintRounding() {
        if (!Out.Is(ReportForm::Printer) && !Out.Is(ReportForm::Text)) return;
        const StatRow down = File.Row(RoundingDiscount, Run.Slot()), up = File.Row(RoundingSurcharge, Run.Slot());
        const int32_t count = down.Quantity() + up.Quantity();
        // Goes by the count, so roundings that cancel each other out are still shown.
        if (count == 0) return;
        // Both directions share one line and so one name: that of the surcharge, unless it has no
        // row.
        Discount.Read(up.IsEmpty() ? RoundingDiscount : RoundingSurcharge);
        Out.Rule('#');
        // Up less down: 12 up and 5 down give 7.
        QuantityLine(Out, RoundingLine, count, {count, Discount.Name, up.Amount() - down.Amount()});
        Out.Rule('#');
    }

    ReportOut& Out;
    ReportContext& Run;
    const ReportTitle Title;
    const char* const Tag;
    // The rows are views into this file, so it has to live as long as they are in use.
    const StatFile File;
    CDiscountCursor Discount;
    int32_t Sum = 0, Covers = 0;
};

} // namespace

int32_t CoverSection(ReportOut& out, ReportContext& run) {
    return AdjustmentList(out, run, ReportTitle::Covers, "COVER").Print();
}
int32_t DiscountSection(ReportOut& out, ReportContext& run) {
    return AdjustmentList(out, run, ReportTitle::Discounts, "DISCOUNT").Print();
}
int32_t SurchargeSection(ReportOut& out, ReportContext& run) {
    return AdjustmentList(out, run, ReportTitle::Surcharges, "CHARGE").Print();
}
int32_t CouponSection(ReportOut& out, ReportContext& run) {
    return AdjustmentList(out, run, ReportTitle::Coupons, "COUPON").Print();
}

void CoverBlock(ReportOut& out, const ReportContext& run) {
    static constexpr LineText line{.Printer = "|19a|-8L|15E",
                                   .Text = "|19a|-8L|15E",
                                   .FiscalA = "|18a|-4L|10E",
                                   .FiscalB = "|20a|-7L|13E",
                                   .Xml = "|19a|-8L|11E"};
    static constexpr LineText total{.Printer = "|13A|8E",
                                    .Text = "|32A|10E",
                                    .FiscalA = "|22A|10E",
                                    .FiscalB = "|30A|10E",
                                    .Xml = "|28A|10E",
                                    .Style = {DoubleWidth, FiscalStyle::Title}};
    const Stringx title = ReportTitle_Name(ReportTitle::Covers);
    // True means that no title is owed any more. On paper it starts as false, and the title waits
    // for the first cover.
    bool hasTitle = !out.Is(ReportForm::Printer); // paper is saved without covers
    if (out.Is(ReportForm::FiscalA) || out.Is(ReportForm::Xml))
        out.Rule('-');
    else if (hasTitle)
        StarTitle(out, title);
    const StatFile file(run.List.Folder, StatKind::Discount);
    CDiscountCursor cover;
    int32_t sum = 0;
    for (const StatRow& row : file.Rows(run.Slot())) {
        // Unlike in AdjustmentList, a row whose record cannot be read is passed over here.
        if (!cover.Read(row.Key) || !cover.Record.IsCover) continue;
        // exchange gives the old value and leaves true behind, so the title comes before the first
        // cover and not again.
        if (!std::exchange(hasTitle, true)) StarTitle(out, title);
        QuantityLine(out, line, row.Quantity(), {cover.Name, row.Quantity(), row.Amount()});
        sum += row.Amount();
    }
    // Covers that add up to 0 keep their lines but get no total.
    if (sum != 0) out.Line(total, {Word("Total "), sum});
}
