/*
 * Lets an operator change the item behind a sales key on a copy, and stores that copy in one go. A
 * draft starts from an existing key or an empty one; the asking methods then alter the copy and
 * raise its flags. Store settles the number first, then the photo, the item record and last the
 * places of the keys, because each step uses what the one before it has set. Number 0 marks an
 * item without a record, and several steps branch on it. Departments get their photo by a separate
 * path, without a draft.
 */
#include "setup/keys/KeyDraft.h"
#include "core/file/DataFolders.h"
#include "data/items/DeptCursor.h"
#include "data/items/ItemChanges.h"
#include "data/items/ItemFields.h"
#include "data/records/Groups.h"
#include "data/records/Printers.h"
#include "data/table/MasterEdit.h"
#include "gui/draw/PictureWriter.h"
#include "gui/keys/KeyStyle.h"
#include "gui/lists/PickList.h"
#include "gui/screen/Ask.h"
#include "gui/settings/OptionList.h"
#include "gui/widgets/IconPicker.h"
#include "platform/Trouble.h"

namespace {

// The list answers with a row, which is turned back into the option's value; this holds only while
// names and options stay in the same order. Cancelling gives nullopt.
std::optional<uint32_t> PickOption(const Stringx& title, const std::vector<Option>& options) {
    std::vector<Stringx> names;
    for (const Option& option : options) names.push_back(option.Name);
    const auto chosen = PickList(names, {title});
    return chosen ? std::optional(options[static_cast<size_t>(*chosen)].Value) : std::nullopt;
}

std::vector<Option> ConnectedKitchenPrinters() {
    // The callers treat an option's value as a printer number counted from 1: printer 3 is bit 2
    // of PrinterMask.
    const auto isOne = [](uint16_t n, const PrinterRecord& one) { return n <= KitchenPrinters && one.IsConnected(); };
    return OptionList::Records<PrinterRecord>(isOne).Entries();
}

// Departments stand for a new item of theirs.
std::vector<Option> CandidatesFor(const PagePlace& place) {
    std::vector<Option> departments, items;
    for (const auto& one : Table<CPluCursor>()) {
        const PluRecord& record = one.Record;
        const bool isDepartment = record.Type == PluType::Department;
        // A department counts as belonging to itself, so it passes the same filter as its items.
        // With place.Department 0 the whole group passes.
        const uint16_t department = isDepartment ? one.Number : record.DeptIndex;
        if (record.GroupIndex != place.Group || (place.Department && department != place.Department)) continue;
        // An item has a key on this menu only if it is enabled, has a priority and has the menu's
        // bit set: for menu 2, MenuFlags 4 >> 2 & 1 gives 1. ForEmptyKey sets these same three.
        const bool hasKey = !record.Disabled && record.Priority && record.MenuFlags >> place.Menu & 1;
        if (DeptList_IsNumbered(record)) departments.push_back({one.Number, {"+ |t", {one.Name}}});
        if (PluList_IsItem(record) && !hasKey) items.push_back({one.Number, one.Name});
    }
    // Departments come first in the list, then the items that lack a key.
    departments.insert(departments.end(), items.begin(), items.end());
    return departments;
}

PluRecord NewItemOf(const CDeptCursor& department) {
    PluRecord item{};
    // Group and department must be filled in before the calls below, which are handed nothing but
    // the item.
    item.GroupIndex = department.Record.GroupIndex;
    item.DeptIndex = department.Number;
    item.NoKitchenSplit = 1;
    item.NotOnHandhelds = department.Record.NotOnHandhelds;
    Dept_TakeVat(item);
    CPluCursor first;
    // The printers are taken from the item that Dept_FirstItemOf names; if it cannot be read, mask
    // 1 selects printer 1.
    item.PrinterMask = first.Read(Dept_FirstItemOf(item)) ? first.Record.PrinterMask : 1; // or no cook would hear of it
    return item;
}

constexpr uint8_t OnlyPhoto = 1, PhotoAndName = 2; // looks of a key

// Into the window that the key's style has for it.
bool FitPhoto(const Path& photo, uint16_t record, uint8_t keyStyle, bool isDepartment) {
    constexpr KeyArea withoutStyle{0, 0, 128, 48};
    KeyStyle style;
    style.Take(keyStyle, 0, isDepartment);
    const KeyArea room = style.Places ? style.Places->Photo : withoutStyle;
    // The file is named after the record number. Items and departments are records of the same
    // table, so their numbers cannot clash in this folder.
    const Path file("|s\\PLU|5#.bmp", {DataFolder(DataFolders::Items), record});
    return Display_DrawImageFit(file, room.X1 - room.X0, room.Y1 - room.Y0, CImage(photo), 0xFFFFFF);
}

} // namespace

KeyDraft KeyDraft::Of(const KeypadKey& key) {
    CPluCursor item;
    item.Read(key.LowValue());
    // Item and Opened start out equal, so that TakeNews can later tell by comparing them what was
    // changed here.
    return {.Number = key.LowValue(), .Item = item.Record, .Opened = item.Record, .Colour = key.Style};
}

std::optional<KeyDraft> KeyDraft::ForEmptyKey(const PagePlace& place) {
    const std::vector<Option> candidates = CandidatesFor(place);
    if (candidates.empty()) return {};
    // A single candidate is taken without a question only if it is a department, as the name is
    // asked for next anyway. A single existing item is still shown for confirmation.
    const bool isClear = candidates.size() == 1 && CDeptCursor().Read(static_cast<uint16_t>(candidates[0].Value));
    const auto chosen = isClear ? candidates[0].Value : PickOption(Word("New item in, or key for"), candidates);
    if (!chosen) return {};

    KeyDraft draft{.IsChanged = true, .NeedsPlace = true};
    CDeptCursor department;
    if (department.Read(static_cast<uint16_t>(*chosen))) {
        draft.Item = NewItemOf(department);
        draft.AskName();
        // Cancelling the name leaves the description empty, and the whole draft is dropped. Number
        // is still 0 here, which makes Store look for a free one.
        if (Text(draft.Item.Description).IsEmpty()) return {};
    } else if (CPluCursor item; item.Read(static_cast<uint16_t>(*chosen))) {
        draft.Number = item.Number;
        draft.Item = draft.Opened = item.Record;
        // Read for its key colours, which are needed below for both kinds of choice.
        department.Read(item.Record.DeptIndex);
    }
    // These three steps give the item a key on this menu. A priority it already has is kept, and
    // so are the bits of its other menus.
    draft.Item.Disabled = 0;
    if (draft.Item.Priority == 0) draft.Item.Priority = 1;
    draft.Item.MenuFlags |= static_cast<uint8_t>(1 << place.Menu);
    draft.Colour = department.Record.DeptKeyColours[place.Menu];
    return draft;
}

void KeyDraft::AskName() {
    // One character less than the field holds, which leaves room for the closing zero.
    const auto name = AskText(Word("Description").CStr(), Text(Item.Description), sizeof Item.Description - 1);
    if (!name || name->IsEmpty()) return;
    // Clears the whole field first, or the tail of a longer old name would remain in the record
    // behind a shorter new one.
    std::ranges::fill(Item.Description, '\0');
    name->CopyTo(Item.Description, '\0');
    IsChanged = true;
}

void KeyDraft::AskPrice(int level) {
    constexpr int32_t highest = 99'999'999;
    const auto price = AskNumber(Stringx("|t |i", {Word("Price"), level + 1}).CStr(), 0, highest, 2);
    if (!price) return;
    Item.Prices[level] = *price;
    IsChanged = true;
    // The first price of a new item also fills the other levels below SupplementLevel that are
    // still 0. If 350 is entered first, they all become 350; a level already set to 300 keeps it.
    if (Number != 0 || level != 0) return;
    for (int other = 1; other < SupplementLevel; other++)
        if (Item.Prices[other] == 0) Item.Prices[other] = *price;
}

void KeyDraft::AskVat() {
    const auto rate = PickOption(Word("VAT"), OptionList::VatRates().Entries());
    if (!rate) return;
    const int levels = Number == 0 ? PriceLevels : SupplementLevel; // a new item has had no rate as part of a menu
    // For an existing item the levels from SupplementLevel upwards keep the rate they have.
    for (int level = 0; level < levels; level++) Item.SetTaxIndex(level, static_cast<uint8_t>(*rate));
    Item.TaxFree = 0;
    IsChanged = true;
}

void KeyDraft::AskPrinter() {
    std::vector<Option> printers = ConnectedKitchenPrinters();
    // The sign tells what choosing the printer will do. With mask 5, printer 3 shows "-" as 5 >> 2
    // & 1 is 1, and the exclusive or with 4 below leaves 1.
    for (Option& one : printers)
        one.Name.Format("|s |t", {Item.PrinterMask >> (one.Value - 1) & 1 ? "-" : "+", Stringx(one.Name)});
    const auto printer = PickOption(Word("Printers"), printers);
    if (!printer) return;
    Item.PrinterMask ^= 1u << (*printer - 1);
    IsChanged = true;
}

Stringx KeyDraft::PrinterNames() const {
    Stringx names = "";
    // A bit that belongs to a printer not connected now is left out of the text but stays in the
    // mask.
    for (const Option& one : ConnectedKitchenPrinters())
        if (Item.PrinterMask >> (one.Value - 1) & 1)
            names += Stringx(names.IsEmpty() ? "|t" : ", |t", {one.Name}).View();
    return names;
}

void KeyDraft::AskColour() {
    // ItemSlots::Settle keeps four bits of a colour, 0 to 15, so the list ends after sixteen
    // entries.
    constexpr size_t keptByItems = 16;
    std::vector<Option> colours = OptionList::Colours().Entries();
    colours.resize(keptByItems);
    const auto colour = PickOption(OptionList::Colours().Title, colours);
    if (!colour) return;
    Colour = static_cast<uint8_t>(*colour);
    IsChanged = NeedsPlace = true;
}

void KeyDraft::AskPhoto(std::span<const Path> photos) {
    const auto chosen = IconPicker_Run(photos);
    if (!chosen) return;
    // Only the path is kept; the picture is fitted and written in Store, when the item has its
    // number.
    Photo = photos[*chosen];
    Colour = 0; // only the plain key of a style has a window for it
    IsChanged = NeedsPlace = true;
}

bool KeyDraft::StorePhoto(uint8_t menu) {
    CPluCursor department;
    department.Read(Item.DeptIndex);
    // Look and colours are set in Item, so this has to run before Item_Store, which writes them
    // along with the rest.
    Item.KeyLook = PhotoAndName;
    for (int other = 0; other < MenuSets; other++) Item.KeyPlacement[other].Colour = 0; // the photo is on all its keys
    return FitPhoto(*Photo, Number, department.Record.DeptKeyStyles[menu], false);
}

void KeyDraft::TakeNews() {
    CPluCursor stored;
    if (!stored.Read(Number)) return;
    // Starts from the record as stored now and lays over it the fields in which Item differs from
    // Opened. If the price was changed here and the VAT elsewhere, both survive; if both changed
    // the same field, this draft wins. The description is compared and copied separately.
    ItemFields_Copy(stored.Record, Item, ~ItemFields_Agreeing(Opened, Item));
    if (Text(Item.Description) != Text(Opened.Description))
        std::ranges::copy(Item.Description, stored.Record.Description);
    Item = stored.Record;
}

bool KeyDraft::Store(const PagePlace& place, uint8_t key) {
    const bool isNew = Number == 0;
    if (isNew) { // near the others of its department
        CPluCursor free;
        // Searches from the department's first item, but not below 1, and then without a starting
        // point. If both fail, the comma expression sets LastTrouble and returns false.
        if (!free.FindFree(std::max<uint16_t>(Dept_FirstItemOf(Item), 1)) && !free.FindFree())
            return LastTrouble = Trouble::NoRoom, false;
        // Needed before StorePhoto, which names the file after it.
        Number = free.Number;
    } else {
        TakeNews();
    }
    if ((Photo && !StorePhoto(place.Menu)) || !Item_Store(Number, Item)) {
        // Back to 0, so that another try counts as new again and searches for a number afresh.
        if (isNew) Number = 0;
        return false;
    }
    // Without a new colour, photo or key there is nothing to lay out. No places are written for
    // the favourites either.
    if (!NeedsPlace || place.Group == FavouritesGroup) return true;
    // Comes after the item is stored, since Settle reads each item's record from the table to
    // write its place. The key must be an item slot of that page, as At looks it up without a
    // check.
    ItemSlots slots(place);
    slots.At(place.Sequence, key) = {Number, Colour};
    return slots.Settle();
}

bool DepartmentKey_StorePhoto(uint16_t number, uint8_t menu, const Path& photo) {
    CPluCursor department;
    CGroupCursor group;
    if (!department.Read(number) || !group.Read(department.Record.GroupIndex)) return false;
    GroupPages_MarkStale(group.Number);
    // A department's key takes its window from the group's styles, an item's key from its
    // department's. The record is written only once the picture is there.
    if (!FitPhoto(photo, number, group.Record.KeyStyles[menu], true)) return false;
    // A department set to show only its photo stays that way; any other look becomes photo with
    // name.
    if (department.Record.KeyLook != OnlyPhoto) department.Record.KeyLook = PhotoAndName;
    return MasterEdit<PluRecord>::Store(number, department.Record);
}
