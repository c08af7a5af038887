/*
 * Checks that a rule is written from its items and its type's form, and read back.
 */
#include "setup/promotions/PromotionTypes.h"

#include <gtest/gtest.h>

namespace {

TEST(PromotionTypes, ARuleIsItsItemsAndTheFormOfItsType) {
    const PromotionType type{"", 'Q', PromotionType::PriceOfAll, "L;Q=#1;FM#2;"};
    const RuleItem items[] = {{'P', 7, "", true}, {'P', 5, ""}, {'D', 3, ""}};
    EXPECT_EQ(PromotionRule_Text(12, type, {}, 2, 950), "12;L;P0Q=2;FM950;");
    const Stringx text = PromotionRule_Text(12, type, items, 3, 950);
    // The form's #1 becomes the 3 and its #2 the 950.
    EXPECT_EQ(text, "12;L;P7_+P5+D3Q=3;FM950;");
    EXPECT_EQ(PromotionRule_FirstValue(PromotionRule_Parse(text.View()).value(), type), 3);
}

} // namespace
