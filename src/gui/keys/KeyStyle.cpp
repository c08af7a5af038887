#include "gui/keys/KeyStyle.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"

#include <cstring>

void KeyStyle::Take(uint8_t number, uint8_t variant, bool forDepartment) {
    const bool isLoaded = Picture && Number == number && Variant == variant && ForDepartment == forDepartment;
    if (isLoaded) return;
    Number = number;
    Variant = variant;
    ForDepartment = forDepartment;
    Picture.Unload();
    Arrow.Unload();
    Places.reset();
    if (number != 0) Load();
}

bool KeyStyle::CoversPhoto() const {
    if (!Picture || !Places) return false;
    const KeyArea& photo = Places->Photo;
    return !Picture->IsSeeThrough({(photo.X0 + photo.X1) / 2, (photo.Y0 + photo.Y1) / 2});
}

void KeyStyle::Load() {
    const auto folders = Folder_Entries(Path("|t\\|3#_*", {DataFolder(DataFolders::Style), Number}), Folders);
    if (folders.empty()) return;
    const Path folder = folders[0].Full();
    const char* const prefix = ForDepartment ? "DEPTKEY" : "KEY";
    const bool found = Picture.Load(Path("|t\\|s0x_|2#.bmp", {folder, prefix, Variant}), PictureKey::Corner) ||
                       Picture.Load(Path("|t\\|s0x.bmp", {folder, prefix}), PictureKey::Corner);
    if (!found) return;
    const bool isColoured = !ForDepartment && Variant != 0;
    const auto file = File_Read(Path(isColoured ? "|t\\Key0x.bin" : "|t\\KeyFoto0x.bin", {folder}));
    if (file && file->size() >= sizeof(KeyGeometry)) memcpy(&Places.emplace(), file->data(), sizeof(KeyGeometry));
    Arrow.Load(Path("|t\\Arrow.bmp", {folder}), PictureKey::Corner);
}
