// Whatever happens to the till between payment and the next sale: a bill is open with all its rows, or closed once.
#include "DiskModel.h"
#include "FullDisk.h"
#include "KillDuring.h"
#include "MealVouchers.h"
#include "Repeats.h"
#include "bill/SaleInHand.h"
#include "bill/SpareRoom.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/records/Cards.h"
#include "fiscal/Nf525.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/archive/Recovery.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/FiscalStore.h"
#include "history/Cancellation.h"
#include "history/ChangedPayments.h"
#include "journal/reader/Lookup.h"
#include "journal/store/Maintenance.h"
#include "reports/closing/EraseBills.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/ClosingShop.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/Payments.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/table/InHand.h"
#include "sale/table/SplitOff.h"

#include <gtest/gtest.h>

namespace {

constexpr int ReceiptPort = 3;
constexpr uint16_t Terrace = 12; // a table

Path TicketFile() { return DataFolder(DataFolders::Database) + "\\TicketUsedToday.bin"; }

// Does what the till does when it is switched on. Balances, used vouchers and stock are loaded
// before the queue is finished, since a waiting sale is booked against them. Cancellations and
// changes of payment that were cut short are completed first. At the end the queue must be empty
// and the books are closed, so a test reads a settled state.
void StartAgain() {
    Shop::Start();
    ClosingShop::OpenBooks();
    CardBalances_Start();
    UsedTickets_Load(TicketFile());
    Ticket_ForgetLost();
    Cancellation_Finish();
    PaymentChange_Finish();
    Stock().Load();
    TrackQueue_Start();
    EXPECT_TRUE(TrackQueue_Finish());
    EXPECT_TRUE(TrackQueue_IsEmpty());
    ClosingShop::CloseBooks();
}

// How often each number stands on the paper.
std::map<int, int> Tickets() {
    std::map<int, int> tickets;
    const std::string text = PaperShop::Paper(ReceiptPort).Text();
    constexpr std::string_view before = "Ticket ";
    for (size_t at = text.find(before); at != text.npos; at = text.find(before, at + 1))
        tickets[atoi(text.c_str() + at + before.size())]++;
    return tickets;
}

// How many sales the journal, the statistics and the signed file hold. A whole sale is in all
// three, so tests compare with {0, 0, 0} or {1, 1, 1}.
struct Books {
    int Journal = 0, Statistics = 0, Signed = 0; // sales in each
    bool operator==(const Books&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Books& books) {
        return out << books.Journal << " journalled, " << books.Statistics << " counted, " << books.Signed << " signed";
    }
};

int SignedOf(FiscalKind kind) {
    int count = 0;
    FiscalDocuments_Walk([&](const DocumentLines& document) { // also those of a torn file that was set aside
        count += document.Kind() == kind;
        return true;
    });
    return count;
}

Books InBooks() {
    Books books;
    books.Journal = static_cast<int>(JournalList_Fill(Journal::Main, 1000).size());
    const StatFile closed(CSetupList::Of(false).Folder, StatKind::ClosedBills);
    // Closed bills are counted by place: ordinary tables in row 1, seat bills in the row behind
    // their kind, and counter sales in a row of their own.
    for (const uint16_t place : std::array<uint16_t, 3>{1, HotelKind + 1, ClosedAtCounter})
        books.Statistics += closed.Row(place, 0).Quantity();
    // A signed cancellation takes away one sale, so one sold and cancelled bill gives 0 here while
    // the journal has both entries.
    books.Signed = SignedOf(FiscalKind::Sale) - SignedOf(FiscalKind::Cancellation);
    return books;
}

// Leaves the bill stored and also in the hand of the waiter, so a caller can close it without
// loading it.
bool StoreTable(ClosingShop& shop) {
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, Terrace, shop.Bill);
    return Track_Save(0, Terrace, shop.Bill);
}

// A table is served, stored, and its guests pay.
bool ServeTable(ClosingShop& shop) {
    if (!StoreTable(shop)) return false;
    shop.Sell(PaperShop::Chardonnay);
    return shop.Close() == Finalised::Yes;
}

} // namespace

// The pattern of most tests below: prepare, close the books, start the disk model, open the books,
// do the one action, acknowledge it. EachCut then shows the disk as a power cut could have left
// it, and each time the till is started again before the books are compared.
TEST(PowerCut, LeavesATableOpenOrClosedOnce) {
    ClosingShop shop;
    ASSERT_TRUE(StoreTable(shop));
    ClosingShop::CloseBooks(); // the disk model knows only what was opened after it
    DiskModel disk;
    ClosingShop::OpenBooks();
    ASSERT_EQ(shop.Close(), Finalised::Yes);
    // From here on the waiter has been told that the bill is closed, so a cut after this point may
    // not bring the table back.
    disk.Acknowledge();
    disk.EachCut([&] {
        StartAgain();
        TrackRecord table{};
        const bool isOpen = Track_Load(0, Terrace, table);
        // Number and table must change together: the table is open exactly as long as the next
        // receipt is still number 1.
        EXPECT_EQ(isOpen, DocCounters_Get(PaperShop::Receipt) == 1);
        EXPECT_EQ(table.RunningTotal, isOpen ? 2450 : 0);
        EXPECT_FALSE(isOpen && disk.Acknowledged());
        EXPECT_EQ(InBooks(), (isOpen ? Books() : Books{1, 1, 1}));
    });
}

TEST(PowerCut, LeavesNoGapInTheNumbersOfPreBills) {
    ClosingShop shop;
    ASSERT_TRUE(StoreTable(shop));
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    ASSERT_EQ(shop.Close(PaperShop::PreBill), Finalised::Yes);
    disk.Acknowledge();
    disk.EachCut([&] {
        StartAgain();
        const auto printed = static_cast<uint32_t>(SignedOf(FiscalKind::Sale));
        EXPECT_GE(printed, static_cast<uint32_t>(disk.Acknowledged()));
        // The counter may be at most one ahead of the signed documents. With one signed it may say
        // 2; 3 would mean that a number was used up without a document.
        EXPECT_LE(DocCounters_Get(PaperShop::PreBill), printed + 1);
    });
}

// From the moment at which the bar may have begun.
TEST(PowerCut, LeavesACounterSaleThatIsBeingMadeOpenOrClosedOnce) {
    constexpr uint16_t waiting = 0xFFFF - ClosingShop::Anna;
    ClosingShop shop;
    // With this setting a counter sale is stored under the waiter's waiting number while it is
    // being closed, which gives the restart something to find.
    shop.Settings([](SetupRecord& settings) { settings.PrintingOnCounter = 1; });
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    shop.Sell(PaperShop::Chardonnay);
    ASSERT_EQ(shop.Close(), Finalised::Yes);
    disk.Acknowledge();
    // Tells the cuts before the sale was first stored, when nothing may be booked, from the later
    // ones, when it must be open or booked. This works because the cuts come in the order of time.
    bool wasStored = false;
    disk.EachCut([&] {
        StartAgain();
        const bool isOpen = Track_Exists(0, waiting);
        wasStored |= isOpen;
        EXPECT_FALSE(isOpen && disk.Acknowledged());
        EXPECT_EQ(InBooks(), (isOpen || !wasStored ? Books() : Books{1, 1, 1}));
    });
    // Without one stored state the loop would have accepted empty books all the way.
    EXPECT_TRUE(wasStored);
}

// Makes the dish one whose stock is counted and saves a level of 10, which StartAgain loads from
// the same file.
void CountTenEntrecotes() {
    CPluCursor item;
    item.Read(PaperShop::Entrecote);
    item.Record.Stock = 1;
    ASSERT_TRUE(item.Write());
    Stock().Load(DataFolder(DataFolders::Database) + "\\StockControlData.bin");
    Stock().SetEntry({PaperShop::Entrecote, 10, 1});
    ASSERT_TRUE(Stock().Save());
}

TEST(PowerCut, TheStockFallsOnceByWhatWasSold) {
    ClosingShop shop;
    CountTenEntrecotes();
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    for (int sale = 0; sale < 2; sale++) { // alike in all but their numbers
        shop.Sell(PaperShop::Entrecote, 3);
        ASSERT_EQ(shop.Close(), Finalised::Yes);
    }
    // Two sales of three leave 4 out of 10.
    EXPECT_EQ(StockControl_GetLevel(PaperShop::Entrecote).Available, 4);
    disk.EachCut([&] {
        StartAgain();
        // The journal says how many sales count: none leaves 10, one 7 and two 4. A sale booked
        // again after the restart would lower the level too far.
        EXPECT_EQ(StockControl_GetLevel(PaperShop::Entrecote).Level, 10 - 3 * InBooks().Journal);
    });
}

TEST(FullDisk, TheStockFallsByWhatWasSold) {
    // Room grows from 0 to 59000 bytes in steps of 1000, so the disk fills up at a different point
    // of the close each time.
    for (int room = 0; room < 60'000; room += 1000) {
        ClosingShop shop;
        CountTenEntrecotes();
        shop.Sell(PaperShop::Entrecote, 3);
        {
            // The block ends the shortage before the restart. Whether the close worked is not
            // asked, as the journal decides which level is right.
            const FullDisk full(room);
            shop.Close();
        }
        ClosingShop::CloseBooks();
        StartAgain();
        EXPECT_EQ(StockControl_GetLevel(PaperShop::Entrecote).Level, 10 - 3 * InBooks().Journal) << room;
    }
}

TEST(PowerCut, WhileAWaiterReadsWhyHisSaleIsStillOpenLeavesItInHisHand) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    InHand_Keep(shop.Bill);
    int messages = 0;
    // Runs while the message is on the screen, so it sees what a power cut at that moment would
    // leave: the sale must already be kept. It also counts the messages and answers yes.
    AnswerMessage = [&](const Msg&, const Stringx&) {
        EXPECT_TRUE(SaleInHand_IsKept(ClosingShop::Anna));
        return ++messages != 0;
    };
    {
        // Without room for the signed file the close fails and the waiter gets the message.
        const NoRoomFor full("Fiscal.csv");
        EXPECT_EQ(shop.Close(), Finalised::No);
    }
    EXPECT_EQ(messages, 1);
    SaleInHand_Forget();
}

TEST(PowerCut, CardsAndVouchersPayOnceOrNotAtAll) {
    constexpr uint16_t fidelity = 4, prepaid = 5, points = 7, vouchers = 8;
    ClosingShop shop;
    AnswerMessage = [](const Msg&, const Stringx&) { return false; }; // the guest keeps his points
    PackedClock noon = Clock_ReadPacked();
    noon.Hour = 12;
    // Noon keeps the test away from midnight, when the list of used vouchers would start afresh.
    ASSERT_TRUE(Clock_SetPacked(noon)); // the next day knows no used voucher
    shop.Put<PaymentRecord>(vouchers, "Ticket");
    shop.Put<CardRecord>(fidelity, "7001", [](CardRecord& card) { card.Type = CardType::Fidelity; });
    shop.Put<CardRecord>(prepaid, "7002", [](CardRecord& card) { card.Type = CardType::CashLess; });
    CardBalances_Start();
    // The prepaid card starts with 5000, from which each sale takes 1000.
    ASSERT_TRUE(Card_Book(prepaid, {CardOperation::Reload, 5000, ClosingShop::Anna, 1}));
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    // The restart reads the same file, so the vouchers used in the sales below must be written
    // there.
    UsedTickets_Load(TicketFile());
    for (unsigned sale = 1; sale <= 2; sale++) {
        shop.Sell(PaperShop::Entrecote);
        shop.Bill.PromotionCard = fidelity;
        TrackRow earned = With(RowType::Promotion, 1);
        earned.Promo = PromoKind::Points;
        earned.Points = points;
        const TrackRow byCard = With(RowType::Payment, prepaid, 1000, CardPayment);
        TrackRow byVoucher = With(RowType::Payment, vouchers, 850);
        // The check has to come first, because the payment below is made with the voucher that was
        // read last. The sale's number makes the two codes differ.
        ASSERT_EQ(Ticket_Check(VoucherCode(sale, 850, 2)).State, TicketState::Valid);
        ASSERT_TRUE(Ticket_PayWithLastRead(byVoucher));
        // Card and voucher pay 1850 of the 2450; the close settles the remaining 600.
        for (const TrackRow& row : {earned, byCard, byVoucher}) InsertRows(shop.Bill, shop.Bill.RowCount, {&row, 1});
        Track_Recompute(shop.Bill);
        ASSERT_EQ(shop.Close(), Finalised::Yes);
        disk.Acknowledge();
    }
    int cut = 0;
    disk.EachCut([&] {
        // Starting again at every cut takes long, so Repeats decides how many are left out.
        if (cut++ % Repeats(11, 1) != 0) return;
        StartAgain();
        const int sales = InBooks().Journal;
        EXPECT_GE(sales, disk.Acknowledged());
        // All is measured by the sales in the journal. After one there are 7 points, 4000 on the
        // card, and the first voucher is used but not the second.
        EXPECT_EQ(Card_Balance(fidelity).value_or(CardBalance{}).Points, sales * points);
        EXPECT_EQ(Card_Balance(prepaid)->Amount, 5000 - sales * 1000);
        for (unsigned sale = 1; sale <= 2; sale++)
            EXPECT_EQ(Ticket_Check(VoucherCode(sale, 850, 2)).State == TicketState::UsedToday,
                      static_cast<int>(sale) <= sales);
    });
}

class LostCounters : public testing::TestWithParam<uint32_t> {}; // seconds between the closings of one evening
INSTANTIATE_TEST_SUITE_P(, LostCounters, testing::Values(0, 2));

TEST_P(LostCounters, GoOnBehindTheSignedDocuments) {
    ClosingShop shop;
    // Document 9 is the twin of the receipt and shares its count, so its number has to be
    // recovered as well.
    shop.AddDocument(PaperShop::Receipt, "Receipt", [](DocumentRecord& document) { document.TwinDocument = 9; });
    for (int sale = 0; sale < 2; sale++) ASSERT_TRUE(ServeTable(shop));
    PackedClock evening = Clock_ReadPacked();
    evening.Year++, evening.Day = 1; // which every month has
    evening.Second = 0;
    // With a parameter of 0 the three closings carry the same second, with 2 they lie apart;
    // recovery must find the last number in both cases.
    for (const ReportPeriod period : {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year}) {
        Clock_SetPacked(evening);
        ASSERT_EQ(NF525_ClosePeriod(period, 1, 1), Closure::Done);
        evening.Second += GetParam();
    }
    ClosingShop::CloseBooks();
    const Path numbers = PageStore_Path(MainStore).FolderPart() + "\\DocProgCounter.bin";
    // The counters are gone and can only be had from the signed documents.
    ASSERT_TRUE(File_Delete(numbers));
    // The first restart must not write fresh counters that make the second believe nothing was
    // lost.
    StartAgain(); // and the power goes before they are known again
    StartAgain();
    NF525_RecoverDocumentNumbers();
    DocCounters_Load();
    // Two receipts were signed, so the next is 3. The invoice was not used and stays at 1.
    EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), 3u);
    EXPECT_EQ(DocCounters_Get(9), 3u) << "its twin";
    EXPECT_EQ(DocCounters_Get(PaperShop::Invoice), 1u);

    ASSERT_TRUE(DocCounters_Set(PaperShop::Receipt, 1));
    DocCounters_Load();
    // A counter lower than the signed documents is not a loss as long as its file is sound, so
    // recovery must not undo it.
    EXPECT_FALSE(DocCounters_AreLost());
    EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), 1u) << "the owner has set it back";

    // A file of zeros must be taken as lost, just like a missing one.
    ASSERT_TRUE(File_Replace(numbers, Buffer(64))); // an empty page
    DocCounters_Load();
    EXPECT_TRUE(DocCounters_AreLost());
}

TEST(PowerCut, ASaleThatAHandheldClosesIsSignedThoughItsOrderWasBefore) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, Terrace, shop.Bill);
    // The bill already has a signature of another kind. It must not be mistaken for that of the
    // sale, which would then be missing from the signed file.
    ASSERT_TRUE(NF525_RegisterDocument(shop.Bill, FiscalKind::KitchenOrder));
    ASSERT_TRUE(Track_Save(0, Terrace, shop.Bill));
    Bill_PayRest(shop.Keys, PaymentCash);
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    ASSERT_TRUE(Track_CloseFromTerminal(shop.Bill, PaperShop::Receipt));
    disk.EachCut([&] {
        StartAgain();
        EXPECT_EQ(InBooks(), (Track_Exists(0, Terrace) ? Books() : Books{1, 1, 1}));
    });
}

TEST(PowerCut, ASaleThatAnotherTillHasNumberedTakesNoNumberHere) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Bill_PayRest(shop.Keys, PaymentCash);
    shop.Bill.DocumentType = PaperShop::Receipt;
    // Any terminal but this one will do, so the sale counts as numbered elsewhere.
    shop.Bill.EntryTerminal = static_cast<uint8_t>(::Setup().PosNumber + 1);
    shop.Bill.CloseStamp = 1; // as the next one here
    ASSERT_TRUE(TrackQueue_Put(shop.Bill));
    ASSERT_TRUE(TrackQueue_Finish());
    EXPECT_EQ(InBooks(), (Books{1, 1, 1}));
    // The bill carries number 1, which is also the next one here. It is booked in full, yet this
    // till's counter must not move.
    EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), 1u);
}

TEST(PowerCut, RowsThatAHandheldClosesLeaveTheirTableOnce) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, Terrace, shop.Bill);
    // Copied while only the dish is on the bill: this is what the table keeps. The stored table
    // has dish and wine, and the bill to be closed is left with the wine.
    TrackRecord rest = shop.Bill;
    shop.Sell(PaperShop::Chardonnay);
    ASSERT_TRUE(Track_Save(0, Terrace, shop.Bill));
    const int32_t whole = shop.Bill.RunningTotal;
    DropRow(shop.Bill, 0);
    Track_Recompute(shop.Bill);
    Bill_PayRest(shop.Keys, PaymentCash);
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    ASSERT_TRUE(Track_CloseFromTerminal(shop.Bill, PaperShop::Receipt, &rest));
    disk.EachCut([&] {
        // Splitting off that was cut short is resumed before the queue is finished and ended
        // afterwards.
        SplitOff_Resume();
        StartAgain();
        SplitOff_EndResumed();
        TrackHeader table;
        ASSERT_TRUE(Track_LoadHeader(0, Terrace, table));
        // The table either still has its whole total and nothing is booked, or it has lost the
        // wine and the sale is booked once.
        EXPECT_EQ(InBooks(), (table.RunningTotal == whole ? Books() : Books{1, 1, 1}));
    });
}

TEST(PowerCut, SalesThatWaitedTogetherAreCountedOnce) {
    ClosingShop shop;
    const auto sell = [&] {
        shop.Sell(PaperShop::Entrecote);
        EXPECT_EQ(shop.Close(), Finalised::Yes);
    };
    sell();
    {
        // Only these two sales find no room in the journal and wait; the first one is already in
        // it.
        const NoRoomFor full("EJ.FLS");
        sell(), sell();
    }
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    ASSERT_TRUE(TrackQueue_Finish());
    disk.EachCut([&] {
        StartAgain();
        // All three were closed before the cuts begin, so no cut may lose one or count it again.
        EXPECT_EQ(InBooks(), (Books{3, 3, 3}));
    });
}

TEST(PowerCut, LeavesAnOrderOpenOrVoidedOnce) {
    ClosingShop shop;
    ASSERT_TRUE(StoreTable(shop));
    // The dish has gone to the kitchen, so erasing it is more than dropping an order that nobody
    // has seen.
    shop.Bill.Row[0].Sent = 1;
    shop.Bill.State = BillState::Recalled; // as when the table is opened again
    constexpr uint16_t manager = 2, spilt = 3;
    shop.Put<WaiterRecord>(manager, "Marc");
    shop.Bill.CurrentOperator = manager;
    shop.Bill.VoidReason = spilt;
    shop.Bill.DocumentType = PaperShop::Invoice; // it was shown to the guests
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    // The order is voided by the manager and not by the waiter who served it; the statistics below
    // must name the manager.
    Reg_EraseOrder(shop.Keys);
    disk.Acknowledge();
    disk.EachCut([&] {
        StartAgain();
        const bool isOpen = Track_Exists(0, Terrace);
        EXPECT_FALSE(isOpen && disk.Acknowledged());
        EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), isOpen ? 0u : 1u);
        EXPECT_EQ(SignedOf(FiscalKind::OpenBill), isOpen ? 0 : 1);
        const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
        const int voided = waiters.Row(manager, 0).Amount(static_cast<int>(WaiterItem::BillsVoided));
        EXPECT_EQ(voided, isOpen ? 0 : 2450);
        Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t, std::span<const JournalRecord> records) {
            // The last of a bill's records is its closing. The reason must stand there as one for
            // a void and not as one for a refund.
            const auto closing = As<JournalClosing>(records.back());
            EXPECT_EQ(closing.VoidReason, spilt);
            EXPECT_EQ(closing.RefundReason, 0);
            return Walk::Go;
        });
    });
}

TEST(PowerCut, LeavesAllTablesOpenOrErasedOnce) {
    // A bill must stay if it can't be signed as erased; once signed, it isn't signed again when
    // the erasing is taken up after a restart.
    MustStay.Call = [](TrackRecord& bill) { return !NF525_RegisterOnce(bill, FiscalKind::PurgedBill); };
    ClosingShop shop;
    ASSERT_TRUE(StoreTable(shop) && Track_SaveAsNumber(shop.Bill, Terrace + 1));
    // Asks for more spare room than a disk can have, so the erasing must refuse before it touches
    // the first table.
    const uint64_t usual = SpareRoom.exchange(UINT64_MAX);
    EXPECT_FALSE(OpenBills_Erase(0, ClosingShop::Anna)) << "on a full disk some would stay";
    SpareRoom = usual;
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    ASSERT_TRUE(OpenBills_Erase(0, ClosingShop::Anna));
    disk.Acknowledge();
    disk.EachCut([&] {
        Shop::Start();
        ClosingShop::OpenBooks();
        // Only the erasing has to be completed here, so the rest of StartAgain is left out.
        OpenBills_FinishErasing();
        ClosingShop::CloseBooks();
        const int erased = Track_Exists(0, Terrace) ? 0 : 1;
        EXPECT_GE(erased, disk.Acknowledged());
        // Both tables share one fate. If the first is gone, so is the second, with two signed
        // documents, one journal entry and one count for the waiter.
        EXPECT_EQ(Track_Exists(0, Terrace + 1), !erased);
        EXPECT_EQ(SignedOf(FiscalKind::PurgedBill), 2 * erased);
        EXPECT_EQ(Journal_FindSince(0, JournalEvent::OpenBills, Journal::Main).has_value(), erased);
        const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
        EXPECT_EQ(waiters.Row(ClosingShop::Anna, 0).Sum(WaiterItem::TracksErased).Quantity, erased);
    });
    // The hook is global and would otherwise act on later tests.
    MustStay.Call = nullptr;
}

// The first of two guests pays his half of the table.
SettledCheck PayHalf(ClosingShop& shop) {
    Bill_PayRest(shop.Keys, PaymentCash);
    TrackRecord half = shop.Bill;
    half.PaysByParts = half.PartsClosed = 1;
    half.PartCount = half.PartsOpen = 2;
    // Half of 2450 is 1225. The payment above covers the whole bill; this field tells how much of
    // it the part takes.
    half.PartsTotal = static_cast<uint32_t>(half.RunningTotal / 2);
    half.DocumentType = PaperShop::Receipt;
    half.EntryTerminal = 1;
    return Bill_CloseSettled(half, {});
}

// Gives 2450 before and 1225 after the first half is booked, and 0 if the table can't be loaded.
int32_t LeftToPay() {
    TrackHeader table{};
    Track_LoadHeader(0, Terrace, table);
    return table.RunningTotal;
}

TEST(PowerCut, AReservationThatMovesStandsOnOneDay) {
    constexpr uint32_t friday = 270101, saturday = 270102;
    const Shop shop;
    ReservationEntry entry;
    entry.Record.Date = friday;
    ASSERT_TRUE(Reservation_Write(entry));
    const ReservationRecord before = entry.Record;
    entry.Record.Date = saturday;
    DiskModel disk;
    // The entry as it was goes along with the new one, because the old day has to be cleared as
    // well.
    ASSERT_TRUE(Reservation_Store(entry, before));
    disk.Acknowledge();
    disk.EachCut([&] {
        Reservations_Start();
        const size_t moved = DayBook::Of(saturday).All.size();
        // One reservation in all, on either day: none would mean it was lost, two that it stands
        // on both.
        EXPECT_EQ(DayBook::Of(friday).All.size() + moved, 1u);
        EXPECT_GE(moved, disk.Acknowledged());
    });
}

TEST(PowerCut, AReservationThatAnotherTillMovesStandsOnOneDayAfterTheNextLogOn) {
    const Shop shop;
    ReservationEntry entry;
    entry.Record.Date = 270101;
    ASSERT_TRUE(Reservation_Write(entry));
    entry.Record.Date = 270102;
    const auto hear = [&] { Reservations_TakeOver(Net::ReservationStep::Update, BytesOf(entry.Record)); };
    DiskModel disk;
    hear();
    disk.EachCut([&] {
        // The other till sends the same change again at the next log-on. Hearing it twice must
        // neither double the reservation nor lose it.
        hear();
        EXPECT_EQ(DayBook::OfAllDays().All.size(), 1u);
    });
}

TEST(PowerCut, GuestsWhoAreSeatedLeaveTheBook) {
    const Shop shop;
    TrackIndex_Startup();
    ReservationEntry entry;
    entry.Record.Date = Date_TodayYYMMDD();
    entry.Record.Table = Terrace;
    ASSERT_TRUE(Reservation_Write(entry));
    DiskModel disk;
    ASSERT_EQ(Reservation_Seat(entry.Record), Seated::Yes);
    disk.Acknowledge();
    disk.EachCut([&] {
        Reservations_Start();
        // The guests are either at the table or in the book, so an open table needs an empty book.
        EXPECT_EQ(DayBook::OfAllDays().All.size(), Track_Exists(0, Terrace) ? 0u : 1u);
        EXPECT_GE(Track_Exists(0, Terrace), disk.Acknowledged());
    });
}

TEST(PowerCut, ABillInPartsBringsItsDishesOnce) {
    ClosingShop shop;
    ASSERT_TRUE(StoreTable(shop));
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    ASSERT_EQ(PayHalf(shop), SettledCheck::Fine);
    disk.EachCut([&] {
        StartAgain();
        std::map<JournalEvent, int> written;
        Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t, std::span<const JournalRecord> records) {
            written[static_cast<JournalEvent>(As<JournalClosing>(records.back()).Event)]++;
            return Walk::Go;
        });
        // The amount still due tells whether the half was booked.
        const int paid = LeftToPay() == 2450 ? 0 : 1;
        // The table's dishes go into one SettledCopy and the payment into one SettledBill. An
        // event that was not written reads as 0, since the map creates it on access.
        EXPECT_EQ(written[JournalEvent::SettledCopy], paid);
        EXPECT_EQ(written[JournalEvent::SettledBill], paid);
    });
}

TEST(FullDisk, KeepsNoPartOpenThatWasPaid) {
    for (int room = 0; room < 60'000; room += 1000) {
        ClosingShop shop;
        ASSERT_TRUE(StoreTable(shop));
        SettledCheck result;
        {
            const FullDisk full(room);
            result = PayHalf(shop);
        }
        ASSERT_TRUE(TrackQueue_Finish());
        // The answer given to the guest and the table must agree: after Fine 1225 are left, after
        // a refusal the full 2450.
        EXPECT_EQ(LeftToPay(), result == SettledCheck::Fine ? 1225 : 2450) << "with room for " << room;
    }
}

TEST(PowerCut, NoSeatPaysTwiceAndNoneIsForgotten) {
    constexpr uint16_t number = 40;
    ClosingShop shop;
    shop.Sell(PaperShop::Salad), shop.Sell(PaperShop::Entrecote);
    ASSERT_TRUE(Track_ConvertToSeatBill(shop.Bill, number));
    // Seat 1 has the salad for 1290, seat 2 the dish for 2450.
    shop.Bill.Row[1].Seat = 2;
    Track_Recompute(shop.Bill);
    ASSERT_TRUE(Track_Save(HotelKind, number, shop.Bill));
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    for (int seat = 1; seat <= 2; seat++) {
        ASSERT_EQ(shop.Close(), Finalised::Yes);
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        StartAgain();
        TrackHeader open;
        const bool isOpen = Track_LoadHeader(HotelKind, number, open);
        // SeatFilter names the seat that is to pay next: 1 means nobody has paid, 2 that one has.
        // When the table is gone, both have.
        const int paid = isOpen ? open.SeatFilter - 1 : 2;
        EXPECT_EQ(isOpen, paid < 2) << "nothing is left to be paid";
        EXPECT_GE(paid, disk.Acknowledged());
        EXPECT_EQ(InBooks(), (Books{paid, paid, paid}));
        EXPECT_EQ(+open.RunningTotal, (std::array{1290, 2450, 0}.at(paid)));
    });
}

TEST(PowerCut, AChangeOfPaymentIsInAllBooksOrInNone) {
    constexpr uint16_t cheque = 6;
    ClosingShop shop;
    shop.Put<PaymentRecord>(cheque, "Cheque");
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    shop.Sell(PaperShop::Entrecote);
    ASSERT_EQ(shop.Close(), Finalised::Yes);
    disk.Acknowledge();
    const JournalDocEntry sold = JournalList_Fill(Journal::Main, 1).at(0);
    PaymentChange change = PaymentChange::Of(sold.Bill, ClosingShop::Anna);
    change.Lines.at(0).NewPayment = cheque;
    ASSERT_TRUE(Journal_ChangePayments(sold, change));
    disk.Acknowledge();
    disk.EachCut([&] {
        // Before the sale is acknowledged it may be missing altogether, and there would be no
        // payment to compare.
        if (disk.Acknowledged() == 0) return;
        StartAgain();
        EXPECT_EQ(InBooks(), (Books{1, 1, 1}));
        int changes = 0;
        FiscalDocuments_Walk([&](const DocumentLines& document) {
            changes += document.Kind() == FiscalKind::PaymentChange;
            return true;
        });
        // The first acknowledgement belongs to the sale, so only the second asks for the change to
        // be there.
        EXPECT_GE(changes, disk.Acknowledged() - 1);
        const TrackRecord bill = JournalList_Fill(Journal::Main, 1).at(0).Bill;
        // With changes at 0 the bill must still show the old payment, with 1 the cheque; the
        // statistics then move the same 2450.
        EXPECT_EQ(bill.Row[FindRow(bill, RowTypes{RowType::Payment})].Item == cheque, changes);
        const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
        EXPECT_EQ(payments.Row(cheque, 0).Amount(), changes * bill.RunningTotal);
    });
}

TEST(FullDisk, AChangeOfPaymentThatWaitsLeavesTheNextJournalAlone) {
    constexpr uint16_t cheque = 6;
    ClosingShop shop;
    shop.Put<PaymentRecord>(cheque, "Cheque");
    const auto sell = [&] {
        shop.Sell(PaperShop::Entrecote);
        EXPECT_EQ(shop.Close(), Finalised::Yes);
        return JournalList_Fill(Journal::Main, 1).at(0);
    };
    const JournalDocEntry sold = sell();
    PaymentChange change = PaymentChange::Of(sold.Bill, ClosingShop::Anna);
    change.Lines.at(0).NewPayment = cheque;
    {
        // The change is accepted but its file in the journal has no room, so it stays waiting.
        const NoRoomFor full("EJ.FLS.chg");
        ASSERT_TRUE(Journal_ChangePayments(sold, change));
    }
    ASSERT_TRUE(Journal_Create(Held(JournalLock), Journal::Main)); // the other one was damaged
    // The new journal's first sale takes the place that the changed one had in the old journal.
    // Finishing the change must not alter it.
    sell();
    ASSERT_TRUE(PaymentChange_Finish());
    const TrackRecord next = JournalList_Fill(Journal::Main, 1).at(0).Bill;
    EXPECT_EQ(+next.Row[FindRow(next, RowTypes{RowType::Payment})].Item, PaymentCash);
    const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
    // The waiting change still reaches the statistics although its own journal is gone.
    EXPECT_EQ(payments.Row(cheque, 0).Amount(), 2450);
}

TEST(PowerCut, ACancellationIsInAllBooksOrInNone) {
    constexpr uint16_t prepaid = 5;
    ClosingShop shop;
    // Entries for the audit trail go to the file that is searched at the end; the hook is taken
    // out again after the loop.
    Audit.Call = [](const AuditEntry& entry) { return NfAuditTrail.Append(entry); };
    shop.Put<CardRecord>(prepaid, "7002", [](CardRecord& card) { card.Type = CardType::CashLess; });
    CardBalances_Start();
    ASSERT_TRUE(Card_Book(prepaid, {CardOperation::Reload, 5000, ClosingShop::Anna, 1}));
    shop.Sell(PaperShop::Entrecote);
    // The card pays 1000 of the 2450, and the remaining 1450 are cash.
    const TrackRow byCard = With(RowType::Payment, prepaid, 1000, CardPayment);
    InsertRows(shop.Bill, shop.Bill.RowCount, {&byCard, 1});
    Track_Recompute(shop.Bill);
    ASSERT_EQ(shop.Close(), Finalised::Yes);
    ASSERT_TRUE(TrackQueue_Finish());
    ClosingShop::CloseBooks();
    DiskModel disk;
    ClosingShop::OpenBooks();
    JournalDocEntry sold = JournalList_Fill(Journal::Main, 1).at(0);
    ASSERT_TRUE(Journal_CancelDocument(sold, {ClosingShop::Anna}));
    disk.Acknowledge();
    int cut = 0;
    disk.EachCut([&] {
        if (cut++ % Repeats(5, 1) != 0) return;
        StartAgain();
        const Books books = InBooks();
        // One sale was signed, and its cancellation brings the count to 0, so this is 0 or 1.
        const int cancelled = 1 - books.Signed;
        EXPECT_GE(cancelled, disk.Acknowledged());
        // The journal grows to two entries, while statistics and signed sales fall to none.
        EXPECT_EQ(books, (Books{1 + cancelled, 1 - cancelled, 1 - cancelled}));
        // The reload of 5000 less the sale gives 4000; the cancellation puts back 1000. The drawer
        // and the cash statistics lose their 1450 in the same step.
        EXPECT_EQ(Card_Balance(prepaid)->Amount, 4000 + cancelled * 1000);
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, 1450 * (1 - cancelled));
        const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
        EXPECT_EQ(payments.Row(PaymentCash, 0).Amount(), 1450 * (1 - cancelled));
        const auto trail = File_Read(Nf525_Path(NfFolder::Live, "PisteDaudit.csv")).value_or(Buffer());
        EXPECT_EQ(!std::ranges::search(trail, std::string_view("document annul")).empty(), cancelled == 1);
    });
    Audit.Call = nullptr;
}

TEST(PowerCut, NoSaleIsLostOrNumberedTwiceWhenTheTillIsKilled) {
    for (int round = 0; round < Rounds(); ++round) {
        ClosingShop shop;
        // The modulo binds before the sum, so the values run from 500 upwards and stay below 9500,
        // which kills the till at a different moment in each round.
        const int acknowledged = KillDuring([&](int) { return ServeTable(shop); }, 500 + round * 137 % 9000);
        StartAgain();
        const auto tickets = Tickets();
        const int closed = static_cast<int>(tickets.size());
        EXPECT_GE(closed, acknowledged);
        // One more than was acknowledged is right: the sale may have been finished just before its
        // answer could be given.
        EXPECT_LE(closed, acknowledged + 1);
        EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), closed + 1u);
        int number = 1;
        for (const auto& [ticket, copies] : tickets) {
            // The map is sorted by number, so counting along shows a gap or a first ticket other
            // than 1.
            EXPECT_EQ(ticket, number++);
            EXPECT_LE(copies, ticket == closed ? 2 : 1); // the power went while it was printed
        }
        EXPECT_EQ(InBooks(), (Books{closed, closed, closed}));
        TrackRecord table{};
        // A missing table is as good as one with the dish alone, since the kill may have come
        // between two tables.
        const int32_t open = Track_Load(0, Terrace, table) ? +table.RunningTotal : 2450;
        EXPECT_TRUE(open == 2450 || open == 2450 + 620) << open << ": with the wine if the bar may have begun";
        if (HasFailure()) return;
    }
}
