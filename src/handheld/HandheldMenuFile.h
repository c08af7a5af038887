// The page of group buttons that the handhelds show. The till draws it and keeps it as a file of pages for them.
#pragma once

#include "core/Stringx.h"

#include <optional>

struct GroupRecord;

bool HxuMenu_BuildFile(); // false: the old file stays

std::vector<Path> HxuMenu_Icons(); // that a group can have; each name ends with its number
void HxuMenu_DrawButton(int layer, Rect, int captionY, const GroupRecord&);
std::optional<Buffer> HxuMenu_WritePages(Bytes picture); // of a BMP file with one byte a pixel
