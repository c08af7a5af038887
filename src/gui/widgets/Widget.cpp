#include "gui/widgets/Widget.h"

#include "core/Trace.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/draw/IconFile.h"

namespace {

// Special places in window files
constexpr uint16_t Centred = 0xFFFF, AtBottom = 0xFFFE;

bool Damaged(const Path& path, const char* what) {
    Trace(TraceClass::Display, TraceLevel::Error, "CWidget::LoadWindow", "%s: %s", {path, what});
    return false;
}

} // namespace

bool CWidget::Create(Rect area, char type) {
    if (Window) return false;
    auto window = std::make_unique<WindowRecord>();
    window->Type = type;
    window->ZoneRoom = Window_ZoneRoom(type);
    window->Visible = true;
    if (!Window_Register(*window)) return false;
    Window = std::move(window);
    MoveTo(area);
    return true;
}

bool CWidget::LoadWindow(const Path& path, Room furtherData) {
    if (Window) return false;
    const auto file = File_Read(path);
    if (!file) return Damaged(path, "no such window");
    if (file->size() < sizeof(WindowHeader)) return Damaged(path, "cut off");
    auto window = std::make_unique<WindowRecord>();
    std::copy_n(file->begin(), sizeof(WindowHeader),
                reinterpret_cast<uint8_t*>(static_cast<WindowHeader*>(window.get())));

    const Bytes rest = Bytes(*file).subspan(sizeof(WindowHeader));
    const size_t zones = window->ZoneCount * sizeof(WindowZone);
    if (window->ZoneCount > Window_ZoneRoom(window->Type))
        return Damaged(path, "more zones than its type has room for");
    if (rest.size() < zones + furtherData.size()) return Damaged(path, "cut off");
    window->ZoneRoom = Window_ZoneRoom(window->Type);
    window->Zones.resize(window->ZoneCount);
    std::copy_n(rest.begin(), zones, reinterpret_cast<uint8_t*>(window->Zones.data()));
    std::copy_n(rest.begin() + static_cast<ptrdiff_t>(zones), furtherData.size(), furtherData.begin());
    if (!Window_Register(*window)) return false;
    Window = std::move(window);
    PlaceWindow();
    return true;
}

// A centred window gives its size in place of its far corner.
void CWidget::PlaceWindow() {
    WindowRecord& w = *Window;
    if (w.X0 == Centred) {
        w.X0 = (App.Width() - w.X1) / 2;
        w.X1 += w.X0;
    }
    if (w.Y0 == Centred || w.Y0 == AtBottom) {
        const int free = App.Height() - w.Y1;
        w.Y0 = w.Y0 == AtBottom ? free : free / 2;
        w.Y1 += w.Y0;
    }
    Width = w.X1 - w.X0;
    Height = w.Y1 - w.Y0;
}

void CWidget::Destroy() {
    if (Window) Window_Remove(*Window);
    Window.reset();
    Below.Forget();
}

Rect CWidget::Area() const { return Window ? Rect{Window->X0, Window->Y0, Window->X1, Window->Y1} : Rect{}; }

void CWidget::MoveTo(Rect area) {
    if (!Window) return;
    Window->X0 = area.X0;
    Window->Y0 = area.Y0;
    Window->X1 = area.X1;
    Window->Y1 = area.Y1;
    Width = area.X1 - area.X0;
    Height = area.Y1 - area.Y0;
}

void CWidget::SetVisible(bool on) {
    if (Window) Window->Visible = on;
}

void CWidget::SetModal(bool on) {
    if (Window) Window->Modal = on;
}

uint16_t CWidget::AddZone(Rect area, ZoneEvent event, bool on, Swipe mode) {
    if (!Window || Window->Zones.size() >= Window->ZoneRoom) return NoZone;
    WindowZone zone{};
    zone.On = on;
    zone.Mode = mode;
    zone.X0 = area.X0;
    zone.Y0 = area.Y0;
    zone.X1 = area.X1;
    zone.Y1 = area.Y1;
    zone.Code = event.Code;
    zone.Arg = event.Arg;
    zone.Value = event.Value;
    Window->Zones.push_back(zone);
    return static_cast<uint16_t>(Window->Zones.size() - 1);
}

void CWidget::EnableZone(size_t zone, bool on) {
    if (Window && zone < Window->Zones.size()) Window->Zones[zone].On = on;
}

void CWidget::ClearZones() {
    if (Window) Window->Zones.clear();
}

bool CWidget::SetImage(const Path& path, PictureKey key) {
    if (!Picture.Load(path, key)) return false;
    Width = static_cast<uint16_t>(Picture.Width());
    Height = static_cast<uint16_t>(Picture.Height());
    if (Window && !Window->X1) Window->X1 = Window->X0 + Width;
    if (Window && !Window->Y1) Window->Y1 = Window->Y0 + Height;
    return true;
}

bool CWidget::LoadIcon(int number) { return Picture.Load(Icon_File(number), PictureKey::Corner); }

bool CWidget::DrawAt(int x, int y) {
    if (x > App.Width() || y > App.Height()) return false;
    if (SavesBackground) SaveBelow(x, y);
    if (Picture && !App.DrawImageTransparent(ClassCApp::ScreenLayer, Picture, x, y))
        App.DrawImage(ClassCApp::ScreenLayer, Picture, x, y); // it has no colour that lets through
    return true;
}

bool CWidget::DrawTransparentAt(int x, int y) {
    if (x > App.Width() || y > App.Height()) return false;
    SaveBelow(x, y);
    if (Picture) App.DrawImageTransparent(ClassCApp::ScreenLayer, Picture, x, y);
    return true;
}

void CWidget::SaveBelow(int x, int y) {
    if (Width && Height) Below.Save({x, y, x + Width - 1, y + Height - 1});
}

void CWidget::Hide() {
    Below.Restore();
    SetVisible(false);
}

void CWidget::DropBackground() {
    Below.Forget();
    SetVisible(false);
}
