// The till's sounds. Period and duration in milliseconds; period 0 is one steady tone.
#pragma once

bool Buzzer_Start(); // false: it runs already
bool Buzzer_Stop();  // false: it didn't run

void Buzzer_Beep(int period, int ms);                    // returns at once; the newest one wins
void Buzzer_Sound(int period, int ms);                   // waits for the end
inline void Buzzer_BeepLong() { Buzzer_Beep(100, 350); } // something was refused
inline void Buzzer_Click() { Buzzer_Beep(0, 200); }
