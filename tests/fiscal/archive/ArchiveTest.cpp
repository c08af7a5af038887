/*
 * Checks the closing of periods and the archives it makes: that they survive power cuts, show
 * damage, restore lost totals and wait until they are uploaded. The tests sell, close a day and
 * then look at the result from outside, through TillBooks, which reads the till's folders with the
 * public key only. Each sale comes to 500, so the expected sums follow from the number of sales.
 * The order matters: a sale must come before the closure that is to contain it.
 */
#include "DiskModel.h"
#include "FakeFtp.h"
#include "Files.h"
#include "Repeats.h"
#include "bill/TrackStore.h"
#include "books/TillBooks.h"
#include "data/records/FtpDestinations.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/FiscalStarts.h"
#include "fiscal/archive/ArchiveUpload.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/archive/Recovery.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/store/FiscalStore.h"

namespace {

bool SellForFive(uint32_t number) {
    TrackRecord bill = ClosedBill({Item(2, 2), Item(1)}, number);
    return NF525_RegisterDocument(bill, FiscalKind::Sale);
}

TillBooks AuditedBooks() {
    const TillBooks books(Path_OnHost(Nf525_Path(NfFolder::Live, "").View()) + "/..",
                          NfCrypto_GetPublicKeyPem160().View());
    // A fault does not stop the test, so the sums are still compared and reported.
    EXPECT_EQ(books.Faults, std::vector<std::string>());
    return books;
}

std::vector<FolderEntry> StoredArchives() {
    return Folder_Entries(Nf525_Path(NfFolder::ArchiveStore, "Archive*.zip"), Files);
}

TEST(Archives, NoPowerCutLosesOrDoublesAClosedDay) {
    const FiscalShop shop;
    ASSERT_TRUE(SellForFive(1));
    // Made after the first sale, so that the cuts fall into the closing of the day and not into
    // the sale.
    DiskModel disk;
    ASSERT_EQ(NF525_ClosePeriod(ReportPeriod::Day, 1, 1), Closure::Done);
    disk.Acknowledge();
    const SetupRecord settings = ::Setup();
    int cut = 0;
    disk.EachCut([&] {
        // All cuts are counted, but only those at multiples of the Repeats value are examined.
        if (cut++ % Repeats(13, 1) != 0) return;
        SCOPED_TRACE(cut);
        Shop::Start();
        // The restart comes without the test's settings, so those saved before the cuts are put
        // back.
        Setup_Use(settings);
        ASSERT_TRUE(NF525_Start());
        ASSERT_TRUE(SellForFive(2));
        TillBooks books = AuditedBooks();
        // The first sale is in a closed day or still open, depending on the cut, and the second is
        // open. Together they must be 1000: less means a lost sale, more a doubled one.
        EXPECT_EQ(books.Closed + books.Open, 1000);
        EXPECT_EQ(books.Archives, books.Closings['J']);
        // A closure that was reported as done must have its archive after any later cut.
        EXPECT_GE(books.Archives, disk.Acknowledged());
        EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), static_cast<uint32_t>(books.Archives));
    });
}

TEST(Archives, AChangedOneIsFoundOutAndRecoversNothing) {
    const FiscalShop shop;
    ASSERT_TRUE(SellForFive(1));
    EXPECT_EQ(NF525_ClosePeriod(ReportPeriod::Month, 1, 1), Closure::NeedsDay);
    ASSERT_EQ(NF525_ClosePeriod(ReportPeriod::Day, 1, 1), Closure::Done);
    const Path archive = StoredArchives().at(0).Full(), changed = "\\Flash Disk\\Changed.zip";
    std::string bytes = FileText(archive);
    // One bit in the middle is enough to make the archive Damaged.
    bytes[bytes.size() / 2] ^= 1;
    PutFile(changed, bytes);
    EXPECT_EQ(NF525_CheckArchive(archive), ArchiveCheck::Sound);
    EXPECT_EQ(NF525_CheckArchive(changed), ArchiveCheck::Damaged);

    File_Delete(GrandTotal_File());
    // Without the grand totals the till does not start. The damaged archive is tried first, and
    // only the sound one may bring them back.
    EXPECT_FALSE(NF525_Start());
    EXPECT_EQ(NF525_RecoverFromArchive(changed), ArchiveCheck::Damaged);
    EXPECT_EQ(NF525_RecoverFromArchive(archive), ArchiveCheck::Sound);
    ASSERT_TRUE(NF525_Start());
    ASSERT_TRUE(SellForFive(2));
    ASSERT_EQ(NF525_ClosePeriod(ReportPeriod::Day, 2, 1), Closure::Done);
    // Two days of 500 each: the first day's total must have come back from the archive for the
    // closed sum to be 1000.
    EXPECT_EQ(AuditedBooks().Closed, 1000);
}

TEST(Archives, OnlyWhatIsOwedIsARunningAccount) {
    const FiscalShop shop;
    TrackIndex_Startup();
    for (const uint16_t table : {5, 6}) {
        TrackRecord bill = Bill({Item(1)});
        // Table 6 has the same bill in training, which must appear neither in the documents nor in
        // the count of open accounts.
        bill.Training = table == 6;
        Track_Recompute(bill);
        bill.PaysByParts = 1; // 60 of its 100 are paid
        // What is left to pay is 40, so the audit file must show one account of 0,40 and not the
        // full 1,00.
        bill.VatBase[0] = 40;
        std::ranges::fill(bill.VatAmount, 0);
        ASSERT_TRUE(Track_Save(0, table, bill));
    }
    ASSERT_EQ(NF525_ClosePeriod(ReportPeriod::Day, 1, 1), Closure::Done);
    const std::string open = FileText(FiscalDocuments_File());
    EXPECT_TRUE(open.find(";5|1;") != open.npos && open.find(";6|1;") == open.npos) << open;
    const std::string audit = FileText(Nf525_Path(NfFolder::Live, "PisteDaudit.csv"));
    EXPECT_NE(audit.find("1 x EUR 0,40"), audit.npos) << audit;
}

TEST(Archives, TheAuditorMissesOneThatWasTakenFromTheMiddle) {
    const FiscalShop shop;
    for (uint32_t day = 1; day <= 3; day++) {
        ASSERT_TRUE(SellForFive(day));
        ASSERT_EQ(NF525_ClosePeriod(ReportPeriod::Day, day, 1), Closure::Done);
    }
    File_Delete(StoredArchives().at(1).Full());
    // AuditedBooks cannot be used here, since it expects no faults and this test wants exactly
    // one.
    const TillBooks books(Path_OnHost(Nf525_Path(NfFolder::Live, "").View()) + "/..",
                          NfCrypto_GetPublicKeyPem160().View());
    EXPECT_EQ(books.Faults, std::vector<std::string>{"closing J2: its archive is missing"});
}

TEST(Archives, EachWaitsUntilTheServerHasIt) {
    const FiscalShop shop;
    FakeFtp server;
    ASSERT_EQ(NF525_ClosePeriod(ReportPeriod::Day, 1, 1), Closure::Done);
    const FolderEntry archive = StoredArchives().at(0);
    // Nothing is expected to answer on port 1, so the first upload fails and the archive has to
    // stay in the queue. The port of the fake server is set only afterwards.
    FtpRecord account{.Port = 1,
                      .Host = "127.0.0.1",
                      .User = "shop",
                      .Password = "right",
                      .WorkFolder = "",
                      .Unnamed202 = {1},
                      .Crc = 0};
    ASSERT_TRUE(FtpDestination_Write(FtpUse::FiscalArchives, account));
    SasUpload_Add(archive.Full());
    SasUpload_Stop();
    EXPECT_FALSE(SasUpload_SendAll(account));
    EXPECT_TRUE(SasUpload_Waits(archive.Full()));
    account.Port = server.Port();
    EXPECT_TRUE(SasUpload_SendAll(account));
    EXPECT_FALSE(SasUpload_Waits(archive.Full()));
    // Leaving the queue is not enough: the server must have the same bytes under the archive's
    // name.
    EXPECT_EQ(server.File("/home/" + std::string(archive.Name.View())), FileText(archive.Full()));
}

} // namespace
