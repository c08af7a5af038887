#include "data/items/DeptCursor.h"
#include "data/items/ItemChanges.h"
#include "data/records/Groups.h"
#include "data/records/Texts.h"
#include "gui/screen/Ask.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "setup/keys/KeyMenus.h"
#include "setup/keys/KeyMessages.h"
#include "setup/keys/KeySlots.h"
#include "setup/lists/ListEditor.h"
#include "zones/DepartmentsZones.h"
#include "zones/Screens.h"

namespace {

uint16_t FreeDepartmentNumber() { // 0: there is none
    constexpr uint16_t highest = 1023;
    for (uint16_t n = 1; n <= highest; n++)
        if (!CDeptCursor().FindByNumber(n)) return n;
    return 0;
}

class DepartmentsMenu : public TableMenu<PluRecord> {
public:
    DepartmentsMenu() : TableMenu({.Title = "Department", .Lock = TableType::Items}) {}

    CPluCursor ForLists; // whose condiments are to be chosen next

private:
    using R = PluRecord;

    void Prepare(EventRecord&) override;
    void AddMenuFields();
    void Default(R&, uint16_t) override;
    void Opened() override { Fields.Title = Stringx("|t |i", {Word("Department"), +Edited.DeptNumber}); }
    bool Store() override;
    void OnButton(EventRecord&, uint16_t) override;
    void Update() override {
        if (IsOpen()) New.ShowIf(false); // they share their place
        Lists.ShowIf(IsOpen() && !IsNew);
        New.ShowIf(!IsOpen() && List.IsActive);
    }

    std::optional<ListRow> Line(uint16_t n, const R& record, bool exists) override {
        if (!exists || record.Type != PluType::Department || record.DeptNumber == 0) return {};
        const Stringx group = OptionList::Records<GroupRecord>().NameOf(record.GroupIndex);
        return ListRow{.Number = n, .Text = Text(record.Description), .Value = group, .Shown = record.DeptNumber};
    }
    EraseRule MayErase(uint16_t n) override { // its items would have no keys
        CDeptCursor department;
        return department.Read(n) && department.Items.empty() ? Rules.Erasing : Keep("it has items");
    }

    ZoneButton New, Lists;
};

void DepartmentsMenu::Prepare(EventRecord&) {
    const auto looks = OptionList::Rows(
        Diz_StileTasto, {"Description only", "Image only", "Image & description", "Description No Bord"});
    const auto groups = OptionList::Records<GroupRecord>([](uint16_t n, auto&) { return n != FavouritesGroup; });
    const auto priorities = OptionList::Rows(Dizionario, {"Disabled", "Low", "Medium", "High"});
    const auto sizes = OptionList::Rows(Dizionario, {"Standard", "2x Width", "2x Width 2x Height"});
    std::vector<Stringx> rounds{Word("Extra Round")};
    for (int round = 1; round <= 6; round++) rounds.push_back({"|t |i", {Word("Round"), round}});
    rounds.push_back(Word("Current Round"));

    Fields.AddFields(Dizionario, {
                                     Field::Choice("Group", FIELD(R, GroupIndex), groups),
                                     Field::Text("Description", FIELD(R, Description), TextFill::Zeros),
                                     Field::Choice("Key style", FIELD(R, KeyLook), looks),
                                     Field::Flag("Disabled", FIELD(R, Disabled)),
                                     Field::Flag("Desc. Sort for PLU", FIELD(R, DeptNameSort)),
                                     Field::Flag("Priority for PLU", FIELD(R, DeptPrioritySort)),
                                     Field::Choice("Dept Priority Level", FIELD(R, Priority), priorities),
                                     Field::Choice("Key Type", FIELD(R, KeySize), sizes),
                                     Field::Flag("Unvisible On Piko", FIELD(R, NotOnHandhelds)),
                                     Field::Flag("Explode Index", FIELD(R, NoKitchenSplit)),
                                     Field::Choice("Preset Round", FIELD(R, PresetRound), OptionList::Names(rounds)),
                                     Field::Flag("Kp Summary", FIELD(R, KpSummary)),
                                 });
    AddMenuFields();
    New.Place(DepartmentsZones::New);
    Lists.Place(DepartmentsZones::Lists);
}

void DepartmentsMenu::AddMenuFields() {
    for (int menu = 0; menu < MenuSets; menu++) {
        const Stringx name("|t|i", {Word("Menu' #"), menu + 1});
        const auto of = [&](const char* what) { return Stringx("|t |t", {Word(what), name}); };
        Fields.AddFields(Dizionario,
                         {
                             Field::Flag(name, Field_Bits(FIELD(R, MenuFlags), menu)),
                             Field::Choice(of("RQM Style"), FIELD_AT(R, DeptKeyStyles[menu]), OptionList::KeyStyles()),
                             Field::Choice(of("Color"), FIELD_AT(R, DeptKeyColours[menu]), OptionList::Colours()),
                         });
    }
}

void DepartmentsMenu::Default(R& department, uint16_t) {
    department.Type = PluType::Department;
    department.DeptNumber = FreeDepartmentNumber() & 0x3FF;
    department.Priority = 1;
    department.GroupIndex = 1;
    department.MenuFlags = 1;
    Stringx("|t |i", {Word("Department"), +department.DeptNumber}).CopyTo(department.Description, '\0');
}

void DepartmentsMenu::OnButton(EventRecord& event, uint16_t key) {
    if (key == DepartmentsZones::Lists) {
        const bool isChanged = !std::ranges::equal(BytesOf(Before), BytesOf(Edited));
        if (isChanged && !MayStore()) return;
        if (isChanged && !Store()) return Tell(SettingsSay::Failure);
        if (ForLists.Read(Number)) Screen_GoTo(event, Screens::ListLinks);
        return;
    }
    CPluCursor free;
    if (!free.FindFree() || FreeDepartmentNumber() == 0) return Tell(KeySays::TableFull);
    Open(free.Number);
}

// Its items go with it to another group.
bool DepartmentsMenu::Store() {
    const MasterBatch batch;
    if (CGroupCursor group; IsNew && group.Read(Edited.GroupIndex)) {
        for (int menu = 0; menu < MenuSets; menu++)
            if (Edited.DeptKeyStyles[menu] == 0) Edited.DeptKeyStyles[menu] = group.Record.KeyStyles[menu];
    }
    GroupPages_MarkStale(Edited.GroupIndex);
    CDeptCursor department;
    if (!TableMenu::Store() || !department.Read(Number)) return false;
    return std::ranges::all_of(department.Items, [this](uint16_t n) {
        CPluCursor item;
        if (!item.Read(n) || item.Record.GroupIndex == Edited.GroupIndex) return true;
        Dept_TakeAlong(Edited, item);
        return MasterEdit<R>::Store(n, item.Record);
    });
}

class CategoriesMenu : public TableMenu<CategoryRecord> {
public:
    CategoriesMenu() : TableMenu({.Erasing = EraseRule::Never}) {}

private:
    void Prepare(EventRecord&) override {}

    void Open(uint16_t n) override {
        Load(n);
        const auto name =
            AskText(Stringx("|t #|i ?", {Word("Category"), n}).CStr(), Text(Edited.Name), sizeof Edited.Name - 1);
        if (!name) return;
        std::ranges::fill(Edited.Name, '\0');
        name->CopyTo(Edited.Name, '\0');
        Number = n;
        Save();
    }
};

} // namespace

void Departments_Screen(EventRecord& event) {
    CPluCursor department = [&] {
        DepartmentsMenu menu;
        menu.Run(event);
        return menu.ForLists;
    }();
    if (department.Number) ListEditor_Run(event, department);
}

void Categories_Screen(EventRecord& event) { CategoriesMenu().Run(event); }
