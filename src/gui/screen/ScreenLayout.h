// The touch zones and the background of a screen: "<name>.bin" and "<name>.bmp" in the screen folder.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <optional>
#include <string>
#include <vector>

struct [[gnu::packed]] TouchZone {
    uint8_t On : 1;
    uint8_t OnPress : 1, OnRelease : 1, OnDrag : 1; // heeded while touch phases are reported
    uint8_t : 4;
    uint16_t X0, Y0, X1, Y1; // from the layout's corner; the last column and row belong to it
    uint8_t Code, Arg;
    uint16_t Value;

    Rect Area() const { return {X0, Y0, X1, Y1}; }
};
static_assert(sizeof(TouchZone) == 13 && alignof(TouchZone) == 1);

struct [[gnu::packed]] LayoutHeader {
    uint16_t X, Y, Width, Height;
    uint8_t Reserved;
    uint16_t Count : 15;
    uint16_t Flag : 1;
};
static_assert(sizeof(LayoutHeader) == 11 && alignof(LayoutHeader) == 1);

struct ScreenLayout {
    static constexpr size_t MostZones = 200;
    static constexpr uint8_t NoZone = 255;
    LayoutHeader Header{};
    std::vector<TouchZone> Zones;
};

extern ScreenLayout CurrentLayout;

void ScreenList_Load(); // names of the screens, from "LSTALLOC.txt"
Path ScreenFile(uint16_t screen, const char* extension, const Path& folder = {}); // empty: there is no such screen
bool ScreenLayout_Load(uint16_t screen, ScreenLayout&);
void Screen_DrawBackground(int x, int y, int width, int height, uint16_t screen);
void Screen_DrawById(uint16_t screen);
void Screen_DrawPart(uint16_t screen, Rect); // of a background that begins in the corner

// Of the current layout. A zone that isn't there is empty, and off.
TouchZone ScreenLayout_Zone(size_t index);
void ScreenLayout_EnableZone(size_t index, bool on);
void ScreenLayout_EnableZones(size_t first, size_t last, bool on); // two zones at least
void ScreenLayout_EnableAll(bool on);
uint8_t ScreenLayout_AddZone(bool on, Rect, uint8_t code, uint8_t arg, uint16_t value); // NoZone: there are 200
void ScreenLayout_Clear();

void Screen_SetOrigin(int x, int y, int width, int height);
bool Screen_FillsDisplay(); // then the status bar belongs to it
Point Screen_ToLayout(Point);
bool Screen_PointInLayout(Point);

// For a screen that opens over another one. There is one place: a second save replaces the first.
void ScreenLayout_Save(bool area, bool layout);
void ScreenLayout_Restore(); // the layout, its place, and what the screen showed there
