// What two tills of one shop have in common beside their bills.
#include "till/link/Staff.h"

#include "Files.h"
#include "bill/SpareRoom.h"
#include "bill/TrackIndex.h"
#include "core/file/DataFolders.h"
#include "customers/CustomerPages.h"
#include "customers/accounts/AccountDesk.h"
#include "customers/accounts/Payments.h"
#include "customers/cash/CashDesk.h"
#include "data/cards/CardBalances.h"
#include "data/items/Composition.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "data/records/Printers.h"
#include "data/records/Tables.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetupStore.h"
#include "data/records/Waiters.h"
#include "data/store/DatabaseBackup.h"
#include "data/store/Hooks.h"
#include "data/store/ImportFile.h"
#include "data/system/DocumentNumber.h"
#include "data/table/MasterEdit.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/RestaurantData.h"
#include "link/Requests.h"
#include "link/protocol/BillCommands.h"
#include "net/client/Away.h"
#include "net/client/LogOn.h"
#include "net/client/MasterData.h"
#include "net/client/PeriodEnd.h"
#include "net/exchange/Export.h"
#include "net/exchange/Import.h"
#include "net/exchange/ImportLines.h"
#include "net/exchange/Sheets.h"
#include "net/files/ClonePackage.h"
#include "net/files/Packages.h"
#include "platform/Clock.h"
#include "platform/Trouble.h"
#include "reports/PostedRequests.h"
#include "reports/archive/ReportArchive.h"
#include "reports/run/ReportRun.h"
#include "reports/run/SectionEntries.h"
#include "reports/stats/SetupList.h"
#include "setup/system/SystemMenus.h"
#include "shell/ClockCheck.h"
#include "till/CustomerDesk.h"
#include "till/Days.h"
#include "till/Maker.h"
#include "till/SettingsHand.h"
#include "till/Technician.h"
#include "till/reports/Manager.h"
#include "zones/CloneZones.h"
#include "zones/DateTimeZones.h"
#include "zones/ItemMenuZones.h"
#include "zones/MenuCompositionZones.h"

namespace {

using namespace Staff;

// Record numbers of the two payments whose names serve as the mark that travels from till to till.
// The tests give a mark a new word for each step, so a wait can't be satisfied by what an earlier
// step has left behind.
constexpr uint16_t Cheque = 2, Voucher = 3;

// Runs in the process of the till given. The record starts as a copy of Cash, so apart from the
// name the payment gets the fields of Cash, whatever it held before. It goes through MasterEdit,
// the way that the other till hears of.
void Rename(TillProcess& at, uint16_t payment, const char* name) {
    at.Do([=] {
        PaymentRecord record = Stored<PaymentRecord>(Cash);
        Stringx(name).CopyTo(record.Name, '\0');
        EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(payment, record));
    });
}

// Waits for both in one look: the name is stored, and the till knows of no change that it still
// has to fetch. The name alone could be there while others are on their way. An erased payment
// reads as an empty name, so "" waits for an erasure.
void Sees(TillProcess& at, uint16_t payment, const char* name) {
    at.Until([=] { return Text(Stored<PaymentRecord>(payment).Name) == name && !DBSync_IsBehind(); });
}

TEST(TwoTills, AClockThatIsSetAtTheServerIsTheClientsToo) {
    LinkedTills shop;
    const auto month = [](Till&) { return static_cast<int>(Time_GetSystem().Month); };
    const auto setAMonthOn = [](Till& till) {
        Open(till, Screens::DateTime);
        till.TouchAt({300, 200});
        till.Touch(DateTimeZones::Save);
    };
    // Has to be read before the server is set, since the wait below takes any other month for the
    // answer.
    const int before = shop.Client.Ask(month);
    shop.Client.Do([] { SetupEdit()->ClockReferenceTime = 2359; }); // it was switched on late in the evening
    shop.Server.Do(setAMonthOn);
    shop.Client.Until([=] { return Server().IsConnected() && Time_GetSystem().Month != before; });
    shop.Client.Until([] { return Clock_CheckPlausible(false); });
    // Kept as the goal for the last wait. The client moves its own clock a month on next, and has
    // to come back to this one: between the two the server's clock decides.
    const int servers = shop.Server.Ask(month);
    shop.Client.Do(setAMonthOn); // where nobody knows what was signed last
    shop.Client.Until([=] { return Server().IsConnected() && Time_GetSystem().Month == servers; });
}

TEST(TwoTills, TheServersFullDiskIsToldToWhoErasesTheTables) {
    LinkedTills shop;
    // Set in the server's process alone, and more than any disk can have free. The client's own
    // disk has room, so both the refusal and its reason, DiskFull, have to come over the link to
    // whoever asked for the erasing.
    shop.Server.Do([] { SpareRoom = UINT64_MAX; });
    shop.Client.Do([] {
        EXPECT_FALSE(OpenBills_EraseKinds(1, 1));
        EXPECT_EQ(LastTrouble, Trouble::DiskFull);
    });
}

TEST(TwoTills, ARecordThatIsChangedAtOneIsChangedAtTheOther) {
    LinkedTills shop;
    SignOn(shop.Client, Manager); // so it doesn't fetch all
    Rename(shop.Server, Cheque, "Shells");
    Sees(shop.Client, Cheque, "Shells");
    Rename(shop.Client, Voucher, "Pearls");
    Sees(shop.Server, Voucher, "Pearls");
    // The client made this change itself, but it is looked at again after the server has it: its
    // own change must also stand once nothing is left to fetch.
    Sees(shop.Client, Voucher, "Pearls");
    shop.Server.Do([] { MasterEdit<PaymentRecord>::Erase(Cheque); });
    Sees(shop.Client, Cheque, "");
    // The photo lies in the server's folder, while the record is erased at the client. The server
    // has to drop both, for a photo left behind would be there for the next waiter with number 3.
    shop.Server.Do([] { PutFile(Waiter_PhotoFile(3), "his face"); });
    shop.Client.Do([] { EXPECT_TRUE(MasterEdit<WaiterRecord>::Erase(3)); });
    shop.Server.Until([] { return !CWaiterCursor().Read(3) && !File_Exists(Waiter_PhotoFile(3)); });
}

TEST(TwoTills, AGroupThatIsSortedAtOneIsSortedAtTheOther) {
    LinkedTills shop;
    shop.Server.Do([] {
        CPluCursor item;
        EXPECT_TRUE(item.First());
        item.Record.KeyPlacement[0].Fixed = 1; // by hand
        EXPECT_TRUE(item.Write());
    });
    shop.Client.Do([] {
        CPluCursor item;
        EXPECT_TRUE(item.First());
        auto group = Stored<GroupRecord>(item.Record.GroupIndex);
        // Flipped and not set, so that the stored group differs whichever way it stood. The server
        // must answer the change by clearing Fixed of the item that was placed by hand there,
        // which the client never touched.
        group.NameSort ^= 1;
        EXPECT_TRUE(MasterEdit<GroupRecord>::Store(item.Record.GroupIndex, group));
    });
    shop.Server.Until([] {
        CPluCursor item;
        return item.First() && !item.Record.KeyPlacement[0].Fixed;
    });
}

TEST(TwoTills, WhoComesLaterKnowsWhatCashWasTakenFor) {
    static constexpr auto isNamed = [](const char* text) {
        const DrawerTextLabel labels = DrawerTextLabel_Load();
        return std::ranges::any_of(labels.Labels, [=](const auto& label) { return Text(label) == text; });
    };
    LinkedTills shop;
    // The client is dead while the first two texts come into being, so it can learn them only when
    // it comes back.
    shop.Client.Kill();
    shop.Server.Do([] {
        // One text is set as a label in its place, the other comes in with a cash movement of free
        // text. Both ways have to end in the same list.
        DrawerTextLabel_Change([](DrawerTextLabel& labels) { DrawerTextLabel_Set(labels, 2, "Deliveries"); });
        EXPECT_TRUE(CashInOut_RecordFreeText(1, -2000, "Taxi"));
    });
    shop.Client.Start();
    WaitForLink(shop.Client);
    shop.Client.Do([] { EXPECT_TRUE(CashInOut_RecordFreeText(1, -3000, "Flowers")); });
    // Asked at both, with all three texts in one look: the list fetched from the server must not
    // push out the client's, nor the client's "Flowers" the two that the server had before.
    for (TillProcess* at : {&shop.Client, &shop.Server})
        at->Until([] { return isNamed("Deliveries") && isNamed("Taxi") && isNamed("Flowers"); });
}

TEST(TwoTills, WhatAClientStoresWhileTheCableGoesIsNotLostWithoutAWord) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    // Cut before anything gets through, so the store has to be sent again over a new link.
    shop.CutAfter(0);
    Rename(shop.Client, Voucher, "Pearls");
    Sees(shop.Server, Voucher, "Pearls");
    // Here it is the answer that is lost: the server may have the change already while the client
    // can't know it. Both have to end with the new name all the same.
    shop.CutAtAnswerTo(Net::DbSyncUpdate::Code);
    Rename(shop.Client, Voucher, "Corals");
    for (TillProcess* till : {&shop.Server, &shop.Client}) Sees(*till, Voucher, "Corals");

    shop.UnplugAfter(0);
    // The store waits for the server as long as the cable is out, so it runs in a thread of its
    // own while the test goes on to change the server and plug the cable in.
    std::jthread manager([&] {
        shop.Client.Do([] {
            int told = 0;
            // Stands in for the person who touches the message box. The comma makes each answer
            // true, while the count goes up by one only when the text is the one looked for.
            AnswerMessage = [&](const Msg& message, const Stringx&) {
                return told += message.Text == std::string_view("Not saved on the server"), true;
            };
            PaymentRecord record = Stored<PaymentRecord>(Voucher);
            Stringx("Sand").CopyTo(record.Name, '\0');
            EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(Voucher, record));
            // The answering function holds a reference to told, which ends with this block, so it
            // must be taken away before.
            AnswerMessage = nullptr;
            // Store returned true, for the client has the record itself. This one message is how
            // the person learns that the server hasn't got it.
            EXPECT_EQ(told, 1);
        });
    });
    // Gives the client time to be in the middle of its store when the server changes something
    // else.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    Rename(shop.Server, Cheque, "Shells"); // so the client fetches all
    shop.Unplug(false);
    manager.join();
    // "Sand" is gone at the client too: fetching all puts the server's record over the one that
    // couldn't be sent, so the two don't stay different.
    for (TillProcess* till : {&shop.Server, &shop.Client}) Sees(*till, Voucher, "Corals");

    shop.UnplugAfter(0);
    shop.Client.DoUntilKilled([](Till& till) { // by somebody who has waited long enough
        // SIGKILL ends the whole process whichever thread raises it, so it strikes while the other
        // thread is still held up in the store. That is also why the result of the store isn't
        // looked at.
        std::thread([] {
            std::this_thread::sleep_for(std::chrono::seconds(1));
            raise(SIGKILL);
        }).detach();
        till.Do([] {
            PaymentRecord record = Stored<PaymentRecord>(Voucher);
            Stringx("Sand").CopyTo(record.Name, '\0');
            MasterEdit<PaymentRecord>::Store(Voucher, record);
        });
    });
    shop.Unplug(false);
    shop.Client.Start();
    // Killed in the middle of its store, the till has had no chance to say anything. After the
    // start it must have what the server has, and not "Sand".
    Sees(shop.Client, Voucher, "Corals");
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
    constexpr uint16_t mostFrames = 8;
    // Runs with 0, 2, 4, 6 and 8 frames. With 0 the link is up and the change itself is cut; in
    // the other passes the change is made while the cable is out, and the log-on afterwards is cut
    // after so many frames.
    for (uint16_t frames = 0; frames <= mostFrames; frames += 2) { // the change, or the log-on that brings it, is cut
        if (frames) shop.Unplug(true);
        if (frames == 0) shop.CutAfter(0);
        shop.Server.Do([=] {
            auto bar = Stored<PrinterRecord>(1);
            // Another value in each pass, 555, 557 and so on up to 563, so that the wait can't be
            // ended by what the pass before has brought.
            bar.TimeOut = 555 + frames;
            EXPECT_TRUE(MasterEdit<PrinterRecord>::Store(1, bar));
        });
        // The cut is laid before the cable goes in, so the count begins with the first frames of
        // the log-on.
        if (frames) shop.CutAfter(frames), shop.Unplug(false);
        shop.Client.Until([=] { return Stored<PrinterRecord>(1).TimeOut == 555 + frames; });
        // Without this a pass whose traffic is shorter than the count would succeed without having
        // been disturbed.
        EXPECT_TRUE(shop.WasCut());
    }
    // Given to the client here and to the server further down. Both then stand at 255 while their
    // data differ, so the client may not take the equal number as a sign that it has missed
    // nothing.
    const auto setCycle = [] { SystemData_Change([](auto& data) { data.DataCycle = 255; }); };
    shop.Client.Do(setCycle); // as when it fell behind before it had heard the server's
    shop.Client.Kill();
    Rename(shop.Server, Cheque, "Shells");
    shop.Server.Do([] {
        auto bar = Stored<PrinterRecord>(1);
        bar.TimeOut = 777;
        EXPECT_TRUE(MasterEdit<PrinterRecord>::Store(1, bar) && MasterEdit<PrinterRecord>::Erase(2));
        // Written by the cursor itself and not through MasterEdit. The client fetches the printers
        // and must still not have port 9 afterwards, since each till keeps its own document
        // printer.
        CPrinterCursor receipts; // its own, as on the screen of its printers
        EXPECT_TRUE(receipts.Read(FirstDocumentPrinter));
        receipts.Record.Port = 9;
        EXPECT_TRUE(receipts.Write());
    });
    shop.Server.Do(setCycle);
    shop.Server.Do([] { // a third till was switched off for good while it fetched them
        PutFile(DataFolder(DataFolders::Networking) + "\\DbSyncro\\DbSyncroData.003", std::string(4'000'000, ' '));
    });
    shop.Client.Start();
    Sees(shop.Client, Cheque, "Shells");
    // Looks for what was changed and for what was erased: a fetch that only adds and overwrites
    // would leave printer 2 at the client.
    shop.Client.Until([] { return Stored<PrinterRecord>(1).TimeOut == 777 && !CPrinterCursor().Read(2); });
    shop.Client.Do([] { EXPECT_NE(Stored<PrinterRecord>(FirstDocumentPrinter).Port, 9); });
    sell();
    // The first sale was ticket 1. One ticket 2 shows that the number went on after the client had
    // taken over the server's data, and the server's books below hold both sales, none twice.
    shop.Client.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "Ticket 2/"), 1); });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette, Noisette}); });

    Rename(shop.Server, Cheque, "Pearls");
    Sees(shop.Client, Cheque, "Pearls");
    const int cycle = shop.Server.Ask([](Till&) { return int{SystemData_GetCycle()}; });
    shop.Client.Kill(); // for a season, in which the cycle comes round
    Rename(shop.Server, Cheque, "Corals");
    shop.Server.Do([=] {
        // The cycle is turned on until it is again at the value at which the client was killed. A
        // client that compares nothing but the cycle would think itself up to date and keep
        // "Pearls".
        for (int days = 0; days < 2; days++) CloseBooksOf(ReportPeriod::Day);
        while (SystemData_GetCycle() != cycle) SystemData_NextCycle();
    });
    shop.Client.Start();
    Sees(shop.Client, Cheque, "Corals");
}

TEST(TwoTills, AClientFollowsABackupThatIsRestoredAtItsServer) {
    LinkedTills shop;
    shop.Server.Do([] {
        PlugIn("Storage Card");
        // Made before the name is changed, so it holds the first name, "Account". Restoring it
        // takes the server back to older data, and the client has to follow backwards as well.
        EXPECT_EQ(Database_BackupToCard(1), BackupResult::Done);
    });
    Rename(shop.Server, Cheque, "Shells");
    Sees(shop.Client, Cheque, "Shells");
    shop.Server.Do([] { EXPECT_TRUE(Database_RestoreFromArchive(Database_Backups().back().Full())); });
    Sees(shop.Client, Cheque, "Account");
}

TEST(TwoTills, AClientFollowsItsServerWhoseOwnerHasErasedAll) {
    LinkedTills shop;
    shop.Server.Do([] {
        EXPECT_TRUE(MasterData_EraseAll(1));
        PosLink_ReloadCycle();
    });
    // Both the waitress and the items have to be gone: the client mustn't go on selling from its
    // own copy.
    shop.Client.Until([] { return !CWaiterCursor().FindByCode(Waitress) && !CPluCursor().First(); });
    shop.Client.Do([] { // it could have been the last till that had them
        EXPECT_NE(FileText(Csv_ErasedSheets()).find("Cappuccino"), std::string::npos);
    });
    // The waitress's code is no longer known here, but the manager must still get in.
    SignOn(shop.Client, Manager);
}

// Else the first one who comes while the server is dead would pass for known there.
TEST(TwoTills, AClientThatWasOffForgetsTheLastCustomerToo) {
    LinkedTills shop;
    shop.Client.Kill();
    shop.Server.Do([] {
        // First is asked anew after each erasure, as the record it found is gone by then. The loop
        // ends when the table is empty. The client is off all the while and hears of none of this.
        for (TableCursor<CustomerRecord> customer; customer.First();)
            EXPECT_TRUE(MasterEdit<CustomerRecord>::Erase(customer.Number));
    });
    shop.Client.Start();
    shop.Client.Until([] { return !TableCursor<CustomerRecord>().First(); });
}

TEST(TwoTills, AClientFollowsASheetThoughThePowerWentAsItsServerImportedIt) {
    LinkedTills shop;
    shop.Server.DoUntilKilled([](Till& till) {
        till.Do([] {
            // Kills the server from within the import, at the moment when it reports that the menu
            // lists have changed. The sheet is then partly worked through, and nobody is left to
            // tell the client.
            MenuListsChanged.Call = [] { raise(SIGKILL); };
            PutFile("\\Flash Disk\\new.csv", "A;PRICE1;\n101;3.00;\n");
            Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1);
        });
    });
    shop.Server.Start();
    // The sheet's 3.00 is stored as 300. It is asked of both, for the price must have survived at
    // the server and the client must learn of it although the import never came to its end.
    for (TillProcess* till : {&shop.Server, &shop.Client})
        till->Until([] { return Stored<PluRecord>(Coffee).Prices[0] == 300; });
}

TEST(TwoTills, ASheetReachesAClientThatStaysOnItsSalesPageBetweenTwoSales) {
    const auto waitAMinute = [](Till& till) {
        // Moves the till's clock on instead of waiting, so that what it does with a new minute
        // happens within the test.
        till.Do([] { WallClock_Set(WallClock_Now() + std::chrono::minutes(1)); });
        till.Do([] {});
    };
    LinkedTills shop;
    SignOn(shop.Client, Waitress);
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"); });
    shop.Server.Do([] {
        PutFile("\\Flash Disk\\new.csv", "A;PRICE1;\n103;5.00;\n");
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
    });
    // The client has a bill open and asks for nothing by itself; the answer to the ping lets it
    // hear that it is behind. It is meant to know of the change here, but not to fetch it yet.
    shop.Client.Do([] { Server().Send<Net::Ping>(); });
    shop.Client.Until([] { return DBSync_IsBehind(); });
    shop.Client.Do(waitAMinute);
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        // A minute has gone by with the bill open, and the second one still costs the old price:
        // the fetch waits until the bill is paid, so one bill doesn't carry two prices for the
        // same item.
        EXPECT_EQ(till.Records().Bill.RunningTotal, 2 * Noisette);
        Pay(till);
        till.TouchDigits("2"); // stays
    });
    shop.Client.Do(waitAMinute);
    shop.Client.Until([] { return !DBSync_IsBehind(); });
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        // The 2 typed before the fetch counts for this touch, so the total is 2 times 5.00, or
        // 1000. It shows that the new price has arrived and that the fetch didn't wipe out what
        // was typed.
        EXPECT_EQ(till.Records().Bill.RunningTotal, 2 * 500);
    });
}

TEST(TwoTills, ANewVatRateOfTheServerStandsOnAClientsReceipts) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) { SellCappuccinos(till, 1); });
    shop.Server.Do([](Till& till) {
        Books_Of(till);
        // The rate can't be changed once something was sold in the running day, as the end of this
        // test shows, so the day of the first sale is closed first.
        till.Do([] { CloseBooksOf(ReportPeriod::Day); });
    });
    SignOn(shop.Client, Manager); // and stays
    shop.Server.Do([] {
        PutFile("\\Flash Disk\\new.csv", "TAX;RATE;\n1;13;\n");
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
    });
    // The rate is kept in hundredths of a percent: the sheet's 13 becomes 1300.
    shop.Client.Until([] { return ::Setup().VatRates[0] == 1300 && !DBSync_IsBehind(); });
    shop.Server.Do([] {
        // Set to 11 % only while the file is written, then put back to 13 %. So it is the import
        // that must bring the 11 % to the server and from there to the client.
        SetupEdit()->VatRates[0] = 1100;
        EXPECT_TRUE(ImportData_Write(DataFolder(DataFolders::Import) + "\\ImportData.fls"));
        SetupEdit()->VatRates[0] = 1300;
        EXPECT_TRUE(ApplyImport(KeyPagesOf::Import));
    });
    shop.Client.Until([] { return ::Setup().VatRates[0] == 1100 && !DBSync_IsBehind(); });
    shop.Server.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::Vat);
        hand.Type("Label", "Lunch");
        hand.Exit();
    });
    shop.Client.Until([] {
        VatLabelRecord label{};
        return Table_Read(1, label) && Text(label.Label) == "Lunch" && !DBSync_IsBehind();
    });
    // Two visits to the page: 12 is typed and the page left, which stores it; then 14 is typed and
    // the page stays open. The client must get 1200 and nothing of the 14. The open page is taken
    // up again at the end.
    shop.Server.Do([](Till& till) {
        SettingsHand hand(till);
        hand.GoTo(Screens::Vat);
        hand.Type("VAT 1%", "12");
        hand.Exit();
        hand.GoTo(Screens::Vat);
        hand.Type("VAT 1%", "14");
    });
    shop.Client.Until([] { return ::Setup().VatRates[0] == 1200 && !DBSync_IsBehind(); });
    shop.Client.Do([](Till& till) {
        till.TouchText("Cappuccino");
        Pay(till);
        // The tax is reckoned at the server's new rate: 12 % of 3,75 is 0,45.
        EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "12,00%               3,75        0,45"), 1);
        till.Do([] {
            ReportContext run(CSetupList::Of(false), ReportPeriod::Month, ReportKind::Reading);
            EXPECT_TRUE(Report_WriteFile(Report_ScreenFile(), run, SectionChoice().set(VatSlot)));
            const std::string month = FileText(Report_ScreenFile());
            // The month covers both sales, the first made at 10 % and the second at 12 %. Each
            // must stand under the rate it was sold at, with 0,38 and 0,45 of tax, and not all
            // under the newest rate.
            for (const char* part : {"10,00 %", "0,38", "12,00 %", "0,45"})
                EXPECT_NE(month.find(part), month.npos) << part << month;
        });
        SignOff(till);
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::Vat);
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::MainMenu) << "the server signs";
    });
    shop.Server.Do([](Till& till) {
        // Leaving the page now would store the 14 typed before. The server has to refuse, because
        // the client has sold at 12 % since, and one day can't have two rates for the same tax.
        SettingsHand(till).Exit();
        Expect(till, "before the day is closed");
        EXPECT_EQ(::Setup().VatRates[0], 1200) << "the client has sold at it";
    });
}

TEST(TwoTills, GuestsPayTheSameAtBothWhenTheServersSettingsChange) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Server.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::SetupMenu);
        hand.GoTo(Screens::SystemSettings);
        hand.Toggle("Tax Excluded");
        hand.Choose("Value x Truncation", "0,10");
        hand.Exit();
    });
    WaitForLink(shop.Client);
    // Both settings go into what a guest pays, so they are looked for together. The choice "0,10"
    // is stored as 2, the number of the choice and not an amount.
    shop.Client.Until([] { return ::Setup().TaxExcluded && ::Setup().TruncationUnit == 2; });
}

TEST(TwoTills, ReportsAreLockedAndKeysNamedAtBothAsAtTheServer) {
    constexpr size_t entry = 6;
    LinkedTills shop;
    shop.Server.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::Navigation);
        hand.GoTo(Screens::SectionLocks);
        // The title is taken from the table by the same index that the client is asked for below,
        // so the two can't mean different sections.
        hand.Choose(ReportTitle_OnScreen(ChoosableSections[entry].Title).View(), "Lock to OFF");
        hand.Exit();
    });
    shop.Client.Until([] { return SectionLock_Of(entry) == SectionLock::Off; });
    shop.Server.Do([](Till& till) {
        SettingsHand hand(till);
        hand.GoTo(Screens::MainMenu);
        hand.GoTo(Screens::TrackSetups);
        hand.Open("Take-away");
        hand.Open("Quick Key 2");
        hand.Type("Text", "Waiting");
        hand.Second();
        hand.Save();
        hand.Exit();
    });
    // Counted from nought here: "Quick Key 2" on the page is index 1.
    shop.Client.Until([] { return QuickButton_Label(1, 1) == "Waiting"; });
}

TEST(TwoTills, GuestsPayForeignMoneyAtTheServersRateAtBoth) {
    LinkedTills shop;
    shop.Server.Do([] {
        CurrencyRecord dollar{};
        dollar.Rate = 1170;
        EXPECT_TRUE(MasterEdit<CurrencyRecord>::Store(1, dollar));
    });
    shop.Client.Until([] { return Currency_Convert(1000, 1) == 1170; });
}

TEST(TwoTills, WhoLeftASaleAtTheCounterIsErasedAtNeither) {
    static constexpr uint16_t hugo = 2;
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    shop.Server.Do([](Till& till) {
        till.TouchText("Noisette");
        SignOff(till);
    });
    for (TillProcess* at : {&shop.Server, &shop.Client}) {
        // The client must have heard of the open sale before it is asked to erase the waiter; else
        // it would have no ground to refuse.
        at->Until([] { return TrackIndex_HasOpenHigh(); });
        at->Do([](Till& till) {
            SettingsHand hand(till);
            hand.LogIn();
            hand.GoTo(Screens::Waiters);
            hand.Row("Hugo");
            hand.Second();
            EXPECT_TRUE(till.Shows("his sale at the counter is open"));
            till.Answer(true);
            till.Do([] { EXPECT_TRUE(CWaiterCursor().Read(hugo)); });
            hand.Exit();
        });
    }
}

TEST(TwoTills, WhoRenamesAnItemLeavesItThePriceThatASheetHasJustBrought) {
    static constexpr uint16_t coffee = 101;
    // In one pass the item's page is opened after the sheet has reached the server but while the
    // client is still behind, in the other it was open before. Either way the page may hold the
    // old price when it is saved.
    for (const bool isOpen : {false, true}) {
        LinkedTills shop;
        const auto openItem = [&] {
            shop.Client.Do([](Till& till) {
                SettingsHand hand(till);
                hand.OpenItem(101);
            });
        };
        shop.Client.Do([](Till& till) { SettingsHand(till).LogIn(); }); // so it doesn't fetch all
        if (isOpen) openItem();
        shop.Server.Do([] {
            PutFile("\\Flash Disk\\new.csv", "A;PRICE1;\n101;77;\n");
            EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
        });
        shop.Client.Until([] { return DBSync_IsBehind(); });
        if (!isOpen) openItem();
        shop.Client.Do([](Till& till) {
            SettingsHand hand(till);
            hand.Type("Description", "Mocha");
            hand.Save();
        });
        shop.Server.Until([] {
            const auto item = Stored<PluRecord>(coffee);
            // Both in one record: the page was saved for its new name only. If the client sent all
            // that it had read, the old price would come back over the 7700 that the sheet's 77
            // stands for.
            return Text(item.Description) == "Mocha" && item.Prices[0] == 7700;
        });
    }
}

TEST(TwoTills, WhoOpensAMenusPartsSeesThoseThatASheetHasJustBrought) {
    static constexpr uint16_t menu = 852;
    static constexpr auto hasThem = [] {
        CPluCursor item;
        // The sheet gives the course first and then the item, "4;1107", while a component has the
        // item first: {1107, 4}.
        return item.Read(menu) && Composition_Read(item).Parts() == std::vector<Component>{{1107, 4}};
    };
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.OpenItem(852);
    });
    shop.Server.Do([] {
        PutFile("\\Flash Disk\\new.csv", "FIX;MENU;COURSE;ITEM;\n;852;4;1107;\n");
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
    });
    shop.Client.Until([] { return DBSync_IsBehind(); });
    shop.Client.Do([](Till& till) {
        till.TouchButton(ItemMenuZones::Parts);
        ASSERT_EQ(till.Screen(), Screens::MenuComposition);
        // Nothing is changed on the page before it is saved. Had it been filled with the parts
        // known before the sheet, this save would write the old ones over the new at both tills.
        till.TouchButton(MenuCompositionZones::Save);
        till.Do([] { EXPECT_TRUE(hasThem()); });
    });
    shop.Server.Do([] { EXPECT_TRUE(hasThem()); });
}

TEST(TwoTills, OneCopiesItsProgrammingToTheOther) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        till.Do([] {
            TableCursor<GroupRecord> group; // which tells nobody
            group.Read(1);
            // The literal is copied with its closing zero, so what is left of a longer name behind
            // it isn't read.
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
    // The group was written past MasterEdit, so the name can get here only with the package that
    // the client has sent.
    shop.Server.Until([] { return Text(Stored<GroupRecord>(1).Name) == "Shells"; });
}

TEST(TwoTills, SheetsThatAClientImportsReachTheServerAndStay) {
    static constexpr uint16_t coffee = 101, menu = 852, specials = 2850;
    LinkedTills shop;
    shop.Client.Do([] {
        // The department comes first, as the item's line names it by "Specials", a name that this
        // same sheet brings in. The lines after it reach the menus, the payments and the till's
        // own counters.
        PutFile("\\Flash Disk\\new.csv", "D;NUMBER;NAME;\n2850;50;Specials;\nA;PRICE1;DEPARTMENT;\n101;77;Specials;\n"
                                         "FIX;MENU;COURSE;ITEM;\n;852;4;1107;\nPAY;NAME;\n9;Lunch card;\n"
                                         "DOC;COUNTER;\n1;500;\n");
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
    });
    const auto hasIt = [] {
        const auto item = Stored<PluRecord>(coffee);
        return item.Prices[0] == 7700 && item.DeptIndex == specials && Menu_CountComponents(menu) == 1 &&
               Text(Stored<PaymentRecord>(9).Name) == "Lunch card" && !DBSync_IsBehind();
    };
    shop.Server.Until(hasIt);
    const int cycle = shop.Server.Ask([](Till&) { return SystemData_GetCycle(); });
    shop.Client.Do([] { Server().Send<Net::Ping>(); });
    // With the cycles equal the client has taken in what the server had to tell, and the sheet's
    // data must still be there: hearing of its own changes mustn't undo them.
    shop.Client.Until([=] { return SystemData_GetCycle() == cycle && hasIt(); });
    shop.Server.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), 1u) << "each till counts its own"; });
    shop.Client.Do([] {
        EXPECT_EQ(DocCounters_Get(Receipt), 500u);
        // The exported sheets also hold kinds that a client may not change, and they are accepted
        // as long as they say what is stored already. The next sheet renames a menu, so it is
        // refused and "Lunch" stays.
        EXPECT_TRUE(Csv_ExportAll(ProfileOf::UsbDisk, "\\Flash Disk\\all.csv"));
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\all.csv", 1).IsDone()) << "nothing is new";
        PutFile("\\Flash Disk\\new.csv", "MN;NAME;\n1;Evening;\n");
        EXPECT_FALSE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone()) << "it would stay here";
        EXPECT_EQ(Text(Stored<MenuRecord>(1).Name), "Lunch");
    });

    shop.Unplug(true);
    shop.Client.Do([] {
        PutFile("\\Flash Disk\\new.csv", "A;PRICE1;\n101;78;\n");
        // With the cable out the import must not report success, even though nothing is wrong with
        // the sheet itself.
        EXPECT_FALSE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone())
            << "the server doesn't have it";
    });
}

TEST(TwoTills, ANewCardOfAClientsSheetBeginsWithNothingOnIt) {
    LinkedTills shop;
    shop.Server.Do([] {
        CCardCursor erased;
        // A number is taken, loaded with 5000 and given free again. The new card of the sheet can
        // get this very number, and must not find the money of the one before it.
        ASSERT_TRUE(erased.FindFree());
        erased.Record.Type = CardType::CashLess;
        EXPECT_TRUE(erased.Write(erased.Number) && Card_Book(erased.Number, {CardOperation::Reload, 5000, 1, 1}));
        EXPECT_TRUE(erased.Delete(erased.Number));
    });
    shop.Client.Do([] {
        const Stringx sheet("CA;TYPE;CODE;\n;|i;2929;\n", {static_cast<int>(CardType::CashLess)});
        PutFile("\\Flash Disk\\new.csv", sheet.View());
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
    });
    shop.Server.Do([] {
        const auto balance = Card_Balance(CCardCursor().FindByCode("2929"));
        // There must be a balance and it must be 0: a card that the server doesn't know fails here
        // just as one that has inherited the 5000.
        EXPECT_TRUE(balance && balance->Amount == 0);
    });
}

// The frames that carry three updates and their answers
TEST(TwoTills, ASheetThatIsCutOffIsAtTheServerAsAWholeOrNotAtAll) {
    // Three updates and three answers make six frames. After 3 the sheet is cut off halfway; after
    // 5 the server has all of it and only the last answer is lost.
    static constexpr int newOnes = 60, betweenUpdates = 3, lastAnswer = 5;
    constexpr auto items = [](Till& till) {
        int count = 0;
        till.Do([&] { count = static_cast<int>(Sheet_Records(Sheet::Items).size()); });
        return count;
    };
    LinkedTills shop;
    int expected = shop.Server.Ask(items);
    for (const int frames : {betweenUpdates, lastAnswer}) {
        for (const bool killsServer : {false, true}) {
            shop.CutAfter(frames, killsServer);
            const int isDone = shop.Client.Ask([](Till& till) {
                std::string sheet = "A;NAME;DEPARTMENT;PRICE1;\n";
                // The number is left empty, so each line makes a new item, and a later pass with
                // the same names adds 60 more instead of changing those of the pass before.
                for (int i = 0; i < newOnes; i++) sheet += ";Wine " + std::to_string(i) + ";Hot drinks;5;\n";
                PutFile("\\Flash Disk\\new.csv", sheet);
                bool isDone = false;
                till.Do([&] { isDone = Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone(); });
                return int{isDone};
            });
            EXPECT_TRUE(shop.WasCut());
            EXPECT_EQ(isDone, frames == lastAnswer) << "it is told what has come of it";
            // Adds 60 or nothing. Over the four passes the number of items goes up by 0, 0, 60 and
            // 60, and a part of a sheet at either till would show at once.
            expected += isDone * newOnes;
            WaitForLink(shop.Client);
            shop.Client.Until([] { return !DBSync_IsBehind(); });
            for (TillProcess* till : {&shop.Server, &shop.Client}) EXPECT_EQ(till->Ask(items), expected) << killsServer;
        }
    }
}

TEST(TwoTills, WhatAClientCantSendIsOnlyShownThere) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::Menus);
        Expect(till, "Only on the server");
        EXPECT_FALSE(hand.MayTouch("Lunch"));
        hand.Exit();
        hand.GoTo(Screens::SetupMenu);
        hand.GoTo(Screens::SystemSettings);
        // The same page has both sorts of settings: those that the server decides for all can't be
        // touched here, while those of the till itself can.
        EXPECT_FALSE(hand.MayTouch("Tax Excluded"));
        EXPECT_TRUE(hand.MayTouch("Touch Beep Off")) << "it is the till's own";
    });
}

TEST(TwoTills, ASheetOfAClientTakesNothingBackThatWasChangedAfterIt) {
    static constexpr uint16_t coffee = 101;
    LinkedTills shop;
    SignOn(shop.Server, Waitress);
    shop.Client.Do([] {
        PutFile("\\Flash Disk\\new.csv", "A;PRICE1;\n101;77;\n");
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
    });
    shop.Server.Do([] {
        auto item = Stored<PluRecord>(coffee);
        // Checks the sheet's price and puts the new one in its place in a single step: exchange
        // gives back the 7700 that was there and leaves 7800 to be stored.
        EXPECT_EQ(std::exchange(item.Prices[0], 7800), 7700) << "also while somebody works here";
        EXPECT_TRUE(MasterEdit<PluRecord>::Store(coffee, item));
    });
    // With nobody signed on, the server is free for whatever it had put off. If the sheet were
    // taken in now once more, 7700 would come back over the later 7800.
    shop.Server.Do([](Till& till) { SignOff(till); });
    for (TillProcess* till : {&shop.Server, &shop.Client})
        till->Until([] { return Stored<PluRecord>(coffee).Prices[0] == 7800 && !DBSync_IsBehind(); });
}

TEST(TwoTills, APackageThatHasWaitedLongBringsItsRoomsButNoOldPrice) {
    static constexpr uint16_t coffee = 101;
    static constexpr const char* room = "\\1RoomBkg.bmp";
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Server.Do([] {
        PutFile(DataFolder(DataFolders::Menu) + room, "picture");
        EXPECT_TRUE(ClonePackage_Build(CloneRooms) && PosLink_SendClonePackage(1 << 1));
    });
    // The package has arrived but waits, as the manager is signed on at the client. From here on
    // its contents grow old.
    shop.Client.Until([] { return SystemData.ClonePackage != 0; });
    shop.Server.Do([] {
        PutFile("\\Flash Disk\\new.csv", "A;PRICE1;\n101;77;\n");
        EXPECT_TRUE(Csv_ImportFile(ProfileOf::UsbDisk, "\\Flash Disk\\new.csv", 1).IsDone());
    });
    shop.Unplug(true);
    shop.Unplug(false); // it fetches all when it comes back
    WaitForLink(shop.Client);
    // Lets the waiting package in after the newer price has been fetched. Its room picture has to
    // arrive, but the price must stay at 7700 and not go back to the one from before the package.
    shop.Client.Do([](Till& till) { SignOff(till); });
    shop.Client.Until([] { return File_Exists(DataFolder(DataFolders::Menu) + room) && !DBSync_IsBehind(); });
    shop.Client.Do([] { EXPECT_EQ(Stored<PluRecord>(coffee).Prices[0], 7700); });
}

// Raises one byte of the version in each log-on frame that carries data, so the client takes its
// server for one with other software. Returning true lets the frame go on; false would swallow it.
bool PretendsAnotherVersion(LinkFrame& frame) {
    if (frame.Head.Command == Net::LogOn::Code && !frame.Data.empty()) frame.Data[offsetof(Net::LogonReply, Version)]++;
    return true;
}

TEST(TwoTills, AClientTakesItsServersSoftwareOnce) {
    LinkedTills shop;
    SignOn(shop.Client, Manager); // at the start screen it would start anew at once
    // The root is set for this process, and the order counts: the maker is created in the client's
    // folder, then the upgrade is put into the server's, from where the client has to fetch it.
    Root_Set(shop.Client.Folder.Root);
    const Maker maker;
    Root_Set(shop.Server.Folder.Root);
    maker.PutUpgrade("\\Flash Disk\\Q7R\\Dati\\Networking\\FwFolder\\");
    shop.Meddles = PretendsAnotherVersion;
    // The file is deleted after each pass. The first log-on installs it; the second meets the same
    // foreign version and must not install it again, so the file stays missing.
    for (const char* installed : {"new", "(missing)"}) {
        shop.Unplug(true);
        shop.Unplug(false);
        WaitForLink(shop.Client);
        shop.Client.Do([=] {
            EXPECT_TRUE(PosLink_WasUpgraded());
            EXPECT_EQ(FileText(DataRoot() + "\\Dll\\New.dll"), installed);
            File_Delete(DataRoot() + "\\Dll\\New.dll");
        });
    }
}

TEST(TwoTills, APeriodEndsForBothWhenTheServerClosesIt) {
    LinkedTills shop;
    for (const ReportPeriod last : {ReportPeriod::Shifts, ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year}) {
        for (const bool isAway : {false, true}) {
            WaitForLink(shop.Client);
            shop.Client.Do([](Till& till) { SellCappuccinos(till, 1); });
            // Read before the closing: each closing moves the counter of its period on by one, and
            // both tills must end at exactly this number.
            const uint32_t next = shop.Server.Ask([=](Till&) { return int(SystemData_GetCounter32(last)); }) + 1;
            if (isAway) shop.Client.Kill();
            shop.Server.Do([=] {
                // Shifts are closed by themselves. A longer period takes the shorter ones with it
                // in rising order: for the month, the day is closed first and then the month.
                if (last == ReportPeriod::Shifts) return CloseBooksOf(last);
                for (const auto period : {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year})
                    if (period <= last) CloseBooksOf(period);
            });
            if (isAway) shop.Client.Start();
            for (TillProcess* till : {&shop.Server, &shop.Client}) {
                till->Until([=] {
                    const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
                    // The right counter isn't enough: the payments of the period must be at nought
                    // too, or the old period's takings would go on into the new one. This is also
                    // asked of a client that was dead during the closing.
                    return SystemData_GetCounter32(last) == next && payments.Row(1, int(last)).Amount() == 0;
                });
            }
        }
    }
    shop.Server.Do([](Till& till) { Audited(till); });
}

// Puts itself in the place of the disk for as long as it lives and holds the first opening of a
// closure file up for a second. The exchange sets the mark as it is read, so later openings go
// straight on to Disk.
class SlowClosing : public Disk { // once the other tills have heard of it
public:
    SlowClosing() { Disk_Use(this); }
    ~SlowClosing() override { Disk_Use(nullptr); }

    int Open(std::string_view path, int flags) override {
        if (path.find("NFClosure") != path.npos && !std::exchange(HasWaited, true))
            std::this_thread::sleep_for(std::chrono::seconds(1));
        return Disk::Open(path, flags);
    }

private:
    bool HasWaited = false;
};

TEST(TwoTills, AClientThatComesBackDuringAClosingBeginsTheNewDayOnce) {
    LinkedTills shop;
    const auto comesBack = [&] {
        shop.Unplug(true);
        shop.Unplug(false);
    };
    {
        // The thread is joined at the end of this block, so the closing is finished before the
        // client sells. Until then the server is busy with it, while the client already counts the
        // new day and loses its link.
        const std::jthread manager([&] {
            shop.Server.Do([] {
                const SlowClosing slow;
                CloseBooksOf(ReportPeriod::Day);
            });
        });
        shop.Client.Until([] { return SystemData_GetCounter32(ReportPeriod::Day) == 1; });
        comesBack();
    }
    WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) { SellCappuccinos(till, 1); });
    comesBack();
    WaitForLink(shop.Client);
    // Exactly one sale. If the client began the day again when it came back the second time, the
    // drawer would be at nought.
    shop.Client.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, CappuccinoPrice); });
}

TEST(TwoTills, AClientsOwnClosingsAreAllKept) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        for (int i = 0; i < 2; i++) {
            SellCappuccinos(till, 1);
            till.Do([] { CloseBooksOf(ReportPeriod::Day); });
        }
        // Two closings shortly after one another have to leave two reports in the till's archive;
        // the second may not take the place of the first.
        till.Do([] { EXPECT_EQ(ReportArchive_List(ArchiveSite::Till).size(), 2u); });
    });
}

TEST(TwoTills, BeginTheirNumbersAnewWithTheFiscalYear) {
    LinkedTills shop;
    const auto sell = [&] {
        shop.Client.Do([](Till& till) { SellCappuccinos(till, 1); });
        return shop.Client.Ask([](Till& till) {
            const std::string receipt = Books_Of(till).Receipts.back();
            // Takes the number from the last receipt: atoi stops at the slash, so "Ticket 2/"
            // gives 2.
            return atoi(&receipt[receipt.find("Ticket ") + strlen("Ticket ")]);
        });
    };
    for (int i = 1; i < 3; i++) EXPECT_EQ(sell(), i);
    for (TillProcess* at : {&shop.Server, &shop.Client}) {
        at->Do([] {
            NfRestaurantData owner{};
            NF525_ReadRestaurantData(owner);
            owner.YearStart = 101;
            // The change of year is made due in the present year at both tills, without touching
            // the clock.
            owner.NextYearChange = static_cast<uint8_t>(Clock_ReadPacked().Year);
            NF525_WriteRestaurantData(owner);
        });
    }
    shop.Client.Do([] { EXPECT_TRUE(Away_End()); }); // it has sold alone this year
    shop.Server.Do([](Till& till) {
        till.Do([] {
            for (const auto period : {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year}) CloseBooksOf(period);
        });
        WaitFor(till, [&] { // a busy server begins the year with the next look
            bool hasBegun = false;
            till.Do([&] {
                Report_ChangeFiscalYear(false); // as each new minute does: no message is sure to come
                hasBegun = NF525_FiscalYearChange() == YearChange::NotDue;
            });
            return hasBegun;
        });
    });
    WaitForLink(shop.Client);
    EXPECT_EQ(sell(), 1);
    shop.Client.Do([] {
        DocCounters_Set(Receipt, 3); // the second was given, but never signed
        Server().Close();
    });
    WaitForLink(shop.Client);
    // The counter holds the next number to be given, and 3 would leave a gap after ticket 1. On
    // linking up again the client must fall back to 2, the first number that no signed receipt
    // has.
    EXPECT_EQ(sell(), 2);

    shop.Client.Do([] { // alone, it has sold once in the year that its server hasn't begun yet
        NfRestaurantData owner{}, ahead{};
        NF525_ReadRestaurantData(owner);
        ahead = owner;
        ahead.NextYearChange++;
        NF525_WriteRestaurantData(ahead);
        DocCounters_Set(Receipt, 2);
        EXPECT_TRUE(Away_End());
        DocCounters_Set(Receipt, 3); // the third of its server's year
        NF525_WriteRestaurantData(owner);
    });
    shop.Server.Do([](Till& till) { till.Type("2222\r"); }); // and stays over the next change
    shop.Server.Do([] {
        for (const auto period : {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year}) CloseBooksOf(period);
        PackedClock newYear = Clock_ReadPacked();
        newYear.Year++, newYear.Month = newYear.Day = 1;
        // Half an hour round within the same hour: 45 becomes 15. It is a different minute
        // whatever the clock showed.
        newYear.Minute = (newYear.Minute + 30) % 60; // it looks each minute
        Clock_SetPacked(newYear);
    });
    // One receipt was already sold in the new year, so the next number is 2. Beginning at 1 would
    // give that number twice, and 3 belongs to the year that has ended.
    shop.Client.Until([] { return DocCounters_Get(Receipt) == 2; });
    WaitForLink(shop.Client);
    EXPECT_EQ(sell(), 2);
}

TEST(TwoTills, AServerThatHangsHoldsUpNoTillForLong) {
    static bool hangs = false;
    // The frames vanish while the connection itself stays up, so the client gets no sign of a
    // broken link and can go by nothing but the time.
    LinkedTills shop([](LinkFrame&) { return !hangs; });
    shop.Client.Do([](Till&) { std::this_thread::sleep_for(std::chrono::seconds(5)); }); // of quiet
    hangs = true;
    shop.Client.Do([] {
        const uint32_t since = Ticks_Now();
        EXPECT_FALSE(Server().Ask<Net::GetDocCounters>());
        // Ticks are milliseconds, so the client has to give up within ten seconds. The unsigned
        // difference is right even if the counter runs over in between.
        EXPECT_LT(Ticks_Now() - since, 10'000u);
    });
    hangs = false;
    WaitForLink(shop.Client);
}

TEST(TwoTills, AnImpatientTouchKeepsNoTillFromItsServer) {
    LinkedTills shop;
    shop.Client.Do([] { EXPECT_FALSE(PosRole_ChangeWhileWaiting()); }); // nobody types a code
    WaitForLink(shop.Client);
}

// A backup of the day before doesn't know whose it is.
TEST(TwoTills, ACustomerWhoIsNewAtAClientGetsNobodysAccount) {
    static constexpr auto add = [](const char* name) {
        CustomerRecord customer{};
        Stringx(name).CopyTo(customer.FullName, '\0');
        return Customer_Add(customer, 0).Number;
    };
    LinkedTills shop;
    shop.Server.Do([] {
        const uint16_t dupont = add("Dupont");
        // The account has 1000 on it when its customer is erased, so the next new customer may get
        // the same number.
        EXPECT_TRUE(PostToAccount({MovementKind::Deposit, dupont, 1, Cash, 1000}, 1));
        EXPECT_TRUE(MasterEdit<CustomerRecord>::Erase(dupont));
    });
    // Expects no account at all, which is more than a balance of nought: neither the 1000 nor the
    // earlier customer's movements may show up for the new one.
    shop.Client.Do([] { EXPECT_EQ(CustomerAccount_Balance(add("Martin")), std::nullopt); });
}

// The client reads what the server has told it only while it stores its own.
TEST(TwoTills, WhatBothStoreInTheSameMomentIsTheSameAtBoth) {
    static constexpr auto store = [](const char* name) {
        auto payment = Stored<PaymentRecord>(Voucher);
        Stringx(name).CopyTo(payment.Name, '\0');
        EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(Voucher, payment));
        CustomerRecord customer{};
        Stringx(name).CopyTo(customer.FullName, '\0');
        EXPECT_NE(Customer_Add(customer, 0).Number, 0);
    };
    LinkedTills shop;
    WaitForLink(shop.Client);
    {
        const std::jthread cashier([&] {
            shop.Client.Do([] {
                // Holds the client up while the server stores after a tenth of a second. The
                // server's message then lies unread when the client begins with its own store.
                std::this_thread::sleep_for(std::chrono::seconds(1));
                store("Pearls");
            });
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        shop.Server.Do([] { store("Shells"); });
    }
    for (TillProcess* at : {&shop.Server, &shop.Client}) {
        // The client stored its name last, so it must win at both tills, although the server's
        // older one is read afterwards or in between.
        Sees(*at, Voucher, "Pearls");
        at->Do([] {
            int customers = 0;
            for (const auto& one : Table<CustomerRecord>()) customers += one.Name == "Pearls" || one.Name == "Shells";
            // For customers neither may win. Each till has added one, perhaps under the same free
            // number, and both must be there at both tills.
            EXPECT_EQ(customers, 2);
        });
    }
}

TEST(TwoTills, TheServerKeepsAccountsAndCards) {
    // Equal numbers here mean different things: 11 is a customer, a card and a button, and 12 is a
    // document and a button.
    constexpr uint16_t moreau = 11, prepaid = 11, onAccount = 12, choose = 12, load = 11;
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        Function(till, Command::Customer);
        till.TouchText("Atelier Moreau");
        till.TouchButton(choose);
        Function(till, Command::Document, onAccount);
        till.Do([] {
            // A sale on account puts the guest in debt, so the balance is negative. The client can
            // read it at once, though it is the server that keeps it.
            EXPECT_EQ(CustomerAccount_Balance(moreau), -Noisette);
            ReportContext run(CSetupList::Of(false), ReportPeriod::Day, ReportKind::Reading);
            const Path report = "\\Flash Disk\\Report.txt";
            EXPECT_TRUE(Report_WriteFile(report, run, SectionChoice().set(CustomerSlot)));
            const std::string text = FileText(report), title = "Customer Account";
            // The first and the last place of the title are the same only if it doesn't stand
            // there twice.
            EXPECT_EQ(text.find(title), text.rfind(title)) << "only its own sales, no balances";
        });

        Function(till, Command::Card);
        till.Type("$70010011\r");
        TouchKeys(till, "20:\r");
        till.TouchButton(load);
        EXPECT_FALSE(till.HasBox());
    });
    shop.Server.Until([] { return CustomerAccount_Balance(moreau) == -Noisette; });
    // A card without a balance counts as nought here, so the wait goes on until the 2000 are
    // booked.
    shop.Server.Until([] { return Card_Balance(prepaid).value_or(CardBalance{}).Amount == 2000; });

    // Kept to compare with after the refund: taking the item back passes through a sale page
    // again, but the bar must not be told to make another.
    const int ordered = shop.Server.Ask([](Till& till) { return TimesOn(Books_Of(till).Bar, "Noisette"); });
    shop.Client.Do([](Till& till) { // he gives it back
        if (!till.Shows("Noisette")) till.TouchKey(Command::LinkPage);
        till.TouchText("Noisette");
        Function(till, Command::Customer);
        till.TouchText("Atelier Moreau");
        till.TouchButton(choose);
        Function(till, Command::Refund);
        while (till.HasBox()) till.Answer(true);
    });
    // The refund on account takes the debt off again: minus the price and plus the price is
    // nought.
    shop.Server.Until([] { return CustomerAccount_Balance(moreau) == 0; });
    shop.Server.Do(
        [=](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Bar, "Noisette"), ordered) << "nobody makes it again"; });

    shop.Client.Do([] {
        auto customer = Stored<CustomerRecord>(moreau);
        Stringx("Moreau et Fils").CopyTo(customer.FullName, '\0');
        EXPECT_TRUE(Customer_Change(moreau, customer));
    });
    // The account file has a copy of the customer at its head, so the new name must reach that
    // copy at the server as well as the customer's own record.
    shop.Server.Do([] { EXPECT_EQ(Text(AccountFile_Read(moreau).Head.Customer.FullName), "Moreau et Fils"); });
}

} // namespace
