/*
 * Brings finished texts to the printers, either at once on the caller's thread or through a queue
 * with one thread for each port. Both ways end in Printer_Print, which lets Print do the work and
 * adds the printer's name and a trace when the state is not Ready. Print opens the line, probes
 * it, sends the text whole, in parts or through a fiscal driver, and then asks how it ended.
 * Result says whether to print again and Why says what was wrong, so a text can be Printed and
 * still have a fault.
 */
#include "print/ports/Printing.h"
#include "core/Trace.h"
#include "core/sync/Worker.h"
#include "data/system/Dictionary.h"
#include "print/fiscal/FiscalDriver.h"
#include "print/ports/PrinterCommand.h"
#include "print/ports/PrinterTable.h"

namespace {

constexpr int BitsOnLine = 10; // a byte with its start and stop bit

PrintOutcome OutcomeOf(PrinterState end) {
    switch (end) {
    case PrinterState::PaperLow: return {PrintResult::PaperLow, end};
    case PrinterState::PaperEnd: return {PrintResult::PaperEnd, end};
    case PrinterState::MarkError: return {PrintResult::MarkNotFound, end};
    // Any other state keeps the result Printed, as the text has gone out. The state goes along,
    // and IsDoubtful picks it up from there.
    default: return {PrintResult::Printed, end};
    }
}

// Fiscal printers take any text line by line. One that they refuse is missing, the rest is still printed; one that has
// fallen silent, as at the end of its paper, would be waited for at each line.
PrintOutcome PrintLines(FiscalDriver& printer, std::string_view text) {
    const PrinterState begun = printer.BeginText();
    if (begun != PrinterState::Ready) return {PrintResult::NotPrinted, begun};
    while (!text.empty()) {
        // The last line may lack its line break. "A\r\nB" gives A and removes 3 characters, then
        // finds no break and takes B up to the end; the second min keeps the removal within the
        // text.
        const size_t end = std::min(text.find("\r\n"), text.size());
        const PrinterState state = printer.TextLine(FiscalStyle::Line, text.substr(0, end));
        if (state == PrinterState::NoAnswer || state == PrinterState::LineLost) return {PrintResult::Printed, state};
        text.remove_prefix(std::min(end + 2, text.size()));
    }
    return {PrintResult::Printed, printer.EndText()};
}

// Gives the last part, which fits the printer's memory. Nothing: the operator has given up.
std::optional<std::string_view> WriteFirstParts(DeviceLine& line, PrinterType type, std::string_view text,
                                                const GivesUp& givesUp) {
    constexpr int attempts = 4, patienceMs = 2816;
    const size_t room = type == PrinterType::Maker ? 3072 : 9261;
    // A part ends at the first line break at or behind room, so no line is torn and a part may be
    // a little longer than room. For Maker, 5000 bytes with a break at 3100 go out as 3102, and
    // 1898 are left for the caller to send.
    for (size_t end; (end = text.find("\r\n", room)) != text.npos;) {
        if (!line.Write(text.substr(0, end + 2))) return {};
        text.remove_prefix(end + 2);
        // The operator is asked after every fourth failed probe. When each waits out its 2816 ms,
        // that is after about 11 seconds of silence; a no starts another round.
        for (int tried = 1; Printer_ProbeStatus(line, type, patienceMs) != PrinterState::Ready; tried++)
            if (tried % attempts == 0 && line.Ask(givesUp)) return {};
    }
    return text;
}

PrintOutcome Print(const PrinterRecord& printer, std::string_view text, int copies, const GivesUp& givesUp) {
    const LineSettings settings = Printer_Line(printer.Type);
    DeviceLine line(PortOf(printer));
    if (!line.Open(settings)) return {PrintResult::NotPrinted, PrinterState::NotConnected};
    // With NoCheck nothing is asked before, between or after the texts, since such a printer would
    // fail each question.
    if (!printer.NoCheck) {
        const PrinterState state = Printer_ProbeStatus(line, printer.Type, Printer_Patience(printer));
        if (state != PrinterState::Ready) return {PrintResult::NotPrinted, state};
    }
    if (const auto fiscal = FiscalDriver::On(line, printer.Type)) return PrintLines(*fiscal, text);
    if (givesUp && !printer.NoCheck) {
        const auto rest = WriteFirstParts(line, printer.Type, text, givesUp);
        if (!rest) return {PrintResult::NotPrinted, PrinterState::NoAnswer};
        text = *rest;
    }
    for (int copy = 0; copy < copies; copy++) {
        if (line.Write(text)) continue;
        const PrinterState why = line.IsDead() ? PrinterState::LineLost : PrinterState::OffLine;
        // When the first copy fails, the text may be printed again elsewhere. After that one copy
        // is out, so the result is Printed and only Why tells of the rest.
        return {copy == 0 ? PrintResult::NotPrinted : PrintResult::Printed, why};
    }
    if (printer.NoCheck) return {PrintResult::Printed};
    // The question stands behind the text, so the answer comes when all of that has gone down the line.
    const int onLine = static_cast<int>(text.size()) * copies * BitsOnLine * 1000 / settings.Baud;
    return OutcomeOf(Printer_EndStatus(line, Printer_Patience(printer) + onLine));
}

// Owns its record and text, because the caller may be gone when its turn comes. Done is answered
// by PrintAll, or by the destructor of PrinterThread for a job that never started.
struct PrintJob {
    PrinterRecord Printer;
    std::string Text;
    int Copies;
    std::promise<PrintOutcome> Done;
};

class PrinterThread {
public:
    ~PrinterThread() {
        // The order matters: Stopping makes Next give out no more jobs, then the running one is
        // waited for. Only after that can Jobs be read without the lock.
        Stopping = true;
        Runner.Stop(Forever);
        for (PrintJob& job : Jobs) job.Done.set_value({PrintResult::NotPrinted, PrinterState::NotConnected});
    }

    std::future<PrintOutcome> Add(PrintJob job) {
        // The future has to be taken before the job moves into the list, where the thread may
        // finish and destroy it at once.
        auto done = job.Done.get_future();
        {
            const Held held(Guard);
            Jobs.push_back(std::move(job));
        }
        Runner.Wake();
        // The caller then prints the queue itself and waits for as long as that takes.
        if (!Runner.IsRunning()) PrintAll(); // no thread could be started
        return done;
    }

private:
    std::optional<PrintJob> Next() {
        // Held just while a job is taken out. Printing goes on without it, so Add can queue more
        // meanwhile.
        const Held held(Guard);
        if (Stopping || Jobs.empty()) return std::nullopt;
        PrintJob job = std::move(Jobs.front());
        Jobs.pop_front();
        return job;
    }
    void PrintAll() {
        while (auto job = Next()) job->Done.set_value(Printer_Print(job->Printer, job->Text, job->Copies));
    }

    Lock Guard;
    std::list<PrintJob> Jobs;
    std::atomic<bool> Stopping = false;
    // Stays the last member: it is built after the lock, list and flag that its function uses, and
    // destroyed before them.
    Worker Runner{[this] { PrintAll(); }};
};

Lock ThreadsGuard;
// Records with the same port share one thread, which keeps their texts in order. Elements of a map
// don't move, and the Runner relies on that because it holds a pointer to its PrinterThread.
std::map<DevicePort, PrinterThread> Threads;

} // namespace

Stringx PrintOutcome::Fault() const {
    if (Why == PrinterState::Ready) return Printer;
    const Stringx why = Dict_Text({Dizionario, PrinterState_Text(Why)});
    return Printer.IsEmpty() ? why : Stringx("|t: |t", {Printer, why});
}

bool PrintOutcome::IsDoubtful() const {
    return WasPrinted(Result) && Why != PrinterState::Ready && Why != PrinterState::PaperLow;
}

PrintOutcome Printer_Print(const PrinterRecord& printer, std::string_view text, int copies, const GivesUp& givesUp) {
    PrintOutcome outcome = Print(printer, text, copies, givesUp);
    if (outcome.Why == PrinterState::Ready) return outcome;
    outcome.Printer = Printer_DeviceName(printer);
    Trace(TraceClass::Printer, TraceLevel::Error, "Printer_Print", "%s: %s",
          {outcome.Printer, PrinterState_Text(outcome.Why)});
    return outcome;
}

PrintOutcome Printer_PrintOrStandIn(const PrinterRecord& printer, std::string_view text, const GivesUp& givesUp) {
    bool isGivenUp = false; // then a part of it is on paper
    const auto ask = [&] { return isGivenUp = givesUp(); };
    // An empty question must stay empty, because Print sends the text in parts as soon as it gets
    // one. Wrapping it regardless would also call a function that isn't there.
    const PrintOutcome outcome = Printer_Print(printer, text, 1, givesUp ? GivesUp(ask) : GivesUp());
    CPrinterCursor standIn;
    if (outcome.Result != PrintResult::NotPrinted || isGivenUp || !standIn.Read(printer.BackupPrinter)) return outcome;
    // Reset serves as a test here. File, Pdf and the fiscal types give an empty string for it, and
    // the command bytes inside the finished text would be of no use to them.
    const bool takesCommands = !Printer_BuildCommand(standIn.Record.Type, PrinterCommand::Reset).empty(); // of the text
    return takesCommands && standIn.Record.IsConnected() ? Printer_Print(standIn.Record, text, 1, givesUp) : outcome;
}

std::future<PrintOutcome> Printers_Queue(const PrinterRecord& printer, std::string text, int copies) {
    const Held held(ThreadsGuard);
    return Threads[PortOf(printer)].Add({printer, std::move(text), copies, {}});
}

void Printers_Stop() {
    // Held until every thread has ended its current job, so Printers_Queue can't start a new one
    // for the same port meanwhile.
    const Held held(ThreadsGuard);
    Threads.clear();
}
