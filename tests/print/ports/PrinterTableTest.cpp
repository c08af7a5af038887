#include "print/ports/PrinterTable.h"
#include "FakeDevice.h"
#include "Shop.h"
#include "data/bill/OrderEvents.h"
#include "data/system/FeatureLimits.h"
#include "print/Hooks.h"
#include "print/ports/PrinterCommand.h"
#include "print/ports/Printing.h"

#include <gtest/gtest.h>

namespace {

void Connect(PrinterRecord& printer, PrinterType type, PortKind kind, uint8_t port) {
    printer.Type = type;
    printer.PortType = static_cast<uint8_t>(kind);
    printer.Port = port;
}

TEST(PrinterCommand, EachTypeGetsItsOwnBytes) {
    using enum PrinterType;
    const std::tuple<PrinterType, PrinterCommand, int, std::string> cases[] = {
        {Thermal, PrinterCommand::Reset, 0, "\x1B@"},
        {Thermal, PrinterCommand::Mode, 48, "\x1B!0"},
        {Thermal, PrinterCommand::Cut, 0, "\x1Bm"},
        {Maker, PrinterCommand::Cut, 0,
         "\x1B"
         "d\x09\x1Bm"},
        {Maker, PrinterCommand::Cut, 5, "\x1Bm"},
        {Slip, PrinterCommand::Reverse, 1,
         "\x1D"
         "B\x01"},
        {Impact, PrinterCommand::Logo, 0, std::string("\x1Cp\x01\0", 4)},
        {Pdf, PrinterCommand::Mode, 32, "\x1B! "},
        {Pdf, PrinterCommand::Cut, 0, ""},
        {File, PrinterCommand::Mode, 32, ""},
        {FiscalB, PrinterCommand::Reset, 0, ""},
    };
    for (const auto& [type, command, argument, bytes] : cases)
        EXPECT_EQ(Printer_BuildCommand(type, command, static_cast<uint8_t>(argument)), bytes);
}

TEST(PrinterTable, APrinterTakesTheOrdersOfItsTables) {
    PrinterRecord printer{};
    printer.RangeMin[1] = 10, printer.RangeMax[1] = 20;
    const std::tuple<int, int, int, bool> cases[] = {{0, 500, 0, true}, {1, 10, 0, true},  {1, 20, 0, true},
                                                     {1, 21, 0, false}, {1, 21, 15, true}, {1, 15, 21, false}};
    for (const auto& [kind, number, linked, takes] : cases) {
        TrackHeader bill{};
        bill.Kind = static_cast<uint8_t>(kind);
        bill.Number = static_cast<uint16_t>(number);
        bill.LinkedTrack = static_cast<uint16_t>(linked);
        EXPECT_EQ(Printer_TakesOrders(printer, bill), takes) << kind << ' ' << number << ' ' << linked;
    }
}

TEST(PrinterTable, ChecksAndTestsThePrintersOfTheShop) {
    Shop shop;
    FakeDevice::Connect("COM1", "kitchen.prn");
    FakeDevice::Connect("COM2", "bar.prn");
    FakeDevice::Connect("COM3", "/dev/none");
    shop.Put<PrinterRecord>(1, "Kitchen", [](auto& r) { Connect(r, PrinterType::Thermal, PortKind::Local, 1); });
    shop.Put<PrinterRecord>(2, "Bar", [](auto& r) { Connect(r, PrinterType::Maker, PortKind::Local, 2); });
    shop.Put<PrinterRecord>(3, "Garden", [](auto& r) { Connect(r, PrinterType::Thermal, PortKind::Local, 3); });
    shop.Put<PrinterRecord>(4, "Spare");
    const std::string devices = shop.Root.Folder + "/host/devices/";
    std::filesystem::create_directories(devices);
    std::ofstream(devices + "bar.prn.state") << "paper end";

    int asked = 0;
    std::string faults;
    for (const PrinterFault& fault : Printers_CheckAll([&](const CPrinterCursor&) { asked++; }))
        faults += std::string(fault.Name.View()) + ": " + PrinterState_Text(fault.Why) + "\n";
    EXPECT_EQ(asked, 3);
    EXPECT_EQ(faults, "Bar: no paper\nGarden: not connected\n");

    EXPECT_TRUE(Printer_IsReady(1));
    EXPECT_FALSE(Printer_IsReady(4));
    EXPECT_EQ(Printer_PrintTest(1).Result, PrintResult::Printed);
    EXPECT_EQ(Printer_PrintTest(2).Result, PrintResult::NotPrinted);
    std::ifstream paper(devices + "kitchen.prn");
    const std::string text(std::istreambuf_iterator<char>(paper), {});
    EXPECT_NE(text.find("Kitchen\r\nCOM 1, type 0\r\n"), std::string::npos) << text;
    EXPECT_FALSE(std::filesystem::exists(devices + "bar.prn"));
}

TEST(PrinterTable, FindsTheDevicesThatNeedFinding) {
    Shop shop;
    shop.Put<PrinterRecord>(1, "A", [](auto& r) { Connect(r, PrinterType::FiscalA, PortKind::Local, 4); });
    shop.Put<PrinterRecord>(2, "B", [](auto& r) { Connect(r, PrinterType::FiscalB, PortKind::Lan, 5); });
    shop.Put<PrinterRecord>(3, "C", [](auto& r) { Connect(r, PrinterType::FiscalB, PortKind::Lan, 6); });
    shop.Put<PrinterRecord>(4, "D", [](auto& r) { Connect(r, PrinterType::Signer, PortKind::Local, 7); });
    EXPECT_EQ(PrinterTable_FindKind5(), 7);
    EXPECT_EQ(Printers_FindLanFiscal(), 0);
    ClaimNumber.Call = [](uint32_t number) { return number == 6; };
    EXPECT_EQ(Printers_FindLanFiscal(), 6);
    EXPECT_EQ(Printers_LanFiscalPort(), 6);
    ClaimNumber.Call = nullptr;

    Printers_DropFiscalTypeA();
    CPrinterCursor printer;
    EXPECT_TRUE(printer.Read(1) && printer.Record.IsConnected());
    static constexpr Feature Out[] = {Feature::FiscalPrinterA};
    FeaturesLeftOut = Out;
    Printers_DropFiscalTypeA();
    FeaturesLeftOut = {};
    EXPECT_TRUE(printer.Read(1) && !printer.Record.IsConnected() && printer.Record.Type == PrinterType::Thermal);
}

TEST(Printing, ALongTextWaitsForItsPrinterUntilTheOperatorGivesUp) {
    constexpr std::string_view status = "\x10\x04";
    std::string text;
    for (int line = 0; line < 500; line++) text += std::string(42, 'x') + "\r\n";
    for (const bool runsOut : {false, true}) {
        Shop shop;
        size_t printed = 0, most = 0;
        FakeDevice device(false, [&](std::string& arrived) {
            const size_t at = arrived.find(status);
            if (at == arrived.npos || arrived.size() < at + 3) return std::string();
            arrived.erase(0, at + 3);
            printed += at;
            most = std::max(most, at);
            return std::string(runsOut && printed ? "\x7E" : "\x12");
        });
        PrinterRecord printer{};
        Connect(printer, PrinterType::Thermal, PortKind::Lan, 1);
        int asked = 0;
        const PrintOutcome outcome = Printer_Print(printer, text, 1, [&] {
            EXPECT_FALSE(WasPrinted(Printer_Print(printer, "served meanwhile").Result));
            EXPECT_FALSE(WasPrinted(Printers_Queue(printer, "for the kitchen").get().Result));
            return ++asked == 2;
        });
        device.Unplug();
        EXPECT_EQ(WasPrinted(outcome.Result), !runsOut);
        EXPECT_EQ(asked, runsOut ? 2 : 0);
        EXPECT_EQ(printed, runsOut ? most : text.size());
        EXPECT_LT(most, 9400u);
    }
}

} // namespace
