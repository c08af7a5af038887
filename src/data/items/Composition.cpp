/*
 * Reads, stores and frees what menus consist of. The items lie in slot chains outside the record:
 * a menu has one chain, with course markers between the items; a combo menu points to the first of
 * several chains, where a chain's first slot names a level record and that record's first link
 * leads to the next chain. Storing makes new chains first, then writes the records that point to
 * them, and frees old chains last, so that a failure part way doesn't leave a record pointing to a
 * freed chain. Composition_Save adds audit rows and the department's entry after a successful
 * store.
 */
#include "data/items/Composition.h"

#include "core/store/SlotMap.h"
#include "data/items/DeptCursor.h"
#include "data/table/MasterEdit.h"

namespace {

struct StoredLevel {
    uint16_t Chain;
    CPluCursor Record;
    std::vector<Slot> Slots;
};

bool IsLevel(const PluRecord& record) {
    return record.Type == PluType::OptionalLevel || (record.Type == PluType::Department && record.DeptNumber == 0);
}

// Ends at a record that is no level: its number may have gone to an item since.
std::vector<StoredLevel> LevelsOf(const PluRecord& combo) {
    std::vector<StoredLevel> levels;
    if (combo.Type != PluType::ComboMenu) return levels;
    // For example, the combo links to chain 40 = {7, 101, 102}, record 7 to chain 41 = {8, 103},
    // and record 8 to 0: two levels, the first with items 101 and 102, the second with 103.
    for (uint16_t chain = combo.Links[0]; chain != 0 && levels.size() < ComboLevels;) {
        StoredLevel level{chain, CPluCursor(), SlotChain_Read(chain)};
        // An empty chain has no slot for its record's number; one met before would send the walk
        // round in circles.
        if (level.Slots.empty() || std::ranges::count(levels, chain, &StoredLevel::Chain)) break;
        // The level is kept without its record, so that its items can still be read and its chain
        // freed.
        if (!level.Record.Read(level.Slots[0].Value) || !IsLevel(level.Record.Record)) level.Record.Clear();
        chain = level.Record.Number ? uint16_t{level.Record.Record.Links[0]} : uint16_t{0};
        levels.push_back(std::move(level));
    }
    return levels;
}

void SetChain(PluRecord& owner, uint16_t chain) {
    owner.Links[0] = chain;
    owner.LinkBytes[0] = chain != 0;
}

bool StoreMenu(CPluCursor& menu, std::span<const Component> parts) {
    std::vector<Slot> slots;
    uint8_t course = 0;
    for (const Component& part : parts) {
        // A marker goes in only where the course changes, starting from 0: courses 0, 1, 1, 2 give
        // item, marker 1, item, item, marker 2, item.
        if (part.Course != course) slots.push_back({part.Course, CourseSlot});
        course = part.Course;
        slots.push_back({part.Item});
    }
    const uint16_t chain = SlotChain_Store(slots);
    if (chain == 0) return false;
    const PluRecord before = menu.Record;
    SetChain(menu.Record, chain);
    const bool written = menu.Write();
    if (!written) menu.Record = before;
    const uint16_t unused = written ? uint16_t{before.Links[0]} : chain;
    if (unused != 0) SlotChain_Free(unused);
    return written;
}

class ComboWriter {
public:
    explicit ComboWriter(CPluCursor& combo) : Combo(combo), Old(LevelsOf(combo.Record)) {}

    // Needs at least one level with parts, which Composition_Store checks; New.front() relies on
    // it. Empty levels are skipped, but place still counts them, so that a level finds the record
    // of its old position.
    bool Store(const Composition& composition) {
        for (size_t place = 0; place < composition.Levels.size(); place++) {
            const MenuLevel& level = composition.Levels[place];
            if (!level.Parts.empty() && !Prepare(level, place)) return GiveUp(New.size());
        }
        // From the last level to the first: nothing points to what isn't there yet.
        for (size_t i = New.size(); i-- > 0;) {
            PluRecord& record = New[i].Record.Record;
            const bool isLast = i + 1 == New.size();
            SetChain(record, isLast ? uint16_t{0} : New[i + 1].Chain);
            if (!isLast) record.Prices[0] = Combo.Record.Prices[0];
            // With three levels and a failure at i = 0, records 2 and 1 are written and record 1
            // points to chain 2. So i + 2 = 2 chains, 0 and 1, have no owner and are freed.
            if (!New[i].Record.Write()) return GiveUp(i + 2);
        }
        const PluRecord before = Combo.Record;
        SetChain(Combo.Record, New.front().Chain);
        if (!Combo.Write()) {
            Combo.Record = before;
            return GiveUp(1);
        }
        FreeOld();
        return true;
    }

private:
    bool IsTaken(uint16_t n) const {
        const auto isIt = [&](const StoredLevel& level) { return level.Record.Number == n; };
        return n == Combo.Number || std::ranges::any_of(New, isIt);
    }

    bool FindRecord(CPluCursor& record, uint16_t wanted) const {
        if (wanted != 0 && !IsTaken(wanted) && record.Read(wanted) && IsLevel(record.Record)) return true;
        // Behind the record that points to it; when the table ends there, in a gap before.
        for (const uint16_t start : {New.empty() ? Combo.Number : New.back().Record.Number, uint16_t{0}}) {
            // Ends when the 16-bit number wraps from 65535 to 0.
            for (uint16_t from = start + 1; from != 0 && record.FindFree(from); from = record.Number + 1) {
                // Numbers given to earlier levels are not written until Store has prepared them
                // all, so the table may still offer them as free.
                if (IsTaken(record.Number)) continue;
                record.Record.Disabled = 1;
                record.Record.GroupIndex = Combo.Record.GroupIndex;
                return true;
            }
        }
        return false;
    }

    bool Prepare(const MenuLevel& level, size_t place) {
        const uint16_t atPlace = place < Old.size() ? Old[place].Record.Number : uint16_t{0};
        CPluCursor record;
        if (New.size() == ComboLevels || !FindRecord(record, level.Record ? level.Record : atPlace)) return false;
        record.SetDescription(level.Name);
        record.Record.LevelCourse = level.Course & NoLevelCourse;
        record.Record.Type = level.Automatic ? PluType::OptionalLevel : PluType::Department;
        std::vector<Slot> slots{{record.Number}};
        for (const Component& part : level.Parts) slots.push_back({part.Item});
        const uint16_t chain = SlotChain_Store(slots);
        if (chain != 0) New.push_back({chain, record, {}});
        return chain != 0;
    }

    // Frees the first chains, to which no written record points.
    bool GiveUp(size_t chains) {
        for (size_t i = 0; i < std::min(chains, New.size()); i++) SlotChain_Free(New[i].Chain);
        return false;
    }

    // The records of levels that became empty stay, but own nothing any more.
    void FreeOld() {
        for (StoredLevel& level : Old) {
            if (level.Record.Number == 0 || IsTaken(level.Record.Number) || level.Record.Record.Links[0] == 0) continue;
            SetChain(level.Record.Record, 0);
            // The record still points to an old chain then, so none of them is freed.
            if (!level.Record.Write()) return;
        }
        for (const StoredLevel& level : Old) SlotChain_Free(level.Chain);
    }

    CPluCursor& Combo;
    std::vector<StoredLevel> Old, New;
};

void AuditItem(Master::Moment moment, uint16_t n, const PluRecord& record) {
    if (!Till_IsClient()) Master::AuditRecord(TableTraits<PluRecord>, moment, Record_CsvLine(n, record));
}

// Of a combo menu only another price is worth a row: in the menu itself, and in the levels that carry it.
void AuditPrices(const CPluCursor& before, std::span<const StoredLevel> levelsBefore, const CPluCursor& combo) {
    std::vector<std::pair<PluRecord, CPluCursor>> owners{{before.Record, combo}};
    for (const StoredLevel& level : LevelsOf(combo.Record)) {
        if (level.Record.Record.Links[0] == 0) break;
        // A level that is new to the menu is compared with price 0 and no chain.
        PluRecord old = level.Record.Record;
        old.Prices[0] = 0;
        SetChain(old, 0);
        for (const StoredLevel& earlier : levelsBefore)
            if (earlier.Record.Number == level.Record.Number) old = earlier.Record.Record;
        owners.emplace_back(old, level.Record);
    }
    bool isDue = false;
    for (const auto& [old, owner] : owners) {
        if (old.Prices[0] != owner.Record.Prices[0]) {
            AuditItem(Master::Moment::Before, owner.Number, old);
            isDue = true;
        }
        // Stays due for the owners after the first changed one, so their new state is logged even
        // where their own price is the same.
        if (isDue) AuditItem(Master::Moment::After, owner.Number, owner.Record);
    }
}

} // namespace

std::vector<Component> Composition::Parts() const {
    std::vector<Component> parts;
    for (const MenuLevel& level : Levels) parts.insert(parts.end(), level.Parts.begin(), level.Parts.end());
    return parts;
}

Composition Composition_Read(const CPluCursor& item) {
    Composition composition;
    if (item.Record.Type == PluType::Menu && item.Record.Links[0] != 0) {
        std::vector<Component>& parts = composition.Levels.emplace_back().Parts;
        uint8_t course = 0;
        for (const Slot& slot : SlotChain_Read(item.Record.Links[0])) {
            // Items before the first marker have course 0, as StoreMenu writes them.
            if (slot.Flags == CourseSlot)
                course = static_cast<uint8_t>(slot.Value);
            else
                parts.push_back({slot.Value, course});
        }
    }
    for (const StoredLevel& stored : LevelsOf(item.Record)) {
        MenuLevel& level = composition.Levels.emplace_back();
        // The first slot is the record's number, not an item. LevelsOf returns no level without
        // that slot.
        for (const Slot& slot : std::span(stored.Slots).subspan(1)) level.Parts.push_back({slot.Value});
        if (stored.Record.Number == 0) continue;
        level.Record = stored.Record.Number;
        level.Name = Text(stored.Record.Record.Description);
        level.Course = stored.Record.GetLevelCourse();
        level.Automatic = stored.Record.Record.Type == PluType::OptionalLevel;
    }
    return composition;
}

int Menu_CountComponents(uint16_t n) {
    CPluCursor menu;
    return menu.Read(n) ? static_cast<int>(Composition_Read(menu).Parts().size()) : 0;
}

bool Composition_Store(CPluCursor& item, const Composition& composition) {
    const std::vector<Component> parts = composition.Parts();
    if (parts.empty()) return false;
    if (item.Record.Type == PluType::Menu) return StoreMenu(item, parts);
    return item.Record.Type == PluType::ComboMenu && ComboWriter(item).Store(composition);
}

bool Composition_Save(CPluCursor& item, const Composition& composition) {
    CPluCursor before;
    if (!before.Read(item.Number)) before = item;
    // Read before storing, which frees the old chains and rewrites the level records that it uses
    // again.
    const std::vector<StoredLevel> levels = LevelsOf(before.Record);
    Master::Mark({.MasterData = true});
    if (!Composition_Store(item, composition)) return false;
    if (item.Record.Type == PluType::Menu) {
        if (before.Record.Links[0] != 0) AuditItem(Master::Moment::Before, item.Number, before.Record);
        AuditItem(Master::Moment::After, item.Number, item.Record);
    } else {
        AuditPrices(before, levels, item);
    }
    if (CDeptCursor department; department.Read(item.Record.DeptIndex)) department.AddItem(item.Number);
    Master::Changed(TableTraits<PluRecord>, item.Number, sizeof(PluRecord));
    return true;
}

void Record_FreeOwned(const PluRecord& item) {
    switch (item.Type) {
    case PluType::ComboMenu:
        // Front to back: each record goes before the chain that it points to.
        for (StoredLevel& level : LevelsOf(item)) {
            SlotChain_Free(level.Chain);
            // A record that could not be deleted still points to the next chain, so the walk ends
            // before that one is freed.
            if (level.Record.Number != 0 && !level.Record.Delete()) return;
        }
        break;
    case PluType::Department:
        // With number 0 it is a level, whose chain is freed through its combo menu.
        if (item.DeptNumber != 0 && item.Links[0] != 0) SlotChain_Free(item.Links[0]);
        break;
    case PluType::Menu:
    case PluType::OptionalLevel:
    case PluType::DrinkCard:
        for (const uint16_t chain : item.Links)
            if (chain != 0) SlotChain_Free(chain);
        break;
    default: break; // their links are numbers of lists or groups
    }
}

bool CPluCursor::Erase() {
    // The links in the table count, as those in memory may have been changed. What they own is
    // freed only once the record is gone.
    CPluCursor stored;
    if (!stored.Read(Number) || !Delete()) return false;
    Record_FreeOwned(stored.Record);
    return true;
}

bool CPluCursor::ClearLinks() {
    const PluRecord before = Record;
    std::fill(std::begin(Record.Links), std::end(Record.Links), Any<uint16_t>{});
    std::fill(std::begin(Record.LinkBytes), std::end(Record.LinkBytes), 0);
    if (!Write()) {
        Record = before;
        return false;
    }
    // Only now does the stored record no longer point to the chains. For a combo menu this deletes
    // its level records too.
    Record_FreeOwned(before);
    return true;
}

// True only when a new chain was put into the record, which is not written here: that is left to
// the caller. Appending to an existing chain gives false, as the record stays the same.
bool CPluCursor::AppendLinkItem(int link, uint8_t flags, uint16_t value) {
    const bool isMenu = Record.Type == PluType::Menu;
    const Slot slot{value, isMenu ? flags : uint8_t{0}};
    if (Record.Links[link] != 0) {
        SlotChain_Append(Record.Links[link], slot);
        return false;
    }
    Record.Links[link] = SlotChain_Store({&slot, 1});
    // A menu keeps the flags in each slot and only marks the link as used; other types keep the
    // flags of the first item here.
    if (Record.Links[link] != 0) Record.LinkBytes[link] = isMenu ? 1 : flags;
    return Record.Links[link] != 0;
}
