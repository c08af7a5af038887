/*
 * Stores a few items in a test shop, hands menu and combo lines to the import as raw records and
 * compares the export as text. The items are written first, as the lines refer to them by number.
 * A line with 0 for its menu goes on with the menu of the line above.
 */
#include "net/exchange/ItemSheets.h"

#include "Shop.h"
#include "data/items/Composition.h"
#include "data/items/PluCursor.h"
#include "net/exchange/Sheets.h"

#include <gtest/gtest.h>

namespace {

void ImportMenuLines(std::initializer_list<MenuPartLine> parts) {
    std::vector<BoundLine> lines;
    for (const MenuPartLine& part : parts) lines.push_back({.Record = {BytesOf(part).begin(), BytesOf(part).end()}});
    Menus_Import(lines);
}

TEST(ItemSheets, AMenuIsTakenWholeOrStaysAsItIs) {
    constexpr uint16_t lunch = 10, dinner = 11;
    Shop shop;
    for (const uint16_t n : {uint16_t{1}, uint16_t{2}, lunch, dinner}) {
        CPluCursor item;
        Stringx("Dish |i", {n}).CopyTo(item.Record.Description);
        item.Record.Type = n < lunch ? PluType::Item : PluType::Menu;
        ASSERT_TRUE(item.Write(n));
    }
    ImportMenuLines({{lunch, 1, 1}, {dinner, 0, 1}, {lunch, 2, 2}});
    EXPECT_EQ(Menus_Export(), ";10;1;1;\n;10;2;2;\n;11;0;1;\n\n\n");

    // The second line belongs to lunch and names an unknown item, so lunch keeps both its old
    // parts although its first line is sound. Dinner goes from 1 to 2. The last line follows an
    // unknown menu and falls away with it.
    ImportMenuLines({{lunch, 1, 2}, {0, 2, UnknownItem}, {dinner, 0, 2}, {UnknownItem, 0, 1}, {0, 0, 1}});
    EXPECT_EQ(Menus_Export(), ";10;1;1;\n;10;2;2;\n;11;0;2;\n\n\n");
}

TEST(ItemSheets, AComboKeepsItsLevelsAndTakesTheSupplementThatWasChanged) {
    constexpr uint16_t tea = 1, cake = 2, combo = 10;
    Shop shop;
    for (const uint16_t n : {tea, cake, combo}) {
        CPluCursor item;
        Stringx("Dish |i", {n}).CopyTo(item.Record.Description);
        item.Record.Type = n < combo ? PluType::Item : PluType::ComboMenu;
        item.Record.Prices[SupplementLevel] = n == tea ? 100 : 0;
        ASSERT_TRUE(item.Write(n));
    }
    // Read while tea still costs 100, so that the import can tell a supplement changed on the
    // combo sheet from one that is merely old.
    const SheetRecords before = Sheet_Records(Sheet::Items);
    const auto import = [&](std::initializer_list<ComboPartLine> parts) {
        std::vector<BoundLine> lines;
        for (const ComboPartLine& part : parts)
            lines.push_back({.Record = {BytesOf(part).begin(), BytesOf(part).end()}});
        Combos_Import(lines, before);
        return Combos_Export();
    };
    CPluCursor item;
    ASSERT_TRUE(item.Read(tea));
    item.Record.Prices[SupplementLevel] = 150; // on the sheet of items
    ASSERT_TRUE(item.Write());
    // Tea's 100 is what the earlier sheet had, so the 150 stays; cake's 250 differs from 0 and is
    // taken. Cake comes with level 0 and joins the drinks at level 2.
    EXPECT_EQ(
        import({{combo, "Drink", 0, 1, tea, 100, 1},
                {0, "Drink", 0, 1, tea, 100, 2},
                {0, "Sweet", 0, 2, cake, 0, 3},
                {combo, "Drink", 0, 1, cake, 250, 0}}),
        ";10;Drink;0;1;1;1,50;1;\n;10;Drink;0;1;1;1,50;2;\n;10;Drink;0;1;2;2,50;2;\n;10;Sweet;0;2;2;2,50;3;\n\n\n");
    // Without levels the lines are numbered 1, 2, 3 as the name changes. A supplement of 0 leaves
    // both prices alone.
    EXPECT_EQ(
        import({{combo, "Drink", 0, 1, tea, 0, 0}, {0, "Sweet", 0, 2, cake, 0, 0}, {0, "Drink", 0, 1, tea, 0, 0}}),
        ";10;Drink;0;1;1;1,50;1;\n;10;Sweet;0;2;2;2,50;2;\n;10;Drink;0;1;1;1,50;3;\n\n\n");
}

} // namespace
