#include "core/Checksum.h"

#include <gtest/gtest.h>

TEST(Checksum, Crc16OfTheStandardText) {
    const char text[] = {'1', '2', '3', '4', '5', '6', '7', '8', '9'};
    EXPECT_EQ(Crc16(BytesOf(text)), 0x31C3);
}
