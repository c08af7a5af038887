// The key page that a screen shows.
#pragma once

#include "data/keys/KeyPages.h"

enum class PageDrawn : uint8_t { Unreadable, Yes, NoSuchPage };

// Reads the page that is asked for into the panel and draws it.
PageDrawn Keypad_DrawLayout(KeypadLayoutRecord& panel, uint32_t request, uint8_t store = 0);
