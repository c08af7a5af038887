/*
 * Turns a closed document back into an open bill, at a table or as a counter sale. The new bill is
 * written to a note on disk before the document is cancelled, and the note goes once the bill has
 * been stored or has become the current sale. A note that is still there later goes to
 * Reopening_Finish, or on a client to Reopening_FinishAtServer. Both ask whether the document
 * still stands: if so, nothing was cancelled and the note is dropped, otherwise its bill is stored
 * first.
 */
#include "journal/browser/Reopening.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/Rows.h"
#include "data/keys/Commands.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "journal/browser/DocumentActions.h"
#include "sale/bill/ChronoFiles.h"
#include "sale/bill/EqualSplit.h"
#include "sale/bill/TrackPayments.h"
#include "sale/bill/TrackStore.h"
#include "sale/bill/TrackTotals.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SaleMessages.h"
#include "sale/table/OpenTable.h"
#include "zones/Screens.h"

namespace {

// Between the cancellation and the open bill the rows are only here.
struct [[gnu::packed]] ReopenNote {
    Journal Store;
    uint8_t Terminal;
    uint16_t Type;
    uint32_t Number;
    TrackRecord Open;
    uint16_t Crc;

    DocumentId Id() const { return {Terminal, Type, Number}; }
};

Path ReopenNoteFile() { return DataFolder(DataFolders::Tracks) + "\\Reopen.bin"; }

void DropReopenNote() {
    // The flush makes the deletion last through a power cut. A note that came back would have its
    // bill stored once more.
    if (File_Delete(ReopenNoteFile())) TheDisk().FlushFolder(DataFolder(DataFolders::Tracks).View());
}

// The bill is a new one, of the waiter at the keys.
void TakeRows(TrackRecord& bill, const JournalDocEntry& document) {
    const TrackRecord& sold = document.Bill;
    std::ranges::copy(sold.Row, bill.Row);
    std::ranges::copy(sold.WaiterSlots, bill.WaiterSlots);
    bill.RowCount = sold.RowCount;
    bill.Waiter = sold.Waiter;
    bill.Covers = sold.Covers;
    bill.NextLinkGroup = sold.NextLinkGroup;
    bill.Training = document.Store == Journal::Training;
    // PutOnTable recognises the bill by this date and time when it looks whether an earlier run
    // has stored it already.
    bill.OpenDate = Date_TodayYYMMDD();
    bill.OpenTime = static_cast<uint32_t>(Time_NowHHMMSS());
    for (TrackRow& row : Rows(bill)) row.ExtraSelection = 0; // a share is a row of its own now
    // The payments go before the totals are computed, and SavedRowCount is set last, so that both
    // speak of the rows that remain.
    Track_DropPaymentRows(bill);
    Track_Recompute(bill);
    bill.SavedRowCount = bill.RowCount;
}

// Nothing means that the question was left without an answer, 0 that the bill goes on as a counter
// sale. The sold bill's table is offered as the default, or 0 when its number was none of a table.
std::optional<uint16_t> AskTable(const TrackHeader& sold) {
    CTrackSetupCursor kind;
    kind.Read(sold.Kind + 1);
    const bool hadTable = sold.Number != 0 && sold.Number < FirstCounterNumber;
    const int table = !hadTable ? 0 : sold.SplitId ? TableOfPart(sold.Number) : sold.Number;
    const auto typed = Keyboard_Ask({.Title = {"|t (0: |t)", {kind.Name, Word("Counter Mode")}},
                                     .Mode = KeyMode::Number,
                                     .Page = KeyboardPage::Digits,
                                     .Rules = {.Default = table, .Least = 0, .Greatest = FirstCounterNumber - 1}});
    return typed ? std::optional(static_cast<uint16_t>(typed->Value)) : std::nullopt;
}

// Taking the table fills the bill with what lies there, so rows or an owner in it mean that the
// table is in use; it is then given back.
bool TakeFreeTable(TrackRecord& bill, BillKey table) {
    if (!Table_Take(bill, table)) return false;
    if (bill.RowCount || bill.Owner) Table_Leave(bill);
    return bill.RowCount == 0 && bill.Owner == 0;
}

void CarryHistoryOver(const TrackRecord& sold, BillKey table) {
    if (!Chrono_IsEnabled(table.Kind)) return;
    Chrono_ReopenFromDocument({table.Kind, sold.EntryTerminal, sold.DocumentType, sold.CloseStamp}, table);
    const ChronoRecord reopened{ChronoCode::HistoryDocument};
    Chrono_Append(table, {&reopened, 1});
}

// Counts down from the top of the numbers, so that each waiter has a place apart: waiter 12 gets
// 65523.
uint16_t WaitingSaleNumber(const TrackRecord& bill) { return 0xFFFF - bill.CurrentOperator; }

// That a power cut has left. A counter sale waits for its waiter.
std::unique_ptr<ReopenNote> LeftReopenNote() {
    auto note = std::make_unique<ReopenNote>();
    if (!Record_Load(ReopenNoteFile(), *note)) return nullptr;
    if (note->Open.Number == 0) note->Open.Number = WaitingSaleNumber(note->Open);
    return note;
}

// Also true when it lies there already. False: other guests have sat down meanwhile.
bool PutOnTable(TrackRecord bill, BillKey table) {
    const auto found = std::make_unique<TrackRecord>();
    found->CurrentOperator = bill.CurrentOperator;
    if (!Table_Take(*found, table)) return false;
    bill.Kind = table.Kind;
    bill.Number = table.Number;
    const bool isThere = found->RowCount == 0 && found->Owner == 0
                             ? Bills().Store(bill)
                             : found->OpenDate == bill.OpenDate && found->OpenTime == bill.OpenTime;
    Bills().Release(table);
    return isThere;
}

} // namespace

bool JournalBrowser_ReopenDocument(Sale& sale, const ListedDocument& document) {
    const std::optional<uint16_t> number = AskTable(document.Bill);
    if (!number) return false;
    const BillKey table{static_cast<uint8_t>(document.Bill.Kind), *number};
    const DocumentId id = document.Id();
    const auto note = std::make_unique<ReopenNote>(document.Store, id.Terminal, id.Type, id.Number, sale.Bill);
    TrackRecord& bill = note->Open;
    if (table.Number && !TakeFreeTable(bill, table)) return Refuse(sale, SaleSays::NotNow, {Table_Label(table)});
    TakeRows(bill, document);
    ListedDocument moved = document;
    moved.Bill.Reopened = 1;
    // The note must be on disk before the cancellation begins. When it can't be saved, the
    // document isn't touched.
    if (!Record_Save(ReopenNoteFile(), *note) || !Document_TakeBack(moved, sale.Bill.CurrentOperator)) {
        Table_Leave(bill);
        Till_IsClient() ? Reopening_FinishAtServer() : DropReopenNote(); // perhaps only the server's answer was lost
        return Refuse(sale, SaleSays::Failure, {" "});
    }
    // A counter sale has the number 0 and isn't stored; it becomes the current sale.
    const bool isStored = table.Number && Bills().Store(bill);
    DropReopenNote();
    if (!isStored) {
        sale.Bill = bill;
        Screen_GoTo(sale.Event, Screens::Sales);
        return true;
    }
    CarryHistoryOver(document.Bill, table);
    Table_Leave(bill);
    Screen_Post(sale.Event, Screens::Sales, static_cast<uint8_t>(Command::Track), 0, table.Number,
                uint32_t{table.Kind} << 16);
    return true;
}

void Reopening_Finish() {
    const auto note = LeftReopenNote();
    if (!note || Till_IsClient()) return;
    TrackRecord& bill = note->Open;
    const bool isCancelled = !Giornale_FindDocument(note->Store, note->Id());
    // When the save fails the note stays, and the next call tries again.
    if (!isCancelled || Track_Save(bill.Kind, bill.Number, bill)) DropReopenNote();
}

void Reopening_FinishAtServer() {
    const auto note = LeftReopenNote();
    if (!note || !Till_IsClient()) return;
    const bool isOnlyOwn = note->Store != Journal::Main || note->Type == HotelDocument; // the index has none of these
    const std::optional<bool> stands =
        isOnlyOwn ? Giornale_FindDocument(note->Store, note->Id()).has_value() : Document_StandsAtServer(note->Id());
    // Without an answer from the server nobody knows whether the document was cancelled, so the
    // note stays as it is.
    if (!stands) return;
    TrackRecord& bill = note->Open;
    // The table comes first. If other guests have it, the bill goes to the waiter's own waiting
    // number, and if that fails too the note is kept.
    if (*stands || PutOnTable(bill, {bill.Kind, bill.Number}) || PutOnTable(bill, {0, WaitingSaleNumber(bill)}))
        DropReopenNote();
}
