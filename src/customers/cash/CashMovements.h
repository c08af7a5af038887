// Cash that goes into the drawer or out of it without a sale.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

constexpr uint8_t CardChargeLabel = 1;   // of the drawer's labels
constexpr uint8_t GameRefundLabel = 100; // has no text of its own among them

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

// Made here and now; the text is that of the label, unless another is given.
CashMovementRecord CashMovement_Make(uint16_t waiter, int32_t amount, uint8_t label, const Stringx& text = {});

// Movement, drawer, statistics and journal as one: false: nothing was booked.
bool CashMovement_Book(const CashMovementRecord&);
