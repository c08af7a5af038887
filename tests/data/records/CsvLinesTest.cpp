/*
 * Holds the exact semicolon-separated line that each kind of record is exported as. Most tests
 * fill a few telling fields through Write, and LineOf then restarts the shop, reads the record
 * back and formats it, so storage and text are checked together. Macros and the field counts are
 * formatted straight from memory. Fields left at zero are spelled out with Zeros, which makes the
 * position of a value part of the check.
 */
#include "data/records/CsvLines.h"
#include "Shop.h"
#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/TrackSetups.h"
#include "data/system/DocumentNumber.h"

#include <gtest/gtest.h>

namespace {

// Each field brings its own semicolon, so Zeros(2) is "0;0;" and pieces can be joined without
// separators. A count of zero or less gives an empty text.
std::string Zeros(int count) {
    std::string fields;
    while (count-- > 0) fields += "0;";
    return fields;
}

// Taking the array by reference keeps its size in the type, which a plain pointer would lose.
// Longer texts are cut, as the item and payment names below show.
template<size_t K> void Put(char (&field)[K], const char* text) { Stringx(text).CopyTo(field, '\0'); }

class CsvLinesTest : public testing::Test {
protected:
    template<class R> void Write(uint16_t n, auto fill) { TheShop.Put<R>(n, "", fill); }

    // After the till was switched off and on
    template<class R> std::string LineOf(uint16_t n) {
        Shop::Start();
        R record;
        // An ASSERT_TRUE can't stand here, since it returns without a value and this function
        // returns a string.
        EXPECT_TRUE(Table_Read(n, record));
        return std::string(Record_CsvLine(n, record).View());
    }

    // A member rather than a global, so each test starts with a shop of its own.
    Shop TheShop;
};

TEST_F(CsvLinesTest, Items) {
    Write<PluRecord>(12, [](PluRecord& item) {
        // The semicolon would split the field, so it comes out as a blank, while quotes and the
        // accented letter pass unchanged. Only 19 characters fit, which cuts "more" to "mo".
        Put(item.Description, "Caf\xE9; \"double\" & more");
        item.GroupIndex = 3;
        // Prices are kept in hundredths and written with a decimal comma: 250 becomes 2,50 and
        // -100 becomes -1,00.
        item.Prices[0] = 250;
        item.Prices[5] = -100;
        // The mask is spread over 32 fields, lowest bit first. Bits 0 and 31 therefore give a 1,
        // thirty zeros and another 1.
        item.PrinterMask = 1u << 31 | 1;
        item.SetTaxIndex(1, 5);
        item.Commission = 1250;
        item.Cost = 80;
        // Eight flag fields, lowest bit first, so 2 sets the second one.
        item.MenuFlags = 2;
        item.Links[0] = 77;
        // The link bytes stand before the links in the line, so this 4, the tenth byte, comes
        // directly before the 77 of the first link.
        item.LinkBytes[9] = 4;
        item.Favorite = 1;
        item.Stock = 2;
    });
    EXPECT_EQ(LineOf<PluRecord>(12), "12;0;3;Caf\xE9  \"double\" & mo;" + Zeros(7) + "2,50;0,00;0,00;0,00;0,00;-1,00;" +
                                         "1;" + Zeros(30) + "1;" + "0;5;" + Zeros(4) + "0;12,50;0;0;" + "0;1;" +
                                         Zeros(6) + Zeros(9) + "4;" + "77;" + Zeros(9) + Zeros(7) + "0,80;0;0;0;2;1;");
}

TEST_F(CsvLinesTest, Waiters) {
    Write<WaiterRecord>(4, [](WaiterRecord& waiter) {
        // Secrets stay out of the export: the key code is written as *** and the handheld password
        // does not appear at all.
        Put(waiter.KeyCode, "4711");
        Put(waiter.Name, "Anna");
        Put(waiter.HandheldPassword, "secret");
        // Unlike an item's commission, this one is written as the bare number, 500 and not 5,00.
        waiter.Commission = 500;
        waiter.Manager = 1;
        waiter.XZReportMode = 2;
        // Eight hexadecimal digits become eight fields, the lowest digit first: 1, six zeros, 8.
        waiter.MenuSlots = 0x80000001;
        waiter.FirstTracks = 7u << 21;
        waiter.LastBillRecovery = 1;
    });
    EXPECT_EQ(LineOf<WaiterRecord>(4), "4;***;Anna;;;;;500;" + Zeros(5) + Zeros(2) + "0;0;1;" + Zeros(5) + Zeros(5) +
                                           "2;0;" + Zeros(8) + "1;" + Zeros(6) + "8;" + Zeros(7) + Zeros(7) + "7;" +
                                           "0;0;0;1;" + Zeros(32));
}

TEST_F(CsvLinesTest, WhatIsSoldAndPaid) {
    Write<GroupRecord>(5, [](GroupRecord& group) {
        Put(group.Name, "Drinks");
        group.MaxPrice = 100000;
        group.TaxIndex = 3;
        group.Grids[7] = 9;
        group.HandheldPicture = 300;
    });
    EXPECT_EQ(LineOf<GroupRecord>(5), "5;Drinks;1000,00;0;0;0;0;3;0;0;0;" + Zeros(7) + "9;" + Zeros(16) + "300;");
    Write<CondimentRecord>(6, [](CondimentRecord& condiment) {
        Put(condiment.Name, "seventeen letters");
        condiment.Price = 30;
        condiment.Group = 5;
    });
    EXPECT_EQ(LineOf<CondimentRecord>(6), "6;seventeen letters;0,30;5;");
    Write<CookRecord>(7, [](CookRecord& cook) { Put(cook.Text, "well done"); });
    EXPECT_EQ(LineOf<CookRecord>(7), "7;well done;");
    Write<ModifierRecord>(8, [](ModifierRecord& modifier) {
        Put(modifier.Name, "Weight");
        modifier.Type = ModifierType::Measure;
        modifier.Value = 400000;
    });
    EXPECT_EQ(LineOf<ModifierRecord>(8), "8;Weight;0;0;2;0;0;400000;");
    Write<PaymentRecord>(9, [](PaymentRecord& payment) {
        // One character less fits here than in a condiment's name, so the final "s" is lost.
        Put(payment.Name, "Seventeen letters");
        payment.Price = 700;
        payment.Company = 2;
        payment.Gift = 1;
    });
    EXPECT_EQ(LineOf<PaymentRecord>(9), "9;Seventeen letter;7,00;0;0;2;0;0;0;0;1;");
    Write<DiscountChargeRecord>(11, [](DiscountChargeRecord& discount) {
        Put(discount.Name, "Friends");
        discount.IsDiscount = 1;
        discount.Value = 1000;
        discount.TaxIndex = 7;
    });
    EXPECT_EQ(LineOf<DiscountChargeRecord>(11), "11;Friends;0;1;0;10,00;7;0;");
    Write<NoteRecord>(2, [](NoteRecord& note) {
        // Each line of a note gives two fields, its type as a number and its text. Empty lines
        // keep their pair, so the fields behind them don't move.
        note.LineTypes[1] = NoteLine::Title;
        Put(note.Lines[1], "Mind the stone");
    });
    EXPECT_EQ(LineOf<NoteRecord>(2), "2;0;;3;Mind the stone;0;;");
    Write<CurrencyRecord>(1, [](CurrencyRecord& currency) {
        Put(currency.Name, "Dollar");
        currency.Rate = 1085;
    });
    EXPECT_EQ(LineOf<CurrencyRecord>(1), "1;Dollar;1085;0;");
}

TEST_F(CsvLinesTest, People) {
    // Used for a customer and for a company with the same number. The two lines differ in their
    // layout: a company's has no telephone, tax index or e-mail flag. Both put VatCode2 before
    // VatCode1.
    const auto fill = [](CustomerRecord& customer) {
        Put(customer.FullName, "Rossi & Co");
        Put(customer.ZipCode, "20100");
        Put(customer.VatCode1, "IT1");
        Put(customer.VatCode2, "TX2");
        Put(customer.Telephone3, "555");
        customer.Discount = 500;
        customer.TaxIndex = 15;
        customer.SendDocByEmail = 1;
    };
    Write<CustomerRecord>(3, fill);
    EXPECT_EQ(LineOf<CustomerRecord>(3), "3;Rossi & Co;;;;20100;;TX2;IT1;;;;555;500;15;0;;1;");
    Write<CompanyRecord>(3, fill);
    EXPECT_EQ(LineOf<CompanyRecord>(3), "3;Rossi & Co;;;20100;;TX2;IT1;500;");
    Write<CardRecord>(5, [](CardRecord& card) {
        card.Type = CardType::Fidelity;
        Put(card.Code, "A-123");
        card.Holder = 3;
    });
    EXPECT_EQ(LineOf<CardRecord>(5), "5;3;A-123;;3;0;0;");
    // A waiter's card hides its code like the waiter's own line does, while the fidelity card
    // above shows it.
    Write<CardRecord>(6, [](CardRecord& card) {
        card.Type = CardType::Waiter;
        Put(card.Code, "W-1");
        card.Holder = 4;
    });
    EXPECT_EQ(LineOf<CardRecord>(6), "6;4;***;;4;0;0;");
}

TEST_F(CsvLinesTest, PaperAndPages) {
    Write<DocumentRecord>(2, [](DocumentRecord& document) {
        Put(document.Name, "Invoice");
        Put(document.Title, "Facture");
        document.Printer = 33;
        document.RowCount = 5;
        document.InvoiceForm = 1;
    });
    // The counter is set apart from the record and still appears in its line. 70000 doesn't fit
    // into 16 bits, so a narrower type on the way would show.
    ASSERT_TRUE(DocCounters_Set(2, 70000));
    EXPECT_EQ(LineOf<DocumentRecord>(2), "2;Invoice;33;70000;Facture;" + Zeros(27) + "5;" + Zeros(16) + "1;");
    Write<PrinterRecord>(33, [](PrinterRecord& printer) {
        Put(printer.Name, "Receipt");
        // Limits are written in pairs, minimum then maximum: twelve zeros for the first six
        // ranges, then 1 and 99.
        printer.RangeMin[6] = 1;
        printer.RangeMax[6] = 99;
        printer.TimeOut = 1500;
        printer.PosId = 4;
        // Copies just the twelve digits without a terminating zero; the line has to end the field
        // after them by itself.
        std::copy_n("001122AABBCC", 12, printer.BtAddress);
    });
    EXPECT_EQ(LineOf<PrinterRecord>(33), "33;Receipt;" + Zeros(6) + "1500;" + Zeros(12) + "1;99;;4;001122AABBCC;");
    Write<TrackSetupRecord>(1, [](TrackSetupRecord& setup) {
        Put(setup.Name, "Tables");
        Put(setup.ShortName, "TAB");
        setup.InfoColumns[0] = BillColumn::Guest;
        setup.Rooms[7] = 24;
        // This mask is written as one unsigned number, not as separate fields like an item's
        // printer mask.
        setup.CompleteOrderPrinters = 0xFFFFFFFF;
    });
    EXPECT_EQ(LineOf<TrackSetupRecord>(1),
              "1;Tables;TAB;" + Zeros(11) + "11;" + Zeros(6) + Zeros(65) + Zeros(7) + "24;4294967295;");
    Write<MenuRecord>(2, [](MenuRecord& menu) {
        Put(menu.Name, "Lunch");
        menu.Enabled = 1;
        // 0x41 has bits 0 and 6 set, which gives the first and the last of the seven day fields.
        menu.Weekdays = 0x41;
        menu.StartTime = 1130;
    });
    EXPECT_EQ(LineOf<MenuRecord>(2), "2;Lunch;1;0;0;1;0;0;0;0;0;1;1130;0;");
    MacroRecord macro{};
    Put(macro.Name, "Close");
    macro.SlotCount = 1;
    macro.Steps[0] = {static_cast<Command>(9), 100000, 1};
    EXPECT_EQ(Record_CsvLine(3, macro).View(), "3;Close;" + Zeros(9) + "9;100000;1;;");
    // The step is still in the array; SlotCount alone decides how many steps are written.
    macro.SlotCount = 0;
    EXPECT_EQ(Record_CsvLine(3, macro).View(), "3;Close;" + Zeros(9) + ";");
}

// What a reader of these files counts on
TEST_F(CsvLinesTest, HaveTheirNumberOfFields) {
    // Every field ends with a semicolon, so counting semicolons counts fields. Empty records are
    // enough, because unused fields are written too.
    const std::pair<Stringx, int> lines[] = {
        {Record_CsvLine(1, PluRecord{}), 100},  {Record_CsvLine(1, WaiterRecord{}), 97},
        {Record_CsvLine(1, GroupRecord{}), 36}, {Record_CsvLine(1, DocumentRecord{}), 50},
        {Settings_CsvLine(SetupRecord{}), 77},  {Record_CsvLine(1, TrackSetupRecord{}), 95}};
    for (const auto& [line, count] : lines) EXPECT_EQ(std::ranges::count(line.View(), ';'), count) << line.CStr();
}

} // namespace
