#include "data/system/SetupRecord.h"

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
    if (std::ranges::equal(BytesOf(Edited), BytesOf(InMemory))) return true;
    if (!TableRec_Write(SettingsPage, SettingsNumber, RoomOf(Edited))) {
        Discard();
        return false;
    }
    InMemory = Edited;
    return true;
}
