// The lights of the till: behind its screen and in its case.
#pragma once

#include <cstdint>

void Backlight_Set(bool on);
bool Backlight_StartBlink(int periodMs); // it is on and off for that long each; false: it blinks already
bool Backlight_StopBlink();              // the screen is lit afterwards; false: it didn't blink

void CaseLed_Restore(); // the colour that was chosen last, on boards that have such a lamp
