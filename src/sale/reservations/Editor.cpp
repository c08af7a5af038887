#include "sale/reservations/Editor.h"

#include "bill/BillJoin.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "customers/CustomerChooser.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Customers.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Modal.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/Calendar.h"
#include "gui/widgets/ZoneText.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/reservations/ReservationTexts.h"
#include "sale/reservations/TablePicker.h"
#include "sale/screen/SaleMessages.h"
#include "sale/table/OpenTable.h"
#include "zones/Codes.h"
#include "zones/ReservationEditorZones.h"
#include "zones/Screens.h"

namespace {

constexpr uint8_t CustomerTouched = 203, TimeTouched = 230;

Path PictureOf(const Stringx& name) { return Path("|s\\Reservation\\|t.bmp", {DataRoot(), name}); }

template<size_t K> void Put(char (&field)[K], Stringx text) {
    text.Trim();
    std::ranges::fill(field, '\0');
    text.CopyToBuffer(field, K - 1, '\0');
}

// The times of the day, over the page. Its places are those of the page's layout.
class TimeList : public Popup<std::optional<ServiceRange>> {
public:
    explicit TimeList(const ScreenLayout& page, int time) : Popup(WholeArea, 0), Ranges(Ranges_OfDay()) {
        CurrentLayout = page;
        ScreenLayout_EnableAll(false);
        const TouchZone place = ScreenLayout_Zone(ReservationEditorZones::Times),
                        look = ScreenLayout_Zone(ReservationEditorZones::TimesLook),
                        ink = ScreenLayout_Zone(ReservationEditorZones::TimesInk);
        Grid.Columns.push_back({.Title = "", .Field = {}, .H = 'C', .Font = place.Code, .Width = place.Value});
        Grid.XOffset = Grid.YOffset = Margin;
        Grid.VisibleRows = look.Code;
        Grid.RowHeight = look.Arg;
        Grid.SetBackColour(Zone_Colour(look.X0, look.Y0, Packing::HighLow));
        Grid.SetTextColour(Zone_Colour(ink.X0, ink.Y0, Packing::HighLow));
        for (const ServiceRange& range : Ranges) Grid.SetRow(Grid.Rows.size(), {Stringx("|O", {range.Start})});
        Grid.Create({place.X0, place.Y0}, {.Row = TimeTouched}, PictureOf("PrenoRange"));
        Grid.Draw();
        for (auto [button, zone] :
             {std::pair(&First, ReservationEditorZones::FirstService),
              std::pair(&Second, ReservationEditorZones::SecondService),
              std::pair(&Up, ReservationEditorZones::Earlier), std::pair(&Down, ReservationEditorZones::Later)})
            button->Create(Button_AtZone(zone, zone));
        First.Show();
        Second.Show();
        ShowFrom(static_cast<size_t>(std::max(ServiceRanges::Current().IndexOf(time) - 1, 0)));
    }

private:
    static constexpr uint16_t Margin = 10;

    void ShowFrom(size_t row) {
        Grid.Draw(false, static_cast<uint16_t>(
                             std::min(row, Ranges.size() - std::min<size_t>(Grid.VisibleRows, Ranges.size()))));
        Pager.Filled();
    }

    void On(EventRecord& event) override {
        if (event.Code == TimeTouched) return Close(Ranges.at(Grid.TopRow() + event.Arg));
        if (event.Code == EventCode::None && event.TouchSeen) return Close(std::nullopt);
        if (event.Code != EventCode::Button) return;
        Pages pages = Grid.Paging();
        if (event.KeyId == ReservationEditorZones::Earlier) pages.Up();
        if (event.KeyId == ReservationEditorZones::Later) pages.Down();
        if (event.KeyId == ReservationEditorZones::FirstService) pages.First = 0;
        if (event.KeyId == ReservationEditorZones::SecondService)
            pages.First = static_cast<uint32_t>(ServiceRanges::Current().Of(0).size());
        ShowFrom(pages.First);
    }

    const std::vector<ServiceRange> Ranges;
    Gridx Grid{1};
    CButton First, Second, Up, Down;
    GridPager Pager{Grid, Up, Down};
};

class Editor : public Popup<bool> {
public:
    Editor(ReservationEntry&, uint16_t waiter);

private:
    void On(EventRecord&) override;
    void Draw();
    void Ask(ReservationField);
    void PickTime();
    void PickTable();
    void PickCustomer();
    void Press(uint16_t button);
    Stringx Missing() const;
    void Save();
    void Seat();
    bool WasChangedElsewhere() const;

    ReservationEntry& Entry;
    const uint16_t Waiter;
    ReservationRecord Work;
    std::optional<ServiceRange> Range;
    CTriStateButton State;
    std::optional<ButtonSet> Buttons;
};

constexpr ButtonPlace Places[] = {{ReservationEditorZones::Cancel, ReservationEditorZones::Cancel, ButtonPlace::Area},
                                  {ReservationEditorZones::Ok, ReservationEditorZones::Ok, ButtonPlace::Area},
                                  {ReservationEditorZones::Done, ReservationEditorZones::Done},
                                  {ReservationEditorZones::Print, ReservationEditorZones::Print},
                                  {ReservationEditorZones::Seat, ReservationEditorZones::Seat}};
enum Shown : uint64_t { Always = 3, WhileExpected = 4 | 8, WhileComing = 16 };

Editor::Editor(ReservationEntry& entry, uint16_t waiter) : Entry(entry), Waiter(waiter), Work(entry.Record) {
    Screen_LoadLayout(Event, Screens::ReservationEditor);
    for (const ServiceRange& range : Ranges_OfDay())
        if (Work.Date && (!Range || range.Start <= Work.Time)) Range = range;
    const TouchZone coming = ScreenLayout_Zone(ReservationEditorZones::Coming);
    State.Create({ReservationEditorZones::Coming,
                  {coming.X0, coming.Y0, 0, 0},
                  coming.Value,
                  ScreenLayout_Zone(ReservationEditorZones::Cancelled).Value});
    const bool isExpected = Reservation_IsStored(Work) && Work.State != ReservationDone;
    Buttons.emplace(Places).Show(Always | (isExpected ? WhileExpected : 0ul) |
                                 (isExpected && Work.State == ReservationComing ? WhileComing : 0ul));
    Draw();
}

void Editor::Draw() {
    App.DrawImage(ClassCApp::ScreenLayer, CImage(PictureOf(Stringx("PrenoEdit_|2#", {Work.State}))), Origin.X,
                  Origin.Y);
    State.SetState(Work.State == ReservationCancelled ? ButtonLook::Normal : ButtonLook::Selected);
    Reservation_DrawFields(Work, ReservationEditorZones::GuestText, Range ? Range_Text(*Range) : Stringx());
}

void Editor::On(EventRecord& event) {
    if (event.Code == EventCode::None) Event_ReadAnswer(event); // else the next keyboard would find it
    switch (event.Code) {
    case ZoneCode::Choose: Ask(static_cast<ReservationField>(event.Arg)); break;
    case CustomerTouched: PickCustomer(); break;
    case EventCode::Button: Press(event.KeyId); break;
    default: return;
    }
    Draw();
}

std::optional<TypedAnswer> AskCount(const Stringx& title, int32_t least, int32_t greatest, int start) {
    return Keyboard_Ask({.Title = title,
                         .Mode = KeyMode::Number,
                         .Page = KeyboardPage::Digits,
                         .Rules = {.Default = start, .Least = least, .Greatest = greatest}});
}

template<size_t K> bool AskInto(char (&field)[K], const char* title, KeyboardPage page) {
    const auto typed = Keyboard_Ask(
        {.Title = Word(title), .Page = page, .Rules = {.Most = static_cast<int>(K - 1)}, .Start = Text(field)});
    if (typed) Put(field, typed->Text);
    return typed.has_value();
}

void Editor::Ask(ReservationField field) {
    const TouchZone calendar = ScreenLayout_Zone(ReservationEditorZones::Popups);
    switch (field) {
    case GuestField:
        if (AskInto(Work.Name, "Guest Name", KeyboardPage::Capitals)) Work.Customer = 0;
        return;
    case DateField: Work.Date = AskDate({calendar.X0, calendar.Y0}).value_or(+Work.Date); return;
    case TimeField: return PickTime();
    case CoversField:
        if (const auto typed = AskCount(Word("Cover      "), 0, MostCovers, Work.Covers))
            Work.Covers = static_cast<uint16_t>(typed->Value);
        return;
    case TableField: return PickTable();
    case PhoneField: AskInto(Work.Phone, "Tel", KeyboardPage::Telephone); return;
    case NoteField: AskInto(Work.Note, "Note", KeyboardPage::Capitals); return;
    default: return;
    }
}

void Editor::PickTime() {
    const ScreenLayout page = CurrentLayout;
    const auto range = TimeList(page, Range ? Range->Start : Time_NowHHMM()).Run();
    if (!range) return;
    Range = range;
    Work.Time = range->Start;
    Work.Service = static_cast<uint8_t>(ServiceRanges::Current().ServiceOf(Work.Time));
}

void Editor::PickTable() {
    const auto table = Reservation_PickTable(Work);
    if (!table) return;
    Work.Table = *table;
    if (Work.Table == 0) return;
    Work.Table = Reservation_CheckTable(Work);
    if (Work.Table == 0) Tell(SaleSays::NotNow, {Word("the table is taken")});
}

void Editor::PickCustomer() {
    CCustomerCursor customer;
    CWaiterCursor writer;
    writer.Read(Waiter);
    const uint16_t number = Customer_Screen(writer, false).Customer;
    if (!number || !customer.Read(number)) return;
    Work.Customer = number;
    Put(Work.Name, customer.Name);
    for (const Stringx& phone :
         {Stringx("|t", {customer.Record.Telephone1}), Stringx("|t", {customer.Record.Telephone2})})
        if (phone.View().find_first_not_of(' ') != std::string_view::npos) Put(Work.Phone, phone);
}

void Editor::Press(uint16_t button) {
    switch (button) {
    case ReservationEditorZones::Coming:
        Work.State = Work.State == ReservationComing ? ReservationCancelled : ReservationComing;
        return;
    case ReservationEditorZones::Done: Work.State = ReservationDone; return;
    case ReservationEditorZones::Seat: return Seat();
    case ReservationEditorZones::Print: return Reservation_PrintOrTell(Work);
    case ReservationEditorZones::Cancel: return Close(false);
    case ReservationEditorZones::Ok: return Save();
    }
}

// What every booking needs. Empty: all is there.
Stringx Editor::Missing() const {
    if (Work.Date == 0) return Word("Date");
    if (!Range) return Word("Time");
    if (Work.Name[0] == '\0') return Word("Guest Name");
    return Work.Covers == 0 ? Word("Cover      ") : Stringx("");
}

void Editor::Save() {
    if (const Stringx missing = Missing(); !missing.IsEmpty())
        return Tell(SaleSays::NotNow, {Stringx("|t: |t", {Word("needs"), missing})});
    if (std::ranges::equal(BytesOf(Work), BytesOf(Entry.Record))) return Close(true);
    if (WasChangedElsewhere()) return;
    ReservationEntry next = Entry;
    next.Record = Work;
    next.Record.Time = Range->Start;
    next.Record.Service = static_cast<uint8_t>(ServiceRanges::Current().ServiceOf(Range->Start));
    next.Record.Operator = Waiter;
    // The table was free at the time that was chosen before.
    if (next.Record.Table && next.Record.State == ReservationComing &&
        DayBook::Of(next.Record.Date).Clashes(next.Record)) {
        Work.Table = 0;
        return Tell(SaleSays::NotNow, {Word("the table is taken")});
    }
    if (!Reservation_Store(next, Entry.Record)) return Tell(SaleSays::Failure);
    Entry = next;
    Close(true);
}

// Its guests may sit somewhere already: they would be expected, or get a table, once more.
bool Editor::WasChangedElsewhere() const {
    if (!Reservation_IsStored(Entry.Record) || Reservation_IsAsKnown(Entry.Record)) return false;
    Tell(SaleSays::NotNow, {Word("another till has changed it")});
    return true;
}

void Editor::Seat() {
    const auto table = AskCount(Word("Table:"), 1, LastTable, Work.Table); // others can't be opened
    if (!table || table->Value == 0) return;
    Work.Table = static_cast<uint16_t>(table->Value);
    const auto covers = AskCount(Word("Cover      "), 0, MostCovers, Work.Covers);
    if (!covers || WasChangedElsewhere()) return;
    ReservationRecord seated = Work;
    seated.Covers = static_cast<uint16_t>(covers->Value);
    seated.Date = Entry.Record.Date; // under which it is filed
    switch (Reservation_Seat(seated)) {
    case Seated::Yes: return Close(false);
    case Seated::TableInUse: return Table_TellHolder({seated.TrackKind, seated.Table});
    case Seated::NotStored: return Tell(SaleSays::Failure);
    }
}

} // namespace

bool Reservation_Edit(ReservationEntry& entry, uint16_t waiter) { return Editor(entry, waiter).Run(); }
