// Checksums of records, files and messages.
#pragma once

#include "core/Types.h"

uint16_t Crc16(Bytes); // polynomial 0x1021, starts at 0
