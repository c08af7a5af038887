// Guests share the bill of a table.
#include "FullDisk.h"
#include "MealVouchers.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "data/accounts/Accounts.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/records/Customers.h"
#include "data/system/SetupEdit.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/RestaurantData.h"
#include "journal/store/JournalFile.h"
#include "journal/xml/XmlExport.h"
#include "platform/Paths.h"
#include "reports/Books.h"
#include "till/Books.h"
#include "till/ForeignMoney.h"
#include "till/SecondTap.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/link/Staff.h"
#include "till/reports/Manager.h"
#include "zones/CardBalanceZones.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"

namespace {

// Back, AllParts and OneByOne are numbers for TouchButton. MoreParts goes with Command::Track and
// adds one part, and FirstLine is or-ed with 0x10000 into the value of a button event.
constexpr uint16_t Back = 1, AllParts = 55, OneByOne = 56, MoreParts = 218, FirstLine = 237;

// Leaves table 5 stored with one main course of 26.00 and customer 12 on it. His 5 % are then
// already in the total, 24.70, before anybody shares the bill.
void OrderForARegular(Till& till, Serving& waiter) {
    waiter.OpenTable("5");
    waiter.Sell("Mains", "Entrec");
    waiter.Function("12", Command::Customer);
    till.TouchKey(Command::LinkPage);
    till.TouchKey(Command::Done);
}

// 26.00 with 10 % and 34.00 with 20 %
void AskForTheBill(Till& till, Serving& waiter, std::string_view parts) {
    // The table is stored and opened again before it is shared. What it already held stays on it,
    // so a test may put a paid dish there first and then call this.
    waiter.OpenTable("5");
    waiter.Sell("Mains", "Entrec");
    waiter.Sell("Wines", "Chablis 75");
    till.TouchKey(Command::Done);
    waiter.OpenTable("5");
    waiter.Type(parts);
    till.TouchKey(Command::Store);
    // A failed ASSERT leaves just this helper and not the test that called it, which then goes on
    // with the wrong screen.
    ASSERT_EQ(till.Screen(), Screens::Payment);
}

// Looks for table 5 among the stored bills of kind 0. The answer comes back through the captured
// reference, so it is there once Do has run the lambda.
bool IsOpen(Till& till) {
    bool exists = false;
    till.Do([&] { exists = Track_Exists(0, 5); });
    return exists;
}

// Builds the export of the main journal anew at each call and counts the places where text begins.
// The tests call it within Till::Do, after the documents have been booked.
int TimesExported(std::string_view text) {
    const std::string exported = GfeXml_Document(Journal_Path(Journal::Main), 1);
    int times = 0;
    // The search goes on one character behind the last hit. Without that step it would find the
    // same place for ever.
    for (size_t at = 0; (at = exported.find(text, at)) != exported.npos; at++) times++;
    return times;
}

// The groups of the statistics, in cents. The amount in the row at Stat_Entries + 1 is added to
// the sum of all, so that what was booked there counts as sold too.
int64_t SoldByTheReports() {
    const StatFile groups(CSetupList::Of(false).Folder, StatKind::Group);
    return AmountOfAll(StatKind::Group) + groups.Row(Stat_Entries(StatKind::Group) + 1, 0).Amount();
}

// Three receipts exist when the copy is asked for: 2.10 for the coffee and two shares of 30.00. A
// copy that read 2,10 or 60,00 would be that of the earlier sale or of the whole table.
TEST(PartPayment, TheCopyOfTheLastReceiptIsThatOfWhoHasJustPaidHisShare) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, Serving::Receipt);
        AskForTheBill(till, waiter, "2");
        // A receipt that is touched with no payment keyed before takes the share as paid in cash.
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        waiter.Function(Command::KitchenReprint, 1);
        const std::string copy = Books_Of(till).Receipts.back();
        EXPECT_NE(copy.find("Total           30,00"), copy.npos) << copy;
    });
}

// The bill of 60.00 is paid as 20.00, 15.00 and 25.00. The till is stopped before the last share
// and runs again in the same folder, so the parts and what is left must have been stored.
TEST(PartPayment, EachGuestGetsASignedReceiptAndTheLastOneMayPayTomorrow) {
    TillFolder folder;
    folder.Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        // Two parts become three, and as none is paid yet all of them are counted again: 60.00 / 3
        // = 20.00.
        till.TouchKey(Command::Track, MoreParts);
        EXPECT_TRUE(till.Shows("1/3") && till.Shows("20,00"));
        // The voucher leaves 20.00 - 8.50 = 11.50 to pay. With 50.00 in cash on top of it the
        // change is 38.50.
        till.Type("$" + VoucherCode(1, 850, 1) + "\r");
        EXPECT_TRUE(till.Shows("  8,50")) << "the voucher";
        till.Type("5000"); // on a keyboard
        till.TouchKey(Command::Payment, Serving::Cash);
        EXPECT_TRUE(till.Shows("38,50"));
        till.TouchKey(Command::Payment, Serving::Card);
        EXPECT_TRUE(till.Shows("No other payment")) << "who meant the card must take the cash off first";
        till.Answer(true);
        // The cash line is chosen and cleared, and the voucher has to stay: 11.50 are due again,
        // not 20.00.
        till.TouchKey(static_cast<Command>(EventCode::Button), 0x10000 | FirstLine);
        waiter.Keep("payment");
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(till.Shows("11,50"));
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchText("Receipt");
        till.Do([] {
            // What has been paid leaves the open bills at once, 60.00 - 20.00 = 40.00, though the
            // table itself is still stored.
            EXPECT_EQ(TrackIndex_Totals(0).Total, 4000);
            EXPECT_TRUE(SoldOnOpenBills(false).empty()) << "its waiter has sold it once";
        });

        // Done and then an amount set the share of the guest whose turn it is. With 15.00 for the
        // second, 25.00 are left for the third.
        till.TouchKey(Command::Done);
        till.Type("1500\r");
        EXPECT_TRUE(till.Shows("2/3") && till.Shows("15,00"));
        till.TouchText("Receipt");
        till.TouchButton(Back);
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_TRUE(IsOpen(till));
        EXPECT_FALSE(till.Shows("Change")) << "as if all were paid";
        // A coffee is begun on a new sale. With a row on it the shared table can't be opened, and
        // the row has to go before the till is stopped.
        till.TouchText("Noisette");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Track, 5); // whoever comes now would pay nothing
        EXPECT_TRUE(till.Shows("Not possible now"));
        till.Answer(true);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchAt({150, 49}); // nobody wants it
        till.TouchKey(Command::Clear);
    });
    folder.Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        // The part count comes from the stored table: it opens at the third share and doesn't ask
        // for a number of parts again.
        EXPECT_TRUE(till.Shows("3/3") && till.Shows("25,00"));
        waiter.Type("3000");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchText("Receipt");
        EXPECT_TRUE(till.Shows("Change    5,00")) << "of the last";
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_FALSE(IsOpen(till));
        const Books books = Books_Of(till);
        // Each share is signed as a document of its own, in the order in which they were paid, and
        // together they come to the bill.
        EXPECT_EQ(books.Signed, (std::vector{2000, 1500, 2500}));
        EXPECT_EQ(books.Paid, 6000);
        const std::string& first = books.Receipts.at(0);
        // A share names no dishes but a complete meal. Its 20 % part is a third of the wine, 34.00
        // / 3 = 11.33, so each receipt has both tax rates.
        EXPECT_EQ(first.find("Chablis"), first.npos);
        EXPECT_NE(first.find("1 x Complete meal"), first.npos) << first;
        EXPECT_NE(first.find("11,33"), first.npos) << first;
    });
}

// Both presses count: five parts become four and then three. If the second were taken for a finger
// that tapped twice, the screen would show 1/4.
TEST(PartPayment, AreCountedAsQuicklyAsTheWaiterTouches) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "5");
        waiter.PressTwice(Command::Track); // the first of them: one less
        EXPECT_TRUE(till.Shows("1/3"));
    });
}

TEST(PartPayment, CentsAreTypedBehindTheCommaWhereANumberMeansEuros) {
    TillFolder().Run([](Till& till) {
        // With this setting a number typed alone means whole euros, so 12 and the comma and 50
        // have to come to 12.50. The other 17.50 of the 30.00 stay due.
        till.Do([] { SetupEdit()->AutoCents = 1; });
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        waiter.Type("12");
        till.TouchKey(Command::DecimalPoint);
        waiter.Type("50");
        till.TouchKey(Command::Payment, Serving::Card);
        EXPECT_TRUE(till.Shows("12,50") && till.Shows("17,50")) << testing::PrintToString(till.Texts());
    });
}

// The payment is keyed once and has to be spread over seven documents. 60.00 / 7 is no round
// amount: seven times 8.57 is 59.99, and the cent left over must be in one of the parts.
TEST(PartPayment, AllPartsArePaidAlikeWithOneTouch) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "7");
        till.TouchButton(AllParts);
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchText("Receipt");
        EXPECT_FALSE(IsOpen(till));
        const Books books = Books_Of(till);
        EXPECT_EQ(books.Paid, 6000);
        ASSERT_EQ(books.Receipts.size(), 7u);
        // The card has to reach each part. One that missed it would be closed as cash and say so
        // on its receipt.
        for (const std::string& receipt : books.Receipts) EXPECT_EQ(receipt.find("Cash"), receipt.npos) << receipt;
        // Seven documents are signed, but the statistics count the table as one closed bill.
        till.Do([] { EXPECT_EQ(Counted(StatOf(StatKind::ClosedBills, 1)), "1 x 6000") << "one table"; });

        // The list is printed after the receipts and so is the last text on the printer. Its total
        // has to add up the seven parts again.
        waiter.Function(Command::Bills);
        till.TouchButton(JournalBrowserZones::Dates);
        for (const char* day : {"010126\r", "311239\r"}) till.Type(day);
        till.TouchButton(JournalBrowserZones::PrintList);
        till.TouchText("Totals only");
        till.TouchButton(ListSelectionZones::Ok);
        EXPECT_NE(Books_Of(till).Receipts.back().find("60,00"), std::string::npos) << "of all documents";
    });
}

// A learner may close shares with a practice receipt but not with a signed one. The refusal must
// leave the part as it was, or the first of the two practice receipts would not be that of the
// first guest.
TEST(PartPayment, WhoLearnsSharesABillOutsideTheBooks) {
    constexpr uint16_t tom = 4;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ChangeRecord<CWaiterCursor>(tom, [](auto& learner) { learner.Finalize = learner.CompleteMenu = 1; });
        });
        Serving waiter(till, "4444");
        AskForTheBill(till, waiter, "2");
        waiter.Post(Command::Document, Serving::Receipt);
        EXPECT_TRUE(till.Shows("not allowed"));
        till.Answer(true);
        // After the first round 30.00 are left and the table is still stored. After the second it
        // is gone, with no document in the books.
        for (const int32_t left : {3000, 0}) {
            waiter.Post(Command::Document, Serving::PracticeReceipt);
            EXPECT_FALSE(till.HasBox());
            till.Do([=] { EXPECT_EQ(Track_Exists(0, 5), left != 0); });
        }
        Books_Of(till).ExpectTotals({});
    });
}

// The customer is called by his number on the payment screen, so he is that of this share and not
// of the table. Only his 30.00 go to the account, as a debt with a minus sign.
TEST(PartPayment, WhoSharesATablePutsHisPartOnHisAccount) {
    constexpr uint16_t moreau = 11;
    TillFolder().Run([=](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        waiter.Type("11");
        till.TouchKey(Command::Customer);
        till.TouchText("On account");
        till.Answer(true); // he is meant
        till.TouchButton(Back);
        Books_Of(till);
        // A customer without an account gives an empty record, so the comparison fails with a
        // readable number.
        till.Do([=] { EXPECT_EQ(CustomerAccount_Find(moreau).value_or(AccountRecord{}).Balance, -3000); });
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        // Without a number before it, Store leads to the screen where dishes are moved to parts,
        // and the account key must be there as well.
        till.TouchKey(Command::Store);
        EXPECT_TRUE(till.Shows("On account")) << "also where each pays for his own dishes";
    });
}

// The card has 50.00 on it and pays a share of 30.00 when it is read. That uses up what is due, so
// cash typed behind it is refused, and the receipt key must still work.
TEST(PartPayment, AGuestsCardLeavesTheKeysThatCloseHisPart) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t prepaid = 11;
        till.Do([] {
            Card_Book(prepaid, {.Operation = CardOperation::Reload, .Amount = 5000, .Waiter = 1, .Terminal = 1});
        });
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        till.Type("$70010011\r");
        waiter.Type("5000");
        till.TouchText("Receipt");
        EXPECT_TRUE(till.Shows("No other payment")) << "or he would miss his change";
        till.Answer(true);
        till.TouchText("Receipt");
        // The customer came with the card and has to leave with its part.
        EXPECT_FALSE(till.Shows("Berger")) << "the other one is somebody else";
        till.TouchText("Receipt"); // and has cash
        EXPECT_FALSE(IsOpen(till));
        Books_Of(till).ExpectTotals({3000, 3000});
        till.Do([] {
            // 50.00 less one share. If the card had stayed for the second guest as well, it could
            // not have paid him in full.
            EXPECT_EQ(Card_Balance(prepaid)->Amount, 2000);
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, 3000) << "the card brought no cash";
        });
    });
}

// The second tap of a finger falls on whatever the next screen has in the same place. It must be
// dropped, or the second guest would be closed in cash without being asked and the screen would
// show 3/3.
TEST(PartPayment, AFingerThatTapsTwiceClosesNothingOfTheNextGuest) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "3");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchText("Receipt");
        TapAgain(till);
        EXPECT_TRUE(till.Shows("2/3"));
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt"); // they have cash
        EXPECT_FALSE(IsOpen(till));

        // The same holds when the split screen is left: the key below the finger then belongs to
        // the sales screen, and table 6 has to stay open.
        waiter.OpenTable("6");
        waiter.Sell("Mains", "Entrec");
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        till.TouchKey(Command::Store);
        till.TouchButton(SplitKeys::Leave);
        TapAgain(till);
        EXPECT_EQ(waiter.Bill().Number, 6) << "it hit the pre-bill's key";
    });
}

TEST(PartPayment, TheShopsOwnCouponPaysFromAShare) {
    TillFolder().Run([](Till& till) {
        constexpr const char* fiveEuros = "$1900000005007\r";
        till.Do([] { SetupEdit()->BonusTicket = 2; }); // as a payment
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        till.Type(fiveEuros);
        EXPECT_TRUE(till.Shows("25,00"));
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({3000, 3000});
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 6000 - 500); });

        // A coffee of 2.10 with 1.00 in cash and a coupon of 5.00: the coupon alone covers it, so
        // the coin is given back and 5.00 - 2.10 = 2.90 are left for the slip.
        waiter.Sell("Coffee", "Noisette");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.Type(fiveEuros); // his euro goes back, the rest is on a slip
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        Audited(till);
    });
}

// The card was chosen for the whole table before anybody spoke of sharing. 19.50 / 3 = 6.50, and
// the card may pay that once; the other two shares are cash.
TEST(PartPayment, ACardThatWasToPayForAllPaysOneShare) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t prepaid = 11;
        till.Do([] {
            Card_Book(prepaid, {.Operation = CardOperation::Reload, .Amount = 10000, .Waiter = 1, .Terminal = 1});
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        till.Type("$70010011\r");
        till.Touch(CardBalanceZones::Back);
        till.TouchKey(Command::Payment, Serving::Cash); // the card covers it
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("3");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 3; guest++) till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({650, 650, 650});
        till.Do([] { EXPECT_EQ(Card_Balance(prepaid)->Amount, 10000 - 650); });
    });
}

// The first receipt can't be printed and is tried again. The card that was keyed before must
// survive the failure, or the second try would close the part as cash and raise the drawer total.
TEST(PartPayment, ACardIsNoCashOnceThePrinterHasPaperAgain) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        till.TouchKey(Command::Payment, Serving::Card);
        const std::string state = Root_Folder() + "/host/devices/receipt.prn.state";
        // The stream is a temporary and closes at the end of this statement, so the state is
        // written in full before the receipt is touched.
        std::ofstream(state) << "paper end";
        till.TouchText("Receipt");
        till.Answer(true);
        std::filesystem::remove(state);
        till.TouchText("Receipt");
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
        // The second try has closed the first part, so the next guest is the last.
        EXPECT_TRUE(till.Shows("2/2"));
    });
}

// The discount and the points are settled on the whole table, and what is then left is shared. No
// share may work them out again.
TEST(PartPayment, GuestsOfARegularShareWhatHisTableWasTold) {
    TillFolder().Run([](Till& till) {
        till.Do([] { Card_AddPoints(12, 2); }); // worth 2,00
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Entrec");
        waiter.Sell("Coffee", "Noisette", "3");
        waiter.Function("12", Command::Customer);
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::Document, 2);
        till.Answer(true);
        waiter.OpenTable("5");
        EXPECT_TRUE(till.Shows("Aubert"));
        // 26.00 and three coffees at 2.10 are 32.30. 5 % of it is 1.615, rounded to 1.62, and the
        // points take off 2.00. That leaves 28.68, or 9.56 for each of three.
        EXPECT_EQ(waiter.Bill().RunningTotal, 3230 - 162 - 200);
        waiter.Type("3");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 3; guest++) till.TouchText("Receipt");
        EXPECT_EQ(till.Screen(), Screens::Sales);
        Books_Of(till).ExpectTotals({956, 956, 956});
        // The points are used up once, though three documents were made of the bill.
        till.Do([] { EXPECT_EQ(Card_Balance(12)->Points, 0); });
    });
}

// The number was typed for the table before it was shared. It goes to the first receipt and must
// be gone when the second is printed.
TEST(PartPayment, OneGuestsNamedReceiptIsNotThatOfTheOthers) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Entrec");
        waiter.Function(Command::NamedReceipt);
        till.Type("83404833048\r");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        const std::vector<std::string> receipts = Books_Of(till).Receipts;
        ASSERT_EQ(receipts.size(), 2u);
        EXPECT_NE(receipts[0].find("83404833048"), std::string::npos);
        EXPECT_EQ(receipts[1].find("83404833048"), std::string::npos) << receipts[1];
    });
}

// Their discount is for the whole table, before it is shared.
TEST(PartPayment, NobodyIsOfferedPointsForHisShare) {
    TillFolder().Run([](Till& till) {
        // Five points would be enough for an offer on a whole bill. On a share the cash key has to
        // pay at once, without a box that asks.
        till.Do([] { Card_AddPoints(12, 5); });
        Serving waiter(till);
        OrderForARegular(till, waiter);
        waiter.OpenTable("5");
        waiter.Type("2");
        till.TouchKey(Command::Store);
        till.TouchKey(Command::Payment, Serving::Cash);
        EXPECT_FALSE(till.HasBox()) << "the drawer would lack what he doesn't give";
    });
}

// Two coffees at 2.10 and 4.20 had 3.00 taken off. When the one at 4.20 is given away, the
// discount is larger than what is left, 2.10 - 3.00 = -0.90, and a total below zero can't be split
// into parts.
TEST(PartPayment, NobodySharesADiscountOnWhatWasGivenAwaySince) {
    constexpr Point firstReason{575, 125};
    TillFolder().Run([=](Till& till) {
        Serving waiter(till);
        Table_Order(till, 5, {"Noisette", "Cappuccino"});
        Table_Touch(till, 5);
        till.TouchKey(Command::Subtotal);
        waiter.Function("300", Command::FixedDiscount);
        till.TouchKey(Command::LinkPage);
        waiter.TouchLine(1);
        waiter.Post(Command::Offer);
        till.TouchAt(firstReason);
        ASSERT_EQ(waiter.Bill().RunningTotal, 210 - 300);
        // Both keys can begin to share a bill when a number is typed before them, and both have to
        // refuse. The number is typed anew each time.
        for (const Command closes : {Command::Store, Command::Document}) {
            waiter.Type("2");
            till.TouchKey(closes);
            EXPECT_TRUE(till.Shows("First take the subtotal away")) << testing::PrintToString(till.Texts());
            till.Answer(true);
        }
    });
}

// 26.00 less 5 % and a coffee of 2.10 from table 6 are 26.80. The discount was given before the
// tables were joined, so it doesn't reach the coffee, and sharing must not work it out afresh:
// each pays 13.40.
TEST(PartPayment, WhoJoinsARegularSharesWhatTheTableWasTold) {
    constexpr int32_t told = 2600 - 130 + 210;
    TillFolder().Run([&](Till& till) {
        Serving waiter(till);
        OrderForARegular(till, waiter);
        Table_Order(till, 6, {"Noisette"});
        Table_Touch(till, 6);
        // Table 6 is open when table 5 is touched, and the box that follows joins the two. The
        // test goes on with the joined bill.
        Table_Touch(till, 5);
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, told);
        waiter.Type("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({told / 2, told / 2});
    });
}

// An amount typed before the receipt key is cash without the cash key. Less than the share is
// refused, and the refused amount must not be added to the next one.
TEST(PartPayment, WhatIsTypedBeforeADocumentIsTheCashThatAGuestGives) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        waiter.Type("2000");
        till.TouchText("Receipt");
        EXPECT_TRUE(till.Shows("Cash 20,00 < 30,00"));
        till.Answer(true);
        // The first guest gets 50.00 - 30.00 = 20.00 back and the second 40.00 - 30.00 = 10.00.
        // Each change belongs on its own receipt.
        for (const char* given : {"5000", "4000"}) {
            waiter.Type(given);
            till.TouchText("Receipt");
        }
        EXPECT_TRUE(till.Shows("10,00")) << "his change";
        const Books books = Books_Of(till);
        books.ExpectTotals({3000, 3000});
        EXPECT_NE(books.Receipts.at(0).find("20,00"), books.Receipts[0].npos) << books.Receipts[0];
    });
}

// All parts are paid by one person, but each stays a document with its own rounding. What he is
// told must be the sum of those documents.
TEST(PartPayment, WhoPaysAllPartsReadsWhatTheyComeToAndHisChange) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "9");
        for (int guest = 9; guest < 11; guest++) till.TouchKey(Command::Track, MoreParts);
        till.TouchButton(AllParts);
        EXPECT_TRUE(till.Shows("60,00"));
        waiter.Type("12"); // who has 5 %
        till.TouchKey(Command::Customer);
        // 60.00 / 11 is about 5.45, and 5 % of that is 0.27. Eleven times 0.27 is 2.97, so 57.03
        // are due, where a discount on the whole bill would give 57.00.
        EXPECT_TRUE(till.Shows("57,03")) << "each receipt rounds its discount";
        waiter.Type("5000");
        till.TouchText("Receipt");
        EXPECT_TRUE(till.Shows("Cash 50,00 < 57,03"));
        till.Answer(true);
        waiter.Type("7500");
        till.TouchKey(Command::Payment, Serving::Cash);
        // 75.00 - 57.03 = 17.97. The same change is shown before and after the receipts, so it is
        // not worked out from the last part alone.
        EXPECT_TRUE(till.Shows("17,97"));
        till.TouchText("Receipt");
        EXPECT_TRUE(till.Shows("17,97"));
        EXPECT_EQ(Books_Of(till).Paid, 5703);
    });
}

TEST(PartPayment, WhoPaysAllPartsIsChargedWhatHeGivesOnce) {
    // Given is what is typed and Payment the key behind it. Told is read on the screen before the
    // receipts are made; Paid and Counted are what the books and the statistics of that payment
    // have afterwards.
    struct Case {
        std::string_view Given;
        uint32_t Payment;
        std::string_view Told;
        int32_t Paid;
        const char* Counted;
    };
    // The bill is 60.00 in three parts. 50.00 in cash leave 10.00 that the receipt takes as cash
    // too; of 70.00 the change goes back; 65.00 by card leave a tip of 5.00, which counts as paid.
    for (const auto& [given, payment, told, paid, counted] :
         {Case{"5000", Serving::Cash, "To pay               10,00", 6000, "3 x 6000"},
          {"7000", Serving::Cash, "Change               10,00", 6000, "3 x 7000"},
          {"6000", Serving::Card, "Change               0,00", 6000, "3 x 6000"},
          {"6500", Serving::Card, "Tips                 5,00", 6500, "3 x 6500"}}) {
        TillFolder().Run([&](Till& till) {
            Serving waiter(till);
            AskForTheBill(till, waiter, "3");
            till.TouchButton(AllParts);
            waiter.Type(given);
            till.TouchKey(Command::Payment, payment);
            EXPECT_TRUE(till.Shows(told));
            till.TouchText("Receipt");
            EXPECT_EQ(Books_Of(till).Paid, paid);
            // The payment is counted once for each part, but its amount may not be booked three
            // times over. For cash the amount is what was given, 70.00, and not the 60.00 that
            // stay.
            till.Do([&] { EXPECT_EQ(Counted(StatOf(StatKind::Payment, payment)), counted); });
        });
    }
}

// A receipt closes the rest of a share as cash. After a meal voucher that is done at once; after a
// card the till asks first, as the rest may be meant for a card too.
TEST(PartPayment, WhatACardLeavesIsCashOnlyIfTheWaiterSaysSo) {
    constexpr uint32_t mealVoucher = 5;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        // The voucher pays 8.50 of the first 30.00, and 21.50 go into the drawer.
        waiter.Type("850");
        till.TouchKey(Command::Payment, mealVoucher);
        till.TouchText("Receipt");
        EXPECT_FALSE(till.HasBox()) << "each guest at lunch would wait for it";
        waiter.Type("1700");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchText("Receipt");
        EXPECT_TRUE(till.HasBox() && till.Shows("13,00"));
        // With no, nothing is booked: the part keeps its 17.00 by card and waits for the other
        // 13.00, which are paid by card below.
        till.Answer(false);
        EXPECT_TRUE(IsOpen(till));
        till.TouchKey(Command::Payment, Serving::Card); // of the next guest
        till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({3000, 3000});
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 3000 - 850); });
    });
}

// An amount typed before Done sets the share. With a single part there is nobody who could pay the
// rest, so the till asks for another part first.
TEST(PartPayment, AShareIsTypedBeforeItsKeyOrBehindIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "1");
        waiter.Type("2500");
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("first add a part"));
        till.Answer(true);
        till.TouchKey(Command::Track, MoreParts);
        // The second amount replaces the first. The other guest then has 60.00 - 25.00 = 35.00 and
        // not what the first try had left him.
        for (const char* wrongAtFirst : {"5200", "2500"}) {
            waiter.Type(wrongAtFirst);
            till.TouchKey(Command::Done);
        }
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({2500, 3500});
    });
}

// One guest takes all 60.00 although three parts were asked for. The two that are left would have
// nothing to pay, so no documents of zero are made and the table closes.
TEST(PartPayment, WhoTakesTheWholeBillAsHisShareLeavesNothingToPay) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "3");
        till.TouchKey(Command::Done);
        till.Type("6000\r");
        till.TouchText("Receipt");
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_FALSE(IsOpen(till));
        Books_Of(till).ExpectTotals({6000});
    });
}

// The first touch on the invoice stops because it needs a customer, and the second one makes it.
// In between the card must stay keyed for both parts, or the drawer would have 60.00 too much.
TEST(PartPayment, ACardThatPaysAllPartsIsNoCashOnceTheInvoiceHasItsCustomer) {
    constexpr uint16_t ok = 12;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        till.TouchButton(AllParts);
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchText("Invoice");
        till.Answer(true);
        till.TouchText("Atelier Moreau");
        till.TouchButton(ok);
        till.TouchText("Invoice");
        EXPECT_FALSE(IsOpen(till));
        Books_Of(till).ExpectTotals({3000, 3000});
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
    });
}

// One payment can be spread over all parts, but two can't. The receipt is refused, and the
// payments already keyed are kept for the first part when the waiter goes on one by one.
TEST(PartPayment, WhoPaysAllPartsInTwoWaysPaysEachByItself) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "3");
        till.TouchButton(AllParts);
        waiter.Type("1000");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchText("Receipt");
        EXPECT_TRUE(till.Shows("pay each part by itself")) << "else the card would be booked three times";
        till.Answer(true);
        till.TouchButton(OneByOne);
        for (int guest = 0; guest < 3; guest++) till.TouchText("Receipt");
        EXPECT_EQ(Books_Of(till).Paid, 6000);
        // The 10.00 by card pay half of the first 20.00. The rest and the other two shares are
        // cash.
        till.Do([] { EXPECT_EQ(Counted(StatOf(StatKind::Payment, Serving::Card)), "1 x 1000"); });
    });
}

// A wine of 34.00 less 10 % is 30.60, in three parts of 10.20. What belongs to the documents is
// found three times, and what belongs to the table, such as its discount, is counted once.
TEST(PartPayment, TheReportsKnowAllPartsAndTheDiscount) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CWaiterCursor>(1, [](auto& seller) { seller.Commission = 500; }); });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Type("3");
        till.TouchKey(Command::Covers);
        waiter.Sell("Wines", "Chablis 75");
        waiter.Sell("Coffee", "Noisette");
        // The coffee is taken off again, so that the bill has a cancelled item to export along
        // with its dishes.
        waiter.TouchLine(2);
        till.TouchKey(Command::Clear);
        waiter.Function("10", Command::PercentDiscount);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("3");
        till.TouchKey(Command::Store);
        till.TouchButton(AllParts);
        till.TouchText("Receipt");
        EXPECT_EQ(Books_Of(till).Paid, 3060);
        till.Do([] {
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::FirstTrack)), "1 x 3060");
            EXPECT_EQ(Counted(StatOf(StatKind::Cover, 1)), "3 x 3060");
            EXPECT_EQ(Counted(StatOf(StatKind::Discount, 4)), "1 x 340");
            // 10.20 with 20 % is 8.50 and a tax of 1.70. The parts divide evenly, so the same text
            // has to be found in each of the three.
            for (const char* line : {"TotalTaxIncluded>10,20<", "TaxAmount>1,70<", "Amount>10,20</qnd:Amount>"})
                EXPECT_EQ(TimesExported(line), 3) << line;
            // The commission and the cancelled item don't depend on how the bill is shared, so
            // they are exported with one document and not with each.
            for (const char* line : {"<qnd:WaiterBonus>", "<qnd:QuickEraseItem>"})
                EXPECT_EQ(TimesExported(line), 1) << line;
        });
    });
}

// The bill is filled up to JoinedRows rows in two courses and then paid in two parts. The reports
// must have every row, so the test compares them with the total of the bill itself.
TEST(PartPayment, TheReportsKnowTheCoursesOfAWeddingToo) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Type("2");
        waiter.Post(Command::CourseLevel);
        waiter.Sell("Mains", "Confit", "90");
        till.TouchKey(Command::Done);
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 5, bill));
            // The stored bill must have fewer than JoinedRows rows here. A difference below zero
            // would become a huge count in the cast.
            const std::vector<TrackRow> more(static_cast<size_t>(JoinedRows - bill.RowCount), bill.Row[0]);
            EXPECT_TRUE(InsertRows(bill, 0, more));
            // The rows are put in without going through the till, so the total has to be worked
            // out again before the bill is saved.
            Track_Recompute(bill);
            EXPECT_TRUE(Track_Save(0, 5, bill));
        });
        waiter.OpenTable("5");
        const int32_t total = waiter.Bill().RunningTotal;
        waiter.Type("2");
        till.TouchKey(Command::Store);
        till.TouchButton(AllParts);
        till.TouchText("Receipt");
        EXPECT_EQ(Books_Of(till).Paid, total);
        till.Do([&] { EXPECT_EQ(SoldByTheReports(), total); });
    });
}

// One waiter has served the table and another takes the money. The second has to be credited even
// if the journal had no room at that moment and the booking is made up for later.
TEST(PartPayment, WhoTookTheMoneyIsKnownAlsoWhenAFullDiskBooksItLater) {
    TillFolder().Run([](Till& till) {
        Serving hugo(till, "2222");
        hugo.OpenTable("5");
        hugo.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        hugo.Function(Command::Quit);
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Type("1");
        till.TouchKey(Command::Store);
        {
            // The disk is full until the end of this block. The receipt is touched within it, and
            // the books are read when there is room again.
            const NoRoomFor full("EJ.FLS");
            till.TouchText("Receipt");
        }
        Books_Of(till);
        till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::FirstTrack)), "1 x 420"); });
    });
}

// The typed 1200 is an amount in both cases. Even where each voucher is worth 12.00 it may not be
// taken for a number of vouchers.
TEST(PartPayment, ACompanysVouchersPayWhatIsTyped) {
    for (const uint32_t value : {0, 1200}) // of any value, or of one
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                CPaymentCursor vouchers; // they bear the name of their company
                vouchers.Record.Company = 2;
                vouchers.Record.Price = value;
                EXPECT_TRUE(vouchers.Write(9));
            });
            Serving waiter(till);
            AskForTheBill(till, waiter, "2"); // 30.00 each
            waiter.Type("1200");
            waiter.Post(Command::Payment, 9);
            EXPECT_TRUE(till.Shows("18,00")) << "still to be paid";
        });
}

// 35.00 in vouchers on a share of 30.00 leave 5.00. They count as a tip and as paid, so the books
// have 70.00 for a bill of 60.00.
TEST(PartPayment, EachGuestMayLeaveATip) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2"); // 30.00 each
        for (int guest = 0; guest < 2; guest++) {
            waiter.Type("3500");
            till.TouchText("Meal voucher");
            till.TouchText("Receipt");
        }
        EXPECT_EQ(Books_Of(till).Paid, 7000);
        till.Do([] {
            // Two tips of 5.00, booked on the waiter with their sum, 10.00. Each document tells
            // its own.
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::Tips)), "2 x 1000");
            EXPECT_EQ(TimesExported("TipsAmount>5,00<"), 2);
        });
    });
}

// 10.00 for a coffee of 4.20 give 5.80 change, and 1.00 of it is a tip. The rest of 4.80 must
// outlive the storing of the table and show when it is paid as a single part.
TEST(PartPayment, WhoGivesSomeOfHisChangeAwayGetsTheRest) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("1000");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.Type("100");
        waiter.Post(Command::Tips);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("1");
        till.TouchKey(Command::Store);
        ASSERT_EQ(till.Screen(), Screens::Payment);
        EXPECT_TRUE(till.Shows("Change") && till.Shows("4,80"));
    });
}

// Leaves table 5 stored with a dish of 19.50 and a card payment of the same amount on it. Whatever
// is added afterwards is due, and the payment is a deposit on the whole.
void PayAConfitAhead(Till& till, Serving& waiter) {
    waiter.OpenTable("5");
    waiter.Sell("Mains", "Confit");
    waiter.Type("1950");
    till.TouchKey(Command::Payment, Serving::Card);
    till.TouchKey(Command::Done);
}

// Six equal parts of 79.50 would be 13.25 each, and 19.50 on one of them would look like a tip of
// 6.25. So the deposit gets a part of its own size, and 60.00 / 5 = 12.00 are left for the others.
TEST(PartPayment, ADepositAboveAnEqualShareIsNobodysTip) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        PayAConfitAhead(till, waiter);
        AskForTheBill(till, waiter, "5"); // 79.50, of which 60.00 are due
        till.TouchKey(Command::Track, MoreParts);
        till.TouchText("Receipt");
        till.TouchText("Receipt");
        till.TouchKey(Command::Done);
        // Two have paid 24.00, and one guest takes the 36.00 that are still due. The last receipt
        // is that of the deposit.
        till.Type("3600\r"); // for all others
        till.TouchText("Receipt");
        till.TouchText("Receipt");
        EXPECT_FALSE(IsOpen(till));
        Books_Of(till).ExpectTotals({1200, 1200, 3600, 1950});
    });
}

// The wine of 34.00 is free of tax, the main course is not. Each receipt has to show half of it,
// 17.00, in the untaxed line, and the statistics of the document get both halves together.
TEST(PartPayment, WhatBearsNoVatReadsAsOnAWholeBill) {
    constexpr uint16_t wine = 507;
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CPluCursor>(wine, [](auto& item) { item.TaxFree = 1; }); });
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        for (int part = 0; part < 2; part++) till.TouchText("Receipt");
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Receipts, "No Tax EUR                          17,00"), 2);
        till.Do([] {
            const StatFile documents(CSetupList::Of(false).Folder, StatKind::Document);
            EXPECT_EQ(documents.Row(Serving::Receipt, 0).Amount(DocumentUntaxed), 3400);
        });
    });
}

// One amount of 1.00 is keyed before the bill is shared and one on a share. Both are paid out in
// cash, so the drawer has 2.00 less than was paid; it must not lose the first one again with each
// part.
TEST(PartPayment, WhatGuestsHaveWonLeavesTheDrawerOnce) {
    constexpr int32_t won = 100;
    TillFolder().Run([](Till& till) {
        till.Do(Serving::WinningsPayWithCard);
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino", "2");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("2");
        till.TouchKey(Command::Store);
        till.Type("100");
        till.TouchKey(Command::Payment, Serving::Card);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        const int32_t paid = Books_Of(till).Paid;
        till.Do([&] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, paid - 2 * won); });
    });
}

// The card has paid all 19.50 before the bill is shared in three. Nothing is due, so one receipt
// closes the table and no guest is asked for 6.50.
TEST(PartPayment, NobodyPaysAgainWhatACardHasPaid) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        PayAConfitAhead(till, waiter);
        waiter.OpenTable("5");
        waiter.Type("3");
        till.TouchKey(Command::Store);
        till.TouchText("Receipt");
        EXPECT_FALSE(IsOpen(till));
        Books_Of(till).ExpectTotals({1950});
    });
}

// The voucher is worth 35.00 and the share 30.00. The 5.00 too much are sold as a ticket for the
// next bill, so the first document comes to 35.00.
TEST(PartPayment, WhatLowersTheNextBillIsSoldWithThisOne) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BonusTicket = 1; });
        Serving waiter(till);
        AskForTheBill(till, waiter, "2"); // 30.00 each
        waiter.Type("100");
        // The 1.00 in cash is no longer needed once the voucher covers the share. It is given back
        // and stands on the receipt as change.
        till.TouchText("Cash"); // which goes back
        till.Type("$" + VoucherCode(1, 3500, 1) + "\r");
        till.TouchText("Receipt");
        till.TouchText("Receipt");
        const Books books = Books_Of(till);
        books.ExpectTotals({3500, 3000});
        EXPECT_NE(books.Receipts.at(0).find("RENDU:    1,00"), std::string::npos) << books.Receipts[0];
        till.Do([] {
            // Only the second share brings cash. The reports have 60.00 of dishes and 5.00 for the
            // ticket.
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, 3000);
            EXPECT_EQ(SoldByTheReports(), 6500);
            const StatFile taxes(CSetupList::Of(false).Folder, StatKind::Tax);
            int32_t taxed = 0;
            // The tax rows have the taxed amount in their quantity, and the ticket must be in it,
            // or the taxes would not agree with what was sold.
            for (const StatRow& row : taxes.Rows(0)) taxed += row.Quantity();
            EXPECT_EQ(taxed, 6500);
        });
    });
}

TEST(PartPayment, WhereCentsAreRoundedTheReportsTellWhatEachGuestPaid) {
    for (const bool isCashKeyed : {false, true}) {
        TillFolder().Run([=](Till& till) {
            till.Do([] { SetupEdit()->Country = Region::Australia; });
            Serving waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Noisette", "3");
            till.TouchKey(Command::Done);
            waiter.OpenTable("5");
            waiter.Type("4");
            till.TouchKey(Command::Store);
            for (int guest = 0; guest < 4; guest++) {
                if (isCashKeyed) till.TouchKey(Command::Payment, Serving::Cash);
                till.TouchText("Receipt");
            }
            const Books books = Books_Of(till);
            books.ExpectTotals({160, 155, 160, 155});
            EXPECT_NE(books.Receipts.at(0).find("Rounding +                 0,02"), std::string::npos)
                << books.Receipts[0];
            till.Do([] {
                EXPECT_EQ(SoldByTheReports(), 630);
                EXPECT_EQ(NF525_TotalSince(ReportPeriod::Day), 630);
            });
        });
    }
}

// Reads the record before it changes one field and writes it back, so that what else is stored of
// the restaurant stays as it was.
void ShopPrintsPreBills(Till& till, bool on) {
    till.Do([=] {
        NfRestaurantData shop{};
        EXPECT_TRUE(NF525_ReadRestaurantData(shop));
        shop.PrintsNotes = on;
        EXPECT_TRUE(NF525_WriteRestaurantData(shop));
    });
}

// A pre-bill can be asked for while a share is on the screen. Where the shop prints none, the till
// shows a box and no paper comes; where it does, the stored table is marked as provisional.
TEST(PartPayment, WhoHasSeenHisShareKnowsWhatTheTableOwes) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        ShopPrintsPreBills(till, false);
        waiter.Post(Command::Document, Serving::PreBill);
        till.Answer(true);
        EXPECT_TRUE(Books_Of(till).Receipts.empty());
        ShopPrintsPreBills(till, true);
        waiter.Post(Command::Document, Serving::PreBill);
        EXPECT_EQ(Books_Of(till).Receipts.size(), 1u);
        EXPECT_TRUE(Table_Stored(till, 5).value_or(TrackHeader{}).Provisional);
    });
}

// A payment that was keyed but not closed with a receipt is no share that was paid. After Back the
// table is whole again, and the receipt is one of 60.00.
TEST(PartPayment, ABillOfWhichNothingWasPaidIsClosedAsUsual) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        AskForTheBill(till, waiter, "2");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchButton(Back);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({6000});
    });
}

// The second and third guest have still to pay when the power goes.
void ShareOnlyTheWine(Till& till) {
    Serving waiter(till);
    waiter.OpenTable("5");
    waiter.Sell("Mains", "Entrec");
    waiter.Sell("Wines", "Chablis 75");
    till.TouchKey(Command::Done);
    // Waits until the stored table has its 60.00, as on a client this may take a while. It has no
    // limit, so any other total would keep the test here.
    for (const int32_t bill = 6000; Table_Total(till, 5) != bill;) continue;
    waiter.OpenTable("5");
    till.TouchKey(Command::Store);
    // Only the wine is moved away, and the 26.00 stay with the table. Two more parts then make
    // three shares of the 34.00.
    till.TouchText("Chablis");
    till.TouchButton(SplitKeys::MoveToPart);
    till.TouchKey(Command::Store);
    till.TouchKey(Command::Track, MoreParts);
    till.TouchKey(Command::Track, MoreParts);
    till.TouchText("Receipt");
    EXPECT_TRUE(till.Shows("2/3"));
}

// Expects the till to come back to the payment screen with the third share, without the table
// being opened. After the receipt no row may be left, as the bill in hand has been paid in full.
void CollectTheLastShare(Till& till) {
    till.Type("1234\r");
    ASSERT_EQ(till.Screen(), Screens::Payment);
    EXPECT_TRUE(till.Shows("3/3"));
    till.TouchText("Receipt");
    EXPECT_EQ(till.Screen(), Screens::Sales);
    EXPECT_EQ(till.Records().Bill.RowCount, 0);
}

// The three shares come to the 34.00 of the wine, the main course is still open with 26.00, and
// the statistics count one bill and not three.
void ExpectWinePaid(Till& till) {
    const Books books = Books_Of(till);
    EXPECT_EQ(books.Signed.size(), 3u);
    EXPECT_EQ(books.Paid, 3400);
    EXPECT_EQ(Staff::TimesOn(books.Receipts, "Counter"), 0) << "they all sat at a table";
    till.Do([] {
        EXPECT_EQ(TrackIndex_Totals(AllKinds).Total, 2600);
        EXPECT_EQ(Counted(StatOf(1, WaiterItem::FirstTrack)), "1 x 3400");
    });
}

// The wine's rows have left their table, so opening table 5 would not bring them back. What is
// still to be paid has to be found again by itself at the next start.
TEST(PartPayment, SharesOfRowsThatLeftTheirTableOutliveThePower) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        ShareOnlyTheWine(till);
        till.TouchText("Receipt");
        // This signal can't be caught, so no destructor runs and nothing is flushed. What the
        // second run finds was written before.
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        CollectTheLastShare(till);
        ExpectWinePaid(till);
    });
}

// The same on a client that is linked to a server. It is started again and must have its link
// before the last share is paid, and the books are then read on the server.
TEST(PartPayment, SharesOfRowsThatLeftTheirTableOutliveAClient) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        ShareOnlyTheWine(till);
        till.TouchText("Receipt");
    });
    shop.Client.Kill();
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) { CollectTheLastShare(till); });
    shop.Server.Do([](Till& till) { ExpectWinePaid(till); });
}

TEST(PartPayment, AGuestSeesTheForeignMoneyThatHeCountsOut) {
    // The rate is in thousandths: 20.00 * 1.080 = 21.60. The second one makes a product of
    // 400'000'000'000 on the way, which doesn't fit in 32 bits, while the result does.
    const std::pair<uint32_t, const char*> cases[] = {{1080, "21,60"}, {200'000'000, "4000000,00"}}; // for 20,00
    for (const auto& [rate, counted] : cases) {
        TillFolder().Run([&](Till& till) {
            till.Do([&] { ForeignMoney_ForCards(rate); });
            Serving waiter(till);
            AskForTheBill(till, waiter, "3");
            till.TouchText("Card");
            EXPECT_TRUE(till.Shows(counted));
        });
    }
}

// At the counter, each for himself; the kitchen hears of every dish once.
void ServeFirstSeat(Till& till) {
    // Sets the document that closes a seat, sells a coffee of 2.10 and touches Seat twice: first
    // to serve by seats, then to close this one. The bill stays open for the next guest, with the
    // paid row still on it.
    till.Do([] {
        SetupRecord setup = ::Setup();
        setup.BistrotDocument = Serving::Receipt;
        Setup_Use(setup);
    });
    Serving waiter(till);
    till.TouchText("Noisette");
    waiter.Function(Command::Seat); // from now on
    till.TouchKey(Command::Seat);
}

void ServeLastSeat(Till& till) {
    // A reference to the till's own record, so each check below reads what the touches before it
    // have done.
    const TrackRecord& bill = till.Records().Bill;
    till.TouchKey(Command::LinkPage);
    till.TouchText("Cappuccino");
    // The 2.10 of the first guest are on the same bill but not in this total.
    EXPECT_EQ(bill.RunningTotal, 420);
    till.TouchKey(Command::Document, Serving::Receipt);
    EXPECT_FALSE(till.HasBox());
    // No seat and no row are left: the document of the last guest ends the whole bill.
    EXPECT_EQ(bill.SeatFilter + bill.RowCount, 0);
}

void PayOneAfterTheOther(Till& till) {
    ServeFirstSeat(till);
    ServeLastSeat(till);
}

// Each guest has his own total, and each drink was ordered once. A second order of the first drink
// would mean that the paid row had gone out again with the next seat.
void ExpectBothServed(Till& till) {
    const Books books = Books_Of(till);
    books.ExpectTotals({210, 420});
    EXPECT_EQ(Staff::TimesOn(books.Bar, "Noisette"), 1);
    EXPECT_EQ(Staff::TimesOn(books.Bar, "Cappuccino"), 1);
}

TEST(SeatBills, WhatOneHasPaidIsNotSoldAgainWhileTheNextIsServed) {
    TillFolder().Run([](Till& till) {
        ServeFirstSeat(till);
        till.TouchKey(Command::LinkPage);
        till.TouchText("Cappuccino");
        Serving(till).Function(Command::Quit);
        // The waiter leaves with an open bill of which 2.10 are paid. Counting all rows would give
        // 630 and sell the first coffee twice.
        till.Do([] { EXPECT_EQ(SoldOnOpenBills(false)[1], 420); });
    });
}

// The last receipt fails for want of paper, so the bill stays open. The attempt must not turn it
// back into a bill of all seats.
TEST(SeatBills, WhoHasPaidOwesNothingWhenTheLastReceiptFails) {
    TillFolder().Run([](Till& till) {
        ServeFirstSeat(till);
        till.TouchKey(Command::LinkPage);
        till.TouchText("Cappuccino");
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper end";
        till.TouchKey(Command::Document, Serving::Receipt);
        till.Answer(true);
        Serving(till).Function(Command::Quit);
        till.Do([] { EXPECT_EQ(SoldOnOpenBills(false)[1], 420); });
    });
}

// Each voucher pays more than the drink: 10.00 for 2.10 and 5.00 for 4.20. What is too much has to
// be booked with its own seat, and the last guest, who pays in cash, may not add a third tip.
TEST(SeatBills, WhatOneGivesTooMuchIsNoTipOfTheNext) {
    TillFolder().Run([](Till& till) {
        ServeFirstSeat(till);
        const auto paysWithVoucher = [&](const char* drink, std::string_view voucher) {
            till.TouchKey(Command::LinkPage);
            till.TouchText(drink);
            till.Type(voucher);
            till.TouchKey(Command::MealVoucher);
            // The page with the Seat key is opened again, as the drink was touched on another
            // page.
            till.TouchKey(Command::LinkPage, Serving::Functions);
            till.TouchKey(Command::Seat);
        };
        paysWithVoucher("Noisette", "1000");
        paysWithVoucher("Cappuccino", "500");
        ServeLastSeat(till);
        till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::Tips)), "2 x 870"); }); // 7.90 and 0.80
    });
}

TEST(SeatBills, WhatACardPaysTooMuchGoesBackToAGuestWhoWantsIt) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        till.TouchText("Noisette");
        waiter.Function(Command::Seat);
        waiter.Type("500");
        waiter.Post(Command::Payment, Serving::Card);
        // With no amount typed before it, this key gives back what the card has paid too much:
        // 5.00 - 2.10 = 2.90 leave the drawer, and nothing came in as cash.
        waiter.Post(Command::Tips);
        waiter.Post(Command::Seat);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 210 - 500); });
    });
}

// Cash is keyed for the first drink, and another one is ordered before the seat is closed. The
// change has to be worked out again at the end: 50.00 - 2.10 - 4.20 = 43.70.
TEST(SeatBills, WhoOrdersMoreAfterHeHasPaidGetsHisChange) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        till.TouchText("Noisette");
        waiter.Function(Command::Seat);
        waiter.Type("5000");
        waiter.Post(Command::Payment, Serving::Cash);
        waiter.Post(Command::Item, 105);
        waiter.Post(Command::Document, Serving::Receipt);
        EXPECT_EQ(till.Records().Event.ClosedChange, 5000 - 210 - 420);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Receipts.size(), 1u);
        EXPECT_NE(books.Receipts[0].find("43,70"), std::string::npos) << books.Receipts[0];
    });
}

// Two customers are tried on the same drink. The first has 5 %, 4.20 - 0.21 = 3.99; when the
// second takes his place the full 4.20 must be back.
TEST(SeatBills, ADiscountGoesWithTheGuestWhoHadIt) {
    TillFolder().Run([](Till& till) {
        ServeFirstSeat(till);
        till.TouchKey(Command::LinkPage);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::LinkPage, Serving::Functions);
        for (const auto& [customer, total] : {std::pair("12", 399), std::pair("11", 420)}) {
            till.Type(customer);
            till.TouchKey(Command::Customer);
            EXPECT_EQ(till.Records().Bill.RunningTotal, total);
        }
    });
}

// With this box ticked the till asks for a name when a document is made for the company, and the
// tests type it right after the key.
void AskWhoEatsFor(uint16_t number) {
    ChangeRecord<CCustomerCursor>(number, [](auto& company) { company.TickBox16 = 1; });
}

// The name is given with the pre-bill, before the table is shared. The first part keeps it, and a
// third hit would be on the receipt of the other guest.
TEST(PartPayment, WhoEatsForHisCompanyIsNotNamedToTheOthers) {
    TillFolder().Run([](Till& till) {
        till.Do([] { AskWhoEatsFor(12); });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Wines", "Chablis 75");
        waiter.Function("12", Command::Customer);
        till.TouchKey(Command::Document, Serving::PreBill);
        till.Type("petit\r");
        waiter.OpenTable("5");
        waiter.Type("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Receipts, "petit"), 2) << "on the pre-bill, and on his part";
    });
}

TEST(SeatBills, WhoEatsForHisCompanyIsNotNamedToTheNext) {
    TillFolder().Run([](Till& till) {
        till.Do([] { AskWhoEatsFor(12); });
        ServeFirstSeat(till);
        till.TouchKey(Command::LinkPage);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::LinkPage, Serving::Functions);
        till.Type("12");
        till.TouchKey(Command::Customer);
        // Closing the seat needs the name, so it is typed here. The next guest has no customer,
        // and his receipt must neither ask for the name nor show it.
        till.TouchKey(Command::Seat);
        till.Type("petit\r");
        ServeLastSeat(till);
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Receipts, "petit"), 1);
    });
}

// The first guest has paid a tart and the second orders a starter, a main course and a tart. Two
// tarts are on the bill, and the menu has to take the one that isn't paid yet; the total is that
// of the second guest alone.
TEST(SeatBills, APaidDishIsInNoMenuOfTheNext) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BistrotDocument = Serving::Receipt; });
        Serving waiter(till);
        constexpr uint16_t terrine = 702, confit = 804, tart = 1101;
        waiter.Post(Command::Item, tart);
        // The first touch begins to serve by seats, the second closes the one with the tart.
        for (int touch = 0; touch < 2; touch++) waiter.Post(Command::Seat);
        for (const uint16_t item : {terrine, confit, tart}) waiter.Post(Command::Item, item);
        waiter.Post(Command::Quantity);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
    });
}

TEST(SeatBills, EndWithADocumentKey) {
    TillFolder().Run([](Till& till) {
        PayOneAfterTheOther(till);
        ExpectBothServed(till);
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Receipts, "By guest 1001"), 2);
    });
}

// The client is done before the server has heard of it all, so the test waits until no bill of
// this kind is left there. Reading the books sooner might miss the second receipt.
TEST(SeatBills, OfAClientEndOnTheServerToo) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) { PayOneAfterTheOther(till); });
    shop.Server.Until([] { return TrackIndex_CollectKinds(1 << HotelKind).empty(); });
    shop.Server.Do([](Till& till) { ExpectBothServed(till); });
}

// A till stops when its only guest has paid and nobody has ended the bill. At the next start
// nothing is due on it, so it has to close by itself, on the client as on the server.
TEST(SeatBills, EndWhenTheirTillIsBackAndAllHadPaid) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Client, &shop.Server}) {
        till->Do([](Till& at) { ServeFirstSeat(at); });
        till->Kill();
        till->Start();
        // The client is the one that looks for the link, also after a restart of the server.
        Staff::WaitForLink(shop.Client);
        shop.Server.Until([] { return TrackIndex_CollectKinds(1 << HotelKind).empty(); });
    }
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        // One coffee from each of the two tills, paid once and sent to the bar once.
        books.ExpectTotals({210, 210});
        EXPECT_EQ(Staff::TimesOn(books.Bar, "Noisette"), 2);
    });
}

// The server stops between the payment of a seat and its end, while the client still believes that
// the seat is open. Touching Seat again must then make no second receipt of 2.10.
TEST(SeatBills, OutliveTheirServerAndNoSeatPaysTwice) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        ServeFirstSeat(till);
        till.Do([&] { // as if it had not heard that the seat was booked
            TrackRecord& bill = till.Records().Bill;
            // The client is put back to the first seat. The total has to be worked out again, as
            // it depends on the seat that is served.
            bill.SeatFilter = bill.SplitCounter = 1;
            Track_Recompute(bill);
        });
    });
    shop.Server.Until([] { // and the server was not through with the kitchen
        const auto open = TrackIndex_CollectKinds(1 << HotelKind);
        TrackRecord bill{};
        // False makes the server try again, as the bill may not have arrived yet. The test for
        // empty comes first, or open[0] would be read from an empty list.
        if (open.empty() || !Track_Load(HotelKind, open[0].Number, bill)) return false;
        bill.OnServer = 1;
        return Track_Save(HotelKind, bill.Number, bill);
    });
    shop.Server.Kill();
    shop.Server.Start();
    Staff::WaitForLink(shop.Client);
    // The bill must have outlived the restart: the second guest has still to order and pay on it.
    shop.Server.Do([](Till& till) { till.Do([] { EXPECT_EQ(TrackIndex_Count(HotelKind), 1); }); });
    shop.Client.Do([](Till& till) {
        // For the server this seat is paid, so the key just leads on to the next one.
        till.TouchKey(Command::Seat);
        ServeLastSeat(till);
    });
    shop.Server.Until([] { return TrackIndex_CollectKinds(1 << HotelKind).empty(); });
    shop.Server.Do([](Till& till) { ExpectBothServed(till); });
}

} // namespace
