/*
 * Keeps a copy of each track setup in the backup store and holds the quick button labels on a page
 * of the main store. Storing a setup renews its copy at once. The repair visits each number: a
 * readable main record renews the copy, otherwise a readable copy is written back.
 */
#include "data/records/TrackSetupStore.h"

#include "core/file/File.h"
#include "data/table/MasterEdit.h"

namespace {

constexpr uint16_t LabelPage = 16;

// Kind by kind: button 2 of kind 1 is label 7 and starts at byte 98.
uint32_t LabelAt(int kind, int button) { return (kind * QuickButtonCount + button) * QuickButtonLabelLength; }

void RenewCopy(uint16_t n) {
    CTrackSetupCursor setup;
    TrackSetupRecord copy;
    const Path file = PageStore_Path(BackupStore);
    if (file.IsEmpty() || !setup.Read(n)) return;
    const Held held(TableLock<TrackSetupRecord>());
    // An equal copy ends it here, so the backup store isn't reopened for writing without need.
    if (Table_Read(n, copy, BackupStore) && std::ranges::equal(BytesOf(copy), BytesOf(setup.Record))) return;
    PageStore_Close(BackupStore);
    // A missing backup file is first created empty.
    if ((File_Exists(file) || File_Replace(file, {})) && PageStore_Open(BackupStore))
        Table_Write(n, setup.Record, BackupStore);
    // Also after a failed write the store goes back to read-only.
    PageStore_Close(BackupStore);
    PageStore_OpenReadOnly(BackupStore);
}

} // namespace

bool TrackSetup_Store(uint16_t n, const TrackSetupRecord& setup) {
    if (!MasterEdit<TrackSetupRecord>::Store(n, setup)) return false;
    RenewCopy(n);
    return true;
}

void TrackSetups_Repair() {
    if (PageStore_Path(BackupStore).IsEmpty()) return;
    for (uint16_t n = 1; n <= Table_Capacity<TrackSetupRecord>(); n++) {
        CTrackSetupCursor setup;
        if (setup.Read(n))
            RenewCopy(n);
        else if (Table_Read(n, setup.Record, BackupStore))
            setup.Write(n);
    }
}

Stringx QuickButton_Label(int kind, int button) {
    constexpr char neverWritten = '\xFF';
    char label[QuickButtonLabelLength];
    const bool isThere = PageStore_Read(MainStore, LabelPage, LabelAt(kind, button), RoomOf(label));
    // A first byte of 0xFF marks a label that was never written; it reads as empty.
    return isThere && label[0] != neverWritten ? Text(label) : Stringx("");
}

bool QuickButton_SetLabel(int kind, int button, const Stringx& text) {
    char label[QuickButtonLabelLength];
    text.CopyTo(label);
    return PageStore_Write(MainStore, LabelPage, LabelAt(kind, button), BytesOf(label));
}
