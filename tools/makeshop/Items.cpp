/*
 * Stores the items of a shop from a text in which the order of lines carries meaning.
 * Shop_PutItems remembers the last group and the defaults of the last department; a department
 * joins that group, an item takes those defaults and a condiment is added to the group. Lines of
 * kind level and parts extend a menu that an item line has stored before. Failures become
 * complaints, and the remaining lines are still worked through.
 */
#include "Fields.h"
#include "Shop.h"

#include "data/items/Composition.h"
#include "data/items/DeptCursor.h"
#include "data/records/Condiments.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"

constexpr uint8_t KeyStyle = 1; // "Style\001_..."
constexpr uint8_t OnFirstMenu = 1;

// What the lines below a department have in common.
struct ItemDefaults {
    // An item that comes before any department gets these zeros. A new group doesn't reset them:
    // until the next department line, items still go to the former department.
    uint16_t Department = 0; // its record
    uint8_t Vat = 0, Course = 0;
    uint32_t Printers = 0;
};

static uint16_t NumberOf(const Statement& line) { return static_cast<uint16_t>(NumberIn(line.Word(0)).value_or(0)); }

static void PutGroup(const Statement& line) {
    CGroupCursor group;
    // A group that exists keeps the fields that this line doesn't set; otherwise it starts from an
    // empty record.
    if (!group.Read(NumberOf(line))) group.Record = {};
    PutText(group.Record.Name, line.Word(1));
    // Categories count from 1 in the text and from 0 in the record. Without the setting the stored
    // value stays.
    if (line.Find("category")) group.Record.Category = ShopValue(line, "category") - 1;
    group.Record.EnabledOnRqm = 1;
    group.Record.KeyStyles[0] = KeyStyle;
    group.Record.BackColours[0] = static_cast<uint8_t>(ShopValue(line, "colour"));
    if (!group.Write(NumberOf(line))) Complain(line.At, "can't be stored");
}

// Departments stand behind the items, in the last numbers of the table.
static ItemDefaults PutDepartment(const Statement& line, uint16_t group) {
    constexpr int reserved = 200;
    // The last 200 records are for departments: in a table of 10000, department 5 would be record
    // 9805. The number must stay below 200 to remain inside the table.
    const auto record = static_cast<uint16_t>(Table_Capacity<PluRecord>() - reserved + NumberOf(line));
    CPluCursor department;
    department.Record = {};
    department.Record.Type = PluType::Department;
    department.Record.DeptNumber = NumberOf(line);
    department.Record.Priority = 2;
    department.Record.NoKitchenSplit = 1; // its items stand on the group's own page
    department.Record.GroupIndex = group;
    department.Record.MenuFlags = OnFirstMenu;
    department.Record.DeptKeyStyles[0] = KeyStyle;
    department.Record.DeptKeyColours[0] = static_cast<uint8_t>(ShopValue(line, "colour"));
    department.Record.PresetRound = static_cast<uint8_t>(ShopValue(line, "course"));
    PutText(department.Record.Description, line.Word(1));
    if (!department.Write(record)) Complain(line.At, "can't be stored");
    // The VAT rate and the printers are not stored in the department's record; they are only
    // handed on for its items.
    return {.Department = record,
            .Vat = static_cast<uint8_t>(ShopVat(line)),
            .Course = static_cast<uint8_t>(ShopValue(line, "course")),
            .Printers = static_cast<uint32_t>(ShopValue(line, "printers"))};
}

// Compares the name in the terminal's form and takes the first list that has it, so lists must be
// stored before the items. Without list= nothing is linked.
static void LinkList(const Statement& line, PluRecord& item) {
    constexpr uint8_t cookingList = 3;
    const Stringx name = TerminalText(line.Get("list"));
    if (name.IsEmpty()) return;
    for (const auto& list : Table<ListRecord>()) {
        if (list.Name != name) continue;
        item.Links[0] = list.Number;
        item.LinkBytes[0] = cookingList;
        return;
    }
    Complain(line.At, "no list is called " + line.Get("list"));
}

static void PutItem(const Statement& line, const ItemDefaults& common) {
    // Settings that simply go into one field; list= and groups= need more work and are done after
    // PutSettings, which is told to accept them.
    static constexpr ShopField<PluRecord> fields[] = {
        {"favorite", [](PluRecord& item, int32_t value) { item.Favorite = value; }},
        {"supplement", [](PluRecord& item, int32_t value) { item.Prices[SupplementLevel] = value; }},
        {"weight", [](PluRecord& item, int32_t value) { item.Weight = value; }},
    };
    const int32_t price = ShopAmount(line, line.Word(2));
    PluRecord record{};
    record.Priority = 2;
    record.MenuFlags = OnFirstMenu;
    record.DeptIndex = common.Department;
    record.PrinterMask = common.Printers;
    for (int level = 0; level < PriceLevels; level++) {
        record.SetTaxIndex(level, common.Vat);
        // The line's price goes to all levels but the supplement, which gets a value from
        // supplement= alone. The tax index is set for that level too.
        if (level != SupplementLevel) record.Prices[level] = price;
    }
    PutText(record.Description, line.Word(1));
    PutSettings(line, record, fields, {"list", "groups"});
    if (line.Find("groups")) {
        record.Type = PluType::Multiple;
        std::ranges::copy(NumbersOf(line, "groups"), record.Links);
    }
    // Shares Links with groups=; the list comes later and so wins the first place.
    LinkList(line, record);
    CPluCursor item;
    // The item must first find its place in the department; if that is refused, the record isn't
    // written at all.
    if (Dept_PlaceItem(item, NumberOf(line), record) == CDeptCursor::Refused || !item.Write(NumberOf(line))) {
        Complain(line.At, "can't be stored");
    }
}

static void PutCondiment(const Statement& line, uint16_t group) {
    CCondimentCursor condiment;
    condiment.Record = {};
    PutText(condiment.Record.Name, line.Word(1));
    condiment.Record.Price = ShopAmount(line, line.Word(2));
    CGroupCursor owner;
    // The steps depend on each other and stop at the first failure: store the condiment, read its
    // group, add the number and write the group back. The group must have been stored by an
    // earlier line.
    if (!condiment.Write(NumberOf(line)) || !owner.Read(group) || !owner.AppendCondiment(NumberOf(line)) ||
        !owner.Write()) {
        Complain(line.At, "can't be stored");
    }
}

// Each line adds a level to a combo menu, or a course to a menu.
static void PutParts(const Statement& line, bool isLevel) {
    CPluCursor menu;
    // The menu is read and stored anew for each line, which is how a line finds the levels that
    // earlier ones have added.
    menu.Read(NumberOf(line));
    Composition parts = Composition_Read(menu);
    menu.Record.Type = isLevel ? PluType::ComboMenu : PluType::Menu;
    const auto course = static_cast<uint8_t>(ShopValue(line, "course"));
    // A level line always opens a level. Of the parts lines only the first does, and later ones
    // add to it: two lines with course=1 and course=2 give one level whose parts carry their own
    // course.
    if (isLevel || parts.Levels.empty()) parts.Levels.push_back({.Name = TerminalText(line.Word(1)), .Course = course});
    for (const uint16_t item : NumbersOf(line, "items")) parts.Levels.back().Parts.push_back({item, course});
    if (!Composition_Store(menu, parts)) Complain(line.At, "can't be stored");
}

void Shop_PutItems(const std::filesystem::path& source) {
    uint16_t group = 0;
    ItemDefaults common;
    for (const Statement& line : Source_Read(source)) {
        // Several level or parts lines may name the same menu, so they are exempt; other kinds
        // would replace an earlier record.
        if (line.Kind != "level" && line.Kind != "parts") ExpectOnce(line);
        if (line.Kind == "group") {
            group = NumberOf(line);
            PutGroup(line);
        } else if (line.Kind == "department") {
            common = PutDepartment(line, group);
        } else if (line.Kind == "item") {
            PutItem(line, common);
        } else if (line.Kind == "level" || line.Kind == "parts") {
            PutParts(line, line.Kind == "level");
        } else if (line.Kind == "condiment") {
            PutCondiment(line, group);
        } else {
            Complain(line.At, "neither a group nor something in it");
        }
    }
}
