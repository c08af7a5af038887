/*
 * Paints the elements of a page on a canvas, with colours, sizes and fonts from the theme. Paint
 * chooses by the kind of the element and draws simple shapes itself; keys go to Key and texts to
 * Caption. Key settles the theme's values, paints the face, and leaves icon and caption to
 * PaintStacked or PaintBeside. Captions pass through InAll, which tries them in each language with
 * Fit, but only the layout of the chosen language is drawn. The painter only refers to its theme
 * and captions, so both must outlive it.
 */
#include "Painter.h"

#include <algorithm>
#include <cmath>

// A caption as Fit has broken it, together with the letters it was measured in. Both are needed
// for drawing, since the size may be smaller than the one asked for.
struct Lines {
    std::vector<std::string> All = {};
    Lettering Letters = {};
};

constexpr double LinePitch = 1.17; // of the size of the letters

static double WidthOf(const std::vector<std::string>& lines, const Lettering& lettering) {
    double width = 0;
    for (const std::string& line : lines) width = std::max(width, Text_Width(line, lettering));
    return width;
}

// Reaches from the top of the first line's capitals to the last baseline; what hangs below that
// isn't counted. Three lines of size 20 add round(2 * 20 * 1.17) = 47 to the height of a capital.
// It needs at least one line, since 0 - 1 would wrap around.
static double HeightOf(size_t lines, const Lettering& lettering) {
    return Text_CapHeight(lettering) + std::round(static_cast<double>(lines - 1) * lettering.Size * LinePitch);
}

// Breaks at blanks and behind hyphens so that the longest line is as short as can be.
static std::vector<std::string> BreakInto(size_t count, const std::string& text, const Lettering& lettering) {
    // The unbroken text is the answer when there is no place to break, so the result can have
    // fewer lines than asked for.
    std::vector<std::string> best{text};
    if (count < 2) return best;
    // Tries each break as the end of the first line and lets the recursion find the best split of
    // what follows.
    for (size_t at = text.find_first_of(" -"); at != std::string::npos; at = text.find_first_of(" -", at + 1)) {
        auto lines = BreakInto(count - 1, text.substr(at + 1), lettering);
        // A blank is dropped at the break but a hyphen stays: "Take-away" gives "Take-" and
        // "away".
        lines.insert(lines.begin(), text.substr(0, at + (text[at] == '-')));
        // The first split replaces the unbroken text in any case. A later one must be truly
        // narrower, so the earliest wins a tie.
        if (best.size() == 1 || WidthOf(lines, lettering) < WidthOf(best, lettering)) best = lines;
    }
    return best;
}

// The wanted size in as few lines as will do, else a slightly smaller one.
static std::optional<Lines> Fit(const std::string& text, Lettering lettering, int least, double width, double height) {
    // The size is the outer loop, so three lines at the wanted size are preferred to one line of
    // smaller letters. From 20 down to 15, it tries 20 with one, two and three lines before it
    // turns to 19. Nothing comes back if even the least size is too large.
    for (; lettering.Size >= least; lettering.Size--) {
        for (size_t count = 1; count <= 3 && HeightOf(count, lettering) <= height; count++) {
            const auto lines = BreakInto(count, text, lettering);
            if (WidthOf(lines, lettering) <= width) return Lines{lines, lettering};
        }
    }
    return {};
}

static void DrawLines(Canvas& to, const Lines& lines, const Rect& area, double top, Colour ink, char align) {
    if (lines.All.empty()) return;
    double baseline = top + Text_CapHeight(lines.Letters);
    for (const std::string& line : lines.All) {
        const double room = area.Width() - Text_Width(line, lines.Letters);
        const double x = area.X0 + (align == 'C' ? room / 2 : align == 'R' ? room : 0);
        // Only the drawn position is rounded, while the sum keeps its fraction, so errors don't
        // add up: with size 20, baselines from 30 on are 30, 53.4 and 76.8 and are drawn at 30, 53
        // and 77.
        Text_Draw(to.Pen(), x, std::round(baseline), line, lines.Letters, ink);
        baseline += lines.Letters.Size * LinePitch;
    }
}

static Colour Darker(Colour colour) {
    Colour dark = 0;
    // Each channel is taken out, reduced to 65 percent and put back by itself, rounded down: 255
    // becomes 165.
    for (const int shift : {0, 8, 16}) dark |= (colour >> shift & 0xFF) * 65 / 100 << shift;
    return dark;
}

KeyLook KeyLook_Of(const Statement& from) {
    // A missing or unreadable number becomes 0, which Key takes as "use the theme's value".
    const auto number = [&](const char* setting) { return NumberIn(from.Get(setting, "0")).value_or(0); };
    return {.Face = from.Get("face", "key"),
            .Icon = from.Get("icon"),
            .Text = from.Get("text"),
            .Glyph = number("glyph"),
            .Size = number("size"),
            .Tile = from.Kind == "tile",
            .Beside = from.Find("beside") != nullptr};
}

// The face without its lip or bar: what icon and caption are centred in.
Rect Painter::Face(Canvas& to, const Rect& area, const KeyLook& key, const Origin& at) const {
    const bool selected = key.Face == "selected";
    const Colour ground = Look.ColourOf(at, selected ? "accent" : key.Face);
    const int radius = Look.Size(key.Tile ? "tile-radius" : "radius");
    const int lip = selected || key.Face == "tray" ? 0 : Look.Size(key.Tile ? "tile-lip" : "lip");
    Rect face{area.X0, area.Y0, area.X1, area.Y1 - lip};
    // The darker shape covers the whole area and the face is then painted over it, so that only
    // the lip stays visible at the bottom.
    if (lip) to.Fill(area, Darker(ground), radius);
    to.Fill(face, ground, radius);
    if (selected && area.Height() > 40) {
        to.Fill({area.X0 + 10, area.Y1 - 7, area.X1 - 10, area.Y1 - 4}, Look.ColourOf(at, "white"), 2);
        // Keeps icon and caption clear of the bar: with Y1 at 99 the bar covers 92 to 95 and the
        // face ends at 91. Lower keys get no bar and keep their full face.
        face.Y1 -= 8;
    }
    return face;
}

// Lays a caption out in every language, complains where that fails, and gives what was found for the chosen one.
template<class F> auto Painter::InAll(const std::string& english, const Origin& at, F layOut) const {
    // Stays empty if the caption doesn't fit in the chosen language; the callers then draw neither
    // caption nor icon.
    decltype(layOut(english)) chosen;
    for (const std::string& language : Words.Languages()) {
        const std::string& text = Words.In(language, english, at);
        const auto found = layOut(text);
        if (!found) Complain(at, "\"" + text + "\" (" + language + ") doesn't fit");
        if (language == Words.Chosen()) chosen = found;
    }
    return chosen;
}

// What a key's look comes to with the theme's values in place of those that it doesn't name.
struct Painter::KeyParts {
    Rect Face;
    Colour Ink;
    Lettering Letters;
    int Least, Glyph; // the smallest letters; 0: no icon
};

void Painter::Key(Canvas& to, const Rect& area, const KeyLook& key, const Origin& at) const {
    const bool isEmpty = key.Face == "tray", isLight = key.Face == "paper" || key.Face == "warn";
    const std::string ink = key.Text.empty() ? "line" : key.Ink;
    const std::string kind = !key.Font.empty() ? key.Font : key.Face == "digit" ? "digit" : "caption";
    const char* const usualGlyph = key.Tile ? "tile-glyph" : key.Text.empty() ? "glyph" : "glyph-above";
    const std::string onGround = isLight ? "inkt" : "white";
    const int glyph = key.Glyph ? key.Glyph : Look.Size(usualGlyph);
    // Setting Face already paints the ground, so it has to happen before the icon and the caption
    // are drawn. A key with its own size lets its letters shrink to three quarters of it, 30 to
    // 22; otherwise the theme sets the limit.
    const KeyParts parts{
        .Face = Face(to, area, key, at),
        .Ink = Look.ColourOf(at, isEmpty ? ink : onGround),
        .Letters = {Look.Font(kind), key.Size ? key.Size : Look.Size(key.Tile ? "tile-caption" : kind)},
        .Least = key.Size ? key.Size * 3 / 4 : Look.Size(kind + "-least"),
        .Glyph = key.Icon.empty() ? 0 : glyph};
    if (parts.Glyph && !Icon_Exists(key.Icon)) return Complain(at, "no icon is called " + key.Icon);
    if (key.Beside) return PaintBeside(to, parts, key, at);
    PaintStacked(to, parts, key, at);
}

// The icon above the caption, both in the middle of the face
void Painter::PaintStacked(Canvas& to, const KeyParts& parts, const KeyLook& key, const Origin& at) const {
    struct Content {
        int Glyph, Gap;
        Lines Caption = {};
    };
    const Rect& face = parts.Face;
    // What a key without a caption shows: the icon alone, with no gap.
    std::optional<Content> content{{parts.Glyph, 0}};
    if (!key.Text.empty()) {
        content = InAll(key.Text, at, [&](const std::string& text) -> std::optional<Content> {
            const double width = face.Width() - 6;
            constexpr int high = 80;
            // A low face gets a narrower gap. With a height of 70, an icon of 36 and letters of
            // 16, the gap is 4 and 70 - 36 - 4 - 6 = 24 pixels are left for the caption.
            const int gap = parts.Glyph ? parts.Letters.Size / (face.Height() < high ? 4 : 2) : 0;
            const double room = face.Height() - parts.Glyph - gap - 6;
            if (auto lines = Fit(text, parts.Letters, parts.Least, width, room)) return {{parts.Glyph, gap, *lines}};
            // A long caption leaves less room for the icon.
            const int small = parts.Glyph ? Look.Size("glyph-least") : 0, smallGap = parts.Glyph ? 4 : 0;
            // Each margin goes through all sizes of letters again. Without an icon the first round
            // has the same room as the try above, so only the margin of 1 can still help.
            for (const int margin : {6, 1}) { // letters at the edge only where smaller ones don't help
                const double left = face.Height() - small - smallGap - margin;
                if (auto lines = Fit(text, parts.Letters, parts.Least, width, left)) return {{small, smallGap, *lines}};
            }
            return {};
        });
    }
    if (!content) return;
    const auto& [glyph, gap, caption] = *content;
    // HeightOf mustn't be asked about no lines, which is what a key with only an icon has.
    const double textHeight = caption.All.empty() ? 0 : HeightOf(caption.All.size(), caption.Letters);
    // Icon, gap and caption are centred as one block, so a caption of more lines pushes the icon
    // up.
    const double top = face.Y0 + (face.Height() - glyph - gap - textHeight) / 2;
    if (glyph)
        Icon_Draw(to.Pen(), std::round(face.X0 + (face.Width() - glyph) / 2.0), std::round(top), key.Icon, glyph,
                  parts.Ink);
    DrawLines(to, caption, face, top + glyph + gap, parts.Ink, 'C');
}

void Painter::PaintBeside(Canvas& to, const KeyParts& parts, const KeyLook& key, const Origin& at) const {
    const Rect& face = parts.Face;
    const int glyph = parts.Glyph, gap = glyph / 3;
    // Unlike in the stacked layout, the icon keeps its size here and only the caption gives way.
    const auto lines = InAll(key.Text, at, [&](const std::string& text) {
        return Fit(text, parts.Letters, parts.Least, face.Width() - glyph - gap - 6, face.Height() - 6);
    });
    if (!lines) return;
    // Centres icon and caption together: on a face 120 wide from 0, with an icon of 24, a gap of 8
    // and a text of 60, the icon starts at 14 and the text at 46, which leaves 14 on the right.
    const double left = face.X0 + (face.Width() - glyph - gap - WidthOf(lines->All, lines->Letters)) / 2;
    Icon_Draw(to.Pen(), std::round(left), face.Y0 + (face.Height() - glyph) / 2, key.Icon, glyph, parts.Ink);
    const Rect rest{static_cast<int>(left) + glyph + gap, face.Y0, face.X1, face.Y1};
    DrawLines(to, *lines, rest, face.Y0 + (face.Height() - HeightOf(lines->All.size(), lines->Letters)) / 2, parts.Ink,
              'L');
}

void Painter::Caption(Canvas& to, const Rect& area, const std::string& english, Lettering lettering, Colour ink,
                      char align, const Origin& at) const {
    const auto lines = InAll(english, at, [&](const std::string& text) {
        // The letters may shrink to three quarters of the wanted size, 20 to 15 for example,
        // before the text counts as too long.
        return Fit(text, lettering, lettering.Size * 3 / 4, area.Width(), area.Height());
    });
    if (!lines) return;
    const double free = area.Height() - HeightOf(lines->All.size(), lines->Letters);
    DrawLines(to, *lines, area, area.Y0 + free / 2, ink, align);
}

void Painter::Paint(Canvas& to, const Element& element) const {
    const Rect& area = element.Place;
    const auto number = [&](const char* setting, int otherwise) {
        // An unreadable number is treated like a missing one.
        return element.Find(setting) ? NumberIn(element.Get(setting)).value_or(otherwise) : otherwise;
    };
    const auto colour = [&](const char* setting, const char* otherwise) {
        return Look.ColourOf(element.At, element.Get(setting, otherwise));
    };
    const std::string& kind = element.Kind;
    // An area is painted only if it has a face; without one it just marks a place on the page.
    if (kind == "key" || kind == "tile" || (kind == "area" && element.Find("face"))) {
        Key(to, area, KeyLook_Of(element), element.At);
    } else if (kind == "letter") {
        Key(to, area, {.Face = element.Get("face", "digit"), .Text = element.Get("text"), .Font = "digit", .Size = 30},
            element.At);
    } else if (kind == "turn") {
        Key(to, area, {.Face = "tray", .Icon = element.Get("icon"), .Text = element.Get("text"), .Ink = "dim"},
            element.At);
    } else if (kind == "card") {
        to.Fill(area, colour("ground", "panel"), number("radius", Look.Size("radius")));
    } else if (kind == "field") {
        to.Fill(area, colour("ground", "night"), number("radius", 5));
        to.Frame(area, colour("frame", "line"), number("radius", 5));
    } else if (kind == "line") {
        const double thick = number("thick", 1);
        // Adding half the thickness makes the stroke begin at Y0: a line of 1 at 10 has its middle
        // at 10.5 and fills row 10. X1 is still part of the area, hence the 1 added to it.
        to.Line(area.X0, area.Y0 + thick / 2, area.X1 + 1, area.Y0 + thick / 2, colour("ink", "line"), thick);
    } else if (kind == "icon") {
        if (!Icon_Exists(element.Get("icon"))) Complain(element.At, "no icon is called " + element.Get("icon"));
        // The width alone sets the size of the icon; the height of the area isn't used.
        Icon_Draw(to.Pen(), area.X0, area.Y0, element.Get("icon"), area.Width(), colour("ink", "white"));
    } else if (kind == "text") {
        const Lettering lettering{Look.Font(element.Get("font", "caption")), number("size", Look.Size("caption"))};
        // Only the first letter counts, so "right" becomes 'R'. DrawLines puts everything but 'C'
        // and 'R' at the left.
        const char align = static_cast<char>(toupper(element.Get("align", "left")[0]));
        Caption(to, area, element.Get("text"), lettering, colour("ink", "white"), align, element.At);
    }
}
