// Keeps what the till's screen shows, for people to look at.
#pragma once

#include "gui/draw/Display.h"

#include <allheaders.h>

inline void SaveScreenPng(const std::string& path) {
    const auto screen = App.SaveArea(ClassCApp::ScreenLayer, WholeArea);
    PIX* picture = pixCreate(screen->Width(), screen->Height(), 32);
    for (int y = 0; y < screen->Height(); y++) {
        for (int x = 0; x < screen->Width(); x++) pixSetPixel(picture, x, y, screen->Row(y)[x] << 8);
    }
    pixWrite(path.c_str(), picture, IFF_PNG);
    pixDestroy(&picture);
}
