#include "shell/Start.h"

#include "bill/BillName.h"
#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/SaleInHand.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/board/IButton.h"
#include "core/board/Lamps.h"
#include "core/board/Rfid.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/StepNote.h"
#include "core/store/PageStore.h"
#include "customers/cards/TicketCheck.h"
#include "customers/cash/MoneyNote.h"
#include "customers/mail/MailQueue.h"
#include "data/accounts/AccountBackup.h"
#include "data/accounts/AccountFile.h"
#include "data/accounts/AccountStore.h"
#include "data/bill/BillNumbers.h"
#include "data/cards/CardBalances.h"
#include "data/keys/KeyItemLists.h"
#include "data/records/Tables.h"
#include "data/store/NewStore.h"
#include "data/store/StoreUndo.h"
#include "data/system/Alarms.h"
#include "data/system/BusinessDay.h"
#include "data/system/CodePage.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Region.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "fiscal/archive/ArchiveStore.h"
#include "fiscal/archive/ArchiveUpload.h"
#include "fiscal/archive/Recovery.h"
#include "fiscal/files/FiscalStart.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/screens/FiscalLogWindow.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/YearNumbers.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/draw/FontSet.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/ScreenLayout.h"
#include "handheld/orders/OrderDedup.h"
#include "handheld/protocol/Sessions.h"
#include "handheld/stations/Bluetooth.h"
#include "history/Cancellation.h"
#include "history/ChangedPayments.h"
#include "history/Reopening.h"
#include "journal/export/PeriodExport.h"
#include "journal/store/JournalFile.h"
#include "net/client/Away.h"
#include "net/client/BillNews.h"
#include "net/client/LogOn.h"
#include "net/client/MasterData.h"
#include "net/cloud/MasterData.h"
#include "net/cloud/MobileSummary.h"
#include "platform/Trouble.h"
#include "print/devices/CustomerDisplay.h"
#include "print/devices/DevicePlugins.h"
#include "print/devices/SpiDisplay.h"
#include "print/devices/net/DeviceManager.h"
#include "print/documents/DocumentTemplate.h"
#include "print/documents/PaperNote.h"
#include "print/ports/Printing.h"
#include "reports/booking/Settlement.h"
#include "reports/closing/EraseBills.h"
#include "reports/closing/ZClosing.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatUpkeep.h"
#include "reports/stats/TrainingData.h"
#include "sale/close/DocumentQueue.h"
#include "sale/menus/MenuLists.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/table/SendOrder.h"
#include "sale/table/SplitOff.h"
#include "sale/table/TableJoin.h"
#include "service/ServiceMessages.h"
#include "service/ServiceSwitches.h"
#include "service/backup/CardOwner.h"
#include "service/backup/DatabaseRestore.h"
#include "service/packages/Upgrade.h"
#include "service/support/SupportServer.h"
#include "setup/system/ModelLimits.h"
#include "shell/ClockCheck.h"
#include "shell/NewTill.h"
#include "shell/OtherTills.h"
#include "shell/Pictures.h"
#include "shell/RemoteView.h"
#include "shell/ShellMessages.h"
#include "shell/Standby.h"
#include "shell/StatusItems.h"
#include "zones/Screens.h"

namespace {

constexpr int ReaderPollMs = 200;

FiscalStart FiscalFiles = FiscalStart::Sound;
bool IsAudited = false; // the fiscal files are in order and know that the till runs

void NoteStop() {
    if (std::exchange(IsAudited, false))
        NF525_AuditEvent(AuditedOn::ShopTill, AuditType::TillStopped, 0, AuditCode::None);
}

std::unique_ptr<CIButton> KeyReader;
std::unique_ptr<RfidReader> CardReader;

void StartReaders() {
    KeyReader = std::make_unique<CIButton>();
    KeyReader->Open(ReaderPollMs);
    App_SetKeyReader(KeyReader.get());
    CardReader = std::make_unique<RfidReader>();
    CardReader->SetFraming({.Arrival = '$'}); // else a card that is laid down would be a typed amount
    CardReader->Open(ReaderPollMs);
}

// False: the store is damaged or lost. It stays as it is: only a backup may take its place.
bool OpenShopData() {
    for (int i = 0; i < static_cast<int>(DataFolders::Count); i++) {
        const Path folder = DataFolder(static_cast<DataFolders>(i));
        if (!folder.IsEmpty()) Folder_CreatePath(folder);
    }
    const bool isOpen = PageStore_SetupAll(), isTakenBack = StoreUndo::FinishInterrupted();
    if (!isOpen && !isTakenBack && !(NewTill_IsOne() && NewTill_Create())) return false;
    if (!Setup_Load() || !Store_IsWhole() || !SystemData_Load(SystemDataFile())) return false;
    // Other tills may have seen the changes. Or the power went before they heard of those for which key pages are still
    // to be made.
    if (isTakenBack && Till_IsClient()) DBSync_FallBehind();
    if ((isTakenBack || SystemData_GetStatusBits() != 0) && !Till_IsClient()) SystemData_NextCycle();
    return true;
}

// The till's counters are read first: a restore goes on with them.
bool RestoreShopData() {
    SystemData_Load(SystemDataFile());
    return DatabaseRestore_RunAtStart(RestoreUntil::Chosen) && Store_IsWhole();
}

} // namespace

void Config_LoadAll() {
    const SetupRecord& setup = Setup();
    Dict_Load();
    Fonts_SetCodePage(static_cast<uint8_t>(Shop_LettersOnScreen()));
    App_SetNumberStyleForCurrency(setup.Country);
    Touch_SetReportRelease(setup.ExtendedTouchMode);
    App_SetIdleViaBuzzer(!setup.TouchBeepOff);
    StatusItems_Show(setup.StatusBarItems);
    Standby_ApplySetting();
    CaseLed_Restore();
    Backlight_Restore();
}

void Till_StartScreens() {
    Fonts_CreateAll(0);
    ScreenList_Load();
    Pictures_StartLoading();
}

namespace {

// Only the software that wrote these files can go on with them. A technician brings it on his disk.
void InstallOlderSoftware() {
    const Path disk = [] {
        CMsgBox box;
        box.ShowModeless(ShellSays::NeedsDowngrade.Number, ShellSays::NeedsDowngrade.Text);
        return RunModal(ServiceMarker_FindVolume);
    }();
    if (Upgrade_InstallPackage(disk.CutRight(1)))
        Tell(ServiceSays::Upgraded);
    else
        Tell(ServiceSays::Failure);
}

// A disk can lose what it had confirmed last. An owner who sets numbers back goes further than to the last signed one.
void GiveNoNumberTwice() {
    const DocumentProgressives signedLast = FiscalDocuments.LastNumbers(Held(FiscalDocuments.Guard));
    const auto lost = [&](uint16_t document) {
        const uint32_t last = signedLast.Get({Setup().PosNumber, document});
        const bool isFirst = last == 1; // of a till that was tried out and emptied
        return last == DocCounters_Get(document) && !isFirst ? last : 0;
    };
    for (uint16_t n = 1; n <= Table_Capacity<DocumentRecord>(); n++)
        if (lost(n)) return void(DocCounters_Raise(lost));
}

// False: the till can't run. With files that are only faulty it does, but sells nothing.
bool StartFiscalCore(bool isSeen) {
    SupportKeys_Update();
    Away_CountOwnClosings();
    {
        FiscalLogWindow log;
        FiscalFiles = NF525_CheckFiscalFiles(log);
        log.End(isSeen && FiscalFiles == FiscalStart::Sound);
    }
    if (FiscalFiles == FiscalStart::NoKeys) return Tell(ShellSays::CriticalError), false;
    if (FiscalFiles == FiscalStart::NeedsDowngrade) return InstallOlderSoftware(), false;
    NF525_TidyArchiveStore(MostLooseArchives);
    SasUpload_Start();
    IsAudited = FiscalFiles == FiscalStart::Sound;
    if (!IsAudited) return true;
    if (DocCounters_AreLost() || !YearNumbers_AreKept()) NF525_RecoverDocumentNumbers();
    GiveNoNumberTwice();
    NF525_AuditStart();
    if (Nf525Restore_RecordPending()) NF525_RecoverDocumentNumbers(); // perhaps those of a till that broke
    return true;
}

bool IsBelow(DataFolders folder, const Path& file) {
    const Path path = DataFolder(folder);
    return !path.IsEmpty() && file.View().starts_with(path.View());
}

// Where a file can't be read, nothing can be booked, and so no day can be closed. The next start begins it anew, and
// somebody hears of it. Not the main store and fiscal files: these have ways of their own.
bool BeginAnew(const Path& file) {
    const bool isOfAccounts = file.FolderPart().IsSame(AccountFolder().View());
    if (isOfAccounts && file.View().ends_with("_Customer.bin"))
        return CustomerAccount_BeginAnew(static_cast<uint16_t>(file.FileName().ToLong()));
    if (file.IsSame(AccountIndex_Path().View())) return AccountIndex_BeginAnew();
    const bool isSmall = IsBelow(DataFolders::Database, file) && file.View().ends_with(".bin");
    const bool isList = isSmall || isOfAccounts || file.View().ends_with("_CardLog.bin");
    const bool isOfBooks = isList || IsBelow(DataFolders::Reports, file) || IsBelow(DataFolders::Tracks, file) ||
                           file.IsSame(Journal_Path(Journal::Main).View());
    return isOfBooks && File_SetAside(file);
}

void BeginUnreadAnew() {
    for (const Path& file : File_TakeUnread())
        if (BeginAnew(file)) UnreadNotes.push_back(file);
}

void OpenBills() {
    TextDoc_ConvertAll();
    TrackIndex_Startup();
    Chrono_Init();
    Table_FinishJoin();
    Track_DropStrayParts();
    SplitOff_Resume();
}

// And finishes what the last run left half done.
void OpenBooks() {
    CustomerAccounts_Start();
    if (!Till_IsClient()) {
        UsedTickets_Load(DataFolder(DataFolders::Database) + "\\TicketUsedToday.bin");
        Ticket_ForgetLost(); // a client may still have its bill in its hand
    }
    TrainingData_Prepare();
    Statistics_Start();
    Report_GrowStatFiles(); // a backup may have brought larger tables
    Money_Start();
    PaperNote_Start();
    if (!Till_IsClient()) Stock().Load(); // a new day empties it, and what is cancelled comes back into it
    ZClosing::FinishInterrupted();
    JournalPacking_Start();
    Cancellation_Finish();
    PaymentChange_Finish();
    if (!Till_IsClient()) Reopening_Finish();
    Client_LoadOwnCopies();
    SaleInHand_Start();
    TrackQueue_Start(); // sales that were not booked: all books must be open
    if (!Till_Linked()) SystemData.CounterSales = CounterSales_OfTheDay();
    SplitOff_EndResumed();
    OpenBills_FinishErasing();
    Reservations_Start();
    if (!Till_IsClient()) Orders_SignMissed();
    if (!Till_Linked()) Orders_ShowUnheard();
    HxuOrderDedup_Load();
    if (!Till_IsClient()) Stock().Reload(); // without what those sales held
}

void TellUnreadNotes() {
    bool isHalfDone = false;
    for (const Path& note : std::exchange(UnreadNotes, {})) {
        NF525_AuditEvent(AuditedOn::EveryTill, AuditType::IntegrityFault, 0, AuditCode::None, note);
        BillKey bill{};
        const bool isBill = std::sscanf(note.FileName().CStr(), "T%hhu_%hu.trk", &bill.Kind, &bill.Number) == 2;
        if (isBill && bill.Kind < TrackKinds && IsTableNumber(bill.Number))
            Tell(ShellSays::LostBill, {Bill_Name(bill)});
        else
            isHalfDone = true;
    }
    if (isHalfDone) Tell(ShellSays::HalfDone);
}

void StartServices() {
    MailQueue_Start();                           // a client has what it could not send alone
    const uint8_t silent = DevicePlugins_Bind(); // a server pours at once what the power has kept from its guests
    PosLink_Start();
    StartReaders();
    SpiDisplay_Start();
    TheDeviceManager().Open();
    Bluetooth_Start();
    Handhelds_Start(Bluetooth_LinkCount(), HandheldPort);
    DevicePlugins_TellSilent(silent);
    RemoteView_StartStored();
    BackOfficePoll_Start();
    MobileReportUpload_Start();
}

} // namespace

bool Till_Start(bool isSeen) {
    SupportFtp_DeleteJobFiles();
    // A shop that can't be written is not lost: no backup may take its place.
    if (!OpenShopData() && (LastTrouble == Trouble::DiskLocked || !RestoreShopData())) {
        Tell(LastTrouble == Trouble::DiskLocked ? ServiceSays::Failure : ShellSays::CriticalError);
        return false;
    }
    OtherTills_Announce();
    App_CheckServiceMenu();
    StatusItems_Create();
    Config_LoadAll();
    Tables_Load();
    OtherTills_Join();                           // it may end the till's role as a client: before any book is opened
    if (!Setup().FirstSetupDone) NewTill_Fill(); // later, what is missing was deleted
    NewVersion_TakePages();
    SysMode_ApplyFeatureLimits();
    Model_ApplyLimits();
    if (!StorageCard_CheckAtStart()) return false; // before anything is written to the card
    KeyItemLists_Build();
    Menu_RebuildLists();
    CardBalances_Start();
    BeginUnreadAnew();
    OpenBills();
    if (!StartFiscalCore(isSeen)) return false;
    OpenBooks();
    TellUnreadNotes();
    StartServices();
    return true;
}

void Till_FollowSettings() {
    Model_ApplyLimits();
    Config_LoadAll();
    Pictures_StartLoading();
    KeyItemLists_Build();
    Menu_RebuildLists();
    for (const AlarmKind kind : {AlarmKind::Macro, AlarmKind::Menu, AlarmKind::Report}) Alarms_Replace(kind);
}

uint16_t Till_FirstScreen() {
    if (FiscalFiles != FiscalStart::Sound)
        return FiscalFiles == FiscalStart::NeedsCompany ? Screens::CompanyData : Screens::FiscalAccess;
    // Between a closing and the next sale the clock can still be put right, and before it ends a month.
    const auto endsMonth = [] { return !Till_IsClient() && ZReport_MonthlyDue(); };
    if (!Clock_CheckPlausible(true) && (NF525_ReadOutOfWork() || endsMonth())) return Screens::DateTime;
    return Setup().FirstSetupDone ? Screens::Start : Screens::FirstStart;
}

void Till_Stop() {
    RemoteView_Enable(false);
    BackOfficePoll_Stop();
    MobileReportUpload_Stop();
    App_SetKeyReader(nullptr);
    KeyReader.reset();
    CardReader.reset();
    CustomerDisplay_Stop();
    SpiDisplay_Stop();
    SasUpload_Stop();
    OtherTills_Leave();
    Handhelds_Stop();
    PosLink_Stop();
    JournalPacking_Stop();
    SaleInHand_Stop();
    TrackQueue_Stop();
    MailQueue_Stop();
    Statistics_Stop();
    Printers_Stop();
    DevicePlugins_Release();
    TheDeviceManager().Close();
    Bluetooth_Stop();
    CustomerAccounts_Stop();
    NoteStop();
    PageStore_Close(MainStore);
}

// Some thread may be writing: it ends its write, and nobody begins another one.
void Till_CloseBooks() {
    SaleInHand_Write();
    NoteStop();
    JournalLock.lock();
    FiscalDocuments.Guard.lock();
    PageStore_CloseMainLocked();
}
