/*
 * Checks the list of items that a department keeps as a chain of slots, and how new items take
 * group and tax from their department. The chains of all departments and the free slots share one
 * table, so the main danger is a slot that belongs to two chains. BusyShop creates that risk with
 * numbered steps whose result can be worked out from the number alone. After a simulated power cut
 * or a killed process, Check compares the stored lists with that result and looks for shared
 * slots.
 */
#include "data/items/DeptCursor.h"
#include "DiskModel.h"
#include "KillDuring.h"
#include "Shop.h"
#include "core/file/File.h"
#include "core/store/SlotMap.h"

#include <gtest/gtest.h>

namespace {

using Numbers = std::vector<uint16_t>;

// The record number n and the department number are two different things: items refer to n, while
// FindByNumber searches for the other.
void PutDepartment(Shop& shop, uint16_t n, uint16_t number, const char* name = "Department") {
    shop.Put<PluRecord>(n, name, [&](PluRecord& record) {
        record.Type = PluType::Department;
        record.DeptNumber = number;
        record.GroupIndex = 7;
    });
}

TEST(CDeptCursor, KeepsItsItemsInTheirOrder) {
    Shop shop;
    PutDepartment(shop, 10, 1);
    CDeptCursor department;
    ASSERT_TRUE(department.Read(10));
    EXPECT_EQ(department.AddItem(3), CDeptCursor::FirstMember);
    // Adding 3 again reports Member and leaves one entry. The list is sorted by number whatever
    // the order of adding.
    for (const uint16_t item : {5, 3, 8}) EXPECT_EQ(department.AddItem(item), CDeptCursor::Member);
    EXPECT_EQ(department.Items, (Numbers{3, 5, 8}));
    const auto stored = [] {
        CDeptCursor fresh;
        EXPECT_TRUE(fresh.Read(10));
        return fresh.Items;
    };
    EXPECT_EQ(stored(), department.Items);
    EXPECT_TRUE(department.RemoveItem(3));
    EXPECT_FALSE(department.RemoveItem(3));
    EXPECT_EQ(stored(), (Numbers{5, 8}));
    EXPECT_TRUE(department.RemoveItem(8));
    EXPECT_TRUE(department.RemoveItem(5));
    // The last item gives back its slot and the link becomes 0, so the next one added counts as
    // the first again.
    EXPECT_EQ(department.Record.Links[0], 0);
    EXPECT_EQ(stored(), Numbers());
    EXPECT_EQ(department.AddItem(9), CDeptCursor::FirstMember);
}

TEST(CDeptCursor, FindsDepartmentsByNumberAndName) {
    Shop shop;
    PutDepartment(shop, 10, 0, "Drinks"); // a level of a combo menu
    PutDepartment(shop, 11, 5, " Drinks ");
    shop.Put<PluRecord>(12, "Drinks");
    CDeptCursor department;
    EXPECT_FALSE(department.Read(12));
    EXPECT_TRUE(department.FindByNumber(5));
    EXPECT_EQ(department.Number, 11);
    EXPECT_FALSE(department.FindByNumber(6));
    CPluCursor wanted;
    EXPECT_TRUE(wanted.Read(12));
    // Record 10 has the name but number 0 and is passed over, 12 is no department, and the blanks
    // around the name of 11 are ignored.
    EXPECT_EQ(CDeptCursor::FindByName(wanted.Record), 11);
}

TEST(CDeptCursor, MakesNewItemsLikeItsFirst) {
    Shop shop;
    PutDepartment(shop, 10, 1);
    shop.Put<PluRecord>(3, "Tea", [](PluRecord& item) {
        item.DeptIndex = 10;
        item.SetTaxIndex(0, 2);
        item.SetTaxIndex(5, 7);
        item.TaxFree = 1;
    });
    CPluCursor item, tea;
    ASSERT_TRUE(tea.Read(3));
    // Putting the record sets DeptIndex but does not add the item to the list. Placing it does,
    // and also gives it group 7 from the department.
    EXPECT_EQ(Dept_PlaceItem(item, 3, tea.Record), CDeptCursor::FirstMember);
    EXPECT_EQ(item.Record.GroupIndex, 7);
    EXPECT_TRUE(Dept_NewItem(item, 4, 10, 7));
    EXPECT_EQ(item.Record.TaxIndex(0), 2);
    EXPECT_TRUE(item.Record.TaxIndex(5) == 7 && item.Record.TaxFree);
    EXPECT_EQ(Text(item.Record.Description), "PLU 4");
    EXPECT_EQ(Dept_FirstItemOf(item.Record), 3);

    PutDepartment(shop, 11, 2);
    for (const bool isFree : {false, true}) {
        shop.Put<GroupRecord>(7, "Wines", [=](GroupRecord& group) { group.TaxIndex = 1, group.TaxFree = isFree; });
        EXPECT_TRUE(Dept_NewItem(item, 5, 11, 7));
        EXPECT_TRUE(item.Record.TaxIndex(0) == 1 && item.Record.TaxIndex(5) == 1);
        EXPECT_EQ(item.Record.TaxFree, isFree) << "the first one is taxed like its group";
        CDeptCursor wines;
        // Empties department 11 again, so that in the second round item 5 is once more the first
        // and takes its tax from the group instead of from a member.
        EXPECT_TRUE(wines.Read(11) && wines.RemoveItem(5));
    }
}

// Two departments that take and give away items without end, and what must hold at any moment.
class BusyShop {
public:
    static constexpr uint16_t Departments[] = {1, 2};

    static Capacities Tables(uint16_t slots) {
        Capacities tables{};
        tables[ItemPair] = 3;
        tables[SlotMapPair] = slots;
        for (const int pair : {WaiterPair, GroupPair, PaymentPair, ModifierPair, DiscountPair, DocumentPair})
            tables[pair] = 10;
        return tables;
    }

    static void Step(int n) {
        std::optional<StoreBatch> batch;
        // Every third step puts its changes into one batch, so cuts hit both batched and single
        // writes. The batch is declared before the cursor and thus ends after it.
        if (n % 3 == 0) batch.emplace();
        CDeptCursor department;
        if (department.Read(Departments[n % 2])) StepOn(department, n, [] {});
    }

    // All steps up to done are there, and of the next one as much as may be.
    static void Check(int done) {
        // Collects the free chain and both item chains. A slot found twice makes the set smaller
        // than the list. Slots found nowhere are accepted, since an interruption may lose some.
        std::vector<uint16_t> slots = SlotsFrom(SystemData_GetCode());
        for (const uint16_t n : Departments) {
            CDeptCursor department;
            ASSERT_TRUE(department.Read(n));
            EXPECT_TRUE(Expected(n, done).contains(department.Items)) << "after step " << done;
            const std::vector<uint16_t> own = SlotsFrom(department.Record.Links[0]);
            slots.insert(slots.end(), own.begin(), own.end());
        }
        EXPECT_EQ(slots.size(), std::set(slots.begin(), slots.end()).size()) << "a slot has two owners";
    }

private:
    // A step that was cut off can be done again.
    static void StepOn(auto& department, int n, auto afterEach) {
        const auto remove = [&](size_t place) {
            department.RemoveItem(Numbers(department.Items)[place]);
            afterEach();
        };
        while (n % 16 < 2 && !department.Items.empty()) remove(department.Items.size() / 2);
        // Steps whose n % 16 is 0 or 1 have emptied the list before this. The place removed below
        // is 0 to 3 of five, so the item just added stays. Step 10 turns 2, 4, 6, 8 into 2, 4, 6,
        // 8, 10, and then 10 / 2 % 4 = 1 removes the 4.
        department.AddItem(static_cast<uint16_t>(n));
        afterEach();
        if (department.Items.size() > 4) remove(static_cast<size_t>(n / 2 % 4));
    }

    // Stands in for a department when StepOn is replayed in memory. Appending gives the same order
    // as the sorted list of the cursor because step numbers only rise.
    struct ListOfItems {
        Numbers Items;
        void AddItem(uint16_t item) { Items.push_back(item); }
        void RemoveItem(uint16_t item) { std::erase(Items, item); }
    };
    // Replays the steps up to done + 1 and returns the lists that may be found. For department 1
    // after 9 steps these are 2, 4, 6, 8 as before step 10, the same with 10 added, and 2, 6, 8,
    // 10.
    static std::set<Numbers> Expected(uint16_t department, int done) {
        ListOfItems list;
        std::set<Numbers> states;
        for (int n = 1; n <= done + 1; n++) {
            if (Departments[n % 2] != department) continue;
            states = {list.Items};
            StepOn(list, n, [&] { states.insert(list.Items); });
        }
        // The step under way belongs to the other department, so this one must show exactly the
        // result of its last finished step.
        if (Departments[(done + 1) % 2] != department) states = {list.Items};
        return states;
    }

    // Follows a chain in the stored pages without using the cursor under test. It gives up after
    // 3002 slots, so a chain that runs in a circle ends too and shows up in Check as repeated
    // slots.
    static Numbers SlotsFrom(uint16_t n) {
        Numbers slots;
        while (n != 0 && slots.size() <= 3001) {
            slots.push_back(n);
            uint8_t slot[6];
            // Slots count from 1 and 85 of them, 6 bytes each, fit on a page: slot 86 is the first
            // on the second page.
            const auto page = static_cast<uint16_t>(Setup().Tables.Pairs[SlotMapPair].First + (n - 1) / 85);
            EXPECT_TRUE(PageStore_Read(MainStore, page, (n - 1) % 85 * sizeof slot, slot));
            // The low 15 bits of bytes 2 and 3, low byte first, are the next slot, and 0 ends the
            // chain. The top bit is no part of the number: bytes 0x05 and 0x80 lead to slot 5.
            n = static_cast<uint16_t>((slot[2] | slot[3] << 8) & 0x7FFF);
        }
        return slots;
    }
};

TEST(CDeptCursor, KeepsItsItemsWhenTheCountersAreLost) {
    Shop shop;
    for (const uint16_t n : {1, 2}) PutDepartment(shop, n, n);
    const auto add = [](uint16_t department, std::initializer_list<uint16_t> items) {
        CDeptCursor cursor;
        ASSERT_TRUE(cursor.Read(department));
        for (const uint16_t item : items) EXPECT_NE(cursor.AddItem(item), CDeptCursor::Refused);
    };
    add(1, {11, 12, 13});
    // Without this file the start must not offer slots as free that department 1 still uses. Four
    // more items for department 2 would otherwise overwrite its list.
    ASSERT_TRUE(File_Delete(Path(Shop::DataFolder) + "\\SystemData.bin"));
    Shop::Start();
    add(2, {21, 22, 23, 24});
    CDeptCursor department;
    ASSERT_TRUE(department.Read(1));
    EXPECT_EQ(department.Items, (std::vector<uint16_t>{11, 12, 13}));
    ASSERT_TRUE(department.Read(2));
    EXPECT_EQ(department.Items, (std::vector<uint16_t>{21, 22, 23, 24}));
}

TEST(CDeptCursor, SharesNoSlotAfterAPowerCut) {
    Shop shop(BusyShop::Tables(30));
    for (const uint16_t n : BusyShop::Departments) PutDepartment(shop, n, n);
    // Closes the store before the model begins and opens it again afterwards, so the model follows
    // it from the opening on.
    PageStore_CloseMainLocked();
    DiskModel disk;
    Shop::Start();
    for (int n = 1; n <= 14; n++) {
        BusyShop::Step(n);
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        Shop::Start();
        BusyShop::Check(disk.Acknowledged());
    });
}

TEST(CDeptCursor, SharesNoSlotAfterAKill) {
    // Each 50 kills get a new shop, and the count of finished steps begins at 0 with it. Within a
    // shop the count goes on, so every check covers all the steps since its beginning.
    for (int left = Rounds(); left > 0 && !HasFailure(); left -= 50) {
        Shop shop(BusyShop::Tables(4000)); // each kill may lose some free slots
        for (const uint16_t n : BusyShop::Departments) PutDepartment(shop, n, n);
        int done = 0;
        for (int i = 0; i < 50 && !HasFailure(); i++) {
            const auto work = [&](int n) {
                // The store was closed before the work began, so its first step has to open it.
                // Steps are numbered from 1 in each run, and done + n continues where the last
                // killed run stopped.
                if (n == 1) Shop::Start();
                BusyShop::Step(done + n);
                return true;
            };
            PageStore_Close(MainStore); // only the one that is killed has it open
            done += KillDuring(work, i * 37);
            Shop::Start();
            BusyShop::Check(done);
        }
    }
}

} // namespace
