/*
 * Sells items by key and by label and checks what reaches the bill. One event, one bill and one
 * entry are bound into TheSale; a test fills fields of Entry, then Touch or Scan puts a number or
 * a code into Event and calls Reg_EnterPlu. Bill and Entry live on between the calls of a test, so
 * later totals build on earlier ones and the order of the steps matters.
 */
#include "sale/order/ItemEntry.h"

#include "sale/order/OrderShop.h"

#include "bill/stock/StockControl.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/Ask.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "sale/order/PriceBarcode.h"

#include <gtest/gtest.h>

namespace {

class ItemEntry : public testing::Test {
protected:
    ItemEntry() {
        // Ben does not get this right; the refusal of a typed price needs a waiter without it.
        Shop.Put<WaiterRecord>(1, "Anna", [](auto& waiter) { waiter.ChangePrice = 1; });
        Shop.Put<WaiterRecord>(2, "Ben");
        Event.KeyLayerPanel = &Page;
        AnswerMessage = [](const Msg&, const Stringx&) { return true; };
        // Reads Typed when the question comes, so a test may set it after construction; while it
        // is empty, the question counts as cancelled.
        TypeAnswer = [this](const char*) { return Typed; };
        NewBill(1);
    }
    // Both hooks outlive the fixture and one of them holds its this pointer, so they must be
    // cleared before the next test.
    ~ItemEntry() override {
        AnswerMessage = nullptr;
        TypeAnswer = nullptr;
    }

    void NewBill(uint16_t waiter) {
        Bill.CurrentOperator = waiter;
        Track_New(Bill, Entry);
    }

    ItemResult Touch(uint16_t item) {
        Event.KeyId = item;
        return Reg_EnterPlu(TheSale);
    }
    ItemResult Scan(const char* code, bool isTyped = false) {
        strcpy(Event.CaptureText, code);
        Event.PendingCode = 0;
        // A code that cannot be read ends here, so NotFound stands for a bad label as well as for
        // an unknown item.
        if (!Barcode_ReadWeightPrice(TheSale)) return ItemResult::NotFound;
        Entry.DigitsTyped = isTyped;
        return Reg_EnterPlu(TheSale);
    }

    OrderShop Shop;
    KeypadLayoutRecord Page{};
    EventRecord Event;
    TrackRecord Bill{};
    RegEntry Entry{};
    Sale TheSale{Event, Bill, Entry};
    std::optional<Stringx> Typed;
};

TEST_F(ItemEntry, ANumberIsAQuantityOrAPrice) {
    Entry.Number = 3;
    EXPECT_EQ(Touch(Coffee), ItemResult::Done);
    EXPECT_EQ(Bill.Row[0].Quantity, 3);
    EXPECT_EQ(Bill.RunningTotal, 360);

    Shop.Settings([](SetupRecord& settings) { settings.EcrInputMode = settings.AutoCents = 1; });
    Entry.Quantity = 2;
    Entry.Number = 4; // 4.00 each
    EXPECT_EQ(Touch(Coffee), ItemResult::Done);
    EXPECT_EQ(Bill.RunningTotal, 360 + 800);
    EXPECT_EQ(Entry.Number, 0u);
    EXPECT_EQ(Entry.Quantity, 1);

    // Typed digits now mean a price: 1 becomes 1.00, and against the 1.20 of the coffee 20 goes
    // into VoidAmounts.
    Entry.DigitsTyped = 1;
    Entry.Number = 1; // 0.20 less than the coffee costs
    EXPECT_EQ(Touch(Coffee), ItemResult::Done);
    EXPECT_EQ(Bill.VoidAmounts[0], 20) << "the owner hears of it";

    // The coffee record itself becomes a timed item; the 20 from the step before must not grow.
    CPluCursor billiards;
    ASSERT_TRUE(billiards.Read(Coffee));
    billiards.Record.TimerMode = 1;
    ASSERT_TRUE(billiards.Write());
    Entry.DigitsTyped = 1;
    Entry.Number = 1;
    EXPECT_EQ(Touch(Coffee), ItemResult::Done);
    EXPECT_EQ(Bill.VoidAmounts[0], 20) << "time has its own price";
    Entry.Quantity = 2;
    EXPECT_EQ(Touch(Coffee), ItemResult::QuantityTooHigh) << "and one clock";
}

TEST_F(ItemEntry, RefusalsLeaveTheBillAlone) {
    const auto with = [&](uint16_t quantity) { Entry.Quantity = quantity; };
    with(100);
    EXPECT_EQ(Touch(Coffee), ItemResult::QuantityTooHigh);
    with(33);
    EXPECT_EQ(Touch(Family), ItemResult::QuantityTooHigh);
    Bill.NextLinkGroup = 255; // so many menus are on it
    with(2);
    EXPECT_EQ(Touch(Family), ItemResult::BillFull);
    with(1);
    EXPECT_EQ(Touch(77), ItemResult::NotFound);
    EXPECT_EQ(Entry.Record, 77); // named in the message
    Event.KeyId = 0;
    // Cut to 16 bits this would be the number of the coffee, so the range must be checked before
    // the number is narrowed.
    Entry.Number = 65536 + Coffee; // no item has this number, nor the one it would wrap to
    EXPECT_EQ(Reg_EnterPlu(TheSale), ItemResult::NotFound);

    NewBill(2);
    Entry.PriceTaken = 1;
    Entry.Price = 100;
    EXPECT_EQ(Touch(Coffee), ItemResult::PriceNotAllowed);
    EXPECT_EQ(Bill.RowCount, 0);
    EXPECT_EQ(Bill.RunningTotal, 0);
}

// Done does not prove that a row was added: a cancelled price question returns it too, and
// RowCount tells the difference.
TEST_F(ItemEntry, OpenPricesAreAskedFor) {
    EXPECT_EQ(Touch(Special), ItemResult::Done); // cancelled
    EXPECT_EQ(Bill.RowCount, 0);
    Typed = "1250";
    Entry.Quantity = 2;
    EXPECT_EQ(Touch(Special), ItemResult::Done);
    EXPECT_EQ(Bill.RunningTotal, 2500);
}

TEST_F(ItemEntry, SoldOutIsSoldOut) {
    Shop.Put<PluRecord>(30, "Cake", [](PluRecord& cake) {
        cake.Prices[0] = 400;
        cake.Stock = cake.StockLock = 1;
    });
    EXPECT_EQ(Touch(30), ItemResult::Done) << "nobody knows how many there are";
    NewBill(1);
    Stock().PutEntry({30, 3, 0});
    Entry.Quantity = 4;
    // Four are wanted and three are there: the refusal lowers the entry to 3, and the same key
    // pressed again then sells those.
    EXPECT_EQ(Touch(30), ItemResult::NotInStock);
    EXPECT_EQ(Entry.Quantity, 3); // so many are left
    EXPECT_EQ(Touch(30), ItemResult::Done);
    EXPECT_EQ(StockControl_GetLevel(30).Available, 0);
    EXPECT_TRUE(Bill.HasStockItems);
}

TEST_F(ItemEntry, LabelsBringTheirPrice) {
    // After the 20 come five digits of item, 00001, and five of price, 00250.
    EXPECT_EQ(Scan("2000001002509"), ItemResult::Done); // 2.50, whatever the check digit
    EXPECT_EQ(Bill.RunningTotal, 250);
    Entry.DigitsTyped = 1; // a number that was begun
    EXPECT_EQ(Scan("2000001001009"), ItemResult::Done);
    EXPECT_EQ(Bill.RunningTotal, 250 + 100);
    EXPECT_EQ(Bill.VoidAmounts[0], 0) << "nobody has lowered the price";
    CPluCursor item;
    ASSERT_TRUE(item.Read(Coffee));
    item.Record.Balance = 1;
    item.Record.Prices[0] = 1850; // a kilo
    ASSERT_TRUE(item.Write());
    EXPECT_EQ(Scan("2000001002509", true), ItemResult::Done);
    EXPECT_EQ(Bill.RunningTotal, 250 + 100 + 250) << "it has been weighed";
    EXPECT_EQ(Bill.VoidAmounts[0], 0) << "that was the price of a kilo";
    EXPECT_TRUE(Barcode_ReadWeightPrice(TheSale));
    Reg_ResetEntry(Entry); // where labels sell nothing
    Touch(Coffee);
    EXPECT_EQ(Bill.RunningTotal, 250 + 100 + 250) << "no label has the weight of the next piece";
    Entry.Number = HappyHour;
    EXPECT_TRUE(LineAdded(Order_AddLineChecked(TheSale, LineKind::Modifier)));
    EXPECT_EQ(Bill.RunningTotal, 250 + 100 + 250) << "also who takes it away pays what the label says";
    Track_Mark(Bill, 2, true);
    Track_Mark(Bill, 3, true);
    EXPECT_FALSE(Reg_WeighAgain(TheSale)) << "nor does the label's price become that of a kilo";
    // In order: another prefix, too short, an item number of 70000, a letter among the digits, and
    // 65537, which in 16 bits would wrap to 1, the number in the coffee's labels.
    for (const char* other : {"4000001002509", "20000010025", "2070000002509", "2000A01002509", "2065537002509"})
        EXPECT_EQ(Scan(other), ItemResult::NotFound) << other;
    EXPECT_EQ(Bill.RowCount, 4);
}

} // namespace
