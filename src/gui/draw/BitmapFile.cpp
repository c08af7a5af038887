#include "gui/draw/BitmapFile.h"

#include "gui/draw/PixelOps.h"
#include "platform/Jpeg.h"

#include <cstring>

namespace {

using Palette = std::array<uint32_t, 256>;

// One row of the file as pixels.
void ConvertRow(const uint8_t* from, uint32_t* to, int width, int bits, const Palette& palette) {
    int x = 0;
    // Nearly all pictures are of this kind. A pixel is read as a whole word, which the last one of a row hasn't.
    for (const uint8_t* p = from; bits == 24 && x < width - 1; x++, p += 3) {
        uint32_t word;
        memcpy(&word, p, sizeof word);
        to[x] = word & 0xFFFFFF;
    }
    for (; x < width; x++) {
        const uint8_t* p = from + static_cast<size_t>(x) * bits / 8;
        if (bits == 8) {
            to[x] = palette[*p];
        } else if (bits == 16) {
            const int word = p[0] | p[1] << 8;
            to[x] = Rgb((word >> 10 & 31) * 255 / 31, (word >> 5 & 31) * 255 / 31, (word & 31) * 255 / 31);
        } else {
            to[x] = Rgb(p[2], p[1], p[0]);
        }
    }
}

const char* Objection(const BmpHeader& header) {
    if (header.Compression != 0) return "a compressed BMP";
    if (header.Bits != 8 && header.Bits != 16 && header.Bits != 24 && header.Bits != 32) return "colours of this depth";
    if ((header.Bits == 8 && header.Colours > 256) || (header.Bits == 16 && header.Colours))
        return "more colours than allowed";
    if (header.Width <= 0 || header.Height == 0) return "no size";
    if (std::abs(static_cast<int64_t>(header.Height)) * header.Width > MostPixels) return "too large";
    return nullptr;
}

std::optional<Raster> DecodeBmp(Bytes file, std::string& why) {
    BmpHeader header;
    if (file.size() < sizeof(header)) {
        why = "cut off";
        return {};
    }
    memcpy(&header, file.data(), sizeof(header));
    if (const char* objection = Objection(header)) {
        why = objection;
        return {};
    }
    const size_t colours = header.Bits > 8 ? 0 : header.Colours ? header.Colours : 256;
    const size_t stride = (static_cast<size_t>(header.Width) * header.Bits / 8 + 3) / 4 * 4;
    Raster picture{header.Width, std::abs(header.Height), {}};
    Bytes rest = file.subspan(sizeof(header));
    if (rest.size() < colours * 4 + stride * picture.Height) {
        why = "cut off";
        return {};
    }
    Palette palette{};
    for (size_t i = 0; i < colours; i++) palette[i] = Rgb(rest[i * 4 + 2], rest[i * 4 + 1], rest[i * 4]);
    rest = rest.subspan(colours * 4);
    picture.Pixels.resize(static_cast<size_t>(picture.Width) * picture.Height);
    for (int y = 0; y < picture.Height; y++) {
        const int row = header.Height < 0 ? y : picture.Height - 1 - y;
        ConvertRow(&rest[stride * row], &picture.Pixels[static_cast<size_t>(y) * picture.Width], picture.Width,
                   header.Bits, palette);
    }
    return picture;
}

std::optional<Raster> DecodeJpeg(Bytes file, std::string& why) {
    JpegPicture picture = Jpeg_Read(file, MostPixels, why);
    if (picture.Pixels.empty()) return {};
    return Raster{picture.Width, picture.Height, std::move(picture.Pixels)};
}

} // namespace

PictureFile PictureFile_Type(Bytes file) {
    if (file.size() < 2) return PictureFile::Unknown;
    if (file[0] == 'B' && file[1] == 'M') return PictureFile::Bmp;
    return file[0] == 0xFF && file[1] == 0xD8 ? PictureFile::Jpeg : PictureFile::Unknown;
}

std::optional<Raster> PictureFile_Decode(Bytes file, std::string& why) {
    switch (PictureFile_Type(file)) {
    case PictureFile::Bmp: return DecodeBmp(file, why);
    case PictureFile::Jpeg: return DecodeJpeg(file, why);
    default: why = "neither BMP nor JPEG"; return {};
    }
}
