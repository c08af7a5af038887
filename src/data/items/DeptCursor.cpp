/*
 * Keeps the items of a department in a chain of slots that starts at Links[0] of its record, with
 * a copy of their numbers in memory. A successful read fills that copy; adding and removing search
 * it before they touch the chain, so the department has to be read first. The free functions use
 * this to give an item its place, group and VAT. They fill in the item's record but leave writing
 * it to the caller.
 */
#include "data/items/DeptCursor.h"

#include "core/store/SlotMap.h"
#include "data/records/Groups.h"

namespace {

uint16_t FindDepartment(auto wanted) {
    const Held held(TableLock<PluRecord>());
    return TheTable<PluRecord>.FindIf(
        [&](const PluRecord& record) { return record.Type == PluType::Department && wanted(record); });
}

} // namespace

bool CDeptCursor::Read(uint16_t n) {
    // Emptied before the checks, so a refused read leaves no items of the department read before.
    Items.clear();
    if (!CPluCursor::Read(n) || Record.Type != PluType::Department) return false;
    for (const Slot& slot : SlotChain_Read(Record.Links[0])) Items.push_back(slot.Value);
    return true;
}

bool CDeptCursor::FindByNumber(uint16_t deptNumber) {
    return Read(FindDepartment([&](const PluRecord& record) { return record.DeptNumber == deptNumber; }));
}

// Levels of combo menus are departments with number 0. Leaving them out keeps one with the same
// name from being found instead.
uint16_t CDeptCursor::FindByName(const PluRecord& wanted) {
    const Stringx name = Text(wanted.Description);
    return FindDepartment(
        [&](const PluRecord& record) { return record.DeptNumber != 0 && Text(record.Description) == name; });
}

CDeptCursor::Membership CDeptCursor::AddItem(uint16_t item) {
    if (Record.Type != PluType::Department) return Refused;
    if (std::find(Items.begin(), Items.end(), item) != Items.end()) return Member;
    if (Record.Links[0] != 0) {
        if (!SlotChain_Append(Record.Links[0], {item, 1})) return Refused;
        Items.push_back(item);
        return Member;
    }
    const Slot first{item};
    const uint16_t chain = SlotChain_Store({&first, 1});
    if (chain == 0) return Refused;
    Record.Links[0] = chain;
    // The chain is stored before the record that names it. If that record can't be written, the
    // link is taken back and the slots are freed, so they aren't lost.
    if (!Write()) {
        Record.Links[0] = 0;
        SlotChain_Free(chain);
        return Refused;
    }
    Items = {item};
    return FirstMember;
}

bool CDeptCursor::RemoveItem(uint16_t item) {
    const auto found = std::find(Items.begin(), Items.end(), item);
    if (Record.Type != PluType::Department || found == Items.end()) return false;
    const uint16_t chain = Record.Links[0];
    if (Items.size() > 1) {
        // Items has the order of the chain, so an index in one is a place in the other: of 12, 15,
        // 18, item 15 is at 1.
        if (!SlotChain_Remove(chain, found - Items.begin())) return false;
    } else {
        // The last item takes the chain with it. The record is written without the link before the
        // slots are freed, else a failed write would leave it naming freed slots.
        Record.Links[0] = 0;
        if (!Write()) {
            Record.Links[0] = chain;
            return false;
        }
        SlotChain_Free(chain);
    }
    Items.erase(found);
    return true;
}

uint16_t Dept_FirstItemOf(const PluRecord& item) {
    CDeptCursor department;
    return department.Read(item.DeptIndex) && !department.Items.empty() ? department.Items.front() : uint16_t{0};
}

void Dept_TakeVat(PluRecord& item) {
    CPluCursor like;
    CDeptCursor department;
    CGroupCursor group;
    const bool isFirst = !like.Read(Dept_FirstItemOf(item));
    if (isFirst && department.Read(item.DeptIndex) && group.Read(department.Record.GroupIndex)) {
        for (int level = 0; level < PriceLevels; level++) like.Record.SetTaxIndex(level, group.Record.TaxIndex);
        like.Record.TaxFree = group.Record.TaxFree;
    }
    item.TaxIndexes = like.Record.TaxIndexes;
    item.TaxFree = like.Record.TaxFree;
}

// The item has its number and record even when the answer is Refused.
CDeptCursor::Membership Dept_PlaceItem(CPluCursor& item, uint16_t n, const PluRecord& record) {
    item.Number = n;
    item.Record = record;
    CDeptCursor department;
    if (record.DeptIndex == 0 || !department.Read(record.DeptIndex)) return CDeptCursor::Refused;
    item.Name = Text(record.Description);
    item.Record.GroupIndex = department.Record.GroupIndex;
    return department.AddItem(n);
}

bool Dept_NewItem(CPluCursor& item, uint16_t n, uint16_t department, uint16_t group) {
    item.Clear();
    item.Number = n;
    item.Record = {};
    item.Record.Priority = 1;
    item.Record.NoKitchenSplit = 1;
    item.Record.GroupIndex = group;
    item.Record.DeptIndex = department;
    item.Record.MenuFlags = 1;
    item.Name.Format("PLU |i", {n});
    item.Name.CopyTo(item.Record.Description, '\0');

    // Must come before AddItem: in an empty department n would then be the first item itself, and
    // be read from the table though the caller hasn't written it yet.
    Dept_TakeVat(item.Record);
    CDeptCursor owner;
    return owner.Read(department) && owner.AddItem(n) != CDeptCursor::Refused;
}
