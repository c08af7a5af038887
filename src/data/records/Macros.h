// Macros: commands that run one after the other, on a key or by the clock.
#pragma once

#include "data/keys/Commands.h"
#include "data/table/Table.h"

struct [[gnu::packed]] MacroStep {
    Command Code; // 0: a text of up to 16 characters follows, which takes three steps in all
    uint32_t Argument;
    uint8_t HasArgument : 1;
    uint8_t : 7;
};
static_assert(sizeof(MacroStep) == 6);

struct [[gnu::packed]] MacroRecord {
    char Name[20];
    MacroStep Steps[38];
    uint8_t Weekdays : 7; // from Monday
    uint8_t Timed : 1;
    uint8_t Unnamed249;
    uint16_t StartTime; // hhmm
    uint16_t SlotCount; // steps in use
    uint16_t Crc;
};
static_assert(sizeof(MacroRecord) == 256 && alignof(MacroRecord) == 1);
