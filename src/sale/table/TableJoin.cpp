#include "sale/table/TableJoin.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/TrackStore.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/StepNote.h"
#include "data/bill/RowUpkeep.h"
#include "data/table/Table.h"
#include "sale/table/TableState.h"

#include <bit>

namespace {

// Stands while a join is under way. When the target is no longer what it was, it has taken the source's rows.
struct [[gnu::packed]] JoinNote {
    uint8_t SourceKind, TargetKind;
    uint16_t SourceNumber, TargetNumber;
    uint16_t Parts;     // of the source, when it is these that are joined
    uint16_t TargetCrc; // before the join
    uint16_t Crc;
};

Path NoteFile() { return DataFolder(DataFolders::Tracks) + "\\Join.bin"; }

// Also on a full disk. A note that stayed would cost the source's rows at the next start.
void ClearNote() { StepNote_Drop(NoteFile()); }

// Its rows are on the target. What is told of them goes along, or the next guests of the table would inherit it.
void LeaveSource(BillKey source, BillKey target) {
    Chrono_MoveFile(target, source);
    Track_DeleteForGood(source.Kind, source.Number);
}

void LeaveParts(BillKey target, uint16_t parts) {
    const int first = std::countr_zero(parts) + 1;
    if (target.Number <= LastTable)
        Chrono_MoveFile(target, {target.Kind, PartNumber(target.Number, first)});
    else
        parts &= parts - 1; // the first one holds them all
    Track_DeleteSplitParts(target.Kind, target.Number, parts);
}

bool WriteNote(BillKey source, BillKey target, uint16_t parts) {
    JoinNote note{source.Kind, target.Kind, source.Number, target.Number, parts, Table_StoredCrc(target), 0};
    return Record_Save(NoteFile(), note);
}

// Who booked is still looked for by his name when he sits down with others.
void KeepGuest(TrackRecord& joined, const Stringx& name, uint16_t waiter) {
    const bool hasName = joined.GuestName[0] || name.IsEmpty();
    if (hasName && joined.Waiter == waiter) return;
    if (!hasName) name.CopyToBuffer(joined.GuestName, sizeof joined.GuestName - 1, '\0');
    if (joined.Waiter != waiter) Track_GiveTo(joined, waiter);
    Track_Save(joined.Kind, joined.Number, joined);
}

} // namespace

bool Table_StoreRejoined(TrackRecord& joined, uint16_t parts) {
    const BillKey target{joined.Kind, joined.Number};
    if (!WriteNote(target, target, parts)) return false;
    const bool stored = Track_Save(target.Kind, target.Number, joined);
    if (stored) LeaveParts(target, parts);
    ClearNote();
    return stored;
}

bool Table_Join(TrackRecord& bill, BillKey target) {
    const BillKey source{bill.Kind, bill.Number};
    const Stringx name = Text(bill.GuestName);
    const uint16_t waiter = Table_WaiterWith(bill, target);
    if (!WriteNote(source, target, 0)) return false;
    const bool joined = Track_LoadMerge(target.Kind, target.Number, bill);
    if (joined) LeaveSource(source, target);
    ClearNote();
    if (joined) KeepGuest(bill, name, waiter);
    return joined;
}

// Guests who were only seated, and tables that were pushed together, have none yet.
uint16_t Table_WaiterWith(const TrackHeader& coming, BillKey target) {
    TrackHeader there{};
    Track_LoadHeader(target.Kind, target.Number, there);
    if (there.Waiter == 0 && there.Customer) return 0; // a regular is greeted by whoever opens his table
    return there.Waiter == 0 || Table_IsOnlySeated(there) ? coming.Waiter : there.Waiter;
}

void Table_FinishJoin() {
    JoinNote note;
    if (!StepNote_Load(NoteFile(), note)) return;
    const bool joined = Table_StoredCrc({note.TargetKind, note.TargetNumber}) != note.TargetCrc;
    const BillKey target{note.TargetKind, note.TargetNumber};
    if (joined && note.Parts) LeaveParts(target, note.Parts);
    if (joined && !note.Parts) LeaveSource({note.SourceKind, note.SourceNumber}, target);
    ClearNote();
}

uint16_t Table_StoredCrc(BillKey table) {
    TrackRecord stored{};
    Track_Load(table.Kind, table.Number, stored);
    return Crc16(BytesOf(static_cast<const StoredTrack&>(stored)));
}
