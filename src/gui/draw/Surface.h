// Pixels in memory, 0x00RRGGBB. Whatever the till draws ends on one of these: the screen, a layer, a saved area.
#pragma once

#include "core/Types.h"
#include "gui/draw/TextMap.h"

#include <span>
#include <vector>

constexpr Rect WholeArea{0, 0, -1, -1};
constexpr Colour NoColour = 0xFFFFFFFF; // as a ground: what is below stays

// A rectangle as all drawing operations take it: put in order, -1 as the last column or row, cut to the size.
Rect ClampArea(Rect, int width, int height);

enum class Mirror { LeftRight, UpsideDown, HalfTurn };

class Surface {
public:
    Surface(int width, int height);

    int Width() const { return Columns; }
    int Height() const { return Rows; }
    std::span<const uint32_t> Pixels() const { return Memory; }
    uint32_t* Row(int y) { return &Memory[static_cast<size_t>(y) * Columns]; }
    const uint32_t* Row(int y) const { return &Memory[static_cast<size_t>(y) * Columns]; }

    Rect Clamp(Rect area) const { return ClampArea(area, Columns, Rows); }
    Rect Visible(Rect) const; // what of a window lies on the surface; it may be nothing

    void Fill(Rect, Colour);
    void Frame(Rect, Colour, int thickness = 1);
    void Line(Point from, Point to, Colour, int thickness = 1);
    void Set(Point, Colour);
    Colour At(Point) const;

    void Invert(Rect);
    void Shade(Rect, bool blueOnly, int amount);      // to grey, then darker (below 0) or lighter
    void Brighten(Rect, bool byDoubling, int amount); // by doubling (below 0 halving): once for every 2 of the amount

    // What does not fit on the other surface is left out.
    void Blit(Surface& to, Rect from, Point at) const;
    void Stretch(Surface& to, Rect from, Rect into) const;
    void Flip(Surface& to, Rect from, Point at, Mirror) const;

    // pixel gets each colour of the rectangle and answers the new one.
    template<class F> void Change(Rect area, F pixel) {
        area = Clamp(area);
        for (int y = area.Y0; y <= area.Y1; y++) {
            uint32_t* row = Row(y);
            for (int x = area.X0; x <= area.X1; x++) row[x] = pixel(row[x]);
        }
    }

    TextMap Texts;

private:
    int Columns, Rows;
    std::vector<uint32_t> Memory;
};

// Cuts what would fall beside the other surface; false: nothing is left.
bool CutToFit(Rect& from, Point& at, const Surface& to);
