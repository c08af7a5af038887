/*
 * Changes the names of two groups under a StoreUndo and checks that they last only if Keep was
 * called, whether the object just ends or the power fails in between. After a cut
 * FinishInterrupted has to run before the shop starts on the store.
 */
#include "data/store/StoreUndo.h"

#include "DiskModel.h"
#include "Files.h"
#include "Shop.h"
#include "core/store/PageStore.h"
#include "data/records/Groups.h"
#include "data/store/StoreImage.h"

namespace {

// A set folds equal names into one, so a store with one old and one new group gives two names and
// matches neither state.
std::set<Stringx> GroupNames() {
    std::set<Stringx> names;
    for (const auto& group : Table<GroupRecord>()) names.insert(Text(group.Record.Name));
    return names;
}

void NameGroups(Shop& shop, const char* name) {
    for (uint16_t n = 1; n <= 2; n++) shop.Put<GroupRecord>(n, name);
}

TEST(StoreUndo, APowerCutTakesAllChangesBackUntilTheyAreKept) {
    const Path list = "\\Flash Disk\\known.csv";
    const std::set<Stringx> old{"old"}, renewed{"new"};
    Shop shop;
    NameGroups(shop, "old");
    // Closed and opened again so that the store's file is opened with the disk model in place.
    PageStore_CloseMainLocked();
    DiskModel disk;
    ASSERT_TRUE(PageStore_Open(MainStore));
    {
        StoreUndo undo;
        ASSERT_TRUE(undo);
        NameGroups(shop, "new");
        ASSERT_TRUE(undo.Keep(list, "known"));
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        PageStore_SetupAll();
        StoreUndo::FinishInterrupted();
        Shop::Start();
        const std::set<Stringx> names = GroupNames();
        // Once Keep has been acknowledged the old names are no longer allowed. The list file must
        // change together with them.
        EXPECT_TRUE(names == renewed || (names == old && disk.Acknowledged() == 0));
        EXPECT_EQ(FileText(list) == "known", names == renewed);
    });
}

TEST(StoreUndo, WhatIsNotKeptIsTakenBackAtOnce) {
    Shop shop;
    NameGroups(shop, "old");
    {
        const StoreUndo undo;
        NameGroups(shop, "new");
    }
    EXPECT_EQ(GroupNames(), std::set<Stringx>{"old"});
    Shop::Start();
    EXPECT_FALSE(StoreUndo::FinishInterrupted());
    EXPECT_EQ(GroupNames(), std::set<Stringx>{"old"});
}

// The server's thread stores a client's sheet while its till makes a backup, or reads another store.
TEST(StoreUndo, LeavesTheStoreShutForWhoNeedsItAsItIs) {
    Shop shop;
    std::atomic<bool> isRead = false;
    // Declared outside the block, so that the store is released before the threads are joined.
    // Inside it, the join would wait for threads that wait for the store.
    std::jthread server, reader;
    {
        const ShutStore shut;
        server = std::jthread([] { StoreUndo().Keep(); });
        reader = std::jthread([&] {
            uint8_t first;
            isRead = PageStore_Read(MainStore, 0, 0, {&first, 1});
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_FALSE(isRead);
    }
    reader.join();
    EXPECT_TRUE(isRead);
}

} // namespace
