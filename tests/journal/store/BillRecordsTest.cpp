#include "journal/store/BillRecords.h"
#include "Shop.h"
#include "bill/TrackTotals.h"
#include "data/items/PluRecord.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "journal/store/Maintenance.h"

#include <gtest/gtest.h>

namespace {

struct BillRecordsTest : testing::Test {
    BillRecordsTest() {
        PageStore_Attach(JournalStore, "\\Flash Disk\\EJ.FLS");
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
    }
    template<class Fill> std::vector<JournalRecord> Written(Fill fill) {
        {
            JournalTransaction transaction(Journal::Main);
            EXPECT_TRUE(transaction.Commit(fill(transaction)));
        }
        std::vector<JournalRecord> last;
        Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t, std::span<const JournalRecord> records) {
            last.assign(records.begin() + 1, records.end());
            return Walk::Stop;
        });
        return last;
    }
    Shop TheShop;
};

TEST_F(BillRecordsTest, TellsWhatWasGivenBack) {
    TheShop.Put<PaymentRecord>(1, "Cash");
    TheShop.Put<PaymentRecord>(9, "Lunch", [](PaymentRecord& payment) { payment.Company = 1; });
    constexpr uint16_t Cash = 1, Coupon = PaymentCoupon, Voucher = 9;
    const struct {
        std::vector<std::pair<uint16_t, int>> Payments;
        int Tips;
        uint32_t Change;
    } cases[] = {{{{Cash, 1000}}, 0, 0},
                 {{{Cash, 1500}}, 0, 500},
                 {{{Cash, 1500}}, 200, 300},
                 {{{Voucher, 600}, {Cash, 700}}, 0, 300},
                 {{{Voucher, 600}, {Coupon, 700}, {Cash, 50}}, 0, 50}}; // and a slip
    for (const auto& c : cases) {
        TrackRecord bill{};
        bill.RunningTotal = 1000;
        bill.VoucherExcess = c.Tips;
        for (const auto& [payment, amount] : c.Payments) {
            TrackRow& row = bill.Row[bill.RowCount++];
            row.Type = RowType::Payment;
            row.Item = payment;
            row.Amount = static_cast<uint32_t>(amount);
            row.Sent = payment == Cash;
            bill.PaidTotal += amount;
        }
        Track_SetChange(bill, true);
        const auto records = Written([&](JournalTransaction& transaction) {
            return Journal_BuildClosing(transaction, bill, {}, JournalEvent::Bill, 1);
        });
        EXPECT_EQ(As<JournalClosing>(records.back()).Change, c.Change);
    }
}

TEST_F(BillRecordsTest, AGiftEarnsItsGiverNothing) {
    TheShop.Put<PluRecord>(4, "Wine", [](PluRecord& item) { item.Commission = 1000; });
    TrackRecord bill{};
    bill.WaiterSlots[0] = 7;
    for (const bool isGift : {false, true}) {
        TrackRow& row = bill.Row[bill.RowCount++];
        row.Type = RowType::Item;
        row.Item = 4;
        row.Quantity = row.Commission = 1;
        row.Amount = 2000;
        row.SecondTotal = isGift;
    }
    ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, 0));
    const auto records = Journal_ReadTransaction(Journal::Main, bill.JournalPosition + 1);
    const auto share = std::ranges::find(records, JournalKind::WaiterShare, &JournalRecord::Kind);
    ASSERT_NE(share, records.end());
    EXPECT_EQ(As<JournalShare>(*share).MenuCount, 1);
    EXPECT_EQ(As<JournalShare>(*share).Second, 200);
}

TEST_F(BillRecordsTest, ABillIsFoundAgainByItsTable) {
    TheShop.Put<WaiterRecord>(7, "Anna");
    TheShop.Put<DocumentRecord>(2, "Facture", [](DocumentRecord& document) {
        document.InvoiceForm = document.AlwaysCustomer = document.PrintCustomer = 1;
    });
    TheShop.Settings([](SetupRecord& settings) {
        for (uint16_t code = 0; code < 8; code++) settings.VatRates[code] = static_cast<uint16_t>(code * 100);
    });
    TrackRecord bill{};
    bill.Number = 12;
    bill.Kind = 3;
    bill.CurrentOperator = 7;
    bill.DocumentType = 2;
    bill.Customer = 5;
    for (int code = 0; code < 8; code++) bill.VatBase[code] = code == 2 ? 0 : 100 + code;
    const auto records = Written([&](JournalTransaction& transaction) {
        Journal_BuildHeading(transaction, bill, {260131, 2359});
        Journal_BuildVatRecords(transaction, bill);
        Journal_BuildCardRecords(transaction, JournalKind::BillCard, 77, 0);
        return Journal_BuildClosing(transaction, bill, {}, JournalEvent::Bill, 4);
    });
    std::string kinds;
    for (const JournalRecord& record : records) kinds += static_cast<char>(record.Kind);
    EXPECT_EQ(kinds, std::string("TVVVX\0$*", 8));
    const auto heading = As<JournalHeading>(records[0]);
    EXPECT_EQ(heading.Track, 12);
    EXPECT_EQ(heading.TrackKind, 3);
    EXPECT_EQ(std::string_view(heading.WaiterName, 6), "Anna  ");
    const auto last = As<JournalVat>(records[3]);
    EXPECT_EQ(last.Entries[0].Rate, 700);
    EXPECT_EQ(last.Entries[0].Code, 7u);
    EXPECT_EQ(last.Entries[1].Rate, 0);
    const auto closing = As<JournalClosing>(records.back());
    EXPECT_EQ(closing.Letter, 'F');
    EXPECT_EQ(closing.Count, 8);

    bill.Number = bill.Customer = 0;
    const auto counter = Written([&](JournalTransaction& transaction) {
        Journal_BuildHeading(transaction, bill, {});
        return Journal_BuildClosing(transaction, bill, {}, JournalEvent::Bill, 4);
    });
    EXPECT_EQ(counter[0].Kind, JournalKind::CounterBill);
    EXPECT_EQ(As<JournalHeading>(counter[0]).VatOverride, NoVat);
    EXPECT_EQ(As<JournalClosing>(counter.back()).Letter, 'T');
}

TEST_F(BillRecordsTest, ACopyGetsItsMarkAndTheJournalDoesNot) {
    const Path copy = "\\Flash Disk\\copy.FLS";
    Written([](JournalTransaction& transaction) {
        transaction.Add<JournalTail>();
        return JournalClosing{};
    });
    ASSERT_TRUE(File_Copy(Journal_Path(Journal::Main), copy, true));
    const Held held(JournalLock);
    ASSERT_TRUE(Journal_WriteDownloadMark(held, Journal::Main, copy, "for the office"));
    EXPECT_EQ(JournalView(Journal_Path(Journal::Main)).Count(), 3u);
    JournalView marked(copy);
    uint32_t last = marked.Count();
    const auto records = marked.TransactionBefore(last);
    ASSERT_EQ(records.size(), 3u);
    EXPECT_EQ(As<JournalOpening>(records[0]).Number, 2u);
    EXPECT_EQ(records[1].Kind, JournalKind::DownloadMark);
}

} // namespace
