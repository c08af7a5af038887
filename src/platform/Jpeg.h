// JPEG pictures, 0x00RRGGBB pixels row by row from the top.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

struct JpegPicture {
    int Width = 0, Height = 0;
    std::vector<uint32_t> Pixels; // empty: the file is damaged or larger than allowed; why says so
};

JpegPicture Jpeg_Read(std::span<const uint8_t> file, int64_t mostPixels, std::string& why);

// stride: pixels from one row to the next. Quality 1 to 100.
std::vector<uint8_t> Jpeg_Write(std::span<const uint32_t> pixels, int stride, int width, int height, int quality);
