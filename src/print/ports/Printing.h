// Finished texts on their way to the printers.
#pragma once

#include "print/documents/PrintResult.h"
#include "print/ports/PrinterStatus.h"
#include <functional>

#include <future>

struct PrintOutcome {
    PrintResult Result = PrintResult::Printed;
    PrinterState Why = PrinterState::Ready;
    Stringx Printer{}; // its name, when something is wrong with it

    Stringx Fault() const;   // for people: which printer, and why
    bool IsDoubtful() const; // the printer took it all, but whether it can be read only the paper tells
};

// With this question a long text goes out in parts, and the printer is waited for after each. Asked when it stays
// silent.
using GivesUp = std::function<bool()>;

// Waits for the printer's port, asks whether it is ready, prints. NotPrinted: what had not reached the printer by then
// is dropped, so whoever prints it again, there or elsewhere, gets it once. A text that went out whole counts as
// printed, also when the printer says nothing any more.
PrintOutcome Printer_Print(const PrinterRecord&, std::string_view text, int copies = 1, const GivesUp& = {});

// Tickets and reports may come out elsewhere: what it doesn't print, the one that stands in for it does.
PrintOutcome Printer_PrintOrStandIn(const PrinterRecord&, std::string_view text, const GivesUp& = {});

// Printer_Print on the printer's own thread, in the order of the calls: a slow printer keeps nobody waiting.
std::future<PrintOutcome> Printers_Queue(const PrinterRecord&, std::string text, int copies = 1);
void Printers_Stop(); // finishes what is being printed; what still waits is answered NotPrinted
