/*
 * Prints a small ticket with the date, the item and amount of a card payment on the bill, and the
 * card's credit.
 */
#include "data/bill/RowSearch.h"
#include "print/documents/SmallTickets.h"

#include "data/bill/Rows.h"
#include "data/system/Dictionary.h"
#include "print/documents/TicketLines.h"

bool CardSlip_Print(const TrackRecord& bill, uint8_t printer) {
    const int at = FindRowBack(bill, Payment_IsCard);
    // Without a card payment nothing is printed and the result is false.
    return at >= 0 && Ticket_Print(printer, [&](ReportOut& out) {
               const TrackRow& payment = bill.Row[at];
               Ticket_DateLine(out);
               Ticket_Pair(out, Stringx("CARD |5#", {payment.Item}), Stringx("|E", {payment.Amount}));
               Ticket_Pair(out, Dict_Text({Diz_Card, "Current residual"}), Stringx("|E", {payment.CardCredit}),
                           HighLine);
           });
}
