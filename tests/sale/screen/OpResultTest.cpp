/*
 * Builds results from four codes and checks that success and failure alone carry a word and that
 * each code lands in OpResult::Last.
 */
#include "sale/screen/OpResult.h"

#include <gtest/gtest.h>

TEST(OpResult, OnlySuccessAndFailureHaveAWord) {
    const struct {
        int32_t Code;
        const char* Message;
    } cases[] = {
        {OpResult::Success, "|t terminated_with successfully"}, {OpResult::Failure, "|t_failure"}, {0, ""}, {7, ""}};
    for (const auto& c : cases) {
        EXPECT_STREQ(OpResult(c.Code).Message.CStr(), c.Message);
        EXPECT_EQ(OpResult::Last, c.Code);
    }
}
