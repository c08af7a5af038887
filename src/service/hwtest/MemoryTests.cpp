#include "core/archive/FolderArchive.h"
#include "core/file/File.h"
#include "core/file/FileCompare.h"
#include "core/file/UsbDisk.h"
#include "gui/draw/ImageCache.h"
#include "platform/Memory.h"
#include "platform/Thread.h"
#include "platform/Volumes.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"
#include "service/hwtest/Printf.h"

#include <numeric>
#include <random>

namespace {

constexpr size_t Megabyte = 1 << 20;
constexpr size_t MostTested = 512; // megabytes; a desk computer's would take a day
constexpr int RamPasses = 100, StorageCycles = 10;

void Verdict(CDiagPage& page, bool passed, const char* good, const char* bad) {
    page.Print(passed ? good : bad, 0, passed ? DiagColour::Good : DiagColour::Bad);
}

// The optimiser knows what was just written, and would never read the memory.
bool Holds(Room block, Bytes wanted) {
    std::ranges::copy(wanted, block.begin());
    const uint8_t* volatile unknown = block.data();
    return memcmp(unknown, wanted.data(), wanted.size()) == 0;
}

void TestRam(CDiagPage& page) {
    // The system grants more than there is, and ends the program that uses it.
    const size_t size = std::min<size_t>(Memory_Available() / Megabyte * 9 / 10, MostTested) * Megabyte;
    const std::unique_ptr<uint8_t[]> memory(new (std::nothrow) uint8_t[size]);
    if (!memory) return page.Print("Error Allocating Ram for Test!", 0, DiagColour::Bad);
    bool passed = true;
    for (int pass = 1; pass <= RamPasses; pass++) {
        page.PrintStatus(Printf("Completed %d%%  ", pass));
        CDiagPage::Pause(1);
        passed = Ram_HoldsPatterns({memory.get(), size}) && passed;
    }
    Verdict(page, passed, "TEST PASSED!", "TEST NOT PASSED!");
}

// Written, packed, unpacked, and the same as before.
bool SurvivesArchive(const Path& first, const Path& second, const Path& archive) {
    constexpr const char *name = "TestFile.tmp", *list = "\\TestFile.crc";
    Buffer noise(Megabyte);
    std::minstd_rand chance(Ticks_Now());
    for (uint8_t& byte : noise) byte = static_cast<uint8_t>(chance() % 255);

    FolderArchive packed(FolderArchive::Quick);
    const Path file = first + "\\" + name;
    return Folder_Create(first) && Folder_Create(second) && File_Replace(file, noise) && packed.Open(archive, true) &&
           packed.AddPath(file) && packed.Commit() && packed.TestFile(archive) && packed.Open(archive) &&
           packed.Extract(second) && CrcList_WriteForFile(first + "\\", name, first + list) &&
           CrcList_WriteForFile(second + "\\", name, second + list) && CrcList_Compare(first + list, second + list);
}

bool TestVolume(CDiagPage& page, const char* label, const Path& root) {
    page.Print(Printf("Testing: %s ...", label));
    const Path first = root + "\\TestTemp", second = root + "\\TestTemp2", archive = root + "\\TestArch.qgz";
    bool passed = true;
    for (int cycle = 1; cycle <= StorageCycles; cycle++) {
        page.PrintStatus(Printf("Completed %d %%   ", cycle * 100 / StorageCycles));
        CDiagPage::Pause(1);
        passed = Folder_Exists(root) && SurvivesArchive(first, second, archive) && passed;
        Folder_Delete(first);
        Folder_Delete(second);
        File_Delete(archive);
    }
    Verdict(page, passed, "PASSED", "NOT PASSED");
    return passed;
}

} // namespace

bool Ram_HoldsPatterns(Room memory) {
    const size_t count = memory.size() / Megabyte;
    const auto block = [&](size_t n) { return memory.subspan(n * Megabyte, Megabyte); };
    Buffer pattern(Megabyte);
    for (const uint8_t value : {0x00, 0xFF, 0xAA, 0x55}) {
        std::ranges::fill(pattern, value);
        for (size_t n = 0; n < count; n++)
            if (!Holds(block(n), pattern)) return false;
    }
    // From one end of the memory to the other, for address lines that are mixed up.
    std::iota(pattern.begin(), pattern.end(), uint8_t{0});
    for (size_t n = 1; n < count; n++)
        if (!Holds(block(n), pattern) || (2 * n != count && !Holds(block(count - n), block(n)))) return false;
    return true;
}

void HwTest_Ram() {
    CDiagPage page;
    const ImageRepositoryPause pause;
    page.Print("Executing RAM Test...");
    TestRam(page);
    page.ShowResults();
}

void HwTest_Storage() {
    CDiagPage page;
    page.Print("Waiting for USB DISK");
    const bool hasStick = CDiagPage::WaitUntil(10'000, 200, [] { return UsbDisk::Find().has_value(); });
    page.Print(hasStick ? "USB DISK Found" : "USB DISK Not found, the USB DISK Test will be skipped!");
    page.Print("");
    page.Print("Mounted Storage Devices:");
    for (int n = 0; const Volume& volume : Volumes_List()) {
        page.Print(Printf("Storage Device %d: %s  , Total Space = %d [Mb] , Free Space = %d [Mb]", n++,
                          volume.Folder.c_str(), static_cast<int>(volume.Total / Megabyte),
                          static_cast<int>(volume.Free / Megabyte)));
    }
    page.Print("");

    bool passed = TestVolume(page, "FLASH", "\\Flash Disk");
    passed = TestVolume(page, "SD CARD", "\\Storage Card") && passed;
    if (hasStick) passed = TestVolume(page, "USB DISK", "\\USB DISK") && passed;
    page.Print("");
    Verdict(page, passed, "TEST COMPLETED SUCCESSFULLY", "TEST COMPLETED WITH ERRORS");
    page.ShowResults();
}
