// Customers, their accounts and cards, and the cash in the drawer, as a waiter meets them.
#include "data/records/Customers.h"
#include "FullDisk.h"
#include "core/file/TextFile.h"
#include "customers/accounts/AccountDesk.h"
#include "customers/cash/CashMovements.h"
#include "customers/staff/Attendance.h"
#include "customers/staff/CashDeclaration.h"
#include "data/accounts/Accounts.h"
#include "data/cards/CardBalances.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "history/Cancellation.h"
#include "link/protocol/BookCommands.h"
#include "reports/Books.h"
#include "reports/WaiterLog.h"
#include "till/Books.h"
#include "till/CustomerDesk.h"
#include "till/SettingsHand.h"
#include "till/Technician.h"
#include "till/link/LinkedTills.h"
#include "till/link/Staff.h"
#include "zones/CashDeclarationZones.h"
#include "zones/CashInOutZones.h"
#include "zones/CashReportZones.h"
#include "zones/CustomerAccountZones.h"
#include "zones/ListSelectionZones.h"
#include "zones/ReportMenuZones.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"
#include "zones/WaiterPaymentsZones.h"

#include <fstream>

namespace {

// OnAccount is a document number, Moreau and Aubert are customers, PrepaidCard is a card. The
// numbers count in separate tables, so equal values have nothing to do with each other; the points
// card with the number 12 is written as a plain 12 in the tests below.
constexpr uint16_t OnAccount = 12, Moreau = 11, Aubert = 12, PrepaidCard = 11;
// Button numbers for TouchButton on the customer chooser. Names without a value count on from the
// one before: NewCustomer is 7, ByTelephone 8, Account 11, Choose 12 and ByName 13. A name put in
// between would shift those after it.
enum ChooserKey : uint16_t { LetterColumn = 6, NewCustomer, ByTelephone, EditCustomer = 10, Account, Choose, ByName };
// Places on the customer's form, which is touched by position and not by button number. They must
// move along with its layout.
constexpr Point NameField{500, 130}, DiscountField{500, 375}, TaxCodeField{860, 375}, CountryField{770, 300},
    Save{850, 730};

// Looks through the whole list of receipts, not just the last one. A text that stood on an earlier
// sheet satisfies it too, so look for something that the step before cannot have printed.
bool Printed(Till& till, std::string_view text) {
    return std::ranges::any_of(Books_Of(till).Receipts, [&](auto& sheet) { return sheet.find(text) != sheet.npos; });
}

// The three ways to a customer are taken one after the other in the same chooser. Only the last
// ends with Choose, and that is what puts the customer on the bill.
TEST(Customers, AreFoundByLetterNameAndTelephone) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Customer);
        // Berger must be out of sight at first. Otherwise his appearance after the letter key
        // would prove nothing.
        EXPECT_TRUE(till.Shows("Atelier Moreau") && !till.Shows("Berger Paul"));
        till.TouchText("ABC");
        till.TouchText("Berger Paul");
        EXPECT_TRUE(till.Shows("0655667788") && till.Shows("70010011"));
        KeepPicture(till, "customer-chooser");
        till.TouchButton(ByName);
        till.Type("mair\r");
        EXPECT_TRUE(till.Shows("Mairie du 3e"));
        till.TouchButton(ByTelephone);
        till.Type("0611223344\r");
        till.TouchButton(Choose);
        EXPECT_EQ(till.Records().Bill.Customer, Aubert);
    });
}

// One folder is used for two runs, so the second starts with what the first has stored. Other
// tests create their folder in the same statement as the run and keep nothing.
TEST(Customers, ANewOneIsThereTheNextDay) {
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Customer);
        till.TouchButton(NewCustomer);
        till.TouchAt(Save);
        EXPECT_TRUE(till.Shows("needs: NAME")) << "or all that was typed would be lost";
        till.Answer(true);
        till.Type("nana\r"); // into no field: the next one would take it
        till.TouchAt(NameField);
        till.Type("zola emile\r");
        till.TouchAt(DiscountField);
        till.Type("10\r");
        till.TouchAt(TaxCodeField);
        till.Type("$12345678200010\r"); // scanned from his card
        till.TouchAt(CountryField);
        KeepPicture(till, "customer-country");
        till.TouchText("France");
        till.TouchButton(100);
        KeepPicture(till, "customer-editor");
        till.TouchAt(Save);
        // Saving a new customer puts him on the current bill too, without a touch on Choose.
        EXPECT_NE(till.Records().Bill.Customer, 0);
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Customer);
        till.TouchText("YZ~");
        till.TouchText("zola emile");
        EXPECT_TRUE(till.Shows("10,00"));
        till.TouchButton(EditCustomer);
        EXPECT_TRUE(till.Shows("FR"));
        EXPECT_TRUE(till.Shows("12345678200010"));
        EXPECT_TRUE(till.Shows("By item")) << "he pays VAT like everybody";
        EXPECT_FALSE(till.Shows("XXXXXXX")) << "an Italian address, on a French till";
    });
}

// Two sources of the number are tried: the company's record for an invoice, and a code scanned for
// a receipt that bears a name. Each receipt is then printed once more, as the copy has to bear the
// same line.
TEST(Customers, ACompanysInvoiceBearsItsVatNumber) {
    constexpr uint16_t invoice = 3;
    TillFolder().Run([=](Till& till) {
        till.Do([] {
            CCustomerCursor company;
            ASSERT_TRUE(company.Read(Moreau));
            Stringx("FR83404833048").CopyTo(company.Record.VatCode1, '\0');
            EXPECT_TRUE(company.Write());
        });
        Serving clerk(till);
        clerk.Sell("Coffee", "Noisette");
        clerk.Function(Command::Document, invoice);
        till.Answer(true);
        till.TouchText("Atelier Moreau");
        till.TouchButton(Choose);
        EXPECT_TRUE(Printed(till, "FR83404833048"));
        for (const std::string named :
             {"Vat Code 1: RSSMRA80A01L219M", "Vat Code 2: 83404833048", "Vat Code 2: FR83404833048"}) {
            clerk.Sell("Coffee", "Noisette");
            clerk.Function(Command::NamedReceipt);
            // What is scanned is the part after the last space of the expected line: "Vat Code 2:
            // 83404833048" is scanned as 83404833048. The till itself has to choose between code 1
            // and code 2, with or without the country's letters.
            till.Type("$" + named.substr(named.rfind(' ') + 1) + "\r"); // scanned from his card
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_TRUE(Printed(till, named)) << "nor does a receipt forget who it is for";
            clerk.Post(Command::KitchenReprint, 1);
            const std::string copy = Books_Of(till).Receipts.back();
            // The search starts at the word that marks the copy, so a name above it does not
            // count. If the word is missing, find starts at npos and fails as well.
            EXPECT_NE(copy.find(named, copy.find("Duplicata")), std::string::npos) << copy;
        }
        clerk.Function(Command::Document, invoice);
        Expect(till, "nothing to pay"); // the next guest isn't taken for whoever asks after the receipt
    });
}

// Every free record is written until FindFree has no more, so the table is full before the till is
// asked for a new customer. The message must come as soon as the button is touched, not after the
// form has been filled in.
TEST(Customers, WhoFindsNoRoomForANewOneReadsWhy) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            const StoreBatch batch;
            for (CCustomerCursor guest; guest.FindFree();) guest.Write();
        });
        till.Type("1234\r");
        Function(till, Command::Customer);
        till.TouchButton(NewCustomer);
        EXPECT_TRUE(till.Shows("The memory is full"));
    });
}

// First while he stands in the list, then while his data are open.
TEST(Customers, WhatAnotherTillChangesMeanwhileStays) {
    // Stands for the other till: it stores a discount in hundredths of a percent, 300 for 3,00,
    // while this till is at work. Being static, it can be used in the lambdas below without a
    // capture.
    static constexpr auto takeDiscount = [](uint16_t hundredths) {
        auto aubert = Stored<CustomerRecord>(Aubert);
        aubert.Discount = hundredths;
        EXPECT_TRUE(MasterEdit<CustomerRecord>::Store(Aubert, aubert));
    };
    TillFolder().Run([](Till& till) {
        // Reads the stored record, not the screen, and compares the end of the name, because the
        // typed text begins with a space and is the last part of it.
        const auto is = [&](std::string_view name, uint16_t discount) {
            till.Do([=] {
                const auto aubert = Stored<CustomerRecord>(Aubert);
                EXPECT_TRUE(Text(aubert.FullName).View().ends_with(name)) << aubert.FullName;
                EXPECT_EQ(aubert.Discount, discount);
            });
        };
        const auto rename = [&](const char* name) {
            till.TouchButton(EditCustomer);
            till.TouchAt(NameField);
            till.Type(std::string(name) + '\r');
        };
        till.Type("1234\r");
        Function(till, Command::Customer);
        till.TouchButton(ByTelephone);
        till.Type("0611223344\r");
        // The discount changes before the form is opened. The form has to read the record afresh,
        // for a copy kept since the search would write the old discount back on saving.
        till.Do([] { takeDiscount(300); });
        rename(" ET FILS");
        till.TouchAt(Save);
        is(" ET FILS", 300);
        rename(" SARL");
        // This time the form is already open, so saving it would undo the 700. The till refuses,
        // then shows 7,00, and the stored name still ends as after the first save: the second name
        // is not written.
        till.Do([] { takeDiscount(700); });
        till.TouchAt(Save);
        EXPECT_TRUE(till.Shows("another till has changed it"));
        till.Answer(true);
        EXPECT_TRUE(till.Shows("7,00"));
        is(" ET FILS", 700);
    });
}

// The waiter gets the right to create customers and no more. A discount, or a tax setting that
// works like one, needs a further right, but a customer without either can be saved.
TEST(Customers, WhoMayGiveNoDiscountTypesNoneForARegular) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CWaiterCursor>(3, [](auto& lea) { lea.CreateCustomer = 1; }); });
        till.Type("3333\r");
        Function(till, Command::Customer);
        till.TouchButton(NewCustomer);
        till.TouchAt(NameField);
        till.Type("zola emile\r");
        till.TouchAt(DiscountField);
        EXPECT_TRUE(till.Shows("Léa (needs: Discount/Surcharge)"));
        till.Answer(true);
        // Set just before the second touch, because the rate becomes a matter of rights when
        // prices are without tax.
        till.Do([] { SetupEdit()->TaxExcluded = 1; }); // a lower rate is a lower price, then
        till.TouchButton(21);
        EXPECT_TRUE(till.Shows("Léa (needs: Discount/Surcharge)"));
        till.Answer(true);
        till.TouchAt(Save);
        EXPECT_NE(till.Records().Bill.Customer, 0);
    });
}

// The points are promised when the card is entered and checked again when the bill is closed. In
// between they may be spent elsewhere, and then nothing may be signed. Cancelling the receipt
// gives the points back.
TEST(Customers, AFidelityCardIsOfferedForItsCode) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Café crème");
        till.Do([] { Card_AddPoints(12, 2); });
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchDigits("07002022");
        Function(till, Command::Customer);
        EXPECT_TRUE(till.Shows("Discount : 2,00"));
        KeepPicture(till, "fidelity");
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.Customer, Aubert);
        EXPECT_EQ(till.Records().Bill.PromotionCard, 12);
        Function(till, Command::Document, 1);
        EXPECT_TRUE(till.Shows("2,00"));
        // The points go while the question is still open, after the till has offered them and
        // before the guest agrees. That is why the answer comes after this step.
        till.Do([] { Card_AddPoints(12, -2); }); // his wife pays at another till
        till.Answer(true);
        EXPECT_TRUE(till.Shows("Check the payments"));
        till.Answer(true);
        EXPECT_TRUE(Books_Of(till).Signed.empty());
        till.Do([] { Card_AddPoints(12, 2); });
        Function(till, Command::Document, 1);
        till.Answer(true);
        EXPECT_EQ(Books_Of(till).Signed.size(), 1u);
        till.Do([] {
            // The item costs 3,80 and this customer has 5 % off, which makes 3,61. Less the 2,00
            // for the points, 1,61 is left to be paid in cash.
            EXPECT_EQ(Counted(StatOf(StatKind::Payment, PaymentCash)), "1 x 161");
            EXPECT_EQ(Card_Balance(12).value_or(CardBalance{}).Points, 0) << "they are spent";
            const DocumentId receipt{1, 1, 1};
            EXPECT_TRUE(
                Journal_FindAndApply(Journal::Main, receipt, {.Action = DocumentAction::Cancel, .Cancel = {1}}));
            EXPECT_EQ(Card_Balance(12).value_or(CardBalance{}).Points, 2) << "they come back with the money";
        });
    });
}

// The question comes at the first payment, or at the receipt if nothing was paid before. The first
// sale has two part payments of 1,00 and is asked at the first of them alone. Two sales without
// payments follow, to show that a refusal holds for one sale and is not carried over to the next.
TEST(Customers, WhoKeepsHisPointsIsAskedOnceForEachSale) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.Do([] { Card_AddPoints(12, 2); });
        size_t sales = 0;
        for (const int payments : {2, 0, 0}) {
            till.TouchText("Café crème");
            till.Type("$07002022\r");
            for (int i = 0; i < payments; i++) {
                till.TouchDigits("100");
                till.TouchKey(Command::Payment, 1);
                EXPECT_EQ(till.HasBox(), i == 0);
                if (till.HasBox()) till.Answer(false);
            }
            till.TouchKey(Command::Document, 1);
            EXPECT_EQ(till.HasBox(), payments == 0);
            if (till.HasBox()) till.Answer(false);
            // The count goes up by one in each round, so a refusal of the points must not keep the
            // sale itself from being signed.
            EXPECT_EQ(Books_Of(till).Signed.size(), ++sales);
        }
    });
}

// Berger gets Aubert's number as his second telephone. The number then fits two customers, and the
// till has to let the waiter choose instead of taking the first.
TEST(Customers, WhoSharesATelephoneIsAskedFor) {
    static constexpr uint16_t Berger = 13;
    constexpr const char* number = "0611223344"; // of Aubert
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CCustomerCursor berger;
            EXPECT_TRUE(berger.Read(Berger));
            strcpy(berger.Record.Telephone2, number);
            EXPECT_TRUE(MasterEdit<CustomerRecord>::Store(Berger, berger.Record));
        });
        till.Type("1234\r");
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchDigits(number);
        Function(till, Command::Customer);
        // Giving up the list is not the same as finding nobody, so no message may follow.
        till.TouchButton(ListSelectionZones::Cancel);
        EXPECT_FALSE(till.HasBox()) << "nobody is missing";
        till.TouchDigits(number);
        Function(till, Command::Customer);
        till.TouchText("Berger Paul");
        till.TouchButton(ListSelectionZones::Ok);
        EXPECT_EQ(+till.Records().Bill.Customer, Berger);

        till.TouchDigits("0");
        Function(till, Command::Customer);
        Function(till, Command::Customer);
        till.TouchButton(ByTelephone);
        // The search inside the chooser has to find both as well: Berger is shown, Aubert can be
        // touched and chosen.
        till.Type(std::string(number) + '\r');
        EXPECT_TRUE(till.Shows("Berger Paul"));
        till.TouchText("Aubert");
        till.TouchButton(Choose);
        EXPECT_EQ(+till.Records().Bill.Customer, Aubert);

        till.TouchDigits("0699887766");
        Function(till, Command::Customer);
        EXPECT_TRUE(till.Shows("#0699887766")) << "whoever calls for the first time";
    });
}

// The card is found by its code and then disabled. After that the code must neither offer a
// discount nor put the holder on the bill, and the holder's entry must no longer show it.
TEST(Customers, ALostCardNamesNobodyAndIsNotAmongThoseOfItsHolder) {
    constexpr const char* code = "07002022";
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CCardCursor lost;
            EXPECT_EQ(lost.FindByCode(code), 12);
            lost.Record.Disabled = 1;
            EXPECT_TRUE(lost.Write());
        });
        till.Type("1234\r");
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchDigits(code);
        Function(till, Command::Customer);
        EXPECT_FALSE(till.Shows("Discount : "));
        // A message may or may not come here. It is answered if there is one, so that it does not
        // take the touches that follow.
        if (till.HasBox()) till.Answer(true);
        EXPECT_EQ(+till.Records().Bill.Customer, 0);
        till.TouchKey(Command::Clear);
        Function(till, Command::Customer);
        till.TouchText("Aubert");
        EXPECT_FALSE(till.Shows(code));
    });
}

// Shared by a till alone, a client and a server's own till. Two sales of 3,80 and 2,10 go on the
// account, which makes a debt of 5,90; one of them is then paid, so -2,10 is left. Tests that look
// at the balance afterwards rely on exactly -210.
void ChargeAndSettle(Till& till) {
    till.Type("1234\r");
    for (const char* item : {"Café crème", "Noisette"}) {
        // The second item may be on another page of keys, so the page is turned if it is out of
        // sight.
        if (!till.Shows(item)) till.TouchKey(Command::LinkPage);
        till.TouchText(item);
        Function(till, Command::Customer);
        till.TouchText("Atelier Moreau");
        till.TouchButton(Choose);
        Function(till, Command::Document, OnAccount);
    }
    Books_Of(till);

    Function(till, Command::Customer);
    till.TouchText("Atelier Moreau");
    EXPECT_TRUE(till.Shows("-5,90"));
    till.TouchButton(Account);
    ASSERT_EQ(till.Screen(), Screens::CustomerAccount);
    till.TouchButton(216);
    EXPECT_TRUE(till.Shows("1 x Noisette"));
    KeepPicture(till, "account-statement");
    till.TouchButton(3);
    till.Answer(true);
    EXPECT_TRUE(Printed(till, "Outstanding Balance"));
    till.TouchButton(240);

    till.TouchAt({500, 60});
    EXPECT_TRUE(till.Shows("3,80"));
    KeepPicture(till, "account");
    TouchKeys(till, "170");
    EXPECT_TRUE(till.Shows("1,70")) << "a part of the bill is typed in its place";
    // Touched twice, the line drops the 1,70 and takes its full 3,80 again. The rest shows it:
    // 5,90 - 3,80 = 2,10, while 1,70 would have left 4,20.
    for (int touch = 0; touch < 2; touch++) till.TouchAt({500, 60});
    till.TouchButton(0xFFFF);
    till.TouchText("Cheque");
    KeepPicture(till, "account-payments");
    // The question may already be there after the cheque. The button is touched only if it is not,
    // since a touch while a box is open would go to the box.
    if (!till.HasBox()) till.TouchButton(6);
    till.Answer(true);
    EXPECT_TRUE(till.Shows("2,10") && Printed(till, "EUR -2,10"));
    KeepPicture(till, "account-paid");
    till.Touch(CustomerAccountZones::Back);
    EXPECT_EQ(till.Screen(), Screens::Sales);
}

TEST(Customers, AnAccountIsChargedReadAndSettled) { TillFolder().Run(ChargeAndSettle); }

// The card scanned in answer to the question belongs to the sale being closed. The first
// Cappuccino gets 5 % off, 420 - 21 = 399, and goes on his account; the second must cost the full
// 420 again, as nobody is on its bill.
TEST(Customers, WhoScansHisCardWhenHeIsAskedForHasThisSaleOnHisAccountAndNotTheNext) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Cappuccino");
        Function(till, Command::Document, OnAccount);
        till.Answer(true);
        till.Type("$07002022\r"); // always gets 5 % off
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, 1);
        Books_Of(till).ExpectTotals({399, 420});
    });
}

// The clock is set to 5 January so that December belongs to the year before. The list is longer
// than the screen, and a touch below September has to bring up the rest. No expectation follows:
// the last touch has to find the name on the screen.
TEST(Customers, InJanuaryAFingerTurnsThePageToDecember) {
    constexpr uint16_t months = 32;
    constexpr Point belowSeptember{632, 668};
    TillFolder().Run([&](Till& till) {
        till.Type("1234\r");
        till.Do([] {
            EXPECT_TRUE(Clock_SetPacked({.Second = 0, .Minute = 30, .Hour = 11, .Day = 5, .Month = 1, .Year = 27}));
        });
        Function(till, Command::Customer);
        till.TouchText("Atelier Moreau");
        till.TouchButton(Account);
        till.TouchButton(months);
        till.TouchAt(belowSeptember);
        till.TouchText("DECEMBER");
    });
}

// Charges 3,80 to the account and goes as far as the choice of the cheque. It stops there, before
// the payment is confirmed, so that the caller can change something at that moment or look at what
// the till says.
void PayDebtByCheque(Till& till) {
    till.Type("1234\r");
    till.TouchText("Café crème");
    Function(till, Command::Customer);
    till.TouchText("Atelier Moreau");
    till.TouchButton(Choose);
    Function(till, Command::Document, OnAccount);
    Books_Of(till);
    Function(till, Command::Customer);
    till.TouchText("Atelier Moreau");
    till.TouchButton(Account);
    till.TouchAt({500, 60});
    till.TouchButton(0xFFFF);
    till.TouchText("Cheque");
}

// The printer runs out of paper between the question and the answer. The payment counts all the
// same: the cashier is told of the missing receipt, and the balance is 0 and not -380.
TEST(Customers, ThePaymentOfAnAccountTellsThatItsReceiptIsMissing) {
    TillFolder().Run([](Till& till) {
        PayDebtByCheque(till);
        std::ofstream(Path_OnHost("\\host\\devices\\receipt.prn.state")) << "paper end"; // while he is asked
        till.Answer(true);
        EXPECT_TRUE(till.Shows("Receipt: no paper")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        till.Answer(false); // the empty account stays
        till.Do([] { EXPECT_EQ(CustomerAccount_Find(Moreau).value_or(AccountRecord{}).Balance, 0); });
    });
}

// Payment 6 is the cheque, which is made a gift and cash at once. It is then refused for the debt,
// and the refusal must come before anything is booked: the total of the drawer stays at 0.
TEST(Customers, WhatAGuestHasWonIsPaidOutBeforeItPaysHisDebt) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CPaymentCursor>(6, [](auto& cheque) { cheque.Gift = cheque.IsCash = 1; }); });
        PayDebtByCheque(till);
        EXPECT_TRUE(till.Shows("Not possible now"));
        till.Answer(true);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
    });
}

// Shared by a till alone, a client and a server's own till. It loads 20,00 once and then lays the
// card down a second time to read the balance, so a caller can expect 2000 on the card and in the
// drawer.
void LoadACard(Till& till) {
    till.Type("1234\r");
    Function(till, Command::Card);
    ASSERT_EQ(till.Screen(), Screens::CardMenu);
    till.Type("$07002022\r");
    EXPECT_TRUE(till.HasBox()) << "it collects points";
    till.Answer(true);
    // In the strings for TouchKeys the colon stands for the key with two zeros: "20:" is 2000,
    // that is 20,00. What is typed before the card is there must be dropped and not added, or the
    // card would end with more than that.
    TouchKeys(till, "20:"); // too early: typed again once the card lies there
    till.Type("$70010011\r");
    TouchKeys(till, "20:\r");
    EXPECT_TRUE(till.Shows("Berger Paul"));
    KeepPicture(till, "card-menu");
    till.TouchButton(11);
    EXPECT_EQ(till.Screen(), Screens::Sales);

    // The card menu is opened anew, so that the 20,00 comes from the stored balance and not from
    // what was typed.
    Function(till, Command::Card);
    till.Type("$70010011\r");
    EXPECT_TRUE(till.Shows("20,00"));
    till.TouchButton(12);
    EXPECT_TRUE(Printed(till, "Transaction performed"));
}

// The digits that the reader sends must not run into the amount field. Its first six, 700100,
// would read there as 7001,00.
TEST(Cards, OnTheReaderAreNoAmounts) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Card);
        std::ofstream(Path_OnHost("\\host\\devices\\card.txt")) << "70010011";
        // Waits for the holder's name first. Without that the check below would pass simply
        // because the card had not been read yet.
        WaitFor(till, "Berger Paul");
        EXPECT_FALSE(till.Shows("7001,00"));
    });
}

TEST(Cards, AreLoadedAtTheTill) { TillFolder().Run(LoadACard); }

// Shared by a till alone and a client. It books 150,00 in and 12,50 out, so 137,50 is in the
// drawer. The attempt at the end books nothing, and a caller can count on two movements.
void TakeCashInAndOut(Till& till) {
    till.Type("2222");
    till.Touch(StartZones::CashInOut);
    EXPECT_TRUE(till.Shows("Hugo")) << "he may not";
    till.Answer(true);
    till.Type("1234");
    till.Touch(StartZones::CashInOut);
    ASSERT_EQ(till.Screen(), Screens::CashInOut);
    TouchKeys(till, "150:");
    till.TouchText("Free Text");
    KeepPicture(till, "cash-in-out");
    till.TouchButton(218);
    till.Type("float\r");
    // The amount is typed before the free text is chosen and once more after it. The movement must
    // still be 12,50: 150,00 - 12,50 = 137,50 in the report below.
    till.Type("1250");
    till.TouchText("Free Text");
    till.Type("1250");
    till.TouchButton(217);
    till.Type("taxi\r");
    till.Touch(CashInOutZones::Back);

    till.Type("1234");
    till.Touch(StartZones::CashReport);
    EXPECT_TRUE(till.Shows("17-taxi") && till.Shows("EUR 137,50"));
    KeepPicture(till, "cash-report");
    till.Touch(CashReportZones::Print);
    EXPECT_TRUE(Printed(till, "EUR 137,50"));
    std::ofstream(Path_OnHost("\\host\\devices\\receipt.prn.state")) << "off-line";
    till.Touch(CashReportZones::Print);
    EXPECT_TRUE(till.Shows("Receipt: off-line")) << testing::PrintToString(till.Texts());
    till.Answer(true);
    till.Touch(CashReportZones::Back);

    // Without a receipt printer the 20,00 are refused, not booked with a warning.
    // TheServerHearsOfCashAndShifts relies on this when it expects two movements and 13750.
    till.Do([] { SetupEdit()->TicketPrinter = 0; });
    till.Type("1234");
    till.Touch(StartZones::CashInOut);
    TouchKeys(till, "20:");
    till.TouchText("Free Text");
    till.TouchButton(218);
    till.Type("change\r");
    EXPECT_TRUE(till.Shows("not connected")) << testing::PrintToString(till.Texts());
    till.Answer(true);
}

TEST(Cash, GoesInAndOutAndIsListed) { TillFolder().Run(TakeCashInAndOut); }

// Unlike a printer that is not set up, one that runs out of paper does not stop the movement. The
// message has to say that the money is booked, or the cashier would enter it a second time.
TEST(Cash, ASlipThatFindsNoPaperIsTold) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // The label exists beforehand, so touching it is enough and no text has to be typed
            // after the direction is chosen.
            EXPECT_NE(DrawerTextLabel_AddFreeLabel("bakery"), 0);
            std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper end";
        });
        till.Type("1234");
        till.Touch(StartZones::CashInOut);
        TouchKeys(till, "500");
        till.TouchText("bakery");
        till.TouchButton(217);
        EXPECT_TRUE(till.Shows("Booked already : -5,00")) << testing::PrintToString(till.Texts());
        till.Answer(true);
        till.Do([] { EXPECT_EQ(CashMovements_Read(StatSite::Till).size(), 1u); });
        till.Do([] { // the same when it ends as the cashier confirms the payment of an account
            const std::string state = Root_Folder() + "/host/devices/receipt.prn.state";
            std::ofstream(state) << "ready";
            std::string told;
            // Takes the place of the cashier and answers yes to each message. The paper ends
            // inside the first answer, after the till could have checked the printer and before it
            // prints. The text is overwritten each time, so the last message is what remains.
            AnswerMessage = [&](const Msg&, const Stringx& text) {
                told = text.View();
                std::ofstream(state) << "paper end";
                return true;
            };
            EXPECT_TRUE(AccountDesk(Moreau, 1).Pay(1, 1000));
            // The function refers to local variables of this block and must be taken out before
            // they are gone.
            AnswerMessage = nullptr;
            EXPECT_EQ(told, "Booked already : 10,00_Receipt: no paper");
        });
    });
}

// Offsets from ReportMenuZones::Entry, which OpenReports adds to reach the line of the menu.
enum ReportMenuEntry : uint8_t { Reading = 4, Rebooking = 6 };

// Starts from the start screen, where the code is typed without Enter so that the touch on Reports
// uses it instead of opening the sales screen.
void OpenReports(Till& till, ReportMenuEntry entry) {
    till.Type("1234");
    till.Touch(StartZones::Reports);
    till.Touch(ReportMenuZones::Entry + uint8_t{entry});
}

// Declares twice: first nothing, on a day without sales, then 61,50 after two sales. The second
// list must show what was taken since, and the first must not stand in its way. At the end a
// declaration made in training has to be marked as such in the waiter's log.
TEST(Staff, DeclaresWhatHeHasCounted) {
    constexpr uint8_t calculatorKey = 225;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CWaiterCursor camille;
            camille.Read(1);
            camille.Record.DrawerDeclaration = 1;
            camille.Record.XZReportMode = 0; // a manager has every right without it
            camille.Write();
            CPaymentCursor vouchers; // of any value
            vouchers.Record.Company = 2;
            EXPECT_TRUE(vouchers.Write(9));
        });
        OpenReports(till, Reading);
        till.TouchText("Cash");
        TouchKeys(till, "0", calculatorKey); // as when the month is closed after the day
        till.Touch(CashDeclarationZones::Equals);
        till.TouchAt({975, 725});
        EXPECT_EQ(till.Screen(), Screens::ReportSections);
        Open(till, Screens::Start);
        till.Type("1234\r");
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, 1);
        Books_Of(till);
        // Held in an optional so that the lack of room can be ended in the middle of the test, by
        // the reset before the declaration is handed in.
        std::optional<NoRoomFor> full("EJ.FLS");
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, 1);
        till.Answer(true);
        Function(till, Command::Quit);
        OpenReports(till, Reading);
        ASSERT_EQ(till.Screen(), Screens::CashDeclaration);
        EXPECT_TRUE(till.Shows("Ticket Table"));
        till.TouchText("Cheque");
        // Calculated in cents: 3 * 2000 + 150 = 6150, shown as 61,50. The multiplication comes
        // before the addition, and the colon is again the key with two zeros.
        TouchKeys(till, "3*20:+150", calculatorKey);
        till.Touch(CashDeclarationZones::Equals);
        EXPECT_TRUE(till.Shows("61,50"));
        KeepPicture(till, "cash-declaration");
        full.reset();
        till.TouchAt({975, 725});
        EXPECT_EQ(till.Screen(), Screens::ReportSections);
        EXPECT_TRUE(Printed(till, "EUR 61,50"));
        // Two Cappuccinos at 4,20 make 8,40. The second was sold while a file had no room, and it
        // has to be in the sum all the same.
        EXPECT_TRUE(Printed(till, "Taken in EUR 8,40"));

        till.Do([] {
            CWaiterCursor camille;
            camille.Read(1);
            camille.Record.Training = 1;
            camille.Write();
            // Goes past the screen and hands in directly, for waiter 1, whose log is the file read
            // below.
            CashDeclaration practice(1, 1);
            practice.Rows[0].Amount = 500;
            EXPECT_TRUE(practice.HandIn());
            const std::string declared = File_ReadText(WaiterLog_Folder() + "\\00001.waiter").value_or("");
            EXPECT_NE(declared.find("TRAINING"), declared.npos) << declared; // the true closing prints it
        });
    });
}

// The same button serves for coming and going, and the question depends on whether he is at work.
// After the first answer the query must say yes, after the second no; the till stays at the start
// screen throughout.
TEST(Staff, ClocksInAndOut) {
    TillFolder().Run([](Till& till) {
        for (const bool arrives : {true, false}) {
            till.Type("3333");
            till.Touch(StartZones::WorkingTime);
            EXPECT_TRUE(till.Shows(arrives ? "Clock in now" : "Clock out now"));
            till.Answer(true);
            EXPECT_EQ(Attendance_Step(ClockStep::Query, 3, 1), arrives);
        }
        EXPECT_EQ(till.Screen(), Screens::Start);
    });
}

// The first key opens the cash screen and the second is laid down without leaving it. Nothing is
// touched in between, so the change of operator has to come from the reader alone, and WaitFor
// gives it time.
TEST(Staff, ANewKeyOnTheReaderEndsWhatTheOneBeforeWasAt) {
    TillFolder().Run([](Till& till) {
        till.GiveKey(1, "00001A2B3C4D");
        till.GiveKey(2, "00001A2B3C4F");
        till.PlaceKey("00001A2B3C4D");
        Function(till, Command::CashInOut);
        EXPECT_EQ(till.Screen(), Screens::CashInOut);
        till.PlaceKey("00001A2B3C4F"); // while a slip was printed
        WaitFor(till, [&] { return till.Records().Bill.CurrentOperator == 2; });
    });
}

// Moves money between two ways of payment, there and part of the way back. The 3,80 in cash become
// 0,80 and 3,00 by cheque; then 1,00 returns, which makes 1,80 and 2,00. The sum has to stay 3,80.
TEST(Staff, CashBecomesACheque) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Café crème");
        till.TouchKey(Command::Document, 1);
        Books_Of(till);
        till.Do([&] { Screen_GoTo(till.Records().Event, Screens::Start); });
        OpenReports(till, Rebooking);
        ASSERT_EQ(till.Screen(), Screens::WaiterPayments);
        till.TouchButton(4);
        KeepPicture(till, "waiter-picker");
        till.TouchAt({110, 170});
        EXPECT_TRUE(till.Shows("( 3,80 )"));
        // The first amount and name say where the money is taken from, the second where it goes.
        // The same amount is typed for both sides.
        TouchKeys(till, "3:");
        till.TouchText("Cash");
        TouchKeys(till, "3:");
        till.TouchText("Cheque");
        KeepPicture(till, "waiter-payments");
        till.Touch(WaiterPaymentsZones::Enter);
        till.TouchButton(13);
        till.Answer(true);
        EXPECT_TRUE(till.Shows("( 0,80 )") && till.Shows("( 3,00 )"));
        TouchKeys(till, "1:");
        till.TouchText("Cheque");
        TouchKeys(till, "1:");
        till.TouchText("Cash");
        till.Touch(WaiterPaymentsZones::Enter);
        till.Touch(WaiterPaymentsZones::Back);
        till.Answer(true); // to save it
        // Opened again from the menu, so that the amounts come from what was saved on leaving and
        // not from the screen's own state.
        till.Touch(ReportMenuZones::Entry + uint8_t{Rebooking});
        till.TouchButton(4);
        till.TouchAt({110, 170});
        EXPECT_TRUE(till.Shows("( 1,80 )") && till.Shows("( 2,00 )"));
    });
}

// Everything is done at the client, yet the balance is read from the server's records: -590 + 380
// = -210.
TEST(TwoTills, TheServerKeepsTheAccounts) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) { ChargeAndSettle(till); });
    shop.Server.Until([] { return CustomerAccount_Find(Moreau).value_or(AccountRecord{}).Balance == -210; });
}

// The same steps at the server's own till have to give the same balance. A sale or payment booked
// once as till and once more as server would show here as another number.
TEST(TwoTills, TheServersOwnTillSettlesAccounts) {
    LinkedTills shop;
    shop.Server.Do([](Till& till) { ChargeAndSettle(till); });
    shop.Server.Until([] { return CustomerAccount_Find(Moreau).value_or(AccountRecord{}).Balance == -210; });
}

// Counts the drawer and not the card: 2000 for one loading, where a second booking would make
// 4000.
TEST(TwoTills, TheServersOwnTillLoadsACardOnce) {
    LinkedTills shop;
    shop.Server.Do([](Till& till) { LoadACard(till); });
    shop.Server.Until([] { return SystemData_Get().DrawerCashTotal == 2000; });
}

// Loaded at the client and looked up at the server, which must have the full 20,00.
TEST(TwoTills, TheServerKeepsTheCards) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) { LoadACard(till); });
    shop.Server.Until([] { return Card_Balance(PrepaidCard).value_or(CardBalance{}).Amount == 2000; });
}

// Clocking out is interrupted at the server's answer, and the waiter signs on again right after.
// The server must end with him at work. Once it has clocked him out itself, a new connection must
// not repeat the client's older message and bring him back.
TEST(TwoTills, WhoComesBackForTheEveningIsAtWorkAgain) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        till.Type("3333\r");
        Serving(till, "").Function(Command::Quit);
    });
    shop.CutAtAnswerTo(Net::WaiterClock::Code);
    shop.Client.Do([](Till& till) {
        till.Type("3333");
        till.Touch(StartZones::WorkingTime);
        WaitFor(till, "Clock out now");
        till.Answer(true);
        till.Type("3333\r");
    });
    shop.Server.Until([] { return Attendance_Step(ClockStep::Query, 3, 1); });
    shop.Server.Do([] { EXPECT_TRUE(Attendance_Step(ClockStep::Out, 3, 1)); });
    // A cable pulled and put back makes the client log on anew, the moment at which something kept
    // for sending could go out again.
    for (const bool isOut : {true, false}) shop.Unplug(isOut);
    Staff::WaitForLink(shop.Client);
    shop.Server.Do([] { EXPECT_FALSE(Attendance_Step(ClockStep::Query, 3, 1)) << "no cable brings him back"; });
}

// The waiter clocks in and the cash is booked at the client. Both tills must then agree on the
// statistics and on the labels, but the total of the drawer belongs to the till where the money
// lies.
TEST(TwoTills, TheServerHearsOfCashAndShifts) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        till.Type("3333");
        till.Touch(StartZones::WorkingTime);
        till.Answer(true);
        TakeCashInAndOut(till);
    });
    shop.Server.Until([] { return Attendance_Step(ClockStep::Query, 3, 1); });
    shop.Server.Until([] { return CashMovements_Read(StatSite::Shop).size() == 2; });
    const auto expectBooks = [](TillProcess& at, int32_t drawer) {
        at.Do([=](Till& till) {
            till.Do([=] {
                EXPECT_EQ(SystemData_Get().DrawerCashTotal, drawer);
                // Two movements with the sum 15000 - 1250 = 13750. The line below has just the
                // taxi, -1250, under index 16 while its label has the number 17.
                EXPECT_EQ(Counted(StatOf(1, WaiterItem::CashMovements), CSetupList::Of(false)), "2 x 13750");
                EXPECT_EQ(Counted(StatOf(StatKind::WaiterDrawer, 1, 16), CSetupList::Of(false)), "1 x -1250");
                EXPECT_EQ(DrawerTextLabel_Get(17), "taxi");
            });
        });
    };
    // The label reaches the server by itself and perhaps later than the movements. It is waited
    // for here because expectBooks looks just once.
    shop.Server.Until([] { return !DrawerTextLabel_Get(17).IsEmpty(); });
    expectBooks(shop.Client, 13750);
    expectBooks(shop.Server, 0); // the money lies in the client's drawer
}

} // namespace
