/*
 * Turns the lines of buttons.txt, icons.txt, commands.txt and others.txt into bitmaps for the
 * flash disk. Make_Buttons and Make_Pictures draw nothing themselves: they hand the disk a path,
 * the text of the source line and a closure that paints. The closure holds its own copy of the
 * line but refers to the Sources, which therefore have to outlive it. Make_Buttons goes straight
 * to KeyPicture; the other lines go through PictureFile, which chooses between a column, a key and
 * a bare picture, or to RingPicture when they ask for steps.
 */
#include "Makers.h"

#include <algorithm>

#include <numbers>

// The first word must read like "34x34", with two positive numbers. Otherwise the line is
// complained of and 1 by 1 is returned, so that callers can still make a canvas.
Point SizeIn(const Statement& line) {
    const auto sides = Split(line.Word(0), 'x');
    // back() instead of sides[1] stays inside the list when the word has no 'x'; the number of
    // parts is tested only afterwards.
    const auto width = NumberIn(sides[0]), height = NumberIn(sides.back());
    if (sides.size() == 2 && width && height && *width > 0 && *height > 0) return {*width, *height};
    Complain(line.At, line.Word(0) + " is no size");
    return {1, 1};
}

// The face comes as an argument and replaces the one that the line gives, so that Make_Buttons can
// draw the same line a second time as "selected".
static Canvas KeyPicture(const Statement& line, const std::string& face, const Painter& painter) {
    const Point size = SizeIn(line);
    Canvas canvas(size.X, size.Y);
    KeyLook look = KeyLook_Of(line);
    look.Face = face;
    painter.Key(canvas, {0, 0, size.X - 1, size.Y - 1}, look, line.At);
    if (line.Get("frame") == "dashed") {
        const double dashes[] = {6, 4};
        cairo_set_dash(canvas.Pen(), dashes, 2, 0);
        // Corners are inclusive. A key of 100x60 gets its frame at 3, 3, 96, 53: three pixels stay
        // free at the left, top and right, and six at the bottom.
        canvas.Frame({3, 3, size.X - 4, size.Y - 7}, painter.Look.ColourOf(line.At, "dim"), 5);
    }
    return canvas;
}

void Make_Buttons(const Sources& from, FlashDisk& disk) {
    constexpr int firstWithTwin = 500, twin = 200;
    const std::vector<Statement> lines = Source_Read(from.Flash / "pictures/buttons.txt");
    // Kinds are compared as text, so a number is found only when it is written without leading
    // zeros.
    const auto hasOwn = [&](int number) {
        return std::ranges::count(lines, std::to_string(number), &Statement::Kind) != 0;
    };
    for (const Statement& line : lines) {
        const int number = NumberIn(line.Kind).value_or(0);
        const auto add = [&](int as, const std::string& face) {
            // The line and the face are copied, because both are gone once the loop moves on.
            disk.Add("Icone/Button_" + ThreeDigits(as) + ".bmp", SourceText(line), [=, &from] {
                return KeyPicture(line, face, from.Paint)
                    .Opaque(from.Paint.Look.ColourOf(line.At, line.Get("ground", "page")));
            });
        };
        add(number, line.Get("face"));
        if (number >= firstWithTwin && number < firstWithTwin + twin && !hasOwn(number + twin))
            add(number + twin, "selected");
    }
}

// The keys beside a list of settings stand at places that the program knows.
static Canvas KeyColumn(const Statement& line, const Painter& painter) {
    Canvas canvas(62, 346);
    const std::string action = line.Get("action"), second = line.Get("second");
    // Without an icon the key takes the face "tray", whatever face was asked for, so the place of
    // a missing action still shows an empty key. The height counts pixels: 9 and 48 cover rows 9
    // to 56.
    const auto key = [&](int y, int height, const std::string& face, const std::string& icon) {
        painter.Key(canvas, {2, y, 59, y + height - 1}, {.Face = icon.empty() ? "tray" : face, .Icon = icon}, line.At);
    };
    key(9, 48, "key", "keyboard_arrow_up");
    key(90, 60, "ok", action);
    key(175, 60, second == "delete" ? "bad" : "key", second);
    key(284, 48, "key", "keyboard_arrow_down");
    return canvas;
}

static bool Has(const Statement& line, const char* word) {
    return std::find(line.Words.begin(), line.Words.end(), word) != line.Words.end();
}

// An icon, a figure on a plate or a badge without a key around it
static Canvas BarePicture(const Statement& line, const Painter& painter) {
    const Point size = SizeIn(line);
    const auto colour = [&](const char* setting, const char* otherwise) {
        return painter.Look.ColourOf(line.At, line.Get(setting, otherwise));
    };
    Canvas canvas(size.X, size.Y);
    const Rect all{0, 0, size.X - 1, size.Y - 1};
    // The order is the stacking: badge, then plate with its figure, then icon. The settings are
    // independent, so a line may combine them.
    if (line.Find("badge")) canvas.Fill(all, colour("badge", "bad"), 6);
    if (const std::string figure = line.Get("plate"); !figure.empty()) {
        canvas.Fill({1, 1, size.X - 2, size.Y - 2}, colour("face", "digit"), 4);
        painter.Caption(canvas, all, figure, {painter.Look.Font("caption"), 16}, colour("ink", "white"), 'C', line.At);
    }
    if (const std::string icon = line.Get("icon"); !icon.empty()) {
        if (!Icon_Exists(icon)) Complain(line.At, "no icon is called " + icon);
        // The icon is a square as large as the shorter side, centred along the longer one: in
        // 40x30 it is 30 wide and starts at 5, 0.
        const int side = std::min(size.X, size.Y);
        Icon_Draw(canvas.Pen(), (size.X - side) / 2, (size.Y - side) / 2, icon, side, colour("ink", "white"));
    }
    return canvas;
}

static Buffer PictureFile(const Statement& line, const Painter& painter) {
    // With plate= the setting face= colours the plate, so a line that has both is a bare picture
    // and not a key.
    const bool isColumn = line.Word(0) == "column", isKey = line.Find("face") && !line.Find("plate");
    const Colour ground = painter.Look.ColourOf(line.At, line.Get("ground", isColumn ? "panel" : "page"));
    if (isColumn) return KeyColumn(line, painter).Opaque(ground);
    const Canvas canvas = isKey ? KeyPicture(line, line.Get("face"), painter) : BarePicture(line, painter);
    // Keys lose their transparency to the ground, unless the line has the word "clear"; bare
    // pictures keep theirs.
    return isKey && !Has(line, "clear") ? canvas.Opaque(ground) : canvas.Transparent(ground);
}

// A ring whose first parts are filled
static Buffer RingPicture(const Statement& line, int filled, int parts, const Theme& theme) {
    const Point size = SizeIn(line);
    Canvas canvas(size.X, size.Y);
    // The stroke lies half inside and half outside the radius. At 48 pixels it is 12 wide around a
    // radius of 17.28, so it reaches 23.28 and just fits into the half width of 24.
    cairo_set_line_width(canvas.Pen(), size.X / 4.0);
    for (int part = 0; part < parts; part++) {
        const Colour ink = theme.ColourOf(line.At, part < filled ? line.Get("ink") : "rule");
        // Cairo counts angles clockwise from the right; a quarter turn back puts the first part at
        // the top. A twelfth of each part stays free at both ends: with four parts of 90 degrees,
        // arcs of 75 and gaps of 15.
        const double turn = 2 * std::numbers::pi / parts, from = part * turn - std::numbers::pi / 2;
        cairo_set_source_rgb(canvas.Pen(), (ink >> 16) / 255.0, (ink >> 8 & 0xFF) / 255.0, (ink & 0xFF) / 255.0);
        // cairo_arc would draw a line from a current point to the start of the arc; an empty path
        // has none.
        cairo_new_path(canvas.Pen());
        cairo_arc(canvas.Pen(), size.X / 2.0, size.Y / 2.0, size.X * 0.36, from + turn / 12, from + turn * 11 / 12);
        cairo_stroke(canvas.Pen());
    }
    return canvas.Opaque(theme.ColourOf(line.At, line.Get("ground")));
}

void Make_Pictures(const Sources& from, FlashDisk& disk) {
    const auto add = [&](const std::string& path, const Statement& line) {
        disk.Add(path + ".bmp", SourceText(line), [=, &from] { return PictureFile(line, from.Paint); });
    };
    for (const Statement& line : Source_Read(from.Flash / "pictures/icons.txt")) {
        add("Icone/" + ThreeDigits(NumberIn(line.Kind).value_or(0)) + "_Icona", line);
    }
    for (Statement command : Source_Read(from.Flash / "commands.txt")) { // for keys that a shop gives this function
        if (!command.Find("icon")) continue;
        const std::string number = ThreeDigits(NumberIn(command.Kind).value_or(0));
        // PictureFile takes the size from the first word, so the command's own words make way for
        // a fixed size. The loop works on a copy for this reason.
        command.Words = {"34x34"};
        command.Settings.emplace_back("ground", "panel");
        add("Icone/Function/" + number + "/" + number + "001_Func", command);
    }
    for (const Statement& line : Source_Read(from.Flash / "pictures/others.txt")) {
        const int steps = NumberIn(line.Get("steps", "0")).value_or(0),
                  kinds = NumberIn(line.Get("kinds", "0")).value_or(0);
        // Picture 00 has one part filled and the last one has all: steps=4 gives 00 to 03 with one
        // to four parts. The number in the name drops the first of its three digits.
        for (int step = 0; step < steps; step++)
            disk.Add(line.Kind + ThreeDigits(step).substr(1) + ".bmp", SourceText(line),
                     [=, &from] { return RingPicture(line, step + 1, steps, from.Paint.Look); });
        // The same picture is stored under several numbers. The name must contain "###": replace
        // throws when find has no position to give.
        for (int kind = 0; kind < kinds; kind++)
            add(std::string(line.Kind).replace(line.Kind.find("###"), 3, ThreeDigits(kind)), line);
        if (!steps && !kinds) add(line.Kind, line);
    }
}
