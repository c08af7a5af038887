/*
 * Fills the hooks, which are slots for functions, so that code in lower folders can call upper
 * ones without including them. Many slots take a function as it is; a lambda stands where
 * arguments or results have to be adapted, or where one call has several steps. Installing only
 * assigns, and the work is done when a hook is called. It therefore has to come before the first
 * use of a hook.
 */
#include "shell/Hooks.h"

#include "bill/ChronoFiles.h"
#include "bill/SaleInHand.h"
#include "bill/SalesDesk.h"
#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/Hooks.h"
#include "core/board/Rfid.h"
#include "core/file/DataFolders.h"
#include "customers/cash/MoneyNote.h"
#include "data/store/Hooks.h"
#include "data/system/Audit.h"
#include "data/system/BusinessDay.h"
#include "data/system/CodePage.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/export/PackageSignature.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/store/FiscalStore.h"
#include "gui/Hooks.h"
#include "gui/draw/Display.h"
#include "gui/screen/Messages.h"
#include "gui/screen/News.h"
#include "gui/settings/TableEditLock.h"
#include "handheld/HandheldMenuFile.h"
#include "handheld/KeyItemRefresh.h"
#include "handheld/protocol/Sessions.h"
#include "handheld/stations/Bluetooth.h"
#include "history/Cancellation.h"
#include "history/ChangedPayments.h"
#include "history/DocumentActions.h"
#include "link/Requests.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "net/client/Away.h"
#include "net/client/BillNews.h"
#include "net/client/ClosedBills.h"
#include "net/client/MasterData.h"
#include "net/client/ServerBillDesk.h"
#include "net/cloud/MasterData.h"
#include "net/files/ServiceJobs.h"
#include "net/server/OpenBills.h"
#include "print/Hooks.h"
#include "print/devices/net/LoopbackLink.h"
#include "reports/Hooks.h"
#include "sale/close/DocumentQueue.h"
#include "sale/menus/MenuLists.h"
#include "service/Hooks.h"
#include "service/MasterReset.h"
#include "service/ServiceSwitches.h"
#include "service/backup/CardOwner.h"
#include "service/packages/Exports.h"
#include "service/packages/Imports.h"
#include "service/packages/Upgrade.h"
#include "service/support/UpgradeFetch.h"
#include "setup/Hooks.h"
#include "setup/system/SystemMenus.h"
#include "shell/BackgroundTick.h"
#include "shell/Pictures.h"
#include "shell/Program.h"
#include "shell/RemoteView.h"
#include "shell/ShellMessages.h"
#include "shell/Start.h"
#include "shell/StatusItems.h"

static bool FetchNewData() {
    // Both checks come before the box, so a till without a link, or one that is up to date, gets
    // its false at once and shows nothing.
    if (!Server().IsConnected() || !DBSync_IsBehind()) return false;
    // It needs its name: an unnamed box would be gone before the catching up begins.
    const WaitBox wait(Says::Executing, {Word("Processing")});
    return DBSync_CatchUp();
}

void Hooks_Install() {
    SlotHead.Call = SystemData_GetCode;
    SetSlotHead.Call = SystemData_SetCode;
    StoreChanged.Call = [] { SystemData_SetDbModified(true); };
    PackageSignature.Call = Package_HasSignature;
    UnicodeOfLetter.Call = Shop_UnicodeOf;
    CardIsForeign.Call = StorageCard_IsForeign;
    // The result is turned round: a bill may go only after its purge has been registered.
    MustStay.Call = [](TrackRecord& bill) { return !NF525_RegisterOnce(bill, FiscalKind::PurgedBill); };
    SendChronology.Call = PosLink_SendChronology;
    FetchChronology.Call = PosLink_GetChronology;
    FetchDocumentChronology.Call = PosLink_GetChronology;
    ReopenChronology.Call = PosLink_ReopenChronology;
    SalesWait.Call = [] {
        Money_Finish(); // and what else a full disk has kept out of some books
        // Both are called before the return, whose chain of || would skip them once an earlier
        // part is true.
        const bool isTakenBack = Cancellation_Finish(), isRepaid = PaymentChange_Finish(); // of this day's sales
        if (!Till_IsClient()) Stock().Save();
        Statistics_Rest(Held(StatLock)); // with the money in the drawer
        // True means that something still waits. If the client's own copies aren't finished, the
        // queue isn't tried in this call.
        return !Client_FinishOwnCopies() || !TrackQueue_Finish() || !isTakenBack || !isRepaid;
    };
    TellIssuer.Call = Journal_NoteTakenBack;
    CancellationIsOnPaper.Call = PosLink_NoteSentToPrinter;
    RoomIsCharged.Call = HotelPlugin_FinishTrack;
    ClientDayEnded.Call = Away_KeepNumbers; // or its last sale would seem lost at the next start
    SendToBackOffice.Call = Cloud_ExportMasterData;
    MainStoreFormatted.Call = [] {
        // CompanionKind is itself the last kind to be purged. The sale in hand is forgotten after
        // the stored ones, as it must not outlive them.
        for (uint8_t kind = 0; kind <= CompanionKind; kind++) Track_PurgeKind(0, kind);
        SaleInHand_Forget();
    };
    ResetOperatingData.Call = Report_ResetAll;
    ServiceDiskIsIn.Call = [] { return ServiceMarker_FindVolume().has_value(); };
    InstallPackage.Call = [] { return Upgrade_InstallPackage(DataFolder(DataFolders::Import)); };
    ApplyImport.Call = [](KeyPagesOf whose) {
        Import_WaitingArchives();
        // Only Imported::Data counts as success. The waiting archives are taken in first, and
        // their outcome doesn't change the answer.
        return Import_AtStart(false, whose) == Imported::Data;
    };
    FetchUpgrade.Call = SwUpgrade_FetchAndInstall;
    Board_Reboot.Call = Program_RestartAtOnce;
    RemoteAssist_Connect.Call = RemoteView_ConnectTo;
    SettingsReplaced.Call = Till_FollowSettings;
    TypeCharacter.Call = [](uint8_t letter) { App.Keys.Post({{WindowKey::Character, letter}, false}); };
    MenuListsChanged.Call = Menu_RebuildLists;
    GroupsChanged.Call = [] { HxuMenu_BuildFile(); };
    ApplySettings.Call = Config_LoadAll;
    StatusItemsChosen.Call = StatusItems_Show;
    HandheldLinksChanged.Call = [] { Handhelds_Start(Bluetooth_LinkCount(), HandheldPort); };
    ResizePictureMemory.Call = App_ResizeImageRepository;
    EnableRemoteView.Call = RemoteView_Enable;
    BackgroundTick.Call = App_BackgroundTick;
    FollowNews.Call = App_FollowNews;
    PersonAnswered.Call = ClientLink_EndBehindQuestion;
    // Null unless the till asks the server. The role is looked at on each call, so a change of it
    // needs no new installation.
    SalesAtServer.Call = []() -> SalesDesk* { return Till_AsksServer() ? &ServerBills() : nullptr; };
    ServeLink.Call = [] { Server().Serve(); };
    ServerWaitTouched.Call = [] {
        if (PosRole_ChangeWhileWaiting()) Program_RestartAtOnce();
    };
    FollowNewData.Call = [] {
        // Done whether or not there is new data; the answer comes from FetchNewData alone.
        KeyItems_RefreshIfChanged();
        return FetchNewData();
    };
    ClaimTable.Call = [](uint8_t table) {
        const std::optional<uint16_t> answer(PosLink_ClaimDataTable(table));
        // An empty answer is handed on as it is and never equals TableGranted. After a grant the
        // new data is fetched before the caller hears of it, so that editing starts from the
        // current record.
        if (table != NoTableHeld && answer == TableGranted)
            FetchNewData(); // an old record would take back what was changed elsewhere
        return answer;
    };
    // The port has to be below 256, as the cast keeps only its low eight bits.
    ClaimNumber.Call = [](uint32_t port) { return PosLink_ClaimNumber(static_cast<uint8_t>(port)); };
    SendUpdate.Call = [](std::span<const ChangeEntry> changes) {
        // While the wait for the server is on the screen, a failed update brings no message of its
        // own.
        if (!DBSync_SendToServer(changes) && !ServerWait_IsUp()) Tell(ShellSays::NotAtServer);
    };
    // An empty value only asks whether the view is running; true or false switches it.
    SwitchRemoteView.Call = [](std::optional<bool> on) { return on ? RemoteView_Enable(*on) : RemoteView_IsRunning(); };
    ExportDatabase.Call = DataExport_ToFolder;
    SaveBeforeEnd.Call = Till_CloseBooks;
    SettleMonth.Call = NF525_SettleMonth;
    CallBluetoothPrinter.Call = BthOutConnUsingIWrap_Start;
    Identity.Call = NfRestaurantData_ForPaper;
    Audit.Call = [](const AuditEntry& entry) {
        // A copy, because the caller's entry is const. An entry without a name gets the one that
        // stands for NoOperator, so the trail isn't handed an empty operator by oversight.
        AuditEntry named = entry;
        if (named.Operator.IsEmpty()) named.Operator = NF525_NameOfOperator(NoOperator);
        return NfAuditTrail.Append(named);
    };
}
