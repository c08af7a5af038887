// Money that a client has booked at its server, whatever the cable and the power do in between.
#include "Eventually.h"
#include "Files.h"
#include "FullDisk.h"
#include "MealVouchers.h"
#include "till/Books.h"
#include "till/CustomerDesk.h"
#include "till/Days.h"
#include "till/DeadlyDisk.h"
#include "till/Handheld.h"
#include "till/PaperEnds.h"
#include "till/Serving.h"
#include "till/Technician.h"
#include "till/link/Staff.h"

#include "bill/SalesDesk.h"
#include "bill/TrackIndex.h"
#include "customers/accounts/AccountDesk.h"
#include "customers/accounts/AccountLoan.h"
#include "customers/accounts/Payments.h"
#include "customers/cards/CardOperations.h"
#include "customers/cash/CashDesk.h"
#include "customers/cash/MoneyNote.h"
#include "customers/staff/Rebooking.h"
#include "data/bill/PaymentChange.h"
#include "data/cards/CardBalances.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/store/DocumentStore.h"
#include "gui/screen/Messages.h"
#include "history/DocumentActions.h"
#include "history/ListedDocuments.h"
#include "journal/reader/Lookup.h"
#include "link/Requests.h"
#include "link/protocol/BookCommands.h"
#include "net/client/PeriodEnd.h"
#include "platform/Paths.h"
#include "reports/booking/Deposits.h"
#include "reports/closing/ZClosing.h"
#include "reports/run/ReportRun.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/close/DocumentQueue.h"
#include "zones/CardBalanceZones.h"
#include "zones/ReportMenuZones.h"
#include "zones/SplitKeys.h"
#include "zones/StartZones.h"

#include <filesystem>
#include <fstream>

namespace {

using namespace Staff;

constexpr uint16_t Moreau = 11, PrepaidCard = 11, Camille = 1, Choose = 12;

// An account that can't be read counts as 0, so a waiting check goes on waiting. What a customer
// owes is below zero.
int32_t AccountBalance() { return CustomerAccount_Balance(Moreau).value_or(0); }
int32_t CardAmount() { return Card_Balance(PrepaidCard).value_or(CardBalance{}).Amount; }
// Adds up the cash movements that one site lists. Those labelled as card charges are left out, so
// loading a card doesn't look like a cash movement here.
int32_t Drawn(StatSite site) {
    int32_t sum = 0;
    for (const CashMovementRecord& movement : CashMovements_Read(site))
        if (movement.Label != CardChargeLabel) sum += movement.Amount;
    return sum;
}

// Being a plain function, it goes to a till's process as an address, which is valid there because
// each till is a fork of the test.
void SellCappuccinoForCash(Till& till) {
    till.TouchText("Cappuccino");
    Pay(till);
    Books_Of(till);
}

// What the till books in one go; each is worth 10,00 to the server.
struct MoneyCase {
    const char* Name;
    // Runs on the till's own thread and returns what the till believes: whether the money is
    // booked.
    bool (*Book)();
    int32_t (*AtServer)();
};

// The order matters. LostMoney looks at the till's own list for index 1, the full disk test pairs
// 0 and 1 with a file each, and AnsweredTheDayAfter keeps its commands in the same order. In some
// suites the index just past the end stands for a sale.
const MoneyCase MoneyCases[] = {
    {"AccountPayment", [] { return AccountDesk(Moreau, Camille).Pay(Cash, 1000); }, AccountBalance},
    {"CashMovement", [] { return CashInOut_Record(Camille, 1000, 3); }, [] { return Drawn(StatSite::Shop); }},
    {"CardLoad", [] { return Card_ApplyOperation(CardOperation::Reload, PrepaidCard, Camille, 1000); }, CardAmount},
};

// The index of a money case, and whether the server loses its power with the frame or only the
// connection goes.
struct LostMoney : testing::TestWithParam<std::tuple<size_t, bool>> {};

// Moves the cut through the exchange, one frame further each round, and tries to book 10,00 each
// time. The server must hold 1000 for each time that the till said yes: less would be lost money,
// more would be money booked twice. The loop ends with the first round that needs no more frames
// than the cut lets through.
TEST_P(LostMoney, IsBookedAsOftenAsTheTillSays) {
    const auto [which, killsServer] = GetParam();
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int booked = 0, frame = 0;
    do {
        // The first round loses the first frame, the second round the second one, and so on.
        shop.CutAfter(frame++, killsServer);
        booked += shop.Client.Ask([which = which](Till& till) {
            int isBooked = 0;
            till.Do([&] {
                // Nobody stands at this till, so each message is answered with yes. The hook is
                // taken away below, as later orders run in the same process.
                AnswerMessage = [](const Msg&, const Stringx&) { return true; };
                isBooked = MoneyCases[which].Book();
                AnswerMessage = nullptr;
            });
            return isBooked;
        });
        // The next count must start on a live connection, or the log-on would use up its frames.
        WaitForLink(shop.Client);
    } while (shop.WasCut() && !HasFailure());
    // frame is now the number of rounds. As only the last may go through whole, more than 2 means
    // that at least two were cut.
    EXPECT_GT(frame, 2);
    EXPECT_GT(booked, 0);
    shop.Server.Until([which = which, booked] { return MoneyCases[which].AtServer() == booked * 1000; });
    if (which == 1) shop.Client.Do([=] { EXPECT_EQ(Drawn(StatSite::Till), booked * 1000); });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, LostMoney, testing::Combine(testing::Range<size_t>(0, 3), testing::Bool()),
                         [](const auto& one) {
                             return std::string(MoneyCases[std::get<0>(one.param)].Name) +
                                    (std::get<1>(one.param) ? "Power" : "Cable");
                         });

// The guest has it in his hand by then.
TEST(TwoTills, ACouponIsCountedWhenTheCableGoesAsItIsPrinted) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int printed = 0;
    do {
        // Each round prints one coupon whatever the cable does, so this number is both the place
        // of the cut and, afterwards, the count of coupons that the server must have: four rounds
        // make 4000.
        shop.CutAfter(printed++);
        shop.Client.Do([] { Sales().BookVoucher(Camille, 1, 1000); });
        WaitForLink(shop.Client);
    } while (shop.WasCut() && !HasFailure());
    shop.Server.Until([=] {
        const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
        return waiters.Row(Camille, 0).Amount(static_cast<int>(WaiterItem::Coupons)) == printed * 1000;
    });
}

struct CutShort : testing::TestWithParam<size_t> {}; // the last one is a sale

// The server has the money, and the client may have it in some of its own books.
TEST_P(CutShort, AClientsDrawerHoldsWhatItsServerKnowsOf) {
    // Each run kills the client at another point of its booking, starts it again and lets it log
    // on. Its drawer must then agree with the server, which decides what counts as booked.
    const size_t which = GetParam();
    LinkedTills shop;
    for (int step = 5; step < 14; step += 2) {
        shop.Client.DoUntilKilled([=](Till& till) {
            till.Type("1234\r");
            const bool isSale = which == std::size(MoneyCases);
            // The sale of the run before may be in hand again after the restart. A second
            // cappuccino would change its sum.
            if (isSale && till.Records().Bill.RowCount == 0) till.TouchText("Cappuccino");
            const bool leavesNumberOut = isSale && step == 9;
            // In the run with step 9 the counter is moved one ahead, so the sale's number doesn't
            // follow the one before it.
            if (leavesNumberOut) till.Do([] { DocCounters_Set(Receipt, DocCounters_Get(Receipt) + 1); });
            // Armed only now, so that signing on and ordering don't use up its steps.
            const DeadlyDisk disk(step);
            AnswerMessage = [](const Msg&, const Stringx&) { return true; };
            if (isSale)
                Pay(till);
            else
                till.Do([=] { MoneyCases[which].Book(); });
            // If the booking has come through alive, the power goes here, before the till can do
            // anything more.
            raise(SIGKILL);
        });
        shop.Client.Start();
        WaitForLink(shop.Client);
    }
    const int32_t atServer = shop.Server.Ask([=](Till& till) {
        int32_t total = Books_Of(till).Paid;
        if (which < std::size(MoneyCases)) till.Do([&] { total = MoneyCases[which].AtServer(); });
        return total;
    });
    // Without this, two zeros would agree as well and show nothing.
    EXPECT_GT(atServer, 0);
    shop.Client.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, atServer); });
}

// Indexes 0 to 2 are the money cases, and 3 is the sale.
INSTANTIATE_TEST_SUITE_P(TwoTills, CutShort, testing::Range<size_t>(0, std::size(MoneyCases) + 1));

// Its journal has begun anew: nothing there tells that the number is its own.
TEST(TwoTills, TheFirstSaleOfADayThatAClientsPowerCutsShortIsInItsDrawer) {
    // The server closes the day before each run, so each cut hits the first sale of a new day.
    // Afterwards the client's drawer must equal what the server was paid that day.
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do(SellCappuccinoForCash);
    shop.Client.Do([](Till& till) { Function(till, Command::Quit); });
    int sold = 0;
    for (int step = 5; step < 14; step += 2) {
        shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); });
        // The closing has to reach the client first, or yesterday's cash would still lie in the
        // drawer that is compared below.
        shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == 0; });
        shop.Client.DoUntilKilled([=](Till& till) {
            till.Type("1234\r");
            if (till.Records().Bill.RowCount == 0) till.TouchText("Cappuccino");
            const DeadlyDisk disk(step);
            Pay(till);
            raise(SIGKILL);
        });
        shop.Client.Start();
        WaitForLink(shop.Client);
        const int32_t paid = shop.Server.Ask([](Till& till) { return Books_Of(till).Paid; });
        shop.Client.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, paid) << "step " << step; });
        // Counts the runs in which the server got the sale. With none, only empty drawers would
        // have been compared.
        sold += paid != 0;
    }
    EXPECT_GT(sold, 0);
}

TEST(TwoTills, WhatAClientHasClosedItselfIsNotInItsDrawerAgainAtItsNextStart) {
    // After a power cut a client's drawer is filled up with sales that it lacks, as the tests
    // above show. This sale is not in the drawer because its day was closed, and it must stay out.
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do(SellCappuccinoForCash);
    shop.Client.Do([](Till& till) {
        Function(till, Command::Quit);
        till.Do([] { CloseBooksOf(ReportPeriod::Day); });
    });
    shop.Client.Kill();
    shop.Client.Start();
    WaitForLink(shop.Client);
    shop.Client.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
}

// While the server has no room for its fiscal file, the payment ends in messages and the sale
// stays open. With room again the same sale gets its receipt, and that must bear number 1, not 2.
TEST(TwoTills, ASaleThatTheServersFullDiskCannotSignTakesNoNumber) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Server.FillDisk("Fiscal.csv");
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        Pay(till);
        EXPECT_TRUE(till.HasBox());
        while (till.HasBox()) till.Answer(true);
    });
    shop.Server.MakeRoom();
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, Receipt);
        EXPECT_NE(Books_Of(till).Receipts.back().find("Ticket 1/"), std::string::npos);
        // The counter holds the number to be given next, so one receipt leaves it at 2.
        till.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), 2u); });
    });
}

TEST(TwoTills, TheFirstReceiptHasTheFirstNumberThoughTheCableGoesAsItIsGiven) {
    // Five frames pass and the sixth is lost. The number belongs to the exchange as it runs now
    // and has to be found anew if frames are added before the receipt's number.
    constexpr int framesBeforeIt = 5;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.CutAfter(framesBeforeIt);
    shop.Client.Do(SellCappuccinoForCash);
    EXPECT_TRUE(shop.WasCut());
    shop.Client.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), 2u); });
}

// The client hears that the load is booked though the server can't write its card log yet. The
// server keeps the work: Money_Finish gives false while the disk is full and true once there is
// room, and only then has the card its 1000.
TEST(TwoTills, WhatIsSignedIsLoadedOntoTheCardWhenTheServersDiskHasRoom) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Server.FillDisk("CardLog");
    shop.Client.Do([] { EXPECT_TRUE(Card_ApplyOperation(CardOperation::Reload, PrepaidCard, Camille, 1000)); });
    shop.Server.Do([] { EXPECT_FALSE(Money_Finish()); });
    shop.Server.MakeRoom();
    shop.Server.Do([] {
        EXPECT_TRUE(Money_Finish());
        EXPECT_EQ(CardAmount(), 1000);
    });
}

void BookOnCard(CardOperation operation, int32_t amount) { // by the server
    EXPECT_TRUE(Card_Book(PrepaidCard, {operation, amount, Camille, 1}));
}

// Leaves a bill for the card to pay, but doesn't close it. The typed code stands for reading the
// card, and the last touch leaves the screen with its balance, so that the next key goes to the
// sale.
void SellOnCard(Till& till) {
    till.TouchText("Cappuccino");
    till.Type("$70010011\r");
    till.Touch(CardBalanceZones::Back);
}

struct OneCard : testing::TestWithParam<bool> {};

// Both tills read the card while 5,00 are on it, then both close their bills at the same moment. A
// cappuccino costs 4,20, so the first leaves 0,80, and the second must be refused although its
// till has seen enough money.
TEST_P(OneCard, PaysAtBothAtOnceNoMoreThanIsOnIt) {
    LinkedTills shop;
    if (!GetParam()) SellWithoutPaper(shop);
    shop.Server.Do([] { BookOnCard(CardOperation::Reload, 500); });
    SignOn(shop.Client, Manager);
    // Another person than at the client, since a waiter who has sold there is refused at a second
    // till.
    SignOn(shop.Server, Waitress);
    for (TillProcess* at : {&shop.Server, &shop.Client}) at->Do(SellOnCard);
    const auto pays = [](Till& till) { till.TouchKey(Command::Document, Receipt); };
    {
        // The client is worked from a second thread, and the end of the block joins it, so both
        // payments are over before anything is checked.
        const std::jthread atClient([&] { shop.Client.Do(pays); });
        shop.Server.Do(pays);
    }
    const auto refuses = [](Till& till) { return till.Shows("Not enough money"); };
    // Which till comes first is open. One of them refuses, and the rest of the test goes on there.
    TillProcess& other = shop.Client.Ask(refuses) ? shop.Client : shop.Server;
    EXPECT_EQ(shop.Client.Ask(refuses) + shop.Server.Ask(refuses), 1);
    shop.Server.Do([] {
        EXPECT_EQ(CardAmount(), 500 - Cappuccino);
        BookOnCard(CardOperation::Payment, 500); // and less than nothing
    });
    // The card now stands at 80 - 500 = -420. That must not pass for money either: the receipt is
    // refused again, and the bill can still be paid in cash.
    other.Do([](Till& till) {
        till.Answer(true);
        till.TouchKey(Command::Document, Receipt);
        till.Answer(true);
        Pay(till);
        EXPECT_EQ(till.Records().Bill.RowCount, 0) << "it is paid in cash";
    });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, OneCard, testing::Bool());

// Both tills offer the two points as 2,00 before either has spent them, and then both guests
// accept at once. One gets them, and the other till must say that its bill isn't covered.
TEST(TwoTills, PointsThatTwoGuestsSpendAtOncePayForOne) {
    static constexpr uint16_t fidelity = 12;
    LinkedTills shop;
    shop.Server.Do([] { Card_AddPoints(fidelity, 2); });
    SignOn(shop.Client, Manager);
    SignOn(shop.Server, Waitress);
    for (TillProcess* at : {&shop.Server, &shop.Client})
        at->Do([](Till& till) {
            till.TouchText("Cappuccino");
            Serving(till, "").Function("12", Command::Customer);
            till.TouchKey(Command::LinkPage);
            till.TouchKey(Command::Document, Receipt);
            EXPECT_TRUE(till.Shows("2,00"));
        });
    const auto accept = [](Till& till) { till.Answer(true); };
    {
        const std::jthread atClient([&] { shop.Client.Do(accept); });
        shop.Server.Do(accept);
    }
    const auto owesMore = [](Till& till) { return till.Shows("Check the payments"); };
    EXPECT_EQ(shop.Client.Ask(owesMore) + shop.Server.Ask(owesMore), 1);
}

// The note would pay the whole bill by itself, yet the cash key must bring up the question about
// the points first.
TEST(TwoTills, PointsArePaidWithThoughTheGuestGivesALargerNote) {
    LinkedTills shop;
    shop.Server.Do([] { Card_AddPoints(12, 2); });
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        Serving(till, "").Function("12", Command::Customer);
        till.TouchKey(Command::LinkPage);
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, Cash);
        EXPECT_TRUE(till.Shows("2,00"));
        till.Answer(true);
        // Read after the answer, so the change is reckoned from the total that the bill has by
        // then.
        const int32_t change = 1000 - till.Records().Bill.RunningTotal;
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows(Stringx("Change    |E", {change}).View()));
    });
}

// The cable is carried in the test's process, so its meddlers set such marks there; the tills have
// their own copies from the fork and don't see them change. Atomic, because one thread carries
// frames while another waits for the mark.
std::atomic<bool> IsPrinted;
bool HoldUpThePaper(LinkFrame& frame) {
    if (frame.Head.Command != Net::BillClosed::Code) return true;
    // Set before the pause, so that the test can act while the frame is held. The pause falls
    // under the cable's lock, so nothing else passes in that half second.
    IsPrinted = true;
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    return true;
}

// A card with 5,00 is to pay two cappuccinos, one at the client and one on table 4. While the
// client's closing is held on the cable, a handheld closes table 4 at the server. Of 8,40 the card
// can pay 5,00, so it must end up empty, with 3,40 in the server's drawer.
TEST(TwoTills, AHandheldTakesInCashWhatACardIsPayingElsewhere) {
    LinkedTills shop(HoldUpThePaper);
    shop.Server.Do([] { BookOnCard(CardOperation::Reload, 500); });
    SignOn(shop.Client, Manager);
    SignOn(shop.Server, Waitress);
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        SellOnCard(till);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do(SellOnCard);
    // Declared after shop, so it is joined before the tills are ended.
    const std::jthread atClient([&] { shop.Client.Do([](Till& till) { till.TouchKey(Command::Document, Receipt); }); });
    EXPECT_TRUE(Eventually([] { return IsPrinted.load(); }));
    shop.Server.Do([](Till& till) { EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Pay(Table4), 0); });
    shop.Server.Until([] { return CardAmount() == 0 && SystemData_Get().DrawerCashTotal == 2 * Cappuccino - 500; });
}

// Its customer would pay once and get it twice.
TEST(TwoTills, WhoLoadsACardWithoutPaperHearsThatItIsLoaded) {
    LinkedTills shop;
    // The printer's state is a file in the till's own folder. The load gets booked and only its
    // receipt fails, so the result must be true and the message must say both.
    shop.Client.Do([] {
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper end";
        Stringx told;
        // It writes to a string of this block, so it has to be taken away before the block ends.
        AnswerMessage = [&](const Msg&, const Stringx& text) {
            told = text;
            return true;
        };
        EXPECT_TRUE(Card_ApplyOperation(CardOperation::Reload, PrepaidCard, Camille, 1000));
        AnswerMessage = nullptr;
        EXPECT_EQ(told.View(), "Booked already : 10,00_Receipt: no paper");
    });
    shop.Server.Do([] { EXPECT_EQ(CardAmount(), 1000); });
}

// Or it would be booked once more.
TEST(TwoTills, WhatTheServerHasIsNoFailureThoughTheClientsDiskIsFull) {
    LinkedTills shop;
    // Index 0 meets a full disk for the customer's record, index 1 for the list of cash movements.
    // The server has booked by then, so no message may speak of a failure.
    for (const size_t which : {0u, 1u}) {
        shop.Client.Do([=] {
            const NoRoomFor full(which ? "ReportCashInOut" : "_Customer.bin");
            std::string told;
            AnswerMessage = [&](const Msg&, const Stringx& text) {
                told += text.View();
                return true;
            };
            MoneyCases[which].Book();
            AnswerMessage = nullptr;
            EXPECT_EQ(told.find("failure"), told.npos) << told;
        });
        shop.Server.Do([=] { EXPECT_EQ(MoneyCases[which].AtServer(), 1000) << MoneyCases[which].Name; });
    }
}

struct CutShortBeforeAClosing : testing::TestWithParam<size_t> {};

// The power goes, and comes back when the server has closed the day.
TEST_P(CutShortBeforeAClosing, ItsMoneyIsNotInTheNextDaysDrawer) {
    LinkedTills shop;
    // The client dies at another step of its booking in each run and stays off during the closing.
    // Whether the server got the money or not, it belongs to a closed day, so the drawer and the
    // list of movements must both be empty at the next start.
    for (const int step : {5, 9, 13}) {
        shop.Client.DoUntilKilled([=, which = GetParam()](Till& till) {
            const DeadlyDisk disk(step);
            AnswerMessage = [](const Msg&, const Stringx&) { return true; };
            till.Do([=] { MoneyCases[which].Book(); });
            raise(SIGKILL);
        });
        shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); });
        shop.Client.Start();
        WaitForLink(shop.Client);
        shop.Client.Do([=] {
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0) << "step " << step;
            EXPECT_TRUE(CashMovements_Read(StatSite::Till).empty());
        });
    }
}

INSTANTIATE_TEST_SUITE_P(TwoTills, CutShortBeforeAClosing, testing::Range<size_t>(0, std::size(MoneyCases)),
                         [](const auto& one) { return std::string(MoneyCases[one.param].Name); });

// The cable is out when the server has booked it, and is back when it has closed the day.
struct AnsweredTheDayAfter : testing::TestWithParam<size_t> {}; // the last one is a sale

// The request arrives and the answer doesn't, so the server has booked money of which the client
// is unsure. The server closes the day before the link is back. What the client then learns about
// the booking must not go into the new day.
TEST_P(AnsweredTheDayAfter, ItsMoneyIsNotInTheNextDaysDrawer) {
    const size_t which = GetParam();
    // In the order of MoneyCases, with the sale last.
    const uint16_t asks[] = {Net::AccountPayment::Code, Net::CashMovement::Code, Net::CardCharge::Code,
                             Net::DocumentNumbered::Code};
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.UnplugAtAnswerTo(asks[which]);
    {
        // On a thread of its own, since the server has to close the day while this order is still
        // under way.
        const std::jthread cashier([&] {
            shop.Client.Do([=](Till& till) {
                if (which == std::size(MoneyCases)) {
                    till.TouchText("Cappuccino");
                    return Pay(till);
                }
                AnswerMessage = [](const Msg&, const Stringx&) { return true; };
                till.Do([=] { MoneyCases[which].Book(); });
                AnswerMessage = nullptr;
            });
        });
        // The closing may start only when the server has the money: 1000 for a money case, or one
        // journal entry for a sale.
        shop.Server.Until([=] {
            return which < std::size(MoneyCases) ? MoneyCases[which].AtServer() == 1000
                                                 : JournalList_Fill(Journal::Main, 1).size() == 1;
        });
        shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); });
        shop.Unplug(false);
    }
    WaitForLink(shop.Client);
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == 0; });
    // Messages about the failed link go first. The new sale then shows that the drawer starts the
    // day with 4,20 and nothing older.
    shop.Client.Do([](Till& till) {
        while (till.HasBox()) till.Answer(true);
        SellCappuccinoForCash(till);
    });
    shop.Client.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, Cappuccino); });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, AnsweredTheDayAfter, testing::Range<size_t>(0, std::size(MoneyCases) + 1));

std::atomic<uint16_t> LostCommand; // does not arrive
std::atomic<bool> IsLost;

// Drops frames with LostCommand in both directions until a test changes that value, and notes that
// it has done so. Unlike a cut it leaves the connection up, so the sender isn't told that the
// frame is gone.
bool LoseCommand(LinkFrame& frame) {
    if (frame.Head.Command != LostCommand) return true;
    IsLost = true;
    return false;
}

// The client's waiter takes the money for table 4 when the cable fails; the others go on.
template<class F> void PayTable4(LinkedTills& shop, F meanwhile) {
    IsLost = false;
    SignOn(shop.Client, Waitress);
    SignOn(shop.Server, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    const std::jthread cashier([&] {
        shop.Client.Do([](Till& till) {
            OpenTable(till, Table4);
            Pay(till);
        });
    });
    meanwhile();
}

// The server has closed table 4, but the client hasn't heard of it and still has the sale in hand.
// When the link is back, other guests have ordered at the same table. The client must find its own
// sale among the paid ones and not match it with the new order.
TEST(TwoTills, ASaleIsNotTakenForTheOrderOfTheNextGuestsWhenTheCableIsBack) {
    LinkedTills shop(LoseCommand);
    shop.UnplugAtAnswerTo(Net::DocumentNumbered::Code);
    PayTable4(shop, [&] {
        // -1 stands for a table without a bill: the server has taken the payment.
        shop.Server.Until([] { return TotalOf(Table4) == -1; });
        const int now = Time_NowHHMMSS();
        // The clock counts whole seconds, so the new order waits for the next one to get a time of
        // its own.
        EXPECT_TRUE(Eventually([=] { return Time_NowHHMMSS() != now; })); // bills are known by their time
        // The client asks for the counters when the link is back. With that frame dropped it is
        // held up while the new guests order.
        LostCommand = Net::GetDocCounters::Code;
        shop.Unplug(false);
        EXPECT_TRUE(Eventually([] { return IsLost.load(); }));
        Order(shop.Server, Table4, "Cappuccino");
        shop.Server.Until([] { return TotalOf(Table4) == Cappuccino; });
        LostCommand = 0;
        // Cuts the link that is held up, so that the client logs on once more. A cut waits for a
        // frame, and the order on table 5 provides one.
        shop.CutAfter(0);
        Order(shop.Server, Table5, "Noisette");
    });
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == Noisette; });
    shop.Client.Do([] { EXPECT_EQ(JournalList_Fill(Journal::Main, 1).at(0).Bill.RunningTotal, Noisette); });
}

// First waits until the server shows the expected total, so that the bill is erased in the state
// that the test means and not in an earlier one.
void EraseTable4(LinkedTills& shop, int32_t total) {
    shop.Server.Until([=] { return TotalOf(Table4) == total; });
    shop.Server.Do([] { EraseBill(Table4); });
}

struct ErasedMeanwhile : testing::TestWithParam<bool> {};

// Stops the client's payment half way by losing one frame, the print order if receipts are printed
// and the closing message if not. Then the link goes and the table is erased at the server. Once
// the link is back, the client must say that the table isn't paid.
TEST_P(ErasedMeanwhile, ATableIsNotPaidWhenTheCableIsBack) {
    const bool prints = GetParam();
    LinkedTills shop(LoseCommand);
    shop.Client.Do([=] {
        CDocumentCursor form;
        EXPECT_TRUE(form.Read(Receipt));
        form.Record.DisablePrinting = !prints;
        EXPECT_TRUE(form.Write());
    });
    LostCommand = prints ? Net::PrintAtTerminal::Code : Net::BillClosed::Code;
    PayTable4(shop, [&] {
        EXPECT_TRUE(Eventually([] { return IsLost.load(); }));
        LostCommand = 0;
        // Takes effect with the next frame, which the order on table 5 brings about.
        shop.UnplugAfter(0);
        Order(shop.Server, Table5, "Cappuccino");
        EraseTable4(shop, Noisette);
        shop.Unplug(false);
    });
    shop.Client.Do([=](Till& till) {
        EXPECT_TRUE(till.HasBox()) << "it is not paid";
        // With printing, no receipt came out and no cash is counted. Without it the client has
        // already counted the money, and its total keeps it, because the refund comes out of the
        // other drawer.
        const int32_t takenHere = prints ? 0 : Noisette; // and given back by the other till
        till.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, takenHere); });
    });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, ErasedMeanwhile, testing::Bool());

TEST(TwoTills, AHandheldDoesNotHearThatATableIsPaidWhichOthersHaveErased) {
    static std::optional<Handheld> hand; // they live in the client
    static HxuOrder order;
    LinkedTills shop(LoseCommand);
    SignOn(shop.Server, Waitress);
    Order(shop.Server, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([](Till& till) {
        order = hand.emplace(Handheld::Listen(till), 1, 2).Open(Table4);
        order.Row[0].Quantity = 0;
        Handheld::Add(order, RowType::Document, Receipt);
    });
    IsLost = false;
    LostCommand = Net::CloseAtRoute::Code;
    {
        const std::jthread waitress([&] {
            // Sent without waiting for the answer, which can't come while the frame is lost.
            shop.Client.Do([](Till&) { hand->Shout(order, CloseBill); });
            // Keeps this thread until the client has noticed the failure. The cable is plugged in
            // only after the block has joined it, or the wait could miss the gap.
            shop.Client.Until([] { return !Server().IsConnected(); });
        });
        EXPECT_TRUE(Eventually([] { return IsLost.load(); }));
        LostCommand = 0;
        shop.UnplugAfter(0);
        Order(shop.Server, Table5, "Cappuccino");
        EraseTable4(shop, Noisette);
    }
    shop.Unplug(false);
    WaitForLink(shop.Client);
    // The same order once more. 0 would tell the waitress that the table is paid, though it was
    // erased.
    shop.Client.Do([](Till&) { EXPECT_EQ(hand->Order(order, CloseBill, true), -1); });
}

// Table 5, by a waiter who hasn't seen what stands on his till
void PayBehindTheBox(LinkedTills& shop) {
    static std::optional<Handheld> hand; // it lives in the client
    shop.Client.Do([](Till& till) { hand.emplace(Handheld::Listen(till), 1, 2); });
    // Out and in again makes the client notice the failure and log on anew.
    shop.Unplug(true);
    shop.Unplug(false);
    // A job that takes a Till runs beside the till's own thread, so the till stays free to serve
    // the handheld that waits here.
    shop.Client.Do([](Till&) {
        constexpr uint16_t leave = 0x2084;
        const auto isLinked = [&] { return hand->Ask(leave, Table5) == 0 && Server().IsConnected(); };
        EXPECT_TRUE(Eventually(isLinked));
        EXPECT_EQ(hand->Pay(Table5), 0);
    });
    BothSee(shop, Table5, -1);
}

// The client has table 4 open as the link fails, and a notice comes up. A handheld must be able to
// close table 5 behind it. Afterwards the notice must still be there, and one answer must clear
// it.
TEST(TwoTills, AHandheldNeedsNobodyToReadTheNoticeOnItsTillAfterTheCableFailed) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table5, "Noisette");
    BothSee(shop, Table5, Noisette);
    shop.Server.Do([](Till& till) { OpenTable(till, Table4); });
    shop.Client.Do([](Till& till) { OpenTable(till, Table4); });
    PayBehindTheBox(shop);
    shop.Client.Do([](Till& till) {
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        EXPECT_FALSE(till.HasBox());
    });
}

TEST(TwoTills, NorToChooseFromAListOfCustomers) {
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table5, "Noisette");
    BothSee(shop, Table5, Noisette);
    // The open list waits for a choice much as a message does for an answer. It must neither hold
    // up the handheld nor be gone after the payment.
    shop.Client.Do([](Till& till) { Function(till, Command::Customer); });
    PayBehindTheBox(shop);
    shop.Client.Do([](Till& till) { EXPECT_TRUE(till.Shows("Atelier Moreau")); });
}

// The question whether the bill of table 4 goes to table 6 is still open when the cable fails, and
// then others order at table 6. The yes comes too late: the cappuccino must stay on table 4, and
// table 6 must hold the others' noisette alone.
TEST(TwoTills, WhoAnswersAQuestionAfterTheCableFailedMovesNobodyToATableThatIsTaken) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table5, "Noisette");
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        OpenTable(till, Table6); // which is asked
    });
    PayBehindTheBox(shop);
    Order(shop.Server, Table6, "Noisette");
    shop.Client.Do([](Till& till) {
        till.Answer(true);
        till.Answer(true); // that it is not possible now
        TouchUntil(till, false, Command::LinkPage, KeyPage::FirstChoice);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Cappuccino);
    BothSee(shop, Table6, Noisette);
}

// Three noisettes in the end: the first, the client's that is lost on its way and sent again, and
// the server's. A client that took the server's for its own would leave only two.
TEST(TwoTills, ADishThatBothWaitersOrderWhenTheCableFailsIsCookedTwice) {
    LinkedTills shop(LoseCommand);
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    IsLost = false;
    LostCommand = Net::SaveBill::Code;
    {
        const std::jthread waitress([&] { Order(shop.Client, Table4, "Noisette"); });
        EXPECT_TRUE(Eventually([] { return IsLost.load(); }));
        LostCommand = 0;
        shop.UnplugAfter(0);
        Order(shop.Server, Table5, "Cappuccino");
        // Still one, so the client's second noisette has not arrived when the other waiter enters
        // the same dish.
        shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
        Order(shop.Server, Table4, "Noisette");
        shop.Unplug(false);
    }
    BothSee(shop, Table4, 3 * Noisette);
}

// The cappuccino is split off and paid at the client, and the answer is lost. The others erase the
// noisette that is left. The client must neither bring the noisette back nor forget the cash for
// the cappuccino.
TEST(TwoTills, OneGuestPaysWhileOthersEraseTheRestOfHisTable) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    for (const char* item : {"Noisette", "Cappuccino"}) Order(shop.Client, Table4, item);
    BothSee(shop, Table4, Noisette + Cappuccino);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchKey(Command::Store);
        till.TouchText("Cappuccino");
        till.TouchButton(SplitKeys::MoveToPart);
    });
    shop.UnplugAtAnswerTo(Net::DocumentNumbered::Code);
    {
        const std::jthread cashier([&] { shop.Client.Do([](Till& till) { till.TouchButton(SplitKeys::Document); }); });
        // A total of one noisette shows that the server has already taken the paid part off the
        // table.
        EraseTable4(shop, Noisette);
        shop.Unplug(false);
    }
    shop.Client.Do([](Till& till) {
        while (till.HasBox()) till.Answer(true);
        if (till.Screen() == Screens::TableSplit) till.TouchButton(SplitKeys::Leave);
        while (till.HasBox()) till.Answer(true);
    });
    BothSee(shop, Table4, -1);
    shop.Client.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, Cappuccino); });
}

// The list of bills is as old as the screen that shows it.
TEST(TwoTills, ASaleThatIsTakenBackIsGivenBackAsItIsPaidByNow) {
    LinkedTills shop;
    for (TillProcess* seller : {&shop.Client, &shop.Server}) {
        SignOn(*seller, seller == &shop.Client ? Manager : Waitress);
        seller->Do(SellCappuccinoForCash);
        const int till = seller == &shop.Client ? 2 : 1;
        (seller == &shop.Client ? shop.Server : shop.Client).Do([=] {
            const auto isHis = [=](const ListedDocument& sale) { return sale.IsSale() && sale.Bill.Terminal == till; };
            const std::vector<ListedDocument> all = JournalDocList_Load(Journal::Main);
            // A copy from before the change, which still says cash. Taking the sale back must go
            // by the payment as it is now, a card.
            ListedDocument listed = *std::ranges::find_if(all, isHis);
            ListedDocument_FetchRows(listed);
            ChangePaymentTo(PaymentCard, listed);
            EXPECT_TRUE(Document_TakeBack(listed, Camille));
        });
    }
    // The change to a card has taken the cash out of the seller's drawer, and the refund then
    // costs neither drawer anything. -420 would show that the old list was believed.
    for (TillProcess* at : {&shop.Client, &shop.Server})
        at->Until([] { return SystemData_Get().DrawerCashTotal == 0; });
}

// The server moves the waitress's 4,20 from cash to card. She took them at the client, so it is
// the client's total that falls to 0, while the server's stays at 0 instead of going to -420.
TEST(TwoTills, CashThatTheServerCountsAsACardsLeavesTheDrawerOfTheTillThatTookIt) {
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    shop.Client.Do(SellCappuccinoForCash);
    shop.Server.Do([] {
        constexpr uint16_t waitress = 2;
        constexpr size_t cash = 0, card = 1;
        Rebooking takings(waitress);
        takings.Move(cash, card, Cappuccino);
        EXPECT_TRUE(takings.Book(Camille));
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    });
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == 0; });
}

// Two sales are paid while the journal has no room and so are not in it. The third finds room and
// brings both along: 0 entries become 3, and the drawer holds 3 times 4,20, which is 12,60.
TEST(TwoTills, SalesThatAClientsFullDiskKeptOutOfItsJournalFollow) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        const auto journalled = [&] {
            size_t sales = 0;
            till.Do([&] { sales = JournalList_Fill(Journal::Main, 10).size(); });
            return sales;
        };
        {
            const NoRoomFor full("EJ.FLS");
            for (int i = 0; i < 2; i++) {
                till.TouchText("Cappuccino");
                Pay(till);
            }
            EXPECT_EQ(journalled(), 0u);
        }
        till.TouchText("Cappuccino");
        Pay(till);
        EXPECT_EQ(journalled(), 3u);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 3 * Cappuccino); });
    });
}

// The server must refuse the voucher while the client has it in an open sale, also after the link
// has failed in between. Once the client's power has taken that sale with it, the voucher is good
// for 4,00 again.
TEST(TwoTills, AMealVoucherWhoseSaleThePowerTookIsGoodAgain) {
    LinkedTills shop;
    const auto pay = [](Till& till, int32_t paid) {
        till.TouchText("Cappuccino");
        till.Type("$" + VoucherCode(4711, 400, 2) + "\r");
        EXPECT_EQ(till.Records().Bill.PaidTotal, paid);
    };
    SignOn(shop.Client, Manager);
    shop.Client.Do([=](Till& till) { pay(till, 400); });
    shop.Server.Do([] {
        constexpr uint16_t ofNewValue = 20;
        EXPECT_TRUE(CPaymentCursor().Read(ofNewValue)) << "its books would have no name for it";
    });
    shop.Unplug(true);
    shop.Unplug(false);
    WaitForLink(shop.Client);
    SignOn(shop.Server, Waitress);
    shop.Server.Do([=](Till& till) { pay(till, 0); }); // the client has that sale still in its hand
    shop.Client.Kill();
    shop.Client.Start();
    WaitForLink(shop.Client);
    SignOn(shop.Client, Manager);
    shop.Client.Do([=](Till& till) { pay(till, 400); });
}

// The server has noted the voucher, but the client doesn't hear so. Its voucher must count all the
// same and not be refused as used. The second scan is a real repeat, so the 200 must not become
// 400.
TEST(TwoTills, AMealVoucherWhoseAnswerIsLostPaysOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.CutAtAnswerTo(Net::MealVoucher::Code);
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        const std::string voucher = "$" + VoucherCode(4711, 200, 2) + "\r";
        till.Type(voucher);
        EXPECT_EQ(till.Records().Bill.PaidTotal, 200);
        till.Type(voucher);
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.PaidTotal, 200);
    });
}

// Six vouchers are the most. The seventh is refused, so six times 2,00 leave 5,00 to pay. With one
// cleared it is 7,00, and then the seventh must pay after all: being refused must not have marked
// it as used.
TEST(TwoTills, AMealVoucherThatWasOneTooManyPaysInPlaceOfAnother) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        constexpr unsigned most = 6;
        constexpr uint32_t firstLine = 0x10000 | 237;
        Serving waiter(till, "");
        waiter.OpenTable("5");
        waiter.Sell("Wines", "Chablis 75");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("2");
        till.TouchKey(Command::Store);
        ASSERT_EQ(till.Screen(), Screens::Payment);
        const auto scan = [&](unsigned voucher) { till.Type("$" + VoucherCode(voucher, 200, 2) + "\r"); };
        for (unsigned voucher = 1; voucher <= most + 1; voucher++) scan(voucher);
        EXPECT_TRUE(till.Shows("5,00"));
        till.TouchKey(static_cast<Command>(EventCode::Button), firstLine);
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(till.Shows("7,00"));
        scan(most + 1);
        EXPECT_TRUE(till.Shows("5,00"));
    });
}

// The answer about the card is lost twice, in a sale and in the card menu. In the sale a message
// must come up, or the card would seem accepted. In the menu it must not say that the card wasn't
// found, because no answer is no proof of that.
TEST(TwoTills, ACardThatCouldNotBeAskedForIsNotTakenForCash) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.CutAtAnswerTo(Net::CardRequest::Code);
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        till.Type("$70010011\r");
        EXPECT_TRUE(till.HasBox()) << "else the cashier believes that it pays";
        till.Answer(true);
    });
    WaitForLink(shop.Client);
    shop.CutAtAnswerTo(Net::CardRequest::Code);
    shop.Client.Do([](Till& till) {
        Open(till, Screens::CardMenu);
        till.Type("$70010011\r");
        EXPECT_TRUE(till.HasBox() && !till.Shows("Not found")) << "nobody gets a new card for it";
    });
}

// The card has 1,00, which is less than the noisette costs. The cash key asks for the card again
// and gets no answer, so the till must stop with a message and not take the full price. With the
// link back, the cash due is the price less 100.
TEST(TwoTills, WhatIsOnAGuestsCardIsNotPaidInCashWhenTheCableFails) {
    constexpr int32_t onCard = 100;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Server.Do([] { EXPECT_TRUE(Card_Book(11, {CardOperation::Reload, onCard, 1, 1})); });
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        till.Type("$70010011\r");
        till.Touch(CardBalanceZones::Back);
    });
    shop.CutAtAnswerTo(Net::CardRequest::Code);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Payment, Cash);
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
    });
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        Pay(till);
        Books_Of(till);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, Noisette - onCard); });
    });
}

// A waiter who has sold at the client is refused at the server after a sale, after an order on a
// table, after the server's restart and after a cable failure. Only when he quits at the client
// may he sign on at the server.
TEST(TwoTills, AWaiterWhoHasSoldIsStillAtOneTillAlsoAfterTheServersRestart) {
    LinkedTills shop;
    const auto isRefused = [](Till& till) {
        till.Type("1234\r");
        EXPECT_EQ(till.Records().Bill.CurrentOperator, 0);
        till.Answer(true);
    };
    SignOn(shop.Client, Manager);
    shop.Client.Do(SellCappuccinoForCash);
    shop.Server.Do(isRefused);
    shop.Client.Do([](Till& till) { // a sale that goes to a table
        till.TouchText("Cappuccino");
        Serving(till, "").OpenTable("5");
        till.Answer(true);
        till.TouchKey(Command::Done);
    });
    shop.Server.Do(isRefused);
    // The new process has only what lies in its folder and what the client tells it after logging
    // on.
    shop.Server.Kill();
    shop.Server.Start();
    WaitForLink(shop.Client);
    shop.Server.Do(isRefused);
    shop.Client.Do([](Till& till) { OpenTable(till, Table5); });
    for (const bool isOut : {true, false}) shop.Unplug(isOut);
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    shop.Server.Do(isRefused);
    shop.Client.Do([](Till& till) { Serving(till, "").Function(Command::Quit); });
    SignOn(shop.Server, Manager);
    shop.Server.Do(SellCappuccinoForCash);
}

// The waitress, number 2, has a table at the server by handheld and is signed on at the client.
// The new log-on must not take the handheld for a second till of hers, or her next payment would
// end in a message.
TEST(TwoTills, AWaiterWhoseHandheldHasATableAtTheServerIsPaidAtHisTillAfterTheCableFailed) {
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    shop.Server.Do([](Till& till) { Handheld(Handheld::Listen(till), 1, 2).Ask(TableRequest, Table5); });
    for (const bool isOut : {true, false}) shop.Unplug(isOut);
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        Pay(till);
        EXPECT_FALSE(till.HasBox());
    });
}

// The last argument is the number of movements that the till has seen on the statement. With one
// deposit of 2500 the account isn't empty, so it stays. After the cancellation it stands at 0 with
// two movements: who knows of one is refused, and who knows of both may delete it.
TEST(TwoTills, AnAccountThatAnotherTillHasChargedMeanwhileIsNotEmptied) {
    LinkedTills shop;
    shop.Server.Do([] { EXPECT_TRUE(PostToAccount({MovementKind::Deposit, Moreau, Camille, Cash, 2500}, 1)); });
    shop.Client.Do([] {
        EXPECT_FALSE(PosLink_AccountDelete(Moreau, 1));
        EXPECT_EQ(AccountBalance(), 2500);
    });
    shop.Server.Do([] {
        EXPECT_TRUE(PostToAccount({MovementKind::PaymentCancelled, Moreau, Camille, Cash, -2500}, 1));
    });
    shop.Client.Do([] {
        EXPECT_FALSE(PosLink_AccountDelete(Moreau, 1)) << "the last statement has only the first of them";
        EXPECT_TRUE(PosLink_AccountDelete(Moreau, 2));
    });
}

constexpr uint32_t OnAccount = 12;

// Stops before the bill is closed, so that a test can plan a cut for the charge alone.
void SellToMoreau(Till& till, const char* item) {
    till.TouchText(item);
    Function(till, Command::Customer);
    till.TouchText("Atelier Moreau");
    till.TouchButton(Choose);
}

void ChargeToMoreau(Till& till, const char* item) {
    SellToMoreau(till, item);
    Function(till, Command::Document, OnAccount);
}

// Of three bills the client pays the second at the server and dies before it can write that down
// itself. After its restart its own copy must show the same two open bills as the server.
TEST(TwoTills, WhatACustomerPaysAsThePowerGoesIsNotAskedForAgain) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        for (const char* item : {"Cappuccino", "Noisette", "Noisette"}) ChargeToMoreau(till, item);
    });
    const auto owes = [](size_t bills, int32_t amount) {
        AccountRows open;
        open.Fill(AccountFile_Read(Moreau), {});
        EXPECT_EQ(open.Rows.size(), bills);
        EXPECT_EQ(AccountBalance(), -amount);
    };
    shop.Client.DoUntilKilled([](Till& till) {
        till.Do([] {
            const AccountLoan copy(Moreau);
            // Index 1 is the second charge, the first of two noisettes. Its id tells the server
            // which one is paid, as both have the same amount.
            const MovementIds second{AccountFile_Read(Moreau).Entries.at(1).Id};
            EXPECT_TRUE(PosLink_AccountPayment({Moreau, Camille, Cash, Noisette, 0, 0}, second));
            raise(SIGKILL);
        });
    });
    shop.Server.Do([=] { owes(2, Cappuccino + Noisette); });
    shop.Client.Start();
    WaitForLink(shop.Client);
    shop.Client.Until([] { return AccountBalance() == -Cappuccino - Noisette; });
    shop.Client.Do([=] { owes(2, Cappuccino + Noisette); });
    shop.Client.Do([] { // an older till doesn't say which
        EXPECT_TRUE(PosLink_AccountPayment({Moreau, Camille, Cash, Cappuccino + Noisette, 0, 0}));
    });
    shop.Server.Do([=] { owes(0, 0); });
}

// The limit is one cappuccino, and the first charge uses it up. For the second the answer with the
// account is lost. The till must still refuse, and the bill must be neither paid nor marked for
// the account.
TEST(TwoTills, ACustomerHasOneLimitForAllOfThem) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        till.Do([] {
            CCustomerCursor customer;
            ASSERT_TRUE(customer.Read(Moreau));
            customer.Record.MaxDebit = Cappuccino;
            customer.Record.TickBox22 = 1; // it holds
            ASSERT_TRUE(customer.Write());
        });
        ChargeToMoreau(till, "Cappuccino");
        SellToMoreau(till, "Cappuccino");
    });
    shop.CutAtAnswerTo(Net::FetchAccount::Code); // nobody owes nothing because of that
    shop.Client.Do([](Till& till) {
        Function(till, Command::Document, OnAccount);
        EXPECT_TRUE(till.Shows("over his limit"));
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.PaidTotal, 0);
        EXPECT_FALSE(till.Records().Bill.AccountCharge);
    });
    shop.Server.Do([] { EXPECT_EQ(AccountBalance(), -Cappuccino); });
}

// The client is charging table 4, with a second noisette just added, when the link goes. Another
// waiter adds a cappuccino at the server. The first charge must stop at a message, since the bill
// has changed, and the second must take in all three items.
TEST(TwoTills, WhatIsOrderedElsewhereWhileACustomersAccountIsAskedForIsCharged) {
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    SignOn(shop.Server, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        SellToMoreau(till, "Noisette");
    });
    shop.UnplugAtAnswerTo(Net::FetchAccount::Code);
    {
        const std::jthread cashier(
            [&] { shop.Client.Do([](Till& till) { Function(till, Command::Document, OnAccount); }); });
        // The server gives up the client's hold on the table once the connection is gone. The
        // other waiter has to wait for that.
        shop.Server.Until([] { return !TableLocks.IsHeld({0, Table4}); });
        Order(shop.Server, Table4, "Cappuccino");
        shop.Server.Until([] { return TotalOf(Table4) == Noisette + Cappuccino; });
        shop.Unplug(false);
    }
    shop.Client.Do([](Till& till) {
        till.Answer(true); // it isn't what the guest has seen
        Function(till, Command::Document, OnAccount);
    });
    shop.Server.Do([] { EXPECT_EQ(AccountBalance(), -2 * Noisette - Cappuccino); });
}

// The server has the bill on table 4, but its answer is lost, so the client can't put the bill on
// the account. A handheld at the server takes 4,20 in cash. The account must stay at 0, or the
// customer would pay twice.
TEST(TwoTills, AHandheldTakesTheMoneyForABillThatTheCableKeptOffItsAccount) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        SellToMoreau(till, "Cappuccino");
    });
    shop.UnplugAtAnswerTo(Net::OrderBill::Code);
    const std::jthread cashier(
        [&] { shop.Client.Do([](Till& till) { Function(till, Command::Document, OnAccount); }); });
    shop.Server.Until([] { return TotalOf(Table4) == Cappuccino; });
    shop.Server.Do([](Till& till) { EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 1).Pay(Table4), 0); });
    shop.Server.Until([] { return SystemData_Get().DrawerCashTotal == Cappuccino && AccountBalance() == 0; });
    // The cashier's thread is joined when the test ends, and its order may need the link to
    // finish.
    shop.Unplug(false);
}

// 840 in either drawer would mean that it counts the other till's cash too.
TEST(TwoTills, EachHasItsOwnDrawer) {
    LinkedTills shop;
    for (TillProcess* at : {&shop.Client, &shop.Server}) {
        SignOn(*at, at == &shop.Client ? Manager : Waitress);
        at->Do(SellCappuccinoForCash);
    }
    for (TillProcess* at : {&shop.Client, &shop.Server})
        at->Until([] { return SystemData_Get().DrawerCashTotal == Cappuccino; });
}

TEST(TwoTills, AClientsDrawerOpensForEachGuestWhoPaysHisShare) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchKey(Command::Digit, '2');
        till.TouchKey(Command::Store);
        // Each share must open the drawer once: the count is 1 after the first receipt and 2 after
        // the second.
        for (int guest = 1; guest <= 2; guest++) {
            till.TouchText("Receipt");
            EXPECT_EQ(DrawerOpened(), guest);
        }
    });
}

TEST(TwoTills, AClientPrintsTheTicketWithWhichItsGuestFetchesWhatHeHasPaid) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([] { SetupEdit()->DovovoTicket = 1; });
    shop.Client.Do([](Till& till) {
        SellCappuccinoForCash(till);
        const Books books = Books_Of(till);
        // The first paper is the receipt. The second names the dish but not its price of 4,20.
        ASSERT_EQ(books.Receipts.size(), 2u);
        EXPECT_NE(books.Receipts[1].find("1 x Cappuccino"), std::string::npos);
        EXPECT_EQ(books.Receipts[1].find("4,20"), std::string::npos);
    });
}

// Writes the reading of one period to a text file, with its financial section alone, and returns
// the text, so that tests check what a cashier would read.
std::string PaymentsOf(ReportPeriod period) {
    const Path text = "\\Flash Disk\\Reading.txt";
    ReportContext run(CSetupList::Of(false), period, ReportKind::Reading);
    EXPECT_TRUE(Report_WriteFile(text, run, SectionChoice().set(FinancialSlot)));
    return FileText(text);
}

// A shift without cash has no such line at all, so 0 is checked by its absence.
void ExpectDrawerOfShift(int32_t cash) {
    const std::string shift = PaymentsOf(ReportPeriod::Shifts);
    if (cash == 0)
        EXPECT_EQ(shift.find("Total Drawer  "), std::string::npos) << shift;
    else
        EXPECT_NE(shift.find(Stringx("|27a|15E", {"Total Drawer", cash}).View()), std::string::npos) << shift;
}

// True: the client takes the money first and the server is the other till. False: the other way
// round.
struct CashForATable : testing::TestWithParam<bool> {};

// Two cappuccinos cost 8,40. One till takes 5,00 beforehand and the other the remaining 3,40. Each
// drawer must keep its own part through a new log-on, and a later change of the first payment must
// reach the till that took it.
TEST_P(CashForATable, LiesInTheDrawerOfTheTillThatTookIt) {
    constexpr int32_t first = 500, last = 2 * Cappuccino - first;
    LinkedTills shop;
    TillProcess& taker = GetParam() ? shop.Client : shop.Server;
    TillProcess& closer = GetParam() ? shop.Server : shop.Client;
    SignOn(taker, Waitress);
    Order(taker, Table4, "Cappuccino");
    Order(taker, Table4, "Cappuccino", "500");
    BothSee(shop, Table4, 2 * Cappuccino);
    const bool isAtClient = GetParam();
    shop.Client.Do([=] {
        ExpectDrawerOfShift(isAtClient ? first : 0);
        // Empties the client's shift but not its day, so only later cash may show up in the
        // shift's reading.
        PosClient_ResetReports(ReportPeriod::Shifts, false, std::nullopt); // its server has closed it
        ExpectDrawerOfShift(0);
    });
    SignOn(closer, Manager);
    closer.Do([](Till& till) {
        OpenTable(till, Table4);
        // 10,00 for 3,40 gives 6,60 back, so the drawer grows by 3,40 and not by the note.
        till.TouchDigits("1000"); // and gets change
        Pay(till);
        Books_Of(till);
    });
    closer.Until([] { return SystemData_Get().DrawerCashTotal == last; });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == first; });
    shop.Unplug(true);
    shop.Unplug(false);
    WaitForLink(shop.Client);
    taker.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, first) << "it is told again at each log-on"; });
    shop.Client.Do([=] { // whose readings agree with its drawer
        EXPECT_NE(PaymentsOf(ReportPeriod::Day).find("Other tills"), std::string::npos);
        // The client's 5,00 lay in the shift that was reset. If it closed the table instead, its
        // 3,40 came after that and are in this one.
        ExpectDrawerOfShift(isAtClient ? 0 : last);
    });
    closer.Do([] { // that was a card
        // Takes 5,00 out of the taker's drawer, though the change is made at the closer, whose own
        // 3,40 stay.
        ChangePaymentTo(PaymentCard, JournalDocList_Load(Journal::Main).at(0));
    });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == 0; });
    closer.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, last); });
}

// Cash that goes back to guests leaves the drawer of the till that hands it out, even below zero,
// and the taker's total stays as it was. The server's disk is full at times, to show that no
// refund gets lost or counted twice.
TEST_P(CashForATable, IsGivenBackOutOfTheDrawerOfTheTillThatDoesIt) {
    constexpr int32_t deposit = 500;
    LinkedTills shop;
    TillProcess& taker = GetParam() ? shop.Client : shop.Server;
    TillProcess& giver = GetParam() ? shop.Server : shop.Client;
    SignOn(taker, Waitress);
    for (const uint32_t table : {Table4, Table5}) {
        Order(taker, table, "Cappuccino", "500");
        BothSee(shop, table, Cappuccino);
    }
    SignOn(giver, Manager);
    // Without room for this file the change can't be stored, so Done must end in a message and
    // leave the table in hand for a second try.
    shop.Server.FillDisk("Statistics.last");
    giver.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchAt(SecondLine);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(+till.Records().Bill.PaidTotal, 0);
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.HasBox()) << "the drawers would not hear of it";
        while (till.HasBox()) till.Answer(true);
    });
    shop.Server.MakeRoom();
    giver.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    giver.Until([] { return SystemData_Get().DrawerCashTotal == -deposit; });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == deposit; });
    // The same 5,00 are paid and given back again on the same table. Two equal refunds on one bill
    // must count as two: 1000 at the taker, -1000 at the giver. The paid cappuccino then brings
    // the giver to -580.
    taker.Do([](Till& till) { // they stay after all, and go
        OpenTable(till, Table4);
        till.TouchDigits("500");
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Done);
    });
    giver.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchAt(SecondLine);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
    });
    giver.Until([] { return SystemData_Get().DrawerCashTotal == -2 * deposit; });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == 2 * deposit; });
    giver.Do([](Till& till) {
        OpenTable(till, Table4);
        Pay(till);
    });
    giver.Until([] { return SystemData_Get().DrawerCashTotal == Cappuccino - 2 * deposit; });
    taker.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 2 * deposit); });
    shop.Server.FillDisk("Statistics.last");
    // There were 5,00 on this table too. They are given back while the disk is full and must still
    // be counted later: the giver comes to 420 - 1500 = -1080, the taker to 1500.
    giver.Do([] { EraseBill(Table5); }); // its guests go
    shop.Server.MakeRoom();
    giver.Until([] { return SystemData_Get().DrawerCashTotal == Cappuccino - 3 * deposit; });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == 3 * deposit; });
}

// Gives the printer of the receipts to the till with this number, in the records of the till where
// it runs.
void PrintReceiptsAt(uint8_t till) {
    CDocumentCursor receipt;
    CPrinterCursor printer;
    ASSERT_TRUE(receipt.Read(Receipt) && printer.Read(receipt.Record.Printer));
    printer.Record.PosId = till;
    EXPECT_TRUE(printer.Write());
}

// The taker has the cash and the other till the printer. Four receipts come out there: one for the
// first noisette, two for the shared cappuccino and one for the noisette sold afterwards. All the
// cash must be in the taker's drawer.
TEST_P(CashForATable, StaysWithItsTakerThoughAnotherTillPrintsTheReceipts) {
    LinkedTills shop;
    TillProcess& taker = GetParam() ? shop.Client : shop.Server;
    TillProcess& printing = GetParam() ? shop.Server : shop.Client;
    // The number of the other till: 1 if the client, which is till 2, takes the money.
    for (TillProcess* at : {&taker, &printing}) at->Do([till = GetParam() ? 1 : 2] { PrintReceiptsAt(till); });
    SignOn(taker, Manager);
    for (const char* item : {"Noisette", "Cappuccino"}) Order(taker, Table4, item);
    taker.Do([](Till& till) { // one guest pays his own, two share the rest
        OpenTable(till, Table4);
        till.TouchKey(Command::Store);
        till.TouchText("Noisette");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        till.TouchButton(SplitKeys::Leave);
        till.TouchDigits("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        till.TouchText("Noisette");
        till.TouchDigits("1000"); // and gets his change here
        Pay(till);
    });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == 2 * Noisette + Cappuccino; });
    printing.Do([](Till& till) {
        const std::vector<std::string> receipts = Books_Of(till).Receipts;
        EXPECT_EQ(receipts.size(), 4u);
        const Stringx number("/|2# ", {::Setup().PosNumber}); // whose numbers they bear
        for (const std::string& receipt : receipts) EXPECT_NE(receipt.find(number.View()), receipt.npos) << receipt;
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    });
}

// The same with a handheld: one order that is paid as it arrives, and a table of two dishes that
// is paid in two parts. That makes three receipts, and again two noisettes and a cappuccino in
// cash.
TEST_P(CashForATable, StaysWithItsTakerAlsoWhenAHandheldTakesIt) {
    constexpr uint16_t noisette = 103, cappuccino = 105;
    LinkedTills shop;
    TillProcess& taker = GetParam() ? shop.Client : shop.Server;
    TillProcess& printing = GetParam() ? shop.Server : shop.Client;
    for (TillProcess* at : {&taker, &printing}) at->Do([till = GetParam() ? 1 : 2] { PrintReceiptsAt(till); });
    taker.Do([](Till& till) {
        Handheld terminal(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = Table4;
        Handheld::Add(order, RowType::Item, noisette);
        Handheld::Add(order, RowType::Document, Receipt);
        EXPECT_EQ(terminal.Order(order), 0) << "paid as it is ordered";
        order = {};
        order.Number = Table5;
        Handheld::Add(order, RowType::Item, noisette);
        Handheld::Add(order, RowType::Item, cappuccino);
        EXPECT_EQ(terminal.Order(order), 0);
        // The order just sent may still hold the table, and it has to be free before it can be
        // paid.
        terminal.AwaitFree(Table5);
        EXPECT_EQ(terminal.Pay(Table5, cappuccino), 0);
        EXPECT_EQ(terminal.Pay(Table5), 0);
    });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == 2 * Noisette + Cappuccino; });
    printing.Do([](Till& till) {
        EXPECT_TRUE(Eventually([&] { return Books_Of(till).Receipts.size() == 3; }));
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    });
    SignOn(printing, Waitress);
    printing.Do([](Till& till) { // where she is paid more often, but in no cash
        // She now has four sales here against three at the taker. The rebooking must go by where
        // her cash lies and not by where she sold more often.
        for (int guest = 0; guest < 4; guest++) {
            till.TouchText("Noisette");
            till.TouchKey(Command::Payment, Serving::Card);
            till.TouchKey(Command::Document, Receipt);
        }
        Books_Of(till);
    });
    shop.Server.Do([] {
        constexpr size_t cash = 0, card = 1;
        Rebooking takings(2);
        takings.Move(cash, card, Noisette);
        EXPECT_TRUE(takings.Book(Camille)) << "a guest had paid with his card";
    });
    taker.Until([] { return SystemData_Get().DrawerCashTotal == Noisette + Cappuccino; });
    printing.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, CashForATable, testing::Bool(),
                         [](const auto& one) { return one.param ? "AtTheClient" : "AtTheServer"; });

// Cash on a table that is still open is counted apart from the drawer's total, so what lies in the
// drawer is the sum of both. The check holds one number by value and so can be sent to a till.
auto InDrawer(int32_t cash) {
    return [=] { return SystemData_Get().DrawerCashTotal + Deposits_Cash() == cash; };
}

void PayAtServer(LinkedTills& shop, uint32_t table) {
    SignOn(shop.Server, Manager);
    shop.Server.Do([=](Till& till) {
        OpenTable(till, table);
        Pay(till);
        Books_Of(till);
    });
}

// 3,00 are paid at the client on one day and the remaining 1,20 at the server on the next. When
// the table is closed, the deposit leaves the open ones, and it must not turn up in the client's
// new day.
TEST(TwoTills, ADepositIsInAClientsDrawerOnTheDayItWasPaid) {
    constexpr int32_t deposit = 300;
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Cappuccino", "200");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Until(InDrawer(200));
    shop.Client.Do([](Till& till) { // and reads what is left to pay
        OpenTable(till, Table4);
        till.TouchDigits("100");
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Document, PreBill);
    });
    shop.Client.Until(InDrawer(deposit));
    shop.Client.Do([](Till& till) { Function(till, Command::Quit); });
    shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); });
    shop.Client.Until(InDrawer(0));
    PayAtServer(shop, Table4);
    shop.Server.Until(InDrawer(Cappuccino - deposit));
    // Checked alone and then as the sum, since 300 in the total and -300 in the deposits would
    // also make 0.
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == 0; });
    shop.Client.Until(InDrawer(0));
}

// The client's receipts are printed at the server, which has no paper. The refund can't be
// finished, so no money may leave the drawer and the bill must count as unpaid.
TEST(TwoTills, ARefundThatFindsNoPaperAtTheServerIsASaleForWhichNobodyHasPaid) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([] { PrintReceiptsAt(1); });
    std::ofstream(shop.Server.Folder.Root + "/host/devices/receipt.prn.state") << "paper end";
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        Function(till, Command::Refund);
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.PaidTotal, 0);
        till.Do([] { EXPECT_TRUE(InDrawer(0)()); });
    });
}

// The report is printed, but the server dies while closing the books. After its restart the day's
// counter is still 0, so the day isn't over and the client must have kept its 4,20.
TEST(TwoTills, AClientsDayGoesOnWhenItsServersPowerGoesBeforeTheBooksAreClosed) {
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        Pay(till);
    });
    shop.Client.Until(InDrawer(Cappuccino));
    shop.Server.DoUntilKilled([](Till& till) {
        till.Do([] {
            ZClosing closing({.Operator = 1});
            EXPECT_EQ(closing.Print(), ZResult::Done);
            const DeadlyDisk disk(8);
            closing.Close();
        });
    });
    shop.Server.Start();
    WaitForLink(shop.Client);
    shop.Server.Do([] { EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), 0u); });
    shop.Client.Do([] { EXPECT_TRUE(InDrawer(Cappuccino)()); });
}

// The handheld sends 3,00 after the report is printed and before the books are closed. The order
// must wait for the end of the closing and count for the next day, since the printed report
// doesn't have it.
TEST(TwoTills, ADepositThatAHandheldTakesWhileTheDayIsClosedIsOfTheNextDay) {
    static std::optional<Handheld> hand; // it lives in the client
    // Static, because the closing spans two orders to the server: the first prints, the second
    // closes.
    static std::optional<ZClosing> closing;
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    static HxuOrder order;
    shop.Client.Do([](Till& till) {
        order = hand.emplace(Handheld::Listen(till), 1, 2).Open(Table4);
        Handheld::Add(order, RowType::Payment, PaymentCash).Amount = 300;
    });
    shop.Server.Do([] { EXPECT_EQ(closing.emplace(ZOrder{.Operator = 1}).Print(), ZResult::Done); });
    shop.Client.Do([](Till& till) {
        WaitFor(till, "The day is being closed");
        hand->Shout(order);
        for (int turns = 0; turns < 10; turns++) till.Do([] {}); // it would be served by now
    });
    shop.Server.Do([] {
        EXPECT_EQ(closing->Close(), ZResult::Done);
        closing.reset();
    });
    shop.Client.Do([](Till&) { EXPECT_EQ(hand->Receive().Head.Command, HXU_CMD_ACK); });
    shop.Server.Until([] { return Deposits_Since(ReportPeriod::Day)[PaymentCash].Amount == 300; });
}

// The touch falls into the closing, so it must not count, and the sound in the list of device
// events has to tell the waiter so.
TEST(TwoTills, WhoTouchesAPaymentWhileTheDayIsClosedHearsThatItDidNotCount) { // else his receipt would take cash
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Server.Do([] { EXPECT_TRUE(PosLink_SetZReportState(true)); });
    shop.Client.Do([](Till& till) {
        WaitFor(till, "The day is being closed");
        till.Do([] { App.Touches.Post({500, 400, TouchPhase::Press}); });
    });
    shop.Server.Do([] { PosLink_SetZReportState(false); });
    shop.Client.Do([](Till&) {
        const auto hasBeeped = [] {
            return FileText("\\host\\devices\\events.txt").find("sound 350 ms") != std::string::npos;
        };
        EXPECT_TRUE(Eventually(hasBeeped));
    });
}

// What a slow client finds on the line all at once: the end of a closing, its order's answer, the next closing.
bool HoldUpAClosing(LinkFrame& frame) {
    // The begin and the end of a closing share one command, and the end has 0 as its parameter.
    const bool isOver = frame.Head.Command == Net::ZReportWait::Code && frame.Head.Param1 == 0;
    // Takes only the first order. The exchange marks that it was seen, for which
    // SellAtClientBetweenTwoClosings waits, and gives true for later ones.
    const bool isOrder = frame.Head.Command == Net::OrderBill::Code && !IsLost.exchange(true);
    if (isOver || isOrder) Thread_Sleep(400);
    return true;
}

// While the sale's order is on the cable, the server begins a closing and ends it 800 ms later.
// The real one follows after another 200 ms, within the 400 ms for which the cable holds up the
// end of the first, so the client gets both messages together.
void SellAtClientBetweenTwoClosings(LinkedTills& shop, void (*sell)(Till&)) {
    IsLost = false;
    {
        const std::jthread cashier([&] { shop.Client.Do([=](Till& till) { sell(till); }); });
        EXPECT_TRUE(Eventually([] { return IsLost.load(); }));
        shop.Server.Do([] {
            EXPECT_TRUE(PosLink_SetZReportState(true));
            Thread_Sleep(800);
            PosLink_SetZReportState(false);
            Thread_Sleep(200);
            CloseBooksOf(ReportPeriod::Day);
        });
    }
    WaitForLink(shop.Client);
    // The month has one sale of 420, neither lost nor doubled between the closings.
    shop.Server.Do([] { EXPECT_EQ(NF525_TotalSince(ReportPeriod::Month), Cappuccino); });
}

TEST(TwoTills, WhoIsPaidBetweenTwoClosingsGoesOnAtOnce) {
    LinkedTills shop(HoldUpAClosing);
    SignOn(shop.Client, Manager);
    SellAtClientBetweenTwoClosings(shop, [](Till& till) {
        till.TouchText("Cappuccino");
        Pay(till);
    });
}

TEST(TwoTills, AHandheldsGuestGetsHisChangeSlipBetweenTwoClosings) {
    LinkedTills shop(HoldUpAClosing);
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { SetupEdit()->BonusTicket = 2; });
    SellAtClientBetweenTwoClosings(shop, [](Till& till) {
        // A coupon of 5,00 pays a cappuccino of 4,20, so the slip is for 0,80.
        constexpr uint16_t cappuccino = 105;
        HxuOrder order{};
        order.Number = Table5;
        Handheld::Add(order, RowType::Item, cappuccino);
        Handheld::Add(order, RowType::Payment, PaymentCoupon).Amount = 500;
        Handheld::Add(order, RowType::Document, Receipt);
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(order), 0);
        EXPECT_TRUE(Eventually([&] { // the slip may wait until the second closing is over
            const std::vector<std::string> papers = Books_Of(till).Receipts;
            return !papers.empty() && papers.back().find("EUR 0,80") != std::string::npos;
        }));
    });
}

// The day is closed while the client is off. One table is paid before it starts again and the
// other after, so it hears of the first when it logs on and of the second while it is linked.
// Neither deposit of 3,00 may get into the new day.
TEST(TwoTills, ADepositOfYesterdayIsNotInTheDrawerOfAClientThatWasOffSince) {
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    for (const uint32_t table : {Table4, Table5}) {
        Order(shop.Client, table, "Cappuccino", "300");
        BothSee(shop, table, Cappuccino);
    }
    shop.Client.Until(InDrawer(600));
    shop.Client.Kill();
    shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); });
    PayAtServer(shop, Table4);
    shop.Client.Start();
    WaitForLink(shop.Client);
    shop.Client.Do([] { EXPECT_TRUE(InDrawer(0)()); });
    PayAtServer(shop, Table5);
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == 0; });
    shop.Client.Until(InDrawer(0));
}

// The table is paid and the shift closed while the client is off. The 3,00 still belong to its
// day, so the drawer's total must have them, but no open shift may.
TEST(TwoTills, ADepositIsInNoLaterShiftOfAClientThatWasOffWhenItsTableWasPaid) {
    constexpr int32_t deposit = 300;
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Cappuccino", "300");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Kill();
    PayAtServer(shop, Table4);
    shop.Server.Do([] { CloseBooksOf(ReportPeriod::Shifts); });
    shop.Client.Start();
    WaitForLink(shop.Client);
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == deposit; });
    shop.Client.Do([] { ExpectDrawerOfShift(0); });
}

// After each payment the manager opens the report menu and goes back. The client's drawer must
// have 500 after the first table and 1000 after the second, so the look must have taken nothing
// away.
TEST(TwoTills, ALookAtTheReportsTakesNoCashOutOfAnyDrawer) {
    constexpr int32_t deposit = 500;
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    for (const uint32_t table : {Table4, Table5}) {
        Order(shop.Client, table, "Cappuccino", "500");
        BothSee(shop, table, Cappuccino);
    }
    int32_t closed = 0;
    for (const uint32_t table : {Table4, Table5}) {
        SignOn(shop.Server, Manager);
        shop.Server.Do([=](Till& till) {
            OpenTable(till, table);
            Pay(till);
            Function(till, Command::Quit);
            till.Type(Manager);
            till.Touch(StartZones::Reports);
            EXPECT_EQ(till.Screen(), Screens::ReportMenu);
            till.Touch(ReportMenuZones::Back);
        });
        closed += deposit;
        shop.Client.Until([=] { return SystemData_Get().DrawerCashTotal == closed; });
    }
}

// The signal is a file because the cable is carried in the test's process while the power fails in
// the client's, and the two share no variables after the fork.
std::string LostAnswer() { return Root_Folder() + "/answer.lost"; } // the client's folder, also for the cable
// Runs on a second thread in the client. The signal ends the whole process, not just this thread.
void EndWithTheAnswer() {
    EXPECT_TRUE(Eventually([] { return std::filesystem::exists(LostAnswer()); }));
    raise(SIGKILL);
}

void PayOutGame() {
    TrackRecord bill{};
    bill.RowCount = 1;
    TrackRow& won = bill.Row[0];
    won.Type = RowType::Payment;
    won.Item = Cash;
    won.Amount = 1500;
    won.OnHold = 1;
    CashInOut_GameRefund(Camille, bill);
}

// Before it has ever had other money in or out
TEST(TwoTills, ASaleWithWinningsIsBookedAtItsTillAndAtTheServer) {
    static constexpr uint16_t Winnings = 3;
    // The winnings may be booked once per sale, with the receipt that comes out in the end. The
    // pre-bill and the attempt without paper come first to show that they book nothing.
    static constexpr auto sell = [](Till& till) {
        till.Do([] {
            CPaymentCursor winnings;
            EXPECT_TRUE(winnings.Read(Winnings));
            winnings.Record.Gift = 1;
            EXPECT_TRUE(winnings.Write());
        });
        OpenTable(till, Table4);
        till.TouchText("Cappuccino");
        till.TouchDigits("300"), till.TouchKey(Command::Payment, Winnings);
        till.TouchKey(Command::Document, PreBill);
        OpenTable(till, Table4);
        {
            // The paper ends when the receipt is already signed, so it has to be asked for again
            // once the printer's state file is gone.
            const PaperEnds afterTheSignature;
            till.TouchKey(Command::Document, Receipt);
            till.Answer(true);
        }
        std::filesystem::remove(Root_Folder() + "/host/devices/receipt.prn.state");
        till.TouchKey(Command::Document, Receipt);
        till.Do([] {
            EXPECT_TRUE(TrackQueue_Finish());
            EXPECT_TRUE(Journal_FindSince(0, JournalEvent::CashMovement, Journal::Main));
        });
    };
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    shop.Server.Do(sell);
    SignOn(shop.Client, Waitress);
    shop.Client.Do(sell);
    shop.Server.Do([] {
        int64_t cents = 0;
        FiscalDocuments_Walk([&](const DocumentLines& document) {
            const bool isWon = document.Kind() == FiscalKind::MoneyOperation;
            if (isWon) cents += Csv_Amount(document.Fields()[FiscalColumn::DocumentTotal]);
            return true;
        });
        EXPECT_EQ(cents, 2 * -300) << "pre-bills pay nothing out, nor do receipts without paper";
        EXPECT_EQ(Drawn(StatSite::Till), -300) << "the client lists its own";
    });
    shop.Client.Do([] {
        // 15,00 more go out at the client, so its own list comes to -300 - 1500 = -1800.
        PayOutGame();
        EXPECT_EQ(Drawn(StatSite::Till), -300 - 1500);
        const StatFile winnings(CSetupList::Of(false).Folder, StatKind::Gift);
        EXPECT_EQ(winnings.Row(Cash, 0).Amount(), 1500);
    });
    shop.Client.Do([] { // which gives back what the server has sold
        auto sales = JournalDocList_Load(Journal::Main);
        // Terminal 1 is the server, so the client takes back a sale that isn't its own. The 3,00
        // of winnings come back here, and its list goes from -1800 to -1500.
        const auto sale = std::ranges::find(sales, 1, [](const auto& one) { return one.Id().Terminal; });
        ListedDocument_FetchRows(*sale);
        EXPECT_TRUE(Document_TakeBack(*sale, Camille));
        EXPECT_EQ(Drawn(StatSite::Till), -1500);
    });
}

struct UnheardCash : testing::TestWithParam<bool> {};

// The client's power goes before it hears that its server has the money.
TEST_P(UnheardCash, IsInItsTillsOwnBooksAfterItsRestart) {
    LinkedTills shop([](LinkFrame& frame) { // the answer never comes
        // Request and answer share one command, and the answer is the one without data. It is
        // swallowed, and the file then tells the client to die.
        const bool isAnswer = frame.Head.Command == Net::CashMovement::Code && frame.Data.empty();
        if (isAnswer) std::ofstream(LostAnswer()).put('\n');
        return !isAnswer;
    });
    SignOn(shop.Client, Manager);
    shop.Client.DoUntilKilled([isWon = GetParam()](Till& till) {
        // Beside the booking, which is still waiting for its answer when the power goes.
        const std::jthread power(EndWithTheAnswer);
        till.Do([=] {
            if (isWon)
                PayOutGame();
            else
                CashInOut_Record(Camille, 1500, 3);
        });
    });
    shop.Meddles = nullptr;
    // Eleven more cuts, each at a later disk step, hit the client while it repairs its books. What
    // one start leaves half done the next must finish without booking it twice.
    for (int step = 1; step < 12; step++) { // and again while it logs on
        // The client is off, so this returns at once. It has to start without a link, or it could
        // be through with its log-on before the disk is armed.
        shop.Unplug(true);
        shop.Client.Start();
        shop.Client.Do([](Till&) {});
        shop.Unplug(false);
        shop.Client.DoUntilKilled([=](Till& till) {
            const DeadlyDisk disk(step);
            // Two seconds for the till to log on and repair its books, unless the disk ends it
            // earlier.
            for (const uint32_t since = Ticks_Now(); Ticks_Now() - since < 2000;) till.Do([] {});
            raise(SIGKILL);
        });
    }
    shop.Client.Start();
    const int32_t inDrawer = GetParam() ? -1500 : 1500;
    shop.Client.Until([=] { return Server().IsConnected() && Drawn(StatSite::Till) == inDrawer; });
    shop.Server.Do([=] { EXPECT_EQ(Drawn(StatSite::Shop), inDrawer); });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, UnheardCash, testing::Bool(),
                         [](auto won) { return won.param ? "Winnings" : "Movement"; });

// The till may be switched off then, or the sale erased a little later.
TEST(TwoTills, ARefundThatFindsNoPaperLeavesASaleForWhichNobodyHasPaid) {
    constexpr int nextSecondMs = 1000;
    LinkedTills shop;
    // Leaves the noisette in hand as a sale to be paid: the refund finds no paper and is given up,
    // and then the paper is back.
    const auto refundWithoutPaper = [](Till& till) {
        const std::string printer = Path_OnHost("\\host\\devices\\receipt.prn.state");
        till.TouchText("Noisette");
        std::ofstream(printer) << "paper end";
        Function(till, Command::Refund);
        till.Answer(true);
        std::filesystem::remove(printer);
    };
    SignOn(shop.Client, Manager);
    shop.Client.Do(refundWithoutPaper);
    shop.Server.Do([] { EXPECT_EQ(Deposits_Since(ReportPeriod::Day)[Cash].Amount, 0); });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchText("Cappuccino");
        till.Do([] { SaleInHand_Stop(); }); // it is written
    });
    // The unpaid noisette must outlive this together with the cappuccino, so that one receipt pays
    // for both.
    shop.Client.Kill();
    shop.Client.Start();
    WaitForLink(shop.Client);
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Document, Receipt); });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette + Cappuccino}); });

    shop.Client.Do(refundWithoutPaper);
    shop.Client.Do([](Till& till) {
        // Puts the erasure into a later second than the sale, as the clock that bills are known by
        // counts whole seconds.
        Thread_Sleep(nextSecondMs);
        Serving(till, "").PressTwice(Command::Clear);
        till.Answer(true);
    });
    shop.Server.Do([] { EXPECT_TRUE(TrackIndex_CollectKinds(AllKinds).empty()); });
}

enum class Lost { Sale, Refund, CancelledSale, PartOfATable };
struct LostDocument : testing::TestWithParam<Lost> {};

// Each way one cappuccino is paid, or given back for a refund, so the test reckons with one price.
// CancelledSale begins as a plain sale, which the test cancels at the server later. At the table
// two cappuccinos are shared by two, and only the first share is paid.
void Sell(Till& till, Lost document) {
    if (document != Lost::PartOfATable) {
        till.TouchText("Cappuccino");
        return document == Lost::Refund ? Function(till, Command::Refund) : Pay(till);
    }
    OpenTable(till, Table4);
    for (int guest = 0; guest < 2; guest++) till.TouchText("Cappuccino");
    till.TouchKey(Command::Done);
    OpenTable(till, Table4);
    till.TouchKey(Command::Digit, '2');
    till.TouchKey(Command::Store);
    till.TouchText("Receipt");
}

TEST_P(LostDocument, IsInItsTillsOwnBooksAfterItsRestart) {
    LinkedTills shop([](LinkFrame& frame) { // nothing comes through once the server knows that the receipt is printed
        // Asked before the file is written, so the closing message itself still gets through and
        // what follows is lost.
        const bool isCut = std::filesystem::exists(LostAnswer());
        if (frame.Head.Command == Net::BillClosed::Code) std::ofstream(LostAnswer()).put('\n');
        return !isCut;
    });
    SignOn(shop.Client, Manager);
    const Lost lost = GetParam();
    shop.Client.DoUntilKilled([=](Till& till) {
        const std::jthread power(EndWithTheAnswer);
        Sell(till, lost);
    });
    const int32_t inDrawer = lost == Lost::Refund ? -Cappuccino : Cappuccino;
    // The server gives the money back for a cancelled sale, so the books come to 0 while the
    // client's drawer still has its 420.
    const int32_t paid = lost == Lost::CancelledSale ? 0 : inDrawer;
    shop.Meddles = nullptr;
    if (lost == Lost::CancelledSale) { // and paid back there, before its till is on again
        shop.Server.Until([] { return !JournalDocList_Load(Journal::Main).empty(); });
        shop.Server.Do([] { EXPECT_TRUE(Document_TakeBack(JournalDocList_Load(Journal::Main).at(0), Camille)); });
    }
    // Started twice, since the second start must find the sale already booked and add nothing.
    for (int start = 0; start < 2; start++) {
        shop.Client.Start();
        WaitForLink(shop.Client);
        shop.Client.Do([=](Till& till) {
            EXPECT_EQ(Books_Of(till).Paid, paid);
            till.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, inDrawer); });
        });
        shop.Client.Kill();
    }
}

INSTANTIATE_TEST_SUITE_P(TwoTills, LostDocument,
                         testing::Values(Lost::Sale, Lost::Refund, Lost::CancelledSale, Lost::PartOfATable));

} // namespace
