/*
 * Checks that item lists survive export to a sheet and that an imported sheet replaces, adds or
 * refuses lists.
 */
#include "data/records/ListSheets.h"
#include "Shop.h"
#include "data/items/PluRecord.h"

#include <gtest/gtest.h>

namespace {

BoundLine Line(uint16_t list, const char* name, uint16_t entry) {
    ListLine line{{}, entry};
    Stringx(name).CopyTo(line.Name, '\0');
    return {.Number = list, .Record = Buffer(BytesOf(line).begin(), BytesOf(line).end())};
}

TEST(ListSheets, BringBackWhatWasExported) {
    Shop shop;
    for (const uint16_t n : {5, 7, 9}) shop.Put<PluRecord>(n, "Item");
    CListCursor list;
    ASSERT_EQ(list.Create(ListKind::Items, "Hot; cold"), 1);
    // Item 44 doesn't exist and is dropped; the 0 stays as an entry.
    ASSERT_TRUE(list.SetEntries(std::vector<uint16_t>{7, 0, 5, 44}));
    ASSERT_EQ(list.Create(ListKind::Items, "Empty"), 2);
    ASSERT_EQ(list.Create(ListKind::Cooks, "Of another kind"), 3);
    EXPECT_EQ(Lists_Sheet(ListKind::Items), "1;Hot  cold;7;\n1;Hot  cold;0;\n1;Hot  cold;5;\n\n\n\n");

    const BoundLine lines[] = {Line(1, "Drinks", 9), Line(20, "Far away", 7),         Line(0, "New", 7),
                               Line(0, "Newer", 9),  Line(9999, "No such number", 5), Line(1, "Drinks", 5)};
    // Counts lists, not lines: both lines for 1 form one list although they stand apart, number 0
    // takes the next free numbers 4 and 5, and 9999 is refused.
    EXPECT_EQ(Lists_ImportSheet(lines, ListKind::Items), 4);
    Shop::Start();
    EXPECT_EQ(Lists_Sheet(ListKind::Items), "1;Drinks;9;\n1;Drinks;5;\n\n4;New;7;\n\n5;Newer;9;\n\n"
                                            "20;Far away;7;\n\n\n\n");
}

} // namespace
