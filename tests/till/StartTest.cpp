#include "till/Till.h"

#include "zones/FirstStartZones.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"

namespace {

TEST(FirstStart, ANewTillMakesItsShopAndAsksOnce) {
    TillFolder folder(WithShop::None);
    folder.Run([](Till& till) { EXPECT_EQ(till.Screen(), Screens::FirstStart); });
    folder.Run([](Till& till) {
        EXPECT_EQ(till.Screen(), Screens::FirstStart);
        till.Touch(FirstStartZones::Begin);
        EXPECT_EQ(till.Screen(), Screens::Start);
    });
    folder.Run([](Till& till) { EXPECT_EQ(till.Screen(), Screens::Start); });
}

TEST(StartScreen, CodesAreRefusedWithAWordAndNeverShown) {
    TillFolder().Run([](Till& till) {
        till.Type("4711");
        EXPECT_FALSE(till.Shows("4711"));
        till.Touch(StartZones::Enter);
        EXPECT_TRUE(till.Shows("Waiter not Found !!"));
        EXPECT_EQ(till.Screen(), Screens::Start);
        till.SavePng("/tmp/start.png");
    });
}

} // namespace
