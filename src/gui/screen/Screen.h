// The one loop of every screen, and the ways from screen to screen.
#pragma once

#include "gui/Hooks.h"
#include "gui/screen/EventRecord.h"

constexpr uint16_t SameScreen = 0xFFFF; // in Screen_Post: the loop goes on
constexpr uint16_t NoScreen = 0xFFFF;   // as the next one: the program ends
constexpr int LayoutPlace = 0xFFFF;     // as a coordinate: where the layout says

// Makes NextScreen the current one, loads its zones and draws its background. False: it has no layout; the screen
// runs without zones then.
bool Screen_Enter(EventRecord&, int x = LayoutPlace, int y = LayoutPlace);
bool Screen_EnterWithBackground(uint16_t screen, EventRecord&); // another screen's background
bool Screen_EnterAt(EventRecord&, int x, int y, bool save);     // the layout's corner moves there
bool Screen_LoadLayout(EventRecord&, uint16_t screen, int x = LayoutPlace, int y = LayoutPlace);

void Screen_GoTo(EventRecord&, uint16_t screen);
void Screen_GoToKeyTarget(EventRecord&); // to the screen that KeyId names
void Screen_Leave(EventRecord&);         // to the screen before this one
bool Screen_HasStatusBar();              // false: the one that runs has something else in its place

enum class ProgramEnd : uint16_t { SwitchOff = 0, ToLauncher = 6, Restart = 1638 };
void Program_End(EventRecord&, ProgramEnd); // leaves the screen and the program

// Leaves an event for the next screen.
void Screen_Post(EventRecord&, uint16_t next, uint8_t pending, uint8_t arg, uint16_t keyId, uint32_t value);

class Screen {
public:
    virtual ~Screen() = default;
    void Run(EventRecord&);

protected:
    virtual void Enter(EventRecord&) {}              // the background stands, the zones are loaded
    virtual void On(EventRecord&) = 0;               // a touch, a key or an event left by the screen before
    virtual void Turn(EventRecord&) {}               // once each round of the loop, also when nothing happened
    virtual void Ticked(EventRecord&, TickResult) {} // the background services have changed something
    virtual void Leave(EventRecord&) {}
    virtual bool TakesKeys() const { return false; }
    virtual bool HasStatusBar() const { return true; }

    bool IsNewMinute = false; // begun with this round
};
