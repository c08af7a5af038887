// All windows that can be touched, the newest on top. Buttons, grids and panels are windows.
#pragma once

#include "gui/input/Touch.h"

#include <optional>
#include <vector>

enum class Swipe : uint8_t { Tap, Up, Down, Left, Right };

// What a touched zone tells the screen.
struct ZoneEvent {
    uint8_t Code = 0, Arg = 0;
    uint16_t Value = 0;
    bool operator==(const ZoneEvent&) const = default;
};

struct [[gnu::packed]] WindowZone {
    uint8_t On : 1;
    Swipe Mode : 3;
    uint8_t : 4;
    uint8_t Reserved;
    uint16_t X0, Y0, X1, Y1; // from the window's corner; the edges don't belong to it
    uint8_t Code, Arg;
    uint16_t Value;
};
static_assert(sizeof(WindowZone) == 14 && alignof(WindowZone) == 1);

struct [[gnu::packed]] WindowHeader {
    char Type; // says how many zones the window has room for
    uint8_t Reserved1;
    uint16_t X0, Y0, X1, Y1;
    uint16_t ZoneCount, ZoneRoom;
    Colour Back, Ink; // of the texts that its owner writes on it
    uint8_t Font;
    uint8_t Reserved23;
    uint8_t Visible : 1;
    uint8_t Modal : 1; // nothing below it can be touched
    uint8_t : 6;
    uint8_t Reserved25[3];
};
static_assert(sizeof(WindowHeader) == 28 && alignof(WindowHeader) == 1);

struct WindowRecord : WindowHeader {
    std::vector<WindowZone> Zones;
};

constexpr size_t MostWindows = 450;
constexpr uint16_t NoZone = 0xFFFF;

bool Window_Register(WindowRecord&); // false: there are 450 already
void Window_Remove(WindowRecord&);
uint16_t Window_ZoneRoom(char type);

bool Window_HitTest(Point);                                 // is there a window below the point?
std::optional<ZoneEvent> Window_HitZone(Point, TouchPhase); // the zone of the window that was found last
uint16_t Window_LastZone();                                 // index of the zone that fired last
size_t Window_CoverAll();                                   // only newer windows can be touched from now on
void Window_Uncover(size_t before);                         // before: what CoverAll gave
bool Window_EnableHits(bool on);                            // gives what was set before
Swipe Swipe_Direction(Point from, Point to);
