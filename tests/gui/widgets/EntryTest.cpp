#include "gui/TestScreen.h"

#include "core/DateTime.h"
#include "gui/Hooks.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/EditField.h"
#include "gui/widgets/PopupMenu.h"

namespace {

using Entries = TestScreen;
using Lines = std::vector<std::string>;

TEST_F(Entries, AnEditFieldFillsUpToItsRoom) {
    CEditField field(10, 10, 13, 5, 0xFFFFFF, 0);
    field.Append("1234567");
    EXPECT_EQ(field.GetText(), "12345");
    EXPECT_FALSE(field.AddChar('6'));
    EXPECT_EQ(Texts(), Lines{"12345"});
    field.Clear();
    EXPECT_TRUE(Texts().empty());
    field.Hidden = true;
    field.AddChar('7');
    EXPECT_EQ(field.GetText(), "7");
    EXPECT_EQ(Texts(), Lines{"\xFB"});
    field.Enabled = false;
    EXPECT_FALSE(field.AddChar('8'));
}

TEST_F(Entries, TheStatusBarHearsFromSeveralThreads) {
    CStatusBar bar;
    const auto tell = [&](uint32_t code) {
        for (int i = 0; i < 50'000; i++) {
            bar.AddMessage(code, "Kitchen: no paper, tell the people there");
            if (i % 100 == 0) bar.RemoveMessage(code);
        }
    };
    const std::jthread printer(tell, 1);
    tell(2);
}

TEST_F(Entries, TheStatusBarDrawsWhatHasChanged) {
    Time_SetSystem({5, 3, 2024, 9, 7, 3});
    CStatusBar bar;
    bar.Init(0, 0, 1024, 2);
    bar.AddItem(StatusKind::Clock, 142, 16);
    for (int i = 1; i < 8; i++) bar.AddItem(StatusKind::Text, 10, 16);
    const uint8_t name = bar.AddItem(StatusKind::Operator, 200, 9);
    while (bar.AddItem(StatusKind::Text, 10, 16) != CStatusBar::NoItem) {
    }
    EXPECT_TRUE(bar.Refresh());
    EXPECT_EQ(Texts(), Lines{"05/03/24   09:07"});

    App.FillRect(0, {0, 0, 1023, 24}, 0x123456);
    EXPECT_FALSE(bar.Refresh());
    EXPECT_EQ(At(1000, 5), 0x123456u) << "nothing has changed";
    const std::tuple<uint16_t, bool, const char*> operators[] = {{0xFFFF, false, "Camille"},
                                                                 {4097, false, "Camille 1.1"},
                                                                 {4097, true, "Camille 4097"},
                                                                 {12, false, "Camille 12"}};
    for (const auto& [id, plain, shown] : operators) {
        bar.SetOperator("Camille", id, plain);
        EXPECT_FALSE(bar.Refresh());
        EXPECT_EQ(Texts().back(), shown);
    }
    bar.SetText(name, "");
    bar.AddMessage(3, "Low Free Local storage space");
    Time_SetSystem({5, 3, 2024, 9, 7, 10});
    bar.Refresh();
    EXPECT_EQ(Texts(), Lines{"Low Free Local storage space"});
    Time_SetSystem({5, 3, 2024, 9, 8, 11});
    EXPECT_TRUE(bar.Refresh());
    EXPECT_EQ(Texts(), Lines{"05/03/24   09:08"});
}

std::function<void()> Turn;

class Popups : public TestScreen {
protected:
    Popups() {
        std::filesystem::create_directories(Root.Folder + "/Flash Disk/Icone/PopupMenu/001");
        for (const char* name : {"H.bmp", "Hup.bmp", "F.bmp", "Fdn.bmp", "RU01.bmp", "RD01.bmp"})
            WritePicture(DataFolders::Icons, (std::string("PopupMenu\\001\\") + name).c_str(), 200, 40, 0x22427B);
        for (int i = 0; i < 12; i++) Menu.AddItem(1, Stringx("Choice |i", {i}), 100 + i);
        Menu.Load(1);
        ServeLink.Call = [] { Turn(); };
    }
    ~Popups() override { ServeLink.Call = nullptr; }

    // Row -1 is the head, the row behind the last one the foot. One step a turn of the menu.
    std::optional<int32_t> Run(std::vector<std::pair<int, TouchPhase>> steps, int y = 100) {
        Turn = [&, next = size_t(0)]() mutable {
            if (next < steps.size()) Touch(150, 160 + 40 * steps[next].first, steps[next].second);
            next++;
        };
        return Menu.Run(100, y, "What?", true);
    }
    CPopupMenu Menu;
};

TEST_F(Popups, ChooseWhereTheFingerIsLifted) {
    using enum TouchPhase;
    EXPECT_EQ(Run({{2, Release}, {1, Press}, {3, Drag}, {3, Release}}), 103);
    EXPECT_EQ(Run({{0, Press}, {15, Drag}, {15, Release}}), std::nullopt);
    EXPECT_EQ(Run({{10, Press}, {10, Release}, {1, Press}, {1, Release}}), 111) << "of the second page";
    EXPECT_EQ(Run({{10, Press},
                   {10, Release},
                   {5, Press},
                   {5, Release},
                   {-1, Press},
                   {-1, Release},
                   {5, Press},
                   {5, Release}}),
              105)
        << "an empty place, then back";
    EXPECT_EQ(Run({{0, Press}, {0, Release}}, -580), 100) << "placed by its lower edge";
    EXPECT_EQ(Touch_GetMode(), 0);
    EXPECT_TRUE(Texts().empty());
    EXPECT_EQ(CPopupMenu().Run(0, 0, "", false), std::nullopt);
}

} // namespace
