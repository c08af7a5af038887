// Fiscal documents about a sale that is on file already. False: there is none.
#pragma once

#include "data/bill/PaymentChange.h"

bool NF525_RegisterPaymentChange(const TrackRecord& sold, const PaymentChange&);
