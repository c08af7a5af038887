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
    ImportMenuLines({{lunch, 1, 1}, {0, 2, 2}, {dinner, 0, 1}});
    EXPECT_EQ(Menus_Export(), ";10;1;1;\n;10;2;2;\n;11;0;1;\n\n\n");

    ImportMenuLines({{lunch, 1, 2}, {0, 2, UnknownItem}, {dinner, 0, 2}, {UnknownItem, 0, 1}, {0, 0, 1}});
    EXPECT_EQ(Menus_Export(), ";10;1;1;\n;10;2;2;\n;11;0;2;\n\n\n");
}

} // namespace
