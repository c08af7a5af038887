/*
 * Checks the reading of dotted IPv4 addresses and the writing of MAC addresses.
 */
#include "core/AddressText.h"

#include <gtest/gtest.h>

TEST(AddressText, ReadsFourNumbers) {
    using Address = std::array<uint8_t, 4>;
    EXPECT_EQ(Ip_ParseDotted("192.168.1.10"), (Address{192, 168, 1, 10}));
    for (const char* wrong : {"192.168.1", "192.168.1.10.5", "192.168.1.300", "192.168.1.x", ""}) {
        EXPECT_FALSE(Ip_ParseDotted(wrong)) << wrong;
    }
}

// The second argument, 0x001A, gives the first two bytes, 00-1A.
TEST(AddressText, WritesTheHighWordFirst) { EXPECT_EQ(Mac_Format(0x7DDA7103, 0x001A), "00-1A-7D-DA-71-03"); }
