/*
 * Runs the builder of key pages on a simulated till and reads back what it leaves: generated
 * layouts, pictures and the preload list. Tests store template layouts, mostly with a ground
 * picture, and the records the keys are made from, call KeyLayers_RunPending for one kind of work
 * and then look up the result. PictureShop provides folders and display; Rooms adds three room
 * templates and runs the builder in its own SetUp. One test applies a style to a layout in memory,
 * without the builder.
 */
#include "Shop.h"
#include "core/file/File.h"
#include "data/items/DeptCursor.h"
#include "data/keys/KeyPages.h"
#include "data/keys/SharedKeys.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "gui/draw/Display.h"
#include "sale/keypages/KeyGrid.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "sale/keypages/PagePictures.h"

#include <gtest/gtest.h>

namespace {

constexpr Colour Ground = 0x335577;

// A till with a display and a folder for the pictures of its pages.
class PictureShop : public testing::Test {
protected:
    void SetUp() override {
        ConfigRecord config{};
        for (const auto& [folder, path] :
             {std::pair(DataFolders::Menu, "\\Flash Disk\\Menu"), std::pair(DataFolders::Layer, "\\Flash Disk\\Layer"),
              std::pair(DataFolders::Style, "\\Flash Disk\\Style"),
              std::pair(DataFolders::Database, Shop::DataFolder)}) {
            strcpy(config.Folders[static_cast<int>(folder)], path);
        }
        Config_Use(config);
        Folder_CreatePath("\\Flash Disk\\Menu\\DOZIVUZ");
        TextMap::Wanted = true;
        App.StartDisplay(300, 200, nullptr);
    }
    void TearDown() override {
        App.StopDisplay();
        TextMap::Wanted = false;
        Config_Use({});
    }

    // Page and picture number start out equal; a test that wants pages of one family overwrites
    // PictureNo. The four key indexes need NoKey because a zeroed index would name the first key.
    static KeypadLayoutRecord NewPage(uint16_t n, PageKind kind) {
        KeypadLayoutRecord page{};
        strcpy(page.Name, "Template");
        page.Kind = kind;
        page.PageNo = page.PictureNo = n;
        page.PictureWidth = 300;
        page.PictureHeight = 200;
        page.BackKeyIndex = page.NextKeyIndex = page.BarBackKey = page.BarNextKey = KeypadLayoutRecord::NoKey;
        return page;
    }
    // Places keys three to a row in cells of 100 by 50, from the count before it grows. With
    // KeyCount 4, x = 4 % 3 * 100 = 100 and y = 4 / 3 * 50 = 50, so the fifth key gets {100, 50,
    // 199, 99}. The reference points into the page, so callers can still move the key or set its
    // flags.
    static KeypadKey& AddKey(KeypadLayoutRecord& page, Command kind, uint32_t value = 0) {
        const auto x = static_cast<uint16_t>(page.KeyCount % 3 * 100),
                   y = static_cast<uint16_t>(page.KeyCount / 3 * 50);
        KeypadKey& key = page.Keys[page.KeyCount];
        page.KeyCount = page.KeyCount + 1;
        key.Kind = kind;
        key.Value = value;
        key.Place = {x, y, static_cast<uint16_t>(x + 99), static_cast<uint16_t>(y + 49)};
        return key;
    }
    // The ground goes by PageNo even where PictureNo differs. Set up the page completely first:
    // later changes don't reach the stored record.
    static void Store(KeypadLayoutRecord& page, bool withPicture = true) {
        ASSERT_TRUE(Keypad_Write(page, page.PageNo));
        if (!withPicture) return;
        Surface picture(300, 200);
        picture.Fill(WholeArea, Ground);
        ASSERT_TRUE(SavePicture(picture, WholeArea, PagePicture(page.PageNo), PictureFormat::Bmp24));
    }
    // IsGenerated tells the builder's pages from the templates in the same list. The order of
    // Keypad_Summaries is kept, and tests take pages by index from it.
    static std::vector<KeypadSummary> Generated(PageKind kind) {
        auto pages = Keypad_Summaries();
        std::erase_if(pages, [kind](const auto& page) { return !page.IsGenerated || page.Kind != kind; });
        return pages;
    }

    Shop Data;
};

// Templates 7 to 9 belong to the rooms 0 to 2. Tests rely on the order of their keys: 0 to 2 link
// to rooms, 3 to the first choice, 4 is the reserved track key, and 5 is for the template only, so
// that a generated page has five.
class Rooms : public PictureShop {
protected:
    void SetUp() override {
        PictureShop::SetUp();
        Data.Put<TrackSetupRecord>(1, "Table", [](TrackSetupRecord& setup) {
            for (int room = 0; room < 3; room++) setup.Rooms[room] = static_cast<uint8_t>(room + 1);
            setup.QuickButtons[0].On = 1;
        });
        RoomNameTable names{};
        strcpy(names.Names[0], "Dining room");
        ASSERT_TRUE(Table_Write(1, names));
        for (uint16_t room : {0, 1, 2}) {
            KeypadLayoutRecord page = NewPage(static_cast<uint16_t>(7 + room), PageKind::Rooms);
            page.Menu = 1;
            page.GroupNo = room;
            // All three carry the same value; it is the builder that tells them apart, giving key
            // 1 the value KeyPage::Room | 1 << 24.
            for (int i = 0; i < 3; i++) AddKey(page, Command::LinkPage, KeyPage::Room);
            AddKey(page, Command::LinkPage, KeyPage::FirstChoice);
            AddKey(page, Command::Track, 12).Reserved = 1;
            AddKey(page, Command::Track, 99).TemplateOnly = 1;
            Store(page, room != 1); // one has no ground
        }
        KeyLayers_RunPending(RoomPages);
    }
};

TEST_F(Rooms, HaveAPageEachWithKeysToTheOthers) {
    const auto pages = Generated(PageKind::Rooms);
    ASSERT_EQ(pages.size(), 2u); // the one without a ground doesn't keep the others from theirs
    EXPECT_EQ(pages[0].Number, KeyPage_Number(KeyPage::Room));
    // The room's index is shifted up by 24 bits, so 2 << 24 asks for the third room. The second is
    // left out, as its template has no ground.
    EXPECT_EQ(pages[1].Number, KeyPage_Number(KeyPage::Room | 2 << 24));
    KeypadLayoutRecord page;
    ASSERT_TRUE(Keypad_Read(page, pages[1].Number));
    EXPECT_EQ(page.KeyCount, 5);
    EXPECT_EQ(page.Keys[1].Value, KeyPage::Room | 1 << 24);
    EXPECT_TRUE(page.Keys[2].On);
    EXPECT_EQ(page.Keys[4].LowValue(), 12); // the map's own table keeps its number
}

TEST_F(Rooms, AreKeptAsPicturesWithTheNamesOfTheRooms) {
    EXPECT_TRUE(File_Exists(PagePicture(30)));
    std::vector<std::string> texts;
    for (const ShownText& text : App.TextsOn(PictureLayer)) texts.push_back(text.Text);
    EXPECT_NE(std::ranges::find(texts, "Room #3"), texts.end()); // a room without a name
}

TEST_F(Rooms, GetNoPageOfItsOwnForAKeyThatHasNoRoom) {
    KeypadLayoutRecord page;
    ASSERT_TRUE(Keypad_Read(page, 30));
    EXPECT_FALSE(page.Keys[3].On); // the third room has no quick button
}

TEST_F(PictureShop, AStyleFillsTheKeyAreaWithItsKeys) {
    Folder_CreatePath("\\Flash Disk\\Style\\001_Box");
    // The picture gives the size of a key: 50 by 20 in an area of 150 by 60 makes the grid of
    // nine.
    ASSERT_TRUE(
        SavePicture(Surface(50, 20), WholeArea, "\\Flash Disk\\Style\\001_Box\\KEY0x.bmp", PictureFormat::Bmp24));
    KeypadLayoutRecord page = NewPage(1, PageKind::Sales);
    page.VisibleRect = {0, 50, 150, 110}; // three keys wide, three high
    AddKey(page, Command::Item);          // of the template: it goes
    AddKey(page, Command::Payment, 1).Place = {0, 0, 40, 40};
    AddKey(page, Command::LinkPage).Place = {110, 95, 140, 105}; // stands in the area
    AddKey(page, Command::Drawer).Place = {0, 150, 40, 190};
    page.NextKeyIndex = 2;
    // AddKey has counted four. Shared keys follow directly behind the page's own, so a count of
    // three turns the drawer at index 3 into a shared key.
    page.KeyCount = 3;
    page.SharedKeyCount = 1;
    KeyGrid_Apply(page, 1);
    EXPECT_EQ(KeyGrid_ItemKeys(page).size(), 8u);
    // Nine cells less the one under the link leave eight items, and payment and link make ten; the
    // shared drawer isn't counted. Items come first, which moves the link from 2 to 9, and
    // NextKeyIndex has to follow it.
    EXPECT_EQ(page.KeyCount, 10);
    EXPECT_EQ(page.NextKeyIndex, 9);
    EXPECT_EQ(page.Keys[9].Kind, Command::LinkPage);
    EXPECT_EQ(page.Keys[10].Kind, Command::Drawer);
    EXPECT_EQ(Rect(page.Keys[1].Place), (Rect{49, 50, 99, 70})); // neighbours share their border
    // Kept to compare every byte: an unknown style must not have removed or shifted a key before
    // giving up.
    const KeypadLayoutRecord before = page;
    KeyGrid_Apply(page, 2); // no such style
    EXPECT_TRUE(std::ranges::equal(BytesOf(page), BytesOf(before)));
}

TEST_F(PictureShop, PagesOfAFamilyShareTheirFunctionKeys) {
    constexpr uint8_t family = 3;
    Folder_CreatePath("\\Flash Disk\\Layer\\ZQ\\Bin\\KEYPAD_01");
    KeypadLayoutRecord first = NewPage(4, PageKind::FunctionalArea), second = NewPage(5, PageKind::Sales);
    first.PictureNo = second.PictureNo = family;
    AddKey(second, Command::Payment, 1);
    AddKey(first, Command::Drawer);
    AddKey(first, Command::Document, 2);
    // Page 4 keeps the drawer for itself, and the document key behind it becomes shared. Page 5
    // claims a shared key but has nothing at index 1 yet, so the document found there later comes
    // from page 4.
    first.KeyCount = second.SharedKeyCount = 1;
    first.SharedKeyCount = 1;
    Store(first);
    Store(second);
    ASSERT_TRUE(SharedKeys_Save(first));
    KeyLayers_RunPending(RoomPages);
    ASSERT_TRUE(Keypad_Read(second, 5));
    EXPECT_EQ(second.All().size(), 2u);
    EXPECT_EQ(second.Keys[0].Kind, Command::Payment);
    EXPECT_EQ(second.Keys[1].Kind, Command::Document);
}

TEST_F(PictureShop, WaitersGetAsManyPagesAsTheyNeed) {
    KeypadLayoutRecord page = NewPage(9, PageKind::Waiters);
    page.WaiterMenus = 1;
    for (int i = 0; i < 4; i++) AddKey(page, Command::Operator).Type = 3;
    page.BackKeyIndex = 4;
    page.NextKeyIndex = 5;
    AddKey(page, Command::None);
    AddKey(page, Command::None);
    Store(page);
    const auto put = [&](int n, auto change) {
        Data.Put<WaiterRecord>(static_cast<uint16_t>(n), "Waiter", [&](WaiterRecord& waiter) {
            waiter.MenuSlots = 0x10; // the first menu, in the second place
            change(waiter);
        });
    };
    for (int n = 1; n <= 9; n++) put(n, [](WaiterRecord&) {});
    put(10, [](WaiterRecord& waiter) { waiter.Disabled = 1; });
    put(11, [](WaiterRecord& waiter) { waiter.MenuSlots = 2; });
    for (int round = 0; round < 2; round++) { // the second time they take the same numbers
        KeyLayers_RunPending(WaiterKeys);
        const auto pages = Generated(PageKind::Waiters);
        // Nine waiters on four keys a page make 4 + 4 + 1; the disabled one and the one with other
        // menu slots get no key. The pages are 30 to 32, so the middle one starts with waiter 5
        // and leads back to 30 and on to 32.
        ASSERT_EQ(pages.size(), 3u);
        ASSERT_TRUE(Keypad_Read(page, pages[1].Number));
        EXPECT_EQ(page.Keys[0].Value, 5u);
        EXPECT_EQ(page.Keys[4].Value, 30u);
        EXPECT_EQ(page.Keys[5].Value, 32u);
        ASSERT_TRUE(Keypad_Read(page, pages[2].Number));
        EXPECT_EQ(page.Keys[0].Value, 9u);
        EXPECT_FALSE(page.Keys[1].On || page.Keys[5].On);
    }
    EXPECT_EQ(KeyPage_Number(KeyPage::LogIn), 30);
}

TEST_F(PictureShop, ATillThatDrawsNoKeysKeepsAPictureOfEachPage) {
    KeypadLayoutRecord page = NewPage(1, PageKind::Sales);
    AddKey(page, Command::Item);
    Store(page);
    Data.Put<GroupRecord>(1, "Wines", [](GroupRecord& group) { group.EnabledOnRqm = 1; });
    // Item 7 below names department 500, and that one names group 1, which is enabled.
    Data.Put<PluRecord>(500, "Wines", [](PluRecord& department) {
        department.Type = PluType::Department;
        department.DeptNumber = department.Priority = department.GroupIndex = department.NoKitchenSplit = 1;
    });
    PluRecord record{};
    record.Priority = record.MenuFlags = 1;
    record.DeptIndex = 500;
    strcpy(record.Description, "Chinon");
    CPluCursor item;
    ASSERT_NE(Dept_PlaceItem(item, 7, record), CDeptCursor::Refused);
    ASSERT_TRUE(item.Write(7));
    KeyLayers_RunPending(AllPages);
    EXPECT_TRUE(File_Exists(PagePicture(30)));
    const auto list = File_Read("\\Flash Disk\\Menu\\PreloadList.lst");
    ASSERT_TRUE(list);
    EXPECT_EQ(std::string(list->begin(), list->end()), "030_Layer.bmp 0 0\n");

    // Nothing has changed: no picture is drawn. A new name: it is.
    File_Delete(PagePicture(30));
    // The picture was deleted so that its return shows whether the builder has drawn. A missing
    // file alone doesn't make it draw.
    KeyLayers_RunPending(SalesPages);
    EXPECT_FALSE(File_Exists(PagePicture(30)));
    CGroupCursor group;
    group.Read(1);
    // Clearing this is enough to have the page drawn again; the group is still named Wines.
    group.Record.RenderedMenus = 0;
    group.Write();
    KeyLayers_RunPending(SalesPages);
    EXPECT_TRUE(File_Exists(PagePicture(30)));
}

} // namespace
