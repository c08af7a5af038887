#include "sale/close/DocumentQueue.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/SaleInHand.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/Trace.h"
#include "core/file/FileSystem.h"
#include "core/file/StepNote.h"
#include "core/sync/Worker.h"
#include "customers/mail/MailQueue.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "journal/reader/Lookup.h"
#include "platform/DiskFile.h"
#include "reports/booking/BookBill.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/close/Issue.h"
#include "sale/pay/PartsOfBill.h"
#include "sale/table/SplitOff.h"
#include "sale/table/StoredBill.h"

#include <set>

namespace {

constexpr int RetryMs = 1000;
constexpr uint16_t LastPlace = 0xFFFF;

Lock Turn; // of the thread, or of who finishes in its place
Lock Guard;
std::set<uint16_t> InWork;
std::set<uint16_t> StillOpen; // what they have paid still stands on an open bill
Stringx Trouble;
std::unique_ptr<Worker> Queue;
std::atomic<bool> Stopping = false;

Path FileAt(uint16_t place) { return Track_File(QueueKind, place); }

std::vector<uint16_t> PlacesTaken() {
    std::vector<uint16_t> places;
    for (const FolderEntry& file : Folder_Entries(Track_Folder(QueueKind) + "\\T*.trk", Look::Files)) {
        places.push_back(static_cast<uint16_t>(file.Name.ToLong(file.Name.Find("_") + 1)));
    }
    return places;
}

// Behind the last one, so that bills are printed in the order in which they were closed.
uint16_t TakePlace() {
    const Held held(Guard);
    std::vector<uint16_t> taken = PlacesTaken();
    taken.insert(taken.end(), InWork.begin(), InWork.end());
    uint16_t place = taken.empty() ? uint16_t{1} : *std::ranges::max_element(taken) % LastPlace + 1;
    while (std::ranges::count(taken, place)) ++place;
    InWork.insert(place);
    return place;
}

// The file has no room of their own for who voided a bill and why. They take that of who opened it and of a refund's
// reason, which a voided bill has no use for.
StoredTrack QueuedFormOf(const TrackRecord& bill) {
    StoredTrack stored = bill;
    const bool isVoided = bill.DocumentType == VoidedBill;
    if (!isVoided && Setup().ReportToOwner < 2) stored.Waiter = bill.CurrentOperator; // who has taken the money
    if (!isVoided) return stored;
    stored.Operator = bill.CurrentOperator;
    stored.ReasonIndex = bill.VoidReason;
    return stored;
}

TrackRecord BillOfQueued(const StoredTrack& stored) {
    TrackRecord bill{};
    static_cast<StoredTrack&>(bill) = stored;
    bill.CurrentOperator = stored.Waiter;
    if (stored.DocumentType != VoidedBill) return bill;
    bill.CurrentOperator = stored.Operator;
    bill.VoidReason = stored.ReasonIndex;
    bill.ReasonIndex = 0;
    return bill;
}

void Note(const Stringx& why) {
    const Held held(Guard);
    Trouble = why;
}

bool Sign(ClosedBill& closed) {
    TrackRecord& bill = closed.Bill;
    if (bill.ShortSignature[0] || NF525_FindSignatures(bill, Document_Kind(bill))) return true;
    return Document_Sign(bill, [&] { return closed.Save(); });
}

bool Print(ClosedBill& closed) {
    if (closed.Bill.DocumentPrinted) return true;
    if (!Sign(closed)) {
        Note("Fiscal");
        return false;
    }
    const PrintOutcome paper = Document_Print(closed.Bill);
    if (WasPrinted(paper.Result)) return closed.SavePrinted();
    Note(paper.Fault());
    closed.Save();
    return false;
}

// Until it is booked, the same money, points or credit could be spent once more.
bool SpendsBalance(const TrackRecord& bill) {
    return bill.AccountCharge || AnyRow(bill, Payment_IsCard) || AnyRow(bill, IsFidelityDiscount);
}

bool IsAtHotel(const TrackRecord& bill) { return bill.RoomText[0] && !bill.DocumentType && !bill.DocumentPrinted; }

// One bill after the other: those behind one that can't be printed wait.
bool Work() {
    const Held held(Turn);
    for (const uint16_t place : PlacesTaken()) {
        if (Stopping) return false;
        ClosedBill closed(place);
        if (!closed.IsThere() || IsAtHotel(closed.Bill)) continue;
        if (!Print(closed)) return false;
        if (!closed.Book()) {
            Note(Word("Journal"));
            return false;
        }
    }
    Note("");
    return true;
}

// The next guests of the table begin theirs.
void CloseHistory(const TrackRecord& bill, uint16_t number) {
    if (!Chrono_IsEnabled(bill.Kind)) return;
    const DocumentId id = DocumentId_Of(bill);
    const uint16_t type = id.Type == VoidedBill ? 0 : id.Type;
    Chrono_CloseToDocument({bill.Kind, number}, {bill.Kind, id.Terminal, type, id.Number}, bill.SeatFilter != 0);
}

// Of a bill that is paid in parts the last one takes it.
bool TakesStock(const TrackRecord& bill) {
    const bool isSold = !bill.KeepBill && bill.DocumentType != VoidedBill;
    return bill.HasStockItems && isSold && (!bill.PaysByParts || bill.PartsOpen == 1);
}

bool WasTakenBack(ClosedBill& closed) {
    if (closed.Bill.DocumentType == VoidedBill && !closed.Bill.DocumentPrinted)
        return !NF525_IsRegistered(closed.Bill, FiscalKind::OpenBill) || !closed.SavePrinted();
    if (IsAtHotel(closed.Bill)) return !RoomIsCharged(closed.Bill) || !closed.SavePrinted();
    return !closed.Bill.DocumentPrinted && NF525_IsRegistered(closed.Bill, FiscalKind::Cancellation);
}

// What the last run left is closed, though its file among the open bills may still be there.
void TakeOver(uint16_t place) {
    ClosedBill closed(place);
    if (!closed.IsThere()) return UnreadNotes.push_back(FileAt(place));
    if (WasTakenBack(closed)) return closed.Withdraw();
    SaleInHand_Settle(closed.Bill);
    closed.ReplaceOpen();
    const TrackRecord& bill = closed.Bill;
    if (bill.DocumentType == VoidedBill && bill.PrintedMask) Kitchen_Alarm(bill, Kitchen_Names(bill.PrintedMask));
    if (bill.DocumentPrinted) closed.Book(); // it doesn't wait for a printer that fails
}

} // namespace

ClosedBill::ClosedBill(uint16_t place) : Bill{}, WasThere(true) {
    {
        const Held held(Guard);
        if (!InWork.insert(place).second) return;
    }
    Place = place;
    const auto bytes = File_Read(FileAt(place));
    StoredTrack stored{};
    if (bytes && bytes->size() == sizeof stored) std::ranges::copy(*bytes, RoomOf(stored).begin());
    if (bytes && bytes->size() == sizeof stored && Track_IsSound(stored)) {
        Bill = BillOfQueued(stored);
        return;
    }
    if (bytes) { // it can't be printed, but somebody may still read it
        Trace(TraceClass::Data, TraceLevel::Error, "TrackQueue", "damaged: |t", {FileAt(place)});
        File_SetAside(FileAt(place));
    }
    const Held held(Guard);
    InWork.erase(std::exchange(Place, 0));
}

ClosedBill::~ClosedBill() {
    const Held held(Guard);
    InWork.erase(Place);
}

bool ClosedBill::Save() {
    const bool isNew = Place == 0;
    if (isNew) Place = TakePlace();
    if (File_Replace(FileAt(Place), BytesOf(QueuedFormOf(Bill)))) {
        const bool isOver = isNew && Bill.DocumentType != VoidedBill; // that is when it is signed
        if (isOver) SaleInHand_DropOf(Bill);
        return true;
    }
    if (isNew) Withdraw();
    return false;
}

// Only its header has changed, which the disk writes as one.
bool ClosedBill::SavePrinted() {
    Bill.DocumentPrinted = 1;
    const StoredTrack stored = QueuedFormOf(Bill);
    const OpenedFile file(FileAt(Place).View(), ShareAll);
    return file && file.Write(BytesOf(static_cast<const TrackHeader&>(stored)), 0) && file.Flush();
}

bool ClosedBill::ReplaceOpen() {
    const bool isDone = TakeOffOpen();
    const Held held(Guard);
    StillOpen.erase(Place);
    if (!isDone) StillOpen.insert(Place);
    return isDone;
}

bool ClosedBill::TakeOffOpen() {
    const uint16_t number = Bill.Number;
    if (TakesStock(Bill)) Stock().ApplyClosedTrack(Bill, WasThere);
    if (SplitOff_Settle(Bill)) return true; // the other guests of its table stay
    if (Bill.KeepBill) return true;         // still open
    if (number == 0) {                      // stored only if something was made for it before it was paid
        if (Bill_IsStillOpen(Bill)) Track_DeleteForGood(Bill.Kind, Bill_PlaceOf(Bill).Number);
        return true;
    }
    TrackRecord open{};
    const bool isStored = Track_Exists(Bill.Kind, number) && Track_Load(Bill.Kind, number, open);
    if (isStored && !IsSameBill(open, Bill) && open.OpenDate != 0) return true; // the table's next guests
    if (Bill.PaysByParts && Bill.PartsOpen != 1) return !isStored || Parts_TakeOffStored(open, Bill);
    const bool isVoided = Bill.DocumentType == VoidedBill;
    if (isVoided && isStored && !Statistics_BookGivenBack(open, {}, Bill.Terminal)) return false;
    CloseHistory(Bill, number);
    if (Bill.SeatFilter && !isVoided) { // the guests of the other seats have not paid yet
        if (!isStored || open.SeatFilter != Bill.SeatFilter) return true;
        Track_NextSeatBill(open);
        // A server keeps it: it tells its kitchen when the till ends the bill.
        if (!Till_Linked() && Track_HaveSeatsPaid(open)) {
            Track_DeleteForGood(Bill.Kind, number);
            return true;
        }
        Track_Recompute(open);
        return Track_Save(Bill.Kind, number, open);
    }
    if (Bill.Owner == HeadOfGroup) Track_DeleteByOwner(Bill.Kind, number);
    if (isStored)
        Track_DeleteForGood(Bill.Kind, number);
    else
        Track_Delete(Bill.Kind, number); // from the list of open bills
    return true;
}

bool ClosedBill::Book() {
    const bool isStillOpen = [&] {
        const Held held(Guard);
        return StillOpen.contains(Place);
    }();
    if (isStillOpen && !(WasThere && ReplaceOpen())) return false;
    if (TakesStock(Bill) && !Stock().SaveChanges()) return false; // only this file knows what it took
    SplitOff_Settle(Bill);                                        // of one that is paid in parts
    if (!Bill.KeepBill && !BookBill(Bill, WasThere)) return false;
    const bool isMailed = !Bill.KeepBill && !Bill.Voided && !Till_IsClient() &&
                          Customer_GetsDocumentsByMail(Bill.Customer) &&
                          MailQueue_Add(MailedDocument_Of(Bill, Bill.CurrentOperator));
    if (!Bill.KeepBill) Track_EndSplit(Bill); // not sooner: the statistics ask the base what they have counted
    Leave();                                  // if the power brings it back, the books know it
    // But its guest would get it twice, and the statistics know only the last of those that waited together.
    if (isMailed || WasThere) TrackQueue_Flush();
    return true;
}

void ClosedBill::Withdraw() {
    Leave();
    TrackQueue_Flush();
}

void ClosedBill::Leave() {
    if (Place == 0) return;
    File_Delete(FileAt(Place));
    const Held held(Guard);
    InWork.erase(std::exchange(Place, 0));
}

bool TrackQueue_Takes(const TrackRecord& bill, const DocumentRecord& document) {
    CPrinterCursor printer;
    return !Till_IsClient() && bill.Number == 0 && !SpendsBalance(bill) && printer.Read(document.Printer) &&
           printer.Record.Type == PrinterType::FiscalA && TrackQueue_IsRunning();
}

bool TrackQueue_Put(const TrackRecord& bill) {
    ClosedBill closed(bill);
    if (!closed.Save()) return false;
    closed.ReplaceOpen();
    if (bill.HasStockItems) Stock().TellOthers();
    return true;
}

bool TrackQueue_Start() {
    if (Queue) return true;
    for (const uint16_t place : PlacesTaken()) TakeOver(place);
    Queue = std::make_unique<Worker>(Work, RetryMs);
    Queue->Wake();
    return Queue->IsRunning();
}

bool TrackQueue_Finish() { return Work(); }

void TrackQueue_Stop() {
    Stopping = true;
    Queue.reset();
    Stopping = false;
}

void TrackQueue_Flush() { TheDisk().FlushFolder(Track_Folder(QueueKind).View()); }

bool TrackQueue_IsRunning() { return Queue && Queue->IsRunning(); }

bool TrackQueue_IsEmpty() { return PlacesTaken().empty(); }

Stringx TrackQueue_Trouble() {
    const Held held(Guard);
    return Trouble;
}
