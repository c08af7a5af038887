#include "gui/draw/PictureWriter.h"

#include "core/file/File.h"
#include "gui/draw/BitmapFile.h"
#include "gui/draw/PixelOps.h"
#include "gui/draw/Quantiser.h"
#include "platform/Jpeg.h"

#include <allheaders.h>
#include <cstring>

namespace {

struct PixFree {
    void operator()(PIX* pix) const { pixDestroy(&pix); }
};
using Pix = std::unique_ptr<PIX, PixFree>;

Pix ToPix(const Surface& picture) {
    setMsgSeverity(L_SEVERITY_NONE); // it would tell the console of its every choice
    Pix pix(pixCreate(picture.Width(), picture.Height(), 32));
    std::ranges::transform(picture.Pixels(), pixGetData(pix.get()), [](uint32_t pixel) { return pixel << 8; });
    return pix;
}

// writeRow(y, to) puts one row of the file together.
template<class F> Buffer MakeBmp(const Surface& picture, int bits, std::span<const Colour> palette, F writeRow) {
    const size_t stride = (static_cast<size_t>(picture.Width()) * bits + 31) / 32 * 4;
    BmpHeader header;
    header.DataAt = static_cast<uint32_t>(sizeof(header) + palette.size_bytes());
    header.FileSize = static_cast<uint32_t>(header.DataAt + stride * picture.Height());
    header.Width = picture.Width();
    header.Height = -picture.Height();
    header.Bits = static_cast<uint16_t>(bits);
    header.Colours = bits == 8 ? static_cast<uint32_t>(palette.size()) : 0;
    Buffer file(header.FileSize);
    memcpy(file.data(), &header, sizeof(header));
    if (!palette.empty()) memcpy(&file[sizeof(header)], palette.data(), palette.size_bytes());
    for (int y = 0; y < picture.Height(); y++) writeRow(y, &file[header.DataAt + stride * y]);
    return file;
}

Buffer MakeBmp24(const Surface& picture) {
    return MakeBmp(picture, 24, {}, [&](int y, uint8_t* to) {
        for (int x = 0; x < picture.Width(); x++) memcpy(to + x * 3, picture.Row(y) + x, 3);
    });
}

Buffer MakeBmp8(const Surface& picture) {
    const Pix few(pixMedianCutQuant(ToPix(picture).get(), 0));
    PIXCMAP* map = few ? pixGetColormap(few.get()) : nullptr;
    if (!map || pixGetDepth(few.get()) != 8) return {};
    std::vector<Colour> palette;
    for (int i = 0, red, green, blue; i < pixcmapGetCount(map); i++) {
        pixcmapGetColor(map, i, &red, &green, &blue);
        palette.push_back(Rgb(red, green, blue));
    }
    return MakeBmp(picture, 8, palette, [&](int y, uint8_t* to) {
        l_uint32* line = pixGetData(few.get()) + static_cast<ptrdiff_t>(y) * pixGetWpl(few.get());
        for (int x = 0; x < picture.Width(); x++) to[x] = static_cast<uint8_t>(GET_DATA_BYTE(line, x));
    });
}

// A count and as many colours; a file with more than the most counts as one with the most.
std::vector<Colour> ReadPalette(const Path& path) {
    uint32_t count = 0;
    const auto file = File_Read(path);
    if (!file || file->size() < sizeof(count)) return {};
    memcpy(&count, file->data(), sizeof(count));
    std::vector<Colour> palette(std::min<size_t>(count, MostColours));
    if (file->size() < sizeof(count) + palette.size() * sizeof(Colour)) return {};
    memcpy(palette.data(), file->data() + sizeof(count), palette.size() * sizeof(Colour));
    return palette;
}

Buffer MakeBmp8(const Surface& picture, const Path& paletteFile) {
    std::vector<Colour> palette = ReadPalette(paletteFile);
    if (palette.empty()) palette = Palette_Build(picture.Pixels());
    PaletteMatcher match(palette);
    return MakeBmp(picture, 8, palette, [&](int y, uint8_t* to) {
        for (int x = 0; x < picture.Width(); x++) to[x] = match.Nearest(picture.Row(y)[x]);
    });
}

Buffer MakeBmp1(const Surface& picture) {
    constexpr Colour whiteAndBlack[] = {0xFFFFFF, 0};
    constexpr int clip = 10; // levels this near to black or white are not dithered
    const Pix grey(pixConvertTo8(ToPix(picture).get(), 0));
    const Pix dots(pixDitherToBinarySpec(grey.get(), clip, clip));
    if (!dots) return {};
    return MakeBmp(picture, 1, whiteAndBlack, [&](int y, uint8_t* to) {
        l_uint32* line = pixGetData(dots.get()) + static_cast<ptrdiff_t>(y) * pixGetWpl(dots.get());
        for (int i = 0; i < (picture.Width() + 7) / 8; i++) to[i] = static_cast<uint8_t>(GET_DATA_BYTE(line, i));
    });
}

Buffer MakeGif(const Surface& picture) {
    l_uint8* data = nullptr;
    size_t size = 0;
    const Pix few(pixMedianCutQuant(ToPix(picture).get(), 0));
    if (!few || pixWriteMem(&data, &size, few.get(), IFF_GIF) != 0) return {};
    Buffer file(data, data + size);
    lept_free(data);
    return file;
}

Buffer MakeJpeg(const Surface& picture, int quality) {
    return Jpeg_Write(picture.Pixels(), picture.Width(), picture.Width(), picture.Height(),
                      quality < 1 || quality > 100 ? 100 : quality);
}

Buffer MakeFile(const Surface& picture, PictureFormat format, int quality, const Path* palette) {
    switch (format) {
    case PictureFormat::Bmp8: return palette ? MakeBmp8(picture, *palette) : MakeBmp8(picture);
    case PictureFormat::Bmp24: return MakeBmp24(picture);
    case PictureFormat::Jpeg: return MakeJpeg(picture, quality);
    case PictureFormat::Gif: return MakeGif(picture);
    case PictureFormat::Bmp1: return MakeBmp1(picture);
    }
    return {};
}

} // namespace

bool SavePicture(const Surface& from, Rect area, const Path& path, PictureFormat format, int quality,
                 const Path* palette) {
    area = from.Clamp(area);
    Surface picture(area.Width(), area.Height());
    from.Blit(picture, area, {0, 0});
    const Buffer file = MakeFile(picture, format, quality, palette);
    return !file.empty() && File_Replace(path, file);
}

bool Display_DrawImageFit(const Path& path, int width, int height, const CImage& image, Colour ground) {
    if (!image || width <= 0 || height <= 0) return false;
    Surface box(width, height), picture(image.Width(), image.Height());
    image->Draw(picture, {0, 0});
    if (ground != NoColour) box.Fill(WholeArea, ground);
    if (image.Width() <= width && image.Height() <= height) {
        picture.Blit(box, WholeArea, {(width - image.Width()) / 2, 0});
    } else {
        const double scale = std::min(double(width) / image.Width(), double(height) / image.Height());
        const int wide = std::max(int(image.Width() * scale), 1), high = std::max(int(image.Height() * scale), 1);
        const Point at{(width - wide) / 2, (height - high) / 2};
        picture.Stretch(box, WholeArea, {at.X, at.Y, at.X + wide - 1, at.Y + high - 1});
    }
    return SavePicture(box, WholeArea, path, PictureFormat::Jpeg);
}
