// The pictures that the till needs often, loaded in the background at start, so that a new screen reads no file.
// A picture that no longer fits into the memory set aside is loaded by each screen that wants it.
#pragma once

#include "gui/draw/Bitmap.h"

constexpr uint32_t MostPoolKb = 507'904;

bool BitmapCache_SetPools(uint32_t kb); // drops all pictures; false: more than can be had
bool BitmapCache_Register(const Path&, int phase, PictureKey = PictureKey::None); // false: no such file
bool BitmapCache_StartLoaders();                                                  // phase 0 first, then phase 1
int BitmapCache_Progress(int phase);                                              // percent of the kilobytes
bool BitmapCache_LoaderDone(int phase);
void BitmapCache_WaitLoader(int phase);
std::shared_ptr<const Bitmap> BitmapCache_Find(const Path&, PictureKey); // loads it now if it is registered
void BitmapCache_Reload(const Path&); // the file has changed; pictures in use stay as they are
void BitmapCache_Clear();

// Lends the pictures' memory to a job that needs it; afterwards they are loaded again.
class ImageRepositoryPause {
public:
    ImageRepositoryPause();
    ~ImageRepositoryPause();
    ImageRepositoryPause(const ImageRepositoryPause&) = delete;
    ImageRepositoryPause& operator=(const ImageRepositoryPause&) = delete;

private:
    struct Lent {
        Path File;
        PictureKey Key;
        int Phase;
    };
    uint32_t Kb;
    std::vector<Lent> Pictures;
};
