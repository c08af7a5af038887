// What each right opens, and what stays shut without it, whatever else a waiter may do.
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/Screen.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/Technician.h"
#include "zones/JournalBrowserZones.h"
#include "zones/Screens.h"
#include "zones/SplitMenuZones.h"
#include "zones/StartZones.h"

namespace {

// Tries each right of a waiter on the screens of a till. Every guard pairs a way to give or take a
// right with an attempt that needs it. IsRefused writes a set of rights into the record of waiter
// 2, runs the attempt from the start page and looks for the refusal on the screen. The
// parameterised test does so twice, each time in a new folder: with all other rights, where the
// attempt must fail, and with this one alone, where it must not. So a key that asks for the wrong
// right fails at least one half. The last test follows the way to the settings without a report
// printer.
constexpr uint16_t Camille = 1, Hugo = 2, Lea = 3, RibSteak = 803;

struct Guard {
    // Also becomes the name of the test case, stripped to letters and digits, so two rows must
    // still differ after that.
    const char* Right;
    // Sets the right when true and takes it when false. Function pointers hold no state, so the
    // lambdas of the table can't capture anything.
    void (*Give)(WaiterRecord&, bool);
    void (*Try)(Till&); // from the start page
};

void Press(Till& till, Command command, uint16_t key = 0) {
    till.Do([&] { Screen_Post(till.Records().Event, SameScreen, static_cast<uint8_t>(command), 0, key, 0); });
    // An extra turn of the till after the post, so that callers don't judge the screen in the very
    // turn that queued the event.
    till.Do([] {});
}

// Key and value are template arguments because a Guard takes a plain function of the till alone;
// each instantiation is one.
template<Command Key, uint16_t Value = 0> void PressOne(Till& till) {
    till.Type("2222\r");
    Press(till, Key, Value);
}

// Sells first, so that the command finds an item to work on.
template<Command Key, uint16_t Value = 0> void SellAndPress(Till& till) {
    till.Type("2222\r");
    till.TouchText("Noisette");
    Press(till, Key, Value);
}

// The first visit orders the steak and sends it off, the second only opens the table again. What
// the caller then touches is an earlier order, not a new one.
void OrderAndComeBack(Till& till) {
    Serving waiter(till, "2222");
    for (const bool orders : {true, false}) {
        waiter.OpenTable("5");
        if (orders) Press(till, Command::Item, RibSteak), till.TouchKey(Command::Done);
    }
}

// IsRefused runs every Give in table order, so a later row overwrites fields that an earlier one
// set.
const Guard Guards[] = {
    {"Last Bill View", [](WaiterRecord& w, bool on) { w.LastBillView = on; }, PressOne<Command::Bills>},
    {"Cash In/Cash Out", [](WaiterRecord& w, bool on) { w.CashInOut = on; }, PressOne<Command::CashInOut>},
    {"Reservation", [](WaiterRecord& w, bool on) { w.Reservation = on; }, PressOne<Command::Reservations>},
    {"Reservation, behind a button of the room", [](WaiterRecord& w, bool on) { w.Reservation = on; },
     [](Till& till) {
         constexpr uint16_t firstOfTables = 0xE001;
         till.Do([] {
             CTrackSetupCursor tables;
             ASSERT_TRUE(tables.Read(1));
             // The attempt takes the way through this button instead of the reservations key, and
             // the same right has to hold there.
             tables.Record.QuickButtons[0].Goto = 3;
             ASSERT_TRUE(tables.Write());
         });
         Serving(till, "2222").Post(Command::LinkPage, firstOfTables);
     }},
    {"Change PriceList", [](WaiterRecord& w, bool on) { w.ChangePriceList = on; }, PressOne<Command::PriceList, 2>},
    {"Allow Training", [](WaiterRecord& w, bool on) { w.AllowTraining = on; }, PressOne<Command::Flag, 2>},
    {"Refund", [](WaiterRecord& w, bool on) { w.Refund = on; }, SellAndPress<Command::Refund>},
    {"Offer", [](WaiterRecord& w, bool on) { w.Offer = w.SelfConsume = on; }, SellAndPress<Command::Offer>},
    {"Discount/Surcharge", [](WaiterRecord& w, bool on) { w.DiscountSurcharge = on; },
     [](Till& till) {
         Serving waiter(till, "2222");
         till.TouchText("Noisette");
         waiter.Type("10");
         Press(till, Command::PercentDiscount);
     }},
    {"Change Price", [](WaiterRecord& w, bool on) { w.ChangePrice = on; },
     [](Till& till) {
         Serving waiter(till, "2222");
         waiter.Type("100");
         till.TouchKey(Command::Price);
         till.TouchText("Noisette");
     }},
    {"Change Price, of the day's menu", [](WaiterRecord& w, bool on) { w.ChangePrice = on; },
     [](Till& till) {
         Serving waiter(till, "2222");
         waiter.Type("100");
         till.TouchKey(Command::Price);
         Press(till, Command::DayMenu);
     }},
    {"VOID/Refund", [](WaiterRecord& w, bool on) { w.VoidRefund = on; },
     [](Till& till) {
         OrderAndComeBack(till);
         till.TouchAt({150, 50});
         till.TouchKey(Command::Clear);
     }},
    {"VOID/Refund, of a deposit", [](WaiterRecord& w, bool on) { w.VoidRefund = on, w.CompleteMenu = w.Finalize = 1; },
     [](Till& till) {
         constexpr uint32_t firstPayment = 237;
         OrderAndComeBack(till);
         till.TouchDigits("500");
         till.TouchKey(Command::Payment, Serving::Cash);
         till.TouchKey(Command::Done);
         till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
         till.TouchKey(Command::Track, 5);
         till.TouchDigits("1");
         till.TouchKey(Command::Store);
         // If the payment page weren't reached, no refusal could show, and the run with this right
         // alone would pass without having tried anything.
         ASSERT_EQ(till.Screen(), Screens::Payment);
         till.TouchKey(static_cast<Command>(EventCode::Button), firstPayment);
         till.TouchKey(Command::Clear);
     }},
    {"Finalize", [](WaiterRecord& w, bool on) { w.Finalize = on; },
     [](Till& till) {
         OrderAndComeBack(till);
         till.TouchKey(Command::Store);
     }},
    {"Change Table Owner", [](WaiterRecord& w, bool on) { w.ChangeTableOwner = on; },
     [](Till& till) {
         OrderAndComeBack(till);
         // With a number the command names the new owner, here waiter 3. Without one, as in the
         // rows below, it signs the waiter off.
         Press(till, Command::Operator, Lea);
     }},
    {"All Tables", [](WaiterRecord& w, bool on) { w.AllTables = on; },
     [](Till& till) {
         for (const char* code : {"1234", "2222"}) {
             Serving waiter(till, code);
             waiter.OpenTable("5");
             // A waiter who was turned away has no bill of Camille's open. Returning at once
             // leaves the refusal on the screen for IsRefused.
             if (waiter.Bill().CurrentOperator != Camille) return;
             Press(till, Command::Item, RibSteak);
             till.TouchKey(Command::Done);
             Press(till, Command::Operator);
         }
     }},
    {"All Tables, that are shared", [](WaiterRecord& w, bool on) { w.AllTables = on; },
     [](Till& till) {
         Serving camille(till);
         camille.OpenTable("5");
         camille.Sell("Wines", "Chablis 75", "2");
         till.TouchKey(Command::Done);
         camille.OpenTable("5");
         Open(till, Screens::SplitMenu, 2);
         till.Touch(SplitMenuZones::Back);
         Press(till, Command::Operator);
         Serving(till, "2222").OpenTable("5");
     }},
    {"Kinds of bills", [](WaiterRecord& w, bool on) { w.TrackKinds = on ? 0x7F : 0x7D; },
     [](Till& till) {
         constexpr uint32_t takenAway = 1 << 16;
         till.Type("2222\r");
         till.Do([&] {
             // Posted by hand because Press leaves the last argument at 0. Here it holds the kind
             // above the low 16 bits and the number below: 1 << 16 | 5 is 0x10005.
             Screen_Post(till.Records().Event, SameScreen, static_cast<uint8_t>(Command::Track), 0, 5, takenAway | 5);
         });
         till.Do([] {});
     }},
    {"All Tables, of which he has one share", [](WaiterRecord& w, bool on) { w.AllTables = on; },
     [](Till& till) {
         constexpr uint16_t first = 0, confirm = 100;
         Serving camille(till);
         camille.OpenTable("5");
         camille.Sell("Wines", "Chablis 75", "2");
         till.TouchKey(Command::Done);
         camille.OpenTable("5");
         Open(till, Screens::SplitMenu, 2);
         for (const uint16_t touched : {first, confirm}) till.TouchButton(touched);
         // Hands one share to Hugo, so that he later comes to the table as an owner of part of it.
         Press(till, Command::Operator, Hugo);
         till.Answer(true);
         till.TouchKey(Command::Done);
         Press(till, Command::Operator);
         Serving(till, "2222").OpenTable("5");
         // The unary plus turns both values into int, since a braced list in a range-for needs a
         // single type.
         for (const int touched : {+SplitMenuZones::All, +confirm}) till.TouchButton(touched);
     }},
    {"DK Mode", [](WaiterRecord& w, bool on) { w.DrawerMode = on ? 2 : 0; }, PressOne<Command::Drawer, 1>},
    {"Complete Menu'", // two notes for a table, which who may share tables may ask for
     [](WaiterRecord& w, bool on) { w.CompleteMenu = on, w.Finalize |= on; },
     [](Till& till) {
         OrderAndComeBack(till);
         till.TouchKey(Command::Digit, '2');
         till.TouchKey(Command::Store);
     }},
    {"LastBill Recovery", // of what one may see
     [](WaiterRecord& w, bool on) { w.LastBillRecovery = on, w.LastBillView |= on; },
     [](Till& till) {
         SellAndPress<Command::Document, 1>(till);
         Books_Of(till);
         Press(till, Command::Bills);
         till.TouchText("Noisette");
         till.TouchButton(JournalBrowserZones::Reopen);
     }},
    {"XZ Report Mode", [](WaiterRecord& w, bool on) { w.XZReportMode = on ? 3 : 0, w.DrawerDeclaration = on; },
     [](Till& till) {
         // No return after the code, unlike in the rows that sell: the waiter stays on the start
         // page, where the button is.
         till.Type("2222");
         till.Touch(StartZones::Reports);
     }},
    {"XZ Report Mode, for the cash report", [](WaiterRecord& w, bool on) { w.XZReportMode = w.DrawerDeclaration = on; },
     [](Till& till) {
         till.Type("2222");
         till.Touch(StartZones::CashReport);
     }},
    {"Manager", [](WaiterRecord& w, bool on) { w.Manager = on; },
     [](Till& till) {
         till.Type("2222");
         till.Touch(StartZones::Settings);
     }},
};

class Rights : public testing::TestWithParam<Guard> {};

// With all others, or with none.
bool IsRefused(Till& till, const Guard& tried, bool hasOthers) {
    till.Do([&] {
        CWaiterCursor hugo;
        ASSERT_TRUE(hugo.Read(Hugo));
        for (const Guard& guard : Guards) guard.Give(hugo.Record, hasOthers);
        // The row for Manager has just set this if all others were given. It has to be cleared
        // before the line below, which gives it back when Manager itself is tried alone.
        hugo.Record.Manager = 0; // he may do everything
        // Comes last because rows share fields: two of them set ChangePrice, and either would undo
        // what the other took away.
        tried.Give(hugo.Record, !hasOthers);
        ASSERT_TRUE(hugo.Write());
    });
    tried.Try(till);
    return till.Shows("is not allowed to do this");
}

TEST_P(Rights, OneOpensItsKeyAndNoOtherDoes) {
    TillFolder().Run([](Till& till) {
        EXPECT_TRUE(IsRefused(till, GetParam(), true)) << "with every other right";
        EXPECT_TRUE(till.Shows("Hugo (")) << "the refusal names the right";
    });
    TillFolder().Run([](Till& till) { EXPECT_FALSE(IsRefused(till, GetParam(), false)) << "with this right alone"; });
}
INSTANTIATE_TEST_SUITE_P(Waiters, Rights, testing::ValuesIn(Guards), [](const auto& one) {
    std::string name;
    // Test names may hold no spaces or signs: "Cash In/Cash Out" becomes CashInCashOut.
    for (const char letter : std::string(one.param.Right))
        if (isalnum(letter)) name += letter;
    return name;
});

TEST(OpenDoors, WithoutAReportPrinterOnlyManagersGetToTheSettings) {
    for (const auto& [code, screen] : {std::pair("2222", Screens::Start), {"1234", Screens::SetupMenu}}) {
        TillFolder().Run([&](Till& till) {
            till.Do([] {
                SetupEdit()->ReportPrinter = 0;
                CWaiterCursor hugo;
                ASSERT_TRUE(hugo.Read(Hugo));
                // He may see reports but is no manager, so answering the question leaves him on
                // the start page while code 1234 reaches the setup menu.
                hugo.Record.XZReportMode = 1;
                ASSERT_TRUE(hugo.Write());
            });
            till.Type(code);
            till.Touch(StartZones::Reports);
            till.Answer(true);
            EXPECT_EQ(till.Screen(), screen);
        });
    }
}

} // namespace
