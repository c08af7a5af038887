/*
 * Checks how KeyLayers_RunPending turns a template page, groups, departments and items into linked
 * sales key pages. The fixture writes the template; a test then adds departments and items,
 * changes records, runs the builder and follows the result from the first page stored in the group
 * record. The run writes to group records too, so a copy read before it is out of date. AllPages
 * numbers the pages anew, SalesPages keeps the numbers in use, and a run without an argument goes
 * by the status bits.
 */
#include "data/keys/KeyPages.h"
#include "FullDisk.h"
#include "Shop.h"
#include "data/items/DeptCursor.h"
#include "data/keys/KeyItemLists.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "gui/screen/Messages.h"
#include "sale/keypages/GroupPages.h"
#include "sale/keypages/KeyLayerBuilder.h"

#include <gtest/gtest.h>

namespace {

constexpr uint16_t Template = 1, Wines = 5, Beers = 6, FirstItem = 100;
constexpr int BarKeys = 2, Slots = 3;
// Key indexes on the template: 0 and 1 are the group bar, 2 to 6 have the fixed jobs named here,
// and the item keys follow Cash as 7, 8 and 9.
constexpr uint8_t EarlierGroups = 2, LaterGroups = 3, Back = 4, Next = 5, Cash = 6;

// A template page with two group keys and three item keys; no style, so that it keeps them.
class SalesKeys : public testing::Test {
protected:
    void SetUp() override {
        Store.Settings([](SetupRecord& settings) { settings.DynamicKeyPages = 1; });
        KeypadLayoutRecord page{};
        strcpy(page.Name, "Sale");
        page.Kind = PageKind::Sales;
        page.PageNo = Template;
        page.BarBackKey = EarlierGroups;
        page.BarNextKey = LaterGroups;
        page.BackKeyIndex = Back;
        page.NextKeyIndex = Next;
        page.KeyCount = Cash + 1 + Slots;
        for (int i = 0; i < BarKeys; i++) page.Keys[i].Kind = Command::GroupPage;
        page.Keys[Cash].Kind = Command::Payment;
        page.Keys[Cash].Value = 1;
        page.Keys[Cash].On = page.Keys[Cash].Reserved = 1;
        for (int i = 0; i < Slots; i++) page.Keys[Cash + 1 + i].Kind = Command::Item;
        ASSERT_TRUE(Keypad_Write(page, Template));
        PutGroup(1, [](GroupRecord& group) { group.EnabledOnRqm = 0; });
    }

    void PutGroup(uint16_t n, auto change) {
        Store.Put<GroupRecord>(n, Stringx("Group |i", {n}).View(), [&](GroupRecord& group) {
            group.EnabledOnRqm = 1;
            change(group);
        });
    }
    // Items with the names given, from FirstItem on, in a department of the group.
    void PutDepartment(uint16_t group, uint16_t n, std::initializer_list<const char*> names, bool asOneKey = false) {
        PutGroup(group, [](GroupRecord&) {});
        Store.Put<PluRecord>(n, "Department", [&](PluRecord& department) {
            department.Type = PluType::Department;
            department.DeptNumber = n - 500;
            department.Priority = 1;
            department.GroupIndex = group;
            department.NoKitchenSplit = !asOneKey;
            department.DeptKeyColours[0] = 9;
        });
        // NextItem is not set back between departments, so a second one goes on counting: after
        // wines 100 to 103, the first beer is 104.
        for (const char* name : names) PutItem(NextItem++, n, name);
    }
    void PutItem(uint16_t n, uint16_t department, const char* name) {
        PluRecord record{};
        record.Priority = 1;
        record.MenuFlags = 1;
        record.DeptIndex = department;
        Stringx(name).CopyTo(record.Description, '\0');
        CPluCursor item;
        ASSERT_NE(Dept_PlaceItem(item, n, record), CDeptCursor::Refused);
        ASSERT_TRUE(item.Write(n));
    }
    // Write without a number goes back to the record that Read has found, so the read must come
    // first.
    static void Change(uint16_t item, auto change) {
        CPluCursor cursor;
        ASSERT_TRUE(cursor.Read(item));
        change(cursor.Record);
        ASSERT_TRUE(cursor.Write());
    }
    static KeypadLayoutRecord Page(uint16_t n) {
        KeypadLayoutRecord page{};
        EXPECT_TRUE(Keypad_Read(page, n)) << n;
        return page;
    }
    static uint16_t FirstPage(uint16_t group) {
        CGroupCursor cursor;
        cursor.Read(group);
        return cursor.Record.FirstPages[0];
    }
    // What the item keys of a chain show, a blank between pages.
    static std::vector<int> ItemsFrom(uint16_t page) {
        // Each page adds three entries, 0 for a key that is off, and nothing marks where a page
        // ends: four items give 100, 101, 102, 103, 0, 0. The links are checked on the way: parent
        // page and back key must name the page just left, or 0 on the first, and the next key must
        // be on exactly when another page follows.
        std::vector<int> items;
        for (uint16_t before = 0; page != 0;) {
            const KeypadLayoutRecord record = Page(page);
            EXPECT_EQ(record.ParentPage, before);
            EXPECT_EQ(record.Keys[record.BackKeyIndex].LowValue(), before);
            EXPECT_EQ(record.Keys[record.NextKeyIndex].On, record.NextPage != 0);
            for (int i = 0; i < Slots; i++)
                items.push_back(record.Keys[Cash + 1 + i].On ? record.Keys[Cash + 1 + i].LowValue() : 0);
            before = page;
            page = record.NextPage;
        }
        return items;
    }

    Shop Store;
    uint16_t NextItem = FirstItem;
};
using Items = std::vector<int>;

// The page counts from 0 within the group's or department's chain and is not a page number; the
// key on that page goes in the item's KeyIndex.
KeySpot Spot(uint16_t page, uint16_t colour) {
    KeySpot spot{};
    spot.Fixed = 1;
    spot.Page = page;
    spot.Colour = colour;
    return spot;
}

TEST_F(SalesKeys, AreSpreadOverLinkedPagesOfTheirGroup) {
    PutDepartment(Wines, 510, {"Sancerre", "Chablis", "Muscadet", "Chinon"});
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(ItemsFrom(FirstPage(Wines)), (Items{100, 101, 102, 103, 0, 0}));
    const KeypadLayoutRecord page = Page(FirstPage(Wines));
    EXPECT_STREQ(page.Name, "V030T001");
    EXPECT_EQ(page.Keys[Cash].Kind, Command::Payment); // what the template has stays
    EXPECT_EQ(page.Keys[Cash + 1].Style, 9);
    EXPECT_EQ(SystemData_GetStatusBits(), 0);
    EXPECT_EQ(KeyPage_Number(KeyPage::Default), FirstPage(Wines));
}

TEST_F(SalesKeys, FollowTheOrderThatTheGroupWants) {
    PutDepartment(Wines, 510, {"Sancerre", "chablis", "Muscadet"});
    Change(102, [](PluRecord& item) { item.Priority = 3; });
    CGroupCursor group;
    group.Read(Wines);
    group.Record.NameSort = 1;
    group.Write();
    KeyLayers_RunPending(AllPages);
    // Names alone decide here: 102 stands in the middle in spite of priority 3, and chablis comes
    // first because case is ignored; compared by bytes, its small c would put it last.
    EXPECT_EQ(ItemsFrom(FirstPage(Wines)), (Items{101, 102, 100}));
    // Read again because the run has stored first pages in this record; writing back the older
    // copy would lose them.
    group.Read(Wines);
    group.Record.PrioritySort = 1;
    group.Write();
    KeyLayers_RunPending(SalesPages);
    // Priority 3 puts 102 first, and the two with priority 1 stay in order of name because
    // NameSort is still on.
    EXPECT_EQ(ItemsFrom(FirstPage(Wines)), (Items{102, 101, 100}));
}

TEST_F(SalesKeys, LeaveOutWhatCannotBeSold) {
    PutDepartment(Wines, 510, {"Sancerre", "Chablis", "Muscadet", "Chinon"});
    Change(100, [](PluRecord& item) { item.Disabled = 1; });
    Change(101, [](PluRecord& item) { item.Priority = 0; });
    Change(102, [](PluRecord& item) { item.MenuFlags = 2; }); // on a menu that is off
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(ItemsFrom(FirstPage(Wines)), (Items{103, 0, 0}));
    Change(103, [](PluRecord& item) { item.Disabled = 1; });
    // Kept before the run, which sets the group's first page to 0 and so leaves no way to find the
    // old page.
    const uint16_t old = FirstPage(Wines);
    KeyLayers_RunPending(SalesPages);
    EXPECT_EQ(FirstPage(Wines), 0);
    KeypadLayoutRecord page;
    EXPECT_FALSE(Keypad_Read(page, old)); // nothing of it is left for the handhelds
}

TEST_F(SalesKeys, WithAPlaceOfTheirOwnStandThere) {
    PutDepartment(Wines, 510, {"A", "B", "C", "D", "E"});
    Change(100, [](PluRecord& item) {
        item.KeyPlacement[0] = Spot(1, 4);
        item.KeyIndex[0] = Cash + 1;
    });
    KeyLayers_RunPending(AllPages);
    // 101 to 103 fill the first page; 100 has the first item key of page 1, which is the second
    // page, and 104 goes next to it.
    EXPECT_EQ(ItemsFrom(FirstPage(Wines)), (Items{101, 102, 103, 100, 104, 0}));
    EXPECT_EQ(Page(Page(FirstPage(Wines)).NextPage).Keys[Cash + 1].Style, 4);
}

TEST_F(SalesKeys, OfADepartmentMayStandBehindOneKey) {
    PutDepartment(Wines, 510, {"A", "B", "C", "D"}, true);
    Change(103, [](PluRecord& item) {
        item.KeyPlacement[0] = Spot(2, 0); // there are not so many pages
        item.KeyIndex[0] = Cash + 2;
    });
    Change(100, [](PluRecord& item) { // beside the department
        item.KeyPlacement[0] = Spot(0, 0);
        item.KeyPlacement[0].Separate = 1;
        item.KeyIndex[0] = Cash + 1;
    });
    KeyLayers_RunPending(AllPages);
    const KeypadLayoutRecord page = Page(FirstPage(Wines));
    EXPECT_TRUE(page.HasSubPages);
    EXPECT_EQ(page.Keys[Cash + 1].Value, 100u);
    // Item 100 holds the first item key by its own placement, so the department's key comes
    // second.
    const KeypadKey door = page.Keys[Cash + 2];
    EXPECT_EQ(door.Kind, Command::LinkPage);
    EXPECT_EQ(door.HighValue(), 510);
    // The chain behind the key has two pages: 103 asked for page 2, which would be a third, and
    // lands on the second, still at key Cash + 2.
    EXPECT_EQ(ItemsFrom(door.LowValue()), (Items{101, 102, 0, 0, 103, 0}));
    EXPECT_EQ(Page(door.LowValue()).DeptNo, 510);
}

TEST_F(SalesKeys, BesideTheirDepartmentStandOnlyOnTheMenuThatAsksForIt) {
    Store.Put<MenuRecord>(2, "Evening", [](MenuRecord& menu) { menu.Enabled = 1; });
    PutDepartment(Wines, 510, {"A", "B"}, true);
    for (const uint16_t item : {100, 101}) Change(item, [](PluRecord& record) { record.MenuFlags = 3; });
    // Placement 0 belongs to the first menu; nothing is set for the evening menu at index 1, so
    // there 100 stays behind the department key with 101.
    Change(100, [](PluRecord& item) {
        item.KeyPlacement[0] = Spot(0, 0);
        item.KeyPlacement[0].Separate = 1;
        item.KeyIndex[0] = Cash + 1;
    });
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(ItemsFrom(FirstPage(Wines))[0], 100);
    CGroupCursor group;
    ASSERT_TRUE(group.Read(Wines));
    const KeypadLayoutRecord evening = Page(group.Record.FirstPages[1]);
    EXPECT_EQ(evening.Keys[Cash + 1].Kind, Command::LinkPage);
    EXPECT_FALSE(evening.Keys[Cash + 2].On);
    EXPECT_EQ(ItemsFrom(evening.Keys[Cash + 1].LowValue()), (Items{100, 101, 0}));
}

TEST_F(SalesKeys, OfFavouritesReplaceThoseOfDepartmentsInTheirGroup) {
    PutDepartment(Wines, 510, {"A"});
    PutDepartment(FavouritesGroup, 511, {"B"});
    Change(100, [](PluRecord& item) { item.Favorite = 1; });
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(ItemsFrom(FirstPage(FavouritesGroup)), (Items{100, 0, 0}));
    // FavouritesGroup and Wines just fill the two bar keys; a second entry for the favourites
    // would need another part and turn this key on.
    EXPECT_FALSE(Page(FirstPage(Wines)).Keys[LaterGroups].On); // the group stands in the bar once
}

TEST_F(SalesKeys, ShowTheGroupsInPartsWithKeysToTheOthers) {
    for (uint16_t group = Wines; group < Wines + 4; group++)
        PutDepartment(group, static_cast<uint16_t>(505 + group), {"A"});
    Change(100, [](PluRecord& item) { item.Favorite = 1; });
    KeyLayers_RunPending(AllPages);
    const auto bar = [](uint16_t group) {
        const KeypadLayoutRecord page = Page(FirstPage(group));
        Items keys;
        for (int i : {0, 1, int(EarlierGroups), int(LaterGroups)})
            keys.push_back(page.Keys[i].On ? page.Keys[i].LowValue() : 0);
        return keys;
    };
    // The groups stand in the order 99, 5, 6, 7, 8 and are cut into parts of two: 99 with 5, 6
    // with 7, and 8 alone. The side keys lead to the first group of the neighbouring part, so
    // group 7 gets 99 and 8; 0 is a key that is off.
    EXPECT_EQ(bar(FavouritesGroup), (Items{99, 5, 0, 6}));
    EXPECT_EQ(bar(7), (Items{6, 7, 99, 8}));
    EXPECT_EQ(bar(8), (Items{8, 0, 6, 0}));
    EXPECT_EQ(ItemsFrom(FirstPage(FavouritesGroup)), (Items{100, 0, 0}));
}

TEST_F(SalesKeys, KeepTheirPageNumbersUntilAllIsMadeAnew) {
    PutDepartment(Wines, 510, {"A", "B", "C", "D"});
    PutDepartment(Beers, 511, {"E"});
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(FirstPage(Beers), 32);
    Change(103, [](PluRecord& item) { item.Disabled = 1; }); // one page less
    KeyLayers_RunPending(SalesPages);
    EXPECT_EQ(FirstPage(Beers), 32);
    KeypadLayoutRecord page;
    // Page 31 is free now, yet Beers moves up to it only in the run with AllPages below.
    EXPECT_FALSE(Keypad_Read(page, 31));
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(FirstPage(Beers), 31);
}

TEST_F(SalesKeys, NeedNewPicturesWhenAnotherGroupComesIntoTheirBar) {
    const auto isDrawn = [] {
        CGroupCursor wines;
        return wines.Read(Wines) && wines.Record.RenderedMenus;
    };
    PutDepartment(Wines, 510, {"A"});
    KeyLayers_RunPending(SalesPages);
    CGroupCursor wines;
    wines.Read(Wines);
    wines.Record.RenderedMenus = 1;
    wines.Write();
    KeyLayers_RunPending(SalesPages);
    EXPECT_TRUE(isDrawn()) << "nothing has changed";
    // The wines themselves stay as they are; their bar gains a key, and that is enough to clear
    // the flag.
    PutDepartment(Beers, 511, {"B"});
    KeyLayers_RunPending(SalesPages);
    EXPECT_FALSE(isDrawn());
}

TEST_F(SalesKeys, NeverTakeThePlaceOfPagesMadeByHand) {
    KeypadLayoutRecord own = Page(Template);
    // The leading :: is needed because testing::Test has a member named Setup that would be found
    // first.
    const int last = ::Setup().Tables.Pairs[KeypadPair].Capacity;
    for (int n = 30; n <= last; n++) ASSERT_TRUE(Keypad_Write(own, static_cast<uint16_t>(n)));
    ASSERT_TRUE(Keypad_Clear(35));
    PutDepartment(Wines, 510, {"A", "B", "C", "D"}); // two pages, and room for one
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(FirstPage(Wines), 35);
    EXPECT_EQ(ItemsFrom(35), (Items{100, 101, 102}));
    EXPECT_FALSE(Page(36).InUse);

    Store.Put<MenuRecord>(1, "Lunch", [](MenuRecord& menu) { menu.Enabled = 1; });
    std::string told;
    AnswerMessage = [&](const Msg&, const Stringx& text) {
        told = text.View();
        return true;
    };
    KeyLayers_TellMissing();
    // The handler refers to the local string told, so it must be taken off before the test ends.
    AnswerMessage = nullptr;
    EXPECT_NE(told.find("Lunch"), told.npos) << told;
}

TEST_F(SalesKeys, TellTheHandheldsWhereEachItemStands) {
    PutDepartment(Wines, 510, {"A", "B", "C", "D"});
    PutDepartment(Beers, 511, {"E", "F"}, true);
    KeyLayers_RunPending(AllPages);
    std::map<int, std::pair<int, int>> placed, extra;
    for (const KeyItemEntry& e : KeyItems.Placed) placed[e.Record] = {e.Group, e.PageIndex};
    for (const KeyItemEntry& e : KeyItems.Extra) extra[e.Record] = {e.Group, e.PageIndex};
    EXPECT_EQ(placed[100], std::pair(5, 1));
    EXPECT_EQ(placed[103], std::pair(5, 2));
    EXPECT_EQ(placed[511], std::pair(6, 2));
    // An item behind a department key is listed in Extra, with the department in place of the
    // group.
    EXPECT_EQ(extra[104], std::pair(511, 101));
    // The [] above creates missing entries, so this check holds only because 104 was not looked up
    // in placed, nor 100 in extra.
    EXPECT_FALSE(placed.contains(104) || extra.contains(100));
}

TEST_F(SalesKeys, AreStillDueAfterTheDiskWasFull) {
    PutDepartment(Wines, 510, {"A", "B", "C", "D"});
    ASSERT_TRUE(SystemData_SetStatusBits(SalesPages));
    {
        // Lives only in this block, so that the disk has room again for the second run.
        const FullDisk full;
        KeyLayers_RunPending();
    }
    // The bits must survive the failed run, because the next call without an argument has nothing
    // else to go by.
    EXPECT_EQ(SystemData_GetStatusBits(), SalesPages);
    KeyLayers_RunPending();
    EXPECT_EQ(ItemsFrom(FirstPage(Wines)), (Items{100, 101, 102, 103, 0, 0}));
}

// A template of another kind, an unreadable one, and one without item keys: no pages, and no endless search.
TEST_F(SalesKeys, NeedATemplateForSalesPages) {
    PutDepartment(Wines, 510, {"A"});
    KeypadLayoutRecord page = Page(Template);
    // Six keys are indexes 0 to 5, so Cash and the three item keys behind it drop out.
    page.KeyCount = Cash;
    ASSERT_TRUE(Keypad_Write(page, Template));
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(FirstPage(Wines), 0);
    page.Kind = PageKind::Waiters;
    ASSERT_TRUE(Keypad_Write(page, Template));
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(FirstPage(Wines), 0);
    ASSERT_TRUE(Keypad_Clear(Template));
    KeyLayers_RunPending(AllPages);
    EXPECT_EQ(FirstPage(Wines), 0);
}

} // namespace
