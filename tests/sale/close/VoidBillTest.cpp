/*
 * Voids the open bill of a ClosingShop through Reg_EraseOrder and checks what that leaves in the
 * saved tracks, the journal, the waiter statistics, a prepaid card and the customer display. The
 * tests that start from a saved bill keep one order of calls: Track_UpdateIndex, then Track_Save,
 * then State set to Recalled, and the void last. One Entrecote makes a total of 2450, the amount
 * that the booked voids are compared with.
 */
#include "Eventually.h"
#include "FakeDevice.h"
#include "core/file/File.h"
#include "data/cards/CardBalances.h"
#include "data/records/Cards.h"
#include "journal/reader/Lookup.h"
#include "print/devices/CustomerDisplay.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/ClosingShop.h"
#include "sale/close/OtherCloses.h"
#include "sale/table/OwnBillDesk.h"

#include <gtest/gtest.h>

namespace {

// Builds a new StatFile at each call and reads Anna's row, so call it after the void whose booking
// is to be seen.
int32_t VoidedBills() {
    const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
    return waiters.Row(ClosingShop::Anna, 0).Amount(static_cast<int>(WaiterItem::BillsVoided));
}

} // namespace

TEST(VoidBill, AnOrderThatTheKitchenHasIsTakenBackAndBooked) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, 12, shop.Bill);
    ASSERT_TRUE(WasPrinted(SendToKitchen(shop.Bill, KitchenTicket::Order).Result));
    ASSERT_TRUE(Track_Save(0, 12, shop.Bill));
    shop.Bill.State = BillState::Recalled; // as when the table is opened again
    const std::string ordered = PaperShop::Paper(PaperShop::Kitchen).Text();

    Reg_EraseOrder(shop.Keys);
    EXPECT_EQ(shop.Said, std::vector<int>());
    EXPECT_FALSE(Track_Exists(0, 12));
    EXPECT_FALSE(TrackIndex_Contains(0, 12));
    EXPECT_EQ(shop.Bill.RowCount, 0);
    // The earlier text was taken before the void, so growth shows that the void itself printed
    // something for the kitchen.
    EXPECT_GT(PaperShop::Paper(PaperShop::Kitchen).Text().size(), ordered.size());
    const auto documents = JournalList_Fill(Journal::Main, 10);
    ASSERT_EQ(documents.size(), 1u);
    EXPECT_EQ(documents[0].Event, JournalEvent::SpecialBill);
    EXPECT_EQ(VoidedBills(), 2450);
    EXPECT_TRUE(TrackQueue_IsEmpty());
}

TEST(VoidBill, TheCardThatHadPaidSomeOfItKeepsItsMoney) {
    constexpr uint16_t prepaid = 3;
    ClosingShop shop;
    CCardCursor card;
    card.Record = {};
    card.Record.Type = CardType::CashLess;
    ASSERT_TRUE(card.Write(prepaid) && CardBalances_Start());
    ASSERT_TRUE(Card_Book(prepaid, {CardOperation::Reload, 1000, ClosingShop::Anna, 1}));
    shop.Sell(PaperShop::Entrecote);
    shop.Bill.Row[shop.Bill.RowCount++] = With(RowType::Payment, prepaid, 1000, CardPayment);
    shop.Bill.CardIndex = prepaid;
    Track_UpdateIndex(0, 12, shop.Bill);
    ASSERT_TRUE(Track_Save(0, 12, shop.Bill));
    shop.Bill.State = BillState::Recalled;

    Reg_EraseOrder(shop.Keys);
    EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), 1u);
    // The test books just the reload of 1000, while the payment of 1000 stands as a row in the
    // bill; the void must leave 1000, neither 0 nor 2000.
    EXPECT_EQ(Card_Balance(prepaid)->Amount, 1000);
}

TEST(VoidBill, ABillOfSeatsGoesWithAllItsSeats) {
    ClosingShop shop;
    shop.Sell(PaperShop::Salad), shop.Sell(PaperShop::Tart);
    ASSERT_TRUE(Track_ConvertToSeatBill(shop.Bill, 40));
    shop.Bill.Row[1].Seat = 2;
    // Taken after the conversion, because index, file and final check must use the kind that the
    // converted bill has.
    const uint8_t kind = shop.Bill.Kind;
    Track_UpdateIndex(kind, 40, shop.Bill);
    ASSERT_TRUE(Track_Save(kind, 40, shop.Bill));
    shop.Bill.State = BillState::Recalled;

    Reg_EraseOrder(shop.Keys);
    EXPECT_FALSE(Track_Exists(kind, 40));
}

TEST(VoidBill, WhatWasNeverOrderedIsBookedToo) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Reg_EraseOrder(shop.Keys);
    EXPECT_EQ(shop.Bill.RowCount, 0);
    EXPECT_EQ(VoidedBills(), 2450);
}

TEST(VoidBill, TheCustomerSeesThatHeOwesNothing) {
    ClosingShop shop;
    FakeDevice::Connect("COM6", "display.prn");
    shop.Settings([](SetupRecord& settings) {
        settings.CustomerDisplayPort = 6;
        settings.CustomerDisplayMode = DisplayedOn::TotalOnly;
    });
    shop.Sell(PaperShop::Entrecote);
    Reg_EraseOrder(shop.Keys);
    std::string shown;
    EXPECT_TRUE(Eventually([&] {
        // A file that is not there yet counts as empty text and fails this try. Just the end is
        // compared, since the sale may have been shown before.
        const auto bytes = File_Read("\\host\\devices\\display.prn").value_or(Buffer());
        shown.assign(bytes.begin(), bytes.end());
        return shown.ends_with("Total           0,00");
    })) << shown;
    CustomerDisplay_Stop();
}

TEST(VoidBill, ABillThatCannotBeBookedStays) {
    ClosingShop shop;
    shop.Sell(PaperShop::Entrecote);
    Track_UpdateIndex(0, 12, shop.Bill);
    ASSERT_TRUE(Track_Save(0, 12, shop.Bill));
    shop.Bill.State = BillState::Recalled;
    // Removed after Track_Save, so that the bill is on disk and the failure meets the void alone.
    Folder_Remove("\\Flash Disk\\Q7R\\Dati\\Tracks\\Track255");
    Reg_EraseOrder(shop.Keys);
    EXPECT_EQ(shop.Said, std::vector<int>{14});
    EXPECT_TRUE(Track_Exists(0, 12));
    EXPECT_EQ(shop.Bill.RunningTotal, 2450);
}
