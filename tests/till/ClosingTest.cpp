// Bills on their way out: paid, printed, and in the books, as waiter, guest and accountant see them.
#include "till/Till.h"

#include "data/records/Printers.h"
#include "journal/reader/Lookup.h"
#include "paper/PaperStrip.h"
#include "platform/Paths.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/close/DocumentQueue.h"
#include "zones/Screens.h"

#include <fstream>
#include <sstream>

namespace {

constexpr uint32_t Cash = 1, Receipt = 1;

void SignOn(Till& till) {
    till.Type("1234\r");
    ASSERT_EQ(till.Screen(), Screens::Sales);
}

std::string ReceiptPaper() {
    std::ifstream file(Root_Folder() + "/host/devices/receipt.prn", std::ios::binary);
    std::stringstream bytes;
    bytes << file.rdbuf();
    return PaperStrip(bytes.str(), 42).Text();
}

void SetPrinter(const char* state) { std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << state; }

// The search goes on one character after each hit, so overlapping hits count too: "aa" is found
// twice in "aaa".
int Count(const std::string& text, std::string_view part) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) count++;
    return count;
}

TEST(Closing, TheGuestGetsChangeAndAReceipt) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Cappuccino");
        // The amount is typed in cents before the payment key, which takes it as what the guest
        // gave: 1000 less 420 for the cappuccino leaves 580, shown as 5,80.
        for (const char digit : std::string_view("1000")) till.TouchKey(Command::Digit, static_cast<uint8_t>(digit));
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("5,80")); // of ten
        const std::string paper = ReceiptPaper();
        EXPECT_EQ(Count(paper, "Ticket 1/"), 1);
        EXPECT_EQ(Count(paper, "Cappuccino"), 1);
        EXPECT_GE(Count(paper, "5,80"), 1);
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
        // This has to come before the document key, because that key is what prints.
        SetPrinter("paper end");
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Printing ERROR"));
        till.Answer(true);
        // The failed receipt must not close the bill: its 420 are still in hand. When the printer
        // is ready, the same key closes it and leaves no rows, with the ticket on paper just once.
        EXPECT_EQ(till.Records().Bill.RunningTotal, 420);
        SetPrinter("ready");
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        EXPECT_EQ(Count(ReceiptPaper(), "Ticket 1/"), 1);
    });
}

// The power goes while somebody sells as fast as he can.
TEST(Closing, EverySaleEndsInAllBooksOnceWhateverHappensToTheTill) {
    // One folder serves all rounds, so each start has to cope with what the killed till before it
    // left on the disk.
    TillFolder folder;
    const int rounds = getenv("Q7R_LONG") ? 100 : 3;
    for (int i = 0; i < rounds; ++i) {
        // The moment of the kill moves with each round, to hit other steps of a sale. The product
        // is reduced before the sum: rounds 0, 1 and 2 get 1'500'000, 1'577'777 and 1'655'554, and
        // round 7 wraps round to 1'544'439.
        folder.RunAndKill(
            [](Till& till) {
                SignOn(till);
                // This loop has no end of its own; only the kill stops it.
                for (;;) {
                    till.TouchText("Cappuccino");
                    till.TouchKey(Command::Document, Receipt);
                }
            },
            1'500'000 + i * 77'777 % 500'000);
    }
    folder.Run([](Till& till) {
        SignOn(till);
        till.Do([] {
            // A kill can leave closed bills waiting in the queue. They must be through before the
            // journal and the statistics are compared, or the counts could differ without a loss.
            EXPECT_TRUE(TrackQueue_Finish());
            const auto documents = JournalList_Fill(Journal::Main, 10'000);
            const int sales = static_cast<int>(documents.size());
            EXPECT_GT(sales, 0);
            std::set<uint32_t> numbers;
            for (const JournalDocEntry& document : documents) numbers.insert(document.Bill.CloseStamp);
            // A set keeps equal numbers once, so a number given to two documents makes it smaller
            // than the list.
            EXPECT_EQ(numbers.size(), documents.size());
            // The set is sorted, so its last number is the highest. Three documents numbered 1, 2
            // and 4 would pass the check above but fail here, with 4 against 3.
            EXPECT_EQ(*numbers.rbegin(), documents.size()) << "no number is missing";
            const StatFile closed(CSetupList::Of(false).Folder, StatKind::ClosedBills);
            // Each sale is one cappuccino at 420, so a bill booked twice or left out changes both
            // the quantity and the amount.
            EXPECT_EQ(closed.Row(ClosedAtCounter, 0).Quantity(), sales);
            EXPECT_EQ(closed.Row(ClosedAtCounter, 0).Amount(), 420 * sales);
        });
    });
}

} // namespace
