/*
 * Decides which kitchen printer gets which rows of a bill, prints the sheets and notes on the bill
 * who has what. A run serves one bill and one kind of document: rows are routed to jobs, one for a
 * printer, the jobs are numbered and printed, and the outcome goes back into the masks of the rows
 * and the bill. Sheets show a copy of the bill with adjusted pieces, while the marks go to the
 * bill itself; both have the same row indexes. What was taken back is handled alike, with events
 * in place of rows.
 */
#include "print/documents/KitchenOrders.h"
#include "core/Money.h"
#include "data/bill/Courses.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowStates.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "print/documents/KitchenSheet.h"
#include "print/ports/PrinterTable.h"

namespace {

// Rows that the kitchen makes. Departments have no printers.
constexpr RowTypes KitchenRows = ItemRows - RowTypes{RowType::DayMenu};

// Printers count from 1: printer 3 has the value 4.
constexpr uint32_t BitOf(int printer) { return 1u << (printer - 1); }

// An item without a record gives no bits, so its row has no printer of its own.
uint32_t PrintersOf(uint16_t item) {
    CPluCursor record;
    return record.Read(item) ? record.Record.PrinterMask : 0;
}

// The kitchen has some of the pieces, and doesn't know of the others yet.
bool HasGrown(const TrackRow& row) {
    return KitchenRows(row) && row.RoundQuantity != 0 && row.RoundQuantity < row.Quantity;
}

// Makes the copy that the sheets show. Of a row with 5 pieces for 1000, of which the kitchen has
// 2, an order shows 3 for 600 and a cancellation 2 for 400.
TrackRecord WithPiecesFor(DocumentCode code, TrackRecord bill) {
    const bool isPartly = code == DocumentCode::Order || code == DocumentCode::CancelledOrder;
    for (TrackRow& row : Rows(bill)) {
        if (!isPartly || !HasGrown(row)) {
            row.Quantity /= row.MoreShares + 1; // guests who pay a dish together have one
            continue;
        }
        const uint16_t pieces = code == DocumentCode::Order ? row.Quantity - row.RoundQuantity : +row.RoundQuantity;
        row.Amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * pieces, row.Quantity));
        row.Quantity = pieces;
    }
    return bill;
}

class KitchenRun {
public:
    KitchenRun(TrackRecord& bill, DocumentCode code) : Bill(bill), Shown(WithPiecesFor(code, bill)), Code(code) {
        for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
            // Numbers above KitchenPrinters have no bit in these masks.
            if (printer.Number > KitchenPrinters || !printer.Record.IsConnected()) continue;
            Connected |= BitOf(printer.Number);
            if (Printer_TakesOrders(printer.Record, bill)) Printers |= BitOf(printer.Number);
        }
        // Connected keeps the disabled ones, as ThatAnswer looks for printers that may no longer
        // take these orders.
        Printers &= ~Kind.Record.DisabledPrinters;
    }

    PrintOutcome PrintOrders();
    PrintOutcome PrintTakenBack();
    PrintOutcome PrintCopy();
    uint32_t Due();

private:
    struct Job {
        int Printer;
        KitchenSheet Sheet;
        PrintOutcome Outcome{PrintResult::NotPrinted};
    };

    bool IsLeftOut(RowType) const;
    bool IsWanted(const TrackRow&) const;
    uint32_t WantedBy(const TrackRow&) const;
    uint32_t CooksOf(const TrackRow&) const;
    uint32_t ThatAnswer(uint32_t former) const;
    std::vector<TrackRow*> TakeGrown();
    void Route();
    void AddCalls();
    Job& JobFor(int printer);
    void Number();
    void Print();
    void PrintAll(std::vector<Job*> jobs);
    void Settle();
    void FindMoved();
    template<class F> void EachUntold(F use) const;
    uint32_t Told() const;
    PrintOutcome Result() const;

    // Members are initialised in this order: Kind reads Bill, so it has to stay behind it.
    TrackRecord& Bill;
    const TrackRecord Shown;
    const DocumentCode Code;
    const CTrackSetupCursor Kind = TrackSetup_Of(Bill.Kind);
    uint32_t Connected = 0, Printers = 0; // those that take its table's orders
    // The memory of ThatAnswer, which is const: who was asked, and who gave no answer.
    mutable uint32_t Asked = 0, Silent = 0;
    // A list, as JobFor hands out references and Print keeps pointers: they stay valid when jobs
    // are added.
    std::list<Job> Jobs;
};

// Some cooks read the dishes of a menu only.
bool KitchenRun::IsLeftOut(RowType type) const { return type == RowType::ComboMenu && Kind.Record.KpNoMenuRow; }

// An order skips what is sent, a cancellation what no printer has got. With SeatFilter 2 the rows
// of seat 2 and those without a seat pass, and LastSeat lets all seats through.
bool KitchenRun::IsWanted(const TrackRow& row) const {
    if (!KitchenRows(row) || row.Quantity == 0 || row.OnHold) return false;
    if (Code == DocumentCode::Order && row.Sent) return false;
    if (Code == DocumentCode::CancelledOrder && !row.Sent && row.PrinterMask == 0) return false;
    const bool isForAll = Bill.SeatFilter == 0 || Bill.LastSeat || row.Seat == 0;
    return isForAll || row.Seat == Bill.SeatFilter;
}

// An order goes to the printers that lack the row, so a second try leaves out those that have it.
// The cancellation of a row that is not fully sent goes only to those that printed it. A reprint
// goes to all its printers.
uint32_t KitchenRun::WantedBy(const TrackRow& row) const {
    const uint32_t printers = PrintersOf(row.Item) & Printers;
    if (Code == DocumentCode::Order) return printers & ~row.PrinterMask;
    if (Code != DocumentCode::CancelledOrder) return printers;
    return row.Sent ? CooksOf(row) : CooksOf(row) & row.PrinterMask;
}

// Also those who began to make it before its item, or its guests, moved to another printer.
uint32_t KitchenRun::CooksOf(const TrackRow& row) const {
    return (PrintersOf(row.Item) & Printers) | ThatAnswer(Row_FormerPrinters(Bill, row));
}

// Perhaps their dishes were moved because they are broken: then nobody waits for them.
uint32_t KitchenRun::ThatAnswer(uint32_t former) const {
    // Many rows can share a printer, so it is asked once in a run at most and the answer is kept.
    for (int printer = 1; printer <= KitchenPrinters; printer++) {
        if (!(former & Connected & ~Asked & BitOf(printer))) continue;
        Asked |= BitOf(printer);
        if (!Printer_IsReady(static_cast<uint16_t>(printer))) Silent |= BitOf(printer);
    }
    return former & Connected & ~Silent;
}

// Jobs are made on demand: a printer that nothing is routed to has none, and prints no empty
// sheet.
KitchenRun::Job& KitchenRun::JobFor(int printer) {
    for (Job& job : Jobs)
        if (job.Printer == printer) return job;
    CPrinterCursor record;
    record.Read(static_cast<uint16_t>(printer));
    return Jobs.emplace_back(Job{printer, {Shown, Kind.Record, Code, record.Name}});
}

// Own holds the rows that the printer makes itself, Rows all that its sheet shows. A printer for
// complete orders sees the dishes of the others too, but only if it has a job from rows of its
// own.
void KitchenRun::Route() {
    RowSet all;
    for (int i = 0; i < Bill.RowCount; i++) {
        if (!IsWanted(Bill.Row[i]) || IsLeftOut(Bill.Row[i].Type)) continue;
        all.set(i);
        const uint32_t printers = WantedBy(Bill.Row[i]);
        for (int printer = 1; printer <= KitchenPrinters; printer++)
            if (printers & BitOf(printer)) JobFor(printer).Sheet.Own.set(i);
    }
    for (Job& job : Jobs) {
        job.Sheet.HasOthers = Kind.Record.CompleteOrderPrinters & BitOf(job.Printer);
        job.Sheet.Rows = job.Sheet.Own;
        for (int i = 0; job.Sheet.HasOthers && i < Bill.RowCount; i++) {
            // When another printer failed, the row is still unsent although this one has it; it
            // must not be shown here twice.
            const bool hasIt = Code == DocumentCode::Order && Bill.Row[i].PrinterMask & BitOf(job.Printer);
            if (all[i] && !hasIt) job.Sheet.Rows.set(i); // another printer may still lack the row
        }
    }
}

// The call of a course goes to all who make something of it, though they may have its rows for long. So does that it
// waits again.
void KitchenRun::AddCalls() {
    int course = -1;
    for (int i = 0; i < Bill.RowCount; i++) {
        const TrackRow& row = Bill.Row[i];
        const bool isNews = row.Amount == CourseFired || row.Amount == CourseRecalled;
        // Any course row ends the one before it. Rows behind a course without news, or on hold,
        // are passed over below.
        if (Is(row, RowType::Course)) course = isNews && !row.OnHold ? i : -1;
        if (course < 0 || !KitchenRows(row) || row.Quantity == 0 || IsLeftOut(row.Type)) continue;
        // The mask on the course's own row tells who has heard the call, so a new try goes to the
        // others.
        const uint32_t printers = CooksOf(row) & ~Bill.Row[course].PrinterMask;
        // With LevelCourseDetail a fired course also lists dishes that this printer got earlier;
        // one that waits again is only named.
        const bool isInDetail =
            Setup().LevelCourseDetail && row.CallState != CourseCall::Called && Bill.Row[course].Amount == CourseFired;
        for (int printer = 1; printer <= KitchenPrinters; printer++) {
            if (!(printers & BitOf(printer))) continue;
            RowSet& rows = JobFor(printer).Sheet.Rows;
            rows.set(course);
            if (isInDetail && row.PrinterMask & BitOf(printer)) rows.set(i); // the others are new, or wait
        }
    }
}

// Before anything is printed: no two sheets have the same number, whatever happens then.
void KitchenRun::Number() {
    SystemData_Change([&](SystemDataRecord& data) {
        // Only a new order takes a new number; a reprint or a cancellation bears the latest of its
        // kind of bill. A kind beyond the counters gets 0, which the sheet leaves out.
        const bool isNew = Code == DocumentCode::Order && Bill.Kind < TrackKinds;
        if (isNew) data.OrderCounters[Bill.Kind] = data.OrderCounters[Bill.Kind] + 1;
        for (Job& job : Jobs) {
            auto& count = data.PrinterCounters[job.Printer - 1];
            count = static_cast<uint16_t>(count + 1);
            job.Sheet.Count = count;
            job.Sheet.Order = Bill.Kind < TrackKinds ? data.OrderCounters[Bill.Kind] : 0;
        }
    });
}

// All printers at once: a slow one doesn't keep the others.
void KitchenRun::PrintAll(std::vector<Job*> jobs) {
    std::vector<std::future<PrintOutcome>> prints;
    for (Job* job : jobs) {
        CPrinterCursor printer;
        printer.Read(static_cast<uint16_t>(job->Printer));
        // InPlaceOf is the switch to the backup: the paper is then made for that printer's type
        // and sent there.
        if (!job->Sheet.InPlaceOf.IsEmpty()) printer.Read(printer.Record.BackupPrinter);
        PaperText paper(printer.Record.Type, PaperText::NarrowPaper);
        KitchenSheet_Print(paper, job->Sheet);
        prints.push_back(Printers_Queue(printer.Record, paper.Bytes()));
    }
    // get waits until a print has ended, so it must not move into the loop above.
    for (size_t i = 0; i < jobs.size(); i++) jobs[i]->Outcome = prints[i].get();
}

// Up to three passes, each with the jobs that failed before: as routed, once more for a
// cancellation, then on the backup. A job without a connected backup keeps its failed outcome.
void KitchenRun::Print() {
    if (Jobs.empty()) return;
    Number();
    std::vector<Job*> jobs;
    for (Job& job : Jobs) jobs.push_back(&job);
    PrintAll(jobs);
    const auto isDone = [](const Job* job) { return WasPrinted(job->Outcome.Result); };
    std::erase_if(jobs, isDone);
    if (Code == DocumentCode::CancelledOrder) { // nobody can send it again
        PrintAll(jobs);
        std::erase_if(jobs, isDone);
    }
    std::erase_if(jobs, [](Job* job) {
        CPrinterCursor printer, backup;
        return !printer.Read(static_cast<uint16_t>(job->Printer)) || !backup.Read(printer.Record.BackupPrinter) ||
               !backup.Record.IsConnected();
    });
    for (Job* job : jobs) job->Sheet.InPlaceOf = job->Sheet.Printer;
    // The job keeps the number of its own printer, so Settle counts that one as served when the
    // backup has printed.
    PrintAll(jobs);
}

// What was taken back and the kitchen has not heard yet, with its printers. What belongs to an item goes with it. Who
// has a dish that was moved since is not known any more: all who have some of the order hear.
template<class F> void KitchenRun::EachUntold(F use) const {
    const std::span events(Bill.Events, Bill.EventCount);
    uint32_t printers = 0, told = 0, former = 0;
    for (size_t i = 0; i < events.size(); i++) {
        // A round stands before its events and says who has been told of them already.
        if (events[i].IsRound) {
            told = events[i].PrintersTold;
            former = events[i].HasMoved ? ThatAnswer(Bill.PrintedMask) : 0;
            continue;
        }
        const auto type = static_cast<RowType>(events[i].Type);
        const uint32_t wanted = ((PrintersOf(events[i].Item) & Printers) | former) & ~told;
        // Attached rows keep the printers of the last line before them. These are worked out even
        // if that line is known already, since an event behind it may not be.
        if (LineRows(type)) printers = KitchenRows(type) && !IsLeftOut(type) ? wanted : 0;
        if (!events[i].KitchenKnows) use(i, printers);
    }
}

// What each printer has got now, so that the next order holds the rest.
void KitchenRun::Settle() {
    uint32_t failed = 0;
    for (const Job& job : Jobs) {
        const uint32_t printer = BitOf(job.Printer);
        if (!WasPrinted(job.Outcome.Result)) {
            failed |= printer;
            continue;
        }
        Bill.PrintedMask |= printer;
        // Only an order changes what the rows say that the printers have.
        if (Code != DocumentCode::Order) continue;
        for (int i = 0; i < Bill.RowCount; i++)
            if (job.Sheet.Rows[i]) Bill.Row[i].PrinterMask |= printer;
    }
    Bill.PrintFailMask = failed;
    // PrintTakenBack clears Ordered once all have heard. Until then the printers that still wait
    // for such news count as failed, too.
    if (Bill.Ordered) EachUntold([this](size_t, uint32_t printers) { Bill.PrintFailMask |= printers; });
    if (Code != DocumentCode::Order) return;

    bool isFired = false, waits = false; // the course that the rows belong to
    for (TrackRow& row : Rows(Bill)) {
        if (Is(row, RowType::Course)) {
            waits = row.OnHold;
            // After a failure the course keeps its mask, so that the next try calls only those
            // that missed it.
            isFired = row.Amount == CourseFired && failed == 0;
            if (isFired && Bill.CoursesSent < 15) Bill.CoursesSent++;
            if (isFired) row.PrinterMask = 0; // it may be called once more
        }
        if (!KitchenRows(row)) continue;
        if (isFired) row.CallState = CourseCall::Called;
        const uint32_t printers = PrintersOf(row.Item) & Printers;
        // A left-out row is on no sheet, so its mask can't tell whether it has arrived. It is
        // settled when no sheet of the order has failed.
        const uint32_t missing = IsLeftOut(row.Type) ? failed : printers & ~row.PrinterMask;
        if (!IsWanted(row) || missing != 0) continue;
        // The kitchen has all pieces now; with RoundQuantity at 0 the row no longer counts as
        // grown.
        if (HasGrown(row)) row.RoundQuantity = 0;
        if (printers != 0) row.Sent = 1;
        if (waits) row.CallState = CourseCall::Called; // by itself: its course comes without it
    }
    if (failed == 0) Track_MarkCoursesCalled(Bill);
    Bill.OrderDue = failed != 0;
    if (failed == 0 && Bill.LastSeat) Bill.SeatFilter = 0;
}

uint32_t KitchenRun::Told() const {
    uint32_t printers = 0;
    for (const Job& job : Jobs)
        if (WasPrinted(job.Outcome.Result)) printers |= BitOf(job.Printer);
    return printers;
}

// A failure goes before a doubt: a doubtful sheet is reported only if all were printed.
PrintOutcome KitchenRun::Result() const {
    const Job* doubtful = nullptr;
    for (const Job& job : Jobs) {
        if (!WasPrinted(job.Outcome.Result)) return job.Outcome;
        if (job.Outcome.IsDoubtful()) doubtful = &job;
    }
    return doubtful ? doubtful->Outcome : PrintOutcome();
}

// Opens rows that were sent and have grown since, so that Route sends the added pieces. If only
// some printers get them, Sent stays off and the mask says who has them; the next run then serves
// the rest and doesn't open the row anew.
std::vector<TrackRow*> KitchenRun::TakeGrown() {
    std::vector<TrackRow*> grown;
    for (TrackRow& row : Rows(Bill)) {
        if (Code != DocumentCode::Order || !HasGrown(row) || !row.Sent) continue;
        row.Sent = row.PrinterMask = 0;
        grown.push_back(&row);
    }
    return grown;
}

PrintOutcome KitchenRun::PrintOrders() {
    const std::vector<TrackRow*> grown = TakeGrown();
    Route();
    if (Code == DocumentCode::Order) AddCalls();
    Print();
    Settle();
    // No printer got the added pieces. With Sent back on, the next order finds the row grown and
    // opens it again.
    for (TrackRow* row : grown)
        if (row->PrinterMask == 0) row->Sent = 1; // as before: the kitchen has the first pieces
    return Result();
}

// The till where something was taken back knows its own printers only.
void KitchenRun::FindMoved() {
    OrderEvent* round = nullptr;
    for (OrderEvent& event : std::span(Bill.Events, Bill.EventCount)) {
        if (event.IsRound) round = &event;
        const auto type = static_cast<RowType>(event.Type);
        if (event.IsRound || event.KitchenKnows || !KitchenRows(type) || IsLeftOut(type)) continue;
        const uint32_t leftOut = Kind.Record.DisabledPrinters; // which may never have heard of it
        const uint32_t cooks = PrintersOf(event.Item) & Bill.PrintedMask & Connected & ~leftOut;
        // None of the printers that may have made the dish is served by this run. The mark makes
        // EachUntold turn to all in PrintedMask that answer.
        if (round && cooks && !(cooks & Printers)) round->HasMoved = 1;
    }
}

PrintOutcome KitchenRun::PrintTakenBack() {
    FindMoved();
    const std::span events(Bill.Events, Bill.EventCount);
    // On these sheets Rows is indexed by event, not by row of the bill.
    EachUntold([this](size_t event, uint32_t printers) {
        for (int printer = 1; printer <= KitchenPrinters; printer++)
            if (printers & BitOf(printer)) JobFor(printer).Sheet.Rows.set(event);
    });
    Print();
    for (size_t i = 0; i < events.size(); i++) {
        // A failed sheet keeps only its own events open. An event that no printer has to hear
        // counts as known.
        const auto lacksIt = [i](const Job& job) { return job.Sheet.Rows[i] && !WasPrinted(job.Outcome.Result); };
        if (!events[i].IsRound && std::ranges::none_of(Jobs, lacksIt)) events[i].KitchenKnows = 1;
    }
    const PrintOutcome outcome = Result();
    const bool isDone = WasPrinted(outcome.Result);
    if (isDone) {
        Bill.Ordered = 0;
        Track_DropTextsBehindRows(Bill);
    }
    for (OrderEvent& event : events) {
        if (!event.IsRound) continue;
        // Who has heard is kept for the next try, so that only the others get a sheet then.
        event.PrintersTold = isDone ? 0 : event.PrintersTold | Told();
        if (isDone) event.HasMoved = 0; // the round may go on with other dishes
    }
    Bill.RoundHeader = 0; // nobody has been told of what comes next
    return outcome;
}

// For whoever hands the order out: everything, whether the kitchen has it or not.
PrintOutcome KitchenRun::PrintCopy() {
    CPrinterCursor printer;
    // A shop without a connected copy printer has nothing to print here, which is no failure.
    if (!printer.Read(Setup().OrderCopyPrinter) || !printer.Record.IsConnected()) return {PrintResult::Printed};
    KitchenSheet sheet{Shown, Kind.Record, Code, printer.Name};
    // Lines are enough: the sheet shows attached rows together with their line. No mark on the
    // bill changes, so a copy doesn't affect the next order.
    for (int i = 0; i < Bill.RowCount; i++)
        if (LineRows(Bill.Row[i]) && Bill.Row[i].Quantity != 0) sheet.Rows.set(i);
    sheet.Own = sheet.Rows;
    sheet.Order = SystemData_GetOrderCounter(Bill.Kind);
    PaperText paper(printer.Record.Type, PaperText::NarrowPaper);
    KitchenSheet_Print(paper, sheet);
    return Printer_PrintOrStandIn(printer.Record, paper.Bytes());
}

// Goes the way of an order up to the printing, so both agree on who lacks something. Former
// printers may be asked whether they answer.
uint32_t KitchenRun::Due() {
    TakeGrown();
    Route();
    AddCalls();
    uint32_t printers = 0;
    for (const Job& job : Jobs) printers |= BitOf(job.Printer);
    if (Bill.Ordered) EachUntold([&](size_t, uint32_t untold) { printers |= untold; });
    return printers;
}

} // namespace

void KitchenOrders_NoteCut(TrackHeader& bill) { bill.PrintFault = static_cast<uint8_t>(PrinterState::Unfinished); }

// Works on a copy of the bill, because TakeGrown clears marks in it.
uint32_t KitchenOrders_Due(TrackRecord bill) { return KitchenRun(bill, DocumentCode::Order).Due(); }

PrintOutcome KitchenOrders_Print(TrackRecord& bill, DocumentCode code) {
    KitchenRun run(bill, code);
    if (code == DocumentCode::OrderCopy) return run.PrintCopy();
    return code == DocumentCode::TakenBack ? run.PrintTakenBack() : run.PrintOrders();
}
