#include "gui/draw/ImageList.h"

#include "gui/draw/Display.h"

size_t CImageList::Add(const Path& path, const Stringx& name, bool transparent) {
    CImage picture(path, transparent ? PictureKey::Corner : PictureKey::None);
    if (!picture) return 0;
    Entries.push_back({std::move(picture), name, transparent});
    return Entries.size();
}

const CImageList::Entry* CImageList::Find(std::string_view name) const {
    const auto entry = std::ranges::find_if(Entries, [name](const Entry& e) { return e.Name == name; });
    return entry == Entries.end() ? nullptr : &*entry;
}

void CImageList::Draw(size_t index, int layer, int x, int y) const {
    const Entry* entry = At(index);
    if (!entry) return;
    if (entry->Transparent)
        App.DrawImageTransparent(layer, entry->Picture, x, y);
    else
        App.DrawImage(layer, entry->Picture, x, y);
}
