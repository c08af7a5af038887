// Machines that pour drinks when a sale tells them to.
#pragma once

#include <cstdint>

struct TrackRecord;

bool DispenserPlugin_SendOrderRows(TrackRecord&);                  // what was taken back since the last round
bool DispenserPlugin_SendTrackRows(const TrackRecord&, bool back); // back: what they were allowed to pour is taken back
void DispenserPlugin_ReportFailure(uint8_t kind, uint16_t number); // an alarm that names the bill
