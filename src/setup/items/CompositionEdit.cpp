#include "setup/items/CompositionEdit.h"

#include "data/items/ItemChanges.h"
#include "data/items/ItemFields.h"
#include "data/records/Lists.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"

bool Composition_MayHold(const PluRecord& item) {
    const auto end = std::ranges::find(item.LinkBytes, 0);
    return item.Type == PluType::Item && !item.Disabled &&
           std::find(item.LinkBytes, end, static_cast<uint8_t>(ListKind::Items)) == end;
}

CompositionEdit::CompositionEdit(const CPluCursor& item)
    : Item(item), Opened(item.Record), Edited(Composition_Read(item)), IsBeingMade(!ItemFields_HasPrice(item.Record)) {
    for (size_t n = Edited.Levels.size(); n < (IsCombo() ? ComboLevels : 1); n++)
        Edited.Levels.push_back({.Name = Stringx("|t |i", {Word("List"), n + 1})});
    for (MenuLevel& level : Edited.Levels)
        std::erase_if(level.Parts, [](const Component& part) { return !CPluCursor().Read(part.Item); });
    if (!Level().Parts.empty()) MenuCourse = Level().Parts.back().Course;
    OpenedLevels = Edited.Levels;
}

bool CompositionEdit::IsChanged() const {
    return Edited.Levels != OpenedLevels || !Supplements.empty() || Item.Record.Prices[0] != Opened.Prices[0];
}

int32_t CompositionEdit::SupplementOf(uint16_t n) const {
    CPluCursor item;
    if (Supplements.contains(n)) return Supplements.at(n);
    return item.Read(n) ? int32_t{item.Record.Prices[SupplementLevel]} : 0;
}

void CompositionEdit::Add(std::span<const uint16_t> items) {
    for (const uint16_t item : items)
        if (!std::ranges::count(Level().Parts, item, &Component::Item))
            Level().Parts.push_back({item, IsCombo() ? uint8_t{0} : MenuCourse});
}

void CompositionEdit::Remove(std::span<const uint16_t> rows) {
    uint16_t row = 0;
    std::erase_if(Level().Parts, [&](const Component&) { return std::ranges::count(rows, row++) != 0; });
}

void CompositionEdit::SetSupplement(std::span<const uint16_t> rows, int32_t amount) {
    for (const uint16_t row : rows) Supplements[Level().Parts.at(row).Item] = amount;
}

void CompositionEdit::SetPrice(int32_t amount) {
    const PluRecord before = Item.Record;
    Item.Record.Prices[0] = amount;
    ItemFields_FollowFirstPrice(Item.Record, before, IsBeingMade);
}

void CompositionEdit::SetCourse(std::span<const uint16_t> rows, uint8_t course) {
    if (IsCombo()) {
        Level().Course = Level().Course == course ? CPluCursor::NoCourse : course;
        return;
    }
    MenuCourse = course;
    for (const uint16_t row : rows) Level().Parts.at(row).Course = course;
    SortByCourse();
}

void CompositionEdit::SortByCourse() { std::ranges::stable_sort(Level().Parts, {}, &Component::Course); }

bool CompositionEdit::GoToLevel(size_t level) {
    if (level >= Edited.Levels.size()) return false;
    const auto isFilled = [&](size_t n) { return !Edited.Levels[n].Parts.empty(); };
    if (level > Current && !isFilled(level - 1) && !(level == Current + 1 && isFilled(level))) return false;
    Current = level;
    return true;
}

bool CompositionEdit::Save() {
    const MasterBatch batch;
    SortByCourse();
    CPluCursor stored;
    const bool isStored = stored.Read(Item.Number);
    if (isStored && stored.Record.Links[0] != 0) { // it was opened as it was stored, and new prices may have come since
        PluRecord now = stored.Record;
        ItemFields_Copy(now, Item.Record, ~ItemFields_Agreeing(Opened, Item.Record));
        Item.Record = now;
    }
    const bool isAsStored = isStored && std::ranges::equal(BytesOf(stored.Record), BytesOf(Item.Record));
    if (!isAsStored && !(Item_Store(Item.Number, Item.Record) && Item.Read(Item.Number))) return false;
    for (const Component& part : Edited.Parts()) {
        if (!stored.Read(part.Item) || stored.Record.Prices[SupplementLevel] == SupplementOf(part.Item)) continue;
        stored.Record.Prices[SupplementLevel] = SupplementOf(part.Item);
        if (!MasterEdit<PluRecord>::Store(part.Item, stored.Record)) return false;
    }
    SystemData_SetStatusBits(SalesPages);
    Group_OutdatePages(Item.Record.GroupIndex, Item.Record.MenuFlags);
    return Composition_Save(Item, Edited);
}
