// Drivers of dispensers, scales, hotel systems and card readers: libraries in the folder "Device" of the till's data,
// one folder a type, named "nnn_Name.dll" by the driver's number.
#pragma once

#include "core/Stringx.h"

enum class DeviceType : uint8_t;

Stringx DeviceRecord_GetDriverName(uint16_t device); // empty: it has none
Stringx DevicePlugins_Name(DeviceType);              // of the driver in use, for messages

// Loads what the device table asks for. A bit for each device that did not answer: 1 dispenser, 2 scale, 8 card reader.
uint8_t DevicePlugins_Bind();
void DevicePlugins_TellSilent(uint8_t devices); // the operator, of each
void DevicePlugins_Release();
