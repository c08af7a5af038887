#include "gui/keys/KeypadPage.h"

PageDrawn Keypad_DrawLayout(KeypadLayoutRecord&, uint32_t, uint8_t) { return PageDrawn::Unreadable; }
