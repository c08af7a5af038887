/*
 * Checks that card balances, their copy on the storage card and the log of a card stay in
 * agreement when bookings succeed, repeat, race each other or are cut short. A test builds a
 * CardShop with three cards, books through Card_Book, a bill or the news, then compares
 * Card_Balance with the expected sum and often with CardLog_Load. Tests of damage change the files
 * directly and call CardBalances_Start again where a restart has to repair them. The last tests
 * cover points, finding cards by code or holder, and the lines written for export.
 */
#include "DiskModel.h"
#include "FullDisk.h"
#include "Shop.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/Rows.h"
#include "data/cards/CardFiles.h"
#include "data/cards/CardLog.h"
#include "data/cards/CardText.h"
#include "data/records/Cards.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

constexpr uint16_t Prepaid = 3, Fidelity = 4, Order = 5;

// The storage card folder and the three cards are there before CardBalances_Start runs, so the
// start already sees them. Tests that need more cards, or other settings on these, write them
// later with Put and do not start again.
struct CardShop : Shop {
    CardShop() {
        std::filesystem::create_directories(Root_Folder() + "/Storage Card");
        Put<CardRecord>(Prepaid, [](CardRecord& card) { card.Type = CardType::CashLess; });
        Put<CardRecord>(Fidelity, [](CardRecord& card) { card.Type = CardType::Fidelity; });
        Put<CardRecord>(Order, [](CardRecord& card) { card.Type = CardType::Order; });
        EXPECT_TRUE(CardBalances_Start());
    }
    // Begins with an empty record, so a second Put on the same number replaces the whole card.
    // Fields that fill leaves out fall back to their defaults, the type included.
    void Put(uint16_t n, auto fill) {
        CCardCursor card;
        card.Record = {};
        fill(card.Record);
        EXPECT_TRUE(card.Write(n));
    }
    // A Put declared here hides the one of Shop, so calls that name the record type need this
    // overload. R merely lets them do so; the work is done by the other one.
    template<class R> void Put(uint16_t n, auto fill) { Put(n, fill); }
};

CardBooking Booking(CardOperation operation, int32_t amount) { return {operation, amount, 1, 1}; }

// In a payment row Item holds the number of the card and Quantity the kind of payment, so a row
// for another card differs in Item alone.
TrackRow PaidByCard(uint32_t amount) {
    TrackRow row{};
    row.Type = RowType::Payment;
    row.Item = Prepaid;
    row.Quantity = CardPayment;
    row.Amount = amount;
    return row;
}

TEST(Cards, EachOperationChangesTheBalanceAndIsLogged) {
    const CardShop shop;
    EXPECT_EQ(Card_Book(Prepaid, Booking(CardOperation::Reload, 5000))->Amount, 5000);
    EXPECT_EQ(Card_Book(Prepaid, Booking(CardOperation::Payment, 1250))->Amount, 3750);
    // Setting stores the new amount and puts the difference into Credited: 3000 - 3750 = -750, and
    // 5000 - 750 = 4250. Credited minus Paid is thus still the amount, 4250 - 1250 = 3000, and the
    // setting does not count as a payment.
    const auto balance = Card_Book(Prepaid, Booking(CardOperation::Setting, 3000));
    ASSERT_TRUE(balance);
    EXPECT_EQ(balance->Amount, 3000);
    EXPECT_EQ(balance->Credited, 4250);
    EXPECT_EQ(balance->Paid, 1250);
    EXPECT_EQ(balance->Payments, 1);
    const auto log = CardLog_Load(Prepaid);
    ASSERT_EQ(log.size(), 3u);
    EXPECT_EQ(log[1].Operation, CardOperation::Payment);
    EXPECT_EQ(log[1].Balance, 3750);

    // An order card exists but has no balance, and CardShop wrote nothing to the other numbers. A
    // booking must be refused for them instead of creating a balance.
    for (const uint16_t none : {uint16_t{0}, Order, uint16_t{9}, uint16_t{60000}}) {
        EXPECT_FALSE(Card_Balance(none)) << none;
        EXPECT_FALSE(Card_Book(none, Booking(CardOperation::Reload, 100))) << none;
    }
}

// Equal bookings that follow each other quickly must not be taken for repeats of one another. Only
// bills and news are guarded against being booked twice; Card_Book counts whatever it is given.
TEST(Cards, WhatIsLoadedAndSpentTwiceInAMinuteIsLoggedTwice) {
    const CardShop shop;
    for (const CardOperation operation :
         {CardOperation::Reload, CardOperation::Payment, CardOperation::Reload, CardOperation::Payment})
        EXPECT_TRUE(Card_Book(Prepaid, Booking(operation, 1000)));
    EXPECT_EQ(CardLog_Load(Prepaid).size(), 4u);
}

// Four threads make 50 payments of 10 each, so 2000 is due; a lost update would leave the amount
// above -2000. Paying below zero is allowed here. Of the 200 entries the log keeps 30.
TEST(Cards, PaymentsAtTheSameTimeAllCount) {
    const CardShop shop;
    std::vector<std::thread> tills;
    for (int till = 0; till < 4; till++)
        tills.emplace_back([] {
            for (int i = 0; i < 50; i++) EXPECT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Payment, 10)));
        });
    for (std::thread& till : tills) till.join();
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, -2000);
    EXPECT_EQ(CardLog_Load(Prepaid).size(), 30u);
}

TEST(Cards, ABillIsPaidOnce) {
    const CardShop shop;
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Reload, 5000)));
    TrackRecord bill{};
    bill.CloseStamp = 77;
    const TrackRow row = PaidByCard(1000);
    TrackRow unknown = row;
    unknown.Item = 50;
    // The two equal rows are two payments, not one row repeated: 5000 - 2 * 1000 = 3000. Telling a
    // repeated bill from a bill with equal rows therefore takes counting the entries, not just
    // finding one.
    const TrackRow rows[] = {unknown, row, row};
    SetRows(bill, rows);
    EXPECT_TRUE(CardLog_DebitBill(bill)); // one card is unknown, the others pay all the same
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 3000);
    CardLog_DebitBill(bill); // after a power cut
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 3000);

    EXPECT_TRUE(CardLog_DebitBill(bill, false)); // another bill: the numbers began anew with the day
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 1000);

    // A return gives back both rows, 1000 + 2000 = 3000, and is itself done once per bill. The
    // date is part of what identifies a bill, so the same number with another StampDate is
    // returned again and makes 5000.
    CardLog_ReturnBill(bill, 1);
    CardLog_ReturnBill(bill, 1); // after a power cut
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 3000);
    bill.StampDate = 991231; // the next one with its number
    CardLog_ReturnBill(bill, 1);
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 5000);

    constexpr uint32_t weeksAgo = 200101; // when the power went
    CardLogRecord paid{};
    paid.Date = bill.StampDate = weeksAgo;
    paid.Operation = CardOperation::Payment;
    paid.DocumentNumber = bill.CloseStamp = 78;
    // CardLog_Append writes the log and leaves the balance alone. Two entries stand for the two
    // rows of the bill, so the debit finds both already paid, however old they are, and the amount
    // stays 5000.
    ASSERT_TRUE(CardLog_Append(Prepaid, paid) && CardLog_Append(Prepaid, paid));
    EXPECT_TRUE(CardLog_DebitBill(bill));
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 5000);
}

TEST(Cards, BalancesGrowWithTheTable) {
    const CardShop shop;
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Reload, 5000)));
    const Path file = CardFolder() + "\\CardValue.bin";
    const Buffer whole = *File_Read(file);
    // The balance of card n lies at n * sizeof(CardBalance), counted from 0, so keeping cards 0 to
    // 3 takes Prepaid + 1 entries. The start must add the rest and leave the kept ones as they
    // were.
    ASSERT_TRUE(File_Replace(file, Bytes(whole).first((Prepaid + 1) * sizeof(CardBalance)))); // of a smaller table
    ASSERT_TRUE(CardBalances_Start());
    EXPECT_TRUE(File_Read(file) == whole);
}

TEST(Cards, DamagedBalancesComeBackFromTheirCopy) {
    const CardShop shop;
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Reload, 5000)));
    // Overwrites the first byte of one card's balance, so the file keeps its length and the damage
    // has to be noticed from the content of the entry.
    const auto damage = [](const Path& path) {
        _CFile file;
        EXPECT_TRUE(file.Open(path, WriteThrough) && file.Seek(Prepaid * sizeof(CardBalance)));
        EXPECT_TRUE(file.Write(BytesOf('!')));
    };
    const Path balances = DataRoot() + "\\dati\\Cards\\CardValue.bin";
    damage(balances);
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 5000);
    damage("\\Storage Card\\Q7RBACKUP\\CardsBkp\\CardBackupValue.bin");
    EXPECT_EQ(Card_Balance(Prepaid)->Amount, 5000); // the first was mended
    // The read before found a good balance and left the damaged copy as it was. Now both are bad,
    // and the answer must be no balance at all, not a wrong one.
    damage(balances);
    EXPECT_FALSE(Card_Balance(Prepaid));
}

TEST(Cards, BalancesWhoseFileIsCutOffOrLostComeBack) {
    const CardShop shop;
    const Path file = CardFolder() + "\\CardValue.bin", copy = CardBackupFolder() + "\\CardBackupValue.bin";
    // With 29 entries the reload fills the log to its 30, and the later payment pushes out the
    // oldest. Recovery has to work on a log that no longer reaches back to the beginning.
    for (uint32_t day = 1; day < 30; day++) { // the log has room for one more
        CardLogRecord entry{};
        entry.Date = 260100 + day;
        ASSERT_TRUE(CardLog_Append(Prepaid, entry));
    }
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Reload, 5000)) && Card_AddPoints(Fidelity, 7));
    const Buffer old = *File_Read(copy); // the storage card was out since
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Payment, 4000)));
    // The old copy still says 5000, so the payment of 4000 must come from the log to reach 1000.
    // Without a copy the log alone gives the amount, but the points are gone, hence 7 or 0.
    for (const bool hasCopy : {true, false}) {
        if (!hasCopy) std::filesystem::remove_all(Root_Folder() + "/Storage Card");
        for (const bool isLost : {true, false}) {
            // Puts the outdated copy back in each round, so that nothing an earlier start wrote to
            // it can help this one.
            ASSERT_TRUE(!hasCopy || File_Replace(copy, old));
            ASSERT_TRUE(isLost ? File_Delete(file) : File_Replace(file, {}));
            ASSERT_TRUE(CardBalances_Start());
            EXPECT_EQ(Card_Balance(Prepaid)->Amount, 1000);
            EXPECT_EQ(Card_Balance(Fidelity)->Points, hasCopy ? 7 : 0);
        }
    }
}

TEST(Cards, PowerCutsLeaveBalanceAndLogInStep) {
    CardShop shop;
    // Booked before the DiskModel exists, so the 5000 are there at every cut and the three
    // payments are what may be missing.
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Reload, 5000)));
    DiskModel disk;
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Payment, 1000)));
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        ASSERT_TRUE(CardBalances_Start());
        const auto balance = Card_Balance(Prepaid);
        ASSERT_TRUE(balance);
        // Acknowledged payments must have survived, and the one under way may or may not have.
        // With one acknowledged the amount lies between 3000 and 4000.
        EXPECT_LE(balance->Amount, 5000 - 1000 * disk.Acknowledged());
        EXPECT_GE(balance->Amount, 5000 - 1000 * (disk.Acknowledged() + 1));
        const auto log = CardLog_Load(Prepaid);
        ASSERT_FALSE(log.empty());
        EXPECT_EQ(log.back().Balance, balance->Amount);
    });
}

// Books the news and the bill with too little room, then again with enough, in a new shop for each
// size from 0 to 12000. Whatever the first try got done must be completed and not repeated: 700 -
// 200 = 500, where news booked twice would give 1200.
TEST(Cards, WhatAFullDiskRefusedIsBookedOnceWhenItHasRoom) {
    constexpr uint32_t mark = 99;
    const CardNews news{.Card = Prepaid, .WasSet = 0, .Amount = 700, .Paid = 0, .Payments = 0, .Points = 0};
    TrackRecord bill{};
    bill.CloseStamp = 77;
    const TrackRow row = PaidByCard(200);
    SetRows(bill, {&row, 1});
    for (int room = 0; room <= 12'000; room += 400) {
        const CardShop shop;
        {
            const FullDisk full(room);
            // The results are ignored because either call may succeed or fail, depending on the
            // room. The calls after this block must succeed, once FullDisk is gone.
            CardNews_Book(news, mark, 2);
            CardLog_DebitBill(bill);
        }
        EXPECT_TRUE(CardNews_Book(news, mark, 2));
        EXPECT_TRUE(CardLog_DebitBill(bill));
        EXPECT_EQ(Card_Balance(Prepaid)->Amount, 500) << "with room for " << room;
    }
}

TEST(Cards, ADamagedBalanceIsNoNewsForTheServer) {
    const CardShop shop;
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Reload, 5000)));
    const auto known = CardBalances_All();
    // With the copy gone and the entry damaged, the balance cannot be read. It must then be left
    // out of the news, or a loss of 5000 would be reported that nobody booked.
    std::filesystem::remove_all(Root_Folder() + "/Storage Card"); // with its copy
    _CFile file;
    ASSERT_TRUE(file.Open(CardFolder() + "\\CardValue.bin", WriteThrough) && file.Seek(Prepaid * sizeof(CardBalance)));
    ASSERT_TRUE(file.Write(BytesOf('!')));
    file.Close();
    EXPECT_TRUE(CardNews_Since(known).empty());
}

TEST(Cards, PointsAndTheirWorth) {
    CardShop shop;
    EXPECT_EQ(Card_AddPoints(Fidelity, 250)->Points, 250);
    // Points stay within 0 and 65535: 250 - 300 stops at 0 and 70000 at the upper end, instead of
    // wrapping around.
    EXPECT_EQ(Card_AddPoints(Fidelity, -300)->Points, 0);
    EXPECT_EQ(Card_AddPoints(Fidelity, 70000)->Points, 65535);
    EXPECT_TRUE(Card_Forget(Fidelity));
    const CardBalance balance = *Card_AddPoints(Fidelity, 250);
    // The results fit a point being worth 100 and whole points being used: 12345 takes 123 of the
    // 250 points, which gives 12300.
    EXPECT_EQ(Fidelity_Discount(Fidelity, balance, 12345), 12300);
    const auto change = [&](auto fill) { shop.Put(Fidelity, fill); };
    change([](CardRecord& card) {
        card.Type = CardType::Fidelity;
        card.DiscountPoints = 100;
    });
    // DiscountPoints limits how many points one discount may use. 5678 needs 56 and stays under
    // the limit of 100, while 12345 would need 123 and gets 100, worth 10000.
    EXPECT_EQ(Fidelity_Discount(Fidelity, balance, 5678), 5600);
    EXPECT_EQ(Fidelity_Discount(Fidelity, balance, 12345), 10000);
    change([](CardRecord& card) {
        card.Type = CardType::Fidelity;
        card.MinimumPoints = 251;
    });
    // One point short of the minimum, the 250 points are worth nothing.
    EXPECT_EQ(Fidelity_Discount(Fidelity, balance, 12345), 0);
    change([](CardRecord& card) {
        card.Type = CardType::Fidelity;
        // The day of expiry itself still counts, so points are lost from the day after.
        card.PointsExpiry = Date_TodayYYMMDD();
    });
    EXPECT_EQ(Card_Balance(Fidelity)->Points, 250);
    change([](CardRecord& card) {
        card.Type = CardType::Fidelity;
        card.PointsExpiry = 200101;
    });
    // A date in the past clears the points once. Those earned afterwards stay, although the card
    // still carries that date, until it gets a different past date, as it does below.
    EXPECT_EQ(Card_Balance(Fidelity)->Points, 0);
    ASSERT_TRUE(Card_AddPoints(Fidelity, 12));
    EXPECT_EQ(Card_Balance(Fidelity)->Points, 12) << "earned since";
    change([](CardRecord& card) {
        card.Type = CardType::Fidelity;
        card.PointsExpiry = 210101;
    });
    EXPECT_EQ(Card_Balance(Fidelity)->Points, 0);
}

TEST(Cards, CodesThatSeveralHave) {
    CardShop shop;
    const auto add = [&](uint16_t n, CardType type, const char* code) {
        shop.Put(n, [&](CardRecord& card) {
            card.Type = type;
            card.Holder = n;
            strcpy(card.Code, code);
        });
    };
    add(10, CardType::Order, "abc");
    add(11, CardType::Fidelity, "abc");
    add(12, CardType::Fidelity, "ABC");
    CCardCursor card;
    // The order card with the lower number has the same code and must be passed over. The search
    // without a type finds 12, not 10, because case matters, and 0 means that nothing was found.
    EXPECT_EQ(card.FindByCode("abc", CardType::Fidelity), 11);
    EXPECT_EQ(card.FindByCode("ABC"), 12);
    EXPECT_EQ(card.FindByCode("abc", CardType::Waiter), 0);
    EXPECT_EQ(card.FindFidelityCard(12), 12);
}

TEST(Cards, WhoHasLostHisCollectsPointsOnTheNewOne) {
    CardShop shop;
    constexpr uint16_t regular = 7, lost = 10, fresh = 11;
    for (const uint16_t n : {lost, fresh}) {
        shop.Put(n, [=](CardRecord& card) {
            card.Type = CardType::Fidelity;
            card.Holder = regular;
            card.Disabled = n == lost;
        });
    }
    // The disabled card has the lower number, so a search that stopped at the first card of this
    // holder would return the lost one.
    EXPECT_EQ(CCardCursor().FindFidelityCard(regular), fresh);
}

TEST(Cards, LinesForFiles) {
    CardShop shop;
    shop.Put(Prepaid, [](CardRecord& card) {
        card.Type = CardType::CashLess;
        card.Holder = 7;
        strcpy(card.Code, "A&B;1");
    });
    ASSERT_TRUE(Card_Book(Prepaid, Booking(CardOperation::Reload, 1250)));
    CCardCursor card;
    ASSERT_TRUE(card.Read(Prepaid));
    // A semicolon separates the fields, so the one in the code becomes a space. XML keeps it and
    // escapes the ampersand instead, and writes the amount of 1250 with a decimal comma.
    EXPECT_EQ(Card_FormatCsvLine(card), "3;1;A&B 1;;7;0;0;");
    EXPECT_EQ(Card_FormatXml(card), "<qnd:Card qnd:Type=\"CashLess\">\n"
                                    "\t<qnd:UniqueId>3</qnd:UniqueId>\n"
                                    "\t<qnd:UniqueCode>A&#38;B;1</qnd:UniqueCode>\n"
                                    "\t<qnd:CustomerIndex>7</qnd:CustomerIndex>\n"
                                    "\t<qnd:CardAmount>12,50</qnd:CardAmount>\n"
                                    "</qnd:Card>\n");
}

} // namespace
