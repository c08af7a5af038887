/*
 * Draws one page of rows with four keys beside it and turns touches into selection, paging or
 * codes for the screen. The panels of a screen share one PanelArea: Show makes a panel current,
 * and Draw does nothing in the others. A touch on a row or a page key reaches HandleEvent, which
 * changes the selection or Top and then calls Draw; there the key codes and the enabled zones are
 * set anew from RowKeys. CreateZones has to run before the first Draw, which counts its zones from
 * FirstZone.
 */
#include "gui/settings/Panel.h"

#include "core/Colours.h"
#include "core/file/DataFolders.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/draw/IconFile.h"
#include "gui/screen/ScreenLayout.h"
#include "zones/Codes.h"

namespace {

// The order is that of KeyFaces and of the zones in CreateZones; row n has the zone FirstZone +
// KeyZones + n.
enum KeyZone { UpKey, ActionKey, SecondKey, DownKey, KeyZones }; // the rows follow
constexpr int KeysY = 124, KeysWidth = 62;
constexpr struct { int Top, Height; } KeyFaces[KeyZones] = {{9, 48}, {90, 60}, {175, 60}, {284, 48}};

constexpr int NumberRoom = 40; // left of the rows
constexpr Rect TitleBand{120, 107, 495, 128};
constexpr Colour TitleInk = 0x2C05BA, TitleGround = 0xDDBD84;

Rect OnScreen(Rect area) { return {area.X0 + Origin.X, area.Y0 + Origin.Y, area.X1 + Origin.X, area.Y1 + Origin.Y}; }

// With the default place row 0 covers y 140 to 161 and row 1 begins at 162, so an inverted row
// doesn't touch its neighbour.
Rect Band(const PanelPlace& place, int row) {
    const int y = place.Y + row * place.RowHeight;
    return {place.X - 2, y, place.X + place.Width, y + place.RowHeight - 1};
}

// Codes that a panel answers itself travel as Arg under ZoneCode::Panel, so TakeOption (252) comes
// to the current panel; others, such as Open (212), go to the screen as they are. None switches
// the zone off.
void SetKey(size_t index, uint8_t code) {
    if (index >= CurrentLayout.Zones.size()) return;
    TouchZone& zone = CurrentLayout.Zones[index];
    const bool isOwn = code >= PanelCode::EditValue || code == ZoneCode::PageUp || code == ZoneCode::PageDown;
    zone.On = code != PanelCode::None;
    zone.Code = isOwn ? uint8_t{ZoneCode::Panel} : code;
    zone.Arg = isOwn ? code : 0;
}

} // namespace

void Icon_Draw(int icon, int x, int y) {
    const CImage picture(Icon_File(icon), PictureKey::Corner);
    if (picture) App.DrawImageTransparent(ClassCApp::ScreenLayer, picture, x + Origin.X, y + Origin.Y);
}

void PanelArea::CreateZones() {
    FirstZone = static_cast<uint8_t>(CurrentLayout.Zones.size());
    for (const auto& [top, height] : KeyFaces)
        ScreenLayout_AddZone(false, {Place.KeysX, KeysY + top, Place.KeysX + KeysWidth, KeysY + top + height}, 0, 0, 0);
    for (int row = 0; row < Place.Rows; row++)
        ScreenLayout_AddZone(false, Band(Place, row), ZoneCode::Panel, ZoneCode::Choose, static_cast<uint16_t>(row));
}

void Panel::Show() {
    Area.Current = this;
    Draw();
}

void Panel::Draw() {
    if (!IsCurrent()) return;
    const PanelPlace& place = Area.Place;
    const std::vector<uint32_t> keys = RowKeys();
    // A selected row that has gone or can't be touched any more is dropped before DrawKeys asks
    // HasSelection.
    if (std::ranges::count_if(keys, [&](uint32_t key) { return key == Selected && IsTouchable(key); }) == 0) EndEdit();
    // When rows have gone, this turns back to the last page: with 31 keys and 15 rows a Top of 45
    // becomes 30 / 15 * 15 = 30.
    if (Top >= keys.size()) Top = keys.empty() ? 0 : static_cast<uint32_t>(keys.size() - 1) / place.Rows * place.Rows;

    App.Hold(true);
    const Rect last = Band(place, place.Rows - 1);
    App.FillRect(ClassCApp::ScreenLayer,
                 OnScreen({place.X - NumberRoom, std::min(place.Y, TitleBand.Y0), last.X1, last.Y1}), Ground);
    DrawTitle();
    for (int row = 0; row < place.Rows; row++) {
        const uint32_t key = Top + row < keys.size() ? keys[Top + row] : 0;
        ScreenLayout_EnableZone(Area.FirstZone + KeyZones + row, key && IsActive && IsTouchable(key));
        if (!key) continue;
        // Must be known before DrawRow, as a colour sample is painted to suit the inversion that
        // follows.
        RowGetsInverted = key == Selected || (Marked && Marked->contains(key));
        DrawRow(key, Band(place, row).Y0);
        if (RowGetsInverted) App.InvertRect(ClassCApp::ScreenLayer, OnScreen(Band(place, row)));
    }
    DrawKeys({static_cast<uint32_t>(keys.size()), static_cast<uint32_t>(place.Rows), Top});
    App.Hold(false);
}

void Panel::DrawTitle() const {
    if (Title.IsEmpty()) return;
    App.FillRect(ClassCApp::ScreenLayer, OnScreen(TitleBand), TitleGround);
    Screen_DrawText(TitleBand.X0 + 3, TitleBand.Y0 + 1, Title.View(), {0, TitleInk}, TitleBand.Width() - 6);
}

void Panel::DrawKeys(const Pages& pages) const {
    const PanelKeys& keys = HasSelection() ? WithRow : Idle;
    const Point at{Area.Place.KeysX, KeysY};
    App.FillRect(ClassCApp::ScreenLayer, OnScreen({at.X, at.Y, at.X + KeysWidth - 1, at.Y + 345}), Ground);
    Icon_Draw(keys.Icon, at.X, at.Y);
    SetKey(Area.FirstZone + UpKey, pages.HasUp() ? ZoneCode::PageUp : 0);
    SetKey(Area.FirstZone + ActionKey, keys.Action);
    SetKey(Area.FirstZone + SecondKey, keys.Second);
    SetKey(Area.FirstZone + DownKey, pages.HasDown() ? ZoneCode::PageDown : 0);
}

void Panel::HandleEvent(const EventRecord& event) {
    const std::vector<uint32_t> keys = RowKeys();
    Pages pages{static_cast<uint32_t>(keys.size()), static_cast<uint32_t>(Area.Place.Rows), Top, true};
    if (event.Arg == ZoneCode::PageUp) pages.Up();
    if (event.Arg == ZoneCode::PageDown) pages.Down();
    if (event.Arg == ZoneCode::Choose && Top + event.KeyId < keys.size()) Toggle(keys[Top + event.KeyId]);
    if (pages.First != Top) EndEdit(); // the keys would work on a row that nobody sees
    Top = pages.First;
    Draw();
}

// When the set is full a further key is ignored without a message, but a marked one can still be
// taken out.
void Panel::Toggle(uint32_t key) {
    if (!Marked)
        Selected = key == Selected ? 0 : key;
    else if (!Marked->erase(key) && Marked->size() < MostMarked)
        Marked->insert(key);
}

// A key on the first page shows that page from its start; one further down becomes the top row.
// With 15 rows, index 7 gives Top 0 and index 20 gives Top 20. An unknown key leaves Top alone.
void Panel::BringIntoView(uint32_t key) {
    const std::vector<uint32_t> keys = RowKeys();
    const auto place = static_cast<uint32_t>(std::ranges::find(keys, key) - keys.begin());
    const auto rows = static_cast<uint32_t>(Area.Place.Rows);
    if (place < keys.size()) Top = place < rows ? 0 : place;
}

void Panel::Write(int x, int y, const Stringx& text, Colour ink, int right) const {
    const int lower = (Area.Place.RowHeight - Font(RowFont).Height() + 1) / 2;
    const int end = right ? right : Area.Place.X + Area.Place.Width;
    if (!text.IsEmpty()) Screen_DrawText(x, y + lower, text.View(), {RowFont, ink}, std::max(end - x, 0));
}

// Dark colours can't be read on the rows: a sample stands in front of the name.
void Panel::WriteColourName(int x, int y, const Stringx& name, uint32_t colour) const {
    constexpr int side = 16;
    const Rect sample = OnScreen({x, y + 3, x + side - 1, y + side + 2});
    // Inverted twice, the colour comes out right: 0x2C05BA is painted as 0xD3FA45, and Draw turns
    // it back.
    App.FillRect(ClassCApp::ScreenLayer, sample,
                 Color_FromIndex(static_cast<int>(colour)) ^ (RowGetsInverted ? 0xFFFFFF : 0));
    App.DrawRect(ClassCApp::ScreenLayer, sample, Ink);
    Write(x + side + 6, y, name, Ink);
}

void ListPanel::Select(uint32_t number) {
    Selected = number;
    BringIntoView(number);
}

std::vector<uint32_t> ListPanel::RowKeys() {
    std::vector<uint32_t> keys;
    for (const ListRow& row : Rows)
        if (!ShowsMarkedOnly || (Marked && Marked->contains(row.Number))) keys.push_back(row.Number);
    return keys;
}

void ListPanel::DrawRow(uint32_t key, int y) {
    constexpr int numberWidth = 50, gap = 10;
    // Relies on a key from RowKeys, which has a row for certain.
    const ListRow& row = *std::ranges::find(Rows, key, &ListRow::Number);
    const PanelPlace& place = Area.Place;
    const Stringx number("|l", {row.Shown ? row.Shown : row.Number});
    if (HasNumbers) Write(place.X + (number.Length() > 3 ? 2 : 16), y, number, Ink);
    const int x = place.X + (HasNumbers ? numberWidth : 0);
    if (row.Colour) return WriteColourName(x, y, row.Text, row.Colour);
    // Without ValueX the value ends 10 short of the row's end: in the default place one that is 40
    // wide starts at 450, and the text is cut at 440.
    const int valueX = ValueX ? ValueX : place.X + place.Width - gap - Font(RowFont).Width(row.Value.View());
    Write(x, y, row.Text, Ink, row.Value.IsEmpty() ? 0 : valueX - gap);
    Write(valueX, y, row.Value, Ink);
}
