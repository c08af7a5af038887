// Which terminal and which waiter works on which open bill. The server has such a list, and every till a copy of it.
#pragma once

#include "bill/BillDesk.h"

#include <vector>

struct [[gnu::packed]] TrackLockEntry { // as the tills tell one another
    char Letter; // who asked first: 'G' a till's own screen, 'n', 'c', 'C', 's' a handheld, 'P' this till for itself
    uint8_t Terminal;
    uint8_t IsHeld;
    uint8_t Kind;
    uint16_t Number; // of the whole table, also for a part of its bill
    uint16_t Waiter;
    uint16_t Day : 5, Month : 4, Year : 6, : 1; // since when there is an entry
    uint32_t Clock : 24;                        // seconds, minutes and hours of that, as the till's clock packs them
    uint8_t Unused13;
    uint16_t Hour : 5, Minute : 6, : 1; // of the last lock
    uint16_t ByHandheld : 1;
    uint16_t IsPlace : 1; // of a waiter who is signed on there: his counter sales come and go
    uint16_t : 2;
    std::array<uint8_t, 6> Node;
    uint8_t Unused22;
    uint16_t Link; // as the owner of its bill
};
static_assert(sizeof(TrackLockEntry) == 25 && alignof(TrackLockEntry) == 1);

BillKey WholeTable(BillKey); // of a part of a split bill; any other stands for itself

class TrackLockList {
public:
    void Take(BillKey, const Holder&);
    void TakePlace(BillKey, const Holder&);  // where a waiter signs on
    void Release(BillKey);                   // its entry stays, free
    void Remove(BillKey);                    // number 0: all of the kind
    const TrackLockEntry* Of(BillKey) const; // null: nobody has opened it yet
    bool IsHeld(BillKey bill) const {
        const TrackLockEntry* entry = Of(bill);
        return entry && entry->IsHeld;
    }
    std::span<const TrackLockEntry> All() const { return Entries; }
    void Put(const TrackLockEntry&); // as the server has it
    void SetLink(BillKey, uint16_t owner);
    void Clear() { Entries.clear(); }

    // The waiter who keeps the asking one from this bill, 0: nobody. For a number beyond the tables: whether the asking
    // waiter works on any bill, if he is one person.
    uint16_t HolderAgainst(BillKey, const Holder& asking) const;

private:
    std::vector<TrackLockEntry> Entries; // by kind and number
};

inline TrackLockList TableLocks; // as this till knows them
