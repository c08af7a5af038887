#include "print/devices/DevicePlugins.h"
#include "print/devices/Dispenser.h"

bool DispenserPlugin_SendOrderRows(TrackRecord&) { return true; }
bool DispenserPlugin_SendTrackRows(const TrackRecord&, bool) { return true; }
void DispenserPlugin_ReportFailure(uint8_t, uint16_t) {}
uint8_t DevicePlugins_Bind() { return 0; }
