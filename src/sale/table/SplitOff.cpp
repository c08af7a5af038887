#include "sale/table/SplitOff.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/Rows.h"
#include "sale/bill/ChronoFiles.h"
#include "sale/bill/TrackStore.h"
#include "sale/stock/StockControl.h"
#include "sale/table/TableGroups.h"
#include "sale/table/TableJoin.h"

namespace {

struct [[gnu::packed]] SplitNote {
    uint32_t OpenDate, OpenTime; // of the part
    uint16_t Target;             // 0: the part is to be paid
    uint16_t TargetCrc;          // before it got the part
    StoredTrack Rest;
    uint16_t Crc;
};

Lock Guard; // the queue of closed bills has a thread of its own
std::unique_ptr<SplitNote> Waiting;
bool HasLeft = false;

Path SplitNoteFile() { return DataFolder(DataFolders::Tracks) + "\\Split.bin"; }

void DropNote(const Held&) {
    if (!Waiting) return;
    Waiting.reset();
    File_Delete(SplitNoteFile());
    TheDisk().FlushFolder(DataFolder(DataFolders::Tracks).View());
}

bool WriteNote(const Held&, const SplitNote& note) {
    HasLeft = false;
    Waiting = std::make_unique<SplitNote>(note);
    if (!Record_Save(SplitNoteFile(), *Waiting)) Waiting.reset();
    return Waiting != nullptr;
}

TrackRecord RestOf(const SplitNote& note) {
    TrackRecord rest{};
    static_cast<StoredTrack&>(rest) = note.Rest;
    return rest;
}

// On a full disk the note stays: whoever ends the split stores the table once more.
void StoreRest(const Held& held) {
    TrackRecord rest = RestOf(*Waiting);
    HasLeft = true;
    if (Track_HasNoSaleRows(rest))
        Table_Forget(rest);
    else if (!Track_Save(rest.Kind, rest.Number, rest))
        return;
    DropNote(held);
}

bool StoreAt(BillKey target, TrackRecord& part, bool joins) {
    if (joins) return Track_LoadMerge(target.Kind, target.Number, part);
    return Track_SaveAsNumber(part, target.Number);
}

} // namespace

bool SplitOff_Begin(const TrackHeader& part, const TrackRecord& rest) {
    const Held held(Guard);
    return WriteNote(held, {part.OpenDate, part.OpenTime, 0, 0, rest, 0});
}

bool SplitOff_Settle(const TrackHeader& closed) {
    const Held held(Guard);
    if (!Waiting || Waiting->Target || closed.KeepBill) return false;
    const TrackRecord rest = RestOf(*Waiting);
    const bool isOfTable = closed.Number == rest.Number || closed.Number == 0 || closed.Number > FirstCounterNumber;
    if (!isOfTable || closed.OpenDate != Waiting->OpenDate || closed.OpenTime != Waiting->OpenTime) return false;
    if (Chrono_IsEnabled(rest.Kind))
        Chrono_CloseToDocument({rest.Kind, rest.Number},
                               {rest.Kind, closed.EntryTerminal, closed.DocumentType, closed.CloseStamp},
                               !Track_HasNoSaleRows(rest));
    StoreRest(held);
    return true;
}

bool SplitOff_End() {
    const Held held(Guard);
    DropNote(held);
    return std::exchange(HasLeft, false);
}

MoveAnswer SplitOff_MoveTo(BillKey target, const TrackRecord& part, const TrackRecord& rest) {
    const MoveAnswer answer = Bills().CanMoveOrJoin(part, target);
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined) return answer;
    TrackRecord moved = part;
    {
        const Held held(Guard);
        if (!WriteNote(held, {0, 0, target.Number, Table_StoredCrc(target), rest, 0})) return MoveAnswer::Failed;
        if (StoreAt(target, moved, answer == MoveAnswer::Joined)) StoreRest(held);
    }
    if (!SplitOff_End()) return MoveAnswer::Failed;
    if (moved.HasStockItems) Stock().ApplyTrack(moved, true);
    return answer;
}

void SplitOff_Resume() {
    const Held held(Guard);
    Waiting = std::make_unique<SplitNote>();
    if (!Record_Load(SplitNoteFile(), *Waiting)) return Waiting.reset();
    if (Waiting->Target && Table_StoredCrc({Waiting->Rest.Kind, Waiting->Target}) != Waiting->TargetCrc)
        StoreRest(held);
}

bool Track_HasNoSaleRows(const TrackRecord& bill) { return !AnyRow(bill, LineRows + RowTypes{RowType::Covers}); }

void Table_Forget(const TrackHeader& table) {
    if (table.Owner == HeadOfGroup) Track_DeleteByOwner(table.Kind, table.Number);
    Track_DeleteForGood(table.Kind, table.Number);
}
