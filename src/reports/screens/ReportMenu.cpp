/*
 * Draws the menu of reports with the entries that the operator may use, and leads to the chosen
 * one. On entry the operator is read into the shared TheReportOperator; without a report printer
 * or a known waiter the menu is left again. A reading or a closing sets the kind of report there
 * before the next screen opens, and open bills can stop a closing or only be told. While the menu
 * stands, each turn also waits for the server and carries a journal export forward.
 */
#include "bill/TrackIndex.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/records/TrackSetups.h"
#include "data/system/BusinessDay.h"
#include "data/system/Dictionary.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Role.h"
#include "gui/draw/Display.h"
#include "gui/input/Touch.h"
#include "gui/screen/Modal.h"
#include "link/ServerWait.h"
#include "platform/Thread.h"
#include "print/PrintMessages.h"
#include "print/fiscal/FiscalJobs.h"
#include "reports/ReportMessages.h"
#include "reports/archive/AfterZ.h"
#include "reports/form/Lines.h"
#include "reports/run/ReportPrinter.h"
#include "reports/screens/ReportScreens.h"
#include "reports/sections/waiters/WaiterReport.h"
#include "zones/Codes.h"
#include "zones/ReportMenuZones.h"
#include "zones/Theme.h"

namespace {

// May turns each of these into a yes or no for the present operator. The two longer ones add a
// condition of the till to the operator's rank.
enum class MenuRight { Anybody, Supervisor, SupervisorOfPrinter, Manager, ManagerOfBooks };

struct MenuEntry {
    const char* Label;
    MenuRight Needs;
};
// The place of an entry is the offset of its zone in the layout. What a touch does is not decided
// here but by the letter that comes with the event in On.
constexpr MenuEntry MenuEntries[] = {
    {"Cash Log", MenuRight::Anybody},
    {"Report Recovery", MenuRight::Manager},
    {"ECR Menu'", MenuRight::SupervisorOfPrinter},
    {"Z Report", MenuRight::Supervisor},
    {"X Report", MenuRight::Anybody},
    {"Riepilogo", MenuRight::Supervisor},
    {"Edit Payment", MenuRight::ManagerOfBooks},
    {"Utility", MenuRight::Supervisor},
    {"Waiters", MenuRight::Supervisor},
    {"System Payment", MenuRight::ManagerOfBooks},
};

// What is open stands below the box.
void TellOpenBills(const Msg& what, std::span<const Stringx> names) {
    constexpr int FirstLine = 565, LineHeight = 24;
    // The box is modeless so that the names can still be drawn and the waiting be done here.
    CMsgBox message;
    message.ShowModeless(what.Number, what.Text);
    int y = FirstLine;
    for (const Stringx& name : names) {
        DrawInBox(ClassCApp::ScreenLayer, {0, y, 1023, y + LineHeight - 1}, name.View(),
                  {{Face::Impact, 20}, Theme::White, NoColour, 'C', 'C'}, Breaks::Never);
        // One line a name: the third stands at 565 + 2 * 24 = 613.
        y += LineHeight;
    }
    // The state of the reader is noted first, because the operator's key may already be on it.
    // Putting it on or taking it off later ends the message, as a touch does.
    const auto key = OperatorKey_OnReader();
    // Without this the touch that asked for the closing could end the message at once.
    Touch_Flush();
    RunModal([&]() -> std::optional<bool> {
        const bool isOver = Touch_ReadPoint(true).On != TouchOn::Nothing || OperatorKey_OnReader() != key;
        return isOver ? std::optional(true) : std::nullopt;
    });
    message.CloseModeless();
}

// Names the kinds of bill that forbid a closing while any of them is open. In the late hours the
// list is empty, so nothing is locked then.
std::vector<Stringx> KindsThatLockZ() {
    std::vector<Stringx> kinds;
    if (BusinessDay_InLateHours()) return kinds;
    // The records count from 1 and the kinds of bill from 0, so record 3 is asked for as kind 2.
    for (const auto& track : Table<TrackSetupRecord>())
        if (track.Record.LockZReport && TrackIndex_HasOpenBills(static_cast<uint8_t>(track.Number - 1)))
            kinds.push_back({"|i - |t", {track.Number, TrackKind_Name(track.Number - 1)}});
    return kinds;
}

// Take-away and the like, which no room shows.
std::vector<Stringx> OpenOutOfSight() {
    std::vector<Stringx> names;
    if (TrackIndex_HasOpenHigh()) names.push_back(Word("Counter Mode"));
    // Starts at 1, so kind 0 is not looked at. A kind with at least one room set is left out, as
    // its open bills can be seen there.
    for (uint8_t kind = 1; kind < TrackKinds; ++kind) {
        const CTrackSetupCursor setup = TrackSetup_Of(kind);
        const bool hasRoom = std::ranges::any_of(setup.Record.Rooms, [](auto room) { return room != 0; });
        if (!hasRoom && TrackIndex_HasOpenBills(kind)) names.push_back(TrackKind_Name(kind));
    }
    return names;
}

// The menu itself; the operator, the kind and the choice live in the shared object, so the screens
// that follow find them.
class ReportMenu : public WatchedScreen {
    static constexpr uint32_t ExportEveryMs = 2000;

    void Enter(EventRecord& event) override {
        // Read and cleared in one step, so the jump to the sections happens once and not on each
        // later entry.
        const bool goesOn = std::exchange(event.ScreenParam, 0) == Screens::ReportSections;
        const bool isKnown = FindOperator(event);
        // The operator is looked up before this test, because a manager is sent to the setup to
        // choose a printer, while others are logged off.
        if (Setup().ReportPrinter == 0) {
            Tell(ReportSays::WrongSetting, {Dict_Text({Diz_SystemSetting, "Report Printer     "})});
            return isKnown && Operator.Record.Manager ? Screen_GoTo(event, Screens::SetupMenu) : LogOff(event);
        }
        if (!isKnown) {
            Tell(ReportSays::NoWaiter);
            return LogOff(event);
        }
        for (size_t i = 0; i < std::size(MenuEntries); i++) DrawEntry(i);
        // Clears the reports folder of files of these two kinds on each entry to the menu.
        for (const char* pattern : {"\\*.bin", "\\*.txt"}) Files_Delete(DataFolder(DataFolders::Reports) + pattern);
        IsExporting = Report_AutoJournalExportIsOn() && Operator.IsSupervisor();
        // Comes last, so a direct jump to the sections has passed the same tests as a touch in the
        // menu.
        if (goesOn) Screen_GoTo(event, Screens::ReportSections);
    }

    // With free access a missing operator becomes number 1, also in the event. When the reading
    // fails, the shared operator is cleared, so no rights of the one before remain.
    bool FindOperator(EventRecord& event) {
        if (event.OperatorNumber == 0 && Setup().LogonMode == Logon::FreeAccess) event.OperatorNumber = 1;
        if (Operator.Read(event.OperatorNumber)) return true;
        Operator.Clear();
        return false;
    }

    bool May(MenuRight needs) const {
        switch (needs) {
        case MenuRight::Anybody: return true;
        case MenuRight::Supervisor: return Operator.IsSupervisor();
        case MenuRight::SupervisorOfPrinter: return Operator.IsSupervisor() && Fiscal_OwnDevice();
        case MenuRight::Manager: return Operator.Record.Manager;
        // The books are kept from a till that is a client, whatever the operator's rank.
        case MenuRight::ManagerOfBooks: return Operator.Record.Manager && !Till_IsClient();
        }
        return false;
    }

    // Draws an entry in its open or closed look. The box of the caption comes from the Closed zone
    // for both, so the text does not move with the rights.
    void DrawEntry(size_t i) const {
        const bool isOpen = May(MenuEntries[i].Needs);
        const TouchZone place = ScreenLayout_Zone(ReportMenuZones::Entry + i),
                        text = ScreenLayout_Zone(ReportMenuZones::Closed);
        if (place.X0 == place.X1) return; // the layout leaves it out
        const uint16_t picture = ScreenLayout_Zone(isOpen ? ReportMenuZones::Open : ReportMenuZones::Closed).Value;
        if (picture) // else the key is painted
            App.DrawImageTransparent(
                ClassCApp::ScreenLayer,
                CImage(Path("|s\\Button_|3#.bmp", {DataFolder(DataFolders::Icons), picture}), PictureKey::Corner),
                place.X0, place.Y0);
        const int x = place.X0 + text.X0, y = place.Y0 + text.Y0;
        DrawInBox(ClassCApp::ScreenLayer, {x, y, x + text.X1 - 1, y + text.Y1 - 1},
                  Stringx("|t", {Dict_Text({Diz_Utility, MenuEntries[i].Label})}).View(),
                  {{static_cast<Face>(text.Code), 26}, isOpen ? Theme::White : Theme::Dim, NoColour, 'L', 'C'},
                  Breaks::Never);
        // Here the rights take effect: an entry that May refuses gets no touch.
        ScreenLayout_EnableZone(ReportMenuZones::Entry + i, isOpen);
    }

    // Carries the export on while the menu stands, until a call returns true.
    void Turn(EventRecord& event) override {
        ClientLink_WaitForServer();
        WatchedScreen::Turn(event);
        if (!IsExporting || Ticks_Now() - LastExport < ExportEveryMs) return;
        IsExporting = !Report_AutoJournalExport();
        // Noted after the export, so the two seconds are a pause between calls, however long a
        // call takes.
        LastExport = Ticks_Now();
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return LogOff(event);
        if (event.Code != ZoneCode::Choose) return;
        switch (event.Arg) {
        case 'C':
            // Without the feature the key does nothing; with it, it goes the same way as the two
            // below.
            if (!SysMode_FeatureEnabled(Feature::CashInOut)) return;
            [[fallthrough]];
        case 'U':
        case 'p': return GoWithOperator(event, event.KeyId);
        case 'E':
        case 'W':
        case 'P': return Screen_GoToKeyTarget(event); // for all operators
        case 'K': return Screen_GoTo(event, Screens::ReportArchive);
        case 'R': return Screen_GoTo(event, Screens::Start);
        case 'X': return Reading(event);
        case 'Z': return Closing(event);
        }
    }

    // ScreenParam carries the operator's number to a screen that works for one operator.
    void GoWithOperator(EventRecord& event, uint16_t screen) const {
        event.ScreenParam = Operator.Number;
        Screen_GoTo(event, screen);
    }

    // The order decides: a drawer declaration goes before all else, then an operator limited to
    // the own report gets it printed at once, without a choice of sections. One without reports
    // gets nothing, unless a manager.
    void Reading(EventRecord& event) {
        Operator.Kind = ReportKind::Reading;
        const WaiterRecord& rights = Operator.Record;
        if (rights.DrawerDeclaration) return GoWithOperator(event, Screens::CashDeclaration);
        if (rights.XZReportMode == ReportOperator::OwnReport) return PrintOwnReport();
        if (rights.XZReportMode != ReportOperator::NoReports || rights.Manager)
            Screen_GoTo(event, Screens::ReportSections);
    }

    void PrintOwnReport() const {
        Print_Tell(WaiterPaymReport_Print(Report_Printer(), Operator.Statistics(), Operator.Number));
    }

    // Kinds that lock the closing end it here, while open bills out of sight are only told and the
    // closing goes on.
    void Closing(EventRecord& event) {
        if (const auto kinds = KindsThatLockZ(); !kinds.empty()) return TellOpenBills(ReportSays::TracksLock, kinds);
        if (const auto names = OpenOutOfSight(); !names.empty()) TellOpenBills(ReportSays::TracksOpen, names);
        // Set before leaving, because the section and period screens read the kind to decide on
        // locks and periods.
        Operator.Kind = ReportKind::Closing;
        if (Operator.Record.DrawerDeclaration) return GoWithOperator(event, Screens::CashDeclaration);
        if (Operator.IsSupervisor()) Screen_GoTo(event, Screens::ReportSections);
    }

    ReportOperator& Operator = TheReportOperator;
    bool IsExporting = false;
    // Starts at the present, so the first export comes two seconds after the menu is made.
    uint32_t LastExport = Ticks_Now();
};

} // namespace

void ReportMenu_Screen(EventRecord& event) { ReportMenu().Run(event); }
