/*
 * Builds the lines shared by single tickets and runs the whole course of printing one.
 * Ticket_Print opens a ticket, has the caller's function fill it, and prints it; the date and
 * operator lines go through Ticket_Pair, which sets two texts at the edges.
 */
#include "print/documents/TicketLines.h"

#include "core/DateTime.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "print/PrintMessages.h"

void Ticket_Pair(ReportOut& out, const Stringx& left, const Stringx& right, const LineStyle& style) {
    // Double-width characters take two columns on a printer, so half as many fit.
    const int width = out.Is(ReportForm::Printer) && style.Mode & DoubleWidth ? out.Width() / 2 : out.Width();
    std::string line(left.View());
    // With 42 columns and 5 characters on the right, the left is cut or padded to 36, then a space
    // follows.
    line.resize(std::max(width - right.Length() - 1, 0), ' ');
    out.Line(line + ' ' + std::string(right.View()), style);
}

void Ticket_DateLine(ReportOut& out) {
    const DateText now = Date_NowText();
    Ticket_Pair(out, now.Date, now.Time);
}

void Ticket_OperatorLine(ReportOut& out, uint16_t number) {
    CWaiterCursor waiter;
    waiter.Read(number);
    Ticket_Pair(out, Stringx("|3# |t", {number, waiter.Name}), Stringx("Pos #|2#", {Setup().PosNumber}), HighLine);
}

bool Ticket_Print(uint16_t printer, const std::function<void(ReportOut&)>& content) {
    auto ticket = Ticket::For(printer);
    // Without a ticket, content is never called.
    if (!ticket) return false;
    content(ticket->Out());
    return Print_TellDoubt(ticket->Print());
}
