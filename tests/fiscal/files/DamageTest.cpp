/*
 * Takes fiscal files away or damages them and checks how the till starts afterwards. The first
 * test compares the answer of the file check for several histories of a till. The second keeps a
 * sound copy of the live folder beside it, and in each round it damages one file, starts, sells,
 * verifies and brings the copy back.
 */
#include "KillDuring.h"
#include "core/file/FileSystem.h"
#include "data/system/DocumentNumber.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/FiscalStarts.h"
#include "fiscal/Nf525.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/store/FiscalStore.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// The fixed seed makes each run begin with the same sequence of numbers.
std::mt19937 Random{7};
// The distribution includes its upper bound, hence the - 1. An end of 0 would wrap around to the
// largest size_t.
size_t Below(size_t end) { return std::uniform_int_distribution<size_t>(0, end - 1)(Random); }

// Needs at least one byte, since the place is drawn from the file's size.
void Damage(Buffer& file) {
    const auto at = file.begin() + static_cast<ptrdiff_t>(Below(file.size()));
    switch (Below(5)) {
    case 0: *at ^= static_cast<uint8_t>(1 << Below(8)); break;
    case 1: file.erase(at, file.end()); break;
    // Removes from 0 bytes up to one less than the rest, so the file's last byte stays.
    case 2: file.erase(at, at + static_cast<ptrdiff_t>(Below(static_cast<size_t>(file.end() - at)))); break;
    // Puts in 1 to 6000 copies of one character: a separator, a digit, a line end or a byte that
    // isn't valid UTF-8.
    case 3: file.insert(at, 1 + Below(6000), ";9\n\xFF"[Below(4)]); break;
    default: std::fill(at, file.end(), uint8_t{0});
    }
}

} // namespace

TEST(FiscalFiles, AreMadeForANewTillWithAnOwnerOnly) {
    // The CSV files are deleted in each case, so the flags alone decide: their loss is normal
    // before the first sale and a fault after it. Without sales and owner, the support keys make
    // the difference.
    const struct {
        const char* What;
        bool HasSold, HasOwner, HasSupport;
        FiscalStart Expected;
    } cases[] = {{"a new till", false, true, true, FiscalStart::Sound},
                 {"its files are gone, and with them its sales", true, true, true, FiscalStart::NeedsCompany},
                 {"all is gone", true, false, false, FiscalStart::NeedsCompany},
                 {"its owner is to be named", false, false, true, FiscalStart::NeedsCompany},
                 {"nobody can name him", false, false, false, FiscalStart::Sound}};
    for (const auto& c : cases) {
        const FiscalShop shop;
        if (c.HasSold) DocumentNumber(FiscalShop::Receipt).Use();
        if (c.HasSupport) File_Replace("\\FLASH Disk\\NfSupportKeys.dat", TextBytes("R 1\r\n"));
        if (!c.HasOwner) File_Delete(NfRestaurantData_File());
        Files_Delete(Nf525_Path(NfFolder::Live, "*.csv"));
        FiscalLog log;
        EXPECT_EQ(NF525_CheckFiscalFiles(log), c.Expected) << c.What;
    }
}

// Whatever a bad disk makes of them: the till starts, or it says which file it can't sell with.
TEST(FiscalFiles, NoDamageStopsTheProgram) {
    const FiscalShop shop;
    TrackRecord bill = ClosedBill({Item(1), Item(2, 3)}, 1);
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    const std::string live = Path_OnHost(Nf525_Path(NfFolder::Live, "").FolderPart().View()), sound = live + ".sound";
    std::filesystem::copy(live, sound);
    for (int round = 0; round < Rounds(); round++) {
        const auto files = Folder_Entries(Nf525_Path(NfFolder::Live, "*"), Files);
        const Path file = files[Below(files.size())].Full();
        Buffer content = *File_Read(file);
        if (!content.empty()) Damage(content);
        EXPECT_TRUE(File_Replace(file, content));

        const bool starts = NF525_Start();
        // The answer of the start and the stored state must not contradict each other.
        EXPECT_EQ(starts, SystemData_Get().Nf525State == FiscalFault::None) << file.CStr();
        TrackRecord next = ClosedBill({Item(3)}, 2);
        // A sale may fail only after a refused start.
        EXPECT_TRUE(NF525_RegisterDocument(next, FiscalKind::Sale) || !starts) << file.CStr();
        // The results don't matter here; the three checks just have to come back from a damaged
        // file.
        FiscalDocuments_VerifyFile(Nf525_Path(NfFolder::Live, "Fiscal.csv"));
        GrandTotal_VerifyFile(GrandTotal_File());
        CNfAuditTrail::VerifyFile(Nf525_Path(NfFolder::Live, "PisteDaudit.csv"));

        // Without the sound copy the damage of all rounds would pile up.
        std::filesystem::remove_all(live);
        std::filesystem::copy(sound, live);
    }
}
