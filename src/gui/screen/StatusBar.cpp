#include "gui/screen/StatusBar.h"

#include "core/Colours.h"
#include "core/DateTime.h"
#include "core/sync/Sync.h"
#include "data/bill/BillNumbers.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "zones/Theme.h"

CStatusBar StatusBar;

namespace {

constexpr int LineHeight = 12, TextBelowEdge = 2;
constexpr size_t LongestText = 29, OperatorItem = 8;
constexpr uint8_t AlertGround = 3, BlinkGround = 13, PlainGround = 2; // of the palette
constexpr Colour MessageGround = Theme::Gold, White = 0xFFFFFF, Black = 0;

Lock MessagesGuard; // who prints for other tills adds to them while the band is drawn

bool IsClock(StatusKind kind) { return kind <= StatusKind::ClockSmallBelow; }
bool IsBelow(StatusKind kind) { return kind == StatusKind::ClockSmallBelow || kind == StatusKind::TextSmallBelow; }
bool HasRoomBelow(StatusKind kind) { return kind == StatusKind::ClockSmall || kind == StatusKind::TextSmall; }
bool IsSmall(StatusKind kind) { return IsBelow(kind) || HasRoomBelow(kind); }

Stringx ClockText(PackedClock now) {
    return Stringx("|2#/|2#/|2#|3B|2#:|2#", {now.Day, now.Month, now.Year, now.Hour, now.Minute});
}

} // namespace

void CStatusBar::Init(int x, int y, int width, uint8_t ground) {
    *this = CStatusBar();
    Band = {x, y, x + width - 1, y + Height - 1};
    NormalGround = ground;
}

uint8_t CStatusBar::AddItem(StatusKind kind, uint16_t width, uint8_t colour, const Path& picture) {
    if (Items.size() == MostItems) return NoItem;
    Item item{kind, 0, width, colour};
    if (!Items.empty()) {
        const Item& before = Items.back();
        item.X = before.X + (IsBelow(kind) && HasRoomBelow(before.Kind) ? 0 : before.Width);
    }
    if (kind == StatusKind::Picture) {
        item.Shown = false;
        item.X = width;
        item.Picture.Load(picture, PictureKey::White);
        item.Width = item.Picture.Width();
    }
    HasClock |= IsClock(kind);
    Items.push_back(std::move(item));
    return static_cast<uint8_t>(Items.size() - 1);
}

void CStatusBar::SetText(uint8_t item, const Stringx& text, uint8_t colour) {
    if (item >= Items.size()) return;
    Items[item].Text = text.View().substr(0, LongestText);
    if (colour != KeepColour) Items[item].Colour = colour;
    Changed = true;
}

void CStatusBar::SetOperator(const Stringx& name, uint16_t id, bool plain) {
    constexpr uint16_t nameOnly = 0xFFFF;
    if (id == nameOnly)
        SetText(OperatorItem, Stringx("|t", {name}));
    else if (!plain && MayBePart(id))
        SetText(OperatorItem, Stringx("|t |i.|i", {name, TableOfPart(id), PartOf(id)}));
    else
        SetText(OperatorItem, Stringx("|t |i", {name, id}));
}

void CStatusBar::Cover(uint8_t item, const Stringx& text) {
    CoveredItem = item;
    CoverText = text.View().substr(0, LongestText);
    CoverText.Trim();
    Changed = true;
}

void CStatusBar::ShowItem(uint8_t item, bool on) {
    if (item < Items.size()) Items[item].Shown = on;
    Changed = true;
}

void CStatusBar::Alert() {
    Ground = AlertGround;
    Changed = true;
}

void CStatusBar::EndAlert() {
    if (Ground != AlertGround) return;
    Ground = NormalGround;
    Changed = true;
}

void CStatusBar::Blink(bool on) {
    Blinking = on;
    Ground = NormalGround;
    Changed = true;
}

void CStatusBar::AddMessage(uint32_t code, const Stringx& text) {
    const Held held(MessagesGuard);
    Messages.push_back({code, text});
}

void CStatusBar::RemoveMessage(uint32_t code) {
    const Held held(MessagesGuard);
    std::erase_if(Messages, [code](const Message& message) { return message.Code == code; });
    Changed = true;
}

bool CStatusBar::Refresh(bool force) {
    const PackedClock now = Clock_ReadPacked();
    const bool newMinute = HasClock && now.Minute != Minute;
    Minute = static_cast<uint8_t>(now.Minute);
    Changed |= newMinute || force;
    if (Items.empty() || (!HasPlace && !force)) return newMinute;
    if (now.Second != Second && NewSecond(static_cast<uint8_t>(now.Second))) return newMinute;
    if (!Changed) return newMinute;

    App.Hold(true);
    App.FillRect(ClassCApp::ScreenLayer, Band, Color_FromIndex(Ground));
    const Stringx clock = ClockText(now);
    for (const Item& item : Items) DrawItem(item, clock);
    DrawCover();
    App.Hold(false);
    Changed = false;
    return newMinute;
}

// True: a message is shown in place of the band.
bool CStatusBar::NewSecond(uint8_t second) {
    Second = second;
    if (Blinking) {
        Ground = Ground == PlainGround ? BlinkGround : PlainGround;
        Changed = true;
    }
    const Held held(MessagesGuard);
    if (Messages.empty() && !MessageShown) return false;
    MessageShown = !MessageShown && !Messages.empty();
    if (MessageShown) DrawMessage();
    Changed |= !MessageShown;
    return MessageShown;
}

void CStatusBar::DrawMessage() {
    NextMessage %= Messages.size();
    App.FillRect(ClassCApp::ScreenLayer, Band, MessageGround);
    Screen_DrawText(Band.X0, Band.Y0 + TextBelowEdge, Messages[NextMessage++].Text.View(), {.Font = 0, .H = 'C'},
                    Band.Width(), From::Corner);
}

// Light texts can't be read on the orange of an alert.
Colour CStatusBar::InkFor(Colour usual) const { return Ground == AlertGround ? Black : usual; }

void CStatusBar::DrawItem(const Item& item, const Stringx& clock) const {
    if (!item.Shown) return;
    if (item.Kind == StatusKind::Picture) {
        App.DrawImage(ClassCApp::ScreenLayer, item.Picture, item.X, Band.Y0);
        return;
    }
    const int y = Band.Y0 + (IsBelow(item.Kind) ? LineHeight : IsSmall(item.Kind) ? 0 : TextBelowEdge);
    const TextStyle style{.Font = IsSmall(item.Kind) ? 4 : 0, .Ink = InkFor(Color_FromIndex(item.Colour))};
    const Stringx& text = IsClock(item.Kind) ? clock : item.Text;
    const int gap = item.Kind == StatusKind::Text ? 6 : 0; // two names side by side must not read as one
    Screen_DrawText(item.X, y, text.View(), style, item.Width - gap, From::Corner);
}

// Over all of the next items, too, if the text needs their room: half a word would stay beside it.
void CStatusBar::DrawCover() const {
    constexpr int gap = 8;
    if (CoveredItem >= Items.size()) return;
    const int x = Items[CoveredItem].X, width = Font(0).Width(CoverText.View());
    int end = x + Items[CoveredItem].Width;
    for (size_t i = CoveredItem + 1U; i < Items.size() && Items[i].X < x + width + gap; i++)
        end = std::max(end, Items[i].X + Items[i].Width);
    App.FillRect(ClassCApp::ScreenLayer, {x, Band.Y0, end - 1, Band.Y1}, Color_FromIndex(Ground));
    Screen_DrawText(x, Band.Y0 + TextBelowEdge, CoverText.View(), {.Font = 0, .Ink = InkFor(White)}, end - x,
                    From::Corner);
}
