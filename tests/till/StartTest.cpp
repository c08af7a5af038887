#include "till/Till.h"

#include "zones/FirstStartZones.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"

namespace {

// A till whose first start is over
class StartedTill : public testing::Test {
protected:
    StartedTill() {
        Folder.Run([](Till& till) { till.Touch(FirstStartZones::Begin); });
    }
    TillFolder Folder;
};

TEST(FirstStart, ANewTillMakesItsShopAndAsksOnce) {
    TillFolder folder;
    folder.Run([](Till& till) { EXPECT_EQ(till.Screen(), Screens::FirstStart); });
    folder.Run([](Till& till) {
        EXPECT_EQ(till.Screen(), Screens::FirstStart);
        till.Touch(FirstStartZones::Begin);
        EXPECT_EQ(till.Screen(), Screens::Start);
    });
    folder.Run([](Till& till) { EXPECT_EQ(till.Screen(), Screens::Start); });
}

TEST_F(StartedTill, CodesAreRefusedWithAWordAndNeverShown) {
    Folder.Run([](Till& till) {
        till.Type("4711");
        EXPECT_FALSE(till.Shows("4711"));
        till.Touch(StartZones::Enter);
        EXPECT_TRUE(till.Shows("Waiter not Found !!"));
        EXPECT_EQ(till.Screen(), Screens::Start);
    });
}

} // namespace
