// The macro that plays: its steps come in place of touches.
#pragma once

#include <cstdint>

struct EventRecord;

bool Macro_Start(uint16_t macro);                       // false: there is none, or it is empty
bool Macro_StartFor(uint16_t customer, uint16_t macro); // who is named on the table that it opens; false: it opens none
bool Macro_PlayStep(EventRecord&); // the next step becomes the event's command; false: nothing plays
bool Macro_IsPlaying();
bool Macro_HasNumber();   // its own steps have typed what this one takes
bool Macro_BeginsCount(); // with the digit that was played: how many are sold, or for how much
void Macro_StepBack();    // its last number was cleared
void Macro_DontClose();   // the sale lacks an item: its waiter first reads why
void Macro_End();         // all but the usual prices was for a table that is not open
