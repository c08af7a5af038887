#include "gui/draw/Image.h"

#include "gui/draw/ImageCache.h"

bool CImage::Load(const Path& path, PictureKey key) {
    Picture = BitmapCache_Find(path, key);
    if (!Picture) Picture = Bitmap::Load(path, key);
    return Picture != nullptr;
}
