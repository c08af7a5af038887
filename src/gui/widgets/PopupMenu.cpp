#include "gui/widgets/PopupMenu.h"

#include "core/file/DataFolders.h"
#include "core/file/KeyValue.h"
#include "gui/Hooks.h"
#include "gui/draw/Display.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/StatusBar.h"

namespace {

enum ZoneCodes : uint8_t { ItemZone = 238, HeadZone = 241, FootZone = 242 };

constexpr int ShadeBelow = -100;
constexpr uint8_t DefaultSize = 18;

Path MenuFile(uint16_t menu, const char* name) {
    return Stringx("|t\\PopupMenu\\|3#\\|t", {DataFolder(DataFolders::Icons), menu, name});
}

void DrawPicture(const CImage& picture, int x, int y) {
    if (picture && picture->IsKeyed()) {
        App.DrawImageTransparent(ClassCApp::ScreenLayer, picture, x, y);
    } else {
        App.DrawImage(ClassCApp::ScreenLayer, picture, x, y);
    }
}

} // namespace

void CPopupMenu::AddItem(uint16_t number, const Stringx& text, int32_t value) {
    Part& item = Items.emplace_back();
    item.Number = number;
    item.Text = text;
    item.Value = value;
}

void CPopupMenu::AddItemAuto(uint16_t number, const Stringx& text) {
    AddItem(number, text, static_cast<int32_t>(Items.size()));
}

void CPopupMenu::Load(uint16_t menu) {
    Head.LoadSettings(MenuFile(menu, "H.cfg"));
    Head.Plain.Load(MenuFile(menu, "H.bmp"), PictureKey::White);
    Head.Other.Load(MenuFile(menu, "Hup.bmp"), PictureKey::White);
    Foot.Plain.Load(MenuFile(menu, "F.bmp"), PictureKey::White);
    Foot.Other.Load(MenuFile(menu, "Fdn.bmp"), PictureKey::White);
    for (Part& item : Items) {
        item.LoadSettings(MenuFile(menu, Stringx("RU|2#.cfg", {item.Number}).CStr()));
        item.Caption.V = 'C';
        item.Plain.Load(MenuFile(menu, Stringx("RU|2#.bmp", {item.Number}).CStr()));
        item.Other.Load(MenuFile(menu, Stringx("RD|2#.bmp", {item.Number}).CStr()));
    }
}

void CPopupMenu::Part::LoadSettings(const Path& path) {
    const KeyValueList settings = File_ReadKeyValues(path).value_or(KeyValueList());
    const auto text = [&](int key) { return KeyValueList_Get(settings, Stringx(key)).value_or(Stringx()); };
    const auto number = [&](int key) { return static_cast<int16_t>(text(key).ToLong()); };
    Caption.Typeface = static_cast<Face>(number(1));
    Caption.Size = number(2) ? static_cast<uint8_t>(number(2)) : DefaultSize;
    Caption.TextColour = static_cast<Colour>(text(3).ToInt64());
    Caption.X = number(4);
    Caption.Y = number(5);
    Caption.Width = number(6);
    Caption.Height = number(7);
    Caption.H = text(8) == "R" ? 'R' : text(8) == "C" ? 'C' : 'L';
    if (const int icon = number(9))
        Icon =
            CImage(Stringx("|t\\PopupMenu\\icons\\|3#.bmp", {DataFolder(DataFolders::Icons), icon}), PictureKey::White);
    IconPlace = {number(10), number(11)};
}

void CPopupMenu::Part::Draw(bool other) const {
    DrawPicture(other ? Other : Plain, Corner.X, Corner.Y);
    DrawPicture(Icon, Corner.X + IconPlace.X, Corner.Y + IconPlace.Y);
    CTextField caption = Caption;
    caption.X += Corner.X;
    caption.Y += Corner.Y;
    caption.SetText(Text);
}

// Pages stand at the same place, one over the other.
void CPopupMenu::PlaceParts(int x, int y) {
    int firstPage = 0;
    for (size_t i = 0; i < Items.size() && i < Rows; i++) firstPage += Items[i].Plain.Height();
    const int top = y >= 0 ? y : -y - Head.Plain.Height() - Foot.Plain.Height() - firstPage;
    Head.Corner = {x, top};
    Point next;
    for (size_t i = 0; i < Items.size(); i++) {
        if (i % Rows == 0) next = {x, top + Head.Plain.Height()};
        Items[i].Corner = next;
        next.Y += Items[i].Plain.Height();
    }
    Foot.Corner = {x, top + Head.Plain.Height() + firstPage};
    Window.Destroy();
    Window.Create({x, top, x + Foot.Plain.Width(), Foot.Corner.Y + Foot.Plain.Height()}, 'U');
    Window.SetModal(true);
}

void CPopupMenu::AddZone(const Part& part, ZoneEvent event, bool on) {
    const Rect window = Window.Area();
    const int x = part.Corner.X - window.X0, y = part.Corner.Y - window.Y0;
    Window.AddZone({x, y, x + part.Plain.Width(), y + part.Plain.Height()}, event, on);
}

void CPopupMenu::DrawPage(size_t page) {
    const size_t first = page * Rows, end = std::min(first + Rows, Items.size());
    const bool more = end < Items.size();
    App.Hold(true);
    Window.ClearZones();
    Head.Draw(page > 0);
    for (size_t i = first; i < end; i++) {
        Items[i].Draw(false);
        AddZone(Items[i], {ItemZone, 0, static_cast<uint16_t>(i)}, true);
    }
    for (size_t i = end; page > 0 && i < first + Rows; i++) { // the rest shows the ground of the page before
        const Part& below = Items[i - Rows];
        App.DrawImage(ClassCApp::ScreenLayer, below.Plain, below.Corner.X, below.Corner.Y);
    }
    Foot.Draw(more);
    AddZone(Head, {HeadZone}, page > 0);
    AddZone(Foot, {FootZone}, more);
    App.Hold(false);
}

std::optional<int32_t> CPopupMenu::Run(int x, int y, const Stringx& title, bool shade, size_t rows, size_t page) {
    if (Items.empty()) return {};
    Rows = std::max<size_t>(rows, 1);
    Head.Text = title;
    PlaceParts(x, y);
    SavedArea below;
    if (shade) {
        below.SaveAndShade(WholeArea, ShadeBelow);
    } else {
        below.Save(Window.Area());
    }
    const uint8_t mode = Touch_GetMode();
    Touch_SetMode(1);
    Touch_ChangeScreen();
    Touch_Flush();
    const std::optional<int32_t> chosen = Loop(std::min(page, (Items.size() - 1) / Rows));
    Touch_SetMode(mode);
    Window.Destroy();
    below.Restore();
    StatusBar.Redraw(); // it is older there
    Touch_Close();
    return chosen;
}

// Items react to where the finger is lifted: it may slide from one to another.
std::optional<int32_t> CPopupMenu::Loop(size_t page) {
    DrawPage(page);
    Part* pressed = nullptr;
    const auto press = [&](Part* item) {
        if (pressed == item) return;
        if (pressed) pressed->Draw(false);
        if (item) item->Draw(true);
        pressed = item;
    };
    for (bool begun = false;; Pace()) {
        ServeLink();
        BackgroundTurn();
        StatusBar.Refresh();
        if (OperatorKey_WasTaken()) return {};
        Point at;
        const TouchPhase phase = Touch_Read(at);
        begun |= phase == TouchPhase::Press;
        if (!begun || phase == TouchPhase::None) continue;
        const bool lifted = phase == TouchPhase::Release;
        if (!Window_HitTest(at)) {
            if (lifted) return {};
            continue;
        }
        const auto zone = Window_HitZone(at, TouchPhase::Press);
        if (!zone) continue;
        if (zone->Code == ItemZone) {
            press(lifted ? nullptr : &Items[zone->Value]);
            if (lifted) return Items[zone->Value].Value;
        } else if (lifted) {
            pressed = nullptr;
            DrawPage(page += zone->Code == FootZone ? 1 : -1);
        }
    }
}
