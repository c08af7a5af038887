/*
 * Checks the functions for folders, whole files, volumes, key and value lists and the configured
 * data folders. Most tests set up a Shop, a fresh root with files that contain their own names, so
 * that content shows where a file came from. Two tests record the writes with a DiskModel and look
 * at the disk after each possible cut. The configuration and the last error code are shared, so
 * tests reset them where it matters.
 */
#include "core/file/FileSystem.h"

#include "DiskModel.h"
#include "core/ErrorLog.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/KeyValue.h"

#include <gtest/gtest.h>

namespace {

const Path Base = "\\Flash Disk\\Data";

Path In(const char* name) { return Base + "\\" + name; }
Buffer Text(std::string_view text) { return {text.begin(), text.end()}; }

// A root with some files, each holding its own name.
struct Shop : TestRoot {
    // The content is the whole name given here, such as "Sub\c.bin", and stays the same when a
    // test moves the file.
    explicit Shop(std::initializer_list<const char*> files) {
        Folder_CreatePath(Base);
        for (const char* file : files) {
            Folder_CreatePath(In(file).FolderPart());
            EXPECT_TRUE(File_Replace(In(file), Text(file)));
        }
    }
};

// Puts a blank after each name, the last one too, so no entries give an empty string.
std::string Names(const Path& pattern, int look) {
    std::string names;
    for (const FolderEntry& entry : Folder_Entries(pattern, look)) names.append(entry.Name.View()) += ' ';
    return names;
}

} // namespace

// Sorting and matching ignore case, while names keep their own spelling. *.* also finds names
// without a dot. With Deep, files of a folder come before those below it, but folders come after
// their subfolders, an order in which they can be deleted.
TEST(Folder, EntriesComeByNameWhateverTheirCase) {
    const Shop shop{"b.trk", "A.TRK", "c.tdo", "none", "Sub\\d.trk", "Sub\\Low\\a.trk"};
    const struct {
        const char* Pattern;
        int Look;
        const char* Names;
    } cases[] = {
        {"*.trk", Files, "A.TRK b.trk "},
        {"*.*", Files, "A.TRK b.trk c.tdo none "},
        {"*", Files | Folders, "A.TRK b.trk c.tdo none Sub "},
        {"?.T*", Files, "A.TRK b.trk c.tdo "},
        {"*.trk", Files | Deep, "A.TRK b.trk d.trk a.trk "},
        {"*", Folders | Deep, "Low Sub "},
        {"B.TRK", Files, "b.trk "},
        {"x*", Files, ""},
    };
    for (const auto& [pattern, look, names] : cases) EXPECT_EQ(Names(In(pattern), look), names) << pattern;
    // A volume that isn't there gives an empty list.
    EXPECT_EQ(Names("\\USB Disk\\*", Files), "");
}

TEST(Folder, NamesFromOutsideCannotLeaveTheirFolder) {
    for (const char* name : {"EJ_1.fls", "a-b", "X.zip"}) EXPECT_TRUE(Name_IsPlain(name)) << name;
    // A plain name is held to stricter rules than a path: blanks and double dots are refused even
    // where they would do no harm.
    for (const char* name : {"", ".", "..", "a..b", "a\\b", "a/b", "C:", "a b", "\xC0"})
        EXPECT_FALSE(Name_IsPlain(name));
    for (const char* path : {"Img\\a b.bmp", "Dati/x", ".hidden"}) EXPECT_TRUE(Path_StaysBelow(path)) << path;
    // Going up is refused even when the path would come back, as in a\..\b.
    for (const char* path : {"", "\\x", "/x", "..", "a\\..\\b", "a/..", "C:x"})
        EXPECT_FALSE(Path_StaysBelow(path)) << path;
}

TEST(FileSystem, FailuresLeaveTheirReason) {
    const Shop shop{"a.bin", "b.bin", "Sub\\c.bin"};
    // Each attempt must fail and leave its own code, which tells a file that isn't there from a
    // folder that isn't there.
    const struct {
        bool (*Try)();
        int Code;
    } cases[] = {
        {[] { return File_Delete(In("none.bin")); }, Error::FileNotFound},
        {[] { return File_Delete(In("None\\a.bin")); }, Error::PathNotFound},
        {[] { return File_Copy(In("a.bin"), In("b.bin"), false); }, Error::CopyTargetExists},
        {[] { return File_Copy(In("none.bin"), In("b.bin"), true); }, Error::FileNotFound},
        {[] { return File_MoveNew(In("a.bin"), In("b.bin")); }, Error::MoveTargetExists},
        {[] { return File_MoveNew(In("none.bin"), In("x.bin")); }, Error::MoveNoSource},
        {[] { return Folder_Move(In("Sub"), Base); }, Error::FolderMoveTargetExists},
        {[] { return Folder_Delete(""); }, Error::TreeProtected},
        {[] { return Folder_Delete("\\"); }, Error::TreeProtected},
        {[] { return Folder_Create(In("None\\Sub")); }, Error::FolderCreate},
    };
    for (const auto& [attempt, code] : cases) {
        EXPECT_FALSE(attempt()) << code;
        EXPECT_EQ(ErrorLog().LastCode(), code);
    }
    // None of the refused copies and moves has touched the existing target.
    EXPECT_EQ(File_Read(In("b.bin")), Text("b.bin"));
    // Clears the code, so that the 0 below shows that creating an existing folder reports nothing.
    ErrorLog().Report(0);
    EXPECT_TRUE(Folder_Create(In("Sub")));
    EXPECT_EQ(ErrorLog().LastCode(), 0);
}

TEST(FileSystem, TreesAreCopiedComparedAndDeletedWhole) {
    const Shop shop{"From\\a", "From\\Low\\b", "From\\Low\\Lower\\c"};
    // CopyInto needs an existing target; Copy creates it.
    EXPECT_FALSE(Folder_CopyInto(In("From"), In("To")));
    EXPECT_TRUE(Folder_Copy(In("From"), In("To")));
    EXPECT_TRUE(Folder_Compare(In("From"), In("To")));
    EXPECT_EQ(Folder_Size(In("To")), Folder_Size(In("From")));
    ASSERT_TRUE(File_MoveNew(In("To\\Low\\b"), In("To\\Low\\x"))); // names don't count, their order does
    EXPECT_TRUE(Folder_Compare(In("From"), In("To")));
    ASSERT_TRUE(File_Append(In("To\\Low\\Lower\\c"), Text("!")));
    EXPECT_FALSE(Folder_Compare(In("From"), In("To")));
    EXPECT_TRUE(Folder_Delete(In("To")));
    EXPECT_FALSE(Folder_Exists(In("To")));

    // One file that cannot be copied doesn't keep the others back, but the copy isn't called good.
    ASSERT_TRUE(Folder_Create(In("To")) && Folder_Create(In("To\\a")));
    // The folder To\a stands where the file a should go, so that one copy fails while the deeper
    // files still arrive.
    EXPECT_FALSE(Folder_Copy(In("From"), In("To")));
    EXPECT_TRUE(File_Exists(In("To\\Low\\Lower\\c")));
}

TEST(FileSystem, GoodFilesSurviveFailedCopies) {
    const Shop shop{"good", "other"};
    // The target comes first here and the source second, the other way round than in File_Move and
    // File_Copy.
    EXPECT_FALSE(File_CopyAndVerify(In("good"), In("none")));
    // The same file in other letters: copying it onto itself must not empty it.
    EXPECT_FALSE(File_CopyAndVerify(In("good"), In("GOOD")));
    EXPECT_EQ(File_Read(In("good")), Text("good"));
    // The second part doesn't exist, so nothing of the first may stay appended.
    EXPECT_FALSE(File_AppendFiles(In("good"), {In("other"), In("none")}));
    EXPECT_EQ(File_Read(In("good")), Text("good"));
    EXPECT_FALSE(File_AppendFiles(In("new"), {In("other"), In("none")}));
    EXPECT_TRUE(File_AppendFiles(In("good"), {In("other"), In("other")}));
    EXPECT_EQ(File_Read(In("good")), Text("goodotherother"));
    EXPECT_TRUE(File_CopyAndVerify(In("good"), In("other")));
    // Neither "new" nor a temporary file is left by the failed attempts.
    EXPECT_EQ(Names(In("*"), Files), "good other ");
}

TEST(FileSystem, DamagedFilesOfOneSecondAreAllKept) {
    const Shop shop{};
    for (const char* text : {"first", "second", "third"}) {
        ASSERT_TRUE(File_Replace(In("a.bin"), Text(text)));
        // Three in quick succession need different names, or a later one would replace an earlier
        // one.
        EXPECT_TRUE(File_SetAside(In("a.bin")));
    }
    EXPECT_EQ(Folder_Entries(In("a.bin.*"), Files).size(), 3u);
}

TEST(FileSystem, CopiesAreOldOrNewAfterAnyCut) {
    const Shop shop{"old", "From\\new"};
    // Begins after the Shop has written its files, so those are on the disk at each cut.
    DiskModel disk;
    ASSERT_TRUE(File_CopyAndVerify(In("old"), In("From\\new")));
    disk.Acknowledge();
    ASSERT_TRUE(File_Move(In("old"), In("From\\moved")));
    disk.Acknowledge();
    disk.EachCut([&] {
        const auto copy = File_Read(In("old")), moved = File_Read(In("From\\moved"));
        // The content may be found under either name; if both were lost, the empty buffer fails
        // the check below.
        const Buffer found = moved.value_or(copy.value_or(Buffer()));
        // The old content is allowed only while the copy has not been acknowledged.
        EXPECT_TRUE(found == Text("From\\new") || (disk.Acknowledged() == 0 && found == Text("old")));
        EXPECT_TRUE(moved || disk.Acknowledged() < 2);
    });
}

TEST(FileSystem, MovedFoldersKeepTheirFilesAfterAnyCut) {
    const Shop shop{"Old\\a", "Old\\Low\\b"};
    DiskModel disk;
    ASSERT_TRUE(Folder_Move(In("Old"), In("New")));
    disk.Acknowledge();
    disk.EachCut([&] {
        const bool moved = File_Read(In("New\\a")).has_value();
        EXPECT_TRUE(moved || disk.Acknowledged() == 0);
        // Both files must be on the same side of the move: if a is in New, then so is Low\b. The
        // tree must never be split.
        EXPECT_EQ(File_Read(In(moved ? "New\\Low\\b" : "Old\\Low\\b")), Text("Old\\Low\\b"));
    });
}

TEST(FileSystem, FilesGoToTheFolderOfTheirNumber) {
    const Shop shop{"From\\P4217.jpg", "From\\P12.jpg", "From\\P1.bmp"};
    EXPECT_EQ(Files_SortByNumber(Base, In("From"), ".jpg", 1, true), 2);
    // The last two digits are dropped: 4217 goes to 0042 and 12 to 0000. The bmp file has another
    // ending and stays.
    EXPECT_EQ(Names(In("0*"), Folders), "0000 0042 ");
    EXPECT_TRUE(File_Exists(In("0042\\P4217.jpg")));
    EXPECT_EQ(Names(In("From\\*"), Files), "P1.bmp ");
}

TEST(FileSystem, WipesAllButTheKept) {
    const Shop shop{"Old\\a.txt", "Old\\Low\\b.txt", "Old\\Low\\keep.dat", "Old\\Gone\\c"};
    // False means that something was left. Low remains because it holds keep.dat, which the
    // pattern matches in any case; Gone is removed.
    EXPECT_FALSE(Folder_WipeExcept(In("Old"), {"*.DAT"}));
    EXPECT_EQ(Names(In("Old\\*"), Files | Folders | Deep), "keep.dat Low ");
    EXPECT_TRUE(Folder_WipeExcept(In("Old"), {}));
    EXPECT_FALSE(Folder_Exists(In("Old")));
}

TEST(FileSystem, VolumesAreThereWhileTheirFolderIs) {
    const Shop shop{};
    std::filesystem::create_directory(shop.Folder + "/host");
    EXPECT_GT(Volume_FreeBytes(VolumeKind::FlashDisk).value_or(0), 0u);
    EXPECT_FALSE(Volume_FreeBytes(VolumeKind::UsbDisk));
    std::filesystem::create_directory(shop.Folder + "/USB Disk");
    // The 101 makes the check fail if the volume gives no answer.
    EXPECT_LE(Volume_FreePercent(VolumeKind::UsbDisk).value_or(101), 100);
}

TEST(FileSystem, Sha1IsComparedWithItsFile) {
    const Shop shop{"abc"};
    // This is the well-known SHA-1 test value for "abc", which is what the file contains.
    EXPECT_EQ(File_Sha1(In("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
    File_Replace(In("abc.sha"), Text("a9993e364706816aba3e25717850c26c9cd0d89d\r\n"));
    EXPECT_TRUE(File_VerifySha1(In("abc.sha"), In("abc")));
    File_Append(In("abc"), Text("d"));
    EXPECT_FALSE(File_VerifySha1(In("abc.sha"), In("abc")));
}

TEST(KeyValue, KeysAreFoundInAnyCase) {
    const Shop shop{};
    // Keys are trimmed and compared without case, and the later SERVER wins. A line is split at
    // its first =, and only \n ends it, so the \r stays in the value.
    File_Replace(In("x.cfg"), Text(" Server =first\nno pair\nSERVER=ftp.shop=1\r\nPORT="));
    const auto list = File_ReadKeyValues(In("x.cfg"));
    ASSERT_TRUE(list);
    EXPECT_EQ(KeyValueList_Get(*list, " server "), Stringx("ftp.shop=1\r"));
    // An empty value is still a value, unlike a line without =, which gives none.
    EXPECT_EQ(KeyValueList_Get(*list, "Port"), Stringx(""));
    EXPECT_FALSE(KeyValueList_Get(*list, "no pair"));
    EXPECT_FALSE(File_ReadKeyValues(In("none.cfg")));
}

TEST(DataFolders, ComeFromTheConfiguration) {
    const Shop shop{};
    ConfigRecord config{};
    strcpy(config.Root, "\\Flash Disk\\Q7R");
    strcpy(config.Folders[18], "\\Flash Disk\\Q7R\\Report");
    memset(config.Folders[19], 'x', sizeof config.Folders[19]); // fills its field
    auto bytes = Buffer(BytesOf(config).begin(), BytesOf(config).end());
    // One byte short of the record, which must be refused.
    File_Replace(In("config.cfg"), Bytes(bytes).first(bytes.size() - 1));
    EXPECT_FALSE(Config_Load("\\Flash Disk", "Data", "config.cfg"));
    File_Replace(In("config.cfg"), bytes);
    ASSERT_TRUE(Config_Load("\\Flash Disk", "Data", "config.cfg"));
    EXPECT_EQ(DataRoot(), "\\Flash Disk\\Q7R");
    EXPECT_EQ(DataFolders_Path("report"), "\\Flash Disk\\Q7R\\Report");
    // The field has no terminator, so reading has to stop at its end and not run on into the next
    // one.
    EXPECT_EQ(DataFolder(DataFolders::Tracks).Length(), 521);
    EXPECT_EQ(DataFolders_Path("Dati\\Interna"), "");

    EXPECT_EQ(DataFolders_Index("dati\\export"), DataFolders::Export);
    EXPECT_EQ(DataFolders_Index("PLU"), DataFolders::Items);
    // PLU is found only in capitals, and a name that merely begins like a known one is not
    // accepted.
    for (const char* unknown : {"plu", "Img.old", "Dati\\Export.old", ""}) EXPECT_FALSE(DataFolders_Index(unknown));
    // Takes the configuration back, so that later tests don't get these folders.
    Config_Use({});
}
