#include "print/devices/CashDrawer.h"

#include "core/board/BoardDevices.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/Messages.h"
#include "print/devices/SettingPort.h"
#include "print/fiscal/FiscalDriver.h"

namespace {

constexpr uint8_t BoardOutput = 11, FiscalOnLan = 12;
constexpr int PulseMs = 250;
constexpr uint8_t SecondDrawer = 3; // waiters' modes from here on

DrawerResult OpenByFiscalPrinter(const PrinterRecord& printer) {
    DeviceLine line(PortOf(printer));
    if (!line.Open(Printer_Line(printer.Type))) return DrawerResult::NoAnswer;
    const auto driver = FiscalDriver::On(line, printer.Type);
    return driver && driver->OpenDrawer() == PrinterState::Ready ? DrawerResult::Done : DrawerResult::NoAnswer;
}

void OpenByReceiptPrinter(int drawer, uint8_t port) {
    DeviceLine line({PortKind::Local, port});
    if (!line.Open({.Baud = 19200})) return;
    const uint8_t pulse[] = {0x1B, 'p', static_cast<uint8_t>(drawer - 1), 0xFF, 0xFF};
    line.Write(pulse);
}

void OpenOwn(const WaiterRecord& waiter) { Drawer_OpenOrTell(waiter.DrawerMode < SecondDrawer ? 1 : 2); }

} // namespace

DrawerResult Drawer_Open(int drawer) {
    if (drawer != 1 && drawer != 2) return DrawerResult::NoSuchDrawer;
    const uint8_t port = drawer == 1 ? Setup().Drawer1Port : Setup().Drawer2Port;
    if (port == BoardOutput) {
        Board_PulseDrawer(drawer - 1, PulseMs);
        return DrawerResult::Done;
    }
    const auto fiscal = port == FiscalOnLan ? FiscalPrinterOn(PortKind::Lan) : FiscalPrinterOn(PortKind::Local, port);
    if (fiscal) return OpenByFiscalPrinter(*fiscal);
    if (port > 0 && port < BoardOutput) OpenByReceiptPrinter(drawer, port);
    return DrawerResult::Done;
}

bool Drawer_OpenOrTell(int drawer) {
    static constexpr Msg noReply{109, "NO reply from_|t"};
    const DrawerResult result = Drawer_Open(drawer);
    if (result == DrawerResult::NoAnswer) Tell(noReply, {Word("DK")});
    return result == DrawerResult::Done;
}

void Drawer_OpenOf(const WaiterRecord& waiter) {
    if (waiter.DrawerTerminal == 0 || waiter.DrawerTerminal == Setup().PosNumber) OpenOwn(waiter);
}

void Drawer_OpenForRefund(const WaiterRecord& waiter) {
    if (waiter.Manager)
        OpenOwn(waiter);
    else if (waiter.DrawerMode)
        Drawer_OpenOf(waiter);
}
