// Asks how a closed document was really paid.
#pragma once

#include "data/bill/PaymentChange.h"

std::optional<PaymentChange> TenderDialog_Run(const TrackRecord&, uint16_t waiter); // nothing: it stays as it is
