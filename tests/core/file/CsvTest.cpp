/*
 * Checks that added fields survive being read back, with separators and line ends in a text turned
 * into blanks.
 */
#include "core/file/Csv.h"

#include <gtest/gtest.h>

TEST(Csv, NoTextBreaksItsLine) {
    CsvLine line;
    line.Add("|i", 12).Add("|t", "Wine; red\r\nor white").Add("|t", "").Add("|E", 1250);
    EXPECT_EQ(line.Text, "12;Wine  red  or white;;12,50;");

    const auto fields = Csv_Fields(line.Text);
    // The final separator ends the fourth field and begins no fifth.
    ASSERT_EQ(fields.size(), 4u);
    EXPECT_EQ(fields[1], "Wine  red  or white");
    EXPECT_EQ(fields[2], "");
    EXPECT_EQ(fields[3], "12,50");
}

TEST(Csv, TheLastFieldMayLackItsSeparator) { EXPECT_EQ(Csv_Fields("1;two").size(), 2u); }
