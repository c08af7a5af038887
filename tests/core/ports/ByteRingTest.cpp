/*
 * Fills a ring of five bytes, takes some out and fills it up again, so that the second block runs
 * across the ring's end.
 */
#include "core/ports/ByteRing.h"

#include <gtest/gtest.h>

TEST(ByteRing, KeepsTheOrderAcrossItsEndAndRefusesWhatDoesNotFit) {
    ByteRing ring(5);
    const Buffer three{1, 2, 3}, four{4, 5, 6, 7};
    Buffer out(5);
    EXPECT_TRUE(ring.Put(three));
    EXPECT_FALSE(ring.Put(three));
    EXPECT_EQ(ring.Take(Room(out).first(2)), 2u);
    // After 3 - 2 = 1 byte is left, four more make exactly five: a full ring is allowed.
    EXPECT_TRUE(ring.Put(four));
    EXPECT_EQ(ring.Count(), 5u);
    EXPECT_EQ(ring.Take(out), 5u);
    EXPECT_EQ(out, (Buffer{3, 4, 5, 6, 7}));
    EXPECT_EQ(ring.Take(out), 0u);
}
