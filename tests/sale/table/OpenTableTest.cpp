/*
 * Checks what happens when a waiter enters a table number at the till: the bill is loaded,
 * started, moved, joined or refused. All steps go through one sale made of the fixture's event,
 * bill and entry, so each step starts from what the one before left there. Questions are answered
 * by hooks that the tests set. The last tests cover guest names, automatic numbers, and the prices
 * and menus that a kind of table brings along.
 */
#include "sale/table/OpenTable.h"

#include "bill/Bills.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "data/bill/BillNumbers.h"
#include "data/keys/KeyPages.h"
#include "data/records/Menus.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/Ask.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "link/protocol/LockList.h"
#include "sale/table/MenuSets.h"
#include "sale/table/TableGroups.h"
#include "zones/Screens.h"

#include <gtest/gtest.h>

namespace {

constexpr uint16_t Camille = 1, Hugo = 2;

// Plays one till with one bill in hand. Agrees is the answer to each message, and Said keeps the
// text of the latest one.
class Tables : public testing::Test {
protected:
    void SetUp() override {
        TrackIndex_Startup();
        TableLocks = {};
        for (const auto& [number, name] : {std::pair(Camille, "Camille"), std::pair(Hugo, "Hugo")}) {
            Data.Put<WaiterRecord>(number, name, [](WaiterRecord& waiter) {
                // Bits 0, 2 and 6 are set. Kind 1 has no bit, so opening a table of that kind is
                // refused with KindNotAllowed.
                waiter.TrackKinds = 0b1000101;
                waiter.MenuSlots = 0x21;
            });
        }
        Change<TrackSetupRecord>(1, [](TrackSetupRecord& setup) { strcpy(setup.ShortName, "T"); });
        AnswerMessage = [this](const Msg&, const Stringx& text) {
            Said = text.CStr();
            return Agrees;
        };
        SignOn(Camille);
    }
    // The hook refers to this fixture and must not outlive it.
    void TearDown() override { AnswerMessage = nullptr; }

    // Reads the record, changes it and writes it back, so the fields that aren't touched stay. The
    // setup of a kind is stored under its number plus one: record 3 is kind 2.
    template<class R> static void Change(uint16_t n, auto change) {
        TableCursor<R> cursor;
        ASSERT_TRUE(cursor.Read(n));
        change(cursor.Record);
        ASSERT_TRUE(cursor.Write());
    }
    void SignOn(uint16_t waiter) {
        // Must come first, while Bill still names the table that is to be freed.
        Table_Leave(Bill);
        Bill.CurrentOperator = waiter;
        Track_New(Bill, Entry);
        Event.CurScreen = Screens::Sales;
    }
    TableOpened Open(uint32_t number, uint8_t kind = 0) {
        Entry.Number = number;
        return Table_Open(TheSale, kind);
    }
    // Only changes the bill in hand and marks it as changed. Storing it is left to the caller.
    void Order(uint16_t item) {
        const TrackRow row = Item(item);
        InsertRows(Bill, Bill.RowCount, {&row, 1});
        Track_Recompute(Bill);
        Bill.Changed = 1;
    }
    // Leaves a stored bill that nobody holds and an empty one in hand, so that a later Open has to
    // load it.
    void Serve(uint16_t table, uint16_t item) {
        ASSERT_EQ(Open(table), TableOpened::Yes);
        Order(item);
        ASSERT_TRUE(Track_Save(Bill.Kind, Bill.Number, Bill));
        Table_Leave(Bill);
        Track_New(Bill, Entry);
    }

    BillShop Data;
    EventRecord Event;
    TrackRecord Bill{};
    RegEntry Entry{};
    // Built from the three members above, so it has to be declared after them.
    Sale TheSale{Event, Bill, Entry};
    bool Agrees = true;
    std::string Said;
};

TEST_F(Tables, OpenWithAllTheirRows) {
    Serve(12, 1);
    EXPECT_EQ(Open(12), TableOpened::Yes);
    EXPECT_EQ(Listed(Bill), "1 x #1 100");
    EXPECT_EQ(Bill.SavedRowCount, 1);
    EXPECT_EQ(Event.FollowUpPage, KeyPage::StoredTable);
    EXPECT_EQ(Entry.OpenedAs, 2);
    // Opening uses up the typed number, so it isn't taken for the next entry.
    EXPECT_EQ(Entry.Number, 0u);
}

TEST_F(Tables, OfOneGroupJoinNoOther) { // or they stay tied when it has paid
    using Numbers = std::vector<uint16_t>;
    // Tables 1 and 2 now form a group. A new group with only one of them is refused, but {1, 2, 3}
    // contains the whole group and may extend it.
    ASSERT_TRUE(Tables_Link(Numbers{1, 2}));
    EXPECT_FALSE(Tables_Link(Numbers{3, 1}));
    EXPECT_FALSE(Tables_Link(Numbers{2, 3}));
    EXPECT_TRUE(Tables_Link(Numbers{1, 2, 3}));
}

TEST_F(Tables, TellWhoHoldsThem) {
    Serve(12, 1);
    TableLocks.Take({0, 12}, {.Letter = 'n', .Node = {9}, .Terminal = 3, .Waiter = Hugo});
    EXPECT_EQ(Open(12), TableOpened::InUse);
    // The text names the holder by number and name. Nothing of the bill is loaded.
    EXPECT_STREQ(Event.CaptureText, "2# Hugo");
    EXPECT_EQ(Bill.RowCount, 0);
}

TEST_F(Tables, AreRefusedToThoseWhoMayNotOpenThem) {
    Serve(12, 1);
    Serve(22, 2);
    EXPECT_EQ(Open(1, 1), TableOpened::KindNotAllowed);
    SignOn(Hugo);
    EXPECT_EQ(Open(12), TableOpened::NotAllowed);
    Change<TrackSetupRecord>(1, [](TrackSetupRecord& setup) {
        setup.PriceListByRange = 1;
        // Both ends belong to the range: 20 can be opened, 21 can't. Table 22 lies outside too,
        // but it already has a bill and its waiter must still reach it.
        setup.TableRanges[0] = {1, 20};
    });
    EXPECT_EQ(Open(21), TableOpened::OutOfRange);
    EXPECT_EQ(Open(20), TableOpened::Yes);
    SignOn(Camille);
    EXPECT_EQ(Open(22), TableOpened::Yes) << "its guests came before the ranges changed";
}

TEST_F(Tables, TakeACounterSaleThatMovesThere) {
    Order(3);
    EXPECT_EQ(Open(12), TableOpened::Yes);
    EXPECT_EQ(Said, "Move this sale_into T #12 ?");
    EXPECT_EQ(Bill.Number, 12);
    EXPECT_TRUE(Track_Exists(0, 12));
    // The number under which Camille's counter sale would wait, 65535 - 1 = 65534. Nothing may
    // stay there after the move.
    EXPECT_FALSE(Track_Exists(0, 0xFFFF - Camille));
}

TEST_F(Tables, JoinOnlyWhenTheWaiterAgrees) {
    Serve(12, 1);
    ASSERT_EQ(Open(7), TableOpened::Yes);
    Order(2);
    EXPECT_EQ(Open(7), TableOpened::Yes); // it is open: nobody is asked
    EXPECT_EQ(Said, "");
    EXPECT_EQ(Listed(Bill), "1 x #2 200");
    // A refusal leaves the bill in hand as it is. Agreeing joins them, with the rows of table 12
    // first.
    Agrees = false;
    EXPECT_EQ(Open(12), TableOpened::Refused);
    EXPECT_EQ(Said, "Join T #7_with T #12 ?");
    EXPECT_EQ(Listed(Bill), "1 x #2 200");
    Agrees = true;
    EXPECT_EQ(Open(12), TableOpened::Yes);
    EXPECT_EQ(Listed(Bill), "1 x #1 100, 1 x #2 200");
}

// Table 12 is open without a new order, and still the till doesn't simply change to table 7. The
// message says what has to be done first.
TEST_F(Tables, AreLeftBeforeAnotherIsLookedAt) {
    Serve(12, 1);
    ASSERT_EQ(Open(12), TableOpened::Yes);
    Agrees = false;
    EXPECT_EQ(Open(7), TableOpened::Refused);
    EXPECT_NE(Said.find("close or send this bill first"), Said.npos) << Said;
}

// Each table has 60 covers, and 120 are more than the 99 a bill can have. The waiter agrees to
// everything here, so it is the limit that refuses. The bill in hand keeps its 60, and table 12
// must not stay locked after the attempt.
TEST_F(Tables, JoinOnlyWhatOneBillHasRoomFor) {
    const TrackRow guests = Row(RowType::Covers, 1, 0, 60);
    for (const uint16_t table : {12, 7}) {
        SignOn(Camille);
        ASSERT_EQ(Open(table), TableOpened::Yes);
        InsertRows(Bill, 0, {&guests, 1});
        Order(1);
        ASSERT_TRUE(Track_Save(0, table, Bill));
    }
    EXPECT_EQ(Open(12), TableOpened::Refused);
    EXPECT_NE(Said.find("99 covers at most"), Said.npos) << Said;
    EXPECT_EQ(Bill.Covers, 60);
    EXPECT_FALSE(TableLocks.IsHeld({0, 12}));
}

TEST_F(Tables, AskForTheGuestOnceWhereHisNameIsWanted) {
    Change<TrackSetupRecord>(3, [](TrackSetupRecord& setup) { setup.GuestRequest = 1; });
    int asked = 0;
    // Gives a name the first time and none afterwards. Table 5 doesn't ask again because its name
    // was stored; table 6 does ask, and opens without one.
    TypeAnswer = [&](const char*) { return asked++ == 0 ? std::optional(Stringx("Anna")) : std::nullopt; };
    EXPECT_EQ(Open(5, 2), TableOpened::Yes);
    EXPECT_STREQ(Bill.GuestName, "Anna");
    Order(1);
    ASSERT_TRUE(Track_Save(2, 5, Bill));
    SignOn(Camille);
    EXPECT_EQ(Open(5, 2), TableOpened::Yes);
    EXPECT_EQ(asked, 1);
    SignOn(Camille);
    EXPECT_EQ(Open(6, 2), TableOpened::Yes) << "he would rather not say";
    // The hook refers to a local variable of this test.
    TypeAnswer = nullptr;
}

TEST_F(Tables, MayNumberThemselves) {
    Change<TrackSetupRecord>(3, [](TrackSetupRecord& setup) { setup.AutoTrackId = 1; });
    EXPECT_EQ(Open(0, 2), TableOpened::Yes);
    EXPECT_EQ(Bill.Number, 1);
    Order(1);
    ASSERT_TRUE(Track_Save(2, 1, Bill));
    SignOn(Camille);
    EXPECT_EQ(Open(0, 2), TableOpened::Yes);
    EXPECT_EQ(Bill.Number, 2);
    // Number 0 asks for an automatic number, which kind 0 isn't set up to give.
    EXPECT_EQ(Open(0, 0), TableOpened::Refused); // this kind wants a number

    SignOn(Camille);
    // The next number is the last one, after which counting begins again. 1 is stored and skipped;
    // 2 was opened but never saved, so it is free.
    SystemData_SetNumber(2, LastTable - 1);
    for (const uint16_t number : {LastTable, uint16_t{2}}) { // 1 is taken
        EXPECT_EQ(Open(0, 2), TableOpened::Yes);
        EXPECT_EQ(Bill.Number, number);
    }

    SystemData_SetNumber(HotelKind, 0);
    const uint16_t tab = Track_NextNumber(HotelKind);
    ASSERT_TRUE(Track_Save(HotelKind, tab, Bill));
    // Past 999 the numbers of this kind begin again at tab, which has a bill, so the next one is
    // given.
    SystemData_SetNumber(HotelKind, 999);
    EXPECT_EQ(Track_NextNumber(HotelKind), tab + 1) << "a stranger's order would land on it";
    SignOn(Camille);
    Change<TrackSetupRecord>(HotelKind + 1, [](TrackSetupRecord& setup) { setup.AutoTrackId = 1; });
    SetupEdit()->PosNumber = 5; // with which its numbers begin
    EXPECT_EQ(Open(0, HotelKind), TableOpened::Yes);
}

TEST_F(Tables, BringThePricesAndTheMenuOfTheirKind) {
    Data.Put<MenuRecord>(2, "Evening", [](MenuRecord& menu) { menu.Enabled = 1, menu.PriceList = 3; });
    Change<TrackSetupRecord>(3, [](TrackSetupRecord& setup) { setup.AutoMenu = 2; });
    EXPECT_EQ(Open(5, 2), TableOpened::Yes);
    // Price lists count from 1 and levels from 0: list 3 of the menu is level 2.
    EXPECT_EQ(SystemData.PriceLevel, 2);
    EXPECT_TRUE(PriceList_TakeFromTable());
    EXPECT_EQ(SystemData.PriceLevel, 0) << "at the counter";
    // The kind now names a list of its own, which goes before the one of its menu: level 3 instead
    // of 2. The menu itself still applies, and record 2 is active menu 1.
    Change<TrackSetupRecord>(3, [](TrackSetupRecord& setup) { setup.PriceList = 4; });
    SignOn(Camille);
    EXPECT_EQ(Open(6, 2), TableOpened::Yes);
    EXPECT_EQ(SystemData.PriceLevel, 3);
    EXPECT_EQ(SystemData_Get().ActiveMenu, 1);
    Entry.Number = 3; // a menu that the waiter doesn't have
    EXPECT_FALSE(Reg_SelectMenuSet(TheSale));
    EXPECT_EQ(SystemData_Get().ActiveMenu, 1);
}

TEST_F(Tables, AMenuThatBeginsByTheClockIsForAllWaiters) {
    Data.Put<MenuRecord>(2, "Happy hour", [](MenuRecord& menu) { menu.Enabled = 1, menu.PriceList = 2; });
    CWaiterCursor camille;
    ASSERT_TRUE(camille.Read(Camille) && MenuSet_Begin(camille));
    // Camille's own choice has to give way to the menu that the clock begins. It reaches her when
    // her next sale begins, with price list 2, which is level 1.
    MenuSet_Choose(Camille, 1);
    MenuSet_BeginHour(2); // while somebody else sells
    EXPECT_TRUE(MenuSet_Begin(camille));
    EXPECT_EQ(SystemData.PriceLevel, 1);
}

} // namespace
