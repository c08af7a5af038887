#include "data/records/Condiments.h"
#include "data/records/Groups.h"
#include "data/system/Dictionary.h"
#include "data/table/RecordRows.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/settings/TableEditLock.h"
#include "gui/widgets/ButtonSet.h"
#include "setup/keys/CondimentChain.h"
#include "setup/keys/KeyMenus.h"
#include "setup/keys/KeyMessages.h"
#include "zones/Codes.h"
#include "zones/CondimentsZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

class CondimentsScreen : public Screen {
    using Zones = CondimentsZones;
    enum : uint8_t { CondimentTouched = 229, GroupTouched = 230 };

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; } // else the next keyboard would find them

    void TakeGroup();
    void OnButton(uint16_t);
    void Add();
    void Change(uint16_t button, const std::vector<uint16_t>& selected);
    template<class P> void Sort(P by);
    void Store();
    void OfferToStore();
    void Refill(std::optional<size_t> selected = {});
    void Draw(uint16_t top = Gridx::SameTop);

    const TableEditLock Held{TableType::Condiments};
    std::vector<RecordRow> AllGroups;
    uint16_t Group = 0;
    std::vector<CondimentRow> Rows;
    bool IsChanged = false;

    Gridx Groups{1}, List{3};
    ZoneButton GroupsUp, GroupsDown, ListUp, ListDown, ByName, Up, Down, Remove, Save, New, Price, Rename, ByNumber;
    GridPager GroupPager{Groups, GroupsUp, GroupsDown}, ListPager{List, ListUp, ListDown};
};

void PlaceCondimentGrid(Gridx& grid, uint8_t zone, uint8_t code,
                        std::initializer_list<std::pair<CellType, uint16_t>> columns) {
    const TouchZone place = ScreenLayout_Zone(zone);
    for (const auto& [type, width] : columns) {
        grid.AddColumn("", type);
        grid.Columns.back().Width = width;
        grid.Columns.back().H = type == CellType::Amount ? 'R' : 'L';
    }
    grid.VisibleRows = place.Arg;
    grid.RowHeight = place.Value;
    grid.RowGap = place.Code;
    grid.FreePaging = true;
    grid.SelectedInk = Theme::White;
    grid.SelectedBack = Theme::Accent;
    grid.SetTextColour(Theme::RowInk);
    grid.SetBackColour(Theme::RowGround);
    grid.Create({place.X0, place.Y0}, {.Row = code});
}

void CondimentsScreen::Enter(EventRecord& event) {
    if (!Held) return Screen_Leave(event);
    for (uint8_t zone = Zones::GroupsUp;
         ZoneButton * button : {&GroupsUp, &GroupsDown, &ListUp, &ListDown, &ByName, &Up, &Down, &Remove, &Save, &New,
                                &Price, &Rename, &ByNumber})
        button->Place(zone++);

    const TouchZone groups = ScreenLayout_Zone(Zones::Groups), list = ScreenLayout_Zone(Zones::List);
    PlaceCondimentGrid(Groups, Zones::Groups, GroupTouched, {{CellType::Text, groups.X1}});
    PlaceCondimentGrid(List, Zones::List, CondimentTouched, {{CellType::Text, list.X1}, {CellType::Amount, list.Y1}});
    List.MultipleSelection = true;

    AllGroups = Records<GroupRecord>([](uint16_t n, const GroupRecord&) { return n != FavouritesGroup; });
    for (const RecordRow& group : AllGroups) Groups.SetRow(Groups.Rows.size(), {group.Name});
    Groups.Draw(false);
    GroupPager.Filled();
    Draw();
}

void CondimentsScreen::On(EventRecord& event) {
    switch (event.Code) {
    case GroupTouched: return TakeGroup();
    case CondimentTouched: List.SelectRow(); return Draw();
    case ZoneCode::Back: OfferToStore(); return Screen_GoTo(event, Screens::MainMenu);
    case ZoneCode::Button:
        if (!GroupPager.On(event) && !ListPager.On(event)) OnButton(event.KeyId);
    }
}

void CondimentsScreen::TakeGroup() {
    Groups.SelectRow();
    OfferToStore();
    Group = Groups.SelectedCount() ? AllGroups[Groups.Selected().front()].Record : 0;
    Groups.Draw(false);
    Rows = Condiments_LoadGroup(Group);
    IsChanged = false;
    Refill();
    Draw(0);
}

void CondimentsScreen::OnButton(uint16_t button) {
    switch (button) {
    case Zones::Save: Store(); break;
    case Zones::New: Add(); break;
    case Zones::ByName:
        Sort([](const CondimentRow& row) { return std::string(Stringx("|U", {row.Name}).View()); });
        break;
    case Zones::ByNumber: Sort(&CondimentRow::Number); break;
    default:
        if (List.SelectedCount()) Change(button, List.Selected());
    }
    Draw(List.SelectedCount() ? Gridx::PageOfSelected : Gridx::SameTop);
}

std::optional<Stringx> AskCondimentName(const Stringx& start) {
    auto name = AskText(Word("Description").CStr(), start, sizeof CondimentRecord::Name);
    if (name) name->Trim();
    return name && !name->IsEmpty() ? std::optional(Stringx("|m", {*name})) : std::nullopt;
}

void CondimentsScreen::Add() {
    const auto name = AskCondimentName("");
    if (!name) return;
    Rows.push_back({0, *name});
    IsChanged = true;
    Refill(Rows.size() - 1);
}

void CondimentsScreen::Change(uint16_t button, const std::vector<uint16_t>& selected) {
    constexpr int32_t most = 9'999'999;
    const size_t first = selected.front();
    std::optional<size_t> staysSelected;
    if (button == Zones::Up || button == Zones::Down) {
        staysSelected = button == Zones::Up ? first - 1 : first + 1;
        std::swap(Rows[first], Rows[*staysSelected]);
    } else if (button == Zones::Remove) {
        for (size_t i = Rows.size(); i-- > 0;)
            if (std::ranges::count(selected, i)) Rows.erase(Rows.begin() + static_cast<std::ptrdiff_t>(i));
    } else if (button == Zones::Price) {
        const auto price = AskNumber(Word("Price").CStr(), -most, most, 2);
        if (!price) return;
        for (const uint16_t row : selected) Rows[row].Price = *price;
    } else {
        const auto name = AskCondimentName(Rows[first].Name);
        if (!name) return;
        Rows[first].Name = *name;
    }
    IsChanged = true;
    Refill(staysSelected);
}

// A list that is in this order already is turned round.
template<class P> void CondimentsScreen::Sort(P by) {
    if (std::ranges::is_sorted(Rows, {}, by)) {
        std::ranges::reverse(Rows);
    } else {
        std::ranges::stable_sort(Rows, {}, by);
    }
    IsChanged = true;
    Refill();
}

void CondimentsScreen::Store() {
    const CondimentsSaved saved = Condiments_SaveGroup(Rows, Group);
    IsChanged = saved != CondimentsSaved::Yes;
    if (IsChanged) Tell(saved == CondimentsSaved::NoRoom ? KeySays::TableFull : SettingsSay::Failure);
    Refill();
}

void CondimentsScreen::OfferToStore() {
    if (IsChanged && Confirm(KeySays::SaveThis)) Store();
}

void CondimentsScreen::Refill(std::optional<size_t> selected) {
    const uint16_t top = List.TopRow();
    List.Clear();
    for (const CondimentRow& row : Rows) {
        GridxRow& shown = List.SetRow(List.Rows.size(), {row.Name, row.Price});
        if (row.Number == 0) shown.Ink = Theme::Gold;
    }
    if (selected) List.SelectRow(static_cast<uint16_t>(*selected));
    List.Draw(false, top < Rows.size() ? top : 0);
}

void CondimentsScreen::Draw(uint16_t top) {
    List.Draw(false, top);
    ListPager.Filled();
    const std::vector<uint16_t> selected = List.Selected();
    const bool isOne = selected.size() == 1;
    New.ShowIf(Group != 0);
    ByName.ShowIf(Rows.size() > 1);
    ByNumber.ShowIf(Rows.size() > 1);
    Up.ShowIf(isOne && selected[0] > 0);
    Down.ShowIf(isOne && selected[0] + 1u < Rows.size());
    Rename.ShowIf(isOne);
    Price.ShowIf(!selected.empty());
    Remove.ShowIf(!selected.empty());
    Save.ShowIf(IsChanged);
}

} // namespace

void Condiments_Screen(EventRecord& event) { CondimentsScreen().Run(event); }
