/*
 * Exercises what a stick or a waiting file can do to a till: the service menu with its copies,
 * resets and table sizes, signed upgrades, imported archives, clones of another till and the
 * manual. Visit starts the till with a stick that opens the menu, and the tests act inside it.
 * What should last is checked after Run has ended, often by a second Run on the same TillFolder,
 * because upgrades, table sizes and imports take effect over a restart. OtherTill makes the data
 * of a second shop, which the import tests feed to a fresh one.
 */
#include "till/service/SupportDesk.h"

#include "data/accounts/AccountStore.h"
#include "data/cards/CardBalances.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Cards.h"
#include "data/store/ImportFile.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "net/files/ClonePackage.h"
#include "service/packages/ManualPackage.h"
#include "till/Maker.h"
#include "zones/MemoryDivisionZones.h"
#include "zones/RestoreAtStartZones.h"
#include "zones/Screens.h"
#include "zones/ServiceMenuZones.h"

namespace {

using Item = ServiceMenuZones;

const Path Stick = "\\USB DISK\\", Own = "\\Flash Disk\\Q7R\\";

// With a stick in the till that opens the menu.
void Visit(TillFolder& folder, const std::function<void(Till&)>& work, const char* switches = "") {
    // The switch file has to be on the stick before the start, as the till looks for it then. The
    // restore screen comes first, and Back leads from it to the service menu. The text of the file
    // names the extra items to allow.
    PlugIn("USB DISK");
    PutFile(Stick + "QuendalServiceMenu.On", switches);
    folder.Run([&](Till& till) {
        till.Touch(RestoreAtStartZones::Back);
        ASSERT_EQ(till.Screen(), Screens::ServiceMenu);
        work(till);
    });
}

// Looks at the layout of the screen now shown, so it tells something useful just while the service
// menu is open.
bool IsOffered(uint8_t item) { return ScreenLayout_Zone(item).On; }

TEST(ServiceMenu, OffersWhatTheStickAllowsAndClosesWithIt) {
    TillFolder folder;
    Visit(
        folder,
        [](Till& till) {
            Picture(till, "service-menu");
            // The first line of the switch file holds two switches and neither counts, while the
            // one on a line of its own does. Upgrade is missing because there is no package on the
            // stick. DataExport needs no switch.
            EXPECT_TRUE(IsOffered(Item::CardReset) && IsOffered(Item::DataExport));
            EXPECT_FALSE(IsOffered(Item::Upgrade) || IsOffered(Item::MasterReset) || IsOffered(Item::AccountReset));
            PullOut("USB DISK");
            WaitFor(till, [&] { return till.Screen() == Screens::Start; });
            // Without the stick the menu cannot be opened again by asking for the screen.
            Open(till, Screens::ServiceMenu);
            EXPECT_EQ(till.Screen(), Screens::Start);
        },
        "MASTER_RESET=ON CUSTOMER_ACCOUNT=on\r\nCARDS_RESET=ON");
}

TEST(ServiceMenu, InstallsOnlyWhatTheMakerHasSigned) {
    TillFolder folder;
    const Maker maker;
    PlugIn("USB DISK");
    // The package must lie there before the menu opens, or Upgrade would not be offered. This one
    // is refused and nothing of it is unpacked; it is then replaced by a good one while the menu
    // stays open.
    maker.PutUpgrade(Stick, true);
    Visit(folder, [&](Till& till) {
        till.Touch(Item::Upgrade);
        Expect(till, "Failure");
        EXPECT_EQ(FileText(Own + "Dll\\New.dll"), "(missing)");

        maker.PutUpgrade(Stick);
        till.Touch(Item::Upgrade);
        Expect(till, "Upgrade Successful");
        EXPECT_TRUE(till.Shows("Switch Power Off"));
    });
    EXPECT_EQ(FileText(Own + "Dll\\New.dll"), "new");
    EXPECT_TRUE(File_Exists(Own + "Dll\\PackageKey.pem"));
    EXPECT_TRUE(Folder_Entries(Own + "ImportData.fls", Files | Deep).empty());
}

TEST(Import, AnUpgradeThatWaitsIsInstalledOnceAndABareOneNever) {
    TillFolder folder;
    const Maker maker;
    // A readable archive without the maker's signature. It is passed over at the start without a
    // box, and its file is not installed.
    PutPackage(Own + "Dati\\Import\\Q7RSwUpg_4_05_x.qgz", {{"Dll\\New.dll", "evil"}});
    folder.Run([](Till& till) { EXPECT_FALSE(till.HasBox()); });
    EXPECT_EQ(FileText(Own + "Dll\\New.dll"), "(missing)");
    maker.PutUpgrade(Own + "Dati\\Import\\");
    folder.Run([](Till& till) { Expect(till, "Upgrade Successful"); });
    // A third start with no box shows that the installed package does not wait for another turn.
    folder.Run([](Till& till) { EXPECT_FALSE(till.HasBox()); });
    EXPECT_EQ(FileText(Own + "Dll\\New.dll"), "new");
}

TEST(ServiceMenu, CopiesJournalDataAndItemsToTheStick) {
    TillFolder folder;
    PutFile(Own + "Dati\\EJ\\EJ_1.qgz", "older");
    PutFile(Own + "Dati\\EJ\\EJ_2.qgz", "newer");
    PutFile(Own + "Dati\\EJ\\EJ.fls");
    Visit(folder, [](Till& till) {
        for (const uint8_t item : {Item::JournalBackup, Item::JournalArchive, Item::DataExport}) {
            till.Touch(item);
            Expect(till, "successfully");
        }
        till.Touch(Item::ItemExport);
    });
    // The journal is copied by more than one menu item, yet there is a single EJ.fls on the stick,
    // counting its subfolders.
    EXPECT_EQ(Folder_Entries(Stick + "EJ.fls", Files | Deep).size(), 1u);
    EXPECT_EQ(FileText(Stick + "EJ_2.qgz"), "newer");
    EXPECT_TRUE(FolderArchive().TestFile(Stick + "Q7R_EXPORT.Qgz"));
    const std::string items = FileText(Stick + "Q7RPluConfig.txt");
    EXPECT_TRUE(items.starts_with("Department    \r\n1 - Hot drinks\r\n     101 - Café\r\n")) << items.substr(0, 80);
    EXPECT_NE(items.find("\r\n\n\nLIST\r\n"), std::string::npos);
}

TEST(ServiceMenu, MakesATableLarger) {
    TillFolder folder;
    Visit(folder, [](Till& till) {
        till.Touch(Item::TableSizes);
        till.TouchText("Items");
        Picture(till, "memory-division");
        till.TouchText("5000");
        till.Touch(MemoryDivisionZones::Done);
        Expect(till, "Save the changes");
        EXPECT_TRUE(till.Shows("Switch Power Off"));
    });
    PullOut("USB DISK");
    folder.Run([](Till& till) {
        // The larger table is built at the start after the change, and the items have to come
        // through it with their prices.
        EXPECT_EQ(PriceOfCoffee(till), 180);
        Open(till, Screens::MemoryDivision);
        EXPECT_TRUE(till.Shows("/5000"));
        till.TouchText("Items");
        // With the stick gone the sizes can be read but not chosen: a touch on Items offers no
        // list.
        EXPECT_FALSE(till.Shows("10000"));
    });
}

TEST(ServiceMenu, AccountsThatWereResetTakeChargesAgain) {
    TillFolder folder;
    const auto charge = [](Till& till) {
        till.Do([] { EXPECT_TRUE(AccountChange(1).Post(AccountMovement_Build(MovementKind::Charge, -500), "")); });
    };
    Visit(
        folder,
        [&](Till& till) {
            charge(till);
            till.Touch(Item::AccountReset);
            AgreeTwice(till, "Do you want erase");
        },
        "CUSTOMER_ACCOUNT=ON");
    PullOut("USB DISK");
    folder.Run([&](Till& till) {
        // The account is gone and not just set to 0. The charge that follows has to create it
        // anew.
        EXPECT_FALSE(CustomerAccount_Find(1));
        charge(till);
    });
}

TEST(Manual, ComesFromTheStickAndTouchesNothingElse) {
    TillFolder folder;
    PlugIn("Storage Card");
    PlugIn("USB DISK");
    std::vector<std::pair<Path, std::string>> files{{"Q7RBACKUP\\CardsBkp\\Evil.bin", "x"}};
    for (int page = 1; page <= 5; page++) {
        // Gives each page its own shade of red, page times 0x30, so that a page can be told by its
        // colour.
        PutPicture(Own + "page.jpg", page * 0x300000, {504, 660});
        files.emplace_back(Path("Manual\\EN\\33\\EN33_PAGE_|3#.jpg", {page}), FileText(Own + "page.jpg"));
    }
    PutPackage(Stick + "Q7R_MANUAL_109.qgz", files);
    Visit(folder, [](Till& till) {
        till.Touch(Item::Manual);
        Expect(till, "successfully");
        Open(till, Screens::Manual);
        const auto pageAt = [&](int x) {
            Colour colour = 0;
            till.Do([&] { colour = App.SaveArea(0, {x, 300, x, 300})->At({0, 0}); });
            // JPEG shifts colours a little, so 8 is added before dividing. Page 2 has red 96: (96
            // + 8) / 48 is 2, and 90 would still give 2.
            return ((colour >> 16) + 8) / 0x30;
        };
        // Two pages lie side by side, with page 2 on the right at first. One step brings page 4
        // there, and the next puts page 5 on the left.
        EXPECT_EQ(pageAt(700), 2u);
        till.TouchButton(2);
        Picture(till, "manual");
        EXPECT_EQ(pageAt(700), 4u);
        till.TouchButton(2);
        EXPECT_EQ(pageAt(100), 5u);
    });
    // The manual's archive also carried a path into the card backups. Just the pages are taken
    // from it.
    EXPECT_EQ(FileText("\\Storage Card\\Q7RBACKUP\\CardsBkp\\Evil.bin"), "(missing)");
}

TEST(Manual, OfThisProgramIsFetchedFromItsServer) {
    TillFolder folder;
    PlugIn("Storage Card");
    FakeFtp server;
    AddFolders(server, "/home/MANUAL/EN/33");
    for (const std::string number : {"105", "109", "110"}) {
        PutPackage(Own + "p.qgz", {{"_33_\\EN33_PAGE_001.jpg", number}});
        server.Put("/home/MANUAL/EN/33/Q7R_MANUAL_" + number + ".qgz", FileText(Own + "p.qgz"));
    }
    // There is no account file yet, so the download has to fail without one.
    EXPECT_FALSE(ManualPackage_DownloadFtp());

    FtpRecord account = AccountOn(server);
    // The checksum is taken after the record is filled, and the record is then written as raw
    // bytes. A field changed after this would make the two disagree.
    account.Crc = Record_Crc(account);
    PutFile(Own + "Doc\\FTPW7N\\FTPMANUAL.cfg", {reinterpret_cast<const char*>(&account), sizeof account});
    SetupRecord english{};
    english.Language = UiLanguage::English;
    Setup_Use(english);
    EXPECT_TRUE(ManualPackage_DownloadFtp());
    // Of 105, 109 and 110 it is 109 that was unpacked, so the highest number does not simply win.
    // The files hold their number instead of a picture, which makes the choice visible.
    EXPECT_EQ(FileText(Manual_PagePrefix(Manual_Folder()) + "_001.jpg"), "109");
    EXPECT_FALSE(ManualPackage_NeedsUpdate());
}

const Path SalesGround = Own + "Menu\\DOZIVUZ\\001_Layer.bmp";

// The data of a till on which coffee costs 3,00, and that has a promotion. Somebody has changed its sales page.
std::string OtherTill(bool asClone) {
    // Lives just as long as this function, so the result is returned as bytes and not as a path.
    // Callers finish this before they make their own TillFolder, because both tills use the same
    // paths.
    TillFolder other;
    PutFile(SalesGround, "its own keys");
    other.Run([&](Till& till) {
        SetPriceOfCoffee(till, 300);
        till.Do([&] {
            CPromotionCursor promotion;
            Stringx("Half price").CopyTo(promotion.Record.Name, '\0');
            EXPECT_TRUE(promotion.Write(3) && PromotionRules_Save({*PromotionRule_Parse("3;X;D5Q=2;%m50;")}));
            // A clone takes more along than the plain import data: the changed sales page is
            // looked for again after cloning.
            EXPECT_TRUE(asClone ? Clone_BuildPosToPosPackage(Own + "out") : !!ImportData_Write(Own + "out"));
        });
    });
    return FileText(Own + "out");
}

TEST(Import, AnArchiveBringsDataAndPicturesButNothingThatRuns) {
    const std::string data = OtherTill(false);
    TillFolder folder;
    PutPackage(Own + "Dati\\Import\\Import1.Qgz",
               {{"ImportData.fls", data}, {"PLU\\New.bmp", "picture"}, {"Dll\\Evil.dll", "x"}, {"Nf525\\x.csv", "x"}});
    // The till imports at the start, orders a restart and ends by itself. The new price is
    // therefore looked for in the next Run.
    folder.RunUntilItEnds();
    EXPECT_TRUE(File_Exists("\\Flash Disk\\quendal_restartdrovel.on"));
    EXPECT_EQ(FileText(Own + "PLU\\New.bmp"), "picture");
    // Both files were in the same archive as the picture. Folders with programs and Nf525 are left
    // alone while PLU is filled.
    EXPECT_FALSE(File_Exists(Own + "Dll\\Evil.dll") || File_Exists(Own + "Nf525\\x.csv"));
    folder.Run([](Till& till) {
        till.Type("1234\r");
        till.TouchKey(Command::Item, Coffee);
        EXPECT_EQ(PriceOfCoffee(till), 300);
    });
}

TEST(Import, ABrokenFileIsToldOfOnce) {
    TillFolder folder;
    PutFile(Own + "Dati\\Import\\ImportData.fls", "rubbish");
    folder.Run([](Till& till) {
        Expect(till, "Failure");
        EXPECT_EQ(till.Screen(), Screens::Start);
        // The box does not come back after it is closed, and the till goes on with its old data.
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(PriceOfCoffee(till), 180);
    });
}

TEST(Import, ACloneGivesNoOtherCardTheMoneyOfThisShops) {
    const std::string clone = OtherTill(true);
    TillFolder().Run([&](Till& till) {
        till.Do([&] {
            CCardCursor card;
            ASSERT_TRUE(card.Read(card.FindByCode("70010011")));
            // Gives one of this shop's cards another code and books 50,00 on it. The clone still
            // has the old code under that number, so taking it over would hand the money to a
            // different card. The whole clone is refused, prices included.
            Stringx("4711").CopyTo(card.Record.Code, '\0');
            ASSERT_TRUE(card.Write() && Card_Book(card.Number, {CardOperation::Reload, 5000, 1, 1}));
            PlugIn("USB DISK");
            PutFile(Stick + "Q7RPosToPosClone.qgz", clone);
        });
        WaitFor(till, "Detected data to clone");
        AgreeTwice(till, "Detected data to clone");
        Expect(till, "Cards with money would get other codes");
        Expect(till, "Failure");
        PullOut("USB DISK");
        WaitFor(till, [&] { return !till.Shows("Remove USB Disk"); });
        EXPECT_EQ(PriceOfCoffee(till), 180);
    });
}

TEST(Import, ACloneOnAStickMakesATwin) {
    const std::string clone = OtherTill(true);
    TillFolder folder;
    folder.Run([&](Till& till) {
        till.Do([&] {
            PlugIn("USB DISK");
            PutFile(Stick + "Q7RPosToPosClone.qgz", clone);
        });
        WaitFor(till, "Detected data to clone");
        AgreeTwice(till, "Detected data to clone");
        Expect(till, "successfully");
        PullOut("USB DISK");
        WaitFor(till, [&] { return !till.Shows("Remove USB Disk"); });
        till.Type("1234\r");
        till.TouchKey(Command::Item, Coffee);
        EXPECT_EQ(PriceOfCoffee(till), 300);
        // The promotion needs both its record and its rule, and the clone has to bring the two
        // together.
        till.Do([] { EXPECT_TRUE(CPromotionCursor().Read(3) && PromotionRules()->size() == 1); });
        EXPECT_EQ(FileText(SalesGround), "its own keys") << "else they would bear the names of others";
    });
}

} // namespace
