#include "data/keys/Commands.h"

#include <gtest/gtest.h>

TEST(Commands, HaveTheNamesOfTheirKeys) {
    EXPECT_EQ(Command_Name(Command::Item), "PLU");
    EXPECT_EQ(Command_Name(Command::Quit), "QUIT");
    EXPECT_EQ(Command_Name(Command::Subtotal), "SUBTOTAL");
    EXPECT_EQ(Command_Name(Command::CourseLevel), "LEVEL COURSE");
    EXPECT_EQ(Command_Name(Command::Email), "EMAIL");
    EXPECT_EQ(Command_Name(Command::Reservations), "");
    EXPECT_EQ(Command_Name(Command::Refused), "");
}
