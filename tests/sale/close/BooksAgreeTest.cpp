// Every sale stands in all books, once: on paper, signed, in the journal and in the statistics.
#include "FullDisk.h"
#include "KillDuring.h"
#include "Repeats.h"
#include "books/BookCheck.h"
#include "core/file/Folder.h"
#include "core/store/SlotMap.h"
#include "data/accounts/Accounts.h"
#include "data/bill/RowMarks.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "fiscal/Nf525.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/FiscalStore.h"
#include "history/Cancellation.h"
#include "history/ChangedPayments.h"
#include "journal/reader/BillReader.h"
#include "journal/store/Maintenance.h"
#include "reports/Books.h"
#include "sale/close/BookTotals.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/OtherCloses.h"
#include "sale/order/OfferedRows.h"
#include "sale/order/SecondTotal.h"
#include "sale/pay/Payments.h"
#include "sale/screen/SaleKeys.h"

#include <gtest/gtest.h>

#include <random>
#include <thread>

namespace {

using namespace BookTotals;

// Plays one guest after another at the shop's till and keeps a separate account of them: Total
// adds up what their bills came to and Bills holds the rows as text, both for comparing with the
// books. The same seed gives the same guests, so a failing run can be repeated.
class Guest {
public:
    explicit Guest(ClosingShop& shop, uint32_t seed = 1) : Shop(shop), Random(seed) {}

    // Sells one to five lines, perhaps with additions, discounts and an entered payment, then
    // closes a receipt. Items run from 1 to 6 in quantities of 1 to 3. The result is false when
    // the payments are not ready or when the close does not end in Yes.
    bool Pays() {
        for (int i = Any(4); i >= 0; --i) {
            Shop.Sell(static_cast<uint16_t>(1 + Any(5)), static_cast<uint16_t>(1 + Any(2)));
            if (Any(3) == 0) Add(With(RowType::Addition, 1, static_cast<uint32_t>(Any(99)), 1));
            if (Any(5) == 0) Add(With(RowType::PercentDiscount, 1, 0, static_cast<uint16_t>(Any(3000))));
        }
        // One guest in four gets a subtotal followed by a fixed discount of 0 to 200, so a
        // discount of nothing can occur too.
        if (Any(3) == 0) {
            Add(With(RowType::Subtotal, 0));
            Add(With(RowType::FixedDiscount, 1, static_cast<uint32_t>(Any(200))));
        }
        // One guest in three hands over the total plus 0 to 5000, which is at least enough; for
        // the others the payment is left to the check below.
        if (Any(2) == 0) {
            Shop.Entry.Number = Shop.Bill.RunningTotal + Any(5000);
            Bill_PayEnteredAmount(Shop.Keys);
        }
        if (Bill_CheckPayments(Shop.Keys, PaperShop::Receipt) != PaymentCheck::Ready) return false;
        // Total and rows must be noted before Close, because a close that succeeds leaves a new
        // bill in the shop. They are added even if Close then fails, so after a false the sums no
        // longer serve for a comparison.
        Total += Shop.Bill.RunningTotal;
        Bills.push_back(RowsOf(Shop.Bill));
        return Shop.Close() == Finalised::Yes;
    }
    int64_t Total = 0;
    std::vector<std::string> Bills;

private:
    // The row goes in at RowCount, which is the end of the bill. RunningTotal follows only with
    // the recomputation, and both the entered payment and Total are based on it.
    void Add(const TrackRow& row) {
        InsertRows(Shop.Bill, Shop.Bill.RowCount, {&row, 1});
        Track_Recompute(Shop.Bill);
    }
    // Both bounds are included: Any(3) == 0 is one chance in four, not in three.
    int Any(int most) { return std::uniform_int_distribution(0, most)(Random); }

    ClosingShop& Shop;
    std::mt19937 Random;
};

} // namespace

TEST(Books, AgreeAtTheEndOfTheDay) {
    ClosingShop shop;
    Guest guest(shop);
    // The loop stops at the first guest who can't pay, since from then on the guest's own sums
    // would differ from the books anyway.
    const int guests = Repeats(100, 2000);
    for (int i = 0; i < guests; ++i) ASSERT_TRUE(guest.Pays());
    const Sums day{guests, guest.Total};
    std::vector<std::string> bills;
    EXPECT_EQ(Signed(), day);
    EXPECT_EQ(Journalled(&bills), day);
    EXPECT_EQ(Counted(), day);
    EXPECT_EQ(Printed(), day);
    // Equal sums could hide rows that were swapped or changed, so the journal must also give back
    // the text of each bill, in the order of the sales.
    EXPECT_EQ(bills, guest.Bills);
    EXPECT_EQ(AmountOfAll(StatKind::Group), guest.Total);
    EXPECT_EQ(AmountOfAll(StatKind::Terminal), guest.Total);
    EXPECT_EQ(Paid(), guest.Total);
    const StatFile taxFile(StatFolder(), StatKind::Tax);
    const BookSums audited = Audited();
    // The tax statistic is kept by the place of a rate, not by the rate itself: the first entry of
    // VatRates has row 1, the second row 2. The amount of such a row is the VAT, and its quantity
    // holds the total sold at that rate.
    for (const auto& [rate, vat] : audited.VatByRate) {
        const auto code = std::ranges::find(::Setup().VatRates, rate) - std::begin(::Setup().VatRates);
        const StatRow taxes = taxFile.Row(static_cast<uint16_t>(code + 1), 0);
        EXPECT_EQ(taxes.Amount(), vat) << rate;
        EXPECT_EQ(taxes.Quantity(), audited.TotalByRate.at(rate)) << rate;
    }
}

// It adds up by itself what it is told.
TEST(Books, SayTheSameOfEachRateAsAFiscalPrinter) {
    constexpr uint16_t menu = 20;
    // Six rounds, each with a new shop: joined rows may change how a receipt is told to the
    // printer, but not what it adds up to for a rate.
    for (const int joined : {0, 1, 2}) { // rows: none, by item, by group
        for (const PrinterType type : {PrinterType::FiscalA, PrinterType::FiscalB}) {
            ClosingShop shop;
            shop.MakeReceiptPrinterFiscal(type);
            shop.AddDocument(PaperShop::Receipt, "Receipt",
                             [=](DocumentRecord& document) { document.Consolidate = joined; });
            // The menu has one price of 2777 for all its parts, whatever VAT each of them carries,
            // so the split of that price is tested along with the rest.
            shop.Put<PluRecord>(menu, "Menu", [](PluRecord& item) {
                const Slot parts[] = {{1, 3}, {PaperShop::Chardonnay, 0}, {PaperShop::Entrecote, 0}}; // in course 1
                item.Type = PluType::Menu;
                item.Links[0] = SlotChain_Store(parts);
                std::ranges::fill(item.Prices, 2777);
            });
            Guest guest(shop);
            for (int i = 0; i < 30; ++i) {
                // Every third guest finds a menu on the bill already, one and two in turn: i = 0
                // puts one there, i = 3 two, i = 6 one again. Pays adds its own rows behind it and
                // counts the whole.
                if (i % 3 == 0) shop.Sell(menu, static_cast<uint16_t>(1 + i % 2));
                ASSERT_TRUE(guest.Pays());
            }
            // The flush comes before the bytes are read, so that no receipt is still waiting to be
            // told to the printer.
            TrackQueue_Flush();
            std::istringstream told(PaperShop::Bytes(ReceiptPort));
            std::map<int, int64_t> sums;
            // Only lines with " vat " count. The code begins five characters after the start of
            // that mark and the amount three after the start of " = ", the lengths of the two
            // marks. Amounts are added by rate, so two codes with the same rate fall into one sum.
            for (std::string line; std::getline(told, line);) {
                const size_t amount = line.rfind(" = "), code = line.rfind(" vat ");
                if (code == std::string::npos) continue;
                sums[::Setup().VatRates[std::stoi(line.substr(code + 5))]] += std::stoll(line.substr(amount + 3));
            }
            // The maps are equal only if the same rates occur in both, so a rate known to one side
            // alone fails as well, even with a sum of zero.
            EXPECT_EQ(sums, Audited().TotalByRate) << joined;
        }
    }
}

// A cancellation is made of what the journal gives back.
TEST(Books, AreEmptyWhenEverySaleIsCancelled) {
    ClosingShop shop;
    Guest guest(shop);
    const int guests = Repeats(40, 500);
    for (int i = 0; i < guests; ++i) ASSERT_TRUE(guest.Pays());
    EXPECT_EQ(Signed(), (Sums{guests, guest.Total}));
    // The list is filled once, before the first cancellation, so the loop goes through the sales
    // and not through anything the cancellations write.
    for (JournalDocEntry& sold : JournalList_Fill(Journal::Main, guests))
        ASSERT_TRUE(Journal_CancelDocument(sold, {ClosingShop::Anna}));
    const BookSums audited = Audited();
    EXPECT_EQ(audited.Total, 0);
    // Each rate has to come to zero by itself. A total of zero alone would also fit a cancellation
    // that gave an amount back at the wrong rate.
    for (const auto& [rate, vat] : audited.VatByRate)
        EXPECT_EQ(std::pair(vat, audited.TotalByRate.at(rate)), std::pair(0L, 0L)) << rate;
    for (const StatKind kind : {StatKind::Group, StatKind::Item, StatKind::Terminal, StatKind::Tax})
        EXPECT_EQ(AmountOfAll(kind), 0) << static_cast<int>(kind);
    EXPECT_EQ(Paid(), 0);
}

// Closes bills with as many rows as they can hold, with VAT in the price or on top of it. Each
// bill is also saved to a table and loaded again before it is closed, so a row lost in storing
// would show as another total.
void CloseFullBills(bool isVatOnTop) {
    ClosingShop shop;
    SetupRecord setup = ::Setup();
    setup.TaxExcluded = isVatOnTop;
    Setup_Use(setup);
    std::mt19937 random(7);
    // Gives 1 to most, never 0, so it serves directly as item number, quantity or amount; as an
    // index it needs one taken off, as in adjust.
    const auto any = [&](uint32_t most) { return static_cast<uint16_t>(1 + random() % most); };
    // The number 1 to 30 is read as percent or as amount, depending on the kind that was drawn.
    // The entry is reset afterwards, so that the number does not reach the next item or payment.
    const auto adjust = [&] {
        constexpr LineKind kinds[] = {LineKind::PercentDiscount, LineKind::FixedDiscount, LineKind::PercentSurcharge,
                                      LineKind::FixedSurcharge};
        shop.Entry.Number = any(30);
        Order_AddLineChecked(shop.Keys, kinds[any(4) - 1]);
        Reg_ResetEntry(shop.Entry);
    };
    Sums day;
    for (; day.Bills < Repeats(4, 100); ++day.Bills) {
        // The first two bills are always filled up to JoinedRows, the others to a random length.
        // One turn can add a subtotal and an adjustment besides the item, so RowCount may end
        // above rows.
        for (const int rows = day.Bills < 2 ? JoinedRows : any(JoinedRows); shop.Bill.RowCount < rows;) {
            shop.Sell(any(6), any(3));
            if (any(25) == 1) Order_AddLineChecked(shop.Keys, LineKind::Subtotal);
            if (any(4) == 1) adjust();
        }
        // A bill that has reached JoinedRows is filled further with small cash payments of 1 to
        // 500, until a single row of RowRoom is left. Shorter bills skip this loop.
        while (shop.Bill.RowCount >= JoinedRows && shop.Bill.RowCount < RowRoom - 1) {
            shop.Entry.Record = PaymentCash, shop.Entry.Price = any(500);
            ASSERT_EQ(Order_AddLineChecked(shop.Keys, LineKind::Payment), LineResult::Done);
        }
        // This total is taken before the bill goes to the table and back, and the recomputation
        // from the loaded rows must arrive at the same one.
        const int32_t onScreen = shop.Bill.RunningTotal;
        day.Total += onScreen;
        Track_UpdateIndex(0, 5, shop.Bill);
        ASSERT_TRUE(Track_Save(0, 5, shop.Bill) && Track_Load(0, 5, shop.Bill));
        Track_Recompute(shop.Bill);
        ASSERT_EQ(shop.Bill.RunningTotal, onScreen);
        ASSERT_EQ(shop.Close(), Finalised::Yes);
    }
    EXPECT_EQ(Signed(), day);
    EXPECT_EQ(Journalled(), day);
    EXPECT_EQ(Counted(), day);
    EXPECT_EQ(Printed(), day);
    EXPECT_EQ(Paid(), day.Total);
}

TEST(Books, AgreeOnBillsThatAreFull) { CloseFullBills(false); }
TEST(Books, AgreeOnBillsThatAreFullWithVatOnTop) { CloseFullBills(true); }

TEST(Books, CountAVoucherThatTheGuestTakesHome) {
    constexpr uint16_t voucher = 9;
    ClosingShop shop;
    SetupRecord setup = ::Setup();
    // The receipt is read only to learn its printer, which then serves for tickets too.
    CDocumentCursor receipt;
    receipt.Read(PaperShop::Receipt);
    setup.TicketPrinter = static_cast<uint8_t>(receipt.Record.Printer);
    Setup_Use(setup);
    CWaiterCursor anna;
    anna.Read(ClosingShop::Anna);
    // Anna gets the right to discounts here, and the key pressed below works in her name.
    anna.Record.DiscountSurcharge = 1;
    CDiscountCursor discount;
    std::strcpy(discount.Record.Name, "Come back");
    discount.Record.IsAmount = discount.Record.IsDiscount = discount.Record.Coupon = 1;
    discount.Record.Value = 500;
    ASSERT_TRUE(anna.Write() && discount.Write(voucher));

    // The voucher is given out twice, the second time in training. Neither may leave a row on the
    // bill, as the guest takes it home instead of using it now.
    for (const bool isPractice : {false, true}) {
        shop.Bill.Training = isPractice;
        shop.Event.Code = static_cast<uint8_t>(Command::FixedDiscount);
        shop.Event.KeyId = voucher;
        EXPECT_TRUE(Reg_AdjustmentKey(shop.Keys));
        EXPECT_EQ(shop.Bill.RowCount, 0);
    }
    ClosingShop::CloseBooks();
    const StatFile waiters(StatFolder(), StatKind::Waiter);
    // Expects 500 and not 1000: the voucher given out in training is not counted.
    EXPECT_EQ(waiters.Row(ClosingShop::Anna, 0).Amount(static_cast<int>(WaiterItem::Coupons)), 500);
}

TEST(Books, AgreeWhenTheTaxIsLessThanACent) {
    ClosingShop shop;
    shop.Sell(PaperShop::Espresso);
    // An espresso costs 250, so 245 off leaves 5, and the tax on that is a fraction of a cent.
    // However it is rounded, the bill has to stand in each book as 5.
    const TrackRow discount = With(RowType::FixedDiscount, 1, 245);
    ASSERT_TRUE(InsertRows(shop.Bill, shop.Bill.RowCount, {&discount, 1}, RowRoom));
    Track_Recompute(shop.Bill);
    ASSERT_EQ(shop.Bill.RunningTotal, 5);
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    for (const Sums& book : {Signed(), Journalled(), Counted(), Printed()}) EXPECT_EQ(book, (Sums{1, 5}));
}

TEST(Books, AgreeWhenMoreIsTakenOffARateThanWasSoldAtIt) {
    ClosingShop shop;
    shop.Sell(PaperShop::Salad);
    shop.Sell(PaperShop::Espresso);
    // Picks a code that differs from that of the salad, so that the espresso is alone at its rate.
    // The discount of 400 follows the espresso and is more than its 250, which brings that rate to
    // 250 - 400 = -150 while the bill stays positive at 1140.
    const uint8_t code = shop.Bill.Row[0].VatCode ? 0 : 1;
    shop.Bill.Row[1].VatCode = code;
    const TrackRow discount = With(RowType::FixedDiscount, 1, 400);
    ASSERT_TRUE(InsertRows(shop.Bill, shop.Bill.RowCount, {&discount, 1}, RowRoom));
    Track_Recompute(shop.Bill);
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    for (const Sums& book : {Signed(), Journalled(), Counted(), Printed()})
        EXPECT_EQ(book, (Sums{1, 1290 + 250 - 400}));
    JournalDocEntry sold = JournalList_Fill(Journal::Main, 1).at(0);
    // Base and VAT together make up the negative total of the rate. It must neither be cut off at
    // zero nor be moved to the rate of the salad.
    EXPECT_EQ(sold.Bill.VatBase[code] + sold.Bill.VatAmount[code], 250 - 400);
    EXPECT_EQ(Audited().VatByRate.at(::Setup().VatRates[code]), +sold.Bill.VatAmount[code]);
    // The cancellation has to turn a negative tax round as well, or the tax statistic would not
    // return to zero.
    ASSERT_TRUE(Journal_CancelDocument(sold, {ClosingShop::Anna}));
    EXPECT_EQ(Audited().Total, 0);
    EXPECT_EQ(AmountOfAll(StatKind::Tax), 0);
}

TEST(Books, AgreeWhenTwoTillsCorrectASaleThatBothHaveRead) {
    constexpr uint16_t cheque = 6;
    ClosingShop shop;
    shop.Put<PaymentRecord>(cheque, "Cheque", [](PaymentRecord&) {});
    shop.Sell(PaperShop::Entrecote);
    ASSERT_EQ(shop.Close(), Finalised::Yes);
    // This copy stands for what both tills have on their screens. It is not renewed after the
    // change, so from then on it still names the old payment.
    const JournalDocEntry read = JournalList_Fill(Journal::Main, 1).at(0);
    PaymentChange change = PaymentChange::Of(read.Bill, ClosingShop::Anna);
    change.Lines.at(0).NewPayment = cheque;
    EXPECT_TRUE(Journal_ChangePayments(read, change));
    JournalDocEntry sold = read;
    // The cancellation is given the outdated copy, yet must take the money from the cheque, where
    // it now stands. Going by the copy would leave cash below zero and the cheque above it.
    EXPECT_TRUE(Journal_CancelDocument(sold, {ClosingShop::Anna}));
    // The sale is cancelled by now, so a further change from the same old copy has to be refused.
    EXPECT_FALSE(Journal_ChangePayments(read, change));
    const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
    for (const uint16_t payment : {+PaymentCash, +cheque}) EXPECT_EQ(payments.Row(payment, 0).Amount(), 0) << payment;
}

TEST(Books, APreBillMayBePaidInPart) {
    ClosingShop shop;
    shop.Sell(PaperShop::Salad);
    const TrackRow payment = With(RowType::Payment, 1, 500);
    ASSERT_TRUE(InsertRows(shop.Bill, shop.Bill.RowCount, {&payment, 1}, RowRoom));
    Track_Recompute(shop.Bill);
    // The bill is registered directly and not through Close, with 500 paid of 1290. It is signed
    // as one document but adds nothing to the total, since a pre-bill is not yet a sale.
    shop.Bill.KeepBill = 1;
    shop.Bill.DocumentType = PaperShop::PreBill;
    ASSERT_TRUE(NF525_RegisterDocument(shop.Bill, FiscalKind::Sale));
    EXPECT_EQ(Signed(), (Sums{1, 0}));
}

TEST(Books, AgreeOnWhatIsGivenAway) {
    ClosingShop shop;
    int64_t total = 0;
    // Takes the number of bills closed so far, this one included. The total must be read before
    // Close, after the goods were given away, because only what is left to pay belongs in the
    // books.
    const auto close = [&](int bills) {
        total += shop.Bill.RunningTotal;
        EXPECT_EQ(shop.Close(), Finalised::Yes);
        for (const Sums& book : {Signed(), Journalled(), Counted(), Printed()}) EXPECT_EQ(book, (Sums{bills, total}));
        EXPECT_EQ(AmountOfAll(StatKind::Group), total);
        EXPECT_EQ(Paid(), total);
    };
    // The rows are 0 for the espresso, 1 for the salad and 2 for the tart, two of each. The marks
    // below go by these places.
    const auto sell = [&] {
        for (const uint16_t item : {PaperShop::Espresso, PaperShop::Salad, PaperShop::Tart}) shop.Sell(item, 2);
    };
    sell();
    Track_Mark(shop.Bill, 1, true);
    // Both salads are offered, the whole quantity of the row.
    EXPECT_TRUE(Row_OfferQuantity(shop.Bill, 1, 2));
    close(1);
    sell();
    Track_Mark(shop.Bill, 0, true);
    Track_ChangeTotal(shop.Bill, false);
    close(2);
    sell();
    // The same call as for the second bill, but with no row marked.
    Track_ChangeTotal(shop.Bill, false);
    close(3);
    sell();
    Track_ChangeTotal(shop.Bill, true);
    close(4);
}

TEST(Books, AgreeOnRefunds) {
    ClosingShop shop;
    shop.Settings([](SetupRecord& settings) { settings.RefundDocument = PaperShop::Receipt; });
    shop.Put<WaiterRecord>(1, "Anna", [](auto& waiter) { waiter.Refund = 1; });
    shop.Sell(PaperShop::Salad);
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    shop.Sell(PaperShop::Tart);
    // The tart's total is kept now, as the key closes the bill. Anna's right to refunds and the
    // refund document set above are what let this key give money back.
    const int32_t refund = shop.Bill.RunningTotal;
    EXPECT_TRUE(Reg_CloseOnServerKey(shop.Keys));
    const Sums day{2, 1290 - refund};
    EXPECT_EQ(Signed(), day);
    EXPECT_EQ(Journalled(), day);
    // The sale adds one bill and the refund takes one away, 1 - 1 = 0, whereas on paper, signed
    // and in the journal both are documents of their own.
    EXPECT_EQ(Counted(), (Sums{0, day.Total})) << "a refund takes a bill back";
    EXPECT_EQ(Printed(), day);
    EXPECT_EQ(AmountOfAll(StatKind::Group), day.Total);
    EXPECT_EQ(Paid(), day.Total);
}

TEST(Books, AgreeOnVouchersAndForeignMoney) {
    ClosingShop shop;
    constexpr uint16_t lunch = 5, dollars = 6, cheque = 7;
    shop.Put<PaymentRecord>(lunch, "Lunch", [](PaymentRecord& payment) {
        payment.Company = 1;
        payment.Price = 900;
    });
    shop.Put<CurrencyRecord>(1, "USD", [](CurrencyRecord& dollar) { dollar.Rate = 1100; });
    shop.Put<PaymentRecord>(dollars, "Dollars", [](PaymentRecord& payment) { payment.IsCash = payment.Currency = 1; });
    shop.Put<PaymentRecord>(cheque, "Cheque", [](PaymentRecord&) {});
    // Each way pays a salad of 1290. A lunch voucher is entered with 0 and has its own price of
    // 900. Some ways fall short, as a cheque of 500 leaves 790 open, and others go over, as a
    // cheque of 2000 is 710 too much.
    const std::vector<std::vector<std::pair<uint16_t, uint32_t>>> ways = {{{lunch, 0}},
                                                                          {{lunch, 0}, {lunch, 0}},
                                                                          {{dollars, 2000}},
                                                                          {{cheque, 500}},
                                                                          {{cheque, 2000}},
                                                                          {{lunch, 0}, {dollars, 1000}},
                                                                          {{cheque, 500}, {PaymentCash, 2000}}};
    Sums day;
    for (const auto& payments : ways) {
        shop.Sell(PaperShop::Salad);
        for (const auto& [payment, amount] : payments) {
            shop.Event.KeyId = payment;
            shop.Entry.Number = amount;
            EXPECT_EQ(Bill_AddPayment(shop.Keys), PaymentResult::Added);
        }
        EXPECT_EQ(shop.Close(), Finalised::Yes) << day.Bills;
        // Whatever was handed over, each sale adds exactly 1290 to the books and to the payments:
        // the open rest is settled in closing, and what is too much must not be counted as taken.
        day = {day.Bills + 1, day.Total + 1290};
        for (const Sums& book : {Signed(), Journalled(), Counted(), Printed()}) EXPECT_EQ(book, day);
        EXPECT_EQ(Paid(), day.Total) << day.Bills;
    }
}

TEST(Books, AgreeOnWhatIsPaidLater) {
    ClosingShop shop;
    constexpr uint16_t onAccount = 4, guest = 2;
    shop.AddDocument(onAccount, "On account", [](DocumentRecord& document) { document.Suspended = 1; });
    shop.Put<CustomerRecord>(guest, "Dupont", [](auto&) {});
    CustomerAccounts_Start();
    shop.Sell(PaperShop::Salad, 2);
    shop.Bill.Customer = guest;
    EXPECT_EQ(shop.Close(onAccount), Finalised::Yes);
    const Sums day{1, 2580};
    EXPECT_EQ(Signed(), day);
    EXPECT_EQ(Journalled(), day);
    EXPECT_EQ(Counted(), day);
    // What goes on the account counts as paid in full, and the guest's balance falls by the same
    // amount.
    EXPECT_EQ(Paid(), day.Total);
    EXPECT_EQ(AmountOfAll(StatKind::CustomerAccount), day.Total);
    EXPECT_EQ(CustomerAccount_Find(guest)->Balance, -day.Total);

    // While his account can't be written, others go on paying.
    const auto sellOthers = [&] {
        // The results of both calls are left aside, because with no room for the account the work
        // on it has to stay open. What matters is that these sales still close.
        for (int sale = 0; sale < 2; sale++) {
            shop.Sell(PaperShop::Salad);
            EXPECT_EQ(shop.Close(), Finalised::Yes);
            TrackQueue_Finish();
            Cancellation_Finish();
        }
    };
    shop.Sell(PaperShop::Salad);
    shop.Bill.Customer = guest;
    {
        const NoRoomFor full("_Customer");
        EXPECT_EQ(shop.Close(onAccount), Finalised::Yes);
        sellOthers();
    }
    EXPECT_TRUE(TrackQueue_Finish());
    // Four bills: the first on account, the second on account, and two by others. The balance must
    // hold the second one exactly once, however often it was tried: -2580 - 1290 = -3870.
    EXPECT_EQ(Counted(), (Sums{4, 2580 + 3 * 1290}));
    EXPECT_EQ(CustomerAccount_Find(guest)->Balance, -2580 - 1290);

    // The newest entry comes first, so of the last three the one at 2 is the sale on account,
    // behind the two that were sold after it.
    JournalDocEntry owed = JournalList_Fill(Journal::Main, 3).at(2);
    {
        const NoRoomFor full("_Customer");
        EXPECT_TRUE(Journal_CancelDocument(owed, {ClosingShop::Anna}));
        sellOthers();
    }
    EXPECT_TRUE(Cancellation_Finish());
    // Of four bills one is cancelled and two are added, which makes five. The balance gets its
    // 1290 back, once, after there is room again.
    EXPECT_EQ(Counted(), (Sums{5, 2580 + 4 * 1290}));
    EXPECT_EQ(CustomerAccount_Find(guest)->Balance, -2580);
    CustomerAccounts_Stop();
}

// The whole books are read after each kill: so many make a day.
constexpr int KillsADay = 50;

// Does every days-th round, beginning with its own number, so all days together cover each round
// once. With two days, day 1 takes rounds 1, 3, 5 up to 99.
void KillAllDay(int day, int days) {
    ClosingShop shop;
    const SetupRecord settings = ::Setup(); // they are in memory only
    int sold = 0;
    for (int i = day; i < KillsADay * days; i += days) {
        ClosingShop::CloseBooks();
        // The books were closed before, so the first sale opens them where the sales are made. The
        // seed is made of round and sale number, which gives each round other guests.
        const auto sell = [&](int number) {
            if (number == 1) ClosingShop::OpenBooks();
            return Guest(shop, static_cast<uint32_t>(1000 * i + number)).Pays();
        };
        // The kill moves evenly from 0 to just under 20,000 over all rounds: with two days there
        // are 100 rounds, and round 50 gets 10,000.
        sold += KillDuring(sell, i * 20'000 / (KillsADay * days));
        // The till is started again as after a power cut. The settings have to be put back before
        // the books are opened, and the queue must finish the bills it still holds before the
        // books are compared.
        Shop::Start();
        Setup_Use(settings);
        ClosingShop::OpenBooks();
        TrackQueue_Start();
        EXPECT_TRUE(TrackQueue_Finish()) << TrackQueue_Trouble().CStr();
        TrackQueue_Stop();
        const Sums now = Signed();
        ASSERT_EQ(Journalled(), now) << "round " << i;
        ASSERT_EQ(Counted(), now) << "round " << i;
        // There may be more bills than were reported, as one can be finished from the queue after
        // the kill, but never fewer. The next round therefore counts on from what the books hold.
        ASSERT_GE(now.Bills, sold) << "round " << i;
        sold = now.Bills;
    }
}

TEST(Books, AgreeWheneverTheTillIsKilled) {
    const int days = Rounds() / KillsADay;
    // A failed ASSERT leaves only KillAllDay, so HasFailure is needed to stop the remaining days.
    for (int day = 0; day < days && !HasFailure(); ++day) KillAllDay(day, days);
}

TEST(Books, AgreeWhenTwoClerksCloseAtOnce) {
    ClosingShop shop;
    shop.Sell(PaperShop::Tart);
    shop.Entry.Number = 1000;
    ASSERT_EQ(Bill_PayEnteredAmount(shop.Keys), PaymentResult::Added);
    // The copy is paid already, since it goes into the queue without the payment check that Close
    // makes. The shop then gets a new bill, so that the guest does not start with this tart.
    TrackRecord bill = shop.Bill;
    bill.DocumentType = PaperShop::Receipt;
    Track_New(shop.Bill, shop.Entry);

    constexpr int each = 40;
    ASSERT_TRUE(TrackQueue_Start());
    std::thread other([&] {
        for (int i = 0; i < each; ++i) EXPECT_TRUE(TrackQueue_Put(bill));
    });
    Guest guest(shop);
    for (int i = 0; i < each; ++i) EXPECT_TRUE(guest.Pays());
    // The other clerk must have put in the last bill before the queue is told to finish, or some
    // might come after it.
    other.join();
    EXPECT_TRUE(TrackQueue_Finish()) << TrackQueue_Trouble().CStr();
    TrackQueue_Stop();
    const Sums day{2 * each, guest.Total + int64_t{each} * bill.RunningTotal};
    EXPECT_EQ(Signed(), day);
    EXPECT_EQ(Journalled(), day);
    EXPECT_EQ(Counted(), day);
    EXPECT_EQ(Printed(), day);
    // The counter gives the next number: 80 bills took 1 to 80, so it stands at 81. A number used
    // twice or skipped would show here.
    EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), 2 * each + 1);
}

TEST(Books, StayAsTheyWereWhenTheDiskIsFull) {
    ClosingShop shop;
    Guest guest(shop);
    EXPECT_TRUE(guest.Pays());
    const Sums before = Signed();
    shop.Sell(PaperShop::Tart);
    const int32_t total = shop.Bill.RunningTotal;
    {
        // Space returns at the end of this block, so the second Close below works on the very same
        // bill without anything being entered again.
        const FullDisk full;
        EXPECT_EQ(shop.Close(), Finalised::No);
    }
    EXPECT_FALSE(shop.Said.empty()) << "the waiter must know";
    EXPECT_EQ(shop.Bill.RunningTotal, total) << "the bill is kept";
    for (const Sums& book : {Signed(), Journalled(), Counted(), Printed()}) EXPECT_EQ(book, before);
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    const Sums after{before.Bills + 1, before.Total + total};
    for (const Sums& book : {Signed(), Journalled(), Counted(), Printed()}) EXPECT_EQ(book, after);
}

TEST(Books, AgreeWhereverTheDiskGetsFull) {
    ClosingShop shop;
    Guest guest(shop);
    Sums now;
    // Each round lets the disk fill up a little later in the close, from no room at all up to
    // nearly 40,000, so that it breaks off at many different steps.
    for (int64_t room = 0; room < 40'000; room += 307) {
        shop.Sell(PaperShop::Tart);
        const int32_t total = shop.Bill.RunningTotal;
        Finalised closed;
        {
            const FullDisk full(room);
            closed = shop.Close();
        }
        // With room again, the queue finishes what a close has left open. A sale that was answered
        // with No must not turn up in the books even then.
        ASSERT_TRUE(TrackQueue_Start() && TrackQueue_Finish()) << room << TrackQueue_Trouble().CStr();
        TrackQueue_Stop();
        EXPECT_TRUE(closed == Finalised::Yes || shop.Bill.RunningTotal == total) << room;
        if (closed == Finalised::Yes) now = {now.Bills + 1, now.Total + total};
        for (const Sums& book : {Signed(), Journalled(), Counted()}) ASSERT_EQ(book, now) << room;
        // A bill that could not be closed is still in the shop; without this the next round would
        // sell a second tart on it.
        Track_New(shop.Bill, shop.Entry);
    }
    // Guards the test itself: if no close had succeeded, the books would agree merely by being
    // empty.
    EXPECT_GT(now.Bills, 0);
}

TEST(Books, NoNumberIsGivenTwiceWhereverTheDiskGetsFullInACancellation) {
    ClosingShop shop;
    int64_t sold = 0;
    // The room starts at twice the size of a bill record and grows by 200 in 40 rounds, so the
    // disk gets full at different points of the cancellation.
    for (int64_t room = 2 * sizeof(TrackRecord); room < int64_t{2 * sizeof(TrackRecord)} + 8000; room += 200) {
        shop.Sell(PaperShop::Tart);
        const int32_t total = shop.Bill.RunningTotal;
        ASSERT_EQ(shop.Close(), Finalised::Yes);
        JournalDocEntry sale = JournalList_Fill(Journal::Main, 1).at(0);
        bool isCancelled;
        {
            const FullDisk full(room);
            isCancelled = Journal_CancelDocument(sale, {ClosingShop::Anna});
        }
        // Finishes a cancellation that was accepted but broke off. One that was refused must leave
        // the sale counted, which is why its total is added to sold.
        Cancellation_Finish();
        if (!isCancelled) sold += total;
        ASSERT_EQ(Counted().Total, sold) << room;
    }
    EXPECT_GT(sold, 0) << "there was room each time";
    std::set<uint32_t> numbers;
    // insert says false in second when the stamp is there already. The list has room for 1000
    // entries, far more than the 40 sales and their cancellations.
    for (const JournalDocEntry& document : JournalList_Fill(Journal::Main, 1000))
        EXPECT_TRUE(numbers.insert(document.Bill.CloseStamp).second) << document.Bill.CloseStamp;
}

TEST(Books, FrenchReceiptsShowTheirSignatures) {
    ClosingShop shop;
    shop.Settings([](SetupRecord& settings) { settings.Country = Region::France; });
    // Identity is not part of the shop and would outlive it, so it is set back below, before the
    // next test.
    Identity.Call = NfRestaurantData_ForPaper;
    for (int i = 0; i < 2; ++i) {
        shop.Sell(PaperShop::Espresso);
        EXPECT_EQ(shop.Close(), Finalised::Yes);
    }
    Identity.Call = nullptr;
    std::vector<std::string> codes;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        const std::string_view signature = document.Fields()[FiscalColumn::Signature];
        // Four characters of each signature stand for the whole of it on paper.
        codes.push_back({signature[3], signature[7], signature[13], signature[19]});
        return true;
    });
    const auto sheets = PaperShop::Paper(ReceiptPort).Sheets();
    ASSERT_EQ(codes.size(), 2);
    // The first receipt has only its own code. The second also shows the code of the first in
    // front of its own, which makes the chain visible to the guest.
    EXPECT_NE(sheets[0].find("(O)      " + codes[0]), std::string::npos) << sheets[0];
    EXPECT_NE(sheets[1].find(codes[0] + "(N)      " + codes[1]), std::string::npos) << sheets[1];
}
