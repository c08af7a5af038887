/*
 * Keeps open bills as raw files, one for each bill in a folder for its kind, and keeps an index in
 * step with them. ReadStored, WriteStored and DeleteStored do the work on bill files and index;
 * they take a Held, so the caller must have the lock, and they touch the file before the index.
 * What renumbers, moves or merges a bill works on a copy and gives it back once it is written, so
 * a failure leaves the caller's bill as it was. TrackIndex_Startup has to run first: it makes the
 * folders and fills the index. Lists of stock levels lie in a folder of their own.
 */
#include "bill/TrackStore.h"

#include "bill/BillDesk.h"
#include "bill/BillJoin.h"
#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/SaleInHand.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "core/Trace.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/StepNote.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/TrackSetups.h"
#include "data/system/Role.h"
#include "data/table/Table.h"
#include "platform/DiskFile.h"

namespace {

Path StockFolder() { return DataFolder(DataFolders::Tracks) + "\\STOCK"; }

// Kind 3 and number 12 give "STOCK3_00012.trk". Track_PurgeKind finds the files of a kind by this
// pattern, so both have to change together.
Path StockPath(uint8_t kind, uint16_t number) {
    return StockFolder() + Stringx("\\STOCK|i_|5#.trk", {kind, number}).View();
}

// "T3_00012.trk"
uint16_t NumberOf(const Stringx& file) { return static_cast<uint16_t>(file.ToLong(file.Find("_") + 1)); }

std::vector<FolderEntry> FilesOf(uint8_t kind) { return Folder_Entries(Track_Folder(kind) + "\\*.trk", Look::Files); }

// A bill that was moved keeps its old place in its header when the power went before it was written anew. No note tells
// of the new one then.
void TakePlace(TrackHeader& bill, uint8_t kind, uint16_t number) {
    // Number 0 means that the bill never had a place, so it has not moved. One that says 7 in the
    // file of number 12 has.
    const bool hasMoved = bill.Number != 0 && (bill.Number != number || bill.Kind != kind);
    if (kind < TrackKinds && hasMoved) bill.ShortSignature[0] = 0;
    // Companions keep the kind and number they carry, as these may differ from their file's. Only
    // a missing number is filled in for them.
    if (bill.Number == 0 || kind < TrackKinds) bill.Number = number;
    if (kind < TrackKinds) bill.Kind = kind;
}

// A client leaves the sale in hand alone here.
void DropHand(const TrackRecord& bill) {
    if (!Till_IsClient()) SaleInHand_DropOf(bill);
}

// Each kind leaves some printers out. What no kitchen was told of yet, as it was just typed or waits for its call, is
// for those of the new one.
void TakePrinters(TrackRecord& bill, uint8_t oldKind, uint8_t newKind) {
    if (newKind == oldKind) return;
    const uint32_t before = TrackSetup_Of(oldKind).Record.DisabledPrinters;
    const uint32_t now = TrackSetup_Of(newKind).Record.DisabledPrinters;
    for (TrackRow& row : Rows(bill)) {
        if (!ItemRows(row)) continue;
        // A row that was saved and isn't on hold counts as told, even if it was not sent.
        const bool isUntold = !row.Sent && (!row.Saved || row.OnHold);
        // A set bit leaves that printer out. With before 0110, now 0100 and a row mask of 0110,
        // the old bits are cleared and the new ones set: 0100 remains, and the printer of bit 0010
        // gets the row.
        if (isUntold && row.PrinterMask & before) {
            row.PrinterMask &= ~before;
            // A row on hold makes no order due: it goes out when it is called.
            bill.OrderDue |= !row.OnHold;
        }
        // Rows that were told already only gain bits here, so no printer is opened for them a
        // second time.
        row.PrinterMask |= now;
    }
}

// A damaged file is put aside, so that the next bill of that number doesn't replace what may still be read from it.
bool ReadStored(const Held& held, uint8_t kind, uint16_t number, StoredTrack& bill) {
    const Path path = Track_File(kind, number);
    const auto bytes = File_Read(path);
    // A file that is missing or can't be read now is no damaged one: it stays where it is, and so
    // does its index entry.
    if (!bytes) return false;
    StoredTrack stored;
    // The bytes are copied straight into the record, so only a file of exactly its size can be
    // one. A change to the layout of StoredTrack makes all older files count as damaged.
    if (bytes->size() == sizeof(stored)) {
        std::ranges::copy(*bytes, RoomOf(stored).begin());
        if (Track_IsSound(stored)) {
            // Only the stored part is replaced, and only by a sound bill. The tail of a
            // TrackRecord passed in here keeps what it held, which is why Track_Load rebuilds it.
            bill = stored;
            TakePlace(bill, kind, number);
            return true;
        }
    }
    Trace(TraceClass::Data, TraceLevel::Error, "Track_Load", "damaged: %s", {path});
    File_SetAside(path);
    TrackIndex_Remove(held, kind, number);
    return false;
}

bool WriteStored(const Held& held, uint8_t kind, uint16_t number, TrackRecord& bill, bool isNoted = false) {
    const Path path = Track_File(kind, number);
    StoredTrack stored = bill;
    // The rows are marked in the copy: if the write fails, the caller's rows still count as not
    // saved.
    for (TrackRow& row : std::span(stored.Row, stored.RowCount)) row.Saved = 1;
    // Writing over the old file is the last resort, and only for a noted bill, as it gives up the
    // whole replacement.
    if (!File_Replace(path, BytesOf(stored)) && !(isNoted && Disk_WriteOver(path.View(), BytesOf(stored))))
        return false;
    DropHand(bill);
    static_cast<StoredTrack&>(bill) = stored;
    TrackIndex_Put(held, kind, number, bill);
    return true;
}

void DeleteStored(const Held& held, uint8_t kind, uint16_t number) {
    File_Delete(Track_File(kind, number));
    TrackIndex_Remove(held, kind, number);
    // The companion has the same number. The call ends there, as CompanionKind is not below
    // TrackKinds.
    if (kind < TrackKinds) DeleteStored(held, CompanionKind, number);
}

// Works out from the rows what the file doesn't give. The rows must have been read before.
void RebuildTail(TrackRecord& bill) {
    const int item = FindRow(bill, ItemRows);
    bill.CurrentCourse = item >= 0 ? bill.Row[item].Course : 0;
    for (const TrackRow& row : Rows(bill)) {
        const auto sequence = static_cast<uint8_t>(row.Sequence);
        // Takes the highest sequence, as the rows need not lie in the order of payment.
        if (Is(row, RowType::Payment)) bill.LastPaymentSequence = std::max<uint8_t>(bill.LastPaymentSequence, sequence);
    }
    if (!bill.PaysByParts) bill.PartsTotal = 0;
    bill.NewCourse = Track_AllCoursesCalled(bill);
    Track_SetWaiterSlot(bill);
}

// That of the kind of table, else the first there is.
CDiscountCursor CoverChargeOf(uint8_t kind) {
    CDiscountCursor charge;
    // A charge set for the kind that can't be read falls back to the first cover charge in the
    // table. If there is none either, Number is 0 and AddCovers puts in no row.
    if (charge.Read(CoverCharge_OfKind(kind))) return charge;
    for (const auto& first : Table<DiscountChargeRecord>())
        if (first.Record.IsCover) return first;
    return CDiscountCursor();
}

// The kitchen need not hear of it.
void AddCovers(TrackRecord& bill, const ReservedTable& guests) {
    if (const CDiscountCursor charge = CoverChargeOf(guests.Kind); charge.Number) {
        TrackRow row{};
        row.Type = RowType::Covers;
        row.Item = charge.Number;
        row.Quantity = guests.Covers;
        // The row holds the amount for all guests: 4 covers at 250 make 1000.
        row.Amount = charge.Record.Value * guests.Covers;
        row.VatCode = charge.Record.TaxIndex;
        // The new row goes before all others and moves them down by one. Without the higher count,
        // the last saved row would fall out of the saved ones. A bill with nothing saved keeps its
        // 0.
        if (InsertRows(bill, 0, {&row, 1}) && bill.SavedRowCount) ++bill.SavedRowCount;
    }
    Track_Recompute(bill);
    // Has to follow Track_Recompute, which counts the covers anew from their rows and would leave
    // 0 where no charge was found.
    bill.Covers = guests.Covers;
}

} // namespace

Path Track_File(uint8_t kind, uint16_t number) {
    // NumberOf reads the number back from behind the underscore, so the pattern can't change
    // without it.
    return Track_Folder(kind) + Stringx("\\T|i_|5#.trk", {kind, number}).View();
}

Path Track_Folder(uint8_t kind) { return Stringx("|t\\Track|i", {DataFolder(DataFolders::Tracks), kind}); }

bool Track_IsSound(const StoredTrack& bill) {
    // The counts bound every walk over the fixed tables. A full table is still sound. What the
    // rows hold is not checked.
    return bill.RowCount <= RowRoom && bill.EventCount <= EventRoom && bill.VoidCount <= VoidRoom &&
           bill.ExtraRecordCount <= TextRoom;
}

void TrackIndex_Startup() {
    for (uint8_t kind = 0; kind <= CompanionKind; ++kind) {
        Folder_Create(Track_Folder(kind));
        // Taken anew for each kind, so others can get at the bills between two folders.
        const Held held(Track_Lock());
        // Cleared before the files are read, so the index ends up with nothing but what lies on
        // the disk.
        TrackIndex_Clear(held, kind);
        for (const FolderEntry& file : FilesOf(kind)) {
            StoredTrack bill;
            const uint16_t number = NumberOf(file.Name);
            if (ReadStored(held, kind, number, bill))
                TrackIndex_Put(held, kind, number, bill);
            else
                UnreadNotes.push_back(file.Full());
        }
    }
    // What waits there was paid, but is neither printed nor booked yet.
    Folder_Create(Track_Folder(QueueKind));
    Folder_Create(StockFolder());
}

bool Track_Load(uint8_t kind, uint16_t number, TrackRecord& bill) {
    {
        // The lock covers only the reading; what follows works on the caller's record.
        const Held held(Track_Lock());
        if (!ReadStored(held, kind, number, bill)) return false;
    }
    RebuildTail(bill);
    Track_TakeCalled(bill);
    return true;
}

bool Track_LoadHeader(uint8_t kind, uint16_t number, TrackHeader& header) {
    if (!Track_LoadHeaderFromPath(Track_File(kind, number), header)) return false;
    // Puts kind and number right in memory only. The file keeps its old header until the bill is
    // saved again.
    TakePlace(header, kind, number);
    return true;
}

bool Track_LoadHeaderFromPath(const Path& path, TrackHeader& header) {
    // Emptied before anything can fail: Track_ReadOwner doesn't look at the result and relies on
    // an owner of 0 then.
    header = {};
    const Held held(Track_Lock());
    const auto bytes = File_Read(path);
    // The header is the beginning of the stored bill. A file of the wrong size is only refused
    // here; putting it aside is left to ReadStored.
    if (!bytes || bytes->size() != sizeof(StoredTrack)) return false;
    std::copy_n(bytes->begin(), sizeof(header), RoomOf(header).begin());
    return true;
}

bool Track_Exists(uint8_t kind, uint16_t number) { return File_Exists(Track_File(kind, number)); }

uint16_t Track_ReadOwner(uint8_t kind, uint16_t number) {
    TrackHeader header;
    Track_LoadHeader(kind, number, header);
    // The head of a group carries a mark instead of a number. It gives 0, just as a single table
    // or a missing bill does.
    return header.Owner == HeadOfGroup ? 0 : header.Owner;
}

BillKey Track_HeadOf(BillKey table) {
    const uint16_t head = Track_ReadOwner(table.Kind, table.Number);
    // If table 14 belongs to 12, both 14 and 12 give 12. A table without a group gives itself.
    return {table.Kind, head ? head : table.Number};
}

// Kind and number choose the file but are not written into the header. If they differ from it, the
// next load takes the bill for a moved one and empties its ShortSignature.
bool Track_Save(uint8_t kind, uint16_t number, TrackRecord& bill) {
    const Held held(Track_Lock());
    return WriteStored(held, kind, number, bill);
}

bool Track_SaveNoted(uint8_t kind, uint16_t number, TrackRecord& bill) {
    const Held held(Track_Lock());
    return WriteStored(held, kind, number, bill, true);
}

// The file under the old number stays; only the caller knows whether it has to go.
bool Track_SaveAsNumber(TrackRecord& bill, uint16_t number) {
    TrackRecord stored = bill;
    stored.State = BillState::Opened;
    stored.Owner = 0;
    stored.Number = number;
    if (!Track_Save(stored.Kind, number, stored)) return false;
    // Must come before the assignment, while the bill still has its old number. WriteStored has
    // seen to the new one.
    DropHand(bill);
    bill = stored;
    return true;
}

// The file gets its new name first: so there is never a second bill with the same rows, whenever the power goes.
bool Track_MoveToKind(uint8_t oldKind, uint8_t newKind, TrackRecord& bill, uint16_t newNumber) {
    TrackRecord moved = bill;
    moved.State = BillState::Opened;
    moved.Number = newNumber;
    moved.Terminal = Setup().PosNumber;
    moved.Kind = newKind;
    moved.ShortSignature[0] = 0; // no note tells yet where it is
    TakePrinters(moved, oldKind, newKind);

    const Held held(Track_Lock());
    const Path from = Track_File(oldKind, bill.Number), to = Track_File(newKind, newNumber);
    // A bill that was never stored, or that keeps its place, has no file to rename and is just
    // written.
    const bool renames = !(from == to) && File_Exists(from);
    if (renames && !File_MoveNew(from, to)) return false;
    if (!WriteStored(held, newKind, newNumber, moved)) {
        // The old name comes back, so the bill is found where the caller's unchanged record says
        // it is.
        if (renames) File_MoveNew(to, from);
        return false;
    }
    DropHand(bill);
    // With the same place, this would take out the entry that WriteStored has just put in.
    if (!(from == to)) TrackIndex_Remove(held, oldKind, bill.Number);
    bill = moved;
    return true;
}

void Track_Delete(uint8_t kind, uint16_t number) {
    const Held held(Track_Lock());
    DeleteStored(held, kind, number);
}

void Track_DeleteForGood(uint8_t kind, uint16_t number) {
    Track_Delete(kind, number);
    TheDisk().FlushFolder(Track_Folder(kind).View());
}

std::vector<uint16_t> Track_DeleteByOwner(uint8_t kind, uint16_t owner) {
    std::vector<uint16_t> numbers;
    for (const FolderEntry& file : FilesOf(kind)) {
        TrackHeader header;
        const uint16_t number = NumberOf(file.Name);
        // Bills of no group have owner 0, so that value would match them all. The head itself
        // carries HeadOfGroup and is not matched by its number.
        if (!Track_LoadHeader(kind, number, header) || header.Owner != owner) continue;
        Track_Delete(kind, number);
        numbers.push_back(number);
    }
    return numbers;
}

bool Track_DeleteEmptyListed(const std::vector<OwnedTrack>& tracks) {
    bool deleted = false;
    for (const OwnedTrack& track : tracks) {
        TrackHeader header;
        // Only a header that was read can show that there are no rows; a bill that can't be read
        // stays.
        if (track.Member != 0 || !Track_LoadHeader(track.Kind, track.Number, header) || header.RowCount) continue;
        Track_Delete(track.Kind, track.Number);
        deleted = true;
    }
    return deleted;
}

bool Track_PurgeKind(uint16_t waiter, uint8_t kind) {
    bool all = true;
    const Held held(Track_Lock());
    for (const FolderEntry& file : FilesOf(kind)) {
        TrackRecord bill{};
        const uint16_t number = NumberOf(file.Name);
        // A client deletes without this check, so nothing can stay behind there.
        if (!Till_IsClient()) {
            const bool isRead = ReadStored(held, kind, number, bill);
            // Set after the reading, which may replace it, so that MustStay sees who is closing
            // the bills.
            bill.CurrentOperator = waiter;
            // ReadStored has put a damaged file aside, so it no longer exists here and its entry
            // and companion may go. A file still in place could not be read and keeps its number.
            if (isRead ? MustStay(bill) : File_Exists(file.Full())) { // what can't be read now can't be signed
                all = false;
                continue;
            }
        }
        DeleteStored(held, kind, number);
    }
    TheDisk().FlushFolder(Track_Folder(kind).View()); // a power cut can't bring them back
    for (const FolderEntry& file :
         Folder_Entries(StockFolder() + Stringx("\\STOCK|i_*.trk", {kind}).View(), Look::Files)) {
        File_Delete(file.Full());
    }
    // With bills left, the index and the open chronology must remain, as those bills still need
    // them.
    if (!all) return false;
    TrackIndex_Clear(held, kind); // also of tables that were opened but never stored
    Chrono_DeleteOpen(kind);
    return true;
}

bool Track_LoadMerge(uint8_t kind, uint16_t number, TrackRecord& bill) {
    const Held held(Track_Lock());
    // The copy lends its tail to the joined bill, as ReadStored fills only the stored part.
    TrackRecord joined = bill, coming = bill;
    // Training bills and real ones are never mixed.
    if (!ReadStored(held, kind, number, joined) || joined.Training != bill.Training) return false;
    // Only the coming rows change kind; those stored there already have its printers.
    TakePrinters(coming, bill.Kind, kind);
    if (!Track_Merge(joined, coming)) return false;
    if (!WriteStored(held, kind, number, joined)) return false;
    DropHand(bill);
    bill = joined;
    return true;
}

void Track_StampIntoKind(uint8_t kind, uint16_t number, TrackRecord& bill) {
    bill.State = BillState::Opened;
    bill.Terminal = Setup().PosNumber;
    bill.Kind = kind;
    bill.Number = number;
    bill.OpenDate = bill.StampDate = Date_TodayYYMMDD();
    bill.OpenTime = bill.StampTime = Time_NowHHMMSS();
    bill.VatOverride = NoVat;
    bill.HoldFrom = 0;
    bill.NextLinkGroup = 1;
    bill.Waiter = bill.CurrentOperator;
    // The slot is set last, once the waiter is known.
    Track_SetWaiterSlot(bill);
}

void Track_UpdateIndex(uint8_t kind, uint16_t number, TrackRecord& bill) {
    Track_StampIntoKind(kind, number, bill);
    const Held held(Track_Lock());
    // Only the index knows of the bill until it is saved: a restart before that forgets it.
    TrackIndex_Put(held, kind, number, bill);
}

void Track_TakeGuests(TrackRecord& bill, const ReservedTable& guests) {
    if (bill.Covers == 0) AddCovers(bill, guests);
    if (bill.Customer == 0) bill.Customer = guests.Customer;
    if (bill.GuestName[0]) return;
    TableCursor<CustomerRecord> customer;
    // The customer is read only if the booking has no name. If that fails, the empty name is
    // taken.
    const bool byCustomer = guests.Name.IsEmpty() && customer.Read(guests.Customer);
    (byCustomer ? customer.Name : guests.Name).CopyToBuffer(bill.GuestName, sizeof(bill.GuestName) - 1, '\0');
}

bool Track_CreateFromReservation(TrackRecord& bill, const ReservedTable& table) {
    const uint16_t number = Track_HeadOf({table.Kind, table.Number}).Number;
    TrackHeader there;
    // A file without rows blocks the table only if it belongs to no group. An empty group lets the
    // guests in, and its owner is carried over below so that the tables stay joined.
    if (Track_LoadHeader(table.Kind, number, there) && (there.RowCount || !there.Owner)) return false;
    Track_New(bill);
    bill.Kind = table.Kind;
    bill.Number = number;
    bill.Owner = there.Owner;
    // The stamp must be there before OpenTime borrows its seconds: booked for 1930 and stamped at
    // 154527, the bill opens at 193027.
    Track_StampNow(bill);
    bill.OpenDate = table.Date;
    // Others who had booked for the same time may have sat here before: the seconds tell their bills apart.
    bill.OpenTime = table.Time * 100 + bill.StampTime % 100;
    Track_TakeGuests(bill, table);
    return true;
}

std::vector<TrackRecord> Track_LoadAllOpen() {
    std::vector<TrackRecord> bills;
    // Held over all kinds, so a bill that moves meanwhile is neither missed nor listed twice.
    const Held held(Track_Lock());
    for (uint8_t kind = 0; kind < TrackKinds; ++kind) {
        for (const FolderEntry& file : FilesOf(kind)) {
            // The tail isn't rebuilt as in Track_Load: it stays zero in these bills.
            TrackRecord bill{};
            const uint16_t number = NumberOf(file.Name);
            if (ReadStored(held, kind, number, bill) && !IsSplitBase(bill)) bills.push_back(bill);
        }
    }
    return bills;
}

bool StockFile_Write(const std::vector<StockLevel>& levels, uint8_t kind, uint16_t number) {
    const Bytes bytes(reinterpret_cast<const uint8_t*>(levels.data()), levels.size() * sizeof(StockLevel));
    // An empty list writes nothing and gives false; a file from before stays until
    // StockFile_Delete.
    return !levels.empty() && File_Replace(StockPath(kind, number), bytes);
}

bool StockFile_Read(std::vector<StockLevel>& levels, uint8_t kind, uint16_t number) {
    levels.clear();
    const auto bytes = File_Read(StockPath(kind, number));
    if (!bytes) return false;
    // Only whole entries count: the bytes of two and a half give two.
    levels.resize(bytes->size() / sizeof(StockLevel));
    std::copy_n(bytes->begin(), levels.size() * sizeof(StockLevel), reinterpret_cast<uint8_t*>(levels.data()));
    return true;
}

void StockFile_Delete(uint8_t kind, uint16_t number) {
    const Held held(Track_Lock());
    File_Delete(StockPath(kind, number));
}
