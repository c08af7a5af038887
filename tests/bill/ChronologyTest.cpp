/*
 * Checks the history of events kept beside a bill: what is recorded, in which order, and how it
 * follows the bill through its files. Chrono gathers events as pending for the running thread, and
 * Chrono_SavePending writes them to the file of the bill's kind and number. From there the tests
 * join, close, reopen and delete histories and read them back with Chrono_Load. They compare event
 * codes as plain numbers, since these are what stands in the file.
 */
#include "bill/Bills.h"

#include "bill/ChronoFiles.h"
#include "bill/TrackStore.h"
#include "core/file/File.h"
#include "data/records/TrackSetups.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

class Chronicle : public testing::Test {
protected:
    Chronicle() {
        // Of the two kinds of table set up here, this one alone has a DangerTime.
        Shop.Put<TrackSetupRecord>(2, "Tables", [](auto& kind) { kind.DangerTime = 3; });
        Shop.Put<TrackSetupRecord>(3, "Take-away");
        Chrono_Init();
        // Pending events don't belong to the fixture, so those left by an earlier test are taken
        // out before this one counts its own.
        Chrono_TakePending();
        Bill.Kind = 1;
        Bill.Number = 12;
    }

    static std::vector<int> Codes(const ChronoList& list) {
        std::vector<int> codes;
        for (const ChronoRecord& event : list) codes.push_back(static_cast<int>(event.Code));
        return codes;
    }

    BillShop Shop;
    TrackRecord Bill{};
    // Table has the kind and number given to Bill above, so what is saved with Bill is loaded with
    // Table.
    static constexpr BillKey Table{1, 12}, Other{1, 13};
    static constexpr ChronoDocument Receipt{1, 2, 1, 77};
};

// Three tries, one event: the second is refused by the bill's own mark, the third because of its
// kind.
TEST_F(Chronicle, IsKeptOnlyWhereItIsWanted) {
    Chrono(Bill, {ChronoCode::Tips});
    Bill.NoChronology = 1;
    Chrono(Bill, {ChronoCode::Tips});
    Bill.NoChronology = 0;
    Bill.Kind = 2;
    Chrono(Bill, {ChronoCode::Tips});
    EXPECT_EQ(Chrono_TakePending().size(), 1u);
}

// Each thread sees its own pending events. The second takes 20 and must leave the 12 of the first,
// which is looked at after the join.
TEST_F(Chronicle, AHandheldsOrderDoesNotMixWithTheScreens) {
    Chrono(Bill, {ChronoCode::Tips});
    std::thread([&] {
        Chrono(Bill, {ChronoCode::Moved});
        EXPECT_EQ(Codes(Chrono_TakePending()), std::vector<int>{20});
    }).join();
    EXPECT_EQ(Codes(Chrono_TakePending()), std::vector<int>{12});
}

// Both setters replace what is there, so the second call wins: Value1 and Value2 end as 2. The
// opening (1) goes to the front although a document (9) was in the list before it.
TEST_F(Chronicle, OneOpeningAndOneDocument) {
    ChronoList list;
    Chrono_SetDocument(list, {ChronoCode::Document, 0, 1});
    Chrono_SetOpening(list, {ChronoCode::Opened, 1});
    Chrono_SetOpening(list, {ChronoCode::Opened, 2});
    Chrono_SetDocument(list, {ChronoCode::Document, 0, 2});
    ASSERT_EQ(Codes(list), (std::vector<int>{1, 9}));
    EXPECT_EQ(list[0].Value1, 2);
    EXPECT_EQ(list[1].Value2, 2);
}

TEST_F(Chronicle, GoesWithItsBill) {
    Chrono(Bill, {ChronoCode::RowAdded, 6, 5, 2, 1000});
    EXPECT_TRUE(Chrono_SavePending(Bill));
    Chrono(Bill, {ChronoCode::Tips});
    EXPECT_TRUE(Chrono_SavePending(Bill));
    const auto bytes = File_Read(DataFolder(DataFolders::Tracks) + "\\Chronology\\C1_00012.chr");
    // A record takes 15 bytes, and the first is the head that the saving adds. The second follows
    // at 15: code 2, then 6, 5 and 2 in two bytes each, then 1000 in four, low byte first (0xE8,
    // 3), and four bytes of zero.
    ASSERT_TRUE(bytes);
    EXPECT_EQ(Buffer(bytes->begin() + 15, bytes->begin() + 30),
              (Buffer{2, 6, 0, 5, 0, 2, 0, 0xE8, 3, 0, 0, 0, 0, 0, 0}));

    const ChronoRecord earlier[]{{ChronoCode::Sent}};
    EXPECT_TRUE(Chrono_Append(Other, earlier));
    // The target comes first and keeps its events in front: its 5, then 1, 2 and 1, 12 from the
    // two savings of the other. The source is empty afterwards.
    EXPECT_TRUE(Chrono_MoveFile(Other, Table)); // joined: both histories
    EXPECT_EQ(Codes(Chrono_Load(Other)), (std::vector<int>{5, 1, 2, 1, 12})) << "each storing has its head";
    EXPECT_TRUE(Chrono_Load(Table).empty());

    EXPECT_TRUE(Chrono_CloseToDocument(Other, Receipt, false));
    EXPECT_TRUE(File_Exists(DataFolder(DataFolders::Tracks) + "\\Chronology\\D1_02_000001_00000077.chr"));
    EXPECT_TRUE(Chrono_Append(Other, earlier)); // the table has new guests when the bill is opened again
    // The new guests' 5 stays in front, and the five events of the document are put behind it.
    EXPECT_TRUE(Chrono_ReopenFromDocument(Receipt, Other));
    EXPECT_EQ(Codes(Chrono_Load(Other)), (std::vector<int>{5, 5, 1, 2, 1, 12}));

    EXPECT_TRUE(Chrono_Append(BillKey{3, 12}, earlier));
    // Deleting goes by kind: the history of kind 3 has to outlast that of kind 1, though it has
    // the same bill number as Table.
    Chrono_DeleteKind(1);
    EXPECT_TRUE(Chrono_Load(Other).empty());
    EXPECT_EQ(Chrono_Load(BillKey{3, 12}).size(), 1u);
}

TEST_F(Chronicle, GoesOnBehindARecordThatThePowerTore) {
    const ChronoRecord event[]{{ChronoCode::Sent}};
    ASSERT_TRUE(Chrono_Append(Table, event));
    // Three bytes of a record that should have 15. If the next record were simply read on from
    // here, all its fields would be shifted; both whole events must come back and nothing of the
    // torn one.
    ASSERT_TRUE(File_Append(DataFolder(DataFolders::Tracks) + "\\Chronology\\C1_00012.chr", Buffer{2, 6, 0}));
    ASSERT_TRUE(Chrono_Append(Table, event));
    EXPECT_EQ(Codes(Chrono_Load(Table)), (std::vector<int>{5, 5}));
    EXPECT_TRUE(Track_PurgeKind(1, Table.Kind));
    EXPECT_TRUE(Chrono_Load(Table).empty()) << "the next guests begin theirs";
}

} // namespace
