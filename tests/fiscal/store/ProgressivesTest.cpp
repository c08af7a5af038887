/*
 * Checks a list of numbers kept for each pair of PosUid and Document Uid: it is merged with
 * another list without lowering a number, and its file ends with a row that guards the others
 * against changes.
 */
#include "fiscal/store/Progressives.h"

#include "TestRoot.h"

#include <gtest/gtest.h>

namespace {

const Path File = "\\Flash Disk\\DocumentProg.csv";

DocumentProgressives ListOf(std::string_view lines) {
    DocumentProgressives list;
    const std::string text = "(1)PosUid;(2)Document Uid;(3)Progressive;\n" + std::string(lines);
    File_Replace(File, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    EXPECT_TRUE(list.Read(File)) << lines;
    return list;
}

std::string Written(const DocumentProgressives& list) {
    EXPECT_TRUE(list.Write(File));
    const auto bytes = File_Read(File);
    const std::string text(bytes->begin(), bytes->end());
    return text.substr(text.find('\n') + 1);
}

} // namespace

TEST(Progressives, OnlyRise) {
    const TestRoot root;
    DocumentProgressives mine = ListOf("1;1;7;\n1;2;5;\n0;0;56583;\n"), other = ListOf("1;1;9;\n3;2;4;\n0;0;64359;\n");
    // Only 1;1 counts as raised, from 7 to 9: 1;2 is missing in the other list, and 3;2 is new
    // there, not raised.
    const auto raised = mine.FindRaised(other);
    ASSERT_EQ(raised.size(), 1);
    EXPECT_EQ(raised[0].Old, 7);
    EXPECT_EQ(raised[0].New, 9);
    EXPECT_TRUE(other.FindRaised(mine).empty());
    EXPECT_TRUE(mine.Merge(other));
    // The result tells whether anything changed, so merging the same list again gives false.
    EXPECT_FALSE(mine.Merge(other));
    EXPECT_EQ(Written(mine), "1;1;9;\n1;2;5;\n3;2;4;\n0;0;55022;\n");

    DocumentProgressives sent;
    EXPECT_TRUE(sent.Deserialise(mine.Serialise()));
    EXPECT_EQ(Written(sent), Written(mine));
    EXPECT_FALSE(sent.Deserialise(Buffer(8)));
}

TEST(Progressives, AChangedDigitIsSeen) {
    const TestRoot root;
    EXPECT_EQ(Written(ListOf("1;1;7;\n1;2;5;\n0;0;56583;\n")), "1;1;7;\n1;2;5;\n0;0;56583;\n");
    // Here 7 became 8 while the closing row stayed the same, so the list must be refused.
    const std::string text = "header\n1;1;8;\n1;2;5;\n0;0;56583;\n";
    DocumentProgressives list;
    File_Replace(File, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    EXPECT_FALSE(list.Read(File));
}
