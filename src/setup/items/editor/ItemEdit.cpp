/*
 * Holds the changes to one item or many in the first item's record, with sets of flags that say
 * which fields go to the others. Opening finds where the items agree, and setting or leaving a
 * field moves its flags. Saving reads each item again, lays the flagged fields over it, and
 * commits the records before it sends stock changes. Stock is sent as a difference and remembered
 * per item, so a save that broke off can be repeated.
 */
#include "setup/items/editor/ItemEdit.h"

#include "bill/stock/StockControl.h"
#include "core/file/File.h"
#include "data/items/DeptCursor.h"
#include "data/items/ItemChanges.h"
#include "data/table/MasterEdit.h"
#include "gui/keys/ItemPhoto.h"
#include "platform/Trouble.h"
#include "setup/items/ItemExtras.h"

namespace {

// RemoveLink belongs to the cursor, so the record is put into one for the call. Menus are left
// alone, as their links are parts.
void PackLists(PluRecord& item) {
    if (item.Type != PluType::Item) return;
    CPluCursor packed;
    packed.Record = item;
    packed.RemoveLink(0);
    item = packed.Record;
}

// Other items may have been given the same note.
void EraseUnusedNotes(std::set<uint16_t> notes) {
    for (const auto& item : Table<PluRecord>()) notes.erase(item.Record.NoteIndex);
    for (const uint16_t note : notes)
        if (note != 0) MasterEdit<NoteRecord>::Erase(note);
}

} // namespace

ItemEdit::ItemEdit(std::set<uint16_t> items) : Selection(std::move(items)) {
    if (Selection.empty() || !Item.Read(*Selection.begin())) return;
    Opened = Item.Record;
    const StockEntry stock = Stock().GetLevel(Item.Number);
    StockBase = stock.Available;
    StockMinimum = stock.Threshold;
    Agreed.set();
    for (const uint16_t n : Selection) {
        CPluCursor other;
        // A field stays agreed only if every item that can be read has the first one's value.
        // Stock lies outside the record and is compared apart.
        if (other.Read(n)) Agreed &= ItemFields_Agreeing(Item.Record, other.Record);
        const StockEntry its = Stock().GetLevel(n);
        if (its.Available != stock.Available) Agreed.reset(ItemField::StockQuantity);
        if (its.Threshold != stock.Threshold) Agreed.reset(ItemField::StockMinimum);
    }
    ApplyFlags = Agreed;
    IsBeingMade = !IsSeveral() && !ItemFields_HasPrice(Item.Record);
    // The note is loaded only if all share it; otherwise the lines start out empty.
    if (CNoteCursor note; Agreed[ItemField::Note] && note.Read(Item.Record.NoteIndex)) Note = note.Record;
}

std::optional<ItemEdit> ItemEdit::New(uint16_t n) {
    CDeptCursor department;
    CPluCursor free, first;
    if (!department.Read(n)) return std::nullopt;
    // Looks from the department's highest number, so that its items stay together: with 12, 13 and
    // 20 it starts at 20. If nothing is free from there on, it tries the whole table.
    if (!free.FindFree(department.Items.empty() ? 1 : std::ranges::max(department.Items)) && !free.FindFree())
        return LastTrouble = Trouble::NoRoom, std::nullopt;

    ItemEdit edit;
    PluRecord& item = edit.Item.Record;
    item = PluRecord_MakeDefault(free.Number);
    // The copy comes first, because the lines below take back what a new item must not inherit:
    // prices, stock and being disabled.
    if (!department.Items.empty() && first.Read(department.Items.front())) edit.Item.CopyAsNew(first);
    item.GroupIndex = department.Record.GroupIndex;
    item.DeptIndex = n;
    item.Disabled = item.StockLock = item.Stock = 0;
    std::ranges::fill(item.Prices, Any<int32_t>{});
    if (CNoteCursor note; note.Read(item.NoteIndex)) edit.Note = note.Record;
    edit.Item.Number = free.Number;
    edit.Selection = {free.Number};
    // With every field flagged, the copied values are written too, not just those typed later.
    edit.ApplyFlags = edit.Agreed.set();
    edit.IsNew = edit.IsBeingMade = true;
    // The name also marks the item as changed, so it can be saved untouched.
    edit.SetName(Stringx("PLU #|i", {free.Number}));
    return edit;
}

int32_t ItemEdit::Get(int field) const {
    if (field == ItemField::StockQuantity) return StockBase;
    return field == ItemField::StockMinimum ? StockMinimum : ItemField_Get(Item.Record, field);
}

bool ItemEdit::MaySave() const {
    // A single menu without a first part can't be saved. Several at once can, since the first
    // one's links say nothing about the others.
    return IsChanged && (!IsComposed(Item.Record) || Item.Record.Links[0] != 0 || IsSeveral());
}

void ItemEdit::Set(int field, int32_t value) {
    if (field == ItemField::StockQuantity) {
        StockAdded = 0, StockBase = value;
        StockSent.clear();
        // Notes each item's level at the moment of counting. Sales after that are not undone,
        // because only the difference from this level is sent.
        for (const uint16_t n : Selection) Counted[n] = Stock().GetLevel(n).Available;
    }
    if (field == ItemField::StockMinimum) StockMinimum = value;
    const PluRecord before = Item.Record;
    ItemField_Set(Item.Record, field, value);
    ItemFields_FollowFirstPrice(Item.Record, before, IsBeingMade);
    ApplyFlags.set(field);
    // Typed tells what the user set from what merely agreed; only typed stock values are sent.
    Typed.set(field);
    IsChanged = true;
}

void ItemEdit::Leave(int field) {
    if (field == ItemField::StockQuantity) StockAdded = 0;
    ApplyFlags.reset(field);
    Typed.reset(field);
}

// Where the items differed: as they are, on, off, as they are.
void ItemEdit::Toggle(int field) {
    // Where the items agreed there is no third state, and the flag just goes on and off.
    if (ApplyFlags[field] && !Get(field) && !Agreed[field]) return Leave(field);
    Set(field, !ApplyFlags[field] || !Get(field));
}

// An item is free of tax at all prices or at none.
void ItemEdit::SetTax(int level, int index) {
    // Going to or from "no tax" concerns all prices, so all their VAT fields are applied, not only
    // the touched one.
    if (index == NoTax || Item.Record.TaxFree)
        for (int all = 0; all < PriceLevels; all++) ApplyFlags.set(ItemField::Taxes + all);
    Item.Record.TaxFree = index == NoTax;
    IsChanged = true;
    if (index != NoTax) Set(ItemField::Taxes + level, index);
}

void ItemEdit::AddStock(int32_t delivered) {
    // Replaces the earlier delivery: 5 and then 8 means 8.
    StockAdded = delivered;
    IsChanged = true;
}

void ItemEdit::SetType(PluType type) {
    Item.Record.Type = type;
    // Links of a plain item are lists and would be taken for parts in a menu, so all slots are
    // emptied.
    for (int slot = 0; slot < ItemLinks && type != PluType::Item; slot++) SetList(slot, 0, 0);
}

void ItemEdit::SetName(const Stringx& name) {
    Item.SetDescription(Stringx("|t", {name}).IsEmpty() ? Stringx("PLU |i", {Item.Number}) : name);
    IsChanged = NameChanged = true;
}

void ItemEdit::SetList(int slot, uint16_t list, uint8_t kind) {
    Set(ItemField::Lists + slot, list);
    Item.Record.LinkBytes[slot] = kind;
}

NoteRecord& ItemEdit::ChangeNote() {
    // The flags are set before the caller writes, so call it only when there is something to
    // write.
    NoteChanged = IsChanged = true;
    ApplyFlags.set(ItemField::Note);
    return Note;
}

// Others may have the same one: that of several items that were changed at once, or of the first of a department.
bool ItemEdit::SaveNoteLines() {
    CNoteCursor note;
    bool hasOwn = note.Read(Item.Record.NoteIndex);
    // One item outside the selection with the same note is enough to need a new one. With items 5
    // and 6 selected and item 9 on their note, 9 keeps the old text.
    for (const auto& item : Table<PluRecord>())
        hasOwn &= item.Record.NoteIndex != Item.Record.NoteIndex || Selection.contains(item.Number);
    if (!hasOwn && !note.TableCursor::FindFree()) return LastTrouble = Trouble::NoRoom, false;
    if (!MasterEdit<NoteRecord>::Store(note.Number, Note)) return false;
    Item.Record.NoteIndex = note.Number;
    return true;
}

// What is typed is what could still be sold then: open bills go on holding theirs. Who saves again because the server
// had gone in the middle doesn't deliver it twice.
bool ItemEdit::SendStockChange(uint16_t item) {
    const bool isCounted = Typed[ItemField::StockQuantity], hasMinimum = Typed[ItemField::StockMinimum];
    if (!isCounted && !hasMinimum && StockAdded == 0) return true;
    // Typed 20 when the level was 12 gives 8; if 8 were sent already, 0 remain to send.
    const int wanted = StockAdded + (isCounted ? StockBase - Counted[item] : 0);
    const uint16_t minimum = hasMinimum ? static_cast<uint16_t>(StockMinimum) : Stock().GetLevel(item).Threshold;
    if (!Stock_Change(item, wanted - StockSent[item], minimum)) return false;
    StockSent[item] = wanted;
    return true;
}

// New prices may have come meanwhile: what nobody has changed here stays as it is now.
PluRecord ItemEdit::Edited(PluRecord item) const {
    if (IsNew) item = Item.Record;
    if (NameChanged && !IsSeveral()) std::ranges::copy(Item.Record.Description, item.Description);
    // A field that agreed at opening and is still the same was not changed here, so the stored
    // value stays: a price of 600 that came meanwhile is not set back to 500. Where the items
    // differed, even the first one's old value is written, as it was chosen for all.
    ItemFields_Copy(item, Item.Record, ApplyFlags & ~(Agreed & ItemFields_Agreeing(Opened, Item.Record)));
    PackLists(item);
    return item;
}

bool ItemEdit::Save() {
    const MasterBatch batch;
    StoreBatch writes;
    // Comes before the items, which need the number of the note.
    if (NoteChanged && !SaveNoteLines()) return false;
    if (PictureDeleted) File_Delete(ItemPhoto_File(Item.Number));
    std::vector<std::pair<uint16_t, PluRecord>> before;
    bool stored = true;
    for (const uint16_t n : Selection) {
        CPluCursor item;
        // A new item must not be found, an old one must. An old one that is gone is skipped
        // without failing the save; a new number that is taken makes it fail.
        if (item.Read(n) == IsNew) { // erased, or taken by somebody else, meanwhile
            stored &= !IsNew;
            continue;
        }
        if (IsNew) item.Record = {};
        stored &= Item_Store(n, Edited(item.Record));
        before.emplace_back(n, item.Record);
    }
    std::set<uint16_t> oldNotes;
    for (const auto& [n, item] : before) oldNotes.insert(item.NoteIndex);
    if (NoteChanged) EraseUnusedNotes(oldNotes);
    if (!writes.Commit()) return false;
    for (const auto& [n, item] : before) {
        // Counting starts at 0, so a typed 20 has to be sent in full, whatever level was noted
        // when it was typed.
        if (Stock_BeginCounting(n, item, Edited(item))) Counted[n] = 0;
        if (SendStockChange(n)) continue;
        IsNew = false; // whoever saves it again finds it there
        // The records are written by now. With this as the base, a second save copies only later
        // changes and sends the stock that is still missing.
        Opened = Item.Record;
        return false;
    }
    return stored;
}
