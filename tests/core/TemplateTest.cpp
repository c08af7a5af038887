/*
 * Checks the template language, in which a bar starts a directive: an optional number, often a
 * width, and a sign that says what to print. Table rows go through Check, which expands each one
 * and compares the text and its closing NUL. The number style is shared by the program, but a
 * NumberStyle object replaces it for its own thread while it lives.
 */
#include "core/Stringx.h"

#include <gtest/gtest.h>

namespace {

struct Case {
    const char* Form;
    std::vector<Arg> Arguments;
    std::string_view Expected;
};

void Check(std::span<const Case> cases) {
    for (const auto& [form, arguments, expected] : cases) {
        char out[TemplateRoom];
        const uint16_t length = Template_Expand(out, form, Args(arguments));
        // Compared by length, because the output can hold NULs of its own.
        EXPECT_EQ(std::string_view(out, length), expected) << form;
        EXPECT_EQ(out[length], '\0') << form;
    }
}

using namespace std::string_view_literals;

TEST(Template, Texts) {
    const char field[4] = {'A', 'B', 'C', 'D'}; // a full field of a record has no NUL
    // Letters treat the width differently: 2S keeps the first two letters of ABC, 2T the last two
    // of ABCD, and 3t cuts to two blanks and an A before it trims. Without a width, a, A, T and J
    // print nothing.
    const Case cases[] = {
        {"no directive", {}, "no directive"},
        {"|s-|2s-|9s", {"ABC", "ABC", "ABC"}, "ABC-AB-ABC"},
        {"|?s", {2, "ABC"}, "AB"},
        {"|s|6a!", {field, field}, "ABCDABCD  !"},
        {"|3t", {"  AB  "}, "A"},
        {"|t.", {"   "}, "."},
        {"|10a|2a|a", {"ABC", "ABC", "ABC"}, "ABC       AB"},
        {"|5S|2S|S|A", {"ABC", "ABC", "ABC", "ABC"}, "  ABCABABC"},
        {"|5T|2T|3T|T", {"AB  ", "ABCD", "  ", "AB"}, "   ABCD   "},
        {"|7J|7,42J|2J|J", {"AB", "AB", "ABC", "ABC"}, "  AB   **AB***AB"},
        {"|3U|u|m|m", {"abcdef", "ABC", "hELLO", ""}, "ABCdefabcHello"},
        {"|X|@|@",
         {"aè", "A<B\n&\"'>", "€é"},
         "a\xC3\xA8"
         "A&#60;B&#38;&#34;&#39;&#62;&#8364;&#233;"},
    };
    Check(cases);
}

TEST(Template, Numbers) {
    // Numbers that are too wide are cut: 2I keeps the front of 56789 (56), 2# the end of 123 (23).
    // The minus in -5I reads 0xFFFF as -1.
    const Case cases[] = {
        {"|5I|2I|I|-5I", {42, 56789, 0xFFFF, 0xFFFF}, "   425665535   -1"},
        {"|5i|-i|2i", {42, -1, 567}, "42   6553556"},
        {"|L|6L|l|4l|2l", {42, 42, 42, 42, 567}, "    424242  56"},
        {"|-5L|5L", {-1, 0xFFFFFFFF}, "   -1   -1"},
        {"|l", {-1}, "4294967295"},
        {"|-w|-w", {int64_t(-5000000000), 7}, "-50000000007"},
        {"|7j|j", {42, 42}, "  42   "},
        {"|4#|2#|#", {7, 123, 5}, "000723"},
        {"|h-|h|H|3H", {0x0A, 0xFF, 0x89ABCDEF, 0x00ABCDEF}, "0A-FF89ABCDEFABCDEF"},
    };
    Check(cases);
}

TEST(Template, AmountsDatesAndTimes) {
    // The width doesn't cut amounts: 2E still prints 567,89. Dates that don't exist print as zeros
    // in their form, and 7D prints nothing.
    const Case cases[] = {
        {"|E|8E|E|E", {56789, 56789, -5, 0}, "567,89  567,89-0,050,00"},
        {"|,0E|8,3E|7,?E|2E", {5678, 5678, 1, 5678, 56789}, "5678   5,678  567,8567,89"},
        {"|6E|7E", {56789, 56789}, "567,89 567,89"},
        {"|e|E", {int64_t(500000000000), int64_t(500000000000)}, "5000000000,005000000000,00"},
        {"|£", {-5}, "-0.05"},
        {"|F|F|F|F|f", {5, 56789, -5, 100, -1500}, "0,00556,789-0,0050,100-1.500"},
        {"|d", {5, 12, 24}, "05-12-24"},
        {"|D|D", {51224, 311299}, "05/12/2431/12/99"},
        {"|1D|2D|3D|4D", {241225, 20241225, 241225, 241225}, "25/12/242024-12-2524-12-2525-12-24"},
        {"|1D|2D|7D", {241300, 20241200, 241225}, "00/00/000000-00-00"},
        {"|O|O|2O|O", {1230, 123005, 93005, 5959}, "12:3012:30:0509:30:0559:59"},
    };
    Check(cases);
}

TEST(Template, Layout) {
    // A column such as 10_ fills up with blanks or cuts back: twelve letters become ten before the
    // X. Q takes an argument without printing it.
    const Case cases[] = {
        {"|15a |7s % |32_|8E|2n", {"Coffee", "22", 350}, "Coffee          22 %                3,50\r\n\r\n"},
        {"ABC|10_!", {}, "ABC       !"},
        {"ABCDEFGHIJKL|10_X", {}, "ABCDEFGHIJX"},
        {"|N|3B|3C|C||", {'*', '+'}, "\n   ***+|"},
        {"a|2.b", {}, "a\0\0b"sv},
        {"|Qs|s|Qn|s", {"skipped", "A", "B"}, "AB"},
        {"cut|", {}, "cut"},
        {"cut|12", {}, "cut"},
    };
    Check(cases);
}

TEST(Template, WrongAndMissingArgumentsPrintNothing) {
    // A text directive that gets no text prints nothing or just its blanks; a number directive
    // prints zero.
    const Case cases[] = {
        {"<|s|5a>", {42, 1}, "<     >"},
        {"<|l|E>", {"text", "text"}, "<00,00>"},
        {"<|s|l>", {}, "<0>"},
        {"<|s>", {static_cast<const char*>(nullptr)}, "<>"},
    };
    Check(cases);
}

TEST(Template, OutputEndsWithItsRoom) {
    char out[8] = "XXXXXXX";
    // Six bytes hold five characters and the NUL. The blanks fill them, 3_ goes back to column 3,
    // and then only AB fits; the X behind the room stays.
    EXPECT_EQ(Template_Expand(std::span(out, 6), "|9B|3_ABCDEF", {}), 5);
    EXPECT_EQ(std::string_view(out, 7), "   AB\0X"sv);
    EXPECT_EQ(Stringx("|5000C|5000C", {'a', 'b'}).Length(), 5119);
}

TEST(Template, NumberStyleOfTheProgramAndOfOneThread) {
    Template_SetNumberStyle(1, 3);
    EXPECT_EQ(Stringx("|E", {-5}), "-0.005");
    {
        const NumberStyle xml(',', 2);
        EXPECT_EQ(Stringx("|E", {-5}), "-0,05");
        // The new thread doesn't get the style set here and prints in the program's.
        std::thread([] { EXPECT_EQ(Stringx("|E", {-5}), "-0.005"); }).join();
    }
    EXPECT_EQ(Stringx("|E", {-5}), "-0.005");
    // The style holds for the program, so it is put back to the comma and two decimals that the
    // other tests expect.
    Template_SetNumberStyle(0, 2);
    EXPECT_EQ(Stringx("|E", {-5}), "-0,05");
}

} // namespace
