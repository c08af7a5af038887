#include "sale/close/DocumentQueue.h"

#include "core/DateTime.h"
#include "core/Trace.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/sync/Worker.h"
#include "platform/DiskFile.h"
#include "sale/bill/SeatBills.h"
#include "sale/bill/TrackStore.h"
#include "sale/close/Closing.h"
#include "sale/close/Issue.h"

#include <set>

namespace {

constexpr int RetryMs = 1000;
constexpr uint16_t LastPlace = 0xFFFF;

Lock Turn; // of the thread, or of who finishes in its place
Lock Guard;
std::set<uint16_t> InWork;
Stringx Trouble;
std::unique_ptr<Worker> Queue;
std::atomic<bool> Stopping = false;

Path QueueFolder() { return Stringx("|t\\Track|i", {DataFolder(DataFolders::Tracks), QueueKind}); }

Path FileAt(uint16_t place) { return QueueFolder() + Stringx("\\T|i_|5#.trk", {QueueKind, place}).View(); }

std::vector<uint16_t> PlacesTaken() {
    std::vector<uint16_t> places;
    for (const FolderEntry& file : Folder_Entries(QueueFolder() + "\\T*.trk", Look::Files)) {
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

void Note(const Stringx& why) {
    const Held held(Guard);
    Trouble = why;
}

bool Sign(ClosedBill& closed) {
    TrackRecord& bill = closed.Bill;
    if (bill.ShortSignature[0] || NF525_IsRegistered(bill, Document_Kind(bill))) return true;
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
    Note(Stringx("|t: |t", {paper.Printer, PrinterState_Text(paper.Why)}));
    closed.Save();
    return false;
}

// One bill after the other: those behind one that can't be printed wait.
bool Work() {
    const Held held(Turn);
    for (const uint16_t place : PlacesTaken()) {
        if (Stopping) return false;
        ClosedBill closed(place);
        if (closed.IsThere() && !(Print(closed) && closed.Book())) return false;
    }
    Note("");
    return true;
}

// What the last run left is closed, though its file among the open bills may still be there.
void TakeOver(uint16_t place) {
    ClosedBill closed(place);
    if (!closed.IsThere()) return;
    if (!closed.Bill.DocumentPrinted && NF525_IsRegistered(closed.Bill, FiscalKind::Cancellation))
        closed.Withdraw();
    else
        closed.ReplaceOpen();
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
        static_cast<StoredTrack&>(Bill) = stored;
        Bill.CurrentOperator = Bill.Waiter;
        return;
    }
    if (bytes) { // it can't be printed, but somebody may still read it
        Trace(TraceClass::Data, TraceLevel::Error, "TrackQueue", "damaged: |t", {FileAt(place)});
        FS_MoveFile(FileAt(place), Stringx("|t.|t", {FileAt(place), std::string_view(Date_NowStamp())}));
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
    if (File_Replace(FileAt(Place), BytesOf(static_cast<const StoredTrack&>(Bill)))) return true;
    if (isNew) Withdraw();
    return false;
}

// Only its header has changed, which the disk writes as one.
bool ClosedBill::SavePrinted() {
    Bill.DocumentPrinted = 1;
    const OpenedFile file(FileAt(Place).View(), ShareAll);
    return file && file.Write(BytesOf(static_cast<const TrackHeader&>(Bill)), 0) && file.Flush();
}

void ClosedBill::ReplaceOpen() {
    if (Bill.KeepBill || Bill.PaysByParts) return;
    const auto number = static_cast<uint16_t>(Bill.Number ? Bill.Number : 0xFFFF - Bill.CurrentOperator);
    TrackRecord open{};
    if (!Track_Exists(Bill.Kind, number) || !Track_Load(Bill.Kind, number, open)) // or it was never stored
        return Track_Delete(Bill.Kind, number);
    if (open.OpenDate != Bill.OpenDate || open.OpenTime != Bill.OpenTime) return; // the table's next guests
    if (Bill.SeatFilter) { // those of the other seats have not paid yet
        if (open.SeatFilter != Bill.SeatFilter) return;
        Track_NextSeatBill(open);
        Track_Save(Bill.Kind, number, open);
        return;
    }
    constexpr uint16_t headOfTables = 0xFFFF;
    if (Bill.Owner == headOfTables) Track_DeleteByOwner(Bill.Kind, Bill.Number);
    Track_DeleteForGood(Bill.Kind, number);
}

bool ClosedBill::Book() {
    if (!Bill.KeepBill && !BookBill(Bill, WasThere)) return false;
    Withdraw();
    return true;
}

void ClosedBill::Withdraw() {
    File_Delete(FileAt(Place));
    const Held held(Guard);
    InWork.erase(std::exchange(Place, 0));
}

bool TrackQueue_Put(const TrackRecord& bill) {
    ClosedBill closed(bill);
    return closed.Save();
}

bool TrackQueue_Start() {
    if (Queue) return true;
    Stopping = false;
    for (const uint16_t place : PlacesTaken()) TakeOver(place);
    Queue = std::make_unique<Worker>(Work, RetryMs);
    Queue->Wake();
    return Queue->IsRunning();
}

bool TrackQueue_Finish() { return Work(); }

void TrackQueue_Stop() {
    Stopping = true;
    Queue.reset();
}

bool TrackQueue_IsRunning() { return Queue && Queue->IsRunning(); }

bool TrackQueue_IsEmpty() { return PlacesTaken().empty(); }

Stringx TrackQueue_Trouble() {
    const Held held(Guard);
    return Trouble;
}
