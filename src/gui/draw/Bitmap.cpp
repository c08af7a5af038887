#include "gui/draw/Bitmap.h"

#include "core/Trace.h"
#include "core/file/File.h"
#include "gui/draw/BitmapFile.h"
#include "gui/draw/PixelOps.h"

#include <cstring>

namespace {

constexpr uint32_t SeeThrough = 0xFF000000;
constexpr int MaskedAbove = 230; // white, also after a lossy format has been at it

void MakeSeeThrough(Raster& picture, Colour key) {
    for (uint32_t& pixel : picture.Pixels)
        if (pixel == key) pixel |= SeeThrough;
}

// The left half is the picture, the right one its mask.
Raster ApplyMask(const Raster& both) {
    Raster picture{both.Width / 2, both.Height, {}};
    picture.Pixels.reserve(static_cast<size_t>(picture.Width) * picture.Height);
    for (int y = 0; y < both.Height; y++) {
        const uint32_t* row = &both.Pixels[static_cast<size_t>(y) * both.Width];
        for (int x = 0; x < picture.Width; x++)
            picture.Pixels.push_back(Blue(row[picture.Width + x]) > MaskedAbove ? SeeThrough | 0xFFFFFF : row[x]);
    }
    return picture;
}

} // namespace

std::shared_ptr<const Bitmap> Bitmap::Load(const Path& path, PictureKey key) {
    const auto file = File_Read(path);
    if (!file) return nullptr;
    std::string why;
    auto picture = Read(*file, key, why);
    if (!picture)
        Trace(TraceClass::Display, TraceLevel::Error, "Bitmap::Load", "%s: %s", {path, std::string_view(why)});
    return picture;
}

std::shared_ptr<const Bitmap> Bitmap::Read(Bytes file, PictureKey key, std::string& why) {
    auto picture = PictureFile_Decode(file, why);
    if (!picture) return nullptr;
    const bool byColour = key == PictureKey::Corner || key == PictureKey::White;
    if (byColour && PictureFile_Type(file) == PictureFile::Jpeg) {
        why = "a JPEG has no see-through colour";
        return nullptr;
    }
    if (key == PictureKey::MaskHalf && picture->Width % 2) {
        why = "picture and mask differ in width";
        return nullptr;
    }
    if (byColour) MakeSeeThrough(*picture, key == PictureKey::White ? 0xFFFFFF : picture->Pixels[0]);
    if (key == PictureKey::MaskHalf) *picture = ApplyMask(*picture);

    auto made = std::make_shared<Bitmap>();
    made->Columns = picture->Width;
    made->Rows = picture->Height;
    made->Keyed = key != PictureKey::None;
    made->Pixels = std::move(picture->Pixels);
    if (made->Keyed) made->FindRuns();
    return made;
}

void Bitmap::Draw(Surface& to, Point at, Rect from) const {
    from = ClampArea(from, Columns, Rows);
    if (!CutToFit(from, at, to)) return;
    for (int y = 0; y < from.Height(); y++) {
        const uint32_t* source = &Pixels[static_cast<size_t>(from.Y0 + y) * Columns + from.X0];
        uint32_t* target = to.Row(at.Y + y) + at.X;
        if (Keyed)
            std::transform(source, source + from.Width(), target, [](uint32_t p) { return p & 0xFFFFFF; });
        else
            memcpy(target, source, static_cast<size_t>(from.Width()) * sizeof(uint32_t));
    }
    to.Texts.Cover({at.X, at.Y, at.X + from.Width() - 1, at.Y + from.Height() - 1});
}

void Bitmap::FindRuns() {
    for (int y = 0; y < Rows; y++) {
        const uint32_t *row = &Pixels[static_cast<size_t>(y) * Columns], *end = row + Columns;
        const auto isOpaque = [](uint32_t pixel) { return !(pixel & SeeThrough); };
        for (const uint32_t* from = std::find_if(row, end, isOpaque); from != end;) {
            const uint32_t* to = std::find_if_not(from, end, isOpaque);
            Runs.push_back({static_cast<int>(from - row), static_cast<int>(to - row) - 1});
            from = std::find_if(to, end, isOpaque);
        }
        RowEnds.push_back(static_cast<uint32_t>(Runs.size()));
    }
}

void Bitmap::DrawTransparent(Surface& to, Point at, Rect from) const {
    if (!Keyed) return Draw(to, at, from);
    from = ClampArea(from, Columns, Rows);
    if (!CutToFit(from, at, to)) return;
    for (int y = from.Y0; y <= from.Y1; y++) {
        const uint32_t* source = &Pixels[static_cast<size_t>(y) * Columns];
        uint32_t* target = to.Row(at.Y + y - from.Y0) + at.X - from.X0;
        for (uint32_t i = y ? RowEnds[y - 1] : 0; i < RowEnds[y]; i++) {
            const int first = std::max(Runs[i].First, from.X0), last = std::min(Runs[i].Last, from.X1);
            if (first <= last) memcpy(target + first, source + first, static_cast<size_t>(last - first + 1) * 4);
        }
    }
    if (!TextMap::Wanted) return;
    to.Texts.Drop([&](Point p) {
        const Point mine{p.X - at.X + from.X0, p.Y - at.Y + from.Y0};
        return from.Holds(mine) && !(Pixels[static_cast<size_t>(mine.Y) * Columns + mine.X] & SeeThrough);
    });
}
