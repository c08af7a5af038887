/*
 * Books small bills of known amounts into the shop's statistics and compares the counters with
 * sums worked out by hand. A test builds rows, lets Closed compute the totals and give the bill
 * its document number, alters what the case needs, books the bill and hands the places with their
 * expected texts to Check. Fields set after Closed are not recomputed, so the order matters. The
 * shop declared in a test or a loop round holds the counters, and bookings within its life add up.
 * The last test compares paper, journal and statistics over many random bills instead.
 */
#include "reports/booking/BookBill.h"
#include "Repeats.h"
#include "bill/RandomBills.h"
#include "bill/VatTotals.h"
#include "customers/cash/CashMovements.h"
#include "data/items/PluCursor.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "journal/reader/BillReader.h"
#include "journal/store/Maintenance.h"
#include "print/documents/PrintDocument.h"
#include "reports/Books.h"
#include "reports/booking/PaymentCorrection.h"
#include "reports/stats/ReportDay.h"

#include <gtest/gtest.h>

namespace {

constexpr uint16_t Receipt = 3;

// Sent is true for cash alone, and the random day reads it again to know what went into the
// drawer. Commission carries whether the payment gives change.
TrackRow Paid(uint16_t payment, uint32_t amount, bool givesChange = true) {
    TrackRow row = Row(RowType::Payment, payment, amount);
    row.Sent = payment == BillShop::Cash;
    row.Commission = givesChange;
    return row;
}

TrackRecord Closed(std::initializer_list<TrackRow> rows) {
    TrackRecord bill = Bill(rows);
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    bill.DocumentType = Receipt;
    // The stamp serves as the number of the document: the tests find 17 again as the first and
    // last number of the receipts.
    bill.CloseStamp = 17;
    bill.EntryTerminal = 1;
    return bill;
}

// Change has a row of its own behind the payments, at Stat_Entries for the shop and one further
// for a waiter. The comparison adds 0 or 1.
uint16_t ChangeOf(StatKind kind) { return Stat_Entries(kind) + (kind == StatKind::WaiterPayment); }

// In cents, from its text
int64_t TotalOnPaper(const TrackRecord& bill) {
    const std::string text = Document_Text(bill, PrinterType::File, static_cast<DocumentCode>(bill.DocumentType));
    // The last line that begins with the word is taken, so an earlier one cannot stand in for it.
    const size_t at = text.rfind("\nTotal ");
    // A paper without a total gives -1, so the sum over the random day falls short instead of
    // passing unnoticed.
    if (at == std::string::npos) return -1;
    // The match begins at the line break, so the text starts one character later and is one
    // shorter; it ends before the carriage return.
    std::string line = text.substr(at + 1, text.find('\r', at) - at - 1);
    // What follows the last blank is the amount: 12,50 loses its comma and becomes 1250 cents.
    line = line.substr(line.rfind(' ') + 1);
    std::erase(line, ',');
    return std::stoll(line);
}

// Counted is the text for a place, the quantity first and then the amount in cents: two pieces of
// 1.00 are 2 x 200. Some places keep other things in the two halves, such as document numbers.
struct Expected {
    StatPlace Place;
    const char* Counted;
};

// EXPECT lets the remaining places be compared after one has failed, and the message names the
// file, key and part of the wrong one.
void Check(std::initializer_list<Expected> all) {
    for (const Expected& e : all)
        EXPECT_EQ(Counted(e.Place), e.Counted)
            << StatInfo(e.Place.Kind).File << ' ' << e.Place.Key << ' ' << int{e.Place.Part};
}

} // namespace

TEST(BookBill, WhatBearsNoVatStandsAmongTheRates) {
    const BillShop shop;
    TrackRow sweet = Item(1);
    sweet.Amount = 2; // its VAT is less than a cent
    const TrackRow sauce = Row(RowType::Addition, 1, 150), less = Row(RowType::FixedDiscount, 1, 50);
    TrackRow voucher = Row(RowType::Item, 9, 5000);
    voucher.VatCode = NoVat;
    // The dish takes its sauce and discount along to its rate, 500 + 150 - 50 = 600. The voucher's
    // 5000 go to row 8 because its code is NoVat. With the 2 cents of the sweet that makes 5602.
    TrackRecord bill = Closed({sweet, Item(5), sauce, less, voucher, Paid(BillShop::Cash, 5602)});
    ASSERT_TRUE(Statistics_BookBill(bill));
    Check({{StatOf(StatKind::Tax, 1), "2 x 0"},
           {StatOf(StatKind::Tax, 5), "600 x 0"},
           {StatOf(StatKind::Tax, 8), "5000 x 0"}});
}

TEST(BookBill, AGuestsDiscountOnHisPartStandsAmongTheDiscounts) {
    for (const bool isOnTop : {false, true}) {
        BillShop shop;
        shop.Settings([&](SetupRecord& settings) { settings.TaxExcluded = isOnTop; });
        TrackRecord part = Closed({Item(1), Paid(BillShop::Cash, 90)});
        // The part is worth 100 and the guest pays 90. With VAT included the discount is 10. With
        // VAT on top both sides are compared without it: 100 - 17 = 83 against 90 - 15 = 75, which
        // leaves 8.
        part.PaysByParts = 1;
        part.PartsTotal = 100;
        part.RunningTotal = 90;
        part.AddedVat = 17;
        part.VatAmount[0] = 15;
        // The items of the part are not counted by this call, yet its discount must show: as a
        // discount, and negative and without a piece in the row beside the groups.
        ASSERT_TRUE(Statistics_BookBill(part, {.Settled = true, .CountsItems = false}));
        Check({{StatOf(StatKind::Discount, 10), isOnTop ? "1 x 8" : "1 x 10"},
               {StatOf(StatKind::Group, Stat_Entries(StatKind::Group) + 1), isOnTop ? "0 x -8" : "0 x -10"}});
    }
}

TEST(BookBill, WhoPaysHisPartWithoutVatIsGivenNoDiscount) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) { settings.TaxExcluded = 1; });
    TrackRecord part = Closed({Item(1), Paid(BillShop::Cash, 100)});
    part.PaysByParts = 1;
    // 120 less its VAT of 20 is 100, just what he pays without VAT. Comparing 120 with 100
    // directly would invent a discount of 20.
    part.PartsTotal = 120;
    part.AddedVat = 20;
    part.RunningTotal = 100;
    part.VatAmount[0] = 0;
    ASSERT_TRUE(Statistics_BookBill(part, {.Settled = true, .CountsItems = false}));
    Check({{StatOf(StatKind::Discount, 10), "0 x 0"},
           {StatOf(StatKind::Group, Stat_Entries(StatKind::Group) + 1), "0 x 0"}});
}

TEST(BookBill, WhatIsChargedBehindTheCoversStandsBesideTheGroups) {
    const BillShop shop;
    // The surcharge has no item before it whose group could take it, so its 300 go to the row
    // beside the groups. They add no piece there, and group 9 keeps the 100 of the item alone.
    TrackRecord bill = Closed(
        {Row(RowType::Covers, 1, 0, 2), Row(RowType::FixedSurcharge, 2, 300), Item(1), Paid(BillShop::Cash, 400)});
    ASSERT_TRUE(Statistics_BookBill(bill));
    Check({{StatOf(StatKind::Group, 9), "1 x 100"},
           {StatOf(StatKind::Group, Stat_Entries(StatKind::Group) + 1), "0 x 300"}});
}

TEST(BookBill, AMenuOfTheDayWithoutDepartmentStandsBesideTheGroups) {
    const BillShop shop;
    TrackRecord bill = Closed({Row(RowType::DayMenu, 4, 5000), Paid(BillShop::Cash, 5000)});
    ASSERT_TRUE(Statistics_BookBill(bill));
    // Unlike a surcharge or a discount, a menu of the day is a piece sold, so the quantity of this
    // row rises as well.
    Check({{StatOf(StatKind::Group, Stat_Entries(StatKind::Group) + 1), "1 x 5000"}});
}

TEST(BookBill, NoGroupHasACentOfADearBillThatCostsNothing) {
    const BillShop shop;
    // The discount of 35633 is exactly the sum of both items. Shares that are rounded one by one
    // could leave a cent in a group, but both must end at 0 and still keep their piece.
    TrackRecord bill = Closed({Row(RowType::Item, 1, 18663), Row(RowType::Item, 3, 16970), Row(RowType::Subtotal, 0),
                               Row(RowType::FixedDiscount, 1, 18663 + 16970)});
    ASSERT_TRUE(Statistics_BookBill(bill));
    Check({{StatOf(StatKind::Group, 9), "1 x 0"}, {StatOf(StatKind::Group, 7), "1 x 0"}});
}

TEST(BookBill, ACounterSaleWithChange) {
    BillShop shop;
    // 2 x 100 + 300 are due and 2000 are paid, so 1500 go back and the drawer keeps 500.
    TrackRecord bill = Closed({Item(1, 2), Item(3), Paid(BillShop::Cash, 2000)}); // 5.00
    ASSERT_TRUE(Statistics_BookBill(bill));
    // The payment is counted in full and the change apart from it, without a piece for the shop
    // but with one for the waiter. In the row of a document the halves are no pieces and money:
    // part 0 has the 200 of the first rate, and DocumentNumbers has the first and the last number.
    Check({
        {StatOf(StatKind::Item, 1), "2 x 200"},
        {StatOf(StatKind::Group, 9), "2 x 200"},
        {StatOf(StatKind::Group, 7), "1 x 300"},
        {{StatKind::WaiterSold, 1, 3}, "1 x 300"},
        {StatOf(1, WaiterItem::Sold), "3 x 500"},
        {StatOf(1, WaiterItem::CounterSales), "1 x 500"},
        {StatOf(StatKind::Tax, 1), "200 x 33"},
        {StatOf(StatKind::Tax, 3), "300 x 16"},
        {StatOf(StatKind::Payment, BillShop::Cash), "1 x 2000"},
        {StatOf(StatKind::Payment, ChangeOf(StatKind::Payment)), "0 x 1500"},
        {{StatKind::WaiterPayment, 1, ChangeOf(StatKind::WaiterPayment)}, "1 x 1500"},
        {StatOf(StatKind::Terminal, 1), "1 x 500"},
        {StatOf(StatKind::Document, Receipt, 0), "0 x 200"},
        {StatOf(StatKind::Document, Receipt, DocumentNumbers), "17 x 17"},
        {StatOf(StatKind::ClosedBills, ClosedAtCounter), "1 x 500"},
        {StatOf(StatKind::ClosedBills, ClosedUnpaid), "0 x 0"},
    });
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 500);
    EXPECT_TRUE(SystemData_IsSaleRegistered());
    EXPECT_TRUE(ReportDay_Read(CSetupList::Of(false).Folder));
}

TEST(BookBill, WhatARoomOwesIsSoldButNotCashedIn) { // else the waiter's declaration would lack it
    const BillShop shop;
    TrackRecord bill = Closed({Item(3)});
    // No payment is on the bill. With an order number of the hotel its 300 count as HotelCharge,
    // and CounterSales stays empty.
    bill.HotelOrderNumber = 4'000'001;
    ASSERT_TRUE(Statistics_BookBill(bill));
    Check({{StatOf(1, WaiterItem::Sold), "1 x 300"},
           {StatOf(1, WaiterItem::HotelCharge), "1 x 300"},
           {StatOf(1, WaiterItem::CounterSales), "0 x 0"}});
}

TEST(BookBill, WhatIsOfferedHasTheVatOfASale) {
    for (const bool isOnTop : {false, true}) {
        BillShop shop;
        shop.Settings([&](SetupRecord& settings) { settings.TaxExcluded = isOnTop; });
        TrackRow offered = Item(2); // 2.00 with 10 %
        // SecondTotal marks a row as given away. On top of 200 the VAT of 10 % is 20; within 200
        // it is 200 x 10 / 110 = 18.18, so 18.
        offered.SecondTotal = 1;
        TrackRecord bill = Closed({Item(4), offered, Paid(BillShop::Cash, 500)});
        ASSERT_TRUE(Statistics_BookBill(bill));
        Check({{StatOf(StatKind::TaxOffered, 2), isOnTop ? "200 x 20" : "200 x 18"}});
    }
}

TEST(BookBill, WhatIsNoItemHasItsWaiterWhenItIsGivenAwayOrPaidBack) {
    for (const RowType type : {RowType::Department, RowType::DayMenu, RowType::Covers}) {
        // Each round has a new shop, so the counters start at zero and 1 x 5000 holds for all
        // three types.
        const BillShop shop;
        TrackRow line = Row(type, 4, 5000);
        TrackRecord refund = Closed({line, Paid(BillShop::Cash, 5000)});
        // The reason makes this a refund and also picks the row it is counted in, here that of
        // reason 3.
        refund.ReasonIndex = 3;
        ASSERT_TRUE(Statistics_BookBill(refund));
        line.SecondTotal = 1;
        TrackRecord bill = Closed({line, Item(5), Paid(BillShop::Cash, 500)});
        // Rows goes with single lines that are given away and fills RowsOffered; Whole goes with
        // an entire bill and fills BillsOffered.
        bill.ServiceMode = BillOffer::Rows;
        ASSERT_TRUE(Statistics_BookBill(bill));
        Check({{StatOfReason(StatKind::WaiterRefunds, 1, 3), "1 x 5000"},
               {StatOf(1, WaiterItem::RowsOffered), "1 x 5000"}});
    }
}

TEST(BookBill, AnOfferLowersTheSalesOfWhoServedWhatHasEarnedIt) {
    const BillShop shop;
    TrackRow wine = Item(2), offer = Row(RowType::Promotion, 1, 20);
    offer.Promo = PromoKind::Total;
    // The shared group 1 ties the promotion to the wine, and slot 1 ties the wine to a waiter, who
    // is entered in WaiterSlots below.
    offer.PromoGroup = wine.UsedByGroup = wine.WaiterSlot = 1;
    TrackRecord bill = Closed({wine, Item(3), Row(RowType::Subtotal, 0), offer, Paid(BillShop::Cash, 480)});
    bill.WaiterSlots[1] = 2;
    ASSERT_TRUE(CWaiterCursor().Write(2) && Statistics_BookBill(bill));
    // The 20 come off the wine that earned them: 200 - 20 = 180 for waiter 2. Waiter 1 keeps his
    // full 300, and together that is the 480 paid.
    Check({{StatOf(1, WaiterItem::Sold), "1 x 300"}, {StatOf(2, WaiterItem::Sold), "1 x 180"}});
}

TEST(BookBill, AMenuThatIsPaidBackStandsAmongTheItemsWithItsPrice) { // its dishes cost what was added
    for (const RowType type : {RowType::Menu, RowType::PairItem, RowType::ComboMenu}) {
        const BillShop shop;
        TrackRow dish = Item(5);
        dish.Amount = 0;
        const TrackRow sauce = Row(RowType::Addition, 1, 150);
        // The 1000 are the price of all three menus, not of one. The waiter's refund has 1000 +
        // 150 for 3 pieces, as the dish inside adds none. Among the items the sauce goes to its
        // dish, which therefore has 150 though its own price is 0.
        TrackRecord refund = Closed({Row(type, BillShop::Menu, 1000, 3), dish, sauce, Paid(BillShop::Cash, 1150)});
        refund.ReasonIndex = 3;
        ASSERT_TRUE(Statistics_BookBill(refund));
        Check({{StatOfReason(StatKind::WaiterRefunds, 1, 3), "3 x 1150"},
               {StatOfReason(StatKind::Refund, BillShop::Menu, 3), "3 x 1000"},
               {StatOfReason(StatKind::Refund, 5, 3), "1 x 150"}});
    }
}

TEST(BookBill, TheLastPortionOfABottleIsAGiftOfItsWaiter) { // reports list no gifts without pieces
    const BillShop shop;
    TrackRow portion = Item(5);
    // PortionPaid keeps the item from being counted as sold or given away once more, while the
    // waiter's gift still has its piece and its 500.
    portion.SecondTotal = portion.PortionPaid = 1;
    TrackRecord bill = Closed({portion, Item(3), Paid(BillShop::Cash, 300)});
    bill.ServiceMode = BillOffer::Rows;
    ASSERT_TRUE(Statistics_BookBill(bill));
    Check({{StatOf(StatKind::Item, 5), "0 x 0"}, {StatOf(1, WaiterItem::RowsOffered), "1 x 500"}});
}

TEST(BookBill, AVoucherOfAGuestWhoIsOfferedAllStaysAmongThePayments) { // it lies in the drawer, and he has a slip
    BillShop shop;
    shop.Put<PaymentRecord>(BillShop::Voucher, "Voucher", [](PaymentRecord& voucher) { voucher.Company = 1; });
    TrackRow gift = Item(5);
    gift.SecondTotal = 1;
    TrackRecord bill = Closed({gift, Paid(BillShop::Voucher, 850, false)});
    bill.ServiceMode = BillOffer::Whole;
    // The row of change holds two kinds of money: the slip stands in its quantity, 850 x 0, and
    // change in cash in its amount, as the 0 x 1500 of the counter sale.
    bill.SlipChange = 850;
    ASSERT_TRUE(Statistics_BookBill(bill));
    Check({{StatOf(StatKind::Payment, BillShop::Voucher), "1 x 850"},
           {StatOf(StatKind::Payment, ChangeOf(StatKind::Payment)), "850 x 0"}});
}

TEST(BookBill, ARefundOfAGiftHidesNoOther) {
    const BillShop shop;
    TrackRow gift = Item(5);
    gift.SecondTotal = 1;
    TrackRecord bill = Closed({gift}), refund = bill;
    bill.ServiceMode = refund.ServiceMode = BillOffer::Whole;
    refund.ReasonIndex = 3;
    // Under BillsOffered the two bookings cancel out, so the refund must lower both the piece and
    // the amount there. What remains of it is the entry under its reason.
    ASSERT_TRUE(Statistics_BookBill(bill) && Statistics_BookBill(refund));
    Check({{StatOf(1, WaiterItem::BillsOffered), "0 x 0"}, {StatOfReason(StatKind::WaiterRefunds, 1, 3), "1 x 500"}});
}

TEST(BookBill, ChargesAreGivenAwayWithTheirBill) {
    const BillShop shop;
    TrackRecord bill = Closed({Item(5), Row(RowType::FixedSurcharge, 2, 50), Row(RowType::Promotion, 0)});
    // The row goes in as an empty promotion and becomes the service charge after the totals are
    // computed, so its 30 are in none of them. The total is then set to 0 by hand, as for a bill
    // that is given away.
    TrackRow& service = bill.Row[2];
    service.Item = BillItem::RecordSurcharge;
    service.Amount = 30;
    for (TrackRow& row : Rows(bill)) row.SecondTotal = 1;
    bill.RunningTotal = 0;
    bill.ServiceMode = BillOffer::Whole;
    ASSERT_TRUE(Statistics_BookBill(bill));
    // 500 for the item, 50 for the surcharge and 30 for the service make 580. Taking the bill back
    // moves the same sum to LastBillVoided.
    Check({{StatOf(1, WaiterItem::BillsOffered), "1 x 580"}});
    ASSERT_TRUE(Statistics_TakeBackBill(bill, 1, {.Till = 1}));
    Check({{StatOf(1, WaiterItem::BillsOffered), "0 x 0"}, {StatOf(1, WaiterItem::LastBillVoided), "1 x 580"}});
}

TEST(BookBill, ATableWithDiscountsOfferedItemsAndAnOpenRest) {
    BillShop shop;
    shop.Put<PluRecord>(6, "Sauce dish", [](PluRecord& item) {
        item.GroupIndex = 4;
        item.OnReporting = 1;
    });
    shop.Put<ModifierRecord>(1, "Large", [](ModifierRecord& modifier) {
        modifier.IsAmount = 1;
        modifier.OnReporting = 1;
    });
    TrackRow offered = Item(2);
    offered.SecondTotal = 1;
    // The first dish comes to 600 + 50 + 30 = 680 and the second to 400 - 80 = 320. The percentage
    // is given in hundredths, so 1000 means 10 % and takes 100 off the 1000.
    TrackRecord bill = Closed({Item(6), Row(RowType::ItemSurcharge, 1, 50), Row(RowType::Addition, 4, 30), Item(4),
                               Row(RowType::FixedDiscount, 2, 80), offered, Row(RowType::Subtotal, 0),
                               Row(RowType::PercentDiscount, 0, 0, 1000), Paid(BillShop::Voucher, 300, false)});
    ASSERT_EQ(bill.RunningTotal, 900); // 6.80 + 3.20 less a tenth, by a key without a record
    bill.Number = 12;
    // Kinds count from 0 but their rows among the closed bills from 1, so kind 1 is found in row
    // 2.
    bill.Kind = 1;
    bill.Customer = 7;
    bill.ServiceMode = BillOffer::Rows;
    ASSERT_TRUE(Statistics_BookBill(bill));
    // The surcharge of 50 belongs to the item's own sales, the addition of 30 to the condiments.
    // The groups bear both and their share of the last discount: 680 less a tenth is 612, 320 less
    // a tenth is 288, together 900. The voucher pays 300, so 600 go to the account, while
    // ClosedUnpaid has the whole bill.
    Check({
        {StatOf(StatKind::Item, 6), "1 x 650"},
        {StatOf(StatKind::Condiment, 4), "1 x 30"},
        {StatOf(StatKind::Group, 4), "1 x 612"},
        {StatOf(StatKind::Group, 6), "1 x 288"},
        {StatOf(StatKind::Discount, 2), "1 x 80"},
        {StatOf(StatKind::Discount, 3), "1 x 100"},
        {StatOf(StatKind::Item, 2), "1 x 0"},
        {{StatKind::WaiterOffered, 1, 2}, "1 x 200"},
        {StatOf(1, WaiterItem::RowsOffered), "1 x 200"},
        {StatOf(StatKind::TaxOffered, 2), "200 x 18"},
        {{StatKind::Waiter, 0, 1, 2}, "1 x 900"}, // tables of the second kind
        {StatOf(StatKind::Payment, PaymentAccount), "0 x 600"},
        {StatOf(StatKind::ClosedBills, 2), "1 x 900"},
        {StatOf(StatKind::ClosedBills, ClosedUnpaid), "1 x 900"},
        {StatOf(StatKind::CustomerAccount, 7), "0 x 900"},
    });
    // The 50 are counted a second time in a list of modifiers, which does not lower what the item
    // has.
    const auto modifiers = ItemModifiers_Read(CSetupList::Of(false).Folder);
    ASSERT_EQ(modifiers.size(), 1u);
    EXPECT_EQ(modifiers[0].Sold.Amount[0], 50);
}

TEST(BookBill, MoneyMovesFromTheWrongPaymentToTheRightOne) {
    BillShop shop;
    TrackRecord bill = Closed({Item(3), Paid(BillShop::Cash, 300)});
    ASSERT_TRUE(Statistics_BookBill(bill));
    // A correction is a pair of entries, one that takes a piece and its amount away and one that
    // adds them elsewhere. The cash entry must also reach the drawer, which falls from 300 to 0.
    const PaymentAmountEntry moved[] = {{BillShop::Cash, -1, -300}, {BillShop::Voucher, 1, 300}};
    ASSERT_TRUE(ReportFile_AddWaiterPayments(moved, 1, 1));
    Check({
        {StatOf(StatKind::Payment, BillShop::Cash), "0 x 0"},
        {StatOf(StatKind::Payment, BillShop::Voucher), "1 x 300"},
        {{StatKind::WaiterPayment, 1, BillShop::Voucher}, "1 x 300"},
    });
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    const PaymentAmountEntry elsewhere[] = {{BillShop::Cash, 1, 300}, {BillShop::Voucher, -1, -300}};
    // The last argument is the till. The 300 in cash belong to till 2, so the drawer of this one
    // stays as it is.
    ASSERT_TRUE(ReportFile_AddWaiterPayments(elsewhere, 1, 2));
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0) << "that is another till's drawer";
}

TEST(BookBill, WhatWasTakenBackCountsForWhoTookIt) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) { settings.ReasonOnRefund = 1; });
    TrackRecord bill = Closed({Item(1), Paid(BillShop::Cash, 100)});
    // Appends to the bill's events and fills one of the two reason fields, which decides whether
    // the event is a refund or a void.
    const auto event = [&](RowType type, uint16_t item, uint32_t amount, uint8_t reason, bool refund) {
        OrderEvent& e = bill.Events[bill.EventCount++];
        e.Type = static_cast<uint32_t>(type);
        e.Item = item;
        e.Quantity = 1;
        e.Amount = amount;
        (refund ? e.RefundReason = reason : e.Reason = reason);
    };
    // This line and the next fill the same event, as the count rises only in the second. The round
    // names operator 5 for the events that follow it, so it has to come before them.
    bill.Events[bill.EventCount].Operator = 5; // of no slot of the bill
    bill.Events[bill.EventCount++].IsRound = 1;
    event(RowType::Item, 4, 400, 0, false);
    // The discount lowers the item before it, 400 - 50 = 350, and is no voided item itself: number
    // 9 stays at 0 x 0.
    event(RowType::ItemDiscount, 9, 50, 0, false);
    event(RowType::Item, 5, 500, 2, true);
    ASSERT_TRUE(Statistics_BookBill(bill));
    Check({
        {{StatKind::WaiterVoided, 5, 4}, "1 x 350"},
        {{StatKind::WaiterVoided, 5, 9}, "0 x 0"},
        {StatOf(5, WaiterItem::Voided), "1 x 350"},
        {StatOfReason(StatKind::WaiterVoids, 5, 0), "1 x 350"},
        {StatOfReason(StatKind::Refund, 5, 2), "1 x 500"},
        {StatOfReason(StatKind::WaiterRefunds, 5, 2), "1 x 500"},
        {StatOf(StatKind::VoidedTrack, 1), "1 x 350"},
    });
}

TEST(BookBill, TheServerCountsAVoidedBillWholeAndLineByLine) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) { settings.Networked = settings.Server = settings.ReasonOnRefund = 1; });
    CPluCursor dish;
    ASSERT_TRUE(dish.Read(4));
    dish.Record.PrinterMask = 1;
    ASSERT_TRUE(dish.Write());
    TrackRecord bill = Bill({Item(4, 2), Row(RowType::FixedDiscount, 1, 50), Item(1), Item(4)});
    // The first row went to its printer, so its 2 x 400 count as Voided. The other two, 100 and
    // 400, count as QuickErased. The 70 erased earlier stay with waiter 1 of slot 0, not with
    // operator 2, who voids the bill.
    bill.Row[0].Sent = bill.Row[2].Sent = 1; // no printer has heard of the second, nor yet of the last
    bill.CurrentOperator = 2;
    bill.VoidReason = 3;
    bill.WaiterSlots[0] = 1;
    bill.VoidQuantities[0] = 1;
    bill.VoidAmounts[0] = 70;
    // The two calls book different counters of the same bill, so BillsVoided stands at 4 x 1300
    // after both and not at twice that. The 1300 are 800 + 100 + 400, without the discount.
    ASSERT_TRUE(Statistics_BookVoidedBill(bill, false));
    ASSERT_TRUE(Statistics_BookVoidedBill(bill, true));
    Check({
        {StatOf(2, WaiterItem::BillsVoided), "4 x 1300"},
        {StatOfReason(StatKind::WaiterVoids, 2, 3), "4 x 1300"},
        {StatOf(2, WaiterItem::Voided), "2 x 800"},
        {{StatKind::WaiterVoided, 2, 4}, "2 x 800"},
        {StatOf(2, WaiterItem::QuickErased), "2 x 500"},
        {StatOf(StatKind::VoidedTrack, 1), "1 x 800"},
        {StatOf(1, WaiterItem::QuickErased), "1 x 70"},
    });

    // No row was sent and no reason given. The bill still counts as voided, but the row of reason
    // 0 stays empty.
    TrackRecord mistyped = Bill({Item(4)});
    mistyped.CurrentOperator = 1;
    ASSERT_TRUE(Statistics_BookVoidedBill(mistyped, false));
    Check({{StatOf(1, WaiterItem::BillsVoided), "1 x 400"}, {StatOfReason(StatKind::WaiterVoids, 1, 0), "0 x 0"}});
}

TEST(BookBill, ABillThatIsTakenBackLeavesOnlyItsCount) {
    BillShop shop;
    TrackRecord bill = Closed({Item(1, 2), Item(3), Paid(BillShop::Cash, 2000)});
    bill.VoidQuantities[0] = 1; // by its waiter, before it was paid
    bill.VoidAmounts[0] = 70;
    ASSERT_TRUE(Statistics_BookBill(bill));
    // Taking back must undo each sum with the same bill that was booked. The 70 erased before
    // payment stay, because that happened whether or not the bill stands.
    ASSERT_TRUE(Statistics_TakeBackBill(bill, 1, {.Till = 1}));
    for (const StatKind kind : {StatKind::Item, StatKind::Group, StatKind::Payment, StatKind::Tax, StatKind::Terminal})
        EXPECT_EQ(AmountOfAll(kind), 0) << StatInfo(kind).File;
    Check({{StatOf(1, WaiterItem::LastBillVoided), "1 x 500"},
           {StatOf(StatKind::LastBillVoided, 1), "1 x 500"},
           {StatOf(1, WaiterItem::QuickErased), "1 x 70"}});
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
}

TEST(BookBill, ACancelledBillIsTheLessWorthForWhatAGiftCameWithout) {
    const BillShop shop;
    TrackRow gift = Item(2); // 2.00
    gift.SecondTotal = 1;
    TrackRecord bill = Closed({gift, Row(RowType::Deduction, 4, 30), Row(RowType::FixedDiscount, 2, 50), Item(3),
                               Paid(BillShop::Cash, 2000)});
    ASSERT_TRUE(Statistics_BookBill(bill));
    ASSERT_TRUE(Statistics_TakeBackBill(bill, 1, {.Till = 1}));
    // The gift is worth 200 less its deduction, so 170 are added to the total. The fixed discount
    // of 50 does not lower the gift.
    EXPECT_EQ(Counted(StatOf(1, WaiterItem::LastBillVoided)), "1 x " + std::to_string(bill.RunningTotal + 170));
}

TEST(BookBill, ASlipThatStillPaysIsToldWithTheBillThatIsTakenBack) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) { settings.BonusTicket = 2; });
    TrackRecord bill = Closed({Item(1, 2), Item(3), Paid(BillShop::Cash, 2000)});
    bill.SlipChange = 1500;
    for (const bool reopened : {false, true}) {
        // The flag picks the counter: a bill that is resumed goes to LastBillResumed, another to
        // LastBillVoided. Both have 2000, the bill's 500 and the 1500 of the slip.
        bill.Reopened = reopened;
        ASSERT_TRUE(Statistics_BookBill(bill));
        ASSERT_TRUE(Statistics_TakeBackBill(bill, 1, {.Till = 1}));
    }
    Check({{StatOf(1, WaiterItem::LastBillVoided), "1 x 2000"}, {StatOf(1, WaiterItem::LastBillResumed), "1 x 2000"}});
}

TEST(BookBill, TheLastNumberNeverFallsBackToAnOldDocument) {
    BillShop shop;
    TrackRecord old = Closed({Item(1), Paid(BillShop::Cash, 100)}), newer = old;
    newer.CloseStamp = 18;
    ASSERT_TRUE(Statistics_BookBill(old) && Statistics_BookBill(newer));
    const StatPlace numbers = StatOf(StatKind::Document, Receipt, DocumentNumbers);
    // Booking the old bill's payments anew touches number 17 again, and the last number must stay
    // at 18.
    ASSERT_TRUE(Statistics_ChangePayments(old, old, 0));
    EXPECT_EQ(Counted(numbers), "17 x 18");
    // The cancellation has a number of its own, 19, which moves the last one on although the bill
    // it cancels is number 17.
    ASSERT_TRUE(Statistics_TakeBackBill(old, 1, {.Number = 19}));
    EXPECT_EQ(Counted(numbers), "17 x 19");
    newer.Terminal = newer.EntryTerminal = 2;
    // The place keeps the lowest and the highest number, not the order of arrival, so 5 becomes
    // the first and 19 remains the last.
    newer.CloseStamp = 5;
    ASSERT_TRUE(Statistics_BookBill(newer)) << "of a till that has sold less";
    EXPECT_EQ(Counted(numbers), "5 x 19");
}

TEST(BookBill, GamesOfACancelledBillComeBackInTheListOfCashMovements) {
    BillShop shop;
    TrackRecord bill = Closed({Item(1), Paid(BillShop::Cash, 100)});
    // Money outside the total still moves the drawer, which goes to 100 - 500 = -400. Taking the
    // bill back returns both sums.
    bill.ExcludedPayments = -500;
    ASSERT_TRUE(Statistics_BookBill(bill));
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 100 - 500);
    ASSERT_TRUE(Statistics_TakeBackBill(bill, 1, {.Till = 1}));
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
    const auto movements = CashMovements_Read(StatSite::Till);
    ASSERT_EQ(movements.size(), 2u);
    // The cancellation adds an opposite movement and leaves the first in place. The plus sign
    // makes a plain value of the field, so the macro binds no reference to it.
    EXPECT_EQ(+movements[0].Amount, -500);
    EXPECT_EQ(+movements[1].Amount, 500);
}

TEST(BookBill, AfterAPowerCutTheSameBillIsCountedOnce) {
    BillShop shop;
    TrackRecord bill = Closed({Item(1), Paid(BillShop::Cash, 100)});
    ASSERT_TRUE(Statistics_BookBill(bill));
    ASSERT_TRUE(Statistics_Start());
    // With this flag a bill that is the last one booked is recognised and skipped, also after a
    // new start.
    ASSERT_TRUE(Statistics_BookBill(bill, {.MayBeBookedYet = true}));
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 1)), "1 x 100");
    // Without the flag an equal bill counts again, 2 x 200. The next one has a new number, so it
    // counts in spite of the flag, which gives 3 x 300.
    ASSERT_TRUE(Statistics_BookBill(bill)); // another guest has the same
    bill.CloseStamp = 18;
    ASSERT_TRUE(Statistics_BookBill(bill, {.MayBeBookedYet = true}));
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 1)), "3 x 300");

    bill.VoidQuantities[0] = 1; // when all its guests had paid one by one
    bill.VoidAmounts[0] = 70;
    // The second call must find that the first has already counted, as the 70 may appear once.
    ASSERT_TRUE(Statistics_BookTakenBack(bill));
    ASSERT_TRUE(Statistics_BookTakenBack(bill));
    EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "1 x 70");
    // Booking what was taken back must not make the statistics forget the last bill, or this call
    // would count it a fourth time.
    ASSERT_TRUE(Statistics_BookBill(bill, {.MayBeBookedYet = true})) << "the queue may still be at the last guest";
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 1)), "3 x 300");
}

// Whatever was sold, paper, journal and all statistics tell the same amount.
TEST(BookBill, ADayOfRandomBillsAgreesToTheCent) {
    BillShop shop;
    shop.Put<DocumentRecord>(Receipt, "Receipt");
    {
        // The braces end the life of the lock before the loop writes to the journal.
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
    }
    int64_t total = 0, ofItems = 0, cash = 0, onPaper = 0;
    const int bills = Repeats(2000, 20000);
    for (int i = 0; i < bills; i++) {
        RandomBills random(i, true);
        // Bills are made with 20, but the first and every fiftieth after it with 150, so long ones
        // are covered too.
        TrackRecord bill = random.Make(i % 50 ? 20 : 150);
        const int32_t due = bill.RunningTotal;
        const TrackRow payment =
            random.OneIn(3) ? Paid(BillShop::Voucher, due, false) : Paid(BillShop::Cash, due + random.Below(2000));
        // A bill that costs nothing gets no payment. The row goes in behind the others, and the
        // totals have to be computed again with it.
        if (due > 0) InsertRows(bill, bill.RowCount, {&payment, 1});
        Track_Recompute(bill);
        Track_StoreVatTotals(bill);
        bill.DocumentType = Receipt;
        // Numbers run from 1 without a gap, so the document row must end with 1 and the number of
        // bills.
        bill.CloseStamp = i + 1;
        bill.EntryTerminal = 1;
        if (random.OneIn(2)) bill.Number = 1 + random.Below(90);
        onPaper += TotalOnPaper(bill);
        ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore));
        ASSERT_TRUE(Statistics_BookBill(bill));
        total += due;
        ofItems += due;
        // Amounts of covers are part of the bill but of no group, so they are left out of the sum
        // the groups are compared with.
        for (const TrackRow& row : Rows(bill))
            if (Is(row, RowType::Covers)) ofItems -= row.Amount;
        if (due > 0 && payment.Sent) cash += due;
    }
    EXPECT_EQ(onPaper, total);

    int64_t inJournal = 0;
    Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t n, std::span<const JournalRecord> records) {
        inJournal += Journal_ReadRecords(records, n).Bill.RunningTotal;
        return Walk::Go;
    });
    EXPECT_EQ(inJournal, total);

    const CSetupList list = CSetupList::Of(false);
    const StatFile groups(list.Folder, StatKind::Group);
    // AmountOfAll does not reach this row, so what belongs to no group is added by hand.
    const int32_t ofNoGroup = groups.Row(Stat_Entries(StatKind::Group) + 1, 0).Amount();
    EXPECT_EQ(AmountOfAll(StatKind::Group) + ofNoGroup, ofItems);
    EXPECT_EQ(AmountOfAll(StatKind::Terminal), total);
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, cash);

    const StatFile payments(list.Folder, StatKind::Payment);
    const uint16_t change = Stat_Entries(StatKind::Payment);
    // The sum over the payments includes the row of change, which has to be subtracted: once to
    // remove it and once more for the money given back. For 2000 paid on 500 that is 2000 + 1500 -
    // 2 x 1500 = 500.
    EXPECT_EQ(AmountOfAll(StatKind::Payment) - 2 * payments.Row(change, 0).Amount(), total);

    const StatFile documentFile(list.Folder, StatKind::Document);
    const StatRow documents = documentFile.Row(Receipt, 0);
    int64_t onDocuments = 0;
    // Both halves of these parts are money, so quantity and amount are added. The bound is
    // included because DocumentUntaxed is a part with money too.
    for (int code = 0; code <= DocumentUntaxed; code++)
        onDocuments += int64_t{documents.Quantity(code)} + documents.Amount(code);
    EXPECT_EQ(onDocuments, total);
    EXPECT_EQ(documents.Quantity(DocumentNumbers), 1);
    EXPECT_EQ(documents.Amount(DocumentNumbers), bills);
}
