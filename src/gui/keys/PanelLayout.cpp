#include "gui/keys/PanelLayout.h"

#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"

std::optional<PanelLayout> PanelLayout_Load(uint16_t screen, const Path& folder) {
    const Path path = ScreenFile(screen, ".binX", folder);
    _CFile file;
    PanelLayout layout;
    if (path.IsEmpty() || !file.Open(path, ReadOnly | ShareAll) || !file.ReadExact(RoomOf(layout.Header))) return {};
    layout.Keys.resize(layout.Header.Count);
    for (PanelLayoutKey& key : layout.Keys)
        if (!file.ReadExact(RoomOf(key))) return {};
    return layout;
}

bool PanelLayout_DrawPicture(const PanelLayoutHeader& place, uint16_t screen, const Path& folder) {
    CImage picture;
    if (!picture.Load(ScreenFile(screen, ".bmp", folder))) return false;
    App.DrawImage(ClassCApp::ScreenLayer, picture, place.X, place.Y, {0, 0, place.Width - 1, place.Height - 1});
    return true;
}

std::optional<size_t> PanelLayout_HitTest(const PanelLayout& layout, Point at, uint8_t kind) {
    for (size_t i = 0; i < layout.Keys.size(); i++) {
        const PanelLayoutKey& key = layout.Keys[i];
        if (key.On && key.Kind == kind && Rect{key.X0, key.Y0, key.X1, key.Y1}.Holds(at)) return i;
    }
    return {};
}
