/*
 * Moves the clock through the day and checks which macros, menus and reports fall due. SetUp gives
 * each test a macro for ten o'clock and menus for eight and two, SetTime sets the clock, and Due
 * takes alarms until none is left. What has been taken does not come again, so the order of the
 * calls matters in each test. Times are hours and minutes in one number: 1400 is two in the
 * afternoon.
 */
#include "data/system/Alarms.h"

#include "Shop.h"
#include "core/DateTime.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"

#include <gtest/gtest.h>

namespace {

// Seven bits, one for each weekday.
constexpr uint8_t EveryDay = 127;

// Each test has a day of its own, since the till remembers which day it has seen.
class Alarms : public testing::Test {
protected:
    void SetUp() override {
        // Static, because the fixture is built anew for each test and a plain member would start
        // over.
        static uint8_t day = 0;
        Day = ++day;
        SetTime(0);
        MacroRecord macro{};
        macro.Timed = 1;
        macro.Weekdays = EveryDay;
        macro.StartTime = 1000;
        ASSERT_TRUE(Table_Write(3, macro));
        for (const auto& [number, time] : {std::pair(1, 800), std::pair(2, 1400)}) {
            Store.Put<MenuRecord>(static_cast<uint16_t>(number), "Menu", [&](MenuRecord& menu) {
                menu.Enabled = menu.Automatic = 1;
                menu.Weekdays = EveryDay;
                menu.StartTime = static_cast<uint16_t>(time);
            });
        }
    }
    void TearDown() override { Clock_SetPacked(Before); }

    // The default of 30 minutes puts the clock past the full hour, so SetTime(10) is after an
    // alarm set for 1000. Day plus dayLater must stay within the 31 days of May.
    void SetTime(uint32_t hour, int dayLater = 0, uint32_t minute = 30) const {
        Clock_SetPacked({.Second = 0,
                         .Minute = minute,
                         .Hour = hour,
                         .Day = static_cast<uint32_t>(Day + dayLater),
                         .Month = 5,
                         .Year = 30});
    }
    // Kind and value of all that is due now
    static std::vector<std::pair<int, int>> Due() {
        std::vector<std::pair<int, int>> due;
        while (const auto alarm = Alarms_TakeDue())
            due.emplace_back(static_cast<int>(alarm->Kind), static_cast<int>(alarm->Value));
        return due;
    }

    // Must be initialised before SetUp moves the clock, as TearDown restores it from here.
    const PackedClock Before = Clock_ReadPacked();
    Shop Store;
    uint8_t Day = 0;
};
using List = std::vector<std::pair<int, int>>;
constexpr std::pair Macro3{1, 3}, Menu1{2, 1}, Menu2{2, 2}, ZRun{4, 1}, Backup{4, 2};

TEST_F(Alarms, FallDueOnceADay) {
    EXPECT_EQ(Due(), List{});
    SetTime(10);
    EXPECT_EQ(Due(), (List{Menu1, Macro3}));
    EXPECT_EQ(Due(), List{});
    SetTime(15);
    EXPECT_EQ(Due(), List{Menu2});
    SetTime(0, 20);
    EXPECT_EQ(Due(), List{});
    SetTime(8, 20);
    EXPECT_EQ(Due(), List{Menu1});
}

TEST_F(Alarms, OfTheMorningAreOverWhenTheTillStartsInTheAfternoon) {
    SetTime(16); // menu 2 is on now; the macro of ten o'clock would come at a wrong time
    EXPECT_EQ(Due(), List{Menu2});
}

TEST_F(Alarms, OfMidnightComeWithTheNewDay) {
    MacroRecord macro{};
    ASSERT_TRUE(Table_Read(3, macro));
    macro.StartTime = 0;
    ASSERT_TRUE(Table_Write(3, macro));
    // At half past midnight the macro's time is already over when the till first looks, so it is
    // left out for this day.
    EXPECT_EQ(Due(), List{});
    // Exactly midnight, without the usual 30 minutes.
    SetTime(0, 20, 0);
    EXPECT_EQ(Due(), List{Macro3});
    EXPECT_EQ(Due(), List{});
}

TEST_F(Alarms, AreNotRepeatedBecauseSomebodyLookedAtTheSettings) {
    SetTime(16);
    Due();
    // Builds the lists again at half past four. The macro of ten o'clock must not come back with
    // them.
    Alarms_Replace(AlarmKind::Macro);
    Alarms_Replace(AlarmKind::Report);
    EXPECT_EQ(Due(), List{});
}

TEST_F(Alarms, OfReportsAreMadeUpForOnceWhateverRestartsThereAre) {
    Store.Settings([](SetupRecord& settings) {
        settings.AutoBackupReport = 1;
        settings.JournalKind = JournalType::Timed;
        settings.JournalExportTime1 = 300;
        settings.JournalExportTime2 = 200; // earlier than the one before: not set
        settings.JournalExportTime3 = settings.JournalExportTime4 = NoExportTime;
    });
    SetTime(7);
    // Three o'clock is long past, yet the report still comes, unlike a macro or menu that was
    // missed. There is one ZRun, since the second time is not in force.
    EXPECT_EQ(Due(), (List{Backup, ZRun}));
    Store.Settings([](SetupRecord& settings) { settings.AutoBackupReport = 0; });
    SetTime(7, 1);
    EXPECT_EQ(Due(), (List{ZRun}));
    SetTime(0, 2); // another day, and back: the list is made anew, as after a restart
    EXPECT_EQ(Due(), List{});
    // Back on a day whose report was done. The new list must not bring it again, so this is
    // remembered apart from the list.
    SetTime(7, 1);
    EXPECT_EQ(Due(), List{});
}

TEST_F(Alarms, OfZReportsAreDoneWhenSomebodyHasMadeOneByHand) {
    Store.Settings([](SetupRecord& settings) {
        settings.JournalKind = JournalType::Timed;
        settings.JournalExportTime1 = 600;
        settings.JournalExportTime2 = settings.JournalExportTime3 = settings.JournalExportTime4 = NoExportTime;
    });
    EXPECT_EQ(Due(), List{});
    SetTime(7);
    // Works off what is due at half past seven, so nothing may be left for Due.
    Alarms_ProcessDue();
    EXPECT_EQ(Due(), List{});
}

} // namespace
