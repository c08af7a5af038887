// Tables that two tills were paid for: one of them had no server, and could not know. The day's report tells of them.
#pragma once

#include "print/form/ReportOut.h"

struct [[gnu::packed]] PaidTwice {
    uint8_t Kind;
    uint16_t Table;
    uint16_t Opened; // hhmm
    uint8_t FirstTill, SecondTill;
    int32_t Amount;
    bool operator==(const PaidTwice&) const = default;
};

bool PaidTwice_Note(const PaidTwice&); // once, however often it is tried
void PaidTwice_Write(ReportOut&);
