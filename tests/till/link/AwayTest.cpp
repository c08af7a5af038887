// A client that sold alone while its server was away, or comes back on a new disk.
#include "net/client/Away.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "platform/Registry.h"
#include "till/Days.h"
#include "till/Technician.h"
#include "till/link/Staff.h"
#include "till/reports/Manager.h"
#include "zones/PosRoleZones.h"

namespace {

using namespace Staff;

TEST(TwoTills, WhatAClientHasPaidAloneIsPaidAtItsServer) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till); });
    for (const uint32_t table : {Table4, Table5}) Order(shop.Client, table, "Cappuccino");
    BothSee(shop, Table5, Cappuccino);
    shop.Server.Kill();
    const auto takeRole = [](bool alone) {
        EXPECT_TRUE(alone ? Away_Begin() : Away_End());
        SetupEdit setup;
        setup->Server = setup->OwnNumberAddress = alone;
    };
    shop.Client.Do([=, port = shop.ServerPort()](Till& till) {
        till.Do([=] {
            takeRole(true);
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
            takeRole(false);
        });
    });
    shop.Server.Start();
    shop.Client.Start();
    BothSee(shop, Table4, -1);
    BothSee(shop, Table5, Cappuccino);
    constexpr uint32_t given = 3; // one of them by the server's books
    shop.Client.Do([](Till& till) { till.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), given + 1); }); });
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
