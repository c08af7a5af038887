/*
 * Makes a folder of key pictures for each line of styles.txt, with two geometry files, the keys in
 * all their colours and an arrow. The geometry and the arrow use the whole line; ItemKey gets a
 * copy without the style's name, since SizeIn expects the size as the first word.
 */
#include "Makers.h"

constexpr int Colours = 17; // of the settings, 0 for none

// The result holds the two corners, not a width and height, and takes the first place of the
// setting. If there is no area, it complains and returns zeros.
KeyArea AreaIn(const Statement& line, const char* setting) {
    const auto places = Places_In(line.Get(setting));
    if (!places || !places->HaveSize) return Complain(line.At, std::string(setting) + "= is no area"), KeyArea{};
    const Rect& area = places->All[0];
    return {static_cast<uint16_t>(area.X0), static_cast<uint16_t>(area.Y0), static_cast<uint16_t>(area.X1),
            static_cast<uint16_t>(area.Y1)};
}

static Buffer Geometry(const Statement& line, const Painter& painter) {
    KeyGeometry places{};
    places.Caption = AreaIn(line, "caption");
    places.Photo = AreaIn(line, "photo");
    places.CaptionColour = painter.Look.ColourOf(line.At, "white");
    places.ArrowX = 113;
    places.ArrowY = 5;
    Buffer file;
    Append(file, places);
    return file;
}

// The face lies 3 pixels inside, so that keys that touch each other show a gap.
static Buffer ItemKey(const Statement& line, int colour, const Painter& painter) {
    constexpr int gap = 3;
    const Point size = SizeIn(line);
    Canvas canvas(size.X, size.Y);
    // With 100 pixels of width the face runs from 3 to 96, which leaves three free on both sides.
    painter.Key(canvas, {gap, gap, size.X - gap - 1, size.Y - gap - 1}, {.Face = "group-" + std::to_string(colour)},
                line.At);
    // The default "none" stands for no window and relies on Places_In finding no place in it.
    if (const auto window = Places_In(line.Get("window", "none"))) {
        const Rect& area = window->All[0];
        // CLEAR erases what the key has painted, so the window becomes a transparent hole; it has
        // to come after the key.
        cairo_set_operator(canvas.Pen(), CAIRO_OPERATOR_CLEAR);
        cairo_rectangle(canvas.Pen(), area.X0, area.Y0, area.Width(), area.Height());
        cairo_fill(canvas.Pen());
    }
    return canvas.Transparent(painter.Look.ColourOf(line.At, "page"));
}

void Make_Styles(const Sources& from, FlashDisk& disk) {
    for (const Statement& line : Source_Read(from.Flash / "styles.txt")) {
        const std::string folder = "Style/" + line.Kind + "_Style " + line.Word(0) + "/", text = SourceText(line);
        Statement picture = line;
        picture.Words.erase(picture.Words.begin());
        // Both files get the same geometry.
        for (const char* file : {"KeyFoto0x.bin", "Key0x.bin"}) {
            disk.Add(folder + file, text, [=, &from] { return Geometry(line, from.Paint); });
        }
        // Colour 0 has no suffix, 5 becomes "_05" and 16 "_16". With two kinds of key that makes
        // 34 pictures for a style, and the two kinds look alike.
        for (int colour = 0; colour < Colours; colour++) {
            const std::string variant = colour == 0 ? "" : "_" + ThreeDigits(colour).substr(1);
            for (const char* kind : {"KEY0x", "DEPTKEY0x"}) {
                disk.Add(folder + kind + variant + ".bmp", text,
                         [=, &from] { return ItemKey(picture, colour, from.Paint); });
            }
        }
        disk.Add(folder + "Arrow.bmp", text, [&from, line] {
            Canvas canvas(20, 20);
            Icon_Draw(canvas.Pen(), 0, 0, "folder_open", 20, from.Paint.Look.ColourOf(line.At, "white"));
            return canvas.Transparent(from.Paint.Look.ColourOf(line.At, "group-0"));
        });
    }
}
