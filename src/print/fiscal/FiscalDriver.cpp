/*
 * Translates the common FiscalDriver calls into the order strings of particular devices.
 * FiscalDriver::On picks the class for a printer type, and each class sends its orders through its
 * own FiscalFrames, returning the state that comes back. Text is fitted to the device's columns
 * before it goes into an order. Calls that a class does not override keep the answers of the base
 * class.
 */
#include "print/fiscal/FiscalDriver.h"
#include "core/Stringx.h"
#include "print/fiscal/FiscalFrame.h"
#include "print/fiscal/SimulatedFiscal.h"

namespace {

constexpr int OrderTime = 5000, TextEndTime = 10000, ClosureTime = 60000;

// As wide as the paper, and nothing in it that the device could take for a command.
std::string Fitted(std::string_view text, size_t columns, char last) {
    // Cut, cleaned and padded, a line has exactly the given number of columns, so the order has a
    // fixed length.
    std::string line(text.substr(0, columns));
    std::replace_if(
        line.begin(), line.end(), [last](char c) { return c < ' ' || c > last; }, ' ');
    // Bytes from 128 up have become blanks too, whether char is signed or not: they are either
    // below the space or above last.
    line.resize(columns, ' ');
    return line;
}

std::string Expanded(const char* form, Args args) { return std::string(Stringx(form, args).View()); }

class FiscalA : public FiscalDriver {
public:
    explicit FiscalA(DeviceLine& line) : Printer(line) {}

    PrinterState Status(int ms) override { return Printer.Enquire(ms); }
    PrinterState BeginText() override { return Printer.Send("040011", OrderTime); }
    PrinterState TextLine(FiscalStyle style, std::string_view text) override {
        // Indexed by FiscalStyle, so the order must follow that enum; Title and LargeTitle share a
        // digit here.
        constexpr char Styles[] = {'1', '2', '4', '4', '0'};
        return Printer.Send(std::string("04003") + Styles[static_cast<int>(style)] + Fitted(text, 32, '}'), OrderTime);
    }
    PrinterState EndText() override { return Printer.Send("04004", OrderTime); }
    PrinterState SetClock(const DateTime7& now) override {
        // Hour and minute come first for this device: 09:05 on 14 March 2025 is sent as
        // 020010905140325. The unary plus turns a narrow field into an int for the form.
        return Printer.Send(
            Expanded("02001|2#|2#|2#|2#|2#", {+now.Hour, +now.Minute, +now.Day, +now.Month, now.Year % 100}),
            OrderTime);
    }

private:
    FiscalFrames Printer;
};

class CVardoFiscal : public FiscalDriver {
public:
    explicit CVardoFiscal(DeviceLine& line) : Printer(line) {}

    PrinterState Status(int ms) override { return Printer.Enquire(ms); }
    // This device needs an order before a report's first text, where the base class just answers
    // Ready.
    PrinterState BeginReport() override { return Printer.Send("114900", TextEndTime); }
    PrinterState BeginText() override { return Printer.Send("106301", OrderTime); }
    PrinterState TextLine(FiscalStyle style, std::string_view text) override {
        // One digit for each FiscalStyle in the enum's order; Bare is printed like Line.
        const char digit = "12341"[static_cast<int>(style)];
        return Printer.Send(std::string("106401") + digit + Fitted(text, 40, '~'), OrderTime);
    }
    PrinterState EndText() override { return Printer.Send("106501", TextEndTime); }

    PrinterState ReadReceiptNumber(uint32_t& number) override { return ReadNumber("107000", 4, number); }
    PrinterState ReadInvoiceNumber(uint32_t& number) override { return ReadNumber("108401", 5, number); }
    // The device takes number and letters in one order, so the present ones are read first and the
    // letters sent back unchanged. Number 42 goes out as 4025, 00042 and the 14 letters.
    PrinterState SetInvoiceNumber(uint32_t number) override {
        std::string now; // five digits, then 14 letters that stay as they are
        const PrinterState state = Printer.Send("4225", OrderTime, &now);
        if (state != PrinterState::Ready) return state;
        // An answer of another length would put wrong letters into the device, so nothing is
        // written.
        if (now.size() != 19) return PrinterState::BadAnswer;
        return Printer.Send(Expanded("4025|5#", {number}) + now.substr(5), OrderTime);
    }

    PrinterState SetClock(const DateTime7& now) override {
        // The date comes first here, unlike in FiscalA: the same moment is sent as 40011403250905.
        return Printer.Send(
            Expanded("4001|2#|2#|2#|2#|2#", {+now.Day, +now.Month, now.Year % 100, +now.Hour, +now.Minute}), OrderTime);
    }
    PrinterState DailyClosure() override { return Printer.Send("300101", ClosureTime); }

private:
    // Sets number only when it answers Ready; on any other state the caller's value is unchanged.
    PrinterState ReadNumber(std::string_view order, size_t digits, uint32_t& number) {
        std::string text;
        const PrinterState state = Printer.Send(order, OrderTime, &text);
        if (state != PrinterState::Ready) return state;
        // The exact length and the digits are checked before the conversion, so stoul cannot
        // throw, and four or five digits fit the result.
        if (text.size() != digits || text.find_first_not_of("0123456789") != std::string::npos)
            return PrinterState::BadAnswer;
        number = static_cast<uint32_t>(std::stoul(text));
        return PrinterState::Ready;
    }

    FiscalFrames Printer;
};

class GreekSigner : public FiscalDriver {
public:
    explicit GreekSigner(DeviceLine& line) : Signer(line) {}

    PrinterState Status(int ms) override { return Signer.Enquire(ms); }
    PrinterState SetClock(const DateTime7&) override { return Signer.SendPlain("*2;^hC;*3;", OrderTime); }

private:
    FiscalFrames Signer;
};

} // namespace

std::unique_ptr<FiscalDriver> FiscalDriver::On(DeviceLine& line, PrinterType type) {
    // Checked before the desk file, so that a printer of another type gets null even on a line
    // that has one.
    if (type != PrinterType::FiscalA && type != PrinterType::FiscalB && type != PrinterType::Signer) return nullptr;
    // A line with a desk file gets the simulation, whichever of the three types it has.
    if (const std::string file = line.DeskFile(); !file.empty()) return std::make_unique<SimulatedFiscal>(file);
    if (type == PrinterType::FiscalA) return std::make_unique<FiscalA>(line);
    if (type == PrinterType::FiscalB) return std::make_unique<CVardoFiscal>(line);
    return std::make_unique<GreekSigner>(line);
}
