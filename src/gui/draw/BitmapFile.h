// Picture files as pixels. Files come from outside: nothing in them is trusted.
#pragma once

#include "core/Types.h"

#include <optional>
#include <string>
#include <vector>

struct Raster {
    int Width = 0, Height = 0;
    std::vector<uint32_t> Pixels; // 0x00RRGGBB, row by row from the top
};

// What a BMP begins with. The colours follow, then the pixels: rows of whole 4 bytes.
struct [[gnu::packed]] BmpHeader {
    char Type[2] = {'B', 'M'};
    uint32_t FileSize = 0, Reserved = 0;
    uint32_t DataAt = 0; // not read: the pixels follow the colours
    uint32_t HeaderSize = 40;
    int32_t Width = 0, Height = 0; // a height below 0: rows from the top
    uint16_t Planes = 1, Bits = 0;
    uint32_t Compression = 0, ImageSize = 0;
    int32_t ResolutionX = 0, ResolutionY = 0;
    uint32_t Colours = 0, Important = 0;
};
static_assert(sizeof(BmpHeader) == 54 && alignof(BmpHeader) == 1);

constexpr int64_t MostPixels = 50'000'000; // twice a camera's photo

enum class PictureFile { Unknown, Bmp, Jpeg };
PictureFile PictureFile_Type(Bytes file);
std::optional<Raster> PictureFile_Decode(Bytes file, std::string& why);
