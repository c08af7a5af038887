/*
 * Checks two CRCs and SHA-1 against well-known results, for whole texts and for texts handed over
 * in pieces.
 */
#include "core/Checksum.h"

#include <gtest/gtest.h>

namespace {

Bytes Text(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }

TEST(Checksum, Crc16OfTheStandardText) {
    EXPECT_EQ(Crc16(Text("123456789")), 0x31C3);
    // The earlier result goes in as the start value, so two pieces give the checksum of the whole.
    EXPECT_EQ(Crc16(Text("6789"), Crc16(Text("12345"))), 0x31C3);
    EXPECT_EQ(Crc16({}, 0x1234), 0x1234);
}

TEST(Checksum, Crc32WithAndWithoutInversion) {
    EXPECT_EQ(Crc32_Compute(Text("123456789")), 0xCBF43926);
    EXPECT_EQ(Crc32_Compute(Text("6789"), Crc32_Compute(Text("12345"))), 0xCBF43926);
    EXPECT_EQ(Crc32_Compute({}), 0u);
    EXPECT_EQ(Crc32_Update(Text("abc"), 0), 0xCA6598D0);
    EXPECT_EQ(Crc32_Update(Text("c"), Crc32_Update(Text("ab"), 0)), 0xCA6598D0);
}

TEST(Checksum, Sha1BeginsAnewAfterEachDigest) {
    Sha1 sha;
    EXPECT_EQ(sha.HexDigest(), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
    sha.Update(Text("a"));
    sha.Update(Text("bc"));
    // The digest before has reset the state, so this one covers abc alone.
    EXPECT_EQ(sha.HexDigest(), "a9993e364706816aba3e25717850c26c9cd0d89d");
    // These 56 bytes leave no room for the length in a block of 64, so the padding needs a second
    // block.
    sha.Update(Text("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"));
    EXPECT_EQ(sha.HexDigest(), "84983e441c3bd26ebaae4aa1f95129e5e54670f1");
}

} // namespace
