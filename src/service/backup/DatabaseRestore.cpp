#include "service/backup/DatabaseRestore.h"

#include "core/file/UsbDisk.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Modal.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/ZoneText.h"
#include "reports/stats/StatUpkeep.h"
#include "service/Interval.h"
#include "service/ServiceMessages.h"
#include "service/ServiceSwitches.h"
#include "service/packages/Imports.h"
#include "zones/Codes.h"
#include "zones/DatabaseRestoreZones.h"
#include "zones/Screens.h"

namespace {

using Zones = DatabaseRestoreZones; // the screen at the start has the same

constexpr const char* RestoreMarker = "\\FLASH Disk\\NF525_Autorestore.bin";
constexpr Msg AskRestore{39, "Do you want to Execute_Database Restore ?"};
constexpr uint16_t UpButton = 1004, DownButton = 222, RestoreButton = 213;
constexpr uint16_t TimeInName = 7;
constexpr uint8_t LargeFont = 3;

bool Nf525Restore_MarkPending() { return File_Replace(RestoreMarker, {}); }

void AuditRestore(uint16_t waiter) {
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::Restore, waiter, AuditCode::DatabaseRestored);
}

class RestoreScreen : public Screen {
public:
    RestoreScreen(bool atStart, RestoreUntil until) : IsAtStart(atStart), Until(until) {}

    bool HasRestored = false;

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Turn(EventRecord&) override;

    void CreateGrid();
    void Restore(EventRecord&);

    const bool IsAtStart;
    const RestoreUntil Until;
    Interval MarkerWatch{1000};
    std::vector<FolderEntry> Backups; // as the rows: the newest first
    Gridx Grid{1};
    CButton Up, Down, Go;
    GridPager Pager{Grid, Up, Down};
};

void RestoreScreen::CreateGrid() {
    const TouchZone place = ScreenLayout_Zone(Zones::Rows), colours = ScreenLayout_Zone(Zones::RowColours);
    Grid.AddColumn("", CellType::Text);
    Grid.Columns[0].Width = place.X1;
    Grid.Columns[0].H = 'C';
    Grid.Columns[0].Font = LargeFont;
    if (place.Y1 != 0) Grid.RowHeight = place.Y1;
    Grid.VisibleRows = place.Code;
    Grid.SetTextColour(Zone_Colour(place.Arg, place.Value, Packing::ByteHigh));
    Grid.SetBackColour(Zone_Colour(colours.X1, colours.Y1, Packing::HighByte));
    Grid.SelectedInk = Zone_Colour(colours.X1, colours.Y1, Packing::HighByte);
    Grid.SelectedBack = Zone_Colour(colours.X0, colours.Y0, Packing::HighByte);
    for (const FolderEntry& backup : Backups)
        Grid.SetRow(Grid.Rows.size(), {Stringx("|1D|5B|2O", {backup.Name.ToLong(), backup.Name.ToLong(TimeInName)})});
    Grid.Create({place.X0, place.Y0});
    Grid.Draw();
    if (!Backups.empty()) return;
    const Rect rows{place.X0, place.Y0, place.X0 + place.X1 - 1, place.Y0 + Grid.VisibleRows * Grid.RowHeight - 1};
    DrawInBox(ClassCApp::ScreenLayer, rows, Dict_Text({Diz_Msg, "Put the storage card in and switch on again"}).View(),
              {LargeFont, Zone_Colour(place.Arg, place.Value, Packing::ByteHigh), NoColour, 'C', 'C'}, Breaks::Words);
}

void RestoreScreen::Enter(EventRecord&) {
    Backups = Database_Backups();
    std::ranges::reverse(Backups);
    CreateGrid();
    Up.Create(Button_AtZone(Zones::Up, UpButton));
    Down.Create(Button_AtZone(Zones::Down, DownButton));
    Go.Create(Button_AtZone(Zones::Restore, RestoreButton));
    Pager.Filled();
}

void RestoreScreen::Turn(EventRecord& event) {
    if (Until == RestoreUntil::MarkerRemoved && MarkerWatch.IsDue() && !ServiceMarker_FindVolume()) Screen_Leave(event);
}

void RestoreScreen::On(EventRecord& event) {
    if (Pager.On(event)) return;
    if (event.Code == ZoneCode::Leave) return Screen_GoToKeyTarget(event);
    if (event.Code == EventCode::Button && event.KeyId == RestoreButton) return Restore(event);
    if (event.Code != ZoneCode::Choose) return;
    Go.Show(Grid.SelectRow() != Gridx::NoRow);
    Grid.Draw();
}

void RestoreScreen::Restore(EventRecord& event) {
    const std::vector<uint16_t> chosen = Grid.Selected();
    if (chosen.empty() || !ConfirmTwice(AskRestore)) return;
    const SetupRecord before = Setup();
    // At the start the till may have lost its shop. Later, the report of the day would tax its sales anew.
    const bool takesNewVat = IsAtStart || NF525_MayReplaceVat();
    HasRestored =
        WhileExecuting(" ", [&] { return Database_RestoreFromArchive(Backups[chosen[0]].Full(), takesNewVat); });
    if (!HasRestored) return Tell(ServiceSays::Failure); // an older one may be whole
    Language_UseFile();                                  // a new disk speaks English
    if (IsAtStart) {
        Nf525Restore_MarkPending();
    } else {
        Report_KeepOldRates(before, Setup());
        Report_GrowStatFiles();
        AuditRestore(event.OperatorNumber);
    }
    Program_End(event, ProgramEnd::SwitchOff);
}

} // namespace

void DatabaseRestore_Run(EventRecord& event) { RestoreScreen(false, RestoreUntil::Chosen).Run(event); }

bool DatabaseRestore_RunAtStart(RestoreUntil until) {
    const Modal over(WholeArea, 0);
    EventRecord event;
    event.NextScreen = Screens::RestoreAtStart;
    RestoreScreen screen(true, until);
    screen.Run(event);
    return screen.HasRestored;
}

bool App_CheckServiceMenu() {
    const auto disk = UsbDisk::Find();
    return disk && File_GetSize(*disk + ServiceMarkerName) >= 0 &&
           DatabaseRestore_RunAtStart(RestoreUntil::MarkerRemoved);
}

bool Nf525Restore_RecordPending() {
    if (!File_Exists(RestoreMarker)) return false;
    AuditRestore(0);
    File_Delete(RestoreMarker);
    return true;
}
