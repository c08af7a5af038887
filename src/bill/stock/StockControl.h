// What is left of the items whose stock is counted, and what open bills hold of it. The levels are stored; what the
// bills hold is found out anew at each start.
#pragma once

#include "bill/BillDesk.h"
#include "bill/stock/TakenBills.h"
#include "core/Stringx.h"
#include "core/sync/Sync.h"
#include "data/items/StockLevel.h"

#include <map>
#include <vector>

BillKey StockKey(const TrackRecord&); // under which a bill holds stock: linked tables together, counter sales by waiter

struct StockChange {
    bool IsLow = false, WasLow = false;
    explicit operator bool() const { return IsLow || WasLow; } // others must hear of it
};

// Screens and the threads of the network use it side by side.
class StockControl {
public:
    bool Load(const Path& file = {});   // empty: the same as before, at first that of the shop
    bool Reload(const Path& file = {}); // and finds out what open bills hold
    bool Save();
    bool SaveChanges(); // false: a full disk still lacks some
    bool SaveZeroLevels();

    StockEntry GetLevel(uint16_t item) const; // all 0: not counted
    std::vector<StockEntry> Entries() const;  // by item
    std::vector<StockEntry> UnderStock() const;
    std::vector<StockEntry> SoldOut() const; // low ones that handhelds show

    void SetEntry(const StockLevel&); // bills go on holding what they hold
    // The same on the disk; false: all is as it was. More than there are by now, where that is given.
    bool StoreEntry(StockLevel, std::optional<int> more = {});
    void PutEntry(const StockLevel&); // all of it is available
    void PutFullEntry(const StockEntry&);
    void FollowServer(const StockEntry&);         // which doesn't know yet what is in hand here
    bool PutEntries(std::span<const StockLevel>); // true: items are counted from now on that weren't

    std::vector<StockLevel> EmptyDaily(); // what is made anew each day; gives the new levels

    StockChange Book(BillKey, uint16_t item, int quantity);
    bool ReleaseTrack(BillKey); // false: nothing is counted
    void TellOthers();          // of a sale that no server was asked to close
    bool TakeNews();            // whether that is due, or a bill has let go of a piece since

    bool CheckTrack(TrackRecord&) const; // whether there is enough for what is new on the bill
    int NewPiecesOf(BillKey, const TrackRecord&, uint16_t item) const; // beyond those that it holds
    // Others: rows of another bill that are held under the same key.
    bool ApplyTrack(TrackRecord&, bool releaseFirst, std::span<const TrackRow> others = {});
    // True: others must hear of it. Again: the last run may have taken it already.
    bool ApplyClosedTrack(const TrackRecord&, bool again = false);
    bool TakeSold(std::span<const SoldStock>, uint32_t mark); // once for each mark, however often it is tried

private:
    struct Booking {
        BillKey Bill;
        uint16_t Item;
        int Quantity;
    };

    StockEntry* Find(uint16_t item);
    void Set(const Held&, const StockLevel&);
    bool Read(const Held&, const Path& file);
    Buffer Image(const Held&) const; // what the file holds
    bool Store(const Held&);
    void BookOpenTracks(const Held&);
    StockChange Book(const Held&, BillKey, uint16_t item, int quantity);
    bool Release(const Held&, BillKey);
    void LetGo(StockEntry&, BillKey, int quantity);
    bool Consume(const Held&, BillKey, uint16_t item, int quantity);
    bool TakeEvents(const Held&, TrackRecord&);
    void Move(StockEntry&, int quantity);
    int HeldNow(const Booking& before) const;

    mutable Lock Guard; // before that of the bills, and that of the items
    std::map<uint16_t, StockEntry> Entry;
    std::vector<Booking> Bookings;
    Path File;
    TakenBills Taken;
    bool Changed = false, HasNews = false;
};

StockControl& Stock(); // of the shop

// How many of an item the till still sells. Others that are sold with it are taken into account.
int StockControl_LeftToSell(uint16_t item, std::span<const uint16_t> others = {});
inline StockEntry StockControl_GetLevel(uint16_t item) { return Stock().GetLevel(item); }
StockChange StockControl_Book(const TrackRecord&, uint16_t item, int quantity); // for what is in hand
