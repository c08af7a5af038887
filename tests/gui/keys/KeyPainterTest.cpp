/*
 * Checks what KeyPainter draws for a page of keys: boxes, frames, photos, captions and prices.
 * SetUp prepares folders, records and a display; a test then changes records or style files, adds
 * keys to Layout and calls Draw. At reads single pixels back from the display and Texts the
 * captions written there. Draw doesn't clear the page first, so a test that compares two drawings
 * has to mind what the first one left.
 */
#include "gui/keys/KeyPainter.h"

#include "Shop.h"
#include "core/Colours.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/items/DeptCursor.h"
#include "data/records/Groups.h"
#include "gui/draw/Display.h"

#include <gtest/gtest.h>

namespace {

constexpr uint16_t Wines = 5, Department = 20, Item = 42;
// All different, so that one pixel tells which layer it comes from.
constexpr Colour Page = 0x14264A, Frame = 0x00FF00, Photo = 0x0000FF, SeeThrough = 0xFFFFFF;
constexpr int Width = 100, Height = 60;

// One page of keys, 100 x 60 pixels each, side by side.
class Keys : public testing::Test {
protected:
    // The folders must be configured and present before a test saves pictures into them. The style
    // folders begin with the number that UseStyle sets.
    void SetUp() override {
        ConfigRecord config{};
        const auto name = [&config](DataFolders folder, const char* path) {
            strcpy(config.Folders[static_cast<int>(folder)], path);
        };
        name(DataFolders::Style, "\\Flash Disk\\Style");
        name(DataFolders::Items, "\\Flash Disk");
        name(DataFolders::Layer, "\\Flash Disk\\Layer");
        Config_Use(config);
        for (const char* folder : {"Style", "Style/005_Frame", "Style/012_Ground", "Layer", "Layer/007"})
            std::filesystem::create_directory(Store.Root.Folder + "/Flash Disk/" + folder);

        // The group and its department have the same colour, number 14, which the tests expect on
        // keys without a style.
        Store.Put<GroupRecord>(Wines, "Wines", [](GroupRecord& group) { group.BackColours[0] = 14; });
        Store.Put<PluRecord>(Department, "Red", [](PluRecord& department) {
            department.Type = PluType::Department;
            department.GroupIndex = Wines;
            department.DeptKeyColours[0] = 14;
        });
        PutItem([](PluRecord&) {});
        TextMap::Wanted = true;
        // Wide enough for five keys.
        App.StartDisplay(500, 100, nullptr);
        App.FillRect(0, WholeArea, Page);
    }
    // Display, text map and configuration are shared by the process, so later tests must not find
    // them changed.
    void TearDown() override {
        App.StopDisplay();
        TextMap::Wanted = false;
        Config_Use({});
    }

    // The change runs last and can therefore overrule the defaults. It starts from a new record
    // each time, so nothing is left of an earlier change.
    void PutItem(auto change) {
        Store.Put<PluRecord>(Item, "Chinon", [&](PluRecord& item) {
            item.DeptIndex = Department;
            item.Priority = 1;
            item.Prices[0] = 650;
            change(item);
        });
    }
    // The style belongs to the department, so it changes the look of all keys of its items.
    void UseStyle(uint8_t style) {
        CDeptCursor department;
        ASSERT_TRUE(department.Read(Department));
        department.Record.DeptKeyStyles[0] = style;
        ASSERT_TRUE(department.Write());
    }
    void AddKey(Command kind, uint32_t value) {
        KeypadKey& key = Layout.Keys[Layout.KeyCount];
        // The keys stand in the order they are added: the third one begins at x = 200.
        const auto x = static_cast<uint16_t>(Layout.KeyCount * Width);
        key.On = 1;
        key.Kind = kind;
        key.Value = value;
        key.Place = {x, 0, static_cast<uint16_t>(x + Width), Height};
        Layout.KeyCount = Layout.KeyCount + 1;
    }
    void Draw(const PaintRules& rules = {}) { KeyPainter().DrawKeys(0, Layout, rules); }

    static Colour At(int x, int y) { return App.SaveArea(0, {x, y, x, y})->At({0, 0}); }
    static std::vector<std::string> Texts() {
        std::vector<std::string> texts;
        for (const ShownText& text : App.TextsOn(0)) texts.push_back(text.Text);
        return texts;
    }
    // A frame or ground with a see-through corner and middle.
    static void SaveKeyPicture(const char* path) {
        // The corner is see-through up to 5, 5 and the window in the middle goes from 40, 20 to
        // 60, 40.
        Surface picture(Width, Height);
        picture.Fill(WholeArea, Frame);
        picture.Fill({0, 0, 5, 5}, SeeThrough);
        picture.Fill({40, 20, 60, 40}, SeeThrough);
        ASSERT_TRUE(SavePicture(picture, WholeArea, path, PictureFormat::Bmp24));
    }

    Shop Store;
    KeypadLayoutRecord Layout = [] {
        KeypadLayoutRecord layout{};
        // These are key numbers, and 0 would name the first key, so none has to be said outright.
        layout.BarBackKey = layout.BarNextKey = layout.BackKeyIndex = layout.NextKeyIndex = KeypadLayoutRecord::NoKey;
        layout.GroupNo = Wines;
        return layout;
    }();
};
using Names = std::vector<std::string>;

TEST_F(Keys, AreBoxesInTheirDepartmentsColourWithoutAStyle) {
    AddKey(Command::Item, Item);
    // A link key carries its department in the upper 16 bits.
    AddKey(Command::LinkPage, Department << 16);
    Draw();
    EXPECT_EQ(Texts(), (Names{"Chinon", "Red"}));
    EXPECT_EQ(At(3, 3), Color_FromIndex(14));
    EXPECT_EQ(At(103, 3), Color_FromIndex(14));
}

TEST_F(Keys, StayBlankWhereNothingIsToBeShown) {
    AddKey(Command::Item, 0);
    AddKey(Command::Item, 77); // no such item
    AddKey(Command::Item, Item);
    Layout.Keys[2].Hidden = 1;
    AddKey(Command::Item, Item);
    // The fourth key shows a valid item but is also the one for the next page, and so it stays
    // blank.
    Layout.NextKeyIndex = 3;
    AddKey(Command::Digit, 1);
    Draw();
    EXPECT_EQ(Texts(), Names{});
    // With the key no longer hidden, priority 0 alone must keep the item off the page. Not even a
    // box is drawn, as the pixel in the third key shows.
    PutItem([](PluRecord& item) { item.Priority = 0; });
    Layout.Keys[2].Hidden = 0;
    Draw();
    EXPECT_EQ(Texts(), Names{});
    EXPECT_EQ(At(203, 3), Page);
}

TEST_F(Keys, ShowTheirPhotoUnderAFrameOrOnAGround) {
    SaveKeyPicture("\\Flash Disk\\Style\\005_Frame\\KEY0x.bmp");
    SaveKeyPicture("\\Flash Disk\\Style\\012_Ground\\KEY0x.bmp");
    Surface photo(80, 50);
    photo.Fill(WholeArea, Photo);
    // The file name carries the item number, 42, in five digits.
    ASSERT_TRUE(SavePicture(photo, WholeArea, "\\Flash Disk\\PLU00042.bmp", PictureFormat::Bmp24));
    // Look 1 is the photo alone, look 2 further down adds the name.
    PutItem([](PluRecord& item) { item.KeyLook = 1; });
    AddKey(Command::Item, Item);
    UseStyle(5);
    Draw();
    EXPECT_EQ(At(20, 10), Frame);
    EXPECT_EQ(At(50, 30), Photo); // seen through the frame
    // Corner of the frame, where neither frame nor photo covers the page.
    EXPECT_EQ(At(2, 2), Page);
    KeyGeometry places{};
    // This place covers 20, 10 but ends at x = 30, before the window begins at 40.
    places.Photo = {10, 5, 30, 35}; // where the frame has no window
    ASSERT_TRUE(File_Replace("\\Flash Disk\\Style\\005_Frame\\KeyFoto0x.bin", BytesOf(places)));
    Draw();
    EXPECT_EQ(At(20, 10), Photo) << "a frame without a window doesn't hide it";
    // On a ground the photo lies on top, so no window is needed; the ground shows beside it at 2,
    // 30.
    UseStyle(12);
    Draw();
    EXPECT_EQ(At(20, 10), Photo);
    EXPECT_EQ(At(2, 30), Frame);
    EXPECT_EQ(Texts(), Names{}); // a photo alone has no caption
}

TEST_F(Keys, WriteTheWholeNameBelowAPhoto) {
    SaveKeyPicture("\\Flash Disk\\Style\\005_Frame\\KEY0x.bmp");
    KeyGeometry places{};
    // The caption has nearly the whole width, so the name must come out as one text, neither cut
    // nor broken.
    places.Caption = {3, 34, 97, 60};
    ASSERT_TRUE(File_Replace("\\Flash Disk\\Style\\005_Frame\\KeyFoto0x.bin", BytesOf(places)));
    Store.Put<PluRecord>(Item, "Boeuf bourguignon", [](PluRecord& item) {
        item.DeptIndex = Department;
        item.Priority = 1;
        item.KeyLook = 2;
    });
    UseStyle(5);
    AddKey(Command::Item, Item);
    Draw();
    EXPECT_EQ(Texts(), Names{"Boeuf bourguignon"});
}

// The long word must not be cut, be it a name of its own or part of one. The item's name breaks at
// the blank, which gives two texts.
TEST_F(Keys, WriteAWholeWordThatIsWiderThanUsual) {
    const std::string word = "Accompagnements";
    Store.Put<GroupRecord>(6, word);
    Store.Put<PluRecord>(Item, word + " bio", [](PluRecord& item) {
        item.DeptIndex = Department;
        item.Priority = 1;
    });
    AddKey(Command::GroupPage, 6);
    AddKey(Command::Item, Item);
    Draw();
    EXPECT_EQ(Texts(), (Names{word, word, "bio"}));
}

TEST_F(Keys, TellThePriceAndFadeWhenTheItemIsOff) {
    Store.Settings([](SetupRecord& settings) { settings.ShowPluPrice = 1; });
    AddKey(Command::Item, Item);
    Draw();
    EXPECT_EQ(Texts().back(), "6,50");
    // Without a new page, the pixel read below could still be mixed with the box from the first
    // drawing.
    App.FillRect(0, WholeArea, Page);
    PutItem([](PluRecord& item) { item.Disabled = 1; });
    Draw();
    // The price is gone as well when the item is off.
    EXPECT_EQ(Texts(), Names{"Chinon"});
    EXPECT_EQ(At(3, 3), 0u); // only a pale rest of the blue is left
    // When not live, the key keeps its full colour although the item is off.
    Draw({.Live = false});
    EXPECT_EQ(At(3, 3), Color_FromIndex(14));
}

TEST_F(Keys, ShowTheGroupThatIsOpen) {
    Surface on(Width, Height), off(Width, Height);
    on.Fill({1, 1, -1, -1}, 0x111111);
    off.Fill({1, 1, -1, -1}, 0x222222);
    ASSERT_TRUE(SavePicture(on, WholeArea, "\\Flash Disk\\Layer\\007\\007_KeyHXUOn.Bmp", PictureFormat::Bmp24));
    ASSERT_TRUE(SavePicture(off, WholeArea, "\\Flash Disk\\Layer\\007\\007_KeyHXUOff.Bmp", PictureFormat::Bmp24));
    KeypadLayoutRecord base{};
    strcpy(base.Name, "Sale");
    // Layout.PictureNo below names keypad 1, and that keypad's own number 7 leads to the folder
    // Layer\007.
    base.PictureNo = 7;
    ASSERT_TRUE(Keypad_Write(base, 1));
    Store.Put<GroupRecord>(6, "Beers", [](GroupRecord& yellow) { yellow.BackColours[0] = 6; });
    Layout.PictureNo = 1;
    // Wines is the layout's own group, so this key gets the On picture and the others the Off
    // picture.
    AddKey(Command::GroupPage, Wines);
    AddKey(Command::GroupPage, 6);
    AddKey(Command::GroupPage, FavouritesGroup);
    Draw();
    EXPECT_EQ(Texts(), (Names{"Wines", "Beers", "\xAB"}));
    EXPECT_EQ(At(5, 5), 0x111111u);
    EXPECT_EQ(At(105, 5), 0x222222u);
    // The second key alone. Its ground is 0x222222, so a white pixel can come only from the
    // caption.
    const auto name = App.SaveArea(0, {Width, 0, 2 * Width - 1, Height - 1});
    bool isWhite = false;
    for (int16_t x = 0; x < Width; x++)
        for (int16_t y = 0; y < Height; y++) isWhite |= name->At({x, y}) == 0xFFFFFF;
    EXPECT_TRUE(isWhite) << "the colour's own black is for yellow ground";
}

} // namespace
