// A typeface of the machine: finds it and renders its glyphs, each once. Usable on any thread.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

struct Glyph {
    int Left = 0, Top = 0; // upper left corner of the ink, from the pen on the baseline; Top counts upward
    int Width = 0, Height = 0;
    std::vector<uint8_t> Ink; // how much of each pixel is covered, 0 to 255
};

class FontFace {
public:
    // The face, or the nearest one that this machine has: found names its family. Null: it has none at all.
    static std::unique_ptr<FontFace> Open(const char* family, const char* style, std::string& found);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    // quarter: by how many quarters of a pixel the pen stands right of the whole one. The glyph stays where it is.
    const Glyph& Get(char32_t letter, int pixels, int quarter);
    float Advance(char32_t letter, int pixels);

private:
    explicit FontFace(void* face) : Face(face) {}
    bool Load(char32_t letter, int pixels);

    std::mutex Guard;
    void* Face; // of FreeType
    std::unordered_map<uint64_t, Glyph> Glyphs;
    std::unordered_map<uint64_t, float> Advances;
};
