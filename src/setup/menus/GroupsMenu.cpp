/*
 * Shows the programming screen of the item groups, with a grid, a colour and a key style for each
 * menu set. Two buttons work beside the fields: one copies the selected grid to all menus, the
 * other picks the picture for the handhelds, which DrawPicture previews. Saving recounts the items
 * of the group, and Saved notes whether the handhelds' button has changed. The handheld file is
 * then built once in Leave, however many groups were edited.
 */
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Groups.h"
#include "data/records/Texts.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/IconPicker.h"
#include "handheld/HandheldMenuFile.h"
#include "setup/menus/Menus.h"
#include "zones/GroupsZones.h"
#include "zones/Theme.h"

namespace {

// All the grid fields share this id, whichever menu they belong to, so Update can recognise any of
// them by one comparison.
constexpr uint16_t GridField = 101;
constexpr Msg Working{7, " "};

// A group holds the number of its layout less one.
OptionList Grids() {
    // Finds the name of a stored value: 4 reads layout 5. A layout that can't be read gets an
    // empty name.
    const auto nameOf = [](uint32_t value) {
        KeypadLayoutRecord page;
        return Keypad_Read(page, static_cast<uint16_t>(value + 1)) ? Text(page.Name) : Stringx("");
    };
    // Generated layouts are not offered, but nameOf doesn't check for them, so a group that
    // already holds one can still show its name. nameOf is captured by value because the list is
    // used after Grids has returned, when a reference to the local would be dangling.
    const auto entries = [nameOf] {
        std::vector<Option> options;
        for (const KeypadSummary& page : Keypad_Summaries())
            if (!page.IsGenerated) options.push_back({page.Number - 1u, nameOf(page.Number - 1u)});
        return options;
    };
    return OptionList{"", entries, nameOf}.Titled({Diz_Group, "Grid"});
}

// Takes the name of every category number up to the capacity, without skipping unused ones, so
// that a name's place follows from its number: category 3 stands at index 2.
OptionList Categories() {
    std::vector<Stringx> names;
    for (uint16_t n = 1; n <= Table_Capacity<CategoryRecord>(); n++)
        names.push_back(OptionList::Records<CategoryRecord>().NameOf(n));
    return OptionList::Names(names);
}

// Menus are counted from 0 in the arrays and from 1 on the screen: menu 0 with "Grid" reads "Grid
// Menu' #1" where nothing is translated.
Stringx OfMenu(const char* what, int menu) {
    return {"|t |t|i", {Label(what).In(Diz_Group), Word("Menu' #"), menu + 1}};
}

class GroupsMenu : public TableMenu<GroupRecord> {
public:
    GroupsMenu() : TableMenu({.Title = {Diz_Group, "Group"}, .Lock = TableType::Groups, .Erasing = EraseRule::Never}) {}

private:
    void Prepare(EventRecord&) override;
    void Default(R& group, uint16_t) override { GroupRecord_MakeDefault(group); }
    bool Saving() override;
    // The flag gathers over all groups saved on this visit: a later save that touches neither
    // picture nor name doesn't clear it.
    void Saved() override {
        HasNewButton |= Edited.HandheldPicture != Before.HandheldPicture || Text(Edited.Name) != Text(Before.Name);
    }
    void Opened() override { DrawPicture(); }
    void Closed() override { DrawPicture(); }
    void Update() override {
        // The button spreads the value of the selected field, so it must be hidden unless that
        // field is a grid; with a colour selected it would write the colour into the grids.
        AllMenus.ShowIf(Fields.IsCurrent() && Fields.SelectedId() == GridField);
        Picture.ShowIf(IsOpen());
    }
    void OnButton(EventRecord&, uint16_t) override;
    // The file is built on the way out, and not at all if no saved group has a new picture or
    // name. The box stays on the screen until the function ends.
    void Leave(EventRecord&) override {
        if (!HasNewButton) return;
        const WaitBox wait(Working);
        HxuMenu_BuildFile();
    }
    void DrawPicture() const;

    ZoneButton AllMenus, Picture;
    bool HasNewButton = false; // on the handhelds
};

void GroupsMenu::Prepare(EventRecord&) {
    const auto looks = OptionList::Rows(
        Diz_StileTasto, {"Description only", "Image only", "Image & description", "Description No Bord"});
    Fields.ValueX = 330;
    Fields.AddFields(Diz_Group, {
                                    Field::Text("DESCRIPTION", FIELD(R, Name)),
                                    Field::Amount("PRICE MAX", FIELD(R, MaxPrice)),
                                    Field::Choice("HXU Key Style", FIELD(R, HandheldKeyStyle),
                                                  looks.Titled({Diz_StileTasto, "Key Type"})),
                                    Field::Flag("Enabled on RQM", FIELD(R, EnabledOnRqm)),
                                    Field::Flag("Priority for HXU", FIELD(R, PrioritySort)),
                                    Field::Flag("HXU Desc. Sort Key", FIELD(R, NameSort)),
                                    Field::Flag("No VAT", FIELD(R, TaxFree)),
                                    Field::Choice("VAT", FIELD(R, TaxIndex), OptionList::VatRates()),
                                });
    // Each kind of setting has its own loop, so the grids of all menus stand together, followed by
    // the colours and then the styles.
    for (int menu = 0; menu < MenuSets; menu++)
        Fields.AddField(Diz_Group,
                        Field::Choice(OfMenu("Grid", menu), FIELD_AT(R, Grids[menu]), Grids()).Id(GridField));
    for (int menu = 0; menu < MenuSets; menu++)
        Fields.AddField(Diz_Group, Field::Choice(OfMenu("Back Color", menu), FIELD_AT(R, BackColours[menu]),
                                                 OptionList::Colours()));
    for (int menu = 0; menu < MenuSets; menu++)
        Fields.AddField(
            Diz_Group, Field::Choice(OfMenu("RQM Style", menu), FIELD_AT(R, KeyStyles[menu]), OptionList::KeyStyles()));
    Fields.AddField(Diz_Group, Field::Choice("Category", FIELD(R, Category), Categories()));
    Fields.AddField(Diz_Group, Field::Flag("Aggregate Report", FIELD(R, AggregateReport)));
    AllMenus.Place(GroupsZones::AllMenus);
    Picture.Place(GroupsZones::Picture);
}

bool GroupsMenu::Saving() {
    // Counted anew from the whole item table at each save, so the total starts from 0; an item of
    // this group adds 1, any other 0.
    Edited.ItemCount = 0;
    for (const auto& item : Table<PluRecord>()) Edited.ItemCount += item.Record.GroupIndex == Number;
    // The two flags decide how items are sorted, so just a change in one of them resets the
    // group's local blocks; a new name or price leaves them alone.
    if (Edited.PrioritySort != Before.PrioritySort || Edited.NameSort != Before.NameSort)
        Items_ResetLocalBlocks(Number);
    return true;
}

// There are two buttons, so whatever is not AllMenus is taken for the picture button. A third one
// would need its own test here.
void GroupsMenu::OnButton(EventRecord&, uint16_t button) {
    if (button == GroupsZones::AllMenus) {
        // Just the edited copy changes; the grids are stored when the group is saved. The fields
        // are redrawn because those of the other menus have changed too.
        std::ranges::fill(Edited.Grids, Any<uint16_t>{static_cast<uint16_t>(Fields.SelectedValue())});
        return Fields.Draw();
    }
    const std::vector<Path> icons = HxuMenu_Icons();
    const auto chosen = IconPicker_Run(icons);
    // What is kept is the number at the end of the file's title, not the place in the list: a
    // title ending in 12 gives 12. If nothing was chosen, the old picture stays.
    if (chosen) Edited.HandheldPicture = static_cast<uint16_t>(icons[*chosen].FileTitle().TrailingNumber());
    DrawPicture();
}

// The area is cleared first, which also wipes the preview of the group shown before. With no group
// open, or with picture 0, which means none, it stays empty.
void GroupsMenu::DrawPicture() const {
    const Rect place = ScreenLayout_Zone(GroupsZones::Preview).Area();
    App.FillRect(ClassCApp::ScreenLayer, place, Theme::Page);
    if (IsOpen() && Edited.HandheldPicture) HxuMenu_DrawButton(ClassCApp::ScreenLayer, place, place.Y1 - 17, Edited);
}

} // namespace

void Groups_Screen(EventRecord& event) { GroupsMenu().Run(event); }
