// Fiscal documents about a sale that is on file already. False: there is none.
#pragma once

#include "data/bill/PaymentChange.h"

bool NF525_RegisterPaymentChange(const TrackRecord& sold, const PaymentChange&, uint32_t time); // today, hhmmss
bool NF525_HasPaymentChange(const TrackRecord& sold, uint32_t time); // asked when the power may have gone in between
