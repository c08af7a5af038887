// A picture as screens hold it: loaded by file name, from the picture cache where it is there.
#pragma once

#include "gui/draw/Bitmap.h"

class CImage {
public:
    CImage() = default;
    explicit CImage(const Path& path, PictureKey key = PictureKey::None) { Load(path, key); }

    bool Load(const Path&, PictureKey = PictureKey::None);
    void Unload() { Picture.reset(); }

    explicit operator bool() const { return Picture != nullptr; }
    const Bitmap* operator->() const { return Picture.get(); }
    int Width() const { return Picture ? Picture->Width() : 0; }
    int Height() const { return Picture ? Picture->Height() : 0; }

private:
    std::shared_ptr<const Bitmap> Picture;
};
