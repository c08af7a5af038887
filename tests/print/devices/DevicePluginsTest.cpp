/*
 * Checks that a device record's driver number picks the plugin file whose three-digit prefix
 * matches it, and that binding the plugins clears a leftover from the driver folder.
 */
#include "print/devices/DevicePlugins.h"

#include "Shop.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/records/Devices.h"

#include <gtest/gtest.h>

TEST(DevicePlugins, DriversAreFoundByTheirNumberAndOldOnesGo) {
    Shop shop;
    shop.Put<DeviceRecord>(2, "Scale", [](DeviceRecord& device) {
        device.Type = DeviceType::Scale;
        device.Driver = 7;
    });
    const Path folder = DataRoot() + "\\Device\\Balance";
    ASSERT_TRUE(Folder_CreatePath(folder));
    for (const char* name : {"007_Counter scale.dll", "008_Other.dll", "007_Counter scale.dllold"})
        ASSERT_TRUE(File_Replace(folder + "\\" + name, Buffer(1)));

    EXPECT_STREQ(DeviceRecord_GetDriverName(2).CStr(), "Counter scale");
    EXPECT_TRUE(DeviceRecord_GetDriverName(1).IsEmpty());
    DevicePlugins_Bind();
    // Three files went in: 7 became the prefix 007, and the .dllold leftover is the one expected
    // to go.
    EXPECT_EQ(Folder_Entries(folder + "\\*.*", Look::Files).size(), 2u);
}
