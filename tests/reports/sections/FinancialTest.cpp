/*
 * Prints report sections for a prepared set of sales and compares the result, either as one exact
 * text or by searching for fragments. The section tests build an Evening first, because the static
 * calls that render a section work on what it has set up; extra figures are committed through a
 * StatBatch before rendering. Amounts go in as whole cents and come out with a decimal comma. One
 * test measures line widths with an output class of its own, and the last one checks the import
 * and export of tax rates instead.
 */
#include "data/records/TaxRates.h"
#include "reports/form/Lines.h"
#include "reports/run/ReportRun.h"
#include "reports/run/XmlReport.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Evening.h"

#include <regex>

TEST(Financial, DocumentsThatShareTheirNumbersStandOnOneLine) {
    Evening shop;
    EXPECT_EQ(Evening::Text(DocumentSummary), R"(
001 Receipt
From : 11      To : 19              115,00
003 Invoice
From : 4/01    To : 4/01              5,00
                     _____________________
Total                               120,00
------------------------------------------
Paid.                               115,00
Not Paid                              5,00
------------------------------------------
)");
}

// The voucher is marked as cash: it is listed twice, but counts once.
TEST(Financial, PaymentsLeadToTheCashInTheDrawer) {
    // The sums chain: 70,00 + 8,00 - 5,00 = 73,00 encashed, plus 88,00 of drawer movement is
    // 161,00, less 2,00 of tips is 159,00, plus 44,00 by card is 203,00. The account and gambling
    // lines stand below that total and are not part of it.
    Evening shop;
    EXPECT_EQ(Evening::Text(FinancialPayments), R"(
**************** PAYMENTs ****************
Cash                                 70,00
Ticket Midi                           8,00
Change                               -5,00
Total Cash Encashed                  73,00
     Card Charge                     20,00
   2 Float                           75,00
  16 Lemons                          -4,00
     Cash                            -3,00
Total Drawer Movement                88,00
                     ---------------------
Total Drawer                        161,00
Tips                                 -2,00
Total Cash                          159,00

Ticket Midi               1           8,00
Ticket lunch                          8,00

Visa                      2          44,00
Other Payments                       44,00
                     ---------------------
                  Total Payments    203,00
------------------------------------------
Account                   1           5,00
Gambling Value                        3,00
)");
    // A report over shifts must still list the drawer movement under its own reason.
    const ReportContext shift = Evening::Run(ReportKind::Closing, ReportPeriod::Shifts);
    const std::string ofShift = Evening::Text(FinancialPayments, shift);
    EXPECT_NE(ofShift.find("  16 Lemons                          -4,00\n"), ofShift.npos) << ofShift;
}

TEST(Financial, TheWholePageIsThereWithoutTheShopsIdentity) {
    Evening shop;
    const std::string text = Evening::Text(FinancialReport, Evening::Run(ReportKind::Closing));
    // Each search starts where the last fragment was found, so the fragments must also stand in
    // this order.
    size_t at = 0;
    for (const char* line :
         {"Financial Report", "ZReport #      000001\n\nDay\n", "Operator : Ann",
          "  20,00%       50,00      10,00      60,00", "              100,00      15,00     115,00",
          "Bread                     4           6,00", "   11,50\n", " Nullation ", "LastBill Voided"})
        ASSERT_NE(at = text.find(line, at), text.npos) << line << text;
}

TEST(Statistic, AveragesAreRoundedHalfUp) {
    Evening shop;
    const std::string text = Evening::Text(StatisticSection);
    // 55,00 / 4 is 13,75 exactly and 10,00 / 3 goes down to 3,33, while 0,05 / 2 = 0,025 lies on
    // the half and must become 0,03. The order of the lines is not checked here.
    for (const char* line :
         {"Bread-----", "    Not Offer        4x   13,75      55,00", "  Tables             3x    3,33      10,00",
          "  Counter Mode       2x    0,03       0,05", "  POS # 1            6              120,00"})
        EXPECT_NE(text.find(line), text.npos) << line << text;
}

TEST(Adjustments, WhatWasErasedSinceKeepsItsNumberAndSign) {
    Evening shop;
    StatBatch gone;
    // No record is put for either number, so the sections have only #40 and #9 to print. The
    // discount is booked as +500 and printed as -5,00; the promotion is booked as -250 and keeps
    // its sign.
    gone.Add(StatOf(StatKind::Discount, 40), 2, 500);
    gone.Add(StatOf(StatKind::Promotion, 9), 1, -250);
    ASSERT_TRUE(gone.Commit(CSetupList::Of(false), 1));
    const std::string discounts = Evening::Text(DiscountSection), promotions = Evening::Text(PromotionSection);
    EXPECT_NE(discounts.find("2 x #40                          -5,00"), discounts.npos) << discounts;
    EXPECT_NE(promotions.find("1 x #9                           -2,50"), promotions.npos) << promotions;
    EXPECT_EQ(Evening::Text(SurchargeSection).find("5,00"), std::string::npos);
}

TEST(AllSections, NoFigureIsLostBeyondTheEdgeOfThePaper) {
    // Stands in for a real output: it throws the text away and only measures and counts the lines.
    struct Measured : ReportOut {
        using ReportOut::ReportOut;
        void Put(std::string_view line, const LineStyle& style) override {
            const bool isPaper = Is(ReportForm::Printer);
            // On the printer form the style decides the room, and double width wins if both bits
            // are set. Fiscal forms have Width() columns whatever the style.
            const int room = isPaper && style.Mode & DoubleWidth  ? 21
                             : isPaper && style.Mode & SmallPrint ? 56
                                                                  : Width();
            // Only digits count, so a name may run over the edge. Without a digit find_last_of
            // gives npos, and adding 1 wraps to 0, which fits any room.
            EXPECT_LE(static_cast<int>(line.find_last_of("0123456789") + 1), room) << static_cast<int>(Form) << line;
            Lines++;
        }
        int Lines = 0;
    };
    Evening shop;
    for (const ReportForm form : {ReportForm::Printer, ReportForm::FiscalA, ReportForm::FiscalB}) {
        Measured out(form);
        ReportContext run = Evening::Run();
        Report_Write(out, run, SectionChoice().set());
        // Without this, a report that printed nothing would pass the width check.
        EXPECT_GT(out.Lines, 100);
    }
}

TEST(XmlReport, EveryElementIsClosedAndEachBlockHasItsTotal) {
    Evening shop;
    ReportContext run = Evening::Run(ReportKind::Closing);
    const std::string xml = XmlReport_Text(run, 7);
    std::vector<std::string> open;
    // Group 1 is the slash of a closing tag or empty, group 2 the name. Tags with attributes or
    // lower-case letters do not match and are passed over.
    const std::regex tag("<(/?)([A-Z_0-9]+)>");
    for (std::sregex_iterator at(xml.begin(), xml.end(), tag), end; at != end; ++at) {
        if ((*at)[1] == "") {
            open.push_back((*at)[2]);
            continue;
        }
        // Elements must close in reverse order of opening. The assertion also keeps back() from
        // being called on an empty vector.
        ASSERT_FALSE(open.empty());
        ASSERT_EQ(open.back(), (*at)[2]);
        open.pop_back();
    }
    EXPECT_TRUE(open.empty());
    // The ampersand in the name must arrive as a character reference. A block whose sum is nothing
    // has the total 0, while the statistic, which has no sum, keeps an empty TOTAL element.
    for (const char* part :
         {"<ZREPORT>7</ZREPORT>\n<PERIOD>Day</PERIOD>\n", "Bob &#38; Co", "<TOTAL>7,50</TOTAL>\n</B2>",
          "<TOTAL>120,00</TOTAL>\n</B3>", "<TOTAL>120,00</TOTAL>\n</B4>", "<TOTAL>0</TOTAL>\n</B7>",
          "<TOTAL></TOTAL>\n</STATISTIC>", "203,00\r\n", "<TOTAL>120,00</TOTAL>\n</B8>"})
        EXPECT_NE(xml.find(part), xml.npos) << part;
}

TEST(XmlReport, AYearsFiguresAreWhole) {
    Evening shop;
    StatBatch year;
    // For a tax the quantity holds the gross amount and the amount holds the tax: 1234567,89 -
    // 65432,10 gives the net 1169135,79 expected below.
    year.Add(StatOf(StatKind::Tax, 4), 123'456'789, 6'543'210);
    year.Add(StatOf(1, WaiterItem::CounterSales), 300'000, 123'456'789);
    year.Add(StatOf(1, WaiterItem::Voided), 12'000, 4'200'000);
    year.Add(StatOf(1, WaiterItem::RowsOffered), 15'000, 400'000);
    ASSERT_TRUE(year.Commit(CSetupList::Of(false), 1));
    ReportContext run = Evening::Run();
    const std::string xml = XmlReport_Text(run, 1);
    // The new figures come on top of the evening's own: 300000 + 2 counter sales, 12000 + 2 voids,
    // and offers of 4000,00 + 11,50 = 4011,50.
    for (const char* figure : {" 1169135,79 65432,10 1234567,89", " 300002 Counter ", " 12002 x Voided ",
                               " 15002 x4011,50", " 15002 x 4011,50"})
        EXPECT_NE(xml.find(figure), xml.npos) << figure << xml;
}

TEST(TaxRates, ASheetChangesOnlyTheRatesThatThereAre) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) {
        EXPECT_TRUE(TaxRates_ImportCsv(settings, 2, 700, 'B'));
        // Rates are numbered 1 to 8, so the numbers just outside are refused and must leave no
        // trace in the export.
        for (const int index : {0, 9}) EXPECT_FALSE(TaxRates_ImportCsv(settings, index, 1, 'X'));
    });
    EXPECT_EQ(TaxRates_ExportCsv(),
              "1;20,00;;\n2;7,00;B;\n3;5,50;;\n4;2,10;;\n5;0,00;;\n6;0,00;;\n7;0,00;;\n8;0,00;;\n\n\n");
}
