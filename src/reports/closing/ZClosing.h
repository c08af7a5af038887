// The end of a day, month or year: the report is printed, the books are closed, the figures begin anew. A power cut
// leaves the period open or closed: what follows the closing is finished by the next start.
#pragma once

#include "core/Stringx.h"
#include "data/system/SystemData.h"
#include "print/ports/Printing.h"

#include <optional>

enum class ZResult : uint8_t {
    Done,
    Declined,
    NotAllowed, // the day comes before the month, the month before the year
    NoPrinter,
    NoText,
    LastBillOpen,
    FiscalFailed, // the till must be started anew
    SalesWaiting  // closed bills are not in the books yet
};

struct ZOrder {
    uint16_t Operator; // whose sections are printed; 0: the first manager
    ReportPeriod Period = ReportPeriod::Day;
    bool Training = false, Journal = true;
    bool Prints = true; // else the report only goes into the archive
};

class ZClosing { // other tills wait while it lives
public:
    explicit ZClosing(const ZOrder&);
    ~ZClosing();
    ZClosing(const ZClosing&) = delete;
    ZClosing& operator=(const ZClosing&) = delete;

    ZResult Print();
    void EndText();  // on a fiscal printer, which closes no day of its own within a text
    ZResult Close(); // only after its print is done: what isn't on a report must not be cleared
    void Decline();  // in place of Close: the paper and the audit trail say so

    void Tell(ZResult) const; // what went wrong, also beside a closing that is done
    const PrintOutcome& Printed() const { return Paper; }
    uint16_t Operator() const { return Order.Operator; }
    std::string TakeMail() { return std::move(Mail); } // of what was closed, when no till waits any more

    static bool IsInTurn(ReportPeriod);
    static bool IsInTurnOrTell(ReportPeriod);
    static void FinishInterrupted(); // at start, before any sale is booked

private:
    ZResult Prepare();
    ZResult CloseBooks();
    void PrintEnd(bool isDone);

    ZOrder Order;
    uint32_t Number = 0;
    int32_t ReportedAt = 0;
    bool AreSalesClosed = true; // else a hotel or a printer is still at one, whose till may sign it any moment
    bool IsWritten = false, IsOnPaper = false;
    bool HasEnded = false;            // the paper says already that the period is closed
    std::optional<std::string> Image; // of the paper, for the archive
    std::string Mail;
    Stringx Obstacle; // a till's number
    PrintOutcome Paper;
    bool IsJournalStuck = false, JournalStays = false;
    const bool WasServingOff;
};
