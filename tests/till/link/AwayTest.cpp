// A client that sold alone while its server was away, or comes back on a new disk.
#include "net/client/Away.h"
#include "customers/accounts/Payments.h"
#include "data/accounts/Accounts.h"
#include "data/cards/CardBalances.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/OlderTills.h"
#include "platform/Registry.h"
#include "till/Days.h"
#include "till/Technician.h"
#include "till/link/Staff.h"
#include "till/reports/Manager.h"
#include "zones/PosRoleZones.h"

namespace {

using namespace Staff;

void StandAlone(bool alone) {
    EXPECT_TRUE(alone ? Away_Begin() : Away_End());
    SetupEdit setup;
    setup->Server = setup->OwnNumberAddress = alone;
}

TEST(TwoTills, WhatAClientHasPaidAloneIsPaidAtItsServer) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till); });
    for (const uint32_t table : {Table4, Table5}) Order(shop.Client, table, "Cappuccino");
    BothSee(shop, Table5, Cappuccino);
    shop.Server.Kill();
    shop.Client.Do([port = shop.ServerPort()](Till& till) {
        till.Do([=] {
            StandAlone(true);
            Registry_Write("Comm\\PosLink", "Port", std::to_string(port)); // it serves itself now
        });
    });
    shop.Client.Kill();
    shop.Client.Folder.Run([=](Till& till) {
        const auto isRefused = [&](const char* why) {
            Open(till, Screens::PosRole);
            till.TouchButton(PosRoleZones::Client);
            Expect(till, why);
            till.Touch(PosRoleZones::Exit);
            Open(till, Screens::Start);
        };
        constexpr uint32_t table7 = 7;
        till.Type("1234\r");
        OpenTable(till, Table4), Pay(till);
        OpenTable(till, table7), till.TouchText("Noisette"), till.TouchKey(Command::Done);
        SignOff(till);
        isRefused("T #7 : not paid yet");
        till.Type("1234\r");
        OpenTable(till, table7), Pay(till);
        SignOff(till);
        isRefused("before the day is closed");
        till.Do([=] {
            CloseBooksOf(ReportPeriod::Day);
            StandAlone(false);
        });
    });
    shop.Server.Start();
    shop.Server.Do([](Till& till) { till.Do([] { CloseBooksOf(ReportPeriod::Day); }); }); // as many days as the client
    shop.Client.Start();
    BothSee(shop, Table4, -1);
    BothSee(shop, Table5, Cappuccino);
    constexpr uint32_t given = 3; // one of them by the server's books
    shop.Client.Do([](Till& till) { till.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), given + 1); }); });
    shop.Client.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, 0); }); // it begins a new day
}

bool IsOfTheFirstLevel(LinkFrame& frame) {
    if (frame.Head.Command != Net::LogOn::Code) return true;
    if (frame.Data.empty())
        frame.Head.Param1 &= 0xFF;
    else
        frame.Data[offsetof(Net::LogonReply, Level)] = LinkLevel::First;
    return true;
}

// Alone twice. Each time 10,00 come onto the account and 20,00 go off the card.
TEST(TwoTills, CardsAndAccountsUsedAloneAreRightAtTheServer) {
    constexpr uint16_t customer = 11, card = 11, waiter = 1;
    constexpr int32_t onCard = 5000, spent = 2000, paidIn = 1000;
    LinkedTills shop;
    const auto balances = [=] {
        return std::tuple(Card_Balance(card).value_or(CardBalance{}).Amount,
                          CustomerAccount_Find(customer).value_or(AccountRecord{}).Balance,
                          +SystemData_Get().DrawerCashTotal);
    };
    shop.Server.Do([=](Till& till) {
        till.Do([=] { EXPECT_TRUE(Card_Book(card, {CardOperation::Reload, onCard, waiter, 1})); });
    });
    WaitForLink(shop.Client);
    for (int days = 1; days <= 2; days++) {
        shop.Server.Kill();
        shop.Client.Do([port = shop.ServerPort()](Till& till) {
            till.Do([=] {
                StandAlone(true);
                Registry_Write("Comm\\PosLink", "Port", std::to_string(port));
            });
        });
        shop.Client.Kill();
        shop.Client.Folder.Run([=](Till& till) {
            till.Do([=] {
                EXPECT_TRUE(Card_Book(card, {CardOperation::Payment, spent, waiter, 2}));
                EXPECT_TRUE(PostToAccount({MovementKind::Deposit, customer, waiter, Cash, paidIn}, 2));
                EXPECT_TRUE(Away_End()); // somebody changes his mind
                StandAlone(false);
            });
        });
        shop.CutAtAnswerTo(days == 1 ? Net::CardNews::Code : Net::AccountNews::Code);
        shop.Meddles = IsOfTheFirstLevel;
        shop.Server.Start();
        shop.Client.Start();
        WaitForLink(shop.Client);
        EXPECT_FALSE(shop.WasCut()) << "an older server doesn't know this";
        shop.Client.Until([] { return OlderTills_Text() == "To be updated : Server"; });
        shop.Server.Until([] { return OlderTills_Text() == "To be updated : POS 2"; });
        shop.Meddles = nullptr;
        shop.Unplug(true);
        shop.Unplug(false);
        WaitForLink(shop.Client);
        EXPECT_TRUE(shop.WasCut());
        shop.Server.Until([] { return OlderTills_Text().IsEmpty(); });
        shop.Server.Do([=](Till& till) {
            till.Do([=] { EXPECT_EQ(balances(), std::tuple(onCard - days * spent, days * paidIn, 0)); });
        });
    }
}

TEST(TwoTills, ANewClientGoesOnBehindTheNumbersOfTheBrokenOne) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till), SignOff(till); });
    shop.Server.Do([](Till& till) {
        Books_Of(till);
        till.Do([] { CloseBooksOf(ReportPeriod::Day); });
    });
    shop.Client.Kill();
    EXPECT_TRUE(std::filesystem::remove(shop.Client.Folder.Root + "/Flash Disk/Q7R/Dati/Interna/DocProgCounter.bin"));
    shop.Client.Start();
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) { till.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), 2u); }); });
}

} // namespace
