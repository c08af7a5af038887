/*
 * Runs the same tests against zip archives and folder archives, each on a fresh temporary root
 * that is deleted afterwards. An archive is opened, filled and committed, then opened again to be
 * tested and extracted, and the extracted files are compared with their sources. Further tests
 * interrupt or damage this path, or feed in handmade archives whose names point outside the target
 * folder. The last one fixes the byte layout of the folder archive.
 */
#include "core/archive/FolderArchive.h"
#include "core/archive/ZipArchive.h"

#include "core/file/File.h"
#include "platform/Paths.h"

#include <filesystem>
#include <fstream>
#include <random>

#include <gtest/gtest.h>
#include <minizip/zip.h>
#include <zlib.h>

namespace {

std::unique_ptr<Archive> New(bool zip) {
    if (zip) return std::make_unique<ZipArchive>();
    return std::make_unique<FolderArchive>(FolderArchive::Quickest);
}

// Both kinds, on a terminal of their own.
class ArchiveTest : public testing::TestWithParam<bool> {
protected:
    ArchiveTest() {
        // mkdtemp writes the final name into this string, so it has to be a modifiable one.
        std::string folder = testing::TempDir() + "archiveXXXXXX";
        Host = mkdtemp(folder.data());
        Root_Set(Host);
        std::filesystem::create_directories(Host + "/Disk/Data/Sub/Deep");
        std::filesystem::create_directories(Host + "/Disk/Data/Empty");
        std::filesystem::create_directories(Host + "/Out");
        Write("Disk/Data/a.bin", Noise(500'000));
        Write("Disk/Data/Sub/b.txt", "text");
        // An empty file and an empty folder have no data to pack, yet both must come back.
        Write("Disk/Data/Sub/Deep/nothing", "");
    }
    ~ArchiveTest() override { std::filesystem::remove_all(Host); }

    static std::string Noise(size_t size) {
        // The fixed seed gives the same text on each call, so tests can call Noise again for the
        // expected content instead of keeping it.
        std::mt19937 random(7);
        std::string text(size, ' ');
        for (char& letter : text) letter = static_cast<char>('a' + random() % 4);
        return text;
    }
    void Write(const std::string& path, const std::string& text) const { std::ofstream(Host + "/" + path) << text; }
    std::string Read(const std::string& path) const {
        std::ifstream file(Host + "/" + path);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    bool Exists(const std::string& path) const { return std::filesystem::exists(Host + "/" + path); }

    // The parameter picks the kind: true for zip, false for folder. It is already set when the
    // members are initialised.
    std::unique_ptr<Archive> Packed = New(GetParam());
    std::string Host;
};

TEST_P(ArchiveTest, BringsBackWhatWasPacked) {
    // Commit ends the writing; the archive has to be opened again before it can be read.
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddFolder("\\Disk\\Data", ".") && Packed->Commit());
    ASSERT_TRUE(Packed->Open("\\Disk\\p"));
    EXPECT_TRUE(Packed->TestData());
    EXPECT_TRUE(Packed->Verify());
    ASSERT_TRUE(Packed->Extract("\\Out\\New\\"));
    EXPECT_EQ(Read("Out/New/Data/a.bin"), Noise(500'000));
    EXPECT_EQ(Read("Out/New/Data/Sub/b.txt"), "text");
    EXPECT_TRUE(Exists("Out/New/Data/Sub/Deep/nothing"));
    EXPECT_TRUE(Exists("Out/New/Data/Empty"));

    // Entries in any order, with and without their folders
    const auto place = [&](const char* name) {
        const auto& all = Packed->Entries();
        // For a name that isn't found this gives the number of entries, an index that ExtractEntry
        // refuses.
        return std::find_if(all.begin(), all.end(), [&](auto& entry) { return entry.Name == name; }) - all.begin();
    };
    // With false the file lands directly in Out, with true below its stored folder, here Out/Data.
    EXPECT_TRUE(Packed->ExtractEntry(place("b.txt"), "\\Out", false));
    EXPECT_TRUE(Packed->ExtractEntry(place("a.bin"), "\\Out", true));
    EXPECT_EQ(Read("Out/b.txt"), "text");
    EXPECT_EQ(Read("Out/Data/a.bin"), Noise(500'000));
    EXPECT_FALSE(Packed->ExtractEntry(Packed->Entries().size(), "\\Out", true));
}

// If the old file were overwritten without being cut, "text longer than it was" would remain.
TEST_P(ArchiveTest, ReplacesALongerFileAsAWhole) {
    Write("Out/b.txt", "much longer than it was");
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddPath("\\Disk\\Data\\Sub\\b.txt") && Packed->Commit());
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->Extract("\\Out"));
    EXPECT_EQ(Read("Out/b.txt"), "text");
}

TEST_P(ArchiveTest, LeavesNothingHalfWritten) {
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddPath("\\Disk\\Data\\a.bin"));
    // The size was taken by AddPath as 500,000 bytes; now there are 13, so Commit must give up and
    // remove what it began.
    Write("Disk/Data/a.bin", "changed since");
    EXPECT_FALSE(Packed->Commit());
    EXPECT_EQ(Packed->LastCode(), Archive::SourceChanged);
    EXPECT_FALSE(Exists("Disk/p"));

    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddPath("\\Disk\\Data\\Sub\\b.txt"));
    // Closing without Commit is no error, but it drops the new archive.
    EXPECT_TRUE(Packed->Close());
    EXPECT_FALSE(Exists("Disk/p"));

    std::stop_source stop;
    // The stop is requested beforehand, so Commit finds it set from the start.
    stop.request_stop();
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddPath("\\Disk\\Data\\Sub\\b.txt"));
    EXPECT_FALSE(Packed->Commit(stop.get_token()));
    EXPECT_FALSE(Exists("Disk/p"));
    // Open begins a new archive when there is none, but testing must not create one.
    EXPECT_FALSE(Packed->TestFile("\\Disk\\p"));
    EXPECT_FALSE(Exists("Disk/p"));
}

TEST_P(ArchiveTest, TheOldOneStandsUntilTheNewOneIsWhole) {
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddPath("\\Disk\\Data\\Sub\\b.txt") && Packed->Commit());
    const std::string old = Read("Disk/p");
    // The second argument opens an existing archive to be replaced. Neither a failed Commit nor a
    // Close without Commit may change the old bytes or leave p~ behind.
    ASSERT_TRUE(Packed->Open("\\Disk\\p", true) && Packed->AddPath("\\Disk\\Data\\a.bin"));
    Write("Disk/Data/a.bin", "changed since");
    EXPECT_FALSE(Packed->Commit());
    ASSERT_TRUE(Packed->Open("\\Disk\\p", true));
    EXPECT_TRUE(Packed->Close());
    EXPECT_EQ(Read("Disk/p"), old);
    EXPECT_FALSE(Exists("Disk/p~"));
}

TEST_P(ArchiveTest, ToleratesAFileThatIsGone) {
    Packed->Tolerant = true;
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddPath("\\Disk\\Data\\Sub\\b.txt"));
    std::filesystem::remove(Host + "/Disk/Data/Sub/b.txt");
    EXPECT_TRUE(Packed->Commit());
    EXPECT_TRUE(Packed->SomeFailed());
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->Extract("\\Out"));
    // The entry keeps its four bytes, filled with 0xFF, because the file vanished after AddPath
    // had listed it.
    EXPECT_EQ(Read("Out/b.txt"), "\xFF\xFF\xFF\xFF");
}

TEST_P(ArchiveTest, FindsEveryDamage) {
    ASSERT_TRUE(Packed->Open("\\Disk\\p") && Packed->AddFolder("\\Disk\\Data\\Sub") && Packed->Commit());
    const std::string whole = Read("Disk/p");
    // Cuts the archive at each length from 0 to one byte short, so even an empty file has to fail.
    // The folder is small because the loops run once for each byte.
    for (size_t i = 0; i < whole.size(); i++) {
        Write("Disk/cut", whole.substr(0, i));
        EXPECT_FALSE(New(GetParam())->TestFile("\\Disk\\cut")) << i;
    }
    for (size_t i = 0; i < whole.size(); i++) {
        std::string hurt = whole;
        hurt[i] = static_cast<char>(hurt[i] ^ 0x10);
        Write("Disk/hurt", hurt);
        // A file left by the previous round would hide that this round extracted nothing.
        std::filesystem::remove(Host + "/Out/Sub/b.txt");
        const auto archive = New(GetParam());
        const bool isWhole = archive->Open("\\Disk\\hurt") && archive->Extract("\\Out");
        // A changed bit may go unnoticed where it doesn't matter, or may change a name. What must
        // not happen is a successful extraction that leaves wrong text in b.txt.
        EXPECT_TRUE(!isWhole || !Exists("Out/Sub/b.txt") || Read("Out/Sub/b.txt") == "text") << i;
    }
}

INSTANTIATE_TEST_SUITE_P(Kinds, ArchiveTest, testing::Bool(), [](auto& kind) { return kind.param ? "Zip" : "Folder"; });

// Archives that nobody here would write
class ForeignArchive : public ArchiveTest {
protected:
    // Builds an archive with one entry "evil" without the archive classes, since those might
    // refuse or tidy such names.
    void Make(const std::string& folder, const std::string& name) const {
        if (GetParam()) {
            const zipFile zip = zipOpen64((Host + "/Disk/p").c_str(), APPEND_STATUS_CREATE);
            const std::string path = folder + (folder.empty() || name.empty() ? "" : "/") + name;
            zipOpenNewFileInZip(zip, path.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 9);
            zipWriteInFileInZip(zip, "evil", 4);
            zipCloseFileInZip(zip);
            zipClose(zip, nullptr);
            return;
        }
        std::string content("\xE0\xA4\xB3\x7A\x10\x01\0\0\0", 9);
        // Name and folder each fill 261 bytes, so neither may be longer: the subtraction would
        // wrap round. The explicit length keeps the zero bytes.
        content += std::string("\0\x04\0\0\0\0\0\0\0", 9) + name + std::string(261 - name.size(), '\0');
        content += folder + std::string(261 - folder.size(), '\0') + "evil";
        Write("Disk/p", content); // not packed: read like a packed one
    }
};

TEST_P(ForeignArchive, CannotLeaveTheFolder) {
    // Each of these must already fail in Open, before anything is extracted. Even a\.. is refused,
    // though it would end inside the folder.
    const std::pair<const char*, const char*> leaving[] = {
        {"..", "x"},     {"..\\..", "x"}, {"a\\..\\..\\b", "x"}, {"a/../../b", "x"},
        {"\\Disk", "x"}, {"/Disk", "x"},  {"C:\\a", "x"},        {"a\\.. ", "x"},
        {"", ".."},      {"a", "C:x"},    {"a\\..", "x"},
    };
    for (const auto& [folder, name] : leaving) {
        Make(folder, name);
        EXPECT_FALSE(Packed->Open("\\Disk\\p")) << folder << " " << name;
        EXPECT_EQ(Packed->LastCode(), Archive::BadTable);
    }
    // Dots within a longer name are harmless, and both kinds of slash separate folders.
    const std::pair<const char*, const char*> staying[] = {{"", "x"}, {"a\\b", "x"}, {"a/b", "x"}, {"a..b", "..x"}};
    for (const auto& [folder, name] : staying) {
        Make(folder, name);
        EXPECT_TRUE(Packed->Open("\\Disk\\p") && Packed->Extract("\\Out")) << folder << " " << name;
        Packed->Close();
    }
    EXPECT_EQ(Read("Out/a/b/x"), "evil");
}

TEST_P(ForeignArchive, NamesEndWithTheirField) {
    // Zip names have no fixed field that could be filled to its end.
    if (GetParam()) return;
    // Without a zero byte in the 261, the last place still counts as the terminator, which leaves
    // 260 characters.
    Make(std::string(261, 'f'), std::string(261, 'n'));
    ASSERT_TRUE(Packed->Open("\\Disk\\p"));
    EXPECT_EQ(Packed->Entries()[0].Name.View(), std::string(260, 'n'));
    EXPECT_EQ(Packed->Entries()[0].Folder.View(), std::string(260, 'f'));
}

INSTANTIATE_TEST_SUITE_P(Kinds, ForeignArchive, testing::Bool(),
                         [](auto& kind) { return kind.param ? "Zip" : "Folder"; });

TEST(FolderArchiveFormat, IsAGzipStreamOfHeaderTableAndData) {
    std::string folder = testing::TempDir() + "formatXXXXXX";
    const std::string host = mkdtemp(folder.data());
    Root_Set(host);
    std::ofstream(host + "/x") << "data";
    FolderArchive archive;
    ASSERT_TRUE(archive.Open("\\p") && archive.AddPath("\\x", " .\\Menu\\ ") && archive.AddFolderEntry("\\A\\Old\\") &&
                archive.Commit());

    std::string content(2000, '\0');
    const gzFile file = gzopen((host + "/p").c_str(), "rb");
    content.resize(static_cast<size_t>(gzread(file, content.data(), 2000)));
    // gzclose would report an error if the last read had ended in the middle of the stream.
    EXPECT_EQ(gzclose(file), Z_OK);
    // 9 bytes of header, two table entries of 9 + 261 + 261 = 531 bytes, and the 4 bytes of
    // "data": 1075 in all.
    ASSERT_EQ(content.size(), 9 + 2 * 531 + 4);
    EXPECT_EQ(content.substr(0, 9), std::string("\xE0\xA4\xB3\x7A\x10\x02\0\0\0", 9));
    EXPECT_EQ(content.substr(9, 11), std::string("\0\x04\0\0\0\0\0\0\0x\0", 11));
    EXPECT_STREQ(content.c_str() + 9 + 270, "Menu");
    // A folder entry is stored under the last part of its path and adds nothing to the data after
    // the table.
    EXPECT_EQ(content.substr(9 + 531, 13), std::string("\x01\0\0\0\0\0\0\0\0Old\0", 13));
    EXPECT_EQ(content.substr(9 + 2 * 531), "data");
    std::filesystem::remove_all(host);
}

} // namespace
