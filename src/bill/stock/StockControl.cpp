/*
 * Keeps for each counted item a Level, the pieces in stock, and an Available, which is lower by
 * what open bills hold. Booking a bill lowers only Available and notes the pieces in Bookings
 * under the bill's key; closing it frees that hold and takes the pieces off both figures. Only
 * levels are written to the file, so Reload books the open bills again from their records. The
 * public methods lock Guard, and a Held passed to an inner method shows that the lock is already
 * taken.
 */
#include "bill/stock/StockControl.h"

#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Texts.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"

#include <algorithm>

namespace {

constexpr uint8_t ForHandhelds = 2; // stock mode of an item

bool IsCounted(const TrackRow& row) { return row.StockTracked; }

// Practice takes nothing away from true guests.
bool IsHeld(const TrackRecord& bill, const TrackRow& row) {
    return IsCounted(row) && !bill.Training && !IsSeatPaid(bill, row);
}

// To a line that was stored before.
int AddedPieces(const TrackRow& row) { return row.RoundQuantity ? std::max(row.Quantity - row.RoundQuantity, 0) : 0; }

// What a client's server counts isn't counted here, but for the pieces that were added to it since.
int PiecesHeldHere(const TrackRecord& bill, const TrackRow& row) {
    // On a client, a booked line with RoundQuantity 2 and Quantity 5 holds 3 pieces here; a line
    // not yet booked holds all of its pieces.
    if (!IsHeld(bill, row)) return 0;
    return Till_IsClient() && row.StockBooked ? AddedPieces(row) : Row_Pieces(row);
}

template<class P> std::vector<StockEntry> Chosen(const std::map<uint16_t, StockEntry>& entries, P fits) {
    std::vector<StockEntry> chosen;
    for (const auto& [item, entry] : entries) {
        if (fits(entry)) chosen.push_back(entry);
    }
    return chosen;
}

// What nobody ever writes a delivery for stays at the lowest level that the files have room for.
int16_t LevelOf(int pieces) { return static_cast<int16_t>(std::clamp(pieces, -INT16_MAX, INT16_MAX)); }

bool ReturnsStock(uint8_t reason) {
    // A reason whose record can't be read returns nothing to the stock.
    TableCursor<RefundReasonRecord> record;
    return record.Read(reason) && record.Record.UpdateStock;
}

// There is at most one booking for a bill and item, as Book adds to the one it finds. The iterator
// is good only until Bookings grows or loses an entry.
template<class B> auto FindBooking(B& bookings, BillKey bill, uint16_t item) {
    return std::ranges::find_if(bookings, [&](const auto& own) { return own.Bill == bill && own.Item == item; });
}

} // namespace

// The first case that fits decides. Booking and release must come to the same key, or the hold
// stays behind: a bill that gets a number or a link in between has another key afterwards.
BillKey StockKey(const TrackRecord& bill) {
    if (bill.LinkedTrack && !bill.PaysByParts) return {bill.Kind, bill.LinkedTrack};
    if (bill.Number) return {bill.Kind, bill.Number};
    if (bill.KeepsPlaces && SystemData.PendingTable) return {bill.Kind, SystemData.PendingTable}; // one guest's part
    return {bill.Kind, WaitingSaleOf(bill.CurrentOperator)};
}

int StockControl_LeftToSell(uint16_t number, std::span<const uint16_t> others) {
    CPluCursor item;
    // INT16_MAX stands for no limit: the item is unknown, not counted, or may be sold beyond its
    // stock.
    if (!item.Read(number) || item.Record.Stock == 0 || !item.Record.StockLock) return INT16_MAX;
    const StockEntry stock = StockControl_GetLevel(number);
    if (stock.Item == 0) return INT16_MAX; // nobody has counted it since the shop came back from a backup
    // If the same item is also among the others, each sale needs several pieces. With 7 available
    // and one more of it in others, 7 / 2 gives 3.
    const auto pieces = static_cast<int>(std::ranges::count(others, number)) + 1;
    return std::max<int>(stock.Available, 0) / pieces;
}

StockControl& Stock() {
    static StockControl stock;
    return stock;
}

StockChange StockControl_Book(const TrackRecord& bill, uint16_t item, int quantity) {
    return bill.Training ? StockChange() : Stock().Book(StockKey(bill), item, quantity);
}

StockEntry* StockControl::Find(uint16_t item) {
    // The pointer leads into the map, so it may be used only while Guard is held.
    const auto found = Entry.find(item);
    return found == Entry.end() ? nullptr : &found->second;
}

bool StockControl::Load(const Path& file) {
    const Held held(Guard);
    return Read(held, file);
}

bool StockControl::Reload(const Path& file) {
    const Held held(Guard);
    // Read empties Bookings, so what is in hand has to be copied before it.
    const std::vector<Booking> inHand = Bookings;
    const bool found = Read(held, file);
    BookOpenTracks(held);
    if (!Till_IsClient()) return found;
    // Only the list is emptied: what the open bills took off Available stays off. The client's own
    // bookings are then put back and lower it further.
    Bookings.clear(); // they are its server's
    for (const Booking& own : inHand) Book(held, own.Bill, own.Item, own.Quantity);
    return found;
}

bool StockControl::Read(const Held& held, const Path& file) {
    // An empty path keeps the file of the last call, or takes the default one if there was none.
    if (!file.IsEmpty()) File = file;
    if (File.IsEmpty()) File = DataFolder(DataFolders::Database) + "\\StockControlData.bin";
    Entry.clear();
    Bookings.clear();
    const auto bytes = File_Read(File);
    // Loaded even if the levels can't be read, hence before the return.
    Taken.Load(File.FolderPart() + "\\StockTaken.bin", bytes.value_or(Buffer()));
    if (!bytes) return false;

    // The division drops a tail that is shorter than one whole StockLevel.
    std::vector<StockLevel> levels(bytes->size() / sizeof(StockLevel));
    std::copy_n(bytes->begin(), levels.size() * sizeof(StockLevel), reinterpret_cast<uint8_t*>(levels.data()));
    for (const StockLevel& level : levels) {
        CPluCursor item;
        // Nothing is booked at this point, so Available starts equal to Level.
        if (item.Read(level.Item) && item.Record.Stock) Entry[level.Item] = {level, level.Level};
    }
    if (Entry.size() < levels.size()) Store(held); // items that are no longer counted
    return true;
}

// Adds to what is already booked, so it must start from empty Bookings, or the open bills would
// hold their pieces twice.
void StockControl::BookOpenTracks(const Held& held) {
    for (const TrackSummary& open : TrackIndex_CollectOwed(AllKinds)) {
        TrackRecord bill{};
        if (!Track_Load(open.Kind, open.Number, bill)) continue;
        for (const TrackRow& row : Rows(bill)) {
            if (IsHeld(bill, row)) Book(held, StockKey(bill), row.Item, Row_Pieces(row));
        }
    }
}

// Holds the levels only, without Available, and in the order of the item numbers. So two images
// differ only if a level or an entry changed, and mere bookings don't show. The methods for closed
// and sold stock rely on that.
Buffer StockControl::Image(const Held&) const {
    Buffer image;
    for (const auto& [item, entry] : Entry) std::ranges::copy(BytesOf<StockLevel>(entry), std::back_inserter(image));
    return image;
}

bool StockControl::Store(const Held& held) {
    // An empty map never replaces the file. After a failed write Changed stays as it was, so
    // SaveChanges can try again.
    if (Entry.empty() || !File_Replace(File, Image(held))) return false;
    Changed = false;
    return true;
}

bool StockControl::Save() {
    const Held held(Guard);
    return Store(held);
}

bool StockControl::SaveChanges() {
    const Held held(Guard);
    // Having nothing to write counts as success.
    return !Changed || Entry.empty() || Store(held);
}

bool StockControl::SaveZeroLevels() {
    const Held held(Guard);
    // What bills hold stays held: Level 10 with Available 7 becomes 0 and -3.
    for (auto& [item, entry] : Entry) Move(entry, -entry.Level);
    return Entry.empty() || Store(held);
}

StockEntry StockControl::GetLevel(uint16_t item) const {
    const Held held(Guard);
    const auto found = Entry.find(item);
    // An item that isn't counted gives an empty entry, which StockControl_LeftToSell knows by its
    // Item of 0.
    return found == Entry.end() ? StockEntry{} : found->second;
}

std::vector<StockEntry> StockControl::Entries() const {
    const Held held(Guard);
    return Chosen(Entry, [](const StockEntry&) { return true; });
}

std::vector<StockEntry> StockControl::UnderStock() const {
    const Held held(Guard);
    return Chosen(Entry, [](const StockEntry& entry) { return entry.IsLow(); });
}

std::vector<StockEntry> StockControl::SoldOut() const {
    const Held held(Guard);
    return Chosen(Entry, [](const StockEntry& entry) {
        CPluCursor item;
        return entry.IsLow() && item.Read(entry.Item) && item.Record.Stock == ForHandhelds && !item.Record.Disabled;
    });
}

// The temporary Held lives until the end of the whole expression, so the lock lasts through Set.
void StockControl::SetEntry(const StockLevel& level) { Set(Held(Guard), level); }

// What is typed once more would be added to a level that only the memory has.
bool StockControl::StoreEntry(StockLevel level, std::optional<int> more) {
    const Held held(Guard);
    const auto before = Entry;
    // The addition uses the level of this moment, under the same lock as the write, so a sale in
    // between isn't lost. With 10 in stock and 5 more it becomes 15. Without an entry the level is
    // taken as passed.
    if (const StockEntry* now = Find(level.Item); now && more) level.Level = LevelOf(now->Level + *more);
    Set(held, level);
    if (Store(held)) return true;
    Entry = before;
    return false;
}

void StockControl::Set(const Held&, const StockLevel& level) {
    const StockEntry* old = Find(level.Item);
    // A new level doesn't free what bills hold. With Level 10 and Available 7, three are booked; a
    // new level of 20 gives 17 available.
    const int booked = old ? old->Level - old->Available : 0;
    Entry[level.Item] = {level, LevelOf(level.Level - booked)};
    Changed = true;
}

// Unlike Set, this makes Available equal to the level and leaves out what is booked.
void StockControl::PutEntry(const StockLevel& level) { PutFullEntry({level, level.Level}); }

void StockControl::PutFullEntry(const StockEntry& entry) {
    const Held held(Guard);
    Entry[entry.Item] = entry;
    Changed = true;
}

void StockControl::FollowServer(const StockEntry& entry) {
    const Held held(Guard);
    StockEntry& own = Entry[entry.Item] = entry;
    // The server's figure doesn't have the bookings made here, so they are taken off again after
    // each update. If it sends 12 available and 2 are booked here, 10 remain.
    for (const Booking& booking : Bookings)
        if (booking.Item == entry.Item) own.Available = LevelOf(own.Available - booking.Quantity);
    Changed = true;
}

bool StockControl::PutEntries(std::span<const StockLevel> levels) {
    bool counted = false;
    for (const StockLevel& level : levels) {
        // The lock is taken anew for each level and is free while the item record is read and
        // written.
        PutEntry(level);
        CPluCursor item;
        if (!item.Read(level.Item) || item.Record.Stock) continue;
        item.Record.Stock = ForHandhelds;
        counted |= item.Write();
    }
    // True if at least one item was switched to being counted and its record written.
    return counted;
}

std::vector<StockLevel> StockControl::EmptyDaily() {
    const Held held(Guard);
    std::vector<StockLevel> emptied;
    for (auto& [number, entry] : Entry) {
        CPluCursor item;
        if (!item.Read(number) || !item.Record.StockAutoReset) continue;
        // Level 10 with Available 7 becomes 3 and 0. When the open bills close, Consume takes the
        // last 3.
        Move(entry, -entry.Available); // what open bills hold leaves with them: it is none of the next day's
        emptied.push_back(entry);
    }
    if (!emptied.empty()) Store(held);
    return emptied;
}

StockChange StockControl::Book(BillKey bill, uint16_t item, int quantity) {
    const Held held(Guard);
    return Book(held, bill, item, quantity);
}

StockChange StockControl::Book(const Held&, BillKey bill, uint16_t item, int quantity) {
    // The booking is noted before the entry is looked up, so it exists even for an item without a
    // level.
    const auto own = FindBooking(Bookings, bill, item);
    if (own == Bookings.end())
        Bookings.push_back({bill, item, quantity});
    else
        own->Quantity += quantity;

    StockEntry* entry = Find(item);
    if (!entry) return {};
    const bool wasLow = entry->IsLow();
    entry->Available = LevelOf(entry->Available - quantity);
    // A negative quantity gives pieces back and raises Available.
    HasNews |= quantity < 0;
    return {.IsLow = entry->IsLow(), .WasLow = wasLow};
}

// Also before anything is counted: else the first levels from a server would lack all that was sold until then.
bool StockControl::Release(const Held&, BillKey bill) {
    // The test also gives the pieces back as it goes. That works because it runs exactly once for
    // each booking.
    std::erase_if(Bookings, [&](const Booking& booking) {
        if (!(booking.Bill == bill)) return false;
        if (StockEntry* entry = Find(booking.Item)) entry->Available = LevelOf(entry->Available + booking.Quantity);
        return true;
    });
    // Tells whether any item is counted at all, not whether the bill held something.
    return !Entry.empty();
}

bool StockControl::ReleaseTrack(BillKey bill) {
    const Held held(Guard);
    if (!Release(held, bill)) return false;
    SystemData_NextSequence();
    return true;
}

int StockControl::HeldNow(const Booking& before) const {
    const auto now = FindBooking(Bookings, before.Bill, before.Item);
    return now == Bookings.end() ? 0 : now->Quantity;
}

// What is taken back with the same order is free for it, whether the kitchen had it or not.
int StockControl::NewPiecesOf(BillKey key, const TrackRecord& bill, uint16_t item) const {
    const Held held(Guard);
    // Starts with all that the bill holds of the item; the loop takes off what its booked rows
    // still need, and the rest was taken back. Say it held 5, a booked row now needs 3 and a new
    // row has 4: back is 2, added is 4, and 2 are new. The result is negative if more came back
    // than was added.
    int back = HeldNow({key, item, 0}), added = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (row.Item != item || !IsCounted(row)) continue;
        const int more = row.StockBooked ? AddedPieces(row) : row.Quantity;
        if (row.StockBooked && IsHeld(bill, row)) back -= Row_Pieces(row) - more;
        added += more;
    }
    return added - std::max(back, 0);
}

void StockControl::TellOthers() {
    const Held held(Guard);
    HasNews = true;
}

bool StockControl::TakeNews() {
    const Held held(Guard);
    // Read and cleared in one step under the lock, so no news that comes in between gets lost.
    return std::exchange(HasNews, false);
}

void StockControl::Move(StockEntry& entry, int quantity) {
    // Both figures move by the same quantity, so what bills hold, their difference, stays the same
    // unless a limit is reached.
    entry.Level = LevelOf(entry.Level + quantity);
    entry.Available = LevelOf(entry.Available + quantity);
    Changed = true;
}

// Of what the bill holds.
void StockControl::LetGo(StockEntry& entry, BillKey bill, int quantity) {
    const auto own = FindBooking(Bookings, bill, entry.Item);
    if (own == Bookings.end()) return;
    // No more than the bill's own booking is freed, so the holds of other bills stay.
    const int held = std::min(quantity, own->Quantity);
    entry.Available = LevelOf(entry.Available + held);
    own->Quantity -= held;
    if (own->Quantity == 0) Bookings.erase(own);
}

// It leaves the stock, whether the bill held it or not. True: the item is low now.
bool StockControl::Consume(const Held&, BillKey bill, uint16_t item, int quantity) {
    StockEntry* entry = Find(item);
    if (!entry) return false;
    // The hold is freed first, else the pieces would leave Available twice. With Level 10,
    // Available 7 and 3 held by this bill, selling them gives 10 and 10, then 7 and 7. Had the
    // bill held none, it would end at 7 and 4.
    LetGo(*entry, bill, quantity);
    Move(*entry, -quantity);
    return entry->Level <= entry->Threshold;
}

bool StockControl::CheckTrack(TrackRecord& bill) const {
    const Held held(Guard);
    std::map<uint16_t, int> wanted;
    for (TrackRow& row : Rows(bill)) {
        if (!IsCounted(row)) continue;
        const bool isHeld = row.Sent || row.Saved;           // also a dish that waits for its course
        if (row.Marked) wanted[row.Item] -= Row_Pieces(row); // taken back: free for what is new
        // Only rows that are neither sent nor saved ask for stock, and only for the pieces above
        // RoundQuantity.
        if (row.Marked || isHeld || row.Quantity < row.RoundQuantity) continue;
        // This mark stays on the row even if the answer is false.
        row.StockBooked = 1;
        wanted[row.Item] += row.Quantity - row.RoundQuantity;
    }
    return std::ranges::all_of(wanted, [&](const auto& want) {
        const auto entry = Entry.find(want.first);
        // Wants are summed by item first, so 2 marked pieces and 3 new ones ask for just 1. A
        // shortage matters only for an item with StockLock.
        if (want.second <= 0 || entry == Entry.end() || entry->second.Available >= want.second) return true;
        CPluCursor item;
        return !item.Read(want.first) || !item.Record.StockLock;
    });
}

// Refunds of the order log whose items come back. True: the log had some.
bool StockControl::TakeEvents(const Held&, TrackRecord& bill) {
    bool moved = false;
    for (OrderEvent& event : std::span(bill.Events, bill.EventCount)) {
        if (event.IsRound || event.RefundReason == 0 || event.StockBooked) continue;
        // Marked before anything moves, and also if nothing does, so an event is taken into
        // account once however often the bill is applied.
        event.StockBooked = 1;
        if (!event.MovesStock) continue;
        // The cast reads the quantity with its sign: 65534 becomes -2, and the minus puts 2 pieces
        // back.
        if (StockEntry* entry = Find(event.Item)) Move(*entry, -static_cast<int16_t>(event.Quantity));
        moved = true;
    }
    return moved;
}

bool StockControl::ApplyTrack(TrackRecord& bill, bool releaseFirst, std::span<const TrackRow> others) {
    const Held held(Guard);
    const BillKey key = StockKey(bill);
    std::vector<Booking> before;
    // Copied before the release, as the comparison further down needs what the bill held until
    // now.
    std::ranges::copy_if(Bookings, std::back_inserter(before), [&](const Booking& own) { return own.Bill == key; });
    // The rows are booked with all their pieces, so an old hold that stayed would count twice. If
    // no item is counted, it ends here, with the old bookings gone.
    if (releaseFirst && !Release(held, key)) return false;
    bool low = false;
    for (const std::span<const TrackRow> rows : {std::span<const TrackRow>(Rows(bill)), others}) {
        for (const TrackRow& row : rows)
            if (const int pieces = PiecesHeldHere(bill, row)) low |= Book(held, key, row.Item, pieces).IsLow;
    }
    // If the bill now holds less of an item than before, others may sell it again.
    HasNews |= std::ranges::any_of(before, [&](const Booking& was) { return HeldNow(was) < was.Quantity; });
    const bool moved = TakeEvents(held, bill);
    if (Changed) Store(held);
    if (low || moved) SystemData_NextSequence();
    return true;
}

bool StockControl::ApplyClosedTrack(const TrackRecord& bill, bool again) {
    const Held held(Guard);
    // For a bill that is handed in again: its pieces must not leave the stock a second time.
    if (again && Taken.Has(bill)) return false;
    const Buffer before = Image(held);
    const BillKey key = StockKey(bill);
    const bool refunded = bill.ReasonIndex != 0 || bill.Reopened;
    if (refunded) {
        // A refund frees what is still held under this key, whether or not its reason lets the
        // items return.
        Release(held, key);
        if (!bill.Reopened && !ReturnsStock(bill.ReasonIndex)) return true;
    }
    bool changed = false;
    for (const TrackRow& row : Rows(bill)) {
        if (!IsCounted(row)) continue;
        StockEntry* entry = Find(row.Item);
        if (!refunded && !bill.Training) {
            changed |= Consume(held, key, row.Item, Row_Pieces(row));
        } else if (entry && bill.Training) { // nobody got it
            // Practice frees its hold but leaves the level alone.
            LetGo(*entry, key, Row_Pieces(row));
            changed = HasNews = true;
        } else if (entry && (bill.Reopened || !Row_IsPortion(row))) { // the others go on drinking an open bottle
            Move(*entry, Row_Pieces(row));
            changed = true;
        }
    }
    // Bookings don't show in the image, so a bill that only freed its hold is neither noted in
    // Taken nor written.
    if (Image(held) != before) {
        Taken.Add(bill, before);
        Store(held);
    }
    if (changed) SystemData_NextSequence();
    return changed;
}

bool StockControl::TakeSold(std::span<const SoldStock> sold, uint32_t mark) {
    const Held held(Guard);
    // The mark shows that these sales are already in the levels, so a repeated call only writes
    // the file and moves nothing.
    if (Taken.Has(mark)) return Entry.empty() || Store(held); // the disk may have been full
    const Buffer before = Image(held);
    for (const SoldStock& one : sold)
        if (StockEntry* entry = Find(one.Item)) Move(*entry, -one.Quantity);
    // If no level changed, for instance because none of the items is counted, the mark isn't
    // noted.
    if (Image(held) == before) return true;
    Taken.Add(mark, before);
    SystemData_NextSequence();
    return Store(held);
}
