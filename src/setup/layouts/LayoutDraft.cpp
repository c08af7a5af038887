/*
 * Holds a key page in memory as a record and a picture, and changes both together until Store
 * writes them. The picture lives in its own surface; PictureLayer is a workbench on which Paint
 * lays it out, lets a function draw, and saves the result back. Changes to keys go through Touch,
 * which notes whether the page, and perhaps the shared keys, must be written.
 */
#include "setup/layouts/LayoutDraft.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/keys/SharedKeys.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/draw/ImageCache.h"
#include "gui/widgets/IconPicker.h"
#include "sale/keypages/PagePictures.h"
#include "zones/Theme.h"

namespace {

// Rect includes its last column and row: a picture 100 wide runs from 0 to 99.
Rect AllOf(const Surface& picture) { return {0, 0, picture.Width() - 1, picture.Height() - 1}; }
Rect PageArea() { return {0, 0, App.Width() - 1, App.Height() - 1}; }

// From the four corners of a large key, so that its edges stay as they are drawn
void DrawBlankKey(const Rect& key) {
    const CImage blank(FunctionPicture_File(0, 0));
    // Rounding up closes the middle: a key 101 wide takes 51 columns from each side, which overlap
    // in one. If the blank picture is smaller than half the key, the gap keeps the panel colour
    // from the fill.
    const int width = std::min((key.Width() + 1) / 2, blank.Width()),
              height = std::min((key.Height() + 1) / 2, blank.Height());
    App.FillRect(PictureLayer, key, Theme::Panel);
    for (const bool isRight : {false, true}) {
        for (const bool isLow : {false, true}) {
            const int x = isRight ? blank.Width() - width : 0, y = isLow ? blank.Height() - height : 0;
            App.DrawImage(PictureLayer, blank, isRight ? key.X1 + 1 - width : key.X0,
                          isLow ? key.Y1 + 1 - height : key.Y0, {x, y, x + width - 1, y + height - 1});
        }
    }
}

} // namespace

Path LayoutTemplate_File(uint16_t n, const char* extension) {
    return {"|s\\|3#\\|3#_Layer.|s", {DataFolder(DataFolders::Layer), n, n, extension}};
}

// The command number is used twice, for the folder and for the start of the file name.
Path FunctionPicture_File(int command, int number) {
    return {"|s\\Function\\|3#\\|3#|3#_Func.bmp", {DataFolder(DataFolders::Icons), command, command, number}};
}

std::optional<LayoutDraft> LayoutDraft::Stored(uint16_t n) {
    LayoutDraft draft;
    if (!Keypad_Read(draft.Page, n)) return {};
    draft.Page.PageNo = n;
    SharedKeys_Take(draft.Page);
    // A page without a picture of its own takes that of its template. If that is missing too, the
    // draft is still returned, with the ground that LoadPicture has filled.
    if (!draft.LoadPicture(PagePicture(n))) draft.LoadPicture(LayoutTemplate_File(draft.Page.PictureNo, "bmp"));
    return draft;
}

std::optional<LayoutDraft> LayoutDraft::FromTemplate(uint16_t model, uint16_t n) {
    LayoutDraft draft;
    // Unlike a stored page, a template needs both its record and its picture.
    if (!Record_Load(LayoutTemplate_File(model, "bin"), draft.Page) ||
        !draft.LoadPicture(LayoutTemplate_File(model, "bmp")))
        return {};
    draft.Page.PageNo = n;
    // A new page counts as changed from the start, so that it is stored even if no key is touched
    // in the editor.
    draft.IsChanged = true;
    return draft;
}

// Picture is replaced even if the file could not be drawn, so that Show and Paint have a surface
// to work from; the result just tells the caller whether to try another file.
bool LayoutDraft::LoadPicture(const Path& file) {
    App.FillRect(PictureLayer, PageArea(), Theme::Page);
    const bool isThere = PagePicture_DrawGround(Page, file);
    Picture = App.SaveArea(PictureLayer, PageArea());
    return isThere;
}

void LayoutDraft::Show() const { App.RestoreArea(*Picture, AllOf(*Picture), ClassCApp::ScreenLayer, {0, 0}); }

// Others draw on that layer, too, while a keyboard or a list is open.
void LayoutDraft::Paint(const std::function<void()>& draw) {
    App.RestoreArea(*Picture, AllOf(*Picture), PictureLayer, {0, 0});
    draw();
    Picture = App.SaveArea(PictureLayer, PageArea());
}

void LayoutDraft::Touch(uint8_t key) {
    IsChanged = true;
    // Once set, this stays set: one changed shared key is enough for Store to carry the shared
    // keys to the other pages.
    SharedChanged |= IsShared(key);
}

void LayoutDraft::Exchange(uint8_t a, uint8_t b) {
    const KeyRect first = Page.Keys[a].Place, second = Page.Keys[b].Place;
    Paint([&] {
        // Both looks are saved before either place is painted over, or the second key would be
        // copied from the picture of the first.
        const auto ofFirst = App.SaveArea(PictureLayer, first), ofSecond = App.SaveArea(PictureLayer, second);
        if (!ofFirst || !ofSecond) return;
        for (const auto& [picture, place] : {std::pair(ofFirst.get(), second), std::pair(ofSecond.get(), first)}) {
            // The places may differ in size or shape, so the fill removes what the fitted picture
            // does not cover.
            App.FillRect(PictureLayer, place, Theme::Page);
            App.StretchFromSurface(*picture, AllOf(*picture), PictureLayer,
                                   Picture_Fit({picture->Width(), picture->Height()}, place));
        }
    });
    Page.Keys[a].Place = second;
    Page.Keys[b].Place = first;
    Touch(a);
    Touch(b);
}

void LayoutDraft::Switch(uint8_t index) {
    constexpr int dimmed = -70;
    KeypadKey& key = Page.Keys[index];
    key.On = !key.On;
    Touch(index);
    // Taking the saved look out of the map leaves an empty entry, so one look is used for one
    // return to the on state.
    const auto before = std::move(BeforeDimmed[index]);
    if (key.On && !before) // its look is lost
        return PaintFace(index, Command_Name(key.Kind), FunctionPicture_File(static_cast<int>(key.Kind), 1));
    Paint([&] {
        // The look is stretched to the present place, as the key may have been exchanged with one
        // of another size while it was off.
        if (key.On) return void(App.StretchFromSurface(*before, AllOf(*before), PictureLayer, key.Place));
        BeforeDimmed[index] = App.SaveArea(PictureLayer, key.Place);
        App.ShadeArea(PictureLayer, key.Place, false, dimmed);
    });
}

void LayoutDraft::Erase(uint8_t index) {
    KeypadKey& key = Page.Keys[index];
    key.On = key.Hidden = 0;
    key.Kind = Command::None;
    key.Value = 0;
    // PaintFace returns at once for a shared key, so the change is noted here first.
    Touch(index);
    PaintFace(index, "");
}

// Changes the record alone; the picture shows the old face until PaintFace is called.
void LayoutDraft::SetFunction(uint8_t index, const CommandRecord& function) {
    KeypadKey& key = Page.Keys[index];
    key.On = key.Reserved = key.Hidden = 1;
    key.NoCaption = function.Code == Command::GroupPage;
    key.Captures = function.Code == Command::PriceList;
    key.Kind = function.Code;
    key.Value = function.Parameter;
    Touch(index);
}

// A small picture is a sign above the caption; a large one is the whole key.
void LayoutDraft::PaintFace(uint8_t index, const Stringx& caption, const Path& file) {
    if (IsShared(index)) return;
    IsChanged = true;
    // A look saved before dimming belongs to the old face and must not come back when the key is
    // switched on again.
    BeforeDimmed.erase(index);

    constexpr int captionHeight = 22;
    const Rect key = Page.Keys[index].Place;
    const CImage face = file.IsEmpty() ? CImage() : CImage(file, PictureKey::White);
    // On a key 80 high, a picture of 58 leaves just enough room for the caption (58 + 22 = 80);
    // one of 59 is drawn without it.
    const bool hasCaption = !face || face.Height() + captionHeight <= key.Height();
    Paint([&] {
        DrawBlankKey(key);
        Rect words = key;
        if (face) {
            const int width = std::min(face.Width(), key.Width()), height = std::min(face.Height(), key.Height());
            // Picture and caption are centred as one block: with a key of 80 and a picture of 40,
            // top is 9 below the edge, (80 - 40 - 22) / 2, and the words take rows 49 to 70.
            const int top = key.Y0 + (key.Height() - height - (hasCaption ? captionHeight : 0)) / 2;
            App.DrawImageTransparent(PictureLayer, face, key.X0 + (key.Width() - width) / 2, top,
                                     {0, 0, width - 1, height - 1});
            words.Y0 = top + height;
            words.Y1 = words.Y0 + captionHeight - 1;
        }
        if (hasCaption)
            TextBox_DrawWrapped(PictureLayer, words, caption.View(), {13, Theme::White, NoColour, 'C', 'C'});
    });
}

// The pages that are generated on this one follow when the list of layouts is left.
bool LayoutDraft::Store() {
    const bool isTemplate =
        Page.Kind == PageKind::Sales || Page.Kind == PageKind::Rooms || Page.Kind == PageKind::Waiters;
    // Generated pages are marked for rebuilding if this page is of a kind they are built on, or if
    // a shared key changed; otherwise no page is marked.
    Master::Mark({.MasterData = true, .KeyPages = isTemplate || SharedChanged ? uint8_t{AllPages} : uint8_t{0}});
    // Paint first puts the draft's picture on the layer, since PagePicture_Save is given just the
    // record.
    Paint([this] { PagePicture_Save(Page); });
    const Path ground("|t\\DOZIVUZ\\|3#_Layer.bmp", {DataFolder(DataFolders::Menu), +Page.PageNo});
    File_Copy(PagePicture(Page.PageNo), ground, true);
    // The file has just been replaced under the same name, so a cached copy would show the old
    // picture.
    BitmapCache_Reload(ground);
    if (!Keypad_Write(Page, Page.PageNo)) return false;
    if (!SharedChanged) return true;
    // Shared keys are saved from this page, copied to all and then imported again; a failure ends
    // the chain at that step.
    if (!SharedKeys_Save(Page) || !SharedKeys_CopyToAll(Page.PictureNo)) return false;
    SharedKeys_Import();
    return true;
}
