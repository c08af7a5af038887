#include "gui/input/Touch.h"

#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/WindowRegistry.h"

#include <set>

namespace {

constexpr int DoublePressMs = 300;

uint8_t Mode = 0;
bool ReportsRelease = false, HitsWindows = true, UsesPanel = true;
std::optional<Point> LeftOver; // touched while a double press was waited for
const std::set<Command> WithDoublePress{Command::Clear, Command::Quantity, Command::Subtotal,
                                        Command::Track, Command::Store,    Command::Bills};

// What a finger has touched isn't there any more: the screen, the page of keys or the box has changed. Its second tap
// must not hit what has come in the place, as "Receipt" in that of "OK".
std::optional<Point> LastTap;
bool WasTapped = false; // since the queue was flushed
struct {
    Rect Place{};
    uint32_t Since = 0;
} Gone;

// A box that closes by itself: the finger may be on its way to "OK" already.
struct {
    Rect Ok{};
    uint32_t Since = 0;
} Early;

// It opens that table. Only one without a number has something else to do for a double press.
bool NamesTable(const KeypadKey& key) { return key.Kind == Command::Track && key.LowValue(); }

bool IsSecondTap(Point at, uint32_t when) {
    return InsideEdges(Gone.Place, at) && static_cast<int32_t>(when - Gone.Since) < DoublePressMs;
}

void Queue(uint8_t options, bool on) {
    const uint8_t others = App.GetTouchOptions() & ~options;
    App.SetTouchOptions(on ? others | options : others);
}

PressKind SecondPress(Rect key, TouchOn on) {
    for (const uint32_t start = Ticks_Now(); Ticks_Now() - start < uint32_t{DoublePressMs}; Thread_Sleep(10)) {
        const Touch touch = Touch_ReadPoint(true);
        if (touch.On == TouchOn::Nothing) continue;
        if (touch.On == on && InsideEdges(key, touch.At)) {
            App_IdleWait();
            return PressKind::Double;
        }
        LeftOver = LastTap;
        break;
    }
    return PressKind::Single;
}

Touch FindTouched(Point at, TouchPhase phase) {
    if (HitsWindows && Window_HitTest(at)) return {TouchOn::Window, at, phase};
    if (Mode == 0 && phase != TouchPhase::Press) return {TouchOn::Nothing, at, phase};
    if (Screen_PointInLayout(at)) return {TouchOn::Layout, Screen_ToLayout(at), phase};
    return {TouchOn::Outside, at, phase};
}

} // namespace

Touch Touch_ReadPoint(bool pressesOnly) {
    Point at;
    const TouchPhase phase = Touch_Read(at);
    const bool isMeant = phase == TouchPhase::Press || (phase != TouchPhase::None && !pressesOnly);
    return isMeant ? FindTouched(at, phase) : Touch{TouchOn::Nothing, at, phase};
}

Touch Touch_Next() {
    if (!LeftOver) return Touch_ReadPoint();
    Gone = {}; // it was the last tap, but the one before has changed the screen
    return FindTouched(*std::exchange(LeftOver, std::nullopt), TouchPhase::Press);
}

TouchPhase Touch_Read(Point& at) {
    TouchMessage message;
    App.Touches.Get(message);
    at = {message.X, message.Y};
    if (IsSecondTap(at, App.Touches.LastPostTick())) return TouchPhase::None; // it may have waited for a busy till
    if (message.Phase == TouchPhase::Press) {
        LastTap = at;
        WasTapped = true;
        Gone = {};
    }
    return message.Phase;
}

void Touch_Flush() {
    App.Touches.Clear();
    LeftOver.reset();
    WasTapped = false;
}

void Touch_ChangeScreen() {
    constexpr int reach = 20;
    if (!LastTap) return;
    const auto [x, y] = *LastTap;
    if (!InsideEdges(Gone.Place, *LastTap)) Gone.Place = {x - reach, y - reach, x + reach, y + reach};
    Gone.Since = Ticks_Now();
}

void Touch_Close() {
    if (WasTapped) Touch_ChangeScreen();
    Touch_Flush();
}

void Touch_CloseEarly(Rect ok) { Early = {ok, Ticks_Now()}; }

bool Touch_HasJustClosed(Point at) {
    constexpr int onItsWayMs = 1000;
    return IsSecondTap(at, Ticks_Now()) ||
           (InsideEdges(Early.Ok, at) && Ticks_Now() - Early.Since < uint32_t{onItsWayMs});
}

int Touch_DoublePressTime(const KeypadKey& key) {
    return WithDoublePress.contains(key.Kind) && !NamesTable(key) ? DoublePressMs : 0;
}

PressKind Touch_DoublePressWait(const KeypadKey& key) {
    LeftOver.reset();
    if (key.Kind == Command::LinkPage || NamesTable(key)) Touch_ChangeScreen();
    return Touch_DoublePressTime(key) ? SecondPress(key.Place, TouchOn::Outside) : PressKind::Plain;
}

// For the keys that an editor shows on its layout.
PressKind Touch_WaitForSecondPress(Rect key) { return SecondPress(key, TouchOn::Layout); }

void Touch_SetMode(uint8_t mode) {
    Mode = mode;
    Queue(Presses | Releases, true);
    Queue(Drags, mode != 0);
}

uint8_t Touch_GetMode() { return Mode; }

void Touch_SetReportRelease(bool on) {
    ReportsRelease = on;
    Queue(Releases | SecondReleases, on);
}

bool Touch_GetReportRelease() { return ReportsRelease; }

void Touch_EnableWindowHits(bool on) {
    Touch_Flush();
    HitsWindows = on;
}

void Screen_UsePanelButtons(bool on) { UsesPanel = on; }
bool Screen_UsesPanelButtons() { return UsesPanel; }
