#include "gui/TestScreen.h"

#include "gui/screen/EventRecord.h"
#include "gui/widgets/Widget.h"

#include <deque>

namespace {

class Windows : public TestScreen {
protected:
    ~Windows() override { Touch_SetReportRelease(false); }
    // The code that a touch gives; 0: none
    static int Hit(int x, int y, TouchPhase phase = TouchPhase::Press) {
        EventRecord event;
        Touch(x, y, phase);
        Event_Poll(event);
        return event.Code;
    }
    static void Make(CWidget& widget, Rect area, uint8_t code) {
        ASSERT_TRUE(widget.Create(area, 'G'));
        widget.AddZone({0, 0, area.X1 - area.X0, area.Y1 - area.Y0}, {code}, true);
    }
};

TEST_F(Windows, TheNewestLiesOnTop) {
    CWidget below, above;
    Make(below, {100, 100, 200, 200}, 1);
    Make(above, {150, 150, 250, 250}, 2);
    EXPECT_EQ(Hit(160, 160), 2);
    EXPECT_EQ(Hit(120, 120), 1);
    EXPECT_EQ(Hit(100, 120), 0) << "edges don't count";
    above.SetModal(true);
    EXPECT_EQ(Hit(120, 120), 0);
    above.SetVisible(false);
    EXPECT_EQ(Hit(160, 160), 1);
    above.Destroy();
    EXPECT_EQ(Hit(160, 160), 1);
    EXPECT_FALSE(below.Create({0, 0, 9, 9}, 'G')) << "it is a window already";
}

TEST_F(Windows, SwipesWaitForTheirRelease) {
    CWidget window, other;
    Make(window, {0, 0, 400, 400}, 1);
    window.AddZone({0, 0, 400, 400}, {4}, true, Swipe::Right);
    window.AddZone({0, 0, 400, 400}, {2}, true, Swipe::Down);
    Make(other, {500, 0, 900, 400}, 9);
    EXPECT_EQ(Hit(100, 100), 1) << "without releases there are only taps";

    Touch_SetReportRelease(true);
    const struct {
        int X, Y, Code;
    } releases[] = {{149, 149, 1}, {170, 130, 4}, {150, 390, 4}, {110, 150, 2}, {10, 100, 0}, {600, 100, 0}};
    for (const auto& [x, y, code] : releases) {
        EXPECT_EQ(Hit(100, 100), 0);
        EXPECT_EQ(Hit(x, y, TouchPhase::Release), code) << x << ',' << y;
    }
}

TEST_F(Windows, RoomIsLimited) {
    CWidget widget;
    ASSERT_TRUE(widget.Create({0, 0, 10, 10}, 'Z'));
    EXPECT_EQ(widget.AddZone({0, 0, 10, 10}, {1}, true), NoZone);
    std::deque<CWidget> many(449);
    for (CWidget& one : many) EXPECT_TRUE(one.Create({0, 0, 10, 10}, 'B'));
    CWidget tooMany;
    EXPECT_FALSE(tooMany.Create({0, 0, 10, 10}, 'B'));
    EXPECT_EQ(tooMany.AddZone({0, 0, 10, 10}, {1}, true), NoZone);
}

TEST_F(Windows, FilesDefineWindows) {
    WindowHeader header{};
    header.Type = 'K';
    header.X0 = 0xFFFF;
    header.X1 = 200;
    header.Y0 = 0xFFFE;
    header.Y1 = 100;
    header.ZoneCount = 1;
    header.ZoneRoom = 60;
    header.Visible = 1;
    WindowZone zone{};
    zone.On = 1;
    zone.X1 = zone.Y1 = 50;
    zone.Code = 200;
    Write(DataFolders::Icons, "Good.bin", Joined(header, zone, uint16_t(4711)));
    const Path folder = DataFolder(DataFolders::Icons);
    {
        CWidget window;
        uint16_t data = 0;
        ASSERT_TRUE(window.LoadWindow(folder + "\\Good.bin", RoomOf(data)));
        EXPECT_EQ(window.Area(), (Rect{412, 668, 612, 768}));
        EXPECT_EQ(data, 4711);
        EXPECT_EQ(Hit(413, 669), 200);
    }
    EXPECT_EQ(Hit(413, 669), 0);

    header.ZoneCount = 61;
    const Buffer damaged[] = {{}, Buffer(27), Joined(header, zone), Buffer(5000, 0xFF)};
    for (const Buffer& file : damaged) {
        Write(DataFolders::Icons, "Bad.bin", file);
        CWidget window;
        EXPECT_FALSE(window.LoadWindow(folder + "\\Bad.bin")) << file.size();
        EXPECT_FALSE(window.IsCreated());
    }
    CWidget window;
    EXPECT_FALSE(window.LoadWindow(folder + "\\Missing.bin"));
}

TEST_F(Windows, WhatLiesBelowComesBack) {
    WritePicture(DataFolders::Icons, "Red.bmp", 20, 10, 0xAA0000);
    App.FillRect(0, {0, 0, 99, 99}, 0x00BB00);
    CWidget widget;
    ASSERT_TRUE(widget.SetImage(DataFolder(DataFolders::Icons) + "\\Red.bmp", PictureKey::Corner));
    ASSERT_TRUE(widget.Create({5, 5, 25, 15}, 'B'));
    ASSERT_TRUE(widget.DrawTransparentAt(5, 5));
    EXPECT_EQ(At(6, 6), 0xAA0000u);
    EXPECT_EQ(At(5, 5), 0x00BB00u) << "white is see-through";
    widget.Hide();
    EXPECT_EQ(At(6, 6), 0x00BB00u);
    EXPECT_FALSE(widget.IsVisible());
    EXPECT_FALSE(widget.DrawAt(2000, 5));
}

} // namespace
