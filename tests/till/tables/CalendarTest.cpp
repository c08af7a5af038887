/*
 * The tests open the calendar, touch its keys and compare the date it gives with the expected one.
 * AskDate doesn't return until the calendar is closed, so Choose runs it on a second thread while
 * the test touches the keys, and joins that thread before it reads the date. Dates come back as
 * year, month and day in one number, and closing without a choice, or a missing layout, gives
 * nullopt.
 */
#include "till/Till.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Calendar.h"
#include "zones/CalendarZones.h"
#include "zones/Screens.h"

#include <future>

namespace {

// Opens the calendar over the start screen in January 2025, a month that begins on a Wednesday.
void Choose(std::optional<uint32_t> expected, const std::function<void(Till&)>& touches) {
    TillFolder().Run([&](Till& till) {
        till.Do([] { Clock_SetPacked({.Second = 0, .Minute = 0, .Hour = 9, .Day = 15, .Month = 1, .Year = 25}); });
        std::optional<uint32_t> date;
        std::promise<void> opens;
        std::thread calendar([&] {
            // The promise is kept inside the till's own work, so the test doesn't look for the
            // month before that work has begun.
            till.Do([&] {
                opens.set_value();
                date = AskDate({230, 130});
            });
        });
        opens.get_future().wait();
        EXPECT_TRUE(till.Shows("JANUARY - 2025"));
        touches(till);
        calendar.join();
        EXPECT_EQ(date, expected);
        EXPECT_FALSE(till.Shows("- 202")); // the screen below is back
    });
}

TEST(Calendar, GivesTheDayThatIsTouched) {
    // Weeks begin on Monday, so two cells lie before Wednesday the 1st. The 31st is 30 cells
    // further, at Day + 32, and gives 250131.
    Choose(250131, [](Till& till) { till.Touch(CalendarZones::Day + 2 + 30); });
}

TEST(Calendar, TurnsOverTheYear) {
    Choose(250201, [](Till& till) {
        till.Touch(CalendarZones::Earlier);
        EXPECT_TRUE(till.Shows("DECEMBER - 2024"));
        till.Touch(CalendarZones::Later);
        till.Touch(CalendarZones::Later);
        EXPECT_TRUE(till.Shows("FEBRUARY - 2025"));
        EXPECT_FALSE(till.Shows("29"));
        till.Touch(CalendarZones::Day + 5); // begins on a Saturday
    });
}

TEST(Calendar, MayBeClosedWithoutADate) {
    Choose({}, [](Till& till) { till.Touch(CalendarZones::Back); });
}

TEST(Calendar, GivesNoDateWithoutItsLayout) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ASSERT_TRUE(File_Delete(ScreenFile(Screens::Calendar, ".bin")));
            EXPECT_EQ(AskDate({230, 130}), std::nullopt);
        });
    });
}

} // namespace
