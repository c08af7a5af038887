/*
 * Checks how closed bills that wait in the queue are signed, printed and entered in the journal,
 * also after trouble with the printer, the power or a file. A bill is paid and saved as a
 * ClosedBill, and TrackQueue_Finish or a started queue then takes it further. The printer's state
 * is set through a file, so a test can hold the queue up and let it go on.
 */
#include "sale/close/DocumentQueue.h"
#include "core/DateTime.h"
#include "journal/reader/Lookup.h"
#include "sale/close/ClosingShop.h"
#include "sale/close/Issue.h"

#include <gtest/gtest.h>

namespace {

// SetPrinter writes the state file of this same port; the two numbers must stay alike.
constexpr int ReceiptPort = 3;

// Paid and handed over, as the sales screen does when its printer is a slow one.
void CloseForQueue(ClosingShop& shop) {
    shop.Sell(PaperShop::Espresso);
    // The queue gets the bill as it is saved, so it has to be paid and given its document before
    // that.
    Bill_PayRest(shop.Keys, PaymentCash);
    shop.Bill.DocumentType = PaperShop::Receipt;
    shop.Bill.EntryTerminal = 1;
    ClosedBill closed(shop.Bill);
    ASSERT_TRUE(closed.Save());
    Track_New(shop.Bill, shop.Entry);
}

// The stream is closed at the end of the statement, so the new state is in the file when this
// returns.
void SetPrinter(const char* state) {
    std::filesystem::create_directories(Root_Folder() + "/host/devices");
    std::ofstream(Root_Folder() + "/host/devices/3.prn.state") << state;
}

} // namespace

TEST(DocumentQueue, SalesWaitForTheirPrinterAndKeepTheirOrder) {
    ClosingShop shop;
    SetPrinter("paper end");
    for (int i = 0; i < 3; i++) CloseForQueue(shop);
    EXPECT_FALSE(TrackQueue_Finish());
    EXPECT_FALSE(TrackQueue_Finish()) << "tried again, and signed once";
    EXPECT_TRUE(TrackQueue_Trouble().View().starts_with("Receipts"));
    EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), 0u);

    shop.Sell(PaperShop::Espresso);
    // The copy includes the closing zero of the text.
    std::ranges::copy("12", shop.Bill.RoomText);
    {
        ClosedBill onRoom(shop.Bill);
        // This bill is saved as printed already, so it need not wait for the printer and may pass
        // the three before it.
        ASSERT_TRUE(onRoom.Save() && onRoom.SavePrinted());
    }
    TrackQueue_Start();
    TrackQueue_Stop();
    EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), 1u) << "who asks for it again must find it";

    SetPrinter("ready");
    EXPECT_TRUE(TrackQueue_Finish());
    EXPECT_TRUE(TrackQueue_Trouble().IsEmpty());
    const std::string paper = PaperShop::Paper(ReceiptPort).Text();
    const size_t first = paper.find("Ticket 1"), second = paper.find("Ticket 2"), third = paper.find("Ticket 3");
    EXPECT_TRUE(first < second && second < third && third != paper.npos);
    EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), 4u);
    // The next number is 4: the three receipts took theirs once, despite the failed attempts.
    EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), 4);
}

// Without it a cancellation would not be signed.
TEST(DocumentQueue, ASaleThatWasJustSignedWhenThePowerWentGetsItsSignatureBack) {
    ClosingShop shop;
    shop.Sell(PaperShop::Espresso);
    Bill_PayRest(shop.Keys, PaymentCash);
    shop.Bill.DocumentType = PaperShop::Receipt;
    {
        ClosedBill closed(shop.Bill);
        // Signed and saved, but not yet printed or in the journal: the state a power cut would
        // leave. The signed bill is kept for comparison.
        ASSERT_TRUE(Document_Sign(closed.Bill, [&] { return closed.Save(); }));
        shop.Bill = closed.Bill;
    }
    ASSERT_TRUE(TrackQueue_Finish());
    const auto sales = JournalList_Fill(Journal::Main, 2);
    ASSERT_EQ(sales.size(), 1u);
    EXPECT_STREQ(sales[0].Bill.ShortSignature, shop.Bill.ShortSignature);
}

TEST(DocumentQueue, ASlowPrinterDoesNotHoldUpTheCounter) {
    ClosingShop shop;
    const auto setType = [](PrinterType type) {
        CPrinterCursor printer;
        printer.Read(PaperShop::ReceiptPrinter);
        printer.Record.Type = type;
        printer.Write();
    };
    setType(PrinterType::FiscalA);
    SetPrinter("off-line");
    ASSERT_TRUE(TrackQueue_Start());
    shop.Sell(PaperShop::Espresso);
    // No with an empty bill means that the queue has taken it over; after a failed close the rows
    // would still be there.
    EXPECT_EQ(shop.Close(), Finalised::No) << "it is still on its way";
    EXPECT_EQ(shop.Bill.RowCount, 0);
    EXPECT_EQ(shop.Event.ClosedTotal, 250);
    EXPECT_FALSE(TrackQueue_IsEmpty());
    TrackQueue_Stop(); // it may be at the bill, with the printer as it was
    setType(PrinterType::Thermal);
    SetPrinter("ready");
    EXPECT_TRUE(TrackQueue_Finish());
    EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), 1u);
    EXPECT_NE(PaperShop::Paper(ReceiptPort).Text().find("Ticket 1"), std::string::npos);
}

TEST(DocumentQueue, WhoHadBookedForTheSameTimeKeepsTheTableAfterAPowerCut) {
    constexpr uint8_t inTurn[] = {5, 40};
    ClosingShop shop;
    // Both parties sit down at table 4 within the same minute, from the same booking, and differ
    // only by the second.
    const auto sitDown = [&](uint8_t second) {
        Clock_SetPacked({.Second = second, .Minute = 5, .Hour = 19, .Day = 15, .Month = 1, .Year = 27});
        ASSERT_TRUE(Track_CreateFromReservation(shop.Bill, {0, 4, 2, 0, 270115, 1900, "Durand"}));
    };
    sitDown(inTurn[0]);
    CloseForQueue(shop);
    sitDown(inTurn[1]);
    ASSERT_TRUE(Track_Save(0, 4, shop.Bill));
    TrackQueue_Start();
    TrackQueue_Stop();
    // Finishing the first party's bill must not remove the table that the second one has open.
    EXPECT_TRUE(Track_Exists(0, 4));
}

TEST(DocumentQueue, ADamagedFileIsPutAsideForThoseBehindIt) {
    ClosingShop shop;
    CloseForQueue(shop);
    CloseForQueue(shop);
    const Path folder = Track_Folder(QueueKind);
    // Overwrites one of the two waiting bills. The name must be the one the queue gives; with any
    // other, both bills would reach the journal and the count below would be 2.
    ASSERT_TRUE(File_Replace(folder + "\\T255_00001.trk", Buffer(100)));
    EXPECT_TRUE(TrackQueue_Finish());
    EXPECT_TRUE(TrackQueue_IsEmpty());
    EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), 1u);
    EXPECT_EQ(Folder_Entries(folder + "\\*.*", Look::Files).size(), 1u) << "still there to be looked at";
}
