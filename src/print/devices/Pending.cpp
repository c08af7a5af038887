/*
 * Fixed answers with no device behind them: dispenser orders succeed at once, failure reports are
 * dropped, and the scale never answers and weighs 0.
 */
#include "print/devices/DevicePlugins.h"
#include "print/devices/Dispenser.h"
#include "print/devices/Scale.h"

bool DispenserPlugin_SendOrderRows(TrackRecord&) { return true; }
bool DispenserPlugin_SendTrackRows(const TrackRecord&, bool) { return true; }
void DispenserPlugin_ReportFailure(uint8_t, uint16_t) {}
uint8_t DevicePlugins_Bind() { return 0; }
bool ScalePlugin_Hello() { return false; }
void ScalePlugin_Reset() {}
int32_t ScalePlugin_ReadWeight(int32_t) { return 0; }
bool ScalePlugin_IsOverFlow() { return false; }
uint16_t ScalePlugin_Modifier() { return 0; }
