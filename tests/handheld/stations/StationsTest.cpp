#include "FakeBoxes.h"
#include "Shop.h"
#include "core/file/File.h"
#include "handheld/stations/BaseStation.h"
#include "handheld/stations/Bluetooth.h"
#include "handheld/stations/BxgAccessPoint.h"
#include "handheld/stations/StationMode.h"
#include "platform/Registry.h"
#include "print/devices/net/LoopbackLink.h"
#include "print/ports/Printing.h"

#include <gtest/gtest.h>

namespace {

std::string Framed(uint8_t link, const std::string& text) {
    return std::string{'\xBF', static_cast<char>(link), 0, static_cast<char>(text.size())} + text +
           static_cast<char>(~link);
}
std::string Said(const std::string& line) { return Framed(0xFF, line + "\r\n"); }

// The module in a station. It never confirms a CLOSE. Device ...01 answers calls, ...02 on another link, no other does.
std::string FakeModule(std::string& arrived) {
    if (arrived.size() < 5 || arrived.size() < 5u + static_cast<uint8_t>(arrived[3])) return {};
    const std::string command = arrived.substr(4, static_cast<uint8_t>(arrived[3]));
    arrived.erase(0, 5 + command.size());
    if (command == "SET") return Said("SET BT BDADDR 00:07:80:aa:bb:cc") + Said("SET BT NAME Old name");
    if (command == "LIST")
        return Said("LIST 1") +
               Said("LIST 4 CONNECTED RFCOMM 320 0 0 3 8d 8d 00:00:00:00:00:09 1 INCOMING ACTIVE SLAVE PLAIN 0");
    if (!command.starts_with("CALL")) return {};
    return Said("CALL 2") + Said(command.ends_with("01 1101 RFCOMM")   ? "CONNECT 2 RFCOMM 1"
                                 : command.ends_with("02 1101 RFCOMM") ? "CONNECT 3 RFCOMM 1"
                                                                       : "NO CARRIER 2 ERROR 406 FAILED");
}

struct FakeStation {
    explicit FakeStation(const std::string& host)
        : Module(host + ":19112", FakeModule), Commands(host + ":19111", FakeBoxCommands) {}
    FakePeer Module, Commands;
};

struct Line : _CSerialPort {
    explicit Line(const NetAddress& address) { Attach(Net_OpenLine(address, 10000)); }
};

TEST(IwrapMux, BridgesLinksBothWaysAndClosesThoseItCannotServe) {
    const TestRoot root;
    FakePeer module("10.0.0.1:1", FakeModule), listener("127.0.0.1:5000");
    Line channel({{10, 0, 0, 1}, 1});
    _CIWrapTarn_MuxToTcp mux(channel);
    ASSERT_TRUE(mux.Start());
    EXPECT_EQ(mux.GetBthMAC(), 0x000780AABBCCu);
    module.Say(Said("RING 9 00:00:00:00:00:09 1 RFCOMM") + Said("RING 1 00:00:00:00:00:09 1 RFCOMM"));
    EXPECT_TRUE(module.Hears(Framed(0xFF, "CLOSE 1"))) << "there is nobody to take it";

    mux.SetForward(OwnHost(5000));
    mux.SetMaxFrameData(4);
    mux.SetMaxIncomingLinks(1);
    std::string damaged = Framed(0, "lost");
    damaged.back() = 1;
    module.Say(Said("RING 0 00:00:00:00:00:09 1 RFCOMM") + "xx" + damaged + Framed(0, "order") +
               Said("RING 5 x 1 RFCOMM"));
    EXPECT_TRUE(listener.Hears("order") && module.Hears(Framed(0xFF, "CLOSE 5")));
    EXPECT_EQ(listener.Heard(), "order");
    listener.Say("thanks");
    EXPECT_TRUE(module.Hears(Framed(0, "than") + Framed(0, "ks")));
    listener.HangUp();
    EXPECT_TRUE(module.Hears(Framed(0xFF, "CLOSE 0")));

    EXPECT_TRUE(mux.CallBthDevice(1, OwnHost(5000), 10000, 10000)) << "no CLOSE was confirmed, but the list tells";
    EXPECT_EQ(mux.CountIncomingLinks(), 0);
    EXPECT_FALSE(mux.CallBthDevice(2, OwnHost(5000), 10000, 10000));
    EXPECT_TRUE(module.Hears(Framed(0xFF, "CLOSE 3")));
    EXPECT_FALSE(mux.CallBthDevice(3, OwnHost(5000), 10000, 10000));

    EXPECT_FALSE(mux.SetBthName("two\r\nRESET", false));
    EXPECT_TRUE(mux.SetBthName("Old name", true) && mux.SetPageMode(true, false, 10000));
    EXPECT_TRUE(module.Hears(Framed(0xFF, "SET") + Framed(0xFF, "SET BT PAGEMODE 2 3E80 1")));
}

TEST(BaseStation, NumbersTellAddresses) {
    for (const auto& [number, network, host] :
         {std::tuple{1, 1, 99}, {6, 0, 100}, {11, 2, 98}, {13, 3, 99}, {15, 1, 85}, {16, 1, 100}}) {
        EXPECT_EQ(BaseStationKind.Address(number).Ip[2], network);
        EXPECT_EQ(BaseStationKind.Address(number).Ip[3], host);
    }
}

TEST(BaseStation, IsSetUpAndConnectedAnewWhenItWasLost) {
    const TestRoot root;
    FakeStation fake("192.168.1.98");
    FakePeer listener("127.0.0.1:5000");
    _CQndVNT2 station;
    station.PingIntervalMs = 10;
    station.GetMux().SetForward(OwnHost(5000));
    ASSERT_TRUE(station.Open(2));
    const std::string setUp = Framed(0xFF, "SET BT POWER 20 20 20") + Framed(0xFF, "SET BT PAGEMODE 2 4B00 1") +
                              Framed(0xFF, "SET BT ROLE 0 F 5DC0");
    EXPECT_TRUE(fake.Module.Hears(setUp));
    EXPECT_EQ(fake.Commands.Heard()[1], 19);
    fake.Module.HangUp();
    ASSERT_TRUE(fake.Module.Hears(setUp + setUp));
    fake.Module.Say(Said("RING 0 00:00:00:00:00:09 1 RFCOMM") + Framed(0, "order"));
    EXPECT_TRUE(listener.Hears("order"));
}

TEST(BaseStation, ItsModeIsTiedToItsMac) {
    const TestRoot root;
    FakeBoxMind mind;
    const FakeUdp box({"255.255.255.255:9800", "192.168.1.99:9800"}, std::ref(mind));
    EXPECT_FALSE(Station_SetDeviceMode(BaseStationKind, 1, 10000, false));
    Registry_Write("Stations", "ModeMask", "FF00FF00FF00");
    Registry_Write("Stations", "ModeCrc", "1D0F");
    EXPECT_TRUE(Station_SetDeviceMode(BaseStationKind, 1, 10000, true));
    EXPECT_EQ(Station_IsDeviceModeSet(BaseStationKind, 1, 10000), true);
    EXPECT_EQ(Buffer(mind.Option.begin(), mind.Option.begin() + 11),
              (Buffer{53, 0, 21, 1, 0xFF, 0x11, 0xDD, 0x33, 0xBB, 0x55, 3}));
    EXPECT_EQ(mind.Restarts, 1);
    EXPECT_TRUE(Station_ClearDeviceMode(BaseStationKind, 1, 10000, false));
    EXPECT_EQ(Station_IsDeviceModeSet(BaseStationKind, 1, 10000), std::nullopt);
}

std::string FakeBxgModule(std::string& arrived) {
    const size_t end = arrived.find('\n');
    if (end == arrived.npos) return {};
    const std::string line = arrived.substr(0, end + 1);
    arrived.erase(0, end + 1);
    if (line == "INFO\r\n") return std::string(3000, '~') + "PING\r\nERROR PASSWORD NEEDED\r\nREADY.\r\n";
    if (line == "SET\r\n") return "SET BLUETOOTH PAGEMODE 3\r\nSET BLUETOOTH LISTEN 2 \"10.1.2.3:77\" 0 0\r\n";
    if (line == "LIST\r\n") return "LIST 2\r\nLIST 0 CONNECTED\r\nLIST 6 CONNECTED\r\n";
    if (line == "INQUIRY 4\r\n") return "INQUIRY 1\r\nINQUIRY 00:00:00:00:00:0a\r\n";
    if (line.starts_with("NAME")) return "NAME 00:00:00:00:00:0a \"Printer\"\r\n";
    return line.starts_with("CALL") ? "CONNECT 0 RFCOMM 777\r\n" : "";
}

std::vector<Buffer> FakeBxgRecord(Bytes request) {
    using namespace std::string_literals;
    const std::string one = "101 00:07:80:00:00:01 (One)", two = "102 00:07:80:00:00:02 (Two)";
    const std::string reply = "fbfb\3\00212\4\4\xC0\xA8\1\x61\x09\1x\5\6\0\1\2\3\4\5\6\x1B"s + one + "\6\x1B" + two;
    if (TextOf(request) != "bfbf") return {};
    return {{'f', 'b', 'f', 'b', 5, 200, 1}, Buffer(reply.begin(), reply.end())};
}

struct FakeBxg {
    FakeUdp Finder{{"255.255.255.255:9990"}, FakeBxgRecord};
    FakePeer One{"192.168.1.97:101", FakeBxgModule, "READY.\r\n"};
    std::optional<FakePeer> Two{std::in_place, "192.168.1.97:102", FakeBxgModule, "READY.\r\n"};
    FakeBxg() { FakeDevice::Connect("0.0.0.0:9991", "127.0.0.1:0"); }
};

TEST(BxgAccessPoint, IsFoundLoggedInAndSetUpModuleByModule) {
    const TestRoot root;
    FakeBxg fake;
    FakePeer called("192.168.1.97:777");
    Registry_Write("Stations", "Password", "ours_1");
    std::vector<BxgRecord> found;
    ASSERT_TRUE(Eventually([&] { return !(found = BxgDiscover(2, 60)).empty(); }));
    ASSERT_EQ(found.size(), 1u);
    _CDev_BxgAccessPoint box;
    ASSERT_TRUE(box.Open(found[0]));
    EXPECT_TRUE(fake.One.Heard().starts_with(
        "ours_1\r\nSET CONTROL PING 10\r\nLOCK\r\nINFO\r\nPONG\r\nSET CONTROL PING 10\r\nours_1\t\nUNLOCK\r\n"));
    EXPECT_EQ(box.GetDeviceType(), 12);
    EXPECT_EQ(box.GetDeviceInfo()[1].Name, "Two");
    EXPECT_EQ(box.GetDeviceInfo()[1].Forward.Port, 77);
    EXPECT_TRUE(box.CloseAllLinks() && fake.Two->Hears("CLOSE 6"));
    EXPECT_EQ(box.Inquiry(0, 5, 6000).value().at(0).Name, "Printer");
    const Handle line = box.Call(AllModules, 10, 10000);
    EXPECT_TRUE(line != NoHandle && fake.One.Hears("CALL 00:00:00:00:00:0a 1 RFCOMM\r\n\r\n"));
    Line_Close(line);
    EXPECT_FALSE(box.SetName(0, "a\" b") || box.SetVisible(2, true));

    fake.Two.reset();
    EXPECT_FALSE(box.SetVisible(AllModules, false));
    EXPECT_TRUE(fake.One.Hears(
        "PAGEMODE 2\r\nUNLOCK\r\nLOCK\r\nsave BTSET /etc/quendal.conf\r\nUNLOCK\r\nLOCK\r\nSET BLUETOOTH PAGEMODE 3"));
    EXPECT_EQ(box.GetVisible(0), true);
}

TEST(Bluetooth, ListedStationsBringTheirHandheldsHereAndCallThePrinters) {
    Shop shop;
    shop.Settings([](SetupRecord& settings) {
        settings.OwnNumberAddress = 1;
        settings.PosNumber = 3;
    });
    FakeBxg bxg;
    FakeBoxMind mind;
    const FakeUdp finder({"255.255.255.255:9800"}, std::ref(mind));
    FakeStation station("192.168.1.99");
    FakePeer listener("127.0.0.1:5000");
    FakeDevice::Connect("192.168.1.89:19112", "127.0.0.1:1"); // no adapter
    FakeDevice::Connect("127.0.0.1:11040", "127.0.0.1:0");
    const std::string list = "4 0 1 00-01-02-03-04-05 0 DM9CE11\n4 0 1 001122334455 0 DM9CE11\n";
    Folder_CreatePath(DataRoot() + "\\Cfg");
    File_Replace(DataRoot() + "\\Cfg\\devmanager.cfg", Buffer(list.begin(), list.end()));

    Bluetooth_Start();
    EXPECT_EQ(Bluetooth_LinkCount(), 14);
    EXPECT_TRUE(bxg.Two->Hears("SET BLUETOOTH LISTEN 2 192.168.1.103:5000 0 0") &&
                bxg.Two->Hears("NAME \"QUENDAL BT Access Point099A\""));
    EXPECT_TRUE(station.Module.Hears(Framed(0xFF, "SET BT NAME QUENDAL BT Access Point099A") + Framed(0xFF, "RESET")));
    station.Module.Say(Said("RING 0 00:00:00:00:00:09 1 RFCOMM") + Framed(0, "order"));
    EXPECT_TRUE(listener.Hears("order"));

    shop.Put<PrinterRecord>(40, "Terrace", [](PrinterRecord& printer) {
        printer.NoCheck = 1;
        printer.PortType = static_cast<uint8_t>(PortKind::Bluetooth);
        printer.Port = 40;
        Stringx("000000000001").CopyTo(printer.BtAddress);
    });
    CPrinterCursor printer;
    printer.Read(40);
    CallBluetoothPrinter.Call = BthOutConnUsingIWrap_Start;
    EXPECT_EQ(Printer_Print(printer.Record, "Two coffees").Result, PrintResult::Printed);
    EXPECT_TRUE(station.Module.Hears(Framed(2, "Two coffees") + Framed(0xFF, "CLOSE 2")));
    CallBluetoothPrinter.Call = nullptr;
    Bluetooth_Stop();
}

} // namespace
