// A till's screen that nobody sees, its flash disk, and a finger.
#pragma once

#include "TestRoot.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/WindowRegistry.h"

#include <gtest/gtest.h>

// Base for tests that draw: each gets a fresh root folder, a configuration with two picture
// folders and a started display. App is shared by all tests, so the destructor undoes what the
// constructor and the test did to it.
class TestScreen : public testing::Test {
protected:
    TestScreen() {
        ConfigRecord config{};
        for (const auto& [folder, path] : {std::pair(DataFolders::Images, "\\Flash Disk\\Img"),
                                           std::pair(DataFolders::Icons, "\\Flash Disk\\Icone")}) {
            strcpy(config.Folders[static_cast<int>(folder)], path);
            // Skips the 12 characters of "\Flash Disk\", so only Img or Icone is added to the
            // folder on the host.
            std::filesystem::create_directories(Root.Folder + "/Flash Disk/" + (path + 12));
        }
        Config_Use(config);
        // Set before the display starts, so that the texts drawn on it are noted for Texts().
        TextMap::Wanted = true;
        App.StartDisplay(1024, 768, nullptr);
    }
    ~TestScreen() override {
        // Touches that nobody took would otherwise reach the next test.
        App.Touches.Clear();
        ScreenLayout_Clear();
        App.StopDisplay();
        TextMap::Wanted = false;
    }

    // Only queues the touch. It takes effect when the code under test next reads its events.
    static void Touch(int x, int y, TouchPhase phase = TouchPhase::Press) {
        App.Touches.Post({static_cast<int16_t>(x), static_cast<int16_t>(y), phase});
    }

    static std::vector<std::string> Texts() {
        std::vector<std::string> texts;
        for (const ShownText& text : App.TextsOn(ClassCApp::ScreenLayer)) texts.push_back(text.Text);
        return texts;
    }
    static Colour At(int x, int y) { return App.SaveArea(ClassCApp::ScreenLayer, {x, y, x, y})->At({0, 0}); }

    static void Write(DataFolders folder, const char* name, const Buffer& content) {
        ASSERT_TRUE(File_Replace(DataFolder(folder) + "\\" + name, content));
    }

    // A picture of one colour in a white corner, as they are drawn transparent
    static void WritePicture(DataFolders folder, const char* name, int width, int height, Colour colour) {
        // The picture is drawn on the visible layer itself, so what stood there is saved first and
        // put back at the end.
        const auto before = App.SaveArea(ClassCApp::ScreenLayer, WholeArea);
        App.FillRect(ClassCApp::ScreenLayer, {0, 0, width - 1, height - 1}, colour);
        App.SetPixel(ClassCApp::ScreenLayer, {0, 0}, 0xFFFFFF);
        ASSERT_TRUE(App.SaveAreaToFile(ClassCApp::ScreenLayer, {0, 0, width - 1, height - 1},
                                       DataFolder(folder) + "\\" + name, PictureFormat::Bmp24));
        App.RestoreArea(*before, WholeArea, ClassCApp::ScreenLayer, {0, 0});
    }

    // Made before the constructor's body, which creates folders in it, and destroyed after the
    // destructor's body.
    TestRoot Root;
};

// Puts the bytes of the parts one behind the other in the order given, without gaps: a uint16_t
// and a uint32_t make 6 bytes. At least one part is needed, as the sum of none doesn't compile.
template<class... Parts> Buffer Joined(const Parts&... parts) {
    Buffer all((sizeof(Parts) + ...));
    auto to = all.begin();
    ((to = std::ranges::copy(BytesOf(parts), to).out), ...);
    return all;
}
