// A small print of its own: the shop's lines, what is written to Out(), the end of the paper. The printer's port is
// taken when all is written, so that nobody waits for it meanwhile.
#pragma once

#include "print/form/ReportOut.h"
#include "print/ports/Printing.h"

#include <memory>

struct TicketFrame {
    bool ShopLines = true; // logo, header and footer, as far as the printer's record asks for them
    uint8_t Spacing = 0;   // of lines; 0: the printer's own
    uint8_t Feed = 5;      // lines before the cut
    int Width = PaperText::NarrowPaper;
};

class Ticket {
public:
    static std::optional<Ticket> For(uint16_t printer, const TicketFrame& = {}); // nothing: none that prints texts

    ReportOut& Out() const { return *Form; }
    PaperText* Paper() const;                // for lines in several kinds of print; a fiscal printer has none
    PrintOutcome Print(const GivesUp& = {}); // once

private:
    Ticket(const PrinterRecord&, const TicketFrame&);

    PrinterRecord Printer;
    TicketFrame Frame;
    std::unique_ptr<ReportOut> Form;
};
