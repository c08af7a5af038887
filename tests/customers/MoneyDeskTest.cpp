// Cards, cash and the waiters' money, as far as no screen is needed.
#include "DiskModel.h"
#include "FullDisk.h"
#include "core/file/FileSystem.h"
#include "customers/AmountPad.h"
#include "customers/DeskShop.h"
#include "customers/accounts/Payments.h"
#include "customers/cards/CardOperations.h"
#include "customers/cards/CardPrints.h"
#include "customers/cash/CashDesk.h"
#include "customers/cash/MoneyNote.h"
#include "customers/staff/Attendance.h"
#include "customers/staff/Calculator.h"
#include "customers/staff/CashDeclaration.h"
#include "customers/staff/Rebooking.h"
#include "data/cards/CardLog.h"
#include "data/records/Cards.h"
#include "data/records/Currencies.h"
#include "fiscal/store/DocumentStore.h"
#include "reports/Books.h"
#include "reports/sections/waiters/WaiterCounters.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatUpkeep.h"

namespace {

constexpr uint16_t Anna = DeskShop::Anna, Cheque = DeskShop::Cheque, Card = 4;

// A DeskShop with one cashless card that belongs to Miller. A new one is made for each test, so
// balances and drawer start at 0.
struct MoneyDesk : testing::Test {
    MoneyDesk() {
        Shop.Put<CardRecord>(Card, "7001", [](CardRecord& card) {
            card.Type = CardType::CashLess;
            card.Holder = DeskShop::Miller;
        });
    }
    static int32_t Drawer() { return SystemData_Get().DrawerCashTotal; }
    DeskShop Shop;
};

TEST(AmountPad, IgnoresKeysThatWouldMakeItTooLarge) {
    // The colon adds two zeros: 12 becomes 1200. A key that would lead beyond 999,999,999 is
    // ignored as a whole: the tenth 9 has no effect, and the colon after 12345678 does not add a
    // single zero either. 0x18 clears the amount. That string is in two pieces because a 7 right
    // after \x18 would be read as part of the escape.
    const std::pair<const char*, int32_t> cases[] = {{"12:", 1200},
                                                     {"9999999999", 999'999'999},
                                                     {"1234567:", 123'456'700},
                                                     {"12345678:", 12'345'678},
                                                     {"5\x18"
                                                      "7",
                                                      7}};
    for (const auto& [keys, value] : cases) {
        AmountPad pad;
        for (const char key : std::string_view(keys)) pad.Press(static_cast<uint8_t>(key));
        EXPECT_EQ(pad.Value, value) << keys;
    }
}

TEST(AmountPad, AProposedAmountIsReplacedAfterEnterToo) {
    // IsComplete marks the amount as a proposal, so the next digit begins a new one. Enter leaves
    // that mark in place: 5 and 0 give 50, not something appended to -1250.
    AmountPad pad{.Value = -1250, .IsComplete = true};
    for (const uint8_t key : {uint8_t{AmountPad::Enter}, uint8_t{'5'}, uint8_t{'0'}}) pad.Press(key);
    EXPECT_EQ(pad.Value, 50);
}

TEST(Calculator, WorksFromLeftToRight) {
    // In 20*5:+350 the colon makes 500 of the 5, then 20 * 500 = 10000 and 350 more. Of two
    // operators in a row the last one counts: 6+*2 is 12. A division by zero keeps the 7. After an
    // equals sign a digit starts afresh, while an operator goes on with the result: 9=4 gives 4,
    // 9=+4 gives 13. A result that would be too large leaves 999999999.
    const std::pair<const char*, int32_t> cases[] = {
        {"1050", 1050}, {"5+3", 8},  {"20*5:+350", 10350}, {"7/0", 7},   {"7/2", 3},
        {"6+*2", 12},   {"3-5", -2}, {"9=4", 4},           {"9=+4", 13}, {"999999999*9", 999999999}};
    for (const auto& [keys, result] : cases) {
        Calculator calculator;
        // The cast gives both branches the same type, void.
        for (const char key : std::string_view(keys)) key == '=' ? void(calculator.Equals()) : calculator.Press(key);
        EXPECT_EQ(calculator.Equals(), result) << keys;
    }
}

TEST_F(MoneyDesk, AReloadIsCashInTheDrawerAndASettingIsNot) {
    ASSERT_TRUE(Card_ApplyOperation(CardOperation::Reload, Card, Anna, 5000));
    // A reload adds money and goes through the drawer; a setting replaces the balance without any
    // cash. So the card ends with 3000, not 8000, and the drawer keeps 5000.
    ASSERT_TRUE(Card_ApplyOperation(CardOperation::Setting, Card, Anna, 3000));
    const CardBalance balance = *Card_Balance(Card);
    EXPECT_EQ(balance.Amount, 3000);
    EXPECT_EQ(Drawer(), 5000);
    EXPECT_EQ(Counted(StatOf(StatKind::CardCharge, 1)), "1 x 5000");

    ASSERT_TRUE(CardStatement_Print(Card, balance, CardLog_Load(Card)));
    const auto sheets = Shop.Sheets();
    // Two sheets for each of the two operations, the second being the copy, and one for the
    // statement.
    ASSERT_EQ(sheets.size(), 5u);
    ExpectInOrder(sheets[0], {"Anna", "CARD 00004", "Miller", "Reload                       EUR     50,00"});
    ExpectInOrder(sheets[3], {"Amount variation", "30,00", "50,00", "Current residual", "30,00", "COPY"});
    ExpectInOrder(sheets[4], {"Miller", "CARD 00004", "Reload                    EUR        30,00", "Anna", "POS 01",
                              "Amount variation", "Reload                       EUR     50,00"});
}

TEST_F(MoneyDesk, NoCardIsLoadedWithoutItsReceipt) {
    Shop.UnplugPrinter();
    // The operation fails as a whole if its receipt cannot be printed: neither the card nor the
    // drawer may have changed.
    EXPECT_FALSE(Card_ApplyOperation(CardOperation::Reload, Card, Anna, 5000));
    EXPECT_EQ(Card_Balance(Card)->Amount, 0);
    EXPECT_EQ(Drawer(), 0);
}

TEST_F(MoneyDesk, NobodyGetsASlipForMoneyThatIsNotBooked) {
    {
        // The block ends before the checks, so the disk has room again when the balance is read.
        const FullDisk full;
        EXPECT_FALSE(Card_ApplyOperation(CardOperation::Reload, Card, Anna, 5000));
    }
    EXPECT_EQ(Card_Balance(Card)->Amount, 0);
    {
        // Here just one file cannot grow, the book of cash movements, so the booking has to fail
        // later than on a disk that is full altogether.
        const NoRoomFor full("ReportCashInOut.bin");
        EXPECT_FALSE(CashInOut_RecordFreeText(Anna, -5000, "Flowers"));
    }
    EXPECT_EQ(Drawer(), 0);
    // Printing therefore has to come after booking; a slip already on paper could not be taken
    // back.
    EXPECT_TRUE(Shop.Sheets().empty());
}

TEST_F(MoneyDesk, TheServerAddsToItsOwnBalanceAndSigns) {
    // The balance before is 700, so the 2000 of the next operation must lead to 2700. The last
    // value is the terminal, which the cash movement has to keep.
    ASSERT_TRUE(Card_Book(Card, {CardOperation::Reload, 700, Anna, 1}));
    const auto signatures = Card_Operate(Card, {CardOperation::Reload, 2000, Anna, 3});
    ASSERT_TRUE(signatures);
    EXPECT_EQ(signatures->Own.Length(), 4);
    EXPECT_EQ(Card_Balance(Card)->Amount, 2700);
    EXPECT_EQ(CashMovements_Read(StatSite::Shop).at(0).Terminal, 3);
    // There is no card with this number, so nothing is booked and no signature given.
    EXPECT_FALSE(Card_Operate(Card + 1, {CardOperation::Reload, 2000, Anna, 3}));
}

// The books are checked by multiplying these amounts by the number of operations. They differ from
// each other, so one operation cannot pass for another.
constexpr int32_t Flowers = -700, Loaded = 5000, PaidIn = 900, Moved = 300;
constexpr uint16_t Voucher = 8, BankCard = 9;

bool TakeOut() { return CashMovement_Book(CashMovement_Make(Anna, Flowers, 3)); }
bool Load() {
    return CashMovement_BookOnCard(Card, {CardOperation::Reload, Loaded, Anna, 1}, StatSite::Till).has_value();
}
// Paid with a cheque: the account and the payment's counter change, the cash in the drawer does
// not.
bool PayIn() { return PostToAccount({MovementKind::Deposit, DeskShop::Miller, Anna, Cheque, PaidIn}, 1).has_value(); }
bool MoveMoney() {
    // A move is a pair of entries that add up to zero in both count and amount.
    const PaymentAmountEntry moved[] = {{Voucher, -1, -Moved}, {BankCard, 1, Moved}};
    return Rebooking_Apply(moved, Anna, Anna, 1);
}
bool IsAtWork() { return Attendance_Step(ClockStep::Query, Anna, 1); }
// Does whatever the present state allows, so that each successful call adds exactly one step of
// attendance.
bool ComeOrGo() { return Attendance_Step(IsAtWork() ? ClockStep::Out : ClockStep::In, Anna, 1); }

int LinesOf(JournalEvent event) {
    int lines = 0;
    // Each entry arrives as a span of records whose last one is the closing, and the closing tells
    // the event. The comparison adds 1 or 0.
    Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t, std::span<const JournalRecord> records) {
        lines += As<JournalClosing>(records.back()).Event == static_cast<uint8_t>(event);
        return Walk::Go;
    });
    return lines;
}

// Gives how many operations they have.
int ExpectSameInAllBooks() {
    // The journal is the measure: the number of its entries of each kind tells what the counters,
    // accounts, fiscal documents, cash book, card and drawer must hold.
    const int cash = LinesOf(JournalEvent::CashMovement), loads = LinesOf(JournalEvent::CardCharge);
    const int deposits = LinesOf(JournalEvent::AccountOperation);
    const int moves = LinesOf(JournalEvent::PaymentList), steps = LinesOf(JournalEvent::Attendance);
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, BankCard)), Stringx("|i x |i", {moves, Moved * moves}).CStr());
    // Steps alternate between coming and going, so after an odd number Anna is at work.
    EXPECT_EQ(IsAtWork(), steps % 2 == 1);
    EXPECT_EQ(CustomerAccounts_Total(), PaidIn * deposits);
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, Cheque)), Stringx("|i x |i", {deposits, PaidIn * deposits}).CStr());
    int signedOnes = 0;
    FiscalDocuments_Walk([&](const DocumentLines&) { return ++signedOnes; });
    EXPECT_EQ(signedOnes, deposits);
    // A card load is paid in cash and has its own line among the movements.
    EXPECT_EQ(std::ssize(CashMovements_Read(StatSite::Till)), cash + loads);
    EXPECT_EQ(Card_Balance(Card)->Amount, Loaded * loads);
    // With one load and two withdrawals this is 5000 - 2 * 700 = 3600.
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, Loaded * loads + Flowers * cash);
    return cash + loads + deposits + moves + steps;
}

TEST_F(MoneyDesk, MoneyIsInAllBooksOrInNoneWhenThePowerGoes) {
    Folder_CreatePath(DataFolder(DataFolders::Tracks));
    Statistics_Stop();
    DiskModel disk;
    Statistics_Start();
    // Takes money out twice, so that two equal operations in a row must count as two and not as
    // one repeated after the restart.
    for (const auto book : {TakeOut, TakeOut, Load, PayIn, MoveMoney, ComeOrGo}) {
        ASSERT_TRUE(book());
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        ::Shop::Start();
        Journal_LookAnew(Held(JournalLock), Journal::Main);
        ASSERT_TRUE(CardBalances_Start() && Statistics_Start());
        ASSERT_TRUE(CustomerAccounts_Start() && NF525_Start());
        // Comes after the journal, balances, statistics and accounts are running again. The books
        // are compared only after it.
        Money_Start();
        // May exceed the acknowledged number by an operation that had reached the disk when the
        // power went, but it must then be in every book.
        EXPECT_GE(ExpectSameInAllBooks(), disk.Acknowledged());
        // The next cut starts the statistics again, so they are stopped here.
        Statistics_Stop();
    });
}

TEST_F(MoneyDesk, WhatAFullDiskKeepsOutOfABookFollowsWhenItHasRoom) {
    Folder_CreatePath(DataFolder(DataFolders::Tracks));
    int booked = 0;
    for (const auto book : {TakeOut, Load, PayIn, MoveMoney, ComeOrGo}) {
        // Eighty limits from 0 to 11,850 bytes for each operation, so the disk gets full at many
        // different points of it.
        for (int room = 0; room < 12'000; room += 150) {
            {
                const FullDisk full(room);
                // Counts an operation just when it reports success. One that was refused but left
                // an entry in the journal would make the sum below too high.
                booked += book();
            }
            StatBatch other; // what a server's own till counts for itself bears another mark
            other.MarkMoney(1);
            ASSERT_TRUE(other.Commit(CSetupList::Of(false), 0));
            // Now there is room, and this booking must also bring in what an earlier one could not
            // write to some book. It counts as an operation itself: if the first one is refused,
            // the sum is 1.
            ASSERT_TRUE(TakeOut());
            ASSERT_EQ(ExpectSameInAllBooks(), ++booked) << "with room for " << room;
        }
    }
}

TEST_F(MoneyDesk, CashMovementsArePrintedAndListed) {
    DrawerTextLabel_Change([](DrawerTextLabel& labels) { DrawerTextLabel_Set(labels, 3, "Flowers"); });
    ASSERT_TRUE(CashInOut_Record(Anna, -5000, 3));
    ASSERT_TRUE(CashInOut_RecordFreeText(Anna, 1234500, "Float"));
    ASSERT_TRUE(CashReport_Print(Anna, PaperShop::ReceiptPrinter));
    const auto sheets = Shop.Sheets();
    ExpectInOrder(sheets.at(0), {"007 Anna                           Pos #01", "3-Flowers", "EUR   -50,00"});
    ExpectInOrder(sheets.at(1), {"Cash in Amount", "EUR 12345,00", "Float"});
    // The report adds up both movements: -50,00 + 12345,00 = 12295,00. Reason 3 appears with its
    // label, while own words are listed under 16.
    ExpectInOrder(sheets.at(2), {"3-Flowers", "0007-Anna", "-50,00", "16-Float", "12345,00", "EUR 12295,00"});
}

TEST_F(MoneyDesk, AFiscalPrinterTakesTheSlipsOfCashAndCards) {
    Shop.MakeReceiptPrinterFiscal();
    // A long text and a large negative amount, so that text and amount compete for the line;
    // FiscalSheets fails on any line wider than the paper.
    ASSERT_TRUE(CashInOut_RecordFreeText(Anna, -1234500, std::string(37, 'x')));
    ASSERT_TRUE(CashReport_Print(Anna, PaperShop::ReceiptPrinter));
    ASSERT_TRUE(Card_ApplyOperation(CardOperation::Reload, Card, Anna, 2000));
    ASSERT_TRUE(CardStatement_Print(Card, *Card_Balance(Card), CardLog_Load(Card)));
    const auto sheets = Shop.FiscalSheets();
    // The slip, the report, two sheets for the reload and the statement.
    ASSERT_EQ(sheets.size(), 5u);
    ExpectInOrder(sheets[0], {"007 Anna                         Pos #01\n", "16-xxx", "EUR-12345,00\n"});
    ExpectInOrder(sheets[1], {"****\n", "16-xxx", "0007-Anna\n", " -12345,00\n----", "EUR -12345,00\n"});
    ExpectInOrder(sheets[3], {"Miller", "Reload", "20,00\n", "COPY"});
    ExpectInOrder(sheets[4], {" - Miller\n", "Transaction performed", "Current residual", "Anna", "POS 01\n"});
}

TEST_F(MoneyDesk, ACardReceiptFitsTheNarrowFiscalPrinter) {
    Shop.MakeReceiptPrinterFiscal(PrinterType::FiscalA);
    ASSERT_TRUE(Card_ApplyOperation(CardOperation::Reload, Card, Anna, 2000));
    // This printer has 32 characters a line instead of 40, and the same receipt must fit without
    // losing any of these parts.
    ExpectInOrder(Shop.FiscalSheets(32).at(0), {"Anna", "Pos #01", "Reload", "20,00\n", "Current residual"});
}

TEST_F(MoneyDesk, OnlyAReasonInOwnWordsNeedsItsTicket) {
    Shop.UnplugPrinter();
    EXPECT_FALSE(CashInOut_RecordFreeText(Anna, 100, "Taxi"));
    // Reason 2 comes from the list and is booked without a printer. The drawer therefore holds
    // 200, without the 100 that needed a ticket.
    EXPECT_TRUE(CashInOut_Record(Anna, 200, 2));
    EXPECT_EQ(Drawer(), 200);
}

TEST_F(MoneyDesk, WinningsArePaidOutAndCountedByPayment) {
    Shop.Put<PaymentRecord>(5, "Lottery", [](PaymentRecord& payment) { payment.Gift = 1; });
    // Two rows of the same payment, 500 + 300, become one refund of 800. It leaves the drawer as a
    // negative amount and is counted as two winnings with a positive one.
    ASSERT_TRUE(
        CashInOut_GameRefund(Anna, PaperBill({With(RowType::Payment, 5, 500), With(RowType::Payment, 5, 300)})));
    EXPECT_EQ(Drawer(), -800);
    EXPECT_EQ(Counted(StatOf(StatKind::Gift, 5)), "2 x 800");
    ExpectInOrder(Shop.Sheets().at(0), {"100-Refund Game", "-8,00"});
    EXPECT_EQ(Rebooking(0).Rows.front().Amount(), -800) << "the cash of the day";
}

TEST_F(MoneyDesk, MovesBetweenPaymentsAreNetted) {
    // The sale is added twice, for the shop and for Anna, because a move has to change both
    // counters.
    StatBatch sold;
    sold.Add(StatOf(StatKind::Payment, PaymentCash), 1, 2000);
    sold.Add({StatKind::WaiterPayment, Anna, PaymentCash}, 1, 2000);
    ASSERT_TRUE(sold.Commit(CSetupList::Of(false), 1));

    Rebooking takings(Anna);
    // Searched for, as its row depends on which payments exist. Cash is row 0.
    const size_t cheque = std::ranges::find(takings.Rows, Cheque, &PaymentTakings::Payment) - takings.Rows.begin();
    EXPECT_FALSE(takings.MayMove(0, 2001));
    // 500 there and 200 back is one move of 300. Booked as such, it leaves 2000 - 300 = 1700 in
    // cash, and the count goes from 1 to 0 there and from 0 to 1 at the cheque.
    takings.Move(0, cheque, 500);
    takings.Move(cheque, 0, 200);
    // Reads the takings before the first till books, so it still sees the full 2000. Its own
    // booking must check them again and refuse.
    Rebooking atAnotherTill(Anna);
    atAnotherTill.Move(0, cheque, 2000);
    ASSERT_TRUE(takings.Book(Anna));
    EXPECT_FALSE(atAnotherTill.Book(Anna)) << "some of it is a cheque by now";
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, PaymentCash)), "0 x 1700");
    EXPECT_EQ(Counted({StatKind::WaiterPayment, Anna, Cheque}), "1 x 300");
    EXPECT_EQ(Rebooking(0).Rows.at(cheque).Amount(), 300);
}

TEST_F(MoneyDesk, AllThatPaysBillsCanBeMoved) {
    // Cash that also settles accounts, and a payment of a company, must both appear among the rows
    // that can be moved.
    Shop.Put<PaymentRecord>(PaymentCash, "Cash", [](auto& cash) { cash.IsCash = cash.AccountPayment = 1; });
    Shop.Put<PaymentRecord>(Voucher, "Lunch card", [](auto& card) { card.Company = 1; });
    StatBatch sold;
    for (const uint16_t payment : {uint16_t{PaymentCash}, Voucher})
        sold.Add(StatOf(StatKind::Payment, payment), 1, 2000);
    ASSERT_TRUE(sold.Commit(CSetupList::Of(false), 1));
    const std::vector<PaymentTakings> rows = Rebooking(0).Rows;
    EXPECT_EQ(rows.front().Amount(), 2000) << "accounts are paid in cash, too";
    const auto lunch = std::ranges::find(rows, Voucher, &PaymentTakings::Payment);
    ASSERT_NE(lunch, rows.end());
    EXPECT_EQ(lunch->Amount(), 2000);
}

TEST_F(MoneyDesk, ForeignMoneyIsDeclaredAsItWasCounted) {
    // At a rate of 800 the 4000 counted pounds are worth 4000 / 0.8 = 5000 in the shop's money.
    Shop.Put<CurrencyRecord>(1, "Pounds", [](auto& pounds) { pounds.Rate = 800; });
    Shop.Put<PaymentRecord>(Voucher, "Pounds", [](auto& pounds) { pounds.IsCash = pounds.Currency = 1; });
    CashDeclaration drawer(Anna, Anna);
    drawer.Rows.at(1).Amount = 4000;
    EXPECT_EQ(drawer.Total(), 5000);

    StatBatch sold;
    // For foreign money the counter's first number is the foreign amount and the second its value
    // as booked. Converted at once, 3998 would give 4997.5, but the sales were rounded one by one
    // and come to 4999. Declaring exactly what was taken must give the booked value, or the waiter
    // would seem to have a difference.
    sold.Add({StatKind::WaiterPayment, Anna, Voucher}, 3998, 4999);
    ASSERT_TRUE(sold.Commit(CSetupList::Of(false), 1));
    CashDeclaration after(Anna, Anna);
    after.Rows.at(1).Amount = 3998;
    EXPECT_EQ(after.Total(), 4999) << "each sale was rounded, and nothing is missing";
}

TEST_F(MoneyDesk, WinningTicketsAreDeclaredForTheMoneyThatWasPaidOut) {
    const size_t before = CashDeclaration(Anna, Anna).Rows.size();
    Shop.Put<PaymentRecord>(Voucher, "Winnings", [](auto& won) { won.IsCash = won.Gift = 1; });
    // The new payment gets a row of its own although it is a gift, because its money comes out of
    // the same drawer.
    EXPECT_EQ(CashDeclaration(Anna, Anna).Rows.size(), before + 1);
}

TEST_F(MoneyDesk, AShiftCountsItsMinutesOnce) {
    StatBatch evening, night;
    // The date stands above the lower 12 bits and the time in them as hours and minutes, 2230 for
    // 22:30; 12 bits hold up to 4095, enough for 2359.
    evening.AddArrival(Anna, 260314 << 12 | 2230);
    ASSERT_TRUE(evening.Commit(CSetupList::Of(false), 1));
    night.AddLeave(Anna, 260315 << 12 | 115);
    ASSERT_TRUE(night.Commit(CSetupList::Of(false), 1));
    EXPECT_FALSE(Attendance_Step(ClockStep::Query, Anna, 1));
    // Anna has already left, so this second leave succeeds but must not add the time again.
    ASSERT_TRUE(Attendance_Step(ClockStep::Out, Anna, 1));
    // From 22:30 to 1:15 are 90 + 75 = 165 minutes. Just the count is compared; what follows it is
    // left open.
    EXPECT_EQ(Counted(StatOf(Anna, WaiterItem::WorkingTime)).substr(0, 6), "165 x ");
}

TEST_F(MoneyDesk, WhoForgotToClockOutComesAgainTheNextDay) {
    ASSERT_TRUE(Attendance_Step(ClockStep::In, Anna, 1));
    // Clearing the day also forgets that Anna had come, so her next arrival is a new one and not a
    // repetition.
    ASSERT_TRUE(Report_ClearStatistics(CSetupList::Of(false), ReportPeriod::Day));
    for (int signOn = 0; signOn < 2; signOn++) ASSERT_TRUE(Attendance_Step(ClockStep::In, Anna, 1));
    const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
    EXPECT_TRUE(WorkingTime_HasBegun(waiters.Row(Anna, 0)));
    // One arrival before the clearing and one after it. The second sign-on of the loop succeeds
    // but adds no entry, as she is already at work.
    EXPECT_EQ(LinesOf(JournalEvent::Attendance), 2);
}

} // namespace
