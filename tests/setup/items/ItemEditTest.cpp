/*
 * Tests the editing of items with their stock, notes and barcodes, the item list, and the
 * composing of menus, each in a small shop of its own. An edit is made for one or several item
 * numbers, collects what is set and writes it to the items in Save. The helpers Stored, Members
 * and Rendered read the records afresh, so they show what was really stored and not what the edit
 * holds. Questions to the user go through AnswerMessage, which a test may replace.
 */
#include "setup/items/editor/ItemEdit.h"
#include "Shop.h"
#include "bill/stock/StockControl.h"
#include "data/items/DeptCursor.h"
#include "data/items/ItemChanges.h"
#include "data/records/Groups.h"
#include "data/system/Audit.h"
#include "setup/items/CompositionEdit.h"
#include "setup/items/ItemExtras.h"
#include "setup/items/editor/ItemRows.h"

#include <gtest/gtest.h>

namespace {

using Numbers = std::vector<uint16_t>;

// Department 100 (group 3) has items 5, 7 and 12; department 101 (group 4) is empty.
struct ItemShop : Shop {
    ItemShop() {
        for (const uint16_t n : {100, 101}) {
            // Department 100 gets number 1 and group 3, department 101 gets number 2 and group 4.
            Put<GroupRecord>(n - 97, n == 100 ? "Drinks" : "Dishes",
                             [](GroupRecord& group) { group.RenderedMenus = 255; });
            Put<PluRecord>(n, n == 100 ? "WINES" : "FISH", [&](PluRecord& department) {
                department.Type = PluType::Department;
                department.DeptNumber = n - 99;
                department.GroupIndex = n - 97;
            });
        }
        for (const uint16_t n : {5, 7, 12}) {
            PluRecord item = PluRecord_MakeDefault(n);
            item.DeptIndex = 100;
            item.Prices[0] = item.Prices[1] = n * 100;
            item.Favorite = n == 7;
            item.Stock = 1;
            Item_Store(n, item);
        }
        // Storing an item can clear a bit here and set status bits. Both are put back, so that a
        // test sees just what its own save did.
        Put<GroupRecord>(3, "Drinks", [](GroupRecord& group) { group.RenderedMenus = 255; });
        SystemData_SetStatusBits(0);
        Stock().Load(Path(DataFolder) + "\\Stock.bin");
    }
    // The handler is global and may refer to variables of the test, so it must not outlive it.
    ~ItemShop() { AnswerMessage = nullptr; }
};

PluRecord Stored(uint16_t n) {
    CPluCursor item;
    EXPECT_TRUE(item.Read(n)) << n;
    return item.Record;
}
Numbers Members(uint16_t n) {
    CDeptCursor department;
    department.Read(n);
    return department.Items;
}
int Rendered(uint16_t n) {
    CGroupCursor group;
    group.Read(n);
    return group.Record.RenderedMenus;
}

TEST(ItemEdit, SeveralItemsGetWhatWasSetAndKeepTheRest) {
    const ItemShop shop;
    ItemEdit edit({5, 7, 12});
    EXPECT_FALSE(edit.ApplyFlags[ItemField::Prices] || edit.ApplyFlags[ItemField::Favorite] || edit.MaySave());
    edit.Set(ItemField::Prices, 999);
    edit.Set(ItemField::Prices + 1, 1);
    // Takes back the price just set, so each item keeps its own second price.
    edit.Leave(ItemField::Prices + 1);
    for (int touch = 0; touch < 3; touch++) edit.Toggle(ItemField::Favorite); // on, off, as they are
    edit.Toggle(ItemField::Printers + 31);
    edit.SetTax(2, ItemEdit::NoTax);
    // List 5 is asked for, but the items have no links yet, so it goes to the first place and
    // leaves no gap.
    edit.SetList(5, 9, 2);
    ASSERT_TRUE(edit.Save());
    for (const uint16_t n : {5, 7, 12}) {
        const PluRecord item = Stored(n);
        EXPECT_EQ(item.Prices[0], 999);
        EXPECT_EQ(item.Prices[1], n * 100);
        EXPECT_EQ(item.Favorite, n == 7);
        EXPECT_EQ(item.PrinterMask, 0x80000001);
        EXPECT_TRUE(item.TaxFree && item.Links[0] == 9 && item.LinkBytes[0] == 2 && item.Links[5] == 0);
    }
    // 254 is 255 without its lowest bit: one rendered page of the group is out of date. Group 4
    // has none of these items and keeps all its bits.
    EXPECT_EQ(Rendered(3), 254) << "their keys show the price";
    EXPECT_EQ(Rendered(4), 255);
    EXPECT_EQ(SystemData_GetStatusBits(), SalesPages);
}

TEST(ItemEdit, WhatAnItemOfAnotherTypeLinksIsNeverTouched) {
    ItemShop shop;
    shop.Put<PluRecord>(20, "Pizza", [](PluRecord& item) {
        item.Type = PluType::Multiple;
        item.Links[1] = 4;
    });
    ItemEdit edit({5, 20});
    edit.SetList(1, 9, 2);
    ASSERT_TRUE(edit.Save());
    EXPECT_EQ(Stored(20).Links[1], 4);
}

TEST(ItemEdit, ANewItemFollowsItsDepartmentAndExistsOnlyOnceItIsSaved) {
    const ItemShop shop;
    auto edit = ItemEdit::New(100);
    ASSERT_TRUE(edit && ItemEdit::New(101));
    // The new number follows the highest one, 12. The gap at 6 isn't filled.
    EXPECT_EQ(edit->Item.Number, 13);
    EXPECT_EQ(Members(101), Numbers());
    EXPECT_EQ(ItemEdit::New(101)->Item.Record.PrinterMask, 1u) << "the kitchen hears of a department's first dish";
    // An item without a name is stored under its number.
    edit->SetName("");
    ASSERT_TRUE(edit->Save());
    EXPECT_STREQ(Text(Stored(13).Description).CStr(), "PLU 13");
    EXPECT_TRUE(Stored(13).Prices[0] == 0 && Stored(13).Stock == 0 && Stored(13).GroupIndex == 3);
    EXPECT_EQ(Members(100), (Numbers{5, 7, 12, 13}));

    PluRecord moved = Stored(13);
    moved.DeptIndex = 101;
    // Changing the department in the record is enough: storing it moves the item between both
    // lists and takes over the new department's group.
    ASSERT_TRUE(Item_Store(13, moved));
    EXPECT_EQ(Members(100), (Numbers{5, 7, 12}));
    EXPECT_EQ(Members(101), Numbers{13});
    EXPECT_EQ(Stored(13).GroupIndex, 4);
    EXPECT_EQ(Rendered(4), 254);
}

TEST(ItemEdit, TypedStockIsWhatCanBeSoldAndADeliveryComesOnTopOfEachItemsOwn) {
    ItemShop shop;
    Stock().SetEntry({5, 10, 2});
    Stock().SetEntry({7, 1, 0});
    Stock().Book({0, 1}, 5, 3);
    ItemEdit one({5});
    // The 20 are what can be sold, so the 3 booked for a table come on top and make 23. The 2 sold
    // before the save are taken off, which leaves 21, and the delivery of 6 below makes 27.
    one.Set(ItemField::StockQuantity, 20);
    const SoldStock sold[] = {{5, 2}}; // before it is saved
    ASSERT_TRUE(Stock().TakeSold(sold, 1));
    ASSERT_TRUE(one.Save());
    ItemEdit both({5, 7});
    both.AddStock(6);
    ASSERT_TRUE(both.Save());
    EXPECT_EQ(Stock().GetLevel(5).Level, 27);
    EXPECT_EQ(Stock().GetLevel(5).Threshold, 2);
    EXPECT_EQ(Stock().GetLevel(7).Available, 7);

    const auto isClient = [&](bool is) { shop.Settings([=](SetupRecord& settings) { settings.Networked = is; }); };
    ItemEdit delivered({7});
    delivered.AddStock(4);
    isClient(true);
    EXPECT_FALSE(delivered.Save()) << "its server doesn't answer";
    isClient(false);
    // The failed save must neither lose the delivery nor book it: the second one adds the 4 once,
    // 7 + 4 = 11.
    EXPECT_TRUE(delivered.Save());
    EXPECT_EQ(Stock().GetLevel(7).Available, 11);

    PluRecord uncounted = Stored(7); // for a while
    uncounted.Stock = 0;
    ASSERT_TRUE(Item_Store(7, uncounted));
    ItemEdit again({7});
    // Counting starts again with the typed 30. The 11 left from before must not come into it.
    again.Set(ItemField::StockMode, 1);
    again.Set(ItemField::StockQuantity, 30);
    ASSERT_TRUE(again.Save());
    EXPECT_EQ(Stock().GetLevel(7).Available, 30);
}

TEST(ItemEdit, ACommonNoteTakesThePlaceOfThoseThatNobodyElseNames) {
    ItemShop shop;
    // Item 7 alone has note 1, while note 2 belongs to item 12 and also to item 30, which isn't
    // edited.
    for (const auto& [n, note] : {std::pair<uint16_t, uint16_t>{7, 1}, {12, 2}, {30, 2}}) {
        shop.Put<NoteRecord>(note);
        shop.Put<PluRecord>(n, "Noted", [&](PluRecord& item) { item.NoteIndex = note; });
    }
    ItemEdit edit({5, 7, 12});
    Stringx("Serve chilled").CopyTo(edit.ChangeNote().Lines[0], '\0');
    ASSERT_TRUE(edit.Save());
    EXPECT_TRUE(Stored(5).NoteIndex == 3 && Stored(12).NoteIndex == 3);
    // Nobody names note 1 any more, so it goes. Item 30 still needs note 2.
    EXPECT_FALSE(CNoteCursor().Read(1));
    EXPECT_TRUE(CNoteCursor().Read(2));
}

TEST(ItemEdit, ABarcodeMovesOnlyAfterAYes) {
    const ItemShop shop;
    bool answer = false;
    Stringx told;
    AnswerMessage = [&](const Msg&, const Stringx& text) {
        told = text;
        return answer;
    };
    // The code is still free, so it is assigned though the answer is no. The leading $ isn't part
    // of the code, which is found without it below.
    const uint16_t card = PluEdit_AssignBarcode("$3017620422003", 5);
    EXPECT_NE(told.View().find(Text(Stored(5).Description).View()), std::string_view::npos) << told.View();
    EXPECT_EQ(PluEdit_AssignBarcode("3017620422003", 7), 0);
    EXPECT_EQ(PluEdit_FindItemByCode("3017620422003"), 5);
    answer = true;
    // The same record moves to the other item, so the code never belongs to two.
    EXPECT_EQ(PluEdit_AssignBarcode("3017620422003", 7), card);
    EXPECT_EQ(PluEdit_Barcodes(7).size(), 1u);
    EXPECT_TRUE(PluEdit_RemoveBarcode(card));
    EXPECT_EQ(PluEdit_FindItemByCode("3017620422003"), 0);
}

TEST(ItemRows, HeadsStandOnlyOverItems) {
    const ItemShop shop;
    const auto listed = [](const ItemQuery& query) {
        std::string text;
        for (const ItemRow& row : PluEdit_LoadItemList(query, {12})) text += Stringx("|t,", {row.Text}).View();
        return text;
    };
    EXPECT_EQ(listed({}), "DRINKS,Wines,Plu 5,Plu 7,Plu 12,");
    // Item 7 is the only favourite, and the heads over it stay. Where no item fits, as for the
    // menus, the heads go too.
    EXPECT_EQ(listed({ItemFilter::Favourites}), "DRINKS,Wines,Plu 7,");
    EXPECT_EQ(listed({ItemFilter::Menus}), "");
    EXPECT_EQ(listed({ItemFilter::Groups}), "GROUP 1,DRINKS,Wines,DISHES,Fish,");
    // The selection and a search list bare items, without heads.
    EXPECT_EQ(listed({ItemFilter::Selected}), "Plu 12,");
    EXPECT_EQ(listed({.Filter = ItemFilter::Search, .Typed = "u 1"}), "Plu 12,");
}

TEST(CompositionEdit, AMenuIsSortedByCourseAndAComboSharesItsSupplements) {
    ItemShop shop;
    CPluCursor item = ItemEdit::New(101)->Item;
    item.Record.Type = PluType::Menu;
    CompositionEdit menu(item);
    EXPECT_FALSE(menu.CanSave());
    menu.SetCourse({}, 3);
    // The second 12 is ignored, which leaves 12, 5, 7, all in course 3. Row 2, the 7, then goes to
    // course 1 and is sorted to the front, so row 1 is now the 12, and that is the one removed.
    menu.Add(Numbers{12, 5, 12, 7});
    menu.SetCourse(Numbers{2}, 1);
    menu.Remove(Numbers{1});
    ASSERT_TRUE(menu.Save());
    EXPECT_EQ(Composition_Read(menu.Item).Parts(), (std::vector<Component>{{7, 1}, {5, 3}}));
    EXPECT_EQ(Members(101), Numbers{item.Number});

    item = ItemEdit::New(101)->Item;
    item.Record.Type = PluType::ComboMenu;
    CompositionEdit combo(item);
    // A level can be entered only once the one before it has an item.
    EXPECT_FALSE(combo.GoToLevel(1));
    combo.Add(Numbers{5});
    EXPECT_FALSE(combo.GoToLevel(2));
    ASSERT_TRUE(combo.GoToLevel(1));
    combo.Add(Numbers{7, 5});
    // Row 1 of this level is item 5. The supplement is kept in that item's own prices, not in the
    // combo, and so is shared, but it isn't written before Save.
    combo.SetSupplement(Numbers{1}, 200);
    combo.SetPrice(1200);
    combo.SetPrice(1400);
    EXPECT_EQ(Stored(5).Prices[SupplementLevel], 0);
    ASSERT_TRUE(combo.Save());
    EXPECT_EQ(Stored(5).Prices[SupplementLevel], 200);
    EXPECT_EQ(Stored(combo.Item.Number).Prices[1], 1400) << "another price list";
    EXPECT_STREQ(Composition_Read(combo.Item).Levels.at(1).Name.CStr(), "List 2");

    // Opened before the price is raised, so it still holds the old one. Its save must write the
    // added item without putting that price back.
    CompositionEdit again(combo.Item);
    PluRecord raised = Stored(combo.Item.Number);
    raised.Prices[0] = 1500; // by the back office meanwhile
    EXPECT_TRUE(Item_Store(combo.Item.Number, raised));
    again.Add(Numbers{12});
    ASSERT_TRUE(again.Save());
    EXPECT_EQ(Stored(combo.Item.Number).Prices[0], 1500);
    EXPECT_EQ(Composition_Read(again.Item).Parts().size(), 4u);
}

} // namespace
