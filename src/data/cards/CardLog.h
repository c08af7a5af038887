// The last operations of each prepaid card.
#pragma once

#include "data/cards/CardBalances.h"

#include <vector>

struct [[gnu::packed]] CardLogRecord {
    uint32_t Time : 12, Date : 20; // hhmm and yymmdd, so that records compare by age
    CardOperation Operation;
    uint16_t Terminal;
    uint16_t Waiter;
    char WaiterName[20];
    uint16_t Document; // type and number, 0: none
    uint32_t DocumentNumber;
    int32_t Amount;
    int32_t Balance; // after it
    uint8_t Unused43[85];
};
static_assert(sizeof(CardLogRecord) == 128 && alignof(CardLogRecord) == 1);

std::vector<CardLogRecord> CardLog_Load(uint16_t card); // the oldest first
std::vector<CardLogRecord> CardLog_Load(uint16_t card, const Path& folder);
