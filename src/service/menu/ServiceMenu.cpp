#include "service/menu/ServiceMenu.h"

#include "core/file/Folder.h"
#include "core/file/UsbDisk.h"
#include "data/accounts/AccountUpkeep.h"
#include "data/accounts/Accounts.h"
#include "data/cards/CardBackup.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "journal/store/JournalFile.h"
#include "service/MasterReset.h"
#include "service/ServiceMessages.h"
#include "service/ServiceSwitches.h"
#include "service/backup/UsbBackup.h"
#include "service/exchange/ExchangeScreen.h"
#include "service/packages/Exports.h"
#include "service/packages/Imports.h"
#include "service/packages/ManualPackage.h"
#include "service/packages/Upgrade.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/ServiceMenuZones.h"
#include "zones/Theme.h"

namespace {

constexpr Msg AskTraining{60, "Do you want download_Training EJ?"};
constexpr Colour Offered = Theme::White, NotOffered = Theme::Dim;

// Where an item is run: on the disk with the marker.
struct Visit {
    Path Disk; // with its backslash
    EventRecord& Event;

    Path Root() const { return Disk.CutRight(1); }
};

void Upgrade(const Visit& visit) {
    if (!Upgrade_InstallPackage(visit.Root())) return Tell(ServiceSays::Failure);
    Tell(ServiceSays::Upgraded);
    Program_End(visit.Event, ProgramEnd::SwitchOff);
}

void CopyArchive(Journal journal, const Path& disk) {
    const ArchiveCopy copy = Journal_CopyLatestArchive(journal, disk);
    if (copy == ArchiveCopy::NoneThere) return Tell(ServiceSays::NoData);
    TellResult(copy == ArchiveCopy::Done);
}

void DownloadJournals(const Visit& visit) {
    CopyArchive(Journal::Main, visit.Disk);
    if (Setup().TrainingJournal && Confirm(AskTraining)) CopyArchive(Journal::Training, visit.Disk);
}

void ImportArchives(const Visit& visit) {
    WhileExecuting("Import", [&] { return Import_FromArchives(visit.Disk + "Import*.Qgz"); });
}

void ExportData(const Visit& visit) {
    TellResult(WhileShowing(ServiceSays::Transferring, "USB PEN", [&] { return DataExport_ToFolder(visit.Disk); }));
}

// The launcher makes it, once the program has ended.
void SystemBackup_Request(const Visit& visit) {
    if (!Launcher_IsThere()) return Tell(ServiceSays::NotNow, {Dict_Text({Diz_Utility, "System BackUp   "})});
    if (!File_Replace(visit.Disk + "Quendal_Backup_Drovel.on", {})) return Tell(ServiceSays::Failure);
    Program_End(visit.Event, ProgramEnd::ToLauncher);
}

bool ConfirmErasing(const char* what) {
    return ConfirmTwice(Says::EraseAll, {Stringx("(|t)", {Dict_Text({Diz_Utility, what})})});
}

void ResetAll(const Visit& visit) {
    if (!ConfirmErasing("Master Reset    ")) return;
    if (!WhileExecuting("MASTER RESET", Report_ResetAll)) Tell(ServiceSays::Failure);
    Program_End(visit.Event, ProgramEnd::SwitchOff);
}

void ResetAccounts(const Visit& visit) {
    if (!ConfirmErasing("Customer Account Reset")) return;
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::SpecialFunction, NoOperator, AuditCode::AccountsCleared,
                     Stringx("Global Balance Eur |E", {CustomerAccounts_Total()}));
    if (!CustomerAccounts_Clear() || !CustomerAccounts_ClearBackup()) Tell(ServiceSays::Failure);
    Program_End(visit.Event, ProgramEnd::SwitchOff);
}

void ResetCards(const Visit& visit) {
    if (!ConfirmErasing("Card Reset     ")) return;
    if (!Cards_Clear()) Tell(ServiceSays::Failure);
    Screen_GoTo(visit.Event, Screens::Start);
}

void InstallManual(const Visit& visit) {
    TellResult(WhileShowing(ServiceSays::Waiting, "",
                            [&] { return ManualPackage_InstallFromUsb(visit.Disk + ManualPackages); }));
}

void ExportItems(const Visit& visit) {
    if (!WhileExecuting("EXPORT", [&] { return PluConfig_ExportText(visit.Disk + "Q7RPluConfig.txt"); }))
        Tell(ServiceSays::Failure);
}

bool Always(const Visit&) { return true; }
bool Never(const Visit&) { return false; }
template<ServiceSwitch S> bool Switched(const Visit& visit) { return ServiceMenu_ReadSwitches(visit.Disk) & S; }
bool HasUpgrade(const Visit& visit) { return Upgrade_FindPackage(visit.Root()).has_value(); }
bool HasJournal(const Visit&) { return File_GetSize(Journal_Path(Journal::Main)) >= 0; }
bool HasArchives(const Visit&) {
    return Journal_LatestArchive(Journal::Main) || Journal_LatestArchive(Journal::Training);
}
bool HasManual(const Visit& visit) { return !Folder_Entries(visit.Disk + ManualPackages, Files).empty(); }

struct ServiceItem {
    uint8_t Number; // that of its zone, plus 1
    const char* Label;
    bool (*IsAvailable)(const Visit&);
    void (*Run)(const Visit&);
};

constexpr ServiceItem Items[] = {
    {1, "Software Upgrade", HasUpgrade, Upgrade},
    {2, "EJ BackUp       ", HasJournal, [](const Visit& visit) { TellResult(Journal_BackupToFolder(visit.Disk)); }},
    {3, "EJ DownLoad     ", HasArchives, DownloadJournals},
    {4, " ", Never, ImportArchives}, // unless the layout itself has its zone switched on
    {5, "Data Export     ", Always, ExportData},
    {6, "System BackUp   ", Always, SystemBackup_Request},
    {7, "Master Reset    ", Switched<MasterResetSwitch>, ResetAll},
    {8, "Customer Account Reset", Switched<AccountResetSwitch>, ResetAccounts},
    {9, "Card Reset     ", Switched<CardResetSwitch>, ResetCards},
    {11, "Import User Manual", HasManual, InstallManual},
    {12, "Export PLU Config", Always, ExportItems},
    {13, "Dynamic Data", Always, [](const Visit& visit) { Screen_GoTo(visit.Event, Screens::MemoryDivision); }},
};

class ServiceMenu : public Screen {
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Turn(EventRecord& event) override {
        if (MarkerWatch.IsDue() && !ServiceMarker_FindVolume()) Screen_GoTo(event, Screens::Start);
    }

    Path Disk;
    Interval MarkerWatch{2000};
};

void ServiceMenu::Enter(EventRecord& event) {
    const auto disk = ServiceMarker_FindVolume();
    if (!disk) return Screen_GoTo(event, Screens::Start);
    Disk = *disk;
    const TouchZone style = ScreenLayout_Zone(ServiceMenuZones::LabelStyle);
    for (const ServiceItem& item : Items) {
        const bool isAvailable = item.IsAvailable({Disk, event});
        const TouchZone zone = ScreenLayout_Zone(item.Number - 1);
        if (isAvailable) ScreenLayout_EnableZone(item.Number - 1, true);
        Screen_DrawText(zone.X0 + style.X0, zone.Y0 + style.Y0, Dict_Text({Diz_Utility, item.Label}).View(),
                        {style.X1 & 0xFF, isAvailable ? Offered : NotOffered});
    }
}

void ServiceMenu::On(EventRecord& event) {
    if (event.Code == ZoneCode::Back) {
        File_Delete(Disk + ServiceMarkerName); // or the start screen would lead back here
        event.ExitAfterwards = true;
        return Screen_GoTo(event, Screens::FiscalAccess);
    }
    const auto item = std::ranges::find(Items, event.Arg, &ServiceItem::Number);
    if (event.Code == ZoneCode::Choose && item != std::end(Items)) item->Run({Disk, event});
}

} // namespace

void ServiceMenu_Run(EventRecord& event) { ServiceMenu().Run(event); }

void ServiceWatch::Enter(EventRecord& event) {
    if (ServiceMarker_FindVolume()) return Screen_GoTo(event, Screens::ServiceMenu);
    const bool isAfterService = event.NextScreen == Screens::ServiceMenu;
    if (event.NextScreen == Screens::MainMenu) BackOffice_SendChanges();
    HasDisk = UsbDisk::Find().has_value();
    const bool isCloned = Clone_FromUsbAtStart();
    const Imported imported = Import_AtStart(isAfterService);
    if (imported == Imported::Upgrade) return Program_End(event, ProgramEnd::SwitchOff);
    if (isCloned || imported == Imported::Data) Screen_GoTo(event, event.CurScreen); // in the new shop's language
}

void ServiceWatch::Turn(EventRecord& event) {
    if (!Look.IsDue()) return;
    if (ServiceMarker_FindVolume()) return Screen_GoTo(event, Screens::ServiceMenu);
    const bool hadDisk = std::exchange(HasDisk, UsbDisk::Find().has_value());
    const bool hasChanged = !HasDisk || !hadDisk;
    if ((hasChanged && Clone_FromUsbAtStart()) || BackOffice_OfferImport()) Screen_GoTo(event, event.CurScreen);
}
