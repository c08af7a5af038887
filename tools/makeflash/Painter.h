// Paints keys, cards and texts after the theme, and refuses captions that don't fit in one of the languages.
#pragma once

#include "Canvas.h"
#include "Captions.h"
#include "pages/Page.h"
#include "pages/Theme.h"

// Key faces: a colour of the theme, or "selected" (the accent with a white bar) or "tray" (a place without a key).
struct KeyLook {
    std::string Face = "key", Icon = {}, Text = {};
    std::string Font = {};    // of the theme
    int Glyph = 0, Size = 0;  // 0: as the theme says
    bool Tile = false;        // a large key with a larger glyph
    bool Beside = false;      // the icon stands left of the caption
    std::string Ink = "soft"; // of a caption on a tray
};

class Painter {
public:
    Painter(const Theme& theme, const Captions& captions) : Look(theme), Words(captions) {}

    void Key(Canvas&, const Rect&, const KeyLook&, const Origin&) const;
    void Paint(Canvas&, const Element&) const; // a painted element of a page; others leave no trace
    void Caption(Canvas&, const Rect&, const std::string& english, Lettering, Colour, char align, const Origin&) const;

    const Theme& Look;
    const Captions& Words;

private:
    struct KeyParts;
    void PaintStacked(Canvas&, const KeyParts&, const KeyLook&, const Origin&) const;
    void PaintBeside(Canvas&, const KeyParts&, const KeyLook&, const Origin&) const;
    Rect Face(Canvas&, const Rect&, const KeyLook&, const Origin&) const;
    template<class F> auto InAll(const std::string& english, const Origin&, F layOut) const;
};

KeyLook KeyLook_Of(const Statement&);
