#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/UsbDisk.h"
#include "fiscal/Nf525.h"
#include "fiscal/screens/FiscalScreens.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/draw/IconFile.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonSet.h"
#include "journal/ArchiveExport.h"
#include "platform/Volumes.h"
#include "reports/ReportMessages.h"
#include "service/Interval.h"
#include "service/ServiceMessages.h"
#include "service/menu/Viewers.h"
#include "zones/ArchiveStorageZones.h"
#include "zones/Codes.h"
#include "zones/Theme.h"

namespace {

// What the flash disk has beside the shop's data and pictures
int64_t RoomForArchives() {
    int64_t room = 0;
    for (const Volume& volume : Volumes_List())
        if (Stringx(volume.Folder).IsSame("\\Flash Disk\\")) room = static_cast<int64_t>(volume.Total);
    for (const DataFolders folder : {DataFolders::Menu, DataFolders::Items, DataFolders::Images, DataFolders::Icons,
                                     DataFolders::Database, DataFolders::Layer})
        room -= static_cast<int64_t>(Folder_Size(DataFolder(folder)));
    return room;
}

void DrawGauge(uint8_t zone, uint8_t shareZone, const Path& folder, int64_t room) {
    const int64_t percent = room > 0 ? static_cast<int64_t>(Folder_Size(folder)) * 100 / room : 0;
    const TouchZone pictures = ScreenLayout_Zone(ArchiveStorageZones::Gauges), place = ScreenLayout_Zone(zone);
    const int number = percent <= 30 ? pictures.X0 : percent <= 50 ? pictures.Y0 : pictures.X1;
    const CImage gauge(Icon_File(number), PictureKey::Corner);
    App.DrawImageTransparent(ClassCApp::ScreenLayer, gauge, place.X0, place.Y0);
    DrawInBox(ClassCApp::ScreenLayer, ScreenLayout_Zone(shareZone).Area(), Stringx("|i %", {percent}).View(),
              {{Face::Impact, 52}, Theme::White, NoColour, 'C', 'C'}, Breaks::Never);
}

void ExportClosedJournals() {
    const auto results = WhileShowing(ServiceSays::Transferring, "USB PEN", [] {
        return std::array{Journal_ExportArchives(Journal::Main), Journal_ExportArchives(Journal::Training)};
    });
    if (std::ranges::count(results, ArchiveExport::NoRoom)) return Tell(ReportSays::NoRoomOnUsb);
    const auto empty = std::ranges::count(results, ArchiveExport::NothingThere);
    if (empty == std::ssize(results)) return Tell(ServiceSays::NoData, {"EJ"});
    TellResult(empty + std::ranges::count(results, ArchiveExport::Done) == std::ssize(results));
}

class ArchiveStoragePage : public Screen {
    using Zones = ArchiveStorageZones;

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Turn(EventRecord&) override {
        if (Look.IsDue()) ShowButtons();
    }

    void ShowButtons() {
        for (ZoneButton* button : {&Journals, &Archives}) button->ShowIf(UsbDisk::Find().has_value());
    }

    Interval Look{1000};
    ZoneButton Journals, Archives;
};

void ArchiveStoragePage::Enter(EventRecord&) {
    const int64_t room = RoomForArchives();
    DrawGauge(Zones::ArchiveGauge, Zones::ArchiveShare, Nf525_Path(NfFolder::ArchiveStore, "").FolderPart(), room);
    DrawGauge(Zones::JournalGauge, Zones::JournalShare, DataFolder(DataFolders::Journal), room);
    Journals.Place(Zones::Journal);
    Archives.Place(Zones::Archives);
    ShowButtons();
}

void ArchiveStoragePage::On(EventRecord& event) {
    if (event.Code == ZoneCode::Leave) return Screen_GoToKeyTarget(event);
    if (event.Code != EventCode::Button) return;
    if (event.KeyId == Zones::Archives) return NF525_ExportArchiveToUsb(event.OperatorNumber);
    if (Confirm(ServiceSays::Confirm)) ExportClosedJournals();
}

} // namespace

void ArchiveStoragePage_Run(EventRecord& event) { ArchiveStoragePage().Run(event); }
