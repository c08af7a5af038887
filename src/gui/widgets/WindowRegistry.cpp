#include "gui/widgets/WindowRegistry.h"

#include "core/Trace.h"

namespace {

constexpr int LeastSwipe = 50; // pixels

std::vector<WindowRecord*> Windows; // the newest last
size_t Covered = 0;                 // so many of the oldest lie below what is open now
bool CanBeHit = true;
const WindowRecord* Found = nullptr;
uint16_t LastZone = NoZone;

// A press on a zone that reacts to swipes waits for its release.
struct {
    const WindowRecord* Window = nullptr;
    Point At;
    std::array<uint16_t, 5> Zones; // one for each kind of swipe
} Press;

uint16_t& PressedZone(Swipe swipe) { return Press.Zones[static_cast<size_t>(swipe)]; }

bool Holds(const WindowRecord& window, Point at) {
    return InsideEdges({window.X0, window.Y0, window.X1, window.Y1}, at);
}

// Notes the zones below the point. True: one of them reacts to swipes.
bool NotePress(const WindowRecord& window, Point at) {
    Press.Window = &window;
    Press.At = at;
    Press.Zones.fill(NoZone);
    bool swipes = false;
    for (size_t i = window.Zones.size(); i-- > 0;) { // the first one wins
        const WindowZone& zone = window.Zones[i];
        if (!zone.On || !InsideEdges({zone.X0, zone.Y0, zone.X1, zone.Y1}, at)) continue;
        if (zone.Mode > Swipe::Right) continue;
        PressedZone(zone.Mode) = static_cast<uint16_t>(i);
        swipes |= zone.Mode != Swipe::Tap;
    }
    return swipes;
}

std::optional<ZoneEvent> Fire(const WindowRecord& window, Swipe swipe) {
    const uint16_t zone = PressedZone(swipe);
    Press.Window = nullptr;
    if (zone >= window.Zones.size()) return std::nullopt;
    LastZone = zone;
    const WindowZone& hit = window.Zones[zone];
    return ZoneEvent{hit.Code, hit.Arg, hit.Value};
}

} // namespace

uint16_t Window_ZoneRoom(char type) {
    switch (type) {
    case 'B': return 1;  // buttons
    case 'M': return 2;  // message boxes
    case 'U': return 25; // popup menus
    case 'K': return 60; // on-screen keyboards
    case 'E':
    case 'G': // grids
    case 'I':
    case 'L':
    case 'k': return 50;
    default: return 0;
    }
}

bool Window_Register(WindowRecord& window) {
    if (Windows.size() >= MostWindows) {
        Trace(TraceClass::Display, TraceLevel::Error, "Window_Register", "there are %d windows already", {MostWindows});
        return false;
    }
    Windows.push_back(&window);
    return true;
}

void Window_Remove(WindowRecord& window) {
    const auto place = std::ranges::find(Windows, &window);
    if (place == Windows.end()) return;
    if (place - Windows.begin() < static_cast<ptrdiff_t>(Covered)) Covered--;
    Windows.erase(place);
    if (Found == &window) Found = nullptr;
    if (Press.Window == &window) Press.Window = nullptr;
}

bool Window_HitTest(Point at) {
    Found = nullptr;
    if (!CanBeHit) return false;
    for (size_t i = Windows.size(); i-- > Covered && !Found;) {
        const WindowRecord& window = *Windows[i];
        if (!window.Visible) continue;
        if (Holds(window, at)) Found = &window;
        if (window.Modal) break;
    }
    return Found;
}

std::optional<ZoneEvent> Window_HitZone(Point at, TouchPhase phase) {
    if (!Found) return std::nullopt;
    const WindowRecord& window = *Found;
    at = {at.X - window.X0, at.Y - window.Y0};
    if (phase == TouchPhase::Release) {
        if (Press.Window != &window) return std::nullopt;
        return Fire(window, Swipe_Direction(Press.At, at));
    }
    const bool waitsForRelease = NotePress(window, at) && Touch_GetReportRelease();
    return waitsForRelease ? std::nullopt : Fire(window, Swipe::Tap);
}

size_t Window_CoverAll() { return std::exchange(Covered, Windows.size()); }
void Window_Uncover(size_t before) { Covered = std::min(before, Windows.size()); }

uint16_t Window_LastZone() { return LastZone; }
bool Window_EnableHits(bool on) { return std::exchange(CanBeHit, on); }

Swipe Swipe_Direction(Point from, Point to) {
    if (std::abs(to.X - from.X) >= LeastSwipe) return to.X > from.X ? Swipe::Right : Swipe::Left;
    if (std::abs(to.Y - from.Y) >= LeastSwipe) return to.Y > from.Y ? Swipe::Down : Swipe::Up;
    return Swipe::Tap;
}
