/*
 * Lists meal vouchers by company and, within a company, by the value of the voucher. The payment
 * statistics are first regrouped into nested maps, since several payments can belong to one
 * company. Printing then follows the order of the maps, with ascending company numbers and values,
 * and ends a company with a subtotal if its amount isn't 0.
 */
#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <map>

namespace {

constexpr LineText Heading{.Printer = "|3# |t",
                           .Text = "|3# |t",
                           .FiscalA = "|3# |t",
                           .FiscalB = "|3# |t",
                           .Xml = "|3# |t",
                           .Style = {DoubleWidth}};
constexpr LineText Valued{.Printer = "|11B|-4L x |8E|15E",
                          .Text = "|11B|-4L x |8E|15E",
                          .FiscalA = "|-4L x |8E|15E",
                          .FiscalB = "|-7L x |15E|15E",
                          .Xml = "|11B|-4L x |8E|12E"};
constexpr LineText AnyValue{.Printer = "|11B|-4L x|9B|15E",
                            .Text = "|11B|-4L x|9B|15E",
                            .FiscalA = "|-4L x         |15E",
                            .FiscalB = "|-7L x|16B|15E",
                            .Xml = "|11B|-4L x|9B|12E"};

using VouchersByValue = std::map<uint32_t, StatSum>;

std::map<uint8_t, VouchersByValue> VouchersByCompany(const ReportContext& run) {
    std::map<uint8_t, VouchersByValue> vouchers;
    const StatFile file(run.List.Folder, StatKind::Payment);
    CPaymentCursor payment;
    for (const StatRow& row : file.Rows(run.Slot())) {
        // The row at Stat_Entries is not a payment, so it is ruled out before the cursor reads it.
        // A payment with company 0 is no meal voucher.
        if (row.Key == Stat_Entries(StatKind::Payment) || !payment.Read(row.Key) || !payment.Record.Company) continue;
        // A missing entry is created with zeros. Two payments of company 3 with price 500 and
        // quantities of 4 and 2 share one entry with 6.
        StatSum& sum = vouchers[payment.Record.Company][payment.Record.Price];
        sum.Quantity += row.Quantity();
        sum.Amount += row.Amount();
    }
    return vouchers;
}

void PrintSubtotal(ReportOut& out, const StatSum& sum, bool isLast) {
    const Stringx word = Dict_Text({Dizionario, "Total "});
    const Stringx text("|-5L x |t |E", {sum.Quantity, word, sum.Amount});
    constexpr LineStyle style{DoubleWidth, FiscalStyle::Title, FiscalStyle::Line};
    // Tested before isLast, so in the XML form the last company looks like the others.
    if (out.Is(ReportForm::Xml)) {
        out.Line(Stringx("|19B|19C", {'_'}).View());
        out.Line(Stringx("|38A", {text}).View());
    } else if (isLast) {
        // The last company's subtotal leaves out the number of vouchers.
        const char* form = out.Is(ReportForm::FiscalB) ? "|40A" : "|t";
        out.Line(Stringx(form, {Stringx("|t |E", {word, sum.Amount})}).View(), {DoubleWidth});
    } else {
        // In double width, 21 characters take the place of 42 normal ones.
        if (!out.IsFiscal()) out.Line(std::string(21, '_'), style);
        out.Line(text.View(), style);
    }
}

} // namespace

int32_t MealVoucherSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::MealVouchers, {"TICKET_REST"});
    int32_t sum = 0;
    // The complete map is needed before printing, because the last company is recognised by its
    // number.
    const auto companies = VouchersByCompany(run);
    for (const auto& [number, vouchers] : companies) {
        TableCursor<CompanyRecord> company;
        company.Read(number);
        out.Line(Heading, {number, company.Name});
        StatSum ofCompany;
        for (const auto& [value, count] : vouchers) {
            // A price of 0 means that the voucher has no fixed value, so its line has no value
            // column. Such vouchers come first within their company.
            if (value != 0)
                QuantityLine(out, Valued, count.Quantity, {count.Quantity, value, count.Amount});
            else
                QuantityLine(out, AnyValue, count.Quantity, {count.Quantity, count.Amount});
            ofCompany.Quantity += count.Quantity;
            ofCompany.Amount += count.Amount;
        }
        // The map is sorted, so rbegin gives the highest company number.
        if (ofCompany.Amount != 0) PrintSubtotal(out, ofCompany, number == companies.rbegin()->first);
        sum += ofCompany.Amount;
    }
    // Here too, a sum of 0 counts as empty.
    return section.Close(sum, sum == 0);
}
