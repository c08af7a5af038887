/*
 * Checks how lines of a sheet become records of a table, which number each line gets, and what the
 * import logs.
 */
#include "data/table/SheetImport.h"
#include "Shop.h"
#include "data/records/Groups.h"

#include <gtest/gtest.h>

namespace {

// The mask has all bits set where the line brings a value. Members whose mask is zero keep what
// the table has, which is how a line without a price leaves the old one alone.
BoundLine Line(uint16_t number, const char* name, uint32_t price, bool withPrice, bool appends = false) {
    GroupRecord group{}, mask{};
    Stringx(name).CopyTo(group.Name, '\0');
    std::fill(std::begin(mask.Name), std::end(mask.Name), '\xFF');
    if (withPrice) {
        group.MaxPrice = price;
        mask.MaxPrice = ~0u;
    }
    const auto bytes = [](const GroupRecord& record) { return Buffer(BytesOf(record).begin(), BytesOf(record).end()); };
    return {number, appends, name, bytes(group), bytes(mask)};
}

// A record of the same name wins; otherwise the line gets a free number.
uint16_t FindByName(const GroupRecord& wanted, uint16_t from) {
    for (const auto& group : Table<GroupRecord>())
        if (Text(group.Record.Name) == Text(wanted.Name)) return group.Number;
    return Sheet_FreeNumber(wanted, from);
}

TEST(SheetImport, LinesChangeWhatTheyNameAndNothingElse) {
    Shop shop;
    shop.Put<GroupRecord>(3, "Wines", [](GroupRecord& group) {
        group.MaxPrice = 500;
        group.Category = 2;
    });
    shop.Put<GroupRecord>(20, "Taken");
    // "Beers" has no number and gets 4, "Taken" is found by name at 20, and "Spirits" appends, so
    // it goes to 21 instead of replacing 20. The last line brings nothing and is not counted.
    const BoundLine lines[] = {
        Line(3, "Good wines", 0, false),
        Line(0, "Beers", 300, true),
        Line(0, "Taken", 800, true),
        Line(20, "Spirits", 0, false, true),
        {.Number = 4},
    };
    ImportLog log;
    EXPECT_EQ(Sheet_Import<GroupRecord>(lines, 7, log, FindByName), 4);

    const struct {
        uint16_t Number;
        const char* Name;
        uint32_t Price;
    } expected[] = {{3, "Good wines", 500}, {4, "Beers", 300}, {20, "Taken", 800}, {21, "Spirits", 0}};
    for (const auto& e : expected) {
        CGroupCursor group;
        ASSERT_TRUE(group.Read(e.Number)) << e.Name;
        EXPECT_EQ(Text(group.Record.Name), e.Name);
        EXPECT_EQ(group.Record.MaxPrice, e.Price);
    }
    ASSERT_EQ(log.Records().size(), 4u);
    EXPECT_EQ(log.Records()[0].Label, "Beers");
    EXPECT_EQ(log.Records()[0].Number, 4);
    // The spaces around the label do not make it a new record.
    log.Add(" Beers ", 7, 99);
    EXPECT_EQ(log.Records().size(), 4u);
}

} // namespace
