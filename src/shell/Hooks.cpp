#include "shell/Hooks.h"

#include "core/Hooks.h"
#include "core/board/Rfid.h"
#include "data/system/Audit.h"
#include "data/system/SystemData.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/Hooks.h"
#include "gui/draw/Display.h"
#include "setup/Hooks.h"
#include "shell/BackgroundTick.h"
#include "shell/Pictures.h"
#include "shell/RemoteView.h"
#include "shell/Start.h"
#include "shell/StatusItems.h"

void Hooks_Install() {
    SlotHead.Call = SystemData_GetCode;
    SetSlotHead.Call = SystemData_SetCode;
    StoreChanged.Call = [] { SystemData_SetDbModified(true); };
    TypeCharacter.Call = [](uint8_t letter) { App.Keys.Post({{WindowKey::Character, letter}, false}); };
    ApplySettings.Call = Config_LoadAll;
    StatusItemsChosen.Call = StatusItems_Show;
    ResizePictureMemory.Call = App_ResizeImageRepository;
    EnableRemoteView.Call = RemoteView_Enable;
    BackgroundTick.Call = App_BackgroundTick;
    SaveBeforeEnd.Call = Till_CloseBooks;
    Identity.Call = NfRestaurantData_ForPaper;
    Audit.Call = [](const AuditEntry& entry) { return NfAuditTrail.Append(entry); };
}
