/*
 * Holds the settings in memory and exchanges them with one record of the main store; an edit is
 * merged into what is in force by then.
 */
#include "data/system/SetupRecord.h"

#include "core/Bits.h"
#include "core/store/TableRecord.h"
#include "data/system/SetupEdit.h"

namespace {

constexpr uint16_t SettingsPage = 1, SettingsNumber = 1;

SetupRecord InMemory;

} // namespace

const SetupRecord& Setup() { return InMemory; }
void Setup_Use(const SetupRecord& record) { InMemory = record; }

bool Setup_Load() {
    SetupRecord stored;
    if (!TableRec_Read(SettingsPage, SettingsNumber, RoomOf(stored))) return false;
    InMemory = stored;
    return true;
}

bool SetupEdit::Save() {
    SetupRecord next = InMemory;
    Mem_TakeChanges(RoomOf(next), BytesOf(Before), BytesOf(Edited));
    const bool isStored = std::ranges::equal(BytesOf(next), BytesOf(InMemory)) ||
                          TableRec_Write(SettingsPage, SettingsNumber, RoomOf(next));
    if (isStored) InMemory = next;
    // The edit starts anew from the settings in force, so the destructor's Save after an explicit
    // one finds nothing to write.
    Discard();
    return isStored;
}
