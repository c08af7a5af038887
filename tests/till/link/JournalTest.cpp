// A document of one till is corrected at the other one.
#include "till/link/LinkedTills.h"

#include "Files.h"
#include "Repeats.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "customers/cards/CardOperations.h"
#include "data/records/EmailSettings.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/FiscalStore.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusBar.h"
#include "history/DocumentActions.h"
#include "history/Justificatif.h"
#include "history/ListedDocuments.h"
#include "journal/reader/Lookup.h"
#include "link/Requests.h"
#include "link/ServerWait.h"
#include "link/protocol/BookCommands.h"
#include "net/client/LogOn.h"
#include "platform/Thread.h"
#include "reports/Books.h"
#include "reports/closing/ZClosing.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "till/link/Staff.h"
#include "zones/JournalBrowserZones.h"
#include "zones/JustificatifZones.h"
#include "zones/ListSelectionZones.h"
#include "zones/TenderZones.h"

#include <fstream>

namespace {

using Zone = JournalBrowserZones;
// Passed with Command::Document it closes a bill with a receipt. It is also the middle part of the
// key {2, Receipt, 1} with which Journal_FindDocument looks for the client's first receipt.
constexpr uint32_t Receipt = 1;

// The item must be on a button that the till shows now. The receipt closes the whole open bill, so
// a line that was there before is sold with it.
void SellWithReceipt(Till& till, const char* item) {
    till.TouchText(item);
    till.TouchKey(Command::Document, Receipt);
}

// The carriage return confirms the code. The lambda runs in the till's process and copies only the
// two pointers, so the tests pass string literals or constants.
void SignOnAndSell(TillProcess& at, const char* code, const char* item) {
    at.Do([=](Till& till) {
        till.Type(std::string(code) + '\r');
        SellWithReceipt(till, item);
    });
}

// Reads the journal of the process that runs it. Under shop.Server.Until it therefore waits until
// a client's sale has reached the server, which has to happen before the server can act on it.
bool HasASale() { return !JournalList_Fill(Journal::Main, 1).empty(); }

// And the manager is at the client.
void SellAtEither(LinkedTills& shop, bool isAtClient, const char* item) {
    // Two codes are in use, so that the sale at the server belongs to 2222 and leaves 1234 to the
    // client. The client signs on with the sale when it is the seller, and separately below when
    // it is not.
    SignOnAndSell(isAtClient ? shop.Client : shop.Server, isAtClient ? "1234" : "2222", item);
    shop.Server.Until(HasASale);
    if (!isAtClient) Staff::SignOn(shop.Client, Staff::Manager);
}

// Ends in the journal browser with one document chosen. The text may be anything that its line
// shows: most tests pass the total, such as "4,20" for 420 cents, and some the name of the item.
// It has to tell the wanted sale from the others in the list.
void Choose(Till& till, const char* total) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Bills);
    till.TouchText(total);
}

// Gives the chosen sale a reason from the list and confirms it, which only marks the sale. The
// cancellation follows when the browser is left, so a test can let something happen at the other
// till between the two.
void MarkChosen(Till& till) {
    till.TouchButton(Zone::Mark);
    till.TouchText("Client parti");
    till.TouchButton(ListSelectionZones::Ok);
}

// Needs a browser with a document chosen. It types a reason of its own instead of taking one from
// the list, and Back then carries out what was marked. A box at the end would mean a question or
// an error, so none may be there.
void Cancel(Till& till) {
    till.TouchButton(Zone::Mark);
    till.TouchButton(ListSelectionZones::New);
    till.Type("Mistake\r");
    till.TouchButton(ListSelectionZones::Ok);
    till.Touch(Zone::Back);
    EXPECT_FALSE(till.HasBox());
}

// The cancellation is made at the till that did not sell, while the link is cut at the answer to
// ClaimDocument. The paper, the sum and the number must come out as if there had been no cut.
TEST(LinkedJournal, TheClientCancelsASaleOfTheServer) {
    LinkedTills shop;
    SignOnAndSell(shop.Server, "2222", "Cappuccino");
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.CutAtAnswerTo(Net::ClaimDocument::Code);
    shop.Client.Do([](Till& till) {
        // The two sales differ in price, 4,20 at the server and 2,10 at the client, so the total
        // alone finds the server's.
        Choose(till, "4,20");
        EXPECT_TRUE(till.Shows("Cappuccino"));
        Cancel(till);
        EXPECT_NE(Books_Of(till).Receipts.back().find("(T1) Ticket 1/1"), std::string::npos);
    });
    shop.Server.Do([](Till& till) {
        // 420 and 210 were sold and the 420 was taken back, which leaves 210.
        EXPECT_EQ(Books_Of(till).Paid, 210);
        till.Do([] {
            // Index 0 is the newest document, here the cancellation. The client is terminal 2 and
            // has used number 1 for its Noisette, so the cancellation has to be its number 2. The
            // unary plus hands plain values to the pair.
            const TrackRecord newest = JournalList_Fill(Journal::Main, 1).at(0).Bill;
            EXPECT_EQ(std::pair(+newest.Terminal, +newest.CloseStamp), std::pair(2, 2u))
                << "it bears the client's next number";
        });
    });
    // The paper came out before the power went, so the new start has no reason to doubt it.
    shop.Client.Kill();
    shop.Client.Start();
    shop.Client.Until([] { return !PosLink_HasJustStarted(); });
    shop.Client.Do([](Till& till) { // whose messages take turns
        // This message is a marker. The wait looks at the screen again and again until the marker
        // has its turn, and at none of these looks may the doubt about the printing be there.
        till.Do([] { StatusBar.AddMessage(1, "The last one"); });
        WaitFor(till, [&] {
            EXPECT_FALSE(till.Shows("Perhaps not printed")) << "it was";
            return till.Shows("The last one");
        });
    });
}

TEST(LinkedJournal, AClientTellsTheReceiptsOfOtherTillsFromTheirInvoicesAndWhatIsOnAccount) {
    constexpr uint16_t school = 14, invoice = 3, onAccount = 12;
    LinkedTills shop;
    SignOnAndSell(shop.Server, "2222", "Cappuccino");
    shop.Server.Do([](Till& till) {
        // The customer goes on the bill before the document closes it, since both kinds are made
        // out to somebody.
        for (const uint16_t type : {invoice, onAccount}) {
            till.TouchText("Noisette");
            Serving(till, "").Post(Command::Customer, school);
            Serving(till, "").Post(Command::Document, type);
        }
        // One receipt from the sale at sign-on, and one document from each of the two rounds of
        // the loop.
        EXPECT_EQ(Books_Of(till).Signed.size(), 3u);
    });
    Staff::SignOn(shop.Client, Staff::Manager);
    shop.Client.Do([](Till& till) {
        // The numbering starts afresh for each kind of document, so all three are number 1 and
        // only the name in front tells them apart in the client's list.
        Serving(till, "").Post(Command::Bills);
        for (const char* name : {"Ticket 1/01", "Facture 1/01", "On account 1/01"})
            EXPECT_TRUE(till.Shows(name)) << name;
    });
}

TEST(LinkedJournal, WhatAClientHasJustSoldComesBeforeWhatTheBusierTillSoldAndRefundedInTheMinute) {
    LinkedTills shop;
    SignOnAndSell(shop.Server, "1234", "Cappuccino");
    // With the sale at sign-on the server has three documents: 420, 420 and the refunded 210.
    shop.Server.Do([](Till& till) {
        SellWithReceipt(till, "Cappuccino");
        till.TouchText("Noisette");
        Serving(till, "").Post(Command::Refund);
        Books_Of(till);
    });
    SignOnAndSell(shop.Client, "2222", "Noisette");
    shop.Client.Do([](Till& till) {
        // The cleared line leaves a document of its own in the list, although nothing was sold
        // with it.
        till.TouchText("Cappuccino"); // by mistake
        Serving(till, "").TouchLine(0);
        till.TouchKey(Command::Clear);
        SellWithReceipt(till, "Noisette");
        Books_Of(till);
        till.Do([] {
            std::vector<int32_t> listed;
            for (const ListedDocument& sale : JournalDocList_Load(Journal::Main))
                listed.push_back(sale.Bill.RunningTotal);
            // Newest first. The client's three come at the front: its second Noisette 210, the
            // cleared Cappuccino 420 and its first Noisette 210. Behind them stand the server's
            // refund 210 and its two Cappuccinos, 420 each. Sorting by document number alone would
            // not do, as both tills count for themselves.
            EXPECT_EQ(listed, (std::vector{210, 420, 210, 210, 420, 420}));
        });
    });
}

TEST(LinkedJournal, AWaiterCopiesTheReceiptThatHeHasJustSoldAtTheOtherTill) {
    LinkedTills shop;
    SignOnAndSell(shop.Server, Staff::Waitress, "Cappuccino");
    // She leaves the server before she signs on at the client, where her sale must be found by who
    // she is and not by where it was made.
    shop.Server.Do([](Till& till) { Serving(till, "").Function(Command::Quit); });
    Staff::SignOn(shop.Client, Staff::Waitress);
    shop.Client.Do([](Till& till) {
        Serving waitress(till, "");
        waitress.Function(Command::KitchenReprint, 1);
        const std::vector<std::string> paper = Books_Of(till).Receipts;
        // The original was printed at the server. The client's printer has the copy alone, hence
        // one line with the Cappuccino and not two.
        EXPECT_EQ(Staff::TimesOn(paper, "1 x Cappuccino"), 1) << testing::PrintToString(paper);

        till.TouchKey(Command::LinkPage);
        waitress.OpenTable("5");
        waitress.Sell("Coffee", "Noisette", "2");
        till.TouchKey(Command::Done);
        waitress.OpenTable("5");
        // The table has two Noisettes, 4,20 together, and is divided by two. Each guest then takes
        // a receipt of his own, which is why the button is touched twice.
        waitress.Type("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        waitress.Function(Command::KitchenReprint, 1);
        // The last paper is the copy. Its total is one share, 4,20 / 2 = 2,10, and not that of the
        // table.
        const std::string copy = Books_Of(till).Receipts.back();
        EXPECT_NE(copy.find("Total            2,10"), copy.npos) << "of a guest who has paid his share" << copy;
    });
}

TEST(LinkedJournal, ASaleThatIsTakenBackElsewhereWhileItIsListedHasNoCopy) {
    LinkedTills shop;
    SignOnAndSell(shop.Server, "1234", "Cappuccino");
    shop.Server.Until(HasASale);
    // The server fills its list now and keeps it on the screen while the client changes the sale
    // behind its back.
    shop.Server.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
    });
    shop.Client.Do([] {
        ListedDocument sale = JournalDocList_Load(Journal::Main).at(0);
        // The reason is set on the listed copy of the bill before it is handed over. The call goes
        // straight to the function, without the client's screens, so that only the server's list
        // is under test.
        sale.Bill.VoidReason = 1;
        EXPECT_TRUE(Document_TakeBack(sale, 1));
    });
    shop.Server.Do([](Till& till) {
        // The old line can still be touched and shows what was sold, but the till has to look
        // again at the state of the sale before it offers a copy.
        till.TouchText("4,20");
        EXPECT_TRUE(till.Shows("Cappuccino"));
        EXPECT_FALSE(till.HasButton(Zone::Copy));
    });
}

TEST(LinkedJournal, AFiscalPrinterHearsWhatATillWithoutOneTakesBack) {
    // Both directions are tried, since a server and a client learn of the other's cancellation by
    // different ways.
    for (const bool isSoldAtServer : {false, true}) {
        LinkedTills shop;
        TillProcess& sells = isSoldAtServer ? shop.Server : shop.Client;
        TillProcess& takesBack = isSoldAtServer ? shop.Client : shop.Server;
        // Added to the port list of the selling till alone. The 5 in COM5 is the number that
        // Record.Port gets below, and what the printer receives ends up in fiscal.prn, where the
        // test reads it.
        std::ofstream(sells.Folder.Root + "/host/ports.txt", std::ios::app) << "COM5 fiscal.prn\n";
        sells.Do([] {
            CPrinterCursor printer;
            // Reads the record first, so that the fields which are not set here keep their values
            // when it is written back. This has to be done before the sale, which is to go to this
            // printer.
            ASSERT_TRUE(printer.Read(FirstDocumentPrinter));
            printer.Record.Type = PrinterType::FiscalB;
            printer.Record.Port = 5;
            ASSERT_TRUE(printer.Write());
        });
        SignOnAndSell(sells, "2222", "Cappuccino");
        // The till that takes back may be the server itself, which can list the client's sale only
        // once it has arrived.
        shop.Server.Until(HasASale);
        takesBack.Do([](Till& till) {
            till.Type("1234\r");
            Choose(till, "4,20");
            Cancel(till);
            // This till sold nothing, so its one paper is that of the cancellation.
            EXPECT_EQ(Books_Of(till).Receipts.size(), 1u) << "the guest has his paper";
        });
        // The printer stands at the other till and gets its text when the news has arrived, hence
        // the wait. Only the end of the file is compared, as the printing of the sale itself comes
        // earlier. The cancellation repeats the sale with the amounts negated, 420 becoming -420.
        sells.Until([] {
            return FileText("\\host\\devices\\fiscal.prn")
                .ends_with("RECEIPT\nSELL Cappuccino x1000 = -420 vat 0\nCASH Cash -420\nEND\n");
        });
    }
}

TEST(LinkedJournal, WhatIsMarkedIsCancelledThoughAClosingEndsTheList) {
    for (const bool isClosed : {false, true}) {
        LinkedTills shop;
        SellAtEither(shop, true, "Cappuccino");
        // The sale is marked but Back is not touched, here or later. What follows has to come from
        // the closing at the server.
        shop.Client.Do([](Till& till) {
            Choose(till, "4,20");
            MarkChosen(till);
        });
        shop.Server.Do([=] {
            // In the first round the closing is made and dropped without being carried out, which
            // is enough to end the client's list. In the second, Close is repeated until it
            // reports Done, as it may not succeed at once.
            ZClosing closing({.Operator = 1});
            EXPECT_TRUE(!isClosed || Eventually([&] { return closing.Close() == ZResult::Done; }));
        });
        // Without a closing the marked sale is cancelled and the payments fall to 0. After a real
        // one the day of the sale is over, and the client has to say that it failed.
        if (isClosed)
            shop.Client.Do([](Till& till) { WaitFor(till, "Failure"); });
        else
            shop.Server.Until([] { return AmountOfAll(StatKind::Payment) == 0; });
    }
}

TEST(LinkedJournal, WhatAnotherTillHasTakenBackMeanwhileKeepsNoOtherSaleFromIt) {
    LinkedTills shop;
    SellAtEither(shop, true, "Cappuccino");
    // Two sales are marked in one visit to the browser, and both wait for Back.
    shop.Client.Do([](Till& till) {
        SellWithReceipt(till, "Noisette");
        Books_Of(till);
        Choose(till, "4,20");
        MarkChosen(till);
        till.TouchText("4,20"); // the list again
        till.TouchText("2,10");
        MarkChosen(till);
    });
    shop.Server.Do([] {
        // The list has the newest first, so its last entry is the Cappuccino, which was sold
        // before the Noisette.
        ListedDocument cappuccino = JournalDocList_Load(Journal::Main).back();
        cappuccino.Bill.VoidReason = 1;
        EXPECT_TRUE(Document_TakeBack(cappuccino, 1));
    });
    shop.Client.Do([](Till& till) {
        till.Touch(Zone::Back);
        // The Noisette was the client's second receipt, so the question is about the sale that is
        // still to be cancelled and not about the one that the server took back.
        EXPECT_EQ(till.Texts().back(), "Void/refund: Ticket 1/02");
        till.Answer(true);
    });
    // 0 means that the Noisette went too. Had the first sale stopped the work, its 210 would still
    // be here.
    shop.Server.Until([] { return AmountOfAll(StatKind::Payment) == 0; });
}

TEST(LinkedJournal, TheMoneyComesOutOfTheDrawerWhereItIsGivenBack) {
    for (const bool isBackAtServer : {false, true}) {
        LinkedTills shop;
        TillProcess& sells = isBackAtServer ? shop.Client : shop.Server;
        TillProcess& givesBack = isBackAtServer ? shop.Server : shop.Client;
        SignOnAndSell(sells, "2222", "Cappuccino");
        shop.Server.Until(HasASale);
        givesBack.Do([](Till& till) {
            till.Type("1234\r");
            Choose(till, "4,20");
            Cancel(till);
        });
        // The guest got 420 from a drawer into which nothing had been paid, so it stands at -420.
        // The seller keeps its 420 in the drawer although its sales fall to 0: the money moved at
        // one till and the turnover at the other.
        givesBack.Until([] { return SystemData_Get().DrawerCashTotal == -420; });
        sells.Until([] { return AmountOfAll(StatKind::Payment) == 0; });
        sells.Until([] { return SystemData_Get().DrawerCashTotal == 420; });
    }
}

TEST(LinkedJournal, TheMoneyLeavesTheDrawerThoughThePowerGoesRightAfterTheServersAnswer) {
    // The number says how many changes of the disk the client gets before its power goes, so the
    // cut falls at different places in the work. Both a sale of its own and one of the server are
    // tried.
    for (const auto& [steps, isOwnSale] : {std::pair(4, false), {6, false}, {4, true}, {5, true}}) {
        LinkedTills shop;
        SellAtEither(shop, isOwnSale, "Cappuccino");
        // All that leads up to the confirmation is done before the disk is made to fail, so the
        // steps count from the confirmation on.
        shop.Client.Do([](Till& till) {
            Choose(till, "4,20");
            till.TouchButton(Zone::Mark);
            till.TouchButton(ListSelectionZones::New);
            till.Type("Mistake\r");
        });
        shop.Client.DoUntilKilled([=](Till& till) {
            const DiskThatFails disk(steps);
            till.TouchButton(ListSelectionZones::Ok);
            till.Touch(Zone::Back);
            // Ends the process in case the work needed fewer changes of the disk than the given
            // steps.
            raise(SIGKILL);
        });
        shop.Client.Start();
        Staff::WaitForLink(shop.Client);
        // The tills are asked after the link is back, when the client has had the chance to finish
        // what its notes on the disk say.
        const int sold = shop.Server.Ask([](Till& till) { return Books_Of(till).Paid; });
        const int drawer = shop.Client.Ask([](Till&) { return static_cast<int>(SystemData_Get().DrawerCashTotal); });
        // The difference is the same whether the cancellation took place or not. For an own sale
        // it is 420 - 420 or 0 - 0. For one of the server, whose money lies in the server's
        // drawer, it is 420 - 0 or 0 - (-420), which is 420 both times.
        EXPECT_EQ(sold - drawer, isOwnSale ? 0 : 420) << steps;
    }
}

// The client is the issuer, and the server makes three changes to its receipt: another payment,
// the way back to cash, and the cancellation. The client hears of the first while it runs and of
// the others after a start.
TEST(LinkedJournal, TheIssuerHearsOfEachChange) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "2222", "Noisette");
    shop.Server.Until(HasASale);
    shop.Server.Do([](Till& till) {
        till.Type("1234\r");
        Choose(till, "Noisette");
        till.TouchButton(Zone::Paid);
        till.TouchButton(Zone::Payments);
        till.TouchText("Card");
        till.TouchButton(TenderZones::Ok);
    });
    shop.Client.Until([] {
        // The key is terminal 2, a receipt, number 1. Row 0 of the bill is the Noisette, so Row 1
        // is its payment.
        const auto sold = Journal_FindDocument(Journal::Main, {2, Receipt, 1});
        return sold && sold->Bill.Paid && sold->Bill.Row[1].Item == PaymentCard;
    });
    shop.Client.Kill(); // it hears of it when it is back
    shop.Server.Do([](Till& till) {
        till.TouchButton(Zone::NotPaid);
        till.TouchButton(Zone::Payments);
        till.TouchText("Cash");
        till.TouchButton(TenderZones::Ok);
    });
    // The first start brings the news, the second shows that it was kept on the client's disk and
    // is not undone or applied again.
    for (int start = 0; start < 2; start++) {
        shop.Client.Start();
        Staff::WaitForLink(shop.Client);
        shop.Client.Until([] {
            const auto sold = Journal_FindDocument(Journal::Main, {2, Receipt, 1});
            return sold && !sold->Bill.Paid && sold->Bill.Row[1].Item == PaymentCash;
        });
        shop.Client.Kill();
    }
    // The server's browser is still open at the same document, as Cancel needs it.
    shop.Server.Do([](Till& till) { Cancel(till); });
    for (int start = 0; start < 2; start++) {
        shop.Client.Start();
        Staff::WaitForLink(shop.Client);
        shop.Client.Until([] { return !Journal_FindDocument(Journal::Main, {2, Receipt, 1}); });
        // The sale must leave the statistics as well as the journal, and stay out of them after
        // the second start.
        shop.Client.Until([] { return AmountOfAll(StatKind::Payment) == 0; });
        shop.Client.Kill();
    }
}

// A bill of 6,30 for four guests is given out in parts at the client, while the signed documents
// are made in the server's store.
TEST(LinkedJournal, TheServerSignsTheSharesThatAClientGivesOut) {
    LinkedTills shop;
    shop.CutAtAnswerTo(Net::GetJustificatif::Code); // its key comes all the same
    shop.Client.Do([](Till& till) {
        till.Type("1234\r");
        Table_Touch(till, 4);
        for (const char* item : {"Cappuccino", "Noisette"}) till.TouchText(item);
        till.TouchKey(Command::Digit, '4');
        // Sends the command as an event of the screen that is open, after the digit 4, so the bill
        // has four covers when it is closed.
        till.Do([&] { Screen_Post(till.Records().Event, SameScreen, static_cast<uint8_t>(Command::Covers), 0, 0, 0); });
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till);
        Choose(till, "6,30");
        till.TouchButton(Zone::MealNote);
        // The two fields take one guest and then 200 cents. One gives out that single share and
        // leaves 4,30 for the other three.
        till.Touch(JustificatifZones::Ask);
        till.Type("1\r");
        till.Touch(JustificatifZones::Ask + 1);
        till.Type("200\r");
        till.Touch(JustificatifZones::One);
        Picture(till, "fiscal-justificatif-parts");
        EXPECT_TRUE(till.Shows("4,30"));
        till.Touch(JustificatifZones::All);
        EXPECT_EQ(till.Screen(), Screens::JournalBrowser);
        // All divides the rest evenly: 430 / 3 is 143 in whole cents, so three papers say 1,43.
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Receipts, "1,43"), 3);
    });
    shop.Server.Do([] {
        std::string totals;
        // The store holds other kinds too, such as the receipt, so the kind is checked first.
        // Returning true lets the walk go on to the next document, and the amounts are collected
        // in the order in which they were signed.
        FiscalDocuments_Walk([&](const DocumentLines& document) {
            if (document.Kind() == FiscalKind::Justificatif)
                totals += std::to_string(Csv_Amount(document.Fields()[FiscalColumn::DocumentTotal])) + ' ';
            return true;
        });
        EXPECT_EQ(totals, "200 143 143 143 ");
        // With every cover given out there is nothing left to share, and the receipt offers no
        // further part.
        EXPECT_FALSE(Justificatif_IsAvailable(Journal_FindDocument(Journal::Main, {2, Receipt, 1})->Bill));
    });
}

struct ClientReopens : testing::TestWithParam<bool> {};

// The cable goes at each frame in turn, and then perhaps the client's power.
TEST_P(ClientReopens, AtAnyFrameTheBillIsSoldOrOpen) {
    LinkedTills shop;
    const int first = Repeats(2, 0), last = Repeats(4, 99); // usually the cancellation, its answer, and the bill
    int sold = 0;
    uint32_t number = 1;
    bool isSignedOn = false;
    // Each round cuts the link one frame later. The loop ends when a reopening got through before
    // its frame was reached, as later frames would not be reached either, or at the first failure,
    // whose state would spoil the next rounds.
    for (int frame = first, wasCut = true; frame <= last && wasCut && !HasFailure(); frame++) {
        // A table of its own for each round, so that a bill left open by an earlier one is not
        // taken for the new one.
        const uint32_t table = 101 + static_cast<uint32_t>(frame);
        // The client stays signed on from round to round unless its power went, in which case the
        // flag was cleared below.
        if (!std::exchange(isSignedOn, true)) Staff::SignOn(shop.Client, Staff::Manager);
        shop.Client.Do([=](Till& till) {
            if (!till.Shows("Cappuccino")) till.TouchKey(Command::Track, Staff::Table4); // it shows the room
            SellWithReceipt(till, "Noisette");
            EXPECT_EQ(Staff::TimesOn({Books_Of(till).Receipts.back()}, "Ticket " + std::to_string(number) + "/"), 1);
            Choose(till, "Noisette");
            till.TouchButton(Zone::Reopen);
        });
        shop.UnplugAfter(frame);
        shop.Client.Do([=](Till& till) { till.Type(std::to_string(table) + '\r'); });
        wasCut = shop.WasCut();
        if (GetParam()) shop.Client.Kill();
        shop.Unplug(false);
        if (GetParam()) shop.Client.Start();
        Staff::WaitForLink(shop.Client);
        isSignedOn = !GetParam();
        // The cut may have left a box, the browser or an open bill. Each is put away in this
        // order, as a box covers the rest, and the bill has to be laid down for the server to have
        // it on the table.
        shop.Client.Do([](Till& till) {
            if (till.HasBox()) till.Answer(true);
            if (till.Screen() == Screens::JournalBrowser) till.Touch(Zone::Back);
            if (till.Screen() == Screens::Sales && till.Records().Bill.RowCount) till.TouchKey(Command::Done);
        });
        // The server decides what became of the bill: either the table has the Noisette, or the
        // sale still counts. There is no third result, which the sum below checks.
        const bool isOpen = shop.Server.Ask([=](Till& till) { return Table_Total(till, table) == Staff::Noisette; });
        sold += !isOpen;
        // A bill that was reopened has used two numbers, its receipt and the cancellation, a bill
        // that stayed sold only one. The next round expects this number on its receipt.
        number += isOpen ? 2 : 1;
        shop.Server.Do([=](Till& till) { EXPECT_EQ(Books_Of(till).Paid, sold * Staff::Noisette) << frame; });
    }
}

INSTANTIATE_TEST_SUITE_P(TwoTills, ClientReopens, testing::Bool(), Staff::NameOfCut);

// Stops before the choice is confirmed. The callers touch Ok themselves, so they can first arrange
// where the link is to be cut.
void ChooseCardForNoisette(Till& till) { // which was paid in cash
    Books_Of(till);
    Choose(till, "Noisette");
    till.TouchButton(Zone::Payments);
    till.TouchText("Card");
}

TEST(LinkedJournal, TheServersPowerMayGoWhenItHasChangedAPayment) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Client.Do(ChooseCardForNoisette);
    shop.CutAtAnswerTo(Net::ChangePayments::Code, true);
    shop.Client.Do([](Till& till) { till.TouchButton(TenderZones::Ok); });
    Staff::WaitForLink(shop.Client);
    // The change was made before the power went, so both journals must have the card, and neither
    // may fall back to cash.
    for (TillProcess* till : {&shop.Client, &shop.Server})
        till->Until([] {
            return Journal_FindDocument(Journal::Main, {2, Receipt, 1})->Bill.Row[1].Item == PaymentCard;
        });
}

// Reads the list of the till in whose process it runs, and throws if there is no sale yet.
ListedDocument NewestSale() { return JournalDocList_Load(Journal::Main).at(0); }

// The client's drawer follows its server.
struct PaymentOfTwoTills : testing::TestWithParam<bool> {};

// The client changes cash to card but does not hear the answer, and meanwhile the server changes
// it back to cash. The later change counts, so the client's drawer must end with the 210. If the
// client insisted on its card afterwards, the drawer would be at 0.
TEST_P(PaymentOfTwoTills, IsAsTheLastOneSays) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Client.Do([](Till& till) {
        ChooseCardForNoisette(till);
        till.Do([] { ServerWaitTouchableMs = 0; });
    });
    shop.UnplugAtAnswerTo(Net::ChangePayments::Code);
    shop.Client.Do([](Till& till) { till.TouchButton(TenderZones::Ok); });
    // Comes after the client's change, which has reached the server, since just the answer to it
    // is lost.
    shop.Server.Do([] { Staff::ChangePaymentTo(Staff::Cash, NewestSale()); });
    if (GetParam()) shop.Client.Kill();
    shop.Unplug(false);
    if (GetParam()) shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == Staff::Noisette; });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, PaymentOfTwoTills, testing::Bool(), Staff::NameOfCut);

TEST(LinkedJournal, APaymentThatTwoTillsChangeInTheSameWayIsChangedOnce) {
    // The steps run in the client's process, where this static keeps the old listing from one Do
    // to the next. A copy captured by value would not.
    static std::optional<ListedDocument> listed;
    static bool isLost;
    LinkedTills shop;
    // Changes the payment at the server and holds back the news of it, so that the client goes on
    // with the old one. It returns once the news has been lost.
    const auto changeUnheard = [&](uint16_t payment) {
        isLost = false;
        // Returning false drops the frame. Everything but the news passes, so the link itself
        // stays up.
        shop.Meddles = [](LinkFrame& frame) {
            const bool isNews = frame.Head.Command == Net::PaymentsRelay::Code;
            isLost |= isNews;
            return !isNews;
        };
        shop.Server.Do([=] { Staff::ChangePaymentTo(payment, NewestSale()); });
        while (!isLost) shop.Client.Do([] {}); // else the next cut would hit the news
        shop.Meddles = nullptr;
    };
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Client.Do([](Till& till) {
        Books_Of(till);
        till.Do([] { listed = NewestSale(); });
    });
    changeUnheard(PaymentCard);
    shop.CutAfter(0);
    shop.Client.Do([] { Staff::ChangePaymentTo(PaymentCard, *listed); });
    // Both tills went from cash to card. The 210 leaves the client's drawer once, which gives 0,
    // while a second time would give -210.
    shop.Client.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });

    changeUnheard(Staff::Cash);
    shop.Client.Do([] {
        Server().Close(); // it hears of that as it takes the sale back
        EXPECT_TRUE(Document_TakeBack(*listed, 1));
        // The payment is cash again at the server, so the drawer gets its 210 back and then pays
        // them out for the sale that is taken back: 0 + 210 - 210 = 0.
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    });
}

TEST(LinkedJournal, TheServersPowerMayGoWhenItHasCancelledABill) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Client.Do([](Till& till) {
        SellWithReceipt(till, "Cappuccino");
        Books_Of(till);
        Choose(till, "Noisette");
        till.TouchButton(Zone::Reopen);
    });
    // The server is to lose its power when it answers, after the bill has been cancelled there.
    // The client has to come by the reopened bill all the same.
    shop.CutAtAnswerTo(Net::DocDuplicate::Code, true);
    shop.Client.Do([](Till& till) { till.Type("4\r"); });
    Staff::WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        EXPECT_EQ(till.Records().Bill.RunningTotal, Staff::Noisette);
        // Lays the reopened bill down on its table, so that the journal can be opened for the
        // second sale.
        till.TouchKey(Command::Done);
        Choose(till, "4,20");
        till.TouchButton(Zone::Mark);
        till.TouchText("Client parti");
        till.TouchButton(ListSelectionZones::Ok);
    });
    // The same cut once more, for a sale that is cancelled for good and not opened again.
    shop.CutAtAnswerTo(Net::DocDuplicate::Code, true);
    shop.Client.Do([](Till& till) { till.Touch(Zone::Back); });
    Staff::WaitForLink(shop.Client);
    // One bill is open and the other cancelled, so nothing counts as paid at either till, and no
    // error is left on the screen.
    for (TillProcess* at : {&shop.Client, &shop.Server}) {
        at->Do([](Till& till) {
            EXPECT_FALSE(till.HasBox());
            EXPECT_EQ(Books_Of(till).Paid, 0);
        });
    }
}

TEST(LinkedJournal, ACancellationsPaperBearsItsOwnSignatureAtAClient) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Client.Do([](Till& till) {
        Books_Of(till);
        Choose(till, "Noisette");
        till.TouchButton(Zone::Mark);
        till.TouchText("Client parti");
        till.TouchButton(ListSelectionZones::Ok);
        till.Touch(Zone::Back);
    });
    // Ask brings back an int, and the short code packed into 32 bits fits into one. Each document
    // overwrites the letters of the one before, so those of the last, the cancellation, remain.
    const int signedLast = shop.Server.Ask([](Till& till) {
        uint32_t letters = 0;
        till.Do([&] {
            FiscalDocuments_Walk([&](const DocumentLines& document) {
                letters = ShortSignature_Pack(Signature_ShortCode(Stringx(document.Fields()[FiscalColumn::Signature])));
                return true;
            });
        });
        return static_cast<int>(letters);
    });
    shop.Client.Do([=](Till& till) {
        // Takes the bytes of the number as the letters again. Both processes run on the same
        // machine, so their byte order agrees.
        const std::string letters(reinterpret_cast<const char*>(&signedLast), sizeof signedLast);
        const std::string paper = Books_Of(till).Receipts.back();
        EXPECT_TRUE(paper.find("Canceled") != paper.npos && paper.find(letters) != paper.npos) << letters << paper;
    });
}

TEST(LinkedJournal, ASellerHearsWhatTheServerCancelledAsItsPowerWent) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "2222", "Noisette");
    shop.Client.Do([](Till& till) { Books_Of(till); });
    Staff::SignOn(shop.Server, "1234");
    shop.Server.DoUntilKilled([](Till& till) {
        Choose(till, "Noisette");
        till.TouchButton(Zone::Reopen);
        // Created with new and not deleted, as the disk has to go on failing after this inner call
        // returns, while the table number is typed.
        till.Do([] { new DiskThatFails(8); }); // it has begun to cancel the bill
        till.Type("4\r");
    });
    shop.Server.Start();
    Staff::WaitForLink(shop.Client);
    // The server finishes the cancellation after its start and passes it on, so the receipt must
    // vanish from the client's journal too.
    shop.Client.Until([] { return !Journal_FindDocument(Journal::Main, {2, Receipt, 1}); });
}

TEST(LinkedJournal, TheServerMailsForItsClientAndNoTillWaitsForTheMailServer) {
    LinkedTills shop;
    // Port 0 lets the system choose a free one, which door.Port() then gives to the settings of
    // the server.
    const TcpListener door({{127, 0, 0, 1}, 0}); // takes the call and never says a word
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Server.Do([port = door.Port()](Till& till) {
        Books_Of(till);
        till.Do([=] { EmailSettings_Write({"me", "secret", "127.0.0.1", "", "a@b", port, 0, 1, 0, 0, "", 0, 0}); });
    });
    shop.Client.Do([](Till& till) {
        constexpr Point saveCustomer{850, 730};
        till.Do([] { EXPECT_TRUE(PosLink_EmailWorker(false) && PosLink_EmailWorker(true)); });
        Choose(till, "Noisette");
        till.TouchButton(Zone::Mail);
        till.Type("guest@example.org\r");
        till.TouchAt(saveCustomer);
        // The box goes when the mail is on its way to the server. Leaving the browser has to wait
        // for that.
        WaitFor(till, [&] { return !till.HasBox(); });
        till.Touch(Zone::Back);
        Staff::OpenTable(till, Staff::Table5); // for an offer
        till.TouchText("Cappuccino");
        Serving(till, "").Function(Command::Email);
        till.TouchKey(Command::Document, Staff::PreBill);
        till.Type("guest@example.org\r");
        till.TouchAt(saveCustomer);
    });
    // The receipt and the offer both lie at the server as files to be mailed, though both were
    // asked for at the client.
    shop.Server.Until([] { return Folder_Entries(DataRoot() + "\\Dati\\EmailDoc\\*.head", Look::Files).size() == 2; });
    // The server has really called the mail server. From here on it waits for a word that does not
    // come.
    EXPECT_TRUE(Socket_Wait(door.Handle(), SocketReady::ToRead, 20'000));
    shop.Client.Do([] {
        // Times the call while the mail server is still silent: the client's worker has to answer
        // within ten seconds.
        const uint32_t before = Ticks_Now();
        EXPECT_TRUE(PosLink_EmailWorker(false));
        EXPECT_LT(Ticks_Now() - before, 10'000u);
    });
}

TEST(LinkedJournal, ABillThatTheServersFullDiskCannotOpenAgainIsOpenedWhenItHasRoom) {
    LinkedTills shop;
    SellAtEither(shop, true, "Noisette");
    // The file belongs to table 7 of room 0, the one that Track_Exists asks for below. While the
    // disk is full the server can cancel the sale but not store the bill.
    shop.Server.FillDisk("T0_00007.trk~");
    shop.Client.Do([](Till& till) {
        Books_Of(till);
        Choose(till, "Noisette");
        till.TouchButton(Zone::Reopen);
        till.Type("7\r");
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
    });
    shop.Server.MakeRoom();
    // Nobody asks for the reopening a second time. The client goes to its start screen, and the
    // bill has to reach the server from what it has kept.
    shop.Client.Do([](Till& till) { Open(till, Screens::Start); });
    shop.Server.Until([] { return Track_Exists(0, 7); });
    shop.Server.Do([](Till& till) {
        EXPECT_EQ(Table_Total(till, 7), Staff::Noisette);
        EXPECT_EQ(Books_Of(till).Paid, 0);
    });
}

// They are the last ones, but its guest has them already.
TEST(LinkedJournal, WhatAClientReopensIsTakenFromTheStockOnce) {
    constexpr uint16_t noisette = 103;
    // The bill is reopened once on a table and once with 0 for the table, and the stock must come
    // out the same.
    for (const char* table : {"7", "0"}) {
        LinkedTills shop;
        // Three are counted at both tills and all three are sold, so the stock is at 0 when the
        // bill is reopened.
        for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(noisette, 3); });
        shop.Client.Do([=](Till& till) {
            Serving waiter(till);
            waiter.Sell("Coffee", "Noisette", "3");
            till.TouchKey(Command::Document, Receipt);
            Books_Of(till);
            waiter.Reopen("Noisette", table);
            ASSERT_EQ(waiter.Bill().RunningTotal, 3 * Staff::Noisette);
            waiter.TouchLine(0);
            // Brings the quantity from 3 down to 1. Closing the bill again must not warn of an
            // empty stock.
            waiter.PressTwice(Command::Quantity);
            till.TouchKey(Command::Document, Receipt);
            EXPECT_FALSE(till.HasBox());
            Books_Of(till);
        });
        // 3 counted less 1 finally sold is 2, in the level and in what is available, at both
        // tills. Taking the reopened three once more would end below that.
        for (TillProcess* till : {&shop.Server, &shop.Client})
            till->Until(
                [] { return Stock().GetLevel(noisette).Level == 2 && Stock().GetLevel(noisette).Available == 2; });
        shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, Staff::Noisette); });
    }
}

// The client's power goes at one of its next changes of the disk.
struct ReopeningAtAClientCutShort : testing::TestWithParam<std::tuple<int, bool>> {};

TEST_P(ReopeningAtAClientCutShort, TheBillIsSoldOrOpen) {
    const auto [steps, isOwnSale] = GetParam();
    LinkedTills shop;
    SellAtEither(shop, isOwnSale, "Noisette");
    shop.Server.Do([](Till& till) { Books_Of(till); });
    shop.Client.Do([](Till& till) {
        Choose(till, "2,10");
        till.TouchButton(Zone::Reopen);
    });
    shop.Client.DoUntilKilled([steps = steps](Till& till) {
        const DiskThatFails disk(steps);
        till.Type("7\r");
        raise(SIGKILL);
    });
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    const int open = shop.Server.Ask([](Till& till) { return Table_Total(till, 7); });
    // The bill is either paid or open: 210 + 0 or 0 + 210. Both at once would give 420, and a lost
    // bill 0.
    shop.Server.Do([=](Till& till) { EXPECT_EQ(Books_Of(till).Paid + open, Staff::Noisette); });
    const int drawer = shop.Client.Ask([](Till&) { return static_cast<int>(SystemData_Get().DrawerCashTotal); });
    // For an own sale the drawer has 210 while it is sold and 0 once it is open. For the server's
    // sale it has 0, or -210 when the client has given the money back.
    EXPECT_EQ(drawer, (isOwnSale ? Staff::Noisette : 0) - open);
}

INSTANTIATE_TEST_SUITE_P(Till, ReopeningAtAClientCutShort,
                         testing::Values(std::tuple(2, true), std::tuple(8, true), std::tuple(16, true),
                                         std::tuple(5, false), std::tuple(8, false)));

TEST(TwoTills, AReopenedBillThatOthersHaveClosedSinceIsNotOpenAgain) {
    LinkedTills shop;
    SellAtEither(shop, true, "Noisette");
    shop.Client.Do([](Till& till) {
        Choose(till, "2,10");
        till.TouchButton(Zone::Reopen);
    });
    // The server stores the bill on table 7, but the client does not learn of it and still has it
    // down as something to be done.
    shop.UnplugAtAnswerTo(Net::SaveAndFetch::Code);
    shop.Client.Do([](Till& till) { till.Type("7\r"); });
    // The power goes before the cable is back, so the client can take up the matter only after its
    // next start.
    shop.Client.Kill();
    shop.Unplug(false);
    shop.Server.Until([] { return Staff::TotalOf(7) == Staff::Noisette; });
    // The others settle the table while the client is down. From then on its note is out of date
    // and must not bring the bill back.
    shop.Server.Do([] { Staff::EraseBill(7); });
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    Staff::SignOn(shop.Client, Staff::Manager);
    shop.Client.Do([](Till& till) { EXPECT_EQ(till.Records().Bill.RowCount, 0); });
    shop.Server.Do([](Till& till) { EXPECT_EQ(Table_Total(till, 7), 0); });
}

TEST(TwoTills, AReopenedBillThatAnotherTillHasOpenWhenTheCableIsBackIsPaidOnce) {
    LinkedTills shop;
    // Lets the waitress open the tables of others, as the bill that she is to take over below is
    // the manager's.
    shop.Server.Do([] {
        CWaiterCursor waitress;
        waitress.Read(2);
        waitress.Record.AllTables = 1;
        EXPECT_TRUE(waitress.Write());
    });
    Staff::SignOn(shop.Server, Staff::Waitress);
    SellAtEither(shop, true, "Noisette");
    shop.Client.Do([](Till& till) {
        till.Do([] { ServerWaitTouchableMs = 0; });
        Choose(till, "2,10");
        till.TouchButton(Zone::Reopen);
    });
    shop.UnplugAtAnswerTo(Net::SaveAndFetch::Code);
    shop.Client.Do([](Till& till) { till.Type("4\r"); });
    shop.Server.Until([] { return Staff::TotalOf(Staff::Table4) == Staff::Noisette; });
    // She opens the bill at the server while the client, still cut off, also believes that it has
    // it.
    shop.Server.Do([](Till& till) { Staff::OpenTable(till, Staff::Table4); });
    shop.Unplug(false);
    Staff::WaitForLink(shop.Client);
    // How many boxes the lost link has left is not fixed, so they are answered until none remains.
    shop.Client.Do([](Till& till) {
        while (till.HasBox()) till.Answer(true);
        if (till.Screen() == Screens::JournalBrowser) till.Touch(Zone::Back);
    });
    shop.Server.Do([](Till& till) { Staff::Pay(till); });
    // The client goes on with another table and signs off, which gives it the occasion to store a
    // bill that it still holds. The paid one must not appear again at table 4.
    Staff::Order(shop.Client, Staff::Table5, "Cappuccino");
    shop.Client.Do([](Till& till) { Serving(till, "").Function(Command::Quit); });
    Staff::BothSee(shop, Staff::Table4, -1);
}

TEST(TwoTills, AReopenedBillIsNotTakenForThatOfGuestsWhoSatDownInTheSameSecond) {
    LinkedTills shop;
    SellAtEither(shop, true, "Noisette");
    shop.Client.Do([](Till& till) {
        Choose(till, "2,10");
        till.TouchButton(Zone::Reopen);
    });
    shop.Client.DoUntilKilled([](Till& till) {
        const DiskThatFails disk(8); // the sale is cancelled, and not open yet
        till.Type("7\r");
        raise(SIGKILL);
    });
    // Read while the client is down, so that the note is as the power cut left it.
    std::ifstream file(shop.Client.Folder.Root + "/Flash Disk/Q7R/Dati/Tracks/Reopen.bin", std::ios::binary);
    const std::string note{std::istreambuf_iterator<char>(file), {}};
    ASSERT_GT(note.size(), sizeof(TrackRecord));
    TrackHeader reopened; // behind it stand the rest of the bill and a checksum
    // Counts back from the end of the file: two bytes of checksum, then the TrackRecord, whose
    // beginning is the header. The bytes are copied because a string gives no alignment for the
    // structure.
    std::memcpy(&reopened, &note[note.size() - sizeof(uint16_t) - sizeof(TrackRecord)], sizeof reopened);
    Staff::SignOn(shop.Server, Staff::Waitress);
    Staff::Order(shop.Server, 7, "Cappuccino");
    // Gives the new guests' Cappuccino the opening date and time of the reopened bill, so that
    // these two cannot tell the bills apart.
    shop.Server.Do([date = uint32_t{reopened.OpenDate}, time = uint32_t{reopened.OpenTime}] {
        TrackRecord others{};
        ASSERT_TRUE(Track_Load(0, 7, others));
        others.OpenDate = date;
        others.OpenTime = time;
        ASSERT_TRUE(Track_Save(0, 7, others));
    });
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    Staff::SignOn(shop.Client, Staff::Manager);
    // The client comes back with its own 2,10. Had it taken the other guests' bill for its own, it
    // would have 4,20 or nothing here.
    shop.Client.Do([](Till& till) { EXPECT_EQ(till.Records().Bill.RunningTotal, Staff::Noisette); });
}

} // namespace
