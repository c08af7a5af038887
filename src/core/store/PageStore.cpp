#include "core/store/PageStore.h"

#include "core/Hooks.h"
#include "core/file/DataFolders.h"
#include "core/store/SlotMap.h"
#include "core/store/WriteLog.h"
#include "core/sync/Sync.h"

#include <condition_variable>
#include <semaphore>

namespace {

thread_local int OpenBatches = 0;
constexpr size_t MostWaiting = WriteLog::Size / 4;

bool IsMain(uint8_t store) {
    return store == MainStore || (store >= MainStoreOfBills && store <= MainStoreOfHandhelds);
}

// One open file behind one gate, whatever number the store is called by.
class MainFile {
public:
    bool Open(const Path&);
    bool IsOpen();
    bool Close();
    bool Read(int64_t at, Room);
    bool Write(int64_t at, Bytes);
    bool Commit();

private:
    // Proof of being inside. While the gate is shut, one waits before it.
    class Entered : public std::unique_lock<Lock> {
    public:
        explicit Entered(MainFile& file) : unique_lock(file.Guard) {
            file.Opened.wait(*this, [&] { return !file.IsShut; });
        }
    };
    bool Repeat(std::span<const StoreWrite>);
    bool Keep(const std::unique_lock<Lock>&);

    Lock Guard;
    std::condition_variable Opened;
    bool IsShut = false;
    _CFile File;
    WriteLog Log;
    std::vector<StoreWrite> Waiting; // of batches, not on the disk yet
    size_t WaitingBytes = 0;
};

bool MainFile::Repeat(std::span<const StoreWrite> writes) {
    return std::all_of(writes.begin(), writes.end(),
                       [this](const StoreWrite& write) { return File.Seek(write.At) && File.Write(write.Data); });
}

bool MainFile::Open(const Path& path) {
    const std::unique_lock entered(Guard);
    if (!File.IsOpen() && File.Open(path, ShareRead | ShareWrite)) {
        const auto writes = Log.Open(path + ".log");
        if (!writes || !Repeat(*writes) || !File.Flush()) File.Close();
    }
    IsShut = false; // also after a failure, which those who wait then meet
    Opened.notify_all();
    return File.IsOpen();
}

bool MainFile::IsOpen() {
    const std::unique_lock entered(Guard);
    return File.IsOpen();
}

bool MainFile::Close() {
    const std::unique_lock entered(Guard);
    IsShut = true;
    if (!File.IsOpen()) return true;
    const bool kept = Keep(entered) && File.Flush() && Log.Close();
    return File.Close() && kept;
}

bool MainFile::Read(int64_t at, Room room) {
    const Entered entered(*this);
    if (!File.Seek(at) || !File.ReadExact(room)) return false;
    const int64_t end = at + static_cast<int64_t>(room.size());
    for (const StoreWrite& write : Waiting) {
        const int64_t from = std::max<int64_t>(at, write.At);
        const int64_t to = std::min<int64_t>(end, write.At + static_cast<int64_t>(write.Data.size()));
        if (from < to) std::copy_n(write.Data.begin() + (from - write.At), to - from, room.begin() + (from - at));
    }
    return true;
}

bool MainFile::Write(int64_t at, Bytes bytes) {
    const Entered entered(*this);
    StoreChanged();
    bool kept = File.IsOpen();
    for (; !bytes.empty() && kept; at += MostWaiting) {
        const Bytes piece = bytes.first(std::min(bytes.size(), MostWaiting));
        Waiting.push_back({static_cast<uint32_t>(at), Buffer(piece.begin(), piece.end())});
        WaitingBytes += piece.size();
        bytes = bytes.subspan(piece.size());
        if (OpenBatches == 0 || WaitingBytes >= MostWaiting) kept = Keep(entered);
    }
    return kept;
}

bool MainFile::Commit() {
    const Entered entered(*this);
    return Keep(entered);
}

// Brings what waits to the disk, then into the store.
bool MainFile::Keep(const std::unique_lock<Lock>&) {
    const std::vector<StoreWrite> writes = std::exchange(Waiting, {});
    WaitingBytes = 0;
    if (writes.empty()) return true;
    if (!File.IsOpen()) return false;
    if (!Log.HasRoomFor(writes)) {
        if (!File.Flush()) return false;
        Log.Restart();
    }
    return Log.Add(writes) && Repeat(writes);
}

MainFile TheMainFile;

// Any other store.
struct StoreFile {
    Path Name;
    _CFile File;
    std::binary_semaphore Free{1}; // of those that belong to who has them open
    bool IsTaken = false;
};
StoreFile Files[StoreCount];

StoreFile& FileOf(uint8_t store) { return Files[IsMain(store) ? static_cast<uint8_t>(MainStore) : store]; }

bool HasOwner(uint8_t store) { return store == JournalStore || store == GrandTotalStore; }

bool OpenFile(uint8_t store, int flags) {
    StoreFile& file = Files[store];
    if (HasOwner(store)) file.Free.acquire();
    const bool open = file.File.Open(file.Name, flags);
    file.IsTaken = HasOwner(store) && open;
    if (HasOwner(store) && !open) file.Free.release();
    return open;
}

int64_t PlaceOf(uint16_t page, uint32_t offset) { return int64_t(page) * PageSize + offset; }

} // namespace

bool PageStore_SetupAll() {
    const auto attach = [](uint8_t store, DataFolders folder, const char* name) {
        PageStore_Attach(store, DataFolder(folder) + "\\" + name);
    };
    attach(MainStore, DataFolders::Database, "Flash_Int.FLS");
    attach(BackupStore, DataFolders::Database, "Flash_BKP.bkp");
    attach(JournalStore, DataFolders::Journal, "EJ.FLS");
    attach(ExportStore, DataFolders::Export, "Flash_Exp.FLS");
    attach(ImportStore, DataFolders::Import, "Flash_Imp.FLS");
    attach(ReportBackup, DataFolders::Export, "BK_Report.bin");
    PageStore_OpenReadOnly(BackupStore);
    return PageStore_Open(MainStore) || PageStore_Open(MainStore);
}

void PageStore_Attach(uint8_t store, const Path& file) {
    if (IsMain(store) ? TheMainFile.IsOpen() : Files[store].File.IsOpen()) PageStore_Close(store);
    FileOf(store).Name = file;
}

Path PageStore_Path(uint8_t store) { return FileOf(store).Name; }

bool PageStore_Open(uint8_t store, bool writeThrough) {
    if (store == MainStore) return TheMainFile.Open(PageStore_Path(store));
    return IsMain(store) || OpenFile(store, ShareAll | (writeThrough ? WriteThrough : 0));
}

bool PageStore_OpenReadOnly(uint8_t store) {
    return IsMain(store) ? PageStore_Open(store) : OpenFile(store, ShareAll | ReadOnly);
}

bool PageStore_Close(uint8_t store) {
    if (store == MainStore) return TheMainFile.Close();
    if (IsMain(store)) return true;
    StoreFile& file = Files[store];
    const bool closed = file.File.Close();
    if (std::exchange(file.IsTaken, false)) file.Free.release();
    return closed;
}

bool PageStore_CloseMainLocked() { return PageStore_Close(MainStore); }

bool PageStore_Read(uint8_t store, uint16_t page, uint32_t offset, Room room) {
    if (IsMain(store)) return TheMainFile.Read(PlaceOf(page, offset), room);
    _CFile& file = Files[store].File;
    return file.Seek(PlaceOf(page, offset)) && file.ReadExact(room);
}

bool PageStore_Write(uint8_t store, uint16_t page, uint32_t offset, Bytes bytes) {
    if (IsMain(store)) return TheMainFile.Write(PlaceOf(page, offset), bytes);
    _CFile& file = Files[store].File;
    return file.Seek(PlaceOf(page, offset)) && file.Write(bytes);
}

bool PageStore_Flush(uint8_t store) { return IsMain(store) ? TheMainFile.Commit() : Files[store].File.Flush(); }

StoreBatch::StoreBatch() { OpenBatches++; }

StoreBatch::~StoreBatch() {
    if (OpenBatches == 1) SlotMap_EndBatch();
    if (--OpenBatches == 0) TheMainFile.Commit();
}

bool StoreBatch::Commit() { return IsNested() || TheMainFile.Commit(); }
bool StoreBatch::IsNested() { return OpenBatches > 1; }
