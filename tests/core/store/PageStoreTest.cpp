#include "core/store/PageStore.h"
#include "DiskModel.h"
#include "core/file/File.h"
#include "core/store/TableRecord.h"

#include <gtest/gtest.h>

#include <future>

namespace {

const Path StoreFile = "\\Flash Disk\\Main.FLS";

void Create(const Path& file, size_t pages, uint8_t fill = 0xFF) {
    ASSERT_TRUE(File_Replace(file, Buffer(pages * PageSize, fill)));
}

void Start() {
    PageStore_Attach(MainStore, StoreFile);
    ASSERT_TRUE(PageStore_Open(MainStore));
}

uint8_t FirstByte(uint8_t store) {
    uint8_t byte = 0;
    EXPECT_TRUE(PageStore_Read(store, 1, 0, {&byte, 1}));
    return byte;
}

TEST(PageStore, CountsBytesThroughWholePages) {
    const TestRoot root;
    Create(StoreFile, 4);
    Start();
    const uint8_t bytes[] = {1, 2, 3, 4, 5, 6};
    EXPECT_TRUE(PageStore_Write(MainStoreOfServer, 3, 100, bytes));
    const auto file = File_Read(StoreFile);
    EXPECT_TRUE(std::equal(std::begin(bytes), std::end(bytes), file->begin() + 1684));
    uint8_t beyond;
    EXPECT_FALSE(PageStore_Read(MainStore, 4, 0, {&beyond, 1}));
}

TEST(PageStore, ReadersWaitWhileTheMainFileIsReplaced) {
    const TestRoot root;
    Create(StoreFile, 2, 'a');
    Start();
    EXPECT_TRUE(PageStore_Close(MainStoreOfHandhelds)); // closes nothing for the others
    EXPECT_EQ(FirstByte(MainStore), 'a');

    EXPECT_TRUE(PageStore_CloseMainLocked());
    auto reader = std::async(std::launch::async, [] { return FirstByte(MainStoreOfBills); });
    Create(StoreFile, 2, 'b');
    EXPECT_TRUE(PageStore_Open(MainStore));
    EXPECT_EQ(reader.get(), 'b');

    PageStore_CloseMainLocked();
    File_Delete(StoreFile);
    auto late = std::async(std::launch::async, [] {
        uint8_t byte;
        return PageStore_Read(MainStore, 1, 0, {&byte, 1});
    });
    EXPECT_FALSE(PageStore_Open(MainStore));
    EXPECT_FALSE(late.get());
}

TEST(PageStore, TheJournalBelongsToWhoHasItOpen) {
    const TestRoot root;
    Create(StoreFile, 2, 'a');
    PageStore_Attach(JournalStore, "\\Flash Disk\\Missing.FLS");
    EXPECT_FALSE(PageStore_Open(JournalStore));
    PageStore_Attach(JournalStore, StoreFile);
    EXPECT_TRUE(PageStore_Open(JournalStore));
    std::atomic isFree = false;
    auto other = std::async(std::launch::async, [&] { return PageStore_Open(JournalStore) && isFree; });
    isFree = true;
    EXPECT_TRUE(PageStore_Close(JournalStore));
    EXPECT_TRUE(other.get());
    EXPECT_TRUE(PageStore_Close(JournalStore));
}

using Record = std::array<uint8_t, 100>;
constexpr uint16_t RecordCount = 6; // on two pages

Record RecordOf(int round) {
    Record record;
    record.fill(static_cast<uint8_t>(round));
    return record;
}

int RoundOf(uint16_t n) { // 0: no valid record
    Record record;
    return TableRec_Read(1, n, record) ? record[0] : 0;
}

TEST(PageStore, BatchesAreReadBeforeTheyAreOnTheDisk) {
    const TestRoot root;
    Create(StoreFile, 4);
    Start();
    {
        StoreBatch batch;
        for (uint16_t n = 1; n <= RecordCount; n++) {
            Record record = RecordOf(n);
            EXPECT_TRUE(TableRec_Write(1, n, record));
            EXPECT_EQ(RoundOf(n), n);
        }
        EXPECT_EQ((*File_Read(StoreFile))[PageSize], 0xFF);
        EXPECT_TRUE(batch.Commit());
    }
    EXPECT_EQ((*File_Read(StoreFile))[PageSize], 1);
}

TEST(PageStore, RecordsOutliveAPowerCut) {
    const TestRoot root;
    Create(StoreFile, 4);
    DiskModel disk;
    Start();
    for (int round = 1; round <= 3; round++) {
        StoreBatch batch;
        for (uint16_t n = 1; n <= RecordCount; n++) {
            Record record = RecordOf(round);
            ASSERT_TRUE(TableRec_Write(1, n, record));
        }
        ASSERT_TRUE(batch.Commit());
        disk.Acknowledge();
    }
    int cuts = 0;
    disk.EachCut([&] {
        Start();
        const int round = RoundOf(1);
        EXPECT_GE(round, disk.Acknowledged());
        for (uint16_t n = 2; n <= RecordCount; n++) EXPECT_EQ(RoundOf(n), round);
        cuts++;
    });
    EXPECT_GT(cuts, 20);
}

// So much that the file beside the store is used from its front again.
TEST(PageStore, ManyWritesOutliveAPowerCut) {
    const TestRoot root;
    Create(StoreFile, 60);
    DiskModel disk;
    Start();
    Record early = RecordOf(77);
    ASSERT_TRUE(TableRec_Write(59, 1, early));
    Buffer block(15'000);
    for (uint8_t round = 1; round <= 12; round++) {
        std::fill(block.begin(), block.end(), round);
        ASSERT_TRUE(PageStore_Write(MainStore, 1, 0, block));
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        Start();
        ASSERT_TRUE(PageStore_Read(MainStore, 1, 0, block));
        EXPECT_TRUE(std::all_of(block.begin(), block.end(), [&](uint8_t byte) { return byte == block[0]; }));
        EXPECT_GE(block[0] == 0xFF ? 0 : block[0], disk.Acknowledged());
        EXPECT_TRUE(disk.Acknowledged() == 0 || TableRec_Read(59, 1, early));
    });
}

} // namespace
