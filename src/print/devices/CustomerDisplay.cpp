#include "print/devices/CustomerDisplay.h"

#include "core/DateTime.h"
#include "core/board/BoardDevices.h"
#include "core/sync/Worker.h"
#include "data/records/Texts.h"
#include "data/system/SetupRecord.h"
#include "platform/BoardTraits.h"
#include "print/devices/SettingPort.h"
#include "print/devices/SpiDisplay.h"
#include "print/fiscal/FiscalDriver.h"

namespace {

constexpr uint16_t Columns = 20;
constexpr int BetweenLinesMs = 50;

struct Lines {
    Stringx First, Second;
    bool operator==(const Lines&) const = default;
};

class DisplayThread {
public:
    void Show(Lines lines) {
        {
            const Held held(Guard);
            Wanted = std::move(lines);
        }
        Thread.Wake();
    }
    void Forget() {
        const Held held(Guard);
        Shown.reset();
    }

private:
    void Send() {
        Lines lines;
        {
            const Held held(Guard);
            if (!Wanted || Wanted == Shown) return;
            lines = *Wanted;
        }
        const bool sent = CustDisplay_WriteLines(lines.First, lines.Second);
        const Held held(Guard);
        Shown = sent ? std::optional(lines) : std::nullopt;
    }

    Lock Guard;
    std::optional<Lines> Wanted, Shown;
    Worker Thread{[this] { Send(); }};
};

struct {
    Lock Guard;
    std::shared_ptr<DisplayThread> Thread;
} Display;

std::shared_ptr<DisplayThread> TheDisplay() {
    const Held held(Display.Guard);
    if (!Display.Thread) Display.Thread = std::make_shared<DisplayThread>();
    return Display.Thread;
}

std::string Padded(const Stringx& line) {
    std::string text(line.View().substr(0, Columns));
    text.resize(Columns, ' ');
    return text;
}

bool WriteToPort(uint8_t port, const std::string& first, const std::string& second) {
    DeviceLine line({PortKind::Local, port});
    if (!line.Open({.Baud = 9600}) || !line.Write("\x1BQA" + first)) return false;
    Thread_Sleep(BetweenLinesMs);
    return line.Write("\x1BQB" + second);
}

bool WriteToPrinter(const PrinterRecord& printer, const std::string& first, const std::string& second) {
    DeviceLine line(PortOf(printer));
    const auto driver = line.Open(Printer_Line(printer.Type)) ? FiscalDriver::On(line, printer.Type) : nullptr;
    return driver && driver->Display(first, second) == PrinterState::Ready;
}

} // namespace

bool CustomerDisplay_ShowsSales() {
    return Setup().CustomerDisplayPort != 0 && Setup().CustomerDisplayMode != DisplayedOn::Nothing;
}

void CustomerDisplay_ShowLines(const Stringx& line1, const Stringx& line2) { TheDisplay()->Show({line1, line2}); }

void CustomerDisplay_ShowIdle() {
    HeaderFooterRecord header;
    const Stringx name = Table_Read(1, header) ? Text(header.Text) : Stringx("");
    const DateText now = Date_NowText();
    CustomerDisplay_ShowLines(Stringx("|20J", {name}), Stringx("|10a |5a", {now.Date, now.Time}));
}

void CustDisplay_Invalidate() { TheDisplay()->Forget(); }

void CustomerDisplay_Stop() {
    std::shared_ptr<DisplayThread> stopped;
    const Held held(Display.Guard);
    stopped.swap(Display.Thread);
}

bool CustDisplay_WriteLines(const Stringx& line1, const Stringx& line2) {
    const std::string first = Padded(line1), second = Padded(line2);
    const bool onBoard = Board().OwnDisplay && TheBoard().ShowText(first, second);
    const uint8_t port = Setup().CustomerDisplayPort;
    if (port == 0) return onBoard;
    if (port == SpiDisplayPort && Board().IsSecond) return SpiDisplay_Show(line1, line2);
    const auto printer = FiscalPrinterOn(PortKind::Local, port);
    return (printer ? WriteToPrinter(*printer, first, second) : WriteToPort(port, first, second)) || onBoard;
}
