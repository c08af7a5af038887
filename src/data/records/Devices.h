// Devices with a driver of their own: dispensers, scales, hotel systems, card readers.
#pragma once

#include "data/table/Table.h"

enum class DeviceType : uint8_t { None, Dispenser, Scale, Hotel, Rfid };

struct [[gnu::packed]] DeviceRecord {
    uint8_t Enabled : 1;
    uint8_t : 7;
    DeviceType Type;
    uint8_t Connection; // 0 serial port, 1 network
    uint16_t Port;
    uint16_t Driver;
    uint8_t IpAddress[4];
    uint16_t Modifier; // scale: the modifier of weighed items
    uint16_t Document; // hotel: the document that charges a room
    uint8_t Unnamed15[47];
    uint16_t Crc;
};
static_assert(sizeof(DeviceRecord) == 64 && alignof(DeviceRecord) == 1);

constexpr uint16_t HotelAccountPage = 20, HotelAccount = 2; // where the FtpRecord of the hotel system lies
