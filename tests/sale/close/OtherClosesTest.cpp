/*
 * Covers the ways to close a bill other than the ordinary one: a refund by the waiter, a close
 * from a handheld and the close of a bill already settled. Each case prepares a sale in a
 * ClosingShop, calls one of these functions and compares turnover, journal, paper and stored
 * table. Refusals must leave the turnover at 0, and a table goes only when nobody else has to pay.
 */
#include "sale/close/OtherCloses.h"
#include "FullDisk.h"
#include "journal/reader/Lookup.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/close/ClosingShop.h"
#include "sale/screen/SaleMessages.h"

#include <gtest/gtest.h>

namespace {

// Reads the amount that the statistics hold for terminal 1; a refund makes it negative.
int32_t Turnover() {
    const StatFile closed(CSetupList::Of(false).Folder, StatKind::Terminal);
    return closed.Row(1, 0).Amount();
}

} // namespace

TEST(Refund, WhatWasSoldOverTheCounterIsTakenBack) {
    ClosingShop shop;
    shop.Settings([](SetupRecord& settings) { settings.RefundDocument = PaperShop::Receipt; });
    shop.Sell(PaperShop::Salad);
    EXPECT_FALSE(Reg_CloseOnServerKey(shop.Keys)) << "not every waiter may";
    EXPECT_EQ(shop.Bill.ReasonIndex, 0);
    shop.Put<WaiterRecord>(1, "Anna", [](auto& waiter) { waiter.Refund = 1; });
    EXPECT_TRUE(Reg_CloseOnServerKey(shop.Keys));
    EXPECT_EQ(shop.Said, std::vector<int>{14});
    // No sale was closed before, so the refund alone takes the turnover below zero.
    EXPECT_EQ(Turnover(), -1290);
    const auto documents = JournalList_Fill(Journal::Main, 10);
    ASSERT_EQ(documents.size(), 1u);
    EXPECT_EQ(documents[0].Bill.ReasonIndex, 1);
    EXPECT_NE(PaperShop::Paper(3).Text().find("oise salad"), std::string::npos);
    shop.Sell(PaperShop::Salad);
    // Stays in force until the end of the test, so the second refund can't be journalled. It still
    // counts as closed, and the waiter is told of the failure once.
    const NoRoomFor full("EJ.FLS");
    EXPECT_TRUE(Reg_CloseOnServerKey(shop.Keys));
    EXPECT_EQ(std::ranges::count(shop.Said, SaleSays::Failure.Number), 1) << "it isn't in the journal yet";
}

TEST(Refund, WithoutPaperTheSaleIsAnOrdinaryOneAgain) {
    ClosingShop shop;
    shop.Settings([](SetupRecord& settings) { settings.RefundDocument = PaperShop::Receipt; });
    shop.Put<WaiterRecord>(1, "Anna", [](auto& waiter) { waiter.Refund = 1; });
    CPrinterCursor printer;
    printer.Read(PaperShop::ReceiptPrinter);
    // This port leads nowhere, so nothing can be printed.
    printer.Record.Port = 9;
    printer.Write();
    shop.Sell(PaperShop::Salad);
    EXPECT_FALSE(Reg_CloseOnServerKey(shop.Keys));
    EXPECT_EQ(shop.Said, std::vector<int>{30});
    // The marks of a refund and its payment have to go again, or the next ordinary close would
    // book the sale as a refund.
    EXPECT_EQ(shop.Bill.ReasonIndex, 0);
    EXPECT_EQ(shop.Bill.PaidTotal, 0);
    EXPECT_EQ(Turnover(), 0);
}

TEST(TerminalClose, AHandheldClosesATableButAPreBillLeavesItOpen) {
    ClosingShop shop;
    shop.Sell(PaperShop::Salad);
    Track_UpdateIndex(0, 12, shop.Bill);
    ASSERT_TRUE(Track_Save(0, 12, shop.Bill));
    // A handheld sends a bill that is already paid, so the payment is added before the close.
    Bill_PayRest(shop.Keys, PaymentCash);
    EXPECT_FALSE(Track_CloseFromTerminal(shop.Bill, PaperShop::PreBill));
    EXPECT_TRUE(Track_Exists(0, 12));
    EXPECT_EQ(Turnover(), 0);
    EXPECT_FALSE(Track_CloseFromTerminal(shop.Bill, 9)) << "no such document";
    EXPECT_TRUE(Track_CloseFromTerminal(shop.Bill, PaperShop::Receipt));
    EXPECT_FALSE(Track_Exists(0, 12));
    EXPECT_EQ(Turnover(), 1290);
    EXPECT_EQ(shop.Said, std::vector<int>()) << "nobody stands there to read it";
}

TEST(SettledClose, IsRefusedUntilItIsPaidByACustomerIfNeedBe) {
    ClosingShop shop;
    // For a suspended document a customer takes the place of the payment: without one it is
    // refused, with customer 7 it passes although unpaid.
    shop.AddDocument(4, "On account", [](DocumentRecord& document) { document.Suspended = 1; });
    struct Case {
        uint16_t Document;
        bool Paid;
        uint16_t Customer;
        SettledCheck Check;
    };
    const Case cases[] = {
        {PaperShop::Receipt, true, 0, SettledCheck::Fine},
        {PaperShop::Receipt, false, 0, SettledCheck::NotPaid},
        {PaperShop::Invoice, true, 0, SettledCheck::NeedsCustomer},
        {4, false, 0, SettledCheck::NeedsCustomer},
        {4, false, 7, SettledCheck::Fine},
        {9, true, 0, SettledCheck::NotPrinted},
    };
    shop.Sell(PaperShop::Salad);
    for (const Case& c : cases) {
        TrackRecord bill = shop.Bill;
        bill.DocumentType = c.Document;
        bill.Customer = c.Customer;
        // An unpaid case has 100 of the 1290, so part of the amount must not be enough.
        bill.PaidTotal = c.Paid ? bill.RunningTotal : 100;
        EXPECT_EQ(SettledClose_CheckDocument(bill), c.Check) << c.Document << ' ' << c.Customer;
    }
}

TEST(SettledClose, TheTableStaysForItsOtherGuests) {
    ClosingShop shop;
    shop.Sell(PaperShop::Salad);
    Track_UpdateIndex(0, 12, shop.Bill);
    ASSERT_TRUE(Track_Save(0, 12, shop.Bill));
    Bill_PayRest(shop.Keys, PaymentCash);
    TrackRecord part = shop.Bill;
    // Marks the bill as one that is paid in parts, which is what keeps the table in place after
    // the close.
    part.PaysByParts = part.PartsClosed = 1;
    part.DocumentType = PaperShop::Receipt;
    part.CloseStamp = 7;
    part.EntryTerminal = 1;
    TrackRecord booked{};
    EXPECT_EQ(Bill_CloseSettled(part, {.Booked = &booked}), SettledCheck::Fine);
    EXPECT_TRUE(Track_Exists(0, 12));
    // The caller's bill comes back with its payment cleared, while the copy in booked shows what
    // was paid.
    EXPECT_EQ(part.PaidTotal, 0);
    EXPECT_EQ(booked.PaidTotal, 1290);
    EXPECT_EQ(Turnover(), 1290);
    EXPECT_TRUE(TrackQueue_IsEmpty());
}
