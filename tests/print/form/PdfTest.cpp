#include "print/form/Pdf.h"
#include "Shop.h"
#include "core/file/File.h"
#include "print/documents/PaperText.h"

#include <gtest/gtest.h>

TEST(Pdf, ALongTextGoesOnOnTheNextPage) {
    const Shop shop;
    const struct {
        int Lines;
        uint8_t Mode;
        const char* Pages;
    } cases[] = {{0, NormalPrint, "/Count 1"},
                 {60, NormalPrint, "/Count 1"},
                 {63, NormalPrint, "/Count 2"},
                 {60, SmallPrint, "/Count 1"},
                 {60, DoubleSize, "/Count 2"}};
    for (const auto& c : cases) {
        PaperText paper(PrinterType::Pdf, PaperText::NarrowPaper);
        paper.Mode(c.Mode);
        for (int i = 0; i < c.Lines; i++) paper.Line("Cr\xE8me br\xFBl\xE9\x65 \x80");
        ASSERT_TRUE(Pdf_WriteText("\\Flash Disk\\bill.pdf", paper.Bytes()));
        const auto content = File_Read("\\Flash Disk\\bill.pdf");
        ASSERT_TRUE(content);
        const std::string pdf(content->begin(), content->end());
        EXPECT_TRUE(pdf.starts_with("%PDF"));
        EXPECT_NE(pdf.find(c.Pages), std::string::npos) << c.Lines << ' ' << int{c.Mode};
    }
    EXPECT_FALSE(Pdf_WriteText("\\No Disk\\bill.pdf", "Receipt\r\n"));
}
