/*
 * Pins down the text form of promotion rules, what loading them does to stored promotion records,
 * and when an automatic promotion holds. Rules go from text to structure and back. In the loading
 * test the rules found in a file decide which records stay, and the validity test moves the clock
 * or changes one field of a good record at a time.
 */
#include "data/promotions/PromotionRules.h"
#include "Shop.h"
#include "core/DateTime.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

namespace {

TEST(PromotionRules, LinesComeBackAsTheyWereRead) {
    const std::pair<const char*, size_t> lines[] = {
        {"X;D5Q=2;%m50;", 1},         {"X;P11_P12_Q=2;Om1;", 2},      {"L;P11_P12_D3Q=3;Om1;", 3},
        {"X;P10:20-P15Q>2;%*10;", 1}, {"X;D1Q=1;G0A]1500;$@100;", 2}, {"N;;$@100;", 0},
    };
    for (const auto& [line, groups] : lines) {
        // Blanks round the number and the carriage return are accepted on reading; Format returns
        // neither them nor the number.
        const auto rule = PromotionRule_Parse(std::string(" 7 ;") + line + "\r");
        ASSERT_TRUE(rule) << line;
        EXPECT_EQ(rule->Number, 7);
        EXPECT_EQ(rule->Groups.size(), groups) << line;
        EXPECT_STREQ(PromotionRule_Format(*rule).CStr(), line);
    }
    EXPECT_EQ(PromotionRule_Parse("7;X;P11_P12_D3Q=3;Om1;")->Groups[2].Threshold, 1u);
    // A first term without a sign is stored with '+', and a single number as a range from itself
    // to itself, so -P15 takes 15 out of 10 to 20.
    EXPECT_EQ(PromotionRule_Parse("7;X;P10:20-P15Q>2;%*10;")->Groups[0].Terms,
              (std::vector<PromotionTerm>{{'P', '+', 10, 20}, {'P', '-', 15, 15}}));
    for (const char* line : {"7;X;P11_P12_;Om1;", "3;X;Q=1;$@100;", "5;X;%m50;", "5;X;P1Q=1;Xm5;", "5;X;P:2Q=1;Om1;",
                             "5;X;P1Q=1x;Om1;", "5;X;P1_P2_Q=1;Om1;", "5;X;P1Q;Om1;", "5;X;P1Q=1;Om1"})
        EXPECT_FALSE(PromotionRule_Parse(line)) << line;
}

TEST(PromotionRules, OnlyASoundFileErasesRecordsWithoutARule) {
    Shop shop;
    shop.Put<PromotionRecord>(1, "Kept");
    shop.Put<PromotionRecord>(2, "Without a rule");
    EXPECT_FALSE(PromotionRules_Load());
    // Load succeeds with both texts, yet an empty file or one whose last line is cut off must not
    // cost record 2.
    for (const std::string text : {"", "1;X;P1Q=1;Om1;\r\n2;X;P1Q"}) {
        ASSERT_TRUE(File_Replace(Path(Shop::DataFolder) + "\\Promotion.dat", Buffer(text.begin(), text.end())));
        EXPECT_TRUE(PromotionRules_Load());
        EXPECT_TRUE(CPromotionCursor().Read(2));
    }
    ASSERT_TRUE(PromotionRules_Save(*PromotionRules()));
    EXPECT_TRUE(PromotionRules_Load());
    EXPECT_EQ(PromotionRules()->size(), 1u);
    EXPECT_TRUE(CPromotionCursor().Read(1));
    EXPECT_FALSE(CPromotionCursor().Read(2));
    PromotionRules_Save({});
}

TEST(PromotionRules, DaysMayGoOnInTheNextYearAndHoursInTheNextDay) {
    Shop shop;
    ASSERT_TRUE(Time_SetSystem({24, 12, 2025, 23, 0, 0})); // a Wednesday
    const auto valid = [](auto change) {
        // Weekday bits start at Monday, so Wednesday is 4. Days are written as month and day, 1201
        // being 1 December.
        PromotionRecord promotion{.Name = {},
                                  .Active = 1,
                                  .Automatic = 1,
                                  .OfferWhenNear = 0,
                                  .Weekdays = 4,
                                  .FirstDay = 1201,
                                  .LastDay = 1224,
                                  .StartTime = 2200,
                                  .EndTime = 2359,
                                  .CardLevel = 0,
                                  .Type = 0,
                                  .Unnamed29 = {},
                                  .Crc = 0};
        change(promotion);
        return Promotion_IsValidNow(promotion);
    };
    EXPECT_TRUE(valid([](auto&) {}));
    EXPECT_FALSE(valid([](auto& promotion) { promotion.Automatic = 0; }));
    EXPECT_FALSE(valid([](auto& promotion) { promotion.Weekdays = 127 - 4; }));
    // 31 January lies below the first day 1201, so the period runs over the turn of the year.
    EXPECT_TRUE(valid([](auto& promotion) { promotion.LastDay = 131; }));
    const auto tillTwo = [](auto& promotion) { promotion.EndTime = 200; };
    EXPECT_TRUE(valid(tillTwo));
    // At 02:00 on Thursday the weekday and last day are still judged by the evening the hours
    // began on.
    ASSERT_TRUE(Time_SetSystem({25, 12, 2025, 2, 0, 0}));
    EXPECT_TRUE(valid(tillTwo)) << "since its last day";
    ASSERT_TRUE(Time_SetSystem({25, 12, 2025, 2, 1, 0}));
    EXPECT_FALSE(valid(tillTwo));
    // The hour fits again, but this evening is a Thursday after the last day.
    ASSERT_TRUE(Time_SetSystem({25, 12, 2025, 22, 0, 0}));
    EXPECT_FALSE(valid(tillTwo));
}

} // namespace
