// Closed documents are found again, and what is done to them reaches every book.
#include "FullDisk.h"
#include "bill/stock/StockControl.h"
#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "data/bill/BillNumbers.h"
#include "data/cards/CardBalances.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/EmailSettings.h"
#include "data/system/Coupons.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/screens/FiscalScreens.h"
#include "gui/screen/Screen.h"
#include "history/Justificatif.h"
#include "link/MailServer.h"
#include "platform/Paths.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/close/Finalise.h"
#include "setup/menus/DocumentChanges.h"
#include "till/Books.h"
#include "till/Days.h"
#include "till/ForeignMoney.h"
#include "till/Serving.h"
#include "till/SettingsHand.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "zones/CardBalanceZones.h"
#include "zones/ChronologyZones.h"
#include "zones/TenderZones.h"

#include "Files.h"
#include "books/BookCheck.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "fiscal/Nf525.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/store/DocumentStore.h"
#include "journal/reader/Lookup.h"
#include "zones/DocumentFilterZones.h"
#include "zones/JournalBrowserZones.h"
#include "zones/JustificatifZones.h"
#include "zones/ListSelectionZones.h"
#include "zones/Screens.h"

#include <fstream>

namespace {

using Zone = JournalBrowserZones;
// Amounts are in cents: 420 is 4,20. Many expected sums below are built from these two, such as
// 8,80 for both together.
constexpr int32_t Cappuccino = 420, Viennois = 460;
constexpr uint32_t Receipt = 1;
constexpr Point CustomerName{500, 130}, SaveCustomer{850, 730}, CancelCustomer{150, 730};

// Two bills are left in the journal: number 1, a cappuccino of 4,20 paid with 10,00 in cash, so
// with 5,80 change, and number 2, the viennois of 4,60 from table 4. Callers find them by these
// numbers. The last check returns from this helper alone, so a test goes on after it has failed.
void SellAndBrowse(Till& till, std::string_view covers = "") { // at the counter for ten in cash, then at table 4
    till.Type("1234\r");
    till.TouchText("Cappuccino");
    till.TouchDigits("1000");
    till.TouchKey(Command::Payment, PaymentCash);
    till.TouchKey(Command::Document, Receipt);
    Table_Touch(till, 4);
    if (!covers.empty()) till.TouchDigits(covers), till.TouchKey(Command::Covers);
    till.TouchText("Café viennois");
    till.TouchKey(Command::Document, Receipt);
    Books_Of(till);
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Bills);
    ASSERT_EQ(till.Screen(), Screens::JournalBrowser);
}

void Pick(Till& till, const char* row) {
    till.TouchText(row);
    till.TouchButton(ListSelectionZones::Ok);
}

// This marks bill 2 for cancellation and gives a new reason, but cancels nothing yet. The
// cancellation is carried out when the caller leaves the browser with Zone::Back.
void MarkViennois(Till& till) {
    till.TouchText("viennois");
    till.TouchButton(Zone::Mark);
    till.TouchButton(ListSelectionZones::New);
    till.Type("Mistake\r");
    till.TouchButton(ListSelectionZones::Ok);
}

// The kinds of the fiscal documents that are about money, which are all well signed.
std::string SignedKinds(Till& till, BookSums* sums = nullptr) {
    // One letter is added for each document in the order of signing: d for a sale, a for a
    // cancellation, p for a changed payment and s for a copy or a mail. Two sales and the
    // cancellation of one give "dda". Documents of other kinds are passed over.
    std::string kinds;
    till.Do([&] {
        FiscalDocuments_Walk([&](const DocumentLines& document) {
            if (std::string_view("adps").find(static_cast<char>(document.Kind())) != std::string_view::npos)
                kinds += static_cast<char>(document.Kind());
            return true;
        });
        // A missing file is checked as an empty text. The check uses the public key alone, so it
        // judges the signatures as an outsider would.
        const Buffer file = File_Read(Nf525_Path(NfFolder::Live, "Fiscal.csv")).value_or(Buffer());
        BookCheck check(NfCrypto_GetPublicKeyPem160().View());
        EXPECT_EQ(check.Faults(std::string(file.begin(), file.end())), std::vector<std::string>());
        // The sums come from the same check that has just gone through the file, so they are read
        // after Faults.
        if (sums) *sums = check.Sums();
    });
    return kinds;
}

size_t InJournal(Till& till, JournalEvent event) {
    size_t count = 0;
    till.Do([&] {
        count = static_cast<size_t>(
            std::ranges::count(JournalList_Fill(Journal::Main, 100), event, &JournalDocEntry::Event));
    });
    return count;
}

// At least one paper must have been printed before this is called, since back() of an empty list
// is undefined.
bool LastPaperHas(Till& till, std::string_view text) {
    return Books_Of(till).Receipts.back().find(text) != std::string::npos;
}

TEST(JournalBrowser, FindsDocumentsAndListsThem) {
    TillFolder().Run([](Till& till) {
        till.Do([] { Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = 12, .Day = 15, .Month = 1, .Year = 27}); });
        SellAndBrowse(till);
        Picture_Keep(till, "journal");
        // The two dates are typed as day, month and year, and the second is the day the clock was
        // set to. The list with all lines must then hold both bills, 4,20 and 4,60, which make
        // 8,80.
        till.TouchButton(Zone::Dates);
        till.Type("140127\r");
        till.Type("150127\r");
        till.TouchButton(Zone::PrintList);
        Pick(till, "With all lines");
        EXPECT_TRUE(LastPaperHas(till, "8,80"));
        till.TouchText("viennois");
        // Paid is touched with the viennois chosen, so the filter for what is not paid must
        // afterwards show the cappuccino and hide the viennois.
        till.TouchButton(Zone::Paid);
        Picture_Keep(till, "journaldocument");
        till.TouchText("viennois");
        till.TouchButton(Zone::Filter);
        Picture_Keep(till, "journalfilter");
        till.Touch(DocumentFilterZones::NotPaid);
        EXPECT_TRUE(till.Shows("Cappuccino"));
        EXPECT_FALSE(till.Shows("viennois"));
    });
}

// The journal gets more documents than the list can hold, so bill 1 has long dropped out of it.
// Searching by number and printing the totals of a day must go to the journal itself, or the
// morning would be missing.
TEST(JournalBrowser, FindsATicketOfTheMorningOnTheBusiestDay) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t viennois = 106, cappuccino = 105;
        constexpr int documents = 1100; // the list holds a thousand
        till.Do([] {
            Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = 12, .Day = 15, .Month = 1, .Year = 27});
            SellAtCounter(viennois, 1);
            SellAtCounter(cappuccino, 1);
            LengthenJournal(documents - 1);
        });
        till.Type("1234\r");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        // Number 1 is the viennois, the oldest bill, and 1101 is a cappuccino, the newest. Seeing
        // the viennois for the first and not for the second proves that the number was really
        // looked up.
        for (const char* number : {"1\r", "1101\r"}) {
            till.TouchButton(Zone::Filter);
            till.Touch(DocumentFilterZones::Number);
            till.Type(number);
            EXPECT_EQ(till.Shows("viennois"), number == std::string_view("1\r"));
            EXPECT_TRUE(till.Shows("1/1"));
        }
        till.TouchButton(Zone::Filter);
        till.Touch(DocumentFilterZones::All);
        till.TouchButton(Zone::Dates);
        till.Type("150127\r");
        till.Type("150127\r");
        till.TouchButton(Zone::PrintList);
        Pick(till, "Totals only");
        // One viennois and 1100 cappuccinos make 460 + 1100 * 420 = 462460, or 4624,60. The search
        // begins after the thousands, so it doesn't depend on how these are set apart.
        EXPECT_TRUE(LastPaperHas(till, "624,60")); // as the report of the day
    });
}

TEST(JournalBrowser, CancelsWhatWasMarked) {
    TillFolder().Run([](Till& till) {
        SellAndBrowse(till);
        MarkViennois(till);
        till.Touch(Zone::Back);
        // Two sales and one cancellation are signed. The journal has one entry for the
        // cancellation and one for the bill that was cancelled, the day's takings fall back to the
        // cappuccino, and the paper names the bill it undoes, number 2.
        EXPECT_EQ(SignedKinds(till), "dda");
        EXPECT_EQ(InJournal(till, JournalEvent::Cancellation), 1u);
        EXPECT_EQ(InJournal(till, JournalEvent::CancelledBill), 1u);
        EXPECT_EQ(Books_Of(till).Paid, Cappuccino);
        EXPECT_TRUE(LastPaperHas(till, "(T1) Ticket 2/1"));
        till.TouchKey(Command::Bills);
        Picture_Keep(till, "journalcancelled");
    });
}

// This switches the printing of the receipt on or off in its stored record. Where it is off a sale
// isn't signed, which is how the next test makes sales that the fiscal books don't know.
bool PrintReceipts(bool on) {
    DocumentRecord document = Stored<DocumentRecord>(Receipt);
    document.DisablePrinting = !on;
    return Document_Store(Receipt, document);
}

// The receipt's record is changed between the sale and its cancellation. Whether the cancellation
// is signed must follow from what happened to the sale: a signed one is cancelled in the books
// though its document no longer prints or exists, and an unsigned one isn't, though it would print
// by now. The journal has the cancellation in each case.
TEST(JournalBrowser, TheBooksHearOfACancelledSaleIfTheyHaveItWhateverBecameOfItsDocument) {
    const struct {
        bool IsSigned; // only what is printed is
        bool (*Change)();
        const char* Kinds;
    } cases[] = {{true, [] { return PrintReceipts(false); }, "dda"},
                 {true, [] { return Document_Erase(Receipt); }, "dda"},
                 {false, [] { return PrintReceipts(true); }, ""}};
    for (const auto& c : cases) {
        TillFolder().Run([&](Till& till) {
            till.Do([&] { EXPECT_TRUE(PrintReceipts(c.IsSigned)); });
            SellAndBrowse(till);
            till.Do([&] { EXPECT_TRUE(c.Change()); });
            MarkViennois(till);
            till.Touch(Zone::Back);
            EXPECT_EQ(SignedKinds(till), c.Kinds);
            EXPECT_EQ(InJournal(till, JournalEvent::Cancellation), 1u);
        });
    }
}

TEST(JournalBrowser, WhatWasOnAccountComesOutOfNoDrawer) {
    constexpr uint32_t functions = 5, onAccount = 12;
    TillFolder().Run([=](Till& till) {
        till.Type("1234\r");
        till.TouchText("Café viennois");
        till.TouchKey(Command::LinkPage, functions);
        till.TouchKey(Command::Document, onAccount);
        till.Answer(true);
        till.TouchText("Atelier Moreau");
        till.TouchAt(SaveCustomer);
        Books_Of(till).ExpectTotals({Viennois});
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        MarkViennois(till);
        // This comes after the sale and before Back, so it is the paper of the cancellation that
        // can't be printed. Once the message is answered, the cancellation must still be signed.
        std::ofstream(Path_OnHost("\\host\\devices\\receipt.prn.state")) << "paper end";
        till.Touch(Zone::Back);
        EXPECT_TRUE(till.Shows("Receipt: no paper")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        EXPECT_EQ(SignedKinds(till), "da");
        // The bill went on account and brought no cash, so its cancellation must take none out.
        // Treated as a cash sale it would leave the drawer at -4,60.
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
    });
}

// A discount of 7 percent and, after the subtotal, one of 9 percent rarely come out in whole
// cents. A cancellation that rounded anew could leave a cent of tax behind, so the total and the
// tax at each rate must come back to exactly 0.
TEST(JournalBrowser, ACancelledBillWithDiscountsLeavesNoTax) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t functions = 5;
        till.Type("1234\r");
        till.TouchText("Café viennois");
        till.TouchText("Mains");
        till.TouchText("Poulet");
        till.TouchKey(Command::LinkPage, functions);
        till.TouchKey(Command::Digit, '7');
        till.TouchKey(Command::PercentDiscount);
        till.TouchKey(Command::Subtotal);
        till.TouchKey(Command::Digit, '9');
        till.TouchKey(Command::PercentDiscount);
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        MarkViennois(till);
        till.Touch(Zone::Back);
        BookSums sums;
        EXPECT_EQ(SignedKinds(till, &sums), "da");
        EXPECT_EQ(sums.Total, 0);
        for (const auto& [rate, vat] : sums.VatByRate) EXPECT_EQ(vat, 0) << rate;
        EXPECT_EQ(Books_Of(till).Paid, 0);
    });
}

TEST(JournalBrowser, ThePartsOfASplitBillGoBackTogetherAndItsItemsOnce) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t open = 100;
        till.Type("1234\r");
        Table_Order(till, 4, {"Café viennois"});
        Table_Touch(till, 4);
        Open(till, Screens::SplitMenu, 2);
        // The first pass starts with the table already open, and the second has to open it again
        // for the other half. The split page may or may not come up by then, so it is handled
        // where it does.
        for (const bool isFirst : {true, false}) {
            if (!isFirst) Table_Touch(till, 4);
            if (till.Screen() == Screens::SplitMenu) {
                till.TouchButton(0);
                till.TouchButton(open);
            }
            till.TouchKey(Command::Document, Receipt);
        }
        // Each half is 2,30. Marking one of them below must cancel both, which gives two sales and
        // two cancellations, "ddaa".
        Books_Of(till).ExpectTotals({Viennois / 2, Viennois / 2});
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        MarkViennois(till);
        till.Touch(Zone::Back);
        EXPECT_EQ(SignedKinds(till), "ddaa");
        till.Do([] {
            // The item was sold once although it was paid in two parts. Put back with each part it
            // would end at a quantity of -1, so both quantity and amount must be 0.
            const StatFile items(CSetupList::Of(false).Folder, StatKind::Item);
            for (const StatRow& row : items.Rows(0))
                EXPECT_EQ(std::pair(row.Quantity(), row.Amount()), std::pair(0, 0));
        });
    });
}

// The cappuccino's 10,00 in cash becomes a card payment. The change is signed before the copy,
// hence "ddps", and the copy names the cash that was taken back but no longer shows money given in
// return.
TEST(JournalBrowser, TheCopyTellsThatCashBecameACard) {
    TillFolder().Run([](Till& till) {
        SellAndBrowse(till);
        till.TouchText("Cappuccino");
        till.TouchButton(Zone::Payments);
        till.TouchText("Card");
        till.TouchButton(TenderZones::Ok);
        till.TouchButton(Zone::Copy);
        EXPECT_EQ(SignedKinds(till), "ddps");
        EXPECT_TRUE(LastPaperHas(till, "paiement annule' : Cash -10,00"));
        EXPECT_FALSE(LastPaperHas(till, "RENDU"));
        EXPECT_EQ(Books_Of(till).Paid, Cappuccino + Viennois);
        till.Do([] {
            const TrackRecord bill = Journal_FindDocument(Journal::Main, {1, Receipt, 1})->Bill;
            // Row 0 is the item and row 1 its payment. A card takes just the 4,20 that is due, so
            // the change of 5,80 that went with the cash must be gone too.
            EXPECT_EQ(bill.Row[1].Item, PaymentCard);
            EXPECT_EQ(+bill.Row[1].Amount, Cappuccino);
            EXPECT_EQ(bill.Change, 0);
        });
    });
}

// The first waiter sells and another, who gets the right to see old bills and all tables, changes
// the payment. With this setting sales count for whoever opened the bill, but the signed change
// must still bear the name of the one who made it.
TEST(JournalBrowser, OtherPaymentsAreSignedByWhoHasChangedThem) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit()->ReportToOwner = 2; // sales count for whoever has opened the bill
            CWaiterCursor hugo;
            ASSERT_TRUE(hugo.Read(2));
            hugo.Record.LastBillView = hugo.Record.AllTables = 1;
            EXPECT_TRUE(hugo.Write());
        });
        SellAndBrowse(till);
        till.Touch(Zone::Back);
        till.TouchKey(Command::LinkPage, Serving::Functions);
        till.TouchKey(Command::Quit);
        Serving(till, "2222").Function(Command::Bills);
        till.TouchText("Cappuccino");
        till.TouchButton(Zone::Payments);
        till.TouchText("Card");
        till.TouchButton(TenderZones::Ok);
        std::string signer;
        till.Do([&] {
            // The walk goes through to the end, so the name is that of the last change; there is
            // one here.
            FiscalDocuments_Walk([&](const DocumentLines& document) {
                if (document.Kind() == FiscalKind::PaymentChange)
                    signer = document.Fields()[FiscalColumn::OperatorName];
                return true;
            });
        });
        EXPECT_EQ(signer, "Hugo");
    });
}

void ExpectAlsoOnTheCopy(Serving& clerk, const char* text) { // of the only bill, which has a Cappuccino
    Books_Of(clerk.At);
    clerk.Function(Command::Bills);
    clerk.At.TouchText("Cappuccino");
    clerk.At.TouchButton(Zone::Copy);
    const Books books = Books_Of(clerk.At);
    // Exactly two papers are expected, the receipt and its copy, and the text must be on both. A
    // sale made before in the same test would break this count.
    ASSERT_EQ(books.Receipts.size(), 2u);
    for (const std::string& paper : books.Receipts) EXPECT_NE(paper.find(text), paper.npos) << paper;
}

TEST(JournalBrowser, TheCopyOfAnInvoiceHasItsNetPrices) {
    constexpr uint32_t invoice = 3;
    constexpr uint16_t chosen = 12;
    // Where tax is contained in the price, an invoice shows 3,82 for one cappuccino of 4,20 and
    // 7,64 for two. Where tax is put on top, the price is already net and stays 4,20 and 8,40. The
    // copy must print the same figures as the invoice.
    for (const auto& [isOnTop, prices] : {std::pair(false, "3,82          7,64"), {true, "4,20          8,40"}})
        TillFolder().Run([&](Till& till) {
            till.Do([&] { SetupEdit()->TaxExcluded = isOnTop; });
            Serving clerk(till);
            clerk.Sell("Coffee", "Cappuccino", "2");
            clerk.Function(Command::Document, invoice);
            till.Answer(true);
            till.TouchText("Atelier Moreau");
            till.TouchButton(chosen);
            ExpectAlsoOnTheCopy(clerk, prices);
        });
}

constexpr uint16_t FreeTerrine = 702;

// The receipt is told to leave out what has no price, and the terrine is made free in the first
// price list. The item is written only if the receipt was, and a failure of either shows in the
// one check.
void HideWhatIsFree() {
    CDocumentCursor receipt;
    EXPECT_TRUE(receipt.Read(Receipt));
    receipt.Record.NoZeroPrice = 1;
    CPluCursor item;
    EXPECT_TRUE(item.Read(FreeTerrine));
    item.Record.Prices[0] = 0;
    EXPECT_TRUE(receipt.Write() && item.Write());
}

TEST(JournalBrowser, WhereNothingFreeIsPrintedWhatCostsItsExtrasIs) {
    constexpr uint16_t large = 7;
    TillFolder().Run([](Till& till) {
        till.Do(HideWhatIsFree);
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        clerk.Post(Command::Item, FreeTerrine);
        // The modifier is posted right after the terrine so that it belongs to it. Its price makes
        // the line worth printing, so the terrine must be on the receipt and on the copy although
        // it is free itself.
        clerk.Post(Command::Modifier, large);
        till.TouchKey(Command::Document, Receipt);
        ExpectAlsoOnTheCopy(clerk, "1 x Terrine maison");
    });
}

TEST(JournalBrowser, ServiceIsNoExtraOfTheLastDish) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            HideWhatIsFree();
            // Service is set up as discount 20, a fixed amount of 1,00, and the tables are told to
            // add it to their bills. It follows the last dish on the bill, where it could be taken
            // for that dish's extra and bring the free terrine onto the paper.
            CDiscountCursor service;
            service.Record.IsAmount = 1, service.Record.Value = 100;
            CTrackSetupCursor tables = TrackSetup_Of(0);
            tables.Record.DiscountSurcharge = 20;
            EXPECT_TRUE(service.Write(20) && tables.Write());
        });
        Serving clerk(till);
        clerk.OpenTable("5");
        clerk.Sell("Coffee", "Cappuccino");
        clerk.Post(Command::Item, FreeTerrine);
        clerk.Post(Command::InfoLine);
        till.Type("no bread\r"); // not for his coffee
        till.TouchKey(Command::Document, Receipt);
        clerk.Post(Command::KitchenReprint, 1);
        // The sheets are searched for the dish and for the note that belongs to it, since a note
        // left standing alone would seem to speak of the coffee above it.
        for (const std::string& sheet : Books_Of(till).Receipts)
            for (const char* text : {"Terrine", "no bread"}) EXPECT_EQ(sheet.find(text), sheet.npos) << sheet;
    });
}

// The receipt is printed from the bill at hand and the copy from the journal, so the rate must be
// kept with the bill. First one bill is paid partly in cash and partly by card; then the money of
// the card changes between a deposit and the end of the bill.
TEST(JournalBrowser, TheCopyCountsForeignMoneyAsTheReceiptDid) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ForeignMoney_ForCards(937); });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino", "2");
        clerk.Type("100");
        till.TouchKey(Command::Payment, PaymentCash);
        till.TouchKey(Command::Payment, PaymentCard);
        till.TouchKey(Command::Document, Receipt);
        ExpectAlsoOnTheCopy(clerk, "Cash      8,40");
    });
    for (const uint32_t rate : {0, 853}) // a deposit was taken before, in the shop's own money or at another rate
        TillFolder().Run([=](Till& till) {
            // A rate of 0 stands for no foreign money at the time of the deposit. The rate becomes
            // 937 while the table waits, so the bill holds a payment made under other terms than
            // those at its closing.
            if (rate) till.Do([=] { ForeignMoney_ForCards(rate); });
            Serving clerk(till);
            clerk.OpenTable("5");
            clerk.Sell("Coffee", "Cappuccino");
            clerk.Type("100");
            till.TouchKey(Command::Payment, PaymentCard);
            till.TouchKey(Command::Done);
            till.Do([] { ForeignMoney_ForCards(937); });
            clerk.OpenTable("5");
            till.TouchKey(Command::Document, Receipt);
            ExpectAlsoOnTheCopy(clerk, "Cash      4,20");
        });
}

TEST(JournalBrowser, TheNumberOfACardIsNotThatOfAPayment) {
    // The prepaid card gets the same number as a payment, first that of cash and then that of an
    // account. Code that takes the one number for the other would print or change the wrong
    // payment. A fresh till is used for each.
    for (const uint16_t number : {PaymentCash, PaymentAccount}) {
        TillFolder().Run([&](Till& till) {
            till.Do([&] {
                CCardCursor card;
                card.Record.Type = CardType::CashLess;
                Stringx("555").CopyTo(card.Record.Code, '\0');
                EXPECT_TRUE(card.Write(number) && Card_Book(number, {CardOperation::Reload, 100, 1, 1}));
            });
            Serving clerk(till);
            clerk.Sell("Coffee", "Cappuccino");
            till.Type("$555\r");
            till.Touch(CardBalanceZones::Back);
            till.TouchKey(Command::Payment, PaymentCard);
            till.TouchKey(Command::Document, Receipt);
            ExpectAlsoOnTheCopy(clerk, " 1,00");
            EXPECT_TRUE(LastPaperHas(till, Stringx("CARD #|i 1,00", {number}).CStr()));
            till.TouchButton(Zone::Payments);
            // The payment chosen first is what the prepaid card gave. Its 1,00 has already left
            // the card, so it may not be turned into a cheque, and the till says so.
            till.TouchButton(TenderZones::Payment);
            till.TouchText("Cheque");
            till.TouchButton(TenderZones::Ok);
            EXPECT_TRUE(till.Shows("Prepaid")) << "its money would be lost";
            till.Answer(true);
            till.TouchButton(Zone::Payments);
            till.TouchAt({300, 280}); // what the card left
            till.TouchButton(TenderZones::Payment);
            till.TouchText("Cash");
            till.TouchButton(TenderZones::Ok);
            till.TouchButton(Zone::Copy);
            // The card gave 1,00 of the 4,20, so 3,20 was left to pay, and this second payment may
            // be changed. The copy must show the new one beside the untouched 1,00.
            EXPECT_TRUE(LastPaperHas(till, "Card 1,00") && LastPaperHas(till, "Cash 3,20"));
        });
    }
}

TEST(JournalBrowser, ACopyHasNothingOfWhatWasSoldToTryTheTill) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SellAtCounter(507, 1);
            // After the reset numbering starts again, so the next sale has the same number as the
            // trial sale of item 507. The copy must be made of the cappuccino and have nothing
            // from the earlier bill of that number.
            EXPECT_TRUE(DocCounters_Reset());
        });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till);
        clerk.Function(Command::Bills);
        till.TouchText("Cappuccino");
        till.TouchButton(Zone::Copy);
        EXPECT_TRUE(LastPaperHas(till, "DUPLICATA") && LastPaperHas(till, "Cappuccino"));
        EXPECT_FALSE(LastPaperHas(till, "Chablis"));
    });
}

// Where the shop keeps its meal vouchers, a correction must store one as a sale would, with its
// own value. Where it doesn't, the payment serves as a voucher card, its amount may be typed, and
// no value is stored.
TEST(JournalBrowser, ACorrectionKeepsVouchersWhereASaleDoes) {
    for (const bool areKept : {true, false})
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                SetupEdit()->NoSaveMealVoucher = !areKept;
                CPaymentCursor vouchers; // they bear the name of their company
                vouchers.Record.Company = 2;
                EXPECT_TRUE(vouchers.Write(9));
            });
            SellAndBrowse(till);
            till.TouchText("Cappuccino");
            till.TouchButton(Zone::Payments);
            till.TouchText("Ticket Table");
            EXPECT_EQ(till.HasButton(TenderZones::Amount), !areKept) << "a voucher card pays any sum";
            till.TouchButton(TenderZones::Ok);
            till.Do([=] {
                CPaymentCursor payment;
                // The corrected bill points to a payment record through row 1. That record must
                // belong to a company in both cases, and its price tells them apart: 4,20 for a
                // voucher that was kept and 0 otherwise.
                const TrackRecord bill = Journal_FindDocument(Journal::Main, {1, Receipt, 1})->Bill;
                EXPECT_TRUE(payment.Read(bill.Row[1].Item) && payment.Record.Company);
                EXPECT_EQ(payment.Record.Price, areKept ? Cappuccino : 0);
            });
        });
}

// The payment of the 4,20 bill is replaced by one of 5,00, which leaves 0,80 over. Ok isn't
// touched here, because the callers differ in what they expect from then on.
void CorrectToFive(Till& till, std::string_view payment) { // the cappuccino was paid in cash
    SellAndBrowse(till);
    till.TouchText("Cappuccino");
    till.TouchButton(Zone::Payments);
    till.TouchText(payment);
    till.TouchButton(TenderZones::Amount);
    till.Type("500\r");
}

TEST(JournalBrowser, WhatACardSlipHasAboveTheBillIsATip) {
    TillFolder().Run([](Till& till) {
        CorrectToFive(till, "Card");
        till.TouchButton(TenderZones::Ok);
        EXPECT_EQ(SignedKinds(till), "ddp");
        till.Do([] {
            const std::string books = FileText(Nf525_Path(NfFolder::Live, "Fiscal.csv"));
            // The search starts at the last line that begins with H, so the tip must be in the
            // latest document and not just somewhere in the file.
            EXPECT_NE(books.find("TIPS", books.rfind("\nH;")), books.npos);
        });
    });
}

// With this setting the rest of a gift card goes back to its guest as a slip, which a correction
// doesn't hand out. The till sends the user to reopening the bill instead, and the 0,80 must not
// be counted as a tip.
TEST(JournalBrowser, WhatAGiftCardLeavesIsNoTipWhereItsGuestGetsASlip) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BonusTicket = static_cast<uint8_t>(CouponUse::Payment); });
        CorrectToFive(till, "Gift card");
        Expect(till, "open the bill again");
        till.TouchButton(TenderZones::Ok);
        EXPECT_EQ(Books_Of(till).Paid, Cappuccino + Viennois);
    });
}

TEST(JournalBrowser, WhatAGuestHasPaidIsNoGameThatHeHasWon) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // A copy of the cash payment is marked as a gift and named "Game". Its use would turn
            // money that was really paid into a prize, so choosing it brings a message, and there
            // is no Ok to touch afterwards.
            CPaymentCursor game;
            game.Read(PaymentCash);
            game.Record.Gift = 1;
            Stringx("Game").CopyTo(game.Record.Name, '\0');
            ASSERT_TRUE(game.Write(9));
        });
        SellAndBrowse(till);
        till.TouchText("Cappuccino");
        till.TouchButton(Zone::Payments);
        till.TouchText("Game");
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        EXPECT_FALSE(till.HasButton(TenderZones::Ok));
    });
}

// The bill of 4,20 is paid with 1,20 in cash and the remaining 3,00 by card. Both amounts are then
// typed anew within one correction, which must be signed as a single change and leave the day's
// takings as they were.
TEST(JournalBrowser, MoneyIsMovedFromOnePaymentToAnother) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Cappuccino");
        till.TouchDigits("120");
        till.TouchKey(Command::Payment, PaymentCash);
        till.TouchKey(Command::Payment, PaymentCard);
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        till.TouchText("Cappuccino");
        till.TouchButton(Zone::Payments);
        till.TouchButton(TenderZones::Amount);
        till.Type("500\r");
        till.TouchAt({300, 280});
        till.TouchButton(TenderZones::Amount);
        till.Type("100\r");
        Picture_Keep(till, "tender");
        till.TouchButton(TenderZones::Ok);
        EXPECT_EQ(SignedKinds(till), "dp");
        EXPECT_EQ(Books_Of(till).Paid, Cappuccino);
        till.Do([] {
            const TrackRecord bill = Journal_FindDocument(Journal::Main, {1, Receipt, 1})->Bill;
            // The payments are now 5,00 and 1,00. That is 6,00 for a bill of 4,20, so the change
            // is 1,80.
            EXPECT_EQ(std::tuple(+bill.Row[1].Amount, +bill.Row[2].Amount, +bill.Change), std::tuple(500, 100, 180));
        });
    });
}

TEST(JournalBrowser, NotesThatWereTakenForTheShopsOwnAreCountedInTheirCurrency) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ForeignMoney_ForCards(853); });
        SellAndBrowse(till);
        till.TouchText("Cappuccino");
        till.TouchButton(Zone::Payments);
        till.TouchText("Card");
        till.TouchButton(TenderZones::Amount);
        till.Type("1000\r");
        till.TouchButton(TenderZones::Ok);
        till.Do([] {
            const TrackRecord bill = Journal_FindDocument(Journal::Main, {1, Receipt, 1})->Bill;
            // The rate is in thousandths: 10,00 in foreign notes at 853 are 1000 * 1000 / 853, or
            // 1172 whole cents. After the 4,20 of the bill 7,52 is left as change. The row keeps
            // both the notes as counted and their value.
            EXPECT_EQ(std::tuple(+bill.Row[1].ForeignAmount, +bill.Row[1].Amount, +bill.Change),
                      std::tuple(1000, 1172, 1172 - Cappuccino));
        });
    });
}

void GiveMailAccount(Till& till, uint16_t port = 1) { // where nobody answers
    till.Do([=] {
        EmailSettings_Write({"me", "secret", "127.0.0.1", "", "shop@example.org", port, 0, 0, 0, 0, "", 0, 0});
    });
}

// The replies are those of an SMTP server, one for each step in the order the till takes them:
// greeting, hello, user, password, log-on, sender, recipient, start of the text, end of the text,
// goodbye. What the till sent is returned. The till must really connect, so a test that expects no
// mail can't use this.
std::string HeardBy(const TcpListener& mailServer) {
    return MailServer(mailServer, {"220 hi", "250 ok", "334 u", "334 p", "235 in", "250 ok", "250 ok", "354 go",
                                   "250 ok", "221 bye"});
}

// Every waiting mail has one .head file in the queue, so these are counted and the documents
// beside them are not.
size_t WaitingMails(Till& till) {
    size_t count = 0;
    till.Do([&] { count = Folder_Entries(DataRoot() + "\\Dati\\EmailDoc\\*.head", Look::Files).size(); });
    return count;
}

TEST(JournalBrowser, WhoGetsAMailMayBecomeACustomerAndGetThemAll) {
    TillFolder().Run([](Till& till) {
        GiveMailAccount(till);
        SellAndBrowse(till);
        till.TouchText("Cappuccino");
        // The new customer is given up the first time and saved the second. Giving up must leave
        // no mail behind, so the expected number of waiting mails is 0 and then 1.
        for (const bool givesUp : {true, false}) {
            till.TouchButton(Zone::Mail);
            till.Type("guest@example.org\r");
            till.TouchAt(CustomerName);
            till.Type("zola\r");
            till.TouchAt(givesUp ? CancelCustomer : SaveCustomer);
            EXPECT_EQ(WaitingMails(till), !givesUp);
        }
        if (till.HasBox()) till.Answer(true);
        till.Touch(Zone::Back);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchText("Cappuccino");
        till.Do([&] {
            // The customer is found by the address typed before, asked to be sent his documents,
            // and put on the open bill. Closing that bill must queue a second mail without anybody
            // touching the mail key.
            for (auto& customer : Table<CCustomerCursor>()) {
                if (Text(customer.Record.Email) != "guest@example.org") continue;
                customer.Record.SendDocByEmail = 1;
                customer.Write();
                till.Records().Bill.Customer = customer.Number;
            }
        });
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till);
        EXPECT_EQ(WaitingMails(till), 2u);
        till.Do([] { // who may not change customers asks for nothing but the address
            CWaiterCursor camille;
            ASSERT_TRUE(camille.Read(1));
            // The waiter loses the right to create customers but may still look at closed bills,
            // or he couldn't get to the mail key. The address alone is then enough, and no
            // customer page has to be saved.
            camille.Record.Manager = camille.Record.CreateCustomer = 0;
            camille.Record.LastBillView = 1;
            ASSERT_TRUE(camille.Write());
        });
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        till.TouchText("viennois");
        till.TouchButton(Zone::Mail);
        till.Type("guest@example.org\r");
        EXPECT_EQ(WaitingMails(till), 3u);
    });
}

TEST(JournalBrowser, ShowsTheHistoryOfATable) {
    TillFolder().Run([](Till& till) {
        SellAndBrowse(till);
        till.TouchText("viennois");
        till.TouchButton(Zone::History);
        ASSERT_EQ(till.Screen(), Screens::Chronology);
        Picture_Keep(till, "journalhistory");
        EXPECT_TRUE(till.Shows("viennois"));
        till.Touch(ChronologyZones::Back);
        EXPECT_EQ(till.Screen(), Screens::JournalBrowser);
    });
}

// A table is opened at 20:05, its order is cleared the next morning at 09:05, and the list is
// opened at 11:05. The list must show the time of the voiding, and the history of the table must
// still be within reach though nothing was sold.
TEST(JournalBrowser, ShowsWhatATableHadThatWasVoided) {
    TillFolder().Run([](Till& till) {
        const auto wait = [&](uint32_t day, uint32_t hour) {
            till.Do([=] {
                // The masks keep both values within five bits, 0 to 31, which is enough for a day
                // or an hour.
                Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = hour & 31, .Day = day & 31, .Month = 1, .Year = 27});
            });
        };
        Serving camille(till);
        wait(15, 20);
        Table_Order(till, 4, {"Cappuccino"});
        wait(16, 9); // it was booked for that day
        Table_Touch(till, 4);
        camille.TouchLine(0);
        till.TouchKey(Command::Clear);
        wait(16, 11);
        camille.Function(Command::Bills);
        EXPECT_TRUE(till.Shows("09:05"));
        EXPECT_FALSE(till.Shows("20:05"));
        till.TouchText("Cappuccino");
        EXPECT_TRUE(till.Shows("Cappuccino"));
        EXPECT_TRUE(till.HasButton(Zone::History));
    });
}

struct DiskThatKeepsAll : Disk {
    // Removing a file fails as it does on a read-only disk: errno is set first and the comma then
    // yields -1. A mail that was sent thus can't be taken out of the queue.
    int Remove(std::string_view) override { return errno = EROFS, -1; }
};

TEST(JournalBrowser, AMailWaitsForItsServerOverNight) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SellAndBrowse(till);
        till.TouchText("Cappuccino");
        GiveMailAccount(till);
        till.TouchButton(Zone::Mail);
        // The first text is no address and is refused. The whole address is then typed anew.
        till.Type("guest\r");
        till.Type("guest@example.org\r"); // the field is empty again
        till.TouchAt(SaveCustomer);       // without a name
        EXPECT_TRUE(till.Shows("Email sending"));
        till.Answer(true);
        EXPECT_EQ(SignedKinds(till), "dds");
        // A document without its .head file is what a power cut leaves when it strikes between the
        // two. The next start must clear it away, and a head without a document must not stop the
        // queue either.
        till.Do([] { EXPECT_TRUE(File_Replace(DataRoot() + "\\Dati\\EmailDoc\\0.pdf", {})); }); // then the power went
    });
    folder.Run([](Till& till) {
        const TcpListener door(Loopback(0));
        till.Do([&] {
            const Path queue = DataRoot() + "\\Dati\\EmailDoc\\";
            EXPECT_FALSE(File_Exists(queue + "0.pdf"));
            EXPECT_TRUE(File_Copy(queue + Files_First(queue + "*.head").View(), queue + "0.head",
                                  true)); // its document is lost
        });
        GiveMailAccount(till, door.Port());
        Socket_Wait(door.Handle(), SocketReady::ToRead, 20'000);
        // The disk is changed once the till has connected, so the start and the cleaning of the
        // queue still ran on the real one. It is static so that it outlives this block, and the
        // real disk is put back at the end.
        static DiskThatKeepsAll disk; // from now on
        Disk_Use(&disk);
        const std::string heard = HeardBy(door);
        for (const char* part : {"RCPT TO:<guest@example.org>", "Subject: Receipt #1/1", "JVBERi0"})
            EXPECT_NE(heard.find(part), heard.npos) << part;
        EXPECT_FALSE(Socket_Wait(door.Handle(), SocketReady::ToRead, 6'000))
            << "the guest would get it again and again";
        Disk_Use(nullptr);
    });
}

TEST(Waiter, MailsTheReceiptOfAGuestWhoAsksForItAndNotTheNextOnes) {
    TillFolder().Run([](Till& till) {
        const TcpListener door(Loopback(0));
        GiveMailAccount(till, door.Port());
        Serving waiter(till);
        // The same table is sold three times, and only the first guest asks for a mail. His wish
        // must end with his bill, or the next guests would be asked for an address as well.
        const auto pay = [&](bool byMail) {
            Table_Touch(till, 5);
            till.TouchText("Cappuccino");
            if (byMail) {
                waiter.Function(Command::Email);
                till.TouchDigits("13"); // who has no address yet
                till.TouchKey(Command::Customer);
                till.TouchDigits("100");
                waiter.Post(Command::MealVoucher, 5);
                till.TouchDigits("500");
                till.TouchKey(Command::Payment, PaymentCash);
            }
            till.TouchKey(Command::Document, Receipt);
        };
        pay(true);
        till.Type("guest@example.org\r");
        till.TouchAt(SaveCustomer); // without a name
        const std::string heard = HeardBy(door);
        for (const char* part : {"RCPT TO:<guest@example.org>", "Subject: Receipt #1/1"})
            EXPECT_NE(heard.find(part), heard.npos) << part;
        // The message about the sending has to go first, or the touches of the next sale would
        // meet it instead of the sales screen.
        WaitFor(till, [&] { return !till.HasBox(); });
        pay(false);
        pay(false); // nobody was asked for an address
        // The s right after the first d is the mail, and the other two sales have none. The three
        // bills are booked at 4,20 each, so mailing changes nothing in the takings.
        EXPECT_EQ(SignedKinds(till), "dsdd");
        Books_Of(till).ExpectTotals({Cappuccino, Cappuccino, Cappuccino});
    });
}

constexpr uint16_t Moreau = 11;

void Subscribe(Till& till, bool isSubscribed) { // to a mail of each document
    till.Do([=] {
        auto customer = Stored<CustomerRecord>(Moreau);
        customer.SendDocByEmail = isSubscribed;
        EXPECT_TRUE(MasterEdit<CustomerRecord>::Store(Moreau, customer));
    });
}

// The account is left out on purpose. The bill must then end with a message, since the guest would
// otherwise wait for a mail that can't be sent.
TEST(Waiter, IsToldThatTheShopHasNoMailAccount) {
    TillFolder().Run([](Till& till) {
        Subscribe(till, true);
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.Do([&] { till.Records().Bill.Customer = Moreau; });
        waiter.Function(Command::Email);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Failure"));
    });
}

TEST(Waiter, MailsAnOfferToWhoAsksForItOnceOrAlways) {
    TillFolder().Run([=](Till& till) {
        const TcpListener door(Loopback(0));
        GiveMailAccount(till, door.Port());
        Serving caterer(till);
        // First the guest asks once and his address has to be confirmed; then he is subscribed and
        // nothing may be asked. The table stays open in between, so the second offer is made of
        // the same order.
        for (const bool isSubscribed : {false, true}) {
            Subscribe(till, isSubscribed);
            Table_Touch(till, 5);
            if (!isSubscribed) till.TouchText("Cappuccino");
            till.Do([&] { till.Records().Bill.Customer = Moreau; });
            caterer.Function(Command::Email);
            till.TouchKey(Command::Document, Serving::PreBill);
            if (!isSubscribed) till.Type("\r"), till.TouchAt(SaveCustomer);
            EXPECT_NE(HeardBy(door).find(isSubscribed ? "Subject: Pre-bill #2/1" : "Subject: Pre-bill #1/1"),
                      std::string::npos);
            WaitFor(till, [&] { return !till.HasBox(); });
        }
        Table_Touch(till, 5);
        till.TouchKey(Command::Document, Receipt);
        // The two offers had the numbers 1 and 2 of their own count. The receipt that ends the
        // bill must still be number 1, so offers take no number from it.
        EXPECT_NE(Books_Of(till).Receipts.back().find("Ticket 1/"), std::string::npos);
    });
}

// Else its printer would still be at it, and nobody know its number.
TEST(Waiter, MailsWhatAFiscalPrinterPrintsForTheCounter) {
    TillFolder().Run([](Till& till) {
        GiveMailAccount(till);
        till.Do([] {
            CPrinterCursor printer;
            EXPECT_TRUE(printer.Read(FirstDocumentPrinter));
            // The counter's own printer becomes a fiscal one, so the test reaches the path on
            // which the receipt's number comes from the printing itself.
            printer.Record.Type = PrinterType::FiscalA;
            EXPECT_TRUE(printer.Write());
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Email);
        till.TouchKey(Command::Document, Receipt);
        till.Type("guest@example.org\r");
        till.TouchAt(SaveCustomer);
        EXPECT_TRUE(till.Shows("Email sending"));
    });
}

TEST(JournalBrowser, AMailThatIsRefusedIsNamedAndGoesToTheCorrectedAddress) {
    constexpr auto giveAddress = [](const char* address) {
        auto customer = Stored<CustomerRecord>(Moreau);
        customer.SendDocByEmail = 1;
        // The field is cleared first, so that nothing of a longer old address is left behind the
        // new one.
        std::ranges::fill(customer.Email, '\0');
        Stringx(address).CopyTo(customer.Email, '\0');
        EXPECT_TRUE(MasterEdit<CustomerRecord>::Store(Moreau, customer));
    };
    TillFolder().Run([=](Till& till) {
        const TcpListener door(Loopback(0));
        GiveMailAccount(till, door.Port());
        Serving guest(till);
        guest.Sell("Coffee", "Cappuccino");
        till.Do([&] {
            giveAddress("guset@example.org");
            till.Records().Bill.Customer = Moreau;
        });
        till.TouchKey(Command::Document, Receipt);
        // The server refuses the recipient with 550, so the till says goodbye without sending the
        // text. The mail stays in the queue, and the message names the address that was refused.
        MailServer(door, {"220 hi", "250 ok", "334 u", "334 p", "235 in", "250 ok", "550 nobody", "221 bye"});
        WaitFor(till, "guset@example.org");
        EXPECT_EQ(WaitingMails(till), 1u);
        till.Do([&] { giveAddress("guest@example.org"); });
        // The till has to try again by itself within twenty seconds. The recipient it names must
        // be the corrected one, so the address is taken from the customer at each attempt and not
        // from the first.
        Socket_Wait(door.Handle(), SocketReady::ToRead, 20'000);
        const std::string heard = HeardBy(door);
        EXPECT_NE(heard.find("RCPT TO:<guest@example.org>"), heard.npos) << heard.substr(0, 400);
    });
}

TEST(JournalBrowser, ADocumentThatWentToItsMealNoteIsNoOpenBill) {
    TillFolder().Run([](Till& till) {
        SellAndBrowse(till);
        till.TouchText("viennois");
        till.TouchButton(Zone::MealNote);
        // The page for the meal note is left without printing. The bill that was loaded for it
        // must be gone from the till's memory, or it would look like an open bill with its items
        // still to be paid.
        if (till.Screen() == Screens::Justificatif) till.Do([&] { Screen_Leave(till.Records().Event); });
        EXPECT_EQ(till.Screen(), Screens::JournalBrowser);
        till.Do([&] { EXPECT_EQ(till.Records().Bill.RowCount, 0); });
        till.Do([] {
            const TrackRecord sold = Journal_FindDocument(Journal::Main, {1, Receipt, 2})->Bill;
            EXPECT_TRUE(Justificatif_IsAvailable(sold));
            // A meal note may be handed out until one is recorded for the document. The record is
            // tied to bill 2 by its number, type and till, so the same bill is available before
            // the write and no longer after it.
            JustificatifRecord handedOut{};
            handedOut.DocumentNumber = 2;
            handedOut.DocumentType = handedOut.Terminal = handedOut.Printed = 1;
            Justificatif_WriteRecord(handedOut);
            EXPECT_FALSE(Justificatif_IsAvailable(sold));
        });
    });
}

TEST(JournalBrowser, EachOfSomeGuestsGetsAMealNote) {
    for (const char* covers : {"", "4"}) // they may be counted
        TillFolder().Run([=](Till& till) {
            SellAndBrowse(till, covers);
            // Two guests take 1,00 and 1,50, and the last takes what is left without typing a sum:
            // 4,60 - 2,50 = 2,10, the total expected on the last paper. With nothing left, no
            // further note may be had.
            for (const char* amount : {"100\r", "150\r", ""}) {
                till.TouchText("viennois");
                till.TouchButton(Zone::MealNote);
                ASSERT_EQ(till.Screen(), Screens::Justificatif);
                if (*amount) till.Touch(JustificatifZones::AskLast), till.Type(amount);
                till.Touch(JustificatifZones::One);
                EXPECT_EQ(till.Screen(), Screens::JournalBrowser);
            }
            const Books books = Books_Of(till);
            EXPECT_NE(books.Receipts.back().find("Total EUR        2,10"), std::string::npos) << books.Receipts.back();
            till.Do([] {
                EXPECT_FALSE(Justificatif_IsAvailable(Journal_FindDocument(Journal::Main, {1, Receipt, 2})->Bill));
            });
        });
}

// This ends at the question for a table number. What is typed next decides where the bill goes: a
// number opens that table, and 0 or nothing means the counter.
void Reopen(Till& till) {
    till.TouchText("viennois");
    till.TouchButton(Zone::Reopen);
}

TEST(JournalBrowser, AReopenedBillIsSoldOnce) {
    TillFolder().Run([](Till& till) {
        SellAndBrowse(till);
        Reopen(till);
        // A table that can't be opened must be refused before anything is done to the bill. The
        // question then stays, and 7 is taken.
        till.Type("5000\r"); // which no key opens
        EXPECT_FALSE(Table_Stored(till, 5000));
        till.Type("7\r");
        ASSERT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(Table_Total(till, 7), Viennois);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, Receipt);
        // The first cappuccino stays sold, and the reopened bill is sold again with one more: 2 *
        // 4,20 + 4,60 = 13,00. The original viennois must not be counted beside it.
        EXPECT_EQ(Books_Of(till).Paid, 2 * Cappuccino + Viennois);
        EXPECT_EQ(SignedKinds(till), "ddad");
        // Bills 1 and 2 were the first sales and the cancellation took number 3, so the new
        // receipt is 4.
        EXPECT_TRUE(LastPaperHas(till, "Ticket 4/"));
    });
}

TEST(JournalBrowser, WhereBillsBearNamesAReopenedOneGetsItsNameAgain) {
    TillFolder().Run([](Till& till) {
        SellAndBrowse(till);
        till.Do([] {
            CTrackSetupCursor tables;
            tables.Read(1);
            tables.Record.GuestRequest = 1;
            EXPECT_TRUE(tables.Write(1));
        });
        Reopen(till);
        till.Type("7\r");
        till.Type("anna\r");
        ASSERT_EQ(till.Screen(), Screens::Sales);
        // If the table isn't stored, an empty header takes its place and the comparison fails
        // instead of reading a missing value.
        EXPECT_STREQ(Table_Stored(till, 7).value_or(TrackHeader{}).GuestName, "anna");
    });
}

// One waitress orders at table 5, a colleague takes the money and reopens the bill. The table must
// go back to the first, who may then open it without a message, and its 4,20 must still be on it.
TEST(JournalBrowser, AReopenedTableIsStillThatOfItsWaitressThoughAnotherTookTheMoney) {
    TillFolder().Run([](Till& till) {
        Serving lea(till, "3333"); // who may open only her own
        Table_Order(till, 5, {"Cappuccino"});
        lea.Post(Command::Operator);
        till.Type("1234\r");
        Table_Touch(till, 5);
        till.TouchKey(Command::Document, Receipt);
        lea.Reopen("Cappuccino", "5");
        till.TouchKey(Command::Done);
        lea.Post(Command::Operator);
        till.Type("3333\r");
        Table_Touch(till, 5);
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(lea.Bill().RunningTotal, Cappuccino);
    });
}

TEST(JournalBrowser, WhoeverPaidByHimselfAtTheCounterIsReopenedThere) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit settings;
            settings->PosNumber = 5; // whose bills at the counter have higher numbers than tables
            settings->BistrotDocument = Serving::Receipt;
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Seat);
        till.TouchKey(Command::Seat);
        till.TouchKey(Command::Quit);
        // No table is given here, so the bill must return to the counter. The check asks for one
        // row and a counter sale, since the high number of such a bill could be taken for that of
        // a table.
        Serving(till).Reopen("Cappuccino", "");
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_TRUE(waiter.Bill().RowCount == 1 && IsCounterSale(waiter.Bill()));
    });
}

TEST(JournalBrowser, WhatIsReopenedAtTheCounterOutlivesThePower) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        SellAndBrowse(till);
        Reopen(till);
        till.Type("0\r");
        ASSERT_EQ(till.Records().Bill.RunningTotal, Viennois);
        // The till is killed before the reopened bill is touched again, so the next run can find
        // it only if reopening has already stored it.
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        EXPECT_EQ(till.Records().Bill.RunningTotal, Viennois);
        till.TouchKey(Command::LinkPage, 5);
        // A refund gives back money that was paid. The cancellation has done that already, so this
        // bill must be refused a refund and still be payable in the ordinary way; the takings are
        // then 8,80 again, not more.
        till.TouchKey(Command::Refund); // its money was given back when it was opened
        EXPECT_TRUE(till.Shows("not paid"));
        till.Answer(true);
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(Books_Of(till).Paid, Cappuccino + Viennois);
    });
}

// It has been cancelled by then.
TEST(JournalBrowser, ABillThatAFullDiskCannotOpenAgainIsOpenedWhenItHasRoom) {
    const auto reopen = [](Till& till) {
        SellAndBrowse(till);
        Reopen(till);
        // The full disk hits the temporary file of table 7, through which the table is written.
        // The guard goes at the end of this function, so from then on there is room again.
        const NoRoomFor full("T0_00007.trk~");
        till.Type("7\r");
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
    };
    // The same must hold on both ways out, going to the start page or starting again after a power
    // cut: the bill is open on table 7, and its money is no longer in the takings, which are those
    // of the cappuccino.
    const auto check = [](Till& till) {
        EXPECT_EQ(Table_Total(till, 7), Viennois);
        EXPECT_EQ(Books_Of(till).Paid, Cappuccino);
    };
    TillFolder().Run([&](Till& till) {
        reopen(till);
        till.Do([&] { Screen_GoTo(till.Records().Event, Screens::Start); });
        check(till);
    });
    TillFolder folder;
    folder.RunUntilKilled([&](Till& till) {
        reopen(till);
        raise(SIGKILL);
    });
    folder.Run(check);
}

TEST(JournalBrowser, WhatWasChargedToARoomIsReopenedAndPaidHere) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Café viennois");
        till.Do([&] {
            Sale sale{till.Records().Event, till.Records().Bill, till.Records().Entry};
            // The sale is finished directly, as the hotel would have accepted it, and without a
            // document. It is therefore in the journal as a charge but not in the signed books.
            sale.Bill.HotelOrderNumber = 36000001; // the hotel has taken it
            Stringx("Room 12").CopyTo(sale.Bill.RoomText, '\0');
            Bill_Finalise(sale, NoDocument);
        });
        Books_Of(till);
        ASSERT_EQ(InJournal(till, JournalEvent::HotelCharge), 1u);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        Reopen(till);
        till.Type("7\r");
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(Books_Of(till).Paid, Viennois);
        // One sale is signed, the receipt paid here, and there is no cancellation because the
        // charge was never signed. The charge must also be gone from the journal, or the room
        // would pay as well.
        EXPECT_EQ(SignedKinds(till), "d");
        EXPECT_EQ(InJournal(till, JournalEvent::HotelCharge), 0u);
    });
}

// The parameter tells the failing disk how far to let the reopening get. A higher value cuts it at
// a later point.
class ReopeningCutShort : public testing::TestWithParam<int> {};

TEST_P(ReopeningCutShort, TheBillIsSoldOrOpen) {
    constexpr uint16_t viennois = 106;
    constexpr int16_t left = 9;
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        SellAndBrowse(till);
        // The stock is counted after the sale, so the 9 that are left don't include the cup that
        // was sold. If the bill is opened again, that cup comes back into the level.
        till.Do([] { CountStock(viennois, left); });
        Reopen(till);
        // The disk begins to fail just before the last touch, so the sales and the count are
        // stored whole and the cut falls within the reopening.
        const DiskThatFails disk(GetParam());
        till.Type("7\r");
        raise(SIGKILL);
    });
    folder.Run([&](Till& till) {
        // Whether table 7 holds the bill decides what every other book must say. Open means one
        // cancellation signed and one in the journal, with the viennois out of the takings; not
        // open means that nothing has happened. A mixture would lose the bill or count it twice.
        const bool isOpen = Table_Total(till, 7) == Viennois;
        EXPECT_EQ(SignedKinds(till), isOpen ? "dda" : "dd");
        EXPECT_EQ(InJournal(till, JournalEvent::Cancellation), isOpen);
        EXPECT_EQ(Books_Of(till).Paid, isOpen ? Cappuccino : Cappuccino + Viennois);
        till.Do([&] {
            // The counter holds the next number. After two receipts it is 3, and the cancellation
            // makes it 4.
            EXPECT_EQ(DocCounters_Get(Receipt), isOpen ? 4u : 3u);
            // With the bill open the level is 9 + 1 = 10, as the sale was undone. The cup is still
            // spoken for by the open table, so 9 are available in both cases.
            EXPECT_EQ(Stock().GetLevel(viennois).Level, left + isOpen);
            EXPECT_EQ(Stock().GetLevel(viennois).Available, left);
        });
    });
}

// The range gives 0, 3, 6 and so on up to 33, as its end is not included: twelve cuts spread over
// the reopening.
INSTANTIATE_TEST_SUITE_P(Till, ReopeningCutShort, testing::Range(0, 36, 3));

} // namespace
