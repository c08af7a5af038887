/*
 * Prints and writes whole reports from a shop with one sale, or none, and looks at the resulting
 * text. Sell books the sale through the same statistics the report reads, so it has to run before
 * the report is made. A report goes to a printer, a text or a file, and the tests compare how the
 * forms differ.
 */
#include "reports/run/ReportRun.h"
#include "core/file/File.h"
#include "print/documents/PaperShop.h"
#include "reports/booking/BookBill.h"
#include "reports/stats/StatBatch.h"

#include <gtest/gtest.h>

namespace {

SectionChoice All() { return SectionChoice().set(); }

void Sell() {
    TrackRecord bill{};
    bill.CurrentOperator = bill.Waiter = 1;
    bill.WaiterSlots[0] = 1;
    // This does not free the bill from VAT: the reading still shows 0,45, which is 5,00 x 10 /
    // 110.
    bill.VatOverride = NoVat;
    bill.EntryTerminal = 1;
    bill.DocumentType = PaperShop::Receipt;
    TrackRow payment{};
    payment.Type = RowType::Payment;
    payment.Item = payment.Quantity = 1;
    payment.Sent = payment.Commission = 1;
    payment.Amount = 1000;
    ASSERT_TRUE(SetRows(bill, std::array{Sold(PaperShop::Espresso, 2), payment}));
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    ASSERT_TRUE(Statistics_BookBill(bill));
}

} // namespace

TEST(ReportRun, AReadingShowsWhatWasSold) {
    PaperShop shop;
    Sell();
    CPrinterCursor printer;
    ASSERT_TRUE(printer.Read(PaperShop::ReceiptPrinter));
    ReportContext run(CSetupList::Of(false), ReportPeriod::Day, ReportKind::Reading);
    ASSERT_EQ(Report_Print(printer.Record, run, All()).Result, PrintResult::Printed);
    const auto sheets = PaperShop::Paper(3).Sheets();
    ASSERT_EQ(sheets.size(), 1u);
    size_t at = 0;
    for (const char* text : {"X POS #1", "PLU", "2 x Drinks", "5,00", "PAYMENTs", "Cash", "10,00", "Change", "-5,00",
                             "VAT", "10,00 %", "0,45"}) {
        // Searching from the last match checks the order as well. A text that is missing leaves
        // the position alone, so the later ones are still looked for.
        const size_t found = sheets[0].find(text, at);
        EXPECT_NE(found, std::string::npos) << text << sheets[0];
        if (found != std::string::npos) at = found;
    }
}

TEST(ReportRun, EachFormHasItsSections) {
    PaperShop shop;
    Sell();
    // The text is fetched before the report is written, so it must refer to the output's own
    // buffer; a copy would still be empty here.
    const auto count = [](ReportOut& out, const std::string& text, ReportKind kind, std::string_view what) {
        ReportContext run(CSetupList::Of(false), ReportPeriod::Day, kind);
        Report_Write(out, run, All());
        int found = 0;
        for (size_t at = text.find(what); at != std::string::npos; at = text.find(what, at + 1)) found++;
        return found;
    };
    TextOut reading, closing;
    EXPECT_EQ(count(reading, reading.Text(), ReportKind::Reading, "X Report"), 24);
    EXPECT_EQ(count(closing, closing.Text(), ReportKind::Closing, "ZReport # 1"), 24); // in each of them

    PrinterOut paper;
    // On paper the heading stands once, while the text form repeats it for its 24 sections.
    EXPECT_EQ(count(paper, paper.Bytes(), ReportKind::Closing, "ZReport # 1"), 1);
}

TEST(ReportRun, AFileThatCannotBeWrittenIsTold) {
    PaperShop shop;
    ReportContext run(CSetupList::Of(false), ReportPeriod::Day, ReportKind::Closing);
    EXPECT_TRUE(Report_WriteFile("\\Flash Disk\\report.txt", run, All()));
    EXPECT_GT(File_GetSize("\\Flash Disk\\report.txt"), 0);
    EXPECT_FALSE(Report_WriteFile("\\No Disk\\report.txt", run, All()));
}
