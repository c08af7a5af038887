/*
 * Starts the till under good and bad conditions and looks at what it makes of them: a new
 * terminal, a power cut, damaged or missing files, and the sign-in on the start screen. A
 * TillFolder keeps its files from one Run to the next, so a test prepares or spoils them in one
 * step and judges the next start. Within a run the tests touch and type as a waiter would, and
 * reach records and settings through Till::Do. Faulty disks are objects that hold for as long as
 * they are in scope.
 */
#include "till/Till.h"

#include "Eventually.h"
#include "FullDisk.h"
#include "KillDuring.h"
#include "UnreadableDisk.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/net/Adapter.h"
#include "core/store/PageStore.h"
#include "data/items/ItemChanges.h"
#include "data/records/Condiments.h"
#include "data/records/FtpDestinations.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Texts.h"
#include "data/records/Waiters.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "data/table/MasterEdit.h"
#include "fiscal/Nf525.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "net/scan/OwnAddress.h"
#include "platform/Paths.h"
#include "shell/Standby.h"
#include "till/Books.h"
#include "till/SecondTap.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "zones/FirstStartZones.h"
#include "zones/RestoreAtStartZones.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"

#include <filesystem>
#include <fstream>

namespace {

// The first run leaves the question open, so the second must put it again; only after Begin does a
// start lead to the start screen.
TEST(FirstStart, ANewTillMakesItsShopAndAsksOnce) {
    TillFolder folder(WithShop::None);
    folder.Run([](Till& till) { EXPECT_EQ(till.Screen(), Screens::FirstStart); });
    folder.Run([](Till& till) {
        EXPECT_EQ(till.Screen(), Screens::FirstStart);
        till.Touch(FirstStartZones::Begin);
        EXPECT_EQ(till.Screen(), Screens::Start);
    });
    folder.Run([](Till& till) {
        EXPECT_EQ(till.Screen(), Screens::Start);
        till.Type("1\r");
        EXPECT_EQ(till.Screen(), Screens::Sales);
        Table_Touch(till, 4); // there are pages, and keys on them
        EXPECT_FALSE(till.HasBox());
        EXPECT_TRUE(till.Shows("Table 4"));
    });
    // The code is typed without Return: the key that is touched takes it, and decides which screen
    // follows.
    for (const auto& [key, screen] :
         {std::pair(StartZones::Settings, Screens::MainMenu), std::pair(StartZones::Reports, Screens::ReportMenu)}) {
        folder.Run([&](Till& till) {
            till.Type("1");
            till.Touch(key);
            EXPECT_EQ(till.Screen(), screen);
        });
    }
}

// The first run fills the empty shop by hand with one printer, one item, one condiment and a
// header; the second sells with just these.
TEST(FirstStart, AnEmptyShopCooksAndGivesBackForTheCounter) {
    TillFolder folder(WithShop::None);
    folder.Run([](Till& till) {
        till.Touch(FirstStartZones::Begin);
        till.Do([] {
            CPrinterCursor kitchen;
            kitchen.Record.PortType = static_cast<uint8_t>(PortKind::Local);
            kitchen.Record.Port = 3;
            EXPECT_TRUE(kitchen.Write(1));
            PluRecord soup{};
            Stringx("Soup").CopyTo(soup.Description, '\0');
            soup.GroupIndex = soup.PrinterMask = 1;
            soup.Prices[0] = 700;
            EXPECT_TRUE(Item_Store(1, soup));
            CCondimentCursor cream;
            cream.Record.Price = 150;
            EXPECT_TRUE(cream.Write(1));
            HeaderFooterRecord name{};
            Stringx("Chez Louise").CopyTo(name.Text, '\0');
            EXPECT_TRUE(Table_Write(1, name));
            EXPECT_TRUE(TableCursor<RefundReasonRecord>().Read(1)); // what it gives back bears nobody's reason
            SetupEdit()->Drawer1Port = 2;
        });
    });
    folder.Run([](Till& till) {
        Serving waiter(till, "1");
        waiter.Post(Command::Item, 1);
        till.TouchKey(Command::Document, 1);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 1u);
        const auto paper = File_Read(Path("\\host\\devices\\receipt.prn")).value_or(Buffer());
        constexpr uint8_t drawer[] = {0x1B, 'p'};
        EXPECT_FALSE(std::ranges::search(paper, drawer).empty());
        waiter.Post(Command::Item, 1);
        waiter.Function(Command::Refund);
        EXPECT_EQ(Books_Of(till).Receipts.size(), 2u);
        EXPECT_NE(Books_Of(till).Receipts[0].find("Chez Louise"), std::string::npos);
        waiter.Post(Command::Item, 1);
        till.Do([&] { till.Records().Entry.Modifier = 1; });
        waiter.Post(Command::Condiment, 1);
        // Soup and condiment alone: the two soups before went out with their documents.
        EXPECT_EQ(waiter.Bill().RunningTotal, 700 + 150);
    });
}

TEST(FirstStart, APowerCutLeavesATillThatStarts) {
    TillFolder folder(WithShop::None);
    for (int i = 0; i < Rounds(); i++) {
        Folder_Empty("\\Flash Disk\\Q7R\\Dati\\Interna");
        // The cuts are spread evenly over the work that Begin sets off: with 8 rounds at 0,
        // 10'000, 20'000 and so on up to 70'000. Multiplying first keeps the integer division from
        // losing the steps.
        folder.RunAndKill([](Till& till) { till.Touch(FirstStartZones::Begin); }, i * 80'000 / Rounds());
        folder.Run([](Till& till) {
            // Cut early, the till asks again; cut late, it has its shop already. Either way waiter
            // 1 must be known afterwards.
            if (till.Screen() == Screens::FirstStart) till.Touch(FirstStartZones::Begin);
            till.Type("1\r");
            EXPECT_FALSE(till.Shows("Waiter not Found !!"));
        });
    }
}

// Flips a bit in a file of the terminal.
void Damage(const Path& path, size_t at) {
    std::fstream file(Path_OnHost(path.View()), std::ios::in | std::ios::out | std::ios::binary);
    file.seekg(static_cast<std::streamoff>(at));
    const char byte = static_cast<char>(file.get() ^ 1);
    // Reading has moved the position on by one, and a stream wants a seek between reading and
    // writing.
    file.seekp(static_cast<std::streamoff>(at));
    file.put(byte);
}

constexpr const char* StoreFile = "\\Flash Disk\\Q7R\\Dati\\Interna\\Flash_Int.FLS";

// The till finds its store unusable and offers a backup instead; when that is declined, it must
// stop rather than start with an empty shop.
void ExpectNoWork(TillFolder& folder) {
    folder.Run([](Till& till) {
        till.Touch(RestoreAtStartZones::Back); // there is no backup to choose
        EXPECT_TRUE(till.Shows("System Critical Error"));
        till.Answer(true);
        EXPECT_TRUE(till.Shows("Switch Power Off"));
    });
}

TEST(Start, ADamagedStoreStaysAsItIs) {
    TillFolder folder;
    // Byte 300 of the second page, so the file's length and its first page stay as they were.
    Damage(StoreFile, PageSize + 300);
    const auto before = File_Read(StoreFile);
    ExpectNoWork(folder);
    EXPECT_TRUE(File_Read(StoreFile) == before);
}

TEST(Start, ALostStoreIsNotReplacedByAnEmptyOne) {
    TillFolder folder;
    File_Delete(StoreFile);
    ExpectNoWork(folder);
    EXPECT_FALSE(File_Exists(StoreFile));
}

void SellNoisette(Till& till) {
    Serving waiter(till);
    waiter.Sell("Coffee", "Noisette");
    till.TouchKey(Command::Document, Serving::Receipt);
}

// The same emptied folder counts as a new terminal in APowerCutLeavesATillThatStarts. Here a sale
// went before, and its traces outside that folder must keep the first start from being offered.
TEST(Start, ATillThatHasSoldIsNoNewOneThoughAllItsDataIsLost) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SellNoisette(till);
        EXPECT_EQ(Books_Of(till).Signed.size(), 1u);
    });
    Folder_Empty("\\Flash Disk\\Q7R\\Dati\\Interna");
    ExpectNoWork(folder);
}

TEST(Start, AReportFileThatStaysUnreadableIsBegunAnewAndTheSaleBooked) {
    TillFolder folder;
    folder.Run([&](Till& till) {
        SellNoisette(till);
        EXPECT_EQ(Books_Of(till).Signed.size(), 1u);
    });
    // Stays unreadable to the end of the test, so the sale in the next run and the start after it
    // both meet it.
    const UnreadableDisk disk("\\Flash Disk\\Q7R\\Report\\CliTrueReport\\ReportPayment.bin");
    folder.Run(SellNoisette);
    folder.Run([](Till& till) {
        EXPECT_TRUE(till.HasBox()) << "somebody must hear of it";
        till.Answer(true);
        Books_Of(till).ExpectTotals({210, 210}); // what the last run had written is in the log beside it
    });
}

TEST(Start, AJournalThatStaysUnreadableIsBegunAnewAndSalesGoOn) {
    TillFolder folder;
    folder.Run(SellNoisette);
    const UnreadableDisk disk("\\Flash Disk\\Q7R\\Dati\\EJ\\EJ.FLS");
    folder.Run(SellNoisette);
    folder.Run([&](Till& till) {
        EXPECT_TRUE(till.HasBox()) << "somebody must hear of it";
        till.Answer(true);
        const Serving waiter(till); // who still has the sale in hand
        till.TouchKey(Command::Document, Serving::Receipt);
        // Two and not three: the document ends the sale that the second run left open, it does not
        // sell again.
        EXPECT_EQ(Books_Of(till).Signed, (std::vector{210, 210}));
    });
}

TEST(Start, ANumberThatTheDiskHasLostIsNotGivenTwice) {
    TillFolder folder;
    const Path numbers = "\\Flash Disk\\Q7R\\Dati\\Interna\\DocProgCounter.bin";
    std::optional<Buffer> before;
    // After the loop, before holds the file as it was between the two sales, when it knew of one
    // receipt only.
    for (int sale = 0; sale < 2; sale++) {
        before = File_Read(numbers);
        folder.Run([](Till& till) {
            Serving waiter(till);
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_FALSE(Books_Of(till).Signed.empty());
        });
    }
    ASSERT_TRUE(before && File_Replace(numbers, *before));
    folder.Run([&](Till& till) {
        // The file has just been set back by one sale, so the till must know of the second receipt
        // from somewhere else to arrive at 3.
        EXPECT_EQ(DocCounters_Get(Serving::Receipt), 3u);
        till.Do([&] {
            constexpr size_t changes = 2 * sizeof(uint32_t);
            Buffer older = File_Read(numbers).value();
            // Shortens the file by two 32-bit values, 8 bytes, to stand for one that was written
            // before an update.
            older.resize(older.size() - changes);
            ASSERT_TRUE(File_Replace(numbers, older));
            {
                // Full only while the number is used: Use must succeed all the same, and the load
                // after the block meets a disk that works again.
                const FullDisk full;
                EXPECT_TRUE(DocumentNumber(Serving::Receipt).Use(0, true));
            }
            // Loading again discards what memory knows, so the use of number 3 must have been kept
            // somewhere to give 4.
            DocCounters_Load();
            EXPECT_EQ(DocCounters_Get(Serving::Receipt), 4u) << "nor the first one after an update on a full disk";
        });
    });
}

TEST(Start, AStoreThatWasCutShortStaysAsItIs) {
    TillFolder folder;
    const auto whole = File_Read(StoreFile);
    // The first half stays intact, so only the missing rest can tell the till that something is
    // wrong.
    ASSERT_TRUE(whole && File_Replace(StoreFile, Bytes(*whole).first(whole->size() / 2)));
    ExpectNoWork(folder);
    EXPECT_EQ(File_GetSize(StoreFile), static_cast<int64_t>(whole->size() / 2));
}

TEST(Start, WhatWasDeletedStaysAway) {
    TillFolder folder;
    folder.Run([](Till& till) { till.Do([] { EXPECT_TRUE(MasterEdit<PaymentRecord>::Erase(PaymentCoupon)); }); });
    folder.Run([](Till& till) { till.Do([] { EXPECT_FALSE(CPaymentCursor().Read(PaymentCoupon)); }); });
}

TEST(Start, TheLauncherIsAskedForARestart) {
    constexpr const char* flag = "\\Flash Disk\\quendal_restartdrovel.on";
    TillFolder folder;
    // An ordinary end must leave no flag; this also shows that the one found later comes from the
    // restart.
    folder.Run([](Till&) {});
    EXPECT_FALSE(File_Exists(flag));
    folder.Run([](Till& till) {
        till.Do([&] { Program_End(till.Records().Event, ProgramEnd::Restart); });
        // The flag may come after Do has returned, so the run is kept alive until it is there.
        // After 20 seconds the wait gives up, and the check below the run fails.
        const auto latest = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!File_Exists(flag) && std::chrono::steady_clock::now() < latest) std::this_thread::yield();
    });
    EXPECT_TRUE(File_Exists(flag));
}

TEST(Start, TheLauncherIsAskedForTheAddressOfTheRole) {
    TillFolder().Run([](Till& till) {
        // Saves the role, applies it and returns what was written for the launcher. Each call sets
        // the address anew, so the registry checked at the end must hold the outcome of the last
        // one.
        const auto asked = [&](bool isServer, bool byNumber) {
            till.Do([&] {
                SetupEdit settings;
                settings->Server = isServer;
                settings->OwnNumberAddress = byNumber;
                settings->PosNumber = 7;
                std::ranges::copy(std::array<uint8_t, 4>{192, 168, 1, 254}, settings->Gateway);
                EXPECT_TRUE(settings.Save() && Net_ApplyOwnAddress());
            });
            const Buffer lines = File_Read("\\Flash Disk\\quendal_configip.on").value_or(Buffer());
            return std::string(lines.begin(), lines.end());
        };
        EXPECT_TRUE(asked(true, false).starts_with("0\r\n192.168.1.100\r\n192.168.1.254\r\n"));
        // A server that takes its address from its number gets 100 plus PosNumber as the last
        // part, here 107; without that setting the last part is 100.
        EXPECT_TRUE(asked(true, true).starts_with("0\r\n192.168.1.107\r\n"));
        EXPECT_EQ(Net_ReadTcpIpRegistry()->Ip, "192.168.1.107");
    });
}

// What the till does with an accepted waiter shows on the line for refusals while the sale isn't there yet.
TEST(StartScreen, AKeyOpensTheTill) {
    TillFolder().Run([](Till& till) {
        till.GiveKey(2, "00001A2B3C4D");
        till.GiveKey(1, "00001A2B3C4F");
        // Differs from the two known keys in the last digit only, so a near miss must be refused.
        till.PlaceKey("00001A2B3C4E");
        EXPECT_TRUE(till.Shows("Waiter not Found !!"));
        till.PlaceKey("");
        EXPECT_EQ(till.Screen(), Screens::Start);
        till.PlaceKey("00001A2B3C4D");
        EXPECT_FALSE(till.Shows("Waiter not Found !!"));
        till.PlaceKey("00001A2B3C4F"); // before the till has seen that the other one is gone
        // The change of waiter may follow a little later, so it is awaited; the empty Do lets the
        // till get round once before each look.
        EXPECT_TRUE(Eventually([&] {
            till.Do([] {});
            return till.Records().Bill.CurrentOperator == 1;
        }));
    });
}

TEST(StartScreen, ARefusalDoesNotShutOutOfTheSale) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CWaiterCursor waiter;
            ASSERT_TRUE(waiter.Read(2));
            // Waiter 2 gets a code of his own and no manager's right, so Settings turns him away
            // while the sale stays open to him.
            Stringx("77").CopyTo(waiter.Record.KeyCode, '\0');
            waiter.Record.Manager = 0;
            waiter.Write();
        });
        till.Touch(StartZones::Settings);
        till.Type("77\r");
        till.Answer(true);
        // Typed and taken back: were the 5 still there, the next code would read 577 and be
        // refused.
        till.Type("5");
        till.Do([] { App.Keys.Post({{WindowKey::Backspace}, true}); });
        till.Type("77\r");
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

TEST(StartScreen, AFingerThatTapsTwiceOnSaleSellsNothing) {
    constexpr int16_t x = 557, y = 188; // on "Sale", and on "Café crème" behind it
    TillFolder().Run([](Till& till) {
        till.Type("1234");
        till.TouchAt({x, y});
        TapAgain(till);
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
}

TEST(StartScreen, AFingerThatTapsTwiceOnSignInPaysNothing) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Noisette");
        // The cash key's place is taken while the sales page is still up, before the waiter signs
        // off. The finger then aims 10 pixels inside its corner, where "Sign in" will be.
        const auto keys = till.Records().KeyPage.All();
        const auto cash = std::ranges::find_if(
            keys, [](auto& key) { return key.Kind == Command::Payment && key.LowValue() == Serving::Cash; });
        ASSERT_NE(cash, keys.end());
        const Point below{cash->Place.X0 + 10, cash->Place.Y0 + 10};
        waiter.Post(Command::Operator);
        till.Type("1234");
        till.TouchAt(below); // on "Sign in"
        TapAgain(till);
        EXPECT_EQ(waiter.Bill().CurrentOperator, 1);
        EXPECT_EQ(waiter.Bill().RowCount, 1) << "his sale has waited for him";
    });
}

TEST(StartScreen, ACodeThatWasLeftOnTheSalesPageSignsNobodyOn) {
    for (const auto& [key, screen] :
         {std::pair(StartZones::Sale, Screens::Sales), std::pair(StartZones::OpenBills, Screens::OpenTracks)}) {
        TillFolder().Run([&](Till& till) {
            Serving(till, "1234").Post(Command::Operator);
            // Typed without Return and left there. If it lasted, the start screen would join it to
            // the next code, and waiter 2 would not be signed on.
            till.Type("1234");
            till.TouchKey(Command::Quit);
            till.Answer(true);
            till.Type("2222");
            till.Touch(key);
            EXPECT_EQ(till.Screen(), screen);
            EXPECT_EQ(till.Records().Bill.CurrentOperator, 2);
        });
    }
}

TEST(StartScreen, ShowsThatTheArchivesAreUploaded) {
    TillFolder().Run([](Till& till) {
        // Reads one row of pixels across the middle of a 35-pixel square at the Upload zone's
        // upper left corner. Comparing it before and after shows the sign without knowing what it
        // looks like.
        const auto corner = [&] {
            std::vector<Colour> row;
            till.Do([&] {
                const TouchZone place = ScreenLayout_Zone(StartZones::Upload);
                const auto area =
                    App.SaveArea(ClassCApp::ScreenLayer, {place.X0, place.Y0, place.X0 + 35, place.Y0 + 35});
                for (int x = 0; x < area->Width(); x++) row.push_back(area->At({x, area->Height() / 2}));
            });
            return row;
        };
        const auto without = corner();
        till.Do([] {
            FtpRecord account{21, "127.0.0.1", "shop", "secret", "", {1}, 0};
            EXPECT_TRUE(FtpDestination_Write(FtpUse::FiscalArchives, account));
        });
        Open(till, Screens::Start);
        Picture(till, "start-upload");
        EXPECT_NE(corner(), without);
    });
}

TEST(StartScreen, WhatTheTillDoesNotHaveSaysSo) {
    TillFolder().Run([](Till& till) {
        till.Do([&] { Screen_GoTo(till.Records().Event, 17); });
        EXPECT_EQ(till.Screen(), Screens::Start);
        EXPECT_TRUE(till.Shows("NO FUNCTION"));
        till.Touch(StartZones::Digit);
        EXPECT_FALSE(till.Shows("NO FUNCTION"));
    });
}

TEST(StartScreen, CodesAreRefusedWithAWordAndNeverShown) {
    TillFolder().Run([](Till& till) {
        till.Type("4711");
        EXPECT_FALSE(till.Shows("4711"));
        till.Touch(StartZones::Enter);
        EXPECT_TRUE(till.Shows("Waiter not Found !!"));
        EXPECT_EQ(till.Screen(), Screens::Start);
    });
}

// But in the store, which holds them for the log-in.
TEST(StartScreen, CodesAreNeverWrittenDown) {
    TillFolder folder;
    const auto begun = std::filesystem::last_write_time(folder.Root);
    // Six mixed letters and digits, so that finding them in a file is hardly chance, as it might
    // be with four digits.
    const std::string known = "7Q3X9K", changed = "5J8W2P", wrong = "4Z6V1H";
    const auto give = [](const std::string& code) {
        CWaiterCursor waiter;
        ASSERT_TRUE(waiter.Read(2));
        Stringx(code).CopyTo(waiter.Record.KeyCode, '\0');
        EXPECT_TRUE(MasterEdit<WaiterRecord>::Store(2, waiter.Record));
    };
    folder.Run([&](Till& till) {
        till.Do([&] { give(known); });
        till.Type(wrong + "\r");
        EXPECT_TRUE(till.Shows("Waiter not Found !!"));
        till.Type(known + "\r");
        EXPECT_EQ(till.Screen(), Screens::Sales);
        // Changed after it has been used, so that both the old and the new code have passed
        // through whatever records a change.
        till.Do([&] { give(changed); });
    });
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder.Root)) {
        const std::string name = file.path().filename();
        if (!file.is_regular_file() || name.starts_with("Flash_Int.FLS")) continue;
        // Both must hold: a linked file that has been written since is searched like the others.
        if (file.hard_link_count() > 1 && file.last_write_time() < begun) continue; // came with the terminal
        std::string content(file.file_size(), '\0');
        std::ifstream(file.path(), std::ios::binary).read(content.data(), std::ssize(content));
        for (const std::string& code : {known, changed, wrong}) EXPECT_EQ(content.find(code), content.npos) << name;
    }
}

TEST(StartScreen, MakesTheReportsThatFallDue) {
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Do([] {
            SetupEdit settings;
            settings->AutoBackupReport = 1;
            EXPECT_TRUE(settings.Save());
        });
    });
    // The setting was saved too late for the first run's start, so this second start is the one
    // that must make the report.
    folder.Run([](Till&) {});
    EXPECT_TRUE(File_Exists("\\Flash Disk\\Q7R\\Dati\\Interna\\Alarm_4_2_0000.don"));
}

TEST(Start, TheAuditTrailKnowsWhenTheTillRan) {
    TillFolder folder;
    for (int day = 0; day < 2; day++) folder.Run([](Till&) {});
    const auto trail = File_Read(Nf525_Path(NfFolder::Live, "PisteDaudit.csv")).value_or(Buffer());
    const std::string_view text(reinterpret_cast<const char*>(trail.data()), trail.size());
    // Goes on one character after each hit; a trail that can't be read is taken as empty text and
    // counts 0.
    const auto count = [&](std::string_view what) {
        int found = 0;
        for (size_t at = text.find(what); at != text.npos; at = text.find(what, at + 1)) found++;
        return found;
    };
    EXPECT_EQ(count("Demarrage du terminal"), 2);
    EXPECT_EQ(count("Arret du terminal"), 2);
}

TEST(Standby, ATouchInTheDarkOnlyBringsTheLight) {
    TillFolder().Run([](Till& till) {
        till.Do([] { Standby_Start(1); });
        const auto lights = [] {
            const auto events = File_Read("\\host\\devices\\events.txt").value_or(Buffer());
            return std::string(events.begin(), events.end());
        };
        while (lights().find("backlight off") == std::string::npos) till.Do([] {});
        till.Do([] { Standby_Start(0); });
        // In the dark this touch may only bring the light. The same key touched again shows a box,
        // which proves that the first touch did not reach it.
        till.Touch(StartZones::SwitchOff);
        EXPECT_NE(lights().find("backlight on"), std::string::npos);
        EXPECT_FALSE(till.HasBox());
        till.Touch(StartZones::SwitchOff);
        EXPECT_TRUE(till.HasBox());
    });
}

TEST(Start, WhatIsHalfDoneOrDamagedIsToldOf) {
    for (const auto& [file, said] : {std::pair("Tracks\\Cancel.bin", "is half done"),
                                     {"Tracks\\Track0\\T0_00004.trk", "T #4"},
                                     {"Tracks\\Track255\\T255_00001.trk", "is half done"},
                                     {"Tracks\\Track0\\T0_65003.trk", "is half done"}, // of no table
                                     {"Interna\\SystemData.bin", "is half done"}}) {
        TillFolder folder;
        folder.Run([](Till&) {});
        // Three integers, 12 bytes in all, take the place of whatever the first run left there.
        EXPECT_TRUE(File_Replace(Path("\\Flash Disk\\Q7R\\Dati\\") + file, BytesOf(std::array{1, 2, 3})));
        folder.Run([&](Till& till) { Expect(till, said); });
        // Told once: the next start must be quiet.
        folder.Run([](Till& till) { EXPECT_FALSE(till.HasBox()); });
    }
}

} // namespace
