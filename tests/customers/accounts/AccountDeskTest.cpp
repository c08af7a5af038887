/*
 * Exercises the account desk, where a customer's bills, refunds, deposits and payments are listed,
 * chosen, settled, reversed and printed. Tests build up one customer's account with Bill and
 * Desk.Pay, pick rows by their place in the current list, and check the rows left, the balance,
 * the printed sheets and sometimes the statistics or the drawer. Bill and Rows reload that list,
 * so a Select counts rows in whatever was loaded last. Debt is negative in balances and movements,
 * but positive in List.Total() and in the shown amount of a bill.
 */
#include "customers/accounts/AccountDesk.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "customers/CustomerMessages.h"
#include "customers/CustomerPages.h"
#include "customers/DeskShop.h"
#include "customers/accounts/Statements.h"
#include "data/accounts/AccountNews.h"
#include "data/accounts/AccountStore.h"
#include "data/records/Currencies.h"
#include "fiscal/store/DocumentStore.h"
#include "reports/Books.h"
#include "reports/stats/ReportDay.h"

namespace {

using enum MovementKind;
constexpr uint16_t Miller = DeskShop::Miller, Anna = DeskShop::Anna, Cheque = DeskShop::Cheque;

// Shop is declared before Desk, so it stands before the desk opens and is torn down after it. The
// customer refuses to have his account deleted; otherwise a settled account could vanish before a
// test has read its rows.
struct AccountDeskTest : testing::Test {
    AccountDeskTest() { Shop.SaysNoTo = CustomerSays::DeleteAccount.Number; }

    // Whatever was done, a rebuilt index finds the same balance.
    void TearDown() override { EXPECT_EQ(AccountFile(Miller).Balance(), Desk.Balance()); }

    // Posts straight to the account, past any printer and the fiscal documents, so sheets and
    // documents found later come from the desk. References count up from 1 in every test.
    void Bill(int32_t amount, uint32_t date = 260314) { // below 0: a refund
        AccountMovement bill = AccountMovement_Build(amount < 0 ? Credit : Charge, -amount);
        bill.Date = date;
        bill.Reference = ++Documents;
        bill.DocumentType = PaperShop::Receipt;
        bill.Operator = Anna;
        bill.Covers = 2;
        // Nine tenths are base and one tenth is VAT: 3000 gives 2700 and 300. Both stay positive
        // for a refund, whose kind makes them count against the bills.
        bill.VatBase[0] = std::abs(amount) * 9 / 10;
        bill.VatAmount[0] = std::abs(amount) / 10;
        // A failing ASSERT leaves just this helper, and the test itself goes on.
        ASSERT_TRUE(AccountChange(Miller).Post(bill, " 1 x Lunch\r\n"));
        Desk.SetFilter({});
    }

    // Rows count from 0 in the list as last loaded. The old choice has to go first, since Toggle
    // would drop a row that is still chosen.
    void Select(std::initializer_list<size_t> rows) {
        Desk.List.ClearSelection();
        for (const size_t row : rows) Desk.List.Toggle(row);
    }

    // "D1200 A500": kind and shown amount of each row; x: cancelled
    std::string Rows(AccountFilter filter = {}) {
        // The filter stays set afterwards: after Rows(All) a Select counts settled rows as well,
        // after Rows() it counts what is still open.
        Desk.SetFilter(filter);
        std::string rows;
        for (const AccountRow& row : Desk.List.Rows)
            rows += (rows.empty() ? "" : " ") + std::string(1, static_cast<char>(row.Movement.Kind)) +
                    std::to_string(row.Shown) + (row.Movement.Cancelled ? "x" : "");
        return rows;
    }

    static constexpr AccountFilter All{.OnlyToPay = false};
    DeskShop Shop;
    AccountDesk Desk{Miller, Anna};
    uint32_t Documents = 0;
};

// The paid bill loses its own row and P3000 stands for both. 42,00 were owed, so the receipt leads
// from -42,00 to -12,00.
TEST_F(AccountDeskTest, APaymentSettlesItsBillsAndStandsInAllBooks) {
    Bill(3000);
    Bill(1200);
    Select({0});
    EXPECT_EQ(Desk.List.Total(), 3000);
    ASSERT_TRUE(Desk.Pay(Cheque, 3000));

    EXPECT_EQ(Desk.Balance(), -1200);
    EXPECT_EQ(Rows(), "D1200");
    EXPECT_EQ(Rows(All), "D1200 P3000");
    EXPECT_EQ(AccountFile(Miller).Entries.back().Text, "Cheque                              -30,00\r\n");
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, Cheque)), "1 x 3000");
    EXPECT_EQ(Counted(StatOf(StatKind::CustomerAccount, Miller)), "3000 x 0");
    std::string signedAs;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        signedAs += static_cast<char>(document.Kind()) + std::string(document.Fields()[FiscalColumn::AccountTotal]);
        return true;
    });
    // The bills were posted without a fiscal document, so the payment's is the one found. It
    // carries the balance that is left after the payment.
    EXPECT_EQ(signedAs, "c-12,00");
    EXPECT_EQ(FiscalDocuments_VerifyFile(FiscalDocuments_File()), FileCheck::Sound);
    ExpectInOrder(Shop.Sheets().at(0),
                  {"(9)Miller", "2 Mill Lane Lyon", "14/03/26 Receipt              1      30,00", "Cheque", "EUR 30,00",
                   "Previus state                   EUR -42,00", "EUR -12,00"});
}

TEST_F(AccountDeskTest, AFiscalPrinterTakesReceiptAndStatement) {
    Shop.MakeReceiptPrinterFiscal();
    Bill(3000);
    // Bill counts up before it uses the number, so the next receipt is 123456, and the statement
    // has to show all six digits.
    Documents = 123455; // of a canteen
    Bill(1200);
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 3000));
    Desk.Print(false);
    const auto sheets = Shop.FiscalSheets();
    ASSERT_EQ(sheets.size(), 2u);
    ExpectInOrder(sheets[0], {"Miller", "14/03/26", "30,00\n", "Cheque\n", "EUR -42,00\n", "EUR -12,00\n"});
    ExpectInOrder(sheets[1], {"Miller", "14/03/26 ", "Receipt 123456 ", "12,00\n", "Total 12,00\n",
                              "VAT Total:", "Outstanding Balance"});

    Desk.SetFilter({true, 3});
    Desk.Print(false); // the month's statement
    // The refund comes after the statement and is set against it: 12,00 less 2,00 leaves 10,00,
    // and VAT of 1,20 less 0,20 leaves 1,00.
    Bill(-200);
    Desk.Print(false);
    ExpectInOrder(Shop.FiscalSheets().back(), {"Resume  (MARCH)", "12,00\n", "Refund", "-2,00\n", "Total 10,00\n",
                                               "VAT Total:           1,00\n", "Outstanding", " 10,00\n"});
}

TEST_F(AccountDeskTest, NothingIsBookedWithoutAPrinter) {
    // The refusal has to come before the booking: even the list with settled rows stays empty.
    Shop.UnplugPrinter();
    EXPECT_FALSE(Desk.Pay(Cheque, 500));
    EXPECT_EQ(Rows(All), "");
}

TEST_F(AccountDeskTest, CashOnAnAccountLiesInTheDrawer) {
    Shop.Put<PaymentRecord>(PaymentCash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
    Bill(3000);
    Select({0});
    ASSERT_TRUE(Desk.Pay(PaymentCash, 3000));
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 3000);
    EXPECT_EQ(Counted({StatKind::WaiterPayment, Anna, PaymentCash}), "1 x 3000") << "who has to hand it in";
    EXPECT_TRUE(ReportDay_Read(CSetupList::Of(false).Folder)) << "there is something to close";
    // After a payment the list holds settled rows too, so row 0 is now the payment and no longer
    // the bill.
    Select({0});
    constexpr uint16_t bob = 8;
    Shop.Put<WaiterRecord>(bob, "Bob");
    AccountDesk his{Miller, bob};
    his.List.Toggle(0);
    EXPECT_FALSE(his.Reverse()) << "he would keep the money";
    // Anna took the money and may give it back. The drawer returns to 0 and the voiding is counted
    // under her number.
    ASSERT_TRUE(Desk.Reverse());
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    EXPECT_EQ(Counted(StatOf(Anna, WaiterItem::LastBillVoided)), "1 x 3000");

    // The training mark does not keep a payment on an account out of the drawer.
    Shop.Put<WaiterRecord>(Anna, "Anna", [](WaiterRecord& waiter) { waiter.Training = 1; });
    AccountDesk ofTrainee(Miller, Anna);
    ASSERT_TRUE(ofTrainee.Pay(PaymentCash, 500));
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 500);

    constexpr uint16_t dollars = 9; // the reports count them
    // The rate counts in thousandths: 3000 x 1080 / 1000 = 3240. The statistic holds these 32,40
    // dollars in the place where a payment in the shop's own currency has its count, with the
    // 30,00 beside them.
    Shop.Put<CurrencyRecord>(1, "Dollar", [](CurrencyRecord& dollar) { dollar.Rate = 1080; });
    Shop.Put<PaymentRecord>(dollars, "Dollars", [](PaymentRecord& payment) { payment.IsCash = payment.Currency = 1; });
    ASSERT_TRUE(ofTrainee.Pay(dollars, 3000));
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, dollars)), "3240 x 3000");
    EXPECT_EQ(Shop.Said.back(), "Dollars 32,40_Confirm ?") << "as many as are counted";
}

TEST_F(AccountDeskTest, WhoeverPaysWithANoteGetsHisChange) {
    Shop.Put<PaymentRecord>(PaymentCash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
    int32_t inDrawer = 0;
    // With the bill chosen, the payment settles it. Without a choice the 60,00 are still measured
    // against the 52,20 owed, but what is kept becomes a deposit beside the open bill.
    for (const bool isChosen : {true, false}) {
        Bill(5220);
        if (isChosen) Select({0});
        Shop.Said.clear();
        ASSERT_TRUE(Desk.Pay(PaymentCash, 6000));
        EXPECT_EQ(Shop.Said.at(0), "Change 7,80_Confirm ?");
        EXPECT_EQ(Shop.Said.at(1), "EUR 52,20_Confirm ?");
        EXPECT_EQ(Desk.Balance(), 0);
        // The drawer grows by what is kept and not by the note: 5220 after the first round, 10440
        // after the second.
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, inDrawer += 5220);
    }
    EXPECT_EQ(Rows(), "D5220 A5220");
    Shop.Said.clear();
    // Nothing is owed now, so there is no change to give and the whole 50,00 stay as a deposit.
    ASSERT_TRUE(Desk.Pay(PaymentCash, 5000)) << "for later";
    EXPECT_EQ(Shop.Said.at(0), "EUR 50,00_Confirm ?");
}

TEST_F(AccountDeskTest, ReversingAPaymentOpensItsBillsOnce) {
    Bill(3000);
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 3000));
    Select({0});
    // The payment stays listed as cancelled, its bill gets its own row back, and the statistics
    // lose both count and amount.
    ASSERT_TRUE(Desk.Reverse());
    EXPECT_EQ(Rows(All), "D3000 P3000x");
    EXPECT_EQ(Desk.Balance(), -3000);
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, Cheque)), "0 x 0");

    Select({1});
    EXPECT_FALSE(Desk.Reverse());
    // The same refusal holds below the desk, so a repeated request cannot take the 30,00 off the
    // account twice.
    EXPECT_FALSE(PostToAccount({PaymentCancelled, Miller, Anna, Cheque, -3000, 1}, 1)) << "a client asks again";
}

TEST_F(AccountDeskTest, WhatAClientGivesBackWithoutItsServerIsOwedThere) {
    const Path atServer = AccountFolder() + "AtServer";
    Bill(1200);
    Select({0});
    // The copy holds the account with its bill paid. The states are noted at the same moment, so
    // the news are just what follows: the payment's reversal, a deposit and its return.
    ASSERT_TRUE(Desk.Pay(Cheque, 1200) && Folder_Copy(AccountFolder(), atServer));
    const auto known = AccountStates();
    Select({0});
    ASSERT_TRUE(Desk.Reverse());
    ASSERT_TRUE(Desk.Pay(Cheque, 500));
    EXPECT_EQ(Rows(All), "D1200 P1200x A500");
    Select({2});
    ASSERT_TRUE(Desk.Reverse());

    std::vector<AccountNews> news = AccountNews_Since(known);
    // The folder goes back to what the server had. The accounts must be started again, because
    // their files were exchanged beneath them.
    ASSERT_TRUE(Folder_Copy(atServer, AccountFolder()) && CustomerAccounts_Start());
    uint32_t mark = 0;
    for (AccountNews& one : news) {
        one.Movement.Mark = ++mark;
        EXPECT_TRUE(AccountNews_Book(one));
    }
    Desk.SetFilter({});
    Desk.List.SelectAll();
    // The bill is open again, while the deposit of 5,00 and its return cancel each other out.
    EXPECT_EQ(Desk.List.Total(), 1200);
}

// The deposit of 10,00 and a payment of 20,00 settle the bill of 30,00 together. They come apart
// in the opposite order: the payment first, which frees the deposit, and then the deposit.
TEST_F(AccountDeskTest, ADepositThatAPaymentHasUsedIsGivenBackAfterThatPayment) {
    Bill(3000);
    ASSERT_TRUE(Desk.Pay(Cheque, 1000));
    Select({0, 1});
    ASSERT_TRUE(Desk.Pay(Cheque, Desk.List.Total()));
    ASSERT_EQ(Rows(All), "A1000 P2000");
    Select({0});
    EXPECT_FALSE(Desk.Reverse()) << "the bill would be open again, and the 20,00 spent";
    Select({1});
    ASSERT_TRUE(Desk.Reverse());
    EXPECT_EQ(Rows(All), "D3000 A1000 P2000x");
    Select({1});
    ASSERT_TRUE(Desk.Reverse());
    EXPECT_EQ(Rows(All), "D3000 A1000x P2000x");
    EXPECT_EQ(Desk.Balance(), -3000);
}

TEST_F(AccountDeskTest, DepositsPayBillsAndTheRestStaysOpen) {
    // The rest is one row, however many deposits there were: 2000 + 2000 - 500 leaves A3500, and
    // 1000 + 9000 - 3000 leaves A7000.
    const struct {
        std::vector<int32_t> Deposits;
        int32_t Bill;
        const char* Open;
    } cases[] = {{{8000}, 5000, "A3000"}, {{2000, 2000}, 500, "A3500"}, {{1000, 9000}, 3000, "A7000"}};
    for (const auto& c : cases) {
        // Each case needs an empty account, and the list is loaded again because the reset went
        // past the desk.
        ASSERT_TRUE(CustomerAccount_Reset(Miller));
        Desk.SetFilter({});
        for (const int32_t deposit : c.Deposits) ASSERT_TRUE(Desk.Pay(Cheque, deposit));
        Bill(c.Bill);
        const int32_t balance = Desk.Balance();
        Desk.List.SelectAll();
        ASSERT_TRUE(Desk.SettleWithCredit());
        EXPECT_EQ(Rows(), c.Open);
        EXPECT_EQ(Desk.List.Rows.at(0).Description, "Cheque (Current residual)");
        // Settling with credit only ties deposits to bills. No money moves, so neither the desk's
        // balance nor the one added up from the file may change.
        EXPECT_EQ(Desk.Balance(), balance);
        EXPECT_EQ(AccountFile(Miller).Balance(), balance);
    }
}

TEST_F(AccountDeskTest, ADepositPaysABillToTheCent) {
    ASSERT_TRUE(Desk.Pay(Cheque, 3000));
    Bill(3000);
    Desk.List.SelectAll();
    // Printing also settles when the chosen rows cancel out. The sheet asks for 0,00 but still
    // tells the bill's whole VAT of 3,00.
    ASSERT_TRUE(Desk.Print(false));
    ExpectInOrder(Shop.Sheets().back(), {" 2      0,00", "VAT Total:           3,00"});
    EXPECT_EQ(Rows(), "");
    ASSERT_EQ(Rows(All), "A3000");
    // The deposit has swallowed the bill, so giving it back brings D3000 to light again.
    Select({0});
    ASSERT_TRUE(Desk.Reverse());
    EXPECT_EQ(Rows(), "D3000");
    EXPECT_EQ(Desk.Balance(), -3000);
}

// A refund works like a deposit when bills are settled: 1000 - 300 leaves 700, which lowers the
// next bill of 900 to the 200 that are paid by cheque.
TEST_F(AccountDeskTest, WhatARefundLeavesPaysTheNextBill) {
    Bill(-1000);
    Bill(300);
    Desk.List.SelectAll();
    ASSERT_TRUE(Desk.SettleWithCredit());
    EXPECT_EQ(Rows(), "A700");
    Select({0});
    EXPECT_FALSE(Desk.Reverse()) << "nobody has paid it in";
    Bill(900);
    Desk.List.SelectAll();
    ASSERT_TRUE(Desk.Pay(Cheque, Desk.List.Total()));
    EXPECT_EQ(Rows(), "");
    EXPECT_EQ(Desk.Balance(), 0);
}

TEST_F(AccountDeskTest, ADepositThatIsGivenBackOpensWhatItPaidWithOthers) {
    // The bill of 60,00 takes all of the second deposit and 10,00 of the first, whose other 20,00
    // go on as a row of their own. Reversing row 0 therefore gives back 10,00: 5000 + 2000 - 6000
    // = 1000. Reversing row 1 gives back 50,00: 1000 + 2000 - 6000 = -3000.
    const struct {
        size_t Reversed;
        const char* Open;
        int32_t Balance;
    } cases[] = {{0, "A5000 D6000 A2000", 1000}, {1, "A1000 D6000 A2000", -3000}};
    for (const auto& c : cases) {
        ASSERT_TRUE(CustomerAccount_Reset(Miller));
        Desk.SetFilter({});
        for (const int32_t deposit : {3000, 5000}) ASSERT_TRUE(Desk.Pay(Cheque, deposit));
        Bill(6000);
        Desk.List.SelectAll();
        ASSERT_TRUE(Desk.SettleWithCredit());
        ASSERT_EQ(Rows(All), "A1000 A5000 A2000");
        Select({c.Reversed});
        ASSERT_TRUE(Desk.Reverse());
        EXPECT_EQ(Rows(), c.Open);
        Desk.List.SelectAll();
        // The list's total is positive for debt and the balance negative, hence the minus.
        EXPECT_EQ(-Desk.List.Total(), c.Balance) << "what is open is what is owed";
        EXPECT_EQ(Desk.Balance(), c.Balance);
    }
}

TEST_F(AccountDeskTest, AMonthThatADepositHasPaidIsOpenAgainWithoutIt) {
    ASSERT_TRUE(Desk.Pay(Cheque, 5000));
    Bill(3500);
    Desk.SetFilter({true, 3});
    Desk.List.SelectAll();
    // Printing the month puts the bill into a statement and settles that from the deposit, in one
    // go.
    ASSERT_TRUE(Desk.Print(true));
    ASSERT_EQ(Rows(All), "A3500 A1500");
    Select({0});
    ASSERT_TRUE(Desk.Reverse());
    // What opens again is the statement, not the bill in it. 1500 - 3500 gives the balance of
    // -2000.
    EXPECT_EQ(Rows(), "A1500 W3500");
    EXPECT_EQ(Desk.Balance(), -2000);
}

// A sum that differs from the chosen total settles nothing by itself: it becomes a deposit beside
// the open bill. The two are joined by a later payment of the difference, or by SettleWithCredit
// when the deposit is larger.
TEST_F(AccountDeskTest, WhatAPartOfABillLeavesIsStillToPay) {
    Bill(3000);
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 1000));
    EXPECT_EQ(Rows(), "D3000 A1000");
    Desk.List.SelectAll();
    EXPECT_EQ(Desk.List.Total(), 2000);
    ASSERT_TRUE(Desk.Pay(Cheque, 2000));
    EXPECT_EQ(Rows(), "");

    Bill(3000);
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 5000));
    EXPECT_EQ(Rows(), "D3000 A5000");
    Desk.List.SelectAll();
    ASSERT_TRUE(Desk.SettleWithCredit());
    EXPECT_EQ(Rows(), "A2000");
}

TEST_F(AccountDeskTest, SpentMoneyPaysNothing) {
    Bill(3000);
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 3000));
    ASSERT_TRUE(Desk.Pay(Cheque, 2000));
    Select({0, 1});
    // The finished payment counts as 0, so the total is the deposit alone. No bill is chosen, and
    // there is nothing to settle.
    EXPECT_EQ(Desk.List.Total(), -2000);
    EXPECT_FALSE(Desk.SettleWithCredit());
    // One cent more than the 20,00 that are free is refused.
    EXPECT_FALSE(CustomerAccount_SettleWithCredit(Miller, Anna, Desk.List.SelectedIds(), 2001));
    Bill(500);
    Select({0, 1});
    ASSERT_TRUE(Desk.SettleWithCredit());
    Bill(900);
    ASSERT_EQ(Rows(All), "P3000 A500 A1500 D900");
    Select({1, 3});
    EXPECT_EQ(Desk.List.Total(), 900) << "the 5,00 have paid another bill";
    // The open 15,00 would cover the 9,00, yet with a finished payment among the chosen rows
    // nothing is settled.
    Select({0, 2, 3});
    EXPECT_FALSE(Desk.SettleWithCredit());
}

TEST_F(AccountDeskTest, PrintingAMonthGathersItsBillsInAStatement) {
    Bill(1200);
    Bill(300);
    Bill(700, 260402);
    EXPECT_EQ(Rows({true, 3}), "D1200 D300");
    // No row is chosen, and the total is then that of all rows shown.
    EXPECT_EQ(Desk.List.Total(), 1500);
    ASSERT_TRUE(Desk.Print(false));
    EXPECT_EQ(Rows(), "D700 W1500");
    EXPECT_EQ(Desk.List.Rows[1].Description, "Resume  (MARCH)");
    for (const bool isChosen : {false, true}) {
        if (isChosen) Desk.List.SelectAll();
        EXPECT_TRUE(Desk.StatementText().ends_with(" 22,00\r\n")) << Desk.StatementText();
    }
    // The statement adds up its bills: 2 + 2 covers, 12,00 + 3,00, and VAT of 1,20 + 0,30. The
    // outstanding 22,00 are those of the whole account, with the April bill that is not in the
    // statement.
    ExpectInOrder(Shop.Sheets().at(0),
                  {"Miller", "Ticket N.", "14/03/26 Receipt        1      2     12,00", "4     15,00", "13,50", "1,50",
                   "VAT Total:", "Outstanding Balance", "EUR     22,00"});
    Select({1});
    Desk.Print(false);
    const auto listed = [&](size_t sheet) {
        return Shop.Sheets().at(sheet).substr(Shop.Sheets()[sheet].find("Ticket N."));
    };
    EXPECT_EQ(listed(1), listed(0)) << "printed again";

    // The April bill is named by its id and joins the statement that exists already, which grows
    // from 1500 to 2200 instead of getting a second one beside it.
    ASSERT_TRUE(CustomerAccount_CloseStatement(Miller, {1, 3, false, {Desk.List.Rows[0].Id}}));
    EXPECT_EQ(Rows(), "W2200");
    Select({0});
    EXPECT_EQ(Desk.List.ToRead().size(), 3u);
    ASSERT_TRUE(Desk.Pay(Cheque, 2200));
    EXPECT_EQ(Rows(), "");
}

TEST_F(AccountDeskTest, AStatementTellsTheVatOfAllItsBillsWhenOthersHaveJoinedIt) {
    const PackedClock today = Clock_ReadPacked();
    Clock_SetPacked({.Second = 0, .Minute = 0, .Hour = 9, .Day = 2, .Month = 4, .Year = 26});
    Bill(1200, 260402);
    Desk.SetFilter({true, 4});
    ASSERT_TRUE(Desk.Print(true));
    Bill(300, 260402);
    // The first round takes the new bill into the statement, the second finds nothing to add. Both
    // have to tell 1,20 + 0,30 of VAT, whether the bills are listed or not.
    for (const bool withRows : {true, false}) {
        Desk.SetFilter({true, 4});
        ASSERT_TRUE(Desk.Print(withRows));
        ExpectInOrder(Shop.Sheets().back(), {"15,00", "VAT Total:           1,50"});
    }
    EXPECT_EQ(Rows(), "W1500");
    // The clock was set for this test alone and gets its former time back.
    Clock_SetPacked(today);
}

// Money that is spent or given back must not lower the total: of five rows just D800 and F-100
// count, which makes 7,00.
TEST_F(AccountDeskTest, AStatementAsksForWhatIsOwed) {
    Bill(3000);
    ASSERT_TRUE(Desk.Pay(Cheque, 1000)); // which the next one spends
    Select({0, 1});
    ASSERT_TRUE(Desk.Pay(Cheque, 2000));
    ASSERT_TRUE(Desk.Pay(Cheque, 500));
    Select({2});
    ASSERT_TRUE(Desk.Reverse());
    Bill(800);
    Bill(-100);
    // The refund, the total and the outstanding balance have to agree on paper, and the 5,00 given
    // back may appear nowhere on it.
    const auto expectTotal = [&](const std::string& paper, const char* total) {
        ExpectInOrder(paper, {" -1,00", total, "VAT Total:", "Outstanding Balance", total});
        EXPECT_EQ(paper.find("5,00"), paper.npos) << "given back";
    };
    ASSERT_EQ(Rows(All), "A1000 P2000 A500x D800 F-100");
    for (const bool withRows : {true, false}) {
        Desk.Print(withRows);
        expectTotal(Shop.Sheets().back(), "7,00");
    }

    // The same holds behind a summary: its 7,00 are paid, and 9,00 less 1,00 remain.
    ASSERT_TRUE(Desk.Compact());
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 700));
    Bill(900);
    Bill(-100);
    ASSERT_EQ(Rows(All), "P700 D900 F-100");
    Desk.Print(true);
    expectTotal(Shop.Sheets().back(), "8,00");
}

TEST_F(AccountDeskTest, AStatementFromElsewhereTakesTheBillsThatItNames) {
    Bill(1200);
    Bill(300);
    // The second key has the date, type and number of the second bill but differs in its fourth
    // value, 5 instead of 0. That bill is not taken and stays open.
    const StatementKey keys[] = {{260314, PaperShop::Receipt, 1, 0, {}}, {260314, PaperShop::Receipt, 2, 5, {}}};
    ASSERT_TRUE(CustomerAccount_CloseStatementByKeys({Miller, 260331, 2, 77, 1, -1200, Anna}, keys));
    EXPECT_EQ(Rows(), "D300 W1200");
}

// Compact replaces the movements with one R row. Its shown amount has no sign: R3000 is credit
// here, while R4000 below is debt, 3000 - 7000.
TEST_F(AccountDeskTest, ASummaryCarriesTheBalanceForward) {
    ASSERT_TRUE(Desk.Pay(Cheque, 8000));
    Bill(5000);
    Desk.List.SelectAll();
    ASSERT_TRUE(Desk.SettleWithCredit());
    ASSERT_TRUE(Desk.Compact());
    EXPECT_EQ(Rows(All), "R3000");
    EXPECT_EQ(Rows({true, 3}), "R3000") << "as the deposit did, it pays bills of any month";

    Bill(7000);
    // The second round makes a summary of a summary. Neither the 40,00 nor the 7,00 of VAT on the
    // bill of 70,00 may be lost or doubled by that.
    for (int month = 4; month <= 5; month++) {
        ASSERT_TRUE(Desk.Compact());
        ASSERT_EQ(Rows(), "R4000") << "to be paid";
        Desk.Print(false);
        ExpectInOrder(Shop.Sheets().back(), {"VAT Total:           7,00"});
    }
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 4000));
    Bill(500);
    EXPECT_EQ(Rows(), "D500") << "no money is left that would pay it";
}

TEST_F(AccountDeskTest, ASettledAccountIsForgottenOnceItIsOnPaper) {
    // No question is refused any more, so the account may be deleted once it is settled.
    Shop.SaysNoTo = -1;
    Bill(3000);
    Desk.SetFilter({true, 3});
    ASSERT_TRUE(Desk.Print(true)); // its bill is part of the month's statement now
    Select({0});
    ASSERT_TRUE(Desk.Pay(Cheque, 3000));
    EXPECT_FALSE(File_Exists(AccountFile_Path(Miller)));
    // Sheet 0 is the month's statement, sheet 1 the payment's receipt. This third one is the last
    // record of the account, so it lists what was eaten, and it tells no balance.
    const std::string statement = Shop.Sheets().at(2);
    ExpectInOrder(statement,
                  {"Miller", "*****", "14/03/26", "Receipt 1", "Anna", " 1 x Lunch", "EUR     30,00", "Total 30,00"});
    EXPECT_EQ(statement.find("Balance"), statement.npos);
}

TEST_F(AccountDeskTest, ASettledAccountIsKeptWhenItsPaperEndsWithinTheStatement) {
    Shop.SaysNoTo = -1;
    Bill(3000);
    Select({0});
    const std::string printer = PaperShop::FileOf(DeskShop::ReceiptPort);
    std::filesystem::create_directories(std::filesystem::path(printer).parent_path());
    // The stream is a temporary that closes at the end of this line, so the printer's state is on
    // disk before Pay prints. The folder had to be made first, as a stream does not create one.
    std::ofstream(printer + ".state") << "last sheet";
    ASSERT_TRUE(Desk.Pay(Cheque, 3000));
    // The payment stands, but the account may not be deleted while its statement is not wholly on
    // paper.
    EXPECT_EQ(Rows(All), "P3000");
}

TEST_F(AccountDeskTest, ALongNewNameIsWholeOnPaperAndPaymentsKeepTheirNumbers) {
    constexpr const char* name = "Association des Anciens de Lyon";
    ASSERT_TRUE(Desk.Pay(Cheque, 100));
    CCustomerCursor customer;
    customer.Read(Miller);
    Stringx(name).CopyTo(customer.Record.FullName, '\0');
    ASSERT_TRUE(Customer_Change(Miller, customer.Record));
    ASSERT_TRUE(Desk.Pay(Cheque, 200));
    Desk.Print(true);
    // Sheet 0 was printed under the old name and is left out.
    for (const size_t sheet : {1, 2}) ExpectInOrder(Shop.Sheets().at(sheet), {name});
    const AccountFile file(Miller);
    EXPECT_EQ(Text(file.Head.Customer.FullName), name);
    EXPECT_EQ(file.Entries.back().Movement.PaymentNumber, 2);
    // The id is the entry's place in the file: 519 for the first payment, and 128 + 44 more for
    // the second, 44 being the length of a printed line with its line end. The longer name has
    // moved nothing.
    EXPECT_EQ(file.Entries.back().Id, 519u + 128 + 44);
}

} // namespace
