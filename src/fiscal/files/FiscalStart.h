// Before the till sells: its keys, its fiscal files and what they tell of the last run.
#pragma once

#include "fiscal/files/FiscalLog.h"

enum class FiscalStart : uint8_t {
    Sound,
    NoKeys,
    NeedsCompany,   // the shop's identity is lost, or was taken away
    Faulty,         // the system data say which file
    NotAligned,     // files of an older release, which could not be made anew
    NeedsDowngrade, // the same, but they hold documents
};

// Makes what a new till lacks, and finishes a closing that was interrupted. Unless it is sound the till may not sell.
FiscalStart NF525_CheckFiscalFiles(FiscalLog&);

// Into the audit trail: the start, and what happened to the till while it didn't run.
void NF525_AuditStart();
