/*
 * Takes a closed document back: it gives the cancelling document a number, signs it, reports it
 * and undoes what the sale had booked. Before the first of these steps a note with both bills goes
 * to disk, and it is dropped only when all is booked. Until the signature a failure calls
 * everything off; after it the cancellation stands, and what is left is done by the next call that
 * finds the note. The lock OneCorrection lets one cancellation run at a time, which the single
 * note file needs.
 */
#include "history/Cancellation.h"

#include "bill/stock/StockControl.h"
#include "core/Checksum.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/StepNote.h"
#include "customers/cards/TicketCheck.h"
#include "data/accounts/Accounts.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/cards/CardPoints.h"
#include "data/items/PluCursor.h"
#include "data/records/Documents.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Texts.h"
#include "data/system/Audit.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "fiscal/store/FiscalStore.h"
#include "journal/store/Maintenance.h"
#include "print/documents/PaperNote.h"
#include "reports/booking/BookBill.h"
#include "reports/stats/StatBatch.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Issue.h"

namespace {

// Saved byte for byte. It holds both bills whole, the sold one and the one that cancels it, so
// that the work can go on after a restart.
struct [[gnu::packed]] CancelNote {
    Journal Store;
    bool IsShareCounted; // another part of its split bill has taken the shared items back
    bool IsReported;     // to the audit trail, and what games had paid out is back
    TrackRecord Sold, Cancelling;
    uint16_t Crc;
};

Path CancelNoteFile() { return DataFolder(DataFolders::Tracks) + "\\Cancel.bin"; }

Stringx NameOfDocument(const TrackHeader& bill) {
    const char* form = bill.DocumentLetter == 'F' ? "(F|i) Facture |l/|i" : "(T|i) Ticket |l/|i";
    return {form, {bill.DocumentType, bill.CloseStamp, bill.EntryTerminal}};
}

// One that was opened again has its items on its new document, and so will this one.
bool HasCancelledSister(const JournalDocEntry& entry) {
    bool found = false;
    // 0 means that the bill was never split.
    if (entry.Bill.SplitId == 0) return false;
    Journal_Walk(entry.Store, Direction::Backward, [&](uint32_t opening, std::span<const JournalRecord> records) {
        // The walk starts at the newest entry and stops at the first that is older than the
        // document itself.
        if (opening < entry.Bill.JournalPosition) return Walk::Stop;
        const JournalDocEntry other = Journal_ReadRecords(records, opening);
        const bool isSold = other.Bill.Reopened && entry.Bill.Reopened;
        found = other.Event == JournalEvent::Cancellation && other.Bill.SplitId == entry.Bill.SplitId && !isSold;
        return found ? Walk::Stop : Walk::Go;
    });
    return found;
}

// The condition for signing and for the audit report. Clients, training and hotel orders are left
// out of both.
bool IsSignedHere(const TrackHeader& bill) { return !Till_IsClient() && !bill.Training && !bill.HotelOrderNumber; }

void ReportCancelled(const TrackRecord& cancelling) {
    const Stringx waiter(int{cancelling.CurrentOperator});
    CDocumentCursor document;
    document.Read(cancelling.DocumentType);
    if (!cancelling.DocumentPrinted)
        Audit({AuditType::PrinterUnavailable,
               AuditCode::None,
               waiter,
               {"|i|||2#", {document.Record.Printer, cancelling.Terminal}}});
    Stringx note("|s;document annulé : |t", {NameOfDocument(cancelling), cancelling.GuestName});
    TableCursor<RefundReasonRecord> reason;
    // The reason is added only if its record can still be read; the cancellation is reported
    // either way.
    if (cancelling.VoidReason && reason.Read(cancelling.VoidReason))
        note = note + Stringx(";raison de l'annulation : |t", {reason.Record.Text}).View();
    Audit({AuditType::TicketCancelled, AuditCode::None, waiter, note});
}

// What games had paid out goes back into the drawer.
void TakeGamesBack(const CancelNote& note) {
    const TrackRecord& bill = note.Cancelling;
    const int32_t amount = std::abs(bill.ExcludedPayments);
    if (amount == 0) return;
    // The cash record is written for training and clients too; only the signature below depends on
    // IsSignedHere.
    Journal_WriteCashRecord(
        {bill.Terminal, bill.CurrentOperator, bill.StampDate, bill.StampTime, amount, GameRefundLabel}, note.Store);
    if (IsSignedHere(bill))
        NF525_SignDocument(
            {"", bill.CurrentOperator, GameRefundLabel, "Refund Game       ", amount, amount, bill.Terminal});
}

void Report(CancelNote& note) {
    if (note.IsReported) return;
    if (IsSignedHere(note.Cancelling)) ReportCancelled(note.Cancelling);
    TakeGamesBack(note);
    note.IsReported = true;
    // From this save on, a resumed cancellation skips the report, so the games' money is not put
    // back twice.
    Record_Save(CancelNoteFile(), note);
}

// Where the reason says so, what was sold can be sold again. What is reopened is held by the open bill from now on.
bool ReturnToStock(const CancelNote& note, bool again) {
    // With neither a reopening nor a reason there is nothing to return, which counts as success.
    if (Till_IsClient() || (!note.Sold.Reopened && note.Sold.VoidReason == 0)) return true;
    // A copy, because the fields cleared below are still needed in the note for the journal and
    // the statistics.
    auto refund = std::make_unique<TrackRecord>(note.Cancelling);
    refund->Number = refund->LinkedTrack = refund->CurrentOperator = 0; // what others hold now stays theirs
    refund->ReasonIndex = note.Sold.VoidReason;
    // Shared items go back once for the whole split bill: not when a sister has returned them, and
    // not when the bill moves to a new document.
    Track_FindStockItems(*refund, !note.Sold.Reopened && !note.IsShareCounted);
    Stock().ApplyClosedTrack(*refund, again);
    return Stock().SaveChanges();
}

bool TakeOffStatistics(const CancelNote& note, bool again) {
    const TrackRecord &sold = note.Sold, &written = note.Cancelling;
    // Reckoned from the sold bill, so a resumed run finds the same mark and can tell that the
    // statistics are done. The last bit is set to keep it from being 0.
    const uint32_t mark = Crc32_Compute(BytesOf(sold)) | 1;
    const TakingBack how{note.IsShareCounted, mark, written.CloseStamp, written.EntryTerminal};
    return (again && Statistics_Have(mark)) || Statistics_TakeBackBill(sold, written.CurrentOperator, how);
}

// Each step can be done again.
bool BookCancelled(CancelNote& note, bool again) {
    TrackRecord &sold = note.Sold, written = note.Cancelling;
    // Only a resumed run looks whether the record is already there; on the first run it can't be.
    const bool isWritten = again && Journal_HasTrack(written, note.Store);
    if (!isWritten && !Journal_WriteTrack(written, JournalMode::Cancellation, note.Store, 0)) return false;
    // The sold entry is marked only while the journal still holds it. A reopened bill is marked as
    // moved and not with a void reason.
    if (Journal_StillHas(note.Store, sold) &&
        !Journal_MarkDocumentCancelled(note.Store, sold.ClosingRecord, sold.Reopened ? MovedBill : sold.VoidReason))
        return false;
    if (sold.AccountCharge && !sold.Training && !Till_IsClient() &&
        !CustomerAccount_RecordCancellation(sold, written.CurrentOperator))
        return false;
    if (!ReturnToStock(note, again)) return false;
    // Cards and tickets are left to the server or a till of its own, and training never touches
    // them.
    const bool hasCards = !sold.Training && !Till_IsClient();
    if (hasCards && !Ticket_GiveBackPayments(sold)) return false;
    if (hasCards && !(CardLog_ReturnBill(sold, written.CurrentOperator) && Card_ReturnPointsOf(sold))) return false;
    if (!TakeOffStatistics(note, again)) return false; // last, as with a sale: they know only one bill again
    // The till that issued the document hears of it from the server, unless the server issued it
    // itself.
    if (Till_IsServer() && sold.EntryTerminal != Setup().PosNumber) TellIssuer(sold, note.Cancelling);
    // Reached only when each step above has succeeded. A failure returns earlier and leaves the
    // note for the next try.
    return StepNote_Drop(CancelNoteFile());
}

void TellWithoutPaper(const TrackRecord& sold) {
    CDocumentCursor type;
    type.Read(sold.DocumentType);
    PaperNote_Tell({"|t |t |l", {Word("Canceled"), type.Name, sold.CloseStamp}});
}

bool FinishCancellation(const Held&) {
    const auto note = std::make_unique<CancelNote>();
    // No note to load means that nothing is pending, so the caller may go ahead.
    if (!StepNote_Load(CancelNoteFile(), *note)) return true;
    TrackRecord& bill = note->Cancelling;
    // The signature is made only if the first run did not get that far, so a document is not
    // signed twice.
    if (IsSignedHere(bill) && !NF525_IsRegistered(bill, FiscalKind::Cancellation) && !Document_Cancel(bill))
        return false;
    if (bill.Terminal == Setup().PosNumber && bill.CloseStamp) {
        DocumentNumber number(bill.DocumentType);
        // If the counter still stands at the note's number, it was not used up before the break:
        // with 58 in the note and 58 as the next number, 58 is used now. If the counter is at 59,
        // that was done.
        if (number.Value() == bill.CloseStamp && !number.Use()) return false;
    }
    Report(*note);
    // The resumed run prints nothing, so a message names the cancelled document instead.
    if (bill.Terminal == Setup().PosNumber && bill.DocumentPrinted) TellWithoutPaper(note->Sold);
    return BookCancelled(*note, true);
}

} // namespace

void Track_FindStockItems(TrackRecord& bill, bool withShares) {
    constexpr RowTypes counted = ItemRows - RowTypes{RowType::DayMenu}; // which has another number
    for (TrackRow& row : Rows(bill)) {
        CPluCursor item;
        // Items of extra selections are the shared ones, and count only if the caller asks for
        // them.
        const bool isMeant = counted(row) && (withShares || !row.ExtraSelection);
        row.StockTracked = isMeant && item.Read(row.Item) && item.Record.Stock;
        // Only ever set here, so a flag that the bill already had stays.
        bill.HasStockItems |= row.StockTracked;
    }
}

std::optional<TrackRecord> Journal_SoldNow(const Held&, const JournalDocEntry& read) {
    const TrackRecord& bill = read.Bill;
    // Read again at its place, as the document may have been cancelled since. Type and number must
    // match too, in case another entry stands there now.
    const auto now = Journal_ReadEntryAt(Journal_Path(read.Store), read.Store, bill.JournalPosition);
    const bool isSold = now && (now->Event == JournalEvent::Bill || now->Event == JournalEvent::HotelCharge) &&
                        now->Bill.DocumentType == bill.DocumentType && now->Bill.CloseStamp == bill.CloseStamp;
    return isSold ? std::optional(now->Bill) : std::nullopt;
}

TrackRecord Cancellation_Of(const TrackRecord& sold, const Cancellation& how) {
    TrackRecord bill = sold;
    // The cancelling bill bears the name of the sold document here, and ReportCancelled takes it
    // from this field.
    NameOfDocument(sold).CopyTo(bill.GuestName, '\0');
    bill.CloseStamp = how.Number;
    bill.EntryTerminal = bill.Terminal; // whose number it bears
    bill.CurrentOperator = how.Operator;
    bill.DocumentPrinted = how.PrinterReady;
    bill.PrintFailed = how.IsSellersToCount; // for TellIssuer, also after a power cut
    Track_StampNow(bill);
    return bill;
}

bool Journal_CancelDocument(JournalDocEntry& entry, const Cancellation& asked) {
    const Held held(OneCorrection);
    // An unfinished cancellation goes first, because saving a new note would overwrite the old
    // one. If it can't be finished, this one is refused.
    const auto now = FinishCancellation(held) ? Journal_SoldNow(held, entry) : std::nullopt;
    if (!now) return false;
    // The caller's bill is the base, since it carries the reason, the reopening and the cancelling
    // terminal. Rows and change come from the journal as it stands now.
    TrackRecord sold = entry.Bill;
    std::ranges::copy(now->Row, sold.Row);
    sold.Change = now->Change;
    sold.SlipChange = now->SlipChange;
    sold.VoucherExcess = now->VoucherExcess;
    sold.Training = entry.Store == Journal::Training;

    Cancellation how = asked;
    std::optional<DocumentNumber> number;
    // Takes the till's own next number only for its own documents; otherwise the number that came
    // with the request stays.
    if (!Till_IsClient() && sold.Terminal == Setup().PosNumber && !sold.HotelOrderNumber)
        how.Number = number.emplace(uint16_t{sold.DocumentType}).Value();
    const auto note =
        std::make_unique<CancelNote>(entry.Store, HasCancelledSister(entry), false, sold, Cancellation_Of(sold, how));
    // Set after the cancelling bill has been built, because that one needs the terminal that
    // cancels, while the sold bill must name the one that issued it.
    note->Sold.Terminal = sold.EntryTerminal;
    TrackQueue_Flush();
    // Nothing has been used or signed yet, so a note that can't be saved ends the matter without a
    // trace.
    if (!Record_Save(CancelNoteFile(), *note)) return false;
    const bool takesNumber = how.Number && number; // before it is signed: no other document may bear it
    const bool hasNumber = !takesNumber || number->Use();
    if (!hasNumber || (IsSignedHere(sold) && !Document_Cancel(note->Cancelling))) {
        // Given back only if it was really taken, so that a refused signature leaves no gap in the
        // numbers.
        if (takesNumber && hasNumber) number->GiveBack();
        StepNote_Drop(CancelNoteFile());
        return false;
    }
    Report(*note);
    BookCancelled(*note, false); // it is signed: what a full disk refuses now is booked later
    // The caller gets the cancelling bill in place of the sold one, and Journal_FindAndApply
    // returns it from there.
    entry.Bill = note->Cancelling;
    return true;
}

// True also when nothing was pending.
bool Cancellation_Finish() { return FinishCancellation(Held(OneCorrection)); }

std::optional<TrackRecord> Journal_FindAndApply(Journal journal, const DocumentId& id, const DocumentRequest& request) {
    auto document = Journal_FindDocument(journal, id);
    if (!document) return {};
    TrackRecord& bill = document->Bill;
    // These three are set before the action, because Journal_CancelDocument builds both bills of
    // its note from them.
    bill.Reopened = request.Moved;
    bill.VoidReason = request.Reason;
    bill.Terminal = request.Terminal;
    bool isDone = true;
    switch (request.Action) {
    // Finding changes nothing in the journal; the bill goes back with the request's fields already
    // in it.
    case DocumentAction::Find: break;
    case DocumentAction::MarkPrinted:
        isDone = Journal_SetDocumentFlag(journal, bill.ClosingRecord, request.Printed);
        break;
    case DocumentAction::Cancel: isDone = Journal_CancelDocument(*document, request.Cancel); break;
    }
    return isDone ? std::optional(bill) : std::nullopt;
}
