// What a till does for others only while nobody works at it.
#pragma once

enum class IdleResult { Nothing, DataChanged, Upgraded }; // after an upgrade the program is to start anew
IdleResult PosLink_IdleTurn();

void PosListener_Open(); // on a till that is no server
void PosListener_Close();
