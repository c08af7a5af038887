#include "shell/Hooks.h"

#include "core/Hooks.h"
#include "core/board/Rfid.h"
#include "core/file/DataFolders.h"
#include "data/store/Hooks.h"
#include "data/system/Audit.h"
#include "data/system/SystemData.h"
#include "fiscal/export/PackageSignature.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/Hooks.h"
#include "gui/draw/Display.h"
#include "handheld/stations/Bluetooth.h"
#include "print/devices/net/LoopbackLink.h"
#include "sale/bill/TrackIndex.h"
#include "sale/bill/TrackStore.h"
#include "service/Hooks.h"
#include "service/packages/Imports.h"
#include "service/packages/Upgrade.h"
#include "service/support/UpgradeFetch.h"
#include "handheld/stations/Bluetooth.h"
#include "print/devices/net/LoopbackLink.h"
#include "shell/BackgroundTick.h"
#include "shell/Program.h"
#include "shell/RemoteView.h"
#include "shell/Start.h"

void Hooks_Install() {
    SlotHead.Call = SystemData_GetCode;
    SetSlotHead.Call = SystemData_SetCode;
    StoreChanged.Call = [] { SystemData_SetDbModified(true); };
    PackageSignature.Call = Package_HasSignature;
    MainStoreFormatted.Call = [] {
        for (uint8_t kind = 0; kind <= CompanionKind; kind++) Track_PurgeKind(0, kind);
    };
    InstallPackage.Call = [] { return Upgrade_InstallPackage(DataFolder(DataFolders::Import)); };
    ApplyImport.Call = [] {
        Import_FromArchives(DataFolder(DataFolders::Import) + "\\Import*.Qgz");
        return Import_AtStart(false) == Imported::Data;
    };
    FetchUpgrade.Call = SwUpgrade_FetchAndInstall;
    Board_Reboot.Call = Program_RestartAtOnce;
    RemoteAssist_Connect.Call = RemoteView_ConnectTo;
    SettingsReplaced.Call = Till_FollowSettings;
    TypeCharacter.Call = [](uint8_t letter) { App.Keys.Post({{WindowKey::Character, letter}, false}); };
    BackgroundTick.Call = App_BackgroundTick;
    SaveBeforeEnd.Call = Till_CloseBooks;
    CallBluetoothPrinter.Call = BthOutConnUsingIWrap_Start;
    Identity.Call = NfRestaurantData_ForPaper;
    Audit.Call = [](const AuditEntry& entry) { return NfAuditTrail.Append(entry); };
}
