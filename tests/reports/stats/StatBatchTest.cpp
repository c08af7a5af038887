/*
 * Tests that a StatBatch books its counters in the right records and periods, and that it does so
 * as a whole or not at all. Sell commits one sale spread over several files, and Sales checks that
 * they agree and returns how many sales they show. The fault tests interrupt or refuse a sale by
 * power cut, kill, full disk or unreadable file, and then count again. After an interruption
 * Statistics_Start must run before the counters are read, because it brings a half-written sale to
 * one of its two ends.
 */
#include "DiskModel.h"
#include "KillDuring.h"
#include "UnreadableDisk.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "reports/Books.h"

#include <gtest/gtest.h>

namespace {

CSetupList TillList() { return CSetupList::Of(false); }

// Reads the raw file, so that a test does not rely on the code it checks. Records are numbered
// from 1: with 32 bytes each, record 5 starts at byte 128. A missing or short file gives a record
// of zeros.
StatRecord RecordIn(const Path& file, uint32_t number) {
    const auto content = File_Read(file);
    StatRecord record{};
    if (content && content->size() >= number * sizeof record)
        std::copy_n(content->begin() + static_cast<ptrdiff_t>((number - 1) * sizeof record), sizeof record,
                    RoomOf(record).begin());
    return record;
}

// One quantity/amount pair for each period, each followed by a space, also the last.
std::string Text(const StatRecord& record) {
    std::string text;
    for (int i = 0; i < StatPeriods; i++)
        text += std::to_string(record.Quantity[i]) + "/" + std::to_string(record.Amount[i]) + " ";
    return text;
}

// One sale in five files, each of which must tell the same
bool Sell(int number) {
    StatBatch batch;
    for (const StatPlace& place : {StatOf(StatKind::Item, 3), StatOf(StatKind::Group, 2), StatOf(StatKind::Payment, 1),
                                   StatOf(StatKind::Tax, 1), StatPlace{StatKind::WaiterSold, 4, 3}})
        batch.Add(place, 1, 250);
    // Modifiers and the cash in the drawer are kept apart from the counters above but must stand
    // or fall with the same commit.
    batch.AddModifier(3, 1, 1, 250);
    batch.AddDrawer(250);
    // The number of the sale goes along, so that Statistics_Have can later tell whether it was
    // booked.
    return batch.Commit(TillList(), 1, static_cast<uint32_t>(number));
}

int Sales() {
    // Counted gives a text such as "4 x 1000". Comparing the whole text covers quantity and
    // amount, and stoi further down stops at the space and yields the 4.
    const std::string sold = Counted(StatOf(StatKind::Item, 3));
    for (const StatPlace& place : {StatOf(StatKind::Group, 2), StatOf(StatKind::Payment, 1), StatOf(StatKind::Tax, 1),
                                   StatPlace{StatKind::WaiterSold, 4, 3}})
        EXPECT_EQ(Counted(place), sold);
    const int sales = std::stoi(sold);
    const auto modifiers = ItemModifiers_Read(TillList().Folder);
    EXPECT_EQ(modifiers.empty() ? 0 : +modifiers[0].Sold.Quantity[0], sales);
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, sales * 250);
    return sales;
}

} // namespace

TEST(StatBatch, CountsInThePeriodsOfTheSettings) {
    // The first and the last period count under every setting. Selector 1 adds the second period,
    // 2 and 3 add both in between, and for France selector 0 already counts all four.
    const struct {
        uint8_t Selector;
        const char* Counted;
        Region Country = Region::Standard;
    } cases[] = {{0, "2/350 0/0 0/0 2/350 "},
                 {0, "2/350 2/350 2/350 2/350 ", Region::France}, // whose months and years are closed all the same
                 {1, "2/350 2/350 0/0 2/350 "},
                 {2, "2/350 2/350 2/350 2/350 "},
                 {3, "2/350 2/350 2/350 2/350 "}};
    for (const auto& c : cases) {
        // A new shop for each case, so that no count is left from the one before.
        Shop shop;
        shop.Settings([&](SetupRecord& settings) {
            settings.PeriodSelector = c.Selector;
            settings.Country = c.Country;
        });
        StatBatch batch;
        batch.Add(StatOf(StatKind::Item, 5), 2, 350);
        ASSERT_TRUE(batch.Commit(TillList(), 1));
        EXPECT_EQ(Text(RecordIn(TillList().Folder + "\\ReportItem.bin", 5)), c.Counted);
    }
}

TEST(StatBatch, EachCounterHasItsPlaceInItsFile) {
    Shop shop;
    // A group has two records side by side, so group 3 has 5 and 6. Payments of a waiter are the
    // other way round: a file for each waiter, with the payment as record. The cases without a
    // file lie outside the range of their kind and have record 0.
    const struct {
        StatPlace Place;
        const char* File;
        uint32_t Record;
    } cases[] = {
        {StatOf(StatKind::Group, 3), "ReportGroup", 5},
        {StatOf(StatKind::Group, 3, 1), "ReportGroup", 6},
        {StatOf(2, WaiterItem::TracksErased), "ReportWaiter", 86},
        {StatOf(StatKind::Document, 3, DocumentNumbers), "ReportDocument", 30},
        {StatOf(StatKind::ClosedBills, 10), "ReportSystem", 18},
        {StatOf(StatKind::LastBillVoided, 1), "ReportSystem", 22},
        {StatOf(StatKind::LastBillResumed, 1), "ReportSystem", 25},
        {StatOf(StatKind::Cover, 2, 15), "ReportMediaCoverTrk", 32},
        {StatOfReason(StatKind::WaiterVoids, 2, 0), "ReportWaiterCauseVoid", 62},
        {{StatKind::WaiterPayment, 12, 1}, "ReportWaiterPaym_0012", 1},
        {StatOf(StatKind::Item, 0), nullptr, 0},
        {StatOf(StatKind::Item, 601), nullptr, 0},
        {StatOf(StatKind::Refund, 1, 30), nullptr, 0},
        {{StatKind::WaiterSold, 0, 1}, nullptr, 0},
    };
    for (const auto& c : cases) {
        StatBatch batch;
        batch.Add(c.Place, 1, 7);
        // A place out of range is dropped without failing the commit.
        ASSERT_TRUE(batch.Commit(TillList(), 1));
        EXPECT_EQ(c.Place.Record(), c.Record);
        if (!c.File) continue;
        const Path file("|t\\|t.bin", {TillList().Folder, c.File});
        EXPECT_EQ(RecordIn(file, c.Record).Amount[0], 7) << c.File;
        // The file has its full length after the first count, with room for all records of its
        // kind.
        EXPECT_EQ(File_GetSize(file), int64_t{Stat_FileRecords(c.Place.Kind)} * 32) << c.File;
    }
}

TEST(StatBatch, NobodyHidesWhatHeTookBackBehindMore) {
    const Shop shop;
    const StatPlace erased = StatOf(1, WaiterItem::QuickErased);
    for (int bill = 0; bill < 2; bill++) {
        StatBatch batch;
        // Eight times 2^28 is 2^31, one more than a signed 32-bit number holds, so the first bill
        // already exceeds the limit. After both the true sum is 2^32, which would wrap to zero and
        // hide everything. The amount must stick at 2147483647 while the quantity goes on to 16.
        for (int line = 0; line < 8; line++) batch.Add(erased, 1, 1 << 28);
        ASSERT_TRUE(batch.Commit(TillList(), 1));
    }
    EXPECT_EQ(Counted(erased), "16 x 2147483647");
}

TEST(StatBatch, TheServerCountsForItsGroupsOfTillsToo) {
    Shop shop;
    shop.Settings([](SetupRecord& settings) { settings.Networked = settings.Server = 1; });
    for (uint8_t n = 1; n <= 3; n++) {
        ReportAggregateRecord group{};
        group.AggregateNumber = n;
        // Each bit stands for a till. Group 1 has two bits and must end with two of the four
        // sales, groups 2 and 3 have one.
        group.TerminalMask = n == 1 ? 0b0110 : 0b0100;
        ASSERT_TRUE(Table_Write(n, group));
    }
    const CSetupList list = CSetupList::Of(false);
    // Group 3 gets no folder on purpose: the commits must succeed all the same and not create one.
    for (uint8_t n = 1; n <= 2; n++) ASSERT_TRUE(Folder_CreatePath(list.GroupFolder(n)));

    const auto sell = [&](uint8_t terminal) {
        StatBatch batch;
        batch.Add(StatOf(StatKind::Item, 1), 1, 100);
        EXPECT_TRUE(batch.Commit(list, terminal));
    };
    for (const uint8_t terminal : {0, 1, 2, 3}) sell(terminal);
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 1), list), "4 x 400");
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 1), CSetupList(list.GroupFolder(1))), "2 x 200");
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 1), CSetupList(list.GroupFolder(2))), "1 x 100");
    EXPECT_FALSE(Folder_Exists(list.GroupFolder(3)));
}

TEST(StatBatch, APowerCutLeavesAllOfASaleOrNothing) {
    Shop shop;
    // Booked before the model takes over the disk, so it is there after any cut and accounts for
    // the + 1 further down.
    ASSERT_TRUE(Sell(1));
    DiskModel disk;
    ASSERT_TRUE(Statistics_Start());
    for (int i = 2; i <= 4; i++) {
        ASSERT_TRUE(Sell(i));
        // Marks the sale as promised: from here on no cut may lose it.
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        Shop::Start();
        ASSERT_TRUE(Statistics_Start());
        const int sales = Sales();
        EXPECT_GE(sales, disk.Acknowledged() + 1);
        // Sales are numbered from 1 without a gap, so their count is also the number of the last
        // one booked.
        EXPECT_TRUE(Statistics_Have(static_cast<uint32_t>(sales)));
        // The recovered files must take new sales, not just be readable.
        ASSERT_TRUE(Sell(9));
        EXPECT_EQ(Sales(), sales + 1);
    });
}

TEST(StatBatch, BooksNothingOverWhatCannotBeRead) {
    Shop shop;
    ASSERT_TRUE(Sell(1));
    {
        // The fault lasts only as long as this block. If the unreadable file were taken for an
        // empty one, the sale would start it again from zero.
        const UnreadableDisk disk(Stat_File(TillList().Folder, StatKind::Item, 0).View());
        EXPECT_FALSE(Sell(2));
    }
    EXPECT_EQ(Sales(), 1);
    ASSERT_TRUE(Sell(3));
    EXPECT_EQ(Sales(), 2);
}

TEST(StatBatch, MoneyIsKnownAgainThoughAnotherTillsCameBehindIt) {
    Shop shop;
    for (const uint32_t mark : {11, 12}) {
        StatBatch batch;
        batch.MarkMoney(mark);
        ASSERT_TRUE(batch.Commit(TillList(), 1));
    }
    // The older mark must still be found after a newer one has been committed.
    EXPECT_TRUE(Statistics_HaveMoney(11) && Statistics_HaveMoney(12));
    EXPECT_FALSE(Statistics_HaveMoney(13));
}

TEST(StatBatch, AKilledTillCountsEverySaleOnce) {
    Shop shop;
    ASSERT_TRUE(Sell(1));
    int before = 1;
    for (int round = 0; round < Rounds() && !::testing::Test::HasFailure(); round++) {
        // 37 and 2000 have no common divisor, so the delays differ from round to round for 2000
        // rounds and the kill hits different moments.
        const int done = KillDuring(Sell, round * 37 % 2000);
        Shop::Start();
        ASSERT_TRUE(Statistics_Start());
        const int sales = Sales();
        EXPECT_GE(sales, before + done);
        // One sale more is allowed: it may have been booked just before the kill, too late to be
        // reported as done.
        EXPECT_LE(sales, before + done + 1);
        before = sales;
    }
}

TEST(StatBatch, AFullDiskLeavesAllAsItWas) {
    struct FullDisk : Disk { // what has a place on it already can still be written
        int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
            // The log is recognised by its size of 1 MiB and may always be written, so the disk
            // fills up only for the counters.
            const bool isLog = Disk_Size(file) == 1024 * 1024;
            if (!isLog && Left == 0 && !Written.contains({file, at})) {
                errno = ENOSPC;
                return -1;
            }
            // The first write at a position uses up one unit of Left; later writes at the same
            // position are free.
            if (!isLog && Written.insert({file, at}).second) Left--;
            return Disk::Write(file, bytes, at);
        }
        void Pause(int) override {}
        int Left = 0;
        std::set<std::pair<int, int64_t>> Written;
    };
    Shop shop;
    ASSERT_TRUE(Sell(1));
    bool counted = false;
    // Each round lets one more write through, so the disk fills up at every step of the sale in
    // turn until the sale succeeds.
    for (int writes = 0; writes < 20 && !counted; writes++) {
        FullDisk disk;
        disk.Left = writes;
        Disk_Use(&disk);
        counted = Sell(2);
        // Must come before the end of the round, when the disk object is destroyed.
        Disk_Use(nullptr);
        ASSERT_TRUE(Statistics_Start());
        // A refused sale leaves 1, so the next round starts from the same state in the same shop.
        EXPECT_EQ(Sales(), counted ? 2 : 1) << writes;
    }
    // Makes sure that the loop reached a sale that went through and did not just see refusals.
    EXPECT_TRUE(counted);
}
