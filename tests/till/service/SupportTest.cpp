#include "till/service/SupportDesk.h"

#include "core/file/DataFolders.h"
#include "data/items/DeptCursor.h"
#include "data/records/FtpAccounts.h"
#include "data/store/ImportFile.h"
#include "data/system/SetupRecord.h"
#include "service/backup/CardOwner.h"
#include "service/support/SupportJobs.h"
#include "service/support/UpgradeFetch.h"
#include "till/Maker.h"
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
        Finishes(till, "failure"); // it has no account yet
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
        Finishes(till, "any Data");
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

TEST(SupportCommands, AJobForTheLauncherIsSecretAndGoesWithTheNextStart) {
    const Path job = "\\FLASH Disk\\Quendal_backup_Drovel.ftp";
    TillFolder folder;
    folder.Run([&](Till& till) {
        FakeFtp desk;
        OpenDesk(till, desk);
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
        Finishes(till, "failure");
        EXPECT_EQ(PriceOfCoffee(till), price);
        PutFile(store, whole);
        till.Type("840152096\r");
        WaitFor(till, "Switch Power Off");
    });
    folder.Run([](Till& till) { EXPECT_EQ(PriceOfCoffee(till), 4321); });
}

} // namespace
