/*
 * Carries changes of master records between tills: it packs records into frames of blocks and
 * stores the blocks that arrive. Both ways go through SyncedTables, which names for each table how
 * to write, store, erase and link. A record's block comes before the blocks with its chain
 * entries, because storing empties the old chain and linking then appends to it. Slot numbers and
 * rendered key pages belong to one till, so they are cleared or replaced by the receiver's own.
 * While blocks are being stored, a flag of the thread marks the changes as received. Full images
 * and checksums serve to find what differs.
 */
#include "net/sync/RecordUpdates.h"

#include "core/file/File.h"
#include "core/store/PageStore.h"
#include "core/store/SlotMap.h"
#include "data/accounts/Accounts.h"
#include "data/cards/CardBalances.h"
#include "data/items/Composition.h"
#include "data/items/DeptCursor.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Promotions.h"
#include "data/records/Texts.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetupStore.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/Audit.h"
#include "data/system/SystemData.h"
#include "fiscal/files/IdentityChecks.h"
#include "link/protocol/Codec.h"

namespace {

constexpr char Stored = 'O', Erased = 'D', Linked = 'L';
// A chain entry has 4 bytes, so a block of 1000 has 4000 and stays below the limit of a frame
// together with its head.
constexpr size_t FrameIsFull = 4089, LinksABlock = 1000, PaperLines = 16;

// One for each thread: a change made on another thread at the same time doesn't count as received.
thread_local bool IsQuiet = false;

// Packed, because the entries travel as raw bytes and are taken out of the block again at 4 bytes
// each.
struct [[gnu::packed]] LinkEntry {
    uint8_t Link, Flags;
    uint16_t Value;
};

class UpdateWriter {
public:
    // A block is never split between frames. If head and data would bring the last frame to 4089
    // bytes or more, a new one is begun, and a block that is too long by itself gets a frame of
    // its own.
    void Add(ChangeEntry head, Bytes data) {
        if (Frames.empty() || Frames.back().size() + sizeof head + data.size() >= FrameIsFull) Frames.emplace_back();
        Net::Pack(Frames.back(), head);
        Frames.back().insert(Frames.back().end(), data.begin(), data.end());
    }
    void Add(TableType table, uint16_t n, char operation, Bytes data) {
        Add({n, table, operation, 0, static_cast<uint16_t>(data.size())}, data);
    }
    // An empty chain gives no block at all, which is enough, since storing the record has already
    // emptied the chain at the receiver. 2500 entries give blocks of 1000, 1000 and 500.
    void AddChain(TableType table, uint16_t n, std::span<const LinkEntry> entries) {
        for (size_t at = 0; at < entries.size(); at += LinksABlock) {
            const auto some = entries.subspan(at, std::min(LinksABlock, entries.size() - at));
            Add(table, n, Linked, ArrayBytes(some));
        }
    }

    std::vector<Buffer> Frames;
};

// The data must be exactly as long as R: the copy checks no bounds, and a shorter block would
// leave the rest of the record undefined. TakeBlocks has compared the lengths before a Store
// function gets here.
template<class R> R RecordIn(Bytes data) {
    R record;
    std::ranges::copy(data, RoomOf(record).begin());
    return record;
}

// What most tables do

template<class R> void WriteRecord(UpdateWriter& out, uint16_t n) {
    // A record that can't be read adds nothing, so callers may ask for any number.
    if (TableCursor<R> cursor; cursor.Read(n)) out.Add(TableTraits<R>.Type, n, Stored, BytesOf(cursor.Record));
}
template<class R> bool StoreRecord(const ChangeEntry& head, Bytes data) {
    return MasterEdit<R>::Store(head.Record, RecordIn<R>(data));
}
// A record that isn't there counts as erased, so the same update can come twice without failing.
template<class R> bool EraseRecord(uint16_t n) { return !TableCursor<R>().Read(n) || MasterEdit<R>::Erase(n); }

// Items

bool IsNumberedDepartment(const PluRecord& item) { return item.Type == PluType::Department && item.DeptNumber != 0; }
// Only for these types are the entries behind Links sent along. Plain and multiple items keep
// their Links as they are in the record, and a numbered department keeps the chain that its own
// till has built.
bool OwnsChains(const PluRecord& item) {
    return item.Type != PluType::Item && item.Type != PluType::Multiple && !IsNumberedDepartment(item);
}

void WriteOneItem(UpdateWriter& out, CPluCursor& item) {
    ItemSyncBlock block;
    item.PackForSync(item.Number, block, !OwnsChains(item.Record));
    // The last field holds the department's number here, not the length of the data. StoreItem and
    // TakeBlocks both count on that.
    out.Add({item.Number, TableType::Items, Stored, 0, block.DeptNumber}, BytesOf(block.Item));
    std::vector<LinkEntry> entries;
    // In a menu each slot has flags of its own. For the other types the flags come from the item's
    // LinkBytes and are the same for the whole link.
    for (uint8_t link = 0; link < ItemLinks && OwnsChains(item.Record); link++)
        for (const Slot& slot : SlotChain_Read(item.Record.Links[link]))
            entries.push_back(
                {link, item.Record.Type == PluType::Menu ? slot.Flags : item.Record.LinkBytes[link], slot.Value});
    out.AddChain(TableType::Items, item.Number, entries);
}

// The records of the item's levels go along with it, each with its own chains, since a change of
// the item is all that the list of changes names.
void WriteItem(UpdateWriter& out, uint16_t n) {
    CPluCursor item;
    if (!item.Read(n)) return;
    WriteOneItem(out, item);
    for (const MenuLevel& level : Composition_Read(item).Levels)
        if (CPluCursor record; record.Read(level.Record)) WriteOneItem(out, record);
}

void LeaveDepartment(const CPluCursor& item) {
    if (CDeptCursor department; department.Read(item.Record.DeptIndex)) department.RemoveItem(item.Number);
}

// A group whose menus were rendered is marked as not rendered. It is written only if there was
// something to clear.
void MarkKeysOf(uint16_t number) {
    Master::Mark({.MasterData = true, .KeyPages = SalesPages});
    if (CGroupCursor group; group.Read(number) && std::exchange(group.Record.RenderedMenus, 0)) group.Write();
}

// Its block names the department by the number that all tills know, where others have their length.
bool StoreItem(const ChangeEntry& head, Bytes data) {
    // The stored item is taken out of its old department, group and chains first, while its record
    // can still be read. Only then does the new one replace it and join its department.
    PluRecord next = RecordIn<PluRecord>(data);
    if (next.Type > PluType::DrinkCard) return false;
    // The sender's links are slot numbers in its own store and would point at foreign chains here.
    // They start at 0, and the Linked blocks that follow build the chains anew.
    if (next.Type != PluType::Item && next.Type != PluType::Multiple) std::ranges::fill(next.Links, Any<uint16_t>{});
    CDeptCursor department;
    // Departments may lie at different places on each till. If number 12 is in record 3 here,
    // DeptIndex becomes 3; if there is no number 12, it becomes 0 and the item has no department.
    if (head.Length) next.DeptIndex = department.FindByNumber(head.Length) ? department.Number : uint16_t{0};

    if (CPluCursor stored; stored.Read(head.Record)) {
        // What remains a numbered department keeps its chain, because the block brings none for
        // it. If it turns into something else, the chain is cleared below.
        const bool staysDepartment = IsNumberedDepartment(stored.Record) && IsNumberedDepartment(next);
        if (staysDepartment) next.Links[0] = stored.Record.Links[0];
        if (stored.Record.DeptIndex != next.DeptIndex) LeaveDepartment(stored);
        // Done for the old group here and for the new one further down, as the item may move from
        // one to the other and both then show different keys.
        MarkKeysOf(stored.Record.GroupIndex);
        const uint16_t chain = stored.Record.Links[0];
        const bool isLevel = stored.Record.Type == PluType::Department && stored.Record.DeptNumber == 0;
        const bool ownsSome = OwnsChains(stored.Record) || (IsNumberedDepartment(stored.Record) && !staysDepartment);
        if (ownsSome && !stored.ClearLinks()) return false;
        if (isLevel && chain) SlotChain_Free(chain);
    }
    MarkKeysOf(next.GroupIndex);
    if (!MasterEdit<PluRecord>::Store(head.Record, next)) return false;
    // Read once more before it is changed, since the steps above may have written departments
    // through other cursors. It comes after Store, so a failed store adds no item.
    if (department.Number && department.Read(department.Number)) department.AddItem(head.Record);
    return true;
}

bool EraseItem(uint16_t n) {
    CPluCursor item;
    if (!item.Read(n)) return true;
    // Department and group are known only from the stored record, so both steps must come before
    // it is erased.
    LeaveDepartment(item);
    MarkKeysOf(item.Record.GroupIndex);
    return MasterEdit<PluRecord>::Erase(n);
}

bool LinkItem(uint16_t n, const LinkEntry& entry) {
    CPluCursor item;
    // Entries for an item that is missing, or of a type without chains of its own, make the block
    // fail. Only a drink card has more than the first link.
    if (!item.Read(n) || !OwnsChains(item.Record) || entry.Link >= ItemLinks) return false;
    if (entry.Link != 0 && item.Record.Type != PluType::DrinkCard) return false;
    // The item is written only after something was appended. If nothing was, the entry still
    // passes as long as the link already has a chain.
    return item.AppendLinkItem(entry.Link, entry.Flags, entry.Value) ? item.Write()
                                                                     : item.Record.Links[entry.Link] != 0;
}

// Groups, with their condiments. Their generated key pages are each till's own.

void WriteGroup(UpdateWriter& out, uint16_t n) {
    CGroupCursor group;
    if (!group.Read(n)) return;
    WriteRecord<GroupRecord>(out, n);
    CCondimentCursor condiment;
    uint16_t next = group.Record.FirstCondiment;
    // Counting down from the capacity ends the walk even if the Next numbers form a ring: a table
    // of 200 condiments gives 200 blocks at most.
    for (int most = Table_Capacity<CondimentRecord>(); most > 0 && condiment.Read(next);
         most--, next = condiment.Record.Next)
        WriteRecord<CondimentRecord>(out, next);
}

// A group that is new here is compared with an empty record. Its old condiments are detached
// before the new record is stored, and RenderedMenus and FirstPages are kept from this till, as
// the sender's pages don't exist here.
bool StoreGroup(const ChangeEntry& head, Bytes data) {
    GroupRecord next = RecordIn<GroupRecord>(data);
    CGroupCursor stored;
    if (!stored.Read(head.Record)) stored.Record = {};
    stored.DetachCondiments();
    const bool isSorted = next.PrioritySort != stored.Record.PrioritySort || next.NameSort != stored.Record.NameSort;
    if (isSorted) Items_ResetLocalBlocks(head.Record); // as where it was changed
    next.RenderedMenus = stored.Record.RenderedMenus;
    std::ranges::copy(stored.Record.FirstPages, next.FirstPages);
    return MasterEdit<GroupRecord>::Store(head.Record, next);
}

// Lists

void WriteList(UpdateWriter& out, uint16_t n) {
    CListCursor list;
    if (!list.Read(n)) return;
    std::vector<LinkEntry> entries;
    // The entries are read before ListChain is cleared. The chain's number means something only in
    // this till's store, so the record goes out without it and the values follow as links.
    for (const uint16_t value : list.Entries()) entries.push_back({0, 0, value});
    list.Record.ListChain = 0;
    out.Add(TableType::Lists, n, Stored, BytesOf(list.Record));
    out.AddChain(TableType::Lists, n, entries);
}

bool StoreList(const ChangeEntry& head, Bytes data) {
    ListRecord next = RecordIn<ListRecord>(data);
    next.ListChain = 0;
    // Emptied first, so that the Linked blocks replace the old entries and don't add to them. If
    // that fails, the stored record stays as it was.
    if (CListCursor stored; stored.Read(head.Record) && !stored.SetEntries({})) return false;
    return MasterEdit<ListRecord>::Store(head.Record, next);
}

bool LinkList(uint16_t n, const LinkEntry& entry) {
    CListCursor list;
    return list.Read(n) && list.AddEntry(entry.Value);
}

// The others that differ

bool StoreWaiter(const ChangeEntry& head, Bytes data) {
    const auto next = RecordIn<WaiterRecord>(data);
    // Compared before storing, since the old rights are gone afterwards. A client writes no audit
    // entry, and neither does a waiter who is new here.
    if (CWaiterCursor stored; !Till_IsClient() && stored.Read(head.Record) && WaiterRights_Differ(stored.Record, next))
        Audit({AuditType::UserRights, AuditCode::None, "0", Stringx("|i,|t", {head.Record, Text(next.Name)})});
    return MasterEdit<WaiterRecord>::Store(head.Record, next);
}

// The next one with his number would have his face.
bool EraseWaiter(uint16_t n) {
    File_Delete(Waiter_PhotoFile(n));
    return EraseRecord<WaiterRecord>(n);
}

// The papers of his account begin with his name.
bool StoreCustomer(const ChangeEntry& head, Bytes data) {
    // Read beforehand, because the old name is needed to tell a renaming. The account is touched
    // only once the record is stored, and not on a client.
    CCustomerCursor before;
    const bool isKnown = before.Read(head.Record);
    if (!StoreRecord<CustomerRecord>(head, data)) return false;
    const bool isRenamed = isKnown && Text(before.Record.FullName) != Text(RecordIn<CustomerRecord>(data).FullName);
    if (isRenamed && !Till_IsClient()) AccountFileHead_TakeCustomer(head.Record);
    return true;
}

bool StorePrinter(const ChangeEntry& head, Bytes data) {
    CPrinterCursor printer;
    printer.Read(head.Record);
    // The received record is not stored as it came: TakeRecord works it into what this till has
    // for the printer, and the result is what gets written.
    printer.TakeRecord(head.Record, RecordIn<PrinterRecord>(data));
    return MasterEdit<PrinterRecord>::Store(head.Record, printer.Record);
}

// A new card begins with nothing on it. One that finds money has come back with its sheet.
bool StoreCard(const ChangeEntry& head, Bytes data) {
    // A client doesn't look for money. Elsewhere, an unknown card is forgotten first only if
    // nothing is left on it, and if forgetting fails, the card isn't stored.
    const bool isKnown = CCardCursor().Read(head.Record) || (!Till_IsClient() && Card_MoneyLeft(head.Record) != 0);
    return (isKnown || Card_Forget(head.Record)) && StoreRecord<CardRecord>(head, data);
}

// Forgetting comes first: if it fails, the record stays, and the update is reported as not fully
// taken.
bool EraseCard(uint16_t n) { return Card_Forget(n) && EraseRecord<CardRecord>(n); }

bool StoreTrackSetup(const ChangeEntry& head, Bytes data) {
    if (!StoreRecord<TrackSetupRecord>(head, data)) return false;
    TrackSetups_Repair();
    return true;
}

bool StoreTimeRange(const ChangeEntry& head, Bytes data) {
    return StoreRecord<TimeRangeRecord>(head, data) && SystemData_MixTotal(2);
}

void DBSync_BuildPage2Block(UpdateWriter& out, uint16_t) {
    std::array<HeaderFooterRecord, PaperLines> lines;
    for (uint16_t n = 1; n <= PaperLines; n++) Table_Read(n, lines[n - 1]);
    out.Add(TableType::HeaderLines, 1, Stored, BytesOf(lines));
}

bool DBSync_StorePage2Block(const ChangeEntry&, Bytes data) {
    auto lines = RecordIn<std::array<HeaderFooterRecord, PaperLines>>(data);
    // Stops at the first line that can't be written; the lines before it stay changed.
    for (uint16_t n = 1; n <= PaperLines; n++)
        if (!Table_Write(n, lines[n - 1])) return false;
    return true;
}

void WriteDrawerLabels(UpdateWriter& out, uint16_t) {
    out.Add(TableType::DrawerLabels, 0, Stored, BytesOf(DrawerTextLabel_Load()));
}

bool StoreDrawerLabels(const ChangeEntry&, Bytes data) {
    return DrawerTextLabel_Change([&](DrawerTextLabel& labels) { labels = RecordIn<DrawerTextLabel>(data); });
}

// Length is what a Stored block must have, to the byte. Without Erase or Link, such blocks for the
// table are passed over and count as taken.
struct SyncedTable {
    TableType Type;
    size_t Length;
    uint16_t (*Capacity)(); // null: there is one block for all of it
    void (*Write)(UpdateWriter&, uint16_t n);
    bool (*Store)(const ChangeEntry&, Bytes);
    bool (*Erase)(uint16_t n) = nullptr;
    bool (*Link)(uint16_t n, const LinkEntry&) = nullptr;
};

// A table without special needs takes all the defaults. The arguments stand in the order store,
// erase, write, link, and a null for erase means that its records can't be erased from outside.
template<class R>
constexpr SyncedTable
Synced(decltype(SyncedTable::Store) store = StoreRecord<R>, decltype(SyncedTable::Erase) erase = EraseRecord<R>,
       decltype(SyncedTable::Write) write = WriteRecord<R>, decltype(SyncedTable::Link) link = nullptr) {
    return {TableTraits<R>.Type, sizeof(R), Table_Capacity<R>, write, store, erase, link};
}

constexpr SyncedTable SyncedTables[] = {
    Synced<PluRecord>(StoreItem, EraseItem, WriteItem, LinkItem),
    Synced<GroupRecord>(StoreGroup, EraseRecord<GroupRecord>, WriteGroup),
    Synced<WaiterRecord>(StoreWaiter, EraseWaiter),
    Synced<PaymentRecord>(),
    Synced<ModifierRecord>(),
    Synced<CondimentRecord>(),
    Synced<CookRecord>(),
    Synced<CustomerRecord>(StoreCustomer),
    Synced<DocumentRecord>(),
    Synced<PrinterRecord>(StorePrinter),
    Synced<CompanyRecord>(),
    Synced<CardRecord>(StoreCard, EraseCard),
    Synced<DiscountChargeRecord>(),
    Synced<NoteRecord>(),
    Synced<TrackSetupRecord>(StoreTrackSetup, nullptr),
    {TableType::HeaderLines, PaperLines * sizeof(HeaderFooterRecord), nullptr, DBSync_BuildPage2Block,
     DBSync_StorePage2Block},
    Synced<PromotionRecord>(),
    Synced<ListRecord>(StoreList, EraseRecord<ListRecord>, WriteList, LinkList),
    Synced<TimeRangeRecord>(StoreTimeRange, nullptr),
    {TableType::DrawerLabels, sizeof(DrawerTextLabel), nullptr, WriteDrawerLabels, StoreDrawerLabels},
    Synced<RefundReasonRecord>(),
    Synced<CardProfile>(),
    Synced<CategoryRecord>(),
};

const SyncedTable* TableOf(TableType type) {
    const auto found = std::ranges::find(SyncedTables, type, &SyncedTable::Type);
    return found == std::end(SyncedTables) ? nullptr : found;
}

// What this till has no place or no use for is passed over.
bool TakeBlock(const SyncedTable& table, const ChangeEntry& head, Bytes data) {
    // Records count from 1. With a capacity of 500, a block for record 501 changes nothing and
    // still counts as taken, so a till with smaller tables doesn't report a failure.
    if (table.Capacity && (head.Record == 0 || head.Record > table.Capacity())) return true;
    if (head.Operation == Stored) return table.Store(head, data);
    if (head.Operation == Erased && table.Erase) return table.Erase(head.Record);
    // Takes one entry after another until the data is used up. The first that can't be linked
    // fails the block, while those before it stay linked.
    for (LinkEntry entry{}; head.Operation == Linked && table.Link && Net::TakeFrom(data, entry);)
        if (!table.Link(head.Record, entry)) return false;
    return true;
}

// A block that can't be stored only spoils the result, and the following ones are still taken. A
// head or length that doesn't fit ends it at once, because the start of the next block can then no
// longer be found.
bool TakeBlocks(Bytes update) {
    bool areAllStored = true;
    for (ChangeEntry head{}; !update.empty();) {
        if (!Net::TakeFrom(update, head)) return false;
        const SyncedTable* table = TableOf(head.Table);
        const bool isRecord = table && head.Operation == Stored;
        // A stored item has its department's number in Length, so the length comes from the table.
        // For a table unknown here, Length is used to step over the block.
        const size_t length = isRecord && head.Table == TableType::Items ? table->Length : head.Length;
        if (length > update.size() || (isRecord && length != table->Length)) return false;
        if (table && !TakeBlock(*table, head, update.first(length))) areAllStored = false;
        update = update.subspan(length);
    }
    return areAllStored;
}

template<class... R> std::vector<RecordChecksum> ChecksumsOf() {
    std::vector<RecordChecksum> all;
    for (const SyncChecksums& table : {Table_Checksums<R>()...})
        for (const SyncChecksum& sum : table.Records) all.push_back({sum.Record, sum.Table, sum.Block, sum.Crc});
    return all;
}

} // namespace

// The contents are read now and not when the change was noted, so several changes of one record
// all send its present state. Erasing needs the head alone.
std::vector<Buffer> DBSyncroBase::BuildUpdates(std::span<const ChangeEntry> changes) {
    UpdateWriter out;
    for (const ChangeEntry& change : changes) {
        const SyncedTable* table = TableOf(change.Table);
        if (table && change.Operation == Stored) table->Write(out, change.Record);
        if (table && change.Operation == Erased) out.Add(change.Table, change.Record, Erased, {});
    }
    return out.Frames;
}

bool DBSyncroBase::ReceiveUpdate(Bytes update) {
    bool isTaken = false;
    Quietly([&] { isTaken = TakeBlocks(update); });
    return isTaken;
}

// The inner block makes the batch end while the flag is still set, so that what it does on ending
// also counts as received. The earlier value is put back, not false, so that calls may be nested.
void DBSyncroBase::Quietly(const std::function<void()>& changes) {
    const bool wasQuiet = std::exchange(IsQuiet, true);
    {
        const MasterBatch batch;
        changes();
    }
    IsQuiet = wasQuiet;
}

bool DBSyncroBase::IsReceiving() { return IsQuiet; }

// Only some of the synced tables are summed; items, customers and cards, for example, are not
// among them.
std::vector<RecordChecksum> DBSync_OwnChecksums() {
    return ChecksumsOf<GroupRecord, WaiterRecord, PaymentRecord, ModifierRecord, CondimentRecord, CookRecord,
                       DocumentRecord, PrinterRecord, CompanyRecord, DiscountChargeRecord, NoteRecord, ListRecord>();
}

// An image of all numbered records as the frames that would be sent. Tables with a single block
// have no capacity, so their loop doesn't run and they are not in it.
AllUpdates DBSync_AllUpdates() {
    AllUpdates all;
    for (const SyncedTable& table : SyncedTables) {
        const uint16_t last = table.Capacity ? table.Capacity() : uint16_t{0};
        for (uint16_t n = 0; n < last;) {
            UpdateWriter record;
            // Raised before the call, so n runs from 1 to last, and the key below has the same
            // number as the record written.
            table.Write(record, ++n);
            if (!record.Frames.empty()) all[{table.Type, n}] = std::move(record.Frames);
        }
    }
    return all;
}

std::vector<ChangeEntry> DBSync_ChangesSince(const AllUpdates& before) {
    std::vector<ChangeEntry> changes;
    for (const auto& [key, update] : DBSync_AllUpdates()) {
        const auto old = before.find(key);
        // The frames hold the chains too, so a changed entry in a menu or list shows up even if
        // the record itself is the same.
        if (old == before.end() || old->second != update) changes.push_back({key.second, key.first, Stored, 0, 0});
    }
    // Items name their department, which must be there.
    std::ranges::stable_partition(changes, [](const ChangeEntry& change) {
        // Numbered departments move to the front, and the rest keeps its order. If an item came
        // first, StoreItem would not find its department and would store it with 0.
        CPluCursor item;
        return change.Table == TableType::Items && item.Read(change.Record) && IsNumberedDepartment(item.Record);
    });
    return changes;
}
