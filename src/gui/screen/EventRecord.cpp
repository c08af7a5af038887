#include "gui/screen/EventRecord.h"

#include "data/keys/KeypadLayout.h"
#include "gui/draw/Display.h"
#include "gui/input/KeyReader.h"
#include "gui/screen/KeyEntry.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/WindowRegistry.h"
#include "platform/Trouble.h"

#include <deque>

namespace {

constexpr uint16_t TableMap = 28; // the screen whose disabled keys can be touched

// The touch to look at: one that a program left, one that a double press left over, or the next one.
Touch NextTouch(EventRecord& event) {
    if (event.Replay) return {TouchOn::Layout, {event.TouchX, event.TouchY}, TouchPhase::None};
    event.TouchX = event.TouchY = EventRecord::NoTouch;
    return Touch_Next();
}

void NotePhase(EventRecord& event, TouchPhase phase) {
    const bool reported = Touch_GetMode() == 1;
    event.Pressed = reported && phase == TouchPhase::Press;
    event.Released = reported && phase == TouchPhase::Release;
    event.Dragged = reported && phase == TouchPhase::Drag;
}

bool Fire(EventRecord& event, const ZoneEvent& zone) {
    event.Code = zone.Code;
    event.Arg = zone.Arg;
    event.KeyId = zone.Value;
    return true;
}

bool Accepts(const TouchZone& zone, TouchPhase phase) {
    if (Touch_GetMode() != 1) return true;
    switch (phase) {
    case TouchPhase::Press: return zone.OnPress;
    case TouchPhase::Release: return zone.OnRelease;
    case TouchPhase::Drag: return zone.OnDrag;
    default: return true;
    }
}

bool TouchLayout(EventRecord& event, const Touch& touch) {
    const bool replay = event.Replay;
    event.Replay = false;
    const auto& zones = CurrentLayout.Zones;
    const auto hit = std::find_if(zones.begin(), zones.end(), [&](const TouchZone& zone) {
        return zone.On && zone.Area().Holds(touch.At) && Accepts(zone, touch.Phase);
    });
    if (hit == zones.end()) return false;
    if (!replay && Touch_GetMode() != 1) App_IdleWait();
    event.ZoneIndex = static_cast<uint16_t>(hit - zones.begin());
    return Fire(event, {hit->Code, hit->Arg, hit->Value});
}

void PressKey(EventRecord& event, const KeypadKey& key) {
    const int flash = std::max(ClassCApp::ShortestFlash, Touch_DoublePressTime(key));
    if (!event.NoPressFeedback) App.Flash(key.Place, flash);
    App_IdleWait();
    const bool countsParts = key.Kind == Command::Track && event.KeyLayerPanel->Kind == PageKind::Payment;
    event.DoublePress = !countsParts && Touch_DoublePressWait(key) == PressKind::Double; // each touch counts one
}

bool TouchPanel(EventRecord& event, Point at) {
    if (!event.KeyLayerPanel) return false;
    const bool disabledToo = event.DisabledKeysToo || event.CurScreen == TableMap;
    const auto keys = event.KeyLayerPanel->All();
    const auto hit = std::find_if(keys.begin(), keys.end(), [&](const KeypadKey& key) {
        return (key.On || disabledToo) && InsideEdges(key.Place, at);
    });
    if (hit == keys.end()) return false;
    event.KeyChar = static_cast<uint8_t>(hit - keys.begin());
    event.Code = EventCode::PanelKey;
    PressKey(event, *hit);
    return true;
}

void Capture(EventRecord& event, char letter) {
    constexpr size_t most = sizeof event.CaptureText - 1;
    if (letter != '\r') {
        if (event.CaptureLength < most) event.CaptureText[event.CaptureLength++] = letter;
        return;
    }
    event.CaptureText[event.CaptureLength] = '\0';
    event.Capturing = false;
    event.Code = EventCode::Captured;
    event.Arg = '\r';
    event.KeyId = 0;
}

KeyReader& Keys() {
    static KeyReader reader(App.Keys);
    return reader;
}

// What begins with one of the signs comes from a reader, and is put together.
bool ReadKey(EventRecord& event, std::string_view readerSigns) {
    uint8_t letter = 0;
    if (!Keys().Read(letter)) return false;
    LastTrouble = Trouble::None;
    event.KeyChar = letter;
    event.Code = EventCode::None;
    if (!readerSigns.empty() && event.Capturing) {
        Capture(event, static_cast<char>(letter));
        return true;
    }
    if (readerSigns.find(static_cast<char>(letter)) != readerSigns.npos) {
        event.Capturing = true;
        event.CaptureLength = 0;
        event.CapturePrefix = static_cast<char>(letter);
        return true;
    }
    const WindowKey::Name special = Keys().Special();
    event.Code = EventCode::Typed;
    event.Arg = special == WindowKey::Character ? letter : KeyReader::SpecialKey;
    event.KeyId = special == WindowKey::Character ? 0 : special;
    return true;
}

std::deque<Stringx> ScannedMeanwhile;

} // namespace

bool Event_Poll(EventRecord& event) {
    event.TouchSeen = event.DoublePress = false;
    event.Code = EventCode::None;
    event.KeyChar = EventRecord::NoKey;

    const Touch touch = NextTouch(event);
    if (touch.On == TouchOn::Nothing) {
        event.ZoneIndex = EventRecord::NoZone;
        return false;
    }
    LastTrouble = Trouble::None;
    NotePhase(event, touch.Phase);
    event.TouchX = static_cast<uint16_t>(touch.At.X);
    event.TouchY = static_cast<uint16_t>(touch.At.Y);
    if (touch.On == TouchOn::Window) {
        const auto zone = Window_HitZone(touch.At, touch.Phase);
        return zone && Fire(event, *zone);
    }
    StatusBar.EndAlert();
    event.TouchSeen = true;
    const bool onPanel = touch.On == TouchOn::Outside && Screen_UsesPanelButtons();
    if (onPanel && Touch_HasJustClosed(touch.At)) return false;
    return onPanel ? TouchPanel(event, touch.At) : TouchLayout(event, touch);
}

bool Event_ReadKey(EventRecord& event, bool raw) { return ReadKey(event, raw ? "" : "$&+E"); }

bool Event_ReadAnswer(EventRecord& event) {
    if (!ReadKey(event, "$")) return false; // people type the other signs
    if (event.Code == EventCode::Captured) Event_KeepScanned(event);
    return event.Code == EventCode::Typed;
}

void Event_KeepScanned(const EventRecord& event) { ScannedMeanwhile.emplace_back(event.CaptureText); }

bool Event_TakeScanned(EventRecord& event) {
    if (event.Capturing || ScannedMeanwhile.empty()) return false; // it would be mixed with what is scanned now
    ScannedMeanwhile.front().CopyTo(event.CaptureText, '\0');
    ScannedMeanwhile.pop_front();
    event.Code = EventCode::Captured;
    event.KeyId = 0;
    return true;
}

void Event_ForgetScanned() { ScannedMeanwhile.clear(); }

uint8_t Event_TypedKey(const EventRecord& event) {
    if (event.Arg != KeyReader::SpecialKey) return event.Arg;
    if (event.KeyId == WindowKey::Backspace) return Key::Backspace;
    return event.KeyId == WindowKey::Escape ? Key::Escape : Key::None;
}

bool Event_TakePending(EventRecord& event) {
    if (!event.PendingCode) return false;
    event.Code = std::exchange(event.PendingCode, 0);
    return true;
}
