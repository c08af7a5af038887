/*
 * Writes and reads registry texts: keys and names match in any letter case, and a later write
 * replaces the text.
 */
#include "platform/Registry.h"

#include "TestRoot.h"

#include <gtest/gtest.h>

TEST(Registry, KeepsTextsByKeyAndName) {
    const TestRoot root;
    EXPECT_FALSE(Registry_Read("Comm\\DM9CE11\\Parms\\TcpIp", "IpAddress"));
    EXPECT_TRUE(Registry_Write("Comm\\DM9CE11\\Parms\\TcpIp", "IpAddress", "192.168.1.100"));
    EXPECT_TRUE(Registry_Write("Quendal", "ImgVer", "1.5=b"));
    EXPECT_TRUE(Registry_Write("QUENDAL", "imgver", "1.6=b"));
    // A line break could pass for a further entry, so the text is refused and the old one stays.
    EXPECT_FALSE(Registry_Write("Quendal", "ImgVer", "1\nx=2"));
    EXPECT_EQ(Registry_Read("Quendal", "ImgVer"), "1.6=b");
    EXPECT_EQ(Registry_Read("comm\\dm9ce11\\parms\\tcpip", "ipaddress"), "192.168.1.100");
}
