/*
 * Checks how a row of fields becomes a line of text and back, and how the line functions cope with
 * a file whose last line was torn off.
 */
#include "fiscal/rows/SignedCsv.h"
#include "TestRoot.h"

#include <gtest/gtest.h>

namespace {

enum class Column { A, B, C };
using Row = CsvRow<Column, 3>;

const Path File = "\\Flash Disk\\rows.csv";

void Store(std::string_view text) {
    ASSERT_TRUE(File_Replace(File, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

TEST(SignedCsv, OnlyTheLastFieldHoldsSemicolons) {
    Row row, read;
    row[Column::A] = "a;b\r\nc";
    row[Column::C] = "x;y;";
    // Only the last field keeps its semicolons. In the others each semicolon, CR and LF becomes a
    // space, so CR and LF together leave two.
    EXPECT_EQ(row.Line(), "a b  c;;x;y;;\r\n");
    EXPECT_TRUE(read.Parse("a b  c;;x;y;;"));
    EXPECT_EQ(read[Column::C], "x;y;");
    // "a;b;" has a field too few, and "a;b;c" lacks the closing semicolon.
    for (const char* line : {"", "a;b;", "a;b;c", ";"}) EXPECT_FALSE(read.Parse(line)) << line;
}

TEST(SignedCsv, FindsTheLastWholeLine) {
    const TestRoot root;
    const std::string many(100'000, 'x');
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"one;\r\n", "one;", "one;"},
        {"one;\r\ntwo;\r\n", "two;", "two;"},
        {"one;\r\ntwo;\r\nthr", "none", "two;"},
        {"one;\r\n" + many + "\r\n", many, many},
        {"one;\r\n" + many, "none", "one;"},
        {"on", "none", "none"},
    };
    // A torn tail hides the last line until it is cut: with "thr" at the end nothing is found,
    // afterwards "two;".
    for (const auto& [text, last, afterCut] : cases) {
        Store(text);
        EXPECT_EQ(Csv_LastLine(File).value_or("none"), last) << text.substr(0, 20);
        EXPECT_TRUE(Csv_CutTornLine(File));
        EXPECT_EQ(Csv_LastLine(File).value_or("none"), afterCut) << text.substr(0, 20);
    }
    Store("one;\r\n" + many + "\r\nthr");
    CsvLines lines(File);
    std::string line;
    EXPECT_EQ(lines.Next(line), CsvLines::Line);
    EXPECT_EQ(lines.Next(line), CsvLines::Line);
    EXPECT_EQ(line, many);
    EXPECT_EQ(lines.Next(line), CsvLines::Broken);
}

} // namespace
