/*
 * Fills the till's tables, exports them as CSV files to a folder that plays the USB disk, and
 * compares the text that arrives there. The fixture makes that folder first, because an export to
 * a missing disk has to fail. The last test puts small files into the live and archive folders and
 * looks for their copies on the disk.
 */
#include "fiscal/export/DatabaseExport.h"
#include "Shop.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "data/items/PluRecord.h"
#include "fiscal/Nf525.h"

#include <gtest/gtest.h>

namespace {

struct DatabaseExportTest : testing::Test {
    DatabaseExportTest() { std::filesystem::create_directory(TheShop.Root.Folder + "/USB DISK"); }

    static std::string TextOf(const Path& file) {
        // A missing file reads as empty text, so an expected "" doesn't prove that the file is
        // there; the count of 19 files does that.
        const Buffer bytes = File_Read(file).value_or(Buffer());
        return {bytes.begin(), bytes.end()};
    }
    static std::string Exported(const char* name) { return TextOf(Path("\\USB DISK\\NFDbExport\\") + name); }
    // Rows are counted by their line ends, so the last row needs one as well.
    static long Count(const std::string& text) { return std::ranges::count(text, '\n'); }

    Shop TheShop;
};

TEST_F(DatabaseExportTest, EveryTableIsAFileOnTheDisk) {
    TheShop.Put<PluRecord>(11, "Coffee");
    // A department must not become a row of DbItems.csv, which is why one row is expected there
    // after two records.
    TheShop.Put<PluRecord>(12, "Drinks", [](PluRecord& item) { item.Type = PluType::Department; });
    TheShop.Put<WaiterRecord>(2, "Anna", [](WaiterRecord& waiter) { std::copy_n("4711", 4, waiter.KeyCode); });
    // This number lies just behind the last one the table holds, and the export must leave the
    // waiter out.
    TheShop.Put<WaiterRecord>(Table_Capacity<WaiterRecord>(), "Nobody");
    // Rates are kept in hundredths of a percent and counted from 0: index 1 with 2000 becomes the
    // row "2;20,00".
    TheShop.Settings([](SetupRecord& settings) { settings.VatRates[1] = 2000; });
    ASSERT_TRUE(NF525_ExportDatabase("\\USB DISK", 1));

    EXPECT_EQ(Folder_Entries("\\USB DISK\\NFDbExport\\*.csv", Files).size(), 19u);
    EXPECT_EQ(Exported("DbItems.csv").substr(0, 15), "11;0;0;Coffee;0");
    EXPECT_EQ(Count(Exported("DbItems.csv")), 1);
    EXPECT_EQ(Exported("DbNotes.csv"), "");
    EXPECT_EQ(Count(Exported("DbMenu.csv")), 8);
    EXPECT_EQ(Exported("DbTax.csv").substr(0, 15), "1;0,00;\n2;20,00");
    EXPECT_EQ(Count(Exported("DbTax.csv")), 9);
    const std::string waiters = Exported("DbWaiters.csv");
    EXPECT_NE(waiters.find("2;***;Anna;"), std::string::npos) << waiters;
    EXPECT_EQ(waiters.find("Nobody"), std::string::npos);
    EXPECT_EQ(waiters.find("4711"), std::string::npos);

    // The second export has to replace the first. Appending to it would give 1 + 2 = 3 rows
    // instead of 2.
    TheShop.Put<PluRecord>(13, "Tea");
    ASSERT_TRUE(NF525_ExportDatabase("\\USB DISK", 1));
    EXPECT_EQ(Count(Exported("DbItems.csv")), 2);
    EXPECT_FALSE(NF525_ExportDatabase("\\No Disk", 1));
}

TEST_F(DatabaseExportTest, FiscalFilesAreCopiedAsTheyAre) {
    ASSERT_TRUE(Folder_CreatePath(Nf525_Path(NfFolder::Live, "").CutRight(1)));
    ASSERT_TRUE(Folder_CreatePath(Nf525_Path(NfFolder::ArchiveStore, "").CutRight(1)));
    const Buffer content{'a', 'b', 'c'};
    for (const char* name : {"Fiscal.csv", "GrandTotal.csv", "NFRestaurant.dat"})
        ASSERT_TRUE(File_Replace(Nf525_Path(NfFolder::Live, name), content));
    ASSERT_TRUE(File_Replace(Nf525_Path(NfFolder::ArchiveStore, "one.zip"), content));

    ASSERT_TRUE(NF525_CopyFiscalCsv("\\USB DISK", 1));
    const auto copies = Folder_Entries("\\USB DISK\\NFData*", Folders);
    ASSERT_EQ(copies.size(), 1u);
    // Three files lie in the live folder and two are expected here, so the copy is a selection.
    EXPECT_EQ(Folder_Entries(copies[0].Full() + "\\*.*", Files).size(), 2u);
    ASSERT_TRUE(NF525_CopyArchiveStore("\\USB DISK", 1));
    const auto archives = Folder_Entries("\\USB DISK\\NFArchiveFiscal*", Folders);
    ASSERT_EQ(archives.size(), 1u);
    EXPECT_EQ(TextOf(archives[0].Full() + "\\one.zip"), "abc");
    EXPECT_FALSE(NF525_CopyFiscalCsv("\\No Disk", 1));
    EXPECT_FALSE(NF525_CopyArchiveStore("\\No Disk", 1));
}

} // namespace
