#include "core/file/MemFile.h"

#include "TestRoot.h"

#include <gtest/gtest.h>

TEST(MemFile, ChangesReachTheDiskWhenFlushed) {
    const TestRoot root;
    const Path path = "\\Flash Disk\\Image.bin", copy = "\\Flash Disk\\Copy.bin";
    Buffer wanted(200'000, 7);
    ASSERT_TRUE(File_Replace(path, wanted));
    _CMemFile file;
    ASSERT_TRUE(file.Open(path, ShareAll));
    const auto put = [&](size_t at, size_t count) {
        const Buffer bytes(count, static_cast<uint8_t>(at));
        wanted.resize(std::max(wanted.size(), at + count));
        std::ranges::copy(bytes, wanted.begin() + static_cast<std::ptrdiff_t>(at));
        return file.Seek(static_cast<int64_t>(at)) && file.Write(bytes);
    };
    EXPECT_TRUE(put(65'530, 10));
    EXPECT_NE(File_Read(path), wanted);
    EXPECT_TRUE(file.Flush());
    EXPECT_EQ(File_Read(path), wanted);
    EXPECT_TRUE(put(199'990, 70'000)); // it grows
    EXPECT_FALSE(file.Seek(1, 2));
    EXPECT_TRUE(file.CopyTo(copy, false));

    file.WriteThroughMemory(true);
    EXPECT_TRUE(put(3, 1));
    EXPECT_EQ(File_Read(copy), wanted);
    Buffer room(20);
    uint32_t count = 0;
    EXPECT_TRUE(file.Seek(-5, 2));
    EXPECT_FALSE(file.ReadExact(room));
    EXPECT_TRUE(file.Read(room, count));
    EXPECT_EQ(count, 5u);
    EXPECT_TRUE(file.Close());
    EXPECT_FALSE(file.Close());
}
