// For the tests of customers, cards and cash. With Q7R_GALLERY=folder they leave pictures of their screens there.
#pragma once

#include "core/file/FileSystem.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "platform/Paths.h"
#include "till/Till.h"
#include <filesystem>

inline void KeepPicture(Till& till, const char* name) {
    if (const char* folder = getenv("Q7R_GALLERY")) till.SavePng(std::string(folder) + "/" + name + ".png");
}

constexpr uint16_t FunctionPage = 5;

inline void Function(Till& till, Command command, uint32_t value = Till::AnyOf) {
    if (std::ranges::none_of(till.Records().KeyPage.Own(), [](auto& key) { return key.Kind == Command::Customer; }))
        till.TouchKey(Command::LinkPage, FunctionPage);
    till.TouchKey(command, value);
}

// On the keys of the screen that send their character
inline void TouchKeys(Till& till, std::string_view keys, uint8_t code = 200) {
    for (const char key : keys) {
        size_t zone = 0;
        till.Do([&] {
            const auto sends = [&](const TouchZone& one) { return one.On && one.Code == code && one.Arg == key; };
            zone = std::ranges::find_if(CurrentLayout.Zones, sends) - CurrentLayout.Zones.begin();
        });
        till.Touch(static_cast<uint8_t>(zone));
    }
}

// A stick with one photo in this folder. The till looks for it once a second.
inline void PlugInAPhoto(Till& till, const char* folder) {
    till.Do([=] {
        std::filesystem::create_directory(Root_Folder() + "/USB DISK");
        const Path place = Path("\\USB DISK\\") + folder;
        Folder_CreatePath(place);
        App.SaveAreaToFile(ClassCApp::ScreenLayer, {0, 0, 299, 199}, place + "\\face.jpg", PictureFormat::Jpeg);
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));
    till.Type("\x1B");
}
