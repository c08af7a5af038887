/*
 * Compares files by content, by block checksum and through checksum lists, all in one temporary
 * root. The later steps use the files and lists of the earlier ones, so their order matters.
 */
#include "core/file/FileCompare.h"

#include "core/file/File.h"
#include "platform/Paths.h"

#include <filesystem>

#include <gtest/gtest.h>

static void Write(const char* path, const std::string& text) {
    ASSERT_TRUE(File_Replace(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

TEST(FileCompare, TellsWhatCameThroughUnchanged) {
    std::string folder = testing::TempDir() + "compareXXXXXX";
    Root_Set(mkdtemp(folder.data()));
    // Fills 10240 bytes, so that the files differ only in the byte after it.
    const std::string block(10240, 'b');
    Write("\\a", block + "1");
    Write("\\b", block + "2");
    Write("\\c", block + "1");
    Write("\\empty", "");
    EXPECT_TRUE(File_CompareContents("\\a", "\\c"));
    EXPECT_FALSE(File_CompareContents("\\a", "\\b"));
    EXPECT_FALSE(File_CompareContents("\\a", "\\empty"));
    // Two files that can't be read don't count as equal.
    EXPECT_FALSE(File_CompareContents("\\missing", "\\missing"));

    const auto bytes = [](const std::string& text) {
        return Bytes(reinterpret_cast<const uint8_t*>(text.data()), text.size());
    };
    // The checksum is inverted after each block of 10240 bytes and goes into the next one, so it
    // isn't a plain CRC over the file.
    EXPECT_EQ(File_BlockCrc32("\\a"), ~Crc32_Update(bytes("1"), ~Crc32_Update(bytes(block), 0)));
    EXPECT_EQ(File_BlockCrc32("\\empty"), 0U);
    EXPECT_EQ(File_BlockCrc32("\\missing"), std::nullopt);

    ASSERT_TRUE(CrcList_WriteForFile("\\", "a", "\\list.a"));
    ASSERT_TRUE(CrcList_WriteForFile("", "b", "\\list.b"));
    EXPECT_FALSE(CrcList_WriteForFile("\\", "c", "\\list.a")); // a list is never replaced
    EXPECT_TRUE(CrcList_Compare("\\list.a", "\\list.a"));
    EXPECT_FALSE(CrcList_Compare("\\list.a", "\\list.b", "\\report"));
    const auto report = File_Read("\\report");
    ASSERT_TRUE(report);
    EXPECT_EQ(std::string(report->begin(), report->end()), "ERROR FILE NOT FOUND: a\r\n ");
    // The upper case A also excludes the entry a.
    const Stringx excluded[] = {"A"};
    EXPECT_FALSE(CrcList_Compare("\\list.a", "\\list.b", "", excluded)); // one list is empty now
    std::filesystem::remove_all(folder);
}
