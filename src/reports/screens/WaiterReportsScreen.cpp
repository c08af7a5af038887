// The day's reports of the waiters who are chosen from a list.
#include "core/file/DataFolders.h"
#include "gui/draw/Display.h"
#include "gui/lists/ZoneGrid.h"
#include "gui/widgets/ZoneText.h"
#include "print/PrintMessages.h"
#include "reports/ReportMessages.h"
#include "reports/run/ReportPrinter.h"
#include "reports/screens/ReportScreens.h"
#include "reports/sections/waiters/WaiterReport.h"
#include "zones/Codes.h"
#include "zones/WaiterReportsZones.h"

namespace {

// Open fills the grid, touches mark rows and show a photo, and the confirm key prints one report
// for each marked row, in the order of the list.
class WaiterReportsScreen : public ReportScreen {
    static constexpr int PhotoSize = 130;

    void Open(EventRecord&) override {
        const TouchZone place = ScreenLayout_Zone(WaiterReportsZones::Rows);
        const auto font = static_cast<uint8_t>(ScreenLayout_Zone(WaiterReportsZones::Look).Value);
        // The zone's fields serve other ends than their names say: X1 and Y1 go to the two
        // columns, Code is the height of a row and Value the gap between rows.
        Waiters.Column(CellType::Number, place.X1, font, 'C');
        Waiters.Column(CellType::Text, place.Y1, font);
        Waiters.RowHeight = place.Code;
        Waiters.RowGap = static_cast<uint8_t>(place.Value);
        Waiters.MultipleSelection = true;
        Waiters.Place({place.X0, place.Y0}, place.Arg, WaiterReportsZones::Up, WaiterReportsZones::Down);
        for (const auto& waiter : Table<WaiterRecord>()) {
            const bool isNobody = waiter.Number == Table_Capacity<WaiterRecord>(); // stands for those who are gone
            if (isNobody || (waiter.Record.Training && !Operator.Record.Training)) continue;
            // The row keeps the waiter's number for itself, since its index stops matching as soon
            // as one waiter is skipped. Photo and printing both go by this number.
            Waiters.SetRow(Waiters.Rows.size(), {waiter.Number, waiter.Name}).Number = waiter.Number;
        }
        Waiters.Show();
    }

    void On(EventRecord& event) override {
        if (Waiters.Turns(event)) return;
        switch (event.Code) {
        case ZoneCode::Choose: return ShowWaiter(Waiters.Touch());
        case ZoneCode::Confirm: return Print(event);
        case ZoneCode::Back: return Screen_GoTo(event, Screens::ReportMenu);
        case ZoneCode::Leave: return Screen_GoToKeyTarget(event);
        }
    }

    void ShowWaiter(std::optional<size_t> row) {
        const TouchZone photo = ScreenLayout_Zone(WaiterReportsZones::Photo);
        // Restore has to come before Save, or the saved ground would hold the last waiter's photo.
        // Without a row this also leaves the place bare, and the caption is blanked.
        BelowPhoto.Restore();
        // Both corners belong to the area: 130 dots that begin at X0 end at X0 + 129.
        BelowPhoto.Save({photo.X0, photo.Y0, photo.X0 + PhotoSize - 1, photo.Y0 + PhotoSize - 1});
        CTextField caption = ZoneText(WaiterReportsZones::Caption, WaiterReportsZones::Look, Packing::HighByte);
        if (!row) return caption.SetText(" ");
        const GridxRow& waiter = Waiters.Rows[*row];
        caption.SetText(Stringx("|i - |t", {waiter.Number, waiter.Cells[1].Text}));
        const CImage picture(Path("|s\\WAI|5#.bmp", {DataFolder(DataFolders::Waiters), waiter.Number}));
        // If no picture was loaded, the restored ground simply stays.
        if (picture)
            App.DrawImage(ClassCApp::ScreenLayer, picture, photo.X0, photo.Y0, {0, 0, PhotoSize - 1, PhotoSize - 1});
    }

    // Up to the first that somebody has to look after.
    PrintOutcome PrintChosen() const {
        const WaitBox wait(ReportSays::Executing);
        for (const GridxRow& row : Waiters.Rows) {
            if (!row.SelectedAs) continue;
            const PrintOutcome paper = WaiterPaymReport_Print(Report_Printer(), Operator.Statistics(), row.Number);
            // A doubtful paper ends the run just as a failed one does. A new confirm begins again
            // at the first marked row, not at the one that stopped.
            if (!WasPrinted(paper.Result) || paper.IsDoubtful()) return paper;
        }
        // Reached when all marked rows are printed, and also when none was marked.
        return {};
    }

    void Print(EventRecord& event) const {
        // PrintChosen has returned before its outcome is told, so its wait box is gone by then.
        if (Print_Tell(PrintChosen())) Screen_GoTo(event, Screens::WaiterReports);
    }

    ZoneGrid Waiters{2};
    SavedArea BelowPhoto;
};

} // namespace

void WaiterPaymReport_Screen(EventRecord& event) { WaiterReportsScreen().Run(event); }
