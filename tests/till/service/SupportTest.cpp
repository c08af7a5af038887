#include "till/service/SupportDesk.h"

#include "bill/TrackIndex.h"
#include "core/file/DataFolders.h"
#include "data/accounts/AccountStore.h"
#include "data/accounts/AccountUpkeep.h"
#include "data/cards/CardBalances.h"
#include "data/cards/CardFiles.h"
#include "data/items/DeptCursor.h"
#include "data/records/FtpAccounts.h"
#include "data/records/FtpDestinations.h"
#include "data/store/DatabaseBackup.h"
#include "data/store/ImportFile.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/Messages.h"
#include "journal/xml/XmlExport.h"
#include "service/backup/CardOwner.h"
#include "service/packages/Upgrade.h"
#include "service/support/SupportJobs.h"
#include "service/support/UpgradeFetch.h"
#include "till/Books.h"
#include "till/Maker.h"
#include "till/Serving.h"
#include "till/link/Staff.h"
#include "zones/Screens.h"
#include "zones/SystemInformationZones.h"

namespace {

std::string BoxOfTill(const char* direction) {
    return "/home/QUENDAL/SUPPORT/UID_" + std::string(Terminal_Identifier().View()) + "/" + direction;
}

void OpenDesk(Till& till, FakeFtp& desk) {
    AddFolders(desk, BoxOfTill("TOPOS"));
    FtpRecord account = AccountOn(desk);
    till.Do([&] { ASSERT_TRUE(TableRec_Write(SupportAccountPage, 1, RoomOf(account))); });
}

TEST(SupportCommands, SendLogsAndSheetsAndTakeBackAClone) {
    TillFolder folder;
    folder.Run([](Till& till) {
        FakeFtp desk;
        till.Type("2819405\r");
        Finishes(till, "Failure"); // it has no account yet
        OpenDesk(till, desk);

        const Path log = DataRoot() + "\\Dati\\log\\odd.log";
        PutFile(log, "something odd");
        till.Type("2819405\r");
        Finishes(till, "successfully");
        EXPECT_FALSE(File_Exists(log));
        EXPECT_EQ(desk.Names(BoxOfTill("FROMPOS/log_")).size(), 1u);

        till.Type("481957\r");
        Finishes(till, "successfully");
        desk.Put(BoxOfTill("TOPOS/Q7R_CLONE.Qgz"), desk.File(BoxOfTill("FROMPOS/Q7R_CLONE.Qgz")));

        till.Type("5810493\r");
        WaitFor(till, [&] { return desk.File(BoxOfTill("FROMPOS/Q7RExport.csv")).starts_with("!;REL="); });
        till.Type("1305897\r");
        Finishes(till, "no data");
        desk.Put(BoxOfTill("TOPOS/Q7RExport.csv"), "A;TAX1;\n101;8;\n");
        till.Type("1305897\r");
        Finishes(till, "Wrong value");
        EXPECT_EQ(desk.File(BoxOfTill("FROMPOS/Q7RImport.log")), "Invalid value at Row :     2 Field : TAX1\n");
        desk.Put(BoxOfTill("TOPOS/Q7RExport.csv"), "A;PRICE1;\n101;77;\n");
        till.Type("1305897\r");
        Finishes(till, "successfully");
        EXPECT_EQ(PriceOfCoffee(till), 7700);

        till.Type("5091402851.70000\r");
        Finishes(till, "Wrong value");
        till.Type("7052\r");
        EXPECT_TRUE(till.Shows("Public IP"));
        Picture(till, "system-information");
        till.Touch(SystemInformationZones::Back);

        TypeLast(till, "80142759\r");
        AwaitFile(RestartOrder);
    });
    folder.Run([](Till& till) { EXPECT_NE(PriceOfCoffee(till), 7700); });

    std::string books;
    for (const FolderEntry& file : Folder_Entries(DataRoot() + "\\Nf525\\*.*", Files | Deep))
        books += FileText(file.Full());
    EXPECT_NE(books.find("Command : 30"), books.npos);
    EXPECT_EQ(books.find("1305897"), books.npos);
}

constexpr uint16_t Prepaid = 11, Debtor = 12;

void Spend(int32_t amount) {
    EXPECT_TRUE(Card_Book(Prepaid, {CardOperation::Reload, amount, 1, 1}));
    EXPECT_TRUE(AccountChange(Debtor).Post(AccountMovement_Build(MovementKind::Charge, -amount), ""));
}

TEST(SupportCommands, GiveBackTheMoneyFromACardThatCameLater) {
    TillFolder folder;
    folder.Run([](Till& till) { till.Do([] { Spend(500); }); });
    PlugIn("Storage Card");
    folder.Run([](Till& till) {
        EXPECT_EQ(FileText(CardOwnerFile).starts_with("HW UID"), !Terminal_Identifier().IsEmpty());
        FakeFtp desk;
        OpenDesk(till, desk);
        AwaitFile(Path(CardBackupRoot) + "\\CUSTOMER\\00012_Customer.bin");
        till.Type("2540196\r");
        Finishes(till, "successfully");
        EXPECT_TRUE(desk.File(BoxOfTill("FROMPOS/Q7R_SD.zip")).starts_with("PK"));
        till.Type("70916140538061\r");
        Finishes(till, "successfully");
        EXPECT_EQ(Folder_Entries("\\Storage Card\\Q7RBACKUP*", Folders).size(), 2u);

        Folder_Delete(CardFolder());
        till.Type("9480156\r");
        Finishes(till, "successfully");
        till.Type("4051960213804\r");
        Expect(till, "Confirm ?");
        Finishes(till, "successfully");
        EXPECT_FALSE(CustomerAccount_Find(Debtor));
        till.Type("5091402851\r");
        Finishes(till, "Upgrade Successful");
    });
    folder.Run([](Till& till) {
        till.Do([] {
            EXPECT_EQ(Card_Balance(Prepaid).value_or(CardBalance{}).Amount, 500);
            EXPECT_EQ(AccountChange(Debtor).Balance(), -500);
            EXPECT_EQ(AccountFile_Read(Debtor).Entries.size(), 1u);
        });
    });
}

TEST(SupportCommands, ConvertTheAccountsOfAnOlderReleaseOnlyOnce) {
    const Path onCard = Path(CardBackupRoot) + "\\CUSTOMER\\";
    TillFolder().Run([&](Till& till) {
        till.Do([&] {
            Spend(700);
            const std::string movements = FileText(AccountFile_Path(Debtor)).substr(sizeof(AccountFileHead));
            PlugIn("Storage Card");
            PutFile(onCard + "00012_Customer.bin", std::string(255, 'x') + movements);
            PutFile(onCard + "ACCOUNTS.bin", FileText(AccountIndex_Path()));
            ASSERT_TRUE(CustomerAccounts_Clear());

            EXPECT_TRUE(CustomerAccounts_ConvertFromCard());
            EXPECT_FALSE(CustomerAccounts_ConvertFromCard());
            EXPECT_EQ(AccountFile_Read(Debtor).Balance(), -700);
            EXPECT_EQ(AccountChange(Debtor).Balance(), -700);
        });
    });
}

TEST(SupportCommands, WorkWithAStickAndShowTheirScreens) {
    TillFolder folder;
    PlugIn("USB DISK");
    PlugIn("Storage Card");
    PutPicture("\\USB DISK\\WAITER\\WAI00002.jpg", 0xFF0000);
    PutPicture("\\USB DISK\\WAITER\\WAI00000.jpg", 0xFF0000);
    PutPicture("\\Storage Card\\Demo\\a.jpg", 0x0000FF, {1200, 900});
    PutPackage("\\USB DISK\\ImportSystem.qgz", {{"LANGUAGE\\New.dic", "words"}, {"Dll\\Evil.dll", "x"}});
    folder.Run([](Till& till) {
        till.Type("807153026\r");
        Finishes(till, "successfully");
        Picture(till, "waiter-pictures");
        const auto faces = Folder_Entries(DataFolder(DataFolders::Waiters) + "\\*.bmp", Files);
        ASSERT_EQ(faces.size(), 1u);
        EXPECT_EQ(CImage(faces[0].Full()).Width(), 130);

        PutFile(DataRoot() + "\\Dati\\log\\odd.log", "something odd");
        till.Type("5104831\r");
        Finishes(till, "successfully");
        EXPECT_EQ(Folder_Entries("\\USB DISK\\log_*.qgz", Files).size(), 1u);

        till.Type("5829\r");
        ASSERT_EQ(till.Screen(), Screens::PictureViewer);
        Picture(till, "picture-viewer");
        till.TouchButton(3);
        till.Type("503169087\r");
        Picture(till, "pairing-notice");
        till.TouchAt({500, 380});
        for (const auto& [code, answer] : {std::pair{"9016\r", "Manual not present"},
                                           {"81059\r", "Unknown Command"},
                                           {"4018270\r", "Not possible now"}}) {
            till.Type(code);
            Finishes(till, answer);
        }
        Finishes(till, "Failure");

        till.Type("8071490\r");
        WaitFor(till, "Remove Usb Disk");
        EXPECT_TRUE(FolderArchive().TestFile("\\USB DISK\\Q7RPosToPosClone.qgz"));
        const std::string words = FileText("\\USB DISK\\ImportSystem.qgz");
        PullOut("USB DISK");
        WaitFor(till, [&] { return !till.Shows("Remove Usb Disk"); });

        PlugIn("USB DISK");
        PutFile("\\USB DISK\\ImportSystem.qgz", words);
        TypeLast(till, "8190537\r");
        AwaitFile(RestartOrder);
    });
    EXPECT_EQ(FileText(DataFolder(DataFolders::Language) + "\\New.dic"), "words");
    EXPECT_FALSE(File_Exists(DataRoot() + "\\Dll\\Evil.dll"));
}

TEST(SupportCommands, GiveOpenBillsAPreBillAndSendTheJournalsAgain) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        Open(till, Screens::Start);
        till.Type("7068\r");
        Finishes(till, "successfully");
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Receipts.size(), 1u);
        EXPECT_NE(books.Receipts[0].find("Noisette"), std::string::npos);
        EXPECT_TRUE(books.Journal.empty());
        till.Do([] { EXPECT_TRUE(TrackIndex_AnyOpen()); });

        FakeFtp server;
        const FakeBackOffice office;
        FtpRecord account = AccountOn(server);
        till.Do([&] { FtpDestination_Write(FtpUse::BackOffice, account); });
        PutPackage<ZipArchive>(GfeXml_StoreFolder() + "\\2412\\ej00012_03_241217_235930_000145.zip",
                               {{"a.xml", "<a/>"}});
        till.Type("17053906\r");
        Finishes(till, "successfully");
        EXPECT_TRUE(server.Names("/home/ejz/").empty());
        till.Type("4018270\r");
        Finishes(till, "successfully");
        EXPECT_EQ(server.Names("/home/ejz/ej00012").size(), 2u);
    });
}

TEST(SupportCommands, AtTheServerServeTheWholeShop) {
    LinkedTills shop;
    Staff::SignOn(shop.Client, Staff::Waitress);
    Staff::Order(shop.Client, Staff::Table4, "Noisette");
    Staff::BothSee(shop, Staff::Table4, Staff::Noisette);
    shop.Client.Do([](Till& till) { Open(till, Screens::Start); });
    shop.Server.Do([](Till& till) {
        for (const char* code : {"7068\r", "610842\r"}) {
            till.Type(code);
            Finishes(till, "successfully");
        }
        WaitFor(till, [&] { return Books_Of(till).Receipts.size() == 1; });
    });
    Staff::BothSee(shop, Staff::Table4, Staff::Noisette);

    shop.Server.Do([](Till& till) {
        FakeFtp desk;
        OpenDesk(till, desk);
        desk.Put(BoxOfTill("TOPOS/Q7RExport.csv"), "A;PRICE1;\n101;77;\n");
        till.Type("1305897\r");
        Finishes(till, "successfully");
    });
    shop.Client.Do([](Till& till) { WaitFor(till, [&] { return PriceOfCoffee(till) == 7700; }); });
}

TEST(SupportCommands, AfterAClosingOnlyNewerSoftwareIsTakenAndNoBillGoesUnasked) {
    TillFolder folder;
    const Maker maker;
    maker.PutUpgrade("\\Flash Disk\\");
    folder.Run([](Till& till) {
        FakeFtp desk;
        OpenDesk(till, desk);
        const std::string name = "Q7RSwUpg_4_05_033_01_110.zip", box = BoxOfTill("TOPOS/");
        Serving waiter(till);
        waiter.OpenTable("4");
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        till.Do([&] {
            desk.Put(box + "Q7RSwUpg_4_05_033_01_109.zip", "the running one");
            EXPECT_FALSE(SwUpgrade_FetchFromFtp(1));
            EXPECT_TRUE(desk.Names(box).empty());

            desk.Put(box + name, FileText("\\Flash Disk\\" + name));
            static bool agrees = false;
            AnswerMessage = [](const Msg&, const Stringx&) { return agrees; };
            EXPECT_FALSE(SwUpgrade_FetchFromFtp(1));
            EXPECT_TRUE(TrackIndex_AnyOpen() && !Upgrade_FindPackage(DataFolder(DataFolders::Import)));
            agrees = true;
            EXPECT_TRUE(SwUpgrade_FetchAndInstall(1));
            EXPECT_TRUE(!TrackIndex_AnyOpen() && desk.Names(box).empty());
        });
    });
    EXPECT_EQ(FileText(DataRoot() + "\\Dll\\New.dll"), "new");
}

TEST(SupportCommands, MendDepartmentsAndInstallASignedUpgrade) {
    TillFolder folder;
    const Maker maker;
    maker.PutUpgrade("\\Flash Disk\\");
    folder.Run([](Till& till) {
        till.Do([] {
            EXPECT_FALSE(DeptCheck_Repair());
            CPluCursor coffee;
            CDeptCursor department;
            ASSERT_TRUE(coffee.Read(Coffee) && department.Read(coffee.Record.DeptIndex) &&
                        department.RemoveItem(Coffee));
            EXPECT_TRUE(DeptCheck_Repair());
            EXPECT_FALSE(DeptCheck_Repair());
        });
        FakeFtp desk;
        OpenDesk(till, desk);
        const std::string name = "Q7RSwUpg_4_05_033_01_110.zip";
        desk.Put(BoxOfTill("TOPOS/") + name, FileText("\\Flash Disk\\" + name));
        till.Type("51406917\r");
        Finishes(till, "Upgrade Successful");
    });
    EXPECT_EQ(FileText(DataRoot() + "\\Dll\\New.dll"), "new");
    EXPECT_TRUE(Upgrade_IsNewer("Q7RSwUpg_4_05_033_02_001.zip"));
    EXPECT_FALSE(Upgrade_IsNewer("Q7RSwUpg_4_05_033_01_109.zip"));
}

// The power goes when the first file has changed places, and the technician takes his stick along.
struct CutAtASwap : Disk {
    int Left = 1;
    int Rename(std::string_view from, std::string_view to) override {
        if (from.find("New~") != from.npos && to.find("New~") == to.npos && Left-- == 0) raise(SIGKILL);
        return Disk::Rename(from, to);
    }
};

TEST(SupportCommands, AnUpgradeWithoutPowerIsWholeAfterTheNextStart) {
    TillFolder folder;
    const Maker maker;
    PlugIn("USB DISK");
    maker.PutUpgrade("\\USB DISK\\");
    folder.RunUntilKilled([](Till& till) {
        till.Do([] {
            CutAtASwap disk;
            Disk_Use(&disk);
            Upgrade_InstallPackage("\\USB DISK");
        });
    });
    PullOut("USB DISK");
    const auto files = [] {
        return FileText(DataRoot() + "\\Dll\\New.dll") + FileText(DataRoot() + "\\Dll\\Newer.dll");
    };
    EXPECT_EQ(files(), "new(missing)");
    folder.Run([](Till&) {});
    EXPECT_EQ(files(), "newnew");
}

TEST(SupportCommands, AJobForTheLauncherIsSecretAndGoesWithTheNextStart) {
    const Path job = "\\FLASH Disk\\Quendal_backup_Drovel.ftp";
    TillFolder folder;
    folder.Run([&](Till& till) {
        FakeFtp desk;
        OpenDesk(till, desk);
        till.Type("904613\r"); // on a desk nobody would do the job
        Finishes(till, "Launcher");
        PutFile("\\Flash Disk\\quendalstartuplauncher.ver", "1.11");
        TypeLast(till, "904613\r");
        AwaitFile(job);
    });
    EXPECT_NE(FileText(job).find("PASSWORD=right"), std::string::npos);
    EXPECT_EQ(static_cast<int>(std::filesystem::status(Path_OnHost(job.View())).permissions()), 0600);
    folder.Run([&](Till&) { EXPECT_FALSE(File_Exists(job)); });
}

TEST(SupportCommands, TakeTheStoreOfAnOlderReleaseOnlyWhenItIsWhole) {
    const Path store = "\\USB DISK\\ExportToQ7r32\\ExportToQ7r32.bin";
    ImportHeader header{};
    header.Counts[ItemPair] = 1;
    header.Crc = Record_Crc(header);
    PluRecord coffee{};
    coffee.Prices[0] = 4321;
    const auto text = [](Bytes bytes) { return std::string(bytes.begin(), bytes.end()); };

    TillFolder folder;
    PlugIn("USB DISK");
    const std::string pages = FileText(DataFolder(DataFolders::Database) + "\\Flash_Int.fls").substr(0, 100 * PageSize);
    const std::string whole = text(BytesOf(header)) + pages + text(BytesOf(Coffee)) + '\3' + text(BytesOf(coffee));
    PutFile(store, whole.substr(0, whole.size() - 1));
    folder.Run([&](Till& till) {
        const int32_t price = PriceOfCoffee(till);
        till.Type("840152096\r");
        Finishes(till, "Failure");
        EXPECT_EQ(PriceOfCoffee(till), price);
        PutFile(store, whole);
        till.Type("840152096\r");
        WaitFor(till, "Switch Power Off");
    });
    folder.Run([](Till& till) { EXPECT_EQ(PriceOfCoffee(till), 4321); });
}

} // namespace
