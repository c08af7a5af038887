#include "data/system/Rights.h"

#include <gtest/gtest.h>

TEST(Rights, AWaiterNeedsTheRightOrIsManager) {
    WaiterRecord waiter{};
    EXPECT_FALSE(May(waiter, Right::ChangePrice));
    waiter.ChangePrice = 1;
    EXPECT_TRUE(May(waiter, Right::ChangePrice));
    EXPECT_FALSE(May(waiter, Right::VoidRefund));
    waiter.Manager = 1;
    EXPECT_TRUE(May(waiter, Right::VoidRefund));
}
