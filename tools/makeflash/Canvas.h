// A picture while it is drawn, and as the till reads it.
#pragma once

#include "Letters.h"

#include <memory>
#include <vector>

class Canvas {
public:
    Canvas(int width, int height); // nothing is on it yet, not even a ground

    int Width() const { return W; }
    int Height() const { return H; }
    cairo_t* Pen() const { return Cairo.get(); }

    void Fill(const Rect&, Colour, double radius = 0);
    void Frame(const Rect&, Colour, double radius = 0, double thick = 1);
    void Line(double x0, double y0, double x1, double y1, Colour, double thick = 1);
    void Put(const Canvas&, int x, int y);

    // 24-bit BMP. The edges were smoothed against this ground, so that is where the picture must stand.
    Buffer Opaque(Colour ground) const;
    Buffer Transparent(Colour ground) const; // pure white where nothing was drawn, and nowhere else

private:
    void Path(const Rect&, double radius, double inset) const;

    struct Destroy {
        void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
        void operator()(cairo_t* cairo) const { cairo_destroy(cairo); }
    };
    int W, H;
    std::unique_ptr<cairo_surface_t, Destroy> Surface;
    std::unique_ptr<cairo_t, Destroy> Cairo;
};
