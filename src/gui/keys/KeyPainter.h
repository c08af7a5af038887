// Draws the keys of a sales page from the items, departments and groups that they name.
#pragma once

#include "data/keys/KeypadLayout.h"
#include "gui/keys/KeyStyle.h"

// Keys are drawn live, each time a page is shown, or once into a picture of the page that is kept as a file.
struct PaintRules {
    bool Live = true;
    bool Photos = true;
};

struct KeyLook;

class KeyPainter { // keeps its pictures: keys of one style in a row load them once
public:
    void DrawKeys(int layer, const KeypadLayoutRecord& page, const PaintRules& = {});

private:
    void LoadPictureSet(uint16_t baseLayout);
    Path SetPicture(const char* name) const;
    void DrawKey(int layer, const KeypadLayoutRecord& page, int index, const PaintRules&);
    void DrawGroup(int layer, const KeypadLayoutRecord& page, int index, const PaintRules&);
    void DrawFace(int layer, const KeyLook&, const PaintRules&);

    KeyStyle Style;
    uint16_t PictureSet = 0; // number of the folder below "Layer"
    CImage GroupOn, GroupOff, GroupsBack, GroupsNext;
};

bool KeyPicture_DrawCentred(int layer, const Path&, Rect); // false: no such picture
