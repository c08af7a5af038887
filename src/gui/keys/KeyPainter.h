// Draws the keys of a sales page from the items, departments and groups that they name.
#pragma once

#include "data/keys/KeypadLayout.h"
#include "gui/keys/KeyStyle.h"

// Live keys are drawn each time a page is shown; a picture of a page is drawn once and saved.
struct PaintRules {
    bool Live;
    bool Photos = true;
};
constexpr PaintRules LiveKeys{true};

class KeyPainter { // keeps its pictures: keys of one style in a row load them once
public:
    void DrawKeys(int layer, const KeypadLayoutRecord& page, const PaintRules& = LiveKeys);

private:
    KeyStyle Style;
    uint16_t PictureSet = 0;
    CImage GroupOn, GroupOff, GroupsBack, GroupsNext;
};

bool KeyPicture_DrawCentred(int layer, const Path&, Rect); // false: no such picture
