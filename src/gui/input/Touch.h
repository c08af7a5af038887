// Touches, as the screens read them.
#pragma once

#include "data/keys/KeypadLayout.h"

enum class TouchPhase : uint8_t {
    None = 0,
    SecondPress = 1,
    Press = 2,
    SecondRelease = 3,
    Release = 4,
    SecondDrag = 5,
    Drag = 6
};

enum class TouchOn : uint8_t { Nothing, Outside, Layout, Window };
enum class PressKind : uint8_t { Plain, Single, Double }; // Plain: this key knows no double press

struct Touch {
    TouchOn On = TouchOn::Nothing;
    Point At; // from the layout's corner for a touch on the layout, else on the screen
    TouchPhase Phase = TouchPhase::None;
};

Touch Touch_ReadPoint(bool pressesOnly = false); // the next one in the queue
Touch Touch_Next();                              // or the one that a wait for a double press left over
TouchPhase Touch_Read(Point&);                   // whatever lies below it
void Touch_Flush();
void Touch_Close();                 // what was open over the screen has gone
void Touch_ChangeScreen();          // the same, but what was touched since is for the new one
void Touch_CloseEarly(Rect ok);     // with the last choice: a finger may be on its way to the "OK" of this dialog
bool Touch_HasJustClosed(Point at); // a tap there did it, or would have

int Touch_DoublePressTime(const KeypadKey&);       // ms in which a second press counts; 0: this key knows none
PressKind Touch_DoublePressWait(const KeypadKey&); // waits so long for it
PressKind Touch_WaitForSecondPress(Rect key);      // whatever the key does

void Touch_SetMode(uint8_t mode); // 1: layout zones react to press, release and drag; 0: to presses only
uint8_t Touch_GetMode();
void Touch_SetReportRelease(bool on); // swipes are told from taps only with this
bool Touch_GetReportRelease();
void Touch_EnableWindowHits(bool on);
void Screen_UsePanelButtons(bool on); // touches outside the layout go to the keys of the key page
bool Screen_UsesPanelButtons();

constexpr bool InsideEdges(Rect area, Point at) { // keys and windows can't be touched on their edges
    return at.X > area.X0 && at.X < area.X1 && at.Y > area.Y0 && at.Y < area.Y1;
}

void App_IdleWait(); // the click that answers a touch; returns at once
void App_SetIdleViaBuzzer(bool on);
