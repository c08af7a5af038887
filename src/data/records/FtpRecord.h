// An account on an FTP server: the shop's own, and the one of its hotel system.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] FtpRecord {
    uint16_t Port;
    char Host[50], User[50], Password[50], WorkFolder[50];
    uint8_t Unnamed202[52];
    uint16_t Crc;
};
static_assert(sizeof(FtpRecord) == 256 && alignof(FtpRecord) == 1);
