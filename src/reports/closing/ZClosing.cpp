/*
 * Closes a report period: checks that it may be closed, writes and prints the report, then closes
 * the fiscal files and clears the figures. A ZClosing holds off sales for as long as it lives.
 * Print comes first when a report is wanted, and then Close or Decline; Close alone does the
 * checks itself. CloseBooks leaves a note on disk before anything is cleared, and
 * FinishInterrupted picks it up at a later start. Number, ReportedAt, Paper and the image pass
 * from one step to the next in the object.
 */
#include "reports/closing/ZClosing.h"

#include "core/file/File.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/GenericData.h"
#include "link/Requests.h"
#include "link/ServerLink.h"
#include "platform/Trouble.h"
#include "print/PrintMessages.h"
#include "reports/Hooks.h"
#include "reports/ReportMessages.h"
#include "reports/archive/ReportArchive.h"
#include "reports/archive/ReportMail.h"
#include "reports/closing/ZClearing.h"
#include "reports/run/ReportPrinter.h"
#include "reports/run/ReportRun.h"
#include "reports/stats/StatUpkeep.h"

namespace {

// Gives 0 when no waiter is a manager.
uint16_t FirstManager() {
    for (const auto& waiter : Table<WaiterRecord>())
        if (waiter.Record.Manager) return waiter.Number;
    return 0;
}

SectionChoice SectionsOf(const ZOrder& order) {
    CWaiterCursor waiter;
    SectionChoice sections = waiter.Read(order.Operator) ? SectionChoice_Of(waiter.Record.ReportMask) : SectionChoice();
    if (!order.Prints) sections.set(FinancialSlot); // nobody has looked at it
    return sections;
}

ReportContext RunOf(const ZOrder& order) {
    ReportContext run(CSetupList::Of(order.Training), order.Period, ReportKind::Closing);
    run.Operator = order.Operator;
    return run;
}

const Msg& WhatComesBefore(ReportPeriod period) {
    if (period == ReportPeriod::Year) return ReportSays::NeedsMonthlyZ;
    const bool isClosed = SystemData_Get().AutoZNotice == ZNotice::Month; // no day that he closes would open it again
    return isClosed ? ReportSays::ClosedByItself : ReportSays::NeedsDailyZ;
}

// The fiscal files say that the till is not to sell; the next start looks at all of it.
ZResult Blocked() {
    // Prepare refuses to close anything while this state stands.
    SystemData_SetStateAndSave(FiscalFault::Archive);
    return ZResult::FiscalFailed;
}

ZResult CloseFiscalPeriod(const ZRun& run) {
    switch (NF525_ClosePeriod(run.Period, run.Number, run.Operator)) {
    case Closure::Done: return ZResult::Done;
    // The note stays here, unlike below: should the period prove closed at the next start,
    // FinishInterrupted can go on from it.
    case Closure::NoArchive: return Blocked();
    case Closure::NeedsDay: ZRun_Forget(); return ZResult::NotAllowed;
    case Closure::Refused: ZRun_Forget(); return Blocked();
    }
    // An answer outside the known ones counts as a failure.
    return Blocked();
}

} // namespace

// Keeps the former ServingOff while setting it, and the destructor puts that back instead of a
// plain false, so serving that was off before stays off.
ZClosing::ZClosing(const ZOrder& order) : Order(order), WasServingOff(std::exchange(SystemData.ServingOff, true)) {
    if (Order.Operator == 0) Order.Operator = FirstManager();
    // Without its own server nobody sells: the day can be closed all the same.
    if (Till_IsServer()) AreSalesClosed = PosLink_SetZReportState(true) || !Server().IsConnected();
}

ZClosing::~ZClosing() {
    if (Till_IsServer()) PosLink_SetZReportState(false);
    SystemData.ServingOff = WasServingOff;
}

// A month can be closed only when the day was the last period put out of work, a year only after a
// month. Days and shifts are always in turn.
bool ZClosing::IsInTurn(ReportPeriod period) {
    if (period == ReportPeriod::Month) return NF525_ReadOutOfWork() == ReportPeriod::Day;
    return period != ReportPeriod::Year || NF525_ReadOutOfWork() == ReportPeriod::Month;
}

bool ZClosing::IsInTurnOrTell(ReportPeriod period) {
    const bool isInTurn = IsInTurn(period);
    if (!isInTurn) ::Tell(WhatComesBefore(period));
    return isInTurn;
}

ZResult ZClosing::Prepare() {
    if (SystemData_Get().Nf525State != FiscalFault::None) return ZResult::FiscalFailed;
    if (!AreSalesClosed || SalesWait()) return ZResult::SalesWaiting;
    if (!IsInTurn(Order.Period)) return ZResult::NotAllowed;
    if (ZRun_IsFiscal(Order.Period, Order.Training)) NF525_CheckPeriodNumbers();
    // The counter itself isn't moved: Clear sets it once the statistics are gone. With a counter
    // at 41, an attempt that fails before that is number 42, and so is the next one.
    Number = SystemData_GetCounter32(Order.Period) + 1;
    ReportedAt = Moment_Now();
    return ZResult::Done;
}

// IsWritten is set at the very end, so after a failure Close would prepare anew and file no
// report.
ZResult ZClosing::Print() {
    if (const ZResult result = Prepare(); result != ZResult::Done) return result;
    const SectionChoice sections = SectionsOf(Order);
    ReportContext forText = RunOf(Order), forPaper = forText;
    if (!Report_WriteFile(Report_ScreenFile(), forText, sections)) return ZResult::NoText;

    const auto write = [&](ReportOut& out) { Report_Write(out, forPaper, sections); };
    std::string image;
    if (Order.Prints) {
        Paper = Report_Print(Report_Printer(), write, &image);
        // Whoever keeps the books needs it whole.
        if (!WasPrinted(Paper.Result) || Paper.Result == PrintResult::PaperEnd) return ZResult::NoPrinter;
    } else {
        // Nothing goes to a printer, but the archive still gets the image that the paper would
        // have had.
        PrinterOut paper;
        write(paper);
        image = paper.Bytes();
    }
    // Without new data no image is kept, and CloseBooks then leaves HasImage false.
    if (!image.empty() && forText.HasNewData()) Image = std::move(image);
    IsOnPaper = Order.Prints;
    IsWritten = true;
    return ZResult::Done;
}

void ZClosing::PrintEnd(bool isDone) {
    const PrinterRecord printer = Report_Printer();
    // Nothing to end without a report on paper. A good end that EndText has already printed isn't
    // repeated, but a failure after it is still told, in a section of its own.
    if (!IsOnPaper || printer.Type == PrinterType::FiscalA || (HasEnded && isDone)) return;
    Paper = Report_Print(printer, [&](ReportOut& out) {
        if (HasEnded) out.BeginSection();
        ClosingBlock_Print(out, {isDone, Number});
    });
}

void ZClosing::EndText() {
    if (Report_Printer().Type != PrinterType::FiscalB) return;
    PrintEnd(true);
    // Set only now: PrintEnd would skip the block if it found HasEnded already true.
    HasEnded = IsOnPaper;
}

// For a report that was printed but not accepted: the paper says that the period is still open,
// and the audit trail notes the cancelling.
void ZClosing::Decline() {
    PrintEnd(false);
    NF525_AuditZReportCancelled(Order.Period, Order.Operator);
}

ZResult ZClosing::Close() {
    // After Print the number and the time of that report hold, so what is closed is what was
    // shown.
    ZResult result = IsWritten ? ZResult::Done : Prepare();
    if (result == ZResult::Done && !Order.Training) {
        ReportContext run = RunOf(Order);
        // Written before CloseBooks, while the statistics it draws on are still there.
        Mail = Report_WriteClosingEmail(run);
    }
    if (result == ZResult::Done) result = CloseBooks();
    PrintEnd(result == ZResult::Done);
    return result;
}

ZResult ZClosing::CloseBooks() {
    ZRun run = ZRun_Plan(Order, Number);
    // Clear hands this moment to the statistics, so it must be that of the report and not of the
    // clearing.
    run.ReportedAt = ReportedAt;
    run.IsFiled = IsWritten && !Order.Training;
    if (run.IsFiled && Image) {
        // The image may already say that the period is closed: it is filed only by
        // Report_ClearAfterZ, which runs after the fiscal closing.
        PrinterOut end;
        ClosingBlock_Print(end, {true, Number});
        run.HasImage = File_Replace(Report_ImageFile(Order.Operator), TextBytes(*Image + end.Bytes()));
    }
    // Must be on disk before other tills clear or the fiscal period closes, or a power cut in
    // between would leave no trace of how far it came. If it can't be saved, the books are still
    // untouched.
    if (!ZRun_Remember(run)) return ZResult::NoText;
    // No mere question: when it is granted, the other tills clear their own figures.
    if (const uint8_t till = Till_IsServer() ? PosLink_ClearAfterZ(static_cast<uint16_t>(Number),
                                                                   static_cast<uint8_t>(Order.Period), Order.Training)
                                             : 0) {
        // A till has refused, and its number goes into the message. The note must go, or the next
        // start would take this for a closing that was cut short.
        ZRun_Forget();
        Obstacle = Stringx("|i", {till});
        return ZResult::LastBillOpen;
    }
    // Comes before the clearing: the figures may go only when the fiscal files have the period.
    // Shifts, training and clients have no such files to close.
    if (ZRun_IsFiscal(run.Period, run.Training)) {
        if (const ZResult result = CloseFiscalPeriod(run); result != ZResult::Done) return result;
    }
    const ZCleared cleared = Report_ClearAfterZ(run);
    IsJournalStuck = cleared == ZCleared::JournalNotCopied;
    JournalStays = cleared == ZCleared::JournalStays;
    // On a failure the note is still there, and the next start resumes at the step it names.
    return cleared == ZCleared::Failed ? Blocked() : ZResult::Done;
}

void ZClosing::FinishInterrupted() {
    auto run = ZRun_Interrupted();
    if (!run) return;
    // The power went before the fiscal files were closed. The statistics are still whole, so the
    // note is dropped and the period can be closed again in the usual way.
    if (ZRun_IsFiscal(run->Period, run->Training) && !NF525_IsClosed(run->Period, run->Number)) {
        if (SystemData_Get().Nf525State == FiscalFault::None) ZRun_Forget(); // else the grand totals can't tell
        return;
    }
    // Goes on at the step in the note. The flag lets a journal that is already empty pass as
    // exported.
    if (Report_ClearAfterZ(*run, true) == ZCleared::Failed) Blocked();
}

// Relies on what the last attempt left behind: the print result, the till that refused and the
// state of the journal. A journal that stays or wasn't copied is told although the closing itself
// succeeded.
void ZClosing::Tell(ZResult result) const {
    using namespace ReportSays;
    switch (result) {
    case ZResult::Done:
        Print_Tell(Paper); // the period is closed, but its paper may not say so
        if (IsJournalStuck) ::Tell(NoFtpServer);
        if (JournalStays) ::Tell(Failure, {Word("Journal")});
        return;
    case ZResult::Declined: return;
    case ZResult::NotAllowed: return ::Tell(WhatComesBefore(Order.Period));
    case ZResult::NoPrinter: return ::Tell(PrintError, {Paper.Fault()});
    case ZResult::NoText: return ::Tell(Failure, {Word("Report  ")});
    case ZResult::LastBillOpen: return ::Tell(LastBillOpen, {Obstacle});
    case ZResult::FiscalFailed: // with room on the disk the next start finishes the closing
        return LastTrouble == Trouble::DiskFull ? ::Tell(Failure, {Word("Report  ")}) : ::Tell(NoArchive);
    case ZResult::SalesWaiting: return ::Tell(NotNow, {Word("a sale still waits")});
    }
}
