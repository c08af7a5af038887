/*
 * Copies the main store before a group of changes and puts the copy back unless they are kept.
 * While the ".changing" note exists, the copy counts; renaming that note to ".kept" is the one
 * step that makes the changes count. FinishInterrupted reads from these notes what a restart has
 * to finish.
 */
#include "data/store/StoreUndo.h"

#include "core/file/File.h"
#include "core/file/TextFile.h"
#include "core/store/PageStore.h"
#include "data/store/StoreImage.h"
#include "data/system/SystemData.h"
#include "platform/TakeLine.h"

static Path StoreBefore() { return PageStore_Path(MainStore) + ".before"; }
static Path ChangingNote() { return PageStore_Path(MainStore) + ".changing"; } // the old store counts while it is there
static Path KeptNote() { return PageStore_Path(MainStore) + ".kept"; } // what the other one becomes: a path, then text

static Lock OneAtATime;

StoreUndo::StoreUndo() : Only(OneAtATime, std::try_to_lock), SlotHead(SystemData_GetCode()) {
    if (!Only) return;
    const ShutStore shut;
    // The note comes after the whole copy: at a restart it would have even half a copy put back.
    IsReady = File_Copy(PageStore_Path(MainStore), StoreBefore(), true) && File_Replace(ChangingNote(), {});
}

StoreUndo::~StoreUndo() {
    if (!IsReady) return;
    ShutStore shut;
    if (File_Move(StoreBefore(), PageStore_Path(MainStore)) && shut.OpenReplaced(SlotHead)) File_Delete(ChangingNote());
}

static void FinishKept() {
    const std::string note = File_ReadText(KeptNote()).value_or("");
    std::string_view text = note;
    const std::string_view target = TakeLine(text);
    // The note stays after a failure, so the next start tries again.
    if (!target.empty() && !File_Replace(target, TextBytes(text))) return;
    for (const Path& file : {StoreBefore(), KeptNote()})
        if (File_Exists(file)) File_Delete(file);
}

bool StoreUndo::Keep(const Path& file, std::string_view text) {
    const std::string note = std::string(file.View()).append("\n").append(text);
    if (!IsReady || !File_Replace(ChangingNote(), TextBytes(note)) || !File_Move(ChangingNote(), KeptNote()))
        return false;
    IsReady = false;
    FinishKept();
    return true;
}

bool StoreUndo::FinishInterrupted() {
    if (!File_Exists(ChangingNote())) {
        FinishKept();
        return false;
    }
    const Path store = PageStore_Path(MainStore);
    ShutStore shut;
    if (File_Exists(store + ".log")) File_Delete(store + ".log"); // of the changes, if the store couldn't be opened
    // Without a copy, it was already moved back before the interruption, and just the note is left
    // to delete.
    if (File_Exists(StoreBefore()) && !File_Move(StoreBefore(), store)) return false;
    File_Delete(ChangingNote());
    return shut.Open();
}
