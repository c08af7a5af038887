// The key page that a screen shows.
#pragma once

#include "data/keys/KeypadLayout.h"

namespace KeyPage { // requests that are no page numbers
enum : uint32_t {
    Last = 0,             // the one shown before
    Room = 0xFFED,        // byte 2 is the track kind, byte 3 the place among its rooms
    FirstChoice = 0xFFF4, // the sales page of the active menu
    LogIn = 0xFFFC,
    Default = 0xFFFF,
};
}

enum class PageDrawn : uint8_t { Unreadable, Yes, NoSuchPage };

// Reads the page that is asked for into the panel and draws it.
PageDrawn Keypad_DrawLayout(KeypadLayoutRecord& panel, uint32_t request, uint8_t store = 0);
