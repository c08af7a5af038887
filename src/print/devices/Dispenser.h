// Machines that pour drinks when a sale tells them to. Any thread may call; without a machine all succeeds.
#pragma once

#include <cstdint>

struct TrackRecord;

bool DispenserPlugin_IsBound(); // this till has one

bool DispenserPlugin_SendOrderRows(TrackRecord&); // what was taken back since the last round

// The rows that wait for it, which are then marked as credited. Back: what was credited is taken back.
bool DispenserPlugin_SendTrackRows(TrackRecord&, bool back);

void DispenserPlugin_ReportFailure(uint8_t kind, uint16_t number); // an alarm of the bill, until its rows got through
void DispenserPlugin_ClearFailure(uint8_t kind, uint16_t number);
void DispenserPlugin_ShowFailures(); // in the status bar; on the thread of the screens
