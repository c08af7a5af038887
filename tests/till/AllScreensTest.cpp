// Somebody who knows nothing touches everything.
#include "till/EachScreen.h"
#include "till/Technician.h"
#include "till/Till.h"

#include "core/file/DataFolders.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/WindowRegistry.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

// No to every question, and away with keyboards and menus.
void CloseWhatOpened(Till& till) {
    // Stops after five boxes, since a question that comes back after every no would otherwise keep
    // the test here for good.
    for (int i = 0; i < 5 && till.HasBox(); i++) till.Answer(false);
    till.Type("\x1B");
}

bool SwitchesOff(uint16_t screen, const TouchZone& zone) {
    return screen == Screens::FirstStart && zone.Code == ZoneCode::Back;
}

// How much of the key does nothing, in percent, since the edge of another window lies over it.
int DeadPart(const TouchZone& zone) {
    // Points lie 6 apart and 4 inside the edge. A key 40 wide and 40 high has 36 of them, so 4
    // dead ones are 11 percent, more than the test allows.
    constexpr int margin = 4, step = 6;
    const Rect key = zone.Area();
    int all = 0, dead = 0;
    for (int y = Origin.Y + key.Y0 + margin; y < Origin.Y + key.Y1 - margin; y += step)
        for (int x = Origin.X + key.X0 + margin; x < Origin.X + key.X1 - margin; x += step, all++)
            dead += Window_HitTest({x, y}) && !Window_HitZone({x, y}, TouchPhase::Press);
    // A key too small to hold a point has none to divide by and counts as fully alive.
    return all ? 100 * dead / all : 0;
}

TEST(AllScreens, EveryZoneCanBeTouchedAndTheTillGoesOn) {
    TillFolder().Run([](Till& till) {
        const auto touchAll = [&](uint16_t screen) {
            const std::vector<TouchZone>& zones = CurrentLayout.Zones; // a touch may switch others off
            // Goes by index, because opening the screen again may fill the list anew and an
            // iterator would not survive that.
            for (size_t i = 0; i < zones.size(); i++) {
                if (!zones[i].On || SwitchesOff(screen, zones[i])) continue;
                SCOPED_TRACE("zone " + std::to_string(i));
                int dead = 0;
                till.Do([&] { dead = DeadPart(zones[i]); });
                EXPECT_TRUE(dead <= 10 || screen == Screens::Sales) << dead << " %"; // an order without rows takes none
                till.Touch(static_cast<uint8_t>(i));
                CloseWhatOpened(till);
                OpenWithAllRights(till, screen);
                if (till.HasBox()) CloseWhatOpened(till); // said on leaving
                // A failure here leaves just this function, so the zones that remain on this
                // screen are skipped.
                ASSERT_EQ(till.Screen(), screen);
            }
        };
        EXPECT_EQ(EachScreen(till, touchAll, [&] { CloseWhatOpened(till); }), ShutScreens);
        Open(till, Screens::Start);
        EXPECT_EQ(till.Screen(), Screens::Start);
    });
}

TEST(AllScreens, OpenThoughTheirLayoutsAreCutOff) {
    TillFolder folder;
    for (const FolderEntry& layout : Folder_Entries(DataFolder(DataFolders::Images) + "\\*.bin", Look::Files)) {
        const Buffer whole = File_Read(layout.Full()).value_or(Buffer());
        // Has to happen before the till runs and reads them. The minimum is needed because a span
        // can't give more bytes than it has.
        ASSERT_TRUE(File_Replace(layout.Full(), Bytes(whole).first(std::min<size_t>(whole.size(), 40))));
    }
    folder.Run([](Till& till) {
        EachScreen(
            till, [](uint16_t) {}, [&] { CloseWhatOpened(till); });
    });
}

} // namespace
