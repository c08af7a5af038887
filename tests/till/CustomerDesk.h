// For the tests of customers, cards and cash. With Q7R_GALLERY=folder they leave pictures of their screens there.
#pragma once

#include "gui/screen/ScreenLayout.h"
#include "till/Till.h"

inline void KeepPicture(Till& till, const char* name) {
    if (const char* folder = getenv("Q7R_GALLERY")) till.SavePng(std::string(folder) + "/" + name + ".png");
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
