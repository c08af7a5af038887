/*
 * Checks where a new key may stand beside others.
 */
#include "setup/rooms/RoomElements.h"

#include <gtest/gtest.h>

namespace {

TEST(RoomElements, ALittleOverlapIsPushedOutAndMoreIsRefused) {
    constexpr Rect map{0, 0, 399, 299};
    RoomElements room;
    room.Keys.push_back(RoomElements::Table(1, 0, 0));
    room.Keys[0].Place = {100, 100, 199, 199};
    // Columns 189 to 199 overlap, 11 in all, so the key moves to 200. From 174 it would be 26, too
    // many.
    EXPECT_EQ(room.Fit({189, 100, 288, 199}, map, {}).value().X0, 200);
    EXPECT_FALSE(room.Fit({174, 100, 273, 199}, map, {}));
    EXPECT_EQ(room.Fit({174, 100, 273, 199}, map, 0).value().X0, 174) << "it is not in its own way";
    EXPECT_FALSE(room.Fit({5, 100, 104, 199}, {3, 0, 399, 299}, {})) << "pushed off the map";
}

} // namespace
