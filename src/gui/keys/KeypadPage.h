// The key page that a screen shows.
#pragma once

#include "data/keys/KeypadLayout.h"

namespace KeyPage { // requests that are no page numbers
enum : uint32_t {
    Last = 0,             // the one shown before
    FirstChoice = 0xFFF4, // plus 1 to 7: a waiter's own first page
    LogIn = 0xFFFC,
    Default = 0xFFFF,
};
}

enum class PageDrawn : uint8_t { Unreadable, Yes, NoSuchPage };

// Reads the page that is asked for into the panel and draws it.
PageDrawn Keypad_DrawLayout(KeypadLayoutRecord& panel, uint32_t request, uint8_t store = 0);
