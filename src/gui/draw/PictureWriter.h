// Rectangles of the screen as picture files.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Image.h"
#include "gui/draw/Surface.h"

enum class PictureFormat : uint8_t { Bmp8 = 1, Bmp24 = 2, Jpeg = 3, Gif = 4, Bmp1 = 5 };

// quality: of a JPEG, 1 to 100; others mean 100. palette: a file of colours for Bmp8.
bool SavePicture(const Surface&, Rect, const Path&, PictureFormat, int quality = 100, const Path* palette = nullptr);

// Fits a picture into a box of this size on a ground of the colour and saves it as JPEG: photos of items, waiters.
bool Display_DrawImageFit(const Path&, int width, int height, const CImage&, Colour ground);
