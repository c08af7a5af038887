#include "service/diag/ZonePage.h"

#include "core/sync/Sync.h"

constexpr int Margin = 8; // no letter touches the edge

ZonePage::ZonePage(Point size, FontSpec font) : Canvas(size.X, size.Y), Letters(font) {
    Canvas.Fill(WholeArea, DiagColour::Ground);
}

size_t ZonePage::AddZone(DiagZone zone) {
    Zones.push_back(std::move(zone));
    return Zones.size() - 1;
}

DiagZone ZonePage::FittedZone(Point corner, const Stringx& text, std::function<void()> pressed) const {
    constexpr int padding = 20, height = 50;
    const int width = Font(Letters).Width(text.View()) + padding;
    return {{corner.X, corner.Y, corner.X + width - 1, corner.Y + height - 1}, text, std::move(pressed)};
}

void ZonePage::SetPicture(CImage picture, Point at) {
    Picture = std::move(picture);
    PictureAt = at;
}

void ZonePage::Repaint() {
    Canvas.Fill(WholeArea, DiagColour::Ground);
    if (Picture) Picture->Draw(Canvas, PictureAt);
    Row = 0;
    HasStatus = false;
    DrawZones();
}

void ZonePage::PaintZones() {
    const Font font(Letters);
    for (const DiagZone& zone : Zones) {
        if (zone.Frame == 0) continue;
        const Rect& box = zone.Place;
        Canvas.Fill(box, zone.Fill);
        Canvas.Frame(box, Theme::Line, zone.Frame);
        const Point at{box.X0 + (box.Width() - font.Width(zone.Text.View())) / 2,
                       box.Y0 + (box.Height() - font.Height()) / 2};
        font.Draw(Canvas, zone.Text.View(), at, DiagColour::Ink);
        if (zone.IsOn) Canvas.Invert(box);
    }
}

void ZonePage::DrawZones() {
    PaintZones();
    Publish();
}

void ZonePage::Write(const Stringx& text, int x, Colour ink) {
    Canvas.Fill({x, Row + Margin / 2, Width() - 1, Row + Margin / 2 + LineHeight() - 1}, DiagColour::Ground);
    Font(Letters).Draw(Canvas, text.View(), {x + Margin, Row + Margin / 2}, ink);
    DrawZones();
}

void ZonePage::Print(const Stringx& text, int x, Colour ink) {
    if (std::exchange(HasStatus, false)) Row += LineHeight();
    if (Row + LineHeight() + Margin > Height()) Repaint();
    Stringx line = text;
    line.ReplaceChar('\t', ' ');
    Write(line, x, ink);
    Row += LineHeight();
}

void ZonePage::PrintAt(const Stringx& text, int x, int y) {
    Row = y;
    HasStatus = false;
    Print(text, x);
}

void ZonePage::PrintStatus(const Stringx& text) {
    HasStatus = true;
    Write(text, 0, DiagColour::Ink);
}

int ZonePage::PrintCentred(const Stringx& text, int y, Colour ink) {
    const Font font(Letters);
    for (const Stringx& line : text.SplitAny("_\n")) {
        font.Draw(Canvas, line.View(), {(Width() - font.Width(line.View())) / 2, y}, ink);
        y += 2 * font.Height();
    }
    Publish();
    return y;
}

void ZonePage::Flash(Rect area, int ms) {
    Canvas.Invert(area);
    Publish();
    Thread_Sleep(ms);
    Canvas.Invert(area);
    Publish();
}

void ZonePage::HandlePointer(Point at, TouchPhase phase) {
    if (phase == TouchPhase::Release && AwaitsRelease) std::exchange(AwaitsRelease, nullptr)(LastPress, at);
    if (phase != TouchPhase::Press) return;
    LastPress = at;
    std::vector<DiagZone> hit; // copies: what a zone does may change the zones
    std::ranges::copy_if(Zones, std::back_inserter(hit),
                         [&](const DiagZone& zone) { return zone.Place.Holds(at) && !(zone.Latches && zone.IsOn); });
    for (const DiagZone& zone : hit) {
        AwaitsRelease = zone.Released;
        Answer(zone);
        if (zone.Pressed) zone.Pressed();
    }
}
