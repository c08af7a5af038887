#include "print/form/Ticket.h"
#include "print/documents/PaperShop.h"

#include <gtest/gtest.h>

static void ChangePrinter(auto change) {
    CPrinterCursor printer;
    ASSERT_TRUE(printer.Read(PaperShop::ReceiptPrinter));
    change(printer.Record);
    ASSERT_TRUE(printer.Write());
}

TEST(Ticket, StandsBetweenTheShopsLines) {
    PaperShop shop;
    ChangePrinter([](PrinterRecord& printer) { printer.Header = printer.Footer = 1; });
    auto ticket = Ticket::For(PaperShop::ReceiptPrinter);
    ASSERT_TRUE(ticket);
    ticket->Out().Line("Cash in", StrongLine);
    ticket->Out().Line("Flowers                              12,00");
    EXPECT_TRUE(PaperShop::Bytes(3).empty()); // the port is still free for others
    EXPECT_EQ(ticket->Print().Result, PrintResult::Printed);
    const auto sheets = PaperShop::Paper(3).Sheets();
    ASSERT_EQ(sheets.size(), 1u);
    const size_t head = sheets[0].find("Bistro du Port"), text = sheets[0].find("Flowers"),
                 foot = sheets[0].find("Thank you");
    EXPECT_TRUE(head < text && text < foot && foot != std::string::npos) << sheets[0];
}

TEST(Ticket, AmountsAreNeverCut) {
    PrinterOut out;
    out.Line("15000 x Total 13500,00", {DoubleWidth});
    out.Line("Visa                             4644055,19");
    out.Line("(A) 20,00%   4644055,19   928811,04   5572866,23");
    EXPECT_EQ(PaperStrip(out.Bytes(), 42).Text(), "15000 x Total\n"
                                                  "             13500,00\n"
                                                  "Visa                            4644055,19\n"
                                                  "(A) 20,00%   4644055,19   928811,04\n"
                                                  "                                5572866,23\n");
}

TEST(Ticket, FiscalPrintersGetItAsOneText) {
    PaperShop shop;
    ChangePrinter([](PrinterRecord& printer) { printer.Type = PrinterType::FiscalB; });
    auto ticket = Ticket::For(PaperShop::ReceiptPrinter);
    ASSERT_TRUE(ticket);
    ticket->Out().Line("Cash in", StrongLine);
    ticket->Out().Line("From : 123456  To : 134567      1234567,89"); // two more than it has columns
    EXPECT_EQ(ticket->Print().Result, PrintResult::Printed);
    EXPECT_EQ(PaperShop::Bytes(3), "TEXT\n| Cash in\n| From : 123456  To : 134567    1234567,89\nEND\n");
    EXPECT_FALSE(Ticket::For(99));
}
