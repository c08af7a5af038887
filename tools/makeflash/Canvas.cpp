/*
 * Draws shapes with cairo on an ARGB surface and turns the result into the bytes of a 24-bit BMP.
 * Fill and Frame take their outline from Path, and Put lays one canvas over another. Opaque and
 * Transparent both hand Bmp a function that gives each pixel its final colour, and Bmp writes the
 * header and then the rows. The BMP is a copy, so whatever is drawn afterwards isn't in it.
 */
#include "Canvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

Canvas::Canvas(int width, int height)
    : W(width), H(height), Surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)),
      Cairo(cairo_create(Surface.get())) {}

void Canvas::Path(const Rect& area, double radius, double inset) const {
    // X1 and Y1 of a Rect belong to it, so 1 is added to reach the outer edge: columns 0 to 9 give
    // edges at 0 and 10.
    const double x0 = area.X0 + inset, y0 = area.Y0 + inset, x1 = area.X1 + 1 - inset, y1 = area.Y1 + 1 - inset;
    // The radius shrinks with the inset to keep inner and outer curves parallel, and stops at half
    // the shorter side so that opposite corners can't overlap.
    const double r = std::min({std::max(radius - inset, 0.0), (x1 - x0) / 2, (y1 - y0) / 2});
    constexpr double quarter = std::numbers::pi / 2;
    cairo_new_path(Pen());
    // cairo joins each arc to the one before with a straight line, so four corners and a close
    // make the whole outline.
    cairo_arc(Pen(), x1 - r, y0 + r, r, -quarter, 0);
    cairo_arc(Pen(), x1 - r, y1 - r, r, 0, quarter);
    cairo_arc(Pen(), x0 + r, y1 - r, r, quarter, 2 * quarter);
    cairo_arc(Pen(), x0 + r, y0 + r, r, 2 * quarter, 3 * quarter);
    cairo_close_path(Pen());
}

void Canvas::Fill(const Rect& area, Colour colour, double radius) {
    Ink_Set(Pen(), colour);
    Path(area, radius, 0);
    cairo_fill(Pen());
}

void Canvas::Frame(const Rect& area, Colour colour, double radius, double thick) {
    Ink_Set(Pen(), colour);
    // A stroke lies half on each side of its path. With thick = 4 the path runs 2 inside the edge
    // and the frame covers 0 to 4, never beyond the area.
    Path(area, radius, thick / 2);
    cairo_set_line_width(Pen(), thick);
    cairo_stroke(Pen());
}

void Canvas::Line(double x0, double y0, double x1, double y1, Colour colour, double thick) {
    Ink_Set(Pen(), colour);
    cairo_set_line_width(Pen(), thick);
    cairo_move_to(Pen(), x0, y0);
    cairo_line_to(Pen(), x1, y1);
    cairo_stroke(Pen());
}

void Canvas::Put(const Canvas& other, int x, int y) {
    cairo_surface_flush(other.Surface.get());
    cairo_set_source_surface(Pen(), other.Surface.get(), x, y);
    cairo_paint(Pen());
}

static void PutNumber(Buffer& to, uint32_t number, int bytes) {
    // The lowest byte goes first, so a colour 0xRRGGBB comes out as blue, green, red, the order a
    // BMP wants.
    for (; bytes > 0; bytes--, number >>= 8) to.push_back(static_cast<uint8_t>(number));
}

static Buffer BmpHead(int width, int height, uint32_t size) {
    constexpr uint32_t heads = 14 + 40;
    Buffer bmp{'B', 'M'};
    bmp.reserve(heads + size);
    for (const uint32_t number : {heads + size, 0U, heads, 40U}) PutNumber(bmp, number, 4);
    // The height is written as a positive number, which means rows from the bottom up.
    // FlashDisk::IsPaintedByTill tells pictures apart by that sign.
    for (const int side : {width, height}) PutNumber(bmp, static_cast<uint32_t>(side), 4);
    for (const uint32_t number : {1U, 24U}) PutNumber(bmp, number, 2);
    for (const uint32_t number : {0U, size, 0U, 0U, 0U, 0U}) PutNumber(bmp, number, 4);
    return bmp;
}

constexpr Colour White = 0xFFFFFF;

// Colours of the surface are multiplied by their opacity already.
static Colour OnGround(uint32_t pixel, Colour ground) {
    const uint32_t rest = 255 - (pixel >> 24);
    Colour mixed = 0;
    for (const int shift : {0, 8, 16}) {
        // Adding 127 rounds to the nearest. Half-opaque red 0x80800000 on white leaves rest = 127,
        // so red is 128 + 127 = 255, green and blue are 127, and the result is 0xFF7F7F.
        const uint32_t part = (pixel >> shift & 0xFF) + ((ground >> shift & 0xFF) * rest + 127) / 255;
        mixed |= std::min(part, 255U) << shift;
    }
    return mixed;
}

template<class F> static Buffer Bmp(cairo_surface_t* surface, int width, int height, F colourOf) {
    // Rows of a BMP are filled up to a multiple of four bytes: a width of 5 needs 15 bytes and
    // takes 16.
    const size_t rowSize = (static_cast<size_t>(width) * 3 + 3) / 4 * 4;
    Buffer bmp = BmpHead(width, height, static_cast<uint32_t>(rowSize * height));
    cairo_surface_flush(surface);
    const uint8_t* const pixels = cairo_image_surface_get_data(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    for (int y = height - 1; y >= 0; y--) {
        const auto* const row = reinterpret_cast<const uint32_t*>(pixels + static_cast<ptrdiff_t>(y) * stride);
        for (int x = 0; x < width; x++) PutNumber(bmp, colourOf(row[x]), 3);
        bmp.resize(bmp.size() + rowSize - static_cast<size_t>(width) * 3);
    }
    return bmp;
}

Buffer Canvas::Opaque(Colour ground) const {
    return Bmp(Surface.get(), W, H, [&](uint32_t pixel) { return OnGround(pixel, ground); });
}

Buffer Canvas::Transparent(Colour ground) const {
    return Bmp(Surface.get(), W, H, [&](uint32_t pixel) {
        if (pixel >> 24 == 0) return White;
        const Colour colour = OnGround(pixel, ground);
        // Something drawn in pure white becomes 0xFEFEFE, or it would count as empty.
        return colour == White ? White - 0x010101 : colour;
    });
}
