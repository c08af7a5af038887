// A small print of its own: the shop's lines, what is written to Out(), the end of the paper. The printer's port is
// taken when all is written, so that nobody waits for it meanwhile.
#pragma once

#include "print/form/ReportOut.h"
#include "print/ports/Printing.h"

#include <memory>

class Ticket {
public:
    static std::optional<Ticket> For(uint16_t printer); // nothing: there is no such printer, or it prints no texts

    ReportOut& Out() const { return *Form; }
    PrintOutcome Print(); // once

private:
    explicit Ticket(const PrinterRecord&);

    PrinterRecord Printer;
    std::unique_ptr<ReportOut> Form;
};
