#include "handheld/HandheldMenuFile.h"

#include "gui/draw/BitmapFile.h"

#include <gtest/gtest.h>

namespace {

constexpr size_t PageLength = 532;

// Each pixel holds the number of its row, from the top.
Buffer Picture(int width, int height) {
    BmpHeader header;
    header.DataAt = sizeof header;
    header.Width = width;
    header.Height = height;
    Buffer file(BytesOf(header).begin(), BytesOf(header).end());
    for (int row = 0; row < std::abs(height); row++)
        file.insert(file.end(), (width + 3) / 4 * 4, static_cast<uint8_t>(height > 0 ? height - 1 - row : row));
    return file;
}

TEST(HandheldMenuFile, RowsRunOnFromPageToPageWithoutPadding) {
    const Buffer file = HxuMenu_WritePages(Picture(177, 4)).value();
    ASSERT_EQ(file.size(), 3 * PageLength);
    EXPECT_EQ(Buffer(file.begin(), file.begin() + 12), (Buffer{'0', '0', '0', '1', 1, 0, 0, 177, 4, 8, 3, 12}));
    EXPECT_EQ(Buffer(file.begin() + 113, file.begin() + 122), (Buffer{1, 118, 168, 176, 223, 1, 12, 0, 0}));
    EXPECT_EQ(file[PageLength + 4 + 177], 1);
    EXPECT_EQ(Buffer(file.begin() + 2 * PageLength + 22, file.begin() + 2 * PageLength + 24), (Buffer{2, 3}));
    EXPECT_EQ(HxuMenu_WritePages(Picture(177, -4)), file);
}

TEST(HandheldMenuFile, APageFollowsAFullOneAndDamageIsRefused) {
    EXPECT_EQ(HxuMenu_WritePages(Picture(64, 16))->size(), 4 * PageLength);
    EXPECT_FALSE(HxuMenu_WritePages(Picture(513, 1)));
    Buffer cut = Picture(64, 16);
    cut.pop_back();
    EXPECT_FALSE(HxuMenu_WritePages(cut));
}

} // namespace
