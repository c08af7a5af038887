// The lights of the till: behind its screen and in its case.
#pragma once

#include <cstdint>

void Backlight_Set(bool on);
bool Backlight_StartBlink(int periodMs); // it is on and off for that long each; false: it blinks already
bool Backlight_StopBlink();              // the screen is lit afterwards; false: it didn't blink

// The newer board can dim its screen. Percent; 0: none was chosen.
uint32_t Backlight_StoredLevel();
bool Backlight_ChooseLevel(uint32_t); // false: this board can't
void Backlight_Restore();

void CaseLed_Restore(); // the colour that was chosen last, on boards that have such a lamp
void CaseLed_Choose(uint8_t colour);

void LedWorker_Signal(int periodMs, int ms); // the lamp at the key reader blinks, where there is one; returns at once
void BusyIndicator_Stop();                   // and is dark before its time
