// A waiter serves a table from a handheld.
#include "till/Handheld.h"

#include "data/bill/Rows.h"
#include "data/records/Cooks.h"
#include "handheld/download/ItemList.h"
#include "sale/bill/TrackStore.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/link/LinkedTills.h"

#include <cstring>

namespace {

enum : uint16_t { Cappuccino = 105, Steak = 801, PepperSauce = 1, Rare = 2, Plus = 1 };
enum : uint16_t { TableRequest = 0x2003, CloseBill = 0x2005, BillList = 0x2083, Leave = 0x2084, Move = 0x2085 };

HxuOrder SteaksFor(uint16_t table) {
    HxuOrder order{};
    order.Number = table;
    Handheld::Add(order, RowType::Item, Steak, 3).Course = 2;
    Handheld::Add(order, RowType::Addition, PepperSauce, Plus);
    Handheld::Add(order, RowType::Instruction, Rare);
    Handheld::Add(order, RowType::Info, 0);
    std::strcpy(order.Notes[order.NoteCount++].Text, "No hurry");
    return order;
}

int32_t TotalOf(Till& till, uint16_t table) {
    TrackHeader bill;
    till.Do([&] { Track_LoadHeader(0, table, bill); });
    return bill.RunningTotal;
}

TEST(Handheld, ItLoadsTheMenuAndLaterWhatHasChanged) {
    EXPECT_EQ(HxuFrame_Crc16(BytesOf("123456789").first(9)), 0x2189);
    TillFolder().Run([](Till& till) {
        Handheld terminal(Handheld::Listen(till), 1, 1);
        TerminalItem steak{};
        std::vector<TerminalListEntry> entries;
        const auto blocks = terminal.Download(HXU_CMD_DOWNLOAD);
        for (const auto& [head, block] : blocks) {
            for (size_t at = 0; block[0] == 0 && at < block.size(); at += sizeof steak) {
                if ((block[at + 1] | block[at + 2] << 8) == Steak && !steak.Number)
                    std::memcpy(&steak, &block[at], sizeof steak);
            }
            for (size_t at = 0; block[0] == 10 && at < block.size(); at += sizeof(TerminalListEntry))
                std::memcpy(&entries.emplace_back(), &block[at], sizeof(TerminalListEntry));
        }
        ASSERT_FALSE(blocks.empty());
        EXPECT_EQ(+blocks[0].Head.Parameter, 1001u);
        EXPECT_STREQ(steak.Name, "Steak frites");
        EXPECT_EQ(steak.Prices[0], 1790);
        EXPECT_EQ(+entries.at(steak.Lists[0]).Item, Rare);

        EXPECT_TRUE(terminal.Download(HXU_CMD_FAST_DOWNLOAD).empty());
        till.Do([] { CCookCursor().Delete(4); });
        const auto changes = terminal.Download(HXU_CMD_FAST_DOWNLOAD);
        ASSERT_EQ(changes.size(), 1u);
        EXPECT_EQ(Buffer(changes[0].Payload.begin(), changes[0].Payload.begin() + 6), (Buffer{'D', 6, 4, 0, 'U', 6}));
    });
}

TEST(Handheld, ATableIsOrderedChangedMovedAndPaidInTwoGoes) {
    TillFolder().Run([](Till& till) {
        const uint16_t port = Handheld::Listen(till);
        Handheld hugo(port, 1, 2), camille(port, 2, 1);
        EXPECT_EQ(hugo.Ask(TableRequest, 5), 69);
        EXPECT_EQ(camille.Ask(TableRequest, 5), 76);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        EXPECT_EQ(hugo.Order(SteaksFor(5), HXU_CMD_ORDER, true), 0);
        EXPECT_EQ(TotalOf(till, 5), 3 * 1940);

        HxuOrder order = hugo.Open(5);
        order.Row[0].Quantity = 2;
        Handheld::Add(order, RowType::Item, 999);
        EXPECT_EQ(hugo.Order(order), -1) << "there is no such item";
        order.Row[order.RowCount - 1].Index = Cappuccino;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 2 * 1940 + 420);

        EXPECT_EQ(hugo.Ask(Move, 0, Buffer{0, 2, 0, 5, 0, 7, 0}), 0);
        hugo.Ask(BillList, 2);
        ASSERT_EQ(hugo.Last.Payload.size(), 12u);
        EXPECT_EQ(hugo.Last.Payload[0], 7);

        order = hugo.Open(7);
        for (HxuOrderRow& row : order.Row) row.Quantity -= row.Index == Steak;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(hugo.Order(order, CloseBill), 0);
        EXPECT_EQ(hugo.Order(order, CloseBill, true), 0);
        EXPECT_EQ(TotalOf(till, 7), 1940 + 420);

        order = hugo.Open(7);
        for (HxuOrderRow& row : order.Row) row.Quantity = 0;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(hugo.Order(order, CloseBill), 0);
        EXPECT_EQ(hugo.Order(order, CloseBill), -1) << "it is paid";
        const Books books = Books_Of(till);
        books.ExpectTotals({1940, 2360});
        ASSERT_GE(books.Kitchen.size(), 2u) << "the order, and what was taken back";
        for (const char* text : {"Steak frites", "Saignant", "No hurry"})
            EXPECT_NE(books.Kitchen[0].find(text), std::string::npos);
    });
}

TEST(Handheld, WhatItCannotSeeStaysAndATableInUseIsLeftAlone) {
    TillFolder().Run([](Till& till) {
        Handheld lea(Handheld::Listen(till), 1, 3);
        EXPECT_EQ(lea.Order(SteaksFor(5)), 0);
        Serving waiter(till);
        waiter.OpenTable("5");
        EXPECT_EQ(lea.Order(SteaksFor(5)), 76);
        till.Do([&] {
            TrackRow sale{};
            sale.Type = RowType::Department, sale.Item = sale.Quantity = 1, sale.Amount = 1200, sale.Course = 2;
            InsertRows(till.Records().Bill, waiter.Bill().RowCount, {&sale, 1});
        });
        till.TouchKey(Command::Done);

        HxuOrder order = lea.Open(5);
        Handheld::Add(order, RowType::Item, Cappuccino);
        EXPECT_EQ(lea.Order(order), 0);
        order = lea.Open(5);
        for (HxuOrderRow& row : order.Row) row.Quantity = row.Index == Steak ? 0 : +row.Quantity;
        EXPECT_EQ(lea.Order(order), -1) << "she may not void";
        EXPECT_EQ(lea.Ask(Leave, 5), 0);
        EXPECT_EQ(TotalOf(till, 5), 3 * 1940 + 1200 + 420);
    });
}

TEST(Handheld, ThatOfAClientOrdersAndPaysOnTheServer) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        while (hugo.Ask(TableRequest, 5) == 76) {
        } // it is at the kitchen's printer
        HxuOrder order = hugo.Open(5);
        order.Row[0].Quantity = 2;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(hugo.Order(order, CloseBill), 0);
    });
    shop.Server.Do([](Till& till) {
        EXPECT_EQ(TotalOf(till, 5), 2 * 1940);
        Books_Of(till).ExpectTotals({1940});
    });
}

} // namespace
