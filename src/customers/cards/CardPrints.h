// Prepaid cards on paper. False: not printed.
#pragma once

#include "data/cards/CardLog.h"
#include "fiscal/store/FiscalStore.h"

struct CardReceipt {
    CardOperation Operation;
    uint16_t Card, Waiter;
    // Before is the balance ahead of the operation. Amount is what a reload adds, or the new
    // balance when it is set.
    int32_t Before, Amount;
    std::optional<ShortSignatures> Signatures{};
    bool IsCopy = false;
};
bool CardReceipt_Print(const CardReceipt&);

bool CardStatement_Print(uint16_t card, const CardBalance&, std::span<const CardLogRecord> oldestFirst);
