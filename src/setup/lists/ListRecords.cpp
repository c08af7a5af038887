/*
 * Builds the rows that the list editor shows, saves and erases lists, and edits the list links of
 * an item or department. A list is a ListRecord that names a chain of slots with the entries, so
 * saving writes a chain first and the record after it. ListLinks copies the links out of a
 * PluRecord when it is built, takes changes through Put and SetPair, and hands them back through
 * WriteInto.
 */
#include "setup/lists/ListRecords.h"

#include "core/store/SlotMap.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Groups.h"
#include "data/system/Dictionary.h"
#include "data/table/MasterEdit.h"
#include "gui/lists/SearchList.h"

namespace {

constexpr uint8_t OfPair = 4, Reserved = 5; // kinds of links beside those of lists

std::vector<RecordRow> Matching(std::vector<RecordRow> rows, const Stringx& search) {
    std::erase_if(rows, [&](const RecordRow& row) { return !NameMatches(row.Name, search); });
    return rows;
}

template<class R> std::optional<Stringx> NameIn(uint16_t n) {
    TableCursor<R> cursor;
    return cursor.Read(n) ? std::optional(Record_Name(cursor.Record)) : std::nullopt;
}

// The kind of the list decides the table in which an entry number is looked up; besides items and
// cooks, all kinds mean condiments.
std::optional<Stringx> NameOfEntry(ListKind kind, uint16_t n) {
    if (kind == ListKind::Items) return NameIn<PluRecord>(n);
    return kind == ListKind::Cooks ? NameIn<CookRecord>(n) : NameIn<CondimentRecord>(n);
}

} // namespace

std::vector<RecordRow> Lists_OfKinds(uint8_t kinds, const Stringx& search) {
    const auto isWanted = [&](uint16_t, const ListRecord& list) {
        // Indexed by the kind's number. Kinds 2 and 4 share the condiment bit, so a mask of 2
        // finds both; kind 0 has no bit, and a stored kind above 4 fails the size check before it
        // could index past the array.
        constexpr uint8_t bits[] = {0, 1, CondimentListBit, 4, CondimentListBit};
        const auto kind = static_cast<size_t>(list.Kind);
        return kind < std::size(bits) && (kinds & bits[kind]) != 0;
    };
    return Matching(Records<ListRecord>(isWanted), search);
}

RecordRow List_NothingRow() { return {.Name = Word("Nothing")}; }

std::vector<RecordRow> List_EntryRows(uint16_t number) {
    std::vector<RecordRow> rows;
    CListCursor list;
    for (const uint16_t entry : list.Read(number) ? list.Entries() : std::vector<uint16_t>()) {
        if (entry == 0)
            rows.push_back(List_NothingRow());
        else if (const auto name = NameOfEntry(list.Record.Kind, entry))
            rows.push_back({entry, entry, *name});
    }
    return rows;
}

std::vector<RecordRow> List_Offered(ListKind kind, const Stringx& search, uint16_t folder) {
    if (kind == ListKind::Cooks) return Matching(Records<CookRecord>(), search);
    if (kind == ListKind::Items) {
        return Matching(Records<PluRecord>([&](uint16_t, const PluRecord& item) {
                            return item.Type == PluType::Item && !item.Disabled &&
                                   (!folder || item.DeptIndex == folder);
                        }),
                        search);
    }
    auto rows = Records<CondimentRecord>(
        [&](uint16_t, const CondimentRecord& condiment) { return !folder || condiment.Group == folder; });
    for (RecordRow& row : rows) {
        if (CCondimentCursor condiment; condiment.Read(row.Record)) row.Amount = condiment.Record.Price;
    }
    return Matching(rows, search);
}

std::vector<RecordRow> List_Folders(ListKind kind) {
    if (kind != ListKind::Items) return Records<GroupRecord>();
    std::vector<RecordRow> departments;
    for (const auto& record : Table<PluRecord>()) {
        if (record.Record.Type == PluType::Department && record.Record.DeptNumber)
            departments.push_back({static_cast<uint16_t>(record.Record.DeptNumber), record.Number, record.Name});
    }
    return departments;
}

bool ListEditor_SaveList(uint16_t number, ListKind kind, const Stringx& name, const std::vector<RecordRow>& entries) {
    CListCursor stored;
    ListRecord list = number && stored.Read(number) ? stored.Record : ListRecord{};
    if (number == 0) number = List_FreeNumber();
    if (number == 0) return false;
    std::vector<Slot> slots;
    for (const RecordRow& entry : entries) slots.push_back({entry.Record});
    // Both chains exist until the record is stored. Then just one is freed: the old one if the
    // record now names the new chain, the new one if storing failed.
    const uint16_t before = list.ListChain;
    list.ListChain = SlotChain_Store(slots);
    // A chain of 0 is a failure only if there were entries; an empty list passes.
    if (list.ListChain == 0 && !slots.empty()) return false;
    list.Kind = kind;
    std::ranges::fill(list.Name, '\0');
    name.View().copy(list.Name, sizeof list.Name - 1);
    Master::Mark({.MasterData = true});
    const bool isStored = MasterEdit<ListRecord>::Store(number, list);
    SlotChain_Free(isStored ? before : +list.ListChain);
    return isStored;
}

bool ListEditor_EraseList(uint16_t number) {
    Master::Mark({.MasterData = true});
    return MasterEdit<ListRecord>::Erase(number);
}

ListLinks::ListLinks(const PluRecord& item) : IsDepartment(item.Type == PluType::Department) {
    // A department begins at link 1, so its slot 0 is link 1 and its last slot stays empty. For an
    // item, slot and link are the same.
    for (int link = IsDepartment; link < ItemLinks; ++link) {
        const bool isOfPair = item.LinkBytes[link] == OfPair;
        Now.Slots[link - IsDepartment] = {item.Links[link],
                                          isOfPair ? static_cast<uint8_t>(ListKind::Condiments) : item.LinkBytes[link]};
        Now.IsPair |= isOfPair;
    }
    Loaded = Now;
}

bool ListLinks::MayChoose(int slot) const {
    return slot < (Now.IsPair ? 2 : IsDepartment ? 1 : ItemLinks) && Now.Slots[slot].Kind != Reserved;
}

void ListLinks::Put(int slot, uint16_t number) {
    CListCursor list;
    Now.Slots[slot] = list.Read(number) ? Link{number, static_cast<uint8_t>(list.Record.Kind)} : Link{};
    // Can end a pair but not begin one: an item or cook list, or two empty first slots, takes the
    // mark away.
    Now.IsPair &= MayPair();
}

bool ListLinks::MayPair() const {
    const auto has = [&](ListKind kind) {
        return std::ranges::count(Now.Slots, static_cast<uint8_t>(kind), &Link::Kind) != 0;
    };
    // One list in the first two slots is enough, because WriteInto then uses it for both halves of
    // the pair.
    return (ListAt(0) || ListAt(1)) && !has(ListKind::Items) && !has(ListKind::Cooks);
}

void ListLinks::SetPair(bool on) {
    Now.IsPair = on;
    if (!on && IsDepartment) Now.Slots[1] = {};
}

void ListLinks::WriteInto(PluRecord& item) const {
    if (item.Type != PluType::Item && !IsDepartment) return;
    std::vector<Link> links;
    for (int slot = 0; slot < (Now.IsPair ? 2 : IsDepartment ? 1 : ItemLinks); ++slot) {
        // Gaps close up: with slot 0 empty and list 7 in slot 1, list 7 is written first. A
        // reserved link is kept even without a list.
        if (ListAt(slot) || Now.Slots[slot].Kind == Reserved) links.push_back(Now.Slots[slot]);
    }
    // With a single list, front and back are the same link: list 12 alone is written as 12 and 12,
    // both with kind 4.
    if (Now.IsPair && !links.empty()) links = {{links.front().List, OfPair}, {links.back().List, OfPair}};
    links.resize(ItemLinks);
    for (int link = IsDepartment; link < ItemLinks; ++link) {
        item.Links[link] = links[link - IsDepartment].List;
        item.LinkBytes[link] = links[link - IsDepartment].Kind;
    }
}
