// The counters of an evening on which a little of everything has happened.
#pragma once

#include "bill/Bills.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Groups.h"
#include "data/records/TrackSetups.h"
#include "reports/Books.h"
#include "reports/sections/Sections.h"

#include <gtest/gtest.h>

// Sections can be tested against these figures without booking a bill. The counters are set
// directly and agree where reports compare them: Ann's 6000 and 5500 and Bob's 500 make the 12000
// of the till. Whoever changes one has to look for its partners in the other Count methods.
struct Evening : BillShop {
    static constexpr uint16_t Ann = 1, Bob = 2, CoverCharge = 5;

    Evening() {
        PutRecords();
        StatBatch batch;
        CountDocuments(batch);
        CountPayments(batch);
        CountWaiters(batch);
        CountItems(batch);
        // The four methods fill one batch, which is written here in a single step. A failure is
        // reported against the test that made the evening.
        EXPECT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    }

    // Date, time and operator are fixed, so the text of a section is the same on any day.
    static ReportContext Run(ReportKind kind = ReportKind::Reading, ReportPeriod period = ReportPeriod::Day) {
        ReportContext run(CSetupList::Of(false), period, kind);
        run.Date = "26-12-2026";
        run.Time = "10:15:00";
        run.Operator = Ann;
        return run;
    }

    template<class Print> static std::string Text(Print print, ReportContext run = Run()) {
        TextOut out;
        print(out, run);
        // The line break in front lets a test search for a whole line, even the first, by starting
        // with a break.
        std::string text = "\n" + out.Text();
        std::erase(text, '\r');
        // Blanks before a line break are removed one at a time, from the start again each time,
        // until none is left. Padding at line ends thus need not be in the expected text.
        for (size_t at; (at = text.find(" \n")) != text.npos;) text.erase(at, 1);
        return text;
    }

private:
    void PutRecords() {
        Settings([](SetupRecord& settings) {
            settings.Country = Region::France;
            settings.ViewRefund = settings.PeriodSelector = 1;
        });
        Put<WaiterRecord>(Ann, "Ann", [](WaiterRecord& waiter) { waiter.MaxWorkingHours = 8; });
        Put<WaiterRecord>(Bob, "Bob & Co");
        Put<DocumentRecord>(1, "Receipt");
        Put<DocumentRecord>(2, "Table bill", [](DocumentRecord& document) { document.TwinDocument = 1; });
        Put<DocumentRecord>(3, "Invoice", [](DocumentRecord& document) { document.Suffix = 1; });
        Put<TrackSetupRecord>(1, "Tables");
        Put<DiscountChargeRecord>(CoverCharge, "Bread", [](DiscountChargeRecord& cover) { cover.IsCover = 1; });
        Put<CompanyRecord>(1, "Ticket Midi");
        Put<CustomerRecord>(7, "Miller");
        Put<PaymentRecord>(5, "Visa");
        Put<PaymentRecord>(20, "Lunch", [](PaymentRecord& payment) { payment.Company = payment.IsCash = 1; });
        Put<GroupRecord>(9, "Drinks");
        Put<GroupRecord>(8, "Dishes");
        RefundReasonRecord reason{.Text = "Cold", .UpdateStock = 0, .Unnamed27 = 0, .Crc = 0};
        Table_Write(1, reason);
        DrawerTextLabel_Change([](DrawerTextLabel& labels) {
            // The labels count from 1 and the drawer counters in CountWaiters from 0, so 2 belongs
            // to counter 1 and 16 to counter 15.
            DrawerTextLabel_Set(labels, 2, "Float");
            DrawerTextLabel_Set(labels, 16, "Lemons");
        });
    }

    static void CountDocuments(StatBatch& batch) {
        // The three documents make 6000 + 5500 + 500 = 12000, as on the till below. The untaxed
        // 500 stand in the quantity, since both halves of a document's part are money.
        batch.Add(StatOf(StatKind::Document, 1, 0), 0, 6000);
        batch.Add(StatOf(StatKind::Document, 2, 1), 0, 5500);
        batch.Add(StatOf(StatKind::Document, 3, DocumentUntaxed), 500, 0);
        // Two numbers give a type its first and last, 11 to 14 and 12 to 19. The invoice has one,
        // so both are 4.
        for (const auto& [type, number] : {std::pair{1, 11}, {1, 14}, {2, 12}, {2, 19}, {3, 4}})
            batch.AddNumber(static_cast<uint16_t>(type), static_cast<uint32_t>(number));
        batch.Add(StatOf(StatKind::Tax, 1), 6000, 1000);
        batch.Add(StatOf(StatKind::Tax, 2), 5500, 500);
        batch.Add(StatOf(StatKind::ClosedBills, 1), 3, 1000);
        batch.Add(StatOf(StatKind::ClosedBills, ClosedAtCounter), 2, 5);
        batch.Add(StatOf(StatKind::ClosedBills, ClosedUnpaid), 1, 500);
        batch.Add(StatOf(StatKind::Discount, CoverCharge), 4, 600);
        batch.Add(StatOf(StatKind::Cover, CoverCharge), 4, 5500);
        batch.Add(StatOf(StatKind::Terminal, 1), 6, 12000);
        batch.Add(StatOf(StatKind::LastBillVoided, 1), 1, 250);
    }

    static void CountPayments(StatBatch& batch) {
        batch.Add(StatOf(StatKind::Payment, PaymentCash), 4, 7000);
        // The same 500 are the unpaid bill in CountDocuments and the account of customer 7 below.
        batch.Add(StatOf(StatKind::Payment, PaymentAccount), 1, 500);
        batch.Add(StatOf(StatKind::Payment, 5), 2, 4400);
        batch.Add(StatOf(StatKind::Payment, 20), 1, 800);
        // This is the row of change. The payments make 12700, less 500 it is 12200: 200 more than
        // was sold, as much as Ann's tips.
        batch.Add(StatOf(StatKind::Payment, Stat_Entries(StatKind::Payment)), 0, 500);
        batch.Add(StatOf(StatKind::CardCharge, 1), 1, 2000);
        batch.Add(StatOf(StatKind::Gift, PaymentCash), 1, 300);
        batch.Add(StatOf(StatKind::CustomerAccount, 7), 0, 500);
        batch.Add({StatKind::WaiterPayment, Ann, PaymentCash}, 1, 2000);
        // A waiter's change lies one row further than the shop's.
        batch.Add({StatKind::WaiterPayment, Ann, static_cast<uint16_t>(Stat_Entries(StatKind::Payment) + 1)}, 1, 500);
    }

    static void CountWaiters(StatBatch& batch) {
        using enum WaiterItem;
        batch.Add(StatOf(Ann, CounterSales), 2, 6000);
        batch.Add(StatOf(Ann, FirstTrack), 3, 5500);
        // 9 pieces for 11500 are her counter sales and tables together, and also the two items in
        // CountItems.
        batch.Add(StatOf(Ann, Sold), 9, 11500);
        // Time is kept in the quantity and has no amount, like the covers below.
        batch.Add(StatOf(Ann, WorkingTime), 135, 0);
        batch.Add(StatOf(Ann, Tips), 1, 200);
        batch.Add(StatOf(Ann, Covers), 4, 0);
        batch.Add(StatOf(Ann, Voided), 2, 480);
        batch.Add(StatOf(Ann, RowsOffered), 1, 250);
        batch.Add(StatOf(Ann, SelfOffered), 1, 900);
        batch.Add(StatOf(Ann, Corked), 1, 620);
        batch.Add(StatOf(StatKind::WaiterDrawer, Ann, 1), 1, 10000);
        batch.Add(StatOf(StatKind::WaiterDrawer, Bob, 1), 1, -2500);
        batch.Add(StatOf(StatKind::WaiterDrawer, Ann, 15), 1, -400);
        // Reason 1 explains both voided pieces and their 480, so these have to change together
        // with Voided.
        batch.Add(StatOfReason(StatKind::WaiterVoids, Ann, 1), 2, 480);
        batch.Add(StatOfReason(StatKind::WaiterRefunds, Ann, 2), 1, 350);
        batch.Add(StatOf(Bob, CounterSales), 1, 500);
    }

    static void CountItems(StatBatch& batch) {
        batch.Add({StatKind::WaiterSold, Ann, 1}, 6, 6000);
        batch.Add({StatKind::WaiterSold, Ann, 2}, 3, 5500);
        // This is the same gift as Ann's RowsOffered, 1 for 250.
        batch.Add({StatKind::WaiterOffered, Ann, 1}, 1, 250);
        // PutRecords gives waiter 3 no name, and he has no other counters here, so a section meets
        // a gift without the rest.
        batch.Add({StatKind::WaiterOffered, 3, 1}, 2, 500);
    }
};
