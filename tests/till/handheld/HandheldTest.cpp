// A waiter serves a table from a handheld.
#include "till/Handheld.h"
#include "bill/stock/StockControl.h"
#include "data/bill/Courses.h"
#include "data/items/Composition.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Currencies.h"
#include "data/records/Devices.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "till/DeadlyDisk.h"
#include "till/PaperEnds.h"

#include "Eventually.h"
#include "FakeDevice.h"
#include "MealVouchers.h"
#include "bill/ChronoFiles.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "customers/staff/Attendance.h"
#include "data/bill/Rows.h"
#include "data/records/Cooks.h"
#include "data/records/Reservations.h"
#include "data/system/Alarms.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/store/DocumentStore.h"
#include "gui/screen/StatusBar.h"
#include "handheld/download/ItemList.h"
#include "journal/reader/Lookup.h"
#include "link/ServerLink.h"
#include "link/protocol/BillCommands.h"
#include "platform/Clock.h"
#include "print/devices/DevicePlugins.h"
#include "reports/Books.h"
#include "sale/bill/RowSelection.h"
#include "sale/table/TableState.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "till/link/LinkedTills.h"
#include "till/link/Staff.h"
#include "till/reports/Manager.h"
#include "zones/MenuSelectionZones.h"
#include "zones/OfferedRowZones.h"
#include "zones/SplitKeys.h"

#include <cstring>
#include <sys/mman.h>

namespace {

enum : uint16_t { Noisette = 103, Cappuccino = 105, Steak = 801, RibSteak = 803, Combo = 851, Cheese = 1004 };
constexpr uint16_t SetMenu = 852;
// Two kinds of numbers share this list: Plus is no record but stands where other rows have their
// count, and tells that the sauce is added. LargePortion is the modifier 7 that other tests write
// as a bare number; it adds 3.00.
enum : uint16_t { PepperSauce = 1, Rare = 2, Grammes = 5, Plus = 1, LargePortion = 7 };
enum : uint16_t { BillList = 0x2083, Leave = 0x2084 };
enum : uint16_t { NextCourse = 0x2008, PreBillText = 0x200D, WaiterCode = 0x2086 };

// The standard order of these tests. Rows that change a dish follow it directly, so Row[0] is the
// steaks and the sauce, the cooking and the note come after. A steak is 17.90 and the sauce 1.50,
// so the three make 3 * 1940 = 5820. The Info row's 0 is the place of its text in Notes, which is
// why the note must be the first one added.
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

// Reads the stored bill, not what a terminal or the screen holds, so an order has to be written
// before it counts here. Tests rely on 0 for a table without a bill; Staff::TotalOf tells the two
// apart and gives -1 for none.
int32_t TotalOf(Till& till, uint16_t table) {
    TrackHeader bill;
    till.Do([&] { Track_LoadHeader(0, table, bill); });
    return bill.RunningTotal;
}

TEST(Handheld, ItLoadsTheMenuAndLaterWhatHasChanged) {
    // 0x2189 is the well-known check value of this CRC for the nine digits; first(9) makes sure
    // that nothing behind them is counted.
    EXPECT_EQ(HxuFrame_Crc16(BytesOf("123456789").first(9)), 0x2189);
    TillFolder().Run([](Till& till) {
        Handheld terminal(Handheld::Listen(till), 1, 1);
        TerminalItem steak{};
        std::vector<TerminalListEntry> entries;
        const auto blocks = terminal.Download(HXU_CMD_DOWNLOAD);
        // The first byte of a block tells its kind: 0 for items and 10 for list entries, and the
        // records follow one another without gaps. An item's number is in its bytes 1 and 2, low
        // byte first: 0x21 and 0x03 make 33 + 768 = 801, the steak. Only the first match is kept,
        // since Number is no longer 0 after that.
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
        // The item doesn't hold its choices; Lists[0] is an index into the entries that were
        // collected from the blocks of kind 10, so the position of the entries across blocks must
        // be kept.
        EXPECT_EQ(+entries.at(steak.Lists[0]).Item, Rare);

        // Right after a full download there is nothing to tell, and no block comes at all. Then
        // one record is deleted, and a single block tells it: the letter D, the table 6, and the
        // record's number 4 with its low byte first.
        EXPECT_TRUE(terminal.Download(HXU_CMD_FAST_DOWNLOAD).empty());
        till.Do([] { CCookCursor().Delete(4); });
        const auto changes = terminal.Download(HXU_CMD_FAST_DOWNLOAD);
        ASSERT_EQ(changes.size(), 1u);
        EXPECT_EQ(Buffer(changes[0].Payload.begin(), changes[0].Payload.begin() + 6), (Buffer{'D', 6, 4, 0, 'U', 6}));

        // It has come and gone, but the terminal has loaded it meanwhile.
        till.Do([] {
            CCookCursor cooking;
            std::strcpy(cooking.Record.Text, "Tartare");
            EXPECT_TRUE(cooking.Write(20));
        });
        terminal.Download(HXU_CMD_DOWNLOAD);
        till.Do([] { CCookCursor().Delete(20); });
        const Buffer later = terminal.Download(HXU_CMD_FAST_DOWNLOAD).at(0).Payload;
        // Both deletions are told. That of record 4 was not dropped by the second full download,
        // and record 20 is named although the till had it neither before nor after; the terminal,
        // which loaded it in between, would otherwise keep it.
        EXPECT_EQ(Buffer(later.begin(), later.begin() + 8), (Buffer{'D', 6, 4, 0, 'D', 6, 20, 0}));
    });
}

TEST(Handheld, TheSerialAccessPointGetsTheTablesUnasked) {
    TillFolder().Run([](Till& till) {
        std::atomic<bool> hasAll = false;
        // Plays the access point: bytes pile up in arrived until the header and the Length it
        // announces are complete, and an empty reply means that more is awaited. With less than a
        // header the copied part may hold any Length, but the size check fails all the same. Each
        // whole frame is cleared and acknowledged, so that the till sends the next one.
        FakeDevice accessPoint(true, [&](std::string& arrived) {
            HxuFrameHeader head{}, answer{};
            arrived.copy(reinterpret_cast<char*>(&head), sizeof head);
            if (arrived.size() < sizeof head + head.Length) return std::string();
            arrived.clear();
            // A records frame with parameter 0 is taken as the end of the transfer. The flag is
            // atomic because the device answers on a thread of its own while the test waits for
            // it.
            if (head.Command == HXU_CMD_RECORDS && head.Parameter == 0) hasAll = true;
            answer.Command = HXU_CMD_ACK;
            const Buffer frame = HxuFrame_Make(answer, {});
            return std::string(frame.begin(), frame.end());
        });
        till.Do([] {
            SetupRecord setup = ::Setup();
            setup.HandheldTerminals = 1;
            Setup_Use(setup);
            Handhelds_Start(0, 0);
        });
        EXPECT_TRUE(Eventually([&] { return hasAll.load(); }));
        till.Do(Handhelds_Stop);
        // Unplug returns what has arrived since the start, though the callback has cleared its own
        // buffer after each frame.
        EXPECT_NE(accessPoint.Unplug().find("Steak frites"), std::string::npos);
    });
}

TEST(Handheld, TheCookReadsWhatAGuestSaysOfADishThatIsOrderedAlready) {
    TillFolder().Run([](Till& till) {
        Handheld terminal(Handheld::Listen(till), 1, 1);
        // Ordered sends the dish and opens the table again, so the order that comes back replaces
        // what is there. This matters for the count of sheets below: this first order gives sheet
        // 0, and each of the three changes gives two more.
        HxuOrder order = terminal.Ordered(5, RowType::Item, RibSteak);
        Handheld::Add(order, RowType::Info, 0);
        std::strcpy(order.Notes[order.NoteCount++].Text, "No nuts");
        EXPECT_EQ(terminal.Order(order), 0);
        terminal.AwaitFree(5);
        order = terminal.Open(5);
        Handheld::Add(order, RowType::ItemSurcharge, LargePortion);
        EXPECT_EQ(terminal.Order(order), 0);
        terminal.AwaitFree(5);
        order = terminal.Open(5);
        // The large portion goes and the sauce comes in the same order, so the kitchen hears of
        // both at once.
        for (HxuOrderRow& row : order.Row)
            if (row.Type == RowType::ItemSurcharge) row.Quantity = 0;
        Handheld::Add(order, RowType::Addition, PepperSauce, Plus);
        EXPECT_EQ(terminal.Order(order), 0);
        terminal.AwaitFree(5);
        const std::vector<std::string> orders = Books_Of(till).Kitchen;
        // 1 + 3 * 2 = 7. Sheets 1, 3 and 5 tell the cook to leave what he had, sheets 2, 4 and 6
        // what he shall make instead. Sheet 5 must describe the dish as it was, with the large
        // portion and without the sauce, and sheet 6 as it is now.
        ASSERT_EQ(orders.size(), 7u); // he is told to leave the one before
        EXPECT_NE(orders[2].find("No nuts"), std::string::npos) << orders[2];
        for (const int with : {4, 5}) EXPECT_NE(orders[with].find("Grande faim"), std::string::npos) << orders[with];
        EXPECT_NE(orders[6].find("No nuts"), std::string::npos) << orders[6];
        EXPECT_EQ(orders[6].find("Grande faim"), std::string::npos) << orders[6];
        EXPECT_EQ(orders[5].find("poivre"), std::string::npos) << "he is told to leave what he never made";
        EXPECT_NE(orders[6].find("poivre"), std::string::npos) << orders[6];
    });
}

TEST(Handheld, ATableIsOrderedChangedMovedAndPaidInTwoGoes) {
    TillFolder().Run([](Till& till) {
        const uint16_t port = Handheld::Listen(till);
        Handheld hugo(port, 1, 2), camille(port, 2, 1);
        // 69 is the answer for a table that this terminal may have. From then on the table is held
        // for it, and another waiter's terminal gets 76.
        EXPECT_EQ(hugo.Ask(TableRequest, 5), 69);
        EXPECT_EQ(camille.Ask(TableRequest, 5), 76);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        // The last argument marks the order as a repeat of the one before. It is answered with
        // success again, but the total stays at three steaks.
        EXPECT_EQ(hugo.Order(SteaksFor(5), HXU_CMD_ORDER, true), 0);
        EXPECT_EQ(TotalOf(till, 5), 3 * 1940);

        HxuOrder order = hugo.Open(5);
        order.Row[0].Quantity = 2;
        // An order is taken as a whole or not at all: the unknown item makes the till refuse also
        // the change from three steaks to two. When the same row is turned into a cappuccino, both
        // are entered, 2 * 1940 + 420 = 4300.
        Handheld::Add(order, RowType::Item, 999);
        EXPECT_EQ(hugo.Order(order), -1) << "there is no such item";
        order.Row[order.RowCount - 1].Index = Cappuccino;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 2 * 1940 + 420);

        // Prepared before the move, this order would empty table 5. Once its guests sit at 7 there
        // is nothing to take from, so it must fail and leave their bill as it is.
        order = hugo.Open(5);
        for (HxuOrderRow& row : order.Row) row.Quantity = 0;
        EXPECT_EQ(hugo.Move(5, 7), 0);
        EXPECT_EQ(hugo.Order(order), -1) << "nothing is taken back where nobody sits";
        hugo.Ask(BillList, 2);
        // One open bill takes 12 bytes in this list; the table's number comes first, and the sum
        // that is due begins at byte 6, where another test reads it.
        ASSERT_EQ(hugo.Last.Payload.size(), 12u);
        EXPECT_EQ(hugo.Last.Payload[0], 7);

        till.Do([] { // a server had numbered its pre-bill before this till was alone
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 7, bill));
            bill.CloseStamp = 12;
            EXPECT_TRUE(Track_Save(0, 7, bill));
        });
        order = hugo.Open(7);
        // With CloseBill the quantities tell what stays at the table, and the difference is paid.
        // One of two steaks is left out here, so 1940 is paid and 1940 + 420 stays. The repeat in
        // between must not take a second one off.
        for (HxuOrderRow& row : order.Row) row.Quantity -= row.Index == Steak;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(hugo.Order(order, CloseBill), 0);
        EXPECT_EQ(hugo.Order(order, CloseBill, true), 0);
        EXPECT_EQ(TotalOf(till, 7), 1940 + 420);

        // Quantities of 0 mean that nothing stays, so the rest is paid. A practice document is
        // refused for a true bill; with the true receipt the same order passes, and a second time
        // it is refused, since nothing is left to pay.
        order = camille.Open(7);
        for (HxuOrderRow& row : order.Row) row.Quantity = 0;
        Handheld::Add(order, RowType::Document, Serving::PracticeReceipt);
        EXPECT_EQ(camille.Order(order, CloseBill), -1) << "these guests are no practice";
        order.Row[order.RowCount - 1].Index = Serving::Receipt;
        EXPECT_EQ(camille.Order(order, CloseBill), 0);
        EXPECT_EQ(camille.Order(order, CloseBill), -1) << "it is paid";
        // Two receipts were given, the first of a new shop having number 1. The refused and the
        // repeated payments have used none, and neither has the 12 that was written into the open
        // bill.
        till.Do([] { EXPECT_EQ(DocCounters_Get(Serving::Receipt), 3u); });
        const Books books = Books_Of(till);
        books.ExpectTotals({1940, 2360});
        ASSERT_GE(books.Kitchen.size(), 2u) << "the order, and what was taken back";
        for (const char* text : {"Steak frites", "Saignant", "No hurry"})
            EXPECT_NE(books.Kitchen[0].find(text), std::string::npos);
    });
}

TEST(Handheld, WhatTheTillRefusesItRefusesToo) {
    TillFolder().Run([](Till& till) {
        // Three numbers that a terminal must not order for. 1 << 12 | 5 is 4101, a part of table
        // 5; the second is a waiting sale, and 21 below lies just outside the range 1 to 20 that
        // is set up next.
        constexpr uint16_t partOfTable5 = 1 << 12 | 5, waitingSaleOfCamille = 65001, SoldOutToday = 701;
        const uint16_t port = Handheld::Listen(till);
        Handheld camille(port, 1, 1), hugo(port, 2, 2);
        till.Do([] {
            CTrackSetupCursor tables;
            tables.Read(1);
            tables.Record.PriceListByRange = 1;
            tables.Record.TableRanges[0] = {1, 20};
            EXPECT_TRUE(tables.Write());
        });
        till.Do([] {
            CPluCursor soup;
            EXPECT_TRUE(soup.Read(SoldOutToday));
            soup.Record.Disabled = 1;
            EXPECT_TRUE(soup.Write());
        });
        // The order fails with 83 because of the one item that is switched off. With a quantity of
        // 0 the same row is passed over, so the steaks of that order are entered.
        HxuOrder gone = SteaksFor(19);
        Handheld::Add(gone, RowType::Item, SoldOutToday);
        EXPECT_EQ(camille.Order(gone), 83) << "which its list still has";
        gone.Row[gone.RowCount - 1].Quantity = 0;
        EXPECT_EQ(camille.Order(gone), 0) << "without it";
        for (const uint16_t table : {partOfTable5, waitingSaleOfCamille, uint16_t{21}})
            EXPECT_EQ(camille.Order(SteaksFor(table)), 76) << table;
        EXPECT_EQ(camille.Order(SteaksFor(20)), 0);
        EXPECT_EQ(camille.Move(20, 21), 102);

        const auto change = [&](auto set) {
            // Changes the record of waiter 2 on the till's thread. The rights are set one after
            // the other and are not taken back, so each check below also runs under those before
            // it: locked on the bill, then learning, then disabled.
            till.Do([&] {
                CWaiterCursor waiter;
                waiter.Read(2);
                set(waiter.Record);
                EXPECT_TRUE(waiter.Write());
            });
        };
        HxuOrder told = SteaksFor(7);
        Handheld::Add(told, RowType::Document, Serving::PreBill);
        EXPECT_EQ(hugo.Order(told), 0);
        EXPECT_EQ(hugo.Order(SteaksFor(8)), 0);
        change([](WaiterRecord& waiter) { waiter.LockedOnBill = 1; });
        EXPECT_EQ(hugo.Move(8, 7), 101) << "whose guests have read what they owe";

        change([](WaiterRecord& learns) { learns.Training = 1; });
        EXPECT_EQ(hugo.Order(SteaksFor(6)), 0);
        // While the waiter learns, a true receipt is refused for his table, and the practice one
        // closes it. Compare the test above, where a practice receipt is refused for a true bill.
        EXPECT_EQ(hugo.Pay(6), -1) << "with a number of the true receipts";
        HxuOrder practice = hugo.Open(6);
        for (HxuOrderRow& row : practice.Row) row.Quantity = 0;
        Handheld::Add(practice, RowType::Document, Serving::PracticeReceipt);
        EXPECT_EQ(hugo.Order(practice, CloseBill), 0);
        change([](WaiterRecord& left) { left.Disabled = 1; });
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 76);

        // While this fault is set, the order is neither entered nor answered. Twenty empty jobs
        // give the till time to do so wrongly; without them the total of 0 could be read too early
        // and prove nothing. When the fault is gone, the answer to the same order arrives.
        till.Do([] { SystemData_SetStateAndSave(FiscalFault::GrandTotals); });
        HxuOrder order = SteaksFor(5);
        camille.Shout(order);
        for (int turn = 0; turn < 20; ++turn) till.Do([] {});
        EXPECT_EQ(TotalOf(till, 5), 0);
        till.Do([] { SystemData_SetStateAndSave(FiscalFault::None); });
        EXPECT_EQ(camille.Receive().Head.Command, HXU_CMD_ACK);
    });
}

TEST(Handheld, WhatATableHasOnAnAccountIsOwedOnlyWithItsDocument) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("7");
        waiter.Sell("Coffee", "Cappuccino");
        // Puts 2.00 of the 4.20 on an account at the till. A terminal's plain payment must then be
        // refused, and the whole bill has to be still there afterwards.
        waiter.Type("200");
        waiter.Post(Command::Payment, PaymentAccount);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 1).Pay(7), -1);
        EXPECT_EQ(TotalOf(till, 7), 420);
    });
}

TEST(Handheld, LowersNoPriceBelowWhatWasTakenOffTheBill) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::Subtotal);
        waiter.Type("300");
        waiter.Post(Command::FixedDiscount);
        till.TouchKey(Command::Done);
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order = camille.Open(5);
        // Of the 4.20 a discount of 3.00 has been taken, and 1.20 is due. At a price of 1.00 the
        // bill would fall to -2.00, so the change is refused, and the payment that follows takes
        // the 1.20.
        order.Row[0].Amount = 100;
        EXPECT_EQ(camille.Order(order), -1);
        EXPECT_EQ(camille.Pay(5), 0);
        Books_Of(till).ExpectTotals({120});
    });
}

TEST(Handheld, ADrinkAfterThePreBillIsOnItsGuestsDrinkCard) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Post(Command::Item, Serving::DrinkCard);
        till.TouchKey(Command::Document, Serving::PreBill);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Cappuccino);
        Handheld camille(Handheld::Listen(till), 1, 1);
        EXPECT_EQ(camille.Order(order), 0);
        // The card costs 20.00 and covers the cappuccino, so the total doesn't grow although the
        // order came after the pre-bill.
        EXPECT_EQ(TotalOf(till, 5), 2000);
        camille.AwaitFree(5);
        order = camille.Open(5);
        // Gives the card away and keeps the drink. Nothing covers the drink now, so it costs its
        // 4.20 again. The guests had read 20.00, and the report tells the difference, 2000 - 420 =
        // 1580, without counting a piece.
        for (HxuOrderRow& row : order.Row) row.SecondTotal = row.Index == Serving::DrinkCard;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(camille.Pay(5), 0);
        Books_Of(till).ExpectTotals({420});
        till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "0 x 1580") << "they had read 20.00"; });
    });
}

TEST(Handheld, GuestsWhoPayEqualPartsAllPay) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        Serving waiter(till);
        waiter.OpenTable("5");
        // Divides the bill of 5820 among three guests, 1940 each. The first one pays at the till,
        // and the waiter leaves the table with two parts still open. A terminal that then paid for
        // the whole table would take no notice of the parts, so it is refused.
        waiter.Type("3");
        till.TouchKey(Command::Store);
        till.TouchText("Receipt");
        till.TouchButton(1); // back
        EXPECT_EQ(hugo.Pay(5), -1);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), static_cast<int>(HxuStatus::Held)) << "a till has its guests";
        hugo.Ask(BillList, 2);
        int32_t due = 0;
        // The due sum is copied out because it starts at byte 6 of the payload, where an int32_t
        // is not aligned. Two of three parts are open, 3880.
        std::memcpy(&due, &hugo.Last.Payload.at(6), sizeof due);
        EXPECT_EQ(due, 2 * 1940);
        EXPECT_EQ(hugo.Ask(Leave, 5), 0);
        waiter.OpenTable("5");
        for (int guest = 2; guest <= 3; guest++) till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({1940, 1940, 1940});
    });
}

TEST(Handheld, AnotherBottleCostsAWholeOneThoughTheFirstIsShared) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t bottle = 507;
        // 3400 / 3 is 1133 when the rest is dropped, and this is what the first guest pays. 2267
        // stays on the bill, which is less than a bottle.
        constexpr int32_t price = 3400, third = 1133;
        till.Do([] {
            CPluCursor item;
            ASSERT_TRUE(item.Read(bottle));
            item.Record.ShareOnBill = 1;
            ASSERT_TRUE(item.Write());
        });
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, bottle);
        EXPECT_EQ(camille.Order(order), 0);
        camille.AwaitFree(5);
        camille.Ask(Leave, 5);

        Serving waiter(till);
        waiter.OpenTable("5");
        till.TouchKey(Command::Store);
        waiter.TouchLine(0);
        waiter.Type("3");
        till.TouchButton(SplitKeys::Portions);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        till.TouchButton(SplitKeys::Leave);
        SignOff(till);
        EXPECT_EQ(TotalOf(till, 5), price - third);

        order = camille.Open(5);
        // The terminal shows the shared bottle as one line, and its quantity goes up by one. The
        // new bottle has to cost its full 3400, so the total becomes 2267 + 3400 = 5667, and not
        // twice what is left of the first.
        order.Row[0].Quantity++;
        EXPECT_EQ(camille.Order(order), 0);
        camille.AwaitFree(5);
        EXPECT_EQ(TotalOf(till, 5), price - third + price);
    });
}

TEST(Handheld, OneMoreFishForSeveralCostsThePriceOfTheDayToo) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t fish = 808;
        constexpr int32_t price = 5120;
        till.Do([] {
            CPluCursor item;
            ASSERT_TRUE(item.Read(fish));
            item.Record.Weight = item.Record.ShareOnBill = 1;
            ASSERT_TRUE(item.Write());
        });
        Serving waiter(till);
        // 80.00 a kilo is typed as the price of the day, and 640 grammes make 51.20. The item's
        // own record does not hold this price, so one more of it can only be priced by what is on
        // the bill.
        waiter.Type("8000");
        till.TouchKey(Command::Price);
        waiter.Post(Command::Item, fish);
        waiter.Type("640");
        till.TouchKey(Command::Modifier, Grammes);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({price});
        // Brings the paid receipt back as an open bill on table 5, which the terminal then
        // changes.
        waiter.Reopen("51,20", "5");
        SignOff(till);

        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order = camille.Open(5);
        order.Row[0].Quantity++;
        EXPECT_EQ(camille.Order(order), 0);
        camille.AwaitFree(5);
        EXPECT_EQ(TotalOf(till, 5), 2 * price);
    });
}

TEST(Handheld, OneThatIsLostInTheMiddleOfAnOrderHoldsUpNobody) {
    TillFolder().Run([](Till& till) {
        const uint16_t port = Handheld::Listen(till);
        // Builds a whole order frame with a payload of 500 bytes and sends only its first 300. The
        // connection stays open, since the stream lives until the end of the test, so the till
        // can't learn from its closing that nothing more will come.
        HxuFrameHeader head{};
        std::ranges::copy_n("099", 3, head.Version);
        head.Kind = 'C';
        head.Command = HXU_CMD_ORDER;
        const Buffer order = HxuFrame_Make(head, Buffer(500));
        TcpStream lost = TcpStream::Connect("127.0.0.1", port, 5000);
        lost.Write(Bytes(order).first(300));
        EXPECT_TRUE(lost.Flush(5000));
        Handheld hugo(port, 2, 2);
        const auto since = std::chrono::steady_clock::now();
        // Five questions in under three seconds show that the till doesn't wait for the missing
        // 200 bytes before it serves somebody else.
        for (int asked = 0; asked < 5; asked++) EXPECT_EQ(hugo.Ask(TableRequest, 5), 69);
        EXPECT_LT(std::chrono::steady_clock::now() - since, std::chrono::seconds(3));
    });
}

TEST(Handheld, WhatItCannotSeeStaysAndATableInUseIsLeftAlone) {
    TillFolder().Run([](Till& till) {
        Handheld lea(Handheld::Listen(till), 1, 3);
        EXPECT_EQ(lea.Order(SteaksFor(5)), 0);
        HxuOrder order = lea.Open(5);
        EXPECT_EQ(lea.Ask(Leave, 5), 0);
        // Sent after the table was left, the order asks for nothing to stay and claims to replace
        // no earlier bill. For waiter 3, who may not void, it must change nothing.
        order.Replaces = 0;
        for (HxuOrderRow& row : order.Row) row.Quantity = 0;
        EXPECT_EQ(lea.Order(order), -1) << "she may not void, and the table is free for others";
        Serving waiter(till);
        waiter.OpenTable("5");
        EXPECT_EQ(lea.Order(SteaksFor(5)), 76);
        till.Do([&] {
            // Puts a sale of a department for 12.00 directly into the open bill. A terminal has no
            // row for it, so an order that replaces the bill can't mention it; the till has to
            // keep it by itself.
            TrackRow sale{};
            sale.Type = RowType::Department, sale.Item = sale.Quantity = 1, sale.Amount = 1200, sale.Course = 2;
            InsertRows(till.Records().Bill, waiter.Bill().RowCount, {&sale, 1});
        });
        till.TouchKey(Command::Done);

        order = lea.Open(5);
        Handheld::Add(order, RowType::Item, Cappuccino);
        EXPECT_EQ(lea.Order(order), 0);
        order = lea.Open(5);
        for (HxuOrderRow& row : order.Row) row.Quantity = row.Index == Steak ? 0 : +row.Quantity;
        EXPECT_EQ(lea.Order(order), -1) << "she may not void";
        order = lea.Open(5);
        order.Row[0].SecondTotal = 1;
        EXPECT_EQ(lea.Order(order), -1) << "nor give away";
        EXPECT_EQ(lea.Ask(Leave, 5), 0);
        // 5820 + 1200 + 420 = 7440. The cappuccino was added, the department sale has survived the
        // replacement, and the two refused orders have left no trace.
        EXPECT_EQ(TotalOf(till, 5), 3 * 1940 + 1200 + 420);

        // With guests at 5, the till is asked to go to 6 and wants to know whether they move.
        // Table 6 is held while the question waits, so the terminal gets 76. Afterwards the table
        // that nobody uses is free: 6 if they stayed, 5 if they moved.
        for (const bool moves : {false, true}) {
            waiter.OpenTable("5");
            waiter.OpenTable("6"); // which is asked
            EXPECT_EQ(lea.Ask(TableRequest, 6), 76);
            till.Answer(moves);
            if (!moves) till.Answer(true); // he has to leave the first one before
            till.TouchKey(Command::Done);
            EXPECT_EQ(lea.Ask(TableRequest, moves ? 5 : 6), 69);
            EXPECT_EQ(lea.Ask(Leave, moves ? 5 : 6), 0);
        }
    });
}

TEST(Handheld, ThatOfAClientOrdersAndPaysOnTheServer) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        hugo.AwaitFree(5);
        HxuOrder order = hugo.Open(5);
        order.Row[0].Quantity = 2;
        // Two orders are made from one: shown prints the pre-bill and also reports what the waiter
        // had taken back on his terminal, two pieces for 8.40; order then pays one of three
        // steaks. The copy must be made before the document is added, or the payment would have
        // two documents.
        HxuOrder shown = order;
        shown.VoidedQuantity = 2, shown.VoidedAmount = 840;
        Handheld::Add(shown, RowType::Document, Serving::PreBill);
        EXPECT_EQ(hugo.Order(shown, CloseBill), 0);
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(hugo.Order(order, CloseBill), 0);
    });
    shop.Server.Do([](Till& till) {
        EXPECT_EQ(TotalOf(till, 5), 2 * 1940);
        Books_Of(till).ExpectTotals({1940});
        till.Do([] { EXPECT_EQ(+JournalList_Fill(Journal::Main, 1).at(0).Bill.CloseStamp, 1u); });
    });
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 2, 2);
        HxuOrder order = hugo.Open(5);
        for (HxuOrderRow& row : order.Row) row.Quantity = 0;
        // Takes the two remaining steaks back after the pre-bill was read. The server's report
        // must keep this 2 * 1940 = 3880 apart from the 8.40, and the repeat must not count it
        // twice.
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(hugo.Order(order, HXU_CMD_ORDER, true), 0);
    });
    shop.Server.Do([](Till& till) {
        till.Do([] {
            EXPECT_TRUE(TrackIndex_CollectKinds(AllKinds).empty()) << "all was taken back";
            EXPECT_EQ(Counted(StatOf(2, WaiterItem::QuickErased)), "2 x 840") << "and before the pre-bill";
            EXPECT_EQ(Counted(StatOf(2, WaiterItem::VoidedAfterNote)), "2 x 3880") << "and after it";
        });
    });
}

// The values of BonusTicket, which decide what a voucher's rest becomes: something that lowers a
// later bill, or something that pays.
enum ChangeSlip : uint8_t { AsDiscount = 1, AsPayment = 2 };

void GiveChangeAsASlip(Till& till) {
    till.Do([] { SetupEdit()->BonusTicket = AsPayment; });
}

// The voucher is worth 0.80 more than the coffee. The order, its payment and its receipt travel in
// a single message, and waiter 2 sends it from terminal 1.
int SellForAVoucher(Till& till) { // 4.20 for one of 5.00
    HxuOrder order{};
    order.Number = 5;
    Handheld::Add(order, RowType::Item, Cappuccino);
    Handheld::Add(order, RowType::Payment, PaymentCoupon).Amount = 500;
    Handheld::Add(order, RowType::Document, Serving::Receipt);
    return Handheld(Handheld::Listen(till), 1, 2).Order(order);
}

TEST(Handheld, ThatOfAClientGivesNoMoneyBackForAVoucher) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do(GiveChangeAsASlip);
    shop.Client.Do([](Till& till) {
        EXPECT_EQ(SellForAVoucher(till), 0);
        // The books of the client are read only after this job, so that the receipt with its slip
        // has been printed.
        till.Do([] {}); // it has waited for the server
        EXPECT_NE(Books_Of(till).Receipts.back().find("EUR 0,80"), std::string::npos) << "the rest as a slip";
    });
    shop.Server.Do([](Till& till) {
        while (TotalOf(till, 5)) continue;
        const Books books = Books_Of(till);
        // The sale is signed with the 4.20 of the coffee, while 5.00 were paid; the 0.80 between
        // them left as a slip, not as cash.
        EXPECT_EQ(books.Signed, std::vector{420});
        EXPECT_EQ(books.Paid, 500) << "less the change";
    });
}

TEST(Handheld, ASlipThatLowersTheNextBillIsSoldWithThisOne) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->BonusTicket = AsDiscount; });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        // Scans a voucher of 10.00 for a coffee of 4.20. As the rest of 5.80 becomes a slip that
        // lowers the next bill, it is sold like goods, and the receipt totals 420 + 580 = 1000.
        till.Type("$" + VoucherCode(1, 1000, 1) + "\r");
        waiter.Post(Command::Done);
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 1).Pay(5), 0);
        Books_Of(till).ExpectTotals({1000});
    });
}

// Nobody stands at the till: whoever comes to the table next hears of it.
TEST(Handheld, AChangeSlipThatFindsNoPaperIsTold) {
    TillFolder().Run([](Till& till) {
        GiveChangeAsASlip(till);
        const PaperEnds withTheReceipt;
        // The terminal's order succeeds although the slip finds no paper. That is told on the
        // till's screen instead, and the signed amount stays that of the coffee.
        EXPECT_EQ(SellForAVoucher(till), 0);
        EXPECT_TRUE(Eventually([&] { return till.Shows("Bonus Ticket 0,80"); }));
        EXPECT_EQ(Books_Of(till).Signed, std::vector{420});
    });
}

void WaitForLink(Till& till) {
    // Directly after a cut the link may still look alive, so a second passes before it is asked
    // for. Then the question is repeated until the link is back; nothing limits this loop.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    for (bool isLinked = false; !isLinked;) till.Do([&] { isLinked = Server().IsConnected(); });
}

// The server has the order, or the money, when the link breaks; the terminal hears nothing, and asks again.
TEST(Handheld, ThatOfAClientOrdersAndPaysOnceThoughTheAnswerIsLost) {
    LinkedTills shop;
    shop.CutAtAnswerTo(Net::SaveBill::Code);
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        // Shout sends without waiting for the answer, which the cut will swallow. Once the link is
        // back, the marked repeat has to be answered with 0 while the server, which had saved the
        // bill already, enters nothing more.
        hugo.Shout(SteaksFor(5));
        WaitForLink(till);
        EXPECT_EQ(hugo.Order(SteaksFor(5), HXU_CMD_ORDER, true), 0);
        hugo.AwaitFree(5);
        hugo.Ask(Leave, 5);
    });
    EXPECT_TRUE(shop.WasCut());
    shop.Server.Do([](Till& till) { EXPECT_EQ(TotalOf(till, 5), 3 * 1940); });
    // The same for money. The cut is armed for the message that closes a bill, so the server has
    // booked the payment when the client loses the link. The books of both and the cash in the
    // client's drawer must each hold 5820 once.
    shop.CutAtAnswerTo(Net::RouteClosed::Code);
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 2, 2);
        HxuOrder order = hugo.Open(5);
        for (HxuOrderRow& row : order.Row) row.Quantity = 0;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        hugo.Shout(order, CloseBill);
        WaitForLink(till);
        EXPECT_EQ(hugo.Order(order, CloseBill, true), 0);
    });
    EXPECT_TRUE(shop.WasCut());
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({3 * 1940}); });
    shop.Client.Do([](Till& till) {
        EXPECT_EQ(Books_Of(till).Paid, 3 * 1940);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 3 * 1940); });
    });
}

TEST(Handheld, ThatOfAClientHearsThatItsGuestsHaveMovedThoughTheAnswerIsLost) {
    LinkedTills shop;
    shop.CutAtAnswerTo(Net::TransferBill::Code);
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        hugo.AwaitFree(5);
        hugo.Ask(Leave, 5);
        // Makes the move by hand because the terminal must not wait for its answer. The payload
        // names the table twice two bytes wide, low byte first: from 5 to 7. The waiter also
        // stands in the top byte of the parameter, 5 | 2 << 24 = 0x02000005.
        constexpr uint8_t kind = 0, waiter = 2, move[] = {kind, waiter, 0, 5, 0, 7, 0};
        hugo.Send(MoveBill, 5 | waiter << 24, move);
        WaitForLink(till);
        // The guests sit at 7 by now, so table 5 has nobody to move. The till must recognise its
        // own earlier move and report success, and not refuse an empty table.
        EXPECT_EQ(hugo.Move(5, 7), 0);
    });
    EXPECT_TRUE(shop.WasCut());
    shop.Server.Do([](Till& till) { EXPECT_EQ(TotalOf(till, 7), 3 * 1940); });
}

TEST(Handheld, ItsPaymentIsKnownThoughThePowerOfItsTillGoes) {
    // Shared memory, because the jobs run in the client's process and that process is killed in
    // between. It must be mapped before the tills are started, so that they inherit it; then the
    // order which the first client writes can be read by the second.
    void* const shared = mmap(nullptr, sizeof(HxuOrder), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto* const order = static_cast<HxuOrder*>(shared); // the terminal outlives its till
    LinkedTills shop;
    shop.CutAtAnswerTo(Net::RouteClosed::Code);
    shop.Client.Do([=](Till& till) {
        // One terminal orders and another pays, so the payment is the first message that terminal
        // 2 sends about this bill.
        const uint16_t port = Handheld::Listen(till);
        Handheld first(port, 1, 2), hugo(port, 2, 2);
        EXPECT_EQ(first.Order(SteaksFor(5)), 0);
        first.AwaitFree(5);
        first.Ask(Leave, 5);
        *order = hugo.Open(5);
        for (HxuOrderRow& row : order->Row) row.Quantity = 0;
        Handheld::Add(*order, RowType::Document, Serving::Receipt);
        hugo.Shout(*order, CloseBill);
        WaitForLink(till);
    });
    EXPECT_TRUE(shop.WasCut());
    shop.Client.Kill();
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    // The repeat comes from a new object in a new process and carries no mark. The till has to
    // know the payment by the sender and its contents, since its memory is gone; the server's
    // books must show 5820 once.
    shop.Client.Do([=](Till& till) { EXPECT_EQ(Handheld(Handheld::Listen(till), 2, 2).Order(*order, CloseBill), 0); });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({3 * 1940}); });
    munmap(shared, sizeof(HxuOrder));
}

// Has the receipts printed at till 1 by changing the printer that the receipt's own record names,
// whatever its number is.
void PrintReceiptsAtTheServer() {
    CDocumentCursor receipt;
    CPrinterCursor printer;
    ASSERT_TRUE(receipt.Read(Serving::Receipt) && printer.Read(receipt.Record.Printer));
    printer.Record.PosId = 1;
    ASSERT_TRUE(printer.Write());
}

TEST(Handheld, APaymentWhoseAnswerIsLostIsTakenThoughOthersSitThereByNow) {
    // Each till is a process with its own copy of these statics. The client's jobs fill and use
    // theirs; in the server and in the test itself they stay empty.
    static std::optional<Handheld> hugo; // they live in the client
    static HxuOrder order;
    for (const bool isPaidAtOnce : {false, true}) {
        LinkedTills shop;
        Staff::SignOn(shop.Server, Staff::Manager); // whose bills it can't open
        shop.Client.Do([=](Till& till) {
            if (isPaidAtOnce) till.Do(PrintReceiptsAtTheServer);
            hugo.emplace(Handheld::Listen(till), 1, 2);
            order = SteaksFor(5);
            // The first round pays an open bill, so the table is ordered and opened before, and
            // quantities of 0 leave nothing on it. The second round orders and pays in one
            // message, which the server handles under another code, so the cut is armed for that
            // one.
            if (!isPaidAtOnce) {
                EXPECT_EQ(hugo->Order(order), 0);
                hugo->AwaitFree(5);
                order = hugo->Open(5);
                for (HxuOrderRow& row : order.Row) row.Quantity = 0;
            }
            Handheld::Add(order, RowType::Document, Serving::Receipt);
        });
        const uint16_t command = isPaidAtOnce ? +HXU_CMD_ORDER : +CloseBill;
        shop.CutAtAnswerTo(isPaidAtOnce ? Net::OrderBill::Code : Net::RouteClosed::Code);
        shop.Client.Do([=](Till& till) {
            hugo->Shout(order, command);
            WaitForLink(till);
        });
        EXPECT_TRUE(shop.WasCut());
        // Waits until the payment has emptied the table, then seats other guests there with a
        // coffee. Only now does the terminal repeat its message: it must be told that all went
        // well, and the coffee of the new guests must neither be paid nor vanish.
        shop.Server.Until([] { return Staff::TotalOf(5) == -1; });
        Staff::Order(shop.Server, 5, "Noisette");
        shop.Server.Until([] { return Staff::TotalOf(5) == Staff::Noisette; });
        shop.Client.Do([=](Till&) { EXPECT_EQ(hugo->Order(order, command, true), 0); });
        shop.Server.Do([](Till& till) {
            Books_Of(till).ExpectTotals({3 * 1940});
            EXPECT_EQ(TotalOf(till, 5), Staff::Noisette);
        });
    }
}

TEST(Handheld, ATableThatAPowerCutKeepsFromItsReceiptShowsIt) {
    // The filter stops the frames that would let the client print, so the receipt is never made.
    // The server is then killed and started again, and its bill has to come back marked as not
    // printed, which the client sees in the header.
    LinkedTills shop([](LinkFrame& frame) { return frame.Head.Command != Net::PrintAtTerminal::Code; });
    shop.Client.Do([](Till& till) {
        HxuOrder order = SteaksFor(5);
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(order), 0);
    });
    shop.Server.Kill();
    shop.Server.Start();
    shop.Client.Until([] {
        TrackHeader bill;
        return Track_LoadHeader(0, 5, bill) && bill.PrintFailed;
    });
}

TEST(Handheld, WhatThatOfAClientTakesBackIsNotPaidThoughTheLinkBreaksAtAnyFrame) {
    LinkedTills shop;
    static std::optional<Handheld> hugo; // they live in the client
    static HxuOrder order;
    int frame = 0;
    // Each pass lets one more frame through before the cut: 0, 1, 2 and so on, each at a new table
    // so that no earlier pass can disturb it. The loop ends with the first pass that needs fewer
    // frames than allowed, so it adapts itself when the protocol grows longer.
    do {
        const auto table = static_cast<uint16_t>(frame + 1);
        shop.Client.Do([=](Till& till) {
            hugo.emplace(Handheld::Listen(till), table, 2);
            order = SteaksFor(table);
            Handheld::Add(order, RowType::Item, Cappuccino);
            EXPECT_EQ(hugo->Order(order), 0);
            hugo->AwaitFree(table);
            order = hugo->Open(table);
            // Leaves the cappuccino with its quantity of 1 and takes back the rest, as the
            // comparison gives 1 or 0. Wherever the link breaks, the server must end with 4.20 on
            // this table.
            for (HxuOrderRow& row : order.Row) row.Quantity = row.Index == Cappuccino;
        });
        shop.CutAfter(frame++);
        shop.Client.Do([](Till& till) {
            hugo->Shout(order);
            WaitForLink(till);
            EXPECT_EQ(hugo->Order(order, HXU_CMD_ORDER, true), 0);
        });
        shop.Server.Until([=] { return Staff::TotalOf(table) == Staff::Cappuccino; });
    } while (shop.WasCut() && !HasFailure());
    // Guards the test itself: if the first passes were not cut, the loop would end early and prove
    // little.
    EXPECT_GT(frame, 3);
}

TEST(Handheld, AGuestWhosePartTheServersPowerCutsShortPaysOnce) {
    static std::optional<Handheld> hugo; // they live in the client
    static HxuOrder order;
    static std::optional<DeadlyDisk> disk; // and this in the server
    LinkedTills shop;
    int paid = 0;
    // The step says at which write the server's disk gives up. At each of them the payment of one
    // cappuccino is cut short, and the repeat after the restart must complete it without booking
    // it twice.
    for (const int step : {3, 10, 12}) {
        shop.Client.Do([](Till& till) {
            hugo.emplace(Handheld::Listen(till), 1, 2);
            order = SteaksFor(5);
            Handheld::Add(order, RowType::Item, Cappuccino);
            EXPECT_EQ(hugo->Order(order), 0);
            hugo->AwaitFree(5);
            order = hugo->Open(5);
            for (HxuOrderRow& row : order.Row) row.Quantity = row.Index == Cappuccino ? 0 : +row.Quantity;
            Handheld::Add(order, RowType::Document, Serving::Receipt);
        });
        // The failing disk needs no clean-up, as it lives in the server's process and goes with
        // the kill.
        shop.Server.Do([=] { disk.emplace(step); });
        shop.Client.Do([] { hugo->Shout(order, CloseBill); });
        shop.Client.Until([] { return !Server().IsConnected(); });
        shop.Server.Kill();
        shop.Server.Start();
        Staff::WaitForLink(shop.Client);
        shop.Client.Do([](Till&) { EXPECT_EQ(hugo->Order(order, CloseBill, true), 0); });
        // paid adds up over the rounds, because the same shop goes on. The checks see 420, then
        // 420 + 5820 + 420 = 6660, then 12900.
        paid += 420;
        shop.Server.Do([=](Till& till) {
            EXPECT_EQ(Books_Of(till).Paid, paid) << "step " << step;
            EXPECT_EQ(TotalOf(till, 5), 3 * 1940);
        });
        shop.Client.Do([](Till&) { EXPECT_EQ(hugo->Pay(5), 0); });
        paid += 3 * 1940;
    }
}

TEST(Handheld, AnOrderThatIsPaidBeforeItsTerminalHearsOfItIsNotEnteredAgain) {
    LinkedTills shop;
    // Only sends; the answer is lost with the link, and nobody repeats it yet.
    const auto order = [](Till& till) { Handheld(Handheld::Listen(till), 1, 2).Shout(SteaksFor(5)); };
    shop.CutAtAnswerTo(Net::SaveBill::Code);
    shop.Client.Do([=](Till& till) {
        order(till);
        WaitForLink(till);
    });
    // The order has reached the server before the client is killed. The new client knows nothing
    // of it, and the guests pay at the server meanwhile, so there is no bill left to compare the
    // repeat with.
    shop.Server.Until([] { return Staff::TotalOf(5) == 3 * 1940; });
    shop.Client.Kill(); // and forgets it
    shop.Client.Start();
    Staff::SignOn(shop.Server, Staff::Manager);
    shop.Server.Do([](Till& till) {
        Staff::OpenTable(till, 5);
        Staff::Pay(till);
    });
    Staff::WaitForLink(shop.Client);
    // The same order from the same terminal, without the mark of a repeat. It has to be answered
    // with success and must not open the table anew, which the -1 below checks.
    shop.Client.Do([](Till& till) { EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(SteaksFor(5)), 0); });
    shop.Server.Do([](Till& till) {
        Books_Of(till).ExpectTotals({3 * 1940});
        EXPECT_EQ(Staff::TotalOf(5), -1);
    });
}

// Its battery was changed after its first order.
TEST(Handheld, ATerminalThatCountsItsOrdersAnewIsHeard) {
    const auto serve = [](Till& till) {
        const uint16_t port = Handheld::Listen(till);
        // Each Handheld object counts its orders from the start, like a terminal with a new
        // battery. In both rounds terminal 3 sends an identical order with an identical number;
        // since the first guests have paid in between, the second one is a new order.
        for (int guests = 0; guests < 2; guests++) {
            Handheld another(port, 3, 2);
            EXPECT_EQ(another.Ask(TableRequest, 4), 69);
            EXPECT_EQ(another.Order(SteaksFor(4)), 0);
            another.AwaitFree(4);
            EXPECT_EQ(another.Ask(Leave, 4), 0);
            // Only the first round's guests pay. In the second, guests is 1, the right side isn't
            // evaluated, and the bill stays for the check below.
            EXPECT_TRUE(guests || Handheld(port, 4, 2).Pay(4) == 0);
        }
        // Two objects with the number of terminal 1 follow each other, so two different orders
        // carry the same count, and both must be entered. The marked repeat for table 6 adds
        // nothing, and after one more restart of the count a Noisette still does: 5820 + 210 =
        // 6030.
        EXPECT_EQ(Handheld(port, 1, 2).Order(SteaksFor(5)), 0);
        Handheld hugo(port, 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(6)), 0);
        EXPECT_EQ(hugo.Order(SteaksFor(6), HXU_CMD_ORDER, true), 0);
        hugo.AwaitFree(6);
        Handheld anew(port, 1, 2);
        HxuOrder more = anew.Open(6);
        Handheld::Add(more, RowType::Item, Noisette);
        EXPECT_EQ(anew.Order(more), 0);
    };
    const auto check = [](Till& till) {
        for (const uint16_t table : {4, 5}) EXPECT_EQ(TotalOf(till, table), 3 * 1940);
        EXPECT_EQ(TotalOf(till, 6), 3 * 1940 + 210);
    };
    TillFolder().Run([&](Till& till) { serve(till), check(till); });
    LinkedTills shop;
    shop.Client.Do(serve);
    shop.Server.Do(check);
    shop.CutAtAnswerTo(Net::SaveBill::Code);
    shop.Client.Do([](Till& till) {
        const uint16_t port = Handheld::Listen(till);
        // The order for table 7 is saved, but its answer is lost. The next one, from a new object
        // with the same terminal number, is for table 8 and must not be taken for that lost one.
        Handheld(port, 2, 2).Shout(SteaksFor(7));
        WaitForLink(till);
        EXPECT_EQ(Handheld(port, 2, 2).Order(SteaksFor(8)), 0) << "its last one was never answered";
    });
    shop.Server.Do([](Till& till) {
        EXPECT_EQ(Handheld(Handheld::Listen(till), 2, 2).Order(SteaksFor(9)), 0) << "also at another till";
        for (const uint16_t table : {7, 8, 9}) EXPECT_EQ(TotalOf(till, table), 3 * 1940);
    });
}

// What the till tries before it takes an order is not told.
TEST(Handheld, TheHistoryOfATableTellsOnceWhatItDid) {
    using enum ChronoCode;
    // The events that may be told, each once. They come from five steps: ordering three dishes,
    // calling the course, giving the cappuccino away while the steak is repriced, giving the
    // Noisette away, and moving and paying. The check compares without regard to order.
    static constexpr std::pair<ChronoCode, uint16_t> all[] = {
        {RowAdded, Steak},    {RowAdded, Cappuccino},    {RowAdded, Noisette},    {ToSecondTotal, Cappuccino},
        {RowRepriced, Steak}, {ToSecondTotal, Noisette}, {RowAdded, PaymentCash}, {Document, Serving::Receipt},
        {Moved, 0},           {CourseCalled, 2}};
    const auto serve = [](Till& till) {
        Handheld lea(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        for (const uint16_t item : {Steak, Cappuccino, Noisette}) Handheld::Add(order, RowType::Item, item).Course = 2;
        EXPECT_EQ(lea.Order(order), 0);
        lea.AwaitFree(5);
        EXPECT_EQ(lea.Ask(NextCourse, 5), 0);
        lea.AwaitFree(5);
        order = lea.Open(5);
        // A terminal sends the whole bill each time, so the next order repeats the gift and the
        // price that are set here. They must not be told a second time.
        for (HxuOrderRow& row : order.Row) {
            if (row.Index == Cappuccino) row.SecondTotal = 1;
            if (row.Index == Steak) row.Amount = 1500;
        }
        EXPECT_EQ(lea.Order(order), 0);
        lea.AwaitFree(5);
        order = lea.Open(5);
        // |= keeps the cappuccino a gift; with a plain assignment it would be sold again, which
        // would be an event of its own.
        for (HxuOrderRow& row : order.Row) row.SecondTotal |= row.Index == Noisette;
        EXPECT_EQ(lea.Order(order), 0);
        lea.AwaitFree(5);
        EXPECT_EQ(lea.Move(5, 7), 0);
        lea.AwaitFree(7);
        EXPECT_EQ(lea.Pay(7), 0);
    };
    const auto check = [](Till& till) {
        Books_Of(till);
        till.Do([] {
            const TrackRecord bill = JournalList_Fill(Journal::Main, 1).at(0).Bill;
            std::vector<std::pair<ChronoCode, uint16_t>> told;
            // The journal's bill gives the key under which its history was filed. The opening is
            // left out, as it isn't in the list above.
            for (const ChronoRecord& event :
                 Chrono_Load(ChronoDocument{0, bill.EntryTerminal, bill.DocumentType, bill.CloseStamp}))
                if (event.Code != Opened) told.emplace_back(event.Code, +event.Value2);
            EXPECT_TRUE(std::ranges::is_permutation(told, all)) << told.size();
        });
    };
    TillFolder().Run([&](Till& till) { serve(till), check(till); });
    LinkedTills shop;
    shop.Client.Do(serve);
    shop.Server.Do(check);
}

class HandheldCutShort : public testing::TestWithParam<int> {};

TEST_P(HandheldCutShort, AnOrderThatIsRepeatedAfterARestartIsEnteredOnce) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        // The disk gives up after the number of writes that the parameter says, and the kill
        // follows whatever the order's answer was. So the run may end with the order unwritten,
        // half written or complete.
        const DiskThatFails disk(GetParam());
        hugo.Order(SteaksFor(5));
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        // The terminal repeats its order without a mark. Whether the first one was lost or kept,
        // there must be three steaks in the end, neither none nor six.
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(SteaksFor(5)), 0);
        EXPECT_EQ(TotalOf(till, 5), 3 * 1940);
    });
}

INSTANTIATE_TEST_SUITE_P(Till, HandheldCutShort, testing::Values(4, 6, 12));

// The older program has noted of each order only who sent it, and its number.
TEST(Handheld, AnOrderThatIsRepeatedAfterAnUpdateIsEnteredOnce) {
    // Today's file has 101 notes of 20 bytes, 5 bytes for a bill and 2 for the checksum, 2027 in
    // all. The older layout has 16 bytes for each note and is 1623 long. It is packed, since its
    // size on disk must not depend on alignment.
    constexpr size_t orders = 101, size = 20, olderSize = 16;
    struct [[gnu::packed]] OlderNote {
        std::array<std::array<uint8_t, olderSize>, orders> Orders;
        std::array<uint8_t, 5> Bill;
        uint16_t Crc;
    } older{};
    TillFolder folder;
    folder.Run([](Till& till) { EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(SteaksFor(5)), 0); });
    const Path file("\\Flash Disk\\Q7R\\Dati\\Tracks\\Handhelds.bin");
    const Buffer note = File_Read(file).value_or(Buffer());
    ASSERT_EQ(note.size(), orders * size + sizeof older.Bill + sizeof older.Crc);
    // Keeps the first 16 bytes of each note, which both layouts share, and so makes a file as the
    // older program would have left it after the same order. The size is checked before, or a
    // changed layout would be cut at wrong places.
    for (size_t i = 0; i < orders; i++) std::copy_n(&note[i * size], olderSize, older.Orders[i].begin());
    EXPECT_TRUE(Record_Save(file, older));
    folder.Run([](Till& till) {
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(SteaksFor(5)), 0);
        EXPECT_EQ(TotalOf(till, 5), 3 * 1940);
    });
}

// A terminal of the client shows table 5 as the cable is pulled, and orders there once it is back.
template<class F> void OrderAtTableChangedMeanwhile(LinkedTills& shop, F change) {
    // The server's waitress orders a coffee, the client's terminal opens the table, and the cable
    // is pulled. After the callback has changed the bill on the server, the first order must be
    // refused, and after a new look at the table the same wish must be accepted.
    Staff::SignOn(shop.Server, Staff::Waitress);
    Staff::Order(shop.Server, 5, "Noisette");
    Staff::BothSee(shop, 5, Staff::Noisette);
    static std::optional<Handheld> hugo; // they live in the client
    static HxuOrder shown;
    // Needs no capture, as it uses only statics, so the job that runs in the client can take it
    // along. It adds its row to shown even when the order is refused; opening the table afterwards
    // replaces that.
    constexpr auto order = [] {
        Handheld::Add(shown, RowType::Item, Cappuccino);
        return hugo->Order(shown);
    };
    shop.Client.Do([](Till& till) {
        hugo.emplace(Handheld::Listen(till), 1, 2);
        shown = hugo->Open(5);
    });
    shop.Unplug(true);
    shop.Client.Until([] { return !Server().IsConnected(); });
    shop.Server.Until([] { return Staff::TotalOf(5) == Staff::Noisette; });
    change();
    shop.Unplug(false);
    Staff::WaitForLink(shop.Client);
    shop.Client.Do([=](Till&) {
        EXPECT_EQ(order(), -1);
        shown = hugo->Open(5);
        EXPECT_EQ(order(), 0);
    });
}

// Its lock ended with the link. What it sends is the whole bill, which would take back what others have ordered, or
// charge guests again who have moved or paid.
TEST(Handheld, ABillThatHasChangedSinceItWasShownIsShownAgainFirst) {
    LinkedTills shop;
    OrderAtTableChangedMeanwhile(shop, [&] {
        Staff::Order(shop.Server, 5, "Cappuccino");
        shop.Server.Until([] { return Staff::TotalOf(5) == Staff::Noisette + Staff::Cappuccino; });
    });
    // One cappuccino from the server and one from the terminal's second attempt. Had the refused
    // order counted too, there would be three.
    Staff::BothSee(shop, 5, Staff::Noisette + 2 * Staff::Cappuccino);
    shop.Client.Kill(); // and knows no more what it has shown
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    shop.Client.Do([](Till& till) {
        // An order made by hand that claims to replace a bill, from a terminal whose view of the
        // table nobody remembers. At table 5 it would drop what others have ordered, and at 6
        // there is no bill to replace; both must be refused.
        HxuOrder old{};
        old.Replaces = 1;
        Handheld::Add(old, RowType::Item, Cappuccino);
        Handheld terminal(Handheld::Listen(till), 3, 2); // with numbers of its own
        old.Number = 5;
        EXPECT_EQ(terminal.Order(old), -1) << "there is more on the bill";
        old.Number = 6;
        old.Row[0].Novelty = 0;
        EXPECT_EQ(terminal.Order(old), -1) << "its guests have gone";
    });
}

TEST(Handheld, WhoHasJustOrderedPaysWithoutLookingAtHisTableAgain) {
    TillFolder folder;
    folder.Run([](Till& till) {
        Handheld terminal(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Cappuccino);
        EXPECT_EQ(terminal.Order(order), 0);
        // Pays with the order that was just sent and never opens the table in between. The till
        // has to accept it as the current state of the bill.
        EXPECT_EQ(terminal.Pay(order), 0);
    });
}

TEST(Handheld, WhoPaysForAllPaysForWhatWasOrderedSinceTheBillWasShown) {
    LinkedTills shop;
    Staff::SignOn(shop.Server, Staff::Waitress);
    Staff::Order(shop.Server, 5, "Noisette");
    Staff::BothSee(shop, 5, Staff::Noisette);
    static std::optional<Handheld> hugo; // they live in the client
    static HxuOrder shown;
    // Keeps the view with the one coffee on it. While the cable is out, a cappuccino is ordered on
    // the server, so this view is out of date when the link returns.
    shop.Client.Do([](Till& till) { shown = hugo.emplace(Handheld::Listen(till), 1, 2).Open(5); });
    shop.Unplug(true);
    shop.Server.Until([] { return Staff::TotalOf(5) == Staff::Noisette; });
    Staff::Order(shop.Server, 5, "Cappuccino");
    shop.Server.Until([] { return Staff::TotalOf(5) == Staff::Noisette + Staff::Cappuccino; });
    shop.Unplug(false);
    Staff::WaitForLink(shop.Client);
    shop.Client.Do([](Till&) {
        // Paying with the old view is refused, as it lacks the cappuccino. Pay with a table's
        // number looks at the bill first, and so takes both drinks, 210 + 420 = 630, in one
        // receipt.
        EXPECT_EQ(hugo->Pay(shown), -1);
        EXPECT_EQ(hugo->Pay(5), 0);
    });
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Staff::Noisette + Staff::Cappuccino}); });
}

TEST(Handheld, WhatAnotherTillGaveAwaySinceItWasShownIsNotPaid) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do(Staff::LetWaitressGiveAway);
    OrderAtTableChangedMeanwhile(shop, [&] {
        // The coffee becomes a gift on the server while the terminal still shows it at its price.
        // If the terminal's old view were taken, the coffee would be charged again; at the end
        // only the cappuccino costs something.
        shop.Server.Do([](Till& till) {
            Staff::OpenTable(till, 5);
            Staff::GiveAwayFirstLine(till);
            till.TouchKey(Command::Done);
        });
    });
    Staff::BothSee(shop, 5, Staff::Cappuccino);
}

TEST(Handheld, WhoMayNotGiveAwaySellsWhatHeAddsToAGift) {
    TillFolder().Run([](Till& till) {
        // Waiter 1 may give away and waiter 2 may not, and the test needs both: the first makes
        // the coffee a gift, the second tries to add to it.
        const uint16_t port = Handheld::Listen(till);
        Handheld camille(port, 1, 1), hugo(port, 2, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Noisette);
        EXPECT_EQ(hugo.Order(order), 0);
        camille.AwaitFree(5);
        order = camille.Open(5);
        order.Row[0].SecondTotal = 1;
        EXPECT_EQ(camille.Order(order), 0);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        // The large portion would raise the price of a gift by 3.00, which would be given away
        // with it, so it is refused. A steak that he marks as a gift himself is entered, but at
        // its price: the total is 1790 and not 0.
        Handheld::Add(order, RowType::ItemSurcharge, 7); // 3.00 more for the gift
        EXPECT_EQ(hugo.Order(order), -1);
        order = hugo.Open(5);
        Handheld::Add(order, RowType::Item, Steak).SecondTotal = 1;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 1790);
    });
}

// Nothing is taken back, given away or cooked again.
TEST(Handheld, OfTwoEqualDishesTheOneThatChangesItsSeatStaysWhatItIs) {
    TillFolder().Run([](Till& till) {
        const uint16_t port = Handheld::Listen(till);
        Handheld camille(port, 1, 1), hugo(port, 2, 2); // who may not give away
        HxuOrder order{};
        order.Number = 5;
        // Two steaks that differ only in what belongs to them: the one of seat 1 has a sauce and a
        // cooking, the one of seat 2 has nothing. The two Noisettes are quite equal until waiter 1
        // gives the last one away.
        Handheld::Add(order, RowType::Item, Steak).Seat = 1;
        Handheld::Add(order, RowType::Addition, PepperSauce, Plus);
        Handheld::Add(order, RowType::Instruction, Rare);
        Handheld::Add(order, RowType::Item, Steak).Seat = 2;
        for (const uint8_t seat : {1, 2}) Handheld::Add(order, RowType::Item, Noisette).Seat = seat;
        EXPECT_EQ(hugo.Order(order), 0);
        camille.AwaitFree(5);
        order = camille.Open(5);
        order.Row[order.RowCount - 1].SecondTotal = 1;
        EXPECT_EQ(camille.Order(order), 0);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        // Moves all to seat 2, so the seat no longer tells the equal rows apart. The till has to
        // find for each row the one it was: 1940 with sauce, 1790 without and one Noisette for
        // 210; the other one stays a gift. One sheet and no voids show that nothing was taken back
        // and ordered again.
        for (HxuOrderRow& row : order.Row) row.Seat = 2;
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        EXPECT_EQ(TotalOf(till, 5), 1940 + 1790 + 210);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 1u);
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 5, bill));
            EXPECT_EQ(+bill.VoidCount, 0);
        });
    });
}

TEST(Handheld, NobodyPaysForWhatTheKitchenHasNotHeardOf) {
    TillFolder().Run([](Till& till) {
        const std::string printer = Root_Folder() + "/host/devices/kitchen.prn.state";
        Handheld hugo(Handheld::Listen(till), 1, 2);
        // The state file tells the fake printer how to behave. The order is accepted without
        // paper, and the screen tells of the failure.
        std::ofstream(printer) << "paper end";
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Steak);
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        EXPECT_TRUE(Eventually([&] { return till.Shows("KP Printing Failure Kitchen"); }));
        till.Do([] {
            constexpr BillKey parcel{1, 5};
            // Looks at the message as somebody at the till would, after which it has to appear
            // again, since the ticket is still unprinted. Payment is refused until the printer is
            // ready; then paying prints the one missing sheet first.
            Bills().Release(parcel); // somebody has looked at it
            StatusBar.Refresh(true);
        });
        EXPECT_TRUE(Eventually([&] { return till.Shows("KP Printing Failure Kitchen"); }));
        EXPECT_EQ(hugo.Pay(5), -1);
        std::ofstream(printer) << "ready";
        EXPECT_EQ(hugo.Pay(5), 0);
        const Books books = Books_Of(till);
        books.ExpectTotals({1790});
        EXPECT_EQ(books.Kitchen.size(), 1u);
    });
}

// A dispenser for drinks on a fake port. Members are initialised in the order in which they are
// declared, so the counter and the path in the environment exist before the machine starts, and
// the machine before the constructor's body binds the driver to it.
struct Tap {
    explicit Tap(Till& till) : At(till) {
        till.Do([] {
            DeviceRecord device{};
            device.Enabled = device.Driver = device.Port = 1;
            device.Type = DeviceType::Dispenser;
            CPluCursor drink;
            ASSERT_TRUE(drink.Read(Noisette) && Table_Write(1, device));
            drink.Record.Dispencer = 1;
            ASSERT_TRUE(drink.Write());
            EXPECT_EQ(DevicePlugins_Bind(), 0);
        });
    }
    ~Tap() {
        // Releases the driver while the machine is still there, as members are destroyed only
        // after this body.
        At.Do([] { DevicePlugins_Release(); });
    }

    Till& At;
    std::atomic<int> Poured = 0;
    const int IsFound = setenv("Q7R_ROOT", Root_Folder().c_str(), 1); // a driver finds the till's ports by itself
    const FakeDevice Machine{true, [this](std::string& arrived) -> std::optional<std::string> {
                                 constexpr size_t credit = 17, quantityAt = 10;
                                 // An enquiry is the single byte 0x05; a credit is 17 bytes long.
                                 // Anything shorter waits for more. The quantity stands in five
                                 // digits from position 10, so "00002" adds 2. Both messages are
                                 // answered with 0x06, the acknowledgement.
                                 if (arrived != "\x05" && arrived.size() < credit) return "";
                                 if (arrived.size() >= credit) Poured += std::stoi(arrived.substr(quantityAt, 5));
                                 arrived.clear();
                                 return "\x06";
                             }};
};

TEST(Handheld, WhatTheBarHeardLateIsPouredBeforeItIsPaid) {
    TillFolder().Run([](Till& till) {
        const Tap tap(till);
        const std::string printer = Root_Folder() + "/host/devices/bar.prn.state";
        Handheld camille(Handheld::Listen(till), 1, 1);
        std::ofstream(printer) << "paper end";
        HxuOrder order{};
        order.Number = 5;
        // Two Noisettes from the tap, ordered while the bar has no paper. Nothing is poured as
        // long as the bar hasn't read of them.
        Handheld::Add(order, RowType::Item, Noisette, 2).CreditMode = 1;
        EXPECT_EQ(camille.Order(order), 0);
        camille.AwaitFree(5);
        EXPECT_EQ(tap.Poured, 0);
        std::ofstream(printer) << "ready";
        // Paying makes up for the order first: the bar's ticket is printed, two are poured, and
        // only then is the bill closed.
        EXPECT_EQ(camille.Pay(5), 0);
        EXPECT_EQ(tap.Poured, 2);
    });
}

TEST(Handheld, MoreOfADrinkThatWasPouredIsPouredToo) {
    TillFolder().Run([](Till& till) {
        const Tap tap(till);
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order = camille.Ordered(5, RowType::Item, Noisette, 2);
        // The row says 5 in all, of which 2 were poured with the first order. So 3 more flow, and
        // the counter stands at 5, not at 7.
        order.Row[0].Quantity = 5;
        EXPECT_EQ(camille.Order(order), 0);
        camille.AwaitFree(5);
        EXPECT_EQ(tap.Poured, 5);

        Serving waiter(till); // at the till
        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Noisette", "3");
        till.TouchKey(Command::Done);
        waiter.OpenTable("6");
        // At the till three are sold and the line is raised to 4. The counter goes from 5 to 8 and
        // then to 9, and the bar's last ticket asks for one only.
        waiter.ChangeLine(0, "4");
        till.TouchKey(Command::Done);
        EXPECT_EQ(tap.Poured, 9);
        const Books books = Books_Of(till);
        EXPECT_NE(books.Bar.back().find("1 x Noisette"), std::string::npos) << books.Bar.back();
        EXPECT_EQ(TotalOf(till, 6), 4 * 210);
        waiter.OpenTable("6");
        waiter.TouchLine(0);
        // Takes one of the four out of the line and gives it away. The line is split in two on the
        // bill, which must look like no new order: three are still paid, no drink is poured, and
        // the bar prints nothing.
        waiter.Type("1");
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        till.TouchKey(Command::Done);
        EXPECT_EQ(TotalOf(till, 6), 3 * 210);
        EXPECT_EQ(tap.Poured, 9) << "one is on the house, and the others are not poured again";
        EXPECT_EQ(Books_Of(till).Bar.size(), books.Bar.size());

        till.Do([] {
            // Makes a drink that comes with the menu flow from the tap as well. The menu that is
            // sold next names it once, so the counter goes up by one, to 10.
            constexpr uint16_t partOfMenu = 1107;
            CPluCursor item;
            ASSERT_TRUE(item.Read(partOfMenu));
            item.Record.Dispencer = 1;
            ASSERT_TRUE(item.Write());
        });
        waiter.OpenTable("7");
        waiter.Sell("Menus", "Plateau");
        till.TouchKey(Command::Done);
        EXPECT_EQ(tap.Poured, 10) << "once for its menu";

        waiter.OpenTable("7");
        till.TouchKey(Command::Store);
        till.TouchText("Plateau");
        // The guest's part is set aside, five coffees are added to it, and the part is paid at
        // once. They have to be poured on this way too, 10 + 5 = 15.
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette", "5");
        till.TouchKey(Command::Done);
        till.TouchButton(SplitKeys::Document);
        EXPECT_EQ(tap.Poured, 15) << "also for a guest who then pays his part";
    });
}

TEST(Handheld, ADishThatWaitedAndIsPaidWithoutTheKitchensPaperIsTold) {
    const auto pay = [](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        waiter.TouchLine(0);
        // Holds the dish back, so the kitchen has read nothing of it when the paper ends. Paying
        // is accepted all the same, and the dish that nobody has been told to make must then be
        // told on the screen.
        waiter.Post(Command::HoldAndFire);
        till.TouchKey(Command::Done);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 0u);
        std::ofstream(Root_Folder() + "/host/devices/kitchen.prn.state") << "paper end";
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 1).Pay(5), 0);
    };
    TillFolder().Run([=](Till& till) {
        pay(till);
        EXPECT_TRUE(Eventually([&] { return till.Shows("Kitchen: no paper"); }));
    });
    // The linked till shows another message for the same case, as its ticket waits in a queue that
    // tries again. The temporary pair of tills lives until the end of this statement.
    LinkedTills().Server.Do([=](Till& till) { // which tries again until it has printed
        pay(till);
        EXPECT_TRUE(Eventually([&] { return till.Shows("KP Printing Failure Kitchen"); }));
    });
}

TEST(Handheld, AnOrderWithinWhichTheKitchensPaperEndsIsTold) {
    const auto order = [](Till& till) {
        // The paper is there when the ticket begins and ends within it, so the order is accepted
        // but part of it may be missing in the kitchen. The message has to name the table and the
        // kitchen.
        std::ofstream(Root_Folder() + "/host/devices/kitchen.prn.state") << "last sheet";
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 1).Order(SteaksFor(5)), 0);
        EXPECT_TRUE(Eventually([&] { return till.Shows("5, Kitchen: no paper, tell the people there"); }));
    };
    TillFolder().Run(order);
    LinkedTills().Server.Do(order);
}

TEST(Handheld, AWishThatNoPaperTellsTheCookIsTold) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 1);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        hugo.AwaitFree(5);
        till.Do([] {
            TrackRecord bill{};
            ASSERT_TRUE(Track_Load(0, 5, bill));
            // Fills half of the room that the bill has for its events, while the printer is in
            // order. The wish is still accepted, and the message differs from those above: it
            // names the kitchen but no missing paper.
            bill.EventCount = EventRoom / 2;
            EXPECT_TRUE(Track_Save(0, 5, bill));
        });
        HxuOrder order = hugo.Open(5);
        Handheld::Add(order, RowType::ItemSurcharge, LargePortion);
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_TRUE(Eventually([&] { return till.Shows("5, Kitchen, tell the people there"); }));
    });
}

TEST(Handheld, ATableThatIsMovedOrVoidedWithoutTheKitchensPaperIsTold) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Steak);
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        std::ofstream(Root_Folder() + "/host/devices/kitchen.prn.state") << "paper end";
        // The move succeeds without paper, and the message names the new table, 6, where the food
        // now has to go. After that the steak is taken back, and the kitchen is told of that on a
        // message of its own.
        EXPECT_EQ(hugo.Move(5, 6), 0);
        EXPECT_TRUE(Eventually([&] { return till.Shows("6, Kitchen: no paper, tell the people there"); }));
        order = hugo.Open(6);
        order.Row[0].Quantity = 0;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 6), 0);
        EXPECT_TRUE(Eventually([&] { return till.Shows("6, Kitchen, tell the people there"); }));
    });
}

TEST(Handheld, TakesBackFirstWhatTheKitchenHasNotHeardOf) {
    TillFolder().Run([](Till& till) {
        const std::string printer = Root_Folder() + "/host/devices/kitchen.prn.state";
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        till.TouchKey(Command::Done);
        std::ofstream(printer) << "paper end";
        waiter.OpenTable("5");
        waiter.TouchLine(0);
        // Raises one confit to three while the paper is out, so the kitchen has read of one and
        // not of two.
        waiter.Type("3");
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Done); // with the line
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Kitchen: no paper"));
        till.Answer(true);
        std::ofstream(printer) << "ready";
        Handheld hugo(Handheld::Listen(till), 1, 1);
        HxuOrder order = hugo.Open(5);
        // From three to two: the one that goes must be one of those the kitchen hasn't heard of.
        // One is then left to print, and the second sheet says 1 x Confit. Taken from the printed
        // one instead, there would be a sheet to cancel it and another for two.
        order.Row[0].Quantity = 2;
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Kitchen.size(), 2u);
        for (const std::string& sheet : books.Kitchen) EXPECT_NE(sheet.find("\n 1 x Confit"), sheet.npos) << sheet;
    });
}

TEST(Handheld, WhatTheKitchenHasNotHeardItReadsWithTheNextCourse) {
    TillFolder().Run([](Till& till) {
        const std::string printer = Root_Folder() + "/host/devices/kitchen.prn.state";
        Handheld hugo(Handheld::Listen(till), 1, 1);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        hugo.AwaitFree(5);
        std::ofstream(printer) << "paper end";
        HxuOrder order = hugo.Open(5);
        // Three steaks become two without paper, so the cook doesn't learn that one is off.
        // Calling the next course, when the printer works again, has to bring that cancellation
        // along, and exactly once.
        for (HxuOrderRow& row : order.Row)
            if (row.Type == RowType::Item) row.Quantity = 2;
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        std::ofstream(printer) << "ready";
        EXPECT_EQ(hugo.Ask(NextCourse, 5), 0);
        hugo.AwaitFree(5);
        EXPECT_EQ(Staff::TimesOn(Books_Of(till).Kitchen, "-1 x "), 1);
    });
}

TEST(Handheld, AWaitingDishThatIsWantedWithTheCourseBeforeIsMade) {
    TillFolder().Run([](Till& till) {
        // With this setting dishes wait for their course, and an order by itself prints nothing.
        // The call of the first course prints the first steak; the second one is then put into
        // course 1, which has been called already, and must be printed at once. That makes two
        // sheets.
        till.Do([] { SetupEdit()->AutoLevelCourse = 1; });
        Handheld hugo(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        for (const uint8_t course : {1, 2}) Handheld::Add(order, RowType::Item, Steak).Course = course;
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        EXPECT_EQ(hugo.Ask(NextCourse, 5), 0);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        for (HxuOrderRow& row : order.Row) row.Course = 1;
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 2u);
    });
}

TEST(Handheld, ACourseIsCalledOnceThoughItsTerminalMissesTheAnswer) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->AutoLevelCourse = 1; });
        Handheld hugo(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        for (const uint8_t course : {1, 2, 3, 4}) Handheld::Add(order, RowType::Item, Steak).Course = course;
        EXPECT_EQ(hugo.Order(order), 0);
        // The second and third call are marked as repeats of the first and must print nothing; the
        // fourth is a new one. Two courses of four have then been called, one sheet each.
        for (const bool isRepeated : {false, true, true, false}) {
            hugo.AwaitFree(5);
            EXPECT_EQ(hugo.Call(5, isRepeated), 0);
        }
        hugo.AwaitFree(5);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 2u);
        // Ten minutes later a call with the same mark counts as new. Since the terminal gives its
        // calls one number, only the time that has passed can tell a lost answer from the next
        // course.
        till.Do([] { EXPECT_TRUE(WallClock_Set(WallClock_Now() + std::chrono::minutes(10))); });
        EXPECT_EQ(hugo.Call(5, true), 0);
        hugo.AwaitFree(5);
        EXPECT_EQ(Books_Of(till).Kitchen.size(), 3u) << "its terminal gives all calls one number";
    });
}

TEST(Handheld, WeightsMenusCoursesAndTheServiceCharge) {
    enum : uint16_t { Egg = 701, Service = 9 };
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Cheese).Weighed = 1;
        // The row behind the cheese carries its weight in grammes, and the price is worked out
        // from it: 250 g come to 8.00.
        HxuOrderRow& weight = Handheld::Add(order, RowType::ItemSurcharge, Grammes);
        weight.Weighed = 1, weight.Amount = 250;
        // LinkGroup and Parts tie these rows to one menu. The menu itself stands at position 0,
        // its dishes at 1 and 2, which are also their courses. The rib steak costs 6.00 on top, so
        // the bill is 800 + 2700 + 600 = 4100.
        const auto ofMenu = [&](RowType type, uint16_t item, uint8_t position, uint32_t amount) {
            HxuOrderRow& row = Handheld::Add(order, type, item);
            row.LinkGroup = row.Parts = 1, row.MenuPosition = row.Course = position, row.Amount = amount;
        };
        ofMenu(RowType::ComboMenu, Combo, 0, 2700), ofMenu(RowType::Item, Egg, 1, 0),
            ofMenu(RowType::Item, RibSteak, 2, 600);
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 800 + 2700 + 600);

        for (int course = 1; course <= 2; ++course) EXPECT_EQ(hugo.Ask(NextCourse, 5), 0);
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 5, bill) && Track_AllCoursesCalled(bill));
            CDiscountCursor charge;
            std::strcpy(charge.Record.Name, "Service");
            // A charge of 10 %, as 1000 stands for 10.00. It is set up only after the first order,
            // so the next change of the bill has to bring it in for what was there before too.
            charge.Record.Value = 1000;
            CTrackSetupCursor tables;
            tables.Read(1);
            tables.Record.DiscountSurcharge = Service;
            EXPECT_TRUE(charge.Write(Service) && tables.Write());
        });
        for (int cups = 1; cups <= 2; ++cups) { // on all, and once
            order = hugo.Open(5);
            EXPECT_EQ(+order.Row[1].Amount, 250u);
            Handheld::Add(order, RowType::Item, Cappuccino);
            EXPECT_EQ(hugo.Order(order), 0);
            // With one cup (4100 + 420) * 1.1 = 4972 and with two (4100 + 840) * 1.1 = 5434. If
            // the charge were added once more with each order, the second total would be higher.
            EXPECT_EQ(TotalOf(till, 5), (4100 + cups * 420) * 11 / 10);
        }
        EXPECT_EQ(hugo.Pay(5), 0);
        Books_Of(till).ExpectTotals({5434});

        till.Do([] {
            CPluCursor steak;
            steak.Read(Steak);
            steak.Record.Stock = 2;
            steak.Write();
            // Three steaks are available. The answer lists the item's number and the level, both
            // two bytes wide with the low byte first: 0x21, 0x03, 3, 0. After the terminal has
            // acknowledged this, nothing further is due and it gets a mere acknowledgement.
            Stock().PutEntry({Steak, 3, 5});
        });
        hugo.Send(HXU_CMD_TABLE_DATA, 0);
        EXPECT_EQ(hugo.Receive().Payload, (Buffer{Steak & 0xFF, Steak >> 8, 3, 0}));
        hugo.Send(HXU_CMD_TABLE_DATA, HXU_CMD_ACK);
        EXPECT_EQ(+hugo.Receive().Head.Command, HXU_CMD_ACK);
    });
}

// Puts one promotion and one rule in place. Both are stored under the same place each time, so a
// later call replaces the earlier offer, which some deals use to change it while guests sit there.
// With weekdays 0 it applies on no day and has ended.
void Give(const char* rule, uint32_t weekdays = 0x7F) {
    CPromotionCursor promotion;
    promotion.Record = {"Happy hour", 1, 1, 0, weekdays, 101, 1231, 0, 2359, 0, 0, {}, 0};
    EXPECT_TRUE(promotion.Write(1) && PromotionRules_Save({PromotionRule_Parse(rule).value()}));
}

// list counts from 0, as PriceList_SetDefault does, while the PriceList fields of menus and tables
// count from 1: list 1 here is PriceList 2 there.
void SetPrice(int list, int32_t price) {
    CPluCursor coffee;
    coffee.Read(Cappuccino);
    coffee.Record.Prices[list] = price;
    EXPECT_TRUE(coffee.Write());
}

// Menu 2 sells from the second price list, where a cappuccino costs 5.00, and begins by itself.
// Waiter 2 is given the menu slots for it. The alarms are renewed because the menu's start is one
// of them; otherwise the till would go on with those it had planned before.
void BeginEvening() {
    MenuRecord evening{};
    evening.Enabled = evening.Automatic = 1;
    evening.PriceList = 2;
    evening.Weekdays = 0x7F;
    CWaiterCursor hugo;
    hugo.Read(2);
    hugo.Record.MenuSlots = 0x21;
    EXPECT_TRUE(hugo.Write() && MasterEdit<MenuRecord>::Store(2, evening));
    Alarms_Replace(AlarmKind::Menu);
    SetPrice(1, 500);
}

void CompactTables() {
    CTrackSetupCursor tables;
    tables.Read(1);
    tables.Record.AutoCompacting = 1;
    EXPECT_TRUE(tables.Write());
}

constexpr uint16_t Cheque = 6;
// An amount of 0 pays the whole bill; then the receipt's row comes first and the payment behind
// it. With an amount the payment comes first, and a document of 0 leaves the bill open, so that it
// is only a part payment. The order is for table 5 and holds no dishes.
int PayWith(Handheld& hugo, uint16_t payment, uint32_t amount, uint16_t document = Serving::Receipt) {
    HxuOrder order{};
    order.Number = 5;
    if (amount == 0) Handheld::Add(order, RowType::Document, document); // all of it
    Handheld::Add(order, RowType::Payment, payment).Amount = amount;
    if (amount && document) Handheld::Add(order, RowType::Document, document);
    return hugo.Order(order);
}

void ChangeCheque(void (*change)(PaymentRecord&)) {
    CPaymentCursor payment;
    payment.Read(Cheque);
    change(payment.Record);
    EXPECT_TRUE(payment.Write());
}

// Happy hour begins, and there is one more of what was weighed before.
void BuyMoreCheese(Handheld& hugo) {
    HxuOrder order{};
    order.Number = 5;
    Handheld::Add(order, RowType::Item, Cheese).Weighed = 1;
    // Also shows that the refused order leaves the table as it was, since the same order is sent
    // again with its weight added.
    EXPECT_NE(hugo.Order(order), 0) << "without its weight";
    HxuOrderRow& weight = Handheld::Add(order, RowType::ItemSurcharge, Grammes);
    weight.Weighed = 1, weight.Amount = 250;
    Handheld::Add(order, RowType::ItemSurcharge, 7); // 3.00 more
    EXPECT_EQ(hugo.Order(order), 0);
    CPluCursor cheese;
    cheese.Read(Cheese);
    // From now on the shop sells at the second list, where cheese costs more. One more on the same
    // line must still cost what the first did, 800 for its weight and 300 for the extra, so that
    // the two make 2 * 1100.
    cheese.Record.Prices[1] = 2000;
    EXPECT_TRUE(cheese.Write() && PriceList_SetDefault(1));
    order = hugo.Open(5);
    for (HxuOrderRow& row : order.Row) row.Quantity += row.Index == Cheese;
    EXPECT_EQ(hugo.Order(order), 0);
    EXPECT_EQ(hugo.Pay(5), 0);
}

// One case of the table below. Arrange runs on the till's thread before anything is ordered; Serve
// runs on the test's thread and talks to the till as a terminal. Totals are the receipts in the
// order of the journal, and an empty list means that none may be written. The bill they start from
// is 3 * 420 + 210 = 1470.
struct Deal {
    const char* Name;
    void (*Arrange)();
    void (*Serve)(Handheld&); // three Cappuccinos and a Noisette are ordered
    std::vector<int32_t> Totals;
};
void GiveOneOfThree() {
    // Of three cappuccinos one is free, so the common bill of 1470 becomes 1050. Waiter 2 also
    // gets the rights to give away and to change prices, which he lacks otherwise.
    Give("1;X;P105Q=3;Om1;");
    CWaiterCursor hugo;
    hugo.Read(2);
    hugo.Record.Offer = hugo.Record.ChangePrice = 1;
    EXPECT_TRUE(hugo.Write());
}

void ChargeForCovers() {
    GiveOneOfThree();
    CDiscountCursor cover;
    cover.Record.Value = 100, cover.Record.IsCover = 1;
    EXPECT_TRUE(cover.Write(1));
}

HxuOrder OfferTwo(Handheld& hugo) { // those that made the third free
    HxuOrder order = hugo.Open(5);
    for (HxuOrderRow& row : order.Row) row.SecondTotal = row.Index == Cappuccino && row.Quantity == 2;
    return order;
}

// A starter for 5.90, the duck for 19.50 and a tart for 6.90 come to 32.30 singly. The till makes
// them a menu for 27.00, and the order that is returned shows them as it has joined them.
HxuOrder OrderMenus(Handheld& hugo, uint16_t count = 1) { // that the dishes form by themselves
    HxuOrder order{};
    order.Number = 5;
    for (const uint16_t dish : {701, 804, 1101}) Handheld::Add(order, RowType::Item, dish, count);
    EXPECT_EQ(hugo.Order(order), 0);
    return hugo.Open(5);
}

const Deal Deals[] = {
    {"every third is free",
     [] { Give("1;X;P105Q=3;Om1;"); },
     [](Handheld& hugo) { EXPECT_EQ(hugo.Pay(5), 0); },
     {1050}},
    {"every third was free when they were ordered",
     [] { Give("1;X;P105Q=3;Om1;"); },
     [](Handheld& hugo) {
         // Replaces the offer after the coffees were ordered. The free one stays free, both when
         // the bill is opened and when it is paid.
         Give("1;X;P105Q=3;$@100;");
         EXPECT_EQ(+hugo.Open(5).RunningTotal, 1050);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1050}},
    {"they join others, and together one is free",
     [] { Give("1;X;P105Q=4;Om1;"); },
     [](Handheld& hugo) {
         // Three cappuccinos here and one there: neither table reaches four alone. Joined they do,
         // and 1470 + 420 - 420 = 1470. The total has to be right in the stored header before a
         // terminal opens the table, as the list of bills reads it there.
         HxuOrder order{};
         order.Number = 6;
         Handheld::Add(order, RowType::Item, Cappuccino);
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Move(5, 6), 0);
         TrackHeader joined{};
         EXPECT_TRUE(Track_LoadHeader(0, 6, joined));
         EXPECT_EQ(joined.RunningTotal, 1470) << "as others read before they open it";
         EXPECT_EQ(+hugo.Open(6).RunningTotal, 1470) << "as their waiter reads";
         EXPECT_EQ(hugo.Pay(6), 0);
     },
     {1470}},
    {"what made one free makes no other one free for whoever pays it apart",
     [] { Give("1;X;P105Q=2;Om1;"); },
     [](Handheld& hugo) {
         // Leaves out the two that made the third free, so they are paid with 840. The Noisette
         // follows with 210, and the free cappuccino is left alone with nothing to pay. It must
         // not be charged again because its partners have gone.
         HxuOrder order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row)
             if (row.Index == Cappuccino && row.Quantity == 2) row.Quantity = 0;
         Handheld::Add(order, RowType::Document, Serving::Receipt);
         EXPECT_EQ(hugo.Order(order, CloseBill), 0);
         EXPECT_EQ(hugo.Pay(5, Noisette), 0);
         EXPECT_EQ(hugo.Pay(5), 0) << "the free one is left";
     },
     {840, 210, 0}},
    {"a happy hour begins, and they join others who have read what they owe",
     [] {},
     [](Handheld& hugo) {
         // The guests at 6 had read their bill before the offer began; those who join them had
         // not. So the joined cappuccinos get the offer, 1050, and the Noisette of table 6 keeps
         // its 210.
         HxuOrder order{};
         order.Number = 6;
         Handheld::Add(order, RowType::Item, Noisette);
         Handheld::Add(order, RowType::Document, Serving::PreBill);
         EXPECT_EQ(hugo.Order(order), 0);
         Give("1;X;P105Q=3;Om1;");
         EXPECT_EQ(hugo.Move(5, 6), 0);
         EXPECT_EQ(hugo.Pay(6), 0);
     },
     {1050 + 210}},
    {"the house gives away what made one free",
     GiveOneOfThree,
     [](Handheld& hugo) {
         EXPECT_EQ(hugo.Order(OfferTwo(hugo)), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {630}},
    {"it does so while the others pay",
     GiveOneOfThree,
     [](Handheld& hugo) { EXPECT_EQ(hugo.Pay(OfferTwo(hugo)), 0); },
     {630}},
    {"the free one has got another price",
     GiveOneOfThree,
     [](Handheld& hugo) {
         // Gives a price of 3.00 to the free one, which is found by its quantity of 1. It stays
         // free, so nothing is added to the 1050.
         HxuOrder order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row)
             if (row.Index == Cappuccino && row.Quantity == 1) row.Amount = 300;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1050}},
    {"the free one is for a child",
     GiveOneOfThree,
     [](Handheld& hugo) {
         constexpr uint16_t child = 8;
         HxuOrder order = hugo.Open(5);
         Handheld::Add(order, RowType::PercentOff, child);
         // A percentage belongs to the row in front of it, but Add puts it at the end. The
         // rotation moves this last row to place 1, directly behind the first dish, and shifts the
         // others by one.
         std::rotate(order.Row + 1, order.Row + order.RowCount - 1, order.Row + order.RowCount);
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1050}},
    {"a happy hour begins when they have read what they owe, and pay apart",
     [] {},
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         // The pre-bill fixes what the guests have read. The offer of half the price comes after
         // it, and must not lower the two parts that they then pay: 210 and 1260.
         Handheld::Add(order, RowType::Document, Serving::PreBill);
         EXPECT_EQ(hugo.Order(order), 0);
         Give("1;X;P0Q=1;%*50;");
         EXPECT_TRUE(hugo.Pay(5, Noisette) == 0 && hugo.Pay(5) == 0);
     },
     {210, 1260}},
    {"a happy hour has begun when they read what they owe",
     [] {},
     [](Handheld& hugo) {
         // Here the offer begins before the pre-bill, so the guests read the lower sum, and 1470 /
         // 2 = 735 is what they pay.
         Give("1;X;P0Q=1;%*50;");
         HxuOrder order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row) row.Quantity = 0;
         Handheld::Add(order, RowType::Document, Serving::PreBill);
         EXPECT_EQ(hugo.Order(order, CloseBill), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 / 2}},
    {"a happy hour ends while their waiter has their bill, and they have one more of the same, and another",
     [] { Give("1;X;P105Q=1;Z*300;"); },
     [](Handheld& hugo) {
         HxuOrder order = hugo.Open(5);
         // Ends the offer between the opening of the bill and the order. The three that were
         // ordered at 3.00 keep their price, and the two more, which come one at a time, cost 4.20
         // each: 900 + 840 + 210 = 1950.
         Give("1;X;P105Q=1;Z*300;", 0);
         const auto coffee = [](const HxuOrderRow& row) { return row.Index == Cappuccino; };
         for (int more = 0; more < 2; more++) {
             std::ranges::find_if(order.Row, coffee)->Quantity++;
             EXPECT_EQ(hugo.Order(order), 0);
             order = hugo.Open(5);
         }
         EXPECT_EQ(hugo.Pay(order), 0);
     },
     {3 * 300 + 2 * 420 + 210}},
    {"what comes off for many cappuccinos is for who has drunk them",
     [] { Give("1;X;P105A>1000;%@10;"); },
     [](Handheld& hugo) { EXPECT_TRUE(hugo.Pay(5, Noisette) == 0 && hugo.Pay(5) == 0); },
     {210, 1260 - 126}},
    {"cash is rounded where there are no small coins",
     [] {
         // 3 * 421 + 210 = 1473, which can't be paid in coins of five cents, so the cash is
         // rounded to 1475.
         SetupEdit()->Country = Region::Australia;
         SetPrice(0, 421);
     },
     [](Handheld& hugo) { EXPECT_EQ(hugo.Pay(5), 0); },
     {1475}},
    {"tables have a price list of their own",
     [] {
         CTrackSetupCursor tables;
         tables.Read(1);
         // Tables sell from the second list, where a cappuccino is 5.00. The price at which the
         // till itself sells is not touched. Only the three cappuccinos are paid, so the journal
         // holds 1500 and the Noisette stays open.
         tables.Record.PriceList = 2;
         EXPECT_TRUE(tables.Write());
         SetPrice(1, 500);
     },
     [](Handheld& hugo) { EXPECT_EQ(hugo.Pay(5, Cappuccino), 0); },
     {1500}},
    {"its delivery is paid though the last coffee is on the house",
     [] {
         constexpr uint16_t delivery = 9;
         CDiscountCursor charge;
         // A fixed charge of 2.50 on each bill, not a percentage. It stays when the Noisette in
         // row 1 is given away in the same message that pays: 1260 + 250 = 1510.
         charge.Record.IsAmount = 1, charge.Record.Value = 250;
         CTrackSetupCursor orders = TrackSetup_Of(0);
         orders.Record.DiscountSurcharge = delivery;
         CWaiterCursor hugo;
         hugo.Read(2);
         hugo.Record.Offer = 1;
         EXPECT_TRUE(charge.Write(delivery) && orders.Write() && hugo.Write());
     },
     [](Handheld& hugo) {
         HxuOrder order = hugo.Open(5);
         order.Row[1].SecondTotal = 1;
         EXPECT_EQ(hugo.Pay(order), 0);
     },
     {3 * 420 + 250}},
    {"tables have a cover charge of their own, which more guests pay too",
     [] {
         constexpr uint16_t terrace = 2;
         CDiscountCursor charge;
         std::strcpy(charge.Record.Name, "Terrace");
         charge.Record.Value = 200, charge.Record.IsCover = 1;
         CTrackSetupCursor tables;
         tables.Read(1);
         tables.Record.CoverCharge = terrace;
         EXPECT_TRUE(charge.Write(terrace) && tables.Write());
     },
     [](Handheld& hugo) {
         // The row for the guests says how many there are, not how many have come. After 2 and
         // then 3 there are three, so the cover charge is 3 * 200 and not 5 * 200.
         for (const uint16_t guests : {2, 3}) {
             HxuOrder order{};
             order.Number = 5;
             Handheld::Add(order, RowType::Covers, 1, guests);
             EXPECT_EQ(hugo.Order(order), 0);
         }
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 3 * 200}},
    {"some guests sit there for nothing, and one of them leaves",
     ChargeForCovers,
     [](Handheld& hugo) {
         // Two guests pay their cover at table 5, and two sit at 6 for nothing. After they have
         // joined, only the free line is lowered by one: the cast of the condition gives 1 for it
         // and 0 for the rest. The paid covers stay, 1050 + 2 * 100 = 1250.
         for (const uint16_t table : {5, 6}) {
             HxuOrder order{};
             order.Number = table;
             Handheld::Add(order, RowType::Covers, 1, 2).SecondTotal = table == 6;
             EXPECT_EQ(hugo.Order(order), 0);
         }
         EXPECT_EQ(hugo.Move(6, 5), 0);
         HxuOrder order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row) row.Quantity -= row.Type == RowType::Covers && row.SecondTotal;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 - 420 + 2 * 100}},
    {"guests who sat down to pay for it needn't any more",
     ChargeForCovers,
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         Handheld::Add(order, RowType::Covers, 1, 2);
         EXPECT_EQ(hugo.Order(order), 0);
         order = hugo.Open(5);
         // Turns the covers into gifts after they were ordered at 1.00 each. |= leaves the marks
         // of the other rows as they are, and the bill goes back to 1050.
         for (HxuOrderRow& row : order.Row) row.SecondTotal |= row.Type == RowType::Covers;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 - 420}},
    {"the shop sells at its second price list",
     [] {
         EXPECT_TRUE(PriceList_SetDefault(1));
         SetPrice(1, 500);
     },
     [](Handheld& hugo) { EXPECT_EQ(hugo.Pay(5, Cappuccino), 0); },
     {1500}},
    {"the evening's menu has begun, and nobody is signed on at the till",
     BeginEvening,
     [](Handheld& hugo) { EXPECT_EQ(hugo.Pay(5, Cappuccino), 0); },
     {1500}},
    {"an item waits for its price, or a pair for its dishes",
     [] {},
     [](Handheld& hugo) {
         // In the first round the item's price is missing, in the second its dishes are. Both
         // times the order is entered but can't be paid until the item is taken off again. The
         // second round takes it off and pays in the same message.
         for (const bool isAsked : {true, false}) {
             HxuOrder order = hugo.Open(5);
             Handheld::Add(order, RowType::Item, 853).PriceMissing = isAsked;
             EXPECT_EQ(hugo.Order(order), 0);
             EXPECT_EQ(hugo.Pay(5), -1);
             order = hugo.Open(5);
             for (HxuOrderRow& row : order.Row)
                 if (row.Index == 853) row.Quantity = 0;
             if (!isAsked) Handheld::Add(order, RowType::Document, Serving::Receipt);
             EXPECT_EQ(hugo.Order(order), 0) << "they don't want it any more";
         }
     },
     {1470}},
    {"twenty different drinks have gone back, and the bill can't tell of another one",
     [] {},
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         std::vector<uint16_t> drinks;
         // 24 drinks, eight from each group: 201 to 208, 301 to 308 and 501 to 508.
         for (const uint16_t group : {201, 301, 501})
             for (uint16_t drink = group; drink < group + 8; ++drink) drinks.push_back(drink);
         for (const uint16_t drink : drinks) Handheld::Add(order, RowType::Item, drink);
         // The first pass orders them, and each one after it sends back the drink that the pass
         // before has lowered. So the loop's 21 orders take back 20 drinks, and the 21st
         // cancellation, which is sent after the loop, finds no room. Those left, 505 to 508, are
         // paid with the rest.
         for (int back = 0; back <= 20; ++back) {
             EXPECT_EQ(hugo.Order(order), 0);
             order = hugo.Open(5);
             for (HxuOrderRow& row : order.Row) row.Quantity -= row.Index == drinks[back];
         }
         EXPECT_EQ(hugo.Order(order), static_cast<int>(HxuStatus::NoRoom));
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 1150 + 3200 + 3400 + 2800}},
    {"a game is charged by the minute",
     [] {
         CPluCursor game;
         game.Read(Noisette);
         game.Record.TimerMode = 3;
         EXPECT_TRUE(game.Write());
     },
     [](Handheld& hugo) {
         // The running game has no final price yet, so the whole bill can't be paid. A deposit is
         // still taken, and the cappuccinos can be paid apart, since the game isn't among them.
         EXPECT_EQ(hugo.Pay(5), -1) << "they still play";
         HxuOrder deposit = hugo.Open(5);
         Handheld::Add(deposit, RowType::Payment, PaymentCash).Amount = 5000;
         EXPECT_EQ(hugo.Order(deposit), 0);
         EXPECT_EQ(hugo.Pay(5, Cappuccino), 0);
     },
     {1260}},
    {"the guests have left",
     [] {},
     [](Handheld& hugo) {
         HxuOrder order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row) row.Quantity = 0;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Ask(TableRequest, 5), 69);
         HxuOrder next{};
         // Replaces says that the terminal knew a bill there, which has just been emptied. The
         // order is accepted nonetheless, as it begins a new one. Nothing is paid in this case, so
         // the journal stays empty.
         next.Number = 5, next.Replaces = 1;
         Handheld::Add(next, RowType::Item, Noisette);
         EXPECT_EQ(hugo.Order(next), 0) << "of others, who sit there now";
     },
     {}},
    {"the terminal says that it is cash",
     [] {
         SetupEdit()->Country = Region::Australia;
         // 3 * 422 + 210 = 1476 is rounded to 1475, also when the terminal names cash itself. The
         // payment row has no amount and so means all of it.
         SetPrice(0, 422);
     },
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         Handheld::Add(order, RowType::Document, Serving::Receipt);
         Handheld::Add(order, RowType::Payment, PaymentCash);
         EXPECT_EQ(hugo.Order(order), 0);
     },
     {1475}},
    {"a part has been paid already",
     [] {},
     [](Handheld& hugo) { EXPECT_TRUE(PayWith(hugo, Cheque, 1000, 0) == 0 && PayWith(hugo, Cheque, 0) == 0); },
     {1470}},
    {"three are cheaper together, on one line, and one of them goes back",
     [] {
         // Three together cost 3.00 each and stand on one line. When one goes back, the offer no
         // longer applies to the other two, and they return to their price: 840 + 210 = 1050.
         Give("1;X;P105Q=3;Z*300;");
         CompactTables();
     },
     [](Handheld& hugo) {
         HxuOrder order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row) row.Quantity -= row.Index == Cappuccino;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {2 * 420 + 210}},
    {"there are no small coins, also for whoever pays by cheque",
     [] {
         // 3 * 421 + 210 = 1473 becomes 1470, already when the bill is opened. Unlike the rounding
         // of cash above, this holds for a cheque too.
         SetupEdit()->TruncationUnit = 2;
         SetPrice(0, 421);
     },
     [](Handheld& hugo) {
         EXPECT_EQ(+hugo.Open(5).RunningTotal, 1470);
         EXPECT_EQ(PayWith(hugo, Cheque, 0), 0);
     },
     {1470}},
    {"more is ordered and paid at once, and one more is free",
     [] { Give("1;X;P105Q=3;Om1;"); },
     [](Handheld& hugo) {
         // Three more make six cappuccinos, so two are free: 4 * 420 + 210 = 1890. The receipt's
         // row stands before the dish here, and the dish must be paid all the same.
         HxuOrder order{};
         order.Number = 5;
         Handheld::Add(order, RowType::Document, Serving::Receipt);
         Handheld::Add(order, RowType::Item, Cappuccino, 3);
         Handheld::Add(order, RowType::Payment, Cheque);
         EXPECT_EQ(hugo.Order(order), 0);
     },
     {1890}},
    {"a long bill has no room for what comes off it",
     [] {
         Give("1;X;P801Q]1;%*10;");
         AskForPriceOf(Steak);
     },
     [](Handheld& hugo) {
         HxuOrder order{};
         // 110 steaks at 110 different prices fill the bill. The offer would need further rows for
         // what comes off them, and there is no room, so the payment is refused rather than made
         // at the wrong sum.
         order.Number = 5;
         for (uint32_t price = 1001; price <= 1110; ++price) // equal lines would become one
             Handheld::Add(order, RowType::Item, Steak).Amount = price;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(PayWith(hugo, Cheque, 0), -1);
     },
     {}},
    {"vouchers are counted by their company",
     [] { ChangeCheque([](PaymentRecord& payment) { payment.Company = 1; }); },
     [](Handheld& hugo) { EXPECT_EQ(PayWith(hugo, Cheque, 1470), -1); },
     {}},
    {"a payment is kept from terminals",
     [] { ChangeCheque([](PaymentRecord& payment) { payment.NotOnHandhelds = 1; }); },
     [](Handheld& hugo) { EXPECT_EQ(PayWith(hugo, Cheque, 1470), -1); },
     {}},
    {"coupons come off the bill",
     [] { SetupEdit()->BonusTicket = AsDiscount; },
     [](Handheld& hugo) { EXPECT_EQ(PayWith(hugo, PaymentCoupon, 500), -1); },
     {}},
    {"all has been paid, or goes to an account",
     [] {},
     [](Handheld& hugo) {
         constexpr uint16_t onAccount = 12;
         // A document for an account can't be closed by a terminal's payment. Then the whole sum
         // is paid without a document, which is allowed and leaves the bill open; a second payment
         // of it is refused, as nothing is due any more.
         EXPECT_EQ(PayWith(hugo, PaymentCash, 1470, onAccount), -1);
         EXPECT_EQ(PayWith(hugo, Cheque, 1470, 0), 0);
         EXPECT_EQ(PayWith(hugo, Cheque, 1470), -1);
     },
     {}},
    {"the till sells a parcel at another list meanwhile, and a menu is cheaper than its dishes",
     [] {
         SetupEdit()->AutoFrenchMenu = 1;
         // Lends the second price list to a sale at the till. The terminal's guests must still get
         // the prices of their own list, 1470, and the menu at 27.00.
         PriceList_Lend(1, PriceListFor::Table);
     },
     [](Handheld& hugo) {
         OrderMenus(hugo);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 2700}},
    {"they join others who have had a dessert only, and together that makes a menu",
     [] { SetupEdit()->AutoFrenchMenu = 1; },
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 6;
         // Two dishes at 6 and the tart at 7 make no menu singly. Joined they are one, and the
         // total shows it as soon as the table is opened again.
         for (const uint16_t dish : {701, 804}) Handheld::Add(order, RowType::Item, dish);
         EXPECT_EQ(hugo.Order(order), 0);
         hugo.Ordered(7, RowType::Item, 1101);
         EXPECT_EQ(hugo.Move(7, 6), 0);
         EXPECT_EQ(+hugo.Open(6).RunningTotal, 2700);
         for (const uint16_t table : {6, 5}) EXPECT_EQ(hugo.Pay(table), 0);
     },
     {2700, 1470}},
    {"three dishes have become a menu, and one is taken back",
     [] { SetupEdit()->AutoFrenchMenu = 1; },
     [](Handheld& hugo) {
         HxuOrder order = OrderMenus(hugo);
         for (HxuOrderRow& row : order.Row)
             if (row.Index == 804) row.Quantity = 0;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 590 + 690}},
    {"three dishes have become a menu, and somebody else wants its duck, too",
     [] { SetupEdit()->AutoFrenchMenu = 1; },
     [](Handheld& hugo) {
         HxuOrder order = OrderMenus(hugo);
         // One more duck on the menu's own line. The menu can hold only one, so the second is sold
         // beside it for 19.50.
         for (HxuOrderRow& row : order.Row) row.Quantity += row.Index == 804;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 2700 + 1950}},
    {"two guests have the same menu, on one line, and one of them sends his duck back",
     [] {
         SetupEdit()->AutoFrenchMenu = 1;
         CompactTables();
     },
     [](Handheld& hugo) {
         HxuOrder order = OrderMenus(hugo, 2);
         // Two menus stand on one line each with a quantity of 2. With one duck less there is one
         // whole menu for 27.00, and the starter and the tart of the other guest cost 5.90 and
         // 6.90 again.
         for (HxuOrderRow& row : order.Row) row.Quantity -= row.Index == 804;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 2700 + 590 + 690}},
    {"one of two soups goes back, and the other one takes its place in the menu",
     [] { SetupEdit()->AutoFrenchMenu = 1; },
     [](Handheld& hugo) {
         constexpr uint16_t soup = 703;
         HxuOrder order{};
         order.Number = 5;
         Handheld::Add(order, RowType::Item, soup, 2);
         for (const uint16_t dish : {uint16_t{RibSteak}, uint16_t{1103}}) Handheld::Add(order, RowType::Item, dish);
         EXPECT_EQ(hugo.Order(order), 0);
         order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row)
             if (row.Index == soup && row.LinkGroup) row.Quantity = 0;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 2700 + 600}},
    {"they eat here after all",
     [] { ProgramTakeAway({Noisette}, 190); },
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         Handheld::Add(order, RowType::Item, Noisette);
         Handheld::Add(order, RowType::ItemSurcharge, TakeAwayModifier);
         EXPECT_EQ(hugo.Order(order), 0);
         order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row)
             if (row.Type == RowType::ItemSurcharge) row.Quantity = 0;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 210}},
    {"three dishes to take away have become a menu, and one is eaten here after all",
     [] {
         SetupEdit()->AutoFrenchMenu = 1;
         ProgramTakeAway({701, 804, 1101}, 1200);
         ProgramTakeAway({851}, 2000);
     },
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         for (const uint16_t dish : {701, 804, 1101}) {
             Handheld::Add(order, RowType::Item, dish);
             Handheld::Add(order, RowType::ItemSurcharge, TakeAwayModifier);
         }
         EXPECT_EQ(hugo.Order(order), 0);
         order = hugo.Open(5);
         // Taken away, the menu costs 20.00, and just one row carries that sum. When the first of
         // its dishes is eaten here, the whole menu is, and it returns to 27.00.
         EXPECT_EQ(std::ranges::count(order.Row, 2000u, &HxuOrderRow::Amount), 1);
         std::ranges::find(order.Row, RowType::ItemSurcharge, &HxuOrderRow::Type)->Quantity = 0;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 2700}},
    {"a steak, and two set menus to take away, one with a steak",
     [] {
         ProgramTakeAway({SetMenu, Combo, Steak}, 1000);
     },
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         Handheld::Add(order, RowType::Item, Steak);
         Handheld::Add(order, RowType::Menu, SetMenu);
         Handheld::Add(order, RowType::ItemSurcharge, TakeAwayModifier);
         // Adds the menu and then its steak, which takes position 2. The steak costs 10.00 when it
         // is sold alone to take away, but as a part of the menu it adds nothing. So the bill is
         // the steak eaten here, 1790, and 1000 for each of the two menus.
         for (const RowType type : {RowType::ComboMenu, RowType::Item}) {
             HxuOrderRow& row = Handheld::Add(order, type, type == RowType::Item ? Steak : Combo);
             row.LinkGroup = row.Parts = 1, row.MenuPosition = type == RowType::Item ? 2 : 0;
             Handheld::Add(order, RowType::ItemSurcharge, TakeAwayModifier);
         }
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 1790 + 1000 + 1000}},
    {"a menu includes its supplements, and it is rib steak in place of duck, which costs the same more",
     [] {
         CPluCursor menu;
         EXPECT_TRUE(menu.Read(804));
         // Gives the duck the supplement that the rib steak has, 6.00. As the menu includes such
         // supplements, swapping one for the other must leave it at 27.00; a till that forgot to
         // take out the duck's share would be 6.00 off.
         menu.Record.Prices[SupplementLevel] = 600;
         EXPECT_TRUE(menu.Write());
         EXPECT_TRUE(menu.Read(Combo));
         menu.Record.ExtraPriceIncluded = 1;
         EXPECT_TRUE(menu.Write());
     },
     [](Handheld& hugo) {
         constexpr uint16_t duck = 804;
         const auto add = [](HxuOrder& order, RowType type, uint16_t item) {
             HxuOrderRow& row = Handheld::Add(order, type, item);
             row.LinkGroup = row.Parts = 1, row.MenuPosition = type == RowType::Item ? 2 : 0;
         };
         HxuOrder order{};
         order.Number = 5;
         add(order, RowType::ComboMenu, Combo);
         add(order, RowType::Item, duck);
         EXPECT_EQ(hugo.Order(order), 0);
         order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row)
             if (row.Index == duck) row.Quantity = 0;
         add(order, RowType::Item, RibSteak);
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 2700}},
    {"half a euro was typed off each of two, and there is one more",
     [] {
         ModifierRecord typed{};
         std::strcpy(typed.Name, "Off");
         typed.Type = ModifierType::Item;
         typed.IsAmount = typed.ReducePrice = typed.FreePrice = 1;
         EXPECT_TRUE(MasterEdit<ModifierRecord>::Store(TakeAwayModifier, typed));
     },
     [](Handheld& hugo) {
         HxuOrder order{};
         order.Number = 5;
         Handheld::Add(order, RowType::Item, Steak, 2);
         // The amount is for each piece: 17.90 less 0.50 is 17.40. A third steak on the line gets
         // it too, 3 * 1740 = 5220.
         Handheld::Add(order, RowType::ItemDiscount, TakeAwayModifier).Amount = 50;
         EXPECT_EQ(hugo.Order(order), 0);
         order = hugo.Open(5);
         for (HxuOrderRow& row : order.Row) row.Quantity += row.Index == Steak;
         EXPECT_EQ(hugo.Order(order), 0);
         EXPECT_EQ(hugo.Pay(5), 0);
     },
     {1470 + 3 * 1740}},
    {"cheese of one weight", [] {}, BuyMoreCheese, {1470 + 2 * 1100}},
    {"cheese that the till weighs on its scale",
     [] {
         CPluCursor cheese;
         cheese.Read(Cheese);
         cheese.Record.Balance = 1, cheese.Record.Weight = 0;
         EXPECT_TRUE(cheese.Write());
     },
     BuyMoreCheese,
     {1470 + 2 * 1100}},
};

class HandheldDeals : public testing::TestWithParam<Deal> {};

TEST_P(HandheldDeals, ItsGuestsPayAsAtTheTill) {
    TillFolder().Run([](Till& till) {
        // The offers and prices must be in place before the first order, since some of them act
        // when a dish is entered.
        till.Do(GetParam().Arrange);
        Handheld hugo(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Cappuccino, 3);
        Handheld::Add(order, RowType::Item, Noisette);
        EXPECT_EQ(hugo.Order(order), 0);
        GetParam().Serve(hugo);
        const Books books = Books_Of(till);
        // Compares the whole list, so a receipt too many fails as well as a wrong sum. The words
        // below would show that the terminal's payment was taken for more than what was due.
        EXPECT_EQ(books.Journal, GetParam().Totals);
        for (const std::string& receipt : books.Receipts)
            for (const char* text : {"Change", "RENDU", "Tips"}) EXPECT_EQ(receipt.find(text), receipt.npos) << receipt;
    });
}

INSTANTIATE_TEST_SUITE_P(Till, HandheldDeals, testing::ValuesIn(Deals),
                         [](const auto& deal) { return "Deal" + std::to_string(deal.index); });

TEST(Handheld, SellsFromTheEveningsMenuWhateverTheTillShows) {
    for (const uint16_t screen : {Screens::Sales, Screens::OpenTracks}) {
        TillFolder().Run([=](Till& till) {
            Serving camille(till);
            // Signs the waiter off on the sales screen, or goes to the list of tables. The menu
            // that has begun must decide the price in both cases, 5.00, though the till shows
            // something else or nobody is there.
            if (screen == Screens::Sales)
                camille.Post(Command::Operator); // nobody is signed on any more
            else
                till.Do([&] { Screen_GoTo(till.Records().Event, screen); });
            EXPECT_EQ(till.Screen(), screen);
            till.Do(BeginEvening);
            till.Do([] {});
            Handheld hugo(Handheld::Listen(till), 1, 2);
            HxuOrder order{};
            order.Number = 5;
            Handheld::Add(order, RowType::Item, Cappuccino);
            EXPECT_EQ(hugo.Order(order), 0);
            EXPECT_EQ(hugo.Pay(5), 0);
            EXPECT_EQ(Books_Of(till).Journal, std::vector<int32_t>{500});
        });
    }
}

TEST(Handheld, SellsFromTheMenuThatItsWaiterHasChosen) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // Menu 1 sells from the second list at 5.00 and menu 2 from the third at 10.00. n
            // serves as the number of the waiter, of the menu and of the price list that is
            // changed, the last counted from 0.
            for (const uint16_t n : {1, 2}) {
                MenuRecord menu{};
                CWaiterCursor waiter;
                menu.Enabled = 1;
                menu.PriceList = n + 1;
                waiter.Read(n);
                waiter.Record.MenuSlots = 0x21;
                EXPECT_TRUE(MasterEdit<MenuRecord>::Store(n, menu) && waiter.Write());
                SetPrice(n, n * 500);
            }
        });
        const uint16_t port = Handheld::Listen(till);
        // Each waiter signs on at the till, chooses his menu and leaves. The second choice must
        // not replace the first waiter's: the terminals below expect 10.00 for waiter 2 and 5.00
        // for waiter 1.
        for (const uint8_t menu : {2, 1}) { // each his own
            Serving at(till, menu == 2 ? "2222" : "1234");
            at.Post(Command::MenuSet, menu);
            at.Function(Command::Quit);
        }
        for (const auto& [waiter, price] : {std::pair<uint8_t, int32_t>(2, 1000), {1, 500}}) {
            HxuOrder order{};
            order.Number = waiter;
            Handheld::Add(order, RowType::Item, Cappuccino);
            EXPECT_EQ(Handheld(port, waiter, waiter).Order(order), 0);
            EXPECT_EQ(TotalOf(till, waiter), price);
        }
    });
}

// Reads one column of the signed documents, from those rows alone whose letter says that they are
// payments. It reads the till's files, so it has to run on the till's thread.
std::vector<std::string> SignedOfPayments(FiscalColumn column) {
    std::vector<std::string> fields;
    CsvFields<FiscalColumn, FiscalColumns> row;
    CsvLines rows(FiscalDocuments_File());
    for (std::string line; rows.Next(line) == CsvLines::Line;)
        if (row.Parse(line) && row[FiscalColumn::RowLetter] == "P") fields.emplace_back(row[column]);
    return fields;
}

TEST(Handheld, ForeignMoneyIsSignedAsTheGuestCountedIt) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            TableCursor<CurrencyRecord> dollar;
            std::strcpy(dollar.Record.Name, "USD");
            // 1100 means 1.10 dollars for a euro. The bill of 58.20 is thus signed with 64.02 in
            // the currency's own column, while the journal keeps euros.
            dollar.Record.Rate = 1100;
            EXPECT_TRUE(dollar.Write(1));
            ChangeCheque([](PaymentRecord& payment) { payment.Currency = payment.IsCash = 1; });
        });
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        EXPECT_EQ(PayWith(hugo, Cheque, 0), 0);
        Books_Of(till).ExpectTotals({5820});
        till.Do([] { EXPECT_EQ(SignedOfPayments(FiscalColumn::CurrencyAmount), std::vector<std::string>{"64,02"}); });
    });
}

TEST(Handheld, AVoucherOfTheHousePaysWhatIsPrintedOnIt) {
    TillFolder().Run([](Till& till) {
        // The payment has a fixed value of 10.00. The bill of 58.20 is closed with it, and the
        // report counts one voucher of 10.00, its own value and not the bill's.
        till.Do([] { ChangeCheque([](PaymentRecord& voucher) { voucher.Price = 1000; }); });
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        EXPECT_EQ(PayWith(hugo, Cheque, 0), 0);
        Books_Of(till).ExpectTotals({5820});
        till.Do([] { EXPECT_EQ(Counted(StatOf(StatKind::Payment, Cheque)), "1 x 1000"); });
    });
}

TEST(Handheld, WhoServesOnlyWithItIsAtWork) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CWaiterCursor hugo;
            hugo.Read(2);
            // With limited hours a waiter has to be at work. He signs on at no till; his first
            // request from the terminal is what clocks him in, and the query afterwards confirms
            // it.
            hugo.Record.MaxWorkingHours = 8;
            EXPECT_TRUE(hugo.Write());
        });
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Ask(TableRequest, 5), 69);
        till.Do([] { EXPECT_TRUE(Attendance_Step(ClockStep::Query, 2, 1)); });
    });
}

TEST(Handheld, WhoSignsOnAtATillRightAfterHisOrderIsNotAtAnother) {
    LinkedTills shop;
    const int port = shop.Server.Ask([](Till& till) { return int{Handheld::Listen(till)}; });
    // This terminal lives in the test's own process and reaches the server through its port. So an
    // order's answer and the sign-on at the client follow each other without delay, and ten rounds
    // give the tickets of earlier orders a chance to be still under way.
    Handheld camille(static_cast<uint16_t>(port), 1, 1);
    for (int order = 0; order < 10; order++) { // some are still at the printers then
        EXPECT_EQ(camille.Order(SteaksFor(5)), 0);
        Staff::SignOn(shop.Client, Staff::Manager);
        shop.Client.Do(SignOff);
    }
}

TEST(Handheld, WhoPaysOrdersNothingAnew) {
    TillFolder().Run([](Till& till) {
        constexpr uint8_t bar = 2;
        till.Do([] { SetupEdit()->OrderCopyPrinter = bar; });
        Handheld hugo(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Cappuccino);
        EXPECT_EQ(hugo.Order(order), 0);
        // Paying must not send the coffee to the bar again. The order and its copy make two
        // sheets; a payment that ordered anew would add more.
        EXPECT_EQ(PayWith(hugo, Cheque, 0), 0);
        EXPECT_EQ(Books_Of(till).Bar.size(), 2u) << "the order and its copy";
    });
}

TEST(Handheld, AMenuIsTakenBackWithItsDishes) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Cappuccino);
        for (const auto& [type, item] :
             {std::pair(RowType::ComboMenu, Combo), {RowType::Item, RibSteak}, {RowType::OpenCombo, Combo}}) {
            HxuOrderRow& row = Handheld::Add(order, type, item, 2);
            // Parts is a set of bits, one for each menu of the group: 3 covers the first and the
            // second. The third row stands for a choice that is still open, here the dessert at
            // position 3.
            row.LinkGroup = 1, row.Parts = 3;
            row.MenuPosition = type == RowType::OpenCombo ? 3 : item == RibSteak ? 2 : 0;
        }
        EXPECT_EQ(hugo.Order(order), 0);
        const auto leaveMenus = [&](uint16_t menus) {
            order = hugo.Open(5);
            for (HxuOrderRow& row : order.Row)
                if (row.Type == RowType::ComboMenu) row.Quantity = menus;
            return hugo.Order(order);
        };
        // One menu with two rib steaks doesn't add up, and the till can't know which to drop, so
        // it refuses. When both rows come down to one, with Parts 1, it accepts, and lowers the
        // open choice by itself though that row still says 2.
        EXPECT_EQ(leaveMenus(1), -1) << "which steak goes with it?";
        for (HxuOrderRow& row : order.Row)
            if (row.LinkGroup && row.Type != RowType::OpenCombo) row.Quantity = row.Parts = 1;
        EXPECT_EQ(hugo.Order(order), 0);
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 5, bill));
            EXPECT_EQ(bill.Row[FindRow(bill, RowTypes{RowType::OpenCombo})].Quantity, 1)
                << "one dessert is left to choose";
        });
        // Only the menu's row is set to 0, yet its dishes go with it, and the cappuccino alone
        // remains.
        EXPECT_EQ(leaveMenus(0), 0);
        EXPECT_EQ(TotalOf(till, 5), 420);
    });
}

TEST(Handheld, AMenuIsNotPaidAloneWhileItsDessertIsStillToBeChosen) {
    constexpr uint16_t egg = 701, later = 1003;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Sell("Menus", "du chef");
        for (const uint16_t dish : {egg, uint16_t{RibSteak}}) till.TouchKey(Command::Item, dish);
        // Puts the dessert off until later, so the menu is sold with a choice that is still open.
        // It can't be paid while that is so, but the Noisette beside it can, which leaves 2700 +
        // 600.
        till.TouchKey(static_cast<Command>(EventCode::Button), later);
        till.TouchKey(Command::Done);
        till.TouchKey(Command::Done);
        Handheld camille(Handheld::Listen(till), 1, 1);
        camille.AwaitFree(5);
        HxuOrder order = camille.Open(5);
        for (HxuOrderRow& row : order.Row)
            if (row.LinkGroup) row.Quantity = 0;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(camille.Order(order, CloseBill), -1);
        EXPECT_EQ(camille.Pay(5, Noisette), 0);
        EXPECT_EQ(TotalOf(till, 5), 2700 + 600);
    });
}

TEST(Handheld, OneMoreOfAMenuIsTakenBackAlone) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        for (const auto& [type, item] : {std::pair(RowType::ComboMenu, Combo), {RowType::Item, RibSteak}}) {
            HxuOrderRow& row = Handheld::Add(order, type, item);
            row.LinkGroup = row.Parts = 1, row.MenuPosition = item == RibSteak ? 2 : 0;
        }
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        // Raises the menu and its dish together and lets Parts name both menus. The rows keep a
        // quantity of 2 on the terminal, but one menu must remain separable: marking it marks its
        // two rows and not the second menu's.
        for (HxuOrderRow& row : std::span(order.Row, order.RowCount))
            if (row.LinkGroup) row.Quantity = 2, row.Parts = 3;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 2 * (2700 + 600));
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 5, bill));
            Track_MarkRow(bill, FindRow(bill, RowTypes{RowType::ComboMenu}), false, MarkUnit::Line);
            EXPECT_EQ(bill.MarkedCount, 2) << "a menu with its dish";
        });
    });
}

TEST(Handheld, EachMenuThatIncludesItsSupplementsCostsTheSame) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor menu;
            EXPECT_TRUE(menu.Read(Combo));
            menu.Record.ExtraPriceIncluded = 1;
            EXPECT_TRUE(menu.Write());
        });
        Handheld hugo(Handheld::Listen(till), 1, 2);
        const auto add = [](HxuOrder& order, RowType type, uint16_t item, uint32_t part) {
            HxuOrderRow& row = Handheld::Add(order, type, item);
            row.LinkGroup = 1, row.Parts = part, row.MenuPosition = type == RowType::Item ? 2 : 0;
        };
        HxuOrder order{};
        order.Number = 5;
        add(order, RowType::ComboMenu, Combo, 1);
        add(order, RowType::Item, RibSteak, 1);
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        for (HxuOrderRow& row : order.Row)
            if (row.Type == RowType::ComboMenu) row.Quantity = 2, row.Parts = 3;
        constexpr uint16_t duck = 804;
        add(order, RowType::Item, duck, 2);
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 2 * 2700);
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 5, bill));
            Track_MarkRow(bill, FindRow(bill, RowTypes{RowType::ComboMenu}), false, MarkUnit::Line);
            int32_t price = 0;
            // Adds up what belongs to the first menu. Its supplement may stand on another row than
            // its price, so only the sum of the marked rows has to be 2700.
            for (const TrackRow& row : Rows(bill)) price += row.Marked ? row.Amount : 0;
            EXPECT_EQ(price, 2700);
        });

        order = {};
        order.Number = 6;
        add(order, RowType::ComboMenu, Combo, 3);
        order.Row[0].Quantity = 2;
        add(order, RowType::Item, RibSteak, 1);
        add(order, RowType::Item, duck, 2);
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(6);
        order = hugo.Open(6);
        // Lowers the menu and the rib steak by one and leaves the duck alone. So the guest with
        // the rib steak pays, and the menu with the duck stays on the bill for 27.00.
        for (HxuOrderRow& row : std::span(order.Row, order.RowCount))
            if (row.Index != duck) row.Quantity--, row.Parts = 1;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(hugo.Order(order, CloseBill), 0);
        EXPECT_EQ(TotalOf(till, 6), 2700) << "one has paid his";
    });
}

TEST(Handheld, WhatIsTakenBackOnItBeforeItIsSentIsToldByItsWaiter) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        const auto send = [&](HxuOrder order, uint16_t command) {
            // Adds to each message two pieces for 8.40 that were taken back on the terminal before
            // it was sent. The till never saw them and has only the terminal's word. Each of the
            // two rounds sends three messages, so the report must show 6 * 2 = 12 pieces and 6 *
            // 840 = 5040.
            order.VoidedQuantity = 2, order.VoidedAmount = 840;
            return hugo.Order(order, command);
        };
        for (const bool isPaid : {true, false}) {
            HxuOrder order{};
            order.Number = 5;
            Handheld::Add(order, RowType::Item, Steak);
            EXPECT_EQ(send(order, HXU_CMD_ORDER), 0);
            order = hugo.Open(5);
            order.Row[0].Quantity = 0;
            HxuOrder shown = order;
            // The pre-bill goes out on a copy, so that the order itself stays free for what
            // follows: a receipt in the first round, and in the second a plain order that takes
            // the steak back.
            Handheld::Add(shown, RowType::Document, Serving::PreBill);
            EXPECT_EQ(send(shown, CloseBill), 0);
            uint16_t command = HXU_CMD_ORDER;
            if (isPaid) {
                Handheld::Add(order, RowType::Document, Serving::Receipt);
                command = CloseBill;
            }
            EXPECT_EQ(send(order, command), 0);
        }
        till.Do([] { EXPECT_EQ(Counted(StatOf(2, WaiterItem::QuickErased)), "12 x 5040"); });
    });
}

TEST(Handheld, ASetMenuComesAndGoesWithItsDishes) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Noisette);
        Handheld::Add(order, RowType::Menu, SetMenu);
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        // Adds one to each row with a quantity, the Noisette excepted. The menu and its dishes
        // thus grow together, and the total is 210 + 2 * 1100 = 2410.
        for (HxuOrderRow& row : order.Row) row.Quantity += row.Quantity && row.Index != Noisette;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 210 + 2 * 1100);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        // Tries to put a cent on the dishes of the menu, which stand there with 0. They have no
        // price of their own to change, so the order is refused.
        for (HxuOrderRow& row : order.Row) row.Amount += row.Amount == 0 && row.Type == RowType::Item;
        EXPECT_EQ(hugo.Order(order), -1) << "its dishes have no price";
        order = hugo.Open(5);
        for (HxuOrderRow& row : order.Row)
            if (row.Type == RowType::Menu) row.Quantity = 0;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(hugo.Pay(5), 0);
        const Books books = Books_Of(till);
        books.ExpectTotals({210});
        EXPECT_EQ(books.Receipts.at(0).find("Confit"), std::string::npos) << books.Receipts[0];
        // Three sheets: the order, the one more, and what was taken back. Each of them has to name
        // the dish, not just the menu.
        ASSERT_EQ(books.Kitchen.size(), 3u);
        for (const std::string& sheet : books.Kitchen) EXPECT_NE(sheet.find("Confit"), std::string::npos) << sheet;

        order = hugo.Ordered(6, RowType::Menu, SetMenu, 2);
        // A dish beyond those of its two menus is no part of them. It is cooked as one more and
        // sold at its own price: 2 * 1100 + 1950 = 4150.
        order.Row[1].Quantity++;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 6), 2 * 1100 + 1950) << "who wants another confit gets and pays it";
        const std::string more = Books_Of(till).Kitchen.back();
        EXPECT_NE(more.find("\n 1 x Confit"), more.npos) << more;
    });
}

TEST(Handheld, AnotherSetMenuForTwoBringsTwoOfItsDishWithoutAPrice) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor menu;
            ASSERT_TRUE(menu.Read(SetMenu));
            Composition forTwo = Composition_Read(menu);
            std::vector<Component>& parts = forTwo.Levels.at(0).Parts;
            // Doubles the first dish of the menu, so that one menu brings two of it. With equal
            // rows joined, this dish has twice the quantity of the menu; a till that expected one
            // for each menu would sell the others at their price.
            parts.insert(parts.begin(), Component(parts.at(0)));
            EXPECT_TRUE(Composition_Save(menu, forTwo));
            ChangeRecord<CTrackSetupCursor>(1, [](auto& tables) { tables.AutoCompacting = 1; });
        });
        Handheld hugo(Handheld::Listen(till), 1, 1);
        HxuOrder order = hugo.Ordered(5, RowType::Menu, SetMenu);
        for (HxuOrderRow& row : std::span(order.Row, order.RowCount)) row.Quantity *= 2;
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 2 * 1100);
    });
}

TEST(Handheld, ASetMenuIsPaidWithItsDishes) {
    TillFolder().Run([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Noisette);
        Handheld::Add(order, RowType::Menu, SetMenu, 3);
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        order = hugo.Open(5);
        // Only the menu's own row is lowered, from 3 to 2, and its dishes still say 3. The paid
        // menu has to take its dishes along, so afterwards the menu and its two dishes each show
        // 2, beside the Noisette.
        for (HxuOrderRow& row : order.Row) row.Quantity -= row.Type == RowType::Menu;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(hugo.Order(order, CloseBill), 0);
        order = hugo.Open(5);
        EXPECT_EQ(order.RowCount, 4);
        for (const HxuOrderRow& row : order.Rows()) EXPECT_EQ(row.Quantity, row.Index == Noisette ? 1 : 2) << row.Index;
        // Pays the two menus that are left, 2200. No dish may stay behind without its menu, so a
        // single row remains, the Noisette.
        EXPECT_EQ(hugo.Pay(order, SetMenu), 0);
        EXPECT_EQ(hugo.Open(5).RowCount, 1) << "nothing is left of them";
        EXPECT_EQ(hugo.Pay(5), 0);
        Books_Of(till).ExpectTotals({1100, 2200, 210});
    });
}

TEST(Handheld, WhoGivesAwayAndWhoHasTheMoneyIsToldByName) {
    TillFolder().Run([](Till& till) {
        const uint16_t port = Handheld::Listen(till);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Cappuccino);
        Handheld::Add(order, RowType::Item, Noisette);
        Handheld::Add(order, RowType::Menu, SetMenu); // and its two dishes
        // Waiter 2 orders and waiter 1 serves the rest, so each sum below has to appear under
        // waiter 1, who gave away and cashed, and not under the one who opened the table.
        EXPECT_EQ(Handheld(port, 1, 2).Order(order), 0);
        Handheld camille(port, 2, 1);
        order = camille.Open(5);
        for (HxuOrderRow& row : order.Row) row.SecondTotal = row.Index == Cappuccino || row.Type == RowType::Menu;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(camille.Pay(5), 0);
        HxuOrder treat{};
        treat.Number = 6;
        Handheld::Add(treat, RowType::Covers, 1, 2); // who sit there for nothing
        Handheld::Add(treat, RowType::Item, Noisette).SecondTotal = 1;
        EXPECT_EQ(camille.Order(treat), 0);
        camille.AwaitFree(6);
        EXPECT_EQ(camille.Pay(6), 0);
        Books_Of(till).ExpectTotals({210, 0});
        till.Do([] {
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::BillsOffered)), "1 x 210");
            // The gifts are the cappuccino, the menu and its two dishes, four rows for 420 + 1100
            // = 1520. Table 6 was given away entirely and counts as one bill of 210 instead; its
            // free covers add nothing. Only the first table had a payment, so a single one is
            // signed.
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::RowsOffered)), "4 x 1520");
            EXPECT_EQ(SignedOfPayments(FiscalColumn::Operator), std::vector<std::string>{"1"});
        });
    });
}

TEST(Handheld, AReceiptListsNeitherGuestsWhoHaveLeftNorPricesOnTheHouse) {
    TillFolder().Run([](Till& till) {
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Covers, 1, 2);
        Handheld::Add(order, RowType::Item, Noisette);
        Handheld::Add(order, RowType::Menu, SetMenu).SecondTotal = 1;
        EXPECT_EQ(camille.Order(order), 0);
        order = camille.Open(5);
        // The two guests are taken off before the receipt, and the menu is a gift. The receipt
        // names the dish, but neither the covers nor a price of 0,00 for what is free.
        for (HxuOrderRow& row : order.Row)
            if (row.Type == RowType::Covers) row.Quantity = 0;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(camille.Pay(5), 0);
        const std::string receipt = Books_Of(till).Receipts.at(0);
        EXPECT_NE(receipt.find("Confit"), receipt.npos) << receipt;
        for (const char* text : {"Cover", " 0,00"}) EXPECT_EQ(receipt.find(text), receipt.npos) << receipt;
    });
}

TEST(Handheld, OneMoreOfALineWithAPercentageHasItToo) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t half = 12, oneOff = 13;
        till.Do([] {
            CDiscountCursor discount;
            // 5000 stands for 50 %, and 100 with IsAmount for 1.00. The table's cappuccino comes
            // to 210 and its Noisette to 110.
            discount.Record.Value = 5000;
            EXPECT_TRUE(discount.Write(half));
            discount.Record.IsAmount = 1, discount.Record.Value = 100;
            EXPECT_TRUE(discount.Write(oneOff));
        });
        Serving waiter(till);
        Table_Touch(till, 4);
        till.TouchText("Cappuccino");
        waiter.Post(Command::PercentDiscount, half);
        till.TouchText("Noisette");
        waiter.Post(Command::FixedDiscount, oneOff);
        till.TouchKey(Command::Done);
        EXPECT_EQ(TotalOf(till, 4), 210 + 110);
        Handheld terminal(Handheld::Listen(till), 1, 1);
        HxuOrder order = terminal.Open(4);
        // Doubles the dishes and the rows that belong to them. The percentage applies to both
        // cappuccinos, while the 1.00 is taken off the line once: 2 * (210 + 210) - 100 = 740.
        for (HxuOrderRow& row : order.Row) row.Quantity *= 2;
        EXPECT_EQ(terminal.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 4), 2 * (210 + 210) - 100) << "an amount comes off once";

        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Noisette", "3");
        waiter.Function("300", Command::FixedDiscount);
        till.TouchKey(Command::Done);
        // The discount of 3.00 lies on three Noisettes for 6.30. With two left it fits into 4.20,
        // so the first attempt passes. With one left, 2.10 is too little, and as the rest must not
        // come off the cappuccino, the second is refused.
        for (const int answer : {0, -1}) { // it stays with the others, and never comes off the other cup
            terminal.AwaitFree(5);
            order = terminal.Open(5);
            --order.Row[1].Quantity;
            EXPECT_EQ(terminal.Order(order), answer);
        }
        EXPECT_EQ(TotalOf(till, 5), 420 + 2 * 210 - 300);
        // Uses the order that was just refused and makes its Noisette a gift. With the line given
        // away, the discount goes too, and the cappuccino's 420 remains.
        order.Row[1].SecondTotal = 1;
        EXPECT_EQ(terminal.Order(order), 0) << "of a gift nothing comes off";
        EXPECT_EQ(TotalOf(till, 5), 420);
    });
}

TEST(Handheld, WhatItTakesOffTheServiceAfterThePreBillIsToldThoughMoreIsOrdered) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            constexpr uint16_t service = 9;
            CDiscountCursor charge;
            charge.Record.Value = 1000;
            CTrackSetupCursor tables = TrackSetup_Of(0);
            // A service charge of 10 % on tables. What is taken off a bill after its pre-bill
            // therefore also lowers the service, and that part has to be told as well.
            tables.Record.DiscountSurcharge = service;
            EXPECT_TRUE(charge.Write(service) && tables.Write());
        });
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Steak);
        Handheld::Add(order, RowType::Item, Cappuccino);
        EXPECT_EQ(camille.Order(order), 0);
        order = camille.Open(5);
        for (HxuOrderRow& row : order.Row) row.Quantity = 0;
        Handheld::Add(order, RowType::Document, Serving::PreBill);
        EXPECT_EQ(camille.Order(order, CloseBill), 0);
        order = camille.Open(5);
        // One steak is lowered by 10.00, the cappuccino for 4.20 is taken off, and a new steak is
        // ordered in the same message. The total rises, (790 + 1790) * 1.1 = 2838, but this must
        // not hide what was taken off.
        order.Row[0].Amount = 790; // 10.00 less
        order.Row[1].Quantity = 0; // 4.20
        Handheld::Add(order, RowType::Item, Steak);
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), (790 + 1790) * 11 / 10);
        EXPECT_EQ(camille.Pay(5), 0);
        order = {};
        order.Number = 6;
        for (const uint16_t item : {Steak, Cappuccino}) Handheld::Add(order, RowType::Item, item);
        Handheld::Add(order, RowType::Document, Serving::PreBill);
        EXPECT_EQ(camille.Order(order), 0);
        camille.AwaitFree(6);
        order = camille.Open(6);
        order.Row[1].SecondTotal = 1; // while they pay
        EXPECT_EQ(camille.Pay(order), 0);
        Books_Of(till);
        till.Do([] {
            // 1000 + 420 = 1420 in two pieces. The service on it is 142, and that on the
            // cappuccino given away at table 6 is 42, together 184 and no piece.
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::VoidedAfterNote)), "2 x 1420");
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "0 x 184");
        });
    });
}

// What a waiter without rights could send from a terminal to make a bill smaller.
struct Trick {
    // Enter fills an otherwise empty order, which waiter 3 then sends for a table of its own.
    // Total is what the bill must come to; a 0 also means that the terminal gets a refusal.
    const char* Name;
    void (*Enter)(HxuOrder&);
    int32_t Total; // 0: refused
};
const Trick Tricks[] = {
    {"a price of his own", [](HxuOrder& order) { Handheld::Add(order, RowType::Item, Steak).Amount = 100; }, 0},
    {"a part of no menu",
     [](HxuOrder& order) {
         // A dish of a menu costs nothing by itself. Without the menu's own row it would be free,
         // so it has to be refused.
         HxuOrderRow& part = Handheld::Add(order, RowType::Item, Steak);
         part.MenuPosition = 2, part.LinkGroup = 1;
     },
     0},
    {"two dishes in one menu",
     [](HxuOrder& order) {
         Handheld::Add(order, RowType::ComboMenu, Combo).LinkGroup = 1;
         // Two steaks at the one place that a single menu has for its main dish: the second would
         // come free.
         HxuOrderRow& part = Handheld::Add(order, RowType::Item, Steak, 2);
         part.MenuPosition = 2, part.LinkGroup = 1;
     },
     0},
    {"cheese without its weight", [](HxuOrder& order) { Handheld::Add(order, RowType::Item, Cheese); }, 0},
    {"cheese for another amount than its weight's",
     [](HxuOrder& order) {
         HxuOrderRow& cheese = Handheld::Add(order, RowType::Item, Cheese);
         // The terminal claims a price of 0.01, but the weight decides. 250 g are entered at 8.00
         // and the claim is passed over.
         cheese.Weighed = 1, cheese.Amount = 1;
         HxuOrderRow& weight = Handheld::Add(order, RowType::ItemSurcharge, Grammes);
         weight.Weighed = 1, weight.Amount = 250;
     },
     800},
    {"a steak by the gramme",
     [](HxuOrder& order) {
         Handheld::Add(order, RowType::Item, Steak);
         // The modifier for grammes behind a dish that isn't weighed; one gramme would make it
         // almost free.
         Handheld::Add(order, RowType::ItemSurcharge, Grammes).Amount = 1;
     },
     0},
    {"another price list", [](HxuOrder& order) { Handheld::Add(order, RowType::Item, Steak).PriceLevel = 1; }, 1790},
    {"an account of nobody",
     [](HxuOrder& order) {
         Handheld::Add(order, RowType::Item, Steak);
         // The whole price is put on an account, but the order names nobody whose account it is.
         Handheld::Add(order, RowType::Payment, PaymentAccount).Amount = 1790;
     },
     0},
    {"cheese with an extra in place of its weight",
     [](HxuOrder& order) {
         Handheld::Add(order, RowType::Item, Cheese);
         // An extra follows the cheese in the place where its weight is expected. It must not be
         // taken for the weight.
         Handheld::Add(order, RowType::ItemSurcharge, 7);
     },
     0},
    {"a hundred at once", [](HxuOrder& order) { Handheld::Add(order, RowType::Item, Steak, 100); }, 0},
    {"more money than can be typed",
     [](HxuOrder& order) {
         Handheld::Add(order, RowType::Item, Steak);
         // 100,000.00 in cash.
         Handheld::Add(order, RowType::Payment, PaymentCash).Amount = 10'000'000;
     },
     0},
};

TEST(Handheld, WhoMayNotLowerAPriceDoesSoNeitherFromATerminal) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor steak;
            steak.Read(Steak);
            // Makes the steak cost 1.00 in the second list, so that the trick with another list
            // would pay if the till believed the terminal. It must come to 17.90.
            steak.Record.Prices[1] = 100;
            EXPECT_TRUE(steak.Write());
        });
        const uint16_t port = Handheld::Listen(till);
        Handheld camille(port, 1, 1), lea(port, 2, 3);
        uint16_t table = 10;
        for (const Trick& trick : Tricks) {
            HxuOrder order{};
            // The tables are given out in the order of the list, 11 for the first trick. The
            // checks after the loop count on the weighed cheese at table 15, so a trick put in
            // before it would move it.
            order.Number = ++table;
            trick.Enter(order);
            EXPECT_EQ(lea.Order(order), trick.Total ? 0 : -1) << trick.Name;
            EXPECT_EQ(TotalOf(till, table), trick.Total) << trick.Name;
        }

        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Steak);
        EXPECT_EQ(lea.Order(order), 0);
        order = lea.Open(5);
        order.Row[0].Quantity = 0, order.Row[0].SecondTotal = 1;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(lea.Order(order, CloseBill), -1) << "given away while paying";

        order = lea.Open(15); // the cheese
        // Sends a second weight of one gramme for the cheese that is on the bill already. Waiter 3
        // must not lower its price that way. The table is then left, as waiter 1 needs it.
        HxuOrderRow& weight = Handheld::Add(order, RowType::ItemSurcharge, Grammes);
        weight.Weighed = 1, weight.Amount = 1;
        EXPECT_EQ(lea.Order(order), -1) << "weighed again";
        lea.Ask(LeaveTable, 15);
        order = camille.Open(15);
        // Waiter 1 may change prices. The cheese goes from 8.00 to 6.00, and one more on the line
        // costs the agreed 6.00 too, not what its weight would give.
        order.Row[0].Amount = 600;
        EXPECT_EQ(camille.Order(order), 0);
        order = camille.Open(15);
        ++order.Row[0].Quantity;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 15), 1200) << "one more for the price that was agreed";

        order = {};
        order.Number = 6;
        // An amount is for the whole line, so the two steaks cost 1.10 each.
        Handheld::Add(order, RowType::Item, Steak, 2).Amount = 220;
        EXPECT_EQ(camille.Order(order), 0);
        till.Do([] {
            CPluCursor steak;
            steak.Read(Steak);
            CGroupCursor group;
            group.Read(steak.Record.GroupIndex);
            group.Record.MaxPrice = 3000;
            EXPECT_TRUE(group.Write());
        });
        order = camille.Open(6);
        // 6002 for two is 30.01 each, one cent above the highest price of the group.
        order.Row[0].Amount = 6002;
        EXPECT_EQ(camille.Order(order), -1) << "dearer than its group allows";
        Serving waiter(till);
        waiter.OpenTable("7");
        waiter.Sell("Coffee", "Noisette");
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function("200", Command::FixedDiscount);
        till.TouchKey(Command::Done);
        order = camille.Open(7);
        // The cappuccino carries a discount of 2.00, and its price would fall to 1.00. The other
        // 1.00 would have to come off the Noisette, so the change is refused.
        order.Row[1].Amount = 100;
        EXPECT_EQ(camille.Order(order), -1) << "its discount would come off the other one";
        order = camille.Open(6);
        order.Row[0].Quantity = 3;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(camille.Pay(6), 0);
        // Three at 1.10 make 330; the third has taken the price of the line. The report tells the
        // difference to the normal price, 3 * 1790 - 330 = 5040.
        Books_Of(till).ExpectTotals({330}); // each costs what the others do
        till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "2 x 5040"); }); // 53.70 less 3.30
    });
}

TEST(Handheld, WhatAModifierTakesOffADishIsInTheReport) {
    enum : uint16_t { Child = 8, Typed = 9 };
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CModifierCursor modifier;
            ModifierRecord& less = modifier.Record;
            less.Type = ModifierType::Item;
            less.IsAmount = less.ReducePrice = less.FreePrice = 1;
            EXPECT_TRUE(modifier.Write(Typed));
        });
        Handheld lea(Handheld::Listen(till), 1, 3);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Steak);
        // The first steak has 17.00 typed off and costs 0.90. The second is sold to a child with
        // 30 % less, 12.53, which is a price of the shop and not a favour of the waiter.
        Handheld::Add(order, RowType::ItemDiscount, Typed).Amount = 1700;
        Handheld::Add(order, RowType::Item, Steak);
        Handheld::Add(order, RowType::PercentOff, Child); // as the shop sells it
        EXPECT_EQ(lea.Order(order), 0);
        order = lea.Open(5);
        // Comes at the end and so behind the second steak: 1253 - 1000 = 253. Together with the 90
        // the bill is 343.
        Handheld::Add(order, RowType::ItemDiscount, Typed).Amount = 1000;
        EXPECT_EQ(lea.Order(order), 0);
        EXPECT_EQ(lea.Pay(5), 0);
        Books_Of(till).ExpectTotals({90 + 1253 - 1000});
        till.Do([] {
            // The 17.00 came with the order and the 10.00 after it, so they stand in different
            // columns. The child's reduction is in neither.
            EXPECT_EQ(Counted(StatOf(3, WaiterItem::QuickErased)), "1 x 1700");
            EXPECT_EQ(Counted(StatOf(3, WaiterItem::Voided)), "1 x 1000");
        });
    });
}

TEST(Handheld, WhatIsTakenAwayHasItsOwnPriceAndVat) {
    constexpr uint16_t child = 8;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ProgramTakeAway({Noisette}, 190);
            // While the shop sells from its second list, the cappuccino is free and a Noisette
            // costs the 1.90 set up above. What is ordered now has to keep these prices after the
            // first list is back.
            SetPrice(1, 0);
            EXPECT_TRUE(PriceList_SetDefault(1));
        });
        Handheld hugo(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Item, Noisette, 2);
        Handheld::Add(order, RowType::Item, Cappuccino);
        EXPECT_EQ(hugo.Order(order), 0);
        till.Do([] { EXPECT_TRUE(PriceList_SetDefault(0)); });

        order = hugo.Open(5);
        // Raises the Noisettes to three at 1.90 and the free cappuccinos to two at nothing. The
        // Noisette that is added below is taken away by a child, 190 less 30 % is 133, so the bill
        // is 3 * 190 + 133 = 703.
        for (int line : {0, 1}) ++order.Row[line].Quantity; // one more of what was free is free, too
        Handheld::Add(order, RowType::Item, Noisette);
        Handheld::Add(order, RowType::ItemSurcharge, TakeAwayModifier);
        Handheld::Add(order, RowType::PercentOff, child);
        EXPECT_EQ(hugo.Order(order), 0);
        EXPECT_EQ(hugo.Pay(5), 0);
        const Books books = Books_Of(till);
        books.ExpectTotals({3 * 190 + 133});
        const std::string& receipt = books.Receipts.at(0);
        // 6.66 without VAT and 0.37 of it make the 7.03, so the whole bill was taxed at one rate.
        EXPECT_NE(receipt.find("6,66        0,37"), receipt.npos) << receipt;

        till.Do([] { ProgramTakeAway({Combo}, 2000); });
        // Gives the rib steak the VAT code 2 for what is taken away, which is compared below.
        till.Do([] { ChangeRecord<CPluCursor>(RibSteak, [](auto& steak) { steak.SetTaxIndex(1, 2); }); });
        // The modifier for taking away stands once behind the menu and once behind its dish.
        // Either way the whole menu is taken away: it costs 2000 + 600, and each row for an
        // article has the VAT code 2.
        for (const uint16_t taken : {Combo, RibSteak}) { // the menu, or each of its dishes
            order = {};
            order.Number = taken;
            for (const auto& [type, item] : {std::pair(RowType::ComboMenu, Combo), {RowType::Item, RibSteak}}) {
                HxuOrderRow& row = Handheld::Add(order, type, item);
                row.LinkGroup = row.Parts = 1, row.MenuPosition = item == RibSteak ? 2 : 0;
                if (item == taken) Handheld::Add(order, RowType::ItemSurcharge, TakeAwayModifier);
            }
            EXPECT_EQ(hugo.Order(order), 0);
            till.Do([&] {
                TrackRecord bill{};
                EXPECT_TRUE(Track_Load(0, taken, bill));
                EXPECT_EQ(bill.RunningTotal, 2000 + 600);
                for (const TrackRow& row : Rows(bill)) EXPECT_TRUE(!LineRows(row) || row.VatCode == 2);
            });
        }
    });
}

TEST(Handheld, OneMoreOfWhatIsOnTheHouseIsSold) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.TouchLine(0);
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        till.TouchKey(Command::Done);
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order = camille.Open(5);
        // The one coffee on the bill is a gift. Raising its line to two must not give the second
        // one away as well, so 2.10 is due.
        ++order.Row[0].Quantity;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 5), 210);
    });
}

TEST(Handheld, GuestsAtTheCounterGetAReceiptEach) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        till.Do([] {
            SetupRecord setup = ::Setup();
            setup.BistrotDocument = Serving::Receipt;
            setup.AutoLevelCourse = 1;
            Setup_Use(setup);
            // The three cappuccinos together reach the offer and have 3.00 off, which is shared
            // out as 1.00 a cup. Seat 1 pays 420 - 100 = 320 and seat 3 pays 840 - 200 = 640,
            // although neither has three cups himself.
            Give("1;X;P105Q=3;$@300;"); // which each has for his own
        });
        HxuOrder order{};
        // The order has no table, as its number stays 0. Three cups belong to two seats, so two
        // receipts are expected and the drawer opens twice, for 960 in all. The seat numbers have
        // a gap, which must not give an empty receipt.
        for (const uint8_t seat : {1, 3, 3}) Handheld::Add(order, RowType::Item, Cappuccino).Seat = seat;
        for (HxuOrderRow& row : order.Row) row.Course = 1; // which nobody calls for who has paid
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(order), 0);
    });
    // Waits until the parcel that the server keeps during the sale is gone, so that the books are
    // complete when they are read.
    shop.Server.Until([] { return TrackIndex_CollectKinds(1 << HotelKind).empty(); });
    shop.Client.Do([] { EXPECT_EQ(Staff::DrawerOpened(), 2); });
    shop.Client.Until([] { return SystemData_Get().DrawerCashTotal == 960; });
    shop.Server.Do([](Till& till) {
        const Books books = Books_Of(till);
        books.ExpectTotals({320, 640});
        EXPECT_EQ(Staff::TimesOn(books.Bar, "Cappuccino"), 1);
    });
    shop.Client.Do([](Till& till) { // one pays for both, and leaves a tip
        HxuOrder order{};
        for (const uint8_t seat : {1, 2}) Handheld::Add(order, RowType::Item, Noisette).Seat = seat;
        // Two seats, but one payment of 5.00 for 4.20. The payment can't be divided between
        // receipts; the 0.80 more is a tip, and the whole 500 is counted as paid.
        Handheld::Add(order, RowType::Payment, Cheque).Amount = 500;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(Handheld(Handheld::Listen(till), 2, 2).Order(order), 0);
    });
    shop.Server.Until([] { return TrackIndex_CollectKinds(1 << HotelKind).empty(); });
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, 320 + 640 + 500); });
}

TEST(Handheld, ATableIsFreeWhenEachGuestHasPaidHisOwn) {
    const auto serve = [](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        HxuOrder order{};
        order.Number = 5;
        Handheld::Add(order, RowType::Covers, 1, 2);
        for (const uint16_t item : {Noisette, Cappuccino}) Handheld::Add(order, RowType::Item, item);
        EXPECT_EQ(hugo.Order(order), 0);
        hugo.AwaitFree(5);
        // Each of the two guests pays one drink. The row with the covers is all that is left then,
        // and it must not keep the table occupied.
        for (const uint16_t item : {Noisette, Cappuccino}) EXPECT_EQ(hugo.Pay(5, item), 0);
        EXPECT_TRUE(Eventually([&] { return !Table_Stored(till, 5); }));
    };
    TillFolder().Run(serve);
    LinkedTills().Client.Do(serve);
}

TEST(Handheld, AShopThatPrintsNoReceiptsNeedsNoPrinterToCloseATable) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CDocumentCursor receipt;
            EXPECT_TRUE(receipt.Read(Serving::Receipt));
            // The receipt is neither printed nor has it a printer. Closing the bill must not wait
            // for one or report that it is missing.
            receipt.Record.DisablePrinting = 1;
            receipt.Record.Printer = 0;
            EXPECT_TRUE(receipt.Write());
        });
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        EXPECT_EQ(hugo.Pay(5), 0);
    });
}

TEST(Handheld, AMealVoucherPaysAgainWhenItsTableIsVoided) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        const auto order = [&](std::string_view table) {
            waiter.OpenTable(table);
            waiter.Sell("Coffee", "Cappuccino");
            // The voucher covers 4.00 of the 4.20 and is used up with that. When the terminal
            // takes everything back, it must be released, or the second scan for table 6 would be
            // refused and PaidTotal wouldn't be 400.
            till.Type("$" + VoucherCode(4711, 400, 2) + "\r");
            EXPECT_EQ(waiter.Bill().PaidTotal, 400);
            till.TouchKey(Command::Done);
        };
        order("5");
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder all = camille.Open(5);
        for (HxuOrderRow& row : all.Row) row.Quantity = 0;
        EXPECT_EQ(camille.Order(all), 0);
        EXPECT_FALSE(Table_Stored(till, 5));
        order("6");
    });
}

// Some shops open it when the guests ask for their bill.
TEST(Handheld, TheDrawerOpensForWhatItHasCashedWheneverTheReceiptOpensIt) {
    const auto pay = [](Till& till) {
        // In each round the record names another moment for opening the drawer, and the guests pay
        // differently: first with a payment of its own, then together with the order. Since it
        // opens once in each, the number of openings equals the moment, 1 and then 2.
        for (const uint8_t moment : {1, 2}) {
            till.Do([=] {
                CDocumentCursor receipt;
                EXPECT_TRUE(receipt.Read(Serving::Receipt));
                receipt.Record.OpenDrawer = moment;
                EXPECT_TRUE(receipt.Write());
            });
            Handheld hugo(Handheld::Listen(till), moment, 2);
            HxuOrder order = SteaksFor(5);
            if (moment == 2) Handheld::Add(order, RowType::Document, Serving::Receipt); // at once
            EXPECT_EQ(hugo.Order(order), 0);
            hugo.AwaitFree(5);
            EXPECT_EQ(moment == 1 ? hugo.Pay(5) : 0, 0);
            EXPECT_TRUE(Eventually([=] { return Staff::DrawerOpened() == moment; }));
        }
    };
    TillFolder().Run(pay);
    LinkedTills().Client.Do(pay);
}

// The waiter hears that it is paid.
void CloseWithoutPrinter(Till& till) {
    // The printer for receipts is switched off. The order is still answered with success, because
    // the money was taken; only the table stays, since its receipt isn't printed.
    std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "off";
    HxuOrder order = SteaksFor(5);
    Handheld::Add(order, RowType::Document, Serving::Receipt);
    EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(order), 0);
}

void IsTold(Till& till) {
    EXPECT_TRUE(Eventually([&] { return till.Shows("FINALIZATION"); }));
}
void IsToldNoMore(Till& till) {  // a moment after the handheld's answer
    EXPECT_TRUE(Eventually([&] { // messages take turns with the band, one a second
        // The message shares its place with others, so its absence for a moment proves nothing. It
        // must be missing for 2.5 seconds on end, more than two turns; if it is seen within them,
        // Eventually starts anew.
        for (const Deadline twoTurns(2500); !twoTurns.IsOver(); Thread_Sleep(50))
            if (till.Shows("FINALIZATION")) return false;
        return true;
    }));
}

TEST(Handheld, TheRoomShowsATableThatCouldNotBeClosedUntilItIs) {
    TillFolder().Run([](Till& till) {
        CloseWithoutPrinter(till);
        till.Do([] { EXPECT_EQ(TableState_Of({0, 5}, DayBook::Of(Date_TodayYYMMDD())).Picture, "PrintingErr"); });
        IsTold(till);
        // Removing the state file makes the printer work again. The second payment then succeeds
        // by printing what was missing, and the room shows the message no more.
        std::remove((Root_Folder() + "/host/devices/receipt.prn.state").c_str());
        Handheld hugo(Handheld::Listen(till), 1, 2);
        hugo.AwaitFree(5);
        EXPECT_EQ(hugo.Pay(5), 0);
        IsToldNoMore(till);
    });
}

TEST(Handheld, ATableThatCouldNotBeClosedIsToldAlsoAfterTheTillWasAwayUntilItIsGone) {
    LinkedTills shop;
    Staff::SignOn(shop.Client, Staff::Waitress);
    shop.Client.Do([](Till& till) {
        CloseWithoutPrinter(till);
        IsTold(till);
    });
    // The client forgets its message with the kill, and must learn from the server's bill that the
    // table still waits for its receipt.
    shop.Client.Kill();
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    Staff::SignOn(shop.Client, Staff::Waitress);
    shop.Client.Do(IsTold);
    shop.Unplug(true);
    Staff::SignOn(shop.Server, Staff::Manager);
    // The bill is erased while the client is cut off, so it gets no notice of it. Once linked
    // again it has to find that out and drop the message.
    shop.Server.Do([] { Staff::EraseBill(Staff::Table5); });
    shop.Unplug(false);
    Staff::WaitForLink(shop.Client);
    shop.Client.Do(IsToldNoMore);
}

TEST(Handheld, WhereItsGuestsHaveMovedOthersMayServeThem) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) { EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Order(SteaksFor(5)), 0); });
    Staff::BothSee(shop, 5, 3 * 1940);
    const std::string printer = shop.Server.Folder.Root + "/host/devices/kitchen.prn.state";
    // The server's kitchen printer is off while the move is answered, so its ticket is still
    // pending. The table must nevertheless become free for others at both tills once the printer
    // is back; the file is reached directly through the server's folder.
    std::ofstream(printer) << "off"; // the ticket takes its time
    shop.Client.Do([](Till& till) { EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 2).Move(5, 7), 0); });
    std::filesystem::remove(printer);
    Staff::BothSee(shop, 7, 3 * 1940);
}

TEST(Handheld, ThatOfAClientMakesAMenuOfWhatJoinedTablesHaveHad) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { SetupEdit()->AutoFrenchMenu = 1; });
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        // Table 5 has the starter and the duck, table 6 the tart. The client joins them through
        // the server, which has to find the menu in what was ordered separately: 2700 instead of
        // 3230.
        for (const auto& [table, dishes] : {std::pair(5, std::vector{701, 804}), {6, {1101}}}) {
            HxuOrder order{};
            order.Number = static_cast<uint16_t>(table);
            for (const int dish : dishes) Handheld::Add(order, RowType::Item, static_cast<uint16_t>(dish));
            EXPECT_EQ(hugo.Order(order), 0);
            hugo.AwaitFree(order.Number);
            hugo.Ask(Leave, order.Number);
        }
        EXPECT_EQ(hugo.Move(6, 5), 0);
    });
    Staff::BothSee(shop, 5, 2700);
}

void PrintPreBillsOnTerminals(LinkedTills& shop) {
    shop.Server.Do([] {
        CDocumentCursor preBill;
        preBill.Read(2);
        preBill.Record.BluetoothPrint = 1;
        EXPECT_TRUE(preBill.Write());
    });
}

std::string PreBillOf(uint16_t table, Handheld& hugo) { // as his terminal prints it
    std::string text;
    // The waiter, 2, stands in the top byte of the request. The text comes in pieces: a kind of 6
    // in the low byte means that another follows, and each piece with text is confirmed with its
    // number from the second byte. Another kind ends the loop. The result is empty when the till
    // prints nothing.
    hugo.Send(PreBillText, table | 2 << 24);
    for (uint8_t kind = 6; kind == 6;) {
        const Handheld::Frame piece = hugo.Receive();
        text.append(piece.Payload.begin(), piece.Payload.end());
        kind = piece.Head.Parameter & 0xFF;
        if (!piece.Payload.empty()) hugo.Send(PreBillText, (piece.Head.Parameter & 0xFF00) | 6);
    }
    return text;
}

TEST(Handheld, ThatOfAClientMovesCallsAndPrintsThroughTheServer) {
    LinkedTills shop;
    PrintPreBillsOnTerminals(shop);
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        // A table is busy until the kitchen has its ticket. The terminal waits for that and then
        // leaves the table, or the next step would meet its own lock.
        const auto whenFree = [&](uint16_t table) {
            hugo.AwaitFree(table);
            hugo.Ask(Leave, table);
        };
        for (const uint16_t table : {5, 6}) {
            EXPECT_EQ(hugo.Order(SteaksFor(table)), 0);
            whenFree(table);
        }
        EXPECT_EQ(hugo.Move(5, 7), 0);
        whenFree(7);
        EXPECT_EQ(hugo.Move(6, 7), 0);
        whenFree(7);
        EXPECT_EQ(hugo.Ask(NextCourse, 7), 0);
        whenFree(7);

        const std::string text = PreBillOf(7, hugo);
        EXPECT_NE(text.find("116,40"), text.npos) << text;

        // An answer of 0 means that the code was changed. The other two attempts must fail: the
        // first is for a manager, the second uses a code that already belongs to another waiter.
        // The server's records are checked for both below.
        hugo.Send(WaiterCode, 2, BytesOf("9876"));
        EXPECT_EQ(+hugo.Receive().Head.Parameter, 0u);
        hugo.Send(WaiterCode, 1, BytesOf("9875")); // of a manager
        EXPECT_NE(+hugo.Receive().Head.Parameter, 0u);
        hugo.Send(WaiterCode, 2, BytesOf("1234")); // which is his
        EXPECT_NE(+hugo.Receive().Head.Parameter, 0u);
    });
    shop.Server.Do([](Till& till) {
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 7, bill) && Track_AllCoursesCalled(bill));
            // The printed pre-bill has marked the bill as kept and provisional on the server, and
            // the six steaks of the joined tables make 6 * 1940 = 11640.
            EXPECT_TRUE(bill.KeepBill && bill.Provisional);
            EXPECT_EQ(TrackIndex_Totals(AllKinds).Total, 6 * 1940);
            EXPECT_EQ(CWaiterCursor().FindByCode("9876"), 2);
            EXPECT_EQ(CWaiterCursor().FindByCode("1234"), 1);
        });
    });
}

TEST(Handheld, WhatThatOfAClientTakesBackIsInStockOnce) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) {
        till->Do([] {
            CPluCursor steak;
            steak.Read(Steak);
            steak.Record.Stock = 1;
            EXPECT_TRUE(steak.Write());
            // Ten steaks at each till. Three are ordered and two come back, which leaves nine. Had
            // both tills counted the return, or the client counted it for itself and again for the
            // server, there would be more.
            Stock().PutEntry({Steak, 10, 0});
        });
    }
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(5)), 0);
        hugo.AwaitFree(5);
        HxuOrder order = hugo.Open(5);
        order.Row[0].Quantity = 1;
        EXPECT_EQ(hugo.Order(order), 0);
    });
    Staff::BothSee(shop, 5, 1940);
    for (TillProcess* till : {&shop.Server, &shop.Client})
        till->Do([] { EXPECT_EQ(Stock().GetLevel(Steak).Available, 9); });
}

TEST(Handheld, TheLastSteakWaitsForItsCourseAndGoesToAnotherGuest) {
    const auto countSteaks = [] {
        SetupEdit()->AutoLevelCourse = 1;
        CPluCursor steak;
        steak.Read(Steak);
        steak.Record.Stock = steak.Record.StockLock = 1;
        EXPECT_TRUE(steak.Write());
        Stock().PutEntry({Steak, 1, 0});
    };
    const auto serve = [](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        const auto open = [&] {
            hugo.AwaitFree(5);
            return hugo.Open(5);
        };
        HxuOrder order{};
        order.Number = 5, order.CourseLow = 1;
        // The only steak is ordered for course 2, which isn't called yet. It counts as taken while
        // it waits, so adding a cappuccino must not ask for a second one.
        Handheld::Add(order, RowType::Item, Steak).Course = 2;
        EXPECT_EQ(hugo.Order(order), 0);
        order = open();
        Handheld::Add(order, RowType::Item, Cappuccino);
        EXPECT_EQ(hugo.Order(order), 0);
        order = open();
        for (HxuOrderRow& row : order.Row)
            if (row.Index == Steak) row.Quantity = 0;
        Handheld::Add(order, RowType::Item, Steak).Seat = 2;
        EXPECT_EQ(hugo.Order(order), 0);
        // One steak more than there is. The order fails with its own answer, and the bill stays at
        // 1790 + 420 = 2210.
        Handheld::Add(order = open(), RowType::Item, Steak);
        EXPECT_EQ(hugo.Order(order), static_cast<int>(HxuStatus::NoStock));
        EXPECT_EQ(hugo.Ask(Leave, 5), 0);
    };
    TillFolder().Run([=](Till& till) {
        till.Do(countSteaks);
        serve(till);
        EXPECT_EQ(TotalOf(till, 5), 1790 + 420);
    });
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do(countSteaks);
    shop.Client.Do(serve);
    Staff::BothSee(shop, 5, 1790 + 420);
}

TEST(Handheld, APairIsPaidAndTakenBackWithItsDishes) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        for (const char* table : {"5", "6"}) {
            waiter.OpenTable(table);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Sell("Menus", "Duo");
            till.TouchText("Faisselle");
            till.TouchText("Tarte citron");
            till.TouchKey(Command::Done);
        }
        Handheld camille(Handheld::Listen(till), 1, 1);
        HxuOrder order = camille.Open(5);
        for (HxuOrderRow& row : order.Row)
            if (row.Index != Cappuccino) row.Quantity = 0;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(camille.Order(order, CloseBill), 0);
        EXPECT_EQ(TotalOf(till, 5), 420);
        order = camille.Open(6);
        for (HxuOrderRow& row : order.Row)
            if (row.Index != Cappuccino) row.Quantity = 0;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 6), 420);
        Books_Of(till).ExpectTotals({620});

        waiter.OpenTable("7");
        waiter.Sell("Menus", "Duo", "3");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        till.TouchKey(Command::Done);
        order = camille.Open(7);
        // Three pairs become one, as each dish is cut down to 1.
        for (HxuOrderRow& row : order.Row) row.Quantity = std::min<uint16_t>(row.Quantity, 1);
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 7), 620);
        camille.AwaitFree(7);
        order = camille.Open(7);
        // Two of the first dish and three of the second make two pairs, and one tart is over. It
        // is sold alone at its full price: 2 * 620 + 690 = 1930.
        order.Row[0].Quantity = 2, order.Row[1].Quantity = 3;
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 7), 2 * 620 + 690) << "one more pair, and a whole tart";
        const std::string more = Books_Of(till).Kitchen.back();
        EXPECT_NE(more.find("\n 1 x Duo gourmand\n    1 x Faisselle"), more.npos) << more;

        waiter.OpenTable("8"); // a sauce with one of two
        waiter.Sell("Menus", "Duo", "2");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        waiter.TouchLine(1);
        // A sauce goes to the first dish, and the following steps leave it with one of the two
        // only. The lines of the pairs are no longer equal, so the till has to find out which
        // dishes belong together when one pair is paid.
        waiter.Post(Command::Condiment, 2);
        waiter.TouchLine(1);
        waiter.Post(Command::Modifier);
        till.TouchButton(MenuSelectionZones::Delete);
        till.TouchButton(MenuSelectionZones::Ok);
        till.TouchKey(Command::Done);
        order = camille.Open(8);
        order.Row[0].Quantity--;
        // Looks for the tart by its number, because the sauce has shifted the rows. With one of
        // each dish gone, 6.20 is paid and 6.20 remains.
        std::ranges::find_if(order.Row, [](const HxuOrderRow& row) { return row.Index == 1101; })->Quantity--;
        Handheld::Add(order, RowType::Document, Serving::Receipt);
        EXPECT_EQ(camille.Order(order, CloseBill), 0);
        EXPECT_EQ(TotalOf(till, 8), 620);

        constexpr uint16_t child = 8; // 30 % less
        waiter.OpenTable("9");
        waiter.Sell("Menus", "Duo");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        till.TouchKey(Command::Done);
        order = camille.Open(9);
        Handheld::Add(order, RowType::PercentOff, child);
        // The rows are the first dish, the second dish and the percentage. Exchanging the last two
        // puts it behind the first dish, and another one is then added behind the second. 620 less
        // 30 % is 434.
        std::rotate(order.Row + 1, order.Row + 2, order.Row + 3);
        Handheld::Add(order, RowType::PercentOff, child); // for each of its dishes
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 9), 434);

        // A pair costs half of each of its dishes. To take away that is 200 + 300 = 500. The
        // modifier stands only behind the first dish, but the pair is taken away as a whole.
        till.Do([] { ProgramTakeAway({1003}, 400), ProgramTakeAway({1101}, 600); });
        waiter.OpenTable("10");
        waiter.Sell("Menus", "Duo");
        till.TouchText("Faisselle");
        till.TouchText("Tarte citron");
        till.TouchKey(Command::Done);
        order = camille.Open(10);
        Handheld::Add(order, RowType::ItemSurcharge, TakeAwayModifier);
        std::rotate(order.Row + 1, order.Row + 2, order.Row + 3); // behind the first of its dishes
        EXPECT_EQ(camille.Order(order), 0);
        EXPECT_EQ(TotalOf(till, 10), 500);
    });
}

TEST(Handheld, GuestsWhoMoveToJoinedTablesAreOnTheirBill) {
    const auto serve = [](Till& till) {
        till.Do([] {
            // Tables 7 and 8 are joined and share the bill of 7. Guests who move to 8 must end up
            // on that bill, even while the kitchen's ticket for it is under way: three steaks and
            // three more, 11640.
            constexpr uint16_t joined[] = {7, 8};
            EXPECT_TRUE(Bills().Link(LinkAction::Link, joined));
        });
        const uint16_t port = Handheld::Listen(till);
        Handheld hugo(port, 1, 2), camille(port, 2, 1);
        EXPECT_EQ(camille.Order(SteaksFor(5)), 0);
        camille.AwaitFree(5);
        EXPECT_EQ(camille.Ask(Leave, 5), 0);
        EXPECT_EQ(hugo.Order(SteaksFor(7)), 0);
        EXPECT_EQ(camille.Move(5, 8), 0) << "while the kitchen gets what they have ordered there";
    };
    TillFolder().Run([=](Till& till) {
        serve(till);
        till.Do([] { EXPECT_EQ(Staff::TotalOf(7), 6 * 1940); });
    });
    LinkedTills shop;
    PrintPreBillsOnTerminals(shop);
    shop.Client.Do(serve);
    Staff::BothSee(shop, 7, 6 * 1940);
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        hugo.Open(8);
        // Asks for the pre-bill under the number 8. The text must come, and it is the bill of
        // table 7 that has to be marked as printed.
        hugo.Send(PreBillText, 8 | 2 << 24);
        EXPECT_FALSE(hugo.Receive().Payload.empty());
    });
    Staff::BothSee(shop, 7, 6 * 1940); // others may serve them again
    shop.Server.Do([] {
        TrackHeader bill;
        EXPECT_TRUE(Track_LoadHeader(0, 7, bill) && bill.KeepBill) << "it is theirs that was printed";
    });
}

TEST(Handheld, ThePreBillThatItPrintsTellsWhatItsGuestsWillPay) {
    LinkedTills shop;
    PrintPreBillsOnTerminals(shop);
    for (TillProcess* at : {&shop.Server, &shop.Client}) at->Do(Serving::ProgramDrinkCard);
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        // The flag makes the first drink lack its price. The cappuccino behind it is covered by
        // the card at table 5 and sold normally at the others. The table is left at the end, so
        // that it is free to be printed.
        const auto order = [&](uint16_t table, uint16_t item, bool lacksPrice = false) {
            HxuOrder drinks{};
            drinks.Number = table;
            Handheld::Add(drinks, RowType::Item, item).PriceMissing = lacksPrice;
            Handheld::Add(drinks, RowType::Item, Cappuccino);
            EXPECT_EQ(hugo.Order(drinks), 0);
            hugo.AwaitFree(table);
            hugo.Ask(Leave, table);
        };
        order(5, Serving::DrinkCard);
        EXPECT_EQ(+hugo.Open(5).RunningTotal, 2000) << "a guest asks before the bill is written";
        hugo.Ask(Leave, 5);
        const std::string text = PreBillOf(5, hugo);
        // The card's 20.00 are all that is due, 18.18 and 1.82 VAT. The cappuccino it covers must
        // not appear in the sum, neither here nor when the bill is opened afterwards.
        for (const char* told : {"20,00", "18,18        1,82"}) EXPECT_NE(text.find(told), text.npos) << text;
        EXPECT_EQ(+hugo.Open(5).RunningTotal, 2000);
        hugo.Ask(Leave, 5);

        order(6, Noisette);
        // Divides the bill of table 6 in two halves. There is no longer one sum for the whole
        // table, so no text is sent; the same goes for table 7, where a price is missing.
        till.Do([] { EXPECT_NE(Bills().Split({0, 6}, 2), 0); });
        EXPECT_EQ(PreBillOf(6, hugo), "") << "each guest pays his half";
        order(7, 853, true);
        EXPECT_EQ(PreBillOf(7, hugo), "") << "a price is missing";
    });
    shop.Server.Do([] { // as at a till, a learner takes no number of the true ones
        TrackRecord bill{};
        EXPECT_TRUE(Track_Load(0, 5, bill));
        // Marks the bill as a learner's. The terminal's pre-bill, which was printed for this table
        // before, must now come back empty.
        bill.Training = 1;
        EXPECT_TRUE(Track_Save(0, 5, bill));
    });
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 1, 2);
        EXPECT_EQ(PreBillOf(5, hugo), "");
    });
}

// Or a discount that he gives them there would not be told as late.
TEST(Handheld, PrintsNoPreBillOfATableThatIsOpenAtATill) {
    LinkedTills shop;
    PrintPreBillsOnTerminals(shop);
    Staff::SignOn(shop.Server, Staff::Manager);
    Staff::SignOn(shop.Client, Staff::Waitress);
    Staff::Order(shop.Client, 5, "Cappuccino");
    Staff::BothSee(shop, 5, Staff::Cappuccino);
    const auto isPrinted = [&](uint8_t waiter = 2) {
        // Ask brings back an int, so the truth value is converted. An empty answer means that
        // nothing is printed. The terminal's number stays 1 while the waiter can be chosen, as the
        // last checks use one who doesn't serve the table.
        return shop.Client.Ask([=](Till& till) {
            Handheld terminal(Handheld::Listen(till), 1, waiter);
            terminal.Send(PreBillText, 5 | waiter << 24);
            return int{!terminal.Receive().Payload.empty()};
        });
    };
    for (TillProcess* at : {&shop.Server, &shop.Client}) {
        // The table is opened once at the server and once at the client itself. In both cases the
        // print must be refused until the sale is put away again with Done.
        at->Do([](Till& till) { Staff::OpenTable(till, 5); });
        EXPECT_FALSE(isPrinted());
        at->Do([](Till& till) { till.TouchKey(Command::Done); });
    }
    EXPECT_FALSE(isPrinted(3)) << "whose table it isn't";
    EXPECT_TRUE(isPrinted());

    std::ofstream(shop.Server.Folder.Root + "/host/devices/kitchen.prn.state") << "off"; // the ticket takes its time
    shop.Client.Do([](Till& till) {
        Handheld hugo(Handheld::Listen(till), 2, 2);
        EXPECT_EQ(hugo.Order(SteaksFor(6)), 0);
        // The order has just been answered, and its ticket still waits for the printer. The waiter
        // who sent it may print the pre-bill at once and need not wait for the kitchen.
        hugo.Send(PreBillText, 6 | 2 << 24);
        EXPECT_FALSE(hugo.Receive().Payload.empty()) << "of what has just been ordered";
    });
}

} // namespace
