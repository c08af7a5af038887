// What inspectors and technicians do at the till, and the proofs that guests ask for.
#include "core/archive/ZipArchive.h"
#include "data/keys/KeyPages.h"
#include "data/records/TrackSetups.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"
#include "fiscal/archive/Recovery.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/screens/FiscalDesk.h"
#include "fiscal/support/Challenge.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/screen/Messages.h"
#include "gui/screen/ScreenLayout.h"
#include "journal/Journal.h"
#include "journal/export/PeriodExport.h"
#include "journal/reader/Lookup.h"
#include "journal/store/JournalFile.h"
#include "journal/xml/XmlExport.h"
#include "platform/Secrets.h"
#include "till/PaperEnds.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/reports/Manager.h"
#include "zones/ArchiveUploadZones.h"
#include "zones/ArchiveViewerZones.h"
#include "zones/ChronologyZones.h"
#include "zones/CompanyDataZones.h"
#include "zones/FiscalAccessZones.h"
#include "zones/FiscalInformationZones.h"
#include "zones/JournalBrowserZones.h"
#include "zones/JustificatifZones.h"
#include "zones/ListSelectionZones.h"
#include "zones/SupportAccessZones.h"

#include <fstream>

namespace {

// Each call puts 2 × 420 = 840 into the closed books, and the tests below rely on that sum: two
// calls in one folder must audit to 4 * CappuccinoPrice, three calls to 6 * CappuccinoPrice.
// Changing the number sold here changes the document numbers that they expect as well.
void CloseFirstDay(Till& till) {
    SellCappuccinos(till, 2);
    OpenReportMenu(till);
    ClosePeriod(till);
    till.Touch(ReportMenuZones::Back);
}

// The button is pressed and every question gets a yes, until the till asks to be started anew.
void EndWith(Till& till, uint16_t button) {
    // An order left by an earlier restart in the same folder would satisfy AwaitFile at once, so
    // it goes before the button is pressed.
    File_Delete(RestartOrder);
    till.Do([&] {
        // The answer function has to be in place before the event is posted, since the questions
        // come while the till works on that event.
        AnswerMessage = [](const Msg&, const Stringx&) { return true; };
        Screen_Post(till.Records().Event, SameScreen, EventCode::Button, 0, button, 0);
    });
    // Returning earlier would let the caller end its run before the till has finished its work;
    // the next run starts on what this one leaves in the folder.
    AwaitFile(RestartOrder);
}

// Works from the support screen, because it reads the challenge off the texts shown there. It
// stores a secret, computes the answer from the technician's number, the challenge and that
// secret, and types it as a technician would.
void AnswerChallenge(Till& till) {
    PutFile("\\Flash Disk\\NfSupportKeys.dat", "R 1\r\nY ###########00042\r\n");
    // The phrase must be the same one that is passed to SupportChallenge_Answer below, or the till
    // would work out a different answer and refuse the right technician too.
    ASSERT_TRUE(Secret_Make("support", "open sesame"));
    std::string challenge;
    // The challenge is known by its shape alone: four groups joined by exactly three dashes. If
    // several texts had that shape the last one would win. The dashes only help the reader, so
    // they are taken out before the answer is computed.
    for (const std::string& text : till.Texts())
        if (std::ranges::count(text, '-') == 3) challenge = text;
    std::erase(challenge, '-');
    // Both answers are computed with the right secret. 00043 is refused all the same, as the key
    // file written above lists just the number that ends in 00042; he comes first so that the
    // refusal is seen before the door opens.
    for (const char* technician : {"00043", "00042"}) {
        till.Type(std::string(SupportChallenge_Answer(technician, challenge, "open sesame").View()) + "\r");
        if (technician == std::string("00043")) Expect(till, "not allowed");
    }
    Picture(till, "fiscal-support");
    till.TouchButton(SupportAccessZones::ToService);
}

// Puts the inspector in place directly, so that the access screen is passed over. Without an
// inspector, opening FiscalInformation leads to FiscalAccess, as the first test shows.
void EnterAsTechnician(Till& till) {
    till.Do([] { TheInspector = Inspector{NoOperator, "technician"}; });
    Open(till, Screens::FiscalInformation);
}

// For the start of a run on a till that has no owner. The tests write NfSupportKeys.dat in an
// earlier run on the same folder, and after the key is placed they go on with the fields of the
// company data screen.
void ShowTechniciansKey(Till& till) {
    till.TouchAt({512, 384});
    WaitFor(till, "Waiter key");
    till.PlaceKey("00001A2B3C4D");
}

// Follows a manager from the refused codes through verifying to the purge. The order matters: the
// archive has to be verified while the till still has it, and the copy is tried after the purge to
// show that nothing is left.
TEST(FiscalService, AManagerVerifiesTheBooksAndHandsThemOut) {
    TillFolder().Run([](Till& till) {
        CloseFirstDay(till);
        // The stick has to be there before the purge, which puts the archive on it.
        PlugIn("USB DISK");
        Open(till, Screens::FiscalInformation);
        ASSERT_EQ(till.Screen(), Screens::FiscalAccess);
        // Waiter 2 has no manager's rights at this point, so his code is refused for that reason;
        // the second refusal below has another one.
        till.Type("2222\r");
        Expect(till, "not allowed");
        till.Do([] { // he was a manager, and has left
            CWaiterCursor hugo;
            ASSERT_TRUE(hugo.Read(2));
            // Both flags are set at once: he is refused although he is a manager now, so it must
            // be Disabled that keeps him out.
            hugo.Record.Manager = hugo.Record.Disabled = 1;
            ASSERT_TRUE(hugo.Write());
        });
        till.Type("2222\r");
        Expect(till, "not allowed");
        till.PlaceKey("00001A2B3C4D"); // nobody's
        Awaits(till, "not allowed");
        till.PlaceKey("");
        // The return is held back and typed on its own after the picture, so that the picture
        // shows the screen with the code entered.
        till.Type("1234");
        Picture(till, "fiscal-access");
        till.Type("\r");
        till.Touch(FiscalInformationZones::Viewer);
        EXPECT_TRUE(till.Shows("Siret"));
        Picture(till, "fiscal-identity");
        Open(till, Screens::FiscalFiles);
        Picture(till, "fiscal-files");
        // The same button number serves two screens: here it checks the live files, and further
        // down the archive that was chosen from the list.
        till.TouchButton(ArchiveViewerZones::Verify);
        Awaits(till, "successfully");
        Open(till, Screens::ArchiveViewer);
        till.TouchText("ArchiveFiscal_J00001");
        Picture(till, "fiscal-archives");
        till.TouchButton(ArchiveViewerZones::Verify);
        Awaits(till, "successfully");
        till.Touch(ArchiveViewerZones::Back);

        till.TouchButton(FiscalInformationZones::Purge);
        Expect(till, "Confirm ?");
        Awaits(till, "successfully");
        // One day was closed, so one archive is expected. Deep also finds it in a subfolder of the
        // stick.
        EXPECT_EQ(Folder_Entries("\\USB DISK\\ArchiveFiscal*.zip", Files | Deep).size(), 1u);
        // The till's own books must still audit without faults once the archives have left it;
        // Audited checks that on the way.
        EXPECT_EQ(Audited(till).Archives, 0);
        till.TouchButton(FiscalInformationZones::CopyArchives);
        Expect(till, "There is no data");
        // The manager is already inside, yet this screen sends him back to the door: it asks for
        // more than a manager's rights.
        Open(till, Screens::ArchiveUpload);
        EXPECT_EQ(till.Screen(), Screens::FiscalAccess) << "that is for technicians";
    });
}

// Signing in leaves the technician's session as it is; signing off ends it. Both states are
// checked, since a session that was never active would pass the second check alone.
TEST(FiscalService, ATechniciansSessionEndsWhenSomebodyHasSold) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            PutFile("\\Flash Disk\\NfSupportKeys.dat", "R 1\nL 0\nH 1\n");
            SupportSession_Set("0");
        });
        till.Type("1234\r");
        till.Do([] { EXPECT_TRUE(SupportSession_IsActive()); });
        SignOff(till);
        till.Do([] { EXPECT_FALSE(SupportSession_IsActive()); });
    });
}

// Those that the walk over all screens doesn't get into
TEST(FiscalService, EveryZoneBehindTheDoorsCanBeTouched) {
    // Opens each listed screen anew for each of its zones, touches that zone and backs out again.
    // It looks for crashes and for doors that don't open rather than for results, so nothing is
    // checked after the touch.
    TillFolder().Run([](Till& till) {
        CloseFirstDay(till);
        for (const uint16_t screen :
             {Screens::ReportMenu, Screens::ReportSections, Screens::ReportPeriod, Screens::DayReport,
              Screens::WaiterReports, Screens::ReportViewer, Screens::FiscalAccess, Screens::SupportAccess,
              Screens::FiscalInformation, Screens::ArchiveUpload, Screens::Chronology}) {
            // The number of zones is known only once the screen is open. It starts at 1 so that
            // the body runs at least once, and is then set from the layout that is shown.
            for (size_t zone = 0, zones = 1; zone < zones; zone++) {
                SCOPED_TRACE("screen " + std::to_string(screen) + ", zone " + std::to_string(zone));
                // Set again for each zone, as the zone touched before may have ended the
                // inspector's visit or signed the operator off; the screen would then not open.
                till.Do([&] {
                    TheInspector = Inspector{NoOperator, "technician"};
                    till.Records().Event.OperatorNumber = 1;
                });
                Open(till, screen);
                ASSERT_EQ(till.Screen(), screen);
                zones = CurrentLayout.Zones.size();
                // Zones that are switched off are skipped, but still counted, so that the index
                // keeps matching the layout.
                if (!CurrentLayout.Zones[zone].On) continue;
                till.Touch(static_cast<uint8_t>(zone));
                // Questions get a no, so that no purge or restore goes ahead and spoils the
                // following zones. Five at most, or a box that keeps coming back would hold the
                // test forever.
                for (int i = 0; i < 5 && till.HasBox(); i++) till.Answer(false);
                // Escape, for a keyboard that the zone may have opened.
                till.Type("\x1B");
            }
        }
    });
}

TEST(FiscalService, ATechnicianBringsDamagedBooksBackFromTheirArchive) {
    // The folder outlives the single runs. What one run writes to its disk is what the next one
    // finds when it starts.
    TillFolder folder;
    folder.Run([](Till& till) {
        CloseFirstDay(till);
        // Written after the closing, so that the archive of the day is sound and only the live
        // file is broken. The next start finds the damage.
        PutFile(GrandTotal_File(), "damaged");
    });
    folder.Run([](Till& till) {
        EXPECT_TRUE(till.Shows("CRITICAL ERROR"));
        Picture(till, "fiscal-fault");
        till.TouchAt({512, 384});
        WaitFor(till, "no sales");
        till.Touch(FiscalAccessZones::Support);
        AnswerChallenge(till);
        Picture(till, "fiscal-info");
        till.TouchButton(FiscalInformationZones::Upload);
        Picture(till, "fiscal-upload");
        till.Touch(ArchiveUploadZones::Back);
        till.TouchButton(FiscalInformationZones::Recover);
        till.TouchText("ArchiveFiscal_J00001");
        // Restoring ends in a restart, so this has to be the last step of the run.
        EndWith(till, ArchiveViewerZones::Restore);
    });
    std::this_thread::sleep_for(std::chrono::seconds(1)); // archives are told apart by the second
    folder.Run([](Till& till) {
        CloseFirstDay(till);
        // The two sales from before the damage came back with the archive and two were sold since:
        // 4 × 420 = 1680.
        EXPECT_EQ(Audited(till).Closed, 4 * CappuccinoPrice);
        // The audit trail must name the technician whose answer was accepted in AnswerChallenge.
        EXPECT_NE(FileText(Nf525_Path(NfFolder::Live, "PisteDaudit.csv")).find("###########00042"), std::string::npos);
        EnterAsTechnician(till);
        till.TouchButton(FiscalInformationZones::Recover);
        till.TouchText("ArchiveFiscal_J00001");
        // The closing above made a second archive, so going back to J00001 would lose a day. The
        // till says so, and nothing further may be asked afterwards.
        till.TouchButton(ArchiveViewerZones::Restore);
        Expect(till, "newer archive", false);
        EXPECT_FALSE(till.HasBox());
    });
}

TEST(FiscalService, ATillWithoutAnOwnerGetsOneFromATechnician) {
    TillFolder folder;
    folder.Run([](Till& till) {
        CloseFirstDay(till);
        // Without this file the till has no owner at its next start, although its books and
        // archives are still there.
        File_Delete(NfRestaurantData_File());
        PutFile("\\Flash Disk\\NfSupportKeys.dat", "R 1\nL 0\nH 1\n");
    });
    folder.Run([](Till& till) {
        ShowTechniciansKey(till);
        // Name, street, postcode, town and country lie in consecutive zones, so stepping the
        // number by one reaches them in this order. A zone put between them would shift the texts.
        uint8_t field = CompanyDataZones::Field;
        for (const char* text : {"chez paul", "1 rue Neuve", "75001", "Paris", "France"}) {
            till.Touch(field++);
            till.Type(std::string(text) + "\r");
        }
        till.TouchButton(CompanyDataZones::NoVat);
        till.Touch(CompanyDataZones::FieldLast);
        till.Type("0104\r");
        Picture(till, "fiscal-company");
        EndWith(till, CompanyDataZones::Save);
    });
    folder.Run([](Till& till) {
        Expect(till, "document numbers");
        NfRestaurantData owner{};
        ASSERT_TRUE(NF525_ReadRestaurantData(owner));
        // Only the nine letters of the name are compared, because the other lines of the address
        // follow in the same text.
        EXPECT_EQ(NfRestaurantData_Text(owner).Left(9), "chez paul");
        // Typed as 0104 and kept as a number, so the leading zero is gone. It can't be written
        // here either: 0104 would be an octal literal in C++. The plus makes a plain integer of
        // the field for the macro.
        EXPECT_EQ(+owner.YearStart, 104);
        EXPECT_EQ(Folder_Entries(Nf525_Path(NfFolder::ArchiveStore, "RecoverySnapshot*.zip"), Files).size(), 1u);
    });
}

TEST(FiscalService, AManagersKeyOpensItAndClosesNoKeyboard) {
    TillFolder().Run([](Till& till) {
        CloseFirstDay(till);
        till.Do([] {
            NfRestaurantData owner{};
            NF525_ReadRestaurantData(owner);
            // Fourteen zeros stand for a number that isn't known yet. Both tests that touch the
            // Siret button prepare the owner in this way first.
            Stringx("00000000000000").CopyTo(owner.Siret, '\0');
            NF525_WriteRestaurantData(owner);
        });
        // The same key belonged to nobody in the first test and was refused there. Given to waiter
        // 1, it opens the screen.
        till.GiveKey(1, "00001A2B3C4D");
        Open(till, Screens::FiscalInformation);
        till.PlaceKey("00001A2B3C4D");
        ASSERT_EQ(till.Screen(), Screens::FiscalInformation);
        till.TouchButton(FiscalInformationZones::Siret);
        // The last digit is wrong. In a Siret every second digit from the left is doubled, with 9
        // taken off results above 9, and the sum must be a multiple of ten: 73282932000074 gives
        // 50, while this one gives 51.
        till.Type("73282932000075\r");
        Expect(till, "Wrong Value");
    });
}

// Four runs on one folder: the Siret is typed, a day is closed under it, the owner is lost and
// fetched from that day's archive, and the till sells on with its numbers and totals intact.
TEST(FiscalService, ASiretIsAddedAndALostOwnerComesBackFromAnArchive) {
    constexpr const char* siret = "73282932000074";
    TillFolder folder;
    folder.Run([](Till& till) {
        CloseFirstDay(till);
        NfRestaurantData owner{};
        ASSERT_TRUE(NF525_ReadRestaurantData(owner));
        Stringx("00000000000000").CopyTo(owner.Siret, '\0');
        ASSERT_TRUE(NF525_WriteRestaurantData(owner));
        EnterAsTechnician(till);
        till.TouchButton(FiscalInformationZones::Siret);
        till.Type("73282932000075\r");
        Expect(till, "Wrong Value");
        till.TouchButton(FiscalInformationZones::Siret);
        // From here each question gets a yes. This comes after the wrong number, whose message had
        // to be seen.
        till.Do([] { AnswerMessage = [](const Msg&, const Stringx&) { return true; }; });
        File_Delete(RestartOrder);
        // The return sets off a restart, so the order file is awaited next instead of another
        // screen.
        TypeLast(till, std::string(siret) + "\r");
        AwaitFile(RestartOrder);
    });
    folder.Run([](Till& till) {
        PlugIn("Storage Card");
        till.Do([] {
            SetupRecord settings = ::Setup();
            settings.JournalCopy = 1;
            Setup_Use(settings);
        });
        CloseFirstDay(till);
        // Deleted after the closing, so that the second archive still holds the owner with his
        // Siret.
        File_Delete(NfRestaurantData_File());
        PutFile("\\Flash Disk\\NfSupportKeys.dat", "R 1\nL 0\nH 1\n");
    });
    folder.Run([](Till& till) {
        ShowTechniciansKey(till);
        till.Touch(CompanyDataZones::Archive);
        // J00001 was closed before the Siret was typed, so the second archive is the one that can
        // bring it back.
        till.TouchText("J00002");
        till.TouchButton(ListSelectionZones::Ok);
        EXPECT_TRUE(till.Shows(siret));
        EXPECT_TRUE(till.HasButton(CompanyDataZones::Save)) << "though no first day of the year was ever given";
        EndWith(till, CompanyDataZones::Save);
    });
    folder.Run([](Till& till) {
        // Two runs with two sales each used the numbers 1 to 4, so 5 comes next. Starting at 1
        // again would give two documents the same number.
        EXPECT_EQ(DocCounters_Get(1), 5u);
        CloseFirstDay(till);
        // Three closed days of two sales each: 6 × 420 = 2520.
        EXPECT_EQ(Audited(till).Closed, 6 * CappuccinoPrice);
    });
}

// Refurbishing is tried twice. The first time it is confirmed but refused, as an archive is still
// on the till; after the purge the same button goes through to the restart.
TEST(FiscalService, ATillIsRefurbishedOnceItsBooksAreHandedOut) {
    TillFolder folder;
    PlugIn("Storage Card");
    folder.Run([](Till& till) {
        CloseFirstDay(till);
        PlugIn("USB DISK");
        PutFile("\\Flash Disk\\NfSupportKeys.dat", "R 1\nL 0\nH 1\n");
        EnterAsTechnician(till);
        till.TouchButton(FiscalInformationZones::Refurbish);
        Expect(till, "Confirm ?");
        Expect(till, "must be purged");
        till.TouchButton(FiscalInformationZones::Purge);
        Expect(till, "Confirm ?");
        Awaits(till, "successfully");
        EndWith(till, FiscalInformationZones::Refurbish);
    });
    folder.Run([](Till& till) {
        ShowTechniciansKey(till);
        EXPECT_EQ(till.Screen(), Screens::CompanyData);
        GrandTotalState totals;
        EXPECT_EQ(GrandTotal_Load(totals), FileCheck::Sound);
        // The totals file must be a sound new one, not merely absent, and its count of closings
        // starts again.
        EXPECT_EQ(totals.NextClosing, 1u);
        EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), 0u);
        // The buyer gets another Siret than the seller had. Looking for used document numbers must
        // then pass over the seller's archives, or the buyer would start behind the seller's last
        // number instead of at 1.
        till.Do([] {
            NfRestaurantData buyer = NfRestaurantData_New();
            Stringx("73282932000074").CopyTo(buyer.Siret, '\0');
            ASSERT_TRUE(NF525_WriteRestaurantData(buyer));
            NF525_RecoverDocumentNumbers();
            EXPECT_EQ(DocCounters_Get(1), 1u) << "the seller's archives are still on the card";
        });
    });
}

// The bill is put on table 4, opened again and then closed with a receipt, so that its history has
// several steps to show. Afterwards a proof is printed for it, and a second attempt without its
// key is refused.
TEST(FiscalService, AClosedBillTellsItsHistoryAndIsSharedOutOnce) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            for (auto kind : Table<TrackSetupRecord>()) {
                kind.Record.DangerTime = 9; // switches the history on
                Table_Write(kind.Number, kind.Record);
            }
        });
        till.Type("1234\r");
        Table_Touch(till, 4);
        for (const char* item : {"Café viennois", "Cappuccino"}) till.TouchText(item);
        till.TouchKey(Command::Done);
        Table_Touch(till, 4);
        till.TouchKey(Command::Document, 1);
        Books_Of(till);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Bills);
        till.TouchText("viennois");
        till.TouchButton(JournalBrowserZones::History);
        Picture(till, "fiscal-history");
        EXPECT_TRUE(till.Screen() == Screens::Chronology && till.Shows("Cappuccino") && till.Shows("Ticket N. 1/"));
        till.Touch(ChronologyZones::Back);
        ASSERT_EQ(till.Screen(), Screens::JournalBrowser);

        till.TouchText("viennois");
        till.TouchButton(JournalBrowserZones::MealNote);
        Picture(till, "fiscal-justificatif");
        {
            // The braces limit how long this object lives: it is gone before the printer is
            // reported ready again below.
            const PaperEnds afterTheSignature;
            till.Touch(JustificatifZones::All);
            EXPECT_TRUE(till.Shows("Receipt: no paper")) << testing::PrintToString(till.Texts());
        }
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "ready";
        till.Answer(true);
        till.Answer(true); // print it
        // 8,80 is the whole bill: 4,20 for the cappuccino and 4,60 for the Café viennois.
        EXPECT_NE(Books_Of(till).Receipts.back().find("8,80"), std::string::npos) << Books_Of(till).Receipts.back();
        EXPECT_NE(FileText(Nf525_Path(NfFolder::Live, "Fiscal.csv")).find(";j;"), std::string::npos);
        // No day was closed, so the sale stands under Open. It is still 880: printing the proof,
        // even with a stop for paper, must not count as another sale.
        EXPECT_EQ(Audited(till).Open, 880);
        till.Do([&] { // its key is gone
            till.Records().Bill = Journal_FindDocument(Journal::Main, {1, 1, 1})->Bill;
        });
        Open(till, Screens::Justificatif);
        Expect(till, "Not possible now");
    });
}

TEST(JournalExports, TheClosedJournalIsKeptAsTextPagesAndXml) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupRecord settings = ::Setup();
            settings.JournalVariant = 1;
            Setup_Use(settings);
        });
        // Makes two sales, of which the clerk then cancels one, and sells and gives back a third
        // cup.
        SellCappuccinos(till, 2);
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        clerk.Function(Command::Refund);
        clerk.Cancel("Ticket 1/01");
        Books_Of(till);
        till.TouchKey(Command::Quit);
        till.Do([] { // his payments were corrected: that is no document
            EXPECT_TRUE(Journal_WritePaymentList({}, 1, 1, Journal::Main));
        });
        const Path journal = Journal_Path(Journal::Main), folder = journal.FolderPart();
        till.Do([&] {
            // The export is a zip with its hash beside it. The hash is compared with one taken
            // from the zip itself, and the zip is unpacked to see that its contents can be read.
            const auto package = GfeXml_Export(journal, {1, 261231, 235900});
            ZipArchive zip;
            ASSERT_TRUE(package && zip.Open(*package + ".zip") && zip.Extract("\\Flash Disk\\Seen"));
            EXPECT_EQ(FileText(*package + ".sha1"), File_Sha1(*package + ".zip"));
            EXPECT_EQ(Folder_Entries("\\Flash Disk\\Seen\\*.*", Files).size(), 3u);
            const std::string xml = FileText("\\Flash Disk\\Seen\\" + std::string(package->FileName().View()) + ".xml");
            EXPECT_NE(xml.find("Cappuccino"), xml.npos);
            if (const char* gallery = getenv("Q7R_GALLERY"))
                std::ofstream(std::string(gallery) + "/journal.xml") << xml;
        });
        OpenReportMenu(till);
        ClosePeriod(till);
        // Packing goes on in the background after a closing, so it is brought to its end before
        // the packed files are looked for.
        till.Do([] { EXPECT_TRUE(JournalPacking_Finish()); });
        for (const char* kept : {"\\EJ_00001.FLS", "\\EJ*.Qgz", "\\KRT*.txt"})
            ASSERT_EQ(Folder_Entries(folder + kept, Files).size(), 1u) << kept;
        const std::string text = FileText(Folder_Entries(folder + "\\KRT*.txt", Files)[0].Full());
        EXPECT_EQ(text.find("00-00-2000"), text.npos) << text;
        // The blank in front keeps the two patterns apart: " 4,20 (A)" doesn't match inside "-4,20
        // (A)", so sales and returns are counted separately.
        for (const char* total : {" 4,20 (A)", "-4,20 (A)"})
            EXPECT_EQ(Stringx(text).Count(total), 2)
                << "of two that were sold one is cancelled, and another is given back\n"
                << text;
        Books_Of(till).ExpectTotals({});
    });
}

} // namespace
