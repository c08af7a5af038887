// Fiscal documents about a sale that is on file already. False: there is none.
#pragma once

#include "data/bill/PaymentChange.h"

bool NF525_RegisterPaymentChange(const TrackRecord& sold, const PaymentChange&);

// The note for a business meal, which names no items. gross: by VAT code, then what bears none. The bill gets its short
// signatures.
bool NF525_RegisterJustificatif(TrackRecord& sold, uint8_t covers, uint32_t counter, std::span<const int32_t, 9> gross);
