// Where the till keeps what it has sold, and how that is taken away.
#include "Files.h"
#include "FullDisk.h"
#include "bill/SaleInHand.h"
#include "core/file/FileSystem.h"
#include "data/records/Cards.h"
#include "data/records/Justificatifs.h"
#include "data/system/SetupEdit.h"
#include "journal/reader/Lookup.h"
#include "journal/store/Maintenance.h"
#include "journal/xml/XmlExport.h"
#include "reports/Books.h"
#include "reports/WaiterLog.h"
#include "reports/archive/ReportArchive.h"
#include "reports/stats/ReportDay.h"
#include "reports/stats/TrainingData.h"
#include "sale/close/Closing.h"
#include "service/MasterReset.h"
#include "till/Serving.h"
#include "till/SettingsHand.h"
#include "till/reports/Manager.h"
#include "zones/Screens.h"

namespace {

void SellACoffee(Till& till, const char* code) {
    till.Type(code);
    till.TouchText("Café crème");
    till.TouchKey(Command::Document, 1);
}

TEST(JournalSettings, TimesRiseThroughTheDay) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::SetupMenu);
        hand.GoTo(Screens::JournalSettings);
        hand.Choose("Journal", "At fixed times");
        hand.Choose("Times a day", "2");
        hand.Type("Time 1", "1530");
        EXPECT_EQ(hand.ValueOf("Time 2"), "16:00");
        hand.Picture("journal-settings");
        hand.Exit();
        const SetupRecord& now = ::Setup();
        EXPECT_TRUE(now.JournalKind == JournalType::Timed && now.JournalExportTime1 == 1530);
        EXPECT_TRUE(now.JournalExportTime2 == 1600 && now.JournalExportTime3 == NoExportTime);
    });
}

TEST(TrainingData, HasAJournalAndReportsOfItsOwn) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::SetupMenu);
        hand.GoTo(Screens::TrainingData);
        EXPECT_FALSE(hand.MayTouch("Journal"));
        hand.Choose("Training data on", "Flash disk");
        hand.Toggle("Journal");
        hand.Toggle("Training Report");
        hand.Exit();
        EXPECT_FALSE(till.HasBox());
    });
    folder.Run([](Till& till) {
        till.Type("4444\r");
        till.TouchText("Café crème");
        till.TouchKey(Command::LinkPage, 5);
        till.TouchKey(Command::Document, 7);
    });
    folder.Run([](Till& till) {
        till.Do([] {
            EXPECT_FALSE(Journal_IsEmpty(Journal::Training));
            EXPECT_TRUE(JournalList_Fill(Journal::Main, 10).empty()); // only that Tom has come to work
            EXPECT_TRUE(Counted(StatOf(StatKind::Document, 7), CSetupList::Of(true)).ends_with(" 380"));
            EXPECT_EQ(AmountOfAll(StatKind::Item), 0);
        });
    });
}

TEST(TrainingData, ItsFilesAreMissedOnlyWhenTheyAreRequired) {
    TillFolder().Run([](Till& till) {
        const auto closeWithout = [&](const char* folder) {
            till.Do([=] { EXPECT_TRUE(TrainingData_Prepare() && Folder_Delete(Path("\\USB DISK\\q7r\\") + folder)); });
            till.TouchKey(Command::Document, 7);
        };
        till.Do([] {
            std::filesystem::create_directory(Root_Folder() + "/USB DISK");
            SetupEdit settings;
            settings->TrainingDevice = TrainingMedium::UsbDisk;
            settings->TrainingJournal = settings->TrainingStatistics = settings->TrainingFilesRequired = 1;
        });
        till.Type("4444\r");
        till.TouchText("Café crème");
        till.TouchKey(Command::LinkPage, 5);
        closeWithout("Ej");
        Awaits(till, "EJ Training File");
        till.Do([&] {
            TrackRecord erased = till.Records().Bill;
            erased.DocumentType = VoidedBill;
            EXPECT_TRUE(BookBill(erased, false)) << "it would hold up the closing of the day";
        });
        closeWithout("Report");
        Awaits(till, "Report Training File");
        till.Do([&] {
            const NoRoomFor full("TGFE");
            TrackRecord practised = till.Records().Bill;
            EXPECT_TRUE(BookBill(practised, false)) << "nor does a full stick";
        });

        till.Do([] { SetupEdit()->TrainingFilesRequired = 0; });
        closeWithout("Ej");
        EXPECT_FALSE(till.HasBox());
        Books_Of(till); // nothing waits to be booked
        till.Do([] { EXPECT_TRUE(Counted(StatOf(StatKind::Document, 7), CSetupList::Of(true)).ends_with(" 380")); });
    });
}

TEST(MasterReset, LeavesTheShopWithoutItsSales) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SellACoffee(till, "1234\r");
        Serving(till, "").Post(Command::Operator);
        Serving hugo(till, "2222");
        till.TouchText("Café crème"); // it stays in his hand
    });
    folder.Run([](Till& till) {
        till.Do([] {
            ASSERT_EQ(AmountOfAll(StatKind::Item), 380);
            ASSERT_FALSE(SaleInHand_Owners().empty());
            const CSetupList books = CSetupList::Of(false);
            ASSERT_TRUE(ReportDay_Read(books.Folder) && WaiterLog_AppendDeclaration(books, {}, 380, 1, false));
            JustificatifRecord proofs{};
            proofs.DocumentNumber = proofs.DocumentType = proofs.Terminal = 1;
            ASSERT_TRUE(Justificatif_WriteRecord(proofs));
            ASSERT_TRUE(Folder_CreatePath(ReportArchive_Root(ArchiveSite::Till) + "\\00001_261231"));
            PutFile(GfeXml_StoreFolder() + "\\2612\\EJ00012_01_261230_180000_000001.zip", "");
            EXPECT_TRUE(Report_ResetAll());
            EXPECT_TRUE(Folder_Entries(GfeXml_StoreFolder() + "\\*", Files | Deep).empty()) << "for the next export";
            EXPECT_TRUE(ReportArchive_List(ArchiveSite::Till).empty());
            EXPECT_TRUE(SaleInHand_Owners().empty());
            EXPECT_TRUE(Journal_IsEmpty(Journal::Main) && AmountOfAll(StatKind::Item) == 0);
            EXPECT_FALSE(ReportDay_Read(books.Folder) || Folder_Exists(WaiterLog_Folder()));
            EXPECT_FALSE(Justificatif_ReadRecord(proofs)) << "its first receipt has the same number";
            EXPECT_TRUE(!CCardCursor().Read(11) && CCardCursor().Read(12));
        });
    });
    folder.Run([](Till& till) {
        EXPECT_EQ(till.Screen(), Screens::FirstStart);
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    });
}

} // namespace
