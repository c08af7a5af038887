/*
 * Runs the network ticket boxes against simulated ones that answer broadcasts, commands and print
 * data. The first tests find, open and restart a box directly; the last one prints through a
 * printer record and the shared device manager. The simulated peers work beside the test, so
 * counters and received bytes are polled rather than read at once.
 */
#include "FakeBoxes.h"
#include "Shop.h"
#include "core/file/File.h"
#include "print/devices/net/DeviceManager.h"
#include "print/devices/net/TicketBox.h"
#include "print/ports/Printing.h"

#include <gtest/gtest.h>

namespace {

// Cut to sixteen bits, the result would be only 0x9DD6.
TEST(NetworkBox, TheCheckKeepsAllThirtyTwoBits) { EXPECT_EQ(WideCrc(Buffer{'a', 'b', 'c'}), 0x1F169DD6u); }

TEST(NetworkBox, IsFoundOnceAndAskedByAddressOrMac) {
    const TestRoot root;
    FakeBoxMind mind{.Number = 5};
    // The box hears both the broadcast and its own address and must still be listed once. It is
    // passed by reference, as a copy would count the restarts where the test cannot see them.
    const FakeUdp box({"255.255.255.255:9600", "192.168.1.25:9600"}, std::ref(mind));
    _CUdpVntLink finder(TicketBoxes);
    std::vector<BoxRecord> found;
    ASSERT_TRUE(Eventually([&] { return !(found = finder.Discover(150)).empty(); }));
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(Mac_Number(found[0].Mac), FakeBoxMac);
    EXPECT_EQ(found[0].LogicId(), 5);
    EXPECT_TRUE(finder.QueryByMac(found[0].Mac, 10000));
    EXPECT_FALSE(finder.QueryByMac(Mac_Bytes(1), 20));
    EXPECT_TRUE(finder.RestartByIp({{192, 168, 1, 25}, 0}));
    EXPECT_TRUE(Eventually([&] { return mind.Restarts == 1; }));
}

TEST(NetworkBox, ATicketBoxTellsWhoItIsAndEchoesBeforeItCloses) {
    const TestRoot root;
    // The echo comes back behind other bytes, so the box has to search for it.
    FakePeer data("192.168.1.25:19110", [](std::string& arrived) { return "noise" + std::exchange(arrived, {}); });
    FakePeer commands("192.168.1.25:19111", FakeBoxCommands);
    _CDev_VardoVoip box;
    EXPECT_FALSE(box.Open(0) || box.Open(254));
    // The device number gives the last byte of the address: 20 + 5 = 25.
    ASSERT_TRUE(box.StartDevice({.DeviceNumber = 5, .TimeOut = 10000, .EchoTimeOut = 10000}));
    EXPECT_FALSE(box.StartDevice({.DeviceNumber = 5}));
    EXPECT_EQ(box.GetDeviceMAC(), FakeBoxMac);
    // The length is given because the command contains NULs.
    EXPECT_TRUE(commands.Hears(std::string("\0\x67\1\0ABCDEFGH\0\0\0\0", 16)));
    EXPECT_TRUE(box.StopDevice());
    EXPECT_TRUE(data.Heard().starts_with("\x1A\xC1"));
    EXPECT_FALSE(box.IsConnected());
}

TEST(NetworkBox, OneThatTakesNoConnectionIsRestartedOnce) {
    const TestRoot root;
    FakeDevice::Connect("192.168.1.25:19110", "127.0.0.1:1");
    FakeBoxMind mind;
    const FakeUdp box({"255.255.255.255:9600", "192.168.1.25:9600"}, std::ref(mind));
    EXPECT_FALSE(_CDev_VardoVoip().StartDevice({.DeviceNumber = 5, .TimeOut = 10000, .ConfigPause = 1}));
    EXPECT_TRUE(Eventually([&] { return mind.Restarts == 1; }));
}

TEST(NetworkBox, OnlyAListedBoxStaysConnectedBetweenPrints) {
    const Shop shop;
    FakePeer data("192.168.1.23:19110"), commands("192.168.1.23:19111", FakeBoxCommands);
    PrinterRecord printer{};
    printer.NoCheck = 1;
    printer.PortType = static_cast<uint8_t>(PortKind::Lan);
    printer.Port = 3;
    const auto prints = [&](const std::string& text) {
        return Printer_Print(printer, text).Result == PrintResult::Printed && data.Hears(text);
    };
    const auto list = [](const std::string& text) {
        Folder_CreatePath(DataRoot() + "\\Cfg");
        File_Replace(DataRoot() + "\\Cfg\\devmanager.cfg", Buffer(text.begin(), text.end()));
        TheDeviceManager().Open();
    };
    EXPECT_TRUE(prints("one") && prints("two"));
    // Calls counts connections: an unlisted box is connected anew for each print.
    EXPECT_EQ(data.Calls, 2);
    list("6 3 1 0 10000 DM9CE11\n");
    EXPECT_TRUE(prints("three") && prints("four"));
    // Listed, the box takes both prints over one new connection.
    EXPECT_EQ(data.Calls, 3);
    list("6 3 0 0 0 DM9CE11\n");
    EXPECT_FALSE(prints("five"));
    // The manager outlives this shop, so its connection is closed here.
    TheDeviceManager().Close();
}

} // namespace
