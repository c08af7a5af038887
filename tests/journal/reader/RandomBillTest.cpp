// Whatever was on a bill: the journal gives the same rows, the same total and the same taxes back.
#include "Repeats.h"
#include "bill/RandomBills.h"
#include "bill/VatTotals.h"
#include "data/records/Waiters.h"
#include "journal/reader/BillReader.h"
#include "journal/store/Maintenance.h"

#include <gtest/gtest.h>
#include <regex>

namespace {

constexpr int MostRows = 205; // with the payments they fit into a bill

void Pay(RandomBills& random, TrackRecord& bill) {
    int32_t due = bill.RunningTotal;
    for (int i = 0; i < 3 && due > 0; i++) {
        const int32_t part = i == 2 || random.OneIn(2) ? due : 1 + random.Below(due);
        const TrackRow payment = Row(RowType::Payment, random.OneIn(2) ? BillShop::Cash : BillShop::Voucher, part);
        InsertRows(bill, bill.RowCount, {&payment, 1});
        due -= part;
    }
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
}

// The sign of an amount tells whether it adds: nothing has none.
std::string Comparable(const TrackRecord& bill) {
    return std::regex_replace(Listed(bill), std::regex("-0(?![0-9])"), "+0");
}

TEST(JournalOfRandomBills, GivesBackWhatWasWritten) {
    BillShop shop;
    shop.Put<WaiterRecord>(1, "Anna");
    {
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
    }
    RandomBills random(7, true);
    const int bills = Repeats(300, 5000);
    for (int i = 0; i < bills; i++) {
        TrackRecord bill = random.Make(MostRows);
        Pay(random, bill);
        ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore));
        TrackRecord read;
        Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t n, std::span<const JournalRecord> records) {
            read = Journal_ReadRecords(records, n).Bill;
            return Walk::Stop;
        });
        ASSERT_EQ(Comparable(read), Comparable(bill)) << i;
        EXPECT_EQ(read.RunningTotal, bill.RunningTotal);
        for (int code = 0; code < VatCodes; code++) {
            EXPECT_EQ(+read.VatBase[code], +bill.VatBase[code]);
            EXPECT_EQ(+read.VatAmount[code], +bill.VatAmount[code]);
        }
        Track_Recompute(read);
        ASSERT_EQ(read.RunningTotal, bill.RunningTotal) << i << ": " << Listed(bill);
    }
}

} // namespace
