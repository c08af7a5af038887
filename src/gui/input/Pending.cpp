/*
 * No macro starts or plays here; stepping back does nothing.
 */
#include "gui/input/Macros.h"

bool Macro_Start(uint16_t) { return false; }
bool Macro_PlayStep(EventRecord&) { return false; }
bool Macro_IsPlaying() { return false; }
void Macro_StepBack() {}
