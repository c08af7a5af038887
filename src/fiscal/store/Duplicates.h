// Documents that are printed once more. A copy is made of the rows that were signed, never of the bill, and is signed
// and numbered itself.
#pragma once

#include "fiscal/store/DocumentLines.h"

struct SoldDocument {
    uint16_t Type;
    uint32_t Number;
    uint8_t Terminal;
};

struct FiscalDuplicate {
    std::vector<FiscalRow> Rows; // the head first
    ShortSignatures Signatures;
    std::vector<FiscalRow> Repaid{}; // of the last change of its payments: each old one, then the new one
};

// Nothing: there is no such sale, or its copy can't be put on file. Then nothing may be printed.
std::optional<FiscalDuplicate> NF525_RegisterDuplicate(const SoldDocument&, uint16_t waiter);
