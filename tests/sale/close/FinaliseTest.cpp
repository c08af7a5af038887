/*
 * Closes bills as a waiter would and compares what is left behind: paper, document counters, the
 * queue of waiting sales, stored tables, signed documents and the journal. Most cases build a
 * ClosingShop, sell a few items, tie the bill to a table if need be and call Close. Success must
 * move the counter on and empty the queue, while a refusal must leave the bill and the books
 * untouched. Seat bills and equal parts show that closing a part leaves the rest of the table to
 * be paid.
 */
#include "bill/EqualSplit.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "fiscal/Nf525.h"
#include "fiscal/store/DocumentStore.h"
#include "journal/reader/BillReader.h"
#include "journal/store/Maintenance.h"
#include "platform/Disk.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/ClosingShop.h"
#include "sale/close/DocumentQueue.h"
#include "sale/pay/Payments.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

constexpr int ReceiptPort = 3;
using Numbers = std::vector<int>;

// The search goes on one character behind the last hit, so overlapping occurrences count too.
int Count(const std::string& text, std::string_view part) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) count++;
    return count;
}

void Unplug(uint16_t printer) { // its port leads nowhere
    CPrinterCursor cursor;
    cursor.Read(printer);
    cursor.Record.Port = 9;
    cursor.Write();
}

// The case without room for the sale removes this folder, so that the bill can't be put in the
// queue.
const Path QueueFolder = "\\Flash Disk\\Q7R\\Dati\\Tracks\\Track255";

} // namespace

TEST(Finalise, ACounterSaleIsPaidAndPrintedAndTheNextOneBegins) {
    ClosingShop shop;
    shop.Sell(PaperShop::Espresso, 2);
    // Two espressos come to 500, so 1000 entered leaves 500 to give back.
    shop.Entry.Number = 1000;
    ASSERT_EQ(Bill_PayEnteredAmount(shop.Keys), PaymentResult::Added);
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    EXPECT_EQ(shop.Said, Numbers());
    const std::string paper = PaperShop::Paper(ReceiptPort).Text();
    EXPECT_EQ(Count(paper, "Ticket 1 "), 1);
    EXPECT_EQ(Count(paper, "2 x Espresso"), 1);
    EXPECT_EQ(shop.Event.ClosedTotal, 500);
    EXPECT_EQ(shop.Event.ClosedChange, 500);
    EXPECT_EQ(shop.Bill.RowCount, 0);
    // The counter holds the next number to be given: it starts at 1 and is 2 once ticket 1 is
    // printed.
    EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), 2);
    EXPECT_TRUE(TrackQueue_IsEmpty());
}

TEST(Finalise, AFiscalPrinterNumbersItsReceiptsAndWantsItsDayClosed) {
    ClosingShop shop;
    shop.MakeReceiptPrinterFiscal();
    // Closes a new bill on table 12 each time, which works again only because the close before has
    // freed the table.
    const auto closeTable = [&] {
        Track_UpdateIndex(0, 12, shop.Bill);
        shop.Sell(PaperShop::Espresso);
        return shop.Close();
    };
    EXPECT_EQ(closeTable(), Finalised::Yes);
    EXPECT_EQ(closeTable(), Finalised::Yes);
    ClosingShop::CloseBooks();
    EXPECT_EQ(shop.Said, Numbers());
    EXPECT_EQ(Count(PaperShop::Bytes(ReceiptPort), "RECEIPT\nSELL Espresso"), 2);

    std::ofstream(PaperShop::FileOf(ReceiptPort) + ".state") << "closure due";
    EXPECT_EQ(closeTable(), Finalised::No);
    EXPECT_EQ(shop.Said, Numbers{CloseSays::ClosureDue.Number});
}

TEST(Finalise, ATableIsFreeWhenItsGuestsHavePaid) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, 12, shop.Bill);
    ASSERT_TRUE(Track_Save(0, 12, shop.Bill));
    shop.Sell(PaperShop::Chardonnay);
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    EXPECT_FALSE(Track_Exists(0, 12));
    EXPECT_FALSE(TrackIndex_Contains(0, 12));
    // The dish was stored before the wine was added, yet the kitchen may hear of it only once.
    EXPECT_EQ(Count(PaperShop::Paper(PaperShop::Kitchen).Text(), "Entrec"), 1);
    EXPECT_EQ(Count(PaperShop::Paper(PaperShop::Bar).Text(), "Chardonnay"), 1);
}

TEST(Finalise, ACounterSaleThatWaitedIsNotPaidTwice) {
    ClosingShop shop;
    shop.Sell(PaperShop::Salad);
    // A counter sale that waits is stored under 65535 less the number of its waiter. Closing it
    // must remove that copy, or the sale could be opened and paid again.
    shop.Bill.Number = 0xFFFF - ClosingShop::Anna;
    ASSERT_TRUE(Track_Save(0, shop.Bill.Number, shop.Bill));
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    EXPECT_FALSE(Track_Exists(0, 0xFFFF - ClosingShop::Anna));
}

TEST(Finalise, APreBillLeavesTheTableOpen) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, 12, shop.Bill);
    EXPECT_EQ(shop.Close(PaperShop::PreBill), Finalised::Yes);
    TrackRecord table{};
    ASSERT_TRUE(Track_Load(0, 12, table));
    // A pre-bill takes no money: the full 2450 stay due and the table is stored as provisional,
    // while its own document counter moves on.
    EXPECT_EQ(table.RunningTotal, 2450);
    EXPECT_EQ(table.PaidTotal, 0);
    EXPECT_TRUE(table.KeepBill && table.Provisional);
    EXPECT_EQ(DocCounters_Get(PaperShop::PreBill), 2);
    EXPECT_TRUE(TrackQueue_IsEmpty());
}

// Ordered yesterday at a quarter to one.
TEST(Finalise, DocumentsAreSignedWithTheTimeAtWhichTheyAreMade) {
    constexpr uint32_t date = 261201, time = 124500;
    // Puts the century before the six digits of today's date, as the signed documents have it. The
    // string is copied before the temporary Stringx is gone.
    const std::string today = Stringx("20|6#", {Date_TodayYYMMDD()}).View().data();
    for (const uint16_t document : {PaperShop::PreBill, PaperShop::Receipt}) {
        ClosingShop shop;
        Track_UpdateIndex(0, 12, shop.Bill);
        shop.Sell(PaperShop::Espresso);
        // An old date and time on the order make it plain which of the two moments the signature
        // uses.
        shop.Bill.OpenDate = shop.Bill.StampDate = date;
        shop.Bill.OpenTime = shop.Bill.StampTime = time;
        ASSERT_EQ(shop.Close(document), Finalised::Yes);
        std::string signedAt;
        FiscalDocuments_Walk([&](const DocumentLines& made) {
            // Each document overwrites the last, so the newest one remains at the end of the walk.
            signedAt = made.Fields()[FiscalColumn::DateTime];
            return true;
        });
        EXPECT_EQ(signedAt.substr(0, today.size()), today) << document;
        TrackRecord open{};
        // Only the pre-bill leaves a table to load; there the old stamp must have survived
        // although the document was signed with today's date.
        if (document != PaperShop::PreBill) continue;
        ASSERT_TRUE(Track_Load(0, 12, open));
        EXPECT_EQ(open.StampDate, date);
        EXPECT_EQ(open.StampTime, time);
    }
}

TEST(Finalise, WhatWasTakenBackIsSignedOnceThoughAPreBillIsPrinted) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, 12, shop.Bill);
    shop.Bill.VoidCount = 1;
    // One salad of 1290 was taken back before the pre-bill.
    shop.Bill.Voids[0] = {RowType::Item, 1, PaperShop::Salad, 1290, 0};
    ASSERT_EQ(shop.Close(PaperShop::PreBill), Finalised::Yes);
    // The stored table must remember that its void has been signed, because the receipt is made
    // from this copy.
    ASSERT_TRUE(Track_Load(0, 12, shop.Bill));
    ASSERT_EQ(shop.Close(), Finalised::Yes);
    const Buffer file = File_Read(Nf525_Path(NfFolder::Live, "Fiscal.csv")).value_or(Buffer());
    // Two closes of the same bill may leave only one such entry in the signed file.
    EXPECT_EQ(Count(std::string(file.begin(), file.end()), ";q;"), 1);
}

TEST(Finalise, WhatIsRefusedIsSaidAndTheBillKept) {
    struct Case {
        const char* Name;
        std::function<void(ClosingShop&)> Before;
        uint16_t Document;
        Numbers Messages;
    };
    const Case cases[] = {
        {"the printer is off", [](ClosingShop&) { Unplug(PaperShop::ReceiptPrinter); }, PaperShop::Receipt, {30}},
        {"no room for the sale", [](ClosingShop&) { Folder_Remove(QueueFolder); }, PaperShop::Receipt, {28}},
        {"an invoice for nobody", [](ClosingShop&) {}, PaperShop::Invoice, {1}},
        {"no such document", [](ClosingShop&) {}, 9, {35}},
        {"a waiter who learns", [](ClosingShop& shop) { shop.Bill.Training = 1; }, PaperShop::Receipt, {14}},
    };
    // A new shop for each case, since some cases break the printer or the queue.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        ClosingShop shop;
        shop.Sell(PaperShop::Salad);
        c.Before(shop);
        EXPECT_EQ(shop.Close(c.Document), Finalised::No);
        EXPECT_EQ(shop.Said, c.Messages);
        EXPECT_EQ(shop.Bill.RunningTotal, 1290);
        // A refused bill keeps its total and gets no number, the counter stays at 1, and neither
        // queue nor printer has received anything.
        EXPECT_EQ(shop.Bill.CloseStamp, 0);
        EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), 1);
        EXPECT_TRUE(TrackQueue_IsEmpty());
        EXPECT_EQ(PaperShop::Bytes(ReceiptPort), "");
    }
}

TEST(Finalise, TheGuestsOfATablePaySeatBySeat) {
    ClosingShop shop;
    shop.Sell(PaperShop::Salad), shop.Sell(PaperShop::Tart);
    ASSERT_TRUE(Track_ConvertToSeatBill(shop.Bill, 40));
    // Row 1 is the tart. The salad stays with the first seat, so the first close takes 1290 and
    // leaves seat 2 to be paid.
    shop.Bill.Row[1].Seat = 2;
    Track_UpdateIndex(shop.Bill.Kind, 40, shop.Bill);
    ASSERT_TRUE(Track_Save(shop.Bill.Kind, 40, shop.Bill));
    Track_Recompute(shop.Bill);
    EXPECT_EQ(shop.Close(), Finalised::Yes);
    EXPECT_EQ(shop.Event.ClosedTotal, 1290);
    TrackRecord table{};
    ASSERT_TRUE(Track_Load(shop.Bill.Kind, 40, table));
    EXPECT_EQ(table.SeatFilter, 2);
}

// The kitchen hears something of a divided table while its first part is booked.
struct KitchenMeanwhile : Disk {
    // Takes the place of the disk for as long as it lives; the destructor puts the usual one back.
    explicit KitchenMeanwhile(uint16_t table) : Table(table) { Disk_Use(this); }
    ~KitchenMeanwhile() override { Disk_Use(nullptr); }
    int Flush(int file) override {
        TrackRecord bill{};
        // IsOver is set before the table is touched, because Track_Save may flush as well and
        // would come back here. The change is thus made at the first flush only.
        if (!std::exchange(IsOver, true) && Track_Load(0, Table, bill)) {
            bill.EndOfMeal = 1;
            Track_Save(0, Table, bill);
        }
        return Disk::Flush(file);
    }
    const uint16_t Table;
    bool IsOver = false;
};

TEST(Finalise, TheFirstEqualPartBringsWhatTheWholeTableHad) {
    constexpr uint16_t table = 12;
    ClosingShop shop;
    shop.Settings([](SetupRecord& settings) { settings.Networked = settings.Server = 1; });
    shop.Sell(PaperShop::Entrecote);
    shop.Bill.Number = table;
    shop.Bill.OrderDue = 0;
    Track_UpdateIndex(0, table, shop.Bill);
    ASSERT_TRUE(Track_Save(0, table, shop.Bill) && Track_SplitEqually(0, table, 2, 5));
    // Set up after the split, so that the first flush it meets belongs to the booking of part 1.
    const KitchenMeanwhile kitchen(table);
    for (const int part : {1, 2}) {
        TrackRecord bill{};
        ASSERT_TRUE(Track_LoadSplit(bill, 0, table, part));
        bill.DocumentType = PaperShop::Receipt;
        // The two parts need different numbers to be distinct documents.
        bill.CloseStamp = part;
        ASSERT_TRUE(BookBill(bill, false));
    }
    std::string events;
    int32_t sold = 0;
    Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t opening, std::span<const JournalRecord> records) {
        events += static_cast<char>('0' + As<JournalClosing>(records.back()).Event);
        const TrackRecord bill = Journal_ReadRecords(records, opening, OrderLog::Rows).Bill;
        sold += static_cast<int32_t>(bill.Row[FindRow(bill, RowTypes{RowType::Item})].Amount);
        return Walk::Go;
    });
    // One record of event 4 comes first and is followed by one of event 0 for each of the two
    // parts.
    EXPECT_EQ(events, "400");
    // The dish may appear with its amount in one of the three records only; otherwise the sum
    // would be above 2450.
    EXPECT_EQ(sold, 2450);
    TrackRecord whole{};
    // What the kitchen stored in the middle of the booking must not be overwritten by an older
    // copy of the table.
    EXPECT_TRUE(Track_Load(0, table, whole) && whole.EndOfMeal);
}
