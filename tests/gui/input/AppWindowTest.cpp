#include "gui/input/AppWindow.h"

#include <gtest/gtest.h>

namespace {

const WindowSettings NoWindow{.Visible = false};

} // namespace

TEST(AppWindow, ApplicationWaitsForInput) {
    CAppWindow app;
    const int result = app.Run(NoWindow, [&](Window* window) {
        EXPECT_EQ(window, nullptr);
        EXPECT_EQ(app.WaitEvents(0), CAppWindow::TimeOut);
        app.Touches.Post({5, 6, TouchPhase::Press});
        EXPECT_EQ(app.WaitEvents(10'000), CAppWindow::Input);
        app.Keys.Post({{WindowKey::F1}, false});
        EXPECT_EQ(app.WaitEvents(10'000), CAppWindow::Input);
        return 1638;
    });
    EXPECT_EQ(result, 1638);
}

TEST(AppWindow, ClosingParksTheApplicationAndSaves) {
    // The parked thread lives on until the process ends.
    static CAppWindow app;
    static int saved = 0;
    SaveBeforeEnd.Call = [] { saved++; };
    const int result = app.Run(NoWindow, [&](Window*) -> int {
        app.Close();
        while (app.WaitEvents(11) != CAppWindow::Ending) {
        }
        app.FatalQuit();
    });
    SaveBeforeEnd.Call = nullptr;
    EXPECT_EQ(result, CAppWindow::Closed);
    EXPECT_EQ(saved, 1);
}
