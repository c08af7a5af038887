#include "core/file/DataFolders.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeyPages.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/input/Touch.h"
#include "gui/keys/KeyPainter.h"
#include "gui/lists/PickList.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/OptionList.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/settings/TableEditLock.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/IconPicker.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "sale/keypages/PagePictures.h"
#include "setup/items/ItemExtras.h"
#include "setup/keys/KeyDraft.h"
#include "setup/keys/KeyMenus.h"
#include "setup/keys/KeyMessages.h"
#include "zones/Codes.h"
#include "zones/ItemKeysZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

std::vector<RecordRow> GroupsWithPages() {
    return Records<GroupRecord>([](uint16_t, const GroupRecord& group) { return group.EnabledOnRqm; });
}

class ItemKeysScreen : public Screen {
    using Zones = ItemKeysZones;
    static constexpr int OnScreen = ClassCApp::ScreenLayer;

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    bool TakesKeys() const override { return true; } // else the next keyboard would find them

    void OnZone(uint16_t zone, Point);
    void OnField(uint16_t zone);
    void OnButton(EventRecord&, uint16_t);
    void OnKey(uint8_t key);
    void OnItemKey(uint8_t key);
    bool AsksForPhoto(const KeypadKey& ofDepartment);
    void TakePhoto(uint16_t department);
    void LookForPhotos(uint16_t group) { Photos = UsbPictures(Stringx("|3#\\", {group})); }
    void ChooseGroup();

    void GoTo(const PagePlace&);
    void LetGo(); // of the key, after asking what is to become of its changes
    bool StoreDraft();
    void Finish(bool stored);
    void Rearrange(uint8_t target);

    void Draw();
    void DrawPage();
    void DrawFields() const;
    void DrawMenus() const;
    bool IsFull() const;

    TableEditLock Held{TableType::Items};
    PagePlace Place;
    std::optional<KeypadLayoutRecord> Page;
    KeyPainter Painter;

    std::optional<KeyDraft> Draft;
    uint8_t DraftPage = 0, DraftKey = 0;
    uint16_t Armed = 0; // Swap or Move: the next key that is touched is the other place
    ZoneButton Swap, Move, Hide, Remove, Photo, Parts, Cancel, Save;
    UsbPictures Photos;
};

void ItemKeysScreen::Enter(EventRecord& event) {
    if (!Held) return Screen_Leave(event);
    for (uint8_t zone = Zones::Swap;
         ZoneButton * button : {&Swap, &Move, &Hide, &Remove, &Photo, &Parts, &Cancel, &Save})
        button->Place(zone++);
    KeyLayers_RunPending();

    const uint8_t active = SystemData_Get().ActiveMenu, menu = active < MenuSets ? active : 0;
    KeypadLayoutRecord first{};
    Keypad_Read(first, KeyPage_OfMenu(menu));
    const auto groups = GroupsWithPages();
    const bool isGroup =
        std::ranges::count(groups, first.GroupNo, &RecordRow::Record) && first.GroupNo != FavouritesGroup;
    const auto other = std::ranges::find_if(groups, [](const RecordRow& g) { return g.Record != FavouritesGroup; });
    GoTo({menu, isGroup ? first.GroupNo : other != groups.end() ? other->Record : uint16_t{1}});
    Draw();
}

// Who takes his key away has gone.
void ItemKeysScreen::Turn(EventRecord& event) {
    Photo.ShowIf(Draft && !Photos.Now().empty());
    if (!event.Running || OperatorKey_Poll() != KeyChange::Changed) return;
    Draft.reset();
    OperatorKey_Reset();
    Screen_GoTo(event, Screens::Start);
}

void ItemKeysScreen::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back: LetGo(); return Screen_GoToKeyTarget(event);
    case ZoneCode::Choose: OnZone(event.ZoneIndex, {event.TouchX, event.TouchY}); break;
    case ZoneCode::Button: OnButton(event, event.KeyId); break;
    default: return;
    }
    if (event.Running) Draw();
}

void ItemKeysScreen::OnZone(uint16_t zone, Point at) {
    if (zone == Zones::Group) return ChooseGroup();
    if (zone >= Zones::Menu && zone < Zones::Menu + MenuSets) {
        LetGo();
        return GoTo({static_cast<uint8_t>(zone - Zones::Menu), Place.Group});
    }
    if (zone != Zones::Page) return OnField(zone);
    if (!Page) return;
    const auto keys = Page->Own();
    const auto key = std::ranges::find_if(keys, [&](const KeypadKey& one) { return Rect(one.Place).Holds(at); });
    if (key != keys.end()) OnKey(static_cast<uint8_t>(key - keys.begin()));
}

void ItemKeysScreen::OnField(uint16_t zone) {
    if (!Draft) return;
    switch (zone) {
    case Zones::Name: return Draft->AskName();
    case Zones::Vat: return Draft->AskVat();
    case Zones::Printers: return Draft->AskPrinter();
    case Zones::Colour: return Draft->AskColour();
    default: return Draft->AskPrice(zone - Zones::Price);
    }
}

void ItemKeysScreen::OnKey(uint8_t index) {
    const KeypadKey key = Page->Keys[index];
    if (IsItemSlot(key)) return OnItemKey(index);

    PagePlace next = Place;
    if (index == Page->NextKeyIndex && (Page->NextPage || IsFull())) {
        next.Sequence++;
    } else if (index == Page->BackKeyIndex && Place.Sequence > 0) {
        next.Sequence--;
    } else if (index == Page->BackKeyIndex && Place.Department) {
        next.Department = 0;
    } else if (key.On && key.Kind == Command::GroupPage) {
        next = {Place.Menu, key.LowValue()};
    } else if (key.On && key.Kind == Command::LinkPage && key.HighValue()) {
        if (AsksForPhoto(key)) return TakePhoto(key.HighValue());
        next = {Place.Menu, Place.Group, key.HighValue()};
    } else {
        return;
    }
    if (!Armed || next.Group != Place.Group || next.Department != Place.Department)
        LetGo(); // a key may go to the next page
    GoTo(next);
}

// With a double press. Without photos nobody has to wait for the second one.
bool ItemKeysScreen::AsksForPhoto(const KeypadKey& key) {
    LookForPhotos(Place.Group);
    return !Photos.Now().empty() && Touch_WaitForSecondPress(key.Place) == PressKind::Double;
}

void ItemKeysScreen::TakePhoto(uint16_t department) {
    LetGo();
    const std::vector<Path> photos = Photos.Now();
    const auto chosen = IconPicker_Run(photos);
    if (!chosen) return;
    if (!DepartmentKey_StorePhoto(department, Place.Menu, photos[*chosen])) Tell(SettingsSay::Failure);
    KeyLayers_RunPending();
    GoTo(Place);
}

void ItemKeysScreen::OnItemKey(uint8_t index) {
    if (Armed) return Rearrange(index);
    const bool wasSelected = Draft && DraftKey == index;
    LetGo();
    if (wasSelected || !Page || !IsItemSlot(Page->Keys[index])) return;

    const KeypadKey& key = Page->Keys[index];
    if (key.Value == 0 && Place.Group == FavouritesGroup) return;
    Draft = key.Value ? KeyDraft::Of(key) : KeyDraft::ForEmptyKey(Place);
    DraftPage = Place.Sequence;
    DraftKey = index;
    if (Draft) LookForPhotos(Draft->Item.GroupIndex);
}

void ItemKeysScreen::Rearrange(uint8_t target) {
    PagePlace all = Place;
    all.Sequence = std::max(DraftPage, Place.Sequence);
    ItemSlots slots(all);
    const size_t from = slots.IndexOf(DraftPage, DraftKey), to = slots.IndexOf(Place.Sequence, target);
    Armed == Zones::Swap ? slots.Swap(from, to) : slots.Move(from, to);
    Finish(slots.Settle());
}

void ItemKeysScreen::OnButton(EventRecord& event, uint16_t button) {
    if (!Draft) return;
    switch (button) {
    case Zones::Swap:
    case Zones::Move: Armed = Armed == button ? 0 : button; return;
    case Zones::Photo: return Draft->AskPhoto(Photos.Now());
    case Zones::Parts: return Screen_Post(event, Screens::ComboComposition, 0, 0, Draft->Number, 0);
    case Zones::Cancel: Draft->IsChanged = false; return LetGo();
    case Zones::Remove:
        if (!Confirm(SettingsSay::AreYouSure)) return;
        Draft->Item.Priority = 0;
        [[fallthrough]];
    case Zones::Hide: Draft->Item.Disabled = 1; break;
    }
    Finish(StoreDraft());
}

void ItemKeysScreen::ChooseGroup() {
    LetGo();
    const auto groups = GroupsWithPages();
    std::vector<Stringx> names;
    for (const RecordRow& group : groups) names.push_back(group.Name);
    if (const auto chosen = PickList(names, {Word("Group")}))
        GoTo({Place.Menu, groups[static_cast<size_t>(*chosen)].Record});
}

void ItemKeysScreen::GoTo(const PagePlace& place) {
    Place = place;
    Page = ItemPage_At(place);
}

void ItemKeysScreen::LetGo() {
    if (Draft && Draft->IsChanged && Confirm(KeySays::SaveThis)) Finish(StoreDraft());
    Draft.reset();
    Armed = 0;
}

// Another page of its group may be shown meanwhile.
bool ItemKeysScreen::StoreDraft() {
    PagePlace place = Place;
    place.Sequence = DraftPage;
    return Held.Renew() && Draft->Store(place, DraftKey);
}

void ItemKeysScreen::Finish(bool stored) {
    if (!stored) Tell(SettingsSay::Failure, {Text(Draft->Item.Description)});
    Draft.reset();
    Armed = 0;
    KeyLayers_RunPending();
    GoTo(Place);
}

bool ItemKeysScreen::IsFull() const {
    return std::ranges::none_of(Page->Own(), [](const KeypadKey& key) { return IsItemSlot(key) && key.Value == 0; });
}

void ItemKeysScreen::Draw() {
    DrawPage();
    DrawMenus();
    DrawFields();
    const bool isSettled = Draft && !Draft->IsChanged, mayMove = isSettled && Place.Group != FavouritesGroup;
    Swap.ShowIf(mayMove && Armed != Zones::Move);
    Move.ShowIf(mayMove && Armed != Zones::Swap);
    Hide.ShowIf(isSettled && !Armed);
    Remove.ShowIf(isSettled && !Armed);
    Parts.ShowIf(isSettled && !Armed && IsComposed(Draft->Item));
    Cancel.ShowIf(Draft.has_value());
    Save.ShowIf(Draft && Draft->IsChanged);
}

// Of the sales page only the keys that lead to items reach the screen.
void ItemKeysScreen::DrawPage() {
    const Rect area = ScreenLayout_Zone(Zones::Page).Area();
    App.FillRect(OnScreen, area, Theme::Page);
    if (!Page) return;

    KeypadLayoutRecord view = *Page;
    view.ParentPage = Place.Sequence > 0 || Place.Department;
    view.NextPage = view.NextPage || IsFull();
    PagePicture_DrawGround(view, Path("|t\\DOZIVUZ\\|3#_Layer.bmp", {DataFolder(DataFolders::Menu), +view.PictureNo}));
    Painter.DrawKeys(PictureLayer, view);
    const auto show = [](const Rect& part) { App.Blit(PictureLayer, part, OnScreen, {part.X0, part.Y0}); };
    show(view.VisibleRect);
    for (uint8_t i = 0; const KeypadKey& key : view.Own()) {
        if (key.Kind == Command::GroupPage || i == view.BackKeyIndex || i == view.NextKeyIndex) show(key.Place);
        const Rect inner{key.Place.X0 + 3, key.Place.Y0 + 3, key.Place.X1 - 4, key.Place.Y1 - 4};
        if (IsItemSlot(key) && key.Value == 0 && Place.Group != FavouritesGroup)
            DrawInBox(OnScreen, inner, "+", {{Face::Impact, 30}, Theme::Dim, Theme::Tray, 'C', 'C'}, Breaks::Never);
        if (Draft && DraftPage == Place.Sequence && DraftKey == i) App.DrawRect(OnScreen, inner, Theme::Warn, 4);
        i++;
    }
}

void WriteInZone(size_t zone, const Stringx& text, Colour ink, Colour ground, char align) {
    const Rect box = ScreenLayout_Zone(zone).Area(), inner{box.X0 + 6, box.Y0 + 4, box.X1 - 6, box.Y1 - 4};
    App.FillRect(ClassCApp::ScreenLayer, inner, ground);
    DrawInBox(ClassCApp::ScreenLayer, inner, text.View(), {{Face::Impact, 20}, ink, NoColour, align, 'C'},
              Breaks::Words);
}

void ItemKeysScreen::DrawMenus() const {
    for (uint8_t menu = 0; menu < MenuSets; menu++) {
        CMenuCursor set;
        const bool isOn = set.Read(menu + 1) && set.Record.Enabled;
        ScreenLayout_EnableZone(Zones::Menu + menu, isOn);
        const Colour ground = menu == Place.Menu ? Theme::Accent : Theme::Panel;
        App.FillRect(OnScreen, ScreenLayout_Zone(Zones::Menu + menu).Area(), isOn ? ground : Theme::Page);
        if (isOn) WriteInZone(Zones::Menu + menu, set.Name, Theme::White, ground, 'C');
    }
    const Rect group = ScreenLayout_Zone(Zones::Group).Area();
    App.FillRect(OnScreen, group, Theme::Panel);
    WriteInZone(Zones::Group, OptionList::Records<GroupRecord>().NameOf(Place.Group), Theme::White, Theme::Panel, 'C');
    const char* hint = Armed ? "Touch its new place" : Draft ? "" : "Touch a key";
    WriteInZone(Zones::Hint, Word(hint), Theme::Warn, Theme::Page, 'L');
}

void ItemKeysScreen::DrawFields() const {
    const auto write = [this](size_t zone, const Stringx& text, char align = 'L') {
        WriteInZone(zone, Draft ? text : "", Theme::White, Theme::Night, align);
    };
    const KeyDraft shown = Draft.value_or(KeyDraft{});
    write(Zones::Name, Text(shown.Item.Description));
    for (int level = 0; level < PriceLevels; level++)
        write(Zones::Price + level, {"|E", {int32_t{shown.Item.Prices[level]}}}, 'R');
    const Stringx rate("|t %", {OptionList::VatRates().NameOf(shown.Item.TaxIndex(0))});
    write(Zones::Vat, shown.Item.TaxFree ? Word("No Tax") : rate);
    write(Zones::Printers, shown.PrinterNames());
    write(Zones::Colour, OptionList::Colours().NameOf(shown.Colour));
}

} // namespace

void ItemKeys_Screen(EventRecord& event) { ItemKeysScreen().Run(event); }
