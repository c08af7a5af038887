#include "data/items/DeptCursor.h"
#include "data/items/ItemChanges.h"
#include "gui/lists/SearchList.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/StatusBar.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/settings/TableEditLock.h"
#include "gui/widgets/ButtonSet.h"
#include "setup/items/CompositionEdit.h"
#include "setup/items/FlatKeys.h"
#include "setup/items/ItemExtras.h"
#include "setup/items/ItemScreens.h"
#include "zones/Codes.h"
#include "zones/MenuCompositionZones.h"
#include "zones/Theme.h"

namespace {

using PartZone = MenuCompositionZones; // both layouts have the same

class CompositionScreen : public Screen {
public:
    explicit CompositionScreen(const CPluCursor& item) : Edit(item) {}

    CompositionEdit Edit;
    bool IsSaved = false;

private:
    enum Code : uint8_t { PartTouched = 229, SourceTouched };
    enum Source { AllItems, Found, Departments, OfDepartment };
    static constexpr int CourseKeys = 6, LastCourse = 14;

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }

    void OnButton(EventRecord&, uint16_t zone);
    void SaveAndLeave(EventRecord&);
    void OnComboButton(uint16_t zone);
    void TouchSource();
    void ChooseCourse(int key);
    void Offer(Source, const std::function<bool(const CPluCursor&)>& wanted);
    void FillParts();
    void Update();

    Gridx Sources{2}, Parts{3};
    std::vector<uint16_t> Offered; // the records behind the rows of the sources
    Source Shown = AllItems;
    ZoneButton Save, Remove, Swap, Supplement, SourceUp, SourceDown, PartsUp, PartsDown;
    GridPager SourcePager{Sources, SourceUp, SourceDown}, PartsPager{Parts, PartsUp, PartsDown};
    FlatKeys Keys;
};

void PlaceGrid(Gridx& grid, uint8_t zone, uint8_t code, std::initializer_list<std::pair<int, char>> columns) {
    const Rect box = ScreenLayout_Zone(zone).Area();
    for (const auto& [width, align] : columns) {
        grid.AddColumn("", CellType::Text);
        grid.Columns.back().Width = static_cast<uint16_t>(width);
        grid.Columns.back().H = align;
        grid.Columns.back().Font = 7;
    }
    grid.RowHeight = 36;
    grid.VisibleRows = static_cast<uint8_t>(box.Height() / grid.RowHeight);
    grid.MultipleSelection = true;
    grid.SetTextColour(Theme::RowInk);
    grid.SetBackColour(Theme::RowGround);
    grid.SelectedInk = Theme::White;
    grid.SelectedBack = Theme::Accent;
    grid.SavesBackground = false;
    grid.Create({box.X0, box.Y0}, {.Row = code});
    grid.MoveTo(box);
}

void CompositionScreen::Enter(EventRecord&) {
    StatusBar.Redraw();
    const std::pair<ZoneButton*, uint8_t> buttons[] = {
        {&Save, PartZone::Save},        {&Remove, PartZone::Remove},      {&Swap, PartZone::Swap},
        {&Supplement, PartZone::Extra}, {&SourceUp, PartZone::SourceUp},  {&SourceDown, PartZone::SourceDown},
        {&PartsUp, PartZone::PartsUp},  {&PartsDown, PartZone::PartsDown}};
    for (const auto& [button, zone] : buttons) button->Place(zone);
    PlaceGrid(Sources, PartZone::Sources, SourceTouched, {{60, 'R'}, {270, 'L'}});
    PlaceGrid(Parts, PartZone::Parts, PartTouched, {{250, 'L'}, {80, 'R'}, {50, 'R'}});
    Label_Draw(ScreenLayout_Zone(PartZone::Name).Area(), Stringx("|i - |t", {Edit.Item.Number, Edit.Item.Name}),
               Theme::Gold, 30);
    Offer(AllItems,
          [](const CPluCursor& item) { return Composition_MayHold(item.Record) && item.Record.TimerMode == 0; });
    FillParts();
    Update();
}

void CompositionScreen::Offer(Source source, const std::function<bool(const CPluCursor&)>& wanted) {
    Shown = source;
    Sources.Clear();
    Offered.clear();
    for (const CPluCursor& item : Table<CPluCursor>()) {
        if (!wanted(item)) continue;
        const int number = source == Departments ? item.Record.DeptNumber : item.Number;
        GridxRow& row = Sources.SetRow(Sources.Rows.size(), {Stringx(number), Stringx(" |t", {item.Name})});
        if (source == Departments) row.Ink = Theme::Gold;
        Offered.push_back(item.Number);
    }
}

void CompositionScreen::FillParts() {
    Parts.Rows.clear();
    for (const Component& part : Edit.Level().Parts) {
        CPluCursor item;
        item.Read(part.Item);
        const int32_t extra = Edit.IsCombo() ? Edit.SupplementOf(part.Item) : 0;
        Parts.SetRow(Parts.Rows.size(),
                     {item.Name, extra ? Stringx("|E", {extra}) : "", Edit.IsCombo() ? "" : Stringx(int{part.Course})});
    }
    if (Parts.TopRow() >= Parts.Rows.size()) Parts.Draw(true, Gridx::LastFullPage);
}

void CompositionScreen::Update() {
    Sources.Draw();
    Parts.Draw();
    SourcePager.Filled();
    PartsPager.Filled();
    const size_t chosen = Parts.SelectedCount();
    Save.ShowIf(Edit.CanSave());
    Remove.ShowIf(chosen > 0);
    Swap.ShowIf(Edit.IsCombo() && chosen == 2);
    Supplement.ShowIf(Edit.IsCombo() && chosen > 0);

    Keys.Clear();
    const auto key = [&](int zone, const Stringx& caption, KeyFace face) {
        Keys.Add(static_cast<uint16_t>(zone), ScreenLayout_Zone(zone).Area(), caption, face);
    };
    const auto onIf = [](bool on) { return on ? KeyFace::On : KeyFace::Plain; };
    key(PartZone::All, Word("All"), onIf(Shown == AllItems));
    key(PartZone::Search, Word("Search"), onIf(Shown == Found));
    key(PartZone::Departments, Word("Department"), onIf(Shown >= Departments));
    key(PartZone::Add, Stringx("|t >", {Word("Add")}), Sources.SelectedCount() ? KeyFace::On : KeyFace::Off);
    key(PartZone::Price, Stringx("|E", {+Edit.Item.Record.Prices[0]}), Edit.IsCombo() ? KeyFace::Value : KeyFace::Off);
    const int course = Edit.Course();
    for (int i = 0; i < CourseKeys; i++) {
        const bool asks = !Edit.IsCombo() && i == CourseKeys - 1;
        key(PartZone::Course + i, asks ? Stringx("|i ...", {std::max(course, i)}) : Stringx(i),
            onIf(asks ? course >= i : course == i));
    }
    if (!Edit.IsCombo()) return;
    for (size_t i = 0; i < ComboLevels; i++)
        key(PartZone::Level + i, Stringx("|t |i", {Word("Level"), i + 1}), onIf(Edit.Current == i));
    key(PartZone::LevelName, Edit.Level().Name, KeyFace::Value);
    key(PartZone::Automatic, Word("Automatic"), onIf(Edit.Level().Automatic));
}

void CompositionScreen::On(EventRecord& event) {
    if (SourcePager.On(event) || PartsPager.On(event)) return;
    switch (event.Code) {
    case ZoneCode::Leave:
        return Edit.IsChanged() && Edit.CanSave() && Confirm(Says::AskSave) ? SaveAndLeave(event) : Screen_Leave(event);
    case SourceTouched: TouchSource(); break;
    case PartTouched:
        if (Shown != Departments) Parts.SelectRow();
        break;
    case ZoneCode::Button: OnButton(event, event.KeyId); break;
    default: return;
    }
    if (event.Running) Update();
}

void CompositionScreen::TouchSource() {
    const uint16_t row = Sources.SelectRow();
    if (Shown != Departments || row == Gridx::NoRow) return;
    CDeptCursor department;
    department.Read(Offered[row]);
    Offer(OfDepartment, [&](const CPluCursor& item) {
        return Composition_MayHold(item.Record) && std::ranges::count(department.Items, item.Number);
    });
}

void CompositionScreen::ChooseCourse(int key) {
    const bool asks = !Edit.IsCombo() && key == CourseKeys - 1;
    const auto course = asks ? AskNumber(Stringx("1..|i", {LastCourse}).CStr(), 1, LastCourse) : key;
    if (course) Edit.SetCourse(Parts.Selected(), static_cast<uint8_t>(*course));
}

void CompositionScreen::OnButton(EventRecord& event, uint16_t zone) {
    switch (zone) {
    case PartZone::All: return Offer(AllItems, [](const CPluCursor& item) { return Composition_MayHold(item.Record); });
    case PartZone::Departments:
        return Offer(Departments, [](const CPluCursor& item) { return DeptList_IsNumbered(item.Record); });
    case PartZone::Search:
        if (const auto typed = AskText(Word("Description").CStr(), "", 20))
            Offer(Found, [&](const CPluCursor& item) {
                return Composition_MayHold(item.Record) && NameMatches(item.Name, *typed);
            });
        return;
    case PartZone::Save: return SaveAndLeave(event);
    case PartZone::Add: {
        std::vector<uint16_t> picked = Sources.Selected();
        for (uint16_t& row : picked) row = Offered[row];
        Edit.Add(picked);
        Sources.ClearSelection();
        break;
    }
    case PartZone::Remove: Edit.Remove(Parts.Selected()); break;
    default:
        if (zone >= PartZone::Course && zone < PartZone::Course + CourseKeys)
            ChooseCourse(zone - PartZone::Course);
        else
            OnComboButton(zone);
    }
    FillParts();
}

void CompositionScreen::SaveAndLeave(EventRecord& event) {
    IsSaved = Edit.Save();
    IsSaved ? Screen_Leave(event) : Tell(SettingsSay::Failure, {Edit.Item.Name});
}

void CompositionScreen::OnComboButton(uint16_t zone) {
    constexpr int32_t mostAmount = 999999;
    const std::vector<uint16_t> rows = Parts.Selected();
    switch (zone) {
    case PartZone::Swap: return Edit.Swap(rows.at(0), rows.at(1));
    case PartZone::Automatic: Edit.Level().Automatic = !Edit.Level().Automatic; break;
    case PartZone::Extra:
        if (const auto amount = AskNumber(Word("Price").CStr(), 0, mostAmount, 2)) Edit.SetSupplement(rows, *amount);
        break;
    case PartZone::Price:
        if (const auto amount = AskNumber(Word("Price").CStr(), 0, mostAmount, 2)) Edit.SetPrice(*amount);
        break;
    case PartZone::LevelName:
        if (const auto name = AskText(Stringx("|t |i", {Word("Level"), Edit.Current + 1}).CStr(), "", 19))
            Edit.Level().Name = *name;
        break;
    default:
        if (zone >= PartZone::Level && Edit.GoToLevel(zone - PartZone::Level)) Parts.Clear();
    }
}

} // namespace

bool MenuComposition_Screen(EventRecord& event, CPluCursor& item) {
    const TableEditLock lock(IsComposed(item.Record) ? TableType::Items : TableType::None);
    // With the lock came what others have changed: the parts may lie elsewhere now. A menu without any may be unsaved.
    CPluCursor now;
    now.Read(item.Number);
    if (item.Record.Links[0] != 0 || now.Record.Links[0] != 0) item = now;
    if (!lock || !IsComposed(item.Record)) {
        event.NextScreen = event.CurScreen;
        return false;
    }
    CompositionScreen screen(item);
    screen.Run(event);
    if (screen.IsSaved) item = screen.Edit.Item;
    return screen.IsSaved;
}

void MenuComposition_OpenItem(EventRecord& event) {
    CPluCursor item;
    item.Read(event.KeyId);
    MenuComposition_Screen(event, item);
}
