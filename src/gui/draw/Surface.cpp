/*
 * Draws, copies and scales pictures held as one block of pixels, row after row. Areas are mostly
 * put through Clamp first, which leaves at least one pixel inside the surface, so the loops need
 * no checks of their own. Line, Frame, Flip and Stretch write through Set, which drops what lies
 * outside. Fill, Blit and Stretch also bring the text map into line with the new pixels.
 */
#include "gui/draw/Surface.h"

#include "gui/draw/PixelOps.h"

#include <cmath>
#include <cstring>

// At least 1 by 1, because ClampAxis needs a last place of 0 or more. Memory takes its size from
// Columns and Rows, so they must stay declared before it.
Surface::Surface(int width, int height)
    : Columns(std::max(width, 1)), Rows(std::max(height, 1)), Memory(static_cast<size_t>(Columns) * Rows) {}

// One axis: from the first place to the last one, of which the surface has size.
static void ClampAxis(int& first, int& last, int size) {
    // The -1 is replaced before the swap, or 5 to -1 would become -1 to 5 instead of running from
    // 5 to the end.
    if (last == -1) last = size - 1;
    if (last < first) std::swap(first, last);
    first = std::clamp(first, 0, size - 1);
    if (last < 0 || last >= size) last = size - 1;
}

Rect ClampArea(Rect area, int width, int height) {
    ClampAxis(area.X0, area.X1, width);
    ClampAxis(area.Y0, area.Y1, height);
    return area;
}

Rect Surface::Visible(Rect area) const {
    if (area == WholeArea) return {0, 0, Columns - 1, Rows - 1};
    return {std::max(area.X0, 0), std::max(area.Y0, 0), std::min(area.X1, Columns - 1), std::min(area.Y1, Rows - 1)};
}

// The order matters: from needs the negative at before that becomes 0, and the far edges need
// both. With a width of 100, at.X = 90 and columns 0 to 49, X1 becomes 0 + 100 - 90 - 1 = 9, so
// ten columns land on 90 to 99.
bool CutToFit(Rect& from, Point& at, const Surface& to) {
    from.X0 += std::max(-at.X, 0);
    from.Y0 += std::max(-at.Y, 0);
    at = {std::max(at.X, 0), std::max(at.Y, 0)};
    from.X1 = std::min(from.X1, from.X0 + to.Width() - at.X - 1);
    from.Y1 = std::min(from.Y1, from.Y0 + to.Height() - at.Y - 1);
    return from.X0 <= from.X1 && from.Y0 <= from.Y1;
}

void Surface::Fill(Rect area, Colour colour) {
    area = Clamp(area);
    uint32_t* first = Row(area.Y0) + area.X0;
    std::fill_n(first, area.Width(), colour & 0xFFFFFF);
    const size_t length = static_cast<size_t>(area.Width()) * sizeof(uint32_t);
    for (int y = area.Y0 + 1; y <= area.Y1; y++) memcpy(Row(y) + area.X0, first, length); // faster than filling
    Texts.Cover(area);
}

// Goes pixel by pixel along the longer direction, so that no gaps appear, and rounds the other:
// from (0, 0) to (10, 4), step 3 gives (3, 1). Equal points give a single step without dividing by
// 0.
void Surface::Line(Point from, Point to, Colour colour, int thickness) {
    const int wide = std::abs(to.X - from.X), high = std::abs(to.Y - from.Y), steps = std::max(wide, high);
    // An even thickness has its extra pixel to the right and below: 4 reaches 1 before and 2
    // behind.
    const int before = (thickness - 1) / 2, behind = thickness / 2;
    const auto part = [steps](int distance, int i) {
        return steps ? static_cast<int>(std::lround(static_cast<double>(distance) * i / steps)) : 0;
    };
    for (int i = 0; i <= steps; i++) {
        const int x = from.X + part(to.X - from.X, i), y = from.Y + part(to.Y - from.Y, i);
        for (int dy = -before; dy <= behind; dy++)
            for (int dx = -before; dx <= behind; dx++) Set({x + dx, y + dy}, colour);
    }
}

void Surface::Frame(Rect area, Colour colour, int thickness) {
    const Point corners[] = {{area.X0, area.Y0}, {area.X1, area.Y0}, {area.X1, area.Y1}, {area.X0, area.Y1}};
    for (int i = 0; i < 4; i++) Line(corners[i], corners[(i + 1) % 4], colour, thickness);
}

void Surface::Set(Point at, Colour colour) {
    if (at.X >= 0 && at.X < Columns && at.Y >= 0 && at.Y < Rows) Row(at.Y)[at.X] = colour & 0xFFFFFF;
}

Colour Surface::At(Point at) const {
    return at.X >= 0 && at.X < Columns && at.Y >= 0 && at.Y < Rows ? Row(at.Y)[at.X] : 0;
}

void Surface::Invert(Rect area) {
    Change(area, [](Colour c) { return c ^ 0xFFFFFF; });
}

void Surface::Shade(Rect area, bool blueOnly, int amount) {
    if (blueOnly)
        Change(area, [amount](Colour c) { return Grey(Shifted(Blue(c), amount)); });
    else
        Change(area, [amount](Colour c) { return Grey(Shifted(Luminance(c), amount)); });
}

// The halved amount is rounded towards 0: 5 doubles twice, -1 gives 0 times.
void Surface::Brighten(Rect area, bool byDoubling, int amount) {
    if (byDoubling)
        Change(area, [times = amount / 2](Colour c) { return Doubled(c, times); });
    else
        Change(area, [amount](Colour c) { return Brightened(c, amount); });
}

void Surface::Blit(Surface& to, Rect from, Point at) const {
    from = Clamp(from);
    if (!CutToFit(from, at, to)) return;
    const size_t length = static_cast<size_t>(from.Width()) * sizeof(uint32_t);
    // Within one surface a copy downward begins at the bottom, or it would read what it has just written.
    const bool upward = &to == this && at.Y > from.Y0;
    for (int i = 0; i < from.Height(); i++) {
        const int line = upward ? from.Height() - 1 - i : i;
        // Source and target may overlap within a row, which memcpy does not allow.
        memmove(to.Row(at.Y + line) + at.X, Row(from.Y0 + line) + from.X0, length);
    }
    Texts.CopyTo(to.Texts, from, at);
}

// Writes while it still reads, so the target must not overlap the source on the same surface.
// HalfTurn fails both comparisons below and so reverses columns and rows.
void Surface::Flip(Surface& to, Rect from, Point at, Mirror mirror) const {
    from = Clamp(from);
    for (int y = 0; y < from.Height(); y++)
        for (int x = 0; x < from.Width(); x++) {
            const int column = mirror == Mirror::UpsideDown ? x : from.Width() - 1 - x;
            const int row = mirror == Mirror::LeftRight ? y : from.Height() - 1 - y;
            to.Set({at.X + column, at.Y + row}, Row(from.Y0 + y)[from.X0 + x]);
        }
}

// The mean colour of an area: what a picture made smaller shows as one pixel.
static Colour Mean(const Surface& surface, const Rect& area) {
    // The area must lie on the surface and hold a pixel, since Row checks nothing and count is a
    // divisor.
    int64_t red = 0, green = 0, blue = 0;
    for (int y = area.Y0; y <= area.Y1; y++) {
        const uint32_t* row = surface.Row(y);
        for (int x = area.X0; x <= area.X1; x++) red += Red(row[x]), green += Green(row[x]), blue += Blue(row[x]);
    }
    const int64_t count = static_cast<int64_t>(area.Width()) * area.Height();
    return Rgb(static_cast<int>(red / count), static_cast<int>(green / count), static_cast<int>(blue / count));
}

void Surface::Stretch(Surface& to, Rect from, Rect into) const {
    from = Clamp(from);
    // Neighbours share an edge, so shrinking neither loses a column nor counts it twice: 10
    // columns onto 3 have the edges 0, 3, 6 and 10.
    const auto edge = [](int first, int size, int step, int steps) {
        return first + static_cast<int>(static_cast<int64_t>(size) * step / steps);
    };
    for (int y = 0; y < into.Height(); y++)
        for (int x = 0; x < into.Width(); x++) {
            Rect area{edge(from.X0, from.Width(), x, into.Width()), edge(from.Y0, from.Height(), y, into.Height()),
                      edge(from.X0, from.Width(), x + 1, into.Width()) - 1,
                      edge(from.Y0, from.Height(), y + 1, into.Height()) - 1};
            // When enlarging, two edges can coincide: 2 columns onto 4 begin with 0 to -1, which
            // becomes 0 to 0 here.
            area.X1 = std::max(area.X0, area.X1);
            area.Y1 = std::max(area.Y0, area.Y1);
            to.Set({into.X0 + x, into.Y0 + y}, Mean(*this, area));
        }
    to.Texts.Cover(into);
}
