/*
 * Shows the bill of a table in a popup before the table is opened, and answers with what the
 * caller should do next. Table_Preview loads its own copy of the bill, or that of the head of
 * joined tables, and the popup draws head, timers and rows from it. Looking does not take the
 * table. Only calling or ending a course does: then the stored bill is read under the lock,
 * compared with the one shown, and left in the sale for the caller to go on with.
 * Track_MarkCourseToEnd picks the rows to end and is used both for the test and for the real
 * change.
 */
#include "sale/table/lists/TablePreview.h"

#include "bill/DrinkCards.h"
#include "bill/SalesDesk.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/records/Reservations.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/draw/IconFile.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/ButtonSet.h"
#include "sale/order/CourseKey.h"
#include "sale/order/NextCourse.h"
#include "sale/screen/BillCard.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/OpenTable.h"
#include "sale/table/TableState.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/TablePreviewZones.h"
#include "zones/Theme.h"

namespace {

constexpr uint8_t CallCourse = 73, EndCourse = 211, ToKeyPage = 237;
constexpr Colour ServedGround = Theme::Sheet, EndedGround = Theme::OkInk, SentGround = Theme::Rule,
                 PlainGround = Theme::Gold;
constexpr Colour OfferedInk = Theme::Ok, SeatInk = Theme::Bad;
// The rows that show a quantity and set the colours; the other rows take over the colours of the
// counted row above them.
constexpr RowTypes Counted = LineRows + RowTypes{RowType::Covers};

bool IsCourse(const TrackRow& row) { return Is(row, RowType::Course); }
bool IsCalled(const TrackRow& row) { return IsCourse(row) && row.Amount == CourseCalled; }
bool Waits(const TrackRow& row) { return IsCourse(row) && !IsCalled(row); }

// The next one, and the one that was ended last.
std::pair<int, int> CoursesOf(const TrackRecord& bill) {
    const int next = Track_NextCourse(bill);
    // Without a next course the first number is 0, so a bill whose last course has been called
    // still compares as different from the one before the call.
    return {next < 0 ? 0 : +bill.Row[next].Course, +bill.CoursesEnded};
}

// The zone's second corner holds width and height here. A Code of 0 leaves the field's own size.
CTextField FieldAt(uint8_t zone, char h = 'L', char v = 'T') {
    const TouchZone box = ScreenLayout_Zone(zone);
    CTextField field;
    field.X = box.X0;
    field.Y = box.Y0;
    field.Width = box.X1;
    field.Height = box.Y1;
    field.Typeface = static_cast<Face>(box.Arg);
    if (box.Code) field.Size = box.Code;
    field.Weight = 700;
    field.H = h;
    field.V = v;
    return field;
}

void DrawPicture(const Path& file, int x, int y) {
    App.DrawImageTransparent(ClassCApp::ScreenLayer, CImage(file, PictureKey::White), x, y);
}

void DrawIcon(int icon, int x, int y) { DrawPicture(Icon_File(icon), x, y); }

Stringx Since(uint32_t hhmm) {
    // The difference is taken in minutes and then split: from 1845 to 2010 is 85 minutes, shown as
    // 1 and 25.
    const int minutes = Time_MinutesBetween(static_cast<int>(hhmm), Time_NowHHMM());
    return Stringx("|i:|2#", {minutes / 60, minutes % 60});
}

Stringx TrackRow_Description(const TrackRow& row, const RowLook& look) {
    if (Payment_IsCard(row)) return Stringx("|t # |l", {Word("ID CARD         "), row.Item});
    return ModifierRows(row) && row.Weighed && look.Fiscal == FiscalLetter::Measure
               ? Stringx("|t |F", {look.Name, row.Measure})
               : look.Name;
}

Stringx AmountText(const TrackRow& row, const RowLook& look) {
    if (Counted(row)) return row.SecondTotal ? Stringx(" ") : Stringx("|E", {+row.Amount});
    constexpr RowTypes priced = AddingRows + SubtractingRows + RowTypes{RowType::Payment, RowType::Promotion};
    if (!priced(row) || look.Sign == 0 || row.Weighed) return " ";
    // The sign comes from the row's look: a sign of -1 with an amount of 250 shows -250. A sign of
    // 0 has already left the column blank.
    return Stringx("|E", {look.Sign * static_cast<int32_t>(row.Amount)});
}

// Shown refers to the record in Table_Preview, which must live until Run has returned. It stays as
// it was loaded; changes are made on a copy.
class Preview : public Popup<Previewed> {
public:
    Preview(Sale&, const TrackRecord& shown);

private:
    void On(EventRecord&) override;
    void DrawHead();
    void DrawTimers();
    void DrawTimer(const Stringx& name);
    void DrawRows();
    void DrawCourse(const TrackRow&, int y, bool isNext);
    void DrawRow(const TrackRow&, int y, Colour ink, Colour ground);
    void Call(bool ends);
    void Stop();

    Sale& TheSale;
    const TrackRecord& Shown;
    CButton StopTimer, ChangeWaiter;
};

Preview::Preview(Sale& sale, const TrackRecord& shown) : TheSale(sale), Shown(shown) {
    // The layout is loaded first, because the buttons and fields below take their places from its
    // zones.
    Screen_LoadLayout(Event, Screens::TablePreview);
    for (auto [button, zone] :
         {std::pair(&StopTimer, TablePreviewZones::StopTimer), std::pair(&ChangeWaiter, TablePreviewZones::Change)})
        button->Create(Button_AtZone(zone, zone));
    if (CurrentWaiter(sale.Bill).Manager) ChangeWaiter.Show();
    DrawHead();
    DrawTimers();
    DrawRows();
    StatusBar.Refresh(true);
}

void Preview::DrawHead() {
    CWaiterCursor waiter;
    waiter.Read(Shown.Waiter);
    FieldAt(TablePreviewZones::Table).SetText(Stringx(int{Shown.Number}));
    FieldAt(TablePreviewZones::Covers).SetText(Stringx(int{Shown.Covers}));
    FieldAt(TablePreviewZones::Opened).SetText(Stringx("|O", {Shown.OpenTime / 100}));
    FieldAt(TablePreviewZones::Total, 'R', 'C').SetText(Stringx("|E", {Bill_Owed(Shown)}));
    FieldAt(TablePreviewZones::Waiter, 'C', 'C').SetText(waiter.Name);
    const TouchZone photo = ScreenLayout_Zone(TablePreviewZones::Photo),
                    preBill = ScreenLayout_Zone(TablePreviewZones::PreBill);
    App.DrawImage(ClassCApp::ScreenLayer, CImage(WaiterPhoto(Shown.Waiter)), photo.X0, photo.Y0,
                  {0, 0, photo.X1 - 1, photo.Y1 - 1});
    if (Shown.KeepBill) DrawIcon(preBill.Value, preBill.X0, preBill.Y0);
}

void Preview::DrawTimer(const Stringx& name) {
    const TouchZone place = ScreenLayout_Zone(TablePreviewZones::Course);
    const CImage picture(Path("|s\\TablePreview\\Crono|t.bmp", {DataFolder(DataFolders::Icons), name}));
    App.DrawImage(ClassCApp::ScreenLayer, picture, place.X0, place.Y0);
}

void Preview::DrawTimers() {
    // With the timer stopped only its picture is drawn, without times and without the stop button.
    if (Shown.TimerStopped) return DrawTimer("Off");
    FieldAt(TablePreviewZones::Since).SetText(Since(Shown.OpenTime / 100));
    CTextField sinceCall = FieldAt(TablePreviewZones::SinceCall, 'C', 'C');
    sinceCall.Weight = 400;
    // Until a course is called the time runs from the opening. OpenTime has seconds and loses them
    // by the division; LastCourseCall is used as it is.
    sinceCall.SetText(Since(Shown.LastCourseCall ? Shown.LastCourseCall : Shown.OpenTime / 100));
    const CTrackSetupCursor kind = TrackSetup_Of(Shown.Kind);
    const int steps = Table_StepsWaited(Shown);
    // With a DangerTime of 4, three steps (15 minutes) still give 'G' and four (20 minutes) give
    // 'R'.
    const bool isLate = steps >= kind.Record.DangerTime;
    DrawTimer(Stringx("|C|2#", {isLate ? 'R' : 'G', steps}));
    // The button is offered only when no course waits any more; as long as one does, the way on is
    // to call it.
    if (isLate && !AnyRow(Shown, Waits)) StopTimer.Show();
}

void Preview::DrawRows() {
    const TouchZone list = ScreenLayout_Zone(TablePreviewZones::Rows);
    // These carry over from row to row: a course row sets isCalled for what follows it, and a
    // counted row sets ink and ground for the uncounted rows under it.
    Colour ink = 0, ground = ServedGround;
    bool isCalled = false, anyWaits = false;
    int y = list.Y0;
    for (const TrackRow& row : Rows(Shown)) {
        // Rows that do not fit are left out; there is no paging.
        if (y >= list.Y1) break;
        if (IsCourse(row)) {
            isCalled = IsCalled(row);
            // Only the first waiting course is the next one. The test for isCalled has to stand
            // before the exchange, or a called course would use up the mark.
            DrawCourse(row, y, !isCalled && !std::exchange(anyWaits, true));
            y += 2;
            continue;
        }
        if (Counted(row)) {
            ground = row.Sent ? SentGround : PlainGround;
            // Later tests outrank earlier ones: a row that was sent and then called gets
            // ServedGround, and once ended EndedGround.
            if (isCalled || row.Course == 0 || row.CallState == CourseCall::Called) ground = ServedGround;
            if (row.CallState == CourseCall::Ended) ground = EndedGround;
            ink = row.SecondTotal ? OfferedInk : 0;
        }
        DrawRow(row, y, ink, ground);
        y += list.Code;
    }
    // Looks at the whole bill and not at the rows drawn, so a waiting course below the end of the
    // list can still be called.
    ScreenLayout_EnableZone(TablePreviewZones::CallNext, AnyRow(Shown, Waits));
}

void Preview::DrawCourse(const TrackRow& row, int y, bool isNext) {
    constexpr int nextIcon = 117, courseIcons = 141;
    const int right = ScreenLayout_Zone(TablePreviewZones::Rows).X1 + 5;
    App.FillRect(ClassCApp::ScreenLayer, {ScreenLayout_Zone(TablePreviewZones::Quantity).X0 - 5, y, right, y}, 0);
    // A waiting course gets an icon: the first one nextIcon, the others one by their number, so
    // course 3 gives 144. A called course gets the time of its call instead.
    if (!IsCalled(row)) return DrawIcon(isNext ? nextIcon : courseIcons + row.Course, right, y);
    CTextField time{.Weight = 700,
                    .X = static_cast<uint16_t>(right),
                    .Y = static_cast<uint16_t>(y - 10),
                    .Width = 40,
                    .Height = 20,
                    .Size = 14,
                    .V = 'C',
                    .Text = {}};
    time.SetText(Stringx("|O", {row.CallTime}));
}

void Preview::DrawRow(const TrackRow& row, int y, Colour ink, Colour ground) {
    const TouchZone list = ScreenLayout_Zone(TablePreviewZones::Rows);
    const bool isBold = Counted(row) || Is(row, RowType::Subtotal);
    const RowLook look = Row_Shown(Shown, row);
    const auto write = [&](uint8_t zone, char align, const Stringx& text) {
        CTextField field = FieldAt(zone, align, 'C');
        // The zone gives only the column; the height on the screen comes from the caller.
        field.Y = static_cast<uint16_t>(y);
        field.Weight = isBold ? 700 : 400;
        // Bold text is sized by the row height, 25 giving 20; other rows have their own size from
        // the zone.
        field.Size = isBold ? list.Code * 4 / 5 : list.Arg;
        field.TextColour = ink;
        field.BackColour = ground;
        field.SetText(text);
    };
    write(TablePreviewZones::Quantity, 'R', Counted(row) ? Stringx("|i x ", {row.Quantity}) : Stringx(" "));
    write(TablePreviewZones::Name, 'L', TrackRow_Description(row, look));
    write(TablePreviewZones::Amount, 'R', AmountText(row, look));
    if (row.Seat) {
        CTextField seat = FieldAt(TablePreviewZones::Seat, 'L', 'C');
        seat.Y = static_cast<uint16_t>(y);
        seat.TextColour = SeatInk;
        seat.BackColour = ServedGround;
        seat.SetText(Stringx("|2#", {+row.Seat}));
    }
    const TouchZone amount = ScreenLayout_Zone(TablePreviewZones::Amount);
    const int middle = y + list.Code / 2;
    // Strikes the row through, from the quantity to the end of the amount. It is drawn after the
    // texts, whose ground would cover it.
    if (row.OfferReason)
        App.Line(ClassCApp::ScreenLayer, {ScreenLayout_Zone(TablePreviewZones::Quantity).X0, middle},
                 {amount.X0 + amount.X1, middle}, 0);
}

void Preview::On(EventRecord& event) {
    StatusBar.Refresh();
    // Checked before the event itself, so that no key is carried out for an operator who has just
    // changed.
    if (OperatorKey_Poll() == KeyChange::Changed) return Close(Previewed::OperatorKey);
    switch (event.Code) {
    case ZoneCode::Back: return Close(Previewed::Back);
    case ZoneCode::Confirm: return Close(Previewed::Open);
    case ToKeyPage: return Close(Previewed::KeyPage);
    case CallCourse: return Call(false);
    case EndCourse: return Call(true);
    // The popup has just two buttons, so one that is not Change is StopTimer.
    case EventCode::Button: return event.KeyId == TablePreviewZones::Change ? Close(Previewed::ChangeWaiter) : Stop();
    }
}

// The table is only taken when there is something to do.
void Preview::Call(bool ends) {
    // The test marks rows, so it is made on a copy and Shown stays unchanged.
    TrackRecord bill = Shown;
    if (ends ? !Track_MarkCourseToEnd(bill) : !AnyRow(bill, Waits)) return Tell(SaleSays::WrongSequence);
    // The copy is now reused for taking the table. TheSale.Bill itself is not touched until the
    // course is certain, so a refusal leaves the current sale as it was.
    bill = TheSale.Bill;
    if (!Table_Take(bill, {Shown.Kind, Shown.Number})) return Table_TellHolder({Shown.Kind, Shown.Number});
    // Shown was loaded without a lock and may be old. If it showed course 2 as next and the taken
    // bill has 3, going on would call a course that nobody chose, so the table is given back.
    if (CoursesOf(bill) != CoursesOf(Shown)) { // a colleague has called this one
        Table_Leave(bill);
        Tell(SaleSays::NotNow, {Word("another till has changed it")});
        return Close(Previewed::Back);
    }
    if (ends) Track_MarkCourseToEnd(bill);
    // The table stays taken; CourseCalled tells the caller that the sale now holds its bill.
    TheSale.Bill = bill;
    Close(Previewed::CourseCalled);
}

void Preview::Stop() {
    if (!Sales().StopTimer({Shown.Kind, Shown.Number})) return Table_TellHolder({Shown.Kind, Shown.Number});
    // Shown is not loaded again, so picture and button are brought up to date by hand.
    DrawTimer("Off");
    StopTimer.Show(false);
}

} // namespace

// Open is the answer whenever there is nothing to preview: the bill cannot be loaded, has a print
// failure noted, or has no waiter or no rows.
Previewed Table_Preview(Sale& sale, BillKey table) {
    TrackRecord shown{};
    if (!Track_Load(table.Kind, table.Number, shown) || shown.PrintFailMask) return Previewed::Open;
    // For a joined table the head's bill replaces the one loaded, and calling a course or stopping
    // the timer then goes to the head's number. A head that the day book expects guests for is not
    // previewed.
    if (const uint16_t head = Track_ReadOwner(table.Kind, table.Number)) {
        if (!Track_Load(table.Kind, head, shown) || DayBook::Expected().ForTable(head)) return Previewed::Open;
    }
    if (shown.Waiter == 0 || shown.RowCount == 0) return Previewed::Open;
    return Preview(sale, shown).Run();
}

bool Track_MarkCourseToEnd(TrackRecord& bill) {
    const int first = FindRow(bill, IsCourse);
    if (first < 0) return false;
    if (IsCalled(bill.Row[first])) {
        // Takes the earliest called course that has not ended: with CoursesEnded at 1, courses 1
        // and 2 called and 3 waiting, it marks course 2. If there is none, nothing is marked and
        // the answer is false.
        const int open = FindRow(bill, [&](const TrackRow& row) {
            return IsCalled(row) && row.CallState != CourseCall::Ended && row.Course > bill.CoursesEnded;
        });
        if (open >= 0) Track_Mark(bill, open, true);
        return open >= 0;
    }
    // As long as the first course has not been called, the rows above it are what can be ended.
    // They are marked together, and the state of the first row stands for all of them.
    if (bill.Row[0].CallState != CourseCall::Ended)
        for (int i = 0; i < first; ++i) Track_Mark(bill, i, true);
    return true;
}
