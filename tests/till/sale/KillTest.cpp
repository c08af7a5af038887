// The whole till is killed in the middle of its work, again and again. Each start must find every bill either open
// with its stored rows or closed once.
#include "Eventually.h"
#include "Repeats.h"
#include "till/Books.h"
#include "till/DeadlyDisk.h"
#include "till/Serving.h"
#include "till/TableHand.h"

#include "bill/SaleInHand.h"
#include "bill/TrackIndex.h"
#include "books/BookCheck.h"
#include "core/file/File.h"
#include "customers/cash/CashDesk.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/keys/KeyPages.h"
#include "data/system/SetupEdit.h"
#include "fiscal/Nf525.h"
#include "fiscal/crypto/NfCrypto.h"
#include "history/DocumentActions.h"
#include "history/ListedDocuments.h"
#include "journal/reader/Lookup.h"

#include <csignal>
#include <fstream>
#include <sys/mman.h>

namespace {

// What the waiter has begun, and what he saw done. The till may have done the one between them.
struct Tally {
    int Begun = 0, Done = 0;

    // Begun goes up before the work and Done after it. A kill in between leaves Begun one ahead,
    // which is the one piece of work whose outcome nobody can know.
    void Count(const std::function<void()>& work) {
        Begun++;
        work();
        Done++;
    }
    // With 5 begun and 4 done, 4 and 5 are both right, 3 means that a finished sale is gone and 6
    // that one was booked twice. Both counters then start from what was found, so a doubt does not
    // last beyond one kill.
    void Settle(int64_t found) {
        EXPECT_GE(found, Done) << "lost";
        EXPECT_LE(found, Begun) << "counted twice";
        Begun = Done = static_cast<int>(found);
    }
};

// Lives in memory that the killed tills share with the test, so its state must be plain values: a
// pointer to a till's own heap would mean nothing to the next one.
class Evening {
public:
    // One pass sells 420 at the counter and 2 x 460 at table 4. The documents for the table are
    // not tallied, as they change nothing about what was ordered.
    void Work(Till& till) {
        AtCounter.Count([&] {
            till.TouchText("Cappuccino");
            till.TouchKey(Command::Document, ReceiptDocument);
        });
        // Each round is tallied alone, so a kill leaves at most one of them in doubt.
        for (int round = 0; round < 2; round++) {
            AtTable.Count([&] {
                GoToTable(till);
                till.TouchText("Café viennois");
                till.TouchKey(Command::Done);
            });
        }
        for (const uint32_t document : {PreBillDocument, ReceiptDocument}) {
            GoToTable(till);
            till.TouchKey(Command::Document, document);
        }
    }

    void Check(Till& till) {
        till.Type("1234\r");
        // A reference, not a copy: after Done below it shows what the till then has in hand, and
        // the sums rely on that.
        const TrackRecord& inHand = till.Records().Bill; // as when the power went
        if (IsTableBill(inHand)) till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        books.ExpectTotals(books.Signed);
        till.Do([&] {
            // Rows in hand that are not saved yet are in no stored total, so they have to be added
            // by hand.
            int64_t notStored = 0;
            for (const TrackRow& row : Rows(inHand)) notStored += row.Saved ? 0 : +row.Amount;
            int64_t atCounter = notStored; // or paid, or waiting because the bar has heard of it
            // The price tells whose bill it was: 840 % 420 is 0, but 920 % 420 is 80, so 920 was
            // paid at the table. The two prices first meet at 9660, which would be 21 rounds on
            // one bill.
            for (const int64_t total : books.Signed)
                if (total % Cappuccino == 0) atCounter += total;
            for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds))
                if (IsWaitingSale(open.Number)) atCounter += open.RunningTotal;
            EXPECT_EQ(atCounter % Cappuccino, 0);
            AtCounter.Settle(atCounter / Cappuccino);
            // What remains for the table once the counter's share is taken out. With 420 and 920
            // paid, 460 open and an unsaved 420 in hand, the counter has 840, and 1340 + 420 - 840
            // + 460 = 1380, three rounds of 460.
            const int64_t ordered = books.Paid + notStored - atCounter + TrackIndex_Totals(AllKinds).Total;
            EXPECT_EQ(ordered % Viennois, 0);
            AtTable.Settle(ordered / Viennois);
            std::set<uint32_t> numbers;
            // Inserting a number that the set already has gives false, so a repeated one fails
            // here.
            for (const JournalDocEntry& document : JournalList_Fill(Journal::Main, 1000))
                EXPECT_TRUE(numbers.insert(document.Bill.CloseStamp).second) << "a number was used twice";
            // A file that cannot be read is checked as an empty one.
            const Buffer file = File_Read(Nf525_Path(NfFolder::Live, "Fiscal.csv")).value_or(Buffer());
            EXPECT_EQ(BookCheck(NfCrypto_GetPublicKeyPem160().View()).Faults(std::string(file.begin(), file.end())),
                      std::vector<std::string>());
        });
    }

    // Set by the till's process and read by the test after the kill, since a failed expectation in
    // the killed process does not reach the test by itself.
    bool Failed = false;

private:
    // Check divides by these prices, so they must be those of the two items that Work sells.
    static constexpr int32_t Cappuccino = 420, Viennois = 460;
    static constexpr uint32_t ReceiptDocument = 1, PreBillDocument = 2;

    static void GoToTable(Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Track, 4);
    }

    Tally AtCounter, AtTable;
};

constexpr int Terminals = 10;    // they share the kills, and run side by side
constexpr int StepsOfWork = 200; // more than one Evening::Work takes

// Kills the till at the first flush after the printer's file has appeared. The file must not exist
// when the object is made, or the kill comes before the paper.
class PowerGoesAfterPaper : public Disk {
public:
    explicit PowerGoesAfterPaper(const char* printer) : Printer(printer) { Disk_Use(this); }
    int Flush(int file) override {
        // SIGKILL cannot be caught, so no destructor runs and this flush is not carried out: what
        // it was to secure is cut off at the moment when the paper is already out.
        if (std::ifstream(Root_Folder() + "/host/devices/" + Printer)) raise(SIGKILL);
        return Disk::Flush(file);
    }

private:
    const std::string Printer;
};

// Or a discount that a waiter gives them then would not be told as late.
TEST(KilledAtPreBill, ItsGuestsKnowWhatTheyOwe) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        till.Type("1234\r");
        Table_Order(till, 5, {"Cappuccino"});
        Table_Touch(till, 5);
        // Installed after the table was ordered and opened, so only the pre-bill's own flushes can
        // end the run.
        const PowerGoesAfterPaper disk("receipt.prn");
        till.TouchKey(Command::Document, Serving::PreBill);
        // Ends the run in the expected way also if no flush followed the paper.
        raise(SIGKILL);
    });
    // A table that is not stored gives an empty header, which fails here as not provisional.
    folder.Run([](Till& till) { EXPECT_TRUE(Table_Stored(till, 5).value_or(TrackHeader{}).Provisional); });
}

// At each step that the disk makes for the key, one after the other.
void CutPowerDuring(Command key, void (*prepare)(Till&), void (*check)(Till&)) {
    bool isOver = false;
    // Starts of 4 and strides of 8 try the steps 4, 12, 20 and so on; 0 and 1 try them one by one.
    // The loop ends with the first number of steps that outlasts the key's work, and that case is
    // checked as well.
    for (int step = Repeats(4, 0); !isOver; step += Repeats(8, 1)) {
        SCOPED_TRACE(step);
        TillFolder folder;
        const std::string end = folder.Root + "/end";
        folder.RunUntilKilled([&](Till& till) {
            till.Type("1234\r");
            prepare(till);
            // Made after prepare, so the steps are counted from the key on and the preparation is
            // not cut.
            const DeadlyDisk disk(step);
            till.TouchKey(key);
            // Reached only if the key finished before the fatal step. The temporary stream is
            // closed before the kill, so the file is there for the test to find.
            std::ofstream(end) << step;
            raise(SIGKILL);
        });
        folder.Run([&](Till& till) {
            till.Type("1234\r");
            check(till);
        });
        isOver = std::ifstream(end).good();
    }
}

// Else the bar makes what nobody has ordered any more.
TEST(KilledAtVoiding, TheBarHasHeardOfItOrSomebodyIsAskedToTellIt) {
    const auto prepare = [](Till& till) {
        Table_Order(till, 5, {"Cappuccino"});
        Table_Touch(till, 5);
        till.TouchAt({150, 49});
    };
    CutPowerDuring(Command::Clear, prepare, [](Till& till) {
        const bool isOpen = Table_Total(till, 5) != 0, isTold = Books_Of(till).Bar.size() > 1;
        // Three outcomes are right: the table is still open, the bar has a second slip beside the
        // order, or a message asks for help. The wait for the message begins only if the first two
        // are false.
        EXPECT_TRUE(isOpen || isTold || Eventually([&] { return till.Shows("Bar, tell the people there"); }));
    });
}

// Else its guests wait for ever.
TEST(KilledAtOrdering, TheBarHasHeardOfItOrTheTillSaysThatItHasNot) {
    const auto prepare = [](Till& till) {
        Table_Touch(till, 5);
        till.TouchText("Cappuccino");
        // The sale is stored before the disk becomes deadly, so cuts at the Done key meet a sale
        // that a start can find.
        till.Do([] { SaleInHand_Write(); });
    };
    CutPowerDuring(Command::Done, prepare, [](Till& till) {
        const bool isInHand = till.Records().Bill.Number == 5;
        // Still in hand, or already on the bar's paper: in both cases nothing is lost and no
        // message is due.
        if (isInHand || !Books_Of(till).Bar.empty()) return;
        EXPECT_TRUE(Eventually([&] { return till.Shows("KP Printing Failure Bar"); }));
        Table_Touch(till, 5);
        till.TouchKey(Command::Done);
        // After the warning, sending the table again must bring the bar one slip, not none and not
        // two.
        EXPECT_EQ(Books_Of(till).Bar.size(), 1u);
    });
}

// Else it is made twice.
TEST(KilledAtOrdering, TheBarReadsThatItMayHaveTheOrder) {
    for (const bool isAtTable : {true, false}) {
        SCOPED_TRACE(isAtTable);
        const auto end = [=](Till& till) {
            isAtTable ? till.TouchKey(Command::Done) : till.TouchKey(Command::Document, Serving::Receipt);
        };
        TillFolder folder;
        folder.RunUntilKilled([=](Till& till) {
            // Set so that a sale at the counter goes to the bar as well, as the second pass needs.
            till.Do([] { SetupEdit()->PrintingOnCounter = 1; });
            Serving waiter(till);
            if (isAtTable) waiter.OpenTable("5");
            waiter.Sell("Coffee", "Cappuccino");
            const PowerGoesAfterPaper disk("bar.prn");
            end(till);
            raise(SIGKILL);
        });
        folder.Run([=](Till& till) {
            Serving waiter(till);
            // A table has to be opened again, while the counter's sale is expected in hand right
            // after the start.
            if (isAtTable) waiter.OpenTable("5");
            end(till);
            waiter.OpenTable("6");
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Done);
            const std::vector<std::string> orders = Books_Of(till).Bar;
            ASSERT_EQ(orders.size(), 3u);
            // Slip 0 came out before the kill, 1 is the same order sent again and must carry the
            // mark, and 2 is a new order for table 6 that must not.
            for (size_t i = 0; i < 3; i++)
                EXPECT_EQ(orders[i].find("REPRINT ?") != std::string::npos, i == 1) << orders[i];
        });
    }
}

TEST(KilledAfterAGift, TheGuestStillNeedNotPayForIt) {
    constexpr Point onTheHouse{575, 125};
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const char* item : {"Noisette", "Cappuccino"}) waiter.Sell("Coffee", item);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.TouchLine(0);
        waiter.Post(Command::Offer);
        till.TouchAt(onTheHouse);
        EXPECT_EQ(waiter.Bill().RunningTotal, 420);
        till.LosePower();
    });
    folder.Run([](Till& till) { EXPECT_EQ(Serving(till).Bill().RunningTotal, 420); });
}

// Kills the till at one of two moments of a slip: when the file that remembers it is to be removed
// after printing, or earlier, around the booking of its money.
class PowerGoesAtASlip : public Disk {
public:
    explicit PowerGoesAtASlip(bool isPrinted) : IsPrinted(isPrinted) { Disk_Use(this); }
    int Remove(std::string_view path) override {
        if (path.ends_with(IsPrinted ? "Slip.bin" : "Cancel.bin")) raise(SIGKILL);
        return Disk::Remove(path);
    }
    int Rename(std::string_view from, std::string_view to) override {
        // Notes counts only renames to this file, and only in the earlier case, because the
        // conditions before it stop the evaluation. The kill comes in place of the second such
        // rename.
        if (!IsPrinted && to.ends_with("Money.bin") && ++Notes == 2) raise(SIGKILL); // it is booked
        return Disk::Rename(from, to);
    }

private:
    const bool IsPrinted; // else its money is still being booked
    int Notes = 0;
};

TEST(KilledAtASlip, TheNextStartNamesWhatWasBookedAndMayHaveNoPaper) {
    const std::pair<void (*)(), const char*> slips[] = {
        {[] { CashInOut_Record(1, -1500, 3); }, "Perhaps not printed : EUR -15,00"},
        {[] { Document_TakeBack(JournalDocList_Load(Journal::Main).at(0), 1); },
         "Perhaps not printed : Canceled Receipt 1"}};
    // i / 2 picks the slip and i % 2 the moment, so 0 and 1 are the cash taken out and 2 and 3 the
    // canceled receipt, first booked and then printed.
    for (int i = 0; i < 4; i++) {
        const auto [print, told] = slips[i / 2];
        const bool isPrinted = i % 2;
        SCOPED_TRACE(testing::Message() << told << (isPrinted ? ", printed" : ", booked"));
        TillFolder folder;
        folder.RunUntilKilled([=](Till& till) {
            Serving(till).Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till);
            // No kill of the test's own follows the slip here, so the run has to be ended by this
            // disk.
            const PowerGoesAtASlip disk(isPrinted);
            till.Do([=] { print(); });
        });
        folder.Run([=](Till& till) { EXPECT_TRUE(Eventually([&] { return till.Shows(told); })); });
    }
}

TEST(KilledAtASlip, TheNextStartTellsWhoMayHaveNoTicketToFetchWhatHeHasPaid) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        till.Do([] { SetupEdit()->DovovoTicket = 1; });
        Serving(till).Sell("Coffee", "Cappuccino");
        const PowerGoesAtASlip disk(true);
        till.TouchKey(Command::Document, Serving::Receipt);
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        EXPECT_TRUE(Eventually([&] { return till.Shows("Perhaps not printed : Counter EUR 4,20"); }));
    });
}

class Killed : public testing::TestWithParam<int> {};

// The parameter is the seed, so a terminal that fails repeats the same kill steps when it is run
// again.
TEST_P(Killed, EveryBillIsStillOpenOrClosedOnce) {
    TillFolder folder;
    // Shared, so that what a killed till has tallied is still there for the test and for the next
    // till.
    void* shared = mmap(nullptr, sizeof(Evening), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Evening& evening = *new (shared) Evening; // outlives the tills
    std::mt19937 random(static_cast<unsigned>(GetParam()));
    // The kills are divided among the 10 terminals: 50 give 5 to each, 1000 give 100.
    for (int kills = Repeats(50, 1000) / Terminals; kills > 0; kills--) {
        const int steps = static_cast<int>(random() % StepsOfWork);
        folder.RunUntilKilled([&](Till& till) {
            // Checked before the deadly disk is made: the books are settled in peace, and the
            // tallies start even before new work begins.
            evening.Check(till);
            const DeadlyDisk disk(steps);
            while (!(evening.Failed = HasFailure())) evening.Work(till);
            raise(SIGKILL);
        });
        ASSERT_FALSE(evening.Failed) << "before the kill at step " << steps;
    }
    // The last kill is checked too, by a start that nobody interrupts.
    folder.Run([&](Till& till) { evening.Check(till); });
    munmap(shared, sizeof(Evening));
}

INSTANTIATE_TEST_SUITE_P(Till, Killed, testing::Range(0, Terminals));

} // namespace
