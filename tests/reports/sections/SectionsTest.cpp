/*
 * Fills a small shop with departments, groups, items and payments, books sales straight into the
 * counters without any bill, and checks how the sections lay them out as text, as XML and for
 * fiscal printers. PrintAll runs a list of sections over one shared context and one output, much
 * as a whole report would. The figures expected in the tests all go back to ReportShop::Sell, so a
 * change there moves several texts at once. Two tests do without that shop: one checks a single
 * line format, the other a shop without sales.
 */
#include "reports/sections/Sections.h"
#include "bill/Bills.h"
#include "data/records/Customers.h"
#include "data/records/Groups.h"
#include "reports/Books.h"
#include "reports/form/Lines.h"

#include <gtest/gtest.h>

namespace {

struct ReportShop : BillShop {
    ReportShop() {
        // Departments are PLU records like the items and share their numbering, hence the numbers
        // from 100 up. An item points to its department by that record number, not by DeptNumber.
        const auto department = [&](uint16_t n, const char* name, uint16_t number, uint16_t group) {
            Put<PluRecord>(n, name, [&](PluRecord& record) {
                record.Type = PluType::Department;
                record.DeptNumber = number;
                record.GroupIndex = group;
            });
        };
        Put<GroupRecord>(1, "Drinks");
        // The flag brings the group's 70,00 a second time, in the aggregate report below the
        // total.
        Put<GroupRecord>(2, "Dishes", [](GroupRecord& group) { group.AggregateReport = 1; });
        department(100, "Coffees", 1, 1);
        department(101, "Wines", 2, 1);
        department(102, "Kitchen", 3, 2);
        const auto item = [&](uint16_t n, const char* name, uint16_t dept, uint16_t group) {
            Put<PluRecord>(n, name, [&](PluRecord& record) {
                record.DeptIndex = dept;
                record.GroupIndex = group;
                record.OnReporting = 1;
            });
        };
        item(1, "Espresso", 100, 1);
        item(2, "Chardonnay & cassis", 101, 1);
        item(3, "Entrec\xF4te", 102, 2);
        // Belongs to no department and no group, so the item report lists it under a heading
        // without a name.
        item(4, "Matches", 0, 0);
        Put<ModifierRecord>(1, "Double");
        Put<PaymentRecord>(6, "Dollars", [](PaymentRecord& payment) { payment.IsCash = payment.Currency = 1; });
        // Two vouchers of one company with different values get a line each and a common sum. The
        // one with value 0 is printed without a unit price.
        const auto voucher = [&](uint16_t n, uint8_t company, uint32_t value) {
            Put<PaymentRecord>(n, "Lunch", [&](PaymentRecord& payment) {
                payment.Company = company;
                payment.Price = value;
            });
        };
        Put<CompanyRecord>(1, "Ticket Midi");
        Put<CompanyRecord>(2, "Cheque Table");
        voucher(20, 1, 800);
        voucher(21, 1, 950);
        voucher(22, 2, 0);
        Sell();
    }

    static void Sell() {
        StatBatch batch;
        // Item and group are separate counters, and nothing derives one from the other, so both
        // must be booked for the sections to agree.
        const auto sold = [&](uint16_t item, uint16_t group, int32_t quantity, int32_t amount) {
            batch.Add(StatOf(StatKind::Item, item), quantity, amount);
            batch.Add(StatOf(StatKind::Group, group), quantity, amount);
        };
        sold(1, 1, 12, 3000);
        sold(2, 1, 4, 2480);
        sold(3, 2, 3, 7350);
        // The entry one past the last group collects what has no group.
        sold(4, Stat_Entries(StatKind::Group) + 1, 5, 600);
        // Shown as 2,00 below the espresso but not added: the item and its department both stay at
        // 30,00.
        batch.AddModifier(1, 1, 2, 200);
        // Lowers the group without touching an item. The items of the group make 73,50 and its
        // counter 70,00, and the report prints the difference of -3,50 as a line of its own. The
        // -1,00 booked below for goods without a group works in the same way.
        batch.Add(StatOf(StatKind::Group, 2), 0, -350);
        // A second counter of the same group; its 10,00 must not reach the total of 54,80 + 70,00
        // + 6,00 - 1,00 = 129,80.
        batch.Add(StatOf(StatKind::Group, 2, 1), 2, 1000);
        batch.Add(StatOf(StatKind::Group, Stat_Entries(StatKind::Group) + 1), 0, -100);
        batch.Add(StatOf(StatKind::Payment, 1), 9, 9000);
        batch.Add(StatOf(StatKind::Payment, 2), 0, 500);
        batch.Add(StatOf(StatKind::Payment, 5), 2, 4400);
        // For a currency the quantity is the foreign money in cents: 10,00 dollars worth 9,20.
        batch.Add(StatOf(StatKind::Payment, 6), 1000, 920);
        batch.Add(StatOf(StatKind::Payment, 20), 2, 1600);
        batch.Add(StatOf(StatKind::Payment, 21), 1, 950);
        batch.Add(StatOf(StatKind::Payment, 22), 1, 700);
        // The last payment entry holds two sums: 1380 is printed as change of -13,80 and the
        // quantity 150 as a coupon balance of -1,50.
        batch.Add(StatOf(StatKind::Payment, Stat_Entries(StatKind::Payment)), 150, 1380);
        batch.Add(StatOf(3, WaiterItem::Tips), 1, 200);
        EXPECT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    }
};

using Print = int32_t (*)(ReportOut&, ReportContext&);

void PrintAll(ReportOut& out, ReportKind kind, std::initializer_list<Print> sections) {
    ReportContext run(CSetupList::Of(false), ReportPeriod::Day, kind);
    // Fixed, so that the expected texts do not depend on the day of the run.
    run.Date = "26-12-2026";
    run.Time = "10:15:00";
    // The loop must bind by reference: the address of a copy would never equal that of the last
    // element, and IsLast would stay false.
    for (const Print& print : sections) {
        run.IsLast = &print == sections.end() - 1;
        print(out, run);
    }
}

// Raw string literals have bare line feeds, the text output has carriage returns as well.
std::string WithPlainEnds(std::string text) {
    std::erase(text, '\r');
    return text;
}

// Notes what it is told; the paper ends after so many orders.
struct NotingPrinter : FiscalDriver {
    // Always ready, so that the end of the paper shows only in the answer to an order.
    PrinterState Status(int) override { return PrinterState::Ready; }
    PrinterState BeginText() override { return Note("begin"); }
    PrinterState TextLine(FiscalStyle style, std::string_view text) override {
        return Note(std::to_string(static_cast<int>(style)) + '|' + std::string(text));
    }
    PrinterState EndText() override { return Note("end"); }
    PrinterState Note(const std::string& order) {
        Told.push_back(order);
        // The order is noted before the paper is checked. With Paper at 5, five orders succeed and
        // the sixth is still noted but answered with PaperEnd.
        return Paper-- > 0 ? PrinterState::Ready : PrinterState::PaperEnd;
    }
    std::vector<std::string> Told;
    int Paper = 1000;
};

} // namespace

// A year has more covers than the column of a day.
TEST(Lines, ALongQuantityTakesRoomFromTheName) {
    // The first format has the quantity before a name of 20 columns, the second behind one of 15.
    // A quantity one digit too long takes one column from the name, leaving 19 and 14, so the
    // lines keep their 41 and 30 columns and the amounts stay aligned.
    constexpr LineText named{.Text = "|-4L x |20a|14E"}, before{.Text = "|15a|-5Lx|9E"};
    TextOut out;
    QuantityLine(out, named, 28, {28, "Cover", 5600});
    QuantityLine(out, named, 36500, {36500, "Cover", 7'300'000});
    QuantityLine(out, before, 292000, {"Counter Mode", 292000, 1500});
    EXPECT_EQ(out.Text(), "  28 x Cover                        56,00\r\n"
                          "36500 x Cover                    73000,00\r\n"
                          "Counter Mode  292000x    15,00\r\n");
}

// Quantities and amounts add up level by level: 12 + 4 = 16 drinks and 30,00 + 24,80 = 54,80. A
// name too long for its column is cut, as the second wine shows.
TEST(Sections, ItemsStandBelowTheirDepartmentsAndGroups) {
    ReportShop shop;
    TextOut text;
    PrintAll(text, ReportKind::Closing, {ItemSection});
    EXPECT_EQ(WithPlainEnds(text.Text()), R"(ZReport # 1

26-12-2026        POS #01        10:15:00
_________________Z Report_________________
                 PLU.Day                 
     16 x Drinks                     54,80
         12 x Coffees                30,00
           12 x Espresso             30,00
                    2 Double          2,00
          4 x Wines                  24,80
            4 x Chardonnay & cass    24,80
      3 x Dishes                     70,00
            3 x Entrecôte            73,50
        CONDIMENTS/DISCOUNT/Surc     -3,50
      5 x                             6,00
            5 x Matches               6,00
DISCOUNT/Surcharge                   -1,00
__________________________________________

                              Total 129,80

------------------------------------------
Aggregate Report                     70,00
------------------------------------------

)");
}

// 90,00 + 44,00 + 9,20 - 13,80 = 129,40. The coupon balance is shown but left out of that total,
// and so are the vouchers of the companies, which make 16,00 + 9,50 + 7,00 = 32,50 in their own
// section.
TEST(Sections, PaymentsEndWithWhatLeftTheTill) {
    ReportShop shop;
    XmlOut xml;
    PrintAll(xml, ReportKind::Reading, {PaymentSection, MealVoucherSection});
    EXPECT_EQ(xml.Text(), R"(<PAYMENTS>
<TITLE>PAYMENTs</TITLE>
<ROWS>
26-12-2026     POS #01        10:15:00
--------------------------------------
PAYMENTs                      Day     

       Cash                      90,00
     2 Voucher                   44,00
      Dollars           10,00     9,20
       Change                   -13,80
______________________________________
              Coupon balance     -1,50
______________________________________

______________________________________
                          Total 129,40
</ROWS>
<TOTAL>129,40</TOTAL>
</PAYMENTS>
<TICKET_REST>
<TITLE>TICKETs LUNCH</TITLE>
<ROWS>
26-12-2026     POS #01        10:15:00
--------------------------------------
TICKETs LUNCH                 Day     
--------------------------------------
001 Ticket Midi
              2 x     8,00       16,00
              1 x     9,50        9,50
                   ___________________
                       3 x Total 25,50
002 Cheque Table
              1 x                 7,00
                   ___________________
                        1 x Total 7,00
______________________________________
                           Total 32,50
</ROWS>
<TOTAL>32,50</TOTAL>
</TICKET_REST>
)");
}

TEST(Sections, FiscalPrintersGetLinesThatFit) {
    ReportShop shop;
    for (const ReportForm form : {ReportForm::FiscalA, ReportForm::FiscalB}) {
        NotingPrinter printer;
        FiscalOut out(printer, form);
        PrintAll(out, ReportKind::Closing, {ItemSection, PaymentSection, MealVoucherSection});
        EXPECT_EQ(out.State(), PrinterState::Ready);
        EXPECT_EQ(printer.Told.back(), "end");
        // The second protocol prints them as one text.
        EXPECT_EQ(std::ranges::count(printer.Told, "end"), form == ReportForm::FiscalA ? 3 : 1);
        // The two extra characters are the style digit and the bar that the noting printer puts
        // before the text.
        for (const std::string& line : printer.Told) EXPECT_LE(line.size(), out.Width() + 2u) << line;
        // Three sections are printed, but the number of the closing may stand on the paper only
        // once.
        EXPECT_EQ(std::ranges::count(printer.Told, "2|ZReport # 1"), 1);
    }
}

TEST(Sections, AFiscalPrinterWithoutPaperIsLeftAlone) {
    ReportShop shop;
    NotingPrinter printer;
    printer.Paper = 5;
    FiscalOut out(printer, ReportForm::FiscalB);
    PrintAll(out, ReportKind::Reading, {ItemSection, PaymentSection});
    EXPECT_EQ(out.State(), PrinterState::PaperEnd);
    // Five accepted orders and the refused one. Neither the rest of the first section nor the
    // second section may send anything more.
    EXPECT_EQ(printer.Told.size(), 6u);
}

TEST(Sections, WithoutSalesTheyAreEmpty) {
    BillShop shop;
    TextOut text;
    PrintAll(text, ReportKind::Reading, {ItemSection, GroupSection, PaymentSection, MealVoucherSection});
    size_t empty = 0;
    // Starting one character further on finds the next occurrence instead of the same one again.
    for (size_t at = text.Text().find("Empty"); at != std::string::npos; at = text.Text().find("Empty", at + 1))
        empty++;
    EXPECT_EQ(empty, 5u); // payments have a second list
    EXPECT_EQ(text.Text().find("Total"), std::string::npos);
}
