// Touches, as the screens read them.
#pragma once

#include "core/Types.h"

enum class TouchPhase : uint8_t {
    None = 0,
    SecondPress = 1,
    Press = 2,
    SecondRelease = 3,
    Release = 4,
    SecondDrag = 5,
    Drag = 6
};

enum class TouchOn : uint8_t { Nothing = 0, Outside = 3, Layout = 84, Window = 116 };
enum class PressKind : uint8_t { Plain = 0, Single = 67, Double = 68 };

struct Touch {
    TouchOn On = TouchOn::Nothing;
    Point At; // from the layout's corner for a touch on the layout, else on the screen
    TouchPhase Phase = TouchPhase::None;
};

Touch Touch_ReadPoint(bool pressesOnly = false); // one at most
TouchPhase Touch_Read(Point&);                   // the next one, whatever lies below it
void Touch_Flush();

// Waits up to 300 ms for a second press on a key whose kind knows double presses.
PressKind Touch_DoublePressWait(uint8_t kind, Rect key);
void Touch_AddDoublePressKind(uint8_t kind);

bool Touch_SetMode(uint8_t mode); // 1: layout zones react to press, release and drag; 0: to presses only
uint8_t Touch_GetMode();
void Touch_SetReportRelease(bool on); // swipes are told from taps only with this
bool Touch_GetReportRelease();
void Touch_EnableWindowHits(bool on);
void Screen_UsePanelButtons(bool on); // touches outside the layout go to the keys of the key page
