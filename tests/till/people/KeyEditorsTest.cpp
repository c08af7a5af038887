// A manager changes what the keys of the sale do.
#include "core/file/DataFolders.h"
#include "data/items/DeptCursor.h"
#include "data/keys/KeyPages.h"
#include "data/records/Groups.h"
#include "data/records/Texts.h"
#include "data/table/MasterEdit.h"
#include "setup/keys/CondimentChain.h"
#include "setup/layouts/KeyFunctions.h"
#include "till/CustomerDesk.h"
#include "till/SettingsHand.h"
#include "zones/CondimentsZones.h"
#include "zones/DepartmentsZones.h"
#include "zones/IconPickerZones.h"
#include "zones/ItemKeysZones.h"
#include "zones/KeyFunctionsZones.h"
#include "zones/LayoutEditorZones.h"
#include "zones/LayoutTemplatesZones.h"
#include "zones/ListSelectionZones.h"
#include "zones/Screens.h"

namespace {

// Plays a manager who reworks item keys, departments, categories, condiments and key pages by
// touch, then checks what was stored. Screens are worked through Till and SettingsHand, while
// records are read or prepared inside till.Do. Touches land on whatever is shown at that moment,
// so the order of steps matters: a list has to be open before a row is picked, and a key is
// touched before its function is changed. Where a test calls Run twice on one TillFolder, the
// second run works with what the first one left behind.
constexpr Point FirstKey{390, 200}, SecondKey{530, 200}, ThirdKey{670, 200}, LastKey{950, 580};

// Login comes before the first screen, and the screens are entered in the order given. The hand is
// returned for tests that go on with forms; those that merely touch the till drop it.
SettingsHand ManagerGoesTo(Till& till, std::initializer_list<uint16_t> way) {
    SettingsHand hand(till);
    hand.LogIn();
    for (const uint16_t screen : way) hand.GoTo(screen);
    return hand;
}

// Touching the row marks it and Ok takes it, so a list must be open and show the text before this
// is called.
void PickRow(Till& till, std::string_view row) {
    till.TouchText(row);
    till.TouchButton(ListSelectionZones::Ok);
}

// Of the page with which the sale begins
std::vector<uint16_t> ItemsOnKeys(Till& till) {
    // The order is that in which the page stores its own keys. A key counts when it sells an item
    // and its value is not 0, so a hidden item shortens the list instead of leaving a zero in it.
    std::vector<uint16_t> items;
    till.Do([&] {
        KeypadLayoutRecord page;
        Keypad_Read(page, KeyPage_OfMenu(0));
        for (const KeypadKey& key : page.Own())
            if (key.Kind == Command::Item && key.Value) items.push_back(key.LowValue());
    });
    return items;
}

TEST(ItemKeys, ANewItemIsSoldTheNextDay) {
    TillFolder folder;
    folder.Run([](Till& till) {
        ManagerGoesTo(till, {Screens::KeyLayers, Screens::ItemKeys});
        till.TouchAt(LastKey);
        // This list may or may not come up after the touch, so it is answered only when seen;
        // otherwise the row would be looked for on the wrong screen.
        if (till.Shows("New item in")) PickRow(till, "+ ");
        till.Type("matcha\r");
        till.Touch(ItemKeysZones::Price);
        // The price is typed in its smallest unit: 450 is shown as 4,50 in the sale.
        till.Type("450\r");
        KeepPicture(till, "item-keys");
        till.TouchButton(ItemKeysZones::Save);
        EXPECT_TRUE(till.Shows("matcha"));
    });
    // A second run on the same folder, with a fresh login, proves that key and price were stored
    // and did not just live in the editor.
    folder.Run([](Till& till) {
        till.Type("1234\r");
        till.TouchText("matcha");
        EXPECT_TRUE(till.Shows("4,50"));
    });
}

TEST(ItemKeys, AreSwappedMovedHiddenAndBroughtBack) {
    TillFolder().Run([](Till& till) {
        ManagerGoesTo(till, {Screens::KeyLayers, Screens::ItemKeys});
        // This list is the expected order and is changed in step with the screen. From A, B, C the
        // swap of first and third makes C, B, A, and moving the first key to the end makes B, A,
        // ..., C.
        std::vector<uint16_t> items = ItemsOnKeys(till);
        till.TouchAt(FirstKey);
        till.TouchButton(ItemKeysZones::Swap);
        till.TouchAt(ThirdKey);
        std::swap(items[0], items[2]);
        EXPECT_EQ(ItemsOnKeys(till), items);

        till.TouchAt(FirstKey);
        till.TouchButton(ItemKeysZones::Move);
        till.TouchAt(LastKey);
        std::ranges::rotate(items, items.begin() + 1);
        EXPECT_EQ(ItemsOnKeys(till), items);

        // items[1] is by now what the second key sells, A in the example. Its name is fetched
        // because the list that opens later is searched by text, not by number.
        std::string name;
        till.Do([&] {
            CPluCursor item;
            item.Read(items[1]);
            name = item.Name.View();
        });
        till.TouchAt(SecondKey);
        till.TouchButton(ItemKeysZones::Hide);
        EXPECT_EQ(ItemsOnKeys(till).size(), items.size() - 1);
        till.TouchAt(LastKey);
        PickRow(till, name);
        // Leaving raises a question, and yes is answered before the last check. The item hidden
        // from the second key now ends the page.
        till.Touch(ItemKeysZones::Back);
        till.Answer(true);
        EXPECT_EQ(ItemsOnKeys(till).back(), items[1]);
    });
}

TEST(ItemKeys, APhotoIsStoredWithItsItem) {
    TillFolder().Run([](Till& till) {
        ManagerGoesTo(till, {Screens::KeyLayers, Screens::ItemKeys});
        const uint16_t item = ItemsOnKeys(till).front();
        const Path file("|s\\PLU|5#.bmp", {DataFolder(DataFolders::Items), item});
        CPluCursor stored;
        till.Do([&] {
            stored.Read(item);
            // A colour other than 0 is stored first, since the last check expects saving the photo
            // to set it to 0. Without this step that check could pass on a record that was never
            // changed.
            stored.Record.KeyPlacement[1].Colour = 5;
            EXPECT_TRUE(stored.Write());
        });
        till.TouchAt(FirstKey);
        PlugInAPhoto(till, "001");
        till.TouchButton(ItemKeysZones::Photo);
        till.Touch(IconPickerZones::Slot);
        // Picking the picture does not write the file yet; it appears with Save.
        EXPECT_FALSE(File_Exists(file));
        till.TouchButton(ItemKeysZones::Save);
        KeepPicture(till, "item-photo");
        EXPECT_TRUE(File_Exists(file) && ItemsOnKeys(till).front() == item);
        // The record is read anew, because stored still holds the copy with colour 5.
        till.Do([&] { EXPECT_TRUE(stored.Read(item) && stored.Record.KeyPlacement[1].Colour == 0); });
    });
}

TEST(ItemKeys, ADoublePressGivesADepartmentItsPhoto) {
    TillFolder().Run([](Till& till) {
        CDeptCursor first;
        till.Do([&] {
            first.FindByNumber(1);
            first.Record.NoKitchenSplit = 0;
            // A department is kept as a PluRecord under its own number, which is why its photo
            // below follows the same file name pattern as that of an item.
            MasterEdit<PluRecord>::Store(first.Number, first.Record);
        });
        ManagerGoesTo(till, {Screens::KeyLayers, Screens::ItemKeys});
        PlugInAPhoto(till, "001");
        till.Do([] {
            // Both presses are posted in one step, 2 pixels apart and with no release between
            // them, so the second does not hit exactly the same spot.
            App.Touches.Post({FirstKey.X, FirstKey.Y, TouchPhase::Press});
            App.Touches.Post({FirstKey.X + 2, FirstKey.Y, TouchPhase::Press});
        });
        // No Save follows here: unlike the photo of an item, that of a department is on disk once
        // it is picked.
        till.Touch(IconPickerZones::Slot);
        KeepPicture(till, "department-photo");
        EXPECT_TRUE(File_Exists(Path("|s\\PLU|5#.bmp", {DataFolder(DataFolders::Items), first.Number})));
    });
}

TEST(Departments, TakeTheirItemsToAnotherGroup) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerGoesTo(till, {Screens::Departments});
        till.TouchButton(DepartmentsZones::New);
        // The escape \x12 ends before the s because s is no hexadecimal digit. A name beginning
        // with a to f would be drawn into the number, so such a literal would have to be split.
        hand.Type("Description", "\x12soups");
        hand.Picture("department");
        hand.Save();
        EXPECT_TRUE(hand.MayTouch("soups"));

        CDeptCursor first;
        CGroupCursor other;
        // The neighbouring group is read only when the department was found. first keeps its name
        // and its list of items from before the change, and the steps below use both.
        till.Do([&] { first.FindByNumber(1) && other.Read(first.Record.GroupIndex + 1); });
        hand.Open(first.Name.View());
        hand.Choose("Group", other.Name.View());
        hand.Save();
        till.Do([&] {
            CPluCursor item;
            // The group was changed on the department alone, yet each of its items must carry the
            // new one.
            for (const uint16_t n : first.Items) EXPECT_TRUE(item.Read(n) && item.Record.GroupIndex == other.Number);
        });
        // Erasing is refused while items belong to the department, and the answer just closes the
        // message.
        hand.Second();
        EXPECT_TRUE(till.Shows("it has items")) << "so it stays";
        till.Answer(true);

        hand.Open("soups");
        till.TouchButton(DepartmentsZones::Lists);
        EXPECT_EQ(till.Screen(), Screens::ListLinks);
    });
}

TEST(Categories, AreRenamed) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerGoesTo(till, {Screens::Navigation, Screens::Categories});
        // Rows are 22 high and start at 140, so 140 + 3 * 22 + 10 = 216 falls into the fourth row,
        // which is category 4.
        till.TouchAt({200, 140 + 3 * 22 + 10});
        hand.Action();
        till.Type("\x12shop\r");
        till.Do([] {
            TableCursor<CategoryRecord> category;
            EXPECT_TRUE(category.Read(4) && Text(category.Record.Name) == "shop");
        });
    });
}

TEST(Condiments, AreAddedPricedAndMoved) {
    TillFolder().Run([](Till& till) {
        ManagerGoesTo(till, {Screens::Condiments});
        till.TouchAt({100, 130});
        for (const char* name : {"cinnamon\r", "honey\r"}) {
            till.TouchButton(CondimentsZones::New);
            till.Type(name);
        }
        // The row added last is the selected one, so Up lifts honey above cinnamon. The selection
        // goes with it, and the price of 50 lands on honey as well.
        till.TouchButton(CondimentsZones::Up);
        KeepPicture(till, "condiments");
        till.TouchButton(CondimentsZones::Price);
        till.Type("50\r");
        till.Touch(CondimentsZones::Back);
        till.Answer(true);
        till.Do([] {
            std::vector<CondimentRow> rows = Condiments_LoadGroup(1);
            // Guards the index below: with fewer than two rows, size() - 2 would wrap round to a
            // huge number.
            ASSERT_GE(rows.size(), 2u);
            const CondimentRow honey = rows[rows.size() - 2];
            EXPECT_TRUE(honey.Name == "Honey" && honey.Price == 50 && rows.back().Name == "Cinnamon");

            rows.erase(rows.end() - 2);
            EXPECT_EQ(Condiments_SaveGroup(rows, 1), CondimentsSaved::Yes);
            EXPECT_EQ(Condiments_LoadGroup(1).size(), rows.size());
            // One row more than the whole table can hold must be turned down with NoRoom, whatever
            // else is stored.
            rows.resize(Table_Capacity<CondimentRecord>() + 1u);
            EXPECT_EQ(Condiments_SaveGroup(rows, 1), CondimentsSaved::NoRoom);
        });
    });
}

TEST(KeyPages, AKeyGetsAnotherFunctionAndAnotherPlace) {
    constexpr Point covers{470, 660}, course{570, 660};
    constexpr uint16_t cheque = 6;
    TillFolder folder;
    folder.Run([&](Till& till) {
        SettingsHand hand = ManagerGoesTo(till, {Screens::KeyLayers});
        hand.Picture("key-pages");
        hand.Open("Sale");
        till.Touch(LayoutEditorZones::Elsewhere);
        till.TouchAt({900, 200});
        till.TouchAt(covers);
        till.Touch(LayoutEditorZones::Function);
        KeepPicture(till, "key-functions");
        till.Touch(KeyFunctionsZones::Payment);
        PickRow(till, "Cheque");
        KeepPicture(till, "key-pictures");
        till.Touch(IconPickerZones::Slot + 1);
        // The payment key goes to the place of course, and the key then found at covers becomes
        // Tips. If the second edit still followed the old selection, the payment would be
        // overwritten and the last check would fail.
        till.Touch(LayoutEditorZones::Move);
        till.TouchAt(course);
        till.TouchAt(covers);
        till.Touch(LayoutEditorZones::Function);
        till.Touch(KeyFunctionsZones::Tips);
        till.Touch(IconPickerZones::Slot + 2);
        KeepPicture(till, "layout-editor");
        till.Touch(LayoutEditorZones::Done);
        hand.Exit();
    });
    folder.Run([&](Till& till) {
        till.Type("1234\r");
        KeepPicture(till, "edited-page");
        // This is the page the sale works with after login, so the check goes beyond the stored
        // record. The range has a name so that the iterator found in it stays usable.
        const auto keys = till.Records().KeyPage.Own();
        const auto key = std::ranges::find_if(keys, [&](auto& one) { return Rect(one.Place).Holds(course); });
        EXPECT_TRUE(key != keys.end() && key->Kind == Command::Payment && key->Value == cheque);
    });
}

TEST(KeyPages, AKeyOfTheFunctionalAreaChangesOnAllPagesOfItsFamily) {
    constexpr Point covers{470, 660};
    constexpr uint16_t cheque = 6;
    TillFolder().Run([&](Till& till) {
        till.Do([&] { // the key becomes the last of its template, and a shared one
            KeypadLayoutRecord page;
            Keypad_Read(page, KeyPage_OfMenu(0));
            // Copied out because the next read overwrites page with the template.
            const uint16_t number = page.PictureNo;
            Keypad_Read(page, number);
            KeypadKey& key = *std::ranges::find_if(page.Keys, [&](auto& one) { return Rect(one.Place).Holds(covers); });
            // exchange leaves an empty key in the old slot, so the key exists once. KeyCount stays
            // as it is: the shared key lies behind the page's own ones and is the last that All()
            // gives.
            page.Keys[page.KeyCount] = std::exchange(key, KeypadKey{});
            page.SharedKeyCount = 1;
            EXPECT_TRUE(Keypad_Write(page, number));
        });
        SettingsHand hand = ManagerGoesTo(till, {Screens::KeyLayers});
        hand.Open("Sale");
        till.Touch(LayoutEditorZones::Elsewhere);
        till.TouchAt({900, 200});
        till.TouchAt(covers);
        till.Touch(LayoutEditorZones::Function);
        till.Touch(KeyFunctionsZones::Payment);
        PickRow(till, "Cheque");
        till.Touch(LayoutEditorZones::Done);
        // Done must not end with a message. The edit was made on Sale but is looked up on the page
        // of menu 0, which has it only if the shared key was carried over.
        EXPECT_FALSE(till.HasBox());
        hand.Exit();
        till.Do([&] {
            KeypadLayoutRecord page;
            ASSERT_TRUE(Keypad_Read(page, KeyPage_OfMenu(0)) && page.SharedKeyCount == 1);
            EXPECT_TRUE(page.All().back().Kind == Command::Payment && page.All().back().Value == cheque);
        });
    });
}

TEST(KeyPages, FollowANewerVersionUnlessTheirOwnerHasChangedThem) {
    constexpr uint16_t sale = 1, payment = 3;
    constexpr Point tables{370, 660};
    TillFolder folder;
    folder.Run([&](Till& till) {
        SettingsHand hand = ManagerGoesTo(till, {Screens::KeyLayers});
        hand.Open("Payment");
        till.Touch(LayoutEditorZones::Elsewhere);
        till.TouchAt({900, 200});
        till.TouchAt(tables);
        till.Touch(LayoutEditorZones::Function);
        till.Touch(KeyFunctionsZones::Tips);
        till.Touch(IconPickerZones::Slot);
        till.Touch(LayoutEditorZones::Done);
        hand.Exit();
    });
    // Between the runs the layout files are rewritten, standing in for a newer version. Both get a
    // Drawer key at tables, but the owner has already turned that key of Payment into Tips.
    for (const uint16_t n : {sale, payment}) {
        const Path file("|s\\|3#\\|3#_Layer.bin", {DataFolder(DataFolders::Layer), n, n});
        KeypadLayoutRecord page;
        ASSERT_TRUE(Record_Load(file, page));
        // The key at tables changes its kind alone; of the others, payment and document keys get
        // the value 9. So kind and value can be checked apart.
        for (KeypadKey& key : page.Keys)
            if (Rect(key.Place).Holds(tables))
                key.Kind = Command::Drawer;
            else if (key.Kind == Command::Payment || key.Kind == Command::Document)
                key.Value = 9;
        ASSERT_TRUE(Record_Save(file, page));
    }
    folder.Run([&](Till& till) {
        const auto functionOf = [&](uint16_t n) {
            KeypadLayoutRecord page;
            till.Do([&] { EXPECT_TRUE(Keypad_Read(page, n)); });
            const auto keys = page.Own();
            return std::ranges::find_if(keys, [&](auto& key) { return Rect(key.Place).Holds(tables); })->Kind;
        };
        // Payment keeps Tips because its owner changed it, while the untouched Sale takes Drawer
        // from the file.
        EXPECT_EQ(functionOf(payment), Command::Tips);
        EXPECT_EQ(functionOf(sale), Command::Drawer);
        EXPECT_EQ(functionOf(KeyPage_OfMenu(0)), Command::Drawer) << "the pages that are made of it, too";
        till.Type("1234\r");
        till.TouchKey(Command::Payment, 3); // which payment it is was the shop's choice
        till.TouchKey(Command::Document, 9);
    });
}

TEST(KeyPages, AreMadeFromATemplateAndErased) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerGoesTo(till, {Screens::KeyLayers});
        // 140 + 12 * 22 + 10 = 414 lies in the thirteenth row. Its action leads to the templates,
        // where Next turns four of them on.
        till.TouchAt({200, 140 + 12 * 22 + 10});
        hand.Action();
        for (int i = 0; i < 4; i++) till.Touch(LayoutTemplatesZones::Next);
        KeepPicture(till, "layout-template");
        till.Touch(LayoutTemplatesZones::Take);
        till.Type("bar\r");
        till.Touch(LayoutEditorZones::Done);
        // A finished page is offered at once as a target for keys that link to pages, as the last
        // in the list.
        till.Do([] { EXPECT_EQ(KeyFunctions_Of(static_cast<uint16_t>(Command::LinkPage)).back().Name, "bar"); });
        hand.Second();
        till.Answer(true);
        EXPECT_FALSE(till.Shows("bar"));
        hand.Row("Payment");
        // The same step erased bar after a yes, but here it is refused, and the answer closes the
        // message instead of confirming.
        hand.Second();
        EXPECT_TRUE(till.Shows("the till needs it")) << "it is the only page of its kind";
        till.Answer(true);
    });
}

} // namespace
