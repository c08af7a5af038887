// The document of a part: what refuses it, and its way into the books. What goes wrong is said.
#pragma once

#include "sale/pay/PartPayment.h"
#include "sale/screen/Sale.h"

enum class PartClosed : uint8_t { Refused, NeedsCustomer, Printed, Settled }; // Printed: but it is still to be paid

// The next part is the current one once this is settled. For all parts: it is paid like this one.
PartClosed Part_Close(EventRecord&, RegEntry&, PartPayment&, uint16_t document, bool allParts);
