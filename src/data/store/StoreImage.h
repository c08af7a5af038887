// A new main store, made beside the one in use. It takes its place as a whole or not at all.
#pragma once

#include "core/Stringx.h"
#include "core/sync/Sync.h"
#include "data/system/SetupRecord.h"

// While one lives, the main store's file may be read or replaced: whoever wants a record waits, and so does another
// thread that wants one of these. Its owner may neither read a table nor take the lock of one.
class ShutStore {
public:
    ShutStore();
    ~ShutStore() { Open(); }
    ShutStore(const ShutStore&) = delete;
    ShutStore& operator=(const ShutStore&) = delete;

    bool Open();
    bool OpenReplaced(uint16_t slotHead); // another file lies there: the settings in memory become its own

private:
    std::unique_lock<std::recursive_mutex> Only;
    bool IsShut = true;
};

constexpr uint16_t FixedPageCount = 100;

Capacities Capacities_Of(const TableLayout&);
bool Capacities_Fit(const Capacities&); // the pages of their store can be numbered

class StoreImage {
public:
    explicit StoreImage(const Capacities&); // without records; its fixed pages are those of the store in use

    void PutPage(uint16_t page, Bytes); // a fixed one
    void PutSlotPages(Bytes);           // from the first one on, without their spare bytes

    // A record, a key page or a slot. False: number 0, not above the one before it, or above the capacity.
    bool Put(int pair, uint16_t n, Bytes record);
    void Keep(int pair); // as the store in use has it
    void KeepKeypad(uint16_t n);

    // The settings get its layout; they and all tables are in memory afterwards. False: the old store stands.
    bool Commit(SetupRecord settings, uint16_t slotHead);

private:
    void KeepPages(size_t from, size_t to, size_t count);

    ShutStore Gate;
    const TableLayout OldLayout;
    const Buffer Old;
    TableLayout Layout{};
    Buffer Pages;
    Capacities Last{};
};

bool FlashInt_WriteResized(Capacities);                // no table may shrink; the old file stays as "Flash_Int.tmp"
void MainStore_Shrink(const ShutStore&, int64_t from); // a file of that size loses the pages that no table uses

bool Store_KeepsVat(const SetupRecord& next); // else that is noted as the trouble

void BackupStore_Renew(); // as the main store is now
void BackupStore_Drop();  // it is that of another store
