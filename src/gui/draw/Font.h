// Type on the screen. A text wants one of the fixed fonts (by number) or a face at a size; free faces stand in for
// the ones asked for by name.
#pragma once

#include "core/Types.h"
#include "gui/draw/Surface.h"

#include <string_view>

class FontFace;

// The numbers are those of the screen layouts.
enum class Face : uint8_t {
    None,
    Arial,
    ArialNarrow,
    Impact,
    Tahoma,
    Wingdings,
    Haettenschweiler,
    LucidaConsole,
    AgencyFb,
    Verdana
};

struct FontSpec {
    static constexpr int FixedCount = 25;

    constexpr FontSpec(int fixed) : Fixed(static_cast<uint8_t>(fixed)) {}
    constexpr FontSpec(Face face, int size, int weight = 400)
        : Typeface(face), Size(static_cast<uint8_t>(size)), Weight(static_cast<uint16_t>(weight)) {}

    uint8_t Fixed = FixedCount; // FixedCount: a face at a size
    Face Typeface = Face::None;
    uint8_t Size = 0;
    uint16_t Weight = 400;
    bool operator==(const FontSpec&) const = default;
};

// A font as it is drawn now, in the language of the till. Cheap to make and to copy; usable on any thread.
class Font {
public:
    Font(FontSpec);

    int Height() const { return LineHeight; }
    int BaselineAt() const { return Baseline; } // from the top of the line
    int Width(std::string_view text) const;
    size_t Fit(std::string_view text, int width) const; // how many characters have room

    // Every text on a surface is drawn here. The point is the upper left corner of the line; ink outside clip is cut.
    void Draw(Surface&, std::string_view text, Point at, Colour ink, Rect clip = WholeArea) const;

private:
    FontFace* Glyphs;
    const char16_t* Letters; // the character of each byte; null: the face holds signs
    int Pixels, Baseline, LineHeight;

    float Advance(char letter) const;
};
