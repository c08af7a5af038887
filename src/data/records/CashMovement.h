// Cash that went into the drawer or out of it without a sale, as tills, books and files keep it.
#pragma once

#include "data/records/DrawerLabels.h"

struct [[gnu::packed]] CashMovementRecord {
    uint8_t Terminal;
    uint16_t Payment; // of a game refund, for the server
    uint16_t Waiter;
    char WaiterName[20];
    uint32_t Date, Time; // yymmdd, hhmmss
    int32_t Amount;      // negative: out of the drawer
    uint8_t Label;
    char Text[41]; // the label's text at that time
    uint16_t Crc;
};
static_assert(sizeof(CashMovementRecord) == 81 && alignof(CashMovementRecord) == 1);

CashMovementRecord CashMovement_Make(uint16_t waiter, int32_t amount, uint8_t label); // here and now
