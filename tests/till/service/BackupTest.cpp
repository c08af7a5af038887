/*
 * Drives a simulated till through backups to a storage card, restores from it, cards of another
 * till, lost disks and jumping clocks. A TillFolder holds the disk and the card as folders, and a
 * Run on it is one session of the till, so two Runs in a row test what survives a restart. Inside
 * a session the tests touch the screen, or use Do to call the till's own functions. Between
 * sessions they change files directly. PlugIn, PutFile and FileText work on the root of the
 * TillFolder made last, which matters where a test has two of them.
 */
#include "till/reports/Manager.h"

#include "FullDisk.h"
#include "core/DateTime.h"
#include "data/accounts/AccountStore.h"
#include "data/cards/CardBalances.h"
#include "data/cards/CardFiles.h"
#include "data/promotions/PromotionRules.h"
#include "data/store/DatabaseBackup.h"
#include "data/store/StoreImage.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/Nf525.h"
#include "fiscal/archive/ArchiveStore.h"
#include "fiscal/archive/Recovery.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/RestaurantData.h"
#include "platform/Clock.h"
#include "reports/archive/ReportArchive.h"
#include "service/backup/CardOwner.h"
#include "till/Books.h"
#include "till/DeadlyDisk.h"
#include "till/Serving.h"
#include "zones/DatabaseRestoreZones.h"
#include "zones/DateTimeZones.h"
#include "zones/RestoreAtStartZones.h"
#include "zones/Screens.h"

namespace {

// The start opens this file, so a test that damages it must do so between two sessions.
const Path StoreFile = "\\Flash Disk\\Q7R\\Dati\\Interna\\Flash_Int.FLS";
const Path Backups = Path(CardBackupRoot) + "\\Flash_Int\\";
constexpr uint16_t RestoreButton = 213;

// Coffee costs 1,80 in the backup and 2,50 afterwards.
void BackUpAndGoOn(TillFolder& folder) {
    // The card has to be in before the session starts, as the backup is the first thing done in
    // it.
    PlugIn("Storage Card");
    folder.Run([](Till& till) {
        till.Do([] { EXPECT_EQ(Database_BackupToCard(1), BackupResult::Done); });
        // A finished backup clears this flag. The price change below comes after the check and
        // leaves the store newer than its backup.
        EXPECT_FALSE(SystemData_Get().DatabaseModified);
        SetPriceOfCoffee(till, 250);
        // Set after the backup on purpose: a restore must take the price back to 180 but leave
        // this counter at 7.
        till.Do([] { SystemData_SetCounter32(7, ReportPeriod::Shifts); });
    });
}

void RestoreNewest(Till& till) {
    // The colon finds a row of the list by the time it shows, such as 00:30:12. The caller must
    // already have the restore screen open.
    till.TouchText(":");
    Picture(till, "restore");
    till.TouchButton(RestoreButton);
    AgreeTwice(till, "Database Restore ?");
}

void ExpectRestored(Till& till) {
    EXPECT_EQ(till.Screen(), Screens::Start);
    EXPECT_EQ(PriceOfCoffee(till), 180);
    // The backup was made before the counter became 7, so a 7 here shows that the restore did not
    // turn the counters back with the prices.
    EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Shifts), 7u);
    const auto trails = Folder_Entries(Nf525_Path(NfFolder::Live, "*Audit*.csv"), Files);
    // ASSERT, not EXPECT: with no trail in the folder the next line would index an empty list.
    ASSERT_EQ(trails.size(), 1u);
    EXPECT_NE(FileText(trails[0].Full()).find(";35;"), std::string::npos);
}

TEST(Backup, ADamagedStoreIsRestoredAndKeptBeside) {
    TillFolder folder;
    BackUpAndGoOn(folder);
    std::string damaged = FileText(StoreFile);
    // Flips one bit behind the first PageSize bytes. The length stays the same, so only a check of
    // the content can notice it.
    damaged[PageSize + 300] ^= 1;
    PutFile(StoreFile, damaged);
    // With its log gone too, the start has nothing but the damaged store to go by.
    File_Delete(StoreFile + ".log");
    folder.Run([](Till& till) {
        // No screen is opened first: the till has to come up with the list of backups by itself.
        RestoreNewest(till);
        ExpectRestored(till);
    });
    const auto aside = Folder_Entries(StoreFile + ".damaged.*", Files);
    ASSERT_EQ(aside.size(), 1u);
    // Compared inside EXPECT_TRUE, because EXPECT_EQ would print both binary files when they
    // differ.
    EXPECT_TRUE(FileText(aside[0].Full()) == damaged);
}

TEST(Backup, IsRestoredOnTheRunningTill) {
    TillFolder folder;
    // Set before the backup, so that French is part of what comes back.
    folder.Run([](Till& till) { till.Do([] { SetupEdit()->Language = UiLanguage::French; }); });
    BackUpAndGoOn(folder);
    folder.Run([](Till& till) {
        Open(till, Screens::DatabaseRestore);
        // Touches a row by its place on the screen. The backup just made is the only one on the
        // card.
        till.TouchAt({100, 140});
        till.TouchButton(RestoreButton);
        AgreeTwice(till, "Database Restore ?");
        // On a running till the restore ends with this request, and the restored data is checked
        // in the next session.
        EXPECT_TRUE(till.Shows("Switch Power Off"));
    });
    const Path languages = DataFolder(DataFolders::Language) + "\\";
    const char* french = Dict_Language(static_cast<uint8_t>(UiLanguage::French)).File;
    // Read before the next start, so the dictionary must have been exchanged by the session that
    // restored.
    EXPECT_TRUE(FileText(languages + "Language.dic") == FileText(languages + french + ".dic")) << "on a new disk, too";
    // ExpectRestored takes a Till&, so it can serve as the whole session.
    folder.Run(ExpectRestored);
}

// The report of the day would put its sales under the other rate.
TEST(Backup, OneWithOtherVatWaitsForTheEndOfTheDay) {
    TillFolder folder;
    BackUpAndGoOn(folder);
    const auto restore = [](Till& till, const char* answer) {
        Open(till, Screens::DatabaseRestore);
        till.TouchAt({100, 140});
        till.TouchButton(RestoreButton);
        AgreeTwice(till, "Database Restore ?");
        EXPECT_TRUE(till.Shows(answer));
    };
    folder.Run([&](Till& till) {
        // The backup still holds the former rate. The sale that follows is booked under 1500, and
        // that makes the restore wait.
        till.Do([] { SetupEdit()->VatRates[0] = 1500; });
        SellCappuccinos(till, 1);
        restore(till, "before the day is closed");
        till.Answer(true);
        till.Touch(DatabaseRestoreZones::Back);
        // The refused restore must have left the rate alone. The :: is needed, since inside a test
        // the plain name finds a member of testing::Test.
        EXPECT_EQ(::Setup().VatRates[0], 1500);
        OpenReportMenu(till);
        ClosePeriod(till);
        till.Touch(ReportMenuZones::Back);
        // The same steps as before. Only the closing in between changes the answer.
        restore(till, "Switch Power Off");
    });
}

TEST(Backup, OneWithMorePaymentsKeepsTheChangeOfTheDay) {
    TillFolder folder;
    folder.Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("500");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Document, Serving::Receipt);
        // 500 were handed over and 420 count as paid, so the 80 of change are already taken off.
        EXPECT_EQ(Books_Of(till).Paid, 420);
        till.Do([] { // as its store would come back
            Capacities tables = Capacities_Of(::Setup().Tables);
            // Only this table grows. The store is written with twice its places, and the next
            // start has to read the same 420 out of it.
            tables[PaymentPair] *= 2;
            EXPECT_TRUE(FlashInt_WriteResized(tables));
        });
    });
    folder.Run([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, 420); });
}

TEST(Backup, BringsPromotionsBackWithTheirRules) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            PlugIn("Storage Card");
            const PromotionRuleList then{*PromotionRule_Parse("3;X;D5Q=2;%m50;")};
            CPromotionCursor promotion;
            Stringx("Half price").CopyTo(promotion.Record.Name, '\0');
            // An ASSERT in here leaves only the lambda, not the test, so the steps after a failed
            // one are skipped but the session still ends normally.
            ASSERT_TRUE(promotion.Write(3) && PromotionRules_Save(then));
            ASSERT_EQ(Database_BackupToCard(1), BackupResult::Done);
            ASSERT_TRUE(PromotionRules_Save({*PromotionRule_Parse("4;X;D5Q=2;%m50;")}) && PromotionRules_Load());
            // Promotion 3 is gone once rules are loaded that name only promotion 4. Without this
            // check the restore below would prove nothing.
            ASSERT_FALSE(CPromotionCursor().Read(3));
            ASSERT_TRUE(Database_RestoreFromArchive(Database_Backups().at(0).Full()));
            EXPECT_TRUE(CPromotionCursor().Read(3));
            // Nothing here loads the rules after the restore, so it must have renewed the ones in
            // memory as well as the record.
            EXPECT_EQ(*PromotionRules(), then);
        });
    });
}

TEST(Backup, ADamagedOneChangesNothing) {
    TillFolder folder;
    BackUpAndGoOn(folder);
    const Path backup = Database_Backups().at(0).Full();
    // The text is read in full before PutFile is called, so the same path can be source and
    // target. At most 5000 bytes remain.
    PutFile(backup, FileText(backup).substr(0, 5000));
    // The name carries date and time: 003012 is listed as 00:30:12, with its leading zeros.
    PutFile(backup.FolderPart() + "\\200101_003012_DATABASE.qgz");
    folder.Run([](Till& till) {
        Open(till, Screens::DatabaseRestore);
        EXPECT_TRUE(till.Shows("00:30:12")) << "closed after midnight";
        till.TouchAt({100, 140});
        till.TouchButton(RestoreButton);
        AgreeTwice(till, "Database Restore ?");
        Expect(till, "Failure");
        // 250 is the price set after the backup, so the failed restore has changed nothing.
        EXPECT_EQ(PriceOfCoffee(till), 250);
    });
}

TEST(Backup, OneThatThePowerOrAFullDiskCutShortIsMadeAtTheNextClosing) {
    TillFolder folder;
    BackUpAndGoOn(folder);
    folder.RunUntilKilled([](Till& till) {
        till.Do([] {
            // The session ends inside the backup, so there is no result to look at. What counts is
            // the state the next start finds.
            const DeadlyDisk disk(50);
            Database_BackupToCard(1);
        });
    });
    folder.Run([](Till& till) {
        // The flag was set by the price change before the cut. It must still be set, or the next
        // closing would see no need for a backup.
        EXPECT_TRUE(SystemData_Get().DatabaseModified);
        till.Do([] {
            const FullDisk full(2000);
            EXPECT_EQ(Database_BackupToCard(1), BackupResult::Failed);
        });
    });
    // Asked again after a restart, to show that the failed attempt has not cleared the flag on the
    // disk either.
    folder.Run([](Till&) { EXPECT_TRUE(SystemData_Get().DatabaseModified); });
    // Neither the cut nor the failed backup may leave half-written files behind.
    EXPECT_TRUE(Folder_Entries("\\Flash Disk\\Q7R\\Dati\\Temp\\*", Files).empty());
}

TEST(Backup, TheCardKeepsSevenAndTellsOfALateClock) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            EXPECT_EQ(Database_BackupToCard(1), BackupResult::NoCard);
            SystemData_SetCounter32(1, ReportPeriod::Day);
            PlugIn("Storage Card");
            // The number takes the place of |i, giving 200101 to 200107.
            for (int day = 1; day <= 7; day++) PutFile(Backups + Stringx("20010|i_120000_DATABASE.qgz", {day}).View());
            // Its name is later than the clock, which is what the next call reports.
            PutFile(Backups + "630101_120000_DATABASE.qgz");
            EXPECT_EQ(Database_BackupToCard(1), BackupResult::ClockBehind);
            ASSERT_EQ(Database_Backups().size(), 7u);
            // The backup is made in spite of the warning. Seven old files, the one named 630101
            // and the new one are nine, so 200101 and 200102 go and 200103 is the oldest left. The
            // list starts with the lowest name.
            EXPECT_EQ(Database_Backups()[0].Name, "200103_120000_DATABASE.qgz");
        });
    });
}

TEST(Backup, AClosingWithoutTheTillsCardSaysSoThoughNothingWasProgrammed) {
    TillFolder folder;
    PlugIn("Storage Card");
    folder.Run([](Till& till) {
        till.Do([] { EXPECT_EQ(Database_BackupToCard(1), BackupResult::Done); });
        PullOut("Storage Card");
        SellCappuccinos(till, 1);
        OpenReportMenu(till);
        // Done step by step, because a box about the missing card comes between the question and
        // the success.
        ShowReport(till, ReportEntry::Closing);
        till.Touch(DayReportZones::Print);
        Awaits(till, "(counters to zero) ?");
        Awaits(till, "disk removed");
        Awaits(till, "ZReport successfully");
        till.Touch(ReportMenuZones::Back);
        WaitFor(till, "No backup could be made");
        till.Do([] { EXPECT_TRUE(NF525_TidyArchiveStore(0)); }); // the month ends, too
        PlugIn("Storage Card");
        SellCappuccinos(till, 1);
        OpenReportMenu(till);
        ClosePeriod(till);
        till.Touch(ReportMenuZones::Back);
        // Waits for the message to go, as the second closing has its card again.
        WaitFor(till, [&] { return !till.Shows("No backup"); });
    });
    // Still the first backup alone: nothing was programmed since, so the closing with the card
    // adds none.
    EXPECT_EQ(Database_Backups().size(), 1u);
    // One archive for each of the two days, so the day closed without a card was brought to it
    // later.
    EXPECT_EQ(Folder_Entries(Nf525_CardStore() + "\\ArchiveFiscal_J*.zip", Files | Deep).size(), 2u);
}

TEST(Backup, TheFolderThatIsLeftWhereACardWasMountedIsNoCard) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            PlugIn("Storage Card");
            EXPECT_EQ(Database_BackupToCard(1), BackupResult::Done);
            PullOut("Storage Card");
            EXPECT_FALSE(StorageCard_IsUsable());
            // With this file on the disk the same PlugIn that gave Done above gives NoCard: a
            // folder of the right name is no longer enough.
            PutFile("\\Flash Disk\\Q7R\\Dati\\Interna\\StorageCardMounted.txt", "");
            PlugIn("Storage Card");
            EXPECT_EQ(Database_BackupToCard(1), BackupResult::NoCard);
        });
    });
}

TEST(Backup, AFullCardIsNamedAndTheNextOneGetsTheReportsThatItLacks) {
    TillFolder folder;
    PlugIn("Storage Card");
    folder.Run([](Till& till) {
        till.Do([] { EXPECT_EQ(Database_BackupToCard(1), BackupResult::Done); });
        SellCappuccinos(till, 1);
        OpenReportMenu(till);
        {
            // The block limits the full card to the first closing, which must succeed all the
            // same.
            const NoRoomFor full("Storage Card");
            ShowReport(till, ReportEntry::Closing);
            till.Touch(DayReportZones::Print);
            Awaits(till, "(counters to zero) ?");
            Awaits(till, "Not possible now");
            Awaits(till, "ZReport successfully");
        }
        PullOut("Storage Card");
        PlugIn("Storage Card");
        till.Touch(ReportMenuZones::Back);
        SellCappuccinos(till, 1);
        OpenReportMenu(till);
        ClosePeriod(till);
        // Two reports on the new card: that of the second day, and that of the first, which the
        // full card could not take.
        till.Do([] { EXPECT_EQ(ReportArchive_List(ArchiveSite::Card).size(), 2u); });
    });
}

// Gives a till whose card holds a usable backup but names another owner. The tests differ in how
// they answer the questions at the start.
class ForeignCard : public testing::Test {
protected:
    void SetUp() override {
        if (Terminal_Identifier().IsEmpty()) GTEST_SKIP() << "this machine has no network adapter to know it by";
        // Comes before the owner is exchanged, since the till makes backups only on a card it
        // accepts.
        BackUpAndGoOn(Folder);
        PutFile(CardOwnerFile, "HW UID\t\t: 00-11-22-33-44-55 \n");
        PutFile(CardBackupFolder() + "\\CardBackupValue.bin", "their balances");
    }
    const Path OwnBalances = "\\Flash Disk\\Q7R\\dati\\Cards\\CardValue.bin";
    TillFolder Folder;
};

TEST_F(ForeignCard, ThatIsRefusedIsLeftAlone) {
    Folder.Run([](Till& till) {
        // The order matters: a no to one question brings up the next, and only after the third
        // does the till go on to its start screen.
        for (const char* question : {"Found unknown SD", "use SD-Card", "erase all data"})
            Expect(till, question, false);
        EXPECT_EQ(till.Screen(), Screens::Start);
        till.Do([] { EXPECT_EQ(Database_BackupToCard(1), BackupResult::NoCard); });
        till.Type("9480156\r"); // its balances in place of the till's
        Expect(till, "Failure");
    });
    EXPECT_TRUE(Backup_IsForeignCard(CardOwnerFile));
}

TEST_F(ForeignCard, IsSafeInATillThatIsNotSetUpYet) {
    TillFolder newTill(WithShop::None);
    // Goes into the folder of the new till, not into that of the fixture, whose card has more
    // files on it.
    PlugIn("Storage Card");
    PutFile(CardOwnerFile, "HW UID\t\t: 00-11-22-33-44-55 \n");
    newTill.Run([](Till&) { EXPECT_FALSE(StorageCard_IsUsable()); });
    // The one file is the owner written above, so the till has put nothing on the card.
    EXPECT_EQ(Folder_Entries("\\Storage Card\\*.*", Files | Deep).size(), 1u);
}

TEST_F(ForeignCard, GivesItsBalancesOnlyWithItsDatabase) {
    Folder.Run([](Till& till) {
        Expect(till, "Found unknown SD");
        till.Touch(RestoreAtStartZones::Back);
    });
    // Leaving the restore screen without a restore must not bring the balances over.
    EXPECT_NE(FileText(OwnBalances), "their balances");
    Folder.Run([](Till& till) {
        // Asked again, because going back has decided nothing about the card.
        Expect(till, "Found unknown SD");
        RestoreNewest(till);
    });
    EXPECT_EQ(FileText(OwnBalances), "their balances");
}

TEST_F(ForeignCard, ThatCanNotBeWrittenIsNotSaidToBeUsed) {
    // Lives to the end of the test, so the owner can not be written at any point of the session.
    const NoRoomFor owner("QuendalSysInfo");
    Folder.Run([](Till& till) {
        Expect(till, "Found unknown SD", false);
        AgreeTwice(till, "use SD-Card");
        Expect(till, "erase all data", false);
        Expect(till, "Failure");
        till.Do([] { EXPECT_FALSE(StorageCard_IsUsable()); });
    });
}

TEST_F(ForeignCard, ThatIsErasedKeepsItsDataAside) {
    Folder.Run([](Till& till) {
        Expect(till, "Found unknown SD", false);
        AgreeTwice(till, "use SD-Card");
        AgreeTwice(till, "erase all data");
        EXPECT_TRUE(till.Shows("Switch Power Off"));
    });
    EXPECT_TRUE(Database_Backups().empty());
    // The list of backups is empty, yet a search through all folders still finds the file: it was
    // moved aside, not deleted.
    EXPECT_EQ(Folder_Entries("\\Storage Card\\*_DATABASE.qgz", Files | Deep).size(), 1u);
    EXPECT_TRUE(FileText(CardBackupFolder() + "\\CardBackupValue.bin") == FileText(OwnBalances));
    // The card now belongs to this till, so the next start has nothing to ask.
    Folder.Run([](Till& till) { EXPECT_FALSE(till.HasBox()); });
}

TEST_F(ForeignCard, ThatIsUsedKeepsItsBalancesAside) {
    Folder.Run([](Till& till) {
        Expect(till, "Found unknown SD", false);
        AgreeTwice(till, "use SD-Card");
        Expect(till, "erase all data", false);
    });
    // A set, so that neither the order nor the number of copies matters, only that both contents
    // are on the card.
    std::set<std::string> balances;
    for (const FolderEntry& copy : Folder_Entries("\\Storage Card\\CardBackupValue.bin", Files | Deep))
        balances.insert(FileText(copy.Full()));
    EXPECT_EQ(balances, (std::set<std::string>{FileText(OwnBalances), "their balances"}));
}

// A new disk in the same till: it has the same address, and the demo shop in place of the guests' money.
TEST(LostDisk, TheShopGoesOnFromItsStorageCard) {
    constexpr uint16_t prepaid = 11, debtor = 12;
    const auto closeADay = [](Till& till) {
        SellCappuccinos(till, 2);
        OpenReportMenu(till);
        ClosePeriod(till);
        till.Touch(ReportMenuZones::Back);
    };
    const auto charge = [](int32_t amount) {
        // A charge is posted as a negative amount: charge(900) leaves a balance of -900.
        EXPECT_TRUE(AccountChange(debtor).Post(AccountMovement_Build(MovementKind::Charge, -amount), ""));
    };
    const auto newestArchive = [] {
        // Takes the last entry as the newest and needs at least one archive on the card. The path
        // is looked up at the call, so it means the till in use then.
        return Folder_Entries("\\Storage Card\\Q7RBACKUP\\NFArchiveStore\\ArchiveFiscal_*.zip", Files | Deep)
            .back()
            .Full();
    };
    TillFolder broken;
    PlugIn("Storage Card");
    broken.Run([&](Till& till) {
        till.Do([&] {
            charge(900);
            EXPECT_TRUE(Card_Book(prepaid, {CardOperation::Reload, 5000, 1, 1}));
            CountStock(Coffee, 20);
        });
        closeADay(till);
        closeADay(till);
        till.Do([] { EXPECT_TRUE(Stock().StoreEntry({Coffee, 13, 0})); }); // since the last backup
        SellCappuccinos(till, 1); // is lost, but its number must not come again
        // The counter reaches the card some time after the sale. Five sales leave it at 6, and a
        // session ended sooner could leave a lower number there.
        WaitFor(till, [] { return FileText("\\Storage Card\\Q7RBACKUP\\DocProgCounter.bin")[0] == 6; });
    });
    // Must be read before the second TillFolder is made, because Root_Folder then answers for that
    // one.
    const std::filesystem::path lost = Root_Folder();

    TillFolder replacement;
    replacement.Run([&](Till& till) { // the card comes too late
        till.Do([&] {
            std::filesystem::copy(lost / "Storage Card", Root_Folder() + "/Storage Card",
                                  std::filesystem::copy_options::recursive);
            // A booking of the new disk. It must give way to the old balance: -900 is expected
            // later, not -100 or -1000.
            charge(100);
            // The card was not there at the start, so it is not used in this session although its
            // files now are.
            EXPECT_FALSE(StorageCard_IsUsable());
            NfRestaurantData nobody = NfRestaurantData_New(); // it has begun without a company
            EXPECT_TRUE(NF525_WriteRestaurantData(nobody));
            SystemData_SetCounter32(2, ReportPeriod::Day); // as if its books had come back first
        });
    });
    replacement.Run([](Till& till) {
        Expect(till, "Found unknown SD");
        RestoreNewest(till);
        Expect(till, "sales since the last closing");
        AgreeTwice(till, "use SD-Card");
    });
    replacement.Run([&](Till& till) {
        EXPECT_FALSE(till.HasBox());
        till.Do([&] {
            EXPECT_EQ(CustomerAccount_Find(debtor)->Balance, -900);
            EXPECT_EQ(Card_Balance(prepaid)->Amount, 5000);
            // 13 was entered after the last backup, so it can only come from what the card keeps
            // beside it.
            EXPECT_EQ(Stock().GetLevel(Coffee).Level, 13);
            EXPECT_EQ(DocCounters_Get(1), 6u) << "also until somebody has brought the books back";
            EXPECT_EQ(NF525_RecoverFromArchive(newestArchive()), ArchiveCheck::Sound);
        });
    });
    replacement.Run([&](Till& till) {
        EXPECT_EQ(DocCounters_Get(1), 6u);
        EXPECT_FALSE(NfRestaurantData_ForPaper()->Company.IsEmpty());
        closeADay(till);
        // Four sales from the two recovered days and two from this one make 6. The fifth sale is
        // lost, though its number stays used.
        EXPECT_EQ(Audited(till).Closed, 6 * CappuccinoPrice);
    });
}

TEST(LostDisk, OneThatIsPutBackAsItWasGivesNoNumberAndNoMoneyTwice) {
    constexpr uint16_t prepaid = 11, debtor = 12;
    TillFolder folder;
    PlugIn("Storage Card");
    const auto sell = [&](int sales) {
        folder.Run([=](Till& till) {
            SellCappuccinos(till, sales);
            // Waits until the card has the same counter as the disk. The test relies on the card
            // being up to date when the disk is turned back.
            WaitFor(till, [] {
                return FileText("\\Storage Card\\Q7RBACKUP\\DocProgCounter.bin")[0] ==
                       static_cast<char>(DocCounters_Get(1));
            });
        });
    };
    // Only the disk is copied and put back. The card beside it keeps the later state.
    const std::string disk = folder.Root + "/Flash Disk", before = disk + " before";
    sell(1);
    std::filesystem::copy(disk, before, std::filesystem::copy_options::recursive);
    folder.Run([](Till& till) {
        till.Do([] {
            EXPECT_TRUE(Card_Book(prepaid, {CardOperation::Reload, 5000, 1, 1}));
            EXPECT_TRUE(AccountChange(debtor).Post(AccountMovement_Build(MovementKind::Charge, -900), ""));
        });
    });
    sell(2);
    // Removed first, as a copy without an overwrite option fails on files that exist.
    std::filesystem::remove_all(disk);
    std::filesystem::copy(before, disk, std::filesystem::copy_options::recursive); // with today's file times
    folder.Run([](Till& till) {
        Expect(till, "Check the last bookings");
        till.Do([] {
            // One sale and then two leave the counter at 4. The old disk says 2, so the number
            // comes from the card.
            EXPECT_EQ(DocCounters_Get(1), 4u);
            EXPECT_EQ(Card_Balance(prepaid)->Amount, 5000);
            // value_or turns a missing account into a failed comparison instead of reading an
            // empty optional.
            EXPECT_EQ(CustomerAccount_Find(debtor).value_or(AccountRecord{}).Balance, -900);
        });
    });
}

TEST(Clock, OneThatJumpsIsDoubtedUntilItIsConfirmed) {
    TillFolder folder;
    const auto runThenMove = [&](int hours) {
        folder.Run([&](Till& till) {
            // Checked before the clock is moved, so a jump is judged by the next start: the second
            // call shows that 24 hours raise no question.
            EXPECT_FALSE(till.HasBox());
            WallClock_Set(WallClock_Now() + std::chrono::hours(hours));
        });
    };
    runThenMove(24);
    runThenMove(72);
    folder.Run([](Till& till) {
        Expect(till, "Please check");
        Open(till, Screens::DateTime);
        // Read before the touch, which moves the month on by one. The remainder takes December to
        // January: 12 % 12 + 1 is 1.
        const int month = Time_GetSystem().Month;
        till.TouchAt({300, 200});
        Picture(till, "date-time");
        till.Touch(DateTimeZones::Save);
        EXPECT_EQ(Time_GetSystem().Month, month % 12 + 1);
    });
    // Moves nothing and only checks that the saved date is no longer doubted.
    runThenMove(0);
    folder.Run([](Till& till) { SellCappuccinos(till, 1); });
    // 31 days are enough to land in another month from any date.
    runThenMove(24 * 31);
    folder.Run([](Till& till) {
        Expect(till, "Please check");
        EXPECT_EQ(till.Screen(), Screens::DateTime);
        EXPECT_TRUE(Audited(till).Closings.empty()) << "nobody can take back that a month has ended";
    });
}

} // namespace
