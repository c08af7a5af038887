/*
 * Follows the counters and totals of the till through restarts, damage, power cuts and failed
 * writes. SystemData_Load plays the restart: it reads the file into data that the whole program
 * shares. So the tests that use that data first make a TestRoot and load, and start from a file of
 * their own.
 */
#include "data/system/SystemData.h"

#include "DiskModel.h"
#include "core/file/File.h"
#include "data/system/SetupRecord.h"

#include <gtest/gtest.h>

#include <cstddef>

namespace {

const Path File = "\\Flash Disk\\SystemData.bin";

} // namespace

TEST(SystemData, FieldsKeepTheirPlaces) {
    EXPECT_EQ(offsetof(SystemDataRecord, StatusBits), 11u);
    EXPECT_EQ(offsetof(SystemDataRecord, DataVersion), 15u);
    EXPECT_EQ(offsetof(SystemDataRecord, ReportCounters), 25u);
    EXPECT_EQ(offsetof(SystemDataRecord, BillCounters), 41u);
    EXPECT_EQ(offsetof(SystemDataRecord, OrderCounters), 55u);
    EXPECT_EQ(offsetof(SystemDataRecord, DataCycle), 85u);
    EXPECT_EQ(offsetof(SystemDataRecord, Sequence), 100u);
    EXPECT_EQ(offsetof(SystemDataRecord, PrinterCounters), 101u);
    EXPECT_EQ(offsetof(SystemDataRecord, Nf525State), 165u);
    // Bit-fields have no offsetof, so they are set and then looked for in the bytes: the top bit
    // of byte 14 and bit 6 of byte 99.
    SystemDataRecord record{};
    record.DayClosed = record.JustificatifText = 1;
    EXPECT_EQ(BytesOf(record)[14], 0x80);
    EXPECT_EQ(BytesOf(record)[99], 0x40);
}

TEST(SystemData, SurvivesARestartAndADamagedFile) {
    const TestRoot root;
    SetupRecord setup{};
    // With no file yet, the code of a new till comes from this setting.
    setup.SavedSlotMapHead = 77;
    Setup_Use(setup);
    ASSERT_TRUE(SystemData_Load(File)); // a new till
    EXPECT_EQ(SystemData_GetCode(), 77);
    EXPECT_TRUE(SystemData_AddDrawerCash(1250));
    EXPECT_TRUE(SystemData_AddDrawerCash(-250));
    ASSERT_TRUE(SystemData_Load(File));
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 1000);

    auto bytes = *File_Read(File);
    // One wrong bit is enough to drop the whole record. Loading still succeeds, but the cash total
    // starts at 0 again.
    bytes[2] ^= 1;
    ASSERT_TRUE(File_Replace(File, bytes));
    ASSERT_TRUE(SystemData_Load(File));
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
}

TEST(SystemData, CountersSurviveAnyCut) {
    const TestRoot root;
    ASSERT_TRUE(SystemData_Load(File));
    DiskModel disk;
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(SystemData_StepCounter32(ReportPeriod::Day));
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        ASSERT_TRUE(SystemData_Load(File));
        // A step may have reached the disk before it was acknowledged, so the counter can be ahead
        // but must not be behind.
        EXPECT_GE(static_cast<int>(SystemData_GetCounter32(ReportPeriod::Day)), disk.Acknowledged());
    });
}

TEST(SystemData, MemoryFollowsOnlyWhatWasWritten) {
    const TestRoot root;
    ASSERT_TRUE(SystemData_Load(File));
    ASSERT_TRUE(SystemData_SetCounter32(7, ReportPeriod::Day));
    // With the folder gone the write must fail, and the counter in memory must stay 7 and not run
    // ahead to 8.
    std::filesystem::remove_all(root.Folder + "/Flash Disk");
    EXPECT_FALSE(SystemData_StepCounter32(ReportPeriod::Day));
    EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), 7u);
}

TEST(SystemData, CountersTurnOverWhereTheyShould) {
    const TestRoot root;
    SetupRecord setup{};
    setup.PosNumber = 3;
    Setup_Use(setup);
    ASSERT_TRUE(SystemData_Load(File));
    // Kind 0 uses all 16 bits and goes from 65535 to 0. Hotel numbers put the till before three
    // digits: on till 3, 5 leads to 3006, and 999 to 3001, since 3000 is left out.
    const struct {
        int Kind;
        uint16_t Before, After;
    } numbers[] = {{0, 999, 1000}, {0, 65535, 0}, {HotelKind, 5, 3006}, {HotelKind, 998, 3999}, {HotelKind, 999, 3001}};
    for (const auto& [kind, before, after] : numbers) {
        SystemData_SetNumber(kind, before);
        EXPECT_TRUE(SystemData_NextNumber(kind));
        EXPECT_EQ(SystemData_GetNumber(kind), after) << kind << ' ' << before;
    }
    // TrackKinds is itself no valid kind: stepping it fails and its number reads 0.
    EXPECT_FALSE(SystemData_NextNumber(TrackKinds));
    EXPECT_EQ(SystemData_GetNumber(TrackKinds), 0);

    // Both are one byte wide and go from 255 to 1, so 0 is skipped.
    SystemData_Change([](auto& data) { data.Sequence = data.DataCycle = 255; });
    EXPECT_EQ(SystemData_NextSequence(), 1);
    EXPECT_EQ(SystemData_NextCycle(), 1);
}
