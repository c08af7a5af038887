#include "Painter.h"

#include <algorithm>
#include <cmath>

constexpr double LinePitch = 1.17; // of the size of the letters

struct Lines {
    std::vector<std::string> All;
    Lettering Letters;
};

static double WidthOf(const std::vector<std::string>& lines, const Lettering& lettering) {
    double width = 0;
    for (const std::string& line : lines) width = std::max(width, Text_Width(line, lettering));
    return width;
}

static double HeightOf(size_t lines, const Lettering& lettering) {
    return Text_CapHeight(lettering) + std::round(static_cast<double>(lines - 1) * lettering.Size * LinePitch);
}

// Breaks at blanks so that the longest line is as short as can be.
static std::vector<std::string> BreakInto(size_t count, const std::string& text, const Lettering& lettering) {
    std::vector<std::string> best{text};
    if (count < 2) return best;
    for (size_t at = text.find(' '); at != std::string::npos; at = text.find(' ', at + 1)) {
        auto lines = BreakInto(count - 1, text.substr(at + 1), lettering);
        lines.insert(lines.begin(), text.substr(0, at));
        if (best.size() == 1 || WidthOf(lines, lettering) < WidthOf(best, lettering)) best = lines;
    }
    return best;
}

// The wanted size in as few lines as will do, else a slightly smaller one.
static std::optional<Lines> Fit(const std::string& text, Lettering lettering, int least, double width, double height) {
    for (; lettering.Size >= least; lettering.Size--) {
        for (size_t count = 1; count <= 3 && HeightOf(count, lettering) <= height; count++) {
            const auto lines = BreakInto(count, text, lettering);
            if (WidthOf(lines, lettering) <= width) return Lines{lines, lettering};
        }
    }
    return {};
}

static void DrawLines(Canvas& to, const Lines& lines, const Rect& area, double top, Colour ink, char align) {
    double baseline = top + Text_CapHeight(lines.Letters);
    for (const std::string& line : lines.All) {
        const double room = area.Width() - Text_Width(line, lines.Letters);
        const double x = area.X0 + (align == 'C' ? room / 2 : align == 'R' ? room : 0);
        Text_Draw(to.Pen(), x, std::round(baseline), line, lines.Letters, ink);
        baseline += lines.Letters.Size * LinePitch;
    }
}

static Colour Darker(Colour colour) {
    Colour dark = 0;
    for (const int shift : {0, 8, 16}) dark |= (colour >> shift & 0xFF) * 65 / 100 << shift;
    return dark;
}

KeyLook KeyLook_Of(const Statement& from) {
    const auto number = [&](const char* setting) { return NumberIn(from.Get(setting, "0")).value_or(0); };
    return {.Face = from.Get("face", "key"),
            .Icon = from.Get("icon"),
            .Text = from.Get("text"),
            .Glyph = number("glyph"),
            .Size = number("size"),
            .Tile = from.Kind == "tile"};
}

void Painter::Key(Canvas& to, const Rect& area, const KeyLook& key, const Origin& at) const {
    const bool selected = key.Face == "selected", empty = key.Face == "tray";
    const Colour ground = Look.ColourOf(at, selected ? "accent" : key.Face);
    const Colour ink = Look.ColourOf(at, empty ? "line" : key.Face == "paper" || key.Face == "warn" ? "inkt" : "white");
    const int radius = Look.Size(key.Tile ? "tile-radius" : "radius");
    const int lip = selected || empty ? 0 : Look.Size(key.Tile ? "tile-lip" : "lip");

    const Rect face{area.X0, area.Y0, area.X1, area.Y1 - lip};
    if (lip) to.Fill(area, Darker(ground), radius);
    to.Fill(face, ground, radius);
    int foot = 0;
    if (selected) {
        to.Fill({area.X0 + 10, area.Y1 - 9, area.X1 - 10, area.Y1 - 6}, Look.ColourOf(at, "white"), 2);
        foot = 7;
    }

    const std::string kind = key.Face == "digit" ? "digit" : "caption";
    const Lettering wanted{Look.Font(kind), key.Size ? key.Size : Look.Size(key.Tile ? "tile-caption" : kind)};
    const int least = key.Size ? key.Size * 3 / 4 : Look.Size(kind + "-least");
    const int alone = Look.Size(key.Tile ? "tile-glyph" : "glyph"), above = key.Tile ? alone : Look.Size("glyph-above");
    const int glyph = key.Icon.empty() ? 0 : key.Glyph ? key.Glyph : key.Text.empty() ? alone : above;
    const int gap = glyph && !key.Text.empty() ? wanted.Size / 2 : 0;
    const double room = face.Height() - foot - glyph - gap - 8;

    double textHeight = 0;
    std::optional<Lines> lines;
    for (const std::string& language : key.Text.empty() ? std::vector<std::string>{} : Words.Languages()) {
        const std::string& text = Words.In(language, key.Text, at);
        const auto fitted = Fit(text, wanted, least, area.Width() - 8, room);
        if (!fitted) Complain(at, "\"" + text + "\" (" + language + ") doesn't fit");
        if (fitted && language == Words.Chosen()) lines = fitted;
    }
    if (lines) textHeight = HeightOf(lines->All.size(), lines->Letters);

    const double top = face.Y0 + (face.Height() - foot - glyph - gap - textHeight) / 2;
    if (glyph) {
        if (!Icon_Exists(key.Icon)) Complain(at, "no icon is called " + key.Icon);
        Icon_Draw(to.Pen(), std::round(area.X0 + (area.Width() - glyph) / 2.0), std::round(top), key.Icon, glyph, ink);
    }
    if (lines) DrawLines(to, *lines, area, top + glyph + gap, ink, 'C');
}

void Painter::Caption(Canvas& to, const Rect& area, const std::string& english, Lettering lettering, Colour ink,
                      char align, const Origin& at) const {
    for (const std::string& language : Words.Languages()) {
        const std::string& text = Words.In(language, english, at);
        const auto lines = Fit(text, lettering, lettering.Size * 3 / 4, area.Width(), area.Height());
        if (!lines) {
            Complain(at, "\"" + text + "\" (" + language + ") doesn't fit");
        } else if (language == Words.Chosen()) {
            const double free = area.Height() - HeightOf(lines->All.size(), lines->Letters);
            DrawLines(to, *lines, area, area.Y0 + free / 2, ink, align);
        }
    }
}

void Painter::Paint(Canvas& to, const Element& element) const {
    const Rect& area = element.Place;
    const auto number = [&](const char* setting, int otherwise) {
        return element.Find(setting) ? NumberIn(element.Get(setting)).value_or(otherwise) : otherwise;
    };
    const auto colour = [&](const char* setting, const char* otherwise) {
        return Look.ColourOf(element.At, element.Get(setting, otherwise));
    };
    const std::string& kind = element.Kind;
    if (kind == "key" || kind == "tile" || (kind == "area" && element.Find("face"))) {
        Key(to, area, KeyLook_Of(element), element.At);
    } else if (kind == "turn") {
        Key(to, area, {.Face = "tray", .Icon = element.Get("icon")}, element.At);
    } else if (kind == "card") {
        to.Fill(area, colour("ground", "panel"), number("radius", Look.Size("radius")));
    } else if (kind == "field") {
        to.Fill(area, colour("ground", "night"), number("radius", 5));
        to.Frame(area, colour("frame", "line"), number("radius", 5));
    } else if (kind == "line") {
        const double thick = number("thick", 1);
        to.Line(area.X0, area.Y0 + thick / 2, area.X1 + 1, area.Y0 + thick / 2, colour("ink", "line"), thick);
    } else if (kind == "icon") {
        if (!Icon_Exists(element.Get("icon"))) Complain(element.At, "no icon is called " + element.Get("icon"));
        Icon_Draw(to.Pen(), area.X0, area.Y0, element.Get("icon"), area.Width(), colour("ink", "white"));
    } else if (kind == "text") {
        const Lettering lettering{Look.Font(element.Get("font", "caption")), number("size", Look.Size("caption"))};
        const char align = static_cast<char>(toupper(element.Get("align", "left")[0]));
        Caption(to, area, element.Get("text"), lettering, colour("ink", "white"), align, element.At);
    }
}
