// Printers that fail while somebody sells: the waiter hears which one and why, and everything is printed once.
#include "Eventually.h"
#include "till/Books.h"
#include "till/PaperEnds.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Till.h"
#include "till/reports/Manager.h"

#include "bill/TrackIndex.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowSearch.h"
#include "data/keys/KeyPages.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/Screen.h"
#include "paper/PaperStrip.h"
#include "platform/Paths.h"
#include "zones/OpenTracksZones.h"
#include "zones/Screens.h"

#include <csignal>
#include <fstream>
#include <sstream>

namespace {

// Drives a till through sales while one of its printers is in trouble, and checks the message
// shown, the bill that remains and the number of sheets printed. A printer is a pair of files in
// the device folder: its output is collected in a .prn file, and the word written into the
// .prn.state file beside it sets its state. A test sets a state, touches keys, answers the message
// and reads the printed files back. Tests with several runs share one folder, so a later run finds
// what an earlier one had stored and printed before it was killed.
constexpr uint32_t Receipt = 1;

// Asks for the root folder at each call, so no path is carried over from the folder of one test to
// that of the next.
std::string InDevices(const std::string& file) { return Root_Folder() + "/host/devices/" + file; }

// Reads the whole output of a printer and lets PaperStrip cut it into sheets. The count covers
// everything since the folder was made, also what earlier runs in the same folder printed. A file
// that can't be opened leaves the stream empty.
size_t SheetsOf(const std::string& printer) {
    std::ifstream file(InDevices(printer + ".prn"), std::ios::binary);
    std::stringstream bytes;
    bytes << file.rdbuf();
    return PaperStrip(bytes.str(), 42).Sheets().size();
}

// Goes through four failures with one and the same bill. A failed attempt must leave the 4,20 on
// the bill, and when both printers are ready again a single touch prints one receipt and one
// order. A sheet left over from a failed attempt would raise one of the two counts.
TEST(Printers, AreNamedWithTheirTroubleAndPrintAllOnceLater) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Cappuccino");
        const std::tuple<const char*, const char*, const char*> troubles[] = {
            {"receipt", "paper end", "Receipt: no paper"},
            {"receipt", "cover open", "Receipt: cover open"},
            {"bar", "paper end", "Bar: no paper"},
            {"bar", "off-line", "Bar: off-line"},
        };
        for (const auto& [printer, state, shown] : troubles) {
            // The stream is a temporary, so the file is written and closed at the end of this
            // statement, before the key below makes the till look at the printer.
            std::ofstream(InDevices(std::string(printer) + ".prn.state")) << state;
            till.TouchKey(Command::Document, Receipt);
            EXPECT_TRUE(till.Shows(shown)) << shown;
            till.Answer(true);
            EXPECT_EQ(till.Records().Bill.RunningTotal, 420);
            // Puts the printer right before the next round, so that just one of them is in trouble
            // at a time and the text shown belongs to it.
            std::ofstream(InDevices(std::string(printer) + ".prn.state")) << "ready";
        }
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        EXPECT_EQ(SheetsOf("receipt"), 1u);
        EXPECT_EQ(SheetsOf("bar"), 1u);
    });
}

// Makes change come out as a bonus ticket: 10,00 paid by card for 4,20 gives a slip of 5,80. The
// payment is read before it is written, so its other fields keep their values. It changes the
// till's data, so the tests run it through Do.
void GiveChangeAsSlips() {
    SetupEdit()->BonusTicket = 2;
    CPaymentCursor voucher;
    EXPECT_TRUE(voucher.Read(PaymentCard));
    voucher.Record.Company = 1;
    EXPECT_TRUE(voucher.Write(PaymentCard));
}

// Waiter 2 orders, and in the second round another one asks for the receipt. Neither failed
// receipt may pass the table on: the stored header has to name waiter 2 both times.
TEST(Printers, ATableWhoseReceiptFailsIsStillItsWaiters) {
    TillFolder().Run([](Till& till) {
        for (const char* code : {"2222", "1234"}) { // who orders, and who takes the money
            Serving waiter(till, code);
            waiter.OpenTable("5");
            // The first round finds table 5 empty and orders. The second finds that coffee there
            // and must not add another one.
            if (waiter.Bill().RowCount == 0) waiter.Sell("Coffee", "Cappuccino");
            std::ofstream(InDevices("receipt.prn.state")) << "paper end";
            till.TouchKey(Command::Document, Receipt);
            till.Answer(true);
            till.TouchKey(Command::Done);
            // A table that is not stored gives a default header here, so the comparison can fail
            // with a message instead of reading an empty optional.
            EXPECT_EQ(Table_Stored(till, 5).value_or(TrackHeader{}).Waiter, 2);
            waiter.Post(Command::Operator);
        }
    });
}

// The guest's change is on it.
TEST(Printers, AChangeSlipThatFindsNoPaperIsTold) {
    TillFolder().Run([](Till& till) {
        till.Do(GiveChangeAsSlips);
        till.Type("1234\r");
        till.TouchText("Cappuccino");
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, PaymentCard);
        // Set up after the payment and before the document key, so that the trouble falls on the
        // printing below. The change is 10,00 - 4,20 = 5,80, and the message has to name that sum,
        // because the guest holds no slip for it.
        const PaperEnds withTheReceipt;
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Bonus Ticket 5,80")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RowCount, 0) << "it is paid";
    });
}

// The card payment of 10,00 would leave 5,80 as change from one cappuccino. The receipt fails, two
// more are ordered, and now 12,60 is due, more than was paid. A slip for the old change would give
// the guest money that he has since spent.
TEST(Printers, WhoOrdersMoreWhileThePaperIsChangedGetsNoSlipForWhatHeHasSpent) {
    TillFolder().Run([](Till& till) {
        till.Do(GiveChangeAsSlips);
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, PaymentCard);
        {
            const PaperEnds withTheOrder("bar");
            till.TouchKey(Command::Document, Receipt);
            EXPECT_TRUE(till.Shows("Receipt: no paper"));
            till.Answer(true);
        }
        std::ofstream(InDevices("receipt.prn.state")) << "ready";
        waiter.Sell("Coffee", "Cappuccino", "2");
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        // A change slip would be counted here as a second paper. The sum below is 3 x 4,20 =
        // 12,60.
        EXPECT_EQ(books.Receipts.size(), 1u) << books.Receipts.back();
        EXPECT_EQ(books.Paid, 3 * 420);
    });
}

// The bar has made the drinks: nobody gets them for nothing because the power went.
TEST(Printers, ASaleThatTheBarHasMadeWaitsToBePaid) {
    TillFolder folder;
    constexpr const char* mayNotVoid = "3333\r";
    // The first run stops after the bar has its order and the receipt has failed. The order must
    // be on disk by then and the cash must not, as the guest takes his money back. The second run
    // therefore finds 4,20 to pay and nothing paid, and the third finds an empty bill.
    folder.RunUntilKilled([](Till& till) {
        till.Type(mayNotVoid);
        till.TouchText("Cappuccino");
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, Serving::Cash);
        const PaperEnds withTheOrder("bar");
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Receipt: no paper")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        till.Do([&] {
            TrackRecord& bill = till.Records().Bill;
            const int money = FindRow(bill, RowTypes{RowType::Payment});
            // FindRow gives a negative index when there is no such row. That is tested first, so
            // Row_IsStored is not asked about a row that doesn't exist.
            EXPECT_FALSE(money < 0 || Row_IsStored(bill, money)) << "the guest takes it back";
            EXPECT_TRUE(Row_IsStored(bill, 0));
        });
        // SIGKILL can't be caught, so no destructor or exit handler gets a chance to save
        // anything. The next run sees just what had already been written.
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        std::ofstream(InDevices("receipt.prn.state")) << "ready";
        till.Type(mayNotVoid);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 420);
        EXPECT_EQ(till.Records().Bill.PaidTotal, 0);
        till.TouchKey(Command::Document, Receipt);
        // The bar's one sheet dates from the first run. A second one would mean that the order was
        // sent again together with the receipt.
        EXPECT_EQ(SheetsOf("bar"), 1u);
        EXPECT_EQ(SheetsOf("receipt"), 1u);
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        EXPECT_EQ(till.Records().Bill.RowCount, 0) << "it is paid";
    });
}

// Tries the receipt of a seat twice. The first attempt reaches the bar and then finds no paper for
// the receipt. The second must remember that the drink is ordered and print the receipt alone,
// which leaves one sheet on each printer.
TEST(Printers, WhatTheBarHasMadeForASeatIsNotOrderedAgain) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Receipt; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Seat);
        {
            const PaperEnds withTheOrder("bar");
            till.TouchKey(Command::Seat);
            EXPECT_TRUE(till.Shows("Receipt: no paper")) << testing::PrintToString(till.Texts());
            till.Answer(true);
        }
        std::ofstream(InDevices("receipt.prn.state")) << "ready";
        till.TouchKey(Command::Seat);
        EXPECT_EQ(SheetsOf("receipt"), 1u);
        EXPECT_EQ(SheetsOf("bar"), 1u);
    });
}

TEST(Printers, WhatTheBarHasMadeForASeatWaitsToBePaid) {
    TillFolder folder;
    // Is killed while the message about the receipt is still unanswered, so the order for the seat
    // must have been stored before the message appeared.
    folder.RunUntilKilled([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Receipt; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Seat);
        const PaperEnds withTheOrder("bar");
        till.TouchKey(Command::Seat);
        EXPECT_TRUE(till.Shows("Receipt: no paper")) << testing::PrintToString(till.Texts());
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        std::ofstream(InDevices("receipt.prn.state")) << "ready";
        till.Do([] { SetupEdit()->BistrotDocument = Receipt; });
        Serving waiter(till);
        till.Do([&] {
            // The kind has to be set before the screen is opened, because the list of open bills
            // that follows is meant to show those of this kind. The killed run left its seat there
            // as 1001.
            till.Records().Event.TrackKind = HotelKind;
            Screen_GoTo(till.Records().Event, Screens::OpenTracks);
        });
        till.TouchText("1001");
        till.TouchButton(OpenTracksZones::Open);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 420);
        waiter.Function(Command::Seat);
        EXPECT_EQ(SheetsOf("receipt"), 1u);
        EXPECT_EQ(SheetsOf("bar"), 1u);
        // With the receipt printed, the stored bill must be gone, or the drink could be charged a
        // second time.
        till.Do([] { EXPECT_EQ(TrackIndex_Count(HotelKind), 0) << "all have paid"; });
    });
}

// Here the order goes out with a failed receipt first, and the kill comes after the change to
// seats. By then the 4,20 must have moved to a bill of the seats' kind. The waiter who signs in
// afterwards starts with an empty bill, so the sale does not stand in two places.
TEST(Printers, ASaleThatTheBarHasMadeWaitsForItsGuestsToPayOneByOne) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Receipt; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        {
            const PaperEnds withTheOrder("bar");
            till.TouchKey(Command::Document, Receipt);
            till.Answer(true);
        }
        waiter.Function(Command::Seat);
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        till.Do([] { EXPECT_EQ(TrackIndex_Totals(HotelKind).Total, 420); });
        till.Type("1234\r");
        EXPECT_EQ(till.Records().Bill.RowCount, 0) << "it is a bill of its own now";
    });
}

TEST(Printers, WhatIsTakenBackGoesToTheStandIn) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPrinterCursor printer;
            EXPECT_TRUE(printer.Read(FirstDocumentPrinter));
            printer.Record.BackupPrinter = 2; // the bar's
            EXPECT_TRUE(printer.Write());
        });
        std::ofstream(InDevices("receipt.prn.state")) << "off-line";
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Receipt);
        waiter.Cancel("4,20");
        EXPECT_EQ(SheetsOf("bar"), 3u) << "an order, a receipt, and what cancels it";
    });
}

TEST(Printers, TheDayEndsOnTheStandIn) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPrinterCursor printer;
            // In a test body the bare name Setup finds a member that GoogleTest's own Test class
            // declares to catch misspellings of SetUp. The two colons reach the till's function.
            EXPECT_TRUE(printer.Read(::Setup().ReportPrinter));
            printer.Record.BackupPrinter = 1; // the kitchen's
            EXPECT_TRUE(printer.Write());
        });
        // The sale comes before the printer goes off-line, so the two sheets counted at the
        // kitchen are those of the closing.
        SellCappuccinos(till, 1);
        std::ofstream(InDevices("receipt.prn.state")) << "off-line";
        OpenReportMenu(till);
        ClosePeriod(till);
        EXPECT_EQ(SheetsOf("kitchen"), 2u) << "the report, and that the day is closed";
    });
}

// Two ways to take a sale back, with two outcomes. A receipt that is opened again comes back to
// the table with its 4,20 although its paper fails. A refund that can't be printed must not happen
// at all, which shows in a document counter that stands still.
TEST(Printers, WhoTakesASaleBackHearsThatItsPaperIsMissing) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Receipt);
        std::ofstream(InDevices("receipt.prn.state")) << "off-line";
        waiter.Reopen("4,20", "7");
        EXPECT_TRUE(till.Shows("Receipt: off-line")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 420);
        till.TouchKey(Command::Done);

        waiter.Sell("Coffee", "Noisette");
        // Fetches the counter through Do and hands it out by reference. That works because Do has
        // run the function by the time it returns.
        const auto nextNumber = [&] {
            int next = 0;
            till.Do([&] { next = static_cast<int>(DocCounters_Get(Receipt)); });
            return next;
        };
        const int before = nextNumber();
        waiter.Function(Command::Refund);
        EXPECT_TRUE(till.Shows("Receipt: off-line")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        EXPECT_EQ(nextNumber(), before) << "the guest has no money back";
    });
}

// Whoever moves a table hears that the bar doesn't know of it.
TEST(Printers, AMoveThatTheKitchenDoesNotHearOfIsTold) {
    TillFolder().Run([](Till& till) {
        // Goes to the room page first, as the table keys are touched there. With a table already
        // open, touching another one asks whether to move, which is how table 1 goes to table 2
        // below.
        const auto touchTable = [&](uint32_t table) {
            till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
            till.TouchKey(Command::Track, table);
        };
        till.Type("1234\r");
        touchTable(1);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Done);
        // Set after the first order, so the coffee itself reaches the bar and the one paper that
        // fails is the note about the move.
        std::ofstream(InDevices("bar.prn.state")) << "off-line";
        touchTable(1);
        touchTable(2);
        ASSERT_TRUE(till.Shows("Move")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        EXPECT_TRUE(till.Shows("Bar: off-line")) << testing::PrintToString(till.Texts());
        till.Answer(true);
    });
}

TEST(Printers, ACopyOfAnOrderThatIsMissingIsTold) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->OrderCopyPrinter = 1; }); // the kitchen's
        std::ofstream(InDevices("kitchen.prn.state")) << "paper end";
        Serving waiter(till);
        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        EXPECT_EQ(SheetsOf("bar"), 1u);
        // Waits for the text instead of looking once, because the trouble with the copy may be
        // reported after the key has done its work.
        EXPECT_TRUE(Eventually([&] { return till.Shows("Kitchen: no paper"); }));
    });
}

TEST(Printers, AGuestWhoPaysADepositOrdersNothingAndSeesItOnHisPreBill) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->OrderCopyPrinter = 1; }); // the kitchen's
        Serving waiter(till);
        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        EXPECT_EQ(SheetsOf("kitchen"), 1u) << "the copy of his order";
        // Each round reads the pre-bill before it pays. The first sees the deposit of 1,00, so
        // 4,20 - 1,00 = 3,20 is due. It then pays 5,00, and the second sees 6,00 - 4,20 = 1,80 as
        // change.
        for (const char* told : {"To pay      3,20", "Change      1,80"}) {
            waiter.OpenTable("6");
            till.TouchKey(Command::Document, Serving::PreBill);
            const std::string bill = Books_Of(till).Receipts.back();
            EXPECT_NE(bill.find(told), bill.npos) << bill;
            waiter.OpenTable("6");
            waiter.Type("500");
            till.TouchKey(Command::Payment, Serving::Cash);
            till.TouchKey(Command::Done);
        }
    });
}

// Two cups stand on the table. A third and a fourth are ordered in different ways, and paid at once.
TEST(Printers, AllThatATableOrdersWithItsReceiptIsMade) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->KpCompacting = 1; });
        Serving waiter(till);
        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Cappuccino", "2");
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        waiter.ChangeLine(0, "3");
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({4 * 420});
        ASSERT_EQ(books.Bar.size(), 2u);
        // Looks for the same line twice in a row. One more piece on the served line and one on a
        // new line are two new cups, and the bar has to read both although equal lines are set to
        // be joined.
        const std::string cup = " 1 x Cappuccino\n", &order = books.Bar[1];
        EXPECT_NE(order.find(cup + cup), order.npos) << order;
    });
}

TEST(Printers, AGuestFetchesNothingThatHeHasNotPaid) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->DovovoTicket = 1; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        // The first paper is the receipt, and it comes out. The ticket after it finds no paper.
        // The sale is then closed with 4,20 on its receipt, and the failure is still told.
        const PaperEnds withTheFirst;
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Receipt: no paper")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Receipts.size(), 1u);
        EXPECT_NE(books.Receipts[0].find("4,20"), std::string::npos) << "no ticket without a sale";
    });
}

// With a counter that prints for the bar
TEST(Printers, ASaleThatTheBarHasNotHeardOfWaitsWholeForItsWaiter) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->PrintingOnCounter = 1; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        std::ofstream(InDevices("bar.prn.state")) << "paper end";
        till.TouchKey(Command::Document, Receipt);
        till.Answer(true);
        waiter.Sell("Coffee", "Noisette");
        std::ofstream(InDevices("bar.prn.state")) << "ready";
        waiter.Post(Command::Operator);
        // Signs in anew and must find the old coffee and the later one on one bill, 4,20 + 2,10 =
        // 6,30. The check below makes sure that the failed attempt left no second open bill of
        // whatever kind.
        EXPECT_EQ(Serving(till).Bill().RunningTotal, 420 + 210);
        till.Do([] { EXPECT_EQ(TrackIndex_CollectKinds(AllKinds).size(), 1u); });
    });
}

// Two cooks make it, and one has had no paper for the second one.
TEST(Printers, WhatAGuestWantsOfADishReachesEachOfItsCooks) {
    constexpr uint16_t duck = 804;
    for (const char* wish : {"no nuts", " 2 x Confit"}) {
        TillFolder().Run([&](Till& till) {
            till.Do([] {
                CPluCursor dish;
                EXPECT_TRUE(dish.Read(duck));
                // Sends the dish to the kitchen and to the bar. The loop below orders it twice,
                // and the bar has paper for the first one alone.
                dish.Record.PrinterMask = 3;
                EXPECT_TRUE(dish.Write());
            });
            Serving waiter(till);
            for (const char* paper : {"ready", "paper end"}) {
                std::ofstream(InDevices("bar.prn.state")) << paper;
                waiter.OpenTable("5");
                waiter.Post(Command::Item, duck);
                till.TouchKey(Command::Done);
            }
            till.Answer(true);
            std::ofstream(InDevices("bar.prn.state")) << "ready";
            waiter.OpenTable("5");
            if (*wish == 'n') {
                waiter.Post(Command::InfoLine);
                till.Type("no nuts\r");
            } else {
                waiter.ChangeLine(1, "2");
            }
            till.TouchKey(Command::Done);
            const Books books = Books_Of(till);
            EXPECT_NE(books.Kitchen.back().find(wish), std::string::npos) << books.Kitchen.back();
            // One order from the first round and one now. A third paper would be a cancellation of
            // a dish that the bar was not told about.
            EXPECT_EQ(books.Bar.size(), 2u) << "told to leave what he never had";
            EXPECT_NE(books.Bar.back().find(wish), std::string::npos) << books.Bar.back();
        });
    }
}

// The table is stored whatever the bar's printer does, and its order comes with the next one. Nobody sends again what
// was voided.
TEST(Printers, OrdersOfATableWaitForTheirPaper) {
    constexpr uint32_t firstTable = 1;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        const auto open = [&] {
            till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
            till.TouchKey(Command::Track, firstTable);
        };
        const auto order = [&](const char* item) {
            open();
            till.TouchText(item);
            till.TouchKey(Command::Done);
        };
        std::ofstream(InDevices("bar.prn.state")) << "paper end";
        order("Cappuccino");
        EXPECT_TRUE(till.Shows("Bar: no paper"));
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        std::ofstream(InDevices("bar.prn.state")) << "ready";
        order("Noisette");
        // The failed cappuccino travels with the noisette, so both names stand on one sheet.
        EXPECT_EQ(SheetsOf("bar"), 1u);
        std::ifstream file(InDevices("bar.prn"), std::ios::binary);
        const std::string paper(std::istreambuf_iterator<char>(file), {});
        EXPECT_NE(paper.find("Cappuccino"), std::string::npos);
        EXPECT_NE(paper.find("Noisette"), std::string::npos);

        std::ofstream(InDevices("bar.prn.state")) << "paper end";
        open();
        // Voids the whole table while the bar has no paper. The bar knows these drinks, so the
        // till asks the waiter to tell the people there and still empties the bill.
        waiter.PressTwice(Command::Clear);
        till.Answer(true);
        EXPECT_TRUE(till.Shows("Bar, tell the people there")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
}

} // namespace
