#include "shell/Hooks.h"

#include "core/Hooks.h"
#include "core/board/Rfid.h"
#include "core/store/PageStore.h"
#include "data/system/Audit.h"
#include "data/system/SystemData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/store/DocumentStore.h"
#include "gui/Hooks.h"
#include "gui/draw/Display.h"
#include "journal/store/JournalFile.h"
#include "shell/BackgroundTick.h"

namespace {

// Some thread may be writing when the window closes: it ends its write, and nobody begins another one.
void CloseBooks() {
    JournalLock.lock();
    FiscalDocuments.Guard.lock();
    PageStore_CloseMainLocked();
}

} // namespace

void Hooks_Install() {
    SlotHead.Call = SystemData_GetCode;
    SetSlotHead.Call = SystemData_SetCode;
    StoreChanged.Call = [] { SystemData_SetDbModified(true); };
    TypeCharacter.Call = [](uint8_t letter) { App.Keys.Post({{WindowKey::Character, letter}, false}); };
    BackgroundTick.Call = App_BackgroundTick;
    SaveBeforeEnd.Call = CloseBooks;
    Audit.Call = [](const AuditEntry& entry) { return NfAuditTrail.Append(entry); };
}
