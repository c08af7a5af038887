/*
 * Finds out a printer's state by sending short questions down an open line and reading one byte of
 * bits for each. Ask does a single exchange and sorts out a lost line, silence and nonsense;
 * StateOf and Printer_EndStatus read the bits only after it has said Ready. Fiscal types are asked
 * through their own driver instead. Printer_CheckReady is the whole path for a caller without a
 * line: it opens the port with the settings of the type, then probes.
 */
#include "print/ports/PrinterStatus.h"
#include "print/fiscal/FiscalDriver.h"

namespace {

constexpr int UsualTime = 1500;

enum class Request : uint8_t { Printer = 1, Cause, Error, Paper };
enum Answers : uint8_t {
    IsOffLine = 0x08,
    IsCoverOpen = 0x04,
    IsStopped = 0x20,
    IsMarkError = 0x04,
    IsLow = 0x0C,
    IsOut = 0x60
};

// Answers Ready and the answer's bits, or what is wrong with the line.
PrinterState Ask(DeviceLine& line, Request request, int ms, uint8_t& bits) {
    // Comes before the question, so that bytes left from earlier are not taken for its answer.
    line.Purge();
    const uint8_t question[] = {0x10, 0x04, static_cast<uint8_t>(request)};
    if (!line.Write(question)) return PrinterState::LineLost;
    if (line.Read({&bits, 1}, ms) == 0) return line.IsDead() ? PrinterState::LineLost : PrinterState::NoAnswer;
    // Four bits are fixed in a proper answer: of 0x93, exactly 0x12 must be set. 0x1A passes and
    // carries IsOffLine, while 0x00 is a BadAnswer.
    return (bits & 0x93) == 0x12 ? PrinterState::Ready : PrinterState::BadAnswer;
}

// Called when the printer has already said that it is off-line, so a failed second question still
// gives OffLine. Missing paper goes before an open cover when both bits are set.
PrinterState CauseOfStop(DeviceLine& line, int ms) {
    uint8_t bits;
    if (Ask(line, Request::Cause, ms, bits) != PrinterState::Ready) return PrinterState::OffLine;
    if (bits & IsStopped) return PrinterState::PaperEnd;
    return bits & IsCoverOpen ? PrinterState::CoverOpen : PrinterState::OffLine;
}

PrinterState StateOf(DeviceLine& line, int ms) {
    uint8_t bits;
    const PrinterState answer = Ask(line, Request::Printer, ms, bits);
    return answer == PrinterState::Ready && bits & IsOffLine ? CauseOfStop(line, ms) : answer;
}

} // namespace

const char* PrinterState_Text(PrinterState state) {
    switch (state) {
    case PrinterState::Ready: return "ready";
    case PrinterState::PaperLow: return "paper low";
    case PrinterState::PaperEnd: return "no paper";
    case PrinterState::MarkError: return "mark not found";
    case PrinterState::CoverOpen: return "cover open";
    case PrinterState::OffLine: return "off-line";
    case PrinterState::NoAnswer: return "no answer";
    case PrinterState::BadAnswer: return "wrong answer";
    case PrinterState::NotConnected: return "not connected";
    case PrinterState::LineLost: return "connection lost";
    case PrinterState::ClosureDue: return "daily closure due";
    case PrinterState::Unfinished: return "stopped within a receipt";
    case PrinterState::Refused: return "refused";
    case PrinterState::Unknown: return "not supported";
    }
    // Reached only by a value outside the enum.
    return "";
}

LineSettings Printer_Line(PrinterType type) {
    switch (type) {
    case PrinterType::FiscalA: return {.Baud = 19200, .Check = Parity::Odd, .DataBits = 7};
    case PrinterType::FiscalB: return {.Baud = 115200, .Check = Parity::Odd, .DataBits = 7};
    case PrinterType::Signer: return {.Baud = 38400};
    default: return {.Baud = 19200};
    }
}

// A TimeOut of 0 in the record stands for the usual 1500 ms.
int Printer_Patience(const PrinterRecord& printer) { return printer.TimeOut ? printer.TimeOut : UsualTime; }

PrinterState Printer_ProbeStatus(DeviceLine& line, PrinterType type, int ms) {
    if (const auto driver = FiscalDriver::On(line, type)) return driver->Status(ms);
    return StateOf(line, ms);
}

// Asks for errors, then paper, then the general state, and the first trouble found ends it. Each
// question may wait the full ms, and an off-line printer gets a fourth one for the cause.
PrinterState Printer_EndStatus(DeviceLine& line, int ms) {
    uint8_t bits;
    PrinterState answer = Ask(line, Request::Error, ms, bits);
    if (answer != PrinterState::Ready) return answer;
    // IsMarkError and IsCoverOpen are the same bit, 0x04. Which one it means depends on the
    // question just asked.
    if (bits & IsMarkError) return PrinterState::MarkError;
    answer = Ask(line, Request::Paper, ms, bits);
    if (answer != PrinterState::Ready) return answer;
    // Either bit of a mask is enough. 0x1E has bits of IsLow only and gives PaperLow; 0x7E has
    // those of IsOut too, and the end of the paper is tested first.
    if (bits & IsOut) return PrinterState::PaperEnd;
    const PrinterState paper = bits & IsLow ? PrinterState::PaperLow : PrinterState::Ready;
    answer = StateOf(line, ms); // somebody may have opened it meanwhile
    return answer == PrinterState::Ready ? paper : answer;
}

PrinterState Printer_CheckReady(const PrinterRecord& printer) {
    DeviceLine line(PortOf(printer));
    if (!line.Open(Printer_Line(printer.Type))) return PrinterState::NotConnected;
    return Printer_ProbeStatus(line, printer.Type, Printer_Patience(printer));
}
