// Customers, their accounts and cards, and the cash in the drawer, as a waiter meets them.
#include "data/records/Customers.h"
#include "customers/accounts/Accounts.h"
#include "customers/cash/CashMovements.h"
#include "customers/staff/Attendance.h"
#include "data/cards/CardBalances.h"
#include "gui/screen/Screen.h"
#include "till/Books.h"
#include "till/CustomerDesk.h"
#include "zones/CashDeclarationZones.h"
#include "zones/CashInOutZones.h"
#include "zones/CashReportZones.h"
#include "zones/CustomerAccountZones.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"
#include "zones/WaiterPaymentsZones.h"

namespace {

constexpr uint16_t FunctionPage = 5, OnAccount = 12, Moreau = 11, Aubert = 12, PrepaidCard = 11;
enum ChooserKey : uint16_t { LetterColumn = 6, NewCustomer, ByTelephone, EditCustomer = 10, Account, Choose, ByName };
constexpr Point NameField{500, 130}, DiscountField{500, 375}, CountryField{770, 300}, Save{850, 730};

void Function(Till& till, Command command, uint32_t value = Till::AnyOf) {
    if (std::ranges::none_of(till.Records().KeyPage.Own(), [](auto& key) { return key.Kind == Command::Customer; }))
        till.TouchKey(Command::LinkPage, FunctionPage);
    till.TouchKey(command, value);
}

bool Printed(Till& till, std::string_view text) {
    return std::ranges::any_of(Books_Of(till).Receipts, [&](auto& sheet) { return sheet.find(text) != sheet.npos; });
}

TEST(Customers, AreFoundByLetterNameAndTelephone) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Customer);
        EXPECT_TRUE(till.Shows("Atelier Moreau") && !till.Shows("Berger Paul"));
        till.TouchText("ABC");
        till.TouchText("Berger Paul");
        EXPECT_TRUE(till.Shows("0655667788") && till.Shows("7001"));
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

TEST(Customers, ANewOneIsThereTheNextDay) {
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Customer);
        till.TouchButton(NewCustomer);
        till.TouchAt(NameField);
        till.Type("zola emile\r");
        till.TouchAt(DiscountField);
        till.Type("10\r");
        till.TouchAt(CountryField);
        KeepPicture(till, "customer-country");
        till.TouchText("France");
        till.TouchButton(100);
        KeepPicture(till, "customer-editor");
        till.TouchAt(Save);
        EXPECT_NE(till.Records().Bill.Customer, 0);
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Customer);
        till.TouchText("YZ~");
        till.TouchText("zola emile");
        EXPECT_TRUE(till.Shows("10,00"));
        till.TouchButton(EditCustomer);
        EXPECT_TRUE(till.Shows("FR") && till.Shows("XXXXXXX"));
    });
}

TEST(Customers, AFidelityCardIsOfferedForItsCode) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Café crème");
        till.Do([] { Card_AddPoints(12, 2); });
        till.TouchKey(Command::LinkPage, FunctionPage);
        for (const char digit : std::string_view("07002")) till.TouchKey(Command::Digit, static_cast<uint8_t>(digit));
        Function(till, Command::Customer);
        EXPECT_TRUE(till.Shows("Discount : 2,00"));
        KeepPicture(till, "fidelity");
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.Customer, Aubert);
        EXPECT_EQ(till.Records().Bill.PromotionCard, 12);
    });
}

TEST(Customers, AnAccountIsChargedReadAndSettled) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        for (const char* item : {"Café crème", "Noisette"}) {
            if (!till.Shows(item)) till.TouchKey(Command::LinkPage);
            till.TouchText(item);
            Function(till, Command::Customer);
            till.TouchText("Atelier Moreau");
            till.TouchButton(Choose);
            Function(till, Command::Document, OnAccount);
        }
        Books_Of(till);
        ASSERT_EQ(CustomerAccount_Find(Moreau).value_or(AccountRecord{}).Balance, -590);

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
        till.TouchButton(0xFFFF);
        till.TouchText("Cheque");
        KeepPicture(till, "account-payments");
        if (!till.HasBox()) till.TouchButton(6);
        till.Answer(true);
        EXPECT_TRUE(till.Shows("2,10") && Printed(till, "EUR -2,10"));
        KeepPicture(till, "account-paid");
        till.Touch(CustomerAccountZones::Back);
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

TEST(Cards, AreLoadedAtTheTill) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Function(till, Command::Card);
        ASSERT_EQ(till.Screen(), Screens::CardMenu);
        till.Type("$07002\r");
        EXPECT_TRUE(till.HasBox()) << "it collects points";
        till.Answer(true);
        till.Type("$7001\r");
        TouchKeys(till, "20:\r");
        EXPECT_TRUE(till.Shows("Berger Paul"));
        KeepPicture(till, "card-menu");
        till.TouchButton(11);
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(Card_Balance(PrepaidCard)->Amount, 2000);

        Function(till, Command::Card);
        till.Type("$7001\r");
        till.TouchButton(12);
        EXPECT_TRUE(Printed(till, "Transaction performed"));
    });
}

TEST(Cash, GoesInAndOutAndIsListed) {
    TillFolder().Run([](Till& till) {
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
        TouchKeys(till, "1250");
        till.TouchText("Free Text");
        till.TouchButton(217);
        till.Type("taxi\r");
        till.Touch(CashInOutZones::Back);

        till.Type("1234");
        till.Touch(StartZones::CashReport);
        EXPECT_TRUE(till.Shows("17-taxi") && till.Shows("EUR 137,50"));
        KeepPicture(till, "cash-report");
        till.Touch(CashReportZones::Print);
        EXPECT_TRUE(Printed(till, "EUR 137,50"));
    });
}

TEST(Staff, DeclaresWhatHeHasCounted) {
    constexpr uint8_t calculatorKey = 225;
    TillFolder().Run([](Till& till) {
        till.Do([&] {
            EventRecord& event = till.Records().Event;
            event.OperatorNumber = event.ScreenParam = 2;
            Screen_GoTo(event, Screens::CashDeclaration);
        });
        till.TouchText("Cheque");
        TouchKeys(till, "3*20:+150", calculatorKey);
        till.Touch(CashDeclarationZones::Equals);
        EXPECT_TRUE(till.Shows("61,50"));
        KeepPicture(till, "cash-declaration");
        till.TouchAt({975, 725});
        EXPECT_EQ(till.Screen(), Screens::Start);
        EXPECT_TRUE(Printed(till, "EUR 61,50"));
    });
}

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

TEST(Staff, CashBecomesACheque) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Café crème");
        till.TouchKey(Command::Document, 1);
        Books_Of(till);
        till.Do([&] {
            till.Records().Event.ScreenParam = 2;
            Screen_GoTo(till.Records().Event, Screens::WaiterPayments);
        });
        till.TouchButton(4);
        KeepPicture(till, "waiter-picker");
        till.TouchAt({110, 170});
        EXPECT_TRUE(till.Shows("( 3,80 )"));
        till.TouchText("Cash");
        TouchKeys(till, "3:");
        till.TouchText("Cheque");
        KeepPicture(till, "waiter-payments");
        till.Touch(WaiterPaymentsZones::Enter);
        till.TouchButton(13);
        till.Answer(true);
        EXPECT_TRUE(till.Shows("( 0,80 )") && till.Shows("( 3,00 )"));
    });
}

} // namespace
