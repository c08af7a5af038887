/*
 * Checks the application's main loop and the recording of its input. Run is given the application
 * as a function, which waits for touches and keys through the same CAppWindow; it ends with the
 * function's own result or with Closed. InputRecorder writes such messages to a file and may go on
 * with it later.
 */
#include "gui/input/InputRecorder.h"

#include "TestRoot.h"

#include <gtest/gtest.h>

namespace {

const WindowSettings NoWindow{.Visible = false};

} // namespace

TEST(AppWindow, ApplicationWaitsForInput) {
    CAppWindow app;
    // Without a visible window the function gets a null pointer but can still wait for input.
    const int result = app.Run(NoWindow, [&](Window* window) {
        EXPECT_EQ(window, nullptr);
        EXPECT_EQ(app.WaitEvents(0), CAppWindow::TimeOut);
        app.Touches.Post({5, 6, TouchPhase::Press});
        // The message is already in the queue, so the long limit matters only when the test fails.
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
    // Static, as the lambda that counts has no captures.
    static int saved = 0;
    SaveBeforeEnd.Call = [] { saved++; };
    // FatalQuit must not come back: the function has nothing to return after it. Run ends with
    // Closed all the same.
    const int result = app.Run(NoWindow, [&](Window*) -> int {
        app.Close();
        while (app.WaitEvents(11) != CAppWindow::Ending) {
        }
        app.FatalQuit();
    });
    // The hook is shared by the process and would otherwise count for later tests too.
    SaveBeforeEnd.Call = nullptr;
    EXPECT_EQ(result, CAppWindow::Closed);
    EXPECT_EQ(saved, 1);
}

TEST(InputRecorder, ContinuesItsOwnFilesOnly) {
    const TestRoot root;
    const Path path = "\\Flash Disk\\Input.rec";
    InputRecorder recorder;
    // Nothing can be recorded before a file is open.
    EXPECT_FALSE(recorder.Append(KeyMessage{}));
    ASSERT_TRUE(recorder.Open(path, false));
    EXPECT_TRUE(recorder.Append(TouchMessage{-1, 5, TouchPhase::Release}));
    recorder.Close();
    ASSERT_TRUE(recorder.Open(path, true));
    EXPECT_TRUE(recorder.Append(KeyMessage{{WindowKey::Character, 'A'}}));
    recorder.Close();

    auto bytes = *File_Read(path);
    // A header of 20 bytes and two records of 60; the second Open must have added to the file
    // instead of starting it anew.
    ASSERT_EQ(bytes.size(), 140u);
    const Buffer wantedHeader{0x21, 0x43, 0xFE, 0xAE, 0x21, 0x43, 0xFE, 0xAE, 1, 0, 0, 0, 60, 0, 0, 0, 20, 0, 0, 0};
    const Buffer wantedTouch{1, 0, 0, 0, 0xFF, 0xFF, 5, 0, 4, 0}, wantedKey{0, 0, 0, 0, 'A', 0, 1, 0, 0, 0};
    EXPECT_TRUE(std::equal(wantedHeader.begin(), wantedHeader.end(), bytes.begin()));
    // Compared from the fifth byte of each record, at 20 + 4 and 80 + 4; the first four are left
    // out. Numbers stand low byte first, so -1 is FF FF.
    EXPECT_TRUE(std::equal(wantedTouch.begin(), wantedTouch.end(), bytes.begin() + 24));
    EXPECT_TRUE(std::equal(wantedKey.begin(), wantedKey.end(), bytes.begin() + 84));
    bytes[8] = 2; // another version
    File_Replace(path, bytes);
    EXPECT_FALSE(recorder.Open(path, true));
}
