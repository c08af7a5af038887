// The Z reports of the archive: their list, and one of them.
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/TextFile.h"
#include "core/file/UsbDisk.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/Dictionary.h"
#include "gui/lists/ZoneGrid.h"
#include "gui/screen/Ask.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/Calendar.h"
#include "gui/widgets/ZoneText.h"
#include "platform/Thread.h"
#include "print/PrintMessages.h"
#include "print/ports/Printing.h"
#include "reports/ReportMessages.h"
#include "reports/archive/ReportArchive.h"
#include "reports/archive/ReportMail.h"
#include "reports/run/ReportPrinter.h"
#include "reports/screens/ReportPager.h"
#include "reports/screens/ReportScreens.h"
#include "zones/Codes.h"
#include "zones/ReportArchiveZones.h"
#include "zones/ReportViewerZones.h"
#include "zones/Theme.h"

namespace {

using ListZone = ReportArchiveZones;
using ViewZone = ReportViewerZones;

// Lists the archived reports of one site and one period. The two key groups decide what Fill
// loads, and the chosen row decides what is handed to the viewer.
class ArchiveBrowser : public ReportScreen {
    // A key's second picture has the number of its first less this: 750 goes with 550.
    static constexpr uint16_t SelectedTwin = 200;

    void Open(EventRecord&) override {
        // The fields of this zone are put to other uses than corners: X1 and Y1 go to the two
        // columns, Value is the font, Code the row height.
        const TouchZone place = ScreenLayout_Zone(ListZone::Rows);
        const auto font = static_cast<uint8_t>(place.Value);
        Reports.Column(CellType::Number, place.X1, font, 'C');
        Reports.Column(CellType::Text, place.Y1, font, 'C');
        Reports.RowHeight = place.Code;
        Reports.RowGap = 2;
        Reports.Place({place.X0, place.Y0}, place.Arg, ListZone::Up, ListZone::Down);
        ZoneText(ListZone::Heads, ListZone::HeadColours, Packing::LowHigh)
            .SetText(Stringx("#|t", {Dict_Text({Diz_Utility, "Z Report"})}));
        ZoneText(ListZone::Heads + 1, ListZone::HeadColours, Packing::LowHigh).SetText(Word("Date"));

        Exit.Place(ListZone::Exit);
        Exit.Show();
        View.Place(ListZone::View);
        ByNumber.Place(ListZone::ByNumber);
        ByDate.Place(ListZone::ByDate);
        AddKey(Sites, ListZone::Card, "");
        AddKey(Sites, ListZone::Till, "");
        // Added in the order of ReportPeriod, because Fill compares the index of the pressed key
        // with the period of a report.
        for (uint8_t i = 0; i < 4; i++)
            AddKey(Periods, ListZone::Period + i, Stringx("|t", {Period_Name(static_cast<ReportPeriod>(i))}));
        // Both groups need a pressed key before Fill, which reads the site and the period from
        // them.
        Sites.Select(StorageCard_IsUsable() ? ListZone::Card : ListZone::Till);
        Periods.Select(ListZone::Period);
        Fill();
    }

    static void AddKey(CButtonBar& bar, uint8_t zone, const Stringx& caption) {
        const TouchZone place = ScreenLayout_Zone(zone);
        bar.Add({zone,
                 {place.X0, place.Y0, 0, 0},
                 place.Value,
                 static_cast<uint16_t>(place.Value - SelectedTwin),
                 0,
                 caption});
        bar.SetStateById(zone, ButtonLook::Normal);
    }

    ArchiveSite Site() const { return Sites.PressedValue() == ListZone::Card ? ArchiveSite::Card : ArchiveSite::Till; }

    // Loads the list anew and keeps only the pressed period. Rows are added in the order of Names,
    // so a row number is also an index into Names; Find and ViewChosen rest on that.
    void Fill() {
        Names = ReportArchive_List(Site());
        std::erase_if(Names,
                      [&](const ArchiveName& name) { return static_cast<int>(name.Period) != Periods.PressedIndex(); });
        Reports.Clear();
        for (const ArchiveName& name : Names)
            Reports.SetRow(Reports.Rows.size(), {name.Number, Stringx("|4D|4B|s", {name.Date, name.Letter()})});
        Reports.Show();
        ByNumber.ShowIf(!Names.empty());
        ByDate.ShowIf(!Names.empty());
        // The former row number would point into the new list at some other report, so the choice
        // is dropped and the View key goes with it.
        Choose({});
    }

    // Keeps the View key in step with the choice: it shows only while a row is chosen.
    void Choose(std::optional<size_t> row) {
        Chosen = row;
        View.ShowIf(row.has_value());
    }

    // Looks for a report by number or by date, whichever field is passed. Without a value nothing
    // happens. Of several with the same value, as two of one date, the first in the list is taken.
    // When none is found, the former selection stays.
    void Find(uint32_t ArchiveName::*field, std::optional<uint32_t> value) {
        if (!value) return;
        const auto found = std::ranges::find(Names, *value, field);
        if (found == Names.end()) return Tell(ReportSays::NotFound);
        const auto row = static_cast<uint16_t>(found - Names.begin());
        Reports.ClearSelection();
        Reports.SelectRow(row);
        // Turns to the page that holds the row, which may not be the one on show.
        Reports.Show(Gridx::PageOfSelected);
        Choose(row);
    }

    void On(EventRecord& event) override {
        // The grid gets the event first, as its paging keys belong to it.
        if (Reports.Turns(event)) return;
        if (event.Code == ZoneCode::Choose) return Choose(Reports.Touch());
        if (event.Code != EventCode::Button) return;
        switch (event.KeyId) {
        case ListZone::Exit: return Screen_GoTo(event, Screens::ReportMenu);
        case ListZone::View: return ViewChosen(event);
        case ListZone::ByNumber:
            return Find(&ArchiveName::Number, AskNumber(Dict_Text({Diz_Utility, "Z Report"}).CStr(), 0, 99999));
        case ListZone::ByDate: return Find(&ArchiveName::Date, AskDate({232, 130}));
        }
        // Either group tells whether the key was one of its own; only then is the list loaded
        // again.
        if (Sites.Select(event.KeyId) || Periods.Select(event.KeyId)) Fill();
    }

    // Hands the viewer the start of a file path through CaptureText: root of the site, name of the
    // report, fixed prefix. The ending is left open, since the viewer looks for two files that
    // differ in it.
    void ViewChosen(EventRecord& event) const {
        if (!Chosen) return;
        const Path prefix("|s\\|s\\|s", {ReportArchive_Root(Site()), Names[*Chosen].Text(), ArchivedReportPrefix});
        prefix.CopyToBuffer(event.CaptureText, sizeof event.CaptureText, '\0', true);
        Screen_GoTo(event, Screens::ReportViewer);
    }

    ZoneGrid Reports{2};
    std::vector<ArchiveName> Names; // of its rows
    // Index into Names, empty while no row is chosen.
    std::optional<size_t> Chosen;
    ZoneButton Exit, View, ByNumber, ByDate;
    CButtonBar Sites{2}, Periods{4};
};

// Shows one archived report. The text file serves the screen, the copy and the mail; the image
// file serves the printer only.
class ArchiveViewer : public ReportScreen {
    static constexpr uint32_t LookEveryMs = 1000;

    void Open(EventRecord& event) override {
        // Completes the path from CaptureText with a wildcard and the extension and takes the
        // first match. Without a match the path is empty.
        const auto first = [&](const char* extension) {
            const auto files = Folder_Entries(Path("|s*|s", {event.CaptureText, extension}), Files);
            return files.empty() ? Path("") : files.front().Full();
        };
        TextFile = first(".txt");
        ImageFile = first(".prt");
        Pager.emplace(ViewZone::Text, ViewZone::Colours, ViewZone::Up, ViewZone::Down);
        Pager->Show(TextFile);
        CopyKey.Place(ViewZone::Copy);
        MailKey.Place(ViewZone::Mail);
        PrintKey.Place(ViewZone::Print);
        MailKey.Show();
        PrintKey.Show();
        LookForUsbDisk();
    }

    // Shows the copy key only while a stick is found. The time is noted here, so the next look
    // counts from this one, also after the first call in Open.
    void LookForUsbDisk() {
        CopyKey.ShowIf(UsbDisk::Find().has_value());
        LastLook = Ticks_Now();
    }

    // A stick may be put in or pulled while the report is on show, so it is looked for again about
    // once a second and not on every turn.
    void Turn(EventRecord& event) override {
        ReportScreen::Turn(event);
        if (Ticks_Now() - LastLook >= LookEveryMs) LookForUsbDisk();
    }

    void On(EventRecord& event) override {
        // The pager takes its own two keys; what it refuses goes on to the cases below.
        if (Pager->On(event)) return;
        if (event.Code == ZoneCode::Back) return Screen_GoTo(event, Screens::ReportMenu);
        if (event.Code != EventCode::Button) return;
        switch (event.KeyId) {
        case ViewZone::Copy: return CopyToUsbDisk();
        case ViewZone::Mail: return Report_SendByEmail(TextFile);
        case ViewZone::Print: return Print();
        }
    }

    void CopyToUsbDisk() const {
        const int64_t size = File_GetSize(TextFile);
        // Looked for again, as the stick may have been pulled since the key was last shown.
        const auto stick = UsbDisk::Find();
        // The size is tested for being above zero before the cast, because a negative one would
        // turn into a huge unsigned number and be told as lack of room.
        if (stick && size > 0 && static_cast<uint64_t>(size) > UsbDisk::FreeBytes())
            return Tell(ReportSays::NoRoomOnUsb);
        // The work sits in a lambda so that the wait box is gone before a failure is told. A
        // missing stick, a folder that cannot be made and a copy that fails all end in the same
        // message.
        const bool isCopied = stick && [&] {
            const WaitBox wait(ReportSays::Executing);
            const Path folder = *stick + "Q7RZReportBkp";
            return Folder_Create(folder) && File_CopyAndVerify(folder + "\\" + TextFile.FileName().View(), TextFile);
        }();
        if (!isCopied) Tell(ReportSays::Failure);
    }

    // Sends the stored image and does not write the report again. The lambda ends, and the wait
    // box with it, before Print_Tell gets the outcome.
    void Print() const {
        const auto image = File_ReadText(ImageFile);
        if (!image) return Tell(ReportSays::Failure);
        Print_Tell([&] {
            const WaitBox wait(ReportSays::Executing);
            return Printer_PrintOrStandIn(Report_Printer(), *image);
        }());
    }

    Path TextFile, ImageFile;
    // Made in Open, since its constructor reads zones of the layout. On uses it without a test, so
    // Open must have run.
    std::optional<ReportPager> Pager;
    ZoneButton CopyKey, MailKey, PrintKey;
    uint32_t LastLook = 0;
};

} // namespace

void ReportArchive_Screen(EventRecord& event) { ArchiveBrowser().Run(event); }
void ReportViewer_Screen(EventRecord& event) { ArchiveViewer().Run(event); }
