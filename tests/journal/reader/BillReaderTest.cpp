#include "journal/reader/BillReader.h"
#include "Shop.h"
#include "data/bill/Rows.h"
#include "data/items/PluRecord.h"
#include "data/records/Condiments.h"
#include "data/records/Currencies.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "history/Cancellation.h"
#include "journal/store/Maintenance.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

enum Sold : uint16_t { Coffee = 11, Steak, Menu, Multiple, Combo };
constexpr uint16_t Lunch = 20, Dollars = 21, Receipt = 3, Without = 2;

TrackRow WrittenRow(RowType type, uint16_t item, uint32_t amount, uint16_t quantity = 1) {
    TrackRow row{};
    row.Type = type;
    row.Item = item;
    row.Amount = amount;
    row.Quantity = quantity;
    row.VatCode = 2;
    return row;
}

template<class F> TrackRow WrittenRow(RowType type, uint16_t item, uint32_t amount, uint16_t quantity, F fill) {
    TrackRow row = WrittenRow(type, item, amount, quantity);
    fill(row);
    return row;
}

struct BillReaderTest : testing::Test {
    BillReaderTest() {
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
        TheShop.Put<WaiterRecord>(7, "Anna");
        TheShop.Put<WaiterRecord>(8, "Ben");
        TheShop.Put<PluRecord>(Coffee, "Coffee");
        TheShop.Put<PluRecord>(Steak, "Steak", [](PluRecord& item) { item.Weight = 1; });
        TheShop.Put<PluRecord>(Menu, "Menu", [](PluRecord& item) { item.Type = PluType::Menu; });
        TheShop.Put<PluRecord>(Multiple, "Duo", [](PluRecord& item) { item.Type = PluType::Multiple; });
        TheShop.Put<PluRecord>(Combo, "Combo", [](PluRecord& item) { item.Type = PluType::ComboMenu; });
        TheShop.Put<PaymentRecord>(PaymentCash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
        TheShop.Put<PaymentRecord>(PaymentAccount, "Account");
        TheShop.Put<PaymentRecord>(Lunch, "Lunch", [](PaymentRecord& payment) {
            payment.Company = 1;
            payment.Price = 700;
        });
        TheShop.Put<PaymentRecord>(Dollars, "Dollars", [](PaymentRecord& payment) { payment.Currency = 1; });
        TheShop.Put<CurrencyRecord>(1, "Dollar");
        TheShop.Put<ModifierRecord>(Without, "Without", [](ModifierRecord& modifier) { modifier.ReducePrice = 1; });
        TheShop.Put<DocumentRecord>(Receipt, "Receipt");
        TheShop.Settings([](SetupRecord& settings) { settings.VatRates[2] = 1000; });
    }

    TrackRecord Bill(std::initializer_list<TrackRow> rows, uint32_t number = 1) {
        TrackRecord bill{};
        bill.Number = 12;
        bill.Waiter = bill.CurrentOperator = 7;
        bill.WaiterSlots[0] = 7;
        bill.WaiterSlots[1] = 8;
        bill.VatOverride = NoVat;
        bill.DocumentType = Receipt;
        bill.CloseStamp = number;
        SetRows(bill, rows);
        return bill;
    }

    JournalDocEntry WrittenAndRead(TrackRecord bill, JournalMode mode = JournalMode::Bill,
                                   OrderLog log = OrderLog::Left) {
        EXPECT_TRUE(Journal_WriteTrack(bill, mode, Journal::Main, MainStore));
        JournalDocEntry entry;
        Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t n, std::span<const JournalRecord> records) {
            entry = Journal_ReadRecords(records, n, log);
            return Walk::Stop;
        });
        return entry;
    }

    std::string Kinds(int back = 0) { // of the newest transaction, or of one before it
        std::string kinds;
        Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t, std::span<const JournalRecord> records) {
            if (back-- > 0) return Walk::Go;
            for (const JournalRecord& record : records)
                kinds += record.Kind == JournalKind::CardName ? '0' : static_cast<char>(record.Kind);
            return Walk::Stop;
        });
        return kinds;
    }

    Shop TheShop;
};

TEST_F(BillReaderTest, EveryRowComesBack) {
    using enum RowType;
    const auto second = [](TrackRow& row) { row.WaiterSlot = 1; };
    const struct {
        TrackRow Written;
        RowType Type; // that comes back: the journal keeps amounts, not how they came about
    } cases[] = {
        {WrittenRow(RowType::Item, Coffee, 500, 2), RowType::Item},
        {WrittenRow(Addition, 4, 30, 1), Addition},
        {WrittenRow(Deduction, 4, 20, 1), Deduction},
        {WrittenRow(Deduction, 4, 0, Without), Deduction},
        {WrittenRow(PercentOn, 5, 50, 1), ItemSurcharge},
        {WrittenRow(PercentOff, 5, 40, 1), ItemDiscount},
        {WrittenRow(FixedDiscount, 3, 100, 1), FixedDiscount},
        {WrittenRow(PercentSurcharge, 2, 60, 1000), FixedSurcharge},
        {WrittenRow(RowType::Item, Steak, 2350, 1), RowType::Item},
        {WrittenRow(ItemSurcharge, 6, 0, 1,
                    [](TrackRow& row) {
                        row.Weighed = 1;
                        row.Measure = 70'350;
                    }),
         ItemSurcharge},
        {WrittenRow(RowType::Menu, Sold::Menu, 1900), RowType::Menu},
        {WrittenRow(PairItem, Multiple, 1800), PairItem},
        {WrittenRow(ComboMenu, Combo, 1700, 1,
                    [](TrackRow& row) {
                        row.LinkGroup = 3;
                        row.Parts = 1;
                    }),
         ComboMenu},
        {WrittenRow(RowType::Item, Coffee, 0, 1,
                    [](TrackRow& row) {
                        row.LinkGroup = 3;
                        row.MenuPosition = 2;
                        row.Parts = 1;
                    }),
         RowType::Item},
        {WrittenRow(RowType::Item, Coffee, 0, 1,
                    [](TrackRow& row) {
                        row.OfferReason = 2;
                        row.OfferedAmount = 250;
                    }),
         RowType::Item},
        {WrittenRow(RowType::Item, Coffee, 250, 1, [](TrackRow& row) { row.VatCode = 0; }), RowType::Item}, // at 0 %
        {WrittenRow(Department, 9, 990, 3, second), Department},
        {WrittenRow(Covers, 1, 400, 2), Covers},
        {WrittenRow(Subtotal, 0, 9000), Subtotal},
        {WrittenRow(Promotion, 5, 150, 1, [](TrackRow& row) { row.Promo = PromoKind::Saving; }), Promotion},
        {WrittenRow(Promotion, BillItem::RecordDiscount, 80, 4), Promotion},
        {WrittenRow(Payment, PaymentCash, 5000), Payment},
        {WrittenRow(Payment, Lunch, 1400, 2), Payment},
        {WrittenRow(Payment, Dollars, 900, 1, [](TrackRow& row) { row.ForeignAmount = 1100; }), Payment},
        {WrittenRow(Payment, 44, 300, CardPayment), Payment},
    };
    TrackRecord bill = Bill({});
    for (const auto& c : cases) bill.Row[bill.RowCount++] = c.Written;
    const JournalDocEntry entry = WrittenAndRead(bill);
    ASSERT_EQ(entry.Bill.RowCount, std::size(cases)) << Kinds();
    for (size_t i = 0; i < std::size(cases); i++) {
        SCOPED_TRACE(i);
        const TrackRow& written = cases[i].Written;
        const TrackRow& read = entry.Bill.Row[i];
        EXPECT_EQ(read.Type, cases[i].Type);
        EXPECT_EQ(+read.Item, +written.Item);
        EXPECT_EQ(+read.Quantity, +written.Quantity);
        EXPECT_EQ(+read.Amount, +written.Amount);
        EXPECT_EQ(read.OfferReason, written.OfferReason);
        EXPECT_EQ(read.LinkGroup, written.LinkGroup);
        EXPECT_EQ(read.MenuPosition, written.MenuPosition);
        if (LineRows(written)) {
            EXPECT_EQ(read.WaiterSlot, written.WaiterSlot);
            EXPECT_EQ(read.VatCode, written.VatCode);
        }
        if (written.Extra && !Is(written, RowType::Promotion)) {
            EXPECT_EQ(+read.Extra, +written.Extra);
        }
    }
    EXPECT_EQ(entry.Bill.CardIndex, 44);
    EXPECT_EQ(entry.Bill.Covers, 2);
    EXPECT_FALSE(entry.Settled);
}

TEST_F(BillReaderTest, TheBillIsWhatItWas) {
    TrackRecord bill =
        Bill({WrittenRow(RowType::Item, Coffee, 1100), WrittenRow(RowType::Payment, PaymentAccount, 1100)}, 77);
    bill.Kind = 2;
    bill.RunningTotal = bill.PaidTotal = 1100;
    bill.VatBase[2] = 1000;
    bill.VatAmount[2] = 100;
    bill.VatOverride = 2;
    bill.Customer = 9;
    bill.PromotionCard = 31;
    bill.SplitId = 5;
    bill.SplitParts = 3;
    bill.HotelOrderNumber = 36000001;
    Stringx("Room 12").CopyTo(bill.RoomText, '\0');
    Stringx("ID 4711").CopyTo(bill.EmployeeInfo, '\0');
    std::copy_n("abcd", 4, bill.ShortSignature);
    std::copy_n("wxyz", 4, bill.PreviousSignature);

    for (const char* text : {"", "ID 4711", "a text of 18 signs", "twenty characters ab"}) {
        Stringx(text).CopyTo(bill.EmployeeInfo, '\0');
        const TrackRecord read = WrittenAndRead(bill).Bill;
        const auto money = [](const TrackRecord& b) {
            return std::tuple(+b.RunningTotal, +b.PaidTotal, +b.VatBase[2], +b.VatAmount[2], +b.VatOverride);
        };
        EXPECT_EQ(money(read), money(bill));
        const auto owner = [](const TrackRecord& b) {
            return std::tuple(+b.Number, +b.Waiter, +b.Kind, +b.DocumentType, +b.CloseStamp, +b.Customer,
                              +b.PromotionCard, +b.CardIndex, +b.SplitId, +b.SplitParts, +b.HotelOrderNumber);
        };
        EXPECT_EQ(owner(read), owner(bill));
        EXPECT_EQ(Text(read.EmployeeInfo), text);
        EXPECT_EQ(Text(read.RoomText), "Room 12");
        EXPECT_EQ(Text(read.ShortSignature), "abcd");
        EXPECT_EQ(Text(read.PreviousSignature), "wxyz");
        EXPECT_EQ(read.DocumentLetter, 'T');
        EXPECT_TRUE(read.AccountCharge);
    }
    EXPECT_EQ(Kinds(), "@TbA=PPPVCDX0sl$*");
}

TEST_F(BillReaderTest, WhatWasTakenBackIsApartFromTheBill) {
    TrackRecord bill = Bill({WrittenRow(RowType::Item, Coffee, 250)});
    OrderEvent round{}, coffee{};
    round.IsRound = 1;
    round.RoundTime = 2612260930;
    round.Operator = 8;
    coffee.Type = static_cast<uint32_t>(RowType::Item);
    coffee.Item = Coffee;
    coffee.Quantity = 2;
    coffee.Amount = 500;
    coffee.Reason = 4;
    coffee.VatCode = NoVat;
    bill.Events[0] = round;
    bill.Events[1] = coffee;
    bill.EventCount = 2;

    const TrackRecord left = WrittenAndRead(bill).Bill;
    EXPECT_EQ(Kinds(), "@TA=PPJa=Ds$*");
    EXPECT_EQ(left.RowCount, 1);
    EXPECT_EQ(left.Row[0].Amount, 250u);
    EXPECT_EQ(left.EventCount, 0);
    const TrackRecord read = WrittenAndRead(bill, JournalMode::Bill, OrderLog::Events).Bill;
    EXPECT_EQ(read.RowCount, 1);
    ASSERT_EQ(read.EventCount, 2);
    EXPECT_TRUE(std::ranges::equal(BytesOf(read.Events), BytesOf(bill.Events)));

    bill.Events[1].RefundReason = 3;
    const JournalDocEntry refund = WrittenAndRead(bill);
    EXPECT_EQ(Kinds(1), "@TA=PPJDs$*");
    EXPECT_EQ(Kinds(), "@TA=$*");
    EXPECT_EQ(refund.Event, JournalEvent::FollowUp);
    EXPECT_EQ(refund.Bill.Row[0].Amount, 500u);
    EXPECT_EQ(refund.Bill.ReasonIndex, 3u);
}

TEST_F(BillReaderTest, VoidedOfferedAndDividedBills) {
    TrackRecord bill = Bill({WrittenRow(RowType::Menu, Sold::Menu, 1900), WrittenRow(RowType::ItemSurcharge, 5, 50),
                             WrittenRow(RowType::Payment, PaymentCash, 1950)});
    bill.RunningTotal = 1950;
    bill.ServiceMode = BillOffer::Whole;
    JournalDocEntry entry = WrittenAndRead(bill);
    EXPECT_EQ(entry.Event, JournalEvent::Bill);
    EXPECT_EQ(entry.Bill.ServiceMode, BillOffer::Whole);
    EXPECT_EQ(entry.Bill.RunningTotal, 0);

    bill.ServiceMode = BillOffer::None;
    entry = WrittenAndRead(bill, JournalMode::SettledCopy);
    EXPECT_EQ(Kinds(), "@TA=Ms$*");
    EXPECT_EQ(entry.Bill.RowCount, 2);

    bill.Voided = 1;
    bill.VoidReason = 5;
    entry = WrittenAndRead(bill, JournalMode::Bill, OrderLog::Rows);
    EXPECT_EQ(Kinds(), "@TJa=mDws$*");
    EXPECT_EQ(entry.Event, JournalEvent::SpecialBill);
    ASSERT_EQ(entry.Bill.RowCount, 2);
    EXPECT_EQ(entry.Bill.Row[0].Type, RowType::Menu);
    EXPECT_EQ(entry.Bill.Row[1].Amount, 50u);
    EXPECT_EQ(entry.Bill.RunningTotal, 1950);
}

TEST_F(BillReaderTest, FindsTheBillsOfTheDay) {
    for (uint32_t number = 1; number <= 5; number++) {
        TrackRecord bill = Bill({WrittenRow(RowType::Item, Coffee, 250)}, number * 10);
        bill.Waiter = bill.CurrentOperator = number % 2 ? 7 : 8;
        ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore));
        EXPECT_TRUE(Journal_HasTrack(bill, Journal::Main));
        bill.StampDate = 991231; // the clock has been set back since
        EXPECT_TRUE(Journal_HasTrack(bill, Journal::Main));
        bill.CloseStamp++;
        EXPECT_FALSE(Journal_HasTrack(bill, Journal::Main));
    }
    ASSERT_TRUE(Journal_WriteCashRecord({}, Journal::Main));

    const auto found = Journal_FindDocument(Journal::Main, {1, Receipt, 30});
    ASSERT_TRUE(found);
    EXPECT_EQ(found->Bill.CloseStamp, 30u);
    EXPECT_FALSE(Journal_FindDocument(Journal::Main, {1, Receipt, 35}));
    EXPECT_FALSE(Journal_FindDocument(Journal::Main, {2, Receipt, 30}));
    EXPECT_FALSE(Journal_FindDocument(Journal::Main, {1, HotelDocument, 30}));
    const auto again = Journal_ReadEntryAt(Journal_Path(Journal::Main), Journal::Main, found->Bill.JournalPosition);
    ASSERT_TRUE(again);
    EXPECT_TRUE(std::ranges::equal(BytesOf(again->Bill), BytesOf(found->Bill)));

    const auto last = Journal_FindLastSaleOfWaiter(Journal::Main, 8);
    ASSERT_TRUE(last);
    EXPECT_EQ(last->Bill.CloseStamp, 40u);
    EXPECT_EQ(JournalList_Fill(Journal::Main, 4).size(), 3u);
    EXPECT_TRUE(Journal_FindAndApply(Journal::Main, {1, Receipt, 20},
                                     {.Action = DocumentAction::MarkPrinted, .Printed = true}));
    EXPECT_TRUE(Journal_FindDocument(Journal::Main, {1, Receipt, 20})->Bill.DocumentPrinted);

    for (const uint32_t order : {36500001u, 100001u}) { // before and after New Year
        TrackRecord bill = Bill({WrittenRow(RowType::Item, Coffee, 250)}, 0);
        bill.HotelOrderNumber = order;
        ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::HotelCharge, Journal::Main, MainStore));
    }
    EXPECT_TRUE(Journal_FindDocument(Journal::Main, {1, HotelDocument, 36500001}));
}

TEST_F(BillReaderTest, WhatWaitedForItsPaperHasTheTimeOfItsSignature) {
    TrackRecord bill = Bill({WrittenRow(RowType::Item, Coffee, 250)});
    Stringx("abcd").CopyTo(bill.ShortSignature, '\0');
    bill.StampDate = 261231;
    bill.StampTime = 235959;
    const TrackRecord read = WrittenAndRead(bill).Bill;
    EXPECT_EQ(read.StampDate, 261231u);
    EXPECT_EQ(read.StampTime, 235900u);
}

TEST_F(BillReaderTest, TwoClerksCloseAtTheSameMoment) {
    constexpr uint32_t bills = 100;
    const auto close = [&](uint8_t terminal) {
        for (uint32_t n = 1; n <= bills; n++) {
            TrackRecord bill =
                Bill({WrittenRow(RowType::Item, Coffee, terminal * 1000 + n), WrittenRow(RowType::Item, Coffee, n)}, n);
            bill.EntryTerminal = terminal;
            EXPECT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore));
        }
    };
    std::thread other(close, 2);
    close(1);
    other.join();
    std::array<uint32_t, 3> next{1, 1, 1};
    Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t n, std::span<const JournalRecord> records) {
        const TrackRecord bill = Journal_ReadRecords(records, n).Bill;
        EXPECT_EQ(bill.CloseStamp, next[bill.Terminal]++);
        EXPECT_EQ(bill.Row[0].Amount, bill.Terminal * 1000 + bill.CloseStamp);
        EXPECT_EQ(bill.Row[1].Amount, bill.CloseStamp);
        return Walk::Go;
    });
    EXPECT_EQ(next[1] + next[2], 2 * (bills + 1));
}

} // namespace
