#include "core/Bits.h"

#include <gtest/gtest.h>

TEST(Bits, AMergeKeepsWhatTheMaskCovers) {
    uint8_t record[] = {0x12, 0x34, 0x56};
    const uint8_t stored[] = {0xAB, 0xCD, 0xEF};
    const uint8_t mask[] = {0xFF, 0x00, 0x0F};
    Mem_MergeMasked(record, stored, mask);
    EXPECT_EQ(record[0], 0x12);
    EXPECT_EQ(record[1], 0xCD);
    EXPECT_EQ(record[2], 0xE6);
}
