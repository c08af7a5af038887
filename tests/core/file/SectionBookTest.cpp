#include "core/file/SectionBook.h"

#include "TestRoot.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

static std::optional<std::vector<TextSection>> Load(std::string_view text) {
    const TestRoot root;
    File_Replace("\\Flash Disk\\Promo.txt", {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    return SectionBook_Load("\\Flash Disk\\Promo.txt");
}

TEST(SectionBook, ReadsNamedSections) {
    const auto book = Load("a remark\r\n"
                           "$Promo  1 \r\n"
                           "Name=Two \t for one\r\n"
                           "RULE=2=3\r\n"
                           "no pair\r\n"
                           "$END promo 1\r\n"
                           "$END PROMO 1\r\n"
                           "$PROMO 1\r\n"
                           "x =y\r\n"
                           "$END PROMO 1");
    ASSERT_TRUE(book);
    ASSERT_EQ(book->size(), 2u);
    EXPECT_EQ(book->front().Name, "PROMO 1");
    EXPECT_EQ(book->front().Value("name"), "Two for one");
    EXPECT_EQ(book->front().Value("RULE"), "2=3");
    EXPECT_EQ(book->back().Value("X"), ""); // the blank belongs to the key
}

TEST(SectionBook, ASectionWithoutItsEndSpoilsTheBook) {
    EXPECT_FALSE(Load("$A1\nK=V\n$END A1\n$B1\nK=V\n"));
    EXPECT_FALSE(SectionBook_Load("\\Flash Disk\\None.txt"));
}
