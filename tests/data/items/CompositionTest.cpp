/*
 * Checks how menus and combo menus are stored as chains of slots taken from a shared free chain.
 * Composition_Store writes the parts and, for a combo, a record for each level; Composition_Read
 * must bring the same parts back. Counting the free chain before and after shows whether slots
 * were lost or given back twice. Further tests run out of room, cut the power during a save, and
 * follow the audit entries and the department of a saved menu.
 */
#include "data/items/Composition.h"
#include "DiskModel.h"
#include "Shop.h"
#include "core/store/SlotMap.h"
#include "data/items/DeptCursor.h"
#include "data/table/MasterEdit.h"

#include <gtest/gtest.h>

namespace {

using Parts = std::vector<Component>;
using Slots = std::vector<Slot>;

// Reads the record anew from the table, so a test compares what was stored and not what its own
// cursor still holds.
CPluCursor Item(uint16_t n) {
    CPluCursor item;
    EXPECT_TRUE(item.Read(n));
    return item;
}

CPluCursor NewItem(Shop& shop, uint16_t n, PluType type) {
    shop.Put<PluRecord>(n, "Menu", [&](PluRecord& record) {
        record.Type = type;
        record.GroupIndex = 4;
        record.Prices[0] = 1900;
    });
    return Item(n);
}

// SystemData_GetCode gives the first slot of the free chain, so the length of that chain is the
// number of free slots.
size_t FreeSlots() { return SlotChain_Read(SystemData_GetCode()).size(); }

const Composition ThreeLevels{{{.Name = "Starter", .Course = 1, .Parts = {{1}, {2}}},
                               {.Name = "Bread", .Automatic = true, .Parts = {{3}}},
                               {.Name = "Main", .Course = 2, .Parts = {{4}, {5}}}}};

TEST(Composition, AMenuHasACourseSlotWhereverTheCourseChanges) {
    Shop shop;
    CPluCursor menu = NewItem(shop, 10, PluType::Menu);
    const size_t free = FreeSlots();
    // A part is an item and its course. A course slot comes before the first item of a new course:
    // in the second case one for course 2 covers items 2 and 3, and another for 5 precedes item 4.
    // That makes six slots for four components, and the count must leave the course slots out.
    const std::pair<Parts, Slots> cases[] = {
        {{{1}, {2}}, {{1}, {2}}},
        {{{1}, {2, 2}, {3, 2}, {4, 5}}, {{1}, {2, CourseSlot}, {2}, {3}, {5, CourseSlot}, {4}}},
        {{{1, 3}}, {{3, CourseSlot}, {1}}},
    };
    for (const auto& [parts, slots] : cases) {
        ASSERT_TRUE(Composition_Store(menu, {{{.Parts = parts}}}));
        EXPECT_EQ(SlotChain_Read(Item(10).Record.Links[0]), slots);
        EXPECT_EQ(Composition_Read(Item(10)).Parts(), parts);
        EXPECT_EQ(Menu_CountComponents(10), static_cast<int>(parts.size()));
    }
    EXPECT_FALSE(Composition_Store(menu, {}));
    EXPECT_TRUE(menu.Erase());
    EXPECT_EQ(FreeSlots(), free);
}

TEST(Composition, LevelsKeepTheirRecordsAndCloseUp) {
    Shop shop;
    // Levels take the free records after the combo. With 12 occupied, the three levels of combo 10
    // get 11, 13 and 14.
    shop.Put<PluRecord>(12, "In the way");
    CPluCursor combo = NewItem(shop, 10, PluType::ComboMenu);
    const size_t free = FreeSlots();
    ASSERT_TRUE(Composition_Store(combo, ThreeLevels));
    Composition read = Composition_Read(Item(10));
    ASSERT_EQ(read.Levels.size(), 3u);
    EXPECT_EQ(read.Levels[1].Record, 13);
    EXPECT_TRUE(read.Levels[1].Automatic);
    EXPECT_EQ(read.Levels[1].Course, CPluCursor::NoCourse);
    // The price of the combo, 1900, sits on the automatic level, and the level after it carries 0.
    EXPECT_EQ(Item(13).Record.Prices[0], 1900);
    EXPECT_EQ(Item(14).Record.Prices[0], 0);
    EXPECT_TRUE(Item(14).Record.Disabled);

    // A level without parts is dropped. The one after it closes up in the list but keeps record 14
    // instead of moving to 13.
    read.Levels[1].Parts.clear();
    ASSERT_TRUE(Composition_Store(combo, read));
    read = Composition_Read(Item(10));
    ASSERT_EQ(read.Levels.size(), 2u);
    EXPECT_EQ(read.Levels[1].Record, 14);
    EXPECT_EQ(read.Levels[1].Name, "Main");
    EXPECT_EQ(read.Levels[1].Course, 2);
    EXPECT_EQ(read.Parts(), (Parts{{1}, {2}, {4}, {5}}));
    EXPECT_EQ(Item(13).Record.Links[0], 0) << "it would free a chain that is another's by then";

    EXPECT_TRUE(MasterEdit<PluRecord>::Erase(10));
    EXPECT_FALSE(combo.Read(11) || combo.Read(14));
    EXPECT_EQ(FreeSlots(), free);
}

TEST(Composition, WithoutRoomTheOldOneStands) {
    Shop shop;
    CPluCursor combo = NewItem(shop, 10, PluType::ComboMenu);
    ASSERT_TRUE(Composition_Store(combo, ThreeLevels));
    // Leaves 5 slots free, while the new composition needs 6. Its first level fits and the second
    // does not, so a slot already taken must be given back. Freeing the old parts first would make
    // enough room, so the refusal also shows that they are held until the new ones are stored.
    ASSERT_NE(SlotChain_Store(Slots(FreeSlots() - 5, {9})), 0);
    const size_t free = FreeSlots();
    EXPECT_FALSE(Composition_Store(combo, {{{.Parts = {{7}}}, {.Parts = Parts(5, {8})}}}));
    EXPECT_EQ(Composition_Read(Item(10)).Parts(), ThreeLevels.Parts());
    EXPECT_EQ(FreeSlots(), free);
}

TEST(Composition, APowerCutLeavesNoMenuWithFreeSlots) {
    Shop shop;
    CPluCursor combo = NewItem(shop, 10, PluType::ComboMenu);
    ASSERT_TRUE(Composition_Store(combo, {{{.Parts = {{1}}}, {.Parts = {{2}}}}}));
    DiskModel disk;
    ASSERT_TRUE(Composition_Store(combo, {{{.Parts = {{3}}}, {.Parts = {{4}}}}}));
    disk.EachCut([] {
        Shop::Start();
        // Takes 8 slots off the free chain and fills them with item 99. If a level still used one
        // of them, the 99 would appear among its parts.
        ASSERT_NE(SlotChain_Store(Slots(8, {99})), 0);
        const Parts parts = Composition_Read(Item(10)).Parts();
        ASSERT_EQ(parts.size(), 2u);
        // Each level may be old or new on its own: 1 or 3 in the first, 2 or 4 in the second. An
        // item 99 fails in either place, being too large for the first and odd for the second.
        EXPECT_TRUE(parts[0].Item % 2 == 1 && parts[1].Item % 2 == 0 && parts[0].Item < 5);
    });
}

TEST(Composition, SavingIsAuditedAndJoinsTheDepartment) {
    Shop shop;
    // Static, because the lambda given to Audit.Call captures nothing and could not reach a local
    // variable.
    static std::vector<int> codes;
    Audit.Call = [](const AuditEntry& entry) { return codes.push_back(static_cast<int>(entry.Code)), true; };
    shop.Put<PluRecord>(5, "Menus", [](PluRecord& record) {
        record.Type = PluType::Department;
        record.DeptNumber = 1;
    });
    CPluCursor menu = NewItem(shop, 10, PluType::Menu), combo = NewItem(shop, 20, PluType::ComboMenu);
    menu.Record.DeptIndex = 5;
    const Composition one{{{.Parts = {{1}}}}};
    ASSERT_TRUE(Composition_Save(menu, one) && Composition_Save(menu, one) && Composition_Save(combo, one));
    EXPECT_EQ(codes, (std::vector{1001, 1000, 1001}));
    combo.Record.Prices[0] = 2100;
    ASSERT_TRUE(Composition_Save(combo, one));
    EXPECT_EQ(codes, (std::vector{1001, 1000, 1001, 1000, 1001}));
    CDeptCursor department;
    ASSERT_TRUE(department.Read(5));
    // DeptIndex is the record number of the department, 5, and not its DeptNumber, 1. The combo
    // was given no department and so does not appear.
    EXPECT_EQ(department.Items, std::vector<uint16_t>{10});
    // Audit outlives this test, so the handler is taken out again before later tests save
    // anything.
    Audit.Call = nullptr;
}

} // namespace
