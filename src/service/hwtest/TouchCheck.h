// The touch panel at the start: a finger that stays on it asks for the hardware tests, or for a calibration.
#pragma once

constexpr const char* DiagnosticsMarker = "\\flash disk\\quendal_diagnostics.on"; // asks for the tests, once

bool TouchCal_CheckAtStart(); // false: the program is to end, the launcher has work to do

void TouchCal_Run();        // calibrates until the technician is content
bool TouchCal_TestScreen(); // false: nobody has touched it for a while
