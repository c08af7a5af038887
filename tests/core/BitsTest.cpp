/*
 * Checks two ways of merging records bit by bit.
 */
#include "core/Bits.h"

#include <gtest/gtest.h>

TEST(Bits, AMergeKeepsWhatTheMaskCovers) {
    uint8_t record[] = {0x12, 0x34, 0x56};
    const uint8_t stored[] = {0xAB, 0xCD, 0xEF};
    const uint8_t mask[] = {0xFF, 0x00, 0x0F};
    Mem_MergeMasked(record, stored, mask);
    EXPECT_EQ(record[0], 0x12);
    EXPECT_EQ(record[1], 0xCD);
    // The mask 0x0F keeps the low 6 of 0x56 and lets in the high E of 0xEF.
    EXPECT_EQ(record[2], 0xE6);
}

TEST(Bits, OfTwoWhoChangeARecordEachKeepsHisChanges) {
    uint8_t stored[] = {0x12, 0x35, 0x00};
    // From 0x34 to 0x74 only bit 0x40 changes, so the stored 0x35 becomes 0x75 and keeps its own
    // bit.
    const uint8_t before[] = {0x12, 0x34, 0xF0}, now[] = {0x13, 0x74, 0xF0};
    Mem_TakeChanges(stored, before, now);
    EXPECT_EQ(std::to_array(stored), (std::array<uint8_t, 3>{0x13, 0x75, 0x00}));
}
