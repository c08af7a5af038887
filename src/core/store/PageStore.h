// Page stores: files that are images of a flash memory, pages of 528 bytes of which 512 hold data.
// The main store outlives a power cut: what is written to it is old or new afterwards, never torn.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

constexpr size_t PageSize = 528, PageData = 512;

enum Store : uint8_t {
    MainStore,
    JournalStore, // one user at a time has it open; the same holds for the grand totals
    ExportStore,
    ImportStore,
    JournalReader, // a journal that is looked at
    GrandTotalStore,
    ReportFolder, // only its path is used
    ReportBackup,
    MainStoreOfBills, // these three are the main store too: for the bill queue, the server and the handhelds
    MainStoreOfServer,
    MainStoreOfHandhelds,
    BackupStore,
    StoreCount
};

// Finds the stores in the data folders. False: the main store is missing or cannot be opened.
bool PageStore_SetupAll();

void PageStore_Attach(uint8_t store, const Path& file); // closes what was open there
Path PageStore_Path(uint8_t store);
bool PageStore_Open(uint8_t store, bool writeThrough = true);
bool PageStore_OpenReadOnly(uint8_t store);
bool PageStore_Close(uint8_t store);

// Closing the main store shuts a gate: whoever reads or writes it waits until it is open again, perhaps with another
// file in its place. Its other numbers only look through the gate: closing them does nothing.
bool PageStore_CloseMainLocked();

bool PageStore_Read(uint8_t store, uint16_t page, uint32_t offset, Room);
bool PageStore_Write(uint8_t store, uint16_t page, uint32_t offset, Bytes); // main store: on the disk when it returns
bool PageStore_Flush(uint8_t store);

// While one lives, this thread's writes to the main store wait for one common flush. Commit tells whether all of them
// reached the disk; within another batch that one's Commit does.
class StoreBatch {
public:
    StoreBatch();
    ~StoreBatch();
    StoreBatch(const StoreBatch&) = delete;
    StoreBatch& operator=(const StoreBatch&) = delete;
    bool Commit();
    static bool IsNested(); // another one lives around the innermost
};
