#include "core/file/Staged.h"

#include "DiskModel.h"
#include "core/archive/ZipArchive.h"
#include "core/file/File.h"
#include "core/file/UsbDisk.h"
#include "platform/Paths.h"

#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

namespace {

// A till with a menu and a program, and a package that brings both anew.
class StagedTest : public testing::Test {
protected:
    StagedTest() {
        std::string folder = testing::TempDir() + "stagedXXXXXX";
        Host = mkdtemp(folder.data());
        Root_Set(Host);
        ConfigRecord config{};
        std::ranges::copy(std::string_view("\\Till"), config.Root);
        std::ranges::copy(std::string_view("\\Till\\Menu"), config.Folders[static_cast<int>(DataFolders::Menu)]);
        Config_Use(config);
        Write("Till/Menu/page", "old");
        Write("Till/Menu/gone", "old");
        Write("Till/Dll/program", "old");
        Write("Till/list", "old");
        Write("Box/Menu/page", "new");
        Write("Box/Dll/program", "evil");
        Write("Box/list", "new");
        ZipArchive zip;
        EXPECT_TRUE(zip.Open("\\p.zip") && zip.AddFolder("\\Box\\Menu") && zip.AddFolder("\\Box\\Dll") &&
                    zip.AddPath("\\Box\\list") && zip.Commit());
    }
    ~StagedTest() override { std::filesystem::remove_all(Host); }

    void Write(const std::string& path, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(Host + "/" + path).parent_path());
        std::ofstream(Host + "/" + path) << text;
    }
    std::string Read(const std::string& path) const {
        std::ifstream file(Host + "/" + path);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    size_t FilesOfTill() const {
        const std::filesystem::recursive_directory_iterator all(Host + "/Till");
        return static_cast<size_t>(
            std::count_if(begin(all), end(all), [](auto& file) { return file.is_regular_file(); }));
    }

    static constexpr DataFolders Folders[] = {DataFolders::Menu};
    static constexpr const char* Files[] = {"list", "missing"};
    const PackageKind Import{Folders, Files, "\\Till"};
    std::string Host;
};

TEST_F(StagedTest, InstallsOnlyWhatThePackageMayReplace) {
    auto staged = Staged::Unpack("\\p.zip", Import);
    ASSERT_TRUE(staged);
    EXPECT_EQ(Read("Till/Menu/page"), "old");
    EXPECT_TRUE(staged->Install());
    staged.reset();
    EXPECT_EQ(Read("Till/Menu/page"), "new");
    EXPECT_EQ(Read("Till/list"), "new");
    EXPECT_EQ(Read("Till/Dll/program"), "old");
    EXPECT_EQ(FilesOfTill(), 3U); // nothing of the old folder or of the package is left
}

TEST_F(StagedTest, LeavesTheTillAsItWasWhenSomethingFails) {
    ASSERT_TRUE(Staged::Unpack("\\p.zip", Import)); // and not installed
    EXPECT_EQ(FilesOfTill(), 4U);

    std::string whole = Read("p.zip");
    whole[30 + std::string("Menu\\page").size() + 1] ^= 1; // in the data of the first file
    Write("hurt.zip", whole);
    EXPECT_FALSE(Staged::Unpack("\\hurt.zip", Import));

    PackageKind upgrade = Import;
    upgrade.Signed = true;
    EXPECT_FALSE(Staged::Unpack("\\p.zip", upgrade));
    EXPECT_EQ(FilesOfTill(), 4U);
    EXPECT_EQ(Read("Till/Menu/page"), "old");
}

TEST_F(StagedTest, APowerCutLeavesAllPartsOldOrNew) {
    DiskModel disk;
    {
        auto staged = Staged::Unpack("\\p.zip", Import);
        ASSERT_TRUE(staged && staged->Install());
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        Staged::FinishInterrupted("\\Till");
        const auto text = [](const char* file) {
            const Buffer bytes = File_Read(file).value_or(Buffer());
            return std::string(bytes.begin(), bytes.end());
        };
        EXPECT_EQ(text("\\Till\\Menu\\page"), text("\\Till\\list"));
        EXPECT_EQ(text("\\Till\\Menu\\gone"), text("\\Till\\list") == "new" ? "" : "old");
        EXPECT_TRUE(text("\\Till\\list") == "new" || (text("\\Till\\list") == "old" && disk.Acknowledged() == 0));
        EXPECT_FALSE(Folder_Exists("\\Till\\New~") || File_Exists("\\Till\\New~.txt"));
    });
}

// The disk refuses the second swap: the menu has changed places already.
struct StubbornDisk : Disk {
    int Swaps = 0;
    int Swap(std::string_view a, std::string_view b) override { return ++Swaps == 2 ? -1 : Disk::Swap(a, b); }
};

TEST_F(StagedTest, PutsAllBackWhenOnePartCannotBeReplaced) {
    auto staged = Staged::Unpack("\\p.zip", Import);
    ASSERT_TRUE(staged);
    StubbornDisk disk;
    Disk* const before = Disk_Use(&disk);
    EXPECT_FALSE(staged->Install());
    staged.reset();
    Disk_Use(before);
    EXPECT_EQ(Read("Till/Menu/gone"), "old");
    EXPECT_EQ(Read("Till/list"), "old");
    EXPECT_EQ(FilesOfTill(), 4U);
}

TEST_F(StagedTest, CopiesAndMovesWithComparison) {
    auto copy = Staged::Copy("\\Box\\Menu", "\\Till\\Menu");
    ASSERT_TRUE(copy && copy->Install());
    EXPECT_EQ(Read("Till/Menu/page"), "new");

    EXPECT_FALSE(UsbDisk::Find());
    EXPECT_FALSE(UsbDisk::WaitFor(true, 0));
    std::filesystem::create_directories(Host + "/USB Disk");
    const auto stick = UsbDisk::Find();
    ASSERT_TRUE(stick);
    EXPECT_GT(UsbDisk::FreeBytes(), 0U);
    EXPECT_TRUE(Files_MoveOut(Folder_Entries("\\Box\\*", ::Files), *stick));
    EXPECT_EQ(Read("USB Disk/list"), "new");
    EXPECT_FALSE(std::filesystem::exists(Host + "/Box/list"));
}

} // namespace
