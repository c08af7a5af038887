// Whatever happens to the till between payment and the next sale: a bill is open with all its rows, or closed once.
#include "DiskModel.h"
#include "KillDuring.h"
#include "sale/close/ClosingShop.h"
#include "sale/close/DocumentQueue.h"

#include <gtest/gtest.h>

namespace {

constexpr int ReceiptPort = 3;
constexpr uint16_t Terrace = 12; // a table

void StartAgain() {
    Shop::Start();
    DocCounters_Load();
    TrackIndex_Startup();
    TrackQueue_Start();
    EXPECT_TRUE(TrackQueue_Finish());
    TrackQueue_Stop();
    EXPECT_TRUE(TrackQueue_IsEmpty());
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

// A table is served, stored, and its guests pay.
bool ServeTable(ClosingShop& shop) {
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, Terrace, shop.Bill);
    if (!Track_Save(0, Terrace, shop.Bill)) return false;
    shop.Sell(PaperShop::Chardonnay);
    return shop.Close() == Finalised::Yes;
}

} // namespace

TEST(PowerCut, LeavesATableOpenOrClosedOnce) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, Terrace, shop.Bill);
    ASSERT_TRUE(Track_Save(0, Terrace, shop.Bill));
    DiskModel disk;
    ASSERT_EQ(shop.Close(), Finalised::Yes);
    disk.Acknowledge();
    disk.EachCut([&] {
        StartAgain();
        TrackRecord table{};
        const bool isOpen = Track_Load(0, Terrace, table);
        EXPECT_EQ(isOpen, DocCounters_Get(PaperShop::Receipt) == 1);
        EXPECT_EQ(table.RunningTotal, isOpen ? 2450 : 0);
        EXPECT_FALSE(isOpen && disk.Acknowledged());
    });
}

TEST(PowerCut, NoSaleIsLostOrNumberedTwiceWhenTheTillIsKilled) {
    for (int round = 0; round < Rounds(); ++round) {
        ClosingShop shop;
        const int acknowledged = KillDuring([&](int) { return ServeTable(shop); }, 500 + round * 137 % 9000);
        StartAgain();
        const auto tickets = Tickets();
        const int closed = static_cast<int>(tickets.size());
        EXPECT_GE(closed, acknowledged);
        EXPECT_LE(closed, acknowledged + 1);
        EXPECT_EQ(DocCounters_Get(PaperShop::Receipt), closed + 1u);
        int number = 1;
        for (const auto& [ticket, copies] : tickets) {
            EXPECT_EQ(ticket, number++);
            EXPECT_LE(copies, ticket == closed ? 2 : 1); // the power went while it was printed
        }
        TrackRecord table{};
        EXPECT_EQ(Track_Load(0, Terrace, table) ? table.RunningTotal : 2450, 2450);
        if (HasFailure()) return;
    }
}
