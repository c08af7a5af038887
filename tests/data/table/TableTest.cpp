/*
 * Checks the tables of the main store through their cursors: where their pages lie, how they are
 * walked, which numbers they take and what a missing record looks like. Most tests put records
 * into a fresh Shop, which already has some of its own, such as group 1. Where it matters that
 * records are really stored, Tables_Load reads them anew before the checks.
 */
#include "Shop.h"
#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Customers.h"
#include "data/records/Groups.h"
#include "data/records/Texts.h"
#include "data/records/TimeRanges.h"
#include "data/records/Waiters.h"

#include <gtest/gtest.h>

namespace {

TEST(Table, LaysTablesOutWithoutGaps) {
    TableLayout layout{};
    TableLayout_Assign(layout, DefaultCapacities);
    // Each start depends on the sizes of the pairs before it, so a changed default capacity moves
    // the pages of those that follow.
    const std::pair<TablePairNumber, int> firstPages[] = {
        {ItemPair, 100},       {GroupPair, 1100},    {WaiterPair, 1125},    {PaymentPair, 1158},  {ModifierPair, 1217},
        {CondimentPair, 1224}, {CookPair, 1308},     {CustomerPair, 1375},  {DocumentPair, 4375}, {PrinterPair, 4378},
        {CompanyPair, 4403},   {CardPair, 4502},     {MacroPair, 7002},     {DiscountPair, 7052}, {NotePair, 7058},
        {DevicePair, 7083},    {CurrencyPair, 7096}, {PromotionPair, 7097}, {KeypadPair, 7188},   {SlotMapPair, 8988},
        {ListPair, 9047},
    };
    for (const auto& [pair, page] : firstPages) EXPECT_EQ(layout.Pairs[pair].First, page) << int(pair);
    EXPECT_EQ(TableLayout_PageCount(layout), 10297u);
}

TEST(Table, WalksWhatIsThereWhileItChanges) {
    Shop shop;
    for (const uint16_t n : {2, 5, 9}) shop.Put<GroupRecord>(n);
    std::vector<int> seen;
    for (const auto& group : Table<GroupRecord>()) {
        seen.push_back(group.Number);
        if (group.Number != 2) continue;
        // Done while the walk stands at 2: it must pass over 5 and still meet 7. So the next
        // number has to be looked up at each step and not taken from a list made at the start.
        CGroupCursor().Delete(5);
        shop.Put<GroupRecord>(7);
    }
    EXPECT_EQ(seen, (std::vector{1, 2, 7, 9}));
}

TEST(Table, KeepsItsRecordsOverARestart) {
    Shop shop;
    shop.Put<GroupRecord>(99, "Favourites", [](GroupRecord& group) { group.MaxPrice = 500; });
    EXPECT_TRUE(CGroupCursor().Delete(1));
    EXPECT_FALSE(CGroupCursor().Delete(1));
    Tables_Load();
    CGroupCursor group;
    EXPECT_FALSE(group.Read(1));
    EXPECT_TRUE(group.Read(99));
    EXPECT_EQ(group.Name, "Favourites");
    EXPECT_EQ(group.Record.MaxPrice, 500);
}

TEST(Table, RefusesNumbersOfItsNeighbours) {
    Shop shop;
    const uint16_t last = Table_Capacity<GroupRecord>();
    CGroupCursor group;
    // Numbers run from 1 to the capacity. One beyond either end must be refused, or it could reach
    // into another table.
    for (const uint16_t n : {uint16_t(0), uint16_t(last + 1), uint16_t(0xFFFF)}) EXPECT_FALSE(group.Write(n)) << n;
    EXPECT_TRUE(group.Write(last));
    // The search begins at the given number and does not wrap round: the last one is taken, so
    // there is none. From the start it finds 2, because group 1 exists.
    EXPECT_FALSE(group.FindFree(last));
    EXPECT_TRUE(group.FindFree());
    EXPECT_EQ(group.Number, 2);
}

TEST(Table, ShowsAMissingRecordAsItsTableDoes) {
    Shop shop;
    shop.Put<PluRecord>(3, "Tea");
    shop.Put<CompanyRecord>(3, "Lunch Ltd");
    // The cursor first reads a record that exists, so that anything left over from it would show.
    // A missing company, for one, keeps the old number 3 but is named after the 44 that was asked
    // for.
    const auto missing = [](auto cursor, uint16_t before) {
        EXPECT_TRUE(cursor.Read(before));
        EXPECT_FALSE(cursor.Read(44));
        return std::pair<int, std::string>(cursor.Number, cursor.Name.View());
    };
    using Shown = std::pair<int, std::string>;
    EXPECT_EQ(missing(CGroupCursor(), 1), Shown(0, ""));
    EXPECT_EQ(missing(TableCursor<PluRecord>(), 3), Shown(44, "PLU 44"));
    EXPECT_EQ(missing(CWaiterCursor(), 1), Shown(0, "Operator #1"));
    EXPECT_EQ(missing(CCompanyCursor(), 3), Shown(3, "#00044"));
}

TEST(Table, GoesOnElsewhereWhenItsPageIsFull) {
    Shop shop;
    ReportAggregateRecord aggregate{};
    for (uint16_t n = 1; n <= 16; n++) EXPECT_TRUE(Table_Write(n, aggregate));
    // Each range carries its own number, so one that was lost or overwritten by the records
    // written around it shows after loading.
    for (uint16_t n = 1; n <= 9; n++) shop.Put<TimeRangeRecord>(n, {}, [n](auto& range) { range.Slots[0].Start = n; });
    for (uint16_t n = 1; n <= 7; n++) {
        CardProfile profile{};
        EXPECT_TRUE(Table_Write(n, profile));
    }
    Tables_Load();
    for (const auto& range : Table<TimeRangeRecord>()) EXPECT_EQ(range.Record.Slots[0].Start, range.Number);
    // Writing these succeeded, yet they cannot be read, so a true from Table_Write does not
    // promise a record to read later.
    for (uint16_t n = 1; n <= 16; n++) EXPECT_FALSE(Table_Read(n, aggregate)) << "a record of zeros counts as missing";
}

TEST(Table, HasChecksumsForItsRecordsAndBlocks) {
    Shop shop;
    shop.Put<GroupRecord>(21, "Second block");
    const auto [records, blocks] = Table_Checksums<GroupRecord>();
    ASSERT_EQ(records.size(), 2u);
    ASSERT_EQ(blocks.size(), 2u);
    CGroupCursor group;
    EXPECT_TRUE(group.Read(21));
    EXPECT_EQ(records[1], (SyncChecksum{21, group.Record.Crc, TableType::Groups, 21}));
    // A block covers 20 numbers, here 21 to 40, and its checksum is taken over the checksums of
    // its records. With 21 alone in it, that is the Crc16 of a single Crc.
    EXPECT_EQ(blocks[1], (SyncChecksum{21, Crc16(BytesOf(records[1].Crc)), TableType::Groups, 40}));
}

} // namespace
