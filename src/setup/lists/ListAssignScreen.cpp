/*
 * Shows the lists and the content of the chosen one, in two roles. With an item, its slots are
 * filled with lists, and Save writes the links into the item; without one, lists are created,
 * opened for editing or erased. A touch on a list goes through Choose, which links it if there is
 * an item and shows it. Links holds the changes until SaveLinks, and Update derives the visible
 * buttons from Links and Shown.
 */
#include "setup/lists/ListScreens.h"

#include "core/board/Buzzer.h"
#include "data/table/MasterEdit.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Messages.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/settings/ValueRows.h"
#include "gui/widgets/ButtonGroup.h"
#include "zones/Codes.h"
#include "zones/ListManagerZones.h"
#include "zones/Screens.h"

namespace {

constexpr Msg EraseList{27, "Do you want ERASE_|t's Data now ?"};

class ListAssignScreen : public SettingsScreen {
public:
    ListAssignScreen(CPluCursor& item, uint8_t kinds) : Item(item), Links(item.Record), Kinds(kinds) {}

private:
    using Zones = ListManagerZones;

    // Number 0 stands for no item and decides the role of the whole screen.
    bool HasItem() const { return Item.Number != 0; }

    void Prepare(EventRecord&) override {
        ListGrid.Lay(Zones::Lists, {{CellType::Number, 50}, {CellType::Text, 296}});
        ContentGrid.Lay(Zones::Content, {{CellType::Number, 60}, {CellType::Text, 250}});
        uint8_t zone = Zones::New;
        // The keys get consecutive zones, so their order here must match the order of the zone
        // numbers.
        for (ZoneButton* key : {&New, &Edit, &Erase, &Clear, &Save}) key->Place(zone++);
        for (const uint8_t filter : {Zones::All, Zones::Search}) Filters.Add(TriState_AtZone(filter));
        Pair.Create(TriState_AtZone(Zones::Pair));
        if (HasItem()) {
            Zone_DrawValue(Zones::Item, Stringx("|i ~ |t", {Item.Number, Item.Name}));
            for (int slot = 0; slot < Links.SlotCount(); ++slot) Slots.Add(TriState_AtZone(Zones::Slot + slot));
            for (CTriStateButton& slot : Slots.Buttons) slot.SetCaptionSize(22);
            // Starts with the list in the first slot, if that slot may be chosen; 0 means that no
            // list is shown.
            Shown = Links.MayChoose(0) ? Links.ListAt(0) : 0;
        }
        FillLists();
        ShowList(Shown);
        Update();
    }

    // A pair takes condiment lists, whatever kinds the caller allows. Lists and ListGrid are
    // filled together, because a row of the grid is used as an index into Lists.
    void FillLists() {
        Lists = Lists_OfKinds(Links.IsPair() ? CondimentListBit : Kinds, Search);
        ListEditor_FillGrid(ListGrid, Lists);
    }

    void ShowList(uint16_t number) {
        CListCursor list;
        Shown = number;
        Zone_DrawValue(Zones::Name, list.Read(number) ? Stringx("|i ~ |t", {number, list.Name}) : Stringx(""));
        ListEditor_FillGrid(ContentGrid, List_EntryRows(number));
    }

    void Update() override {
        Filters.Select(Search.IsEmpty() ? Zones::All : Zones::Search);
        New.ShowIf(!HasItem());
        Edit.ShowIf(!HasItem() && Shown);
        Erase.ShowIf(!HasItem() && Shown);
        // The slot buttons were created for an item only, so the rest must not run without one.
        if (!HasItem()) return;
        Clear.ShowIf(Shown);
        Save.ShowIf(Links.HasChanged());
        Pair.SetState(Links.IsPair() ? ButtonLook::Selected : Links.MayPair() ? ButtonLook::Normal : ButtonLook::Off);
        for (int slot = 0; slot < Links.SlotCount(); ++slot) {
            CListCursor list;
            CTriStateButton& key = Slots.Buttons[slot];
            key.SetState(ButtonLook::Off);
            key.SetCaption(list.Read(Links.ListAt(slot)) ? list.Name : Stringx("-"));
            key.Show(slot == Current);
        }
    }

    void On(EventRecord& event) override {
        if (ContentGrid.Turns(event)) return;
        if (!ListGrid.On(event)) return SettingsScreen::On(event);
        // A plain button event handled by the grid is no choice of a list; going on would link the
        // selected row once more.
        if (event.Code == EventCode::Button) return;
        const auto row = ListGrid.SelectedRow();
        // With no row selected, 0 is chosen, which empties the current slot when there is an item.
        Choose(row ? Lists[*row].Record : 0);
        Update();
    }

    void Choose(uint16_t list) {
        // A slot that may not be chosen keeps its link, but the touched list is still shown.
        if (HasItem() && Links.MayChoose(Current)) Links.Put(Current, list);
        ShowList(list);
    }

    void OnOther(EventRecord& event) override {
        if (event.Code != ZoneCode::Back) return;
        // The visible Save button stands for unsaved links. If the question is declined, the
        // screen is left and the changes are dropped.
        Save.IsVisible() && Confirm(Says::AskSave) ? SaveLinks(event) : Screen_GoTo(event, Screens::MainMenu);
    }

    void OnButton(EventRecord& event, uint16_t key) override {
        if (key >= Zones::Slot && key <= Zones::SlotLast) return GoToSlot(key - Zones::Slot);
        switch (key) {
        case Zones::New:
        case Zones::Edit:
            // 0 asks the content screen for a new list.
            event.ScreenParam = key == Zones::Edit ? Shown : 0;
            return Screen_GoTo(event, Screens::ListContent);
        case Zones::Save: return SaveLinks(event);
        case Zones::Erase: EraseShown(); break;
        case Zones::Clear: Choose(0); break;
        case Zones::All: Search = ""; break;
        // A cancelled entry keeps the old search; an empty one leads back to all lists.
        case Zones::Search: Search = AskText("", "", sizeof ListRecord::Name - 1).value_or(Search); break;
        case Zones::Pair:
            Links.SetPair(!Links.IsPair());
            // The change of pairing may close the current slot, so the choice falls back to the
            // first.
            if (!Links.MayChoose(Current)) GoToSlot(0);
        }
        // The cases that break can change which lists are offered: by the search, the pairing or
        // an erased list. Those that return have no need of this.
        FillLists();
    }

    void GoToSlot(int slot) {
        if (!Links.MayChoose(slot)) return Buzzer_BeepLong();
        Current = slot;
        // The selected row belonged to the slot that was left; the mark is removed so that it is
        // not taken for the list of the new slot.
        ListGrid.ShowSelected({});
        ShowList(Links.ListAt(slot));
    }

    void EraseShown() {
        CListCursor list;
        // The list must still be readable, and both questions must be answered with yes, before
        // anything is erased.
        if (!list.Read(Shown) || !Confirm(EraseList, {list.Name}) || !Confirm(SettingsSay::AreYouSure)) return;
        if (!ListEditor_EraseList(Shown)) return Tell(SettingsSay::Failure, {list.Name});
        ShowList(0);
    }

    void SaveLinks(EventRecord& event) {
        // The item is read afresh and just the links are put into it, so other fields keep their
        // stored values rather than those from when the screen was opened.
        Item.Read(Item.Number);
        Links.WriteInto(Item.Record);
        Master::Mark({.MasterData = true});
        if (!MasterEdit<PluRecord>::Store(Item.Number, Item.Record)) return Tell(SettingsSay::Failure, {Item.Name});
        Screen_GoTo(event, Screens::ItemMenu);
    }

    CPluCursor& Item;
    ListLinks Links;
    // A set of bits, one for each kind of list that may be offered.
    const uint8_t Kinds;
    int Current = 0;    // slot
    uint16_t Shown = 0; // list
    Stringx Search;
    std::vector<RecordRow> Lists;
    ChoiceGrid ListGrid, ContentGrid;
    ZoneButton New, Edit, Erase, Clear, Save;
    CTriStateButton Pair;
    CButtonBar Filters{2}, Slots{ItemLinks};
};

} // namespace

void ListEditor_FillGrid(ChoiceGrid& grid, const std::vector<RecordRow>& rows) {
    // Rows are appended, so those of the last filling have to go first.
    grid.Clear();
    for (const RecordRow& row : rows)
        grid.Add({row.Shown, row.Name, row.Amount ? Stringx("|E", {row.Amount}) : Stringx("")});
    grid.Show();
}

void ListAssign_Screen(EventRecord& event, CPluCursor& item, uint8_t kinds) {
    ListAssignScreen(item, kinds).Run(event);
}
