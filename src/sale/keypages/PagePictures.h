// Pages as pictures in the folder of the menus, where the sale takes them from.
#pragma once

#include "data/keys/KeypadLayout.h"

class KeyPainter;

constexpr int PictureLayer = 1; // of the display, on which they are drawn

Path PagePicture(uint16_t page);
bool PagePicture_DrawGround(const KeypadLayoutRecord&, const Path& picture); // false: there is no such picture
void PagePicture_Save(const KeypadLayoutRecord&);
void PagePicture_Make(const KeypadLayoutRecord&, KeyPainter&); // of a sales page
void PagePictures_DropStale();                                 // those of pages that no longer exist
void PreloadList_Write();                                      // what the till loads into memory when it starts
