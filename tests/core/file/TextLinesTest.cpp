#include "core/file/TextLines.h"

#include "Files.h"
#include "TestRoot.h"
#include "core/archive/ArchiveCheck.h"
#include "core/archive/ZipArchive.h"
#include "core/file/FolderContent.h"

TEST(TextLines, TheLastLineComesWithTheEnd) {
    const TestRoot root;
    PutFile("\\Flash Disk\\a.txt", "one\r\n" + std::string(65'540, 'x') + "\nlast");
    _CFile file;
    ASSERT_TRUE(file.Open("\\Flash Disk\\a.txt", ReadOnly));
    const std::pair<LineRead, std::string> lines[] = {{LineRead::Line, "one\r"},
                                                      {LineRead::Line, std::string(65'535, 'x')},
                                                      {LineRead::Line, "xxxxx"},
                                                      {LineRead::End, "last"},
                                                      {LineRead::End, ""}};
    for (const auto& [result, text] : lines) {
        Stringx line;
        EXPECT_EQ(line.ReadLine(file), result);
        EXPECT_TRUE(line.View() == text);
    }
}

TEST(TextLines, ShortLinesNeedTheirLineFeed) {
    const TestRoot root;
    PutFile("\\Flash Disk\\a.txt", "one\n" + std::string(255, 'x') + "\n");
    _CFile file;
    Stringx line;
    ASSERT_TRUE(file.Open("\\Flash Disk\\a.txt", ReadOnly));
    EXPECT_TRUE(File_ReadLine255(file, line));
    EXPECT_FALSE(File_ReadLine255(file, line));
}

TEST(FolderContent, PurgingSparesHiddenNames) {
    const TestRoot root;
    for (const char* name : {"a.bin", ".keep", "Sub\\deep.txt"}) PutFile(Path("\\Flash Disk\\F\\") + name);
    EXPECT_EQ(Folder_Names("\\Flash Disk\\F"), std::vector<Stringx>{"Sub"});
    EXPECT_TRUE(Folder_Purge("\\Flash Disk\\F", "*.*"));
    EXPECT_TRUE(Path_Exists("\\Flash Disk\\F\\.keep"));
    EXPECT_FALSE(Path_Exists("\\Flash Disk\\F\\?ub"));
    EXPECT_FALSE(Folder_Purge("\\Flash Disk\\F", "*.bin"));
}

TEST(ArchiveCheck, FindsTheFileThatDiffers) {
    const TestRoot root;
    const Path folder = "\\Flash Disk\\F\\";
    PutPackage(folder + "p.qgz", {{"a.txt", "one"}, {"b.txt", "two"}});
    PutPackage<ZipArchive>(folder + "p.zip", {{"a.txt", "one"}, {"b.txt", "two"}});
    PutFile(folder + "a.txt", "one");
    for (const std::string second : {"two", "twO"}) {
        PutFile(folder + "b.txt", second);
        EXPECT_EQ(File_VerifyFolderArchive(folder + "p.qgz"), second == "two");
        EXPECT_EQ(File_VerifyZipArchive(folder + "p.zip"), second == "two");
    }
    EXPECT_FALSE(File_VerifyZipArchive(folder + "none.zip"));
    EXPECT_EQ(Folder_Entries(folder + "*.*", Files | Folders).size(), 4u);
}
