/*
 * Writes bills, card charges and account operations to the journal and compares the XML made from
 * them. The fixture sets up a shop with one waiter, one item, one payment and one VAT rate; Row()
 * and Bill() build a bill from these, a Journal_Write call stores it, and Last() turns the newest
 * transaction into XML. Context is shared by the calls of Last() within a test and gathers what
 * they refer to, so its sets are checked after the texts.
 */
#include "journal/xml/TransactionXml.h"
#include "Shop.h"
#include "data/bill/TrackRecord.h"
#include "data/items/PluRecord.h"
#include "data/records/Payments.h"
#include "journal/store/Maintenance.h"

#include <gtest/gtest.h>
#include <regex>

namespace {

struct TransactionXmlTest : testing::Test {
    TransactionXmlTest() {
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
        TheShop.Put<WaiterRecord>(7, "Anna");
        TheShop.Put<PluRecord>(11, "Coffee");
        TheShop.Put<PaymentRecord>(PaymentCash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
        // A rate is in hundredths of a percent: 1000 is 10%, which makes 82 of VAT on a base of
        // 818. Slot 2 appears in the XML as TaxIndex 3.
        TheShop.Settings([](SetupRecord& settings) { settings.VatRates[2] = 1000; });
    }
    // Walks backward and stops at the first transaction it meets, the newest. Each call also adds
    // to Context, so calling it twice is not the same as keeping the result.
    XmlTransaction Last() {
        XmlTransaction last{JournalEvent::Bill};
        Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t, std::span<const JournalRecord> records) {
            last = GfeXml_ReadTransaction(Context, records);
            return Walk::Stop;
        });
        return last;
    }
    static TrackRow Row(RowType type, uint16_t item, uint32_t amount, uint16_t quantity = 1) {
        TrackRow row{};
        row.Type = type;
        row.Item = item;
        row.Amount = amount;
        row.Quantity = quantity;
        row.VatCode = 2;
        return row;
    }
    TrackRecord Bill(std::initializer_list<TrackRow> rows) {
        TrackRecord bill{};
        bill.Number = 12;
        bill.Waiter = bill.CurrentOperator = bill.WaiterSlots[0] = 7;
        bill.VatOverride = NoVat;
        // Dates are yymmdd and times hhmmss as plain numbers: 261226 becomes 2026-12-26 and 121500
        // becomes 12:15:00.
        bill.OpenDate = 261226;
        bill.OpenTime = 121500;
        for (const TrackRow& row : rows) bill.Row[bill.RowCount++] = row;
        return bill;
    }
    // Without the moment, which no test knows
    static std::string WithoutMakeAt(const std::string& text) {
        // The dot does not match a line break, so this removes the one line with its tabs and
        // leaves its neighbours alone.
        return std::regex_replace(text, std::regex("\t*<qnd:MakeAt.*\n"), "");
    }

    Shop TheShop;
    GfeExportContext Context;
};

TEST_F(TransactionXmlTest, ASaleWithItsChangesAndItsMoney) {
    // Amount is for the whole row: 1000 for 3 pieces gives a unit price of 3,33, cut off, and a
    // price of 10,00. The discount of 100 leaves 900 to pay, and the 1000 in cash gives 100 back,
    // shown as Rest.
    TrackRecord bill =
        Bill({Row(RowType::Item, 11, 1000, 3), Row(RowType::FixedDiscount, BillItem::PercentDiscount, 100),
              Row(RowType::Payment, PaymentCash, 1000)});
    bill.RunningTotal = 900;
    bill.PaidTotal = 1000;
    bill.Change = 100;
    bill.VatBase[2] = 818;
    bill.VatAmount[2] = 82;
    bill.DocumentType = 1;
    bill.CloseStamp = 35;
    bill.EntryTerminal = 4;
    ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore));
    const XmlTransaction sale = Last();
    // Compared byte for byte, uneven tabs included, so the literal must not be indented to suit
    // the code around it.
    EXPECT_EQ(WithoutMakeAt(sale.Text), R"(<qnd:GlobalCounter>1</qnd:GlobalCounter>
<qnd:WaiterIndex>7</qnd:WaiterIndex>
<qnd:TrackIndex>1</qnd:TrackIndex>
<qnd:TrackNumber>12</qnd:TrackNumber>
<qnd:CreateAtYyyyMmDd>2026-12-26</qnd:CreateAtYyyyMmDd>
<qnd:CreateAtHhMmSs>12:15:00</qnd:CreateAtHhMmSs>
<qnd:PosId>4</qnd:PosId>
<qnd:DocIndex>1</qnd:DocIndex>
<qnd:DocCounter>35</qnd:DocCounter>
<qnd:TotalTaxIncluded>9,00</qnd:TotalTaxIncluded>
<qnd:CommissionTaxExcluded>false</qnd:CommissionTaxExcluded>
<qnd:Tax>
	<qnd:TaxIndex>3</qnd:TaxIndex>
	<qnd:TaxAmount>0,82</qnd:TaxAmount>
	<qnd:TaxableAmount>8,18</qnd:TaxableAmount>
</qnd:Tax>
<qnd:Rest>1,00</qnd:Rest>
<qnd:Rows>
<qnd:SaleRows>
<qnd:Plu qnd:PluRowState="Finalize">
	<qnd:Index>11</qnd:Index>
	<qnd:Qta>3</qnd:Qta>
	<qnd:UnitPrice>3,33</qnd:UnitPrice>
	<qnd:Price>10,00</qnd:Price>
	<qnd:TaxIndex>3</qnd:TaxIndex>
	<qnd:WaiterIndex>7</qnd:WaiterIndex>
<qnd:Rows>
<qnd:Discount>
	<qnd:Index>10</qnd:Index>
	<qnd:Amount>1,00</qnd:Amount>
</qnd:Discount>
</qnd:Rows>
</qnd:Plu>
</qnd:SaleRows>
<qnd:Paym qnd:Type="Cash">
	<qnd:Index>1</qnd:Index>
	<qnd:Amount>10,00</qnd:Amount>
</qnd:Paym>
</qnd:Rows>
)");
    EXPECT_TRUE(sale.HasSales);
    EXPECT_EQ(Context.References[0], std::set<uint16_t>{11});
    EXPECT_EQ(Context.References[14], std::set<uint16_t>{10});
    EXPECT_EQ(Context.FirstFinalised.Date, Context.FirstDocument.Date);
    // Without this the comparison above would also hold if both dates had stayed 0.
    EXPECT_NE(Context.FirstFinalised.Date, 0u);
}

TEST_F(TransactionXmlTest, TextsOfGuestsCannotBreakIt) {
    TrackRecord bill = Bill({Row(RowType::Item, 11, 100)});
    bill.Customer = 3;
    bill.HotelOrderNumber = 9;
    Stringx("A & <B>").CopyTo(bill.RoomText, '\0');
    Stringx("\"ID\" & Co").CopyTo(bill.EmployeeInfo, '\0');
    ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::HotelCharge, Journal::Main, MainStore));
    const std::string text = Last().Text;
    EXPECT_NE(text.find("<qnd:ChargeTo>A &#38; &#60;B&#62;</qnd:ChargeTo>"), std::string::npos) << text;
    // Both guest texts have an ampersand before a space. Escaped it reads "&#38; ", so a bare "& "
    // would mean that one of them slipped through.
    EXPECT_EQ(text.find("& "), std::string::npos);
}

TEST_F(TransactionXmlTest, WhatWasTakenBack) {
    TrackRecord bill = Bill({Row(RowType::Item, 11, 250)});
    // A round is an event of its own that lends its time to the item after it: 2612260930 is
    // yymmddhhmm and comes out as 2026-12-26, 09:30:00 on the voided item. The value exceeds a
    // signed 32-bit number.
    bill.Events[0].IsRound = 1;
    bill.Events[0].RoundTime = 2612260930;
    bill.Events[0].Operator = 7;
    bill.Events[1].Type = static_cast<uint32_t>(RowType::Item);
    bill.Events[1].Item = 11;
    bill.Events[1].Quantity = 2;
    bill.Events[1].Amount = 500;
    bill.Events[1].Reason = 4;
    bill.EventCount = 2;
    ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore));
    const std::string text = Last().Text;
    EXPECT_NE(
        text.find(
            R"(<qnd:Plu qnd:PluRowState="Void" qnd:VoidType="BeforeNote" qnd:VoidCause="4" qnd:StockUpdate="false">
<qnd:DoneAtYyyyMmDd>2026-12-26</qnd:DoneAtYyyyMmDd>
	<qnd:DoneAtHhMmSs>09:30:00</qnd:DoneAtHhMmSs>
	<qnd:Index>11</qnd:Index>
	<qnd:Qta>2</qnd:Qta>)"),
        std::string::npos)
        << text;
}

TEST_F(TransactionXmlTest, Events) {
    // Amount is what was loaded and Balance what the card holds afterwards; they become Amount
    // 10,00 and TotalAmount 25,00.
    ASSERT_TRUE(Journal_WriteCardCharge({.Card = 5, .Reload = true, .Operator = 7, .Amount = 1000, .Balance = 2500},
                                        Journal::Main));
    EXPECT_EQ(WithoutMakeAt(Last().Text), R"(<qnd:Card qnd:Operation="Recharge">
	<qnd:GlobalCounter>1</qnd:GlobalCounter>
	<qnd:TotalAmount>25,00</qnd:TotalAmount>
	<qnd:WaiterIndex>7</qnd:WaiterIndex>
	<qnd:CardIndex>5</qnd:CardIndex>
	<qnd:Amount>10,00</qnd:Amount>
</qnd:Card>
)");
    const struct {
        AccountEvent Event;
        XmlTransaction::Account Operation;
    } cases[] = {{{.Customer = 3, .Amount = 100, .Payment = PaymentCash}, XmlTransaction::Account::Payment},
                 {{.Direction = true, .Customer = 3, .Payment = PaymentCash}, XmlTransaction::Account::Correction},
                 {{.Customer = 3, .Amount = 100, .Payment = PaymentAccount}, XmlTransaction::Account::Refund}};
    // Each round appends a transaction, and Last() reads just that one. Direction makes it a
    // correction, and payment by account instead of cash a refund.
    for (const auto& c : cases) {
        ASSERT_TRUE(Journal_WriteAccountOperation(c.Event, Journal::Main));
        EXPECT_EQ(Last().Operation, c.Operation);
    }
    EXPECT_EQ(Context.UnchangedAccounts, std::set<uint16_t>{3});
}

} // namespace
