#include "sale/table/TableJoin.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "sale/bill/ChronoFiles.h"
#include "sale/bill/TrackStore.h"

namespace {

// Stands while a join is under way. When the target is no longer what it was, it has taken the source's rows.
struct [[gnu::packed]] JoinNote {
    uint8_t SourceKind, TargetKind;
    uint16_t SourceNumber, TargetNumber;
    uint16_t TargetCrc; // before the join
    uint16_t Crc;
};

Path NoteFile() { return DataFolder(DataFolders::Tracks) + "\\Join.bin"; }

// Also on a full disk. A note that stayed would cost the source's rows at the next start.
void ClearNote() {
    File_Delete(NoteFile());
    TheDisk().FlushFolder(DataFolder(DataFolders::Tracks).View());
}

uint16_t StoredCrc(uint8_t kind, uint16_t number) {
    TrackRecord stored{};
    Track_Load(kind, number, stored);
    return Crc16(BytesOf(static_cast<const StoredTrack&>(stored)));
}

// Its rows are on the target. What is told of them goes along, or the next guests of the table would inherit it.
void LeaveSource(BillKey source, BillKey target) {
    Chrono_MoveFile(target, source);
    Track_DeleteForGood(source.Kind, source.Number);
}

} // namespace

bool Table_Join(TrackRecord& bill, BillKey target) {
    const BillKey source{bill.Kind, bill.Number};
    JoinNote note{source.Kind, target.Kind, source.Number, target.Number, StoredCrc(target.Kind, target.Number), 0};
    if (!Record_Save(NoteFile(), note)) return false;
    const bool joined = Track_LoadMerge(target.Kind, target.Number, bill);
    if (joined) LeaveSource(source, target);
    ClearNote();
    return joined;
}

void Table_FinishJoin() {
    JoinNote note;
    if (!Record_Load(NoteFile(), note)) return;
    const bool joined = StoredCrc(note.TargetKind, note.TargetNumber) != note.TargetCrc;
    if (joined) LeaveSource({note.SourceKind, note.SourceNumber}, {note.TargetKind, note.TargetNumber});
    ClearNote();
}
