// What the till and a handheld send each other: a header and perhaps a payload, under one checksum.
#pragma once

#include "core/Types.h"

#include <array>

enum HxuCommand : uint16_t {
    HXU_CMD_BILL_LIST = 4, // as an access point wants it
    HXU_CMD_ACK = 6,
    HXU_CMD_NAK = 21,
    HXU_CMD_IDENTIFY = 0x80,
    HXU_CMD_RECORDS = 0x81,
    HXU_CMD_TABLE_BLOCK = 0x1001,
    HXU_CMD_DOWNLOAD = 0x2001,
    HXU_CMD_ORDER = 0x2002,
    HXU_CMD_TABLE_DATA = 0x200A,
    HXU_CMD_FAST_DOWNLOAD = 0x200E,
};

enum class HxuStatus : uint16_t {
    Done = 0,
    NoRoom = 6,
    BillFollows = 66,
    Free = 69,
    Held = 76, // by another terminal or waiter
    Reserved = 82,
    NoStock = 83,
    TooManyRows = 87,
    NotFound = 100, // with a NAK: the version is missing
    NotHisBill = 101,
    NoTarget = 102,
    NotJoined = 103,
    CloseRefused = 0xF001,
};

struct [[gnu::packed]] HxuFrameHeader {
    static constexpr uint8_t StartByte = 0x7C;

    uint8_t Start;
    char Version[3];
    uint8_t Flags;
    uint8_t DataGeneration;
    char Kind; // of the terminal: 'C', 'c', 'n' or 's'
    uint8_t Year;
    uint32_t Month : 4, Day : 5, Hour : 5, Minute : 6, Second : 6, : 6;
    uint8_t TimeRange; // that is active, plus 1
    std::array<uint8_t, 6> Tag, Node;
    uint8_t LayoutGeneration;
    uint32_t LinkId; // of an order its number, by which a repetition is known
    uint32_t Length;
    uint16_t Command;
    union [[gnu::packed]] {
        uint32_t Parameter;
        struct [[gnu::packed]] {
            uint16_t Value; // mostly the number of a bill
            uint8_t BillKind, Waiter;
        };
    };
    uint16_t Crc;
};
static_assert(sizeof(HxuFrameHeader) == 42 && alignof(HxuFrameHeader) == 1);

uint16_t HxuFrame_Crc16(Bytes, uint16_t running = 0); // polynomial 0x1021, least significant bit first
uint16_t HxuFrame_Crc(const HxuFrameHeader&, Bytes payload);
Buffer HxuFrame_Make(HxuFrameHeader, Bytes payload); // with its start byte, length and checksum

void HxuFrame_Stamp(HxuFrameHeader&); // the clock, the time range of the prices, and how old the terminal's data are
