/*
 * Prints whole documents from sample bills and compares what reaches the simulated printers.
 * Dinner builds the usual bill, Print sends it under its own document type and Printed returns the
 * last sheet, optionally from a given text on. The tests change the document, printer or setup
 * records first, since these decide the layout, the target and whether anything is printed at all.
 * Printer 3 takes the receipts, and its output is kept until a test removes the file, so later
 * checks look at the last sheet or the end of the bytes.
 */
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/records/Customers.h"
#include "data/records/Menus.h"
#include "print/Hooks.h"
#include "print/documents/DiscountVoucher.h"
#include "print/documents/PaperShop.h"
#include "print/documents/PrintDocument.h"

#include <gtest/gtest.h>

namespace {

using enum PaperShop::Items;

TrackRecord Dinner(uint8_t document = PaperShop::Receipt) {
    // The rows give 5.00 + 6.20 + 73.50 + 2.50 = 87.20, less 5.00 makes 82.20. Payments of 90.00
    // leave 7.80 change. Tests reach into the rows by index, so their order matters: row 5 is the
    // discount.
    TrackRecord bill =
        PaperBill({Sold(Espresso, 2), Sold(Chardonnay), Sold(Entrecote, 3), With(RowType::Addition, 1, 250),
                   With(RowType::Subtotal, 0), With(RowType::FixedDiscount, 1, 500),
                   With(RowType::Payment, PaymentCash, 5000), With(RowType::Payment, 5, 4000)},
                  document);
    bill.Customer = 7;
    return bill;
}

// The last sheet of the printer, from this text on.
std::string Printed(std::string_view from = {}) {
    const auto sheets = PaperShop::Paper(3).Sheets();
    if (sheets.empty()) return {};
    // When the text is not found, find gives npos; the limit turns that into an empty result,
    // where substr alone would throw.
    return sheets.back().substr(std::min(sheets.back().find(from), sheets.back().size()));
}

std::string Print(TrackRecord bill, std::string_view from = {}) {
    const auto type = static_cast<uint8_t>(bill.DocumentType);
    // A failed print is noted but does not end the test, and the sheet returned may then be an
    // earlier one.
    EXPECT_EQ(Print_Document(bill, DocumentCode{type}).Result, PrintResult::Printed);
    return Printed(from);
}

TEST(Document, ReceiptOnNarrowPaper) {
    const PaperShop shop;
    // The discount of 5.00 is shared between the rates by their sums: 0.36 falls to A, leaving
    // 5.84, or 4.87 and 0.97 VAT. The remaining 76.36 of B gives 69.42 and 6.94. Six rows means
    // pieces here: 2 + 1 + 3.
    EXPECT_EQ(Print(Dinner(), "(T1)"), R"((T1) Ticket 1520                  Table 12
__________________________________________
   2 x Espresso         2,50      5,00 (B)
   1 x Glass of Chardonnay        6,20 (A)
   3 x Entrecôte, fries 24,50    73,50 (B)
       with pepper sauce          2,50
       Sub-Total                 87,20
       Regular guest             -5,00
___N. ROWS : 6____________________________
Total EUR       82,20
__________________________________________
                            Cash     50,00
                            Visa     40,00
       Change    7,80
__________________________________________
VAT %                   Price    VAT Euro
(A) 20,00%               4,87        0,97
(B) 10,00%              69,42        6,94
                   _______________________
                        74,29        7,91
Operator: (1) Anna                 Pos #01

         Thank you, see you soon!





)");
}

TEST(Document, InvoiceOnWidePaper) {
    PaperShop shop;
    // Wide paper has 48 columns where the narrow has 42. The second line under an item shows its
    // amounts without VAT: 2.50 / 1.1 = 2.27 and 5.00 / 1.1 = 4.55.
    shop.Settings([](SetupRecord& settings) { settings.WidePrinting = 1; });
    const std::string paper = Print(Dinner(PaperShop::Invoice), "(F2)");
    EXPECT_TRUE(paper.starts_with(R"((F2) Invoice 1520                       Table 12
________________________________________________
   2 x Espresso               2,50      5,00 (B)
                                 2,27          4,55
)")) << paper;
    EXPECT_NE(paper.find(R"(___CUSTOMER (7)_________________________________
Dupont & Fils
12 rue du Port
13002 Marseille
Vat Code 2: FR40303265045
)"),
              std::string::npos)
        << paper;
}

TEST(Document, TellsTheWholeAddressOfWhoWaitsForHisOrder) {
    const PaperShop shop;
    CCustomerCursor customer;
    ASSERT_TRUE(customer.Read(7));
    // The text up to "building" fills exactly the 42 columns of narrow paper, so the line must
    // break there and the rest must follow, not be cut off.
    Stringx("128 boulevard de la Croix-Rousse, building C, 4th floor").CopyTo(customer.Record.Address, '\0');
    EXPECT_TRUE(customer.Write());
    EXPECT_NE(Print(Dinner(PaperShop::Invoice)).find("building\nC, 4th floor\n13002 Marseille\n"), std::string::npos)
        << Printed();
}

TEST(Document, SaysWhatItsRecordAsksFor) {
    PaperShop shop;
    ASSERT_TRUE(File_Replace(DataFolder(DataFolders::Documents) + "\\QrAddress.cfg",
                             BytesOf("https://bistro.example/"))); // with its NUL, as some editors leave it
    // Each case changes one thing in a fresh record. A case without an unwanted text looks for
    // "nothing", which is on no paper.
    const struct {
        void (*Ask)(DocumentRecord&);
        const char *Wanted, *Unwanted = "nothing";
    } cases[] = {
        {[](DocumentRecord& d) { d.NoFinalize = 1; }, "NOT A RECEIPT", "Cash"},
        {[](DocumentRecord& d) { d.Payments = 0; }, "Change", "Visa"},
        {[](DocumentRecord& d) { d.Change = 0; }, "Visa", "Change"},
        {[](DocumentRecord& d) { d.ShowVatRates = 0; }, "Total", "VAT %"},
        {[](DocumentRecord& d) { d.Suffix = 1; }, "Ticket 1520/01"},
        {[](DocumentRecord& d) { d.NoPrintProgressive = 1; }, "(T1) Ticket", "1520"},
        {[](DocumentRecord& d) { d.Header = d.Footer = 0; }, "Ticket", "Bistro"},
        {[](DocumentRecord& d) { d.Logo = 1; }, "[logo 1]"},
        {[](DocumentRecord& d) { d.Barcode = 1; }, "[barcode 1990000000126]"},
        {[](DocumentRecord& d) { d.QrCode = 1; }, "-1520\n"},
        {[](DocumentRecord& d) { d.TrainingDocument = 1; }, "TRAINING"},
        {[](DocumentRecord& d) { d.GroupCategories = 1; }, "       Drinks                    11,20"},
        {[](DocumentRecord& d) { d.PrintCustomer = 1; }, "Marseille\n____"},
        {[](DocumentRecord& d) { d.ShortMode = 1; }, "   3 x Entrecôte, fries          73,50 (B)"},
    };
    for (const auto& c : cases) {
        // The record is written anew, so the changes do not add up: the second case removes the
        // payments, and the third wants Visa back.
        shop.AddDocument(PaperShop::Receipt, "Receipt", c.Ask);
        const std::string paper = Print(Dinner());
        EXPECT_NE(paper.find(c.Wanted), std::string::npos) << c.Wanted << '\n' << paper;
        EXPECT_EQ(paper.find(c.Unwanted), std::string::npos) << c.Unwanted << '\n' << paper;
    }
}

TEST(Document, NamesTheGroupOfADayMenuAndNoneForCovers) {
    PaperShop shop;
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& d) { d.GroupCategories = 1; });
    DayMenuRecord menu{};
    // The row of the menu refers to record 1, and its 17.90 is counted under the group named
    // there. The 3.00 for covers belongs to no group.
    menu.Group = 2;
    ASSERT_TRUE(Table_Write(1, menu));
    const std::string paper =
        Print(PaperBill({Sold(Espresso), With(RowType::DayMenu, 1, 1790), With(RowType::Covers, 1, 300)}));
    for (const char* line : {"       Drinks                     2,50", "       Dishes                    17,90"})
        EXPECT_NE(paper.find(line), paper.npos) << line << paper;
}

TEST(Document, LeavesOutWhatIsFreeWhereItsRecordAsksForIt) {
    PaperShop shop;
    const TrackRecord bill = PaperBill({Sold(Espresso), With(RowType::Addition, 1, 0)});
    EXPECT_NE(Print(bill).find("pepper sauce"), std::string::npos);
    // The same free addition is on the paper before and gone after, so only the record makes the
    // difference.
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& d) { d.NoZeroPrice = 1; });
    EXPECT_EQ(Print(bill).find("pepper sauce"), std::string::npos);
}

// What the kitchen has not been asked for yet is in the total all the same.
TEST(Document, ShowsWhatStillWaitsForItsCourse) {
    const PaperShop shop;
    TrackRecord bill = PaperBill({Sold(Espresso), Sold(Tart)});
    // The row is on hold, and the receipt must list it all the same.
    bill.Row[1].OnHold = 1;
    EXPECT_NE(Print(bill).find("Lemon tart"), std::string::npos);
}

TEST(Document, GuestsHaveTheirOwnSums) {
    PaperShop shop;
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& document) { document.BillPerGuest = 1; });
    TrackRecord bill = Dinner();
    // The addition in row 3 gets no seat and goes with the entrecôte above it, so guest 2 owes
    // 5.00 + 73.50 + 2.50 = 81.00. Guests come in the order of their numbers, not of the rows.
    bill.Row[0].Seat = 2;
    bill.Row[1].Seat = 1;
    bill.Row[2].Seat = 2;
    EXPECT_TRUE(Print(bill, "Guest 1").starts_with(R"(Guest 1
   1 x Glass of Chardonnay        6,20 (A)
       Sub-Total                  6,20
Guest 2
   2 x Espresso         2,50      5,00 (B)
   3 x Entrecôte, fries 24,50    73,50 (B)
       with pepper sauce          2,50
       Sub-Total                 81,00
       Sub-Total                 87,20
)")) << Printed();
}

TEST(Document, AsksNoGuestForTheServiceOfAll) {
    PaperShop shop;
    // A value of 1000 is 10.00%, which makes 1.04 on 10.40.
    shop.Put<DiscountChargeRecord>(2, "Terrace", [](DiscountChargeRecord& charge) { charge.Value = 1000; });
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& d) { d.BillPerGuest = d.GroupCategories = 1; });
    TrackRecord bill =
        PaperBill({Sold(Espresso), Sold(Tart), With(RowType::Promotion, BillItem::RecordSurcharge, 0, 2)});
    // The service row has no seat, so it follows the last guest instead of being added to his sum.
    // The groups leave it out as well.
    bill.Row[0].Seat = 1;
    bill.Row[1].Seat = 2;
    EXPECT_TRUE(Print(bill, "Guest 2").starts_with(R"(Guest 2
   1 x Lemon tart                 7,90 (B)
       Sub-Total                  7,90
       Terrace                    1,04
__________________________________________
       Drinks                     2,50
       Desserts                   7,90
)")) << Printed();
}

TEST(Document, GuestsWhoAreJoinedByARegularHaveTheirOwnSums) {
    PaperShop shop;
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& d) { d.BillPerGuest = d.GroupCategories = 1; });
    // The subtotal and the discount stand between the two orders: 10% is taken from the espresso
    // only, 0.25, and the tart ordered later is not reduced.
    TrackRecord bill = PaperBill({Sold(Espresso), With(RowType::Subtotal, 0, 0),
                                  With(RowType::PercentDiscount, PromotionDiscount, 0, 1000), Sold(Tart)});
    bill.Row[0].Seat = 2;
    // Guest 1 is printed first although his row is the last. Below the guests, the subtotal row
    // still shows the 2.50 it had at its place.
    bill.Row[3].Seat = 1;
    EXPECT_TRUE(Print(bill, "Guest 1").starts_with(R"(Guest 1
   1 x Lemon tart                 7,90 (B)
       Sub-Total                  7,90
Guest 2
   1 x Espresso                   2,50 (B)
       Sub-Total                  2,50
       Sub-Total                  2,50
       Promotion 10,00%          -0,25
__________________________________________
       Drinks                     2,50
       Desserts                   7,90
)")) << Printed();
}

TEST(Document, TakesBackWithNegativeAmounts) {
    PaperShop shop;
    shop.Settings([](SetupRecord& settings) { settings.SignatureOnRefund = 1; });
    TrackRecord bill = Dinner();
    // The bill itself holds positive amounts; the document code alone turns the signs.
    EXPECT_EQ(Print_Document(bill, DocumentCode::Refund).Result, PrintResult::Printed);
    EXPECT_NE(Printed().find("Refund\n"), std::string::npos);
    EXPECT_NE(Printed().find("Total EUR      -82,20"), std::string::npos) << Printed();
    EXPECT_NE(Printed().find("Signature ____"), std::string::npos);

    shop.Settings([](SetupRecord& settings) { settings.BonusTicket = 2; });
    // The 7.80 of change was given as a slip, so the cancellation has to name that ticket.
    bill.SlipChange = 780;
    EXPECT_EQ(Print_Document(bill, DocumentCode::Cancellation).Result, PrintResult::Printed);
    EXPECT_NE(Printed().find("Bonus Ticket      7,80"), std::string::npos) << "else it still pays\n" << Printed();
}

TEST(Document, FrenchOnesNameTheShopAndTheirSignatures) {
    PaperShop shop;
    shop.Settings([](SetupRecord& settings) { settings.Country = Region::France; });
    // This hook lies outside the shop. It is cleared again below, or the tests that follow would
    // print this identity too.
    Identity.Call = []() -> std::optional<ShopIdentity> {
        return ShopIdentity{.Company = "SARL Port",
                            .VatNumber = "FR11802954785",
                            .Siret = "80295478500028",
                            .Software = "4.03.33.01.109NF",
                            .Category = "B",
                            .Certificate = "0123"};
    };
    TrackRecord bill = Dinner();
    Stringx("AB12").CopyTo(bill.ShortSignature, '\0');
    // The same bill is also rendered as a file, where the lines end in \r\n and the shop's details
    // must appear as well.
    const std::string paper = Print(bill), file = Document_Text(bill, PrinterType::File, DocumentCode{1});
    Identity.Call = nullptr;
    for (const char* wanted : {"SARL Port\n", "Ticket 1520/01", "%TVA", "RENDU:", "SIRET : 80295478500028",
                               "4.03.33.01.109NF   B    0123", "AB12"})
        EXPECT_NE(paper.find(wanted), std::string::npos) << wanted << '\n' << paper;
    for (const char* wanted : {"N.TVA : FR11802954785\r\n", "0123", "AB12"}) // without small letters
        EXPECT_NE(file.find(wanted), std::string::npos) << wanted << '\n' << file;
}

TEST(Document, GreekOnesAreSignedOrNotPrinted) {
    PaperShop shop;
    shop.Settings([](SetupRecord& settings) { settings.Country = Region::GreekRetail; });
    TrackRecord bill = Dinner();
    // Without a signing device the outcome names the signature as what is missing, and not a byte
    // reaches the paper.
    EXPECT_EQ(Print_Document(bill, DocumentCode{1}).Printer, "Signature");
    EXPECT_EQ(PaperShop::Bytes(3), "");

    // Puts a simulated signer on COM5, the port the record below refers to.
    std::ofstream(Root_Folder() + "/host/ports.txt", std::ios::app) << "COM5 signer.txt\n";
    shop.Put<PrinterRecord>(40, "Signer", [](PrinterRecord& printer) {
        printer.Type = PrinterType::Signer;
        printer.PortType = static_cast<uint8_t>(PortKind::Local);
        printer.Port = 5;
    });
    const std::string paper = Print(bill, "Operator");
    const size_t signature = paper.find('\n', paper.find("____")) + 1;
    // The signature has a line to itself under the rule and consists of exactly 40 hexadecimal
    // digits.
    EXPECT_EQ(paper.find_first_not_of("0123456789ABCDEFabcdef", signature), signature + 40) << paper;

    std::ofstream(Root_Folder() + "/host/devices/signer.txt.state") << "off-line";
    // With the signer off-line a real receipt could not be signed, but a practice one does not ask
    // for it.
    bill.Training = 1;
    EXPECT_EQ(Print_Document(bill, DocumentCode{1}).Result, PrintResult::Printed) << "no device counts practice";
}

TEST(Document, BeginsANewSheetOfFoldedPaper) {
    PaperShop shop;
    CPrinterCursor printer;
    ASSERT_TRUE(printer.Read(PaperShop::ReceiptPrinter));
    printer.Record.Type = PrinterType::FanFolder;
    printer.Write();
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& document) { document.RowCount = 24; });
    TrackRecord bill = Dinner();
    EXPECT_EQ(Print_Document(bill, DocumentCode{1}).Result, PrintResult::Printed);
    const std::string bytes = PaperShop::Bytes(3);
    // Two sheets of 24 lines each: the second is filled up to its full length, so that the next
    // document starts at a fold.
    EXPECT_EQ(std::ranges::count(bytes, '\n'), 48);
    // The length is given because the sequence contains a NUL, at which a plain literal would end.
    EXPECT_TRUE(bytes.ends_with(std::string_view("\r\n\x1B\0\x1B\x01", 6)));
}

TEST(Document, GoesToTheBackupPrinter) {
    PaperShop shop;
    shop.Put<PrinterRecord>(PaperShop::ReceiptPrinter, "Receipts", [](PrinterRecord& printer) {
        printer.PortType = static_cast<uint8_t>(PortKind::Local);
        // Nothing answers at port 4, so the receipt has to come out at the bar.
        printer.Port = 4;
        printer.BackupPrinter = PaperShop::Bar;
    });
    TrackRecord bill = Dinner();
    EXPECT_EQ(Print_Document(bill, DocumentCode{1}).Result, PrintResult::Printed);
    EXPECT_EQ(PaperShop::Paper(2).Sheets().size(), 1u);

    std::ofstream(Root_Folder() + "/host/devices/2.prn.state") << "paper end";
    const PrintOutcome outcome = Print_Document(bill, DocumentCode{1});
    EXPECT_EQ(outcome.Result, PrintResult::NotPrinted);
    EXPECT_EQ(outcome.Why, PrinterState::PaperEnd);
    // When both fail, the outcome names the backup and its reason, since that is the last one
    // tried.
    EXPECT_EQ(outcome.Printer, "Bar");
}

TEST(Document, FiscalPrintersAreToldWhatWasSold) {
    PaperShop shop;
    shop.MakeReceiptPrinterFiscal();
    TrackRecord bill = Dinner();
    bill.Row[5].Type = RowType::PercentDiscount;
    // 575 is 5.75%, which would be 5.01 of 87.20. The printer is still told 500: the amount comes
    // from the row, and the rate is only added to the text.
    bill.Row[5].Quantity = 575;
    EXPECT_EQ(Print_Document(bill, DocumentCode{1}).Result, PrintResult::Printed);
    EXPECT_EQ(Print_Document(bill, DocumentCode::CounterTicket).Result, PrintResult::Printed);
    const std::string told = PaperShop::Bytes(3);
    // Quantities are in thousandths and amounts in cents, so x2000 = 500 is two pieces for 5.00.
    // The rates count from 0, which makes A 0 and B 1.
    EXPECT_TRUE(told.starts_with(R"(RECEIPT
SELL Espresso x2000 = 500 vat 1
SELL Glass of Chardonnay x1000 = 620 vat 0
SELL Entrecôte, fries x3000 = 7350 vat 1
CORRECT with pepper sauce x1000 = 250 vat 1
SUBTOTAL
CORRECT Regular guest 5,75% x1000 = -500 vat 1
CASH Cash 5000
PAY Visa 4000
END
TEXT
)")) << told;
    // A counter ticket is no sale, so it goes out as plain text without prices.
    EXPECT_TRUE(told.ends_with("|    3 x Entrecôte, fries\n|        with pepper sauce\nEND\n")) << told;

    TrackRecord gift = PaperBill({Sold(Espresso, 2)}, PaperShop::Receipt);
    gift.Row[0].SecondTotal = 1;
    // A bill given away whole still makes a receipt, with its item at 0 and no payment line.
    gift.ServiceMode = BillOffer::Whole;
    EXPECT_EQ(Print_Document(gift, DocumentCode{1}).Result, PrintResult::Printed);
    EXPECT_TRUE(PaperShop::Bytes(3).ends_with("RECEIPT\nSELL Espresso x2000 = 0 vat 1\nEND\n")) << "it has lines";
}

// Neither a guest nor a fiscal printer may take it for a sale, and nobody can pay with its change slip.
TEST(Document, PracticeLooksLikeNothingElse) {
    PaperShop shop;
    shop.Settings([](SetupRecord& settings) { settings.BonusTicket = 2; });
    TrackRecord bill = Dinner();
    bill.Training = 1;
    bill.SlipChange = 780;
    // The change slip is among them because it would otherwise carry a barcode worth 7.80.
    for (const DocumentCode code : {DocumentCode{1}, DocumentCode::CounterTicket, DocumentCode::ChangeSlip}) {
        EXPECT_EQ(Print_Document(bill, code).Result, PrintResult::Printed);
        const std::string paper = Printed();
        EXPECT_NE(paper.find("TRAINING"), paper.npos) << paper;
        EXPECT_EQ(paper.find("[barcode"), paper.npos) << paper;
    }
    shop.Settings([](SetupRecord& settings) { settings.TicketPrinter = PaperShop::ReceiptPrinter; });
    CDiscountCursor voucher;
    voucher.Record.IsAmount = 1;
    EXPECT_EQ(DiscountVoucher_Print(bill, voucher, 500).Result, PrintResult::Printed);
    EXPECT_TRUE(Printed().find("TRAINING") != std::string::npos && Printed().find("[barcode") == std::string::npos);

    // Removes the output so far, so that the check below sees the first thing the fiscal printer
    // is told.
    std::filesystem::remove(PaperShop::FileOf(3));
    shop.MakeReceiptPrinterFiscal();
    EXPECT_EQ(Print_Document(bill, DocumentCode{1}).Result, PrintResult::Printed);
    const std::string told = PaperShop::Bytes(3);
    // A practice bill opens as TEXT and not as RECEIPT, which keeps it out of the fiscal sales.
    EXPECT_TRUE(told.starts_with("TEXT\n") && told.find("TRAINING") != told.npos) << told;
}

} // namespace
