// Whether a box works as a base station or as a Bluetooth adapter: a block that it keeps, tied to its own MAC.
// Mask and start of its checksum are the shop's to know: "ModeMask" (12 hexadecimal digits) and "ModeCrc" (4) below
// "Stations" in the registry. Without them no mode is set or read.
#pragma once

#include "print/devices/net/NetworkBox.h"

bool Station_SetDeviceMode(const BoxKind&, int number, int ms, bool restart);
bool Station_ClearDeviceMode(const BoxKind&, int number, int ms, bool restart);
std::optional<bool> Station_IsDeviceModeSet(const BoxKind&, int number,
                                            int ms); // nothing: no answer, or no sound block
