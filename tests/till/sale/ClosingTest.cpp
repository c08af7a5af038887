// Bills on their way out: paid, printed, and in the books, as waiter, guest and accountant see them.
#include "till/Till.h"

#include "data/bill/Rows.h"
#include "data/keys/KeyPages.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Printers.h"
#include "fiscal/store/DocumentStore.h"
#include "journal/reader/Lookup.h"
#include "paper/PaperStrip.h"
#include "platform/Paths.h"
#include "zones/Screens.h"

#include <fstream>
#include <sstream>

namespace {

// The first two are numbers for the payment key, the last two for the document key. Cash and
// Receipt are both 1, so the command that goes with the number tells them apart.
constexpr uint32_t Cash = 1, Card = 3, Receipt = 1, PreBill = 2;

// A failed ASSERT leaves just this function, so the calling test would go on with a till that is
// not on its sales screen.
void SignOn(Till& till) {
    till.Type("1234\r");
    ASSERT_EQ(till.Screen(), Screens::Sales);
}

// Reads the whole file, so a count takes in what earlier steps of the same test have printed. A
// file that is not there gives an empty text, in which Count finds nothing.
std::string FromDevice(const char* file) {
    std::ifstream device(Root_Folder() + "/host/devices/" + file, std::ios::binary);
    std::stringstream bytes;
    bytes << device.rdbuf();
    return bytes.str();
}

std::string ReceiptPaper() { return PaperStrip(FromDevice("receipt.prn"), 42).Text(); }

// The stream is closed at the end of the statement, so the new state is in the file before the
// next key is touched.
void SetPrinter(const char* state) { std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << state; }

// After a match the search goes on one character further and not behind the match, so overlapping
// ones count too: "aa" is found twice in "aaa".
int Count(const std::string& text, std::string_view part) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) count++;
    return count;
}

int DrawerOpened() { return Count(FromDevice("events.txt"), "line 3 high"); }

TEST(Closing, TheGuestGetsChangeAndAReceipt) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Cappuccino");
        // The guest's ten euros are typed before the payment key: 1000 - 420 leaves the 5,80 of
        // change.
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("5,80")); // of ten
        const std::string paper = ReceiptPaper();
        EXPECT_EQ(Count(paper, "Ticket 1/"), 1);
        EXPECT_EQ(Count(paper, "Cappuccino"), 1);
        EXPECT_GE(Count(paper, "5,80"), 1);
        EXPECT_EQ(DrawerOpened(), 1);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Payment, Card);
        till.TouchKey(Command::Document, Receipt);
        // The file of events still holds the opening for the cash sale, so an unchanged 1 means
        // that the card has opened nothing.
        EXPECT_EQ(DrawerOpened(), 1) << "a card needs no change";
    });
}

TEST(Closing, WithoutPaperTheSaleWaits) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPrinterCursor printer;
            printer.Read(FirstDocumentPrinter);
            printer.Record.NoCheck = 0;
            printer.Write();
        });
        SignOn(till);
        till.TouchText("Cappuccino");
        SetPrinter("paper end");
        // No payment has been chosen yet. This attempt fails, and it must leave neither a printed
        // ticket nor a cash payment behind, as the bill is paid by card below.
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Printing ERROR"));
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 420);
        till.TouchText("Noisette");
        // 420 + 210: the bill is still open after the failure and takes another item.
        EXPECT_EQ(till.Records().Bill.RunningTotal, 630);
        SetPrinter("ready");
        till.TouchKey(Command::Payment, Card); // the guest has thought of it meanwhile
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        const std::string paper = ReceiptPaper();
        EXPECT_EQ(Count(paper, "Ticket 1/"), 1);
        EXPECT_EQ(Count(paper, "Card  "), 1) << paper;
        EXPECT_EQ(Count(paper, "Cash  "), 0) << paper;
        till.Do([] {
            const auto sold = JournalList_Fill(Journal::Main, 1).at(0).Bill;
            const int payment = FindRow(sold, RowTypes{RowType::Payment});
            // Without a payment row the index is below zero and must not reach Row.
            ASSERT_GE(payment, 0);
            EXPECT_EQ(sold.Row[payment].Item, Card);
        });
    });
}

TEST(Closing, AVoucherIsChosenFromTheList) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Cappuccino");
        till.Type("500");
        till.TouchKey(Command::MealVoucher);
        till.TouchText("Meal voucher");
        // 500 are paid for 420, and the 80 too much become a tip instead of change.
        EXPECT_EQ(till.Records().Bill.PaidTotal, 500);
        EXPECT_TRUE(till.Shows("Tips") && till.Shows("0,80"));
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(Count(ReceiptPaper(), "Meal voucher"), 1);
    });
}

void OpenTable(Till& till, uint32_t table) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Track, table);
}

TEST(Closing, ThePreBillJoinsTheRoundsOfOneDrink) {
    constexpr uint32_t table = 4;
    TillFolder().Run([](Till& till) {
        SignOn(till);
        // The first round ends with Done, the second with the pre-bill, so equal drinks stand in
        // separate rows of the bill. On paper two of 420 must be one line of 8,40, and with two of
        // 210 the sum is 12,60.
        for (const Command end : {Command::Done, Command::Document}) {
            OpenTable(till, table);
            till.TouchKey(Command::Item, 105);
            till.TouchKey(Command::Item, 103);
            till.TouchKey(end, end == Command::Done ? Till::AnyOf : PreBill);
        }
        OpenTable(till, table);
        EXPECT_GE(till.Records().Bill.RowCount, 4) << "the bill itself keeps its rounds";
        const std::string paper = ReceiptPaper();
        EXPECT_EQ(Count(paper, "Cappuccino"), 1) << paper;
        EXPECT_EQ(Count(paper, "8,40"), 1) << paper;
        EXPECT_GE(Count(paper, "12,60"), 1) << paper;
    });
}

TEST(Closing, PreBillsAreSignedButAreNoTurnover) {
    constexpr uint32_t table = 4;
    TillFolder().Run([](Till& till) {
        SignOn(till);
        OpenTable(till, table);
        till.TouchKey(Command::Item, 105);
        for (const uint32_t document : {PreBill, PreBill, Receipt}) {
            till.TouchKey(Command::Document, document);
            // The table is opened anew for the next document. After the receipt this finds it
            // paid.
            OpenTable(till, table);
        }
        std::string types;
        till.Do([&] {
            FiscalDocuments_Walk([&](const DocumentLines& document) {
                // The letters are appended in the order of the walk, so the one comparison below
                // checks the types, their number and their order.
                if (document.Kind() == FiscalKind::Sale) types += document.Fields()[FiscalColumn::DocumentType];
                return true;
            });
        });
        EXPECT_EQ(types, "NNT");
    });
}

TEST(Closing, TheThirdCappuccinoIsFree) {
    TillFolder folder;
    // The promotion is stored in a run of its own, so the sale meets it after a fresh start on the
    // same folder.
    folder.Run([](Till& till) {
        till.Do([] {
            CPromotionCursor promotion;
            promotion.Record = {"Third one free", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            // The rule is saved only if the promotion's record could be written.
            ASSERT_TRUE(promotion.Write(1) && PromotionRules_Save({PromotionRule_Parse("1;L;P105Q=3;Om1;").value()}));
        });
    });
    folder.Run([](Till& till) {
        SignOn(till);
        for (int cup = 0; cup < 3; cup++) till.TouchKey(Command::Item, 105);
        till.TouchKey(Command::Payment, Card);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        const std::string paper = ReceiptPaper();
        EXPECT_EQ(Count(paper, "Third one free"), 1) << paper;
        // 3 x 420 = 1260, less one cup of 420, leaves 840.
        EXPECT_GE(Count(paper, "8,40"), 2) << paper;
    });
}

TEST(Closing, ATableIsOrderedInTheEveningAndPaidAfterARestart) {
    constexpr uint32_t table = 4;
    TillFolder folder;
    folder.Run([](Till& till) {
        SignOn(till);
        OpenTable(till, table);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Done);
    });
    // A second run on the same folder is the restart: table 4 has to come from what the first run
    // stored.
    folder.Run([](Till& till) {
        SignOn(till);
        OpenTable(till, table);
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, PreBill);
        OpenTable(till, table);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 630);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        const std::string paper = ReceiptPaper();
        EXPECT_EQ(Count(paper, "TICKET"), 1);
        EXPECT_EQ(Count(paper, "ADDITION"), 1);
        // Both papers are in one file, so this counts the 420 + 210 of the pre-bill and of the
        // receipt together.
        EXPECT_EQ(Count(paper, "6,30"), 3);
        EXPECT_EQ(Count(FromDevice("bar.prn"), "Cappuccino"), 1) << "ordered once";
        OpenTable(till, table);
        EXPECT_EQ(till.Records().Bill.RowCount, 0) << "for the next guests";
    });
}

} // namespace
