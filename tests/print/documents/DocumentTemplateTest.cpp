/*
 * Compiles text forms into document templates and compares the paper they give for known bills.
 * Most tests go through Render, which compiles, fills and prints a form in memory. The last one
 * goes through the documents folder instead: text files are converted, numbered and then used by a
 * real document record. Its steps build on each other, since the second conversion depends on what
 * the first left behind.
 */
#include "print/documents/DocumentTemplate.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "print/documents/PaperShop.h"

#include <gtest/gtest.h>

namespace {

using namespace std::string_view_literals;
using enum PaperShop::Items;

std::string Render(std::string_view form, const TrackRecord& bill, PrinterType type = PrinterType::Thermal) {
    PaperText paper(type, PaperText::NarrowPaper);
    TextDoc_Render(paper, TextDoc_Compile(form), PrintModel(bill, DocumentCode{1}));
    // Printers that take no codes have nothing in front of the text, so nothing may be cut there.
    return paper.Bytes().substr(Paper_TakesCodes(type) ? 5 : 0); // behind reset and letters
}

TEST(DocumentTemplate, Fields) {
    const PaperShop shop;
    TrackRecord bill = PaperBill({Sold(Espresso, 2), With(RowType::Payment, PaymentCash, 600)});
    // A field is a width, three letters and marks: > sets to the right, ^ centres, W prints double
    // width, so 20 columns hold 10 characters and 4 hold "An". An empty field marked ! takes its
    // line break with it, an unknown one prints nothing, and one that is never closed is dropped.
    // The espressos' 5,00 at 10% splits into 4,55 and 0,45.
    const std::pair<const char*, std::string_view> cases[] = {
        {"No. |6PRG>|!", "No.   1520!\r\n"},
        {"|10TRK^|-|8TOT|", "  Table   -    5,00\r\n"},
        {"a\r\n\r\nb", "a\r\n\r\nb\r\n"},
        {"|20RAG!| |20CIT!|\nend", "end\r\n"},
        {"|5RAG?|.|3RAG|.", "     .   .\r\n"},
        {"|20XXX|left out", "left out\r\n"},
        {"|2NXT|x", "\r\n\r\nx\r\n"},
        {"|10PD1| |7PI1| |7PI2?|", "Cash          6,00        \r\n"},
        {"|7IS2||7IP2||7IS1!|", "   0,45   4,55"},
        {"|20RAGW|", "\x1B!\x20          \r\n"},
        {"|4OPEW||8TOT||8TOTw|", "\x1B!\x20"
                                 "An\x1B!\0005,00    5,00\r\n"sv},
        {"|4OPEW||2PGNw|", "\x1B!\x20"
                           "An\x1B!\00001/01\r\n"sv},
        {"never closed |20RAG", "never closed \r\n"},
    };
    for (const auto& [form, paper] : cases) EXPECT_EQ(Render(form, bill), paper) << form;
    bill.Customer = 7;
    EXPECT_EQ(Render("|20RAG!|", bill), "Dupont & Fils       \r\n");
    // 1520 is below 4096, so bit 12 is free to hold the part. The table field still shows 12.
    bill.Number |= 1 << 12; // the first of its parts
    bill.SplitParts = 2;
    EXPECT_EQ(Render("|4TAV|", bill), "12  \r\n");
    const Stringx today = Date_NowText().Date;
    // Leaves out the two digits of the century.
    EXPECT_EQ(Render("|8DAT|", bill), today.Left(6) + today.Mid(8, 2).View() + "\r\n");
    bill.Training = 1;
    EXPECT_NE(Render("|4TAV|", bill).find("TRAINING"), std::string::npos);
}

// The body holds two rows per sheet, and the lines between BBD and EBD are repeated for each row.
const char Form[] = "|2BOD|\r\n"
                    "Page |PGN|\r\n"
                    "|BBD|\r\n"
                    "|2QNT| |12DES| |7PZZ|\r\n"
                    "|EBD|\r\n"
                    "Total |7TOT|\r\n"
                    "|CU1|\r\n";

TEST(DocumentTemplate, SheetsTakeTheRowsPageByPage) {
    const PaperShop shop;
    const TrackRecord bill = PaperBill({Sold(Espresso), Sold(Salad), Sold(Tart)});
    // A file has no sheets, so all three rows stay on one page. The name is cut to 12 letters, and
    // the ç counts as one.
    EXPECT_EQ(Render(Form, bill, PrinterType::File), "Page 01/01\r\n"
                                                     "1  Espresso        2,50\r\n"
                                                     "1  Niçoise sala   12,90\r\n"
                                                     "1  Lemon tart      7,90\r\n"
                                                     "Total   23,30\r\n\r\n");
    // Three rows at two per sheet need two pages. The free place on the second is filled with an
    // empty line so that the total stays at the same height.
    EXPECT_EQ(Render(Form, bill, PrinterType::FanFolder), "Page 01/02\r\n"
                                                          "1  Espresso        2,50\r\n"
                                                          "1  Niçoise sala   12,90\r\n"
                                                          "Total   23,30\r\n\r\n\x1B\0"
                                                          "Page 02/02\r\n"
                                                          "1  Lemon tart      7,90\r\n"
                                                          "\r\n"
                                                          "Total   23,30\r\n\r\n\x1B\0\x1B\x01\x1Bm"sv);
}

TEST(DocumentTemplate, WhatIsGivenAwayHasNoPrice) {
    const PaperShop shop;
    TrackRow gift = Sold(Espresso);
    // The gift keeps its row, but the price stays blank and the total counts only the tart.
    gift.SecondTotal = 1;
    EXPECT_EQ(Render(Form, PaperBill({gift, Sold(Tart)}), PrinterType::File), "Page 01/01\r\n"
                                                                              "1  Espresso            \r\n"
                                                                              "1  Lemon tart      7,90\r\n"
                                                                              "Total    7,90\r\n\r\n");
}

TEST(DocumentTemplate, TextFilesBecomeTemplatesAndKeepTheirNumbers) {
    PaperShop shop;
    const auto write = [](const char* name, std::string_view text) {
        // ASSERT_TRUE leaves only this lambda, and it compiles because the lambda returns nothing.
        ASSERT_TRUE(File_Replace(DataFolder(DataFolders::Documents) + "\\" + name,
                                 {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
    };
    const auto names = [] {
        std::string list;
        for (const FolderEntry& entry : Folder_Entries(DataFolder(DataFolders::Documents) + "\\*.*", Files))
            list.append(entry.Name.View()).push_back(' ');
        return list;
    };
    write("Bill.txt", Form);
    write("Invoice.txt", "|PRG|");
    TextDoc_ConvertAll();
    // Converted texts are renamed to .old, so the next run does not take them again.
    EXPECT_EQ(names(), "01_bill.tdo 02_invoice.tdo bill.old invoice.old ");
    ASSERT_TRUE(File_Delete(DataFolder(DataFolders::Documents) + "\\01_bill.tdo"));
    write("Invoice.txt", "new |PRG|");
    write("Nota.txt", "nota |PRG|");
    TextDoc_ConvertAll();
    // Invoice keeps number 2 although its text is new, because document records refer to templates
    // by number. Nota gets 3 and not the number 1 that was freed.
    EXPECT_EQ(names(), "02_invoice.tdo 03_nota.tdo bill.old invoice.old nota.old ");
    // A template with nothing but a zeroed header must load as an empty one.
    write("04_empty.tdo", std::string(sizeof(TemplateHeader), '\0'));
    EXPECT_TRUE(DocumentTemplate::Load(4)->Lines.empty());

    // Model 2 selects the converted invoice, so "new" on paper shows that the second text replaced
    // the first.
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& document) { document.Model = 2; });
    TrackRecord bill = PaperBill({Sold(Espresso)});
    EXPECT_EQ(Print_Document(bill, DocumentCode{1}).Result, PrintResult::Printed);
    EXPECT_EQ(PaperShop::Paper(3).Text(), "new 1\n");
}

} // namespace
