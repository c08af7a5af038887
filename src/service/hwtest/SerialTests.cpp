#include "core/board/Buzzer.h"
#include "core/ports/DllSerialPort.h"
#include "handheld/protocol/FrameLink.h"
#include "print/ports/PrinterStatus.h"
#include "service/Interval.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"
#include "service/hwtest/Printf.h"

namespace {

constexpr int LibraryPort = 4; // in the place of a COM number

// In the order of the sockets on the case
std::vector<int> PortsOfBoard() {
    switch (Board_GetType()) {
    case 6: return {1, LibraryPort, 2, 3};
    case 7:
    case 14:
    case 15:
    case 16:
    case 18: return {1, 2, 3};
    case 10:
    case 11:
    case 12: return {1, 3, 2};
    default: return {};
    }
}

using TestedPorts = std::vector<std::unique_ptr<_CCommDevice>>;

std::optional<TestedPorts> OpenTestedPorts(CDiagPage& page, const char* complaint) {
    TestedPorts ports;
    for (const int number : PortsOfBoard()) {
        if (number == LibraryPort)
            ports.push_back(std::make_unique<_CDllSerialPort>());
        else
            ports.push_back(std::make_unique<_CSerialPort>());
        if (ports.back()->Open(number == LibraryPort ? 1 : number)) continue;
        page.Print({complaint, {number}});
        CDiagPage::WaitTouch();
        return {};
    }
    return ports;
}

void CloseTestedPorts(CDiagPage& page, TestedPorts& ports) {
    page.Print("Closing Serial Ports, Please wait...");
    ports.clear();
    page.Print("Completed");
    page.ShowResults();
}

bool IsStartTouched(CDiagPage& page) {
    Stringx status = "Touch the Screen to Start the Test, Waiting for touch pressure...";
    for (const Interval patience(20000); !patience.HasPassed(); status += ".") {
        page.PrintStatus(status);
        if (CDiagPage::WaitTouch(500)) return true;
    }
    page.PrintStatus(status + "TIMEOUT");
    return false;
}

bool EchoesFrames(_CCommDevice& port) {
    constexpr std::array<uint8_t, 10> frame{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    port.Configure({.Baud = 38400});
    port.PurgeRx();
    for (int exchange = 0; exchange < 10; exchange++) {
        std::array<uint8_t, 10> echo{};
        if (!port.Write(frame) || !CDiagPage::WaitUntil(10000, 20, [&] { return port.RxCount() >= echo.size(); }))
            return false;
        port.Read(echo);
        if (echo != frame) return false;
    }
    return true;
}

bool IsMakersPrinter(_CCommDevice& port) {
    constexpr uint8_t probe[] = {0x1B, 's', 2};
    port.Configure({.Baud = 19200});
    port.Write(probe);
    CDiagPage::Pause(500);
    char reply[50] = {};
    port.Read(RoomOf(reply));
    port.PurgeRx();
    return std::string_view(reply + 2, 7) == "Quendal";
}

// Empty: there is none.
Stringx AccessPointLine(int number, int place) {
    const auto info = _CHxuSerialLink().Open(number);
    if (!info || info->size() < 16) return ""; // a loopback plug gives the question back
    const uint8_t* id = &(*info)[6];
    const char* state =
        (*info)[15] == 'c' ? ", INFO: BT Access Point" : ". BAD BXG, it will be disabled, INFO: Firmware";
    return Printf("Quendal BXG Found on COM port: %d %s Rel. = %.6s #%02X%02X%02X%02X%02X%02X", place, state,
                  reinterpret_cast<const char*>(info->data()), id[0], id[1], id[2], id[3], id[4], id[5]);
}

bool IsFiscalPrinter(int number) {
    DeviceLine line({PortKind::Local, static_cast<uint8_t>(number)});
    return line.DeskFile().empty() && line.Open(Printer_Line(PrinterType::FiscalA)) &&
           Printer_ProbeStatus(line, PrinterType::FiscalA, 500) == PrinterState::Ready;
}

Stringx DeviceOnPort(_CCommDevice& port, int number, int place) {
    if (IsMakersPrinter(port)) return {"Quendal Vardo Found on COM port: |i", {place}};
    if (number == LibraryPort) return "";
    port.Close(); // the drivers open it by themselves
    Stringx line = AccessPointLine(number, place);
    if (line.IsEmpty() && IsFiscalPrinter(number)) line = {"Quendal ECR Printer Found on COM port: |i", {place}};
    port.Open(number);
    return line;
}

// A display says nothing: the technician looks at it.
void GreetDisplay(_CCommDevice& port) {
    port.Configure({.Baud = 9600});
    for (const std::string_view text :
         {"+---QUENDAL TEST---+", "\x1BQA+---QUENDAL TEST---+", "\x1BQB+-CUSTOMER DISPLAY-+"}) {
        port.Write(TextBytes(text));
        CDiagPage::Pause(200);
    }
}

} // namespace

void HwTest_SerialLoopback() {
    CDiagPage page;
    auto ports = OpenTestedPorts(page, "Check Serial Ports Error #|i!");
    if (!ports) return;
    page.Print("Please check that all Serial Port Loopback plugs are connected");
    const bool starts = IsStartTouched(page);
    Buzzer_Beep(0, starts ? 200 : 500);
    page.Print(starts ? "Executing test, please wait..." : "TEST Skipped");
    if (starts) {
        std::vector<int> failed;
        for (int i = 0; i < std::ssize(*ports); i++)
            if (!EchoesFrames(*(*ports)[i])) failed.push_back(i + 1);
        page.Print(failed.empty() ? "Serial Ports test completed SUCCESSFULLY"
                                  : "Serial Ports test completed with errors:");
        for (const int place : failed) page.Print({"Error on serial port n\xB0: |i  ", {place}});
    }
    CloseTestedPorts(page, *ports);
}

void HwTest_SerialSearch() {
    CDiagPage page(18);
    page.Print("Searching for devices...");
    auto ports = OpenTestedPorts(page, "Check Serial Ports Error |i!");
    if (!ports) return;
    int found = 0;
    for (int i = 0; i < std::ssize(*ports); i++) {
        _CCommDevice& port = *(*ports)[i];
        const Stringx device = DeviceOnPort(port, PortsOfBoard()[i], i + 1);
        if (device.IsEmpty()) {
            GreetDisplay(port);
            continue;
        }
        page.Print(device);
        found++;
    }
    page.Print({found ? "Found |i Devices" : "NO DEVICES FOUND!", {found}});
    CloseTestedPorts(page, *ports);
}
