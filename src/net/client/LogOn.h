// A linked till from its start to its end: its server, if it is one, its log-on, and what it does for the link
// meanwhile.
#pragma once

#include "fiscal/FiscalRecords.h"
#include "gui/Hooks.h"

void PosLink_Start(); // once all books are open
void PosLink_Stop();
TickResult PosLink_Turn(); // a step of the background services

std::optional<NfRestaurantData> PosLink_FetchOwner(); // of the server
bool PosLink_HasJustStarted();                        // and hasn't logged on yet
bool PosLink_MissedClosing();                         // of the day, and hasn't logged on yet
bool PosLink_MissedShift();                           // one has ended, likewise
bool PosLink_WasUpgraded();                           // to its server's version, which runs after the next start
