// A manager programs items on the running till.
#include "till/SettingsHand.h"

#include "bill/stock/StockControl.h"
#include "data/items/Composition.h"
#include "data/items/DeptCursor.h"
#include "data/items/ItemChanges.h"
#include "data/items/ItemFields.h"
#include "data/records/Cards.h"
#include "data/records/Lists.h"
#include "data/records/Notes.h"
#include "data/system/SetupRecord.h"
#include "data/table/MasterEdit.h"
#include "gui/draw/PictureWriter.h"
#include "gui/keys/ItemPhoto.h"
#include "gui/screen/ScreenLayout.h"
#include "platform/Paths.h"
#include "setup/items/editor/PluEditScreen.h"
#include "zones/IconPickerZones.h"
#include "zones/ItemMenuZones.h"
#include "zones/ItemProgrammingZones.h"
#include "zones/ListLinksZones.h"
#include "zones/MenuCompositionZones.h"
#include "zones/Screens.h"
#include "zones/StockLevelsZones.h"

#include <filesystem>

namespace {

using Parts = MenuCompositionZones;

// Returns a copy of the record, so a test can compare it after the cursor is gone. A number that
// can't be read is reported with EXPECT and doesn't end the test: the caller then gets whatever
// the cursor's record holds.
PluRecord Stored(Till& till, uint16_t n) {
    CPluCursor item;
    till.Do([&] { EXPECT_TRUE(item.Read(n)) << n; });
    return item.Record;
}

// Goes through the whole table without stopping at the first hit, so of two items with the same
// description the later one wins. It returns 0 when there is none, and tests below use that to
// show that an item hasn't been stored yet.
uint16_t Named(Till& till, const char* name) {
    uint16_t found = 0;
    till.Do([&] {
        for (const auto& item : Table<PluRecord>())
            if (Text(item.Record.Description) == name) found = item.Number;
    });
    return found;
}

// One that is painted into the background.
void TouchPainted(Till& till, uint16_t value) {
    const auto& zones = CurrentLayout.Zones;
    // The position in Zones is also the number that Touch takes, so the index of the match is all
    // that is needed. It has to fit into 8 bits.
    const auto zone = std::ranges::find_if(
        zones, [&](const TouchZone& one) { return one.On && one.Code == EventCode::Button && one.Value == value; });
    // A failed ASSERT in here leaves this helper alone. The test that called it goes on without
    // the touch.
    ASSERT_NE(zone, zones.end()) << value;
    till.Touch(static_cast<uint8_t>(zone - zones.begin()));
}

// Ends on the pages of ItemProgramming, with nothing selected by this helper. A test still has to
// touch a department or an item before it uses a field.
void OpenPages(Till& till) {
    SettingsHand hand(till);
    hand.LogIn();
    hand.GoTo(Screens::ItemMenu);
    hand.GoTo(Screens::ItemProgramming);
}

// The values of ItemPage double as the button values of the tabs, hence the plain cast.
void ShowPage(Till& till, ItemPage page) { till.TouchButton(static_cast<uint16_t>(page)); }

TEST(ItemProgramming, ADepartmentGetsOnePriceAndTheSaleKnowsIt) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand(till);
        OpenPages(till);
        // Touching the department and no item makes the price below go to its items together. 101
        // and 110 are looked at as two samples.
        till.TouchText("Hot drinks");
        EXPECT_TRUE(till.Shows("#10") && till.Shows("-,--"));
        till.TouchButton(ItemField::Prices);
        till.Type("250\r");
        hand.Picture("items-several");
        till.TouchButton(ItemButton::Save);
        EXPECT_EQ(Stored(till, 101).Prices[0], 250);
        EXPECT_EQ(Stored(till, 110).Prices[0], 250);
        // Their favorites still differ, so the save has put the price into each record and has not
        // copied one whole record over the other.
        EXPECT_NE(Stored(till, 101).Favorite, Stored(till, 110).Favorite);

        till.TouchText("Noisette");
        // This change is meant to be lost: the question on leaving is answered with no, and the
        // last line of the test finds item 103 still enabled.
        till.TouchButton(ItemField::Disabled);
        till.Touch(ItemProgrammingZones::Exit);
        till.Answer(false);
        EXPECT_EQ(till.Screen(), Screens::Start);
        till.Type("1234\r");
        // The sale runs in the same session, so the new price has to reach it without a restart.
        // 250 typed is 250 in the record and 250 in the running total.
        till.TouchKey(Command::Item, 101);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 250);
        EXPECT_FALSE(Stored(till, 103).Disabled);
    });
}

TEST(ItemProgramming, TheOtherPriceListsFollowTheFirstOne) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor item;
            ASSERT_TRUE(item.Read(103));
            // The zeros matter: a price list that has no price yet is the case in which the first
            // price is to be taken over.
            std::ranges::fill(item.Record.Prices, 0);
            item.Record.Prices[SupplementLevel] = 50; // so far it was only a menu's part
            ASSERT_TRUE(Item_Store(103, item.Record));
        });
        OpenPages(till);
        // Selects the item anew each time, because both rounds start after something else was
        // done: the first after the opening of the pages, the second after a save.
        const auto choose = [&](const char* rate) {
            till.TouchText("Noisette");
            till.TouchButton(ItemField::Taxes);
            till.TouchText(rate);
        };
        choose("20,00");
        till.TouchButton(ItemField::Prices);
        till.Type("210\r");
        till.TouchButton(ItemButton::Save);
        const PluRecord made = Stored(till, 103);
        EXPECT_EQ(made.Prices[1], 210); // it was saved before it had a price
        // The record holds an index into the VAT rates of the setup and not the rate itself. The
        // rate is in hundredths of a percent, so the choice "20,00" has to lead to 2000.
        EXPECT_EQ(::Setup().VatRates[made.TaxIndex(0)], 2000);
        EXPECT_EQ(made.TaxIndex(1), made.TaxIndex(0));

        choose("5,50");
        till.TouchButton(ItemField::Prices);
        till.Type("220\r");
        till.TouchButton(ItemButton::Save);
        const PluRecord corrected = Stored(till, 103);
        // The second list has had a price of its own since the first save, so 220 goes into the
        // first list and 210 stays in the second. The tax is different: its index follows the
        // first list in both rounds.
        EXPECT_EQ(corrected.Prices[1], 210);
        EXPECT_EQ(::Setup().VatRates[corrected.TaxIndex(0)], 550);
        EXPECT_EQ(corrected.TaxIndex(1), corrected.TaxIndex(0));
    });
}

TEST(ItemProgramming, PricesThatComeWhileAnItemIsOpenStayExceptWhereOneWasTyped) {
    // Writes the store directly while the editor has the item open, so the editor's copy is out of
    // date when Save is touched.
    const auto raisePrices = [](Till& till, int32_t to) { // as the back office does
        PluRecord item = Stored(till, 103);
        std::ranges::fill(item.Prices, Any<int32_t>{to});
        till.Do([&] { EXPECT_TRUE(Item_Store(103, item)); });
    };
    TillFolder().Run([&](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.OpenItem(103);
        // "Price 2" is Prices[1] in the record. It is typed before the prices change outside, so
        // at the save 275 competes with 333.
        hand.Type("Price 2", "275");
        raisePrices(till, 333);
        hand.Save();
        // A save of the whole open record would bring back the old first price. Expected is a
        // merge by field: 333 from outside where nothing was typed, 275 where something was. The
        // unary plus makes plain integers of the two fields for the pair.
        EXPECT_EQ(std::pair(+Stored(till, 103).Prices[0], +Stored(till, 103).Prices[1]), std::pair(333, 275));

        hand.GoTo(Screens::ItemProgramming);
        till.TouchText("Noisette");
        // The same rule on the other editor. Here no price is touched at all, so 444 has to
        // survive a save that changes just the Disabled flag.
        till.TouchButton(ItemField::Disabled);
        raisePrices(till, 444);
        till.TouchButton(ItemButton::Save);
        EXPECT_TRUE(Stored(till, 103).Disabled && Stored(till, 103).Prices[0] == 444);
    });
}

TEST(ItemProgramming, EachPageOfOneItem) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand(till);
        uint16_t list = 0;
        till.Do([&] {
            CListCursor sides;
            // The number of the new list is kept, because the item's link is compared with it at
            // the end.
            list = sides.Create(ListKind::Condiments, "Toppings");
            sides.SetEntries(std::vector<uint16_t>{6, 0, 7});
        });
        OpenPages(till);
        TouchPainted(till, static_cast<uint16_t>(ItemFilter::Search));
        till.TouchText("Q");
        // Takes the Q back, so that LIMO is what is searched for.
        till.TouchText("<<");
        till.Type("LIMO");
        hand.Picture("items-search");
        till.TouchText("Limonade");
        till.TouchButton(ItemField::Taxes);
        hand.Picture("items-tax");
        till.TouchText("No Tax");
        hand.Picture("items-general");

        ShowPage(till, ItemPage::Stock);
        till.TouchButton(ItemField::StockMode);
        till.TouchText("Tills + Handhelds");
        till.TouchButton(ItemField::StockQuantity);
        till.Type("12\r");
        till.TouchButton(ItemButton::AddStock);
        till.Type("24\r");
        // Both amounts wait in the editor and are shown with their sum: 12 counted plus 24
        // delivered makes 36. After the save the stock has to answer with the same 36.
        EXPECT_TRUE(till.Shows("12+24(36)"));
        hand.Picture("items-stock");
        ShowPage(till, ItemPage::Printers);
        till.TouchText("Kitchen");
        hand.Picture("items-printers");
        ShowPage(till, ItemPage::Lists);
        // The button at Lists + 1 belongs to Links[0] of the record, as the check after the save
        // shows.
        till.TouchButton(ItemField::Lists + 1);
        till.TouchText("Toppings");
        till.TouchButton(ItemButton::ByHand);
        EXPECT_TRUE(till.Shows("Citron"));
        hand.Picture("items-lists");
        ShowPage(till, ItemPage::Notes);
        till.TouchAt({600, 220});
        till.Type("Home made\r");
        // The code is typed while the item is open, which offers to give it to this item. The yes
        // that follows is what makes the search at the end of the test work.
        till.Type("3017620422003\r");
        till.Answer(true);
        EXPECT_FALSE(till.Shows("POS 1")) << "the status bar has covered the tabs";
        hand.Picture("items-notes");
        ShowPage(till, ItemPage::Flags);
        till.TouchButton(ItemField::Commission);
        // Commission is kept in hundredths of a percent: 5 typed becomes 500 in the record.
        till.Type("5\r");
        till.TouchButton(ItemField::Tare);
        hand.Picture("items-flags");
        EXPECT_FALSE(till.Shows("POS 1")) << "the status line covers the tabs";
        // One save takes in what was entered on the pages before it. Nothing was saved in between,
        // so the checks below would also notice a page that loses its input when another is shown.
        till.TouchButton(ItemButton::Save);

        const PluRecord item = Stored(till, 204);
        EXPECT_TRUE(item.TaxFree && item.Tare && item.Stock == 2 && item.Commission == 500 && item.NoteIndex != 0);
        EXPECT_TRUE(item.Links[0] == list && item.LinkBytes[0] == 4 && item.PrinterMask == 3);
        EXPECT_EQ(Stock().GetLevel(204).Available, 36);
        // Leaves the search for LIMO first. Otherwise Limonade would be on the screen and Noisette
        // off it without the code having done anything.
        TouchPainted(till, static_cast<uint16_t>(ItemFilter::All));
        till.Type("3017620422003\r");
        EXPECT_TRUE(till.Shows("Limonade") && !till.Shows("Noisette"));
    });
}

TEST(ItemProgramming, EachDishKeepsItsNoteUntilThatIsErased) {
    // The folder outlives the first run, so the second one finds the notes and items that the
    // first has left.
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Do([] {
            // Both drinks point to note 7. Changing the text for one of them must therefore make a
            // new note and leave 7 as it is for the other.
            EXPECT_TRUE(MasterEdit<NoteRecord>::Store(7, {{}, {"Sugar free"}, 0}));
            for (const uint16_t drink : {101, 103}) {
                CPluCursor item;
                ASSERT_TRUE(item.Read(drink));
                item.Record.NoteIndex = 7;
                EXPECT_TRUE(item.Write());
            }
        });
        OpenPages(till);
        // Works on whatever item is selected and appends to its note. Then it checks both sides:
        // note 7 is untouched, and the way from the name to the item to its NoteIndex ends at a
        // note with the longer text.
        const auto change = [&](const char* name) {
            ShowPage(till, ItemPage::Notes);
            till.TouchAt({600, 220});
            till.Type(" no more\r");
            till.TouchButton(ItemButton::Save);
            EXPECT_EQ(Text(::Stored<NoteRecord>(7).Lines[0]), "Sugar free");
            EXPECT_EQ(Text(::Stored<NoteRecord>(::Stored<PluRecord>(Named(till, name)).NoteIndex).Lines[0]),
                      "Sugar free no more");
        };
        till.TouchText("Noisette");
        change("Noisette");
        till.TouchText("Hot drinks");
        // The new item has to start with the text "Sugar free", or the result in change() would
        // differ. That text can't come from Noisette, whose own note already ends in "no more".
        till.TouchButton(ItemButton::New);
        till.Type("mocha\r");
        change("mocha");
    });
    SettingsHand::On(folder, Screens::Notes, [](Till& till, SettingsHand& hand) {
        // Item 101 has kept its link to note 7 through the first run. Erasing the note has to set
        // that link to 0.
        hand.Row("Sugar free");
        hand.Second();
        till.Answer(true);
        EXPECT_EQ(+::Stored<PluRecord>(101).NoteIndex, 0) << "or it would have the next one with that number";
    });
}

TEST(ItemProgramming, OneNoteOrCodeTooManyIsRefusedWithAReason) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            const StoreBatch batch;
            // The loop has no body, so FindFree itself has to use up the note it finds, or this
            // would not end. A card is taken only once it is written, which is why the next loop
            // calls Write.
            for (CNoteCursor note; note.FindFree() != 0;) {
            }
            for (CCardCursor card; card.FindFree();) card.Write();
        });
        OpenPages(till);
        till.TouchText("Limonade");
        // A code needs a free card, so it is refused as soon as it is typed. The note further down
        // is accepted on its page and refused at the save, when a record has to be found for it.
        till.Type("3017620422003\r");
        EXPECT_TRUE(till.Shows("no room left"));
        till.Answer(true);
        ShowPage(till, ItemPage::Notes);
        till.TouchAt({600, 220});
        till.Type("Home made\r");
        till.TouchButton(ItemButton::Save);
        EXPECT_TRUE(till.Shows("no room left"));
    });
}

TEST(ItemProgramming, APhotoComesFromTheUsbDiskAndGoesOnlyWhenSaved) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // The directory stands for the plugged-in disk. It has to be there before the photo
            // button is touched.
            std::filesystem::create_directory(Root_Folder() + "/USB DISK");
            Surface cup(600, 400);
            cup.Fill(WholeArea, 0x804020);
            // The corners of the area are both included: 0 to 599 and 0 to 399 are the 600 by 400
            // pixels of the surface.
            ASSERT_TRUE(SavePicture(cup, {0, 0, 599, 399}, "\\USB DISK\\cup.jpg", PictureFormat::Jpeg));
        });
        OpenPages(till);
        till.TouchText("Noisette");
        ShowPage(till, ItemPage::Stock);
        till.TouchButton(ItemButton::Photo);
        SettingsHand(till).Picture("items-photos");
        till.Touch(IconPickerZones::Slot);
        SettingsHand(till).Picture("items-photo");
        // Removing is a pending change like the others: the file of item 103 must still open as a
        // picture after this touch and be gone after the save.
        till.TouchButton(ItemButton::RemovePhoto);
        EXPECT_TRUE(CImage(ItemPhoto_File(103)));
        till.TouchButton(ItemButton::Save);
        EXPECT_FALSE(CImage(ItemPhoto_File(103)));
    });
}

TEST(ItemProgramming, TheListEditorLeadsBackToItsItem) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.OpenItem(103);
        till.TouchButton(ItemMenuZones::Lists);
        ASSERT_EQ(till.Screen(), Screens::ListLinks);
        // Back has to lead to the item that was open and not to an empty menu, so its name and one
        // of its field labels are looked for.
        till.Touch(ListLinksZones::Back);
        EXPECT_EQ(till.Screen(), Screens::ItemMenu);
        EXPECT_TRUE(till.Shows("Noisette") && till.Shows("Data type"));
    });
}

TEST(ItemProgramming, ANewComboMenuIsSavedWithItsLevels) {
    TillFolder folder;
    folder.Run([](Till& till) {
        OpenPages(till);
        till.TouchText("Hot drinks");
        till.TouchButton(ItemButton::New);
        till.Type("breakfast\r");
        till.TouchButton(ItemButton::Type);
        till.TouchText("Combo");
        // The parts are opened for an item that has not been stored. Item and composition stay
        // together in the editor until the question on leaving is answered, which is why the name
        // still can't be found after all the input.
        till.TouchButton(ItemButton::Parts);
        ASSERT_EQ(till.Screen(), Screens::ComboComposition);
        // Two items are picked and then added with one touch. Their order here is the order of the
        // parts that is checked after the restart: 103, then 102.
        till.TouchText("Noisette");
        till.TouchText("Café crème");
        till.TouchButton(Parts::Add);
        till.TouchButton(Parts::Level + 1);
        till.TouchButton(Parts::Departments);
        till.TouchText("Soft drinks");
        till.TouchText("Jus d'orange");
        till.TouchButton(Parts::Add);
        till.TouchAt({600, 245});
        // The extra price belongs to the part and not to the combo: 150 ends up in the supplement
        // price of item 205 itself.
        till.TouchButton(Parts::Extra);
        till.Type("150\r");
        till.TouchButton(Parts::Course + 1);
        till.TouchButton(Parts::Automatic);
        till.TouchButton(Parts::LevelName);
        till.Type("juice\r");
        till.TouchButton(Parts::Price);
        till.Type("890\r");
        till.TouchAt({600, 245});
        SettingsHand(till).Picture("items-combo");
        EXPECT_EQ(Named(till, "breakfast"), 0);
        SettingsHand(till).Exit();
        ASSERT_TRUE(till.Shows("Save the changes"));
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::ItemProgramming);
    });
    // A second run on the same folder reads the combo back from the disk, so nothing that was
    // merely held in memory can pass.
    folder.Run([](Till& till) {
        CPluCursor combo;
        const uint16_t number = Named(till, "breakfast");
        till.Do([&] {
            ASSERT_TRUE(combo.Read(number));
            const Composition parts = Composition_Read(combo);
            // The parts come back level by level: the two coffees of the first level, then 205
            // from the second one.
            EXPECT_EQ(parts.Parts(), (std::vector<Component>{{103}, {102}, {205}}));
            EXPECT_TRUE(parts.Levels.at(1).Automatic && parts.Levels[1].Course == 1 && parts.Levels[1].Name == "juice");
        });
        EXPECT_EQ(combo.Record.Prices[0], 890);
        EXPECT_EQ(Stored(till, 205).Prices[SupplementLevel], 150);
    });
}

TEST(ItemProgramming, TheListOfAllFieldsMakesAMenuOnlyInADepartment) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::ItemMenu);
        till.TouchButton(ItemMenuZones::Number);
        till.Type("111\r");
        hand.Picture("items-list");
        hand.Action();
        hand.Choose("Data type", "Menu");
        hand.Type("Description", "Two coffees");
        hand.Save();
        // Without a department the save is refused and nothing is stored, but the editor keeps the
        // input: the description isn't typed again below.
        EXPECT_TRUE(till.Shows("Choose the department"));
        till.Answer(true);
        EXPECT_EQ(Named(till, "Two coffees"), 0);
        hand.Choose("Department", "Hot drinks");
        // The second price is typed before the first on purpose. The first one may fill the lists
        // that are still empty, as it does with the third (1200), but must leave the 900 alone.
        hand.Type("Price 2", "900");
        hand.Type("Price 1", "1200");
        hand.Choose("VAT 1%", " 20,00");
        hand.Picture("items-fields");
        till.TouchButton(ItemMenuZones::Parts);
        ASSERT_EQ(till.Screen(), Screens::MenuComposition);
        // This course button asks for a number, and the 7 typed for it becomes the second value of
        // the part that is added next.
        till.TouchButton(Parts::Course + 5);
        till.Type("7\r");
        till.TouchText("Noisette");
        till.TouchButton(Parts::Add);
        hand.Picture("items-menu");
        till.TouchButton(Parts::Save);
        EXPECT_EQ(till.Screen(), Screens::ItemMenu);
        // Once the menu is stored with its parts, its data type can't be changed any more.
        EXPECT_FALSE(hand.MayTouch("Data type"));
        till.Do([] {
            CPluCursor menu;
            ASSERT_TRUE(menu.Read(111));
            EXPECT_EQ(Composition_Read(menu).Parts(), (std::vector<Component>{{103, 7}}));
            // The other price lists are neither free nor taxed otherwise.
            EXPECT_EQ(menu.Record.Prices[1], 900);
            EXPECT_EQ(menu.Record.Prices[2], 1200);
            EXPECT_EQ(menu.Record.TaxIndex(1), menu.Record.TaxIndex(0));
            EXPECT_EQ(menu.Record.TaxIndex(SupplementLevel), menu.Record.TaxIndex(0));
        });
    });
}

TEST(ItemProgramming, ADeliveryIsAddedAndOpenBillsKeepTheirs) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        till.Do([] {
            CPluCursor item;
            item.Read(204);
            item.Record.Stock = 1;
            item.Write();
            // Ten are in stock and three of them are on an open bill. Level counts the ten,
            // Available what is left: 10 - 3 = 7.
            Stock().SetEntry({204, 10, 2});
            Stock().Book({0, 1}, 204, 3);
        });
        hand.GoTo(Screens::ItemMenu);
        hand.GoTo(Screens::StockLevels);
        hand.Picture("stock-list");
        hand.Open("Limonade");
        hand.Type("Stock Qty", "5");
        // The field takes a delivery and answers with what will be available: 10 + 5 - 3 = 12.
        EXPECT_EQ(hand.ValueOf("Stock Qty"), "12");
        hand.Picture("stock-fields");
        Stock().SetEntry({204, 9, 2}); // another till sells one
        hand.Save();
        // The five are added to the level at the time of the save, not to the one that was shown:
        // 9 + 5 = 14. Storing the old sum of 15 would undo the sale of the other till.
        EXPECT_EQ(Stock().GetLevel(204).Level, 14);

        hand.Open("Limonade");
        Stock().SetEntry({204, 13, 2}); // before it is counted
        // Typing 0 starts a new count instead of adding, and the 8 goes on top of it. Eight are
        // therefore available at the moment of counting, besides the three on the open bill.
        for (const char* typed : {"0", "8"}) hand.Type("Stock Qty", typed);
        Stock().SetEntry({204, 11, 2}); // and two more while somebody else wants something
        hand.Save();
        // The level has gone from 13 to 11 since the count, so two of the eight counted are sold:
        // 8 - 2 = 6.
        EXPECT_EQ(Stock().GetLevel(204).Available, 6);

        till.Touch(StockLevelsZones::AllOff);
        hand.Open("Noisette"); // nobody has counted it so far
        hand.Type("Stock Qty", "12");
        hand.Save();
        hand.GoTo(Screens::ItemMenu);
        EXPECT_EQ(Stock().GetLevel(103).Available, 12);
    });
}

} // namespace
