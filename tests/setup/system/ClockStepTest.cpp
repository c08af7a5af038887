/*
 * Checks that a step turns round within its own part of the date and cuts the day to fit the
 * month.
 */
#include "setup/system/DateTimeScreen.h"

#include <gtest/gtest.h>

TEST(ClockStep, NeverLeadsToADayThatDoesNotExist) {
    // December steps to January of the same year, and 31 January to 29 February.
    const struct {
        uint32_t From;
        char Value;
        int By;
        uint32_t To;
    } cases[] = {{230228, 'D', 1, 230201}, {240228, 'D', 1, 240229}, {240401, 'D', -1, 240430},
                 {240131, 'M', 1, 240229}, {241215, 'M', 1, 240115}, {240229, 'Y', -1, 230228}};
    for (const auto& c : cases) {
        const PackedClock from{0, 0, 0, c.From % 100, c.From / 100 % 100, c.From / 10000};
        const PackedClock to = Clock_Step(from, c.Value, c.By);
        EXPECT_EQ(to.Year * 10000u + to.Month * 100 + to.Day, c.To);
    }
}
