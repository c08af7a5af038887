/*
 * Fills a grid with the bookings of all days, to be sorted, searched, printed, erased or opened
 * for change. Reservation_FillGrid reads the day book into Book, makes a row of each booking that
 * the search lets through, then sorts and draws. A row keeps its index into Book.All in the hidden
 * Place cell, so Book and the rows must be replaced together. Erasing, editing and searching fill
 * the grid anew; sorting and selecting just draw it again.
 */
#include "core/DateTime.h"
#include "data/records/Customers.h"
#include "data/system/SetupRecord.h"
#include "data/table/Table.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/ButtonSet.h"
#include "print/documents/SmallTickets.h"
#include "sale/reservations/Editor.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/reservations/ReservationScreens.h"
#include "sale/reservations/ReservationTexts.h"
#include "sale/screen/KeyMessages.h"
#include "zones/Codes.h"
#include "zones/ReservationListZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

constexpr Colour DoneInk = Theme::OkInk, OverdueInk = Theme::BadInk, TodayInk = Theme::Gold;
// Place is the hidden column and, as it follows the five visible ones, also their number: the
// loops, Tabs and Ascending rely on that. A new visible column belongs before it.
enum Column { When, Guest, Phone, Covers, Table, Place, Columns };

constexpr ButtonPlace ListButtons[] = {{ReservationListZones::Print, ReservationListZones::Print},
                                       {ReservationListZones::Erase, ReservationListZones::Erase},
                                       {ReservationListZones::Open, ReservationListZones::Open}};
enum ListShows : uint64_t { ForAny = 3, ForOne = 4 };

Colour InkOf(const ReservationRecord& record) {
    if (record.State == ReservationDone) return DoneInk;
    // Later days are dealt with here, so below the clock decides about today's bookings: one for
    // 1230 is overdue from 1231 on.
    if (record.Date > Date_TodayYYMMDD()) return GridxRow::NotSet;
    return record.Date < Date_TodayYYMMDD() || record.Time < Time_NowHHMM() ? OverdueInk : TodayInk;
}

class ListScreen : public Screen {
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Ticked(EventRecord&, TickResult) override;
    bool TakesKeys() const override { return true; }

    void CreateGrid();
    void Reservation_FillGrid();
    void Draw(uint16_t top = Gridx::SameTop);
    void Press(EventRecord&, uint16_t button);
    void Search(Column);
    std::vector<ReservationRecord> Chosen() const;

    DayBook Book;
    Gridx Grid{Columns};
    CButton Up, Down;
    GridPager Pager{Grid, Up, Down};
    std::optional<ButtonSet> Buttons;
    CButtonBar Tabs{Place}, Searches{2};
    // Just the first element is true, the rest are false. Press flips the flag before it sorts, so
    // the first touch of another tab sorts ascending, and the first touch of the time tab turns
    // the opening order round.
    std::array<bool, Place> Ascending{true};
    Column SortedBy = When;
    std::optional<Column> Searched;
    Stringx Pattern;
};

void ListScreen::Enter(EventRecord&) {
    CreateGrid();
    for (auto [button, zone] : {std::pair(&Up, ReservationListZones::Up), std::pair(&Down, ReservationListZones::Down)})
        button->Create(Button_AtZone(zone, zone));
    Buttons.emplace(ListButtons);
    for (uint8_t tab = 0; tab < Place; ++tab) Tabs.Add(TriState_AtZone(ReservationListZones::ByTime + tab));
    for (const uint8_t zone : {ReservationListZones::FindName, ReservationListZones::FindPhone})
        Searches.Add(TriState_AtZone(zone));
    Tabs.Select(ReservationListZones::ByTime);
    Reservation_FillGrid();
}

void ListScreen::CreateGrid() {
    for (int column = When; column < Place; ++column) {
        // One zone describes two columns: Guest (1) takes X1 and Arg of the zone at Widths + 0,
        // Phone (2) takes X0 and Code of the one at Widths + 1.
        const TouchZone look = ScreenLayout_Zone(ReservationListZones::Widths + column / 2);
        const bool isSecond = column % 2, isText = column == Guest || column == Phone;
        Grid.Columns.push_back({.Title = "",
                                .Type = column < Covers ? CellType::Text : CellType::Number,
                                .Field = {},
                                .H = isText ? 'L' : 'C',
                                .Font = isSecond ? look.Arg : look.Code,
                                .Width = isSecond ? look.X1 : look.X0});
    }
    Grid.Columns.push_back({.Title = "", .Type = CellType::Number, .Field = {}, .Visible = false, .Width = 1});
    Grid.MultipleSelection = true;
    Reservation_StyleGrid(Grid, ReservationListZones::Rows, ReservationListZones::RowInks);
    Grid.Create({ScreenLayout_Zone(ReservationListZones::Rows).X0, ScreenLayout_Zone(ReservationListZones::Rows).Y0});
}

void ListScreen::Reservation_FillGrid() {
    Book = DayBook::OfAllDays();
    Grid.Clear();
    for (size_t i = 0; i < Book.All.size(); ++i) {
        const ReservationRecord& record = Book.All[i].Record;
        const Stringx searched =
            Searched == Phone ? Telephone_AsDialled(Text(record.Phone)) : Stringx("|U", {record.Name});
        if (Searched && !searched.MatchWildcard(Pattern.CStr())) continue;
        // The index i counts skipped bookings too, so Place still points at the right entry of
        // Book.All during a search. A booking without a table (0) gets -1.
        Grid.SetRow(i, {Stringx("|1D|7B|O", {record.Date, record.Time}), record.Name, record.Phone, record.Covers,
                        record.Table ? int{record.Table} : -1, i})
            .Ink = InkOf(record);
    }
    // The When cells hold formatted text, so sorting by time goes by Place, which is the order of
    // the book.
    Grid.SortByColumn(SortedBy == When ? Place : SortedBy, Ascending[SortedBy]);
    Draw(0);
}

void ListScreen::Draw(uint16_t top) {
    Grid.Draw(true, top);
    Pager.Filled();
    const size_t count = Grid.SelectedCount();
    // The bits follow ListButtons. Nothing chosen gives 0, one row 3 | 4 = 7, several rows 3: Open
    // is then left out, as Press opens a single booking.
    Buttons->Show((count ? ForAny : 0ul) | (count == 1 ? ForOne : 0ul));
}

std::vector<ReservationRecord> ListScreen::Chosen() const {
    std::vector<ReservationRecord> records;
    for (const GridxRow& row : Grid.Rows)
        if (row.SelectedAs) records.push_back(Book.All[row.Cells[Place].Value].Record);
    return records;
}

// What somebody has chosen stays.
void ListScreen::Ticked(EventRecord&, TickResult) {
    // The book is read again just when no row is chosen, and the grid is filled just when the two
    // books differ, since filling it jumps back to the top.
    if (Grid.SelectedCount() == 0 && !Reservations_AreSame(DayBook::OfAllDays(), Book)) Reservation_FillGrid();
}

void ListScreen::On(EventRecord& event) {
    if (Pager.On(event)) return;
    switch (event.Code) {
    case ZoneCode::Back: return Screen_GoTo(event, Screens::Reservations);
    case EventCode::Button: return Press(event, event.KeyId);
    case ZoneCode::Choose: Grid.SelectRow(); return Draw();
    }
}

void ListScreen::Press(EventRecord& event, uint16_t button) {
    switch (button) {
    case ReservationListZones::FindName: return Search(Guest);
    case ReservationListZones::FindPhone: return Search(Phone);
    case ReservationListZones::Print:
        if (!Print_ReservationList(Chosen(), Setup().TicketPrinter)) return Reservation_TellPrinter();
        Grid.ClearSelection();
        return Draw();
    case ReservationListZones::Erase:
        if (!Confirm(KeySays::EraseAll, {Stringx("(|i)", {Grid.SelectedCount()})}) || !Confirm(Says::Sure)) return;
        // all_of stops at the first booking that can't be erased: those before it are gone, the
        // rest stay. The refill below shows what is left in either case.
        if (!std::ranges::all_of(Chosen(), Reservation_Erase)) Tell(SaleSays::Failure);
        break;
    case ReservationListZones::Open:
        // Selected() has a front here because Open is shown for exactly one chosen row. The editor
        // works on the entry in Book itself, which the refill then replaces.
        Reservation_Edit(Book.All[Grid.Rows[Grid.Selected().front()].Cells[Place].Value], event.OperatorNumber);
        break;
    default:
        Tabs.Select(button);
        SortedBy = static_cast<Column>(button - ReservationListZones::ByTime);
        Ascending.at(SortedBy) = !Ascending.at(SortedBy);
        Grid.SortByColumn(SortedBy == When ? Place : SortedBy, Ascending[SortedBy]);
        return Draw(0);
    }
    Reservation_FillGrid();
}

void ListScreen::Search(Column column) {
    // The button of the running search ends it. The other one asks for a text, and a cancelled or
    // empty entry leaves the list and its search as they were.
    if (Searched == column) {
        Searched.reset();
        Searches.Select(0);
    } else {
        const auto typed =
            Keyboard_Ask({.Title = "", .Page = column == Guest ? KeyboardPage::Capitals : KeyboardPage::Telephone});
        if (!typed || typed->Text.IsEmpty()) return;
        Searched = column;
        Pattern = Stringx("*|U*", {column == Phone ? Stringx(Telephone_AsDialled(typed->Text)) : typed->Text});
        Searches.Select(column == Guest ? ReservationListZones::FindName : ReservationListZones::FindPhone);
    }
    Reservation_FillGrid();
}

} // namespace

void ReservationList_Screen(EventRecord& event) { ListScreen().Run(event); }
