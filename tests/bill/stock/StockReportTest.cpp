/*
 * Checks the stock list in its three forms: tagged text for the report file, a receipt, and plain
 * lines for a fiscal printer. Each takes the same entries and a StockList that picks the low items
 * or all of them. PaperShop supplies the item names and the receipt printer, and the output is
 * compared as text, so the width of the columns is part of what is checked.
 */
#include "bill/stock/StockReport.h"

#include "print/documents/PaperShop.h"

#include <gtest/gtest.h>

namespace {

// The espresso is low, the tart just not.
std::vector<StockEntry> Levels() { return {{{PaperShop::Espresso, 5, 5}, 5}, {{PaperShop::Tart, 6, 5}, 6}}; }

} // namespace

TEST(StockReport, TheReportFileGetsBothLists) {
    const PaperShop shop;
    const StockSection low = StockReport_Write(Levels(), "Left", "Right", StockList::UnderStock);
    // An item is low as soon as it reaches its minimum: 5 with a minimum of 5 counts, 6 does not.
    EXPECT_EQ(low.UnderStock, 1);
    EXPECT_EQ(low.Text, "<UNDER_STOCK>\n"
                        "<TITLE>UNDER STOCK LIST</TITLE>\n"
                        "<ROWS>\n"
                        "Left           POS #01           Right\n"
                        "--------------------------------------\n"
                        "UNDER STOCK LIST\n"
                        "--------------------------------------\n"
                        "                          Qty     Min.\n"
                        "    1 Espresso             5       (5)\n"
                        "______________________________________\n"
                        "                           Qty Total 1\n"
                        "</ROWS>\n"
                        "<TOTAL>1</TOTAL>\n"
                        "</UNDER_STOCK>\n");
    const StockSection all = StockReport_Write(Levels(), "Left", "Right", StockList::All);
    // The count is of low items even when the list shows all, so it stays 1 with two rows listed.
    EXPECT_EQ(all.UnderStock, 1);
    EXPECT_NE(all.Text.Find("    5 Lemon tart           6       (5)"), Stringx::All);
    EXPECT_EQ(StockReport_Write({}, "", "", StockList::All).UnderStock, 0);
    // Five digits must fit without pushing the minimum out of its column.
    const StockEntry many[] = {{{PaperShop::Espresso, 25000, 5}, 25000}};
    const StockSection store = StockReport_Write(many, "", "", StockList::All);
    EXPECT_NE(store.Text.Find("    1 Espresso         25000       (5)"), Stringx::All);
}

TEST(StockReport, ThePaperShowsWhatIsLow) {
    const PaperShop shop;
    CPrinterCursor printer;
    ASSERT_TRUE(printer.Read(PaperShop::ReceiptPrinter));
    // Switches on the header and footer, which the shop's name and the closing line below depend
    // on.
    printer.Record.Header = printer.Record.Footer = 1;
    EXPECT_EQ(StockReport_Print(Levels(), printer.Record, StockList::All).Result, PrintResult::Printed);
    const std::string paper = PaperShop::Paper(3).Text();
    // The pieces are looked for one by one, so their order on the paper is not checked.
    for (const char* line : {"Bistro du Port", "              Stock PLU List\n",
                             "                             Qty      Min.\n"
                             "    1 Espresso                 5       (5)\n"
                             "    5 Lemon tart               6       (5)\n",
                             "Thank you, see you soon!", "[cut]"}) {
        EXPECT_NE(paper.find(line), std::string::npos) << line << paper;
    }
}

TEST(StockReport, AFiscalPrinterPrintsItAsText) {
    const PaperShop shop;
    // Connects COM4 to a file on the host, appending so that ports already listed stay. The
    // temporary stream closes at the end of the statement, so the line is written before the
    // printer is used.
    std::ofstream(Root_Folder() + "/host/ports.txt", std::ios::app) << "COM4 fiscal.txt\n";
    PrinterRecord printer{};
    printer.Type = PrinterType::FiscalB;
    printer.PortType = static_cast<uint8_t>(PortKind::Local);
    printer.Port = 4;
    EXPECT_EQ(StockReport_PrintFiscal(Levels(), printer, StockList::UnderStock).Result, PrintResult::Printed);
    std::ifstream file(Root_Folder() + "/host/devices/fiscal.txt");
    const std::string lines{std::istreambuf_iterator<char>(file), {}};
    EXPECT_NE(lines.find("|     1 Espresso     5                 (5)\n"), std::string::npos) << lines;
    EXPECT_EQ(lines.find("Lemon"), std::string::npos);
    // COM9 is given no device here, so the result must say why nothing was printed.
    printer.Port = 9;
    EXPECT_EQ(StockReport_PrintFiscal(Levels(), printer, StockList::All).Why, PrinterState::NotConnected);
}
