#include "platform/Paths.h"

#include "TestRoot.h"
#include "platform/Disk.h"

#include <gtest/gtest.h>

#include <fcntl.h>

#include <fstream>

namespace {

void Make(const std::string& file) { std::ofstream(Root_Folder() + '/' + file) << "x"; }

} // namespace

TEST(Paths, FindsNamesWithoutRegardToCase) {
    const TestRoot root;
    std::filesystem::create_directories(root.Folder + "/Flash Disk/q7r/Dati");
    Make("Flash Disk/q7r/Dati/T\xC3\xBCrky.dic");
    const struct {
        const char *Path, *Host;
    } cases[] = {
        {"\\Flash Disk\\q7r\\Dati", "Flash Disk/q7r/Dati"},
        {".\\FLASH DISK\\Q7R\\dati\\T\xDCRKY.DIC", "Flash Disk/q7r/Dati/T\xC3\xBCrky.dic"},
        {"flash disk//q7r\\New.bin", "Flash Disk/q7r/New.bin"},
        {"\\USB Disk\\New.bin", "USB Disk/New.bin"},
        {"\\Flash Disk\\..\\..\\..\\etc\\passwd", "etc/passwd"},
        {"..", "."},
        {"", "."},
    };
    for (const auto& [path, host] : cases) EXPECT_EQ(Path_BelowRoot(path), host) << path;
}

TEST(Paths, SeesNewAndRemovedFilesAtOnce) {
    const TestRoot root;
    for (int i = 0; i < 50; i++) {
        EXPECT_EQ(Path_BelowRoot("\\flash disk\\A.TXT"), "Flash Disk/A.TXT");
        Make("Flash Disk/a.txt");
        EXPECT_EQ(Path_BelowRoot("\\flash disk\\A.TXT"), "Flash Disk/a.txt");
        std::filesystem::remove(root.Folder + "/Flash Disk/a.txt");
    }
}

TEST(Paths, LinksDoNotLeadOutOfTheRoot) {
    const TestRoot root;
    std::filesystem::create_symlink("/etc", root.Folder + "/Flash Disk/out");
    EXPECT_EQ(TheDisk().Open("\\Flash Disk\\out\\passwd", ReadOnly), -1);
    EXPECT_EQ(TheDisk().Remove("\\Flash Disk\\out\\passwd"), -1);
    EXPECT_EQ(TheDisk().Rename("\\Flash Disk\\out\\passwd", "\\Flash Disk\\stolen"), -1);
    EXPECT_FALSE(Disk_List("\\Flash Disk\\out"));
}

TEST(Paths, NamesKeepTheirLettersBothWays) {
    std::string all;
    for (int letter = 1; letter < 256; letter++) all += static_cast<char>(letter);
    EXPECT_EQ(Name_OfTerminal(Name_OnHost(all)), all);
}
