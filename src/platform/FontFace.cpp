/*
 * Finds a typeface through fontconfig and renders it with FreeType, keeping what it has made. Open
 * turns the wanted names into a file; Advance and Get look in their maps first and call Load only
 * for a new entry. FreeType keeps one current size and one glyph slot per face, so Guard is held
 * from Load until the result is copied out.
 */
#include "platform/FontFace.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace {

FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// FreeType opens and closes the faces of one library on one thread at a time.
std::mutex LibraryGuard;

struct FontFile {
    std::string Family, Path;
    int Index = 0;
};

FontFile FindFile(const char* family, const char* style) {
    FcPattern* wanted = FcPatternCreate();
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
    FcPatternAddString(wanted, FC_STYLE, reinterpret_cast<const FcChar8*>(style));
    // Both substitutions must come before the match: they add the configured aliases and the
    // defaults that FcFontMatch counts on.
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FontFile file;
    FcChar8* text = nullptr;
    // The text belongs to the pattern, so it is copied before the pattern is destroyed.
    if (found && FcPatternGetString(found, FC_FAMILY, 0, &text) == FcResultMatch)
        file.Family = reinterpret_cast<const char*>(text);
    if (found && FcPatternGetString(found, FC_FILE, 0, &text) == FcResultMatch)
        file.Path = reinterpret_cast<const char*>(text);
    if (found) FcPatternGetInteger(found, FC_INDEX, 0, &file.Index);
    if (found) FcPatternDestroy(found);
    FcPatternDestroy(wanted);
    return file;
}

// A code point fits in 21 bits, so the quarter starts at bit 24 and the size at bit 32: letter
// 0x41 at 20 pixels and quarter 2 gives 0x1402000041.
uint64_t CacheKey(char32_t letter, int pixels, int quarter) {
    return static_cast<uint64_t>(pixels) << 32 | static_cast<uint64_t>(quarter) << 24 | letter;
}

FT_Face Of(void* face) { return static_cast<FT_Face>(face); }

} // namespace

std::unique_ptr<FontFace> FontFace::Open(const char* family, const char* style, std::string& found) {
    const std::lock_guard held(LibraryGuard);
    const FontFile file = FindFile(family, style);
    found = file.Family;
    FT_Face face = nullptr;
    if (FT_New_Face(Library(), file.Path.c_str(), file.Index, &face) != 0) return nullptr;
    return std::unique_ptr<FontFace>(new FontFace(face));
}

FontFace::~FontFace() {
    const std::lock_guard held(LibraryGuard);
    FT_Done_Face(Of(Face));
}

bool FontFace::Load(char32_t letter, int pixels) {
    FT_Set_Pixel_Sizes(Of(Face), 0, static_cast<FT_UInt>(pixels));
    // Unhinted, or letters would stand on whole pixels and lines run too long.
    return FT_Load_Char(Of(Face), letter, FT_LOAD_NO_HINTING) == 0;
}

float FontFace::Advance(char32_t letter, int pixels) {
    const std::lock_guard held(Guard);
    const auto [place, isNew] = Advances.try_emplace(CacheKey(letter, pixels, 0));
    // This advance comes in 65536ths of a pixel: 655360 is 10 pixels. After a failed load 0 is
    // kept and not tried again.
    if (isNew && Load(letter, pixels)) place->second = static_cast<float>(Of(Face)->glyph->linearHoriAdvance) / 65536;
    return place->second;
}

const Glyph& FontFace::Get(char32_t letter, int pixels, int quarter) {
    const std::lock_guard held(Guard);
    // No entry is erased and an unordered_map does not move its elements, so the reference stays
    // good while the face lives.
    const auto [place, isNew] = Glyphs.try_emplace(CacheKey(letter, pixels, quarter));
    Glyph& glyph = place->second;
    if (!isNew || !Load(letter, pixels)) return glyph;
    const FT_GlyphSlot slot = Of(Face)->glyph;
    // Outlines count in 64ths of a pixel: quarter 3 moves by 48, which is 0.75 pixel.
    if (slot->format == FT_GLYPH_FORMAT_OUTLINE) FT_Outline_Translate(&slot->outline, quarter * 16, 0);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return glyph;
    const FT_Bitmap& image = slot->bitmap;
    glyph = {slot->bitmap_left, slot->bitmap_top, static_cast<int>(image.width), static_cast<int>(image.rows), {}};
    for (int y = 0; y < glyph.Height; y++) {
        // Rows may be padded, so pitch and not Width leads to the next one.
        const uint8_t* row = image.buffer + static_cast<ptrdiff_t>(y) * image.pitch;
        glyph.Ink.insert(glyph.Ink.end(), row, row + glyph.Width);
    }
    return glyph;
}
