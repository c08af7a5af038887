/*
 * Shows a list of choices on the keys of a keypad page and turns through it. Loading copies the
 * page into the shared active layout and fetches its pictures. Filling then writes the command and
 * id of each visible entry into a key, so that a touch looked up in that layout finds the choice.
 * Loading has to succeed first, since the rest draws with its pictures and key places.
 */
#include "gui/keys/KeyLayerPanel.h"

#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/Touch.h"
#include "gui/screen/StatusBar.h"

namespace {

constexpr int OnScreen = ClassCApp::ScreenLayer;
constexpr int KeyTextFont = 11, CaptionMargin = 10;

} // namespace

bool CKeyLayerPanel::Load(uint16_t layer, PanelStyle style) {
    KeypadLayoutRecord page;
    if (layer == 0 || !Keypad_Read(page, layer)) return false;
    const Path folder("|t\\|3#\\|2#\\", {DataFolder(DataFolders::Layer), page.PictureNo, style});
    std::vector<CImage> grounds;
    for (const FolderEntry& file : Folder_Entries(folder + "*_Back.bmp", Files)) {
        // No more grounds than keys to fill. A page without such keys gets none and is refused
        // below.
        if (grounds.size() < page.GroupKeyCount) grounds.emplace_back(folder + file.Name.View(), PictureKey::Corner);
    }
    if (grounds.empty()) return false;

    // Compared before the old page is overwritten. Loading the same page again leaves quick second
    // taps alone.
    if (Active.PageNo != page.PageNo) Touch_ChangeScreen();
    Active = page;
    Grounds = std::move(grounds);
    Picture.Load(Path("|t\\|3#_Layer.bmp", {DataFolder(DataFolders::Menu), layer}));
    Off.Load(folder + "Off.bmp", PictureKey::Corner);
    Prev.Load(folder + "Prev.bmp");
    Next.Load(folder + "Next.bmp");
    Enter.Load(folder + "Enter.bmp");
    DrawPicture();
    return true;
}

void CKeyLayerPanel::DrawPicture() const {
    App.DrawImage(OnScreen, Picture, Active.OffsetX, Active.OffsetY,
                  {0, 0, Active.PictureWidth - 1, Active.PictureHeight - 1});
    StatusBar.Redraw(); // the picture reaches below it
}

Path CKeyLayerPanel::PictureFile(const char* name) const {
    return Path("|t\\|3#\\|s", {DataFolder(DataFolders::Layer), Active.PictureNo, name});
}

std::span<KeypadKey> CKeyLayerPanel::PageKeys() {
    // Clamped to the key array: a first key or count beyond its end gives a shorter or empty span.
    const size_t first = std::min<size_t>(Active.FirstGroupKey, KeypadLayoutRecord::MostKeys);
    return {Active.Keys + first, std::min<size_t>(Active.GroupKeyCount, KeypadLayoutRecord::MostKeys - first)};
}

void CKeyLayerPanel::Fill(std::vector<PanelEntry> entries) {
    // Only ids and their order count: the same choices with new texts don't make the next tap look
    // like one on a changed screen.
    if (!std::ranges::equal(entries, Entries, {}, &PanelEntry::Id, &PanelEntry::Id)) Touch_ChangeScreen();
    Entries = std::move(entries);
    Shown = {static_cast<uint32_t>(Entries.size()), static_cast<uint32_t>(PageKeys().size()), 0, true};
    DrawKeys();
}

bool CKeyLayerPanel::IsOff(const PanelEntry& entry) const {
    // Negative stock counts as out, too. Without a stock function no entry is ever off.
    return entry.IsCounted && entry.OffWhenOut && StockOf && StockOf(entry.Id) <= 0;
}

void CKeyLayerPanel::DrawKeys() {
    size_t entry = Shown.First, ground = 0;
    for (KeypadKey& key : PageKeys()) {
        Blank(key);
        // Keys behind the last entry are blanked and switched off as well, since they still hold
        // the command and id of an earlier page.
        key.On = entry < Entries.size() && !IsOff(Entries[entry]);
        if (entry < Entries.size()) DrawKey(key, Entries[entry++], ground);
    }
    ShowButton(Active.BackKeyIndex, PrevButton, Prev, Shown.HasUp());
    ShowButton(Active.NextKeyIndex, NextButton, Next, Shown.HasDown());
}

void CKeyLayerPanel::Blank(const KeypadKey& key) const {
    const Rect place = key.Place;
    const int x = Active.OffsetX, y = Active.OffsetY;
    // The picture starts at the page's offset, so the part to copy is shifted back: a key at 110
    // with an offset of 10 is cut from column 100.
    App.DrawImage(OnScreen, Picture, place.X0, place.Y0, {place.X0 - x, place.Y0 - y, place.X1 - x, place.Y1 - y});
}

void CKeyLayerPanel::DrawKey(KeypadKey& key, const PanelEntry& entry, size_t& ground) const {
    key.Kind = entry.Kind;
    key.Value = entry.Id;
    const Rect place = key.Place;
    // Entries that are off don't use up a ground. With two grounds, the keys on, off, on get the
    // first ground, the off picture and the second ground.
    App.DrawImageTransparent(OnScreen, IsOff(entry) ? Off : Grounds[ground++ % Grounds.size()], place.X0, place.Y0);
    const Rect box{place.X0 + CaptionMargin, place.Y0, place.X1 - CaptionMargin, place.Y1};
    // Without a blank the search gives npos, and npos + 1 wraps to 0, so the whole name is
    // measured.
    const std::string_view name = WithoutFill(entry.Text.View()), behindBlank = name.substr(name.find(' ') + 1);
    const bool isLong = Font(KeyTextFont).Width(behindBlank) > box.Width(); // else it breaks as on the sales page
    DrawInBox(OnScreen, box, name, {KeyTextFont, Active.KeyTextColour, NoColour, 'C', 'C'},
              isLong ? Breaks::Words : Breaks::FirstBlank);
    if (entry.IsCounted && StockOf) DrawStock(key, StockOf(entry.Id));
}

void CKeyLayerPanel::DrawStock(const KeypadKey& key, int level) const {
    const CImage badge(Path("|s\\|s", {DataFolder(DataFolders::Icons), "StockIcon.bmp"}), PictureKey::Corner);
    const Rect place = key.Place, box{place.X1 - badge.Width(), place.Y0, place.X1 - 1, place.Y0 + badge.Height() - 1};
    App.DrawImageTransparent(OnScreen, badge, box.X0, box.Y0);
    DrawInBox(OnScreen, box, Stringx(level).View(), {{Face::Impact, 16}, 0xFFFFFF, NoColour, 'C', 'C'}, Breaks::Never);
}

void CKeyLayerPanel::ShowButton(unsigned index, uint16_t value, const CImage& picture, bool on) {
    // NoKey or more means that the page lacks this button.
    if (index >= KeypadLayoutRecord::NoKey) return;
    KeypadKey& key = Active.Keys[index];
    key.On = on;
    key.Kind = static_cast<Command>(EventCode::Button);
    key.Value = value;
    // Blanked even if it is off, which wipes away the button drawn before.
    Blank(key);
    if (on) App.DrawImage(OnScreen, picture, key.Place.X0, key.Place.Y0);
}

// The enter key follows the next key. If there is no next key, NoKey + 1 is refused as well.
void CKeyLayerPanel::ShowEnter(bool on) { ShowButton(Active.NextKeyIndex + 1u, EnterButton, Enter, on); }

bool CKeyLayerPanel::TurnPage(const EventRecord& event) {
    if (event.Code != EventCode::Button || (event.KeyId != PrevButton && event.KeyId != NextButton)) return false;
    if (event.KeyId == PrevButton ? Shown.Up() : Shown.Down()) DrawKeys();
    // Also true on the first or last page: the press was meant for this panel, though nothing is
    // redrawn.
    return true;
}
