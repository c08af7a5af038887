/*
 * Shows the open bills of one kind in a grid and lets the waiter sort, search, open, unlock or
 * print them. Enter builds the query from the event, the waiter's rights and the kind's setup;
 * from then on OpenTracks_Fill turns the query into Lines and grid rows, and Sort, Search and the
 * minute's turn change or repeat it. Row n of the grid is Lines[n], so the two are refilled
 * together. ShowButtons follows each fill and each choice, because the buttons depend on the
 * chosen line and on whether there is a summary. Opening a bill is left to the sales screen, which
 * gets a posted command.
 */
#include "sale/table/lists/OpenBillsScreen.h"

#include "bill/SalesDesk.h"
#include "core/file/DataFolders.h"
#include "data/bill/BillNumbers.h"
#include "data/keys/KeyPages.h"
#include "data/records/Currencies.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/draw/Display.h"
#include "gui/draw/ImageList.h"
#include "gui/input/OperatorKey.h"
#include "gui/keys/KeypadPage.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Alarms.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Messages.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/ZoneText.h"
#include "link/Requests.h"
#include "link/protocol/LockList.h"
#include "platform/BoardTraits.h"
#include "print/PrintMessages.h"
#include "print/documents/SmallTickets.h"
#include "reports/PostedRequests.h"
#include "reports/stats/TrueReportSummary.h"
#include "sale/screen/OperatorKey.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/OpenTable.h"
#include "sale/table/lists/OpenBills.h"
#include "zones/Codes.h"
#include "zones/OpenTracksZones.h"
#include "zones/Screens.h"

namespace {

// The sort buttons are numbered on from here by the place of their column, and Press subtracts it
// again: button 103 sorts by Query.Columns[2].
constexpr uint16_t FirstSortButton = 101;
constexpr int32_t LastTyped = 4094;
constexpr Msg WrongSetting{44, "Wrong setting for..|t", 44};

constexpr ButtonPlace Places[] = {{OpenTracksZones::Exit, OpenTracksZones::Exit, ButtonPlace::Area},
                                  {OpenTracksZones::Search, OpenTracksZones::Search, ButtonPlace::Area},
                                  {OpenTracksZones::Open, OpenTracksZones::Open},
                                  {OpenTracksZones::Unlock, OpenTracksZones::Unlock},
                                  {OpenTracksZones::Print, OpenTracksZones::Print},
                                  {OpenTracksZones::Kind, OpenTracksZones::Kind},
                                  {OpenTracksZones::All, OpenTracksZones::All}};
// Each bit stands for the entry of Places at the same position: Always is 1 + 2, for Exit and
// Search, and MayPrint, 16, is the fifth entry. A change in the order there needs the same change
// here.
enum Shown : uint64_t { Always = 3, MayOpen = 4, MayUnlock = 8, MayPrint = 16, HasOthers = 32, IsSearched = 64 };

struct ColumnLook {
    const char* Title;
    uint8_t Font;
    char H;
};
// Indexed by the value of BillColumn, so the entries must stay in the order of that enum, with the
// first for None. H also decides where the sort button stands over its column.
constexpr ColumnLook Looks[] = {{"", 5, 'L'},
                                {"|t #", 5, 'C'},
                                {"Owner", 13, 'L'},
                                {"CUSTOMER    ", 5, 'L'},
                                {"TEL. #      ", 5, 'L'},
                                {"Create at", 13, 'R'},
                                {"Modify at", 13, 'R'},
                                {"Cover      ", 5, 'C'},
                                {"Total ", 5, 'R'},
                                {"Level Course", 6, 'L'},
                                {"Create", 5, 'L'},
                                {"Guest Request      ", 5, 'L'}};

// The order stays as the waiters like it, for all kinds.
std::optional<BillColumn> SortedBy;
// Both outlive the screen. They are empty until a sort button is pressed for the first time; as
// long as they are, Enter uses the kind's own setup.
std::optional<bool> Ascending;

Colour ColourOf(uint16_t high, uint16_t low) { return Zone_Colour(high, low, Packing::HighByte); }

// A client's own figures are only those of what was sold at it.
std::optional<TrueReportSummary> SummaryOfShop(uint8_t kind) {
    if (!Till_IsClient()) return TrueReport_ReadSummary(kind);
    TrueReportSummary summary{};
    return PosLink_GetReportSummary(summary, kind) ? std::optional(summary) : std::nullopt;
}

// The waiter's record is copied when the screen is made, so his rights stay the same as long as it
// runs. The operator must therefore be known before construction, which OpenTracks_Screen sees to.
class OpenBillsScreen : public Screen {
public:
    explicit OpenBillsScreen(Sale& sale) : TheSale(sale), Waiter(CurrentWaiter(sale.Bill)) {}

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Ticked(EventRecord&, TickResult) override;

    void OpenTracks_SetupColumns();
    void DrawLabels();
    void OpenTracks_Fill(bool keepsPlace);
    void OpenTracks_ShowSummary();
    void ShowButtons();
    void ShowHome();
    Stringx TitleOf(BillColumn) const;
    const OpenBillLine* Chosen() const;
    void Press(uint16_t button);
    void Sort(size_t column);
    void Search();
    void Open(uint16_t number);
    void OpenChosen();
    void Exit();

    Sale& TheSale;
    const WaiterRecord Waiter;
    CTrackSetupCursor Kind;
    OpenBillsQuery Query;
    // In the order of the grid's rows; Chosen() hands out pointers into it, which end with the
    // next fill.
    std::vector<OpenBillLine> Lines;
    // Empty unless a manager looks and the figures could be read; the print button is shown only
    // when it is filled.
    std::optional<TrueReportSummary> Summary;
    CImageList Icons;
    Gridx Grid{8};
    CButton Up, Down;
    GridPager Pager{Grid, Up, Down};
    CButtonBar SortButtons{7};
    CTriStateButton Home;
    std::optional<ButtonSet> Buttons;
};

// The order matters: the query's kind decides the setup, the setup the columns, and the columns
// the grid and its sort buttons. The list is filled last, as that shows the buttons and needs both
// Buttons and Summary.
void OpenBillsScreen::Enter(EventRecord& event) {
    SaleView().Hide();
    // A kind of 0 or beyond the known ones means that the event named none, and the kind of the
    // current bill is taken.
    Query.Kind = event.TrackKind && event.TrackKind < TrackKinds ? event.TrackKind : TheSale.Bill.Kind;
    Kind = TrackSetup_Of(Query.Kind);
    // For managers and waiters with AllTables the field stays 0, which lists the bills of all.
    if (!Waiter.Manager && !Waiter.AllTables) Query.Waiter = TheSale.Bill.CurrentOperator;
    Query.Columns = OpenBills_Columns(Kind.Record);
    // The column sorted by last is kept if this kind shows it too. None stands for no choice yet
    // and is never found, because OpenBills_Columns drops it.
    const auto sorted = std::ranges::find(Query.Columns, SortedBy.value_or(BillColumn::None));
    Query.SortColumn = sorted != Query.Columns.end() ? static_cast<size_t>(sorted - Query.Columns.begin())
                                                     : OpenBills_DefaultColumn(Kind.Record, Query.Columns);
    Query.Ascending = Ascending.value_or(Kind.Record.AscendingSort != 0);
    // In the order of BillIcon, since the icon's value goes into the grid's picture cell: PreBill
    // is 1 and so the second picture.
    for (const char* state : {"Locked", "Prebill", "Warning", "NewTable", "Alert"})
        Icons.Add(Path("|t\\|3#_ET|s.bmp", {DataFolder(DataFolders::Icons), Query.Kind, state}), state, true);
    OpenTracks_SetupColumns();
    for (auto [button, zone] : {std::pair(&Up, OpenTracksZones::Up), std::pair(&Down, OpenTracksZones::Down)})
        button->Create(Button_AtZone(zone, zone));
    Buttons.emplace(Places);
    const TouchZone home = ScreenLayout_Zone(OpenTracksZones::AsStart);
    Home.Create({OpenTracksZones::AsStart, home.Area(), static_cast<uint16_t>(home.Value + 200), home.Value});
    ShowHome();
    DrawLabels();
    OpenTracks_ShowSummary();
    OpenTracks_Fill(false);
}

Stringx OpenBillsScreen::TitleOf(BillColumn column) const {
    if (column == BillColumn::Number) return Stringx("|t #", {Text(Kind.Record.Name)});
    // The words are looked up with their padding blanks, which are part of the key; the blanks are
    // taken out of the finished title below.
    Stringx title = Word(Looks[static_cast<int>(column)].Title);
    if (column == BillColumn::Telephone) title = Stringx("|t |t", {Word("CUSTOMER    "), title});
    title.CollapseBlanks();
    title.Trim();
    return title;
}

void OpenBillsScreen::OpenTracks_SetupColumns() {
    constexpr uint16_t iconWidth = 30, plainHeight = 22, selected = 200, gap = 5;
    const TouchZone rows = ScreenLayout_Zone(OpenTracksZones::Rows), look = ScreenLayout_Zone(OpenTracksZones::RowLook),
                    sort = ScreenLayout_Zone(OpenTracksZones::Sort);
    // The icon takes the first grid column, so column i of the query is cell i + 1 of a row.
    // OpenTracks_Fill counts on that.
    Grid.Columns.push_back({.Title = "", .Type = CellType::Picture, .Field = {}, .Width = iconWidth});
    // The columns share the width evenly: 700 for 4 columns gives a pitch of 175, of which 170 are
    // the cell and 5 the gap.
    const int pitch = rows.Value / static_cast<int>(std::max<size_t>(Query.Columns.size(), 1)), width = pitch - gap;
    for (size_t i = 0; i < Query.Columns.size(); ++i) {
        const BillColumn column = Query.Columns[i];
        const ColumnLook& of = Looks[static_cast<int>(column)];
        const CellType type = column == BillColumn::Total ? CellType::Amount : CellType::Text;
        Grid.Columns.push_back({.Title = "",
                                .Type = type,
                                .Field = {},
                                .H = of.H,
                                .Font = of.Font,
                                .Width = static_cast<uint16_t>(width)});
        // Moves the button by the room that the cell leaves beside it: with a cell of 170 and a
        // sort.X1 of 100 that is 0 for 'L', 35 for 'C' and 70 for 'R'.
        const int beside = of.H == 'L' ? 0 : (width - sort.X1) / (of.H == 'C' ? 2 : 1); // as the texts below it
        SortButtons.Add({static_cast<uint16_t>(FirstSortButton + i),
                         {sort.X0 + static_cast<int>(i) * pitch + beside, sort.Y0, 0, 0},
                         static_cast<uint16_t>(sort.Value + selected),
                         sort.Value,
                         0,
                         TitleOf(column)});
    }
    SortButtons.Select(static_cast<uint16_t>(FirstSortButton + Query.SortColumn));
    Grid.VisibleRows = rows.Code;
    Grid.RowGap = rows.Arg;
    Grid.RowHeight = look.Code ? look.Code : plainHeight;
    Grid.SetTextColour(ColourOf(rows.X1, rows.Y1));
    Grid.SetBackColour(ColourOf(look.X0, look.Y0));
    Grid.SelectedInk = ColourOf(look.X1, look.Y1);
    Grid.SelectedBack = Zone_Colour(look.Arg, look.Value, Packing::ByteHigh);
    Grid.Pictures = &Icons;
    Grid.Create({rows.X0, rows.Y0});
}

// The zone serves here as a record of style and not as a place: its first corner holds width and
// height, its second the text colour. The caller sets X and Y.
CTextField SummaryField(uint8_t style, char align) {
    const TouchZone look = ScreenLayout_Zone(style);
    return {.Width = look.X0,
            .Height = look.Y0,
            .TextColour = ColourOf(look.X1, look.Y1),
            .Typeface = static_cast<Face>(look.Code),
            .Size = look.Arg,
            .H = align,
            .V = 'C',
            .Text = {}};
}

void OpenBillsScreen::DrawLabels() {
    CTextField title = ZoneText(OpenTracksZones::Title, OpenTracksZones::TitleInk, Packing::HighByte);
    title.BackColour = NoColour;
    title.H = 'L';
    title.SetText(Stringx("|t - |t", {Word("Open bills"), Kind.Name}));
    // These run in step with the values in OpenTracks_ShowSummary and with the zones that follow
    // Paid; a new figure has to go into the same position in all three.
    const Stringx labels[] = {
        Word("Paid."),     Word("Not Paid"), Word("Void/refund"), Word("Cover      "), Word("Cover Not Finalized"),
        Word("Open bills")};
    CTextField field = SummaryField(OpenTracksZones::Labels, 'L');
    for (size_t i = 0; i < std::size(labels); ++i) {
        field.X = ScreenLayout_Zone(OpenTracksZones::Paid + i).X0;
        field.Y = ScreenLayout_Zone(OpenTracksZones::Paid + i).Y0;
        field.SetText(labels[i]);
    }
}

void OpenBillsScreen::OpenTracks_ShowSummary() {
    if (Board().Reduced || !Waiter.Manager) return;
    Summary = SummaryOfShop(Query.Kind);
    // Without figures nothing is drawn, and the next ShowButtons hides Print.
    if (!Summary) return;
    const TrackRecord& bill = TheSale.Bill;
    // A counter sale that is still being keyed in is added to the open bills by hand: with 12 in
    // the summary the screen shows 13.
    const bool isBeingKeyed = IsCounterSale(bill) && bill.State == BillState::New && bill.RowCount;
    const auto money = [](int32_t amount) { return Stringx("|s |10E", {Currency_Text(), amount}); };
    const auto count = [](int32_t number) { return Stringx("|7I", {number}); };
    const Stringx values[] = {money(Summary->Taken),      money(Summary->OnOpenBills),
                              money(Summary->Voided),     count(Summary->CoversPaid),
                              count(Summary->OpenCovers), count(Summary->OpenBills + isBeingKeyed)};
    const TouchZone inks = ScreenLayout_Zone(OpenTracksZones::ValueInks);
    CTextField field = SummaryField(OpenTracksZones::Values, 'R');
    field.TextColour = ColourOf(inks.X0, inks.Y0);
    field.BackColour = ColourOf(inks.X1, inks.Y1);
    for (size_t i = 0; i < std::size(values); ++i) {
        // The same zone holds both places: its first corner is for the label, its second for the
        // value.
        field.X = ScreenLayout_Zone(OpenTracksZones::Paid + i).X1;
        field.Y = ScreenLayout_Zone(OpenTracksZones::Paid + i).Y1;
        field.SetText(values[i]);
    }
}

// Null when nothing is selected. The pointer must not be kept across a fill, which replaces Lines.
const OpenBillLine* OpenBillsScreen::Chosen() const {
    const std::vector<uint16_t> selected = Grid.Selected();
    return selected.empty() ? nullptr : &Lines[selected.front()];
}

void OpenBillsScreen::OpenTracks_Fill(bool keepsPlace) {
    // Number and top row are noted before Lines and Grid are emptied, since both are read from
    // them.
    const uint16_t chosen = keepsPlace && Chosen() ? Chosen()->Number : 0, top = keepsPlace ? Grid.TopRow() : 0;
    Lines = OpenBills_List(Query);
    Grid.Clear();
    for (const OpenBillLine& line : Lines) {
        GridxRow& row = Grid.AddDefaultRow();
        row.Cells[0].Value = static_cast<uint8_t>(line.Icon);
        for (size_t i = 0; i < line.Cells.size(); ++i) row.Cells[i + 1] = {line.Cells[i].Text, line.Cells[i].Value};
        // The choice follows the number of the bill and not its row, so it survives bills coming
        // and going above it. If the bill itself has gone, nothing is selected.
        row.SelectedAs = line.Number == chosen;
    }
    // After the list has become shorter the old top row may lie beyond its end: with top row 16
    // and 10 lines left it starts at 0 again.
    Grid.Draw(true, top < Lines.size() ? top : 0);
    ShowButtons();
}

void OpenBillsScreen::ShowButtons() {
    const OpenBillLine* chosen = Chosen();
    uint64_t shown = Always;
    if (chosen) shown |= MayOpen;
    // Goes by the icon of the last fill, so a lock set since then is only offered after the next
    // one.
    if (chosen && Waiter.Manager && chosen->Icon == BillIcon::Locked) shown |= MayUnlock;
    if (Summary) shown |= MayPrint;
    // The button leads to the list of HotelKind, so it is of use only from another kind and when
    // that one has bills.
    if (Query.Kind != HotelKind && TrackIndex_Count(HotelKind)) shown |= HasOthers;
    if (!Query.Search.IsEmpty()) shown |= IsSearched;
    Buttons->Show(shown);
    Pager.Filled();
}

void OpenBillsScreen::ShowHome() {
    const ButtonLook state = SystemData_IsOpenTracksHome() ? ButtonLook::Selected : ButtonLook::Normal;
    Home.SetState(Waiter.Manager ? state : ButtonLook::Off);
}

// Leaving comes first, so no list is filled for a screen that is about to go. Filling loads the
// bills anew, and here that is done once a minute and not at each turn.
void OpenBillsScreen::Turn(EventRecord& event) {
    if (!OperatorKey_Check() || Reg_IsShutOut(TheSale.Bill)) return Screen_GoTo(event, Screens::Sales);
    if (IsNewMinute && Setup().Server && Report_DueClosing()) return Screen_GoTo(event, Screens::Sales);
    if (IsNewMinute) OpenTracks_Fill(true); // some have waited too long by now
    // Macros and menus wait for the sale.
    if (event.Code == EventCode::None) Alarms_CheckDue(event, static_cast<uint16_t>(AlarmKind::Report));
}

void OpenBillsScreen::Ticked(EventRecord&, TickResult) {
    // Before the fill, whose ShowButtons decides on Print by the new Summary.
    OpenTracks_ShowSummary();
    OpenTracks_Fill(true);
}

void OpenBillsScreen::On(EventRecord& event) {
    // The pager sees the event first; what it has used for paging must not count as a press or a
    // choice as well.
    if (Pager.On(event)) return;
    switch (event.Code) {
    case static_cast<uint8_t>(Command::PostedRequest): return Report_HandlePostedRequest(TheSale.Event);
    case EventCode::Button: return Press(event.KeyId);
    case ZoneCode::Choose:
        Grid.SelectRow();
        Grid.Draw();
        // Open and Unlock depend on the line that has just been chosen.
        return ShowButtons();
    }
}

void OpenBillsScreen::Press(uint16_t button) {
    // The cases for these two use Chosen() without a test, so this check has to stay ahead of the
    // switch.
    const bool isForChosen = button == OpenTracksZones::Open || button == OpenTracksZones::Unlock;
    if (isForChosen && !Chosen()) return; // somebody has closed it under his finger
    switch (button) {
    case OpenTracksZones::Exit: return Exit();
    case OpenTracksZones::Open: return OpenChosen();
    case OpenTracksZones::Search: return Search();
    case OpenTracksZones::Unlock:
        Sales().Unlock({Query.Kind, Chosen()->Number}, TheSale.Bill.CurrentOperator);
        // With the selection gone, the fill keeps the top row but chooses no line again.
        Grid.ClearSelection();
        return OpenTracks_Fill(true);
    case OpenTracksZones::Print:
        // Summary is certain to be filled here, because the button is shown only with it and each
        // new reading is followed by ShowButtons. When printing fails, the message depends on
        // whether a generic printer is set at all.
        if (Print_TracksSummary(*Summary, Setup().GenericPrinter, TheSale.Bill.CurrentOperator)) return;
        return Setup().GenericPrinter ? Printer_TellFault(Setup().GenericPrinter)
                                      : Tell(WrongSetting, {Word("Generic Printer")});
    case OpenTracksZones::AsStart: SystemData_SetOpenTracksHome(!SystemData_IsOpenTracksHome()); return ShowHome();
    case OpenTracksZones::Kind:
        // Enters this same screen again; Enter reads the kind from the event.
        TheSale.Event.TrackKind = HotelKind;
        return Screen_GoTo(TheSale.Event, Screens::OpenTracks);
    case OpenTracksZones::All: Query.Search.Clear(); return OpenTracks_Fill(false);
    }
    if (button >= FirstSortButton) Sort(button - FirstSortButton);
}

void OpenBillsScreen::Sort(size_t column) {
    // Has to be worked out before SortColumn changes. The same column turns its order round,
    // another one starts ascending: Total ascending, then Total gives descending, then Waiter
    // gives ascending.
    Ascending = Query.Ascending = column != Query.SortColumn || !Query.Ascending;
    if (column != Query.SortColumn) Query.Search.Clear(); // it was meant for the other column
    Query.SortColumn = column;
    SortedBy = Query.Columns[column];
    SortButtons.Select(static_cast<uint16_t>(FirstSortButton + column));
    OpenTracks_Fill(false);
}

void OpenBillsScreen::Search() {
    constexpr int longest = 30;
    const BillColumn column = Query.Columns[Query.SortColumn];
    const Stringx title = TitleOf(column);
    // A number is not searched in the list but opened directly, so it may also be one that the
    // list does not show.
    if (column == BillColumn::Number) {
        if (const auto number = AskNumber(title.CStr(), 1, LastTyped)) Open(static_cast<uint16_t>(*number));
        return;
    }
    const bool isName = BillColumn_IsText(column) && column != BillColumn::Telephone;
    const auto typed = Keyboard_Ask(
        {.Title = title, .Page = isName ? KeyboardPage::Capitals : KeyboardPage::Digits, .Rules = {.Most = longest}});
    // Giving up leaves the search as it was, while an empty text ends it, since it matches each
    // line.
    if (!typed) return;
    Query.Search = typed->Text;
    OpenTracks_Fill(false);
}

// Above the tables lie the counter sales that waiters have left: each may take only his own.
void OpenBillsScreen::OpenChosen() {
    const uint16_t number = Chosen()->Number;
    // The waiter's own waiting sale is known by its number, which follows from his own. This holds
    // under HotelKind only.
    const bool isOwn = Query.Kind == HotelKind && number == WaitingSaleOf(TheSale.Bill.CurrentOperator);
    if (!IsWaitingSale(number) || isOwn) return Open(number);
    Stringx who = Text(Waiter.Name);
    // The number of a waiting sale does not name its waiter, so the number of each waiter's sale
    // is compared with it. If none fits, the message has just the name of the one who asked.
    for (const auto& owner : Table<CWaiterCursor>())
        if (WaitingSaleOf(owner.Number) == number) who = Stringx("|t (|t: |t)", {who, Word("needs"), owner.Name});
    Tell(SaleSays::NotAllowed, {who});
}

// The kind travels in the upper 16 bits of the last argument: kind 2 becomes 0x20000. The entry is
// reset first, so nothing typed before goes along with the command.
void OpenBillsScreen::Open(uint16_t number) {
    Reg_ResetEntry(TheSale.Entry);
    Screen_Post(TheSale.Event, Screens::Sales, static_cast<uint8_t>(Command::Track), 0, number,
                uint32_t{Query.Kind} << 16);
}

void OpenBillsScreen::Exit() {
    // When the list is the start screen, the default menu is selected and the keypad drawn before
    // the sales screen comes up.
    if (SystemData_IsOpenTracksHome()) {
        TheSale.Entry.Number = SystemData.DefaultMenu;
        TheSale.Event.KeyId = 0;
        Reg_SelectMenuSet(TheSale);
        Keypad_DrawLayout(*TheSale.Event.KeyLayerPanel, KeyPage::Default);
    }
    Screen_GoTo(TheSale.Event, Screens::Sales);
}

} // namespace

void OpenTracks_Screen(Sale& sale) {
    EventRecord& event = sale.Event;
    // Somebody who comes with an operator number from a screen other than Sales is signed on here,
    // by passing his number on as if its key had been pressed.
    if (sale.Bill.CurrentOperator == 0 && event.OperatorNumber && event.CurScreen != Screens::Sales) {
        event.KeyId = event.OperatorNumber; // who has given his code at the start
        event.Value = 0;
        Reg_OperatorKey(sale, Screens::Sales);
        // Set after the sign-on, so that this screen stays the next one whatever the call has put
        // there.
        event.FollowUpPage = 0;
        event.NextScreen = Screens::OpenTracks;
    }
    // Without an operator, also after a sign-on that failed, there are no rights to list by.
    if (sale.Bill.CurrentOperator == 0) return Screen_GoTo(event, Screens::Sales);
    OpenBillsScreen(sale).Run(sale.Event);
}
