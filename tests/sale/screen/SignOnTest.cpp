/*
 * Checks how waiters sign on, how a table changes hands and how scanned codes become commands.
 * Scan puts the text into the event and runs CapturedText. What comes of it is either done at once
 * on the bill or posted in Event.PendingCode, with its arguments in Event.KeyId, Event.Value or
 * Entry.Number. The tests look at the posted command and do not run it.
 */
#include "sale/screen/SaleDesk.h"

#include "data/records/Cards.h"
#include "data/records/Menus.h"
#include "data/system/SystemData.h"
#include "gui/widgets/EditField.h"
#include "sale/screen/KeyMessages.h"

namespace {

class SignOn : public SaleDesk {
protected:
    SignOn() {
        Shop.Put<MenuRecord>(1, "Lunch", [](auto& menu) { menu.Enabled = 1; });
        const auto sells = [](const char* code) {
            return [code](WaiterRecord& waiter) {
                waiter.MenuSlots = 1;
                Stringx(code).CopyTo(waiter.KeyCode, '\0');
            };
        };
        Shop.Put<WaiterRecord>(Ben, "Ben", sells("0077"));
        Shop.Put<WaiterRecord>(9, "Zoe", sells("123456789"));
        Shop.Put<WaiterRecord>(8, "Without menus");
        RegNumberField.Create(0, 0, 14, 13, 0);
    }
    ~SignOn() override { RegNumberField.Clear(); }

    CommandResult Scan(const char* code) {
        strcpy(Event.CaptureText, code);
        return Press(Command::CapturedText);
    }
    std::vector<int> Slots() const { return {std::begin(Bill.WaiterSlots), std::end(Bill.WaiterSlots)}; }
};

TEST_F(SignOn, ByCodeOrNotAtAll) {
    Begin(0);
    // Codes are compared as text, not as numbers. The refusal also has to empty the field, or the
    // code typed next would be added to the wrong one.
    RegNumberField.Append("77"); // not Ben's: his begins with two zeros
    EXPECT_EQ(Press(Command::Operator), CommandResult::Refused);
    EXPECT_EQ(Said, KeySays::NoWaiter.Text);
    EXPECT_TRUE(RegNumberField.GetText().IsEmpty());
    RegNumberField.Append("0077");
    EXPECT_EQ(Press(Command::Operator), CommandResult::Done);
    EXPECT_EQ(Bill.CurrentOperator, Ben);
    EXPECT_EQ(SystemData.OperatorNumber, Ben);

    Begin(0);
    EXPECT_EQ(Press(Command::Operator, 8), CommandResult::Refused);
    EXPECT_EQ(Said, KeySays::NoMenu.Text);
    EXPECT_EQ(Bill.CurrentOperator, 0);
}

TEST_F(SignOn, ATableGoesToAnotherWaiter) {
    Shop.Settings([](SetupRecord& settings) { settings.ReportToOwner = 1; });
    Bill.Number = 12;
    // The new waiter takes the first place. Whoever stood there moves to the first free place, or
    // to the one the new waiter leaves if he was already in the list. With neither, he takes the
    // last place and waiter 7 drops out.
    const std::pair<std::vector<int>, std::vector<int>> cases[] = {
        {{5, 0, 7, 0, 0, 0, 0}, {9, 5, 7, 0, 0, 0, 0}},
        {{5, 6, 9, 7, 0, 0, 0}, {9, 6, 5, 7, 0, 0, 0}},
        {{1, 2, 3, 4, 5, 6, 7}, {9, 2, 3, 4, 5, 6, 1}}, // the last place is the last resort
    };
    for (const auto& [before, after] : cases) {
        std::copy(before.begin(), before.end(), Bill.WaiterSlots);
        // Each amount starts as the number of the waiter in the same place, so afterwards it shows
        // whether the amounts moved along with their waiters. The first place is not compared.
        std::copy(before.begin(), before.end(), Bill.VoidAmounts);
        EXPECT_EQ(Press(Command::Operator, 9), CommandResult::Done);
        EXPECT_EQ(Slots(), after);
        EXPECT_TRUE(std::equal(after.begin() + 1, after.end(), Bill.VoidAmounts + 1)) << "each keeps what he took back";
        EXPECT_EQ(Bill.Waiter, 9);
    }
    // Waiter numbers end below the capacity, so the capacity itself is the first one refused.
    EXPECT_EQ(Press(Command::Operator, Table_Capacity<WaiterRecord>()), CommandResult::Refused);
    EXPECT_EQ(Said, SaleSays::ValueRefused.Text);
    EXPECT_EQ(Bill.CurrentOperator, Anna); // she goes on working
}

TEST_F(SignOn, ScannedCodesBecomeCommands) {
    // The first code holds kind 2 and number 42. Value packs the number into the low sixteen bits
    // and the kind above them: 2 x 65536 + 42 = 131114. The last one holds Zoe's code behind its
    // first three digits and gives her number, 9.
    struct {
        const char* Code;
        Command Posted;
        uint16_t KeyId;
        uint32_t Value;
    } cases[] = {
        {"199000200042", Command::Track, 42, 42 | 2 << 16},
        {"199000700042", Command::None, 0, 0}, // there are seven kinds of bills, from 0
        {"198123456789", Command::Operator, 9, 9},
    };
    for (const auto& scanned : cases) {
        Scan(scanned.Code);
        EXPECT_EQ(Event.PendingCode, static_cast<int>(scanned.Posted)) << scanned.Code;
        if (scanned.Posted == Command::None) continue;
        EXPECT_EQ(Event.KeyId, scanned.KeyId);
        EXPECT_EQ(Event.Value, scanned.Value);
    }
}

TEST_F(SignOn, CouponsAreMoney) {
    // Digits are weighted 1 and 3 in turn: 1 + 9 x 3 + 5 x 3 = 43, and the check digit 7 makes it
    // 50. With a 4 at the end it cannot come out.
    constexpr const char* fiveEuros = "1900000005007"; // with its check digit
    Bill.RunningTotal = 800;
    for (const auto& [mode, posted] : {std::pair(1, Command::FixedDiscount), std::pair(2, Command::Payment)}) {
        Shop.Settings([&](SetupRecord& settings) { settings.BonusTicket = mode; });
        EXPECT_EQ(Scan(fiveEuros), CommandResult::Done);
        EXPECT_EQ(Event.PendingCode, static_cast<int>(posted));
        EXPECT_EQ(Entry.Number, 500u);
    }
    EXPECT_EQ(Scan("1900000005004"), CommandResult::Refused); // misread
    EXPECT_EQ(Said, KeySays::NoCard.Text);
    // BonusTicket is still 2 from the loop, so the coupon would be a payment, but 800 of 800 are
    // already paid.
    Bill.PaidTotal = 800;
    EXPECT_EQ(Scan(fiveEuros), CommandResult::Refused);
    EXPECT_EQ(Entry.Number, 0u) << "the receipt would count it as cash, and tell him to give it back";
}

TEST_F(SignOn, CardsDoWhatTheyAreFor) {
    const auto card = [&](uint16_t n, CardType type, const char* code, auto fill) {
        CCardCursor cursor;
        cursor.Record = {};
        cursor.Record.Type = type;
        Stringx(code).CopyTo(cursor.Record.Code, '\0');
        fill(cursor.Record);
        cursor.Write(n);
    };
    card(1, CardType::Order, "CAFE", [](auto& record) { record.Function = Coffee; });
    card(2, CardType::Waiter, "ZOE", [](auto& record) { record.Holder = 9; });
    // This card names no holder, so the operator posted for it would be 0.
    card(4, CardType::Waiter, "GONE", [](auto&) {});
    card(3, CardType::Order, "OLD", [](auto& record) { record.Function = Coffee, record.Disabled = 1; });
    // Loaded after the last write, so that the cache holds all four cards.
    CCardCursor().LoadCache();

    EXPECT_EQ(Scan("CAFE"), CommandResult::Done);
    EXPECT_EQ(Bill.RunningTotal, 120);
    EXPECT_EQ(Scan("OLD"), CommandResult::Refused);
    EXPECT_EQ(Bill.RowCount, 1);

    EXPECT_EQ(Scan("GONE"), CommandResult::Refused);
    EXPECT_EQ(Event.PendingCode, 0) << "it would sign off whoever works";

    // With nobody signed on a card that sells is refused, while a waiter's card still posts his
    // sign-on.
    Begin(0);
    EXPECT_EQ(Scan("CAFE"), CommandResult::Refused); // who sells?
    EXPECT_EQ(Bill.RowCount, 0);
    EXPECT_EQ(Scan("ZOE"), CommandResult::Done);
    EXPECT_EQ(Event.PendingCode, static_cast<int>(Command::Operator));
    EXPECT_EQ(Event.KeyId, 9);
}

} // namespace
