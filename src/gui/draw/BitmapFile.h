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

constexpr int64_t MostPixels = 50'000'000; // twice a camera's photo

enum class PictureFile { Unknown, Bmp, Jpeg };
PictureFile PictureFile_Type(Bytes file);
std::optional<Raster> PictureFile_Decode(Bytes file, std::string& why);
