/*
 * Presses keys of the sales screen and checks what they do to the bill, the typed entry, the
 * active price list and the messages. Bill, entry and event live as long as one test, so marks,
 * rows and totals left by one press are what the next one starts from. Where the keys would take
 * too long to reach a state, the tests write the bill's fields directly. A refusal shows in the
 * result of the press, and its reason in Said or in Event.RefusalCode.
 */
#include "bill/Chronology.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "sale/screen/SaleDesk.h"

#include "core/DateTime.h"
#include "data/bill/Courses.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/records/TimeRanges.h"
#include "gui/screen/StatusText.h"
#include "sale/screen/KeyMessages.h"
#include "sale/table/PriceLists.h"

namespace {

class SaleKeys : public SaleDesk {
protected:
    void Mark(int row) { Track_Mark(Bill, row, true); }
    // Each character is a key of its own and goes in as its character code, so '5' arrives as 53
    // and not as 5.
    void Type(std::string_view keys) {
        for (const char key : keys)
            Press(key == '.' ? Command::DecimalPoint : Command::Digit, static_cast<uint8_t>(key));
    }
};

TEST_F(SaleKeys, NobodySellsWithoutSigningOn) {
    Begin(0);
    EXPECT_EQ(Press(Command::Item, Coffee), CommandResult::NeedsLogIn);
    EXPECT_EQ(Press(Command::Payment, 1), CommandResult::NeedsLogIn);
    // Digits are taken without an operator, unlike the item and payment keys above.
    EXPECT_EQ(Press(Command::Digit, '5'), CommandResult::Done);
    EXPECT_EQ(Bill.RowCount, 0);
}

TEST_F(SaleKeys, TheHouseCannotSellWhatItConsumed) {
    // In this mode items still go on the bill, but the keys that lead to payment are refused with
    // a message.
    Bill.ServiceMode = BillOffer::Self;
    EXPECT_EQ(Press(Command::Item, Coffee), CommandResult::Done);
    for (const Command key : {Command::Payment, Command::Subtotal}) {
        EXPECT_EQ(Press(key, 1), CommandResult::Refused);
        EXPECT_FALSE(Said.empty());
    }
}

TEST_F(SaleKeys, PriceLists) {
    EXPECT_EQ(Press(Command::PriceList), CommandResult::Refused);
    EXPECT_FALSE(Said.empty()) << "which one ?";
    // Keys count the lists from 1 and PriceLevel counts from 0, so key 2 gives level 1.
    EXPECT_EQ(Press(Command::PriceList, 2), CommandResult::Done);
    EXPECT_EQ(SystemData.PriceLevel, 1);
    Press(Command::Item, Coffee);
    EXPECT_EQ(Bill.RunningTotal, 60);
    // 257 would turn into 1 if it were cut to eight bits, so the range has to hold for the whole
    // typed number.
    for (const uint32_t wrong : {7u, 8u, 257u}) { // items have six prices
        EXPECT_EQ(Press(Command::PriceList, 0, wrong), CommandResult::Refused) << wrong;
        EXPECT_EQ(Event.RefusalCode, static_cast<int>(StatusText::ValueError));
    }
    // Ben lacks the manager flag that Anna has, so the list stays as she left it.
    Bill.CurrentOperator = Ben;
    EXPECT_EQ(Press(Command::PriceList, 1), CommandResult::Refused);
    EXPECT_EQ(SystemData.PriceLevel, 1);
    EXPECT_EQ(Bill.RowCount, 1); // a refusal costs nobody his bill
}

TEST_F(SaleKeys, TheHourChoosesThePriceList) {
    // Times are written as hour times 100 plus minutes, so 0 to 2400 is the whole day, and 127 has
    // the bits of all seven weekdays. Bill 55 lies in the range 50 to 59 and gets PriceList2; a
    // bill without a number gets OtherPriceList. Both hold levels from 0, not key numbers.
    Shop.Put<TimeRangeRecord>(1, {}, [](TimeRangeRecord& times) {
        times.TableRanges[1].From = 50;
        times.TableRanges[1].To = 59;
        TimeSlot& allDay = times.Slots[0];
        allDay.On = 1;
        allDay.Weekdays = 127;
        allDay.End = 2400;
        allDay.PriceList2 = 3;
        allDay.OtherPriceList = 2;
    });
    PriceList_Follow(Bill);
    EXPECT_EQ(SystemData.PriceLevel, 2);
    Bill.Number = 55;
    PriceList_Follow(Bill);
    EXPECT_EQ(SystemData.PriceLevel, 3);
    // The number is still 55, so it is the kind alone that takes the bill out of the table range.
    Bill.Kind = HotelKind;
    EXPECT_EQ(PriceList_Of(Bill, Bill.CurrentOperator), 2) << "at the counter, whose guests have bills of their own";
    Bill.Kind = 0;
    // The new record has no slot switched on, which brings the level back to 0.
    Shop.Put<TimeRangeRecord>(1, {}, [](TimeRangeRecord&) {}); // the hour is over
    PriceList_Follow(Bill);
    EXPECT_EQ(SystemData.PriceLevel, 0);
    // Key 5 sets level 4. Following the hour led to 0 a moment ago, but it must not undo a list
    // chosen by key.
    Press(Command::PriceList, 5);
    PriceList_Follow(Bill);
    EXPECT_EQ(SystemData.PriceLevel, 4) << "whoever chose it meant it";
}

TEST_F(SaleKeys, AnHourOverMidnightIsOfItsEvening) {
    // Weekday bits start with Monday at 0, so Friday is bit 4.
    constexpr int friday = 4;
    Shop.Put<TimeRangeRecord>(1, {}, [](TimeRangeRecord& times) {
        TimeSlot& night = times.Slots[0];
        night.On = 1;
        night.Weekdays = 1 << friday;
        night.Start = 2200;
        night.End = 200;
        night.OtherPriceList = 2;
    });
    // Later tests would read the changed clock, so it is put back at the end. The checks between
    // are EXPECT, which lets a failed one still get there.
    const PackedClock before = Clock_ReadPacked();
    // 3 May 2030 is a Friday. Its hour from 0 to 1 o'clock belongs to Thursday's night, 23 o'clock
    // to its own, and 1 o'clock on Saturday the 4th to Friday's again.
    const auto listAt = [&](uint32_t day, uint32_t hour) {
        Clock_SetPacked({.Second = 0, .Minute = 0, .Hour = hour, .Day = day, .Month = 5, .Year = 30});
        return int{PriceList_Of(Bill, Bill.CurrentOperator)};
    };
    EXPECT_EQ(listAt(3, 1), 0) << "the night from Thursday";
    EXPECT_EQ(listAt(3, 23), 2);
    EXPECT_EQ(listAt(4, 1), 2) << "its guests are still there";
    // The end of 200 still counts, so at 2:00 sharp the night's list holds.
    EXPECT_EQ(listAt(4, 2), 2) << "in its last minute handhelds sell by it, too";
    EXPECT_EQ(listAt(4, 23), 0);
    Clock_SetPacked(before);
}

TEST_F(SaleKeys, Seats) {
    Bill.Number = 12;
    Bill.Covers = 4;
    EXPECT_EQ(Press(Command::Seat, 0, 64), CommandResult::Refused);
    Press(Command::Seat, 4);
    EXPECT_EQ(Bill.SplitCounter, 4u);
    // With no number the key goes one seat on, and with four covers seat 4 is followed by 1.
    Press(Command::Seat); // behind the last one comes the first
    EXPECT_EQ(Bill.SplitCounter, 1u);
    Press(Command::Item, Coffee);
    Press(Command::Item, Soup);
    EXPECT_EQ(Bill.Row[0].Seat, 1);
    // With a row marked the key moves that row to the seat and takes the mark off; the other row
    // stays on seat 1.
    Mark(1);
    Press(Command::Seat, 0, 3);
    EXPECT_EQ(Bill.Row[0].Seat, 1);
    EXPECT_EQ(Bill.Row[1].Seat, 3);
    EXPECT_EQ(Bill.MarkedCount, 0);
}

TEST_F(SaleKeys, HeldRowsGoWhenTheyAreReleased) {
    Press(Command::Item, Coffee);
    Press(Command::Item, Soup);
    // Row 0 counts as saved and row 1 does not. Both are marked, but only the unsaved one can
    // still be held.
    Bill.SavedRowCount = 1;
    Mark(0);
    Mark(1);
    Press(Command::HoldAndFire);
    EXPECT_FALSE(Bill.Row[0].OnHold); // the kitchen has it
    EXPECT_TRUE(Bill.Row[1].OnHold);
    // Now the held row is saved as well, and the same key releases it.
    Bill.SavedRowCount = 2;
    Mark(1);
    Press(Command::HoldAndFire);
    EXPECT_FALSE(Bill.Row[1].OnHold);
    Bill.Row[2] = CourseRow(1);
    Bill.RowCount = Bill.SavedRowCount = 3;
    Mark(2);
    Press(Command::HoldAndFire);
    EXPECT_EQ(Bill.Row[2].Amount, CourseFired) << "the kitchen has it and is told to go on";
    // The course line is now row 1 and the soup row 2, below it. Standing there does not make the
    // soup part of the course: the key reaches the course line only once the soup's Course is 1.
    std::swap(Bill.Row[1], Bill.Row[2]);
    Bill.Row[1].Amount = 0;
    Mark(2);
    Press(Command::HoldAndFire);
    EXPECT_EQ(Bill.Row[1].Amount, 0u) << "a drink below a subtotal is of no course";
    Bill.Row[2].Course = 1;
    Mark(2);
    Press(Command::HoldAndFire);
    EXPECT_EQ(Bill.Row[1].Amount, CourseFired) << "the same when a dish of it is touched";
    Bill.Row[1].Amount = CourseCalled;
    Mark(2);
    EXPECT_EQ(Press(Command::HoldAndFire), CommandResult::Refused) << "nobody would hear of it again";
}

TEST_F(SaleKeys, WhatTheKitchenHasNotHeardIsNotPrintedAgain) {
    Bill.Number = 5;
    Press(Command::Item, Soup);
    // The bill has a number and a row, so it is OrderDue that gets the reprint refused.
    Bill.OrderDue = 1;
    EXPECT_EQ(Press(Command::KitchenReprint), CommandResult::Refused);
    EXPECT_EQ(Said, KeySays::NotStored.Text);
}

TEST_F(SaleKeys, OnlyTheLastCourseCanBeRecalled) {
    // Both courses are called. Course 1 cannot be taken back because course 2 has followed it;
    // taking back course 2 lowers CoursesSent from 2 to 1.
    for (int course = 1; course <= 2; ++course) {
        Bill.Row[course - 1] = CourseRow(course);
        Bill.Row[course - 1].Item = course;
        Bill.Row[course - 1].Amount = CourseCalled;
    }
    Bill.RowCount = 2;
    Bill.Number = 5;
    Bill.CoursesSent = 2;
    Mark(0);
    EXPECT_EQ(Press(Command::Clear), CommandResult::Refused);
    EXPECT_EQ(Said, SaleSays::NotNow.Text);
    Mark(1);
    EXPECT_EQ(Press(Command::Clear), CommandResult::Done);
    EXPECT_EQ(Event.PendingCode, static_cast<int>(Command::Done)); // the kitchen hears of it
    EXPECT_EQ(Bill.CoursesSent, 1);
}

TEST_F(SaleKeys, TipsComeOutOfWhatIsPaidTooMuch) {
    Press(Command::Tips, 0, 200);
    EXPECT_EQ(Said, SaleSays::NotNow.Text) << "nothing is paid yet";
    Bill.RowCount = 1;
    Bill.Row[0].Type = RowType::Payment;
    Bill.Row[0].Sent = 1; // cash
    // Nothing was sold, so the 300 paid in cash are all change, and change is the most a tip can
    // take: 301 is one cent too many. The tip itself is kept in VoucherExcess.
    Bill.Row[0].Amount = Bill.PaidTotal = Bill.Change = 300;
    EXPECT_EQ(Press(Command::Tips, 0, 301), CommandResult::Refused);
    EXPECT_EQ(Said, SaleSays::NotNow.Text) << "the guest has left 3,00";
    EXPECT_EQ(Press(Command::Tips, 0, 200), CommandResult::Done);
    EXPECT_EQ(Bill.VoucherExcess, 200);
    // Without digits the key switches: a tip of 200 goes back to 0, and from 0 the next press
    // takes the whole change of 300.
    Press(Command::Tips);
    EXPECT_EQ(Bill.VoucherExcess, 0);
    Press(Command::Tips); // all of it
    EXPECT_EQ(Bill.VoucherExcess, 300);
}

TEST_F(SaleKeys, DiscountsNeedTheRight) {
    Press(Command::Item, Steak);
    Press(Command::PercentDiscount);
    EXPECT_EQ(Said, KeySays::NothingEntered.Text);
    // Steak costs 1800, and ten percent less is 1620.
    Press(Command::PercentDiscount, TenPercent);
    EXPECT_EQ(Bill.RunningTotal, 1620);
    // With AutoCents a typed 3 means 3,00, so the second steak adds 1800 - 300 = 1500.
    Shop.Settings([](SetupRecord& settings) { settings.AutoCents = 1; });
    Press(Command::Item, Steak);
    Press(Command::FixedDiscount, Typed, 3); // 3.00
    EXPECT_EQ(Bill.RunningTotal, 1620 + 1500);
    Bill.CurrentOperator = Ben;
    EXPECT_EQ(Press(Command::PercentDiscount, TenPercent), CommandResult::Refused);
    EXPECT_EQ(Said, SaleSays::NotAllowed.Text);
    EXPECT_EQ(Bill.RunningTotal, 1620 + 1500);
}

TEST_F(SaleKeys, ADiscountIsTheAmountOrThePercentageThatItsRecordHoldsByNow) {
    // Each record is pressed with the key for the other kind, and the record decides. Its 1000 is
    // either 10,00 off, leaving 800, or 10,00 percent off, leaving 1620.
    for (const auto& [isAmount, key] : {std::pair(true, Command::PercentDiscount), {false, Command::FixedDiscount}}) {
        Shop.Put<DiscountChargeRecord>(TenPercent, "Staff", [=](DiscountChargeRecord& off) {
            off.IsAmount = isAmount;
            off.Value = 1000;
        });
        // The bill grows over both rounds, so only the difference is compared.
        const int32_t before = Bill.RunningTotal;
        Press(Command::Item, Steak);
        Press(key, TenPercent); // made for the other kind
        EXPECT_EQ(Bill.RunningTotal - before, isAmount ? 1800 - 1000 : 1620);
    }
}

TEST_F(SaleKeys, QuantitiesAreRefusedBeyondTheirLimits) {
    // 100 is the first number above the limit; 70000 does not even fit into sixteen bits.
    for (const uint32_t wrong : {100u, 70000u}) EXPECT_EQ(Press(Command::Quantity, 0, wrong), CommandResult::Refused);
    EXPECT_EQ(Press(Command::Quantity, 0, 99), CommandResult::Done);
    EXPECT_EQ(Entry.Quantity, 99);
}

TEST_F(SaleKeys, PiecesAreWholeAndCountBehindAPriceWithCents) {
    // 1.0 is refused like 1.5, so the typed point counts and not the value.
    for (const char* part : {"1.5", "1.0"}) {
        Type(part);
        EXPECT_EQ(Press(Command::Item, Soup), CommandResult::Refused) << part;
        EXPECT_EQ(Bill.RowCount, 0) << part;
    }
    // The price key takes 12.50 as 1250, and the digits typed after it are pieces again: 2 x 1250
    // = 2500.
    Type("12.50");
    Press(Command::Price);
    Type("2");
    Press(Command::Item, Soup);
    EXPECT_EQ(Bill.RunningTotal, 2500);
}

TEST_F(SaleKeys, AnAmountMeansTheSameWithEveryKey) {
    struct Case {
        const char* Keys;
        bool InWholeUnits;
        int32_t Cents;
    };
    // The setting matters only without a point: 1250 is read as cents and 12 as whole units, while
    // 12.5 is 1250 either way.
    for (const Case& one :
         {Case{"1250", false, 1250}, {"12.5", false, 1250}, {"12.5", true, 1250}, {"12", true, 1200}}) {
        // EcrInputMode makes the number typed before an item its price instead of its count.
        Shop.Settings([&](SetupRecord& settings) { settings.AutoCents = one.InWholeUnits, settings.EcrInputMode = 1; });
        Shop.Put<PaymentRecord>(PaymentCash, "Cash", [](auto& payment) { payment.IsCash = 1; });
        Begin(Anna);
        Type(one.Keys);
        Press(Command::Item, Soup);
        EXPECT_EQ(Bill.RunningTotal, one.Cents) << one.Keys;
        // The steak moves the total away from the amount, so Equalizer has real work to do.
        Press(Command::Item, Steak);
        Type(one.Keys);
        Press(Command::Equalizer);
        EXPECT_EQ(Bill.RunningTotal, one.Cents) << one.Keys;
        Type(one.Keys);
        Press(Command::Payment, PaymentCash);
        EXPECT_EQ(Bill.PaidTotal, one.Cents) << one.Keys;
    }
}

TEST_F(SaleKeys, NobodySetsATotalOrPaysItByCardWhileTimeStillRuns) {
    constexpr uint16_t card = 3;
    Shop.Put<PaymentRecord>(card, "Card", [](PaymentRecord&) {});
    Press(Command::Item, Soup);
    // Parking adds nothing yet, and the total of 550 is the soup alone.
    Press(Command::Item, Parking);
    Type("2000");
    EXPECT_EQ(Press(Command::Equalizer), CommandResult::Refused) << "the time would come on top of it";
    EXPECT_EQ(Bill.RunningTotal, 550);
    EXPECT_EQ(Press(Command::Payment, card), CommandResult::Refused);
    EXPECT_EQ(Bill.PaidTotal, 0) << "the time would be paid in cash";
    // The same card key that was refused with nothing typed takes a typed amount of 550.
    Type("550");
    EXPECT_EQ(Press(Command::Payment, card), CommandResult::Done);
    EXPECT_EQ(Bill.PaidTotal, 550) << "for the soup";
}

TEST_F(SaleKeys, AModifierIsPricedByTheItemThatIsLeft) {
    Press(Command::Item, Soup);
    // Five coffees are cleared again, so HalfMore must work from the soup: half of 550 is 275.
    // Extra then adds 50.
    Press(Command::Item, Coffee, 5);
    Mark(1);
    Press(Command::Clear);
    Press(Command::Modifier, HalfMore);
    Press(Command::Modifier, Extra);
    EXPECT_EQ(Bill.RunningTotal, 550 + 275 + 50);
}

TEST_F(SaleKeys, TheHistoryTellsWhoGaveATableToWhom) {
    constexpr uint16_t owner = 3;
    Shop.Put<TrackSetupRecord>(1, "Table", [](auto& kind) { kind.DangerTime = 1; });
    Bill.Number = 5;
    // Anna is signed on but the table is waiter 3's, so the event has to tell three people apart:
    // who gave it away, whose it was and who got it.
    Bill.Waiter = owner;
    Press(Command::Operator, Ben);
    const ChronoList events = Chrono_TakePending();
    // ASSERT, because the next check reads the first event, which an empty list does not have.
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(std::tuple(+events[0].Value2, +events[0].Value3, +events[0].Value4),
              std::tuple(+Anna, +owner, uint32_t{Ben}));
}

} // namespace
