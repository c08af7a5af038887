/*
 * Checks a text class that counts in bytes, builds itself from templates and holds up to 65535
 * bytes. Find returns an index, or All when there is no match, while changes happen in place.
 * Calls must also work when an argument is the text itself or a view into it. Several results
 * differ from those of a standard string, so the cases spell them out.
 */
#include "core/Stringx.h"

#include <gtest/gtest.h>

namespace {

constexpr auto All = Stringx::All;

std::vector<std::string> Texts(const std::vector<Stringx>& pieces) {
    std::vector<std::string> texts;
    for (const Stringx& piece : pieces) texts.emplace_back(piece.View());
    return texts;
}

TEST(Stringx, OnlyANewOnePrintsABlank) {
    Stringx text;
    EXPECT_EQ(text.Length(), 0);
    EXPECT_STREQ(text.CStr(), " ");
    // A new text has length 0 but prints as one blank; Clear takes that blank away.
    EXPECT_EQ(Stringx("<|s>", {text}), "< >");
    text.Clear();
    EXPECT_EQ(Stringx("<|s>", {text}), "<>");
}

TEST(Stringx, ComparesUnsignedBytes) {
    const Stringx text = "abc";
    EXPECT_EQ(text.Compare("abcd"), -1);
    EXPECT_EQ(text.Compare("ABC"), 2);
    // The bytes of é lie above 127; compared as signed values they would come before a.
    EXPECT_EQ(text.Compare("é"), -1);
    EXPECT_EQ(text.CompareNoCase("ABC"), 1);
    EXPECT_EQ(text.CompareAt(0, "ab"), 1);
    EXPECT_EQ(text.CompareAt(1, "ad"), -1);
    EXPECT_EQ(text.CompareAt(0, ""), 2);
}

TEST(Stringx, TakesPartsOfItself) {
    Stringx text = "abc;def";
    text.Format("|s|s", {text, text});
    EXPECT_EQ(text, "abc;defabc;def");
    // Both halves go to the same text, and the right one is written last.
    text.SplitAt(';', text, text);
    EXPECT_EQ(text, "defabc;def");
    text.Append(text.View().substr(0, 3));
    EXPECT_EQ(text, "defabc;defdef");
}

TEST(Stringx, FindsAndReplaces) {
    Stringx text = "aXbXXc";
    EXPECT_EQ(text.Find("X", 2), 3);
    EXPECT_EQ(text.Find("Y"), All);
    EXPECT_EQ(text.FindLast("X"), 4);
    EXPECT_EQ(text.FindLast("X", 2), 1);
    EXPECT_EQ(text.Count("X"), 3);
    EXPECT_TRUE(text.Replace("X", "--", 2));
    EXPECT_EQ(text, "a--b--Xc");
    EXPECT_TRUE(text.ReplaceChar('-', '+', 1));
    text.RemoveAll("--");
    EXPECT_EQ(text, "a+-bXc");
    EXPECT_FALSE(text.Replace("", "x"));

    Stringx longText(40000, "a");
    // 80000 bytes wouldn't fit, so nothing is changed, while Append below fills up to the limit
    // and drops the rest.
    EXPECT_FALSE(longText.Replace("a", "bb"));
    EXPECT_EQ(longText.Count("a"), 40000);
    EXPECT_EQ(longText.Append(longText.View()).Length(), 65535);
}

TEST(Stringx, Trims) {
    Stringx text = "\t a  \x80 \t";
    text.Trim();
    EXPECT_EQ(text, "a  \x80");
    // With true the byte 0x80 counts as a blank too.
    text.Trim(true);
    EXPECT_EQ(text, "a");
    Stringx blanks = "   ", words = "  a \t b\r\n  ";
    blanks.TrimRight();
    EXPECT_EQ(blanks, "");
    words.CollapseBlanks();
    EXPECT_EQ(words, "a b");
}

TEST(Stringx, Cuts) {
    const Stringx text = "ABC";
    EXPECT_EQ(text.Left(3), "ABC");
    // Asking for more than there is gives nothing, not the whole text. Right gives nothing even
    // for the full length.
    EXPECT_EQ(text.Left(4), "");
    EXPECT_EQ(text.Right(2), "BC");
    EXPECT_EQ(text.Right(3), "");
    EXPECT_EQ(text.Mid(1), "BC");
    EXPECT_EQ(text.Mid(1, 1), "B");
    EXPECT_EQ(text.Mid(3), "");
    EXPECT_EQ(text.CutRight(1), "AB");
}

TEST(Stringx, Splits) {
    using Pieces = std::vector<std::string>;
    // With true the text behind the last separator is kept unless it is empty; SplitAny keeps an
    // empty one too.
    EXPECT_EQ(Texts(Stringx("a;b;").Split(';', true)), (Pieces{"a", "b"}));
    EXPECT_EQ(Texts(Stringx("a;;b").Split(';', false)), (Pieces{"a", ""}));
    EXPECT_EQ(Texts(Stringx("a;;b").Split(';', true)), (Pieces{"a", "", "b"}));
    EXPECT_EQ(Texts(Stringx("a,b;c").SplitAny(",;", 2)), (Pieces{"a", "b;c"}));
    EXPECT_EQ(Texts(Stringx("a,b;").SplitAny(",;")), (Pieces{"a", "b", ""}));
}

TEST(Stringx, KnowsThePartsOfAPath) {
    struct Case {
        const char *Path, *Folder, *Name, *Title, *Extension, *Signed;
    };
    // A dot in the folder makes no extension, and of several dots in the name the last one counts.
    const Case cases[] = {
        {"\\Doc\\Bill.v2.pdf", "\\Doc", "Bill.v2.pdf", "Bill.v2", ".pdf", "\\Doc\\Bill.v2.sig"},
        {".\\Flash Disk\\DOC", ".\\Flash Disk", "DOC", "DOC", "", ".\\Flash Disk\\DOC.sig"},
        {"DOC", "", "DOC", "DOC", "", "DOC.sig"},
    };
    for (const Case& c : cases) {
        Stringx path = c.Path;
        EXPECT_EQ(path.FolderPart(), c.Folder);
        EXPECT_EQ(path.FileName(), c.Name);
        EXPECT_EQ(path.FileTitle(), c.Title);
        EXPECT_EQ(path.Extension(), c.Extension);
        EXPECT_TRUE(path.ChangeExtension(".sig"));
        EXPECT_EQ(path, c.Signed);
    }
}

TEST(Stringx, MatchesMasks) {
    struct Case {
        const char *Text, *Mask;
        bool Matches;
    };
    // copy.txt.txt needs a star that can try again behind the first .txt, and *.* wants a real
    // dot.
    const Case cases[] = {
        {"JOURNAL_EJ_01.qgz", "*EJ*.qgz", true},
        {"JOURNAL_EJ_01.qgz", "*.txt", false},
        {"copy.txt.txt", "*.txt", true},
        {"a.b", "*.*", true},
        {"ab", "*.*", false},
        {"ab", "a?", true},
        {"ab", "a?c", false},
        {"ab", "ab**", true},
        {"ab", "abc", false},
        {"ab", "", false},
        {"", "*", true},
    };
    for (const Case& c : cases) EXPECT_EQ(Stringx(c.Text).MatchWildcard(c.Mask), c.Matches) << c.Text << " " << c.Mask;
}

TEST(Stringx, FillsFieldsOfRecords) {
    char field[6] = "-----";
    EXPECT_EQ(Stringx("AB").CopyToBuffer(field, 4), 2);
    EXPECT_STREQ(field, "AB  -");
    // The 1 allows a single blank behind the text, so the last byte stays as it was.
    EXPECT_EQ(Stringx("XYZ").CopyToBuffer(field, 5, 1), 3);
    EXPECT_STREQ(field, "XYZ -");
    EXPECT_EQ(Stringx("long text").CopyToBuffer(field, 5, ' ', true), 5);
    EXPECT_STREQ(field, "long ");
    // The flag puts a NUL behind the text, in place of the first blank. A text that fills the
    // field gets none.
    EXPECT_EQ(Stringx("A").CopyToBuffer(field, 5, ' ', true), 1);
    EXPECT_EQ(std::string_view(field, 5), std::string_view("A\0   ", 5));
}

TEST(Stringx, ReadsNumbers) {
    uint8_t used = 0;
    EXPECT_EQ(Stringx("--12").ToLong(), 12);
    EXPECT_EQ(Stringx("x+-+7y").ToLong(1, &used), -7);
    EXPECT_EQ(used, 4);
    // The last argument makes reading pass over dots and commas; without it, reading ends at the
    // first dot.
    EXPECT_EQ(Stringx("-4.560,9").ToLong(0, nullptr, 1), -45609);
    EXPECT_EQ(Stringx("-4.560,9").ToLong(), -4);
    EXPECT_EQ(Stringx("123456").ToInt64(1, 3), 234);
    EXPECT_EQ(Stringx("Table 12 seat -34.").TrailingNumber(), -34);
    EXPECT_EQ(Stringx("12").TrailingNumber(), 12);
    EXPECT_TRUE(Stringx("  -12").IsInteger());
    EXPECT_FALSE(Stringx("12 ").IsInteger());
    EXPECT_FALSE(Stringx("-").IsInteger());

    // Without a comma the number already counts hundredths, so 7 isn't 700. What can't be read
    // gives 0.
    const std::pair<const char*, int64_t> amounts[] = {
        {"-12,50", -1250}, {"1,2,3", 0}, {"12.50", 0}, {"7", 7}, {"", 0}};
    for (const auto& [text, amount] : amounts) EXPECT_EQ(Stringx(text).ToAmount(), amount) << text;
}

} // namespace
