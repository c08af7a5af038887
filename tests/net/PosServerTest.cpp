// A server, and two tills that speak to it frame by frame.
#include "link/Wire.h"

#include "FreePort.h"
#include "bill/Bills.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "net/client/BillInHand.h"
#include "net/server/PosServer.h"
#include "platform/Registry.h"

using namespace Net;

namespace {

constexpr uint16_t Terrace = 4, Ann = 1, Bob = 2;

// Tell sends a question and returns at once, Await reads on until a given command comes, and Ask
// does both. The tests use an answered Ping as a barrier: what the same till told before it has
// been handled by then.
struct SpeakingTill : Wire {
    // Node is set before the first frame because Tell stamps it on what it sends. The number
    // becomes its last byte, so that till 2 matches the known address 02-00-00-00-00-02.
    // EnableLink is not waited for, hence the closing Ping.
    void LogOnAs(uint8_t number, uint16_t port) {
        Node = {2, 0, 0, 0, 0, number};
        Attach(TcpStream::Connect(Loopback(port), WireMs));
        Ask<LogOn>({number, 0, 0});
        Tell<EnableLink>();
        Ask<Ping>();
    }
    template<class C>
    void Tell(const typename C::Question& question = {}, const typename C::Data& data = {}, uint16_t order = 0) {
        LinkFrame frame = FrameOf<C>(question, data);
        frame.Head.Node = Node;
        frame.Head.Subcode = order;
        SendFrame(frame);
    }
    // Frames that come before the wanted one are dropped, so a test that must notice an unexpected
    // frame calls Next instead. Command 0 means that the link has closed or the time is up; it
    // ends the loop and fails the expectation.
    LinkFrame Await(uint16_t command) {
        LinkFrame frame;
        while ((frame = Next()).Head.Command && frame.Head.Command != command) continue;
        EXPECT_EQ(+frame.Head.Command, command);
        return frame;
    }
    // An answer that is missing or can't be read becomes an empty reply, so the test goes on and
    // fails at its own expectation.
    template<class C> Reply<C> Ask(const typename C::Question& question = {}, const typename C::Data& data = {}) {
        Tell<C>(question, data);
        return ReplyOf<C>(Await(C::AnswerCode)).value_or(Reply<C>{});
    }
    OpenAnswer Open(uint16_t waiter, TrackRecord* bill = nullptr) {
        const auto reply = Ask<OpenBill>({Terrace, 0, waiter, 0, 'G'});
        if (bill && reply.Data) *bill = *reply.Data;
        return static_cast<OpenAnswer>(reply.Answer.Decision);
    }
    bool Stores(const TrackRecord& bill) { return Ask<SaveBill>({Terrace, 0, Ann, 1, 1}, bill).Answer.IsAccepted(); }

    // Looks just at what has arrived and does not wait. Ask another question first, so that the
    // server has had time to send. Frames read on the way are lost.
    bool HasHeard(uint16_t command) {
        while (const auto frame = Poll())
            if (frame->Head.Command == command) return true;
        return false;
    }

    NodeId Node{};
};

// Port, node addresses and index are in place before the server starts, and the tills log on after
// that. The destructor stops the server while the shop and both links still exist, as members go
// after its body has run.
struct ServedShop : testing::Test {
    ServedShop() {
        TrackIndex_Startup();
        Registry_Write("Comm\\PosLink", "Port", std::to_string(Port));
        Registry_Write("Comm\\PosLink", "ServicePort", "0");
        for (const std::string known : {"2", "3"})
            Registry_Write("Comm\\PosLink\\Known", known, "02-00-00-00-00-0" + known);
        PosServer_Start();
        First.LogOnAs(2, Port);
        Second.LogOnAs(3, Port);
    }
    ~ServedShop() override { PosServer_Stop(); }

    static TrackRecord AtTerrace(std::initializer_list<TrackRow> rows) {
        TrackRecord bill = Bill(rows);
        bill.Number = Terrace;
        Track_Recompute(bill);
        return bill;
    }
    // Gives -1 when no bill is stored at the table, which sets it apart from a bill without rows.
    static int StoredRows() {
        TrackHeader bill{};
        return Track_LoadHeader(0, Terrace, bill) ? bill.RowCount : -1;
    }

    const uint16_t Port = FreePort();
    BillShop Restaurant;
    SpeakingTill First, Second;
};

TEST_F(ServedShop, ATableIsOneTillsUntilThatStoresItOrGoes) {
    EXPECT_EQ(First.Open(Ann), OpenAnswer::New);
    EXPECT_EQ(Second.Open(Bob), OpenAnswer::InUse);
    // Refused because the first till has the table open. The last line of this test finds one row,
    // not these two.
    EXPECT_FALSE(Second.Stores(AtTerrace({Item(1), Item(2)})));
    // Ann counts as busy because her table is open at the first till.
    EXPECT_EQ(Second.Ask<WaiterBusy>({Ann}).Answer.Value, WaiterBusy::Busy);
    EXPECT_TRUE(First.Stores(AtTerrace({Item(1)})));
    EXPECT_EQ(Second.Open(Bob), OpenAnswer::NotAllowed) << "it is Ann's";
    EXPECT_EQ(Second.Open(Ann), OpenAnswer::Loaded);
    EXPECT_EQ(First.Open(Ann), OpenAnswer::InUse);
    Second.Close();
    // The server notices the closed link in its own time. The news shows that the table is free
    // again; opening it sooner could still find it in use.
    First.Await(BillNews::Code);
    EXPECT_EQ(First.Open(Ann), OpenAnswer::Loaded);
    EXPECT_EQ(StoredRows(), 1);
}

TEST_F(ServedShop, TheDispenserHearsOfEachDrinkOnceAlsoOfThoseWhileItsTillWasAway) {
    constexpr uint8_t waiting = 1, credited = 2, receipt = 1;
    const auto drinks = [](TrackRecord bill) {
        bill.CreditMode = bill.Row[0].CreditMode = waiting;
        return bill;
    };
    const auto pours = [&] { return RequestOf<PourDrinks>(Second.Await(PourDrinks::Code)).value(); };
    // Makes the second till known as the dispenser before there is anything to pour. The Ping
    // keeps the first till's bill from overtaking it.
    Second.Tell<HasPoured>({0});
    Second.Ask<Ping>();
    TrackRecord bill = AtTerrace({Item(1)});
    ASSERT_TRUE(First.Stores(drinks(bill)));
    const Request<PourDrinks> first = pours();
    // The order still says waiting, while the stored bill, opened next, already says credited.
    // That is how a drink is kept from being ordered again when its bill is saved once more.
    EXPECT_EQ(+first.Data.Row[0].CreditMode, waiting);
    ASSERT_EQ(First.Open(Ann, &bill), OpenAnswer::Loaded);
    EXPECT_EQ(+bill.Row[0].CreditMode, credited);

    Second.Close(); // it has poured, but nobody heard that
    First.Tell<OrderBill>({Terrace, 0, 0, Ann, receipt, 0}, drinks(bill));
    First.Await(PrintAtTerminal::Code);
    First.Tell<DocumentNumbered>({Ann, Terrace, 0, true, 0});
    First.Ask<Ping>();
    ASSERT_EQ(First.Open(Ann, &bill), OpenAnswer::Loaded);
    EXPECT_EQ(+bill.Row[0].CreditMode, credited) << "though its paper has failed";
    TrackRecord refund = drinks(Bill({Item(3)}));
    refund.ReasonIndex = 1;
    First.Tell<OrderBill>({0, 0, 0, Ann, receipt, 0}, refund);
    // The refund was sent with table 0, so the number under which the server asks for its paper
    // has to be read from the question.
    const auto asked = RequestOf<PrintAtTerminal>(First.Await(PrintAtTerminal::Code)).value().Question;
    First.Tell<DocumentNumbered>({Ann, asked.Number, 0, true, 0}); // nothing is poured for it
    First.Ask<Ping>();
    First.Tell<BillClosed>({0, 0, 1, Ann, receipt, 0}, drinks(Bill({Item(2)})));
    // Shows that the server has dealt with the closed bill; stopping it earlier could lose the
    // order this test looks for.
    First.Await(BillNews::Code);

    // The orders still due have to outlive a restart of the server.
    PosServer_Stop();
    PosServer_Start();
    Second.LogOnAs(3, Port);
    // Settles the first order by its number, though it was given before the restart. What remains
    // is item 1 from the receipt and item 2 from the closed bill; item 3, the refund, was never
    // queued.
    Second.Tell<HasPoured>({first.Question.Number});
    EXPECT_EQ(+pours().Data.Row[0].Item, 1);
    const Request<PourDrinks> last = pours();
    EXPECT_EQ(+last.Data.Row[0].Item, 2) << "nobody pours what is sold at the counter";
    // Naming the last order settles the one before it too, for which nothing was reported.
    Second.Tell<HasPoured>({last.Question.Number});
    Second.Ask<Ping>();
    Second.LogOnAs(3, Port);
    Second.Tell<HasPoured>({0});
    Second.Tell<Ping>();
    // Next takes the very first frame, so an order still due would show up here ahead of the
    // answer to the Ping.
    EXPECT_EQ(+Second.Next().Head.Command, +Ping::AnswerCode) << "all is poured";
}

TEST(DrinkQueue, AMachineThatWasOffForLongGetsNoOldOrders) {
    const BillShop shop;
    const PackedClock lastYear{.Second = 0, .Minute = 0, .Hour = 20, .Day = 24, .Month = 12, .Year = 24};
    const DueDrinks old{lastYear.Word(), 0, Bill({Item(1)})};
    ASSERT_TRUE(Folder_CreatePath(DataFolder(DataFolders::Tracks)) &&
                File_Replace(DataFolder(DataFolders::Tracks) + "\\Drinks.bin", BytesOf(old)));
    DrinkQueue drinks;
    // Loading keeps the old order. It goes with the first report from the machine, even though 0
    // names no order, while the one just added stays.
    EXPECT_EQ(drinks.All().size(), 1u);
    const uint32_t now = drinks.Add(Bill({Item(2)}), false)->Number;
    drinks.Heard(0);
    ASSERT_EQ(drinks.All().size(), 1u);
    EXPECT_EQ(drinks.All()[0].Number, now);
}

TEST(BillInHand, TwoOrdersOfTheSameSecondAreToldApart) {
    TrackRecord stored{};
    stored.Terminal = 2;
    stored.RowCount = 1;
    stored.Row[0].Type = RowType::Item, stored.Row[0].Item = 1, stored.Row[0].Quantity = 1;
    stored.RunningTotal = 420;
    // The two bills share terminal and time, so rows and total alone must tell them apart: 1 row
    // and 420 against 2 rows and 2210.
    TrackRecord sent = stored;
    EXPECT_TRUE(Bill_HasArrived(sent, stored));
    sent.RowCount = 2;
    sent.Row[1] = sent.Row[0], sent.Row[1].Item = 2;
    sent.RunningTotal = 2210;
    EXPECT_FALSE(Bill_HasArrived(sent, stored));
}

TEST_F(ServedShop, ATillHearsOfAllGoodsHoweverManyAShopCounts) {
    constexpr uint16_t goods = 600;
    Stock().Load();
    for (uint16_t n = 1; n <= goods; n++) Stock().PutEntry({n, 5, 0});
    EXPECT_TRUE(First.Ask<StockNews>({1}, {{goods, 2}}).Answer.IsAccepted());
    std::vector<StockEntry> told;
    // The levels may come in several frames, so they are gathered until there are 600. The
    // assertion ends the loop if a frame fails to come or is empty.
    while (told.size() < goods) {
        const auto levels = RequestOf<StockLevels>(Second.Await(StockLevels::Code));
        ASSERT_TRUE(levels && !levels->Data.empty());
        told.insert(told.end(), levels->Data.begin(), levels->Data.end());
    }
    // The entry started at 5 and 2 were sold, which leaves 3.
    EXPECT_TRUE(told.back().Item == goods && told.back().Level == 3);
    // The till still counts 5 and so sends 11. The server must add the 6 to its own 3, giving 9,
    // and not take over the 11.
    First.Ask<StockMove>({true, 6}, {goods, 5 + 6, 0}); // delivered where nobody has heard yet what was sold
    EXPECT_EQ(Stock().GetLevel(goods).Level, 3 + 6);
}

TEST_F(ServedShop, ACopyForTheKitchenTakesNoTablesPlace) {
    ASSERT_TRUE(First.Stores(AtTerrace({Item(1), Item(2)})));
    // The answer holds the one row that was sent, while the table keeps the two rows stored
    // before.
    EXPECT_EQ(First.Ask<SaveAndFetch>({Terrace, BillKinds, Ann, 254}, AtTerrace({Item(1)})).Data.RowCount, 1);
    EXPECT_EQ(StoredRows(), 2);
}

TEST_F(ServedShop, ABillThatWasTakenOffARoomIsAnOpenOneAtItsNewTable) {
    TrackRecord bill = AtTerrace({Item(1)});
    bill.HotelOrderNumber = 4'000'001;
    bill.RoomText[0] = '7';
    const auto moved = First.Ask<TransferBill>({Terrace, Terrace + 1, 0, 0, Ann}, bill);
    EXPECT_EQ(static_cast<MoveAnswer>(moved.Answer.Result), MoveAnswer::Moved);
    ASSERT_TRUE(Track_Load(0, Terrace + 1, bill));
    EXPECT_TRUE(bill.RowCount == 1 && bill.HotelOrderNumber == 0 && bill.RoomText[0] == 0);
}

TEST_F(ServedShop, NothingIsBookedWhileAZReportRuns) {
    constexpr uint8_t receipt = 1;
    Second.Tell<OrderBill>({Terrace, 0, 0, Ann, receipt, 0}, AtTerrace({Item(1)}));
    Second.Await(PrintAtTerminal::Code);
    First.Tell<ZReportState>({1});
    Second.Await(ZReportWait::Code);
    // The report has to wait for the paper of the second till's sale. Once its number is in, the
    // same Ping is accepted.
    EXPECT_FALSE(First.Ask<Ping>().Answer.IsAccepted()) << "a sale is under way: it would be signed after the report";
    Second.Tell<DocumentNumbered>({Ann, Terrace, 0, true, 0});
    Second.Ask<Ping>();
    EXPECT_TRUE(First.Ask<Ping>().Answer.IsAccepted());

    Second.Tell<WaiterPayments>({1, 3, Ann, Ann});
    // Two answered questions give the server time in which it could have passed the payments on.
    // They must be held until the report is over, not lost.
    for (int turn = 0; turn < 2; turn++) First.Ask<Ping>();
    EXPECT_FALSE(Second.HasHeard(WaiterPayments::Code));
    First.Tell<ZReportState>({0});
    Second.Await(WaiterPayments::Code);
}

// Who asked has given up, and waits for another table's receipt from the same printer by now.
TEST_F(ServedShop, AnAnswerThatComesTooLateIsNotThatOfTheNextTable) {
    // The table also goes along as the order in the frame's head, which lets an answer be matched
    // to its question. Printer 3 is the second till, so the relay arrives there.
    const auto pays = [&](uint16_t table) {
        TrackRecord bill = AtTerrace({Item(1)});
        bill.Number = table;
        constexpr uint8_t printer = 3, receipt = 1, endsBill = 1;
        First.Tell<CloseAtRoute>({table, 0, printer, Ann, receipt, 0, endsBill, 0, 0},
                                 {BytesOf(bill).begin(), BytesOf(bill).end()}, table);
        return Second.Await(RouteRelay::Code);
    };
    LinkFrame late = pays(Terrace);
    First.LogOnAs(2, Port);
    pays(Terrace + 1);
    // Changing just the command leaves the rest of the head as it was relayed, so the answer still
    // belongs to the first table.
    late.Head.Command = RouteClosed::Code;
    Second.SendFrame(late);
    Second.Ask<Ping>();
    First.Tell<Ping>();
    // Had the late answer been passed on, it would come before the answer to this Ping.
    EXPECT_EQ(+First.Next().Head.Command, +Ping::AnswerCode);
}

TEST_F(ServedShop, WhatOnlyOneTillMayHoldIsRefusedToTheOther) {
    // A document is granted once: a second claim fails even for the till that has it. With 3 in
    // place of 1 it is another document and free.
    EXPECT_EQ(First.Ask<ClaimDocument>({2, 1, 5}).Answer.Value, 1u);
    EXPECT_EQ(First.Ask<ClaimDocument>({2, 1, 5}).Answer.Value, 0u);
    EXPECT_EQ(Second.Ask<ClaimDocument>({2, 1, 5}).Answer.Value, 0u);
    EXPECT_EQ(Second.Ask<ClaimDocument>({2, 3, 5}).Answer.Value, 1u);
    EXPECT_TRUE(First.Ask<ClaimNumber>({7}).Answer.IsAccepted());
    EXPECT_FALSE(Second.Ask<ClaimNumber>({7}).Answer.IsAccepted());
    EXPECT_EQ(First.Ask<ClaimDataTable>({3}).Answer.Value, ClaimDataTable::Granted);
    // The query answers with one bit for each table held; table 3 gives 1 << 3 = 8.
    EXPECT_EQ(Second.Ask<ClaimDataTable>({ClaimDataTable::Query}).Answer.Value, 1u << 3);

    Second.Tell<ClearAfterZ>({1, 0, 0, 0}); // only the server's own till closes the day
    Second.Await(Refused);
}

} // namespace
