/*
 * Drives the cash drawer and the customer display against simulated devices and compares the exact
 * bytes that arrive at the other end. The drawer test keeps changing the port settings and the
 * printer record, so its later expectations rest on the records written before them. The display
 * test waits for an event set by the simulated device, because the text arrives apart from the
 * call that asked for it.
 */
#include "print/devices/CashDrawer.h"
#include "print/devices/CustomerDisplay.h"

#include "FakeDevice.h"
#include "Shop.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

std::string TextOf(const char* file) {
    const auto bytes = File_Read(Path("\\host\\devices\\") + file).value_or(Buffer());
    return {bytes.begin(), bytes.end()};
}

} // namespace

TEST(CashDrawer, OpensWhereItHangs) {
    Shop shop;
    FakeDevice printer(true, [](std::string&) { return std::string(); });
    FakeDevice::Connect("COM2", "fiscal.prn");
    shop.Put<PrinterRecord>(3, "Fiscal", [](PrinterRecord& record) {
        record.Type = PrinterType::FiscalA;
        record.PortType = static_cast<uint8_t>(PortKind::Local);
        record.Port = 2;
    });
    const auto open = [&](uint8_t port1, uint8_t port2, int drawer) {
        shop.Settings([&](SetupRecord& settings) {
            settings.Drawer1Port = port1 & 15;
            settings.Drawer2Port = port2 & 15;
        });
        return Drawer_Open(drawer);
    };
    // There is no third drawer, while a drawer whose port is 0 counts as done without anything
    // being sent.
    EXPECT_EQ(open(1, 0, 3), DrawerResult::NoSuchDrawer);
    EXPECT_EQ(open(0, 0, 2), DrawerResult::Done);
    EXPECT_EQ(open(1, 2, 1), DrawerResult::Done);
    EXPECT_EQ(open(1, 2, 2), DrawerResult::Done);
    // One pulse in all: only drawer 1 hangs here. The s suffix keeps the NUL inside the literal.
    EXPECT_EQ(printer.Unplug(), "\x1Bp\x00\xFF\xFF"s);
    EXPECT_NE(TextOf("fiscal.prn").find("DRAWER"), std::string::npos);

    shop.Put<PrinterRecord>(3, "Fiscal", [](PrinterRecord& record) {
        record.Type = PrinterType::FiscalB;
        record.PortType = static_cast<uint8_t>(PortKind::Lan);
        record.Port = 1;
    });
    FakeDevice::Connect("LAN1", "127.0.0.1:1"); // nobody listens there
    EXPECT_EQ(open(12, 0, 1), DrawerResult::NoAnswer);
}

TEST(CustomerDisplay, GetsTheNewestLines) {
    Shop shop;
    const Handle shown = Event_Create(false, false);
    FakeDevice display(true, [&](std::string& arrived) {
        if (arrived.ends_with("EUR            1,20 ")) Event_Set(shown);
        return std::string();
    });
    shop.Settings([](SetupRecord& settings) { settings.CustomerDisplayPort = 1; });
    CustomerDisplay_ShowLines("A coffee that is much too long", "EUR            1,20 ");
    // Unplugging before the second line has arrived would lose it, so the test waits up to ten
    // seconds.
    ASSERT_EQ(Wait_Objects({&shown, 1}, false, 10'000), 0);
    CustomerDisplay_Stop();
    // The first line is cut to 20 characters; the second has exactly 20 and passes whole.
    EXPECT_EQ(display.Unplug(), "\x1BQAA coffee that is muc\x1BQBEUR            1,20 ");
    Handle_Close(shown);
}
