/*
 * Derives the path of an item's photo from its number and writes a scaled copy of a source picture
 * there; a source that can't be loaded gives false.
 */
#include "gui/keys/ItemPhoto.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "gui/draw/PictureWriter.h"

static Path ItemPhotoFolder() { return DataFolder(DataFolders::Items) + "\\PHOTO"; }

Path ItemPhoto_File(uint16_t item) { return Path("|t\\|5#_|s", {ItemPhotoFolder(), item, "PluPhoto.jpg"}); }

bool ItemPhoto_Store(uint16_t item, const Path& source, Point size) {
    const CImage photo(source);
    Folder_CreatePath(ItemPhotoFolder());
    return photo && Display_DrawImageFit(ItemPhoto_File(item), size.X, size.Y, photo, 0xFFFFFF);
}
