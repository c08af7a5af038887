/*
 * Prints the day's summary as a ticket: the date, the waiter if one is given, then pairs of a word
 * and a figure. The callback only fills the output; what Ticket_Print returns is the result.
 */
#include "reports/stats/TrueReportSummary.h"

#include "data/system/Dictionary.h"
#include "print/documents/TicketLines.h"

bool Print_TracksSummary(const TrueReportSummary& summary, uint8_t printer, uint16_t waiter) {
    return Ticket_Print(printer, [&](ReportOut& out) {
        const auto amount = [](int32_t value) { return Stringx("|E", {value}); };
        const auto count = [](int32_t value) { return Stringx(value); };
        Ticket_DateLine(out);
        // 0, the default, stands for no waiter.
        if (waiter != 0) Ticket_OperatorLine(out, waiter);
        out.Rule();
        Ticket_Pair(out, Word("Paid."), amount(summary.Taken), HighLine);
        Ticket_Pair(out, Word("Not Paid"), amount(summary.OnOpenBills));
        Ticket_Pair(out, Word("Void/refund"), amount(summary.Voided));
        Ticket_Pair(out, Word("Cover      "), count(summary.CoversPaid));
        Ticket_Pair(out, Word("Cover Not Finalized"), count(summary.OpenCovers));
        Ticket_Pair(out, Word("Open bills"), count(summary.OpenBills));
    });
}
