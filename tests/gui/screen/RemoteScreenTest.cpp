#include "gui/screen/RemoteScreen.h"

#include "gui/TestScreen.h"
#include "gui/Viewer.h"

#include <future>

namespace {

class RemoteScreens : public TestScreen {
protected:
    RemoteScreens() {
        std::filesystem::copy_file(REMOTE_VIEW, Root.Folder + "/Flash Disk/Remote.dll");
        App.FillRect(0, WholeArea, 0x112233);
    }
    RemoteScreen Remote;
};

TEST_F(RemoteScreens, AreSeenAndTouchedFromAfar) {
    ASSERT_TRUE(Remote.Start("\\Flash Disk\\Remote.dll", "POS 1", "geheim12"));
    EXPECT_FALSE(Viewer(Remote.Port(), "geheim13").IsConnected());
    Viewer viewer(Remote.Port(), "geheim12");
    ASSERT_TRUE(viewer.IsConnected());
    EXPECT_TRUE(viewer.Sees(700, 500, 0x112233));
    App.FillRect(0, {100, 100, 199, 199}, 0xC86432);
    EXPECT_TRUE(viewer.Sees(199, 199, 0xC86432));

    viewer.Touch(321, 123);
    while (!App.Touches.HasEvents()) ASSERT_EQ(App.WaitEvents(20'000), ClassCApp::Input);
    TouchMessage touch;
    ASSERT_TRUE(App.Touches.Get(touch));
    EXPECT_TRUE((touch == TouchMessage{321, 123, TouchPhase::Press}));
    Remote.Stop();
    EXPECT_EQ(Remote.Port(), 0);
}

TEST_F(RemoteScreens, WhoComesSecondWaitsForTheFirstToGo) {
    ASSERT_TRUE(Remote.Start("\\Flash Disk\\Remote.dll", "POS 1", "geheim12"));
    auto first = std::make_unique<Viewer>(Remote.Port(), "geheim12");
    ASSERT_TRUE(first->IsConnected());
    auto second = std::async(std::launch::async, [&] { return Viewer(Remote.Port(), "geheim12").IsConnected(); });
    EXPECT_EQ(second.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
    first.reset();
    EXPECT_TRUE(second.get());
}

TEST_F(RemoteScreens, AreSeenByAViewerThatLooksLate) {
    ASSERT_TRUE(Remote.Start("\\Flash Disk\\Remote.dll", "POS 1", "geheim12"));
    Viewer viewer(Remote.Port(), "geheim12");
    ASSERT_TRUE(viewer.IsConnected());
    Thread_Sleep(300); // until the size and the picture have both come
    EXPECT_TRUE(viewer.Sees(700, 500, 0x112233));
}

TEST_F(RemoteScreens, WithoutTheLibraryNothingRuns) {
    EXPECT_FALSE(Remote.Start("\\Flash Disk\\Other.dll", "POS 1", "geheim12"));
    EXPECT_EQ(Remote.Port(), 0);
}

} // namespace
