#include "service/exchange/ExchangeScreen.h"

#include "bill/TrackIndex.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/UsbDisk.h"
#include "data/records/FtpDestinations.h"
#include "data/store/StoreImage.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/lists/FileChooser.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/widgets/ButtonSet.h"
#include "link/Requests.h"
#include "net/cloud/MasterData.h"
#include "net/exchange/Export.h"
#include "net/exchange/Import.h"
#include "platform/Registry.h"
#include "reports/ReportMessages.h"
#include "service/Hooks.h"
#include "service/Interval.h"
#include "service/ServiceMessages.h"
#include "zones/Codes.h"
#include "zones/DataExchangeZones.h"

namespace {

constexpr Msg WrongCode{16, "Wrong Value !!"}, AskErase{39, "Do you want erase_all |t ?"};
constexpr Msg AskDownload{39, "Found Data from W7N_Download now ?"};

// It stays in the export folder as well.
bool Csv_BackupBeforeImport(const Path& disk) {
    const Path copy = Csv_StampedName(DataFolder(DataFolders::Export), "Q7RExportBkp");
    const char* failure = WhileShowing(ServiceSays::Transferring, " ", [&]() -> const char* {
        if (!Csv_ExportAll(ProfileOf::UsbDisk, copy)) return " ";
        const auto room = static_cast<int64_t>(Volume_FreeBytes(VolumeKind::UsbDisk).value_or(0));
        if (room - File_GetSize(copy) < 4096) return "Not enough free space_on USB disk..";
        return File_CopyAndVerify(disk + copy.FileName().View(), copy) ? nullptr : "failure to create a backup";
    });
    if (!failure) return true;
    File_Delete(copy);
    Tell(ServiceSays::Failure, {Dict_Text({Diz_Msg, failure})});
    return false;
}

void TellImported(CsvResult result, const SheetErrors& errors = {}) {
    if (result == CsvResult::NotNow && Till_IsClient())
        Tell(SettingsSay::OnlyOnServer);
    else if (result == CsvResult::NotNow)
        Tell(ServiceSays::NotNow, {Word("new VAT rates before the day is closed")});
    else if (!errors.empty())
        Tell(ServiceSays::Failure, {errors.First});
    else
        TellResult(result == CsvResult::Sound);
}

class ExchangeScreen : public Screen {
    using Zones = DataExchangeZones;

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Turn(EventRecord&) override {
        if (Look.IsDue() && UsbDisk::Find().has_value() != Disk.has_value()) ShowDisk();
    }

    void ShowDisk();
    void ShowButtons();
    void ImportChosen(uint16_t waiter) const;
    void Export(uint16_t waiter) const;
    void EraseAll(uint16_t waiter) const;

    Interval Look{1000};
    std::optional<Path> Disk;
    std::optional<FileChooser> Chooser;
    std::optional<GridPager> Pager;
    ZoneButton Up, Down, ImportKey, ExportKey, EraseKey;
};

void ExchangeScreen::Enter(EventRecord&) {
    const TouchZone place = ScreenLayout_Zone(Zones::Chooser);
    Pager.emplace(Chooser.emplace(Point{place.X0, place.Y0}, place.X1, place.Code).Grid, Up, Down);
    Up.Place(Zones::Up);
    Down.Place(Zones::Down);
    ImportKey.Place(Zones::Import);
    ExportKey.Place(Zones::Export);
    EraseKey.Place(Zones::Erase);
    ShowDisk();
}

void ExchangeScreen::ShowDisk() {
    Disk = UsbDisk::Find();
    Chooser->Fill("\\USB DISK", "*.csv");
    ShowButtons();
}

void ExchangeScreen::ShowButtons() {
    Pager->Filled();
    ExportKey.ShowIf(Disk.has_value());
    ImportKey.ShowIf(!Chooser->Selected.IsEmpty());
    EraseKey.ShowIf(!Chooser->Selected.IsEmpty());
}

void ExchangeScreen::On(EventRecord& event) {
    if (Pager->On(event)) return;
    if (event.Code == ZoneCode::Leave) return Screen_GoToKeyTarget(event);
    if (event.Code == ZoneCode::Choose) {
        Chooser->Select();
        return ShowButtons();
    }
    if (event.Code != EventCode::Button || !Disk) return;
    switch (event.KeyId) {
    case FileChooser::UpKey: Chooser->Up(); return ShowButtons();
    case Zones::Import: ImportChosen(event.OperatorNumber); break;
    case Zones::Export: Export(event.OperatorNumber); break;
    case Zones::Erase: EraseAll(event.OperatorNumber); break;
    }
    ShowDisk();
}

void ExchangeScreen::ImportChosen(uint16_t waiter) const {
    if (!Confirm(ServiceSays::Confirm) || !Csv_BackupBeforeImport(*Disk)) return;
    const CsvImport import = WhileExecuting("Import", [&] {
        CsvImport done = Csv_ImportFile(ProfileOf::UsbDisk, Chooser->Selected, waiter);
        if (done.IsDone()) MasterData_Imported();
        done.WriteErrorLog(*Disk + "Q7RImport.log");
        done.WriteLabelFile(*Disk + "Q7RPLULABEL_" + Chooser->Selected.FileName().View());
        return done;
    });
    TellImported(import.Result, import.Errors);
}

void ExchangeScreen::Export(uint16_t waiter) const {
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::Backup, waiter, AuditCode::DatabaseSaved);
    const auto write = [&] { return Csv_ExportAll(ProfileOf::UsbDisk, *Disk + "Q7RExport.csv"); };
    TellResult(WhileShowing(ServiceSays::Transferring, " ", write));
}

void ExchangeScreen::EraseAll(uint16_t waiter) const {
    if (TrackIndex_AnyOpen()) return Tell(ReportSays::TracksLock); // their receipts would name nothing
    const auto typed = Keyboard_Ask({.Title = Word("Password"), .Mode = KeyMode::Hidden, .Page = KeyboardPage::Digits});
    if (!typed) return;
    if (typed->Text != Stringx(Registry_Read("Support", "EraseCode").value_or("593"))) return Tell(WrongCode);
    if (!Csv_BackupBeforeImport(*Disk) || !ConfirmTwice(AskErase, {Word("Database")})) return;
    const bool isErased = WhileExecuting(" ", [&] { return MasterData_EraseAll(waiter); });
    if (isErased) MasterData_Imported();
    TellResult(isErased);
}

} // namespace

void Screen_CsvExchange(EventRecord& event) { ExchangeScreen().Run(event); }

bool BackOffice_OfferImport() {
    if (!BackOfficePoll_TakeNews() || !Confirm(AskDownload)) return false;
    const CsvResult result = WhileExecuting("W7N Import", Cloud_ImportMasterData);
    MasterData_Imported(); // also when only the answer was not sent
    TellImported(result);
    return true;
}

bool BackOffice_TakesData() { return !Till_IsClient() && FtpDestination_IfEnabled(FtpUse::BackOffice); }

void BackOffice_SendChanges() {
    if (BackOffice_TakesData() && SystemData_Get().DatabaseModified)
        TellResult(WhileExecuting("W7N Export", Cloud_ExportMasterData));
}

void MasterData_Imported() {
    SettingsReplaced();
    BackupStore_Renew();
    if (Till_IsServer()) PosLink_ReloadCycle();
}
