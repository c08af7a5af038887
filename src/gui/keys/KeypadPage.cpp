#include "gui/keys/KeypadPage.h"

#include "core/file/DataFolders.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/keys/KeyPainter.h"
#include "gui/screen/StatusBar.h"

namespace {

constexpr int HiddenLayer = 1; // the screen changes once, when all keys stand

bool DrawPicture(const KeypadLayoutRecord& page, const char* form, uint16_t picture) {
    return App.DrawImage(HiddenLayer, CImage(Path(form, {DataFolder(DataFolders::Menu), picture})), page.OffsetX,
                         page.OffsetY, {0, 0, page.PictureWidth - 1, page.PictureHeight - 1});
}

// Sales pages are drawn key by key, so that they always show the items as they are, or stand ready as pictures.
bool DrawPage(const KeypadLayoutRecord& page) {
    static KeyPainter painter;
    const bool isGenerated = page.Kind == PageKind::Sales && page.InUse;
    if (!(isGenerated && Setup().DynamicKeyPages) && DrawPicture(page, "|t\\|3#_Layer.bmp", page.PageNo)) return true;
    if (!isGenerated || !DrawPicture(page, "|t\\DOZIVUZ\\|3#_Layer.bmp", page.PictureNo)) return false;
    painter.DrawKeys(HiddenLayer, page);
    return true;
}

} // namespace

PageDrawn Keypad_DrawLayout(KeypadLayoutRecord& panel, uint32_t request, uint8_t store) {
    const uint16_t number = KeyPage_Number(request);
    if (number == 0) return PageDrawn::NoSuchPage;
    KeypadLayoutRecord page;
    if (!Keypad_Read(page, number, store)) return PageDrawn::Unreadable;
    if (panel.PageNo != page.PageNo) Touch_ChangeScreen();
    panel = page;
    KeyPage_NoteShown(page);
    if (DrawPage(page)) {
        const Rect area{page.OffsetX, page.OffsetY, page.OffsetX + page.PictureWidth - 1,
                        page.OffsetY + page.PictureHeight - 1};
        App.Blit(HiddenLayer, area, ClassCApp::ScreenLayer, {area.X0, area.Y0});
        StatusBar.Redraw(); // the picture reaches below it
    }
    return PageDrawn::Yes;
}
