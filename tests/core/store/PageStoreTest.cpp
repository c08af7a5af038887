/*
 * Tests the page store and what is built on it: table records, batches and slot chains. Most tests
 * create the store's file in a test root, attach and open it with Start, and then write through
 * the store and compare with the file or with a second reading. The tests of power cuts record the
 * writes in a DiskModel, replay the disk as it was at each cut, and call Start again as a
 * restarted till would. What had been acknowledged before a cut must be there afterwards.
 */
#include "core/store/PageStore.h"
#include "DiskModel.h"
#include "SmallDisk.h"
#include "core/Hooks.h"
#include "core/file/File.h"
#include "core/store/SlotMap.h"
#include "core/store/TableRecord.h"

#include <gtest/gtest.h>

#include <future>

namespace {

const Path StoreFile = "\\Flash Disk\\Main.FLS";

void Create(const Path& file, size_t pages, uint8_t fill = 0xFF) {
    ASSERT_TRUE(File_Replace(file, Buffer(pages * PageSize, fill)));
}

// Also serves as the restart after a cut: attaching and opening anew must bring the file into a
// valid state before anything is read.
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
    // Pages count from 0 and follow each other without gaps: page 3 begins at 3 * 528 = 1584, and
    // 100 bytes further is 1684. The server's store number writes to the same file as MainStore.
    EXPECT_TRUE(std::equal(std::begin(bytes), std::end(bytes), file->begin() + 1684));
    uint8_t beyond;
    // Four pages are numbered 0 to 3, so page 4 is already outside.
    EXPECT_FALSE(PageStore_Read(MainStore, 4, 0, {&beyond, 1}));
}

TEST(PageStore, ReadersWaitWhileTheMainFileIsReplaced) {
    const TestRoot root;
    Create(StoreFile, 2, 'a');
    Start();
    EXPECT_TRUE(PageStore_Close(MainStoreOfHandhelds)); // closes nothing for the others
    EXPECT_EQ(FirstByte(MainStore), 'a');

    EXPECT_TRUE(PageStore_CloseMainLocked());
    // Starts while the store is closed. It has to wait for the Open below and then read the new
    // file, not fail or see the old one.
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
    // An Open that fails must wake the waiting readers too; they get false instead of waiting for
    // ever.
    EXPECT_FALSE(PageStore_Open(MainStore));
    EXPECT_FALSE(late.get());
}

TEST(PageStore, TheJournalBelongsToWhoHasItOpen) {
    const TestRoot root;
    Create(StoreFile, 2, 'a');
    PageStore_Attach(JournalStore, "\\Flash Disk\\Missing.FLS");
    EXPECT_FALSE(PageStore_Open(JournalStore));
    PageStore_Attach(JournalStore, StoreFile);
    // The failed Open before must not have left the journal taken.
    EXPECT_TRUE(PageStore_Open(JournalStore));
    std::atomic isFree = false;
    auto other = std::async(std::launch::async, [&] { return PageStore_Open(JournalStore) && isFree; });
    // Raised before Close, so a second Open that returns while it is still false got in while the
    // journal was held.
    isFree = true;
    EXPECT_TRUE(PageStore_Close(JournalStore));
    EXPECT_TRUE(other.get());
    EXPECT_TRUE(PageStore_Close(JournalStore));
}

using Record = std::array<uint8_t, 100>;
// A batch has to span pages, or a cut between two page writes could not show as records of
// different rounds.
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
        // The first byte of page 1, and so of record 1. The file still has its fill although the
        // records already read back as written: an open batch is visible to readers, but not on
        // the disk.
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
        // Called after Commit has succeeded. From here on a cut may no longer lose this round.
        disk.Acknowledge();
    }
    int cuts = 0;
    disk.EachCut([&] {
        Start();
        const int round = RoundOf(1);
        // May be higher than acknowledged, when the cut came after the round was written but
        // before it was acknowledged. The other records must then show that same round, as a batch
        // is kept whole or not at all.
        EXPECT_GE(round, disk.Acknowledged());
        for (uint16_t n = 2; n <= RecordCount; n++) EXPECT_EQ(RoundOf(n), round);
        cuts++;
    });
    // Makes sure that the checks above ran, as they would pass unseen without a single cut.
    EXPECT_GT(cuts, 20);
}

TEST(PageStore, NoFlippedBitPassesForARecord) {
    const TestRoot root;
    Create(StoreFile, 4);
    Start();
    Record stored = RecordOf(7), neighbour = RecordOf(8);
    ASSERT_TRUE(TableRec_Write(1, 1, stored) && TableRec_Write(1, 2, neighbour));
    for (uint32_t at = 0; at < stored.size(); at++) {
        Record damaged = stored;
        // Flips one bit per byte, a different one each time: for byte 10 it is 10 % 8 = 2, so the
        // mask is 4.
        damaged[at] ^= 1 << at % 8;
        ASSERT_TRUE(PageStore_Write(MainStore, 1, 0, damaged));
        EXPECT_EQ(RoundOf(1), 0) << at;
        // The neighbour lies on the same page and must not suffer from the damaged record.
        EXPECT_EQ(RoundOf(2), 8);
    }
}

// As a full disk does, or a card that is pulled out: at any byte of the write.
TEST(PageStore, ADiskThatGivesUpLeavesTheOldOrTheNewRecord) {
    // Twenty limits, from 0 to 247 bytes: some end within the record's 100 bytes, others in what
    // is written beyond them.
    for (int64_t room = 0; room < 260; room += 13) {
        const TestRoot root;
        Create(StoreFile, 4);
        Start();
        Record old = RecordOf(1), next = RecordOf(2);
        ASSERT_TRUE(TableRec_Write(1, 1, old));
        bool isKept = false;
        {
            const SmallDisk disk(room);
            isKept = TableRec_Write(1, 1, next);
            // Closed while the disk still refuses to write, so that the store cannot finish its
            // work late and Start has to cope with what is there.
            PageStore_Close(MainStore);
        }
        Start();
        // A write that reported success must read as 2. After a failure 1 or 2 will do, but never
        // 0, which would be a broken record.
        EXPECT_GE(RoundOf(1), isKept ? 2 : 1) << room;
        EXPECT_FALSE(isKept && room < std::ssize(next));
    }
}

TEST(SlotChain, KeepsItsHeadWhileSlotsComeAndGo) {
    constexpr uint16_t slotPage = 2, slots = 20;
    const TestRoot root;
    Create(StoreFile, 4);
    Start();
    std::array<uint16_t, PageData / 2> settings{};
    // Words 56 and 57 of this settings record say where the slot pages begin and how many slots
    // there are.
    settings[56] = slotPage;
    settings[57] = slots;
    ASSERT_TRUE(TableRec_Write(1, 1, RoomOf(settings)));
    ASSERT_TRUE(PageStore_Write(MainStore, slotPage, 0, SlotMap_EmptyPages(slots)));
    static uint16_t firstFree;
    firstFree = 1;
    // The head of the free slots is kept in a static variable here, which lambdas can use without
    // a capture. Only EXPECTs may follow until the hooks are restored below, since an ASSERT would
    // leave them replaced for later tests.
    const auto head = std::exchange(SlotHead.Call, [] { return firstFree; });
    const auto setHead = std::exchange(SetSlotHead.Call, [](uint16_t n) { return firstFree = n, true; });

    const uint16_t chain = SlotChain_Store(std::array{Slot{10, 1}, Slot{20, 2}, Slot{30, 3}});
    EXPECT_TRUE(SlotChain_Remove(chain, 0));
    EXPECT_TRUE(SlotChain_Append(chain, {40}));
    // The chain keeps its number though its first slot was removed, so whoever stored that number
    // need not be told.
    EXPECT_EQ(SlotChain_Read(chain), (std::vector<Slot>{{20, 2}, {30, 3}, {40}}));
    EXPECT_EQ(SlotChain_Store(std::vector<Slot>(slots, {1})), 0) << "there is no room";
    EXPECT_TRUE(SlotChain_Free(chain));
    // All 20 slots are free again. This fails if the refused store, the removal or Free had lost a
    // single one.
    EXPECT_NE(SlotChain_Store(std::vector<Slot>(slots, {1})), 0);
    SlotHead.Call = head;
    SetSlotHead.Call = setHead;
}

// So much that the file beside the store is used from its front again.
TEST(PageStore, ManyWritesOutliveAPowerCut) {
    const TestRoot root;
    Create(StoreFile, 60);
    DiskModel disk;
    Start();
    Record early = RecordOf(77);
    ASSERT_TRUE(TableRec_Write(59, 1, early));
    // Takes 29 pages of 528 bytes, pages 1 to 29, so the record on page 59 is never overwritten by
    // it.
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
        // 0xFF is the fill from before the first round and counts as round 0.
        EXPECT_GE(block[0] == 0xFF ? 0 : block[0], disk.Acknowledged());
        // Before the first acknowledged round the cut may lie ahead of the early record itself;
        // after it, that record must have survived.
        EXPECT_TRUE(disk.Acknowledged() == 0 || TableRec_Read(59, 1, early));
    });
}

} // namespace
