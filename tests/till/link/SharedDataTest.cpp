// What two tills of one shop have in common beside their bills.
#include "till/link/Staff.h"

#include "customers/accounts/AccountDesk.h"
#include "customers/accounts/Accounts.h"
#include "data/cards/CardBalances.h"
#include "data/records/Tables.h"
#include "data/table/MasterEdit.h"
#include "net/client/MasterData.h"
#include "till/CustomerDesk.h"
#include "till/SettingsHand.h"
#include "till/reports/Manager.h"
#include "zones/CloneZones.h"

namespace {

using namespace Staff;

constexpr uint16_t Cheque = 2, Voucher = 3;

bool Rename(uint16_t payment, const char* name) {
    PaymentRecord record = Stored<PaymentRecord>(Cash);
    std::ranges::fill(record.Name, '\0');
    std::ranges::copy(std::string_view(name), record.Name);
    return MasterEdit<PaymentRecord>::Store(payment, record);
}

void Rename(TillProcess& at, uint16_t payment, const char* name) {
    at.Do([=](Till& till) { till.Do([=] { EXPECT_TRUE(Rename(payment, name)); }); });
}

void Sees(TillProcess& at, uint16_t payment, const char* name) {
    at.Until([=] { return Text(Stored<PaymentRecord>(payment).Name) == name && !DBSync_IsBehind(); });
}

TEST(TwoTills, ARecordThatIsChangedAtOneIsChangedAtTheOther) {
    LinkedTills shop;
    SignOn(shop.Client, Manager); // so it doesn't fetch all
    Rename(shop.Server, Cheque, "Shells");
    Sees(shop.Client, Cheque, "Shells");
    Rename(shop.Client, Voucher, "Pearls");
    Sees(shop.Server, Voucher, "Pearls");
    Sees(shop.Client, Voucher, "Pearls");
    shop.Server.Do([](Till& till) { till.Do([] { MasterEdit<PaymentRecord>::Erase(Cheque); }); });
    Sees(shop.Client, Cheque, "");
}

TEST(TwoTills, ATillThatWasAwayFetchesTheDataAndGoesOnWithItsNumbers) {
    LinkedTills shop;
    const auto sell = [&] {
        SignOn(shop.Client, Manager);
        shop.Client.Do([](Till& till) {
            till.TouchText("Noisette");
            Pay(till);
        });
    };
    sell();
    shop.Client.Kill();
    Rename(shop.Server, Cheque, "Shells");
    shop.Client.Start();
    Sees(shop.Client, Cheque, "Shells");
    sell();
    shop.Client.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Ticket 2/"), 1); });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette, Noisette}); });
}

TEST(TwoTills, OneCopiesItsProgrammingToTheOther) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        till.Do([] {
            TableCursor<GroupRecord> group; // which tells nobody
            group.Read(1);
            std::ranges::copy("Shells", group.Record.Name);
            group.Write(1);
        });
        SettingsHand hand(till);
        hand.LogIn();
        for (const uint16_t screen : {Screens::SetupMenu, Screens::Clone}) hand.GoTo(screen);
        for (const uint8_t zone : {CloneZones::Till, CloneZones::Pictures}) till.Touch(zone);
        KeepPicture(till, "clone");
        till.Touch(CloneZones::Send);
    });
    shop.Server.Until([] { return Text(Stored<GroupRecord>(1).Name) == "Shells"; });
}

TEST(TwoTills, TheDayEndsForBothWhenTheServerClosesIt) {
    LinkedTills shop;
    const auto day = [](Till&) { return static_cast<int>(SystemData_GetCounter32(ReportPeriod::Day)); };
    for (const bool isAway : {false, true}) {
        WaitForLink(shop.Client);
        shop.Client.Do([](Till& till) { SellCappuccinos(till, 1); });
        const uint32_t next = shop.Server.Ask(day) + 1;
        if (isAway) shop.Client.Kill();
        shop.Server.Do([](Till& till) {
            OpenReportMenu(till);
            ClosePeriod(till);
            Open(till, Screens::Start);
        });
        if (isAway) shop.Client.Start();
        for (TillProcess* till : {&shop.Server, &shop.Client})
            till->Until([=] { return SystemData_GetCounter32(ReportPeriod::Day) == next; });
    }
    shop.Server.Do([](Till& till) { Audited(till); });
}

TEST(TwoTills, TheServerKeepsAccountsAndCards) {
    constexpr uint16_t moreau = 11, prepaid = 11, onAccount = 12, choose = 12, load = 11;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        Function(till, Command::Customer);
        till.TouchText("Atelier Moreau");
        till.TouchButton(choose);
        Function(till, Command::Document, onAccount);
        till.Do([] { EXPECT_EQ(CustomerAccount_Balance(moreau), -Noisette); });

        Function(till, Command::Card);
        till.Type("$7001\r");
        TouchKeys(till, "20:\r");
        till.TouchButton(load);
        EXPECT_FALSE(till.HasBox());
    });
    shop.Server.Until([] { return CustomerAccount_Find(moreau).value_or(AccountRecord{}).Balance == -Noisette; });
    shop.Server.Until([] { return Card_Balance(prepaid).value_or(CardBalance{}).Amount == 2000; });
}

} // namespace
