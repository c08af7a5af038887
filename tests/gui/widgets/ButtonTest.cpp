#include "gui/TestScreen.h"

#include "gui/screen/EventRecord.h"
#include "gui/widgets/ButtonGroup.h"

namespace {

class Buttons : public TestScreen {
protected:
    Buttons() {
        WritePicture(DataFolders::Icons, "Button_007.bmp", 60, 40, 0x2F5597);
        WritePicture(DataFolders::Icons, "Button_207.bmp", 60, 40, 0x1668C7);
        WritePicture(DataFolders::Icons, "Button_008.bmp", 60, 40, 0xB3302B);
    }
    static int Pressed(int x, int y) { // its value, -1: none
        EventRecord event;
        Touch(x, y);
        Event_Poll(event);
        return event.Code == EventCode::Button ? event.KeyId : -1;
    }
};

TEST_F(Buttons, ReactOnlyWhileShown) {
    CButton button(42, 100, 100, 7);
    EXPECT_EQ(Pressed(110, 110), -1);
    ASSERT_TRUE(button.Show());
    EXPECT_EQ(Pressed(110, 110), 42);
    EXPECT_EQ(Pressed(161, 110), -1);
    EXPECT_EQ(At(110, 110), 0x2F5597u);
    EXPECT_EQ(At(100, 100), 0u) << "what it stands on shows at its corner";
    button.Show(false);
    EXPECT_EQ(Pressed(110, 110), -1);
    EXPECT_EQ(At(110, 110), 0u);

    button.Create({.Value = 43, .Box = {300, 100, 400, 160}, .Caption = "Pay", .Event = ZoneEvent{213, 1, 2}});
    ASSERT_TRUE(button.Show());
    EventRecord event;
    Touch(350, 130);
    ASSERT_TRUE(Event_Poll(event));
    EXPECT_EQ(std::tuple(event.Code, event.Arg, event.KeyId), std::tuple(213, 1, 2));
    EXPECT_EQ(Texts(), std::vector<std::string>{"Pay"});
    button.SetCaption("Paid");
    EXPECT_EQ(Texts(), std::vector<std::string>{"Paid"});

    CButton photo({.Value = 2, .Box = {600, 100, 0, 0}, .File = DataFolder(DataFolders::Icons) + "\\Button_008.bmp"});
    ASSERT_TRUE(photo.Show());
    EXPECT_EQ(At(600, 100), 0xFFFFFFu) << "a picture that isn't the till's own is drawn whole";
    EXPECT_EQ(At(610, 110), 0xB3302Bu);

    CButton missing(1, 500, 500, 999);
    EXPECT_EQ(Pressed(500, 500), -1);
}

TEST_F(Buttons, ThreeLooksAtOnePlace) {
    CTriStateButton button({.Id = 5, .Box = {10, 10, 0, 0}, .Selected = 207, .Normal = 7, .Third = 8});
    button.SetState(ButtonLook::Normal);
    const std::pair<ButtonLook, Colour> turns[] = {
        {ButtonLook::Third, 0xB3302B}, {ButtonLook::Selected, 0x1668C7}, {ButtonLook::Normal, 0x2F5597}};
    for (const auto& [look, colour] : turns) {
        EXPECT_EQ(button.Toggle(), look);
        EXPECT_EQ(At(20, 20), colour);
        EXPECT_EQ(Pressed(20, 20), 5);
    }
    button.SetState(ButtonLook::Off);
    EXPECT_EQ(At(20, 20), 0u);
    EXPECT_EQ(button.Toggle(), ButtonLook::Off);
}

TEST_F(Buttons, OneOfABarIsSelected) {
    CButtonBar bar(2);
    ASSERT_TRUE(bar.Add({.Id = 1, .Box = {0, 0, 60, 40}, .Selected = 207, .Normal = 7}));
    ASSERT_TRUE(bar.Add({.Id = 2, .Box = {100, 0, 160, 40}, .Selected = 207, .Normal = 7}));
    EXPECT_FALSE(bar.Add({.Id = 3}));
    EXPECT_TRUE(bar.Select(2));
    EXPECT_FALSE(bar.Select(2));
    EXPECT_EQ(bar.PressedIndex(), 1);
    EXPECT_TRUE(bar.Select(1));
    EXPECT_EQ(bar.PressedValue(), 1);
    EXPECT_EQ(At(110, 10), 0x2F5597u);
    EXPECT_FALSE(bar.Select(9));
    EXPECT_EQ(bar.PressedIndex(), -1);
}

TEST_F(Buttons, ACycleShowsOneAfterTheOther) {
    ButtonCycle cycle(9, {0, 0}, 2);
    EXPECT_EQ(cycle.Next(), -1);
    ASSERT_TRUE(cycle.Add(7) && cycle.Add(8));
    EXPECT_FALSE(cycle.Add(7));
    cycle.Show(1);
    EXPECT_EQ(At(10, 10), 0xB3302Bu);
    EXPECT_EQ(cycle.Next(), 0);
    EXPECT_EQ(At(10, 10), 0x2F5597u);
    EXPECT_EQ(Pressed(10, 10), 9);
}

} // namespace
