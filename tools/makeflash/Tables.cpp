/*
 * Draws the tables of the map: for each set in tables.txt a free table, marks for danger and
 * covers, and a picture for each state in table-states.txt, plus three small round marks. PaintTop
 * paints the shape that free tables and states share, with the geometry taken from the set and the
 * colour from the caller. Make_Tables wraps each drawing in a closure that turns the canvas into a
 * file with the map's ground as its transparent colour.
 */
#include "Tables.h"

#include <algorithm>

// The number of a table stands on a plate in its lower right corner; pictures of its state leave that out.
static Rect Plate(const Canvas& canvas) {
    // 34 by 25 pixels. Table_Free fills this place and StatePicture cuts it out, so both must take
    // it from here to match.
    return {canvas.Width() - 34, canvas.Height() - 25, canvas.Width() - 1, canvas.Height() - 1};
}

static bool Has(const Statement& line, const char* word) {
    return std::find(line.Words.begin(), line.Words.end(), word) != line.Words.end();
}

static Colour Shade(Colour colour) {
    Colour dark = 0;
    // Each channel is masked out and scaled to 78 percent before it is shifted back, so none
    // spills into its neighbour: 255 becomes 198.
    for (const int shift : {0, 8, 16}) dark |= (colour >> shift & 0xFF) * 78 / 100 << shift;
    return dark;
}

// Takes the first place of the setting; if there is none, it complains and an empty Rect goes on
// to the drawing.
static Rect AreaOf(const Statement& set, const char* name) {
    const auto places = Places_In(set.Get(name));
    if (!places) Complain(set.At, std::string(name) + "= is no place");
    return places ? places->All[0] : Rect{};
}

// Seats come first and in a darker shade, so the top covers whatever part of them reaches under
// it.
static void PaintTop(Canvas& to, const Statement& set, Colour colour) {
    for (const char* seats : {"chairs", "sides", "ring"}) {
        const auto places = set.Find(seats) ? Places_In(set.Get(seats)) : std::nullopt;
        // Only "ring" begins with 'r'; it gets the large radius, chairs and sides the small one.
        for (const Rect& seat : places ? places->All : std::vector<Rect>())
            to.Fill(seat, Shade(colour), seats[0] == 'r' ? 29 : 4);
    }
    to.Fill(AreaOf(set, "top"), colour, NumberIn(set.Get("radius")).value_or(8));
}

Canvas Table_Free(const Statement& set, const std::string& number, const Painter& painter) {
    const Point size = SizeIn(set);
    Canvas canvas(size.X, size.Y);
    const auto colour = [&](const char* name) { return painter.Look.ColourOf(set.At, name); };
    PaintTop(canvas, set, colour("table-free"));
    const Rect plate = Plate(canvas);
    canvas.Fill(plate, colour("table-seated"), 5);
    painter.Caption(canvas, plate, number, {painter.Look.Font("caption"), 25}, colour("black"), 'C', set.At);
    return canvas;
}

// With hard edges: half-transparent ones would show the ground of the map on the table.
static void Cut(Canvas& from, const Rect& area) {
    // Under CLEAR the colour passed to Fill has no effect, only its shape counts. Both settings
    // belong to the pen and are put back, or later drawing on this canvas would erase as well.
    cairo_set_operator(from.Pen(), CAIRO_OPERATOR_CLEAR);
    cairo_set_antialias(from.Pen(), CAIRO_ANTIALIAS_NONE);
    from.Fill(area, 0, 5);
    cairo_set_antialias(from.Pen(), CAIRO_ANTIALIAS_DEFAULT);
    cairo_set_operator(from.Pen(), CAIRO_OPERATOR_OVER);
}

// The place comes from the set, moved to the right by that many pixels, but the icon comes from
// the state, so a complaint points to the state's line.
static void PaintSign(Canvas& to, const Statement& set, int right, const std::string& icon, Colour ink,
                      const Statement& state) {
    if (icon.empty()) return;
    if (!Icon_Exists(icon)) Complain(state.At, "no icon is called " + icon);
    const Rect corner = AreaOf(set, "sign");
    Icon_Draw(to.Pen(), corner.X0 + right, corner.Y0, icon, 28, ink);
}

static Canvas StatePicture(const Statement& set, const Statement& state, bool locked, const Painter& painter) {
    const Point size = SizeIn(set);
    Canvas canvas(size.X, size.Y);
    const Colour colour = painter.Look.ColourOf(state.At, state.Word(0)),
                 dark = painter.Look.ColourOf(state.At, "inkt");
    const Rect top = AreaOf(set, "top");
    const int radius = NumberIn(set.Get("radius")).value_or(8);
    if (Has(state, "link")) { // covers the plate: the till writes both numbers anew, the first one in the middle
        // Below 80 pixels there is no room for two signs: the link is left out and the state's
        // icon takes its place. Otherwise the icon stands 36 to the right, past the 28 of the link
        // and a gap of 8.
        const bool isSmall = size.X < 80;
        PaintTop(canvas, set, colour);
        // Leaves a rim of three pixels in the state's colour; the smaller radius keeps its corners
        // even.
        canvas.Fill({top.X0 + 3, top.Y0 + 3, top.X1 - 3, top.Y1 - 3}, painter.Look.ColourOf(state.At, "night"),
                    radius - 3);
        if (!isSmall) PaintSign(canvas, set, 0, "link", colour, state);
        PaintSign(canvas, set, isSmall ? 0 : 36, state.Get("icon"), colour, state);
        canvas.Fill(Plate(canvas), painter.Look.ColourOf(state.At, "night"), 4);
        // 30 pixels wide around the middle and as high as the plate: 35 to 64 on a table of 100.
        canvas.Fill({size.X / 2 - 15, size.Y - 25, size.X / 2 + 14, size.Y - 1},
                    painter.Look.ColourOf(state.At, "table-seated"), 5);
        // Linked tables end here, so the dashes, the lock and the cut below don't apply to them.
        return canvas;
    }
    PaintTop(canvas, set, colour);
    PaintSign(canvas, set, 0, state.Get("icon"), dark, state);
    if (Has(state, "dashed")) {
        const double dashes[] = {7, 4};
        cairo_set_dash(canvas.Pen(), dashes, 2, 0);
        canvas.Frame({top.X0 + 4, top.Y0 + 4, top.X1 - 4, top.Y1 - 4}, dark, radius - 4, 2);
        // The dashes stay with the pen and would show up in later strokes.
        cairo_set_dash(canvas.Pen(), nullptr, 0, 0);
    }
    if (locked) {
        // A side of 24 with radius 12 is a circle; the icon of 16 sits 4 pixels inside it.
        canvas.Fill({0, 0, 23, 23}, dark, 12);
        Icon_Draw(canvas.Pen(), 4, 4, "lock", 16, painter.Look.ColourOf(state.At, "white"));
    }
    // Comes last, so that nothing painted above remains where the number shows through.
    Cut(canvas, Plate(canvas));
    return canvas;
}

// Marks that lie over any state
static Canvas DangerMark(const Statement& set, const Painter& painter) {
    const Point size = SizeIn(set);
    Canvas canvas(size.X, size.Y);
    // The white disc is one pixel larger all round than the coloured one and so forms its edge.
    // The icon of 20 is centred in the inner 24.
    canvas.Fill({size.X - 26, 2, size.X - 1, 27}, painter.Look.ColourOf(set.At, "white"), 13);
    canvas.Fill({size.X - 25, 3, size.X - 2, 26}, painter.Look.ColourOf(set.At, "table-danger"), 12);
    Icon_Draw(canvas.Pen(), size.X - 23, 5, "schedule", 20, painter.Look.ColourOf(set.At, "white"));
    return canvas;
}

static Canvas CoversMark(const Statement& set, const Painter& painter) {
    const Point size = SizeIn(set);
    Canvas canvas(size.X, size.Y);
    // A rounded plate of 28 by 20 whose inner 24 by 16 is white, which leaves an edge of two
    // pixels; nothing is written on it here.
    canvas.Fill({size.X / 2 - 14, 9, size.X / 2 + 13, 28}, painter.Look.ColourOf(set.At, "inkt"), 10);
    canvas.Fill({size.X / 2 - 12, 11, size.X / 2 + 11, 26}, painter.Look.ColourOf(set.At, "white"), 8);
    return canvas;
}

static Canvas RoundMark(const Statement& at, const char* colour, bool open, const Painter& painter) {
    Canvas canvas(12, 12);
    canvas.Fill({0, 0, 11, 11}, painter.Look.ColourOf(at.At, "white"), 6);
    canvas.Fill({1, 1, 10, 10}, painter.Look.ColourOf(at.At, colour), 5);
    // The white middle turns the disc into a ring two pixels wide.
    if (open) canvas.Fill({3, 3, 8, 8}, painter.Look.ColourOf(at.At, "white"), 3);
    return canvas;
}

void Make_Tables(const Sources& from, FlashDisk& disk) {
    const auto states = Source_Read(from.Flash / "table-states.txt");
    const auto add = [&](const std::string& path, const std::string& text, std::function<Canvas()> draw) {
        disk.Add("Icone/Rooms/Icons/" + path + ".bmp", text, [&from, draw = std::move(draw)] {
            return draw().Transparent(from.Paint.Look.ColourOf({}, "tray")); // the ground of the map
        });
    };
    for (const Statement& set : Source_Read(from.Flash / "tables.txt")) {
        const std::string folder = set.Kind + "/" + set.Kind + "_", text = SourceText(set);
        add(set.Kind + "_Tbl", text, [=, &from] { return Table_Free(set, "", from.Paint); });
        add(folder + "Free", text, [=, &from] { return Table_Free(set, "", from.Paint); });
        add(folder + "Danger", text, [=, &from] { return DangerMark(set, from.Paint); });
        add(folder + "Cover", text, [=, &from] { return CoversMark(set, from.Paint); });
        for (const Statement& state : states) {
            // The picture depends on the set and on the state, so the text handed over with it has
            // both lines.
            const std::string both = text + SourceText(state);
            add(folder + state.Kind, both, [=, &from] { return StatePicture(set, state, false, from.Paint); });
            // States with the word "lock" get a second picture with the lock in the corner.
            if (!Has(state, "lock")) continue;
            add(folder + "LOCK" + state.Kind, both, [=, &from] { return StatePicture(set, state, true, from.Paint); });
        }
    }
    // The round marks belong to no line, but a colour lookup wants a place for its complaints, so
    // the first state lends its own. The file must have at least one state. The closures copy the
    // statement, as the list ends with this function.
    const Statement& any = states.front();
    add("RoundEnd", "end", [=, &from] { return RoundMark(any, "ok", false, from.Paint); });
    add("RoundGo", "go", [=, &from] { return RoundMark(any, "accent", false, from.Paint); });
    add("RoundOff", "off", [=, &from] { return RoundMark(any, "accent", true, from.Paint); });
}
