// A loaded picture. It never changes, so any number of widgets and the picture cache share one.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"
#include "gui/draw/Surface.h"

#include <memory>

// What of a picture is see-through.
enum class PictureKey : uint8_t {
    None,
    Corner, // the colour of its upper left pixel
    White,
    MaskHalf, // the right half of the file is the mask: white is see-through
};

class Bitmap {
public:
    // BMP or JPEG, told apart by the content. Null: not there or damaged; the trace says why.
    static std::shared_ptr<const Bitmap> Load(const Path&, PictureKey = PictureKey::None);
    static std::shared_ptr<const Bitmap> Read(Bytes file, PictureKey, std::string& why);

    int Width() const { return Columns; }
    int Height() const { return Rows; }
    size_t MemorySize() const { return Pixels.size() * sizeof(uint32_t); }
    bool IsKeyed() const { return Keyed; }
    bool IsSeeThrough(Point at) const {
        const bool isInside = at.X >= 0 && at.Y >= 0 && at.X < Columns && at.Y < Rows;
        return !isInside || Pixels[static_cast<size_t>(at.Y) * Columns + at.X] >> 24;
    }

    // from: the part of the picture; what does not fit on the surface is left out.
    void Draw(Surface&, Point at, Rect from = WholeArea) const;
    void DrawTransparent(Surface&, Point at, Rect from = WholeArea) const;

private:
    int Columns = 0, Rows = 0;
    bool Keyed = false;
    std::vector<uint32_t> Pixels; // 0x00RRGGBB; a see-through pixel has its top byte set

    // Of a keyed picture: the opaque pieces of its rows, which are copied as a whole.
    struct Run {
        int First, Last;
    };
    std::vector<Run> Runs;
    std::vector<uint32_t> RowEnds; // behind the last run of each row
    void FindRuns();
};
