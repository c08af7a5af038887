/*
 * Sends digits and command keys through key acceptance and checks the event, the entry, the field
 * and the bill that come out. The fixture keeps these four side by side, and a test works on them
 * step by step, so what earlier keys left behind decides what the next one may do. Type feeds
 * digits straight into the entry, while Touch presses one key on a page and reports its refusal.
 * Settings are global: they are set before the keys they should affect and reset at the end.
 */
#include "Shop.h"

#include "sale/screen/KeyAcceptance.h"

#include "data/bill/TrackRecord.h"
#include "data/keys/KeypadLayout.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/StatusText.h"
#include "gui/widgets/EditField.h"

#include <gtest/gtest.h>

namespace {

class KeyEntry : public testing::Test {
protected:
    // The event points to Page, so Touch can change the only key there and have it found. Settings
    // come before the new bill, which may read them.
    KeyEntry() {
        Page.Kind = PageKind::Sales;
        Page.KeyCount = 1;
        Event.KeyLayerPanel = &Page;
        Use(SetupRecord{});
        Track_New(Bill, Entry);
    }
    ~KeyEntry() override { Setup_Use({}); }

    void Use(const SetupRecord& settings) { Setup_Use(settings); }

    // Digits, ":" for the double zero, "," for the point key
    void Type(std::string_view keys) {
        // The comma doesn't go through Reg_EnterDigit: it only sets the decimal state and adds its
        // own character. How the following digits count depends on that state.
        for (const char key : keys) {
            Event.KeyId = static_cast<uint8_t>(key);
            if (key == ',') {
                Entry.DecimalState = Decimals::PointTyped;
                Field.AddChar(',');
            } else {
                Reg_EnterDigit(Event, Entry, Field);
            }
        }
    }

    // Touches a key with this command. The refusal, or 0.
    int Touch(Command command, uint32_t value = 0) {
        // Makes the one key of the page into the wanted command and sends it as a panel event.
        // RefusalCode isn't cleared here, so a test does that itself before it goes on after a
        // refusal.
        Page.Keys[0].Kind = command;
        Page.Keys[0].Value = value;
        Event.Code = EventCode::PanelKey;
        Event.KeyChar = 0;
        CommandRecord record{};
        Reg_AcceptCommand(Event, record, Entry);
        return Event.Code == static_cast<uint8_t>(Command::Refused) ? Event.RefusalCode : 0;
    }
    static constexpr int WrongSequence = static_cast<int>(StatusText::WrongSequence);

    KeypadLayoutRecord Page{};
    EventRecord Event;
    TrackRecord Bill{};
    RegEntry Entry{};
    CEditField Field{0, 0, 14, 13, 0};
};

TEST_F(KeyEntry, NumbersBecomePrices) {
    SetupRecord wholeUnits{};
    wholeUnits.AutoCents = 1;
    // Number is what the digits make, Price what they are worth times the quantity. Plain 12 is 12
    // cents, or 1200 with AutoCents; once a comma was typed both settings agree, so 12,5 is 1250
    // either way. Two times 300 make 600 or 60'000. Too many digits stop at the largest 32-bit
    // signed number, and that is refused as a price.
    const struct {
        const char* Keys;
        int Quantity;
        uint32_t Number, Price, PriceOfUnits; // NoPrice: refused
    } cases[] = {
        {"12", 1, 12, 12, 1200},
        {"12,5", 1, 125, 1250, 1250},
        {"12,05", 1, 1205, 1205, 1205},
        {"12,345", 1, 1234, 1234, 1234}, // a third decimal doesn't count
        {"12,:", 1, 1200, 1200, 1200},
        {"12,5:", 1, 125, 1250, 1250},
        {"3:", 2, 300, 600, 60'000},
        {"4000000", 3, 4'000'000, RegEntry::NoPrice, RegEntry::NoPrice},
        {"99999999999", 1, 2'147'483'647, RegEntry::NoPrice, RegEntry::NoPrice},
    };
    for (const auto& [keys, quantity, number, price, priceOfUnits] : cases) {
        for (const bool units : {false, true}) {
            Use(units ? wholeUnits : SetupRecord{});
            Reg_ResetEntry(Entry);
            Type(keys);
            EXPECT_EQ(+Entry.Number, number) << keys;
            // Set after the reset and the digits, so that neither can change it before the price
            // is taken.
            Entry.Quantity = quantity;
            const uint32_t wanted = units ? priceOfUnits : price;
            EXPECT_EQ(Reg_TakePrice(Event, Entry, Field), wanted != RegEntry::NoPrice) << keys;
            // A refused price must leave nothing behind in the entry.
            EXPECT_EQ(+Entry.Price, wanted == RegEntry::NoPrice ? 0 : wanted) << keys;
        }
    }
}

TEST_F(KeyEntry, TheFieldShowsWhatWasTyped) {
    Type("12,5");
    EXPECT_EQ(Field.GetText(), "12,5");
    SetupRecord settings{};
    settings.EcrInputMode = 1;
    Use(settings);
    Field.Clear();
    Reg_ResetEntry(Entry);
    Type("1250");
    // In this mode the last two digits are the cents without a comma being typed.
    EXPECT_EQ(Field.GetText(), "12,50");
    settings.AutoCents = 1;
    settings.Country = Region::England;
    Use(settings);
    // The field isn't cleared this time: the first digit of a new entry has to replace the old
    // text. The comma then appears as the point of the country.
    Reg_ResetEntry(Entry);
    Type("12,05");
    EXPECT_EQ(Field.GetText(), "12.05");
    Reg_TakePrice(Event, Entry, Field);
    // The pound sign is a single byte here, not UTF-8, and comes only when the price is taken.
    EXPECT_EQ(Field.GetText(), "12.05\xA3");
}

TEST_F(KeyEntry, ANewBillKeepsOnlyItsOperator) {
    SetupRecord settings{};
    settings.PosNumber = 3;
    Use(settings);
    Bill.CurrentOperator = 12;
    Bill.RowCount = 5;
    Bill.RunningTotal = 1000;
    Entry.Group = 7;
    Entry.SubtotalShown = Entry.OnSubtotal = 1;
    Type("12");
    // The operator who is signed on fills all four places of the new bill, and the terminal comes
    // from the settings. Of the entry the group survives, while the typed number and the subtotal
    // marks go.
    Track_NewKeepEntry(Bill, Entry);
    EXPECT_EQ(std::tuple(+Bill.CurrentOperator, +Bill.Waiter, +Bill.Operator, +Bill.WaiterSlots[0]),
              std::tuple(12, 12, 12, 12));
    EXPECT_EQ(std::tuple(+Bill.RowCount, +Bill.RunningTotal, +Bill.Terminal), std::tuple(0, 0, 3));
    EXPECT_EQ(std::tuple(+Entry.Group, +Entry.SubtotalShown, +Entry.OnSubtotal), std::tuple(7, 0, 0));
    EXPECT_EQ(std::tuple(+Entry.Number, +Entry.Quantity, +Entry.Idle), std::tuple(0u, 1, 1));
}

TEST_F(KeyEntry, TheKeysBeforeDecide) {
    // A department needs a number before it. Its refusal locks even the digits until Clear.
    EXPECT_EQ(Touch(Command::Department), WrongSequence);
    EXPECT_EQ(Touch(Command::Digit, '1'), WrongSequence) << "locked until it is cleared";
    EXPECT_EQ(Touch(Command::Clear), 0);
    Event.RefusalCode = 0;
    EXPECT_EQ(Touch(Command::DecimalPoint), WrongSequence);
    Event.RefusalCode = 0;
    Type("1");
    EXPECT_EQ(Touch(Command::DecimalPoint), 0);
    EXPECT_EQ(Touch(Command::Department, 0x10005), 0);
    // KeyId holds only the low byte of the key's value, 5 of 0x10005; the whole value is in
    // Event.Value.
    EXPECT_EQ(std::tuple(Event.Code, Event.KeyId, Event.Value), std::tuple(2, 5, 0x10005u));
    ASSERT_TRUE(Reg_TakePrice(Event, Entry, Field));
    EXPECT_EQ(Touch(Command::Price), WrongSequence);
    Event.RefusalCode = 0;
    // Lifts the check for a single key, so the same key is refused again right after it.
    Reg_SkipKeySequenceOnce();
    EXPECT_EQ(Touch(Command::Price), 0);
    EXPECT_EQ(Touch(Command::Price), WrongSequence);
}

TEST_F(KeyEntry, ACommaBehindANumberLocksNothingOnceThatIsCleared) {
    Entry.LastKey = 0;
    // No last key is known, only that a point came last. Resetting the entry must clear this mark
    // too, or the three keys below would stay refused.
    Entry.PointLast = 1; // "2," before an item
    EXPECT_EQ(Touch(Command::Item), WrongSequence);
    Event.RefusalCode = 0;
    Reg_ResetEntry(Entry);
    for (const Command key : {Command::Item, Command::Payment, Command::Modifier}) EXPECT_EQ(Touch(key), 0);
}

TEST_F(KeyEntry, UnknownCommandsAndSingleItems) {
    for (const int code : {91, 200, 255}) {
        Event.RefusalCode = 0;
        EXPECT_EQ(Touch(static_cast<Command>(code)), static_cast<int>(StatusText::NoFunction)) << code;
    }
    Event.RefusalCode = 0;
    // This number is accepted, unlike the three above, so codes without a name here aren't all
    // unknown.
    EXPECT_EQ(Touch(static_cast<Command>(20)), 0);
    EXPECT_EQ(Touch(static_cast<Command>(245)), 0) << "the order list scrolls at any time";
    SetupRecord settings{};
    settings.SingleItemMode = 1;
    Use(settings);
    // Once an item is in, single item mode refuses to open a table but still lets Quit through.
    EXPECT_EQ(Touch(Command::Item), 0);
    EXPECT_EQ(Touch(Command::Quit), 0) << "the day is still to be closed";
    EXPECT_EQ(Touch(Command::Track), WrongSequence);
}

TEST_F(KeyEntry, AfterTheInformationKeyAnItemIsOnlyShown) {
    Entry.ItemInquiry = 1;
    Event.DisabledKeysToo = true;
    // Changing the page is only a way to the item, so the inquiry stays on. The item ends it,
    // together with the use of disabled keys, and arrives under code 81. The same key then sells
    // again with code 1.
    EXPECT_EQ(Touch(Command::GroupPage, 3), 0);
    EXPECT_TRUE(Entry.ItemInquiry);
    EXPECT_EQ(Touch(Command::Item, 42), 0);
    EXPECT_EQ(std::tuple(Event.Code, Event.KeyId, +Entry.Record), std::tuple(81, 2, 42));
    EXPECT_FALSE(Event.DisabledKeysToo);
    EXPECT_EQ(Touch(Command::Item, 42), 0);
    EXPECT_EQ(Event.Code, 1);

    Event.Code = 215; // a row of the order list, no key
    // The event is no panel key, so the record handed in must not turn it into an item.
    CommandRecord none{Command::Item, 1};
    Reg_AcceptCommand(Event, none, Entry);
    EXPECT_EQ(Event.Code, 215);
}

TEST(LeavingATable, TheOperatorStaysUnlessHeSignsOffEachTime) {
    Shop shop;
    shop.Put<WaiterRecord>(20, "Camille"); // beyond the eight menu slots
    EventRecord event;
    KeypadLayoutRecord page{};
    event.KeyLayerPanel = &page;
    event.Running = true;
    event.OperatorNumber = 20;
    TrackRecord bill{};
    RegEntry entry{};
    event.TrackKind = 2; // whose open bills were looked at
    event.SendByMail = true;
    bill.CurrentOperator = 20;
    entry.Number = 12;
    entry.OpenedAs = 2;
    // Leaving clears the entry and what was asked for at this table, stops the current screen and
    // names the next one. The operator stays signed on.
    Reg_LeaveTable(event, bill, entry);
    EXPECT_EQ(event.TrackKind + event.SendByMail, 0) << "nobody else has asked for that";
    EXPECT_EQ(std::tuple(+bill.CurrentOperator, +entry.Number, +entry.OpenedAs), std::tuple(20, 0u, 0));
    EXPECT_EQ(event.NextScreen, 31);
    EXPECT_FALSE(event.Running);

    // With automatic logon the operator is signed off as well. The next screen changes for another
    // reason: the open tracks are now home.
    shop.Settings([](SetupRecord& settings) { settings.LogonMode = Logon::Automatic; });
    SystemData_SetOpenTracksHome(true);
    Reg_LeaveTable(event, bill, entry);
    EXPECT_EQ(std::tuple(+bill.CurrentOperator, +bill.Waiter), std::tuple(0, 0));
    EXPECT_EQ(event.NextScreen, 56);
}

} // namespace
