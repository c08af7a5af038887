// Two tills of one shop, as their waiters and the accountant see them.
#include "Eventually.h"
#include "FakeDevice.h"
#include "Files.h"
#include "UnreadableDisk.h"
#include "till/CustomerDesk.h"
#include "till/Days.h"
#include "till/Serving.h"
#include "till/link/Staff.h"

#include "bill/SaleInHand.h"
#include "bill/SalesDesk.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Devices.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/BusinessDay.h"
#include "data/system/SetupEdit.h"
#include "fiscal/store/DocumentStore.h"
#include "gui/screen/Screen.h"
#include "journal/reader/Lookup.h"
#include "journal/store/JournalFile.h"
#include "journal/xml/XmlExport.h"
#include "link/ServerWait.h"
#include "link/protocol/BillCommands.h"
#include "net/client/PlainServer.h"
#include "net/server/PosServer.h"
#include "platform/Paths.h"
#include "reports/Books.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/close/DocumentQueue.h"
#include "till/Technician.h"
#include "zones/SplitKeys.h"
#include "zones/SplitMenuZones.h"
#include "zones/TableLinksZones.h"

#include <fstream>
#include <sys/stat.h>

namespace {

using namespace Staff;

// The client's disk takes no file at all, so neither the link nor the news of tables may depend on
// what the client can store. The order is placed on the server after the cable is back. Only news
// that arrives over the restored link can therefore bring the table into the client's index.
TEST(TwoTills, AClientWithAFullDiskFindsItsServerAgainAndSeesThatATableIsTaken) {
    LinkedTills shop;
    shop.Client.FillDisk(""); // for any file
    // The cable is pulled with true and put back with false. The order of the list matters: the
    // other way round it would end unplugged, and the wait below would have no server to find.
    for (const bool isOut : {true, false}) shop.Unplug(isOut);
    shop.Client.Until([] { return Server().IsConnected(); });
    SignOn(shop.Server, Waitress);
    Order(shop.Server, Table4, "Noisette");
    // The index is asked in the client's own process. An answer from the server's index would
    // prove nothing about the client.
    shop.Client.Until([] { return TrackIndex_Contains(0, Table4); });
}

TEST(TwoTills, AClientFindsAServerWithAFullDiskAgain) {
    LinkedTills shop;
    shop.Server.FillDisk("");
    for (const bool isOut : {true, false}) shop.Unplug(isOut);
    shop.Client.Until([] { return Server().IsConnected(); });
}

// The first attempt to store fails at the server and the waiter presses the key a second time.
// Signing and storing are separate effects, so a repeated request could sign the same order twice.
// The count at the end has to be exactly one.
TEST(TwoTills, AnOrderThatTheServerCannotStoreAtOnceIsSignedOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    // A name limits the full disk to the file of table 4, while the empty text used elsewhere
    // means any file. Signing can thus still write its own data when the bill itself can't be
    // stored.
    shop.Server.FillDisk("T0_00004.trk");
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.HasBox());
        while (till.HasBox()) till.Answer(true);
    });
    // There has to be room before the key is pressed again. The order is still in the client's
    // hand, so nothing is entered anew and Done alone sends it.
    shop.Server.MakeRoom();
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, Noisette);
    shop.Server.Do([] {
        int notes = 0;
        // The comma expression first adds 0 or 1 and then returns true, so a kitchen order gives
        // the walk the same answer as any other document. A plain return of the comparison would
        // mix up the count with the walk's own result.
        FiscalDocuments_Walk(
            [&](const DocumentLines& document) { return notes += document.Kind() == FiscalKind::KitchenOrder, true; });
        EXPECT_EQ(notes, 1);
    });
}

// This sends the save request directly, with a bill that is marked as changed and a flag that
// doesn't release the table. It stands for a till that stores and goes on serving. The server's
// record must still carry the signature of its last note afterwards.
TEST(TwoTills, TheStoredOrderOfATillThatGoesOnKnowsItsNote) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([] {
        TrackRecord bill{};
        Track_Load(0, Table4, bill);
        // The copy was just loaded and has no changes of its own, so the mark is set by hand to
        // make it look like a bill that a waiter has worked on.
        bill.Changed = 1;
        constexpr bool checksStock = true, releases = false;
        const auto reply = Server().Ask<Net::SaveBill>({Table4, 0, 1, checksStock, releases}, bill);
        EXPECT_TRUE(reply && reply->Answer.IsAccepted());
    });
    shop.Server.Do([] {
        TrackRecord bill{};
        EXPECT_TRUE(Track_Load(0, Table4, bill));
        EXPECT_NE(bill.ShortSignature[0], 0) << "the next note would tell again what was taken back";
    });
}

// One table goes through its whole life: an order from either till, a refusal while it is open at
// the other, a pre-bill, and the receipt. The client prints for the guest and has its own journal
// entry, while signatures and bar tickets are found at the server.
TEST(TwoTills, ShareATableFromItsFirstOrderToItsReceipt) {
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    SignOn(shop.Client, Manager);
    Order(shop.Server, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Noisette + Cappuccino);

    // The table stays open when this call returns. That is what the server runs into in the next
    // step, so the two calls can't be joined or exchanged.
    shop.Client.Do([](Till& till) { OpenTable(till, Table4); });
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        EXPECT_TRUE(till.HasBox()) << "it is in use";
        till.Answer(true);
    });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, PreBill);
        // The pre-bill puts the table away, so it has to be opened again before it can be paid.
        OpenTable(till, Table4);
        Pay(till);
        EXPECT_FALSE(till.HasBox());
        const Books own = Books_Of(till);
        // Two papers came out, the pre-bill and the receipt, but just one of them bears a ticket
        // number. A pre-bill that used up a number would show as a second numbered ticket or as a
        // receipt with number 2.
        ASSERT_EQ(own.Receipts.size(), 2u);
        EXPECT_EQ(TimesOn(own.Receipts, "Ticket 1/"), 1);
        EXPECT_EQ(own.Journal, std::vector{Noisette + Cappuccino});
        EXPECT_TRUE(own.Signed.empty() && own.Bar.empty());
    });
    // A total of -1 means that there is no bill at the table. It differs from 0, which is a bill
    // that is there but costs nothing, as when its one dish was given away.
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        const Books books = Books_Of(till);
        books.ExpectTotals({Noisette + Cappuccino}); // without the pre-bill
        EXPECT_EQ(TimesOn(books.Bar, "Noisette"), 1);
        EXPECT_EQ(TimesOn(books.Bar, "Cappuccino"), 1);
        EXPECT_TRUE(books.Receipts.empty());
    });
}

// Receipt numbers belong to the till that issues them, while the books are common. Three sales in
// the order client, server, client give the client the numbers 1 and 2 and the server its own 1,
// and the server's books list all three in the order of sale.
TEST(TwoTills, NumberTheirOwnReceiptsAndKeepOneSetOfBooks) {
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    shop.Client.Do([](Till& till) {
        till.Type("2222\r");
        EXPECT_TRUE(till.HasBox()) << "she works at the other till";
        till.Answer(true);
    });
    SignOn(shop.Client, Manager);
    const auto sell = [](TillProcess& at, const char* item) {
        at.Do([=](Till& till) {
            till.TouchText(item);
            Pay(till);
        });
    };
    sell(shop.Client, "Noisette");
    sell(shop.Server, "Cappuccino");
    sell(shop.Client, "Noisette");
    shop.Client.Do([](Till& till) {
        EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Ticket 2/"), 1);
        // Number 3 is asked for as well, because a number that was taken and then skipped would
        // not show on the paper of receipt 2.
        till.Do([] { EXPECT_TRUE(FiscalDocuments_HaveNumber(Receipt, 2) && !FiscalDocuments_HaveNumber(Receipt, 3)); });
    });
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        books.ExpectTotals({Noisette, Cappuccino, Noisette});
        EXPECT_EQ(TimesOn(books.Receipts, "Ticket 1/"), 1);
    });
}

// A sale that is erased before it was ordered or paid leaves no money, but it must leave a trace.
// Both tills have to list one journal document for it, and the server has to count it in the
// waiter's statistics.
TEST(TwoTills, ACounterSaleThatIsErasedStandsInTheBooksOfBoth) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    const auto isInTheJournal = [](Till& till) {
        Books_Of(till);
        till.Do([] {
            const auto documents = JournalList_Fill(Journal::Main, 10);
            ASSERT_EQ(documents.size(), 1u);
            EXPECT_EQ(documents[0].Event, JournalEvent::SpecialBill);
            // The number 0 is the counter, so the entry can't be told by its table. Its opening
            // time has to be set, since a bill without one would read as one that was never begun.
            EXPECT_EQ(documents[0].Bill.Number, 0);
            EXPECT_NE(documents[0].Bill.OpenTime, 0u);
        });
    };
    shop.Client.Do([=](Till& till) {
        till.TouchText("Noisette");
        till.TouchAt(FirstLine);
        till.TouchKey(Command::Clear);
        EXPECT_FALSE(till.HasBox());
        isInTheJournal(till);
    });
    shop.Server.Do([=](Till& till) {
        isInTheJournal(till);
        EXPECT_EQ(Books_Of(till).Paid, 0);
        till.Do([] {
            const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
            // The one erased sale counts under both items, each with the price of one noisette.
            // The row is that of waiter 1, the manager who signed on above.
            for (const WaiterItem item : {WaiterItem::BillsVoided, WaiterItem::QuickErased})
                EXPECT_EQ(waiters.Row(1, 0).Amount(static_cast<int>(item)), Noisette);
        });
    });
}

// A receipt that can't be printed must not close the bill. The payment stays open to change, and
// the second attempt still gets ticket number 1. The drink that was added just before paying goes
// to the bar once, though the receipt was asked for twice.
TEST(TwoTills, APrinterThatIsOffLeavesTheBillOpenAndUnsigned) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do([](Till& till) {
        const std::string state = Root_Folder() + "/host/devices/receipt.prn.state";
        // The simulated printer takes its condition from this file. Without the file it works
        // again, which is why removing it below is enough to switch it back on.
        std::ofstream(state) << "off";
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        Pay(till);
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        // Rows count from 0: the cappuccino is 0, the noisette is 1 and the payment is 2. The
        // payment must not be marked as stored while no receipt has come out.
        EXPECT_FALSE(Row_IsStored(till.Records().Bill, 2)) << "who pays can still take his money back";
        std::filesystem::remove(state);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Ticket 1/"), 1);
    });
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        books.ExpectTotals({Cappuccino + Noisette});
        EXPECT_EQ(TimesOn(books.Bar, "Noisette"), 1);
    });
}

// One guest pays his part and orders more with it. In the first round the receipt printer has no
// paper, in the second the bar's. The receipt therefore fails before or around the kitchen's work,
// and the second attempt must send nothing that was made already.
TEST(TwoTills, WhatAGuestOrdersWithHisPartIsMadeOnceWhicheverPrinterFindsNoPaper) {
    constexpr int32_t egg = 590;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    const std::string printers[] = {shop.Client.Folder.Root + "/host/devices/receipt.prn.state",
                                    shop.Server.Folder.Root + "/host/devices/bar.prn.state"};
    for (const std::string& printer : printers) {
        Order(shop.Client, Table4, "Noisette");
        BothSee(shop, Table4, Noisette);
        std::ofstream(printer) << "paper end";
        // The loop variable is a reference into the array, so its address tells which printer it
        // is. With a copy of the text the addresses would never match.
        const bool isBar = &printer == &printers[1];
        shop.Client.Do([=](Till& till) {
            OpenTable(till, Table4);
            till.TouchKey(Command::Store);
            till.TouchAt(FirstLine);
            // The line moves to the guest's own part, and the page key then goes back to the
            // items, so what is sold next belongs to the part and not to the table.
            till.TouchButton(SplitKeys::MoveToPart);
            till.TouchKey(Command::LinkPage);
            till.TouchText("Cappuccino");
            till.TouchText("Starters");
            till.TouchText("mayonnaise");
            till.TouchKey(Command::Document, Receipt);
            EXPECT_TRUE(till.Shows(isBar ? "from Bar" : "Printing ERROR"));
            till.Answer(true);
        });
        std::filesystem::remove(printer);
        shop.Client.Do([](Till& till) { // he has another egg
            till.TouchText("Oeuf mayonnaise");
            // The egg is raised to two pieces after the first attempt had ordered one. The kitchen
            // has to be told the difference, one more egg, and not two.
            till.TouchDigits("2");
            till.TouchKey(Command::Quantity);
            till.TouchKey(Command::Done);
            till.TouchKey(Command::Document, Receipt);
            EXPECT_FALSE(till.HasBox());
        });
        BothSee(shop, Table4, -1);
    }
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        // Either round ends in a bill of one noisette, one cappuccino and two eggs at 590, so the
        // eggs add 1180 to it. The kitchen has two tickets of one egg in a round, which gives four
        // over both rounds.
        books.ExpectTotals(std::vector(2, Noisette + Cappuccino + 2 * egg));
        EXPECT_EQ(TimesOn(books.Bar, "Cappuccino"), 2);
        EXPECT_EQ(TimesOn(books.Kitchen, "1 x Oeuf mayonnaise"), 4);
    });
}

// The two targets cover both cases in one loop. Table 4 first moves to table 3, which is empty.
// Table 3 then moves to table 5, which has a cappuccino already, and the two bills become one.
TEST(TwoTills, MoveAndJoinTables) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table5, "Cappuccino");
    for (const uint32_t target : {3u, Table5}) {
        if (target == 3) Order(shop.Client, Table4, "Noisette");
        shop.Client.Do([=](Till& till) {
            OpenTable(till, target == 3 ? Table4 : 3);
            // To open a second table while a bill is in hand means to bring that bill there. The
            // till asks first, and the answer in the next line confirms it.
            OpenTable(till, target);
            till.Answer(true);
            till.TouchKey(Command::Done);
            EXPECT_FALSE(till.HasBox());
        });
    }
    BothSee(shop, Table5, Noisette + Cappuccino);
    BothSee(shop, Table4, -1);
    BothSee(shop, 3, -1);
}

TEST(TwoTills, WhoJoinsTablesReadsWhichColleagueHasOneOfThem) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    shop.Client.Do([](Till& till) { OpenTable(till, Table4); });
    shop.Server.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::ViewTrack);
        // The zones of the plan count from 0 and the tables from 1, so table 4 lies in zone 3.
        for (const uint32_t table : {Table4, Table5}) till.Touch(static_cast<uint8_t>(table - 1));
        till.TouchButton(TableLinksZones::Link);
        EXPECT_TRUE(till.Shows("is in use by"));
    });
}

// The move itself succeeds though neither the kitchen nor the bar can print the news of it. The
// people at the server are then asked to pass it on by word of mouth.
TEST(TwoTills, ATableThatIsMovedWithoutTheKitchensPaperIsTold) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    for (const char* printer : {"kitchen", "bar"})
        std::ofstream(shop.Server.Folder.Root + "/host/devices/" + printer + ".prn.state") << "paper end";
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        OpenTable(till, Table5);
        till.Answer(true);
        till.TouchKey(Command::Done);
    });
    // The message follows from printing, which may still be going on when the client's key has
    // returned. It is therefore waited for and not looked up once.
    shop.Server.Do([](Till& till) { EXPECT_TRUE(Eventually([&] { return till.Shows("tell the people there"); })); });
}

// The paper gives out within the ticket here, and not before it as in the tests that write "paper
// end". The message has no table to name, so it has to say that the sale was at the counter.
TEST(TwoTills, ASaleAtTheCounterWithinWhichTheBarsPaperEndsIsToldWithoutATable) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    std::ofstream(shop.Server.Folder.Root + "/host/devices/bar.prn.state") << "last sheet";
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        Pay(till);
    });
    shop.Server.Do([](Till& till) {
        EXPECT_TRUE(Eventually([&] { return till.Shows("Counter, Bar: no paper"); }))
            << testing::PrintToString(till.Texts());
    });
}

// A manager takes a table from a till whose waiter has left it open with something unsent. The
// waiter's line must survive this and join what the manager has ordered since. The result is the
// stored noisette, the manager's cappuccino and the late noisette.
TEST(TwoTills, AManagerFreesATableThatAnotherTillHasLeftOpen) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Noisette");
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Noisette");
    });
    // The lock has to have arrived at the server before it is taken away. Without this wait the
    // unlocking could come first, and the lock would then stay.
    shop.Server.Until([] { return TableLocks.IsHeld({0, Table4}); });
    shop.Server.Do([] { Sales().Unlock({0, Table4}, 1); });
    shop.Server.Until([] { return !TableLocks.IsHeld({0, Table4}); });
    Order(shop.Server, Table4, "Cappuccino");
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, 2 * Noisette + Cappuccino);
}

// The client has an unsent order when the cable goes, and the server adds to the same table before
// it comes back. Both additions must be in the final bill. The first argument is the price of a
// noisette as it applies with the given promotion, or the plain price when there is none.
void WhatWasOrderedMeanwhileStays(int32_t noisette, const char* promotion) {
    LinkedTills shop;
    for (TillProcess* at : {&shop.Server, &shop.Client})
        at->Do([=] {
            // Without a rule the tills keep their ordinary prices. With one, it is written at both
            // of them, since both sell the noisette whose price it changes.
            if (!promotion) return;
            CPromotionCursor offer;
            offer.Record = {"Happy hour", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            EXPECT_TRUE(offer.Write(1) && PromotionRules_Save({*PromotionRule_Parse(promotion)}));
        });
    SignOn(shop.Server, Manager);
    constexpr int32_t sauce = 150;
    shop.Client.Do([=](Till& till) {
        Serving waiter(till, Waitress);
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        till.Do([&] { till.Records().Entry.Modifier = 1; }); // with
        // The sauce belongs to the noisette above it, which is why raising that line to two pieces
        // later also doubles the sauce.
        waiter.Post(Command::Condiment, 1);
        till.TouchKey(Command::Done);
        OpenTable(till, Table4);
        till.TouchText("Cappuccino");
        till.TouchAt(FirstLine); // and one more of what the table has
        till.TouchDigits("2");
        till.TouchKey(Command::Quantity);
        // After a line was touched, the first Done just ends the work on that line. The bill stays
        // in hand, as the total in the next line shows, and it takes another Done to send it.
        till.TouchKey(Command::Done);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 2 * (noisette + sauce) + Cappuccino);
    });
    shop.Unplug(true);
    // The first letter is left out so that the text matches with a capital as well as a small one.
    shop.Client.Do([](Till& till) { EXPECT_TRUE(till.Shows("erve")) << "it waits for its server"; });
    // The server still has what was stored first, one noisette with its sauce. The second piece
    // and the cappuccino exist just at the client, so they must not appear in this total.
    shop.Server.Until([=] { return TotalOf(Table4) == noisette + sauce; });
    Order(shop.Server, Table4, "Noisette");
    shop.Server.Until([=] { return TotalOf(Table4) == 2 * noisette + sauce; });
    shop.Unplug(false);
    shop.Client.Until([] { return Server().IsConnected(); });
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    // The server had one noisette with sauce and one without. The client adds the difference of
    // its line, one more noisette with sauce, and the cappuccino. Had it written its whole bill
    // over the server's, the noisette ordered meanwhile would be gone; had it added the whole
    // line, there would be four.
    BothSee(shop, Table4, 3 * noisette + 2 * sauce + Cappuccino);
    shop.Server.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Bar, "Cappuccino"), 1); });
}

TEST(TwoTills, WhatWasOrderedMeanwhileOutlivesATillThatComesBack) {
    WhatWasOrderedMeanwhileStays(Noisette, nullptr);
    // The same story runs again at half the price, so that the merging also holds when a promotion
    // has changed the lines. The expected totals follow from the first argument.
    WhatWasOrderedMeanwhileStays(Noisette / 2, "1;X;P103Q=1;%*50;"); // each piece is a line by then
}

// The client's copy of the bill is older than the choice of the customer and has none. When its
// late order is added, it must bring its lines and not its empty customer field.
TEST(TwoTills, ACustomerWhomAnotherTillHasChosenMeanwhileStaysOnHisTable) {
    constexpr uint16_t moreau = 11, choose = 12;
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Cappuccino");
    });
    shop.Unplug(true);
    // The client had the table open as the cable went. The server has to be done with that before
    // its own waiter can open the table, so this wait stands before the next step.
    shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        Function(till, Command::Customer);
        till.TouchText("Atelier Moreau");
        till.TouchButton(choose);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchKey(Command::Done);
    });
    shop.Unplug(false);
    shop.Client.Until([] { return Server().IsConnected(); });
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, Noisette + Cappuccino);
    shop.Server.Do([=] {
        TrackHeader bill;
        EXPECT_TRUE(Track_LoadHeader(0, Table4, bill));
        // The plus turns the field into a plain integer value for the comparison.
        EXPECT_EQ(+bill.Customer, moreau);
    });
}

// The client loses its power twice, once with an unsent order and once after a paid sale. The
// first has to be there again when the waitress signs on; the second must not come back, or it
// could be paid a second time.
TEST(TwoTills, WhatAClientHadInItsHandOutlivesItsPower) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Noisette");
    // The sale in hand is written by stopping its keeper before the process is killed. Without
    // that step it would be left to chance how much of the sale had reached the disk.
    const auto cutOff = [&] {
        shop.Client.Do([] { SaleInHand_Stop(); }); // it is written
        shop.Client.Kill();
        shop.Client.Start();
        WaitForLink(shop.Client);
        SignOn(shop.Client, Waitress);
    };
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Cappuccino");
    });
    cutOff();
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, Noisette + Cappuccino);
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        Pay(till);
    });
    cutOff(); // it is paid
    shop.Client.Do([](Till& till) { EXPECT_EQ(till.Records().Bill.RowCount, 0); });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette}); });
}

// The server stored the order, but the client was killed before it heard so. Others then use both
// tills, and the waitress returns last. What the client had kept for her must be recognised as
// stored, neither shown to her again nor sent twice, whoever signs on before her.
TEST(TwoTills, AnOrderThatArrivedIsMadeOnceThoughOthersUseItsTillBeforeItsWaitress) {
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        till.Do([] {
            SaleInHand_Stop(); // it is written
            // With no waiting time the key press returns at once when the server is lost. The test
            // needs that to go on and kill the till.
            ServerWaitTouchableMs = 0;
        });
    });
    shop.UnplugAtAnswerTo(Net::SaveBill::Code);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    shop.Client.Kill();
    SignOn(shop.Server, Waitress); // she works there meanwhile
    shop.Unplug(false);
    shop.Client.Start();
    WaitForLink(shop.Client);
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table5, "Cappuccino");
    // Both tills are signed off first, the client because the manager is on it, the server because
    // the waitress is. She could not begin at the client while she is still at work elsewhere.
    for (TillProcess* till : {&shop.Client, &shop.Server})
        till->Do([](Till& at) { Serving(at, "").Post(Command::Operator); });
    SignOn(shop.Client, Waitress);
    shop.Client.Do([](Till& till) { EXPECT_EQ(till.Records().Bill.RowCount, 0); });
    BothSee(shop, Table4, Noisette);
}

// The client loses the server while it has something for table 4 in its hand.
template<class Here, class There>
void ServeTable4Unplugged(LinkedTills& shop, int32_t owed, Here here, There meanwhile) {
    BothSee(shop, Table4, owed);
    shop.Client.Do([=](Till& till) {
        OpenTable(till, Table4);
        here(till);
    });
    shop.Unplug(true);
    // The server has to show the table with its stored amount before its waiter opens it. What the
    // client has in hand is not part of that amount.
    shop.Server.Until([=] { return TotalOf(Table4) == owed; });
    shop.Server.Do([=](Till& till) {
        OpenTable(till, Table4);
        // One line means that the server's waiter sees the stored order alone and nothing of what
        // the client holds.
        EXPECT_EQ(till.Records().Bill.RowCount, 1);
        meanwhile(till);
    });
    shop.Unplug(false);
    WaitForLink(shop.Client);
}

// This is the usual start for the tests below: the manager works at the server, the waitress at
// the client, and one noisette is stored. A test that needs other people at the tills, or another
// first order, prepares them itself and calls the function above.
template<class Here, class There> void AtTable4Unplugged(LinkedTills& shop, Here here, There meanwhile) {
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Noisette");
    ServeTable4Unplugged(shop, Noisette, here, meanwhile);
}

void SellCappuccino(Till& till) { till.TouchText("Cappuccino"); }
void SellNoisette(Till& till) { till.TouchText("Noisette"); }

void OrderCappuccino(Till& till) {
    SellCappuccino(till);
    till.TouchKey(Command::Done);
}

// The table has to have exactly one line before this is called. The new cappuccino is then the
// second line and is erased before it was ordered, so it changes no total but counts as taken
// back.
void TakeBackCappuccino(Till& till) {
    SellCappuccino(till);
    till.TouchAt(SecondLine);
    till.TouchKey(Command::Clear);
}

// The file is opened afresh at each call, so the amount is what is stored at that moment. Callers
// ask in the server's process after they have read its books.
int32_t ErasedBy(uint16_t waiter) {
    const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
    return waiters.Row(waiter, 0).Amount(static_cast<int>(WaiterItem::QuickErased));
}

// The bill holds amounts taken back, and entries that equal one cappuccino are counted. One entry
// of twice that price would not match, so the check also proves that the two waiters' amounts are
// kept apart.
void ExpectTakenBackCappuccini(LinkedTills& shop, int many) { // each by another waiter
    shop.Server.Until([=] {
        TrackRecord bill{};
        return Track_Load(0, Table4, bill) && std::ranges::count(bill.VoidAmounts, Cappuccino) == many;
    });
}

// Here the same drink is ordered at one till and erased at the other. The total must contain the
// server's cappuccino, and the client's erased one must still be noted in the bill, though that
// bill has changed under it.
TEST(TwoTills, WhatWasTakenBackIsToldThoughAnotherTillHasServedTheTableMeanwhile) {
    LinkedTills shop;
    AtTable4Unplugged(shop, TakeBackCappuccino, OrderCappuccino);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, Noisette + Cappuccino);
    ExpectTakenBackCappuccini(shop, 1);
}

TEST(TwoTills, WhoCantEraseATableOrPayItInPartsReadsWhy) {
    // The first two cases leave the table open at the server, the third puts it away with a new
    // line. The message depends on what the client wants as well as on what it meets: to pay in
    // parts fails on the client's own unsent order, to erase fails on the other till.
    const struct {
        bool Erases;
        void (*Meanwhile)(Till&);
        const char* Why;
    } cases[] = {{false, SellCappuccino, "Send the order first"}, // it is open there
                 {true, SellCappuccino, "is in use by"},
                 {true, OrderCappuccino, "another till has changed it"}};
    for (const auto& [erases, meanwhile, why] : cases) {
        LinkedTills shop;
        SignOn(shop.Server, Waitress);
        SignOn(shop.Client, Manager);
        Order(shop.Server, Table4, "Noisette");
        ServeTable4Unplugged(shop, Noisette, SellCappuccino, meanwhile);
        shop.Client.Do([=](Till& till) {
            // To erase the whole bill takes the key twice and a confirmation. To pay in parts
            // takes the number of guests before the key for storing.
            if (erases) Serving(till, "").PressTwice(Command::Clear), till.Answer(true);
            if (!erases) till.TouchDigits("2"), till.TouchKey(Command::Store);
            EXPECT_TRUE(till.Shows(why)) << testing::PrintToString(till.Texts());
        });
    }
}

// The client has just opened the table and changes nothing. Its reprint still works with an old
// copy of the bill, which must not be written over the cappuccino that the server has stored
// since.
TEST(TwoTills, WhatAnotherTillOrderedMeanwhileOutlivesAReprintForTheKitchen) {
    LinkedTills shop;
    AtTable4Unplugged(
        shop, [](Till&) {}, OrderCappuccino);
    shop.Client.Do([](Till& till) {
        Serving(till, "").Function(Command::KitchenReprint);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Noisette + Cappuccino);
    // The second half asks for another reprint without paper at the bar. It has to end in a
    // message, since the waiter would otherwise believe that the bar has his ticket.
    std::ofstream(shop.Server.Folder.Root + "/host/devices/bar.prn.state") << "paper end";
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        Serving(till, "").Function(Command::KitchenReprint);
        EXPECT_TRUE(till.Shows("Kitchen printing"));
        till.Answer(true);
    });
}

// Both waiters sell and erase a cappuccino, so the bill's total is the same before and after. A
// comparison of totals alone could not tell that the table was served meanwhile, and one of the
// two entries would be lost.
TEST(TwoTills, WhatAnotherTillTookBackMeanwhileIsToldThoughItLeftTheTableAsItWas) {
    LinkedTills shop;
    const auto takeBack = [](Till& till) {
        TakeBackCappuccino(till);
        till.TouchKey(Command::Done);
    };
    AtTable4Unplugged(shop, TakeBackCappuccino, takeBack);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    ExpectTakenBackCappuccini(shop, 2);
}

// One cappuccino is told when the table is paid, the other was taken back since.
void TakeBackAtPaidTable4(LinkedTills& shop, const char* alsoSold) {
    SignOn(shop.Client, Waitress);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        TakeBackCappuccino(till);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([=](Till& till) {
        OpenTable(till, Table4);
        TakeBackCappuccino(till);
        // This line decides what the last step of the function does: with nothing sold there is no
        // question to ask, with something sold the till asks where it should go.
        if (alsoSold) till.TouchText(alsoSold);
    });
    shop.Unplug(true);
    shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
    SignOn(shop.Server, Manager);
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        Pay(till);
    });
    shop.Unplug(false);
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
}

void ExpectBothErased(LinkedTills& shop) {
    shop.Server.Do([](Till& till) {
        Books_Of(till);
        // Waiter 2 is the waitress. One amount came with the paid bill and the other arrived later
        // by itself, so the sum is two. One would mean that the late one was lost, three that it
        // was told again with the next bill.
        till.Do([] { EXPECT_EQ(ErasedBy(2), 2 * Cappuccino); });
    });
}

TEST(TwoTills, WhatWasTakenBackIsToldOnceThoughAnotherTillHasClosedTheTableMeanwhile) {
    LinkedTills shop;
    TakeBackAtPaidTable4(shop, nullptr);
    shop.Client.Do([](Till& till) { EXPECT_FALSE(till.HasBox()); });
    ExpectBothErased(shop);
    // A new order at the same table shows that the late news has left neither a bill nor a lock
    // behind.
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
}

TEST(TwoTills, WhatWasTakenBackIsToldOnceThoughItsTableBeginsAnew) {
    LinkedTills shop;
    TakeBackAtPaidTable4(shop, "Noisette");
    shop.Client.Do([](Till& till) {
        EXPECT_TRUE(till.Shows("the guests have gone"));
        // Yes lets the order begin a new bill at the same table. The answer no, used in a later
        // test, leaves the order in hand for another table.
        till.Answer(true);
    });
    BothSee(shop, Table4, Noisette);
    // The new bill is closed too before the erased amounts are read. If it carried the second
    // cappuccino once more, the sum would show it by then.
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        Pay(till);
    });
    ExpectBothErased(shop);
}

// The other waiter stays at the table until this one has found another place for his order.
void LoseTable4(LinkedTills& shop) {
    AtTable4Unplugged(shop, SellCappuccino, [](Till&) {});
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("is in use by") && till.Shows("Camille"));
        till.Answer(true);
    });
}

TEST(TwoTills, AnOrderForATableThatAnotherWaiterTookMeanwhileGoesElsewhere) {
    LinkedTills shop;
    LoseTable4(shop);
    shop.Client.Do([](Till& till) {
        // The refused order is brought to another table. Its own line goes there alone: the
        // noisette was stored at table 4 and stays with the guests who ordered it.
        OpenTable(till, Table5);
        till.Answer(true);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    BothSee(shop, Table5, Cappuccino);
    // The other waiter leaves his table only now, so the order has found its new place while table
    // 4 was still taken.
    shop.Server.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, Noisette);
}

// The other way out of a refused order is to erase it. Nothing is left to store then, so Done must
// end without a box though the other waiter still has the table. The erased amount has to be
// counted all the same.
TEST(TwoTills, AnOrderForATableThatAnotherWaiterTookMeanwhileIsTakenBack) {
    LinkedTills shop;
    LoseTable4(shop);
    shop.Client.Do([](Till& till) {
        // The first line is the noisette that the table had, the second is the refused cappuccino.
        // To erase the first would change the other waiter's bill.
        till.TouchAt(SecondLine);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
    shop.Server.Do([](Till& till) {
        till.TouchKey(Command::Done);
        Books_Of(till);
        till.Do([] { EXPECT_EQ(ErasedBy(2), Cappuccino); });
    });
    BothSee(shop, Table4, Noisette);
}

// After a receipt without paper the client has the table open with nothing new to order. When the
// table is lost to another waiter, Done has nothing to send and simply lets go. A box would leave
// the waiter at a table that he can't do anything for.
TEST(TwoTills, WhoseReceiptFailedLeavesATableThatAnotherWaiterTookMeanwhile) {
    LinkedTills shop;
    const auto findNoPaper = [](Till& till) {
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper end";
        till.TouchKey(Command::Document, Receipt);
        till.Answer(true);
    };
    AtTable4Unplugged(shop, findNoPaper, [](Till&) {});
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
}

// The guests change tables at the server while the client has a larger order for them. The till
// must find them by itself and ask nothing, as there is only one place where their bill can be.
TEST(TwoTills, AnOrderFollowsItsGuestsToTheirNewTable) {
    LinkedTills shop;
    const auto sellMore = [](Till& till) {
        SellCappuccino(till);
        till.TouchAt(FirstLine); // and one more of what the table has
        till.TouchDigits("2");
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Done);
    };
    AtTable4Unplugged(shop, sellMore, [](Till& till) {
        OpenTable(till, Table5);
        till.Answer(true);
        till.TouchKey(Command::Done);
    });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    // One noisette was stored and moved. The client brings the difference of its line, a second
    // noisette, and the cappuccino. At the old table there must be no new bill.
    BothSee(shop, Table5, 2 * Noisette + Cappuccino);
    BothSee(shop, Table4, -1);
}

struct MovedOrder {
    uint32_t From, To; // 0: the counter
    bool Arrives;      // only the answer is lost
};

// A bill moves to another table as the link fails, and the waiter tries again. In two rounds the
// server has carried it out and just the answer is lost; in the third the request never arrives.
// To the client these look the same, but in the first case the repeat must add nothing and in the
// second it must add the order.
TEST(TwoTills, AnOrderThatMovesAsTheCableGoesIsMadeOnceThoughOthersServeItsNewTable) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table5, "Noisette");
    for (const MovedOrder order : {MovedOrder{0, Table4, true}, {Table5, Table6, true}, {0, Table4, false}}) {
        shop.Client.Do([=](Till& till) {
            till.Do([] { ServerWaitTouchableMs = 0; });
            if (order.From) OpenTable(till, order.From);
            till.TouchText("Cappuccino");
            OpenTable(till, order.To); // which is asked
        });
        // To cut at the answer lets the server finish the transfer first. To cut after 0 frames
        // stops the request itself.
        order.Arrives ? shop.UnplugAtAnswerTo(Net::TransferBill::Code) : shop.UnplugAfter(0);
        shop.Client.Do([](Till& till) { till.Answer(true); });
        shop.Server.Until([=] { return !TableLocks.IsHeld({0, static_cast<uint16_t>(order.To)}); });
        shop.Server.Do([=](Till& till) {
            OpenTable(till, order.To);
            // When the move has not arrived, another waiter orders at the target and puts it away.
            // When it has arrived, he keeps the table open until the client has read its message,
            // so the first attempt to settle it meets a table in use.
            if (!order.Arrives) till.TouchText("Noisette"), till.TouchKey(Command::Done);
        });
        shop.Unplug(false);
        WaitForLink(shop.Client);
        shop.Client.Do([](Till& till) {
            EXPECT_TRUE(till.Shows("Not possible now"));
            till.Answer(true);
        });
        if (order.Arrives) shop.Server.Do([](Till& till) { till.TouchKey(Command::Done); });
        shop.Client.Do([=](Till& till) { // so he tries again
            OpenTable(till, order.To);
            while (till.HasBox()) till.Answer(true);
            // The page of the first choice is where the waiter can go on selling. Whether a bill
            // is in hand by then depends on the round, so Done is pressed only when it has rows.
            TouchUntil(till, false, Command::LinkPage, KeyPage::FirstChoice);
            if (till.Records().Bill.RowCount) till.TouchKey(Command::Done);
        });
    }
    // Table 4 gets a cappuccino in the first and third rounds and the server's noisette in the
    // third. Table 6 gets the noisette that was at table 5 and one cappuccino. That makes three
    // cappuccini at the bar, one for each round.
    BothSee(shop, Table4, Noisette + 2 * Cappuccino);
    BothSee(shop, Table6, Noisette + Cappuccino);
    shop.Server.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Bar, "Cappuccino"), 3); });
}

TEST(TwoTills, AnOrderForGuestsWhoHavePaidGoesWhereItsWaiterSays) {
    LinkedTills shop;
    AtTable4Unplugged(shop, SellCappuccino, Pay);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("the guests have gone"));
        // No refuses to begin a new bill at the table that was paid. The order remains in hand,
        // and the waiter names its new table himself.
        till.Answer(false);
        OpenTable(till, Table5);
        till.Answer(true);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    BothSee(shop, Table5, Cappuccino);
    BothSee(shop, Table4, -1);
}

// The client has taken cash for a table that the server closes meanwhile. A payment, and the
// rounding that comes with it, are rows like dishes are. They must not pass for an unsent order,
// or the next guests would find them on their bill.
TEST(TwoTills, MoneyForATableThatWasPaidElsewhereIsNoOrderForTheNextGuests) {
    LinkedTills shop;
    shop.Client.Do([] { SetupEdit()->TruncationUnit = 4; }); // the rounding is a row, too
    AtTable4Unplugged(
        shop, [](Till& till) { till.TouchKey(Command::Payment, Cash); }, Pay);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("the guests have gone"));
        till.Answer(true);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
    BothSee(shop, Table4, -1);
}

// The client erases a stored line while the server adds to the bill. The erasure can't simply be
// applied to lines that have changed, so the till drops it and asks the waiter to look again. He
// repeats it, and it must count once.
TEST(TwoTills, WhatIsTakenBackOfAnOrderThatOthersHaveChangedIsTakenBackOnce) {
    LinkedTills shop;
    const auto takeBack = [](Till& till) {
        // The first line is the stored noisette, and not the cappuccino that the client has just
        // sold.
        till.TouchAt(FirstLine);
        till.TouchKey(Command::Clear);
    };
    const auto change = [=](Till& till) {
        SellCappuccino(till);
        takeBack(till);
    };
    AtTable4Unplugged(shop, change, [](Till& till) {
        SellCappuccino(till);
        till.TouchKey(Command::Done);
    });
    shop.Client.Do([=](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Check what you took back"));
        till.Answer(true);
        takeBack(till);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    // The client's and the server's cappuccino remain and the noisette is gone. Had the first
    // erasure been kept besides the repeated one, the total would be too low by a noisette.
    BothSee(shop, Table4, 2 * Cappuccino);
}

// A line that was stored is erased just before the pre-bill. Both the pre-bill and the receipts
// that follow go through the server, and each could sign the erasure. It must be signed exactly
// once, whether the table is paid as a whole or by two guests in shares.
TEST(TwoTills, WhatIsTakenBackBeforeThePreBillIsSignedOnce) {
    for (const bool showsShares : {false, true}) {
        LinkedTills shop;
        SignOn(shop.Client, Manager);
        Order(shop.Client, Table4, "Noisette");
        Order(shop.Client, Table4, "Cappuccino");
        BothSee(shop, Table4, Noisette + Cappuccino);
        shop.Client.Do([=](Till& till) {
            OpenTable(till, Table4);
            till.TouchAt(SecondLine);
            till.TouchKey(Command::Clear);
            if (showsShares) {
                till.TouchDigits("2");
                till.TouchKey(Command::Store);
                ASSERT_EQ(till.Screen(), Screens::Payment);
                Serving(till, "").Post(Command::Document, PreBill);
                // Each share needs its own receipt, so the button is touched twice. The books then
                // show two halves of a noisette in place of one whole.
                for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
                return;
            }
            till.TouchKey(Command::Document, PreBill);
            OpenTable(till, Table4);
            Pay(till);
        });
        BothSee(shop, Table4, -1);
        shop.Server.Do([=](Till& till) {
            Books_Of(till).ExpectTotals(showsShares ? std::vector{Noisette / 2, Noisette / 2} : std::vector{Noisette});
            const std::string signedHere = FileText(FiscalDocuments_File());
            constexpr std::string_view takenBack = ";3,82;v;";
            const size_t first = signedHere.find(takenBack);
            EXPECT_NE(first, signedHere.npos);
            // The search goes on one character behind the first hit, so a second hit would be
            // another entry. The check before it makes sure that there was a first.
            EXPECT_EQ(signedHere.find(takenBack, first + 1), signedHere.npos);
        });
    }
}

TEST(TwoTills, WhatIsTakenBackAfterThePreBillFailedIsNotPaid) {
    // The link is cut after this many frames, a point at which the order has gone out but the
    // pre-bill has not succeeded. The number follows from the exchange between the tills, so a
    // change to that exchange can move it.
    constexpr int ordered = 6;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Cappuccino");
    });
    shop.CutAfter(ordered);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, PreBill);
        EXPECT_TRUE(till.Shows("Not possible now"));
        till.Answer(true);
    });
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        // The first erasure can be met by a question, after which the line has to be erased again.
        // Two tries are the limit, and an empty hand ends the loop sooner. A third need would
        // leave the cappuccino in the final total.
        for (int tries = 0; tries < 2 && till.Records().Bill.RowCount; tries++) {
            till.TouchAt(SecondLine);
            till.TouchKey(Command::Clear);
            till.TouchKey(Command::Done);
            if (till.HasBox()) till.Answer(true); // it has to be taken back once more
        }
    });
    BothSee(shop, Table4, Noisette);
}

// The waitress raises the price of a stored line while the server adds another. The new price
// belongs to a line that the server knows at the old price, and adding the client's news must
// carry it over.
TEST(TwoTills, APriceThatWasRaisedHoldsThoughOthersHaveServedTheTableMeanwhile) {
    LinkedTills shop;
    const auto raisePrice = [](Till& till) {
        till.Do([] {
            // The right to change prices is set in the client's own record of waiter 2, the
            // waitress. She could not use the price key without it.
            CWaiterCursor waiter;
            waiter.Read(2);
            waiter.Record.ChangePrice = 1;
            EXPECT_TRUE(waiter.Write());
        });
        till.TouchAt(FirstLine);
        till.TouchDigits("500");
        till.TouchKey(Command::Price);
        // This Done ends the work on the line and leaves the bill in hand. The order is sent by
        // the Done that follows after the link is back.
        till.TouchKey(Command::Done);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 500);
    };
    AtTable4Unplugged(shop, raisePrice, OrderCappuccino);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, 500 + Cappuccino);
}

// The client is about to print a receipt from a copy in which the noisette still costs money. The
// receipt has to be stopped, not corrected in silence, since the guest would pay an amount that
// the waiter hasn't seen. The cappuccino is then stored, and the noisette stays free.
TEST(TwoTills, WhatAnotherTillGaveAwayMeanwhileIsNotPaid) {
    LinkedTills shop;
    AtTable4Unplugged(shop, SellCappuccino, [](Till& till) {
        GiveAwayFirstLine(till);
        till.TouchKey(Command::Done);
    });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("another till has changed it"));
        till.Answer(true);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Cappuccino);
}

void GiveAwayAsWaitress(Till& till) {
    // The right has to be given in the till's own process, before the line is touched. The table
    // has one noisette, so its total falls to 0 when that is given away.
    till.Do(LetWaitressGiveAway);
    GiveAwayFirstLine(till);
    EXPECT_EQ(till.Records().Bill.RunningTotal, 0);
}

// Unlike a new line, a gift can't be added to a bill that has changed meanwhile. The waitress is
// told to look at it again and repeats it on the present bill. The final total has the server's
// cappuccino and no noisette.
TEST(TwoTills, WhoGaveSomethingAwayReadsThatAnotherTillHasServedTheTableMeanwhile) {
    LinkedTills shop;
    AtTable4Unplugged(shop, GiveAwayAsWaitress, OrderCappuccino);
    shop.Client.Do([=](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Check what you gave away"));
        till.Answer(true);
        GiveAwayFirstLine(till);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    BothSee(shop, Table4, Cappuccino);
}

// With the table open at the other till, the gift is refused but kept. The stored price stays as
// it was until the server's waiter leaves; then the same key is enough, and nothing has to be
// given away again.
TEST(TwoTills, WhatIsGivenAwayWaitsForATableThatAnotherTillHasTakenMeanwhile) {
    LinkedTills shop;
    AtTable4Unplugged(shop, GiveAwayAsWaitress, [](Till&) {});
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("is in use by"));
        till.Answer(true);
    });
    shop.Server.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    // The bill is still there with its line, now at no cost. A closed table would give -1.
    BothSee(shop, Table4, 0);
}

// The server divides the table into two parts, so there is no single bill that the order could
// join. The waitress has to read that reason, and not that the table is in use or was paid.
TEST(TwoTills, AnOrderForATableThatWasDividedMeanwhileIsRefusedAsSuch) {
    LinkedTills shop;
    AtTable4Unplugged(shop, SellCappuccino, [](Till& till) {
        Open(till, Screens::SplitMenu, 2);
        till.Touch(SplitMenuZones::Back);
    });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("the bill is split")) << testing::PrintToString(till.Texts());
    });
}

// The guests have paid the full price before the gift arrived. It can't be applied any more, so
// the till says so once and then drops the bill, which has no new order to place.
TEST(TwoTills, WhoGaveSomethingAwayReadsThatItsGuestsHavePaidElsewhere) {
    LinkedTills shop;
    AtTable4Unplugged(shop, GiveAwayAsWaitress, Pay);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Check what you gave away"));
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
}

void OpenToPayHalf(Till& till) {
    OpenTable(till, Table4);
    till.TouchDigits("2");
    till.TouchKey(Command::Store);
}

// The client shows the shares of a noisette while the server adds a cappuccino. To print half of
// the old amount would be wrong for both guests, so the receipt is refused. One box is enough: a
// second one about the printer would send the waiter to look for a fault that isn't there.
TEST(TwoTills, WhoIsToPayHalfATableReadsThatAnotherTillHasChangedIt) {
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    SignOn(shop.Client, Manager);
    Order(shop.Server, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do(OpenToPayHalf);
    shop.Unplug(true);
    shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
    Order(shop.Server, Table4, "Cappuccino");
    shop.Unplug(false);
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        till.TouchText("Receipt");
        EXPECT_TRUE(till.Shows("another till has changed it"));
        till.Answer(true);
        EXPECT_FALSE(till.HasBox()) << "it has nothing to do with the printer";
    });
}

void SplitOff(Till& till, const char* item) {
    till.TouchText(item);
    till.TouchButton(SplitKeys::MoveToPart);
}

void OrderTwoCoffees(LinkedTills& shop, TillProcess& at) {
    for (const char* item : {"Noisette", "Cappuccino"}) Order(at, Table4, item);
    BothSee(shop, Table4, Noisette + Cappuccino);
}

// Without a number of guests before it, the store key opens the page where lines are moved, while
// a number leads to equal shares. A failed ASSERT here leaves only this helper, so the caller
// still goes on with its own steps.
void OpenToSplit(Till& till) {
    OpenTable(till, Table4);
    till.TouchKey(Command::Store);
    ASSERT_EQ(till.Screen(), Screens::TableSplit);
}

// The time comes as one number in the form in which bills keep their opening time. For 153045 the
// hour is 153045 / 10000 = 15, the minute 1530 % 100 = 30 and the second 45. The date is read
// first and stays as it is.
void SetClock(int hhmmss) {
    PackedClock then = Clock_ReadPacked();
    then.Hour = static_cast<uint32_t>(hhmmss) / 10000;
    then.Minute = static_cast<uint32_t>(hhmmss) / 100 % 100;
    then.Second = static_cast<uint32_t>(hhmmss) % 100;
    EXPECT_TRUE(Clock_SetPacked(then));
}

// Who sells there in the same second has nothing to do with it: at the counter, or the parcel of that number.
TEST(TwoTills, ATableThatIsDividedIsWholeAgainWhateverAnotherTillSells) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    OrderTwoCoffees(shop, shop.Server);
    // The server holds a part of the table in hand, and the time at which that bill began is
    // brought back to the test. The client can then open its own sales in the very same second.
    const int begun = shop.Server.Ask([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Noisette");
        till.TouchKey(Command::LinkPage);
        return static_cast<int>(till.Records().Bill.OpenTime);
    });
    shop.Client.Do([=](Till& till) {
        till.TouchText("Cappuccino");
        till.Do([=] { SetClock(begun); });
        Pay(till);
        EXPECT_FALSE(till.HasBox());
        till.Do([&] {
            // The 3 stands in the upper half of the value, which gives 196608. It sends the same
            // table number to another kind of bill than the tables of the room.
            constexpr uint32_t parcels = 3 << 16;
            // The clock has gone on since the first sale, so it is set back once more for the
            // second one.
            SetClock(begun);
            Screen_Post(till.Records().Event, Screens::Sales, static_cast<uint8_t>(Command::Track), 0, Table4, parcels);
        });
        till.TouchText("Cappuccino");
        Pay(till);
        EXPECT_FALSE(till.HasBox());
    });
    shop.Server.Do([](Till& till) {
        Books_Of(till).ExpectTotals({Cappuccino, Cappuccino});
        // The part was never paid, so it returns to the table and the whole bill is stored again.
        // If one of the client's sales had been taken for this part, its noisette would count as
        // paid and be missing here.
        till.TouchKey(Command::Store);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Noisette + Cappuccino);
}

// Lines leave a table in three ways here: paid by themselves, moved to another table, and paid
// after a visit to the items. Both the server and later the client are killed in between, so what
// is left of the table has to be on the server's disk after each step.
TEST(TwoTills, LinesThatAreSplitOffLeaveTheRestOfTheTable) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    for (const char* item : {"Noisette", "Noisette", "Cappuccino", "Cappuccino"}) Order(shop.Server, Table4, item);
    BothSee(shop, Table4, 2 * Noisette + 2 * Cappuccino);
    shop.Server.Do([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Noisette");
        till.TouchButton(SplitKeys::Document);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Noisette + 2 * Cappuccino);
    shop.Server.Kill();
    shop.Server.Start();
    WaitForLink(shop.Client);
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Cappuccino");
        till.TouchKey(Command::Digit, '5');
        till.TouchButton(SplitKeys::ToTable);
        if (till.HasBox()) till.Answer(true);
        SplitOff(till, "Cappuccino");
        till.TouchKey(Command::LinkPage);
        Pay(till);
        // The noisette is left at the table, so paying leads back to the page for splitting and
        // not to a new sale.
        EXPECT_EQ(till.Screen(), Screens::TableSplit);
    });
    // The client dies while it still shows the rest of the table. The server must have that rest
    // by itself: one noisette at table 4, and the moved cappuccino at table 5. The books contain
    // just the two lines that were paid.
    shop.Client.Kill();
    shop.Server.Until([] { return TotalOf(Table4) == Noisette && TotalOf(Table5) == Cappuccino; });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette, Cappuccino}); });
}

TEST(TwoTills, AManagerUnlocksATableAndNoOrderIsLost) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Noisette");
    });
    SignOn(shop.Server, Waitress);
    shop.Server.Do([] { Sales().Unlock({0, Table4}, 1); });
    // The client has to have heard that its table was freed before the other waitress serves it.
    // The test then covers a till that knows of it and still keeps its unsent line.
    shop.Client.Until([] { return !TableLocks.IsHeld({0, Table4}); });
    Order(shop.Server, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    BothSee(shop, Table4, Noisette + Cappuccino);
}

// A part that was split off takes one more noisette and is paid with it. The receipt covers both
// coffees, and the table keeps the noisette that was never moved. If the added one were taken from
// the table, nothing would be left there.
TEST(TwoTills, AGuestsPartThatGetsMoreItemsLeavesTheTable) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    OrderTwoCoffees(shop, shop.Client);
    shop.Client.Do([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Cappuccino");
        till.TouchKey(Command::LinkPage); // more items
        ASSERT_EQ(till.Screen(), Screens::Sales);
        // The page key may lead to a page without this item, in which case a second press brings
        // it up.
        if (!till.Shows("Noisette")) till.TouchKey(Command::LinkPage);
        till.TouchText("Noisette");
        Pay(till);
        EXPECT_FALSE(till.HasBox());
        if (till.Screen() == Screens::TableSplit) till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Noisette);
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette + Cappuccino}); });
}

// Afterwards the manager at the client has a cappuccino as the part in hand, with the items on
// show, and the table itself has the noisette left. Nothing of it is paid yet.
void SplitOffAtClient(LinkedTills& shop) { // which shows the items again
    SignOn(shop.Server, Waitress);
    SignOn(shop.Client, Manager);
    OrderTwoCoffees(shop, shop.Server);
    shop.Client.Do([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Cappuccino");
        till.TouchKey(Command::LinkPage);
    });
}

// When the cable goes, the unpaid part counts as still at the table, so the server shows both
// coffees. It sells one more. The client then brings its part back with a further noisette, and
// neither till's addition may push out the other's.
TEST(TwoTills, WhatIsAddedToAGuestsPartLeavesWhatAnotherTillHasOrderedMeanwhile) {
    LinkedTills shop;
    SplitOffAtClient(shop);
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"); });
    shop.Unplug(true);
    shop.Server.Until([] { return TotalOf(Table4) == Noisette + Cappuccino; });
    Order(shop.Server, Table4, "Noisette");
    shop.Unplug(false);
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done); // back to the table
        EXPECT_TRUE(till.Shows("another till has changed it"));
        till.Answer(true);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
    });
    // Two coffees were there at first, the client added a noisette to the part, and the server
    // added one to the table. That gives three noisettes and one cappuccino.
    BothSee(shop, Table4, 3 * Noisette + Cappuccino);
}

// One half of the cappuccino is already paid when the cable goes, so the part no longer belongs to
// the table and the server shows the noisette alone. The other half has to be payable afterwards,
// whether the server's waiter has put the table away or still has it open.
TEST(TwoTills, GuestsWhoShareAPartLeaveTheirTableWhatAnotherTillOrdersMeanwhile) {
    for (const bool isHeld : {false, true}) {
        LinkedTills shop;
        SplitOffAtClient(shop);
        shop.Client.Do([](Till& till) {
            till.TouchDigits("2");
            till.TouchKey(Command::Store);
            ASSERT_EQ(till.Screen(), Screens::Payment);
            till.TouchText("Receipt");
        });
        shop.Unplug(true);
        shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
        shop.Server.Do([=](Till& till) {
            OpenTable(till, Table4);
            till.TouchText("Noisette");
            if (!isHeld) till.TouchKey(Command::Done);
        });
        shop.Unplug(false);
        WaitForLink(shop.Client);
        shop.Client.Do([=](Till& till) {
            till.TouchText("Receipt");
            // With the table still held at the server, the client is told so but can go on. The
            // message concerns the table's rest, not the share that is being paid.
            if (isHeld) Expect(till, "is in use by");
            EXPECT_FALSE(till.HasBox()) << testing::PrintToString(till.Texts());
            till.TouchButton(SplitKeys::Leave);
            till.TouchKey(Command::Done);
        });
        if (isHeld) shop.Server.Do([](Till& till) { till.TouchKey(Command::Done); });
        // The first noisette and the one ordered meanwhile are at the table. The money is that of
        // the two halves of the cappuccino and nothing else.
        BothSee(shop, Table4, 2 * Noisette);
        shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, Cappuccino); });
    }
}

// The same command holds a line that is free and fires one that is held. What it does depends on
// the state of the line, so the tests call this once to hold and once more to fire.
void HoldOrFireFirstLine(Till& till) {
    till.TouchAt(FirstLine);
    till.Do(
        [&] { Screen_Post(till.Records().Event, SameScreen, static_cast<uint8_t>(Command::HoldAndFire), 0, 0, 0); });
}

void HoldACappuccino(Till& till) {
    OpenTable(till, Table4);
    till.TouchText("Cappuccino");
    HoldOrFireFirstLine(till);
    till.TouchKey(Command::Done);
}

// This does the same by another way: the reprint function, used while a line is chosen, keeps the
// line back or orders it. The page key afterwards leaves the functions.
void KeepFirstLineOrOrderIt(Till& till) {
    till.TouchAt(FirstLine);
    Serving(till, "").Function(Command::KitchenReprint);
    till.TouchKey(Command::LinkPage);
}

// Both ways of holding a line are tried, each at a table of its own. In the first pass the line is
// new and held, and the bar must get nothing; in the second it is released, and the bar gets one
// more.
TEST(TwoTills, WhatWasHeldIsMadeWhenItIsFired) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int made = 0;
    for (const auto& [at, keepOrOrder] : {std::pair(Table4, &HoldOrFireFirstLine), {Table5, KeepFirstLineOrOrderIt}}) {
        const uint32_t table = at;
        void (*const change)(Till&) = keepOrOrder;
        for (const bool isNew : {true, false}) {
            // This adds 1 in the pass that fires. The expected tickets are thus 0 and 1 at table
            // 4, then 1 and 2 at table 5, since the bar's paper is common to both.
            made += !isNew;
            shop.Client.Do([=](Till& till) {
                OpenTable(till, table);
                if (isNew) till.TouchText("Cappuccino");
                change(till);
                till.TouchKey(Command::Done);
            });
            BothSee(shop, table, Cappuccino);
            shop.Server.Do([=](Till& till) {
                EXPECT_TRUE(Eventually([&] { return TimesOn(Books_Of(till).Bar, "Cappuccino") == made; }));
            });
        }
    }
}

TEST(TwoTills, WhoPaysAtTheCounterHasHisWaitingDishBeforeTheNextGuestPays) {
    LinkedTills shop;
    for (TillProcess* at : {&shop.Server, &shop.Client})
        at->Do([] { SetupEdit()->AutoLevelCourse = SetupEdit()->BistrotDocument = Receipt; });
    SignOn(shop.Client, Waitress);
    const auto serve = [&](const char* dish) {
        shop.Client.Do([=](Till& till) {
            Serving waitress(till, "");
            waitress.Post(Command::CourseLevel);
            waitress.Sell("Mains", dish);
            waitress.Post(Command::Seat); // the first time: from now on they pay one by one
            // The key has to be pressed twice for the first guest, and the counter tells when that
            // is so. For the next guest one press is enough.
            if (waitress.Bill().SplitCounter == 1) waitress.Post(Command::Seat);
        });
        return shop.Server.Ask([=](Till& till) { return TimesOn(Books_Of(till).Kitchen, dish); });
    };
    // The count is taken as soon as this guest has paid. Were his dish held until the next one
    // pays, the first call would give 0.
    EXPECT_EQ(serve("Poulet"), 1);
    EXPECT_EQ(serve("Confit"), 1);
}

// The client calls a held dish from a copy that is out of date by the server's noisette. A call
// can't be merged like a new line, so the waitress is told and calls again. The first call must
// not have reached the bar, or there would be two tickets.
TEST(TwoTills, WhoCallsADishReadsThatAnotherTillHasServedTheTableMeanwhile) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    shop.Client.Do(HoldACappuccino);
    ServeTable4Unplugged(shop, Cappuccino, HoldOrFireFirstLine, [](Till& till) {
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
    });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Check what you called"));
        till.Answer(true);
        HoldOrFireFirstLine(till);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
    BothSee(shop, Table4, Cappuccino + Noisette);
    shop.Server.Do(
        [](Till& till) { EXPECT_TRUE(Eventually([&] { return TimesOn(Books_Of(till).Bar, "Cappuccino") == 1; })); });
}

// The server has fired the held drink while the client's copy still shows it as held. If the
// client fired it too, it is told and has nothing more to do; if it just sold something else,
// there is nothing to tell. In either case the bar makes the drink once.
TEST(TwoTills, ADishThatTheServerCalledMeanwhileIsMadeOnce) {
    for (const bool isCalledByBoth : {true, false}) {
        LinkedTills shop;
        SignOn(shop.Server, Manager);
        SignOn(shop.Client, Waitress);
        shop.Client.Do(HoldACappuccino);
        const auto here = [=](Till& till) { isCalledByBoth ? HoldOrFireFirstLine(till) : SellNoisette(till); };
        ServeTable4Unplugged(shop, Cappuccino, here, [](Till& till) {
            HoldOrFireFirstLine(till);
            till.TouchKey(Command::Done);
        });
        shop.Client.Do([=](Till& till) {
            till.TouchKey(Command::Done);
            // The box is expected exactly when both have called the dish. In the other case the
            // client's noisette is stored without a word.
            EXPECT_EQ(till.Shows("Check what you called"), isCalledByBoth);
            if (!isCalledByBoth) return;
            till.Answer(true);
            till.TouchKey(Command::Done);
        });
        BothSee(shop, Table4, isCalledByBoth ? Cappuccino : Cappuccino + Noisette);
        shop.Server.Do([](Till& till) {
            EXPECT_EQ(TimesOn(Books_Of(till).Bar, "Cappuccino"), 1);
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, Table4, bill));
            // The old copy at the client still had the line on hold. Storing the client's order
            // must not bring that mark back, since the dish would then wait a second time.
            EXPECT_FALSE(AnyRow(bill, [](const TrackRow& row) { return row.OnHold; }));
        });
    }
}

// The filter lets everything through except the command that notes a part. A server that doesn't
// answer to it counts as an older one for the client, which the test checks with Server_IsPlain.
bool KnowsNoNotes(LinkFrame& frame) { return frame.Head.Command != Net::NoteSplitOff::Code; }

struct PartsOfATable : testing::TestWithParam<bool> {};

// Two noisettes and two cappuccini are paid or moved in all the ways the split page offers: a part
// by itself, a part by way of the payment page, a part to another table, and finally equal shares.
// The parameter is true for a server that doesn't know the note, and the money must come out the
// same.
TEST_P(PartsOfATable, AreEachPaidOnceWhateverTheServerKnows) {
    LinkedTills shop(GetParam() ? KnowsNoNotes : nullptr);
    SignOn(shop.Client, Manager);
    for (const char* item : {"Noisette", "Noisette", "Cappuccino", "Cappuccino"}) Order(shop.Client, Table4, item);
    shop.Client.Do([isPlain = GetParam()](Till& till) {
        EXPECT_EQ(Server_IsPlain(), isPlain);
        OpenToSplit(till);
        SplitOff(till, "Noisette");
        till.TouchButton(SplitKeys::Document);
        SplitOff(till, "Noisette");
        till.TouchKey(Command::Store);
        till.TouchText("Receipt");
        SplitOff(till, "Cappuccino");
        till.TouchKey(Command::Digit, '5');
        till.TouchButton(SplitKeys::ToTable);
        if (till.HasBox()) till.Answer(true);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Cappuccino);
    BothSee(shop, Table5, Cappuccino);
    shop.Client.Do([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Cappuccino");
        till.TouchButton(SplitKeys::Document);
        // This was the last line of the table, so the client returns to selling and not to the
        // split page.
        EXPECT_EQ(till.Screen(), Screens::Sales);

        OpenTable(till, Table5);
        till.TouchKey(Command::Digit, '2');
        till.TouchKey(Command::Store);
        ASSERT_EQ(till.Screen(), Screens::Payment);
        till.TouchText("Receipt");
        till.TouchText("Receipt");
        EXPECT_FALSE(till.HasBox());
    });
    BothSee(shop, Table4, -1);
    BothSee(shop, Table5, -1);
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        // The amounts stand in the order of payment. Table 5 is paid last in two equal shares, and
        // together they make up the second cappuccino.
        EXPECT_EQ(books.Signed, (std::vector{Noisette, Noisette, Cappuccino, Cappuccino / 2, Cappuccino / 2}));
        EXPECT_EQ(books.Paid, 2 * Noisette + 2 * Cappuccino);
        EXPECT_EQ(TimesOn(books.Bar, "Noisette"), 2);
        till.Do([] { // though only the client has shown them
            const std::string sold = FileText("\\Flash Disk\\Q7R\\Nf525\\NFData\\Fiscal.csv");
            // The inner search finds the first entry and the outer one starts a character behind
            // it, so the text has to occur at least twice.
            EXPECT_NE(sold.find("Complete meal", sold.find("Complete meal") + 1), std::string::npos);
        });
    });
}

// The names replace the bare numbers that the framework would give to the two cases, so a failure
// tells which kind of server it met.
INSTANTIATE_TEST_SUITE_P(TwoTills, PartsOfATable, testing::Bool(),
                         [](auto isPlain) { return isPlain.param ? "OlderServer" : "SameServer"; });

// Three guests share a cappuccino, and the tills show the choice of parts at the same time. A part
// that was paid at the server still stands on the client's screen. Choosing it must give a message
// and a fresh list, and not a bill that has been paid.
TEST(TwoTills, AGuestWhoHasPaidElsewhereIsNoMoreAmongThoseWhoShareHisTable) {
    constexpr uint16_t confirm = 100;
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    SignOn(shop.Server, Manager);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        Open(till, Screens::SplitMenu, 3);
        till.Touch(SplitMenuZones::Back);
        OpenTable(till, Table4);
        ASSERT_EQ(till.Screen(), Screens::SplitMenu);
    });
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        ASSERT_EQ(till.Screen(), Screens::SplitMenu);
        till.TouchButton(0);
        till.TouchButton(confirm);
        Pay(till);
    });
    // The client's own record of the first part has to be gone first. Its screen is older than
    // that, which is the state to be tested.
    shop.Client.Until([] { return !Track_Exists(0, PartNumber(Table4, 1)); });
    shop.Client.Do([](Till& till) {
        till.TouchButton(0);
        till.TouchButton(confirm);
        EXPECT_TRUE(till.Shows("another till has changed it"));
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::SplitMenu);
        // The same button now stands for the second part, because the list was built anew without
        // the first. It is worth a third of the cappuccino.
        till.TouchButton(0);
        till.TouchButton(confirm);
        EXPECT_EQ(till.Records().Bill.Number, PartNumber(Table4, 2));
        EXPECT_EQ(till.Records().Bill.RunningTotal, Cappuccino / 3);
        Pay(till);
    });
    // Both are static so that the record loaded in one call is still there in a later call in the
    // same process.
    static constexpr uint16_t last = PartNumber(Table4, 3);
    static TrackRecord known;
    shop.Client.Do([] { EXPECT_TRUE(Track_Load(0, last, known)); });
    shop.Server.Do([](Till& till) { OpenTable(till, Table4), Pay(till); });
    shop.Client.Until([] { return !Track_Exists(0, last); });
    shop.Client.Do([](Till& till) {
        // The paid part is put back into the client's store by hand, as if the server's news had
        // not come yet. A handheld and the till itself must then both be turned away by the
        // server, though the client's own data say that the part is open.
        till.Do([] { EXPECT_TRUE(Track_Save(0, last, known)); }); // the news is still on its way
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Ask(TableRequest, last), static_cast<int>(HxuStatus::Held));
        OpenTable(till, Table4);
        Expect(till, "another till has changed it");
        EXPECT_EQ(+till.Records().Bill.Number, 0);
    });
}

// Two tables are linked and have one bill, kept at table 4. After a part of it was paid the link
// must still stand, so the remaining guests can pay from table 5 as well. With the last payment
// both the bill and the link have to end.
TEST(TwoTills, WhoSharesABillPaysAtAnyOfItsJoinedTablesWhichThenAreFreeForOthers) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        till.Do([] { EXPECT_TRUE(Bills().Link(LinkAction::Link, std::array<uint16_t, 2>{Table4, Table5})); });
        OpenTable(till, Table4);
        for (const char* item : {"Noisette", "Cappuccino"}) till.TouchText(item);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Noisette + Cappuccino);
    shop.Client.Do([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Noisette");
        till.TouchButton(SplitKeys::Document);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do([](Till& till) {
        till.Do([] { EXPECT_EQ(Track_ReadOwner(0, Table5), Table4); });
        OpenTable(till, Table4);
        Open(till, Screens::SplitMenu, 2);
        till.Touch(SplitMenuZones::Back);
        for (int guest = 0; guest < 2; guest++) {
            OpenTable(till, Table5);
            // The first guest finds two parts and has to choose one. When he has paid there is one
            // left, which opens directly.
            if (guest == 0) till.TouchButton(0), till.TouchButton(100);
            EXPECT_EQ(till.Records().Bill.RunningTotal, Cappuccino / 2);
            Pay(till);
        }
    });
    // An owner of 0 means that table 5 belongs to no other table any more. The bill alone could be
    // gone while the table stayed bound.
    shop.Client.Until([] { return !Track_Exists(0, Table4) && Track_ReadOwner(0, Table5) == 0; });
}

// The first half is booked, but the answer with its number is lost, so the client still believes
// that two shares are open. The second half is paid at the server. When the client asks for a
// receipt again it must be refused, or the table would bring in one and a half times its price.
TEST(TwoTills, NobodyPaysTwiceForATableWhoseLastPartAnotherTillWasPaidFor) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    shop.Client.Do([] { ServerWaitTouchableMs = 0; });
    shop.UnplugAtAnswerTo(Net::DocumentNumbered::Code);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchKey(Command::Digit, '2');
        till.TouchKey(Command::Store);
        till.TouchText("Receipt");
    });
    // Half the price at the server proves that the first share was booked before the link went.
    shop.Server.Until([] { return TotalOf(Table4) == Cappuccino / 2; });
    SignOn(shop.Server, Manager);
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Receipt");
    });
    shop.Server.Until([] { return TotalOf(Table4) == -1; });
    shop.Unplug(false);
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        while (till.HasBox()) till.Answer(true);
        till.TouchText("Receipt");
        Expect(till, "another till has changed it");
    });
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, Cappuccino); });
}

// An older till sends the part and the rest together.
TEST(TwoTills, TheServerBooksAPartThatComesWithItsRest) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    OrderTwoCoffees(shop, shop.Client);
    shop.Client.Do([] {
        Net::RouteData both;
        for (const size_t row : {0, 1}) {
            TrackRecord bill{};
            // Both bills start from the stored one. The first keeps just row 0 as the part that is
            // paid, the second just row 1 as the rest. The totals must be worked out again before
            // packing, since they still cover both coffees.
            Track_Load(0, Table4, bill);
            SetRows(bill, std::array{bill.Row[row]});
            Track_Recompute(bill);
            Net::Pack(both, bill);
        }
        constexpr uint8_t own = 2;
        const auto reply = Server().Ask<Net::CloseAtRoute>({Table4, 0, own, 1, Receipt, 0, 0, 0, 0}, both, {own});
        EXPECT_TRUE(reply && reply->Answer.IsAccepted());
    });
    // The rest that came in the same request stays at the table, and the part is signed at the
    // server and printed at the client.
    BothSee(shop, Table4, Cappuccino);
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Signed, std::vector{Noisette}); });
    shop.Client.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Noisette"), 1); });
}

std::string BarStateOf(LinkedTills& shop) { return shop.Server.Folder.Root + "/host/devices/bar.prn.state"; }

// The bill is closed by a request that is sent directly, while its drink is on hold and the bar
// can't print. The table is gone afterwards, but the server still owes the drink to the bar. The
// tests that follow differ in what happens to the server then.
void PayHeldCappuccinoWhileTheBarHasNoPaper(LinkedTills& shop) {
    SignOn(shop.Client, Manager);
    shop.Client.Do(HoldACappuccino);
    BothSee(shop, Table4, Cappuccino);
    std::ofstream(BarStateOf(shop)) << "paper end";
    shop.Client.Do([] {
        TrackRecord bill{};
        Track_Load(0, Table4, bill);
        Net::RouteData paid;
        Net::Pack(paid, bill);
        constexpr uint8_t own = 2;
        const auto reply = Server().Ask<Net::CloseAtRoute>({Table4, 0, own, 1, Receipt, 0, 1, 0, 0}, paid, {own});
        EXPECT_TRUE(reply && reply->Answer.IsAccepted());
    });
    BothSee(shop, Table4, -1);
}

// The table no longer exists, so the server has to remember the held drink in another way over the
// loss of power. The paper is refilled while it is off. The second start has to find the work done
// and print nothing more.
TEST(TwoTills, AHeldCourseOfAPaidBillIsMadeThoughTheServersPowerGoesBeforeTheBarHasPaper) {
    LinkedTills shop;
    PayHeldCappuccinoWhileTheBarHasNoPaper(shop);
    shop.Server.Kill();
    std::filesystem::remove(BarStateOf(shop));
    for (int start = 0; start < 2; start++) { // and once only
        shop.Server.Start();
        WaitForLink(shop.Client);
        shop.Server.Do([](Till& till) {
            EXPECT_TRUE(Eventually([&] { return TimesOn(Books_Of(till).Bar, "Cappuccino") == 1; }));
        });
        // A paid bill with something left to make lies in such a file. The server has to be
        // finished with it before it is killed, or the second start would rightly take it up
        // again.
        shop.Server.Until(
            [] { return Folder_Entries(DataFolder(DataFolders::Tracks) + "\\Paid*.trk", Look::Files).empty(); });
        shop.Server.Kill();
    }
}

// The power goes after the ticket was printed and before the disk knew about it. The server can't
// tell whether the bar has the order, so it prints it again and marks the second ticket as a
// possible repeat. The barman can then decide, and no order is lost.
TEST(TwoTills, AnOrderThatWasAtTheBarAsTheServersPowerWentComesAgainAndSaysSo) {
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    Order(shop.Server, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Server.Do([](Till& till) {
        EXPECT_TRUE(Eventually([&] { return TimesOn(Books_Of(till).Bar, "Noisette") == 1; }));
        TrackRecord bill{};
        ASSERT_TRUE(Track_Load(0, Table4, bill));
        // The ticket has come out by now, so the record is set back to its earlier state: the
        // order due and the line not sent. A kill at that exact moment could not be timed from
        // outside.
        bill.OnServer = bill.OrderDue = 1; // as it lay on the disk then
        bill.Row[0].PrinterMask = bill.Row[0].Sent = 0;
        EXPECT_TRUE(Track_Save(0, Table4, bill));
    });
    shop.Server.Kill();
    shop.Server.Start();
    shop.Server.Do([](Till& till) {
        EXPECT_TRUE(Eventually([&] { return TimesOn(Books_Of(till).Bar, "Noisette") == 2; }));
        EXPECT_EQ(TimesOn(Books_Of(till).Bar, "REPRINT ?"), 1);
    });
}

// The credit for a drink was due when the power went. The restarted server has to send it to the
// machine by itself, with nobody opening the table.
TEST(TwoTills, ADrinkThatTheServersPowerKeptFromTheDispenserIsPouredWithItsStart) {
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    Order(shop.Server, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    Root_Set(shop.Server.Folder.Root); // the machine is connected there
    std::atomic<int> credits = 0;
    // The machine sees the bytes gathered so far. It stays silent until it has either the single
    // byte 5 or a message of 17 bytes, then confirms with 6 and empties the buffer. Just the full
    // message counts as a credit.
    const FakeDevice machine(true, [&](std::string& arrived) -> std::optional<std::string> {
        constexpr size_t credit = 17;
        if (arrived != "\x05" && arrived.size() < credit) return "";
        credits += arrived.size() == credit;
        arrived.clear();
        return "\x06";
    });
    shop.Server.Do([] {
        DeviceRecord device{};
        device.Enabled = device.Driver = device.Port = 1;
        device.Type = DeviceType::Dispenser;
        TrackRecord bill{};
        ASSERT_TRUE(Table_Write(1, device) && Track_Load(0, Table4, bill));
        bill.OnServer = 1;
        // The mark is set on the bill and on its line. It is stored before the kill, so it is what
        // the server finds on its disk at the next start.
        bill.CreditMode = bill.Row[0].CreditMode = Dispensed::Due;
        EXPECT_TRUE(Track_Save(0, Table4, bill));
    });
    shop.Server.Kill();
    shop.Server.Start();
    EXPECT_TRUE(Eventually([&] { return credits == 1; }));
}

// The bill is paid, but the journal can't be written, so it waits in the queue when the server is
// started again. The held drink must come out in this state too, though its bill isn't booked yet.
TEST(TwoTills, AHeldCourseOfAPaidBillIsMadeAlsoIfTheServerStartsBeforeTheBillIsInTheJournal) {
    LinkedTills shop;
    shop.Server.FillDisk("EJ.FLS");
    PayHeldCappuccinoWhileTheBarHasNoPaper(shop);
    std::filesystem::remove(BarStateOf(shop));
    shop.Server.Do([] {
        // This proves the condition of the test: the bill is still waiting. Stopping and starting
        // the server within its process then leaves the rest of the till running.
        EXPECT_FALSE(TrackQueue_IsEmpty());
        PosServer_Stop();
        PosServer_Start();
    });
    shop.Server.MakeRoom();
    shop.Server.Do(
        [](Till& till) { EXPECT_TRUE(Eventually([&] { return TimesOn(Books_Of(till).Bar, "Cappuccino") == 1; })); });
}

// He presses it once, and waits. All he may have to read is that a receipt that counts did not come out.
void PressOnce(Till& till, Command key, uint32_t value) {
    till.TouchKey(key, value);
    // The link is asked for over and over until it is there, since the boxes and the bill can only
    // be judged once the client has settled matters with its server.
    for (bool isLinked = false; !isLinked;) till.Do([&] { isLinked = Server().IsConnected(); });
    if (key == Command::Document && till.HasBox()) till.Answer(true);
    EXPECT_FALSE(till.HasBox());
    EXPECT_EQ(till.Records().Bill.RowCount, 0);
}

// The server has the client's order, whose cable goes at the answer.
void OrderWithoutAnswer(LinkedTills& shop) {
    shop.UnplugAtAnswerTo(Net::SaveBill::Code);
    shop.Client.Do([](Till& till) {
        till.Do([] { ServerWaitTouchableMs = 0; }); // else the finger stays on the key for so long
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
    });
    // The key returns without waiting for the server, so the test has to make sure that the order
    // did arrive. The cases that follow all rest on this.
    shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
}

// The parameter tells how the server is lost. With false the cable goes and the server runs on;
// with true it loses its power and starts again with what its disk holds.
struct LostServer : testing::TestWithParam<bool> {};

// The order arrived, was served and paid at the server, and only then does its own till come back.
// There is no table left to compare with, so the client can't conclude from the missing bill that
// its order is missing too. Otherwise the bar would make the drink twice.
TEST_P(LostServer, AnOrderThatIsPaidElsewhereBeforeItsTillHearsOfItIsNotOrderedAgain) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    OrderWithoutAnswer(shop);
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        Pay(till);
        Books_Of(till).ExpectTotals({Noisette});
    });
    if (GetParam()) {
        shop.Server.Kill();
        shop.Server.Start();
    }
    shop.Unplug(false);
    WaitForLink(shop.Client);
    BothSee(shop, Table4, -1);
    shop.Client.Do([](Till& till) { EXPECT_EQ(till.Records().Bill.RowCount, 0); });
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        books.ExpectTotals({Noisette});
        EXPECT_EQ(TimesOn(books.Bar, "Noisette"), 1);
    });
}

// The server's waiter has opened the table that already contains the client's order. The client
// must first find out that the order was stored, and not ask for the table, which would be refused
// for being in use.
TEST(TwoTills, AnOrderThatArrivedIsNotRefusedThoughAnotherWaiterHasItsTableByNow) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    OrderWithoutAnswer(shop);
    shop.Server.Do([](Till& till) { OpenTable(till, Table4); });
    shop.Unplug(false);
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
}

// Before the till has noted that its second receipt went to the printer. What it wrote and didn't flush is lost.
class PowerGoesAtSecondReceipt : public Disk {
public:
    PowerGoesAtSecondReceipt() { Disk_Use(this); }
    int Open(std::string_view path, int flags) override {
        const int file = Disk::Open(path, flags);
        if (!(flags & Create) || !path.ends_with("Printed.bin")) return file;
        // The exchange returns the old value and sets the flag, so the first creation passes and
        // the second kills the process. The signal leaves no time to flush or to tidy up, as with
        // a real loss of power.
        if (std::exchange(IsSecond, true)) raise(SIGKILL);
        return Note = file;
    }
    // The bytes are kept in memory, yet their full number is reported, so the caller believes that
    // they are written. A later write replaces the earlier one, which fits a note that is written
    // in one piece from the start of its file.
    int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
        if (file != Note) return Disk::Write(file, bytes, at);
        Unflushed.assign(bytes.begin(), bytes.end());
        return static_cast<int>(bytes.size());
    }
    int Flush(int file) override {
        // Only a flush brings the kept bytes to the disk, and they have to be there before the
        // real flush is done.
        if (file == Note) Disk::Write(file, Unflushed, 0);
        return Disk::Flush(file);
    }
    int Close(int file) override {
        // The number of a closed file can be given to another one. Without this reset, that file's
        // writes would be held back as if they were the note.
        if (file == Note) Note = -1;
        return Disk::Close(file);
    }

private:
    bool IsSecond = false;
    int Note = -1;
    std::vector<uint8_t> Unflushed;
};

// The till dies between signing the second receipt and noting that it went to the printer. After
// the start it can't know whether the guest has his paper, so it names the receipt and leaves it
// to the people to look.
TEST(TwoTills, AReceiptThatThePowerMayHaveKeptFromItsGuestIsNamed) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    shop.Server.DoUntilKilled([](Till& till) {
        const PowerGoesAtSecondReceipt disk;
        for (int guest = 0; guest < 2; guest++) {
            till.TouchText("Noisette");
            Pay(till);
        }
    });
    shop.Server.Start();
    shop.Server.Do([](Till& till) { WaitFor(till, "Perhaps not printed : Receipt 2"); });
}

// The receipt's number is never asked for, and the waiter's till is dead when the guests want to pay by card.
TEST(TwoTills, AReceiptThatWasNeverIssuedLeavesNoPayment) {
    // The filter captures nothing, so it reaches the client by a static pointer. This has to be
    // set before the first frame that could need it.
    static TillProcess* waiters = nullptr;
    LinkedTills shop;
    waiters = &shop.Client;
    shop.Meddles = [](LinkFrame& frame) {
        // The client is killed from within the exchange, at the moment its terminal is to print.
        // Its order has been stored by then, but no receipt was issued.
        if (frame.Head.Command == Net::PrintAtTerminal::Code) waiters->Kill();
        return true;
    };
    SignOn(shop.Client, Manager);
    shop.Client.DoUntilKilled([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, Receipt);
    });
    shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
    SignOn(shop.Server, Manager);
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        // The one row is the noisette. A second row would be the payment of a receipt that doesn't
        // exist, and the next waiter would ask for too little.
        EXPECT_EQ(till.Records().Bill.RowCount, 1);
        EXPECT_EQ(till.Records().Bill.PaidTotal, 0);
    });
}

// A learner finishes one practice sale, begins a second and leaves. When he signs on again he must
// find the second, and not the one he has finished or an empty bill.
TEST(TwoTills, WhoLearnsFindsTheSaleThatWaitsForHim) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        Serving tom(till, "4444");
        till.TouchText("Noisette");
        tom.Function(Command::Document, Serving::PracticeReceipt);
        till.TouchText("Cappuccino");
        tom.Post(Command::Operator);
        EXPECT_EQ(Serving(till, "4444").Bill().RunningTotal, Cappuccino);
    });
}

// The setting is changed at the client but belongs to the waiter, so it has to arrive at the
// server too. Otherwise one till would treat his sales as practice and the other as true ones. His
// practice order must also be found again at its table.
TEST(TwoTills, WhoBeginsToLearnAtOneLearnsAtBoth) {
    constexpr uint16_t alsoWaiter = 3;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) { Serving(till, "").Post(Command::Flag, alsoWaiter); });
    for (TillProcess* at : {&shop.Client, &shop.Server}) at->Until([] { return Stored<WaiterRecord>(1).Training; });
    Order(shop.Client, Table4, "Noisette");
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        EXPECT_EQ(till.Records().Bill.RunningTotal, Noisette);
    });
}

// The waiter himself is no learner here; just this one sale is marked as practice. Brought to a
// table with a true order, it must neither take up that order's lines nor leave its own there.
TEST(TwoTills, APracticeSaleJoinsNoTrueTable) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, Serving::Functions);
        till.TouchKey(Command::Flag);
        till.TouchKey(Command::LinkPage);
        EXPECT_TRUE(till.Records().Bill.Training);
        till.TouchText("Cappuccino");
        OpenTable(till, Table4);
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RunningTotal, Cappuccino);
    });
    BothSee(shop, Table4, Noisette);
}

TEST(TwoTills, AWaiterSignsOnThoughHisSaleAtTheCounterCannotBeRead) {
    LinkedTills shop;
    shop.Server.Do([] {
        constexpr uint16_t waitress = 2;
        const uint16_t number = WaitingSaleOf(waitress);
        TrackRecord sale{};
        ASSERT_TRUE(Track_Save(0, number, sale));
        // The file is stored first and made unreadable afterwards. The object is static because
        // the disk has to stay like this when the call has returned, until the waitress has signed
        // on at the client.
        static const UnreadableDisk disk(Track_File(0, number).View());
    });
    SignOn(shop.Client, Waitress);
}

TEST(TwoTills, WhoIsStillAtTheOtherReadsWhyHeCantSignOn) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    shop.Client.Do([](Till& till) {
        till.Type("1234\r");
        EXPECT_TRUE(till.Shows("leave the other terminal"));
        till.Answer(true);
    });
}

// The day was left open at the server, which closes it by itself and signs the manager off. That
// has to free him everywhere: had the server kept him as working there, the client would refuse to
// let him in.
TEST(TwoTills, WhomTheEndOfTheDaySignsOffBeginsTheNextAtAnotherTill) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    shop.Server.Do([] {
        // Dates are numbers of the form YYMMDD, so 10000 less is the same day a year before:
        // 250314 becomes 240314.
        Business.FirstDocument = Date_TodayYYMMDD() - 10000; // and nobody has closed the day
        PackedClock clock = Clock_ReadPacked();
        // Half an hour further round always gives another minute, for instance 45 becomes 15. That
        // is enough to start the check at once, and the hour may stay as it is.
        clock.Minute = (clock.Minute + 30) % 60; // it looks each minute
        EXPECT_TRUE(Clock_SetPacked(clock));
    });
    shop.Server.Do([](Till& till) { EXPECT_TRUE(Eventually([&] { return till.Screen() == Screens::Start; })); });
    SignOn(shop.Client, Manager);
}

// Without codes both tills work as the same waiter 1, whose waiting sale would normally be one for
// the whole shop. Each till needs its own here, or the server's receipt would include what stands
// at the client.
TEST(TwoTills, WithFreeAccessEachHasACounterSaleOfItsOwn) {
    LinkedTills shop;
    for (TillProcess* at : {&shop.Server, &shop.Client})
        at->Do([](Till& till) {
            till.Do([] { SetupEdit()->LogonMode = Logon::FreeAccess; });
            till.Type("\r");
            EXPECT_EQ(till.Records().Bill.CurrentOperator, 1);
            EXPECT_FALSE(till.HasBox());
        });
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("end it with the receipt")) << "else he thinks that he has sent it";
        till.Answer(true);
    });
    shop.Server.Do([](Till& till) {
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, Receipt);
        // The server signs its cappuccino alone, which shows that the client's noisette was not
        // drawn into its sale.
        EXPECT_EQ(Books_Of(till).Signed, std::vector{Cappuccino});
    });
    shop.Client.Do([](Till& till) {
        if (till.Screen() == Screens::Start) till.Type("\r");
        // Where the till stands after its message isn't fixed, so the missing steps are made up as
        // needed. The sale must be there with its noisette, whichever way leads to it.
        if (till.Records().Bill.RowCount == 0) till.TouchKey(Command::Operator);
        EXPECT_EQ(till.Records().Bill.RunningTotal, Noisette);
        till.TouchKey(Command::Document, Receipt);
    });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Cappuccino, Noisette}); });
}

// Each round cuts the link one frame later than the one before, starting at 0, until an order gets
// through without being cut. Every frame of the exchange has then been the last one once. After
// each round the table must have exactly one more noisette.
TEST_P(LostServer, AtAnyFrameAnOrderIsStoredOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int orders = 0;
    do {
        shop.Client.Do([](Till& till) {
            OpenTable(till, Table4);
            till.TouchText("Noisette");
        });
        // The counter serves two ends. Its old value is the frame at which to cut, and its new
        // value is the number of orders made so far, so after the round cut at frame 2 three
        // noisettes are due.
        shop.CutAfter(orders++, GetParam());
        shop.Client.Do([](Till& till) { PressOnce(till, Command::Done, Till::AnyOf); });
        shop.Client.Until([=] { return Server().IsConnected() && TotalOf(Table4) == orders * Noisette; });
    } while (shop.WasCut() && !HasFailure());
    // A cut that never hit anything would end the loop after one round. This makes sure that
    // several places in the exchange were really tried.
    EXPECT_GT(orders, 3);
    BothSee(shop, Table4, orders * Noisette);
    if (GetParam()) return; // a ticket may be on its way when the power goes
    shop.Server.Do([=](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Bar, "Noisette"), orders); });
}

// The same search through the frames is made for a paid bill, which takes more of them. The bill
// also has an erased cappuccino and a cash payment, so signature, sale, erasure and receipt number
// can each be lost or doubled.
TEST_P(LostServer, AtAnyFrameABillIsSignedAndBookedOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    size_t bills = 0;
    do {
        shop.Client.Do([](Till& till) {
            OpenTable(till, Table4);
            till.TouchText("Noisette");
            till.TouchText("Cappuccino");
            till.TouchAt(SecondLine);
            till.TouchKey(Command::Clear);
            till.TouchKey(Command::Payment, Cash);
        });
        shop.CutAfter(static_cast<int>(bills++), GetParam());
        shop.Client.Do([](Till& till) { PressOnce(till, Command::Document, Receipt); });
        shop.Client.Until([] { return Server().IsConnected(); });
        BothSee(shop, Table4, -1);
    } while (shop.WasCut() && !HasFailure());
    EXPECT_GT(bills, 6u);
    shop.Server.Do([=](Till& till) {
        Books_Of(till).ExpectTotals(std::vector(bills, Noisette));
        till.Do([=] {
            // Seven bills, for example, give the text "7 x " followed by seven times the price.
            // Both the number of entries and their sum have to agree, since a doubled entry could
            // hide behind a lost one in just one of them.
            const std::string erased = std::to_string(bills) + " x " + std::to_string(bills * Cappuccino);
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), erased);
        });
    });
    shop.Client.Do([=](Till& till) {
        const Books own = Books_Of(till);
        EXPECT_EQ(own.Journal.size(), bills);
        // The last receipt's number equals the count of bills. A failed attempt that used up a
        // number would push it higher.
        EXPECT_EQ(TimesOn(own.Receipts, "Ticket " + std::to_string(bills) + "/"), 1) << "no number is left out";
    });
}

// Nothing signs it.
TEST_P(LostServer, AtAnyFrameASaleWithoutPaperIsBookedOnceUnderANumberOfItsOwn) {
    LinkedTills shop;
    SellWithoutPaper(shop);
    SignOn(shop.Client, Manager);
    uint32_t bills = 0;
    for (const bool isAtTable : {false, true}) {
        int frame = 0;
        do {
            shop.Client.Do([=](Till& till) {
                if (isAtTable) OpenTable(till, Table4);
                till.TouchText("Noisette");
                till.TouchKey(Command::Payment, Cash);
            });
            if (bills++ == 0) // the first number of all
                shop.CutAtAnswerTo(Net::BillClosed::Code, GetParam());
            else
                shop.CutAfter(frame++, GetParam());
            shop.Client.Do([](Till& till) { PressOnce(till, Command::Document, Receipt); });
            WaitForLink(shop.Client);
        } while (shop.WasCut() && !HasFailure());
        EXPECT_GT(frame, 3);
    }
    for (TillProcess* at : {&shop.Server, &shop.Client})
        at->Do([=](Till& till) {
            Books_Of(till);
            till.Do([=] {
                std::set<uint32_t> numbers;
                const std::vector<JournalDocEntry> sales = JournalList_Fill(Journal::Main, 1000);
                // A set keeps equal values once. If two sales shared a number, it would be smaller
                // than the list.
                for (const JournalDocEntry& sale : sales) numbers.insert(sale.Bill.CloseStamp);
                EXPECT_EQ(sales.size(), bills);
                EXPECT_EQ(numbers.size(), bills);
            });
        });
}

TEST_P(LostServer, AtAnyFrameATableThatIsErasedIsFreeForAll) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int frame = 0;
    do {
        Order(shop.Client, Table4, "Noisette");
        BothSee(shop, Table4, Noisette);
        shop.CutAfter(frame++, GetParam());
        shop.Client.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, Table4, bill));
            // The stored bill is taken from the disk and not from a waiter's hand, so the one who
            // erases it is filled in here.
            bill.CurrentOperator = 1;
            EXPECT_TRUE(Bills().Void(bill));
        });
        WaitForLink(shop.Client);
        BothSee(shop, Table4, -1);
    } while (shop.WasCut() && !HasFailure());
    EXPECT_GT(frame, 3);
}

// Nothing is left to order when Done is pressed, yet the erasure has to be told to the server. No
// table may come of it, and the waiter's statistics must show one entry for a round, wherever the
// link was cut.
TEST_P(LostServer, AtAnyFrameWhatIsErasedBeforeItIsOrderedIsToldOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int bills = 0;
    do {
        shop.Client.Do([](Till& till) {
            OpenTable(till, Table4);
            till.TouchText("Noisette");
            till.TouchAt(FirstLine);
            till.TouchKey(Command::Clear);
        });
        shop.CutAfter(bills++, GetParam());
        shop.Client.Do([](Till& till) { PressOnce(till, Command::Done, Till::AnyOf); });
        WaitForLink(shop.Client);
        BothSee(shop, Table4, -1);
    } while (shop.WasCut() && !HasFailure());
    EXPECT_GT(bills, 3);
    shop.Server.Do([=](Till& till) {
        Books_Of(till);
        till.Do([=] {
            const std::string erased = std::to_string(bills) + " x " + std::to_string(bills * Noisette);
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), erased);
        });
    });
}

// A table moves to and fro between 4 and 5. At whatever frame the link goes, the bill must be at
// one of them and not at both, and neither may remain locked for a till that no longer uses it.
TEST_P(LostServer, AtAnyFrameATableThatMovesIsAtOnePlaceAndLocksNoOther) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    int frame = 0;
    do {
        // The last round may have moved the table or not, depending on where it was cut. The
        // server is asked afresh, and the direction follows from its answer.
        const bool isAtFour = shop.Server.Ask([](Till&) { return TotalOf(Table4) == Noisette; });
        const uint32_t from = isAtFour ? Table4 : Table5, to = isAtFour ? Table5 : Table4;
        shop.Client.Do([=](Till& till) {
            OpenTable(till, from);
            till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        });
        shop.CutAfter(frame++, GetParam());
        shop.Client.Do([=](Till& till) {
            till.TouchKey(Command::Track, to);
            while (till.Shows("Waiting For")) continue;
            while (till.HasBox()) till.Answer(true);
        });
        WaitForLink(shop.Client);
        shop.Client.Do([](Till& till) {
            if (till.Records().KeyPage.Kind == PageKind::Rooms) till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
            // The bill may still be open after the interrupted move. It is put away here, as the
            // check below could not succeed with a table in use.
            if (till.Records().Bill.Number) till.TouchKey(Command::Done);
            EXPECT_FALSE(till.HasBox());
        });
        // One table has the noisette and the other has no bill, which counts as -1. A bill at both
        // would give two noisettes, a bill at neither -2.
        shop.Server.Until([] { return TotalOf(Table4) + TotalOf(Table5) == Noisette - 1; }); // none is locked
    } while (shop.WasCut() && !HasFailure());
    EXPECT_GT(frame, 3);
}

// The server goes on with a bill while its till doesn't know whether it has arrived.
void PayAndLoseTheAnswer(LinkedTills& shop) {
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        till.TouchText("Noisette");
        till.TouchKey(Command::Payment, Cash);
    });
    shop.CutAtAnswerTo(Net::OrderBill::Code);
    shop.Client.Do([](Till& till) { PressOnce(till, Command::Document, Receipt); });
    EXPECT_TRUE(shop.WasCut());
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        books.ExpectTotals({Noisette});
        EXPECT_EQ(TimesOn(books.Bar, "Noisette"), 1);
    });
}

TEST(TwoTills, ABillThatIsStillAtTheKitchenWhenItsTillIsBackIsClosedOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    const std::string state = BarStateOf(shop);
    // A named pipe takes the place of the file in which the bar printer's condition is read. A
    // reader has to wait there until somebody writes, which makes the printer slow without any
    // change to the server.
    ASSERT_EQ(mkfifo(state.c_str(), 0600), 0);
    const std::jthread slowPrinter([&] {
        // Opening the pipe to write blocks until the server opens it to read. The name is then
        // removed, so later questions find a ready printer, while the server still waits half a
        // second for the first answer. That is the time in which the client comes back.
        std::ofstream answer(state); // once it is asked
        std::filesystem::remove(state);
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        answer << "ready\n";
    });
    PayAndLoseTheAnswer(shop);
}

TEST(TwoTills, AnOrderThatFoundNoPaperIsNamedAfterTheServerWasOff) {
    LinkedTills shop;
    std::ofstream(BarStateOf(shop)) << "paper end";
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    // The message has to be there before and after a restart. The ticket has still not been
    // printed, and a server that forgot about it would leave the guest waiting.
    for (const bool wasOff : {false, true}) {
        if (wasOff) shop.Server.Kill(), shop.Server.Start();
        shop.Server.Do([](Till& till) { WaitFor(till, "KP Printing Failure Bar: no paper"); });
    }
    shop.Client.Do([](Till& till) { WaitFor(till, "KP Printing Failure Bar: no paper"); });
}

// The first pass leaves a cappuccino at the table, the second leaves nothing and so ends the bill.
// The bar can't print either change and may go on making the drinks, so a person has to be told,
// even when there is no table left.
TEST(TwoTills, WhatIsTakenBackWhileTheBarHasNoPaperIsToldToPeople) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Noisette + Cappuccino);
    std::ofstream(BarStateOf(shop)) << "paper end";
    const auto takeBackFirst = [](Till& till) {
        OpenTable(till, Table4);
        till.TouchAt(FirstLine);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
    };
    shop.Client.Do(takeBackFirst);
    shop.Server.Do([](Till& till) { EXPECT_TRUE(Eventually([&] { return till.Shows("KP Printing Failure Bar"); })); });
    shop.Client.Do(takeBackFirst); // nothing is left
    shop.Client.Do([](Till& till) { EXPECT_TRUE(till.Shows("Bar, tell the people there")); });
}

// The receipt printer is connected to the other till here, so the server prints for the client. A
// sale whose receipt fails is erased first, then one is closed whose answer is lost, and finally a
// receipt meets the closing of the day.
TEST(TwoTills, ABillThatAnotherTillPrintsIsClosedOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([] {
        CDocumentCursor receipt;
        CPrinterCursor printer;
        ASSERT_TRUE(receipt.Read(Receipt) && printer.Read(receipt.Record.Printer));
        // The document names its printer and the printer names its till. Changing the till in the
        // printer's record is enough to send the client's receipts elsewhere.
        printer.Record.PosId = 1;
        ASSERT_TRUE(printer.Write());
    });
    const std::string state = shop.Server.Folder.Root + "/host/devices/receipt.prn.state";
    std::ofstream(state) << "paper end";
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, Receipt);
        Expect(till, "from Receipt");
        // The sale is given up after its receipt has found no paper. It must not appear in the
        // books that are checked next, which may contain the later noisette alone.
        Serving(till, "").PressTwice(Command::Clear);
        till.Answer(true);
    });
    std::filesystem::remove(state);
    PayAndLoseTheAnswer(shop);
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Receipts.size(), 1u); });

    shop.Client.Do([](Till& till) { till.TouchText("Noisette"); });
    // The manager closes the day from a thread of its own while the client asks for its receipt.
    // The two tills may then need each other at the same time, and both calls have to come back.
    // The thread is joined at the end of the test.
    const std::jthread manager([&] {
        shop.Server.Do([] {
            std::this_thread::sleep_for(std::chrono::seconds(1)); // the receipt is due there as he begins
            CloseBooksOf(ReportPeriod::Day);
        });
    });
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Document, Receipt); });
}

// A printer with its own memory counts what is printed, so a second printing would be a second
// sale there. The server has numbered the sale, but the client was not told. The receipt must come
// out once the link is back, complete and a single time.
TEST(TwoTills, AFiscalPrinterCountsASaleThatItsTillWasNotToldToPrint) {
    LinkedTills shop;
    const std::string host = shop.Client.Folder.Root + "/host/";
    // The line is added at the end, so the ports that the till already has stay in place. The
    // printer's record below then refers to this port by its number.
    std::ofstream(host + "ports.txt", std::ios::app) << "COM5 fiscal.prn\n";
    SignOn(shop.Client, Manager);
    shop.Client.Do([] {
        CDocumentCursor receipt;
        CPrinterCursor printer;
        ASSERT_TRUE(receipt.Read(Receipt) && printer.Read(receipt.Record.Printer));
        printer.Record.Type = PrinterType::FiscalB;
        printer.Record.Port = 5;
        ASSERT_TRUE(printer.Write());
    });
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"); });
    shop.CutAtAnswerTo(Net::DocumentNumbered::Code);
    shop.Client.Do([](Till& till) { PressOnce(till, Command::Document, Receipt); });
    EXPECT_TRUE(shop.WasCut());
    WaitForLink(shop.Client);
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette}); });
    std::ifstream file(host + "devices/fiscal.prn");
    const std::string paper(std::istreambuf_iterator<char>(file), {});
    EXPECT_TRUE(paper.starts_with("RECEIPT") && paper.ends_with("END\n")) << paper;
    // The search runs from the end, so a hit at position 0 means that the last receipt on the
    // paper is also the first.
    EXPECT_EQ(paper.rfind("RECEIPT"), 0u) << "counted once";
}

// The number was given but the answer was lost. The guest still stands at the counter, so his
// receipt has to come within the same key press. The waiter reads nothing about a printer, as the
// printer works.
TEST(TwoTills, AGuestGetsHisReceiptThoughItsTillWasNotToldToPrintIt) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.CutAtAnswerTo(Net::DocumentNumbered::Code);
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        Pay(till);
        EXPECT_FALSE(till.HasBox()) << "no printer has failed";
        EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Ticket 1/"), 1);
    });
    EXPECT_TRUE(shop.WasCut());
}

// He reads first that there is no server, and then waits for it.
void ReadUntilLinked(Till& till) {
    // The box is looked at before the link, so one that appears with the restored link can still
    // be open when the loop ends. The callers check for it once more.
    for (bool isLinked = false; !isLinked;) {
        if (till.HasBox()) till.Answer(true);
        till.Do([&] { isLinked = Server().IsConnected(); });
    }
}

// One line after the other is split off and paid, each time with the link cut one frame later.
// Wherever it goes, the line must be either in the books or at the table: what is stored and what
// is paid always make up the fourteen noisettes.
TEST_P(LostServer, AtAnyFrameALineThatIsSplitOffIsPaidOrStays) {
    constexpr int lines = 14;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        for (int line = 0; line < lines; line++) till.TouchText("Noisette");
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, lines * Noisette);
    // Fourteen lines allow thirteen rounds in which one can be paid and the table still has
    // something left. The loop ends sooner if a payment gets through without being cut.
    for (int frame = 0; frame < lines - 1 && !HasFailure(); frame++) {
        shop.Client.Do([](Till& till) {
            OpenToSplit(till);
            SplitOff(till, "Noisette");
        });
        shop.CutAfter(frame, GetParam());
        shop.Client.Do([](Till& till) {
            till.TouchButton(SplitKeys::Document);
            ReadUntilLinked(till);
            if (till.HasBox()) till.Answer(true);
            till.TouchButton(SplitKeys::Leave);
        });
        WaitForLink(shop.Client);
        if (!shop.WasCut()) break;
        shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
        const int paid = shop.Server.Ask([](Till& till) { return Books_Of(till).Paid; });
        BothSee(shop, Table4, lines * Noisette - paid);
    }
}

// The part begins as the stored noisette, gets a cappuccino and loses the noisette. It therefore
// brings two pieces of news to the bar, one drink less and one more, and the tests below count
// both.
void OrderWithPart(LinkedTills& shop) { // a cappuccino in the place of the noisette
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([](Till& till) {
        OpenToSplit(till);
        SplitOff(till, "Noisette");
        till.TouchKey(Command::LinkPage);
        till.TouchText("Cappuccino");
        till.TouchAt(FirstLine);
        till.TouchKey(Command::Clear);
    });
}

// The kitchen has it by then, but its till hears of nothing, and pays once more.
TEST(TwoTills, WhatAGuestOrdersWithHisPartIsMadeOnceThoughTheCableGoes) {
    constexpr int signedAt = 8;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int guests = 0;
    for (int frame = signedAt - 3; frame < signedAt && !HasFailure(); frame++, guests++) {
        OrderWithPart(shop);
        shop.CutAfter(frame);
        shop.Client.Do([](Till& till) {
            // The key is pressed until the bill has gone, three times at the most. A bill that is
            // settled at the first press ends the loop at once, so no empty receipt is asked for.
            for (int tries = 0; tries < 3 && till.Records().Bill.RowCount; tries++) {
                till.TouchKey(Command::Document, Receipt);
                ReadUntilLinked(till);
                if (till.HasBox()) till.Answer(true);
            }
        });
        EXPECT_TRUE(shop.WasCut());
        BothSee(shop, Table4, -1);
    }
    shop.Server.Do([=](Till& till) {
        const Books books = Books_Of(till);
        // Three rounds give three bills of one cappuccino each. The bar has as many tickets for
        // the drink and as many for the noisette that was taken back.
        books.ExpectTotals(std::vector(guests, Cappuccino));
        EXPECT_EQ(TimesOn(books.Bar, "Cappuccino"), guests);
        EXPECT_EQ(TimesOn(books.Bar, "-1 x Noisette"), guests);
    });
}

// Or a discount that he gives them then would not be told as late.
TEST_P(LostServer, WhileAPreBillIsPrintedItsGuestsKnowWhatTheyOwe) {
    // The cut comes after this many frames, when the pre-bill is about to be printed. The paper
    // comes out in spite of the cut, so the server must already have its bill marked as shown to
    // the guests.
    constexpr int printedAt = 5;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    shop.Client.Do([](Till& till) { OpenTable(till, Table4); });
    shop.CutAfter(printedAt, GetParam());
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, PreBill);
        EXPECT_EQ(Books_Of(till).Receipts.size(), 1u);
    });
    EXPECT_TRUE(shop.WasCut());
    WaitForLink(shop.Client);
    shop.Server.Do([] {
        TrackHeader bill{};
        EXPECT_TRUE(Track_LoadHeader(0, Table4, bill) && bill.Provisional);
    });
}

// The bar has the part's order, but the payment failed and the part goes back to the table. The
// order that is stored with it then must not be sent to the bar once more. The table ends with the
// cappuccino alone, as the noisette was exchanged for it.
TEST(TwoTills, WhatAGuestOrdersWithHisPartIsMadeOnceThoughItGoesBackToItsTable) {
    constexpr int atKitchen = 5;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    OrderWithPart(shop);
    shop.CutAfter(atKitchen);
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, Receipt);
        ReadUntilLinked(till);
        if (till.HasBox()) till.Answer(true);
        EXPECT_NE(till.Records().Bill.RowCount, 0) << "it is not paid";
        till.TouchKey(Command::Store);
        till.TouchButton(SplitKeys::Leave);
        till.TouchKey(Command::Done);
    });
    BothSee(shop, Table4, Cappuccino);
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        EXPECT_EQ(TimesOn(books.Bar, "Cappuccino"), 1);
        EXPECT_EQ(TimesOn(books.Bar, "-1 x Noisette"), 1);
    });
}

// An item is erased before the order and the table is then shared by two. The erased item belongs
// to the whole bill, and each part could carry a copy of it into the journal.
TEST(TwoTills, WhatASharedTableDidNotWantIsExportedOnce) {
    constexpr uint16_t firstPart = 0, confirm = 100;
    LinkedTills shop;
    shop.Server.Do([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Wines", "Chablis 75");
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(1);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("2");
        waiter.PressTwice(Command::Store);
        for (const uint16_t touched : {firstPart, confirm}) till.TouchButton(touched);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        till.Do([] {
            const std::string exported = GfeXml_Document(Journal_Path(Journal::Main), 1);
            const size_t erased = exported.find("<qnd:QuickEraseItem>");
            EXPECT_NE(erased, exported.npos);
            // The first and the last hit are at the same place, so the exported document has the
            // item exactly once.
            EXPECT_EQ(erased, exported.rfind("<qnd:QuickEraseItem>"));
        });
    });
}

// The link goes at a point from the signing of the first share to its last message. The table must
// end up neither stuck with one half nor paid beyond its price, and the same button has to serve
// both guests.
TEST_P(LostServer, WhenAGuestHasPaidHisHalfTheOtherCanPay) {
    constexpr int signedAt = 6, allTold = 11;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    for (int frame = signedAt; frame < allTold && !HasFailure(); frame++) {
        Order(shop.Client, Table4, "Noisette");
        BothSee(shop, Table4, Noisette);
        shop.Client.Do(OpenToPayHalf);
        shop.CutAfter(frame, GetParam());
        shop.Client.Do([](Till& till) {
            // Two guests need two receipts, and one more touch is allowed for the attempt that the
            // cut has spoilt. The loop ends as soon as the till leaves the payment page.
            for (int tries = 0; tries < 3 && till.Screen() == Screens::Payment; tries++) {
                till.TouchText("Receipt");
                if (till.HasBox()) till.Answer(true);
            }
            EXPECT_EQ(till.Screen(), Screens::Sales);
        });
        WaitForLink(shop.Client);
        BothSee(shop, Table4, -1);
    }
    // The frames 6 to 10 make five rounds, and each has to bring in one whole noisette, whichever
    // share was interrupted.
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, (allTold - signedAt) * Noisette); });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, LostServer, testing::Bool(), NameOfCut);

} // namespace
