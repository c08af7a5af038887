#include "gui/draw/Font.h"

#include "core/Trace.h"
#include "gui/draw/CharMap.h"
#include "gui/draw/FontSet.h"
#include "gui/draw/PixelOps.h"
#include "platform/FontFace.h"

#include <cmath>

namespace {

// The free faces that stand in for those asked for.
enum StandIn { CondensedBold, CondensedMedium, Regular, Medium, Bold, Mono, Signs, StandInCount };
constexpr struct {
    const char *Family, *Style;
} StandIns[StandInCount] = {{"Roboto Condensed", "Bold"}, {"Roboto Condensed", "Medium"},
                            {"Roboto", "Regular"},        {"Roboto", "Medium"},
                            {"Roboto", "Bold"},           {"Hack", "Regular"},
                            {"Material Icons", "Regular"}};

FontFace* OpenFace(StandIn wanted) {
    std::string found;
    const auto [family, style] = StandIns[wanted];
    auto face = FontFace::Open(family, style, found);
    if (found != family)
        Trace(TraceClass::Display, TraceLevel::Error, "Font", "no font %s, %s stands in",
              {family, std::string_view(found)});
    return face.release(); // kept as long as the program runs
}

FontFace* FaceOf(StandIn wanted) {
    static std::once_flag opened[StandInCount];
    static FontFace* faces[StandInCount];
    std::call_once(opened[wanted], [wanted] { faces[wanted] = OpenFace(wanted); });
    return faces[wanted];
}

struct Look {
    StandIn Type;
    double PixelsPerUnit; // so that a text takes as much room as in the face asked for
};

Look LookOf(Face face, int weight) {
    const bool bold = weight >= 700;
    switch (face) {
    case Face::Impact: return {CondensedBold, 1};
    case Face::ArialNarrow: return {bold ? CondensedBold : CondensedMedium, 1.05};
    case Face::Tahoma: return {Medium, 0.9};
    case Face::Haettenschweiler: return {CondensedBold, 0.9};
    case Face::AgencyFb: return {CondensedMedium, 1};
    case Face::LucidaConsole: return {Mono, 1};
    case Face::Wingdings: return {Signs, 0.9};
    case Face::Verdana: return {bold ? Bold : Regular, 0.95};
    default: return {bold ? Bold : Regular, 1};
    }
}

struct Cell {
    StandIn Type;
    int Pixels, Baseline, Height; // the baseline counts from the top of the line
};

// Together they put all columns of an order row on one baseline.
constexpr Cell FixedFonts[FontSpec::FixedCount] = {
    {CondensedBold, 20, 16, 21},   {CondensedBold, 22, 18, 24}, {CondensedBold, 22, 18, 24},
    {CondensedBold, 42, 35, 46},   {CondensedBold, 13, 10, 12}, {Medium, 18, 19, 28},
    {Signs, 18, 17, 21},           {Regular, 20, 17, 22},       {CondensedBold, 42, 35, 46},
    {Medium, 16, 14, 18},          {CondensedBold, 22, 18, 24}, {CondensedBold, 19, 16, 21},
    {Signs, 28, 26, 30},           {CondensedBold, 19, 16, 21}, {CondensedBold, 27, 22, 28},
    {Medium, 22, 18, 25},          {CondensedBold, 48, 40, 52}, {Mono, 14, 11, 15},
    {CondensedMedium, 13, 11, 14}, {CondensedBold, 14, 11, 15}, {CondensedMedium, 12, 10, 13},
    {CondensedMedium, 14, 11, 15}, {CondensedBold, 16, 13, 18}, {Medium, 22, 18, 25},
    {CondensedMedium, 13, 11, 14}};

// Greek and Russian texts are longer.
constexpr Cell National11{Regular, 14, 11, 15}, National23{CondensedMedium, 13, 11, 14};

Cell CellOf(const FontSpec& wanted) {
    if (wanted.Fixed < FontSpec::FixedCount) {
        const bool national = Fonts_CodePage() != WesternPage;
        if (national && wanted.Fixed == 11) return National11;
        if (national && wanted.Fixed == 23) return National23;
        return FixedFonts[wanted.Fixed];
    }
    const Look look = LookOf(wanted.Typeface, wanted.Weight);
    const double size = std::max(1.0, std::round(wanted.Size * look.PixelsPerUnit));
    const int pixels = static_cast<int>(size);
    if (look.Type == Signs) return {look.Type, pixels, pixels, pixels}; // they fill their square
    return {look.Type, pixels, static_cast<int>(std::lround(size * 0.83)), static_cast<int>(std::lround(size * 1.09))};
}

// The signs that the till writes as bytes of the face "Wingdings". The cross is small and stands in the middle.
struct Sign {
    uint8_t Byte;
    char32_t Icon;
    int Share = 18, Right = 0, Down = 0; // in 18ths of the size
};
constexpr Sign SignTable[] = {{0x22, 0xE14E}, {0x3B, 0xE870}, {0x6C, 0xE061}, {0xA8, 0xE835},          {0xAB, 0xE838},
                              {0xBB, 0xE8B5}, {0xFC, 0xE5CA}, {0xFE, 0xE834}, {0xFB, 0xE5CD, 14, 4, 2}};

const Sign* SignOf(char letter) {
    const auto sign = std::ranges::find(SignTable, static_cast<uint8_t>(letter), &Sign::Byte);
    return sign == std::end(SignTable) ? nullptr : sign;
}

void Blend(Surface& to, const Glyph& glyph, int left, int top, Colour ink, const Rect& window) {
    const int first = std::max(window.X0 - left, 0), last = std::min(window.X1 - left, glyph.Width - 1);
    for (int y = std::max(window.Y0 - top, 0); y <= std::min(window.Y1 - top, glyph.Height - 1); y++) {
        uint32_t* row = to.Row(top + y) + left;
        const uint8_t* cover = &glyph.Ink[static_cast<size_t>(y) * glyph.Width];
        for (int x = first; x <= last; x++)
            if (cover[x]) row[x] = Mixed(row[x], ink, cover[x]);
    }
}

} // namespace

Font::Font(FontSpec wanted) {
    const Cell cell = CellOf(wanted);
    Glyphs = FaceOf(cell.Type);
    Letters = cell.Type == Signs ? nullptr : CharMap(Fonts_CodePage()).data();
    Pixels = cell.Pixels;
    Baseline = cell.Baseline;
    LineHeight = cell.Height;
}

float Font::Advance(char letter) const {
    if (!Glyphs) return 0;
    if (!Letters) return static_cast<float>(Pixels);
    return Glyphs->Advance(Letters[static_cast<uint8_t>(letter)], Pixels);
}

int Font::Width(std::string_view text) const {
    float width = 0;
    for (const char letter : text) width += Advance(letter);
    return static_cast<int>(std::ceil(width));
}

size_t Font::Fit(std::string_view text, int width) const {
    float used = 0;
    for (size_t i = 0; i < text.size(); i++)
        if ((used += Advance(text[i])) > static_cast<float>(width)) return i;
    return text.size();
}

void Font::Draw(Surface& to, std::string_view text, Point at, Colour ink, Rect clip) const {
    if (!Glyphs || text.empty()) return;
    const Rect window = to.Visible(clip);
    float pen = static_cast<float>(at.X);
    for (const char letter : text) {
        const float whole = std::floor(pen);
        const int left = static_cast<int>(whole), quarter = static_cast<int>((pen - whole) * 4);
        const int line = at.Y + Baseline;
        if (Letters) {
            const Glyph& glyph = Glyphs->Get(Letters[static_cast<uint8_t>(letter)], Pixels, quarter);
            Blend(to, glyph, left + glyph.Left, line - glyph.Top, ink, window);
        } else if (const Sign* sign = SignOf(letter)) {
            const Glyph& glyph = Glyphs->Get(sign->Icon, Pixels * sign->Share / 18, 0);
            Blend(to, glyph, left + glyph.Left + Pixels * sign->Right / 18, line - glyph.Top + Pixels * sign->Down / 18,
                  ink, window);
        }
        pen += Advance(letter);
    }
    if (TextMap::Wanted) to.Texts.Add({at.X, at.Y, at.X + Width(text) - 1, at.Y + LineHeight - 1}, text);
}
