#include "Shop.h"
#include "bill/TrackStore.h"
#include "data/records/Cards.h"
#include "data/records/Payments.h"
#include "journal/store/Maintenance.h"

#include <gtest/gtest.h>

namespace {

struct EventWritersTest : testing::Test {
    EventWritersTest() {
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
        TheShop.Put<WaiterRecord>(7, "A waiter with a name");
        TheShop.Put<PaymentRecord>(1, "Cash");
        TheShop.Put<PaymentRecord>(20, "Lunch", [](PaymentRecord& payment) {
            payment.Company = 1;
            payment.Price = 700;
        });
        TheShop.Put<CardRecord>(5, "C-5", [](CardRecord& card) { card.Holder = 9; });
    }
    std::vector<JournalRecord> Last() {
        std::vector<JournalRecord> last;
        Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t, std::span<const JournalRecord> records) {
            last.assign(records.begin(), records.end());
            return Walk::Stop;
        });
        return last;
    }
    std::string Kinds() {
        std::string kinds;
        for (const JournalRecord& record : Last())
            kinds += record.Kind == JournalKind::CardName ? '0' : static_cast<char>(record.Kind);
        return kinds;
    }
    JournalClosing Closing() { return As<JournalClosing>(Last().back()); }
    Shop TheShop;
};

TEST_F(EventWritersTest, EachEventIsATransaction) {
    ASSERT_TRUE(
        Journal_WriteAccountOperation({.Period = 12, .Balance = -500, .Customer = 9, .Payment = 1}, Journal::Main));
    EXPECT_EQ(Kinds(), "@GCP*");
    EXPECT_EQ(As<JournalAccountOperation>(Last()[1]).SignClass, 0);
    EXPECT_EQ(Closing().Event, 7);
    EXPECT_EQ(Closing().Period, 12u);
    ASSERT_TRUE(Journal_WriteAccountOperation({.Customer = 9, .Amount = 100, .Card = 5}, Journal::Main));
    EXPECT_EQ(Kinds(), "@GCZ0*");
    ASSERT_TRUE(Journal_WriteCardCharge({.Card = 5, .Reload = true, .Amount = 100, .Balance = 900}, Journal::Main));
    EXPECT_EQ(Kinds(), "@zZ0*");
    EXPECT_EQ(As<JournalCardCharge>(Last()[1]).Customer, 9);
    ASSERT_TRUE(Journal_WriteOperatorEvent({.Arrived = true, .Waiter = 7}, Journal::Main));
    EXPECT_EQ(Kinds(), "@O*");
    ASSERT_TRUE(Journal_WriteCashRecord({.Amount = -300, .Type = 100}, Journal::Main));
    EXPECT_EQ(Kinds(), "@c*");
    EXPECT_EQ(Closing().Event, 16);
}

TEST_F(EventWritersTest, PaymentListsTellNamesAndVouchers) {
    const PaymentSum sums[] = {{1, 3, 900}, {20, 2, 1400}};
    ASSERT_TRUE(Journal_WritePaymentList(sums, 4, 7, Journal::Main));
    const auto records = Last();
    EXPECT_EQ(Kinds(), "@pPK*");
    EXPECT_EQ(std::string_view(As<JournalPaymentList>(records[1]).WaiterName, 18), "A waiter with a na");
    EXPECT_EQ(std::string_view(As<JournalRow>(records[2]).Name, 6), std::string_view("Cash\0\0", 6));
    const auto voucher = As<JournalVoucher>(records[3]);
    EXPECT_EQ(voucher.Quantity, 2u);
    EXPECT_EQ(voucher.Value, 700u);
}

TEST_F(EventWritersTest, OpenBillsAreListedWithTheirSum) {
    TrackIndex_Startup();
    EXPECT_EQ(Journal_WriteOpenBills(7, 127, Journal::Main).Bills, 0);
    EXPECT_TRUE(Last().empty());
    for (uint16_t table = 1; table <= 3; table++) {
        TrackRecord bill{};
        bill.RunningTotal = 100 * table;
        ASSERT_TRUE(Track_Save(0, table, bill));
    }
    const OpenBillSums sums = Journal_WriteOpenBills(7, 127, Journal::Main);
    EXPECT_EQ(sums.Bills, 3);
    EXPECT_EQ(sums.Total, 600);
    EXPECT_EQ(Kinds(), "@kttt*");
    EXPECT_EQ(Closing().Change, 600u);
}

} // namespace
