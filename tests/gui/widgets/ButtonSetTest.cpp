#include "gui/widgets/ButtonSet.h"

#include "gui/TestScreen.h"
#include "gui/lists/Pages.h"

namespace {

constexpr Colour Red = 0xFF0000, Blue = 0x0000FF, Ground = 0x123456;

class ButtonSets : public TestScreen {};

TEST_F(ButtonSets, ShowAsTheStateOfTheScreenWants) {
    WritePicture(DataFolders::Icons, "Button_500.bmp", 40, 40, Red);
    WritePicture(DataFolders::Icons, "Button_501.bmp", 40, 40, Blue);
    App.FillRect(ClassCApp::ScreenLayer, WholeArea, Ground);
    ScreenLayout_AddZone(false, {100, 100, 0, 0}, 0, 0, 500);
    ScreenLayout_AddZone(false, {200, 100, 0, 0}, 0, 0, 501);
    constexpr ButtonPlace places[] = {{0, 11}, {1, 12}};
    ButtonSet buttons(places);
    EXPECT_EQ(At(120, 120), Ground);
    buttons.Show(1);
    EXPECT_EQ(At(120, 120), Red);
    App.FillRect(ClassCApp::ScreenLayer, {110, 110, 130, 130}, 0); // something is written over it
    buttons.Show(1 | 2);
    EXPECT_EQ(At(120, 120), 0u); // and stays, since this button doesn't change
    EXPECT_EQ(At(220, 120), Blue);
    buttons.Show(2);
    EXPECT_EQ(At(120, 120), Ground);
}

TEST(CellPages, ShowItemsAndThenEmptyCells) {
    CellPages pages(4, 6);
    const auto shown = [&] {
        std::vector<int> items;
        pages.Draw([&](int, int item) { items.push_back(item); });
        return items;
    };
    EXPECT_EQ(shown(), (std::vector{0, 1, 2, 3}));
    EXPECT_TRUE(pages.Down());
    EXPECT_EQ(shown(), (std::vector{4, 5, -1, -1}));
    EXPECT_FALSE(pages.Down());
}

} // namespace
