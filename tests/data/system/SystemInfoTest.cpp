/*
 * Checks the image version and the information lines before and after a version is in the
 * registry, then the combined text.
 */
#include "data/system/SystemInfo.h"

#include "TestRoot.h"
#include "platform/Network.h"
#include "platform/Registry.h"

#include <gtest/gtest.h>

TEST(SystemInfo, TellsTheTillApart) {
    const TestRoot root;
    EXPECT_FALSE(Board_GetImageVersion());
    EXPECT_EQ(System_GetInfoLines().at(2), "Error Getting Info from registry!");
    ASSERT_TRUE(Registry_Write("Quendal", "ImgVer", "1.12"));
    ASSERT_TRUE(Board_GetImageVersion());
    EXPECT_EQ(Board_GetImageVersion()->Minor, 12);
    EXPECT_EQ(System_GetInfoLines().at(2), "Sys Version : 1.12");

    const std::string text = SysInfo_Text({1024, 768});
    EXPECT_NE(text.find("Storage \\Flash Disk\\\t\t: "), std::string::npos) << text;
    const auto adapter = Network_Adapter();
    // The last check needs a MAC address to compare with, so a machine without an adapter skips it
    // after the other checks have run.
    if (!adapter) GTEST_SKIP() << "this machine has no network adapter";
    EXPECT_TRUE(text.starts_with("HW UID\t\t: " + adapter->Mac + " \n")) << text;
}
