// What was on the screen before something was drawn over it.
#pragma once

#include "gui/draw/Surface.h"

#include <memory>

class SavedArea {
public:
    bool Save(Rect);                     // false: it holds a copy already
    bool SaveAndShade(Rect, int amount); // below 0: darker
    void Restore();
    void Forget() { Copy.reset(); }
    bool IsSaved() const { return Copy != nullptr; }

private:
    Point Corner;
    std::unique_ptr<Surface> Copy;
};

// Shades that lie in one another: only the outermost one draws, and its end puts the screen back.
void Screen_ShadeArea(bool blueOnly, int amount, Rect);
void Screen_UnshadeArea();
void Screen_ResetShade();
