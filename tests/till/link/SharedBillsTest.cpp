// Two tills of one shop, as their waiters and the accountant see them.
#include "till/link/LinkedTills.h"

#include "data/keys/KeyPages.h"
#include "net/client/ServerLink.h"
#include "net/link/LockList.h"
#include "platform/Paths.h"
#include "sale/bill/TrackStore.h"
#include "till/Books.h"
#include "zones/Screens.h"

#include <fstream>

namespace {

constexpr uint32_t Table4 = 4, Table5 = 5, Cash = 1, Receipt = 1, PreBill = 2;
constexpr int32_t Noisette = 210, Cappuccino = 420;
constexpr const char *Manager = "1234", *Waitress = "2222";

void SignOn(TillProcess& at, const char* code) {
    at.Do([=](Till& till) {
        till.Type(std::string(code) + '\r');
        ASSERT_EQ(till.Screen(), Screens::Sales);
        EXPECT_FALSE(till.HasBox());
    });
}

void Open(Till& till, uint32_t table) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Track, table);
}

void Order(TillProcess& at, uint32_t table, const char* item) {
    at.Do([=](Till& till) {
        Open(till, table);
        till.TouchText(item);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
}

void Pay(Till& till) {
    till.TouchKey(Command::Payment, Cash);
    till.TouchKey(Command::Document, Receipt);
}

int32_t TotalOf(uint32_t table) { // as this till has it, once the kitchen has it; -1: no such bill
    TrackHeader bill;
    const TrackLockEntry* lock = TableLocks.Of({0, static_cast<uint16_t>(table)});
    if (lock && lock->IsHeld) return -2;
    return Track_LoadHeader(0, static_cast<uint16_t>(table), bill) ? bill.RunningTotal : -1;
}

void BothSee(LinkedTills& shop, uint32_t table, int32_t total) {
    for (TillProcess* till : {&shop.Client, &shop.Server}) till->Until([=] { return TotalOf(table) == total; });
}

int TimesOn(const std::vector<std::string>& sheets, std::string_view text) {
    return static_cast<int>(std::ranges::count_if(sheets, [&](auto& sheet) { return sheet.find(text) != sheet.npos; }));
}

TEST(TwoTills, ShareATableFromItsFirstOrderToItsReceipt) {
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    SignOn(shop.Client, Manager);
    Order(shop.Server, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Noisette + Cappuccino);

    shop.Client.Do([](Till& till) { Open(till, Table4); });
    shop.Server.Do([](Till& till) {
        Open(till, Table4);
        EXPECT_TRUE(till.HasBox()) << "it is in use";
        till.Answer(true);
    });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, PreBill);
        Open(till, Table4);
        Pay(till);
        EXPECT_FALSE(till.HasBox());
        const Books own = Books_Of(till);
        ASSERT_EQ(own.Receipts.size(), 2u);
        EXPECT_EQ(TimesOn(own.Receipts, "Ticket 1/"), 1);
        EXPECT_EQ(own.Journal, std::vector{Noisette + Cappuccino});
        EXPECT_TRUE(own.Signed.empty() && own.Bar.empty());
    });
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        const Books books = Books_Of(till);
        EXPECT_EQ(books.Journal, std::vector{Noisette + Cappuccino});
        EXPECT_EQ(books.Paid, Noisette + Cappuccino);
        EXPECT_EQ(TimesOn(books.Bar, "Noisette"), 1);
        EXPECT_EQ(TimesOn(books.Bar, "Cappuccino"), 1);
        EXPECT_TRUE(books.Receipts.empty());
    });
}

TEST(TwoTills, NumberTheirOwnReceiptsAndKeepOneSetOfBooks) {
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    shop.Client.Do([](Till& till) {
        till.Type("2222\r");
        EXPECT_TRUE(till.HasBox()) << "she works at the other till";
        till.Answer(true);
    });
    SignOn(shop.Client, Manager);
    const auto sell = [](TillProcess& at, const char* item) {
        at.Do([=](Till& till) {
            till.TouchText(item);
            Pay(till);
        });
    };
    sell(shop.Client, "Noisette");
    sell(shop.Server, "Cappuccino");
    sell(shop.Client, "Noisette");
    shop.Client.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Ticket 2/"), 1); });
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        books.ExpectTotals({Noisette, Cappuccino, Noisette});
        EXPECT_EQ(TimesOn(books.Receipts, "Ticket 1/"), 1);
    });
}

TEST(TwoTills, APrinterThatIsOffLeavesTheBillOpenAndUnsigned) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        const std::string state = Root_Folder() + "/host/devices/receipt.prn.state";
        std::ofstream(state) << "off";
        Open(till, Table4);
        till.TouchText("Noisette");
        Pay(till);
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        std::filesystem::remove(state);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Ticket 1/"), 1);
    });
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        books.ExpectTotals({Noisette});
        EXPECT_EQ(TimesOn(books.Bar, "Noisette"), 1);
    });
}

TEST(TwoTills, MoveAndJoinTables) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table5, "Cappuccino");
    for (const uint32_t target : {3u, Table5}) {
        if (target == 3) Order(shop.Client, Table4, "Noisette");
        shop.Client.Do([=](Till& till) {
            Open(till, target == 3 ? Table4 : 3);
            Open(till, target);
            till.Answer(true);
            till.TouchKey(Command::Done);
            EXPECT_FALSE(till.HasBox());
        });
    }
    BothSee(shop, Table5, Noisette + Cappuccino);
    BothSee(shop, Table4, -1);
    BothSee(shop, 3, -1);
}

TEST(TwoTills, WhatWasOrderedMeanwhileOutlivesATillThatComesBack) {
    LinkedTills shop;
    SignOn(shop.Server, Manager);
    SignOn(shop.Client, Waitress);
    Order(shop.Client, Table4, "Noisette");
    shop.Client.Do([](Till& till) {
        Open(till, Table4);
        till.TouchText("Cappuccino");
    });
    shop.Unplug(true);
    shop.Client.Until([] { return !Server().IsConnected(); });
    shop.Client.Do([](Till& till) { EXPECT_TRUE(till.Shows("erve")) << "it waits for its server"; });
    shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
    Order(shop.Server, Table4, "Noisette");
    shop.Server.Until([] { return TotalOf(Table4) == 2 * Noisette; });
    shop.Unplug(false);
    shop.Client.Until([] { return Server().IsConnected(); });
    shop.Client.Do([](Till& till) { till.TouchKey(Command::Done); });
    BothSee(shop, Table4, 2 * Noisette + Cappuccino);
    shop.Server.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Bar, "Cappuccino"), 1); });
}

// He presses it once, and waits. All he may have to read is that a receipt that counts did not come out.
void PressOnce(Till& till, Command key, uint32_t value) {
    till.TouchKey(key, value);
    for (bool isLinked = false; !isLinked;) till.Do([&] { isLinked = Server().IsConnected(); });
    if (key == Command::Document && till.HasBox()) till.Answer(true);
    EXPECT_FALSE(till.HasBox());
    EXPECT_EQ(till.Records().Bill.RowCount, 0);
}

struct LostServer : testing::TestWithParam<bool> {};

TEST_P(LostServer, AtAnyFrameAnOrderIsStoredOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    int orders = 0;
    do {
        shop.Client.Do([](Till& till) {
            Open(till, Table4);
            till.TouchText("Noisette");
        });
        shop.CutAfter(orders++, GetParam());
        shop.Client.Do([](Till& till) { PressOnce(till, Command::Done, Till::AnyOf); });
        shop.Client.Until([=] { return Server().IsConnected() && TotalOf(Table4) == orders * Noisette; });
    } while (shop.WasCut() && !HasFailure());
    EXPECT_GT(orders, 3);
    BothSee(shop, Table4, orders * Noisette);
    if (GetParam()) return; // a ticket may be on its way when the power goes
    shop.Server.Do([=](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Bar, "Noisette"), orders); });
}

TEST_P(LostServer, AtAnyFrameABillIsSignedAndBookedOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    size_t bills = 0;
    do {
        shop.Client.Do([](Till& till) {
            Open(till, Table4);
            till.TouchText("Noisette");
            till.TouchKey(Command::Payment, Cash);
        });
        shop.CutAfter(static_cast<int>(bills++), GetParam());
        shop.Client.Do([](Till& till) { PressOnce(till, Command::Document, Receipt); });
        shop.Client.Until([] { return Server().IsConnected() && TotalOf(Table4) == -1; });
    } while (shop.WasCut() && !HasFailure());
    EXPECT_GT(bills, 6u);
    shop.Server.Do([=](Till& till) { Books_Of(till).ExpectTotals(std::vector(bills, Noisette)); });
    shop.Client.Do([=](Till& till) {
        const Books own = Books_Of(till);
        EXPECT_EQ(own.Journal.size(), bills);
        EXPECT_EQ(TimesOn(own.Receipts, "Ticket " + std::to_string(bills) + "/"), 1) << "no number is left out";
    });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, LostServer, testing::Bool(),
                         [](auto power) { return power.param ? "Power" : "Cable"; });

} // namespace
