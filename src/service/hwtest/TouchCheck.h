// The touch panel at the start: a finger that stays on it asks for the hardware tests, or for a calibration.
#pragma once

constexpr const char* DiagnosticsMarker = "\\flash disk\\quendal_diagnostics.on"; // asks for the tests, once

// Whoever holds the screen now gets the hardware tests, or after 20 s the calibration; isSeen: there is a screen to
// hold. False: the program is to end, the launcher has work to do.
bool TouchCal_CheckAtStart(bool isSeen);

void TouchCal_Run();        // calibrates until the technician is content
bool TouchCal_TestScreen(); // false: nobody has touched it for a while
