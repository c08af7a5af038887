#include "setup/items/editor/PluEditScreen.h"

#include "core/board/Buzzer.h"
#include "data/items/ItemChanges.h"
#include "data/records/Groups.h"
#include "gui/draw/Display.h"
#include "gui/input/KeyReader.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Ask.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/SettingsMessages.h"
#include "setup/items/ItemScreens.h"
#include "zones/Codes.h"
#include "zones/ItemProgrammingZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

using ItemZone = ItemProgrammingZones;

constexpr ItemFilter FilterBar[] = {
    ItemFilter::All,     ItemFilter::Groups,  ItemFilter::Favourites, ItemFilter::Counted,  ItemFilter::Search,
    ItemFilter::Weighed, ItemFilter::TaxFree, ItemFilter::Menus,      ItemFilter::Disabled, ItemFilter::Selected};
enum BarButton { SeveralShown = std::size(FilterBar), NewShown, ClearShown };

} // namespace

void PluEditScreen::Enter(EventRecord& event) {
    if (!TableHeld.emplace(TableType::Items)) return Screen_GoTo(event, Screens::MainMenu);
    std::vector<ButtonPlace> places;
    for (const ItemFilter filter : FilterBar)
        places.push_back({static_cast<uint8_t>(ItemZone::Filter + places.size()), static_cast<uint16_t>(filter)});
    places.insert(places.end(), {{ItemZone::Several, ItemButton::Several},
                                 {ItemZone::New, ItemButton::New},
                                 {ItemZone::None, ItemButton::ClearSelection}});
    Bar.emplace(places);
    Up.Create(Button_AtZone(ItemZone::Up, ItemButton::Up));
    Down.Create(Button_AtZone(ItemZone::Down, ItemButton::Down));
    CreateGrids();
    Stock_Fetch();
    LoadList();
    Draw();
}

// Keys are read as they come: a scanner's code has nothing in front of it here.
void PluEditScreen::Turn(EventRecord& event) {
    for (EventRecord key; event.Running && Event_ReadKey(key, true);) OnKey(key);
    const bool hasPhotos = !PictureFiles.Now().empty();
    if (std::exchange(HasPhotos, hasPhotos) != hasPhotos && event.Running) Draw();
}

void PluEditScreen::On(EventRecord& event) {
    if (Pager.On(event) || ListsPager.On(event)) return;
    switch (event.Code) {
    case Tab: {
        const uint16_t screen = event.KeyId;
        AskToSave();
        event.ScreenParam = 0;
        return Screen_GoTo(event, screen);
    }
    case ZoneCode::Back:
        AskToSave();
        OperatorKey_Reset();
        return Screen_GoTo(event, Screens::Start);
    case ItemTouched: TouchRow(Items.TopRow() + event.Arg); break;
    case SearchKey: TypeSearch(static_cast<char>(event.Arg)); break;
    case ListTouched: TouchList(); break;
    case BarcodeTouched: Codes.SelectRow(); break;
    case NoteLine: EditNoteLine(event.KeyId); break;
    case EventCode::Button: OnButton(event, event.KeyId); break;
    default: return;
    }
    if (event.Running) Draw();
}

void PluEditScreen::OnButton(EventRecord& event, uint16_t value) {
    if (std::ranges::count(FilterBar, static_cast<ItemFilter>(value))) return SetFilter(static_cast<ItemFilter>(value));
    KeypadShown = false;
    switch (value) {
    case ItemButton::New: return NewItem();
    case ItemButton::Save: Save(); break;
    case ItemButton::Parts: return Compose(event);
    case ItemButton::Jump:
        if (const auto number = AskNumber(Word("PLU").CStr(), 1, Table_Capacity<PluRecord>())) {
            Query = {};
            LoadList(static_cast<uint16_t>(*number));
        }
        break;
    case ItemButton::Several: SelectsSeveral = !SelectsSeveral; [[fallthrough]];
    case ItemButton::ClearSelection:
        AskToSave();
        Select({});
        if (Query.Filter == ItemFilter::Selected) SetFilter(ItemFilter::All);
        break;
    default: OnPageButton(value);
    }
}

void PluEditScreen::SetFilter(ItemFilter filter) {
    if (filter == ItemFilter::Selected && Query.Filter == filter) filter = FilterBefore;
    if (filter == ItemFilter::Counted || filter == ItemFilter::Groups || filter == ItemFilter::Search) {
        AskToSave();
        Select({});
    }
    if (filter == ItemFilter::Selected)
        FilterBefore = Query.Filter == ItemFilter::Search ? ItemFilter::All : Query.Filter;
    Query = {filter};
    KeypadShown = filter == ItemFilter::Search;
    LoadList();
}

void PluEditScreen::OnKey(const EventRecord& key) {
    constexpr size_t longestCode = 30;
    const bool isSearch = Query.Filter == ItemFilter::Search && Edit.Selection.empty();
    if (key.Arg != KeyReader::SpecialKey && !isSearch && key.Arg != '\r') {
        if (Scanned.size() > longestCode) return Scanned.clear();
        if (key.Arg > ' ' && key.Arg != '$') Scanned += static_cast<char>(key.Arg);
        return;
    }
    if (key.Arg != KeyReader::SpecialKey) {
        isSearch ? TypeSearch(static_cast<char>(std::tolower(key.Arg))) : TakeCode(std::exchange(Scanned, {}));
    } else if (isSearch && (key.KeyId == WindowKey::Delete || key.KeyId == WindowKey::Backspace)) {
        TypeSearch(key.KeyId == WindowKey::Delete ? ClearKey : DeleteKey);
    } else if (key.KeyId == WindowKey::Up || key.KeyId == WindowKey::Down) {
        Step(key.KeyId == WindowKey::Up ? -1 : 1);
    } else if (key.KeyId == WindowKey::PageUp || key.KeyId == WindowKey::PageDown) {
        key.KeyId == WindowKey::PageUp ? Items.PageUp() : Items.PageDown();
    }
    Draw();
}

void PluEditScreen::TypeSearch(char letter) {
    constexpr int longest = 20;
    if (letter == '\r') KeypadShown = false;
    if (letter == ClearKey) Query.Typed.Clear();
    if (letter == DeleteKey) Query.Typed.DropLast();
    if (letter >= ' ' && letter <= '~' && Query.Typed.Length() < longest) Query.Typed.AppendChar(letter);
    LoadList();
}

void PluEditScreen::TakeCode(const Stringx& code) {
    if (code.IsEmpty() || code.Length() > 30) return;
    if (!Edit.Selection.empty()) return AddBarcode(code);
    const uint16_t item = PluEdit_FindItemByCode(code);
    if (item == 0) return Tell(ItemsSay::UnknownCode, {code});
    Query = {};
    LoadList(item);
}

void PluEditScreen::LoadList(uint16_t showItem) {
    Rows = PluEdit_LoadItemList(Query, Edit.Selection);
    Items.Clear();
    for (const ItemRow& row : Rows) {
        GridxRow& line = Items.SetRow(Items.Rows.size(), {row.IsItem() ? Stringx(int{row.Number}) : "", row.Text});
        line.Ink = row.IsItem() ? Theme::RowInk : Theme::White;
        if (row.IsFavourite) line.Ink = Theme::Gold;
        if (row.IsDisabled) line.Ink = Theme::Dim;
        if (!row.IsItem()) line.Back = row.Kind == ItemRow::OfGroup ? Theme::Night : Theme::Tray;
    }
    const auto first = std::ranges::find_if(Rows, [&](const ItemRow& row) {
        return row.IsItem() && (showItem ? row.Number == showItem : Edit.Selection.contains(row.Number));
    });
    // The last page stays full: the others would seem to be gone.
    const auto lastPage = std::max<ptrdiff_t>(0, std::ssize(Rows) - Items.VisibleRows);
    if (first != Rows.end())
        Items.Draw(true, static_cast<uint16_t>(std::min(first - Rows.begin(), lastPage)));
    else if (showItem)
        Buzzer_BeepLong();
}

bool PluEditScreen::IsSelected(const ItemRow& row) const {
    if (row.IsItem()) return Edit.Selection.contains(row.Number);
    const auto isLeftOut = [&](const ItemRow& item) {
        return row.Holds(item) && !Edit.Selection.contains(item.Number);
    };
    return SelectsSeveral && !Edit.Selection.empty() && std::ranges::none_of(Rows, isLeftOut);
}

// The one whose items are all selected, when there is just one.
uint16_t PluEditScreen::PickedDepartment() const {
    const auto isPicked = [&](const ItemRow& row) { return row.Kind == ItemRow::OfDepartment && IsSelected(row); };
    return std::ranges::count_if(Rows, isPicked) == 1 ? std::ranges::find_if(Rows, isPicked)->Department : uint16_t{0};
}

void PluEditScreen::Select(std::set<uint16_t> items) {
    if (Edit.Selection.empty()) Page = Query.Filter == ItemFilter::Counted ? ItemPage::Stock : ItemPage::General;
    Edit = ItemEdit(std::move(items));
    if (Page == ItemPage::Lists && Edit.Item.Record.Type != PluType::Item) Page = ItemPage::General;
    Codes.Clear();
}

void PluEditScreen::TouchRow(size_t at) {
    if (at >= Rows.size()) return;
    const ItemRow row = Rows[at];
    KeypadShown = false;
    if (Query.Filter == ItemFilter::Groups) {
        Query = {ItemFilter::All, row.Group, row.Department};
        return LoadList();
    }
    if (!SelectsSeveral && !row.IsItem()) return;
    const bool adds = !IsSelected(row);
    if (AskToSave() && !adds) return;
    // A menu is edited alone.
    const bool isAlone =
        !SelectsSeveral || row.Kind == ItemRow::OfMenu || (!Edit.IsSeveral() && IsComposed(Edit.Item.Record));
    std::set<uint16_t> items = adds && isAlone ? std::set<uint16_t>() : Edit.Selection;
    for (const ItemRow& item : Rows) {
        if (row.Holds(item) && adds) items.insert(item.Number);
        if (row.Holds(item) && !adds) items.erase(item.Number);
    }
    Select(std::move(items));
}

void PluEditScreen::Step(int rows) {
    if (Edit.Selection.size() != 1 || Edit.IsNew) return;
    const auto isCurrent = [&](const ItemRow& row) { return row.IsItem() && row.Number == Edit.Item.Number; };
    auto at = std::ranges::find_if(Rows, isCurrent) - Rows.begin() + rows;
    while (at >= 0 && at < std::ssize(Rows) && !Rows[at].IsItem()) at += rows;
    if (at < 0 || at >= std::ssize(Rows)) return;
    const uint16_t next = Rows[at].Number;
    AskToSave();
    Select({next});
    if (at < Items.TopRow() || at >= Items.TopRow() + Items.VisibleRows)
        Items.Draw(true, static_cast<uint16_t>(rows < 0 ? at : at - Items.VisibleRows + 1));
}

void PluEditScreen::NewItem() {
    std::optional<int32_t> department = PickedDepartment();
    AskToSave();
    if (department == 0) {
        std::vector<Option> departments;
        for (const auto& record : Table<PluRecord>())
            if (DeptList_IsNumbered(record.Record))
                departments.push_back({record.Number, Text(record.Record.Description)});
        if (departments.empty()) return Tell(ItemsSay::NeedsDepartments);
        department = Pick(Word("Department"), departments);
    }
    if (!department) return;
    auto item = ItemEdit::New(static_cast<uint16_t>(*department));
    if (!item) return Tell(SettingsSay::Failure);
    const auto name = AskText(Word("Insert PLU description").CStr(), "", 19);
    Select({});
    if (!name) return;
    item->SetName(*name);
    Edit = std::move(*item);
    Page = ItemPage::General;
}

bool PluEditScreen::Save() {
    if (!TableHeld->Renew()) return false;
    if (!Edit.Save()) {
        Tell(SettingsSay::Failure);
        return false;
    }
    const uint16_t top = Items.TopRow(), added = Edit.IsNew ? Edit.Item.Number : 0;
    Select({});
    if (added || Query.Filter == ItemFilter::Selected) Query = {};
    LoadList(added);
    if (!added && top < Rows.size()) Items.Draw(true, top);
    return true;
}

bool PluEditScreen::AskToSave() {
    if (!Edit.IsChanged) return false;
    if (!Edit.MaySave() || !Confirm(ItemsSay::SaveThis) || !Save()) Select({});
    return true;
}

// A new menu is saved with its parts.
void PluEditScreen::Compose(EventRecord& event) {
    CPluCursor menu = Edit.Item;
    if (Edit.MaySave() && !(Save() && menu.Read(menu.Number))) return;
    Composing = menu;
    Screen_GoTo(event, menu.Record.Type == PluType::ComboMenu ? Screens::ComboComposition : Screens::MenuComposition);
}

void PluEditScreen::Draw() {
    App.Hold(true);
    Keys.Clear();
    DrawHeader();
    DrawPage();
    DrawList();
    App.Hold(false);
}

void PluEditScreen::DrawList() {
    for (size_t i = 0; i < Rows.size(); i++) Items.Rows[i].SelectedAs = IsSelected(Rows[i]);
    Items.Draw();
    Pager.Filled();
    const auto bit = [](auto place, bool on) { return uint64_t{on} << place; };
    Bar->Show(bit(std::ranges::find(FilterBar, Query.Filter) - FilterBar, true) | bit(SeveralShown, SelectsSeveral) |
              bit(NewShown, Edit.Selection.empty() || (!Edit.IsNew && PickedDepartment() != 0)) |
              bit(ClearShown, Edit.IsSeveral()));
}

void PluEditScreen::DrawHeader() {
    const Rect search = ScreenLayout_Zone(ItemZone::Typed).Area(), band = ScreenLayout_Zone(ItemZone::Band).Area();
    Area_Fill(search, Theme::Night);
    Label_Draw(search, Query.Typed, Theme::White, 20);
    Area_Fill(band, Theme::Page);
    const Rect name{band.X0, band.Y0, band.X0 + 310, band.Y1};
    if (Edit.IsSeveral()) {
        Area_Fill(name, Theme::RowMarked);
        Label_Draw(name, Stringx("|t #|i", {Word("Selected Items"), Edit.Selection.size()}), Theme::White, 22, 'C');
    } else if (!Edit.Selection.empty()) {
        CGroupCursor group;
        CPluCursor department;
        Keys.Add(ItemButton::Description, name, Stringx("|i - |t", {Edit.Item.Number, Edit.Item.Name}), KeyFace::Value);
        const int middle = (band.Y0 + band.Y1) / 2;
        if (group.Read(Edit.Item.Record.GroupIndex))
            Label_Draw({name.X1 + 14, band.Y0, band.X1, middle}, group.Name, Theme::Soft, 18);
        if (department.Read(Edit.Item.Record.DeptIndex))
            Label_Draw({name.X1 + 14, middle, band.X1, band.Y1}, department.Name, Theme::Soft, 18);
    }
}

void PluEdit_Enter(EventRecord& event) {
    auto screen = std::make_unique<PluEditScreen>();
    screen->Run(event);
    std::optional<CPluCursor> menu = screen->Composing;
    screen.reset();
    if (!menu) return;
    MenuComposition_Screen(event, *menu);
    if (event.NextScreen != NoScreen) event.NextScreen = Screens::ItemProgramming;
}
