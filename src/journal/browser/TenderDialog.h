// Asks which payment of a closed document was another one.
#pragma once

#include "data/bill/PaymentChange.h"

std::optional<PaymentChange> TenderDialog_Run(const TrackRecord&, uint16_t waiter); // nothing: it stays as it is
