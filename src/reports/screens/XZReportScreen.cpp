// The report on the screen. Its print key prints a reading; for a closing it leads through the end of the period.
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/store/Hooks.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Gridx.h"
#include "print/PrintMessages.h"
#include "reports/Hooks.h"
#include "reports/ReportMessages.h"
#include "reports/archive/AfterZ.h"
#include "reports/archive/ReportArchive.h"
#include "reports/archive/ReportMail.h"
#include "reports/closing/ZClosing.h"
#include "reports/run/ReportPrinter.h"
#include "reports/run/ReportRun.h"
#include "reports/screens/ReportPager.h"
#include "reports/screens/ReportScreens.h"
#include "zones/Codes.h"
#include "zones/DayReportZones.h"
#include "zones/Theme.h"

#include <set>

namespace {

// What a closing sets to zero, by ReportPeriod
constexpr const char* Counters[] = {"counters of the day", "counters of the month", "counters of the year",
                                    "counters of the shifts"};

// Open writes and shows the report, and choosing a group shows that group's own file. The print
// key prints a reading or closes the books, as Operator.Kind says. Context and Sections are worked
// out anew from Operator and Group at each use, so paper and screen follow the same choice.
class XZReportScreen : public ReportScreen {
    static constexpr uint8_t MailKey = 211, PrintKey = 220;

    void Open(EventRecord&) override {
        const ZNotice notice = SystemData_Get().AutoZNotice;
        // A day report tells this for every notice but None, a monthly one only for Month; other
        // periods never do.
        if ((Operator.Period == ReportPeriod::Day && notice != ZNotice::None) ||
            (Operator.Period == ReportPeriod::Month && notice == ZNotice::Month))
            Tell(ReportSays::ClosedByItself);
        // Has to stand before ShowReport, which uses the pager without asking whether it is there.
        Pager.emplace(DayReportZones::Text, DayReportZones::Colours, DayReportZones::Up, DayReportZones::Down);
        if (Till_IsServer() && Operator.Kind == ReportKind::Reading) ListGroups();
        // Clears away such files of earlier visits. Written starts empty too, so each group is
        // written again when it is first shown.
        Files_Delete(DataFolder(DataFolders::Reports) + "\\XZ_POS*.txt");
        ShowReport();
    }

    void ListGroups() {
        const TouchZone place = ScreenLayout_Zone(DayReportZones::Groups);
        const CImage ground(DataFolder(DataFolders::Icons) + "\\BackStatAggre.bmp");
        App.DrawImage(ClassCApp::ScreenLayer, ground, place.X0 - 10, place.Y0 - 10);
        Groups.AddColumn("", CellType::Text);
        Groups.Columns[0].Width = place.X1;
        Groups.Columns[0].Font = static_cast<uint8_t>(ScreenLayout_Zone(DayReportZones::GroupLook).Value);
        Groups.RowHeight = place.Code;
        Groups.VisibleRows = place.Arg;
        Groups.KeepsSelection = true;
        Groups.SetTextColour(Theme::RowInk);
        Groups.SetBackColour(Theme::RowGround);
        Groups.SelectedInk = Theme::White;
        Groups.SelectedBack = Theme::Accent;
        // Number 0 in the first row lets ChooseGroup lead back to the report of all tills.
        Groups.SetRow(0, {Word("System Report")}).Number = 0;
        for (const ReportAggregateRecord& group : Operator.Statistics().Groups)
            Groups.SetRow(Groups.Rows.size(), {Text(group.Name)}).Number = group.AggregateNumber;
        Groups.Create({place.X0, place.Y0});
        Groups.SelectRow(0);
        Groups.Draw();
    }

    ReportContext Context() const {
        CSetupList list = Operator.Statistics();
        // A group is chosen by its folder alone; the rest of the list stays as the operator has
        // it.
        if (Group != 0) list.Folder = list.GroupFolder(Group);
        ReportContext run(list, Operator.Period, Operator.Kind);
        run.Operator = Operator.Number;
        return run;
    }

    SectionChoice Sections() const { return SectionChoice_Of(Operator.Record.ReportMask); }

    void ShowReport() {
        ReportContext run = Context();
        const Path file = Report_ScreenFile(Group != 0 ? run.List.Folder : Path());
        // A group is written once in a visit; coming back to it shows the same file with the same
        // figures. A failed write is not noted in Written, so the next choice tries again.
        if (!Written.contains(Group)) {
            const bool isWritten = [&] {
                const WaitBox wait(ReportSays::Executing, {Word("Report  ")});
                SalesWait(); // what a full disk has kept out of the books belongs on it
                // The folder has to be there first; if it cannot be made, no writing is tried.
                return Folder_CreatePath(file.FolderPart()) && Report_WriteFile(file, run, Sections(), Group);
            }();
            if (!isWritten) return Tell(ReportSays::Failure, {Word("Report  ")});
            Written.insert(Group);
        }
        Pager->Show(file);
    }

    void On(EventRecord& event) override {
        // The pager is asked first, and only what is no page key reaches the switch.
        if (Pager->On(event)) return;
        switch (event.Code) {
        case ZoneCode::Back: return Leave(event);
        case ZoneCode::Choose: return ChooseGroup();
        case MailKey: return Mail();
        case PrintKey: return Operator.Kind == ReportKind::Reading ? PrintReading(event) : CloseBooks(event);
        }
    }

    // Whoever has read the report may take the day for closed.
    void Leave(EventRecord& event) const {
        const bool closesDay = Operator.Kind == ReportKind::Closing && Operator.Period == ReportPeriod::Day;
        // A reminder only: the way to the menu is open whether it is told or not.
        if (closesDay && !Operator.Record.Training && Context().HasNewData()) Tell(ReportSays::StillOpen);
        Screen_GoTo(event, Screens::ReportMenu);
    }

    void ChooseGroup() {
        const uint16_t row = Groups.SelectRow();
        // Without a row the group and the text on the screen stay as they are.
        if (row == Gridx::NoRow) return;
        Groups.Draw();
        Group = static_cast<uint8_t>(Groups.Rows[row].Number);
        ShowReport();
    }

    void Mail() const {
        // Unlike Context this leaves the group out, so the mail goes by the whole list even while
        // a group is on the screen.
        ReportContext run(Operator.Statistics(), Operator.Period, Operator.Kind);
        run.Operator = Operator.Number;
        Report_RunAndEmail(run);
    }

    bool IsWanted() const {
        // The order saves questions: in training or with new data nobody is asked, and only
        // otherwise does the operator decide.
        return Operator.Record.Training || Context().HasNewData() || Confirm(ReportSays::NoNewData);
    }

    static bool HasPrinter() {
        const PrinterRecord printer = Report_Printer();
        // Without a connected printer an outcome is made up as if printing had failed; what
        // Print_Tell answers to it decides whether the job goes on.
        return printer.IsConnected() ||
               Print_Tell({PrintResult::NotPrinted, PrinterState::NotConnected, Text(printer.Name)});
    }

    void PrintReading(EventRecord& event) {
        // The printer comes first, so that nobody has to confirm a report that cannot be printed
        // anyway.
        if (!HasPrinter() || !IsWanted()) return;
        ReportContext run = Context();
        if (Print_Tell(Report_Print(Report_Printer(), run, Sections(), Group))) Screen_GoTo(event, Screens::ReportMenu);
    }

    // Prints, asks, then closes: Close runs only after a printed report and a yes. The mail is
    // filled only on that way; at any other end it stays as it came.
    ZResult PrintAndClose(std::string& email) const {
        ZClosing closing(
            {.Operator = Operator.Number, .Period = Operator.Period, .Training = Operator.Record.Training != 0});
        // Takes a step of the closing as a pointer to a member. The wait box lives only as long as
        // the step, so it is gone before Confirm asks.
        const auto whileWaiting = [&](const char* job, ZResult (ZClosing::*step)()) {
            const WaitBox wait(ReportSays::Executing, {Word(job)});
            return (closing.*step)();
        };
        ZResult result = whileWaiting("Report  ", &ZClosing::Print);
        if (result == ZResult::Done) {
            Print_Tell(closing.Printed());
            // Whoever sits at a client may take its figures for the shop's.
            const char* counters =
                Till_IsClient() ? "counters of this till" : Counters[static_cast<size_t>(Operator.Period)];
            // A no returns at once, so closing.Tell below is left out for it.
            if (!Confirm(ReportSays::CloseBooks, {Word(counters)})) {
                closing.Decline();
                return ZResult::Declined;
            }
            result = whileWaiting("Processing", &ZClosing::Close);
            email = closing.TakeMail();
        }
        // A failed print comes straight here with its own result, without a question.
        closing.Tell(result);
        return result;
    }

    void CloseBooks(EventRecord& event) {
        const bool isTraining = Operator.Record.Training;
        // Turn, printer, question: the first no ends it before anything is printed.
        if (!ZClosing::IsInTurnOrTell(Operator.Period) || !HasPrinter() || !IsWanted()) return;
        std::string email;
        const ZResult result = PrintAndClose(email);
        // A fiscal failure restarts the program, a declined closing or an open last bill leads to
        // the menu, and any other failure stays on this screen, where the print key can be used
        // again.
        if (result == ZResult::FiscalFailed) return Program_End(event, ProgramEnd::Restart);
        if (result == ZResult::Declined || result == ZResult::LastBillOpen)
            return Screen_GoTo(event, Screens::ReportMenu);
        if (result != ZResult::Done) return;
        // From here on the books are closed. Training sends no mail and fetches no upgrade, but
        // the export runs and is told of it. A fetched upgrade switches the program off instead of
        // going to the menu.
        if (!isTraining) Report_SendClosingEmail(std::move(email), true);
        Report_ExportAfterZ(Operator.Number, Operator.Period, isTraining);
        Tell(ReportSays::Closed);
        if (!isTraining && FetchUpgrade(Operator.Number)) return Program_End(event, ProgramEnd::SwitchOff);
        Screen_GoTo(event, Screens::ReportMenu);
    }

    std::optional<ReportPager> Pager;
    Gridx Groups{1};
    uint8_t Group = 0; // of tills; 0: all
    // Groups whose file was written in this visit, with 0 among them for all tills.
    std::set<uint8_t> Written;
};

} // namespace

void XZReport_Screen(EventRecord& event) { XZReportScreen().Run(event); }
