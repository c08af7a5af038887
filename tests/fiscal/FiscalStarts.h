/*
 * Checks the fiscal files without keeping the log, and accepts only Sound.
 */
#pragma once

#include "fiscal/files/FiscalStart.h"

inline bool NF525_Start() {
    FiscalLog silent;
    return NF525_CheckFiscalFiles(silent) == FiscalStart::Sound;
}
